#include "configurator/databases/barcodes/loading.h"

#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/databases/engine/probe.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

constexpr auto tooManyPlu = Text{751};
constexpr auto cannotBeOpened = Text{752};

// Checks DbPluStruct.txt, the file on a pen drive that says which fields the PLUs have. If the file cannot be read,
// reports the error and returns false.
bool checkFormatFile(Session& session) {
  try {
    formatFromFile(session, barCodePlu);
    return true;
  } catch (const platform::RunTimeError& error) {
    reportFailure(session, barCodePlu, "INFOPLUBCRSUFILE", error);
    return false;
  }
}

}  // namespace

bool loadPlu(Session& session, PluList& list, void (PluList::*load)(const Session&)) {
  if (session.isOnPenDrive() && load == &PluList::load && !checkFormatFile(session))
    return false;
  return attempt(session,
                 {.routine = barCodePlu.reportTexts.routines.load,
                  .module = "AllDbInGrid",
                  .box = ErrorContext::Box::RoutineFirst},
                 [&] { (list.*load)(session); });
}

bool discardOversizedList(const Session& session, PluList& list) {
  if (list.count() <= PluList::MaxCount)
    return false;
  list = {};
  platform::boxes::critical(session.texts.lines({tooManyPlu, cannotBeOpened}));
  return true;
}

QLabel* makeMissingPluFileLabel(const Texts& texts) {
  auto* label = new QLabel(texts[words::databaseFileMissing] + databaseName(texts, barCodePlu));
  label->setAlignment(Qt::AlignCenter);
  return label;
}

}  // namespace configurator

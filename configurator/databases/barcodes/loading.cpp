#include "configurator/databases/barcodes/loading.h"

#include "configurator/core/report.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

constexpr auto tooMany = Text{751};
constexpr auto cannotBeOpened = Text{752};
constexpr auto fileMissing = Text{729};

}  // namespace

bool LEGGIPLUBCRDAFILE(Session& session, PluList& list, void (PluList::*read)(const Session&)) {
  return trapped(session, {.name = barCodePlus.names.routines.load, .module = "AllDbInGrid", .box = Trap::Box::Routine},
                 false, [&] {
                   (list.*read)(session);
                   return true;
                 });
}

bool refuseTooMany(const Session& session, PluList& list) {
  if (list.count() <= PluList::Most)
    return false;
  list = {};
  platform::boxes::critical(session.texts.lines({tooMany, cannotBeOpened}));
  return true;
}

QLabel* missingPlusNotice(const TestiLingua& texts) {
  auto* notice = new QLabel(texts[fileMissing] + databaseName(texts, barCodePlus));
  notice->setAlignment(Qt::AlignCenter);
  return notice;
}

}  // namespace configurator

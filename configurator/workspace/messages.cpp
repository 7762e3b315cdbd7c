#include "configurator/workspace/messages.h"

#include <QLabel>

#include "configurator/core/report.h"
#include "configurator/shell/donebox.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto saved = Text{728};
constexpr auto changesNotSaved = Text{737};
constexpr auto exitAnyway = Text{738};
constexpr auto restored = Text{739};
constexpr auto toWorkFolder = Text{1158};
constexpr auto fromWorkFolder = Text{1159};

}  // namespace

bool carryOutOnFiles(Session& session, const char* routine, const std::function<void()>& step, const char* inBox) {
  const Trap trap{.name = routine, .module = "AllDbInGrid", .box = Trap::Box::Routine, .identification = inBox};
  return trapped(session, trap, false, [&step] {
    step();
    return true;
  });
}

void tellSaved(const Session& session) {
  tellDone(session, saved, toWorkFolder);
}

void tellRestored(const Session& session) {
  tellDone(session, restored, fromWorkFolder);
}

bool mayLoseChanges(const Session& session) {
  const QString question = session.texts.lines({changesNotSaved, exitAnyway});
  return boxes::show(question, boxes::Icon::Question, boxes::Buttons::YesNo) == boxes::Reply::Yes;
}

QWidget* sourceSign(const Session& session) {
  auto* sign = new QLabel;
  if (session.FlagPenDrive)
    sign->setPixmap(platform::icon("pendrive").pixmap(24, 24));
  return sign;
}

}  // namespace configurator

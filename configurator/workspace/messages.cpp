#include "configurator/workspace/messages.h"

#include <QLabel>

#include "configurator/shell/donebox.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto saved = Text{728};
constexpr auto restored = Text{739};
constexpr auto toWorkFolder = Text{1158};
constexpr auto fromWorkFolder = Text{1159};

}  // namespace

void tellSaved(const Session& session) {
  tellDone(session, saved, toWorkFolder);
}

void tellRestored(const Session& session) {
  tellDone(session, restored, fromWorkFolder);
}

QWidget* sourceSign(const Session& session) {
  auto* sign = new QLabel;
  if (session.FlagPenDrive)
    sign->setPixmap(platform::icon("pendrive").pixmap(24, 24));
  return sign;
}

}  // namespace configurator

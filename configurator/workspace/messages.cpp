#include "configurator/workspace/messages.h"

#include <QLabel>

#include "platform/controls.h"

namespace configurator {

QWidget* penDriveIcon(const Session& session) {
  auto* sign = new QLabel;
  if (session.onPenDrive())
    sign->setPixmap(platform::icon("pendrive").pixmap(24, 24));
  return sign;
}

}  // namespace configurator

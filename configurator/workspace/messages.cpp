#include "configurator/workspace/messages.h"

#include <QLabel>

#include "platform/controls.h"

namespace configurator {

QWidget* makePenDriveIcon(const Session& session) {
  auto* label = new QLabel;
  if (session.isOnPenDrive())
    label->setPixmap(platform::icon("pendrive").pixmap(24, 24));
  return label;
}

}  // namespace configurator

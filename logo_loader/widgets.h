#pragma once

#include <QLineEdit>
#include <QPushButton>

#include "logo_loader/texts.h"
#include "platform/boxes.h"

// What the frames of the logo window have in common.
namespace logo_loader {

QPushButton* button(const QString& caption, const char* icon);
QPushButton* helpButton(const Texts& texts);
QPushButton* exitButton(const Texts& texts);

QLineEdit* numberBox();             // takes digits only
QLineEdit* counterBox();            // only shows
int valueOf(const QLineEdit& box);  // 0 when it is empty

void warn(const Texts& texts, const QString& message, platform::boxes::Icon icon = platform::boxes::Icon::Exclamation);

}  // namespace logo_loader

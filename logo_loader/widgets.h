#pragma once

#include <QLineEdit>
#include <QPushButton>

#include "logo_loader/texts.h"
#include "platform/boxes.h"

namespace logo_loader {

QPushButton* makeButton(const QString& caption, const char* icon);
QPushButton* makeHelpButton(const Texts& texts);
QPushButton* makeExitButton(const Texts& texts);

QLineEdit* makeNumberBox();  // only digits can be typed, but anything can be pasted
QLineEdit* makeReadOnlyNumberBox();
bool isBlank(const QLineEdit& box);
bool hasOnlyDigits(const QLineEdit& box);
int valueOf(const QLineEdit& box);           // the number that the text begins with, 0 if there is none
bool hasPendingEntry(const QLineEdit& box);  // an entry that was not used yet; setModified(false) marks it as used

void warn(const Texts& texts, const QString& message, platform::boxes::Icon icon = platform::boxes::Icon::Warning);

}  // namespace logo_loader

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

QLineEdit* numberBox();                // what is typed are digits; what is pasted may be anything
QLineEdit* counterBox();               // only shows
bool isEmpty(const QLineEdit& box);    // but for blanks
bool isNumber(const QLineEdit& box);   // or empty
int valueOf(const QLineEdit& box);     // 0 when it is empty
void handBack(QLineEdit& box);         // for another try, as the user left it
bool isWaiting(const QLineEdit& box);  // has what the user typed; setModified(false) tells that it has been used

void warn(const Texts& texts, const QString& message, platform::boxes::Icon icon = platform::boxes::Icon::Exclamation);

}  // namespace logo_loader

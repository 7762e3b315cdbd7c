#pragma once

#include <QPoint>
#include <QString>

class QWidget;

// Sends keys and clicks as the desktop does. They wait until the program handles the user's input, while those of QTest
// reach a control at once, even in the middle of a step.
namespace platform::testing {

void sendKey(int key, const QString& text = {});  // to the window that is active when this is called
void sendText(const QString& text);               // a key for each character
void sendClick(QWidget& control, const QPoint& place);

}  // namespace platform::testing

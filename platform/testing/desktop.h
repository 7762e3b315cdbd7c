#pragma once

#include <QPoint>
#include <QString>

class QWidget;

// Sends keys and clicks as the desktop does: they reach a control only when the program handles the user's input. The
// keys and clicks of QTest reach a control at once, even while the program holds back the user's input.
namespace platform::testing {

// To the window that is active when this is called.
void sendKey(int key, const QString& text = {}, Qt::KeyboardModifiers modifiers = {});
void sendRepeatedKey(int key, const QString& text = {});  // the key is still held down
void sendText(const QString& text);                       // a key for each character
void sendComposedLetter(QChar letter);                    // as a dead key and a letter do; a text box gets it at once
void sendClick(QWidget& control, const QPoint& place, Qt::KeyboardModifiers modifiers = {});
void sendCloseRequest(QWidget& window);  // as a click on its close box does

}  // namespace platform::testing

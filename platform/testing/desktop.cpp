#include "platform/testing/desktop.h"

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QWidget>
#include <QWindow>

// The class through which Qt's plugins for the desktops report the user's input. It is declared here because its header
// is not one of Qt's public headers.
class QWindowSystemInterface {
 public:
  struct AsynchronousDelivery;
  template <typename Delivery>
  static bool handleKeyEvent(QWindow*, QEvent::Type, int, Qt::KeyboardModifiers, const QString&, bool, ushort);
  template <typename Delivery>
  static bool handleMouseEvent(QWindow*, ulong, const QPointF&, const QPointF&, Qt::MouseButtons, Qt::MouseButton,
                               QEvent::Type, Qt::KeyboardModifiers, Qt::MouseEventSource);
  template <typename Delivery>
  static bool handleCloseEvent(QWindow*);
};

namespace platform::testing {
namespace {

using Desktop = QWindowSystemInterface;
using Later = Desktop::AsynchronousDelivery;

void sendStroke(int key, const QString& text, Qt::KeyboardModifiers modifiers, bool isRepeated) {
  if (QWindow* const window = QGuiApplication::focusWindow())
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
      Desktop::handleKeyEvent<Later>(window, type, key, modifiers, text, isRepeated, 1);
}

}  // namespace

void sendKey(int key, const QString& text, Qt::KeyboardModifiers modifiers) {
  sendStroke(key, text, modifiers, false);
}

void sendRepeatedKey(int key, const QString& text) {
  sendStroke(key, text, Qt::NoModifier, true);
}

void sendText(const QString& text) {
  for (const QChar character : text)
    sendKey(character.toUpper().unicode(), character);
}

void sendComposedLetter(QChar letter) {
  QObject* const control = QGuiApplication::focusObject();
  QInputMethodQueryEvent query(Qt::ImEnabled);
  QCoreApplication::sendEvent(control, &query);
  if (!query.value(Qt::ImEnabled).toBool())  // the dead key has no effect
    return sendText(letter.decomposition().first(1));
  QInputMethodEvent event;
  event.setCommitString(letter);
  QCoreApplication::sendEvent(control, &event);
}

void sendClick(QWidget& control, const QPoint& place, Qt::KeyboardModifiers modifiers) {
  constexpr ulong pause = 1000;  // milliseconds, so that two clicks are no double click
  static ulong time = 0;
  time += pause;
  const QPointF global = control.mapToGlobal(place);
  const QPointF local = control.mapTo(control.window(), place);
  const auto send = [&](QEvent::Type type, Qt::MouseButtons pressedButtons) {
    Desktop::handleMouseEvent<Later>(control.window()->windowHandle(), time, local, global, pressedButtons,
                                     Qt::LeftButton, type, modifiers, Qt::MouseEventNotSynthesized);
  };
  send(QEvent::MouseButtonPress, Qt::LeftButton);
  send(QEvent::MouseButtonRelease, Qt::NoButton);
}

void sendCloseRequest(QWidget& window) {
  Desktop::handleCloseEvent<Later>(window.windowHandle());
}

}  // namespace platform::testing

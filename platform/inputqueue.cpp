#include "platform/inputqueue.h"

#include <QApplication>
#include <QPointer>
#include <QWindow>
#include <algorithm>
#include <deque>
#include <utility>
#include <vector>

#include "platform/window.h"

namespace platform {
namespace {

struct Input {
  std::shared_ptr<QEvent> event;
  QPointer<QWindow> window;  // where the user has clicked; does not matter for a key
};

std::deque<Input> inputs;
std::vector<const InputQueue::Pause*> pauses;
QPointer<QWindow> fallbackWindow;  // gets the keys if no window is active
bool isDelivering = false;         // the next event that take() sees comes from the queue

// Returns null for a click into a window that has closed.
QWindow* receiverOf(const Input& input) {
  if (input.event->isPointerEvent())
    return input.window != nullptr && input.window->isVisible() ? input.window.data() : nullptr;
  QWindow* const focusWindow = QGuiApplication::focusWindow();
  return focusWindow != nullptr ? focusWindow : fallbackWindow.data();
}

bool isPaused() {
  return std::ranges::any_of(pauses, &InputQueue::Pause::isInForce);
}

void deliverFirst();

void deliverLater() {
  if (!inputs.empty())
    QMetaObject::invokeMethod(
        qApp, [] { deliverFirst(); }, Qt::QueuedConnection);
}

void deliverFirst() {
  if (inputs.empty() || isPaused())
    return;
  const Input input = std::move(inputs.front());
  inputs.pop_front();
  deliverLater();  // this one may open a window that takes the others
  if (QWindow* const receiver = receiverOf(input)) {
    isDelivering = true;
    QCoreApplication::sendEvent(receiver, input.event.get());
  }
}

}  // namespace

InputQueue::Pause::Pause(QWindow* windowBelow) : modalWindow_(ModalScope::window()) {
  pauses.push_back(this);
  if (windowBelow != nullptr)
    fallbackWindow = windowBelow;
}

InputQueue::Pause::~Pause() {
  std::erase(pauses, this);
  deliverLater();
}

bool InputQueue::Pause::isInForce() const {
  const bool isBoxOpen = QApplication::activeModalWidget() != nullptr;  // else nobody could answer it
  return modalWindow_ == ModalScope::window() && !isBoxOpen;
}

bool InputQueue::take(const QEvent& event, QWindow* window) {
  const bool isKey = event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease;
  if (!isKey && !event.isPointerEvent())
    return false;
  if (std::exchange(isDelivering, false) || (inputs.empty() && !isPaused()))
    return false;
  inputs.push_back({std::shared_ptr<QEvent>(event.clone()), window});
  while (!inputs.empty() && !isPaused())
    deliverFirst();
  return true;
}

std::weak_ptr<QEvent> InputQueue::forward(const QKeyEvent& key, QWindow* window) {
  fallbackWindow = window;
  inputs.push_front({std::shared_ptr<QEvent>(key.clone()), {}});
  deliverLater();
  return inputs.front().event;
}

void InputQueue::discard(const std::weak_ptr<QEvent>& forwardedKey) {
  std::erase_if(inputs, [key = forwardedKey.lock()](const Input& input) { return input.event == key; });
}

bool typesCharacter(const QKeyEvent& key) {
  if (key.text().isEmpty() || !key.text().front().isPrint())
    return false;
  const Qt::KeyboardModifiers modifiers = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
  const bool isPlainLetter = key.text().front().toUpper() >= u'A' && key.text().front().toUpper() <= u'Z';
  return modifiers == Qt::NoModifier || (modifiers == (Qt::ControlModifier | Qt::AltModifier) && !isPlainLetter);
}

}  // namespace platform

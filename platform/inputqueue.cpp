#include "platform/inputqueue.h"

#include <QApplication>
#include <QPointer>
#include <QScopedValueRollback>
#include <QWindow>
#include <algorithm>
#include <array>
#include <deque>
#include <ranges>
#include <utility>
#include <vector>

#include "platform/window.h"

namespace platform {
namespace {

struct Input {
  std::shared_ptr<QEvent> event;
  QPointer<QWindow> window;  // the one that the user has clicked or wants to close; does not matter for a key
  // Where the user has clicked. The copied event does not tell it: it shares the place of the mouse with Qt, which
  // moves on.
  QPointF place;
};

std::deque<Input> inputs;
std::vector<const InputQueue::Pause*> pauses;
std::size_t ignoredPauseCount = 0;  // of the oldest pauses, which hold nothing back at the moment
QPointer<QWindow> fallbackWindow;   // gets the keys if no window is active
bool isDelivering = false;          // the next event that take() sees comes from the queue

bool isKey(const QEvent& event) {
  return event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease;
}

bool isCloseRequest(const QEvent& event) {
  return event.type() == QEvent::Close;
}

// Returns null for a click into a window that has closed, or for a request to close it.
QWindow* receiverOf(const Input& input) {
  if (!isKey(*input.event))
    return input.window != nullptr && input.window->isVisible() ? input.window.data() : nullptr;
  QWindow* const focusWindow = QGuiApplication::focusWindow();
  return focusWindow != nullptr ? focusWindow : fallbackWindow.data();
}

bool isPaused() {
  return std::ranges::any_of(pauses | std::views::drop(ignoredPauseCount), &InputQueue::Pause::isInForce);
}

// A window that is closing, disabled or busy ignores a request to close it. But a user who closes all windows at once,
// the newest first, also means a window that is disabled only until the newer ones have closed.
bool ignoresCloseRequest(const Window& window) {
  const bool isBehindAnother =
      std::ranges::any_of(inputs, [](const Input& input) { return isCloseRequest(*input.event); });
  return !window.isOpen() || window.isHandlingCloseRequest() ||
         (!isBehindAnother && (!window.isEnabled() || window.isBusy()));
}

void deliver(const Input& input, QWindow& receiver) {
  const auto* const click = dynamic_cast<const QMouseEvent*>(input.event.get());
  if (click == nullptr) {
    QCoreApplication::sendEvent(&receiver, input.event.get());
    return;
  }
  QMouseEvent clickInPlace(click->type(), input.place, receiver.mapToGlobal(input.place), click->button(),
                           click->buttons(), click->modifiers(), click->pointingDevice());
  clickInPlace.setTimestamp(click->timestamp());
  QCoreApplication::sendEvent(&receiver, &clickInPlace);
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
    deliver(input, *receiver);
  }
}

void deliverAll() {
  while (!inputs.empty() && !isPaused())
    deliverFirst();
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
  if (std::exchange(isDelivering, false))
    return false;
  const Window* const closingWindow = isCloseRequest(event) ? Window::windowToClose(*window) : nullptr;
  if (!isKey(event) && !event.isPointerEvent() && closingWindow == nullptr)
    return false;
  if (closingWindow != nullptr && ignoresCloseRequest(*closingWindow))
    return true;
  if (!isHoldingInput())
    return false;
  const QPointF place =
      event.isSinglePointEvent() ? static_cast<const QSinglePointEvent&>(event).position() : QPointF();
  inputs.push_back({std::shared_ptr<QEvent>(event.clone()), window, place});
  deliverAll();
  return true;
}

bool InputQueue::isHoldingInput() {
  return !inputs.empty() || isPaused();
}

void InputQueue::append(const QKeyEvent& key) {
  inputs.push_back({std::shared_ptr<QEvent>(key.clone()), {}, {}});
  deliverLater();
}

std::weak_ptr<QEvent> InputQueue::forward(const QKeyEvent& key, QWindow* window) {
  fallbackWindow = window;
  inputs.push_front({std::shared_ptr<QEvent>(key.clone()), {}, {}});
  deliverLater();
  return inputs.front().event;
}

void InputQueue::discard(const std::weak_ptr<QEvent>& forwardedKey) {
  std::erase_if(inputs, [key = forwardedKey.lock()](const Input& input) { return input.event == key; });
}

void InputQueue::discardKeys() {
  std::erase_if(inputs, [](const Input& input) { return isKey(*input.event); });
}

void InputQueue::discardFurtherAnswers() {
  constexpr std::array answers{Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space, Qt::Key_Escape};
  const auto isOther = [&](const Input& input) {
    return !isKey(*input.event) ||
           std::ranges::find(answers, static_cast<const QKeyEvent&>(*input.event).key()) == answers.end();
  };
  inputs.erase(inputs.begin(), std::ranges::find_if(inputs, isOther));
}

void InputQueue::deliverInSpiteOfPauses() {
  const QScopedValueRollback ignoring(ignoredPauseCount, pauses.size());
  deliverAll();
  QCoreApplication::processEvents();
}

}  // namespace platform

#include "platform/inputqueue.h"

#include <QApplication>
#include <QClipboard>
#include <QPointer>
#include <QScopedValueRollback>
#include <QWindow>
#include <algorithm>
#include <array>
#include <deque>
#include <ranges>
#include <utility>
#include <vector>

#include "platform/textboxes.h"
#include "platform/window.h"

namespace platform {
namespace {

struct Input {
  std::shared_ptr<QEvent> event;
  QPointer<QWindow> window;  // the one in which the user has typed or clicked, or which he wants to close
  // Where the user has clicked. The copied event does not tell it: it shares the place of the mouse with Qt, which
  // moves on.
  QPointF place;
  // For a key that copies or pastes: what the clipboard held when it was pressed, or what a key before it has copied
  // since.
  QString clipboardText;
  std::function<void()> action = {};  // takes the place of the event, which is then of type None
};

std::deque<Input> inputs;
std::vector<const InputQueue::Pause*> pauses;
std::size_t ignoredPauseCount = 0;  // of the oldest pauses, which hold nothing back at the moment
QPointer<QWindow> fallbackWindow;   // gets the keys that were typed in a window that has closed, if none is active

// The key and time of the last shortcut event that did not have to wait. Qt sends such an event before each key press.
// That of Enter already chooses from an open list, and the program may then wait for the register. The key press comes
// only when this wait is over, but must go before what the user has typed meanwhile.
std::pair<int, quint64> passedShortcut;

std::pair<int, quint64> keyAndTime(const QEvent& event) {
  const auto& key = static_cast<const QKeyEvent&>(event);
  return {key.key(), key.timestamp()};
}

bool isKey(const QEvent& event) {
  return event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease;
}

bool isCloseRequest(const QEvent& event) {
  return event.type() == QEvent::Close;
}

bool isStandardKey(const QEvent& event, QKeySequence::StandardKey key) {
  return event.type() == QEvent::KeyPress && static_cast<const QKeyEvent&>(event).matches(key);
}

bool isCopying(const QEvent& event) {
  return isStandardKey(event, QKeySequence::Copy) || isStandardKey(event, QKeySequence::Cut);
}

QString clipboardTextFor(const QEvent& event) {
  return isCopying(event) || isStandardKey(event, QKeySequence::Paste) ? QGuiApplication::clipboard()->text()
                                                                       : QString();
}

// Returns the event that has waited. If it is a key that pastes, but the user has copied another text meanwhile,
// returns a key that types the former text. A text box would not take a key whose text begins with a tab or a line end.
std::shared_ptr<QEvent> eventOf(const Input& input) {
  if (!isStandardKey(*input.event, QKeySequence::Paste) || QGuiApplication::clipboard()->text() == input.clipboardText)
    return input.event;
  const QString text = withoutCellEnds(visibleText(input.clipboardText));
  auto key = std::make_shared<QKeyEvent>(QEvent::KeyPress, 0, Qt::NoModifier, text);
  key->setTimestamp(static_cast<const QKeyEvent&>(*input.event).timestamp());
  return key;
}

// Whether the event can change anything. A mouse that only moves on cannot, and would fill the queue. Nor can a touch:
// Qt then sends a click.
bool isAction(const QEvent& event) {
  constexpr std::array types{QEvent::MouseButtonPress, QEvent::MouseButtonDblClick, QEvent::MouseButtonRelease,
                             QEvent::Wheel, QEvent::ContextMenu};
  const bool isDragging =
      event.type() == QEvent::MouseMove && static_cast<const QMouseEvent&>(event).buttons() != Qt::NoButton;
  return isKey(event) || isDragging || std::ranges::find(types, event.type()) != types.end();
}

// A key goes to the active window. If no window is active, because the user has turned to another program, the key goes
// to the window in which he typed it. Returns null for a click into a window that has closed, or for a request to close
// it.
QWindow* receiverOf(const Input& input) {
  QWindow* const window = input.window != nullptr && input.window->isVisible() ? input.window.data() : nullptr;
  if (!isKey(*input.event))
    return window;
  if (QWindow* const focusWindow = QGuiApplication::focusWindow())
    return focusWindow;
  return window != nullptr ? window : fallbackWindow.data();
}

bool isPaused() {
  return std::ranges::any_of(pauses | std::views::drop(ignoredPauseCount), &InputQueue::Pause::isInForce);
}

// A window that is closing, or disabled because another one is open, ignores a request to close it. But a user who
// closes all windows at once, the newest first, also means a window that is disabled only until the newer ones have
// closed.
bool ignoresCloseRequest(const Window& window) {
  const bool isBehindAnother =
      std::ranges::any_of(inputs, [](const Input& input) { return isCloseRequest(*input.event); });
  return !window.isOpen() || window.isHandlingCloseRequest() ||
         (!isBehindAnother && !window.isEnabled() && !window.isBusy());
}

// The text that the key copies is meant for the keys that paste behind it. But if the user has copied another text in
// another program since, that one is meant for the later keys, and stays in the clipboard.
void deliverCopyingKey(const Input& input, QWindow& receiver) {
  QClipboard& clipboard = *QGuiApplication::clipboard();
  const QString newestText = clipboard.text();
  QCoreApplication::sendEvent(&receiver, input.event.get());
  const QString copiedText = clipboard.text();
  if (copiedText == newestText)  // nothing was selected
    return;
  for (Input& laterInput : inputs)
    if (laterInput.clipboardText == input.clipboardText)
      laterInput.clipboardText = copiedText;
  if (newestText != input.clipboardText)
    clipboard.setText(newestText);
}

void deliver(const Input& input, QWindow& receiver) {
  if (isCopying(*input.event))
    return deliverCopyingKey(input, receiver);
  const auto* const click = dynamic_cast<const QMouseEvent*>(input.event.get());
  if (click == nullptr) {
    QCoreApplication::sendEvent(&receiver, eventOf(input).get());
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
  if (input.action)
    input.action();
  else if (QWindow* const receiver = receiverOf(input))
    deliver(input, *receiver);
}

void deliverAll() {
  while (!inputs.empty() && !isPaused())
    deliverFirst();
}

}  // namespace

InputQueue::Pause::Pause(QWindow* windowBelow, OpenBox openBox)
    : modalWindow_(ModalScope::window()), openBox_(openBox) {
  pauses.push_back(this);
  if (windowBelow != nullptr)
    fallbackWindow = windowBelow;
}

InputQueue::Pause::~Pause() {
  std::erase(pauses, this);
  deliverLater();
}

bool InputQueue::Pause::isInForce() const {
  const bool isBoxOpen = QApplication::activeModalWidget() != nullptr;
  return modalWindow_ == ModalScope::window() && (!isBoxOpen || openBox_ == OpenBox::Waits);
}

bool InputQueue::take(const QEvent& event, QWindow* window) {
  if (!event.spontaneous())  // the queue has sent it, not the desktop
    return false;
  if (event.type() == QEvent::ShortcutOverride) {
    if (isHoldingInput())
      return true;
    passedShortcut = keyAndTime(event);
    return false;
  }
  if (event.type() == QEvent::KeyPress && keyAndTime(event) == passedShortcut) {
    passedShortcut = {};  // the next press of the same key may have the same time
    return false;
  }
  const Window* const closingWindow = isCloseRequest(event) ? Window::windowToClose(*window) : nullptr;
  if (!isAction(event) && closingWindow == nullptr)
    return false;
  if (closingWindow != nullptr && ignoresCloseRequest(*closingWindow))
    return true;
  if (!isHoldingInput())
    return false;
  const QPointF place =
      event.isSinglePointEvent() ? static_cast<const QSinglePointEvent&>(event).position() : QPointF();
  inputs.push_back({std::shared_ptr<QEvent>(event.clone()), window, place, clipboardTextFor(event)});
  deliverAll();
  return true;
}

bool InputQueue::isHoldingInput() {
  return !inputs.empty() || isPaused();
}

bool InputQueue::isMouseDown() {
  const auto isRelease = [](const Input& input) { return input.event->type() == QEvent::MouseButtonRelease; };
  return QGuiApplication::mouseButtons() != Qt::NoButton || std::ranges::any_of(inputs, isRelease);
}

void InputQueue::append(const QKeyEvent& key, QWindow* window) {
  inputs.push_back({std::shared_ptr<QEvent>(key.clone()), window, {}, {}});
  deliverLater();
}

void InputQueue::append(std::function<void()> action) {
  inputs.push_back({std::make_shared<QEvent>(QEvent::None), {}, {}, {}, std::move(action)});
  deliverLater();
}

std::weak_ptr<QEvent> InputQueue::forward(const QKeyEvent& key, QWindow* window) {
  inputs.push_front({std::shared_ptr<QEvent>(key.clone()), window, {}, clipboardTextFor(key)});
  deliverLater();
  return inputs.front().event;
}

void InputQueue::discard(const std::weak_ptr<QEvent>& forwardedKey) {
  std::erase_if(inputs, [key = forwardedKey.lock()](const Input& input) { return input.event == key; });
}

// Sends the input to a window that takes none, so that only Application sees it. Otherwise Application would not know
// that the user is typing, and what he types on could answer a message box that opens now.
void InputQueue::discardAll() {
  QWindow closedWindow;
  for (const Input& input : std::exchange(inputs, {}))
    if (input.action)
      inputs.push_back(input);
    else
      QCoreApplication::sendEvent(&closedWindow, input.event.get());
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

void InputQueue::returnTypedText() {
  QWindow* const window = inputs.empty() ? nullptr : receiverOf(inputs.front());
  auto* const box = window != nullptr ? qobject_cast<QWidget*>(window->focusObject()) : nullptr;
  if (box == nullptr || !takesText(*box))
    return;
  for (const Input& input : inputs) {
    if (input.event->type() == QEvent::MouseButtonPress)
      return;
    if (input.event->type() != QEvent::KeyPress)
      continue;
    const auto& key = static_cast<const QKeyEvent&>(*input.event);
    // The text box gets the key later, as the program may still be busy with what the box shows.
    if (typesCharacter(key) || key.key() == Qt::Key_Backspace)
      QCoreApplication::postEvent(box, eventOf(input)->clone());
    else if (!key.text().isEmpty())  // else it is Shift, for example
      return;
  }
}

void InputQueue::deliverInSpiteOfPauses() {
  {
    const Pause pause;
    QCoreApplication::processEvents();
  }
  const QScopedValueRollback ignoring(ignoredPauseCount, pauses.size());
  for (std::size_t count = inputs.size(); count > 0 && !isPaused(); --count)
    deliverFirst();
}

}  // namespace platform

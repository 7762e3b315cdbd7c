#include "platform/keyqueue.h"

#include <QGuiApplication>
#include <QPointer>
#include <QWindow>
#include <algorithm>
#include <deque>
#include <utility>
#include <vector>

#include "platform/window.h"

namespace platform {
namespace {

std::deque<std::shared_ptr<QKeyEvent>> keys;
std::vector<const KeyQueue::Pause*> pauses;
QPointer<QWindow> fallbackWindow;  // gets the keys if no window is active
bool isDelivering = false;         // the next key that take() sees comes from the queue

void deliverFirst();

void deliverLater() {
  if (!keys.empty())
    QMetaObject::invokeMethod(
        qApp, [] { deliverFirst(); }, Qt::QueuedConnection);
}

void deliverFirst() {
  if (keys.empty() || KeyQueue::isPaused())
    return;
  const std::shared_ptr<QKeyEvent> key = std::move(keys.front());
  keys.pop_front();
  deliverLater();  // the key may open a window that takes the others
  QWindow* const focusWindow = QGuiApplication::focusWindow();
  if (QWindow* const receiver = focusWindow != nullptr ? focusWindow : fallbackWindow.data()) {
    isDelivering = true;
    QCoreApplication::sendEvent(receiver, key.get());
  }
}

}  // namespace

KeyQueue::Pause::Pause(QWindow* windowBelow) : modalWindow_(ModalScope::window()) {
  pauses.push_back(this);
  if (windowBelow != nullptr)
    fallbackWindow = windowBelow;
}

KeyQueue::Pause::~Pause() {
  std::erase(pauses, this);
  deliverLater();
}

bool KeyQueue::Pause::isInForce() const {
  return modalWindow_ == ModalScope::window();
}

bool KeyQueue::isPaused() {
  return std::ranges::any_of(pauses, &Pause::isInForce);
}

bool KeyQueue::take(const QKeyEvent& key) {
  if (std::exchange(isDelivering, false) || (keys.empty() && !isPaused()))
    return false;
  keys.emplace_back(key.clone());
  deliver();
  return true;
}

void KeyQueue::deliver() {
  while (!keys.empty() && !isPaused())
    deliverFirst();
}

std::weak_ptr<QKeyEvent> KeyQueue::forward(const QKeyEvent& key, QWindow* window) {
  fallbackWindow = window;
  keys.emplace_front(key.clone());
  deliverLater();
  return keys.front();
}

void KeyQueue::discard(const std::weak_ptr<QKeyEvent>& forwardedKey) {
  std::erase(keys, forwardedKey.lock());
}

bool typesCharacter(const QKeyEvent& key) {
  if (key.text().isEmpty() || !key.text().front().isPrint())
    return false;
  const Qt::KeyboardModifiers modifiers = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
  const bool isPlainLetter = key.text().front().toUpper() >= u'A' && key.text().front().toUpper() <= u'Z';
  return modifiers == Qt::NoModifier || (modifiers == (Qt::ControlModifier | Qt::AltModifier) && !isPlainLetter);
}

}  // namespace platform

#pragma once

#include <QKeyEvent>
#include <memory>

class QWidget;
class QWindow;

namespace platform {

// Keys that wait while a window opens or closes. As soon as a window takes input again, it gets them, in their order.
// While a key waits, later ones wait behind it.
class KeyQueue {
 public:
  // Keys wait as long as a Pause exists. Only a modal window that opens meanwhile still takes them.
  class Pause {
   public:
    // If no window is active after the pause, the keys go to windowBelow.
    explicit Pause(QWindow* windowBelow = nullptr);
    ~Pause();
    Pause(const Pause&) = delete;
    Pause& operator=(const Pause&) = delete;

    bool isInForce() const;  // false while a modal window is open that has opened since

   private:
    const QWidget* const modalWindow_;  // at the beginning of the pause
  };

  static bool isPaused();

  // Application asks this for each key that the desktop sends to a window. True: the queue has taken the key.
  static bool take(const QKeyEvent& key);
  static void deliver();  // unless the queue is paused

  // For a key in `window` that is meant for what opens because of it: the key is delivered once more.
  static std::weak_ptr<QKeyEvent> forward(const QKeyEvent& key, QWindow* window);
  static void discard(const std::weak_ptr<QKeyEvent>& forwardedKey);  // does nothing if a window has got the key
};

// Whether the key types a character. On Windows, AltGr counts as Ctrl and Alt. It never types a plain letter, which is
// a shortcut such as Ctrl+Alt+B.
bool typesCharacter(const QKeyEvent& key);

}  // namespace platform

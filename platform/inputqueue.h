#pragma once

#include <QKeyEvent>
#include <functional>
#include <memory>

class QWidget;
class QWindow;

namespace platform {

// What the user types and clicks waits here while a window opens or closes, or while the program waits for a register.
// So does his request to close a window. As soon as the pause is over, the active window gets the keys, and each window
// its own clicks and close request, all in their order. If the user has turned to another program meanwhile, the keys
// go to the window in which he typed them. A key that pastes inserts what he had copied when he pressed the key.
class InputQueue {
 public:
  enum class OpenBox { TakesInput, Waits };  // what a Pause means for a message box that is open when it begins

  // Input waits as long as a Pause exists. Only a modal window that opens meanwhile still takes it.
  class Pause {
   public:
    // If no window is active after the pause, the keys that were typed in a window that has closed go to windowBelow.
    explicit Pause(QWindow* windowBelow = nullptr, OpenBox openBox = OpenBox::TakesInput);
    ~Pause();
    Pause(const Pause&) = delete;
    Pause& operator=(const Pause&) = delete;

    bool isInForce() const;  // false while a modal window is open that takes the input

   private:
    const QWidget* const modalWindow_;  // at the beginning of the pause
    const OpenBox openBox_;
  };

  // Application asks this for each event that the desktop sends to a window. True: the event waits, has waited and was
  // delivered, or is a request to close a window that cannot close now.
  static bool take(const QEvent& event, QWindow* window);

  static bool isHoldingInput();  // whether the next input has to wait
  static bool isMouseDown();     // also after the user has released the button, if the release waits here
  static void append(const QKeyEvent& key, QWindow* window);  // delivers later a key that was typed in `window`
  // For what the user does without keys and mouse: runs the action behind the input that came before it. Input that
  // comes later has to wait for the action.
  static void append(std::function<void()> action);
  // For a key in `window` that is meant for what opens because of it: the key is delivered once more.
  static std::weak_ptr<QEvent> forward(const QKeyEvent& key, QWindow* window);
  static void discard(const std::weak_ptr<QEvent>& forwardedKey);  // does nothing if a window has got the key

  static void discardAll();  // but no actions
  static void discardKeys();
  // For a user who has answered a message box twice: discards the keys that answer a box, up to the first other input.
  static void discardFurtherAnswers();

  // Gives a text box the text that the user has typed there, up to the first other key or click.
  static void returnTypedText();

  // Handles all events, and delivers what the user has done before the call, even while a Pause exists. What he does
  // later waits as usual.
  static void deliverInSpiteOfPauses();
};

}  // namespace platform

#pragma once

#include <QMainWindow>
#include <QPointer>
#include <optional>

namespace platform {

// Many positions and sizes in the code are given in twips. 15 twips are one pixel.
constexpr int twipsToPixels(int twips) {
  return (twips + (twips < 0 ? -7 : 7)) / 15;
}

// The largest window that a screen of 1024 by 768 has room for, besides title bar and task bar.
inline constexpr QSize maxWindowSize(1024, 690);

// A window of the suite. It stays above its parent, the window that opened it. The focus begins in its first input
// control, unless the window has set the focus itself. When the user closes the window, handleCloseRequest() runs; the
// window stays open until closeWithoutAsking() is called.
class Window : public QMainWindow {
  Q_OBJECT

 public:
  enum class Border {
    Sizable,     // can be resized, maximised and closed
    Dialog,      // close only, fixed size
    NoControls,  // fixed size; if the desktop draws a close box all the same, that runs handleCloseRequest()
  };

  explicit Window(Border border, QWidget* parent = nullptr);

  void setContentSizeTwips(int width, int height);  // initial size of the area below the menu bar, as far as it fits
  void moveRelativeTo(const QWidget& window, int xTwips, int yTwips);
  void centreOnScreen();
  void requestCloseOnEscape();  // only for a window that drops nothing without asking
  void showModal();             // returns when the window has closed; until then, only this window takes input
  void repaintNow();            // paints before a long step that handles no events
  void setBusy(bool busy);      // hourglass pointer; the user cannot close a busy window
  bool isBusy() const { return busy_; }
  bool isOpen() const { return state_ == State::Open; }  // false as soon as it is closing
  bool isHandlingCloseRequest() const { return isHandlingCloseRequest_; }
  // For a close event that `handle` receives: returns the window that the user wants to close. Null: the event comes
  // from closeWithoutAsking(), or `handle` does not belong to a visible Window.
  static Window* windowToClose(QWindow& handle);
  void setVisible(bool visible) override;
  // Returns the window in which the user works while this one takes no input: the newest modal window, or a window that
  // this one has opened and waits for. Returns this window if it takes input, or if no other window does.
  QWidget* inputWindow();

 public Q_SLOTS:
  // Asks the window to close, as the user does. Does nothing while the window takes no input.
  void requestClose();
  // Closes the window without calling handleCloseRequest(). If a window calls closeWithoutAsking() in its constructor
  // or in prepareToShow(), the window does not appear.
  void closeWithoutAsking();

 Q_SIGNALS:
  void closed();  // once for every show(): when the window closes, or at once if it does not appear

 protected:
  virtual void prepareToShow() {}                              // runs each time before the window appears
  virtual void handleCloseRequest() { closeWithoutAsking(); }  // runs when the user closes the window
  virtual bool filterKeyPress(QKeyEvent*) { return false; }    // sees each key before the controls; true consumes it

  void changeEvent(QEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  void hideEvent(QHideEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  friend class Application;  // calls filterKeyPress()
  enum class State { Built, Preparing, Cancelled, Open, Closing, Closed };

  bool tryToOpen();
  void fitToScreen();
  void limitContentSize(const QSize& availableSize);
  void scrollIfLargerThan(const QSize& availableSize);
  void placeWithin(const QRect& availableArea);
  void setInitialFocus();
  void clickDefaultButton();

  Border border_;
  State state_ = State::Built;
  QSize contentSize_;
  // Where centreOnScreen() has put the window. If the window is still there when it is shown, it is centred again,
  // because its true size is known only then.
  std::optional<QPoint> centredPosition_;
  bool busy_ = false;
  bool isHandlingCloseRequest_ = false;
  bool closesOnEscape_ = false;
};

// Activates the window below before the closing window disappears, and passes on to it what the user types meanwhile.
// Otherwise the desktop would go on sending keys to the closing window, and they would be lost.
void returnInput(QWidget& closingWindow, QWidget& windowBelow);

// Handles events until the desktop has activated the window, for half a second at most.
void waitUntilActive(const QWidget& window);

// Call this when a window has closed. Waits a moment for the desktop to activate the window below again. Otherwise the
// next keys would be lost, and a discardPendingInput() that follows would drop the activation event, so that the window
// would have no cursor and no shortcuts.
void waitForOwner(const QWidget& closedWindow);

// As long as a ModalScope exists, only its window takes input, and the windows that this window has opened. What the
// user types meanwhile goes to this window even before the desktop has activated it. Qt would drop these keys, so the
// window must not be modal in Qt's sense.
class ModalScope {
 public:
  explicit ModalScope(QWidget& window);
  ~ModalScope();
  ModalScope(const ModalScope&) = delete;
  ModalScope& operator=(const ModalScope&) = delete;

  static QWidget* window();  // the newest modal window, also one that is modal in Qt's sense, or null

 private:
  const std::size_t index_;
};

// Shows the hourglass pointer over a window while a long step runs, and disables the window if asked to. The destructor
// undoes both, however the step ends.
class BusyScope {
 public:
  explicit BusyScope(Window& window, bool disableWindow = false);
  ~BusyScope();
  BusyScope(const BusyScope&) = delete;
  BusyScope& operator=(const BusyScope&) = delete;

 private:
  QPointer<Window> window_;     // the window may be deleted during the step
  QPointer<QWidget> oldFocus_;  // a disabled window loses the focus, and gets it back at the end
  bool wasSelected_;            // whether the text in the control with the focus was selected
  bool wasBusy_;
  bool disablesWindow_;
};

}  // namespace platform

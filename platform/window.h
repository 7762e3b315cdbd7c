#pragma once

#include <QMainWindow>
#include <QPointer>
#include <optional>

namespace platform {

// Positions and sizes that the suite fixes are given in twips, 15 to a pixel.
constexpr int pixels(int twips) {
  return (twips + (twips < 0 ? -7 : 7)) / 15;
}

// What a screen of 1024 by 768 leaves to a window besides its title bar and the desktop's own bar.
inline constexpr QSize largestWindow(1024, 690);

// A window of the suite. It stays above its parent, which is the window that opened it, and begins with the focus in
// its first box unless it has put it elsewhere. However the user closes it, its exit command runs, and only that closes
// it. An entry of the menu bar without a sub-menu is an ordinary action: menuBar()->addAction().
class Window : public QMainWindow {
  Q_OBJECT

 public:
  enum class Border {
    Sizable,     // minimise, maximise, close
    Dialog,      // close only, fixed size
    NoControls,  // fixed size; a desktop that draws a close box all the same has it run the exit command
  };

  explicit Window(Border border, QWidget* parent = nullptr);

  void setClientTwips(int width, int height);                          // the area below the menu bar, as far as it fits
  void placeBy(const QWidget& owner, int rightTwips, int belowTwips);  // relative to the owner's corner
  void centreOnScreen();
  void exitOnEscape();      // for a window whose exit gives nothing up unasked
  void showModal();         // returns when the window has closed
  void repaintNow();        // paints before a long step that handles no events
  void setBusy(bool busy);  // hourglass pointer; the user cannot close a busy window
  bool isBusy() const { return busy_; }
  void setVisible(bool visible) override;

 public Q_SLOTS:
  // Closes the window from its own exit command, asking nothing more. A window that leaves while it is built or loads
  // never appears.
  void leave();

 Q_SIGNALS:
  void closed();  // once for every show(), also when the window did not appear

 protected:
  virtual void load() {}                                 // before the window appears, afresh after each leave()
  virtual void exitCommand() { leave(); }                // what the close box and Alt+F4 do
  virtual bool keyPreview(QKeyEvent*) { return false; }  // sees each key before the controls; true consumes it

  void changeEvent(QEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  void hideEvent(QHideEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  friend class Application;  // hands each key to the preview
  enum class State { Built, Loading, Refused, Open, Closed };

  bool loadOnce();
  void fitToScreen();
  void sizeContents(const QSize& room);
  void scrollBeyond(const QSize& room);
  void keepWithin(const QRect& room);
  void focusFirstBox();
  void activateOpenedWindow();
  void askToExit();

  Border border_;
  State state_ = State::Built;
  QSize client_;
  std::optional<QPoint> centredAt_;  // a window that still stands there wants the middle of its screen
  bool busy_ = false;
  bool exitsOnEscape_ = false;
};

// Hourglass pointer and no input for a window while a long step runs, put right however the step ends.
class BusyScope {
 public:
  explicit BusyScope(Window& window, bool disable = false);
  ~BusyScope();
  BusyScope(const BusyScope&) = delete;
  BusyScope& operator=(const BusyScope&) = delete;

 private:
  QPointer<Window> window_;  // the step may handle events that end the window
  QPointer<QWidget> focus_;  // a disabled window loses it
  bool wasBusy_;
  bool disabled_;
};

}  // namespace platform

#include "platform/application.h"

#include <QAbstractButton>
#include <QCheckBox>
#include <QComboBox>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QScopeGuard>
#include <QWindow>
#include <algorithm>
#include <array>

#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/inputqueue.h"
#include "platform/program.h"
#include "platform/style.h"
#include "platform/textboxes.h"
#include "platform/window.h"

// Stands outside the namespace, because Q_INIT_RESOURCE does not work inside one.
static void registerIconResources() {
  Q_INIT_RESOURCE(resources);
}

namespace platform {

namespace {

// Shows an error, unless the box with the same error is still open. Otherwise a timer that keeps failing would open one
// box after another.
void showError(const QString& error) {
  static QStringList openErrors;
  if (openErrors.contains(error))
    return;
  openErrors << error;
  const auto guard = qScopeGuard([&] { openErrors.removeOne(error); });
  boxes::critical(error);
}

// Puts this program's window back in front if it loses the focus shortly after the start. The user may have started the
// program with a double click in the launcher. The first click has then started it, and the second one brings the
// launcher back to the front. `deadline` is the time until which the second click can come.
void stayInFrontUntil(const QDeadlineTimer& deadline) {
  constexpr int focusDelay = 500;  // milliseconds until the program learns that it has lost the focus
  if (deadline.hasExpired())
    return;
  QObject::connect(qApp, &QGuiApplication::focusWindowChanged, qApp,
                   [end = deadline + focusDelay, lastWindow = QPointer<QWindow>()](QWindow* focusWindow) mutable {
                     if (focusWindow != nullptr) {
                       lastWindow = focusWindow;
                     } else if (lastWindow != nullptr && !end.hasExpired()) {
                       lastWindow->raise();
                       lastWindow->requestActivate();
                     }
                   });
}

bool isEnter(const QKeyEvent& key) {
  return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
}

bool isArrow(const QKeyEvent& key) {
  return key.key() >= Qt::Key_Left && key.key() <= Qt::Key_Down;
}

// Whether the key is a shortcut such as Alt+I or Super+I. On Windows, AltGr counts as Ctrl and Alt, and types a
// character.
bool isShortcut(const QKeyEvent& key) {
  return key.modifiers().testAnyFlags(Qt::AltModifier | Qt::MetaModifier) &&
         !key.modifiers().testFlag(Qt::ControlModifier) && !key.text().isEmpty() && key.text().front().isPrint();
}

// Lets Enter press the button that has the focus. Qt does not do so in every window.
bool clickOnEnter(QObject* receiver, const QKeyEvent& key) {
  auto* const button = qobject_cast<QAbstractButton*>(receiver);
  if (!isEnter(key) || !button || button->inherits("QCheckBox") || button->inherits("QRadioButton"))
    return false;
  button->click();
  return true;
}

// Lets the box in which the user types act as if he had left it, before the click on something else has an effect. By
// itself the box would not do so: a click on a button usually leaves the focus there, and after a look at another
// window the box emits the signal only if the user types again.
void finishEditing(QObject* receiver) {
  const auto* const clickedControl = qobject_cast<QWidget*>(receiver);
  QWidget* const focusedControl = QApplication::focusWidget();
  QLineEdit* const box = lineEditOf(focusedControl);
  if (clickedControl != nullptr && box != nullptr && clickedControl != focusedControl &&
      !focusedControl->isAncestorOf(clickedControl))
    Q_EMIT box->editingFinished();
}

// Prepares a control that is shown for the first time: a click on a button leaves the focus where the user is typing,
// and a text box removes the invisible characters of a pasted text.
void prepareForTyping(QWidget& control) {
  const bool isButton = qobject_cast<QPushButton*>(&control) != nullptr ||
                        qobject_cast<QCheckBox*>(&control) != nullptr ||
                        qobject_cast<QRadioButton*>(&control) != nullptr;
  if (isButton && control.focusPolicy() == Qt::StrongFocus)
    control.setFocusPolicy(Qt::TabFocus);
  if (auto* const box = qobject_cast<QLineEdit*>(&control))
    QObject::connect(box, &QLineEdit::textChanged, box, [box] { keepVisibleText(*box); });
}

// Moves the focus from one button to the one that is clicked. Otherwise Space would press the former button. By
// default, a click on a button does not move the focus, so that it stays in the box where the user was typing.
void moveFocusToClickedButton(QObject* receiver) {
  auto* const button = qobject_cast<QAbstractButton*>(receiver);
  if (button == nullptr || qobject_cast<QAbstractButton*>(QApplication::focusWidget()) == nullptr)
    return;
  // Of several buttons that exclude each other, Qt lets only the checked one take the focus by Tab.
  const bool isExclusive = button->autoExclusive() || button->group() != nullptr;
  if (button->focusPolicy() == Qt::TabFocus || isExclusive)
    button->setFocus(Qt::MouseFocusReason);
}

// Takes the focus from the box in which the user types when he clicks a box that cannot be filled. Otherwise the first
// box would take the text that he means for the second one.
void leaveBoxForGreyOne(QObject* receiver) {
  auto* const clickedControl = qobject_cast<QWidget*>(receiver);
  const bool isBox = lineEditOf(clickedControl) != nullptr || qobject_cast<QComboBox*>(clickedControl) != nullptr;
  const bool takesFocus = isBox && clickedControl->isEnabled() && (clickedControl->focusPolicy() & Qt::ClickFocus) != 0;
  if (isBox && !takesFocus && lineEditOf(clickedControl->window()->focusWidget()) != nullptr)
    clickedControl->window()->setFocus();  // without any focus, the next message box would lead to the first control
}

// Returns the widget that gets a wheel event. Over a combo box, this is the parent of the box: a user who scrolls a
// page would otherwise change the choice below the pointer without noticing.
QWidget* wheelReceiver(QWidget* receiver) {
  for (QWidget* widget = receiver; !widget->isWindow(); widget = widget->parentWidget())
    if (qobject_cast<QComboBox*>(widget) != nullptr)
      return widget->parentWidget();
  return receiver;
}

bool isKey(const QEvent& event) {
  return event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease;
}

// Handles a letter that the user has composed, for example with a dead key. Unlike a key, it comes directly to the
// control, not through the window. Returns false if the control has to take it: a text box for which no keys wait.
// Otherwise the window gets it as a key, but only when Qt has ended the composing. While the letter opens a window, Qt
// would otherwise spoil the next letter that is composed there.
bool passOnAsKey(const QString& letter, const QWidget& control) {
  if (takesText(control) && !InputQueue::isHoldingInput())
    return false;
  InputQueue::append(QKeyEvent(QEvent::KeyPress, 0, Qt::NoModifier, letter), control.window()->windowHandle());
  return true;
}

bool isMouseInput(const QEvent& event) {
  // Not the release of a button: the press may have come before the other window has opened.
  constexpr std::array types{QEvent::MouseButtonPress, QEvent::MouseButtonDblClick, QEvent::MouseMove, QEvent::Wheel,
                             QEvent::TouchBegin};
  return std::ranges::find(types, event.type()) != types.end();
}

// Returns the receiver of input that the desktop has sent to a window. A window that has closed takes no input, and a
// window that waits for another one takes no clicks: null. What the user types is meant for that other window, even if
// the desktop has not activated it yet.
QObject* inputReceiver(QWindow* receiver, const QEvent& event) {
  // A popup still passes keys on: the list that completes a typed text closes and opens with each letter.
  if (!receiver->isVisible() && receiver->type() != Qt::Popup)
    return nullptr;
  auto* const window = qobject_cast<Window*>(QWidget::find(receiver->winId()));
  QWidget* const inputWindow = window != nullptr ? window->inputWindow() : nullptr;
  if (inputWindow == window)
    return receiver;
  return isKey(event) ? inputWindow->windowHandle() : nullptr;
}

// Returns the window in which the user works while the given one waits for it, or the given one if it takes input.
QWidget& windowInUse(Window& window) {
  QWidget* const messageBox = QApplication::activeModalWidget();
  return messageBox != nullptr ? *messageBox : *window.inputWindow();
}

constexpr auto exposedProperty = "hasBeenExposed";  // whether the desktop has exposed the window since its last show()

void trackExposure(QWindow& window, const QEvent& event) {
  if (event.type() == QEvent::Show || (event.type() == QEvent::Expose && window.isExposed()))
    window.setProperty(exposedProperty, event.type() == QEvent::Expose);
}

// Minimises and restores a window together with an owner that waits for it. Some desktops minimise only the window, or
// restore only the owner. The user would then see an owner that takes no input.
void minimiseTogether(QWidget& window, Qt::WindowStates oldState) {
  const bool isMinimised = window.isMinimized();
  if (isMinimised == oldState.testFlag(Qt::WindowMinimized))
    return;
  // GNOME reports a window that opens as minimised until the window's frame is ready.
  if (isMinimised && !window.windowHandle()->property(exposedProperty).toBool())
    return;
  const auto follow = [isMinimised](QWidget& other) {
    other.setWindowState(other.windowState().setFlag(Qt::WindowMinimized, isMinimised));
  };
  auto* const owner =
      window.parentWidget() != nullptr ? qobject_cast<Window*>(window.parentWidget()->window()) : nullptr;
  if (owner != nullptr && &windowInUse(*owner) != owner)
    follow(*owner);
  if (auto* const restoredWindow = qobject_cast<Window*>(&window); restoredWindow != nullptr && !isMinimised)
    follow(windowInUse(*restoredWindow));
}

// A control that is disabled loses the focus. Gives it back when the control is enabled again, unless the user has
// typed or clicked in this window meanwhile, or the program has moved the focus.
class FocusReturner : public QObject {
 public:
  explicit FocusReturner(QApplication& application) : QObject(&application) {
    application.installEventFilter(this);
    connect(&application, &QApplication::focusChanged, this, &FocusReturner::handleFocusChange);
  }

  bool eventFilter(QObject* watched, QEvent* event) override {
    if (disabledControl_ == nullptr)
      return false;
    const bool isInput = event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress;
    if (isInput && watched == disabledControl_->window()->windowHandle())  // gets all input before the controls do
      disabledControl_ = nullptr;
    else if (watched == disabledControl_ && event->type() == QEvent::EnabledChange && disabledControl_->isEnabled())
      std::exchange(disabledControl_, nullptr)->setFocus();
    return false;
  }

 private:
  void handleFocusChange(QWidget* oldControl, QWidget* newControl) {
    if (oldControl != nullptr && !oldControl->isEnabled()) {
      // If the substitute is disabled as well, the focus still belongs to the first control.
      if (disabledControl_ == nullptr || oldControl != substitute_)
        disabledControl_ = oldControl;
      substitute_ = newControl;
    } else if (disabledControl_ != nullptr && newControl != nullptr && newControl != substitute_ &&
               newControl->window() == disabledControl_->window()) {
      disabledControl_ = nullptr;
    }
  }

  QPointer<QWidget> disabledControl_;
  QPointer<QWidget> substitute_;  // the control to which Qt has given the focus instead
};

// Wayland lets no program place or activate its windows. Where there is an X server, too, the suite uses that, unless
// the user has chosen otherwise.
void preferX11() {
  if (qEnvironmentVariableIsSet("WAYLAND_DISPLAY") && qEnvironmentVariableIsSet("DISPLAY") &&
      !qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
    qputenv("QT_QPA_PLATFORM", "xcb;wayland");
}

// On Linux, Qt takes over habits of the desktop. On GNOME and its like, a group box would then take the Enter that is
// meant for its text boxes, and file boxes would replace files without a question. Each key would pass through an input
// method and come back only later, when its window may have closed.
void ignoreDesktopHabits() {
#ifdef Q_OS_LINUX
  QGuiApplication::setDesktopSettingsAware(false);
  for (const char* const variable : {"QT_QPA_PLATFORMTHEME", "QT_IM_MODULE", "QT_IM_MODULES"})
    qunsetenv(variable);
#endif
}

int& prepareDesktop(int& argc) {
  preferX11();
  ignoreDesktopHabits();
  return argc;
}

}  // namespace

Application::Application(int& argc, char** argv)
    : QApplication(prepareDesktop(argc), argv), clickFilter_(launchClickDeadline()) {
  stayInFrontUntil(launchClickDeadline());
  registerIconResources();
  applyStyle(*this);
  boxes::setLanguage(boxes::currentLanguage());
  new FocusReturner(*this);
  installEventFilter(this);
  // A message box that is deleted when its owner has the focus already tells Qt that nothing has it. Qt would then
  // compose no letters until the focus moves.
  connect(this, &QGuiApplication::focusObjectChanged, [](const QObject* newFocus) {
    if (newFocus == nullptr)
      inputMethod()->update(Qt::ImEnabled);
  });
}

// Returns false for a key that would answer a message box by mistake, or lead the user past the record that he sees.
bool Application::acceptFromDesktop(QEvent& event) {
  if (event.type() == QEvent::MouseButtonPress)
    typingFilter_.endText();
  if (!isKey(event))
    return true;
  auto& key = static_cast<QKeyEvent&>(event);
  if (key.timestamp() != 0)
    trackRepetition(key);
  if (event.type() == QEvent::KeyRelease)
    return true;
  constexpr quint64 scannerPause = 50;  // milliseconds; no hand presses a key twice as quickly
  const quint64 lastPressTime = std::exchange(lastPressTime_, key.timestamp());
  const bool isQuick = lastPressTime != 0 && key.timestamp() - lastPressTime < scannerPause;
  quickKeyCount_ = isQuick ? quickKeyCount_ + 1 : 1;
  quickEnterCount_ = !isEnter(key) ? 0 : isQuick ? quickEnterCount_ + 1 : 1;
  const bool isSecondDelivery = key.timestamp() == 0;  // while a screen reader listens
  if (isSecondDelivery)
    key.setTimestamp(keyTimes_.value(key.key()).press);
  clickFilter_.endDoubleClick();
  // An arrow key that is held down repeats faster than a register answers. When the user lets go, he means the record
  // that he sees, so the repeated presses that have waited until it was read do not count.
  // The InputQueue delivers these presses. A second delivery for a screen reader comes from Qt, past the InputQueue.
  // While a record is read, it is dropped as well, because it would begin to read the next one.
  const bool comesTooLate = isSecondDelivery ? InputQueue::isHoldingInput() : !key.spontaneous();
  if (comesTooLate && isArrow(key) && isRepeated(key))
    return false;
  return typingFilter_.accept(key);
}

bool Application::isDoubleEnter() {
  return static_cast<const Application*>(qApp)->quickEnterCount_ > 1;
}

bool Application::isDoubleEnterBehindText() {
  const auto& self = *static_cast<const Application*>(qApp);
  return self.quickEnterCount_ > 1 && self.quickKeyCount_ > self.quickEnterCount_;
}

// Finds out whether the key is still held down. A repeated press has the same time as the release before it, but so has
// the second one of two that a remote desktop delivers at once. So the key must have been down for a while.
void Application::trackRepetition(const QKeyEvent& key) {
  constexpr quint64 minRepeatDelay = 150;  // milliseconds
  const quint64 time = key.timestamp();
  KeyTimes& times = keyTimes_[key.key()];
  if (key.type() == QEvent::KeyRelease) {
    times.release = time;
    return;
  }
  times.isRepeated = time == times.release && time - times.press >= minRepeatDelay;
  if (!times.isRepeated)
    times.press = time;
}

// Windows and Wayland mark each repeated press, and so do tests, whose keys have no scan code. Under X11, Qt leaves out
// many, and marks others by mistake. While a screen reader listens, Qt delivers each key a second time, and without its
// time: then its first delivery counts.
bool Application::isRepeated(const QKeyEvent& keyPress) const {
  const bool hasReliableMark =
      keyPress.nativeScanCode() == 0 || platformName() == u"windows" || platformName().startsWith(u"wayland");
  return hasReliableMark ? keyPress.isAutoRepeat() : keyTimes_.value(keyPress.key()).isRepeated;
}

// Returns false for a key that the user did not mean. Enter that is still held down from the last message box must not
// answer the next one, so a repeated Enter counts only in text boxes of several lines. Space that has opened a window
// and is still held down must not fill a text box there.
bool Application::isDeliberate(QWidget& receiver, const QKeyEvent& keyPress) {
  if (isEnter(keyPress)) {
    const bool isMultiLine = receiver.inherits("QTextEdit") || receiver.inherits("QPlainTextEdit");
    return isMultiLine || !isRepeated(keyPress);
  }
  if (keyPress.key() == Qt::Key_Space) {
    if (!isRepeated(keyPress))
      spaceWindow_ = receiver.window();
    return receiver.window() == spaceWindow_;
  }
  return true;
}

// Returns false for input that the user did not mean.
bool Application::isDeliberate(QWidget& receiver, const QEvent& event) {
  switch (event.type()) {
    case QEvent::KeyPress:
      return isDeliberate(receiver, static_cast<const QKeyEvent&>(event));
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
      return clickFilter_.accept(receiver, static_cast<const QMouseEvent&>(event));
    default:
      return true;
  }
}

// Drops a shortcut that the window does not have. Otherwise a text box would type its letter, and a list box would
// choose an entry that begins with it. notify() would be too early for a key that has waited in the InputQueue: only
// then does Qt look for its shortcut.
bool Application::eventFilter(QObject* receiver, QEvent* event) {
  if (event->type() != QEvent::KeyPress || !receiver->isWidgetType())
    return false;
  const auto& control = *static_cast<const QWidget*>(receiver);
  const bool takesLetters = takesText(control) || qobject_cast<const QComboBox*>(&control) != nullptr;
  return takesLetters && isShortcut(static_cast<const QKeyEvent&>(*event));
}

bool Application::notify(QObject* receiver, QEvent* event) {
  try {
    if (receiver->isWindowType() && InputQueue::take(*event, static_cast<QWindow*>(receiver))) {
      // A window that waits has not closed. A shortcut must be accepted, so that it comes once more, as a key. Qt looks
      // for its command again when the queue sends the key.
      event->setAccepted(event->type() != QEvent::Close);
      return true;
    }
    if (receiver->isWindowType() && (isKey(*event) || isMouseInput(*event)))
      receiver = acceptFromDesktop(*event) ? inputReceiver(static_cast<QWindow*>(receiver), *event) : nullptr;
    if (receiver == nullptr)
      return true;
    if (receiver->isWidgetType() && !isDeliberate(*static_cast<QWidget*>(receiver), *event))
      return true;
    if (event->type() == QEvent::InputMethod && receiver->isWidgetType()) {
      const QString& letter = static_cast<QInputMethodEvent*>(event)->commitString();
      if (!letter.isEmpty() && passOnAsKey(letter, *static_cast<QWidget*>(receiver)))
        return true;
    }
    if (event->type() == QEvent::MouseButtonPress) {
      const bool isMouseDown = InputQueue::isMouseDown();
      finishEditing(receiver);
      // If a message box has opened and got the release of the mouse button, the clicked button would stay down.
      if (isMouseDown && !InputQueue::isMouseDown() && qobject_cast<QAbstractButton*>(receiver) != nullptr)
        return true;
      moveFocusToClickedButton(receiver);
      leaveBoxForGreyOne(receiver);
    }
    if (receiver->isWindowType())
      trackExposure(*static_cast<QWindow*>(receiver), *event);
    if (event->type() == QEvent::WindowStateChange && receiver->isWidgetType())
      minimiseTogether(*static_cast<QWidget*>(receiver), static_cast<QWindowStateChangeEvent*>(event)->oldState());
    if (event->type() == QEvent::Wheel && receiver->isWidgetType())
      receiver = wheelReceiver(static_cast<QWidget*>(receiver));
    if (event->type() == QEvent::Polish && receiver->isWidgetType())
      prepareForTyping(*static_cast<QWidget*>(receiver));
    if (event->type() == QEvent::KeyPress && receiver->isWidgetType()) {
      auto* window = qobject_cast<Window*>(static_cast<QWidget*>(receiver)->window());
      auto* key = static_cast<QKeyEvent*>(event);
      if (isEnter(*key))
        key->setModifiers(Qt::NoModifier);  // Qt's boxes ignore Enter while Shift is still down from the last letter
      if (window && window->isEnabled() && (window->filterKeyPress(key) || clickOnEnter(receiver, *key)))
        return true;
    }
    const bool isHandled = QApplication::notify(receiver, event);
    // Otherwise Qt would compose letters only in text boxes. But what the user types elsewhere may be meant for the
    // text box to which it leads.
    if (event->type() == QEvent::InputMethodQuery)
      static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, true);
    return isHandled;
  } catch (const RunTimeError& error) {
    showError(QStringLiteral("%1 - %2").arg(error.number()).arg(error.description()));
  } catch (const std::exception& error) {
    showError(QString::fromUtf8(error.what()));
  }
  return true;
}

}  // namespace platform

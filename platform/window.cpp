#include "platform/window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QLayout>
#include <QLineEdit>
#include <QMenuBar>
#include <QPushButton>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QScreen>
#include <QScrollArea>
#include <QStyle>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <array>
#include <memory>
#include <utility>
#include <vector>

#include "platform/inputqueue.h"
#include "platform/textboxes.h"

namespace platform {

namespace {

std::vector<QPointer<QWidget>> modalWindows;  // of all ModalScopes; the newest is the last

// Skips windows that have closed or been deleted although their scope still exists.
QWidget* newestModalWindow() {
  const auto newest = std::find_if(modalWindows.rbegin(), modalWindows.rend(),
                                   [](const auto& window) { return window && window->isVisible(); });
  return newest != modalWindows.rend() ? newest->data() : nullptr;
}

constexpr int titleBarHeight = 32;  // an estimate: the true height is known only after the window has appeared

QPoint centredTopLeft(const QRect& area, const QSize& size) {
  return area.center() - QPoint(size.width() / 2, (size.height() + titleBarHeight) / 2);
}

Qt::WindowFlags flagsOf(Window::Border border, bool hasParent) {
  // Qt::Dialog is the only kind of window that every desktop keeps above its parent.
  const Qt::WindowFlags baseFlags =
      (hasParent ? Qt::Dialog : Qt::Window) | Qt::CustomizeWindowHint | Qt::WindowTitleHint;
  const Qt::WindowFlags closableFlags = baseFlags | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
  switch (border) {
    case Window::Border::Sizable:
      return hasParent ? closableFlags | Qt::WindowMaximizeButtonHint : Qt::Window;
    case Window::Border::Dialog:
      return closableFlags | Qt::MSWindowsFixedSizeDialogHint;
    case Window::Border::NoControls:
      return baseFlags | Qt::MSWindowsFixedSizeDialogHint;
  }
  return Qt::Window;
}

bool isOwnedBy(const QObject& window, const QObject& owner) {
  return &window == &owner || (window.parent() != nullptr && isOwnedBy(*window.parent(), owner));
}

bool canTakeFocus(const QWidget& control) {
  return control.isEnabled() && control.isVisibleTo(control.window()) && control.focusPolicy() != Qt::NoFocus;
}

bool isInputControl(const QWidget& control) {
  const auto isA = [&control](const char* className) { return control.inherits(className); };
  if (control.property("readOnly").toBool() || isA("QScrollArea") || isA("platform::LogList"))
    return false;
  return std::ranges::any_of(
      std::array{"QLineEdit", "QComboBox", "QAbstractSpinBox", "QCheckBox", "QRadioButton", "QAbstractScrollArea"},
      isA);
}

// A scroll area that scrolls to the control with the focus. If the control is taller than the area, its top is shown.
class ScrollArea : public QScrollArea {
 public:
  explicit ScrollArea(QWidget* content) {
    setFrameShape(NoFrame);
    setWidgetResizable(true);
    setWidget(content);
    setFocusPolicy(Qt::NoFocus);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* newFocus) {
      // A control that is being clicked must not move away below the mouse.
      if (newFocus != nullptr && !InputQueue::isMouseDown() && widget()->isAncestorOf(newFocus))
        QTimer::singleShot(0, newFocus,
                           [this, newFocus] { scrollToControl(*newFocus); });  // once the layout has placed the control
    });
  }

 protected:
  // The window leads from box to box with the arrow keys.
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Up || event->key() == Qt::Key_Down)
      event->ignore();
    else
      QScrollArea::keyPressEvent(event);
  }

 private:
  void scrollToControl(const QWidget& control) {
    const QRect rect(control.mapTo(widget(), QPoint()), control.size());
    ensureVisible(rect.right(), rect.bottom());
    ensureVisible(rect.left(), rect.top());
  }
};

}  // namespace

Window::Window(Border border, QWidget* parent)
    : QMainWindow(parent, flagsOf(border, parent != nullptr)), border_(border) {
  // The menu bar stays inside the window. A native menu bar outside the window would not run commands that stand
  // directly in the bar, not in a menu.
  menuBar()->setNativeMenuBar(false);
  // On an enlarged display, X11 desktops change a window's size in steps of a few pixels. They count the steps from the
  // minimum size if there is no base size, so the window would shrink again and again as its minimum size changes.
  setBaseSize(1, 1);
  if (border != Border::Sizable)
    layout()->setSizeConstraint(QLayout::SetFixedSize);
}

void Window::setContentSizeTwips(int width, int height) {
  contentSize_ = QSize(twipsToPixels(width), twipsToPixels(height));
}

void Window::moveRelativeTo(const QWidget& window, int xTwips, int yTwips) {
  move(window.pos() + QPoint(twipsToPixels(xTwips), twipsToPixels(yTwips)));
}

// Centres the window on the screen. Its true size is known only when it appears, so placeWithin() then centres it
// again.
void Window::centreOnScreen() {
  move(centredTopLeft(screen()->availableGeometry(), isVisible() ? size() : QSize(0, 0)));
  centredPosition_ = pos();
}

void Window::requestCloseOnEscape() {
  closesOnEscape_ = true;
}

void Window::setVisible(bool visible) {
  if (visible && state_ != State::Open && !tryToOpen()) {
    Q_EMIT closed();
    return;
  }
  QMainWindow::setVisible(visible);
}

// Returns false if the window has called closeWithoutAsking(), in its constructor or in prepareToShow().
bool Window::tryToOpen() {
  // closed() is emitted even if prepareToShow() throws, because the code that opened the window may wait for this
  // signal.
  auto guard = qScopeGuard([this] {
    state_ = State::Closed;
    Q_EMIT closed();
  });
  if (state_ != State::Cancelled) {
    state_ = State::Preparing;
    prepareToShow();
  }
  guard.dismiss();
  const bool isCancelled = state_ == State::Cancelled;
  state_ = isCancelled ? State::Closed : State::Open;
  if (isCancelled)
    return false;
  fitToScreen();
  setInitialFocus();
  return true;
}

void Window::fitToScreen() {
  const QScreen* targetScreen = parentWidget() ? parentWidget()->screen() : nullptr;
  if (testAttribute(Qt::WA_Moved))
    targetScreen = QGuiApplication::screenAt(pos());
  const QRect availableArea =
      (targetScreen ? targetScreen : screen())->availableGeometry().adjusted(0, 0, 0, -titleBarHeight);
  const QSize maxSize = availableArea.size().boundedTo(maxWindowSize);
  limitContentSize(maxSize);
  scrollIfLargerThan(availableArea.size());
  const bool keepSize = testAttribute(Qt::WA_Resized) && border_ == Border::Sizable;
  resize((keepSize ? size() : sizeHint()).boundedTo(maxSize).expandedTo(layout()->totalMinimumSize()));
  placeWithin(availableArea);
}

// Limits the initial size of the contents to what fits on the screen, but never to less than the controls need. In a
// window of fixed size, the preferred size of the contents is limited in the same way.
void Window::limitContentSize(const QSize& availableSize) {
  QWidget* const content = centralWidget();
  if (!content)
    return;
  const QSize minSize = content->minimumSizeHint().expandedTo(content->minimumSize());
  const int barsHeight = qMax(0, layout()->totalMinimumSize().height() - minSize.height());
  const QSize maxContentSize = (availableSize - QSize(0, barsHeight)).expandedTo(minSize);
  if (contentSize_.isValid())
    content->setMinimumSize(std::exchange(contentSize_, QSize()).boundedTo(maxContentSize).expandedTo(minSize));
  if (border_ != Border::Sizable && content->sizeHint().width() > maxContentSize.width())
    content->setMaximumWidth(maxContentSize.width());
  if (border_ != Border::Sizable && content->sizeHint().height() > maxContentSize.height())
    content->setMaximumHeight(maxContentSize.height());
}

// Gives the contents scroll bars if they need more room than the screen has.
void Window::scrollIfLargerThan(const QSize& availableSize) {
  const QSize excess = (layout()->totalMinimumSize() - availableSize).expandedTo(QSize(0, 0));
  if (excess.isNull() || !centralWidget())
    return;
  const QPointer<QWidget> oldFocus = focusWidget();
  const QSize minSize = layout()->totalMinimumSize();
  QWidget* content = takeCentralWidget();
  QSize areaSize = content->minimumSizeHint().expandedTo(content->minimumSize());
  const QSize maxAreaSize = availableSize - (minSize - areaSize);
  const int scrollBarExtent = style()->pixelMetric(QStyle::PM_ScrollBarExtent);
  areaSize += QSize(excess.height() > 0 ? scrollBarExtent : 0, excess.width() > 0 ? scrollBarExtent : 0);
  auto* scrollArea = new ScrollArea(content);
  scrollArea->setMinimumSize(areaSize.boundedTo(maxAreaSize));
  setCentralWidget(scrollArea);
  if (oldFocus)
    oldFocus->setFocus();
}

// Centres the window if it has no place yet, and moves it onto the screen. If the window is too large, its top left
// corner stays visible, because the title bar is needed to move and close the window.
void Window::placeWithin(const QRect& availableArea) {
  QPoint topLeft = pos();
  const bool hasPosition = testAttribute(Qt::WA_Moved);
  if (centredPosition_ == topLeft || (!hasPosition && !parentWidget()))
    topLeft = centredTopLeft(availableArea.adjusted(0, 0, 0, titleBarHeight), size());
  else if (!hasPosition)
    topLeft = centredTopLeft(parentWidget()->window()->geometry(), size());
  const int maxX = qMax(availableArea.left(), availableArea.right() + 1 - width());
  const int maxY = qMax(availableArea.top(), availableArea.bottom() + 1 - height());
  move(qBound(availableArea.left(), topLeft.x(), maxX), qBound(availableArea.top(), topLeft.y(), maxY));
}

// Gives the focus to the first input control, unless a control has it already.
void Window::setInitialFocus() {
  if (focusWidget() && canTakeFocus(*focusWidget()))
    return;
  for (QWidget* control = nextInFocusChain(); control != this; control = control->nextInFocusChain()) {
    if (control->window() == this && isInputControl(*control) && canTakeFocus(*control) &&
        control->focusPolicy() & Qt::TabFocus)
      return control->setFocus();
  }
}

QWidget* Window::inputWindow() {
  if (QApplication::activeModalWidget() != nullptr)
    return this;  // a message box: it must not be answered by what the user types here
  if (QWidget* const modal = newestModalWindow(); modal != nullptr && !isOwnedBy(*this, *modal)) {
    auto* const window = qobject_cast<Window*>(modal);
    return window != nullptr ? window->inputWindow() : modal;
  }
  if (isEnabled())
    return this;
  const QList<Window*> ownedWindows = findChildren<Window*>();
  const auto newest = std::find_if(ownedWindows.rbegin(), ownedWindows.rend(), [](const Window* window) {
    return window->isVisible() && window->isEnabled() && window->windowType() == Qt::Dialog;
  });
  return newest != ownedWindows.rend() ? *newest : this;
}

void Window::showModal() {
  const ModalScope scope(*this);
  show();
  if (!isVisible())
    return;
  QEventLoop loop;
  const QPointer<Window> self = this;
  // What the user goes on typing is meant for what the caller does next, for example for the next row of a table.
  std::optional<InputQueue::Pause> pause;
  connect(this, &Window::closed, &loop, [&] {
    pause.emplace(parentWidget() != nullptr ? parentWidget()->window()->windowHandle() : nullptr);
    loop.quit();
  });
  connect(this, &QObject::destroyed, &loop, &QEventLoop::quit);
  loop.exec();
  if (self)
    waitForOwner(*this);
}

void Window::repaintNow() {
  // A window that has just been shown cannot be painted before the system exposes it.
  const QDeadlineTimer deadline(500);
  const InputQueue::Pause pause;
  while (isVisible() && windowHandle() && !windowHandle()->isExposed() && !deadline.hasExpired())
    QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
  repaint();
}

void Window::setBusy(bool busy) {
  busy_ = busy;
  if (busy)
    setCursor(Qt::WaitCursor);
  else
    unsetCursor();
}

void Window::closeWithoutAsking() {
  if (state_ == State::Built || state_ == State::Preparing)
    state_ = State::Cancelled;
  if (state_ != State::Open)
    return;
  state_ = State::Closing;
  if (parentWidget() != nullptr && parentWidget()->window()->isEnabled())
    returnInput(*this, *parentWidget()->window());
  state_ = State::Closed;
  close();
}

void Window::changeEvent(QEvent* event) {
  QMainWindow::changeEvent(event);
  // When a window is disabled, Qt also disables the windows that it owns. An owned window then enables itself again
  // here, because the user works in it while its owner waits.
  if (event->type() == QEvent::EnabledChange && !isEnabled() && !testAttribute(Qt::WA_ForceDisabled))
    setEnabled(true);
  // The user has clicked this window although he can work only in another one, so he is led there. KDE activates this
  // window also when he minimises the other one, which must then stay minimised. KDE reports that only a moment later.
  constexpr int reportDelay = 100;  // milliseconds
  if (event->type() == QEvent::ActivationChange && QApplication::activeWindow() == this && inputWindow() != this)
    QTimer::singleShot(reportDelay, this, [this] {
      if (isActiveWindow() && !inputWindow()->isMinimized())
        inputWindow()->activateWindow();
    });
}

void Window::requestClose() {
  const bool isBoxOpen = QApplication::activeModalWidget() != nullptr;
  if (state_ != State::Open || !isEnabled() || busy_ || isHandlingCloseRequest_ || isBoxOpen || inputWindow() != this)
    return;
  const QScopedValueRollback handling(isHandlingCloseRequest_, true);
  handleCloseRequest();
}

Window* Window::windowToClose(QWindow& handle) {
  auto* const window = handle.isVisible() ? qobject_cast<Window*>(QWidget::find(handle.winId())) : nullptr;
  return window != nullptr && window->state_ != State::Closed ? window : nullptr;
}

void Window::closeEvent(QCloseEvent* event) {
  requestClose();
  event->setAccepted(state_ != State::Open);
}

void Window::keyPressEvent(QKeyEvent* event) {
  const int key = event->key();
  auto* const textBox = qobject_cast<QLineEdit*>(focusWidget());
  if (closesOnEscape_ && key == Qt::Key_Escape)
    requestClose();
  else if (textBox != nullptr && (key == Qt::Key_Up || key == Qt::Key_Down))
    focusNeighbour(*textBox, key == Qt::Key_Up ? Direction::Up : Direction::Down);
  else if (key == Qt::Key_Return || key == Qt::Key_Enter)
    clickDefaultButton();
  else if (typesCharacter(*event))
    QApplication::beep();  // no control has taken the character, and the user may be looking elsewhere
  else
    QMainWindow::keyPressEvent(event);
}

void Window::clickDefaultButton() {
  const QList<QPushButton*> buttons = findChildren<QPushButton*>();
  const auto button = std::ranges::find_if(buttons, [this](const QPushButton* each) {
    return each->isDefault() && each->isVisible() && each->window() == this;
  });
  if (button != buttons.end())
    (*button)->click();
}

void Window::hideEvent(QHideEvent* event) {
  QMainWindow::hideEvent(event);
  if (!event->spontaneous())  // else the window was only minimised
    Q_EMIT closed();
}

void waitUntilActive(const QWidget& window) {
  constexpr int activationTimeout = 500;
  const QDeadlineTimer deadline(activationTimeout);
  const QPointer<const QWidget> expectedWindow = &window;  // the user may close it meanwhile, and its owner delete it
  do {
    QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
  } while (expectedWindow != nullptr && !expectedWindow->isActiveWindow() && !deadline.hasExpired());
}

void returnInput(QWidget& closingWindow, QWidget& windowBelow) {
  const QWidget* const activeWindow = QApplication::activeWindow();
  const bool isUserHere = activeWindow == &closingWindow || activeWindow == &windowBelow;
  if (!isUserHere || !windowBelow.isVisible())
    return;
  const auto modalWindow = std::ranges::find(modalWindows, QPointer<QWidget>(&closingWindow));
  const bool isModal = modalWindow != modalWindows.end();
  if (isModal)
    modalWindow->clear();
  const InputQueue::Pause pause(windowBelow.windowHandle());
  // If the closing window has been open only for a moment, the desktop has yet to activate it. This must happen first:
  // otherwise the closing window would get the keys that are meant for the window below.
  if (isModal)
    waitUntilActive(closingWindow);
  windowBelow.activateWindow();
  waitUntilActive(windowBelow);
}

void waitForOwner(const QWidget& closedWindow) {
  constexpr int activationTimeout = 250;
  const QDeadlineTimer deadline(closedWindow.parentWidget() != nullptr ? activationTimeout : 0);
  const auto isOtherWindowActive = [&closedWindow] {
    return QApplication::activeWindow() != nullptr && QApplication::activeWindow() != &closedWindow;
  };
  const InputQueue::Pause pause;
  while (!deadline.hasExpired() && !isOtherWindowActive())
    QCoreApplication::processEvents();
}

ModalScope::ModalScope(QWidget& window) : index_(modalWindows.size()) {
  modalWindows.emplace_back(&window);
}

ModalScope::~ModalScope() {
  modalWindows.resize(index_);
}

QWidget* ModalScope::window() {
  if (qobject_cast<QApplication*>(QCoreApplication::instance()) == nullptr)  // a program without windows
    return nullptr;
  QWidget* const qtModalWindow = QApplication::activeModalWidget();
  return qtModalWindow != nullptr ? qtModalWindow : newestModalWindow();
}

BusyScope::BusyScope(Window& window, bool disableWindow)
    : window_(&window),
      oldFocus_(window.focusWidget()),
      wasSelected_(lineEditOf(oldFocus_) != nullptr && lineEditOf(oldFocus_)->hasSelectedText()),
      wasBusy_(window.isBusy()),
      disablesWindow_(disableWindow && window.isEnabled()) {
  window.setBusy(true);
  if (disablesWindow_)
    window.setEnabled(false);
}

BusyScope::~BusyScope() {
  if (!window_)
    return;
  window_->setBusy(wasBusy_);
  if (!disablesWindow_)
    return;
  window_->setEnabled(true);
  if (oldFocus_)
    oldFocus_->setFocus();
  if (wasSelected_ && lineEditOf(oldFocus_) != nullptr)
    lineEditOf(oldFocus_)->selectAll();
}

}  // namespace platform

#include "platform/window.h"

#include <QCloseEvent>
#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QGuiApplication>
#include <QLayout>
#include <QMenuBar>
#include <QScopeGuard>
#include <QScreen>
#include <QScrollArea>
#include <QStyle>
#include <QWindow>
#include <utility>

namespace platform {

namespace {

constexpr int titleBarHeight = 32;  // the system tells the true one only after the window has appeared

Qt::WindowFlags flagsOf(Window::Border border) {
  constexpr Qt::WindowFlags bare = Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint;
  switch (border) {
    case Window::Border::Sizable:
      return Qt::Window;
    case Window::Border::Dialog:
      return bare | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint | Qt::MSWindowsFixedSizeDialogHint;
    case Window::Border::NoControls:
      return bare | Qt::MSWindowsFixedSizeDialogHint;
  }
  return Qt::Window;
}

}  // namespace

Window::Window(Border border, QWidget* parent) : QMainWindow(parent, flagsOf(border)), border_(border) {
  // A menu bar outside the window would not run the entries that act at once.
  menuBar()->setNativeMenuBar(false);
  if (border != Border::Sizable)
    layout()->setSizeConstraint(QLayout::SetFixedSize);
}

void Window::setClientTwips(int width, int height) {
  client_ = QSize(pixels(width), pixels(height));
}

void Window::placeBy(const QWidget& owner, int rightTwips, int belowTwips) {
  move(owner.pos() + QPoint(pixels(rightTwips), pixels(belowTwips)));
}

void Window::centreOnScreen() {
  const QSize size = client_.isEmpty() ? sizeHint() : client_;
  const QRect available = screen()->availableGeometry();
  move(available.center() - QPoint(size.width() / 2, (size.height() + titleBarHeight) / 2));
}

void Window::setVisible(bool visible) {
  if (visible && state_ != State::Open && !loadOnce()) {
    Q_EMIT closed();
    return;
  }
  QMainWindow::setVisible(visible);
}

// False when the window left meanwhile.
bool Window::loadOnce() {
  // The opener waits for closed(), whatever goes wrong here.
  auto failed = qScopeGuard([this] {
    state_ = State::Closed;
    Q_EMIT closed();
  });
  if (state_ != State::Refused) {
    state_ = State::Loading;
    load();
  }
  failed.dismiss();
  const bool refused = state_ == State::Refused;
  state_ = refused ? State::Closed : State::Open;
  if (!refused)
    fitToScreen();
  return !refused;
}

void Window::fitToScreen() {
  if (centralWidget() && client_.isValid())
    centralWidget()->setMinimumSize(std::exchange(client_, QSize()));
  const QScreen* place = QGuiApplication::screenAt(pos());
  const QRect room = (place ? place : screen())->availableGeometry().adjusted(0, 0, 0, -titleBarHeight);
  scrollBeyond(room.size());
  if (!testAttribute(Qt::WA_Resized))
    resize(sizeHint().boundedTo(room.size()));
  if (testAttribute(Qt::WA_Moved)) {
    const int lastX = qMax(room.left(), room.right() + 1 - width());
    const int lastY = qMax(room.top(), room.bottom() + 1 - height());
    move(qBound(room.left(), x(), lastX), qBound(room.top(), y(), lastY));
  }
}

// The contents keep their full size and scroll where there is too little room for them.
void Window::scrollBeyond(const QSize& room) {
  const QSize excess = (layout()->totalMinimumSize() - room).expandedTo(QSize(0, 0));
  if (excess.isNull() || !centralWidget())
    return;
  QWidget* content = takeCentralWidget();
  QSize shown = content->minimumSizeHint().expandedTo(content->minimumSize()) - excess;
  const int scrollBar = style()->pixelMetric(QStyle::PM_ScrollBarExtent);
  if (excess.width() == 0)
    shown.rwidth() += scrollBar;
  if (excess.height() == 0)
    shown.rheight() += scrollBar;
  auto* area = new QScrollArea;
  area->setFrameShape(QFrame::NoFrame);
  area->setWidgetResizable(true);
  area->setWidget(content);
  area->setMinimumSize(shown);
  setCentralWidget(area);
}

void Window::showModal() {
  const QPointer<Window> self = this;
  setWindowModality(Qt::ApplicationModal);
  show();
  if (isVisible()) {
    QEventLoop loop;
    connect(this, &Window::closed, &loop, &QEventLoop::quit);
    connect(this, &QObject::destroyed, &loop, &QEventLoop::quit);
    loop.exec();
  }
  if (self)
    setWindowModality(Qt::NonModal);
}

void Window::repaintNow() {
  // A window that has just been shown has no place to paint on before the system gives it one.
  const QDeadlineTimer patience(500);
  while (isVisible() && windowHandle() && !windowHandle()->isExposed() && !patience.hasExpired())
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 10);
  repaint();
}

void Window::setBusy(bool busy) {
  busy_ = busy;
  if (busy)
    setCursor(Qt::WaitCursor);
  else
    unsetCursor();
}

void Window::leave() {
  if (state_ == State::Built || state_ == State::Loading)
    state_ = State::Refused;
  if (state_ != State::Open)
    return;
  state_ = State::Closed;
  close();
}

void Window::changeEvent(QEvent* event) {
  QMainWindow::changeEvent(event);
  // Qt disables the windows of a disabled owner too, yet an editor works while its owner waits.
  if (event->type() == QEvent::EnabledChange && !isEnabled() && !testAttribute(Qt::WA_ForceDisabled))
    setEnabled(true);
}

void Window::closeEvent(QCloseEvent* event) {
  if (state_ == State::Open && border_ != Border::NoControls && isEnabled())
    exitCommand();
  event->setAccepted(state_ != State::Open);
}

void Window::hideEvent(QHideEvent* event) {
  QMainWindow::hideEvent(event);
  if (!event->spontaneous())  // else only minimised
    Q_EMIT closed();
}

BusyScope::BusyScope(Window& window, bool disable)
    : window_(&window),
      focus_(window.focusWidget()),
      wasBusy_(window.isBusy()),
      disabled_(disable && window.isEnabled()) {
  window.setBusy(true);
  if (disabled_)
    window.setEnabled(false);
}

BusyScope::~BusyScope() {
  if (!window_)
    return;
  window_->setBusy(wasBusy_);
  if (!disabled_)
    return;
  window_->setEnabled(true);
  if (focus_)
    focus_->setFocus();
}

}  // namespace platform

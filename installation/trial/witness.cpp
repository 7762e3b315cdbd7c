#include "installation/trial/witness.h"

#include <QAbstractButton>
#include <QAbstractEventDispatcher>
#include <QAction>
#include <QApplication>
#include <QDialog>
#include <QGenericPlugin>
#include <QLabel>
#include <QListWidget>
#include <QMainWindow>
#include <QPointer>
#include <QScreen>
#include <QTextBrowser>
#include <QThread>
#include <cstdio>
#include <cstdlib>

namespace trial::witness {
namespace {

void report(const char* event, const QString& details = {}) {
  std::printf("%s%s\n", event, qUtf8Printable(details.simplified()));
  std::fflush(stdout);
}

QString textsOf(const QWidget& window) {
  QStringList texts{window.windowTitle()};
  for (const QLabel* label : window.findChildren<QLabel*>())
    texts += label->text();
  for (const QListWidget* list : window.findChildren<QListWidget*>())
    for (int row = 0; row < list->count(); ++row)
      texts += list->item(row)->text();
  for (const QAction* action : window.findChildren<QAction*>())
    if (action->isEnabled())
      texts += action->text();
  return texts.join(u'\n');
}

QString positionOnScreen(const QWidget& window) {
  constexpr int titleBarHeight = 32;  // the height that a program assumes, because it cannot know the real one
  const QRect screen = window.screen()->availableGeometry();
  if (window.pos() == screen.topLeft())
    return "corner";
  if ((window.frameGeometry().center() - screen.center()).manhattanLength() <= titleBarHeight)
    return "centre";
  return QStringLiteral("%1,%2").arg(window.x()).arg(window.y());
}

// Presses the help key, and reports the page that this has opened.
void reportHelp(const QWidget& window) {
  const QKeySequence key(Qt::Key_F1);
  for (QAction* action : window.findChildren<QAction*>())
    if (action->shortcuts().contains(key))
      action->trigger();
  for (QAbstractButton* button : window.findChildren<QAbstractButton*>())
    if (button->shortcut() == key)
      button->click();
  for (const QWidget* widget : QApplication::allWidgets())
    if (const auto* browser = qobject_cast<const QTextBrowser*>(widget); browser && !browser->document()->isEmpty())
      report(helpOpened, browser->source().toLocalFile());
}

class WindowObserver : public QObject {
 public:
  WindowObserver() { qApp->installEventFilter(this); }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (const auto* dialog = qobject_cast<QDialog*>(watched); dialog && event->type() == QEvent::Show) {
      report(boxOpened, textsOf(*dialog));
      std::_Exit(EXIT_FAILURE);
    }
    if (auto* window = qobject_cast<QMainWindow*>(watched); window && !window_ && event->type() == QEvent::Paint) {
      window_ = window;
      // The window's controls are painted after the window itself, so the report has to wait for them.
      QMetaObject::invokeMethod(this, &WindowObserver::handleFirstPaint, Qt::QueuedConnection);
    }
    return false;
  }

 private:
  void handleFirstPaint() {
    report(windowPainted, positionOnScreen(*window_));
    if (!qEnvironmentVariableIsSet(awaitedTextVariable))
      std::_Exit(EXIT_SUCCESS);
    idleConnection_ = connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this,
                              &WindowObserver::handleIdle);
  }

  // The start-up is over when the window shows the text that the witness waits for, and no inner event loop runs. In
  // an inner event loop, the program may still be waiting for its register.
  void handleIdle() {
    if (thread()->loopLevel() != 1 || !textsOf(*window_).contains(qEnvironmentVariable(awaitedTextVariable)))
      return;
    disconnect(idleConnection_);
    QMetaObject::invokeMethod(this, &WindowObserver::finishTrial, Qt::QueuedConnection);
  }

  void finishTrial() {
    report(windowReady);
    reportHelp(*window_);
    window_->close();
  }

  QPointer<QWidget> window_;
  QMetaObject::Connection idleConnection_;
};

}  // namespace

class Plugin : public QGenericPlugin {
  Q_OBJECT
  Q_PLUGIN_METADATA(IID QGenericPluginFactoryInterface_iid FILE "witness.json")

 public:
  QObject* create(const QString&, const QString&) override { return new WindowObserver; }
};

}  // namespace trial::witness

#include "witness.moc"

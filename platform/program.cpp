#include "platform/program.h"

#include <QApplication>
#include <QDir>
#include <QEventLoop>
#include <QFileInfo>
#include <QKeyEvent>
#include <QPointer>
#include <QProcess>
#include <QStandardPaths>
#include <QStyleHints>
#include <QThread>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <utility>
#include <vector>

#include "platform/filelock.h"
#include "platform/files.h"
#include "platform/inputqueue.h"
#include "platform/textboxes.h"
#include "platform/window.h"

namespace platform {
namespace {

bool endProgramThrows = false;
int waitDivisor = 1;

std::unique_ptr<FileLock>& instanceLock() {
  static std::unique_ptr<FileLock> lock;
  return lock;
}

// Drops the user's input as long as it exists, but not the input for a message box or another modal window that has
// opened meanwhile: nobody could close it.
class InputBlocker : public QObject {
 public:
  InputBlocker() { qApp->installEventFilter(this); }

  bool eventFilter(QObject* receiver, QEvent* event) final {
    if (ModalScope::window() != modalWindow_)
      return false;
    switch (event->type()) {
      case QEvent::ShortcutOverride:  // accepting it turns the shortcut into a KeyPress, which is dropped
        event->accept();
        return true;
      case QEvent::Close: {
        // Before it reaches the widget: Qt takes a widget that is still being asked whether it may close for closed.
        if (!receiver->isWindowType() || Window::windowToClose(static_cast<QWindow&>(*receiver)) == nullptr)
          return false;  // the program closes it, not the user
        event->ignore();
        return true;
      }
      case QEvent::InputMethod: {  // brings a letter that the user has composed, and also ends the composing
        auto& composing = static_cast<QInputMethodEvent&>(*event);
        if (!composing.commitString().isEmpty())
          handleDrop(QKeyEvent(QEvent::KeyPress, 0, Qt::NoModifier, composing.commitString()));
        composing.setCommitString({});
        return false;
      }
      case QEvent::KeyPress:
      case QEvent::KeyRelease:
      case QEvent::MouseButtonPress:
      case QEvent::MouseButtonDblClick:
      case QEvent::MouseButtonRelease:
      case QEvent::Wheel:
      case QEvent::TouchBegin:
        if (!receiver->isWindowType())  // the program itself has sent this to a control
          return false;
        handleDrop(*event);
        return true;
      default:
        return false;
    }
  }

 protected:
  virtual void handleDrop(const QEvent& /*input*/) {}

 private:
  const QWidget* const modalWindow_ = ModalScope::window();
};

// An InputBlocker that keeps the text which the user has typed into a text box, until he pressed another key or
// clicked. The box gets this text with the next events, because the program may still be busy with what the box shows.
class InputShield : public InputBlocker {
 public:
  ~InputShield() override {
    for (const auto& [box, key] : typedKeys_) {
      if (box)
        QCoreApplication::postEvent(box, key->clone());
    }
  }

 protected:
  void handleDrop(const QEvent& input) override {
    if (input.type() == QEvent::KeyPress)
      handleKey(static_cast<const QKeyEvent&>(input));
    keepsText_ = keepsText_ && input.type() != QEvent::MouseButtonPress;
  }

 private:
  void handleKey(const QKeyEvent& key) {
    if (key.text().isEmpty() && !typesCharacter(key))
      return;  // Shift, for example
    QWidget* const box = QApplication::focusWidget();
    const bool isTextBox = box != nullptr && takesText(*box);
    keepsText_ = keepsText_ && isTextBox && (typesCharacter(key) || key.key() == Qt::Key_Backspace);
    if (keepsText_)
      typedKeys_.emplace_back(box, std::unique_ptr<QKeyEvent>(key.clone()));
  }

  std::vector<std::pair<QPointer<QWidget>, std::unique_ptr<QKeyEvent>>> typedKeys_;
  bool keepsText_ = true;
};

constexpr auto launchClickVariable = "TOLV_STARTING_CLICK";

}  // namespace

QString commandLineArguments() {
  return QCoreApplication::arguments().mid(1).join(u' ').trimmed();
}

bool claimSingleInstance(const QString& name) {
  // The lock file lies in the program's folder, next to the data that all users share. A user who may not write into
  // this folder cannot damage the shared data, so a lock file in his own runtime folder is enough.
  const QString folders[] = {programFolder(), QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation)};
  for (const QString& folder : folders) {
    const QString path = QDir(folder).filePath(name + QStringLiteral(".lock"));
    if (instanceLock() && instanceLock()->path() == path)
      return true;
    auto lock = std::make_unique<FileLock>(path);
    if (lock->isHeldElsewhere())
      return false;
    if (lock->isHeld()) {
      instanceLock() = std::move(lock);
      return true;
    }
  }
  return true;
}

void endProgramAtOnce() {
  if (endProgramThrows)
    throw ProgramEnded{};
  instanceLock().reset();
  std::fflush(nullptr);
  std::_Exit(EXIT_SUCCESS);
}

void setEndProgramThrows(bool throws) {
  endProgramThrows = throws;
}

void waitWithoutEvents(int milliseconds) {
  QThread::msleep(static_cast<unsigned long>(scaledTime(milliseconds)));
}

void waitWithEvents(int milliseconds) {
  QEventLoop loop;
  // Not scaledTime(): a timeout must never become 0, but a shortened pause may.
  QTimer::singleShot(milliseconds / waitDivisor, Qt::PreciseTimer, &loop, &QEventLoop::quit);
  const InputQueue::Pause pause;
  loop.exec();
}

void discardPendingInput(TypedText typedText) {
  if (typedText == TypedText::Keep) {
    const InputShield shield;
    handlePendingInput();
  } else {
    const InputBlocker blocker;
    handlePendingInput();
  }
}

void handlePendingInput() {
  InputQueue::deliverInSpiteOfPauses();
}

void divideWaitsBy(int factor) {
  waitDivisor = std::max(factor, 1);
}

int scaledTime(int milliseconds) {
  return milliseconds <= 0 ? 0 : std::max(milliseconds / waitDivisor, 1);
}

bool runProgram(const QString& file, const QStringList& arguments) {
  const QFileInfo program(pathOnDisk(file));
  QProcess process;
  process.setProgram(program.absoluteFilePath());
  process.setArguments(arguments);
  process.setWorkingDirectory(program.absolutePath());
  process.setProcessChannelMode(QProcess::ForwardedChannels);
  process.setInputChannelMode(QProcess::ForwardedInputChannel);
  const QDeadlineTimer clickDeadline(QGuiApplication::styleHints()->mouseDoubleClickInterval());
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert(launchClickVariable, QString::number(clickDeadline.deadline()));
  process.setProcessEnvironment(environment);

  QEventLoop loop;
  QObject::connect(&process, &QProcess::finished, &loop, &QEventLoop::quit);
  process.start();
  if (!process.waitForStarted())
    return false;
  const InputBlocker inputBlocker;
  if (process.state() != QProcess::NotRunning)
    loop.exec();
  return true;
}

QDeadlineTimer launchClickDeadline() {
  QDeadlineTimer deadline;
  deadline.setDeadline(qEnvironmentVariable(launchClickVariable).toLongLong());
  return deadline;
}

}  // namespace platform

#include "platform/program.h"

#include <QApplication>
#include <QDir>
#include <QEventLoop>
#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>
#include <QStyleHints>
#include <QThread>
#include <QTimer>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <utility>

#include "platform/filelock.h"
#include "platform/files.h"
#include "platform/inputqueue.h"

namespace platform {
namespace {

bool endProgramThrows = false;
int waitDivisor = 1;

std::unique_ptr<FileLock>& instanceLock() {
  static std::unique_ptr<FileLock> lock;
  return lock;
}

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
  const InputQueue::Pause pause(nullptr, InputQueue::OpenBox::Waits);
  QCoreApplication::processEvents();
  if (typedText == TypedText::Keep)
    InputQueue::returnTypedText();
  InputQueue::discardAll();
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
  const InputQueue::Pause pause;
  if (process.state() != QProcess::NotRunning)
    loop.exec();
  discardPendingInput(TypedText::Drop);
  return true;
}

QDeadlineTimer launchClickDeadline() {
  QDeadlineTimer deadline;
  deadline.setDeadline(qEnvironmentVariable(launchClickVariable).toLongLong());
  return deadline;
}

}  // namespace platform

#include "platform/program.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QDir>
#include <QEventLoop>
#include <QFileInfo>
#include <QLockFile>
#include <QProcess>
#include <QStandardPaths>
#include <QThread>
#include <QTimer>
#include <QWidget>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>

#include "platform/files.h"

namespace platform {
namespace {

bool endThrows = false;
int clockSpeed = 1;

std::unique_ptr<QLockFile>& copyLock() {
  static std::unique_ptr<QLockFile> lock;
  return lock;
}

// A modal window that nobody sees: what the user types and clicks meanwhile is lost.
class InputShield : public QWidget {
 public:
  InputShield() {
    setAttribute(Qt::WA_DontShowOnScreen);
    setWindowModality(Qt::ApplicationModal);
    show();
  }
};

}  // namespace

QString commandLine() {
  return QCoreApplication::arguments().mid(1).join(u' ').trimmed();
}

bool claimSingleCopy(const QString& name) {
  const QDir folder(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation));
  auto lock = std::make_unique<QLockFile>(folder.filePath(name + QStringLiteral(".lock")));
  if (copyLock() && copyLock()->fileName() == lock->fileName())
    return true;
  // Age says nothing: only the end of its owner frees the lock.
  lock->setStaleLockTime(0);
  const bool taken = !lock->tryLock() && lock->error() == QLockFile::LockFailedError;
  if (!taken)
    copyLock() = std::move(lock);
  return !taken;
}

void endProgram() {
  if (endThrows)
    throw ProgramEnded{};
  copyLock().reset();
  std::fflush(nullptr);
  std::_Exit(EXIT_SUCCESS);
}

void setEndProgramThrows(bool throws) {
  endThrows = throws;
}

void pause(int milliseconds) {
  QThread::msleep(static_cast<unsigned long>(scaledTime(milliseconds)));
}

void waitWithEvents(int milliseconds) {
  QEventLoop loop;
  QTimer::singleShot(scaledTime(milliseconds), Qt::PreciseTimer, &loop, &QEventLoop::quit);
  loop.exec(QEventLoop::ExcludeUserInputEvents);
}

void forgetInput() {
  const InputShield shield;
  QAbstractEventDispatcher::instance()->wakeUp();  // under X11 held input is looked at only when something new has come
  QCoreApplication::processEvents();
}

void setClockSpeed(int factor) {
  clockSpeed = std::max(factor, 1);
}

int scaledTime(int milliseconds) {
  return milliseconds <= 0 ? 0 : std::max(milliseconds / clockSpeed, 1);
}

bool runProgram(const QString& file, const QStringList& arguments) {
  const QFileInfo program(locate(file));
  QProcess process;
  process.setProgram(program.absoluteFilePath());
  process.setArguments(arguments);
  process.setWorkingDirectory(program.absolutePath());
  process.setProcessChannelMode(QProcess::ForwardedChannels);
  process.setInputChannelMode(QProcess::ForwardedInputChannel);

  QEventLoop loop;
  QObject::connect(&process, &QProcess::finished, &loop, &QEventLoop::quit);
  process.start();
  if (!process.waitForStarted())
    return false;
  const InputShield shield;
  if (process.state() != QProcess::NotRunning)
    loop.exec();
  return true;
}

}  // namespace platform

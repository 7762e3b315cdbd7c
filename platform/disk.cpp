#include "platform/disk.h"

#include <QDeadlineTimer>
#include <QFile>
#include <QFileInfo>
#include <algorithm>
#include <cerrno>
#include <filesystem>

#include "platform/errors.h"
#include "platform/files.h"
#include "platform/program.h"

#ifdef Q_OS_WIN
#include <io.h>
#else
#include <fcntl.h>
#include <unistd.h>
#endif

namespace platform {
namespace {

std::function<void()> testHook;
QStringList scratchFolders;  // one for each ScratchFolder object; the newest object is destroyed first

#ifdef Q_OS_WIN
bool flushHandle(int handle) {
  return _commit(handle) == 0;
}

// Only files are flushed on Windows, because QFile cannot open a folder.
bool flushPath(const QString& path) {
  QFile file(path);
  return QFileInfo(path).isDir() ||
         (retryWhileInUse([&file] { return file.open(QIODevice::ReadWrite); }) && flushHandle(file.handle()));
}
#else
// EINVAL and ENOTSUP say that the file system has no flush, which is no failure.
bool flushHandle(int handle) {
  return ::fsync(handle) == 0 || errno == EINVAL || errno == ENOTSUP;
}

bool flushPath(const QString& path) {
  const int handle = ::open(QFile::encodeName(path).constData(), O_RDONLY | O_CLOEXEC);
  if (handle < 0)
    return false;
  const bool flushed = flushHandle(handle);
  ::close(handle);
  return flushed;
}
#endif

}  // namespace

bool flushToDisk(QFileDevice& file) {
  callTestHook();
  return file.flush() && flushHandle(file.handle());
}

void flushToDisk(const QString& path) {
  callTestHook();
  if (!ScratchFolder::contains(path) && !flushPath(path))
    throw RunTimeError(ErrorNumber::DeviceUnavailable);
}

bool retryWhileInUse(const std::function<bool()>& operation) {
  constexpr int timeout = 1000;
  constexpr int interval = 50;
  const QDeadlineTimer deadline(scaledTime(timeout));
  while (!operation()) {
    if (deadline.hasExpired())
      return false;
    waitWithoutEvents(interval);
  }
  return true;
}

bool openToRead(QFile& file) {
  const auto open = [&file] {  // unbuffered, because files are read in large pieces
    return file.open(QIODevice::ReadOnly | QIODevice::Unbuffered) || !QFileInfo(file).isReadable();
  };
  return retryWhileInUse(open) && file.isOpen();
}

// Renames the file to its own name, as a trial. On Windows this usually fails if another program has the file open, and
// the file could then be neither replaced nor deleted.
void requireNotInUse(const QString& path) {
  callTestHook();
  const std::filesystem::path filePath = QFileInfo(path).filesystemFilePath();
  const auto rename = [&filePath] {
    std::error_code error;
    std::filesystem::rename(filePath, filePath, error);
    return !error;
  };
  if (!retryWhileInUse(rename))
    throwAccessError(path);
}

void throwAccessError(const QString& path) {
  const QFileInfo file(path);
  const bool isWritable = file.isWritable() && QFileInfo(file.path()).isWritable();
  throw RunTimeError(isWritable ? ErrorNumber::FileAlreadyOpen : ErrorNumber::PermissionDenied);
}

ScratchFolder::ScratchFolder(const QString& folder) {
  scratchFolders += pathOnDisk(folder) + u'/';
}

ScratchFolder::~ScratchFolder() {
  scratchFolders.removeLast();
}

bool ScratchFolder::contains(const QString& path) {
  return std::ranges::any_of(scratchFolders, [pathWithSlash = QString(path + u'/')](const QString& folder) {
    return pathWithSlash.startsWith(folder);
  });
}

void setTestHook(std::function<void()> hook) {
  testHook = std::move(hook);
}

void callTestHook() {
  if (testHook)
    testHook();
}

}  // namespace platform

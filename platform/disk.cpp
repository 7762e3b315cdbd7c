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

std::function<void()> diskChangeHook;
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
  if (!ScratchFolder::anyHolds(path) && !flushPath(path))
    throw RunTimeError(ErrorNumber::DeviceUnavailable);
}

bool retryWhileInUse(const std::function<bool()>& change) {
  constexpr int patience = 1000;
  constexpr int rest = 50;
  const QDeadlineTimer end(scaledTime(patience));
  while (!change()) {
    if (end.hasExpired())
      return false;
    waitWithoutEvents(rest);
  }
  return true;
}

bool openToRead(QFile& file) {
  const auto open = [&file] { return file.open(QIODevice::ReadOnly) || !QFileInfo(file).isReadable(); };
  return retryWhileInUse(open) && file.isOpen();
}

// Renames the file to the name that it already has, which changes nothing. On Windows this usually fails if another
// program has the file open. The file could then be neither replaced nor deleted.
void requireNotInUse(const QString& path) {
  callTestHook();
  const std::filesystem::path name = QFileInfo(path).filesystemFilePath();
  const auto rename = [&name] {
    std::error_code failed;
    std::filesystem::rename(name, name, failed);
    return !failed;
  };
  if (!retryWhileInUse(rename))
    throwInUseOrDenied(path);
}

void throwInUseOrDenied(const QString& path) {
  const QFileInfo file(path);
  const bool allowed = file.isWritable() && QFileInfo(file.path()).isWritable();
  throw RunTimeError(allowed ? ErrorNumber::FileAlreadyOpen : ErrorNumber::PermissionDenied);
}

ScratchFolder::ScratchFolder(const QString& folder) {
  scratchFolders += pathWithExistingSpelling(folder) + u'/';
}

ScratchFolder::~ScratchFolder() {
  scratchFolders.removeLast();
}

bool ScratchFolder::anyHolds(const QString& path) {
  return std::ranges::any_of(
      scratchFolders, [place = QString(path + u'/')](const QString& folder) { return place.startsWith(folder); });
}

void callBeforeDiskChanges(std::function<void()> testHook) {
  diskChangeHook = std::move(testHook);
}

void callTestHook() {
  if (diskChangeHook)
    diskChangeHook();
}

}  // namespace platform

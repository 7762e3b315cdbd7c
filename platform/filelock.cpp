#include "platform/filelock.h"

#include <QDir>
#include <QFile>

#ifdef Q_OS_WIN
#include <windows.h>

#include <tuple>

#include "platform/disk.h"
#else
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#endif

namespace platform {

#ifdef Q_OS_WIN
namespace {

// The byte that is locked. It lies far behind the end of the file, so that the lock hinders nobody who reads the file.
OVERLAPPED lockedByte() {
  OVERLAPPED overlapped{};
  overlapped.Offset = 0x7FFFFFFF;
  return overlapped;
}

}  // namespace

// Opens the file in such a way that other programs can open it at the same time. Otherwise the file could not be
// opened, and so not be locked, while a virus scanner or a backup reads it. Only the lock decides which program holds
// the file.
FileLock::FileLock(const QString& path) : path_(path) {
  constexpr DWORD shareMode = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;
  const std::wstring name = QDir::toNativeSeparators(path).toStdWString();
  HANDLE file = INVALID_HANDLE_VALUE;
  std::ignore = retryWhileInUse([&] {
    file = ::CreateFileW(name.c_str(), GENERIC_READ, shareMode, nullptr, OPEN_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
    return file != INVALID_HANDLE_VALUE || ::GetLastError() != ERROR_SHARING_VIOLATION;
  });
  if (file == INVALID_HANDLE_VALUE)
    return;
  OVERLAPPED overlapped = lockedByte();
  if (::LockFileEx(file, LOCKFILE_EXCLUSIVE_LOCK | LOCKFILE_FAIL_IMMEDIATELY, 0, 1, 0, &overlapped) != 0) {
    file_ = reinterpret_cast<qintptr>(file);
    return;
  }
  isHeldElsewhere_ = ::GetLastError() == ERROR_LOCK_VIOLATION;
  ::CloseHandle(file);
}

FileLock::~FileLock() {
  if (!isHeld())
    return;
  const HANDLE file = reinterpret_cast<HANDLE>(file_);
  OVERLAPPED overlapped = lockedByte();
  ::UnlockFileEx(file, 0, 1, 0, &overlapped);  // closing the file alone would release the lock at some later time
  ::CloseHandle(file);
}
#else
FileLock::FileLock(const QString& path) : path_(path) {
  constexpr int flags = O_CLOEXEC | O_NOFOLLOW;
  const QByteArray nativePath = QFile::encodeName(path);
  int file = ::open(nativePath.constData(), flags | O_RDWR | O_CREAT, 0666);
  if (file < 0)  // a file that another user has made may be read-only
    file = ::open(nativePath.constData(), flags | O_RDONLY);
  if (file >= 0 && ::flock(file, LOCK_EX | LOCK_NB) != 0) {
    isHeldElsewhere_ = errno == EWOULDBLOCK;
    ::close(file);
    file = noFile;
  }
  file_ = file;
}

FileLock::~FileLock() {
  if (isHeld())
    ::close(static_cast<int>(file_));
}
#endif

}  // namespace platform

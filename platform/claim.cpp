#include "platform/claim.h"

#include <QDir>
#include <QFile>

#ifdef Q_OS_WIN
#include <windows.h>
#else
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#endif

namespace platform {

#ifdef Q_OS_WIN
Claim::Claim(const QString& path) : path_(path) {
  constexpr DWORD sharedWithNobody = 0;
  const std::wstring name = QDir::toNativeSeparators(path).toStdWString();
  file_ = reinterpret_cast<qintptr>(::CreateFileW(name.c_str(), GENERIC_READ | GENERIC_WRITE, sharedWithNobody, nullptr,
                                                  OPEN_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr));
  isTaken_ = file_ == none && ::GetLastError() == ERROR_SHARING_VIOLATION;
}

Claim::~Claim() {
  if (isHeld())
    ::CloseHandle(reinterpret_cast<HANDLE>(file_));
}
#else
Claim::Claim(const QString& path) : path_(path) {
  constexpr int flags = O_CLOEXEC | O_NOFOLLOW;
  const QByteArray name = QFile::encodeName(path);
  int file = ::open(name.constData(), flags | O_RDWR | O_CREAT, 0666);
  if (file < 0)  // another user has made it
    file = ::open(name.constData(), flags | O_RDONLY);
  if (file >= 0 && ::flock(file, LOCK_EX | LOCK_NB) != 0) {
    isTaken_ = errno == EWOULDBLOCK;
    ::close(file);
    file = none;
  }
  file_ = file;
}

Claim::~Claim() {
  if (isHeld())
    ::close(static_cast<int>(file_));
}
#endif

}  // namespace platform

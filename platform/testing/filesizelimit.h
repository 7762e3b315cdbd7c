#pragma once

#include <QtGlobal>

#ifdef Q_OS_UNIX
#include <sys/resource.h>

#include <csignal>

namespace platform::testing {

// As long as this object lives, no file can grow beyond the given number of bytes. This simulates a disk that becomes
// full in the middle of a file.
class FileSizeLimit {
 public:
  explicit FileSizeLimit(rlim_t bytes) {
    std::signal(SIGXFSZ, SIG_IGN);  // the write is to fail, not the test program
    getrlimit(RLIMIT_FSIZE, &oldLimit_);
    const rlimit newLimit{bytes, oldLimit_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &newLimit);
  }
  ~FileSizeLimit() { setrlimit(RLIMIT_FSIZE, &oldLimit_); }
  FileSizeLimit(const FileSizeLimit&) = delete;
  FileSizeLimit& operator=(const FileSizeLimit&) = delete;

 private:
  rlimit oldLimit_{};
};

}  // namespace platform::testing
#endif

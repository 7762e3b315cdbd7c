#pragma once

#include <QFile>

#include "platform/disk.h"
#include "platform/errors.h"

// What can go wrong with a user's files, for tests.
namespace platform::testing {

// Makes the next changes on the disk fail, as if it were full. Later changes succeed again.
class FullDisk {
 public:
  explicit FullDisk(int failureCount = 1) : failuresLeft_(failureCount) {
    setTestHook([this] {
      if (failuresLeft_-- > 0)
        throw RunTimeError(ErrorNumber::DiskFull);
    });
  }
  ~FullDisk() { setTestHook({}); }
  FullDisk(const FullDisk&) = delete;
  FullDisk& operator=(const FullDisk&) = delete;

 private:
  int failuresLeft_;
};

// Creates a file of 2 GB, for tests in which the user chooses such a file by mistake. On Linux it takes no room on the
// disk. Test programs that use damage.h limit the size of an allocation, so the address sanitizer aborts any code that
// reads the whole file.
inline QString enormousFile(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::WriteOnly) || !file.resize(qint64{2} << 30))
    qFatal("no enormous file");
  return path;
}

}  // namespace platform::testing

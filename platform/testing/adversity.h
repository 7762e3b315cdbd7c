#pragma once

#include <QFile>

#include "platform/disk.h"
#include "platform/errors.h"

// What happens to a hurried user's files.
namespace platform::testing {

// The disk takes none of the next changes; then there is room again, or the user has found another place.
class FullDisk {
 public:
  explicit FullDisk(int changes = 1) : left_(changes) {
    setDiskWatcher([this] {
      if (left_-- > 0)
        throw RunTimeError(ErrorNumber::DiskFull);
    });
  }
  ~FullDisk() { setDiskWatcher({}); }
  FullDisk(const FullDisk&) = delete;
  FullDisk& operator=(const FullDisk&) = delete;

 private:
  int left_;
};

// Chosen by mistake, it is as large as a film. It takes no room here, and the address sanitizer stops whoever reads it.
inline QString enormousFile(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::WriteOnly) || !file.resize(qint64{2} << 30))
    qFatal("no enormous file");
  return path;
}

}  // namespace platform::testing

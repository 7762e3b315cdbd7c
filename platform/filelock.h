#pragma once

#include <QString>

namespace platform {

// A lock on a file, which only one program can hold at a time. The system releases the lock when that program ends,
// even if it crashes.
class FileLock {
 public:
  explicit FileLock(const QString& path);
  ~FileLock();
  FileLock(const FileLock&) = delete;
  FileLock& operator=(const FileLock&) = delete;

  const QString& path() const { return path_; }
  // If isHeld() and isHeldElsewhere() are both false, the file could not be locked for another reason.
  bool isHeld() const { return file_ != noFile; }
  bool isHeldElsewhere() const { return isHeldElsewhere_; }

 private:
  static constexpr qintptr noFile = -1;

  const QString path_;
  qintptr file_ = noFile;
  bool isHeldElsewhere_ = false;
};

}  // namespace platform

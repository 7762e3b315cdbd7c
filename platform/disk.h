#pragma once

#include <QString>
#include <functional>

class QFile;
class QFileDevice;

// Makes changes on the disk outlast a power cut, and copes with files that other programs have open.
namespace platform {

[[nodiscard]] bool flushToDisk(QFileDevice& file);
// Flushes the content of a file or the names in a folder. Throws RunTimeError if that fails.
void flushToDisk(const QString& path);

// Repeats a change until it succeeds. Returns false if it still fails after about a second. Windows usually refuses to
// replace, move or delete a file that is open, and virus scanners and backups open files for a moment.
[[nodiscard]] bool retryWhileInUse(const std::function<bool()>& operation);
[[nodiscard]] bool openToRead(QFile& file);  // retries like retryWhileInUse()
// Throws RunTimeError if another program keeps the file from being replaced or deleted. The file must exist.
void requireNotInUse(const QString& path);
[[noreturn]] void throwAccessError(const QString& path);

// As long as this object lives, files below the folder are written without waiting for the disk. This is faster, but
// the files may be lost in a power cut.
class ScratchFolder {
 public:
  explicit ScratchFolder(const QString& folder);
  ~ScratchFolder();
  ScratchFolder(const ScratchFolder&) = delete;
  ScratchFolder& operator=(const ScratchFolder&) = delete;

  static bool contains(const QString& path);  // expects a path from pathOnDisk()
};

// Sets a function that runs before changes on the disk. A test throws from it to simulate a full disk or the end of the
// program.
void setTestHook(std::function<void()> hook);
void callTestHook();

}  // namespace platform

#pragma once

#include <QString>
#include <functional>

class QFile;
class QFileDevice;

// What it takes for a change to outlast a power cut.
namespace platform {

[[nodiscard]] bool flushToDisk(QFileDevice& file);
// A file's content, or the names in a folder. What fails throws RunTimeError.
void flushToDisk(const QString& path);

// For a change that another program may hinder for a moment: Windows neither replaces, moves nor deletes what is open,
// and virus scanners and backups open everything. False when it still fails after about a second.
[[nodiscard]] bool persist(const std::function<bool()>& change);
[[nodiscard]] bool openToRead(QFile& file);  // as patiently
// Throws RunTimeError unless the file, which is there, could be replaced or deleted at once.
void requireFree(const QString& path);
[[noreturn]] void throwNotFree(const QString& path);

// While it lives, what is written below the folder need not outlast a power cut, and nobody waits for the disk.
class ScratchFolder {
 public:
  explicit ScratchFolder(const QString& folder);
  ~ScratchFolder();
  ScratchFolder(const ScratchFolder&) = delete;
  ScratchFolder& operator=(const ScratchFolder&) = delete;

  static bool holds(const QString& path);  // as locate() spells it
};

// The watcher is called before every change on a disk; a test throws from it to fill the disk or to end the program.
void setDiskWatcher(std::function<void()> watcher);
void announceDiskChange();

}  // namespace platform

#pragma once

#include <QString>
#include <functional>

class QFileDevice;

// What it takes for a change to outlast a power cut.
namespace platform {

[[nodiscard]] bool flushToDisk(QFileDevice& file);
// A file's content, or the names in a folder. What fails throws RunTimeError.
void flushToDisk(const QString& path);

// The watcher is called before every change on a disk; a test throws from it to fill the disk or to end the program.
void setDiskWatcher(std::function<void()> watcher);
void announceDiskChange();

}  // namespace platform

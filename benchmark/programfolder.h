#pragma once

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "platform/disk.h"
#include "platform/files.h"
#include "platform/program.h"

namespace benchmark {

// A temporary program folder that has the texts and an empty archive.
class ProgramFolder {
 public:
  ProgramFolder() {
    QDir(folder_.path()).mkdir(QStringLiteral("Clienti"));
    QFile::link(QStringLiteral(SUITE_FOLDER "/Zizerivizozir/Lingua"), folder_.filePath(QStringLiteral("Lingua")));
    platform::setProgramFolder(folder_.path());
    // The program pauses where a real register needs time. The benchmark shortens these pauses, because it measures
    // only the program's own work.
    platform::divideWaitsBy(10'000);
  }
  ~ProgramFolder() {
    platform::divideWaitsBy(1);
    platform::setProgramFolder(oldProgramFolder_);
  }

 private:
  const QString oldProgramFolder_ = platform::programFolder();
  const QTemporaryDir folder_;
  // Nor does the program wait for the disk, because the bare work that it is compared with never does.
  const platform::ScratchFolder scratchFolder_{folder_.path()};
};

}  // namespace benchmark

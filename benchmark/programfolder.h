#pragma once

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "platform/files.h"
#include "platform/program.h"

namespace benchmark {

// The program's folder, with nothing in it yet but the texts.
class ProgramFolder {
 public:
  ProgramFolder() {
    QDir(folder_.path()).mkdir(QStringLiteral("Clienti"));
    QFile::link(QStringLiteral(SUITE_FOLDER "/Zizerivizozir/Lingua"), folder_.filePath(QStringLiteral("Lingua")));
    platform::setProgramFolder(folder_.path());
    platform::setClockSpeed(10'000);  // the pauses that a register wants are nobody's work
  }
  ~ProgramFolder() {
    platform::setClockSpeed(1);
    platform::setProgramFolder(former_);
  }

 private:
  const QString former_ = platform::programFolder();
  const QTemporaryDir folder_;
};

}  // namespace benchmark

#pragma once

#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/transfer/configurationcheck.h"
#include "platform/textfile.h"

namespace configurator::testing {

inline constexpr int keyTable = 44;

// A small shop with a touch register, whose data the program has in a configuration or from a pen drive.
class TouchDesk : public PluDesk {
 public:
  enum Storage { Files, PenDrive };

  explicit TouchDesk(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : PluDesk(model, language) {
    for (const auto& [database, records] : {std::pair{keyTable, 24}, {43, 5}, {32, 12}, {30, 5}, {39, 5}})
      ecr.setRecords(database, 0, records);
    const QDir shipped(platform::testing::inBuild("configurator/keyboard/touch/shipped"));
    for (const QString& name : shipped.entryList(QDir::Files))
      QFile::copy(shipped.filePath(name), suite.program() + '/' + name);
  }

  void setKey(int slot, const QString& line) { ecr.setRecord(keyTable, 0, slot, line.split(u';')); }
  QString keyOnRegister(int slot) const { return ecr.record(keyTable, 0, slot).first(12).join(u';'); }

  void take(Storage storage) {
    if (storage == PenDrive) {
      session.workplace = Workplace::PenDrive;
      session.workFolder = ecr.writePenDrive(suite.suite());
      return;
    }
    std::vector<Step> steps;
    for (const Step& step : transferSteps())
      for (const DataFile* wanted : {&datafiles::departments, &datafiles::payments, &datafiles::barCodePlus,
                                     &datafiles::indirectAccess, &datafiles::keyboard})
        if (step.file == *wanted)
          steps.push_back(step);
    Report report;
    ASSERT_EQ(downloadConfiguration(session, allGroups(), report, steps), 0);
  }

  QString path(const QString& name) const {
    return session.onPenDrive() ? session.workFolder + '/' + name : file(name);
  }
  QString keyFile() const { return path(session.onPenDrive() ? "DBKeybDesc.csv" : "Descr.TAS"); }
  QByteArray stored() const { return platform::readFile(keyFile()); }
  QStringList lines(const QString& name) const { return platform::readLines(path(name)); }
  QString trace() const { return QString::fromLatin1(suite.read("Zizerivizozir/Trace.txt")); }
};

}  // namespace configurator::testing

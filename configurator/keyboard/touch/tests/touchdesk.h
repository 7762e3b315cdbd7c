#pragma once

#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/databases/descriptions/keys.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/tests/registerdata.h"
#include "platform/textfile.h"

namespace configurator::testing {

// A small shop with a touch register, whose data the program has in a configuration or from a pen drive.
class TouchDesk : public PluDesk {
 public:
  enum Storage { Files, PenDrive };

  explicit TouchDesk(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : PluDesk(model, language) {
    for (const auto& [database, records] :
         {std::pair{&touchKeys, 24}, {&accessKeys, 5}, {&departments, 12}, {&internalPlu, 5}, {&customerAccounts, 5}})
      setRecordCount(ecr, *database, records);
    const QDir shipped(platform::testing::inBuild("configurator/keyboard/touch/shipped"));
    for (const QString& name : shipped.entryList(QDir::Files))
      QFile::copy(shipped.filePath(name), suite.program() + '/' + name);
  }

  // The fields of a key: type, code, text, position, page, background, text colour, short code, department, group, its
  // text, size with font. Those that are left out stay as they are.
  void setKey(int slot, const QString& fields) { setRecordOnRegister(ecr, touchKeys, slot, fields.split(u';')); }
  void setDepartmentKey(int slot, int department, const QString& text) {
    setKey(slot, QString("10;%1;%2").arg(department).arg(text));
  }
  QString keyOnRegister(int slot) const { return recordOnRegister(ecr, touchKeys, slot).first(12).join(u';'); }
  void setAdditionalKey(int index, const QString& function) {
    ecr.setParameter("text", touchPreamble::additionalFunction(index).identifier, function);
  }

  // Into the configuration or onto a pen drive, on which the program works from then on.
  void copyRegisterTo(Storage storage) {
    if (storage == PenDrive) {
      session.workplace = Workplace::PenDrive;
      session.workFolder = ecr.writePenDrive(suite.suite());
      return;
    }
    std::vector<Step> steps;
    for (const Step& step : transferSteps())
      for (const DataFile* wanted : {&datafiles::departments, &datafiles::payments, &datafiles::barCodePlu,
                                     &datafiles::indirectAccess, &datafiles::keyboard})
        if (step.file == *wanted)
          steps.push_back(step);
    Report report;
    ASSERT_EQ(downloadFromRegister(session, allGroups(), report, steps), 0);
  }

  // The configuration's flags, among them whether the printer can be switched off.
  void clearFlags() const { writeSealed(session, datafiles::flags, QByteArray(580, '0')); }

  QString path(const QString& name) const {
    return session.isOnPenDrive() ? session.workFolder + '/' + name : file(name);
  }
  QString keyFile() const { return path(session.isOnPenDrive() ? "DBKeybDesc.csv" : "Descr.TAS"); }
  QByteArray stored() const { return platform::readFile(keyFile()); }
  // In the configuration: which of the two keyboards the register shows ("14" for the generic one), and its theme.
  QByteArray storedKind() const { return stored().mid(46, 2); }
  QByteArray storedTheme() const { return stored().mid(205, 2); }
  QStringList lines(const QString& name) const { return platform::readLines(path(name)); }
  QString trace() const { return QString::fromLatin1(suite.read("Zizerivizozir/Trace.txt")); }
};

inline const char* storageName(TouchDesk::Storage storage) {
  return storage == TouchDesk::Files ? "files of a configuration" : "pen drive";
}

// What the program writes into a pen drive's file in place of a key that is removed.
inline constexpr auto lineOfRemovedKey = "0;;;0;0;000000;000000;0;0;;;0;";

}  // namespace configurator::testing

#pragma once

#include <QDir>
#include <QFile>
#include <map>

#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/core/link.h"
#include "configurator/transfer/transfer.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/register.h"

namespace configurator::testing {

using common::Language;
using platform::testing::expectBox;
using simulator::Register;
using Fault = Register::Fault;

inline constexpr int always = -1;  // of a fault's times

// What a transfer said of itself.
class Report : public TransferProgress {
 public:
  void showRecordsDone(int done) override {
    recordCount = done;
    if (onCount)
      onCount(done);
  }
  void addLine(const QString& text) override { lines += text; }
  void showStepState(const Step& step, StepState stepState) override {
    if (!step.isFollowUp())
      stepStates[step.file.abbreviation] = stepState;
  }
  void showStepsDone(int done, const std::vector<int>& recordCounts) override {
    const auto steps = static_cast<int>(recordCounts.size());
    isFinished = done == steps;
    if (onSteps)
      onSteps(done, steps);
  }
  void traceFormatCommand(const QByteArray& command) override { formatCommands += command; }

  StepState stepStateOf(const DataFile& file) { return stepStates[file.abbreviation]; }
  bool says(const QString& part) const { return lines.join(u'\n').contains(part); }

  QStringList lines;
  std::map<QString, StepState> stepStates;
  QByteArrayList formatCommands;
  int recordCount = 0;
  bool isFinished = false;
  std::function<void(int)> onCount;
  std::function<void(int done, int steps)> onSteps;
};

// The program only works with a register that speaks its language. Registers sold in Italy have no choice.
inline void setLanguage(Register& ecr, Language language) {
  constexpr int languageNumber = 10161;
  ecr.setParameter("number", languageNumber, QString::number(common::languageNumberOnRegister(language)));
}

// The program as it lies on a technician's disk, linked to a register.
class LinkedDesk {
 public:
  explicit LinkedDesk(const QString& model = "VELMORA 240", Language language = Language::Italian)
      : ecr(model), session(model, language) {
    platform::divideWaitsBy(1000);
    platform::setEndProgramThrows(true);
    QDir().mkpath(suite.program() + "/Clienti");
    suite.lend(platform::testing::inSource("configurator/Lingua"));
    session.texts.read(language);
    if (session.has(common::International))
      setLanguage(ecr, language);
    linkTo(ecr);
  }
  ~LinkedDesk() {
    session.link().abort();
    platform::setEndProgramThrows(false);
    platform::divideWaitsBy(1);
  }

  void linkTo(Register& other) {
    session.link().close();
    session.port.number = common::PortSettings::Lan;
    session.port.connectionSettings = QStringLiteral("127.0.0.1,%1").arg(other.listen());
    const Link::OpenResult opening = session.link().open([](const QString&) { return false; });
    EXPECT_TRUE(opening.isLinked) << opening.refusal.text.toStdString();
    other.forgetCommands();
  }

  // A folder of the archive that the next transfer works on.
  void openNewConfiguration(const QString& name) {
    createConfigurationFolder(session, configurationFolder(name));
    session.configurationFolder = configurationFolder(name);
  }
  QString file(const QString& name) const { return session.configurationFolder + '/' + name; }
  QString file(const DataFile& dataFile) const { return dataFile.path(session); }

  // All files of the chosen configuration with their contents.
  std::map<QString, QByteArray> files() const {
    std::map<QString, QByteArray> files;
    for (const QString& name : platform::fileNamesIn(session.configurationFolder))
      files[name] = platform::readFile(file(name));
    return files;
  }

  platform::testing::SuiteFolder suite{"Zizerivizozir"};
  Register ecr;
  Session session;
};

// As if the technician had put the cable into the next register.
inline void connectAnotherRegister(Register& ecr) {
  const char *const model = "KRV1800", *const firmwareVersion = "V1.10", *const release = "R1.1.0";
  ecr.setModelAndFirmware(model, firmwareVersion, release);
}

inline const Groups databases{Group::Databases};

// The program's own row for a file, moved by a test's routines if it has any.
inline Step stepOf(const DataFile& file, const Mover* mover = nullptr) {
  Step step = *std::ranges::find_if(transferSteps(), [&file](const Step& each) { return each.file == file; });
  if (mover != nullptr) {
    step.database = nullptr;
    step.mover = mover;
  }
  return step;
}

// A file that has its checksum, whatever else it holds.
inline void writeSealed(const Session& session, const DataFile& dataFile, const QByteArray& content = {}) {
  auto file = platform::RecordFile::createInMemory(dataFile.path(session));
  file.setAt(0, platform::Record(content));
  updateChecksum(file, dataFile.stampOffset(session));
  file.save();
}

}  // namespace configurator::testing

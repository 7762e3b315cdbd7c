#include <algorithm>

#include "configurator/configurations/validity.h"
#include "configurator/core/asking.h"
#include "configurator/core/messages.h"
#include "configurator/databases/engine/description.h"
#include "configurator/settings/settingstransfer.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/tests/registerdata.h"
#include "platform/disk.h"

// Every row of the step table meets a register that refuses, falls silent and loses its line. A new step joins by
// being there.
namespace {

using namespace configurator;
using namespace configurator::testing;
using Kind = Fault::Kind;
using Files = std::map<QString, QByteArray>;
using Commands = std::vector<QByteArray>;

constexpr auto clearingDatabases = Text{817};
constexpr auto recordsRefused = Text{1221};
constexpr auto brokenOffAfterClearing = Text{1223};

constexpr int ProgramEnded = -999;  // in place of a transfer's result

// The user reads whatever he is told, and wants whatever he is asked.
class Consent : public platform::boxes::Responder {
 public:
  Consent() : former_(platform::boxes::setResponder(this)) {}
  ~Consent() override { platform::boxes::setResponder(former_); }
  platform::boxes::Reply pressButton(const QString&, platform::boxes::Buttons) override {
    return platform::boxes::Reply::Yes;
  }
  QString enterText(const QString&) override { return {}; }
  QString chooseFile(const QString&) override { return {}; }

 private:
  platform::boxes::Responder* former_;
};

// A few records have a first, a middle and a last one too.
void shrink(Register& ecr) {
  constexpr int few = 5;
  for (const Database* const each : {&internalPlu, &departments, &payments, &discounts, &merchandiseGroups, &operators,
                                     &customerAccounts, &promotions, &tickets})
    for (int type = 1; type <= 20; ++type)
      if (const int database = each->protocol.number; ecr.recordCount(database, type) > few)
        ecr.setRecordCount(database, type, few);
}

// A configuration and a register between which only some steps are taken.
class Bench : public LinkedDesk {
 public:
  Bench(const common::RegisterModel& model, std::vector<Step> table)
      : LinkedDesk(model.name, model.has(common::International) ? Language::English : Language::Italian),
        steps(std::move(table)) {
    shrink(ecr);
    openNewConfiguration("ROSSI");
  }

  void relink() {
    if (!session.link().isLineOpen())
      linkTo(ecr);
    session.registerFacts.isSecondVariant = session.has(common::TwoVariants);  // without it a step has nothing to send
    ecr.forgetCommands();
  }

  // Runs a transfer. The fault can occur only in the transfer's last step. `commands` then has the commands of this
  // step, and `preparation` those that were sent before it.
  int run(TransferMode mode, const std::optional<Fault>& fault = {}) {
    relink();
    report = Report();
    report.onSteps = [&](int done, int all) {
      if (done == all)
        commands = ecr.commands();
      if (done != all - 1)
        return;
      preparation = ecr.commands();
      ecr.forgetCommands();
      if (fault)
        ecr.inject(*fault);
    };
    const bool isDownload = mode == TransferMode::Download;
    int result = ProgramEnded;
    try {
      result = isDownload ? downloadFromRegister(session, allGroups(), report, steps)
                          : uploadToRegister(session, allGroups(), report, steps);
    } catch (const platform::ProgramEnded&) {
    }
    ecr.clearFaults();
    // No manual explains that code.
    EXPECT_TRUE(!report.says("998") || report.says("998 (") || report.says(noAnswerText(session))) << log();
    return result;
  }
  int download(const std::optional<Fault>& fault = {}) { return run(TransferMode::Download, fault); }
  int upload(const std::optional<Fault>& fault = {}) { return run(TransferMode::Upload, fault); }

  Files stored() const {
    Files all = files();
    all.erase("Storico.txt");
    return all;
  }
  // Past the program, whose writing the tests watch.
  void restore(const Files& wanted) const {
    for (const QString& name : platform::fileNamesIn(session.configurationFolder))
      QFile::remove(file(name));
    for (const auto& [name, content] : wanted)
      if (QFile out(file(name)); !out.open(QIODevice::WriteOnly) || out.write(content) != content.size())
        ADD_FAILURE() << "cannot write " << name.toStdString();
  }

  // What a data file and its side file hold, whenever they were written.
  QByteArray data(const DataFile& description) const {
    const auto timeless = [&](const QString& name) {
      constexpr qsizetype dates = 32;
      return platform::readFile(file(name)).remove(description.stampOffset(session), stampLength + 4).remove(dates, 12);
    };
    const QString side = description.sideFileName();
    return timeless(description.fileName()) +
           (!side.isEmpty() && platform::fileExists(file(side)) ? timeless(side) : QByteArray());
  }

  StepState stepState(const Step& step) { return report.stepStates[step.file.abbreviation]; }
  bool historySays(Text text) const {
    return readHistoryLines(session.configurationFolder).join(u'\n').contains(session.texts[text]);
  }
  std::string log() const { return report.lines.join(u'\n').toStdString(); }

  const Consent consent;
  std::vector<Step> steps;
  Report report;
  Commands preparation;  // before the last step
  Commands commands;
};

// A bench whose register has the step's data and takes them back, and whose configuration holds them.
std::unique_ptr<Bench> benchFor(const Step& step) {
  for (const common::RegisterModel& model : common::configurableModels()) {
    const Session session(model.name, Language::Italian);
    if (!step.isForThisModel(session) || step.isRefusedByModel(session, TransferMode::Upload))
      continue;
    auto bench = std::make_unique<Bench>(model, std::vector{step.isFollowUp() ? stepOf(step.file) : step});
    EXPECT_EQ(bench->download(), 0) << bench->log();
    if (bench->stepState(step) != StepState::Done)
      continue;
    bench->steps = std::vector{step};
    return bench;
  }
  return nullptr;
}

struct Trial {
  const char* what;
  Fault fault;
};

// Returns the faults to try: a refusal, silence and a dropped line, each at the first, the middle and the last command.
// For a silence, two answers are garbled, because the program repeats a command if it cannot read the answer. For
// readNextBarCodePlu it takes three: before the repetition, the program sets the register back to the last PLU.
std::vector<Trial> trialsOf(const Commands& commands) {
  EXPECT_FALSE(commands.empty()) << "the step sent nothing that could go wrong";
  std::vector<Trial> trials;
  const int last = static_cast<int>(commands.size()) - 1;
  for (const int place : last < 0 ? std::set<int>() : std::set{0, last / 2, last}) {
    const QByteArray& command = commands[std::size_t(place)];
    const auto alike = std::count_if(commands.begin(), commands.begin() + place,
                                     [&command](const QByteArray& each) { return each.startsWith(command); });
    trials.push_back(
        {"refusal", {.kind = Kind::Refuse, .command = command, .value = 7, .times = always, .skipCount = int(alike)}});
    trials.push_back({"silence",
                      {.kind = Kind::Garble,
                       .command = {},
                       .times = command == command::readNextBarCodePlu ? 3 : 2,
                       .skipCount = place}});
    trials.push_back({"dropped line", {.kind = Kind::DropLine, .command = {}, .skipCount = place}});
  }
  return trials;
}

std::string describe(const Trial& trial) {
  return trial.what + (" at " + std::to_string(trial.fault.skipCount)) + ' ' + trial.fault.command.toStdString();
}

// Where a refusal is no fault: it tells of a setting that the register lacks, or ends the list of bar-code PLUs.
bool takesRefusalsAsData(const Step& step) {
  return step.group == Group::Settings || step.group == Group::BarCodePlu;
}

void expectFaultsNoticedInDownload(Bench& bench, const Step& step) {
  const std::vector<Trial> trials = trialsOf(bench.commands);
  const QByteArray fresh = bench.data(step.file);
  const QStringList cleanLog = bench.report.lines;
  // The old file is told from a new one by a byte behind its end.
  writeSealed(bench.session, step.file, platform::readFile(step.file.path(bench.session)) + ' ');
  const Files old = bench.stored();

  for (const Trial& trial : trials) {
    SCOPED_TRACE("download, " + describe(trial));
    bench.restore(old);
    const int result = bench.download(trial.fault);
    const StepState stepState = bench.stepState(step);
    if (trial.fault.kind != Kind::Refuse) {
      EXPECT_EQ(result, trial.fault.kind == Kind::DropLine ? ProgramEnded : NotComplete) << bench.log();
      EXPECT_TRUE(stepState == StepState::Failed || stepState == StepState::Running);
    }
    if (stepState == StepState::Done) {
      EXPECT_EQ(bench.report.lines, cleanLog);
      EXPECT_TRUE(takesRefusalsAsData(step) || bench.data(step.file) == fresh);
    }
    EXPECT_EQ(result == 0, stepState == StepState::Done || stepState == StepState::Skipped);
    EXPECT_EQ(bench.stored() != old, stepState == StepState::Done || stepState == StepState::Partial);
    EXPECT_EQ(bench.historySays(recordsRefused), stepState == StepState::Partial);
    if (result != ProgramEnded) {
      EXPECT_EQ(checkAndUpgradeFiles(bench.session), 0);
    }
  }

  // One answer that cannot be read costs nothing.
  bench.restore(old);
  EXPECT_EQ(bench.download(Fault{Kind::Garble, {}}), 0) << bench.log();
  EXPECT_TRUE(bench.data(step.file) == fresh);
}

void expectFaultsNoticedInUpload(Bench& bench, const Step& step) {
  if (step.database != nullptr && !step.database->stateFields.empty())
    bench.upload();  // what the register itself keeps with the records can be lost only once
  ASSERT_EQ(bench.upload(), 0) << bench.log();
  const QStringList loaded = bench.ecr.dump();
  const QStringList cleanLog = bench.report.lines;
  const bool clears = bench.report.says(bench.session.texts[clearingDatabases]);
  const Files stored = bench.stored();

  for (const Trial& trial : trialsOf(bench.commands)) {
    SCOPED_TRACE("upload, " + describe(trial));
    bench.restore(stored);
    const int result = bench.upload(trial.fault);
    if (step.mover == &newHeaderMover) {  // nobody waits for its answer
      EXPECT_EQ(result, bench.session.link().isLineOpen() ? 0 : ProgramEnded);
    } else if (trial.fault.kind != Kind::Refuse) {
      EXPECT_EQ(result, trial.fault.kind == Kind::DropLine ? ProgramEnded : NotComplete) << bench.log();
      EXPECT_TRUE(!clears || bench.historySays(brokenOffAfterClearing));
      EXPECT_FALSE(bench.historySays(words::toRegister));
    }
    if (result == 0 && bench.stepState(step) == StepState::Done) {
      EXPECT_EQ(bench.report.lines, cleanLog);
      EXPECT_TRUE(step.group == Group::Settings || bench.ecr.dump() == loaded);
    }
    EXPECT_TRUE(result == 0 || bench.stepState(step) != StepState::Done);
    EXPECT_EQ(bench.historySays(recordsRefused), bench.stepState(step) == StepState::Partial);
    EXPECT_TRUE(bench.stored() == stored);
  }
}

// ConfInfo.DAT is empty, so the files alone must tell.
void expectDamagedFilesRefused(Bench& bench, const Step& step) {
  Files sound = bench.stored();
  sound["ConfInfo.DAT"].clear();
  const QByteArray whole = sound.at(step.file.fileName());
  const QStringList before = bench.ecr.dump();
  const auto expectRefused = [&](const char* damage) {
    EXPECT_GT(bench.upload(), 0) << damage;
    EXPECT_TRUE(bench.report.says(step.file.fileName())) << damage;
    EXPECT_TRUE(bench.ecr.dump() == before) << damage;
  };
  if (whole.size() > step.file.stampOffset(bench.session) + stampLength + 4) {
    bench.restore(sound);
    writeSealed(bench.session, step.file, whole.chopped(1));
    expectRefused("short, with the checksum of what is left");
  }
  if (const auto side = sound.find(step.file.sideFileName()); side != sound.end() && !side->second.isEmpty()) {
    Files damaged = sound;
    damaged[side->first].chop(1);
    bench.restore(damaged);
    expectRefused("short side file");
  }
  if (step.file.needsCheck) {
    Files damaged = sound;
    ++damaged[step.file.fileName()].back();
    bench.restore(damaged);
    expectRefused("changed");
  }
}

Steps allSteps() {
  Steps all;
  for (const Step& step : transferSteps())
    all.push_back(&step);
  return all;
}

class EveryStep : public ::testing::TestWithParam<const Step*> {};
INSTANTIATE_TEST_SUITE_P(Steps, EveryStep, ::testing::ValuesIn(allSteps()), [](const auto& step) {
  return step.param->file.abbreviation + std::to_string(step.param - transferSteps().data());
});

// A step moves a data file in downloads and uploads. In turn the register refuses one of the step's commands, does not
// answer it or loses its line, and the file is damaged. Each fault must show in the step's result. A failed download
// must leave the old file, and a damaged file nothing changed on the register. A failure names the fault and the
// command that it struck.
TEST_P(EveryStep, IsNeverCalledDoneWhenSomethingWasLost) {
  const Step& step = *GetParam();
  const std::unique_ptr<Bench> bench = benchFor(step);
  ASSERT_NE(bench, nullptr) << "no simulated register has it";
  const platform::ScratchFolder withoutWaitingForTheDisk(bench->suite.suite());
  const bool onlyEndsUploads = step.isFollowUp();  // and has no file of its own
  if (!onlyEndsUploads) {
    expectFaultsNoticedInDownload(*bench, step);
    const Files sound = bench->stored();
    expectDamagedFilesRefused(*bench, step);
    bench->restore(sound);
  }
  expectFaultsNoticedInUpload(*bench, step);
}

bool isClearing(const QByteArray& sent) {
  return sent.startsWith(command::clearDatabase) || sent.startsWith(command::clearOperators) ||
         sent == command::clearBarCodePlu || sent == command::formatDatabases;
}

bool asksWhoIsThere(const QByteArray& command) {
  return command.startsWith("#TRC") || command.startsWith("#APP(ReadText");
}

constexpr auto complete = "the transfer is complete", transferEnded = "the transfer has ended, the program goes on",
               programEnded = "the program has ended";

// How a transfer ended after a fault with one of the commands that it sends before its first step.
struct Ending {
  QByteArray sent;  // the command
  bool hadBegun;    // the program had asked for the last time who is there, so the transfer had begun
  std::string result;
};

std::string describeResult(int result) {
  return result == 0 ? complete : result == ProgramEnded ? programEnded : transferEnded;
}

// Before the first step, the program asks who is there and for the formats, compares and clears. Each of these commands
// goes wrong in turn, in downloads and uploads.
std::vector<Ending> endingsAfterFaultsInPreparation(Kind fault, int times) {
  const std::pair<QString, const DataFile&> cases[] = {{"VELMORA 240", datafiles::hourBands},
                                                       {"VELMORA 240", datafiles::barCodePlu},
                                                       {"VELMORA 360", datafiles::operators},
                                                       {"VELMORA 420", datafiles::hourBands}};
  std::vector<Ending> endings;
  for (const auto& [model, file] : cases) {
    Bench bench(*common::findModel(model), {stepOf(file)});
    const platform::ScratchFolder withoutWaitingForTheDisk(bench.suite.suite());
    for (const auto mode : {TransferMode::Download, TransferMode::Upload}) {
      EXPECT_EQ(bench.run(mode), 0) << bench.log();
      const Commands commands = bench.preparation;
      const Files stored = bench.stored();
      const auto begun =
          std::ranges::find_if(commands.rbegin(), commands.rend(), asksWhoIsThere).base() - commands.begin();
      for (int place = 0; place < std::ssize(commands); ++place) {
        const QByteArray& sent = commands[std::size_t(place)];
        bench.relink();
        bench.ecr.inject({.kind = fault, .command = {}, .times = times, .skipCount = place});
        endings.push_back({sent, place >= begun, describeResult(bench.run(mode))});
        EXPECT_TRUE(bench.stored() == stored) << sent.toStdString();
        if (sent == command::formatDatabases)  // what follows only refreshes the sizes that the editors show
          break;
      }
    }
  }
  return endings;
}

// Each command that a transfer sends before its first step loses its answer in turn. That ends the transfer, but not
// the program. The transfer goes on in two cases. After a command to clear a database, the program finds the database
// empty. A lost answer about the next bar-code PLU makes the program set the register back to the last PLU before it
// asks again. It loses the next answer there, and then gets the PLU.
TEST(Preparation, EndsATransferWhenAnAnswerIsLostUnlessItWasToAClearing) {
  constexpr int twice = 2;  // as the program repeats a command without an answer
  for (const Ending& ending : endingsAfterFaultsInPreparation(Kind::Garble, twice)) {
    SCOPED_TRACE("no answer to " + ending.sent.toStdString());
    const bool goesOn = isClearing(ending.sent) || ending.sent == command::readNextBarCodePlu;
    EXPECT_EQ(ending.result, goesOn ? complete : transferEnded);
  }
}

// Before its first step, a transfer asks who is there, and sends other commands between and after these questions. The
// line drops at each of them in turn:
// - At a question who is there, the program opens the line again, and the transfer goes on.
// - Between two of these questions, the transfer ends, but not the program.
// - After the last of them, the transfer counts as begun, and the program ends.
TEST(Preparation, GoesOnAfterADroppedLineOnlyWhereItAsksWhoIsThere) {
  constexpr int once = 1;
  for (const auto& [sent, hadBegun, result] : endingsAfterFaultsInPreparation(Kind::DropLine, once)) {
    SCOPED_TRACE("the line drops at " + sent.toStdString());
    EXPECT_EQ(result, asksWhoIsThere(sent) ? complete : hadBegun ? programEnded : transferEnded);
  }
}

struct Killed {};

// Stops a download at its first change on the disk, then at its second, and so on until one gets through.
template <typename Stop>
void expectOldOrNewFilesWhereverADownloadStops(const Stop& stop) {
  Bench bench(*common::findModel(u"VELMORA 240"), {stepOf(datafiles::departments), stepOf(datafiles::hourBands)});
  const auto contents = [&bench] { return bench.data(datafiles::departments) + bench.data(datafiles::hourBands); };
  ASSERT_EQ(bench.download(), 0);
  // Files of another minute, and a side file that must go with its main file.
  for (const Step& step : bench.steps) {
    QByteArray content = platform::readFile(step.file.path(bench.session));
    writeSealed(bench.session, step.file,
                content.replace(step.file.defaultStampOffset, stampLength, QByteArray(stampLength, 0)));
    writeValidityEntry(bench.session.configurationFolder, step.file.validityRecord, 0);
  }
  platform::writeFile(bench.file("Descr.RE1"), QByteArray(2000, ' '));
  const Files stored = bench.stored();
  const QByteArray old = contents();
  setRecordOnRegister(bench.ecr, departments, 1, {"PESCE"});
  setRecordOnRegister(bench.ecr, hourBands, 1, {"ALBA"});
  ASSERT_EQ(bench.download(), 0);
  const QByteArray fresh = contents();

  std::set<QByteArray> seen;
  for (int allowed = 0, left = -1; left < 0; ++allowed) {
    SCOPED_TRACE(allowed);
    bench.restore(stored);
    left = allowed;
    platform::setTestHook([&] { --left < 0 ? stop() : void(); });
    int result = NotComplete;
    try {
      result = bench.download();
    } catch (const Killed&) {
    }
    platform::setTestHook({});
    EXPECT_EQ(checkAndUpgradeFiles(bench.session), 0);
    EXPECT_TRUE(contents() == fresh || (contents() == old && result != 0));
    EXPECT_EQ(platform::folderNamesIn(bench.session.configurationFolder), QStringList());
    seen.insert(contents());
  }
  EXPECT_EQ(seen.size(), 2u);
}

// A download is killed at its first change on the disk, the next download at its second, and so on until one gets
// through. The configuration must then hold either all old files or all new ones.
TEST(Configuration, IsAllOldOrAllNewWhenTheProgramIsKilled) {
  expectOldOrNewFilesWhereverADownloadStops([] { throw Killed(); });
}

// The disk fills up at a download's first change, in the next download at the second, and so on until one gets through.
// The configuration must then hold either all old files or all new ones.
TEST(Configuration, IsAllOldOrAllNewWhenTheDiskIsFull) {
  expectOldOrNewFilesWhereverADownloadStops([] { throw platform::RunTimeError(platform::ErrorNumber::DiskFull); });
}

}  // namespace

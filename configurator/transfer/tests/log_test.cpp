#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/tests/registerdata.h"
#include "devices/calls.h"

// What a transfer says of its steps, with a register that does not matter.
namespace {

using namespace configurator;
using namespace configurator::testing;

constexpr auto customers = Text{186};
constexpr auto machineConfiguration = Text{136};
constexpr auto machineDatabases = Text{322};
constexpr auto notAllowed = Text{379};
constexpr auto datesTitle = Text{799};
constexpr auto notOnThisModel = Text{804};
constexpr Text noBarCodePlu[] = {Text{808}, Text{809}, Text{810}};
constexpr auto barCodePluNotRead = Text{811};
constexpr auto notTransferred = Text{1133};
constexpr auto recordsRefused = Text{1221};

// Moves nothing, and ends as the test wants it to.
Outcome nextOutcome;
Outcome endAsWanted(Session& session, Progress&) {
  for (const DataFile& file : dataFiles())
    if (!platform::fileExists(file.path(session)))
      platform::appendFile(file.path(session), {});
  return nextOutcome;
}
constexpr Mover movingNothing{endAsWanted, endAsWanted};

int upload(Session& session, const Groups& groups, TransferProgress& progress, std::span<const Step> steps) {
  return uploadToRegister(session, groups, progress, steps);
}

class StepLogTest : public ::testing::Test {
 protected:
  explicit StepLogTest(const char* model = "VELMORA 4200") : desk(model) {
    desk.openNewConfiguration("ROSSI");
    desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = command::aboutFormats, .value = 3, .times = always});
    nextOutcome = Outcome::done();
  }
  QString text(Text entry) const { return desk.session.texts.trimmed(entry); }
  QString untrimmed(Text entry) const { return desk.session.texts[entry]; }
  QString history() const { return readHistoryLines(desk.session.configurationFolder).last().section(" : ", 1); }

  // What the log says of a step that ends with this outcome, from its title to the separator.
  QStringList linesOf(decltype(&downloadFromRegister) transfer, const DataFile& file, Outcome outcome) {
    writeSealed(desk.session, file);
    nextOutcome = outcome;
    report = Report();
    qsizetype first = 0;
    report.onSteps = [&](int done, int) { first = done == 0 ? report.lines.size() : first; };
    const Step steps[] = {stepOf(file, &movingNothing)};
    transferResult = transfer(desk.session, allGroups(), report, std::span<const Step>(steps));
    EXPECT_EQ(report.lines.last(), "   ");
    return report.lines.mid(first, report.lines.size() - first - 1);
  }

  LinkedDesk desk;
  Report report;
  int transferResult = 0;  // 0: complete
};

// A step moves one data file. The log has a line with the file's name, then one or more that tell how the step ended.
// Their wording differs from file to file, and not all tell the code of a failure. A file that was moved is also noted
// in the configuration's history, with the number of records that were refused.
TEST_F(StepLogTest, HasEachStepsOwnWords) {
  constexpr auto down = downloadFromRegister;
  constexpr auto up = upload;
  const Outcome done = Outcome::done(), failedWith5 = Outcome::failed(5);
  const Outcome threeRecordsRefused{Outcome::Kind::Partial, 5, 3};
  const struct {
    decltype(&downloadFromRegister) transfer;
    const DataFile& file;
    Outcome outcome;
    QStringList lines;
    QString history{};
  } cases[] = {
      {down,
       datafiles::departments,
       done,
       {"    DB " + text(words::departments), "    OK."},
       untrimmed(words::fromRegister) + " (" + text(words::departments) + ')'},
      {down, datafiles::departments, failedWith5, {"    DB " + text(words::departments), "    KO. (5)"}},
      {down, datafiles::payments, failedWith5, {"    DB " + text(datafiles::payments.name), "    KO.(5)"}},
      {down, datafiles::flags, failedWith5, {"    DB " + text(words::flags), "    KO."}},
      {down,
       datafiles::barCodePlu,
       failedWith5,
       {"    DB " + text(words::barCodePlu), untrimmed(barCodePluNotRead) + '5', "    KO.(5)"}},
      {down,
       datafiles::barCodePlu,
       Outcome::absent(),
       {"    DB " + text(words::barCodePlu), untrimmed(noBarCodePlu[0]), untrimmed(noBarCodePlu[1]),
        untrimmed(noBarCodePlu[2])}},
      {down,
       datafiles::indirectAccess,
       Outcome::absent(),
       {"    DB " + text(datafiles::indirectAccess.name), untrimmed(notOnThisModel)}},
      {down,
       datafiles::levels,
       done,
       {"    " + text(words::permissionLevels), "    OK."},
       text(words::permissionLevels)},
      {up,
       datafiles::tables,
       failedWith5,
       {"    " + text(words::tables), "    KO. (5) : " + untrimmed(notTransferred)}},
      {up, datafiles::departments, failedWith5, {"    DB " + text(words::departments), "    KO."}},
      {up,
       datafiles::customerAccounts,
       done,
       {"    DB " + text(customers), "    OK."},
       untrimmed(words::toRegister) + " (" + text(customers) + ')'},
      {up,
       datafiles::dates,
       done,
       {untrimmed(datesTitle), "    OK."},
       untrimmed(words::toRegister) + " (" + text(datafiles::dates.name) + ')'},
      {up,
       datafiles::payments,
       threeRecordsRefused,
       {"    DB " + text(datafiles::payments.name), "    " + text(recordsRefused) + " 3"},
       untrimmed(words::toRegister) + " (" + text(datafiles::payments.name) + ") - " + text(recordsRefused) + " 3"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(std::string(each.transfer == up ? "upload of " : "download of ") + each.file.abbreviation);
    EXPECT_EQ(linesOf(each.transfer, each.file, each.outcome).join('|'), each.lines.join('|'));
    const bool isTransferComplete = transferResult == 0;
    EXPECT_EQ(isTransferComplete, each.outcome.isDoneOrAbsent());
    if (!each.history.isEmpty()) {
      EXPECT_EQ(history(), each.history);
    }
  }
}

class StepLogOf360Test : public StepLogTest {
 protected:
  StepLogOf360Test() : StepLogTest("VELMORA 360") {}
};

// A VELMORA 360 reports its customer accounts, but takes none. An upload leaves them out and is complete all the same.
// If it sent them, it would end as ifTheyWereSent says.
TEST_F(StepLogOf360Test, SaysThatTheRegisterTakesNoAccounts) {
  const Outcome ifTheyWereSent = Outcome::failed();
  EXPECT_EQ(linesOf(upload, datafiles::customerAccounts, ifTheyWereSent).join('|'),
            "    DB " + text(customers) + "|    " + text(notAllowed) + '.');
  constexpr int complete = 0;
  EXPECT_EQ(transferResult, complete);
}

// Before an upload, the log goes through the groups of data: operators, databases, settings, keyboard. Under a group's
// heading it names each missing file, in an order of its own, and says whether the group can be sent. The operators are
// a single file without a heading, which the log names only because it is missing. Settings are sent together or not at
// all, so the numbers stay behind because the dates and flags are missing.
TEST_F(StepLogOf360Test, NamesMissingFilesGroupByGroup) {
  const std::vector wanted{&datafiles::departments,       &datafiles::operators, &datafiles::flags,
                           &datafiles::numericParameters, &datafiles::dates,     &datafiles::keyboard};
  const std::vector present{&datafiles::departments, &datafiles::numericParameters, &datafiles::keyboard};
  std::vector<Step> steps;
  for (const DataFile* file : wanted)
    steps.push_back(stepOf(*file, &movingNothing));
  for (const DataFile* file : present)
    writeSealed(desk.session, *file);
  EXPECT_EQ(upload(desk.session, allGroups(), report, steps), NotComplete);
  const auto missing = [this](Text name) {
    return untrimmed(words::missingFile) + "DB " + text(name).toUpper() + " ! ";
  };
  const QString canBeSent = "    OK", emptyLine = " ";
  const QStringList operatorLines{missing(words::operators)};
  const QStringList databaseLines{untrimmed(machineDatabases), canBeSent};
  const QStringList settingLines{emptyLine,
                                 "    " + text(machineConfiguration),
                                 missing(datafiles::dates.name),
                                 missing(words::flags),
                                 untrimmed(words::cannotBeLoaded),
                                 emptyLine};
  const QStringList keyboardLines{emptyLine, "    " + text(words::keyboard), canBeSent};
  const QStringList expected = operatorLines + databaseLines + settingLines + keyboardLines;
  EXPECT_EQ(report.lines.mid(0, expected.size()).join('|'), expected.join('|'));
  EXPECT_EQ(report.stepStateOf(datafiles::numericParameters), StepState::Failed) << "sent without the other settings";
  EXPECT_EQ(report.stepStateOf(datafiles::keyboard), StepState::Done);
}

// An upload sends the sizes of the databases only if the configuration has the files of all databases that are on the
// register. Here the file of the indirect-access keys is missing, but the register has no such keys.
TEST(MissingFile, IsNoFailureAndNoObstacleWhenTheRegisterHasNoSuchDatabase) {
  LinkedDesk desk("VELMORA 420");
  constexpr Mover lacking{.download = [](Session&, Progress&) { return Outcome::absent(); },
                          .isOnRegister = [](Session&) { return false; }};
  const Step steps[] = {stepOf(datafiles::departments), stepOf(datafiles::indirectAccess, &lacking)};
  desk.openNewConfiguration("ROSSI");
  Report report;
  ASSERT_EQ(downloadFromRegister(desk.session, databases, report, steps), 0);
  EXPECT_EQ(report.stepStateOf(datafiles::indirectAccess), StepState::Skipped);
  const int downloaded = recordCount(desk.ecr, departments);
  setRecordCount(desk.ecr, departments, 10);
  EXPECT_EQ(upload(desk.session, databases, report, steps), 0);
  EXPECT_EQ(recordCount(desk.ecr, departments), downloaded) << "the sizes of the databases were not sent";
}

// The user ticks groups of data, and chosenSteps() returns the steps that move them. Operators and accounts are a step
// each. If only the databases are ticked, some models get both steps too. If all groups are ticked, every model does.
TEST(Groups, TakeOperatorsAndAccountsAlongWithTheDatabasesOnSomeModels) {
  const Step steps[] = {stepOf(datafiles::operators, &movingNothing),
                        stepOf(datafiles::customerAccounts, &movingNothing)};
  const std::pair<const char*, std::size_t> stepsWithDatabases[] = {
      {"VELMORA 180", 0}, {"VELMORA 360", 0}, {"VELMORA 420", 2}, {"QLP120FX", 2}, {"VTAP", 2}};
  for (const auto& [model, along] : stepsWithDatabases) {
    const Session session(model, Language::Italian);
    const auto mode = TransferMode::Download;
    EXPECT_EQ(chosenSteps(session, mode, databases, steps).size(), along) << model;
    EXPECT_EQ(chosenSteps(session, mode, allGroups(), steps).size(), 2u) << model;
  }
}

// The register refuses to report its departments, or reports that it has impossibly many. Their file must stay as it
// was, and the hour bands be downloaded all the same.
TEST(Download, KeepsTheOldFileWhenTheRegisterReportsNothingOfUse) {
  LinkedDesk desk;
  const Step steps[] = {stepOf(datafiles::departments), stepOf(datafiles::hourBands)};
  desk.openNewConfiguration("ROSSI");
  Report report;
  ASSERT_EQ(downloadFromRegister(desk.session, databases, report, steps), 0);
  const QByteArray old = platform::readFile(desk.file(datafiles::departments));
  const auto expectOldDepartments = [&](const char* why) {
    EXPECT_EQ(downloadFromRegister(desk.session, databases, report, steps), NotComplete) << why;
    EXPECT_EQ(report.stepStates, (std::map<QString, StepState>{{datafiles::departments.abbreviation, StepState::Failed},
                                                               {datafiles::hourBands.abbreviation, StepState::Done}}))
        << why;
    EXPECT_TRUE(platform::readFile(desk.file(datafiles::departments)) == old) << why;
    desk.ecr.clearFaults();
  };
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = command::readDepartment, .times = always});
  expectOldDepartments("every record refused");

  for (const auto& [count, why] : {std::pair{1000, "too many for the file"}, {40000, "too many for an answer"}}) {
    setRecordCount(desk.ecr, departments, count);
    expectOldDepartments(why);
  }
}

// A pen drive has a structure file for each database. Its last line has the number of records, here of departments.
TEST(StructureFile, IsRefusedWithARecordCountThatCannotBe) {
  const platform::testing::SuiteFolder suite;
  Session session("VELMORA 4200", Language::Italian);
  session.workplace = Workplace::PenDrive;
  session.workFolder = suite.suite();
  const auto readWith = [&](const char* count) {
    const QByteArray linesBefore = "!D!2\r\n!0\r\n!0\r\n";
    suite.write("DbDepartmentStruct.txt", linesBefore + devices::encodeCall({count}) + "\r\n");
    return formatFromFile(session, departments);
  };
  EXPECT_NO_THROW(readWith("250"));
  EXPECT_THROW(readWith("9999999"), platform::RunTimeError);
  EXPECT_THROW(readWith("-1"), platform::RunTimeError);
}

}  // namespace

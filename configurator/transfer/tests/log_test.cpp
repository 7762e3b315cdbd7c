#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/transfer/tests/desk.h"
#include "devices/calls.h"

// What a transfer says of its steps, with a register that does not matter.
namespace {

using namespace configurator;
using namespace configurator::testing;

constexpr auto customers = Text{186};
constexpr auto recordsRefused = Text{1221};

Outcome coming;
Outcome asToldTo(Session& session, Progress&) {
  for (const DataFile& file : dataFiles())
    if (!platform::fileExists(file.path(session)))
      platform::appendFile(file.path(session), {});
  return coming;
}
bool never(Session&) {
  return false;
}
constexpr Mover scripted{asToldTo, asToldTo};

int load(Session& session, const Groups& groups, TransferProgress& progress, std::span<const Step> steps) {
  return uploadConfiguration(session, groups, progress, steps);
}

class StepLogTest : public ::testing::Test {
 protected:
  explicit StepLogTest(const char* model = "VELMORA 4200") : desk(model) {
    desk.choose("ROSSI");
    desk.ecr.inject({Fault::Kind::Refuse, "$1092", 3, -1});
    coming = Outcome::done();
  }
  QString text(Text entry) const { return desk.session.texts.trimmed(entry); }
  QString whole(Text entry) const { return desk.session.texts[entry]; }
  QString history() const { return readHistory(desk.session.configurationFolder).last().section(" : ", 1); }

  // The lines from the step's title to its separator.
  QStringList block(decltype(&downloadConfiguration) transfer, const DataFile& file, Outcome outcome) {
    writeSealed(desk.session, file);
    coming = outcome;
    report = Report();
    qsizetype first = 0;
    report.onSteps = [&](int done, int) { first = done == 0 ? report.lines.size() : first; };
    const Step steps[] = {stepOf(file, &scripted)};
    result = transfer(desk.session, allGroups(), report, std::span<const Step>(steps));
    EXPECT_EQ(report.lines.last(), "   ");
    return report.lines.mid(first, report.lines.size() - first - 1);
  }

  LinkedDesk desk;
  Report report;
  int result = 0;
};

TEST_F(StepLogTest, HasEachStepsOwnWords) {
  constexpr auto down = downloadConfiguration;
  constexpr auto up = load;
  const Outcome five = Outcome::failed(5);
  const struct {
    decltype(&downloadConfiguration) transfer;
    const DataFile& file;
    Outcome outcome;
    QStringList lines;
    QString history{};
  } cases[] = {
      {down,
       datafiles::departments,
       {},
       {"    DB " + text(words::departments), "    OK."},
       whole(words::fromRegister) + " (" + text(words::departments) + ')'},
      {down, datafiles::departments, five, {"    DB " + text(words::departments), "    KO. (5)"}},
      {down, datafiles::payments, five, {"    DB " + text(datafiles::payments.name), "    KO.(5)"}},
      {down, datafiles::flags, five, {"    DB " + text(words::flags), "    KO."}},
      {down,
       datafiles::barCodePlus,
       five,
       {"    DB " + text(words::barCodePlus), whole(Text{811}) + '5', "    KO.(5)"}},
      {down,
       datafiles::barCodePlus,
       Outcome::absent(),
       {"    DB " + text(words::barCodePlus), whole(Text{808}), whole(Text{809}), whole(Text{810})}},
      {down,
       datafiles::indirectAccess,
       Outcome::absent(),
       {"    DB " + text(datafiles::indirectAccess.name), whole(Text{804})}},
      {down, datafiles::levels, {}, {"    " + text(words::permissionLevels), "    OK."}, text(words::permissionLevels)},
      {up, datafiles::tables, five, {"    " + text(words::tables), "    KO. (5) : " + whole(Text{1133})}},
      {up, datafiles::departments, five, {"    DB " + text(words::departments), "    KO."}},
      {up,
       datafiles::customerAccounts,
       {},
       {"    DB " + text(customers), "    OK."},
       whole(words::toRegister) + " (" + text(customers) + ')'},
      {up,
       datafiles::dates,
       {},
       {whole(Text{799}), "    OK."},
       whole(words::toRegister) + " (" + text(datafiles::dates.name) + ')'},
      {up,
       datafiles::payments,
       {Outcome::Kind::Refused, 5, 3},
       {"    DB " + text(datafiles::payments.name), "    " + text(recordsRefused) + " 3"},
       whole(words::toRegister) + " (" + text(datafiles::payments.name) + ") - " + text(recordsRefused) + " 3"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(&each - cases);
    EXPECT_EQ(block(each.transfer, each.file, each.outcome).join('|'), each.lines.join('|'));
    EXPECT_EQ(result == 0, each.outcome.isComplete());
    if (!each.history.isEmpty()) {
      EXPECT_EQ(history(), each.history);
    }
  }
}

class StepLogOf360Test : public StepLogTest {
 protected:
  StepLogOf360Test() : StepLogTest("VELMORA 360") {}
};

TEST_F(StepLogOf360Test, SaysThatAccountsAreNotTaken) {
  EXPECT_EQ(block(load, datafiles::customerAccounts, Outcome::failed()).join('|'),
            "    DB " + text(customers) + "|    " + text(Text{379}) + '.');
  EXPECT_EQ(result, 0);
}

TEST_F(StepLogOf360Test, ReportsWhatIsThereGroupByGroup) {
  std::vector<Step> steps;
  for (const DataFile* file : {&datafiles::departments, &datafiles::operators, &datafiles::flags, &datafiles::numbers,
                               &datafiles::dates, &datafiles::keyboard})
    steps.push_back(stepOf(*file, &scripted));
  for (const DataFile* file : {&datafiles::departments, &datafiles::numbers, &datafiles::keyboard})
    writeSealed(desk.session, *file);
  EXPECT_EQ(load(desk.session, allGroups(), report, steps), NotComplete);
  const auto missing = [this](Text name) { return whole(words::missingFile) + "DB " + text(name).toUpper() + " ! "; };
  const QStringList expected{missing(words::operators),
                             whole(Text{322}),
                             "    OK",
                             " ",
                             "    " + text(Text{136}),
                             missing(datafiles::dates.name),
                             missing(words::flags),
                             whole(words::cannotBeLoaded),
                             " ",
                             " ",
                             "    " + text(words::keyboard),
                             "    OK"};
  EXPECT_EQ(report.lines.mid(0, expected.size()).join('|'), expected.join('|'));
  EXPECT_EQ(report.fates["NUM"], Fate::Failed);
  EXPECT_EQ(report.fates["TAS"], Fate::Done);
}

TEST(MissingFile, IsNoFailureAndNoObstacleWhenTheRegisterHasNoSuchDatabase) {
  LinkedDesk desk("VELMORA 420");
  constexpr Mover lacking{.download = [](Session&, Progress&) { return Outcome::absent(); }, .isOnRegister = never};
  const Step steps[] = {stepOf(datafiles::departments), stepOf(datafiles::indirectAccess, &lacking)};
  desk.choose("ROSSI");
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, databases, report, steps), 0);
  EXPECT_EQ(report.fates["PIA"], Fate::PassedOver);
  const int departments = desk.ecr.records(32, 0);
  desk.ecr.setRecords(32, 0, 10);
  EXPECT_EQ(load(desk.session, databases, report, steps), 0);
  EXPECT_EQ(desk.ecr.records(32, 0), departments);
}

TEST(Groups, TakeOperatorsAndAccountsAlongOnlyWhereTheyBelongTogether) {
  const Step steps[] = {stepOf(datafiles::operators, &scripted), stepOf(datafiles::customerAccounts, &scripted)};
  const std::pair<const char*, std::size_t> cases[] = {
      {"VELMORA 180", 0}, {"VELMORA 360", 0}, {"VELMORA 420", 2}, {"QLP120FX", 2}, {"VTAP", 2}};
  for (const auto& [model, along] : cases) {
    const Session session(model, Language::Italian);
    const auto mode = TransferMode::Download;
    EXPECT_EQ(chosenSteps(session, mode, databases, steps).size(), along) << model;
    EXPECT_EQ(chosenSteps(session, mode, allGroups(), steps).size(), 2u) << model;
  }
}

TEST(Download, KeepsTheOldFileWhenTheRegisterTellsNothingOfUse) {
  LinkedDesk desk;
  const Step steps[] = {stepOf(datafiles::departments), stepOf(datafiles::hourBands)};
  desk.choose("ROSSI");
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, databases, report, steps), 0);
  const QByteArray old = platform::readFile(desk.file("Descr.REP"));
  const auto expectKept = [&](const char* why) {
    EXPECT_EQ(downloadConfiguration(desk.session, databases, report, steps), NotComplete) << why;
    EXPECT_EQ(report.fates, (std::map<QString, Fate>{{"REP", Fate::Failed}, {"ORA", Fate::Done}})) << why;
    EXPECT_TRUE(platform::readFile(desk.file("Descr.REP")) == old) << why;
    desk.ecr.clearFaults();
  };
  desk.ecr.inject({Fault::Kind::Refuse, "$3213", 5, -1});
  expectKept("every record refused");

  for (const int count : {1000, 40000}) {  // the one fits no header, the other no word of the register's answer
    desk.ecr.setRecords(32, 0, count);
    expectKept("too many records");
  }
}

TEST(StructureFile, SizesNothingByACountThatCannotBe) {
  const platform::testing::SuiteFolder suite;
  Session session("VELMORA 4200", Language::Italian);
  session.workplace = Workplace::PenDrive;
  session.workFolder = suite.suite();
  const auto readWith = [&](const char* count) {
    suite.write("DbDepartmentStruct.txt", "!D!2\r\n!0\r\n!0\r\n" + devices::encodeCall({count}) + "\r\n");
    return fileFormat(session, departments);
  };
  EXPECT_NO_THROW(readWith("250"));
  EXPECT_THROW(readWith("9999999"), platform::RunTimeError);
  EXPECT_THROW(readWith("-1"), platform::RunTimeError);
}

}  // namespace

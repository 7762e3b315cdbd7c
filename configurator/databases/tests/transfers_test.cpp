#include <QDate>
#include <QFile>

#include "configurator/databases/engine/format.h"
#include "configurator/databases/tests/linkeddesk.h"
#include "devices/calls.h"
#include "platform/program.h"
#include "platform/recordfile.h"

namespace {

using namespace configurator;
using common::Language;
using configurator::testing::LinkedDesk;
using configurator::testing::ProgressLines;
using platform::Record;
using platform::RecordFile;
using platform::testing::expectBox;
using simulator::Register;
using Fault = Register::Fault;

struct Expected {
  const Database& database;
  int headerLength, recordLength;
  std::vector<std::pair<int, int>> fields;  // in the file's order: number of the register's text, width
};

const Expected expected[] = {
    {departments,
     200,
     200,
     {{0, 30},
      {1, 16},
      {2, 16},
      {3, 16},
      {4, 16},
      {8, 8},
      {5, 3},
      {6, 3},
      {7, 3},
      {9, 12},
      {10, 12},
      {11, 16},
      {12, 16},
      {13, 16},
      {15, 2},
      {16, 2},
      {17, 2},
      {18, 2}}},
    {payments,
     220,
     220,
     {{2, 30}, {0, 6}, {1, 6}, {3, 16}, {4, 4}, {5, 4}, {6, 8}, {7, 12}, {8, 12}, {9, 16}, {10, 16}, {11, 16}}},
    {vatRates, 180, 90, {{0, 30}, {1, 16}, {2, 8}, {3, 16}, {4, 16}}},
    {hourBands, 160, 80, {{0, 30}, {1, 8}, {2, 16}}},
};

int number(const Database& database) {
  return int(database.number);
}

// Gives the register every field that the database can have, and each text a value that its neighbours do not have.
void fillWithMarks(Register& ecr, const Database& database) {
  for (int place = 1; place <= int(database.format.size()); ++place)
    if (ecr.format(number(database), place) == 0)
      ecr.setFormat(number(database), place, 2);
  int mark = 0;
  for (int type = 1; type <= std::max(database.mostTypes, 1); ++type) {
    for (int record = 1; record <= ecr.records(number(database), type); ++record) {
      QStringList texts = ecr.record(number(database), type, record);
      for (QString& text : texts)
        text = QString::number(10 + mark++ % 89);
      ecr.setRecord(number(database), type, record, texts);
    }
  }
}

// What a configuration holds of one database.
std::string contents(const Register& ecr, const Database& database) {
  return ecr.dump()
      .filter(QRegularExpression(QString("^%1 ").arg(database.file.abbreviation)))
      .join('\n')
      .toStdString();
}

TEST(Transfers, KeepEveryTextInItsPlaceAndGiveItBack) {
  for (const auto& [database, headerLength, recordLength, fields] : expected) {
    SCOPED_TRACE(database.file.abbreviation);
    LinkedDesk desk("VELMORA 4200I", Language::English);
    fillWithMarks(desk.ecr, database);
    ProgressLines progress;
    ASSERT_EQ(TRANSFDAECR(desk.session(), database, progress), Outcome::done());
    EXPECT_TRUE(VERIFICACRC(desk.session(), database));

    const RecordFile file = RecordFile::open(desk.file(database.file.abbreviation));
    const std::vector<Address> records = addresses(database, fileFormat(desk.session(), database));
    EXPECT_EQ(progress.last, int(records.size()));
    ASSERT_EQ(file.size(), headerLength + recordLength * (1 + qsizetype(records.size())));
    for (std::size_t index = 0; index < records.size(); ++index) {
      const QStringList texts = desk.ecr.record(number(database), records[index].type, records[index].number);
      QByteArray record;
      for (const auto& [text, width] : fields)
        record += texts[text].toLatin1().leftJustified(width);
      EXPECT_EQ(file.at(headerLength + recordLength * (1 + qsizetype(index)), recordLength).bytes().toStdString(),
                record.leftJustified(recordLength).toStdString());
    }

    Register other("VELMORA 4200I");
    fillWithMarks(other, database);
    for (const Address address : records)  // as after the register was cleared, but for its own records
      if (address.number <= other.records(number(database), address.type) - database.ownRecords)
        other.setRecord(number(database), address.type, address.number, QStringList(int(database.fields.size()), ""));
    desk.link(other);
    ASSERT_EQ(TRANSFDAFILE(desk.session(), database, progress), Outcome::done());
    EXPECT_EQ(progress.lines.join('\n').toStdString(), "");
    EXPECT_EQ(contents(other, database), contents(desk.ecr, database));
  }
}

TEST(Transfers, TellWhatTheFileIsMadeFor) {
  LinkedDesk desk;
  Session& session = desk.session();
  ProgressLines progress;
  ASSERT_EQ(TRANSFDAECR(session, departments, progress), Outcome::done());
  RecordFile file = RecordFile::open(desk.file("REP"));
  EXPECT_EQ(file.size(), 10400);  // 50 departments
  const QString today = QDate::currentDate().toString("ddMMyy");
  const Record header = file.record(1, 200);
  const QString expectedTexts = session.facts.ModelloCollegato.leftJustified(16) +
                                session.facts.IdentificativoEcr.leftJustified(16) + today + today + "0150 000" +
                                desk.ecr.description(32).leftJustified(50);
  EXPECT_EQ(header.text(0, 102).toStdString(), expectedTexts.toStdString());
  int at = 102;
  for (const int place : {1, 3, 2, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 15, 16, 17, 18, 14})
    EXPECT_EQ(header.word(std::exchange(at, at + 2)), desk.ecr.format(32, place)) << place;
  EXPECT_EQ(file.at(200 + 188, 8).real(0), readValidity(desk.folder, 1).DataOraFile);

  EXPECT_TRUE(VERIFICACRC(session, departments));
  Record changed = file.at(5000, 1);
  changed.setText(0, 1, changed.text(0, 1) == u"X" ? u"Y" : u"X");
  file.setAt(5000, changed);
  file.save();
  EXPECT_FALSE(VERIFICACRC(session, departments));

  ASSERT_EQ(TRANSFDAECR(session, payments, progress), Outcome::done());
  const Record types = RecordFile::open(desk.file("PAY")).record(1, 220);
  EXPECT_EQ(types.word(46), 8);
  EXPECT_EQ(types.word(48), 11);
  EXPECT_EQ(types.word(48 + 2 * 5), 10);
}

TEST(Transfers, LeaveOutTheStockWhereTheRegisterKeepsNone) {
  LinkedDesk desk;
  desk.suite.write("Zizerivizozir/Clienti/NEGOZIO/Descr.RE1", "of another register");
  ProgressLines progress;
  ASSERT_EQ(TRANSFDAECR(desk.session(), departments, progress), Outcome::done());
  EXPECT_FALSE(platform::fileExists(desk.file("RE1")));
  const std::string before = contents(desk.ecr, departments);
  EXPECT_EQ(TRANSFDAFILE(desk.session(), departments, progress), Outcome::done());
  EXPECT_EQ(contents(desk.ecr, departments), before);
}

QByteArray paymentRequest(int operation, int type, int record) {
  return devices::encodeCall(
      {"NDB", "Request", "33", QString::number(operation), QString::number(type), QString::number(record)});
}

TEST(Transfers, StoreARecordThatCannotBeReadAsBlank) {
  LinkedDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, "$3213!0 !2", 7});
  desk.ecr.inject({Fault::Kind::Silence, "$3213!0 !4"});
  desk.session().link().BoxC1.setAnswerTimeout(300);
  ProgressLines progress;
  EXPECT_EQ(TRANSFDAECR(desk.session(), departments, progress), (Outcome{Outcome::Kind::Refused, 7, 1}));
  EXPECT_EQ(progress.lines, QStringList("    7" + desk.text(Text{693}) + "2"));
  const RecordFile file = RecordFile::open(desk.file("REP"));
  const auto description = [&file](int department) { return file.record(department + 2, 200).text(0, 30).trimmed(); };
  EXPECT_EQ(description(1), desk.ecr.record(32, 0, 1)[0]);
  EXPECT_EQ(file.record(4, 200).bytes(), QByteArray(200, ' '));
  EXPECT_EQ(description(3), desk.ecr.record(32, 0, 3)[0]);
  EXPECT_EQ(description(4), desk.ecr.record(32, 0, 4)[0]);  // asked again
  EXPECT_TRUE(VERIFICACRC(desk.session(), departments));

  progress.lines.clear();
  desk.ecr.inject({Fault::Kind::Refuse, paymentRequest(3313, 5, 1), 5});
  EXPECT_EQ(TRANSFDAECR(desk.session(), payments, progress), (Outcome{Outcome::Kind::Refused, 5, 1}));
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(Text{693}) + "5 - 1"));
}

TEST(Transfers, BreakOffWhenTheRegisterFallsSilent) {
  LinkedDesk desk;
  ProgressLines progress;
  ASSERT_EQ(TRANSFDAECR(desk.session(), departments, progress), Outcome::done());
  const QByteArray before = platform::readFile(desk.file("REP"));
  desk.session().link().BoxC1.setAnswerTimeout(100);
  desk.session().link().NDBControl1.setTimeout(100);
  for (const char* const command : {"$3213!0 !4", ""}) {
    desk.ecr.inject({Fault::Kind::Silence, command, 0, -1});
    EXPECT_EQ(TRANSFDAECR(desk.session(), departments, progress), Outcome::brokenOff(998)) << command;
    desk.ecr.clearFaults();
  }
  EXPECT_EQ(platform::readFile(desk.file("REP")), before);
  desk.ecr.inject({Fault::Kind::Silence, "$3220", 0, -1});
  EXPECT_EQ(TRANSFDAFILE(desk.session(), departments, progress), Outcome::brokenOff(998));
}

TEST(Transfers, KeepTheOldFileUntilTheNewOneIsComplete) {
  LinkedDesk desk;
  ProgressLines progress;
  ASSERT_EQ(TRANSFDAECR(desk.session(), hourBands, progress), Outcome::done());
  const QByteArray before = platform::readFile(desk.file("ORA"));
  desk.ecr.setRecord(36, 0, 1, {"ALTRO"});

  desk.ecr.setFormat(36, 2, 0);
  EXPECT_EQ(TRANSFDAECR(desk.session(), hourBands, progress), Outcome::absent());
  desk.ecr.setFormat(36, 2, 18);
  EXPECT_EQ(progress.lines, QStringList());

  desk.session().PercorsoConfigurazione += "/NESSUNA";
  EXPECT_EQ(TRANSFDAECR(desk.session(), hourBands, progress), Outcome::brokenOff());
  EXPECT_EQ(TRANSFDAFILE(desk.session(), hourBands, progress), Outcome::brokenOff());
  EXPECT_EQ(progress.lines.filter("(ORA) : ").size(), 2);
  EXPECT_EQ(TRANSFDAECR(desk.session(), vatRates, progress), Outcome::brokenOff());
  const QByteArray trace = desk.suite.read("Zizerivizozir/Trace.txt");
  EXPECT_TRUE(trace.contains(" in routine TRANSFDAECR_ORA (R_DBOrari).")) << trace.toStdString();
  EXPECT_TRUE(trace.contains(" in routine TRANSFERDAECR_IVA (R_DBIVA).")) << trace.toStdString();
  desk.session().PercorsoConfigurazione = desk.folder;

  for (const QByteArray& call :
       {devices::encodeCall({"NDB", "Info"}), devices::encodeCall({"NDB", "Request", "36", "3613", "0", "3"})}) {
    desk.link(desk.ecr);
    desk.ecr.inject({Fault::Kind::DropLine, call});
    expectBox(desk.text(Text{654}));
    EXPECT_THROW(TRANSFDAECR(desk.session(), hourBands, progress), platform::ProgramEnded);
  }
  EXPECT_EQ(platform::readFile(desk.file("ORA")), before);
}

TEST(Transfers, NameWhatTheRegisterDidNotTake) {
  LinkedDesk desk;
  ProgressLines progress;
  for (const Database* database : {&departments, &payments})
    ASSERT_EQ(TRANSFDAECR(desk.session(), *database, progress), Outcome::done());

  desk.ecr.forgetCommands();
  desk.ecr.inject({Fault::Kind::Refuse, "$3220!0 !2", 5, 1});
  desk.ecr.inject({Fault::Kind::Refuse, "$3220!0 !3", 5, 2});
  EXPECT_EQ(TRANSFDAFILE(desk.session(), departments, progress), (Outcome{Outcome::Kind::Refused, 5, 1}));
  EXPECT_EQ(desk.ecr.commands().size(), 52u);  // both were sent twice
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(Text{692}) + "3"));

  // Not every register has more than six currencies.
  progress.lines.clear();
  desk.ecr.inject({Fault::Kind::Refuse, paymentRequest(3320, 1, 7), 5});
  desk.ecr.inject({Fault::Kind::Refuse, paymentRequest(3320, 2, 1), 5});
  EXPECT_EQ(TRANSFDAFILE(desk.session(), payments, progress), (Outcome{Outcome::Kind::Refused, 5, 1}));
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(Text{692}) + "2 - 1"));
  desk.ecr.inject({Fault::Kind::DropLine, paymentRequest(3320, 1, 8)});
  expectBox(desk.text(Text{654}));
  EXPECT_THROW(TRANSFDAFILE(desk.session(), payments, progress), platform::ProgramEnded);
}

TEST(Transfers, SendNothingOfADamagedFile) {
  LinkedDesk desk;
  ProgressLines progress;
  ASSERT_EQ(TRANSFDAECR(desk.session(), hourBands, progress), Outcome::done());
  const QByteArray whole = platform::readFile(desk.file("ORA"));
  desk.ecr.forgetCommands();
  for (const QByteArray& damaged : {whole.chopped(1), QByteArray(whole).replace(46, 3, "   ")}) {
    platform::writeFile(desk.file("ORA"), damaged);
    EXPECT_EQ(TRANSFDAFILE(desk.session(), hourBands, progress), Outcome::failed());
  }
  EXPECT_TRUE(desk.ecr.commands().empty());
}

TEST(FormatCheck, NamesTheFirstItemThatDoesNotFit) {
  const struct {
    const Database& database;
    void (*change)(Register&);
    int result;
  } cases[] = {
      {departments, [](Register&) {}, 0},
      {departments, [](Register& ecr) { ecr.setRecords(32, 0, 49); }, 1},
      {departments, [](Register& ecr) { ecr.setRecords(32, 0, 51); }, 0},
      {departments, [](Register& ecr) { ecr.setFormat(32, 9, 7), ecr.setFormat(32, 4, 7); }, 5},
      {departments, [](Register& ecr) { ecr.setFormat(32, 10, 7); }, 6},
      {departments, [](Register& ecr) { ecr.setFormat(32, 4, 7); }, 7},
      {departments, [](Register& ecr) { ecr.setFormat(32, 3, 0); }, NotChecked},
      {payments, [](Register&) {}, 0},
      {payments, [](Register& ecr) { ecr.setRecords(33, 1, 6), ecr.setFormat(33, 7, 1); }, 0},
      {payments, [](Register& ecr) { ecr.setRecords(33, 1, 5); }, 2},
      {payments, [](Register& ecr) { ecr.setRecords(33, 4, 4); }, 5},
      {payments, [](Register& ecr) { ecr.setFormat(33, 4, 5); }, 23},
      {payments, [](Register& ecr) { ecr.setFormat(33, 8, 5); }, 26},
      {payments, [](Register& ecr) { ecr.setFormat(33, 7, 1); }, 28},
      {vatRates, [](Register& ecr) { ecr.setRecords(34, 1, 8); }, 1},
      {vatRates, [](Register& ecr) { ecr.setFormat(34, 3, 3); }, 6},
      {hourBands, [](Register& ecr) { ecr.setRecords(36, 0, 2); }, 1},
      {hourBands, [](Register& ecr) { ecr.setFormat(36, 3, 3); }, 4},
      {hourBands, [](Register& ecr) { ecr.setFormat(36, 2, 0); }, NotChecked},
  };
  LinkedDesk desk;
  ProgressLines progress;
  for (const Database* database : {&departments, &payments, &vatRates, &hourBands})
    ASSERT_EQ(TRANSFDAECR(desk.session(), *database, progress), Outcome::done());
  for (const auto& one : cases) {
    Register other("VELMORA 240");
    one.change(other);
    desk.link(other);
    EXPECT_EQ(VERIFICACONGRUENZADATIFORMATDESCR(desk.session(), one.database, readHeader(desk.session(), one.database)),
              one.result)
        << one.database.file.abbreviation << " case " << &one - cases;
    EXPECT_EQ(INFOPERCLONING(desk.session(), one.database), one.result != NotChecked);
  }
}

// Some registers have descriptions of no length and the database all the same.
TEST(Format, MayHaveNoLength) {
  LinkedDesk desk("VTAP");
  desk.ecr.setFormat(34, 2, 0);
  desk.ecr.setFormat(36, 2, 0);
  EXPECT_TRUE(INFOPERCLONING(desk.session(), vatRates));
  EXPECT_FALSE(INFOPERCLONING(desk.session(), hourBands));
}

QByteArray line(const std::vector<int>& numbers, const QString& first = {}) {
  QStringList fields;
  if (!first.isEmpty())
    fields += first;
  for (const int number : numbers)
    fields += QString::number(number);
  return devices::encodeCall(fields) + "\r\n";
}

TEST(Format, IsTheSameOnAPenDrive) {
  LinkedDesk desk("VELMORA 4200");
  Session& session = desk.session();
  for (const Database* database : {&departments, &payments, &vatRates, &hourBands}) {
    SCOPED_TRACE(database->file.abbreviation);
    const Format ecr = probeRegister(session, *database).format;
    std::vector<int> numbers;
    for (int place = 1; place <= int(database->format.size()); ++place)
      numbers.push_back(desk.ecr.format(number(*database), place));
    const auto middle = ecr.totals.begin() + database->totalWords() / 2;
    desk.suite.write(QString("Zizerivizozir/AreaWork/") + database->structureFile,
                     line(numbers, ecr.description) + line({ecr.totals.begin(), middle}) +
                         line({middle, ecr.totals.end()}) + line(ecr.counts));
    session.FlagPenDrive = true;
    const Format drive = fileFormat(session, *database);
    EXPECT_EQ(drive.description, ecr.description);
    EXPECT_EQ(drive.totals, ecr.totals);
    EXPECT_EQ(drive.counts, ecr.counts);
    for (std::size_t index = 0; index < ecr.numbers.size(); ++index)
      EXPECT_EQ(drive.numbers[index],
                database->format[index].place <= database->structureNumbers ? ecr.numbers[index] : 0);
  }
}

// Texts come from the program's own tables in every language, and each number has its caption.
TEST(Format, IsListedInEveryLanguage) {
  for (const Language language : common::languages) {
    LinkedDesk desk("VELMORA 240", language);
    for (const Database* database : {&departments, &payments, &vatRates, &hourBands}) {
      const auto lines = formatLines(desk.session().texts, *database, probeRegister(desk.session(), *database).format);
      std::size_t numbers = 0;
      for (const FormatLine& one : lines) {
        EXPECT_GT(one.caption.size(), 2) << database->file.abbreviation << " line " << &one - lines.data();
        numbers += one.kind != FormatLine::Kind::Heading;
      }
      EXPECT_EQ(numbers, database->counts.size() + database->types.size() + database->format.size() +
                             std::size_t(database->totalWords()));
    }
  }
}

}  // namespace

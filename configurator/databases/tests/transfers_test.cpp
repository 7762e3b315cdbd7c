#include <QDate>
#include <QFile>

#include "configurator/configurations/seal.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/formatlines.h"
#include "configurator/databases/engine/probe.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/engine/transfers.h"
#include "configurator/databases/tests/registerdesk.h"
#include "devices/calls.h"
#include "platform/program.h"
#include "platform/recordfile.h"
#include "simulator/memory/memory.h"

namespace {

using namespace configurator;
using common::Language;
using namespace configurator::testing;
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
    {merchandiseGroups, 160, 80, {{0, 30}, {1, 8}, {2, 16}}},
    {discounts, 200, 100, {{0, 30}, {1, 16}, {2, 8}, {3, 16}, {4, 16}}},
    {tickets, 180, 180, {{0, 30}, {1, 16}, {2, 16}, {3, 8}, {4, 30}, {5, 16}, {6, 16}, {7, 16}}},
    // clang-format off
    {internalPlus, 200, 200, {{0, 30}, {1, 16}, {2, 16}, {3, 16}, {4, 16}, {8, 8}, {6, 3}, {7, 3}, {5, 3}, {9, 12},
                              {10, 12}, {11, 16}, {12, 16}, {14, 2}, {15, 2}, {16, 2}, {17, 2}, {13, 12}}},
    {promotions, 200, 200, {{0, 24}, {1, 24}, {2, 24}, {3, 24}, {4, 4}, {5, 4}, {6, 4}, {7, 8}, {8, 8}, {9, 6}, {10, 6},
                            {11, 4}, {12, 4}, {13, 20}, {14, 20}, {15, 2}, {16, 2}, {17, 2}, {18, 2}, {19, 2}, {20, 2}}},
    // clang-format on
};

// Gives the register every field that the database can have, and each text a value that its neighbours do not have.
void fillWithMarks(Register& ecr, const Database& database) {
  ecr.setRecordCount(number(internalPlus), 0, 20);
  for (int place = 1; place <= int(database.format.numbers.size()); ++place)
    if (ecr.format(number(database), place) == 0)
      ecr.setFormat(number(database), place, 2);
  int mark = 0;
  for (int type = 1; type <= std::max(database.format.mostTypes, 1); ++type) {
    for (int record = 1; record <= ecr.recordCount(number(database), type); ++record) {
      QStringList texts = ecr.record(number(database), type, record);
      for (QString& text : texts)
        text = QString::number(10 + mark++ % 89);
      ecr.setRecord(number(database), type, record, texts);
    }
  }
}

// What a transfer returns that has moved all but one thing.
constexpr Outcome oneRefused(int code) {
  return {Outcome::Kind::Refused, code, 1};
}

// Empties the user's records, as a register does that clears a database. The last texts of promotions are never sent.
void clearUsersTexts(Register& ecr, const Database& database, const std::vector<Address>& records) {
  const qsizetype texts = &database == &promotions ? 15 : std::ssize(database.fields);
  for (const Address address : records)
    if (address.number <= ecr.recordCount(number(database), address.type) - database.format.reservedRecords)
      ecr.setRecord(number(database), address.type, address.number, QStringList(texts, ""));
}

// The lines of one database among all that a register holds.
std::string contents(const Register& ecr, const Database& database) {
  return ecr.dump()
      .filter(QRegularExpression(QString("^%1 ").arg(database.names.file.abbreviation)))
      .join('\n')
      .toStdString();
}

TEST(Transfers, StoreEveryTextInItsPlace) {
  for (const auto& [database, headerLength, recordLength, fields] : expected) {
    SCOPED_TRACE(database.names.file.abbreviation);
    RegisterDesk desk("VELMORA 4200I", Language::English);
    fillWithMarks(desk.ecr, database);
    ProgressLines progress;
    ASSERT_EQ(downloadDatabase(desk.session(), database, progress), Outcome::done());

    const RecordFile file = RecordFile::open(desk.file(database.names.file.abbreviation));
    const std::vector<Address> records = addresses(database, fileFormat(desk.session(), database));
    const int ownRates = &database == &vatRates ? 1 : 0;  // the register's, which are not counted
    EXPECT_EQ(progress.last, int(records.size()) - ownRates);
    ASSERT_EQ(file.size(), headerLength + recordLength * (1 + qsizetype(records.size())));
    for (std::size_t index = 0; index < records.size(); ++index) {
      const QStringList texts = desk.record(database, records[index]);
      QByteArray record;
      for (const auto& [text, width] : fields)
        record += texts[text].toLatin1().leftJustified(width);
      const QByteArray stored = file.at(headerLength + recordLength * (1 + qsizetype(index)), recordLength).bytes();
      EXPECT_EQ(stored.toStdString(), record.leftJustified(recordLength).toStdString())
          << "a new field has its place and width in `expected`";
      if (stored != record.leftJustified(recordLength))
        break;  // the others would say the same
    }
  }
}

TEST(Transfers, GiveAClearedRegisterEveryTextBack) {
  for (const Expected& one : expected) {
    const Database& database = one.database;
    SCOPED_TRACE(database.names.file.abbreviation);
    RegisterDesk desk("VELMORA 4200I", Language::English);
    fillWithMarks(desk.ecr, database);
    desk.download(database);

    Register cleared("VELMORA 4200I");
    fillWithMarks(cleared, database);
    clearUsersTexts(cleared, database, addresses(database, fileFormat(desk.session(), database)));
    desk.link(cleared);
    ProgressLines progress;
    ASSERT_EQ(uploadDatabase(desk.session(), database, progress), Outcome::done());
    EXPECT_EQ(progress.lines.join('\n').toStdString(), "");
    EXPECT_EQ(contents(cleared, database), contents(desk.ecr, database));
  }
}

TEST(Transfers, SealTheirFilesAgainstAnyChange) {
  for (const Expected& one : expected) {
    const DataFile& description = one.database.names.file;
    SCOPED_TRACE(description.abbreviation);
    RegisterDesk desk("VELMORA 4200I", Language::English);
    fillWithMarks(desk.ecr, one.database);
    desk.download(one.database);
    EXPECT_TRUE(isIntact(desk.session(), description));
    const QByteArray content = platform::readFile(desk.file(description.abbreviation));
    for (const qsizetype place : {content.size() / 2, content.size() - one.recordLength}) {
      QByteArray changed = content;
      changed[place] = '!';
      platform::writeFile(desk.file(description.abbreviation), changed);
      EXPECT_FALSE(isIntact(desk.session(), description)) << "byte " << place;
    }
  }
}

TEST(Transfers, TellTheRegisterTheDayAndTheFormatInAFilesHeader) {
  RegisterDesk desk;
  const RegisterFacts& facts = desk.session().facts;
  desk.download(departments);
  const RecordFile file = RecordFile::open(desk.file("REP"));
  constexpr int recordLength = 200;
  EXPECT_EQ(file.size(), (2 + 50) * recordLength) << "header, validity record, 50 departments";
  const Record header = file.record(1, recordLength);
  EXPECT_EQ(header.paddedText(0, 16), facts.linkedModel.leftJustified(16));
  EXPECT_EQ(header.paddedText(16, 16), facts.identity.leftJustified(16));
  const QString today = QDate::currentDate().toString("ddMMyy");
  EXPECT_EQ(header.paddedText(32, 12), today + today) << "made and changed";
  const QString layout = "01", departmentCount = "50 ", unused = "000";
  EXPECT_EQ(header.paddedText(44, 8), layout + departmentCount + unused);
  EXPECT_EQ(header.paddedText(52, 50), desk.ecr.formatName(number(departments)).leftJustified(50))
      << "the format's name";
}

// A file has the format numbers in its own order. Those that registers were given later stand at the end.
TEST(Transfers, StoreTheFormatNumbersOfDepartmentsInTheOrderOfTheFile) {
  constexpr int headerLength = 200, numbersAt = 102;
  RegisterDesk desk;
  desk.download(departments);
  const Record header = RecordFile::open(desk.file("REP")).record(1, headerLength);
  int at = numbersAt;
  for (const int place : {1, 3, 2, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 15, 16, 17, 18, 14})
    EXPECT_EQ(header.word(std::exchange(at, at + 2)), desk.ecr.format(number(departments), place))
        << "format number " << place << " of the register";
}

TEST(Transfers, TellHowManyFormsEachTypeOfPaymentHas) {
  constexpr int types = 8, headerLength = 220;
  RegisterDesk desk;
  desk.download(payments);
  const Record header = RecordFile::open(desk.file("PAY")).record(1, headerLength);
  constexpr int typesAt = 46;
  EXPECT_EQ(header.word(typesAt), types);
  for (int type = 1; type <= types; ++type)
    EXPECT_EQ(header.word(typesAt + 2 * type), desk.recordCount(payments, type)) << "type " << type;
}

// Numbers as files have them, with zeros up to the count.
QByteArray wordsOf(std::vector<int> numbers, std::size_t count = 0) {
  numbers.resize(std::max(count, numbers.size()));
  QByteArray bytes;
  for (const int value : numbers)
    bytes.append(char(value & 0xff)).append(char(value >> 8));
  return bytes;
}

// What stands in front of the records in a file: a header, then the validity record.
const struct FileFront {
  const Database& database;
  int recordInConfInfo;  // ConfInfo.DAT lists the configuration's files with their time stamps
  int headerLength;
  QByteArray counts;  // of the records, behind the layout
  const char* formatName;
  std::vector<int> formatNumbers;
  std::size_t totals;         // lengths in each of the two sets
  QByteArray behindTotals{};  // up to the time stamp
} fronts[] = {
    {merchandiseGroups, 7, 160, "20 000", "GRM 1.0", {0, 18, 4, 0}, 3, QByteArray(56, '\0')},
    {discounts,
     6,
     200,
     wordsOf({4, 11, 11, 6, 6}, 13),
     "SCM 1.0",
     {2, 18, 8, 4, 0, 0},
     8,
     QByteArray(48, ' ') + QByteArray(8, '\0')},
    {tickets, 12, 180, wordsOf({10, 0}), "TIK 1.0", {0, 18, 1, 6, 4, 16, 16, 0, 0}, 28, QByteArray(56, '\0')},
    {internalPlus,
     2,
     200,
     "12  0000",
     "PIN 1.0",
     {2, 18, 4, 8, 26, 27, 25, 8, 8, 8, 1, 6, 34, 35, 36, 37, 33},
     32,
     QByteArray(60, '\0')},
    {promotions,
     10,
     200,
     wordsOf({3, 0, 5, 4, 3}, 22),
     "PRM 1.0",
     {0, 18, 1, 1, 1, 8, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0},
     10,
     QByteArray(148, '\0')},
};

// The register of these tests has twelve PLUs. Their format numbers differ where the file has them in another order.
struct DeskWithTwelvePlus : RegisterDesk {
  DeskWithTwelvePlus() : RegisterDesk("VELMORA 420") {
    setRecordCount(internalPlus, 12);
    for (const int place : {5, 6, 7, 13, 14, 15, 16, 17})
      setFormat(internalPlus, place, 20 + place);
  }
};

// Behind the layout, a header has how many records there are, the format's name and the format numbers. `fronts` has
// them for each database.
TEST(Transfers, TellCountsAndFormatInAHeader) {
  DeskWithTwelvePlus desk;
  for (const FileFront& front : fronts) {
    SCOPED_TRACE(front.database.names.file.abbreviation);
    desk.download(front.database);
    const QByteArray header =
        platform::readFile(desk.file(front.database.names.file.abbreviation)).first(front.headerLength);
    constexpr int countsAt = 46, nameWidth = 50;
    const qsizetype nameAt = countsAt + front.counts.size(), numbersAt = nameAt + nameWidth;
    EXPECT_EQ(header.mid(countsAt, front.counts.size()), front.counts);
    EXPECT_EQ(header.mid(nameAt, nameWidth), QByteArray(front.formatName).leftJustified(nameWidth));
    const QByteArray numbers = wordsOf(front.formatNumbers);
    EXPECT_EQ(header.mid(numbersAt, numbers.size()).toHex(' '), numbers.toHex(' '));
    EXPECT_EQ(header.mid(numbersAt + numbers.size()).trimmed(), "")
        << "a new format number stands behind the others in `fronts`";
  }
}

// A register keeps its totals in two sets. The validity record, which follows the header, has the lengths of all totals
// and a time stamp. ConfInfo.DAT has the same stamp.
TEST(Transfers, TellLengthsOfTotalsAndTheTimeInAValidityRecord) {
  DeskWithTwelvePlus desk;
  for (const FileFront& front : fronts) {
    SCOPED_TRACE(front.database.names.file.abbreviation);
    desk.download(front.database);
    std::vector<int> lengthsInASet{10, 6, 10, 6, 10, 6, 10, 6, 10, 6, 10, 6};  // all further totals have none
    lengthsInASet.resize(front.totals);
    const QByteArray upToStamp = wordsOf(lengthsInASet) + wordsOf(lengthsInASet) + front.behindTotals;
    const RecordFile file = RecordFile::open(desk.file(front.database.names.file.abbreviation));
    EXPECT_EQ(file.at(front.headerLength, upToStamp.size()).bytes().toHex(' '), upToStamp.toHex(' '));
    EXPECT_EQ(file.at(front.headerLength + upToStamp.size(), 8).real(0),
              readValidityEntry(desk.folder, front.recordInConfInfo).stamp);
  }
}

// The first commands, but for the calls of the database transfer.
QByteArrayList firstCommands(const Register& ecr, qsizetype count) {
  QByteArrayList commands;
  for (const QByteArray& command : ecr.commands())
    if (!command.startsWith("#NDB") && commands.size() < count)
      commands += command;
  return commands;
}

// Downloads a database, clears it on the register and loads it again. Returns the command that sends the first record.
QByteArray firstRecordSentAfterClearing(RegisterDesk& desk, const Database& database) {
  desk.download(database);
  desk.ecr.memory().database(number(database))->clear();
  desk.session().clearedDatabases.insert(database.names.file.abbreviation);  // as a load notes it
  desk.ecr.forgetCommands();
  ProgressLines progress;
  EXPECT_EQ(uploadDatabase(desk.session(), database, progress), Outcome::done());
  const QByteArrayList commands = firstCommands(desk.ecr, 2);  // the first one looks whether the record is empty
  return commands.value(1);
}

TEST(Transfers, AskForTheWholeFormatOfTicketsAndPromotionsBeforeTheFirstRecord) {
  RegisterDesk desk("QLP120FX");
  for (const auto& [database, first] : std::initializer_list<std::pair<const Database&, Address>>{
           {tickets, {.type = 0, .number = 1}}, {promotions, {.type = 1, .number = 1}}}) {
    desk.ecr.forgetCommands();
    desk.download(database);
    const QByteArrayList expectedCommands =
        questionsBeforeFirstRecord(database) + QByteArrayList{readingOf(database, first) + recordItself + zeroAtEnd};
    EXPECT_EQ(firstCommands(desk.ecr, expectedCommands.size()), expectedCommands);
  }
}

// The rest of the PLUs' format comes with calls of the database transfer. They are left out here.
TEST(Transfers, AskOnlyForTheFormatNumbersOfPlusBeforeTheFirstRecord) {
  RegisterDesk desk("QLP120FX");
  desk.setRecordCount(internalPlus, 2);
  desk.ecr.forgetCommands();
  desk.download(internalPlus);
  EXPECT_EQ(firstCommands(desk.ecr, 2), QByteArrayList({questionFor(internalPlus, FormatPart::Numbers),
                                                        readingOf(internalPlus, 1) + recordItself + emptyAtEnd}));
}

TEST(Transfers, SendPromotionsInSmallLettersToARegisterThatWantsPlusInCapitals) {
  const char* const releaseThatWantsPlusInCapitals = "R2.1.0I";
  RegisterDesk desk("QLP120FX");
  desk.session().facts.release = releaseThatWantsPlusInCapitals;
  const Address first{.type = 1, .number = 1};
  const QStringList sent{"Tre", "", "", "", "1", "3", "2", "", "", "", "", "", "", "", "x"};
  const QStringList neverSent{"zz"};
  desk.setRecord(promotions, first, sent + neverSent);
  EXPECT_EQ(firstRecordSentAfterClearing(desk, promotions), sendingOf(promotions, first, sent));

  desk.setRecordCount(internalPlus, 1);
  desk.setRecord(internalPlus, 1, {"Acqua"});
  EXPECT_TRUE(firstRecordSentAfterClearing(desk, internalPlus).startsWith(sendingOf(internalPlus, 1, {"ACQUA"})));
}

// Places of a PLU's texts on the register. The kind of a mark-up stands behind its form.
constexpr int pluStock = 13, pluMarkUpForm = 16, pluMarkUpKind = 17;

// The file has room for a stock of 20 digits. An empty text leaves the register's stock as it is.
TEST(Transfers, SendPlusWithoutAStockThatTheirFileCannotHold) {
  constexpr int stockDigits = 13;  // a format number
  RegisterDesk desk("QLP120FX");
  desk.setRecordCount(internalPlus, 1);
  desk.setFormat(internalPlus, stockDigits, 21);
  QStringList plu{"ACQUA", "0,50", "", "", "", "2", "", "", "1", "", "", "", "", "7", "3", "1", "", ""};
  desk.setRecord(internalPlus, 1, plu);
  plu[pluStock] = "";
  EXPECT_EQ(firstRecordSentAfterClearing(desk, internalPlus), sendingOf(internalPlus, 1, plu));
}

// A mark-up has a form and a kind. A form of 0 and a kind that is no number are none, and are sent as empty texts.
TEST(Transfers, SendPlusWithoutALinkThatIsZero) {
  RegisterDesk desk("QLP120FX");
  desk.setRecordCount(internalPlus, 1);
  QStringList plu{"ACQUA", "0,50", "", "", "", "2", "", "", "1", "", "", "", "", "", "3", "1", "0", "AB"};
  desk.setRecord(internalPlus, 1, plu);
  plu[pluMarkUpForm] = plu[pluMarkUpKind] = "";
  EXPECT_EQ(firstRecordSentAfterClearing(desk, internalPlus), sendingOf(internalPlus, 1, plu));
}

// After a clearing, records that are like the empty first one are not sent. If that is not empty, the clearing has
// failed, and any record may still be there.
TEST(Transfers, SendEveryRecordWhereAClearingHasLeftTheFirst) {
  RegisterDesk desk("VELMORA 420");
  for (const int record : {1, 2})
    desk.setRecord(merchandiseGroups, record, {"PANE"});
  desk.download(merchandiseGroups);
  desk.setRecord(merchandiseGroups, 2, {"LATTE"});
  desk.session().clearedDatabases.insert(
      merchandiseGroups.names.file.abbreviation);  // the program believes in the clearing
  ProgressLines progress;
  ASSERT_EQ(uploadDatabase(desk.session(), merchandiseGroups, progress), Outcome::done());
  EXPECT_EQ(desk.record(merchandiseGroups, 2).first(), "PANE");
}

Outcome downloadOverOldFile(RegisterDesk& desk, const Database& database) {
  platform::writeFile(desk.file(database.names.file.abbreviation), "old");
  ProgressLines progress;
  return downloadDatabase(desk.session(), database, progress);
}
bool hasOldFile(const RegisterDesk& desk, const Database& database) {
  return platform::readFile(desk.file(database.names.file.abbreviation)) == "old";
}

// A file can do without the format's name and the numbers about the totals, which nobody needs.
TEST(Transfers, KeepTheOldFileWhenTheFormatIsRefused) {
  constexpr int refusal = 5;
  constexpr Outcome newFileWithoutIt = oneRefused(refusal);
  const struct {
    const Database& database;
    std::optional<FormatPart> refused;  // nothing: whether the register has the database
    Outcome outcome;
  } cases[] = {
      {tickets, {}, Outcome::absent()},
      {tickets, FormatPart::Name, newFileWithoutIt},
      {tickets, FormatPart::Numbers, Outcome::failed(refusal)},
      {tickets, FormatPart::FirstTotals, newFileWithoutIt},
      {tickets, FormatPart::Counts, Outcome::failed(refusal)},
      {promotions, {}, Outcome::absent()},
      {promotions, FormatPart::Numbers, Outcome::failed(refusal)},
      {promotions, FormatPart::Counts, Outcome::failed(refusal)},
      {internalPlus, FormatPart::Numbers, Outcome::failed(refusal)},
  };
  RegisterDesk desk("VELMORA 420");
  for (const auto& [database, refused, outcome] : cases) {
    const QByteArray question = refused ? questionFor(database, *refused) : questionWhetherThere(database);
    desk.ecr.inject({Fault::Kind::Refuse, question, refusal});
    EXPECT_EQ(downloadOverOldFile(desk, database), outcome) << question.toStdString();
    EXPECT_EQ(hasOldFile(desk, database), outcome != newFileWithoutIt) << question.toStdString();
  }
}

// A header has three digits for the number of groups, and four for that of PLUs.
TEST(Transfers, KeepTheOldFileWhenTheRegisterHasMoreRecordsThanAHeaderCanTell) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(merchandiseGroups, 1000);
  desk.setRecordCount(internalPlus, 10000);
  for (const Database* database : {&merchandiseGroups, &internalPlus}) {
    EXPECT_EQ(downloadOverOldFile(desk, *database), Outcome::failed());
    EXPECT_TRUE(hasOldFile(desk, *database));
  }
}

TEST(Transfers, KeepTheOldFileWhenTheDatabaseIsNotFormatted) {
  RegisterDesk desk("VELMORA 420");
  for (const Database* database : {&tickets, &discounts}) {
    desk.setDescriptionLength(*database, 0);  // as before its first format
    EXPECT_EQ(downloadOverOldFile(desk, *database), Outcome::absent());
    EXPECT_TRUE(hasOldFile(desk, *database));
  }
}

// The register tells the first format numbers together. A command asks for those that came later. Older registers
// refuse it, and do not have the fields of these numbers.
TEST(Transfers, GoOnWhereTheRegisterRefusesALaterFormatNumber) {
  constexpr int refusal = 5;
  Database groups = merchandiseGroups;
  groups.protocol.information->numbers = 3;  // so that the last of its four numbers is a later one
  RegisterDesk desk("VELMORA 420");
  desk.ecr.inject({Fault::Kind::Refuse, questionFor(groups, FormatPart::Numbers), refusal});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), groups, progress), oneRefused(refusal)) << "all but this number was read";
  EXPECT_TRUE(platform::fileExists(desk.file("GRM")));
}

TEST(Transfers, NameAPluThatTheRegisterRefusesToReport) {
  constexpr int refusal = 7;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(internalPlus, 3);
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(internalPlus, 2), refusal});
  ProgressLines progress;
  downloadDatabase(desk.session(), internalPlus, progress);
  EXPECT_EQ(progress.lines, QStringList("    Errore : 7 in lettura record  2"));
}

// A PLU that is refused is sent a second time, and named if that is refused too.
TEST(Transfers, NameAPluThatTheRegisterRefusesTwice) {
  constexpr int refusal = 5, once = 1, twice = 2;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(internalPlus, 3);
  desk.download(internalPlus);
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(internalPlus, 1), refusal, once});
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(internalPlus, 3), refusal, twice});
  ProgressLines progress;
  uploadDatabase(desk.session(), internalPlus, progress);
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(words::recordNotWritten) + '3'));
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains("(PIN) Secondo errore : 5 in scrittura record  3"));
}

// Promotions are sent only once.
TEST(Transfers, NameAPromotionThatTheRegisterRefusesWithItsForm) {
  constexpr int refusal = 5;
  RegisterDesk desk("VELMORA 420");
  desk.download(promotions);
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(promotions, {.type = 3, .number = 2}), refusal});
  ProgressLines progress;
  uploadDatabase(desk.session(), promotions, progress);
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(words::recordNotWritten) + " 3 , 2"));
}

// The file gets six forms here, as from another register. The linked one has three.
TEST(Transfers, SendAllFormsOfPromotionThatAFileHas) {
  RegisterDesk desk("VELMORA 420");
  desk.download(promotions);
  RecordFile file = RecordFile::open(desk.file("PRM"));
  constexpr int formCountAt = 46, formCount = 6, unused = 0;
  const std::vector<int> promotionsOfEachForm{5, 4, 2, 0, 0, 1};
  file.setAt(formCountAt, Record(wordsOf({formCount, unused}) + wordsOf(promotionsOfEachForm)));
  file.save();
  ProgressLines progress;
  uploadDatabase(desk.session(), promotions, progress);
  EXPECT_TRUE(desk.ecr.commands().back().startsWith(sendingOf(promotions, {.type = 6, .number = 1})));
}

// The customer accounts, described as no other database: their file has no validity record, a "#" behind each name, and
// a second record for each account, with the credit that the register keeps with it.
Database accountsDescribedAnew() {
  static constexpr Content marked{
      .coding = {.stored = [](const QString& text) { return text + '#'; },
                 .loaded = [](const QString& text) { return text.left(text.lastIndexOf(u'#')); }}};
  static constexpr Field name[] = {{.caption = {},
                                    .place = {.offset = 0, .width = 24},
                                    .column = 2,
                                    .availability = {.formatNumber = 2},
                                    .content = marked}};
  static constexpr Field credit[] = {{.caption = {}, .place = {.offset = 0, .width = 14}, .column = Field::NoColumn}};
  Database accounts = tickets;
  accounts.protocol.number = number(customerAccounts);
  accounts.format.totals = {};
  accounts.file.recordLength = 400;
  accounts.fields = name;
  accounts.state = credit;
  return accounts;
}

// The names are stored with a "#" behind them. Account 1 of every new register has a credit of 12,50.
TEST(Transfers, StoreADatabaseAsItsDescriptionWantsIt) {
  constexpr int recordLength = 400;
  const Database accounts = accountsDescribedAnew();
  RegisterDesk desk("VELMORA 420");
  desk.setRecord(accounts, 1, {"BAR  "});
  ProgressLines progress;
  downloadDatabase(desk.session(), accounts, progress);
  const RecordFile file = RecordFile::open(desk.file("TIK"));
  EXPECT_EQ(file.size(), recordLength * (1 + 2 * progress.last)) << "a header, and two records for each account";
  EXPECT_EQ(file.record(2, recordLength).paddedText(0, 8), "BAR  #  ");
  EXPECT_EQ(file.record(3, recordLength).paddedText(0, 6), "12,50 ");
}

// The mark that a file has behind each name does not reach the register.
TEST(Transfers, SendADatabaseAsItsDescriptionWantsIt) {
  const Database accounts = accountsDescribedAnew();
  RegisterDesk desk("VELMORA 420");
  for (const auto& [account, name] : {std::pair(1, "BAR  "), {2, "SCUOLA"}})
    desk.setRecord(accounts, account, {name});
  desk.download(accounts);
  desk.ecr.forgetCommands();
  ProgressLines progress;
  uploadDatabase(desk.session(), accounts, progress);
  EXPECT_EQ(firstCommands(desk.ecr, 2),
            QByteArrayList({sendingOf(accounts, 1, {"BAR  "}), sendingOf(accounts, 2, {"SCUOLA"})}));
}

// What the register keeps with a record is read by a command of its own. "(R)" marks it in the log.
TEST(Transfers, NameARecordWhoseStateTheRegisterRefusesToReport) {
  constexpr int refusal = 5;
  const Database accounts = accountsDescribedAnew();
  RegisterDesk desk("VELMORA 420");
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(accounts, 2) + stateOfRecord, refusal});
  ProgressLines progress;
  downloadDatabase(desk.session(), accounts, progress);
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(words::recordNotRead) + " (R)  2"));

  desk.ecr.forgetCommands();
  uploadDatabase(desk.session(), accounts, progress);
  EXPECT_EQ(firstCommands(desk.ecr, 2).last(), sendingOf(accounts, 2, {"SCUOLA MATERNA"}))
      << "the record itself was reported";
}

// Registers fill their answers up with blanks. Those in front of a name were typed there.
TEST(Transfers, KeepTheBlanksInFrontOfANameButNotOfANumber) {
  RegisterDesk desk;
  constexpr int nameWidth = 30, rateWidth = 16;  // in the file
  desk.setRecord(vatRates, 1, {"  RIDOTTA", QString("4,50").rightJustified(rateWidth + 2)});
  desk.download(vatRates);
  EXPECT_EQ(platform::readFile(desk.file("IVA")).mid(vatRates.preambleLength(), nameWidth + rateWidth),
            withWidths({{"  RIDOTTA", nameWidth}, {"4,50", rateWidth}}));
  ProgressLines progress;
  ASSERT_EQ(uploadDatabase(desk.session(), vatRates, progress), Outcome::done());
  EXPECT_EQ(desk.record(vatRates, 1).first(2), QStringList({"  RIDOTTA", "4,50"}));
}

TEST(Transfers, KeepTheBlanksBeforeAText) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(internalPlus, 1);  // one of 500 is enough, and quicker
  for (const Database* database : {&merchandiseGroups, &discounts, &tickets, &promotions, &internalPlus}) {
    desk.setRecord(*database, 1, {"  UNO"});
    desk.download(*database);
    const char* const abbreviation = database->names.file.abbreviation;
    EXPECT_EQ(platform::readFile(desk.file(abbreviation)).mid(database->preambleLength(), 5), "  UNO") << abbreviation;
  }
}

TEST(Transfers, TellInTheirOwnWordsWhatARegisterLacks) {
  RegisterDesk desk("VELMORA 420");
  const QString absent = desk.text(words::databaseNotOnRegister);
  const QString unformatted = desk.text(words::notFormatted);
  const struct {
    const Database& database;
    std::optional<QByteArray> refused;  // nothing: its descriptions have no length
    QString line;                       // empty: none
    QString box{};
  } cases[] = {
      {tickets, questionWhetherThere(tickets), " *INF : " + absent + " (TIK) !"},
      {promotions, questionWhetherThere(promotions), " *INF :" + absent + " (PRM) "},
      {internalPlus, questionFor(internalPlus, FormatPart::Numbers), " *INF :" + absent + " (PIN) "},
      {operators, questionWhetherThere(operators), "", absent},
      {customerAccounts, questionWhetherThere(customerAccounts), ""},
      {merchandiseGroups, {}, " *INF :" + unformatted + " (GRM)"},
      {discounts, {}, " *INF :" + unformatted + " (SCM)"},
      {tickets, {}, " *INF : " + unformatted + " (TIK) !"},
      {operators, {}, " *INF :" + unformatted + " (OPE) ", unformatted},
      {customerAccounts, {}, " *INF :" + unformatted + " (CCI) ", unformatted},
  };
  QString listed;
  QObject listener;
  QObject::connect(&desk.session().log, &Log::listed, &listener, [&listed](const QString& line) { listed = line; });
  for (const auto& [database, refused, line, box] : cases) {
    if (refused)
      desk.ecr.inject({Fault::Kind::Refuse, *refused});
    else
      desk.setDescriptionLength(database, 0);
    if (!box.isEmpty())
      expectBox(box);
    listed.clear();
    ProgressLines progress;
    EXPECT_FALSE(downloadDatabase(desk.session(), database, progress).hasTransferredData());
    EXPECT_EQ(listed.right(line.isEmpty() ? listed.size() : line.size()).toStdString(), line.toStdString())
        << database.names.file.abbreviation;
  }
}

// Descr.RE1 is the side file of the departments, which has their stock.
TEST(Transfers, LeaveOutTheStockWhereTheRegisterKeepsNone) {
  RegisterDesk desk;
  platform::writeFile(desk.file("RE1"), "of another register");
  desk.download(departments);
  EXPECT_FALSE(platform::fileExists(desk.file("RE1")));
  const std::string before = contents(desk.ecr, departments);
  ProgressLines progress;
  EXPECT_EQ(uploadDatabase(desk.session(), departments, progress), Outcome::done());
  EXPECT_EQ(contents(desk.ecr, departments), before);
}

TEST(Transfers, MarkARecordThatTheRegisterRefusesToReport) {
  constexpr int refusal = 7, refused = 2, recordLength = 200, recordsInFront = 2;
  RegisterDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(departments, refused), refusal});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), departments, progress), oneRefused(refusal));
  EXPECT_EQ(progress.lines, QStringList("    7" + desk.text(words::recordNotRead) + " 2"));
  const RecordFile file = RecordFile::open(desk.file("REP"));
  const auto stored = [&file](int department) { return file.record(recordsInFront + department, recordLength); };
  const QByteArray marked = QByteArray(recordLength - 1, ' ') + '?';  // a load leaves such a record alone
  EXPECT_EQ(stored(refused).bytes(), marked);
  for (const int department : {1, 3})
    EXPECT_EQ(stored(department).paddedText(0, 30).trimmed(), desk.record(departments, department)[0]);
  EXPECT_TRUE(isIntact(desk.session(), departments.names.file));
}

TEST(Transfers, NameAPaymentFormThatTheRegisterRefusesToReportWithItsType) {
  constexpr int refusal = 12;
  const Address notCollected{.type = 5, .number = 1};
  RegisterDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(payments, notCollected), refusal});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), payments, progress), oneRefused(refusal));
  EXPECT_EQ(progress.lines, QStringList("     12" + desk.text(words::recordNotRead) + " 5 -  1"));
}

TEST(Transfers, AskAgainForARecordThatTheRegisterDidNotAnswer) {
  constexpr int recordsInFront = 2, recordLength = 200, nameWidth = 30;
  RegisterDesk desk;
  desk.ecr.inject({Fault::Kind::Silence, readingOf(departments, 4)});
  desk.session().link().channel.setAnswerTimeout(300);
  desk.download(departments);
  const Record fourth = RecordFile::open(desk.file("REP")).record(recordsInFront + 4, recordLength);
  EXPECT_EQ(fourth.paddedText(0, nameWidth).trimmed(), desk.record(departments, 4)[0]);
}

TEST(Transfers, BreakOffWhenTheRegisterFallsSilent) {
  constexpr int fromNowOn = -1;
  const Outcome unanswered = Outcome::brokenOff(devices::Answer::TimedOut);
  RegisterDesk desk;
  desk.download(departments);
  const QByteArray before = platform::readFile(desk.file("REP"));
  desk.session().link().channel.setAnswerTimeout(100);
  desk.session().link().databases.setTimeout(100);
  const QByteArray anyCommand;
  ProgressLines progress;
  for (const QByteArray& command : {readingOf(departments, 4), anyCommand}) {
    desk.ecr.inject({Fault::Kind::Silence, command, 0, fromNowOn});
    EXPECT_EQ(downloadDatabase(desk.session(), departments, progress), unanswered) << command.toStdString();
    desk.ecr.clearFaults();
  }
  EXPECT_EQ(platform::readFile(desk.file("REP")), before);
  desk.ecr.inject({Fault::Kind::Silence, sendingOf(departments, 1), 0, fromNowOn});
  EXPECT_EQ(uploadDatabase(desk.session(), departments, progress), unanswered);
}

TEST(Transfers, SayNothingOfADatabaseThatTheRegisterDoesNotHave) {
  RegisterDesk desk;
  desk.download(hourBands);
  const QByteArray before = platform::readFile(desk.file("ORA"));
  desk.setDescriptionLength(hourBands, 0);
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), hourBands, progress), Outcome::absent());
  EXPECT_EQ(progress.lines, QStringList());
  EXPECT_EQ(platform::readFile(desk.file("ORA")), before);
}

TEST(Transfers, BreakOffWithoutTheFolderAndTraceTheRoutine) {
  RegisterDesk desk;
  desk.session().configurationFolder += "/NESSUNA";
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), hourBands, progress), Outcome::brokenOff());
  EXPECT_EQ(uploadDatabase(desk.session(), hourBands, progress), Outcome::brokenOff());
  EXPECT_EQ(progress.lines.filter(QRegularExpression(R"(errore  \d+ \(ORA\)$)")).size(), 2);
  EXPECT_EQ(downloadDatabase(desk.session(), vatRates, progress), Outcome::brokenOff());
  const QByteArray trace = desk.suite.read("Zizerivizozir/Trace.txt");
  EXPECT_TRUE(trace.contains(" in routine TRANSFDAECR_ORA (R_DBOrari).")) << trace.toStdString();
  EXPECT_TRUE(trace.contains(" in routine TRANSFERDAECR_IVA (R_DBIVA).")) << trace.toStdString();
}

TEST(Transfers, EndTheProgramAndKeepTheOldFileWhenTheLineDrops) {
  RegisterDesk desk;
  desk.download(hourBands);
  const QByteArray before = platform::readFile(desk.file("ORA"));
  desk.setRecord(hourBands, 1, {"ALTRO"});
  const QByteArray questionForFormat = devices::encodeCall({"NDB", "Info"});
  ProgressLines progress;
  for (const QByteArray& call : {questionForFormat, readingOf(hourBands, 3)}) {
    desk.link(desk.ecr);
    desk.ecr.inject({Fault::Kind::DropLine, call});
    desk.session().isTransferring = true;
    expectBox(desk.text(words::registerOffLine));
    EXPECT_THROW(downloadDatabase(desk.session(), hourBands, progress), platform::ProgramEnded);
  }
  EXPECT_EQ(platform::readFile(desk.file("ORA")), before);
}

// A record that is refused is sent a second time, and named if that is refused too.
TEST(Transfers, NameWhatTheRegisterRefusedTwice) {
  constexpr int once = 1, twice = 2;
  RegisterDesk desk;
  desk.download(departments);
  desk.ecr.forgetCommands();
  ProgressLines progress;
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(departments, 2), 5, once});
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(departments, 3), 5, twice});
  EXPECT_EQ(uploadDatabase(desk.session(), departments, progress), oneRefused(5));
  EXPECT_EQ(desk.ecr.commands().size(), 50u + 2u) << "50 departments, and two of them again";
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(words::recordNotWritten) + " 3"));
  const QByteArray trace = desk.suite.read("Zizerivizozir/Trace.txt");
  for (const auto& [line, times] : {std::pair("(REP) Errore: 5 in scrittura record  2", 1),
                                    {"(REP) Errore: 5 in scrittura record  3", 2},
                                    {"(REP) Secondo errore : 5 in scrittura record  3", 1}})
    EXPECT_EQ(trace.count(line), times) << line;
}

// A file has room for ten currencies. Some registers have five, and refuse the others, which is no error. The refusal
// of any other payment form is one.
TEST(Transfers, DoNotMindThatTheRegisterRefusesTheSixthCurrency) {
  constexpr int refusal = 5;
  const Address sixthCurrency{.type = 1, .number = 1 + 6};  // behind the shop's own money
  const Address cheques{.type = 2, .number = 1};
  RegisterDesk desk;
  desk.download(payments);
  ProgressLines progress;
  for (const Address refused : {sixthCurrency, cheques})
    desk.ecr.inject({Fault::Kind::Refuse, sendingOf(payments, refused), refusal});
  EXPECT_EQ(uploadDatabase(desk.session(), payments, progress), oneRefused(refusal));
  EXPECT_EQ(progress.lines, QStringList("     5" + desk.text(words::recordNotWritten) + " 2, 1")) << "the cheques";
}

// Some registers have only five currencies and refuse the others, which is no error. A line that drops there is one.
TEST(Transfers, EndTheProgramWhenTheLineDropsAtACurrencyThatMayBeRefused) {
  const Address seventhCurrency{.type = 1, .number = 1 + 7};  // behind the shop's own money
  RegisterDesk desk;
  desk.download(payments);
  ProgressLines progress;
  desk.ecr.inject({Fault::Kind::DropLine, sendingOf(payments, seventhCurrency)});
  desk.session().isTransferring = true;
  expectBox(desk.text(words::registerOffLine));
  EXPECT_THROW(uploadDatabase(desk.session(), payments, progress), platform::ProgramEnded);
}

TEST(Transfers, SendNothingOfADamagedFile) {
  RegisterDesk desk;
  desk.download(hourBands);
  const QByteArray whole = platform::readFile(desk.file("ORA"));
  constexpr int countAt = 46;
  const QByteArray cutShort = whole.chopped(1);
  const QByteArray withoutCount = QByteArray(whole).replace(countAt, 3, "   ");
  desk.ecr.forgetCommands();
  ProgressLines progress;
  for (const QByteArray& damaged : {cutShort, withoutCount}) {
    platform::writeFile(desk.file("ORA"), damaged);
    EXPECT_EQ(uploadDatabase(desk.session(), hourBands, progress), Outcome::failed());
  }
  EXPECT_TRUE(desk.ecr.commands().empty());
}

// Results of the format check. If a file does not fit, the result tells the first item that is too large for the
// register. In databases with types, each type of record has its own.
constexpr int fits = 0, fewerRecords = 1, otherForms = 1;
constexpr int fewerFormsOfCash = 2, fewerFormsOfCards = 5, fewerMarkUps = 11, fewerPromotionsOfForm1 = 2;

// An item of a format: the place of its format number on the register, and the result if it does not fit.
struct Item {
  int place;
  int result;
};
constexpr Item prices{4, 7}, halo{9, 5}, lalo{10, 6};  // of departments and PLUs
constexpr Item exchangeRates{4, 23}, haloOfPayments{8, 26}, flagsOfPayments{7, 28};
constexpr Item vatRateDigits{3, 6}, flagsOfHourBands{3, 4};
constexpr Item flagsOfDiscounts{4, 4}, amountsOfDiscounts{3, 5}, valuesOfTickets{4, 2};
constexpr Item flagsOfPromotions{6, 11}, threshold{8, 13};

// Places of other format numbers.
constexpr int nameOfDepartments = 3, nameOfHourBands = 2, flagsOfGroups = 3, infoAOfPromotions = 9;

// How a register differs from the one that a file comes from.
struct Difference {
  int type = 1;
  int records = 0;                            // of the type; 0: as many
  std::vector<std::pair<int, int>> format{};  // format numbers with their values

  void applyTo(Register& ecr, const Database& database) const {
    if (records != 0)
      ecr.setRecordCount(number(database), type, records);
    for (const auto& [place, value] : format)
      ecr.setFormat(number(database), place, value);
  }
};

// The file comes from a usual VELMORA 240. Each case is a register that differs in what the text says.
TEST(FormatCheck, NamesTheFirstItemThatDoesNotFit) {
  const struct {
    const char* ecr;
    const Database& database;
    Difference difference;
    int result;
  } cases[] = {
      {"the same", departments, {}, fits},
      {"fewer departments", departments, {.records = 49}, fewerRecords},
      {"more departments", departments, {.records = 51}, fits},
      {"shorter HALO and prices", departments, {.format = {{halo.place, 7}, {prices.place, 7}}}, halo.result},
      {"shorter LALO", departments, {.format = {{lalo.place, 7}}}, lalo.result},
      {"shorter prices", departments, {.format = {{prices.place, 7}}}, prices.result},
      {"no names of departments", departments, {.format = {{nameOfDepartments, 0}}}, NotChecked},
      {"the same", payments, {}, fits},
      {"six forms of cash, which waives the rest",
       payments,
       {.type = 1, .records = 6, .format = {{flagsOfPayments.place, 1}}},
       fits},
      {"five forms of cash", payments, {.type = 1, .records = 5}, fewerFormsOfCash},
      {"fewer cards", payments, {.type = 4, .records = 4}, fewerFormsOfCards},
      {"shorter rates", payments, {.format = {{exchangeRates.place, 5}}}, exchangeRates.result},
      {"shorter HALO of payments", payments, {.format = {{haloOfPayments.place, 5}}}, haloOfPayments.result},
      {"fewer flags of payments", payments, {.format = {{flagsOfPayments.place, 1}}}, flagsOfPayments.result},
      {"fewer VAT rates", vatRates, {.type = 1, .records = 8}, fewerRecords},
      {"shorter VAT rates", vatRates, {.format = {{vatRateDigits.place, 3}}}, vatRateDigits.result},
      {"fewer hour bands", hourBands, {.records = 2}, fewerRecords},
      {"fewer flags of hour bands", hourBands, {.format = {{flagsOfHourBands.place, 3}}}, flagsOfHourBands.result},
      {"no names of hour bands", hourBands, {.format = {{nameOfHourBands, 0}}}, NotChecked},
  };
  RegisterDesk desk;
  for (const Database* database : {&departments, &payments, &vatRates, &hourBands})
    desk.download(*database);
  for (const auto& [what, database, difference, result] : cases) {
    Register other("VELMORA 240");
    difference.applyTo(other, database);
    desk.link(other);
    EXPECT_EQ(desk.misfit(database), result) << "a register with " << what;
    EXPECT_EQ(formatOnRegisterOrShowError(desk.session(), database).has_value(), result != NotChecked) << what;
  }
}

// The file comes from a usual VELMORA 360 with ten PLUs. Each case is a register that differs in what the text says.
TEST(FormatCheck, ComparesGroupsDiscountsTicketsPlusAndPromotions) {
  const struct {
    const char* ecr;
    const Database& database;
    Difference difference;
    int result;
    int formsInFile = 0;  // 0: as many as were read
  } cases[] = {
      {"more groups, fewer flags of them", merchandiseGroups, {.records = 21, .format = {{flagsOfGroups, 1}}}, fits},
      {"fewer groups", merchandiseGroups, {.records = 19}, fewerRecords},
      {"the same", discounts, {}, fits},
      {"another number of forms of discount", discounts, {}, otherForms, 3},
      {"fewer mark-ups", discounts, {.type = 2, .records = 6}, fewerMarkUps},
      {"fewer discounts, where the file has percentages only", discounts, {.type = 1, .records = 2}, fits, 2},
      {"fewer flags and shorter amounts",
       discounts,
       {.format = {{flagsOfDiscounts.place, 3}, {amountsOfDiscounts.place, 7}}},
       flagsOfDiscounts.result,
       2},
      {"shorter amounts", discounts, {.format = {{amountsOfDiscounts.place, 7}}}, amountsOfDiscounts.result, 2},
      {"fewer tickets and shorter values",
       tickets,
       {.records = 9, .format = {{valuesOfTickets.place, 5}}},
       fewerRecords},
      {"shorter values of tickets", tickets, {.format = {{valuesOfTickets.place, 5}}}, valuesOfTickets.result},
      {"fewer PLUs", internalPlus, {.records = 9}, fewerRecords},
      {"shorter HALO and LALO", internalPlus, {.format = {{halo.place, 7}, {lalo.place, 7}}}, halo.result},
      {"shorter LALO", internalPlus, {.format = {{lalo.place, 7}}}, lalo.result},
      {"shorter prices", internalPlus, {.format = {{prices.place, 7}}}, prices.result},
      {"fewer forms of promotion than the file", promotions, {}, otherForms, 2},
      {"fewer promotions of the first form", promotions, {.type = 1, .records = 5}, fewerPromotionsOfForm1},
      {"fewer flags of promotions", promotions, {.format = {{flagsOfPromotions.place, 7}}}, flagsOfPromotions.result},
      {"no threshold", promotions, {.format = {{threshold.place, 0}}}, threshold.result},
      {"no Info A of promotions, which nobody needs", promotions, {.format = {{infoAOfPromotions, 0}}}, fits},
  };
  RegisterDesk desk("VELMORA 360");
  desk.setRecordCount(internalPlus, 10);
  for (const Database* database : {&merchandiseGroups, &discounts, &tickets, &internalPlus, &promotions})
    desk.download(*database);
  for (const auto& [what, database, difference, result, formsInFile] : cases) {
    Register other("VELMORA 360");
    difference.applyTo(other, database);
    desk.link(other);
    Record header = readHeader(desk.session(), database);
    constexpr int formsAt = 46;
    if (formsInFile != 0)
      header.setWord(formsAt, qint16(formsInFile));
    EXPECT_EQ(desk.misfit(database, header), result) << "a register with " << what;
  }
}

TEST(Format, OfVatRatesMayHaveNoLengthOfNamesButNotThatOfHourBands) {
  RegisterDesk desk("VTAP");
  desk.setDescriptionLength(vatRates, 0);
  desk.setDescriptionLength(hourBands, 0);
  EXPECT_TRUE(formatOnRegisterOrShowError(desk.session(), vatRates));
  EXPECT_FALSE(formatOnRegisterOrShowError(desk.session(), hourBands)) << "no register has hour bands without names";
}

// An older program has left blanks where a file now has its last format number.
TEST(Format, LacksWhatIsYoungerThanItsFile) {
  RegisterDesk desk("VELMORA 420");
  for (const auto& [database, numbersAt] :
       std::initializer_list<std::pair<const Database&, int>>{{merchandiseGroups, 102}, {internalPlus, 104}}) {
    desk.download(database);
    std::vector<int> numbers = fileFormat(desk.session(), database).numbers;
    RecordFile file = RecordFile::open(desk.file(database.names.file.abbreviation));
    const qsizetype lastAt = numbersAt + 2 * (std::ssize(numbers) - 1);
    file.setAt(lastAt, Record(QByteArray("  ")));
    file.save();
    numbers.back() = 0;
    EXPECT_EQ(fileFormat(desk.session(), database).numbers, numbers);
  }
}

// Registers write fewer format numbers to a pen drive than they tell over the line. The others count as 0. Of the
// lengths of the totals, which registers keep in two sets, a pen drive may have only the first of each set.
TEST(Format, OfAPenDriveIsTheRegistersWithFewerNumbers) {
  RegisterDesk desk("VELMORA 4200");
  Session& session = desk.session();
  desk.workOnPenDrive();
  const std::pair<const Database&, int> written[] = {{departments, 14}, {payments, 12},         {vatRates, 4},
                                                     {hourBands, 4},    {merchandiseGroups, 4}, {discounts, 6},
                                                     {tickets, 9},      {promotions, 8}};
  for (const auto& [database, numbers] : written) {
    SCOPED_TRACE(database.names.file.abbreviation);
    const Format ecr = probeRegister(session, database).format;
    const Format drive = fileFormat(session, database);
    EXPECT_EQ(drive.name, ecr.name);
    EXPECT_EQ(drive.counts, ecr.counts);
    const std::size_t firstOfFirstSet = 0, firstOfSecondSet = ecr.totals.size() / 2;
    for (const std::size_t total : {firstOfFirstSet, firstOfSecondSet})
      EXPECT_EQ(drive.totals[total], ecr.totals[total]);
    for (std::size_t index = 0; index < ecr.numbers.size(); ++index)
      EXPECT_EQ(drive.numbers[index], database.format.numbers[index].place <= numbers ? ecr.numbers[index] : 0);
  }
  EXPECT_FALSE(hasFormatFile(session, internalPlus)) << "no register writes this format to a pen drive";
}

// The list has a line for each number of the format: how many records there are, the format numbers, and the lengths of
// the totals. Payments and discounts may have types without a name. Their caption is a dot.
TEST(Format, IsListedInEveryLanguage) {
  const struct {
    const Database& database;
    int headings;
    int counts;  // of the records; for a database with types, of the types and of the records of each
    int lengthsOfTotals;
    int unlisted = 0;  // format numbers
  } pages[] = {{hourBands, 1, 1, 4},         {vatRates, 2, 2, 30},       {payments, 3, 1 + 20, 98},
               {merchandiseGroups, 2, 1, 6}, {discounts, 3, 1 + 12, 16}, {internalPlus, 1, 1, 32, 5}};
  for (const Language language : common::languages) {
    RegisterDesk desk("VELMORA 240", language);
    for (const auto& [database, headings, counts, lengthsOfTotals, unlisted] : pages) {
      SCOPED_TRACE(database.names.file.abbreviation);
      const auto lines = formatLines(desk.session().texts, database, probeRegister(desk.session(), database).format);
      for (const FormatLine& one : lines)
        EXPECT_TRUE(one.caption.size() > 2 || one.caption == u".") << "line " << &one - lines.data();
      EXPECT_EQ(std::ranges::count(lines, FormatLine::Kind::Heading, &FormatLine::kind), headings);
      const std::ptrdiff_t formatNumbers = std::ssize(database.format.numbers) - unlisted;
      EXPECT_EQ(std::ssize(lines), headings + counts + formatNumbers + lengthsOfTotals);
    }
  }
}

}  // namespace

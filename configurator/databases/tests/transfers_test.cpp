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
    {internalPlu, 200, 200, {{0, 30}, {1, 16}, {2, 16}, {3, 16}, {4, 16}, {8, 8}, {6, 3}, {7, 3}, {5, 3}, {9, 12},
                              {10, 12}, {11, 16}, {12, 16}, {14, 2}, {15, 2}, {16, 2}, {17, 2}, {13, 12}}},
    {promotions, 200, 200, {{0, 24}, {1, 24}, {2, 24}, {3, 24}, {4, 4}, {5, 4}, {6, 4}, {7, 8}, {8, 8}, {9, 6}, {10, 6},
                            {11, 4}, {12, 4}, {13, 20}, {14, 20}, {15, 2}, {16, 2}, {17, 2}, {18, 2}, {19, 2}, {20, 2}}},
    // clang-format on
};

// Gives the register every field that the database can have, and each text a value that its neighbours do not have.
void fillWithDifferentTexts(Register& ecr, const Database& database) {
  ecr.setRecordCount(number(internalPlu), 0, 20);
  for (int place = 1; place <= int(database.formatTable.numbers.size()); ++place)
    if (ecr.formatNumberAt(number(database), place) == 0)
      ecr.setFormatNumberAt(number(database), place, 2);
  int mark = 0;
  for (int type = 1; type <= std::max(database.formatTable.maxTypes, 1); ++type) {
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
  return {Outcome::Kind::Partial, code, 1};
}

// Empties the user's records, as a register does that clears a database. The last texts of promotions are never sent.
void clearUsersTexts(Register& ecr, const Database& database, const std::vector<Address>& records) {
  const qsizetype texts = &database == &promotions ? 15 : std::ssize(database.fields);
  for (const Address address : records)
    if (address.number <= ecr.recordCount(number(database), address.type) - database.formatTable.reservedRecordCount)
      ecr.setRecord(number(database), address.type, address.number, QStringList(texts, ""));
}

// The lines of one database among all that a register holds.
std::string contents(const Register& ecr, const Database& database) {
  return ecr.dump()
      .filter(QRegularExpression(QString("^%1 ").arg(database.dataFile.abbreviation)))
      .join('\n')
      .toStdString();
}

// The record as the file must have it.
std::string storedForm(const Expected& one, const QStringList& texts) {
  QByteArray record;
  for (const auto& [text, width] : one.fields)
    record += texts[text].toLatin1().leftJustified(width);
  return record.leftJustified(one.recordLength).toStdString();
}

// `expected` has the place and the width of each text, for each database. In front of its records, a file has a header
// and the validity record.
TEST(Transfers, StoreEveryTextInItsPlace) {
  for (const Expected& one : expected) {
    const Database& database = one.database;
    SCOPED_TRACE(database.dataFile.abbreviation);
    RegisterDesk desk("VELMORA 4200I", Language::English);
    fillWithDifferentTexts(desk.ecr, database);
    desk.download(database);

    const RecordFile file = RecordFile::load(desk.file(database.dataFile.abbreviation));
    const std::vector<Address> records = recordAddresses(database, formatFromFile(desk.session(), database));
    qsizetype at = one.headerLength + one.recordLength;
    ASSERT_EQ(file.sizeInBytes(), at + one.recordLength * std::ssize(records));
    for (const Address address : records) {
      const std::string stored = file.at(at, one.recordLength).bytes().toStdString();
      const std::string wanted = storedForm(one, desk.record(database, address));
      EXPECT_EQ(stored, wanted) << "a new field has its place and width in `expected`";
      if (stored != wanted)
        break;  // the other records would say the same
      at += one.recordLength;
    }
  }
}

// The user sees a count of the records that were read. The last VAT rate is the register's own: it is read, but not
// counted.
TEST(Transfers, CountTheRecordsThatTheyRead) {
  for (const Expected& one : expected) {
    const Database& database = one.database;
    SCOPED_TRACE(database.dataFile.abbreviation);
    RegisterDesk desk("VELMORA 4200I", Language::English);
    fillWithDifferentTexts(desk.ecr, database);
    ProgressLines progress;
    EXPECT_EQ(downloadDatabase(desk.session(), database, progress), Outcome::done());
    const int records = int(recordAddresses(database, formatFromFile(desk.session(), database)).size());
    EXPECT_EQ(progress.last, &database == &vatRates ? records - 1 : records);
  }
}

// The register has every field that the database can have, and each of its texts differs from the next ones. Another
// register, which was cleared, gets them all.
TEST(Transfers, GiveAClearedRegisterEveryTextBack) {
  for (const Expected& one : expected) {
    const Database& database = one.database;
    SCOPED_TRACE(database.dataFile.abbreviation);
    RegisterDesk desk("VELMORA 4200I", Language::English);
    fillWithDifferentTexts(desk.ecr, database);
    desk.download(database);

    Register cleared("VELMORA 4200I");
    fillWithDifferentTexts(cleared, database);
    clearUsersTexts(cleared, database, recordAddresses(database, formatFromFile(desk.session(), database)));
    desk.link(cleared);
    ProgressLines progress;
    ASSERT_EQ(uploadDatabase(desk.session(), database, progress), Outcome::done());
    EXPECT_EQ(progress.lines.join('\n').toStdString(), "") << "the upload has complained";
    EXPECT_EQ(contents(cleared, database), contents(desk.ecr, database));
  }
}

// A checksum seals a file. A change of any byte would break it; two are tried.
TEST(Transfers, SealTheirFilesAgainstAnyChange) {
  for (const Expected& one : expected) {
    const DataFile& description = one.database.dataFile;
    SCOPED_TRACE(description.abbreviation);
    RegisterDesk desk("VELMORA 4200I", Language::English);
    fillWithDifferentTexts(desk.ecr, one.database);
    desk.download(one.database);
    EXPECT_TRUE(isIntact(desk.session(), description));
    const QByteArray content = platform::readFile(desk.file(description.abbreviation));
    const qsizetype inTheMiddle = content.size() / 2, inTheLastRecord = content.size() - one.recordLength;
    for (const qsizetype place : {inTheMiddle, inTheLastRecord}) {
      QByteArray changed = content;
      changed[place] = '!';
      platform::writeFile(desk.file(description.abbreviation), changed);
      EXPECT_FALSE(isIntact(desk.session(), description)) << "byte " << place;
    }
  }
}

// The layout is the version of the file's structure.
TEST(Transfers, TellTheRegisterTheDayAndTheFormatInAFilesHeader) {
  RegisterDesk desk;
  const RegisterFacts& facts = desk.session().registerFacts;
  desk.download(departments);
  const RecordFile file = RecordFile::load(desk.file("REP"));
  constexpr int recordLength = 200;
  EXPECT_EQ(file.sizeInBytes(), (2 + 50) * recordLength) << "header, validity record, 50 departments";
  constexpr int upToFormatName = 102;
  const QByteArray today = QDate::currentDate().toString("ddMMyy").toLatin1();
  expectFields(file.record(1, recordLength).paddedText(0, upToFormatName).toLatin1(),
               {{"model", facts.linkedModel.toLatin1(), 16},
                {"identity", facts.firmwareVersion.toLatin1(), 16},
                {"day on which the file was made", today, 6},
                {"day on which it was changed", today, 6},
                {"layout", "01", 2},
                {"number of departments", "50", 3},
                {"unused", "000", 3},
                {"name of the format", desk.ecr.formatName(number(departments)).toLatin1(), 50}});
}

// Format numbers are sizes, such as the length of a description. A file has them in its own order, in which the numbers
// that registers were given later stand at the end. The list in the test is this order.
TEST(Transfers, StoreTheFormatNumbersOfDepartmentsInTheOrderOfTheFile) {
  constexpr int headerLength = 200, numbersAt = 102;
  RegisterDesk desk;
  desk.download(departments);
  const Record header = RecordFile::load(desk.file("REP")).record(1, headerLength);
  int at = numbersAt;
  for (const int place : {1, 3, 2, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 15, 16, 17, 18, 14})
    EXPECT_EQ(header.word(std::exchange(at, at + 2)), desk.ecr.formatNumberAt(number(departments), place))
        << "format number " << place << " of the register";
}

// The header of the payments' file has the number of types, eight, then how many forms of payment each type has.
TEST(Transfers, TellHowManyFormsEachTypeOfPaymentHas) {
  constexpr int types = 8, headerLength = 220;
  RegisterDesk desk;
  desk.download(payments);
  const Record header = RecordFile::load(desk.file("PAY")).record(1, headerLength);
  constexpr int typesAt = 46;
  EXPECT_EQ(header.word(typesAt), types);
  for (int type = 1; type <= types; ++type)
    EXPECT_EQ(header.word(typesAt + 2 * type), desk.recordCount(payments, type)) << "type " << type;
}

// Numbers as files have them, with zeros for the places that are left.
QByteArray wordsOf(std::vector<int> numbers, std::size_t places = 0) {
  numbers.resize(std::max(places, numbers.size()));
  QByteArray bytes;
  for (const int value : numbers)
    bytes.append(char(value & 0xff)).append(char(value >> 8));
  return bytes;
}

std::vector<int> wordsAt(const QByteArray& file, qsizetype at, std::size_t count) {
  std::vector<int> words;
  const Record bytes(file.mid(at));
  for (std::size_t index = 0; index < count; ++index)
    words.push_back(bytes.word(qsizetype(2 * index)));
  return words;
}

// Behind the layout, a header has how many records there are, the format's name and the format numbers, such as the
// length of a description. wordsOf() gives numbers of two bytes, with zeros for the places that are left.
TEST(Transfers, TellCountsAndFormatInAHeader) {
  // But for the PLUs, these are the counts of a new VELMORA 420. Groups and PLUs have their count as a text, then as
  // many unused zeros. Tickets and promotions have an unused number behind the first one. Discounts and promotions have
  // types: the first number counts the types, and the others the records of each type, with places for 12 and 20 types.
  const QByteArray twentyGroups = "20 000", twelvePlu = "12  0000", tenTickets = wordsOf({10, 0});
  const QByteArray discountsOfFourTypes = wordsOf({4, 11, 11, 6, 6}, 1 + 12);
  const QByteArray promotionsOfThreeTypes = wordsOf({3, 0, 5, 4, 3}, 2 + 20);
  const struct {
    const Database& database;
    int headerLength;
    QByteArray counts;
    const char* formatName;
    std::vector<int> order;  // of the format numbers in the file; the register counts them from 1
  } headers[] = {
      {merchandiseGroups, 160, twentyGroups, "GRM 1.0", {1, 2, 3, 4}},
      {discounts, 200, discountsOfFourTypes, "SCM 1.0", {1, 2, 3, 4, 5, 6}},
      {tickets, 180, tenTickets, "TIK 1.0", {1, 2, 3, 4, 5, 6, 7, 8, 9}},
      {internalPlu, 200, twelvePlu, "PIN 1.0", {1, 3, 2, 4, 6, 7, 5, 8, 9, 10, 11, 12, 14, 15, 16, 17, 13}},
      {promotions, 200, promotionsOfThreeTypes, "PRM 1.0", {1,  2,  3,  4,  5,  6,  7,  8,  9,  10,
                                                            11, 12, 13, 14, 15, 16, 17, 18, 19, 20}},
  };
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(internalPlu, 12);
  for (const int place : {5, 6, 7, 13, 14, 15, 16, 17})
    desk.setFormatNumberAt(internalPlu, place, 20 + place);  // so that each differs from the others
  for (const auto& [database, headerLength, counts, formatName, order] : headers) {
    SCOPED_TRACE(database.dataFile.abbreviation);
    desk.download(database);
    std::vector<int> expectedNumbers;
    for (const int place : order)
      expectedNumbers.push_back(desk.ecr.formatNumberAt(number(database), place));
    const QByteArray header = platform::readFile(desk.file(database.dataFile.abbreviation)).first(headerLength);
    constexpr int countsAt = 46, nameWidth = 50;
    const qsizetype nameAt = countsAt + counts.size(), numbersAt = nameAt + nameWidth;
    EXPECT_EQ(header.mid(countsAt, counts.size()), counts);
    EXPECT_EQ(header.mid(nameAt, nameWidth), QByteArray(formatName).leftJustified(nameWidth));
    EXPECT_EQ(wordsAt(header, numbersAt, expectedNumbers.size()), expectedNumbers);
    EXPECT_EQ(header.mid(numbersAt + 2 * std::ssize(expectedNumbers)).trimmed(), "")
        << "a new format number stands behind the others in this test";
  }
}

// A register keeps its totals in two sets. The validity record, which follows the header, has the length of each total:
// 10 digits for a sum, 6 for a quantity, and 0 for all behind the first twelve, which the register does not keep.
TEST(Transfers, TellTheLengthsOfTheTotalsInAValidityRecord) {
  const struct {
    const Database& database;
    int validityRecordAt;
    std::size_t totalsInASet;
  } files[] = {{merchandiseGroups, 160, 3},
               {discounts, 200, 8},
               {tickets, 180, 28},
               {internalPlu, 200, 32},
               {promotions, 200, 10}};
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(internalPlu, 12);  // few are quicker
  for (const auto& [database, validityRecordAt, totalsInASet] : files) {
    SCOPED_TRACE(database.dataFile.abbreviation);
    desk.download(database);
    std::vector<int> lengths{10, 6, 10, 6, 10, 6, 10, 6, 10, 6, 10, 6};
    lengths.resize(totalsInASet);
    const QByteArray file = platform::readFile(desk.file(database.dataFile.abbreviation));
    const qsizetype secondSetAt = validityRecordAt + 2 * std::ssize(lengths);
    EXPECT_EQ(wordsAt(file, validityRecordAt, totalsInASet), lengths) << "the first set";
    EXPECT_EQ(wordsAt(file, secondSetAt, totalsInASet), lengths) << "the second set";
  }
}

// The validity record of a file has the lengths of the totals, then these unused bytes, then a time stamp.
TEST(Transfers, HaveZerosOrBlanksInTheUnusedBytesOfAValidityRecord) {
  const struct {
    const Database& database;
    int behindTotals;
    QByteArray unused;
  } files[] = {{merchandiseGroups, 172, QByteArray(56, '\0')},
               {discounts, 232, QByteArray(48, ' ') + QByteArray(8, '\0')},
               {tickets, 292, QByteArray(56, '\0')},
               {internalPlu, 328, QByteArray(60, '\0')},
               {promotions, 240, QByteArray(148, '\0')}};
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(internalPlu, 12);  // few are quicker
  for (const auto& [database, behindTotals, unused] : files) {
    SCOPED_TRACE(database.dataFile.abbreviation);
    desk.download(database);
    const QByteArray file = platform::readFile(desk.file(database.dataFile.abbreviation));
    EXPECT_EQ(file.mid(behindTotals, unused.size()), unused);
  }
}

// ConfInfo.DAT lists the files of a configuration, each with the time stamp that stands in the file.
TEST(Transfers, NoteTheTimeStampOfAFileInTheConfigurationsList) {
  const struct {
    const Database& database;
    int stampAt;
    int recordInList;
  } files[] = {{merchandiseGroups, 228, 7},
               {discounts, 288, 6},
               {tickets, 348, 12},
               {internalPlu, 388, 2},
               {promotions, 388, 10}};
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(internalPlu, 12);  // few are quicker
  for (const auto& [database, stampAt, recordInList] : files) {
    SCOPED_TRACE(database.dataFile.abbreviation);
    desk.download(database);
    const RecordFile file = RecordFile::load(desk.file(database.dataFile.abbreviation));
    EXPECT_EQ(file.at(stampAt, 8).real(0), readValidityEntry(desk.folder, recordInList).stamp);
  }
}

// The first commands of the kind "$3013". Calls of the kind "#NDB" are left out.
QByteArrayList firstPlainCommands(const Register& ecr, qsizetype count) {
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
  desk.session().clearedDatabases.insert(database.dataFile.abbreviation);  // as a load notes it
  desk.ecr.forgetCommands();
  ProgressLines progress;
  EXPECT_EQ(uploadDatabase(desk.session(), database, progress), Outcome::done());
  const QByteArrayList commands = firstPlainCommands(desk.ecr, 2);  // the first one looks whether the record is empty
  return commands.value(1);
}

// The program asks whether the register has the database, then for each part of its format, such as the number of
// records. firstPlainCommands() leaves out calls, which begin with "#".
TEST(Transfers, AskForTheWholeFormatOfTicketsAndPromotionsBeforeTheFirstRecord) {
  RegisterDesk desk("QLP120FX");
  for (const auto& [database, first] : std::initializer_list<std::pair<const Database&, Address>>{
           {tickets, {.type = 0, .number = 1}}, {promotions, {.type = 1, .number = 1}}}) {
    SCOPED_TRACE(database.dataFile.abbreviation);
    desk.ecr.forgetCommands();
    desk.download(database);
    const QByteArrayList wanted =
        questionsBeforeFirstRecord(database) + QByteArrayList{commandReadingRecord(database, first)};
    EXPECT_EQ(firstPlainCommands(desk.ecr, wanted.size()), wanted);
  }
}

// A register takes plain commands, such as "$3013", and calls, such as "#NDB". One call tells nearly the whole format
// of PLUs. Only the last format numbers need a plain command.
TEST(Transfers, AskOnlyForTheFormatNumbersOfPlusBeforeTheFirstRecord) {
  RegisterDesk desk("QLP120FX");
  desk.setRecordCount(internalPlu, 2);
  desk.ecr.forgetCommands();
  desk.download(internalPlu);
  EXPECT_EQ(firstPlainCommands(desk.ecr, 2),
            QByteArrayList({questionFor(internalPlu, FormatPart::Numbers), commandReadingRecord(internalPlu, 1)}));
}

// In a command that sends a record, the record's name comes first.
TEST(Transfers, SendPromotionsInSmallLettersToARegisterThatWantsPlusInCapitals) {
  const char* const releaseThatWantsPluInCapitals = "R2.1.0I";
  RegisterDesk desk("QLP120FX");
  desk.session().registerFacts.firmwareRelease = releaseThatWantsPluInCapitals;
  const Address firstPromotion{.type = 1, .number = 1};
  desk.setRecord(promotions, firstPromotion, {"Tre"});
  EXPECT_TRUE(firstRecordSentAfterClearing(desk, promotions).startsWith(sendingOf(promotions, firstPromotion, {"Tre"})))
      << "the promotion was not sent as it was typed";

  desk.setRecordCount(internalPlu, 1);
  desk.setRecord(internalPlu, 1, {"Acqua"});
  EXPECT_TRUE(firstRecordSentAfterClearing(desk, internalPlu).startsWith(sendingOf(internalPlu, 1, {"ACQUA"})))
      << "this release does not get PLUs in capitals";
}

// A register keeps further texts with a promotion, behind the first fifteen. A file stores all of them, but nobody
// edits the further ones, so they are never sent.
TEST(Transfers, SendTheFirstFifteenTextsOfAPromotion) {
  constexpr int sentTexts = 15;
  const Address first{.type = 1, .number = 1};
  RegisterDesk desk("QLP120FX");
  QStringList promotion = desk.record(promotions, first);
  promotion[sentTexts - 1] = "x";
  promotion[sentTexts] = "zz";
  desk.setRecord(promotions, first, promotion);
  EXPECT_EQ(firstRecordSentAfterClearing(desk, promotions), sendingOf(promotions, first, promotion.first(sentTexts)));
}

// Places of a PLU's texts on the register. The number of a mark-up stands behind its type.
constexpr int pluStock = 13, pluMarkUpType = 16, pluMarkUpNumber = 17;

struct TextOfPlu {
  int place;
  const char* text;
};
QStringList pluWith(std::initializer_list<TextOfPlu> texts) {
  QStringList plu{"ACQUA", "0,50", "", "", "", "2", "", "", "1", "", "", "", "", "", "3", "1", "", ""};
  for (const auto& [place, text] : texts)
    plu[place] = text;
  return plu;
}

// The file has room for a stock of 20 digits, and this register keeps one of 21. An empty text leaves the register's
// stock as it is.
TEST(Transfers, SendPlusWithoutAStockThatTheirFileCannotHold) {
  constexpr int stockDigits = 13;  // a format number
  RegisterDesk desk("QLP120FX");
  desk.setRecordCount(internalPlu, 1);
  desk.setFormatNumberAt(internalPlu, stockDigits, 21);
  desk.setRecord(internalPlu, 1, pluWith({{pluStock, "7"}}));
  EXPECT_EQ(firstRecordSentAfterClearing(desk, internalPlu), sendingOf(internalPlu, 1, pluWith({{pluStock, ""}})));
}

// A mark-up has a type and a number. A type of 0 and a number with letters are none, and are sent as empty texts.
TEST(Transfers, SendPlusWithoutAMarkUpThatIsZeroOrNoNumber) {
  RegisterDesk desk("QLP120FX");
  desk.setRecordCount(internalPlu, 1);
  desk.setRecord(internalPlu, 1, pluWith({{pluMarkUpType, "0"}, {pluMarkUpNumber, "AB"}}));
  EXPECT_EQ(firstRecordSentAfterClearing(desk, internalPlu),
            sendingOf(internalPlu, 1, pluWith({{pluMarkUpType, ""}, {pluMarkUpNumber, ""}})));
}

// After a clearing, the program reads the first record, which should be empty now, and sends only the records that
// differ from it. If the first record still has content, the clearing has failed, and every record must be sent.
TEST(Transfers, SendEveryRecordWhereAClearingHasLeftTheFirst) {
  RegisterDesk desk("VELMORA 420");
  for (const int record : {1, 2})
    desk.setRecord(merchandiseGroups, record, {"PANE"});
  desk.download(merchandiseGroups);
  desk.setRecord(merchandiseGroups, 2, {"LATTE"});
  desk.session().clearedDatabases.insert(
      merchandiseGroups.dataFile.abbreviation);  // the program believes in the clearing
  ProgressLines progress;
  ASSERT_EQ(uploadDatabase(desk.session(), merchandiseGroups, progress), Outcome::done());
  EXPECT_EQ(desk.record(merchandiseGroups, 2).first(), "PANE");
  constexpr int sender = 6;  // among the texts of a call that sends a record
  EXPECT_EQ(devices::decodeCall(desk.ecr.commands().back()).value(sender), "1") << "1: a transfer, 0: an editor";
}

Outcome downloadOverOldFile(RegisterDesk& desk, const Database& database) {
  platform::writeFile(desk.file(database.dataFile.abbreviation), "old");
  ProgressLines progress;
  return downloadDatabase(desk.session(), database, progress);
}
bool hasOldFile(const RegisterDesk& desk, const Database& database) {
  return platform::readFile(desk.file(database.dataFile.abbreviation)) == "old";
}

// The program asks for the format in parts. A file can do without its name and the part about the totals.
TEST(Transfers, KeepTheOldFileWhenANeededPartOfTheFormatIsRefused) {
  constexpr int refusal = 5;
  constexpr Outcome newFileWithoutIt = oneRefused(refusal);
  const struct {
    const Database& database;
    FormatPart refused;
    Outcome outcome;
  } cases[] = {
      {tickets, FormatPart::Name, newFileWithoutIt},
      {tickets, FormatPart::Numbers, Outcome::failed(refusal)},
      {tickets, FormatPart::FirstTotals, newFileWithoutIt},
      {tickets, FormatPart::Counts, Outcome::failed(refusal)},
      {promotions, FormatPart::Numbers, Outcome::failed(refusal)},
      {promotions, FormatPart::Counts, Outcome::failed(refusal)},
      {internalPlu, FormatPart::Numbers, Outcome::failed(refusal)},
  };
  RegisterDesk desk("VELMORA 420");
  for (const auto& [database, refused, outcome] : cases) {
    const QByteArray question = questionFor(database, refused);
    SCOPED_TRACE(std::string(database.dataFile.abbreviation) + ", refused question " + question.toStdString());
    desk.ecr.inject({.command = question, .value = refusal, .times = questionAndRepetition});
    EXPECT_EQ(downloadOverOldFile(desk, database), outcome);
    desk.ecr.clearFaults();
    EXPECT_EQ(hasOldFile(desk, database), outcome != newFileWithoutIt);
  }
}

// A register that lacks a database may refuse the question for it like a register at which somebody is selling. But the
// latter refuses the question for the departments, too.
TEST(Transfers, TakeADatabaseForMissingIfTheRegisterRefusesItAlone) {
  constexpr int refusal = 5, always = -1;
  RegisterDesk desk("VELMORA 420");
  for (const int code : {devices::Answer::NoSuchThing, refusal}) {
    desk.ecr.clearFaults();
    desk.ecr.inject({.command = questionWhetherThere(tickets), .value = code, .times = always});
    EXPECT_EQ(downloadOverOldFile(desk, tickets), Outcome::absent()) << code;
  }
  desk.ecr.inject({.command = "$3200", .value = refusal, .times = always});
  EXPECT_EQ(downloadOverOldFile(desk, tickets), Outcome::failed(refusal));
  EXPECT_TRUE(hasOldFile(desk, tickets));
}

// A header has three digits for the number of groups, and four for that of PLUs.
TEST(Transfers, KeepTheOldFileWhenTheRegisterHasMoreRecordsThanAHeaderCanTell) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(merchandiseGroups, 1000);
  desk.setRecordCount(internalPlu, 10000);
  for (const Database* database : {&merchandiseGroups, &internalPlu}) {
    SCOPED_TRACE(database->dataFile.abbreviation);
    EXPECT_EQ(downloadOverOldFile(desk, *database), Outcome::failed());
    EXPECT_TRUE(hasOldFile(desk, *database));
  }
}

// If descriptions have no length, the register has never formatted the database.
TEST(Transfers, KeepTheOldFileWhenTheDatabaseIsNotFormatted) {
  RegisterDesk desk("VELMORA 420");
  for (const Database* database : {&tickets, &discounts}) {
    SCOPED_TRACE(database->dataFile.abbreviation);
    desk.setDescriptionLength(*database, 0);
    EXPECT_EQ(downloadOverOldFile(desk, *database), Outcome::absent());
    EXPECT_TRUE(hasOldFile(desk, *database));
  }
}

// Format numbers are sizes, such as the length of a name. The register tells the first ones together. A further
// question asks for those that came later. Older registers refuse this question, and do not have the fields of these
// numbers. Merchandise groups have four format numbers. In this test, the register tells three of them together.
TEST(Transfers, GoOnWhereTheRegisterRefusesALaterFormatNumber) {
  constexpr int refusal = 5;
  Database groups = merchandiseGroups;
  groups.protocol.informationLayout->formatNumberCount = 3;  // so the fourth is asked for by a question of its own
  const QByteArray questionForTheFourthNumber = questionFor(groups, FormatPart::Numbers);
  RegisterDesk desk("VELMORA 420");
  desk.ecr.inject({.command = questionForTheFourthNumber, .value = refusal, .times = questionAndRepetition});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), groups, progress), oneRefused(refusal))
      << "more is missing than the fourth number";
  EXPECT_TRUE(platform::fileExists(desk.file("GRM")));
}

// The Italian line in the transfer's log says "error 7 while reading record 2".
TEST(Transfers, NameAPluThatTheRegisterRefusesToReport) {
  constexpr int refusal = 7, refused = 2;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(internalPlu, 3);
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(internalPlu, refused), refusal});
  ProgressLines progress;
  downloadDatabase(desk.session(), internalPlu, progress);
  EXPECT_EQ(progress.lines, QStringList("    Errore : 7 in lettura record  2"));
}

// A PLU that is refused is sent a second time. If that is refused too, the PLU is named in the transfer's log and in
// the trace file.
TEST(Transfers, NameAPluThatTheRegisterRefusesTwice) {
  constexpr int refusal = 5, once = 1, twice = 2;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(internalPlu, 3);
  desk.download(internalPlu);
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(internalPlu, 1), refusal, once});
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(internalPlu, 3), refusal, twice});
  ProgressLines progress;
  uploadDatabase(desk.session(), internalPlu, progress);
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(words::recordNotWritten) + '3'));
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains("(PIN) Secondo errore : 5 in scrittura record  3"));
}

// A promotion has a type, here 3, and a number within the type, here 2. It is named after its first refusal, while
// departments and PLUs are sent twice.
TEST(Transfers, NameAPromotionThatTheRegisterRefusesWithItsType) {
  constexpr int refusal = 5;
  RegisterDesk desk("VELMORA 420");
  desk.download(promotions);
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(promotions, {.type = 3, .number = 2}), refusal});
  ProgressLines progress;
  uploadDatabase(desk.session(), promotions, progress);
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(words::recordNotWritten) + " 3 , 2"));
}

// The file gets six types here, as from another register, and the sixth has one promotion. The linked register has
// three types.
TEST(Transfers, SendAllTypesOfPromotionThatAFileHas) {
  RegisterDesk desk("VELMORA 420");
  desk.download(promotions);
  RecordFile file = RecordFile::load(desk.file("PRM"));
  constexpr int typeCountAt = 46, typeCount = 6, unused = 0;
  const std::vector<int> promotionsOfEachType{5, 4, 2, 0, 0, 1};
  file.setAt(typeCountAt, Record(wordsOf({typeCount, unused}) + wordsOf(promotionsOfEachType)));
  file.save();
  ProgressLines progress;
  uploadDatabase(desk.session(), promotions, progress);
  const Address promotionOfTheSixthType{.type = 6, .number = 1};
  EXPECT_TRUE(desk.ecr.commands().back().startsWith(sendingOf(promotions, promotionOfTheSixthType)));
}

// The customer accounts, described as no other database: their file has no validity record, a "#" behind each name, and
// a second record for each account, with the credit that the register keeps with it.
Database descriptionOfAccountsWithCredits() {
  static constexpr Content marked{
      .coding = {.encode = [](const QString& text) { return text + '#'; },
                 .decode = [](const QString& text) { return text.left(text.lastIndexOf(u'#')); }}};
  static constexpr Field name[] = {{.caption = {},
                                    .location = {.offset = 0, .width = 24},
                                    .column = 2,
                                    .availability = {.positionInFormat = 2},
                                    .content = marked}};
  static constexpr Field credit[] = {
      {.caption = {}, .location = {.offset = 0, .width = 14}, .column = Field::NoColumn}};
  Database accounts = tickets;
  accounts.protocol.number = number(customerAccounts);
  accounts.formatTable.totals = {};
  accounts.fileLayout.recordLength = 400;
  accounts.fields = name;
  accounts.stateFields = credit;
  return accounts;
}

// This description of the accounts wants a "#" behind each name in the file, and a second record for each account, with
// the credit that the register keeps with it. The file is the one of the tickets, Descr.TIK.
TEST(Transfers, StoreADatabaseAsItsDescriptionWantsIt) {
  constexpr int recordLength = 400;
  constexpr int namePlace = 0, creditPlace = 14;  // of an account's texts on the register
  const Database accounts = descriptionOfAccountsWithCredits();
  RegisterDesk desk("VELMORA 420");
  QStringList account = desk.record(accounts, 1);
  account[namePlace] = "BAR  ";
  account[creditPlace] = "12,50";
  desk.setRecord(accounts, 1, account);
  ProgressLines progress;
  downloadDatabase(desk.session(), accounts, progress);
  const RecordFile file = RecordFile::load(desk.file("TIK"));
  EXPECT_EQ(file.sizeInBytes(), recordLength * (1 + 2 * progress.last)) << "a header, and two records for each account";
  EXPECT_EQ(file.record(2, recordLength).paddedText(0, 8), "BAR  #  ");
  EXPECT_EQ(file.record(3, recordLength).paddedText(0, 6), "12,50 ");
}

// This description of the accounts wants a "#" behind each name in the file. It marks the end of the name, so that
// blanks there are not lost. The register gets the name without it.
TEST(Transfers, SendNamesWithoutTheMarkThatTheirFileHasBehindThem) {
  const Database accounts = descriptionOfAccountsWithCredits();
  RegisterDesk desk("VELMORA 420");
  for (const auto& [account, name] : {std::pair(1, "BAR  "), {2, "SCUOLA"}})
    desk.setRecord(accounts, account, {name});
  desk.download(accounts);
  desk.ecr.forgetCommands();
  ProgressLines progress;
  uploadDatabase(desk.session(), accounts, progress);
  EXPECT_EQ(firstPlainCommands(desk.ecr, 2),
            QByteArrayList({sendingOf(accounts, 1, {"BAR  "}), sendingOf(accounts, 2, {"SCUOLA"})}));
}

// The register itself keeps a credit with each account, which is read by a command of its own. "(R)" marks that in the
// log.
TEST(Transfers, NameAnAccountWhoseCreditTheRegisterRefusesToReport) {
  constexpr int refusal = 5;
  const Database accounts = descriptionOfAccountsWithCredits();
  RegisterDesk desk("VELMORA 420");
  desk.ecr.inject({Fault::Kind::Refuse, commandReadingState(accounts, 2), refusal});
  ProgressLines progress;
  downloadDatabase(desk.session(), accounts, progress);
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(words::recordNotRead) + " (R)  2"));
}

// The register itself keeps a credit with each account, which is read by a command of its own. In this description of
// the accounts, only the name is sent. The accounts are sent in their order.
TEST(Transfers, SendAnAccountWhoseCreditWasNotReported) {
  const Database accounts = descriptionOfAccountsWithCredits();
  RegisterDesk desk("VELMORA 420");
  desk.setRecord(accounts, 2, {"SCUOLA"});
  desk.ecr.inject({Fault::Kind::Refuse, commandReadingState(accounts, 2)});
  ProgressLines progress;
  downloadDatabase(desk.session(), accounts, progress);
  desk.ecr.forgetCommands();
  uploadDatabase(desk.session(), accounts, progress);
  const QByteArray sentForAccount2 = firstPlainCommands(desk.ecr, 2).last();
  EXPECT_EQ(sentForAccount2, sendingOf(accounts, 2, {"SCUOLA"}));
}

// Registers fill their answers up with blanks. Those in front of a name were typed there.
TEST(Transfers, KeepTheBlanksInFrontOfANameButNotOfANumber) {
  RegisterDesk desk;
  constexpr int nameWidth = 30, rateWidth = 16;  // in the file
  desk.setRecord(vatRates, 1, {"  RIDOTTA", QString("4,50").rightJustified(rateWidth + 2)});
  desk.download(vatRates);
  EXPECT_EQ(platform::readFile(desk.file("IVA")).mid(vatRates.filePreambleLength(), nameWidth + rateWidth),
            withWidths({{"  RIDOTTA", nameWidth}, {"4,50", rateWidth}}));
  ProgressLines progress;
  ASSERT_EQ(uploadDatabase(desk.session(), vatRates, progress), Outcome::done());
  EXPECT_EQ(desk.record(vatRates, 1).first(2), QStringList({"  RIDOTTA", "4,50"}));
}

// The name stands at the beginning of a record.
TEST(Transfers, KeepTheBlanksBeforeAText) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(internalPlu, 1);  // one of 500 is enough, and quicker
  for (const Database* database : {&merchandiseGroups, &discounts, &tickets, &promotions, &internalPlu}) {
    desk.setRecord(*database, 1, {"  UNO"});
    desk.download(*database);
    const char* const abbreviation = database->dataFile.abbreviation;
    EXPECT_EQ(platform::readFile(desk.file(abbreviation)).mid(database->filePreambleLength(), 5), "  UNO")
        << abbreviation;
  }
}

// A line of the main window's list begins with the day and the time.
QString withoutTime(const QString& line) {
  return line.mid(std::max<qsizetype>(line.indexOf(" *INF"), 0));
}

// A register that lacks a database says so when it is asked the first question about it. It has never formatted a
// database whose descriptions have no length. The main window's list says which of the two it is, and some databases
// also have a box.
TEST(Transfers, TellInTheirOwnWordsWhatARegisterLacks) {
  RegisterDesk desk("VELMORA 420");
  const QString absent = desk.text(words::databaseNotOnRegister);
  const QString unformatted = desk.text(words::notFormatted);
  const std::optional<QByteArray> noQuestion;
  const QString noLine;
  const struct {
    const char* what;
    const Database& database;
    std::optional<QByteArray> refused;
    QString line;
    QString box{};
  } cases[] = {
      {"no tickets", tickets, questionWhetherThere(tickets), " *INF : " + absent + " (TIK) !"},
      {"no promotions", promotions, questionWhetherThere(promotions), " *INF :" + absent + " (PRM) "},
      {"no PLUs", internalPlu, questionFor(internalPlu, FormatPart::Numbers), " *INF :" + absent + " (PIN) "},
      {"no operators", operators, questionWhetherThere(operators), noLine, absent},
      {"no accounts", customerAccounts, questionWhetherThere(customerAccounts), noLine},
      {"groups without a format", merchandiseGroups, noQuestion, " *INF :" + unformatted + " (GRM)"},
      {"discounts without a format", discounts, noQuestion, " *INF :" + unformatted + " (SCM)"},
      {"tickets without a format", tickets, noQuestion, " *INF : " + unformatted + " (TIK) !"},
      {"operators without a format", operators, noQuestion, " *INF :" + unformatted + " (OPE) ", unformatted},
      {"accounts without a format", customerAccounts, noQuestion, " *INF :" + unformatted + " (CCI) ", unformatted},
  };
  QString listed;
  QObject listener;
  QObject::connect(&desk.session().log, &Log::lineAdded, &listener, [&listed](const QString& line) { listed = line; });
  for (const auto& [what, database, refused, line, box] : cases) {
    SCOPED_TRACE(what);
    if (refused)
      desk.ecr.inject({.command = *refused, .value = devices::Answer::NoSuchThing});
    else
      desk.setDescriptionLength(database, 0);
    if (!box.isEmpty())
      expectBox(box);
    listed.clear();
    ProgressLines progress;
    EXPECT_FALSE(downloadDatabase(desk.session(), database, progress).hasTransferredData());
    EXPECT_EQ(withoutTime(listed), line);
  }
}

// Descr.RE1 is the side file of the departments, which has their stock. This register keeps no stock of departments.
TEST(Transfers, LeaveOutTheStockWhereTheRegisterKeepsNone) {
  RegisterDesk desk;
  platform::writeFile(desk.file("RE1"), "of another register");
  desk.download(departments);
  EXPECT_FALSE(platform::fileExists(desk.file("RE1")));
}

TEST(Transfers, ChangeNothingOnTheRegisterThatAFileComesFrom) {
  RegisterDesk desk;
  desk.download(departments);
  const std::string before = contents(desk.ecr, departments);
  ProgressLines progress;
  EXPECT_EQ(uploadDatabase(desk.session(), departments, progress), Outcome::done());
  EXPECT_EQ(contents(desk.ecr, departments), before);
}

QString storedNameOfDepartment(const RegisterDesk& desk, int department) {
  constexpr int recordsInFront = 2, recordLength = 200, nameWidth = 30;
  const RecordFile file = RecordFile::load(desk.file("REP"));
  return file.record(recordsInFront + department, recordLength).paddedText(0, nameWidth).trimmed();
}

// A record that could not be read is blank in the file, but for a "?" at its end. The transfer's log names it.
TEST(Transfers, MarkARecordThatTheRegisterRefusesToReport) {
  constexpr int refusal = 7, refused = 2, recordLength = 200, recordsInFront = 2;
  RegisterDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(departments, refused), refusal});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), departments, progress), oneRefused(refusal));
  EXPECT_EQ(progress.lines, QStringList("    7" + desk.text(words::recordNotRead) + " 2"));
  const RecordFile file = RecordFile::load(desk.file("REP"));
  const QByteArray marked = QByteArray(recordLength - 1, ' ') + '?';  // a load leaves such a record alone
  EXPECT_EQ(file.record(recordsInFront + refused, recordLength).bytes(), marked);
  for (const int department : {1, 3})
    EXPECT_EQ(storedNameOfDepartment(desk, department), desk.record(departments, department)[0]);
  EXPECT_TRUE(isIntact(desk.session(), departments.dataFile));
}

// A payment has a type, here 5, and a form within the type, here 1. The transfer's log has a line with the code of the
// refusal and these two numbers.
TEST(Transfers, NameAPaymentFormThatTheRegisterRefusesToReportWithItsType) {
  constexpr int refusal = 12;
  const Address notCollected{.type = 5, .number = 1};
  RegisterDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(payments, notCollected), refusal});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), payments, progress), oneRefused(refusal));
  EXPECT_EQ(progress.lines, QStringList("     12" + desk.text(words::recordNotRead) + " 5 -  1"));
}

// The register leaves the first question for department 4 unanswered.
TEST(Transfers, AskAgainForARecordThatTheRegisterDidNotAnswer) {
  RegisterDesk desk;
  desk.ecr.inject({Fault::Kind::Silence, readingOf(departments, 4)});
  desk.session().link().channel.setAnswerTimeout(300);  // milliseconds
  desk.download(departments);
  EXPECT_EQ(storedNameOfDepartment(desk, 4), desk.record(departments, 4)[0]);
}

// In the first download, the register never answers the question for department 4, in the second one no question at
// all. In the upload, it does not answer when department 1 is sent.
TEST(Transfers, BreakOffWhenTheRegisterFallsSilent) {
  constexpr int fromNowOn = -1;
  const Outcome unanswered = Outcome::aborted(devices::Answer::TimedOut);
  RegisterDesk desk;
  desk.download(departments);
  const QByteArray before = platform::readFile(desk.file("REP"));
  desk.session().link().channel.setAnswerTimeout(100);  // milliseconds
  desk.session().link().databases.setTimeout(100);
  const QByteArray anyCommand;
  ProgressLines progress;
  for (const QByteArray& command : {readingOf(departments, 4), anyCommand}) {
    desk.ecr.inject({.kind = Fault::Kind::Silence, .command = command, .times = fromNowOn});
    EXPECT_EQ(downloadDatabase(desk.session(), departments, progress), unanswered) << command.toStdString();
    desk.ecr.clearFaults();
  }
  EXPECT_EQ(platform::readFile(desk.file("REP")), before) << "a download that broke off has changed the file";
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = sendingOf(departments, 1), .times = fromNowOn});
  EXPECT_EQ(uploadDatabase(desk.session(), departments, progress), unanswered) << "an upload";
}

// If the names of hour bands have no length, the register does not have this database. The transfer's log says nothing
// of it.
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

// The transfer's log has a line that ends with the number of the error and the file's abbreviation, ORA for hour bands.
TEST(Transfers, BreakOffWithoutTheFolderOfTheConfiguration) {
  RegisterDesk desk;
  desk.session().configurationFolder += "/NESSUNA";
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), hourBands, progress), Outcome::aborted());
  EXPECT_EQ(uploadDatabase(desk.session(), hourBands, progress), Outcome::aborted());
  const QRegularExpression numberOfErrorAndFile(R"(errore  \d+ \(ORA\)$)");
  EXPECT_EQ(progress.lines.filter(numberOfErrorAndFile).size(), 2) << "one for each transfer";
}

// Without the configuration's folder, a download fails. Support asks for the names of the routines, which are spelt in
// different ways on purpose.
TEST(Transfers, TraceTheRoutineThatFailed) {
  RegisterDesk desk;
  desk.session().configurationFolder += "/NESSUNA";
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), hourBands, progress), Outcome::aborted());
  EXPECT_EQ(downloadDatabase(desk.session(), vatRates, progress), Outcome::aborted());
  const QByteArray trace = desk.suite.read("Zizerivizozir/Trace.txt");
  EXPECT_TRUE(trace.contains(" in routine TRANSFDAECR_ORA (R_DBOrari).")) << trace.toStdString();
  EXPECT_TRUE(trace.contains(" in routine TRANSFERDAECR_IVA (R_DBIVA).")) << trace.toStdString();
}

// If the line drops, the program usually connects again. During a transfer, it ends. The test runs only one step of a
// transfer, so it sets isTransferring itself.
TEST(Transfers, EndTheProgramAndKeepTheOldFileWhenTheLineDrops) {
  const struct {
    const char* when;
    QByteArray call;
  } drops[] = {{"at the question for the format", devices::encodeCall({"NDB", "Info"})},
               {"at the third record", readingOf(hourBands, 3)}};
  RegisterDesk desk;
  desk.download(hourBands);
  const QByteArray before = platform::readFile(desk.file("ORA"));
  desk.setRecord(hourBands, 1, {"ALTRO"});
  ProgressLines progress;
  for (const auto& [when, call] : drops) {
    SCOPED_TRACE(when);
    desk.link(desk.ecr);
    desk.ecr.inject({Fault::Kind::DropLine, call});
    desk.session().isTransferring = true;
    expectBox(desk.text(words::registerOffLine));
    EXPECT_THROW(downloadDatabase(desk.session(), hourBands, progress), platform::ProgramEnded);
    EXPECT_EQ(platform::readFile(desk.file("ORA")), before);
  }
}

// A record that is refused is sent a second time, and named if that is refused too. This register has 50 departments.
TEST(Transfers, NameWhatTheRegisterRefusedTwice) {
  constexpr int refusal = 5, once = 1, twice = 2;
  RegisterDesk desk;
  desk.download(departments);
  desk.ecr.forgetCommands();
  ProgressLines progress;
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(departments, 2), refusal, once});
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(departments, 3), refusal, twice});
  EXPECT_EQ(uploadDatabase(desk.session(), departments, progress), oneRefused(refusal));
  EXPECT_EQ(desk.ecr.commands().size(), 50u + 2u) << "50 departments, and two of them again";
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(words::recordNotWritten) + " 3"));
}

// A record that is refused is sent a second time. The trace file has a line for each refusal, and a further one if the
// second attempt was refused as well.
TEST(Transfers, TraceEachRefusalOfARecord) {
  constexpr int refusal = 5, once = 1, twice = 2;
  RegisterDesk desk;
  desk.download(departments);
  ProgressLines progress;
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(departments, 2), refusal, once});
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(departments, 3), refusal, twice});
  uploadDatabase(desk.session(), departments, progress);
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

// Some registers have only five currencies and refuse the others, which is no error. A line that drops there ends the
// program, as at any other place of a transfer. The test runs only one step of a transfer, so it sets isTransferring
// itself.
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
  constexpr int countAt = 46, countWidth = 3;
  const struct {
    const char* what;
    QByteArray content;
  } damaged[] = {{"a file without its last byte", whole.chopped(1)},
                 {"a file without the number of its records",
                  QByteArray(whole).replace(countAt, countWidth, QByteArray(countWidth, ' '))}};
  desk.ecr.forgetCommands();
  ProgressLines progress;
  for (const auto& [what, content] : damaged) {
    SCOPED_TRACE(what);
    platform::writeFile(desk.file("ORA"), content);
    EXPECT_EQ(uploadDatabase(desk.session(), hourBands, progress), Outcome::failed());
    EXPECT_TRUE(desk.ecr.commands().empty());
  }
}

// Results of the format check. If a file does not fit, the result tells the first item that is too large for the
// register. In databases with types, each type of record has its own.
constexpr int fits = 0, fewerRecords = 1, otherTypes = 1;
constexpr int fewerFormsOfCash = 2, fewerFormsOfCards = 5, fewerMarkUps = 11, fewerPromotionsOfType1 = 2;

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
      ecr.setFormatNumberAt(number(database), place, value);
  }
};

// The file comes from a usual VELMORA 240, which has 50 departments, nine VAT rates, three hour bands, eleven forms of
// cash and five cards. Each case is a register that differs from it in what the text says. If a register has six to ten
// forms of cash, neither the numbers of its forms of payment nor their sizes are compared.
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
      {"six forms of cash, and fewer flags of payments",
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
    EXPECT_EQ(desk.mismatch(database), result) << "a register with " << what;
    EXPECT_EQ(formatOrWarn(desk.session(), database).has_value(), result != NotChecked) << what;
  }
}

// The file comes from a usual VELMORA 360, which has 20 groups, ten tickets, four types of discounts and mark-ups with
// seven records each, and one type of promotions with six. It has ten PLUs here. Each case is a register that differs
// from it in what the text says. In some cases, the file gets another number of types. If this leaves only the two
// types that are percentages, the numbers of discounts and mark-ups are not compared.
TEST(FormatCheck, ComparesGroupsDiscountsTicketsPlusAndPromotions) {
  const struct {
    const char* ecr;
    const Database& database;
    Difference difference;
    int result;
    int typesInFile = 0;  // 0: as many as were read
  } cases[] = {
      {"more groups with fewer flags, which are not compared",
       merchandiseGroups,
       {.records = 21, .format = {{flagsOfGroups, 1}}},
       fits},
      {"fewer groups", merchandiseGroups, {.records = 19}, fewerRecords},
      {"the same", discounts, {}, fits},
      {"another number of types of discount", discounts, {}, otherTypes, 3},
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
      {"fewer PLUs", internalPlu, {.records = 9}, fewerRecords},
      {"shorter HALO and LALO", internalPlu, {.format = {{halo.place, 7}, {lalo.place, 7}}}, halo.result},
      {"shorter LALO", internalPlu, {.format = {{lalo.place, 7}}}, lalo.result},
      {"shorter prices", internalPlu, {.format = {{prices.place, 7}}}, prices.result},
      {"fewer types of promotion than the file", promotions, {}, otherTypes, 2},
      {"fewer promotions of the first type", promotions, {.type = 1, .records = 5}, fewerPromotionsOfType1},
      {"fewer flags of promotions", promotions, {.format = {{flagsOfPromotions.place, 7}}}, flagsOfPromotions.result},
      {"no threshold", promotions, {.format = {{threshold.place, 0}}}, threshold.result},
      {"no Info A of promotions, which nobody needs", promotions, {.format = {{infoAOfPromotions, 0}}}, fits},
  };
  RegisterDesk desk("VELMORA 360");
  desk.setRecordCount(internalPlu, 10);
  for (const Database* database : {&merchandiseGroups, &discounts, &tickets, &internalPlu, &promotions})
    desk.download(*database);
  for (const auto& [what, database, difference, result, typesInFile] : cases) {
    Register other("VELMORA 360");
    difference.applyTo(other, database);
    desk.link(other);
    Record header = readHeader(desk.session(), database);
    constexpr int typesAt = 46;
    if (typesInFile != 0)
      header.setWord(typesAt, qint16(typesInFile));
    EXPECT_EQ(desk.mismatch(database, header), result) << "a register with " << what;
  }
}

// If names have no length, hour bands count as never set up, and have no format. VAT rates may do without names.
TEST(Format, OfVatRatesMayHaveNoLengthOfNamesButNotThatOfHourBands) {
  RegisterDesk desk("VTAP");
  desk.setDescriptionLength(vatRates, 0);
  desk.setDescriptionLength(hourBands, 0);
  EXPECT_TRUE(formatOrWarn(desk.session(), vatRates));
  EXPECT_FALSE(formatOrWarn(desk.session(), hourBands)) << "no register has hour bands without names";
}

// A file has the format numbers of its database in its header. An older program has left blanks where the last one now
// stands.
TEST(Format, OfAnOlderFileHasAZeroForItsLastNumber) {
  RegisterDesk desk("VELMORA 420");
  for (const auto& [database, lastNumberAt] :
       std::initializer_list<std::pair<const Database&, int>>{{merchandiseGroups, 108}, {internalPlu, 136}}) {
    SCOPED_TRACE(database.dataFile.abbreviation);
    desk.download(database);
    std::vector<int> numbers = formatFromFile(desk.session(), database).formatNumbers;
    RecordFile file = RecordFile::load(desk.file(database.dataFile.abbreviation));
    file.setAt(lastNumberAt, Record(QByteArray("  ")));
    file.save();
    numbers.back() = 0;
    EXPECT_EQ(formatFromFile(desk.session(), database).formatNumbers, numbers);
  }
}

// Registers write fewer format numbers to a pen drive than they tell over the line: only the first 14 of departments,
// for example. The others count as 0.
TEST(Format, OfAPenDriveIsTheRegistersWithFewerNumbers) {
  const std::pair<const Database&, int> numbersOnPenDrive[] = {
      {departments, 14},      {payments, 12}, {vatRates, 4}, {hourBands, 4},
      {merchandiseGroups, 4}, {discounts, 6}, {tickets, 9},  {promotions, 8}};
  RegisterDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  for (const auto& [database, written] : numbersOnPenDrive) {
    SCOPED_TRACE(database.dataFile.abbreviation);
    const Format ecr = probeRegister(desk.session(), database).format;
    const Format drive = formatFromFile(desk.session(), database);
    EXPECT_EQ(drive.name, ecr.name);
    EXPECT_EQ(drive.counts, ecr.counts);
    for (std::size_t index = 0; index < ecr.formatNumbers.size(); ++index) {
      const int place = database.formatTable.numbers[index].position;
      EXPECT_EQ(drive.formatNumbers[index], place <= written ? ecr.formatNumbers[index] : 0)
          << "format number " << place;
    }
  }
}

// Registers keep their totals in two sets. Of the totals' lengths, a pen drive may have only the first of each set.
TEST(Format, OfAPenDriveHasTheFirstLengthOfEachSetOfTotals) {
  RegisterDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  for (const Database* database :
       {&departments, &payments, &vatRates, &hourBands, &merchandiseGroups, &discounts, &tickets, &promotions}) {
    SCOPED_TRACE(database->dataFile.abbreviation);
    const std::vector<int> ecr = probeRegister(desk.session(), *database).format.lengthsOfTotals;
    const std::vector<int> drive = formatFromFile(desk.session(), *database).lengthsOfTotals;
    const std::size_t firstOfSecondSet = ecr.size() / 2;
    EXPECT_EQ(drive.front(), ecr.front());
    EXPECT_EQ(drive[firstOfSecondSet], ecr[firstOfSecondSet]);
  }
}

TEST(Format, OfInternalPlusIsMissingOnAPenDrive) {
  RegisterDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  EXPECT_FALSE(hasFormatFile(desk.session(), internalPlu));
}

std::vector<int> linesBetweenHeadings(const std::vector<FormatLine>& lines) {
  std::vector<int> counts{0};
  for (const FormatLine& line : lines) {
    if (line.kind == FormatLine::Kind::Heading)
      counts.push_back(0);
    else
      ++counts.back();
  }
  return counts;
}

// The list has a line for each number of the format: first the counts of the records, then the format numbers, such as
// the length of a description, then the lengths of the totals, under a heading for each set of totals. Payments and
// discounts have room for 20 and 12 types of records: they are listed with the number of types and the count of each
// type, and have a heading before the format numbers too. The caption of a type without a name is a dot.
TEST(Format, IsListedWithACaptionForEachNumberInEveryLanguage) {
  constexpr int lettersOfATotal = 2;  // "A:" is left of "Total A:" if a language lacks the word
  const struct {
    const Database& database;
    std::vector<int> lines;  // between the headings
  } pages[] = {
      {hourBands, {1 + 4, 4}},             // 1 count + 4 format numbers, 4 totals
      {vatRates, {2 + 6, 15, 15}},         // 2 counts + 6 format numbers, two sets of 15 totals
      {merchandiseGroups, {1 + 4, 3, 3}},  // 1 count + 4 format numbers, two sets of 3 totals
      {internalPlu, {1 + 12, 32}},         // 1 count + 12 format numbers, 32 totals
      {payments, {1 + 20, 12, 49, 49}},    // number of types + 20 counts, 12 format numbers, two sets of 49 totals
      {discounts, {1 + 12, 6, 8, 8}},      // number of types + 12 counts, 6 format numbers, two sets of 8 totals
  };
  for (const Language language : common::languages) {
    RegisterDesk desk("VELMORA 240", language);
    for (const auto& [database, lines] : pages) {
      SCOPED_TRACE(std::string(database.dataFile.abbreviation) + ' ' + common::languageCode(language).toStdString());
      const auto listed = linesOfFormat(desk.session().texts, database, probeRegister(desk.session(), database).format);
      EXPECT_EQ(linesBetweenHeadings(listed), lines);
      for (const FormatLine& line : listed) {
        const bool isTypeWithoutName = line.caption == u".";
        EXPECT_TRUE(isTypeWithoutName || line.caption.size() > lettersOfATotal)
            << "caption \"" << line.caption.toStdString() << '"';
      }
    }
  }
}

}  // namespace

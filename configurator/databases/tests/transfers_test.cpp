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
using configurator::testing::ProgressLines;
using configurator::testing::RegisterDesk;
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

int number(const Database& database) {
  return database.protocol.number;
}

// Gives the register every field that the database can have, and each text a value that its neighbours do not have.
void fillWithMarks(Register& ecr, const Database& database) {
  ecr.setRecords(number(internalPlus), 0, 20);
  for (int place = 1; place <= int(database.format.numbers.size()); ++place)
    if (ecr.format(number(database), place) == 0)
      ecr.setFormat(number(database), place, 2);
  int mark = 0;
  for (int type = 1; type <= std::max(database.format.mostTypes, 1); ++type) {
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
      .filter(QRegularExpression(QString("^%1 ").arg(database.names.file.abbreviation)))
      .join('\n')
      .toStdString();
}

TEST(Transfers, KeepEveryTextInItsPlaceAndGiveItBack) {
  for (const auto& [database, headerLength, recordLength, fields] : expected) {
    SCOPED_TRACE(database.names.file.abbreviation);
    RegisterDesk desk("VELMORA 4200I", Language::English);
    fillWithMarks(desk.ecr, database);
    ProgressLines progress;
    ASSERT_EQ(downloadDatabase(desk.session(), database, progress), Outcome::done());
    EXPECT_TRUE(isIntact(desk.session(), database.names.file));

    const RecordFile file = RecordFile::open(desk.file(database.names.file.abbreviation));
    const std::vector<Address> records = addresses(database, fileFormat(desk.session(), database));
    EXPECT_EQ(progress.last, int(records.size()) - (&database == &vatRates ? 1 : 0));
    ASSERT_EQ(file.size(), headerLength + recordLength * (1 + qsizetype(records.size())));
    for (std::size_t index = 0; index < records.size(); ++index) {
      const QStringList texts = desk.ecr.record(number(database), records[index].type, records[index].number);
      QByteArray record;
      for (const auto& [text, width] : fields)
        record += texts[text].toLatin1().leftJustified(width);
      const QByteArray stored = file.at(headerLength + recordLength * (1 + qsizetype(index)), recordLength).bytes();
      EXPECT_EQ(stored.toStdString(), record.leftJustified(recordLength).toStdString())
          << "a new field has its place and width in `expected`";
      if (stored != record.leftJustified(recordLength))
        break;  // the others would say the same
    }

    Register other("VELMORA 4200I");
    fillWithMarks(other, database);
    for (const Address address : records)  // as after the register was cleared, but for its own records
      if (address.number <= other.records(number(database), address.type) - database.format.ownRecords)
        other.setRecord(number(database), address.type, address.number,
                        QStringList(&database == &promotions ? 15 : int(database.fields.size()), ""));
    desk.link(other);
    ASSERT_EQ(uploadDatabase(desk.session(), database, progress), Outcome::done());
    EXPECT_EQ(progress.lines.join('\n').toStdString(), "");
    EXPECT_EQ(contents(other, database), contents(desk.ecr, database));

    QByteArray changed = file.content();
    changed[changed.size() - recordLength] = '!';
    platform::writeFile(desk.file(database.names.file.abbreviation), changed);
    EXPECT_FALSE(isIntact(desk.session(), database.names.file));
  }
}

TEST(Transfers, TellWhatTheFileIsMadeFor) {
  RegisterDesk desk;
  Session& session = desk.session();
  ProgressLines progress;
  ASSERT_EQ(downloadDatabase(session, departments, progress), Outcome::done());
  RecordFile file = RecordFile::open(desk.file("REP"));
  EXPECT_EQ(file.size(), 10400);  // 50 departments
  const QString today = QDate::currentDate().toString("ddMMyy");
  const Record header = file.record(1, 200);
  const QString expectedTexts = session.facts.linkedModel.leftJustified(16) + session.facts.identity.leftJustified(16) +
                                today + today + "0150 000" + desk.ecr.description(32).leftJustified(50);
  EXPECT_EQ(header.text(0, 102).toStdString(), expectedTexts.toStdString());
  int at = 102;
  for (const int place : {1, 3, 2, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 15, 16, 17, 18, 14})
    EXPECT_EQ(header.word(std::exchange(at, at + 2)), desk.ecr.format(32, place)) << place;
  EXPECT_EQ(file.at(200 + 188, 8).real(0), readValidity(desk.folder, 1).stamp);

  EXPECT_TRUE(isIntact(session, departments.names.file));
  Record changed = file.at(5000, 1);
  changed.setText(0, 1, changed.text(0, 1) == u"X" ? u"Y" : u"X");
  file.setAt(5000, changed);
  file.save();
  EXPECT_FALSE(isIntact(session, departments.names.file));

  ASSERT_EQ(downloadDatabase(session, payments, progress), Outcome::done());
  const Record types = RecordFile::open(desk.file("PAY")).record(1, 220);
  EXPECT_EQ(types.word(46), 8);
  EXPECT_EQ(types.word(48), 11);
  EXPECT_EQ(types.word(48 + 2 * 5), 10);
}

QByteArray words(std::vector<int> numbers, std::size_t count = 0) {
  numbers.resize(std::max(count, numbers.size()));
  QByteArray bytes;
  for (const int value : numbers)
    bytes.append(char(value & 0xff)).append(char(value >> 8));
  return bytes;
}

// Both sets of a simulated register's numbers about its totals.
QByteArray totals(std::size_t count) {
  std::vector<int> set{10, 6, 10, 6, 10, 6, 10, 6, 10, 6, 10, 6};
  set.resize(count);
  return words(set) + words(set);
}

TEST(Transfers, WriteTheFrontOfAFileByteForByte) {
  const auto name = [](const char* text) { return QByteArray(text).leftJustified(50); };
  const auto zeros = [](int count) { return QByteArray(count, '\0'); };
  const struct {
    const Database& database;
    int validityRecord, headerLength;
    QByteArray header;    // from the counts on
    QByteArray validity;  // up to the time stamp
  } fronts[] = {
      {merchandiseGroups, 7, 160, "20 000" + name("GRM 1.0") + words({0, 18, 4, 0}), totals(3) + zeros(56)},
      {discounts, 6, 200, words({4, 11, 11, 6, 6}, 13) + name("SCM 1.0") + words({2, 18, 8, 4, 0, 0}),
       totals(8) + QByteArray(48, ' ') + zeros(8)},
      {tickets, 12, 180, words({10, 0}) + name("TIK 1.0") + words({0, 18, 1, 6, 4, 16, 16, 0, 0}),
       totals(28) + zeros(56)},
      {internalPlus, 2, 200,
       "12  0000" + name("PIN 1.0") + words({2, 18, 4, 8, 26, 27, 25, 8, 8, 8, 1, 6, 34, 35, 36, 37, 33}),
       totals(32) + zeros(60)},
      {promotions, 10, 200,
       words({3, 0, 5, 4, 3}, 22) + name("PRM 1.0") + words({0, 18, 1, 1, 1, 8, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1}, 20),
       totals(10) + zeros(148)},
  };
  RegisterDesk desk("VELMORA 420");
  desk.ecr.setRecords(30, 0, 12);
  for (const int place : {5, 6, 7, 13, 14, 15, 16, 17})  // those that the file has in another order
    desk.ecr.setFormat(30, place, 20 + place);
  for (const auto& [database, validityRecord, headerLength, header, validity] : fronts) {
    SCOPED_TRACE(database.names.file.abbreviation);
    ProgressLines progress;
    ASSERT_EQ(downloadDatabase(desk.session(), database, progress), Outcome::done());
    const RecordFile file = RecordFile::open(desk.file(database.names.file.abbreviation));
    const QByteArray bytes = header.leftJustified(headerLength - 46) + validity;
    EXPECT_EQ(file.at(46, bytes.size()).bytes().toHex().toStdString(), bytes.toHex().toStdString())
        << "a new format number stands behind the others in `fronts`";
    EXPECT_EQ(file.at(46 + bytes.size(), 8).real(0), readValidity(desk.folder, validityRecord).stamp);
  }
}

std::string sent(const Register& ecr, std::size_t count) {
  QByteArrayList commands;
  for (const QByteArray& command : ecr.commands())
    if (!command.startsWith("#NDB") && std::size_t(commands.size()) < count)
      commands += command;
  return commands.join('|').toStdString();
}

TEST(Transfers, SpeakEachDatabasesOwnCommands) {
  RegisterDesk desk("QLP120FX");
  desk.session().facts.release = "R2.1.0I";
  desk.ecr.setRecords(30, 0, 2);
  desk.ecr.setFormat(30, 13, 21);  // too high for a width of the stock
  desk.ecr.setRecord(30, 0, 1,
                     {"Acqua", "0,50", "", "", "", "2", "", "", "1", "", "", "", "", "7", "3", "1", "0", "AB"});
  desk.ecr.setRecord(40, 1, 1, {"Tre", "", "", "", "1", "3", "2", "", "", "", "", "", "", "", "x", "zz"});
  const struct {
    const Database& database;
    std::size_t count;
    const char* download;
    const char* upload;
  } cases[] = {
      {tickets, 7, "$4100|$4102!1|$4102!2|$4102!5|$4102!3|$4102!4|$4113!0 !1!1!0",
       "$4120!0 !1+TICKET 5,29!1$5,29!1    "},
      {promotions, 7, "$4000|$4002!1|$4002!2|$4002!5|$4002!3|$4002!4|$4013!0!1!1!1!0",
       "$4020!0!1!1#Tre   !1!3!2       !x"},
      {internalPlus, 2, "$3002!2|$3013!0 !1!1 ", "$3020!0 !1%ACQUA$0,50   !2  !1     !3!1  "},
  };
  for (const auto& [database, count, download, upload] : cases) {
    ProgressLines progress;
    desk.ecr.forgetCommands();
    ASSERT_EQ(downloadDatabase(desk.session(), database, progress), Outcome::done());
    EXPECT_EQ(sent(desk.ecr, count), download);
    // As a load finds it: the first question is for what the clearing has left.
    desk.ecr.memory().database(number(database))->clear();
    desk.session().emptied.insert(database.names.file.abbreviation);
    desk.ecr.forgetCommands();
    ASSERT_EQ(uploadDatabase(desk.session(), database, progress), Outcome::done());
    EXPECT_EQ(sent(desk.ecr, 2), sent(desk.ecr, 1) + '|' + upload);
  }
}

// A register that confirms a clearing may have left a record all the same, and others that differ from it.
TEST(Transfers, PassOverNothingWhereTheFirstRecordIsNotEmpty) {
  RegisterDesk desk("VELMORA 420");
  for (const int record : {1, 2})
    desk.ecr.setRecord(37, 0, record, {"PANE"});
  ProgressLines progress;
  ASSERT_EQ(downloadDatabase(desk.session(), merchandiseGroups, progress), Outcome::done());
  desk.ecr.setRecord(37, 0, 2, {"LATTE"});
  desk.session().emptied.insert(merchandiseGroups.names.file.abbreviation);
  ASSERT_EQ(uploadDatabase(desk.session(), merchandiseGroups, progress), Outcome::done());
  EXPECT_EQ(desk.ecr.record(37, 0, 2).first(), "PANE");
}

TEST(Transfers, KeepTheOldFileWhenTheFormatIsNotTold) {
  RegisterDesk desk("VELMORA 420");
  const auto download = [&desk](const Database& database) {
    desk.suite.write(QString("Zizerivizozir/Clienti/NEGOZIO/Descr.") + database.names.file.abbreviation, "old");
    ProgressLines progress;
    const Outcome outcome = downloadDatabase(desk.session(), database, progress);
    EXPECT_EQ(platform::readFile(desk.file(database.names.file.abbreviation)) == "old", !outcome.hasMoved());
    return outcome;
  };
  const struct {
    const Database& database;
    const char* refused;
    Outcome outcome;
  } cases[] = {
      {tickets, "$4100", Outcome::absent()},         {tickets, "$4102!1", {Outcome::Kind::Refused, 5, 1}},
      {tickets, "$4102!2", Outcome::failed(5)},      {tickets, "$4102!3", {Outcome::Kind::Refused, 5, 1}},
      {tickets, "$4102!5", Outcome::failed(5)},      {promotions, "$4000", Outcome::absent()},
      {promotions, "$4002!2", Outcome::failed(5)},   {promotions, "$4002!5", Outcome::failed(5)},
      {internalPlus, "$3002!2", Outcome::failed(5)},
  };
  for (const auto& [database, refused, outcome] : cases) {
    desk.ecr.inject({Fault::Kind::Refuse, refused});
    EXPECT_EQ(download(database), outcome) << refused;
  }
  desk.ecr.setRecords(37, 0, 1000);  // more than the header can tell
  desk.ecr.setRecords(30, 0, 10000);
  EXPECT_EQ(download(merchandiseGroups), Outcome::failed(-2));
  EXPECT_EQ(download(internalPlus), Outcome::failed(-2));
  desk.ecr.setFormat(41, 2, 0);
  desk.ecr.setFormat(35, 2, 0);
  EXPECT_EQ(download(tickets), Outcome::absent());
  EXPECT_EQ(download(discounts), Outcome::absent());
}

TEST(Transfers, GoOnWhereTheRegisterRefusesAYoungerNumber) {
  Database groups = merchandiseGroups;
  groups.protocol.information->numbers = 3;
  RegisterDesk desk("VELMORA 420");
  desk.ecr.inject({Fault::Kind::Refuse, "$3702!2"});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), groups, progress), (Outcome{Outcome::Kind::Refused, 5, 1}));
  EXPECT_TRUE(platform::fileExists(desk.file("GRM")));
}

TEST(Transfers, NameARefusedPluOrPromotion) {
  RegisterDesk desk("VELMORA 420");
  desk.ecr.setRecords(30, 0, 3);
  ProgressLines progress;
  desk.ecr.inject({Fault::Kind::Refuse, "$3013!0 !2", 7});
  downloadDatabase(desk.session(), internalPlus, progress);
  desk.ecr.inject({Fault::Kind::Refuse, "$3020!0 !1", 5, 1});
  desk.ecr.inject({Fault::Kind::Refuse, "$3020!0 !3", 5, 2});
  uploadDatabase(desk.session(), internalPlus, progress);
  downloadDatabase(desk.session(), promotions, progress);
  desk.ecr.inject({Fault::Kind::Refuse, "$4020!0!3!2"});
  uploadDatabase(desk.session(), promotions, progress);
  EXPECT_EQ(progress.lines,
            QStringList({"    Errore : 7 in lettura record  2", "    5" + desk.text(words::recordNotWritten) + "3",
                         "    5" + desk.text(words::recordNotWritten) + " 3 , 2"}));
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains("(PIN) Secondo errore : 5 in scrittura record  3"));

  // All kinds of a file are sent, however many there are.
  RecordFile file = RecordFile::open(desk.file("PRM"));
  file.setAt(46, Record(words({6, 0, 5, 4, 2, 0, 0, 1})));
  file.save();
  uploadDatabase(desk.session(), promotions, progress);
  EXPECT_TRUE(desk.ecr.commands().back().startsWith("$4020!0!6!1"));
}

// No validity record, a text with a mark behind it, and the register's own state behind each record.
TEST(Transfers, ServeOtherShapesOfFile) {
  static constexpr Content marked{
      .coding = {.stored = [](const QString& text) { return text + '#'; },
                 .loaded = [](const QString& text) { return text.left(text.lastIndexOf(u'#')); }}};
  static constexpr Field fields[] = {{{}, {0, 24}, 2, {2}, marked}};
  static constexpr Field state[] = {{{}, {0, 14}, Field::NoColumn}};
  Database accounts = tickets;
  accounts.protocol.number = 39;
  accounts.format.totals = {};
  accounts.file.recordLength = 400;
  accounts.fields = fields;
  accounts.state = state;

  RegisterDesk desk("VELMORA 420");
  desk.ecr.setRecord(39, 0, 1, {"BAR  "});
  desk.ecr.inject({Fault::Kind::Refuse, "$3913!0 !2!4"});
  ProgressLines progress;
  downloadDatabase(desk.session(), accounts, progress);
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(words::recordNotRead) + " (R)  2"));
  const RecordFile file = RecordFile::open(desk.file("TIK"));
  EXPECT_EQ(file.size(), 400 * (1 + 2 * progress.last));
  EXPECT_EQ(file.record(2, 400).text(0, 8) + file.record(3, 400).text(0, 6), "BAR  #  12,50 ");
  desk.ecr.forgetCommands();
  uploadDatabase(desk.session(), accounts, progress);
  EXPECT_EQ(sent(desk.ecr, 2), "$3920!0 !1%BAR  |$3920!0 !2.SCUOLA MATERNA");
}

TEST(Transfers, StoreBlanksAsTheyAreAnsweredAndSendThoseBeforeATextOnly) {
  RegisterDesk desk;
  desk.ecr.setRecord(34, 1, 1, {"  RIDOTTA", "              4,50"});  // the rate has room for 16
  ProgressLines progress;
  ASSERT_EQ(downloadDatabase(desk.session(), vatRates, progress), Outcome::done());
  EXPECT_EQ(platform::readFile(desk.file("IVA")).mid(270, 46),
            QByteArray("  RIDOTTA").leftJustified(30) + QByteArray("4,50").leftJustified(16));
  ASSERT_EQ(uploadDatabase(desk.session(), vatRates, progress), Outcome::done());
  EXPECT_EQ(desk.ecr.record(34, 1, 1).first(2), QStringList({"  RIDOTTA", "4,50"}));
}

TEST(Transfers, KeepTheBlanksBeforeAText) {
  RegisterDesk desk("VELMORA 420");
  desk.ecr.setRecords(30, 0, 1);
  for (const Database* database : {&merchandiseGroups, &discounts, &tickets, &promotions, &internalPlus}) {
    desk.ecr.setRecord(number(*database), 1, 1, {"  UNO"});
    ProgressLines progress;
    ASSERT_EQ(downloadDatabase(desk.session(), *database, progress), Outcome::done());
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
    const char* refused;  // null: its descriptions have no length
    QString line;
    QString box{};
  } cases[] = {
      {tickets, "$4100", " *INF : " + absent + " (TIK) !"},
      {promotions, "$4000", " *INF :" + absent + " (PRM) "},
      {internalPlus, "$3002!2", " *INF :" + absent + " (PIN) "},
      {operators, "$3800", "", absent},
      {customerAccounts, "$3900", ""},
      {merchandiseGroups, nullptr, " *INF :" + unformatted + " (GRM)"},
      {discounts, nullptr, " *INF :" + unformatted + " (SCM)"},
      {tickets, nullptr, " *INF : " + unformatted + " (TIK) !"},
      {operators, nullptr, " *INF :" + unformatted + " (OPE) ", unformatted},
      {customerAccounts, nullptr, " *INF :" + unformatted + " (CCI) ", unformatted},
  };
  QString listed;
  QObject listener;
  QObject::connect(&desk.session().log, &Log::listed, &listener, [&listed](const QString& line) { listed = line; });
  for (const auto& [database, refused, line, box] : cases) {
    if (refused != nullptr)
      desk.ecr.inject({Fault::Kind::Refuse, refused});
    else
      desk.ecr.setFormat(number(database), 2, 0);
    if (!box.isEmpty())
      expectBox(box);
    listed.clear();
    ProgressLines progress;
    EXPECT_FALSE(downloadDatabase(desk.session(), database, progress).hasMoved());
    EXPECT_EQ(listed.right(line.isEmpty() ? listed.size() : line.size()).toStdString(), line.toStdString());
  }
}

TEST(Transfers, LeaveOutTheStockWhereTheRegisterKeepsNone) {
  RegisterDesk desk;
  desk.suite.write("Zizerivizozir/Clienti/NEGOZIO/Descr.RE1", "of another register");
  ProgressLines progress;
  ASSERT_EQ(downloadDatabase(desk.session(), departments, progress), Outcome::done());
  EXPECT_FALSE(platform::fileExists(desk.file("RE1")));
  const std::string before = contents(desk.ecr, departments);
  EXPECT_EQ(uploadDatabase(desk.session(), departments, progress), Outcome::done());
  EXPECT_EQ(contents(desk.ecr, departments), before);
}

QByteArray paymentRequest(int operation, int type, int record) {
  return devices::encodeCall(
      {"NDB", "Request", "33", QString::number(operation), QString::number(type), QString::number(record)});
}

TEST(Transfers, StoreARecordThatCannotBeReadAsBlank) {
  RegisterDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, "$3213!0 !2", 7});
  desk.ecr.inject({Fault::Kind::Silence, "$3213!0 !4"});
  desk.session().link().channel.setAnswerTimeout(300);
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), departments, progress), (Outcome{Outcome::Kind::Refused, 7, 1}));
  EXPECT_EQ(progress.lines, QStringList("    7" + desk.text(words::recordNotRead) + " 2"));
  const RecordFile file = RecordFile::open(desk.file("REP"));
  const auto description = [&file](int department) { return file.record(department + 2, 200).text(0, 30).trimmed(); };
  EXPECT_EQ(description(1), desk.ecr.record(32, 0, 1)[0]);
  EXPECT_EQ(file.record(4, 200).bytes(), QByteArray(199, ' ') + '?');  // the mark of what a load leaves alone
  EXPECT_EQ(description(3), desk.ecr.record(32, 0, 3)[0]);
  EXPECT_EQ(description(4), desk.ecr.record(32, 0, 4)[0]);  // asked again
  EXPECT_TRUE(isIntact(desk.session(), departments.names.file));

  progress.lines.clear();
  desk.ecr.inject({Fault::Kind::Refuse, paymentRequest(3313, 5, 1), 5});
  EXPECT_EQ(downloadDatabase(desk.session(), payments, progress), (Outcome{Outcome::Kind::Refused, 5, 1}));
  EXPECT_EQ(progress.lines, QStringList("     5" + desk.text(words::recordNotRead) + " 5 -  1"));
}

TEST(Transfers, BreakOffWhenTheRegisterFallsSilent) {
  RegisterDesk desk;
  ProgressLines progress;
  ASSERT_EQ(downloadDatabase(desk.session(), departments, progress), Outcome::done());
  const QByteArray before = platform::readFile(desk.file("REP"));
  desk.session().link().channel.setAnswerTimeout(100);
  desk.session().link().databases.setTimeout(100);
  for (const char* const command : {"$3213!0 !4", ""}) {
    desk.ecr.inject({Fault::Kind::Silence, command, 0, -1});
    EXPECT_EQ(downloadDatabase(desk.session(), departments, progress), Outcome::brokenOff(998)) << command;
    desk.ecr.clearFaults();
  }
  EXPECT_EQ(platform::readFile(desk.file("REP")), before);
  desk.ecr.inject({Fault::Kind::Silence, "$3220", 0, -1});
  EXPECT_EQ(uploadDatabase(desk.session(), departments, progress), Outcome::brokenOff(998));
}

TEST(Transfers, KeepTheOldFileUntilTheNewOneIsComplete) {
  RegisterDesk desk;
  ProgressLines progress;
  ASSERT_EQ(downloadDatabase(desk.session(), hourBands, progress), Outcome::done());
  const QByteArray before = platform::readFile(desk.file("ORA"));
  desk.ecr.setRecord(36, 0, 1, {"ALTRO"});

  desk.ecr.setFormat(36, 2, 0);
  EXPECT_EQ(downloadDatabase(desk.session(), hourBands, progress), Outcome::absent());
  desk.ecr.setFormat(36, 2, 18);
  EXPECT_EQ(progress.lines, QStringList());

  desk.session().configurationFolder += "/NESSUNA";
  EXPECT_EQ(downloadDatabase(desk.session(), hourBands, progress), Outcome::brokenOff());
  EXPECT_EQ(uploadDatabase(desk.session(), hourBands, progress), Outcome::brokenOff());
  EXPECT_EQ(progress.lines.filter(QRegularExpression(R"(errore  \d+ \(ORA\)$)")).size(), 2);
  EXPECT_EQ(downloadDatabase(desk.session(), vatRates, progress), Outcome::brokenOff());
  const QByteArray trace = desk.suite.read("Zizerivizozir/Trace.txt");
  EXPECT_TRUE(trace.contains(" in routine TRANSFDAECR_ORA (R_DBOrari).")) << trace.toStdString();
  EXPECT_TRUE(trace.contains(" in routine TRANSFERDAECR_IVA (R_DBIVA).")) << trace.toStdString();
  desk.session().configurationFolder = desk.folder;

  for (const QByteArray& call :
       {devices::encodeCall({"NDB", "Info"}), devices::encodeCall({"NDB", "Request", "36", "3613", "0", "3"})}) {
    desk.link(desk.ecr);
    desk.ecr.inject({Fault::Kind::DropLine, call});
    desk.session().isTransferring = true;
    expectBox(desk.text(words::registerOffLine));
    EXPECT_THROW(downloadDatabase(desk.session(), hourBands, progress), platform::ProgramEnded);
  }
  EXPECT_EQ(platform::readFile(desk.file("ORA")), before);
}

TEST(Transfers, NameWhatTheRegisterDidNotTake) {
  RegisterDesk desk;
  ProgressLines progress;
  for (const Database* database : {&departments, &payments})
    ASSERT_EQ(downloadDatabase(desk.session(), *database, progress), Outcome::done());

  desk.ecr.forgetCommands();
  desk.ecr.inject({Fault::Kind::Refuse, "$3220!0 !2", 5, 1});
  desk.ecr.inject({Fault::Kind::Refuse, "$3220!0 !3", 5, 2});
  EXPECT_EQ(uploadDatabase(desk.session(), departments, progress), (Outcome{Outcome::Kind::Refused, 5, 1}));
  EXPECT_EQ(desk.ecr.commands().size(), 52u);  // both were sent twice
  EXPECT_EQ(progress.lines, QStringList("    5" + desk.text(words::recordNotWritten) + " 3"));
  const QByteArray trace = desk.suite.read("Zizerivizozir/Trace.txt");
  for (const auto& [line, times] : {std::pair("(REP) Errore: 5 in scrittura record  2", 1),
                                    {"(REP) Errore: 5 in scrittura record  3", 2},
                                    {"(REP) Secondo errore : 5 in scrittura record  3", 1}})
    EXPECT_EQ(trace.count(line), times) << line;

  // Not every register has more than six currencies.
  progress.lines.clear();
  desk.ecr.inject({Fault::Kind::Refuse, paymentRequest(3320, 1, 7), 5});
  desk.ecr.inject({Fault::Kind::Refuse, paymentRequest(3320, 2, 1), 5});
  EXPECT_EQ(uploadDatabase(desk.session(), payments, progress), (Outcome{Outcome::Kind::Refused, 5, 1}));
  EXPECT_EQ(progress.lines, QStringList("     5" + desk.text(words::recordNotWritten) + " 2, 1"));
  desk.ecr.inject({Fault::Kind::DropLine, paymentRequest(3320, 1, 8)});
  desk.session().isTransferring = true;
  expectBox(desk.text(words::registerOffLine));
  EXPECT_THROW(uploadDatabase(desk.session(), payments, progress), platform::ProgramEnded);
}

TEST(Transfers, SendNothingOfADamagedFile) {
  RegisterDesk desk;
  ProgressLines progress;
  ASSERT_EQ(downloadDatabase(desk.session(), hourBands, progress), Outcome::done());
  const QByteArray whole = platform::readFile(desk.file("ORA"));
  desk.ecr.forgetCommands();
  for (const QByteArray& damaged : {whole.chopped(1), QByteArray(whole).replace(46, 3, "   ")}) {
    platform::writeFile(desk.file("ORA"), damaged);
    EXPECT_EQ(uploadDatabase(desk.session(), hourBands, progress), Outcome::failed());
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
  RegisterDesk desk;
  ProgressLines progress;
  for (const Database* database : {&departments, &payments, &vatRates, &hourBands})
    ASSERT_EQ(downloadDatabase(desk.session(), *database, progress), Outcome::done());
  for (const auto& one : cases) {
    Register other("VELMORA 240");
    one.change(other);
    desk.link(other);
    EXPECT_EQ(desk.misfit(one.database), one.result)
        << one.database.names.file.abbreviation << " case " << &one - cases;
    EXPECT_EQ(formatForLoad(desk.session(), one.database).has_value(), one.result != NotChecked);
  }
}

TEST(FormatCheck, ComparesGroupsDiscountsTicketsPlusAndPromotions) {
  const struct {
    const Database& database;
    void (*change)(Register&);
    int result;
    int formsInFile = 0;  // 0: as they were read
  } cases[] = {
      {merchandiseGroups, [](Register& ecr) { ecr.setRecords(37, 0, 21), ecr.setFormat(37, 3, 1); }, 0},
      {merchandiseGroups, [](Register& ecr) { ecr.setRecords(37, 0, 19); }, 1},
      {discounts, [](Register&) {}, 0},
      {discounts, [](Register&) {}, 1, 3},
      {discounts, [](Register& ecr) { ecr.setRecords(35, 2, 6); }, 11},
      {discounts, [](Register& ecr) { ecr.setRecords(35, 1, 2); }, 0, 2},
      {discounts, [](Register& ecr) { ecr.setFormat(35, 4, 3), ecr.setFormat(35, 3, 7); }, 4, 2},
      {discounts, [](Register& ecr) { ecr.setFormat(35, 3, 7); }, 5, 2},
      {tickets, [](Register& ecr) { ecr.setRecords(41, 0, 9), ecr.setFormat(41, 4, 5); }, 1},
      {tickets, [](Register& ecr) { ecr.setFormat(41, 4, 5); }, 2},
      {internalPlus, [](Register& ecr) { ecr.setRecords(30, 0, 9); }, 1},
      {internalPlus, [](Register& ecr) { ecr.setFormat(30, 9, 7), ecr.setFormat(30, 10, 7); }, 5},
      {internalPlus, [](Register& ecr) { ecr.setFormat(30, 10, 7); }, 6},
      {internalPlus, [](Register& ecr) { ecr.setFormat(30, 4, 7); }, 7},
      {promotions, [](Register&) {}, 1, 2},
      {promotions, [](Register& ecr) { ecr.setRecords(40, 1, 5); }, 2},
      {promotions, [](Register& ecr) { ecr.setFormat(40, 6, 7); }, 11},
      {promotions, [](Register& ecr) { ecr.setFormat(40, 8, 0); }, 13},
      {promotions, [](Register& ecr) { ecr.setFormat(40, 9, 0); }, 0},
  };
  RegisterDesk desk("VELMORA 360");
  desk.ecr.setRecords(30, 0, 10);
  ProgressLines progress;
  for (const Database* database : {&merchandiseGroups, &discounts, &tickets, &internalPlus, &promotions})
    ASSERT_EQ(downloadDatabase(desk.session(), *database, progress), Outcome::done());
  for (const auto& one : cases) {
    Register other("VELMORA 360");
    one.change(other);
    desk.link(other);
    Record header = readHeader(desk.session(), one.database);
    if (one.formsInFile != 0)
      header.setWord(46, qint16(one.formsInFile));
    EXPECT_EQ(desk.misfit(one.database, header), one.result) << "case " << &one - cases;
  }
}

// Some registers have descriptions of no length and the database all the same.
TEST(Format, MayHaveNoLength) {
  RegisterDesk desk("VTAP");
  desk.ecr.setFormat(34, 2, 0);
  desk.ecr.setFormat(36, 2, 0);
  EXPECT_TRUE(formatForLoad(desk.session(), vatRates));
  EXPECT_FALSE(formatForLoad(desk.session(), hourBands));
}

TEST(Format, LacksWhatIsYoungerThanItsFile) {
  RegisterDesk desk("VELMORA 420");
  ProgressLines progress;
  for (const auto& [database, numbersAt] :
       std::initializer_list<std::pair<const Database&, int>>{{merchandiseGroups, 102}, {internalPlus, 104}}) {
    ASSERT_EQ(downloadDatabase(desk.session(), database, progress), Outcome::done());
    std::vector<int> numbers = fileFormat(desk.session(), database).numbers;
    RecordFile file = RecordFile::open(desk.file(database.names.file.abbreviation));
    file.setAt(numbersAt + 2 * (std::ssize(numbers) - 1), Record(QByteArray("  ")));
    file.save();
    numbers.back() = 0;
    EXPECT_EQ(fileFormat(desk.session(), database).numbers, numbers);
  }
}

TEST(Format, IsTheSameOnAPenDrive) {
  RegisterDesk desk("VELMORA 4200");
  Session& session = desk.session();
  session.workFolder = desk.ecr.writePenDrive(desk.suite.suite());
  session.workplace = Workplace::PenDrive;
  EXPECT_FALSE(hasFormatFile(session, internalPlus));
  const std::pair<const Database&, int> written[] = {{departments, 14}, {payments, 12},         {vatRates, 4},
                                                     {hourBands, 4},    {merchandiseGroups, 4}, {discounts, 6},
                                                     {tickets, 9},      {promotions, 8}};
  for (const auto& [database, numbers] : written) {
    SCOPED_TRACE(database.names.file.abbreviation);
    const Format ecr = probeRegister(session, database).format;
    const Format drive = fileFormat(session, database);
    EXPECT_EQ(drive.description, ecr.description);
    EXPECT_EQ(drive.counts, ecr.counts);
    EXPECT_EQ(drive.totals[0], ecr.totals[0]);
    EXPECT_EQ(drive.totals[ecr.totals.size() / 2], ecr.totals[ecr.totals.size() / 2]);
    for (std::size_t index = 0; index < ecr.numbers.size(); ++index)
      EXPECT_EQ(drive.numbers[index], database.format.numbers[index].place <= numbers ? ecr.numbers[index] : 0);
  }
}

// Texts come from the program's own tables in every language, and each number has its caption.
TEST(Format, IsListedInEveryLanguage) {
  const struct {
    const Database& database;
    int headings;
    int further;  // lines, besides one for each format number
  } pages[] = {{hourBands, 1, 5},         {vatRates, 2, 32},  {payments, 3, 119},
               {merchandiseGroups, 2, 7}, {discounts, 3, 29}, {internalPlus, 1, 28}};
  for (const Language language : common::languages) {
    RegisterDesk desk("VELMORA 240", language);
    for (const auto& [database, headings, further] : pages) {
      SCOPED_TRACE(database.names.file.abbreviation);
      const auto lines = formatLines(desk.session().texts, database, probeRegister(desk.session(), database).format);
      for (const FormatLine& one : lines)
        EXPECT_TRUE(one.caption.size() > 2 || one.caption == u".") << "line " << &one - lines.data();
      EXPECT_EQ(std::ranges::count(lines, FormatLine::Kind::Heading, &FormatLine::kind), headings);
      EXPECT_EQ(std::ssize(lines), headings + std::ssize(database.format.numbers) + further);
    }
  }
}

}  // namespace

#include "simulator/register.h"

#include <QElapsedTimer>
#include <QSignalSpy>

#include "common/models.h"
#include "common/sampleshop.h"
#include "devices/calls.h"
#include "devices/controls.h"
#include "platform/numbers.h"
#include "platform/testing/testing.h"
#include "simulator/memory/database.h"
#include "simulator/tests/databases.h"

namespace {

using common::Command;
using common::Trait;
using devices::Answer;
using devices::Channel;
using devices::Database;
using devices::ParameterControl;
using simulator::Register;
using namespace simulator::databases;

constexpr int shortTime = 60;

// Result codes.
constexpr int done = 0;
constexpr int missing = 3;
constexpr int refused = 5;
constexpr int codeExists = 54;
constexpr int codeMissing = 55;
constexpr int memoryFull = 56;

// Commands as they stand on the line, where each field has a character for its length in front.
constexpr auto askRelease = "$1002!8";
constexpr auto askSalesCountry = "$1302!6";
constexpr auto askHeaderLines = "$1302!7";
constexpr auto switchLinkOn = "#550!1";
constexpr auto probeDepartments = "$3200";
constexpr auto startFormatting = "$1092!0!3";  // with what was chosen; empties the databases
constexpr auto restoreFormats = "$1092!0!4";

constexpr int firstHeaderLine = 82;  // among the text parameters

// Where a database tells its sizes. Number n of its format stands in word n + 1 of its information record and in field
// n + 3 of the answer about its format.
struct Place {
  Database database;
  int lengthNumber;       // of the format: how long the descriptions are
  std::size_t countWord;  // of the information record: how many records there are; 0: not told
  int formatItem;         // of the formats that can be chosen; 0: none
  int itemField;          // of the answer about that item: the length of the descriptions, then the least one
};
constexpr Place places[] = {{Database::REP, 3, 108, 1, 14}, {Database::PIN, 3, 78, 2, 14},
                            {Database::PAY, 3, 113, 3, 6},  {Database::SCM, 2, 25, 6, 22},
                            {Database::GRM, 2, 12, 7, 10},  {Database::IVA, 2, 39, 8, 6},
                            {Database::ORA, 2, 14, 0, 0},   {Database::PEX, 3, 0, 0, 0}};

// How a command names a record.
struct RecordName {
  int database;
  const char* type;
  int number;
};
constexpr auto noType = "";

// The command that writes a record, whose texts are given as "PASTA;12.50".
QByteArray writing(const RecordName& record, const QString& texts) {
  const QStringList name{QString::number(record.database) + "20", "0", record.type, QString::number(record.number)};
  return devices::encodeCall(name + texts.split(u';'));
}

// "1092;0;4" is the command of these fields.
QByteArray commandOf(const QString& fields) {
  return devices::encodeCall(fields.split(u';'));
}

QStringList fieldsOf(const Answer& answer, int first, int count) {
  QStringList texts;
  for (int field = first; field < first + count; ++field)
    texts += answer[field];
  return texts;
}

// A register and the programs' end of a line to it.
struct Link {
  explicit Link(const QString& model) : machine(model) {
    channel.setCommPort(20);
    channel.setSettings(QStringLiteral("127.0.0.1,%1").arg(machine.listen()));
    channel.open();
    databases.open(channel);
    application.open(channel);
  }
  int code(const QByteArray& command) { return channel.exchange(command, devices::Repeat::OnlyIfBusy).code(); }
  QStringList read(const RecordName& record) {
    const QString command = QString::number(record.database) + "13";
    constexpr int firstText = 7;
    return fieldsOf(
        channel.exchange(devices::encodeCall({command, "0", record.type, QString::number(record.number), "1", "0"})),
        firstText, 25);
  }
  devices::DatabaseInfo info(Database database) {
    devices::DatabaseInfo words;
    databases.readInfo(database, words);
    return words;
  }
  int count(Database database) {
    return info(database).word(std::ranges::find(places, database, &Place::database)->countWord);
  }
  bool has(Database database) { return code(Command(QString::number(int(database)) + "00")) == done; }
  Answer askFormat(Database database) {
    constexpr int formatNumbers = 2;
    return channel.exchange(Command(QString::number(int(database)) + "02").add(formatNumbers));
  }
  // The sizes that can be chosen for a database, each with its limits.
  Answer askChoices(int formatItem) { return channel.exchange(Command("1092").add(0).add(1).add(formatItem)); }

  Register machine;
  Channel channel;
  devices::DatabaseControl databases;
  ParameterControl application;
};

class EveryModel : public testing::TestWithParam<common::RegisterModel> {
 protected:
  bool answers(const QByteArray& command) { return link.code(command) == done; }
  QString flag(int identifier) {
    QString value;
    EXPECT_EQ(link.application.readFlag(identifier, value), done);
    return value;
  }
  QString number(int identifier) {
    QString value;
    EXPECT_EQ(link.application.readNumber(identifier, value), done);
    return value;
  }

  const common::RegisterModel& model = GetParam();
  Link link{model.name};
};

INSTANTIATE_TEST_SUITE_P(Models, EveryModel, testing::ValuesIn(common::configurableModels()),
                         [](const auto& each) { return QString(each.param.name).remove(u' ').toStdString(); });

TEST(RegisterTest, GreetsAndTellsWhetherItsExternalLinkWasOnAlready) {
  for (const common::RegisterModel& model : common::configurableModels()) {
    if (!model.has(Trait::ExternalLink))
      continue;
    SCOPED_TRACE(model.name);
    Link link(model.name);
    link.channel.close();
    link.channel.open();
    constexpr auto greeting = "#100";
    EXPECT_TRUE(link.channel.waitForMessage(greeting, 1000));
    const auto wasOn = [&link] { return link.channel.exchange(switchLinkOn).fields.integer(2) == 1; };
    EXPECT_FALSE(wasOn());
    EXPECT_TRUE(wasOn());
  }
}

TEST_P(EveryModel, OpensItsDevicesAndTellsWhatItIs) {
  devices::ReaderControl reader;
  devices::IdentityControl identification;
  devices::KeyLockControl lock;
  devices::KeyboardControl keyboard;
  for (devices::DeviceControl* device :
       std::initializer_list<devices::DeviceControl*>{&reader, &identification, &lock, &keyboard})
    EXPECT_EQ(device->open(link.channel), done);
  QString text;
  EXPECT_EQ(identification.readModelName(text), done);
  EXPECT_EQ(text, model.board.name);
  EXPECT_EQ(identification.readIdentity(text), done);
  EXPECT_GE(platform::leadingNumber(text.mid(1)), 1.0) << "a letter and a version";
  EXPECT_EQ(identification.readManagementRelease(text), done);
  EXPECT_GE(platform::leadingNumber(text), 1.3) << "the configurator refuses older ones";
}

TEST_P(EveryModel, IsReadyForWorkWhenNew) {
  QString first, second, state;
  EXPECT_EQ(link.application.readStatus(first, second, state), done);
  EXPECT_EQ(state, "1111111111111") << "no report is pending";
  constexpr int training = 133;
  EXPECT_EQ(flag(training), "0");
}

TEST_P(EveryModel, SpeaksTheLanguageOfWhereItIsSold) {
  const bool isAbroad = model.has(Trait::International);
  EXPECT_EQ(link.channel.exchange(askSalesCountry)[3] == "ITALIA", !isAbroad);
  constexpr int language = 10161;
  EXPECT_EQ(number(language), isAbroad ? "0" : "1");
}

TEST_P(EveryModel, HasTheShopsTaxNumberInTheLastLineOfItsHeader) {
  const int lines = model.has(Trait::Touch) ? 15 : 7;
  EXPECT_EQ(link.channel.exchange(askHeaderLines)[3], QString::number(lines));
  const int lastLine = firstHeaderLine + lines - 1;
  QString taxNumber;
  EXPECT_EQ(link.application.readValue(ParameterControl::Kind::Text, lastLine, taxNumber), done);
  const common::SampleShop& shop = model.has(Trait::International) ? common::sampleShopAbroad : common::sampleShop;
  EXPECT_EQ(taxNumber, shop.taxNumber);
}

TEST_P(EveryModel, HasTheDatabasesOfItsTraits) {
  constexpr auto askDepartmentFormat = "$1092!0!1!1";
  EXPECT_EQ(answers(askDepartmentFormat), model.has(Trait::FormatQuery));
  constexpr auto countDepartments = "$3202!5";
  EXPECT_GE(link.channel.exchange(countDepartments).fields.integer(3), 12);
  EXPECT_EQ(link.count(Database::IVA), 9) << "VAT rates";
  EXPECT_GT(link.count(Database::PIN), 0) << "internal PLUs";
  EXPECT_GT(link.count(Database::PAY), 0) << "payments";
  EXPECT_GT(link.count(Database::SCM), 0) << "discounts";
  EXPECT_EQ(link.count(Database::GRM) > 0, model.has(Trait::MerchandiseGroups));

  constexpr auto probeOperators = "$3800", probeAccounts = "$3900", probeTickets = "$4100";
  constexpr auto countPromotions = "$4002!5", countTickets = "$4102!5";
  EXPECT_EQ(answers(probeOperators), model.has(Trait::Operators));
  for (const char* command : {probeAccounts, countPromotions, probeTickets})
    EXPECT_EQ(answers(command), model.has(Trait::CustomerDatabases)) << command;
  EXPECT_EQ(link.channel.exchange(countTickets).fields.integer(3) > 0, model.has(Trait::CustomerDatabases));
}

TEST_P(EveryModel, KnowsTheCommandsThatProgramsBeginAndEndWith) {
  constexpr auto askIdentity = "#002!7", askVariant = "$1302\"18", endGreeting = "$1302\"23";
  constexpr auto traceOn = "(TRACE_ON", traceOff = ")TRACE_OFF";
  constexpr auto tellVatRates = "$1356!3!4!5\"10\"22!0!0!0!0", endWork = "$1387", endWorkInTheOtherWay = "$1093";
  for (const char* command :
       {askIdentity, askVariant, endGreeting, traceOn, traceOff, tellVatRates, endWork, endWorkInTheOtherWay})
    EXPECT_TRUE(answers(command)) << command;
  EXPECT_EQ(answers(askRelease), model.has(Trait::ReportsRelease)) << "only some models know this question";
}

TEST_P(EveryModel, SaysWhetherItWantsToBeToldThatTheWorkIsOver) {
  constexpr int wantsToBeTold = 128, inWhichWay = 362;
  EXPECT_EQ(flag(wantsToBeTold) == "1", model.has(Trait::ClosingStep));
  EXPECT_EQ(number(inWhichWay), "0") << "the usual one";
}

// A database tells the numbers of its format in its information record and in the answer about its format. The length
// of its descriptions also stands among the sizes that can be chosen.
TEST_P(EveryModel, TellsTheSameFormatInEveryWay) {
  constexpr int length = 17;
  for (const Place& place : places) {
    if (!link.has(place.database))
      continue;
    const int database = static_cast<int>(place.database);
    SCOPED_TRACE(database);
    link.machine.setFormat(database, place.lengthNumber, length);

    const devices::DatabaseInfo information = link.info(place.database);
    const auto inInformation = [&](int number) { return information.word(static_cast<std::size_t>(number) + 1); };
    const Answer format = link.askFormat(place.database);
    const auto inFormat = [&](int number) { return format.fields.integer(number + 3); };
    EXPECT_EQ(inInformation(place.lengthNumber), length);
    for (int number = 1; number <= 4; ++number)
      EXPECT_EQ(inFormat(number), inInformation(number)) << "format number " << number;
    if (place.countWord > 0) {
      EXPECT_EQ(information.word(place.countWord), link.machine.recordCount(database, 1)) << "how many records";
    }

    if (place.formatItem > 0 && model.has(Trait::FormatQuery)) {
      const Answer choices = link.askChoices(place.formatItem);
      EXPECT_EQ(choices.fields.integer(place.itemField), length);
      EXPECT_EQ(choices[place.itemField + 1], "0") << "the least length that can be chosen";
    }
  }
}

// Each database is asked for the part of its information that has the counts.
TEST(RegisterTest, TellsHowManyRecordsThereAre) {
  const std::pair<int, const char*> counts[] = {{departments, "$3202!5"},      {operators, "$3802!5"},
                                                {customerAccounts, "$3902!6"}, {tickets, "$4102!5"},
                                                {accessKeys, "$4302!5"},       {touchKeys, "$4402!5"}};
  Link link("VELMORA 4200");
  for (const auto& [database, command] : counts) {
    link.machine.setRecordCount(database, 1, 33);
    EXPECT_EQ(link.channel.exchange(command).fields.integer(3), 33) << command;
  }
}

// The answer has how many types there are, then how many promotions each of them has. New registers have 5 of the first
// type and 3 of the third.
TEST(RegisterTest, TellsHowManyPromotionsOfEachTypeThereAre) {
  constexpr auto countPromotions = "$4002!5";
  constexpr int secondType = 2;
  Link link("VELMORA 4200");
  link.machine.setRecordCount(promotions, secondType, 33);
  const Answer counts = link.channel.exchange(countPromotions);
  EXPECT_EQ(counts[3], "3") << "types";
  EXPECT_EQ(fieldsOf(counts, 4, 4), QStringList({"5", "33", "3", "0"})) << "there is no fourth type";
}

// A department has a VAT rate and a merchandise group; a PLU has a department.
TEST_P(EveryModel, LeavesTheFactoryWithLinksThatLeadSomewhere) {
  struct LinkField {
    int database, field, target;
  };
  constexpr LinkField links[] = {{departments, 5, vatRates},
                                 {departments, 6, vatRates},
                                 {departments, 7, merchandiseGroups},
                                 {internalPlus, 5, departments},
                                 {barCodePlus, 6, departments}};
  for (const auto& [database, field, target] : links) {
    for (int record = 1; record <= link.machine.recordCount(database, 1); ++record) {
      const QStringList texts = link.machine.record(database, 1, record);
      EXPECT_LE(texts[field].toInt(), link.machine.recordCount(target, 1)) << texts.join(u';').toStdString();
    }
  }
}

TEST(RegisterTest, StoresWhatIsSentAndKeepsWhatIsNot) {
  const struct {
    RecordName record;
    const char* sent;
    const char* stored;  // the beginning of the record
  } cases[] = {
      // An empty field leaves what was there, a blank one clears it.
      {{departments, noType, 1}, "PASTA;12.50", "PASTA;12,50;0,00;0,00;0,00;3;"},
      {{departments, noType, 1}, ";;;;9,90", "PASTA;12,50;0,00;0,00;9,90;3;"},
      {{departments, noType, 1}, " ; ", ";0,00;0,00;0,00;9,90;3;"},
      {{internalPlus, noType, 7}, "ACQUA;0,50", "ACQUA;0,50;"},
      {{payments, "4", 2}, "2;5;BANCOMAT", "2;5;BANCOMAT;"},
      {{vatRates, "1", 5}, "RIDOTTA;5,50;1", "RIDOTTA;5,50;1;"},
      {{discounts, "2", 3}, "SERALE;7,5;1", "SERALE;7,5;1;"},
      {{hourBands, noType, 2}, "PRANZO", "PRANZO;0;"},
      {{merchandiseGroups, noType, 9}, "GELATI;3", "GELATI;3;"},
      {{operators, noType, 3}, "ANNA;1234;3;1", "ANNA;1234;3;1;"},
      {{customerAccounts, noType, 4}, "BIANCHI;VIA PO 3;;100", "BIANCHI;VIA PO 3;;100;1;"},
      {{promotions, "2", 3}, "2X1;;;;1;2;1", "2X1;;;;1;2;1;"},
      {{tickets, noType, 5}, "BUONO;2;5,29;5", "BUONO;2;5,29;5;"},
      {{accessKeys, noType, 9}, "0;1;PANE", "0;1;PANE;"},
      {{touchKeys, noType, 9}, "8;AF_ResoBtn;RESO", "8;AF_ResoBtn;RESO;"},
  };
  Link link("VELMORA 4200");
  for (const auto& [record, sent, stored] : cases) {
    EXPECT_EQ(link.code(writing(record, sent)), done) << sent;
    EXPECT_EQ(link.read(record).join(u';').first(qstrlen(stored)), stored) << sent;
  }
}

TEST(RegisterTest, KeepsNothingOfARecordThatDoesNotFit) {
  constexpr RecordName second{departments, noType, 2};
  const struct {
    const char* fault;
    RecordName record;
    const char* sent;
    const char* kept;
  } cases[] = {
      {"no price", second, "NUOVO;1x2", "BEVANDE;0,00;"},
      {"two decimal signs", second, "NUOVO;1,2,3", "BEVANDE;0,00;"},
      {"a price too long", second, "NUOVO;123456789", "BEVANDE;0,00;"},
      {"flags of more than 16 bits", second, "NUOVO;;;;;;;;65536", "BEVANDE;0,00;"},
      {"a description too long", second, "UNA DESCRIZIONE TROPPO LUNGA", "BEVANDE;0,00;"},
      {"no such record", {departments, noType, 251}, "NUOVO", ";"},
      {"no such type", {payments, "9", 1}, "2;5;NUOVO", ";"},
  };
  Link link("VELMORA 4200");
  for (const auto& [fault, record, sent, kept] : cases) {
    EXPECT_EQ(link.code(writing(record, sent)), refused) << fault;
    EXPECT_EQ(link.read(record).join(u';').first(qstrlen(kept)), kept) << fault;
  }
}

// A configuration without stock quantities leaves their field out, and the links behind it move up.
TEST(RegisterTest, TakesDepartmentsWithAndWithoutTheirStock) {
  constexpr RecordName first{departments, noType, 1};
  constexpr int stockNumber = 14, digits = 6;
  Link link("VELMORA 4200");
  link.machine.setFormat(departments, stockNumber, digits);
  const QString beforeTheStock = "A;1;2;3;4;1;0;2;3;99;0;1;1;5";
  const auto lastFields = [&] { return link.read(first).mid(13, 6).join(u';'); };
  EXPECT_EQ(link.code(writing(first, beforeTheStock + ";250;1;2;2;3")), done);
  EXPECT_EQ(lastFields(), "5;250;1;2;2;3");
  EXPECT_EQ(link.code(writing(first, beforeTheStock + ";3;4;4;1")), done);
  EXPECT_EQ(lastFields(), "5;250;3;4;4;1") << "the stock of 250 stays";
}

TEST(RegisterTest, DatabaseTransferWorksOnTheSameRecords) {
  constexpr int writeRate = 3420, readRate = 3413;
  constexpr int type = 1, second = 2;
  Link link("VELMORA 240");
  const devices::DatabaseRequest write{writeRate, type, second, {"ALIQUOTA 6%", "6,00"}, 0, 0};
  EXPECT_EQ(link.databases.request(Database::IVA, write), done);
  EXPECT_EQ(link.read({vatRates, "1", second}).first(3), QStringList({"ALIQUOTA 6%", "6,00", "1"}));

  devices::DatabaseRequest read{readRate, type, second, {"ignored"}};
  EXPECT_EQ(link.databases.request(Database::IVA, read), done);
  EXPECT_EQ(link.databases.lastRecordRead(Database::IVA), QStringList({"ALIQUOTA 6%", "6,00", "1", "", ""}));
  for (const int outside : {0, 10}) {
    read.record = outside;
    EXPECT_EQ(link.databases.request(Database::IVA, read), refused) << outside;
  }
}

TEST(RegisterTest, DatabaseTransferKnowsOnlyTheOlderFieldsOfADepartment) {
  constexpr int readDepartment = 3213;
  constexpr int olderFields = 14;  // of 19
  Link link("VELMORA 240");
  EXPECT_EQ(link.databases.request(Database::REP, {.operation = readDepartment, .record = 1}), done);
  EXPECT_EQ(link.databases.lastRecordRead(Database::REP).size(), olderFields);
}

TEST(RegisterTest, DatabaseTransferClearsADatabasePartByPart) {
  Link link("VELMORA 240");
  for (const int part : {1, 2, 3, 4})
    EXPECT_EQ(link.databases.clear(Database::IVA, part), done);
  EXPECT_EQ(link.machine.record(vatRates, 1, 1), QStringList({"", "0,00", "0", "", ""}));
}

// The command that chooses sizes of a database, each by its number and the value.
QByteArray choosing(int item, const std::vector<std::pair<int, int>>& sizes) {
  constexpr int end = 99;
  Command command = Command("1092").add(0).add(2).add(item);
  for (const auto& [number, value] : sizes)
    command.add(number).add(value);
  return command.add(end).add(0);
}

// The sizes of the departments: how many there are, how many prices each has, how long their descriptions are.
constexpr int departmentSizes = 1;
constexpr int recordCount = 1, descriptionLength = 3;

TEST(RegisterTest, FormatsItsDatabasesAnew) {
  constexpr auto askFormat = "$1092!0!1!1";
  Link link("VELMORA 420");
  // The number of each size, its value, the least and the greatest.
  EXPECT_EQ(fieldsOf(link.channel.exchange(askFormat), 5, 12).join(u' '), "1 50 1 250 2 4 1 4 3 18 0 24");
  EXPECT_EQ(link.code(choosing(departmentSizes, {{recordCount, 20}, {descriptionLength, 24}})), done);
  EXPECT_EQ(link.machine.recordCount(departments, 0), 50) << "not yet";
  EXPECT_EQ(link.code(startFormatting), done);
  EXPECT_EQ(link.machine.recordCount(departments, 0), 20);
  EXPECT_EQ(link.info(Database::REP).word(4), 24) << "the length of their descriptions";
  EXPECT_EQ(link.machine.record(departments, 0, 1).first(), "");
  EXPECT_EQ(link.machine.recordCount(barCodePlus, 1), 3) << "bar-code PLUs are formatted by themselves";
  EXPECT_EQ(link.code(restoreFormats), done);
  EXPECT_EQ(link.machine.recordCount(departments, 0), 50);
}

TEST(RegisterTest, RefusesFormatsThatItCannotHave) {
  Link link("VELMORA 420");
  EXPECT_NE(link.code(choosing(departmentSizes, {{recordCount, 251}})), done) << "there are 250 at most";
  EXPECT_NE(link.code(choosing(departmentSizes, {{9, 1}})), done) << "they have no ninth size";
  constexpr auto askThirteenthDatabase = "$1092!0!1\"13";
  EXPECT_NE(link.code(askThirteenthDatabase), done) << "there are twelve";
}

// The sizes that can be chosen are numbered by their turn. One with a single choice counts too: left out, it would give
// its number to the next size.
TEST(RegisterTest, TellsASizeThatLeavesOnlyOneChoice) {
  using simulator::FormatNumber;
  constexpr FormatNumber notToBeChosen{.value = 2};
  constexpr FormatNumber withOneChoice{.value = 1, .minimum = 1, .maximum = 1};
  constexpr FormatNumber withManyChoices{.value = 18, .minimum = 0, .maximum = 24};
  const simulator::Database database(
      {.database = departments, .name = "REP", .format = {notToBeChosen, withOneChoice, withManyChoices}});
  EXPECT_EQ(database.dimensions().size(), 2) << "the last two";
}

// The bar-code PLUs are found by a kind of code and the code itself.
class BarCodePlus : public testing::Test {
 protected:
  // "1:8000000000040:RISO" for each: the kind of its code, the code and the description.
  QStringList allPlus() {
    const QByteArray beforeTheFirst = commandOf("3113;0;1;             ;1;1");
    const QByteArray next = "$3113";
    QStringList plus;
    EXPECT_EQ(link.code(beforeTheFirst), codeMissing);
    for (Answer answer = link.channel.exchange(next); answer.done(); answer = link.channel.exchange(next))
      plus += answer[3] + ":" + answer[4] + ":" + answer[7];
    return plus;
  }

  Link link{"VELMORA 240"};
  const QString insert = "3112;0;";
  static constexpr int ean13 = 1, code39 = 6;  // kinds of code
};

TEST_F(BarCodePlus, AreInsertedChangedOrBoth) {
  const QString change = "3120;0;", insertOrChange = "3119;0;";
  const auto plu = [](int kindOfCode, const char* code) { return QStringLiteral("%1;%2;").arg(kindOfCode).arg(code); };
  const QString rice = plu(ean13, "8000000000040"), flour = plu(ean13, "8000000000057"), salt = plu(code39, "ABC");
  const std::pair<QString, int> cases[] = {
      {insert + rice + "RISO;2,10", done},
      {insert + rice + "RISO", codeExists},
      {change + rice + ";2,30", done},
      {change + flour + "FARINA", codeMissing},
      {insertOrChange + salt + "SALE;0,40", done},
      {insertOrChange + salt + ";0,45", done},
  };
  EXPECT_EQ(allPlus().size(), 4) << "those of a new register";
  for (const auto& [command, code] : cases)
    EXPECT_EQ(link.code(commandOf(command)), code) << command.toStdString();

  EXPECT_EQ(allPlus().size(), 4 + 2);
  EXPECT_EQ(allPlus().last(), "6:ABC:SALE");
  const int lastEan13 = link.machine.recordCount(barCodePlus, ean13);
  EXPECT_EQ(link.machine.record(barCodePlus, ean13, lastEan13).first(3),
            QStringList({"8000000000040", "RISO", "2,30"}));
  EXPECT_EQ(link.machine.record(barCodePlus, code39, 1).first(3), QStringList({"ABC", "SALE", "0,45"}));
}

TEST_F(BarCodePlus, AreReadAndDeletedByTheDatabaseTransfer) {
  constexpr int readPlu = 3113, deletePlu = 3116;
  ASSERT_EQ(link.code(commandOf(insert + "1;8000000000040;RISO;2,30")), done);
  devices::DatabaseRequest request{.operation = readPlu, .type = ean13, .texts = {"8000000000040"}, .reserved = 1};
  EXPECT_EQ(link.databases.request(Database::PEX, request), done);
  EXPECT_EQ(link.databases.lastRecordRead(Database::PEX).first(2), QStringList({"RISO", "2,30"}));
  request.operation = deletePlu;
  EXPECT_EQ(link.databases.request(Database::PEX, request), done);
  EXPECT_EQ(link.databases.request(Database::PEX, request), codeMissing);
}

// Their format is sent in parts and takes effect with the last one. The first part has a name and 17 numbers: the
// decimals of a price, how many price lists there are, and others. A number that is left empty is 0.
TEST_F(BarCodePlus, AreFormattedByTheLastPartOfTheirFormat) {
  const auto firstFormatPart = [](const char* name, int priceLists) {
    return commandOf(QStringLiteral("3104;0;1;%1;2;%2;20;8;1;;1;8;8;8;;6;6;1;1;1;1").arg(name).arg(priceLists));
  };
  const QByteArray lastPart = commandOf("3104;0;4");
  constexpr auto askFormat = "$3102!2", askFreeBytes = "$3102!7";
  const auto freeBytes = [this] { return link.channel.exchange(askFreeBytes).fields.integer(4); };
  const int freeBefore = freeBytes();
  EXPECT_EQ(link.code(firstFormatPart("Prova", 3)), done);
  EXPECT_EQ(link.code(firstFormatPart("Troppi", 5)), refused) << "the register has four price lists";
  EXPECT_FALSE(allPlus().isEmpty()) << "nothing is formatted yet";

  EXPECT_EQ(link.code(lastPart), done);
  EXPECT_TRUE(allPlus().isEmpty());
  EXPECT_GT(freeBytes(), freeBefore);
  QString name;
  EXPECT_EQ(link.databases.readDescription(Database::PEX, name), done);
  EXPECT_EQ(name, "Prova");
  EXPECT_EQ(fieldsOf(link.channel.exchange(askFormat), 4, 17).join(u' '), "2 3 20 8 1 0 1 8 8 8 0 6 6 1 1 1 1");
}

TEST_F(BarCodePlus, AreRefusedWhenTheMemoryIsFull) {
  const auto room = static_cast<int>(allPlus().size()) + 1;
  link.machine.setRecordCount(barCodePlus, ean13, room);
  EXPECT_EQ(link.code(commandOf(insert + "1;8000000000040;RISO")), done);
  EXPECT_EQ(link.code(commandOf(insert + "1;8000000000057;FARINA")), memoryFull);
}

TEST(RegisterTest, ParametersKeepToTheirLimits) {
  using Kind = ParameterControl::Kind;
  struct Parameter {
    Kind kind;
    int identifier;
  };
  constexpr Parameter flag{Kind::Flag, 56}, upToThree{Kind::Number, 540}, headerLine{Kind::Text, firstHeaderLine};
  constexpr Parameter dayAndMonth{Kind::Date, 1}, upToSixDigits{Kind::Register, 2}, unknown{Kind::Number, 9999};
  const struct {
    Parameter parameter;
    const char* sent;
    int code;
    const char* kept;
  } cases[] = {
      {flag, "1", done, "1"},
      {flag, "2", refused, "1"},
      {upToThree, "2", done, "2"},
      {upToThree, "99", refused, "2"},
      {upToThree, "x", refused, "2"},
      {headerLine, "DA PINO", done, "DA PINO"},
      {headerLine, "", done, ""},
      {headerLine, "123456789012345678901234567890", refused, ""},
      {dayAndMonth, "24122026", done, "2412"},
      {dayAndMonth, "24", refused, "2412"},
      {upToSixDigits, "118", done, "118"},
      {upToSixDigits, "1234567", refused, "118"},
      {unknown, "1", missing, ""},
  };
  Link link("VELMORA 240");
  for (const auto& [parameter, sent, code, kept] : cases) {
    const auto& [kind, identifier] = parameter;
    QString value;
    EXPECT_EQ(link.application.sendValue(kind, identifier, sent), code) << identifier << ": " << sent;
    link.application.readValue(kind, identifier, value);
    EXPECT_EQ(value, kept) << identifier << ": " << sent;
  }
  QString lowest, highest;
  EXPECT_EQ(link.application.queryLimits(upToThree.kind, upToThree.identifier, lowest, highest), done);
  EXPECT_EQ(lowest, "0");
  EXPECT_EQ(highest, "3");
}

TEST(RegisterTest, LacksTheParametersOfOtherModels) {
  constexpr int functionLevels = 10171;
  Link link("VELMORA 240");
  EXPECT_EQ(link.application.probe(ParameterControl::Kind::Number, functionLevels), missing);
}

// Keys are read and written by layer, first key and number of keys.
class Keys : public testing::Test {
 protected:
  Link link{"QLP120FX"};
  QByteArray keys;
};

TEST_F(Keys, StandInThreeBlocks) {
  EXPECT_EQ(link.application.checkKeyBlockExists(3), done);
  EXPECT_NE(link.application.checkKeyBlockExists(4), done);
}

TEST_F(Keys, OfTheNumberPadCannotBeChanged) {
  constexpr int layer = 1, firstKey = 221, count = 24;
  EXPECT_EQ(link.application.readEnabledKeys(layer, firstKey, count, keys), done);
  EXPECT_EQ(keys, "111100010001000101111111") << "0 for each digit";
}

TEST_F(Keys, HaveAFunctionOfFourCharactersEach) {
  constexpr int layer = 2, firstKey = 281;
  EXPECT_EQ(link.application.sendKeys(layer, firstKey, 2, "0C070071"), done);
  EXPECT_EQ(link.application.readKeyFunctions(layer, firstKey, 30, keys), done);
  EXPECT_EQ(keys.first(8), "0C070071");
  EXPECT_EQ(keys.size(), 30 * 4);
}

TEST_F(Keys, AreNotWrittenPastTheEndOfTheirBlock) {
  constexpr int layer = 1, firstKey = 240, count = 24;  // the block ends with key 244
  EXPECT_NE(link.application.sendKeys(layer, firstKey, count, QByteArray(count * 4, '0')), done);
}

TEST_F(Keys, HaveAPermissionLevelEach) {
  constexpr int writeLevels = 5, readLevels = 6;  // operations of command 1091
  constexpr int layer = 1, firstKey = 1, count = 105;
  const auto levelCommand = [](int operation) {
    return Command("1091").add(operation).add(layer).add(firstKey).add(count);
  };
  const QString levels(count, u'1');  // a digit for each key
  EXPECT_EQ(link.code(levelCommand(writeLevels).add(levels)), done);
  constexpr int levelField = 6;  // of the answer
  EXPECT_EQ(link.channel.exchange(levelCommand(readLevels))[levelField], levels);
}

// What a configuration carries from one register to another must be all that tells them apart.
TEST(RegisterTest, HoldsTheSameOnceEverythingIsCopied) {
  Link from("VELMORA 420"), to("VELMORA 420");
  from.machine.setRecord(departments, 0, 7, {"GASTRONOMIA", "3,20"});
  from.machine.setParameter("text", firstHeaderLine, "DA PINO");
  EXPECT_EQ(to.code(startFormatting), done);
  EXPECT_NE(from.machine.dump(), to.machine.dump());

  struct Part {
    int database, types, fields;
  };
  for (const Part& part : {Part{internalPlus, 1, 18},
                           {departments, 1, 19},
                           {payments, 8, 12},
                           {vatRates, 1, 5},
                           {discounts, 4, 5},
                           {hourBands, 1, 3},
                           {merchandiseGroups, 1, 3},
                           {operators, 1, 8},
                           {customerAccounts, 1, 14},
                           {promotions, 3, 15},
                           {tickets, 1, 8}}) {
    for (int type = 1; type <= part.types; ++type) {
      const QByteArray typeField = QByteArray::number(type);
      for (int number = 1; number <= from.machine.recordCount(part.database, type); ++number) {
        const RecordName record{part.database, typeField.constData(), number};
        EXPECT_EQ(to.code(writing(record, from.read(record).first(part.fields).join(u';'))), done);
      }
    }
  }
  EXPECT_EQ(to.application.sendValue(ParameterControl::Kind::Text, firstHeaderLine, "DA PINO"), done);
  EXPECT_EQ(from.machine.dump(), to.machine.dump());
}

// What a test asks of a register by inject().
class Faults : public testing::Test {
 protected:
  using Kind = Register::Fault::Kind;

  Link link{"VELMORA 4200"};
  const QByteArray write = writing({departments, noType, 1}, "PASTA");
};

TEST_F(Faults, RefuseACommandAsOftenAsWanted) {
  link.machine.forgetCommands();
  link.machine.inject({.kind = Kind::Refuse, .command = write, .value = 7, .times = 2});
  EXPECT_EQ(link.code(probeDepartments), done) << "another command";
  EXPECT_EQ(link.code(write), 7);
  EXPECT_EQ(link.code(write), 7);
  EXPECT_EQ(link.machine.record(departments, 0, 1).first(), "ALIMENTARI");
  EXPECT_EQ(link.code(write), done);
  EXPECT_EQ(link.machine.commands(), std::vector<QByteArray>({probeDepartments, write, write, write}));
}

TEST_F(Faults, MakeTheRegisterBusyWhenItsStateIsAskedFor) {
  QString first, second, state;
  link.machine.inject({.kind = Kind::Refuse, .command = "#APP", .value = Answer::Busy});
  EXPECT_EQ(link.application.readStatus(first, second, state), Answer::Busy);
}

TEST_F(Faults, SilenceTheRegisterOnceOrUntilTheyAreCleared) {
  const auto codeWithin = [this](int time) {
    return link.channel.exchange(probeDepartments, time, devices::Repeat::OnlyIfBusy).code();
  };
  link.machine.inject({.kind = Kind::Silence, .command = {}});
  EXPECT_EQ(codeWithin(shortTime), Answer::TimedOut);
  EXPECT_EQ(codeWithin(Channel::UsualTimeout), done) << "the silence was for one command";

  constexpr int always = -1;
  link.machine.inject({.kind = Kind::Silence, .command = {}, .times = always});
  EXPECT_EQ(codeWithin(shortTime), Answer::TimedOut);
  EXPECT_EQ(codeWithin(shortTime), Answer::TimedOut);
  link.machine.clearFaults();
  EXPECT_EQ(codeWithin(Channel::UsualTimeout), done);
}

// The late answer arrives just before that to the next command, and must not be taken for it.
TEST_F(Faults, HoldAnAnswerBackUntilTheNextOne) {
  constexpr auto headerLines = "15";  // of this model
  link.machine.inject({.kind = Kind::LateAnswer, .command = askRelease});
  EXPECT_EQ(link.channel.exchange(askRelease, shortTime, devices::Repeat::OnlyIfBusy).code(), Answer::TimedOut);
  EXPECT_EQ(link.channel.exchange(askHeaderLines)[3], headerLines);
}

TEST_F(Faults, DelayAnAnswer) {
  link.machine.inject({.kind = Kind::Delay, .command = probeDepartments, .value = 2 * shortTime});
  QElapsedTimer clock;
  clock.start();
  EXPECT_EQ(link.channel.exchange(probeDepartments).code(), done);
  EXPECT_GT(clock.elapsed(), shortTime);
}

TEST_F(Faults, DropTheLine) {
  link.machine.inject({.kind = Kind::DropLine, .command = write});
  EXPECT_EQ(link.code(write), Answer::LinkLost);
}

constexpr int keyOff = 99;

TEST(RegisterTest, DevicesReportUnasked) {
  Link link("VELMORA 240");
  devices::ReaderControl reader;
  devices::KeyboardControl keyboard;
  devices::KeyLockControl lock;
  for (devices::DeviceControl* device : std::initializer_list<devices::DeviceControl*>{&reader, &keyboard, &lock})
    device->open(link.channel);
  const QSignalSpy codes(&reader, &devices::ReaderControl::codeRead);
  const QSignalSpy typed(&keyboard, &devices::KeyboardControl::received);
  const QSignalSpy turns(&lock, &devices::KeyLockControl::turned);
  link.machine.scan("d8000000000019");
  link.machine.type("42");
  link.machine.turnKey(keyOff);
  ASSERT_TRUE(platform::testing::waitFor([&] { return turns.size() == 1; }));
  EXPECT_EQ(codes.value(0).value(0), "d8000000000019");
  EXPECT_EQ(typed.value(0).value(0), "42");
  EXPECT_EQ(turns.value(0).value(0), keyOff);
}

TEST(RegisterTest, TouchModelsTellTheTurnOfTheirKeyByAMessage) {
  Link link("VTAP");
  const QSignalSpy messages(&link.channel, &Channel::messageReceived);
  link.machine.turnKey(keyOff);
  ASSERT_TRUE(platform::testing::waitFor([&] { return messages.size() == 1; }));
  EXPECT_EQ(messages.value(0).value(0), Command("514").add(keyOff).bytes());
}

}  // namespace

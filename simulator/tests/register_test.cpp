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
constexpr auto formatDatabases = "$1092!0!3";  // in the sizes that were chosen
constexpr auto restoreFactoryFormat = "$1092!0!4";

constexpr int firstHeaderLine = 82;  // among the text parameters

constexpr int firstType = 1;  // of records; stands for all of them where they have no types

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

// A register and the programs' end of a line to it.
struct Link {
  explicit Link(const QString& model) : machine(model) {
    channel.setPortNumber(20);
    channel.setConnectionString(QStringLiteral("127.0.0.1,%1").arg(machine.listen()));
    channel.open();
    databases.open(channel);
    application.open(channel);
  }
  int code(const QByteArray& command) { return channel.exchange(command, devices::Retry::OnlyIfBusy).code(); }
  // What the register answers to a question, without the question's own fields, which the answer repeats. Empty if the
  // register refuses.
  QStringList ask(const QByteArray& question) {
    constexpr int resultCode = 1;  // which stands before them
    return devices::decodeCall(channel.exchange(question).text).mid(devices::decodeCall(question).size() + resultCode);
  }
  QStringList read(const RecordName& record) {
    const QString command = QString::number(record.database) + "13";
    return ask(devices::encodeCall({command, "0", record.type, QString::number(record.number), "1", "0"}));
  }
  bool has(int database) { return code(Command(QString::number(database) + "00")) == done; }

  // A database's information record, and the format in it.
  devices::DatabaseInfo info(int database) {
    devices::DatabaseInfo words;
    databases.readInfo(static_cast<Database>(database), words);
    return words;
  }
  QStringList formatInInformation(int database) {
    constexpr std::size_t firstWord = 2, fewestNumbers = 4;  // a database's format has at least so many
    const devices::DatabaseInfo words = info(database);
    QStringList numbers;
    for (std::size_t word = firstWord; word < firstWord + fewestNumbers; ++word)
      numbers += QString::number(words.word(word));
    return numbers;
  }

  // The numbers of a database's format, and how many records it has. If its records have types, the counts begin with
  // the number of types.
  QStringList askFormat(int database) {
    constexpr int formatPart = 2;
    return ask(Command(QString::number(database) + "02").add(formatPart)).mid(1);  // a 0 stands in front
  }
  QStringList askRecordCounts(int database) {
    const int lastPart = database == customerAccounts ? 6 : 5;  // of what the register tells about the database
    return ask(Command(QString::number(database) + "02").add(lastPart));
  }
  // The sizes that a program can choose for a database. "3: 18 (0 to 24)" is the third: it is 18, and may be 0 to 24.
  QStringList askSizes(int formatItem) {
    const QStringList numbers = ask(Command("1092").add(0).add(1).add(formatItem));
    QStringList sizes;
    for (qsizetype at = 0; at + 3 < numbers.size(); at += 4)
      sizes += QStringLiteral("%1: %2 (%3 to %4)").arg(numbers[at], numbers[at + 1], numbers[at + 2], numbers[at + 3]);
    return sizes;
  }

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

// A model with the trait ExternalLink greets a program that connects, which then has to switch the external link on.
// The answer to that command tells whether the link was on before.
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
    constexpr int stateBefore = 2;  // the field of the answer
    const auto switchOnAndTellWhetherItWasOn = [&link] {
      return link.channel.exchange(switchLinkOn)[stateBefore] == "1";
    };
    EXPECT_FALSE(switchOnAndTellWhetherItWasOn());
    EXPECT_TRUE(switchOnAndTellWhetherItWasOn());
  }
}

TEST_P(EveryModel, OpensItsDevices) {
  devices::ReaderControl reader;
  devices::IdentityControl identification;
  devices::KeyLockControl lock;
  devices::KeyboardControl keyboard;
  const std::pair<const char*, devices::DeviceControl*> all[] = {
      {"reader", &reader}, {"identification", &identification}, {"key lock", &lock}, {"keyboard", &keyboard}};
  for (const auto& [name, device] : all)
    EXPECT_EQ(device->open(link.channel), done) << name;
}

// A register reports the name of its board, not the one under which the model is sold.
TEST_P(EveryModel, TellsWhatItIs) {
  devices::IdentityControl identification;
  ASSERT_EQ(identification.open(link.channel), done);
  QString text;
  EXPECT_EQ(identification.readModelName(text), done);
  EXPECT_EQ(text, model.board.name);
  EXPECT_EQ(identification.readFirmwareVersion(text), done);
  EXPECT_GE(platform::leadingNumber(text.mid(1)), 1.0) << "a letter and a version";
  EXPECT_EQ(identification.readManagementRelease(text), done);
  EXPECT_GE(platform::leadingNumber(text), 1.3) << "the configurator refuses older ones";
}

TEST_P(EveryModel, IsReadyForWorkWhenNew) {
  QString first, second, state;
  EXPECT_EQ(link.application.readRegisterStatus(first, second, state), done);
  EXPECT_EQ(state, "1111111111111") << "no report is pending";
  constexpr int training = 133;
  EXPECT_EQ(flag(training), "0");
}

TEST_P(EveryModel, SpeaksTheLanguageOfWhereItIsSold) {
  const bool isAbroad = model.has(Trait::International);
  const QStringList country = link.ask(askSalesCountry), italy{"ITALIA"};
  if (isAbroad)
    EXPECT_NE(country, italy);
  else
    EXPECT_EQ(country, italy);
  constexpr int language = 10161;  // the number parameter that has it
  constexpr auto english = "0", italian = "1";
  EXPECT_EQ(number(language), isAbroad ? english : italian);
}

// The header of a receipt has 15 lines on touch models and 7 on others. They are text parameters with successive
// numbers. A new register has a sample shop in its header.
TEST_P(EveryModel, HasTheShopsTaxNumberInTheLastLineOfItsHeader) {
  const int lines = model.has(Trait::Touch) ? 15 : 7;
  EXPECT_EQ(link.ask(askHeaderLines), QStringList(QString::number(lines)));
  const int lastLine = firstHeaderLine + lines - 1;
  QString taxNumber;
  EXPECT_EQ(link.application.readValue(ParameterControl::Kind::Text, lastLine, taxNumber), done);
  const common::SampleShop& shop = model.has(Trait::International) ? common::sampleShopAbroad : common::sampleShop;
  EXPECT_EQ(taxNumber, shop.taxNumber);
}

// Every model has departments, VAT rates, internal PLUs, payments and discounts. Its traits tell which others it has.
TEST_P(EveryModel, HasTheDatabasesOfItsTraits) {
  constexpr int fewestDepartments = 12, ratesOfEveryModel = 9;
  const auto askCount = [this](int database) { return link.askRecordCounts(database).value(0).toInt(); };
  EXPECT_GE(askCount(departments), fewestDepartments);
  EXPECT_EQ(askCount(vatRates), ratesOfEveryModel);
  for (const int database : {internalPlu, payments, discounts})
    EXPECT_GT(askCount(database), 0) << "database " << database;
  EXPECT_EQ(askCount(merchandiseGroups) > 0, model.has(Trait::MerchandiseGroups));

  EXPECT_EQ(link.has(operators), model.has(Trait::Operators));
  for (const int database : {customerAccounts, promotions, tickets}) {
    EXPECT_EQ(link.has(database), model.has(Trait::CustomerDatabases)) << "database " << database;
    EXPECT_EQ(askCount(database) > 0, model.has(Trait::CustomerDatabases)) << "database " << database;
  }
}

// Each command is written as it stands on the line, under a name that tells what it is for.
TEST_P(EveryModel, KnowsTheCommandsThatProgramsBeginAndEndWith) {
  constexpr auto askIdentity = "#002!7", askVariant = "$1302\"18", endGreeting = "$1302\"23";
  constexpr auto traceOn = "(TRACE_ON", traceOff = ")TRACE_OFF";
  constexpr auto tellVatRates = "$1356!3!4!5\"10\"22!0!0!0!0", endWork = "$1387", endWorkInTheOtherWay = "$1093";
  for (const char* command :
       {askIdentity, askVariant, endGreeting, traceOn, traceOff, tellVatRates, endWork, endWorkInTheOtherWay})
    EXPECT_TRUE(answers(command)) << command;
}

// Only models with the trait ReportsRelease tell the release of their firmware.
TEST_P(EveryModel, KnowsTheQuestionForItsReleaseOnlyWithThatTrait) {
  EXPECT_EQ(answers(askRelease), model.has(Trait::ReportsRelease));
}

// A model with the trait EndOfWorkStep wants a command from the program once the work on it is over. Flag 128 tells so,
// and number 362 tells which command: 0 stands for 1387, the usual one, other numbers stand for 1093.
TEST_P(EveryModel, SaysWhetherItWantsToBeToldThatTheWorkIsOver) {
  constexpr int wantsToBeTold = 128, byWhichCommand = 362;
  constexpr auto by1387 = "0";
  EXPECT_EQ(flag(wantsToBeTold) == "1", model.has(Trait::EndOfWorkStep));
  EXPECT_EQ(number(byWhichCommand), by1387);
}

// A database tells the numbers of its format in its information record, and when it is asked for its format. One of
// them is the length of its descriptions, which is changed here and must be new in both.
TEST_P(EveryModel, TellsTheSameFormatInBothWays) {
  constexpr struct {
    int database, numberOfLength;  // the second or the third number of the format
  } formats[] = {{departments, 3}, {internalPlu, 3}, {payments, 3},          {discounts, 2},
                 {vatRates, 2},    {hourBands, 2},   {merchandiseGroups, 2}, {barCodePlu, 3}};
  constexpr int newLength = 17;
  for (const auto& [database, numberOfLength] : formats) {
    if (!link.has(database))
      continue;
    SCOPED_TRACE("database " + std::to_string(database));
    link.machine.setFormatNumberAt(database, numberOfLength, newLength);
    const QStringList numbers = link.formatInInformation(database);
    EXPECT_EQ(numbers[numberOfLength - 1], QString::number(newLength));
    EXPECT_EQ(link.askFormat(database).mid(0, numbers.size()), numbers);
  }
}

// The information record of a database is a row of numbers. At which place it has the number of records depends on the
// database. Payments and discounts are of several types, and only the records of the first type are counted there.
TEST_P(EveryModel, TellsInTheInformationAboutADatabaseHowManyRecordsItHas) {
  constexpr struct {
    int database;
    std::size_t placeOfCount;
  } records[] = {{departments, 108}, {internalPlu, 78}, {payments, 113},        {discounts, 25},
                 {vatRates, 39},     {hourBands, 14},   {merchandiseGroups, 12}};
  for (const auto& [database, placeOfCount] : records) {
    if (link.has(database)) {
      EXPECT_EQ(link.info(database).word(placeOfCount), link.machine.recordCount(database, firstType))
          << "database " << database;
    }
  }
}

// On models with the trait FormatQuery, programs can choose sizes of a database, such as the length of its
// descriptions. These models tell each size with its limits: "3: 17 (0 to 24)" is the third size, which is 17 and may
// be 0 to 24.
TEST_P(EveryModel, TellsHowLongDescriptionsMayBeWhereThatCanBeChosen) {
  constexpr struct {
    int database;
    int formatItem;        // the number of the database in the question for its sizes
    int lengthAmongSizes;  // which of its sizes is the length of descriptions
    int lengthInFormat;    // which number of its whole format is that length
  } lengths[] = {{departments, 1, 3, 3}, {internalPlu, 2, 3, 3}, {payments, 3, 1, 3},
                 {discounts, 6, 5, 2},   {vatRates, 8, 1, 2},    {merchandiseGroups, 7, 2, 2}};
  for (const auto& [database, formatItem, lengthAmongSizes, lengthInFormat] : lengths) {
    if (!link.has(database))
      continue;
    link.machine.setFormatNumberAt(database, lengthInFormat, 17);
    const QString length = QStringLiteral("%1: 17 (0 to 24)").arg(lengthAmongSizes), nothing;
    EXPECT_EQ(link.askSizes(formatItem).value(lengthAmongSizes - 1), model.has(Trait::FormatQuery) ? length : nothing)
        << "database " << database;
  }
}

TEST(RegisterTest, TellsHowManyRecordsThereAre) {
  constexpr int newCount = 33;
  Link link("VELMORA 4200");
  for (const int database : {departments, operators, customerAccounts, tickets, accessKeys, touchKeys}) {
    link.machine.setRecordCount(database, firstType, newCount);
    EXPECT_EQ(link.askRecordCounts(database).value(0), QString::number(newCount)) << "database " << database;
  }
}

// The answer has how many types there are, then how many promotions each of them has. New registers have 5 of the first
// type and 3 of the third.
TEST(RegisterTest, TellsHowManyPromotionsOfEachTypeThereAre) {
  constexpr int secondType = 2;
  Link link("VELMORA 4200");
  link.machine.setRecordCount(promotions, secondType, 33);
  const QStringList counts = link.askRecordCounts(promotions);
  EXPECT_EQ(counts.value(0), "3") << "types";
  EXPECT_EQ(counts.mid(1, 4), QStringList({"5", "33", "3", "0"})) << "there is no fourth type";
}

// A department has the numbers of its VAT rates and of its merchandise group, a PLU that of its department. A new
// register must have all records with these numbers.
TEST_P(EveryModel, LeavesTheFactoryWithLinksThatLeadSomewhere) {
  constexpr struct {
    const char* what;
    int database, field, target;
  } links[] = {
      {"VAT rate of a department", departments, 5, vatRates},
      {"VAT rate of a department's services", departments, 6, vatRates},
      {"merchandise group of a department", departments, 7, merchandiseGroups},
      {"department of an internal PLU", internalPlu, 5, departments},
      {"department of a bar-code PLU", barCodePlu, 6, departments},
  };
  for (const auto& [what, database, field, target] : links) {
    SCOPED_TRACE(what);
    for (int record = 1; record <= link.machine.recordCount(database, firstType); ++record) {
      const QStringList texts = link.machine.record(database, firstType, record);
      EXPECT_LE(texts[field].toInt(), link.machine.recordCount(target, firstType)) << texts.join(u';').toStdString();
    }
  }
}

// An empty field leaves what was there, a blank one clears it. The fields here are a department's name, its four prices
// and its VAT rate.
TEST(RegisterTest, KeepsAFieldThatIsSentEmptyAndClearsABlankOne) {
  constexpr RecordName first{departments, noType, 1};
  const QStringList before{"PANE", "1,10", "2,20", "3,30", "4,40", "3"};
  const struct {
    const char* sent;
    const char* stored;
  } cases[] = {
      {"PASTA;12.50", "PASTA;12,50;2,20;3,30;4,40;3"},
      {";;;;9,90", "PANE;1,10;2,20;3,30;9,90;3"},
      {" ; ", ";0,00;2,20;3,30;4,40;3"},
  };
  Link link("VELMORA 4200");
  for (const auto& [sent, stored] : cases) {
    link.machine.setRecord(departments, firstType, 1, before);
    EXPECT_EQ(link.code(writing(first, sent)), done) << sent;
    EXPECT_EQ(link.read(first).first(before.size()).join(u';'), stored) << sent;
  }
}

// A command may send only the first fields of a record.
TEST(RegisterTest, StoresWhatIsSentAndKeepsWhatIsNot) {
  const struct {
    RecordName record;
    const char* sent;
  } cases[] = {
      {{internalPlu, noType, 7}, "ACQUA;0,50"},  {{payments, "4", 2}, "2;5;BANCOMAT"},
      {{vatRates, "1", 5}, "RIDOTTA;5,50;1"},    {{discounts, "2", 3}, "SERALE;7,5;1"},
      {{hourBands, noType, 2}, "PRANZO"},        {{merchandiseGroups, noType, 9}, "GELATI;3"},
      {{operators, noType, 3}, "ANNA;1234;3;1"}, {{customerAccounts, noType, 4}, "BIANCHI;VIA PO 3;;100"},
      {{promotions, "2", 3}, "2X1;;;;1;2;1"},    {{tickets, noType, 5}, "BUONO;2;5,29;5"},
      {{accessKeys, noType, 9}, "0;1;PANE"},     {{touchKeys, noType, 9}, "8;AF_ResoBtn;RESO"},
  };
  Link link("VELMORA 4200");
  for (const auto& [record, sent] : cases) {
    const qsizetype sentFields = QString(sent).count(u';') + 1;
    const QStringList before = link.read(record);
    EXPECT_EQ(link.code(writing(record, sent)), done) << sent;
    const QStringList after = link.read(record);
    EXPECT_EQ(after.mid(0, sentFields).join(u';'), sent);
    EXPECT_EQ(after.mid(sentFields), before.mid(sentFields)) << "the fields behind " << sent << " stay";
  }
}

// There are 250 departments, each with a name of up to 24 characters, four prices of up to 8 digits and further
// numbers. Payments have 8 types.
TEST(RegisterTest, KeepsNothingOfARecordThatDoesNotFit) {
  constexpr RecordName second{departments, noType, 2};
  const struct {
    const char* fault;
    RecordName record;
    const char* sent;
  } cases[] = {
      {"no price", second, "NUOVO;1x2"},
      {"two decimal signs", second, "NUOVO;1,2,3"},
      {"a price too long", second, "NUOVO;123456789"},
      {"flags of more than 16 bits", second, "NUOVO;;;;;;;;65536"},
      {"a description too long", second, "UNA DESCRIZIONE TROPPO LUNGA"},
      {"no such record", {departments, noType, 251}, "NUOVO"},
      {"no such type", {payments, "9", 1}, "2;5;NUOVO"},
  };
  Link link("VELMORA 4200");
  for (const auto& [fault, record, sent] : cases) {
    const QStringList before = link.read(record);
    EXPECT_EQ(link.code(writing(record, sent)), refused) << fault;
    EXPECT_EQ(link.read(record), before) << fault;
  }
}

// A department has 19 fields. The last ones are a recycling fee, the stock, and four for discounts and mark-ups. A
// configuration without stock quantities leaves the stock out, and the last four fields move up.
TEST(RegisterTest, TakesDepartmentsWithAndWithoutTheirStock) {
  constexpr RecordName first{departments, noType, 1};
  constexpr int numberForTheStock = 14, digits = 6;  // this number of the format tells how many digits a stock has
  Link link("VELMORA 4200");
  link.machine.setFormatNumberAt(departments, numberForTheStock, digits);
  const QString firstThirteen = "A;1;2;3;4;1;0;2;3;99;0;1;1;", fee = "5;", stock = "250;";
  const QString adjustments = "1;2;2;3", newAdjustments = "3;4;4;1";
  const auto lastSixFields = [&] { return link.read(first).mid(13, 6).join(u';'); };
  EXPECT_EQ(link.code(writing(first, firstThirteen + fee + stock + adjustments)), done);
  EXPECT_EQ(lastSixFields(), fee + stock + adjustments);
  EXPECT_EQ(link.code(writing(first, firstThirteen + fee + newAdjustments)), done);
  EXPECT_EQ(lastSixFields(), fee + stock + newAdjustments) << "the stock stays";
}

// Programs write and read records by commands or through a DatabaseControl. A VAT rate has a name, a percentage, flags
// and two further texts.
TEST(RegisterTest, CommandsReadTheVatRateThatADatabaseControlWrites) {
  constexpr int writeRate = 3420, second = 2;
  Link link("VELMORA 240");
  link.machine.setRecord(vatRates, firstType, second, {"ALIQUOTA 5%", "5,00", "1", "", ""});
  EXPECT_EQ(link.databases.request(Database::VatRates,
                                   {.operation = writeRate, .recordNumber = second, .texts = {"ALIQUOTA 6%", "6,00"}}),
            done);
  EXPECT_EQ(link.read({vatRates, noType, second}), QStringList({"ALIQUOTA 6%", "6,00", "1", "", ""}));
}

// A request to read needs no texts. Those that it has are ignored.
TEST(RegisterTest, ADatabaseControlReadsTheSameVatRateAsACommand) {
  constexpr int writeRate = 3420, readRate = 3413, second = 2;
  Link link("VELMORA 240");
  EXPECT_EQ(link.databases.request(Database::VatRates,
                                   {.operation = writeRate, .recordNumber = second, .texts = {"ALIQUOTA 6%", "6,00"}}),
            done);
  EXPECT_EQ(
      link.databases.request(Database::VatRates, {.operation = readRate, .recordNumber = second, .texts = {"ignored"}}),
      done);
  EXPECT_EQ(link.databases.lastReadRecord(Database::VatRates), link.read({vatRates, noType, second}));
}

TEST(RegisterTest, ADatabaseControlIsRefusedAVatRateThatDoesNotExist) {
  constexpr int readRate = 3413, rates = 9;
  Link link("VELMORA 240");
  for (const int outside : {0, rates + 1})
    EXPECT_EQ(link.databases.request(Database::VatRates, {.operation = readRate, .recordNumber = outside}), refused)
        << outside;
}

// A department has 19 fields. The last five came later, and a DatabaseControl leaves them out.
TEST(RegisterTest, ADatabaseControlReadsOnlyTheOlderFieldsOfADepartment) {
  constexpr int readDepartment = 3213;
  constexpr int olderFields = 14;
  Link link("VELMORA 240");
  EXPECT_EQ(link.databases.request(Database::Departments, {.operation = readDepartment, .recordNumber = 1}), done);
  EXPECT_EQ(link.databases.lastReadRecord(Database::Departments).size(), olderFields);
}

// Programs clear a database in four parts, one after the other. A VAT rate has a name, a percentage, flags and two
// further texts.
TEST(RegisterTest, HasEmptyVatRatesOnceEachPartOfTheirDatabaseIsCleared) {
  const QStringList emptyRate{"", "0,00", "0", "", ""};
  Link link("VELMORA 240");
  for (const int part : {1, 2, 3, 4})
    EXPECT_EQ(link.databases.clear(Database::VatRates, part), done) << "part " << part;
  EXPECT_EQ(link.read({vatRates, noType, 1}), emptyRate);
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

int departmentCount(const Link& link) {
  return link.machine.recordCount(departments, firstType);
}

// The sizes are the number of departments, that of their prices, and the length of their descriptions. A new VELMORA
// 420 has 50 departments with 4 prices and 18 characters. "1: 50 (1 to 250)" is the first size, which is 50 and may be
// 1 to 250.
TEST(RegisterTest, TellsTheSizesThatCanBeChosenForItsDepartments) {
  Link link("VELMORA 420");
  EXPECT_EQ(link.askSizes(departmentSizes), QStringList({"1: 50 (1 to 250)", "2: 4 (1 to 4)", "3: 18 (0 to 24)"}));
}

// A program first chooses the sizes of the databases, then has the register format them.
TEST(RegisterTest, GivesADatabaseItsChosenSizesOnlyWhenFormatting) {
  Link link("VELMORA 420");
  const int countBefore = departmentCount(link);
  constexpr int newCount = 20, newLength = 24;
  ASSERT_NE(countBefore, newCount);
  EXPECT_EQ(link.code(choosing(departmentSizes, {{recordCount, newCount}, {descriptionLength, newLength}})), done);
  EXPECT_EQ(departmentCount(link), countBefore) << "nothing is formatted yet";

  EXPECT_EQ(link.code(formatDatabases), done);
  EXPECT_EQ(departmentCount(link), newCount);
  const QString newLengthWithItsLimits = "3: 24 (0 to 24)";  // the length is the third size
  EXPECT_EQ(link.askSizes(departmentSizes).value(descriptionLength - 1), newLengthWithItsLimits);
}

// Bar-code PLUs have a command of their own that formats them.
TEST(RegisterTest, EmptiesItsDatabasesButNotTheBarCodePlusWhenFormatting) {
  Link link("VELMORA 420");
  const auto firstDepartment = [&link] { return link.machine.record(departments, firstType, 1).first(); };
  const int pluBefore = link.machine.recordCount(barCodePlu, firstType);
  ASSERT_NE(firstDepartment(), "");
  ASSERT_GT(pluBefore, 0);
  EXPECT_EQ(link.code(formatDatabases), done);
  EXPECT_EQ(firstDepartment(), "") << "the first department has no name any more";
  EXPECT_EQ(link.machine.recordCount(barCodePlu, firstType), pluBefore);
}

TEST(RegisterTest, HasAsManyDepartmentsAsAtFirstWhenItsFactoryFormatIsRestored) {
  Link link("VELMORA 420");
  const int atFirst = departmentCount(link);
  EXPECT_EQ(link.code(choosing(departmentSizes, {{recordCount, 20}})), done);
  EXPECT_EQ(link.code(formatDatabases), done);
  EXPECT_NE(departmentCount(link), atFirst);
  EXPECT_EQ(link.code(restoreFactoryFormat), done);
  EXPECT_EQ(departmentCount(link), atFirst);
}

// A program chooses each size of a database by the number and the value of the size.
TEST(RegisterTest, RefusesFormatsThatItCannotHave) {
  Link link("VELMORA 420");
  EXPECT_NE(link.code(choosing(departmentSizes, {{recordCount, 251}})), done) << "there are 250 at most";
  EXPECT_NE(link.code(choosing(departmentSizes, {{9, 1}})), done) << "they have no ninth size";
  constexpr auto askThirteenthDatabase = "$1092!0!1\"13";
  EXPECT_NE(link.code(askThirteenthDatabase), done) << "there are twelve";
}

// The sizes that can be chosen are numbered by their turn. One with a single choice counts too: left out, it would give
// its number to the next size.
TEST(RegisterTest, CountsASizeWithOneChoiceAmongThoseThatCanBeChosen) {
  using simulator::FormatNumber;
  constexpr FormatNumber notToBeChosen{.value = 2};
  constexpr FormatNumber withOneChoice{.value = 1, .minimum = 1, .maximum = 1};
  constexpr FormatNumber withManyChoices{.value = 18, .minimum = 0, .maximum = 24};
  const simulator::Database database(
      {.databaseNumber = departments, .name = "REP", .format = {notToBeChosen, withOneChoice, withManyChoices}});
  EXPECT_EQ(database.choosableSizes().size(), 2) << "the last two";
}

// The bar-code PLUs are found by a kind of code and the code itself.
class BarCodePlu : public testing::Test {
 protected:
  // "1:8000000000040:RISO" for each: the kind of its code, the code and the description.
  QStringList allPlu() {
    const QByteArray beforeTheFirst = commandOf("3113;0;1;             ;1;1");
    const QByteArray next = "$3113";
    QStringList pluList;
    EXPECT_EQ(link.code(beforeTheFirst), codeMissing);
    for (Answer answer = link.channel.exchange(next); answer.isSuccess(); answer = link.channel.exchange(next))
      pluList += answer[3] + ":" + answer[4] + ":" + answer[7];
    return pluList;
  }

  // The first part of a format has a name and 17 numbers. The second number tells how many price lists there are.
  static QByteArray firstFormatPart(const char* name, const QString& numbers) {
    return commandOf(QStringLiteral("3104;0;1;%1;%2").arg(QString(name), numbers));
  }
  static QString withPriceLists(int count) { return QStringLiteral("2;%1;20;8;1;;1;8;8;8;;6;6;1;1;1;1").arg(count); }

  Link link{"VELMORA 240"};
  const QByteArray lastFormatPart = commandOf("3104;0;4");
  const QString insert = "3112;0;";
  static constexpr int ean13 = 1, code39 = 6;  // kinds of code
};

// An insertion is refused if the register has the code already, a change if it has not. A third command does whichever
// is possible. Of the six commands, two add a PLU, and two change its price. A PLU is listed as the kind of its code,
// the code and its name.
TEST_F(BarCodePlu, AreInsertedChangedOrBoth) {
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
  constexpr int pluOfANewRegister = 4;
  EXPECT_EQ(allPlu().size(), pluOfANewRegister);
  for (const auto& [command, code] : cases)
    EXPECT_EQ(link.code(commandOf(command)), code) << command.toStdString();

  EXPECT_EQ(allPlu().size(), pluOfANewRegister + 2);
  EXPECT_EQ(allPlu().last(), "6:ABC:SALE");
  const int lastEan13 = link.machine.recordCount(barCodePlu, ean13);
  EXPECT_EQ(link.machine.record(barCodePlu, ean13, lastEan13).first(3), QStringList({"8000000000040", "RISO", "2,30"}));
  EXPECT_EQ(link.machine.record(barCodePlu, code39, 1).first(3), QStringList({"ABC", "SALE", "0,45"}));
}

// A PLU is inserted with the kind of its code (1 for EAN 13), the code, a name and a price, and then found by its code.
// Once it is deleted, there is none with that code.
TEST_F(BarCodePlu, AreReadAndDeletedThroughADatabaseControl) {
  constexpr int readPlu = 3113, deletePlu = 3116;
  ASSERT_EQ(link.code(commandOf(insert + "1;8000000000040;RISO;2,30")), done);
  devices::DatabaseRequest request{.operation = readPlu, .type = ean13, .texts = {"8000000000040"}};
  EXPECT_EQ(link.databases.request(Database::BarCodePlu, request), done);
  EXPECT_EQ(link.databases.lastReadRecord(Database::BarCodePlu).first(2), QStringList({"RISO", "2,30"}));
  request.operation = deletePlu;
  EXPECT_EQ(link.databases.request(Database::BarCodePlu, request), done);
  EXPECT_EQ(link.databases.request(Database::BarCodePlu, request), codeMissing);
}

// The format of the bar-code PLUs is sent in parts and takes effect with the last one. All PLUs are then deleted.
TEST_F(BarCodePlu, AreFormattedByTheLastPartOfTheirFormat) {
  constexpr auto askAllAndFreeBytes = "$3102!7";
  const auto freeBytes = [this] { return link.ask(askAllAndFreeBytes).value(1).toInt(); };
  const int freeBefore = freeBytes();
  EXPECT_EQ(link.code(firstFormatPart("Prova", withPriceLists(3))), done);
  EXPECT_FALSE(allPlu().isEmpty()) << "nothing is formatted yet";

  EXPECT_EQ(link.code(lastFormatPart), done);
  EXPECT_TRUE(allPlu().isEmpty());
  EXPECT_GT(freeBytes(), freeBefore);
}

// A format has 17 numbers, such as the length of a name. A number that is sent empty is 0.
TEST_F(BarCodePlu, HaveTheNumbersOfTheFormatThatWasSent) {
  const QString numbers = "2;3;20;8;1;%1;1;8;8;8;%1;6;6;1;1;1;1";
  const QString sent = numbers.arg(""), stored = numbers.arg("0");
  EXPECT_EQ(link.code(firstFormatPart("Prova", sent)), done);
  EXPECT_EQ(link.code(lastFormatPart), done);
  EXPECT_EQ(link.askFormat(barCodePlu).join(u';'), stored);
}

// The register has four price lists. The format that was sent before the refused one still counts.
TEST_F(BarCodePlu, GetNoFormatWithTooManyPriceLists) {
  EXPECT_EQ(link.code(firstFormatPart("Prova", withPriceLists(3))), done);
  EXPECT_EQ(link.code(firstFormatPart("Troppi", withPriceLists(5))), refused);
  EXPECT_EQ(link.code(lastFormatPart), done);
  QString name;
  EXPECT_EQ(link.databases.readFormatName(Database::BarCodePlu, name), done);
  EXPECT_EQ(name, "Prova");
  constexpr int priceLists = 1;  // the place of their number in the format
  EXPECT_EQ(link.askFormat(barCodePlu).value(priceLists), "3");
}

// A PLU is inserted with the kind of its code (1 for EAN 13), the code and a name.
TEST_F(BarCodePlu, AreRefusedWhenTheMemoryIsFull) {
  const auto roomForOneMore = static_cast<int>(allPlu().size()) + 1;
  link.machine.setRecordCount(barCodePlu, ean13, roomForOneMore);
  EXPECT_EQ(link.code(commandOf(insert + "1;8000000000040;RISO")), done);
  EXPECT_EQ(link.code(commandOf(insert + "1;8000000000057;FARINA")), memoryFull);
}

// A header line has 29 characters at most. A date is sent with its year, of which the register keeps nothing.
TEST(RegisterTest, ParametersKeepToTheirLimits) {
  using Kind = ParameterControl::Kind;
  struct Parameter {
    Kind kind;
    int identifier;
  };
  constexpr Parameter flag{Kind::Flag, 56}, upToThree{Kind::Number, 540}, headerLine{Kind::Text, firstHeaderLine};
  constexpr Parameter dayAndMonth{Kind::Date, 1}, upToSixDigits{Kind::Totalizer, 2}, unknown{Kind::Number, 9999};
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
}

TEST(RegisterTest, TellsTheLimitsOfAParameter) {
  constexpr int upToThree = 540;
  Link link("VELMORA 240");
  QString lowest, highest;
  EXPECT_EQ(link.application.queryLimits(ParameterControl::Kind::Number, upToThree, lowest, highest), done);
  EXPECT_EQ(lowest, "0");
  EXPECT_EQ(highest, "3");
}

// Only some touch models have function levels, and the VELMORA 240 is no touch model.
TEST(RegisterTest, LacksTheParametersOfOtherModels) {
  constexpr int functionLevels = 10171;  // the number parameter that has the first of them
  Link link("VELMORA 240");
  EXPECT_EQ(link.application.checkWritable(ParameterControl::Kind::Number, functionLevels), missing);
}

// Keys are read and written by layer, first key and number of keys.
class Keys : public testing::Test {
 protected:
  Link link{"QLP120FX"};
  QByteArray keys;
};

TEST_F(Keys, StandInThreeBlocks) {
  EXPECT_EQ(link.application.probeKeyBlock(3), done);
  EXPECT_NE(link.application.probeKeyBlock(4), done) << "there is no fourth block";
}

// The keys 221 to 244 stand in six rows of four. The digits are three keys in each of the rows 2 to 4, and one in
// row 5.
TEST_F(Keys, OfTheNumberPadCannotBeChanged) {
  constexpr int layer = 1, firstKey = 221, count = 24;
  EXPECT_EQ(link.application.readEnabledKeys(layer, firstKey, count, keys), done);
  EXPECT_EQ(keys,
            "1111"
            "0001"
            "0001"
            "0001"
            "0111"
            "1111")
      << "0 for each digit";
}

// The functions of several keys are sent and read as one text. Here two keys get a function, and thirty are read.
TEST_F(Keys, HaveAFunctionOfFourCharactersEach) {
  constexpr int layer = 2, firstKey = 281, keysToRead = 30, charactersEach = 4;
  const QByteArray functionOfFirst = "0C07", functionOfSecond = "0071";
  const QByteArray functionsOfBoth = functionOfFirst + functionOfSecond;
  EXPECT_EQ(link.application.sendKeys(layer, firstKey, 2, functionsOfBoth), done);
  EXPECT_EQ(link.application.readKeyFunctions(layer, firstKey, keysToRead, keys), done);
  EXPECT_EQ(keys.first(2 * charactersEach), functionsOfBoth);
  EXPECT_EQ(keys.size(), keysToRead * charactersEach);
}

// Of the 24 keys from number 240 on, the block has only the first five: it ends with key 244.
TEST_F(Keys, AreNotWrittenPastTheEndOfTheirBlock) {
  constexpr int layer = 1, firstKey = 240, count = 24, charactersEach = 4;
  EXPECT_NE(link.application.sendKeys(layer, firstKey, count, QByteArray(count * charactersEach, '0')), done);
}

TEST_F(Keys, HaveAPermissionLevelEach) {
  constexpr int writeLevels = 5, readLevels = 6;  // operations of command 1091
  constexpr int layer = 1, firstKey = 1, count = 105;
  const auto levelCommand = [](int operation) {
    return Command("1091").add(operation).add(layer).add(firstKey).add(count);
  };
  const QString levels = QString("123").repeated(count / 3);  // a digit for each key
  EXPECT_EQ(link.code(levelCommand(writeLevels).add(levels)), done);
  EXPECT_EQ(link.ask(levelCommand(readLevels)), QStringList(levels));
}

// Two registers get different data. Then each record of one is copied to the other, and so is the header line that
// differs. After that nothing may tell them apart. dump() lists all that a register holds.
TEST(RegisterTest, HoldsTheSameOnceEverythingIsCopied) {
  Link from("VELMORA 420"), to("VELMORA 420");
  from.machine.setRecord(departments, firstType, 7, {"GASTRONOMIA", "3,20"});
  from.machine.setParameter("text", firstHeaderLine, "DA PINO");
  EXPECT_EQ(to.code(formatDatabases), done);  // empties them, so that no record is the same before it is copied
  EXPECT_NE(from.machine.dump(), to.machine.dump());

  // Each database with the number of its record types.
  constexpr std::pair<int, int> databasesAndTypes[] = {
      {internalPlu, 1}, {departments, 1},       {payments, 8},   {vatRates, 1},         {discounts, 4}, {hourBands, 1},
      {operators, 1},   {merchandiseGroups, 1}, {promotions, 3}, {customerAccounts, 1}, {tickets, 1}};
  for (const auto& [database, types] : databasesAndTypes) {
    for (int type = 1; type <= types; ++type) {
      const QByteArray typeField = QByteArray::number(type);
      for (int number = 1; number <= from.machine.recordCount(database, type); ++number) {
        const RecordName record{database, typeField.constData(), number};
        EXPECT_EQ(to.code(writing(record, from.read(record).join(u';'))), done);
      }
    }
  }
  // The only parameter that differs.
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

// The command `write` gives the first department the name PASTA.
TEST_F(Faults, RefuseACommandAsOftenAsWanted) {
  const auto firstDepartment = [this] { return link.machine.record(departments, firstType, 1).first(); };
  const QString nameBefore = firstDepartment();
  constexpr int code = 7;
  link.machine.forgetCommands();
  link.machine.inject({.kind = Kind::Refuse, .command = write, .value = code, .times = 2});
  EXPECT_EQ(link.code(probeDepartments), done) << "another command";
  EXPECT_EQ(link.code(write), code);
  EXPECT_EQ(link.code(write), code);
  EXPECT_EQ(firstDepartment(), nameBefore) << "a refused command writes nothing";
  EXPECT_EQ(link.code(write), done);
  EXPECT_EQ(firstDepartment(), "PASTA");
  EXPECT_EQ(link.machine.commands(), std::vector<QByteArray>({probeDepartments, write, write, write}));
}

// Busy is a result code like that of a refusal, so inject() makes it by a refusal.
TEST_F(Faults, MakeTheRegisterBusyWhenItsStateIsAskedFor) {
  const QByteArray askState = devices::encodeCall({"APP", "GetStatus"});
  QString first, second, state;
  link.machine.inject({.kind = Kind::Refuse, .command = askState, .value = Answer::Busy});
  EXPECT_EQ(link.application.readRegisterStatus(first, second, state), Answer::Busy);
}

TEST_F(Faults, SilenceTheRegisterOnceOrUntilTheyAreCleared) {
  const auto codeWithin = [this](int time) {
    return link.channel.exchange(probeDepartments, time, devices::Retry::OnlyIfBusy).code();
  };
  link.machine.inject({.kind = Kind::Silence, .command = {}});
  EXPECT_EQ(codeWithin(shortTime), Answer::TimedOut);
  EXPECT_EQ(codeWithin(Channel::DefaultTimeout), done) << "the silence was for one command";

  constexpr int always = -1;
  link.machine.inject({.kind = Kind::Silence, .command = {}, .times = always});
  EXPECT_EQ(codeWithin(shortTime), Answer::TimedOut);
  EXPECT_EQ(codeWithin(shortTime), Answer::TimedOut);
  link.machine.clearFaults();
  EXPECT_EQ(codeWithin(Channel::DefaultTimeout), done);
}

// The register is asked for its release, then for the number of its header lines. The answer to the first question
// comes late, just before that to the second one, and must not be taken for it.
TEST_F(Faults, HoldAnAnswerBackUntilTheNextOne) {
  const QStringList headerLines{"15"};  // of this model
  link.machine.inject({.kind = Kind::LateAnswer, .command = askRelease});
  EXPECT_EQ(link.channel.exchange(askRelease, shortTime, devices::Retry::OnlyIfBusy).code(), Answer::TimedOut);
  EXPECT_EQ(link.ask(askHeaderLines), headerLines);
}

TEST_F(Faults, DelayAnAnswer) {
  constexpr int delay = 2 * shortTime;
  link.machine.inject({.kind = Kind::Delay, .command = probeDepartments, .value = delay});
  QElapsedTimer clock;
  clock.start();
  EXPECT_EQ(link.channel.exchange(probeDepartments).code(), done);
  EXPECT_GT(clock.elapsed(), delay / 2) << "the answer came too early";
}

TEST_F(Faults, DropTheLine) {
  link.machine.inject({.kind = Kind::DropLine, .command = write});
  EXPECT_EQ(link.code(write), Answer::LinkLost);
}

constexpr int keyOff = 99;

// A bar code is scanned, "42" is typed and the key is turned. Each device reports that by a signal of its control.
TEST(RegisterTest, DevicesReportUnasked) {
  Link link("VELMORA 240");
  devices::ReaderControl reader;
  devices::KeyboardControl keyboard;
  devices::KeyLockControl lock;
  for (devices::DeviceControl* device : std::initializer_list<devices::DeviceControl*>{&reader, &keyboard, &lock})
    device->open(link.channel);
  const QSignalSpy codes(&reader, &devices::ReaderControl::codeRead);
  const QSignalSpy typed(&keyboard, &devices::KeyboardControl::dataReceived);
  const QSignalSpy turns(&lock, &devices::KeyLockControl::turned);
  const QString scanned = "d8000000000019";  // the reader's letter for the kind of code, and the code
  link.machine.scan(scanned);
  link.machine.type("42");
  link.machine.turnKey(keyOff);
  ASSERT_TRUE(platform::testing::waitFor([&] { return turns.size() == 1; }));
  EXPECT_EQ(codes.value(0).value(0), scanned);
  EXPECT_EQ(typed.value(0).value(0), "42");
  EXPECT_EQ(turns.value(0).value(0), keyOff);
}

// Other models have a key lock, which reports the turn.
TEST(RegisterTest, TouchModelsTellTheTurnOfTheirKeyByAMessage) {
  constexpr auto keyTurned = "514";
  Link link("VTAP");
  const QSignalSpy messages(&link.channel, &Channel::messageReceived);
  link.machine.turnKey(keyOff);
  ASSERT_TRUE(platform::testing::waitFor([&] { return messages.size() == 1; }));
  EXPECT_EQ(messages.value(0).value(0), Command(keyTurned).add(keyOff).bytes());
}

}  // namespace

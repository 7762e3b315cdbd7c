#include "configurator/configurations/validity.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/commands.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/descriptions/sales.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/formats.h"
#include "configurator/transfer/tests/desk.h"
#include "devices/calls.h"
#include "platform/recordfile.h"
#include "simulator/memory/memory.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::shownBoxes;

constexpr auto downloadInterrupted = Text{655};
constexpr auto reconnectAndRepeat = Text{657};
constexpr auto loadAllTheSame = Text{823};
constexpr auto otherRegister = Text{1273};
constexpr auto levelsLeftOut = Text{1304};
constexpr auto clearedAndNotLoaded = Text{1333};
constexpr auto otherShopsDataDeleted = Text{1844};

// Gives the register data that the factory does not put there.
void program(Register& ecr) {
  ecr.setRecord(32, 0, 1, {"PESCE", "1,50"});
  ecr.setRecord(33, 1, 2, {"2", "0", "CORONA", "7,45"});
  ecr.setRecord(34, 0, 2, {"ALIQUOTA 6%", "6,00", "1"});
  ecr.setRecord(36, 0, 1, {"ALBA"});
}

QStringList contents(const Register& ecr) {
  QStringList lines = ecr.dump();
  lines.removeIf([](const QString& line) { return line.startsWith("IVA 1 9"); });  // the register's own rate
  return lines;
}

// A configuration of that name with the data of the desk's register.
void download(LinkedDesk& desk, const QString& name, const Groups& groups = databases) {
  desk.choose(name);
  Report report;
  EXPECT_EQ(downloadConfiguration(desk.session, groups, report), 0) << report.lines.join('\n').toStdString();
}

class EveryModel : public ::testing::TestWithParam<common::RegisterModel> {};
INSTANTIATE_TEST_SUITE_P(Models, EveryModel,
                         ::testing::ValuesIn(common::configurableModels().begin(), common::configurableModels().end()),
                         [](const auto& model) { return QString(model.param.name).remove(' ').toStdString(); });

TEST_P(EveryModel, GoesThroughTheFilesToAnotherRegister) {
  const common::RegisterModel& model = GetParam();
  LinkedDesk desk(model.name, model.has(common::International) ? Language::English : Language::Italian);
  program(desk.ecr);
  download(desk, "ROSSI");
  EXPECT_EQ(configurations(desk.session), QStringList("ROSSI"));
  EXPECT_EQ(checkConfiguration(desk.session), 0);

  Register other(model.name);
  ASSERT_NE(contents(other), contents(desk.ecr));
  desk.open(other);
  Report upload;
  ASSERT_EQ(uploadConfiguration(desk.session, databases, upload), 0) << upload.lines.join('\n').toStdString();
  EXPECT_EQ(contents(other), contents(desk.ecr));
}

TEST_P(EveryModel, HasADefaultConfigurationInEveryLanguage) {
  for (const Language language : common::languages) {
    const platform::testing::SuiteFolder suite("Zizerivizozir");
    Session session(GetParam().name, language);
    const QString name = defaultConfiguration(session);
    if (name.isEmpty()) {
      EXPECT_STREQ(GetParam().name, "VELMORA 4200ITB");
      continue;
    }
    QDir().mkpath(suite.program() + "/Clienti");
    suite.lend(platform::testing::inBuild("configurator/transfer/defaults/Clienti/") + name, "Clienti");
    createConfiguration(session, configurationFolder("ROSSI"));
    session.configurationFolder = configurationFolder("ROSSI");
    Report report;
    EXPECT_EQ(createConfigurationFiles(session, allGroups(), report), 0);
    EXPECT_EQ(report.fates["REP"], Fate::Done);
    EXPECT_EQ(configurations(session), QStringList("ROSSI"));
    EXPECT_EQ(checkConfiguration(session), 0);
    // No customer's receipts are headed with a sample shop's name.
    for (int line = 82; line <= 96; ++line)
      EXPECT_EQ(FileParameters(session).readValue(ParameterKind::Text, line).value, "") << line;
  }
}

// A database without a result of its check would be cleared whether its data fit or not.
TEST(Steps, CompareEveryDatabaseBeforeItIsCleared) {
  std::set<int> results{0};
  std::set<QString> compared{datafiles::barCodePlus.abbreviation};  // by their room alone
  for (const Step& step : transferSteps()) {
    if (step.database == nullptr)
      continue;
    EXPECT_TRUE(results.insert(step.misfitCode).second) << step.file.abbreviation << " has no result of its own";
    compared.insert(step.file.abbreviation);
  }
  for (const DataFile& file : dataFiles()) {
    const bool isParameterTable = file.validityRecord == 0;
    EXPECT_TRUE(file.kind != DataFile::Kind::Database || isParameterTable || compared.contains(file.abbreviation))
        << "no step compares " << file.abbreviation;
  }
}

TEST(Transfer, GivesAnotherRegisterTheSameOperatorsAndAccounts) {
  for (const QString model : {"VELMORA 420", "VELMORA 150"}) {
    SCOPED_TRACE(model.toStdString());
    LinkedDesk desk(model);
    desk.ecr.setRecord(38, 0, 3, {"MARIA", "0451", "3", "1"});
    if (desk.session.has(common::FormatQuery)) {
      desk.ecr.setRecords(38, 0, 7);
      desk.ecr.setRecords(39, 0, 4);
      desk.ecr.setRecord(39, 0, 4, {"HOTEL SOLE", "VIA MARE 2", "", "900,00"});
    }
    download(desk, "ROSSI", allGroups());
    Register other(model);
    other.setRecord(38, 0, 4, {"ANNA", "1234", "1", "2"});  // who has left the configuration
    const QRegularExpression people("^(OPE|CCI) ");
    ASSERT_NE(other.dump().filter(people), desk.ecr.dump().filter(people));
    desk.open(other);
    Report upload;
    ASSERT_EQ(uploadConfiguration(desk.session, allGroups(), upload), 0) << upload.lines.join('\n').toStdString();
    EXPECT_EQ(other.dump().filter(people), desk.ecr.dump().filter(people));
  }
}

TEST(Transfer, NoticesAChangedByteInOperatorsAccountsAndLevels) {
  LinkedDesk desk("VELMORA 4200");
  download(desk, "ROSSI");
  for (const auto& [name, result] : {std::pair{"Descr.OPE", 1011}, {"Descr.CCI", 1009}, {"Descr.LIV", 1101}}) {
    const QByteArray sound = platform::readFile(desk.file(name));
    platform::writeFile(desk.file(name), sound.chopped(1) + '!');
    expectBox(desk.session.texts[words::fileDamaged]);
    EXPECT_EQ(checkConfiguration(desk.session), result);
    platform::writeFile(desk.file(name), sound);
  }
}

TEST(Transfer, ClearsNothingThatDoesNotFit) {
  LinkedDesk desk;
  download(desk, "ROSSI");
  const struct {
    const char* what;
    std::function<void(Register&)> prepare;
    QString reason;
    int result;
  } cases[] = {
      {"fewer departments", [](Register& ecr) { ecr.setRecords(32, 0, 20); }, "DB Reparti su ECR non", 1001},
      {"fewer hour bands", [](Register& ecr) { ecr.setRecords(36, 0, 2); }, "DB ORARI su ECR non", 1008},
      {"no answer",
       [](Register& ecr) {
         ecr.inject({Fault::Kind::Garble, "$3200", 0, -1});
       },
       desk.session.texts[Text{587}], 1001},
  };
  for (const auto& [what, prepare, reason, result] : cases) {
    SCOPED_TRACE(what);
    Register other("VELMORA 240");
    desk.open(other);
    prepare(other);
    const QStringList before = other.dump();
    expectBox(reason);
    Report report;
    EXPECT_EQ(uploadConfiguration(desk.session, databases, report), result);
    EXPECT_EQ(other.dump(), before);
    EXPECT_TRUE(report.says(reason));
  }
}

// A register whose databases have less room than the texts and prices need loses nothing, whichever database it is.
TEST(Transfer, ClearsNothingForTextsAndPricesThatDoNotFit) {
  for (const char* const model : {"VELMORA 240", "VELMORA 360", "VELMORA 180"}) {
    LinkedDesk desk(model);
    for (const int database : {30, 32})
      desk.ecr.setRecord(database, 0, 2, {"PANE", "1,00", "0,00", "2,50"});
    download(desk, "ROSSI", allGroups());
    desk.session.link().close();
    const auto expectRefusal = [&](const Step& step, int storedNumber, int value, const QString& culprit) {
      const Database& database = *step.database;
      const int number = database.format.numbers[std::size_t(storedNumber - 1)].place;  // on the register
      SCOPED_TRACE(QStringLiteral("%1 %2 %3").arg(model, database.names.file.abbreviation).arg(number).toStdString());
      Register other(model);
      other.setFormat(database.protocol.number, number, value);
      const QStringList before = other.dump();
      desk.open(other);
      expectBox(culprit);
      Report report;
      EXPECT_NE(uploadConfiguration(desk.session, {step.group}, report), 0);
      EXPECT_EQ(other.dump(), before);
      EXPECT_TRUE(report.says(desk.session.texts[words::doesNotFitRegister]));
      EXPECT_EQ(report.says(desk.session.texts[Text{1331}]), desk.session.has(common::FormatQuery));
    };
    const QString anything = desk.session.texts[words::doesNotFitRegister];
    constexpr int decimals = 1;  // the format number
    for (const Step& step : transferSteps()) {
      const bool isSent = step.isKnownTo(desk.session) && !step.isRefusedBy(desk.session, TransferMode::Upload) &&
                          (step.group == Group::Databases || !desk.session.has(common::FormatQuery));
      if (step.database == nullptr || step.mover != nullptr || !isSent)
        continue;
      // Older registers take eight letters of a discount's name, whatever they tell.
      if (step.database != &discounts || desk.session.has(common::FormatQuery))
        expectRefusal(step, descriptionField(*step.database).kept.number, 4, anything);
      if (step.database == &departments || step.database == &internalPlus) {
        expectRefusal(step, contents::priceLists, 2, " 3: 2,50");
        expectRefusal(step, decimals, 0, anything);
      }
    }
  }
}

// Whatever was copied into a file, its header says nothing of it.
TEST(Transfer, MeasuresTheTextsThemselves) {
  const struct {
    const char* model;
    int field;
    QString text;
    int result;
  } cases[] = {{"VELMORA 240", 0, QString(24, u'X'), 1001}, {"VELMORA 120", 2, "1,50", 0}};  // a price that nobody sees
  for (const auto& [model, field, text, result] : cases) {
    SCOPED_TRACE(model);
    LinkedDesk desk(model);
    download(desk, "ROSSI");
    auto file = platform::RecordFile::open(desk.file("Descr.REP"));
    const Place place = departments.fields[std::size_t(field)].place;
    platform::Record record(place.width);
    record.setText(0, place.width, text);
    file.setAt(departments.positionOf(1) + place.offset, record);
    seal(file, datafiles::departments.stampAt);
    file.save();
    const QStringList before = contents(desk.ecr);
    if (result != 0)
      expectBox(text);
    Report report;
    EXPECT_EQ(uploadConfiguration(desk.session, databases, report), result) << report.lines.join('\n').toStdString();
    EXPECT_EQ(contents(desk.ecr), before);
  }
}

// A register with one price list refuses the format of several, and would keep the first price alone.
TEST(Transfer, ClearsNoBarCodePluWhosePricesTheRegisterLacks) {
  for (const QString price : {"1,50", "0,00"}) {
    LinkedDesk desk("VELMORA 120");
    download(desk, "ROSSI", allGroups());
    PluFiles files(desk.session.configurationFolder);
    Format format = files.format();
    format.numbers[contents::priceLists - 1] = 4;
    files.setFormat(format);
    Plu plu = files.plu(1);
    plu.texts[pluField::price + 1] = price;
    files.put(1, plu);
    files.saveStamped(desk.session);
    const QStringList before = desk.ecr.dump();
    const bool fits = price == u"0,00";
    if (!fits)
      expectBox(plu.key.code);
    Report report;
    EXPECT_EQ(uploadConfiguration(desk.session, {Group::BarCodePlu}, report), fits ? 0 : 1003);
    EXPECT_EQ(desk.ecr.dump(), before);
  }
}

// An import gives the file a new time stamp, but the stock is that of the download.
TEST(Transfer, TellsOfWhichDayTheStockIs) {
  constexpr std::pair<Language, const char*> days[] = {{Language::Italian, "01/02/26"},
                                                       {Language::English, "01/02/2026"},
                                                       {Language::German, "01.02.26"},
                                                       {Language::Spanish, "1/2/26"},
                                                       {Language::French, "01/02/2026"}};
  for (const auto& [language, day] : days) {
    LinkedDesk desk("VELMORA 4200I", language);
    download(desk, "ROSSI", allGroups());
    constexpr qsizetype creationDay = 32;
    auto file = platform::RecordFile::open(desk.file("Descr.PEX"));
    file.setAt(creationDay, platform::Record("010226"));
    file.save();
    PluFiles(desk.session.configurationFolder).saveStamped(desk.session);
    simulator::Database& plus = *desk.ecr.memory().database(31);
    (*plus.find(1, plus.codes(1).first()))[13] = "42";
    const Costs costs = costsOf(desk.session, {Group::BarCodePlu});
    ASSERT_EQ(costs.size(), 1u);
    EXPECT_TRUE(costs.front().words.endsWith(' ' + QString(day))) << costs.front().words.toStdString();
  }
}

// Many shops begin their header with the same word.
TEST(Transfer, TellsWhichTaxNumberALoadReplaces) {
  for (const char* const stored : {"USt-IdNr. 111", ""}) {
    LinkedDesk desk("VELMORA 4200I", Language::German);
    desk.ecr.setParameter("text", 82, "RESTAURANT");
    desk.ecr.setParameter("text", 96, stored);
    download(desk, "ROSSI", {Group::Settings});
    EXPECT_TRUE(costsOf(desk.session, {Group::Settings}).empty());
    desk.ecr.setParameter("text", 96, "USt-IdNr. 222");
    const Costs costs = costsOf(desk.session, {Group::Settings});
    ASSERT_EQ(costs.size(), 1u);
    EXPECT_EQ(costs.front().step->file, datafiles::descriptors);
    EXPECT_EQ(costs.front().words, *stored != 0 ? "die letzte Kopfzeile wird ersetzt: USt-IdNr. 222, neu: USt-IdNr. 111"
                                                : "die letzte Kopfzeile wird gelöscht: USt-IdNr. 222");
  }
}

// The user waits for the question before a load, however many customers the register has room for, and however long
// what it keeps of them is. A shop without customers waits least.
TEST(Transfer, AsksForAFewBalancesOnly) {
  constexpr int database = 39;
  constexpr int infoB = 11;
  LinkedDesk desk("VELMORA 420");
  desk.ecr.setRecords(database, 0, 1000);
  simulator::Database& accounts = *desk.ecr.memory().database(database);
  QStringList& first = *accounts.find(1, "1");
  std::fill(first.begin() + std::ssize(accounts.layout().fields), first.end(), QString());  // what it owes
  const struct {
    const char* customer;
    int questions;
    QStringList costs;
  } shops[] = {
      {"TRATTORIA DEL PONTE ROSA", 250, {desk.session.texts[Text{1410}]}},  // which nobody has ruled out
      {" ", 50 + 50, {}},                                                   // for customers, and for their balances
  };
  for (const auto& [customer, questions, expected] : shops) {
    for (int number = 1; number <= accounts.records(1); ++number)
      accounts.write(1, QString::number(number), QStringList(infoB, " ") << customer);
    download(desk, "ROSSI");
    desk.ecr.forgetCommands();
    QStringList costs;
    for (const Cost& cost : costsOf(desk.session, databases))
      costs += cost.words;
    const auto isOfAccount = [](const QByteArray& command) { return command.startsWith("$3913"); };
    EXPECT_EQ(std::ranges::count_if(desk.ecr.commands(), isOfAccount), questions) << customer;
    EXPECT_EQ(costs, expected) << customer;
  }
}

// The configuration has no customers, so a load deletes the register's, of whom a single one owes something.
TEST(Transfer, NamesTheOnlyBalanceThatADeletionTakes) {
  constexpr int database = 39;
  constexpr auto recordsAreDeleted = Text{1824}, balancesAreLost = Text{1410};
  LinkedDesk desk("VELMORA 420");
  desk.ecr.setRecords(database, 0, 200);
  simulator::Database& accounts = *desk.ecr.memory().database(database);
  const auto fields = std::ssize(accounts.layout().fields);
  const QStringList balance = accounts.find(1, "1")->mid(fields);
  const auto setCustomer = [&](int number, const char* name, const QStringList& state) {
    *accounts.find(1, QString::number(number)) = QStringList(name) + QStringList(fields - 1) + state;
  };
  for (int number = 1; number <= accounts.records(1); ++number)
    setCustomer(number, "", QStringList(balance.size()));
  download(desk, "ROSSI");
  for (int number = 1; number <= accounts.records(1); ++number)
    setCustomer(number, "TRATTORIA", number == 25 ? balance : QStringList(balance.size()));
  QStringList costs;
  for (const Cost& cost : costsOf(desk.session, databases))
    costs += cost.words;
  EXPECT_EQ(costs, QStringList({desk.session.texts[recordsAreDeleted], desk.session.texts[balancesAreLost]}));
}

TEST(Transfer, TellsRefusedRecordsFromAFailure) {
  LinkedDesk desk;
  download(desk, "ROSSI", allGroups());
  PluFiles files(desk.session.configurationFolder);
  Plu again = files.plu(1);
  again.texts[pluField::price] = "9,99";
  files.save(desk.session, {{files.count() + 1, again}});
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, {Group::BarCodePlu}, report), DoneButForRecords);
  EXPECT_EQ(report.fates["PEX"], Fate::Refused);
  EXPECT_TRUE(report.says("54 (" + desk.session.texts[Text{1421}])) << report.lines.join('\n').toStdString();
}

// What a shorter format leaves room for arrives all the same.
TEST(Transfer, LoadsShortTextsIntoARegisterOfShortOnes) {
  LinkedDesk desk;
  program(desk.ecr);
  download(desk, "ROSSI");
  Register other("VELMORA 240");
  other.setFormat(36, 2, 10);
  desk.open(other);
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, databases, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(other.record(36, 0, 2), desk.ecr.record(36, 0, 2));
}

// The formats that a register is about to get may be another configuration's.
TEST(Transfer, ComparesEachFileWithTheFormatsThatGoBeforeIt) {
  LinkedDesk desk("VELMORA 420");
  download(desk, "ROSSI", allGroups());
  desk.ecr.setRecords(38, 0, 3);
  desk.ecr.setRecords(44, 0, 3);
  desk.choose("BIANCHI");
  Report report;
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  const QByteArray formats = platform::readFile(desk.file("Descr.QZV"));
  desk.session.configurationFolder = configurationFolder("ROSSI");
  platform::writeFile(desk.file("Descr.QZV"), formats);
  const QStringList before = desk.ecr.dump();
  expectBox("DB Operatori su ECR non");
  EXPECT_EQ(uploadConfiguration(desk.session, allGroups(), report), 1009);
  EXPECT_EQ(desk.ecr.dump(), before);
}

// They set the sizes of most databases, and the register keeps what they leave out.
TEST(Transfer, ComparesWithARegisterWhatItsFormatsDoNotSet) {
  LinkedDesk desk("VELMORA 4200");
  desk.ecr.setRecord(32, 0, 2, {"PANE", "1,50"});
  download(desk, "ROSSI", allGroups());
  const auto lengthPlace = [](const Database& database) {
    return database.format.numbers[std::size_t(descriptionField(database).kept.number - 1)].place;
  };
  Register smaller("VELMORA 4200");
  for (const Step& step : transferSteps())
    if (step.database != nullptr && step.database != &hourBands && step.database != &tickets)
      smaller.setFormat(step.database->protocol.number, lengthPlace(*step.database), 2);
  desk.open(smaller);
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(smaller.record(32, 0, 2), desk.ecr.record(32, 0, 2));

  const struct {
    const Database& database;
    int place;  // of the format number
    int value;
    int result;
  } cases[] = {{hourBands, lengthPlace(hourBands), 2, 1008},
               {tickets, lengthPlace(tickets), 2, 1011},
               {departments, 1, 0, 1001}};
  for (const auto& [database, place, value, result] : cases) {
    Register other("VELMORA 4200");
    other.setFormat(database.protocol.number, place, value);
    const QStringList before = other.dump();
    desk.open(other);
    expectBox(desk.session.texts[words::doesNotFitRegister]);
    EXPECT_EQ(uploadConfiguration(desk.session, allGroups(), report), result);
    EXPECT_EQ(other.dump(), before);
  }
}

// They have their decimals on every register.
TEST(Transfer, LoadsPercentagesIntoARegisterWithoutDecimals) {
  LinkedDesk desk;
  desk.ecr.setRecord(35, 1, 1, {"SCONTO", "12,50"});
  download(desk, "ROSSI");
  Register other("VELMORA 240");
  other.setFormat(35, 1, 0);
  desk.open(other);
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, databases, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(other.record(35, 1, 1), desk.ecr.record(35, 1, 1));
}

TEST(Transfer, LeavesARegisterWithoutDecimalsAsItIs) {
  LinkedDesk desk;
  for (const int database : {30, 31, 32}) {
    desk.ecr.setFormat(database, 1, 0);
    desk.ecr.memory().database(database)->clear();
  }
  download(desk, "ROSSI", allGroups());
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(desk.ecr.format(31, 1), 0);
  EXPECT_EQ(amountDecimals(desk.session, barCodePlus, fileFormat(desk.session, barCodePlus)), 0);
}

// Older operators beside newer formats would be cut to their size by every later load.
TEST(Transfer, ReadsAllThatBelongsToTheFormats) {
  LinkedDesk desk("VELMORA 180");
  download(desk, "ROSSI", allGroups());
  desk.ecr.setRecords(38, 0, desk.ecr.records(38, 0) + 4);
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, databases, report), 0);
  EXPECT_EQ(report.fates["OPE"], Fate::Done);
  EXPECT_EQ(report.fates.count("PEX"), 0U);
  const QStringList before = desk.ecr.dump().filter("OPE ");
  ASSERT_EQ(uploadConfiguration(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(desk.ecr.dump().filter("OPE "), before);
}

TEST(Transfer, NamesTheFileWithoutWhichNoFormatsAreSent) {
  LinkedDesk desk("VELMORA 4200");
  download(desk, "ROSSI", allGroups());
  platform::deleteFile(desk.file("Descr.TAS"));
  Register other("VELMORA 4200");
  other.setRecords(32, 0, 3);
  desk.open(other);
  expectBox(desk.session.texts[Text{1332}] + "Descr.TAS");
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, allGroups(), report), 1001);
  EXPECT_TRUE(report.says("Descr.TAS"));
}

TEST(Transfer, TellsTheHistoryOfADatabaseThatIsLeftEmpty) {
  const struct {
    const char* model;
    QByteArray refused;  // to write
    int code;
    Text name;
    Text loss;
    int result;
  } cases[] = {
      {"VELMORA 240", devices::encodeCall({"NDB", "Request", "36", "3620"}), 12, Text{120}, clearedAndNotLoaded,
       NotComplete},
      {"VELMORA 240", "$3119", 12, words::barCodePlus, clearedAndNotLoaded, NotComplete},
      {"VELMORA 240", "$3119", pluMemoryFull, words::barCodePlus, Text{1622}, NotComplete},
      {"VELMORA 180", {}, 0, Text{186}, clearedAndNotLoaded, 0},  // its accounts are never loaded
  };
  for (const auto& [model, refused, code, name, loss, result] : cases) {
    SCOPED_TRACE(model);
    LinkedDesk desk(model);
    download(desk, "ROSSI", allGroups());
    if (!refused.isEmpty())
      desk.ecr.inject({Fault::Kind::Refuse, refused, code, -1});
    Report report;
    EXPECT_EQ(uploadConfiguration(desk.session, allGroups(), report), result);
    const QStringList losses = readHistory(desk.session.configurationFolder).filter(desk.session.texts[loss]);
    EXPECT_EQ(losses.size(), 1);
    EXPECT_TRUE(losses.join(u'|').contains(desk.session.texts.trimmed(name))) << losses.join(u'|').toStdString();
  }
}

TEST(Transfer, CallsNothingClearedThatTheRegisterHasKept) {
  const struct {
    QByteArray clear, write;
    std::vector<Text> boxes;
  } cases[] = {
      {"#NDB%Clear", devices::encodeCall({"NDB", "Request", "36", "3620"}), {}},
      {"$3104", "$3119", {Text{819}}},
  };
  for (const auto& [clear, write, boxes] : cases) {
    LinkedDesk desk;
    download(desk, "ROSSI", allGroups());
    for (const QByteArray& command : {clear, write})
      desk.ecr.inject({Fault::Kind::Refuse, command, 12, -1});
    for (const Text box : boxes)
      expectBox(desk.session.texts[box]);
    Report report;
    EXPECT_EQ(uploadConfiguration(desk.session, allGroups(), report), NotComplete);
    EXPECT_EQ(readHistory(desk.session.configurationFolder).filter(desk.session.texts[clearedAndNotLoaded]),
              QStringList());
  }
}

TEST(Transfer, EndsWhenTheRegisterFallsSilentWhileItIsCleared) {
  LinkedDesk desk;
  download(desk, "ROSSI");
  desk.session.link().databases.setTimeout(100);
  desk.ecr.forgetCommands();
  const QByteArray clear = "#NDB%Clear";
  desk.ecr.inject({Fault::Kind::Silence, clear, 0, -1});
  Report report;
  EXPECT_NE(uploadConfiguration(desk.session, databases, report), 0);
  EXPECT_EQ(std::ranges::count_if(desk.ecr.commands(), [&](const QByteArray& each) { return each.startsWith(clear); }),
            2);
  EXPECT_TRUE(report.says(desk.session.texts[Text{1220}]));
  EXPECT_TRUE(readHistory(desk.session.configurationFolder).last().contains(desk.session.texts[Text{1223}]));
}

// The technician has put the cable into the next register.
TEST(Transfer, LeavesAnotherRegisterAlone) {
  LinkedDesk desk("VELMORA 4200");
  download(desk, "ROSSI");
  const auto files = desk.files();
  const auto load = [](Session& session, const Groups& groups, Report& report, std::span<const Step> steps) {
    return uploadConfiguration(session, groups, report, steps);
  };
  const auto expectRefusal = [&](const auto& transfer, Text reason) {
    const QStringList before = desk.ecr.dump();
    Report report;
    EXPECT_EQ(transfer(desk.session, databases, report, transferSteps()), NotComplete);
    EXPECT_TRUE(report.says(" (" + desk.session.texts[reason])) << report.lines.join('\n').toStdString();
    EXPECT_EQ(desk.ecr.dump(), before);
    EXPECT_EQ(desk.files(), files);
  };
  desk.ecr.setIdentity("KRV1800", "V1.10", "R1.1.0");
  expectRefusal(load, otherRegister);
  expectRefusal(downloadConfiguration, otherRegister);

  desk.ecr.setIdentity("KRV4100", "V1.10", "R1.1.0");
  desk.ecr.setParameter("text", 96, "P.IVA 99");
  expectBox("P.IVA 99", platform::boxes::Reply::No);
  expectRefusal(load, Text{1738});
  download(desk, "BIANCHI");  // which harms nobody
}

// What a register does not have stays in its customer's configuration, since it may have refused by mistake. In another
// customer's it goes, or the next load would bring it to this one.
TEST(Transfer, KeepsNothingOfAnotherCustomer) {
  constexpr Mover lacking{.download = [](Session&, Progress&) { return Outcome::absent(); }};
  std::vector<Step> steps;
  for (Step step : transferSteps()) {
    if (step.file != datafiles::departments)
      step.mover = &lacking;
    steps.push_back(step);
  }
  const struct {
    Language language;
    const char *name, *lastLine;
    bool isOtherShops;
  } cases[] = {
      {Language::Italian, "BAR ROSSI", "P.IVA 2", true},
      {Language::Italian, "BIANCHI", "P. IVA 1", false},
      {Language::Italian, "BIANCHI", "P.IVA/C.F.", true},  // has no number, so the names tell
      {Language::Italian, "Bar Rossi", "P.IVA/C.F.", false},
      {Language::German, "BIANCHI", "P.IVA 1", true},
      {Language::German, "Bar Rossi", "TEL. 2", false},
      {Language::German, "", "TEL. 2", false},
      {Language::Italian, "ALIMENTARI ESEMPIO", "P.IVA 01234567890", false},  // a new register's
      {Language::German, "EXAMPLE FOODS", "VAT NO. 123456789", false},
  };
  for (const Language language : {Language::Italian, Language::German}) {
    LinkedDesk desk(language == Language::Italian ? "VELMORA 4200" : "VELMORA 4200I", language);
    const auto setHeader = [&desk](const char* name, const char* lastLine) {
      desk.ecr.setParameter("text", 82, name);
      desk.ecr.setParameter("text", desk.session.facts.taxLine(), lastLine);
    };
    setHeader("BAR  ROSSI", "P.IVA 1");
    download(desk, "ALFA", allGroups());
    const auto former = desk.files();
    for (const auto& each : cases) {
      if (each.language != language)
        continue;
      SCOPED_TRACE(QStringLiteral("%1, %2").arg(each.name, each.lastLine).toStdString());
      for (const auto& [name, content] : former)
        platform::writeFile(desk.file(name), content);
      setHeader(each.name, each.lastLine);
      Report report;
      EXPECT_EQ(downloadConfiguration(desk.session, allGroups(), report, steps), 0);
      for (const auto& [name, content] : former) {
        const bool isReplaced = !name.startsWith("Descr.") || name.startsWith("Descr.RE") || name == "Descr.QZV";
        EXPECT_EQ(platform::fileExists(desk.file(name)), isReplaced || !each.isOtherShops) << name.toStdString();
      }
      EXPECT_EQ(checkConfiguration(desk.session), 0);
      const QString deleted = desk.session.texts.trimmed(datafiles::customerAccounts.name) + desk.session.texts[colon] +
                              desk.session.texts[otherShopsDataDeleted];
      EXPECT_EQ(report.says(deleted), each.isOtherShops) << report.lines.join('\n').toStdString();
      EXPECT_EQ(
          readHistory(desk.session.configurationFolder).last().endsWith(desk.session.texts[otherShopsDataDeleted]),
          each.isOtherShops);
    }
  }
}

// One answer of the opening tells which of the register's texts is the shop's tax number.
TEST(Transfer, KeepsTheTaxNumberWhateverTheOpeningHeard) {
  const QString number = "P.IVA 55555555555";
  LinkedDesk desk("VELMORA 4200");
  desk.choose("ROSSI");
  const std::vector steps{stepOf(datafiles::descriptors)};
  const Groups settings{Group::Settings};
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, settings, report, steps), 0);
  desk.ecr.setParameter("text", 96, number);
  desk.open(desk.ecr);
  desk.session.link().close();
  const int questions = 60;
  int loads = 0;
  for (int place = 0; place < questions; ++place) {
    desk.ecr.forgetCommands();
    desk.ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = 2, .after = place});
    if (desk.session.link().open([](const QString&) { return false; }).accepted) {
      desk.ecr.clearFaults();
      uploadConfiguration(desk.session, settings, report, steps);
      ++loads;
    }
    desk.ecr.clearFaults();
    desk.session.link().close();
    EXPECT_EQ(desk.ecr.dump().filter(number).size(), 1) << place;
  }
  EXPECT_GE(loads, 2);
}

// It was done, and only its answer lost: the register tells that it is empty.
TEST(Transfer, GoesOnAfterAClearingThatWasNotHeard) {
  const struct {
    const char* model;
    const char* command;
    Groups groups;
  } cases[] = {
      {"VELMORA 240", "#NDB%Clear", databases},
      {"VELMORA 360", "$3821", {Group::Operators}},
      {"VELMORA 240", "$3104!0!4", {Group::BarCodePlu}},
      {"VELMORA 420", "$1092!0!3", allGroups()},
  };
  for (const auto& [model, command, groups] : cases) {
    SCOPED_TRACE(command);
    LinkedDesk desk(model);
    desk.choose("ROSSI");
    Report report;
    ASSERT_EQ(downloadConfiguration(desk.session, allGroups(), report), 0);
    ASSERT_EQ(uploadConfiguration(desk.session, groups, report), 0);
    const QStringList loaded = desk.ecr.dump();
    desk.ecr.inject({.kind = Fault::Kind::Garble, .command = command});
    EXPECT_EQ(uploadConfiguration(desk.session, groups, report), 0);
    EXPECT_FALSE(report.says("998")) << report.lines.join('\n').toStdString();
    EXPECT_EQ(desk.ecr.dump(), loaded);
  }
}

// A register that holds nothing has not got its new sizes for that.
TEST(Transfer, FormatsAnEmptyRegisterThoughTheOrderGetsLost) {
  LinkedDesk desk("VELMORA 420");
  download(desk, "ROSSI", allGroups());
  const QStringList all = desk.ecr.dump().filter(QRegularExpression("^(REP|PEX) "));
  for (const char* const command : {"$1092!0!3", "$3104!0!4"}) {
    SCOPED_TRACE(command);
    Register other("VELMORA 420");
    other.setRecords(32, 0, 3);
    other.memory().database(32)->clear();
    desk.open(other);
    other.inject({.kind = Fault::Kind::Silence, .command = command});
    desk.session.link().channel.setAnswerTimeout(100);
    Report report;
    EXPECT_EQ(uploadConfiguration(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
    EXPECT_EQ(other.dump().filter(QRegularExpression("^(REP|PEX) ")), all);
  }
}

TEST(Transfer, SparesARegisterTheRecordsThatItsClearingHasLeft) {
  LinkedDesk desk("VELMORA 4200");
  constexpr int first = 7;
  desk.ecr.setRecords(30, 0, 500);
  desk.ecr.setRecord(30, 0, first, {"PANE", "1,20"});
  download(desk, "ROSSI");
  desk.ecr.forgetCommands();
  Report report;
  int counted = 0;
  report.onCount = [&](int done) { counted = report.fates["PIN"] == Fate::Running ? done : counted; };
  ASSERT_EQ(uploadConfiguration(desk.session, databases, report), 0);
  EXPECT_EQ(counted, 500);
  EXPECT_EQ(desk.ecr.record(30, 0, first).first(), "PANE");
  const auto isSent = [](const QByteArray& command) { return command.contains("3020"); };
  EXPECT_LT(std::ranges::count_if(desk.ecr.commands(), isSent), 500 / 2);
}

// Waiting for it again with each database would take minutes.
TEST(Transfer, EndsWhenTheRegisterFallsSilent) {
  LinkedDesk desk;
  desk.choose("ROSSI");
  desk.session.link().channel.setAnswerTimeout(100);
  desk.session.link().databases.setTimeout(100);
  Report report;
  report.onCount = [&](int) {
    if (report.fates["PAY"] == Fate::Running)
      desk.ecr.inject({Fault::Kind::Silence, "", 0, -1});
  };
  EXPECT_EQ(downloadConfiguration(desk.session, databases, report), NotComplete);
  for (const auto& [file, fate] : report.fates)
    EXPECT_TRUE(fate == Fate::Failed || fate == Fate::PassedOver) << file.toStdString();
  EXPECT_EQ(report.lines.filter("    DB ").last(), "    DB " + desk.session.texts.trimmed(datafiles::payments.name));
  EXPECT_FALSE(report.finished);
  EXPECT_EQ(platform::filesIn(desk.session.configurationFolder), QStringList("ConfInfo.DAT"));
}

TEST(Transfer, LostLinkLeavesWhatWasThere) {
  LinkedDesk desk;
  const Texts& texts = desk.session.texts;
  download(desk, "ROSSI");
  const auto before = desk.files();
  program(desk.ecr);
  Report report;
  report.onCount = [&](int) {
    if (report.fates["PAY"] == Fate::Running)
      desk.ecr.dropLines();
  };
  const auto expectEnd = [&](std::initializer_list<Text> lines) {
    expectBox(texts[words::registerOffLine]);
    expectBox(texts.lines(lines));
  };

  // An older configuration, which also was the last one that a download made.
  desk.session.transferMode = TransferMode::Download;
  expectEnd({downloadInterrupted, reconnectAndRepeat});
  EXPECT_THROW(downloadConfiguration(desk.session, databases, report), platform::ProgramEnded);
  EXPECT_EQ(desk.files(), before);

  // A new one goes again.
  desk.open(desk.ecr);
  desk.choose("BIANCHI");
  expectEnd({downloadInterrupted, Text{656}, reconnectAndRepeat});
  EXPECT_THROW(downloadConfiguration(desk.session, databases, report), platform::ProgramEnded);
  EXPECT_EQ(platform::foldersIn(desk.suite.program() + "/Clienti"), QStringList("ROSSI"));

  desk.open(desk.ecr);
  desk.choose("ROSSI");
  desk.session.transferMode = TransferMode::Upload;
  expectEnd({Text{658}, Text{661}, reconnectAndRepeat});
  EXPECT_THROW(uploadConfiguration(desk.session, databases, report), platform::ProgramEnded);
  auto after = desk.files();
  after["Storico.txt"] = before.at("Storico.txt");  // tells which databases were sent
  EXPECT_EQ(after, before);
}

TEST(Transfer, NamesMissingFilesAndLeavesTheirDatabasesAlone) {
  LinkedDesk desk;
  program(desk.ecr);
  download(desk, "ROSSI");
  platform::deleteFile(desk.file("Descr.PAY"));
  Register other("VELMORA 240");
  const QStringList before = other.dump();
  desk.open(other);
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, databases, report), NotComplete);
  EXPECT_EQ(report.fates["PAY"], Fate::Failed);
  EXPECT_EQ(report.fates["REP"], Fate::Done);
  EXPECT_TRUE(report.says("DB FORME DI PAGAMENTO"));
  EXPECT_EQ(other.dump().filter("PAY "), before.filter("PAY "));
  EXPECT_EQ(other.record(32, 0, 1).first(), "PESCE");

  // Registers with customer accounts take their databases together or not at all.
  LinkedDesk extended("VELMORA 360");
  download(extended, "VERDI");
  platform::deleteFile(extended.file("Descr.ORA"));
  program(extended.ecr);
  const QStringList all = extended.ecr.dump();
  Report refused;
  EXPECT_EQ(uploadConfiguration(extended.session, databases, refused), NotComplete);
  EXPECT_TRUE(refused.says(extended.session.texts[words::cannotBeLoaded]));
  EXPECT_EQ(extended.ecr.dump(), all);
}

// Steps whose data do not matter.
Outcome takesPart(Session& session, Progress& progress) {
  progress.line("moved " + session.configurationFolder.section('/', -1));
  return Outcome::done();
}
Outcome fails(Session&, Progress&) {
  return Outcome::failed();
}
Outcome isAbsent(Session&, Progress&) {
  return Outcome::absent();
}
constexpr Mover takingPart{takesPart, takesPart};
constexpr Mover failing{fails, fails};
constexpr Mover absent{isAbsent, isAbsent};
constexpr Mover neverRead{isAbsent, takesPart};

TEST(Transfer, GoesOnAfterAFailure) {
  LinkedDesk desk;
  program(desk.ecr);
  const Step steps[] = {stepOf(datafiles::flags, &failing), stepOf(datafiles::descriptors, &absent),
                        stepOf(datafiles::hourBands)};
  desk.choose("ROSSI");
  Report report;
  EXPECT_EQ(downloadConfiguration(desk.session, {Group::Settings, Group::Databases}, report, steps), NotComplete);
  EXPECT_EQ(report.fates,
            (std::map<QString, Fate>{{"FLG", Fate::Failed}, {"DES", Fate::PassedOver}, {"ORA", Fate::Done}}));
  EXPECT_TRUE(readValidity(desk.session.configurationFolder, 8).present);
  const QStringList history = readHistory(desk.session.configurationFolder);
  EXPECT_EQ(history.filter(desk.session.texts[words::fromRegister]).size(), 1) << history.join('\n').toStdString();
}

TEST(Transfer, ClearsOperatorsTicketsAndPromotionsByCommand) {
  const Step steps[] = {stepOf(datafiles::operators, &takingPart), stepOf(datafiles::tickets, &takingPart)};
  for (const char* const model : {"VELMORA 360", "VELMORA 150"}) {
    LinkedDesk desk(model);
    desk.choose("ROSSI");
    for (const Step& step : steps)
      writeSealed(desk.session, step.file);
    desk.ecr.inject({Fault::Kind::Refuse, "$3821!0!2", 7});
    Report report;
    const bool clears = QString(model) == "VELMORA 360";
    EXPECT_EQ(uploadConfiguration(desk.session, {Group::Operators, Group::Databases}, report, steps),
              clears ? NotComplete : 0);
    EXPECT_EQ(desk.ecr.commands().size(), clears ? 15u : 6u) << model;
    EXPECT_EQ(report.says("Clean OPE (b): 7"), clears) << report.lines.join('\n').toStdString();
    EXPECT_EQ(report.lines.filter("moved ROSSI").size(), clears ? 2 : 1);
  }
}

TEST(Transfer, NamesWhatTheModelIsNotSent) {
  const struct {
    const char* model;
    Text line;
    qsizetype times;
    std::vector<QString> marked;
  } cases[] = {
      {"VELMORA 1800", Text{379}, 3, {"LIV", "TAV", "VAR"}},
      {"VELMORA 420", levelsLeftOut, 1, {"TAS"}},
      {"VELMORA 240", levelsLeftOut, 0, {}},
  };
  for (const auto& [model, line, times, marked] : cases) {
    SCOPED_TRACE(model);
    LinkedDesk desk(model);
    download(desk, "ROSSI", allGroups());
    Report report;
    EXPECT_EQ(uploadConfiguration(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
    EXPECT_EQ(report.lines.filter(desk.session.texts.trimmed(line)).size(), times);
    for (const QString& file : marked)
      EXPECT_EQ(report.fates[file], Fate::PassedOver) << file.toStdString();
  }
}

TEST(Transfer, KnowsWhatALoadEmptiesForGood) {
  LinkedDesk desk("VELMORA 180");
  download(desk, "ROSSI", allGroups());
  const Steps lost = clearedForGood(desk.session, allGroups());
  ASSERT_EQ(lost.size(), 1u);
  EXPECT_EQ(lost.front()->file, datafiles::customerAccounts);
  EXPECT_TRUE(clearedForGood(desk.session, databases).empty());  // which leaves the formats as they are
}

// What a register is never rid of is written over, so the others do without it.
TEST(Transfer, LoadsWhatIsThereWhenOnlyAnOverwrittenDatabaseIsMissing) {
  const Step steps[] = {stepOf(datafiles::departments), stepOf(datafiles::promotions, &neverRead)};
  for (const char* const model : {"VELMORA 420", "VELMORA 360"}) {
    LinkedDesk desk(model);
    desk.ecr.inject({Fault::Kind::Refuse, "$1092", 3, -1});
    desk.choose("ROSSI");
    Report report;
    ASSERT_EQ(downloadConfiguration(desk.session, databases, report, steps), 0);
    EXPECT_EQ(uploadConfiguration(desk.session, databases, report, steps), NotComplete);
    const bool clearsPromotions = QString(model) == "VELMORA 360";
    EXPECT_EQ(report.fates["REP"], clearsPromotions ? Fate::Failed : Fate::Done) << model;
  }
}

// A header and a record with format numbers, as bar-code PLUs have them.
void writeBarCodePlu(const LinkedDesk& desk, double occupied) {
  platform::Record header(210, ' ');
  header.setText(175, 6, u"0");
  header.setText(101, 50, u"PLU 1.0");
  for (int number = 1; number <= 12; ++number)
    header.setWord(149 + 2 * number, number == 1 || number == 8 ? qint16{0} : qint16(number));
  header.setReal(181, occupied);
  constexpr qint16 further[] = {1, 3, 0, 2, 13};
  for (int number = 1; number <= 5; ++number)
    header.setWord(187 + 2 * number, further[number - 1]);
  platform::Record validity(210);
  validity.setWord(0, 10);
  validity.setWord(64, 20);
  writeSealed(desk.session, datafiles::barCodePlus, header.bytes() + validity.bytes());
}

TEST(Transfer, FormatsBarCodePluWithTheConfigurationsNumbers) {
  const Step steps[] = {stepOf(datafiles::barCodePlus, &takingPart)};
  const Groups group{Group::BarCodePlu};
  LinkedDesk desk;
  desk.choose("ROSSI");
  const Texts& texts = desk.session.texts;
  const auto upload = [&] {
    Report report;
    desk.ecr.forgetCommands();
    EXPECT_EQ(uploadConfiguration(desk.session, group, report, steps), 0);
    return report;
  };

  writeBarCodePlu(desk, 0);
  EXPECT_EQ(upload().fates["PEX"], Fate::PassedOver);  // it has named the PLUs that are gone
  const std::vector<QByteArray>& commands = desk.ecr.commands();
  for (const char* const question : {"$1092!0!1!1", "$3102!7"})
    EXPECT_EQ(std::ranges::count(commands, QByteArray(question)), 1) << question;
  const auto format = std::span(commands).last(4);
  EXPECT_EQ(format[0], "$3104!0!1'PLU 1.0!2!3!2!4!7!5!6 !9\"10\"11\"12 !1  !2");
  EXPECT_EQ(format[1], "$3104!0!2\"10" + QByteArray(31, ' '));
  EXPECT_EQ(format[2], "$3104!0!3\"20" + QByteArray(31, ' '));
  EXPECT_EQ(format[3], "$3104!0!4");

  // The register has less room: the user decides, and without his consent it keeps its own.
  writeBarCodePlu(desk, 1e9);
  expectBox(texts[loadAllTheSame], platform::boxes::Reply::No);
  Report declined = upload();
  EXPECT_EQ(declined.fates["PEX"], Fate::PassedOver);
  EXPECT_TRUE(declined.says(texts[Text{824}]));
  EXPECT_EQ(commands.size(), 7u);
  expectBox(texts[loadAllTheSame], platform::boxes::Reply::Yes);
  EXPECT_EQ(upload().fates["PEX"], Fate::Done);
}

TEST(NewConfiguration, ComesFromTheDefaultOneOfTheModel) {
  LinkedDesk desk("VELMORA 4200");
  program(desk.ecr);
  download(desk, "Default_V4100");
  for (const char* const name : {"Descr.LIV", "Descr.TAV", "Descr.VAR"})
    platform::deleteFile(desk.file(name));
  const auto defaults = desk.files();
  desk.session.link().close();
  desk.choose("ROSSI");
  Report report;
  ASSERT_EQ(createConfigurationFiles(desk.session, databases, report), 0);
  EXPECT_EQ(configurations(desk.session), QStringList("ROSSI"));
  EXPECT_TRUE(desk.session.createdFolder.isEmpty());
  EXPECT_EQ(checkConfiguration(desk.session), 0);
  const auto files = desk.files();
  for (const char* const name : {"Descr.REP", "Descr.ORA", "Descr.QZV"})
    EXPECT_EQ(files.at(name), defaults.at(name)) << name;

  // What the default configuration lacks is made without data.
  EXPECT_EQ(files.at("Descr.LIV").size(), 3100);
  EXPECT_EQ(files.at("Descr.LIV").mid(3050), QByteArray(42, ' ') + "7" + QByteArray(7, ' '));
  EXPECT_EQ(files.at("Descr.TAV").size(), 7650);
  EXPECT_EQ(files.at("Descr.VAR").size(), 3900);
  EXPECT_EQ(report.fates["LIV"], Fate::Done);
}

TEST(NewConfiguration, IsNotCompleteWithoutAFileThatItNeeds) {
  LinkedDesk desk("VELMORA 180");
  const Texts& texts = desk.session.texts;
  download(desk, "Default_V180", allGroups());
  const QString defaults = desk.session.configurationFolder;
  desk.choose("ROSSI");
  const auto fillWithout = [&](const char* name, int result) {
    platform::deleteFile(defaults + '/' + name);
    Report report;
    EXPECT_EQ(createConfigurationFiles(desk.session, databases, report), result) << name;
    return report;
  };

  // The operators come with the databases here, as they do not from a register.
  Report report = fillWithout("Descr.CCI", 0);
  EXPECT_EQ(report.lines.first(5), (QStringList{"    DB " + texts[datafiles::customerAccounts.name], texts[Text{803}],
                                                "   ", "    DB " + texts.trimmed(words::operators), "    OK."}));
  EXPECT_EQ(report.lines.last(3), (QStringList{texts[datafiles::formats.name], "    OK.", "   "}));
  EXPECT_TRUE(readHistory(desk.session.configurationFolder)
                  .last()
                  .endsWith("DB FORMATTAZIONE " + texts[words::copiedFromDefault]));

  EXPECT_EQ(fillWithout("Descr.QZV", NotComplete).lines.last(3),
            (QStringList{texts[datafiles::formats.name], "    KO.", "   "}));
  report = fillWithout("Descr.REP", NotComplete);
  EXPECT_TRUE(report.says(texts[words::departments] + "\n    KO.\n"));
  EXPECT_EQ(report.fates["REP"], Fate::Failed);
}

TEST(NewConfiguration, IsRefusedWithoutADefaultOne) {
  LinkedDesk desk("VELMORA 4200ITB");
  desk.choose("ROSSI");
  Report report;
  expectBox(desk.session.texts[words::notForThisModel]);
  EXPECT_EQ(createConfigurationFiles(desk.session, databases, report), NotComplete);

  LinkedDesk notInstalled("VELMORA 420");
  notInstalled.choose("ROSSI");
  expectBox("CREANUOVACONFIGURAZIONE :  76");
  EXPECT_EQ(createConfigurationFiles(notInstalled.session, databases, report), NotComplete);
  EXPECT_EQ(platform::filesIn(notInstalled.session.configurationFolder), QStringList("ConfInfo.DAT"));
}

}  // namespace

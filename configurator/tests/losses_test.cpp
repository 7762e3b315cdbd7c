#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/selection.h"
#include "configurator/databases/editor/recordwindow.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/parameters/tablefile.h"
#include "configurator/databases/tests/bytes.h"
#include "configurator/keyboard/classic/keyboardwindow.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/settings/settingspages.h"
#include "configurator/settings/settingswindow.h"
#include "configurator/tests/differences.h"
#include "configurator/tests/program.h"
#include "configurator/tests/shops.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/tests/registerdata.h"
#include "configurator/workspace/tests/hands.h"
#include "platform/ansi.h"
#include "simulator/memory/memory.h"

// A register goes on selling after its download. Whatever a later load takes from it, the user must read.
namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::boxes::Reply;

constexpr auto sendingFinished = Text{781};
constexpr auto clearedAndNotReloaded = Text{1306};
constexpr auto shortenedByFile = Text{1403};
constexpr auto balancesAreLost = Text{1410};
constexpr auto stockIsReplaced = Text{1411};
constexpr auto unreadableAreEmptied = Text{1412};
constexpr auto registerKeepsTotals = Text{1416};
constexpr auto registerKeepsHeader = Text{1419};
constexpr auto sendStockToo = Text{1425};
constexpr auto notFullyRestored = Text{1428};
constexpr auto refusedAreKept = Text{1764};
constexpr auto allAreDeleted = Text{1824};
constexpr auto othersAreDeleted = Text{2142};

// All that the register holds, also what its customers owe, which no configuration gives it.
Dump allDataOf(Register& ecr) {
  Dump lines = ecr.dump();
  simulator::Database* const accounts = ecr.memory().database(customerAccounts.protocol.number);
  for (int number = 1; accounts != nullptr && number <= accounts->recordCount(1); ++number)
    lines += QStringLiteral("balance %1: ").arg(number) +
             accounts->find(1, QString::number(number))->mid(std::ssize(accounts->layout().fields)).join(u';');
  return lines;
}

void sellForAWeek(Register& ecr) {
  simulator::Memory& memory = ecr.memory();
  if (simulator::Database* const accounts = memory.database(customerAccounts.protocol.number)) {
    QStringList& account = *accounts->find(1, "2");
    for (qsizetype field = std::ssize(accounts->layout().fields); field < account.size(); ++field)
      account[field] = QString::number(12 + field) + ",50";
  }
  const struct {
    const Database& database;
    int stock;  // the field, and the format number that tells its width
  } stocks[] = {{internalPlu, 13}, {barCodePlu, 13}, {departments, 14}};
  for (const auto& [described, stock] : stocks) {
    simulator::Database& database = databaseOnRegister(ecr, described);
    if (database.formatNumberAt(stock) != 0)
      (*database.find(1, database.layout().hasCodes ? database.codes(1).first() : "2"))[stock] = "42";
  }
  constexpr int ean13 = 1;
  databaseOnRegister(ecr, barCodePlu).insert(ean13, "8000000009999", {"NUOVO"});  // scanned at the till
  for (const auto& [id, total] : memory.parameters.all("register"))
    if (id != 1 && id != 4)
      ecr.setParameter("register", id, QString::number(total.value.section(u',', 0, 0).toInt() + 3));
}

// The databases in which a register has any record, and the restaurant's tables and modifiers if it has any.
std::set<QString> filledDatabases(const Dump& lines) {
  std::set<QString> names;
  for (const QString& line : lines.filter(QRegularExpression("^[A-Z]{3} [0-9]+ [^:]+: .*[1-9A-Z]")))
    names.insert(kindOf(line));
  for (const auto& [name, rows] :
       {std::pair("TAV", "^text +10(2..|300): .*[1-9A-Z]"), {"VAR", "^text +104..: .*[1-9A-Z]"}})
    if (!lines.filter(QRegularExpression(rows)).isEmpty())
      names.insert(name);
  return names;
}

// Writes into all text fields of each database's first record. A field without room for the text stays as it is.
void writeIntoEveryText(Register& ecr, const QString& text) {
  for (auto& [number, database] : ecr.memory().databases)
    for (qsizetype field = 0; !database.layout().hasCodes && field < std::ssize(database.layout().fields); ++field)
      if (database.layout().fields[std::size_t(field)].content == simulator::Content::Text)
        database.update(1, "1", QStringList(field, QString()) << text);
}

// Files have less room for some texts than the register, and shorten this one.
const QString longText = "Porta la merce dopo due ore, dal cortile, e suona due volte al campanello";

// The lines of a receipt's header with their logos and attributes, and the totals.
Dump headerAndTotalsOf(const Register& ecr) {
  return ecr.dump().filter(
      QRegularExpression("^(text +(8[2-9]|9[0-6])|"                  // the lines of the header
                         "number +(19[6-9]|20[01]|21[6-9]|22[01])|"  // their logos and attributes
                         "register +([6-9]|[1-4][0-9])):"));         // totals
}

// Where a load leaves a register other than it was, and what the user reads of it. Places and models are regular
// expressions.
struct Explanation {
  const char* places;
  const char* models;
  std::optional<Text> reported{};  // none: nobody loses anything
};
// clang-format off
constexpr Explanation explanations[] = {
    {"IVA 1 9 .*", ".*"},                          // the register minds its own rate itself
    {"TAS 1 .* #13", "VELMORA (1800|4200).*"},     // a touch key's font goes with its size
    {"balance .*", ".*", balancesAreLost},
    {"(balance|CCI) .*", "VELMORA 180", clearedAndNotReloaded},
    {"(PIN|PEX) .* #14", ".*", stockIsReplaced},
    {"REP .* #15", ".*", stockIsReplaced},
    {"PEX 1 8000000009999.*", ".*", othersAreDeleted},
};
// clang-format on

// Its configuration has been downloaded from its register.
class EveryShop : public ::testing::TestWithParam<common::RegisterModel> {
 protected:
  EveryShop() {
    setUp(desk.ecr, Shop::First);
    desk.linkTo(desk.ecr);
    desk.openNewConfiguration("ROSSI");
    Report report;
    EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
  }

  bool isExplained(const Difference& difference, const QString& reported) const {
    return difference.after == platform::toUpperAnsi(difference.before) ||
           reported.contains(u' ' + difference.before + desk.session.texts[shortenedByFile]) ||
           std::ranges::any_of(explanations, [&](const Explanation& each) {
             return matches(each.models, model.name) && matches(each.places, difference.place) &&
                    (!each.reported || reported.contains(desk.session.texts[*each.reported]));
           });
  }

  void expectEveryLossNamed(const Dump& before, const Report& report) {
    const QString reported = (report.lines + readHistoryLines(desk.session.configurationFolder)).join(u'\n');
    QStringList silent;
    for (const Difference& difference : differences(before, allDataOf(desk.ecr)))
      if (!isExplained(difference, reported))
        silent += difference.reported();
    EXPECT_TRUE(silent.isEmpty()) << silent.join(u'\n').toStdString();
  }

  // False where the model has no default configuration.
  bool makeNewConfiguration() {
    const QString defaults = defaultConfigurationName(desk.session);
    if (defaults.isEmpty())
      return false;
    desk.suite.lend(platform::testing::inBuild("configurator/transfer/defaults/Clienti/") + defaults, "Clienti");
    desk.openNewConfiguration("BIANCHI");
    Report report;
    EXPECT_EQ(createFilesFromDefault(desk.session, allGroups(), report), 0);
    return true;
  }

  // The databases that an upload will empty, as the user is told before: those of which the configuration has no
  // records, and those that are cleared although the model does not accept their records.
  std::set<QString> reportedAsDeleted() {
    std::set<QString> names;
    for (const DataLoss& loss : findUploadLosses(desk.session, allGroups()))
      if (loss.text == desk.session.texts[allAreDeleted] || loss.text == desk.session.texts[clearedAndNotReloaded])
        names.insert(loss.step->file.abbreviation);
    return names;
  }

  // The databases that have records on the register, and none after an upload.
  std::set<QString> emptiedByAnUpload() {
    std::set<QString> emptied = filledDatabases(desk.ecr.dump());
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
    for (const QString& name : filledDatabases(desk.ecr.dump()))
      emptied.erase(name);
    return emptied;
  }

  bool registerHasStocks() const {
    constexpr int stockWidth = 13;  // the format number
    return desk.ecr.formatNumberAt(barCodePlu.protocol.number, stockWidth) != 0;
  }
  // Sends the configuration's bar-code PLUs to the register, which has them already.
  void sendAllArticles() {
    const PluFiles files(desk.session.configurationFolder);
    PluSelection allArticles;
    for (int number = 1; number <= files.recordCount(); ++number)
      allArticles[number] = PluSendMode::Modify;
    QStringList lines;
    sendSelection(desk.session, allArticles, [&lines](const QString& line) { lines += line; });
    EXPECT_TRUE(lines.contains(desk.session.texts[sendingFinished])) << lines.join(u'\n').toStdString();
  }
  // The fields of the register's bar-code PLUs that have changed since then. Some models are sent capitals only, which
  // is no change here.
  QStringList articleFieldsChangedSince(const Dump& before) const {
    QStringList places;
    for (const Difference& each : differences(before, recordsOnRegister(desk.ecr, {&barCodePlu})))
      if (each.after != platform::toUpperAnsi(each.before))
        places += each.place;
    return places;
  }

  // Writes longText wherever the register has room for it, downloads it and uploads it again. Returns all data that the
  // register had before.
  Dump moveLongTextsToFilesAndBack(Report& report) {
    writeIntoEveryText(desk.ecr, "Neu");  // stays where the register has no room for the long text
    writeIntoEveryText(desk.ecr, longText);
    const Dump before = allDataOf(desk.ecr);
    downloadFromRegister(desk.session, allGroups(), report);
    EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
    return before;
  }

  const common::RegisterModel& model = GetParam();
  LinkedDesk desk{model.name, model.has(common::International) ? Language::German : Language::Italian};
};

constexpr auto nameOf = [](const auto& each) { return QString(each.param.name).remove(u' ').toStdString(); };
INSTANTIATE_TEST_SUITE_P(Models, EveryShop, ::testing::ValuesIn(common::configurableModels()), nameOf);

// For what takes longer: they have all traits among them.
class TypicalShop : public EveryShop {};
std::vector<common::RegisterModel> typicalModels() {
  std::vector<common::RegisterModel> models;
  std::ranges::copy_if(
      common::configurableModels(), std::back_inserter(models), [](const common::RegisterModel& model) {
        return QStringList{"VELMORA 240", "VELMORA 360", "QLP120FX", "VELMORA 4200I"}.contains(model.name);
      });
  return models;
}
INSTANTIATE_TEST_SUITE_P(Models, TypicalShop, ::testing::ValuesIn(typicalModels()), nameOf);

// The configuration is a week old when it is loaded back into the shop's register. Before that, findUploadLosses()
// returns what the register will lose, for the question to the user. The log must name these losses and any others, and
// say that the register keeps its totals. After the upload nothing is left to lose.
TEST_P(EveryShop, LosesNothingInSilenceByALoad) {
  sellForAWeek(desk.ecr);
  const Dump before = allDataOf(desk.ecr);
  const DataLosses announced = findUploadLosses(desk.session, allGroups());
  Report report;
  ASSERT_EQ(uploadToRegister(desk.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
  expectEveryLossNamed(before, report);
  EXPECT_TRUE(report.says(desk.session.texts[registerKeepsTotals]));
  for (const DataLoss& loss : announced) {
    SCOPED_TRACE(loss.step->file.abbreviation);
    EXPECT_TRUE(report.says(loss.text)) << loss.text.toStdString();
    EXPECT_EQ(report.stepStateOf(loss.step->file), StepState::Skipped)
        << "a database with a loss must not count as done";
  }
  EXPECT_TRUE(findUploadLosses(desk.session, allGroups()).empty()) << "what has gone cannot go again";
}

// Results from NotComplete on say that an upload has left data out, or ended early. Those below say that the register
// has refused something.
bool tookEachRecord(int result) {
  return result >= NotComplete;
}

std::string groupName(Group group) {
  static const std::map<Group, std::string> names{{Group::Databases, "databases"}, {Group::BarCodePlu, "bar-code PLUs"},
                                                  {Group::Settings, "settings"},   {Group::Keyboard, "keyboard"},
                                                  {Group::Operators, "operators"}, {Group::Accounts, "accounts"}};
  return names.at(group);
}

// The configuration is a week old when one group of its data is loaded back into the shop's register. The upload may
// leave data out, but the register must take each record that it is sent, and the log must name what the register
// loses.
TEST_P(TypicalShop, LosesNothingInSilenceByALoadOfOneGroup) {
  for (const Group group : allGroups()) {
    SCOPED_TRACE(groupName(group));
    sellForAWeek(desk.ecr);
    const Dump before = allDataOf(desk.ecr);
    Report report;
    EXPECT_TRUE(tookEachRecord(uploadToRegister(desk.session, {group}, report)))
        << report.lines.join(u'\n').toStdString();
    expectEveryLossNamed(before, report);
  }
}

// A new configuration has no shop's header and no totals. An upload of it must leave the register's as they are.
TEST_P(EveryShop, KeepsItsHeaderAndTotalsWhenItGetsANewConfiguration) {
  if (!makeNewConfiguration())
    return;  // the model has no default configuration to copy
  const Dump before = headerAndTotalsOf(desk.ecr);
  Report report;
  ASSERT_EQ(uploadToRegister(desk.session, {Group::Settings}, report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(headerAndTotalsOf(desk.ecr), before);
  EXPECT_TRUE(report.says(desk.session.texts[registerKeepsHeader]));
}

void clearRecord(simulator::Database& database, int type, int record) {
  database.update(type, QString::number(record), QStringList(std::ssize(database.layout().fields), " "));
}

// A new configuration has few records. Before an upload of it, the user must be told of each database that it will
// empty, even if the shop has left the first record of each free.
TEST_P(EveryShop, IsToldWhichDatabasesANewConfigurationEmpties) {
  if (!makeNewConfiguration())
    return;  // the model has no default configuration to copy
  constexpr int firstType = 1, firstRecord = 1;
  for (auto& [number, database] : desk.ecr.memory().databases)
    clearRecord(database, firstType, firstRecord);
  const std::set<QString> told = reportedAsDeleted();
  EXPECT_EQ(told, emptiedByAnUpload());
}

// Clears the records of all databases but the bar-code PLUs, and the restaurant's tables and modifiers.
void clearAll(Register& ecr) {
  for (auto& [number, database] : ecr.memory().databases)
    for (int type = 1; !database.layout().hasCodes && type <= std::ssize(database.layout().recordCounts); ++type)
      for (int record = 1; record <= database.recordCount(type); ++record)
        clearRecord(database, type, record);
  for (const auto& [id, text] : std::map(ecr.memory().parameters.all("text")))
    if ((id >= restaurantTables.idOf(1) && id <= restaurantTables.idOf(restaurantTables.rows.count)) ||
        (id >= modifierTexts.idOf(1) && id <= modifierTexts.idOf(modifierTexts.rows.count)))
      ecr.setParameter("text", id, "");
}

// The configuration comes from the time when the register had no data. An upload does not clear all databases, but
// writes empty records over some: on registers that accept new sizes for their databases, because the file of the hour
// bands has been lost. The user must be told of each database and table that becomes empty.
TEST_P(EveryShop, IsToldWhichDatabasesAnEmptyConfigurationOverwrites) {
  clearAll(desk.ecr);
  Report report;
  EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
  setUp(desk.ecr, Shop::First);
  if (model.has(common::FormatQuery))
    platform::deleteFile(desk.file(datafiles::hourBands));
  const std::set<QString> told = reportedAsDeleted();
  std::set<QString> emptied = filledDatabases(desk.ecr.dump());
  uploadToRegister(desk.session, allGroups(), report);
  for (const QString& name : filledDatabases(desk.ecr.dump()))
    emptied.erase(name);
  if (model.has(common::TouchKeyTable))
    emptied.insert("TAS");  // an empty key still has a font, which looks like data here
  EXPECT_EQ(told, emptied);
}

// Clears all records that the user can fill.
void clearList(simulator::Database& list, int reservedOfEachType) {
  for (int type = 1; type <= std::ssize(list.layout().recordCounts); ++type)
    for (int number = 1; number <= list.recordCount(type) - reservedOfEachType; ++number)
      clearRecord(list, type, number);
}

void fillList(simulator::Database& list, int first, int last) {
  for (int number = first; number <= last; ++number)
    list.update(1, QString::number(number), {"GELATO"});
}

// The configuration comes from the time when the register had no articles, or no promotions. An upload would delete
// what it has since been given, and the user must be told so before: of one record behind a free one, of one in the
// middle of many free ones, and of ten at the end. Record 1 does not count, because the register refused to report it
// to the download, and gets it back after an upload.
TEST_P(TypicalShop, IsToldThatAnEmptyListDeletesItsRecords) {
  const struct {
    const char* name;
    const Database& described;
    int reserved;  // records at the end of each type that are the register's own
  } lists[] = {{"PIN", internalPlu, 0}, {"PRM", promotions, 1}};
  for (const auto& [name, described, reserved] : lists) {
    SCOPED_TRACE(name);
    simulator::Database* const list = desk.ecr.memory().database(described.protocol.number);
    const bool isOnThisModel = list != nullptr && list->recordCount(1) != 0;
    if (!isOnThisModel)
      continue;
    clearList(*list, reserved);
    constexpr int refusedRecord = 1, behindAFreeOne = 2;
    const int type = described.formatTable.hasTypes() ? 1 : described.protocol.type;
    desk.ecr.inject({.kind = simulator::Register::Fault::Kind::Refuse,
                     .command = readingOf(described, Address{type, refusedRecord}),
                     .times = questionAndRepetition});
    Report report;
    EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report), RecordsMissing)
        << report.lines.join(u'\n').toStdString();
    EXPECT_FALSE(reportedAsDeleted().contains(name)) << "the register's list is still as empty as the configuration's";
    fillList(*list, refusedRecord, refusedRecord);
    EXPECT_FALSE(reportedAsDeleted().contains(name)) << "the register gets its only record back";

    const int last = list->recordCount(1) - reserved;
    const struct {
      const char* records;
      int first, last;
    } sinceFilled[] = {{"one record behind a free one", behindAFreeOne, behindAFreeOne},
                       {"one record in the middle", last / 2 + 1, last / 2 + 1},
                       {"the last ten records", std::max(behindAFreeOne, last - 9), last}};
    for (const auto& [records, first, end] : sinceFilled) {
      clearList(*list, reserved);
      fillList(*list, first, end);
      EXPECT_TRUE(reportedAsDeleted().contains(name)) << records;
    }
  }
}

// On a model that has every database.
class ShopWithEverything : public EveryShop {};
INSTANTIATE_TEST_SUITE_P(Models, ShopWithEverything, ::testing::Values(*common::findModel(u"VELMORA 4200I")), nameOf);

// Before an upload, the register refuses a question once, because somebody is selling, or it refuses the question each
// time. It may lose the same data all the same, so the user must be told of everything that he is told of otherwise.
TEST_P(ShopWithEverything, IsToldOfEachLossWhateverQuestionTheRegisterRefuses) {
  sellForAWeek(desk.ecr);
  // How many articles only the register has is told by its memory alone.
  const auto announcedLosses = [this] {
    std::set<QString> losses;
    for (const DataLoss& loss : findUploadLosses(desk.session, allGroups()))
      if (!loss.text.startsWith(desk.session.texts[othersAreDeleted]))
        losses.insert(loss.step->file.abbreviation + (": " + loss.text));
    return losses;
  };
  desk.ecr.forgetCommands();
  const std::set<QString> losses = announcedLosses();
  EXPECT_FALSE(losses.empty());
  std::map<QByteArray, QByteArray> questions;  // the first of each kind, by its beginning
  for (const QByteArray& command : desk.ecr.commands())
    questions.emplace(command.left(8), command);
  constexpr int otherError = 7;
  for (const auto& [kind, question] : questions) {
    for (const int times : {1, always}) {
      SCOPED_TRACE((times == 1 ? "refused once: " : "always refused: ") + question.toStdString());
      desk.ecr.inject({.command = question, .value = otherError, .times = times});
      const std::set<QString> announced = announcedLosses();
      desk.ecr.clearFaults();
      EXPECT_TRUE(times == 1 ? announced == losses : std::ranges::includes(announced, losses))
          << QStringList(announced.begin(), announced.end()).join(u'\n').toStdString();
    }
  }
}

// The register has accounts that the configuration has no room for. An upload without the promotions' file clears no
// accounts, so only those that it writes over are lost.
TEST(AccountsThatAreNotCleared, AreAnnouncedAsDeletedOnlyIfTheyAreReplaced) {
  LinkedDesk desk("VELMORA 4200");
  simulator::Database& accounts = databaseOnRegister(desk.ecr, customerAccounts);
  clearList(accounts, 0);
  desk.openNewConfiguration("ROSSI");
  Report report;
  EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
  platform::deleteFile(desk.file(datafiles::promotions));
  const int inFile = accounts.recordCount(1);
  setRecordCount(desk.ecr, customerAccounts, inFile + 10);
  const auto isAnnounced = [&desk] {
    return std::ranges::any_of(findUploadLosses(desk.session, allGroups()),
                               [](const DataLoss& loss) { return loss.step->file == datafiles::customerAccounts; });
  };
  fillList(accounts, inFile + 5, inFile + 5);
  EXPECT_FALSE(isAnnounced());
  fillList(accounts, inFile, inFile);
  EXPECT_TRUE(isAnnounced());
  uploadToRegister(desk.session, allGroups(), report);
  EXPECT_EQ(recordOnRegister(desk.ecr, customerAccounts, inFile).first(), "");
  EXPECT_EQ(recordOnRegister(desk.ecr, customerAccounts, inFile + 5).first(), "GELATO");
}

// The user is told that the stock is replaced only if an article's stock has changed since the download, however many
// articles there are.
TEST(StockOfManyArticles, IsAnnouncedAsReplacedOnlyIfItHasChanged) {
  LinkedDesk desk("VELMORA 4200I", Language::German);
  constexpr int articleCount = 400, ean13 = 1, stock = 13;
  simulator::Database& articles = databaseOnRegister(desk.ecr, barCodePlu);
  const auto codeOf = [](int number) { return QString::number(8000000010000 + number); };
  for (int number = 0; number < articleCount; ++number)
    articles.insert(ean13, codeOf(number), {"GELATO"});
  desk.openNewConfiguration("ROSSI");
  Report report;
  EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
  const auto isAnnounced = [&desk] {
    return std::ranges::any_of(findUploadLosses(desk.session, {Group::BarCodePlu}), [&desk](const DataLoss& loss) {
      return loss.text.startsWith(desk.session.texts[stockIsReplaced]);
    });
  };
  EXPECT_FALSE(isAnnounced());
  (*articles.find(ean13, codeOf(articleCount - 2)))[stock] = "42";
  EXPECT_TRUE(isAnnounced());
}

// A shop without internal PLUs, customers, promotions and tickets, on a register with its usual sizes. Nothing has been
// sold since the download.
class ShopOnASlowLine : public ::testing::TestWithParam<common::RegisterModel> {
 protected:
  ShopOnASlowLine() {
    for (const Database* const each : {&internalPlu, &customerAccounts, &promotions, &tickets})
      if (simulator::Database* const list = desk.ecr.memory().database(each->protocol.number))
        clearList(*list, 0);
    desk.openNewConfiguration("ROSSI");
    Report report;
    EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
  }

  const common::RegisterModel& model = GetParam();
  LinkedDesk desk{model.name, model.has(common::International) ? Language::German : Language::Italian};
};
INSTANTIATE_TEST_SUITE_P(Models, ShopOnASlowLine, ::testing::ValuesIn(typicalModels()), nameOf);
// A complete upload clears the accounts of this model, and does not fill them again.
INSTANTIATE_TEST_SUITE_P(ModelThatLosesItsAccounts, ShopOnASlowLine,
                         ::testing::Values(*common::findModel(u"VELMORA 180")), nameOf);

// Before an upload, the program asks the register what would be lost. With 9600 baud, the user must not wait long for
// that, and must not be warned of the loss of data that nobody has.
TEST_P(ShopOnASlowLine, IsSoonAskedAndWarnedOfNothing) {
  constexpr int bytesPerSecond = 960, maxMilliseconds = 12'000;
  desk.ecr.setBytesPerSecond(bytesPerSecond);
  EXPECT_EQ(desk.session.link().checkSameRegister(), 0);
  for (const DataLoss& loss : findUploadLosses(desk.session, allGroups()))
    ADD_FAILURE() << loss.step->file.abbreviation << ": " << loss.text.toStdString();
  EXPECT_LE(desk.ecr.millisecondsOnLine(), maxMilliseconds);
}

// A shop with 150 customers, 150 internal PLUs and 150 bar-code PLUs with a stock. Since the download, one customer has
// got a balance, and one PLU of each kind another stock. The user must be told of all three, even if the register
// answers so slowly that the program cannot look at all records: because every answer takes a while, or only one.
TEST(SlowAnswers, HideNoLossOfTheConfigurationsOwnRecords) {
  constexpr int recordCount = 150, changedRecord = 100, ean13 = 1, stock = 13;
  LinkedDesk desk("VELMORA 4200I", Language::German);
  for (const Database* const each : {&customerAccounts, &internalPlu})
    setRecordCount(desk.ecr, *each, recordCount);
  simulator::Database& accounts = databaseOnRegister(desk.ecr, customerAccounts);
  simulator::Database& numberedPlu = databaseOnRegister(desk.ecr, internalPlu);
  simulator::Database& codedPlu = databaseOnRegister(desk.ecr, barCodePlu);
  const auto codeOf = [](int number) { return QString::number(8000000010000 + number); };
  const auto setStocks = [&](int number, const char* amount) {
    (*numberedPlu.find(1, QString::number(number)))[stock] = amount;
    (*codedPlu.find(ean13, codeOf(number)))[stock] = amount;
  };
  for (int number = 1; number <= recordCount; ++number) {
    accounts.find(1, QString::number(number))->fill("").first() = "ROSSI";
    numberedPlu.update(1, QString::number(number), {"GELATO"});
    codedPlu.insert(ean13, codeOf(number), {"GELATO"});
    setStocks(number, "5");
  }
  desk.openNewConfiguration("ROSSI");
  Report report;
  EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
  setBalance(desk.ecr, changedRecord, "250,00");
  setStocks(changedRecord, "4");

  const auto expectAllAnnounced = [&desk] {
    std::set<QString> losses;  // only the beginning of each text, because that about the stock ends with a date
    for (const DataLoss& loss : findUploadLosses(desk.session, allGroups()))
      losses.insert(loss.step->file.abbreviation + (": " + loss.text.first(10)));
    const QString balances = desk.session.texts[balancesAreLost].first(10);
    const QString stocks = desk.session.texts[stockIsReplaced].first(10);
    EXPECT_EQ(losses, (std::set{"CCI: " + balances, "PIN: " + stocks, "PEX: " + stocks}));
    desk.ecr.clearFaults();
  };
  const auto delay = [&desk](const char* question, int milliseconds, int times) {
    desk.ecr.inject({.kind = Register::Fault::Kind::Delay, .command = question, .value = milliseconds, .times = times});
  };
  constexpr auto readInternalPlu = "$3013", readBarCodePlu = "$3113!0";
  for (const char* const question : {command::readAccount, readInternalPlu, readBarCodePlu})
    delay(question, 30, always);
  expectAllAnnounced();
  delay(command::readAccount, 2100, 1);
  expectAllAnnounced();
}

// The shop has sold articles since the download. Whoever sends it articles now is asked whether to send their stock
// too, which would replace the register's.
TEST_P(EveryShop, KeepsItsStockWhenItIsSentArticlesUnlessTheUserWantsItSentToo) {
  if (!registerHasStocks())
    return;           // there is nothing to ask
  sendAllArticles();  // nothing has been sold yet, so nothing is asked
  sellForAWeek(desk.ecr);
  const Dump sold = recordsOnRegister(desk.ecr, {&barCodePlu});

  expectBox(desk.session.texts[sendStockToo], Reply::No);
  sendAllArticles();
  EXPECT_EQ(articleFieldsChangedSince(sold), QStringList());
  expectBox(desk.session.texts[sendStockToo], Reply::Yes);
  sendAllArticles();
  EXPECT_EQ(articleFieldsChangedSince(sold).size(), 1) << "the stock of the article that was sold";
}

// A register without stocks loses none, so nothing is asked, neither before the shop has sold anything nor afterwards.
// A question would fail the test, as it expects no box.
TEST_P(EveryShop, IsSentArticlesWithoutAQuestionWhereItHasNoStocks) {
  if (registerHasStocks())
    return;
  sendAllArticles();
  sellForAWeek(desk.ecr);
  const Dump sold = recordsOnRegister(desk.ecr, {&barCodePlu});
  sendAllArticles();
  EXPECT_EQ(articleFieldsChangedSince(sold), QStringList());
}

void enter(QLineEdit* box, const char* text) {
  box->selectAll();
  QTest::keyClicks(box, text);
}

constexpr auto newText = "NEU", newNumber = "0";

// Sends newText or newNumber from a window on the linked register, or the keys as they are. False where nothing can be
// sent.
bool sendChange(platform::Window& window) {
  if (auto* const records = qobject_cast<RecordWindow*>(&window)) {
    QLineEdit* const box = records->fieldRows->newValueEdits.front();
    if (!box->isVisible() || !box->isEnabled() || !records->applyButton->isEnabled())
      return false;
    enter(box, newText);
    click(records->applyButton);
  } else if (auto* const layout = qobject_cast<receipt::LayoutWindow*>(&window)) {
    layout->headerZones[0]->click();
    enter(layout->headerEditor->form.lineBoxes.description, newText);
    click(layout->headerEditor->applyButton);
    layout->saveAction->trigger();
  } else if (auto* const settings = qobject_cast<SettingsWindow*>(&window)) {
    enter(settings->pages->findNewValueLineEdit(ParameterKind::Number, 361), newNumber);
    expectBox("Das Senden ist beendet.");
    settings->saveAction->trigger();
  } else if (auto* const keyboard = qobject_cast<classic::KeyboardWindow*>(&window)) {
    click(keyboard->groupControls.front().saveButton);
  } else {
    return false;
  }
  return true;
}

class LiveEditors : public AtTheCounter, public ::testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(Models, LiveEditors, ::testing::Values("VELMORA 4200I", "VELMORA 240"));

// Whether the command can now open an editor for the register's data. A touch model's keyboard is edited in files only.
bool editsRegister(const Program& program, const MainCommand& command) {
  const bool isTouchKeyboard =
      command.action == MainCommand::Action(Editor::Keyboard) && program.session().has(common::Touch);
  return std::holds_alternative<Editor>(command.action) && !command.worksOnFiles() && !isTouchKeyboard &&
         button(*program.window, command)->isEnabled();
}

// Each editor of the main window sends one new value, newText or newNumber, to a register that has sold for a week.
// Only the keyboard's editor sends the keys as they are, which changes nothing. Editors that cannot send here are
// passed over, but on each model at least seven can.
TEST_P(LiveEditors, ChangeOnlyWhatIsTyped) {
  Register ecr(GetParam());
  setUp(ecr, Shop::First);
  sellForAWeek(ecr);
  setLanguage(ecr, Language::German);
  const Program program(suite, ecr, GetParam(), Language::German);
  click(program.window->linkButton);
  int sent = 0;
  for (const MainCommand& command : mainCommands()) {
    if (!editsRegister(program, command))
      continue;
    const auto editor = std::get<Editor>(command.action);
    SCOPED_TRACE(editorInfo(editor).routine);
    const Dump before = allDataOf(ecr);
    click(button(*program.window, command));
    auto& window = program.opened<platform::Window>();
    if (sendChange(window)) {
      ++sent;
      const std::vector<Difference> changed = differences(before, allDataOf(ecr));
      for (const Difference& each : changed)
        EXPECT_TRUE(each.after == newText || each.after == newNumber) << each.reported().toStdString();
      const std::size_t typed = editor == Editor::Keyboard ? 0 : 1;
      EXPECT_EQ(changed.size(), typed);
    }
    window.closeWithoutAsking();
  }
  EXPECT_GE(sent, 7) << "editors have sent something";
}

// Files have less room for some texts than the register. The download must name each text that it shortens, since an
// upload then sends the short text to the register.
TEST_P(EveryShop, IsToldWhichTextsItsFilesShorten) {
  Report report;
  const Dump before = moveLongTextsToFilesAndBack(report);
  expectEveryLossNamed(before, report);
}

// Files have less room for the texts of accounts and promotions than the register, so a download shortens them. An
// upload therefore reads the whole texts from the register before it writes, and must put them back afterwards: where
// the register had longText before, it must have it again. Texts that are gone altogether are not looked at on any
// model, because some registers do not take their accounts back.
TEST_P(EveryShop, GetsTheWholeTextsOfAccountsAndPromotionsBack) {
  constexpr auto accountsAndPromotions = "(CCI|PRM) .*";  // as the register's dump calls them
  Report report;
  const Dump original = moveLongTextsToFilesAndBack(report);
  for (const Difference& each : differences(original, allDataOf(desk.ecr))) {
    const bool isGone = each.after.isEmpty();  // as on a VELMORA 180, with the whole account
    const bool mustBeWhole = matches(accountsAndPromotions, each.place) && !isGone;
    EXPECT_FALSE(mustBeWhole && each.before == longText) << each.reported().toStdString();
  }
}

// The register has refused to report some records to the download, so the configuration has no data for them:
// departments 5 and 6, internal PLU 7, touch key 8, tables 5 and 6, and modifier 5.
class RecordsRefusedInDownload : public TypicalShop {
 protected:
  RecordsRefusedInDownload() {
    const auto readingOfText = [](int id) { return devices::encodeCall({"APP", "ReadText", QString::number(id)}); };
    for (const QByteArray& reading : {readingOf(departments, 5), readingOf(departments, 6), readingOf(internalPlu, 7),
                                      readingOf(touchKeys, 8), readingOfText(restaurantTables.idOf(5)),
                                      readingOfText(restaurantTables.idOf(6)), readingOfText(modifierTexts.idOf(5))})
      refuse(reading, questionAndRepetition);
    EXPECT_EQ(downloadFromRegister(desk.session, databases, report), RecordsMissing);
  }

  static void refuse(Register& ecr, const QByteArray& command, int times) {
    constexpr int otherError = 12;
    ecr.inject(
        {.kind = simulator::Register::Fault::Kind::Refuse, .command = command, .value = otherError, .times = times});
  }
  void refuse(const QByteArray& command, int times = 1) { refuse(desk.ecr, command, times); }

  void typeNewNamesOfDepartment6AndTable6() {
    WorkspaceWindow workspace(desk.session, nullptr);
    workspace.show();
    change(page(workspace, departments), 6, {{column::description, "NUOVO"}});
    expectBox(desk.session.texts[words::dataSaved]);
    workspace.saveAllAction->trigger();
    if (!hasTables)
      return;
    TableFile tables(desk.session, restaurantTables);
    tables.setChangedCells(6, {"NUOVO", {}, {}});
    tables.save();
  }
  static QString table6(Register& ecr) {
    return ecr.memory().parameters.all("text").at(restaurantTables.idOf(6)).value;
  }

  void setUpOtherShop(Register& other) const {
    setUp(other, Shop::Other);
    if (model.has(common::International))
      setLanguage(other, Language::German);
  }

  // Uploads into another shop's register. Department 5 must stay as that shop has it, department 6 and table 6 but for
  // the names that the user has typed.
  Report uploadAndExpectOnlyTheTypedNames(Register& other, const Groups& groups) {
    const QStringList department5 = recordOnRegister(other, departments, 5);
    const QStringList department6 = recordOnRegister(other, departments, 6);
    Report log;
    uploadToRegister(desk.session, groups, log);
    EXPECT_EQ(recordOnRegister(other, departments, 5).first(), platform::toUpperAnsi(department5.first()));
    EXPECT_EQ(recordOnRegister(other, departments, 6).first(2), QStringList("NUOVO") + department6.mid(1, 1));
    if (hasTables) {
      EXPECT_EQ(table6(other), "03NUOVO") << "the price level is the register's";
    }
    return log;
  }

  // The numbers in each line of the log about records that the register has kept.
  QStringList recordsNamedAsKept(const Report& log) const {
    const QString kept = "    " + desk.session.texts[refusedAreKept];
    QStringList named = log.lines.filter(kept).replaceInStrings(kept, "");
    named.sort();
    return named;
  }
  QStringList refusedRecords() const {
    QStringList records{"5, 6", "7"};  // departments and an internal PLU
    if (model.has(common::TouchKeyTable))
      records += "8";  // a touch key
    if (hasTables)
      records += {"5", "5, 6"};  // a modifier, and tables
    records.sort();
    return records;
  }

  const bool hasTables = model.has(common::ParameterTables) && model.has(common::AcceptsParameterTables);
  Report report;
};
INSTANTIATE_TEST_SUITE_P(Models, RecordsRefusedInDownload, ::testing::ValuesIn(typicalModels()), nameOf);

// The configuration has no data for some records, as the register refused to report them to the download. Now the
// register reports them. An upload reads them before it clears the register, and puts them back.
TEST_P(RecordsRefusedInDownload, StayOnTheirRegister) {
  const auto refusedDepartments = [this] {
    return recordOnRegister(desk.ecr, departments, 5) + recordOnRegister(desk.ecr, departments, 6);
  };
  const QStringList departmentsBefore = refusedDepartments();
  const Dump before = allDataOf(desk.ecr);
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(refusedDepartments(), departmentsBefore);
  expectEveryLossNamed(before, report);  // of the other databases too
}

// The configuration has no data for departments 5 and 6, as the register refused to report them to the download. The
// register still refuses to report department 5, so an upload empties the department. It reports department 6, but has
// no room for the name when the upload puts the department back, so only the name is lost. The log must name both
// departments, each with its reason, and the departments must not count as done. Internal PLU 7 is refused only once
// when it is put back, so nothing of it is lost, and the log must not name it.
TEST_P(RecordsRefusedInDownload, AreNamedAsLostIfTheRegisterStillRefusesThem) {
  setRecordOnRegister(desk.ecr, departments, 6, {"PANE"});
  const QStringList department6 = recordOnRegister(desk.ecr, departments, 6);
  refuse(readingOf(departments, 5), always);
  constexpr int asAWholeAndItsName = 2;
  refuse(sendingOf(departments, 6), asAWholeAndItsName);
  const QStringList plu7 = recordOnRegister(desk.ecr, internalPlu, 7);
  refuse(sendingOf(internalPlu, 7));
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_TRUE(report.says(desk.session.texts[unreadableAreEmptied] + '5')) << report.lines.join(u'\n').toStdString();
  EXPECT_TRUE(report.says(desk.session.texts[notFullyRestored] + '6')) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(recordOnRegister(desk.ecr, departments, 6), QStringList("") + department6.mid(1));
  EXPECT_FALSE(report.says(desk.session.texts[notFullyRestored] + '7')) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(recordOnRegister(desk.ecr, internalPlu, 7), plu7);
  EXPECT_EQ(report.stepStateOf(datafiles::departments), StepState::Skipped);
}

// The configuration has no data for department 6 and table 6, until the user types a new name for each. An upload
// changes their names alone. A table's price level, 04, stands in front of its name. The log does not say that the
// register has kept the other data, as these are the shop's own.
TEST_P(RecordsRefusedInDownload, KeepAllButTheNameThatTheUserHasTyped) {
  typeNewNamesOfDepartment6AndTable6();
  const QStringList department6 = recordOnRegister(desk.ecr, departments, 6);
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(recordOnRegister(desk.ecr, departments, 6), QStringList("NUOVO") + department6.mid(1));
  if (hasTables) {
    EXPECT_EQ(table6(desk.ecr), "04NUOVO");
  }
  EXPECT_FALSE(report.says(desk.session.texts[refusedAreKept]));
}

// The configuration has no data for operator 2, as the register refused to report him to the download. The user then
// gives him a secret code. This sets the flag which says that he has one, in addition to his other flags on the
// register. Without these he could no longer work.
TEST(OperatorRefusedInDownload, KeepsHisFlagsWhenHeGetsASecretCode) {
  constexpr int number = 2, flags = 2;  // the field, counted from 0
  constexpr int codePlace = 30;         // in the file's record, with the flags behind it
  LinkedDesk desk("VELMORA 420");
  setRecordOnRegister(desk.ecr, operators, number, {"ANNA", " ", "2"});
  desk.ecr.inject({.command = readingOf(operators, number), .value = 12, .times = questionAndRepetition});
  desk.openNewConfiguration("ROSSI");
  Report report;
  EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report), RecordsMissing);
  auto file = platform::RecordFile::load(desk.file(datafiles::operators));
  file.setAt(operators.recordOffset(number) + codePlace, platform::Record("123       1"));
  updateChecksum(file, datafiles::operators.stampOffset(desk.session));
  file.save();
  EXPECT_EQ(uploadToRegister(desk.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(recordOnRegister(desk.ecr, operators, number).at(flags), "3");
}

// The configuration has no data for some records, among them departments 5 and 6 and table 6, as its register refused
// to report them to the download. Since then the user has typed a name for department 6 and for table 6. Another shop's
// register must get these two names, and keep its own data in place of all else that is missing. Nobody expects that,
// so the log must name the records: also internal PLU 7, of which the register does not take back the name. The header
// of its receipts tells that it is another shop's, until the upload replaces it.
TEST_P(RecordsRefusedInDownload, StayAndAreNamedOnAnotherShopsRegister) {
  typeNewNamesOfDepartment6AndTable6();
  Register other(model.name);
  setUpOtherShop(other);
  desk.linkTo(other);
  constexpr int asAWholeAndItsName = 2;
  refuse(other, sendingOf(internalPlu, 7), asAWholeAndItsName);
  const Groups withHeader = allGroups();
  const Report log = uploadAndExpectOnlyTheTypedNames(other, withHeader);
  EXPECT_EQ(recordsNamedAsKept(log), refusedRecords()) << log.lines.join(u'\n').toStdString();
}

// The configuration has no data for some records, among them departments 5 and 6 and table 6, as its register refused
// to report them to the download. Since then the user has typed a name for department 6 and for table 6. A register
// must get these two names, and keep its own data in place of all else that is missing. The header of this register's
// receipts names no shop, so its data may be another shop's, and the log must name the records.
TEST_P(RecordsRefusedInDownload, StayAndAreNamedOnARegisterWithoutAShopsName) {
  typeNewNamesOfDepartment6AndTable6();
  Register other(model.name);
  setUpOtherShop(other);
  for (const int line : {shopNameLine, desk.session.registerFacts.shopTaxNumberParameterId()})
    other.setParameter("text", line, "");
  desk.linkTo(other);
  const Report log = uploadAndExpectOnlyTheTypedNames(other, allGroups());
  EXPECT_EQ(recordsNamedAsKept(log), refusedRecords()) << log.lines.join(u'\n').toStdString();
}

// The configuration has no data for some records, among them departments 5 and 6 and table 6, as its register refused
// to report them to the download. Since then the user has typed a name for department 6 and for table 6. Another shop's
// register must get these two names, and keep its own data in place of all else that is missing. An upload usually
// clears the databases first, and puts such data back afterwards. This register refuses to be cleared, so it has never
// lost them, but the log must name the records all the same: also department 6 and table 6, which got only a name.
TEST_P(RecordsRefusedInDownload, StayAndAreNamedOnARegisterThatCannotBeCleared) {
  typeNewNamesOfDepartment6AndTable6();
  Register other(model.name);
  setUpOtherShop(other);
  desk.linkTo(other);
  other.inject({.kind = simulator::Register::Fault::Kind::Refuse, .command = command::clearDatabase, .times = always});
  const Report log = uploadAndExpectOnlyTheTypedNames(other, databases);
  EXPECT_EQ(recordsNamedAsKept(log), refusedRecords()) << log.lines.join(u'\n').toStdString();
}

}  // namespace

#include <QTest>
#include <set>

#include "common/tests/cutoff.h"
#include "configurator/core/messages.h"
#include "configurator/settings/settingswindow.h"
#include "configurator/settings/tests/settingsdesk.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/windowtable.h"
#include "platform/controls.h"

namespace configurator::testing {
namespace {

using namespace parameters;
using Kind = ParameterKind;
using platform::boxes::Reply;

constexpr auto outOfRange = Text{843};
constexpr auto sent = Text{914};
constexpr auto saved = Text{915};
constexpr auto notSaved = Text{916};
constexpr auto roundingMode = Text{1115};
constexpr auto notRead = Text{1301};
constexpr auto registerTookAllBut = Text{1302};
constexpr auto refusedByRegister = Text{1303};
constexpr auto numbersComeAgain = Text{1328};
constexpr auto sendAnyway = Text{1329};
constexpr auto mostDecimals = Text{1353};

// Flags that switch lines of the register's reports, and others that have no rule of their own.
constexpr int xReport21 = 70;
constexpr int zReport6 = 38;
constexpr int zReport26 = 95;
constexpr int someFlag = 75;

class SettingsWindowDesk : public SettingsDesk {
 public:
  explicit SettingsWindowDesk(const QString& model = "VELMORA 240", Language language = Language::Italian)
      : SettingsDesk(model, language) {
    QObject::connect(&session.log, &Log::lineAdded, &listener_, [this](const QString& line) {
      if (!line.isEmpty())
        listed += line;
    });
  }

  void workOn(Workplace place) {
    if (place == Workplace::Configuration) {
      EXPECT_EQ(download(), 0);
      session.link().close();
    }
  }
  SettingsPages& openWindow() {
    window = std::make_unique<SettingsWindow>(session, nullptr);
    window->show();
    ecr.forgetCommands();
    return *window->pages;
  }
  void save() {
    expectBox(text(session.isOnRegister() ? sent : saved));
    window->saveAction->trigger();
  }
  QString reasonFor(Kind kind, int id) const {
    const auto isMeant = [&](const Setting& setting) { return setting.kind == kind && setting.id == id; };
    window->pages->focusEntry({.setting = &*std::ranges::find_if(settingsTable(), isMeant)});
    return reasonAt(*window->pages->findNewValueLineEdit(kind, id));
  }
  // All that the register or the configuration holds, a line for each parameter. The headers of the files are left out,
  // because they tell when a file was changed.
  QByteArrayList contents() const {
    QByteArrayList lines;
    if (session.isOnRegister()) {
      for (const QString& line : ecr.dump())
        lines += line.toUtf8();
      return lines;
    }
    for (const SettingsFileLayout& layout : settingsFileLayouts()) {
      const QByteArray content = platform::readFile(layout.dataFile.path(session));
      for (int id = 1; layout.offsetOf(id) < content.size(); ++id)
        lines += QByteArray(layout.dataFile.abbreviation) + ' ' + QByteArray::number(id) + ": " +
                 content.mid(layout.offsetOf(id), layout.recordLength);
    }
    return lines;
  }

  std::unique_ptr<SettingsWindow> window;
  QStringList listed;

 private:
  QObject listener_;
};

void type(QLineEdit* box, const QString& text) {
  box->selectAll();
  QTest::keyClick(box, Qt::Key_Delete);
  QTest::keyClicks(box, text);
}

bool isMarked(const QLineEdit* box) {
  return platform::background(*box) == QColor(255, 0, 0) && platform::textColour(*box) == Qt::white;
}

class BothPlaces : public ::testing::TestWithParam<Workplace> {};
INSTANTIATE_TEST_SUITE_P(OtherSettings, BothPlaces, ::testing::Values(Workplace::Register, Workplace::Configuration));

// settingsTable() has a row for each setting, with the parameter of the register and the place on a page of the window.
TEST(OtherSettings, HaveARowAndAPlaceOfTheirOwn) {
  constexpr const char* kinds[] = {"flag ", "text ", "number ", "register ", "date "};
  std::set<std::pair<Kind, int>> parameters;
  std::set<std::tuple<Setting::Page, bool, int>> places;
  for (const Setting& setting : settingsTable()) {
    const std::string name = kinds[int(setting.kind)] + std::to_string(setting.id);
    EXPECT_TRUE(parameters.emplace(setting.kind, setting.id).second) << name << " has two rows";
    EXPECT_TRUE(places.emplace(setting.page, setting.isFlag(), setting.position).second)
        << name << " has the place of another setting";
  }
}

// A setting of each kind is changed and saved. The window must show the new values when it opens again, and the
// register or the configuration, whichever is open, must have stored them.
TEST_P(BothPlaces, ChangesAreFoundAgain) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages* pages = &desk.openWindow();
  const bool wasOn = pages->findOldValueCheckBox(someFlag)->isChecked();
  pages->findNewValueCheckBox(someFlag)->click();
  type(pages->findNewValueLineEdit(Kind::Number, rounding), "2");
  type(pages->findNewValueLineEdit(Kind::Text, cash), "CASSA");
  type(pages->findNewValueLineEdit(Kind::Totalizer, greatestChange), "12.5");
  QTest::keyClick(pages->findNewValueComboBox(dateOrder), Qt::Key_End);
  desk.save();
  desk.window->exitAction->trigger();
  EXPECT_FALSE(desk.window->isVisible());

  pages = &desk.openWindow();
  EXPECT_EQ(pages->findOldValueCheckBox(someFlag)->isChecked(), !wasOn);
  EXPECT_EQ(pages->findOldValueLineEdit(Kind::Number, rounding)->text(), "2");
  EXPECT_EQ(pages->findOldValueLineEdit(Kind::Text, cash)->text(), "CASSA");
  EXPECT_EQ(pages->findOldValueLineEdit(Kind::Totalizer, greatestChange)->text(), "12,5");
  EXPECT_EQ(pages->findOldValueComboBox(dateOrder)->currentText(), "2 = AAAAMMGG");
  const auto store = openParameterStore(desk.session);
  EXPECT_EQ(store->read(Kind::Flag, someFlag).value, wasOn ? "0" : "1");
  EXPECT_EQ(store->read(Kind::Number, rounding).value, "2");
  EXPECT_EQ(store->read(Kind::Number, dateOrder).value, "2");
  EXPECT_EQ(store->read(Kind::Text, cash).value, "CASSA");
  EXPECT_EQ(store->read(Kind::Totalizer, greatestChange).value, "12,5");
}

// A sound configuration is one whose files have the right checksums.
TEST(OtherSettings, LeaveASoundConfigurationAndNoteTheChangeInItsHistory) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  type(desk.openWindow().findNewValueLineEdit(Kind::Text, cash), "CASSA");
  desk.save();
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
  EXPECT_TRUE(desk.files().at("Storico.txt").contains("Modifica  DB Altre impostazioni"));
}

// The register has the font "002", and more duplicate lines than the window allows.
TEST_P(BothPlaces, ANumberIsShownInItsPlainFormUpToTheHighestThatTheWindowAllows) {
  constexpr auto mostDuplicateLines = "200";
  SettingsWindowDesk desk("VELMORA 4200");
  desk.ecr.setParameter("number", machineFont, "002");
  desk.ecr.setParameter("number", duplicateLines, "250");
  desk.workOn(GetParam());
  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.findOldValueLineEdit(Kind::Number, machineFont)->text(), "2");
  EXPECT_EQ(pages.findOldValueLineEdit(Kind::Number, duplicateLines)->text(), mostDuplicateLines);
}

// The register may hold values that the window would refuse, or shows in another form. They stay unless the user types
// others, even when the button checkValuesButton has filled the boxes for new values with what the window shows.
TEST_P(BothPlaces, SavingWithoutTypingChangesNothing) {
  SettingsWindowDesk desk("VELMORA 4200");
  desk.ecr.setParameter("number", duplicateLines, "250");              // the window shows 200 at most
  desk.ecr.setParameter("number", dateOrder, "3");                     // there are 0 to 2
  desk.ecr.setParameter("number", machineFont, "002");                 // is shown as 2
  desk.ecr.setParameter("text", descriptiveLine, "  TOTALE");          // a reserved word
  desk.ecr.setParameter("register", documents::receiptNumberId, "0");  // receipts count from 1
  desk.workOn(GetParam());
  const QByteArrayList before = desk.contents();
  const SettingsPages& pages = desk.openWindow();
  desk.window->checkValuesButton->click();
  EXPECT_EQ(pages.findNewValueLineEdit(Kind::Number, duplicateLines)->text(), "200") << "the button fills the box";
  desk.save();
  desk.save();  // the first one must not have made new values of those shown

  const QByteArrayList after = desk.contents();
  ASSERT_EQ(after.size(), before.size());
  for (qsizetype line = 0; line < after.size(); ++line)
    EXPECT_EQ(after[line], before[line]);
}

TEST_P(BothPlaces, AFlagThatTheRegisterLacksIsGreyAndStaysMissing) {
  constexpr int missingFlag = 110;
  SettingsWindowDesk desk("VELMORA 4200");
  desk.ecr.removeParameter("flag", missingFlag);
  desk.workOn(GetParam());
  EXPECT_FALSE(desk.openWindow().findNewValueCheckBox(missingFlag)->isEnabled());
  desk.window->checkValuesButton->click();  // fills the boxes for new values with what the window shows
  desk.save();
  EXPECT_EQ(desk.valuesSent("WriteFlag", missingFlag), QStringList());
  EXPECT_EQ(openParameterStore(desk.session)->read(Kind::Flag, missingFlag).code, Parameter::Missing);
}

// The window shows 24H in the place of a time format that its list lacks.
TEST_P(BothPlaces, AFormatCanBeChosenThatIsShownInThePlaceOfAnother) {
  SettingsWindowDesk desk("VELMORA 4200");
  desk.ecr.setParameter("number", timeFormat, "2");
  desk.workOn(GetParam());
  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.findOldValueComboBox(timeFormat)->currentText(), "1 = 24H");
  QTest::keyClicks(pages.findNewValueComboBox(timeFormat), "1");
  desk.save();
  EXPECT_EQ(openParameterStore(desk.session)->read(Kind::Number, timeFormat).value, "1");
}

QString receiptNumberOf(SettingsWindowDesk& desk) {
  return RegisterParameters(desk.session).readValue(Kind::Totalizer, documents::receiptNumberId).value;
}

// The window has read the receipt number when it opened. The shop goes on selling, so the number is higher when the
// user saves.
TEST(OtherSettings, KeepTheReceiptNumberThatTheShopReachedWhileTheWindowWasOpen) {
  SettingsWindowDesk desk;
  desk.openWindow();
  desk.ecr.setParameter("register", documents::receiptNumberId, "15");
  desk.save();
  EXPECT_EQ(receiptNumberOf(desk), "15");
}

// The register would give numbers again that receipts have had already.
TEST(OtherSettings, SetTheReceiptNumberBackOnlyWhenToldTo) {
  SettingsWindowDesk desk;
  desk.ecr.setParameter("register", documents::receiptNumberId, "15");
  type(desk.openWindow().findNewValueLineEdit(Kind::Totalizer, documents::receiptNumberId), "4");
  const QString warning = desk.text(numbersComeAgain);
  expectBox(warning, Reply::No);
  desk.window->saveAction->trigger();
  EXPECT_TRUE(platform::testing::shownBoxes().constLast().contains(desk.text(sendAnyway)));
  EXPECT_EQ(receiptNumberOf(desk), "15");
  expectBox(warning, Reply::Yes);
  desk.save();
  EXPECT_EQ(receiptNumberOf(desk), "4");
}

// The window has read 15 as the number of the last receipt. The shop goes on selling, and the line drops.
TEST(OtherSettings, AskBeforeTheyLowerTheReceiptNumberThatTheShopHasReachedByThen) {
  SettingsWindowDesk desk;
  desk.ecr.setParameter("register", documents::receiptNumberId, "15");
  const SettingsPages& pages = desk.openWindow();
  QLineEdit* const newNumber = pages.findNewValueLineEdit(Kind::Totalizer, documents::receiptNumberId);
  type(newNumber, "20");
  desk.ecr.setParameter("register", documents::receiptNumberId, "40");
  desk.ecr.dropLines();
  expectBox(desk.text(numbersComeAgain), Reply::No);
  desk.window->saveAction->trigger();
  EXPECT_TRUE(platform::testing::shownBoxes().constLast().contains(": 40 > 20"));
  EXPECT_EQ(pages.findOldValueLineEdit(Kind::Totalizer, documents::receiptNumberId)->text(), "40");
  type(newNumber, "");
  desk.save();
  EXPECT_EQ(receiptNumberOf(desk), "40") << "a number that is taken back is not sent";
}

// Without the register's number, nobody can tell whether the typed one is lower. The program asks again when it cannot
// read an answer, so both answers are garbled.
TEST(OtherSettings, SendNoReceiptNumberWhileTheRegisterCannotTellItsOwn) {
  SettingsWindowDesk desk;
  type(desk.openWindow().findNewValueLineEdit(Kind::Totalizer, documents::receiptNumberId), "20");
  desk.ecr.inject(
      {.kind = Fault::Kind::Garble, .command = call("ReadRegister", documents::receiptNumberId), .times = 2});
  expectBox(desk.text(words::changesNotSent));
  desk.window->saveAction->trigger();
  EXPECT_EQ(desk.sentParameters(), QStringList());
}

// The register refuses to tell the number of its last invoice, so a typed number may be lower.
TEST(OtherSettings, AskBeforeTheyReplaceAnUnknownInvoiceNumber) {
  SettingsWindowDesk desk;
  desk.ecr.setParameter("register", documents::invoiceNumberId, "245");
  desk.refuse("ReadRegister", documents::invoiceNumberId);
  type(desk.openWindow().findNewValueLineEdit(Kind::Totalizer, documents::invoiceNumberId), "4");
  expectBox(desk.text(numbersComeAgain), Reply::No);
  desk.window->saveAction->trigger();
  EXPECT_TRUE(platform::testing::shownBoxes().constLast().contains(": ? > 4"));
  EXPECT_EQ(desk.valuesSent("WriteRegister", documents::invoiceNumberId), QStringList());
}

// Each entry comes with the reason that the window must show beside it. An entry without a reason is right.
TEST_P(BothPlaces, WrongEntriesAreAllMarkedAndNothingIsWritten) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  const auto before = desk.files();
  SettingsPages& pages = desk.openWindow();
  const QString notAllowed = desk.text(words::characterNotAllowed) + ": ", outside = desk.text(outOfRange),
                decimals = desk.text(mostDecimals).trimmed() + " 2", right;
  constexpr int receiptsInReg = 364, thresholdKind = 365, initialLines = 475;
  const struct {
    const char* rule;
    Kind kind;
    int id;
    const char* typed;
    QString reason;
  } cases[] = {
      {"a number has no letters", Kind::Number, duplicateLines, "x", notAllowed + 'x'},
      {"this font does not exist", Kind::Number, machineFont, "3", outside + " (0 - 2)"},
      {"a blank counts as 0", Kind::Number, priceInScaleCode, " ", right},
      {"a sign is no number", Kind::Number, weightInScaleCode, "-", notAllowed + '-'},
      {"a number is whole: comma", Kind::Number, receiptsInReg, "12,5", notAllowed + ','},
      {"a number is whole: thousands", Kind::Number, paperSize, "1.500", notAllowed + '.'},
      {"a number is whole: point", Kind::Number, initialLines, "99.5", notAllowed + '.'},
      {"a text has no reserved word", Kind::Text, cash, "Totale bar", desk.text(words::reservedWord)},
      {"a text has no #", Kind::Text, allowance, "A#", notAllowed + '#'},
      {"an amount has two decimals at most", Kind::Totalizer, greatestChange, "1.500", decimals},
      {"0 counts as 1, the first receipt", Kind::Totalizer, documents::receiptNumberId, "0", right},
      {"a blank counts as 0", Kind::Totalizer, documents::invoiceNumberId, " ", right},
      {"the amount has too many digits", Kind::Totalizer, stampAmount, "1234567.8", outside},
      {"this kind does not exist", Kind::Number, multipleReceipt, "4", outside + " (0 - 3)"},
      {"an empty box changes nothing", Kind::Number, thresholdKind, "", right},
  };
  for (const auto& each : cases)
    type(pages.findNewValueLineEdit(each.kind, each.id), each.typed);
  expectBox(desk.text(words::valuesAreWrong));
  desk.window->saveAction->trigger();
  EXPECT_TRUE(desk.ecr.commands().empty());
  EXPECT_TRUE(desk.files() == before);
  for (const auto& [rule, kind, id, typed, reason] : cases) {
    SCOPED_TRACE(rule);
    QLineEdit* const box = pages.findNewValueLineEdit(kind, id);
    EXPECT_EQ(isMarked(box), !reason.isEmpty());
    EXPECT_EQ(box->text(), typed);
    EXPECT_EQ(desk.reasonFor(kind, id), reason.trimmed());
  }
}

TEST_P(BothPlaces, TheFirstWrongEntryComesInSightAndIsMarkedUntilItIsClicked) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages& pages = desk.openWindow();
  type(pages.findNewValueLineEdit(Kind::Number, duplicateLines), "x");                 // on the third tab
  QLineEdit* const first = pages.findNewValueLineEdit(Kind::Number, multipleReceipt);  // on the first
  constexpr auto tooHigh = "4";                                                        // there are 0 to 3
  type(first, tooHigh);
  expectBox(desk.text(words::valuesAreWrong));
  desk.window->saveAction->trigger();
  EXPECT_TRUE(first->isVisible());
  EXPECT_EQ(desk.window->focusWidget(), first);
  EXPECT_TRUE(isMarked(first));
  QTest::mouseClick(first, Qt::LeftButton);
  EXPECT_FALSE(isMarked(first));
}

TEST_P(BothPlaces, TheReasonForAWrongEntryStaysUntilSomethingIsTyped) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  QLineEdit* const box = desk.openWindow().findNewValueLineEdit(Kind::Number, multipleReceipt);
  type(box, "4");  // there are 0 to 3
  expectBox(desk.text(words::valuesAreWrong));
  desk.window->saveAction->trigger();
  const QString reason = reasonAt(*box);
  EXPECT_NE(reason, "");
  if (GetParam() == Workplace::Configuration)  // the two places may be tested at the same time
    platform::testing::savePicture(*desk.window, "settings-marked", "ITA");

  QTest::mouseClick(box, Qt::LeftButton);
  EXPECT_EQ(reasonAt(*box), reason);
  QTest::keyClicks(box, "S");
  EXPECT_EQ(reasonAt(*box), "");
}

// This register has the fonts 0 to 2, the roundings 0 to 3, and 18 characters for the text of cash payments. A
// configuration has these limits from the download. For the order of dates and the amount of a stamp, the window has
// wider limits of its own on a configuration.
TEST_P(BothPlaces, ToolTipsTellTheLimits) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  const bool onFiles = GetParam() == Workplace::Configuration;
  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.findNewValueLineEdit(Kind::Number, machineFont)->toolTip(), "Range 0 - 2 ");
  EXPECT_EQ(pages.findNewValueLineEdit(Kind::Number, rounding)->toolTip(), "Range  0 - 3 ");
  EXPECT_EQ(pages.findNewValueLineEdit(Kind::Text, cash)->toolTip(),
            desk.text(words::atMost) + " 18" + desk.text(words::characters));
  EXPECT_EQ(pages.findOldValueComboBox(dateOrder)->toolTip(), onFiles ? "Range  0 - 200 " : "Range  0 - 3 ");
  EXPECT_EQ(pages.findNewValueLineEdit(Kind::Totalizer, stampAmount)->toolTip(),
            onFiles ? "Range  1 - 999999  " : "Range  1 - 9999  ");
}

// A descriptive line has a text, an attribute and a font, here that of the second line. On a register, the box for the
// new value begins with the value that was read. In a configuration, as with all other settings, it begins empty.
TEST_P(BothPlaces, DescriptiveLinesAreEditedInPlaceOnARegister) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  constexpr int fontOfSecondLine = 556;
  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(
      pages.findNewValueLineEdit(Kind::Number, fontOfSecondLine)->text(),
      GetParam() == Workplace::Register ? pages.findOldValueLineEdit(Kind::Number, fontOfSecondLine)->text() : "");
}

// The Z reports stand in two columns of 20, and the second column goes on with number 21.
TEST_P(BothPlaces, ReportsAreNumberedThroughTheirColumns) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.findNewValueCheckBox(zReport6)->text(), "Rapporto 6");
  EXPECT_EQ(pages.findOldValueCheckBox(zReport26)->text(), "Rapporto 26");
}

TEST(OtherSettings, AreNotSentWhileUnchanged) {
  SettingsWindowDesk desk("VELMORA 4200");
  desk.openWindow();
  desk.save();
  EXPECT_EQ(desk.sentParameters(), QStringList());
}

// Some registers need an end-of-work step if data was sent to them, so session.mayNeedEndOfWork notes it.
// Every saving counts, whether or not anything has changed.
TEST(OtherSettings, CountAsSentWithEverySaving) {
  SettingsWindowDesk desk("VELMORA 4200");
  desk.openWindow();
  EXPECT_FALSE(desk.session.mayNeedEndOfWork);
  desk.save();
  EXPECT_TRUE(desk.session.mayNeedEndOfWork);
}

// Sends all settings, as if the register held something else in the place of each.
void sendAllSettings(Session& session) {
  SettingEntries entries;
  const ShowProgress unseen = [](int, int) {};
  ASSERT_TRUE(readSettings(session, entries, unseen).succeeded());
  for (SettingEntry& entry : entries)
    entry.storedValue = "?";
  EXPECT_TRUE(writeSettings(session, entries, unseen).succeeded());
}

TEST(OtherSettings, AreSentInTheOrderThatTheRegisterWants) {
  SettingsDesk desk("VELMORA 4200");
  sendAllSettings(desk.session);
  expectSentInTurns(
      desk.sentParameters(),
      {
          {"cash, allowance", "WriteText", {cash, allowance}},
          {"descriptive lines", "WriteText", idsFrom(descriptiveLine, descriptiveLine + 9)},
          {"descriptive lines, fonts and attributes", "WriteNumber", idsFrom(555, 564) + idsFrom(545, 554)},
          {"print type of bar codes", "WriteNumber", {524}},
          {"from the monthly totals to the kind of multiple receipt", "WriteFlag", idsFrom(53, 69)},
          {"daily closing, drawer", "WriteFlag", {11, 12}},
          {"X reports 21 to 40", "WriteFlag", idsFrom(70, 89)},
          {"reports of the second style", "WriteFlag", idsFrom(200, 239)},
          {"Z reports 21 to 40", "WriteFlag", idsFrom(90, 109)},
          {"multiple receipt, automatic multiple receipt, report style", "WriteFlag", {110, 131, reportStyle}},
          {"number of pieces, ink warning, a line for each item, tax code", "WriteFlag", {118, 119, 121, 122}},
          {"bar code, closing of the shift, chip card slip", "WriteFlag", {126, 123, 124}},
          {"data on invoices, data backup, VAT details", "WriteFlag", {127, 128, 137}},
          {"training, automatic suspend, top-up, VAT added", "WriteFlag", {133, 240, 241, 134}},
          {"deferred printing, pieces or items", "WriteFlag", {111, 117}},
          {"operators, customer accounts, account statement, stamps", "WriteFlag", idsFrom(113, 116)},
          {"X reports 1 to 20, Z reports 1 to 20", "WriteFlag", idsFrom(13, 52)},
          {"duplicate lines", "WriteNumber", {duplicateLines}},
          {"from the machine font to the paper size", "WriteNumber", idsFrom(machineFont, paperSize)},
          {"from the receipts printed in REG to the idle time", "WriteNumber", idsFrom(364, 369)},
          {"date order, time format", "WriteNumber", {dateOrder, timeFormat}},
          {"VAT summary, rounding, multiple receipt", "WriteNumber", {vatSummary, rounding, multipleReceipt}},
          {"operators", "WriteNumber", {539}},
          {"greatest change", "WriteRegister", {greatestChange}},
          {"receipt and invoice number", "WriteRegister", {documents::receiptNumberId, documents::invoiceNumberId}},
          {"amount of a stamp", "WriteRegister", {stampAmount}},
          {"lines of a slip", "WriteNumber", {475, 476}},
          {"slip printer, stamps", "WriteNumber", idsFrom(479, 482)},
      });
}

// The command that sends a setting with the value that the window shows as read: "WriteNumber 541 1".
QString commandWithShownValue(const SettingsPages& pages, const Setting& setting) {
  constexpr const char* commands[] = {"WriteFlag", "WriteText", "WriteNumber", "WriteRegister"};
  QString value;
  if (setting.isFlag())
    value = pages.findNewValueCheckBox(setting.id)->isChecked() ? "1" : "0";
  else if (setting.isChoice())  // from a list with entries such as "1 = 24H"
    value = pages.findOldValueComboBox(setting.id)->currentText().section(u' ', 0, 0);
  else
    value = pages.findOldValueLineEdit(setting.kind, setting.id)->text();
  return QString("%1 %2 %3").arg(commands[int(setting.kind)]).arg(setting.id).arg(value);
}

TEST(OtherSettings, AreEachSentWithTheValueThatTheirOwnBoxShows) {
  SettingsWindowDesk desk("VELMORA 4200");
  const SettingsPages& pages = desk.openWindow();
  sendAllSettings(desk.session);
  const QStringList commands = desk.sentParameters();
  EXPECT_EQ(commands.size(), std::ssize(settingsTable()));
  for (const Setting& setting : settingsTable()) {
    const QString expected = commandWithShownValue(pages, setting);
    EXPECT_TRUE(commands.contains(expected)) << expected.toStdString();
  }
}

using TypedTexts = std::map<const Setting*, QString>;

// Returns what each box has then.
TypedTexts typeIntoEveryBox(const SettingsPages& pages, const QString& text) {
  TypedTexts typed;
  for (const Setting& setting : settingsTable()) {
    QLineEdit* const box = pages.findNewValueLineEdit(setting.kind, setting.id);
    if (box == nullptr || !box->isEnabled())
      continue;
    box->clear();
    box->insert(text);
    typed[&setting] = box->text();
  }
  return typed;
}

// Types the value that was read into each box that is marked as wrong. Returns what was typed into the others.
TypedTexts putBackMarkedBoxes(const SettingsPages& pages, const TypedTexts& typed) {
  TypedTexts others;
  for (const auto& [setting, text] : typed) {
    QLineEdit* const box = pages.findNewValueLineEdit(setting->kind, setting->id);
    if (isMarked(box)) {
      box->selectAll();
      box->insert(pages.findOldValueLineEdit(setting->kind, setting->id)->text());
    } else {
      others[setting] = text;
    }
  }
  return others;
}

// Each awkward text is typed into every box. A box that cannot hold the text as it was typed must be marked as wrong.
// The first save does this, and stores nothing as long as any box is wrong. Then the marked boxes get their old values
// back, and a second save stores the text in all others, where a new window must find it.
TEST_P(BothPlaces, WhateverIsTypedIsStoredAsItIsOrMarked) {
  const QStringList fitNoBox{awkwardTexts[0], awkwardTexts[1]};  // too long, and with foreign letters
  SettingsWindowDesk desk("VELMORA 4200");
  desk.workOn(GetParam());
  for (const QString& awkward : awkwardTexts) {
    SCOPED_TRACE(awkward.toStdString());
    TypedTexts accepted;
    {
      const PatientUser user;
      const SettingsPages& pages = desk.openWindow();
      const TypedTexts typed = typeIntoEveryBox(pages, awkward);
      desk.window->saveAction->trigger();
      accepted = putBackMarkedBoxes(pages, typed);
      desk.window->saveAction->trigger();
      EXPECT_EQ(user.shownTexts.size(), 2) << "each save says that values are wrong, or that it is done";
    }
    const SettingsPages& pages = desk.openWindow();
    for (const auto& [setting, text] : accepted)
      EXPECT_EQ(pages.findOldValueLineEdit(setting->kind, setting->id)->text(), text) << setting->id;
    EXPECT_EQ(accepted.empty(), fitNoBox.contains(awkward)) << "every other text fits some box";
  }
}

TEST_P(BothPlaces, ASavedValueIsStoredAndShownAsTheOneThatWasRead) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages& pages = desk.openWindow();
  type(pages.findNewValueLineEdit(Kind::Text, allowance), "BUONO");
  type(pages.findNewValueLineEdit(Kind::Number, rounding), "2");
  desk.save();
  EXPECT_EQ(openParameterStore(desk.session)->read(Kind::Text, allowance).value, "BUONO");
  EXPECT_EQ(pages.findOldValueLineEdit(Kind::Text, allowance)->text(), "BUONO");
  EXPECT_EQ(pages.findOldValueLineEdit(Kind::Number, rounding)->text(), "2");
}

// A save fills the empty boxes with the stored values. The user types on in the box in which he was, and all other
// boxes show the beginning of their texts.
TEST_P(BothPlaces, WhatIsTypedBehindASaveReplacesAStoredValue) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages& pages = desk.openWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(desk.window.get()));
  pages.setCurrentIndex(SettingsPages::ValuesTab);
  QLineEdit* const number = pages.findNewValueLineEdit(Kind::Number, machineFont);
  QLineEdit* const name = pages.findNewValueLineEdit(Kind::Text, allowance);
  type(name, "BUONO");
  number->setFocus();
  desk.save();
  EXPECT_EQ(number->text(), "0");
  QTest::keyClicks(desk.window->focusWidget(), "1");
  EXPECT_EQ(number->text(), "1");
  EXPECT_EQ(name->cursorPosition(), 0);
  desk.save();
  QTest::keyClicks(desk.window->focusWidget(), "5");
  EXPECT_EQ(number->text(), "15") << "he goes on with the number that he has typed";
  name->setFocus();
  type(name, "MENSA");
  expectBox(desk.text(words::valuesAreWrong));
  desk.window->saveAction->trigger();
  EXPECT_EQ(desk.window->focusWidget(), number) << "15 is too high";
  EXPECT_EQ(name->cursorPosition(), 0);
}

// A box for a new value begins empty, so it can only be emptied after something was typed into it and saved. A text can
// also be emptied by a single blank.
TEST_P(BothPlaces, AnEmptiedTextIsEmptyAndAnEmptiedNumberStays) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages& pages = desk.openWindow();
  type(pages.findNewValueLineEdit(Kind::Text, allowance), "BUONO");
  type(pages.findNewValueLineEdit(Kind::Number, rounding), "2");
  desk.save();

  type(pages.findNewValueLineEdit(Kind::Text, allowance), "");
  type(pages.findNewValueLineEdit(Kind::Text, cash), " ");
  type(pages.findNewValueLineEdit(Kind::Number, rounding), "");
  desk.save();
  EXPECT_EQ(openParameterStore(desk.session)->read(Kind::Text, allowance).value, "");
  EXPECT_EQ(openParameterStore(desk.session)->read(Kind::Text, cash).value, "");
  EXPECT_EQ(openParameterStore(desk.session)->read(Kind::Number, rounding).value, "2");
  EXPECT_EQ(desk.openWindow().findOldValueLineEdit(Kind::Text, allowance)->text(), "") << "in a new window";
}

// A box for a new text is empty at first, so leaving it empty is no wish to empty the text.
TEST_P(BothPlaces, ATextThatIsTypedAndTakenBackChangesNothing) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages& pages = desk.openWindow();
  const QString before = pages.findOldValueLineEdit(Kind::Text, cash)->text();
  EXPECT_NE(before, "");
  type(pages.findNewValueLineEdit(Kind::Text, cash), "X");
  type(pages.findNewValueLineEdit(Kind::Text, cash), "");
  desk.save();
  EXPECT_EQ(openParameterStore(desk.session)->read(Kind::Text, cash).value, before);
  EXPECT_EQ(pages.findOldValueLineEdit(Kind::Text, cash)->text(), before);
}

// The register refuses to tell two numbers. The user types a new value for one of them.
TEST(OtherSettings, SendNoValueThatTheRegisterDidNotTellUnlessItIsTyped) {
  SettingsWindowDesk desk;
  desk.refuse("ReadNumber", machineFont);
  desk.refuse("ReadNumber", addMode);
  SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.findOldValueLineEdit(Kind::Number, machineFont)->text(), "");
  type(pages.findNewValueLineEdit(Kind::Number, addMode), "1");
  desk.save();
  EXPECT_EQ(desk.valuesSent("WriteNumber", addMode), QStringList{"1"});
  EXPECT_EQ(desk.sentParameters().size(), 1) << "nothing else is sent";
}

TEST(OtherSettings, KeepWhatTheRegisterRefusesInItsBoxWithTheReason) {
  constexpr int flagOnLaterPage = 241;
  SettingsWindowDesk desk;
  SettingsPages& pages = desk.openWindow();
  QLineEdit* const refused = pages.findNewValueLineEdit(Kind::Number, rounding);
  type(refused, "2");
  pages.findNewValueCheckBox(flagOnLaterPage)->click();
  desk.refuse("WriteNumber", rounding);
  desk.refuse("WriteFlag", flagOnLaterPage);
  expectBox(desk.text(registerTookAllBut));
  desk.window->saveAction->trigger();
  EXPECT_EQ(refused->text(), "2");
  EXPECT_EQ(desk.window->focusWidget(), refused) << "the first one that was refused comes in sight";
  EXPECT_EQ(desk.reasonFor(Kind::Number, rounding), desk.text(refusedByRegister) + ' ' + QString::number(refusalCode));
  EXPECT_EQ(pages.findNewValueLineEdit(Kind::Number, hostProtocol)->text(), "") << "the other boxes stay as they were";
  QTest::keyClicks(desk.window->focusWidget(), "3");
  EXPECT_EQ(refused->text(), "3") << "the next value replaces the refused one";
  QTest::mouseClick(refused, Qt::LeftButton);
  QTest::keyClicks(refused, "1");
  EXPECT_EQ(refused->text(), "1") << "so it does after a click";
}

TEST(OtherSettings, CanBeTypedAfterAClickOnTheTabOfAPage) {
  SettingsWindowDesk desk;
  SettingsPages& pages = desk.openWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(desk.window.get()));
  const auto typeAfterClick = [&](const QTabWidget& tabs, int tabIndex) {
    QTest::mouseClick(tabs.tabBar(), Qt::LeftButton, {}, tabs.tabBar()->tabRect(tabIndex).center());
    QTest::keyClicks(desk.window->focusWidget(), "1");
    const auto* const box = qobject_cast<QLineEdit*>(desk.window->focusWidget());
    return box != nullptr && box->text() == "1";
  };
  EXPECT_TRUE(typeAfterClick(pages, SettingsPages::ValuesTab));
  EXPECT_TRUE(typeAfterClick(*pages.valueTabs, 1));
  // Enter leads to the tabs from the last control of a page.
  for (const auto& [tabs, tabIndex] : {std::pair(&static_cast<QTabWidget&>(pages), int(SettingsPages::SlipTab)),
                                       {&static_cast<QTabWidget&>(pages), int(SettingsPages::ValuesTab)},
                                       {pages.valueTabs, 1},
                                       {pages.valueTabs, 0}}) {
    pages.tabBar()->setFocus();
    EXPECT_TRUE(typeAfterClick(*tabs, tabIndex)) << tabIndex;
  }
  pages.tabBar()->setFocus();
  Q_EMIT pages.tabBarClicked(-1);  // as for a click beside the tabs
  EXPECT_EQ(desk.window->focusWidget(), pages.tabBar());
}

// Four values are typed without a look at the screen. Below the last two text boxes of the page are the lists of date
// and time formats. Enter leads on to them, but an arrow key would choose an entry there, so it stays in the last text
// box.
TEST(OtherSettings, TakeAListThatIsTypedFromBoxToBox) {
  constexpr int dateFormat = 540, timeFormat = 541;
  for (const auto& [key, lastText] : {std::pair(Qt::Key_Return, "5"), {Qt::Key_Down, "1"}}) {
    SettingsWindowDesk desk;
    SettingsPages& pages = desk.openWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(desk.window.get()));
    pages.setCurrentIndex(SettingsPages::ValuesTab);
    std::vector<QLineEdit*> boxes;
    for (QLineEdit* box : pages.valueTabs->currentWidget()->findChildren<QLineEdit*>())
      if (box->isVisible() && box->isEnabled())
        boxes.push_back(box);
    ASSERT_GT(boxes.size(), 2U);
    boxes[boxes.size() - 2]->setFocus();
    for (const char* value : {"4", "5", "2", "1"}) {
      QTest::keyClicks(desk.window->focusWidget(), value);
      QTest::keyClick(desk.window->focusWidget(), key);
    }
    EXPECT_EQ(boxes[boxes.size() - 2]->text(), "4");
    EXPECT_EQ(boxes.back()->text(), lastText);
    if (key == Qt::Key_Return) {
      EXPECT_EQ(pages.findNewValueComboBox(dateFormat)->currentIndex(), 2);
      EXPECT_EQ(pages.findNewValueComboBox(timeFormat)->currentIndex(), 1);
      QWidget* const behindLastControl = desk.window->focusWidget();
      EXPECT_TRUE(pages.isAncestorOf(behindLastControl)) << "one Enter too many would press a button";
      QTest::keyClick(behindLastControl, key);
      EXPECT_EQ(desk.window->focusWidget(), behindLastControl) << "the list would go on in the first box";
    }
    QLineEdit* const cashName = pages.findNewValueLineEdit(Kind::Text, 81);
    QLineEdit* const oldCashName = pages.findOldValueLineEdit(Kind::Text, 81);
    for (const auto& [clickedBox, name] :
         {std::pair(cashName, "CASSA"), {cashName, "CONTANTI"}, {oldCashName, "DENARO"}}) {
      QTest::mouseClick(clickedBox, Qt::LeftButton);
      QTest::keyClicks(desk.window->focusWidget(), name);
      EXPECT_EQ(cashName->text(), name) << "a click selects the former text";
    }
  }
}

// A refused setting gets a line in the main window's list, with its name, the register's code and its identifier. The
// register would also refuse the VAT summary, but this was not changed, so it is neither sent nor listed.
TEST(OtherSettings, AreListedWhenTheRegisterRefusesThem) {
  SettingsWindowDesk desk;
  type(desk.openWindow().findNewValueLineEdit(Kind::Number, rounding), "2");
  desk.refuse("WriteNumber", rounding);
  desk.refuse("WriteNumber", vatSummary);
  desk.listed.clear();
  expectBox(desk.text(registerTookAllBut));
  desk.window->saveAction->trigger();
  ASSERT_EQ(desk.listed.size(), 1);
  EXPECT_TRUE(desk.listed[0].endsWith(desk.text(roundingMode) + refusalInList(rounding)));
}

// A refused setting gets a line in the main window's list. If the register lets nobody change a flag, and answers with
// ReadOnly, the list gets one more line before, with the warning that the program has for this flag.
TEST(OtherSettings, AreListedWithAWarningWhenTheRegisterHasAFlagLocked) {
  constexpr int topUpFlag = 241;
  constexpr auto warningForTopUpFlag = " * yy ";
  SettingsWindowDesk desk;
  desk.openWindow().findNewValueCheckBox(topUpFlag)->click();
  desk.refuse("WriteFlag", topUpFlag, Parameter::ReadOnly);
  desk.listed.clear();
  expectBox(desk.text(registerTookAllBut));
  desk.window->saveAction->trigger();
  ASSERT_EQ(desk.listed.size(), 2) << "the warning, and the line that every refused setting gets";
  EXPECT_TRUE(desk.listed[0].endsWith(warningForTopUpFlag + refusalInList(topUpFlag, Parameter::ReadOnly)));
}

TEST(OtherSettings, StayInTheWindowWhenTheLineDropsOverTheirSending) {
  SettingsWindowDesk desk;
  SettingsPages& pages = desk.openWindow();
  type(pages.findNewValueLineEdit(Kind::Number, rounding), "2");
  pages.findNewValueCheckBox(someFlag)->click();
  desk.ecr.inject({Fault::Kind::DropLine, call("WriteFlag", someFlag)});
  expectBox("999");  // the code of a lost line
  desk.window->saveAction->trigger();
  expectBox(desk.text(words::changesNotSent), Reply::No);
  desk.window->close();
  EXPECT_TRUE(desk.window->isVisible());
  EXPECT_TRUE(desk.window->isEnabled());
  EXPECT_EQ(pages.findNewValueLineEdit(Kind::Number, rounding)->text(), "2");
}

TEST(OtherSettings, CannotBeSavedWhenTheRegistersAnswersAreGarbled) {
  SettingsWindowDesk desk;
  // The answer cannot be read, and neither can that to the repeated question.
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = call("ReadNumber", dateOrder), .times = 2});
  expectBox(desk.text(notRead));
  EXPECT_FALSE(desk.openWindow().findNewValueLineEdit(Kind::Text, cash)->isEnabled());
  EXPECT_FALSE(desk.window->saveAction->isEnabled());
}

TEST(OtherSettings, CannotBeSavedToARegisterThatMayOnlyBeLookedAt) {
  SettingsWindowDesk desk;
  desk.session.isViewOnly = true;
  desk.openWindow().findNewValueCheckBox(someFlag)->click();
  EXPECT_FALSE(desk.window->saveAction->isEnabled());
}

// Usually the window asks before it closes over a change.
TEST(OtherSettings, AreLeftWithoutAQuestionOnARegisterThatMayOnlyBeLookedAt) {
  SettingsWindowDesk desk;
  desk.session.isViewOnly = true;
  desk.openWindow().findNewValueCheckBox(someFlag)->click();
  desk.window->exitAction->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

TEST(OtherSettings, CannotBeSavedButListTheErrorWhenAFileOfTheConfigurationIsMissing) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  platform::deleteFile(desk.file("Descr.NUM"));
  expectBox(desk.text(notRead));
  desk.openWindow();
  EXPECT_FALSE(desk.window->saveAction->isEnabled());
  // The routine, the error (53: file not found) and the step, which tells the file.
  EXPECT_TRUE(
      desk.listed.contains(desk.text(words::errorOccurred) + " (LEGGIINFOPERALTREIMPOSTAZIONI) :  53   --- 10"));
}

// The window has read the settings once, so they can still be edited and saved if reading them again fails.
TEST(OtherSettings, StayUsableIfTheyCannotBeRestored) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  desk.openWindow();
  platform::deleteFile(desk.file("Descr.NUM"));
  expectBox(desk.text(words::errorOccurred).trimmed());
  desk.window->restoreAction->trigger();
  EXPECT_TRUE(desk.window->saveAction->isEnabled());
}

// The window asks before it closes over a change. Restoring the values from the files takes the change back.
TEST(OtherSettings, AskAboutEveryChangeUntilItIsRestored) {
  constexpr auto twentyFourHours = "1";
  SettingsWindowDesk desk;
  desk.ecr.setParameter("number", timeFormat, twentyFourHours);
  desk.workOn(Workplace::Configuration);
  SettingsPages& pages = desk.openWindow();
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"a flag is switched", [&] { pages.findNewValueCheckBox(someFlag)->click(); }},
      {"a value is typed", [&] { type(pages.findNewValueLineEdit(Kind::Number, multipleReceipt), "2"); }},
      {"another entry is chosen", [&] { QTest::keyClick(pages.findNewValueComboBox(timeFormat), Qt::Key_Home); }},
  };
  for (const auto& [name, change] : changes) {
    SCOPED_TRACE(name);
    change();
    expectBox(desk.text(words::changesNotSaved), Reply::No);
    desk.window->exitAction->trigger();
    expectBox(desk.text(words::dropChanges), Reply::Yes);
    desk.window->restoreAction->trigger();
  }
  EXPECT_EQ(pages.findNewValueLineEdit(Kind::Number, multipleReceipt)->text(), "");
  EXPECT_EQ(pages.findNewValueComboBox(timeFormat)->currentText(), "1 = 24H");

  desk.window->exitAction->trigger();
  EXPECT_FALSE(desk.window->isVisible()) << "nothing is asked any more";
}

// A register of this model has no font above 2, and no more than 18 characters for the text of cash payments. The files
// of this configuration allow more: fonts up to 10, and a text of any length.
TEST(OtherSettings, GoByTheLimitsThatTheFilesHave) {
  constexpr int anyLength = -1;
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  desk.putIntoConfiguration(Kind::Number, machineFont, {.value = "0", .code = 0, .minimum = -5, .maximum = 10});
  desk.putIntoConfiguration(Kind::Text, cash, {.value = "EURO", .code = 0, .maximum = anyLength});
  SettingsPages& pages = desk.openWindow();
  type(pages.findNewValueLineEdit(Kind::Number, machineFont), "10");
  type(pages.findNewValueLineEdit(Kind::Text, cash), QString(30, u'A'));
  desk.save();
  EXPECT_EQ(desk.inConfiguration(Kind::Number, machineFont).value, "10");
  EXPECT_EQ(desk.inConfiguration(Kind::Text, cash).value, QString(30, u'A'));
}

// Descr.TOT is the file with the totalizers, among them the greatest change. The code ReadOnly stands with a parameter
// that the register lets nobody change.
TEST(OtherSettings, AreGreyWhereTheConfigurationLacksThemOrTheRegisterHasThemLocked) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  platform::deleteFile(desk.file("Descr.TOT"));
  desk.putIntoConfiguration(Kind::Number, addMode, {.value = "1", .code = Parameter::ReadOnly});
  SettingsPages& pages = desk.openWindow();
  EXPECT_FALSE(pages.findNewValueLineEdit(Kind::Totalizer, greatestChange)->isEnabled());
  EXPECT_FALSE(pages.findNewValueLineEdit(Kind::Number, addMode)->isEnabled());
  EXPECT_FALSE(pages.findNewValueCaption(Kind::Number, addMode)->isEnabled());
  EXPECT_EQ(pages.findOldValueLineEdit(Kind::Number, addMode)->text(), "1") << "what cannot be changed is still shown";
}

TEST(OtherSettings, AreSavedWithoutTheFileOfTheTotalizersWhereThatIsMissing) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  platform::deleteFile(desk.file("Descr.TOT"));
  type(desk.openWindow().findNewValueLineEdit(Kind::Text, cash), "LIRE");
  desk.save();
  EXPECT_EQ(desk.inConfiguration(Kind::Text, cash).value, "LIRE");
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.TOT")));
}

TEST(OtherSettings, ChangeNoFileWhenOneOfThemHasGone) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  type(desk.openWindow().findNewValueLineEdit(Kind::Text, cash), "LIRE");
  platform::deleteFile(desk.file(datafiles::numericParameters));  // the changed text is in another file
  const auto before = desk.files();
  expectBox(desk.text(notSaved));
  desk.window->saveAction->trigger();
  EXPECT_TRUE(desk.files() == before);
}

// Some settings are hidden for certain models and languages, others are shown but disabled. This model is a fiscal
// printer, and the program runs in Italian.
TEST(OtherSettings, OfferAFiscalPrinterWhatItHas) {
  constexpr int deferredPrinting = 111, pharmacyCode = 56, dataSaving = 128, totalInLire = 61, training = 133;
  SettingsWindowDesk desk("QLP120FX");
  const SettingsPages& pages = desk.openWindow();
  EXPECT_FALSE(pages.findNewValueCheckBox(deferredPrinting)->isHidden()) << "for fiscal printers only";
  EXPECT_FALSE(pages.findNewValueCheckBox(pharmacyCode)->isHidden()) << "for Italy only";
  EXPECT_FALSE(pages.findNewValueCheckBox(zReport6)->isHidden()) << "for all but young registers abroad";
  EXPECT_TRUE(pages.findNewValueCheckBox(totalInLire)->isHidden()) << "hidden for every model";

  EXPECT_TRUE(pages.findNewValueLineEdit(Kind::Number, hostProtocol)->isEnabled()) << "fixed on touch registers only";
  EXPECT_TRUE(pages.findNewValueCheckBox(dataSaving)->isEnabled()) << "fixed on touch registers only";
  EXPECT_FALSE(pages.findNewValueLineEdit(Kind::Text, descriptiveLine)->isEnabled()) << "for touch registers only";
  EXPECT_FALSE(pages.findNewValueCheckBox(training)->isEnabled()) << "only the register itself switches it";
}

// Restoring reads the files of a configuration again. A register has none.
TEST(OtherSettings, OfferNothingToRestoreOnARegister) {
  SettingsWindowDesk desk;
  desk.openWindow();
  EXPECT_FALSE(desk.window->restoreAction->isVisible());
}

TEST_P(BothPlaces, HideAbroadWhatIsForItalyOrForPrinters) {
  constexpr int deferredPrinting = 111, fiscalReturn = 58;
  const QString captionOfAHiddenValue = ' ' + QString(41, u'-');
  SettingsWindowDesk desk("VELMORA 4200I", Language::English);
  desk.workOn(GetParam());
  const SettingsPages& pages = desk.openWindow();
  EXPECT_TRUE(pages.findNewValueCheckBox(deferredPrinting)->isHidden()) << "for printers";
  EXPECT_TRUE(pages.findNewValueCheckBox(fiscalReturn)->isHidden()) << "for Italy";
  EXPECT_TRUE(pages.findNewValueLineEdit(Kind::Totalizer, documents::receiptNumberId)->isHidden()) << "for Italy";
  EXPECT_EQ(pages.findNewValueCaption(Kind::Number, priceInScaleCode)->text(), captionOfAHiddenValue)
      << "for Italy; a hidden value keeps its place";
  EXPECT_TRUE(desk.window->reportsHelpButton->isHidden()) << "the help speaks Italian only";
  EXPECT_FALSE(pages.findNewValueCheckBox(xReport21)->isHidden()) << "reports are for every country";
}

TEST_P(BothPlaces, DisableWhatIsFixedOnTouchRegisters) {
  constexpr int vatDetails = 137;
  SettingsWindowDesk desk("VELMORA 4200I", Language::English);
  desk.workOn(GetParam());
  const SettingsPages& pages = desk.openWindow();
  EXPECT_FALSE(pages.findNewValueLineEdit(Kind::Number, hostProtocol)->isEnabled());
  EXPECT_FALSE(pages.findNewValueCheckBox(vatDetails)->isEnabled());
  EXPECT_TRUE(pages.findNewValueLineEdit(Kind::Text, descriptiveLine)->isEnabled()) << "this text is not fixed";
}

// From release R1.1.0 on, a register sold abroad prints its reports in the second style only, which has no Z reports.
enum class ReportStyles { Both, SecondOnly };
void expectReportStyles(SettingsWindowDesk& desk, ReportStyles styles) {
  const bool isOnly = styles == ReportStyles::SecondOnly;
  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.findOldValueCheckBox(reportStyle)->isChecked(), isOnly);
  EXPECT_EQ(pages.findNewValueCheckBox(reportStyle)->isChecked(), isOnly);
  EXPECT_EQ(pages.findNewValueCheckBox(zReport6)->isHidden(), isOnly);
  EXPECT_EQ(pages.findOldValueCheckBox(zReport26)->isHidden(), isOnly);
  EXPECT_EQ(pages.zReportsHeading()->isHidden(), isOnly);
}

// From release R1.1.0 on, registers sold abroad print their reports in the second of two styles only.
TEST(OtherSettings, HaveOnlyTheSecondReportStyleOnAYoungRegisterAbroad) {
  SettingsWindowDesk desk("VELMORA 4200I", Language::English);
  desk.session.registerFacts.firmwareRelease = "R1.0.9";
  expectReportStyles(desk, ReportStyles::Both);
  desk.session.registerFacts.firmwareRelease = "R1.1.0";
  expectReportStyles(desk, ReportStyles::SecondOnly);
}

// The file with the keys, Descr.TAS, alone tells from which release of the register a configuration is.
void setReleaseOfConfiguration(const SettingsWindowDesk& desk, const QByteArray& release) {
  constexpr qsizetype releaseAt = 149, header = 240;
  platform::writeFile(desk.file("Descr.TAS"), (QByteArray(releaseAt, ' ') + release).leftJustified(header));
}

// From release R1.1.0 on, registers sold abroad print their reports in the second of two styles only. A configuration
// without a release counts as older.
TEST(OtherSettings, HaveOnlyTheSecondReportStyleInAConfigurationOfAYoungRegisterAbroad) {
  SettingsWindowDesk desk("VELMORA 4200I", Language::English);
  desk.workOn(Workplace::Configuration);
  expectReportStyles(desk, ReportStyles::Both);
  setReleaseOfConfiguration(desk, "R1.5.0");
  expectReportStyles(desk, ReportStyles::SecondOnly);
}

// From release R1.1.0 on, registers sold abroad print their reports in the second of two styles only. The window shows
// the flag for this style as on, and a saving stores it so, whatever the configuration had.
TEST(OtherSettings, StoreTheOnlyReportStyleOfAYoungRegisterAbroad) {
  constexpr auto secondStyle = "1";
  SettingsWindowDesk desk("VELMORA 4200I", Language::English);
  desk.workOn(Workplace::Configuration);
  setReleaseOfConfiguration(desk, "R1.5.0");
  desk.openWindow();
  desk.save();
  EXPECT_EQ(desk.inConfiguration(Kind::Flag, reportStyle).value, secondStyle);
}

// Makes the files of a configuration what they were in the first version: with 200 flags, 500 numbers and short texts.
void convertToFirstVersion(const SettingsWindowDesk& desk) {
  const auto convert = [&desk](const DataFile& description, qint16 items, qsizetype length, const auto& shortened) {
    constexpr qsizetype versionAt = 44, itemCountAt = 46;
    const QByteArray content = platform::readFile(description.path(desk.session));
    platform::Record header(content.left(SettingsFileLayout::headerLength));
    header.setText(versionAt, 2, u"01");
    header.setWord(itemCountAt, items);
    QByteArray old = header.bytes();
    for (int item = 0; item < items; ++item)
      old += shortened(content.mid(SettingsFileLayout::headerLength + item * length, length));
    writeSealed(desk.session, description, old);
  };
  constexpr qsizetype shortText = 34, codeAndLimits = 6;
  convert(datafiles::flags, 200, 1, std::identity());
  convert(datafiles::numericParameters, 500, 20, std::identity());
  convert(datafiles::textParameters, 250, 80,
          [](const QByteArray& record) { return record.left(shortText) + record.right(codeAndLimits); });
}

// Files of the first version have shorter texts, and only the flags up to 200 and the numbers up to 500.
TEST(OtherSettings, AreShownFromFilesOfTheFirstVersionAsFarAsTheseHaveThem) {
  constexpr int youngerFlag = 201, youngerNumber = rounding;
  SettingsWindowDesk desk;
  desk.ecr.setParameter("text", allowance, "BONIFICO");
  ASSERT_EQ(desk.download(), 0);
  convertToFirstVersion(desk);
  desk.session.link().close();
  ASSERT_EQ(checkAndUpgradeFiles(desk.session), 0);

  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.findOldValueLineEdit(Kind::Text, allowance)->text(), "BONIFICO");
  EXPECT_FALSE(pages.findNewValueCheckBox(youngerFlag)->isEnabled());
  EXPECT_FALSE(pages.findNewValueLineEdit(Kind::Number, youngerNumber)->isEnabled());
}

// A text is changed in files of the first version, which are then loaded into the register.
TEST(OtherSettings, ReachTheRegisterFromFilesOfTheFirstVersion) {
  SettingsWindowDesk desk;
  ASSERT_EQ(desk.download(), 0);
  convertToFirstVersion(desk);
  desk.session.link().close();
  ASSERT_EQ(checkAndUpgradeFiles(desk.session), 0) << "the files are brought up to date";
  type(desk.openWindow().findNewValueLineEdit(Kind::Text, cash), "CASSA");
  desk.save();

  desk.linkTo(desk.ecr);
  EXPECT_EQ(desk.upload(), 0);
  EXPECT_EQ(desk.valuesSent("WriteText", cash), QStringList{"CASSA"});
}

// The main window is disabled as long as an editor is open.
TEST(OtherSettings, OpenFromTheMainWindowAndGiveItFreeAgain) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  MainWindow main(desk.session, windowTable());
  main.show();
  main.open(Editor::Settings);
  auto* const editor = main.findChild<SettingsWindow*>();
  ASSERT_NE(editor, nullptr);
  editor->close();
  EXPECT_TRUE(main.isEnabled()) << "the editor is closed";
}

// Opens each page of each tab in turn, and passes its name: "settings-21" is the second page of the third tab.
void forEachPage(SettingsPages& pages, const std::function<void(const QString& name)>& look) {
  for (int tab = 0; tab < pages.count(); ++tab) {
    pages.setCurrentIndex(tab);
    auto* const inner = qobject_cast<QTabWidget*>(pages.currentWidget());
    for (int page = 0; page == 0 || (inner != nullptr && inner->isTabEnabled(page)); ++page) {
      if (inner != nullptr)
        inner->setCurrentIndex(page);
      QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
      look(QString("settings-%1%2").arg(tab).arg(page));
    }
  }
}

TEST(OtherSettings, ExplainTheReportsInItalianWithoutCuttingOffAText) {
  SettingsWindowDesk desk("VELMORA 4200");
  desk.openWindow().setCurrentIndex(SettingsPages::ReportsTab);
  desk.window->reportsHelpButton->click();
  EXPECT_TRUE(desk.window->reportsHelpList->isVisible());
  platform::testing::savePicture(*desk.window, "settings-help", "ITA");
  EXPECT_EQ(cutOffTexts(*desk.window), QStringList());
}

// No text may be cut off on any page. Italian is tried on a model for Italy, the others on one for abroad, and German
// on the files of a configuration, where the window has a command more.
TEST(OtherSettings, LookRightInEveryLanguage) {
  for (const Language language :
       {Language::Italian, Language::English, Language::German, Language::Spanish, Language::French}) {
    SettingsWindowDesk desk(language == Language::Italian ? "VELMORA 4200" : "VELMORA 4200I", language);
    desk.session.registerFacts.firmwareRelease = "R1.0.0";  // younger ones have fewer reports to show
    desk.workOn(language == Language::German ? Workplace::Configuration : Workplace::Register);
    forEachPage(desk.openWindow(), [&desk](const QString& name) {
      SCOPED_TRACE(name.toStdString() + ' ' + desk.session.languageCode().toStdString());
      platform::testing::savePicture(*desk.window, name, desk.session.languageCode());
      EXPECT_EQ(cutOffTexts(*desk.window), QStringList());
    });
  }
}

}  // namespace
}  // namespace configurator::testing

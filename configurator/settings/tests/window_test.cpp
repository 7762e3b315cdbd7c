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
constexpr auto tookAllBut = Text{1302};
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
    QObject::connect(&session.log, &Log::listed, &listener_, [this](const QString& line) {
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
    expectBox(text(session.onRegister() ? sent : saved));
    window->save->trigger();
  }
  QString reasonFor(Kind kind, int id) const {
    const auto isMeant = [&](const Setting& setting) { return setting.kind == kind && setting.id == id; };
    window->pages->goTo({.setting = &*std::ranges::find_if(otherSettings(), isMeant)});
    return reasonAt(*window->pages->newValue(kind, id));
  }
  // All that the register or the configuration holds. The headers of the files tell when they were changed.
  QByteArray contents() const {
    if (session.onRegister())
      return ecr.dump().join(u'\n').toUtf8();
    QByteArray all;
    for (const SettingsFile& layout : settingsFiles())
      all += platform::readFile(layout.data.path(session)).mid(SettingsFile::headerLength);
    return all;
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

TEST(OtherSettings, HaveARowAndAPlaceOfTheirOwn) {
  constexpr const char* kinds[] = {"flag ", "text ", "number ", "register ", "date "};
  std::set<std::pair<Kind, int>> parameters;
  std::set<std::tuple<Setting::Page, bool, int>> places;
  for (const Setting& setting : otherSettings()) {
    const std::string name = kinds[int(setting.kind)] + std::to_string(setting.id);
    EXPECT_TRUE(parameters.emplace(setting.kind, setting.id).second) << name << " has two rows";
    EXPECT_TRUE(places.emplace(setting.page, setting.isFlag(), setting.place).second)
        << name << " has the place of another setting";
  }
}

TEST_P(BothPlaces, ChangesAreFoundAgain) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages* pages = &desk.openWindow();
  const bool wasOn = pages->flagRead(someFlag)->isChecked();
  pages->newFlag(someFlag)->click();
  type(pages->newValue(Kind::Number, rounding), "2");
  type(pages->newValue(Kind::Text, cash), "CASSA");
  type(pages->newValue(Kind::Register, greatestChange), "12.5");
  QTest::keyClick(pages->newChoice(dateOrder), Qt::Key_End);
  desk.save();
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());

  pages = &desk.openWindow();
  EXPECT_EQ(pages->flagRead(someFlag)->isChecked(), !wasOn);
  EXPECT_EQ(pages->valueRead(Kind::Number, rounding)->text(), "2");
  EXPECT_EQ(pages->valueRead(Kind::Text, cash)->text(), "CASSA");
  EXPECT_EQ(pages->valueRead(Kind::Register, greatestChange)->text(), "12,5");
  EXPECT_EQ(pages->choiceRead(dateOrder)->currentText(), "2 = AAAAMMGG");
  const auto store = openParameters(desk.session);
  EXPECT_EQ(store->read(Kind::Flag, someFlag).value, wasOn ? "0" : "1");
  EXPECT_EQ(store->read(Kind::Number, rounding).value, "2");
  EXPECT_EQ(store->read(Kind::Number, dateOrder).value, "2");
  EXPECT_EQ(store->read(Kind::Text, cash).value, "CASSA");
  EXPECT_EQ(store->read(Kind::Register, greatestChange).value, "12,5");
}

TEST(OtherSettings, LeaveASoundConfigurationAndNoteTheChangeInItsHistory) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  type(desk.openWindow().newValue(Kind::Text, cash), "CASSA");
  desk.save();
  EXPECT_EQ(checkConfiguration(desk.session), 0);
  EXPECT_TRUE(desk.files().at("Storico.txt").contains("Modifica  DB Altre impostazioni"));
}

// The register may hold values that the window would refuse, or shows otherwise.
TEST_P(BothPlaces, SavingUntouchedChangesNothing) {
  SettingsWindowDesk desk("VELMORA 4200");
  desk.ecr.setParameter("number", duplicateLines, "250");  // the window shows 200 at most
  desk.ecr.setParameter("number", dateOrder, "3");         // there are 0 to 2
  desk.ecr.setParameter("number", machineFont, "002");
  desk.ecr.setParameter("text", descriptiveLine, "  TOTALE");  // a reserved word
  desk.ecr.setParameter("register", documents::receipt, "0");  // receipts count from 1
  constexpr int missingFlag = 110;
  desk.ecr.removeParameter("flag", missingFlag);
  desk.workOn(GetParam());
  const QByteArray before = desk.contents();
  SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.valueRead(Kind::Number, duplicateLines)->text(), "200");
  EXPECT_EQ(pages.valueRead(Kind::Number, machineFont)->text(), "2");
  EXPECT_FALSE(pages.newFlag(missingFlag)->isEnabled());
  desk.window->checkValues->click();  // fills the empty boxes with the values read
  EXPECT_EQ(pages.newValue(Kind::Number, duplicateLines)->text(), "200");
  desk.save();
  desk.save();
  EXPECT_TRUE(desk.contents() == before);
  EXPECT_TRUE(desk.sentParameters().filter("WriteFlag 110").isEmpty());
}

QString receiptNumberOf(SettingsWindowDesk& desk) {
  return RegisterParameters(desk.session).readValue(Kind::Register, documents::receipt).value;
}

TEST(OtherSettings, KeepTheReceiptNumberThatTheShopReachedWhileTheWindowWasOpen) {
  SettingsWindowDesk desk;
  desk.openWindow();
  desk.ecr.setParameter("register", documents::receipt, "15");
  desk.save();
  EXPECT_EQ(receiptNumberOf(desk), "15");
}

// The register would give numbers again that receipts have had already.
TEST(OtherSettings, SetTheReceiptNumberBackOnlyWhenToldTo) {
  SettingsWindowDesk desk;
  desk.ecr.setParameter("register", documents::receipt, "15");
  type(desk.openWindow().newValue(Kind::Register, documents::receipt), "4");
  expectBox(desk.text(numbersComeAgain), Reply::No);
  desk.window->save->trigger();
  EXPECT_EQ(receiptNumberOf(desk), "15");
  expectBox(desk.text(sendAnyway), Reply::Yes);
  desk.save();
  EXPECT_EQ(receiptNumberOf(desk), "4");
}

TEST_P(BothPlaces, WrongEntriesAreAllMarkedAndNothingIsWritten) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  const auto before = desk.files();
  SettingsPages& pages = desk.openWindow();
  const QString notAllowed = desk.text(words::characterNotAllowed), outside = desk.text(outOfRange),
                decimals = desk.text(mostDecimals).trimmed() + " 2", right;
  constexpr int receiptsInReg = 364, thresholdKind = 365, initialLines = 475;
  const struct {
    Kind kind;
    int id;
    const char* typed;
    QString reason;
  } cases[] = {
      {Kind::Number, duplicateLines, "x", notAllowed},
      {Kind::Number, machineFont, "3", outside + " (0 - 2)"},
      {Kind::Number, priceInScaleCode, " ", right},
      {Kind::Number, weightInScaleCode, "-", notAllowed},
      {Kind::Number, receiptsInReg, "12,5", notAllowed},
      {Kind::Number, paperSize, "1.500", notAllowed},
      {Kind::Number, initialLines, "99.5", notAllowed},
      {Kind::Text, cash, "Totale bar", desk.text(words::reservedWord)},
      {Kind::Text, allowance, "A#", notAllowed},
      {Kind::Register, greatestChange, "1.500", decimals},
      {Kind::Register, documents::receipt, "0", right},
      {Kind::Register, documents::invoice, " ", right},
      {Kind::Register, stampAmount, "1234567.8", outside},
      {Kind::Number, multipleReceipt, "4", outside + " (0 - 3)"},
      {Kind::Number, thresholdKind, "", right},
  };
  for (const auto& each : cases)
    type(pages.newValue(each.kind, each.id), each.typed);
  expectBox(desk.text(words::valuesAreWrong));
  desk.window->save->trigger();
  EXPECT_TRUE(desk.ecr.commands().empty());
  EXPECT_TRUE(desk.files() == before);
  for (const auto& [kind, id, typed, reason] : cases) {
    QLineEdit* const box = pages.newValue(kind, id);
    EXPECT_EQ(isMarked(box), !reason.isEmpty()) << id;
    EXPECT_EQ(box->text(), typed) << id;
    EXPECT_EQ(desk.reasonFor(kind, id), reason.trimmed()) << id;
  }
}

TEST_P(BothPlaces, TheFirstWrongEntryComesInSightAndIsMarkedUntilItIsClicked) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages& pages = desk.openWindow();
  type(pages.newValue(Kind::Number, duplicateLines), "x");                 // on the third tab
  QLineEdit* const first = pages.newValue(Kind::Number, multipleReceipt);  // on the first
  type(first, "4");
  expectBox(desk.text(words::valuesAreWrong));
  desk.window->save->trigger();
  EXPECT_TRUE(first->isVisible() && desk.window->focusWidget() == first);
  const QString reason = reasonAt(*first);
  EXPECT_NE(reason, "");
  if (GetParam() == Workplace::Configuration)  // the two places may be tested at the same time
    platform::testing::savePicture(*desk.window, "settings-marked", "ITA");

  EXPECT_TRUE(isMarked(first));
  QTest::mouseClick(first, Qt::LeftButton);
  EXPECT_FALSE(isMarked(first));
  EXPECT_EQ(reasonAt(*first), reason) << "it stays until something is typed";
  QTest::keyClicks(first, "S");
  EXPECT_EQ(reasonAt(*first), "");
}

// Only a register tells the highest date order and the digits of a stamp's amount.
TEST_P(BothPlaces, ToolTipsTellTheLimits) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  const bool onFiles = GetParam() == Workplace::Configuration;
  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.newValue(Kind::Number, machineFont)->toolTip(), "Range 0 - 2 ");
  EXPECT_EQ(pages.newValue(Kind::Number, rounding)->toolTip(), "Range  0 - 3 ");
  EXPECT_EQ(pages.choiceRead(dateOrder)->toolTip(), onFiles ? "Range  0 - 200 " : "Range  0 - 3 ");
  EXPECT_EQ(pages.newValue(Kind::Register, stampAmount)->toolTip(),
            onFiles ? "Range  1 - 999999  " : "Range  1 - 9999  ");
  EXPECT_EQ(pages.newValue(Kind::Text, cash)->toolTip(),
            desk.text(words::atMost) + " 18" + desk.text(words::characters));
}

// In a configuration, as everywhere else, the new value is typed into an empty box.
TEST_P(BothPlaces, DescriptiveLinesAreEditedInPlaceOnARegister) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  constexpr int fontOfSecondLine = 556;
  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.newValue(Kind::Number, fontOfSecondLine)->text(),
            GetParam() == Workplace::Register ? pages.valueRead(Kind::Number, fontOfSecondLine)->text() : "");
}

TEST_P(BothPlaces, ReportsAreNumberedThroughTheirColumns) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.newFlag(zReport6)->text(), "Rapporto 6");
  EXPECT_EQ(pages.flagRead(zReport26)->text(), "Rapporto 26");
}

TEST(OtherSettings, AreNotSentWhileUnchanged) {
  SettingsWindowDesk desk("VELMORA 4200");
  desk.openWindow();
  desk.save();
  EXPECT_TRUE(desk.session.hasSent);
  EXPECT_EQ(desk.sentParameters(), QStringList());
}

// The ranges of identifiers stand as the register wants them, one kind of parameter after the other.
TEST(OtherSettings, AreSentInTheRegistersOrderEachFromItsOwnBox) {
  SettingsWindowDesk desk("VELMORA 4200");
  SettingsPages& pages = desk.openWindow();
  QStringList expected;
  const auto flags = [&](int first, int last) {
    for (int id = first; id <= last; ++id) {
      const QCheckBox* const box = pages.newFlag(id);
      ASSERT_NE(box, nullptr) << "the table of settings has no flag " << id;
      expected += QString("WriteFlag %1 %2").arg(id).arg(int{box->isChecked()});
    }
  };
  const auto values = [&](Kind kind, const char* name, int first, int last) {
    for (int id = first; id <= last; ++id) {
      const QLineEdit* const box = pages.valueRead(kind, id);
      ASSERT_NE(box, nullptr) << "the table of settings has no " << name << ' ' << id;
      expected += QString("Write%1 %2 %3").arg(name).arg(id).arg(box->text());
    }
  };
  const auto texts = [&](int first, int last) { values(Kind::Text, "Text", first, last); };
  const auto numbers = [&](int first, int last) { values(Kind::Number, "Number", first, last); };
  texts(81, 81), texts(122, 122), texts(170, 179);
  numbers(555, 564), numbers(545, 554), numbers(524, 524);
  flags(53, 69), flags(11, 12), flags(70, 89), flags(200, 239), flags(90, 109);
  for (const int id : {110, 131, 112, 118, 119, 121, 122, 126, 123, 124, 127, 128,
                       137, 133, 240, 241, 134, 111, 117, 113, 114, 115, 116})
    flags(id, id);
  flags(13, 52);
  numbers(356, 356), numbers(358, 369);
  expected << "WriteNumber 540 0"  // the orders of date and time are shown in lists, not in boxes
           << "WriteNumber 541 1";
  numbers(542, 544), numbers(539, 539), values(Kind::Register, "Register", 1, 4);
  numbers(475, 476), numbers(479, 482);
  EXPECT_EQ(expected.size(), std::ssize(otherSettings())) << "a new setting has its turn among those above";

  SettingEntries entries;
  const ShareDone unseen = [](int, int) {};
  ASSERT_TRUE(readSettings(desk.session, entries, unseen).succeeded());
  for (SettingEntry& entry : entries)
    entry.held = "?";  // as if the register held something else
  EXPECT_TRUE(writeSettings(desk.session, entries, unseen).succeeded());
  EXPECT_EQ(desk.sentParameters().join(u'\n'), expected.join(u'\n'));
}

// Types each awkward text into every box, saves, puts back the marked ones, saves again, and looks for the others.
TEST_P(BothPlaces, WhateverIsTypedIsStoredAsItIsOrMarked) {
  SettingsWindowDesk desk("VELMORA 4200");
  desk.workOn(GetParam());
  for (const QString& typed : awkwardTexts) {
    SCOPED_TRACE(typed.toStdString());
    std::map<const Setting*, QString> taken;
    {
      const PatientUser user;
      SettingsPages& pages = desk.openWindow();
      for (const Setting& setting : otherSettings()) {
        if (QLineEdit* const box = pages.newValue(setting.kind, setting.id); box != nullptr && box->isEnabled()) {
          box->clear();
          box->insert(typed);
          taken[&setting] = box->text();
        }
      }
      desk.window->save->trigger();
      for (const auto& [setting, text] : std::map(taken)) {
        QLineEdit* const box = pages.newValue(setting->kind, setting->id);
        if (!isMarked(box))
          continue;
        box->selectAll();
        box->insert(pages.valueRead(setting->kind, setting->id)->text());
        taken.erase(setting);
      }
      desk.window->save->trigger();
      EXPECT_EQ(user.said.size(), 2) << "each save says that values are wrong, or that it is done";
    }
    const SettingsPages& again = desk.openWindow();
    for (const auto& [setting, text] : taken)
      EXPECT_EQ(again.valueRead(setting->kind, setting->id)->text(), text) << setting->id;
    const bool noBoxTakesIt = typed == awkwardTexts[0] || typed == awkwardTexts[1];  // too long, foreign letters
    EXPECT_EQ(taken.empty(), noBoxTakesIt);
  }
}

TEST_P(BothPlaces, AnEmptiedTextIsEmptyAndAnEmptiedNumberStays) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages& pages = desk.openWindow();
  type(pages.newValue(Kind::Text, allowance), "BUONO");
  type(pages.newValue(Kind::Number, rounding), "2");
  desk.save();
  EXPECT_EQ(pages.valueRead(Kind::Text, allowance)->text(), "BUONO");
  EXPECT_EQ(pages.valueRead(Kind::Number, rounding)->text(), "2");
  EXPECT_EQ(openParameters(desk.session)->read(Kind::Text, allowance).value, "BUONO");

  type(pages.newValue(Kind::Text, allowance), "");
  type(pages.newValue(Kind::Text, cash), " ");  // a blank empties a text too
  type(pages.newValue(Kind::Number, rounding), "");
  desk.save();
  EXPECT_EQ(openParameters(desk.session)->read(Kind::Text, allowance).value, "");
  EXPECT_EQ(openParameters(desk.session)->read(Kind::Text, cash).value, "");
  EXPECT_EQ(openParameters(desk.session)->read(Kind::Number, rounding).value, "2");
  EXPECT_EQ(desk.openWindow().valueRead(Kind::Text, allowance)->text(), "");
}

// A box for a new text is empty at first, so leaving it empty is no wish to empty the text.
TEST_P(BothPlaces, ATextThatIsTypedAndTakenBackChangesNothing) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages& pages = desk.openWindow();
  const QString before = pages.valueRead(Kind::Text, cash)->text();
  EXPECT_NE(before, "");
  type(pages.newValue(Kind::Text, cash), "X");
  type(pages.newValue(Kind::Text, cash), "");
  desk.save();
  EXPECT_EQ(openParameters(desk.session)->read(Kind::Text, cash).value, before);
  EXPECT_EQ(pages.valueRead(Kind::Text, cash)->text(), before);
}

TEST(OtherSettings, SendNoValueThatTheRegisterDidNotTellUnlessItIsTyped) {
  SettingsWindowDesk desk;
  desk.refuse("ReadNumber", machineFont);
  desk.refuse("ReadNumber", addMode);
  SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.valueRead(Kind::Number, machineFont)->text(), "");
  type(pages.newValue(Kind::Number, addMode), "1");
  desk.save();
  EXPECT_EQ(desk.sentParameters(), QStringList{"WriteNumber 361 1"});
}

TEST(OtherSettings, NameWhatTheRegisterRefusesAndKeepItInItsBox) {
  SettingsWindowDesk desk;
  SettingsPages& pages = desk.openWindow();
  constexpr int suspendFlag = 241;
  pages.newFlag(suspendFlag)->click();
  type(pages.newValue(Kind::Number, rounding), "2");
  desk.refuse("WriteFlag", suspendFlag, Parameter::ReadOnly);
  desk.refuse("WriteNumber", vatSummary);  // was not changed, so it is not sent
  desk.refuse("WriteNumber", rounding, 12, 1);
  desk.listed.clear();
  expectBox(desk.text(tookAllBut));
  desk.window->save->trigger();
  EXPECT_EQ(pages.newValue(Kind::Number, rounding)->text(), "2");
  EXPECT_EQ(pages.newValue(Kind::Number, hostProtocol)->text(), "") << "the other boxes stay as they were";
  EXPECT_EQ(desk.window->focusWidget(), pages.newValue(Kind::Number, rounding));
  EXPECT_EQ(desk.reasonFor(Kind::Number, rounding), desk.text(refusedByRegister) + " 12");
  ASSERT_EQ(desk.listed.size(), 3) << "two lines for a locked flag, one for a number";
  EXPECT_TRUE(desk.listed[0].endsWith(" * yy  : 5  Id = 241"));
  EXPECT_TRUE(desk.listed[2].endsWith(desk.text(roundingMode) + " : 12  Id = 543"));
}

TEST(OtherSettings, StayInTheWindowWhenTheLineDropsOverTheirSending) {
  SettingsWindowDesk desk;
  SettingsPages& pages = desk.openWindow();
  type(pages.newValue(Kind::Number, rounding), "2");
  pages.newFlag(someFlag)->click();
  desk.ecr.inject({Fault::Kind::DropLine, call("WriteFlag", someFlag)});
  expectBox("999");  // the code of a lost line
  desk.window->save->trigger();
  expectBox(desk.text(words::changesNotSent), Reply::No);
  desk.window->close();
  EXPECT_TRUE(desk.window->isVisible() && desk.window->isEnabled());
  EXPECT_EQ(pages.newValue(Kind::Number, rounding)->text(), "2");
}

TEST(OtherSettings, CannotBeSavedWhenTheRegistersAnswersAreGarbled) {
  SettingsWindowDesk desk;
  desk.ecr.inject({Fault::Kind::Garble, call("ReadNumber", dateOrder), 0, 2});  // both attempts
  expectBox(desk.text(notRead));
  EXPECT_FALSE(desk.openWindow().newValue(Kind::Text, cash)->isEnabled());
  EXPECT_FALSE(desk.window->save->isEnabled());
}

TEST(OtherSettings, CannotBeSavedToARegisterThatMayOnlyBeLookedAt) {
  SettingsWindowDesk desk;
  desk.session.viewOnly = true;
  desk.openWindow().newFlag(someFlag)->click();
  EXPECT_FALSE(desk.window->save->isEnabled());
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible()) << "nothing can be saved, so nothing is asked";
}

TEST(OtherSettings, CannotBeSavedWhenAFileOfTheConfigurationIsMissing) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  platform::deleteFile(desk.file("Descr.NUM"));
  expectBox(desk.text(notRead));
  desk.openWindow();
  EXPECT_FALSE(desk.window->save->isEnabled());
  EXPECT_TRUE(
      desk.listed.contains(desk.text(words::errorOccurred) + " (LEGGIINFOPERALTREIMPOSTAZIONI) :  53   --- 10"));
}

TEST(OtherSettings, AskAboutEveryChangeUntilItIsRestored) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  SettingsPages& pages = desk.openWindow();
  const std::function<void()> changes[] = {
      [&] { pages.newFlag(someFlag)->click(); },
      [&] { type(pages.newValue(Kind::Number, multipleReceipt), "2"); },
      [&] { QTest::keyClick(pages.newChoice(timeFormat), Qt::Key_Home); },
  };
  for (const auto& change : changes) {
    change();
    expectBox(desk.text(words::changesNotSaved), Reply::No);
    desk.window->exit->trigger();
    expectBox(desk.text(words::goOn), Reply::Yes);
    desk.window->restore->trigger();
  }
  EXPECT_EQ(pages.newValue(Kind::Number, multipleReceipt)->text(), "");
  EXPECT_EQ(pages.newChoice(timeFormat)->currentText(), "1 = 24H");
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

TEST(OtherSettings, GoByTheLimitsThatTheFilesHave) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  desk.putIntoConfiguration(Kind::Number, machineFont, {.value = "0", .code = 0, .minimum = -5, .maximum = 10});
  desk.putIntoConfiguration(Kind::Text, cash, {.value = "EURO", .code = 0, .maximum = -1});  // tells no length
  SettingsPages& pages = desk.openWindow();
  type(pages.newValue(Kind::Number, machineFont), "10");
  type(pages.newValue(Kind::Text, cash), QString(30, u'A'));
  desk.save();
  EXPECT_EQ(desk.inConfiguration(Kind::Number, machineFont).value, "10");
  EXPECT_EQ(desk.inConfiguration(Kind::Text, cash).value, QString(30, u'A'));
}

TEST(OtherSettings, AreGreyWhereTheConfigurationDoesNotHaveThem) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  platform::deleteFile(desk.file("Descr.TOT"));
  desk.putIntoConfiguration(Kind::Number, addMode, {.value = "1", .code = Parameter::ReadOnly});
  SettingsPages& pages = desk.openWindow();
  EXPECT_FALSE(pages.newValue(Kind::Register, greatestChange)->isEnabled());
  EXPECT_FALSE(pages.newValue(Kind::Number, addMode)->isEnabled());
  EXPECT_FALSE(pages.captionOfNew(Kind::Number, addMode)->isEnabled());
  EXPECT_EQ(pages.valueRead(Kind::Number, addMode)->text(), "1");
  type(pages.newValue(Kind::Text, cash), "LIRE");
  desk.save();
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.TOT")));
}

TEST(OtherSettings, ChangeNoFileWhenOneOfThemHasGone) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  type(desk.openWindow().newValue(Kind::Text, cash), "LIRE");
  platform::deleteFile(desk.file("Descr.NUM"));
  const auto before = desk.files();
  expectBox(desk.text(notSaved));
  desk.window->save->trigger();
  EXPECT_TRUE(desk.files() == before);
}

TEST(OtherSettings, OfferAFiscalPrinterWhatItHas) {
  constexpr int deferredPrinting = 111, pharmacyCode = 56, dataSaving = 128, totalInLire = 61, training = 133;
  SettingsWindowDesk desk("QLP120FX");
  const SettingsPages& pages = desk.openWindow();
  EXPECT_FALSE(pages.newFlag(deferredPrinting)->isHidden());
  EXPECT_FALSE(pages.newFlag(pharmacyCode)->isHidden());
  EXPECT_FALSE(pages.newFlag(zReport6)->isHidden());
  EXPECT_TRUE(pages.newValue(Kind::Number, hostProtocol)->isEnabled());
  EXPECT_TRUE(pages.newFlag(dataSaving)->isEnabled());
  EXPECT_TRUE(pages.newFlag(totalInLire)->isHidden());
  EXPECT_FALSE(pages.newValue(Kind::Text, descriptiveLine)->isEnabled()) << "a touch register's only";
  EXPECT_FALSE(pages.newFlag(training)->isEnabled()) << "only the register itself switches it";
  EXPECT_FALSE(desk.window->restore->isVisible()) << "only files are restored";
}

TEST_P(BothPlaces, HideAbroadWhatIsForItalyOrForPrinters) {
  constexpr int deferredPrinting = 111, fiscalReturn = 58, vatDetails = 137;
  SettingsWindowDesk desk("VELMORA 4200I", Language::English);
  desk.workOn(GetParam());
  const SettingsPages& pages = desk.openWindow();
  EXPECT_TRUE(pages.newFlag(deferredPrinting)->isHidden());
  EXPECT_TRUE(pages.newFlag(fiscalReturn)->isHidden());
  EXPECT_TRUE(pages.newValue(Kind::Register, documents::receipt)->isHidden());
  EXPECT_EQ(pages.captionOfNew(Kind::Number, priceInScaleCode)->text(), ' ' + QString(41, u'-'));
  EXPECT_TRUE(desk.window->showReportsHelp->isHidden()) << "the help speaks Italian only";
  EXPECT_FALSE(pages.newFlag(xReport21)->isHidden());
  EXPECT_TRUE(pages.newValue(Kind::Text, descriptiveLine)->isEnabled());
  EXPECT_FALSE(pages.newValue(Kind::Number, hostProtocol)->isEnabled()) << "fixed on touch registers";
  EXPECT_FALSE(pages.newFlag(vatDetails)->isEnabled()) << "fixed on touch registers";
}

// From release R1.1.0 on, a register sold abroad prints its reports in the second style only, which has no Z reports.
void expectSecondReportStyleOnly(SettingsWindowDesk& desk, bool isOnly) {
  const SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.flagRead(reportStyle)->isChecked(), isOnly);
  EXPECT_EQ(pages.newFlag(reportStyle)->isChecked(), isOnly);
  EXPECT_EQ(pages.newFlag(zReport6)->isHidden(), isOnly);
  EXPECT_EQ(pages.flagRead(zReport26)->isHidden(), isOnly);
  EXPECT_EQ(pages.newZHeading()->isHidden(), isOnly);
}

TEST(OtherSettings, HaveOnlyTheSecondReportStyleOnAYoungRegisterAbroad) {
  SettingsWindowDesk desk("VELMORA 4200I", Language::English);
  desk.session.facts.release = "R1.0.9";
  expectSecondReportStyleOnly(desk, false);
  desk.session.facts.release = "R1.1.0";
  expectSecondReportStyleOnly(desk, true);
}

TEST(OtherSettings, HaveOnlyTheSecondReportStyleInAConfigurationOfAYoungRegisterAbroad) {
  SettingsWindowDesk desk("VELMORA 4200I", Language::English);
  desk.workOn(Workplace::Configuration);
  expectSecondReportStyleOnly(desk, false);
  constexpr qsizetype releaseAt = 149, header = 240;  // of the file with the keys, which alone tells the release
  platform::writeFile(desk.file("Descr.TAS"), (QByteArray(releaseAt, ' ') + "R1.5.0").leftJustified(header));
  expectSecondReportStyleOnly(desk, true);
  desk.save();
  EXPECT_EQ(desk.inConfiguration(Kind::Flag, reportStyle).value, "1");
}

// Files of that version have fewer flags and numbers, and shorter texts.
TEST(OtherSettings, AreEditedAndLoadedFromFilesOfTheFirstVersion) {
  SettingsWindowDesk desk;
  ASSERT_EQ(desk.download(), 0);
  const auto makeOld = [&desk](const DataFile& description, qint16 items, qsizetype length, const auto& shortened) {
    constexpr qsizetype versionAt = 44, itemCountAt = 46;
    const QByteArray content = platform::readFile(description.path(desk.session));
    platform::Record header(content.left(SettingsFile::headerLength));
    header.setText(versionAt, 2, u"01");
    header.setWord(itemCountAt, items);
    QByteArray old = header.bytes();
    for (int item = 0; item < items; ++item)
      old += shortened(content.mid(SettingsFile::headerLength + item * length, length));
    writeSealed(desk.session, description, old);
  };
  makeOld(datafiles::flags, 200, 1, std::identity());
  makeOld(datafiles::numbers, 500, 20, std::identity());
  makeOld(datafiles::descriptors, 250, 80, [](const QByteArray& wide) { return wide.left(34) + wide.right(6); });
  desk.session.link().close();
  ASSERT_EQ(checkConfiguration(desk.session), 0);

  SettingsPages& pages = desk.openWindow();
  EXPECT_EQ(pages.valueRead(Kind::Text, allowance)->text(), "BONIFICO");
  constexpr int firstYoungerFlag = 201;
  EXPECT_FALSE(pages.newValue(Kind::Number, rounding)->isEnabled() || pages.newFlag(firstYoungerFlag)->isEnabled());
  type(pages.newValue(Kind::Text, cash), "CASSA");
  desk.save();
  desk.open(desk.ecr);
  EXPECT_EQ(desk.upload(), 0);
  EXPECT_TRUE(desk.sentParameters().contains("WriteText 81 CASSA"));
}

TEST(OtherSettings, OpenFromTheMainWindow) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  MainWindow main(desk.session, windowTable());
  main.show();
  main.open(Editor::Settings);
  auto* const editor = main.findChild<SettingsWindow*>();
  ASSERT_NE(editor, nullptr);
  editor->close();
  EXPECT_TRUE(main.isEnabled());
}

TEST(OtherSettings, LookRightInEveryLanguage) {
  for (const Language language :
       {Language::Italian, Language::English, Language::German, Language::Spanish, Language::French}) {
    const bool italian = language == Language::Italian;
    SettingsWindowDesk desk(italian ? "VELMORA 4200" : "VELMORA 4200I", language);
    desk.session.facts.release = "R1.0.0";  // younger ones have fewer reports to show
    desk.workOn(language == Language::German ? Workplace::Configuration : Workplace::Register);
    SettingsPages& pages = desk.openWindow();
    for (int tab = 0; tab < pages.count(); ++tab) {
      pages.setCurrentIndex(tab);
      auto* const inner = qobject_cast<QTabWidget*>(pages.currentWidget());
      if (italian && desk.window->showReportsHelp->isVisible()) {
        desk.window->showReportsHelp->click();
        EXPECT_TRUE(desk.window->reportsHelp->isVisible());
      }
      for (int page = 0; page == 0 || (inner != nullptr && inner->isTabEnabled(page)); ++page) {
        if (inner != nullptr)
          inner->setCurrentIndex(page);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
        if (italian || language == Language::German || tab == 0)
          platform::testing::savePicture(*desk.window, QString("settings-%1%2").arg(tab).arg(page),
                                         common::languageCode(language));
        EXPECT_EQ(cutOffTexts(*desk.window), QStringList());
      }
    }
  }
}

}  // namespace
}  // namespace configurator::testing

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

using Kind = ParameterKind;
using platform::boxes::Reply;

constexpr auto saved = Text{915};
constexpr auto notRead = Text{1301};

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
  SettingsPages& open() {
    window = std::make_unique<SettingsWindow>(session, nullptr);
    window->show();
    ecr.forgetCommands();
    return *window->pages;
  }
  void save() {
    expectBox(text(session.onRegister() ? Text{914} : saved));
    window->save->trigger();
  }
  QString reasonFor(Kind kind, int id) const {
    const auto isMeant = [&](const Setting& setting) { return setting.kind == kind && setting.id == id; };
    window->pages->goTo({.setting = &*std::ranges::find_if(otherSettings(), isMeant)});
    return reasonAt(*window->pages->newValue(kind, id));
  }
  // The records of the five files, without their headers.
  QByteArray items() const {
    QByteArray all;
    for (const SettingsFile& layout : settingsFiles())
      all += platform::readFile(layout.data.path(session)).mid(80);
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

TEST(OtherSettings, HaveARowAndAPlaceEach) {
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
  SettingsPages* pages = &desk.open();
  const bool wasOn = pages->flagRead(75)->isChecked();
  pages->newFlag(75)->click();
  type(pages->newValue(Kind::Number, 543), "2");
  type(pages->newValue(Kind::Text, 81), "CASSA");
  type(pages->newValue(Kind::Register, 1), "12.5");
  QTest::keyClick(pages->newChoice(540), Qt::Key_End);
  desk.save();
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());

  pages = &desk.open();
  EXPECT_EQ(pages->flagRead(75)->isChecked(), !wasOn);
  EXPECT_EQ(pages->valueRead(Kind::Number, 543)->text() + pages->valueRead(Kind::Text, 81)->text() +
                pages->valueRead(Kind::Register, 1)->text(),
            "2CASSA12,5");
  EXPECT_EQ(pages->choiceRead(540)->currentText(), "2 = AAAAMMGG");
  const auto store = openParameters(desk.session);
  EXPECT_EQ(store->read(Kind::Flag, 75).value, wasOn ? "0" : "1");
  EXPECT_EQ(store->read(Kind::Number, 543).value + store->read(Kind::Number, 540).value, "22");
  EXPECT_EQ(store->read(Kind::Text, 81).value + store->read(Kind::Register, 1).value, "CASSA12,5");
  if (GetParam() == Workplace::Configuration) {
    EXPECT_EQ(checkConfiguration(desk.session), 0);
    EXPECT_TRUE(desk.files().at("Storico.txt").contains("Modifica  DB Altre impostazioni"));
  }
}

TEST_P(BothPlaces, SavingUntouchedChangesNothing) {
  SettingsWindowDesk desk("VELMORA 4200");
  desk.ecr.setParameter("number", 356, "250");
  desk.ecr.setParameter("number", 540, "3");
  desk.ecr.setParameter("number", 358, "002");
  desk.ecr.setParameter("text", 170, "  TOTALE");
  desk.ecr.setParameter("register", 2, "0");
  desk.ecr.removeParameter("flag", 110);
  desk.workOn(GetParam());
  const auto contents = [&] {
    return GetParam() == Workplace::Configuration ? desk.items() : desk.ecr.dump().join(u'\n').toUtf8();
  };
  const QByteArray before = contents();
  SettingsPages& pages = desk.open();
  EXPECT_EQ(pages.valueRead(Kind::Number, 356)->text() + pages.valueRead(Kind::Number, 358)->text(), "2002");
  EXPECT_FALSE(pages.newFlag(110)->isEnabled());
  desk.window->checkValues->click();
  EXPECT_EQ(pages.newValue(Kind::Number, 356)->text(), "200");
  desk.save();
  desk.save();
  EXPECT_TRUE(contents() == before);
  EXPECT_TRUE(desk.writes().filter("WriteFlag 110").isEmpty());
}

// The shop may have sold while the window was open.
TEST(OtherSettings, NumbersDocumentsAgainOnlyWhenTheUserWantsIt) {
  SettingsWindowDesk desk;
  SettingsPages& pages = desk.open();
  const auto numberOnRegister = [&] {
    return RegisterParameters(desk.session).readValue(Kind::Register, documents::receipt).value;
  };
  desk.ecr.setParameter("register", documents::receipt, "15");
  desk.save();
  EXPECT_EQ(numberOnRegister(), "15");

  type(pages.newValue(Kind::Register, 2), "4");
  expectBox(desk.text(Text{1328}), Reply::No);
  desk.window->save->trigger();
  EXPECT_EQ(numberOnRegister(), "15");
  expectBox(desk.text(Text{1329}), Reply::Yes);
  desk.save();
  EXPECT_EQ(numberOnRegister(), "4");
}

TEST_P(BothPlaces, WrongEntriesAreAllMarkedAndNothingIsWritten) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  const auto before = desk.files();
  SettingsPages& pages = desk.open();
  const QString notAllowed = desk.text(words::characterNotAllowed), outside = desk.text(Text{843}),
                decimals = desk.text(Text{1353}).trimmed() + " 2";
  const struct {
    Kind kind;
    int id;
    const char* typed;
    QString reason;
  } cases[] = {
      {Kind::Number, 356, "x", notAllowed},
      {Kind::Number, 358, "3", outside + " (0 - 2)"},
      {Kind::Number, 359, " ", {}},
      {Kind::Number, 360, "-", notAllowed},
      {Kind::Number, 364, "12,5", notAllowed},
      {Kind::Number, 363, "1.500", notAllowed},
      {Kind::Number, 475, "99.5", notAllowed},
      {Kind::Text, 81, "Totale bar", desk.text(words::reservedWord)},
      {Kind::Text, 122, "A#", notAllowed},
      {Kind::Register, 1, "1.500", decimals},
      {Kind::Register, 2, "0", {}},
      {Kind::Register, 3, " ", {}},
      {Kind::Register, 4, "1234567.8", outside},
      {Kind::Number, 544, "4", outside + " (0 - 3)"},
      {Kind::Number, 365, "", {}},
  };
  for (const auto& each : cases)
    type(pages.newValue(each.kind, each.id), each.typed);
  expectBox(desk.text(words::valuesAreWrong));
  desk.window->save->trigger();
  QLineEdit* const first = pages.newValue(Kind::Number, 544);  // by the tabs
  EXPECT_TRUE(first->isVisible() && desk.window->focusWidget() == first);
  const QString firstReason = reasonAt(*first);
  EXPECT_TRUE(desk.ecr.commands().empty());
  EXPECT_TRUE(desk.files() == before);
  if (GetParam() == Workplace::Configuration)  // the two places may be tested at the same time
    platform::testing::savePicture(*desk.window, "settings-marked", "ITA");
  for (const auto& [kind, id, typed, reason] : cases) {
    QLineEdit* const box = pages.newValue(kind, id);
    EXPECT_EQ(isMarked(box), !reason.isEmpty()) << id;
    EXPECT_EQ(box->text(), typed) << id;
    EXPECT_EQ(desk.reasonFor(kind, id), reason.trimmed()) << id;
  }
  EXPECT_EQ(desk.reasonFor(Kind::Number, 544), firstReason);
  QTest::mouseClick(first, Qt::LeftButton);
  EXPECT_FALSE(isMarked(first));
  EXPECT_EQ(reasonAt(*first), firstReason);
  QTest::keyClicks(first, "S");
  EXPECT_EQ(reasonAt(*first), "");
}

TEST_P(BothPlaces, ToolTipsTellTheLimits) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  const bool files = GetParam() == Workplace::Configuration;
  const SettingsPages& pages = desk.open();
  EXPECT_EQ(pages.newValue(Kind::Number, 358)->toolTip(), "Range 0 - 2 ");
  EXPECT_EQ(pages.newValue(Kind::Number, 543)->toolTip(), "Range  0 - 3 ");
  EXPECT_EQ(pages.choiceRead(540)->toolTip(), files ? "Range  0 - 200 " : "Range  0 - 3 ");
  EXPECT_EQ(pages.newValue(Kind::Register, 4)->toolTip(), files ? "Range  1 - 999999  " : "Range  1 - 9999  ");
  EXPECT_EQ(pages.newValue(Kind::Text, 81)->toolTip(), desk.text(words::atMost) + " 18" + desk.text(words::characters));
  EXPECT_EQ(pages.newValue(Kind::Number, 556)->text(), files ? "" : pages.valueRead(Kind::Number, 556)->text());
  EXPECT_EQ(pages.flagRead(95)->text() + pages.newFlag(38)->text(), "Rapporto 26Rapporto 6");
}

TEST(OtherSettings, AreSentInTheRegistersOrderEachFromItsOwnBox) {
  SettingsWindowDesk desk("VELMORA 4200");
  SettingsPages& pages = desk.open();
  desk.save();
  EXPECT_TRUE(desk.session.hasSent);
  EXPECT_EQ(desk.writes(), QStringList());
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
  expected << "WriteNumber 540 0"
           << "WriteNumber 541 1";
  numbers(542, 544), numbers(539, 539), values(Kind::Register, "Register", 1, 4);
  numbers(475, 476), numbers(479, 482);
  EXPECT_EQ(expected.size(), std::ssize(otherSettings())) << "a new setting has its turn among those above";

  SettingEntries entries;
  const ShareDone unseen = [](int, int) {};
  ASSERT_TRUE(readSettings(desk.session, entries, unseen).succeeded());
  for (SettingEntry& entry : entries)
    entry.held = "?";
  EXPECT_TRUE(writeSettings(desk.session, entries, unseen).succeeded());
  EXPECT_EQ(desk.writes().join(u'\n'), expected.join(u'\n'));
}

TEST_P(BothPlaces, WhateverIsTypedIsStoredAsItIsOrMarked) {
  SettingsWindowDesk desk("VELMORA 4200");
  desk.workOn(GetParam());
  for (const QString& typed : awkwardTexts) {
    SCOPED_TRACE(typed.toStdString());
    std::map<const Setting*, QString> stored;
    {
      const PatientUser user;
      SettingsPages& pages = desk.open();
      for (const Setting& setting : otherSettings()) {
        if (QLineEdit* const box = pages.newValue(setting.kind, setting.id); box != nullptr && box->isEnabled()) {
          box->clear();
          box->insert(typed);
          stored[&setting] = box->text();
        }
      }
      desk.window->save->trigger();
      for (const auto& [setting, text] : std::map(stored)) {
        QLineEdit* const box = pages.newValue(setting->kind, setting->id);
        if (!isMarked(box))
          continue;
        box->selectAll();
        box->insert(pages.valueRead(setting->kind, setting->id)->text());
        stored.erase(setting);
      }
      desk.window->save->trigger();
      EXPECT_EQ(user.said.size(), 2);
    }
    const SettingsPages& again = desk.open();
    for (const auto& [setting, text] : stored)
      EXPECT_EQ(again.valueRead(setting->kind, setting->id)->text(), text) << setting->id;
    EXPECT_EQ(stored.empty(), typed == awkwardTexts[0] || typed == awkwardTexts[1]) << "too long, or foreign";
  }
}

TEST_P(BothPlaces, AnEmptiedTextIsEmptyAndAnEmptiedNumberStays) {
  SettingsWindowDesk desk;
  desk.workOn(GetParam());
  SettingsPages& pages = desk.open();
  const auto store = [&] { return openParameters(desk.session); };
  type(pages.newValue(Kind::Text, 122), "CASSA");
  type(pages.newValue(Kind::Text, 81), "X");
  type(pages.newValue(Kind::Text, 81),
       "");  // there was nothing in the box, so this is no wish to empty the register's text
  type(pages.newValue(Kind::Number, 543), "2");
  desk.save();
  EXPECT_EQ(store()->read(Kind::Text, 122).value, "CASSA");
  EXPECT_EQ(store()->read(Kind::Text, 81).value, pages.valueRead(Kind::Text, 81)->text());
  EXPECT_NE(pages.valueRead(Kind::Text, 81)->text(), "");
  EXPECT_EQ(pages.valueRead(Kind::Text, 122)->text() + pages.valueRead(Kind::Number, 543)->text(), "CASSA2");

  type(pages.newValue(Kind::Text, 122), "");
  type(pages.newValue(Kind::Text, 81), " ");
  type(pages.newValue(Kind::Number, 543), "");
  desk.save();
  EXPECT_EQ(store()->read(Kind::Text, 122).value + store()->read(Kind::Text, 81).value, "");
  EXPECT_EQ(store()->read(Kind::Number, 543).value, "2");
  EXPECT_EQ(desk.open().valueRead(Kind::Text, 122)->text(), "");
}

TEST(OtherSettings, NameWhatTheRegisterRefusesAndKeepIt) {
  SettingsWindowDesk desk;
  desk.refuse("ReadNumber", 358, 12);
  desk.refuse("ReadNumber", 361, 12);
  SettingsPages& pages = desk.open();
  EXPECT_EQ(pages.valueRead(Kind::Number, 358)->text(), "");
  type(pages.newValue(Kind::Number, 361), "1");
  type(pages.newValue(Kind::Number, 543), "2");
  desk.refuse("WriteNumber", 543, 12, 1);
  desk.refuse("WriteNumber", 542, 12);
  desk.refuse("WriteFlag", 241, 5);
  pages.newFlag(241)->click();
  desk.listed.clear();
  expectBox(desk.text(Text{1302}));
  desk.window->save->trigger();
  EXPECT_EQ(pages.newValue(Kind::Number, 362)->text(), "");
  EXPECT_EQ(desk.window->focusWidget(), pages.newValue(Kind::Number, 543));
  EXPECT_EQ(desk.reasonFor(Kind::Number, 543), desk.text(Text{1303}) + " 12");
  ASSERT_EQ(desk.listed.size(), 3);
  EXPECT_TRUE(desk.listed[0].endsWith(" * yy  : 5  Id = 241"));
  EXPECT_TRUE(desk.listed[2].endsWith(desk.text(Text{1115}) + " : 12  Id = 543"));
  EXPECT_EQ(desk.writes().filter(QRegularExpression("Number (358|361) ")), QStringList{"WriteNumber 361 1"});

  pages.newFlag(20)->click();
  desk.ecr.inject({Fault::Kind::DropLine, call("WriteFlag", 20)});
  expectBox("999");
  desk.window->save->trigger();
  expectBox(desk.text(words::changesNotSent), Reply::No);
  desk.window->close();
  EXPECT_TRUE(desk.window->isVisible() && desk.window->isEnabled());
  EXPECT_EQ(pages.newValue(Kind::Number, 543)->text(), "2");
}

TEST(OtherSettings, CannotBeSavedAfterAFailedReadingOrWhileOnlyLooking) {
  SettingsWindowDesk desk;
  desk.ecr.inject({Fault::Kind::Garble, call("ReadNumber", 540), 0, 2});
  expectBox(desk.text(notRead));
  EXPECT_FALSE(desk.open().newValue(Kind::Text, 81)->isEnabled());
  EXPECT_FALSE(desk.window->save->isEnabled());

  desk.session.viewOnly = true;
  desk.open().newFlag(11)->click();
  EXPECT_FALSE(desk.window->save->isEnabled());
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());

  desk.workOn(Workplace::Configuration);
  platform::deleteFile(desk.file("Descr.NUM"));
  expectBox(desk.text(notRead));
  desk.open();
  EXPECT_FALSE(desk.window->save->isEnabled());
  EXPECT_TRUE(
      desk.listed.contains(desk.text(words::errorOccurred) + " (LEGGIINFOPERALTREIMPOSTAZIONI) :  53   --- 10"));
}

TEST(OtherSettings, EveryChangeCountsUntilItIsRestored) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  SettingsPages& pages = desk.open();
  const std::function<void()> changes[] = {[&] { pages.newFlag(203)->click(); },
                                           [&] { type(pages.newValue(Kind::Number, 544), "2"); },
                                           [&] { QTest::keyClick(pages.newChoice(541), Qt::Key_Home); }};
  for (const auto& change : changes) {
    change();
    expectBox(desk.text(words::changesNotSaved), Reply::No);
    desk.window->exit->trigger();
    expectBox(desk.text(words::goOn), Reply::Yes);
    desk.window->restore->trigger();
  }
  EXPECT_EQ(pages.newValue(Kind::Number, 544)->text() + pages.newChoice(541)->currentText(), "1 = 24H");
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

TEST(OtherSettings, GoByTheLimitsThatTheFilesHave) {
  SettingsWindowDesk desk;
  desk.workOn(Workplace::Configuration);
  platform::deleteFile(desk.file("Descr.TOT"));
  desk.store(Kind::Number, 358, {"0", 0, true, -5, 10});
  desk.store(Kind::Number, 361, {"1", 5});
  desk.store(Kind::Text, 81, {"EURO", 0, true, {}, -1});
  SettingsPages& pages = desk.open();
  EXPECT_FALSE(pages.newValue(Kind::Register, 1)->isEnabled() || pages.newValue(Kind::Number, 361)->isEnabled() ||
               pages.captionOfNew(Kind::Number, 361)->isEnabled());
  EXPECT_EQ(pages.valueRead(Kind::Number, 361)->text(), "1");
  type(pages.newValue(Kind::Number, 358), "10");
  type(pages.newValue(Kind::Text, 81), QString(30, u'A'));
  desk.save();
  EXPECT_EQ(desk.stored(Kind::Number, 358).value + desk.stored(Kind::Text, 81).value, "10" + QString(30, u'A'));
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.TOT")));

  type(pages.newValue(Kind::Text, 81), "LIRE");
  platform::deleteFile(desk.file("Descr.NUM"));
  const auto before = desk.files();
  expectBox(desk.text(Text{916}));
  desk.window->save->trigger();
  EXPECT_TRUE(desk.files() == before);
}

TEST(OtherSettings, FollowModelReleaseAndLanguage) {
  {
    SettingsWindowDesk desk("QLP120FX");
    const SettingsPages& pages = desk.open();
    EXPECT_FALSE(pages.newFlag(111)->isHidden() || pages.newFlag(56)->isHidden() || pages.newFlag(33)->isHidden());
    EXPECT_TRUE(pages.newValue(Kind::Number, 362)->isEnabled() && pages.newFlag(128)->isEnabled() &&
                pages.newFlag(61)->isHidden());
    EXPECT_FALSE(pages.newValue(Kind::Text, 170)->isEnabled() || pages.newFlag(133)->isEnabled() ||
                 desk.window->restore->isVisible());
  }
  SettingsWindowDesk desk("VELMORA 4200I", Language::English);
  desk.session.facts.release = "R1.0.9";
  EXPECT_FALSE(desk.open().newFlag(112)->isChecked());
  desk.session.facts.release = "R1.1.0";
  const auto expectSecondStyle = [&desk] {
    const SettingsPages& pages = desk.open();
    EXPECT_TRUE(pages.flagRead(112)->isChecked() && pages.newFlag(112)->isChecked());
    EXPECT_TRUE(pages.newFlag(33)->isHidden() && pages.flagRead(109)->isHidden() && pages.newZHeading()->isHidden());
    EXPECT_TRUE(pages.newFlag(111)->isHidden() && pages.newFlag(58)->isHidden() &&
                pages.newValue(Kind::Register, 2)->isHidden());
    EXPECT_EQ(pages.captionOfNew(Kind::Number, 359)->text(), ' ' + QString(41, u'-'));
    EXPECT_FALSE(pages.newValue(Kind::Number, 362)->isEnabled() || pages.newFlag(137)->isEnabled() ||
                 pages.newFlag(70)->isHidden());
    EXPECT_TRUE(pages.newValue(Kind::Text, 170)->isEnabled() && desk.window->showReportsHelp->isHidden());
  };
  expectSecondStyle();

  desk.workOn(Workplace::Configuration);
  EXPECT_FALSE(desk.open().newFlag(112)->isChecked());
  platform::writeFile(desk.file("Descr.TAS"), (QByteArray(149, ' ') + "R1.5.0").leftJustified(240));
  expectSecondStyle();
  desk.save();
  EXPECT_EQ(desk.stored(Kind::Flag, 112).value, "1");
}

TEST(OtherSettings, AreEditedAndLoadedFromFilesOfTheFirstVersion) {
  SettingsWindowDesk desk;
  ASSERT_EQ(desk.download(), 0);
  const auto makeOld = [&desk](const DataFile& description, qint16 items, qsizetype length, const auto& record) {
    const QByteArray content = platform::readFile(description.path(desk.session));
    platform::Record header(content.left(80));
    header.setText(44, 2, u"01");
    header.setWord(46, items);
    QByteArray old = header.bytes();
    for (int item = 0; item < items; ++item)
      old += record(content.mid(80 + item * length, length));
    writeSealed(desk.session, description, old);
  };
  makeOld(datafiles::flags, 200, 1, std::identity());
  makeOld(datafiles::numbers, 500, 20, std::identity());
  makeOld(datafiles::descriptors, 250, 80, [](const QByteArray& wide) { return wide.left(34) + wide.right(6); });
  desk.session.link().close();
  ASSERT_EQ(checkConfiguration(desk.session), 0);

  MainWindow main(desk.session, windowTable());
  main.show();
  main.open(Editor::Settings);
  auto* const editor = main.findChild<SettingsWindow*>();
  ASSERT_NE(editor, nullptr);
  EXPECT_EQ(editor->pages->valueRead(Kind::Text, 122)->text(), "BONIFICO");
  EXPECT_FALSE(editor->pages->newValue(Kind::Number, 543)->isEnabled() || editor->pages->newFlag(201)->isEnabled());
  type(editor->pages->newValue(Kind::Text, 81), "CASSA");
  expectBox(desk.text(saved));
  editor->save->trigger();
  editor->close();
  EXPECT_TRUE(main.isEnabled());

  desk.SettingsDesk::open(desk.ecr);
  EXPECT_EQ(desk.upload(), 0);
  EXPECT_TRUE(desk.writes().contains("WriteText 81 CASSA"));
}

TEST(OtherSettings, LookRightInEveryLanguage) {
  for (const Language language :
       {Language::Italian, Language::English, Language::German, Language::Spanish, Language::French}) {
    const bool italian = language == Language::Italian;
    SettingsWindowDesk desk(italian ? "VELMORA 4200" : "VELMORA 4200I", language);
    desk.session.facts.release = "R1.0.0";
    desk.workOn(language == Language::German ? Workplace::Configuration : Workplace::Register);
    SettingsPages& pages = desk.open();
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

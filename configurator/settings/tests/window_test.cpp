#include <QTest>

#include "common/tests/cutoff.h"
#include "configurator/settings/settingswindow.h"
#include "configurator/settings/tests/settingsdesk.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/windowtable.h"
#include "platform/controls.h"

namespace configurator::testing {
namespace {

using Kind = ParameterKind;
using platform::boxes::Reply;

enum class Place { Register, Files };

class Editing : public SettingsDesk {
 public:
  explicit Editing(const QString& model = "VELMORA 240", Language language = Language::Italian)
      : SettingsDesk(model, language) {
    QObject::connect(&session.log, &Log::listed, &listener_, [this](const QString& line) {
      if (!line.isEmpty())
        listed += line;
    });
  }

  void workOn(Place place) {
    if (place == Place::Files) {
      EXPECT_EQ(download(), 0);
      session.link().close();
    }
  }
  SettingsPages& open() {
    window = std::make_unique<AltreImpostazioni>(session, nullptr);
    window->show();
    ecr.forgetCommands();
    return *window->SSTab1;
  }
  void save() {
    expectBox(text(session.ModalitaSuEcr ? 914 : 915));
    window->C12->trigger();
  }
  // The records of the five files, without their headers.
  QByteArray items() const {
    QByteArray all;
    for (const SettingsFile& layout : settingsFiles())
      all += platform::readFile(layout.data.path(session)).mid(80);
    return all;
  }

  std::unique_ptr<AltreImpostazioni> window;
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

class BothPlaces : public ::testing::TestWithParam<Place> {};
INSTANTIATE_TEST_SUITE_P(OtherSettings, BothPlaces, ::testing::Values(Place::Register, Place::Files));

TEST_P(BothPlaces, ChangesAreFoundAgain) {
  Editing desk;
  desk.workOn(GetParam());
  SettingsPages* pages = &desk.open();
  const bool wasOn = pages->Check1[45]->isChecked();
  pages->Check2[45]->click();
  type(pages->Text2[30], "2");
  type(pages->Text2[7], "CASSA");
  type(pages->Text2[6], "12.5");
  QTest::keyClick(pages->Combo2[0], Qt::Key_End);
  desk.save();
  desk.window->C3->trigger();
  EXPECT_FALSE(desk.window->isVisible());

  pages = &desk.open();
  EXPECT_EQ(pages->Check1[45]->isChecked(), !wasOn);
  EXPECT_EQ(pages->Text1[30]->text() + pages->Text1[7]->text() + pages->Text1[6]->text(), "2CASSA12,5");
  EXPECT_EQ(pages->Combo1[0]->currentText(), "2 = AAAAMMGG");
  const auto store = openParameters(desk.session);
  EXPECT_EQ(store->read(Kind::Flag, 75).value, wasOn ? "0" : "1");
  EXPECT_EQ(store->read(Kind::Number, 543).value + store->read(Kind::Number, 540).value, "22");
  EXPECT_EQ(store->read(Kind::Text, 81).value + store->read(Kind::Register, 1).value, "CASSA12,5");
  if (GetParam() == Place::Files) {
    EXPECT_EQ(VERIFICACONGRUENZACONFIGURAZIONE(desk.session), 0);
    EXPECT_TRUE(desk.files().at("Storico.txt").contains("Modifica  DB Altre impostazioni"));
  }
}

TEST_P(BothPlaces, SavingUntouchedChangesNothing) {
  Editing desk("VELMORA 4200");
  desk.ecr.setParameter("number", 356, "250");
  desk.ecr.setParameter("number", 540, "3");
  desk.ecr.setParameter("number", 358, "002");
  desk.ecr.setParameter("text", 170, "  TOTALE");
  desk.ecr.setParameter("register", 2, "0");
  desk.ecr.removeParameter("flag", 110);
  desk.workOn(GetParam());
  const auto contents = [&] {
    return GetParam() == Place::Files ? desk.items() : desk.ecr.dump().join(u'\n').toUtf8();
  };
  const QByteArray before = contents();
  SettingsPages& pages = desk.open();
  EXPECT_EQ(pages.Text1[0]->text() + pages.Text1[1]->text(), "2002");
  EXPECT_FALSE(pages.Check4[19]->isEnabled());
  desk.window->Command2->click();
  EXPECT_EQ(pages.Text2[0]->text(), "200");
  desk.save();
  desk.save();
  EXPECT_TRUE(contents() == before);
  EXPECT_TRUE(desk.writes().filter("WriteFlag 110").isEmpty());
}

TEST_P(BothPlaces, WrongEntriesAreAllMarkedAndNothingIsWritten) {
  Editing desk;
  desk.workOn(GetParam());
  const auto before = desk.files();
  SettingsPages& pages = desk.open();
  const struct {
    int box;
    const char* typed;
    bool wrong;
    const char* left;
  } cases[] = {
      {0, "x", true, "x"},
      {1, "3", true, "3"},
      {2, " ", false, "0"},
      {3, "-", true, "-"},
      {10, "12,5", true, "12,5"},
      {9, "1.500", true, "1.500"},
      {16, "99.5", true, "99.5"},
      {7, "Totale bar", true, "Totale bar"},
      {8, "A#", true, "A#"},
      {6, "1.500", true, "1,500"},
      {18, "0", false, "1"},
      {19, " ", false, "0"},
      {24, "1234567.8", true, "1234567,8"},
      {61, "4", true, "4"},
      {11, "", false, "0"},
  };
  for (const auto& each : cases)
    type(pages.Text2[each.box], each.typed);
  expectBox(desk.text(538));
  desk.window->C12->trigger();
  for (const auto& [box, typed, wrong, left] : cases) {
    EXPECT_EQ(isMarked(pages.Text2[box]), wrong) << box;
    EXPECT_EQ(pages.Text2[box]->text(), left) << box;
  }
  EXPECT_TRUE(pages.Text2[7]->isVisible());
  EXPECT_TRUE(desk.ecr.commands().empty());
  EXPECT_TRUE(desk.files() == before);
  if (GetParam() == Place::Files)  // the two places may be tested at the same time
    platform::testing::savePicture(*desk.window, "settings-marked", "ITA");
  QTest::mouseClick(pages.Text2[7], Qt::LeftButton);
  EXPECT_FALSE(isMarked(pages.Text2[7]));
}

TEST_P(BothPlaces, ToolTipsTellTheLimits) {
  Editing desk;
  desk.workOn(GetParam());
  const bool files = GetParam() == Place::Files;
  const SettingsPages& pages = desk.open();
  EXPECT_EQ(pages.Text2[1]->toolTip(), "Range 0 - 2 ");
  EXPECT_EQ(pages.Text2[30]->toolTip(), "Range  0 - 3 ");
  EXPECT_EQ(pages.Combo1[0]->toolTip(), files ? "Range  0 - 200 " : "Range  0 - 3 ");
  EXPECT_EQ(pages.Text2[24]->toolTip(), files ? "Range  1 - 999999  " : "Range  1 - 9999  ");
  EXPECT_EQ(pages.Text2[7]->toolTip(), desk.text(707) + " 18" + desk.text(708));
  EXPECT_EQ(pages.Text2[7]->maxLength(), 18);
  EXPECT_EQ(pages.Text2[42]->text(), files ? "" : pages.Text1[42]->text());
  EXPECT_EQ(pages.Check1[65]->text() + pages.Check2[25]->text(), "Rapporto 26Rapporto 6");
}

TEST(OtherSettings, AreSentInTheRegistersOrderEachFromItsOwnBox) {
  Editing desk("VELMORA 4200");
  SettingsPages& pages = desk.open();
  desk.save();
  EXPECT_TRUE(desk.session.DatiInviatiEcr);
  EXPECT_EQ(desk.writes(), QStringList());
  QStringList expected;
  const auto flags = [&](int first, int last, const auto& boxes, int box) {
    for (int id = first; id <= last; ++id)
      expected += QString("WriteFlag %1 %2").arg(id).arg(int{boxes.at(box++)->isChecked()});
  };
  const auto values = [&](const char* kind, int first, int last, int box) {
    for (int id = first; id <= last; ++id)
      expected += QString("Write%1 %2 %3").arg(kind).arg(id).arg(pages.Text1.at(box++)->text());
  };
  values("Text", 81, 81, 7), values("Text", 122, 122, 8), values("Text", 170, 179, 31);
  values("Number", 555, 564, 41), values("Number", 545, 554, 51), values("Number", 524, 524, 25);
  flags(53, 69, pages.Check4, 2), flags(11, 12, pages.Check4, 0), flags(70, 89, pages.Check2, 40);
  flags(200, 239, pages.Check10, 0), flags(90, 109, pages.Check2, 60);
  const std::pair<int, int> singles[] = {{110, 19}, {131, 37}, {112, 23}, {118, 25}, {119, 27}, {121, 28},
                                         {122, 29}, {126, 30}, {123, 31}, {124, 33}, {127, 32}, {128, 34},
                                         {137, 38}, {133, 41}, {240, 39}, {241, 40}, {134, 36}, {111, 35},
                                         {117, 26}, {113, 20}, {114, 21}, {115, 22}, {116, 24}};
  for (const auto& [id, box] : singles)
    flags(id, id, pages.Check4, box);
  flags(13, 52, pages.Check2, 0);
  values("Number", 356, 356, 0), values("Number", 358, 362, 1), values("Number", 363, 369, 9);
  expected << "WriteNumber 540 0"
           << "WriteNumber 541 1";
  values("Number", 542, 542, 28), values("Number", 543, 543, 30), values("Number", 544, 544, 61);
  values("Number", 539, 539, 29), values("Register", 1, 1, 6), values("Register", 2, 3, 18);
  values("Register", 4, 4, 24), values("Number", 475, 476, 16), values("Number", 479, 482, 20);
  EXPECT_EQ(expected.size(), 162 + 46 + 12 + 4);

  SettingEntries entries;
  const ShareDone unseen = [](int, int) {};
  ASSERT_TRUE(LEGGIINFOPERALTREIMPOSTAZIONI(desk.session, entries, unseen).succeeded());
  for (SettingEntry& entry : entries)
    entry.held = "?";
  EXPECT_TRUE(AGGIORNADATABASEPERALTREIMPOSTAZIONI(desk.session, entries, unseen).succeeded());
  EXPECT_EQ(desk.writes().join(u'\n'), expected.join(u'\n'));
}

TEST_P(BothPlaces, WhateverIsTypedIsStoredAsItIsOrMarked) {
  Editing desk("VELMORA 4200");
  desk.workOn(GetParam());
  for (const QString& typed : awkwardTexts) {
    SCOPED_TRACE(typed.toStdString());
    std::map<std::size_t, QString> stored;
    {
      const PatientUser user;
      SettingsPages& pages = desk.open();
      for (std::size_t index = 0; index < pages.Text2.size(); ++index) {
        if (QLineEdit* const box = pages.Text2[index]; box != nullptr && box->isEnabled()) {
          box->clear();
          box->insert(typed);
          stored[index] = box->text();
        }
      }
      desk.window->C12->trigger();
      for (const auto& [index, text] : std::map(stored)) {
        if (!isMarked(pages.Text2[index]))
          continue;
        pages.Text2[index]->selectAll();
        pages.Text2[index]->insert(pages.Text1[index]->text());
        stored.erase(index);
      }
      desk.window->C12->trigger();
      EXPECT_EQ(user.boxes, 2);
    }
    const SettingsPages& again = desk.open();
    for (const auto& [index, text] : stored)
      EXPECT_EQ(again.Text1[index]->text(), text) << index;
    EXPECT_EQ(stored.empty(), typed == awkwardTexts[1]);
  }
}

TEST_P(BothPlaces, AnEmptiedTextIsEmptyAndAnEmptiedNumberStays) {
  Editing desk;
  desk.workOn(GetParam());
  SettingsPages& pages = desk.open();
  const auto store = [&] { return openParameters(desk.session); };
  type(pages.Text2[8], "CASSA");
  type(pages.Text2[7], "X");
  type(pages.Text2[7], "");  // there was nothing in the box, so this is no wish to empty the register's text
  type(pages.Text2[30], "2");
  desk.save();
  EXPECT_EQ(store()->read(Kind::Text, 122).value, "CASSA");
  EXPECT_EQ(store()->read(Kind::Text, 81).value, pages.Text1[7]->text());
  EXPECT_NE(pages.Text1[7]->text(), "");
  EXPECT_EQ(pages.Text1[8]->text() + pages.Text1[30]->text(), "CASSA2");

  type(pages.Text2[8], "");
  type(pages.Text2[7], " ");
  type(pages.Text2[30], "");
  desk.save();
  EXPECT_EQ(store()->read(Kind::Text, 122).value + store()->read(Kind::Text, 81).value, "");
  EXPECT_EQ(store()->read(Kind::Number, 543).value, "2");
  EXPECT_EQ(desk.open().Text1[8]->text(), "");
}

TEST(OtherSettings, NameWhatTheRegisterRefusesAndKeepIt) {
  Editing desk;
  desk.refuse("ReadNumber", 358, 12);
  desk.refuse("ReadNumber", 361, 12);
  SettingsPages& pages = desk.open();
  EXPECT_EQ(pages.Text1[1]->text(), "");
  type(pages.Text2[4], "1");
  type(pages.Text2[30], "2");
  desk.refuse("WriteNumber", 543, 12, 1);
  desk.refuse("WriteNumber", 542, 12);
  desk.refuse("WriteFlag", 241, 5);
  pages.Check4[40]->click();
  desk.listed.clear();
  expectBox(desk.text(916));
  desk.window->C12->trigger();
  ASSERT_EQ(desk.listed.size(), 3);
  EXPECT_TRUE(desk.listed[0].endsWith(" * yy  : 5  Id = 241"));
  EXPECT_TRUE(desk.listed[2].endsWith(desk.text(1115) + " : 12  Id = 543"));
  EXPECT_EQ(desk.writes().filter(QRegularExpression("Number (358|361) ")), QStringList{"WriteNumber 361 1"});

  pages.Check2[7]->click();
  desk.ecr.inject({Fault::Kind::DropLine, call("WriteFlag", 20)});
  expectBox("999");
  desk.window->C12->trigger();
  expectBox(desk.text(917), Reply::No);
  desk.window->close();
  EXPECT_TRUE(desk.window->isVisible() && desk.window->isEnabled());
  EXPECT_EQ(pages.Text2[30]->text(), "2");
}

TEST(OtherSettings, CannotBeSavedAfterAFailedReadingOrWhileOnlyLooking) {
  Editing desk;
  desk.ecr.inject({Fault::Kind::Garble, call("ReadNumber", 540), 0, 2});
  expectBox(desk.text(1301));
  EXPECT_FALSE(desk.open().Text2[7]->isEnabled());
  EXPECT_FALSE(desk.window->C12->isEnabled());

  desk.session.SoloVisualizzazione = true;
  desk.open().Check4[0]->click();
  EXPECT_FALSE(desk.window->C12->isEnabled());
  desk.window->C3->trigger();
  EXPECT_FALSE(desk.window->isVisible());

  desk.workOn(Place::Files);
  platform::deleteFile(desk.file("Descr.NUM"));
  expectBox(desk.text(1301));
  desk.open();
  EXPECT_FALSE(desk.window->C12->isEnabled());
  EXPECT_TRUE(desk.listed.contains(desk.text(543) + " (LEGGIINFOPERALTREIMPOSTAZIONI) :  53   --- 10"));
}

TEST(OtherSettings, EveryChangeCountsUntilItIsRestored) {
  Editing desk;
  desk.workOn(Place::Files);
  SettingsPages& pages = desk.open();
  const std::function<void()> changes[] = {[&] { pages.Check10[3]->click(); }, [&] { type(pages.Text2[61], "2"); },
                                           [&] { QTest::keyClick(pages.Combo2[1], Qt::Key_Home); }};
  for (const auto& change : changes) {
    change();
    expectBox(desk.text(737), Reply::No);
    desk.window->C3->trigger();
    expectBox(desk.text(567), Reply::Yes);
    desk.window->C11->trigger();
  }
  EXPECT_EQ(pages.Text2[61]->text() + pages.Combo2[1]->currentText(), "1 = 24H");
  desk.window->C3->trigger();
  EXPECT_FALSE(desk.window->isVisible());
}

TEST(OtherSettings, GoByTheLimitsThatTheFilesHave) {
  Editing desk;
  desk.workOn(Place::Files);
  platform::deleteFile(desk.file("Descr.TOT"));
  desk.store(Kind::Number, 358, {"0", 0, true, -5, 10});
  desk.store(Kind::Number, 361, {"1", 5});
  desk.store(Kind::Text, 81, {"EURO", 0, true, {}, -1});
  SettingsPages& pages = desk.open();
  EXPECT_FALSE(pages.Text2[6]->isEnabled() || pages.Text2[4]->isEnabled() || pages.Label6[4]->isEnabled());
  EXPECT_EQ(pages.Text1[4]->text(), "1");
  type(pages.Text2[1], "10");
  type(pages.Text2[7], QString(30, u'A'));
  desk.save();
  EXPECT_EQ(desk.stored(Kind::Number, 358).value + desk.stored(Kind::Text, 81).value, "10" + QString(30, u'A'));
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.TOT")));

  type(pages.Text2[7], "LIRE");
  platform::deleteFile(desk.file("Descr.NUM"));
  const auto before = desk.files();
  expectBox(desk.text(916));
  desk.window->C12->trigger();
  EXPECT_TRUE(desk.files() == before);
}

TEST(OtherSettings, FollowModelReleaseAndLanguage) {
  {
    Editing desk("QLP120FX");
    const SettingsPages& pages = desk.open();
    EXPECT_FALSE(pages.Check4[35]->isHidden() || pages.Check4[5]->isHidden() || pages.Check2[20]->isHidden());
    EXPECT_TRUE(pages.Text2[5]->isEnabled() && pages.Check4[34]->isEnabled() && pages.Check4[10]->isHidden());
    EXPECT_FALSE(pages.Text2[31]->isEnabled() || pages.Check4[41]->isEnabled() || desk.window->C11->isVisible());
  }
  Editing desk("VELMORA 4200I", Language::English);
  desk.session.facts.ReleaseEcr = "R1.0.9";
  EXPECT_FALSE(desk.open().Check4[23]->isChecked());
  desk.session.facts.ReleaseEcr = "R1.1.0";
  const auto expectSecondStyle = [&desk] {
    const SettingsPages& pages = desk.open();
    EXPECT_TRUE(pages.Check3[23]->isChecked() && pages.Check4[23]->isChecked());
    EXPECT_TRUE(pages.Check2[20]->isHidden() && pages.Check1[79]->isHidden() && pages.Label5->isHidden());
    EXPECT_TRUE(pages.Check4[35]->isHidden() && pages.Check4[7]->isHidden() && pages.Text2[18]->isHidden());
    EXPECT_EQ(pages.Label6[2]->text(), ' ' + QString(41, u'-'));
    EXPECT_FALSE(pages.Text2[5]->isEnabled() || pages.Check4[38]->isEnabled() || pages.Check2[40]->isHidden());
    EXPECT_TRUE(pages.Text2[31]->isEnabled() && desk.window->Command1->isHidden());
  };
  expectSecondStyle();

  desk.workOn(Place::Files);
  EXPECT_FALSE(desk.open().Check4[23]->isChecked());
  platform::writeFile(desk.file("Descr.TAS"), (QByteArray(149, ' ') + "R1.5.0").leftJustified(240));
  expectSecondStyle();
  desk.save();
  EXPECT_EQ(desk.stored(Kind::Flag, 112).value, "1");
}

TEST(OtherSettings, AreEditedAndLoadedFromFilesOfTheFirstVersion) {
  Editing desk;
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
  ASSERT_EQ(VERIFICACONGRUENZACONFIGURAZIONE(desk.session), 0);

  Main main(desk.session, windowTable());
  main.show();
  main.open(Editor::AltreImpostazioni);
  auto* const editor = main.findChild<AltreImpostazioni*>();
  ASSERT_NE(editor, nullptr);
  EXPECT_EQ(editor->SSTab1->Text1[8]->text(), "BONIFICO");
  EXPECT_FALSE(editor->SSTab1->Text2[30]->isEnabled() || editor->SSTab1->Check10[1]->isEnabled());
  type(editor->SSTab1->Text2[7], "CASSA");
  expectBox(desk.text(915));
  editor->C12->trigger();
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
    Editing desk(italian ? "VELMORA 4200" : "VELMORA 4200I", language);
    desk.session.facts.ReleaseEcr = "R1.0.0";
    desk.workOn(language == Language::German ? Place::Files : Place::Register);
    SettingsPages& pages = desk.open();
    for (int tab = 0; tab < pages.count(); ++tab) {
      pages.setCurrentIndex(tab);
      auto* const inner = qobject_cast<QTabWidget*>(pages.currentWidget());
      if (italian && desk.window->Command1->isVisible()) {
        desk.window->Command1->click();
        EXPECT_TRUE(desk.window->List1->isVisible());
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

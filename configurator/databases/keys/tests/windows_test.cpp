#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/keys/accesspagewindow.h"
#include "configurator/databases/keys/accesstablewindow.h"
#include "configurator/databases/keys/placing.h"
#include "configurator/settings/tests/settingsdesk.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/windowtable.h"
#include "platform/disk.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::expectInput;
using platform::testing::savePicture;

constexpr auto whichDepartment = Text{975};
constexpr auto numberOutOfRange = Text{1014};
constexpr auto notAColour = Text{1652};

constexpr int keyDatabase = 43;

// A desk whose register has three keys in use, and the window on what was read from it.
class AccessKeyDesk : public PluDesk {
 public:
  explicit AccessKeyDesk(const QString& model = "VTAP", Language language = Language::Italian)
      : PluDesk(model, language) {
    ecr.setRecords(keyDatabase, 0, 20);
    ecr.setRecords(32, 0, 12);
    ecr.setRecords(30, 0, 5);
  }

  void read() {
    Report report;
    const Step steps[] = {stepOf(datafiles::departments), stepOf(datafiles::indirectAccess),
                          stepOf(datafiles::barCodePlus)};
    ASSERT_EQ(downloadConfiguration(session, allGroups(), report, steps), 0);
    session.link().close();
  }
  void usePenDrive() {
    session.link().close();
    session.workplace = Workplace::PenDrive;
    session.workFolder = ecr.writePenDrive(suite.suite());
  }
  void openWindow() {
    window.reset();
    if (!session.onPenDrive()) {
      ASSERT_EQ(checkConfiguration(session), 0);
    }
    ASSERT_EQ(openingOf(Editor::IndirectAccess).prepare(session).text, "");
    window.reset(qobject_cast<AccessTableWindow*>(windowTable().editors.at(Editor::IndirectAccess)(session, nullptr)));
    window->show();
  }
  void start() {
    read();
    openWindow();
  }

  AccessKeyWindow& edit(int key) const {
    clickRow(*window->keys, key);
    EXPECT_TRUE(window->editor->isVisible());
    return *window->editor;
  }
  void enter(keyField::Place field, const char* value) const {
    QLineEdit& box = window->editor->newValue(field);
    box.clear();
    QTest::keyClicks(&box, value);
  }
  void save() const {
    expectBox(text(words::dataSaved));
    click(window->saveToFile);
  }
  void preview(const std::function<void(AccessPageWindow&)>& work) const {
    const Visit<AccessPageWindow> visit(work);
    window->preview->trigger();
  }
  QString row(int key, int first = 2, int last = 10) const {
    QStringList cells;
    for (int column = first; column <= last; ++column)
      cells += cell(*window->keys, key, column);
    return cells.join(u'|');
  }
  QString penFile() const { return session.workFolder + "/DBInternalPluLinkDesc.csv"; }

  std::unique_ptr<AccessTableWindow> window;
};

TEST(KeyTable, TakesKeysFromTheRegisterAndBack) {
  AccessKeyDesk desk;
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, allGroups(), report), 0);
  desk.session.link().close();
  desk.openWindow();
  desk.window->placeAll->trigger();
  EXPECT_EQ(desk.row(2), "1 |8000000000026|PASSATA 700 G|2|1|||2|1");

  AccessKeyWindow& editor = desk.edit(5);
  click(editor.chooseDepartment);
  desk.enter(keyField::department, "1");
  desk.enter(keyField::description, "Vari");
  click(editor.findPlace);
  click(editor.apply);
  EXPECT_FALSE(editor.isVisible());
  EXPECT_EQ(desk.row(5, 1), "  Mod.|0| |Vari|4|1|||0|1");

  click(desk.edit(6).choosePlu);
  EXPECT_FALSE(editor.isEnabled());
  clickRow(*editor.picker->plus, 3);
  click(editor.findPlace);
  click(editor.apply);

  desk.preview([](AccessPageWindow& page) {
    click(page.moveKeys);
    click(page.keys[0]);
    click(page.keys[3]);
    EXPECT_EQ(page.keys[0]->text(), "Vari");
  });
  desk.save();
  desk.openWindow();
  EXPECT_EQ(desk.row(5, 1, 5), "    --|0| |Vari|1");

  Register second("VTAP");
  desk.open(second);
  ASSERT_EQ(uploadConfiguration(desk.session, databases, report), 0);
  EXPECT_EQ(
      second.dump().filter(QRegularExpression("^PIA 1 [1567]:")),
      (QStringList{"PIA 1 1: 1;8000000000019;SPAGHETTI 500 G;4;1;;;1;1;0;;;;;", "PIA 1 5: 0;;Vari;1;1;;;0;1;0;;;;;",
                   "PIA 1 6: 1;8000000000033;ARANCIATA 1,5 L;2;1;;;0;2;0;;;;;", "PIA 1 7: 0;;;0;0;;;0;0;0;;;;;"}));
}

TEST(KeyTable, KeepsWhatItDoesNotShowUntilAKeyIsReset) {
  AccessKeyDesk desk;
  desk.ecr.setRecord(keyDatabase, 0, 1,
                     {"1", "12  ", "Uno", "1", "1", "FF", "EE", "1", "1", "1", "G", "A", "B", "X", "Y"});
  desk.ecr.setFormat(keyDatabase, 6, 0);
  desk.start();
  const auto stored = [&desk] { return platform::readFile(desk.file("Descr.PIA")).mid(240, 233); };
  const QByteArray before = stored();
  EXPECT_EQ(desk.row(1, 2, 14), "1|12  |Uno|1|1||EE|1|1|1|||G");
  click(desk.edit(1).apply);
  desk.save();
  EXPECT_EQ(stored(), before);
  EXPECT_TRUE(readHistory(desk.session.configurationFolder).join(' ').contains("Modifica  DB PLU Indirect Access"));
  desk.window->reset->trigger();
  desk.save();
  EXPECT_EQ(stored().replace(' ', ""), QByteArray("0\xb4"
                                                  "0000") +
                                           QByteArray(20, '\0'));
}

TEST(KeyTable, OpensAFileOfTheOlderLayout) {
  AccessKeyDesk desk;
  desk.read();
  QByteArray file = platform::readFile(desk.file("Descr.PIA")).replace(44, 2, "01");
  for (qsizetype record = 240; record < file.size(); record += 240)
    file.remove(record + 62, 10).insert(record + 223, 10, ' ');
  writeSealed(desk.session, datafiles::indirectAccess, file);
  desk.openWindow();
  EXPECT_EQ(desk.row(3), "1|8000000000019|SPAGHETTI 500 G|2|1|FFFFFF|000000|3|1");
}

TEST(KeyTable, WorksOnAPenDrive) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDrive();
  QStringList lines = platform::readLines(desk.penFile());
  lines[1] = "0; ;Senza posto;0;0;0000FF;FFFF00;0;2;7;Bevande;A;B;C";
  lines += "further lines";
  platform::writeLines(desk.penFile(), lines);
  desk.openWindow();
  EXPECT_EQ(desk.window->store.count(), 20);
  EXPECT_TRUE(desk.window->penDriveMark->isVisible());
  AccessKeyWindow& editor = desk.edit(3);
  desk.enter(keyField::position, "16");
  desk.enter(keyField::background, "a;b");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  desk.enter(keyField::background, "");
  click(editor.apply);
  EXPECT_FALSE(desk.session.keysChanged);
  expectBox(desk.text(words::dataSaved) + "----> " + desk.text(Text{1158}));
  click(desk.window->saveToFile);
  EXPECT_TRUE(desk.session.keysChanged);
  lines[2].replace(";SPAGHETTI 500 G;2;", ";SPAGHETTI 500 G;16;");
  EXPECT_EQ(platform::readLines(desk.penFile()), lines);
  desk.window->placeAll->trigger();
  EXPECT_EQ(desk.row(3), "1 |8000000000033|ARANCIATA 1,5 L|1|1|||3|2");
  expectBox(desk.text(words::goOn), Reply::Yes);
  expectBox(desk.text(Text{739}) + "----> " + desk.text(Text{1159}));
  click(desk.window->restoreFromFile);
  EXPECT_EQ(desk.row(3, 4, 6), "SPAGHETTI 500 G|16|1");
  desk.preview([](AccessPageWindow& page) {
    EXPECT_EQ(page.department->count(), 12);
    EXPECT_EQ(page.keys.at(15)->text().simplified(), "SPAGHETTI 500 G");
  });
  desk.window->structure->trigger();
  EXPECT_EQ(desk.window->formatNumbers->item(15)->text(), desk.text(Text{1107}).leftJustified(50) + " 20");

  platform::deleteFile(desk.penFile());
  EXPECT_EQ(openingOf(Editor::IndirectAccess).prepare(desk.session).text,
            "     (PIA) " + desk.text(words::fileMissing));
}

TEST(KeyTable, SavesNothingAfterAFailedLoad) {
  AccessKeyDesk desk("VELMORA 4200");
  desk.usePenDrive();
  platform::writeLines(desk.penFile(), platform::readLines(desk.penFile()).first(19));
  expectBox("LEGGIPLUINDACCSUFILE :  62");
  desk.openWindow();
  EXPECT_FALSE(desk.window->save->isEnabled() || desk.window->saveToFile->isEnabled() ||
               desk.window->placeAll->isEnabled());

  desk.usePenDrive();
  desk.openWindow();
  platform::deleteFile(desk.session.workFolder + "/DbInternalPluLinkStruct.txt");
  expectBox(" Plu Indirect Access !!");
  EXPECT_FALSE(desk.edit(1).apply->isEnabled());
  expectBox(" Plu Indirect Access !!");
  click(desk.window->restoreFromFile);
  EXPECT_TRUE(desk.window->save->isEnabled());  // the keys are still there
}

TEST(KeyTable, LosesNoChangesUnasked) {
  AccessKeyDesk desk;
  desk.start();
  desk.window->clearPages->trigger();
  bool isFull = true;
  platform::setDiskWatcher([&isFull] {
    if (std::exchange(isFull, false))
      throw platform::RunTimeError(platform::ErrorNumber::DiskFull);
  });
  expectBox("SCRIVIPLUINDIRECTACCESSSUFILE :  61");
  click(desk.window->saveToFile);
  platform::setDiskWatcher({});
  for (QAction* const reset : {desk.window->placeAll, desk.window->reset}) {
    expectBox(desk.text(words::changesNotSaved), Reply::No);
    reset->trigger();
  }
  EXPECT_EQ(desk.row(3, 4, 6), "SPAGHETTI 500 G|0|0");
  click(desk.edit(1).choosePlu);
  expectBox(desk.text(words::changesNotSaved), Reply::No);
  desk.window->close();
  EXPECT_TRUE(desk.window->editor->picker->isVisible());
  expectBox(desk.text(words::changesNotSaved), Reply::Yes);
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible() || desk.window->editor->isVisible() ||
               desk.window->editor->picker->isVisible());
  desk.openWindow();
  EXPECT_EQ(desk.row(3, 5, 6), "2|1");
}

TEST(KeyTable, ClearsThePlacesOfOneDepartment) {
  AccessKeyDesk desk;
  desk.start();
  desk.window->store.cells.setText(1, 10, "");
  desk.window->store.cells.setText(2, 10, "02");
  const QString before = desk.row(2, 5, 6);
  for (const char* const answer : {"", "0", "-3", "2x", "100"}) {
    expectInput(desk.text(whichDepartment), answer);
    expectBox(desk.text(Text{1376}) + "1 - ");
  }
  expectInput(desk.text(whichDepartment), {});
  desk.window->clearDepartment->trigger();
  EXPECT_EQ(desk.row(2, 5, 6), before);
  expectInput(desk.text(whichDepartment), "2");
  desk.window->clearDepartment->trigger();
  EXPECT_EQ(desk.row(1, 5, 6) + ' ' + desk.row(2, 5, 6) + ' ' + desk.row(3, 5, 6), "1|1 0|0 2|1");
}

TEST(KeyTable, PlacesThePlusThatAKeyCanCall) {
  for (const auto& [model, sixteenth] : {std::pair{"VELMORA 4200", "1|2"}, {"VELMORA 1800", "16|1"}}) {
    AccessKeyDesk desk(model);
    desk.read();
    desk.fillUpTo(40);
    desk.change(2, [](Plu& plu) { plu.deleted = true; });
    desk.change(3, [](Plu& plu) { plu.key.type = "7"; });
    desk.change(4, [](Plu& plu) { plu.key = {"15", QString(71, u'x')}; });
    desk.change(5, [](Plu& plu) {
      plu.key = {"15", QString(70, u'y')};
      plu.texts[5].clear();
    });
    desk.openWindow();
    desk.window->placeAll->trigger();
    EXPECT_EQ(desk.row(2), "15 |" + QString(70, u'y') + "|SPAGHETTI 500 G|0|0|||2|");
    EXPECT_EQ(desk.row(17, 5, 6), sixteenth);
    EXPECT_EQ(desk.row(20, 3, 3), "9000000000023");
    platform::deleteFile(desk.file("Descr.PE1"));  // and with it the long codes
    desk.save();
    desk.window->placeAll->trigger();
    EXPECT_EQ(desk.row(2, 3, 3), "9000000000006");

    platform::deleteFile(desk.file("Descr.PEX"));
    expectBox("  C14_Click (DBPLUINDACCGRID) :  53");
    desk.window->placeAll->trigger();
    EXPECT_EQ(desk.row(2, 3, 3), "9000000000006");
  }
}

TEST(KeyTable, OffersItsCommandsByModelAndLanguage) {
  for (const Language language : {Language::Italian, Language::English}) {
    Session session("VELMORA 240", language);
    AccessTableWindow window(session, nullptr);
    EXPECT_EQ(window.placeAll->isVisible() && window.clearDepartment->isVisible(), language == Language::English);
  }
  AccessKeyDesk desk;
  ASSERT_EQ(desk.session.link().databases.clear(devices::Database::PEX, 1), 0);
  desk.start();
  expectBox("PLU BCR :" + desk.text(words::databaseIsEmpty));
  desk.window->placeAll->trigger();
  EXPECT_TRUE(desk.window->store.isSaved());
  desk.window->structure->trigger();
  EXPECT_FALSE(desk.window->restore->isEnabled() || desk.window->save->isEnabled());
  EXPECT_EQ(desk.window->formatNumbers->item(5)->text(), desk.text(Text{55}).leftJustified(50) + " 24");
  EXPECT_EQ(desk.window->formatNumbers->item(15)->text(), QString("Info_B").leftJustified(50) + " N.A.");
  click(desk.window->closeStructure);
  EXPECT_TRUE(desk.window->save->isEnabled() && desk.window->keys->isVisible());
}

TEST(KeyChecks, RefuseWhatTheRegisterCannotHold) {
  AccessKeyDesk desk("VELMORA 4200");
  desk.start();
  desk.session.limits.sizes.merchandiseGroups = 0;  // not known
  using namespace keyField;
  const struct {
    keyField::Place field;
    QString typed;
    Text fault{};
  } cases[] = {
      {keyField::type, "15"},
      {keyField::type, "8", numberOutOfRange},
      {keyField::type, "1a", reasons::badCharacter},
      {position, "15"},
      {position, "16", numberOutOfRange},
      {position, "0", numberOutOfRange},
      {position, " "},
      {position, "1,5", numberOutOfRange},
      {page, "1,2,3", numberOutOfRange},
      {page, "255"},
      {page, "256", numberOutOfRange},
      {shortCode, "65001", numberOutOfRange},
      {shortCode, QString(20, u'9'), numberOutOfRange},
      {department, "0"},
      {department, "13", numberOutOfRange},
      {group, "0", numberOutOfRange},
      {group, "999"},
      {description, "\t", reasons::badCharacter},
      {background, "gelb", notAColour},
      {background, "FF80001", notAColour},
      {background, "65000"},
      {background, " "},
      {textColour, "ff8000"},
      {textColour, "12,5", notAColour},
      {code, QString(70, u'x')},
      {code, QString(71, u'x'), Text{1550}},
  };
  const Format format = fileFormat(desk.session, accessKeys);
  for (const auto& [field, typed, fault] : cases) {
    std::vector<Entry> entries(accessKeys.fields.size());
    entries[std::size_t(field)].typed = typed;
    EXPECT_EQ(findFaults({desk.session, accessKeys, format}, entries), fault.number != 0) << typed.toStdString();
    const QString reason = fault.number == 0 ? QString() : desk.text(fault);
    EXPECT_TRUE(entries[std::size_t(field)].fault.startsWith(reason)) << typed.toStdString();
  }

  AccessKeyWindow& editor = desk.edit(3);
  desk.enter(position, "16");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  EXPECT_EQ(platform::background(editor.newValue(position)), QColor(Qt::red));
  EXPECT_EQ(editor.newValue(position).toolTip(), "Max.  15");
  EXPECT_TRUE(desk.window->store.isSaved() && editor.isVisible());
}

TEST(KeyEditor, StoresWhatIsTypedAsItIsOrMarksIt) {
  for (const bool onPenDrive : {false, true}) {
    AccessKeyDesk desk("VELMORA 4200");
    onPenDrive ? desk.usePenDrive() : desk.read();
    for (const QString& typed : awkwardTexts) {
      for (const keyField::Place field :
           {keyField::description, keyField::position, keyField::page, keyField::shortCode, keyField::groupDescription,
            keyField::background, keyField::textColour}) {
        SCOPED_TRACE(typed.toStdString() + ' ' + std::to_string(field));
        const PatientUser user;
        desk.openWindow();
        QLineEdit& box = desk.edit(3).newValue(field);
        if (!box.isEnabled())
          continue;
        box.selectAll();
        box.insert(typed);
        click(desk.window->editor->apply);
        if (desk.window->editor->isVisible()) {
          EXPECT_EQ(platform::background(box), QColor(Qt::red));
          EXPECT_EQ(box.text(), typed);
          continue;
        }
        click(desk.window->saveToFile);
        desk.openWindow();
        EXPECT_EQ(desk.row(3, accessKeys.fields[field].column, accessKeys.fields[field].column), typed);
      }
    }
  }
}

TEST(KeyEditor, AsksBeforeAKeyHidesAnother) {
  AccessKeyDesk desk;
  desk.start();
  AccessKeyWindow& editor = desk.edit(3);
  desk.enter(keyField::position, "1");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    expectBox(desk.text(Text{1500}) + "1 ALIMENTARI", reply);
    click(editor.apply);
    EXPECT_EQ(editor.isVisible(), reply == Reply::No);
    EXPECT_EQ(desk.row(3, 5, 5), reply == Reply::No ? "2" : "1");
  }
  click(desk.edit(1).apply);  // where it was
  EXPECT_FALSE(editor.isVisible());
}

TEST(KeyEditor, WritesTheKeyThatItShows) {
  AccessKeyDesk desk;
  desk.start();
  AccessKeyWindow& editor = desk.edit(1);
  EXPECT_FALSE(editor.newValue(keyField::code).isVisible());
  desk.enter(keyField::description, "Perso");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    expectBox(desk.text(words::changesNotSaved), reply);
    desk.edit(3);
    EXPECT_EQ(editor.newValue(keyField::description).text(), reply == Reply::No ? "Perso" : "");
    EXPECT_EQ(desk.window->keys->currentRow(), reply == Reply::No ? 1 : 3) << "marked is another key than edited";
  }
  EXPECT_EQ(editor.heading->text(), "PLU Indirect Access 3");
  EXPECT_FALSE(editor.newValue(keyField::code).isEnabled());
  editor.readAgain->trigger();
  QTest::mouseClick(&editor.newValue(keyField::code), Qt::LeftButton);
  EXPECT_GE(editor.picker->plus->columnWidth(2), platform::pixels(4200)) << "the codes are cut off";
  click(editor.picker->pickNone);
  desk.enter(keyField::shortCode, " ");
  click(editor.apply);
  const QAbstractItemView& view = *desk.window->keys;
  EXPECT_GE(desk.window->keys->columnWidth(1), view.sizeHintForColumn(1)) << "the mark is cut off";
  EXPECT_EQ(desk.row(3), "0| |SPAGHETTI 500 G|2|1|FFFFFF|000000|0|0");

  click(desk.edit(2).clear);
  click(editor.apply);
  EXPECT_EQ(desk.row(2), "0||2|0|0|FFFFFF|000000|0|0");

  desk.edit(1);
  desk.window->clearPages->trigger();
  click(editor.apply);
  EXPECT_EQ(desk.row(1, 4, 6), "ALIMENTARI|0|0");
}

TEST(KeyEditor, KeepsWhatWasTypedWhenTheKeyIsClearedOrItsPluChanges) {
  AccessKeyDesk desk;
  desk.start();
  AccessKeyWindow& editor = desk.edit(3);
  desk.enter(keyField::description, "Perso");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    expectBox(desk.text(words::changesNotSaved), reply);
    click(editor.clear);
    EXPECT_EQ(editor.newValue(keyField::description).text(), reply == Reply::No ? "Perso" : "");
  }
  click(editor.clear);  // there is nothing more to lose

  for (const char* const typed : {"", "Mio"}) {
    click(editor.choosePlu);
    clickRow(*editor.picker->plus, 1);
    EXPECT_NE(editor.newValue(keyField::description).text(), "");
    if (*typed != '\0')
      desk.enter(keyField::description, typed);
    click(editor.choosePlu);
    click(editor.picker->pickNone);
    EXPECT_EQ(editor.newValue(keyField::description).text(), typed);
  }
  click(editor.choosePlu);
  clickRow(*editor.picker->plus, 1);
  EXPECT_EQ(editor.newValue(keyField::description).text(), "Mio");

  click(editor.chooseDepartment);
  for (const char* const typed : {"0", "gelb"}) {
    desk.enter(keyField::department, typed);
    expectBox(desk.text(Text{1640}));
    click(editor.findPlace);
  }
  desk.enter(keyField::department, "2");
  click(editor.chooseDepartment);
  EXPECT_EQ(editor.newValue(keyField::department).text(), "2");
}

TEST(KeyEditor, GivesAKeyAsMuchOfItsPlusNameAsFits) {
  AccessKeyDesk desk;
  desk.ecr.setFormat(43, 3, 8);
  desk.start();
  desk.window->placeAll->trigger();
  EXPECT_EQ(desk.row(2, 4, 4), "PASSATA");
  AccessKeyWindow& editor = desk.edit(2);
  QLineEdit& name = editor.newValue(keyField::description);
  for (const auto& [plu, expected] : {std::pair{3, "ARANCIAT"}, {2, "PASSATA"}}) {
    click(editor.choosePlu);
    clickRow(*editor.picker->plus, plu);
    EXPECT_EQ(name.text(), expected) << "the former name was the former PLU's";
    QTest::keyClicks(&name, " 2");
  }
}

TEST(KeyPlaces, TheFirstFreeOneIsTheDepartmentsOwn) {
  AccessKeyDesk desk;
  desk.start();
  KeyStore& store = desk.window->store;
  const auto put = [&store](int key, const char* department, int page, int position) {
    store.setText(key, keyField::department, department);
    store.setText(key, keyField::page, QString::number(page));
    store.setText(key, keyField::position, QString::number(position));
  };
  for (int key = 1; key <= 15; ++key)
    put(key, "4", 1, key);
  put(16, "", 2, 1);
  put(17, "4", 255, 15);
  const auto free = [&store](int own, int perPage) {
    const KeyPlace place = firstFreePlace(store, 4, own, perPage).value();
    return std::pair(place.page, place.position);
  };
  EXPECT_EQ(free(20, 15), std::pair(2, 1));
  EXPECT_EQ(free(15, 15), std::pair(1, 15));
  EXPECT_EQ(free(20, 16), std::pair(1, 16));
}

TEST(KeyPreview, MovesKeysOnTheirPage) {
  AccessKeyDesk desk;
  desk.ecr.setRecord(keyDatabase, 0, 1, {"0", "", "Fuori", "16"});
  desk.start();
  desk.preview([&desk](AccessPageWindow& page) {
    ASSERT_EQ(page.keys.size(), 15u);
    EXPECT_EQ(page.keys[1]->text(), "SPAGHETTI 500 G");
    click(page.moveKeys);
    expectBox(desk.text(words::noKeyThere));
    click(page.keys[0]);
    click(page.keys[1]);
    click(page.keys[14]);
    EXPECT_EQ(page.keys[1]->text(), " ");
    click(page.keys[14]);
    click(page.endMoving);
    click(page.keys[5]);
    page.department->setText("2");
    click(page.showPage);
    EXPECT_EQ(page.keys[0]->text(), "BEVANDE");
    page.page->setText("O");
    expectBox(desk.text(words::noSuchNumber));
    click(page.showPage);
  });
  EXPECT_EQ(desk.row(3, 5, 6), "15|1");
  EXPECT_FALSE(desk.window->store.isSaved());
}

TEST(KeyWindows, ArePictured) {
  for (const Language language : common::languages) {
    const QString code = common::languageCode(language);
    for (const QString model : {"VELMORA 4200", "VELMORA 1800"}) {
      AccessKeyDesk desk(language == Language::Italian ? model : model + 'I', language);
      desk.ecr.setRecord(keyDatabase, 0, 4, {"1", "80000013", "PANE & SALAME DI MODENA", "6", "1", "", "", "4", "1"});
      desk.start();
      desk.preview([&](AccessPageWindow& page) { savePicture(page, "access-keys-page-" + model.right(4), code); });
      if (model.endsWith("1800"))
        continue;
      savePicture(*desk.window, "access-keys", code);
      AccessKeyWindow& editor = desk.edit(3);
      desk.enter(keyField::position, "16");
      desk.enter(keyField::background, "gelb");
      desk.enter(keyField::description, QByteArray(30, 'A'));
      expectBox(desk.text(words::valuesAreWrong));
      click(editor.apply);
      savePicture(editor, "access-key", code);
      for (QAction* const help : {editor.help, desk.window->help}) {
        const Visit<HelpWindow> visit([](HelpWindow& window) { EXPECT_GT(window.lines->count(), 10); });
        help->trigger();
      }
      desk.window->structure->trigger();
      savePicture(*desk.window, "access-keys-structure", code);
    }
  }
}

}  // namespace

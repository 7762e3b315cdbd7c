#include "configurator/databases/barcodes/tests/shop.h"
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

constexpr int keyDatabase = 43;

// A shop whose register has three keys in use, and the grid on what was read from it.
class Till : public Shop {
 public:
  explicit Till(const QString& model = "VTAP", Language language = Language::Italian) : Shop(model, language) {
    ecr.setRecords(keyDatabase, 0, 20);
    ecr.setRecords(32, 0, 12);
    ecr.setRecords(30, 0, 5);
  }

  void read() {
    Report report;
    const Step steps[] = {stepOf(datafiles::departments), stepOf(datafiles::indirectAccess),
                          stepOf(datafiles::barCodePlu)};
    ASSERT_EQ(downloadConfiguration(session, allGroups(), report, steps), 0);
    session.link().close();
  }
  void usePenDrive() {
    session.link().close();
    session.workplace = Workplace::PenDrive;
    session.workFolder = ecr.writePenDrive(suite.suite());
  }
  void openGrid() {
    grid.reset();
    if (!session.onPenDrive()) {
      ASSERT_EQ(checkConfiguration(session), 0);
    }
    ASSERT_EQ(openingOf(Editor::IndirectAccess).prepare(session).text, "");
    grid.reset(qobject_cast<AccessTableWindow*>(windowTable().editors.at(Editor::IndirectAccess)(session, nullptr)));
    grid->show();
  }
  void start() {
    read();
    openGrid();
  }

  AccessKeyWindow& edit(int key) const {
    clickRow(*grid->MSFlexGrid1, key);
    EXPECT_TRUE(grid->editor->isVisible());
    return *grid->editor;
  }
  void enter(keyField::Place field, const char* value) const {
    QLineEdit& box = grid->editor->newValue(field);
    box.clear();
    QTest::keyClicks(&box, value);
  }
  void save() const {
    expectBox(text(Text{728}));
    click(grid->Command2);
  }
  void preview(const std::function<void(AccessPageWindow&)>& work) const {
    const Visit<AccessPageWindow> visit(work);
    grid->V->trigger();
  }
  QString row(int key, int first = 2, int last = 10) const {
    QStringList cells;
    for (int column = first; column <= last; ++column)
      cells += cell(*grid->MSFlexGrid1, key, column);
    return cells.join(u'|');
  }
  QString penFile() const { return session.workFolder + "/DBInternalPluLinkDesc.csv"; }

  std::unique_ptr<AccessTableWindow> grid;
};

TEST(KeyGrid, TakesKeysFromTheRegisterAndBack) {
  Till till;
  Report report;
  ASSERT_EQ(downloadConfiguration(till.session, allGroups(), report), 0);
  till.session.link().close();
  till.openGrid();
  till.grid->C14->trigger();
  EXPECT_EQ(till.row(2), "1 |8000000000026|PASSATA 700 G|2|1|||2|1");

  AccessKeyWindow& editor = till.edit(5);
  click(editor.Command3);
  till.enter(keyField::department, "1");
  till.enter(keyField::description, "Vari");
  click(editor.Command4);
  click(editor.Command1);
  EXPECT_FALSE(editor.isVisible());
  EXPECT_EQ(till.row(5, 1), "  Mod.|0| |Vari|4|1|||0|1");

  click(till.edit(6).Command2);
  EXPECT_FALSE(editor.isEnabled());
  clickRow(*editor.picker->MSFlexGrid1, 3);
  click(editor.Command4);
  click(editor.Command1);

  till.preview([](AccessPageWindow& page) {
    click(page.Command4);
    click(page.Command2[0]);
    click(page.Command2[3]);
    EXPECT_EQ(page.Command2[0]->text(), "Vari");
  });
  till.save();
  till.openGrid();
  EXPECT_EQ(till.row(5, 1, 5), "    --|0| |Vari|1");

  Register second("VTAP");
  till.open(second);
  ASSERT_EQ(uploadConfiguration(till.session, databases, report), 0);
  EXPECT_EQ(
      second.dump().filter(QRegularExpression("^PIA 1 [1567]:")),
      (QStringList{"PIA 1 1: 1;8000000000019;SPAGHETTI 500 G;4;1;;;1;1;0;;;;;", "PIA 1 5: 0;;Vari;1;1;;;0;1;0;;;;;",
                   "PIA 1 6: 1;8000000000033;ARANCIATA 1,5 L;2;1;;;0;2;0;;;;;", "PIA 1 7: 0;;;0;0;;;0;0;0;;;;;"}));
}

TEST(KeyGrid, KeepsWhatItDoesNotShowUntilAKeyIsReset) {
  Till till;
  till.ecr.setRecord(keyDatabase, 0, 1,
                     {"1", "12  ", "Uno", "1", "1", "FF", "EE", "1", "1", "1", "G", "A", "B", "X", "Y"});
  till.ecr.setFormat(keyDatabase, 6, 0);
  till.start();
  const auto stored = [&till] { return platform::readFile(till.file("Descr.PIA")).mid(240, 233); };
  const QByteArray before = stored();
  EXPECT_EQ(till.row(1, 2, 14), "1|12  |Uno|1|1||EE|1|1|1|||G");
  click(till.edit(1).Command1);
  till.save();
  EXPECT_EQ(stored(), before);
  EXPECT_TRUE(readHistory(till.session.configurationFolder).join(' ').contains("Modifica  DB PLU Indirect Access"));
  till.grid->C15->trigger();
  till.save();
  EXPECT_EQ(stored().replace(' ', ""), QByteArray("0\xb4"
                                                  "0000") +
                                           QByteArray(20, '\0'));
}

TEST(KeyGrid, OpensAFileOfTheOlderLayout) {
  Till till;
  till.read();
  QByteArray file = platform::readFile(till.file("Descr.PIA")).replace(44, 2, "01");
  for (qsizetype record = 240; record < file.size(); record += 240)
    file.remove(record + 62, 10).insert(record + 223, 10, ' ');
  writeSealed(till.session, datafiles::indirectAccess, file);
  till.openGrid();
  EXPECT_EQ(till.row(3), "1|8000000000019|SPAGHETTI 500 G|2|1|FFFFFF|000000|3|1");
}

TEST(KeyGrid, WorksOnAPenDrive) {
  Till till("VELMORA 1800");
  till.usePenDrive();
  QStringList lines = platform::readLines(till.penFile());
  lines[1] = "0; ;Senza posto;0;0;0000FF;FFFF00;0;2;7;Bevande;A;B;C";
  lines += "further lines";
  platform::writeLines(till.penFile(), lines);
  till.openGrid();
  EXPECT_EQ(till.grid->store.keys(), 20);
  EXPECT_TRUE(till.grid->Picture1->isVisible());
  AccessKeyWindow& editor = till.edit(3);
  till.enter(keyField::position, "16");
  till.enter(keyField::background, "a;b");
  expectBox(till.text(Text{538}));
  click(editor.Command1);
  till.enter(keyField::background, "");
  click(editor.Command1);
  EXPECT_FALSE(till.session.keysChanged);
  expectBox(till.text(Text{728}) + "----> " + till.text(Text{1158}));
  click(till.grid->Command2);
  EXPECT_TRUE(till.session.keysChanged);
  lines[2].replace(";SPAGHETTI 500 G;2;", ";SPAGHETTI 500 G;16;");
  EXPECT_EQ(platform::readLines(till.penFile()), lines);
  till.grid->C14->trigger();
  EXPECT_EQ(till.row(3), "1 |8000000000033|ARANCIATA 1,5 L|1|1|||3|2");
  expectBox(till.text(Text{567}), Reply::Yes);
  expectBox(till.text(Text{739}) + "----> " + till.text(Text{1159}));
  click(till.grid->Command1);
  EXPECT_EQ(till.row(3, 4, 6), "SPAGHETTI 500 G|16|1");
  till.preview([](AccessPageWindow& page) {
    EXPECT_EQ(page.Combo2->count(), 12);
    EXPECT_EQ(page.Command2.at(15)->text().simplified(), "SPAGHETTI 500 G");
  });
  till.grid->C13->trigger();
  EXPECT_EQ(till.grid->List1->item(15)->text(), till.text(Text{1107}).leftJustified(50) + " 20");

  platform::deleteFile(till.penFile());
  EXPECT_EQ(openingOf(Editor::IndirectAccess).prepare(till.session).text, "     (PIA) " + till.text(Text{530}));
}

TEST(KeyGrid, SavesNothingAfterAFailedLoad) {
  Till till("VELMORA 4200");
  till.usePenDrive();
  platform::writeLines(till.penFile(), platform::readLines(till.penFile()).first(19));
  expectBox("LEGGIPLUINDACCSUFILE :  62");
  till.openGrid();
  EXPECT_FALSE(till.grid->C12->isEnabled() || till.grid->Command2->isEnabled() || till.grid->C14->isEnabled());

  till.usePenDrive();
  till.openGrid();
  platform::deleteFile(till.session.workFolder + "/DbInternalPluLinkStruct.txt");
  expectBox(" Plu Indirect Access !!");
  EXPECT_FALSE(till.edit(1).Command1->isEnabled());
  expectBox(" Plu Indirect Access !!");
  click(till.grid->Command1);
  EXPECT_TRUE(till.grid->C12->isEnabled());  // the keys are still there
}

TEST(KeyGrid, LosesNoChangesUnasked) {
  Till till;
  till.start();
  till.grid->C16->trigger();
  bool isFull = true;
  platform::setDiskWatcher([&isFull] {
    if (std::exchange(isFull, false))
      throw platform::RunTimeError(platform::ErrorNumber::DiskFull);
  });
  expectBox("SCRIVIPLUINDIRECTACCESSSUFILE :  61");
  click(till.grid->Command2);
  platform::setDiskWatcher({});
  for (QAction* const reset : {till.grid->C14, till.grid->C15}) {
    expectBox(till.text(Text{737}), Reply::No);
    reset->trigger();
  }
  EXPECT_EQ(till.row(3, 4, 6), "SPAGHETTI 500 G|0|0");
  click(till.edit(1).Command2);
  expectBox(till.text(Text{737}), Reply::No);
  till.grid->close();
  EXPECT_TRUE(till.grid->editor->picker->isVisible());
  expectBox(till.text(Text{737}), Reply::Yes);
  till.grid->C3->trigger();
  EXPECT_FALSE(till.grid->isVisible() || till.grid->editor->isVisible() || till.grid->editor->picker->isVisible());
  till.openGrid();
  EXPECT_EQ(till.row(3, 5, 6), "2|1");
}

TEST(KeyGrid, ClearsThePlacesOfOneDepartment) {
  Till till;
  till.start();
  till.grid->store.cells.setText(1, 10, "");
  till.grid->store.cells.setText(2, 10, "02");
  const QString before = till.row(2, 5, 6);
  for (const char* const answer : {"", "0", "-3", "2x", "100"}) {
    expectInput(till.text(Text{975}), answer);
    expectBox(till.text(Text{1376}) + "1 - ");
  }
  expectInput(till.text(Text{975}), {});
  till.grid->C17->trigger();
  EXPECT_EQ(till.row(2, 5, 6), before);
  expectInput(till.text(Text{975}), "2");
  till.grid->C17->trigger();
  EXPECT_EQ(till.row(1, 5, 6) + ' ' + till.row(2, 5, 6) + ' ' + till.row(3, 5, 6), "1|1 0|0 2|1");
}

TEST(KeyGrid, PlacesThePlusThatAKeyCanCall) {
  for (const auto& [model, sixteenth] : {std::pair{"VELMORA 4200", "1|2"}, {"VELMORA 1800", "16|1"}}) {
    Till till(model);
    till.read();
    till.fillUpTo(40);
    till.change(2, [](Plu& plu) { plu.deleted = true; });
    till.change(3, [](Plu& plu) { plu.key.type = "7"; });
    till.change(4, [](Plu& plu) { plu.key = {"15", QString(71, u'x')}; });
    till.change(5, [](Plu& plu) {
      plu.key = {"15", QString(70, u'y')};
      plu.texts[5].clear();
    });
    till.openGrid();
    till.grid->C14->trigger();
    EXPECT_EQ(till.row(2), "15 |" + QString(70, u'y') + "|SPAGHETTI 500 G|0|0|||2|");
    EXPECT_EQ(till.row(17, 5, 6), sixteenth);
    EXPECT_EQ(till.row(20, 3, 3), "9000000000023");
    platform::deleteFile(till.file("Descr.PE1"));  // and with it the long codes
    till.save();
    till.grid->C14->trigger();
    EXPECT_EQ(till.row(2, 3, 3), "9000000000006");

    platform::deleteFile(till.file("Descr.PEX"));
    expectBox("  C14_Click (DBPLUINDACCGRID) :  53");
    till.grid->C14->trigger();
    EXPECT_EQ(till.row(2, 3, 3), "9000000000006");
  }
}

TEST(KeyGrid, OffersItsCommandsByModelAndLanguage) {
  for (const Language language : {Language::Italian, Language::English}) {
    Session session("VELMORA 240", language);
    AccessTableWindow grid(session, nullptr);
    EXPECT_EQ(grid.C14->isVisible() && grid.C17->isVisible(), language == Language::English);
  }
  Till till;
  ASSERT_EQ(till.session.link().databases.clear(devices::Database::PEX, 1), 0);
  till.start();
  expectBox("PLU BCR :" + till.text(Text{709}));
  till.grid->C14->trigger();
  EXPECT_TRUE(till.grid->store.DbSalvato());
  till.grid->C13->trigger();
  EXPECT_FALSE(till.grid->C11->isEnabled() || till.grid->C12->isEnabled());
  EXPECT_EQ(till.grid->List1->item(5)->text(), till.text(Text{55}).leftJustified(50) + " 24");
  EXPECT_EQ(till.grid->List1->item(15)->text(), QString("Info_B").leftJustified(50) + " N.A.");
  click(till.grid->Command3);
  EXPECT_TRUE(till.grid->C12->isEnabled() && till.grid->MSFlexGrid1->isVisible());
}

TEST(KeyChecks, RefuseWhatTheRegisterCannotHold) {
  Till till("VELMORA 4200");
  till.start();
  till.session.limits.sizes.merchandiseGroups = 0;  // not known
  using namespace keyField;
  const struct {
    keyField::Place field;
    QString typed;
    int fault;
  } cases[] = {
      {keyField::type, "15", 0},
      {keyField::type, "8", 1014},
      {keyField::type, "1a", 706},
      {position, "15", 0},
      {position, "16", 1014},
      {position, "0", 1014},
      {position, " ", 0},
      {position, "1,5", 1014},
      {page, "1,2,3", 1014},
      {page, "255", 0},
      {page, "256", 1014},
      {shortCode, "65001", 1014},
      {shortCode, QString(20, u'9'), 1014},
      {department, "0", 0},
      {department, "13", 1014},
      {group, "0", 1014},
      {group, "999", 0},
      {description, "\t", 706},
      {background, "gelb", 1652},
      {background, "FF80001", 1652},
      {background, "65000", 0},
      {background, " ", 0},
      {textColour, "ff8000", 0},
      {textColour, "12,5", 1652},
      {code, QString(70, u'x'), 0},
      {code, QString(71, u'x'), 1550},
  };
  const Format format = fileFormat(till.session, accessKeys);
  for (const auto& [field, typed, fault] : cases) {
    std::vector<Entry> entries(accessKeys.fields.size());
    entries[std::size_t(field)].typed = typed;
    EXPECT_EQ(findFaults({till.session, accessKeys, format}, entries), fault != 0) << typed.toStdString();
    const QString reason = fault == 0 ? QString() : till.text(Text{fault});
    EXPECT_TRUE(entries[std::size_t(field)].fault.startsWith(reason)) << typed.toStdString();
  }

  AccessKeyWindow& editor = till.edit(3);
  till.enter(position, "16");
  expectBox(till.text(Text{538}));
  click(editor.Command1);
  EXPECT_EQ(platform::background(editor.newValue(position)), QColor(Qt::red));
  EXPECT_EQ(editor.newValue(position).toolTip(), "Max.  15");
  EXPECT_TRUE(till.grid->store.DbSalvato() && editor.isVisible());
}

TEST(KeyEditor, StoresWhatIsTypedAsItIsOrMarksIt) {
  for (const bool onPenDrive : {false, true}) {
    Till till("VELMORA 4200");
    onPenDrive ? till.usePenDrive() : till.read();
    for (const QString& typed : awkwardTexts) {
      for (const keyField::Place field :
           {keyField::description, keyField::position, keyField::page, keyField::shortCode, keyField::groupDescriptor,
            keyField::background, keyField::textColour}) {
        SCOPED_TRACE(typed.toStdString() + ' ' + std::to_string(field));
        const PatientUser user;
        till.openGrid();
        QLineEdit& box = till.edit(3).newValue(field);
        if (!box.isEnabled())
          continue;
        box.selectAll();
        box.insert(typed);
        click(till.grid->editor->Command1);
        if (till.grid->editor->isVisible()) {
          EXPECT_EQ(platform::background(box), QColor(Qt::red));
          EXPECT_EQ(box.text(), typed);
          continue;
        }
        click(till.grid->Command2);
        till.openGrid();
        EXPECT_EQ(till.row(3, accessKeys.fields[field].column, accessKeys.fields[field].column), typed);
      }
    }
  }
}

TEST(KeyEditor, AsksBeforeAKeyHidesAnother) {
  Till till;
  till.start();
  AccessKeyWindow& editor = till.edit(3);
  till.enter(keyField::position, "1");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    expectBox(till.text(Text{1500}) + "1 ALIMENTARI", reply);
    click(editor.Command1);
    EXPECT_EQ(editor.isVisible(), reply == Reply::No);
    EXPECT_EQ(till.row(3, 5, 5), reply == Reply::No ? "2" : "1");
  }
  click(till.edit(1).Command1);  // where it was
  EXPECT_FALSE(editor.isVisible());
}

TEST(KeyEditor, WritesTheKeyThatItShows) {
  Till till;
  till.start();
  AccessKeyWindow& editor = till.edit(1);
  EXPECT_FALSE(editor.newValue(keyField::code).isVisible());
  till.enter(keyField::description, "Perso");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    expectBox(till.text(Text{737}), reply);
    till.edit(3);
    EXPECT_EQ(editor.newValue(keyField::description).text(), reply == Reply::No ? "Perso" : "");
    EXPECT_EQ(till.grid->MSFlexGrid1->currentRow(), reply == Reply::No ? 1 : 3) << "marked is another key than edited";
  }
  EXPECT_EQ(editor.Label1->text(), "PLU Indirect Access 3");
  EXPECT_FALSE(editor.newValue(keyField::code).isEnabled());
  editor.C14->trigger();
  QTest::mouseClick(&editor.newValue(keyField::code), Qt::LeftButton);
  EXPECT_GE(editor.picker->MSFlexGrid1->columnWidth(2), platform::pixels(4200)) << "the codes are cut off";
  click(editor.picker->Command2);
  till.enter(keyField::shortCode, " ");
  click(editor.Command1);
  const QAbstractItemView& view = *till.grid->MSFlexGrid1;
  EXPECT_GE(till.grid->MSFlexGrid1->columnWidth(1), view.sizeHintForColumn(1)) << "the mark is cut off";
  EXPECT_EQ(till.row(3), "0| |SPAGHETTI 500 G|2|1|FFFFFF|000000|0|0");

  click(till.edit(2).Picture2);
  click(editor.Command1);
  EXPECT_EQ(till.row(2), "0||2|0|0|FFFFFF|000000|0|0");

  till.edit(1);
  till.grid->C16->trigger();
  click(editor.Command1);
  EXPECT_EQ(till.row(1, 4, 6), "ALIMENTARI|0|0");
}

TEST(KeyEditor, KeepsWhatWasTypedWhenTheKeyIsClearedOrItsPluChanges) {
  Till till;
  till.start();
  AccessKeyWindow& editor = till.edit(3);
  till.enter(keyField::description, "Perso");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    expectBox(till.text(Text{737}), reply);
    click(editor.Picture2);
    EXPECT_EQ(editor.newValue(keyField::description).text(), reply == Reply::No ? "Perso" : "");
  }
  click(editor.Picture2);  // there is nothing more to lose

  for (const char* const typed : {"", "Mio"}) {
    click(editor.Command2);
    clickRow(*editor.picker->MSFlexGrid1, 1);
    EXPECT_NE(editor.newValue(keyField::description).text(), "");
    if (*typed != '\0')
      till.enter(keyField::description, typed);
    click(editor.Command2);
    click(editor.picker->Command2);
    EXPECT_EQ(editor.newValue(keyField::description).text(), typed);
  }
  click(editor.Command2);
  clickRow(*editor.picker->MSFlexGrid1, 1);
  EXPECT_EQ(editor.newValue(keyField::description).text(), "Mio");

  click(editor.Command3);
  for (const char* const typed : {"0", "gelb"}) {
    till.enter(keyField::department, typed);
    expectBox(till.text(Text{1640}));
    click(editor.Command4);
  }
  till.enter(keyField::department, "2");
  click(editor.Command3);
  EXPECT_EQ(editor.newValue(keyField::department).text(), "2");
}

TEST(KeyEditor, GivesAKeyAsMuchOfItsPlusNameAsFits) {
  Till till;
  till.ecr.setFormat(43, 3, 8);
  till.start();
  till.grid->C14->trigger();
  EXPECT_EQ(till.row(2, 4, 4), "PASSATA");
  AccessKeyWindow& editor = till.edit(2);
  QLineEdit& name = editor.newValue(keyField::description);
  for (const auto& [plu, expected] : {std::pair{3, "ARANCIAT"}, {2, "PASSATA"}}) {
    click(editor.Command2);
    clickRow(*editor.picker->MSFlexGrid1, plu);
    EXPECT_EQ(name.text(), expected) << "the former name was the former PLU's";
    QTest::keyClicks(&name, " 2");
  }
}

TEST(KeyPlaces, TheFirstFreeOneIsTheDepartmentsOwn) {
  Till till;
  till.start();
  KeyStore& store = till.grid->store;
  const auto put = [&store](int key, const char* department, int page, int position) {
    store.setText(key, keyField::department, department);
    store.setText(key, keyField::page, QString::number(page));
    store.setText(key, keyField::position, QString::number(position));
  };
  for (int key = 1; key <= 15; ++key)
    put(key, "4", 1, key);
  put(16, "", 2, 1);
  put(17, "4", 255, 15);
  const auto free = [&store](int own, int onPage) {
    const KeyPlace place = firstFreePlace(store, 4, own, onPage).value();
    return std::pair(place.page, place.position);
  };
  EXPECT_EQ(free(20, 15), std::pair(2, 1));
  EXPECT_EQ(free(15, 15), std::pair(1, 15));
  EXPECT_EQ(free(20, 16), std::pair(1, 16));
}

TEST(KeyPreview, MovesKeysOnTheirPage) {
  Till till;
  till.ecr.setRecord(keyDatabase, 0, 1, {"0", "", "Fuori", "16"});
  till.start();
  till.preview([&till](AccessPageWindow& page) {
    ASSERT_EQ(page.Command2.size(), 15u);
    EXPECT_EQ(page.Command2[1]->text(), "SPAGHETTI 500 G");
    click(page.Command4);
    expectBox(till.text(Text{791}));
    click(page.Command2[0]);
    click(page.Command2[1]);
    click(page.Command2[14]);
    EXPECT_EQ(page.Command2[1]->text(), " ");
    click(page.Command2[14]);
    click(page.Command5);
    click(page.Command2[5]);
    page.Combo2->setText("2");
    click(page.Command1);
    EXPECT_EQ(page.Command2[0]->text(), "BEVANDE");
    page.Combo1->setText("O");
    expectBox(till.text(Text{537}));
    click(page.Command1);
  });
  EXPECT_EQ(till.row(3, 5, 6), "15|1");
  EXPECT_FALSE(till.grid->store.DbSalvato());
}

TEST(KeyWindows, ArePictured) {
  for (const Language language : common::languages) {
    const QString code = common::languageCode(language);
    for (const QString model : {"VELMORA 4200", "VELMORA 1800"}) {
      Till till(language == Language::Italian ? model : model + 'I', language);
      till.ecr.setRecord(keyDatabase, 0, 4, {"1", "80000013", "PANE & SALAME DI MODENA", "6", "1", "", "", "4", "1"});
      till.start();
      till.preview([&](AccessPageWindow& page) { savePicture(page, "access-keys-page-" + model.right(4), code); });
      if (model.endsWith("1800"))
        continue;
      savePicture(*till.grid, "access-keys", code);
      AccessKeyWindow& editor = till.edit(3);
      till.enter(keyField::position, "16");
      till.enter(keyField::background, "gelb");
      till.enter(keyField::description, QByteArray(30, 'A'));
      expectBox(till.text(Text{538}));
      click(editor.Command1);
      savePicture(editor, "access-key", code);
      for (QAction* const help : {editor.C2, till.grid->C2}) {
        const Visit<HelpWindow> visit([](HelpWindow& window) { EXPECT_GT(window.List1->count(), 10); });
        help->trigger();
      }
      till.grid->C13->trigger();
      savePicture(*till.grid, "access-keys-structure", code);
    }
  }
}

}  // namespace

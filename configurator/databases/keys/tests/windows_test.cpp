#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/keys/accesspagewindow.h"
#include "configurator/databases/keys/accesstablewindow.h"
#include "configurator/databases/keys/placing.h"
#include "configurator/databases/tests/bytes.h"
#include "configurator/settings/tests/settingsdesk.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/windowtable.h"
#include "platform/disk.h"
#include "platform/textfile.h"
#include "simulator/tests/databases.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::expectInput;
using platform::testing::savePicture;

namespace onRegister = simulator::databases;

constexpr auto lengthOfText = Text{55};
constexpr auto restored = Text{739};
constexpr auto whichDepartment = Text{975};
constexpr auto numberOutOfRange = Text{1014};
constexpr auto numberOfKeys = Text{1107};
constexpr auto toWorkFolder = Text{1158};
constexpr auto fromWorkFolder = Text{1159};
constexpr auto wholeNumberIn = Text{1376};
constexpr auto placeIsTaken = Text{1500};
constexpr auto codeTooLong = Text{1550};
constexpr auto lacksDepartment = Text{1640};
constexpr auto notAColour = Text{1652};

// Columns of the table.
enum KeyColumn {
  Mark = 1,
  Type,
  Code,
  Description,
  Position,
  Page,
  Background,
  TextColour,
  ShortCode,
  Department,
  GroupDescription = 14
};

// What a row of the table says of its key.
struct KeyCells {
  QString type{};
  QString code{};
  QString name{};
  QString position = "0";
  QString page = "0";
  QString background{};
  QString textColour{};
  QString shortCode = "0";
  QString department = "0";
};
QString rowWith(const KeyCells& key) {
  return QStringList{key.type,       key.code,       key.name,      key.position,  key.page,
                     key.background, key.textColour, key.shortCode, key.department}
      .join(u'|');
}

// A desk whose register has three keys in use: departments 1 and 2, and a PLU of department 1. The window shows what
// was read from it.
class AccessKeyDesk : public PluDesk {
 public:
  static constexpr int keyCount = 20, departmentCount = 12;

  explicit AccessKeyDesk(const QString& model = "VTAP", Language language = Language::Italian)
      : PluDesk(model, language) {
    ecr.setRecordCount(onRegister::accessKeys, 0, keyCount);
    ecr.setRecordCount(onRegister::departments, 0, departmentCount);
    ecr.setRecordCount(onRegister::internalPlus, 0, 5);
  }

  // Gives the first key a text in every field, also in the four that the table does not show.
  void fillFirstKey() {
    ecr.setRecord(onRegister::accessKeys, 0, 1,
                  {"1", "12  ", "Uno", "1", "1", "FF", "EE", "1", "1", "1", "G", "A", "B", "X", "Y"});
  }
  void readRegister() {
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
      ASSERT_EQ(checkConfigurationOrShowError(session), 0);
    }
    ASSERT_EQ(openingOf(Editor::IndirectAccess).prepare(session).text, "");
    window.reset(qobject_cast<AccessTableWindow*>(windowTable().editors.at(Editor::IndirectAccess)(session, nullptr)));
    window->show();
  }
  void readRegisterAndOpen() {
    readRegister();
    openWindow();
  }
  void usePenDriveAndOpen() {
    usePenDrive();
    openWindow();
  }
  // With all that an upload to another register needs.
  void readWholeRegisterAndOpen() {
    Report report;
    ASSERT_EQ(downloadConfiguration(session, allGroups(), report), 0);
    session.link().close();
    openWindow();
  }
  void uploadTo(Register& other) {
    linkTo(other);
    Report report;
    ASSERT_EQ(uploadConfiguration(session, databases, report), 0);
  }

  void giveEachPluAKey() const { window->placeAll->trigger(); }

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
  QString row(int key, int first = Type, int last = Department) const {
    QStringList cells;
    for (int column = first; column <= last; ++column)
      cells += cell(*window->keys, key, column);
    return cells.join(u'|');
  }
  QByteArray storedKey(int key) const {
    constexpr int used = 233;  // bytes of the record
    return platform::readFile(file("Descr.PIA")).mid(key * keyRecordLength, used);
  }
  QString nameOf(int key) const { return row(key, Description, Description); }
  QString placeOf(int key) const {
    return "place " + row(key, Position, Position) + " on page " + row(key, Page, Page);
  }
  bool isInFormat(const QString& caption, const QString& value) const {
    const QString line = caption.leftJustified(50) + ' ' + value;
    return window->formatNumbers->findItems(line, Qt::MatchExactly).size() == 1;
  }
  QString penFile() const { return session.workFolder + "/DBInternalPluLinkDesc.csv"; }

  std::unique_ptr<AccessTableWindow> window;
};

void pickPlu(const AccessKeyWindow& editor, int row) {
  click(editor.choosePlu);
  clickRow(*editor.picker->plus, row);
}
void pickNoPlu(const AccessKeyWindow& editor) {
  click(editor.choosePlu);
  click(editor.picker->pickNone);
}

QString keyOn(const Register& ecr, int key) {
  return ecr.record(onRegister::accessKeys, 0, key).join(u'|');
}
const QString noGroupAndInfos = "|0|||||";  // the last fields of a key that has neither

TEST(KeyTable, GivesAnotherRegisterAKeyForEachPlu) {
  constexpr int ofFirstPlu = 1, unused = 5;  // behind those of the four PLUs
  AccessKeyDesk desk;
  desk.readWholeRegisterAndOpen();
  desk.giveEachPluAKey();
  desk.save();
  Register second("VTAP");
  desk.uploadTo(second);
  EXPECT_EQ(keyOn(second, ofFirstPlu), rowWith({.type = "1",
                                                .code = "8000000000019",
                                                .name = "SPAGHETTI 500 G",
                                                .position = "1",
                                                .page = "1",
                                                .shortCode = "1",
                                                .department = "1"}) +
                                           noGroupAndInfos);
  EXPECT_EQ(keyOn(second, unused), rowWith({.type = "0"}) + noGroupAndInfos);
}

// Each department has pages of its own. The keys of three PLUs have the first places of department 1, and that of one
// PLU has the first place of department 2.
TEST(KeyTable, GivesAnotherRegisterTheKeysThatWereEditedInIt) {
  constexpr int ofDepartment = 5, ofThirdPlu = 6;
  AccessKeyDesk desk;
  desk.readWholeRegisterAndOpen();
  desk.giveEachPluAKey();
  AccessKeyWindow& editor = desk.edit(ofDepartment);
  click(editor.chooseDepartment);
  desk.enter(keyField::department, "1");
  desk.enter(keyField::description, "Vari");
  click(editor.findPlace);
  click(editor.apply);
  desk.edit(ofThirdPlu);
  pickPlu(editor, 3);
  click(editor.findPlace);
  click(editor.apply);
  desk.save();

  Register second("VTAP");
  desk.uploadTo(second);
  const QString behindThreePlus = "4", behindOnePlu = "2";
  EXPECT_EQ(keyOn(second, ofDepartment),
            rowWith({.type = "0", .name = "Vari", .position = behindThreePlus, .page = "1", .department = "1"}) +
                noGroupAndInfos);
  EXPECT_EQ(keyOn(second, ofThirdPlu), rowWith({.type = "1",
                                                .code = "8000000000033",
                                                .name = "ARANCIATA 1,5 L",
                                                .position = behindOnePlu,
                                                .page = "1",
                                                .department = "2"}) +
                                           noGroupAndInfos);
}

TEST(KeyTable, SavesKeysThatWereMovedInThePreview) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  EXPECT_EQ(desk.placeOf(1), "place 1 on page 1");
  EXPECT_EQ(desk.placeOf(3), "place 2 on page 1");
  const QString first = desk.row(1, Mark, Description), third = desk.row(3, Mark, Description);
  desk.preview([](AccessPageWindow& page) {
    click(page.moveKeys);
    click(page.keys[0]);
    click(page.keys[1]);
    EXPECT_EQ(page.keys[0]->text(), "SPAGHETTI 500 G");
  });
  desk.save();
  desk.openWindow();
  EXPECT_EQ(desk.placeOf(1), "place 2 on page 1");
  EXPECT_EQ(desk.placeOf(3), "place 1 on page 1");
  EXPECT_EQ(desk.row(1, Mark, Description), first) << "more than its place has changed";
  EXPECT_EQ(desk.row(3, Mark, Description), third) << "more than its place has changed";
  EXPECT_TRUE(readHistory(desk.session.configurationFolder).join(' ').contains("Modifica  DB PLU Indirect Access"));
}

// The register has no background colours, and the table no columns for the last fields of a key.
TEST(KeyTable, KeepsWhatItDoesNotShow) {
  constexpr int backgroundLength = 6;  // a format number
  AccessKeyDesk desk;
  desk.fillFirstKey();
  desk.ecr.setFormat(onRegister::accessKeys, backgroundLength, 0);
  desk.readRegisterAndOpen();
  const QByteArray before = desk.storedKey(1);
  click(desk.edit(1).apply);
  desk.save();
  EXPECT_EQ(desk.storedKey(1), before);
}

TEST(KeyTable, ShowsAKeyWithoutTheColourThatTheRegisterDoesNotHave) {
  constexpr int backgroundLength = 6;  // a format number
  AccessKeyDesk desk;
  desk.fillFirstKey();
  desk.ecr.setFormat(onRegister::accessKeys, backgroundLength, 0);
  desk.readRegisterAndOpen();
  const QString noBackground, group = "|1", noInfos = "||", groupsName = "|G";
  EXPECT_EQ(desk.row(1, Type, GroupDescription), rowWith({.type = "1",
                                                          .code = "12  ",
                                                          .name = "Uno",
                                                          .position = "1",
                                                          .page = "1",
                                                          .background = noBackground,
                                                          .textColour = "EE",
                                                          .shortCode = "1",
                                                          .department = "1"}) +
                                                     group + noInfos + groupsName);
}

// In the file, "\xb4" stands for the end of a code.
TEST(KeyTable, EmptiesAKeyWithAllThatItDoesNotShowWhenItIsReset) {
  AccessKeyDesk desk;
  desk.fillFirstKey();
  desk.readRegisterAndOpen();
  desk.window->reset->trigger();
  desk.save();
  const QByteArray zeros(10, '\0');
  expectFields(desk.storedKey(1), {{"type", "0", 2},
                                   {"code", "\xb4", 70},
                                   {"name", "", 36},
                                   {"position", "0", 6},
                                   {"page", "0", 5},
                                   {"background", "", 12},
                                   {"text colour", "", 12},
                                   {"short code", "0", 5},
                                   {"department", "0", 4},
                                   {"group", "", 3},
                                   {"group's name", "", 38},
                                   {"Info A", "", 10},
                                   {"Info B", "", 10},
                                   {"Info C, which is not shown", zeros, 10},
                                   {"Info D, which is not shown", zeros, 10}});
}

// Layout 01 had room for 60 characters of a code, and 02 has room for 70.
TEST(KeyTable, OpensAFileOfTheOlderLayout) {
  constexpr int ofSpaghetti = 3;
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const QString before = desk.row(ofSpaghetti);
  constexpr int layoutAt = 44, shorter = 10, behindTheCode = 62, behindTheKey = 223;
  QByteArray file = platform::readFile(desk.file("Descr.PIA")).replace(layoutAt, 2, "01");
  for (qsizetype record = keyRecordLength; record < file.size(); record += keyRecordLength)
    file.remove(record + behindTheCode, shorter).insert(record + behindTheKey, shorter, ' ');
  writeSealed(desk.session, datafiles::indirectAccess, file);
  desk.openWindow();
  EXPECT_EQ(desk.row(ofSpaghetti), before);
}

// The file may have more lines than keys, and more fields in a line than the table shows.
TEST(KeyTable, ChangesOneFieldInAPenDrivesFileAndNothingElse) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDrive();
  QStringList lines = platform::readLines(desk.penFile());
  lines[1] = "0; ;Senza posto;0;0;0000FF;FFFF00;0;2;7;Bevande;A;B;C";
  lines += "further lines";
  platform::writeLines(desk.penFile(), lines);
  desk.openWindow();
  AccessKeyWindow& editor = desk.edit(3);
  desk.enter(keyField::position, "16");
  click(editor.apply);
  EXPECT_FALSE(desk.session.filesChanged);
  expectBox(desk.text(words::dataSaved) + "----> " + desk.text(toWorkFolder));
  click(desk.window->saveToFile);
  EXPECT_TRUE(desk.session.filesChanged) << "nobody will be asked to write them to the drive";
  lines[2].replace(";SPAGHETTI 500 G;2;", ";SPAGHETTI 500 G;16;");
  EXPECT_EQ(platform::readLines(desk.penFile()), lines);
}

TEST(KeyTable, PlacesThePlusOfAPenDrive) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDriveAndOpen();
  desk.giveEachPluAKey();
  // The third PLU is the first one of department 2.
  EXPECT_EQ(desk.row(3), rowWith({.type = "1 ",
                                  .code = "8000000000033",
                                  .name = "ARANCIATA 1,5 L",
                                  .position = "1",
                                  .page = "1",
                                  .shortCode = "3",
                                  .department = "2"}));
}

TEST(KeyTable, RestoresTheKeysOfAPenDrive) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDriveAndOpen();
  const QString before = desk.row(3);
  desk.giveEachPluAKey();
  ASSERT_NE(desk.row(3), before);
  expectBox(desk.text(words::goOn), Reply::Yes);
  expectBox(desk.text(restored) + "----> " + desk.text(fromWorkFolder));
  click(desk.window->restoreFromFile);
  EXPECT_EQ(desk.row(3), before);
}

TEST(KeyTable, ShowsTheKeysOfAPenDriveWithItsMark) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDriveAndOpen();
  EXPECT_EQ(desk.window->store.count(), desk.keyCount);
  EXPECT_TRUE(desk.window->penDriveMark->isVisible());
}

TEST(KeyPreview, ShowsThePagesOfAPenDrive) {
  constexpr int ofSpaghetti = 3, lastPlace = 16;  // on the small screen
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDriveAndOpen();
  desk.edit(ofSpaghetti);
  desk.enter(keyField::position, QByteArray::number(lastPlace));
  click(desk.window->editor->apply);
  desk.preview([&desk](AccessPageWindow& page) {
    EXPECT_EQ(page.department->count(), desk.departmentCount);
    EXPECT_EQ(page.keys.at(lastPlace - 1)->text().simplified(), "SPAGHETTI 500 G");
  });
}

TEST(KeyTable, ShowsTheFormatOfAPenDrive) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDriveAndOpen();
  desk.window->structure->trigger();
  EXPECT_TRUE(desk.isInFormat(desk.text(numberOfKeys), QString::number(desk.keyCount)));
}

TEST(KeyTable, DoesNotOpenOnAPenDriveWithoutKeys) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDrive();
  platform::deleteFile(desk.penFile());
  EXPECT_EQ(openingOf(Editor::IndirectAccess).prepare(desk.session).text,
            "     (PIA) " + desk.text(words::fileMissing));
}

TEST(KeyTable, SavesNothingAfterAFailedLoad) {
  const QString pastEndOfFile = "62";
  AccessKeyDesk desk("VELMORA 4200");
  desk.usePenDrive();
  platform::writeLines(desk.penFile(), platform::readLines(desk.penFile()).first(19));  // of twenty
  expectBox("LEGGIPLUINDACCSUFILE :  " + pastEndOfFile);
  desk.openWindow();
  EXPECT_FALSE(desk.window->save->isEnabled() || desk.window->saveToFile->isEnabled() ||
               desk.window->placeAll->isEnabled());
}

TEST(KeyTable, KeepsItsKeysWhenTheyCannotBeRestored) {
  AccessKeyDesk desk("VELMORA 4200");
  desk.usePenDriveAndOpen();
  desk.window->clearPages->trigger();
  const QString before = desk.row(1);
  platform::deleteFile(desk.session.workFolder + "/DbInternalPluLinkStruct.txt");  // which has their format
  expectBox(desk.text(words::goOn), Reply::Yes);
  expectBox(" Plu Indirect Access !!");
  click(desk.window->restoreFromFile);
  EXPECT_EQ(desk.row(1), before);
  EXPECT_TRUE(desk.window->save->isEnabled());
}

TEST(KeyEditor, ChangesNothingWithoutTheFormatOfTheKeys) {
  AccessKeyDesk desk("VELMORA 4200");
  desk.usePenDriveAndOpen();
  platform::deleteFile(desk.session.workFolder + "/DbInternalPluLinkStruct.txt");  // which has it
  expectBox(" Plu Indirect Access !!");
  EXPECT_FALSE(desk.edit(1).apply->isEnabled());
}

TEST(KeyTable, KeepsChangesThatTheDiskHasNoRoomFor) {
  const QString diskFull = "61";
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  desk.window->clearPages->trigger();
  bool isFull = true;
  platform::callBeforeDiskChanges([&isFull] {
    if (std::exchange(isFull, false))
      throw platform::RunTimeError(platform::ErrorNumber::DiskFull);
  });
  expectBox("SCRIVIPLUINDIRECTACCESSSUFILE :  " + diskFull);
  click(desk.window->saveToFile);
  platform::callBeforeDiskChanges({});
  for (QAction* const reset : {desk.window->placeAll, desk.window->reset}) {
    expectBox(desk.text(words::changesNotSaved), Reply::No);
    reset->trigger();
  }
  EXPECT_EQ(desk.placeOf(3), "place 0 on page 0");
  EXPECT_EQ(desk.nameOf(3), "SPAGHETTI 500 G");
}

TEST(KeyTable, AsksBeforeItClosesWithUnsavedChanges) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  desk.window->clearPages->trigger();
  AccessKeyWindow& editor = desk.edit(1);
  click(editor.choosePlu);
  expectBox(desk.text(words::changesNotSaved), Reply::No);
  desk.window->close();
  EXPECT_TRUE(editor.picker->isVisible());
  expectBox(desk.text(words::changesNotSaved), Reply::Yes);
  desk.window->exit->trigger();
  EXPECT_FALSE(desk.window->isVisible() || editor.isVisible() || editor.picker->isVisible());
  desk.openWindow();
  EXPECT_EQ(desk.placeOf(3), "place 2 on page 1") << "a change that was given up is there again";
}

TEST(KeyTable, ClearsThePlacesOfOneDepartment) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  desk.window->store.cells.setText(1, Department, "");
  desk.window->store.cells.setText(2, Department, "02");
  desk.window->store.cells.setText(3, Department, "1");
  expectInput(desk.text(whichDepartment), "2");
  desk.window->clearDepartment->trigger();
  EXPECT_EQ(desk.placeOf(1), "place 1 on page 1");
  EXPECT_EQ(desk.placeOf(2), "place 0 on page 0");
  EXPECT_EQ(desk.placeOf(3), "place 2 on page 1");
}

TEST(KeyTable, AsksAgainForADepartmentThatDoesNotExistUntilTheUserCancels) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  for (const char* const noDepartment : {"", "0", "-3", "2x", "100"}) {
    expectInput(desk.text(whichDepartment), noDepartment);
    expectBox(desk.text(wholeNumberIn) + "1 - ");
  }
  const QString cancelled;
  expectInput(desk.text(whichDepartment), cancelled);
  desk.window->clearDepartment->trigger();
  EXPECT_TRUE(desk.window->store.isSaved()) << "places were cleared";
}

// A key has room for a code of 70 characters. PLUs that are deleted or come from scales get no key, nor do longer
// codes.
TEST(KeyTable, GivesKeysToThePlusThatAKeyCanCall) {
  const QString longestCode(70, u'y');
  for (const char* const model : {"VELMORA 4200", "VELMORA 1800"}) {
    SCOPED_TRACE(model);
    AccessKeyDesk desk(model);
    desk.readRegister();
    desk.fillUpTo(40);  // twice as many as there are keys
    desk.change(2, [](Plu& plu) { plu.deleted = true; });
    desk.change(3, [](Plu& plu) { plu.key.type = "7"; });  // from scales
    desk.change(4, [&](Plu& plu) { plu.key = PluKey::of({longestCode + 'y', CodeType::DataMatrix}); });
    desk.change(5, [&](Plu& plu) { plu.key = PluKey::of({longestCode, CodeType::DataMatrix}); });
    desk.openWindow();
    desk.giveEachPluAKey();
    EXPECT_EQ(desk.row(2, Code, Code), longestCode) << "the second key, as PLUs 2, 3 and 4 have none";
    const QString codeOfPlu23 = "9000000000023";
    EXPECT_EQ(desk.row(desk.keyCount, Code, Code), codeOfPlu23) << "the last of the twenty keys";
  }
}

// A page has 15 keys on the large screen, and 16 on the small one.
TEST(KeyTable, BeginsANewPageWhenThatOfADepartmentIsFull) {
  for (const auto& [model, sixteenthPlace] :
       {std::pair{"VELMORA 4200", "place 1 on page 2"}, {"VELMORA 1800", "place 16 on page 1"}}) {
    AccessKeyDesk desk(model);
    desk.readRegister();
    desk.fillUpTo(desk.keyCount);
    desk.change(2, [](Plu& plu) { plu.deleted = true; });                     // gets no key, and must leave no gap
    desk.change(3, [](Plu& plu) { plu.texts[pluField::department] = "1"; });  // like all others
    desk.openWindow();
    desk.giveEachPluAKey();
    EXPECT_EQ(desk.placeOf(16), sixteenthPlace) << model;
  }
}

TEST(KeyTable, GivesAPluWithoutADepartmentAKeyButNoPlace) {
  AccessKeyDesk desk;
  desk.readRegister();
  desk.change(2, [](Plu& plu) { plu.texts[pluField::department].clear(); });
  desk.openWindow();
  desk.giveEachPluAKey();
  const QString none;
  EXPECT_EQ(
      desk.row(2),
      rowWith({.type = "1 ", .code = "8000000000026", .name = "PASSATA 700 G", .shortCode = "2", .department = none}));
}

TEST(KeyTable, PlacesNoPluWhoseCodeHasGoneWithItsFile) {
  const QString longCode = "matrix-0001", codeOfTheThirdPlu = "8000000000033";
  AccessKeyDesk desk("VELMORA 4200");
  desk.readRegister();
  desk.change(2, [&](Plu& plu) { plu.key = PluKey::of({longCode, CodeType::DataMatrix}); });
  desk.openWindow();
  desk.giveEachPluAKey();
  EXPECT_EQ(desk.row(2, Code, Code), longCode);
  desk.save();

  platform::deleteFile(desk.file("Descr.PE1"));  // which has the long codes
  desk.giveEachPluAKey();
  EXPECT_EQ(desk.row(2, Code, Code), codeOfTheThirdPlu);
}

TEST(KeyTable, KeepsItsKeysWhenTheFileOfPlusHasGone) {
  const QString commandInReports = "C14_Click (DBPLUINDACCGRID)", fileNotFound = "53";
  AccessKeyDesk desk("VELMORA 4200");
  desk.readRegisterAndOpen();
  const QString before = desk.row(2);
  platform::deleteFile(desk.file("Descr.PEX"));
  expectBox("  " + commandInReports + " :  " + fileNotFound);
  desk.giveEachPluAKey();
  EXPECT_EQ(desk.row(2), before);
}

TEST(KeyTable, OffersItsCommandsOnAModelWithoutTouchScreenOnlyAbroad) {
  for (const Language language : {Language::Italian, Language::English}) {
    Session session("VELMORA 240", language);
    AccessTableWindow window(session, nullptr);
    EXPECT_EQ(window.placeAll->isVisible() && window.clearDepartment->isVisible(), language == Language::English);
  }
}

TEST(KeyTable, SaysThatThereAreNoPlusToPlace) {
  AccessKeyDesk desk;
  ASSERT_EQ(desk.session.link().databases.clear(devices::Database::PEX, 1), 0);
  desk.readRegisterAndOpen();
  expectBox("PLU BCR :" + desk.text(words::databaseIsEmpty));
  desk.giveEachPluAKey();
  EXPECT_TRUE(desk.window->store.isSaved()) << "the keys have changed";
}

TEST(KeyTable, ShowsTheFormatOfItsKeysInTheirPlace) {
  constexpr int longestText = 3, infoB = 13;  // format numbers
  AccessKeyDesk desk;
  desk.ecr.setFormat(onRegister::accessKeys, longestText, 24);
  desk.ecr.setFormat(onRegister::accessKeys, infoB, 0);
  desk.readRegisterAndOpen();
  desk.window->structure->trigger();
  EXPECT_FALSE(desk.window->restore->isEnabled() || desk.window->save->isEnabled());
  EXPECT_TRUE(desk.isInFormat(desk.text(lengthOfText), "24"));
  EXPECT_TRUE(desk.isInFormat("Info_B", "N.A."));
  click(desk.window->closeStructure);
  EXPECT_TRUE(desk.window->save->isEnabled() && desk.window->keys->isVisible());
}

// A VELMORA 4200 has 15 keys on a page, and here twelve departments. How many merchandise groups there are is not
// known.
TEST(KeyChecks, RefuseWhatTheRegisterCannotHold) {
  AccessKeyDesk desk("VELMORA 4200");
  desk.readRegisterAndOpen();
  desk.session.limits.sizes.merchandiseGroups = 0;
  using namespace keyField;
  const struct {
    keyField::Place field;
    QString typed;
    Text fault{};  // none: it is taken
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
      {code, QString(71, u'x'), codeTooLong},
  };
  const Format format = fileFormat(desk.session, accessKeys);
  for (const auto& [field, typed, fault] : cases) {
    const std::string what = "field " + std::to_string(field) + ": " + typed.toStdString();
    std::vector<Entry> entries(accessKeys.fields.size());
    entries[std::size_t(field)].typed = typed;
    EXPECT_EQ(findFaults({desk.session, accessKeys, format}, entries), fault.number != 0) << what;
    const QString reason = fault.number == 0 ? QString() : desk.text(fault);
    EXPECT_TRUE(entries[std::size_t(field)].fault.startsWith(reason)) << what;
  }
}

TEST(KeyEditor, MarksAPositionThatItsPageDoesNotHave) {
  using keyField::position;
  AccessKeyDesk desk("VELMORA 4200");
  desk.readRegisterAndOpen();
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
    onPenDrive ? desk.usePenDrive() : desk.readRegister();
    for (const QString& typed : awkwardTexts) {
      for (const keyField::Place field :
           {keyField::description, keyField::position, keyField::page, keyField::shortCode, keyField::groupDescription,
            keyField::background, keyField::textColour}) {
        SCOPED_TRACE((onPenDrive ? "pen drive, field " : "configuration, field ") + std::to_string(field) + ": " +
                     typed.toStdString());
        const PatientUser closesEveryBox;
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
        const int column = accessKeys.fields[field].column;
        EXPECT_EQ(desk.row(3, column, column), typed);
      }
    }
  }
}

// Key 1 has the first place on the first page of department 1, and key 3 the second one.
TEST(KeyEditor, AsksBeforeAKeyHidesAnother) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(3);
  desk.enter(keyField::position, "1");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    expectBox(desk.text(placeIsTaken) + "1 ALIMENTARI", reply);
    click(editor.apply);
    EXPECT_EQ(editor.isVisible(), reply == Reply::No);
    EXPECT_EQ(desk.row(3, Position, Position), reply == Reply::No ? "2" : "1");
  }
  click(desk.edit(1).apply);  // a key that stays where it is hides no other
  EXPECT_FALSE(editor.isVisible());
}

TEST(KeyEditor, AsksBeforeAnotherKeyTakesThePlaceOfAChangedOne) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(1);
  desk.enter(keyField::description, "Perso");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    expectBox(desk.text(words::changesNotSaved), reply);
    desk.edit(3);
    EXPECT_EQ(editor.newValue(keyField::description).text(), reply == Reply::No ? "Perso" : "");
    EXPECT_EQ(desk.window->keys->currentRowOrZero(), reply == Reply::No ? 1 : 3) << "marked is another key than edited";
  }
  EXPECT_EQ(editor.heading->text(), "PLU Indirect Access 3");
}

TEST(KeyEditor, OffersTheCodeOfAPluOnlyAfterReadAgain) {
  constexpr int ofDepartment = 1, ofPlu = 3;
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(ofDepartment);
  EXPECT_FALSE(editor.newValue(keyField::code).isVisible());
  desk.edit(ofPlu);
  EXPECT_FALSE(editor.newValue(keyField::code).isEnabled());
  editor.readAgain->trigger();
  EXPECT_TRUE(editor.newValue(keyField::code).isEnabled());
  QTest::mouseClick(&editor.newValue(keyField::code), Qt::LeftButton);
  EXPECT_TRUE(editor.picker->isVisible()) << "the list of PLUs";
  EXPECT_FALSE(editor.isEnabled()) << "it can be changed while the user picks a PLU";
}

TEST(KeyEditor, RemovesThePluOfAKeyWhenNoneIsPicked) {
  constexpr int ofSpaghetti = 3;
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const QString nameToShortCode = desk.row(ofSpaghetti, Description, ShortCode);
  const AccessKeyWindow& editor = desk.edit(ofSpaghetti);
  pickNoPlu(editor);
  click(editor.apply);
  const QString noTypeAndCode = "0| ", noDepartment = "0";
  EXPECT_EQ(desk.row(ofSpaghetti, Type, Code), noTypeAndCode);
  EXPECT_EQ(desk.row(ofSpaghetti, Department, Department), noDepartment);
  EXPECT_EQ(desk.row(ofSpaghetti, Description, ShortCode), nameToShortCode) << "more than the PLU has gone";
}

TEST(KeyEditor, ClearsANumberForABlank) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const AccessKeyWindow& editor = desk.edit(3);
  desk.enter(keyField::shortCode, " ");
  click(editor.apply);
  EXPECT_EQ(desk.row(3, ShortCode, ShortCode), "0");
}

TEST(KeyTable, HasRoomForTheMarkOfAChangedKey) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  click(desk.edit(3).apply);
  EXPECT_EQ(desk.row(3, Mark, Mark), "  Mod.");
  const QAbstractItemView& view = *desk.window->keys;
  EXPECT_GE(desk.window->keys->columnWidth(Mark), view.sizeHintForColumn(Mark)) << "the mark is cut off";
}

TEST(KeyEditor, ClearsAKeyButForItsColours) {
  const QString background = "1565C0", textColour = "FFCC80";
  AccessKeyDesk desk;
  desk.ecr.setRecord(onRegister::accessKeys, 0, 2,
                     {"0", "", "BEVANDE", "1", "1", background, textColour, "2", "2", "2"});
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(2);
  click(editor.clear);
  click(editor.apply);
  const QString keyNumber = "2";
  EXPECT_EQ(desk.row(2), rowWith({.type = "0", .name = keyNumber, .background = background, .textColour = textColour}));
}

TEST(KeyEditor, DoesNotBringBackAPlaceThatTheTableHasCleared) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(1);
  desk.window->clearPages->trigger();
  click(editor.apply);
  EXPECT_EQ(desk.placeOf(1), "place 0 on page 0");
  EXPECT_EQ(desk.nameOf(1), "ALIMENTARI");
}

TEST(KeyEditor, AsksBeforeItClearsWhatWasTyped) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(3);
  desk.enter(keyField::description, "Perso");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    expectBox(desk.text(words::changesNotSaved), reply);
    click(editor.clear);
    EXPECT_EQ(editor.newValue(keyField::description).text(), reply == Reply::No ? "Perso" : "");
  }
  click(editor.clear);  // there is nothing more to lose
}

TEST(KeyEditor, GivesAKeyTheNameOfItsPluAndRemovesItWithThePlu) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const AccessKeyWindow& editor = desk.edit(3);
  click(editor.clear);
  const QLineEdit& name = editor.newValue(keyField::description);
  pickPlu(editor, 1);
  EXPECT_EQ(name.text(), "SPAGHETTI 500 G");
  pickNoPlu(editor);
  EXPECT_EQ(name.text(), "");
}

TEST(KeyEditor, KeepsATypedNameWhenThePluOfTheKeyChanges) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const AccessKeyWindow& editor = desk.edit(3);
  click(editor.clear);
  const QLineEdit& name = editor.newValue(keyField::description);
  pickPlu(editor, 1);
  desk.enter(keyField::description, "Mio");
  pickNoPlu(editor);
  EXPECT_EQ(name.text(), "Mio");
  pickPlu(editor, 1);
  EXPECT_EQ(name.text(), "Mio");
}

TEST(KeyEditor, FindsAPlaceOnlyForAKeyWithADepartment) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(3);
  click(editor.chooseDepartment);
  for (const char* const noDepartment : {"0", "gelb"}) {
    desk.enter(keyField::department, noDepartment);
    expectBox(desk.text(lacksDepartment));
    click(editor.findPlace);
    EXPECT_EQ(editor.newValue(keyField::position).text(), "");
  }
  desk.enter(keyField::department, "2");
  click(editor.findPlace);
  EXPECT_EQ(editor.newValue(keyField::position).text(), "2") << "key 2 has the first place of this department";
}

TEST(KeyEditor, KeepsATypedDepartmentWhenItsButtonIsClickedAgain) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(3);
  click(editor.chooseDepartment);
  desk.enter(keyField::department, "2");
  click(editor.chooseDepartment);
  EXPECT_EQ(editor.newValue(keyField::department).text(), "2");
}

// Eight characters of "PASSATA 700 G" end with a blank, which is not kept.
TEST(KeyEditor, GivesAKeyAsMuchOfItsPlusNameAsFits) {
  constexpr int longestText = 3;  // a format number
  AccessKeyDesk desk;
  desk.ecr.setFormat(onRegister::accessKeys, longestText, 8);
  desk.readRegisterAndOpen();
  desk.giveEachPluAKey();
  EXPECT_EQ(desk.nameOf(2), "PASSATA");
  AccessKeyWindow& editor = desk.edit(2);
  QLineEdit& name = editor.newValue(keyField::description);
  for (const auto& [plu, expected] : {std::pair{3, "ARANCIAT"}, {2, "PASSATA"}}) {
    pickPlu(editor, plu);
    EXPECT_EQ(name.text(), expected) << "the former PLU's name is still there";
    QTest::keyClicks(&name, " 2");  // what is added to a PLU's name goes with that name
  }
}

// The first page of department 4 has 15 keys, and so it is full unless the model has 16 on a page.
TEST(KeyPlaces, TheFirstFreeOneIsTheDepartmentsOwn) {
  constexpr int lastPage = 255;
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  KeyStore& store = desk.window->store;
  const auto put = [&store](int key, const char* department, int page, int position) {
    store.setText(key, keyField::department, department);
    store.setText(key, keyField::page, QString::number(page));
    store.setText(key, keyField::position, QString::number(position));
  };
  for (int key = 1; key <= 15; ++key)
    put(key, "4", 1, key);
  const char* const noDepartment = "";
  put(16, noDepartment, 2, 1);
  put(17, "4", lastPage, 15);  // far behind the first free place
  const auto freePlaceFor = [&store](int key, int keysPerPage) {
    const KeyPlace place = firstFreePlace(store, 4, key, keysPerPage).value();
    return std::pair(place.page, place.position);
  };
  constexpr int unplaced = 20, last = 15;
  EXPECT_EQ(freePlaceFor(unplaced, 15), std::pair(2, 1)) << "only a key without a department is there";
  EXPECT_EQ(freePlaceFor(last, 15), std::pair(1, 15)) << "a key is not in its own way";
  EXPECT_EQ(freePlaceFor(unplaced, 16), std::pair(1, 16));
}

// A click picks a key up, and the next one puts it down. Place 1 is empty, and key 3 has place 2.
TEST(KeyPreview, MovesKeysOnTheirPage) {
  AccessKeyDesk desk;
  const char* const notOnThePage = "16";
  desk.ecr.setRecord(onRegister::accessKeys, 0, 1, {"0", "", "Fuori", notOnThePage});
  desk.readRegisterAndOpen();
  desk.preview([&desk](AccessPageWindow& page) {
    ASSERT_EQ(page.keys.size(), 15u);
    const auto clickPlace = [&page](std::size_t place) { click(page.keys[place - 1]); };
    EXPECT_EQ(page.keys[1]->text(), "SPAGHETTI 500 G");
    click(page.moveKeys);
    expectBox(desk.text(words::noKeyThere));
    clickPlace(1);
    clickPlace(2);   // picks key 3 up
    clickPlace(15);  // puts it down
    EXPECT_EQ(page.keys[1]->text(), " ");
    clickPlace(15);  // picks it up once more
    click(page.endMoving);
    clickPlace(6);  // moves nothing any more
  });
  EXPECT_EQ(desk.placeOf(3), "place 15 on page 1");
  EXPECT_FALSE(desk.window->store.isSaved());
}

TEST(KeyPreview, ShowsThePageOfADepartmentThatIsTyped) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  desk.preview([&desk](AccessPageWindow& page) {
    page.department->setText("2");
    click(page.showPage);
    EXPECT_EQ(page.keys[0]->text(), "BEVANDE");
    page.page->setText("O");  // a letter
    expectBox(desk.text(words::noSuchNumber));
    click(page.showPage);
  });
}

// Models for other countries have an I at the end of their name.
QString modelFor(Language language, const QString& italianModel) {
  return language == Language::Italian ? italianModel : italianModel + 'I';
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(KeyPreview, FitsTheScreenWithALongNameInEveryLanguage) {
  const QString longName = "PANE & SALAME DI MODENA";
  for (const Language language : common::languages) {
    for (const QString model : {"VELMORA 4200", "VELMORA 1800"}) {
      AccessKeyDesk desk(modelFor(language, model), language);
      desk.ecr.setRecord(onRegister::accessKeys, 0, 1, {"0", "", longName});
      desk.readRegisterAndOpen();
      desk.preview([&](AccessPageWindow& page) {
        savePicture(page, "access-keys-page-" + model.right(4), common::languageCode(language));
      });
    }
  }
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(KeyTable, FitsTheScreenInEveryLanguage) {
  for (const Language language : common::languages) {
    AccessKeyDesk desk(modelFor(language, "VELMORA 4200"), language);
    desk.readRegisterAndOpen();
    savePicture(*desk.window, "access-keys", common::languageCode(language));
    desk.window->structure->trigger();
    savePicture(*desk.window, "access-keys-structure", common::languageCode(language));
  }
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(KeyEditor, FitsTheScreenWithRefusedValuesInEveryLanguage) {
  const char* const notOnThePage = "16";
  const char* const noColour = "gelb";
  const QByteArray tooLong(30, 'A');
  for (const Language language : common::languages) {
    AccessKeyDesk desk(modelFor(language, "VELMORA 4200"), language);
    desk.readRegisterAndOpen();
    AccessKeyWindow& editor = desk.edit(3);
    desk.enter(keyField::position, notOnThePage);
    desk.enter(keyField::background, noColour);
    desk.enter(keyField::description, tooLong);
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.apply);
    savePicture(editor, "access-key", common::languageCode(language));
  }
}

TEST(KeyWindows, HaveHelpInEveryLanguage) {
  for (const Language language : common::languages) {
    AccessKeyDesk desk(modelFor(language, "VELMORA 4200"), language);
    desk.readRegisterAndOpen();
    for (QAction* const help : {desk.edit(3).help, desk.window->help}) {
      const Visit<HelpWindow> visit([](HelpWindow& page) { EXPECT_GT(page.lines->count(), 10) << "too little help"; });
      help->trigger();
    }
  }
}

}  // namespace

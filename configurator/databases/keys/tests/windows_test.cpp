#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/keys/accesspagewindow.h"
#include "configurator/databases/keys/accesstablewindow.h"
#include "configurator/databases/keys/keyplaces.h"
#include "configurator/databases/tests/bytes.h"
#include "configurator/settings/tests/settingsdesk.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/windowtable.h"
#include "platform/testing/adversity.h"
#include "platform/testing/desktop.h"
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
constexpr auto formatOfKeysIsMissing = " Plu Indirect Access !!";  // the end of the message

// The type of a record in a database whose records have none.
constexpr int noType = 0;

// The type of a key: that of its PLU's code, if it has a PLU.
const QString ean13 = "1", noPlu = "0";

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
    ecr.setRecordCount(onRegister::accessKeys, noType, keyCount);
    ecr.setRecordCount(onRegister::departments, noType, departmentCount);
    ecr.setRecordCount(onRegister::internalPlu, noType, 5);
  }

  static inline const KeyCells filledKey{.type = "1",
                                         .code = "12  ",
                                         .name = "Uno",
                                         .position = "1",
                                         .page = "1",
                                         .background = "FF",
                                         .textColour = "EE",
                                         .shortCode = "1",
                                         .department = "1"};
  // Gives the first key a text in every field, also in the four that the table does not show.
  void fillFirstKey() {
    const QStringList groupAndInfos{"1", "G", "A", "B", "X", "Y"};
    ecr.setRecord(onRegister::accessKeys, noType, 1, rowWith(filledKey).split(u'|') + groupAndInfos);
  }
  void takeBackgroundsFromRegister() {
    constexpr int backgroundLength = 6;  // a format number
    ecr.setFormatNumberAt(onRegister::accessKeys, backgroundLength, 0);
  }
  void giveKeysRoomForNamesOf(int characters) {
    constexpr int longestText = 3;  // a format number
    ecr.setFormatNumberAt(onRegister::accessKeys, longestText, characters);
  }
  void clearPluOnRegister() {
    constexpr int anyPart = 1;  // each part takes the whole database with it
    ASSERT_EQ(session.link().databases.clear(devices::Database::BarCodePlu, anyPart), 0);
  }
  void readRegister() {
    Report report;
    const Step steps[] = {stepOf(datafiles::departments), stepOf(datafiles::indirectAccess),
                          stepOf(datafiles::barCodePlu)};
    ASSERT_EQ(downloadFromRegister(session, allGroups(), report, steps), 0);
    session.link().close();
  }
  void usePenDrive() {
    session.link().close();
    session.workplace = Workplace::PenDrive;
    session.workFolder = ecr.writePenDrive(suite.suite());
  }
  void openWindow() {
    window.reset();
    if (!session.isOnPenDrive()) {
      ASSERT_EQ(checkAndUpgradeFiles(session), 0);
    }
    ASSERT_EQ(editorInfo(Editor::IndirectAccess).prepare(session).text, "");
    window.reset(
        qobject_cast<AccessTableWindow*>(windowTable().editorFactories.at(Editor::IndirectAccess)(session, nullptr)));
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
    ASSERT_EQ(downloadFromRegister(session, allGroups(), report), 0);
    session.link().close();
    openWindow();
  }
  void uploadTo(Register& other) {
    linkTo(other);
    Report report;
    ASSERT_EQ(uploadToRegister(session, databases, report), 0);
  }

  void giveEachPluAKey() const { window->replaceKeysAction->trigger(); }

  AccessKeyWindow& edit(int key) const {
    clickRow(*window->grid, key);
    EXPECT_TRUE(window->editor->isVisible());
    return *window->editor;
  }
  void enter(keyField::Index field, const char* value) const {
    QLineEdit& box = window->editor->input(field);
    box.clear();
    QTest::keyClicks(&box, value);
  }
  void save() const {
    expectBox(text(words::dataSaved));
    click(window->saveToFileButton);
  }
  void preview(const std::function<void(AccessPageWindow&)>& work) const {
    const Visit<AccessPageWindow> visit(work);
    window->previewAction->trigger();
  }
  QString row(int key) const { return cellsFromTo(key, Type, Department); }
  QString cellsFromTo(int key, int first, int last) const {
    QStringList cells;
    for (int column = first; column <= last; ++column)
      cells += cell(*window->grid, key, column);
    return cells.join(u'|');
  }
  QByteArray storedKey(int key) const {
    constexpr int used = 233;  // bytes of the record
    return platform::readFile(file("Descr.PIA")).mid(key * keyRecordLength, used);
  }
  QString cellOf(int key, int column) const { return cell(*window->grid, key, column); }
  QString nameOf(int key) const { return cellOf(key, Description); }
  QString placeOfKey(int key) const { return "place " + cellOf(key, Position) + " on page " + cellOf(key, Page); }
  // What the table shows beside a caption after it has changed to the format of the keys.
  QString valueInFormat(const QString& caption) const {
    const QString beginning = caption.leftJustified(50) + ' ';
    QStringList values;
    for (const QListWidgetItem* line :
         window->formatNumberList->findItems(beginning, Qt::MatchStartsWith | Qt::MatchCaseSensitive))
      values += line->text().sliced(beginning.size());
    return values.join(u'|');
  }
  QString penFile() const { return session.workFolder + "/DBInternalPluLinkDesc.csv"; }

  std::unique_ptr<AccessTableWindow> window;
};

void pickPlu(const AccessKeyWindow& editor, int row) {
  click(editor.choosePluButton);
  clickRow(*editor.picker->grid, row);
}
void pickNoPlu(const AccessKeyWindow& editor) {
  click(editor.choosePluButton);
  click(editor.picker->pickNoneButton);
}

QString keyOn(const Register& ecr, int key) {
  return ecr.record(onRegister::accessKeys, noType, key).join(u'|');
}
const QString noGroupAndInfos = "|0|||||";  // the last fields of a key that has neither

// The register has four PLUs, so the fifth key stays unused.
TEST(KeyTable, GivesAnotherRegisterAKeyForEachPlu) {
  constexpr int ofFirstPlu = 1, unused = 5;
  AccessKeyDesk desk;
  desk.readWholeRegisterAndOpen();
  desk.giveEachPluAKey();
  desk.save();
  Register second("VTAP");
  desk.uploadTo(second);
  EXPECT_EQ(keyOn(second, ofFirstPlu), rowWith({.type = ean13,
                                                .code = codeOfFirstPlu,
                                                .name = nameOfFirstPlu,
                                                .position = "1",
                                                .page = "1",
                                                .shortCode = "1",
                                                .department = "1"}) +
                                           noGroupAndInfos);
  EXPECT_EQ(keyOn(second, unused), rowWith({.type = noPlu}) + noGroupAndInfos);
}

// Each department has pages of its own. On those of department 1, three PLUs have the first places.
TEST(KeyTable, GivesAnotherRegisterAKeyThatWasMadeForADepartment) {
  constexpr int unused = 5;
  AccessKeyDesk desk;
  desk.readWholeRegisterAndOpen();
  desk.giveEachPluAKey();
  AccessKeyWindow& editor = desk.edit(unused);
  click(editor.chooseDepartmentButton);
  desk.enter(keyField::department, "1");
  desk.enter(keyField::description, "Vari");
  click(editor.findPlaceButton);
  click(editor.applyButton);
  desk.save();

  Register second("VTAP");
  desk.uploadTo(second);
  const QString behindThreePlu = "4";
  EXPECT_EQ(keyOn(second, unused),
            rowWith({.type = noPlu, .name = "Vari", .position = behindThreePlu, .page = "1", .department = "1"}) +
                noGroupAndInfos);
}

// Each department has pages of its own. On those of department 2, the third PLU has the first place. Here, the user
// gives the same PLU a second key, which goes to the next place.
TEST(KeyTable, GivesAnotherRegisterAKeyThatWasMadeForAPlu) {
  constexpr int unused = 5, thirdPlu = 3;
  AccessKeyDesk desk;
  desk.readWholeRegisterAndOpen();
  desk.giveEachPluAKey();
  const AccessKeyWindow& editor = desk.edit(unused);
  pickPlu(editor, thirdPlu);
  click(editor.findPlaceButton);
  click(editor.applyButton);
  desk.save();

  Register second("VTAP");
  desk.uploadTo(second);
  const QString behindTheFirstKey = "2";
  EXPECT_EQ(keyOn(second, unused), rowWith({.type = ean13,
                                            .code = codeOfThirdPlu,
                                            .name = nameOfThirdPlu,
                                            .position = behindTheFirstKey,
                                            .page = "1",
                                            .department = "2"}) +
                                       noGroupAndInfos);
}

// Keys 1 and 3 have the first two places on the first page of department 1. A click picks key 1 up, and the next one
// puts it down in the place of key 3, so that the two change places.
TEST(KeyTable, SavesKeysThatWereMovedInThePreview) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  EXPECT_EQ(desk.placeOfKey(1), "place 1 on page 1");
  EXPECT_EQ(desk.placeOfKey(3), "place 2 on page 1");
  const QString first = desk.cellsFromTo(1, Mark, Description), third = desk.cellsFromTo(3, Mark, Description);
  const QString nameOfThird = desk.nameOf(3);
  desk.preview([&nameOfThird](AccessPageWindow& page) {
    click(page.moveKeysButton);
    click(page.keyButtons[0]);
    click(page.keyButtons[1]);
    EXPECT_EQ(page.keyButtons[0]->text(), nameOfThird);
  });
  desk.save();
  desk.openWindow();
  EXPECT_EQ(desk.placeOfKey(1), "place 2 on page 1");
  EXPECT_EQ(desk.placeOfKey(3), "place 1 on page 1");
  EXPECT_EQ(desk.cellsFromTo(1, Mark, Description), first) << "more than its place has changed";
  EXPECT_EQ(desk.cellsFromTo(3, Mark, Description), third) << "more than its place has changed";
}

TEST(KeyTable, NotesInTheHistoryThatKeysWereSaved) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  desk.window->clearPagesAction->trigger();  // a change to all keys
  desk.save();
  EXPECT_TRUE(
      readHistoryLines(desk.session.configurationFolder).join(' ').contains("Modifica  DB PLU Indirect Access"));
}

// The first key has a text in every field. The register has no background colours, and the table no columns for the
// last fields of a key.
TEST(KeyTable, KeepsWhatItDoesNotShow) {
  AccessKeyDesk desk;
  desk.fillFirstKey();
  desk.takeBackgroundsFromRegister();
  desk.readRegisterAndOpen();
  const QByteArray before = desk.storedKey(1);
  click(desk.edit(1).applyButton);
  desk.save();
  EXPECT_EQ(desk.storedKey(1), before);
}

// The first key has a text in every field, but the register says that keys have no background colour. The columns for
// Info A and Info B, between the group and its name, are always empty.
TEST(KeyTable, ShowsAKeyWithoutTheColourThatTheRegisterDoesNotHave) {
  AccessKeyDesk desk;
  desk.fillFirstKey();
  desk.takeBackgroundsFromRegister();
  desk.readRegisterAndOpen();
  KeyCells withoutBackground = desk.filledKey;
  withoutBackground.background = "";
  const QString group = "|1", noInfos = "||", groupsName = "|G";
  EXPECT_EQ(desk.cellsFromTo(1, Type, GroupDescription), rowWith(withoutBackground) + group + noInfos + groupsName);
}

// The first key had a text in every field. In the file, "\xb4" stands for the end of a code. Where the table has a
// column for a text, blanks take its place; Info C and D, which have none, are filled with zeros.
TEST(KeyTable, EmptiesAKeyWithAllThatItDoesNotShowWhenItIsCleared) {
  AccessKeyDesk desk;
  desk.fillFirstKey();
  desk.readRegisterAndOpen();
  desk.window->clearKeysAction->trigger();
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

// The file of the keys in layout 01, which has room for 60 characters of a code. Layout 02 has room for 70.
QByteArray inOlderLayout(QByteArray file) {
  constexpr int layoutAt = 44, shorter = 10, behindTheCode = 62, behindTheKey = 223;
  file.replace(layoutAt, 2, "01");
  for (qsizetype record = keyRecordLength; record < file.size(); record += keyRecordLength)
    file.remove(record + behindTheCode, shorter).insert(record + behindTheKey, shorter, ' ');
  return file;
}

// The older layout has less room for the code of a key.
TEST(KeyTable, OpensAFileOfTheOlderLayout) {
  constexpr int ofSpaghetti = 3;
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const QString before = desk.row(ofSpaghetti);
  writeSealed(desk.session, datafiles::indirectAccess, inOlderLayout(platform::readFile(desk.file("Descr.PIA"))));
  desk.openWindow();
  EXPECT_EQ(desk.row(ofSpaghetti), before);
}

// The file has a line for each key. Key 3 has the name "SPAGHETTI 500 G" and position 2. The file may have more lines
// than keys, and more fields in a line than the table shows.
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
  click(editor.applyButton);
  expectBox(desk.text(words::dataSaved) + "----> " + desk.text(toWorkFolder));
  click(desk.window->saveToFileButton);
  lines[2].replace(";SPAGHETTI 500 G;2;", ";SPAGHETTI 500 G;16;");
  EXPECT_EQ(platform::readLines(desk.penFile()), lines);
}

// If there are changes to a pen drive's keys, the user is asked later whether to write them back to the drive.
TEST(KeyTable, NotesChangesToAPenDrivesKeysWhenTheyAreSaved) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDriveAndOpen();
  desk.window->clearPagesAction->trigger();  // a change to all keys
  EXPECT_FALSE(desk.session.filesChanged);
  desk.save();
  EXPECT_TRUE(desk.session.filesChanged);
}

// Each PLU gets the key with its own number, which is also the short code of the key. The third PLU is the first one of
// department 2, so it gets the first place there.
TEST(KeyTable, PlacesThePlusOfAPenDrive) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDriveAndOpen();
  desk.giveEachPluAKey();
  EXPECT_EQ(desk.row(3), rowWith({.type = ean13 + ' ',
                                  .code = codeOfThirdPlu,
                                  .name = nameOfThirdPlu,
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
  expectBox(desk.text(words::dropChanges), Reply::Yes);
  expectBox(desk.text(restored) + "----> " + desk.text(fromWorkFolder));
  click(desk.window->restoreFromFileButton);
  EXPECT_EQ(desk.row(3), before);
}

TEST(KeyTable, ShowsTheKeysOfAPenDriveWithItsMark) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDriveAndOpen();
  EXPECT_EQ(desk.window->store.count(), desk.keyCount);
  EXPECT_TRUE(desk.window->penDriveIcon->isVisible());
}

TEST(KeyPreview, ShowsThePagesOfAPenDrive) {
  constexpr int ofSpaghetti = 3, lastPlace = 16;  // on the small screen
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDriveAndOpen();
  desk.edit(ofSpaghetti);
  desk.enter(keyField::position, QByteArray::number(lastPlace));
  click(desk.window->editor->applyButton);
  const QString nameOfKey = desk.nameOf(ofSpaghetti);
  desk.preview([&](AccessPageWindow& page) {
    EXPECT_EQ(page.departmentBox->count(), desk.departmentCount) << "the departments whose pages can be shown";
    EXPECT_EQ(page.keyButtons.at(lastPlace - 1)->text().simplified(), nameOfKey);
  });
}

// The format tells how many keys there are and how long their texts can be. It takes the place of the table.
TEST(KeyTable, ShowsTheFormatOfAPenDrive) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDriveAndOpen();
  desk.window->structureAction->trigger();
  EXPECT_EQ(desk.valueInFormat(desk.text(numberOfKeys)), QString::number(desk.keyCount));
}

// If the table cannot open, prepare() returns the reason.
TEST(KeyTable, DoesNotOpenOnAPenDriveWithoutKeys) {
  AccessKeyDesk desk("VELMORA 1800");
  desk.usePenDrive();
  platform::deleteFile(desk.penFile());
  const QString nameOfDatabase = "     (PIA) ";
  EXPECT_EQ(editorInfo(Editor::IndirectAccess).prepare(desk.session).text,
            nameOfDatabase + desk.text(words::fileMissing));
}

// The file on the pen drive has a line for each of the twenty keys. Here, the last line is missing.
TEST(KeyTable, SavesNothingAfterAFailedLoad) {
  const QString pastEndOfFile = "62";
  AccessKeyDesk desk("VELMORA 4200");
  desk.usePenDrive();
  platform::writeLines(desk.penFile(), platform::readLines(desk.penFile()).first(desk.keyCount - 1));
  expectBox("LEGGIPLUINDACCSUFILE :  " + pastEndOfFile);
  desk.openWindow();
  EXPECT_FALSE(desk.window->saveAction->isEnabled());
  EXPECT_FALSE(desk.window->saveToFileButton->isEnabled());
  EXPECT_FALSE(desk.window->replaceKeysAction->isEnabled());
}

// The keys cannot be restored from the file because the second file, which has their format, is missing.
TEST(KeyTable, KeepsUnsavedChangesWhenTheKeysCannotBeRestored) {
  AccessKeyDesk desk("VELMORA 4200");
  desk.usePenDriveAndOpen();
  desk.window->clearPagesAction->trigger();  // a change that is not saved
  const QString before = desk.row(1);
  platform::deleteFile(desk.session.workFolder + "/DbInternalPluLinkStruct.txt");
  expectBox(desk.text(words::dropChanges), Reply::Yes);
  expectBox(formatOfKeysIsMissing);
  click(desk.window->restoreFromFileButton);
  EXPECT_EQ(desk.row(1), before);
  EXPECT_TRUE(desk.window->saveAction->isEnabled());
}

// The format tells how long the texts of a key can be. On a pen drive, it is in a file of its own.
TEST(KeyEditor, ChangesNothingWithoutTheFormatOfTheKeys) {
  AccessKeyDesk desk("VELMORA 4200");
  desk.usePenDriveAndOpen();
  platform::deleteFile(desk.session.workFolder + "/DbInternalPluLinkStruct.txt");
  expectBox(formatOfKeysIsMissing);
  EXPECT_FALSE(desk.edit(1).applyButton->isEnabled());
}

// All keys have lost their places, and that could not be saved. Two commands that would replace the keys ask first.
TEST(KeyTable, KeepsChangesThatTheDiskHasNoRoomFor) {
  const QString diskFull = "61";
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const QString nameOfKey = desk.nameOf(3);
  desk.window->clearPagesAction->trigger();
  {
    const platform::testing::FullDisk untilTheKeysWereSaved;
    expectBox("SCRIVIPLUINDIRECTACCESSSUFILE :  " + diskFull);
    click(desk.window->saveToFileButton);
  }
  for (QAction* const replacesAllKeys : {desk.window->replaceKeysAction, desk.window->clearKeysAction}) {
    expectBox(desk.text(words::changesNotSaved), Reply::No);
    replacesAllKeys->trigger();
  }
  EXPECT_EQ(desk.placeOfKey(3), "place 0 on page 0");
  EXPECT_EQ(desk.nameOf(3), nameOfKey);
}

// In the file, key 3 has place 2 on page 1. The unsaved change takes all keys off their pages. The user first declines
// to close the table and then agrees, which also closes the editor and its list of PLUs.
TEST(KeyTable, AsksBeforeItClosesWithUnsavedChanges) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  desk.window->clearPagesAction->trigger();
  AccessKeyWindow& editor = desk.edit(1);
  click(editor.choosePluButton);
  expectBox(desk.text(words::changesNotSaved), Reply::No);
  desk.window->close();
  EXPECT_TRUE(editor.picker->isVisible());
  expectBox(desk.text(words::changesNotSaved), Reply::Yes);
  desk.window->exitAction->trigger();
  EXPECT_FALSE(desk.window->isVisible());
  EXPECT_FALSE(editor.isVisible());
  EXPECT_FALSE(editor.picker->isVisible());
  desk.openWindow();
  EXPECT_EQ(desk.placeOfKey(3), "place 2 on page 1") << "a change that was given up is there again";
}

// Key 1 has place 1 on page 1, and key 3 has place 2. Only key 2 belongs to department 2, here written as "02".
TEST(KeyTable, ClearsThePlacesOfOneDepartment) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  desk.window->store.cells.setText(1, Department, "");
  desk.window->store.cells.setText(2, Department, "02");
  desk.window->store.cells.setText(3, Department, "1");
  expectInput(desk.text(whichDepartment), "2");
  desk.window->clearDepartmentAction->trigger();
  EXPECT_EQ(desk.placeOfKey(1), "place 1 on page 1");
  EXPECT_EQ(desk.placeOfKey(2), "place 0 on page 0");
  EXPECT_EQ(desk.placeOfKey(3), "place 2 on page 1");
}

// The command clears the places of one department, and asks for its number. There are twelve departments.
TEST(KeyTable, AsksAgainForADepartmentThatDoesNotExistUntilTheUserCancels) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  for (const char* const noDepartment : {"", "0", "-3", "2x", "100"}) {
    expectInput(desk.text(whichDepartment), noDepartment);
    expectBox(desk.text(wholeNumberIn) + "1 - ");
  }
  const QString cancelled;
  expectInput(desk.text(whichDepartment), cancelled);
  desk.window->clearDepartmentAction->trigger();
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
    EXPECT_EQ(desk.cellOf(2, Code), longestCode) << "the second key, as PLUs 2, 3 and 4 have none";
    const QString codeOfPlu23 = "9000000000023";
    EXPECT_EQ(desk.cellOf(desk.keyCount, Code), codeOfPlu23) << "the last of the twenty keys";
  }
}

// All PLUs are of department 1. A page has 15 keys on the large screen, and 16 on the small one. The second PLU is
// deleted and gets no key, so the third one gets the second key and its place, and so on.
TEST(KeyTable, BeginsANewPageWhenThatOfADepartmentIsFull) {
  constexpr int sixteenthKey = 16;
  for (const auto& [model, placeOfSixteenthKey] :
       {std::pair{"VELMORA 4200", "place 1 on page 2"}, {"VELMORA 1800", "place 16 on page 1"}}) {
    AccessKeyDesk desk(model);
    desk.readRegister();
    desk.fillUpTo(desk.keyCount);
    desk.change(2, [](Plu& plu) { plu.deleted = true; });
    desk.change(3, [](Plu& plu) { plu.texts[pluField::department] = "1"; });  // instead of department 2
    desk.openWindow();
    desk.giveEachPluAKey();
    EXPECT_EQ(desk.placeOfKey(sixteenthKey), placeOfSixteenthKey) << model;
  }
}

// The places of keys are on the pages of their departments. The short code of a key is its number.
TEST(KeyTable, GivesAPluWithoutADepartmentAKeyButNoPlace) {
  AccessKeyDesk desk;
  desk.readRegister();
  desk.change(2, [](Plu& plu) { plu.texts[pluField::department].clear(); });
  desk.openWindow();
  desk.giveEachPluAKey();
  const QString noPlace = "0", noDepartment;
  EXPECT_EQ(desk.row(2), rowWith({.type = ean13 + ' ',
                                  .code = codeOfSecondPlu,
                                  .name = nameOfSecondPlu,
                                  .position = noPlace,
                                  .page = noPlace,
                                  .shortCode = "2",
                                  .department = noDepartment}));
}

// The second PLU has a long code, which is in the file Descr.PE1 alone. Without this file, the third PLU gets the
// second key.
TEST(KeyTable, PlacesNoPluWhoseCodeHasGoneWithItsFile) {
  const QString longCode = "matrix-0001";
  AccessKeyDesk desk("VELMORA 4200");
  desk.readRegister();
  desk.change(2, [&](Plu& plu) { plu.key = PluKey::of({longCode, CodeType::DataMatrix}); });
  desk.openWindow();
  desk.giveEachPluAKey();
  EXPECT_EQ(desk.cellOf(2, Code), longCode);
  desk.save();

  platform::deleteFile(desk.file("Descr.PE1"));
  desk.giveEachPluAKey();
  EXPECT_EQ(desk.cellOf(2, Code), codeOfThirdPlu);
}

// The command that gives each PLU a key fails, as Descr.PEX is missing. The message names the command C14_Click,
// because support knows it by that name.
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

// A VELMORA 240 has no touch screen.
TEST(KeyTable, OffersItsCommandsOnAModelWithoutTouchScreenOnlyAbroad) {
  for (const Language language : {Language::Italian, Language::English}) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    Session session("VELMORA 240", language);
    AccessTableWindow window(session, nullptr);
    const bool isAbroad = language != Language::Italian;
    EXPECT_EQ(window.replaceKeysAction->isVisible(), isAbroad);
    EXPECT_EQ(window.clearDepartmentAction->isVisible(), isAbroad);
  }
}

TEST(KeyTable, SaysThatThereAreNoPlusToPlace) {
  AccessKeyDesk desk;
  desk.clearPluOnRegister();
  desk.readRegisterAndOpen();
  expectBox("PLU BCR :" + desk.text(words::databaseIsEmpty));
  desk.giveEachPluAKey();
  EXPECT_TRUE(desk.window->store.isSaved()) << "the keys have changed";
}

// The format tells how long the texts of a key can be. It takes the place of the table of keys until the user closes
// it. A text of length 0 is one that keys do not have, which is shown as "N.A.".
TEST(KeyTable, ShowsTheFormatOfItsKeysInTheirPlace) {
  constexpr int infoB = 13;  // the format number with the length of Info B
  constexpr int longestName = 24;
  AccessKeyDesk desk;
  desk.giveKeysRoomForNamesOf(longestName);
  desk.ecr.setFormatNumberAt(onRegister::accessKeys, infoB, 0);
  desk.readRegisterAndOpen();
  desk.window->structureAction->trigger();
  EXPECT_FALSE(desk.window->restoreAction->isEnabled());
  EXPECT_FALSE(desk.window->saveAction->isEnabled());
  EXPECT_EQ(desk.valueInFormat(desk.text(lengthOfText)), QString::number(longestName));
  EXPECT_EQ(desk.valueInFormat("Info_B"), "N.A.");
  click(desk.window->closeStructureButton);
  EXPECT_TRUE(desk.window->saveAction->isEnabled());
  EXPECT_TRUE(desk.window->grid->isVisible());
}

// A VELMORA 4200 has 15 keys on a page, and here twelve departments. How many merchandise groups there are is not
// known. A blank clears a field. A colour has up to six hexadecimal digits.
TEST(KeyChecks, RefuseWhatTheRegisterCannotHold) {
  AccessKeyDesk desk("VELMORA 4200");
  desk.readRegisterAndOpen();
  desk.session.limits.sizes.merchandiseGroupCount = 0;
  using namespace keyField;
  const struct {
    keyField::Index field;
    QString typed;
    Text fault{};  // none: the text is taken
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
  const Format format = formatFromFile(desk.session, accessKeys);
  for (const auto& [field, typed, fault] : cases) {
    const std::string what = "field " + std::to_string(field) + ": " + typed.toStdString();
    std::vector<Entry> entries(accessKeys.fields.size());
    entries[std::size_t(field)].newValue = typed;
    EXPECT_EQ(findFaults({desk.session, accessKeys, format}, entries), fault.number != 0) << what;
    const QString reason = fault.number == 0 ? QString() : desk.text(fault);
    EXPECT_TRUE(entries[std::size_t(field)].fault.startsWith(reason)) << what;
  }
}

TEST(KeyEditor, MarksAPositionThatItsPageDoesNotHave) {
  using keyField::position;
  constexpr int placesOnAPage = 15;
  AccessKeyDesk desk("VELMORA 4200");
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(3);
  desk.enter(position, QByteArray::number(placesOnAPage + 1));
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  EXPECT_EQ(platform::background(editor.input(position)), QColor(Qt::red));
  EXPECT_EQ(editor.input(position).toolTip(), "Max.  " + QString::number(placesOnAPage));
  EXPECT_TRUE(desk.window->store.isSaved()) << "the key has changed";
  EXPECT_TRUE(editor.isVisible());
}

void expectStoredAsTypedOrMarked(AccessKeyDesk& desk, keyField::Index field, const QString& typed) {
  const PatientUser closesEveryBox;
  desk.openWindow();
  QLineEdit& box = desk.edit(3).input(field);
  if (!box.isEnabled())
    return;
  box.selectAll();
  box.insert(typed);
  click(desk.window->editor->applyButton);
  if (desk.window->editor->isVisible()) {
    EXPECT_EQ(platform::background(box), QColor(Qt::red));
    EXPECT_EQ(box.text(), typed);
    return;
  }
  click(desk.window->saveToFileButton);
  desk.openWindow();
  EXPECT_EQ(desk.cellOf(3, accessKeys.fields[field].column), typed);
}

// The texts are too long, have foreign letters, semicolons or points, or begin with blanks. Each of them must arrive in
// the file unchanged or be marked red.
TEST(KeyEditor, StoresWhatIsTypedAsItIsOrMarksIt) {
  for (const bool onPenDrive : {false, true}) {
    AccessKeyDesk desk("VELMORA 4200");
    onPenDrive ? desk.usePenDrive() : desk.readRegister();
    for (const QString& typed : awkwardTexts) {
      for (const keyField::Index field :
           {keyField::description, keyField::position, keyField::page, keyField::shortCode, keyField::groupDescription,
            keyField::background, keyField::textColour}) {
        SCOPED_TRACE((onPenDrive ? "pen drive, field " : "configuration, field ") + std::to_string(field) + ": " +
                     typed.toStdString());
        expectStoredAsTypedOrMarked(desk, field, typed);
      }
    }
  }
}

// Key 1 has the first place on the first page of department 1, and key 3 the second one. Of two keys with the same
// place, the register shows only one.
TEST(KeyEditor, AsksBeforeAKeyHidesAnother) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(3);
  desk.enter(keyField::position, "1");
  const QString firstKey = "1 " + desk.nameOf(1);
  expectBox(desk.text(placeIsTaken) + firstKey, Reply::No);
  click(editor.applyButton);
  EXPECT_TRUE(editor.isVisible());
  EXPECT_EQ(desk.placeOfKey(3), "place 2 on page 1");

  expectBox(desk.text(placeIsTaken) + firstKey, Reply::Yes);
  click(editor.applyButton);
  EXPECT_FALSE(editor.isVisible());
  EXPECT_EQ(desk.placeOfKey(3), "place 1 on page 1");
}

// Keys 1 and 3 have the same place. The user applies key 1 without a change, and is asked nothing.
TEST(KeyEditor, HidesNoKeyByStayingWhereItIs) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  ASSERT_EQ(desk.placeOfKey(1), "place 1 on page 1");
  desk.window->store.setText(3, keyField::position, "1");
  ASSERT_EQ(desk.placeOfKey(3), "place 1 on page 1");
  AccessKeyWindow& editor = desk.edit(1);
  click(editor.applyButton);
  EXPECT_FALSE(editor.isVisible());
}

TEST(KeyEditor, GetsWhatIsTypedOnACellOfTheTable) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  ASSERT_TRUE(QTest::qWaitForWindowActive(desk.window.get()));
  desk.window->grid->setCurrentCell(3, Background);
  QTest::keyClick(desk.window->windowHandle(), Qt::Key_5);
  AccessKeyWindow& editor = *desk.window->editor;
  EXPECT_TRUE(editor.isVisible());
  EXPECT_EQ(editor.input(keyField::background).text(), "5");
  EXPECT_EQ(editor.input(keyField::description).text(), "");
}

// For example a scanned code. The buttons of the editor tell what a key does.
TEST(KeyEditor, TellsHowAKeyGetsWhatIsNotTyped) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  ASSERT_TRUE(QTest::qWaitForWindowActive(desk.window.get()));
  for (const KeyColumn column : {Type, Code, Department}) {
    desk.window->grid->setCurrentCell(3, column);
    expectBox(desk.text(words::chooseByButton));
    QTest::keyClick(desk.window->windowHandle(), Qt::Key_8);
    desk.window->editor->dismiss();
  }
}

// The user clicks on the first name and types the list at once. He takes back what he has mistyped.
TEST(KeyEditor, LeadsFromKeyToKeyWhileAListIsTyped) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  ASSERT_TRUE(QTest::qWaitForWindowActive(desk.window.get()));
  const platform::Grid& grid = *desk.window->grid;
  platform::testing::sendClick(*grid.viewport(), grid.visualRect(grid.model()->index(0, Description)).center());
  for (const auto& [name, key] : {std::pair("Pane", Qt::Key_Return), {"Dolci", Qt::Key_Down}, {"Olio", Qt::Key_Up}}) {
    platform::testing::sendText("Pna");
    platform::testing::sendKey(Qt::Key_Escape);
    platform::testing::sendText(name);
    platform::testing::sendKey(key);
  }
  EXPECT_TRUE(platform::testing::waitFor([&] { return desk.nameOf(3) == "Olio"; }));
  EXPECT_EQ(desk.nameOf(1), "Pane");
  EXPECT_EQ(desk.nameOf(2), "Dolci");
  EXPECT_EQ(grid.currentRow(), 2);
  EXPECT_FALSE(desk.window->editor->isVisible());
}

// While the program stands still, the user types on a cell, takes that back, and closes the editor and the table.
TEST(KeyEditor, ClosesTogetherWithItsTable) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  ASSERT_TRUE(QTest::qWaitForWindowActive(desk.window.get()));
  const QPointer<AccessTableWindow> window = desk.window.release();
  QObject::connect(window, &AccessTableWindow::closed, window, &QObject::deleteLater);
  window->grid->setCurrentCell(3, Description);
  platform::testing::sendText("P");
  platform::testing::sendKey(Qt::Key_Escape);
  platform::testing::sendKey(Qt::Key_Escape);
  platform::testing::sendCloseRequest(*window);
  EXPECT_TRUE(platform::testing::waitFor([&window] { return window.isNull(); }));
}

TEST(KeyEditor, AsksBeforeItShowsAnotherKeyInsteadOfAChangedOne) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(1);
  desk.enter(keyField::description, "Perso");
  expectBox(desk.text(words::changesNotSaved), Reply::No);
  desk.edit(3);
  EXPECT_EQ(editor.input(keyField::description).text(), "Perso");
  EXPECT_EQ(desk.window->grid->currentRow(), 1) << "marked is another key than edited";

  expectBox(desk.text(words::changesNotSaved), Reply::Yes);
  desk.edit(3);
  EXPECT_EQ(editor.input(keyField::description).text(), "");
  EXPECT_EQ(desk.window->grid->currentRow(), 3) << "marked is another key than edited";
  EXPECT_EQ(editor.headingLabel->text(), "PLU Indirect Access 3");

  desk.enter(keyField::description, "Perso");
  expectBox(desk.text(words::dropChanges), Reply::Yes);
  desk.preview([](AccessPageWindow&) {});
  EXPECT_EQ(editor.input(keyField::description).text(), "");
}

// Key 1 is for a department, which has no code.
TEST(KeyEditor, OffersTheCodeOfAPluOnlyAfterReadAgain) {
  constexpr int ofDepartment = 1, ofPlu = 3;
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(ofDepartment);
  EXPECT_FALSE(editor.input(keyField::code).isVisible());
  desk.edit(ofPlu);
  EXPECT_FALSE(editor.input(keyField::code).isEnabled());
  editor.restoreAction->trigger();
  EXPECT_TRUE(editor.input(keyField::code).isEnabled());
}

TEST(KeyEditor, OpensTheListOfPlusForAClickOnTheCode) {
  constexpr int ofPlu = 3;
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(ofPlu);
  editor.restoreAction->trigger();  // enables the box of the code
  QTest::mouseClick(&editor.input(keyField::code), Qt::LeftButton);
  EXPECT_TRUE(editor.picker->isVisible());
  EXPECT_FALSE(editor.isEnabled()) << "it can be changed while the user picks a PLU";
}

TEST(KeyEditor, RemovesThePluOfAKeyWhenNoneIsPicked) {
  constexpr int ofSpaghetti = 3;
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const QString nameToShortCode = desk.cellsFromTo(ofSpaghetti, Description, ShortCode);
  const AccessKeyWindow& editor = desk.edit(ofSpaghetti);
  pickNoPlu(editor);
  click(editor.applyButton);
  const QString noTypeAndCode = "0| ", noDepartment = "0";
  EXPECT_EQ(desk.cellsFromTo(ofSpaghetti, Type, Code), noTypeAndCode);
  EXPECT_EQ(desk.cellOf(ofSpaghetti, Department), noDepartment);
  EXPECT_EQ(desk.cellsFromTo(ofSpaghetti, Description, ShortCode), nameToShortCode) << "more than the PLU has gone";
}

TEST(KeyEditor, ClearsANumberForABlank) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const AccessKeyWindow& editor = desk.edit(3);
  desk.enter(keyField::shortCode, " ");
  click(editor.applyButton);
  EXPECT_EQ(desk.cellOf(3, ShortCode), "0");
}

// A key that was applied in the editor is marked as changed, even if nothing was typed.
TEST(KeyTable, HasRoomForTheMarkOfAChangedKey) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  click(desk.edit(3).applyButton);
  EXPECT_EQ(desk.cellOf(3, Mark), "  Mod.");
  const QAbstractItemView& view = *desk.window->grid;
  EXPECT_GE(desk.window->grid->columnWidth(Mark), view.sizeHintForColumn(Mark)) << "the mark is cut off";
}

// The name of a cleared key is its number.
TEST(KeyEditor, ClearsAKeyButForItsColours) {
  const QString background = "1565C0", textColour = "FFCC80";
  AccessKeyDesk desk;
  desk.ecr.setRecord(onRegister::accessKeys, noType, 2,
                     {"0", "", "BEVANDE", "1", "1", background, textColour, "2", "2", "2"});
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(2);
  click(editor.clearButton);
  click(editor.applyButton);
  const QString keyNumber = "2";
  EXPECT_EQ(desk.row(2),
            rowWith({.type = noPlu, .name = keyNumber, .background = background, .textColour = textColour}));
}

// The register refused to report the key, so its place is unknown. A place of 0 would take the key off its page.
TEST(KeyEditor, LeavesTheUnknownPlaceOfAKeyAloneThatGetsAName) {
  constexpr int refusedKey = 5;
  AccessKeyDesk desk;
  desk.ecr.inject({.command = readingOf(accessKeys, refusedKey), .times = 2});  // it is asked twice
  Report report;
  ASSERT_EQ(downloadFromRegister(desk.session, allGroups(), report), RecordsMissing);
  desk.session.link().close();
  desk.openWindow();
  AccessKeyWindow& editor = desk.edit(refusedKey);
  desk.enter(keyField::description, "Nuovo");
  click(editor.applyButton);
  EXPECT_FALSE(editor.isVisible()) << "nothing is wrong";
  desk.save();
  for (const keyField::Index field : {keyField::position, keyField::page}) {
    const Location location = accessKeys.fields[field].location;
    EXPECT_EQ(desk.storedKey(refusedKey).mid(location.offset, location.width).trimmed(), "");
  }
}

// While the editor shows key 1, a command of the table takes all keys off their pages.
TEST(KeyEditor, DoesNotBringBackAPlaceThatTheTableHasCleared) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const QString nameOfKey = desk.nameOf(1);
  AccessKeyWindow& editor = desk.edit(1);
  desk.window->clearPagesAction->trigger();
  click(editor.applyButton);
  EXPECT_EQ(desk.placeOfKey(1), "place 0 on page 0");
  EXPECT_EQ(desk.nameOf(1), nameOfKey) << "the rest of the key has changed";
}

TEST(KeyEditor, AsksBeforeItClearsWhatWasTyped) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(3);
  desk.enter(keyField::description, "Perso");
  for (const Reply reply : {Reply::No, Reply::Yes}) {
    expectBox(desk.text(words::changesNotSaved), reply);
    click(editor.clearButton);
    EXPECT_EQ(editor.input(keyField::description).text(), reply == Reply::No ? "Perso" : "");
  }
  click(editor.clearButton);  // there is nothing more to lose
}

// The user clears the key, picks a PLU for it, and then picks none.
TEST(KeyEditor, GivesAKeyTheNameOfItsPluAndRemovesItWithThePlu) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const AccessKeyWindow& editor = desk.edit(3);
  click(editor.clearButton);
  const QLineEdit& name = editor.input(keyField::description);
  pickPlu(editor, 1);
  EXPECT_EQ(editor.focusWidget(), &editor.input(keyField::description)) << "another name is typed elsewhere";
  EXPECT_EQ(name.text(), nameOfFirstPlu);
  pickNoPlu(editor);
  EXPECT_EQ(name.text(), "");
}

// The cleared key gets the name of the PLU that is picked for it, unless the user has typed another name.
TEST(KeyEditor, KeepsATypedNameWhenThePluOfTheKeyChanges) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const AccessKeyWindow& editor = desk.edit(3);
  click(editor.clearButton);
  const QLineEdit& name = editor.input(keyField::description);
  pickPlu(editor, 1);
  desk.enter(keyField::description, "Mio");
  pickNoPlu(editor);
  EXPECT_EQ(name.text(), "Mio");
  pickPlu(editor, 1);
  EXPECT_EQ(name.text(), "Mio");
}

// On the pages of department 2, key 2 has the first place.
TEST(KeyEditor, FindsAPlaceOnlyForAKeyWithADepartment) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(3);
  click(editor.chooseDepartmentButton);
  for (const char* const noDepartment : {"0", "gelb"}) {
    desk.enter(keyField::department, noDepartment);
    expectBox(desk.text(lacksDepartment));
    click(editor.findPlaceButton);
    EXPECT_EQ(editor.input(keyField::position).text(), "") << "department " << noDepartment;
  }
  desk.enter(keyField::department, "2");
  click(editor.findPlaceButton);
  EXPECT_EQ(editor.input(keyField::position).text(), "2");
}

TEST(KeyEditor, KeepsATypedDepartmentWhenItsButtonIsClickedAgain) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  AccessKeyWindow& editor = desk.edit(3);
  click(editor.chooseDepartmentButton);
  desk.enter(keyField::department, "2");
  click(editor.chooseDepartmentButton);
  EXPECT_EQ(editor.input(keyField::department).text(), "2");
}

// The first 8 characters of "PASSATA 700 G" end with a blank, which is not kept. The third PLU is "ARANCIATA 1,5 L".
TEST(KeyEditor, GivesAKeyAsMuchOfItsPlusNameAsFits) {
  AccessKeyDesk desk;
  desk.giveKeysRoomForNamesOf(8);
  desk.readRegisterAndOpen();
  desk.giveEachPluAKey();
  EXPECT_EQ(desk.nameOf(2), "PASSATA");
  const AccessKeyWindow& editor = desk.edit(2);
  pickPlu(editor, 3);
  EXPECT_EQ(editor.input(keyField::description).text(), "ARANCIAT");
  pickPlu(editor, 2);
  EXPECT_EQ(editor.input(keyField::description).text(), "PASSATA");
}

// The key has room for a name of 8 characters. The user adds " 2" to what fits of "ARANCIATA 1,5 L", the name of the
// third PLU. Then he picks the second PLU, "PASSATA 700 G".
TEST(KeyEditor, DropsWhatWasAddedToThePlusNameWhenTheKeyGetsAnotherPlu) {
  AccessKeyDesk desk;
  desk.giveKeysRoomForNamesOf(8);
  desk.readRegisterAndOpen();
  const AccessKeyWindow& editor = desk.edit(2);
  QLineEdit& name = editor.input(keyField::description);
  pickPlu(editor, 3);
  QTest::keyClick(&name, Qt::Key_End);
  QTest::keyClicks(&name, " 2");
  ASSERT_EQ(name.text(), "ARANCIAT 2");
  pickPlu(editor, 2);
  EXPECT_EQ(name.text(), "PASSATA");
}

// Fifteen keys of the department fill its first page, unless the model has 16 keys on a page. Each department has pages
// of its own, so a key without a department takes no place there.
TEST(KeyPlaces, TheFirstFreeOneIsTheDepartmentsOwn) {
  constexpr int department = 4, lastPage = 255;
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  KeyStore& store = desk.window->store;
  const auto put = [&store](int key, const QString& ofDepartment, int page, int position) {
    store.setText(key, keyField::department, ofDepartment);
    store.setText(key, keyField::page, QString::number(page));
    store.setText(key, keyField::position, QString::number(position));
  };
  for (int key = 1; key <= 15; ++key)
    put(key, QString::number(department), 1, key);
  const QString noDepartment;
  put(16, noDepartment, 2, 1);
  put(17, QString::number(department), lastPage, 15);  // far behind the first free place
  const auto freePlaceFor = [&store](int key, int keysPerPage) {
    const KeyPlace place = firstFreePlace(store, department, key, keysPerPage).value();
    return std::pair(place.page, place.position);
  };
  constexpr int unplaced = 20, last = 15;
  EXPECT_EQ(freePlaceFor(unplaced, 15), std::pair(2, 1)) << "only a key without a department is there";
  EXPECT_EQ(freePlaceFor(last, 15), std::pair(1, 15)) << "a key is not in its own way";
  EXPECT_EQ(freePlaceFor(unplaced, 16), std::pair(1, 16));
}

// A click picks a key up, and the next one puts it down. Of the 15 places on the page, key 3 has the second one.
TEST(KeyPreview, MovesKeysOnTheirPage) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const QString nameOfKey = desk.nameOf(3);
  desk.preview([&nameOfKey](AccessPageWindow& page) {
    ASSERT_EQ(page.keyButtons.size(), 15u);
    QPushButton *const second = page.keyButtons[1], *const last = page.keyButtons[14];
    EXPECT_EQ(second->text(), nameOfKey);
    click(page.moveKeysButton);
    click(second);
    click(last);
    EXPECT_EQ(second->text(), " ");
  });
  EXPECT_EQ(desk.placeOfKey(3), "place 15 on page 1");
  EXPECT_FALSE(desk.window->store.isSaved());
}

// A click picks a key up, and the next one puts it down. Key 3 has the second place on the page.
TEST(KeyPreview, MovesNothingAfterTheEndOfMoving) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  desk.preview([](AccessPageWindow& page) {
    QPushButton *const second = page.keyButtons[1], *const sixth = page.keyButtons[5];
    click(page.moveKeysButton);
    click(second);
    click(page.endMovingButton);
    click(sixth);
  });
  EXPECT_EQ(desk.placeOfKey(3), "place 2 on page 1");
}

// A click picks a key up, and the next one puts it down. The first place is empty, because key 1 has place 16 on a page
// of 15. Key 3 has the second place.
TEST(KeyPreview, PicksNothingUpFromAnEmptyPlace) {
  AccessKeyDesk desk;
  const char* const notOnThePage = "16";
  desk.ecr.setRecord(onRegister::accessKeys, noType, 1, {"0", "", "Fuori", notOnThePage});
  desk.readRegisterAndOpen();
  desk.preview([&desk](AccessPageWindow& page) {
    click(page.moveKeysButton);
    expectBox(desk.text(words::noKeyThere));
    click(page.keyButtons[0]);
    click(page.keyButtons[1]);
  });
  EXPECT_EQ(desk.placeOfKey(3), "place 2 on page 1") << "the second click has put something down";
}

// Key 2 has the first place of department 2. The user types the department and begins to move its keys at once.
TEST(KeyPreview, ShowsThePageOfADepartmentThatIsTyped) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  const QString nameOfKey = desk.nameOf(2);
  desk.preview([&nameOfKey](AccessPageWindow& page) {
    ASSERT_TRUE(QTest::qWaitForWindowActive(&page));
    platform::testing::sendClick(*page.departmentBox->lineEdit(), {5, 5});
    platform::testing::sendText("2");
    platform::testing::sendClick(*page.moveKeysButton, {5, 5});
    EXPECT_TRUE(platform::testing::waitFor([&page] { return page.endMovingButton->isEnabled(); }));
    EXPECT_EQ(page.keyButtons[0]->text(), nameOfKey);
  });
}

TEST(KeyPreview, RefusesAPageThatIsNoNumber) {
  AccessKeyDesk desk;
  desk.readRegisterAndOpen();
  desk.preview([&desk](AccessPageWindow& page) {
    expectBox(desk.text(words::noSuchNumber));
    choose(page.pageBox, "O");  // a letter
    expectBox(desk.text(words::noSuchNumber));
    click(page.showPageButton);
    expectBox(desk.text(words::noSuchNumber));
    click(page.moveKeysButton);
    EXPECT_FALSE(page.endMovingButton->isEnabled()) << "no key can be moved";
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
      desk.ecr.setRecord(onRegister::accessKeys, noType, 1, {"0", "", longName});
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
    desk.window->structureAction->trigger();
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
    click(editor.applyButton);
    savePicture(editor, "access-key", common::languageCode(language));
  }
}

TEST(KeyWindows, HaveHelpInEveryLanguage) {
  for (const Language language : common::languages) {
    AccessKeyDesk desk(modelFor(language, "VELMORA 4200"), language);
    desk.readRegisterAndOpen();
    for (const auto& [help, what] :
         {std::pair(desk.edit(3).helpAction, "editor"), {desk.window->helpAction, "table"}}) {
      SCOPED_TRACE(common::languageCode(language).toStdString() + ", help of the " + what);
      const Visit<HelpWindow> visit(
          [](HelpWindow& page) { EXPECT_GT(page.lineList->count(), 10) << "too little help"; });
      help->trigger();
    }
  }
}

}  // namespace

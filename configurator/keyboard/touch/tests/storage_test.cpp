#include "configurator/keyboard/touch/storage.h"

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/databases/editor/recordsource.h"
#include "configurator/databases/keys/keytransfers.h"
#include "configurator/import/databasecopy.h"
#include "configurator/keyboard/touch/departmentkeys.h"
#include "configurator/keyboard/touch/tests/touchdesk.h"
#include "configurator/workspace/table.h"
#include "platform/errors.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using namespace configurator::touch;

constexpr auto printerSwitchFunction = "AF_PrinterOnOffBtn";
constexpr auto readSecondKey = "$4413!0 !2";  // a command
constexpr auto textSettings = "UDMQDescriptorsPresetFile.csv", numberSettings = "UDMQNumbersPresetFile.csv";

// Type, code, text, position, page, background, text colour, short code, department, group and its text. The size of
// the key follows.
constexpr auto discountKey = "8;AF_ScontoBtn;Sconto;1;3;FF0000;0000FF;9;255;4;Gruppo;";

QByteArray padded(std::initializer_list<std::pair<QByteArray, int>> fields) {
  QByteArray bytes;
  for (const auto& [text, width] : fields)
    bytes += text.leftJustified(width);
  return bytes;
}

// The same key, but wide and with the given size and font, as Descr.TAS has it.
QByteArray storedWideDiscountKey(const QByteArray& size, const QByteArray& font) {
  return padded({{"8 AF_ScontoBtn\xb4", 62},
                 {"Sconto", 36},
                 {"1", 6},
                 {"3", 5},
                 {"FF0000", 12},
                 {"0000FF", 12},
                 {"9", 5},
                 {"255", 4},
                 {"4", 3},
                 {"Gruppo", 38},
                 {size, 4},
                 {font, 10},
                 {QByteArray(43, 0), 43}});
}

// Registers have fonts from release R1.1.0 on. A register that reports no release counts as older. The 1800I has no
// fonts, whatever its release.
TEST(TouchFile, OffersFontsFromTheReleaseThatHasThem) {
  for (const auto& [model, release, offersFonts] : {std::tuple{"VELMORA 4200", "R1.1.0", true},
                                                    {"VELMORA 4200", "R1.0.9", false},
                                                    {"VELMORA 1800", "", false},
                                                    {"VELMORA 1800", "R2.0.0", true},
                                                    {"VELMORA 1800I", "R2.0.0", false}}) {
    TouchDesk desk(model, QByteArray(model).endsWith('I') ? Language::English : Language::Italian);
    desk.session.registerFacts.extendedFirmwareVersion = release;
    desk.copyRegisterTo(TouchDesk::Files);
    EXPECT_EQ(keyboardStorage(desk.session)->read().hasFonts, offersFonts) << model << ' ' << release;
  }
}

// A key's size is a number from 0 to 3: 1 for a wide key, 3 for a large one. From release R1.1.0 on, 4 is added to it
// for the second font, and 8 for the third. The file has the font once more, in a field of its own behind the size.
// Here a large key becomes a wide one.
TEST(TouchFile, HoldsTheFontWithinTheSizeFromTheReleaseThatHasFonts) {
  constexpr int slot = 2;
  constexpr auto wide = "1", thirdFont = "2";
  const struct {
    const char* model;
    const char* release;
    const char* largeInThirdFont;
    const char* wideInThirdFont;
  } cases[] = {{"VELMORA 4200", "R1.1.0", "11", "9"},
               {"VELMORA 4200", "R1.0.9", "3", "1"},
               {"VELMORA 1800", "", "3", "1"},
               {"VELMORA 1800", "R2.0.0", "11", "9"},
               {"VELMORA 1800I", "R2.0.0", "11", "9"}};
  for (const auto& one : cases) {
    SCOPED_TRACE(QString("%1 %2").arg(one.model, one.release).toStdString());
    TouchDesk desk(one.model, QByteArray(one.model).endsWith('I') ? Language::English : Language::Italian);
    desk.session.registerFacts.extendedFirmwareVersion = one.release;
    constexpr auto fontAndReserve = ";2;A;B;C";  // a save empties the reserve
    desk.setKey(slot, discountKey + QString(one.largeInThirdFont) + fontAndReserve);
    desk.copyRegisterTo(TouchDesk::Files);

    Keyboard keyboard = keyboardStorage(desk.session)->read();
    Key key = keyboard.key(slot);
    key.sizeCode = wide;
    key.font = thirdFont;
    keyboard.setKey(slot, key);
    keyboardStorage(desk.session)->save(keyboard);
    EXPECT_EQ(desk.stored().mid(touchKeys.recordOffset(slot), keyRecordLength),
              storedWideDiscountKey(one.wideInThirdFont, thirdFont));
  }
}

// The file has a field of 38 characters for the function of each additional key, padded with blanks. That of the
// seventh key begins at byte 480.
TEST(TouchFile, HoldsTheFunctionsOfTheAdditionalKeys) {
  constexpr int seventhKey = 6;  // from 0
  constexpr qsizetype functionOfSeventhKey = 480, width = 38;
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::Files);
  Keyboard keyboard = keyboardStorage(desk.session)->read();
  keyboard.setAdditionalFunction(seventhKey, "AF_HomeBtn");
  keyboardStorage(desk.session)->save(keyboard);
  EXPECT_EQ(desk.stored().mid(functionOfSeventhKey, width), padded({{"AF_HomeBtn", width}}));
}

// Storico.txt is the history of a configuration.
TEST(TouchFile, IsNamedInTheHistoryWhenItIsSaved) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::Files);
  Keyboard keyboard = keyboardStorage(desk.session)->read();
  constexpr int anyAdditionalKey = 6;
  keyboard.setAdditionalFunction(anyAdditionalKey, "AF_HomeBtn");
  keyboardStorage(desk.session)->save(keyboard);
  EXPECT_TRUE(desk.lines("Storico.txt").last().contains(desk.text(words::edit) + "DB " + desk.text(words::keyboard)));
}

// Downloads the keyboard, changes it in the configuration and sends it back.
void downloadChangeAndUpload(TouchDesk& desk, const std::function<void(Keyboard&)>& change) {
  desk.copyRegisterTo(TouchDesk::Files);
  Keyboard keyboard = keyboardStorage(desk.session)->read();
  change(keyboard);
  keyboardStorage(desk.session)->save(keyboard);
  Report report;
  ASSERT_EQ(touchKeysMover.upload(desk.session, report).kind, Outcome::Kind::Done);
}
Keyboard keyboardOnRegister(TouchDesk& desk) {
  desk.copyRegisterTo(TouchDesk::Files);
  return keyboardStorage(desk.session)->read();
}

// A register keeps its value where a field is sent empty, so a removed key must be sent as something. A new register
// has keys in its first 18 slots, so the slot of the removed key is the first free one.
TEST(TouchKeyUpload, RemovesAKeyFromTheRegister) {
  constexpr int slot = 2;
  TouchDesk desk;
  downloadChangeAndUpload(desk, [](Keyboard& keyboard) { keyboard.clearSlot(slot); });
  EXPECT_EQ(keyboardOnRegister(desk).firstFreeSlot(), slot);
}

// The first additional key of a new register has a function.
TEST(TouchKeyUpload, RemovesTheFunctionOfAnAdditionalKeyFromTheRegister) {
  constexpr int firstAdditionalKey = 0;
  TouchDesk desk;
  downloadChangeAndUpload(desk, [](Keyboard& keyboard) { keyboard.setAdditionalFunction(firstAdditionalKey, ""); });
  EXPECT_EQ(keyboardOnRegister(desk).additionalFunctions[firstAdditionalKey], "");
}

// A key's group belongs to its function. With another function, the key leaves the group.
TEST(TouchKeyUpload, TakesAKeyOnTheRegisterOutOfItsGroup) {
  constexpr int slot = 3;
  const QString inGroup4 = "4;Gruppo", inNoGroup = "0;";  // the group's number and name
  const QString key = "8;%1;Sconto;1;3;FF0000;0000FF;9;255;%2;0", discount = "AF_ScontoBtn", home = "AF_HomeBtn";
  TouchDesk desk;
  desk.setKey(slot, key.arg(discount, inGroup4));
  downloadChangeAndUpload(desk, [&home](Keyboard& keyboard) {
    Key withOtherFunction = keyboard.key(slot);
    withOtherFunction.code = home;
    keyboard.setKey(slot, withOtherFunction);
  });
  EXPECT_EQ(desk.keyOnRegister(slot), key.arg(home, inNoGroup));
}

void readAndSaveAsTheEditorDoes(TouchDesk& desk) {
  keyboardStorage(desk.session)->save(keyboardStorage(desk.session)->read());
}

// The register refuses to report its second key, so the configuration has nothing in the place of that key, and an
// upload must not send it. A release with fonts takes the size of a key in another form, so both kinds are tried.
TEST(TouchFile, LeavesOnTheRegisterAKeyThatItRefusedToReport) {
  constexpr int secondKey = 2;
  constexpr auto largeSize = "3";
  constexpr auto lastWithoutFonts = "R1.0.9", firstWithFonts = "R1.1.0";
  for (const char* release : {lastWithoutFonts, firstWithFonts}) {
    TouchDesk desk;
    desk.session.registerFacts.firmwareRelease = desk.session.registerFacts.extendedFirmwareVersion = release;
    const QString key = discountKey + QString(largeSize);
    desk.setKey(secondKey, key);
    desk.ecr.inject({Fault::Kind::Refuse, readSecondKey});
    Report report;
    touchKeysMover.download(desk.session, report);
    readAndSaveAsTheEditorDoes(desk);
    ASSERT_EQ(touchKeysMover.upload(desk.session, report).kind, Outcome::Kind::Done);
    EXPECT_EQ(desk.keyOnRegister(secondKey), key) << release;
  }
}

// Reads the keyboard and saves it as it is. Returns what is stored then, without the times and the checksum that change
// with every save.
QByteArray contentAfterSavingAgain(TouchDesk& desk) {
  readAndSaveAsTheEditorDoes(desk);
  if (desk.session.isOnPenDrive())
    return desk.stored() + platform::readFile(desk.path(textSettings));
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
  constexpr Location savedAt{38, 6}, stampAndChecksum{189, 12};  // in the file's header
  return desk.stored().remove(stampAndChecksum.offset, stampAndChecksum.width).remove(savedAt.offset, savedAt.width);
}

// The first save may complete what the register has left out, such as the last digits of a colour.
TEST(TouchStorage, ChangesNothingAfterTheFirstSave) {
  constexpr int freeSlot = 20;
  constexpr auto keyWhoseColoursLackDigits = "8;AF_DivRomanaBtn;Romana;1;3;FF;F;40;255;0;;5";
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    SCOPED_TRACE(storageName(storage));
    TouchDesk desk;
    desk.setKey(freeSlot, keyWhoseColoursLackDigits);
    desk.copyRegisterTo(storage);
    const QByteArray afterFirstSave = contentAfterSavingAgain(desk);
    EXPECT_EQ(contentAfterSavingAgain(desk), afterFirstSave) << "the second save";
    EXPECT_EQ(contentAfterSavingAgain(desk), afterFirstSave) << "the third save";
  }
}

// The user renames department 3 in the workspace, and gives department 4 another price. The key of department 3 gets
// the new name. The key of department 4 keeps the text that it had.
TEST(TouchStorage, GetsTheNewNameOfADepartment) {
  constexpr int keyOfDepartment3 = 19, keyOfDepartment4 = 20;
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    SCOPED_TRACE(storageName(storage));
    TouchDesk desk;
    desk.setDepartmentKey(keyOfDepartment3, 3, "LATTE");
    desk.setDepartmentKey(keyOfDepartment4, 4, "VINO SFUSO");
    desk.copyRegisterTo(storage);
    Table table(desk.session, workspaceTabs().front());
    table.readFromFile();
    for (const auto& [department, column, text] : {std::tuple{3, Field::FirstColumn, "FORNO"}, {4, 3, "1,50"}}) {
      table.cells.setText(department, column, text);
      table.cells.setText(department, RowToEdit::MarkColumn, RowToEdit::ChangedMark);
    }
    table.saveChangesToFile();
    const Keyboard keyboard = keyboardStorage(desk.session)->read();
    EXPECT_EQ(keyboard.key(keyOfDepartment3).text, "FORNO");
    EXPECT_EQ(keyboard.key(keyOfDepartment4).text, "VINO SFUSO");
  }
}

// The line of a key may end before the key's text if another program has written it.
TEST(TouchPenDrive, GetsANewNameIntoAShortLine) {
  constexpr int keyIndex = 18;
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  QStringList keys = desk.lines("DBKeybDesc.csv");
  keys[keyIndex] = "10;3";
  platform::writeLines(desk.keyFile(), keys);
  renameDepartmentKeys(desk.session, {"", "", "FORNO"});
  EXPECT_EQ(desk.lines("DBKeybDesc.csv")[keyIndex], "10;3;FORNO");
}

// Department 3 is replaced by that of another configuration, and its key must not sell it under the former name.
TEST(TouchFile, GetsTheNamesOfCopiedDepartments) {
  constexpr int keyOfDepartment3 = 19;
  TouchDesk desk;
  setRecordOnRegister(desk.ecr, departments, 3, {"FORNO"});
  desk.copyRegisterTo(TouchDesk::Files);
  const QString source = configurationFolder("SOURCE");
  QDir().mkpath(source);
  for (const QString& name : platform::fileNamesIn(desk.session.configurationFolder))
    platform::copyFile(desk.file(name), source + '/' + name);
  setRecordOnRegister(desk.ecr, departments, 3, {"LATTE"});
  desk.setDepartmentKey(keyOfDepartment3, 3, "LATTE");
  desk.copyRegisterTo(TouchDesk::Files);
  DatabaseCopy copy(desk.session, "SOURCE", [](const QStringList&) {});
  copy.prepare({&departmentsOption});
  copy.run();
  EXPECT_EQ(keyboardStorage(desk.session)->read().key(keyOfDepartment3).text, "FORNO");
}

void saveWithAdditionalFunction(TouchDesk& desk, const char* function) {
  constexpr int lastKey = 10;
  Keyboard keyboard = keyboardStorage(desk.session)->read();
  keyboard.setAdditionalFunction(lastKey, function);
  keyboardStorage(desk.session)->save(keyboard);
}

// One of the configuration's flags lets the printer be switched off. It goes on when a key gets the printer switch, but
// registers in Italy do not have that function. Descr.FLG has the flags one after the other, as 0 or 1.
TEST(TouchFile, TurnsThePrinterFlagOnWithThePrinterSwitchButNotInItaly) {
  constexpr qsizetype firstFlag = 80, printerFlag = 214;
  for (const auto& [model, language, flag] :
       {std::tuple{"VELMORA 4200", Language::Italian, '0'}, {"VELMORA 4200I", Language::French, '1'}}) {
    SCOPED_TRACE(model);
    TouchDesk desk(model, language);
    desk.copyRegisterTo(TouchDesk::Files);
    desk.clearFlags();
    const QByteArray allOff = platform::readFile(desk.file("Descr.FLG"));
    saveWithAdditionalFunction(desk, "AF_ScontoBtn");
    EXPECT_EQ(platform::readFile(desk.file("Descr.FLG")), allOff) << "the discount has nothing to do with the printer";

    saveWithAdditionalFunction(desk, printerSwitchFunction);
    QByteArray expected = allOff;
    expected[printerFlag] = flag;
    EXPECT_EQ(platform::readFile(desk.file("Descr.FLG")).mid(firstFlag), expected.mid(firstFlag));
    EXPECT_TRUE(isIntact(desk.session, datafiles::flags)) << "the file's checksum is wrong";
  }
}

// Lines of a pen drive's settings that are no parameter of the keyboard, though some look like it.
QStringList otherSettings() {
  QStringList lines{"a remark", "110105;10106;32;", "10201;1;10158;0;10160;"};
  for (int identifier = 11000; identifier < 11600; ++identifier)
    lines += QString::number(identifier) + ";x;32;";
  return lines;
}

// The line of an additional key has its number, its function and the length of the field. This model's eleven keys have
// the numbers 10105 to 10115.
TEST(TouchPenDrive, HasTheFunctionsOfTheAdditionalKeysInLinesWithTheirNumbers) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  const QStringList secondAndThirdKey{"10106; AF_HomeBtn ;38;", "", "10107;AF_HomeBtn;38;"};
  const QStringList noKey{"10117;AF_ScontoBtn;38;"};
  platform::writeLines(desk.path(textSettings), secondAndThirdKey + noKey + otherSettings());
  EXPECT_EQ(keyboardStorage(desk.session)->read().additionalFunctions.join(u'|'), "|AF_HomeBtn|AF_HomeBtn||||||||");
}

// The line of an additional key has its number, its function and the length of the field. This model's eleven keys have
// the numbers 10105 to 10115. Lines with other numbers belong to no key and stay as they are.
TEST(TouchPenDrive, ChangesOnlyTheLineOfTheAdditionalKeyThatChanged) {
  constexpr int thirdKey = 2;  // from 0
  const QString lineOfSecondKey = "10106; AF_HomeBtn ;38;", lineOfNoKey = "10117;AF_ScontoBtn;38;";
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  platform::writeLines(desk.path(textSettings),
                       QStringList{lineOfSecondKey, "", "10107;AF_HomeBtn;38;", lineOfNoKey} + otherSettings());

  Keyboard keyboard = keyboardStorage(desk.session)->read();
  keyboard.setAdditionalFunction(thirdKey, "AF_ScontoBtn");
  keyboardStorage(desk.session)->save(keyboard);
  EXPECT_EQ(desk.lines(textSettings),
            QStringList({lineOfSecondKey, "", "10107;AF_ScontoBtn;38;", lineOfNoKey}) + otherSettings());
}

// The line of an additional key has its number, its function and the length of the field, for which the program writes
// 32. This model's eleven keys have the numbers 10105 to 10115. At first the file has none of their lines.
TEST(TouchPenDrive, GetsANewLineForAnAdditionalKeyThatHadNone) {
  constexpr int fourthKey = 3;  // from 0
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  platform::writeLines(desk.path(textSettings), otherSettings());
  Keyboard keyboard = keyboardStorage(desk.session)->read();
  keyboard.setAdditionalFunction(fourthKey, "AF_ScontoBtn");
  keyboardStorage(desk.session)->save(keyboard);
  EXPECT_EQ(desk.lines(textSettings), otherSettings() + QStringList{"10108;AF_ScontoBtn;32;"});
}

// The program works on a copy of the drive's files. Either mark reminds it to copy them back.
TEST(TouchPenDrive, IsMarkedAsChangedByEverySave) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  const auto storage = keyboardStorage(desk.session);
  storage->save(storage->read());
  EXPECT_TRUE(desk.session.filesChanged);
  storage->saveAppearance({.keyboardKind = Appearance::Generic, .theme = 3});
  EXPECT_TRUE(desk.session.filesChanged);
}

// The file has a line for each key. An empty line has no texts, and 0 in the fields that are numbers.
TEST(TouchPenDrive, EmptiesTheLineOfAKeyThatIsRemoved) {
  constexpr int firstKey = 1;
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  const auto storage = keyboardStorage(desk.session);
  Keyboard keyboard = storage->read();
  keyboard.clearSlot(firstKey);
  storage->save(keyboard);
  EXPECT_EQ(desk.lines("DBKeybDesc.csv").first(), lineOfRemovedKey);
}

// Behind the number of a setting stand a reserve, its value, and the lowest and the highest one.
QString themeLine(int theme) {
  return QString("10158;1;%1;0;65535;").arg(theme);
}
QString kindLine(int kind) {
  return QString("10160;1;%1;0;65535;").arg(kind);
}

const QStringList theme1AndTheme2{"10158;0;1;0;3;", "10158;0;2;0;3;"};

// A register shows one of two kinds of keyboard, the generic one or that for indirect access, in one of several themes.
// Here the settings have two lines for the theme, and none for the kind.
TEST(TouchPenDrive, HasTheLastOfTwoThemesAndIndirectAccessIfItTellsNoKind) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  platform::writeLines(desk.path(numberSettings), theme1AndTheme2 + otherSettings());
  const Appearance appearance = keyboardStorage(desk.session)->readAppearance();
  EXPECT_EQ(appearance.theme, 2);
  EXPECT_EQ(appearance.keyboardKind, Appearance::IndirectAccess);
}

// A register shows one of two kinds of keyboard, the generic one or that for indirect access, in one of several themes.
// At first the settings have two lines for the theme, and none for the kind. A save leaves one line for each of them,
// at the end.
TEST(TouchPenDrive, ReplacesTheLinesOfKindAndThemeAndKeepsAllOthers) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  platform::writeLines(desk.path(numberSettings), theme1AndTheme2 + otherSettings());
  keyboardStorage(desk.session)->saveAppearance({.keyboardKind = Appearance::Generic, .theme = 3});
  EXPECT_EQ(desk.lines(numberSettings), otherSettings() + QStringList({themeLine(3), kindLine(Appearance::Generic)}));
}

// The register refuses to report its second key. That slot looks free, but the register may have a key in it.
TEST(TouchFile, NeverGivesAwayTheSlotOfARefusedKey) {
  constexpr int keysOfANewRegister = 18, newKey = 0;
  const Key homeKey{.type = QString::number(keyKind::function), .code = "AF_HomeBtn"};
  TouchDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, readSecondKey});
  Report report;
  touchKeysMover.download(desk.session, report);
  Keyboard keyboard = keyboardStorage(desk.session)->read();
  for (int slot = keysOfANewRegister + 1; slot <= keyboard.slotCount(); ++slot) {
    EXPECT_EQ(keyboard.firstFreeSlot(), slot);
    keyboard.setKey(newKey, homeKey);
  }
  EXPECT_EQ(keyboard.firstFreeSlot(), Keyboard::NoFreeSlot);
}

TEST(TouchFile, IsNotReadWithAShortCodeThatIsNoNumber) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::Files);
  const qsizetype shortCode = touchKeys.recordOffset(1) + touchKeys.fields[keyField::shortCode].location.offset;
  platform::writeFile(desk.keyFile(), desk.stored().replace(shortCode, 1, "x"));
  EXPECT_THROW(keyboardStorage(desk.session)->read(), platform::RunTimeError);
}

// The last field of a key is its size, here 11: the size 3, and 8 for the third font.
TEST(TouchPenDrive, IsNotReadIfTheLastKeyIsCutOff) {
  constexpr auto thirdFont = "2";
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  QStringList lines = desk.lines("DBKeybDesc.csv");
  const QString whole = "8;AF_ScontoBtn;Sconto;1;3;FF0000;0000FF;9;255;;;11;";
  const auto readWithout = [&](int lostCharacters) {
    lines.last() = whole.chopped(lostCharacters);
    platform::writeFile(desk.keyFile(), lines.join("\r\n").toLatin1());
    return keyboardStorage(desk.session)->read();
  };
  constexpr int nothing = 0, halfTheSize = 2, theSize = 3, allAfterTheColours = 12;
  EXPECT_EQ(readWithout(nothing).keys.back().font, thirdFont) << "the whole key is read";
  for (const int lost : {halfTheSize, theSize, allAfterTheColours})
    EXPECT_THROW(readWithout(lost), platform::RunTimeError) << "without the last " << lost << " characters";
}

}  // namespace

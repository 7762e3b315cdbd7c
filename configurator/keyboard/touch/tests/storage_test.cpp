#include "configurator/keyboard/touch/storage.h"

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/databases/keys/keytransfers.h"
#include "configurator/keyboard/touch/tests/touchdesk.h"
#include "platform/errors.h"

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

// A key's size is a number from 0 to 3. Releases with fonts add 4 to it for the second font, and 8 for the third. The
// file has the font once more, in a field of its own behind the size.
TEST(TouchFile, HoldsTheFontWithinTheSizeFromTheReleaseThatHasFonts) {
  constexpr auto wide = "1", thirdFont = "2";
  const struct {
    const char* model;
    const char* release;
    const char* largeInThirdFont;
    const char* wideInThirdFont;
    bool offersFonts;  // the 1800I has none, whatever its release
  } cases[] = {{"VELMORA 4200", "R1.1.0", "11", "9", true},
               {"VELMORA 4200", "R1.0.9", "3", "1", false},
               {"VELMORA 1800", "", "3", "1", false},
               {"VELMORA 1800", "R2.0.0", "11", "9", true},
               {"VELMORA 1800I", "R2.0.0", "11", "9", false}};
  for (const auto& one : cases) {
    SCOPED_TRACE(QString("%1 %2").arg(one.model, one.release).toStdString());
    TouchDesk desk(one.model, QByteArray(one.model).endsWith('I') ? Language::English : Language::Italian);
    desk.session.facts.extendedIdentity = one.release;
    constexpr auto fontAndReserve = ";2;A;B;C";  // a save empties the reserve
    desk.setKey(2, discountKey + QString(one.largeInThirdFont) + fontAndReserve);
    desk.copyRegisterTo(TouchDesk::Files);
    Keyboard keyboard = storageOf(desk.session)->read();
    EXPECT_EQ(keyboard.hasFonts, one.offersFonts);
    Key key = keyboard.key(2);
    key.sizeCode = wide;
    key.font = thirdFont;
    keyboard.apply(2, key);
    storageOf(desk.session)->save(keyboard);
    EXPECT_EQ(desk.stored().mid(touchKeys.positionOf(2), keyRecordLength),
              storedWideDiscountKey(one.wideInThirdFont, thirdFont));
  }
}

TEST(TouchFile, HoldsTheFunctionsOfTheAdditionalKeys) {
  constexpr qsizetype seventhFunction = 480, width = 38;
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::Files);
  Keyboard keyboard = storageOf(desk.session)->read();
  keyboard.assign(6, "AF_HomeBtn");
  storageOf(desk.session)->save(keyboard);
  EXPECT_EQ(desk.stored().mid(seventhFunction, width), padded({{"AF_HomeBtn", width}}));
}

TEST(TouchFile, IsNamedInTheHistoryWhenItIsSaved) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::Files);
  Keyboard keyboard = storageOf(desk.session)->read();
  keyboard.assign(6, "AF_HomeBtn");
  storageOf(desk.session)->save(keyboard);
  EXPECT_TRUE(desk.lines("Storico.txt").last().contains(desk.text(words::edit) + "DB " + desk.text(words::keyboard)));
}

// Downloads the keyboard, changes it in the configuration and sends it back.
void changeOnRegister(TouchDesk& desk, const std::function<void(Keyboard&)>& change) {
  desk.copyRegisterTo(TouchDesk::Files);
  Keyboard keyboard = storageOf(desk.session)->read();
  change(keyboard);
  storageOf(desk.session)->save(keyboard);
  Report report;
  ASSERT_EQ(touchKeysMover.upload(desk.session, report).kind, Outcome::Kind::Done);
}
Keyboard keyboardOnRegister(TouchDesk& desk) {
  desk.copyRegisterTo(TouchDesk::Files);
  return storageOf(desk.session)->read();
}

// A register keeps its value where a field is sent empty, so a removed key must be sent as something.
TEST(TouchKeyUpload, RemovesAKeyFromTheRegister) {
  constexpr int slot = 2;
  TouchDesk desk;
  changeOnRegister(desk, [](Keyboard& keyboard) { keyboard.remove(slot); });
  EXPECT_EQ(keyboardOnRegister(desk).firstFreeSlot(), slot);
}

TEST(TouchKeyUpload, RemovesTheFunctionOfAnAdditionalKeyFromTheRegister) {
  constexpr int firstKey = 0;
  TouchDesk desk;
  changeOnRegister(desk, [](Keyboard& keyboard) { keyboard.assign(firstKey, {}); });
  EXPECT_EQ(keyboardOnRegister(desk).additionalFunctions[firstKey], "");
}

// A key's group belongs to its function. With another function, the key leaves the group.
TEST(TouchKeyUpload, TakesAKeyOnTheRegisterOutOfItsGroup) {
  constexpr int slot = 3;
  TouchDesk desk;
  desk.setKey(slot, "8;AF_ScontoBtn;Sconto;1;3;FF0000;0000FF;9;255;4;Gruppo;0");
  changeOnRegister(desk, [](Keyboard& keyboard) {
    Key key = keyboard.key(slot);
    key.code = "AF_HomeBtn";
    keyboard.apply(slot, key);
  });
  EXPECT_EQ(desk.keyOnRegister(slot), "8;AF_HomeBtn;Sconto;1;3;FF0000;0000FF;9;255;0;;0") << "group 0, without a name";
}

TEST(TouchFile, LeavesOnTheRegisterAKeyThatItRefusedToReport) {
  constexpr auto lastWithoutFonts = "R1.0.9", firstWithFonts = "R1.1.0";
  for (const char* release : {lastWithoutFonts, firstWithFonts}) {
    TouchDesk desk;
    desk.session.facts.release = desk.session.facts.extendedIdentity = release;
    constexpr auto largeSize = "3";
    const QString key = discountKey + QString(largeSize);
    desk.setKey(2, key);
    desk.ecr.inject({Fault::Kind::Refuse, readSecondKey});
    Report report;
    touchKeysMover.download(desk.session, report);
    storageOf(desk.session)->save(storageOf(desk.session)->read());
    ASSERT_EQ(touchKeysMover.upload(desk.session, report).kind, Outcome::Kind::Done);
    EXPECT_EQ(desk.keyOnRegister(2), key) << release;
  }
}

TEST(TouchStorage, ChangesNothingAfterTheFirstSave) {
  constexpr Place savedAt{38, 6}, stampAndChecksum{189, 12};  // in the file's header
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchDesk desk;
    desk.setKey(20, "8;AF_DivRomanaBtn;Romana;1;3;FF;F;40;255;0;;5");  // its colours lack digits
    desk.copyRegisterTo(storage);
    std::set<QByteArray> results;
    for (int time = 0; time < 3; ++time) {
      storageOf(desk.session)->save(storageOf(desk.session)->read());
      if (storage == TouchDesk::PenDrive) {
        results.insert(desk.stored() + platform::readFile(desk.path(textSettings)));
        continue;
      }
      EXPECT_EQ(checkConfigurationOrShowError(desk.session), 0);
      results.insert(
          desk.stored().remove(stampAndChecksum.offset, stampAndChecksum.width).remove(savedAt.offset, savedAt.width));
    }
    EXPECT_EQ(results.size(), 1U);
  }
}

void saveWithAdditionalFunction(TouchDesk& desk, const char* function) {
  constexpr int lastKey = 10;
  Keyboard keyboard = storageOf(desk.session)->read();
  keyboard.assign(lastKey, function);
  storageOf(desk.session)->save(keyboard);
}

// One of the configuration's flags lets the printer be switched off. It goes on when a key gets the printer switch, but
// registers in Italy do not have that function.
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
    EXPECT_TRUE(isIntact(desk.session, datafiles::flags));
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
TEST(TouchPenDrive, ChangesOnlyTheLinesOfTheAdditionalKeysThatChanged) {
  constexpr int thirdKey = 2, fourthKey = 3;  // from 0
  const QString lineOfSecondKey = "10106; AF_HomeBtn ;38;", lineOfNoKey = "10117;AF_ScontoBtn;38;";
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  platform::writeLines(desk.path(textSettings),
                       QStringList{lineOfSecondKey, "", "10107;AF_HomeBtn;38;", lineOfNoKey} + otherSettings());

  const auto storage = storageOf(desk.session);
  Keyboard keyboard = storage->read();
  EXPECT_EQ(keyboard.additionalFunctions.join(u'|'), "|AF_HomeBtn|AF_HomeBtn||||||||");
  keyboard.assign(thirdKey, "AF_ScontoBtn");
  keyboard.assign(fourthKey, "AF_ScontoBtn");
  storage->save(keyboard);
  const QString newLine = "10108;AF_ScontoBtn;32;";  // 32 is the length that the program writes
  EXPECT_EQ(desk.lines(textSettings), QStringList({lineOfSecondKey, "", "10107;AF_ScontoBtn;38;", lineOfNoKey}) +
                                          otherSettings() + QStringList(newLine));
  EXPECT_TRUE(desk.session.filesChanged);
}

TEST(TouchPenDrive, EmptiesTheLineOfAKeyThatIsRemoved) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  const auto storage = storageOf(desk.session);
  Keyboard keyboard = storage->read();
  keyboard.remove(1);
  storage->save(keyboard);
  EXPECT_EQ(desk.lines("DBKeybDesc.csv").first(), "0;;;0;0;000000;000000;0;0;;;0;");
}

// Behind the number of a setting stand a reserve, its value, and the lowest and the highest one.
QString themeLine(int theme) {
  return QString("10158;1;%1;0;65535;").arg(theme);
}
QString kindLine(int kind) {
  return QString("10160;1;%1;0;65535;").arg(kind);
}

TEST(TouchPenDrive, ReplacesTheLinesOfKindAndThemeAndKeepsAllOthers) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  const QStringList themeTwice{"10158;0;1;0;3;", "10158;0;2;0;3;"};  // 1, then 2
  platform::writeLines(desk.path(numberSettings), themeTwice + otherSettings());
  const auto storage = storageOf(desk.session);
  EXPECT_EQ(storage->readAppearance().kind, Appearance::IndirectAccess) << "the drive does not tell the kind";
  EXPECT_EQ(storage->readAppearance().theme, 2) << "the last line counts";

  storage->saveAppearance({.kind = Appearance::Generic, .theme = 3});
  EXPECT_EQ(desk.lines(numberSettings), otherSettings() + QStringList({themeLine(3), kindLine(Appearance::Generic)}));
  EXPECT_TRUE(desk.session.filesChanged);
}

// The register may have a key in the slot that it refused to report.
TEST(TouchFile, GivesTheSlotOfAnUnreadKeyAwayOnlyWhenNoOtherIsFree) {
  constexpr int unreadSlot = 2, keysOfANewRegister = 18, newKey = 0;
  const Key homeKey{.type = QString::number(keyKind::function), .code = "AF_HomeBtn"};
  TouchDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, readSecondKey});
  Report report;
  touchKeysMover.download(desk.session, report);
  Keyboard keyboard = storageOf(desk.session)->read();
  for (int slot = keysOfANewRegister + 1; slot <= keyboard.keyCount(); ++slot) {
    EXPECT_EQ(keyboard.firstFreeSlot(), slot);
    keyboard.apply(newKey, homeKey);
  }
  EXPECT_EQ(keyboard.firstFreeSlot(), unreadSlot);
}

TEST(TouchFile, IsNotReadWithAShortCodeThatIsNoNumber) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::Files);
  const qsizetype shortCode = touchKeys.positionOf(1) + touchKeys.fields[keyField::shortCode].place.offset;
  platform::writeFile(desk.keyFile(), desk.stored().replace(shortCode, 1, "x"));
  EXPECT_THROW(storageOf(desk.session)->read(), platform::RunTimeError);
}

TEST(TouchPenDrive, IsNotReadIfTheLastKeyIsCutOff) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  QStringList lines = desk.lines("DBKeybDesc.csv");
  const QString whole = "8;AF_ScontoBtn;Sconto;1;3;FF0000;0000FF;9;255;;;11;";
  const auto readWithout = [&](int lostCharacters) {
    lines.last() = whole.chopped(lostCharacters);
    platform::writeFile(desk.keyFile(), lines.join("\r\n").toLatin1());
    return storageOf(desk.session)->read();
  };
  EXPECT_EQ(readWithout(0).keys.back().font, "2") << "11 at the end is the largest size, 3, and 8 for the third font";
  constexpr int halfTheSize = 2, theSize = 3, allAfterTheColours = 12;
  for (const int lost : {halfTheSize, theSize, allAfterTheColours})
    EXPECT_THROW(readWithout(lost), platform::RunTimeError) << "without the last " << lost << " characters";
}

}  // namespace

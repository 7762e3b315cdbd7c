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

// A key's size is a number from 0 to 3. Releases with fonts add 4 to it for the second font, and 8 for the third.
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
    constexpr auto unusedFields = ";2;A;B;C";
    desk.setKey(2, discountKey + QString(one.largeInThirdFont) + unusedFields);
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

// A register keeps its value where a field is sent empty, so what was taken away must be sent as something.
TEST(TouchFile, TakesAwayOnTheRegisterWhatWasTakenAway) {
  constexpr auto standardSize = "0";
  TouchDesk desk;
  desk.setKey(3, discountKey + QString(standardSize));
  desk.copyRegisterTo(TouchDesk::Files);
  Keyboard keyboard = storageOf(desk.session)->read();
  keyboard.remove(2);
  Key key = keyboard.key(3);
  key.code = "AF_HomeBtn";  // takes the key out of its group
  keyboard.apply(3, key);
  keyboard.assign(0, {});  // the function of the first additional key
  storageOf(desk.session)->save(keyboard);
  Report report;
  ASSERT_EQ(touchKeysMover.upload(desk.session, report).kind, Outcome::Kind::Done);
  desk.copyRegisterTo(TouchDesk::Files);
  keyboard = storageOf(desk.session)->read();
  EXPECT_EQ(keyboard.firstFreeSlot(), 2);
  EXPECT_EQ(keyboard.additionalFunctions[0], "");
  const QString withoutGroup = QString(discountKey).replace("AF_ScontoBtn", "AF_HomeBtn").replace("4;Gruppo;", "0;;");
  EXPECT_EQ(desk.keyOnRegister(3), withoutGroup + standardSize);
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

// The flag lets the printer be switched off. It goes on when a key gets the function that does so.
TEST(TouchFile, WritesThePrinterFlagOnlyAbroadAndWhenItChanged) {
  constexpr qsizetype flagBeforeThePrinters = 213, stampOffset = 68;
  for (const Language language : {Language::Italian, Language::French}) {
    TouchDesk desk(language == Language::Italian ? "VELMORA 4200" : "VELMORA 4200I", language);
    desk.copyRegisterTo(TouchDesk::Files);
    const auto saveWithAdditionalFunction = [&desk](const char* function) {
      Keyboard keyboard = storageOf(desk.session)->read();
      keyboard.assign(10, function);
      storageOf(desk.session)->save(keyboard);
    };
    desk.clearFlags();
    const QByteArray before = platform::readFile(desk.file("Descr.FLG"));
    saveWithAdditionalFunction("AF_ScontoBtn");
    EXPECT_EQ(platform::readFile(desk.file("Descr.FLG")), before);
    saveWithAdditionalFunction(printerSwitchFunction);
    const auto flags = platform::RecordFile::open(desk.file("Descr.FLG"));
    EXPECT_EQ(flags.content().mid(flagBeforeThePrinters, 3), language == Language::Italian ? "000" : "010");
    EXPECT_TRUE(isIntact(flags, stampOffset));
  }
}

// Lines of a pen drive's settings that are no parameter of the keyboard, though some look like it.
QStringList otherSettings() {
  QStringList lines{"a remark", "110105;10106;32;", "10201;1;10158;0;10160;"};
  for (int identifier = 11000; identifier < 11600; ++identifier)
    lines += QString::number(identifier) + ";x;32;";
  return lines;
}

// The line of an additional key has its number, from 10105 on, its function and the length of the field.
TEST(TouchPenDrive, ChangesOnlyTheLinesOfTheAdditionalKeysThatChanged) {
  TouchDesk desk;
  desk.copyRegisterTo(TouchDesk::PenDrive);
  const QStringList own{"10106; AF_HomeBtn ;38;", "", "10107;AF_HomeBtn;38;", "10117;AF_ScontoBtn;38;"};
  platform::writeLines(desk.path(textSettings), own + otherSettings());

  const auto storage = storageOf(desk.session);
  Keyboard keyboard = storage->read();
  EXPECT_EQ(keyboard.additionalFunctions.join(u'|'), "|AF_HomeBtn|AF_HomeBtn||||||||");
  keyboard.assign(2, "AF_ScontoBtn");
  keyboard.assign(3, "AF_ScontoBtn");
  storage->save(keyboard);
  const QStringList ownAfterwards{"10106; AF_HomeBtn ;38;", "", "10107;AF_ScontoBtn;38;", "10117;AF_ScontoBtn;38;"};
  EXPECT_EQ(desk.lines(textSettings), ownAfterwards + otherSettings() + QStringList("10108;AF_ScontoBtn;32;"));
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
  EXPECT_TRUE(desk.session.keysChanged);
}

TEST(TouchFile, HasTheSlotOfAKeyThatTheRegisterRefusedToTellAsItsLastFreeOne) {
  constexpr int firstBehindTheKeys = 19;  // of a new register
  TouchDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, readSecondKey});
  Report report;
  touchKeysMover.download(desk.session, report);
  EXPECT_EQ(storageOf(desk.session)->read().firstFreeSlot(), firstBehindTheKeys)
      << "slot 2 comes last: the register may have a key there";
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

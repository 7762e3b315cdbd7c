#include "keyboard_setup/model/configfile.h"
#include "keyboard_setup/model/configuration.h"
#include "keyboard_setup/model/hex.h"
#include "keyboard_setup/model/keymap.h"
#include "keyboard_setup/model/mismatch.h"
#include "keyboard_setup/model/rowlayout.h"
#include "keyboard_setup/model/setupini.h"
#include "keyboard_setup/tests/chains.h"
#include "platform/errors.h"
#include "platform/testing/testing.h"
#include "simulator/keyboard/keyboardmemory.h"

namespace keyboard_setup {
namespace {

using enum Kind;

// Where things stand in the flash memory of a keyboard, in bytes.
constexpr int deviceList = 128, keyPointers = 256, keySlots = 1024;
constexpr int pointerLength = 2, slotLength = 32;

QByteArray bytes(const char* digits) {
  return QByteArray::fromHex(digits);
}

QByteArray bytesAt(const FlashImage& image, int address, int count) {
  return {reinterpret_cast<const char*>(image.data()) + address, count};
}

FlashImage imageOf(const QByteArray& flash) {
  FlashImage image;
  std::ranges::copy(flash, image.begin());
  return image;
}

FlashImage imageOf(const Chain& chain) {
  Configuration configuration;
  configuration.setChain(chain);
  return configuration.setupImage();
}

Chain chainOf(std::initializer_list<Kind> modules) {
  Chain chain;
  for (const Kind module : modules)
    chain.addModule(module);
  return chain;
}

// A main keyboard always comes with its display and its key lock.
TEST(Chain, BeginsWithTheMainKeyboardAndHasNoKindTwice) {
  EXPECT_THROW(chainOf({Extension}), Failure);
  EXPECT_THROW(chainOf({MainKeyboard, MainKeyboard}), Failure);
  Chain chain = chainOf({MainKeyboard, CardReader});
  for (const char code : codesOf("main display dark-display lock reader reader1+2 reader2+3"))
    EXPECT_FALSE(chain.addDevice(quint8(code))) << devicesOf({1, code}).toStdString();
  EXPECT_EQ(devicesOf(chain.deviceCodes()), "main display lock reader");
}

// A main keyboard always comes with its display and its key lock.
TEST(Chain, RefusesCodesAndIndexesThatDoNotExist) {
  Chain chain = chainOf({MainKeyboard, CardReader});
  for (const int unknownCode : {0, 99, 255})
    EXPECT_FALSE(chain.addDevice(quint8(unknownCode))) << unknownCode;
  const int behindTheLast = chain.size();
  EXPECT_FALSE(chain.removeDevice(behindTheLast));
  EXPECT_FALSE(chain.moveDevice(behindTheLast - 1, behindTheLast));
  EXPECT_EQ(devicesOf(chain.deviceCodes()), "main display lock reader");
}

// A main keyboard always comes with its display and its key lock.
TEST(Chain, MovesAModuleBeforeAnotherUnlessItStandsThere) {
  Chain chain = chainOf({MainKeyboard, Extension, CardReader, ChipCardUnit});
  const int extension = chain.indexOf(Extension), reader = extension + 1, chipCard = extension + 2;
  EXPECT_FALSE(chain.placeBefore(Extension, extension));
  EXPECT_FALSE(chain.placeBefore(Extension, reader));
  EXPECT_TRUE(chain.placeBefore(Extension, chipCard));
  EXPECT_EQ(devicesOf(chain.deviceCodes()), "main display lock reader extension chipcard");
}

// How many slots of the flash come before those of each device. Its two addresses must agree about that.
std::vector<int> slotsBefore(const Chain& chain) {
  std::vector<int> slots;
  for (const DeviceRecord& record : chain.records()) {
    slots.push_back((record.keyTableAddress - keyPointers) / pointerLength);
    EXPECT_EQ(record.keyTableAddress, keyPointers + pointerLength * slots.back());
    EXPECT_EQ(record.keyDataAddress, keySlots + slotLength * slots.back());
  }
  return slots;
}

// The flash has a slot for each key that a device can have, and the slots of the devices in their order. The display
// has none.
TEST(Chain, GivesEachDeviceTheSlotsBehindThoseOfTheDevicesBeforeIt) {
  constexpr int main = 96, lock = 16, extension = 64, reader = 16, chipCard = 32, mainAndLock = main + lock;
  Chain chain = chainOf({MainKeyboard, Extension, CardReader, ChipCardUnit});
  // The slots before the main keyboard, its display (which has none), its key lock, the extension, the reader and the
  // chip-card unit.
  EXPECT_EQ(slotsBefore(chain),
            (std::vector{0, main, main, mainAndLock, mainAndLock + extension, mainAndLock + extension + reader}));
  chain.placeBefore(Extension, chain.size());
  chain.placeBefore(ChipCardUnit, chain.indexOf(CardReader));
  EXPECT_EQ(slotsBefore(chain),
            (std::vector{0, main, main, mainAndLock, mainAndLock + chipCard, mainAndLock + chipCard + reader}))
      << "after the order was changed to chip-card unit, reader, extension";
  chain.removeModule(ChipCardUnit);
  EXPECT_EQ(slotsBefore(chain), (std::vector{0, main, main, mainAndLock, mainAndLock + reader}))
      << "after the chip-card unit was removed";
}

// The card reader has no keys, and those of the key lock do not count.
TEST(Chain, NumbersTheKeysOfAllModulesInTheirOrder) {
  constexpr int mainKeys = 96, extensionKeys = 64, chipCardKeys = 16 + 2;  // with the two card switches
  EXPECT_EQ(chainOf({MainKeyboard, Extension, CardReader, ChipCardUnit}).firstKeyNumber(ChipCardUnit),
            mainKeys + extensionKeys + 1);
  EXPECT_EQ(chainOf({MainKeyboard, ChipCardUnit, CardReader, Extension}).firstKeyNumber(Extension),
            mainKeys + chipCardKeys + 1);
}

TEST(Chain, IsEmptyWithoutItsMainKeyboard) {
  Chain chain = chainOf({MainKeyboard, Extension, CardReader});
  chain.removeModule(MainKeyboard);
  EXPECT_TRUE(chain.isEmpty());
}

// The offset of a contact counts two bytes for each letter from "a" on, and sixteen for each number from 1 on. FF
// stands for a key without a contact, and fills the result up to sixteen bytes. A name with a number before its letter,
// or without a number, spoils the whole result.
TEST(KeyTableOffsets, ComeFromTheNamesOfTheContacts) {
  const QByteArray offsets = bytes("00 02 FF 0E 10 BE");
  EXPECT_EQ(keyTableOffsetsOf("a1 ,B1 ,   ,h1,a2 ,h12"), offsets.leftJustified(16, '\xFF'));
  for (const char* malformed : {"1a,b1", "a1b,c1", "a ,b1"})
    EXPECT_TRUE(keyTableOffsetsOf(malformed).isEmpty()) << malformed;
  EXPECT_THROW(keyTableOffsetsOf("a17"), platform::RunTimeError);  // 256 is more than a byte holds
}

// None of its settings is the usual one.
Chain chainWithUnusualSettings() {
  Chain chain = chainOf({MainKeyboard, ChipCardUnit, CardReader});
  chain.record(MainKeyboard).isFiscal = false;
  chain.record(Display).device = findDevice(quint8(codesOf("dark-display").front()));
  chain.record(ChipCardUnit).keyMap = "402100013011 110XX";
  chain.record(CardReader).device = findDevice(quint8(codesOf("reader2+3").front()));
  chain.record(CardReader).separators = {u'=', u'^', u'_'};
  return chain;
}

// The chain is a main keyboard that is not fiscal, with an unlit display, a chip-card unit [ICCR] with keys of all
// shapes, and a card reader [MCR] for the tracks 2 and 3 with the separators '=' and '_'.
// A key map has a letter for each key: S is a single key, V a tall and H a wide one, and Q takes two by two places.
// '=' is a key that is switched off, '_' a place without one, and " _" ends a line that the next one continues.
TEST(ConfigFile, IsWrittenInItsFormatAndReadBackTheSame) {
  const Chain chain = chainWithUnusualSettings();
  const QString text = configurationText(chain);
  EXPECT_EQ(text, QString(R"([Keystrel]
Version = 2.0
[QK096]
KeyMap = SS________SS _
         SS________SS _
         SS________SS _
         SSSSSSSSSSSS _
         SSSSSSSSSSSS _
         SSSSSSSSSSSS _
         SSSSSSSSSSHH _
         SSSSSSSSSSHH
)"
                          "Fiscal = NO \nBacklight = NO \n"
                          R"([ICCR]
KeyMap = QQVS _
         QQVS _
         HHSS _
         _SS=
[MCR]
)"
                          "Tracks = 2,3  \nTrack1Sep = =\nTrack3Sep =_\nAutoread = ON \n")
                      .replace("\n", "\r\n"));
  Chain read;
  const std::optional<TextError> error = parseConfiguration(text + "\r\n", read);
  EXPECT_FALSE(error);
  EXPECT_TRUE(read == chain);
}

TEST(ConfigFile, IsRefusedWhereverItWasCut) {
  const QString file = configurationText(chainWithUnusualSettings()) + "\r\n";
  for (qsizetype length = 0; length < file.size(); ++length) {
    Chain read;
    const std::optional<TextError> error = parseConfiguration(file.first(length), read);
    EXPECT_TRUE(error) << "cut behind " << length << " characters";
  }
}

// [QK096] is the main keyboard. It always has a key lock, and a display if the file has a line for the backlight.
TEST(ConfigFile, MayHaveAnUnknownSectionAndSmallLetters) {
  Chain chain;
  const std::optional<TextError> error = parseConfiguration(
      "[Keystrel]\nVersion = 1.0\n[Unknown]\nUnknownKey = red\n[qk096]\nfiscal=yes\nbacklight=yes\n\n", chain);
  EXPECT_FALSE(error);
  EXPECT_EQ(devicesOf(chain.deviceCodes()), "main display lock");
}

// [QK096] is the main keyboard, and [MCR] the card reader. The main keyboard always has a key lock, but a display only
// with a line "Backlight = YES" or "Backlight = NO".
TEST(ConfigFile, HasADisplayOnlyWithALineForItsBacklight) {
  Chain chain;
  const std::optional<TextError> error = parseConfiguration("[QK096]\n[MCR]\n\n", chain);
  EXPECT_FALSE(error);
  EXPECT_EQ(devicesOf(chain.deviceCodes()), "main lock reader");
}

// [QK096] is the main keyboard with its display and its lock, which are three devices. [QK064] is the extension, [MCR]
// the card reader and [ICCR] the chip-card unit.
TEST(ConfigFile, StopsAtTheFirstErrorAndSaysWhere) {
  const struct {
    const char *fault, *text;
    Message reason;
    int line;         // 0: the file as a whole
    int devicesRead;  // before the error
  } cases[] = {
      {"nothing but empty lines", "\r\n\r\n", emptyFile, 0, 0},
      {"no main keyboard", "[Keystrel]\n\n[QK064]\n", deviceRefused, 2, 0},  // empty lines do not count
      {"two card readers", "[QK096]\n[MCR]\n[MCR]\n", deviceRefused, 3, 4},
      {"a setting before its section", "Fiscal = YES\n", syntaxError, 1, 0},
      {"neither YES nor NO", "[QK096]\nFiscal = maybe\n", syntaxError, 2, 3},
      {"a blank before a section", "[QK096]\n [MCR]\n", syntaxError, 2, 3},
      {"a section without its end", "[QK096]\n[MCR\n", syntaxError, 2, 3},
      {"a setting of another section", "[QK096]\n[MCR]\nBacklight = NO\n", syntaxError, 3, 4},
      {"a reader for a single track", "[QK096]\n[MCR]\nTracks = 1\n", syntaxError, 3, 4},
      {"no separator", "[QK096]\n[MCR]\nTrack1Sep =\n", syntaxError, 3, 4},
      {"a separator of two characters", "[QK096]\n[MCR]\nTrack1Sep = ab\n", syntaxError, 3, 4},
      {"15 keys in place of 16", "[QK096]\n[ICCR]\nKeyMap = SSSSSSSS _\nSSSSSSS\n", syntaxError, 4, 4},
      {"no empty line at the end", "[QK096]\nFiscal = NO\n", endMissing, 0, 3},
      {"a value without its next line", "[QK096]\nKeyMap = SS _\n\n", endMissing, 2, 3},
  };
  for (const auto& [fault, text, reason, line, devicesRead] : cases) {
    SCOPED_TRACE(fault);
    Chain chain;
    const TextError error = parseConfiguration(text, chain).value_or(TextError{});
    EXPECT_EQ(error.reason.number, reason.number);
    EXPECT_EQ(error.lineNumber, line);
    EXPECT_EQ(chain.size(), devicesRead);
  }
}

// The chip-card unit has four rows of four keys. V is a tall key, H a wide one and Q one of four places, each of which
// has the letter. The key map stands in the third line of the file.
TEST(ConfigFile, TakesAKeyMapOnlyIfEveryLargeKeyIsWhole) {
  const std::pair<QString, bool> keyMaps[] = {
      {"SSSS SSSS SSSV SSSV", true},   // a tall key
      {"SSSS SSSS SSSS VSSS", false},  // half a tall key
      {"SSSH HSSS SSSS SSSS", false},  // two halves of wide keys, in different rows
      {"QQSS QSSS SSSS SSSS", false},  // three of four places
      {"SSSS SSSS SSSS SSS1", false},  // 1 stands for no key
  };
  for (const auto& [keys, isWhole] : keyMaps) {
    Chain chain;
    const TextError error =
        parseConfiguration("[QK096]\n[ICCR]\nKeyMap = " + QString(keys).remove(u' ') + "\n\n", chain)
            .value_or(TextError{});
    EXPECT_EQ(error.reason.number, isWhole ? 0 : syntaxError.number) << keys.toStdString();
    EXPECT_EQ(error.lineNumber, isWhole ? 0 : 3) << keys.toStdString();
    EXPECT_TRUE(chain.has(ChipCardUnit));
  }
}

// EXT in the section [CHOOSE] names the language, and the last EXT counts. The language is English if there is none, or
// if the last one could lead to another folder as a part of a path.
TEST(SetupIni, GivesTheLanguageThatWasChosenIfItsCodeIsSafeInAPath) {
  const std::pair<const char*, const char*> cases[] = {
      {"[Choose]\next = fra\n", "FRA"},                                      // small letters do not matter
      {"[CHOOSE]\nEXT=FRA\nOTHER=\n", "FRA"},                                // another key may be empty
      {"[LANG0]\nEXT=GER\n[CHOOSE]\nEXT=FRA\n", "FRA"},                      // another section has its own language
      {"[CHOOSE]\nEXT=FRA\n[REG_KEYS]\nRK_REG_KEY =\nrubbish\n[\n", "FRA"},  // errors in another section do not count
      {"[LANG0]\nEXT=GER\n", "ENG"},                                         // no language was chosen
      {"[CHOOSE]\nEXT=ITA\nEXT=/../X\n", "ENG"},                             // the last EXT is not safe in a path
  };
  for (const auto& [text, expected] : cases) {
    QString code = "ENG";
    const std::optional<TextError> error = parseLanguageCode(text, code);
    EXPECT_FALSE(error) << text;
    EXPECT_EQ(code, expected) << text;
  }
}

// Ports are COM1 to COM4. BAUD is 1200, 2400, 4800 or 9600, SIZE 7 or 8, and STOP 1 or 2. PARITY is 0, 1 or 2, which
// stand for N, O and E. PID belongs to other programs. A line is COM1 with 9600,n,8,1 (with a small n) until it is
// given other settings.
TEST(SetupIni, GivesThePortSettingsThatALineCanHave) {
  const struct {
    QString keys;
    int port;
    const char* settings;
    int errorLine;  // 0: none
  } cases[] = {
      {"PORT=COM3\nBAUD=2400\nPARITY=2\nSIZE=7\nSTOP=2\nPID=\n", 3, "2400,E,7,2", 0},
      {"PORT=COM10\nBAUD=19200\nPARITY=E\nSTOP=3\n", 1, "9600,N,8,1", 0},  // each is replaced by the usual value
      {"PORT=COM4\nBAUD=1200\nSIZE=9\n", 4, "9600,n,8,1", 0},              // a wrong size spoils all but the port
      {"PORT=COM2\nBAUD=1200\nSTOP=\n", 1, "9600,n,8,1", 4},               // an error leaves the line as it was
      {"rubbish\n", 1, "9600,n,8,1", 2},
  };
  for (const auto& [keys, port, expected, errorLine] : cases) {
    SCOPED_TRACE(keys.toStdString());
    ChosenLine line;
    EXPECT_EQ(parsePortSettings("[PORT SETTING]\n" + keys, line).value_or(TextError{}).lineNumber, errorLine);
    EXPECT_EQ(line.number, port);
    EXPECT_EQ(line.settings(), expected);
  }
}

TEST(ChosenLine, KeepsItsSettingsWhenNewOnesAreNotValid) {
  ChosenLine line;
  line.setSettings("19200,e,7,2");
  for (const char* invalid : {"96000,n,8,1", "9600,x,8,1", "9600,n,6,1", "96,n,8,1"})
    line.setSettings(invalid);
  EXPECT_EQ(line.settings(), "19200,e,7,2");
}

// A setup is scanned from a keyboard or, as here, composed by the user.
TEST(FlashImage, TellsInByte6ThatItWasComposedAndNotScanned) {
  const char composed = '1';
  const QByteArray firstBytes = bytesAt(imageOf(chainOf({MainKeyboard})), 0, 8);
  EXPECT_EQ(firstBytes, QByteArray(6, '\0') + composed + '\0');
}

// The list has room for 14 devices. A main keyboard always brings its display and its key lock.
TEST(FlashImage, ListsHowManySlotsEachDeviceHas) {
  const auto listOf = [](const FlashImage& image) {
    return std::vector<int>(&image[deviceList], &image[deviceList + 14]);
  };
  constexpr int main = 96, display = 0, lock = 16, reader = 16, chipCard = 32, extension = 64;
  EXPECT_EQ(listOf(imageOf(chainOf({MainKeyboard, CardReader, ChipCardUnit, Extension}))),
            (std::vector{main, display, lock, reader, chipCard, extension, 0, 0, 0, 0, 0, 0, 0, 0}));
  EXPECT_EQ(listOf(imageOf(chainOf({MainKeyboard}))),
            (std::vector{main, display, lock, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
}

int slotAddress(int slot) {
  return keySlots + slotLength * slot;
}

// Returns the address of the pointer for a contact, such as "a1". `firstSlot` is the number of the device's first slot.
int pointerAddress(int firstSlot, const char* contact) {
  return keyPointers + pointerLength * (firstSlot + (contact[0] - 'a') + 8 * (contact[1] - '1'));
}

// A pointer holds the address of the key's slot, and in its two top bits the shape. The slots have the order of the
// places on the keyboard. The pointers have the order of the contacts, to which the places are wired: on the main
// keyboard the places 0, 1, 12 and 82 to the contacts h6, a2, b1 and d7. Here the key at place 0 is tall, so it also
// covers place 12.
TEST(FlashImage, PointsFromEachContactToTheSlotOfItsKey) {
  constexpr int tall = 0x4000, wide = 0x8000, noKey = 1;
  constexpr int mainKeyboard = 0, keyLock = 96;  // the first slot of each
  Chain chain = chainOf({MainKeyboard});
  chain.record(MainKeyboard).keyMap[0] = key::vertical;
  chain.record(MainKeyboard).keyMap[12] = key::unused;
  const struct {
    const char* name;
    int address, pointer;
  } cases[] = {
      {"place 0, a tall key", pointerAddress(mainKeyboard, "h6"), slotAddress(mainKeyboard) + tall},
      {"place 1", pointerAddress(mainKeyboard, "a2"), slotAddress(mainKeyboard + 1)},
      {"place 12, which is covered", pointerAddress(mainKeyboard, "b1"), noKey},
      {"place 82, wide from the factory", pointerAddress(mainKeyboard, "d7"), slotAddress(mainKeyboard + 82) + wide},
      {"the first position of the key lock", pointerAddress(keyLock, "h1"), slotAddress(keyLock)},
  };
  const FlashImage image = imageOf(chain);
  for (const auto& [name, address, pointer] : cases)
    EXPECT_EQ(256 * image[address] + image[address + 1], pointer) << name;
}

// "<key>97<end>" for a key that sends 97. The bytes of a slot that is not in use are shown as they are.
QByteArray contentOfSlot(int slot, const FlashImage& image) {
  const QByteArray beginning = "\x02\x0C";
  QByteArray content = bytesAt(image, slotAddress(slot), slotLength);
  if (!content.startsWith(beginning))
    return content.toHex(' ');
  content.remove(0, beginning.size());
  while (content.endsWith('\0'))
    content.chop(1);
  for (const auto& [mark, name] : {std::pair{'\x82', "<key>"},
                                   {'\xA2', "<lock>"},
                                   {'\xC2', "<reader>"},
                                   {'\xE2', "<chip card>"},
                                   {'\x83', "<end>"}})
    content.replace(mark, name);
  return content;
}

// What a key sends stands in its slot, between marks for the device and the end. A key sends its number.
TEST(FlashImage, HoldsTheNumberThatEachKeySends) {
  const FlashImage image = imageOf(chainOf({MainKeyboard, CardReader, ChipCardUnit, Extension}));
  constexpr int mainKeyboard = 0, chipCardUnit = 128, extension = 160;  // the slots of their first keys
  EXPECT_EQ(contentOfSlot(mainKeyboard, image), "<key>1<end>");
  const int placeWithoutKey = mainKeyboard + 2;
  EXPECT_EQ(contentOfSlot(placeWithoutKey, image), "<key><end>");
  EXPECT_EQ(contentOfSlot(chipCardUnit, image), "<key>97<end>") << "the main keyboard has 96 keys";
  EXPECT_EQ(contentOfSlot(extension, image), "<key>115<end>") << "the chip-card unit has 16 keys and two switches";
}

// The key lock has eleven contacts, each with a slot. Two of the contacts belong to no position and send nothing. The
// next slot belongs to no contact.
TEST(FlashImage, HoldsTheDigitThatEachPositionOfTheKeyLockSends) {
  const FlashImage image = imageOf(chainOf({MainKeyboard}));
  constexpr int firstSlot = 96;
  const char* const digits[] = {"7", "0", "1", "2", "3", "4", "5", "6", nullptr, nullptr, "8"};
  const QByteArray nothing = QByteArray(slotLength, '\0').toHex(' '),
                   unusedSlot = QByteArray(slotLength, '\xFF').toHex(' ');
  int slot = firstSlot;
  for (const char* digit : digits) {
    EXPECT_EQ(contentOfSlot(slot, image), digit ? "<lock>" + QByteArray(digit) + "<end>" : nothing) << slot;
    ++slot;
  }
  EXPECT_EQ(contentOfSlot(slot, image), unusedSlot);
}

// A card reader has slots for a good and a bad reading, and then three for each track: what is sent before the track,
// behind it, and as its separator. A new reader sends N for a bad reading. Before a track it sends the number of the
// track, behind it only the end, and ^ as separator.
TEST(FlashImage, HoldsWhatACardReaderSends) {
  const FlashImage image = imageOf(chainOf({MainKeyboard, CardReader}));
  constexpr int goodReading = 112, badReading = goodReading + 1, secondTrack = goodReading + 5,
                thirdTrack = goodReading + 8;
  EXPECT_EQ(contentOfSlot(badReading, image), "<reader>N<end>");
  EXPECT_EQ(contentOfSlot(secondTrack, image), "<reader>2");
  EXPECT_EQ(contentOfSlot(secondTrack + 1, image), "<end>");
  EXPECT_EQ(contentOfSlot(thirdTrack + 2, image), "^");
}

// Behind the sixteen keys of its keypad, a chip-card unit has two switches, which report a card. They send Y and N.
TEST(FlashImage, HoldsWhatTheSwitchesOfAChipCardUnitSend) {
  const FlashImage image = imageOf(chainOf({MainKeyboard, CardReader, ChipCardUnit}));
  constexpr int chipCardUnit = 128, firstSwitch = chipCardUnit + 16;
  EXPECT_EQ(contentOfSlot(firstSwitch, image), "<chip card>Y<end>");
  EXPECT_EQ(contentOfSlot(firstSwitch + 1, image), "<chip card>N<end>");
}

// The setup had all modules and now has only the main keyboard. A pointer that is not in use is 0, and a slot that is
// not in use is full of FF.
TEST(FlashImage, KeepsNothingOfAFormerChain) {
  Configuration configuration;
  configuration.setChain(chainOf({MainKeyboard, CardReader, ChipCardUnit, Extension}));
  configuration.setChain(chainOf({MainKeyboard}));
  const auto isFilled = [&](int from, int to, quint8 value) {
    return std::ranges::count(std::span(configuration.setupImage()).subspan(from, to - from), value) == to - from;
  };
  // A main keyboard has 96 slots for its keys and 16 for its key lock. Each slot has a pointer.
  constexpr int usedSlots = 96 + 16, firstUnusedPointer = keyPointers + pointerLength * usedSlots, endOfPointers = 768;
  EXPECT_TRUE(isFilled(firstUnusedPointer, endOfPointers, 0)) << "a pointer is left";
  EXPECT_TRUE(isFilled(slotAddress(usedSlots), flash::size, 0xFF)) << "the content of a slot is left";
}

// A setup has its list of devices from byte 128 to 141 of the flash, its pointers from 256 to 767, and what the keys
// send from 1024 on. All else is the keyboard's own, except for byte 6: it tells whether the setup was scanned or
// composed, and is not compared either.
TEST(FlashImage, IsComparedWithoutWhatIsTheKeyboardsOwn) {
  const FlashImage one{};
  FlashImage other{};
  const int scannedOrComposed = 6;
  const int beforeDeviceList = 5, behindDeviceList = 200, behindKeyPointers = 768;
  for (const int ignored : {scannedOrComposed, beforeDeviceList, behindDeviceList, behindKeyPointers})
    other[ignored] = 1;
  EXPECT_EQ(firstDifference(one, other), 0);
  const int inDeviceList = 130, inKeyText = 7000;
  other[inKeyText] = other[inDeviceList] = 1;
  EXPECT_EQ(firstDifference(one, other), inDeviceList);
}

// The heading has the codes of the main keyboard (D6), its display (17) and its key lock (04). A line begins with the
// address of its first byte: 0100:10 stands for 0110.
TEST(FlashImage, IsDumpedInLinesOfSixteenBytes) {
  FlashImage image{};
  image[6] = '1';
  const QStringList lines = flashDump(0, flash::size, image, codesOf("main display lock")).split("\r\n");
  ASSERT_EQ(lines.size(), 1 + flash::size / 16 + 1);  // the heading, and nothing behind the last line break
  EXPECT_EQ(lines[0], "'DeviceMap: D6  17  04  ");
  EXPECT_EQ(lines[1], "0000:00 00 00 00 00 00 00 31 00 00 00 00 00 00 00 00 00 ......1.........");
  EXPECT_EQ(lines[1 + 0x110 / 16].first(8), "0100:10 ");
}

// The first dump is to have 100 bytes, but begins only 12 bytes before the end. The second one begins behind the end.
TEST(FlashImage, IsDumpedUpToItsEndOnly) {
  const int inTheLastLine = flash::size - 12;
  EXPECT_EQ(flashDump(inTheLastLine, 100, {}, {}).count(u'\n'), 2) << "the heading and one line";
  EXPECT_TRUE(flashDump(flash::size, 16, {}, {}).isEmpty());
}

TEST(Hex, DumpsSixteenBytesALine) {
  EXPECT_EQ(hexDump(QByteArray(17, '\x0A')), QString("0A  ").repeated(16) + "\r\n0A  ");
}

// What is no hexadecimal number, or a larger one than 7FFFFFFF, gives -1.
TEST(Hex, ReadsAnyNumberThatAnIntegerCanHold) {
  constexpr int none = -1;
  const std::pair<QString, int> cases[] = {
      {" 1f ", 31}, {"", 0}, {"1G2", none}, {"07FFFFFFF", 2147483647}, {"80000000", none}};
  for (const auto& [text, value] : cases)
    EXPECT_EQ(parseHexNumber(text), value) << text.toStdString();
}

// The setup that a scan makes must be equal to the flash that was scanned. Each keyboard also reports an unknown device
// at the end of its chain. The scan passes over it.
TEST(Scan, FindsNoDifferenceToAKeyboardFromTheFactory) {
  for (const char* devices :
       {allDevices, "main dark-display chipcard reader1+2 extension", "main extension", "main lock reader2+3"}) {
    const QByteArray knownCodes = codesOf(devices);
    const Readout scanned{knownCodes + codesOf("unknown"), imageOf(simulator::factoryFlash(knownCodes))};
    Configuration setup;
    setup.setScannedChain(reportedChain(scanned.deviceCodes, scanned.image), scanned);
    EXPECT_EQ(devicesOf(setup.chain().deviceCodes()), devices);
    EXPECT_EQ(firstDifference(setup.setupImage(), scanned.image), 0) << devices;
    EXPECT_TRUE(setup.setupImage() == scanned.image) << devices;
  }
}

// As the codes that a keyboard reports.
std::vector<QByteArray> everyPossibleChain() {
  std::vector<QByteArray> chains;
  for (const char* main : {"main", "main display", "main lock", "main display lock"}) {
    for (const char* others : {"", "extension", "reader", "chipcard", "extension reader", "extension chipcard",
                               "reader chipcard", "extension reader chipcard"}) {
      QByteArray order = codesOf(others);
      std::ranges::sort(order);
      do
        chains.push_back(codesOf(main) + order);
      while (std::ranges::next_permutation(order).found);
    }
  }
  return chains;
}

struct ChangeOfModules {
  QByteArray whenWritten, now;  // the codes of the devices
  std::string name() const { return (devicesOf(whenWritten) + " > " + devicesOf(now)).toStdString(); }
};

// From the largest chain to each possible one, and the other way round.
std::vector<ChangeOfModules> changesOfModules() {
  const std::vector<QByteArray> chains = everyPossibleChain();
  EXPECT_EQ(chains.size(), 64);
  std::vector<ChangeOfModules> changes;
  for (const QByteArray& chain : chains) {
    changes.push_back({chains.back(), chain});
    changes.push_back({chain, chains.back()});
  }
  return changes;
}

// The modules of a keyboard have changed since its flash was written. A scan makes its chain from the modules that the
// keyboard reports now, and from the flash. Modules that the flash does not know get the keys of a new module.
TEST(Scan, FindsTheKeysOfEachModuleWhateverHasBeenAttachedSince) {
  for (const ChangeOfModules& change : changesOfModules()) {
    const Chain written = chainWithChangedKeys(change.whenWritten);
    const Chain scanned = reportedChain(change.now, imageOf(written));
    Chain expected = newChain(change.now);
    expected.copySettingsFrom(written);
    EXPECT_EQ(configurationText(scanned), configurationText(expected)) << change.name();
  }
}

// The modules of a keyboard have changed since its flash was written. The flash has the same keys as the open setup,
// but not those of the modules that were added. A scan makes its chain from the modules that the keyboard reports now,
// the flash and the open setup. So it must give all keys of the open setup.
TEST(Scan, TakesTheKeysThatTheFlashLacksFromTheOpenSetup) {
  for (const ChangeOfModules& change : changesOfModules()) {
    const FlashImage flash = imageOf(chainWithChangedKeys(change.whenWritten));
    const Chain openSetup = chainWithChangedKeys(change.now);
    const Chain scanned = reportedChain(change.now, flash, openSetup);
    EXPECT_EQ(configurationText(scanned), configurationText(openSetup)) << change.name();
  }
}

// Writing the open setup broke off, so the flash has the first blocks of the setup, and behind them those of a former
// one. However far the writing got, a scan must give the keys of the open setup and none that such a mixture suggests.
// reportedChain() is what a scan makes of the reported devices, the flash and the open setup.
TEST(Scan, TakesNoKeysFromAWriteThatBrokeOff) {
  FlashImage erased;
  erased.fill(0xFF);
  const struct {
    const char* name;
    FlashImage image;
  } formerFlashes[] = {
      {"an erased one", erased},
      {"one full of zeros", {}},
      {"that of a keyboard with a reader", imageOf(chainWithChangedKeys(codesOf("main display lock reader")))},
      {"that of a keyboard with a chip-card unit", imageOf(chainWithChangedKeys(codesOf("main chipcard extension")))},
  };
  for (const char* devices : {allDevices, "main display lock chipcard extension", "main extension chipcard"}) {
    const Chain openSetup = chainWithChangedKeys(codesOf(devices));
    for (auto [name, image] : formerFlashes) {
      for (int written = flash::deviceList.start; written < flash::keyTables.end(); written += flash::blockLength) {
        const Chain scanned = reportedChain(codesOf(devices), image, openSetup);
        EXPECT_EQ(configurationText(scanned), configurationText(openSetup))
            << devices << ", written up to " << written << ", former flash: " << name;
        std::copy_n(imageOf(openSetup).begin() + written, flash::blockLength, image.begin() + written);
      }
    }
  }
}

// The order is compared only for the modules that are both in the setup and attached. It leaves out the display and the
// key lock, which are parts of the main keyboard. An unknown device is passed over.
TEST(Mismatch, NamesWhatAKeyboardHasOtherwise) {
  using enum Mismatch;
  const Chain setup = newChain(codesOf("main display extension reader"));
  const struct {
    const char* reported;
    std::map<Mismatch, QString> expected;
  } cases[] = {
      {"main display extension reader", {}},
      {"main display extension unknown reader", {}},
      {"main extension", {{NotAttached, "display reader"}}},
      {"", {{NotAttached, "main display extension reader"}}},
      {"main display lock extension reader chipcard", {{NotInSetup, "lock chipcard"}}},
      {"main display chipcard reader extension", {{NotInSetup, "chipcard"}, {DifferentOrder, "main reader extension"}}},
      {"main dark-display extension reader1+2", {{DifferentSetting, "dark-display reader1+2"}}},
  };
  for (const auto& [reported, expected] : cases) {
    std::map<Mismatch, QString> found;
    for (const auto& [mismatch, devices] : compareDevices(setup, codesOf(reported))) {
      QByteArray codes;
      for (const Device* device : devices)
        codes += char(device->code);
      found[mismatch] = devicesOf(codes);
    }
    EXPECT_EQ(found, expected) << reported;
  }
}

// reportedChain() is what a scan makes of the reported devices and an empty flash. A device is refused if it comes
// before the main keyboard or is of a kind that the chain has already. A display that does not come right behind the
// main keyboard is a syntax error.
TEST(Scan, RefusesDevicesThatMakeNoChain) {
  const std::pair<const char*, Message> cases[] = {{"extension main", deviceRefused},
                                                   {"main reader1+2 reader", deviceRefused},
                                                   {"main extension display", syntaxError},
                                                   {"display main", syntaxError}};
  for (const auto& [devices, reason] : cases) {
    try {
      reportedChain(codesOf(devices), {});
      ADD_FAILURE() << devices;
    } catch (const Failure& failure) {
      EXPECT_EQ(failure.message.number, reason.number) << devices;
    }
  }
}

// The flash is full of nonsense. What a scan makes of it must still give a setup file that can be read again.
TEST(Scan, MakesOfAnyFlashAChainThatCanBeSaved) {
  for (const int step : {0, 7, 37, 101}) {
    SCOPED_TRACE("each byte is the one before it plus " + std::to_string(step));
    FlashImage anything;
    for (int address = 0; address < flash::size; ++address)
      anything[address] = quint8(255 + address * step);
    const Chain scanned = reportedChain(codesOf("main display lock extension chipcard"), anything);
    Chain read;
    ASSERT_FALSE(parseConfiguration(configurationText(scanned) + "\r\n", read));
    EXPECT_EQ(read.record(MainKeyboard).keyMap, scanned.record(MainKeyboard).keyMap);
    EXPECT_EQ(read.record(Extension).keyMap, scanned.record(Extension).keyMap);
  }
}

// The key map of a chip-card unit: four rows of four keys, and two switches that are no keys.
QByteArray keyMap(QByteArray rows) {
  return rows.replace(" / ", "");
}

// 1 is a single key, 2 a tall, 3 a wide one, and 4 takes two by two places. 0 is switched off or covered, and a blank
// no key. What stands behind the fourth row does not belong to the grid. Places count from 0, row by row.
TEST(KeyGrid, OffersTheShapesThatThereIsRoomFor) {
  const struct {
    const char* rows;
    int place;
    const char* allowed;
  } cases[] = {
      {"1111 / 1111 / 1111 / 1111 / XX", 0, "1234"},  // in the first corner, among single keys
      {"1111 / 1111 / 1111 / 1111 / XX", 3, "12"},    // at the end of a row
      {"1111 / 1111 / 1111 / 1111 / XX", 15, "1"},    // in the last corner
      {"1111 / 1111 / 1111 / 1111 / 11", 12, "13"},   // in the last row
      {"1211 / 1011 / 1111 / 1111 / XX", 4, "12"},    // beside the lower half of a tall key
      {"1111 / 3011 / 1111 / 1111 / XX", 1, "13"},    // above the right half of a wide key
      {"3011 / 0011 / 1111 / 1111 / XX", 0, "1234"},  // a wide key above two that are switched off
      {"3011 / 1301 / 1111 / 1111 / XX", 0, "123"},   // a wide key above half of another one
      {"1111 / 1 11 / 1111 / 1111 / XX", 0, "123"},   // no key diagonally below
      {"4011 / 0011 / 1111 / 1111 / XX", 0, "1234"},  // the largest key itself
      {"0111 / 1111 / 1111 / 1111 / XX", 0, ""},      // a key that is switched off
  };
  for (const auto& [rows, place, allowed] : cases)
    EXPECT_EQ(KeyGrid(keyMap(rows), {4, 4}).allowedShapes(place), allowed) << rows << ", place " << place;
}

// 1 is a single key, 2 a tall one, and 4 takes two by two places. 0 is switched off or covered. The places count from
// 0, row by row. XX stands for two switches, which are no keys.
TEST(KeyGrid, GivesCoveredKeysBackAsTheyWere) {
  const QByteArray secondIsOff = "1011 / 1111 / 1111 / 1111 / XX";
  KeyGrid grid(keyMap(secondIsOff), {4, 4});
  EXPECT_TRUE(grid.isTopLeftOfKey(1)) << "the second key is off, but not covered";
  grid.setShape(0, key::quadruple);
  EXPECT_EQ(grid.keyMap(), keyMap("4011 / 0011 / 1111 / 1111 / XX"));
  EXPECT_FALSE(grid.isTopLeftOfKey(1)) << "the second key is covered";
  grid.setShape(0, key::vertical);
  EXPECT_EQ(grid.keyMap(), keyMap("2011 / 0111 / 1111 / 1111 / XX"));
  grid.setShape(0, key::unused);
  EXPECT_EQ(grid.keyMap(), keyMap("0011 / 1111 / 1111 / 1111 / XX"));

  grid.setShape(1, key::single);
  grid.setShape(0, key::single);
  grid.setShape(0, key::horizontal);
  grid.setShape(0, key::single);
  EXPECT_EQ(grid.keyMap(), keyMap("1111 / 1111 / 1111 / 1111 / XX")) << "the second key was on when it was covered";
}

// In twips. A gap follows each module, also the last one. An empty row is as wide as a main keyboard without its gap.
TEST(Row, LaysTheModulesSideBySideWithAGap) {
  constexpr int mainKeyboard = 2940, extension = 2070, gap = 20;
  EXPECT_EQ(rowSizeInTwips({}).width(), mainKeyboard) << "an empty row has room for its first module";
  EXPECT_EQ(rowSizeInTwips(chainOf({MainKeyboard, Extension})).width(), mainKeyboard + gap + extension + gap);
}

// In twips. The display and the key lock have their places on the picture of the main keyboard, which has a margin.
TEST(Row, ShowsDisplayAndKeyLockOnTheMainKeyboard) {
  constexpr int leftOfKeyboard = 0, gapAboveRow = 20;
  const auto placeInRow = [](Picture picture) { return boundsOf(devicePictures()[int(picture)], leftOfKeyboard); };
  const QRect keyboard = placeInRow(Picture::MainKeyboard), display = placeInRow(Picture::Display),
              keyLock = placeInRow(Picture::KeyLock);
  EXPECT_EQ(keyboard.topLeft(), QPoint(leftOfKeyboard, gapAboveRow));
  EXPECT_TRUE(keyboard.contains(display));
  EXPECT_TRUE(keyboard.contains(keyLock));
  const QPoint margin(20, 20), displayOnPicture(2340, 0), keyLockOnPicture(550, 350);
  EXPECT_EQ(display.topLeft() - keyboard.topLeft(), displayOnPicture + margin);
  EXPECT_EQ(keyLock.topLeft() - keyboard.topLeft(), keyLockOnPicture + margin);
}

// Behind the main keyboard lie the extension from 2960 to 5030, the chip-card unit from 5050 to 6190 and the card
// reader from 6210 to 6885, in twips from the left end of the row.
TEST(Row, PutsADroppedModuleBeforeTheOneWhoseLeftHalfItHits) {
  const Chain chain = chainOf({MainKeyboard, Extension, ChipCardUnit, CardReader});
  const int extension = chain.indexOf(Extension), chipCard = extension + 1, reader = extension + 2, end = chain.size();
  const std::pair<QPoint, int> drops[] = {
      {{10, 100}, extension},    // on the main keyboard, which stays the first
      {{3900, 100}, extension},  // on the left half of the extension
      {{4100, 100}, chipCard},   // on its right half
      {{5300, 100}, chipCard},   // on the left half of the chip-card unit
      {{5300, 1500}, reader},    // on its keypad, which counts as the right half
      {{6300, 100}, reader},     // on the left half of the reader
      {{6800, 100}, end},        // on its right half, with no module behind it
  };
  for (const auto& [point, index] : drops)
    EXPECT_EQ(dropIndex(chain, point), index) << point.x() << ", " << point.y();
}

}  // namespace
}  // namespace keyboard_setup

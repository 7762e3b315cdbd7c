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

TEST(Chain, BeginsWithTheMainKeyboardAndHasNoKindTwice) {
  EXPECT_THROW(chainOf({Extension}), Failure);
  EXPECT_THROW(chainOf({MainKeyboard, MainKeyboard}), Failure);
  Chain chain = chainOf({MainKeyboard, CardReader});
  for (const char code : codesOf("main display dark-display lock reader reader1+2 reader2+3"))
    EXPECT_FALSE(chain.addDevice(quint8(code))) << devicesOf({1, code}).toStdString();
  EXPECT_EQ(devicesOf(chain.deviceCodes()), "main display lock reader");
}

TEST(Chain, RefusesCodesAndIndexesThatDoNotExist) {
  Chain chain = chainOf({MainKeyboard, CardReader});
  for (const int unknownCode : {0, 99, 255})
    EXPECT_FALSE(chain.addDevice(quint8(unknownCode))) << unknownCode;
  const int behindTheLast = chain.size();
  EXPECT_FALSE(chain.removeDevice(behindTheLast));
  EXPECT_FALSE(chain.moveDevice(behindTheLast - 1, behindTheLast));
  EXPECT_EQ(devicesOf(chain.deviceCodes()), "main display lock reader");
}

TEST(Chain, MovesAModuleBeforeAnotherUnlessItStandsThere) {
  Chain chain = chainOf({MainKeyboard, Extension, CardReader, ChipCardUnit});
  const int extension = chain.indexOf(Extension), reader = extension + 1, chipCard = extension + 2;
  EXPECT_FALSE(chain.addOrMoveBefore(Extension, extension));
  EXPECT_FALSE(chain.addOrMoveBefore(Extension, reader));
  EXPECT_TRUE(chain.addOrMoveBefore(Extension, chipCard));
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
  chain.addOrMoveBefore(Extension, chain.size());
  chain.addOrMoveBefore(ChipCardUnit, chain.indexOf(CardReader));
  EXPECT_EQ(slotsBefore(chain),
            (std::vector{0, main, main, mainAndLock, mainAndLock + chipCard, mainAndLock + chipCard + reader}));
  chain.removeModule(ChipCardUnit);
  EXPECT_EQ(slotsBefore(chain), (std::vector{0, main, main, mainAndLock, mainAndLock + reader}));
}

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

// A letter counts two bytes from "a", a number sixteen from 1; FF stands for a key without a contact.
TEST(PointerOffsets, ComeFromTheNamesOfTheContacts) {
  EXPECT_EQ(pointerOffsetsOf("a1 ,B1 ,   ,h1,a2 ,h12"), bytes("00 02 FF 0E 10 BE").leftJustified(16, '\xFF'));
  for (const char* malformed : {"1a,b1", "a1b,c1", "a ,b1"})
    EXPECT_TRUE(pointerOffsetsOf(malformed).isEmpty()) << malformed;
  EXPECT_THROW(pointerOffsetsOf("a17"), platform::RunTimeError);  // 256 is more than a byte holds
}

// None of its settings is the usual one.
Chain chainWithUnusualSettings() {
  Chain chain = chainOf({MainKeyboard, ChipCardUnit, CardReader});
  chain.record(MainKeyboard).fiscal = false;
  chain.record(Display).device = findDevice(quint8(codesOf("dark-display").front()));
  chain.record(ChipCardUnit).keyMap = "402100013011 110XX";
  chain.record(CardReader).device = findDevice(quint8(codesOf("reader2+3").front()));
  chain.record(CardReader).separators = {u'=', u'^', u'_'};
  return chain;
}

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

// [QK096] is the main keyboard.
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

// [QK096] is the main keyboard with its display and its lock, [QK064] the extension, [MCR] the card reader and [ICCR]
// the chip-card unit.
TEST(ConfigFile, StopsAtTheFirstErrorAndSaysWhere) {
  const struct {
    const char* text;
    Message reason;
    int line;         // 0: the file as a whole
    int devicesRead;  // before the error
  } cases[] = {
      {"\r\n\r\n", noLines, 0, 0},
      {"[Keystrel]\n\n[QK064]\n", deviceRefused, 2, 0},  // without a main keyboard; empty lines do not count
      {"[QK096]\n[MCR]\n[MCR]\n", deviceRefused, 3, 4},
      {"Fiscal = YES\n", syntaxError, 1, 0},  // before its section
      {"[QK096]\nFiscal = maybe\n", syntaxError, 2, 3},
      {"[QK096]\n [MCR]\n", syntaxError, 2, 3},  // not at the beginning of its line
      {"[QK096]\n[MCR\n", syntaxError, 2, 3},
      {"[QK096]\n[MCR]\nBacklight = NO\n", syntaxError, 3, 4},  // in another section than its own
      {"[QK096]\n[MCR]\nTracks = 1\n", syntaxError, 3, 4},
      {"[QK096]\n[MCR]\nTrack1Sep =\n", syntaxError, 3, 4},
      {"[QK096]\n[MCR]\nTrack1Sep = ab\n", syntaxError, 3, 4},
      {"[QK096]\n[ICCR]\nKeyMap = SSSSSSSS _\nSSSSSSS\n", syntaxError, 4, 4},  // 15 keys, and there are 16
      {"[QK096]\nFiscal = NO\n", endMissing, 0, 3},                            // no empty line
      {"[QK096]\nKeyMap = SS _\n\n", endMissing, 2, 3},                        // no next line of the value
  };
  for (const auto& [text, reason, line, devicesRead] : cases) {
    Chain chain;
    const TextError error = parseConfiguration(text, chain).value_or(TextError{});
    EXPECT_EQ(error.reason.number, reason.number) << text;
    EXPECT_EQ(error.line, line) << text;
    EXPECT_EQ(chain.size(), devicesRead) << text;
  }
}

// The chip-card unit has four rows of four keys. V is a tall key, H a wide one and Q one of four places, each of which
// has the letter.
TEST(ConfigFile, TakesAKeyMapOnlyIfEveryLargeKeyIsWhole) {
  const std::pair<QString, bool> keyMaps[] = {
      {"SSSS SSSS SSSV SSSV", true},  {"SSSS SSSS SSSS VSSS", false}, {"SSSH HSSS SSSS SSSS", false},
      {"QQSS QSSS SSSS SSSS", false}, {"SSSS SSSS SSSS SSS1", false},
  };
  for (const auto& [keys, isWhole] : keyMaps) {
    Chain chain;
    const TextError error =
        parseConfiguration("[QK096]\n[ICCR]\nKeyMap = " + QString(keys).remove(u' ') + "\n\n", chain)
            .value_or(TextError{});
    EXPECT_EQ(error.reason.number, isWhole ? 0 : syntaxError.number) << keys.toStdString();
    EXPECT_EQ(error.line, isWhole ? 0 : 3) << keys.toStdString();
    EXPECT_TRUE(chain.has(ChipCardUnit));
  }
}

TEST(SetupIni, GivesTheLanguageThatWasChosenIfItsCodeIsSafeInAPath) {
  const std::pair<const char*, const char*> cases[] = {
      // Other sections do not count, whatever is in them.
      {"[LANG0]\nEXT=GER\n[Choose]\next = fra\nOTHER=\n[REG_KEYS]\nRK_REG_KEY =\nrubbish\n[\n", "FRA"},
      {"[LANG0]\nEXT=GER\n", "ENG"},  // none was chosen
      {"[CHOOSE]\nEXT=ITA\nEXT=/../X\n", "ENG"},
  };
  for (const auto& [text, expected] : cases) {
    QString code = "ENG";
    const std::optional<TextError> error = parseLanguageChoice(text, code);
    EXPECT_FALSE(error) << text;
    EXPECT_EQ(code, expected);
  }
}

// A line has the settings 9600,n,8,1 until it is given others. Those from the file have capitals.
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
    ChosenLine line;
    EXPECT_EQ(parsePortSettings("[PORT SETTING]\n" + keys, line).value_or(TextError{}).line, errorLine);
    EXPECT_EQ(line.number, port);
    EXPECT_EQ(line.settings(), expected);
  }
}

TEST(ChosenLine, KeepsItsSettingsWhenNewOnesAreNotValid) {
  ChosenLine line;
  line.setSettingsIfValid("19200,e,7,2");
  for (const char* invalid : {"96000,n,8,1", "9600,x,8,1", "9600,n,6,1", "96,n,8,1"})
    line.setSettingsIfValid(invalid);
  EXPECT_EQ(line.settings(), "19200,e,7,2");
}

TEST(FlashImage, TellsInByte6ThatItWasComposedAndNotScanned) {
  const char composed = '1';
  const QByteArray firstBytes = bytesAt(imageOf(chainOf({MainKeyboard})), 0, 8);
  EXPECT_EQ(firstBytes, QByteArray(6, '\0') + composed + '\0');
}

// A main keyboard always brings its display and its key lock.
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

// Of a contact such as "a1". The pointers of a device begin where its slots do.
int pointerAddress(int firstSlot, const char* contact) {
  return keyPointers + pointerLength * (firstSlot + (contact[0] - 'a') + 8 * (contact[1] - '1'));
}

// A pointer holds the address of the key's slot, and in its two top bits the shape.
TEST(FlashImage, PointsFromEachContactToTheSlotOfItsKey) {
  constexpr int tall = 0x4000, wide = 0x8000, noKey = 1;
  constexpr int keyLock = 96;  // its first slot
  Chain chain = chainOf({MainKeyboard});
  chain.record(MainKeyboard).keyMap[0] = key::vertical;
  chain.record(MainKeyboard).keyMap[12] = key::unused;  // covered by the tall key above
  const std::pair<int, int> pointers[] = {
      {pointerAddress(0, "h6"), slotAddress(0) + tall},   // the contact of the first key
      {pointerAddress(0, "a2"), slotAddress(1)},          // of the second one
      {pointerAddress(0, "b1"), noKey},                   // of the covered key
      {pointerAddress(0, "d7"), slotAddress(82) + wide},  // of a key that is wide from the factory
      {pointerAddress(keyLock, "h1"), slotAddress(keyLock)},
  };
  const FlashImage image = imageOf(chain);
  for (const auto& [address, pointer] : pointers)
    EXPECT_EQ(256 * image[address] + image[address + 1], pointer) << address;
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

// The key lock has eleven contacts. Two of them belong to no position.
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
// behind it, and as its separator.
TEST(FlashImage, HoldsWhatIsSentForACard) {
  const FlashImage image = imageOf(chainOf({MainKeyboard, CardReader, ChipCardUnit}));
  constexpr int reader = 112, secondTrack = reader + 5, thirdTrack = reader + 8;
  EXPECT_EQ(contentOfSlot(reader + 1, image), "<reader>N<end>") << "a card that could not be read";
  EXPECT_EQ(contentOfSlot(secondTrack, image), "<reader>2");
  EXPECT_EQ(contentOfSlot(secondTrack + 1, image), "<end>");
  EXPECT_EQ(contentOfSlot(thirdTrack + 2, image), "^");

  constexpr int chipCardUnit = 128, itsSwitches = chipCardUnit + 16;
  EXPECT_EQ(contentOfSlot(itsSwitches, image), "<chip card>Y<end>");
  EXPECT_EQ(contentOfSlot(itsSwitches + 1, image), "<chip card>N<end>");
}

TEST(FlashImage, KeepsNothingOfAFormerChain) {
  Configuration configuration;
  configuration.setChain(chainOf({MainKeyboard, CardReader, ChipCardUnit, Extension}));
  configuration.setChain(chainOf({MainKeyboard}));
  const auto isFilled = [&](int from, int to, quint8 value) {
    return std::ranges::count(std::span(configuration.setupImage()).subspan(from, to - from), value) == to - from;
  };
  // A main keyboard has 96 slots for its keys and 16 for its key lock. Each slot has a pointer.
  constexpr int usedSlots = 96 + 16, firstUnusedPointer = keyPointers + pointerLength * usedSlots, endOfPointers = 768;
  EXPECT_TRUE(isFilled(firstUnusedPointer, endOfPointers, 0));
  EXPECT_TRUE(isFilled(slotAddress(usedSlots), flash::size, 0xFF));
}

TEST(FlashImage, IsComparedWithoutWhatIsTheKeyboardsOwn) {
  const FlashImage one{};
  FlashImage other{};
  const int howItCameAbout = 6;  // is no difference either
  const int beforeDeviceList = 5, behindDeviceList = 200, behindKeyPointers = 768;
  for (const int ignored : {howItCameAbout, beforeDeviceList, behindDeviceList, behindKeyPointers})
    other[ignored] = 1;
  EXPECT_EQ(configurationDifferenceOrZero(one, other), 0);
  const int inDeviceList = 130, inKeyText = 7000;
  other[inKeyText] = other[inDeviceList] = 1;
  EXPECT_EQ(configurationDifferenceOrZero(one, other), inDeviceList);
}

// A line begins with the address of its first byte: 0100:10 stands for 0110.
TEST(FlashImage, IsDumpedInLinesOfSixteenBytes) {
  FlashImage image{};
  image[6] = '1';
  const QStringList lines = flashDump(0, 8192, image, codesOf("main display lock")).split("\r\n");
  ASSERT_EQ(lines.size(), 1 + 8192 / 16 + 1);  // the heading, and nothing behind the last line break
  EXPECT_EQ(lines[0], "'DeviceMap: D6  17  04  ");
  EXPECT_EQ(lines[1], "0000:00 00 00 00 00 00 00 31 00 00 00 00 00 00 00 00 00 ......1.........");
  EXPECT_EQ(lines[1 + 0x110 / 16].first(8), "0100:10 ");
}

TEST(FlashImage, IsDumpedUpToItsEndOnly) {
  EXPECT_EQ(flashDump(8180, 100, {}, {}).count(u'\n'), 2);  // the heading and one line
  EXPECT_TRUE(flashDump(8192, 16, {}, {}).isEmpty());
}

TEST(Hex, DumpsSixteenBytesALine) {
  EXPECT_EQ(hexDump(QByteArray(17, '\x0A')), QString("0A  ").repeated(16) + "\r\n0A  ");
}

TEST(Hex, ReadsAnyNumberThatAnIntegerCanHold) {
  constexpr int none = -1;
  const std::pair<QString, int> cases[] = {
      {" 1f ", 31}, {"", 0}, {"1G2", none}, {"07FFFFFFF", 2147483647}, {"80000000", none}};
  for (const auto& [text, value] : cases)
    EXPECT_EQ(hexNumber(text), value) << text.toStdString();
}

// Each keyboard also reports an unknown device at the end of its chain. The scan passes over it.
TEST(Scan, FindsNoDifferenceToAKeyboardFromTheFactory) {
  for (const char* devices :
       {allDevices, "main dark-display chipcard reader1+2 extension", "main extension", "main lock reader2+3"}) {
    const QByteArray knownCodes = codesOf(devices);
    const Readout scanned{knownCodes + codesOf("unknown"), imageOf(simulator::factoryFlash(knownCodes))};
    Configuration setup;
    setup.setScannedChain(reportedChain(scanned.deviceCodes, scanned.image), scanned);
    EXPECT_EQ(devicesOf(setup.chain().deviceCodes()), devices);
    EXPECT_EQ(configurationDifferenceOrZero(setup.setupImage(), scanned.image), 0) << devices;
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

// The modules of a keyboard have changed since its flash was written. A scan finds the keys of each module that the
// flash knows. The others get the keys of a new module.
TEST(Scan, FindsTheKeysOfEachModuleWhateverHasBeenAttachedSince) {
  for (const ChangeOfModules& change : changesOfModules()) {
    const Chain written = chainWithChangedKeys(change.whenWritten);
    const Chain scanned = reportedChain(change.now, imageOf(written));
    Chain expected = reportedChain(change.now, {});
    expected.copySettingsFrom(written);
    EXPECT_EQ(configurationText(scanned), configurationText(expected)) << change.name();
  }
}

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
TEST(Scan, TakesNoKeysFromAWriteThatBrokeOff) {
  FlashImage erased;
  erased.fill(0xFF);
  const FlashImage formerFlashes[] = {erased,
                                      {},
                                      imageOf(chainWithChangedKeys(codesOf("main display lock reader"))),
                                      imageOf(chainWithChangedKeys(codesOf("main chipcard extension")))};
  for (const char* devices : {allDevices, "main display lock chipcard extension", "main extension chipcard"}) {
    const Chain openSetup = chainWithChangedKeys(codesOf(devices));
    for (FlashImage flash : formerFlashes) {
      for (int written = flash::deviceList.start; written < flash::keyTables.end(); written += flash::blockLength) {
        const Chain scanned = reportedChain(codesOf(devices), flash, openSetup);
        EXPECT_EQ(configurationText(scanned), configurationText(openSetup)) << devices << ", written up to " << written;
        std::copy_n(imageOf(openSetup).begin() + written, flash::blockLength, flash.begin() + written);
      }
    }
  }
}

TEST(Mismatch, NamesWhatAKeyboardHasOtherwise) {
  using enum Mismatch;
  const Chain setup = reportedChain(codesOf("main display extension reader"), {});
  const struct {
    const char* reported;
    std::map<Mismatch, QString> expected;
  } cases[] = {
      {"main display extension reader", {}},
      {"main display extension unknown reader", {}},
      {"main extension", {{NotAttached, "display reader"}}},
      {"", {{NotAttached, "main display extension reader"}}},
      {"main display lock extension reader chipcard", {{NotInSetup, "lock chipcard"}}},
      {"main display chipcard reader extension", {{NotInSetup, "chipcard"}, {OtherOrder, "main reader extension"}}},
      {"main dark-display extension reader1+2", {{OtherSetting, "dark-display reader1+2"}}},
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

// The main keyboard comes first, its display right behind it, and no kind twice.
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

TEST(Scan, MakesOfAnyFlashAChainThatCanBeSaved) {
  for (const int step : {0, 7, 37, 101}) {
    FlashImage anything;
    for (int address = 0; address < flash::size; ++address)
      anything[address] = quint8(255 + address * step);
    const Chain scanned = reportedChain(codesOf("main display lock extension chipcard"), anything);
    Chain read;
    ASSERT_FALSE(parseConfiguration(configurationText(scanned) + "\r\n", read)) << step;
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
      {"1111 / 1111 / 1111 / 1111 / XX", 0, "1234"}, {"1111 / 1111 / 1111 / 1111 / XX", 3, "12"},
      {"1111 / 1111 / 1111 / 1111 / XX", 15, "1"},   {"1111 / 1111 / 1111 / 1111 / 11", 12, "13"},
      {"1211 / 1011 / 1111 / 1111 / XX", 4, "12"},   {"1111 / 3011 / 1111 / 1111 / XX", 1, "13"},
      {"3011 / 0011 / 1111 / 1111 / XX", 0, "1234"}, {"3011 / 1301 / 1111 / 1111 / XX", 0, "123"},
      {"1111 / 1 11 / 1111 / 1111 / XX", 0, "123"},  {"4011 / 0011 / 1111 / 1111 / XX", 0, "1234"},
      {"0111 / 1111 / 1111 / 1111 / XX", 0, ""},
  };
  for (const auto& [rows, place, allowed] : cases)
    EXPECT_EQ(KeyGrid(keyMap(rows), {4, 4}).allowedShapes(place), allowed) << rows << ", place " << place;
}

// 1 is a single key, 2 a tall one, and 4 takes two by two places. 0 is switched off or covered. The places count from
// 0, row by row.
TEST(KeyGrid, GivesCoveredKeysBackAsTheyWere) {
  const QByteArray secondIsOff = "1011 / 1111 / 1111 / 1111 / XX";
  KeyGrid grid(keyMap(secondIsOff), {4, 4});
  EXPECT_TRUE(grid.isTopLeftOfKey(1));
  grid.setType(0, key::quadruple);
  EXPECT_EQ(grid.keyMap(), keyMap("4011 / 0011 / 1111 / 1111 / XX"));
  EXPECT_FALSE(grid.isTopLeftOfKey(1)) << "it is covered";
  grid.setType(0, key::vertical);
  EXPECT_EQ(grid.keyMap(), keyMap("2011 / 0111 / 1111 / 1111 / XX"));
  grid.setType(0, key::unused);
  EXPECT_EQ(grid.keyMap(), keyMap("0011 / 1111 / 1111 / 1111 / XX"));

  grid.setType(1, key::single);
  grid.setType(0, key::single);
  grid.setType(0, key::horizontal);
  grid.setType(0, key::single);
  EXPECT_EQ(grid.keyMap(), keyMap("1111 / 1111 / 1111 / 1111 / XX")) << "the second key was on when it was covered";
}

TEST(Row, LaysTheModulesSideBySideWithAGap) {
  constexpr int mainKeyboard = 2940, extension = 2070, gap = 20;
  EXPECT_EQ(rowSize({}).width(), mainKeyboard);  // the room for its first module
  EXPECT_EQ(rowSize(chainOf({MainKeyboard, Extension})).width(), mainKeyboard + gap + extension + gap);
}

TEST(Row, ShowsDisplayAndKeyLockOnTheMainKeyboard) {
  constexpr int leftOfKeyboard = 0;
  const auto placeInRow = [](Picture picture) { return placeOf(pictures()[int(picture)], leftOfKeyboard); };
  const QRect keyboard = placeInRow(Picture::MainKeyboard), display = placeInRow(Picture::Display),
              keyLock = placeInRow(Picture::KeyLock);
  EXPECT_EQ(keyboard.topLeft(), QPoint(leftOfKeyboard, 20));
  EXPECT_TRUE(keyboard.contains(display));
  EXPECT_TRUE(keyboard.contains(keyLock));
  // In twips, as they are drawn on the picture of the keyboard, which has a margin of 20.
  const QPoint margin(20, 20);
  EXPECT_EQ(display.topLeft() - keyboard.topLeft(), QPoint(2340, 0) + margin);
  EXPECT_EQ(keyLock.topLeft() - keyboard.topLeft(), QPoint(550, 350) + margin);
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
      {{6800, 100}, end},
  };
  for (const auto& [point, index] : drops)
    EXPECT_EQ(dropIndex(chain, point), index) << point.x() << ", " << point.y();
}

}  // namespace
}  // namespace keyboard_setup

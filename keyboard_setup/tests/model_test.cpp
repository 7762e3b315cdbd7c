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

QByteArray bytesAt(const Image& image, int address, int count) {
  return {reinterpret_cast<const char*>(image.data()) + address, count};
}

Image imageOf(const QByteArray& flash) {
  Image image;
  std::ranges::copy(flash, image.begin());
  return image;
}

Image imageOf(const Chain& chain) {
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
  constexpr int mainKeys = 96, extensionKeys = 64, chipCardKeys = 16;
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
  EXPECT_FALSE(parseConfiguration(text + "\r\n", read));
  EXPECT_TRUE(read == chain);
}

TEST(ConfigFile, IsRefusedWhereverItWasCut) {
  const QString file = configurationText(chainWithUnusualSettings()) + "\r\n";
  for (qsizetype length = 0; length < file.size(); ++length) {
    Chain read;
    EXPECT_TRUE(parseConfiguration(file.first(length), read)) << "cut behind " << length << " characters";
  }
}

TEST(ConfigFile, MayHaveSectionsAndKeysThatNobodyKnows) {
  Chain chain;
  EXPECT_FALSE(parseConfiguration(
      "[Keystrel]\nVersion = 1.0\n[Other]\nColour = red\n[qk096]\nfiscal=yes\nbacklight=yes\n\n", chain));
  EXPECT_EQ(devicesOf(chain.deviceCodes()), "main display lock");
}

TEST(ConfigFile, HasADisplayOnlyWithALineForItsBacklight) {
  Chain chain;
  // Without this line a main keyboard and a card reader.
  EXPECT_FALSE(parseConfiguration("[QK096]\n[MCR]\n\n", chain));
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
    EXPECT_FALSE(parseLanguageChoice(text, code)) << text;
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
  const auto listOf = [](const Image& image) { return std::vector<int>(&image[deviceList], &image[deviceList + 14]); };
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
  const Image image = imageOf(chain);
  for (const auto& [address, pointer] : pointers)
    EXPECT_EQ(256 * image[address] + image[address + 1], pointer) << address;
}

// The text of a key stands in its slot between marks, the first of which tells the device. From the factory a key sends
// its number, and the key lock a digit for each of its positions.
TEST(FlashImage, HoldsWhatEachKeySends) {
  constexpr int keyLock = 96, cardReader = 112, chipCardUnit = 128, extension = 160;  // their first slots
  const QByteArray fromKey = "\x82", fromLock = "\xA2", fromReader = "\xC2", fromChipCard = "\xE2", end = "\x83";
  const QByteArray beginningOfSlot = "\x02\x0C";
  const std::pair<int, QByteArray> sent[] = {
      {0, fromKey + "1" + end},
      {2, fromKey + end},  // a place without a key
      {keyLock, fromLock + "7" + end},
      {keyLock + 7, fromLock + "6" + end},
      {keyLock + 10, fromLock + "8" + end},
      {cardReader + 1, fromReader + "N" + end},  // a card that could not be read
      {cardReader + 5, fromReader + "2"},        // before the second track
      {cardReader + 6, end},                     // behind it
      {cardReader + 10, "^"},                    // the separator
      {chipCardUnit, fromKey + "97" + end},      // the main keyboard has 96 keys
      {chipCardUnit + 16, fromChipCard + "Y" + end},
      {chipCardUnit + 17, fromChipCard + "N" + end},
      {extension, fromKey + "115" + end},  // 18 further
  };
  const Image image = imageOf(chainOf({MainKeyboard, CardReader, ChipCardUnit, Extension}));
  const auto contentOf = [&](int slot) { return bytesAt(image, slotAddress(slot), slotLength).toHex(' '); };
  for (const auto& [slot, text] : sent)
    EXPECT_EQ(contentOf(slot), (beginningOfSlot + text).leftJustified(slotLength, '\0').toHex(' ')) << slot;
  const int lockKeyWithoutText = keyLock + 8, behindLastLockKey = keyLock + 11;
  EXPECT_EQ(contentOf(lockKeyWithoutText), QByteArray(slotLength, '\0').toHex(' '));
  EXPECT_EQ(contentOf(behindLastLockKey), QByteArray(slotLength, '\xFF').toHex(' '));
}

TEST(FlashImage, KeepsNothingOfAFormerChain) {
  Configuration configuration;
  configuration.setChain(chainOf({MainKeyboard, CardReader, ChipCardUnit, Extension}));
  configuration.setChain(chainOf({MainKeyboard}));
  const auto isFilled = [&](int from, int to, quint8 value) {
    return std::ranges::count(std::span(configuration.setupImage()).subspan(from, to - from), value) == to - from;
  };
  constexpr int slotsOfMainKeyboard = 96 + 16, endOfPointers = 768;
  EXPECT_TRUE(isFilled(pointerAddress(slotsOfMainKeyboard, "a1"), endOfPointers, 0));
  EXPECT_TRUE(isFilled(slotAddress(slotsOfMainKeyboard), flash::size, 0xFF));
}

TEST(FlashImage, IsComparedWithoutWhatIsTheKeyboardsOwn) {
  const Image one{};
  Image other{};
  const int howItCameAbout = 6;  // is no difference either
  const int beforeDeviceList = 5, behindDeviceList = 200, behindKeyPointers = 768;
  for (const int ignored : {howItCameAbout, beforeDeviceList, behindDeviceList, behindKeyPointers})
    other[ignored] = 1;
  EXPECT_EQ(firstDifferenceOrZero(one, other), 0);
  const int inDeviceList = 130, inKeyText = 7000;
  other[inKeyText] = other[inDeviceList] = 1;
  EXPECT_EQ(firstDifferenceOrZero(one, other), inDeviceList);
}

// A line begins with the address of its first byte: 0100:10 stands for 0110.
TEST(FlashImage, IsDumpedInLinesOfSixteenBytes) {
  Image image{};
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

TEST(Scan, FindsNoDifferenceToAKeyboardFromTheFactory) {
  for (const char* devices :
       {allDevices, "main dark-display chipcard reader1+2 extension", "main extension", "main lock reader2+3"}) {
    const QByteArray codes = codesOf(devices);
    const Image flash = imageOf(simulator::factoryFlash(codes));
    Configuration configuration;
    configuration.setScannedChain(reportedChain(codes + codesOf("unknown"), flash), {codes, flash});
    EXPECT_EQ(devicesOf(configuration.chain().deviceCodes()), devices);
    EXPECT_EQ(firstDifferenceOrZero(configuration.setupImage(), flash), 0) << devices;
    EXPECT_TRUE(configuration.setupImage() == flash) << devices;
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

TEST(Scan, FindsTheKeysOfEachModuleWhateverHasBeenAttachedSince) {
  const std::vector<QByteArray> chains = everyPossibleChain();
  ASSERT_EQ(chains.size(), 64);
  const QByteArray& everyModule = chains.back();
  std::vector<std::pair<QByteArray, QByteArray>> changes;
  for (const QByteArray& chain : chains) {
    changes.emplace_back(everyModule, chain);
    changes.emplace_back(chain, everyModule);
  }
  for (const auto& [whenWritten, now] : changes) {
    SCOPED_TRACE((devicesOf(whenWritten) + " > " + devicesOf(now)).toStdString());
    const Chain written = chainWithChangedKeys(whenWritten);
    const Image flash = imageOf(written);
    Chain expected = reportedChain(now, {});
    expected.copySettingsFrom(written);
    EXPECT_EQ(configurationText(reportedChain(now, flash)), configurationText(expected));

    // The keys of modules that the flash does not know come from the open setup.
    const Chain openSetup = chainWithChangedKeys(now);
    EXPECT_EQ(configurationText(reportedChain(now, flash, openSetup)), configurationText(openSetup));
  }
}

// The setup was written over a former flash, block by block. However far that got, the keys of the setup must stay.
TEST(Scan, TakesNoKeysFromAWriteThatBrokeOff) {
  Image erased;
  erased.fill(0xFF);
  const Image formerFlashes[] = {erased,
                                 {},
                                 imageOf(chainWithChangedKeys(codesOf("main display lock reader"))),
                                 imageOf(chainWithChangedKeys(codesOf("main chipcard extension")))};
  for (const char* devices : {allDevices, "main display lock chipcard extension", "main extension chipcard"}) {
    const Chain setup = chainWithChangedKeys(codesOf(devices));
    for (Image flash : formerFlashes) {
      for (int written = flash::deviceList.start; written < flash::keyTables.end(); written += flash::blockLength) {
        EXPECT_EQ(configurationText(reportedChain(codesOf(devices), flash, setup)), configurationText(setup))
            << devices << ", written up to " << written;
        std::copy_n(imageOf(setup).begin() + written, flash::blockLength, flash.begin() + written);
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
    Image anything;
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

TEST(KeyGrid, GivesCoveredKeysBackAsTheyWere) {
  const QByteArray secondIsOff = "1011 / 1111 / 1111 / 1111 / XX";
  KeyGrid grid(keyMap(secondIsOff), {4, 4});
  EXPECT_TRUE(grid.hasButton(1));
  grid.setType(0, key::quadruple);
  EXPECT_EQ(grid.keyMap(), keyMap("4011 / 0011 / 1111 / 1111 / XX"));
  EXPECT_FALSE(grid.hasButton(1));
  grid.setType(0, key::vertical);
  EXPECT_EQ(grid.keyMap(), keyMap("2011 / 0111 / 1111 / 1111 / XX"));
  grid.setType(0, key::unused);
  EXPECT_EQ(grid.keyMap(), keyMap("0011 / 1111 / 1111 / 1111 / XX"));

  grid.setType(1, key::single);
  grid.setType(0, key::single);
  grid.setType(0, key::horizontal);
  grid.setType(0, key::single);
  EXPECT_EQ(grid.keyMap(), keyMap("1111 / 1111 / 1111 / 1111 / XX"));
}

TEST(Row, LaysTheModulesSideBySideWithAGap) {
  constexpr int mainKeyboard = 2940, extension = 2070, gap = 20;
  EXPECT_EQ(rowSize({}).width(), mainKeyboard);  // the room for its first module
  EXPECT_EQ(rowSize(chainOf({MainKeyboard, Extension})).width(), mainKeyboard + gap + extension + gap);
}

TEST(Row, ShowsDisplayAndKeyLockOnTheMainKeyboard) {
  const int leftOfKeyboard = 0;
  const QRect keyboard = placeOf(pictures()[int(Picture::MainKeyboard)], leftOfKeyboard);
  for (const Picture part : {Picture::Display, Picture::KeyLock})
    EXPECT_TRUE(keyboard.contains(placeOf(pictures()[int(part)], leftOfKeyboard)));
  EXPECT_EQ(placeOf(pictures()[int(Picture::Display)], leftOfKeyboard).topLeft(), QPoint(2360, 40));
  EXPECT_EQ(placeOf(pictures()[int(Picture::KeyLock)], leftOfKeyboard).topLeft(), QPoint(570, 390));
}

TEST(Row, PutsADroppedModuleBeforeTheOneWhoseLeftHalfItHits) {
  const Chain chain = chainOf({MainKeyboard, Extension, ChipCardUnit, CardReader});
  const int extension = chain.indexOf(Extension), chipCard = extension + 1, reader = extension + 2, end = chain.size();
  const std::pair<QPoint, int> drops[] = {
      {{10, 100}, extension},                             // on the main keyboard, which stays the first
      {{3900, 100}, extension}, {{4100, 100}, chipCard},  // left and right of the extension's middle
      {{5300, 100}, chipCard},  {{5300, 1500}, reader},   // the keypad lies there, and counts as the right half
      {{6300, 100}, reader},    {{6800, 100}, end},
  };
  for (const auto& [point, index] : drops)
    EXPECT_EQ(dropIndex(chain, point), index) << point.x() << ", " << point.y();
}

}  // namespace
}  // namespace keyboard_setup

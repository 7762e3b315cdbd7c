#include "keyboard_setup/model/configfile.h"
#include "keyboard_setup/model/configuration.h"
#include "keyboard_setup/model/hex.h"
#include "keyboard_setup/model/keymap.h"
#include "keyboard_setup/model/mismatch.h"
#include "keyboard_setup/model/rowlayout.h"
#include "keyboard_setup/model/setupini.h"
#include "keyboard_setup/tests/ownkeys.h"
#include "platform/errors.h"
#include "platform/testing/testing.h"
#include "simulator/keyboard/keyboardmemory.h"

namespace keyboard_setup {
namespace {

using enum Kind;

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

Chain chainOf(std::initializer_list<Kind> modules) {
  Chain chain;
  for (const Kind module : modules)
    chain.addModule(module);
  return chain;
}

QString addressesOf(const Chain& chain) {
  QStringList addresses;
  for (const DeviceRecord& record : chain.records())
    addresses << QStringLiteral("%1/%2").arg(record.keyTableAddress).arg(record.keyDataAddress);
  return addresses.join(u' ');
}

TEST(Chain, TakesTheMainKeyboardFirstAndNoKindTwice) {
  EXPECT_THROW(chainOf({Extension}), Failure);
  EXPECT_THROW(chainOf({MainKeyboard, MainKeyboard}), Failure);
  Chain chain = chainOf({MainKeyboard, CardReader});
  for (const int code : {0, 1, 2, 3, 4, 23, 31, 99, 214, 255})
    EXPECT_FALSE(chain.addDevice(quint8(code))) << code;
  EXPECT_FALSE(chain.removeDevice(4));
  EXPECT_FALSE(chain.moveDevice(3, 4));
  EXPECT_EQ(chain.deviceCodes(), bytes("D6 17 04 03"));
}

TEST(Chain, KeepsItsAddressesAndKeyNumbersRightThroughEveryChange) {
  Chain chain = chainOf({MainKeyboard, Extension, CardReader, ChipCardUnit});
  EXPECT_EQ(addressesOf(chain), "256/1024 448/4096 448/4096 480/4608 608/6656 640/7168");
  EXPECT_EQ(chain.firstKeyNumber(ChipCardUnit), 161);
  EXPECT_FALSE(chain.putBefore(Extension, 3));
  EXPECT_FALSE(chain.putBefore(Extension, 4));
  EXPECT_TRUE(chain.putBefore(Extension, 5));
  EXPECT_EQ(chain.deviceCodes(), bytes("D6 17 04 03 BF 08"));
  EXPECT_TRUE(chain.putBefore(ChipCardUnit, 3));
  EXPECT_EQ(addressesOf(chain), "256/1024 448/4096 448/4096 480/4608 544/5632 576/6144");
  EXPECT_EQ(chain.firstKeyNumber(Extension), 113);
  chain.removeModule(ChipCardUnit);
  EXPECT_EQ(addressesOf(chain), "256/1024 448/4096 448/4096 480/4608 512/5120");
  chain.removeModule(MainKeyboard);
  EXPECT_TRUE(chain.isEmpty());
}

TEST(PointerOffsets, ComeFromTheListOfPositions) {
  EXPECT_EQ(pointerOffsetsOf("a1 ,B1 ,   ,h1,a2 ,h12"), bytes("00 02 FF 0E 10 BE").leftJustified(16, '\xFF'));
  for (const char* malformed : {"1a,b1", "a1b,c1", "a ,b1"})
    EXPECT_TRUE(pointerOffsetsOf(malformed).isEmpty()) << malformed;
  EXPECT_THROW(pointerOffsetsOf("a17"), platform::RunTimeError);
}

TEST(ConfigFile, IsWrittenInItsFormatAndReadBackTheSame) {
  Chain chain = chainOf({MainKeyboard, ChipCardUnit, CardReader});
  chain.record(MainKeyboard).fiscal = false;
  chain.record(Display).device = findDevice(31);
  chain.record(ChipCardUnit).keyMap = "402100013011 110XX";
  chain.record(CardReader).device = findDevice(2);
  chain.record(CardReader).separators = {u'=', u'^', u'_'};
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
  const QString file = text + "\r\n";
  Chain read;
  EXPECT_FALSE(parseConfiguration(file, read));
  EXPECT_TRUE(read == chain);
  for (qsizetype length = 0; length < file.size(); ++length) {
    Chain part;
    EXPECT_TRUE(parseConfiguration(file.first(length), part)) << length;
  }
}

TEST(ConfigFile, StopsAtTheFirstErrorAndSaysWhere) {
  const struct {
    const char* text;
    int reason, line, devices;
  } cases[] = {
      {"[Keystrel]\nVersion = 1.0\n[Other]\nColour = red\n[qk096]\nfiscal=yes\nbacklight=yes\n\n", 0, 0, 3},
      {"[QK096]\n[MCR]\n\n", 0, 0, 3},  // without a display, which would have its line
      {"\r\n\r\n", 264, 0, 0},
      {"[Keystrel]\n\n[QK064]\n", 260, 2, 0},
      {"[QK096]\n[MCR]\n[MCR]\n", 260, 3, 4},
      {"Fiscal = YES\n", 263, 1, 0},
      {"[QK096]\nFiscal = maybe\n", 263, 2, 3},
      {"[QK096]\n [MCR]\n", 263, 2, 3},
      {"[QK096]\n[MCR\n", 263, 2, 3},
      {"[QK096]\n[MCR]\nBacklight = NO\n", 263, 3, 4},
      {"[QK096]\n[MCR]\nTracks = 1\n", 263, 3, 4},
      {"[QK096]\n[MCR]\nTrack1Sep =\n", 263, 3, 4},
      {"[QK096]\n[MCR]\nTrack1Sep = ab\n", 263, 3, 4},
      {"[QK096]\n[ICCR]\nKeyMap = SSSSSSSSSSSVSSSV\n\n", 0, 0, 3},
      {"[QK096]\nFiscal = NO\n", 265, 0, 3},
      {"[QK096]\nKeyMap = SS _\n\n", 265, 2, 3},
      {"[QK096]\n[ICCR]\nKeyMap = SSSSSSSSSSSSVSSS\n", 263, 3, 4},
      {"[QK096]\n[ICCR]\nKeyMap = SSSHHSSSSSSSSSSS\n", 263, 3, 4},
      {"[QK096]\n[ICCR]\nKeyMap = QQSSQSSSSSSSSSSS\n", 263, 3, 4},
      {"[QK096]\n[ICCR]\nKeyMap = SSSSSSSS _\nSSSSSSS\n", 263, 4, 4},
      {"[QK096]\n[ICCR]\nKeyMap = SSSSSSSSSSSSSSS1\n", 263, 3, 4},
  };
  for (const auto& [text, reason, line, devices] : cases) {
    Chain chain;
    const TextError error = parseConfiguration(text, chain).value_or(TextError{});
    EXPECT_EQ(error.reason.number, reason) << text;
    EXPECT_EQ(error.line, line) << text;
    EXPECT_EQ(chain.size(), devices) << text;
  }
}

TEST(SetupIni, GivesALanguageCodeThatIsSafeInAPath) {
  const std::pair<const char*, const char*> cases[] = {
      {"[LANG0]\nEXT=GER\n[Choose]\next = fra\nOTHER=\n[REG_KEYS]\nRK_REG_KEY =\nrubbish\n[\n", "FRA"},
      {"[LANG0]\nEXT=GER\n", "ENG"},
      {"[CHOOSE]\nEXT=ITA\nEXT=/../X\n", "ENG"},
  };
  for (const auto& [text, expected] : cases) {
    QString code = "ENG";
    EXPECT_FALSE(parseLanguageChoice(text, code)) << text;
    EXPECT_EQ(code, expected);
  }
}

TEST(SetupIni, GivesThePortSettingsThatALineCanHave) {
  const struct {
    QString keys;
    int port;
    const char* settings;
    int errorLine;
  } cases[] = {
      {"PORT=COM3\nBAUD=2400\nPARITY=2\nSIZE=7\nSTOP=2\nPID=\n", 3, "2400,E,7,2", 0},
      {"PORT=COM10\nBAUD=19200\nPARITY=E\nSTOP=3\n", 1, "9600,N,8,1", 0},
      {"PORT=COM4\nBAUD=1200\nSIZE=9\n", 4, "9600,n,8,1", 0},
      {"PORT=COM2\nBAUD=1200\nSTOP=\n", 1, "9600,n,8,1", 4},
      {"rubbish\n", 1, "9600,n,8,1", 2},
  };
  for (const auto& [keys, port, expected, errorLine] : cases) {
    ChosenLine line;
    EXPECT_EQ(parsePortSettings("[PORT SETTING]\n" + keys, line).value_or(TextError{}).line, errorLine);
    EXPECT_EQ(line.number, port);
    EXPECT_EQ(line.settings(), expected);
  }
  ChosenLine line;
  for (const char* text : {"19200,e,7,2", "96000,n,8,1", "9600,x,8,1", "9600,n,6,1", "96,n,8,1"})
    line.setSettings(text);
  EXPECT_EQ(line.settings(), "19200,e,7,2");
}

TEST(FlashImage, HoldsTheListThePointersAndWhatEachKeySends) {
  Chain chain = chainOf({MainKeyboard, CardReader, ChipCardUnit, Extension});
  chain.record(MainKeyboard).keyMap[0] = key::vertical;
  chain.record(MainKeyboard).keyMap[12] = key::unused;
  Configuration configuration;
  configuration.setChain(chain);
  const std::pair<int, const char*> expected[] = {
      {0, "00 00 00 00 00 00 31 00"},
      {128, "60 00 10 10 20 40 00 00 00 00 00 00 00 00"},
      {256 + 94, "44 00"},                // h6, a tall key
      {256 + 2, "00 01"},                 // b1, covered by it
      {256 + 16, "04 20"},                // a2
      {256 + 102, "8E 40"},               // d7, a wide key
      {448 + 14, "10 00"},                // h1 of the key lock
      {1024, "02 0C 82 31 83 00"},        // key 1
      {1024 + 2 * 32, "02 0C 82 83 00"},  // a place without a key
      {4096, "02 0C A2 37 83 00"},        // the key lock
      {4096 + 7 * 32, "02 0C A2 36 83 00"},
      {4096 + 8 * 32, "00 00 00"},
      {4096 + 10 * 32, "02 0C A2 38 83 00"},
      {4096 + 11 * 32 - 1, "00 FF FF"},
      {4608 + 32, "02 0C C2 4E 83 00"},  // the card reader
      {4608 + 5 * 32, "02 0C C2 32 00"},
      {4608 + 6 * 32, "02 0C 83 00"},
      {4608 + 10 * 32, "02 0C 5E 00"},
      {5120, "02 0C 82 39 37 83 00"},  // the chip-card unit begins with 97
      {5120 + 16 * 32, "02 0C E2 59 83 00"},
      {5120 + 17 * 32, "02 0C E2 4E 83 00"},
      {6144, "02 0C 82 31 31 35 83 00"},  // 18 further
  };
  for (const auto& [address, digits] : expected)
    EXPECT_EQ(bytesAt(configuration.setupImage(), address, int(bytes(digits).size())).toHex(), bytes(digits).toHex())
        << address;

  configuration.setChain(chainOf({MainKeyboard}));
  EXPECT_EQ(bytesAt(configuration.setupImage(), 128, 6), bytes("60 00 10 00 00 00"));
  EXPECT_EQ(bytesAt(configuration.setupImage(), 480, 288), QByteArray(288, '\0'));
  EXPECT_EQ(bytesAt(configuration.setupImage(), 4608, 3584), QByteArray(3584, '\xFF'));
}

TEST(FlashImage, IsComparedWithinTheConfigurationAndDumpedInLines) {
  Image one{}, other{};
  other[200] = other[5] = other[6] = other[768] = 1;
  EXPECT_EQ(firstDifference(one, other), 0);
  other[7000] = other[130] = 1;
  EXPECT_EQ(firstDifference(one, other), 130);

  one[6] = '1';
  const QStringList lines = flashDump(0, 8192, one, bytes("D6 17 04")).split("\r\n");
  ASSERT_EQ(lines.size(), 514);
  EXPECT_EQ(lines[0], "'DeviceMap: D6  17  04  ");
  EXPECT_EQ(lines[1], "0000:00 00 00 00 00 00 00 31 00 00 00 00 00 00 00 00 00 ......1.........");
  EXPECT_EQ(lines[18].first(8), "0100:10 ");
  EXPECT_EQ(flashDump(8180, 100, one, {}).count(u'\n'), 2);
  EXPECT_TRUE(flashDump(8192, 16, one, {}).isEmpty());
}

TEST(Hex, IsWrittenAndRead) {
  EXPECT_EQ(hexDump(QByteArray(17, '\x0A')), QString("0A  ").repeated(16) + "\r\n0A  ");
  const std::pair<QString, int> cases[] = {
      {" 1f ", 31}, {"", 0}, {"1G2", -1}, {"07FFFFFFF", 2147483647}, {"80000000", -1}};
  for (const auto& [text, value] : cases)
    EXPECT_EQ(hexNumber(text), value) << text.toStdString();
}

TEST(Scan, FindsNoDifferenceToAKeyboardFromTheFactory) {
  for (const char* devices : {"D6 17 04 BF 03 08", "D6 1F 08 01 BF", "D6 BF", "D6 04 02"}) {
    const Image flash = imageOf(simulator::factoryFlash(bytes(devices)));
    Configuration configuration;
    configuration.takeScan(reportedChain(bytes(devices) + '\xFF', flash), {bytes(devices), flash});
    EXPECT_EQ(configuration.chain().deviceCodes(), bytes(devices));
    EXPECT_EQ(firstDifference(configuration.setupImage(), flash), 0) << devices;
    EXPECT_TRUE(configuration.setupImage() == flash) << devices;
  }
}

// Every chain that a keyboard can have.
std::vector<QByteArray> allChains() {
  std::vector<QByteArray> chains;
  for (const char* main : {"D6", "D6 17", "D6 04", "D6 17 04"}) {
    for (const char* others : {"", "BF", "03", "08", "BF 03", "BF 08", "03 08", "BF 03 08"}) {
      QByteArray order = bytes(others);
      std::ranges::sort(order);
      do
        chains.push_back(bytes(main) + order);
      while (std::ranges::next_permutation(order).found);
    }
  }
  return chains;
}

Image imageOf(const Chain& chain) {
  Configuration configuration;
  configuration.setChain(chain);
  return configuration.setupImage();
}

TEST(Scan, FindsTheKeysOfEachModuleWhateverHasBeenAttachedSince) {
  const std::vector<QByteArray> chains = allChains();
  ASSERT_EQ(chains.size(), 64);
  std::vector<std::pair<QByteArray, QByteArray>> changes;
  for (const QByteArray& chain : chains) {
    changes.emplace_back(chains.back(), chain);
    changes.emplace_back(chain, chains.back());
  }
  for (const auto& [before, now] : changes) {
    SCOPED_TRACE((before.toHex(' ') + " > " + now.toHex(' ')).toStdString());
    const Image flash = imageOf(ownKeys(before));
    Chain expected = reportedChain(now, {});
    expected.takeSettings(ownKeys(before));
    EXPECT_EQ(configurationText(reportedChain(now, flash)), configurationText(expected));

    const Chain setup = ownKeys(now);  // which has the keys that the flash has not
    EXPECT_EQ(configurationText(reportedChain(now, flash, setup)), configurationText(setup));
  }
}

TEST(Scan, TakesNoKeysFromAWriteThatBrokeOff) {
  Image erased;
  erased.fill(0xFF);
  const Image formerFlashes[] = {
      erased, {}, imageOf(ownKeys(bytes("D6 17 04 03"))), imageOf(ownKeys(bytes("D6 08 BF")))};
  for (const char* now : {"D6 17 04 BF 03 08", "D6 17 04 08 BF", "D6 BF 08"}) {
    const Chain setup = ownKeys(bytes(now));
    for (Image flash : formerFlashes) {
      for (int written = flash::deviceList.start; written < flash::keyTables.end(); written += flash::blockLength) {
        EXPECT_EQ(configurationText(reportedChain(bytes(now), flash, setup)), configurationText(setup)) << written;
        std::copy_n(imageOf(setup).begin() + written, flash::blockLength, flash.begin() + written);
      }
    }
  }
}

TEST(Mismatch, NamesWhatAKeyboardHasOtherwise) {
  using enum Mismatch;
  const Chain setup = reportedChain(bytes("D6 17 BF 03"), {});
  const struct {
    const char* reported;
    std::map<Mismatch, QByteArray> expected;
  } cases[] = {
      {"D6 17 BF 03", {}},
      {"D6 17 BF FF 03", {}},
      {"D6 BF", {{NotAttached, bytes("17 03")}}},
      {"", {{NotAttached, bytes("D6 17 BF 03")}}},
      {"D6 17 04 BF 03 08", {{NotInSetup, bytes("04 08")}}},
      {"D6 17 08 03 BF", {{NotInSetup, bytes("08")}, {OtherOrder, bytes("D6 03 BF")}}},
      {"D6 1F BF 01", {{OtherSetting, bytes("1F 01")}}},
  };
  for (const auto& [reported, expected] : cases) {
    std::map<Mismatch, QByteArray> found;
    for (const auto& [mismatch, devices] : compareDevices(setup, bytes(reported))) {
      for (const Device* device : devices)
        found[mismatch] += char(device->code);
    }
    EXPECT_EQ(found, expected) << reported;
  }
}

TEST(Scan, RefusesDevicesThatMakeNoChain) {
  const std::pair<const char*, int> cases[] = {{"BF D6", 260}, {"D6 01 03", 260}, {"D6 BF 17", 263}, {"17 D6", 263}};
  for (const auto& [devices, reason] : cases) {
    try {
      reportedChain(bytes(devices), {});
      ADD_FAILURE() << devices;
    } catch (const Failure& failure) {
      EXPECT_EQ(failure.message.number, reason) << devices;
    }
  }
}

TEST(Scan, MakesOfAnyFlashAChainThatCanBeSaved) {
  for (const int step : {0, 7, 37, 101}) {
    Image flash;
    for (int address = 0; address < flash::size; ++address)
      flash[address] = quint8(255 + address * step);
    const Chain scanned = reportedChain(bytes("D6 17 04 BF 08"), flash);
    Chain read;
    ASSERT_FALSE(parseConfiguration(configurationText(scanned) + "\r\n", read)) << step;
    EXPECT_EQ(read.record(MainKeyboard).keyMap, scanned.record(MainKeyboard).keyMap);
    EXPECT_EQ(read.record(Extension).keyMap, scanned.record(Extension).keyMap);
  }
}

TEST(KeyGrid, OffersTheShapesThatThereIsRoomFor) {
  const struct {
    const char* map;
    int place;
    const char* allowed;
  } cases[] = {
      {"1111111111111111XX", 0, "1234"}, {"1111111111111111XX", 3, "12"},  {"1111111111111111XX", 15, "1"},
      {"111111111111111111", 12, "13"},  {"1211101111111111XX", 4, "12"},  {"1111301111111111XX", 1, "13"},
      {"3011001111111111XX", 0, "1234"}, {"3011130111111111XX", 0, "123"}, {"11111 1111111111XX", 0, "123"},
      {"4011001111111111XX", 0, "1234"}, {"0111111111111111XX", 0, ""},
  };
  for (const auto& [map, place, allowed] : cases)
    EXPECT_EQ(KeyGrid(map, {4, 4}).allowedShapes(place), allowed) << map << ' ' << place;
}

TEST(KeyGrid, GivesCoveredKeysBackAsTheyWere) {
  KeyGrid grid("1011111111111111XX", {4, 4});
  EXPECT_TRUE(grid.hasButton(1));
  grid.setType(0, key::quadruple);
  EXPECT_EQ(grid.keyMap(), "4011001111111111XX");
  EXPECT_FALSE(grid.hasButton(1));
  grid.setType(0, key::vertical);
  EXPECT_EQ(grid.keyMap(), "2011011111111111XX");
  grid.setType(0, key::unused);
  EXPECT_EQ(grid.keyMap(), "0011111111111111XX");
  grid.setType(1, key::single);
  grid.setType(0, key::single);
  grid.setType(0, key::horizontal);
  grid.setType(0, key::single);
  EXPECT_EQ(grid.keyMap(), "1111111111111111XX");
}

TEST(Row, LaysTheModulesSideBySideAndTellsWhereOneIsDropped) {
  const Chain chain = chainOf({MainKeyboard, Extension, ChipCardUnit, CardReader});
  EXPECT_EQ(rowSize({}).width(), 2940);
  EXPECT_EQ(rowSize(chainOf({MainKeyboard, Extension})).width(), 5050);
  EXPECT_EQ(placeOf(pictures()[1], 0).topLeft(), QPoint(2360, 40));
  EXPECT_EQ(placeOf(pictures()[2], 0).topLeft(), QPoint(570, 390));
  const std::pair<QPoint, int> drops[] = {{{10, 100}, 3},    {{3900, 100}, 3}, {{4100, 100}, 4}, {{5300, 100}, 4},
                                          {{5300, 1500}, 5}, {{6300, 100}, 5}, {{6800, 100}, 6}};
  for (const auto& [point, index] : drops)
    EXPECT_EQ(dropIndex(chain, point), index) << point.x();
}

}  // namespace
}  // namespace keyboard_setup

#include "common/fields.h"
#include "keyboard_setup/line/eeprom.h"
#include "keyboard_setup/line/flashtransfer.h"
#include "keyboard_setup/model/flashimage.h"
#include "keyboard_setup/tests/chains.h"
#include "keyboard_setup/tests/commands.h"
#include "keyboard_setup/tests/texts.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/keyboard/keyboard.h"
#include "simulator/server.h"

namespace keyboard_setup {

// A failed comparison shows what the user would read.
void PrintTo(LineError error, std::ostream* out) {
  *out << (error == LineError::None ? "no error" : errorText(error).toStdString());
}

namespace {

using platform::testing::waitFor;
using simulator::Keyboard;
using Fault = Keyboard::Fault::Kind;

QByteArray bytes(const char* digits) {
  return QByteArray::fromHex(digits);
}

const QString anyTitle = "transfer";  // for the user, of what is going on

class LineTest : public ::testing::Test, public Progress {
 protected:
  LineTest() { platform::divideWaitsBy(10); }
  ~LineTest() override { platform::divideWaitsBy(1); }

  void SetUp() override {
    if (!platform::testing::onUnix)
      GTEST_SKIP() << "no pseudo-terminals here";
  }

  void plugIn(const QString& terminal) const {
    folder.write("TolvIta.ini", "[SERIAL DEVICES]\r\nCOM1=" + terminal.toLatin1() + "\r\n");
  }

  void setRunningOperation(const QString& name) override { busy = !name.isEmpty(); }
  void startProgress(int) override { step = 0; }
  void setProgress(int reached) override { step = reached; }
  void endProgress() override {}
  bool isAborted() const override { return step >= abortAt; }

  platform::testing::SuiteFolder folder;
  PosLine line{1};
  bool busy = false;
  int step = 0, abortAt = 1000;
};

// Every byte of the image is AB. Only those of the configuration may reach the keyboard.
TEST_F(LineTest, WritesTheConfigurationAndNothingElse) {
  Keyboard keyboard;
  plugIn(keyboard.devicePath());
  // What belongs to the configuration, each with its first byte and its length. All else is the keyboard's own. The
  // single byte tells whether the configuration was scanned from a keyboard or composed by the user.
  constexpr std::pair<int, int> scannedOrComposed{6, 1}, deviceList{128, 14}, keyPointers{256, 512},
      keyTexts{1024, 7168};
  QByteArray expected = keyboard.flash();
  for (const auto& [start, length] : {scannedOrComposed, deviceList, keyPointers, keyTexts})
    expected.replace(start, length, QByteArray(length, '\xAB'));
  FlashImage image;
  image.fill(0xAB);
  ASSERT_FALSE(writeConfiguration(line, image, *this, anyTitle));
  const QByteArray written = keyboard.flash();
  const auto firstWrongByte = std::ranges::mismatch(written, expected).in1 - written.begin();
  EXPECT_TRUE(written == expected) << "from byte " << firstWrongByte;
}

TEST_F(LineTest, AfterAWriteTheLineIsOffAgain) {
  const Keyboard keyboard;
  plugIn(keyboard.devicePath());
  ASSERT_FALSE(writeConfiguration(line, {}, *this, anyTitle));
  EXPECT_FALSE(line.port.isOpen());
  EXPECT_FALSE(busy) << "the program still shows that it is writing";
}

TEST_F(LineTest, ReadsBackEachBlockThatItWrites) {
  Keyboard keyboard;
  plugIn(keyboard.devicePath());
  ASSERT_FALSE(writeConfiguration(line, {}, *this, anyTitle));
  const std::vector<QByteArray>& commands = keyboard.commands();
  int writtenBlocks = 0;
  for (std::size_t index = 0; index + 1 < commands.size(); ++index) {
    if (!commands[index].startsWith(writeBlock))
      continue;
    ++writtenBlocks;
    const QByteArray address = commands[index].mid(writeBlock.size(), 4), length = "20";  // 32 bytes
    EXPECT_EQ(commands[index + 1], readBlock + address + length);
  }
  EXPECT_GT(writtenBlocks, 0);
}

// Of the first block, which has the 32 bytes from 0000 on, only byte 6 belongs to the configuration. So the block is
// read first, and the keyboard's own bytes are written back with it. The next block begins at 0080.
TEST_F(LineTest, ReadsABlockFirstIfOnlyAPartOfItChanges) {
  Keyboard keyboard;
  plugIn(keyboard.devicePath());
  QByteArray firstBlock = keyboard.flash().first(32);
  firstBlock[6] = '\xAB';
  FlashImage image;
  image.fill(0xAB);
  ASSERT_FALSE(writeConfiguration(line, image, *this, anyTitle));
  const QByteArray readFirstBlock = readBlock + "0000" + "20", readNextBlock = readBlock + "0080" + "20";
  const std::vector<QByteArray> expected{checkKeyboard,
                                         beginProgramming,
                                         readFirstBlock,
                                         enableWriting,
                                         writeBlock + "0000" + firstBlock.toHex().toUpper(),
                                         readFirstBlock,
                                         readNextBlock};
  const std::vector<QByteArray>& commands = keyboard.commands();
  ASSERT_GT(commands.size(), expected.size());
  EXPECT_EQ(std::vector(commands.begin(), commands.begin() + std::ssize(expected)), expected);
}

// The configuration takes 242 blocks of the flash. Each block needs three commands: to enable writing, to write the
// block, and to read it back. Two blocks belong to the configuration only in part and are also read before. The first
// two commands check the keyboard and begin programming, and the last one ends programming.
TEST_F(LineTest, WritesWithoutNeedlessCommands) {
  Keyboard keyboard;
  plugIn(keyboard.devicePath());
  ASSERT_FALSE(writeConfiguration(line, {}, *this, anyTitle));
  constexpr int blocks = 242, partialBlocks = 2, firstCommands = 2, lastCommand = 1;
  EXPECT_EQ(keyboard.commands().size(), firstCommands + 3 * blocks + partialBlocks + lastCommand);
  EXPECT_EQ(keyboard.commands().back(), endProgramming);
  EXPECT_EQ(step, blocks) << "the progress must count the blocks";
}

// The port stays open because it was open before. The simulated keyboard has a device of every kind.
TEST_F(LineTest, ReadsTheDevicesAndTheWholeFlashAndLeavesTheLineOn) {
  Keyboard keyboard;
  plugIn(keyboard.devicePath());
  line.openPort();
  Readout readout;
  ASSERT_FALSE(readFlash(line, readout, *this, anyTitle));
  EXPECT_EQ(devicesOf(readout.deviceCodes), allDevices);
  EXPECT_TRUE(std::ranges::equal(readout.image, keyboard.flash(), {}, {}, [](char byte) { return quint8(byte); }));
  EXPECT_TRUE(line.port.isOpen());
}

// A write checks the keyboard and begins programming. Then it goes from block to block: it reads the block if only a
// part of it changes, enables writing, writes the block and reads it back. At last it ends programming. From the first
// enabling on, an error names the block, unless it comes while a block is read before it is written.
TEST_F(LineTest, AFailedWriteSaysWhyAndAtWhichBlockAndGivesUpProgramming) {
  constexpr int noBlock = -1, lastBlock = 0x1FE0;
  constexpr int statusNotReady = 1, statusRejected = 2, statusOutOfSequence = 3, statusInvalid = 5, statusNoLink = 999;
  const struct {
    const char* name;
    std::vector<Keyboard::Fault> faults;
    Message reason;
    int block;
  } cases[] = {
      {"no answer", {{Fault::Silence, checkKeyboard}}, communicationError, noBlock},
      {"a faulty keyboard", {{Fault::Status8}}, keyboardFaulty, noBlock},
      {"a keyboard that is not ready", {{Fault::Refuse, beginProgramming, statusNotReady}}, keyboardNotReady, noBlock},
      {"a refusal to read a block before it is written",
       {{Fault::Refuse, readBlock + "0080", statusNoLink}},
       linkLost,
       noBlock},
      {"a refusal to enable writing", {{Fault::Refuse, enableWriting, statusRejected}}, commandRejected, 0},
      {"a block that is invalid", {{Fault::Refuse, writeBlock + "0080", statusInvalid}}, commandInvalid, 0x80},
      {"a block out of sequence",
       {{Fault::Refuse, writeBlock + "0100", statusOutOfSequence}},
       commandOutOfSequence,
       0x100},
      {"a block that arrives spoiled", {{Fault::CorruptBlock, writeBlock + "0120"}}, readBackDiffers, 0x120},
      {"a block that is not sent back", {{Fault::NoData, readBlock + "0100"}}, dataTimedOut, 0x100},
      {"two disturbed answers, of which the first is forgiven",
       {{Fault::Garble, checkKeyboard}, {Fault::Garble, writeBlock + "0100"}},
       lineTimedOut,
       0x100},
      {"a refusal to end", {{Fault::Refuse, endProgramming, statusRejected}}, commandRejected, lastBlock},
  };
  for (const auto& [name, faults, reason, block] : cases) {
    SCOPED_TRACE(name);
    Keyboard keyboard;
    plugIn(keyboard.devicePath());
    for (const Keyboard::Fault& fault : faults)
      keyboard.inject(fault);
    const TransferError error = writeConfiguration(line, {}, *this, anyTitle).value_or(TransferError{});
    EXPECT_EQ(error.reason.number, reason.number);
    EXPECT_EQ(error.address.value_or(noBlock), block);
    EXPECT_TRUE(waitFor([&] { return keyboard.commands().back() == giveUpProgramming; }));
    EXPECT_FALSE(line.port.isOpen());
    EXPECT_FALSE(busy) << "the program still shows that it is writing";
  }
}

// The keyboard writes a block only if the command before has enabled writing.
TEST_F(LineTest, ABlockIsWrittenAgainAfterADisturbedAnswer) {
  Keyboard keyboard;
  plugIn(keyboard.devicePath());
  for (const QByteArray& command : {enableWriting, writeBlock}) {
    keyboard.inject({Fault::Garble, command});
    EXPECT_FALSE(writeConfiguration(line, {}, *this, anyTitle)) << command.toStdString();
  }
}

// The first three blocks have the addresses 0, 80 and 100. The user aborts while the third one is written.
TEST_F(LineTest, AnAbortEndsATransferAfterItsBlock) {
  Keyboard keyboard;
  plugIn(keyboard.devicePath());
  const int thirdBlock = 0x100;
  abortAt = 3;  // blocks
  const TransferError error = writeConfiguration(line, {}, *this, anyTitle).value_or(TransferError{});
  EXPECT_EQ(error.reason.number, userAborted.number);
  EXPECT_EQ(error.address, thirdBlock);
}

TEST_F(LineTest, AnAbortBeforeTheFirstBlockIsWrittenLeavesTheKeyboardAsItWas) {
  Keyboard keyboard;
  plugIn(keyboard.devicePath());
  const QByteArray flash = keyboard.flash();
  FlashImage image;
  image.fill(0xAB);
  abortAt = 0;
  const auto question = [](const QByteArray&) {
    ADD_FAILURE() << "the user is asked about the modules";
    return true;
  };
  for (const ConfirmDevices& confirmDevices : {ConfirmDevices(), ConfirmDevices(question)}) {
    const TransferError error =
        writeConfiguration(line, image, *this, anyTitle, confirmDevices).value_or(TransferError{});
    EXPECT_EQ(error.reason.number, userAborted.number);
    EXPECT_FALSE(error.address) << "the user would read that the keyboard has a part of the configuration";
    EXPECT_TRUE(keyboard.flash() == flash);
  }
}

// A port is closed until somebody calls openPort().
TEST_F(LineTest, ACommandIsRejectedWhileTheLineIsOff) {
  const Keyboard keyboard;
  plugIn(keyboard.devicePath());
  try {
    line.readDeviceCodes();
    ADD_FAILURE() << "no error";
  } catch (const Failure& failure) {
    EXPECT_EQ(failure.message.number, commandRejected.number);
  }
}

QByteArray failed(Message reason) {
  return "failed with text " + QByteArray::number(reason.number);
}

// What a call gives, in hexadecimal digits, or why it failed.
template <class Call>
QByteArray outcomeOf(Call call) {
  try {
    return call().toHex();
  } catch (const Failure& failure) {
    return failed(failure.message);
  }
}

// The port closes by itself when its device is gone. Qt prints a warning for each further call to it.
TEST_F(LineTest, ACommandToAKeyboardThatIsGoneFailsWithoutWarnings) {
  auto keyboard = std::make_unique<Keyboard>();
  plugIn(keyboard->devicePath());
  ASSERT_TRUE(line.openPort());
  keyboard.reset();
  EXPECT_EQ(outcomeOf([this] { return line.waitForFlashData(); }), failed(communicationError));
  QCoreApplication::processEvents();  // until the port has closed

  static QStringList warnings;
  const QtMessageHandler oldHandler =
      qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString& text) { warnings += text; });
  EXPECT_EQ(outcomeOf([this] { return line.readDeviceCodes(); }), failed(communicationError));
  qInstallMessageHandler(oldHandler);
  EXPECT_EQ(warnings.join(u'\n').toStdString(), "");
}

// A keyboard whose messages are written by the test.
class ScriptedKeyboardTest : public LineTest {
 protected:
  void SetUp() override {
    LineTest::SetUp();
    if (IsSkipped())
      return;
    plugIn(keyboard.openTerminal());
    ASSERT_TRUE(line.openPort());
  }

  // What the program makes of this reply when it asks for the devices.
  QByteArray devicesIn(const QByteArray& reply) {
    nextReply = reply;
    return outcomeOf([this] { return line.readDeviceCodes(); });
  }

  QByteArray nextReply;
  simulator::Server keyboard{[this](const QByteArray&, const simulator::Server::Reply& reply) {
    keyboard.sendToAllLines("$9999!0");  // unasked, and to be passed over
    reply(nextReply);
  }};
};

// A keyboard lists its devices by their codes, two hexadecimal digits each. FF stands for a device that the program
// does not know.
TEST_F(ScriptedKeyboardTest, AListOfDevicesIsUnderstoodInSeveralForms) {
  const char *const listOfDevices = "9902", *const done = "0", *const alwaysZero = "0";
  const auto replyWith = [=](const char* list) {
    return common::Command(listOfDevices).add(done).add(alwaysZero).add(list);
  };
  const std::pair<const char*, const char*> lists[] = {
      {"d6,1F, 04,BF", "d61f04bf"},  // small letters and blanks do not matter
      {"D6,,BF", "d6ff"},            // all behind a missing code counts as one unknown device
      {"XX,1D6", "ffff"},            // neither is a code
  };
  for (const auto& [list, codes] : lists)
    EXPECT_EQ(devicesIn(replyWith(list)), codes) << list;
  const QByteArray emptyList = replyWith("").add("0");  // with one more field, as the last one must not be empty
  EXPECT_EQ(devicesIn(emptyList), "");
}

// A reply repeats its command, 9902, and then has its status, a zero and the list. Each of these fields follows a
// character for its length: '$' stands for 4, '!' for 1, and a blank for 0.
TEST_F(ScriptedKeyboardTest, AMalformedListOfDevicesIsRefused) {
  const std::pair<const char*, Message> replies[] = {
      {"$9902!0!0 ", malformedReply},      // the last field must not be empty
      {"$9902!0!0(D6", malformedReply},    // '(' stands for 8, but the list has two characters
      {"$9902", communicationError},       // nothing but the command
      {"$9902!2!0\"D6", commandRejected},  // the status 2 is a refusal
  };
  for (const auto& [reply, reason] : replies)
    EXPECT_EQ(devicesIn(reply), failed(reason)) << reply;
}

// The keyboard sends the content of its flash as hexadecimal digits, two for each byte. Only the first content is
// sound.
TEST_F(ScriptedKeyboardTest, MalformedFlashDataIsNotBelieved) {
  const std::pair<const char*, QByteArray> contents[] = {
      {"0f02", "0f02"},
      {"0F0", failed(malformedReply)},   // the last byte has only one digit
      {"0G0G", failed(malformedReply)},  // G is no digit
  };
  const char* const flashContent = "9918";
  for (const auto& [digits, outcome] : contents) {
    keyboard.sendToAllLines(common::Command(flashContent).add(digits));
    EXPECT_EQ(outcomeOf([this] { return line.waitForFlashData(); }), outcome) << digits;
  }
}

// A module that gives prepared answers to an enquiry, and to the frame that follows.
class HandshakeTest : public LineTest {
 protected:
  void SetUp() override {
    LineTest::SetUp();
    if (IsSkipped())
      return;
    plugIn(module.devicePath());
    QObject::connect(&module, &QIODevice::readyRead, [this] {
      heard += module.readAll();
      module.write(heard.size() == 1 ? toEnquiry : toFrame);
    });
    modules.open(1, "9600,n,8,1");
  }

  // "DC1 02 61": control characters by their names, other bytes in hexadecimal digits.
  static QByteArray wire(QByteArray text) {
    for (const auto& [name, code] : {std::pair{"STX", "02"},
                                     {"ETX", "03"},
                                     {"ENQ", "05"},
                                     {"ACK", "06"},
                                     {"DC1", "11"},
                                     {"DC3", "13"},
                                     {"NAK", "15"}})
      text.replace(name, code);
    return QByteArray::fromHex(text);
  }

  // The module agrees to a question, and then replies with this frame.
  void askAndAnswerWith(const char* frame) {
    heard.clear();
    toEnquiry = wire("DC1");
    toFrame = wire("ACK ACK") + wire(frame);
    EXPECT_EQ(modules.send(question), LineError::None);
  }
  ModuleLine::Reply receiveReply() { return modules.receive(10, 500); }

  const QByteArray question = wire("00 F9 00 AA 08");  // what the first module is
  simulator::Terminal module;
  QByteArray toEnquiry, toFrame, heard;
  ModuleLine modules;
};

// The program sends an enquiry, ENQ. A module answers DC1 when it is ready, and NAK behind that if it has waited too
// long for the frame. Only after a plain DC1 does the program send the frame. The module answers whether the check byte
// and the end of the frame were right, with ACK or NAK for each. A reply may follow. Here none does, and that is no
// error.
TEST_F(HandshakeTest, AModuleMustAgreeToEachStepButNeedNotReply) {
  const struct {
    const char *name, *toEnquiry, *toFrame;
    LineError error;
  } cases[] = {
      {"no answer to the enquiry", "", "", LineError::NoResponse},
      {"another answer than DC1", "DC3", "", LineError::NoDc1},
      {"a module that has waited too long", "DC1 NAK", "", LineError::HostTooSlow},
      {"a stray character behind DC1", "DC1 DC1", "", LineError::IllegalCharacter},
      {"no answer to the frame", "DC1", "", LineError::NoResponse},
      {"a wrong check byte", "DC1", "NAK", LineError::NakForLrc},
      {"a wrong end", "DC1", "ACK NAK", LineError::NakForEtx},
      {"a stray character behind ACK", "DC1", "ACK STX", LineError::IllegalCharacter},
      {"a single ACK, which is enough", "DC1", "ACK", LineError::None},
  };
  const QByteArray frame = wire("STX 05 00 F9 00 AA 08 5B ETX");  // five bytes for the question, and their check byte
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    heard.clear();
    toEnquiry = wire(each.toEnquiry);
    toFrame = wire(each.toFrame);
    EXPECT_EQ(modules.send(question), each.error);
    EXPECT_EQ(heard, wire("ENQ") + (toEnquiry == wire("DC1") ? frame : QByteArray())) << "what the module has heard";
    const ModuleLine::Reply reply = receiveReply();
    EXPECT_EQ(reply.error, LineError::None);
    EXPECT_EQ(reply.data, "");
  }
}

// A frame is STX, the length, the data, their check byte and ETX. Here the data are abc, in hexadecimal digits 61 62
// 63, with the check byte 60. The data are returned even if the check byte is wrong.
TEST_F(HandshakeTest, AReplyMustBeAWholeFrameWithItsCheckByte) {
  const struct {
    const char* frame;
    LineError error;
    const char* data;
  } cases[] = {
      {"STX 03 61 62 63 60 ETX", LineError::None, "abc"},
      {"STX 03 61 62 63 61 ETX", LineError::Checksum, "abc"},     // a wrong check byte
      {"STX 04 61 62 63 60 ETX", LineError::CorruptedFrame, ""},  // a wrong length
      {"STX 03 61 62 63 60 04", LineError::CorruptedFrame, ""},   // no ETX
  };
  for (const auto& [frame, error, data] : cases) {
    askAndAnswerWith(frame);
    const ModuleLine::Reply reply = receiveReply();
    EXPECT_EQ(reply.error, error) << frame;
    EXPECT_EQ(reply.data, data) << frame;
  }
}

// What a module is told behind its address.
const QByteArray identify = bytes("F7"), readIdentity = bytes("F9"), writeIdentity = bytes("FA 00 AA");

QByteArray toModule(char address, const QByteArray& command) {
  return address + command;
}

// Speaks to the single modules of a keyboard, each of which has its address.
class ModulesTest : public LineTest {
 protected:
  void openLineTo(const Keyboard& keyboard) {
    plugIn(keyboard.devicePath());
    modules.open(1, "9600,n,8,1");
  }

  ModuleLine modules;
  std::vector<LineError> shownErrors;  // to the user
  Eeprom eeprom{modules, *this, [this](LineError error) { shownErrors.push_back(error); }};
};

// The display and the card reader answer only when they are asked once more, and no answer of the key lock can be read.
// The key lock counts all the same, or the program would never reach the card reader behind it.
TEST_F(ModulesTest, ModulesAreFoundAtTheLowestSpeedThoughAnAnswerIsLost) {
  const int lowestSpeed = 1200;
  Keyboard keyboard(codesOf("main dark-display lock reader1+2"), lowestSpeed);
  openLineTo(keyboard);
  constexpr char display = 1, keyLock = 2, cardReader = 3;
  keyboard.inject({Fault::Silence, toModule(display, identify)});
  keyboard.inject({.kind = Fault::Garble, .command = toModule(keyLock, identify), .times = 2});
  keyboard.inject({Fault::Garble, toModule(cardReader, identify)});
  const int modulesFound = eeprom.findModules();
  EXPECT_EQ(modulesFound, 4);
  EXPECT_EQ(shownErrors, std::vector<LineError>());
  EXPECT_FALSE(busy) << "the program still shows that it is searching";
}

// Each module keeps eight bytes that tell what it is, and the program takes the names from them. They begin with AA 55,
// and the sixth byte of a card reader stands for its tracks. A dark display is one without light.
TEST_F(ModulesTest, ModulesTellWhatTheyAre) {
  const Keyboard keyboard(codesOf("main dark-display lock reader1+2"));
  openLineTo(keyboard);
  std::vector<Identity> identities;
  ASSERT_TRUE(eeprom.read(4, identities));
  QStringList names;
  for (const Identity& identity : identities)
    names << (identity.device ? identity.device->identityName : "-");
  EXPECT_EQ(names.join(u'|'), "QK96CM|LCD (unlit)|KEYLOCK|MCR 1+2");
  const Identity& cardReader = identities[3];
  const QByteArray beginning = bytes("AA 55 00 00 00"), tracks1And2 = bytes("0B"), end = bytes("00 00");
  EXPECT_EQ(cardReader.block, beginning + tracks1And2 + end);
}

// A module whose answer is garbled is asked once more. The main keyboard then answers well. The key lock's second
// answer is garbled too, so the error is shown and the key lock stays unknown.
TEST_F(ModulesTest, AModuleIsAskedAgainOnlyOnce) {
  Keyboard keyboard(codesOf("main dark-display lock reader1+2"));
  openLineTo(keyboard);
  constexpr char mainKeyboard = 0, keyLock = 2;
  keyboard.inject({.kind = Fault::Garble, .command = toModule(mainKeyboard, readIdentity), .times = 1});
  keyboard.inject({.kind = Fault::Garble, .command = toModule(keyLock, readIdentity), .times = 2});
  std::vector<Identity> identities;
  ASSERT_TRUE(eeprom.read(4, identities));
  QStringList names;
  for (const Identity& identity : identities)
    names << (identity.device ? identity.device->identityName : "unknown");
  EXPECT_EQ(names.join(u'|'), "QK96CM|LCD (unlit)|unknown|MCR 1+2");
  EXPECT_EQ(shownErrors, std::vector{LineError::Checksum});
  EXPECT_FALSE(busy) << "the program still shows that it is reading";
}

// The user has chosen new types for three of the five modules: the display, the card reader and the chip-card unit. The
// card reader refuses, so the chip-card unit must not be written.
TEST_F(ModulesTest, WritingToModulesEndsWithTheFirstThatRefuses) {
  Keyboard keyboard(codesOf("main dark-display lock reader1+2 chipcard"));
  openLineTo(keyboard);
  constexpr char displayAddress = 1, readerAddress = 3, chipCardAddress = 4;
  keyboard.inject({Fault::Nak, toModule(readerAddress, writeIdentity)});
  const auto device = [](const char* name) { return findDevice(quint8(codesOf(name).front())); };
  std::array<const Device*, 5> newTypes{};
  newTypes[displayAddress] = device("display");
  newTypes[readerAddress] = device("reader");
  newTypes[chipCardAddress] = device("extension");
  EXPECT_FALSE(eeprom.write(newTypes));

  const std::vector<QByteArray>& sent = keyboard.commands();
  ASSERT_EQ(sent.size(), 2);
  EXPECT_TRUE(sent[0].startsWith(toModule(displayAddress, writeIdentity)));
  EXPECT_TRUE(sent[1].startsWith(toModule(readerAddress, writeIdentity)));
  EXPECT_EQ(devicesOf(keyboard.deviceCodes()), "main display lock reader1+2 chipcard")
      << "only the display is a new one";
  EXPECT_EQ(shownErrors, std::vector{LineError::NakForLrc});
  EXPECT_FALSE(busy) << "the program still shows that it is writing";
}

// The main keyboard, its display and its key lock are one module, which keeps eight bytes that tell what it is. They
// begin with AA 55, and each kind of device has a place of its own behind that. Here a lit display takes the place of a
// dark one.
TEST_F(ModulesTest, ADisplayIsWrittenTogetherWithItsMainKeyboardAndKeyLock) {
  Keyboard keyboard(codesOf("main dark-display lock"));
  openLineTo(keyboard);
  constexpr char displayAddress = 1;
  std::array<const Device*, 2> newTypes{};  // null: the device at this address stays as it is
  newTypes[displayAddress] = findDevice(quint8(codesOf("display").front()));
  EXPECT_TRUE(eeprom.write(newTypes));
  const QByteArray beginning = bytes("AA 55"), mainKeyboard = bytes("D6"), litDisplay = bytes("17"),
                   noChipCardUnit = bytes("00"), noCardReader = bytes("00"), keyLock = bytes("04"), end = bytes("00");
  EXPECT_EQ(keyboard.commands().front(), toModule(displayAddress, writeIdentity) + beginning + mainKeyboard +
                                             litDisplay + noChipCardUnit + noCardReader + keyLock + end);
}

}  // namespace
}  // namespace keyboard_setup

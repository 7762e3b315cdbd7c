#include "keyboard_setup/line/eeprom.h"
#include "keyboard_setup/line/flashtransfer.h"
#include "keyboard_setup/model/flashimage.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/keyboard/keyboard.h"
#include "simulator/links.h"

namespace keyboard_setup {
namespace {

using platform::testing::waitFor;
using simulator::Keyboard;
using Fault = Keyboard::Fault::Kind;

QByteArray bytes(const char* digits) {
  return QByteArray::fromHex(digits);
}

class LineTest : public ::testing::Test, public Progress {
 protected:
  LineTest() { platform::setClockSpeed(10); }
  ~LineTest() override { platform::setClockSpeed(1); }

  void SetUp() override {
    if (!platform::testing::onUnix)
      GTEST_SKIP() << "no pseudo-terminals here";
  }

  void plugIn(const QString& terminal) const {
    folder.write("TolvIta.ini", "[SERIAL DEVICES]\r\nCOM1=" + terminal.toLatin1() + "\r\n");
  }

  void setOperation(const QString& operation) override { busy = !operation.isEmpty(); }
  void startProgress(int) override { step = 0; }
  void setProgress(int reached) override { step = reached; }
  void endProgress() override {}
  bool isAborted() const override { return step >= abortAt; }

  platform::testing::SuiteFolder folder;
  PosLine line{1};
  bool busy = false;
  int step = 0, abortAt = 1000;
};

TEST_F(LineTest, WritesTheConfigurationAndNothingElse) {
  Keyboard keyboard;
  plugIn(keyboard.terminal());
  const QByteArray before = keyboard.flash();
  Image image;
  image.fill(0xAB);
  ASSERT_FALSE(writeFlash(line, image, *this, "down"));
  EXPECT_EQ(step, 242);
  EXPECT_FALSE(busy || line.port.isActive());

  QByteArray expected = before;
  for (const auto& [start, length] : {std::pair{6, 1}, {128, 14}, {256, 512}, {1024, 7168}})
    expected.replace(start, length, QByteArray(length, '\xAB'));
  EXPECT_TRUE(keyboard.flash() == expected);
  const std::vector<QByteArray> beginning{"$9900",
                                          "$9904!2",
                                          "$9911*0FB0000020",
                                          "$9911$0FB1",
                                          "$9911h0FB30000" + expected.first(32).toHex().toUpper(),
                                          "$9911*0FB0000020",
                                          "$9911*0FB0008020"};
  ASSERT_EQ(keyboard.commands().size(), 2u + 2 + 242 * 3 + 1);
  EXPECT_TRUE(std::equal(beginning.begin(), beginning.end(), keyboard.commands().begin()));
  EXPECT_EQ(keyboard.commands().back(), "$9904!1");

  Readout readout;
  line.switchOn();
  ASSERT_FALSE(readFlash(line, readout, *this, "up"));
  EXPECT_EQ(readout.deviceCodes, bytes("D6 17 04 BF 03 08"));
  EXPECT_TRUE(std::ranges::equal(readout.image, expected, {}, {}, [](char byte) { return quint8(byte); }));
  EXPECT_TRUE(line.port.isActive());
}

TEST_F(LineTest, AFailedWriteSaysWhyAndWhereAndSendsModeThree) {
  const struct {
    std::vector<Keyboard::Fault> faults;
    int reason, block;
  } cases[] = {
      {{{Fault::Silence, "$9900"}}, 220, -1},
      {{{Fault::Status8}}, 222, -1},
      {{{Fault::Refuse, "$9904!2", 1}}, 221, -1},
      {{{Fault::Refuse, "$9911*0FB00080", 999}}, 226, -1},
      {{{Fault::Refuse, "$9911$0FB1", 2}}, 227, 0},
      {{{Fault::Refuse, "$9911h0FB30080", 5}}, 228, 0x80},
      {{{Fault::Refuse, "$9911h0FB30100", 3}}, 229, 0x100},
      {{{Fault::Spoil, "$9911h0FB30120"}}, 243, 0x120},
      {{{Fault::NoData, "$9911*0FB00100"}}, 225, 0x100},
      {{{Fault::Garble, "$9900"}, {Fault::Garble, "$9911h0FB30100"}}, 224, 0x100},  // the first is forgiven
      {{{Fault::Refuse, "$9904!1", 2}}, 227, 0x1FE0},
  };
  for (const auto& [faults, reason, block] : cases) {
    Keyboard keyboard;
    plugIn(keyboard.terminal());
    for (const Keyboard::Fault& fault : faults)
      keyboard.inject(fault);
    const TransferError error = writeFlash(line, {}, *this, "down").value_or(TransferError{});
    EXPECT_EQ(error.reason.number, reason);
    EXPECT_EQ(error.block.value_or(-1), block) << reason;
    EXPECT_TRUE(waitFor([&] { return keyboard.commands().back() == "$9904!3"; })) << reason;
    EXPECT_FALSE(busy || line.port.isActive());
  }
}

TEST_F(LineTest, AnAbortEndsATransferAfterItsBlock) {
  Keyboard keyboard;
  plugIn(keyboard.terminal());
  abortAt = 3;
  const TransferError error = writeFlash(line, {}, *this, "down").value_or(TransferError{});
  EXPECT_EQ(error.reason.number, 290);
  EXPECT_EQ(error.block, 0x100);
}

// What a call gives, in hexadecimal digits, or the number of its failure.
template <class Call>
QByteArray outcomeOf(Call call) {
  try {
    return call().toHex();
  } catch (const Failure& failure) {
    return '#' + QByteArray::number(failure.message.number);
  }
}

TEST_F(LineTest, RepliesAreCheckedBeforeTheyAreBelieved) {
  QByteArray answer;
  simulator::Links links([&](const QByteArray&, const simulator::Links::Reply& reply) {
    links.send("$9999!0");
    reply(answer);
  });
  plugIn(links.openTerminal());
  EXPECT_EQ(outcomeOf([&] { return line.askDevices(); }), "#227");
  ASSERT_TRUE(line.switchOn());
  const std::pair<const char*, const char*> maps[] = {
      {"$9902!0!0,d6,1F, 04,BF", "d61f04bf"},
      {"$9902!0!0&D6,,BF", "d6ff"},
      {"$9902!0!0&XX,1D6", "ffff"},
      {"$9902!0!0 !0", ""},
      {"$9902!0!0 ", "#223"},
      {"$9902!0!0(D6", "#223"},
      {"$9902", "#220"},
      {"$9902!2!0\"D6", "#227"},
  };
  for (const auto& [reply, outcome] : maps) {
    answer = reply;
    EXPECT_EQ(outcomeOf([&] { return line.askDevices(); }), outcome) << reply;
  }
  const std::pair<const char*, const char*> data[] = {
      {"$9918$0f02", "0f02"}, {"$9918#0F0", "#223"}, {"$9918$0G0G", "#223"}};
  for (const auto& [message, outcome] : data) {
    links.send(message);
    EXPECT_EQ(outcomeOf([&] { return line.waitForFlashData(); }), outcome) << message;
  }
}

TEST_F(LineTest, AModuleMustAnswerEachStepOfTheHandshake) {
  simulator::Terminal module;
  plugIn(module.name());
  QByteArray toEnquiry, toFrame, heard;
  QObject::connect(&module, &QIODevice::readyRead, [&] {
    heard += module.readAll();
    module.write(heard.size() == 1 ? toEnquiry : toFrame);
  });
  ModuleLine modules;
  modules.open(1, "9600,n,8,1");
  const struct {
    const char *toEnquiry, *toFrame;
    int sending, receiving;
    const char* data;
  } cases[] = {
      {"", "", -20, 0, ""},
      {"13", "", -25, 0, ""},
      {"11 15", "", -42, 0, ""},
      {"11 11", "", -26, 0, ""},
      {"11", "", -20, 0, ""},
      {"11", "15", -40, 0, ""},
      {"11", "06 15", -41, 0, ""},
      {"11", "06 02", -26, 0, ""},
      {"11", "06", 0, 0, ""},
      {"11", "06 06 02 03 61 62 63 60 03", 0, 0, "abc"},
      {"11", "06 06 02 03 61 62 63 61 03", 0, -23, "abc"},
      {"11", "06 06 02 04 61 62 63 60 03", 0, -21, ""},
      {"11", "06 06 02 03 61 62 63 60 04", 0, -21, ""},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(std::string(each.toEnquiry) + " | " + each.toFrame);
    heard.clear();
    toEnquiry = bytes(each.toEnquiry);
    toFrame = bytes(each.toFrame);
    EXPECT_EQ(int(modules.send(bytes("00 F9 00 AA 08"))), each.sending);
    EXPECT_EQ(heard, bytes(toEnquiry == "\x11" ? "05 02 05 00 F9 00 AA 08 5B 03" : "05"));
    const ModuleLine::Reply reply = modules.receive(10, 500);
    EXPECT_EQ(int(reply.error), each.receiving);
    EXPECT_EQ(reply.data, each.data);
  }
}

TEST_F(LineTest, ModulesAreFoundAtTheLowestSpeedAndTellWhatTheyAre) {
  Keyboard keyboard(bytes("D6 1F 04 01"), 1200);
  plugIn(keyboard.terminal());
  ModuleLine modules;
  modules.open(1, "9600,n,8,1");
  std::vector<LineError> shown;
  Eeprom eeprom(modules, *this, [&](LineError error) { shown.push_back(error); });
  keyboard.inject({Fault::Silence, bytes("01 F7")});
  keyboard.inject({Fault::Garble, bytes("03 F7")});
  ASSERT_EQ(eeprom.findModules(), 4);

  keyboard.inject({Fault::Garble, bytes("00 F9")});
  keyboard.inject({Fault::Garble, bytes("02 F9"), 0, 2});
  std::vector<Identity> identities;
  ASSERT_TRUE(eeprom.read(4, identities));
  QStringList names;
  for (const Identity& identity : identities)
    names << (identity.device ? identity.device->identityName : "-");
  EXPECT_EQ(names.join(u'|'), "QK96CM|LCD (unlit)|-|MCR 1+2");
  EXPECT_EQ(identities[3].block, bytes("AA 55 00 00 00 0B 00 00"));

  keyboard.inject({Fault::Nak, bytes("03 FA")});
  const std::array<const Device*, 4> changes{nullptr, findDevice(23), nullptr, findDevice(8)};
  EXPECT_FALSE(eeprom.write(changes));
  EXPECT_EQ(keyboard.commands().rbegin()[1], bytes("01 FA 00 AA AA 55 D6 17 00 00 04 00"));
  EXPECT_EQ(keyboard.chain(), bytes("D6 17 04 01"));
  EXPECT_EQ(shown, std::vector({LineError::Checksum, LineError::NakForLrc}));
  EXPECT_FALSE(busy);
}

}  // namespace
}  // namespace keyboard_setup

#include <QElapsedTimer>
#include <QSerialPort>
#include <QSignalSpy>
#include <QTimer>

#include "devices/calls.h"
#include "devices/controls.h"
#include "devices/framing.h"
#include "platform/errors.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/links.h"

namespace {

using common::Command;
using devices::Answer;
using devices::Channel;
using simulator::Links;

constexpr int shortTime = 60;
constexpr int longTime = 20000;  // nothing may wait for as long as that

QByteArray answerTo(const QByteArray& command, const char* data) {
  return Command(devices::decodeCall(command).front()).add("0").add("").add(data);
}

// A channel over either kind of line to a register that does what the test says.
class LinkTest : public testing::TestWithParam<const char*> {
 protected:
  void SetUp() override {
    if (!platform::testing::onUnix && GetParam() == std::string("terminal"))
      GTEST_SKIP() << "no pseudo-terminals here";
    open();
  }

  void open() {
    if (GetParam() == std::string("network")) {
      channel.setCommPort(20);
      channel.setSettings(QStringLiteral("127.0.0.1,%1").arg(links.listen()));
    } else {
      channel.setCommPort(3);
      channel.setSettings("115200,n,8,1");
      suite.write("TolvIta.ini", "[SERIAL DEVICES]\r\nCOM3=" + links.openTerminal().toLatin1() + "\r\n");
    }
    channel.open();
  }

  platform::testing::SuiteFolder suite;
  Links::Handler registerDoes = [](const QByteArray& command, const Links::Reply& reply) {
    reply(answerTo(command, "data"));
  };
  std::vector<QByteArray> commands;
  Links links{[this](const QByteArray& command, const Links::Reply& reply) {
    commands.push_back(command);
    registerDoes(command, reply);
  }};
  Channel channel;
};

INSTANTIATE_TEST_SUITE_P(Lines, LinkTest, testing::Values("network", "terminal"),
                         [](const auto& line) { return std::string(line.param); });

TEST_P(LinkTest, CommandsAndAnswersTravelUnchanged) {
  QByteArray everyByte;
  for (int code = 0; code < 256; ++code)
    everyByte += static_cast<char>(code);
  const QByteArray longest = Command("3220").add(platform::fromAnsi(everyByte.mid(33))) + QByteArray(20000, ' ');

  for (const QByteArray& command : {QByteArray("$1002!8"), longest}) {
    const Answer answer = channel.exchange(command);
    EXPECT_EQ(commands.back(), command);
    EXPECT_TRUE(answer.done());
    EXPECT_EQ(answer[3], "data");
  }

  registerDoes = [](const QByteArray&, const Links::Reply& reply) { reply("$3220!5"); };
  const Answer refusal = channel.exchange("$3220!0");
  EXPECT_EQ(refusal.code(), 5);
  EXPECT_EQ(refusal[3], "");
}

TEST_P(LinkTest, LateAnswerIsNotTakenForTheNextCommands) {
  std::vector<Links::Reply> replies;
  registerDoes = [&](const QByteArray& command, const Links::Reply& reply) {
    replies.push_back(reply);
    if (replies.size() == 2) {
      replies.front()(answerTo(command, "late"));
      QTimer::singleShot(shortTime, [=] { reply(answerTo(command, "own")); });
    }
  };
  const Answer none = channel.exchange("$3213!0 !1", shortTime, devices::Repeat::Never);
  EXPECT_EQ(none.code(), Answer::TimedOut);
  EXPECT_EQ(none[3], "");
  EXPECT_EQ(none.text, "");
  EXPECT_EQ(channel.exchange("$3213!0 !2")[3], "own");
}

TEST_P(LinkTest, WhatWasNotUnderstoodIsAskedOnceMore) {
  constexpr int patience = 4 * shortTime;  // the second answer must be in time on a busy machine too
  const QByteArray question = "$1302!7";
  const auto garbled = [](const QByteArray&, const Links::Reply& reply) { reply("~"); };
  const auto silent = [](const QByteArray&, const Links::Reply&) {};
  const auto busy = [](const QByteArray&, const Links::Reply& reply) { reply("$1302#996"); };
  const auto late = [](const QByteArray& command, const Links::Reply& reply) {
    QTimer::singleShot(patience * 3 / 2, [=] { reply(answerTo(command, "data")); });
  };
  platform::setClockSpeed(100);
  for (const Links::Handler& spoilt : std::vector<Links::Handler>{garbled, silent, busy, late}) {
    commands.clear();
    registerDoes = [&](const QByteArray& command, const Links::Reply& reply) {
      if (commands.size() == 1)
        spoilt(command, reply);
      else
        reply(answerTo(command, "data"));
    };
    EXPECT_EQ(channel.exchange(question, patience)[3], "data");
    EXPECT_EQ(commands, std::vector<QByteArray>(2, question));
  }

  // An insertion may have been carried out, and a second one would be refused for that.
  for (const Links::Handler& spoilt : std::vector<Links::Handler>{garbled, silent}) {
    commands.clear();
    registerDoes = spoilt;
    EXPECT_EQ(channel.exchange(question, patience, devices::Repeat::Never).code(), Answer::TimedOut);
    EXPECT_EQ(commands.size(), 1u);
  }
  registerDoes = busy;
  EXPECT_EQ(channel.exchange(question, patience, devices::Repeat::Never).code(), Answer::Busy);
  EXPECT_GT(commands.size(), 2u);
  platform::setClockSpeed(1);
}

TEST_P(LinkTest, EveryAnswerMayBeLateForTheTimeOut) {
  registerDoes = [](const QByteArray& command, const Links::Reply& reply) {
    QTimer::singleShot(shortTime * 3 / 2, [=] { reply(answerTo(command, "data")); });
  };
  for (const char* question : {"$1302!7", "$1302!6"})
    EXPECT_EQ(channel.exchange(question, shortTime).code(), 0) << question;
}

TEST_P(LinkTest, WhatIsNoAnswerToTheCommandCountsAsNone) {
  const QByteArray tooManyFields = "$1002!0" + QByteArray(100, ' ');
  for (const QByteArray& text : {QByteArray(), QByteArray("$1003!0 $data"), QByteArray("$1002"), QByteArray("$1002 "),
                                 QByteArray("$1002!x $data"), QByteArray("$1002!0 $data\x01"), tooManyFields}) {
    registerDoes = [&text](const QByteArray&, const Links::Reply& reply) { reply(text); };
    const Answer answer = channel.exchange("$1002!8", longTime);
    EXPECT_EQ(answer.code(), Answer::TimedOut) << text.toStdString();
    EXPECT_EQ(answer[3], "") << text.toStdString();
  }
}

TEST_P(LinkTest, DisturbedLineLosesOnlyWhatWasHit) {
  const QByteArray frame = devices::encodeFrame(devices::Frame::Kind::Message, 0, "#514!1");
  QByteArray flipped = frame;
  flipped[8] = '7';
  // The last one promises 64 kB that never come.
  for (const QByteArray& noise : {QByteArray("garbage"), frame.left(9), flipped, QByteArray("\x02\x02M"),
                                  QByteArray("\x02"
                                             "A\x01\x01\xFF\xFF")}) {
    registerDoes = [&](const QByteArray& command, const Links::Reply& reply) {
      links.sendNoise(noise);
      reply(answerTo(command, "data"));
    };
    const QSignalSpy messages(&channel, &Channel::messageReceived);
    EXPECT_EQ(channel.exchange("$1002!8", 1000)[3], "data") << noise.toHex().toStdString();
    EXPECT_EQ(messages.size(), 0);
  }
}

TEST_P(LinkTest, DroppedLineEndsEveryExchangeAtOnce) {
  registerDoes = [](const QByteArray&, const Links::Reply& reply) { reply.dropLine(); };
  const QSignalSpy losses(&channel, &Channel::lost);
  QElapsedTimer clock;
  clock.start();
  EXPECT_EQ(channel.exchange("$1002!8", longTime).code(), Answer::LinkLost);
  EXPECT_EQ(channel.exchange("$1002!8", longTime).code(), Answer::LinkLost);
  EXPECT_FALSE(channel.waitForMessage("#100", longTime));
  EXPECT_LT(clock.elapsed(), longTime / 2);
  EXPECT_EQ(losses.size(), 1);
  EXPECT_FALSE(channel.isOpen());

  registerDoes = [](const QByteArray& command, const Links::Reply& reply) { reply(answerTo(command, "data")); };
  open();
  EXPECT_TRUE(channel.exchange("$1002!8").done());
}

TEST_P(LinkTest, ScanDuringAnExchangeMayReadAFlag) {
  devices::ReaderControl reader;
  devices::ParameterControl application;
  ASSERT_EQ(reader.open(channel), 0);
  ASSERT_EQ(application.open(channel), 0);

  std::optional<Links::Reply> outer;
  registerDoes = [&](const QByteArray& command, const Links::Reply& reply) {
    if (command.startsWith("$3220")) {
      outer = reply;
      links.send(devices::encodeCall({"BCR", "b123456789"}));
    } else {
      EXPECT_EQ(devices::decodeCall(command), QStringList({"APP", "ReadFlag", "56"}));
      (*outer)("$3220!0 %outer");  // comes first, though asked for later
      reply(devices::encodeCall({"APP", "0", "", "1"}));
    }
  };
  QStringList codes;
  QObject::connect(&reader, &devices::ReaderControl::codeRead, [&](const QString& code) {
    QString flag;
    EXPECT_EQ(application.readFlag(56, flag), 0);
    codes << code << flag;
  });
  EXPECT_EQ(channel.exchange("$3220!0")[3], "outer");
  EXPECT_EQ(codes, QStringList({"b123456789", "1"}));
}

TEST_P(LinkTest, UnaskedMessagesArriveInAndBetweenExchanges) {
  QByteArrayList messages;
  QObject::connect(&channel, &Channel::messageReceived, [&](const QByteArray& message) { messages << message; });
  registerDoes = [&](const QByteArray& command, const Links::Reply& reply) {
    links.send("#514!1");
    reply(answerTo(command, "data"));
  };
  EXPECT_TRUE(channel.exchange("#514!0").done());  // a message is no answer, whatever it begins with
  EXPECT_EQ(messages, QByteArrayList({"#514!1"}));

  links.send("#100");
  EXPECT_TRUE(channel.waitForMessage("#100", longTime));
  EXPECT_EQ(messages.size(), 2);
  EXPECT_FALSE(channel.waitForMessage("#100", shortTime));
}

TEST_P(LinkTest, WhatAHandlerThrowsReachesWhoeverWaits) {
  registerDoes = [&](const QByteArray&, const Links::Reply&) { links.send("#514!2"); };
  QObject::connect(&channel, &Channel::messageReceived, [&] {
    channel.close();
    throw platform::RunTimeError(platform::ErrorNumber::DiskFull);
  });
  EXPECT_THROW(channel.exchange("$1002!8", longTime), platform::RunTimeError);
  EXPECT_EQ(channel.exchange("$1002!8", longTime).code(), Answer::LinkLost);
}

TEST_P(LinkTest, ChannelAndControlsMayGoWhileTheyWait) {
  auto control = std::make_unique<devices::DatabaseControl>();
  ASSERT_EQ(control->open(channel), 0);
  registerDoes = [&](const QByteArray&, const Links::Reply& reply) {
    control.reset();
    reply(devices::encodeCall({"NDB", "0", ""}));
  };
  EXPECT_EQ(control->request(devices::Database::IVA, {.operation = 3413}), Answer::LinkLost);

  auto other = std::make_unique<Channel>();
  other->setCommPort(20);
  other->setSettings(QStringLiteral("127.0.0.1,%1").arg(links.listen()));
  other->open();
  registerDoes = [&](const QByteArray&, const Links::Reply&) { other.reset(); };
  EXPECT_EQ(other->exchange("$1002!8", longTime).code(), Answer::LinkLost);
}

TEST_P(LinkTest, ControlsReturnWhatTheRegisterHolds) {
  const QString longText = QString(223, u'x') + QString(300, u'\u20AC');
  registerDoes = [&](const QByteArray& command, const Links::Reply& reply) {
    const QStringList call = devices::decodeCall(command);
    QStringList answer{call[0], "0", ""};
    if (call[1] == "Info") {
      for (int word = 0; word < 134; ++word)
        answer << QString::number(-word);
    } else if (call[1] == "GetStatus") {
      answer = {call[0], "996", "", "a", "b", "1111111111111,5"};
    } else if (call[1] != "DevOpen") {
      answer += call.mid(2);
    }
    reply(devices::encodeCall(answer));
  };
  devices::DatabaseControl databases;
  devices::ParameterControl application;
  ASSERT_EQ(databases.open(channel), 0);
  ASSERT_EQ(application.open(channel), 0);

  devices::DatabaseInfo info;
  ASSERT_EQ(databases.readInfo(devices::Database::PAY, info), 0);
  EXPECT_EQ(info.size(), 134);
  EXPECT_EQ(info.word(133), -133);
  EXPECT_EQ(info.word(134), 0);

  const devices::DatabaseRequest request{3413, 1, 8, {"IVA", "", longText}, 0, 0};
  EXPECT_EQ(databases.request(devices::Database::IVA, request), 0);
  EXPECT_EQ(databases.record(devices::Database::IVA),
            QStringList({"34", "3413", "1", "8", "0", "0", "IVA", "", longText}));

  QString first, second, state;
  EXPECT_EQ(application.readStatus(first, second, state), Answer::Busy);
  EXPECT_EQ(state, "1111111111111,5");

  registerDoes = [](const QByteArray&, const Links::Reply&) {};
  databases.setTimeout(shortTime);
  EXPECT_EQ(databases.request(devices::Database::IVA, request), Answer::TimedOut);
  EXPECT_EQ(databases.record(devices::Database::IVA), QStringList());
  databases.close();
  EXPECT_EQ(databases.clear(devices::Database::IVA, 1), Answer::LinkLost);
}

// A line that returns what is sent, as some adapters do, until it breaks.
class EchoingLine : public QIODevice {
 public:
  explicit EchoingLine(qint64 room) : room_(room) { open(ReadWrite | Unbuffered); }
  bool isSequential() const override { return true; }
  qint64 bytesAvailable() const override { return bytes_.size(); }

 protected:
  qint64 readData(char* data, qint64 size) override {
    const QByteArray read = bytes_.left(size);
    std::copy(read.begin(), read.end(), data);
    bytes_.remove(0, read.size());
    return read.size();
  }
  qint64 writeData(const char* data, qint64 size) override {
    if (size > room_)
      return -1;
    room_ -= size;
    bytes_.append(data, size);
    QMetaObject::invokeMethod(this, &QIODevice::readyRead, Qt::QueuedConnection);
    return size;
  }

 private:
  QByteArray bytes_;
  qint64 room_;
};

TEST(ChannelTest, CommandsOwnEchoIsNoAnswerAndAPulledCableALostLink) {
  Channel channel;
  channel.open(std::make_unique<EchoingLine>(20));
  EXPECT_EQ(channel.exchange("$3220!0", shortTime, devices::Repeat::Never).code(), Answer::TimedOut);
  EXPECT_EQ(channel.exchange("$3220!0", longTime).code(), Answer::LinkLost);
  EXPECT_FALSE(channel.isOpen());
}

TEST(ChannelTest, AnswerCountsThoughABusyHandlerHidItUntilTheTimeOut) {
  // Long enough for a loaded machine to pass the command through the pseudo-terminal before it runs out.
  static constexpr auto timeOut = 10 * shortTime;
  Links links([](const QByteArray&, const Links::Reply& reply) {
    reply("$1002!0");
    platform::pause(timeOut + 2 * shortTime);
  });
  auto port = std::make_unique<QSerialPort>(links.openTerminal());
  if (!port->open(QIODevice::ReadWrite))
    GTEST_SKIP() << "no pseudo-terminals here";
  Channel channel;
  channel.open(std::move(port));
  EXPECT_TRUE(channel.exchange("$1002!8", timeOut).done());
}

TEST(ChannelTest, SlowLineGetsTheTimeThatItsBytesTake) {
  constexpr int slowest = 300;
  Links links([](const QByteArray& command, const Links::Reply& reply) {
    QTimer::singleShot(3 * shortTime, [=] { reply(answerTo(command, "data")); });
  });
  for (const int baud : {slowest, 115200}) {
    auto port = std::make_unique<QSerialPort>(links.openTerminal());
    if (!port->open(QIODevice::ReadWrite))
      GTEST_SKIP() << "no pseudo-terminals here";
    port->setBaudRate(baud);
    Channel channel;
    channel.open(std::move(port));
    EXPECT_EQ(channel.exchange("$1002!8", shortTime, devices::Repeat::Never).done(), baud == slowest);
  }
}

// Every other byte seems to begin a frame of 16 kB.
TEST(ChannelTest, NoiseDoesNotOccupyTheProgram) {
  QByteArray noise;
  while (noise.size() < 200'000)
    noise +=
        "\x02"
        "A";
  devices::FrameReader reader;
  QElapsedTimer clock;
  clock.start();
  devices::Frame frame;
  for (qsizetype at = 0; at < noise.size(); at += 1000) {
    reader.add(noise.mid(at, 1000));
    EXPECT_FALSE(reader.next(frame));
  }
  EXPECT_LT(clock.elapsed(), 2000);
  reader.add(QByteArray(17000, ' '));
  reader.next(frame);
  reader.add(devices::encodeFrame(devices::Frame::Kind::Answer, 1, "$1002!0"));
  EXPECT_TRUE(reader.next(frame));
}

TEST(ChannelTest, PortThatCannotBeOpenedIsAnError) {
  const platform::testing::SuiteFolder suite;
  suite.write("TolvIta.ini", "[SERIAL DEVICES]\r\nCOM1=/nowhere\r\n");
  const std::pair<int, const char*> ports[] = {{0, ",,,"}, {1, "9600,N,8,1"},   {10, "FFFF"}, {10, ""},
                                               {13, ""},   {20, "127.0.0.1,1"}, {20, ","}};
  for (const auto& [port, settings] : ports) {
    Channel channel;
    channel.setCommPort(port);
    channel.setSettings(settings);
    EXPECT_THROW(channel.open(), platform::RunTimeError) << port << " " << settings;
    EXPECT_FALSE(channel.isOpen());
    EXPECT_EQ(channel.exchange("$1002!8").code(), Answer::LinkLost);
  }
}

}  // namespace

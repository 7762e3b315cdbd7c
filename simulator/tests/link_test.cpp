#include <QElapsedTimer>
#include <QSerialPort>
#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>

#include "devices/calls.h"
#include "devices/controls.h"
#include "devices/framing.h"
#include "devices/serialport.h"
#include "platform/errors.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/server.h"

#ifdef Q_OS_LINUX
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <ctime>

static std::atomic<time_t> secondsAsleep = 0;

// Replaces the system's function, so that the PC seems to have slept for secondsAsleep.
extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
  const long result = syscall(SYS_clock_gettime, clock, time);
  if (clock == CLOCK_BOOTTIME)
    time->tv_sec += secondsAsleep;
  return static_cast<int>(result);
}
#endif

namespace {

using common::Command;
using devices::Answer;
using devices::Channel;
using simulator::Server;

constexpr int shortTime = 60;
constexpr int longTime = 20000;  // nothing may wait for as long as that

constexpr int networkPort = 20;

// Any commands will do: the channel only looks for their number in the answer.
constexpr auto question = "$1002!8";
constexpr auto otherQuestion = "$1302!7";

// Messages that the register sends unasked.
constexpr auto greeting = "#100";
constexpr auto keyTurnedOn = "#514!1";

constexpr auto vatRates = devices::Database::VatRates;
constexpr int readVatRate = 3413;

// What the register answers to every question, unless a test says otherwise.
constexpr auto usualData = "data";

QByteArray answerTo(const QByteArray& command, const char* data = usualData) {
  return Command(devices::decodeCall(command).front()).add("0").add("").add(data);
}
QString dataOf(const Answer& answer) {
  constexpr int firstData = 3;
  return answer[firstData];
}

const Server::Handler answerAtOnce = [](const QByteArray& command, const Server::Reply& reply) {
  reply(answerTo(command));
};
// As a register does that refuses the command or is busy.
Server::Handler answerOnlyWithCode(int code) {
  return [code](const QByteArray& command, const Server::Reply& reply) {
    reply(Command(devices::decodeCall(command).front()).add(code));
  };
}
const Server::Handler staySilent = [](const QByteArray&, const Server::Reply&) {};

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
      channel.setPortNumber(networkPort);
      channel.setConnectionString(QStringLiteral("127.0.0.1,%1").arg(server.listen()));
    } else {
      channel.setPortNumber(3);
      channel.setConnectionString("115200,n,8,1");
      suite.write("TolvIta.ini", "[SERIAL DEVICES]\r\nCOM3=" + server.openTerminal().toLatin1() + "\r\n");
    }
    channel.open();
  }

  platform::testing::SuiteFolder suite;
  Server::Handler registerDoes = answerAtOnce;
  std::vector<QByteArray> commands;
  Server server{[this](const QByteArray& command, const Server::Reply& reply) {
    commands.push_back(command);
    registerDoes(command, reply);
  }};
  Channel channel;
};

INSTANTIATE_TEST_SUITE_P(Lines, LinkTest, testing::Values("network", "terminal"),
                         [](const auto& line) { return std::string(line.param); });

// The second command has a field of the greatest length, which is made of 223 different bytes, and then 20,000 empty
// fields, which are a blank each. The register answers either command with `usualData`.
TEST_P(LinkTest, CommandsAndAnswersTravelUnchanged) {
  QByteArray longestField;
  for (qsizetype byte = 256 - devices::maxFieldLength; byte < 256; ++byte)
    longestField += static_cast<char>(byte);
  const QByteArray manyEmptyFields(20'000, ' ');
  constexpr auto writeDepartment = "3220";
  const QByteArray longCommand =
      Command(writeDepartment).add(platform::fromAnsi(longestField)).bytes() + manyEmptyFields;

  for (const QByteArray& command : {QByteArray(question), longCommand}) {
    const Answer answer = channel.exchange(command);
    EXPECT_EQ(commands.back(), command) << "what the register got";
    EXPECT_TRUE(answer.isSuccess());
    EXPECT_EQ(dataOf(answer), usualData);
  }
}

TEST_P(LinkTest, RefusalHasACodeAndNoData) {
  constexpr int refused = 5;
  registerDoes = answerOnlyWithCode(refused);
  const Answer refusal = channel.exchange(question);
  EXPECT_EQ(refusal.code(), refused);
  EXPECT_EQ(dataOf(refusal), "");
}

// The register answers the first command only when the second one has come, and then that one too.
TEST_P(LinkTest, LateAnswerIsNotTakenForTheNextCommands) {
  const QByteArray first = "$3213!0 !1";
  const QByteArray second = "$3213!0 !2";
  std::vector<Server::Reply> replies;
  registerDoes = [&](const QByteArray& command, const Server::Reply& reply) {
    replies.push_back(reply);
    if (command == second) {
      replies.front()(answerTo(first, "late"));
      QTimer::singleShot(shortTime, [=] { reply(answerTo(second, "own")); });
    }
  };
  const Answer none = channel.exchange(first, shortTime, devices::Retry::OnlyIfBusy);
  EXPECT_EQ(none.code(), Answer::TimedOut);
  EXPECT_EQ(dataOf(none), "");
  EXPECT_EQ(none.text, "");
  EXPECT_EQ(dataOf(channel.exchange(second)), "own");
}

const Server::Handler garble = [](const QByteArray&, const Server::Reply& reply) { reply("~"); };
const Server::Handler sayBusy = answerOnlyWithCode(Answer::Busy);
constexpr int patience = 4 * shortTime;  // the second answer must be in time on a busy machine too

// A busy register is asked again only after a pause, which divideWaitsBy() shortens here.
TEST_P(LinkTest, WhatWasNotUnderstoodIsAskedOnceMore) {
  const Server::Handler answerLate = [](const QByteArray& command, const Server::Reply& reply) {
    QTimer::singleShot(patience * 3 / 2, [=] { reply(answerTo(command)); });
  };
  const std::pair<const char*, Server::Handler> reactions[] = {
      {"garbled", garble}, {"none", staySilent}, {"busy", sayBusy}, {"late", answerLate}};
  platform::divideWaitsBy(100);
  for (const auto& [what, firstReaction] : reactions) {
    SCOPED_TRACE(std::string("the first answer: ") + what);
    commands.clear();
    registerDoes = [&, &reactToFirst = firstReaction](const QByteArray& command, const Server::Reply& reply) {
      (commands.size() == 1 ? reactToFirst : answerAtOnce)(command, reply);
    };
    EXPECT_EQ(dataOf(channel.exchange(question, patience)), usualData);
    const std::vector<QByteArray> sameQuestionTwice{question, question};
    EXPECT_EQ(commands, sameQuestionTwice);
  }
  platform::divideWaitsBy(1);
}

// An insertion may have been carried out, and a second one would be refused for that. A busy register has done nothing.
TEST_P(LinkTest, WhatMayHaveBeenDoneIsRepeatedOnlyForABusyRegister) {
  platform::divideWaitsBy(100);
  const std::pair<const char*, Server::Handler> reactions[] = {{"garbled answer", garble}, {"no answer", staySilent}};
  for (const auto& [what, reaction] : reactions) {
    commands.clear();
    registerDoes = reaction;
    EXPECT_EQ(channel.exchange(question, patience, devices::Retry::OnlyIfBusy).code(), Answer::TimedOut) << what;
    EXPECT_EQ(commands.size(), 1u) << what;
  }
  commands.clear();
  registerDoes = sayBusy;
  EXPECT_EQ(channel.exchange(question, patience, devices::Retry::OnlyIfBusy).code(), Answer::Busy);
  EXPECT_GT(commands.size(), 1u) << "a busy register is asked again";
  platform::divideWaitsBy(1);
}

// A register at which somebody is selling refuses a question that it answers a moment later. Whoever holds a
// RefusalRetry gets this answer. The register is not asked again if it lacks the thing, or for a command that must not
// be repeated.
TEST_P(LinkTest, RefusedQuestionIsAskedOnceMoreWhileACallerWantsIt) {
  constexpr int refusal = 7;
  const auto ask = [&](int firstCode, devices::Retry retry = devices::Retry::Allowed) {
    commands.clear();
    registerDoes = [&, firstCode](const QByteArray& command, const Server::Reply& reply) {
      answerOnlyWithCode(commands.size() == 1 ? firstCode : 0)(command, reply);
    };
    return channel.exchange(question, longTime, retry).code();
  };
  EXPECT_EQ(ask(refusal), refusal);
  {
    const Channel::RefusalRetry refusalRetry(channel);
    EXPECT_EQ(ask(refusal), 0);
    EXPECT_EQ(ask(Answer::NoSuchThing), Answer::NoSuchThing);
    EXPECT_EQ(ask(refusal, devices::Retry::OnlyIfBusy), refusal);
  }
  EXPECT_EQ(ask(refusal), refusal);
}

// The question is asked once more when the time is over, and the answer to either of the two counts.
TEST_P(LinkTest, EveryAnswerMayBeLateForTheTimeOut) {
  registerDoes = [](const QByteArray& command, const Server::Reply& reply) {
    QTimer::singleShot(shortTime * 3 / 2, [=] { reply(answerTo(command)); });
  };
  for (const char* each : {question, otherQuestion})
    EXPECT_EQ(channel.exchange(each, shortTime).code(), 0) << each;
}

// An answer is a chain of fields, each with a character for its length in front. The right answer to "$1002!8" is
// "$1002!0 $data": the number of the command, the code 0, an empty field and the data. Of any other answer the caller
// hears that none came in time.
TEST_P(LinkTest, WhatIsNoAnswerToTheCommandCountsAsNone) {
  const std::pair<const char*, QByteArray> cases[] = {
      {"empty", {}},
      {"to command 1003", "$1003!0 $data"},
      {"without a code", "$1002"},
      {"with an empty code", "$1002 "},
      {"with a code that is no number", "$1002!x $data"},
      {"with a character at its end that is no length", "$1002!0 $data\x01"},
      {"with 102 fields, where 101 are allowed", "$1002!0" + QByteArray(100, ' ')},
  };
  for (const auto& [what, text] : cases) {
    registerDoes = [&text = text](const QByteArray&, const Server::Reply& reply) { reply(text); };
    const Answer answer = channel.exchange("$1002!8", longTime);
    EXPECT_EQ(answer.code(), Answer::TimedOut) << what;
    EXPECT_EQ(dataOf(answer), "") << what;
  }
}

// Noise comes in front of an answer. On the line, an answer or a message is a frame: the byte 2, the letter A or M, two
// bytes with a number, two with the length, the text and a checksum.
TEST_P(LinkTest, DisturbedLineLosesOnlyWhatWasHit) {
  const QByteArray message = devices::encodeFrame(devices::Frame::Kind::Message, 0, keyTurnedOn);
  QByteArray withAWrongByte = message;
  withAWrongByte[8] = '7';
  const std::pair<const char*, QByteArray> noises[] = {
      {"no frame", "garbage"},
      {"a message that breaks off", message.left(9)},
      {"a message with a wrong byte", withAWrongByte},
      {"the beginning of a message after another start byte", "\x02\x02M"},
      {"the beginning of an answer of 64 kB",
       "\x02"
       "A\x01\x01\xFF\xFF"},
  };
  for (const auto& [what, noise] : noises) {
    registerDoes = [&, &bytes = noise](const QByteArray& command, const Server::Reply& reply) {
      server.sendNoise(bytes);
      reply(answerTo(command));
    };
    const QSignalSpy messages(&channel, &Channel::messageReceived);
    EXPECT_EQ(dataOf(channel.exchange(question, 1000)), usualData) << what;
    EXPECT_EQ(messages.size(), 0) << what;
  }
}

TEST_P(LinkTest, DroppedLineEndsEveryExchangeAtOnce) {
  registerDoes = [](const QByteArray&, const Server::Reply& reply) { reply.closeConnection(); };
  const QSignalSpy losses(&channel, &Channel::lost);
  QElapsedTimer clock;
  clock.start();
  EXPECT_EQ(channel.exchange(question, longTime).code(), Answer::LinkLost);
  EXPECT_EQ(channel.exchange(question, longTime).code(), Answer::LinkLost);
  EXPECT_FALSE(channel.waitForMessage(greeting, longTime));
  EXPECT_LT(clock.elapsed(), longTime / 2) << "nothing may wait for a line that has dropped";
  EXPECT_EQ(losses.size(), 1) << "the loss is reported once";
  EXPECT_FALSE(channel.isOpen());
}

TEST_P(LinkTest, DroppedLineCanBeOpenedAgain) {
  registerDoes = [](const QByteArray&, const Server::Reply& reply) { reply.closeConnection(); };
  EXPECT_EQ(channel.exchange(question, longTime).code(), Answer::LinkLost);
  registerDoes = answerAtOnce;
  open();
  EXPECT_TRUE(channel.exchange(question).isSuccess());
}

// Before the register answers the command to write a department, it sends a scanned code. The handler of the code asks
// for a flag, and waits for it until the register has answered both: first the command, then the question.
TEST_P(LinkTest, ScanDuringAnExchangeMayReadAFlag) {
  devices::ReaderControl reader;
  devices::ParameterControl application;
  ASSERT_EQ(reader.open(channel), 0);
  ASSERT_EQ(application.open(channel), 0);

  constexpr int flag = 56;
  const QString scannedCode = "b123456789", valueOfFlag = "1";
  const QStringList readFlag{"APP", "ReadFlag", QString::number(flag)};
  const QStringList flagWasRead{"APP", "0", "", valueOfFlag};  // 0 for success, then an empty text
  const QByteArray writeDepartment = "$3220!0";
  std::optional<Server::Reply> owed;
  registerDoes = [&](const QByteArray& command, const Server::Reply& reply) {
    if (command == writeDepartment) {
      owed = reply;
      server.sendToAllLines(devices::encodeCall({"BCR", scannedCode}));  // BCR is the bar-code reader
    } else {
      EXPECT_EQ(devices::decodeCall(command), readFlag);
      (*owed)(answerTo(writeDepartment, "owed"));
      reply(devices::encodeCall(flagWasRead));
    }
  };
  QStringList codeAndFlag;
  QObject::connect(&reader, &devices::ReaderControl::codeRead, [&](const QString& code) {
    QString value;
    EXPECT_EQ(application.readFlag(flag, value), 0);
    codeAndFlag << code << value;
  });
  EXPECT_EQ(dataOf(channel.exchange(writeDepartment)), "owed");
  EXPECT_EQ(codeAndFlag, QStringList({scannedCode, valueOfFlag}));
}

// The register sends two messages unasked: during an exchange that its key was turned on, and later a greeting.
TEST_P(LinkTest, UnaskedMessagesArriveInAndBetweenExchanges) {
  const QSignalSpy messages(&channel, &Channel::messageReceived);
  registerDoes = [&](const QByteArray& command, const Server::Reply& reply) {
    server.sendToAllLines(keyTurnedOn);
    reply(answerTo(command));
  };
  constexpr auto commandThatBeginsAlike = "#514!0";
  EXPECT_TRUE(channel.exchange(commandThatBeginsAlike).isSuccess()) << "the message was taken for the answer";
  EXPECT_EQ(messages.value(0).value(0), QByteArray(keyTurnedOn));

  server.sendToAllLines(greeting);
  EXPECT_TRUE(channel.waitForMessage(greeting, longTime));
  EXPECT_EQ(messages.size(), 2);
  EXPECT_FALSE(channel.waitForMessage(greeting, shortTime)) << "it came once";
}

// The handler of a message closes the channel and fails, while the register owes an answer.
TEST_P(LinkTest, WhatAHandlerThrowsReachesWhoeverWaits) {
  registerDoes = [&](const QByteArray&, const Server::Reply&) { server.sendToAllLines(keyTurnedOn); };
  QObject::connect(&channel, &Channel::messageReceived, [&] {
    channel.close();
    throw platform::RunTimeError(platform::ErrorNumber::DiskFull);
  });
  EXPECT_THROW(channel.exchange(question, longTime), platform::RunTimeError);
  EXPECT_EQ(channel.exchange(question, longTime).code(), Answer::LinkLost);
}

// A control asks the register for a VAT rate. Before the answer comes, the control is deleted.
TEST_P(LinkTest, ControlMayGoWhileItWaits) {
  auto control = std::make_unique<devices::DatabaseControl>();
  ASSERT_EQ(control->open(channel), 0);
  const QStringList successWithoutData{"NDB", "0", ""};
  registerDoes = [&](const QByteArray&, const Server::Reply& reply) {
    control.reset();
    reply(devices::encodeCall(successWithoutData));
  };
  EXPECT_EQ(control->request(vatRates, {.operation = readVatRate}), Answer::LinkLost);
}

// A second channel to the register is deleted while it waits for an answer.
TEST_P(LinkTest, ChannelMayGoWhileItWaits) {
  auto other = std::make_unique<Channel>();
  other->setPortNumber(networkPort);
  other->setConnectionString(QStringLiteral("127.0.0.1,%1").arg(server.listen()));
  other->open();
  registerDoes = [&](const QByteArray&, const Server::Reply&) { other.reset(); };
  EXPECT_EQ(other->exchange(question, longTime).code(), Answer::LinkLost);
}

// The register describes a database by numbers, which a DatabaseInfo holds as words. Here they are 0, -1, -2 and so on.
TEST_P(LinkTest, InformationRecordHasAWordForEachNumber) {
  constexpr int words = 134;  // any number will do
  registerDoes = [](const QByteArray& command, const Server::Reply& reply) {
    const QString device = devices::decodeCall(command).front();
    QStringList answer{device, "0", ""};  // 0 for success, then an empty text
    for (int word = 0; word < words; ++word)
      answer << QString::number(-word);
    reply(devices::encodeCall(answer));
  };
  devices::DatabaseControl databases;
  ASSERT_EQ(databases.open(channel), 0);
  devices::DatabaseInfo info;
  ASSERT_EQ(databases.readInfo(devices::Database::Payments, info), 0);
  EXPECT_EQ(info.wordCount(), words);
  EXPECT_EQ(info.word(words - 1), -(words - 1));
  EXPECT_EQ(info.word(words), 0) << "there is none";
}

// A text that is longer than a field is continued in the next field. The register returns what it was sent, so the
// record that the control reads is the request itself: its numbers, then its texts.
TEST_P(LinkTest, DatabaseControlSendsAndReadsTextsOfAnyLength) {
  registerDoes = [](const QByteArray& command, const Server::Reply& reply) {
    const QStringList call = devices::decodeCall(command);
    constexpr int deviceAndFunction = 2;  // stand in front of what was sent
    const QStringList success{call.front(), "0", ""};
    reply(devices::encodeCall(success + call.mid(deviceAndFunction)));
  };
  devices::DatabaseControl databases;
  ASSERT_EQ(databases.open(channel), 0);
  constexpr qsizetype moreThanAField = devices::maxFieldLength + 77;
  const QString longText = QString(devices::maxFieldLength, u'x') + QString(moreThanAField, u'\u20AC');
  const QStringList texts{"IVA", "", longText};
  const devices::DatabaseRequest request{
      .operation = readVatRate, .type = 1, .recordNumber = 8, .texts = texts, .transfer = 0, .reserved = 0};
  EXPECT_EQ(databases.request(vatRates, request), 0);
  const QStringList numbersOfTheRequest{
      QString::number(int(vatRates)), QString::number(readVatRate), "1", "8", "0", "0"};
  EXPECT_EQ(databases.lastReadRecord(vatRates), numbersOfTheRequest + texts);
}

// The answer to the question for the register's state has the device, the result code, an empty text, two texts that no
// program needs, and the state.
TEST_P(LinkTest, BusyRegisterTellsItsStateAllTheSame) {
  devices::ParameterControl application;
  ASSERT_EQ(application.open(channel), 0);
  const QString stateOfRegister = "1111111111111,5";
  const QStringList answer{"APP", QString::number(Answer::Busy), "", "not needed", "not needed", stateOfRegister};
  registerDoes = [&](const QByteArray&, const Server::Reply& reply) { reply(devices::encodeCall(answer)); };
  QString first, second, state;
  EXPECT_EQ(application.readRegisterStatus(first, second, state), Answer::Busy);
  EXPECT_EQ(state, stateOfRegister);
}

// The register answers the first request with `usualData` as the record, and the second one not at all.
TEST_P(LinkTest, DatabaseControlKeepsNoRecordOfAnEarlierRequest) {
  registerDoes = answerAtOnce;
  devices::DatabaseControl databases;
  ASSERT_EQ(databases.open(channel), 0);
  EXPECT_EQ(databases.request(vatRates, {.operation = readVatRate}), 0);
  EXPECT_EQ(databases.lastReadRecord(vatRates), QStringList(usualData));
  registerDoes = staySilent;
  databases.setTimeout(shortTime);
  EXPECT_EQ(databases.request(vatRates, {.operation = readVatRate}), Answer::TimedOut);
  EXPECT_EQ(databases.lastReadRecord(vatRates), QStringList());
}

// The channel to the register is open, but a control that was closed does not use it any more.
TEST_P(LinkTest, ClosedControlHasLostItsLink) {
  devices::DatabaseControl databases;
  ASSERT_EQ(databases.open(channel), 0);
  databases.close();
  constexpr int firstPart = 1;  // a database is cleared in parts
  EXPECT_EQ(databases.clear(vatRates, firstPart), Answer::LinkLost);
}

// A line that returns what is sent, as some adapters do, until so many bytes were sent. Then it breaks.
class EchoingLine : public QIODevice {
 public:
  explicit EchoingLine(qint64 bytes) : room_(bytes) { open(ReadWrite | Unbuffered); }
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

// The line returns the command, as some adapters do.
TEST(ChannelTest, CommandsOwnEchoIsNoAnswer) {
  constexpr int enoughForOneCommand = 20;  // bytes that the line takes before it breaks
  Channel channel;
  channel.open(std::make_unique<EchoingLine>(enoughForOneCommand));
  EXPECT_EQ(channel.exchange(question, shortTime, devices::Retry::OnlyIfBusy).code(), Answer::TimedOut);
}

// The line breaks while the command is sent.
TEST(ChannelTest, PulledCableIsALostLink) {
  constexpr int lessThanACommand = 1;  // bytes that the line takes before it breaks
  Channel channel;
  channel.open(std::make_unique<EchoingLine>(lessThanACommand));
  EXPECT_EQ(channel.exchange(question, longTime).code(), Answer::LinkLost);
  EXPECT_FALSE(channel.isOpen());
}

#ifdef Q_OS_LINUX
// The PC sleeps while the program waits for an answer. Meanwhile the user may plug the serial cable into another
// register, which must get neither the second attempt nor the next command. A line that is opened afterwards works.
TEST_P(LinkTest, SerialLineCountsAsDroppedWhenThePcHasSlept) {
  registerDoes = [&](const QByteArray& command, const Server::Reply& reply) {
    if (commands.size() == 1)
      secondsAsleep += 60;
    else
      reply(answerTo(command));
  };
  const bool isSerial = GetParam() == std::string("terminal");
  EXPECT_EQ(channel.exchange(question, patience).code(), isSerial ? Answer::LinkLost : 0);
  EXPECT_EQ(commands.size(), isSerial ? 1u : 2u);
  EXPECT_EQ(channel.isOpen(), !isSerial);
  channel.open();
  EXPECT_TRUE(channel.exchange(question).isSuccess());
}

// A register that is switched off does not close the connection. If the program only waits for messages, keep-alive
// finds out that the register is gone. During a command keep-alive is off, because a busy register may not answer it.
TEST(ChannelTest, ConnectionIsWatchedWithKeepAliveUntilTheNextCommand) {
  auto device = std::make_unique<QTcpSocket>();
  const auto option = [socket = device.get()](int level, int name) {
    int value = 0;
    socklen_t size = sizeof value;
    getsockopt(static_cast<int>(socket->socketDescriptor()), level, name, &value, &size);
    return value;
  };
  const auto isWatched = [&option] { return option(SOL_SOCKET, SO_KEEPALIVE) != 0; };
  Server server([&isWatched](const QByteArray& command, const Server::Reply& reply) {
    EXPECT_FALSE(isWatched()) << "during a command";
    reply(answerTo(command));
  });
  device->connectToHost("127.0.0.1", server.listen());
  ASSERT_TRUE(device->waitForConnected());
  Channel channel;
  channel.open(std::move(device));
  EXPECT_FALSE(isWatched()) << "though nothing waits for messages";
  channel.startKeepAlive();
  EXPECT_TRUE(isWatched());
  constexpr int greatestDelay = 12;  // seconds
  EXPECT_LE(option(IPPROTO_TCP, TCP_KEEPIDLE) + option(IPPROTO_TCP, TCP_KEEPINTVL) * option(IPPROTO_TCP, TCP_KEEPCNT),
            greatestDelay);
  EXPECT_TRUE(channel.exchange(question).isSuccess());
  EXPECT_FALSE(isWatched()) << "after a command";
}
#endif

// The register reads nothing until the program has closed the line. By then, the system still has a part of what the
// program has sent. If it went on sending an unanswered command, this could undo a newer one.
TEST(ChannelTest, ClosedLineSendsOnlyWhatMayArriveLate) {
  const QByteArray longCommand = question + QByteArray(65'000, ' ');
  const struct {
    const char* what;
    std::function<void(Channel&)> send;
    bool arrives;
  } cases[] = {
      {"unanswered commands", [&](Channel& channel) { channel.exchange(longCommand, shortTime); }, false},
      {"a command for whose answer the program still waits",
       [&](Channel& channel) {
         channel.sendIgnoringAnswer(longCommand);
         QTimer::singleShot(shortTime, &channel, &Channel::close);
         channel.exchange(longCommand);
       },
       false},
      {"the last commands before the program leaves the register",
       [&](Channel& channel) {
         channel.exchange(longCommand, shortTime);
         channel.allowLateDelivery();
       },
       true},
      {"commands whose answers do not matter",
       [&](Channel& channel) {
         channel.sendIgnoringAnswer(longCommand);
         channel.sendIgnoringAnswer(longCommand);
       },
       true},
  };
  for (const auto& [what, send, arrives] : cases) {
    QTcpServer server;
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    QTcpSocket* ecr = nullptr;
    QObject::connect(&server, &QTcpServer::newConnection, [&] {
      ecr = server.nextPendingConnection();
      ecr->setReadBufferSize(1);
    });
    Channel channel;
    channel.setPortNumber(networkPort);
    channel.setConnectionString(QStringLiteral("127.0.0.1,%1").arg(server.serverPort()));
    channel.open();
    send(channel);
    channel.close();
    ASSERT_NE(ecr, nullptr);
    ecr->setReadBufferSize(0);
    EXPECT_TRUE(platform::testing::waitFor([ecr] { return ecr->state() == QAbstractSocket::UnconnectedState; }));
    EXPECT_EQ(ecr->bytesAvailable() > 2 * longCommand.size(), arrives) << what;
  }
}

// The port closes by itself, because its owner may not wait for errors. If it stayed open, Qt would read it all the
// time.
TEST(SerialPort, ClosesWhenItsDeviceIsGone) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no pseudo-terminals here";
  auto server = std::make_unique<Server>(answerAtOnce);
  const std::unique_ptr<QSerialPort> port = devices::openSerial(server->openTerminal(), {});
  server.reset();
  EXPECT_TRUE(platform::testing::waitFor([&port] { return !port->isOpen(); }));
}

// The register answers at once. But then the program is busy until the time-out is over, so it finds the answer only
// afterwards.
TEST(ChannelTest, AnswerCountsThoughABusyHandlerHidItUntilTheTimeOut) {
  // Long enough for a loaded machine to pass the command through the pseudo-terminal before it runs out.
  static constexpr auto timeOut = 10 * shortTime;
  Server server([](const QByteArray& command, const Server::Reply& reply) {
    reply(answerTo(command));
    platform::waitWithoutEvents(timeOut + 2 * shortTime);
  });
  auto port = std::make_unique<QSerialPort>(server.openTerminal());
  if (!port->open(QIODevice::ReadWrite))
    GTEST_SKIP() << "no pseudo-terminals here";
  Channel channel;
  channel.open(std::move(port));
  EXPECT_TRUE(channel.exchange(question, timeOut).isSuccess());
}

// The register answers after three times the time-out. That is in time only on the slow line, on which the bytes of the
// command alone take half a second.
TEST(ChannelTest, SlowLineGetsTheTimeThatItsBytesTake) {
  constexpr int slowest = 300;  // bits a second
  constexpr int fastest = 115200;
  Server server([](const QByteArray& command, const Server::Reply& reply) {
    QTimer::singleShot(3 * shortTime, [=] { reply(answerTo(command)); });
  });
  for (const int baud : {slowest, fastest}) {
    auto port = std::make_unique<QSerialPort>(server.openTerminal());
    if (!port->open(QIODevice::ReadWrite))
      GTEST_SKIP() << "no pseudo-terminals here";
    port->setBaudRate(baud);
    Channel channel;
    channel.open(std::move(port));
    const Answer answer = channel.exchange(question, shortTime, devices::Retry::OnlyIfBusy);
    EXPECT_EQ(answer.isSuccess(), baud == slowest) << baud;
  }
}

// Commands and answers travel in frames, which begin with the byte 2, a letter and the length. In 200 kB of noise every
// other byte seems to begin a frame of 16 kB. That must not take long, and a real frame behind the noise must be found.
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
  constexpr int twoSeconds = 2000;
  EXPECT_LT(clock.elapsed(), twoSeconds);
  reader.add(QByteArray(17000, ' '));  // completes the last of the alleged frames
  reader.next(frame);
  reader.add(devices::encodeFrame(devices::Frame::Kind::Answer, 1, "$1002!0"));
  EXPECT_TRUE(reader.next(frame)) << "a real frame after the noise";
}

TEST(ChannelTest, PortThatCannotBeOpenedIsAnError) {
  const platform::testing::SuiteFolder suite;
  suite.write("TolvIta.ini", "[SERIAL DEVICES]\r\nCOM1=/nowhere\r\n");
  constexpr int usbPort = 10;
  const struct {
    const char* what;
    int port;
    const char* settings;
  } cases[] = {
      {"no port", 0, ",,,"},
      {"a serial port without a device", 1, "9600,N,8,1"},
      {"an unknown USB product", usbPort, "FFFF"},
      {"no USB product", usbPort, ""},
      {"a port that does not exist", 13, ""},
      {"an address where nobody listens", networkPort, "127.0.0.1,1"},
      {"no address", networkPort, ","},
  };
  for (const auto& [what, port, settings] : cases) {
    Channel channel;
    channel.setPortNumber(port);
    channel.setConnectionString(settings);
    EXPECT_THROW(channel.open(), platform::RunTimeError) << what;
    EXPECT_FALSE(channel.isOpen()) << what;
    EXPECT_EQ(channel.exchange(question).code(), Answer::LinkLost) << what;
  }
}

}  // namespace

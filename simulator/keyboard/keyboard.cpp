#include "simulator/keyboard/keyboard.h"

#include <QTimer>
#include <numeric>
#include <utility>

#include "common/fields.h"
#include "platform/errors.h"

namespace simulator {
namespace {

using devices::Frame;
using Kind = Keyboard::Fault::Kind;

constexpr char STX = 0x02, ETX = 0x03, ENQ = 0x05, ACK = 0x06, DC1 = 0x11, NAK = 0x15;
constexpr qsizetype frameOverhead = 4;
constexpr int blockLength = 32;

const QByteArray done = "!0";
const QByteArray rejected = "!2";

char checkByte(const QByteArray& data) {
  return std::accumulate(data.begin(), data.end(), '\0', std::bit_xor<char>());
}

QByteArray encodedField(const QByteArray& text) {
  return common::encodeField(QString::fromLatin1(text));
}

QByteArray firstArgument(const QByteArray& command) {
  try {
    return common::parseAnswer(command)[1].toLatin1();
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

}  // namespace

Keyboard::Keyboard(const QByteArray& chain, int speed, QObject* parent)
    : QObject(parent), speed_(speed), identities_(chain), flash_(factoryFlash(chain)) {
  connect(&terminal_, &QIODevice::readyRead, this, &Keyboard::receive);
}

void Keyboard::receive() {
  for (const char byte : terminal_.readAll())
    handleByte(byte);
}

// Commands and module messages both begin with STX and differ in the second byte. A command has a fixed mark there. A
// module message has its length there, which is never as high as the mark.
void Keyboard::handleByte(char byte) {
  if (moduleFrame_.size() == 1 && byte == char(Frame::Kind::Command))
    reader_.add(std::exchange(moduleFrame_, {}));
  if (!reader_.isEmpty()) {
    reader_.add({&byte, 1});
    if (Frame frame; reader_.next(frame))
      handleCommand(frame);
  } else if (!moduleFrame_.isEmpty() || byte == STX) {
    moduleFrame_ += byte;
    if (moduleFrame_.size() > 1 && moduleFrame_.size() == quint8(moduleFrame_[1]) + frameOverhead)
      answerAsModule(std::exchange(moduleFrame_, {}));
  } else if (byte == ENQ) {
    moduleListens_ = terminal_.baudRate() == speed_;
    if (moduleListens_)
      terminal_.putChar(DC1);
  }
}

std::optional<Keyboard::Fault> Keyboard::takeDueFault(Fault::Kind kind, const QByteArray& command) {
  const auto due = std::ranges::find_if(faults_, [&](const Fault& fault) {
    return fault.kind == kind && fault.times != 0 && command.startsWith(fault.command);
  });
  if (due == faults_.end())
    return {};
  if (due->times > 0)
    --due->times;
  return *due;
}

void Keyboard::handleCommand(const Frame& frame) {
  const QByteArray& command = frame.payload;
  commands_.push_back(command);
  if (takeDueFault(Kind::Silence, command))
    return;
  const std::optional<Fault> refusal = takeDueFault(Kind::Refuse, command);
  QByteArray messageAfterAnswer;
  const QByteArray result =
      refusal ? encodedField(QByteArray::number(refusal->value)) : obey(command, messageAfterAnswer);
  QByteArray bytes = devices::encodeFrame(Frame::Kind::Answer, frame.sequence, command.left(5) + result);
  if (takeDueFault(Kind::Garble, command))
    bytes.back() = char(~bytes.back());
  else if (!messageAfterAnswer.isEmpty() && !takeDueFault(Kind::NoData, command))
    bytes += devices::encodeFrame(Frame::Kind::Message, 0, messageAfterAnswer);
  if (const std::optional<Fault> delay = takeDueFault(Kind::Delay, command))
    QTimer::singleShot(delay->value, this, [this, bytes] { terminal_.write(bytes); });
  else
    terminal_.write(bytes);
}

// Carries out a command and returns the status and the data for the answer. The last parameter gets the message that
// should follow the answer, if there is one.
QByteArray Keyboard::obey(const QByteArray& command, QByteArray& messageAfterAnswer) {
  const QByteArray argument = firstArgument(command);
  if (command == "$9900")
    return done + (takeDueFault(Kind::Status8, command) ? "!8" : "!0");
  if (command == "$9902")
    return done + "!0" + encodedField(deviceTypeCodes().toHex(',').toUpper());
  if (command.startsWith("$9904") && (argument == "1" || argument == "2" || argument == "3")) {
    programming_ = argument == "2";
    return done;
  }
  return command.startsWith("$9911") && programming_ && readOrWriteFlash(command, argument, messageAfterAnswer)
             ? done
             : rejected;
}

bool Keyboard::readOrWriteFlash(const QByteArray& command, const QByteArray& operation,
                                QByteArray& messageAfterAnswer) {
  const bool mayWrite = std::exchange(writeEnabled_, operation == "0FB1");
  if (writeEnabled_)
    return true;
  bool valid = false;
  const int address = operation.mid(4, 4).toInt(&valid, 16);
  if (!valid || address < 0 || address >= flash_.size() || address % blockLength != 0)
    return false;
  if (operation.startsWith("0FB0") && operation.mid(8) == "20") {
    messageAfterAnswer = "$9918" + encodedField("0F02" + flash_.mid(address, blockLength).toHex().toUpper());
    return true;
  }
  QByteArray block = QByteArray::fromHex(operation.mid(8));
  if (!operation.startsWith("0FB3") || block.size() != blockLength || !mayWrite)
    return false;
  if (takeDueFault(Kind::Spoil, command))
    block[6] = char(~block[6]);
  flash_.replace(address, blockLength, block);
  return true;
}

void Keyboard::answerAsModule(const QByteArray& frame) {
  if (!std::exchange(moduleListens_, false))
    return;
  const QByteArray message = frame.sliced(2, frame.size() - frameOverhead);
  commands_.push_back(message);
  if (takeDueFault(Kind::Silence, message))
    return;
  QByteArray* const block = message.isEmpty() ? nullptr : identities_.blockOfModule(quint8(message.front()));
  if (!block || checkByte(message) != frame[frame.size() - 2] || takeDueFault(Kind::Nak, message)) {
    terminal_.putChar(NAK);
    return;
  }
  QByteArray bytes = QByteArray(1, ACK) + (frame.back() == ETX ? ACK : NAK);
  const QByteArray reply = frame.back() == ETX ? obeyAsModule(message, *block) : QByteArray();
  if (!reply.isEmpty()) {
    const char check = takeDueFault(Kind::Garble, message) ? char(~checkByte(reply)) : checkByte(reply);
    bytes += QByteArray(1, STX) + char(reply.size()) + reply + check + ETX;
  }
  terminal_.write(bytes);
}

// Carries out a message to a module and returns the reply; empty: there is none.
QByteArray Keyboard::obeyAsModule(const QByteArray& message, QByteArray& identityBlock) {
  const QByteArray order = message.mid(1);
  if (order == QByteArray::fromHex("F7"))
    return message + "V1.0";
  if (order == QByteArray::fromHex("F9 00 AA 08"))
    return message.first(2) + identityBlock;
  if (order.startsWith(QByteArray::fromHex("FA 00 AA")) && order.size() == 3 + identityBlock.size())
    identityBlock = order.sliced(3);
  return {};
}

}  // namespace simulator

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

const QByteArray okStatus = "!0";
const QByteArray errorStatus = "!2";

char checksumOf(const QByteArray& data) {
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

Keyboard::Keyboard(const QByteArray& chain, int moduleBaudRate, QObject* parent)
    : QObject(parent), moduleBaudRate_(moduleBaudRate), identityBlocks_(chain), flash_(factoryFlash(chain)) {
  connect(&terminal_, &QIODevice::readyRead, this, &Keyboard::receive);
}

void Keyboard::receive() {
  for (const char byte : terminal_.readAll())
    handleByte(byte);
}

// Commands and module messages both begin with STX. The second byte tells which of the two follows: in a command it is
// always Frame::Kind::Command, in a module message it is the length, which is always lower.
void Keyboard::handleByte(char byte) {
  if (moduleFrame_.size() == 1 && byte == char(Frame::Kind::Command))
    commandReader_.add(std::exchange(moduleFrame_, {}));
  if (!commandReader_.isEmpty()) {
    commandReader_.add({&byte, 1});
    if (Frame frame; commandReader_.next(frame))
      handleCommand(frame);
  } else if (!moduleFrame_.isEmpty() || byte == STX) {
    moduleFrame_ += byte;
    if (moduleFrame_.size() > 1 && moduleFrame_.size() == quint8(moduleFrame_[1]) + frameOverhead)
      handleModuleFrame(std::exchange(moduleFrame_, {}));
  } else if (byte == ENQ) {
    isModuleListening_ = terminal_.baudRate() == moduleBaudRate_;
    if (isModuleListening_)
      terminal_.putChar(DC1);
  }
}

std::optional<Keyboard::Fault> Keyboard::takeDueFault(Fault::Kind kind, const QByteArray& command) {
  const auto it = std::ranges::find_if(faults_, [&](const Fault& fault) {
    return fault.kind == kind && fault.times != 0 && command.startsWith(fault.command);
  });
  if (it == faults_.end())
    return {};
  if (it->times > 0)
    --it->times;
  return *it;
}

void Keyboard::handleCommand(const Frame& frame) {
  const QByteArray& command = frame.payload;
  commands_.push_back(command);
  if (takeDueFault(Kind::Silence, command))
    return;
  const std::optional<Fault> refusal = takeDueFault(Kind::Refuse, command);
  QByteArray message;
  const QByteArray result = refusal ? encodedField(QByteArray::number(refusal->value)) : execute(command, message);
  QByteArray bytes = devices::encodeFrame(Frame::Kind::Answer, frame.sequence, command.left(5) + result);
  if (takeDueFault(Kind::Garble, command))
    bytes.back() = char(~bytes.back());
  else if (!message.isEmpty() && !takeDueFault(Kind::NoData, command))
    bytes += devices::encodeFrame(Frame::Kind::Message, 0, message);
  if (const std::optional<Fault> delay = takeDueFault(Kind::Delay, command))
    QTimer::singleShot(delay->value, this, [this, bytes] { terminal_.write(bytes); });
  else
    terminal_.write(bytes);
}

// Carries out a command and returns the status and the data for the answer. If a message should follow the answer, it
// is stored in `message`.
QByteArray Keyboard::execute(const QByteArray& command, QByteArray& message) {
  const QByteArray argument = firstArgument(command);
  if (command == "$9900")
    return okStatus + (takeDueFault(Kind::Status8, command) ? "!8" : "!0");
  if (command == "$9902")
    return okStatus + "!0" + encodedField(deviceCodes().toHex(',').toUpper());
  if (command.startsWith("$9904") && (argument == "1" || argument == "2" || argument == "3")) {
    isProgramming_ = argument == "2";
    return okStatus;
  }
  return command.startsWith("$9911") && isProgramming_ && executeFlashOperation(command, argument, message)
             ? okStatus
             : errorStatus;
}

bool Keyboard::executeFlashOperation(const QByteArray& command, const QByteArray& operation, QByteArray& message) {
  const bool mayWrite = std::exchange(isWriteEnabled_, operation == "0FB1");
  if (isWriteEnabled_)
    return true;
  bool valid = false;
  const int address = operation.mid(4, 4).toInt(&valid, 16);
  if (!valid || address < 0 || address >= flash_.size() || address % blockLength != 0)
    return false;
  if (operation.startsWith("0FB0") && operation.mid(8) == "20") {
    message = "$9918" + encodedField("0F02" + flash_.mid(address, blockLength).toHex().toUpper());
    return true;
  }
  QByteArray block = QByteArray::fromHex(operation.mid(8));
  if (!operation.startsWith("0FB3") || block.size() != blockLength || !mayWrite)
    return false;
  if (takeDueFault(Kind::CorruptBlock, command))
    block[6] = char(~block[6]);
  flash_.replace(address, blockLength, block);
  return true;
}

void Keyboard::handleModuleFrame(const QByteArray& frame) {
  if (!std::exchange(isModuleListening_, false))
    return;
  const QByteArray message = frame.sliced(2, frame.size() - frameOverhead);
  commands_.push_back(message);
  if (takeDueFault(Kind::Silence, message))
    return;
  QByteArray* const identityBlock =
      message.isEmpty() ? nullptr : identityBlocks_.blockOfModule(quint8(message.front()));
  if (!identityBlock || checksumOf(message) != frame[frame.size() - 2] || takeDueFault(Kind::Nak, message)) {
    terminal_.putChar(NAK);
    return;
  }
  QByteArray bytes = QByteArray(1, ACK) + (frame.back() == ETX ? ACK : NAK);
  const QByteArray reply = frame.back() == ETX ? executeAsModule(message, *identityBlock) : QByteArray();
  if (!reply.isEmpty()) {
    const char checksum = takeDueFault(Kind::Garble, message) ? char(~checksumOf(reply)) : checksumOf(reply);
    bytes += QByteArray(1, STX) + char(reply.size()) + reply + checksum + ETX;
  }
  terminal_.write(bytes);
}

// Carries out a message to a module and returns the reply; empty: there is none.
QByteArray Keyboard::executeAsModule(const QByteArray& message, QByteArray& identityBlock) {
  const QByteArray payload = message.mid(1);
  if (payload == QByteArray::fromHex("F7"))
    return message + "V1.0";
  if (payload == QByteArray::fromHex("F9 00 AA 08"))
    return message.first(2) + identityBlock;
  if (payload.startsWith(QByteArray::fromHex("FA 00 AA")) && payload.size() == 3 + identityBlock.size())
    identityBlock = payload.sliced(3);
  return {};
}

}  // namespace simulator

#include "keyboard_setup/line/posline.h"

#include <optional>

#include "common/fields.h"
#include "keyboard_setup/model/devicetable.h"
#include "keyboard_setup/model/hex.h"
#include "platform/program.h"

namespace keyboard_setup {
namespace {

constexpr auto communicationError = Message{220};
constexpr auto deviceNotReady = Message{221};
constexpr auto deviceFaulty = Message{222};
constexpr auto linkLost = Message{226};
constexpr auto commandRejected = Message{227};
constexpr auto commandInvalid = Message{228};
constexpr auto commandOutOfSequence = Message{229};

// A refusal repeats the code of the command and then has one of these texts.
constexpr std::pair<const char*, Message> refusals[] = {
    {"#999", linkLost}, {"!2", commandRejected}, {"!3", commandOutOfSequence}, {"!5", commandInvalid}};

constexpr int replyTimeout = 4000;
constexpr int dataTimeout = 8000;
constexpr int tickInterval = 100;
constexpr int gracePeriod = 1000;
constexpr qsizetype codeLength = 5;
constexpr char unknownDevice = '\xFF';

// Splits a reply into its fields. Each field follows a character that tells its length. Returns nullopt if the lengths
// do not add up or the last field is empty.
std::optional<QByteArrayList> fieldsOf(const QByteArray& reply) {
  QByteArrayList fields;
  for (qsizetype offset = 0; offset < reply.size(); offset += 1 + fields.last().size()) {
    const int length = quint8(reply[offset]) - ' ';
    if (length < 0 || offset + length >= reply.size())
      return {};
    fields << reply.sliced(offset + 1, length);
  }
  if (fields.isEmpty() || fields.last().isEmpty())
    return {};
  return fields;
}

QByteArray fieldAt(int index, const QByteArray& validReply) {
  return fieldsOf(validReply).value().value(index);
}

void checkReply(const QByteArray& reply, int minLength) {
  if (!fieldsOf(reply))
    throw Failure(malformedReply);
  for (const auto& [refusalText, message] : refusals) {
    if (reply.mid(codeLength) == refusalText)
      throw Failure(message);
  }
  if (reply.size() < minLength)
    throw Failure(communicationError);
}

void checkStatus(const QByteArray& status, const QByteArrayList& rejections) {
  if (status == "1")
    throw Failure(deviceNotReady);
  if (rejections.contains(status))
    throw Failure(commandRejected);
}

QByteArray modeCommand(KeyboardMode mode) {
  return common::Command("9904").add(int(mode));
}

}  // namespace

PosLine::PosLine(int number) : port(number) {
  using devices::PosPort;
  const auto failureRecorder = [this](Message failure) {
    return [this, failure] { events_.push_back({{}, failure}); };
  };
  connect(&port, &PosPort::received, this, [this](const QByteArray& text) { events_.push_back({text}); });
  connect(&port, &PosPort::messageIncomplete, this, failureRecorder(lineTimedOut));
  connect(&port, &PosPort::sentWhileClosed, this, failureRecorder(commandRejected));
  connect(&port, &PosPort::failed, this, failureRecorder(communicationError));
}

bool PosLine::canOpenPort() {
  if (port.isOpen())
    return true;
  port.setOpen(true);
  const bool isUsable = port.isOpen();
  port.setOpen(false);
  return isUsable;
}

bool PosLine::openPort() {
  port.setOpen(false);
  events_.clear();
  port.setOpen(true);
  Q_EMIT portOpenChanged(port.isOpen());
  return port.isOpen();
}

void PosLine::closePort() {
  if (!port.isOpen())
    return;
  platform::waitWithEvents(gracePeriod);
  port.setOpen(false);
  Q_EMIT portOpenChanged(false);
}

void PosLine::send(const QByteArray& command) {
  events_.clear();
  port.send(command);
}

QByteArray PosLine::waitForReply(const QByteArray& code, int timeout, Message timeoutMessage) {
  countdown_.start(timeout / tickInterval, platform::scaledTime(tickInterval));
  while (countdown_.waitUntil([this] { return !events_.empty(); })) {
    const Event event = events_.front();
    events_.pop_front();
    if (event.failure != Message())
      throw Failure(event.failure);
    if (event.message.startsWith(code))
      return event.message;
  }
  throw Failure(timeoutMessage);
}

QByteArray PosLine::ask(const QByteArray& command, int minReplyLength) {
  send(command);
  const QByteArray reply = waitForReply(command.first(codeLength), replyTimeout, communicationError);
  checkReply(reply, minReplyLength);
  return reply;
}

void PosLine::checkKeyboardReady() {
  const QByteArray status = fieldAt(2, ask("$9900", 8));
  if (status == "8")
    throw Failure(deviceFaulty);
  checkStatus(status, {});
}

QByteArray PosLine::readDeviceCodes() {
  const QByteArray reply = ask("$9902", 7);
  checkStatus(fieldAt(1, reply), {"2"});
  QByteArray codes;
  for (QString codeList = QString::fromLatin1(fieldAt(3, reply)); !codeList.isEmpty();) {
    const qsizetype comma = codeList.indexOf(u',');
    const qsizetype length = comma > 0 ? comma : codeList.size();
    const qint32 code = parseHexNumber(codeList.first(length));
    codes += code == quint8(code) && findDevice(quint8(code)) ? char(code) : unknownDevice;
    codeList.remove(0, length + 1);
  }
  return codes;
}

void PosLine::setMode(KeyboardMode mode) {
  checkStatus(fieldAt(1, ask(modeCommand(mode), 5)), {"2", "3"});
}

void PosLine::sendModeWithoutWaiting(KeyboardMode mode) {
  send(modeCommand(mode));
}

void PosLine::runFlashCommand(const QByteArray& operation) {
  checkStatus(fieldAt(1, ask(common::Command("9911").add(QString::fromLatin1(operation)), 5)), {"2", "3"});
}

QByteArray PosLine::waitForFlashData() {
  const QByteArray message = waitForReply("$9918", dataTimeout, dataTimedOut);
  checkReply(message, 7);
  const QByteArray digits = fieldAt(1, message);
  const QByteArray data = QByteArray::fromHex(digits);
  if (data.toHex() != digits.toLower())
    throw Failure(malformedReply);
  return data;
}

}  // namespace keyboard_setup

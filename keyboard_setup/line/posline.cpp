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

// Replies that hold nothing but this behind their echo.
constexpr std::pair<const char*, Message> refusals[] = {
    {"#999", linkLost}, {"!2", commandRejected}, {"!3", commandOutOfSequence}, {"!5", commandInvalid}};

constexpr int replyTimeout = 4000;
constexpr int dataTimeout = 8000;
constexpr int tick = 100;
constexpr int gracePeriod = 1000;
constexpr qsizetype codeLength = 5;
constexpr char unknownDevice = '\xFF';

// Nothing unless the lengths add up exactly, and the last field holds something.
std::optional<QByteArrayList> fieldsOf(const QByteArray& reply) {
  QByteArrayList fields;
  for (qsizetype at = 0; at < reply.size(); at += 1 + fields.last().size()) {
    const int length = quint8(reply[at]) - ' ';
    if (length < 0 || at + length >= reply.size())
      return {};
    fields << reply.sliced(at + 1, length);
  }
  if (fields.isEmpty() || fields.last().isEmpty())
    return {};
  return fields;
}

QByteArray GetField(int index, const QByteArray& reply) {
  return fieldsOf(reply).value().value(index);
}

void CheckReply(const QByteArray& reply, int shortest) {
  if (!fieldsOf(reply))
    throw Failure(malformedReply);
  for (const auto& [rest, message] : refusals) {
    if (reply.mid(codeLength) == rest)
      throw Failure(message);
  }
  if (reply.size() < shortest)
    throw Failure(communicationError);
}

void checkStatus(const QByteArray& status, const QByteArrayList& rejections) {
  if (status == "1")
    throw Failure(deviceNotReady);
  if (rejections.contains(status))
    throw Failure(commandRejected);
}

QByteArray modeCommand(DeviceMode mode) {
  return common::Command("9904").add(int(mode));
}

}  // namespace

PosLine::PosLine(int number) : PosC1(number) {
  using devices::PosPort;
  const auto recording = [this](Message failure) { return [this, failure] { ReplyInbox.push_back({{}, failure}); }; };
  connect(&PosC1, &PosPort::received, this, [this](const QByteArray& text) { ReplyInbox.push_back({text}); });
  connect(&PosC1, &PosPort::timedOut, this, recording(lineTimedOut));
  connect(&PosC1, &PosPort::rejected, this, recording(commandRejected));
  connect(&PosC1, &PosPort::failed, this, recording(communicationError));
}

bool PosLine::isUsable() {
  if (PosC1.isActive())
    return true;
  PosC1.setActive(true);
  const bool usable = PosC1.isActive();
  PosC1.setActive(false);
  return usable;
}

bool PosLine::ConnectLine() {
  PosC1.setActive(false);
  ReplyInbox.clear();
  PosC1.setActive(true);
  Q_EMIT switched(PosC1.isActive());
  return PosC1.isActive();
}

void PosLine::DisconnectLine() {
  if (!PosC1.isActive())
    return;
  platform::waitWithEvents(gracePeriod);
  PosC1.setActive(false);
  Q_EMIT switched(false);
}

void PosLine::SendLineCommand(const QByteArray& command) {
  ReplyInbox.clear();
  PosC1.send(command);
}

QByteArray PosLine::WaitReply(const QByteArray& code, int timeout, Message onSilence) {
  WaitTimer.start(timeout / tick, platform::scaledTime(tick));
  while (WaitTimer.waitUntil([this] { return !ReplyInbox.empty(); })) {
    const Record record = ReplyInbox.front();
    ReplyInbox.pop_front();
    if (record.failure != Message())
      throw Failure(record.failure);
    if (record.message.startsWith(code))
      return record.message;
  }
  throw Failure(onSilence);
}

QByteArray PosLine::ask(const QByteArray& command, int shortestReply) {
  SendLineCommand(command);
  const QByteArray reply = WaitReply(command.first(codeLength), replyTimeout, communicationError);
  CheckReply(reply, shortestReply);
  return reply;
}

void PosLine::CheckDevice() {
  const QByteArray status = GetField(2, ask("$9900", 8));
  if (status == "8")
    throw Failure(deviceFaulty);
  checkStatus(status, {});
}

QByteArray PosLine::GetDeviceMap() {
  const QByteArray reply = ask("$9902", 7);
  checkStatus(GetField(1, reply), {"2"});
  QByteArray codes;
  for (QString list = QString::fromLatin1(GetField(3, reply)); !list.isEmpty();) {
    const qsizetype comma = list.indexOf(u',');
    const qsizetype length = comma > 0 ? comma : list.size();
    const qint32 code = HexToLong(list.first(length));
    codes += code == quint8(code) && findDevice(quint8(code)) ? char(code) : unknownDevice;
    list.remove(0, length + 1);
  }
  return codes;
}

void PosLine::SetDeviceMode(DeviceMode mode) {
  checkStatus(GetField(1, ask(modeCommand(mode), 5)), {"2", "3"});
}

void PosLine::sendDeviceMode(DeviceMode mode) {
  SendLineCommand(modeCommand(mode));
}

void PosLine::SendFlashCommand(const QByteArray& operation) {
  checkStatus(GetField(1, ask(common::Command("9911").add(QString::fromLatin1(operation)), 5)), {"2", "3"});
}

QByteArray PosLine::WaitFlashData() {
  const QByteArray message = WaitReply("$9918", dataTimeout, dataTimedOut);
  CheckReply(message, 7);
  const QByteArray digits = GetField(1, message);
  const QByteArray data = QByteArray::fromHex(digits);
  if (data.toHex() != digits.toLower())
    throw Failure(malformedReply);
  return data;
}

}  // namespace keyboard_setup

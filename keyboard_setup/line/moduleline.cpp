#include "keyboard_setup/line/moduleline.h"

#include <QSerialPort>
#include <numeric>

#include "devices/serialport.h"
#include "platform/program.h"

namespace keyboard_setup {
namespace {

constexpr char STX = 0x02, ETX = 0x03, ENQ = 0x05, ACK = 0x06, DC1 = 0x11, NAK = 0x15;
constexpr int frameOverhead = 4;
constexpr int answerLength = 2;  // an ACK or NAK for the LRC and one for the ETX
constexpr int bitsPerByte = 10;

constexpr int tickInterval = 55;
constexpr int handshakeTimeout = 50;
constexpr int reopenDelay = 50;

LineError checkReadiness(const QByteArray& answer) {
  if (answer.isEmpty())
    return LineError::NoResponse;
  if (answer.front() != DC1)
    return LineError::NoDc1;
  if (answer.size() == 1)
    return LineError::None;
  return answer[1] == NAK ? LineError::HostTooSlow : LineError::IllegalCharacter;
}

LineError checkAcknowledgement(const QByteArray& answer) {
  if (answer.isEmpty())
    return LineError::NoResponse;
  if (answer.front() != ACK)
    return answer.front() == NAK ? LineError::NakForLrc : LineError::IllegalCharacter;
  if (answer.back() == ACK)
    return LineError::None;
  return answer.back() == NAK ? LineError::NakForEtx : LineError::IllegalCharacter;
}

}  // namespace

QString errorText(LineError error) {
  switch (error) {
    case LineError::NoResponse:
      return "No response from MID";
    case LineError::CorruptedFrame:
      return "corrupted data packet received";
    case LineError::Checksum:
      return "checksum error on received message";
    case LineError::NoDc1:
      return "Message not sent: DC1 not received from MID";
    case LineError::IllegalCharacter:
      return "Message not sent: illegal protocol character received from MID";
    case LineError::NakForLrc:
      return "MID NAK response indicates LRC error";
    case LineError::NakForEtx:
      return "MID NAK response indicates ETX error";
    case LineError::HostTooSlow:
      return "MID NAK response indicates host too slow";
    case LineError::None:
      break;
  }
  return "unknown system error encountered";
}

char lrc(QByteArrayView data) {
  return std::accumulate(data.begin(), data.end(), '\0', std::bit_xor<char>());
}

ModuleLine::ModuleLine() = default;
ModuleLine::~ModuleLine() = default;

void ModuleLine::open(int portNumber, const QString& settings) {
  if (isOpen()) {
    close();
    platform::waitWithEvents(reopenDelay);
  }
  port_ = devices::openSerial(devices::serialDevice(portNumber), settings);
}

void ModuleLine::close() {
  port_.reset();
}

void ModuleLine::setSpeed(int speed) {
  devices::applySettings(*port_, QStringLiteral("%1,n,8,1").arg(speed));
}

// Rounds the time to whole ticks and adds one tick, so that the countdown is never shorter than `milliseconds`.
void ModuleLine::startReplyTimeout(int milliseconds, int tickMilliseconds) {
  countdown_.start(std::max((milliseconds + tickInterval / 2) / tickInterval, 1) + 1, tickMilliseconds);
}

LineError ModuleLine::send(const QByteArray& data) {
  const LineError error = requestPermissionToSend();
  return error != LineError::None ? error : sendFrame(QByteArray(1, STX) + char(data.size()) + data + lrc(data) + ETX);
}

LineError ModuleLine::requestPermissionToSend() {
  port_->clear(QSerialPort::Input);
  port_->readAll();
  port_->putChar(ENQ);
  startReplyTimeout(handshakeTimeout, tickInterval);
  countdown_.waitUntil([this] { return port_->bytesAvailable() > 0; });
  return checkReadiness(port_->readAll());
}

LineError ModuleLine::sendFrame(const QByteArray& frame) {
  port_->write(frame);
  countdown_.waitForEnd();
  // At low speeds, the countdown of the handshake can end before the frame has been sent. So the module gets additional
  // time to answer: as long as the frame and the answer take on the line.
  startReplyTimeout(int(frame.size() + answerLength) * bitsPerByte * 1000 / port_->baudRate(), tickInterval);
  countdown_.waitUntil([this] { return port_->bytesAvailable() >= answerLength || port_->peek(1).startsWith(NAK); });
  return checkAcknowledgement(port_->read(answerLength));
}

ModuleLine::Reply ModuleLine::receive(int maxLength, int timeout) {
  startReplyTimeout(timeout, platform::scaledTime(tickInterval));
  countdown_.waitUntil([&] { return port_->bytesAvailable() >= maxLength + frameOverhead; });
  const QByteArray frame = port_->readAll();
  if (frame.isEmpty())
    return {};
  const qsizetype length = frame.size() - frameOverhead;
  if (length < 1 || frame.front() != STX || quint8(frame[1]) != length || frame.back() != ETX)
    return {{}, LineError::CorruptedFrame};
  const QByteArray data = frame.sliced(2, length);
  return {data, lrc(data) == frame[2 + length] ? LineError::None : LineError::Checksum};
}

}  // namespace keyboard_setup

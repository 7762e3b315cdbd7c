#include "keyboard_setup/line/moduleline.h"

#include <QSerialPort>
#include <numeric>

#include "devices/serialport.h"
#include "platform/program.h"

namespace keyboard_setup {
namespace {

constexpr char STX = 0x02, ETX = 0x03, ENQ = 0x05, ACK = 0x06, DC1 = 0x11, NAK = 0x15;
constexpr int frameOverhead = 4;
constexpr int answerLength = 2;  // a module's verdicts on the LRC and on the ETX
constexpr int bitsOfByte = 10;

constexpr int tick = 55;
constexpr int handshakeTimeout = 50;
constexpr int restAfterClosing = 50;

CommsError judgeReadiness(const QByteArray& answer) {
  if (answer.isEmpty())
    return CommsError::NoResponse;
  if (answer.front() != DC1)
    return CommsError::NoDC1;
  if (answer.size() == 1)
    return CommsError::None;
  return answer[1] == NAK ? CommsError::HostTooSlow : CommsError::IllegalCharacter;
}

CommsError judgeReceipt(const QByteArray& answer) {
  if (answer.isEmpty())
    return CommsError::NoResponse;
  if (answer.front() != ACK)
    return answer.front() == NAK ? CommsError::NakForLrc : CommsError::IllegalCharacter;
  if (answer.back() == ACK)
    return CommsError::None;
  return answer.back() == NAK ? CommsError::NakForEtx : CommsError::IllegalCharacter;
}

}  // namespace

QString errorText(CommsError error) {
  switch (error) {
    case CommsError::NoResponse:
      return "No response from MID";
    case CommsError::CorruptedPacket:
      return "corrupted data packet received";
    case CommsError::Checksum:
      return "checksum error on received message";
    case CommsError::NoDC1:
      return "Message not sent: DC1 not received from MID";
    case CommsError::IllegalCharacter:
      return "Message not sent: illegal protocol character received from MID";
    case CommsError::NakForLrc:
      return "MID NAK response indicates LRC error";
    case CommsError::NakForEtx:
      return "MID NAK response indicates ETX error";
    case CommsError::HostTooSlow:
      return "MID NAK response indicates host too slow";
    case CommsError::None:
      break;
  }
  return "unknown system error encountered";
}

char LRC(QByteArrayView data) {
  return std::accumulate(data.begin(), data.end(), '\0', std::bit_xor<char>());
}

ModuleLine::ModuleLine() = default;
ModuleLine::~ModuleLine() = default;

void ModuleLine::open(int portNumber, const QString& settings) {
  if (isOpen()) {
    close();
    platform::waitWithEvents(restAfterClosing);
  }
  MSComm1 = devices::openSerial(devices::serialDevice(portNumber), settings);
}

void ModuleLine::close() {
  MSComm1.reset();
}

void ModuleLine::SetCommSpeed(int speed) {
  devices::applySettings(*MSComm1, QStringLiteral("%1,n,8,1").arg(speed));
}

// It ends one tick after the nearest whole number of them.
void ModuleLine::SetTimeout(int milliseconds, int tickMilliseconds) {
  Timer1.start(std::max((milliseconds + tick / 2) / tick, 1) + 1, tickMilliseconds);
}

CommsError ModuleLine::SendMsg(const QByteArray& data) {
  const CommsError error = askToSend();
  return error != CommsError::None ? error
                                   : SendPacket(QByteArray(1, STX) + char(data.size()) + data + LRC(data) + ETX);
}

CommsError ModuleLine::askToSend() {
  MSComm1->clear(QSerialPort::Input);
  MSComm1->readAll();
  MSComm1->putChar(ENQ);
  SetTimeout(handshakeTimeout, tick);
  Timer1.waitUntil([this] { return MSComm1->bytesAvailable() > 0; });
  return judgeReadiness(MSComm1->readAll());
}

CommsError ModuleLine::SendPacket(const QByteArray& packet) {
  MSComm1->write(packet);
  Timer1.waitOut();
  // At the low speeds a frame is still on its way when the time of the handshake is over.
  SetTimeout(int(packet.size() + answerLength) * bitsOfByte * 1000 / MSComm1->baudRate(), tick);
  Timer1.waitUntil([this] { return MSComm1->bytesAvailable() >= answerLength || MSComm1->peek(1).startsWith(NAK); });
  return judgeReceipt(MSComm1->read(answerLength));
}

ModuleLine::Reply ModuleLine::WaitMsg(int longest, int timeout) {
  SetTimeout(timeout, platform::scaledTime(tick));
  Timer1.waitUntil([&] { return MSComm1->bytesAvailable() >= longest + frameOverhead; });
  const QByteArray frame = MSComm1->readAll();
  if (frame.isEmpty())
    return {};
  const qsizetype length = frame.size() - frameOverhead;
  if (length < 1 || frame.front() != STX || quint8(frame[1]) != length || frame.back() != ETX)
    return {{}, CommsError::CorruptedPacket};
  const QByteArray data = frame.sliced(2, length);
  return {data, LRC(data) == frame[2 + length] ? CommsError::None : CommsError::Checksum};
}

}  // namespace keyboard_setup

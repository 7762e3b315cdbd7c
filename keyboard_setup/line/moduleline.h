#pragma once

#include <QString>
#include <array>
#include <memory>

#include "keyboard_setup/line/waiting.h"

class QSerialPort;

// The protocol that the modules of a chain speak themselves, on a serial line on which the PC takes the place of the
// POS unit. A frame is STX, the length of the data, the data, their LRC and ETX.
namespace keyboard_setup {

enum class CommsError {
  None = 0,
  NoResponse = -20,
  CorruptedPacket = -21,
  Checksum = -23,
  NoDC1 = -25,
  IllegalCharacter = -26,
  NakForLrc = -40,
  NakForEtx = -41,
  HostTooSlow = -42,
};
QString errorText(CommsError error);

char LRC(QByteArrayView data);

class ModuleLine {
 public:
  static constexpr std::array speeds{9600, 4800, 2400, 1200};  // in the order in which they are tried

  struct Reply {
    QByteArray data;  // empty when none came, which is no error
    CommsError error = CommsError::None;
  };

  ModuleLine();
  ~ModuleLine();

  void open(int portNumber, const QString& settings);  // fails as devices::openSerial() does
  void close();
  bool isOpen() const { return MSComm1 != nullptr; }
  void SetCommSpeed(int speed);  // RunTimeError when the port is gone

  CommsError SendMsg(const QByteArray& data);  // one attempt
  Reply WaitMsg(int longest, int timeout);     // a shorter one is taken when the time is over

 private:
  void SetTimeout(int milliseconds, int tickMilliseconds);
  CommsError askToSend();
  CommsError SendPacket(const QByteArray& packet);

  std::unique_ptr<QSerialPort> MSComm1;
  Countdown Timer1;
};

}  // namespace keyboard_setup

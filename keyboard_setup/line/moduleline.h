#pragma once

#include <QString>
#include <array>
#include <memory>

#include "keyboard_setup/line/countdown.h"

class QSerialPort;

// The protocol that the modules of a chain speak themselves, on a serial line on which the PC takes the place of the
// POS unit. A frame is STX, the length of the data, the data, their LRC and ETX.
namespace keyboard_setup {

enum class LineError {
  None = 0,
  NoResponse = -20,
  CorruptedFrame = -21,
  Checksum = -23,
  NoDc1 = -25,
  IllegalCharacter = -26,
  NakForLrc = -40,
  NakForEtx = -41,
  HostTooSlow = -42,
};
QString errorText(LineError error);

char lrc(QByteArrayView data);

class ModuleLine {
 public:
  static constexpr std::array speeds{9600, 4800, 2400, 1200};  // in the order in which they are tried

  struct Reply {
    QByteArray data;  // empty when none came, which is no error
    LineError error = LineError::None;
  };

  ModuleLine();
  ~ModuleLine();

  void open(int portNumber, const QString& settings);  // fails as devices::openSerial() does
  void close();
  bool isOpen() const { return port_ != nullptr; }
  void setSpeed(int speed);  // RunTimeError when the port is gone

  LineError send(const QByteArray& data);   // one attempt
  Reply receive(int longest, int timeout);  // a shorter one is taken when the time is over

 private:
  void startCountdown(int milliseconds, int tickMilliseconds);
  LineError askToSend();
  LineError sendFrame(const QByteArray& frame);

  std::unique_ptr<QSerialPort> port_;
  Countdown countdown_;
};

}  // namespace keyboard_setup

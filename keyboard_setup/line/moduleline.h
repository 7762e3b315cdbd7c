#pragma once

#include <QString>
#include <array>
#include <memory>

#include "keyboard_setup/line/countdown.h"

class QSerialPort;

// The protocol that the modules of a keyboard chain speak with the POS unit. The PC is connected in place of the POS
// unit. A frame is STX, the length of the data, the data, their LRC and ETX.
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
    QByteArray data;  // empty if nothing came, which is not an error
    LineError error = LineError::None;
  };

  ModuleLine();
  ~ModuleLine();

  void open(int portNumber, const QString& settings);  // throws what devices::openSerial() throws
  void close();
  bool isOpen() const { return port_ != nullptr; }
  void setSpeed(int speed);  // throws a RunTimeError if the port refuses the speed

  LineError send(const QByteArray& data);     // does not try again after an error
  Reply receive(int maxLength, int timeout);  // returns before the time-out if `maxLength` bytes have come

 private:
  void startReplyTimeout(int milliseconds, int tickMilliseconds);
  LineError requestPermissionToSend();
  // Returns when the module has acknowledged the frame, or when the time for this is over.
  LineError sendFrame(const QByteArray& frame);

  std::unique_ptr<QSerialPort> port_;
  Countdown countdown_;
};

}  // namespace keyboard_setup

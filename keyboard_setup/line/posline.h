#pragma once

#include <deque>

#include "devices/posport.h"
#include "keyboard_setup/line/countdown.h"
#include "keyboard_setup/model/failure.h"

namespace keyboard_setup {

inline constexpr auto malformedReply = Message{223};
inline constexpr auto lineTimedOut = Message{224};
inline constexpr auto dataTimedOut = Message{225};

enum class KeyboardMode { Normal = 1, Programming = 2, AfterFailure = 3 };

// Sends commands to the keyboard on one POS line. The functions that wait for a reply throw a Failure if the keyboard
// refuses the command or does not reply in time.
class PosLine : public QObject {
  Q_OBJECT

 public:
  explicit PosLine(int number);

  devices::PosPort port;

  bool canOpenPort();  // whether the port is open or can be opened; a closed port is closed again
  bool openPort();
  void closePort();  // waits a second, so that the last command is still sent

  void checkKeyboardReady();
  QByteArray readDeviceCodes();  // a code for each device, 255 for an unknown one
  void setMode(KeyboardMode mode);
  void sendModeWithoutWaiting(KeyboardMode mode);
  void runFlashCommand(const QByteArray& operation);
  QByteArray waitForFlashData();  // the bytes, decoded from the hexadecimal digits of the message

 Q_SIGNALS:
  void portOpenChanged(bool isOpen);  // not emitted when canOpenPort() only tries the port

 private:
  struct Event {
    QByteArray message;
    Message failure = {};
  };

  // Sends the command. Messages that came before are discarded, so that none of them is taken for the reply.
  void send(const QByteArray& command);
  QByteArray waitForReply(const QByteArray& code, int timeout, Message timeoutMessage);
  QByteArray ask(const QByteArray& command, int minReplyLength);

  std::deque<Event> events_;
  Countdown countdown_;
};

}  // namespace keyboard_setup

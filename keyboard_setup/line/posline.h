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

// The commands of the keyboard on one POS line. Each returns when its reply has come; all else is a Failure.
class PosLine : public QObject {
  Q_OBJECT

 public:
  explicit PosLine(int number);

  devices::PosPort port;

  bool isUsable();  // it is on, or could be
  bool switchOn();
  void switchOff();  // after a second in which the last command gets out

  void checkKeyboard();
  QByteArray askDevices();  // a code for each device, 255 for an unknown one
  void setMode(KeyboardMode mode);
  void sendMode(KeyboardMode mode);  // without waiting
  void sendFlashCommand(const QByteArray& operation);
  QByteArray waitForFlashData();  // decoded

 Q_SIGNALS:
  void switched(bool on);  // for work, not for a try

 private:
  // A message of the keyboard, or the text of what went wrong in its place.
  struct Record {
    QByteArray message;
    Message failure = {};
  };

  void send(const QByteArray& command);
  QByteArray waitForReply(const QByteArray& code, int timeout, Message onSilence);
  QByteArray ask(const QByteArray& command, int shortestReply);

  std::deque<Record> inbox_;
  Countdown countdown_;
};

}  // namespace keyboard_setup

#pragma once

#include <QObject>
#include <functional>
#include <memory>

#include "common/fields.h"

class QIODevice;

namespace devices {

// What came of a command.
struct Answer {
  static constexpr int LinkLost = 999;
  static constexpr int TimedOut = 998;  // no answer in time, or an answer that cannot be read
  static constexpr int Busy = 996;      // the register does something else, and neither did nor refused this

  common::Fields fields;  // field 1 is the result code, data from field 3 on
  QByteArray text;        // as it came, empty when none did

  int code() const { return fields.integer(1); }
  bool done() const { return code() == 0; }
  const QString& operator[](int field) const { return fields[field]; }
};

// Neither a refusal nor a sign that something is absent: no answer was understood, the line is gone or the register
// stays busy.
constexpr bool isSilence(int code) {
  return code == Answer::TimedOut || code == Answer::Busy || code == Answer::LinkLost;
}

// How often a command may be sent. One garbled frame is no dead line, so a command whose answer is not understood goes
// out a second time, and one that a busy register turned away a few times more.
enum class Repeat {
  Allowed,
  UnlessBusy,  // its caller tells the user that the register is busy
  Never,       // it adds something, moves on or empties: without an answer nobody knows whether that was done
};

// The command channel to a register, over a serial port, USB or the network. While an exchange waits, timers,
// repainting and device events run and the user's input is held back. A handler of such an event may start an exchange
// of its own, close the channel or delete it; what it throws reaches the caller of the waiting exchange.
class Channel : public QObject {
  Q_OBJECT

 public:
  static constexpr int UsualTimeout = 9000;
  static constexpr int UsualConnectTimeout = 3000;
  // Formatting and clearing. A register that has much to empty must not be thought dead over it.
  static constexpr int ClearingTimeout = 60000;

  explicit Channel(QObject* parent = nullptr);
  ~Channel() override;

  void setCommPort(int number) { commPort_ = number; }                 // 1 to 9 serial, 10 to 12 USB, 20 LAN
  void setSettings(const QString& settings) { settings_ = settings; }  // "9600,N,8,1", a product id, "address,port"
  void open();                                   // DeviceUnavailable when the port cannot be opened
  void open(std::unique_ptr<QIODevice> device);  // any device that is open already
  void close();                                  // harmless when closed
  bool isOpen() const;                           // false also once the line dropped
  bool isSilent() const;  // nothing came back to the last command, so the line may be dead without a word

  void setConnectTimeout(int milliseconds) { connectTimeout_ = milliseconds; }  // to an address on the network
  int answerTimeout() const { return answerTimeout_; }
  void setAnswerTimeout(int milliseconds) { answerTimeout_ = milliseconds; }

  // Sends a command and waits for its answer. Never an answer of another command, never an older one's data. On a slow
  // line the time that the bytes take is added to the time-out.
  Answer exchange(const QByteArray& command, Repeat repeat = Repeat::Allowed) {
    return exchange(command, answerTimeout_, repeat);
  }
  Answer exchange(const QByteArray& command, int timeout, Repeat repeat = Repeat::Allowed);
  // Once, and with all the time that it needs.
  Answer exchangeClearing(const QByteArray& command);
  // Sends a command that need not be answered. LinkLost, or 0.
  int tell(const QByteArray& command);

  // True when the register sends this message, unasked, within the time.
  bool waitForMessage(const QByteArray& beginning, int timeout);

 Q_SIGNALS:
  void messageReceived(const QByteArray& message);  // what the register sends unasked
  void lost();                                      // the line dropped

 private:
  friend class Control;                                          // whose answers have a shape of their own
  using Reading = std::function<int(const QByteArray& answer)>;  // the code in it, TimedOut when there is none
  int ask(const QByteArray& command, int timeout, Repeat repeat, const Reading& read);

  class Line;
  std::shared_ptr<Line> line_;
  int commPort_ = 1;
  int answerTimeout_ = UsualTimeout;
  int connectTimeout_ = UsualConnectTimeout;
  QString settings_;
};

}  // namespace devices

#pragma once

#include <QObject>
#include <QPointer>
#include <functional>
#include <memory>

#include "common/fields.h"

class QIODevice;

namespace devices {

// The result of a command. 0: the command succeeded. LinkLost, TimedOut or Busy (see Answer): the register did not
// answer or was busy. Other codes usually come from the register, and tell why it refused the command. Programs add
// codes of their own, for example for data that the user chose not to send.
using ResultCode = int;

// The answer to a command, or the reason why there is none.
struct Answer {
  static constexpr int NoSuchThing = 3;  // the register does not have what the command asks for
  static constexpr int LinkLost = 999;
  static constexpr int TimedOut = 998;  // no answer in time, or an answer that cannot be read
  static constexpr int Busy = 996;      // the register is busy, and has not carried out the command

  common::Fields fields;  // field 1 is the result code, data usually begin with field 3
  QByteArray text;        // the whole answer as it came; empty if none was understood

  ResultCode code() const { return fields.integer(1); }
  bool isSuccess() const { return code() == 0; }
  const QString& operator[](int field) const { return fields[field]; }
};

// Whether the code says that the register did not answer: no answer was understood, the line dropped or the register
// stayed busy. Such a code is no refusal, and does not mean that the register lacks what it was asked for.
constexpr bool isNoAnswer(ResultCode code) {
  return code == Answer::TimedOut || code == Answer::Busy || code == Answer::LinkLost;
}

// Whether a command may be sent again. Usually it is sent a second time if no answer is understood, because a single
// disturbed frame does not mean that the line is dead. If the register is busy, the command is sent up to five times
// more.
enum class Retry {
  Allowed,
  UnlessBusy,  // for a caller that tells the user that the register is busy
  // For a command that must not be carried out twice, such as one that adds a record. The command is sent again only if
  // the register was busy, because a busy register has not carried it out.
  OnlyIfBusy,
  Never,
};

// The command channel to a register, over a serial port, USB or the network. While an exchange waits, timers,
// repainting and device events run and the user's input is held back. The handlers of these events may start exchanges
// of their own, and may close or delete the channel. An exception from a handler of the channel's signals reaches the
// caller of the waiting exchange.
class Channel : public QObject {
  Q_OBJECT

 public:
  static constexpr int DefaultTimeout = 9000;
  static constexpr int DefaultConnectTimeout = 3000;
  // For commands that format or clear databases. The register answers when it has finished, which can take long.
  static constexpr int ClearingTimeout = 60000;

  explicit Channel(QObject* parent = nullptr);
  ~Channel() override;

  void setPortNumber(int number) { portNumber_ = number; }  // 1 to 9 serial, 10 to 12 USB, 20 LAN
  void setConnectionString(const QString& connectionString) {
    connectionString_ = connectionString;
  }             // "9600,N,8,1", a product id, "address,port"
  void open();  // throws DeviceUnavailable if the port cannot be opened
  void open(std::unique_ptr<QIODevice> device);
  void close();                          // harmless when closed
  bool isOpen() const;                   // false also once the line dropped or, if it is serial, the PC has slept
  bool isLastCommandUnanswered() const;  // the line may have dropped unnoticed

  // For a program that only waits for messages. Until the next command, the channel notices within 12 seconds that a
  // register on the network was switched off.
  void startKeepAlive();
  // For use between the last command to a register and close(). Usually, close() discards an unanswered command that is
  // still on its way, because it could arrive a minute later and undo a newer one. After this call, it may arrive.
  void allowLateDelivery();

  void setConnectTimeout(int milliseconds) { connectTimeout_ = milliseconds; }  // for a register on the network
  int answerTimeout() const { return answerTimeout_; }
  void setAnswerTimeout(int milliseconds) { answerTimeout_ = milliseconds; }

  // Sends a command and waits for its answer. An answer to an earlier command is never returned. On a slow line the
  // time that the bytes take is added to the time-out.
  Answer exchange(const QByteArray& command, Retry retry = Retry::Allowed) {
    return exchange(command, answerTimeout_, retry);
  }
  Answer exchange(const QByteArray& command, int timeout, Retry retry = Retry::Allowed);
  // For formatting and clearing: waits up to ClearingTimeout, and does not repeat the command if no answer comes.
  Answer exchangeOnce(const QByteArray& command);
  // Sends a command whose answer does not matter. Returns LinkLost if the line has dropped, else 0.
  ResultCode sendIgnoringAnswer(const QByteArray& command);

  bool waitForMessage(const QByteArray& prefix, int timeout);

  // While a RefusalRetry exists, each command that the register refuses is sent a second time, because a register at
  // which somebody is selling refuses questions that it answers a moment later. Only for reading. NoSuchThing is
  // believed at once, and commands that must not be carried out twice are not repeated.
  class RefusalRetry {
   public:
    explicit RefusalRetry(Channel& channel) : channel_(&channel) { ++channel.refusalRetryCount_; }
    ~RefusalRetry() {
      if (channel_)
        --channel_->refusalRetryCount_;
    }
    RefusalRetry(const RefusalRetry&) = delete;
    RefusalRetry& operator=(const RefusalRetry&) = delete;

   private:
    QPointer<Channel> channel_;  // a device event may delete the channel meanwhile
  };

 Q_SIGNALS:
  void messageReceived(const QByteArray& message);  // what the register sends unasked
  void lost();                                      // the line dropped

 private:
  friend class DeviceControl;  // needs the private exchange(), because its answers have other fields
  using AnswerParser =
      std::function<int(const QByteArray& answer)>;  // returns the answer's code, TimedOut if it has none
  ResultCode exchange(const QByteArray& command, int timeout, Retry retry, const AnswerParser& parse);

  class Line;
  std::shared_ptr<Line> line_;
  int portNumber_ = 1;
  int answerTimeout_ = DefaultTimeout;
  int connectTimeout_ = DefaultConnectTimeout;
  int refusalRetryCount_ = 0;  // how many RefusalRetry objects exist
  QString connectionString_;
};

}  // namespace devices

#include "devices/channel.h"

#include <QEventLoop>
#include <QRandomGenerator>
#include <QSerialPort>
#include <QSerialPortInfo>
#include <QTcpSocket>
#include <QTimer>
#include <algorithm>
#include <exception>
#include <optional>
#include <vector>

#include "devices/framing.h"
#include "devices/serialport.h"
#include "devices/sleepwatch.h"
#include "devices/socketoptions.h"
#include "devices/timeoutlimit.h"
#include "platform/errors.h"
#include "platform/inputqueue.h"
#include "platform/program.h"

namespace devices {
namespace {

constexpr int lanPort = 20;
constexpr int firstUsbPort = 10;
constexpr int lastUsbPort = 12;
constexpr int busyRetryDelay = 2000;
constexpr int ignoredAnswerTimeout = 200;  // milliseconds; an answer that comes later is dropped
constexpr int maxBusyRetries = 5;

[[noreturn]] void throwPortUnavailable() {
  throw platform::RunTimeError(platform::ErrorNumber::DeviceUnavailable);
}

QString usbSerialDevice(const QString& hexProductId) {
  bool valid = false;
  const uint productId = hexProductId.toUInt(&valid, 16);
  const QList<QSerialPortInfo> ports = QSerialPortInfo::availablePorts();
  const auto port = std::find_if(ports.begin(), ports.end(), [&](const QSerialPortInfo& info) {
    return info.hasProductIdentifier() && info.productIdentifier() == productId;
  });
  if (!valid || port == ports.end())
    throwPortUnavailable();
  return port->systemLocation();
}

std::unique_ptr<QIODevice> openNetwork(const QString& connectionString, int connectTimeout) {
  auto socket = std::make_unique<QTcpSocket>();
  socket->connectToHost(connectionString.section(u',', 0, 0).trimmed(),
                        connectionString.section(u',', 1).trimmed().toUShort());
  if (!socket->waitForConnected(connectTimeout))
    throwPortUnavailable();
  return socket;
}

std::unique_ptr<QIODevice> openPort(int number, const QString& connectionString, int connectTimeout) {
  if (number == lanPort)
    return openNetwork(connectionString, connectTimeout);
  if (number >= firstUsbPort && number <= lastUsbPort)
    return openSerial(usbSerialDevice(connectionString), {});
  if (number < 1 || number > lastUsbPort)
    throwPortUnavailable();
  return openSerial(serialDevice(number), connectionString);
}

// Returns the first field, with the byte in front of it that encodes its length.
QByteArrayView firstField(QByteArrayView command) {
  const qsizetype length = command.isEmpty() ? 0 : std::max(static_cast<unsigned char>(command.front()) - 32, 0);
  return command.first(std::min(1 + length, command.size()));
}

// Waits for the answer to a command, or for a message that the register sends on its own. Events are handled meanwhile.
class Wait : public QEventLoop {
 public:
  enum class Result { None, Arrived, Lost };

  // Waits are nested, so the newest is always the first to end.
  explicit Wait(std::vector<Wait*>& nestedWaits) : nestedWaits_(nestedWaits) { nestedWaits_.push_back(this); }
  ~Wait() override { nestedWaits_.pop_back(); }

  Result run(int timeout) {
    timer_ = startTimer(std::max(timeout, 0), Qt::PreciseTimer);
    const platform::InputQueue::Pause pause;
    exec();
    if (exception_)
      std::rethrow_exception(exception_);
    return result_;
  }
  void end(Result result) {
    if (result_ == Result::None)
      result_ = result;
    quit();
  }
  void endWithException(std::exception_ptr exception) {
    exception_ = std::move(exception);
    quit();
  }

  // Prolongs the wait when bytes arrive, as they may belong to the answer. Because noise could go on for ever, this
  // adds no more than a minute in all.
  void extend(double milliseconds) {
    const double extension = std::min(milliseconds, maxTotalExtension - totalExtension_);
    totalExtension_ += extension;
    extension_ += extension;
  }

  quint16 sequence = 0;  // number of the command whose answer ends the wait; 0: a message ends it
  QByteArray prefix;     // how this message must begin
  QByteArray answer;

 protected:
  void timerEvent(QTimerEvent*) override {
    // When the time for the answer is over, the event loop runs a few more rounds. The answer may have arrived already,
    // but a handler or a busy machine has kept the program from reading it. Reading it takes several rounds.
    constexpr int maxRounds = 10;
    killTimer(timer_);
    if (const int extension = static_cast<int>(std::exchange(extension_, 0)); extension > 0)
      timer_ = startTimer(extension, Qt::PreciseTimer);
    else if (++round_ <= maxRounds)
      timer_ = startTimer(limitedTimeout(10) / maxRounds, Qt::PreciseTimer);
    else
      quit();
  }

 private:
  static constexpr double maxTotalExtension = 60000;

  int timer_ = 0;
  int round_ = 0;
  double extension_ = 0;
  double totalExtension_ = 0;
  std::vector<Wait*>& nestedWaits_;
  Result result_ = Result::None;
  std::exception_ptr exception_;
};

}  // namespace

// An open line. Each call that waits on the line owns it together with the channel. So the line still exists when the
// call goes on, even if an event handler has closed or deleted the channel meanwhile.
class Channel::Line : public QObject, public std::enable_shared_from_this<Line> {
 public:
  Line(Channel& channel, std::unique_ptr<QIODevice> device);

  bool isUp() const;
  bool isLastCommandUnanswered() const { return isLastCommandUnanswered_; }
  void setLastCommandUnanswered(bool unanswered);
  void setKeepAlive(bool on);
  quint16 newSequence();
  ResultCode exchange(quint16 sequence, const QByteArray& command, int timeout,
                      QByteArray& answer);  // 0, TimedOut or LinkLost
  bool waitForMessage(const QByteArray& prefix, int timeout);
  void pause(int milliseconds);
  void close();

 private:
  void discardOnClose(bool on);
  void receive();
  void handleLoss();
  void deliver(const Frame& frame);
  void deliverAnswer(const Frame& frame);
  void deliverMessage(const QByteArray& message);
  void reportLoss();
  void endWaits();
  template <class Emission>
  void emitSignal(Emission emission);

  Channel* channel_;  // null after the channel has closed this line
  std::unique_ptr<QIODevice> device_;
  bool isUp_ = true;
  bool isLastCommandUnanswered_ = false;
  double timePerByte_ = 0;                // milliseconds; 0 if the line is no serial port
  std::optional<SleepWatch> sleepWatch_;  // nullopt if the line is no serial port
  FrameReader reader_;
  // Starts at random. Otherwise a late answer to a command that was sent before the line was opened could be taken for
  // the answer to a new command.
  quint16 sequence_ = static_cast<quint16>(QRandomGenerator::global()->generate());
  std::vector<Wait*> waits_;
};

Channel::Line::Line(Channel& channel, std::unique_ptr<QIODevice> device)
    : channel_(&channel), device_(std::move(device)) {
  connect(device_.get(), &QIODevice::readyRead, this, &Line::receive);
  connect(device_.get(), &QIODevice::readChannelFinished, this, &Line::handleLoss);
  connect(device_.get(), &QIODevice::aboutToClose, this, &Line::handleLoss);
  if (auto* socket = qobject_cast<QAbstractSocket*>(device_.get()))
    socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
  if (auto* port = qobject_cast<QSerialPort*>(device_.get())) {
    constexpr double bitsPerByte = 11;
    timePerByte_ = 1000 * bitsPerByte / std::max(port->baudRate(), 1);
    connect(port, &QSerialPort::errorOccurred, this, &Line::handleLoss);
    sleepWatch_.emplace();
  }
  receive();
}

// A serial port does not report that its cable was plugged into another register while the PC slept. So a serial line
// counts as dropped once the PC has slept. A network connection cannot lead to another register.
bool Channel::Line::isUp() const {
  return isUp_ && !(sleepWatch_ && sleepWatch_->hasSlept());
}

void Channel::Line::setKeepAlive(bool on) {
  constexpr auto option = QAbstractSocket::KeepAliveOption;
  auto* socket = qobject_cast<QAbstractSocket*>(device_.get());
  if (!socket || socket->socketOption(option).toBool() == on)
    return;
  socket->setSocketOption(option, on);
  if (on)
    shortenKeepAlive(socket->socketDescriptor());
}

void Channel::Line::setLastCommandUnanswered(bool unanswered) {
  isLastCommandUnanswered_ = unanswered;
  discardOnClose(unanswered);
}

// After the line has closed, the system must not go on sending an unanswered command. The command could arrive a minute
// later and undo a newer one.
void Channel::Line::discardOnClose(bool on) {
  if (auto* socket = qobject_cast<QAbstractSocket*>(device_.get()))
    setDiscardOnClose(socket->socketDescriptor(), on);
}

quint16 Channel::Line::newSequence() {
  if (++sequence_ == 0)
    sequence_ = 1;
  return sequence_;
}

ResultCode Channel::Line::exchange(quint16 sequence, const QByteArray& command, int timeout, QByteArray& answer) {
  if (!isUp())
    return Answer::LinkLost;
  Wait wait(waits_);
  wait.sequence = sequence;
  discardOnClose(true);  // the user may end the program before the answer comes
  const QByteArray frame = encodeFrame(Frame::Kind::Command, sequence, command);
  if (device_->write(frame) != frame.size())
    handleLoss();
  // While a register clears its databases, it may not even answer keep-alive probes. So only the time-out counts.
  setKeepAlive(false);
  const Wait::Result result =
      wait.run(limitedTimeout(timeout) + static_cast<int>(static_cast<double>(frame.size()) * timePerByte_));
  setLastCommandUnanswered(result == Wait::Result::None);
  if (result == Wait::Result::Lost)
    return Answer::LinkLost;
  if (result == Wait::Result::None || !wait.answer.startsWith(firstField(command)))
    return Answer::TimedOut;
  answer = wait.answer;
  return 0;
}

bool Channel::Line::waitForMessage(const QByteArray& prefix, int timeout) {
  Wait wait(waits_);
  wait.prefix = prefix;
  return isUp_ && wait.run(timeout) == Wait::Result::Arrived;
}

// Waits while events are handled. Returns early if the line drops.
void Channel::Line::pause(int milliseconds) {
  if (!isUp_)
    return;
  Wait wait(waits_);
  wait.sequence = newSequence();  // belongs to no command, so no answer ends the wait
  wait.run(milliseconds);
}

void Channel::Line::close() {
  isUp_ = false;
  channel_ = nullptr;
  device_->close();
  endWaits();
}

// Reads the bytes that have arrived. Each complete frame is delivered later, by an event of its own, because the
// receiver of a frame may send a command and wait for the answer. If the frame were delivered here, that answer would
// never be noticed: the device reports no new data until this function has returned.
void Channel::Line::receive() {
  const qsizetype count = reader_.readFrom(*device_);
  for (Wait* wait : waits_)
    wait->extend(static_cast<double>(count) * timePerByte_);
  for (Frame frame; reader_.next(frame);)
    QMetaObject::invokeMethod(
        this, [this, frame] { deliver(frame); }, Qt::QueuedConnection);
}

void Channel::Line::handleLoss() {
  if (!isUp_)
    return;
  isUp_ = false;
  receive();
  QMetaObject::invokeMethod(this, &Line::reportLoss, Qt::QueuedConnection);
}

void Channel::Line::deliver(const Frame& frame) {
  if (frame.kind == Frame::Kind::Answer)
    deliverAnswer(frame);
  if (frame.kind == Frame::Kind::Message)
    deliverMessage(frame.payload);
}

void Channel::Line::deliverAnswer(const Frame& frame) {
  for (Wait* wait : waits_) {
    if (wait->sequence == frame.sequence) {
      wait->answer = frame.payload;
      wait->end(Wait::Result::Arrived);
    }
  }
}

void Channel::Line::deliverMessage(const QByteArray& message) {
  for (Wait* wait : waits_) {
    if (wait->sequence == 0 && message.startsWith(wait->prefix))
      wait->end(Wait::Result::Arrived);
  }
  emitSignal([&message](Channel& channel) { Q_EMIT channel.messageReceived(message); });
}

void Channel::Line::reportLoss() {
  device_->close();
  endWaits();
  emitSignal([](Channel& channel) { Q_EMIT channel.lost(); });
}

void Channel::Line::endWaits() {
  for (Wait* wait : waits_)
    wait->end(Wait::Result::Lost);
}

// Emits a signal of the channel. If a slot throws while a call waits for an answer, the exception must not pass through
// the event loop of that call. So the innermost waiting call stores the exception, and throws it again when its event
// loop has ended.
template <class Emission>
void Channel::Line::emitSignal(Emission emission) {
  if (!channel_)
    return;
  const std::shared_ptr<Line> self = shared_from_this();
  try {
    emission(*channel_);
  } catch (...) {
    if (waits_.empty())
      throw;
    waits_.back()->endWithException(std::current_exception());
  }
}

Channel::Channel(QObject* parent) : QObject(parent) {}

Channel::~Channel() {
  close();
}

void Channel::open() {
  close();
  open(openPort(portNumber_, connectionString_, connectTimeout_));
}

void Channel::open(std::unique_ptr<QIODevice> device) {
  close();
  if (!device || !device->isOpen())
    throwPortUnavailable();
  line_ = std::make_shared<Line>(*this, std::move(device));
}

void Channel::close() {
  if (const std::shared_ptr<Line> line = std::exchange(line_, nullptr))
    line->close();
}

bool Channel::isOpen() const {
  return line_ && line_->isUp();
}

bool Channel::isLastCommandUnanswered() const {
  return line_ && line_->isLastCommandUnanswered();
}

void Channel::startKeepAlive() {
  if (line_)
    line_->setKeepAlive(true);
}

void Channel::allowLateDelivery() {
  if (line_)
    line_->setLastCommandUnanswered(false);
}

// Sends a command and waits for its answer. If no answer comes and the command is sent again, it keeps its sequence
// number, so that a late answer to the first attempt counts, too.
ResultCode Channel::exchange(const QByteArray& command, int timeout, Retry retry, const AnswerParser& parse) {
  const std::shared_ptr<Line> line = line_;
  if (!line)
    return Answer::LinkLost;
  const bool isRepeatable = retry == Retry::Allowed || retry == Retry::UnlessBusy;
  const bool waitsWhileBusy = retry == Retry::Allowed || retry == Retry::OnlyIfBusy;
  const bool repeatsRefused = refusalRetryCount_ > 0 && isRepeatable;
  const auto ask = [&] {
    quint16 sequence = line->newSequence();
    const auto askOnce = [&] {
      QByteArray answer;
      const int failure = line->exchange(sequence, command, timeout, answer);
      return failure == 0 ? parse(answer) : failure;
    };
    int code = askOnce();
    if (code == Answer::TimedOut && isRepeatable)
      code = askOnce();
    for (int retries = 0; code == Answer::Busy && waitsWhileBusy && retries < maxBusyRetries; ++retries) {
      line->pause(platform::scaledTime(busyRetryDelay));
      sequence = line->newSequence();
      code = askOnce();
    }
    return code;
  };
  const int code = ask();
  const bool isRefused = code != 0 && code != Answer::NoSuchThing && !isNoAnswer(code);
  return isRefused && repeatsRefused ? ask() : code;
}

Answer Channel::exchange(const QByteArray& command, int timeout, Retry retry) {
  Answer answer;
  const int code = exchange(command, timeout, retry, [&answer](const QByteArray& text) {
    try {
      answer = {.fields = common::parseAnswer(text), .text = text};
      bool hasCode = false;
      const int answerCode = answer.fields[1].toInt(&hasCode);
      if (hasCode)
        return answerCode;
    } catch (const platform::RunTimeError&) {
    }
    return Answer::TimedOut;
  });
  if (code == Answer::TimedOut || code == Answer::LinkLost) {
    answer = {};
    answer.fields[1] = QString::number(code);
  }
  return answer;
}

Answer Channel::exchangeOnce(const QByteArray& command) {
  return exchange(command, platform::scaledTime(ClearingTimeout), Retry::OnlyIfBusy);
}

ResultCode Channel::sendIgnoringAnswer(const QByteArray& command) {
  const std::shared_ptr<Line> line = line_;
  const int code = exchange(command, ignoredAnswerTimeout, Retry::OnlyIfBusy, [](const QByteArray&) { return 0; });
  if (line)
    line->setLastCommandUnanswered(false);
  return code == Answer::LinkLost ? code : 0;
}

bool Channel::waitForMessage(const QByteArray& prefix, int timeout) {
  const std::shared_ptr<Line> line = line_;
  return line && line->waitForMessage(prefix, timeout);
}

}  // namespace devices

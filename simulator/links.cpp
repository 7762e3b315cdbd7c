#include "simulator/links.h"

#include <QHostAddress>
#include <QTcpServer>
#include <QTcpSocket>

#include "devices/framing.h"

#ifdef Q_OS_UNIX
#include <fcntl.h>
#include <stdlib.h>
#include <termios.h>
#include <unistd.h>

#include <QSocketNotifier>
#include <array>
#endif

namespace simulator {
namespace {

#ifdef Q_OS_UNIX
// The near end of a pseudo-terminal. The far end is held open as well: without it the system would report a hang-up
// whenever no program has the terminal open.
class Terminal : public QIODevice {
 public:
  Terminal() : near_(posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC)) {
    if (near_ < 0 || grantpt(near_) != 0 || unlockpt(near_) != 0)
      return;
    name_ = QString::fromLocal8Bit(ptsname(near_));
    far_ = ::open(ptsname(near_), O_RDWR | O_NOCTTY | O_CLOEXEC);
    termios mode{};
    if (far_ < 0 || tcgetattr(far_, &mode) != 0)
      return;
    cfmakeraw(&mode);
    tcsetattr(far_, TCSANOW, &mode);
    open(ReadWrite | Unbuffered);
    connect(&readable_, &QSocketNotifier::activated, this, &Terminal::fetch);
    connect(&writable_, &QSocketNotifier::activated, this, &Terminal::flush);
    readable_.setSocket(near_);
    readable_.setEnabled(true);
    writable_.setSocket(near_);
  }
  ~Terminal() override { Terminal::close(); }

  const QString& name() const { return name_; }
  bool isSequential() const override { return true; }
  qint64 bytesAvailable() const override { return arrived_.size(); }
  void close() override {
    QIODevice::close();
    readable_.setEnabled(false);
    writable_.setEnabled(false);
    for (int* end : {&near_, &far_}) {
      if (*end >= 0)
        ::close(std::exchange(*end, -1));
    }
  }

 protected:
  qint64 readData(char* data, qint64 size) override {
    const qint64 count = std::min<qint64>(size, arrived_.size());
    std::copy_n(arrived_.begin(), count, data);
    arrived_.remove(0, count);
    return count;
  }
  qint64 writeData(const char* data, qint64 size) override {
    leaving_.append(data, size);
    flush();
    return size;
  }

 private:
  void fetch() {
    std::array<char, 4096> bytes;
    const ssize_t count = ::read(near_, bytes.data(), bytes.size());
    if (count <= 0)
      return;
    arrived_.append(bytes.data(), count);
    Q_EMIT readyRead();
  }
  // A terminal takes a few thousand bytes at a time; the rest follows when there is room.
  void flush() {
    const ssize_t count = ::write(near_, leaving_.data(), static_cast<std::size_t>(leaving_.size()));
    leaving_.remove(0, std::max<ssize_t>(count, 0));
    writable_.setEnabled(!leaving_.isEmpty());
  }

  int near_;
  int far_ = -1;
  QString name_;
  QByteArray arrived_;
  QByteArray leaving_;
  QSocketNotifier readable_{QSocketNotifier::Read};
  QSocketNotifier writable_{QSocketNotifier::Write};
};
#endif

}  // namespace

class Links::Line : public QObject {
 public:
  Line(Links& links, QIODevice* device) : QObject(&links), links_(links), device_(device) {
    device->setParent(this);
    connect(device, &QIODevice::readyRead, this, &Line::receive);
    connect(device, &QIODevice::readChannelFinished, this, &Line::drop);
  }

  void send(devices::Frame::Kind kind, quint16 sequence, const QByteArray& payload) {
    sendBytes(devices::encodeFrame(kind, sequence, payload));
  }
  void sendBytes(const QByteArray& bytes) {
    if (device_->isOpen())
      device_->write(bytes);
  }
  void drop() {
    device_->close();
    std::erase(links_.lines_, this);
    deleteLater();
  }

 private:
  void receive() {
    reader_.readFrom(*device_);
    for (devices::Frame frame; device_->isOpen() && reader_.next(frame);) {
      if (frame.kind == devices::Frame::Kind::Command)
        links_.handler_(frame.payload, Reply(this, frame.sequence));
    }
  }

  Links& links_;
  QIODevice* device_;
  devices::FrameReader reader_;
};

Links::Reply::Reply(Line* line, quint16 sequence) : line_(line), sequence_(sequence) {}

void Links::Reply::operator()(const QByteArray& answer) const {
  if (line_)
    line_->send(devices::Frame::Kind::Answer, sequence_, answer);
}

void Links::Reply::dropLine() const {
  if (line_)
    line_->drop();
}

Links::Links(Handler handler, QObject* parent)
    : QObject(parent), handler_(std::move(handler)), server_(new QTcpServer(this)) {
  connect(server_, &QTcpServer::newConnection, this, [this] {
    while (QTcpSocket* socket = server_->nextPendingConnection()) {
      socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
      Line* line = addLine(socket);
      if (!greeting_.isEmpty())
        line->send(devices::Frame::Kind::Message, 0, greeting_);
    }
  });
}

Links::~Links() = default;

quint16 Links::listen(quint16 port) {
  server_->close();
  return server_->listen(QHostAddress::LocalHost, port) ? server_->serverPort() : quint16{0};
}

QString Links::openTerminal() {
#ifdef Q_OS_UNIX
  auto terminal = std::make_unique<Terminal>();
  if (!terminal->isOpen())
    return {};
  const QString name = terminal->name();
  addLine(terminal.release());
  return name;
#else
  return {};
#endif
}

void Links::send(const QByteArray& message) {
  for (Line* line : lines_)
    line->send(devices::Frame::Kind::Message, 0, message);
}

void Links::sendNoise(const QByteArray& bytes) {
  for (Line* line : lines_)
    line->sendBytes(bytes);
}

void Links::dropLines() {
  const std::vector<Line*> lines = lines_;
  for (Line* line : lines)
    line->drop();
}

Links::Line* Links::addLine(QIODevice* device) {
  lines_.push_back(new Line(*this, device));
  return lines_.back();
}

}  // namespace simulator

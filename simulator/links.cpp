#include "simulator/links.h"

#include <QHostAddress>
#include <QTcpServer>
#include <QTcpSocket>

#include "devices/framing.h"
#include "simulator/terminal.h"

namespace simulator {

class Links::Line : public QObject {
 public:
  Line(Links& links, QIODevice* device) : QObject(&links), links_(links), device_(device) {
    device->setParent(this);
    connect(device, &QIODevice::readyRead, this, &Line::receive);
    connect(device, &QIODevice::readChannelFinished, this, &Line::closeAndDelete);
  }

  void send(devices::Frame::Kind kind, quint16 sequence, const QByteArray& payload) {
    sendBytes(devices::encodeFrame(kind, sequence, payload));
  }
  void sendBytes(const QByteArray& bytes) {
    if (device_->isOpen())
      device_->write(bytes);
  }
  void closeAndDelete() {
    device_->close();
    std::erase(links_.lines_, this);
    deleteLater();
  }
  void ignoreCommands() { device_->disconnect(this); }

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

void Links::Reply::closeConnection() const {
  if (line_)
    line_->closeAndDelete();
}

void Links::Reply::ignoreFurtherCommands() const {
  if (line_)
    line_->ignoreCommands();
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
  return port_ = server_->listen(QHostAddress::LocalHost, port) ? server_->serverPort() : quint16{0};
}

void Links::stopListening() {
  server_->close();
}

void Links::listenAgain() {
  if (!server_->isListening())
    listen(port_);
}

QString Links::openTerminal() {
  auto terminal = std::make_unique<Terminal>();
  if (!terminal->isOpen())
    return {};
  const QString name = terminal->devicePath();
  addLine(terminal.release());
  return name;
}

void Links::sendToAllLines(const QByteArray& message) {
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
    line->closeAndDelete();
}

Links::Line* Links::addLine(QIODevice* device) {
  lines_.push_back(new Line(*this, device));
  return lines_.back();
}

}  // namespace simulator

#include "simulator/server.h"

#include <QHostAddress>
#include <QTcpServer>
#include <QTcpSocket>

#include "devices/framing.h"
#include "simulator/terminal.h"

namespace simulator {

class Server::Line : public QObject {
 public:
  Line(Server& server, QIODevice* device) : QObject(&server), server_(server), device_(device) {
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
    std::erase(server_.lines_, this);
    deleteLater();
  }
  void ignoreCommands() { device_->disconnect(this); }

 private:
  void receive() {
    reader_.readFrom(*device_);
    for (devices::Frame frame; device_->isOpen() && reader_.next(frame);) {
      if (frame.kind == devices::Frame::Kind::Command)
        server_.handler_(frame.payload, Reply(this, frame.sequence));
    }
  }

  Server& server_;
  QIODevice* device_;
  devices::FrameReader reader_;
};

Server::Reply::Reply(Line* line, quint16 sequence) : line_(line), sequence_(sequence) {}

void Server::Reply::operator()(const QByteArray& answer) const {
  if (line_)
    line_->send(devices::Frame::Kind::Answer, sequence_, answer);
}

void Server::Reply::closeConnection() const {
  if (line_)
    line_->closeAndDelete();
}

void Server::Reply::ignoreFurtherCommands() const {
  if (line_)
    line_->ignoreCommands();
}

Server::Server(Handler handler, QObject* parent)
    : QObject(parent), handler_(std::move(handler)), tcpServer_(new QTcpServer(this)) {
  connect(tcpServer_, &QTcpServer::newConnection, this, [this] {
    while (QTcpSocket* socket = tcpServer_->nextPendingConnection()) {
      socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
      Line* line = addLine(socket);
      if (!greeting_.isEmpty())
        line->send(devices::Frame::Kind::Message, 0, greeting_);
    }
  });
}

Server::~Server() = default;

quint16 Server::listen(quint16 port) {
  tcpServer_->close();
  return port_ = tcpServer_->listen(QHostAddress::LocalHost, port) ? tcpServer_->serverPort() : quint16{0};
}

void Server::stopListening() {
  tcpServer_->close();
}

void Server::listenAgain() {
  if (!tcpServer_->isListening())
    listen(port_);
}

QString Server::openTerminal() {
  auto terminal = std::make_unique<Terminal>();
  if (!terminal->isOpen())
    return {};
  const QString path = terminal->devicePath();
  addLine(terminal.release());
  return path;
}

void Server::sendToAllLines(const QByteArray& message) {
  for (Line* line : lines_)
    line->send(devices::Frame::Kind::Message, 0, message);
}

void Server::sendNoise(const QByteArray& bytes) {
  for (Line* line : lines_)
    line->sendBytes(bytes);
}

void Server::dropLines() {
  const std::vector<Line*> lines = lines_;
  for (Line* line : lines)
    line->closeAndDelete();
}

Server::Line* Server::addLine(QIODevice* device) {
  lines_.push_back(new Line(*this, device));
  return lines_.back();
}

}  // namespace simulator

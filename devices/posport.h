#pragma once

#include <QObject>
#include <QTimer>
#include <memory>

#include "devices/framing.h"

class QSerialPort;

namespace devices {

// A POS line: the serial port behind which a keyboard takes commands and sends messages, both chains of fields. Nothing
// here waits; whatever comes of a command is a signal.
class PosPort : public QObject {
  Q_OBJECT

 public:
  explicit PosPort(int portNumber, QObject* parent = nullptr);
  ~PosPort() override;

  int portNumber() const { return portNumber_; }
  const QString& settings() const { return settings_; }
  void setSettings(const QString& settings) { settings_ = settings; }  // from the next switching on
  bool isActive() const { return port_ != nullptr; }
  void setActive(bool active);  // stays off, without an error, when the port cannot be opened

  void send(const QByteArray& command);

 Q_SIGNALS:
  void received(const QByteArray& message);  // the answer to the last command, or one sent unasked
  void timedOut();                           // something began to arrive and never became a message
  void rejected();                           // the line is off
  void failed();                             // the port failed

 private:
  void receive();

  int portNumber_;
  QString settings_ = QStringLiteral("9600,n,8,1");
  std::unique_ptr<QSerialPort> port_;
  FrameReader reader_;
  QTimer unfinished_;
  quint16 sequence_;
};

}  // namespace devices

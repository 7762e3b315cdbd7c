#pragma once

#include <QObject>
#include <QTimer>
#include <memory>

#include "devices/framing.h"

class QSerialPort;

namespace devices {

// The serial port to a POS keyboard. The keyboard takes commands and sends messages; each of them is a chain of fields.
// No call waits: answers and errors arrive as signals.
class PosPort : public QObject {
  Q_OBJECT

 public:
  explicit PosPort(int portNumber, QObject* parent = nullptr);
  ~PosPort() override;

  int portNumber() const { return portNumber_; }
  const QString& settings() const { return settings_; }
  // The settings apply when the port is opened the next time.
  void setSettings(const QString& settings) { settings_ = settings; }
  bool isOpen() const { return port_ != nullptr; }
  void setOpen(bool open);  // stays closed, without an error, when the port cannot be opened

  void send(const QByteArray& command);

 Q_SIGNALS:
  void received(const QByteArray& message);  // the answer to the last command, or an unasked message
  void messageIncomplete();                  // the last bytes form no complete message, and no more came for a second
  void sentWhileClosed();                    // send() was called while the port was closed
  void failed();                             // the port has reported an error

 private:
  void emitReceivedMessages();

  int portNumber_;
  QString settings_ = QStringLiteral("9600,n,8,1");
  std::unique_ptr<QSerialPort> port_;
  FrameReader reader_;
  QTimer gapTimer_;
  quint16 sequence_;
};

}  // namespace devices

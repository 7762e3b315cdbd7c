#include "devices/posport.h"

#include <QRandomGenerator>
#include <QSerialPort>

#include "devices/serialport.h"
#include "platform/program.h"

namespace devices {
namespace {

constexpr int maxGap = 1000;  // milliseconds between the bytes of one message

}  // namespace

PosPort::PosPort(int portNumber, QObject* parent)
    : QObject(parent),
      portNumber_(portNumber),
      sequence_(static_cast<quint16>(QRandomGenerator::global()->generate())) {
  gapTimer_.setSingleShot(true);
  connect(&gapTimer_, &QTimer::timeout, this, &PosPort::messageIncomplete);
}

PosPort::~PosPort() = default;

void PosPort::setOpen(bool open) {
  if (open == isOpen())
    return;
  gapTimer_.stop();
  reader_ = {};
  port_.reset();
  if (!open)
    return;
  try {
    port_ = openSerial(serialDevice(portNumber_), settings_);
  } catch (const platform::RunTimeError&) {
    return;
  }
  connect(port_.get(), &QSerialPort::readyRead, this, &PosPort::emitReceivedMessages);
  connect(port_.get(), &QSerialPort::errorOccurred, this, [this](QSerialPort::SerialPortError error) {
    if (error != QSerialPort::NoError)
      Q_EMIT failed();
  });
}

void PosPort::send(const QByteArray& command) {
  if (!port_) {
    Q_EMIT sentWhileClosed();
    return;
  }
  if (!port_->isOpen()) {  // the port has closed by itself, because its device is gone
    Q_EMIT failed();
    return;
  }
  gapTimer_.stop();
  port_->write(encodeFrame(Frame::Kind::Command, ++sequence_, command));
  port_->flush();
}

void PosPort::emitReceivedMessages() {
  gapTimer_.start(platform::scaledTime(maxGap));
  reader_.readFrom(*port_);
  for (Frame frame; reader_.next(frame);) {
    if (reader_.isEmpty())
      gapTimer_.stop();
    if (frame.kind == Frame::Kind::Message || (frame.kind == Frame::Kind::Answer && frame.sequence == sequence_))
      Q_EMIT received(frame.payload);
  }
}

}  // namespace devices

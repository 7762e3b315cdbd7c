#include "devices/posport.h"

#include <QRandomGenerator>
#include <QSerialPort>

#include "devices/serialport.h"
#include "platform/program.h"

namespace devices {
namespace {

constexpr int longestGap = 1000;  // between the bytes of one message

}  // namespace

PosPort::PosPort(int portNumber, QObject* parent)
    : QObject(parent),
      portNumber_(portNumber),
      sequence_(static_cast<quint16>(QRandomGenerator::global()->generate())) {
  unfinished_.setSingleShot(true);
  connect(&unfinished_, &QTimer::timeout, this, &PosPort::messageIncomplete);
}

PosPort::~PosPort() = default;

void PosPort::setOpen(bool open) {
  if (open == isOpen())
    return;
  unfinished_.stop();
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
  unfinished_.stop();
  port_->write(encodeFrame(Frame::Kind::Command, ++sequence_, command));
  port_->flush();
}

void PosPort::emitReceivedMessages() {
  unfinished_.start(platform::scaledTime(longestGap));
  reader_.readFrom(*port_);
  for (Frame frame; reader_.next(frame);) {
    if (reader_.isEmpty())
      unfinished_.stop();
    if (frame.kind == Frame::Kind::Message || (frame.kind == Frame::Kind::Answer && frame.sequence == sequence_))
      Q_EMIT received(frame.payload);
  }
}

}  // namespace devices

#include <QTcpSocket>

#include "benchmark/benchmark.h"
#include "benchmark/peer.h"
#include "common/settings.h"
#include "devices/channel.h"
#include "devices/framing.h"

namespace benchmark {
namespace {

constexpr int exchanges = 3000;
const QByteArray question = common::Command("1002").add("8");

void roundTrip(QTcpSocket& socket, const QByteArray& frame, qsizetype answerLength) {
  socket.write(frame);
  qsizetype received = 0;
  while (received < answerLength && socket.waitForReadyRead())
    received += socket.readAll().size();
}

}  // namespace

double exchangeToRoundTripRatio() {
  const Peer peer;

  QTcpSocket bare;
  bare.connectToHost(QStringLiteral("127.0.0.1"), peer.port);
  bare.waitForConnected();
  bare.setSocketOption(QAbstractSocket::LowDelayOption, 1);
  const QByteArray frame = devices::encodeFrame(devices::Frame::Kind::Command, 1, question);
  bare.waitForReadyRead(200);  // the register sends a greeting when a client connects
  bare.readAll();
  bare.write(frame);
  bare.waitForReadyRead();
  const qsizetype answerLength = bare.readAll().size();

  devices::Channel channel;
  channel.setPortNumber(common::PortSettings::Lan);
  channel.setSettings(QStringLiteral("127.0.0.1,%1").arg(peer.port));
  channel.open();

  const double bareTime = secondsOfFastestRun(5, [&] {
    for (int count = 0; count < exchanges; ++count)
      roundTrip(bare, frame, answerLength);
  });
  const double channelTime = secondsOfFastestRun(5, [&] {
    for (int count = 0; count < exchanges; ++count)
      channel.exchange(question);
  });
  return channelTime / bareTime;
}

}  // namespace benchmark

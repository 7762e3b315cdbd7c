#include <QTcpSocket>

#include "benchmark/benchmark.h"
#include "benchmark/peer.h"
#include "common/settings.h"
#include "devices/channel.h"
#include "devices/framing.h"

namespace benchmark {
namespace {

constexpr int exchangeCount = 3000;
const QByteArray command = common::Command("1002").add("8");

void roundTrip(QTcpSocket& socket, const QByteArray& frame, qsizetype answerLength) {
  socket.write(frame);
  qsizetype bytesReceived = 0;
  while (bytesReceived < answerLength && socket.waitForReadyRead())
    bytesReceived += socket.readAll().size();
}

}  // namespace

double exchangeToRoundTripRatio() {
  const Peer peer;

  QTcpSocket socket;
  socket.connectToHost(QStringLiteral("127.0.0.1"), peer.port);
  socket.waitForConnected();
  socket.setSocketOption(QAbstractSocket::LowDelayOption, 1);
  const QByteArray frame = devices::encodeFrame(devices::Frame::Kind::Command, 1, command);
  socket.waitForReadyRead(200);  // the register sends a greeting when a client connects
  socket.readAll();
  socket.write(frame);
  socket.waitForReadyRead();
  const qsizetype answerLength = socket.readAll().size();

  devices::Channel channel;
  channel.setPortNumber(common::PortSettings::Lan);
  channel.setConnectionString(QStringLiteral("127.0.0.1,%1").arg(peer.port));
  channel.open();

  const double socketTime = bestTime(5, [&] {
    for (int index = 0; index < exchangeCount; ++index)
      roundTrip(socket, frame, answerLength);
  });
  const double channelTime = bestTime(5, [&] {
    for (int index = 0; index < exchangeCount; ++index)
      channel.exchange(command);
  });
  return channelTime / socketTime;
}

}  // namespace benchmark

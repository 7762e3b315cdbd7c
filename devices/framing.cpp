#include "devices/framing.h"

#include <QIODevice>
#include <QtEndian>
#include <limits>
#include <optional>

#include "platform/errors.h"

namespace devices {
namespace {

constexpr char startByte = '\x02';
constexpr qsizetype headerLength = 6;
constexpr qsizetype checksumLength = 2;
// The buffer is emptied when more than this many bytes have been checked without finding a frame. Noise can contain
// very many false beginnings of long frames, and checking all of them would take too long.
constexpr qsizetype maxWastedBytes = 1'000'000;

bool isFrameKind(char byte) {
  const auto kind = static_cast<Frame::Kind>(byte);
  return kind == Frame::Kind::Command || kind == Frame::Kind::Answer || kind == Frame::Kind::Message;
}

qsizetype payloadLength(QByteArrayView header) {
  return qFromLittleEndian<quint16>(header.data() + 4);
}

enum class FrameState { Complete, Incomplete, Broken, None };

FrameState checkFrame(QByteArrayView bytes) {
  if (bytes.size() > 1 && !isFrameKind(bytes[1])) {
    return FrameState::None;
  }
  if (bytes.size() < headerLength || bytes.size() < headerLength + payloadLength(bytes) + checksumLength) {
    return FrameState::Incomplete;
  }
  const qsizetype end = headerLength + payloadLength(bytes);
  const bool valid = qChecksum(bytes.first(end)) == qFromLittleEndian<quint16>(bytes.data() + end);
  return valid ? FrameState::Complete : FrameState::Broken;
}

}  // namespace

QByteArray encodeFrame(Frame::Kind kind, quint16 sequence, QByteArrayView payload) {
  if (payload.size() > std::numeric_limits<quint16>::max()) {
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  }
  const qsizetype end = headerLength + payload.size();
  QByteArray frame(end + checksumLength, Qt::Uninitialized);
  char* bytes = frame.data();
  bytes[0] = startByte;
  bytes[1] = static_cast<char>(kind);
  qToLittleEndian(sequence, bytes + 2);
  qToLittleEndian(static_cast<quint16>(payload.size()), bytes + 4);
  std::copy(payload.begin(), payload.end(), bytes + headerLength);
  qToLittleEndian(qChecksum({bytes, end}), bytes + end);
  return frame;
}

qsizetype FrameReader::readFrom(QIODevice& device) {
  const qsizetype oldSize = buffer_.size();
  buffer_.resize(oldSize + device.bytesAvailable());
  const qint64 count = device.read(buffer_.data() + oldSize, buffer_.size() - oldSize);
  buffer_.resize(oldSize + std::max<qint64>(count, 0));
  return buffer_.size() - oldSize;
}

bool FrameReader::next(Frame& frame) {
  // In disturbed data a start byte may announce a long frame that never comes. So complete frames are also looked for
  // behind an unfinished one.
  std::optional<qsizetype> firstIncomplete;
  for (qsizetype offset = buffer_.indexOf(startByte); offset >= 0; offset = buffer_.indexOf(startByte, offset + 1)) {
    const QByteArrayView rest = QByteArrayView(buffer_).sliced(offset);
    const FrameState state = checkFrame(rest);
    if (state == FrameState::Complete) {
      frame.kind = static_cast<Frame::Kind>(rest[1]);
      frame.sequence = qFromLittleEndian<quint16>(rest.data() + 2);
      frame.payload = rest.sliced(headerLength, payloadLength(rest)).toByteArray();
      buffer_.remove(0, offset + headerLength + frame.payload.size() + checksumLength);
      wastedBytes_ = 0;
      return true;
    }
    if (state == FrameState::Broken && (wastedBytes_ += payloadLength(rest)) > maxWastedBytes) {
      buffer_.clear();
      wastedBytes_ = 0;
      return false;
    }
    if (state == FrameState::Incomplete && !firstIncomplete) {
      firstIncomplete = offset;
    }
  }
  buffer_.remove(0, firstIncomplete.value_or(buffer_.size()));
  return false;
}

}  // namespace devices

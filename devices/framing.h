#pragma once

#include <QByteArray>

class QIODevice;

// What a line carries, the same at both ends: start byte, kind, sequence number, length, payload, CRC-16. Numbers are
// little-endian, two bytes each.
namespace devices {

struct Frame {
  enum class Kind : char { Command = 'C', Answer = 'A', Message = 'M' };

  Kind kind = Kind::Message;
  quint16 sequence = 0;  // an answer has that of its command, a message has none
  QByteArray payload;
};

// InvalidCall when the payload is longer than 65,535 bytes.
QByteArray encodeFrame(Frame::Kind kind, quint16 sequence, QByteArrayView payload);

// Finds the frames in what arrives. Disturbed bytes cost the frame that they hit and no other.
class FrameReader {
 public:
  qsizetype readFrom(QIODevice& device);  // the number of bytes that had come
  void add(QByteArrayView bytes) { buffer_.append(bytes); }
  bool next(Frame& frame);                            // false until another frame is complete
  bool isEmpty() const { return buffer_.isEmpty(); }  // no frame has begun

 private:
  QByteArray buffer_;
  qsizetype wasted_ = 0;  // bytes of alleged frames that were none
};

}  // namespace devices

#pragma once

#include <QByteArray>

class QIODevice;

// The frames in which commands, answers and messages travel: start byte, kind, sequence number, length, payload,
// CRC-16. Numbers are little-endian, two bytes each.
namespace devices {

struct Frame {
  enum class Kind : char { Command = 'C', Answer = 'A', Message = 'M' };

  Kind kind = Kind::Message;
  quint16 sequence = 0;  // an answer has the number of its command; unused in messages
  QByteArray payload;
};

// Throws InvalidCall if the payload is longer than 65,535 bytes.
QByteArray encodeFrame(Frame::Kind kind, quint16 sequence, QByteArrayView payload);

// Finds the complete frames in the bytes that arrive. If bytes were disturbed on the line, usually only the frames that
// contain them are lost.
class FrameReader {
 public:
  qsizetype readFrom(QIODevice& device);  // returns how many bytes were read
  void add(QByteArrayView bytes) { buffer_.append(bytes); }
  bool next(Frame& frame);                            // false until another frame is complete
  bool isEmpty() const { return buffer_.isEmpty(); }  // no frame has begun

 private:
  QByteArray buffer_;
  qsizetype wastedBytes_ = 0;  // bytes that were checked in vain, because they formed no frame
};

}  // namespace devices

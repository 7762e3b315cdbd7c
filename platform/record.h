#pragma once

#include <QByteArray>
#include <QString>

namespace platform {

// A record of a binary file, with fields at fixed offsets: texts padded with blanks, and little-endian numbers. Bytes
// that are not set stay as they were read.
class Record {
 public:
  Record() = default;
  explicit Record(qsizetype length, char fill = '\0') : bytes_(length, fill) {}
  explicit Record(QByteArray bytes) : bytes_(std::move(bytes)) {}

  const QByteArray& bytes() const { return bytes_; }
  qsizetype length() const { return bytes_.size(); }

  QString paddedText(qsizetype offset, qsizetype width) const;        // NUL bytes read as blanks
  QString text(qsizetype offset, qsizetype width) const;              // the same without the blanks at its end
  void setText(qsizetype offset, qsizetype width, QStringView text);  // cut or padded to the width
  qint16 word(qsizetype offset) const;
  void setWord(qsizetype offset, qint16 value);
  double real(qsizetype offset) const;  // 8 bytes
  void setReal(qsizetype offset, double value);

 private:
  QByteArray bytes_;
};

}  // namespace platform

#pragma once

#include <QByteArray>
#include <QString>

namespace platform {

// A stretch of bytes with packed fields at fixed places: texts filled with blanks, little-endian numbers. What nobody
// sets stays as it was read.
class Record {
 public:
  Record() = default;
  explicit Record(qsizetype length, char fill = '\0') : bytes_(length, fill) {}
  explicit Record(QByteArray bytes) : bytes_(std::move(bytes)) {}

  const QByteArray& bytes() const { return bytes_; }
  qsizetype length() const { return bytes_.size(); }

  QString text(qsizetype offset, qsizetype width) const;  // as it stands, blanks included; NUL bytes read as blanks
  bool isBlank(qsizetype offset, qsizetype width) const;  // for a text that would be only blanks
  void setText(qsizetype offset, qsizetype width, QStringView text);  // cut or filled with blanks
  qint16 word(qsizetype offset) const;
  void setWord(qsizetype offset, qint16 value);
  double real(qsizetype offset) const;  // 8 bytes
  void setReal(qsizetype offset, double value);

 private:
  QByteArray bytes_;
};

}  // namespace platform

#pragma once

#include <QByteArray>
#include <QString>
#include <array>

// Commands, answers and some of the register's files are chains of fields. Each field has one character in front, whose
// code is 32 plus the length of the text that follows. The texts are encoded in Windows-1252.
namespace common {

// The fields of an answer or of a ";"-separated record, numbered from 0 to 100. A missing field is empty.
class Fields {
 public:
  static constexpr int Count = 101;

  const QString& operator[](int field) const { return fields_.at(static_cast<std::size_t>(field)); }
  QString& operator[](int field) { return fields_.at(static_cast<std::size_t>(field)); }
  double leadingNumber(int index) const;  // the number that the field begins with, 0 if there is none
  int integer(int index) const;           // leadingNumber(), rounded; throws Overflow if it does not fit

 private:
  std::array<QString, Count> fields_;
};

void appendField(QByteArray& bytes, QStringView text);  // throws InvalidCall if the text is longer than 223 characters
QByteArray encodeField(QStringView text);               // the same, without anything in front of the field
QByteArray encodeField(qint64 number);

// Splits an answer into its fields. Each field begins with a character that encodes its length. Throws RunTimeError if
// the answer is empty, has more than 101 fields, or has a length character below 32. The last field may be shorter than
// its length character says.
Fields parseAnswer(QByteArrayView answer);

enum class FirstField { Number, Text };  // Number: "0012" becomes "12"
struct RecordSplit {
  Fields fields;
  int lastIndex = 0;         // index of the last field
  bool hasSeparator = true;  // false when the record holds no ";"
  bool hasBlankSecondField() const { return hasSeparator && fields[1].trimmed().isEmpty(); }
};
RecordSplit splitRecord(const QString& record, FirstField firstField);

// Builds a command field by field: Command("3220").add("0").add("").bytes() is "$3220!0 ".
class Command {
 public:
  explicit Command(QStringView number) : bytes_(encodeField(number)) {}
  explicit Command(const char* number) : Command(QString::fromLatin1(number)) {}
  Command& add(QStringView field) {
    appendField(bytes_, field);
    return *this;
  }
  Command& add(const char* field) { return add(QString::fromLatin1(field)); }
  Command& add(qint64 number) {
    bytes_ += encodeField(number);
    return *this;
  }
  Command& add(int number) { return add(static_cast<qint64>(number)); }
  const QByteArray& bytes() const { return bytes_; }
  operator const QByteArray&() const { return bytes_; }

 private:
  QByteArray bytes_;
};

}  // namespace common

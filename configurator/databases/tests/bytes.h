#pragma once

#include <gtest/gtest.h>

#include <QByteArrayList>
#include <QStringList>
#include <initializer_list>
#include <utility>

#include "common/fields.h"
#include "configurator/databases/engine/database.h"
#include "configurator/databases/engine/description.h"
#include "devices/calls.h"

// Commands about databases as the register gets them, and records as files have them.
namespace configurator::testing {

// A question that the register refuses is asked once more: in each download, and wherever it is about a format or a
// parameter. So the register must refuse it twice to leave it without an answer.
inline constexpr int questionAndRepetition = 2;

// In a command, each field has a character for its length in front.
inline QByteArray commandOf(const char* number, const QStringList& fields) {
  common::Command command(number);
  for (const QString& field : fields)
    command.add(field);
  return command;
}

// The number under which a register finds the database. It opens the database's commands too: 32 in "$3213!0 !2".
inline int number(const Database& database) {
  return database.protocol.number;
}

// The command that reads or sends a record, as a fault wants it: "$3213!0 !2" reads department 2. Some databases use
// calls of the database transfer instead.
inline QByteArray requestOf(const Database& database, Protocol::Operation operation, Address address) {
  const auto& [type, number] = address;
  const QString operationNumber = QString::number(database.protocol.operation(operation));
  if (database.protocol.transport == Protocol::Transport::DatabaseControl)
    return devices::encodeCall({"NDB", "Request", QString::number(database.protocol.number), operationNumber,
                                QString::number(type), QString::number(number)});
  return common::Command(operationNumber).add(0).add(type == 0 ? QString() : QString::number(type)).add(number);
}
inline QByteArray readingOf(const Database& database, Address address) {
  return requestOf(database, Protocol::Operation::Read, address);
}
inline QByteArray readingOf(const Database& database, int record) {
  return readingOf(database, Address{database.protocol.type, record});
}
// The whole commands that read a record and its state, which is what the register itself keeps with the record, such as
// the credit of a customer's account. Their last field is empty for PLUs, and "0" for the other databases.
inline QByteArray commandReadingRecord(const Database& database, Address address) {
  return readingOf(database, address) + "!1" + (&database == &internalPlu ? " " : "!0");
}
inline QByteArray commandReadingRecord(const Database& database, int record) {
  return commandReadingRecord(database, Address{database.protocol.type, record});
}
inline QByteArray commandReadingState(const Database& database, int record) {
  return readingOf(database, record) + "!4!0";
}

inline QByteArray sendingOf(const Database& database, Address address) {
  return requestOf(database, Protocol::Operation::Write, address);
}
inline QByteArray sendingOf(const Database& database, int record) {
  return sendingOf(database, Address{database.protocol.type, record});
}

// The whole command, with the texts of the record's fields.
inline QByteArray sendingOf(const Database& database, Address address, const QStringList& texts) {
  QByteArray command = sendingOf(database, address);
  for (const QString& text : texts)
    command += common::encodeField(text);
  return command;
}
inline QByteArray sendingOf(const Database& database, int record, const QStringList& texts) {
  return sendingOf(database, Address{database.protocol.type, record}, texts);
}

// Questions about the format of a database.
inline QByteArray questionWhetherThere(const Database& database) {
  return common::Command(QString::number(database.protocol.operation(Protocol::Operation::Probe)));
}
enum class FormatPart { Name = 1, Numbers, FirstTotals, SecondTotals, Counts, CountsBehindThreeTotals };
inline QByteArray questionFor(const Database& database, FormatPart part) {
  return common::Command(QString::number(database.protocol.operation(Protocol::Operation::Information)))
      .add(static_cast<int>(part));
}
// All that is asked before the first record is read: whether the register has the database, and its format.
inline QByteArrayList questionsBeforeFirstRecord(const Database& database) {
  QByteArrayList questions{questionWhetherThere(database)};
  for (const FormatPart part :
       {FormatPart::Name, FormatPart::Numbers, FormatPart::Counts, FormatPart::FirstTotals, FormatPart::SecondTotals})
    questions += questionFor(database, part);
  return questions;
}

// Texts one behind the other, each filled up with blanks to its width, as a file has them.
inline QByteArray withWidths(std::initializer_list<std::pair<QByteArray, int>> texts) {
  QByteArray bytes;
  for (const auto& [text, width] : texts)
    bytes += text.leftJustified(width);
  return bytes;
}

// A field of a record in a file. expectFields() fails the test unless the record consists of these fields, each filled
// up with blanks to its width.
struct StoredField {
  const char* name;
  QByteArray text;
  int width;
};
inline void expectFields(const QByteArray& record, std::initializer_list<StoredField> fields) {
  qsizetype offset = 0;
  for (const auto& [name, text, width] : fields) {
    EXPECT_EQ(record.mid(offset, width), text.leftJustified(width)) << name;
    offset += width;
  }
  EXPECT_EQ(record.size(), offset) << "the record's length";
}

}  // namespace configurator::testing

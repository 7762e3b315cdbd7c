#pragma once

#include <QStringList>

#include "configurator/databases/engine/probe.h"
#include "platform/record.h"

// Reads and sends single records, and converts them for the files. The texts of a record are in the order of the
// database's fields.
namespace configurator {

struct RecordAnswer {
  int code;  // 0: the register gave the record
  QStringList texts;
};
RecordAnswer readRecord(Session& session, const Database& database, Address address);
RecordAnswer readState(Session& session, const Database& database, Address address);
QStringList storedState(const Session& session, const Database& database, int index);  // from the open files

bool isNothing(const QStringList& texts);  // "", "0,00", "----"
double amountIn(QString text);             // 0 if the text does not begin with a number

// Sends the texts unchanged.
int writeRecord(Session& session, const Database& database, Address address, const QStringList& texts, Asker writer);
// Returns a text from a data file in the form that an upload sends. A blank clears the register's value, an empty text
// leaves it unchanged. So an empty text becomes a blank, unless the file lacks the field, or isCleared is true because
// the register's value is empty already or must stay.
QString textToSend(const Session& session, const Format& format, const Field& field, QString text, bool isCleared);
QString inItsLetters(const Session& session, const Field& field, Asker writer, const QString& text);

// Removes the padding: behind a text, and on both sides of a number.
QString withoutFilling(const Field& field, const QString& text);

// Whether the field's place in the file is too short for the text. A number may lose zeros at the end of its decimals.
bool isSpoiltByFile(const Field& field, const QString& text);

// Whether a download has shortened this text or number, and nobody has changed it in the file since.
bool isShortened(const Field& field, const QString& inFile, const QString& onRegister);

platform::Record fileRecord(std::span<const Field> fields, int length, Place::File file, const QStringList& texts);
QString storedText(const Field& field, const platform::Record& record);  // without padding

}  // namespace configurator

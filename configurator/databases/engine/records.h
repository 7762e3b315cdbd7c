#pragma once

#include <QStringList>

#include "configurator/databases/engine/probe.h"
#include "platform/record.h"

// Single records, as the register answers and takes them and as the files have them. The texts of a record stand in the
// order of the database's fields.
namespace configurator {

struct RecordAnswer {
  int code;  // 0: the register gave the record
  QStringList texts;
};
RecordAnswer readRecord(Session& session, const Database& database, Address address);
RecordAnswer readState(Session& session, const Database& database, Address address);
QStringList storedState(const Session& session, const Database& database, int index);  // in the open configuration

bool isNothing(const QStringList& texts);  // "", "0,00", "----"
double amountIn(QString text);             // with its decimals; 0 when it is none

// The texts go as they are.
int writeRecord(Session& session, const Database& database, Address address, const QStringList& texts, Asker writer);
// Of a record in a file. An empty text leaves the register's value as it is: what the file has emptied needs the blank
// that clears, unless the register is known to have nothing there.
QString textToSend(const Session& session, const Format& format, const Field& field, QString text, bool isCleared);
QString inItsLetters(const Session& session, const Field& field, Asker writer, const QString& text);

// Registers and files fill up their fields, and a number may stand at the right of its own.
QString withoutFilling(const Field& field, const QString& text);

// Whether its place in the file has no room for all of it. A number may lose the zeros that end its decimals.
bool isSpoiltByFile(const Field& field, const QString& text);

// Whether a download has shortened this text or number, and nobody has changed it in the file since.
bool isShortened(const Field& field, const QString& inFile, const QString& onRegister);

platform::Record fileRecord(std::span<const Field> fields, int length, Place::File file, const QStringList& texts);
QString storedText(const Field& field, const platform::Record& record);  // without the blanks that fill it

}  // namespace configurator

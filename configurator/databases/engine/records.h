#pragma once

#include <QStringList>

#include "configurator/databases/engine/probe.h"
#include "platform/record.h"

// Reads and sends single records of a database. Also converts texts between the form that the register uses and the
// form in the files. The texts of a record are in the order of the database's fields.
namespace configurator {

struct RecordAnswer {
  int code;  // 0: the register reported the record
  QStringList texts;
};
RecordAnswer readRecord(Session& session, const Database& database, Address address);
RecordAnswer readState(Session& session, const Database& database, Address address);
// Returns a record's balance, or other values that the register itself updates, as they are stored in the open
// configuration or on the pen drive.
QStringList readStateFromFile(const Session& session, const Database& database, int recordNumber);

bool isBlankOrZero(QStringView text);  // "", "0,00", "----"
bool isBlankOrZero(const QStringList& texts);
double amountIn(QString text);  // the number that the text begins with

// Sends the texts unchanged. Returns 0 or a result code.
ResultCode sendRecord(Session& session, const Database& database, Address address, const QStringList& texts,
                      RequestedBy requestedBy);
// Returns a text from a data file in the form that an upload sends. An empty text becomes a blank, which clears the
// register's value. If emptyMeansUnchanged is true, or the file lacks the field, the text stays empty, which leaves the
// register's value unchanged.
QString textToSend(const Session& session, const Format& format, const Field& field, QString text,
                   bool emptyMeansUnchanged);
QString toRegisterCase(const Session& session, const Field& field, RequestedBy requestedBy, const QString& text);

// Removes the padding: the blanks behind a text, or on both sides of a number.
QString withoutFieldPadding(const Field& field, const QString& text);

// Returns the text as the file stores it. If its end would be cut off, the blanks around the text are dropped: with
// room for six characters, " Coffee" becomes "Coffee".
QString encodedText(const Field& field, const QString& text);

// Whether the field's place in the file is too short for the text. Zeros at the end of decimals do not count: "1,500"
// fits into three characters, as "1,5".
bool isTooLongForFile(const Field& field, const QString& text);

// Whether the value in the file is the register's value, shortened by a download because the file has too little room
// for it. False, for example, if the user has changed the value in the file since the download.
bool isShortenedInFile(const Field& field, const QString& fileText, const QString& registerText);

platform::Record fileRecord(std::span<const Field> fields, int length, Location::File file, const QStringList& texts);
QString storedText(const Field& field, const platform::Record& record);  // without padding

}  // namespace configurator

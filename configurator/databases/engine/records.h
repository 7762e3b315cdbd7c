#pragma once

#include <QStringList>

#include "common/fields.h"
#include "configurator/databases/engine/description.h"
#include "platform/record.h"

// Single records, as the register answers and takes them and as the files have them. The texts of a record stand in the
// order of the database's fields.
namespace configurator {

common::Command command(const Database& database, Database::Operation operation);

struct RecordAnswer {
  int code;  // 0: the register gave the record
  QStringList texts;
};
RecordAnswer readRecord(Session& session, const Database& database, Address address);

enum class Writer { Transfer, Editor };
int writeRecord(Session& session, const Database& database, Address address, const QStringList& texts, Writer writer);

// The description as the register takes it: older ones print capitals only.
QString descriptionFor(const Session& session, const Database& database, Writer writer, const QString& text);

platform::Record fileRecord(const Database& database, Place::File file, const QStringList& texts);

}  // namespace configurator

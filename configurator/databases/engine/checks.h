#pragma once

#include "configurator/databases/engine/storedrecords.h"

namespace configurator {

// Whether the register has the database.
bool isOnRegister(Session& session, const Database& database);  // within a transfer, which silence ends

// 0 when the file's header fits a register of that format, else the number of the first item that does not; NotChecked
// when the check could not finish, which counts as not fitting.
int findMisfit(Session& session, const Database& database, const platform::Record& header, const Format& ecr);
platform::Record readHeader(const Session& session, const Database& database);  // of the open configuration's file

// Takes the sizes and limits that the work on files goes by from the header of the open configuration's file.
void takeLimits(Session& session, const Database& database);

// 0 when a file of this format fits a register of the other, else the number of the first item that does not.
int compareFormats(const Database& database, const Format& file, const Format& ecr);

// Whether a register takes a text of a file as it stands: a name, cents, a price. The record has the register's format.
bool hasRoom(const RecordView& onRegister, const Format& file, const Field& field, const QString& text);

// The first text of the open configuration's file for which a register of that format has no room.
struct Excess {
  Address address;
  const Field& field;
  QString text;
};
std::optional<Excess> findExcess(Session& session, const Database& database, const StoredRecords& stored,
                                 const Format& ecr);

}  // namespace configurator

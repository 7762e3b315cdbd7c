#pragma once

#include "configurator/databases/engine/storedrecords.h"

namespace configurator {

// For use during a transfer: throws Silence if the register does not answer.
bool isOnRegister(Session& session, const Database& database);

// Compares the sizes in a file's header with those that the register reports for the database. 0: the file fits.
// NotChecked: an error ended the check, and the user has been told. Otherwise the result of the first Comparison that
// the file does not pass.
int findMisfitOrShowError(Session& session, const Database& database, const platform::Record& header,
                          const Format& ecr);
platform::Record readHeader(const Session& session, const Database& database);  // of the open configuration's file

// Sets the limits of the session from the header of the open configuration's data file. Throws RunTimeError if the
// header is damaged, also for a database that sets no limits.
void setLimitsFromFile(Session& session, const Database& database);

// Compares the sizes of a database in a file with those on a register. 0: the file fits. Otherwise the result of the
// first Comparison that the file does not pass.
int firstMisfit(const Database& database, const Format& file, const Format& ecr);

// Whether the register can keep a text from a file unchanged. It cannot if the text is too long, has too many decimals,
// or is the third price on a register with two prices. `onRegister` has the sizes of the register's database, `file`
// those of the file.
bool fitsOnRegister(const RecordView& onRegister, const Format& file, const Field& field, const QString& text);

// A text in the open configuration's file that the register cannot keep unchanged. findUnstorableText() returns the
// first such text for a register whose database has the sizes and fields in `ecr`.
struct UnstorableText {
  Address address;
  const Field& field;
  QString text;
};
std::optional<UnstorableText> findUnstorableText(Session& session, const Database& database,
                                                 const StoredRecords& stored, const Format& ecr);

}  // namespace configurator

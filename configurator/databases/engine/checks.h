#pragma once

#include "configurator/databases/engine/storedrecords.h"

namespace configurator {

// Returns false if the register lacks the database or has not formatted it. Throws NoAnswerError if the register does
// not answer. During a transfer, a lost link ends the program.
bool isOnRegister(Session& session, const Database& database);

// Compares the sizes in the header of a data file with those of the register's database. 0: the file fits. NotChecked:
// an error ended the check, and the user has been told. Any other result comes from Comparison::result and tells which
// size does not fit.
ResultCode findMismatch(Session& session, const Database& database, const platform::Record& header,
                        const Format& registerFormat);
platform::Record readHeader(const Session& session, const Database& database);  // of the open configuration's data file

// Stores in session.limits the number of records to which other data can refer, see FormatTable::setLimits. The number
// comes from the header of the open configuration's data file. Throws RunTimeError if this header is damaged.
void setLimitsFromFile(Session& session, const Database& database);

// Compares the database's sizes in a data file with the sizes that the register has or is about to get. 0: the file
// fits. Any other result comes from Comparison::result and tells which size does not fit.
ResultCode compareFormats(const Database& database, const Format& configurationFormat, const Format& registerFormat);

// Whether the register can keep a text from a configuration in full. It cannot if the text is too long or has too many
// decimals, or if the text is a price that the register lacks, such as the third price on a register with two prices.
// registerContext has the format of the database on the register, configurationFormat the one in the file.
bool fitsOnRegister(const RecordContext& registerContext, const Format& configurationFormat, const Field& field,
                    const QString& text);

// A text in the open configuration's data file that the register cannot keep in full.
struct UnstorableText {
  Address address;
  const Field& field;
  QString text;
};
// Returns the first of the records' texts that the register cannot keep in full, see fitsOnRegister(). nullopt: there
// is no such text.
std::optional<UnstorableText> findUnstorableText(Session& session, const Database& database,
                                                 const StoredRecords& records, const Format& registerFormat);

// Returns the fields for which the open configuration has values although the register lacks them. An upload leaves
// these values out.
std::vector<const Field*> findUnsupportedFields(const Database& database, const StoredRecords& records,
                                                const Format& registerFormat);

}  // namespace configurator

#pragma once

#include <QStringList>
#include <span>

#include "configurator/core/mover.h"
#include "configurator/databases/engine/database.h"
#include "platform/record.h"

namespace configurator {

struct Field;
struct Format;

// What the transfer of a database does beside copying its records.
struct TransferOptions {
  // Transfer values such as the theme of the keyboard, which the data file has in its preamble, in front of the
  // records. Refused values are counted in `tally`.
  void (*readPreamble)(Session& session, platform::Record& preamble, Progress& progress, Tally& tally) = nullptr;
  void (*sendPreamble)(Session& session, const platform::Record& preamble, Progress& progress, Tally& tally) = nullptr;
  // Adapts a record before it is uploaded. Returns false if the register lacks something that the record needs, such as
  // the function of a key. The upload then sends an empty record, so that no record of a former configuration remains
  // on the register.
  bool (*adaptToRegister)(const Session& session, const Format& configurationFormat, QStringList& texts) = nullptr;
  Text unsupportedText{};  // begins the log's line about a record for which adaptToRegister() returned false
  // Whether the upload also empties the records that the register has beyond those of the file, because they may be
  // left over from another shop. Set this for databases that have no clearing command. Nothing is emptied if this
  // upload has cleared the database by giving it new sizes, or if the file has no records.
  bool emptiesSurplusRecords = false;
};

// Both functions transfer the whole database between the register and the open configuration's file. A record that the
// register refuses usually gets a line in the log, and does not end the transfer. A lost link ends the program.
Outcome downloadDatabase(Session& session, const Database& database, Progress& progress,
                         const TransferOptions& options = {});
Outcome uploadDatabase(Session& session, const Database& database, Progress& progress,
                       const TransferOptions& options = {});

// Adds a line to a download's log for each value of a record that does not fit into the file, because a later upload
// may send the value shortened. Returns whether there is such a value.
bool reportShortenedValues(const Session& session, std::span<const Field> fields, const QStringList& texts,
                           const QString& recordAddress, Progress& progress);

// Whether the database is empty on the register, judged by its first record. For use during a transfer: throws
// NoAnswerError if the register does not answer. A lost link ends the program.
bool looksEmptyOnRegister(Session& session, const Database& database);

// Whether the open configuration's data file has all records that its header counts, none of them cut off. If there is
// a side file, that is, a second file with further fields of the records, it is checked, too.
bool isFileComplete(Session& session, const Database& database);

}  // namespace configurator

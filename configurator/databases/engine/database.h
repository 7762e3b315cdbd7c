#pragma once

#include <QStringList>

#include "configurator/core/mover.h"
#include "platform/record.h"

namespace configurator {

// Everything that sets one register database apart, as constant tables; see description.h.
struct Database;
struct Format;
extern const Database departments;
extern const Database payments;
extern const Database vatRates;
extern const Database hourBands;
extern const Database merchandiseGroups;
extern const Database discounts;
extern const Database tickets;
extern const Database internalPlus;
extern const Database promotions;
extern const Database operators;
extern const Database customerAccounts;
extern const Database barCodePlus;  // found by their codes: barcodes/ reads, writes and moves them
extern const Database accessKeys;   // keys/ moves these two, and edits the first
extern const Database touchKeys;

// What a transfer has to do besides moving the records as they are.
struct Extras {
  // Between the register and what the file has before its records. Refusals go into the tally.
  void (*readFront)(Session& session, platform::Record& front, Progress& progress, Tally& tally) = nullptr;
  void (*sendFront)(Session& session, const platform::Record& front, Progress& progress, Tally& tally) = nullptr;
  // To the register. False: it does not know what the record holds, and gets an empty one, so that none of a former
  // configuration stays in its place.
  bool (*adapt)(const Session& session, const Format& file, QStringList& texts) = nullptr;
  Text lacking{};  // opens the line that names such a record
};

// The whole database between the register and the open configuration's file. Records that the register refuses are
// named in the log and do not end a transfer; a lost link ends the program.
Outcome TRANSFDAECR(Session& session, const Database& database, Progress& progress, const Extras& extras = {});
Outcome TRANSFDAFILE(Session& session, const Database& database, Progress& progress, const Extras& extras = {});

// Whether the register has the database.
bool isOnRegister(Session& session, const Database& database);  // within a transfer, which silence ends
bool holdsNothing(Session& session, const Database& database);  // the same; its first record speaks for all

// Whether the open configuration's file, and its side file, is as long as its header says.
bool isWhole(Session& session, const Database& database);

// 0 when the file's header fits the register, else the number of the first item that does not; NotChecked when the
// check could not finish, which counts as not fitting.
int VERIFICACONGRUENZADATIFORMATDESCR(Session& session, const Database& database, const platform::Record& header);
platform::Record readHeader(const Session& session, const Database& database);  // of the open configuration's file

// Takes the sizes and limits that the work on files goes by from the header of the open configuration's file.
void takeLimits(Session& session, const Database& database);

}  // namespace configurator

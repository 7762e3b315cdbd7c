#pragma once

#include <QString>
#include <vector>

#include "configurator/core/session.h"

// Some touch registers save their data on a pen drive, as exchange files in a folder of their own. The program copies
// these files to its work folder, works on the copy and then writes it back.
namespace configurator {

inline constexpr const char* penDriveTitle = "SET 345.";  // in place of a configuration's name
QString configurationTitle(const Session& session);

struct PenDrive {
  QString name;    // shown to the user
  QString folder;  // the register's folder on the drive
};
std::vector<PenDrive> findRegisterPenDrives(const Session& session);

// Returns the register's folder on the pen drive that the user has opened; empty if the drive is not found. A drive
// that was pulled out may come back under another letter. So if session.penDriveFolder is gone and exactly one drive
// has such a folder, that drive is taken for the open one.
QString findOpenPenDrive(const Session& session);

void prepareEmptyWorkFolder(Session& session);  // creates the folder if it does not exist

enum class Direction {
  ToWorkFolder,
  ToPenDrive,
  ToPenDriveForced,  // even if this replaces data that the program has not read
};
// Copies the exchange files, which hold the register's data, between the pen drive and the work folder. Returns 0, or
// the number of the error that stopped the copy. Nothing is deleted from the pen drive before all new files have been
// written there.
ResultCode copyExchangeFiles(Session& session, Direction direction);
// copyExchangeFiles() returns this instead of writing to the pen drive if the drive has data that the program does not
// know, for example because the register has written to it in the meantime. Direction::ToPenDriveForced writes all the
// same.
inline constexpr int otherDataError = -3;
// Replaces the files in the work folder with those of the pen drive. Returns 0, or the number of the error.
ResultCode copyFromPenDrive(Session& session, const QString& penDriveFolder);

// Returns the name of a folder, link or oversized file on the pen drive that is named like an exchange file.
// copyExchangeFiles() fails until the user has deleted it. Empty: there is none.
QString blockingEntryName(const Session& session);

// Reads the sizes of the databases from the exchange files in the work folder into session.limits.
void readPenDriveLimits(Session& session);

// Whether the register that wrote the files uses the program's language. Unknown: the files name no language, or
// contradict themselves, for example by naming Italian for a register that was sold abroad.
enum class LanguageMatch { Same, Other, Unknown };
LanguageMatch comparePenDriveLanguage(const Session& session);

}  // namespace configurator

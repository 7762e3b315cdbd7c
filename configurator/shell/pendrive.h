#pragma once

#include <QString>
#include <vector>

#include "configurator/core/session.h"

// The touch models leave their data as exchange files in a folder of their own on a pen drive. The program works on a
// copy of them in its work folder and writes that back.
namespace configurator {

inline constexpr const char* penDriveTitle = "SET 345.";  // in place of a configuration's name
QString configurationName(const Session& session);        // of the open one, for the title of a window

struct PenDrive {
  QString name;    // as the user knows it
  QString folder;  // the register's
};
std::vector<PenDrive> findPenDrives(const Session& session);  // those that hold the folder of the model

void emptyWorkFolder(Session& session);  // workFolder, which is made when there is none

enum class Direction {
  ToWorkFolder,
  ToPenDrive,
  ToAnyPenDrive,  // also over data that the program does not know
};
// Copies the exchange files that there are; 0, or the number of the error that stopped it. Nothing leaves the pen drive
// before all the new files lie there.
int copyExchangeFiles(Session& session, Direction direction);
// Instead, where ToPenDrive would replace what was not read from there: it is another drive, or the register has used
// it since. Nothing was written then.
inline constexpr int otherData = -3;
int readPenDrive(Session& session, const QString& folder);  // the same result; nothing of an earlier one is left

// What lies on the pen drive under the name of an exchange file and cannot be one, which stops the copies with an
// error; empty when there is nothing of that kind.
QString strangeFile(const Session& session);

// The sizes of the databases whose files lie in the work folder.
void readDatabaseSizes(Session& session);

// Of the register that wrote the files. A drive may not tell it, and of those sold abroad none can be worked on in
// Italian.
enum class Spoken { Ours, Another, Unknown };
Spoken spokenLanguage(const Session& session);

}  // namespace configurator

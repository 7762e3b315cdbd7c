#pragma once

#include <QString>

// The files in which a touch register hands over all that it holds.
namespace simulator {

struct Memory;

QString penDriveFolder(const Memory& memory, const QString& drive);  // the register's own, below the drive's root
void writePenDrive(Memory& memory, const QString& drive);            // in place of an earlier set

void setPenDriveLanguage(const QString& folder, int number);  // all else that is there stays as it is

}  // namespace simulator

#pragma once

#include <QString>

// The files in which a touch register saves its data on a pen drive.
namespace simulator {

struct Memory;

QString registerFolderOnDrive(const Memory& memory, const QString& drive);
void writePenDrive(Memory& memory, const QString& drive);  // replaces earlier files

void setPenDriveLanguage(const QString& folder, int languageNumber);  // changes nothing else in the files

}  // namespace simulator

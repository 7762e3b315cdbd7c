#pragma once

#include <QSize>
#include <QString>

namespace logo_loader {

// Failures of the program's own, which the user sees in place of a result of the library.
inline constexpr int libraryMissing = -1;
inline constexpr int sizeNotMade = -2;

// The size to convert to. A side that is wanted as 0 is the picture's own; the width is cut down to whole bytes.
QSize rasterSize(QSize picture, QSize wanted, bool keepRatio);

QString withEnding(const QString& path, const char* ending);  // in place of its last three characters

// Writes the .BIM file with its trailer; 0 when done.
int convertBitmap(const QString& bitmap, const QString& raster, QSize size, bool reverse);

}  // namespace logo_loader

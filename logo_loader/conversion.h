#pragma once

#include <QSize>
#include <QString>

namespace logo_loader {

// Results of convertBitmap() besides those of the library.
inline constexpr int libraryMissing = -1;
inline constexpr int sizeNotMade = -2;

// Returns the size for the conversion. A wanted side of 0 means the picture's own. The width is rounded down to whole
// bytes of 8 dots. If the ratio is kept, the height follows from the width.
QSize rasterSize(QSize picture, QSize wantedOrZero, bool keepRatio);

QString withNewExtension(const QString& path,
                         const char* threeLetters);  // replaces the last three characters of the path

// Writes the .BIM file with its trailer. Returns 0 on success.
int convertBitmap(const QString& bitmapPath, const QString& rasterPath, QSize size, bool invertColours);

}  // namespace logo_loader

#pragma once

#include <QSize>
#include <QString>

namespace logo_loader {

// Results of convertBitmap() besides those of the library.
inline constexpr int libraryMissing = -1;
inline constexpr int sizeNotMade = -2;

// Returns the size for the conversion. A wanted side of 0 means the picture's own. The width is rounded down to a
// multiple of 8 dots, but is at least 8. If the ratio is kept, the height follows from the width.
QSize rasterSize(QSize picture, QSize wantedOrZero, bool keepRatio);

// Replaces the last three characters of the path.
QString withNewExtension(const QString& path, const char* threeLetters);

// Converts the picture file `bitmapPath` to the .BIM file `rasterPath`. Returns 0 on success, otherwise a result of the
// library or one of the two results above.
int convertBitmap(const QString& bitmapPath, const QString& rasterPath, QSize size, bool invertColours);

}  // namespace logo_loader

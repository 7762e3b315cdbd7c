#pragma once

#include <QSize>
#include <QString>

namespace logo_loader {

// Results of convertBitmap() besides those of the library.
inline constexpr int libraryMissing = -1;
inline constexpr int invalidSize = -2;

// Returns the size to which the picture is converted. If the requested width or height is 0, the picture's width or
// height is used. The width is rounded down to a multiple of 8 dots, but is at least 8. If the ratio is kept, the
// height is calculated from the width.
QSize roundedRasterSize(QSize pictureSize, QSize requestedSize, bool keepRatio);

// The old and the new extension must have three letters.
QString withExtension(const QString& path, const char* newExtension);

// Converts the picture file `bmpPath` to the .BIM file `bimPath`. Returns 0 on success, otherwise libraryMissing,
// invalidSize or an error code of the bitmap library (bitmap/logos.h).
int convertBitmap(const QString& bmpPath, const QString& bimPath, QSize size, bool invertColours);

}  // namespace logo_loader

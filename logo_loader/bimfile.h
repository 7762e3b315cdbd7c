#pragma once

#include <QByteArray>
#include <QImage>
#include <QString>
#include <optional>

// A .BIM file has the raster that the conversion library made, and then a trailer: the width and the height of the
// picture as 32-bit numbers.
namespace logo_loader {

struct BimPicture {
  QSize size;
  QByteArray data;  // what is sent to a register: the raster and the first byte of the trailer
};

void appendTrailer(const QString& path, QSize size);
// Returns nullopt if the file is unreadable or far too large, or if its size does not match the trailer.
std::optional<BimPicture> readBimFile(const QString& path);
QImage imageOf(const BimPicture& picture);  // as it is printed

}  // namespace logo_loader

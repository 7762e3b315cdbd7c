#pragma once

#include <QByteArray>
#include <QSize>
#include <QString>
#include <optional>

// A .BIM file as this program keeps it: the library's raster, then its width and height as 32-bit numbers.
namespace logo_loader {

struct BimPicture {
  QSize size;
  QByteArray data;  // as registers take it: the raster and the first byte of the trailer
};

void appendTrailer(const QString& path, QSize size);
std::optional<BimPicture> readBimFile(const QString& path);  // none when it is unreadable or does not fit its trailer

}  // namespace logo_loader

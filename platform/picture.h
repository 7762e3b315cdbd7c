#pragma once

#include <QFileInfo>
#include <QImageReader>
#include <QScopeGuard>

#include "platform/files.h"

namespace platform {

// Reads a picture. Returns a null image if the file cannot be read as a picture, or if its header announces far too
// many pixels for a file of this size: Qt would allocate memory for all of them before it reads the first.
inline QImage readPicture(const QString& path, const QByteArray& format = {}) {
  QImageReader reader(pathOnDisk(path), format);
  const qint64 maxPixelsPerByte = reader.format().toLower() == "bmp" ? 8 : 256;
  const qint64 pixelCount = qint64{reader.size().width()} * reader.size().height();
  if (pixelCount > maxPixelsPerByte * QFileInfo(reader.fileName()).size())
    return {};
  // Qt's memory limit counts 32 bits for every pixel, and would refuse a finely scanned page in black and white. So the
  // limit is lifted for such a picture if it fits with one bit for a pixel.
  const int allocationLimit = QImageReader::allocationLimit();  // in megabytes
  const auto guard = qScopeGuard([allocationLimit] { QImageReader::setAllocationLimit(allocationLimit); });
  if (reader.imageFormat() == QImage::Format_Mono && pixelCount / 8 < qint64{allocationLimit} << 20)
    QImageReader::setAllocationLimit(0);
  return reader.read();
}

}  // namespace platform

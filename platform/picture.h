#pragma once

#include <QFileInfo>
#include <QImageReader>
#include <QScopeGuard>

#include "platform/files.h"

namespace platform {

// Null when the file is missing or no picture, and when its header tells of more pixels than it can hold: Qt would make
// room for them all before it reads one.
inline QImage readPicture(const QString& path, const QByteArray& format = {}) {
  QImageReader reader(locate(path), format);
  const qint64 pixelsInByte = reader.format().toLower() == "bmp" ? 8 : 256;
  const qint64 pixels = qint64{reader.size().width()} * reader.size().height();
  if (pixels > pixelsInByte * QFileInfo(reader.fileName()).size())
    return {};
  // Qt's limit takes every pixel for one of 32 bits, and would refuse a finely scanned page in black and white.
  const int limit = QImageReader::allocationLimit();  // in megabytes
  const auto restored = qScopeGuard([limit] { QImageReader::setAllocationLimit(limit); });
  if (reader.imageFormat() == QImage::Format_Mono && pixels / 8 < qint64{limit} << 20)
    QImageReader::setAllocationLimit(0);
  return reader.read();
}

}  // namespace platform

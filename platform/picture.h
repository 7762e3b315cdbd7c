#pragma once

#include <QFileInfo>
#include <QImageReader>

#include "platform/files.h"

namespace platform {

// Null when the file is missing or no picture, and when its header tells of more pixels than it can hold: Qt would make
// room for them all before it reads one.
inline QImage readPicture(const QString& path, const QByteArray& format = {}) {
  QImageReader reader(locate(path), format);
  const qint64 pixelsInByte = reader.format().toLower() == "bmp" ? 8 : 256;
  const QSize size = reader.size();
  if (qint64{size.width()} * size.height() > pixelsInByte * QFileInfo(reader.fileName()).size())
    return {};
  return reader.read();
}

}  // namespace platform

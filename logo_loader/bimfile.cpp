#include "logo_loader/bimfile.h"

#include <QFileInfo>
#include <QtEndian>

#include "platform/errors.h"
#include "platform/files.h"

namespace logo_loader {
namespace {

constexpr qsizetype trailerLength = 8;
constexpr qsizetype heightOffset = 4;

int bytesPerRow(QSize size) {
  return (size.width() + 7) / 8;
}

}  // namespace

void appendTrailer(const QString& path, QSize size) {
  QByteArray trailer(trailerLength, '\0');
  qToLittleEndian<qint32>(size.width(), trailer.data());
  qToLittleEndian<qint32>(size.height(), trailer.data() + heightOffset);
  platform::appendFile(path, trailer);
}

std::optional<BimPicture> readBimFile(const QString& path) {
  constexpr qint64 maxFileSize = 8 << 20;  // far more than the pictures of a register
  if (QFileInfo(platform::pathOnDisk(path)).size() > maxFileSize)
    return {};
  QByteArray content;
  try {
    content = platform::readFile(path);
  } catch (const platform::RunTimeError&) {
    return {};
  }
  const qsizetype rasterLength = content.size() - trailerLength;
  if (rasterLength < 1)
    return {};
  // The file holds the picture's width and height as 32-bit numbers. The printer takes only 16-bit numbers, so only the
  // lower 16 bits are read.
  const char* const trailer = content.constData() + rasterLength;
  const QSize size(qFromLittleEndian<qint16>(trailer), qFromLittleEndian<qint16>(trailer + heightOffset));
  if (size.isEmpty() || rasterLength != size.height() * bytesPerRow(size))
    return {};
  return BimPicture{size, content.first(rasterLength + 1)};
}

QImage imageOf(const BimPicture& picture) {
  QImage image(reinterpret_cast<const uchar*>(picture.data.constData()), picture.size.width(), picture.size.height(),
               bytesPerRow(picture.size), QImage::Format_Mono);
  image.setColorTable({qRgb(255, 255, 255), qRgb(0, 0, 0)});
  return image.copy();  // does not need the bytes of `picture` any more
}

}  // namespace logo_loader

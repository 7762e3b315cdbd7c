#include "logo_loader/bimfile.h"

#include <QFileInfo>
#include <QtEndian>

#include "platform/errors.h"
#include "platform/files.h"

namespace logo_loader {
namespace {

constexpr qsizetype trailerLength = 8;
constexpr qsizetype heightAt = 4;

}  // namespace

void appendTrailer(const QString& path, QSize size) {
  QByteArray trailer(trailerLength, '\0');
  qToLittleEndian<qint32>(size.width(), trailer.data());
  qToLittleEndian<qint32>(size.height(), trailer.data() + heightAt);
  platform::appendFile(path, trailer);
}

std::optional<BimPicture> readBimFile(const QString& path) {
  constexpr qint64 longest = 8 << 20;  // far more than the pictures of a register
  if (QFileInfo(platform::pathWithExistingSpelling(path)).size() > longest)
    return {};
  QByteArray file;
  try {
    file = platform::readFile(path);
  } catch (const platform::RunTimeError&) {
    return {};
  }
  const qsizetype rasterLength = file.size() - trailerLength;
  if (rasterLength < 1)
    return {};
  // The file holds the picture's width and height as 32-bit numbers. The printer takes only 16-bit numbers, so only the
  // lower 16 bits are read.
  const char* const trailer = file.constData() + rasterLength;
  const QSize size(qFromLittleEndian<qint16>(trailer), qFromLittleEndian<qint16>(trailer + heightAt));
  if (size.isEmpty() || rasterLength != size.height() * ((size.width() + 7) / 8))
    return {};
  return BimPicture{size, file.first(rasterLength + 1)};
}

}  // namespace logo_loader

#include "logo_loader/conversion.h"

#include <QFile>
#include <QLibrary>
#include <QScopeGuard>
#include <algorithm>
#include <limits>

#include "bitmap/logos.h"
#include "logo_loader/bimfile.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace logo_loader {
namespace {

#ifdef Q_OS_WIN
constexpr auto libraryName = "/logos.dll";
#else
constexpr auto libraryName = "/logos.so";
#endif

// The first call loads the library, which then stays loaded.
auto loadConversionFunction() {
  return reinterpret_cast<decltype(&bmp_2bim)>(QLibrary::resolve(platform::programFolder() + libraryName, "bmp_2bim"));
}

}  // namespace

QSize roundedRasterSize(QSize pictureSize, QSize requestedSize, bool keepRatio) {
  const int width = std::max((requestedSize.width() != 0 ? requestedSize.width() : pictureSize.width()) / 8 * 8, 8);
  qint64 height = requestedSize.height() != 0 ? requestedSize.height() : pictureSize.height();
  if (keepRatio && !pictureSize.isEmpty())
    height = qint64{width} * pictureSize.height() / pictureSize.width();
  return {width, static_cast<int>(std::min<qint64>(height, std::numeric_limits<int>::max()))};
}

QString withExtension(const QString& path, const char* newExtension) {
  return path.chopped(3) + newExtension;
}

int convertBitmap(const QString& bmpPath, const QString& bimPath, QSize size, bool invertColours) {
  const auto convert = loadConversionFunction();
  if (convert == nullptr)
    return libraryMissing;
  // The library would ignore an empty or too large size and leave the picture unscaled.
  if (size.isEmpty() || std::max(size.width(), size.height()) > BMP_2BIM_LONGEST_SIDE)
    return invalidSize;

  // The older file is replaced only when the new one is complete with its trailer.
  const QString tempPath = platform::pathOnDisk(bimPath) + ".part";
  const auto guard = qScopeGuard([&tempPath] { QFile::remove(tempPath); });
  const QByteArray source = QFile::encodeName(bmpPath);
  const QByteArray target = QFile::encodeName(tempPath);
  bmp_2bim_params parameters{};
  parameters.src_path = source.constData();
  parameters.src_path_len = static_cast<qint16>(source.size());
  parameters.out_path = target.constData();
  parameters.out_path_len = static_cast<qint16>(target.size());
  parameters.scale_mode = BMP_2BIM_TO_SIZE;
  parameters.width = size.width();
  parameters.height = size.height();
  parameters.reverse = invertColours;
  if (const auto result = static_cast<qint16>(convert(&parameters)); result != BMP_2BIM_DONE)
    return result;
  if (QSize(parameters.width, parameters.height) != size)
    return invalidSize;
  try {
    appendTrailer(tempPath, size);
    platform::moveFile(tempPath, bimPath);
  } catch (const platform::RunTimeError&) {
    return BMP_2BIM_NOT_WRITTEN;
  }
  return BMP_2BIM_DONE;
}

}  // namespace logo_loader

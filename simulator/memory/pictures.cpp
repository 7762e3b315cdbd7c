#include "simulator/memory/pictures.h"

#include <utility>

#include "platform/ansi.h"

namespace simulator {
namespace {

constexpr qsizetype maxBlockSize = 85;

}  // namespace

Result Pictures::execute(const QStringList& call, QStringList& results) {
  const QString& method = call.first();
  const auto numberAt = [&call](int index) { return call.value(index).toInt(); };
  if (method == u"BeginPicture")
    return beginPicture(numberAt(1), numberAt(2), numberAt(3) != 0);
  if (method == u"SendPictureBlock")
    return storeBlock(numberAt(1) != 0, platform::toAnsi(call.value(2)));
  if (method == u"PrintPicture")
    return printPicture(numberAt(1), numberAt(2), numberAt(3));
  if (method == u"PictureCount")
    results = {QString::number(storedPictures.size())};
  if (method == u"QueryStations")
    results = {stationsCode};
  return results.isEmpty() ? Missing : Done;
}

Result Pictures::storeQrText(const QString& text) {
  pendingPicture_.reset();
  if (text.isEmpty())
    return Refused;
  if (storedPictures.size() >= capacity)
    return MemoryFull;
  storedPictures.push_back({.text = text});
  return Done;
}

Result Pictures::beginPicture(int height, int width, bool deleteStored) {
  pendingPicture_.reset();
  if (deleteStored)
    storedPictures.clear();
  if (storedPictures.size() >= capacity)
    return MemoryFull;
  pendingPicture_ = Picture{.width = width, .height = height};
  return Done;
}

// Adds a block to the picture that is being received. The last block completes the picture, which is then stored.
// Programs send one byte too many at the end of a picture; this byte is dropped.
Result Pictures::storeBlock(bool isLast, const QByteArray& block) {
  std::optional<Picture> picture = std::exchange(pendingPicture_, std::nullopt);
  if (!picture || picture->width < 1 || picture->height < 1 || block.isEmpty() || block.size() > maxBlockSize)
    return Refused;
  picture->raster += block;
  const qsizetype rasterSize = picture->height * ((picture->width + qsizetype{7}) / 8);
  if (isLast ? picture->raster.size() != rasterSize + 1 : picture->raster.size() > rasterSize)
    return Refused;
  if (isLast) {
    picture->raster.chop(1);
    storedPictures.push_back(std::move(*picture));
  } else {
    pendingPicture_ = std::move(picture);
  }
  return Done;
}

Result Pictures::printPicture(int number, int position, int station) {
  const QString alignment = QStringList{"left", "centre", "right"}.value(position - 1);
  const QString stationName = QStringList{"receipt", "journal", "receipt and journal"}.value(station - 1);
  if (number < 1 || std::cmp_greater(number, storedPictures.size()))
    return Missing;
  if (alignment.isEmpty() || stationName.isEmpty() || (stationsCode == u"2" && stationName != u"receipt"))
    return Refused;
  printLog += QStringLiteral("picture %1, %2, %3").arg(number).arg(alignment, stationName);
  return Done;
}

}  // namespace simulator

#include "simulator/memory/pictures.h"

#include <utility>

#include "platform/ansi.h"

namespace simulator {
namespace {

constexpr qsizetype longestBlock = 85;

}  // namespace

Result Pictures::answer(const QStringList& call, QStringList& results) {
  const QString& member = call.first();
  const auto number = [&call](int index) { return call.value(index).toInt(); };
  if (member == u"BeginPicture")
    return begin(number(1), number(2), number(3) != 0);
  if (member == u"SendPictureBlock")
    return storeBlock(number(1) != 0, platform::toAnsi(call.value(2)));
  if (member == u"PrintPicture")
    return print(number(1), number(2), number(3));
  if (member == u"PictureCount")
    results = {QString::number(stored.size())};
  if (member == u"QueryStations")
    results = {stations};
  return results.isEmpty() ? Missing : Done;
}

Result Pictures::storeQrText(const QString& text) {
  arriving_.reset();
  if (text.isEmpty())
    return Refused;
  if (stored.size() >= capacity)
    return MemoryFull;
  stored.push_back({.text = text});
  return Done;
}

Result Pictures::begin(int height, int width, bool deleteStored) {
  arriving_.reset();
  if (deleteStored)
    stored.clear();
  if (stored.size() >= capacity)
    return MemoryFull;
  arriving_ = Picture{.width = width, .height = height};
  return Done;
}

// Adds a block to the picture that is being received. The last block completes the picture, which is then stored.
// Programs send one byte more than the picture has; that byte is dropped.
Result Pictures::storeBlock(bool last, const QByteArray& block) {
  std::optional<Picture> picture = std::exchange(arriving_, std::nullopt);
  if (!picture || picture->width < 1 || picture->height < 1 || block.isEmpty() || block.size() > longestBlock)
    return Refused;
  picture->raster += block;
  const qsizetype size = picture->height * ((picture->width + qsizetype{7}) / 8);
  if (last ? picture->raster.size() != size + 1 : picture->raster.size() > size)
    return Refused;
  if (last) {
    picture->raster.chop(1);
    stored.push_back(std::move(*picture));
  } else {
    arriving_ = std::move(picture);
  }
  return Done;
}

Result Pictures::print(int number, int position, int station) {
  const QString place = QStringList{"left", "centre", "right"}.value(position - 1);
  const QString paper = QStringList{"receipt", "journal", "receipt and journal"}.value(station - 1);
  if (number < 1 || std::cmp_greater(number, stored.size()))
    return Missing;
  if (place.isEmpty() || paper.isEmpty() || (stations == u"2" && paper != u"receipt"))
    return Refused;
  printed += QStringLiteral("picture %1, %2, %3").arg(number).arg(place, paper);
  return Done;
}

}  // namespace simulator

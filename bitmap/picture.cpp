#include "bitmap/picture.h"

#include <algorithm>
#include <functional>

namespace logos {
namespace {

constexpr std::uint8_t maskOf(int x) {
  return static_cast<std::uint8_t>(0x80 >> x % 8);
}

struct PixelRange {
  int first = 0;
  int end = 0;
  bool operator==(const PixelRange&) const = default;
};

// Returns which old pixels make up the new pixel `index` when a side of `oldSide` pixels is stretched or shrunk to
// `newSide` pixels. When 6 pixels become 3, the new pixel 1 is made of the old pixels 2 and 3.
PixelRange sourcePixelsOf(std::int64_t index, int oldSide, int newSide) {
  const auto first = static_cast<int>(index * oldSide / newSide);
  return {first, std::max(static_cast<int>((index + 1) * oldSide / newSide), first + 1)};
}

void stretchRow(const Bytes& source, int oldWidth, std::span<std::uint8_t> target, int newWidth) {
  for (int x = 0; x < newWidth; ++x) {
    const auto [first, end] = sourcePixelsOf(x, oldWidth, newWidth);
    for (int sourceX = first; sourceX < end; ++sourceX) {
      if ((source[sourceX / 8] & maskOf(sourceX)) != 0)
        target[x / 8] |= maskOf(x);
    }
  }
}

}  // namespace

Picture::Picture(int width, int height)
    : width_(width),
      height_(height),
      bytesPerRow_((static_cast<std::size_t>(width) + 7) / 8),
      bits_(bytesPerRow_ * height) {}

bool Picture::isBlack(int x, int y) const {
  return y < height_ && (row(y)[x / 8] & maskOf(x)) != 0;
}

void Picture::setRow(int y, std::span<const std::uint8_t> bits) {
  std::ranges::copy(bits.first(bytesPerRow_), row(y).begin());
  clearPadding(y);
}

void Picture::invert() {
  std::ranges::transform(bits_, bits_.begin(), std::bit_not<std::uint8_t>());
  for (int y = 0; y < height_; ++y)
    clearPadding(y);
}

Picture Picture::stretched(int width, int height) const {
  Picture result(width, height);
  PixelRange previousRows;
  for (int y = 0; y < height; ++y) {
    const PixelRange rows = sourcePixelsOf(y, height_, height);
    if (rows == previousRows) {
      result.setRow(y, result.row(y - 1));
      continue;
    }
    Bytes mergedRow(bytesPerRow_);
    for (int sourceY = rows.first; sourceY < rows.end; ++sourceY)
      std::ranges::transform(mergedRow, row(sourceY), mergedRow.begin(), std::bit_or<std::uint8_t>());
    stretchRow(mergedRow, width_, result.row(y), width);
    previousRows = rows;
  }
  return result;
}

std::span<const std::uint8_t> Picture::row(int y) const {
  return std::span(bits_).subspan(y * bytesPerRow_, bytesPerRow_);
}

std::span<std::uint8_t> Picture::row(int y) {
  return std::span(bits_).subspan(y * bytesPerRow_, bytesPerRow_);
}

void Picture::clearPadding(int y) {
  if (const int usedBits = width_ % 8; usedBits != 0)
    row(y).back() &= static_cast<std::uint8_t>(0xFF << (8 - usedBits));
}

}  // namespace logos

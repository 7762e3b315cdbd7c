#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace logos {

using Bytes = std::vector<std::uint8_t>;

// A black and white picture, kept as the raster that a printer takes: 1 is black, and the bits beyond the width are 0.
class Picture {
 public:
  Picture() = default;
  Picture(int width, int height);  // all white

  int width() const { return width_; }
  int height() const { return height_; }
  const Bytes& raster() const { return bits_; }
  bool isBlack(int x, int y) const;  // false below the last row

  void setRow(int y, std::span<const std::uint8_t> bits);  // ignores bits beyond the width
  void invert();

  // Returns the picture stretched or shrunk to the given size. Where several pixels are merged into one, the new pixel
  // is black if any of them was black, so that thin lines survive.
  Picture stretched(int width, int height) const;

 private:
  std::span<const std::uint8_t> row(int y) const;
  std::span<std::uint8_t> row(int y);
  void clearPadding(int y);

  int width_ = 0;
  int height_ = 0;
  std::size_t bytesPerRow_ = 0;
  Bytes bits_;
};

}  // namespace logos

#pragma once

#include <optional>

#include "bitmap/picture.h"

namespace logos {

struct BmpFile {
  std::optional<Picture> picture;  // nullopt if the file has more than one bit per pixel
  std::int32_t dotsPerInch = 0;    // along a row; 0: unknown
};

// Reads a bitmap file. The result has a picture only if the file has one bit per pixel. Throws std::system_error if the
// file cannot be read, is damaged or is no bitmap, or if a picture of one bit per pixel is compressed.
BmpFile readBmpFile(const char* path);

}  // namespace logos

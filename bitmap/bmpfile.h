#pragma once

#include <optional>

#include "bitmap/picture.h"

namespace logos {

struct BmpFile {
  std::optional<Picture> picture;  // nullopt if the file has more than one bit per pixel
  std::int32_t dotsPerInch = 0;    // along a row; 0: unknown
};

// Reads a bitmap file. If the file has more than one bit per pixel, the result has no picture. Throws std::system_error
// if the file cannot be read, is damaged or no bitmap, or is a two-colour bitmap with compressed pixels.
BmpFile readBmpFile(const char* path);

}  // namespace logos

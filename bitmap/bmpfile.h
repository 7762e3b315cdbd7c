#pragma once

#include <optional>

#include "bitmap/picture.h"

namespace logos {

struct BmpFile {
  std::optional<Picture> picture;  // nullopt if the file has more than one bit per pixel
  std::int32_t dotsPerInch = 0;    // along a row; 0: unknown
};

// Throws std::system_error for a file that cannot be read, is no bitmap, has no pixels or is cut short.
BmpFile readBmpFile(const char* path);

}  // namespace logos

#pragma once

#include "bitmap/bmpfile.h"
#include "bitmap/logos.h"

namespace logos {

// The steps of one call. All but the first two need a picture of one bit per pixel.
class Converter {
 public:
  bool load(const char* path);  // false after the error box
  bool isOneBit() const { return file_.picture.has_value(); }
  bool scale(const bmp_2bim_params& params);  // false for a mode that there is not
  const Picture& picture() const { return *file_.picture; }

  Bytes buildRaster(bool reverse) const;
  Bytes buildBanner(const bmp_2bim_params& params) const;

 private:
  void scaleByResolution(std::uint16_t source, std::uint16_t targetX, std::uint16_t targetY);
  void scaleToSize(std::int32_t width, std::int32_t height);

  BmpFile file_;
};

}  // namespace logos

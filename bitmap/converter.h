#pragma once

#include "bitmap/bmpfile.h"
#include "bitmap/logos.h"

namespace logos {

// The steps of one conversion. After load(), the other steps may be called only if hasOneBitPicture() returns true.
class Converter {
 public:
  bool load(const char* path);  // false: the user has seen the error
  bool hasOneBitPicture() const { return file_.picture.has_value(); }
  // Scales the picture as `params` says. Returns false only if the scale mode is unknown. If the new size is
  // impossible, shows an error, leaves the picture as it is and returns true.
  bool scale(const bmp_2bim_params& params);
  const Picture& picture() const { return *file_.picture; }

  Bytes buildRaster(bool invertColours) const;
  Bytes buildBanner(const bmp_2bim_params& params) const;

 private:
  void shrinkByDpiRatio(std::uint16_t sourceDpi, std::uint16_t targetDpiX, std::uint16_t targetDpiY);
  void scaleToSize(std::int32_t width, std::int32_t height);

  BmpFile file_;
};

}  // namespace logos

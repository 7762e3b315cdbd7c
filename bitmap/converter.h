#pragma once

#include "bitmap/bmpfile.h"
#include "bitmap/logos.h"

namespace logos {

// The steps of one conversion. All but load() and hasOneBitPicture() need a picture with one bit per pixel.
class Converter {
 public:
  bool load(const char* path);  // false: the user has seen the error
  bool hasOneBitPicture() const { return file_.picture.has_value(); }
  // Returns false if the scale mode is unknown. If the new size is impossible, shows an error and leaves the picture as
  // it is.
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

#include "bitmap/converter.h"

#include "bitmap/errorbox.h"

namespace logos {
namespace {

constexpr int bandHeight = 24;
constexpr std::uint8_t escape = 0x1B;

// Returns the side of a picture divided by the ratio of the higher resolution to the lower one, so the side never
// grows. The order of the divisions must stay, because it decides how the result is rounded, and callers rely on the
// sizes.
std::int32_t shrunkSide(double side, double sourceDpi, double targetDpi) {
  const double ratio = (side / sourceDpi) / (side / targetDpi);
  return static_cast<std::int32_t>(ratio <= 1 ? side * ratio : side / ratio);
}

void appendBlock(Bytes& stream, const std::uint8_t* block, std::uint16_t length) {
  if (block != nullptr && length > 0 && block[0] != 0)
    stream.insert(stream.end(), block, block + length);
}

void appendBandColumn(Bytes& stream, const Picture& picture, int x, int bandTop) {
  for (int y = bandTop; y < bandTop + bandHeight; y += 8) {
    std::uint8_t whitePixels = 0;
    for (int bit = 0; bit < 8; ++bit) {
      if (!picture.isBlack(x, y + bit))
        whitePixels |= static_cast<std::uint8_t>(1 << bit);
    }
    stream.insert(stream.end(), whitePixels == escape ? 2 : 1, whitePixels);
  }
}

}  // namespace

bool Converter::load(const char* path) {
  try {
    file_ = readBmpFile(path);
  } catch (const std::system_error& error) {
    showError("LoadImage", static_cast<std::errc>(error.code().default_error_condition().value()));
    return false;
  }
  return true;
}

bool Converter::scale(const bmp_2bim_params& params) {
  if (params.scale_mode == BMP_2BIM_BY_RESOLUTION)
    shrinkByDpiRatio(params.src_dpi, params.dst_dpi_x, params.dst_dpi_y);
  else if (params.scale_mode == BMP_2BIM_TO_SIZE)
    scaleToSize(params.width, params.height);
  else
    return params.scale_mode == BMP_2BIM_UNSCALED;
  return true;
}

void Converter::shrinkByDpiRatio(std::uint16_t sourceDpi, std::uint16_t targetDpiX, std::uint16_t targetDpiY) {
  if (sourceDpi == 0)
    sourceDpi = static_cast<std::uint16_t>(file_.dotsPerInch);
  if (sourceDpi != 0 && targetDpiX != 0 && targetDpiY != 0)
    scaleToSize(shrunkSide(picture().width(), sourceDpi, targetDpiX),
                shrunkSide(picture().height(), sourceDpi, targetDpiY));
}

void Converter::scaleToSize(std::int32_t width, std::int32_t height) {
  const auto isValid = [](std::int32_t side) { return side >= 1 && side <= BMP_2BIM_LONGEST_SIDE; };
  if (isValid(width) && isValid(height))
    file_.picture = picture().stretched(width, height);
  else
    showError("CreateCompatibleBitmap", std::errc::invalid_argument);
}

Bytes Converter::buildRaster(bool invertColours) const {
  if (!invertColours)
    return picture().raster();
  Picture inverted = picture();
  inverted.invert();
  return inverted.raster();
}

Bytes Converter::buildBanner(const bmp_2bim_params& params) const {
  Bytes stream;
  appendBlock(stream, params.start_block, params.start_len);
  for (int bandTop = 0; bandTop < picture().height(); bandTop += bandHeight) {
    if (bandTop > 0) {
      appendBlock(stream, params.band1_block, params.band1_len);
      appendBlock(stream, params.band2_block, params.band2_len);
    }
    for (int x = 0; x < picture().width(); ++x)
      appendBandColumn(stream, picture(), x, bandTop);
  }
  appendBlock(stream, params.end_block, params.end_len);
  return stream;
}

}  // namespace logos

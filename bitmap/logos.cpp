#include "bitmap/logos.h"

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <string>
#include <thread>

#include "bitmap/converter.h"
#include "bitmap/errorbox.h"
#include "bitmap/filename.h"

namespace logos {
namespace {

static_assert(sizeof(bmp_2bim_params) == (sizeof(void*) == 4 ? 68 : 112), "callers have their own copy of the record");

constexpr std::int32_t bannerFailed = 1;

struct Failure {
  const char* step;
  std::errc reason;
};

std::optional<Failure> writeDirectly(const std::string& path, const Bytes& content) {
  std::FILE* const file = std::fopen(path.c_str(), "wb");
  if (file == nullptr)
    return Failure{"CreateFile", std::errc{errno}};
  const bool isWritten = std::fwrite(content.data(), 1, content.size(), file) == content.size();
  if (std::fclose(file) != 0 || !isWritten)
    return Failure{"WriteFile", std::errc{errno}};
  return {};
}

// Renames the file. If that fails, tries again for about a second, because Windows does not replace an open file, and
// virus scanners open every new file for a moment.
std::error_code renameWithRetries(const std::filesystem::path& from, const std::filesystem::path& to) {
  constexpr std::chrono::milliseconds interval{50};
  std::error_code error;
  for (int triesLeft = 20; std::filesystem::rename(from, to, error), error && triesLeft > 0; --triesLeft)
    std::this_thread::sleep_for(interval);
  return error;
}

// Writes a new file and then replaces the older file with it, so that the older file survives if the disk is full.
std::optional<Failure> writeFile(const char* path, const Bytes& content) {
  const std::string target = path != nullptr ? path : "";
  const std::filesystem::path targetPath = toFilePath(target.c_str());
  std::error_code error;
  if (std::filesystem::exists(targetPath, error) && !std::filesystem::is_regular_file(targetPath, error))
    return writeDirectly(target, content);  // such as a device
  const std::string tempPath = target + ".new";
  std::optional<Failure> failure = writeDirectly(tempPath, content);
  if (!failure) {
    error = renameWithRetries(toFilePath(tempPath.c_str()), targetPath);
    if (error)
      failure = {"CreateFile", static_cast<std::errc>(error.default_error_condition().value())};
  }
  if (failure)
    std::filesystem::remove(toFilePath(tempPath.c_str()), error);
  return failure;
}

std::int32_t convertBitmapToRaster(bmp_2bim_params& params) {
  Converter converter;
  if (!converter.load(params.src_path))
    return BMP_2BIM_NOT_LOADED;
  if (!converter.hasOneBitPicture())
    return BMP_2BIM_NOT_TWO_COLOURS;
  if (!converter.scale(params))
    return BMP_2BIM_BAD_SCALE_MODE;
  const Bytes raster = converter.buildRaster(params.reverse != 0);
  params.width = converter.picture().width();
  params.height = converter.picture().height();
  return writeFile(params.out_path, raster) ? BMP_2BIM_NOT_WRITTEN : BMP_2BIM_DONE;
}

std::int32_t convertBitmapToBanner(const bmp_2bim_params& params) {
  Converter converter;
  if (!converter.load(params.src_path))
    return bannerFailed;
  if (!converter.hasOneBitPicture()) {
    showError("GetObject", std::errc::not_supported);
    return bannerFailed;
  }
  converter.scale(params);  // an unknown mode means unscaled here
  const std::optional<Failure> failure = writeFile(params.out_path, converter.buildBanner(params));
  if (failure)
    showError(failure->step, failure->reason);
  return failure ? bannerFailed : 0;
}

}  // namespace
}  // namespace logos

// No exception may leave these functions, because their callers may be written in another programming language. Only a
// lack of memory can still throw here, so the handlers below report a lack of memory.

int32_t LOGOS_CALL bmp_2bim(bmp_2bim_params* params) try {
  return params != nullptr ? logos::convertBitmapToRaster(*params) : BMP_2BIM_NOT_LOADED;
} catch (...) {
  logos::showError("VirtualAlloc", std::errc::not_enough_memory);
  return BMP_2BIM_NO_MEMORY;
}

int32_t LOGOS_CALL bmp_2bim_banner24(bmp_2bim_params* params) try {
  return params != nullptr ? logos::convertBitmapToBanner(*params) : logos::bannerFailed;
} catch (...) {
  logos::showError("VirtualAlloc", std::errc::not_enough_memory);
  return logos::bannerFailed;
}

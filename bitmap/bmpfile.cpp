#include "bitmap/bmpfile.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <limits>
#include <system_error>

#include "bitmap/filename.h"

namespace logos {
namespace {

constexpr std::uint32_t fileHeaderSize = 14;
constexpr std::uint32_t coreHeaderSize = 12;  // the oldest kind of header: sides of 16 bits, colours of three bytes
constexpr std::uintmax_t maxHeaderSize = fileHeaderSize + 124;
constexpr std::uint32_t uncompressed = 0;
constexpr std::uint32_t bitFields = 3;  // also uncompressed

struct BmpHeader {
  std::uint32_t pixelOffset = 0;
  std::uint32_t size = 0;  // of the header that follows the file header
  std::int64_t width = 0;
  std::int64_t height = 0;  // negative: the top row comes first
  std::uint32_t planes = 0;
  std::uint32_t depth = 0;
  std::uint32_t compression = uncompressed;
  std::uint32_t compressedSize = 0;
  std::uint32_t colourCount = 0;  // 0: as many as the depth allows
  std::int32_t dotsPerInch = 0;

  std::uint64_t rowCount() const { return std::abs(height); }
  std::uint64_t bytesPerRow() const { return (width * depth + 31) / 32 * 4; }
};

void require(bool condition) {
  if (!condition)
    throw std::system_error(std::make_error_code(std::errc::invalid_argument));
}

Bytes readBytes(const char* path, std::uintmax_t length) {
  Bytes bytes(static_cast<std::size_t>(length));
  std::ifstream file(path, std::ios::binary);
  if (!file.read(reinterpret_cast<char*>(bytes.data()), std::ssize(bytes)))
    throw std::system_error(std::make_error_code(file.is_open() ? std::errc::io_error : std::errc::permission_denied));
  return bytes;
}

std::uint32_t numberAt(const Bytes& bytes, std::size_t offset, std::size_t length) {
  require(offset + length <= bytes.size());
  std::uint32_t number = 0;
  while (length-- > 0)
    number = number << 8 | bytes[offset + length];
  return number;
}

BmpHeader readHeader(const Bytes& bytes) {
  require(bytes.size() > fileHeaderSize && bytes[0] == 'B' && bytes[1] == 'M');
  BmpHeader header{.pixelOffset = numberAt(bytes, 10, 4), .size = numberAt(bytes, 14, 4)};
  const std::uint32_t size = header.size;
  require(size == coreHeaderSize || (size >= 16 && size <= 64) || size == 108 || size == 124);
  // A short header lacks the later fields, which then count as 0.
  const auto field = [&](std::size_t offset, std::size_t length) {
    return offset + length <= fileHeaderSize + size ? numberAt(bytes, offset, length) : 0;
  };
  if (size == coreHeaderSize) {
    header.width = field(18, 2);
    header.height = field(20, 2);
    header.planes = field(22, 2);
    header.depth = field(24, 2);
    return header;
  }
  header.width = static_cast<std::int32_t>(field(18, 4));
  header.height = static_cast<std::int32_t>(field(22, 4));
  header.planes = field(26, 2);
  header.depth = field(28, 2);
  header.compression = field(30, 4);
  header.compressedSize = field(34, 4);
  header.colourCount = field(46, 4);
  constexpr std::int32_t inchesInHundredMetres = 3937;
  if (size <= 64)
    header.dotsPerInch = static_cast<std::int32_t>(field(38, 4) * 100) / inchesInHundredMetres;
  return header;
}

void validateHeader(const BmpHeader& header, std::uintmax_t fileSize) {
  constexpr std::array depths{1u, 2u, 4u, 8u, 16u, 24u, 32u};
  require(header.planes == 1 && std::ranges::count(depths, header.depth) == 1);
  require(header.width > 0 && header.rowCount() > 0 && header.rowCount() <= std::numeric_limits<std::int32_t>::max());
  require(header.pixelOffset >= fileHeaderSize + header.size && header.pixelOffset < fileSize);
  const std::uintmax_t dataSize = fileSize - header.pixelOffset;
  if (header.compression == uncompressed || header.compression == bitFields)
    require(header.rowCount() <= dataSize / header.bytesPerRow());
  else
    require(header.compressedSize <= dataSize);
}

bool isFirstColourDarker(const BmpHeader& header, const Bytes& bytes) {
  const auto brightness = [&](std::size_t index) {
    const std::size_t offset = fileHeaderSize + header.size + index * (header.size == coreHeaderSize ? 3 : 4);
    require(offset + 3 <= header.pixelOffset);
    return bytes[offset] + bytes[offset + 1] + bytes[offset + 2];
  };
  constexpr int midGrey = 3 * 127;
  return brightness(0) <= (header.colourCount == 1 ? midGrey : brightness(1));
}

Picture readPicture(const BmpHeader& header, const Bytes& bytes) {
  require(header.compression == uncompressed);
  Picture picture(static_cast<int>(header.width), static_cast<int>(header.rowCount()));
  for (int y = 0; y < picture.height(); ++y) {
    const int fileRow = header.height < 0 ? y : picture.height() - 1 - y;
    picture.setRow(
        y, std::span(bytes).subspan(header.pixelOffset + fileRow * static_cast<std::size_t>(header.bytesPerRow())));
  }
  if (isFirstColourDarker(header, bytes))
    picture.invert();
  return picture;
}

}  // namespace

BmpFile readBmpFile(const char* path) {
  require(path != nullptr);
  const std::uintmax_t size = std::filesystem::file_size(toFilePath(path));
  // At first only the headers are read, because a file that is no bitmap may be larger than the memory.
  const BmpHeader header = readHeader(readBytes(path, std::min(size, maxHeaderSize)));
  validateHeader(header, size);
  if (header.depth != 1)
    return {};
  const Bytes bytes = readBytes(path, size);
  return {readPicture(header, bytes), header.dotsPerInch};
}

}  // namespace logos

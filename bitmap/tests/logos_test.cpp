#include "bitmap/logos.h"

#include <QBuffer>
#include <QDir>
#include <QImage>
#include <QProcess>
#include <cstddef>

#ifdef Q_OS_WIN
#include <windows.h>

#include <iostream>
#endif

#include "bitmap/tests/bitmaps.h"
#include "platform/testing/adversity.h"
#include "platform/testing/filesizelimit.h"
#include "platform/testing/testing.h"

namespace {

using namespace logos::testing;

constexpr int bannerFailed = 1;
constexpr std::uint16_t unknownScaleMode = 5;

QByteArray patched(QByteArray file, qsizetype offset, const char* hex) {
  const QByteArray bytes = QByteArray::fromHex(hex);
  return file.replace(offset, bytes.size(), bytes);
}

// 16 by 4 white pixels, but for a black one, the second of the first row.
QByteArray savedWithOneDot(QImage::Format format) {
  QImage image(16, 4, QImage::Format_RGB32);
  image.fill(Qt::white);
  image.setPixel(1, 0, qRgb(0, 0, 0));
  QBuffer buffer;
  image.convertToFormat(format).save(&buffer, "BMP");
  return buffer.data();
}

const std::uint8_t* block(const QByteArray& bytes) {
  return reinterpret_cast<const std::uint8_t*>(bytes.constData());
}

#ifdef Q_OS_WIN
// Reads each error box out, so that it says what the library writes elsewhere, and closes it.
LRESULT CALLBACK answerBox(int event, WPARAM window, LPARAM details) {
  if (event == HCBT_ACTIVATE) {
    const auto box = reinterpret_cast<HWND>(window);
    std::array<char, 64> caption{};
    GetWindowTextA(box, caption.data(), int{caption.size()});
    std::cerr << caption.data() << std::endl;
    EndDialog(box, IDOK);
  }
  return CallNextHookEx(nullptr, event, window, details);
}
const HHOOK boxes = SetWindowsHookExA(WH_CBT, answerBox, nullptr, GetCurrentThreadId());
#endif

class Logos : public testing::Test {
 protected:
  using Export = decltype(&bmp_2bim);

  int call(Export function) {
    params.src_path = source.constData();
    params.out_path = target.constData();
    testing::internal::CaptureStderr();
    const int result = function(&params);
    shownError = QString::fromStdString(testing::internal::GetCapturedStderr());
    return result;
  }
  int call(Export function, const QByteArray& file) {
    folder.write("in.bmp", file);
    return call(function);
  }
  std::string converted(Export function, const Bitmap& bitmap) {
    EXPECT_EQ(call(function, bitmap.bytes()), 0);
    return output();
  }
  std::string output() const { return folder.read("out.bim").toHex(' ').toStdString(); }
  void scaleTo(int width, int height) {
    params.scale_mode = BMP_2BIM_TO_SIZE;
    params.width = width;
    params.height = height;
  }
  QSize size() const { return {params.width, params.height}; }

  platform::testing::SuiteFolder folder;
  QByteArray source = QFile::encodeName(folder.suite() + "/in.bmp");
  QByteArray target = QFile::encodeName(folder.suite() + "/out.bim");
  bmp_2bim_params params{};
  QString shownError;  // by the last call
};

// Programs in other languages write into the record by the places of its fields, which depend on the size of a pointer.
TEST(Record, HasTheLayoutThatCallersRelyOn) {
  using Parameters = bmp_2bim_params;
  const struct {
    const char* field;
    std::size_t offset, on64Bits, on32Bits;
  } fields[] = {
      {"src_path", offsetof(Parameters, src_path), 0, 0},
      {"src_path_len", offsetof(Parameters, src_path_len), 8, 4},
      {"out_path", offsetof(Parameters, out_path), 16, 8},
      {"out_path_len", offsetof(Parameters, out_path_len), 24, 12},
      {"start_block", offsetof(Parameters, start_block), 32, 16},
      {"start_len", offsetof(Parameters, start_len), 40, 20},
      {"end_block", offsetof(Parameters, end_block), 48, 24},
      {"end_len", offsetof(Parameters, end_len), 56, 28},
      {"band2_block", offsetof(Parameters, band2_block), 64, 32},
      {"band2_len", offsetof(Parameters, band2_len), 72, 36},
      {"band1_block", offsetof(Parameters, band1_block), 80, 40},
      {"band1_len", offsetof(Parameters, band1_len), 88, 44},
      {"scale_mode", offsetof(Parameters, scale_mode), 90, 46},
      {"src_dpi", offsetof(Parameters, src_dpi), 92, 48},
      {"dst_dpi_x", offsetof(Parameters, dst_dpi_x), 94, 50},
      {"dst_dpi_y", offsetof(Parameters, dst_dpi_y), 96, 52},
      {"width", offsetof(Parameters, width), 100, 56},
      {"height", offsetof(Parameters, height), 104, 60},
      {"reverse", offsetof(Parameters, reverse), 108, 64},
  };
  for (const auto& [field, offset, on64Bits, on32Bits] : fields)
    EXPECT_EQ(offset, sizeof(void*) == 8 ? on64Bits : on32Bits) << field;
}

// The picture is 16 pixels wide and 4 high. All are white but the second of the first row.
TEST_F(Logos, ServesAProgramWrittenInC) {
  folder.write("in.bmp", savedWithOneDot(QImage::Format_Mono));
  QProcess programInC;
  programInC.start(LOGOS_CALLER, {QFile::decodeName(source), QFile::decodeName(target)});
  ASSERT_TRUE(programInC.waitForFinished());
  EXPECT_EQ(programInC.exitCode(), BMP_2BIM_DONE);
  EXPECT_EQ(programInC.readAllStandardOutput(), "16 x 4");
  EXPECT_EQ(output(), "40 00 00 00 00 00 00 00");  // two bytes a row; the dot is the second bit
}

// Bitmap files differ in their headers, in the order of their rows, and in which of the two colours comes first. None
// of that may change the raster. It has a bit for each pixel to print: the black ones, or the white ones if the caller
// asks for the reverse.
TEST_F(Logos, GivesTheSameRasterForEveryKindOfFile) {
  const std::string blackPixels = "80 40 60 00", whitePixels = "7f 80 9f c0";  // each row filled up with 0
  for (const int headerSize : {12, 40, 108, 124}) {
    for (const bool topDown : {false, headerSize != 12}) {
      for (const bool darkFirst : {true, false}) {
        SCOPED_TRACE(testing::Message() << "header of " << headerSize << " bytes, " << (topDown ? "top" : "bottom")
                                        << " row first, " << (darkFirst ? "dark" : "light") << " colour first");
        const Bitmap bitmap{{"#........#", ".##......."}, headerSize, topDown, darkFirst};
        params.reverse = 0;
        EXPECT_EQ(converted(bmp_2bim, bitmap), blackPixels);
        EXPECT_EQ(size(), QSize(10, 2));
        params.reverse = -1;
        EXPECT_EQ(converted(bmp_2bim, bitmap), whitePixels);
      }
    }
  }
}

// Where several pixels become one, it is black as soon as one of them is.
TEST_F(Logos, StretchesSoThatBlackWins) {
  const struct {
    QStringList rows;
    QSize size;
    const char* raster;
  } cases[] = {
      {{"...#....", "........", "........", ".......#"}, {4, 2}, "40 10"},  // .#.. and ...#
      {{".#..."}, {3, 1}, "40"},                                            // .#. of the pixels 0, 1 and 2, 3 and 4
      {{"..#.."}, {3, 1}, "40"},                                            // .#.
      {{"...#."}, {3, 1}, "20"},                                            // ..#
      {{"#.#", ".#."}, {8, 3}, "e3 e3 1c"},                                 // ###...## twice, then ...###..
      {{"#", ".", "."}, {9, 2}, "ff 80 00 00"},                             // ######### and .........
  };
  for (const auto& [rows, wanted, raster] : cases) {
    scaleTo(wanted.width(), wanted.height());
    SCOPED_TRACE(rows.join(u'/').toStdString());
    EXPECT_EQ(converted(bmp_2bim, {rows}), raster);
    EXPECT_EQ(size(), wanted);
  }
}

// A side must have at least one pixel, and no more than a raster's longest side. If the caller asks for anything else,
// the picture is converted in its own size, and the user gets an error that names the failed step.
TEST_F(Logos, StaysUnscaledWhereASideCannotBeMade) {
  const Bitmap twoPixels{{"#."}};
  const std::string theirBits = "80";
  constexpr int tooLong = BMP_2BIM_LONGEST_SIDE + 1;
  for (const QSize wanted : {QSize(0, 5), QSize(8, -1), QSize(tooLong, 1), QSize(8, tooLong)}) {
    SCOPED_TRACE(std::to_string(wanted.width()) + " x " + std::to_string(wanted.height()));
    scaleTo(wanted.width(), wanted.height());
    EXPECT_EQ(converted(bmp_2bim, twoPixels), theirBits);
    EXPECT_EQ(size(), QSize(2, 1));
    EXPECT_TRUE(shownError.startsWith("Error : CreateCompatibleBitmap\n"));
  }
}

TEST_F(Logos, StretchesToTheLongestSide) {
  const Bitmap twoPixels{{"#."}};
  const QSize longest(BMP_2BIM_LONGEST_SIDE, 1);
  scaleTo(longest.width(), longest.height());
  converted(bmp_2bim, twoPixels);
  EXPECT_EQ(size(), longest);
}

// Each side shrinks by the ratio of the two resolutions, whichever is the finer.
TEST_F(Logos, ScalesByResolutionButNeverEnlarges) {
  constexpr qint32 dpi72 = 2835, dpi300 = 11811;  // as a file tells them, in dots a metre
  const struct {
    const char* what;
    int headerSize;
    qint32 perMetre;
    std::uint16_t from, toX, toY;
    QSize size;
  } cases[] = {
      {"the caller's resolution goes before the file's", 40, dpi300, 200, 100, 50, {200, 10}},
      {"a finer target shrinks too", 40, 0, 100, 200, 100, {200, 40}},
      {"the file's horizontal resolution holds for both sides", 40, dpi300, 0, 150, 75, {200, 10}},
      {"nobody tells the file's resolution", 40, 0, 0, 100, 100, {400, 40}},
      {"a target is missing", 40, dpi300, 200, 0, 100, {400, 40}},
      {"a longer header's resolution is not read", 124, dpi300, 0, 150, 150, {400, 40}},
      {"a short header has no resolution", 12, 0, 0, 100, 100, {400, 40}},
  };
  for (const auto& [what, headerSize, perMetre, from, toX, toY, wanted] : cases) {
    Bitmap bitmap = Bitmap::filled(400, 40, u'#');
    bitmap.headerSize = headerSize;
    bitmap.perMetreX = perMetre;
    bitmap.perMetreY = dpi72;
    params.scale_mode = BMP_2BIM_BY_RESOLUTION;
    params.src_dpi = from;
    params.dst_dpi_x = toX;
    params.dst_dpi_y = toY;
    converted(bmp_2bim, bitmap);
    EXPECT_EQ(size(), wanted) << what;
    EXPECT_EQ(shownError, "") << what;
  }
}

// Each picture has another fault. bmp_2bim() returns which kind of fault it is, and only for a picture that cannot be
// loaded does it also show an error, LoadImage. bmp_2bim_banner24() refuses the picture too. Neither may change the
// older output file, whose only byte is 01, or the size in the record, which is 7 by 9.
TEST_F(Logos, ARefusedPictureGivesItsErrorAndLeavesOutputAndSizeAlone) {
  const QByteArray good = Bitmap::filled(16, 4, u'#').bytes();
  const struct {
    const char* what;
    QByteArray file;
    int result = BMP_2BIM_NOT_LOADED;
  } cases[] = {
      {"true colour", savedWithOneDot(QImage::Format_RGB32), BMP_2BIM_NOT_TWO_COLOURS},
      {"indexed", savedWithOneDot(QImage::Format_Indexed8), BMP_2BIM_NOT_TWO_COLOURS},
      {"cut colours", savedWithOneDot(QImage::Format_RGB32).chopped(1)},
      {"empty", {}},
      {"other signature", patched(good, signatureAt + 1, "41")},
      {"cut header", good.first(30)},
      {"cut pixels", good.chopped(1)},
      {"pixels beyond the end", patched(good, pixelOffsetAt, "ffffffff")},
      {"no palette", patched(good, pixelOffsetAt, "36")},
      {"unknown header", patched(good, headerSizeAt, "ffffffff")},
      {"no width", patched(good, widthAt, "00")},
      {"negative width", patched(good, widthAt, "f0ffffff")},
      {"no height", patched(good, heightAt, "00")},
      {"huge", patched(good, widthAt, "ffffff7f00000080")},
      {"no depth", patched(good, bitsPerPixelAt, "00")},
      {"compressed", patched(good, compressionAt, "01")},
  };
  folder.write("out.bim", "\x01");
  scaleTo(7, 9);
  for (const auto& [what, file, result] : cases) {
    EXPECT_EQ(call(bmp_2bim, file), result) << what;
    const bool showsThatItCannotBeLoaded = shownError.startsWith("Error : LoadImage\n");
    EXPECT_EQ(showsThatItCannotBeLoaded, result == BMP_2BIM_NOT_LOADED) << what;
    EXPECT_EQ(call(bmp_2bim_banner24), bannerFailed) << what;
    EXPECT_EQ(output(), "01") << what;
    EXPECT_EQ(size(), QSize(7, 9)) << what;
  }
}

// bmp_2bim() loads the picture, then looks at its colours and at last at the scale mode. It returns the first fault
// that it finds. The older output file has the only byte 01.
TEST_F(Logos, AnUnknownScaleModeIsRefusedOnceThePictureIsFoundGood) {
  folder.write("out.bim", "\x01");
  scaleTo(7, 9);
  params.scale_mode = unknownScaleMode;
  EXPECT_EQ(call(bmp_2bim, "no bitmap"), BMP_2BIM_NOT_LOADED);
  EXPECT_EQ(call(bmp_2bim, savedWithOneDot(QImage::Format_RGB32)), BMP_2BIM_NOT_TWO_COLOURS);
  EXPECT_EQ(call(bmp_2bim, savedWithOneDot(QImage::Format_Mono)), BMP_2BIM_BAD_SCALE_MODE);
  EXPECT_EQ(output(), "01") << "a refused call has changed the older file";
  EXPECT_EQ(size(), QSize(7, 9)) << "a refused call has changed the size";
}

// The path leads to no file, to a folder, or to a file that is as large as a film. The older output file has the only
// byte 01.
TEST_F(Logos, APathWithoutAPictureIsRefused) {
  folder.write("out.bim", "\x01");
  platform::testing::enormousFile(folder.suite() + "/film.bmp");
  for (const char* path : {"/missing.bmp", "/", "/film.bmp"}) {
    source = QFile::encodeName(folder.suite() + path);
    EXPECT_EQ(call(bmp_2bim), BMP_2BIM_NOT_LOADED) << path;
  }
  EXPECT_EQ(output(), "01") << "the older file stays";
}

// The output's folder is missing, or its disk is full. bmp_2bim() tells that by its result alone. It has converted the
// picture by then, so it also returns the size. bmp_2bim_banner24() shows an error that names the failed step. Both
// calls get the same picture, of 10 by 3 pixels.
TEST_F(Logos, TellsOfAnOutputThatCannotBeWritten) {
  const std::pair<QByteArray, const char*> cases[] = {{target + "/none/out.bim", "CreateFile"},
#ifdef Q_OS_LINUX
                                                      {"/dev/full", "WriteFile"}
#endif
  };
  for (const auto& [path, step] : cases) {
    SCOPED_TRACE(path.toStdString());
    target = path;
    params = {};
    EXPECT_EQ(call(bmp_2bim, Bitmap::filled(10, 3, u'.').bytes()), BMP_2BIM_NOT_WRITTEN);
    EXPECT_EQ(size(), QSize(10, 3)) << "the size is returned although the output is not written";
    EXPECT_EQ(shownError, "") << "bmp_2bim() shows an error";
    EXPECT_EQ(call(bmp_2bim_banner24), bannerFailed);
    EXPECT_TRUE(shownError.startsWith(QString("Error : ") + step));
  }
}

#ifdef Q_OS_UNIX
TEST_F(Logos, AFullDiskLeavesTheOlderFile) {
  folder.write("in.bmp", Bitmap::filled(800, 30, u'#').bytes());
  folder.write("out.bim", "older");
  params.src_path = source.constData();
  params.out_path = target.constData();
  const int result = [this] {
    const platform::testing::FileSizeLimit disk(1000);  // of the raster's 3000 bytes
    return bmp_2bim(&params);
  }();
  EXPECT_EQ(result, BMP_2BIM_NOT_WRITTEN);
  EXPECT_EQ(folder.read("out.bim"), "older");
  EXPECT_EQ(QDir(folder.suite()).entryList({"out*"}), QStringList{"out.bim"});  // nothing half written beside it
}
#endif

// A banner has bands of 24 rows. A band has three bytes for each column, which are ff if all its pixels are white. The
// picture has 30 rows, so there are two bands. The caller has a block of bytes for the front, two for the place between
// the bands, and one for the end.
TEST_F(Logos, BannerStandsBetweenItsBlocks) {
  const QByteArray start = "\x1B\x40", firstBetweenBands = "\x0A", secondBetweenBands = "\x1B\x2A", end = "\x0C";
  params.start_block = block(start);
  params.band1_block = block(firstBetweenBands);
  params.band2_block = block(secondBetweenBands);
  params.end_block = block(end);
  params.start_len = params.band2_len = 2;
  params.band1_len = params.end_len = 1;
  const Bitmap twoWhiteBands = Bitmap::filled(1, 30, u'.');
  const std::string whiteBand = " ff ff ff ";
  EXPECT_EQ(converted(bmp_2bim_banner24, twoWhiteBands), "1b 40" + whiteBand + "0a 1b 2a" + whiteBand + "0c");
}

// The caller's blocks stand before and behind the pixels. A missing block is null, whatever its length. A black column
// of 24 pixels is three bytes 00.
TEST_F(Logos, BannerLeavesOutABlockThatIsMissingOrBeginsWithZero) {
  const Bitmap twoBlackColumns = Bitmap::filled(2, 24, u'#');
  const std::string pixelsAlone = "00 00 00 00 00 00";
  params.start_block = params.end_block = nullptr;
  params.start_len = params.end_len = 0;
  EXPECT_EQ(converted(bmp_2bim_banner24, twoBlackColumns), pixelsAlone) << "both blocks are missing";
  const QByteArray beginsWithZero("\0abcd", 5);
  params.start_block = block(beginsWithZero);
  params.start_len = 5;
  params.end_len = 1;
  EXPECT_EQ(converted(bmp_2bim_banner24, twoBlackColumns), pixelsAlone) << "the start block begins with zero";
}

// A white column of 24 pixels is three bytes ff.
TEST_F(Logos, BannerHeedsNeitherAnUnknownScaleModeNorReverse) {
  params.scale_mode = unknownScaleMode;
  params.reverse = 1;
  EXPECT_EQ(converted(bmp_2bim_banner24, Bitmap::filled(1, 24, u'.')), "ff ff ff");
  EXPECT_EQ(size(), QSize(0, 0)) << "only bmp_2bim() returns a size";
}

// The printer takes a single 0x1B for the beginning of a command. Each column of a banner is three bytes, which begin
// with the upper eight pixels: the top one is the lowest bit, and white is 1.
TEST_F(Logos, BannerDoublesAnEscapeAmongItsPixels) {
  const Bitmap leftColumnBeginsWith1b{{".#", "..", "#.", "..", "..", "#.", "#.", "#.", "#."}};
  const std::string leftColumn = "1b 1b fe ff", rightColumn = "fe ff ff";
  EXPECT_EQ(converted(bmp_2bim_banner24, leftColumnBeginsWith1b), leftColumn + ' ' + rightColumn);
}

TEST_F(Logos, APathMayBeLongerThan300Characters) {
  const QString longPath = QString(200, u'a') + u'/' + QString(100, u'è') + "/in.bmp";
  folder.write(longPath, Bitmap{{"#"}}.bytes());
  source = QFile::encodeName(folder.suite() + u'/' + longPath);
  EXPECT_EQ(call(bmp_2bim_banner24), 0);
}

// The start block stands before the pixels, and a black column of 24 pixels is three bytes 0.
TEST_F(Logos, ABlockOfABannerMayHaveAThousandBytes) {
  const QByteArray longBlock(1000, 'S');
  params.start_block = block(longBlock);
  params.start_len = 1000;
  EXPECT_EQ(call(bmp_2bim_banner24, Bitmap::filled(1, 24, u'#').bytes()), 0);
  const QByteArray blackColumn(3, '\0');
  EXPECT_EQ(folder.read("out.bim"), longBlock + blackColumn);
}

// A banner has bands of 24 rows, and a band three bytes for each column. A black pixel is a 0. The picture, a single
// black pixel, is stretched until the banner has 69,120 bytes.
TEST_F(Logos, ABannerMayTakeMoreThan64Kilobytes) {
  constexpr int width = 576, bands = 40;
  scaleTo(width, bands * 24);
  const Bitmap blackPixel{{"#"}};
  EXPECT_EQ(call(bmp_2bim_banner24, blackPixel.bytes()), 0);
  EXPECT_EQ(folder.read("out.bim"), QByteArray(width * bands * 3, '\0'));
}

}  // namespace

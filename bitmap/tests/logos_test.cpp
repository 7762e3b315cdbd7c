#include "bitmap/logos.h"

#include <QBuffer>
#include <QDir>
#include <QImage>
#include <QProcess>
#include <cstddef>

#ifdef Q_OS_UNIX
#include <sys/resource.h>

#include <csignal>
#elif defined(Q_OS_WIN)
#include <windows.h>

#include <iostream>
#endif

#include "bitmap/tests/bitmaps.h"
#include "platform/testing/adversity.h"
#include "platform/testing/testing.h"

namespace {

using logos::testing::Bitmap;

QByteArray patched(QByteArray file, qsizetype offset, const char* hex) {
  const QByteArray bytes = QByteArray::fromHex(hex);
  return file.replace(offset, bytes.size(), bytes);
}

QByteArray savedByQt(QImage::Format format) {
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
    said = QString::fromStdString(testing::internal::GetCapturedStderr());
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
    params.scale_mode = 2;
    params.width = width;
    params.height = height;
  }
  QSize size() const { return {params.width, params.height}; }

  platform::testing::SuiteFolder folder;
  QByteArray source = QFile::encodeName(folder.suite() + "/in.bmp");
  QByteArray target = QFile::encodeName(folder.suite() + "/out.bim");
  bmp_2bim_params params{};
  QString said;
};

TEST(Record, HasTheLayoutThatCallersRelyOn) {
  using Parameters = bmp_2bim_params;
  const std::vector<std::size_t> offsets{
      offsetof(Parameters, src_path),     offsetof(Parameters, src_path_len), offsetof(Parameters, out_path),
      offsetof(Parameters, out_path_len), offsetof(Parameters, start_block),  offsetof(Parameters, start_len),
      offsetof(Parameters, end_block),    offsetof(Parameters, end_len),      offsetof(Parameters, band2_block),
      offsetof(Parameters, band2_len),    offsetof(Parameters, band1_block),  offsetof(Parameters, band1_len),
      offsetof(Parameters, scale_mode),   offsetof(Parameters, src_dpi),      offsetof(Parameters, dst_dpi_x),
      offsetof(Parameters, dst_dpi_y),    offsetof(Parameters, width),        offsetof(Parameters, height),
      offsetof(Parameters, reverse)};
  const std::vector<std::size_t> wide{0, 8, 16, 24, 32, 40, 48, 56, 64, 72, 80, 88, 90, 92, 94, 96, 100, 104, 108};
  const std::vector<std::size_t> narrow{0, 4, 8, 12, 16, 20, 24, 28, 32, 36, 40, 44, 46, 48, 50, 52, 56, 60, 64};
  EXPECT_EQ(offsets, sizeof(void*) == 8 ? wide : narrow);
}

TEST_F(Logos, ServesAProgramWrittenInC) {
  folder.write("in.bmp", savedByQt(QImage::Format_Mono));
  QProcess caller;
  caller.start(LOGOS_CALLER, {QFile::decodeName(source), QFile::decodeName(target)});
  ASSERT_TRUE(caller.waitForFinished());
  EXPECT_EQ(caller.exitCode(), 0);
  EXPECT_EQ(caller.readAllStandardOutput(), "16 x 4");
  EXPECT_EQ(output(), "40 00 00 00 00 00 00 00");
}

TEST_F(Logos, GivesTheSameRasterForEveryKindOfFile) {
  for (const int header : {12, 40, 108, 124}) {
    for (const bool topDown : {false, header != 12}) {
      for (const bool darkFirst : {true, false}) {
        SCOPED_TRACE(testing::Message() << header << ' ' << topDown << darkFirst);
        const Bitmap bitmap{{"#........#", ".##......."}, header, topDown, darkFirst};
        params.reverse = 0;
        EXPECT_EQ(converted(bmp_2bim, bitmap), "80 40 60 00");
        EXPECT_EQ(size(), QSize(10, 2));
        params.reverse = -1;
        EXPECT_EQ(converted(bmp_2bim, bitmap), "7f 80 9f c0");
      }
    }
  }
}

TEST_F(Logos, StretchesSoThatBlackWins) {
  const struct {
    QStringList rows;
    QSize size;
    const char* raster;
  } cases[] = {
      {{"...#....", "........", "........", ".......#"}, {4, 2}, "40 10"},
      {{".#..."}, {3, 1}, "40"},  // pixels 0, 1 and 2, 3 and 4
      {{"..#.."}, {3, 1}, "40"},
      {{"...#."}, {3, 1}, "20"},
      {{"#.#", ".#."}, {8, 3}, "e3 e3 1c"},
      {{"#", ".", "."}, {9, 2}, "ff 80 00 00"},
  };
  for (const auto& [rows, wanted, raster] : cases) {
    scaleTo(wanted.width(), wanted.height());
    EXPECT_EQ(converted(bmp_2bim, {rows}), raster);
    EXPECT_EQ(size(), wanted);
  }
}

TEST_F(Logos, StaysUnscaledWhereASideCannotBeMade) {
  for (const QSize wanted : {QSize(0, 5), QSize(8, -1), QSize(32768, 1), QSize(8, 32768)}) {
    scaleTo(wanted.width(), wanted.height());
    EXPECT_EQ(converted(bmp_2bim, {{"#."}}), "80");
    EXPECT_EQ(size(), QSize(2, 1));
    EXPECT_TRUE(said.startsWith("Error : CreateCompatibleBitmap\n"));
  }
  scaleTo(32767, 1);
  converted(bmp_2bim, {{"#."}});
  EXPECT_EQ(size(), QSize(32767, 1));
}

TEST_F(Logos, ScalesByResolutionButNeverEnlarges) {
  const struct {
    int header;
    qint32 perMetre;
    std::uint16_t from, toX, toY;
    QSize size;
  } cases[] = {
      {40, 11811, 200, 100, 50, {200, 10}}, {40, 0, 100, 200, 100, {200, 40}},   {40, 11811, 0, 150, 75, {200, 10}},
      {40, 0, 0, 100, 100, {400, 40}},      {40, 11811, 200, 0, 100, {400, 40}}, {124, 11811, 0, 150, 150, {400, 40}},
      {12, 0, 0, 100, 100, {400, 40}},
  };
  for (const auto& [header, perMetre, from, toX, toY, wanted] : cases) {
    Bitmap bitmap = Bitmap::filled(400, 40, u'#');
    bitmap.headerSize = header;
    bitmap.perMetreX = perMetre;
    bitmap.perMetreY = 2835;
    params.scale_mode = 1;
    params.src_dpi = from;
    params.dst_dpi_x = toX;
    params.dst_dpi_y = toY;
    converted(bmp_2bim, bitmap);
    EXPECT_EQ(size(), wanted) << header << ' ' << from << ' ' << toX;
    EXPECT_EQ(said, "");
  }
}

TEST_F(Logos, ARefusedPictureLeavesOutputAndRecordAlone) {
  const QByteArray good = Bitmap::filled(16, 4, u'#').bytes();
  const struct {
    const char* what;
    QByteArray file;
    int result;
  } cases[] = {
      {"true colour", savedByQt(QImage::Format_RGB32), 1},
      {"indexed", savedByQt(QImage::Format_Indexed8), 1},
      {"cut colours", savedByQt(QImage::Format_RGB32).chopped(1), 4},
      {"empty", {}, 4},
      {"other signature", patched(good, 1, "41"), 4},
      {"cut header", good.first(30), 4},
      {"cut pixels", good.chopped(1), 4},
      {"pixels beyond the end", patched(good, 10, "ffffffff"), 4},
      {"no palette", patched(good, 10, "36"), 4},
      {"unknown header", patched(good, 14, "ffffffff"), 4},
      {"no width", patched(good, 18, "00"), 4},
      {"negative width", patched(good, 18, "f0ffffff"), 4},
      {"no height", patched(good, 22, "00"), 4},
      {"huge", patched(good, 18, "ffffff7f00000080"), 4},
      {"no depth", patched(good, 28, "00"), 4},
      {"compressed", patched(good, 30, "01"), 4},
  };
  folder.write("out.bim", "\x01");
  scaleTo(7, 9);
  params.scale_mode = 5;  // the picture is judged first
  for (const auto& [what, file, result] : cases) {
    EXPECT_EQ(call(bmp_2bim, file), result) << what;
    EXPECT_EQ(said.startsWith("Error : LoadImage\n"), result == 4) << what;
    EXPECT_EQ(call(bmp_2bim_banner24), 1) << what;
  }
  EXPECT_EQ(call(bmp_2bim, good), 3);
  platform::testing::enormousFile(folder.suite() + "/film.bmp");
  for (const char* path : {"/missing.bmp", "/", "/film.bmp"}) {
    source = QFile::encodeName(folder.suite() + path);
    EXPECT_EQ(call(bmp_2bim), 4);
  }
  EXPECT_EQ(output(), "01");
  EXPECT_EQ(size(), QSize(7, 9));
}

TEST_F(Logos, TellsOfAnOutputThatCannotBeWritten) {
  const std::pair<QByteArray, const char*> cases[] = {{target + "/none/out.bim", "CreateFile"},
#ifdef Q_OS_LINUX
                                                      {"/dev/full", "WriteFile"}
#endif
  };
  for (const auto& [path, step] : cases) {
    target = path;
    params = {};
    EXPECT_EQ(call(bmp_2bim, Bitmap::filled(10, 3, u'.').bytes()), 2);
    EXPECT_EQ(size(), QSize(10, 3));
    EXPECT_EQ(said, "");
    EXPECT_EQ(call(bmp_2bim_banner24), 1);
    EXPECT_TRUE(said.startsWith(QString("Error : ") + step));
  }
}

#ifdef Q_OS_UNIX
TEST_F(Logos, AFullDiskLeavesTheOlderFile) {
  folder.write("in.bmp", Bitmap::filled(800, 30, u'#').bytes());
  folder.write("out.bim", "older");
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit tight{1000, usual.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  params.src_path = source.constData();
  params.out_path = target.constData();
  setrlimit(RLIMIT_FSIZE, &tight);
  const int result = bmp_2bim(&params);
  setrlimit(RLIMIT_FSIZE, &usual);
  EXPECT_EQ(result, BMP_2BIM_NOT_WRITTEN);
  EXPECT_EQ(folder.read("out.bim"), "older");
  EXPECT_EQ(QDir(folder.suite()).entryList({"out*"}).size(), 1);
}
#endif

TEST_F(Logos, BannerStandsBetweenItsBlocks) {
  EXPECT_EQ(converted(bmp_2bim_banner24, Bitmap::filled(2, 24, u'#')), "00 00 00 00 00 00");

  const QByteArray start = "\x1B\x40", first = "\x0A", second = "\x1B\x2A", end = "\x0C", silent("\0abcd", 5);
  params.start_block = block(start);
  params.band1_block = block(first);
  params.band2_block = block(second);
  params.end_block = block(end);
  params.start_len = params.band2_len = 2;
  params.band1_len = params.end_len = 1;
  params.scale_mode = 5;
  params.reverse = 1;
  EXPECT_EQ(converted(bmp_2bim_banner24, Bitmap::filled(1, 30, u'.')), "1b 40 ff ff ff 0a 1b 2a ff ff ff 0c");
  EXPECT_EQ(size(), QSize(0, 0));

  params.start_block = block(silent);
  params.start_len = 5;
  params.end_block = nullptr;
  const Bitmap columns{{".#", "..", "#.", "..", "..", "#.", "#.", "#.", "#."}};
  EXPECT_EQ(converted(bmp_2bim_banner24, columns), "1b 1b fe ff fe ff ff");
}

TEST_F(Logos, PathsBlocksAndStreamsMayHaveAnyLength) {
  const QString name = QString(200, u'a') + u'/' + QString(100, u'è') + "/in.bmp";
  folder.write(name, Bitmap{{"#"}}.bytes());
  source = QFile::encodeName(folder.suite() + u'/' + name);
  const QByteArray start(1000, 'S');
  params.start_block = block(start);
  params.start_len = 1000;
  scaleTo(576, 40 * 24);
  EXPECT_EQ(call(bmp_2bim_banner24), 0);
  EXPECT_TRUE(folder.read("out.bim") == start + QByteArray(576 * 40 * 3, '\0'));
}

}  // namespace

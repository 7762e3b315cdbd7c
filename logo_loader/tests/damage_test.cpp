#include "platform/testing/damage.h"

#include "common/tests/damagedport.h"
#include "logo_loader/tests/desk.h"
#include "platform/files.h"

namespace logo_loader {
namespace {

using namespace platform::testing;

constexpr int bytesOfWidthAndHeight = 8;  // in a bitmap's header, and at the end of a raster

bool isIncomplete(const Damage& damage) {
  return damage.kind <= Damage::CutAtEnd;
}

class DamagedFiles : public Desk {
 protected:
  void SetUp() override { startWithRegister("BREVIX"); }

  void openAndUpload(Trial& trial, const QString& name) {
    registersPictures().clear();
    trial.files = {path(name)};
    window->openAction->trigger();
    if (trial.shownTexts.isEmpty() && logoWindow().convertButton->isEnabled())
      convert("64");
    if (logoWindow().uploadButton->isEnabled())
      click(logoWindow().uploadButton);
    EXPECT_FALSE(trial.shownTexts.isEmpty());
  }
};

// forEachDamage() cuts the bitmap off, garbles it, or puts impossible numbers into its header, which ends at headerEnd.
// Nothing may be loaded of an incomplete bitmap. After other damage the file may still be a picture, so the program may
// load it or refuse it. openAndUpload() fails the test if the user gets no message.
TEST_F(DamagedFiles, NothingIsLoadedOfAnIncompleteBitmap) {
  Bitmap bitmap = Bitmap::filled(64, 40, u'#');
  for (const int headerSize : {12, 40, 124}) {  // in the three versions of a bitmap
    SCOPED_TRACE("bytes in the header: " + std::to_string(headerSize));
    bitmap.headerSize = headerSize;
    folder.write("Logo.bmp", bitmap.bytes());
    constexpr int signature = 2, fileHeader = 14;                  // bytes
    const int endOfSizes = fileHeader + std::min(headerSize, 40);  // the longest header goes on with colours
    const FileLayout sizesAndOffsets{.headerBegin = signature, .headerEnd = endOfSizes};
    forEachDamage(path("Logo.bmp"), sizesAndOffsets, [this](Trial& trial, const Damage& damage) {
      openAndUpload(trial, "Logo.bmp");
      if (isIncomplete(damage)) {
        EXPECT_TRUE(registersPictures().empty());
      }
    });
  }
}

// The bitmap's header says 7000 by 7000 pixels, but the file holds only 64 by 40.
TEST_F(DamagedFiles, ABitmapThatLacksMostOfItsPixelsIsRefused) {
  const QByteArray sevenThousand = QByteArray::fromHex("581B0000");
  QByteArray file = Bitmap::filled(64, 40, u'#').bytes();
  file.replace(logos::testing::widthAt, bytesOfWidthAndHeight, sevenThousand + sevenThousand);
  folder.write("Logo.bmp", file);
  answerFileBox(path("Logo.bmp"));
  expectBox("Formato errato");
  window->openAction->trigger();
  EXPECT_FALSE(logoWindow().convertButton->isEnabled());
}

// forEachDamage() cuts the raster off, garbles it, or makes its width and height, which end the file, huge or negative.
// Nothing may be loaded of an incomplete raster. After other damage the file may still be a picture, so the program may
// load it or refuse it. openAndUpload() fails the test if the user gets no message.
TEST_F(DamagedFiles, NothingIsLoadedOfAnIncompleteRaster) {
  openBitmap(Bitmap::filled(64, 40, u'#'));
  convert();
  const qsizetype end = folder.read("Logo.bim").size();
  const FileLayout widthAndHeight{.headerBegin = end - bytesOfWidthAndHeight, .headerEnd = end};
  forEachDamage(path("Logo.bim"), widthAndHeight, [this](Trial& trial, const Damage& damage) {
    openAndUpload(trial, "Logo.bim");
    if (isIncomplete(damage)) {
      EXPECT_TRUE(registersPictures().empty());
    }
  });
}

// The files with the suite's language and port are damaged in one way after another. Damaged port settings lead to the
// simulated register's terminal or nowhere. startProgram() fails the test when no logo window appears.
TEST_F(DamagedFiles, TheSuitesSettingsLetTheProgramStart) {
  platform::divideWaitsBy(1000);
  const FileLayout textFile{};
  forEachDamage(path("TolvLang.ini"), textFile, [this](Trial&, const Damage&) { startProgram("BREVIX"); });
  common::testing::forEachDamagedPort(folder.suite(), machine->openTerminal(),
                                      [this](Trial&) { startProgram("BREVIX"); });
}

}  // namespace
}  // namespace logo_loader

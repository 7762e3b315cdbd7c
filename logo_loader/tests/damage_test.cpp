#include "platform/testing/damage.h"

#include "common/tests/damagedport.h"
#include "logo_loader/tests/desk.h"
#include "platform/files.h"

namespace logo_loader {
namespace {

using namespace platform::testing;

bool isIncomplete(const Damage& damage) {
  return damage.kind <= Damage::CutAtEnd;
}

class DamagedFiles : public Desk {
 protected:
  void SetUp() override { startWithRegister("BREVIX"); }

  void openAndUpload(Trial& trial, const QString& name) {
    registersPictures().clear();
    trial.files = {path(name)};
    window->open->trigger();
    if (trial.shownTexts.isEmpty() && logoWindow().convert->isEnabled())
      convert("64");
    if (logoWindow().upload->isEnabled())
      click(logoWindow().upload);
    EXPECT_FALSE(trial.shownTexts.isEmpty());
  }
};

// forEachDamage() cuts the bitmap off, garbles it, or puts impossible numbers into its header, which ends at headerTo.
// Of an incomplete bitmap nothing may be loaded. Whatever else has been changed in one, it is still a picture.
TEST_F(DamagedFiles, ABitmapIsLoadedWholeOrRefused) {
  Bitmap bitmap = Bitmap::filled(64, 40, u'#');
  for (const int headerSize : {12, 40, 124}) {
    bitmap.headerSize = headerSize;
    folder.write("Logo.bmp", bitmap.bytes());
    constexpr int signature = 2, fileHeader = 14;  // bytes
    const int endOfSizes = fileHeader + std::min(headerSize, 40);
    const FileLayout sizesAndOffsets{.headerFrom = signature, .headerTo = endOfSizes};
    forEachDamage(path("Logo.bmp"), sizesAndOffsets, [this](Trial& trial, const Damage& damage) {
      openAndUpload(trial, "Logo.bmp");
      if (isIncomplete(damage)) {
        EXPECT_TRUE(registersPictures().empty());
      }
    });
  }
}

TEST_F(DamagedFiles, ABitmapGetsNoRoomForPixelsThatItLacks) {
  const QByteArray side = QByteArray::fromHex("581B0000");  // 7000, for a picture of 64 by 40
  folder.write("Logo.bmp", Bitmap::filled(64, 40, u'#').bytes().replace(logos::testing::widthAt, 8, side + side));
  answerFileBox(path("Logo.bmp"));
  expectBox("Formato errato");
  window->open->trigger();
  EXPECT_FALSE(logoWindow().convert->isEnabled());
}

// Of an incomplete raster nothing may be loaded. Whatever else has been changed in one, it is still a picture.
TEST_F(DamagedFiles, ARasterIsLoadedWholeOrRefused) {
  openBitmap(Bitmap::filled(64, 40, u'#'));
  convert();
  const qsizetype end = folder.read("Logo.bim").size();
  const FileLayout widthAndHeight{.headerFrom = end - 8, .headerTo = end};  // where numbers are made huge or negative
  forEachDamage(path("Logo.bim"), widthAndHeight, [this](Trial& trial, const Damage& damage) {
    openAndUpload(trial, "Logo.bim");
    if (isIncomplete(damage)) {
      EXPECT_TRUE(registersPictures().empty());
    }
  });
}

// startProgram() fails the test when no logo window appears.
TEST_F(DamagedFiles, TheSuitesSettingsLetTheProgramStart) {
  platform::divideWaitsBy(1000);
  forEachDamage(path("TolvLang.ini"), {}, [this](Trial&, const Damage&) { startProgram("BREVIX"); });
  common::testing::forEachDamagedPort(folder.suite(), machine->openTerminal(),
                                      [this](Trial&) { startProgram("BREVIX"); });
}

}  // namespace
}  // namespace logo_loader

#include "platform/testing/damage.h"

#include "common/tests/damagedport.h"
#include "logo_loader/tests/desk.h"
#include "platform/files.h"

namespace logo_loader {
namespace {

using namespace platform::testing;

class DamagedFiles : public Desk {
 protected:
  void SetUp() override { startWith("BREVIX"); }

  void openAndUpload(Trial& trial, const QString& name) {
    stored().clear();
    trial.files = {path(name)};
    window->open->trigger();
    if (trial.said.isEmpty() && logoWindow().convert->isEnabled())
      convert("64");
    if (logoWindow().upload->isEnabled())
      click(logoWindow().upload);
    EXPECT_FALSE(trial.said.isEmpty());
  }
};

TEST_F(DamagedFiles, ABitmapIsLoadedWholeOrRefused) {
  Bitmap bitmap = Bitmap::filled(64, 40, u'#');
  for (const int headerSize : {12, 40, 124}) {
    bitmap.headerSize = headerSize;
    folder.write("Logo.bmp", bitmap.bytes());
    forEachDamage(path("Logo.bmp"), {2, 14 + std::min(headerSize, 40)}, [this](Trial& trial, const Damage& damage) {
      openAndUpload(trial, "Logo.bmp");
      EXPECT_TRUE(stored().empty() || damage.kind > Damage::CutAtEnd);
    });
  }
}

TEST_F(DamagedFiles, ABitmapGetsNoRoomForPixelsThatItLacks) {
  const QByteArray side = QByteArray::fromHex("581B0000");  // 7000
  folder.write("Logo.bmp", Bitmap::filled(64, 40, u'#').bytes().replace(18, 8, side + side));
  expectFile(path("Logo.bmp"));
  expectBox("Formato errato");
  window->open->trigger();
  EXPECT_FALSE(logoWindow().convert->isEnabled());
}

TEST_F(DamagedFiles, ARasterIsLoadedWholeOrRefused) {
  openBitmap(Bitmap::filled(64, 40, u'#'));
  convert();
  const qsizetype size = folder.read("Logo.bim").size();
  forEachDamage(path("Logo.bim"), {size - 8, size}, [this](Trial& trial, const Damage& damage) {
    openAndUpload(trial, "Logo.bim");
    EXPECT_TRUE(stored().empty() || damage.kind > Damage::CutAtEnd);
  });
}

TEST_F(DamagedFiles, TheSuitesSettingsLetTheProgramStart) {
  platform::setClockSpeed(1000);
  forEachDamage(path("TolvLang.ini"), {}, [this](Trial&, const Damage&) { start("BREVIX"); });
  common::testing::forEachDamagedPort(folder.suite(), machine->openTerminal(), [this](Trial&) { start("BREVIX"); });
}

}  // namespace
}  // namespace logo_loader

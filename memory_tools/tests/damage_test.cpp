#include "platform/testing/damage.h"

#include "common/tests/damagedport.h"
#include "common/tests/networkport.h"
#include "memory_tools/converter/converterwindow.h"
#include "memory_tools/tests/desk.h"
#include "memory_tools/transfer/transferwindow.h"
#include "platform/disk.h"
#include "simulator/register.h"

namespace memory_tools {
namespace {

using namespace platform::testing;

const FileLayout withRightChecksum{.updateChecksum = [](QByteArray& file) {
  if (file.size() > 8)
    overwriteChecksum(file);
}};

// The first area of each of the first items shows all that the whole would.
RegisterMemory shortened(RegisterMemory memory) {
  memory.items.resize(6);
  for (Item& item : memory.items)
    item.areas.resize(std::min<std::size_t>(item.areas.size(), 1));
  return memory;
}

class DamagedFiles : public Desk {
 protected:
  void writeImageAndMap() {
    platform::writeFile(mapPath(brevix), toFileContent({releaseOf(brevix, "1.20I"), releaseOf(brevix, "1.40I_03")}));
    folder.write("old.CRM", toFileContent({filledImage(brevix, "1.20I")}));
  }

  // True when a converted image was written.
  bool convertOrHearWhyNot(Trial& trial) {
    ConverterWindow window(brevix);
    window.show();
    platform::deleteFiles(folder.suite(), "new.Xml");
    trial.files = {path("old.CRM"), path("new.Xml")};
    window.chooseImageButton->click();
    if (window.chooseReleaseButton->isEnabled())
      window.releaseButtons[1]->click();
    window.topUpWindow->confirmButton->click();
    window.convertButton->click();
    const bool isConverted = platform::fileExists(path("new.Xml"));
    if (isConverted) {
      readIntact("new.Xml");
    } else {
      EXPECT_FALSE(trial.shownTexts.isEmpty());
    }
    return isConverted;
  }

  void plugIn() {
    platform::divideWaitsBy(100);
    common::testing::chooseNetworkPort(folder, machine.listen());
  }

  static void transferOrHearWhyNot(Trial& trial, TransferWindow& window, Direction direction, const QString& file) {
    const bool isUpload = direction == Direction::Upload;
    trial.files = {file};
    (isUpload ? window.uploadAction : window.downloadAction)->trigger();
    if (StartPage* const page = window.startPage())
      (isUpload ? page->uploadButton : page->downloadButton)->click();
    EXPECT_TRUE(waitFor([&window] { return !window.startPage() || window.startPage()->isEnabled(); }, 60000));
    if (StartPage* const page = window.startPage())  // which waits for another try
      (isUpload ? page->uploadExitButton : page->downloadExitButton)->click();
    EXPECT_GT(trial.shownTexts.size(), 1);  // the first confirms the file
  }

  const platform::ScratchFolder scratch{folder.suite()};
  simulator::Register machine{brevix};
};

// The image and the map of all releases are damaged in turn. A cut file is always refused. Other damage may go
// unnoticed, for the checksum is made right again. convertOrHearWhyNot() fails the test if there is neither a sound
// result nor a message.
TEST_F(DamagedFiles, AnImageIsConvertedWholeOrRefused) {
  writeImageAndMap();
  for (const QString& file : {path("old.CRM"), mapPath(brevix)}) {
    forEachDamage(file, withRightChecksum, [this](Trial& trial, const Damage& damage) {
      const bool isConverted = convertOrHearWhyNot(trial);
      EXPECT_FALSE(isConverted && damage.isCut());
    });
  }
}

// forEachDamage() damages the file in one way after another: cut off, garbled, with impossible numbers.
// convertOrHearWhyNot() fails the test if there is neither a sound result nor a message.
TEST_F(DamagedFiles, TheLanguageFileLetsAnImageBeConvertedOrSaysWhyNot) {
  writeImageAndMap();
  forEachDamage(path("TolvLang.ini"), {}, [this](Trial& trial, const Damage&) { convertOrHearWhyNot(trial); });
}

// The tests cannot catch the end of a program inside an event.
struct Started : TransferWindow {
  Started() : TransferWindow(brevix) { afterFirstShow(); }
};

// The image is damaged in one way after another. A cut file is always refused. Other damage may go unnoticed, for the
// checksum is made right again. transferOrHearWhyNot() fails the test if the user is not told how the transfer ended.
TEST_F(DamagedFiles, AnImageIsSentOrRefused) {
  plugIn();
  folder.write("in.CRM", toFileContent({shortened(filledImage(brevix, "1.20I"))}));
  Started window;
  forEachDamage(path("in.CRM"), withRightChecksum, [&](Trial& trial, const Damage& damage) {
    transferOrHearWhyNot(trial, window, Direction::Upload, path("in.CRM"));
    const bool wasSent = trial.hasShown("scritto nella memoria");
    EXPECT_FALSE(damage.isCut() && wasSent);
  });
}

// Each file that the program needs for a download is damaged in one way after another. transferOrHearWhyNot() fails the
// test if the user is not told how the download ended, and forEachDamage() if the program throws anything but its end.
TEST_F(DamagedFiles, TheTransfersOwnFilesLetItWorkOrSayWhyNot) {
  plugIn();
  platform::writeFile(mapPath(brevix), toFileContent({shortened(releaseOf(brevix, "1.20I"))}));
  const auto downloadAnImage = [this](Trial& trial, const auto&...) {
    platform::deleteFiles(folder.suite(), "out.CRM");
    Started window;
    transferOrHearWhyNot(trial, window, Direction::Download, path("out.CRM"));
    if (platform::fileExists(path("out.CRM")))
      readIntact("out.CRM");
  };
  forEachDamage(mapPath(brevix), withRightChecksum, downloadAnImage);
  for (const QString& file : {folder.program() + "/track.xml", folder.program() + "/TolvITA.mes", path("TolvLang.ini")})
    forEachDamage(file, {}, downloadAnImage);
  common::testing::forEachDamagedPort(folder.suite(), machine.openTerminal(), downloadAnImage);
}

}  // namespace
}  // namespace memory_tools

#include "platform/testing/damage.h"

#include "common/tests/damagedport.h"
#include "plu_manager/port.h"
#include "plu_manager/tests/desk.h"
#include "plu_manager/topupwindow.h"

namespace plu_manager {
namespace {

using namespace platform::testing;

bool hasLostBytes(const Damage& damage) {
  return damage.kind <= Damage::CutAtEnd;
}

class DamagedFiles : public Desk {
 protected:
  void forEachDamagedSaveFile(const std::function<void(Trial&, const Damage&)>& meet) {
    startWithRegister("BREVIX");
    save("a.Plu");
    const FileLayout headerAndStructure{138, recordLength, renewChecksum};
    const FileLayout numbersOfTheFirstPlu{recordLength + codeKindAt, recordLength + departmentAt + 4, renewChecksum};
    for (const FileLayout& layout : {headerAndStructure, numbersOfTheFirstPlu})
      forEachDamage(path("a.Plu"), layout, meet);
  }
};

// forEachDamagedSaveFile() cuts a PLU file off, garbles it or changes its numbers, and then makes its checksum right
// again. A file that has lost bytes must be refused, and the register must keep its PLUs. After other damage the file
// may be restored: the program must only survive it.
TEST_F(DamagedFiles, ASaveFileIsRestoredOrRefused) {
  forEachDamagedSaveFile([this](Trial& trial, const Damage& damage) {
    const auto before = registerDatabase().pluList;
    for (QAction* command : {window->fileHeaderAction, window->restoreAction}) {
      trial.shownTexts.clear();
      trial.files = {path("a.Plu")};
      trial.handle([command] { command->trigger(); });
    }
    if (hasLostBytes(damage)) {
      EXPECT_GT(trial.shownTexts.size(), 1);  // the first box asks whether to restore
      EXPECT_EQ(registerDatabase().pluList, before);
    }
  });
}

// The window that makes a PLU file fit for the telephone top-ups reads the same files.
TEST_F(DamagedFiles, TheTopUpWindowConvertsNoSaveFileThatHasLostBytes) {
  forEachDamagedSaveFile([this](Trial& trial, const Damage& damage) {
    TopUpWindow topUps(window->texts, nullptr);
    trial.files = {path("a.Plu")};
    topUps.chooseFileButton->click();
    if (hasLostBytes(damage)) {
      EXPECT_FALSE(topUps.convertButton->isEnabled());
    }
    topUps.convertButton->click();  // after other damage, the program must survive the conversion
  });
}

// The settings for language and port are damaged in one way after another. The program must start, or end after a
// message box. Trial::handle() shows an error that can be told to the user in such a box. Any other error fails the
// test.
TEST_F(DamagedFiles, TheSettingsLetTheProgramStartOrSayWhyNot) {
  const auto startTheProgram = [this](Trial& trial, const auto&...) {
    window.emplace("BREVIX");
    window->show();
    trial.handle([this] { window->connectToRegister(); });
  };
  const FileLayout textFile{};
  connectRegister("BREVIX");
  chooseLanguage("ENG");
  forEachDamage(folder.suite() + "/TolvLang.ini", textFile, startTheProgram);
  common::testing::forEachDamagedPort(folder.suite(), machine->openTerminal(), startTheProgram);
}

// Outside the suite, the program keeps the number and the settings of its serial port in Ser_conf.ini. If the damaged
// file gives no port, Trial::handle() shows the error in a message box. The file is only read here: the program itself
// would open a serial port of this computer.
TEST_F(DamagedFiles, TheOwnPortFileGivesAPortOrAMessage) {
  folder.write("Dabrino/Ser_conf.ini", "2\r\n9600,n,8,1\r\n");
  const FileLayout textFile{};
  forEachDamage(folder.program() + "/Ser_conf.ini", textFile, [](Trial& trial, const Damage&) {
    trial.handle([] {
      const PortSettings port = readOwnPortFile().value();
      EXPECT_NE(port.number, 0);
      EXPECT_NE(port.connectionSettings, "");
    });
  });
}

}  // namespace
}  // namespace plu_manager

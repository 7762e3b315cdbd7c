#include "platform/testing/damage.h"

#include <numeric>

#include "common/tests/damagedport.h"
#include "plu_manager/port.h"
#include "plu_manager/tests/desk.h"
#include "plu_manager/topupwindow.h"

namespace plu_manager {
namespace {

using namespace platform::testing;

using DamagedFiles = Desk;

void seal(QByteArray& file) {
  constexpr qsizetype header = 248, checksumAt = 98;
  if (file.size() < header)
    return;
  const auto add = [](int sum, char byte) { return (sum + static_cast<quint8>(byte)) & 0xFFFF; };
  const int sum = std::accumulate(file.cbegin() + header, file.cend(), 0, add);
  file.replace(checksumAt, 4, QByteArray::number(sum, 16).toUpper().rightJustified(4, '0'));
}

TEST_F(DamagedFiles, ASaveFileIsRestoredOrRefused) {
  startWith("BREVIX");
  save("a.Plu");
  // The header and the structure, then the numbers of the first PLU.
  for (const FileLayout& layout : {FileLayout{138, 496, seal}, FileLayout{496 + 132, 496 + 160, seal}}) {
    forEachDamage(path("a.Plu"), layout, [this](Trial& trial, const Damage& damage) {
      const auto before = database().plus;
      TopUpWindow topUps(window->texts, nullptr);
      trial.files = {path("a.Plu")};
      topUps.chooseFile->click();
      topUps.convert->click();
      for (QAction* command : {window->fileHeader, window->restore}) {
        trial.said.clear();
        trial.files = {path("a.Plu")};
        trial.handle([command] { command->trigger(); });
      }
      if (damage.kind <= Damage::CutAtEnd) {
        EXPECT_GT(trial.said.size(), 1);  // the first asks whether to restore
        EXPECT_EQ(database().plus, before);
      }
    });
  }
}

TEST_F(DamagedFiles, TheSettingsLetTheProgramStartOrSayWhyNot) {
  const auto meet = [this](Trial& trial, const auto&...) {
    window.emplace("BREVIX");
    window->show();
    trial.handle([this] { window->startUp(); });
  };
  plugIn("BREVIX");
  folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =ENG\r\n");
  forEachDamage(folder.suite() + "/TolvLang.ini", {}, meet);
  common::testing::forEachDamagedPort(folder.suite(), machine->openTerminal(), meet);
}

// Without the start, which would open a serial port of this computer.
TEST_F(DamagedFiles, TheOwnPortFileGivesAPortOrAMessage) {
  folder.write("Dabrino/Ser_conf.ini", "2\r\n9600,n,8,1\r\n");
  forEachDamage(folder.program() + "/Ser_conf.ini", {}, [](Trial& trial, const Damage&) {
    trial.handle([] {
      const PortSettings port = readOwnPort().value();
      EXPECT_TRUE(port.number != 0 && !port.settings.isEmpty());
    });
  });
}

}  // namespace
}  // namespace plu_manager

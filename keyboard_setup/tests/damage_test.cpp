#include "platform/testing/damage.h"

#include "common/tests/damagedport.h"
#include "keyboard_setup/tests/workbench.h"

namespace keyboard_setup {
namespace {

using namespace platform::testing;

using DamagedFiles = Workbench;

TEST_F(DamagedFiles, WhatIsKeptOfAKeyboardFileCanBeSavedAndOpened) {
  start();
  Chain chain;
  for (const KindInfo& info : kinds())
    if (info.keyword != nullptr)
      chain.AddModule(info.kind);
  platform::writeFile(path("a.dat"), BuildConfigText(chain).toLatin1() + "\r\n");
  forEachDamage(path("a.dat"), {}, [this](Trial& trial, const Damage&) {
    trial.files = {path("a.dat"), path("a.mem"), path("b.dat"), path("b.dat")};
    frame->menus.FileMenuOpen->trigger();
    if (frame->activeLayout() == nullptr) {
      EXPECT_FALSE(trial.said.isEmpty());
      return;
    }
    trial.said.clear();
    layout().dump(DumpChoice::SetupImage);
    layout().saveAs();
    const QString kept = devices();
    frame->menus.FileMenuClose->trigger();
    frame->menus.FileMenuOpen->trigger();
    EXPECT_EQ(trial.said.join(u'\n'), "");
    EXPECT_EQ(devices(), kept);
    frame->menus.FileMenuClose->trigger();
  });
}

TEST_F(DamagedFiles, SettingsAndMessagesLetTheProgramStartOrSayWhyNot) {
  folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =ENG\r\n");
  const auto meet = [](Trial&, const auto&...) {
    PosCfg cfg;
    const Messages words = CARICALINGUA(cfg);
    MDIForm1 window(words, cfg);
    window.show();
    window.menus.FileMenuNew->trigger();
  };
  for (const char* const name : {"TolvLang.ini", "Keystrel/TolvENG.mes"})
    forEachDamage(path(name), {}, meet);
  common::testing::forEachDamagedPort(folder.suite(), keyboard.terminal(), meet);
}

}  // namespace
}  // namespace keyboard_setup

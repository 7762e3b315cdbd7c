#include "platform/testing/damage.h"

#include "common/tests/damagedport.h"
#include "keyboard_setup/tests/desk.h"

namespace keyboard_setup {
namespace {

using namespace platform::testing;

using DamageTest = Desk;

// forEachDamage() damages the file in one way after another: cut off, garbled, with impossible numbers. Each time the
// user opens the file, dumps what was kept of it, saves that under another name, and opens the new file. trial.files
// holds the answer to the next file box, and trial.shownTexts the messages.
TEST_F(DamageTest, WhatIsKeptOfAKeyboardFileCanBeSavedAndOpened) {
  start();
  Chain chain;
  for (const KindInfo& info : kindInfos())
    if (info.sectionName != nullptr)
      chain.addModule(info.kind);
  platform::writeFile(path("damaged.dat"), configurationText(chain).toLatin1() + "\r\n");
  forEachDamage(path("damaged.dat"), {}, [this](Trial& trial, const Damage&) {
    trial.files = {path("damaged.dat")};
    mainWindow->menus.openAction->trigger();
    if (mainWindow->activeLayout() == nullptr) {
      EXPECT_FALSE(trial.shownTexts.isEmpty()) << "a file that is not opened needs a message";
      return;
    }
    trial.shownTexts.clear();
    trial.files = {path("kept.mem")};
    layout().saveDumpAs(DumpSource::Setup);
    trial.files = {path("kept.dat")};
    layout().saveAs();
    const QString kept = devices();
    mainWindow->menus.closeAction->trigger();

    trial.files = {path("kept.dat")};
    mainWindow->menus.openAction->trigger();
    EXPECT_EQ(trial.shownTexts.join(u'\n'), "");
    EXPECT_EQ(devices(), kept);
    mainWindow->menus.closeAction->trigger();
  });
}

// forEachDamage() calls startProgram with each damaged form of a file: cut off, garbled, with impossible numbers.
// forEachDamagedPort() does so with the port settings in TolvIta.ini. Both fail the test if startProgram throws an
// error, or ends the program without a message box.
TEST_F(DamageTest, SettingsAndMessagesLetTheProgramStartOrSayWhyNot) {
  folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =ENG\r\n");
  const auto startProgram = [](Trial&, const auto&...) {
    const auto [words, line] = loadSettings();
    MainWindow window(words, line);
    window.show();
    window.menus.newLayoutAction->trigger();
  };
  for (const char* const name : {"TolvLang.ini", "Keystrel/TolvENG.mes"})
    forEachDamage(path(name), {}, startProgram);
  common::testing::forEachDamagedPort(folder.suite(), keyboard.devicePath(), startProgram);
}

}  // namespace
}  // namespace keyboard_setup

#include <QProcess>
#include <QSerialPort>

#include "common/tests/cutoff.h"
#include "devices/serialport.h"
#include "keyboard_setup/tests/desk.h"
#include "platform/testing/damage.h"

namespace keyboard_setup {
namespace {

TEST_F(KeyboardTest, EachScanOpensASetupOfItsOwn) {
  start();
  press(scanKeyboard);
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration 1");
  press(scanKeyboard);
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration 2");
}

TEST_F(KeyboardTest, AScanFillsTheActiveSetupIfThatIsEmpty) {
  start();
  press(newSetup);
  press(newSetup);
  press(scanKeyboard);
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration 2");
  EXPECT_EQ(devices(), allDevices);
}

TEST_F(KeyboardTest, AQuadrupleKeyGoesIntoTheFlashAndComesBack) {
  start();
  press(scanKeyboard);
  editKeys(Picture::Extension, [](KeyMapWindow& window) {
    click(window.keys[0]);
    click(shapeOption(window, key::quadruple));
    click(window.exit);
  });
  const QByteArray before = keyboard.flash();
  expectBox(text(flashWritten));
  press(writeKeyboard);
  press(scanKeyboard);
  const QByteArray firstRow = "40111111", nextRow = "001";  // 4 is the large key, and 0 a place that it covers
  EXPECT_EQ(layout().chain().record(Kind::Extension).keyMap.first(11), firstRow + nextRow);

  // A key's shape is in the pointers to the keys. All else in the flash stays.
  constexpr int keyPointers = 256, endOfKeyPointers = 768;
  EXPECT_EQ(keyboard.flash().first(keyPointers), before.first(keyPointers));
  EXPECT_EQ(keyboard.flash().mid(endOfKeyPointers), before.mid(endOfKeyPointers));
}

TEST_F(KeyboardTest, VerifyTellsWhereTheFlashDiffersUntilTheSetupIsWritten) {
  start();
  press(scanKeyboard);
  enlargeFirstKey(Picture::Extension);
  expectBox(text(firstDifferenceAt) + " 0202 (hex)");  // the pointer of a key that the large one covers
  press(verifyKeyboard);
  expectBox(text(flashWritten));
  press(writeKeyboard);
  expectBox(text(noDifference));
  press(verifyKeyboard);
}

TEST_F(KeyboardTest, TheFlashThatWasVerifiedCanBeDumped) {
  start();
  press(scanKeyboard);
  enlargeFirstKey(Picture::Extension);
  expectBox(text(firstDifferenceAt) + " 0202 (hex)");
  press(verifyKeyboard);
  tool(dumpVerifiedFlash)->trigger();
  EXPECT_EQ(tool(saveDump)->text(), "Upload dump");
  answerFileBox(path("read.mem"));
  press(saveDump);
  EXPECT_TRUE(folder.read("read.mem").contains("\r\n0200:00 14 A0 13 00 "));  // the setup has 00 01 at 0202
}

TEST_F(KeyboardTest, ASetupIsWrittenWithoutTheOtherModulesIfTheUserAgrees) {
  start();
  makeSetup({addMainKeyboard, addCardReader});
  const QByteArray before = keyboard.flash();
  expectBox("Not in the setup: Extension keyboard, Chip card unit", Reply::No);
  press(writeKeyboard);
  EXPECT_TRUE(keyboard.flash() == before);
  expectBox(text(writeAllTheSame), Reply::Yes);
  expectBox(text(flashWritten));
  press(writeKeyboard);
  QByteArray expected = simulator::factoryFlash(codesOf("main display lock reader"));
  const int howItCameAbout = 6;
  expected[howItCameAbout] = '1';  // composed, and not scanned
  EXPECT_TRUE(keyboard.flash() == expected);
}

TEST_F(KeyboardTest, ARescanTakesTheAttachedModulesIntoTheOpenSetup) {
  keyboard.flash() = simulator::factoryFlash(codesOf("main display lock reader"));  // without the keys of the others
  start();
  makeSetup({addMainKeyboard, addCardReader});
  answerFileBox(path("shop.dat"));
  press(saveSetupAs);
  expectBox(text(flashDiffers));
  press(rescanKeyboard);
  EXPECT_EQ(devices(), allDevices);
  EXPECT_EQ(layout().windowTitle(), path("shop.dat"));
  EXPECT_TRUE(layout().hasChanges());
}

// The flash was written for one chain, and since then the modules have changed. The user scans the keyboard, saves and
// opens the file, and writes it. Then the flash must hold the former keys of each module that is still attached.
TEST_F(KeyboardTest, EveryKeyOutlivesAChangeOfTheChain) {
  start();
  const struct {
    const char *writtenFor, *attached;
    std::vector<Message> boxes;  // all that the user is told meanwhile
  } changes[] = {
      {"main display lock reader", allDevices, {flashDiffers, flashWritten}},
      {allDevices, "main display lock extension chipcard", {flashDiffers, flashWritten}},
      {allDevices, "main extension reader chipcard", {flashDiffers, fileImpliesKeyLock, modulesDiffer, flashWritten}},
      {allDevices, "main dark-display lock extension reader1+2 chipcard", {flashWritten}},
      {allDevices, "main display lock chipcard reader extension", {flashDiffers, flashWritten}},
      {"", allDevices, {flashDiffers, flashWritten}},  // erased
  };
  for (const auto& [writtenFor, attached, boxes] : changes) {
    simulator::Keyboard changed(codesOf(attached));
    const Chain former = chainWithChangedKeys(codesOf(writtenFor));
    Configuration written;
    written.setChain(former);
    std::ranges::copy(written.setupImage(), changed.flash().begin());
    if (former.isEmpty())
      changed.flash().fill('\xFF');
    plugIn(changed.terminal());

    platform::testing::Trial user(QString(writtenFor) + " > " + attached);
    user.files = {path("shop.dat"), path("shop.dat")};
    const Menus& menus = mainWindow->menus;
    for (QAction* item : {menus.scan, menus.save, menus.close, menus.open, menus.writeKeyboard, menus.close})
      item->trigger();
    ASSERT_EQ(user.shownTexts.size(), boxes.size()) << user.shownTexts.join(u'|').toStdString();
    for (std::size_t index = 0; index < boxes.size(); ++index)
      EXPECT_TRUE(user.shownTexts[qsizetype(index)].startsWith(text(boxes[index])));

    Chain expected = reportedChain(changed.chain(), {});
    expected.copySettingsFrom(former);
    Image flash;
    std::ranges::copy(changed.flash(), flash.begin());
    EXPECT_EQ(configurationText(reportedChain(changed.chain(), flash)), configurationText(expected));
  }
}

TEST_F(KeyboardTest, SavingSaysOnceWhatTheFileCannotHold) {
  start();
  constexpr int pointersOfChipCardUnit = 640, itsFirstSwitch = 40;
  const QByteArray off("\x00\x01", 2);
  keyboard.flash().replace(pointersOfChipCardUnit + itsFirstSwitch, off.size(), off);
  press(scanKeyboard);
  answerFileBox(path("shop.dat"));
  expectBox(text(fileImpliesSwitchOn));
  press(saveSetup);
  press(saveSetup);
}

TEST_F(KeyboardTest, ARescanOfAnErasedFlashKeepsTheKeysOfTheOpenSetup) {
  start();
  press(scanKeyboard);
  switchFirstKeyOff(Picture::Extension);
  const Chain edited = layout().chain();
  keyboard.flash().fill('\xFF');
  expectBox(text(flashDiffers));
  press(rescanKeyboard);
  EXPECT_TRUE(layout().chain() == edited && layout().hasChanges());
}

TEST_F(KeyboardTest, VerifyNamesWhatIsAttachedOtherwise) {
  start();
  press(scanKeyboard);
  simulator::Keyboard other(codesOf("main dark-display reader extension chipcard"));
  other.flash() = keyboard.flash();
  plugIn(other.terminal());
  expectBox(text(modulesDiffer) + "\r\nNot attached: Key lock\r\n" +
            "Attached in this order: Main keyboard, Magnetic card reader, Extension keyboard, Chip card unit\r\n" +
            "Set otherwise in the keyboard: LCD (unlit)");
  press(verifyKeyboard);
  const int inDeviceList = 0x82;
  other.flash()[inDeviceList] = 0;
  expectBox(text(firstDifferenceAt) + " 0082 (hex)\r\n\r\n" + text(modulesDiffer));
  press(verifyKeyboard);
}

TEST_F(KeyboardTest, ARescanNamesTheModulesThatLeaveTheSetup) {
  start();
  press(scanKeyboard);
  simulator::Keyboard other(codesOf("main dark-display reader extension chipcard"));
  other.flash() = keyboard.flash();
  plugIn(other.terminal());
  // The flash was written for the former modules, so it differs from the new setup.
  expectBox(text(modulesLeftSetup) + "\r\nNot attached: Key lock\r\n\r\n" + text(flashDiffers));
  press(rescanKeyboard);
  EXPECT_EQ(devices(), "main dark-display reader extension chipcard");
}

TEST_F(KeyboardTest, NobodyElseUsesTheLineThatTheWizardHas) {
  start();
  makeSetup({addMainKeyboard});
  const EepromWizard& wizard = openWizardAt(EepromWizard::LineOpen);
  for (const char* command : {writeKeyboard, verifyKeyboard, rescanKeyboard, scanKeyboard}) {
    expectBox(text(wizardHasLine));
    press(command);
  }

  // A new setup gets the same line, COM1, and can use it as soon as the wizard is closed.
  press(newSetup);
  EXPECT_EQ(layout().line.number, 1);
  click(wizard.cancel);
  press(scanKeyboard);
  EXPECT_EQ(devices(), allDevices);
}

TEST_F(KeyboardTest, ARescanKeepsWhatOnlyTheFileKnows) {
  start();
  press(scanKeyboard);
  answerFileBox(path("shop.dat"));
  press(saveSetup);
  QByteArray file = folder.read("shop.dat");
  for (const auto& [from, to] :
       {std::pair{"Fiscal = YES", "Fiscal = NO "}, {"Autoread = ON ", "Track2Sep = ;\r\nAutoread = OFF"}}) {
    ASSERT_TRUE(file.contains(from));
    file.replace(from, to);
  }
  folder.write("shop.dat", file);
  answerFileBox(path("shop.dat"));
  press(openSetup);
  expectBox(text(flashWritten));
  press(writeKeyboard);
  press(rescanKeyboard);  // finds no difference to what it has just written
  EXPECT_FALSE(layout().hasChanges());
  press(saveSetup);
  EXPECT_EQ(folder.read("shop.dat"), file);
}

TEST_F(KeyboardTest, ARescanAsksBeforeItReplacesChanges) {
  start();
  press(scanKeyboard);
  answerFileBox(path("shop.dat"));
  press(saveSetup);
  const QByteArray saved = folder.read("shop.dat");
  layout().row().select(Kind::ChipCardUnit);
  expectBox(text(deleteChangedModule), Reply::Yes);  // it has its switches from the keyboard
  mainWindow->menus.remove->trigger();
  expectBox(text(saveChanges), Reply::Cancel);
  press(rescanKeyboard);
  EXPECT_EQ(devices(), "main display lock extension reader");
  expectBox(text(saveChanges), Reply::No);
  press(rescanKeyboard);
  EXPECT_EQ(devices(), allDevices);
  press(saveSetup);
  EXPECT_EQ(folder.read("shop.dat"), saved);
}

TEST_F(KeyboardTest, WhatOnlyADamagedFileKnowsStaysUnsavedAfterARescan) {
  start();
  press(scanKeyboard);
  answerFileBox(path("shop.dat"));
  press(saveSetup);
  folder.write("cut.dat", folder.read("shop.dat").replace("Fiscal = YES", "Fiscal = NO ").chopped(2));
  answerFileBox(path("cut.dat"));
  expectBox(text(endMissing));
  expectBox(text(keepWhatWasRead), Reply::Yes);
  press(openSetup);

  // The rescan brings the removed unit back. "Fiscal = NO" is in no intact file yet, so the setup still has changes.
  layout().row().select(Kind::ChipCardUnit);
  mainWindow->menus.remove->trigger();
  expectBox(text(saveChanges), Reply::No);
  press(rescanKeyboard);
  EXPECT_TRUE(layout().hasChanges());
}

TEST_F(KeyboardTest, WhatFailsLeavesTheSetupAndGivesTheMenusBack) {
  start();
  press(scanKeyboard);
  const auto both = [this](Message reason, Message outcome) { return text(reason) + " \r\n\r\n" + text(outcome); };
  const simulator::Keyboard::Fault silence{.kind = Fault::Silence, .times = -1};
  const simulator::Keyboard::Fault devicesRefused{.kind = Fault::Refuse, .command = askDevices};
  const simulator::Keyboard::Fault faultyKeyboard{.kind = Fault::Status8};
  const simulator::Keyboard::Fault blockSpoiled{.kind = Fault::Spoil, .command = writeBlock + "0120"};
  const struct {
    const char* tool;
    simulator::Keyboard::Fault fault;
    QStringList boxes;
  } failures[] = {
      {rescanKeyboard, silence, {both(communicationError, flashNotRead)}},
      {verifyKeyboard, devicesRefused, {both(commandRejected, flashNotRead), text(nothingVerified)}},
      {writeKeyboard, faultyKeyboard, {both(keyboardFaulty, flashNotWritten)}},
      {writeKeyboard, blockSpoiled, {both(readBackDiffers, writingStoppedAt) + " \r\n0120\r\n"}},
  };
  for (const auto& [name, fault, boxes] : failures) {
    keyboard.commands().clear();
    keyboard.inject(fault);
    for (const QString& box : boxes)
      expectBox(box);
    press(name);
    keyboard.clearFaults();
    EXPECT_TRUE(waitFor([this] { return keyboard.commands().back() == giveUpProgramming; })) << name;
    EXPECT_TRUE(tool(writeKeyboard)->isEnabled() && mainWindow->menus.fileMenu->isEnabled()) << name;
    EXPECT_EQ(devices(), allDevices);
  }
}

// The scan runs within press(rescanKeyboard). Meanwhile the user presses Escape and answers the prompt.
TEST_F(KeyboardTest, AnAbortedScanLeavesTheSetupAndGivesTheMenusBack) {
  start();
  press(scanKeyboard);
  keyboard.inject(slowFlash);
  escapeUntilPrompted([this](AbortPrompt& prompt) {
    EXPECT_EQ(prompt.windowTitle(), "Line Scan + Flash Upload");
    EXPECT_EQ(layout().windowTitle(), "Scanning COM1 ...");
    click(prompt.abort);
    EXPECT_FALSE(layout().close());  // the scan has yet to notice
  });
  expectBox(text(userAborted));
  press(rescanKeyboard);
  EXPECT_TRUE(waitFor([this] { return keyboard.commands().back() == giveUpProgramming; }));
  EXPECT_TRUE(tool(writeKeyboard)->isEnabled() && mainWindow->menus.fileMenu->isEnabled());
  EXPECT_EQ(devices(), allDevices);
  EXPECT_EQ(mainWindow->status->operation->text(), "");
}

// The transfer is the scan within press(scanKeyboard). The locks are checked when Escape has interrupted it.
TEST_F(KeyboardTest, ATransferLocksAllElse) {
  start();
  press(newSetup);
  const LayoutWindow& other = layout();
  press(newSetup);
  keyboard.inject(slowFlash);
  escapeUntilPrompted([&](AbortPrompt& prompt) {
    EXPECT_FALSE(other.isEnabled() || tool(newSetup)->isEnabled() || mainWindow->menus.save->isEnabled());
    EXPECT_TRUE(mainWindow->status->line->isEnabled());
    EXPECT_FALSE(mainWindow->close());
    keyboard.clearFaults();
    click(prompt.proceed);
  });
  press(scanKeyboard);
  EXPECT_TRUE(other.isEnabled());
  EXPECT_FALSE(mainWindow->status->line->isEnabled());
}

// The scan runs within press(scanKeyboard). Meanwhile the user presses Escape three times: he lets the scan proceed,
// then turns to the main window, and leaves the third prompt open until the scan has ended.
TEST_F(KeyboardTest, ATransferGoesOnWhenTheUserSaysSoOrTurnsToAnotherWindow) {
  start();
  press(newSetup);
  keyboard.inject(slowFlash);
  escapeUntilPrompted([this](AbortPrompt& first) {
    click(first.proceed);
    escapeUntilPrompted([this](AbortPrompt& second) {
      EXPECT_TRUE(QTest::qWaitForWindowActive(&second));
      mainWindow->activateWindow();
      EXPECT_TRUE(waitFor([this] { return !mainWindow->status->prompt(); }, 1000));
      escapeUntilPrompted([this](AbortPrompt&) { keyboard.clearFaults(); });  // the end of the transfer closes this one
    });
  });
  press(scanKeyboard);
  EXPECT_EQ(devices(), allDevices);
  EXPECT_FALSE(mainWindow->status->prompt());
}

TEST_F(KeyboardTest, EveryStepOfTheWizardFitsIntoItsWindow) {
  start();
  press(newSetup);
  for (const auto step :
       {EepromWizard::Warning, EepromWizard::Cabling, EepromWizard::LineOpen, EepromWizard::Modules}) {
    EepromWizard& wizard = openWizardAt(step);
    ASSERT_EQ(wizard.step(), step);
    QCoreApplication::processEvents();
    savePicture(wizard, QStringLiteral("keystrel-wizard%1").arg(int(step)), "ENG");
    EXPECT_EQ(cutOffTexts(wizard), QStringList());
  }
}

TEST_F(KeyboardTest, TheWizardShowsWhatEachModuleIs) {
  const int otherSpeedThanTheLines = 4800;  // which the wizard finds
  const simulator::Keyboard slow(codesOf("main display lock reader"), otherSpeedThanTheLines);
  plugIn(slow.terminal());
  start();
  press(newSetup);
  const IdentityPage& page = *openWizardAt(EepromWizard::Modules).identities;
  QStringList names;
  for (const QLabel* label : page.devices)
    names << label->text();
  EXPECT_EQ(names.join(u'|'), "QK96CM|LCD|KEYLOCK|MCR 1+2+3||");
  // Behind AA 55 stand the codes of the main keyboard (D6), its display (17) and its key lock (04).
  EXPECT_EQ(page.blocks[0]->text(), "AA  55  D6  17  00  00  04  00  ");
  const int behindTheLast = 4;
  EXPECT_FALSE(page.newDevices[behindTheLast]->isEnabled());
}

TEST_F(KeyboardTest, TheWizardChangesTheTracksOfACardReader) {
  const int otherSpeedThanTheLines = 4800;  // which the wizard finds
  simulator::Keyboard slow(codesOf("main display lock reader"), otherSpeedThanTheLines);
  plugIn(slow.terminal());
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  const int reader = 3;
  QComboBox* newDevice = wizard.identities->newDevices[reader];
  newDevice->setCurrentText("MCR 1+2+3");  // which it is already
  EXPECT_FALSE(wizard.write->isEnabled());
  newDevice->setCurrentText("MCR 2+3");
  slow.commands().clear();
  expectBox("Module EEPROM data has been updated");
  click(wizard.write);
  const QByteArray writeToReader = QByteArray::fromHex("03 FA 00 AA"),
                   tracks2And3 = QByteArray::fromHex("AA 55 00 00 00 02 00 00");
  EXPECT_EQ(slow.commands().front(), writeToReader + tracks2And3);
  EXPECT_EQ(wizard.identities->devices[reader]->text(), "MCR 2+3");

  click(wizard.cancel);
  press(scanKeyboard);
  EXPECT_EQ(devices(), "main display lock reader2+3");
}

TEST_F(KeyboardTest, TheWizardReadsAnewForWhoComesBackFromTheMainWindow) {
  simulator::Keyboard alone(codesOf("main"));
  plugIn(alone.terminal());
  start();
  press(newSetup);
  EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  alone.commands().clear();
  mainWindow->activateWindow();
  ASSERT_TRUE(waitFor([this] { return mainWindow->isActiveWindow(); }));
  EXPECT_TRUE(alone.commands().empty());
  wizard.activateWindow();
  EXPECT_TRUE(waitFor([&] { return !alone.commands().empty(); }));
  EXPECT_EQ(wizard.identities->devices[0]->text(), "QK96CM");
}

TEST_F(KeyboardTest, TheWizardKeepsAChoiceWhenItReadsTheModulesAgain) {
  start();
  press(newSetup);
  EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  const int reader = 4;
  QComboBox* choice = wizard.identities->newDevices[reader];
  choice->setCurrentText("MCR 1+2");
  const auto goBackAndForth = [&] {
    click(wizard.previous);
    click(wizard.next);
  };
  const auto visitTheMainWindow = [&] {
    mainWindow->activateWindow();
    ASSERT_TRUE(waitFor([this] { return mainWindow->isActiveWindow(); }));
    keyboard.commands().clear();
    wizard.activateWindow();
    ASSERT_TRUE(waitFor([this] { return !keyboard.commands().empty(); }));
  };
  const auto writeInVain = [&] {
    keyboard.inject(everyModuleRefuses);
    expectBox("MID NAK response indicates LRC error");
    expectBox("Communications error encountered during EEPROM write");
    expectBox("No MID modules found");
    click(wizard.write);
    keyboard.clearFaults();
    expectFreeAtCabling(wizard);
    continueTo(EepromWizard::Modules, wizard);
  };
  const std::pair<const char*, std::function<void()>> waysToReadAgain[] = {
      {"back and forth", goBackAndForth}, {"main window", visitTheMainWindow}, {"failed writing", writeInVain}};
  for (const auto& [way, readAgain] : waysToReadAgain) {
    SCOPED_TRACE(way);
    readAgain();
    EXPECT_EQ(wizard.identities->devices[reader]->text(), "MCR 1+2+3");
    EXPECT_EQ(choice->currentText(), "MCR 1+2");
    EXPECT_TRUE(wizard.write->isEnabled());
  }
}

TEST_F(KeyboardTest, TheWizardAsksBeforeAChoiceIsLost) {
  start();
  press(newSetup);
  EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  const int reader = 4;
  wizard.identities->newDevices[reader]->setCurrentText("MCR 1+2");
  const std::array<std::function<void()>, 3> exits{[&] { wizard.close(); }, [&] { click(wizard.cancel); },
                                                   [&] { mainWindow->close(); }};
  for (const auto& exit : exits) {
    expectBox("have not been written to the modules", Reply::No);
    exit();
    ASSERT_TRUE(mainWindow->isVisible() && mainWindow->wizard());
  }
  expectBox("have not been written to the modules", Reply::Yes);
  mainWindow->close();
  EXPECT_FALSE(mainWindow->isVisible());
}

TEST_F(KeyboardTest, TheWizardWaitsAtTheCablesForAMissingPort) {
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Cabling);
  plugIn("/nowhere");
  expectBox("Device not available");
  click(wizard.next);
  expectFreeAtCabling(wizard);
  plugIn(keyboard.terminal());
  click(wizard.next);
  EXPECT_EQ(wizard.step(), EepromWizard::LineOpen);
}

TEST_F(KeyboardTest, TheWizardGoesBackToTheCablesWhenNoModuleAnswers) {
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::LineOpen);
  keyboard.inject(everyModuleRefuses);
  expectBox("No MID modules found");
  click(wizard.next);
  expectFreeAtCabling(wizard);
}

TEST_F(KeyboardTest, TheWizardGoesBackToTheCablesWhenTheUserEndsItsSearch) {
  start();
  press(newSetup);
  EepromWizard& wizard = openWizardAt(EepromWizard::LineOpen);
  keyboard.inject(everyModuleRefuses);  // which makes the search long
  escapeUntilPrompted([&](AbortPrompt& prompt) {
    EXPECT_FALSE(wizard.previous->isEnabled() || wizard.cancel->isEnabled() || wizard.close());
    click(prompt.abort);
  });
  click(wizard.next);
  expectFreeAtCabling(wizard);
}

TEST_F(KeyboardTest, TheWizardClosesWhenAnotherProgramHasItsPort) {
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Cabling);
  const auto taken = devices::openSerial(keyboard.terminal(), {});
  expectBox("Unable to open serial line");
  click(wizard.next);
  EXPECT_FALSE(mainWindow->wizard());
}

TEST_F(KeyboardTest, TheSimulatorIsCom1OnlyWhileItRuns) {
  for (const QByteArray before : {"[A]\r\nB=1\r\n[PORT SETTING]\r\nPORT=COM1\r\n",
                                  "[SERIAL DEVICES]\r\nCOM1=/dev/ttyUSB0\r\n[PORT SETTING]\r\nPORT=COM1\r\n"}) {
    folder.write("TolvIta.ini", before);
    QProcess simulator;
    simulator.start(platform::testing::inBuild("suite/Simulatore/keyboard_simulator"), {"--suite", folder.suite()});
    ASSERT_TRUE(simulator.waitForReadyRead());
    EXPECT_TRUE(PosLine(1).isUsable());
    EXPECT_TRUE(folder.read("TolvIta.ini").endsWith("[PORT SETTING]\r\nPORT=COM1\r\n"));
    simulator.terminate();
    ASSERT_TRUE(simulator.waitForFinished());
    EXPECT_EQ(folder.read("TolvIta.ini"), before);
  }
}

}  // namespace
}  // namespace keyboard_setup

#include <QProcess>
#include <QSerialPort>

#include "common/tests/cutoff.h"
#include "devices/serialport.h"
#include "keyboard_setup/tests/desk.h"
#include "platform/testing/damage.h"

namespace keyboard_setup {
namespace {

// The flash of a keyboard that was set up with this chain; erased for an empty chain.
QByteArray flashFor(const Chain& chain) {
  if (chain.isEmpty())
    return QByteArray(flash::size, '\xFF');
  Configuration setup;
  setup.setChain(chain);
  return {reinterpret_cast<const char*>(setup.setupImage().data()), flash::size};
}

Chain scannedChain(simulator::Keyboard& keyboard) {
  FlashImage image;
  std::ranges::copy(keyboard.flash(), image.begin());
  return reportedChain(keyboard.chain(), image);
}

class WizardTest : public KeyboardTest {
 protected:
  static constexpr int reader = 4;  // its row on the page of the modules

  // The user chooses other tracks for the card reader than it has, but does not write them yet.
  EepromWizard& openWizardAndChooseTracks1And2() {
    press(newSetup);
    EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
    wizard.identities->newDevices[reader]->setCurrentText("MCR 1+2");
    return wizard;
  }

  static void expectTracks1And2StillChosen(const EepromWizard& wizard) {
    EXPECT_EQ(wizard.identities->devices[reader]->text(), "MCR 1+2+3");
    EXPECT_EQ(wizard.identities->newDevices[reader]->currentText(), "MCR 1+2");
    EXPECT_TRUE(wizard.write->isEnabled());
  }
};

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
  press(newSetup);  // becomes the active one
  press(scanKeyboard);
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration 2");
  EXPECT_EQ(devices(), allDevices);
}

// In a key map, 4 is a key that takes two by two places, 0 a place that a larger key covers, and 1 a single key.
TEST_F(KeyboardTest, AQuadrupleKeyGoesIntoTheFlashAndComesBack) {
  start();
  press(scanKeyboard);
  editKeys(Picture::Extension, [](KeyMapWindow& window) {
    click(window.keys[0]);
    click(shapeOption(window, key::quadruple));
    click(window.exit);
  });
  expectBox(text(flashWritten));
  press(writeKeyboard);
  press(scanKeyboard);  // into a new setup
  const QByteArray firstRow = "40111111", beginningOfNextRow = "001";
  EXPECT_EQ(layout().chain().record(Kind::Extension).keyMap.first(11), firstRow + beginningOfNextRow);
}

// The flash has a pointer to each key, and the shape of the key is a part of the pointer.
TEST_F(KeyboardTest, AnEnlargedKeyChangesOnlyThePointersInTheFlash) {
  start();
  press(scanKeyboard);
  enlargeFirstKey(Picture::Extension);
  const QByteArray before = keyboard.flash();
  expectBox(text(flashWritten));
  press(writeKeyboard);
  constexpr int pointers = 256, endOfPointers = 768;
  EXPECT_EQ(keyboard.flash().first(pointers), before.first(pointers));
  EXPECT_EQ(keyboard.flash().mid(endOfPointers), before.mid(endOfPointers));
}

// The user enlarges a key of the setup after the scan. The large key covers others, whose pointers now differ from
// those in the keyboard's flash.
TEST_F(KeyboardTest, VerifyTellsWhereTheFlashDiffersUntilTheSetupIsWritten) {
  start();
  press(scanKeyboard);
  enlargeFirstKey(Picture::Extension);
  const QString pointerOfCoveredKey = "0202";
  expectBox(text(firstDifferenceAt) + " " + pointerOfCoveredKey + " (hex)");
  press(verifyKeyboard);
  expectBox(text(flashWritten));
  press(writeKeyboard);
  expectBox(text(noDifference));
  press(verifyKeyboard);
}

// The user enlarges a key of the setup after the scan. The setup then has 00 01 at the address 0202, the pointer of a
// key that the large one covers. The keyboard's flash still has 13 00 there, and this must be in the dump.
TEST_F(KeyboardTest, TheFlashThatWasVerifiedCanBeDumped) {
  start();
  press(scanKeyboard);
  enlargeFirstKey(Picture::Extension);
  expectBox(text(firstDifferenceAt) + " 0202 (hex)");
  press(verifyKeyboard);
  tool(dumpVerifiedFlash)->trigger();
  answerFileBox(path("read.mem"));
  press(saveDump);
  const QByteArray unchangedPointerAt0200 = "14 A0 ", pointerAt0202 = "13 00";
  EXPECT_EQ(dumpedBytes("read.mem", 0x200, 4), unchangedPointerAt0200 + pointerAt0202);
}

// The keyboard has all modules. The setup lacks the extension and the chip-card unit; its display and its key lock come
// with the main keyboard.
TEST_F(KeyboardTest, ASetupIsWrittenWithoutTheOtherModulesIfTheUserAgrees) {
  start();
  makeSetup({addMainKeyboard, addCardReader});
  const QByteArray before = keyboard.flash();
  expectBox("Not in the setup: Extension keyboard, Chip card unit", Reply::No);
  press(writeKeyboard);
  EXPECT_TRUE(keyboard.flash() == before) << "written although the user said no";

  expectBox(text(writeAllTheSame), Reply::Yes);
  expectBox(text(flashWritten));
  press(writeKeyboard);
  QByteArray expected = simulator::factoryFlash(codesOf("main display lock reader"));
  const int howItCameAbout = 6;
  expected[howItCameAbout] = '1';  // composed, and not scanned
  EXPECT_TRUE(keyboard.flash() == expected) << "the flash must be that of the setup's modules";
}

// An extension and a chip-card unit have been attached since the keyboard's flash was written, and the open setup lacks
// them too. The rescan adds them to the setup, which then differs from the flash and from its file.
TEST_F(KeyboardTest, ARescanTakesTheAttachedModulesIntoTheOpenSetup) {
  keyboard.flash() = simulator::factoryFlash(codesOf("main display lock reader"));
  start();
  makeSetup({addMainKeyboard, addCardReader});
  answerFileBox(path("shop.dat"));
  press(saveSetupAs);
  expectBox(text(flashDiffers));
  press(rescanKeyboard);
  EXPECT_EQ(devices(), allDevices);
  EXPECT_TRUE(layout().hasChanges()) << "the file lacks the added modules";
  EXPECT_EQ(layout().windowTitle(), path("shop.dat")) << "the setup still belongs to its file";
}

// The modules of a keyboard have changed since its flash was written. The user scans the keyboard, saves the setup,
// opens the file and writes it to the keyboard. Then the flash must hold the former keys of each module that is still
// attached.
TEST_F(KeyboardTest, EveryKeyOutlivesAChangeOfTheChain) {
  start();
  // After the scan the user is told that the flash was written for other modules, and at the end that it is written.
  const std::vector<Message> usualBoxes{flashDiffers, flashWritten};
  const struct {
    const char *change, *writtenFor, *attached;
    std::vector<Message> boxes;
  } changes[] = {
      {"modules were added", "main display lock reader", allDevices, usualBoxes},
      {"the reader was removed", allDevices, "main display lock extension chipcard", usualBoxes},
      // In a setup file the main keyboard always has a key lock. The user is told so when he saves the setup, and asked
      // before he writes it.
      {"display and key lock were removed",
       allDevices,
       "main extension reader chipcard",
       {flashDiffers, fileImpliesKeyLock, modulesDiffer, flashWritten}},
      // The flash does not hold the display's light and the reader's tracks, so it does not differ.
      {"display and reader were replaced",
       allDevices,
       "main dark-display lock extension reader1+2 chipcard",
       {flashWritten}},
      {"the order was changed", allDevices, "main display lock chipcard reader extension", usualBoxes},
      {"the flash was erased", "", allDevices, usualBoxes},
  };
  for (const auto& [change, writtenFor, attached, boxes] : changes) {
    const Chain former = chainWithChangedKeys(codesOf(writtenFor));
    simulator::Keyboard changed(codesOf(attached));
    changed.flash() = flashFor(former);
    plugIn(changed.terminal());

    platform::testing::Trial user(change);
    user.files = {path("shop.dat"), path("shop.dat")};
    const Menus& menus = mainWindow->menus;
    for (QAction* item : {menus.scan, menus.save, menus.close, menus.open, menus.writeKeyboard, menus.close})
      item->trigger();
    ASSERT_EQ(user.shownTexts.size(), boxes.size()) << user.shownTexts.join(u'|').toStdString();
    for (std::size_t index = 0; index < boxes.size(); ++index)
      EXPECT_TRUE(user.shownTexts[qsizetype(index)].startsWith(text(boxes[index])));

    Chain expected = newChain(changed.chain());
    expected.copySettingsFrom(former);
    EXPECT_EQ(configurationText(scannedChain(changed)), configurationText(expected));
  }
}

// A switch of the keyboard's chip-card unit is off. A setup file cannot hold that, and the user is told so.
TEST_F(KeyboardTest, SavingSaysOnceWhatTheFileCannotHold) {
  start();
  constexpr int pointersOfChipCardUnit = 640, itsFirstSwitch = 40;
  const QByteArray off("\x00\x01", 2);
  keyboard.flash().replace(pointersOfChipCardUnit + itsFirstSwitch, off.size(), off);
  press(scanKeyboard);
  answerFileBox(path("shop.dat"));
  expectBox(text(fileImpliesSwitchOn));
  press(saveSetup);
  press(saveSetup);  // must bring no box
}

TEST_F(KeyboardTest, ARescanOfAnErasedFlashKeepsTheKeysOfTheOpenSetup) {
  start();
  press(scanKeyboard);
  switchFirstKeyOff(Picture::Extension);
  const Chain edited = layout().chain();
  keyboard.flash().fill('\xFF');
  expectBox(text(flashDiffers));
  press(rescanKeyboard);
  EXPECT_TRUE(layout().chain() == edited) << "the setup has other keys than before";
  EXPECT_TRUE(layout().hasChanges()) << "the setup counts as saved";
}

// The setup has a main keyboard with a lit display and a key lock, an extension, a card reader and a chip-card unit, in
// this order.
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
}

// After the scan another keyboard is plugged in, which has neither the same flash nor the same modules.
TEST_F(KeyboardTest, VerifyNamesTheFirstByteThatDiffersAndThenTheModules) {
  start();
  press(scanKeyboard);
  simulator::Keyboard other(codesOf("main dark-display reader extension chipcard"));
  other.flash() = keyboard.flash();
  const int changedByte = 0x82;
  other.flash()[changedByte] = 0;
  plugIn(other.terminal());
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
  openWizardAt(EepromWizard::LineOpen);
  for (const char* command : {writeKeyboard, verifyKeyboard, rescanKeyboard, scanKeyboard}) {
    expectBox(text(wizardHasLine));
    press(command);
  }
}

// COM1 is the only line that works. A new setup gets it even while the wizard has it.
TEST_F(KeyboardTest, ANewSetupCanUseTheLineAsSoonAsTheWizardIsClosed) {
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::LineOpen);
  press(newSetup);
  EXPECT_EQ(layout().line.number, 1);
  click(wizard.cancel);
  press(scanKeyboard);
  EXPECT_EQ(devices(), allDevices);
}

// A keyboard does not report the settings Fiscal, Track2Sep and Autoread. Here the setup file has unusual ones.
TEST_F(KeyboardTest, ARescanKeepsWhatOnlyTheFileKnows) {
  start();
  scanAndSaveAs("shop.dat");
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

// After the setup was saved, the user removes a module from it. The keyboard still has this module.
TEST_F(KeyboardTest, ARescanAsksBeforeItReplacesChanges) {
  start();
  scanAndSaveAs("shop.dat");
  const QByteArray saved = folder.read("shop.dat");
  layout().row().select(Kind::ChipCardUnit);
  expectBox(text(deleteChangedModule), Reply::Yes);  // to confirm the removal
  mainWindow->menus.remove->trigger();

  expectBox(text(saveChanges), Reply::Cancel);
  press(rescanKeyboard);
  EXPECT_EQ(devices(), "main display lock extension reader") << "the changed setup must stay";

  expectBox(text(saveChanges), Reply::No);
  press(rescanKeyboard);
  EXPECT_EQ(devices(), allDevices) << "the scanned setup must take its place";
  press(saveSetup);
  EXPECT_EQ(folder.read("shop.dat"), saved);
}

// A keyboard does not report the setting "Fiscal = NO". So the setup must count as unsaved until an intact file has it.
TEST_F(KeyboardTest, WhatOnlyADamagedFileKnowsStaysUnsavedAfterARescan) {
  start();
  scanAndSaveAs("shop.dat");
  folder.write("cut.dat", folder.read("shop.dat").replace("Fiscal = YES", "Fiscal = NO ").chopped(2));
  answerFileBox(path("cut.dat"));
  expectBox(text(endMissing));
  expectBox(text(keepWhatWasRead), Reply::Yes);
  press(openSetup);

  // A rescan that finds no difference would leave the setup unsaved anyway, so the user removes a module first.
  layout().row().select(Kind::ChipCardUnit);
  mainWindow->menus.remove->trigger();
  expectBox(text(saveChanges), Reply::No);
  press(rescanKeyboard);
  EXPECT_EQ(devices(), allDevices);
  EXPECT_TRUE(layout().hasChanges());
}

TEST_F(KeyboardTest, WhatFailsLeavesTheSetupAndGivesTheMenusBack) {
  start();
  press(scanKeyboard);
  const auto both = [this](Message reason, Message outcome) { return text(reason) + " \r\n\r\n" + text(outcome); };
  const char* const addressOfSpoiledBlock = "0120";
  const simulator::Keyboard::Fault silence{.kind = Fault::Silence, .times = -1};
  const simulator::Keyboard::Fault devicesRefused{.kind = Fault::Refuse, .command = askDevices};
  const simulator::Keyboard::Fault faultyKeyboard{.kind = Fault::Status8};
  const simulator::Keyboard::Fault blockSpoiled{.kind = Fault::Spoil, .command = writeBlock + addressOfSpoiledBlock};
  const struct {
    const char *name, *button;
    simulator::Keyboard::Fault fault;
    QStringList boxes;
  } failures[] = {
      {"a rescan without an answer", rescanKeyboard, silence, {both(communicationError, flashNotRead)}},
      {"a refusal while the setup is verified",
       verifyKeyboard,
       devicesRefused,
       {both(commandRejected, flashNotRead), text(nothingVerified)}},
      {"writing to a faulty keyboard", writeKeyboard, faultyKeyboard, {both(keyboardFaulty, flashNotWritten)}},
      {"writing a block that arrives spoiled",
       writeKeyboard,
       blockSpoiled,
       {both(readBackDiffers, writingStoppedAt) + " \r\n" + addressOfSpoiledBlock + "\r\n"}},
  };
  for (const auto& [name, button, fault, boxes] : failures) {
    SCOPED_TRACE(name);
    keyboard.commands().clear();
    keyboard.inject(fault);
    for (const QString& box : boxes)
      expectBox(box);
    press(button);
    keyboard.clearFaults();
    EXPECT_TRUE(waitFor([this] { return keyboard.commands().back() == giveUpProgramming; }));
    EXPECT_TRUE(tool(writeKeyboard)->isEnabled());
    EXPECT_TRUE(mainWindow->menus.fileMenu->isEnabled());
    EXPECT_EQ(devices(), allDevices);
  }
}

// The scan runs within press(rescanKeyboard). Meanwhile the user presses Escape and aborts it at the prompt.
TEST_F(KeyboardTest, AnAbortedScanLeavesTheSetupAndGivesTheMenusBack) {
  start();
  press(scanKeyboard);
  keyboard.inject(slowFlash);  // leaves the user time to abort
  expectBox(text(userAborted));
  escapeUntilPrompted([this](AbortPrompt& prompt) {
    EXPECT_EQ(prompt.windowTitle(), "Line Scan + Flash Upload");
    EXPECT_EQ(layout().windowTitle(), "Scanning COM1 ...");
    click(prompt.abort);
    EXPECT_FALSE(layout().close()) << "the scan has yet to notice";
  });
  press(rescanKeyboard);
  EXPECT_TRUE(waitFor([this] { return keyboard.commands().back() == giveUpProgramming; }));
  EXPECT_TRUE(tool(writeKeyboard)->isEnabled());
  EXPECT_TRUE(mainWindow->menus.fileMenu->isEnabled());
  EXPECT_EQ(devices(), allDevices);
  EXPECT_EQ(mainWindow->status->operation->text(), "");
}

// The transfer is the scan within press(scanKeyboard). The locks are checked when Escape has interrupted it.
TEST_F(KeyboardTest, ATransferLocksAllElse) {
  start();
  press(newSetup);
  const LayoutWindow& otherSetup = layout();
  press(newSetup);
  keyboard.inject(slowFlash);
  escapeUntilPrompted([&](AbortPrompt& prompt) {
    EXPECT_FALSE(otherSetup.isEnabled());
    EXPECT_FALSE(tool(newSetup)->isEnabled());
    EXPECT_FALSE(mainWindow->menus.save->isEnabled());
    EXPECT_FALSE(mainWindow->close());
    keyboard.clearFaults();
    click(prompt.proceed);
  });
  press(scanKeyboard);
  EXPECT_TRUE(otherSetup.isEnabled());
}

// The port is in use during the scan within press(scanKeyboard). Escape interrupts the scan for the first check.
TEST_F(KeyboardTest, TheStatusBarShowsThePortInGreyUnlessItIsInUse) {
  start();
  press(newSetup);
  const QLabel* portInStatusBar = mainWindow->status->line;
  keyboard.inject(slowFlash);
  escapeUntilPrompted([&](AbortPrompt& prompt) {
    EXPECT_TRUE(portInStatusBar->isEnabled());
    keyboard.clearFaults();
    click(prompt.proceed);
  });
  press(scanKeyboard);
  EXPECT_FALSE(portInStatusBar->isEnabled());
}

// The scan runs within press(scanKeyboard). Meanwhile the user presses Escape twice. At the first prompt he lets the
// scan proceed. At the second one he turns to the main window, which closes the prompt.
TEST_F(KeyboardTest, ATransferGoesOnWhenTheUserSaysSoOrTurnsToAnotherWindow) {
  start();
  press(newSetup);
  keyboard.inject(slowFlash);
  const auto turnToMainWindow = [this](AbortPrompt& prompt) {
    EXPECT_TRUE(QTest::qWaitForWindowActive(&prompt));
    mainWindow->activateWindow();
    EXPECT_TRUE(waitFor([this] { return !mainWindow->status->prompt(); }, 1000)) << "the prompt stays open";
    keyboard.clearFaults();
  };
  escapeUntilPrompted([&](AbortPrompt& prompt) {
    click(prompt.proceed);
    escapeUntilPrompted(turnToMainWindow);
  });
  press(scanKeyboard);
  EXPECT_EQ(devices(), allDevices);
}

// The scan runs within press(scanKeyboard). Meanwhile the user presses Escape, and does not answer the prompt.
TEST_F(KeyboardTest, ThePromptToAbortClosesWhenTheTransferEnds) {
  start();
  press(newSetup);
  keyboard.inject(slowFlash);
  escapeUntilPrompted([this](AbortPrompt&) { keyboard.clearFaults(); });
  press(scanKeyboard);
  EXPECT_FALSE(mainWindow->status->prompt());
}

TEST_F(KeyboardTest, EveryStepOfTheWizardFitsIntoItsWindow) {
  start();
  press(newSetup);
  for (const auto& [step, name] : {std::pair{EepromWizard::Warning, "the warning"},
                                   {EepromWizard::Cabling, "the cables"},
                                   {EepromWizard::LineOpen, "the open line"},
                                   {EepromWizard::Modules, "the modules"}}) {
    EepromWizard& wizard = openWizardAt(step);
    ASSERT_EQ(wizard.step(), step);
    QCoreApplication::processEvents();
    savePicture(wizard, QStringLiteral("keystrel-wizard%1").arg(int(step)), "ENG");
    EXPECT_EQ(cutOffTexts(wizard), QStringList()) << "do not fit on the page about " << name;
  }
}

// The wizard has a row for each of six addresses. Here the last two belong to no module.
TEST_F(KeyboardTest, TheWizardShowsWhatEachModuleIs) {
  const simulator::Keyboard attached(codesOf("main display lock reader"));
  plugIn(attached.terminal());
  start();
  press(newSetup);
  const IdentityPage& page = *openWizardAt(EepromWizard::Modules).identities;
  QStringList names;
  for (const QLabel* label : page.devices)
    names << label->text();
  const QString mainKeyboard = "QK96CM", display = "LCD", keyLock = "KEYLOCK", reader = "MCR 1+2+3", none = "";
  EXPECT_EQ(names, (QStringList{mainKeyboard, display, keyLock, reader, none, none}));
}

// Behind AA 55 stand the codes of the main keyboard (D6), its display (17) and its key lock (04).
TEST_F(KeyboardTest, TheWizardShowsTheDataOfTheMainKeyboard) {
  start();
  press(newSetup);
  const IdentityPage& page = *openWizardAt(EepromWizard::Modules).identities;
  EXPECT_EQ(page.blocks[0]->text(), "AA  55  D6  17  00  00  04  00  ");
}

TEST_F(KeyboardTest, TheWizardOffersNoChangeBehindTheLastModule) {
  const simulator::Keyboard attached(codesOf("main display lock reader"));
  plugIn(attached.terminal());
  start();
  press(newSetup);
  const IdentityPage& page = *openWizardAt(EepromWizard::Modules).identities;
  const int behindTheLast = 4;
  EXPECT_FALSE(page.newDevices[behindTheLast]->isEnabled());
}

// The line has 9600 baud, but the modules answer only at 4800.
TEST_F(KeyboardTest, TheWizardReadsAndWritesModulesAtTheirOwnSpeed) {
  const simulator::Keyboard slow(codesOf("main display lock reader"), 4800);
  plugIn(slow.terminal());
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  const int reader = 3;
  EXPECT_EQ(wizard.identities->devices[reader]->text(), "MCR 1+2+3");
  wizard.identities->newDevices[reader]->setCurrentText("MCR 2+3");
  expectBox("Module EEPROM data has been updated");
  click(wizard.write);
  EXPECT_EQ(wizard.identities->devices[reader]->text(), "MCR 2+3");
}

// The keyboard has a card reader for all three tracks. The user makes it one for the tracks 2 and 3.
TEST_F(KeyboardTest, TheWizardChangesTheTracksOfACardReader) {
  simulator::Keyboard attached(codesOf("main display lock reader"));
  plugIn(attached.terminal());
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  const int reader = 3;
  wizard.identities->newDevices[reader]->setCurrentText("MCR 2+3");
  attached.commands().clear();
  expectBox("Module EEPROM data has been updated");
  click(wizard.write);
  const QByteArray writeToReader = QByteArray::fromHex("03 FA 00 AA"),
                   tracks2And3 = QByteArray::fromHex("AA 55 00 00 00 02 00 00");
  EXPECT_EQ(attached.commands().front(), writeToReader + tracks2And3);
  EXPECT_EQ(wizard.identities->devices[reader]->text(), "MCR 2+3");

  click(wizard.cancel);
  press(scanKeyboard);
  EXPECT_EQ(devices(), "main display lock reader2+3") << "a scan must find the new reader";
}

TEST_F(WizardTest, TheWizardHasNothingToWriteIfAReaderKeepsItsTracks) {
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  EXPECT_EQ(wizard.identities->devices[reader]->text(), "MCR 1+2+3");
  wizard.identities->newDevices[reader]->setCurrentText("MCR 1+2+3");
  EXPECT_FALSE(wizard.write->isEnabled());
}

TEST_F(KeyboardTest, TheWizardReadsTheModulesAgainWhenTheUserComesBackFromTheMainWindow) {
  simulator::Keyboard alone(codesOf("main"));
  plugIn(alone.terminal());
  start();
  press(newSetup);
  EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  alone.commands().clear();
  mainWindow->activateWindow();
  ASSERT_TRUE(waitFor([this] { return mainWindow->isActiveWindow(); }));
  EXPECT_TRUE(alone.commands().empty()) << "read before the user came back";
  wizard.activateWindow();
  EXPECT_TRUE(waitFor([&] { return !alone.commands().empty(); })) << "not read again";
  const QString nameOfMainKeyboard = "QK96CM";
  EXPECT_EQ(wizard.identities->devices[0]->text(), nameOfMainKeyboard);
}

TEST_F(WizardTest, TheWizardKeepsAChoiceWhenItReadsTheModulesAgain) {
  start();
  EepromWizard& wizard = openWizardAndChooseTracks1And2();
  {
    SCOPED_TRACE("the user goes a page back and forth");
    click(wizard.previous);
    click(wizard.next);
    expectTracks1And2StillChosen(wizard);
  }
  SCOPED_TRACE("the user comes back from the main window");
  mainWindow->activateWindow();
  ASSERT_TRUE(waitFor([this] { return mainWindow->isActiveWindow(); }));
  keyboard.commands().clear();
  wizard.activateWindow();
  ASSERT_TRUE(waitFor([this] { return !keyboard.commands().empty(); }));
  expectTracks1And2StillChosen(wizard);
}

// After the failure the wizard reads the modules, finds none, and goes back to the page about the cables.
TEST_F(WizardTest, TheWizardKeepsAChoiceThatItCouldNotWrite) {
  start();
  EepromWizard& wizard = openWizardAndChooseTracks1And2();
  keyboard.inject(everyModuleRefuses);
  expectBox("MID NAK response indicates LRC error");
  expectBox("Communications error encountered during EEPROM write");
  expectBox("No MID modules found");
  click(wizard.write);
  expectWaitingAtTheCables(wizard);
  keyboard.clearFaults();
  continueTo(EepromWizard::Modules, wizard);
  expectTracks1And2StillChosen(wizard);
}

TEST_F(WizardTest, TheWizardAsksBeforeAChoiceIsLost) {
  start();
  EepromWizard& wizard = openWizardAndChooseTracks1And2();
  const std::pair<const char*, std::function<void()>> exits[] = {
      {"the wizard was closed", [&] { wizard.close(); }},
      {"Cancel was pressed", [&] { click(wizard.cancel); }},
      {"the main window was closed", [&] { mainWindow->close(); }},
  };
  for (const auto& [name, leave] : exits) {
    expectBox("have not been written to the modules", Reply::No);
    leave();
    ASSERT_TRUE(mainWindow->isVisible()) << name;
    ASSERT_TRUE(mainWindow->wizard()) << name;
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
  expectWaitingAtTheCables(wizard);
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
  expectWaitingAtTheCables(wizard);
}

// The wizard searches for modules within click(wizard.next). Meanwhile the user presses Escape and aborts the search.
TEST_F(KeyboardTest, TheWizardGoesBackToTheCablesWhenTheUserEndsItsSearch) {
  start();
  press(newSetup);
  EepromWizard& wizard = openWizardAt(EepromWizard::LineOpen);
  keyboard.inject(everyModuleRefuses);  // which makes the search long
  escapeUntilPrompted([&](AbortPrompt& prompt) {
    EXPECT_FALSE(wizard.previous->isEnabled());
    EXPECT_FALSE(wizard.cancel->isEnabled());
    EXPECT_FALSE(wizard.close()) << "closed during the search";
    click(prompt.abort);
  });
  click(wizard.next);
  expectWaitingAtTheCables(wizard);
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

// The simulator enters its own device for COM1 under [SERIAL DEVICES]. At its end it puts the file back as it was.
TEST_F(KeyboardTest, TheSimulatorIsCom1OnlyWhileItRuns) {
  const std::pair<const char*, QByteArray> files[] = {
      {"a file without devices", "[A]\r\nB=1\r\n[PORT SETTING]\r\nPORT=COM1\r\n"},
      {"a file with another device for COM1",
       "[SERIAL DEVICES]\r\nCOM1=/dev/ttyUSB0\r\n[PORT SETTING]\r\nPORT=COM1\r\n"},
  };
  for (const auto& [name, before] : files) {
    SCOPED_TRACE(name);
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

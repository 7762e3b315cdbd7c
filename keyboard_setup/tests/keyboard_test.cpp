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
  return reportedChain(keyboard.deviceCodes(), image);
}

class WizardTest : public KeyboardTest {
 protected:
  static constexpr int reader = 4;  // its row on the page of the modules

  // The user chooses other tracks for the card reader than it has, but does not write them yet.
  EepromWizard& openWizardAndChooseTracks1And2() {
    press(newSetup);
    EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
    wizard.identityPage->deviceBoxes[reader]->setCurrentText("MCR 1+2");
    return wizard;
  }

  static void expectTracks1And2StillChosen(const EepromWizard& wizard) {
    EXPECT_EQ(wizard.identityPage->deviceLabels[reader]->text(), "MCR 1+2+3");
    EXPECT_EQ(wizard.identityPage->deviceBoxes[reader]->currentText(), "MCR 1+2");
    EXPECT_TRUE(wizard.writeButton->isEnabled());
  }
};

TEST_F(KeyboardTest, EachScanOpensASetupOfItsOwn) {
  start();
  press(scanKeyboard);
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration 1");
  press(scanKeyboard);
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration 2");
}

// The simulated keyboard has a device of every kind.
TEST_F(KeyboardTest, AScanFillsTheActiveSetupIfThatIsEmpty) {
  start();
  press(newSetup);
  press(newSetup);  // the second setup becomes the active one
  press(scanKeyboard);
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration 2");
  EXPECT_EQ(devices(), allDevices);
  EXPECT_TRUE(layout().chainRow().focusedPicture()) << "no module is selected";
}

// The extension has eight keys in a row. In its key map, 4 is a key that takes two by two places, 0 a place that a
// larger key covers, and 1 a single key.
TEST_F(KeyboardTest, AQuadrupleKeyGoesIntoTheFlashAndComesBack) {
  start();
  press(scanKeyboard);
  editKeys(Picture::Extension, [](KeyMapWindow& window) {
    click(window.keyButtons[0]);
    click(shapeOption(window, key::quadruple));
    click(window.exitButton);
  });
  expectBox(text(flashWritten));
  press(writeKeyboard);
  press(scanKeyboard);  // into a new setup
  const QByteArray firstRow = "40111111", secondRow = "00111111";
  EXPECT_EQ(layout().chain().record(Kind::Extension).keyMap.first(2 * 8), firstRow + secondRow);
}

// The flash has a pointer to each key, at the addresses from 256 to 767. The pointer also holds the shape of the key.
TEST_F(KeyboardTest, AnEnlargedKeyChangesOnlyThePointersInTheFlash) {
  start();
  press(scanKeyboard);
  enlargeFirstKey(Picture::Extension);
  const QByteArray before = keyboard.flash();
  expectBox(text(flashWritten));
  press(writeKeyboard);
  constexpr int pointers = 256, endOfPointers = 768;
  EXPECT_EQ(keyboard.flash().first(pointers), before.first(pointers)) << "changed before the pointers";
  EXPECT_EQ(keyboard.flash().mid(endOfPointers), before.mid(endOfPointers)) << "changed behind the pointers";
}

// The user enlarges a key of the setup after the scan. The large key covers three others, whose pointers in the setup
// now differ from those in the keyboard's flash. The first of these pointers has the address 0202.
TEST_F(KeyboardTest, VerifyTellsWhereTheFlashDiffersUntilTheSetupIsWritten) {
  start();
  press(scanKeyboard);
  enlargeFirstKey(Picture::Extension);
  const QString firstPointerThatDiffers = "0202";
  expectBox(text(firstDifferenceAt) + " " + firstPointerThatDiffers + " (hex)");
  press(verifyKeyboard);
  expectBox(text(flashWritten));
  press(writeKeyboard);
  expectBox(text(noDifference));
  press(verifyKeyboard);
}

// Verifying reads the keyboard's flash. The user has enlarged a key of the setup after the scan. So the setup has 00 01
// at the address 0202, the pointer of a key that the large one covers. The keyboard's flash still has 13 00 there, and
// this must be in the dump.
TEST_F(KeyboardTest, TheFlashThatWasVerifiedCanBeDumped) {
  start();
  press(scanKeyboard);
  enlargeFirstKey(Picture::Extension);
  expectBox(text(firstDifferenceAt) + " 0202 (hex)");
  press(verifyKeyboard);
  tool(dumpVerifiedFlash)->trigger();  // from now on saveDump saves the flash, and not the setup
  answerFileBox(path("read.mem"));
  press(saveDump);
  const QByteArray unchangedPointerAt0200 = "14 A0 ", pointerAt0202 = "13 00";
  EXPECT_EQ(dumpedBytes("read.mem", 0x200, 4), unchangedPointerAt0200 + pointerAt0202);
}

// The keyboard has all modules. The setup lacks the extension and the chip-card unit; its display and its key lock come
// with the main keyboard. A box names the two missing modules and asks whether to write the setup all the same.
TEST_F(KeyboardTest, ASetupIsWrittenWithoutTheOtherModulesIfTheUserAgrees) {
  start();
  makeSetup({addMainKeyboard, addCardReader});
  const QByteArray before = keyboard.flash();
  expectBox("Not in the setup: Extension keyboard, Chip card unit", Reply::No);
  press(writeKeyboard);
  EXPECT_TRUE(keyboard.flash() == before) << "written although the user said no";

  expectBox(text(writeAnyway), Reply::Yes);
  expectBox(text(flashWritten));
  press(writeKeyboard);
  QByteArray expected = simulator::factoryFlash(codesOf("main display lock reader"));
  const int scannedOrComposed = 6;  // the byte that tells where a setup comes from: '0' is a scan, '1' the user
  expected[scannedOrComposed] = '1';
  EXPECT_TRUE(keyboard.flash() == expected) << "the flash must be that of the setup's modules";
}

// A scanned setup without a file is kept by the keyboard alone, until another setup is written there. The second setup
// is empty, and the third one lacks two modules.
TEST_F(KeyboardTest, AScannedSetupCountsAsUnsavedWhileTheKeyboardHoldsAnother) {
  start();
  press(scanKeyboard);
  LayoutWindow& scanned = layout();
  press(newSetup);
  const LayoutWindow& empty = layout();
  makeSetup({addMainKeyboard, addCardReader});
  expectBox(text(modulesDiffer), Reply::No);
  press(writeKeyboard);
  EXPECT_FALSE(scanned.hasChanges()) << "nothing was written";

  expectBox(text(modulesDiffer), Reply::Yes);
  expectBox(text(flashWritten));
  press(writeKeyboard);
  EXPECT_TRUE(scanned.hasChanges());
  EXPECT_FALSE(empty.hasChanges()) << "there is nothing to lose";

  scanned.setFocus();
  ASSERT_EQ(&layout(), &scanned);
  expectBox(text(flashWritten));
  press(writeKeyboard);
  EXPECT_FALSE(scanned.hasChanges()) << "the keyboard holds it again";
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
// attached, and the factory's keys of each module that was added.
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
    plugIn(changed.devicePath());

    platform::testing::Trial user(change);              // answers every message box with OK or Yes
    user.files = {path("shop.dat"), path("shop.dat")};  // to save and to open
    const Menus& menus = mainWindow->menus;
    for (QAction* item : {menus.scanAction, menus.saveAction, menus.closeAction, menus.openAction,
                          menus.writeKeyboardAction, menus.closeAction})
      item->trigger();
    ASSERT_EQ(user.shownTexts.size(), boxes.size()) << user.shownTexts.join(u'|').toStdString();
    for (std::size_t index = 0; index < boxes.size(); ++index)
      EXPECT_TRUE(user.shownTexts[qsizetype(index)].startsWith(text(boxes[index]))) << "box " << index;

    Chain expected = newChain(changed.deviceCodes());
    expected.copySettingsFrom(former);
    EXPECT_EQ(configurationText(scannedChain(changed)), configurationText(expected));
  }
}

// A switch of the keyboard's chip-card unit is off: its pointer in the flash is 0001. A setup file cannot hold that,
// and the user is told so when he saves the setup for the first time.
TEST_F(KeyboardTest, SavingSaysOnceWhatTheFileCannotHold) {
  start();
  constexpr int pointersOfChipCardUnit = 640, pointerOfSwitch = pointersOfChipCardUnit + 40;
  const QByteArray off = QByteArray::fromHex("0001");
  keyboard.flash().replace(pointerOfSwitch, off.size(), off);
  press(scanKeyboard);
  answerFileBox(path("shop.dat"));
  expectBox(text(fileImpliesSwitchOn));
  press(saveSetup);
  press(saveSetup);  // must bring no box
}

// An erased flash is full of FF and has no keys. The user has switched a key off before the rescan.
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
// this order. Then another keyboard is plugged in, with the same flash but other modules. The display and the key lock
// are parts of the main keyboard, so the order does not name them.
TEST_F(KeyboardTest, VerifyNamesWhatIsAttachedOtherwise) {
  start();
  press(scanKeyboard);
  simulator::Keyboard other(codesOf("main dark-display reader extension chipcard"));
  other.flash() = keyboard.flash();
  plugIn(other.devicePath());
  expectBox(text(modulesDiffer) + "\r\nNot attached: Key lock\r\n" +
            "Attached in this order: Main keyboard, Magnetic card reader, Extension keyboard, Chip card unit\r\n" +
            "Set otherwise in the keyboard: LCD (unlit)");
  press(verifyKeyboard);
}

// After the scan another keyboard is plugged in. Its flash differs in the byte 0082, and its modules differ too.
TEST_F(KeyboardTest, VerifyNamesTheFirstByteThatDiffersAndThenTheModules) {
  start();
  press(scanKeyboard);
  simulator::Keyboard other(codesOf("main dark-display reader extension chipcard"));
  other.flash() = keyboard.flash();
  const int changedByte = 0x82;
  other.flash()[changedByte] = 0;
  plugIn(other.devicePath());
  expectBox(text(firstDifferenceAt) + " 0082 (hex)\r\n\r\n" + text(modulesDiffer));
  press(verifyKeyboard);
}

// The setup was scanned from a keyboard with all modules. Then another keyboard is plugged in, which has no key lock.
TEST_F(KeyboardTest, ARescanNamesTheModulesThatLeaveTheSetup) {
  start();
  press(scanKeyboard);
  simulator::Keyboard other(codesOf("main dark-display reader extension chipcard"));
  other.flash() = keyboard.flash();
  plugIn(other.devicePath());
  // The flash was written for the former modules, so it differs from the new setup.
  expectBox(text(modulesLeftSetup) + "\r\nNot attached: Key lock\r\n\r\n" + text(flashDiffers));
  press(rescanKeyboard);
  EXPECT_EQ(devices(), "main dark-display reader extension chipcard");
}

// COM1 is the only line that works. The wizard that changes the modules has opened it.
TEST_F(KeyboardTest, NobodyElseUsesTheLineThatTheWizardHas) {
  start();
  makeSetup({addMainKeyboard});
  openWizardAt(EepromWizard::LineOpen);
  for (const char* command : {writeKeyboard, verifyKeyboard, rescanKeyboard, scanKeyboard}) {
    SCOPED_TRACE(command);
    expectBox(text(wizardHasLine));
    press(command);
  }
}

// COM1 is the only line that works. A new setup is made for COM1 even while the wizard uses this line.
TEST_F(KeyboardTest, ANewSetupCanUseTheLineAsSoonAsTheWizardIsClosed) {
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::LineOpen);
  press(newSetup);
  EXPECT_EQ(layout().line.number, 1);
  click(wizard.cancelButton);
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
  layout().chainRow().select(Kind::ChipCardUnit);
  expectBox(text(deleteChangedModule), Reply::Yes);  // a scanned chip-card unit counts as changed
  mainWindow->menus.removeAction->trigger();

  expectBox(text(saveChanges), Reply::Cancel);
  press(rescanKeyboard);
  EXPECT_EQ(devices(), "main display lock extension reader") << "the changed setup must stay";

  expectBox(text(saveChanges), Reply::No);
  press(rescanKeyboard);
  EXPECT_EQ(devices(), allDevices) << "the scanned setup must take its place";
  press(saveSetup);
  EXPECT_EQ(folder.read("shop.dat"), saved);
}

// The user opens a setup file that lacks its last line break, and so counts as damaged. A keyboard does not report the
// file's setting "Fiscal = NO". So the setup must count as unsaved until an intact file has this setting.
TEST_F(KeyboardTest, WhatOnlyADamagedFileKnowsStaysUnsavedAfterARescan) {
  start();
  scanAndSaveAs("shop.dat");
  const qsizetype lastLineBreak = 2;
  folder.write("cut.dat", folder.read("shop.dat").replace("Fiscal = YES", "Fiscal = NO ").chopped(lastLineBreak));
  answerFileBox(path("cut.dat"));
  expectBox(text(endMissing));
  expectBox(text(keepPartialSetup), Reply::Yes);
  press(openSetup);

  // A rescan that finds no difference would leave the setup unsaved anyway, so the user removes a module first.
  layout().chainRow().select(Kind::ChipCardUnit);
  mainWindow->menus.removeAction->trigger();
  expectBox(text(saveChanges), Reply::No);
  press(rescanKeyboard);
  EXPECT_EQ(devices(), allDevices);
  EXPECT_TRUE(layout().hasChanges());
}

// A keyboard's flash can be read and written only in its programming mode. After each failure the last command must be
// giveUpProgramming, or the keyboard could stay in this mode.
TEST_F(KeyboardTest, WhatFailsLeavesTheSetupAndGivesTheMenusBack) {
  start();
  press(scanKeyboard);
  const auto boxWith = [this](Message reason, Message result) { return text(reason) + " \r\n\r\n" + text(result); };
  const char* const addressOfSpoiledBlock = "0120";
  const simulator::Keyboard::Fault silence{.kind = Fault::Silence, .times = -1};
  const simulator::Keyboard::Fault devicesRefused{.kind = Fault::Refuse, .command = askDevices};
  const simulator::Keyboard::Fault faultyKeyboard{.kind = Fault::Status8};
  const simulator::Keyboard::Fault blockSpoiled{.kind = Fault::CorruptBlock,
                                                .command = writeBlock + addressOfSpoiledBlock};
  const struct {
    const char *name, *button;
    simulator::Keyboard::Fault fault;
    QStringList boxes;
  } failures[] = {
      {"a rescan without an answer", rescanKeyboard, silence, {boxWith(communicationError, flashNotRead)}},
      {"a refusal while the setup is verified",
       verifyKeyboard,
       devicesRefused,
       {boxWith(commandRejected, flashNotRead), text(nothingVerified)}},
      {"writing to a faulty keyboard", writeKeyboard, faultyKeyboard, {boxWith(keyboardFaulty, flashNotWritten)}},
      {"writing a block that arrives spoiled",
       writeKeyboard,
       blockSpoiled,
       {boxWith(readBackDiffers, writingStoppedAt) + " \r\n" + addressOfSpoiledBlock + "\r\n"}},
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

// The scan runs within press(rescanKeyboard). Meanwhile the user presses Escape and aborts the scan at the prompt. The
// flash is read in the keyboard's programming mode, which giveUpProgramming ends.
TEST_F(KeyboardTest, AnAbortedScanLeavesTheSetupAndGivesTheMenusBack) {
  start();
  press(scanKeyboard);
  keyboard.inject(slowFlash);  // leaves the user time to abort
  expectBox(text(userAborted));
  escapeUntilPrompted([this](AbortPrompt& prompt) {
    EXPECT_EQ(prompt.windowTitle(), "Line Scan + Flash Upload");
    EXPECT_EQ(layout().windowTitle(), "Scanning COM1 ...");
    click(prompt.abortButton);
    EXPECT_FALSE(layout().close()) << "the setup was closed before the scan had ended";
  });
  press(rescanKeyboard);
  EXPECT_TRUE(waitFor([this] { return keyboard.commands().back() == giveUpProgramming; }));
  EXPECT_TRUE(tool(writeKeyboard)->isEnabled());
  EXPECT_TRUE(mainWindow->menus.fileMenu->isEnabled());
  EXPECT_EQ(devices(), allDevices);
  EXPECT_EQ(mainWindow->mainStatusBar->operationLabel->text(), "") << "the status bar still names the scan";
}

// The user has two setups and scans the keyboard into the second one. The scan runs within press(scanKeyboard). What it
// locks is checked while the prompt is open that Escape brings.
TEST_F(KeyboardTest, ATransferLocksAllElse) {
  start();
  press(newSetup);
  const LayoutWindow& firstSetup = layout();
  press(newSetup);
  keyboard.inject(slowFlash);
  escapeUntilPrompted([&](AbortPrompt& prompt) {
    EXPECT_FALSE(firstSetup.isEnabled());
    EXPECT_FALSE(tool(newSetup)->isEnabled());
    EXPECT_FALSE(mainWindow->menus.saveAction->isEnabled());
    EXPECT_FALSE(mainWindow->close()) << "the program was closed during the scan";
    keyboard.clearFaults();  // so that the scan ends soon
    click(prompt.proceedButton);
  });
  press(scanKeyboard);
  EXPECT_TRUE(firstSetup.isEnabled());
}

// The port is in use during the scan, which runs within press(scanKeyboard). The first check comes while the prompt is
// open that Escape brings, the second one after the scan.
TEST_F(KeyboardTest, TheStatusBarShowsThePortInGreyUnlessItIsInUse) {
  start();
  press(newSetup);
  const QLabel* portInStatusBar = mainWindow->mainStatusBar->portLabel;
  keyboard.inject(slowFlash);
  escapeUntilPrompted([&](AbortPrompt& prompt) {
    EXPECT_TRUE(portInStatusBar->isEnabled()) << "grey during the scan";
    keyboard.clearFaults();  // so that the scan ends soon
    click(prompt.proceedButton);
  });
  press(scanKeyboard);
  EXPECT_FALSE(portInStatusBar->isEnabled()) << "not grey after the scan";
}

// The scan runs within press(scanKeyboard). Meanwhile the user presses Escape twice. At the first prompt he lets the
// scan proceed. At the second one he turns to the main window, which closes the prompt. The keyboard is slow until
// then.
TEST_F(KeyboardTest, ATransferGoesOnWhenTheUserSaysSoOrTurnsToAnotherWindow) {
  start();
  press(newSetup);
  keyboard.inject(slowFlash);
  const auto turnToMainWindow = [this](AbortPrompt& prompt) {
    EXPECT_TRUE(QTest::qWaitForWindowActive(&prompt));
    mainWindow->activateWindow();
    EXPECT_TRUE(waitFor([this] { return !mainWindow->mainStatusBar->visiblePrompt(); }, 1000))
        << "the prompt stays open";
    keyboard.clearFaults();
  };
  escapeUntilPrompted([&](AbortPrompt& prompt) {
    click(prompt.proceedButton);
    escapeUntilPrompted(turnToMainWindow);
  });
  press(scanKeyboard);
  EXPECT_EQ(devices(), allDevices);
}

// The scan runs within press(scanKeyboard). Meanwhile the user presses Escape, and does not answer the prompt. The
// keyboard is slow until the prompt is open.
TEST_F(KeyboardTest, ThePromptToAbortClosesWhenTheTransferEnds) {
  start();
  press(newSetup);
  keyboard.inject(slowFlash);
  escapeUntilPrompted([this](AbortPrompt&) { keyboard.clearFaults(); });
  press(scanKeyboard);
  EXPECT_FALSE(mainWindow->mainStatusBar->visiblePrompt());
}

// The setup lacks modules of the keyboard, which is slow to tell what it has. Meanwhile the user presses Escape, and
// does not answer the prompt. The prompt closes when the question about the modules opens, but the question must stay.
TEST_F(KeyboardTest, TheQuestionAboutTheModulesOutlivesThePromptToAbort) {
  start();
  makeSetup({addMainKeyboard});
  const QByteArray before = keyboard.flash();
  keyboard.inject({.kind = Fault::Delay, .command = askDevices, .value = 200});
  escapeUntilPrompted([](AbortPrompt&) {});
  platform::boxes::Responder* const script = platform::boxes::setResponder(nullptr);  // the question really opens
  QTimer watch;
  watch.callOnTimeout([&] {
    if (QWidget* const question = QApplication::activeModalWidget()) {
      watch.stop();
      QTest::qWait(50);
      EXPECT_FALSE(mainWindow->mainStatusBar->visiblePrompt());
      question->close();
    }
  });
  watch.start(5);
  press(writeKeyboard);
  platform::boxes::setResponder(script);
  EXPECT_TRUE(keyboard.flash() == before) << "written although the user did not agree";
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
  plugIn(attached.devicePath());
  start();
  press(newSetup);
  const IdentityPage& page = *openWizardAt(EepromWizard::Modules).identityPage;
  QStringList names;
  for (const QLabel* label : page.deviceLabels)
    names << label->text();
  const QString mainKeyboard = "QK96CM", display = "LCD", keyLock = "KEYLOCK", reader = "MCR 1+2+3", none = "";
  EXPECT_EQ(names, (QStringList{mainKeyboard, display, keyLock, reader, none, none}));
}

// A module tells in eight bytes what it is. They begin with AA 55, and each kind of device has a place of its own
// behind that. The main keyboard, its display and its key lock are one module.
TEST_F(KeyboardTest, TheWizardShowsTheDataOfTheMainKeyboard) {
  start();
  press(newSetup);
  const IdentityPage& page = *openWizardAt(EepromWizard::Modules).identityPage;
  const QString beginning = "AA  55  ", codeOfKeyboard = "D6  ", codeOfDisplay = "17  ", noChipCardUnit = "00  ",
                noCardReader = "00  ", codeOfKeyLock = "04  ", end = "00  ";
  const QString dataOfMainKeyboard =
      beginning + codeOfKeyboard + codeOfDisplay + noChipCardUnit + noCardReader + codeOfKeyLock + end;
  EXPECT_EQ(page.blockLabels[0]->text(), dataOfMainKeyboard);
}

// The wizard has a row for each of six addresses. The keyboard's four devices have the addresses from 0 to 3.
TEST_F(KeyboardTest, TheWizardOffersNoChangeBehindTheLastModule) {
  const simulator::Keyboard attached(codesOf("main display lock reader"));
  plugIn(attached.devicePath());
  start();
  press(newSetup);
  const IdentityPage& page = *openWizardAt(EepromWizard::Modules).identityPage;
  const int behindTheLast = 4;
  EXPECT_FALSE(page.deviceBoxes[behindTheLast]->isEnabled());
}

// The line has 9600 baud, but the modules answer only at 4800. The card reader has the address 3.
TEST_F(KeyboardTest, TheWizardReadsAndWritesModulesAtTheirOwnSpeed) {
  const simulator::Keyboard slow(codesOf("main display lock reader"), 4800);
  plugIn(slow.devicePath());
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  const int reader = 3;
  EXPECT_EQ(wizard.identityPage->deviceLabels[reader]->text(), "MCR 1+2+3");
  wizard.identityPage->deviceBoxes[reader]->setCurrentText("MCR 2+3");
  expectBox("Module EEPROM data has been updated");
  click(wizard.writeButton);
  EXPECT_EQ(wizard.identityPage->deviceLabels[reader]->text(), "MCR 2+3");
}

// The keyboard has a card reader for all three tracks. The user makes it one for the tracks 2 and 3. A module tells in
// eight bytes what it is: they begin with AA 55, and the sixth byte of a card reader stands for its tracks.
TEST_F(KeyboardTest, TheWizardChangesTheTracksOfACardReader) {
  simulator::Keyboard attached(codesOf("main display lock reader"));
  plugIn(attached.devicePath());
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  constexpr char reader = 3;  // its address
  wizard.identityPage->deviceBoxes[reader]->setCurrentText("MCR 2+3");
  attached.commands().clear();
  expectBox("Module EEPROM data has been updated");
  click(wizard.writeButton);
  const QByteArray writeData = QByteArray::fromHex("FA 00 AA"), beginning = QByteArray::fromHex("AA 55 00 00 00"),
                   tracks2And3 = QByteArray::fromHex("02"), end = QByteArray::fromHex("00 00");
  EXPECT_EQ(attached.commands().front(), reader + writeData + beginning + tracks2And3 + end);
  EXPECT_EQ(wizard.identityPage->deviceLabels[reader]->text(), "MCR 2+3");

  click(wizard.cancelButton);
  press(scanKeyboard);
  EXPECT_EQ(devices(), "main display lock reader2+3") << "a scan must find the new reader";
}

// The card reader reads all three tracks. The user chooses the same tracks for it.
TEST_F(WizardTest, TheWizardHasNothingToWriteIfAReaderKeepsItsTracks) {
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Modules);
  EXPECT_EQ(wizard.identityPage->deviceLabels[reader]->text(), "MCR 1+2+3");
  wizard.identityPage->deviceBoxes[reader]->setCurrentText("MCR 1+2+3");
  EXPECT_FALSE(wizard.writeButton->isEnabled());
}

// Each command to the keyboard is recorded, so a recorded command shows that the modules are read.
TEST_F(KeyboardTest, TheWizardReadsTheModulesAgainWhenTheUserComesBackFromTheMainWindow) {
  simulator::Keyboard alone(codesOf("main"));
  plugIn(alone.devicePath());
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
  EXPECT_EQ(wizard.identityPage->deviceLabels[0]->text(), nameOfMainKeyboard);
}

// The user chooses other tracks for the card reader than it has, and does not write them. The wizard reads the modules
// each time that their page opens, and when the user comes back from the main window.
TEST_F(WizardTest, TheWizardKeepsAChoiceWhenItReadsTheModulesAgain) {
  start();
  EepromWizard& wizard = openWizardAndChooseTracks1And2();
  {
    SCOPED_TRACE("the user goes a page back and forth");
    click(wizard.previousButton);
    click(wizard.nextButton);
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

// The user chooses other tracks for the card reader, but the modules refuse all messages. The wizard shows why and that
// writing failed, reads the modules again, finds none, and goes back to the page about the cables.
TEST_F(WizardTest, TheWizardKeepsAChoiceThatItCouldNotWrite) {
  start();
  EepromWizard& wizard = openWizardAndChooseTracks1And2();
  keyboard.inject(everyModuleRefuses);
  expectBox("MID NAK response indicates LRC error");  // the refusal
  expectBox("Communications error encountered during EEPROM write");
  expectBox("No MID modules found");
  click(wizard.writeButton);
  expectWaitingAtTheCables(wizard);
  keyboard.clearFaults();
  continueTo(EepromWizard::Modules, wizard);
  expectTracks1And2StillChosen(wizard);
}

// The user chooses other tracks for the card reader, does not write them, and leaves the wizard in each possible way.
TEST_F(WizardTest, TheWizardAsksBeforeAChoiceIsLost) {
  start();
  EepromWizard& wizard = openWizardAndChooseTracks1And2();
  const std::pair<const char*, std::function<void()>> exits[] = {
      {"the wizard was closed", [&] { wizard.close(); }},
      {"Cancel was pressed", [&] { click(wizard.cancelButton); }},
      {"the main window was closed", [&] { mainWindow->close(); }},
  };
  for (const auto& [name, leave] : exits) {
    expectBox("have not been written to the modules", Reply::No);
    leave();
    ASSERT_TRUE(mainWindow->isVisible()) << name;
    ASSERT_TRUE(mainWindow->visibleWizard()) << name;
  }
  expectBox("have not been written to the modules", Reply::Yes);
  mainWindow->close();
  EXPECT_FALSE(mainWindow->isVisible());
}

// The wizard opens the port between its page about the cables and the next one. Here COM1 leads nowhere at first.
TEST_F(KeyboardTest, TheWizardWaitsAtTheCablesForAMissingPort) {
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Cabling);
  plugIn("/nowhere");
  expectBox("Device not available");
  click(wizard.nextButton);
  expectWaitingAtTheCables(wizard);
  plugIn(keyboard.devicePath());
  click(wizard.nextButton);
  EXPECT_EQ(wizard.step(), EepromWizard::LineOpen);
}

// A module that refuses every message counts as missing.
TEST_F(KeyboardTest, TheWizardGoesBackToTheCablesWhenNoModuleAnswers) {
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::LineOpen);
  keyboard.inject(everyModuleRefuses);
  expectBox("No MID modules found");
  click(wizard.nextButton);
  expectWaitingAtTheCables(wizard);
}

// The wizard searches for modules within click(wizard.next). Meanwhile the user presses Escape and aborts the search.
TEST_F(KeyboardTest, TheWizardGoesBackToTheCablesWhenTheUserEndsItsSearch) {
  start();
  press(newSetup);
  EepromWizard& wizard = openWizardAt(EepromWizard::LineOpen);
  keyboard.inject(everyModuleRefuses);  // which makes the search long
  escapeUntilPrompted([&](AbortPrompt& prompt) {
    EXPECT_FALSE(wizard.previousButton->isEnabled());
    EXPECT_FALSE(wizard.cancelButton->isEnabled());
    EXPECT_FALSE(wizard.close()) << "closed during the search";
    click(prompt.abortButton);
  });
  click(wizard.nextButton);
  expectWaitingAtTheCables(wizard);
}

// The wizard opens its port when the user leaves the page about the cables. Here another program has opened it before.
TEST_F(KeyboardTest, TheWizardClosesWhenAnotherProgramHasItsPort) {
  start();
  press(newSetup);
  const EepromWizard& wizard = openWizardAt(EepromWizard::Cabling);
  const auto portOfAnotherProgram = devices::openSerial(keyboard.devicePath(), {});
  expectBox("Unable to open serial line");
  click(wizard.nextButton);
  EXPECT_FALSE(mainWindow->visibleWizard());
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
    EXPECT_TRUE(PosLine(1).canOpenPort()) << "COM1 does not lead to the simulator";
    EXPECT_TRUE(folder.read("TolvIta.ini").endsWith("[PORT SETTING]\r\nPORT=COM1\r\n")) << "other settings are lost";
    simulator.terminate();
    ASSERT_TRUE(simulator.waitForFinished());
    EXPECT_EQ(folder.read("TolvIta.ini"), before);
  }
}

}  // namespace
}  // namespace keyboard_setup

#include <QProcess>
#include <QSerialPort>

#include "common/tests/cutoff.h"
#include "devices/serialport.h"
#include "keyboard_setup/tests/desk.h"
#include "keyboard_setup/tests/ownkeys.h"
#include "platform/testing/damage.h"

namespace keyboard_setup {
namespace {

TEST_F(KeyboardTest, AQuadrupleKeyGoesIntoTheFlashAndComesBack) {
  start();
  const QByteArray before = keyboard.flash();
  press("FILESCAN");
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration 1");
  editKeys(Picture::Extension, [](KeyMapWindow& window) {
    click(window.keys[0]);
    click(window.shapes[3]);
    click(window.exit);
  });
  expectBox(text(234) + " 0202 (hex)");
  press("VERIFY");

  tool("DUMPUPLOAD")->trigger();
  EXPECT_EQ(tool("DUMP")->text(), text(426));
  expectFile(path("read.mem"));
  press("DUMP");
  EXPECT_TRUE(folder.read("read.mem").contains("\r\n0200:00 14 A0 13 00 "));

  expectBox(text(240));
  press("DOWNLOAD");
  expectBox("no difference");
  press("VERIFY");
  press("FILESCAN");
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration 2");
  EXPECT_EQ(layout().chain().record(Kind::Extension).keyMap.first(11), "40111111001");
  EXPECT_EQ(keyboard.flash().first(256), before.first(256));
  EXPECT_EQ(keyboard.flash().mid(768), before.mid(768));
}

TEST_F(KeyboardTest, ANewWindowWritesItsOwnChain) {
  start();
  press("FILENEW");
  press("QBMASTER");
  press("MCR");
  const QByteArray before = keyboard.flash();
  expectBox("Not in the setup: Extension keyboard, Chip card unit", Reply::No);
  press("DOWNLOAD");
  EXPECT_TRUE(keyboard.flash() == before);
  expectBox(text(245), Reply::Yes);
  expectBox(text(240));
  press("DOWNLOAD");
  QByteArray expected = simulator::factoryFlash(QByteArray::fromHex("D6 17 04 03"));
  expected[6] = '1';
  EXPECT_TRUE(keyboard.flash() == expected);

  expectFile(path("shop.dat"));
  press("FILESAVEAS");
  expectBox(text(232));
  press("RESCAN");
  EXPECT_EQ(devices(), "D6 17 04 BF 03 08");
  EXPECT_EQ(layout().windowTitle(), path("shop.dat"));
  EXPECT_TRUE(layout().hasChanges());
}

TEST_F(KeyboardTest, EveryKeyOutlivesAChangeOfTheChain) {
  start();
  const struct {
    const char *before, *now;
    std::vector<int> said;
  } changes[] = {
      {"D6 17 04 03", "D6 17 04 BF 03 08", {232, 240}},     // attached
      {"D6 17 04 BF 03 08", "D6 17 04 BF 08", {232, 240}},  // removed
      {"D6 17 04 BF 03 08", "D6 BF 03 08", {232, 247, 236, 240}},
      {"D6 17 04 BF 03 08", "D6 1F 04 BF 01 08", {240}},       // exchanged
      {"D6 17 04 BF 03 08", "D6 17 04 08 03 BF", {232, 240}},  // moved
      {"", "D6 17 04 BF 03 08", {232, 240}},                   // erased
  };
  for (const auto& [before, now, said] : changes) {
    simulator::Keyboard attached(QByteArray::fromHex(now));
    const Chain former = ownKeys(QByteArray::fromHex(before));
    Configuration written;
    written.setChain(former);
    std::ranges::copy(written.setupImage(), attached.flash().begin());
    if (former.isEmpty())
      attached.flash().fill('\xFF');
    plugIn(attached.terminal());

    platform::testing::Trial trial(QString(before) + " > " + now);
    trial.files = {path("shop.dat"), path("shop.dat")};
    const Menus& menus = mainWindow->menus;
    for (QAction* item : {menus.scan, menus.save, menus.close, menus.open, menus.writeKeyboard, menus.close})
      item->trigger();
    ASSERT_EQ(trial.said.size(), said.size()) << trial.said.join(u'|').toStdString();
    for (std::size_t index = 0; index < said.size(); ++index)
      EXPECT_TRUE(trial.said[qsizetype(index)].startsWith(text(said[index])));

    Chain expected = reportedChain(attached.chain(), {});
    expected.takeSettings(former);
    Image flash;
    std::ranges::copy(attached.flash(), flash.begin());
    EXPECT_EQ(configurationText(reportedChain(attached.chain(), flash)), configurationText(expected));
  }
}

TEST_F(KeyboardTest, SavingSaysWhatTheFileCannotHold) {
  start();
  keyboard.flash().replace(640 + 40, 2, QByteArray("\x00\x01", 2));  // e3 of the chip-card unit, behind its grid
  press("FILESCAN");
  expectFile(path("shop.dat"));
  expectBox(text(248));
  press("FILESAVE");
  press("FILESAVE");
}

TEST_F(KeyboardTest, AnErasedFlashTakesNoKeysFromTheOpenSetup) {
  start();
  press("FILESCAN");
  editKeys(Picture::Extension, [](KeyMapWindow& window) {
    click(window.keys[0]);
    click(window.unused);
  });
  const Chain edited = layout().chain();
  keyboard.flash().fill('\xFF');
  expectBox(text(232));
  press("RESCAN");  // and asks nothing
  EXPECT_TRUE(layout().chain() == edited && layout().hasChanges());
}

TEST_F(KeyboardTest, VerifyNamesWhatIsAttachedOtherwise) {
  start();
  press("FILESCAN");
  simulator::Keyboard other(QByteArray::fromHex("D6 1F 03 BF 08"));
  other.flash() = keyboard.flash();
  plugIn(other.terminal());
  expectBox(text(236) + "\r\nNot attached: Key lock\r\n" +
            "Attached in this order: Main keyboard, Magnetic card reader, Extension keyboard, Chip card unit\r\n" +
            "Set otherwise in the keyboard: LCD (unlit)");
  press("VERIFY");
  other.flash()[130] = 0;
  expectBox(text(234) + " 0082 (hex)\r\n\r\n" + text(236));
  press("VERIFY");

  expectBox(text(249) + "\r\nNot attached: Key lock\r\n\r\n" + text(232));
  press("RESCAN");
  EXPECT_EQ(devices(), "D6 1F 03 BF 08");
}

TEST_F(KeyboardTest, TheWizardIsNamedWhereItHasTheLine) {
  start();
  press("FILENEW");
  press("QBMASTER");
  EepromWizard& wizard = openWizard();
  click(wizard.next);
  for (const char* key : {"DOWNLOAD", "VERIFY", "RESCAN", "FILESCAN"}) {
    expectBox(text(118));
    press(key);
  }
  press("FILENEW");
  EXPECT_EQ(layout().line.number, 1);
  click(wizard.cancel);
  press("FILESCAN");
  EXPECT_EQ(devices(), "D6 17 04 BF 03 08");
}

TEST_F(KeyboardTest, ARescanKeepsWhatOnlyTheFileKnowsAndAsksAboutChanges) {
  start();
  press("FILESCAN");
  expectFile(path("shop.dat"));
  press("FILESAVE");
  QByteArray file = folder.read("shop.dat");
  for (const auto& [from, to] : {std::pair{"Fiscal = YES", "Fiscal = NO "}, {"Autoread = ON ", "Autoread = OFF"}}) {
    ASSERT_TRUE(file.contains(from));
    file.replace(from, to);
  }
  file.replace("Autoread", "Track2Sep = ;\r\nAutoread");
  folder.write("shop.dat", file);
  expectFile(path("shop.dat"));
  press("FILEOPEN");
  expectBox(text(240));
  press("DOWNLOAD");
  press("RESCAN");  // finds no difference to what it has just written
  EXPECT_FALSE(layout().hasChanges());
  press("FILESAVE");
  EXPECT_EQ(folder.read("shop.dat"), file);

  layout().row().select(Kind::ChipCardUnit);
  expectBox(text(205), Reply::Yes);  // for its settings in the file
  mainWindow->menus.remove->trigger();
  expectBox(text(202), Reply::Cancel);
  press("RESCAN");
  EXPECT_EQ(devices(), "D6 17 04 BF 03");
  expectBox(text(202), Reply::No);
  press("RESCAN");
  EXPECT_EQ(devices(), "D6 17 04 BF 03 08");
  press("FILESAVE");
  EXPECT_EQ(folder.read("shop.dat"), file);

  // What was kept of a damaged file is in no other.
  folder.write("cut.dat", file.chopped(2));
  expectFile(path("cut.dat"));
  expectBox(text(265));
  expectBox(text(201), Reply::Yes);
  press("FILEOPEN");
  layout().row().select(Kind::ChipCardUnit);
  mainWindow->menus.remove->trigger();
  expectBox(text(202), Reply::No);
  press("RESCAN");
  EXPECT_TRUE(layout().hasChanges());
}

TEST_F(KeyboardTest, WhatFailsLeavesTheConfigurationAndGivesTheMenusBack) {
  start();
  press("FILESCAN");
  const auto fails = [this](const char* key, const simulator::Keyboard::Fault& fault, const QStringList& boxes) {
    keyboard.inject(fault);
    for (const QString& box : boxes)
      expectBox(box);
    press(key);
    keyboard.clearFaults();
    EXPECT_TRUE(waitFor([this] { return keyboard.commands().back() == "$9904!3"; })) << key;
    EXPECT_TRUE(tool("DOWNLOAD")->isEnabled() && mainWindow->menus.fileMenu->isEnabled()) << key;
    EXPECT_EQ(devices(), "D6 17 04 BF 03 08");
    keyboard.commands().clear();
  };
  const auto joined = [this](int reason, int outcome) { return text(reason) + " \r\n\r\n" + text(outcome); };
  fails("RESCAN", {Fault::Silence, "", 0, -1}, {joined(220, 231)});
  fails("VERIFY", {Fault::Refuse, "$9902"}, {joined(227, 231), text(233)});
  fails("DOWNLOAD", {Fault::Status8}, {joined(222, 241)});
  fails("DOWNLOAD", {Fault::Spoil, "$9911h0FB30120"}, {joined(243, 242) + " \r\n0120\r\n"});

  whenPrompted([this](AbortPrompt& prompt) {
    EXPECT_EQ(prompt.windowTitle(), "Line Scan + Flash Upload");
    EXPECT_EQ(layout().windowTitle(), "Scanning COM1 ...");
    click(prompt.abort);
    EXPECT_FALSE(layout().close());  // the scan has yet to notice
  });
  fails("RESCAN", {Fault::Delay, "$9911", 20, -1}, {text(290)});
  EXPECT_EQ(mainWindow->status->operation->text(), "");
}

TEST_F(KeyboardTest, ATransferLocksAllElseAndGoesOnWhenTheUserSaysSo) {
  start();
  press("FILENEW");
  const LayoutWindow& other = layout();
  press("FILENEW");
  keyboard.inject({Fault::Delay, "$9911", 20, -1});
  whenPrompted([&](AbortPrompt& prompt) {
    EXPECT_FALSE(other.isEnabled() || tool("FILENEW")->isEnabled() || mainWindow->menus.save->isEnabled());
    EXPECT_TRUE(mainWindow->status->line->isEnabled());
    EXPECT_FALSE(mainWindow->close());
    click(prompt.proceed);
    whenPrompted([this](AbortPrompt& again) {
      EXPECT_TRUE(QTest::qWaitForWindowActive(&again));
      mainWindow->activateWindow();
      EXPECT_TRUE(waitFor([this] { return !mainWindow->status->prompt(); }, 1000));
      whenPrompted([this](AbortPrompt&) { keyboard.clearFaults(); });
    });
  });
  press("FILESCAN");
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration 2");
  EXPECT_EQ(devices(), "D6 17 04 BF 03 08");
  EXPECT_TRUE(other.isEnabled());
  EXPECT_FALSE(mainWindow->status->prompt() || mainWindow->status->line->isEnabled());
}

TEST_F(KeyboardTest, TheWizardChangesTheTracksOfACardReader) {
  simulator::Keyboard slow(QByteArray::fromHex("D6 17 04 03"), 4800);
  plugIn(slow.terminal());
  start();
  press("FILENEW");
  mainWindow->menus.wizard->trigger();
  EepromWizard& wizard = *mainWindow->wizard();
  for (int step = 0; step < 4; ++step) {
    if (step > 0)
      click(wizard.next);
    ASSERT_EQ(wizard.step(), step);
    QCoreApplication::processEvents();
    savePicture(wizard, QStringLiteral("keystrel-wizard%1").arg(step), "ENG");
    EXPECT_EQ(cutOffTexts(wizard), QStringList());
  }
  const IdentityPage& page = *wizard.identities;
  QStringList names;
  for (const QLabel* label : page.devices)
    names << label->text();
  EXPECT_EQ(names.join(u'|'), "QK96CM|LCD|KEYLOCK|MCR 1+2+3||");
  EXPECT_EQ(page.blocks[0]->text(), "AA  55  D6  17  00  00  04  00  ");
  EXPECT_FALSE(page.newDevices[4]->isEnabled());

  page.newDevices[3]->setCurrentText("MCR 1+2+3");
  EXPECT_FALSE(wizard.write->isEnabled());
  page.newDevices[3]->setCurrentText("MCR 2+3");
  slow.commands().clear();
  expectBox("Module EEPROM data has been updated");
  click(wizard.write);
  EXPECT_EQ(slow.commands().front(), QByteArray::fromHex("03 FA 00 AA AA 55 00 00 00 02 00 00"));
  EXPECT_EQ(page.devices[3]->text(), "MCR 2+3");

  click(wizard.cancel);
  press("FILESCAN");
  EXPECT_EQ(devices(), "D6 17 04 02");
}

TEST_F(KeyboardTest, TheWizardReadsAnewForWhoComesBackFromTheMainWindow) {
  simulator::Keyboard alone(QByteArray::fromHex("D6"));
  plugIn(alone.terminal());
  start();
  press("FILENEW");
  EepromWizard& wizard = openWizard();
  click(wizard.next);
  click(wizard.next);
  alone.commands().clear();
  for (QWidget* window : std::initializer_list<QWidget*>{&*mainWindow, &wizard}) {
    EXPECT_TRUE(alone.commands().empty());
    window->activateWindow();
    ASSERT_TRUE(waitFor([window] { return QApplication::activeWindow() == window; }));
  }
  EXPECT_TRUE(waitFor([&] { return !alone.commands().empty(); }));
  EXPECT_EQ(wizard.identities->devices[0]->text(), "QK96CM");
}

TEST_F(KeyboardTest, TheWizardKeepsAChoiceUntilItIsWrittenOrGivenUp) {
  start();
  press("FILENEW");
  EepromWizard& wizard = openWizard();
  click(wizard.next);
  click(wizard.next);
  QComboBox* choice = wizard.identities->newDevices[4];
  const QString read = wizard.identities->devices[4]->text();
  choice->setCurrentText("MCR 1+2");
  const std::array<std::function<void()>, 3> readings{
      [&] {
        click(wizard.previous);
        click(wizard.next);
      },
      [&] {
        mainWindow->activateWindow();
        ASSERT_TRUE(waitFor([this] { return mainWindow->isActiveWindow(); }));
        keyboard.commands().clear();
        wizard.activateWindow();
        ASSERT_TRUE(waitFor([this] { return !keyboard.commands().empty(); }));
      },
      [&] {
        keyboard.inject({Fault::Nak, "", 0, -1});
        expectBox("MID NAK response indicates LRC error");
        expectBox("Communications error encountered during EEPROM write");
        expectBox("No MID modules found");
        click(wizard.write);
        keyboard.clearFaults();
        expectAtCabling(wizard);
        click(wizard.next);
        click(wizard.next);
      },
  };
  for (const auto& readAgain : readings) {
    readAgain();
    EXPECT_EQ(wizard.identities->devices[4]->text(), read);
    EXPECT_EQ(choice->currentText(), "MCR 1+2");
    EXPECT_TRUE(wizard.write->isEnabled());
  }
  const std::array<std::function<void()>, 3> exits{[&] { wizard.close(); }, [&] { click(wizard.cancel); },
                                                   [&] { mainWindow->close(); }};
  for (const auto& exit : exits) {
    expectBox("have not been written to the modules", Reply::No);
    exit();
    ASSERT_TRUE(mainWindow->isVisible() && mainWindow->wizard());
  }
  expectBox("have not been written to the modules", Reply::Yes);
  exits.back()();
  EXPECT_FALSE(mainWindow->isVisible());
}

TEST_F(KeyboardTest, TheWizardGoesBackToTheCablesWhenItCannotGoOn) {
  start();
  press("FILENEW");
  EepromWizard& wizard = openWizard();
  plugIn("/nowhere");
  expectBox(platform::errorDescription(68));
  click(wizard.next);
  expectAtCabling(wizard);

  plugIn(keyboard.terminal());
  keyboard.inject({Fault::Nak, "", 0, -1});
  click(wizard.next);
  expectBox("No MID modules found");
  click(wizard.next);
  expectAtCabling(wizard);

  click(wizard.next);
  whenPrompted([&](AbortPrompt& prompt) {
    EXPECT_FALSE(wizard.previous->isEnabled() || wizard.cancel->isEnabled() || wizard.close());
    click(prompt.abort);
  });
  click(wizard.next);
  expectAtCabling(wizard);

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

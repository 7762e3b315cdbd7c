#include <QDirIterator>

#include "common/settings.h"
#include "common/tests/cutoff.h"
#include "keyboard_setup/tests/desk.h"
#include "keyboard_setup/windows/portdialog.h"
#include "platform/filelock.h"
#include "platform/testing/adversity.h"

namespace keyboard_setup {
namespace {

class LayoutTest : public Desk {
 protected:
  void chooseFromMenuOf(Picture picture, QAction* item) const {
    QTest::mouseClick(layout().row().button(picture), Qt::RightButton);
    QMenu* menu = mainWindow->menus.layoutMenu;
    ASSERT_TRUE(menu->isVisible());
    menu->setActiveAction(item);
    QTest::keyClick(menu, Qt::Key_Return);
  }

  QStringList enabledTools() const {
    QStringList names;
    for (const QAction* button : mainWindow->toolbar->actions()) {
      if (!button->isSeparator() && button->isEnabled())
        names << button->objectName();
    }
    return names;
  }
};

TEST(Texts, EveryNumberOfTheCodeHasWordsInEveryLanguage) {
  static const QRegularExpression use(R"(\bMessage\{(\d+)\})");
  QSet<int> numbers;
  QDirIterator files(platform::testing::inSource("keyboard_setup"), {"*.cpp", "*.h"}, QDir::Files,
                     QDirIterator::Subdirectories);
  while (files.hasNext()) {
    for (const QRegularExpressionMatch& match : use.globalMatch(QString::fromUtf8(platform::readFile(files.next()))))
      numbers += match.captured(1).toInt();
  }
  ASSERT_GT(numbers.size(), 100);
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    const QString table = QString::fromLatin1(
        platform::readFile(platform::testing::inSource("installation/suite/Keystrel/Tolv" + code + ".mes")));
    EXPECT_EQ(table.count(u'\n'), table.count(" \r\n"))
        << "a record of " << code.toStdString() << " ends without its blank";
    for (const int number : numbers) {
      const QRegularExpression record(QStringLiteral(R"(\r\n%1, \S[^\r\n]{0,124} \r\n)").arg(number));
      EXPECT_TRUE(table.contains(record)) << code.toStdString() << ' ' << number;
    }
  }
}

TEST(Texts, EveryLanguageHasItsHelp) {
  for (const common::Language language : common::languages) {
    const QString help = "installation/suite/Keystrel/KeystrelHk" + common::languageCode(language) + ".html";
    EXPECT_TRUE(platform::fileExists(platform::testing::inSource(help))) << help.toStdString();
  }
}

TEST_F(LayoutTest, TheStartNamesTheLineOfABadSetting) {
  const QByteArrayList lines{"[SERIAL DEVICES]", "COM1=/nowhere",  "COM2=/nowhere", "COM3=/nowhere",
                             "COM4=/nowhere",    "[PORT SETTING]", "BAUD="};
  folder.write("TolvIta.ini", lines.join("\r\n") + "\r\n");
  expectBox("BAUD= (Zeile 7)");
  start("GER");
}

// This is said in Italian or English: the texts of the other languages are not loaded yet.
TEST_F(LayoutTest, TheStartSaysThatTheSuitesSettingsAreMissing) {
  platform::deleteFile(path("TolvIta.ini"));
  for (const auto& [language, message] :
       {std::pair{"GER", "system file error - program defaults will be used"}, {"ita", "errore file di sistema"}}) {
    chooseLanguage(language);
    ChosenLine line;
    expectBox(message);
    loadSettingsAndMessages(line);
  }
}

TEST_F(LayoutTest, TheProgramEndsWithoutItsTexts) {
  chooseLanguage("ita");
  folder.write("Keystrel/TolvITA.mes", "000, Devrell Messages\r\n");
  ChosenLine line;
  expectBox("errore file di localizzazione");
  EXPECT_THROW(loadSettingsAndMessages(line), platform::ProgramEnded);
}

TEST_F(LayoutTest, ASecondCopyIsRefused) {
  const platform::FileLock first(platform::programFolder() + "/Keystrel.lock");
  ASSERT_TRUE(first.isHeld());
  expectBox("Cannot run multiple copies of program");
  EXPECT_THROW(refuseSecondCopy(), platform::ProgramEnded);
}

TEST_F(KeyboardTest, TheWindowIsShownBeforeTheLinesAreTried) {
  start();
  mainWindow.emplace(*messages, ChosenLine());  // another one, for whose lines nobody has waited
  mainWindow->show();
  const QLabel* lineInUse = mainWindow->status->line;
  EXPECT_EQ(lineInUse->text(), "");
  EXPECT_TRUE(waitFor([lineInUse] { return !lineInUse->text().isEmpty(); }));
}

TEST_F(KeyboardTest, TheWindowClosesAtOnce) {
  start();
  platform::divideWaitsBy(1);
  const QDeadlineTimer pauseOfALine(1000);  // which it gets after a transfer
  mainWindow->close();
  EXPECT_FALSE(mainWindow->isVisible() || pauseOfALine.hasExpired());
}

TEST_F(LayoutTest, TheToolbarOffersWhatTheActiveWindowCanDo) {
  start();
  EXPECT_EQ(enabledTools(), (QStringList{newSetup, openSetup, scanKeyboard}));
  makeSetup({addMainKeyboard, addCardReader});
  const LayoutWindow& first = layout();
  const QStringList ofFirst{newSetup,     openSetup,      saveSetup,     saveSetupAs,    addExtension, addChipCardUnit,
                            scanKeyboard, rescanKeyboard, writeKeyboard, verifyKeyboard, saveDump};
  EXPECT_EQ(enabledTools(), ofFirst);
  makeSetup({});
  EXPECT_EQ(enabledTools(),
            (QStringList{newSetup, openSetup, saveSetup, saveSetupAs, addMainKeyboard, scanKeyboard, rescanKeyboard}));

  Q_EMIT mainWindow->menus.windowMenu->aboutToShow();
  mainWindow->menus.windowMenu->actions().constFirst()->trigger();
  EXPECT_EQ(&layout(), &first);
  EXPECT_EQ(enabledTools(), ofFirst);
}

TEST_F(LayoutTest, AWindowThatClosesLeavesTheCommandsToTheOther) {
  start();
  makeSetup({addMainKeyboard});
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration1");
  makeSetup({});
  Q_EMIT mainWindow->menus.windowMenu->aboutToShow();
  mainWindow->menus.windowMenu->actions().constFirst()->trigger();
  expectBox(text(saveChanges), Reply::No);
  mainWindow->menus.close->trigger();
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration2");
  mainWindow->menus.close->trigger();
  EXPECT_EQ(enabledTools(), (QStringList{newSetup, openSetup, scanKeyboard}));
}

TEST_F(LayoutTest, ASingleModuleBesideTheMainKeyboardCannotBeMoved) {
  start();
  makeSetup({addMainKeyboard, addCardReader});
  EXPECT_FALSE(mainWindow->menus.move->isEnabled());
}

TEST_F(LayoutTest, ANewModuleFollowsTheMouseUntilTheUserGivesUp) {
  start();
  makeSetup({addMainKeyboard, addExtension});
  ChainRow& row = layout().row();
  const QAbstractButton* reader = row.button(Picture::CardReader);
  press(addCardReader);
  ASSERT_TRUE(row.isPlacing() && reader->isVisible());
  QTest::mouseMove(mainWindow->windowHandle(), QPoint(mainWindow->width() - 5, 300));
  EXPECT_NEAR(reader->geometry().right(), row.width(), 2);  // it does not leave the row
  QTest::keyClick(&row, Qt::Key_Escape);
  EXPECT_FALSE(row.isPlacing() || reader->isVisible());
  press(addCardReader);
  click(mainWindow->status);
  EXPECT_FALSE(row.isPlacing() || reader->isVisible());
  EXPECT_EQ(devices(), "main display lock extension");
}

TEST_F(LayoutTest, ModulesArePlacedAndMovedWithTheMouse) {
  start();
  makeSetup({addMainKeyboard, addExtension});
  const ChainRow& row = layout().row();
  press(addCardReader);
  const int onTheMainKeyboard = 20;
  clickInRow(onTheMainKeyboard);
  press(addChipCardUnit);
  clickInRow(row.width() - 10);
  EXPECT_EQ(devices(), "main display lock reader extension chipcard");
  chooseFromMenuOf(Picture::CardReader, mainWindow->menus.move);
  clickInRow(row.button(Picture::ChipCardUnit)->x() + 5);
  EXPECT_EQ(devices(), "main display lock extension reader chipcard");

  const int endOfExtension = rowSize(reportedChain(codesOf("main extension"), {})).width();
  EXPECT_EQ(row.button(Picture::CardReader)->x(), platform::pixels(endOfExtension));
  EXPECT_TRUE(layout().rect().contains(row.geometry()));
}

TEST_F(LayoutTest, ASavedSetupOpensAsItWas) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader, addChipCardUnit});
  const Chain saved = layout().chain();
  answerFileBox(path("Shop.dat"));
  press(saveSetup);
  EXPECT_EQ(layout().windowTitle(), path("Shop.dat"));
  mainWindow->close();  // and asks nothing
  EXPECT_FALSE(mainWindow->isVisible());

  start();
  answerFileBox(path("Shop.dat"));
  press(openSetup);
  EXPECT_TRUE(layout().chain() == saved);
}

TEST_F(LayoutTest, TheFormerSetupFileIsKeptAsABackup) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader, addChipCardUnit});
  answerFileBox(path("Shop.dat"));
  press(saveSetup);
  EXPECT_FALSE(platform::fileExists(path("Shop.bak")));
  const QByteArray former = folder.read("Shop.dat");

  chooseFromMenuOf(Picture::Keypad, mainWindow->menus.remove);  // and with it the chip-card unit
  press(saveSetup);
  EXPECT_FALSE(folder.read("Shop.dat").contains("[ICCR]"));
  EXPECT_EQ(folder.read("Shop.bak"), former);

  // Neither saving it again without a change nor a dump of the same name replaces the backup.
  press(saveSetup);
  folder.write("Shop.mem", "a former dump");
  answerFileBox(path("Shop.mem"));
  press(saveDump);
  EXPECT_EQ(folder.read("Shop.bak"), former);
}

TEST_F(LayoutTest, TheFlashOfAKeyboardCanBeDumpedOnlyAfterItWasRead) {
  start();
  makeSetup({addMainKeyboard});
  tool(dumpVerifiedFlash)->trigger();
  expectBox(text(nothingReadYet));
  press(saveDump);
}

TEST_F(LayoutTest, ADumpHoldsTheDevicesAndTheFlashOfTheSetup) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader, addChipCardUnit});
  tool(dumpVerifiedFlash)->trigger();
  tool(dumpSetup)->trigger();  // the last choice counts
  answerFileBox(path("dump.mem"));
  press(saveDump);
  const QByteArray codesOfSixDevices = "D6  17  04  BF  03  08  ";
  EXPECT_EQ(folder.read("dump.mem").split('\r').constFirst(), "'DeviceMap: " + codesOfSixDevices);

  constexpr int beginning = 0, roomForKeys = 0x80, firstKeyOfExtension = 0x1200;
  EXPECT_EQ(dumpedBytes("dump.mem", beginning, 8), "00 00 00 00 00 00 31 00") << "31 stands for a composed setup";
  EXPECT_EQ(dumpedBytes("dump.mem", roomForKeys, 8), "60 00 10 40 10 20 00 00") << "a byte for each of the six devices";
  const QByteArray digits97 = "39 37";
  EXPECT_EQ(dumpedBytes("dump.mem", firstKeyOfExtension, 7), "02 0C 82 " + digits97 + " 83 00")
      << "the key sends its number, which follows the 96 keys of the main keyboard";
}

TEST_F(LayoutTest, ADumpIsOfferedTheNameOfItsSetup) {
  start();
  makeSetup({addMainKeyboard});
  answerFileBox(path("Shop.dat"));
  press(saveSetup);
  answerFileBox(path("dump.mem"));
  press(saveDump);
  EXPECT_EQ(platform::testing::proposedFile(), path("Shop.mem"));
}

TEST_F(LayoutTest, AllOtherModulesGoWithTheMainKeyboardIfTheUserAgrees) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader});
  expectBox(text(deleteWholeChain), Reply::No);
  chooseFromMenuOf(Picture::KeyLock, mainWindow->menus.remove);  // a part of the main keyboard
  EXPECT_EQ(devices(), "main display lock extension reader");
  expectBox(text(deleteWholeChain), Reply::Yes);
  chooseFromMenuOf(Picture::MainKeyboard, mainWindow->menus.remove);
  EXPECT_EQ(devices(), "");
  EXPECT_EQ(layout().row().width(), platform::pixels(rowSize({}).width()));
}

TEST_F(LayoutTest, AModuleWithChangedKeysIsDeletedOnlyIfTheUserAgrees) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader});
  switchFirstKeyOff(Picture::Extension);
  expectBox(text(deleteChangedModule), Reply::No);
  chooseFromMenuOf(Picture::Extension, mainWindow->menus.remove);
  EXPECT_EQ(devices(), "main display lock extension reader");
  expectBox(text(deleteChangedModule), Reply::Yes);
  chooseFromMenuOf(Picture::Extension, mainWindow->menus.remove);
  EXPECT_EQ(devices(), "main display lock reader");
}

TEST_F(LayoutTest, DeletingTwiceTakesOnlyTheModuleThatWasSelected) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader});
  chooseFromMenuOf(Picture::CardReader, mainWindow->menus.remove);
  mainWindow->menus.remove->trigger();
  EXPECT_EQ(devices(), "main display lock extension");
  chooseFromMenuOf(Picture::Extension, mainWindow->menus.remove);
  mainWindow->menus.remove->trigger();
  EXPECT_EQ(devices(), "main display lock");
}

TEST_F(LayoutTest, TheDisplayGoesOnlyWithItsMainKeyboard) {
  start();
  makeSetup({addMainKeyboard});
  switchFirstKeyOff(Picture::MainKeyboard);
  expectBox(text(deleteChangedModule), Reply::No);  // these keys would be lost too
  chooseFromMenuOf(Picture::Display, mainWindow->menus.remove);
  EXPECT_EQ(devices(), "main display lock");
}

TEST_F(LayoutTest, ChangesAreNotLostByClosing) {
  start();
  makeSetup({addMainKeyboard});
  expectBox(text(saveChanges), Reply::Cancel);
  mainWindow->close();
  expectBox(text(saveChanges), Reply::Yes);
  answerFileBox({});  // the user names no file
  mainWindow->close();
  expectBox(text(saveChanges), Reply::Yes);
  answerFileBox(path("missing/shop.dat"));
  expectBox("File " + path("missing/shop.dat"));  // cannot be written
  expectBox(text(loseChanges), Reply::Cancel);
  mainWindow->close();
  ASSERT_TRUE(mainWindow->isVisible() && mainWindow->activeLayout());

  platform::createFolder(path("missing"));
  expectBox(text(saveChanges), Reply::Yes);
  mainWindow->menus.exit->trigger();
  EXPECT_FALSE(mainWindow->isVisible());
  EXPECT_TRUE(folder.read("missing/shop.dat").endsWith("Backlight = YES\r\n\r\n"));
}

TEST_F(LayoutTest, ADamagedFileIsReportedWithItsLineAndReadUpToThereOnRequest) {
  start();
  folder.write("bad.dat", "[Keystrel]\r\n[QK096]\r\nFiscal = maybe\r\n[MCR]\r\n");
  for (const Reply keep : {Reply::No, Reply::Yes}) {
    EXPECT_FALSE(mainWindow->activeLayout());
    answerFileBox(path("bad.dat"));
    expectBox("FISCAL = MAYBE (line 3)");
    expectBox(text(keepWhatWasRead), keep);
    press(openSetup);
  }
  EXPECT_EQ(devices(), "main display lock");
}

TEST_F(LayoutTest, WhatWasKeptOfADamagedFileDoesNotReplaceIt) {
  start();
  const QByteArray damaged = "[Keystrel]\r\n[QK096]\r\nFiscal = maybe\r\n[MCR]\r\n";
  folder.write("bad.dat", damaged);
  answerFileBox(path("bad.dat"));
  expectBox("FISCAL = MAYBE (line 3)");
  expectBox(text(keepWhatWasRead), Reply::Yes);
  press(openSetup);
  EXPECT_TRUE(layout().hasChanges());
  answerFileBox(path("kept.dat"));
  press(saveSetup);
  EXPECT_FALSE(layout().hasChanges());
  EXPECT_TRUE(platform::fileExists(path("kept.dat")));
  EXPECT_EQ(folder.read("bad.dat"), damaged);
}

TEST_F(LayoutTest, AnEnormousFileIsNotRead) {
  start();
  answerFileBox(platform::testing::enormousFile(path("film.dat")));
  expectBox("film.dat\r\nWrong type of data");
  press(openSetup);
  EXPECT_FALSE(mainWindow->activeLayout());
}

TEST_F(LayoutTest, ABadLineIsQuotedWithItsFirstHundredCharacters) {
  start();
  folder.write("letter.txt", QByteArray(5000, 'x') + "\r\n");
  answerFileBox(path("letter.txt"));
  expectBox(QString(100, u'X') + "... (line 1)");
  expectBox(text(keepWhatWasRead), Reply::No);
  press(openSetup);
}

TEST_F(LayoutTest, AFullDiskCostsNoWork) {
  start();
  makeSetup({addMainKeyboard});
  {
    const platform::testing::FullDisk disk;
    answerFileBox(path("shop.dat"));
    expectBox("shop.dat\r\nDisk full");
    press(saveSetup);
  }
  EXPECT_TRUE(layout().hasChanges());
  press(saveSetup);
  EXPECT_FALSE(layout().hasChanges());
}

// The main keyboard has 8 rows of 12 places. In the middle of the first three rows are no keys, and a wide key in each
// of the last two rows covers the place beside it.
TEST_F(KeyboardTest, TheKeyWindowShowsTheKeysAsTheKeyboardHasThem) {
  start();
  press(scanKeyboard);
  editKeys(Picture::MainKeyboard, [](KeyMapWindow& window) {
    const int places = 8 * 12, placesWithoutKey = 3 * 8, coveredByWideKeys = 2;
    EXPECT_EQ(std::ranges::count(window.keys, true, &QWidget::isVisible),
              places - placesWithoutKey - coveredByWideKeys);
    const int firstWideKey = 82;
    const QSize twoPlacesWide(62, 30);
    EXPECT_EQ(window.keys[firstWideKey]->size(), twoPlacesWide);
  });
  EXPECT_FALSE(layout().hasChanges());
}

TEST_F(KeyboardTest, AKeyOffersOnlyTheShapesThatItHasRoomFor) {
  start();
  press(scanKeyboard);
  editKeys(Picture::MainKeyboard, [](KeyMapWindow& window) {
    EXPECT_FALSE(window.unused->isEnabled()) << "no key is chosen yet";
    const QSize sizeBefore = window.size();
    const int wideKey = 82;
    click(window.keys[wideKey]);
    QCoreApplication::processEvents();
    EXPECT_TRUE(shapeOption(window, key::horizontal)->isChecked());
    EXPECT_FALSE(shapeOption(window, key::quadruple)->isEnabled()) << "below it lies another wide key";
    EXPECT_EQ(window.size(), sizeBefore) << "a click on a key must not move the others";
  });
}

TEST_F(KeyboardTest, RestoringGivesAReshapedKeyItsFactoryShape) {
  start();
  press(scanKeyboard);
  editKeys(Picture::Keypad, [this](KeyMapWindow& window) {
    constexpr int secondKey = 1;
    click(window.keys[secondKey]);
    EXPECT_EQ(window.keyOptions->title(), "Key 2");
    EXPECT_EQ(window.keys[secondKey]->text(), "162") << "behind 96 keys of the main keyboard and 64 of the extension";
    click(shapeOption(window, key::vertical));
    EXPECT_EQ(window.keyMap()[secondKey], key::vertical);
    expectBox(text(restoreDefaultKeys), Reply::Ok);
    click(window.restore);
    EXPECT_EQ(window.keyMap()[secondKey], key::single);
  });
  const QByteArray sixteenSingleKeys(16, key::single), twoSwitches = "XX";
  EXPECT_EQ(layout().chain().record(Kind::ChipCardUnit).keyMap, sixteenSingleKeys + twoSwitches);
}

TEST_F(KeyboardTest, AKeyStaysSwitchedOffIfTheUserDoesNotRestoreTheKeys) {
  start();
  press(scanKeyboard);
  QByteArray expectedKeys = layout().chain().record(Kind::ChipCardUnit).keyMap;
  expectedKeys[0] = key::unused;
  editKeys(Picture::Keypad, [this](KeyMapWindow& window) {
    click(window.keys[0]);
    click(window.unused);
    EXPECT_EQ(window.keys[0]->text(), "");
    EXPECT_FALSE(shapeOption(window, key::single)->isEnabled());
    expectBox(text(restoreDefaultKeys), Reply::Cancel);
    click(window.restore);
  });
  EXPECT_EQ(layout().chain().record(Kind::ChipCardUnit).keyMap, expectedKeys);
  EXPECT_TRUE(layout().hasChanges());
}

TEST_F(KeyboardTest, ALineIsChosenAmongThoseThatWork) {
  const simulator::Keyboard second;
  plugIn(keyboard.terminal(), second.terminal(), "BAUD=4800");
  start();
  const QLabel* lineInUse = mainWindow->status->line;
  const auto& com = mainWindow->menus.lines;
  EXPECT_EQ(lineInUse->text(), " COM1: 4800,n,8,1");
  Q_EMIT mainWindow->menus.linesMenu->aboutToShow();
  EXPECT_TRUE(com[0]->isChecked() && com[1]->isEnabled() && !com[2]->isEnabled());
  com[1]->trigger();
  press(newSetup);
  EXPECT_EQ(layout().line.number, 2);
  com[0]->trigger();
  EXPECT_EQ(lineInUse->text(), " COM1: 4800,n,8,1");
  EXPECT_FALSE(com[1]->isChecked());
}

TEST_F(KeyboardTest, EachLineHasSettingsOfItsOwn) {
  const simulator::Keyboard second;
  plugIn(keyboard.terminal(), second.terminal(), "BAUD=4800");
  start();
  mainWindow->menus.lines[1]->trigger();
  press(newSetup);
  inNextWindow<PortDialog>([](PortDialog& dialog) {
    EXPECT_EQ(dialog.lines->count(), 2);
    EXPECT_EQ(dialog.lines->tabText(dialog.lines->currentIndex()), "Com2");
    click(dialog.speed.button(19200));
    click(dialog.stopBits.button(2));
    dialog.lines->setCurrentIndex(0);
    EXPECT_EQ(dialog.speed.checkedId(), 4800);
  });
  mainWindow->menus.editLines->trigger();
  EXPECT_EQ(mainWindow->status->line->text(), " COM2: 19200,n,8,2");
  mainWindow->menus.lines[0]->trigger();
  EXPECT_EQ(mainWindow->status->line->text(), " COM1: 4800,n,8,1");
}

TEST_F(LayoutTest, WithoutALineNothingIsTried) {
  plugIn("/nowhere");
  start();
  EXPECT_EQ(mainWindow->status->line->text(), "");
  expectBox(text(noUsableLine));
  press(scanKeyboard);
  EXPECT_FALSE(mainWindow->activeLayout());
  makeSetup({addMainKeyboard});
  const Menus& menus = mainWindow->menus;
  for (QAction* item : {menus.rescan, menus.writeKeyboard, menus.verify, menus.wizard, menus.editLines}) {
    expectBox(text(noUsableLine));
    item->trigger();
  }
  EXPECT_FALSE(mainWindow->wizard());
  EXPECT_EQ(devices(), "main display lock");
}

// No text may be cut off: in the main window, the three key windows and the port dialog, and, while the keyboard is
// written, in the prompt that Escape opens and the busy main window.
TEST_F(KeyboardTest, EveryWindowFitsInEveryLanguage) {
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    const auto expectToFit = [&code](QWidget& window, const char* name) {
      QCoreApplication::processEvents();
      savePicture(window, QStringLiteral("keystrel-") + name, code);
      const QRegularExpression words(R"(\D)");  // the keys with their numbers have a fixed size
      EXPECT_EQ(cutOffTexts(window).filter(words), QStringList()) << name;
    };
    start(code);
    press(newSetup);
    press(addMainKeyboard);
    press(scanKeyboard);
    EXPECT_EQ(devices(), allDevices);
    expectToFit(*mainWindow, "frame");
    EXPECT_TRUE(mainWindow->toolbar->widgetForAction(tool(saveDump))->isVisible());
    for (const auto& [module, name] :
         {std::pair{Picture::MainKeyboard, "keys96"}, {Picture::Extension, "keys64"}, {Picture::Keypad, "keys16"}}) {
      editKeys(module, [&, file = name](KeyMapWindow& window) {
        click(window.keys[0]);
        click(shapeOption(window, key::quadruple));
        expectToFit(window, file);
      });
    }
    inNextWindow<PortDialog>([&](PortDialog& dialog) { expectToFit(dialog, "port"); });
    mainWindow->menus.editLines->trigger();

    keyboard.inject(slowFlash);
    escapeUntilPrompted([&](AbortPrompt& prompt) {  // within press(writeKeyboard)
      expectToFit(prompt, "abort");
      expectToFit(*mainWindow, "busy");
      click(prompt.abort);
    });
    expectBox(text(writingStoppedAt));
    press(writeKeyboard);
    keyboard.clearFaults();
    keyboard.flash() = simulator::factoryFlash(keyboard.chain());
  }
}

}  // namespace
}  // namespace keyboard_setup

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
    QTest::mouseClick(layout().chainRow().button(picture), Qt::RightButton);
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

  // Chooses the setup with this title from the window menu.
  void activateSetup(const QString& title) const {
    QMenu* menu = mainWindow->menus.windowMenu;
    Q_EMIT menu->aboutToShow();
    for (QAction* entry : menu->actions()) {
      if (entry->text().endsWith(title))
        return entry->trigger();
    }
    ADD_FAILURE() << "no setup " << title.toStdString();
  }

  // The user makes a setup with all modules, and saves a dump of it as "dump.mem".
  void dumpSetupWithAllModules() {
    start();
    makeSetup({addMainKeyboard, addExtension, addCardReader, addChipCardUnit});
    answerFileBox(path("dump.mem"));
    press(saveDump);
  }

  // The user saves a setup twice as "shop.dat", and opens the backup beside it.
  void openBackup() {
    start();
    makeSetup({addMainKeyboard});
    answerFileBox(path("shop.dat"));
    press(saveSetup);
    press(addExtension);
    press(saveSetup);
    answerFileBox(path("shop.bak"));
    press(openSetup);
  }
};

// Saves a picture of the window, and fails the test if a text in it is cut off.
void expectToFit(QWidget& window, const char* name, const QString& language) {
  QCoreApplication::processEvents();
  savePicture(window, QStringLiteral("keystrel-") + name, language);
  const QRegularExpression words(R"(\D)");  // the keys with their numbers have a fixed size
  EXPECT_EQ(cutOffTexts(window).filter(words), QStringList()) << name;
}

// In the code, Message{260} stands for the record 260 of a language's table. Such a record is a line with its number, a
// comma, a blank, the text and one more blank. The program reads no more than 125 characters of the text.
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
      EXPECT_TRUE(table.contains(record)) << "text " << number << " is missing or too long in " << code.toStdString();
    }
  }
}

TEST(Texts, EveryLanguageHasItsHelp) {
  for (const common::Language language : common::languages) {
    const QString help = "installation/suite/Keystrel/KeystrelHk" + common::languageCode(language) + ".html";
    EXPECT_TRUE(platform::fileExists(platform::testing::inSource(help))) << help.toStdString();
  }
}

// The last of the seven lines has no value. The program speaks German.
TEST_F(LayoutTest, TheStartNamesTheLineOfABadSetting) {
  const QByteArrayList lines{"[SERIAL DEVICES]", "COM1=/nowhere",  "COM2=/nowhere", "COM3=/nowhere",
                             "COM4=/nowhere",    "[PORT SETTING]", "BAUD="};
  folder.write("TolvIta.ini", lines.join("\r\n") + "\r\n");
  expectBox("BAUD= (Zeile 7)");
  start("GER");
}

// TolvIta.ini has the suite's settings. The message comes in Italian if the suite speaks Italian. Otherwise it is
// English, here in a German suite, because the texts of the other languages are not loaded yet.
TEST_F(LayoutTest, TheStartSaysThatTheSuitesSettingsAreMissing) {
  platform::deleteFile(path("TolvIta.ini"));
  for (const auto& [language, message] :
       {std::pair{"GER", "system file error - program defaults will be used"}, {"ita", "errore file di sistema"}}) {
    chooseLanguage(language);
    expectBox(message);
    loadSettings();
  }
}

// A file of texts must begin with "000, Devrell Messages ". Here the blank at the end of this line is missing, so the
// file cannot be used.
TEST_F(LayoutTest, TheProgramEndsWithoutItsTexts) {
  chooseLanguage("ita");
  folder.write("Keystrel/TolvITA.mes", "000, Devrell Messages\r\n");
  expectBox("errore file di localizzazione");
  EXPECT_THROW(loadSettings(), platform::ProgramEnded);
}

// A running copy of the program holds the lock on Keystrel.lock.
TEST_F(LayoutTest, ASecondCopyIsRefused) {
  const platform::FileLock first(platform::programFolder() + "/Keystrel.lock");
  ASSERT_TRUE(first.isHeld());
  expectBox("Cannot run multiple copies of program");
  EXPECT_THROW(ensureSingleInstance(), platform::ProgramEnded);
}

// The status bar names the line as soon as the program has found one that works.
TEST_F(KeyboardTest, TheWindowIsShownBeforeTheLinesAreTried) {
  start();
  mainWindow.emplace(*messages, ChosenLine());  // start() waits for the lines of its window, so this is a new one
  mainWindow->show();
  const QLabel* lineInUse = mainWindow->mainStatusBar->portLabel;
  EXPECT_EQ(lineInUse->text(), "") << "a line was tried before the window was shown";
  EXPECT_TRUE(waitFor([lineInUse] { return !lineInUse->text().isEmpty(); })) << "no line was found";
}

// The program waits a second before it closes a line on which it has transferred something. Here it has transferred
// nothing, so the main window must close sooner.
TEST_F(KeyboardTest, TheWindowClosesAtOnce) {
  start();
  platform::divideWaitsBy(1);  // the tests would shorten this second
  const QDeadlineTimer pauseAfterTransfer(1000);
  mainWindow->close();
  EXPECT_FALSE(mainWindow->isVisible());
  EXPECT_FALSE(pauseAfterTransfer.hasExpired());
}

// Each setup has a window. The first one lacks two modules, which the toolbar offers. The second one is empty, so the
// toolbar offers the main keyboard, which must come first, but nothing for which a setup needs modules.
TEST_F(LayoutTest, TheToolbarOffersWhatTheActiveWindowCanDo) {
  start();
  EXPECT_EQ(enabledTools(), (QStringList{newSetup, openSetup, scanKeyboard}));
  makeSetup({addMainKeyboard, addCardReader});
  const LayoutWindow& firstSetup = layout();
  const QString titleOfFirstSetup = "PosConfiguration1";
  const QStringList toolsForFirstSetup{newSetup,      openSetup,       saveSetup,    saveSetupAs,
                                       addExtension,  addChipCardUnit, scanKeyboard, rescanKeyboard,
                                       writeKeyboard, verifyKeyboard,  saveDump};
  EXPECT_EQ(enabledTools(), toolsForFirstSetup);
  makeSetup({});
  EXPECT_EQ(enabledTools(),
            (QStringList{newSetup, openSetup, saveSetup, saveSetupAs, addMainKeyboard, scanKeyboard, rescanKeyboard}));

  activateSetup(titleOfFirstSetup);
  EXPECT_EQ(&layout(), &firstSetup);
  EXPECT_EQ(enabledTools(), toolsForFirstSetup);
}

// While a file box or another program has the focus, the main window has none. When the main window gets the focus
// back, it must give it to the setup that had it, even if that has no module yet.
TEST_F(LayoutTest, AnEmptySetupStaysActiveWhenTheUserComesBackFromAnotherWindow) {
  start();
  makeSetup({addMainKeyboard});
  makeSetup({});
  QWidget otherWindow;
  otherWindow.show();
  otherWindow.activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&otherWindow));
  mainWindow->activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&*mainWindow));
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration2");
}

// The user makes three setups and closes the last one. The commands of the menus then apply to the second one, in which
// he worked before. He goes back to the first one and closes it, too.
TEST_F(LayoutTest, AWindowThatClosesLeavesTheCommandsToTheOneBefore) {
  start();
  makeSetup({addMainKeyboard});
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration1");
  makeSetup({});
  makeSetup({});
  mainWindow->menus.closeAction->trigger();
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration2");
  activateSetup("PosConfiguration1");
  expectBox(text(saveChanges), Reply::No);
  mainWindow->menus.closeAction->trigger();
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration2");
  mainWindow->menus.closeAction->trigger();
  EXPECT_FALSE(mainWindow->activeLayout()) << "the command must have closed the second setup";
}

TEST_F(LayoutTest, AfterTheLastSetupWasClosedTheToolbarOffersOnlyToBeginOne) {
  start();
  press(newSetup);
  mainWindow->menus.closeAction->trigger();
  EXPECT_EQ(enabledTools(), (QStringList{newSetup, openSetup, scanKeyboard}));
}

TEST_F(LayoutTest, ASingleModuleBesideTheMainKeyboardCannotBeMoved) {
  start();
  makeSetup({addMainKeyboard, addCardReader});
  EXPECT_FALSE(mainWindow->menus.moveAction->isEnabled());
}

// A new module moves with the mouse until the user clicks at its place in the row. Escape or a click elsewhere drops
// the module. The main keyboard always comes with its display and its key lock.
TEST_F(LayoutTest, ANewModuleFollowsTheMouseUntilTheUserGivesUp) {
  start();
  makeSetup({addMainKeyboard, addExtension});
  ChainRow& row = layout().chainRow();
  const QAbstractButton* reader = row.button(Picture::CardReader);
  press(addCardReader);
  ASSERT_TRUE(row.isPlacing());
  ASSERT_TRUE(reader->isVisible());
  QTest::mouseMove(mainWindow->windowHandle(), QPoint(mainWindow->width() - 5, 300));
  EXPECT_NEAR(reader->geometry().right(), row.width(), 2) << "it must stop at the end of the row";

  QTest::keyClick(&row, Qt::Key_Escape);
  EXPECT_FALSE(row.isPlacing()) << "after Escape";
  EXPECT_FALSE(reader->isVisible()) << "after Escape";

  press(addCardReader);
  click(mainWindow->mainStatusBar);
  EXPECT_FALSE(row.isPlacing()) << "after a click outside the row";
  EXPECT_FALSE(reader->isVisible()) << "after a click outside the row";
  EXPECT_EQ(devices(), "main display lock extension");
}

// A module goes before the one on whose left end the user clicks. But the main keyboard stays the first, always with
// its display and its key lock: after a click on its left end the module goes right behind these three.
TEST_F(LayoutTest, ModulesArePlacedAndMovedWithTheMouse) {
  start();
  makeSetup({addMainKeyboard, addExtension});
  press(addCardReader);
  clickLeftEndOf(Picture::MainKeyboard);
  press(addChipCardUnit);
  clickBehindTheLastModule();
  EXPECT_EQ(devices(), "main display lock reader extension chipcard");
  chooseFromMenuOf(Picture::CardReader, mainWindow->menus.moveAction);
  clickLeftEndOf(Picture::ChipCardUnit);
  EXPECT_EQ(devices(), "main display lock extension reader chipcard");
  EXPECT_TRUE(layout().rect().contains(layout().chainRow().geometry())) << "the window is too small for its modules";
}

// The user moves the card reader behind the extension. The card reader must begin where a row that has only the main
// keyboard and the extension ends.
TEST_F(LayoutTest, AModuleThatWasMovedIsShownRightBehindItsNeighbour) {
  start();
  makeSetup({addMainKeyboard, addCardReader, addExtension});
  chooseFromMenuOf(Picture::CardReader, mainWindow->menus.moveAction);
  clickBehindTheLastModule();
  const ChainRow& row = layout().chainRow();
  const int endOfExtension = rowSizeInTwips(newChain(codesOf("main extension"))).width();
  EXPECT_EQ(row.button(Picture::CardReader)->x(), platform::twipsToPixels(endOfExtension));
  EXPECT_TRUE(layout().rect().contains(row.geometry())) << "the window is too small for its modules";
}

TEST_F(LayoutTest, ASavedSetupOpensAsItWas) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader, addChipCardUnit});
  const Chain saved = layout().chain();
  answerFileBox(path("Shop.dat"));
  press(saveSetup);

  start();
  answerFileBox(path("Shop.dat"));
  press(openSetup);
  EXPECT_TRUE(layout().chain() == saved);
}

TEST_F(LayoutTest, ASavedSetupBearsTheNameOfItsFileAndClosesWithoutAQuestion) {
  start();
  makeSetup({addMainKeyboard});
  answerFileBox(path("Shop.dat"));
  press(saveSetup);
  EXPECT_EQ(layout().windowTitle(), path("Shop.dat"));
  mainWindow->close();
  EXPECT_FALSE(mainWindow->isVisible());
}

// The user saves a setup, removes its chip-card unit, and saves it again.
TEST_F(LayoutTest, TheFormerSetupFileIsKeptAsABackup) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader, addChipCardUnit});
  answerFileBox(path("Shop.dat"));
  press(saveSetup);
  EXPECT_FALSE(platform::fileExists(path("Shop.bak")));
  const QByteArray former = folder.read("Shop.dat");

  chooseFromMenuOf(Picture::Keypad, mainWindow->menus.removeAction);  // the keypad is a part of the chip-card unit
  press(saveSetup);
  const QByteArray sectionOfChipCardUnit = "[ICCR]";
  EXPECT_FALSE(folder.read("Shop.dat").contains(sectionOfChipCardUnit));
  EXPECT_EQ(folder.read("Shop.bak"), former);
}

// When a changed setup replaces its file Shop.dat, the former file is kept as Shop.bak.
TEST_F(LayoutTest, NeitherAnUnchangedSetupNorADumpReplacesTheBackup) {
  start();
  makeSetup({addMainKeyboard});
  answerFileBox(path("Shop.dat"));
  press(saveSetup);
  folder.write("Shop.bak", "the backup");
  press(saveSetup);
  EXPECT_EQ(folder.read("Shop.bak"), "the backup") << "after saving the unchanged setup";

  folder.write("Shop.mem", "a former dump");
  answerFileBox(path("Shop.mem"));
  press(saveDump);
  EXPECT_EQ(folder.read("Shop.bak"), "the backup") << "after replacing the dump";
}

// The user chooses that the dump button saves the keyboard's flash, which the program has not read yet.
TEST_F(LayoutTest, TheFlashOfAKeyboardCannotBeDumpedBeforeItWasRead) {
  start();
  makeSetup({addMainKeyboard});
  tool(dumpVerifiedFlash)->trigger();
  expectBox(text(nothingReadYet));
  press(saveDump);
}

// The list beside the button lets the user choose what it saves: the setup, or the flash that was read. Here no flash
// was read, so only the setup can be saved.
TEST_F(LayoutTest, TheDumpButtonNamesAndSavesWhatWasChosenLast) {
  start();
  makeSetup({addMainKeyboard});
  tool(dumpVerifiedFlash)->trigger();
  EXPECT_EQ(tool(saveDump)->text(), "Upload dump");
  tool(dumpSetup)->trigger();
  EXPECT_EQ(tool(saveDump)->text(), "Setup dump");
  answerFileBox(path("dump.mem"));
  press(saveDump);
  EXPECT_TRUE(platform::fileExists(path("dump.mem"))) << "the setup was not saved";
}

// The main keyboard has three codes: its own, that of its display and that of its key lock.
TEST_F(LayoutTest, ADumpBeginsWithTheCodesOfTheDevices) {
  dumpSetupWithAllModules();
  const QByteArray mainKeyboard = "D6  17  04  ", extension = "BF  ", cardReader = "03  ", chipCardUnit = "08  ";
  EXPECT_EQ(folder.read("dump.mem").split('\r').constFirst(),
            "'DeviceMap: " + mainKeyboard + extension + cardReader + chipCardUnit);
}

// Of the first eight bytes of the flash, a setup has only the seventh. It tells whether the setup was scanned.
TEST_F(LayoutTest, ADumpTellsThatItsSetupWasNotScanned) {
  dumpSetupWithAllModules();
  const QByteArray composedByTheUser = "31";
  EXPECT_EQ(dumpedBytes("dump.mem", 0, 8), "00 00 00 00 00 00 " + composedByTheUser + " 00");
}

// The flash has a byte for each device, which tells for how many keys there is room: hexadecimal 60 for 96 keys.
TEST_F(LayoutTest, ADumpHoldsTheRoomForTheKeysOfEachDevice) {
  dumpSetupWithAllModules();
  const QByteArray mainKeyboard = "60 ", display = "00 ", keyLock = "10 ", extension = "40 ", cardReader = "10 ",
                   chipCardUnit = "20 ", noMoreDevices = "00 00";
  constexpr int listOfDevices = 0x80;
  EXPECT_EQ(dumpedBytes("dump.mem", listOfDevices, 8),
            mainKeyboard + display + keyLock + extension + cardReader + chipCardUnit + noMoreDevices);
}

// A key sends its number. The extension's first key is 97, as the main keyboard has 96 keys. In the flash, all that a
// key sends begins with 02 0C. The text follows between the marks 82 for a key and 83 for the end, and then zeros.
TEST_F(LayoutTest, ADumpHoldsWhatAKeySends) {
  dumpSetupWithAllModules();
  constexpr int firstKeyOfExtension = 0x1200;
  const QByteArray beginning = "02 0C ", markOfKey = "82 ", digits97 = "39 37 ", markOfEnd = "83 ", unused = "00";
  EXPECT_EQ(dumpedBytes("dump.mem", firstKeyOfExtension, 7), beginning + markOfKey + digits97 + markOfEnd + unused);
}

// Setups are files with the ending .dat, and dumps have the ending .mem.
TEST_F(LayoutTest, ADumpIsOfferedTheNameOfItsSetup) {
  start();
  makeSetup({addMainKeyboard});
  answerFileBox(path("Shop.dat"));
  press(saveSetup);
  answerFileBox(path("dump.mem"));
  press(saveDump);
  EXPECT_EQ(platform::testing::proposedFile(), path("Shop.mem"));
}

// The main keyboard always comes with its display and its key lock. Removing one of these removes the main keyboard.
TEST_F(LayoutTest, AllOtherModulesGoWithTheMainKeyboardIfTheUserAgrees) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader});
  expectBox(text(deleteWholeChain), Reply::No);
  chooseFromMenuOf(Picture::KeyLock, mainWindow->menus.removeAction);
  EXPECT_EQ(devices(), "main display lock extension reader");
  expectBox(text(deleteWholeChain), Reply::Yes);
  chooseFromMenuOf(Picture::MainKeyboard, mainWindow->menus.removeAction);
  EXPECT_EQ(devices(), "");
}

// All other modules go with the main keyboard.
TEST_F(LayoutTest, ASetupWhoseModulesWereAllRemovedIsAsWideAsANewOne) {
  start();
  makeSetup({addMainKeyboard, addExtension});
  expectBox(text(deleteWholeChain), Reply::Yes);
  chooseFromMenuOf(Picture::MainKeyboard, mainWindow->menus.removeAction);
  const int widthOfNewSetup = rowSizeInTwips({}).width();
  EXPECT_EQ(layout().chainRow().width(), platform::twipsToPixels(widthOfNewSetup));
}

// A module with the keys from the factory is deleted without a question. The main keyboard always comes with its
// display and its key lock.
TEST_F(LayoutTest, AModuleWithChangedKeysIsDeletedOnlyIfTheUserAgrees) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader});
  switchFirstKeyOff(Picture::Extension);
  expectBox(text(deleteChangedModule), Reply::No);
  chooseFromMenuOf(Picture::Extension, mainWindow->menus.removeAction);
  EXPECT_EQ(devices(), "main display lock extension reader");
  expectBox(text(deleteChangedModule), Reply::Yes);
  chooseFromMenuOf(Picture::Extension, mainWindow->menus.removeAction);
  EXPECT_EQ(devices(), "main display lock reader");
}

// The user selects a module and gives the command to remove it twice. The second command must find nothing selected.
// The main keyboard always comes with its display and its key lock.
TEST_F(LayoutTest, DeletingTwiceTakesOnlyTheModuleThatWasSelected) {
  start();
  makeSetup({addMainKeyboard, addExtension, addCardReader});
  chooseFromMenuOf(Picture::CardReader, mainWindow->menus.removeAction);
  mainWindow->menus.removeAction->trigger();
  EXPECT_EQ(devices(), "main display lock extension");
  chooseFromMenuOf(Picture::Extension, mainWindow->menus.removeAction);
  mainWindow->menus.removeAction->trigger();
  EXPECT_EQ(devices(), wholeMainKeyboard);
}

// Removing the display removes the whole main keyboard. A key of the main keyboard was changed, so the program asks
// first, and the user says no.
TEST_F(LayoutTest, TheDisplayGoesOnlyWithItsMainKeyboard) {
  start();
  makeSetup({addMainKeyboard});
  switchFirstKeyOff(Picture::MainKeyboard);
  expectBox(text(deleteChangedModule), Reply::No);
  chooseFromMenuOf(Picture::Display, mainWindow->menus.removeAction);
  EXPECT_EQ(devices(), wholeMainKeyboard);
}

TEST_F(LayoutTest, ChangesAreNotLostByClosing) {
  start();
  makeSetup({addMainKeyboard});
  const auto expectStillOpen = [this](const char* reason) {
    EXPECT_TRUE(mainWindow->isVisible()) << reason;
    EXPECT_TRUE(mainWindow->activeLayout()) << reason;
  };
  expectBox(text(saveChanges), Reply::Cancel);
  mainWindow->close();
  expectStillOpen("the user has cancelled");

  expectBox(text(saveChanges), Reply::Yes);
  const QString noFile;
  answerFileBox(noFile);
  mainWindow->close();
  expectStillOpen("the user has named no file");

  expectBox(text(saveChanges), Reply::Yes);
  answerFileBox(path("missing/shop.dat"));
  expectBox("File " + path("missing/shop.dat"));  // cannot be written
  expectBox(text(loseChanges), Reply::Cancel);
  mainWindow->close();
  expectStillOpen("the file could not be written");
}

TEST_F(LayoutTest, ChangesAreSavedInTheFileOfTheSetupOnTheWayOut) {
  start();
  makeSetup({addMainKeyboard});
  answerFileBox(path("shop.dat"));
  press(saveSetup);
  press(addCardReader);
  const QString changed = configurationText(layout().chain());
  expectBox(text(saveChanges), Reply::Yes);
  mainWindow->menus.exitAction->trigger();
  EXPECT_FALSE(mainWindow->isVisible());
  EXPECT_EQ(folder.read("shop.dat"), changed.toLatin1() + "\r\n");
}

// [QK096] is the main keyboard, and [MCR] a card reader, which stands behind the bad line. The user opens the file
// twice. Only the second time he wants to keep what was read before the bad line.
TEST_F(LayoutTest, ADamagedFileIsReportedWithItsLineAndReadUpToThereOnRequest) {
  start();
  folder.write("bad.dat", "[Keystrel]\r\n[QK096]\r\nFiscal = maybe\r\n[MCR]\r\n");
  for (const Reply keep : {Reply::No, Reply::Yes}) {
    EXPECT_FALSE(mainWindow->activeLayout());
    answerFileBox(path("bad.dat"));
    expectBox("FISCAL = MAYBE (line 3)");
    expectBox(text(keepPartialSetup), keep);
    press(openSetup);
  }
  EXPECT_EQ(devices(), wholeMainKeyboard);
}

// The third line is bad, so only the main keyboard [QK096] is kept, and not the card reader [MCR]. Saving must ask for
// a file, as the damaged one may hold more than was kept.
TEST_F(LayoutTest, WhatWasKeptOfADamagedFileDoesNotReplaceIt) {
  start();
  const QByteArray damaged = "[Keystrel]\r\n[QK096]\r\nFiscal = maybe\r\n[MCR]\r\n";
  folder.write("bad.dat", damaged);
  answerFileBox(path("bad.dat"));
  expectBox("FISCAL = MAYBE (line 3)");
  expectBox(text(keepPartialSetup), Reply::Yes);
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
  expectBox(text(keepPartialSetup), Reply::No);
  press(openSetup);
}

// The first setup was saved in a file, and the second one is opened from it. The user changes and saves both.
TEST_F(LayoutTest, TwoSetupsFromOneFileDoNotReplaceEachOther) {
  start();
  makeSetup({addMainKeyboard});
  answerFileBox(path("shop.dat"));
  press(saveSetup);
  LayoutWindow& first = layout();
  answerFileBox(path("SHOP.dat"));
  press(openSetup);
  press(saveSetup);
  EXPECT_FALSE(first.hasChanges()) << "both setups are still the same";

  press(addCardReader);
  press(saveSetup);
  const QByteArray saved = folder.read("shop.dat");
  EXPECT_TRUE(first.hasChanges()) << "no file has the first setup any more";
  activateSetup("PosConfiguration1");
  ASSERT_EQ(&layout(), &first);
  press(addExtension);
  answerFileBox(path("first.dat"));
  press(saveSetup);
  EXPECT_EQ(folder.read("shop.dat"), saved);
  EXPECT_FALSE(first.hasChanges());

  makeSetup({});
  LayoutWindow& empty = layout();
  answerFileBox(path("empty.dat"));
  press(saveSetup);
  activateSetup(first.windowTitle());
  answerFileBox(path("empty.dat"));
  mainWindow->menus.saveAsAction->trigger();
  EXPECT_FALSE(empty.hasChanges()) << "an empty setup has nothing to lose";
}

// The user opens the backup of shop.dat beside that file. Only a changed setup replaces the backup when it is saved.
TEST_F(LayoutTest, AnOpenBackupCountsAsUnsavedOnceItWasReplaced) {
  openBackup();
  const LayoutWindow& backup = layout();
  activateSetup(path("shop.dat"));
  press(saveSetup);
  EXPECT_FALSE(backup.hasChanges()) << "its file is still the same";

  press(addCardReader);
  clickBehindTheLastModule();
  press(saveSetup);
  EXPECT_TRUE(backup.hasChanges()) << "no file has this setup any more";
}

// The pen drive to which the user wants to save a copy is gone.
TEST_F(LayoutTest, AFailedCopyLeavesTheSetupItsFile) {
  start();
  makeSetup({addMainKeyboard});
  answerFileBox(path("shop.dat"));
  press(saveSetup);
  press(addCardReader);
  answerFileBox(path("missing/copy.dat"));
  expectBox("File " + path("missing/copy.dat"));
  mainWindow->menus.saveAsAction->trigger();
  press(saveSetup);
  EXPECT_FALSE(layout().hasChanges());
  EXPECT_EQ(folder.read("shop.dat"), configurationText(layout().chain()).toLatin1() + "\r\n");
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
  press(saveSetup);  // under the same name, which is not asked for again
  EXPECT_FALSE(layout().hasChanges());
}

// The user opens the backup of shop.dat, to have that setup again. The disk has room for only one more file.
TEST_F(LayoutTest, AFailedSaveLeavesTheBackupAsItWas) {
  openBackup();
  const QByteArray backup = folder.read("shop.bak"), file = folder.read("shop.dat");
  platform::setTestHook([changes = 0]() mutable {
    if (++changes > 2)
      throw platform::RunTimeError(platform::ErrorNumber::DiskFull);
  });
  answerFileBox(path("shop.dat"));
  expectBox("shop.dat\r\nDisk full");
  press(saveSetupAs);
  platform::setTestHook({});
  EXPECT_EQ(folder.read("shop.bak"), backup);
  EXPECT_EQ(folder.read("shop.dat"), file);
}

// The main keyboard has 8 rows of 12 places. In the middle of the first three rows are no keys, and a wide key in each
// of the last two rows covers the place beside it. A key is 30 pixels wide, and the next one begins 2 pixels behind it.
TEST_F(KeyboardTest, TheKeyWindowShowsTheKeysAsTheKeyboardHasThem) {
  start();
  press(scanKeyboard);
  editKeys(Picture::MainKeyboard, [](KeyMapWindow& window) {
    const int places = 8 * 12, placesWithoutKey = 3 * 8, coveredByWideKeys = 2;
    EXPECT_EQ(std::ranges::count(window.keyButtons, true, &QWidget::isVisible),
              places - placesWithoutKey - coveredByWideKeys);
    const int firstWideKey = 82;
    const QSize twoPlacesWide(62, 30);
    EXPECT_EQ(window.keyButtons[firstWideKey]->size(), twoPlacesWide);
  });
  EXPECT_FALSE(layout().hasChanges()) << "a look at the keys must change nothing";
}

// The main keyboard has 12 places in a row, counted from 0. In its last corner are two wide keys, one below the other,
// at the places 82 and 94.
TEST_F(KeyboardTest, AKeyOffersOnlyTheShapesThatItHasRoomFor) {
  start();
  press(scanKeyboard);
  editKeys(Picture::MainKeyboard, [](KeyMapWindow& window) {
    const int upperWideKey = 82;
    click(window.keyButtons[upperWideKey]);
    EXPECT_TRUE(shapeOption(window, key::horizontal)->isChecked());
    EXPECT_FALSE(shapeOption(window, key::quadruple)->isEnabled()) << "the lower wide key is in its way";
  });
}

TEST_F(LayoutTest, AKeyCanBeSwitchedOffOnlyAfterItWasChosen) {
  start();
  makeSetup({addMainKeyboard});
  editKeys(Picture::MainKeyboard, [](KeyMapWindow& window) {
    EXPECT_FALSE(window.unusedKeyBox->isEnabled());
    click(window.keyButtons[0]);
    EXPECT_TRUE(window.unusedKeyBox->isEnabled());
  });
}

TEST_F(LayoutTest, TheKeyWindowKeepsItsSizeWhenAKeyIsChosen) {
  start();
  makeSetup({addMainKeyboard});
  editKeys(Picture::MainKeyboard, [](KeyMapWindow& window) {
    const QSize sizeBefore = window.size();
    click(window.keyButtons[0]);
    QCoreApplication::processEvents();
    EXPECT_EQ(window.size(), sizeBefore);
  });
}

// The chip-card unit has a keypad with sixteen single keys, and two switches that are no keys.
TEST_F(KeyboardTest, RestoringGivesAReshapedKeyItsFactoryShape) {
  start();
  press(scanKeyboard);
  editKeys(Picture::Keypad, [this](KeyMapWindow& window) {
    constexpr int anyKey = 1;
    click(window.keyButtons[anyKey]);
    click(shapeOption(window, key::vertical));
    EXPECT_EQ(window.keyMap()[anyKey], key::vertical);
    expectBox(text(restoreDefaultKeys), Reply::Ok);
    click(window.restoreButton);
    EXPECT_EQ(window.keyMap()[anyKey], key::single);
  });
  const QByteArray sixteenSingleKeys(16, key::single), twoSwitches = "XX";
  EXPECT_EQ(layout().chain().record(Kind::ChipCardUnit).keyMap, sixteenSingleKeys + twoSwitches);
}

// The keypad of the chip-card unit comes behind the 96 keys of the main keyboard and the 64 of the extension.
TEST_F(KeyboardTest, AKeyBearsItsNumberAmongTheKeysOfAllModules) {
  start();
  press(scanKeyboard);
  editKeys(Picture::Keypad, [](KeyMapWindow& window) {
    constexpr int secondKey = 1;
    click(window.keyButtons[secondKey]);
    EXPECT_EQ(window.keyButtons[secondKey]->text(), "162");
    EXPECT_EQ(window.optionsGroup->title(), "Key 2") << "its options bear its number on the keypad";
  });
}

// The keypad belongs to the chip-card unit. The user switches its first key off. Then he presses the button that
// restores all keys, but cancels at the question.
TEST_F(KeyboardTest, AKeyStaysSwitchedOffIfTheUserDoesNotRestoreTheKeys) {
  start();
  press(scanKeyboard);
  const auto keypadOfSetup = [this] { return layout().chain().record(Kind::ChipCardUnit).keyMap; };
  QByteArray expectedKeys = keypadOfSetup();
  expectedKeys[0] = key::unused;
  editKeys(Picture::Keypad, [this](KeyMapWindow& window) {
    click(window.keyButtons[0]);
    click(window.unusedKeyBox);
    expectBox(text(restoreDefaultKeys), Reply::Cancel);
    click(window.restoreButton);
  });
  EXPECT_EQ(keypadOfSetup(), expectedKeys);
  EXPECT_TRUE(layout().hasChanges());
}

TEST_F(KeyboardTest, AKeyThatIsSwitchedOffHasNoNumberAndNoChoiceOfShapes) {
  start();
  press(scanKeyboard);
  editKeys(Picture::Keypad, [](KeyMapWindow& window) {
    click(window.keyButtons[0]);
    click(window.unusedKeyBox);
    EXPECT_EQ(window.keyButtons[0]->text(), "");
    EXPECT_FALSE(shapeOption(window, key::single)->isEnabled());
  });
}

// COM1 and COM2 have a keyboard each. Nothing is plugged in at COM3. The status bar names the line that is in use.
TEST_F(KeyboardTest, ALineIsChosenAmongThoseThatWork) {
  const simulator::Keyboard second;
  plugIn(keyboard.devicePath(), second.devicePath(), "BAUD=4800");
  start();
  const QLabel* lineInUse = mainWindow->mainStatusBar->portLabel;
  const auto& lines = mainWindow->menus.lineActions;
  QAction *const com1 = lines[0], *const com2 = lines[1], *const com3 = lines[2];
  EXPECT_EQ(lineInUse->text(), " COM1: 4800,n,8,1");
  Q_EMIT mainWindow->menus.linesMenu->aboutToShow();
  EXPECT_TRUE(com1->isChecked());
  EXPECT_TRUE(com2->isEnabled());
  EXPECT_FALSE(com3->isEnabled());

  com2->trigger();
  press(newSetup);
  EXPECT_EQ(layout().line.number, 2);
  com1->trigger();
  EXPECT_EQ(lineInUse->text(), " COM1: 4800,n,8,1");
  EXPECT_FALSE(com2->isChecked());
}

// COM1 and COM2 both begin with 4800 baud. The user changes the settings of COM2.
TEST_F(KeyboardTest, EachLineHasSettingsOfItsOwn) {
  const simulator::Keyboard second;
  plugIn(keyboard.devicePath(), second.devicePath(), "BAUD=4800");
  start();
  QAction *const com1 = mainWindow->menus.lineActions[0], *const com2 = mainWindow->menus.lineActions[1];
  com2->trigger();
  press(newSetup);  // takes over the line that was chosen
  inNextWindow<PortDialog>([](PortDialog& dialog) {
    EXPECT_EQ(dialog.tabBar->count(), 2);
    EXPECT_EQ(dialog.tabBar->tabText(dialog.tabBar->currentIndex()), "Com2");
    click(dialog.speedButtons.button(19200));
    click(dialog.stopBitsButtons.button(2));
    const int tabOfCom1 = 0;
    dialog.tabBar->setCurrentIndex(tabOfCom1);
    EXPECT_EQ(dialog.speedButtons.checkedId(), 4800);
  });
  mainWindow->menus.editLinesAction->trigger();
  EXPECT_EQ(mainWindow->mainStatusBar->portLabel->text(), " COM2: 19200,n,8,2");
  com1->trigger();
  EXPECT_EQ(mainWindow->mainStatusBar->portLabel->text(), " COM1: 4800,n,8,1");
}

// Nothing is plugged in at any of the lines. Each command that needs a line says so and does nothing.
TEST_F(LayoutTest, WithoutALineNothingIsTried) {
  plugIn("/nowhere");
  start();
  EXPECT_EQ(mainWindow->mainStatusBar->portLabel->text(), "");
  expectBox(text(noUsableLine));
  press(scanKeyboard);
  EXPECT_FALSE(mainWindow->activeLayout());
  makeSetup({addMainKeyboard});
  const Menus& menus = mainWindow->menus;
  for (QAction* item :
       {menus.rescanAction, menus.writeKeyboardAction, menus.verifyAction, menus.wizardAction, menus.editLinesAction}) {
    SCOPED_TRACE(item->text().toStdString());
    expectBox(text(noUsableLine));
    item->trigger();
  }
  EXPECT_FALSE(mainWindow->visibleWizard());
  EXPECT_EQ(devices(), wholeMainKeyboard);
}

// expectToFit() fails the test if a text of the window is cut off. The name is that of the picture that it saves.
TEST_F(KeyboardTest, EveryWindowFitsInEveryLanguage) {
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    SCOPED_TRACE(code.toStdString());
    start(code);
    makeSetup({addMainKeyboard});
    press(scanKeyboard);
    EXPECT_EQ(devices(), allDevices);
    expectToFit(*mainWindow, "frame", code);
    EXPECT_TRUE(mainWindow->toolbar->widgetForAction(tool(saveDump))->isVisible()) << "the toolbar is too long";
    for (const auto& [module, name] :
         {std::pair{Picture::MainKeyboard, "keys96"}, {Picture::Extension, "keys64"}, {Picture::Keypad, "keys16"}}) {
      editKeys(module, [&code, picture = name](KeyMapWindow& window) {
        click(window.keyButtons[0]);
        click(shapeOption(window, key::quadruple));
        expectToFit(window, picture, code);
      });
    }
    inNextWindow<PortDialog>([&code](PortDialog& dialog) { expectToFit(dialog, "port", code); });
    mainWindow->menus.editLinesAction->trigger();
  }
}

// The keyboard is written within press(writeKeyboard). Meanwhile the user presses Escape, which opens the prompt, and
// aborts the writing. expectToFit() fails the test if a text of the window is cut off.
TEST_F(KeyboardTest, ThePromptToAbortAndTheBusyMainWindowFitInEveryLanguage) {
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    SCOPED_TRACE(code.toStdString());
    start(code);
    press(scanKeyboard);
    keyboard.inject(slowFlash);
    escapeUntilPrompted([&](AbortPrompt& prompt) {
      expectToFit(prompt, "abort", code);
      expectToFit(*mainWindow, "busy", code);
      click(prompt.abortButton);
    });
    expectBox(text(userAborted));
    press(writeKeyboard);
    keyboard.clearFaults();
  }
}

}  // namespace
}  // namespace keyboard_setup

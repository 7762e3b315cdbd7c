#include <QDirIterator>

#include "common/settings.h"
#include "common/tests/cutoff.h"
#include "keyboard_setup/tests/desk.h"
#include "keyboard_setup/windows/portdialog.h"
#include "platform/claim.h"
#include "platform/testing/adversity.h"

namespace keyboard_setup {
namespace {

class LayoutTest : public Desk {
 protected:
  // Within the row, in pixels.
  void clickAt(int x) const {
    ChainRow& row = layout().row();
    QWidget* hit = row.childAt(x, 10);
    QTest::mouseClick(hit, Qt::LeftButton, {}, hit->mapFromParent(QPoint(x, 10)));
  }

  void rightClick(Picture picture, QAction* item) const {
    QTest::mouseClick(layout().row().button(picture), Qt::RightButton);
    QMenu* menu = mainWindow->menus.layoutMenu;
    ASSERT_TRUE(menu->isVisible());
    menu->setActiveAction(item);
    QTest::keyClick(menu, Qt::Key_Return);
  }

  QString enabledTools() const {
    QStringList names;
    for (const QAction* button : mainWindow->toolbar->actions()) {
      if (!button->isSeparator() && button->isEnabled())
        names << button->objectName();
    }
    return names.join(u' ');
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
  const QString shipped = platform::testing::inSource("installation/suite/Keystrel/");
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    const QString table = QString::fromLatin1(platform::readFile(shipped + "Tolv" + code + ".mes"));
    EXPECT_EQ(table.count(u'\n'), table.count(" \r\n"));
    for (const int number : numbers) {
      const QRegularExpression record(QStringLiteral(R"(\r\n%1, \S[^\r\n]{0,124} \r\n)").arg(number));
      EXPECT_TRUE(table.contains(record)) << code.toStdString() << ' ' << number;
    }
    EXPECT_TRUE(platform::fileExists(shipped + "KeystrelHk" + code + ".html"));
  }
}

TEST_F(LayoutTest, TheStartSaysWhatIsWrongWithTheInstallation) {
  plugIn(keyboard.terminal(), "/nowhere", "BAUD=");
  expectBox("BAUD= (Zeile 7)");
  start("GER");

  platform::deleteFile(path("TolvIta.ini"));
  ChosenLine line;
  expectBox("system file error - program defaults will be used");
  loadMessages(line);

  folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT=ita\r\n");
  folder.write("Keystrel/TolvITA.mes", "000, Devrell Messages\r\n");
  expectBox("errore file di sistema");
  expectBox("errore file di localizzazione");
  EXPECT_THROW(loadMessages(line), platform::ProgramEnded);
}

TEST_F(LayoutTest, ASecondCopyIsRefused) {
  const platform::Claim first(platform::programFolder() + "/Keystrel.lock");
  ASSERT_TRUE(first.isHeld());
  expectBox("Cannot run multiple copies of program");
  EXPECT_THROW(refuseSecondCopy(), platform::ProgramEnded);
}

TEST_F(KeyboardTest, TheWindowComesBeforeThePortsAreTriedAndGoesAtOnce) {
  start();
  mainWindow.emplace(*messages, ChosenLine());
  const QLabel* panel = mainWindow->status->line;
  mainWindow->show();
  EXPECT_EQ(panel->text(), "");
  EXPECT_TRUE(waitFor([panel] { return !panel->text().isEmpty(); }));
  platform::setClockSpeed(1);
  const QDeadlineTimer pause(1000);
  mainWindow->close();
  EXPECT_FALSE(mainWindow->isVisible() || pause.hasExpired());
}

TEST_F(LayoutTest, TheToolbarFollowsTheActiveWindow) {
  start();
  EXPECT_EQ(enabledTools(), "FILENEW FILEOPEN FILESCAN");
  press("FILENEW");
  LayoutWindow& first = layout();
  EXPECT_EQ(first.windowTitle(), "PosConfiguration1");
  press("QBMASTER");
  press("MCR");
  const QString ofFirst = "FILENEW FILEOPEN FILESAVE FILESAVEAS QB64 ICCR FILESCAN RESCAN DOWNLOAD VERIFY DUMP";
  EXPECT_EQ(enabledTools(), ofFirst);
  EXPECT_FALSE(mainWindow->menus.move->isEnabled());
  press("FILENEW");
  EXPECT_EQ(enabledTools(), "FILENEW FILEOPEN FILESAVE FILESAVEAS QBMASTER FILESCAN RESCAN");

  Q_EMIT mainWindow->menus.windowMenu->aboutToShow();
  mainWindow->menus.windowMenu->actions().constFirst()->trigger();
  EXPECT_EQ(&layout(), &first);
  EXPECT_EQ(enabledTools(), ofFirst);
  expectBox(text(202), Reply::No);
  mainWindow->menus.close->trigger();
  EXPECT_EQ(layout().windowTitle(), "PosConfiguration2");
  mainWindow->menus.close->trigger();
  EXPECT_EQ(enabledTools(), "FILENEW FILEOPEN FILESCAN");
}

TEST_F(LayoutTest, AChainIsBuiltWithTheMouseSavedAndOpenedAsItWas) {
  start();
  press("FILENEW");
  press("QBMASTER");
  press("QB64");
  ChainRow& row = layout().row();
  const QAbstractButton* reader = row.button(Picture::CardReader);
  press("MCR");
  ASSERT_TRUE(row.isPlacing() && reader->isVisible());
  QTest::mouseMove(mainWindow->windowHandle(), QPoint(mainWindow->width() - 5, 300));
  EXPECT_NEAR(reader->geometry().right(), row.width(), 2);
  QTest::keyClick(&row, Qt::Key_Escape);
  EXPECT_FALSE(row.isPlacing() || reader->isVisible());
  press("MCR");
  click(mainWindow->status);
  EXPECT_FALSE(row.isPlacing() || reader->isVisible());
  EXPECT_EQ(devices(), "D6 17 04 BF");

  press("MCR");
  clickAt(20);
  press("ICCR");
  clickAt(row.width() - 10);
  EXPECT_EQ(devices(), "D6 17 04 03 BF 08");
  rightClick(Picture::CardReader, mainWindow->menus.move);
  clickAt(row.button(Picture::ChipCardUnit)->x() + 5);
  EXPECT_EQ(devices(), "D6 17 04 BF 03 08");
  EXPECT_EQ(reader->x(), platform::pixels(5050));
  EXPECT_TRUE(layout().rect().contains(row.geometry()));

  const Chain built = layout().chain();
  expectFile(path("Shop.dat"));
  press("FILESAVE");
  EXPECT_EQ(layout().windowTitle(), path("Shop.dat"));
  EXPECT_FALSE(platform::fileExists(path("Shop.bak")));
  mainWindow->close();
  EXPECT_FALSE(mainWindow->isVisible());

  start();
  expectFile(path("Shop.dat"));
  press("FILEOPEN");
  EXPECT_TRUE(layout().chain() == built);
  tool("DUMPUPLOAD")->trigger();
  expectBox(text(246));
  press("DUMP");
  tool("DUMPSETUP")->trigger();
  expectFile(path("dump.mem"));
  press("DUMP");
  EXPECT_EQ(platform::testing::proposedFile(), path("Shop.mem"));
  const QByteArray dump = folder.read("dump.mem");
  EXPECT_TRUE(dump.startsWith("'DeviceMap: D6  17  04  BF  03  08  \r\n0000:00 00 00 00 00 00 00 31 00 "));
  EXPECT_TRUE(dump.contains("\r\n0000:80 60 00 10 40 10 20 00 00 "));
  EXPECT_TRUE(dump.contains("\r\n1200:00 02 0C 82 39 37 83 00 "));

  const QByteArray saved = folder.read("Shop.dat");
  rightClick(Picture::Keypad, mainWindow->menus.remove);
  press("FILESAVE");
  press("FILESAVE");
  folder.write("Shop.mem", "old");
  expectFile(path("Shop.mem"));
  press("DUMP");
  EXPECT_EQ(folder.read("Shop.bak"), saved);
  EXPECT_FALSE(folder.read("Shop.dat").contains("[ICCR]"));
  expectBox(text(204), Reply::No);
  rightClick(Picture::KeyLock, mainWindow->menus.remove);
  EXPECT_EQ(devices(), "D6 17 04 BF 03");
  expectBox(text(204), Reply::Yes);
  rightClick(Picture::MainKeyboard, mainWindow->menus.remove);
  EXPECT_EQ(devices(), "");
  EXPECT_EQ(layout().row().width(), platform::pixels(2940));
}

TEST_F(LayoutTest, DeletingTakesOneModuleAndAsksAboutItsKeys) {
  start();
  press("FILENEW");
  press("QBMASTER");
  press("QB64");
  press("MCR");
  clickAt(layout().row().width() - 10);
  editKeys(Picture::Extension, [](KeyMapWindow& window) {
    click(window.keys[0]);
    click(window.unused);
  });
  QAction* item = mainWindow->menus.remove;
  expectBox(text(205), Reply::No);
  rightClick(Picture::Extension, item);
  EXPECT_EQ(devices(), "D6 17 04 BF 03");
  rightClick(Picture::CardReader, item);
  EXPECT_EQ(devices(), "D6 17 04 BF");
  item->trigger();
  EXPECT_EQ(devices(), "D6 17 04 BF");
  expectBox(text(205), Reply::Yes);
  rightClick(Picture::Extension, item);
  item->trigger();
  EXPECT_EQ(devices(), "D6 17 04");

  editKeys(Picture::MainKeyboard, [](KeyMapWindow& window) {
    click(window.keys[0]);
    click(window.unused);
  });
  expectBox(text(205), Reply::No);
  rightClick(Picture::Display, item);
  EXPECT_EQ(devices(), "D6 17 04");
}

TEST_F(LayoutTest, ChangesAreNotLostByClosing) {
  start();
  press("FILENEW");
  press("QBMASTER");
  expectBox(text(202), Reply::Cancel);
  mainWindow->close();
  expectBox(text(202), Reply::Yes);
  expectFile({});
  mainWindow->close();
  expectBox(text(202), Reply::Yes);
  expectFile(path("missing/shop.dat"));
  expectBox("File " + path("missing/shop.dat"));
  expectBox(text(203), Reply::Cancel);
  mainWindow->close();
  ASSERT_TRUE(mainWindow->isVisible() && mainWindow->activeLayout());

  platform::createFolder(path("missing"));
  expectBox(text(202), Reply::Yes);
  mainWindow->menus.exit->trigger();
  EXPECT_FALSE(mainWindow->isVisible());
  EXPECT_TRUE(folder.read("missing/shop.dat").endsWith("Backlight = YES\r\n\r\n"));
}

TEST_F(LayoutTest, ADamagedFileIsReportedWithItsLine) {
  start();
  folder.write("bad.dat", "[Keystrel]\r\n[QK096]\r\nFiscal = maybe\r\n[MCR]\r\n");
  for (const Reply keep : {Reply::No, Reply::Yes}) {
    EXPECT_FALSE(mainWindow->activeLayout());
    expectFile(path("bad.dat"));
    expectBox("FISCAL = MAYBE (line 3)");
    expectBox(text(201), keep);
    press("FILEOPEN");
  }
  EXPECT_EQ(devices(), "D6 17 04");

  const QByteArray damaged = folder.read("bad.dat");
  EXPECT_TRUE(layout().hasChanges());
  expectFile(path("kept.dat"));
  press("FILESAVE");
  EXPECT_FALSE(layout().hasChanges());
  EXPECT_TRUE(platform::fileExists(path("kept.dat")));
  EXPECT_EQ(folder.read("bad.dat"), damaged);
}

TEST_F(LayoutTest, AFullDiskCostsNoWorkAndAWrongFileIsNotRead) {
  start();
  expectFile(platform::testing::enormousFile(path("film.dat")));
  expectBox("film.dat\r\n" + platform::errorDescription(13));
  press("FILEOPEN");
  EXPECT_FALSE(mainWindow->activeLayout());
  folder.write("letter.txt", QByteArray(5000, 'x') + "\r\n");
  expectFile(path("letter.txt"));
  expectBox(QString(100, u'X') + "... (line 1)");
  expectBox(text(201), Reply::No);
  press("FILEOPEN");

  press("FILENEW");
  press("QBMASTER");
  {
    const platform::testing::FullDisk disk;
    expectFile(path("shop.dat"));
    expectBox("shop.dat\r\n" + platform::errorDescription(61));
    press("FILESAVE");
  }
  EXPECT_TRUE(layout().hasChanges());
  press("FILESAVE");
  EXPECT_FALSE(layout().hasChanges());
}

TEST_F(KeyboardTest, KeysAreGivenTheirShapesInTheirWindow) {
  start();
  press("FILESCAN");
  editKeys(Picture::MainKeyboard, [](KeyMapWindow& window) {
    EXPECT_EQ(std::ranges::count(window.keys, true, &QWidget::isVisible), 70);
    EXPECT_EQ(window.keys[82]->size(), QSize(62, 30));
    EXPECT_FALSE(window.unused->isEnabled());
    const QSize before = window.size();
    click(window.keys[82]);
    QCoreApplication::processEvents();
    EXPECT_EQ(window.size(), before);
    EXPECT_TRUE(window.shapes[2]->isChecked());
    EXPECT_FALSE(window.shapes[3]->isEnabled());
  });
  EXPECT_FALSE(layout().hasChanges());

  editKeys(Picture::Keypad, [this](KeyMapWindow& window) {
    click(window.keys[1]);
    EXPECT_EQ(window.keyOptions->title(), "Key 2");
    EXPECT_EQ(window.keys[1]->text(), "162");
    click(window.shapes[1]);
    expectBox(text(250), Reply::Ok);
    click(window.restore);
    click(window.keys[0]);
    click(window.unused);
    EXPECT_EQ(window.keys[0]->text(), "");
    EXPECT_FALSE(window.shapes[0]->isEnabled());
    expectBox(text(250), Reply::Cancel);
    click(window.restore);
  });
  EXPECT_EQ(layout().chain().record(Kind::ChipCardUnit).keyMap, "0111111111111111XX");
  EXPECT_TRUE(layout().hasChanges());
}

TEST_F(KeyboardTest, LinesAreChosenAndSetUp) {
  const simulator::Keyboard second;
  plugIn(keyboard.terminal(), second.terminal(), "BAUD=4800");
  start();
  const QLabel* panel = mainWindow->status->line;
  const auto& items = mainWindow->menus.lines;
  EXPECT_EQ(panel->text(), " COM1: 4800,n,8,1");
  Q_EMIT mainWindow->menus.linesMenu->aboutToShow();
  EXPECT_TRUE(items[0]->isChecked() && items[1]->isEnabled() && !items[2]->isEnabled());
  items[1]->trigger();
  press("FILENEW");
  EXPECT_EQ(layout().line.number, 2);

  inModal<PortDialog>([](PortDialog& dialog) {
    EXPECT_EQ(dialog.lines->count(), 2);
    EXPECT_EQ(dialog.lines->tabText(dialog.lines->currentIndex()), "Com2");
    click(dialog.speed.button(19200));
    click(dialog.stopBits.button(2));
    dialog.lines->setCurrentIndex(0);
    EXPECT_EQ(dialog.speed.checkedId(), 4800);
  });
  mainWindow->menus.editLines->trigger();
  EXPECT_EQ(panel->text(), " COM2: 19200,n,8,2");
  items[0]->trigger();
  EXPECT_EQ(panel->text(), " COM1: 4800,n,8,1");
  EXPECT_FALSE(items[1]->isChecked());
}

TEST_F(LayoutTest, WithoutALineNothingIsTried) {
  plugIn("/nowhere");
  start();
  EXPECT_EQ(mainWindow->status->line->text(), "");
  expectBox(text(119));
  press("FILESCAN");
  EXPECT_FALSE(mainWindow->activeLayout());
  press("FILENEW");
  press("QBMASTER");
  const Menus& menus = mainWindow->menus;
  for (QAction* item : {menus.rescan, menus.writeKeyboard, menus.verify, menus.wizard, menus.editLines}) {
    expectBox(text(119));
    item->trigger();
  }
  EXPECT_FALSE(mainWindow->wizard());
  EXPECT_EQ(devices(), "D6 17 04");
}

TEST_F(KeyboardTest, EveryWindowFitsInEveryLanguage) {
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    const auto picture = [&code](QWidget& window, const char* name) {
      QCoreApplication::processEvents();
      savePicture(window, QStringLiteral("keystrel-") + name, code);
      return cutOffTexts(window).filter(QRegularExpression(R"(\D)"));  // the keys have their fixed size
    };
    start(code);
    press("FILENEW");
    press("QBMASTER");
    press("FILESCAN");
    EXPECT_EQ(devices(), "D6 17 04 BF 03 08");
    EXPECT_EQ(picture(*mainWindow, "frame"), QStringList());
    EXPECT_TRUE(mainWindow->toolbar->widgetForAction(tool("DUMP"))->isVisible());
    for (const auto& [module, name] :
         {std::pair{Picture::MainKeyboard, "keys96"}, {Picture::Extension, "keys64"}, {Picture::Keypad, "keys16"}}) {
      editKeys(module, [&, file = name](KeyMapWindow& window) {
        click(window.keys[0]);
        click(window.shapes[3]);
        EXPECT_EQ(picture(window, file), QStringList());
      });
    }
    inModal<PortDialog>([&](PortDialog& dialog) { EXPECT_EQ(picture(dialog, "port"), QStringList()); });
    mainWindow->menus.editLines->trigger();

    keyboard.inject({Fault::Delay, "$9911", 20, -1});
    whenPrompted([&](AbortPrompt& prompt) {
      EXPECT_EQ(picture(prompt, "abort"), QStringList());
      EXPECT_EQ(picture(*mainWindow, "busy"), QStringList());
      click(prompt.abort);
    });
    expectBox(text(242));
    press("DOWNLOAD");
    keyboard.clearFaults();
    keyboard.flash() = simulator::factoryFlash(keyboard.chain());
  }
}

}  // namespace
}  // namespace keyboard_setup

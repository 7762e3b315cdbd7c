#include <QStringEncoder>

#include "configurator/databases/editor/linkpickers.h"
#include "configurator/import/columnswindow.h"
#include "configurator/import/masks.h"
#include "configurator/import/maskswindow.h"
#include "configurator/import/pluimport.h"
#include "configurator/import/rowimportwindow.h"
#include "configurator/keyboard/classic/keyboards.h"
#include "configurator/keyboard/touch/palettefiles.h"
#include "configurator/keyboard/touch/touchkeyboardwindow.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/startup.h"
#include "configurator/tests/damagedesk.h"
#include "configurator/workspace/plupage.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using namespace platform::testing;

void copyFiles(const QString& from, const QString& to) {
  QDir().mkpath(to);
  for (const QString& name : platform::fileNamesIn(from))
    platform::copyFile(from + '/' + name, to + '/' + name);
}

// Works the window's controls at random. The program may answer with messages, but must neither crash nor hang.
void expectToWorkOrSayWhyNot(platform::Window&& window, Trial& trial, const Damage& damage) {
  Tour tour(trial, qChecksum(damage.content));
  trial.handle([&window] { window.show(); });
  tour.through(window, stepsOfTour());
}

// The same for an editor that the main window opens.
void expectToOpenOrSayWhyNot(DamageDesk& desk, Editor editor, Trial& trial, int seed = 0) {
  Tour tour(trial, seed);
  desk.window->open(editor);
  tour.throughOpenedBy(*desk.window, stepsOfTour());
  EXPECT_TRUE(desk.window->isEnabled());
}

const FileLayout withoutHeader{};

// Calls meet() with each damaged form of the file in its place.
void forEachDamagedForm(const QString& path, const std::function<void(Trial&, const Damage&)>& meet) {
  forEachDamage(path, withoutHeader, meet);
}

// The editor must open with each damaged form of the file, or the program say why not.
void expectToOpenOrSayWhyNot(DamageDesk& desk, Editor editor, const QString& path,
                             const FileLayout& layout = withoutHeader) {
  forEachDamage(path, layout, [&](Trial& trial, const Damage& damage) {
    expectToOpenOrSayWhyNot(desk, editor, trial, qChecksum(damage.content));
  });
}

class DamagedPenDrive : public ::testing::Test {
 protected:
  DamagedPenDrive() { platform::setPenDriveFolder(drive); }
  ~DamagedPenDrive() override { platform::setPenDriveFolder({}); }

  // Opens the drive, works every editor at random and has the files written back: the user must hear how that ended.
  void editAndWriteBack(Trial& trial, int seed = 0) {
    MainWindow& window = *desk.window;
    button(window, MainCommand::Own::ChoosePenDrive)->click();
    window.penDrives->drives->setCurrentRow(0);
    window.penDrives->confirm->click();
    ASSERT_TRUE(desk.isOpen());
    desk.editEverything(trial, seed, stepsOfTour());
    desk.session.filesChanged = true;
    const qsizetype messages = trial.shownTexts.size();
    button(window, MainCommand::Own::CloseConfiguration)->click();
    EXPECT_GT(trial.shownTexts.size(), messages + 1);  // the first asks whether to write
    window.setOpenConfigurationName({});
  }

  DamageDesk desk{"VELMORA 4200"};
  const QString drive = desk.suite.suite() + "/PEN";
  const QString files = desk.ecr.writePenDrive(drive);  // their folder
};

// An editor may refuse a damaged file with a message. The program must neither crash nor hang, and the user must hear
// how the writing ended.
TEST_F(DamagedPenDrive, CanBeEditedAndWrittenBack) {
  std::map<QString, QByteArray> good;
  for (const QString& name : platform::fileNamesIn(files))
    good[name] = platform::readFile(files + '/' + name);
  for (const int round : damageRounds()) {
    DamageDesk::writeFiles(files, good);
    // One file in three, or the first that an editor refuses would hide the others.
    QStringList spoilt;
    for (int turn = round; const auto& [name, content] : good) {
      if (turn++ % 3 != 0)
        continue;
      const Damage damage = damagedInTurn(content, withoutHeader, round, turn);
      platform::writeFile(files + '/' + name, damage.content);
      spoilt += name + ' ' + damage.name();
    }
    Trial trial(QStringLiteral("round %1: ").arg(round) + spoilt.join(", "));
    editAndWriteBack(trial, round);
  }
}

// A drive's structure file tells in its last line how many discounts there are of each form. An article can be linked
// to a discount. Here the numbers are absurd for form 3, an amount off, and for form 4. A character before each number
// tells how long it is: "!" is 1, "*" is 10, "+" is 11.
TEST_F(DamagedPenDrive, OffersNoLinksToDiscountsWithAnAbsurdCount) {
  for (const char* const absurd : {"*2000000000", "+-2147483648"}) {
    const QString path = files + '/' + discounts.penDrive->structureFile;
    QStringList lines = platform::readLines(path);
    const QString forms = "!1", percentagesOff = "!5", percentagesAdded = "!5";
    lines.last() = forms + percentagesOff + percentagesAdded + absurd + absurd;
    platform::writeLines(path, lines);
    Trial trial(absurd);
    editAndWriteBack(trial);
    constexpr int amountOff = 3;
    const int count = desk.session.limits.discountCounts[amountOff];
    EXPECT_TRUE(count == 0 || count == -1) << count << ", where 0 less the one that the register reserves is right";
    EXPECT_EQ(std::ranges::count(discountForms(desk.session), amountOff, &LinkForm::number), 0);
  }
}

// The first line of a structure file has the format. Before ten characters stands "*", before eleven "+". An editor may
// refuse such a file with a message, but the program must neither crash nor hang.
TEST_F(DamagedPenDrive, BearsFormatsWithAbsurdLengths) {
  for (const char* const number : {"*2147483647", "+-2147483648"}) {
    for (const QString& name : platform::fileNamesIn(files, "*Struct.txt")) {
      const QStringList format{"#ANY" + QString(number).repeated(20)};
      platform::writeLines(files + '/' + name, format + platform::readLines(files + '/' + name).mid(1));
    }
    Trial trial(number);
    editAndWriteBack(trial);
  }
}

TEST_F(DamagedPenDrive, IsRefusedForAnAbsurdLanguage) {
  const QString languageParameter = "10161;0;1E300;0;4;";
  platform::writeLines(files + "/UDMQNumbersPresetFile.csv", {languageParameter});
  Trial trial("language");
  editAndWriteBack(trial);
  constexpr auto languageRefused = "M-L";  // the code in the message
  EXPECT_TRUE(trial.hasShown(languageRefused));
}

TEST(DamagedSideFile, IsNotLoadedWithoutItsLongCodes) {
  DamageDesk desk("VELMORA 4200");
  const QByteArray pluWithLongCode = "15;0123456789;LUNGO;1,10;;;;1\r\n";
  platform::writeFile(desk.list, pluWithLongCode);
  ASSERT_EQ(importPlus(desk.session, {.path = desk.list}).appended, 1);
  const QString sideFile = desk.file("Descr.PE1");
  platform::writeFile(sideFile, {});
  desk.linkTo(desk.ecr);
  const QStringList before = desk.ecr.dump();
  Trial trial("side file");
  Report report;
  EXPECT_NE(uploadConfiguration(desk.session, {Group::BarCodePlu}, report), 0);
  EXPECT_TRUE(trial.hasShown("danneggiato"));
  EXPECT_TRUE(desk.ecr.dump() == before);
}

// The check of a configuration gives older files the items that they lack. A file that was cut lacks them too.
TEST(DamagedOlderFile, IsNotMadeWholeByItsUpgrade) {
  DamageDesk desk("VELMORA 240");
  desk.linkTo(desk.ecr);
  for (const DataFile* file : {&datafiles::flags, &datafiles::numbers, &datafiles::descriptors}) {
    const QString path = file->pathIn(desk.folder);
    const QByteArray good = platform::readFile(path);
    constexpr int version = 44;
    QByteArray cut = good.first(200).replace(version, 2, "01");
    layoutOf(desk.session, file->fileName()).updateChecksum(cut);
    platform::writeFile(path, cut);
    expectBox(desk.session.texts[file->name].trimmed());
    EXPECT_NE(checkConfigurationOrShowError(desk.session), 0);
    EXPECT_EQ(platform::readFile(path).size(), cut.size()) << file->abbreviation;
    platform::writeFile(path, good);
  }
}

// Calls meet() with each damaged form of a list of articles, once in UTF-8 and once in UTF-16.
void forEachDamagedList(const DamageDesk& desk, const std::function<void(Trial&)>& meet) {
  const QString lines =
      "Tipo;Codice;Descrizione;Prezzo\r\n1;8001234567897;CAFFÈ 250 G;3.49;;;;2\r\n2;80012340;\"TÈ; VERDE\";2;;;;1\r\n"
      "6;AB;NOME;1;2;3;4;5;6;7;8;9;10;11;12;13\r\n15;0123456789;LUNGO;1,10;;;;1\r\n";
  for (const auto encoding : {QStringEncoder::Utf8, QStringEncoder::Utf16LE}) {
    platform::writeFile(desk.list, QStringEncoder(encoding, QStringEncoder::Flag::WriteBom)(lines));
    forEachDamagedForm(desk.list, [&meet](Trial& trial, const Damage&) { meet(trial); });
  }
}

TEST(DamagedList, LeavesAConfigurationThatOpens) {
  DamageDesk desk("VELMORA 4200");
  const auto good = desk.files();
  forEachDamagedList(desk, [&](Trial& trial) {
    DamageDesk::writeFiles(desk.folder, good);
    desk.importList(trial);
    EXPECT_EQ(checkConfigurationOrShowError(desk.session), 0);
    EXPECT_TRUE(PluPage(desk.session).read());
  });
}

TEST(DamagedList, IsReportedByTheImportIntoAGrid) {
  DamageDesk desk("VELMORA 4200");
  forEachDamagedList(desk, [&desk](Trial&) {
    PluPage page(desk.session);
    EXPECT_TRUE(page.read());
    RowImportWindow window(desk.session, nullptr, page.list());
    window.show();
    desk.chooseList(*window.picker);
    window.run->click();
    EXPECT_FALSE(window.report->lines().isEmpty());
  });
}

// The program reads these files when it starts and when it opens its main window and a page of help. If one is damaged,
// the program may refuse to start, with a message. If it starts, the windows and the saving of its settings must
// neither crash nor hang.
TEST(DamagedInstallation, LetsTheProgramStartOrSayWhyNot) {
  const SuiteFolder suite("Zizerivizozir");
  const platform::ScratchFolder scratch(suite.suite());
  QDir().mkpath(suite.program() + "/Clienti");
  copyFiles(inSource("installation/suite"), suite.suite());
  for (const char* const folder : {"/Lingua", "/Lingua/ITA"})
    copyFiles(inSource("configurator") + folder, suite.program() + folder);
  suite.write("Zizerivizozir/ConfigBCR.ini", "[BCR]\r\nConnessione=ECR\r\n");
  suite.write("Zizerivizozir/Config.ini", "[COMUNICAZIONE]\r\nPorta=1\r\n");
  for (const char* const name :
       {"../TolvLang.ini", "../TolvIta.ini", "ConfigBCR.ini", "Config.ini", "Lingua/Elenco_ITA.txt",
        "Lingua/ITA/ElencoFunzKoravel.ini", "Lingua/ITA/HelpREP.txt"}) {
    forEachDamagedForm(suite.program() + '/' + name, [](Trial& trial, const Damage&) {
      const StartUp start = startUp("VELMORA 240");
      if (start.session == nullptr) {
        EXPECT_FALSE(trial.shownTexts.isEmpty());
        return;
      }
      MainWindow window(*start.session, windowTable());
      window.show();
      HelpWindow(*start.session, "HelpREP.txt", &window).show();
      saveConfigIni(*start.session);
    });
  }
}

// The editor reads the names of functions and a picture from the program's folder, and the keys from the configuration.
TEST(DamagedInstallation, LetsThePushButtonKeyboardOpenOrSayWhyNot) {
  DamageDesk desk("VELMORA 120");
  const classic::Keyboard& keyboard = *classic::findKeyboard(desk.session.modelName);
  desk.run(ArchiveAction::Open);
  for (const char* const name : {keyboard.functionListFile, keyboard.picture})
    expectToOpenOrSayWhyNot(desk, Editor::Keyboard, desk.suite.program() + '/' + name);
  const QString keys = datafiles::keyboard.fileName();
  expectToOpenOrSayWhyNot(desk, Editor::Keyboard, desk.file(keys), layoutOf(desk.session, keys));
}

TEST(DamagedPushButtonKeyboard, IsNotLoadedWhenCutShort) {
  DamageDesk desk("VELMORA 120");
  desk.expectNoLoadWhenCut(datafiles::keyboard.fileName());
}

// A picture in the program's folder explains the receipt's layout. It is a bitmap, whose header ends at its 54th byte.
TEST(DamagedInstallation, LetsTheReceiptOpenOrSaysWhyNot) {
  DamageDesk desk("VELMORA 120");
  desk.run(ArchiveAction::Open);
  const FileLayout bitmap{.headerFrom = 2, .headerTo = 54};
  expectToOpenOrSayWhyNot(desk, Editor::ReceiptLayout, desk.suite.program() + "/2020_LI_Inf.bmp", bitmap);
}

// A picture in the program's folder explains the receipt's layout. Its header says that it has far more pixels than
// there are bytes in the file.
TEST(DamagedInstallation, LetsTheReceiptOpenWithAPictureThatClaimsToBeHuge) {
  DamageDesk desk("VELMORA 120");
  desk.run(ArchiveAction::Open);
  const QString path = desk.suite.program() + "/2020_LI_Inf.bmp";
  constexpr int widthAndHeight = 18;
  const QByteArray sevenThousand = QByteArray::fromHex("581B0000");
  platform::writeFile(path, platform::readFile(path).replace(widthAndHeight, 8, sevenThousand + sevenThousand));
  Trial trial("more pixels than bytes");
  expectToOpenOrSayWhyNot(desk, Editor::ReceiptLayout, trial);
}

// The editor of the touch keys reads their colours and the names of their functions from files.
TEST(DamagedInstallation, LetsTheTouchKeyboardOpenOrSayWhyNot) {
  DamageDesk desk("VELMORA 4200");
  desk.run(ArchiveAction::Open);
  QFile::remove(desk.suite.program() + "/Lingua");  // a link to the shipped files
  copyFiles(inSource("configurator/Lingua/ITA"), desk.suite.program() + "/Lingua/ITA");
  for (const char* const name : {touch::largeScreenPalette, "Lingua/ITA/ElencoFunzKoravel.ini"}) {
    forEachDamagedForm(desk.suite.program() + '/' + name, [&desk](Trial& trial, const Damage& damage) {
      expectToWorkOrSayWhyNot(touch::TouchKeyboardWindow(desk.session, nullptr), trial, damage);
    });
  }
}

// A mask says which column of a list of articles has which field. The window that lists the masks opens an editor for
// one of them, which is closed at once. Then the controls of the window itself are worked at random.
TEST(DamagedInstallation, LetsMasksBeEditedOrSaysWhyNot) {
  LinkedDesk desk;
  const platform::ScratchFolder scratch(desk.suite.suite());
  copyFiles(inSource("installation/suite/Zizerivizozir/FiltriFileBCR"), desk.suite.program() + "/FiltriFileBCR");
  writeDefaultMaskName(factoryMask);
  for (const QString& path : {maskPath(factoryMask), defaultMaskNamePath()}) {
    forEachDamagedForm(path, [&desk](Trial& trial, const Damage& damage) {
      const ModalWindowCloser closesTheEditor(trial);
      MasksWindow window(desk.session, nullptr);
      window.show();
      const QPoint firstMask(8, 8);
      QTest::mouseClick(window.masks->viewport(), Qt::LeftButton, {}, firstMask);
      window.edit->click();
      expectToWorkOrSayWhyNot(std::move(window), trial, damage);
    });
  }
}

TEST(DamagedInstallation, LetsTheColumnsOfAListBeEditedOrSaysWhyNot) {
  LinkedDesk desk;
  const platform::ScratchFolder scratch(desk.suite.suite());
  const QString columns = desk.suite.program() + "/Struct_Client.ini";
  platform::copyFile(inSource("installation/suite/Zizerivizozir/struct_Corvanta.ini"), columns);
  forEachDamagedForm(columns, [&desk](Trial& trial, const Damage& damage) {
    expectToWorkOrSayWhyNot(
        ColumnsWindow(desk.session, nullptr, ColumnsWindow::Mode::Define, ColumnLayout::Of::Customer), trial, damage);
  });
}

}  // namespace

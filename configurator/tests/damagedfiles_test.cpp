#include <QStringEncoder>

#include "configurator/databases/editor/linkpickers.h"
#include "configurator/import/columnmappings.h"
#include "configurator/import/columnmappingswindow.h"
#include "configurator/import/columnswindow.h"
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

// Works the window's controls at random. The program may answer with messages, but must neither crash nor hang. The
// trial answers the messages, fails if one has an error text of the C++ library, and ends a program that hangs.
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

  // Damages one file in three, as the first that an editor refuses would hide the others. Returns their names, each
  // with its damage.
  QStringList damageSomeFiles(const std::map<QString, QByteArray>& good, int round) const {
    QStringList damagedFiles;
    for (int turn = round; const auto& [name, content] : good) {
      if (turn++ % 3 != 0)
        continue;
      const Damage damage = damagedInTurn(content, withoutHeader, round, turn);
      platform::writeFile(files + '/' + name, damage.content);
      damagedFiles += name + ' ' + damage.name();
    }
    return damagedFiles;
  }

  // Opens the drive, works every editor at random and has the files written back. The user must hear how that ended.
  void editAndWriteBack(Trial& trial, int seed = 0) {
    MainWindow& window = *desk.window;
    button(window, MainCommand::WindowAction::ChoosePenDrive)->click();
    window.penDrivePanel->driveList->setCurrentRow(0);
    window.penDrivePanel->confirmButton->click();
    ASSERT_TRUE(desk.isOpen());
    desk.editEverything(trial, seed, stepsOfTour());
    desk.session.filesChanged = true;
    const qsizetype messages = trial.shownTexts.size();
    button(window, MainCommand::WindowAction::CloseConfiguration)->click();
    EXPECT_GT(trial.shownTexts.size(), messages + 1);  // the first asks whether to write
    window.setOpenConfiguration({});
  }

  DamageDesk desk{"VELMORA 4200"};
  const QString drive = desk.suite.suite() + "/PEN";
  const QString files = desk.ecr.writePenDrive(drive);  // their folder
};

// In each round some files of a pen drive are damaged. Then every editor is opened, its controls are worked at random,
// and the files are written back to the drive. An editor may refuse a damaged file with a message. The program must
// neither crash nor hang, and the user must hear how the writing ended.
TEST_F(DamagedPenDrive, CanBeEditedAndWrittenBack) {
  std::map<QString, QByteArray> good;
  for (const QString& name : platform::fileNamesIn(files))
    good[name] = platform::readFile(files + '/' + name);
  for (const int round : damageRounds()) {
    DamageDesk::writeFiles(files, good);
    const QStringList damagedFiles = damageSomeFiles(good, round);
    Trial trial(QStringLiteral("round %1: ").arg(round) + damagedFiles.join(", "));
    editAndWriteBack(trial, round);
  }
}

// There are four types of discounts, and an article can be linked to a discount. The last line of a drive's structure
// file tells how many types are in use, and how many discounts each type has. Here only type 1 is in use, and types 3
// and 4 have absurd numbers. These must count as none, so that the editors offer no link to type 3, an amount off. A
// character before each number tells how long it is: "!" is 1, "*" is 10, "+" is 11.
TEST_F(DamagedPenDrive, OffersNoLinksToDiscountsWithAnAbsurdCount) {
  for (const char* const absurd : {"*2000000000", "+-2147483648"}) {
    const QString path = files + '/' + discounts.exchangeFiles->formatFile;
    QStringList lines = platform::readLines(path);
    const QString typesInUse = "!1", percentagesOff = "!5", percentagesAdded = "!5";
    lines.last() = typesInUse + percentagesOff + percentagesAdded + absurd + absurd;
    platform::writeLines(path, lines);
    Trial trial(absurd);
    editAndWriteBack(trial);
    constexpr int amountOff = 3;
    const int count = desk.session.limits.discountCounts[amountOff];
    constexpr int none = 0, noneLessTheReserved = -1;  // a register reserves the last discount of each type for itself
    EXPECT_TRUE(count == none || count == noneLessTheReserved) << count;
    EXPECT_EQ(std::ranges::count(linkableDiscountTypes(desk.session), amountOff, &LinkType::number), 0);
  }
}

// The first line of a drive's structure file has the format of a database: a name, then numbers such as the length of
// descriptions, here all absurd. A character before each tells how long it is: "#" is 3, "*" is 10, "+" is 11. An
// editor may refuse such a file with a message, but the program must neither crash nor hang.
TEST_F(DamagedPenDrive, BearsFormatsWithAbsurdLengths) {
  for (const char* const number : {"*2147483647", "+-2147483648"}) {
    for (const QString& file : platform::fileNamesIn(files, "*Struct.txt")) {
      const QString name = "#ANY";
      const QStringList format{name + QString(number).repeated(20)};
      platform::writeLines(files + '/' + file, format + platform::readLines(files + '/' + file).mid(1));
    }
    Trial trial(number);
    editAndWriteBack(trial);
  }
}

// Number 10161 among a drive's settings is the language of its register, from 0 to 4. The drive can be opened with any
// language. But the program edits the databases only in its own, and must refuse to open them here.
TEST_F(DamagedPenDrive, HasNoDatabasesToEditInAnAbsurdLanguage) {
  const QString absurd = "1E300";
  platform::writeLines(files + "/UDMQNumbersPresetFile.csv", {"10161;0;" + absurd + ";0;4;"});
  Trial trial("language");
  editAndWriteBack(trial);
  constexpr auto languageRefused = "M-L";  // the code in the message about the databases
  EXPECT_TRUE(trial.hasShown(languageRefused));
}

// A data matrix code may be too long for a PLU's record in Descr.PEX, so these codes stand in a side file, Descr.PE1.
// This test empties the side file.
TEST(DamagedSideFile, IsNotLoadedWithoutItsLongCodes) {
  DamageDesk desk("VELMORA 4200");
  const QByteArray dataMatrix = "15";  // the type of the code, which comes next
  platform::writeFile(desk.list, dataMatrix + ";0123456789;LUNGO;1,10;;;;1\r\n");
  ASSERT_EQ(importPlu(desk.session, {.path = desk.list}).addedCount, 1);
  const QString sideFile = desk.file("Descr.PE1");
  platform::writeFile(sideFile, {});
  desk.linkTo(desk.ecr);
  const QStringList before = desk.ecr.dump();
  Trial trial("side file");
  Report report;
  EXPECT_NE(uploadToRegister(desk.session, {Group::BarCodePlu}, report), 0);
  EXPECT_TRUE(trial.hasShown("danneggiato"));
  EXPECT_TRUE(desk.ecr.dump() == before);
}

// The check of a configuration gives files of an older version the items that they lack. An older file that was cut
// short lacks items too. The check must fail and leave the file as short as it is.
TEST(DamagedOlderFile, IsNotMadeWholeByItsUpgrade) {
  DamageDesk desk("VELMORA 240");
  desk.linkTo(desk.ecr);
  for (const DataFile* file : {&datafiles::flags, &datafiles::numericParameters, &datafiles::textParameters}) {
    SCOPED_TRACE(file->abbreviation);
    const QString path = file->pathIn(desk.folder);
    const QByteArray good = platform::readFile(path);
    constexpr qsizetype headerAndLittleMore = 200, versionAt = 44;
    const QByteArray olderVersion = "01";
    QByteArray cut = good.first(headerAndLittleMore).replace(versionAt, 2, olderVersion);
    layoutOf(desk.session, file->fileName()).updateChecksum(cut);
    platform::writeFile(path, cut);
    expectBox(desk.session.texts[file->name].trimmed());
    EXPECT_NE(checkAndUpgradeFiles(desk.session), 0);
    EXPECT_EQ(platform::readFile(path).size(), cut.size());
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

// A list of articles is damaged in one way after another and imported into a configuration. Whatever the import makes
// of it, the configuration must pass its check and show its PLUs. A failure names the damage.
TEST(DamagedList, LeavesAConfigurationThatOpens) {
  DamageDesk desk("VELMORA 4200");
  const auto good = desk.files();
  forEachDamagedList(desk, [&](Trial& trial) {
    DamageDesk::writeFiles(desk.folder, good);
    desk.importList(trial);
    EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
    EXPECT_TRUE(PluPage(desk.session).readFiles());
  });
}

// A list of articles is damaged in one way after another. The window that imports it into the grid of PLUs must report
// something each time: what it has imported, or why it has not.
TEST(DamagedList, IsReportedByTheImportIntoAGrid) {
  DamageDesk desk("VELMORA 4200");
  forEachDamagedList(desk, [&desk](Trial&) {
    PluPage page(desk.session);
    EXPECT_TRUE(page.readFiles());
    RowImportWindow window(desk.session, nullptr, page.pluList());
    window.show();
    desk.chooseList(*window.picker);
    window.runButton->click();
    EXPECT_FALSE(window.reportList->lines().isEmpty());
  });
}

// Copies the files that are shipped into the folder, and adds the settings that the program has saved itself.
void installSuite(const SuiteFolder& suite) {
  QDir().mkpath(suite.program() + "/Clienti");
  copyFiles(inSource("installation/suite"), suite.suite());
  for (const char* const folder : {"/Lingua", "/Lingua/ITA"})
    copyFiles(inSource("configurator") + folder, suite.program() + folder);
  suite.write("Zizerivizozir/ConfigBCR.ini", "[BCR]\r\nConnessione=ECR\r\n");
  suite.write("Zizerivizozir/Config.ini", "[COMUNICAZIONE]\r\nPorta=1\r\n");
}

// The program reads these files when it starts and when it opens its main window and a page of help. If one is damaged,
// the program may refuse to start, with a message. If it starts, the windows and the saving of its settings must
// neither crash nor hang.
TEST(DamagedInstallation, LetsTheProgramStartOrSayWhyNot) {
  const SuiteFolder suite("Zizerivizozir");
  const platform::ScratchFolder scratch(suite.suite());
  installSuite(suite);
  for (const char* const name :
       {"../TolvLang.ini", "../TolvIta.ini", "ConfigBCR.ini", "Config.ini", "Lingua/Elenco_ITA.txt",
        "Lingua/ITA/ElencoFunzKoravel.ini", "Lingua/ITA/HelpREP.txt"}) {
    forEachDamagedForm(suite.program() + '/' + name, [](Trial& trial, const Damage&) {
      const StartUp start = prepareSession("VELMORA 240");
      if (start.session == nullptr) {
        EXPECT_FALSE(trial.shownTexts.isEmpty());
        return;
      }
      MainWindow window(*start.session, windowTable());
      window.show();
      HelpWindow(*start.session, "HelpREP.txt", &window).show();
      updateConfigIni(*start.session);
    });
  }
}

// The editor reads the names of functions and a picture from the program's folder, and the keys from the configuration.
// Each of these files is damaged in one way after another.
TEST(DamagedInstallation, LetsThePushButtonKeyboardOpenOrSayWhyNot) {
  DamageDesk desk("VELMORA 120");
  const classic::Keyboard& keyboard = *classic::findKeyboard(desk.session.modelName);
  desk.run(ArchiveAction::Open);
  for (const char* const name : {keyboard.functionListFile, keyboard.pictureFile})
    expectToOpenOrSayWhyNot(desk, Editor::Keyboard, desk.suite.program() + '/' + name);
  const QString keys = datafiles::keyboard.fileName();
  expectToOpenOrSayWhyNot(desk, Editor::Keyboard, desk.file(keys), layoutOf(desk.session, keys));
}

// The configuration's file of the keys is cut short at several places. An upload must refuse it each time.
TEST(DamagedPushButtonKeyboard, IsNotLoadedWhenCutShort) {
  DamageDesk desk("VELMORA 120");
  desk.expectNoLoadWhenCut(datafiles::keyboard.fileName());
}

// A picture in the program's folder explains the receipt's layout. It is a bitmap, whose header stands between the
// letters BM and the 55th byte.
TEST(DamagedInstallation, LetsTheReceiptOpenOrSaysWhyNot) {
  DamageDesk desk("VELMORA 120");
  desk.run(ArchiveAction::Open);
  const FileLayout bitmap{.headerBegin = 2, .headerEnd = 54};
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

// A mapping says which column of a list of articles has which field. The window that lists the mappings opens an editor
// for one of them, which is closed at once. Then the controls of the window itself are worked at random.
TEST(DamagedInstallation, LetsColumnMappingsBeEditedOrSaysWhyNot) {
  LinkedDesk desk;
  const platform::ScratchFolder scratch(desk.suite.suite());
  copyFiles(inSource("installation/suite/Zizerivizozir/FiltriFileBCR"), desk.suite.program() + "/FiltriFileBCR");
  writeDefaultMappingName(factoryMappingName);
  for (const QString& path : {mappingPath(factoryMappingName), defaultMappingNamePath()}) {
    forEachDamagedForm(path, [&desk](Trial& trial, const Damage& damage) {
      const ModalWindowCloser closesTheEditor(trial);
      ColumnMappingsWindow window(desk.session, nullptr);
      window.show();
      const QPoint firstColumnMapping(8, 8);
      QTest::mouseClick(window.mappingList->viewport(), Qt::LeftButton, {}, firstColumnMapping);
      window.editButton->click();
      expectToWorkOrSayWhyNot(std::move(window), trial, damage);
    });
  }
}

// Struct_Client.ini says which column of a customer's list of articles has which field. struct_Corvanta.ini, which is
// shipped, says the same of the maker's lists. A copy of that serves as the customer's file here.
TEST(DamagedInstallation, LetsTheColumnsOfAListBeEditedOrSaysWhyNot) {
  LinkedDesk desk;
  const platform::ScratchFolder scratch(desk.suite.suite());
  const QString columns = desk.suite.program() + "/Struct_Client.ini";
  platform::copyFile(inSource("installation/suite/Zizerivizozir/struct_Corvanta.ini"), columns);
  forEachDamagedForm(columns, [&desk](Trial& trial, const Damage& damage) {
    expectToWorkOrSayWhyNot(
        ColumnsWindow(desk.session, nullptr, ColumnsWindow::Mode::Define, ColumnLayout::Source::Customer), trial,
        damage);
  });
}

}  // namespace

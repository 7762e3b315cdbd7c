#include "configurator/archive/archivepanel.h"
#include "configurator/core/messages.h"
#include "configurator/import/foldercopy.h"
#include "configurator/import/tests/office.h"
#include "configurator/shell/tests/buttons.h"
#include "configurator/windowtable.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

constexpr auto modelInUse = Text{580};
constexpr auto sameFolder = Text{581};
constexpr auto replaceTarget = Text{586};

QStringList run(Office& office, Task task, const QString& place) {
  office.session.configurationFolder = office.folder();
  const auto window = office.archive(task, place);
  click(window->run);
  EXPECT_TRUE(window->run->isEnabled() && !window->isBusy());
  return window->report->lines();
}

QStringList exportTo(Office& office, const QString& place) {
  return run(office, Task::ExportConfiguration, place);
}

QStringList importFrom(Office& office, const QString& place) {
  return run(office, Task::ImportConfiguration, place);
}

void openFolder(PlacePicker& picker, const QString& name) {
  QTreeWidget& tree = *picker.folders;
  const QPoint place = tree.visualItemRect(tree.findItems(name, Qt::MatchRecursive).value(0)).center();
  QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, place);
  QTest::mouseDClick(tree.viewport(), Qt::LeftButton, {}, place);
}

void choosePenDrive(const Office& office, PlacePicker& picker) {
  picker.drives->setCurrentIndex(picker.drives->findData(office.pen + '/'));
}

TEST(Exchange, TakesAConfigurationToAPenDriveAndBackFromTheMainWindow) {
  Office office("VELMORA 4200");
  ASSERT_TRUE(office.passesCheck());  // which brings its files up to date, as an export would
  writeNotes(office.folder(), "Chiuso il lunedi'");
  const Files before = filesOf(office.folder());
  MainWindow program(office.session, windowTable());
  program.show();
  {
    const Visit<ExchangeWindow> visit([&](ExchangeWindow& window) {
      choosePenDrive(office, *window.picker);
      expectBox(office.text(words::operationCompleted));
      click(window.run);
      EXPECT_EQ(window.report->lines().mid(2, 3), (QStringList{" ROSSI", " ", "File copiato: REPARTI."}));
    });
    auto& panel = dynamic_cast<ArchivePanel&>(*program.archive);
    program.filePages->setCurrentIndex(1);
    click(button(program, ArchiveAction::Export));
    choose(*panel.configurations, panel.configurations->item(0)->text());
    click(panel.confirm);
  }
  EXPECT_EQ(filesOf(office.pen + "/ROSSI"), before);
  removeConfiguration(office.folder());

  program.open(Editor::Exchange);
  ExchangeWindow& window = *program.findChild<ExchangeWindow*>();
  choosePenDrive(office, *window.picker);
  expectBox(office.text(Text{578}));
  click(window.run);
  openFolder(*window.picker, "ROSSI");
  expectBox(office.text(words::operationCompleted));
  click(window.run);
  window.exit->trigger();
  EXPECT_TRUE(program.isEnabled());
  EXPECT_FALSE(program.archive->isEmpty());
  EXPECT_EQ(filesOf(office.folder()), before);
  EXPECT_TRUE(
      office.history().endsWith("Import Configurazione (da " + QDir::toNativeSeparators(office.pen + "/ROSSI") + " )"));
}

TEST(Exchange, KnowsEveryDataFile) {
  for (const DataFile& file : dataFiles()) {
    EXPECT_TRUE(isConfigurationFile(file.fileName())) << file.abbreviation;
    EXPECT_TRUE(file.sideFile == nullptr || isConfigurationFile(file.sideFileName())) << file.abbreviation;
  }
}

TEST(Exchange, TellsWhoseAFolderIs) {
  const struct {
    const char* model;
    const char* reference;
    Fit fit;
  } cases[] = {
      {"VELMORA 360", nullptr, Fit::Ours},
      {"VELMORA 120", nullptr, Fit::OtherModel},
      {"VELMORA 360", "3 \r\n", Fit::OtherModel},
      {"VELMORA 360", "", Fit::OtherModel},
      {"VELMORA 4200I", "12\r\n0\r\n0\r\n1\r\n", Fit::Ours},
      {"VELMORA 4200I", "12\r\n0\r\n0\r\n2\r\n", Fit::OtherLanguage},
      {"VELMORA 4200I", "12\r\n0\r\n0\r\nENG\r\n", Fit::OtherLanguage},
      {"VELMORA 1800I", "13\r\n", Fit::OtherLanguage},
      {"VELMORA 1800I", "12\r\n0\r\n0\r\n1\r\n", Fit::OtherModel},
  };
  for (const auto& [model, reference, fit] : cases) {
    const QTemporaryDir folder;
    if (reference != nullptr)
      platform::writeFile(folder.filePath("Ref.txt"), reference);
    EXPECT_EQ(fitOf(Session(model, Language::English), folder.path()), fit) << model << (reference ? reference : "");
  }
}

TEST(Exchange, RefusesWhatMustNotEnterTheArchive) {
  Office office("VELMORA 4200I", Language::English);
  const QString source = office.pen + "/BAR";
  const QString stopped = ' ' + office.text(words::operationCancelled) + " !";
  copyFolder(office.folder(), source);
  platform::writeLines(source + "/Ref.txt", {"10"});
  expectBox(office.text(words::operationCancelled));
  EXPECT_EQ(importFrom(office, source).mid(4),
            (QStringList{office.text(words::ofAnotherModel), office.text(modelInUse) + "VELMORA 4200I", " ", stopped}));
  platform::writeLines(source + "/Ref.txt", {"12", "0", "0", "2"});
  expectBox(office.text(words::operationCancelled));
  EXPECT_EQ(importFrom(office, source).at(5), office.text(modelInUse) + "VELMORA 4200I - ENG");

  writeOwner(office.session, source);
  damage(source + "/Descr.REP");
  expectBox(office.text(words::fileDamaged));
  expectBox(office.text(words::operationCancelled));
  EXPECT_EQ(importFrom(office, source).back(), stopped);
  platform::deleteFile(source + "/ConfInfo.DAT");
  EXPECT_EQ(importFrom(office, source).mid(4), (QStringList{office.text(Text{583}), office.text(Text{584}),
                                                            office.text(Text{587}), office.text(Text{585})}));

  copyFolder(office.folder(), office.pen + "/myDefault");
  expectBox(office.text(words::invalidName));
  importFrom(office, office.pen + "/myDefault");
  EXPECT_EQ(platform::foldersIn(configurationFolder("")), (QStringList{"Default_ENG_V4100", "ROSSI"}));
}

TEST(Exchange, ReplacesNoConfigurationThatTheUserDoesNotSee) {
  for (const bool tellsModel : {true, false}) {
    Office office("VELMORA 120");
    const QString source = office.pen + "/BIANCHI";
    const QString target = configurationFolder("BIANCHI");
    copyFolder(office.folder(), source);
    copyFolder(office.folder(), target);
    if (tellsModel)
      platform::writeLines(target + "/Ref.txt", {"10"});
    else
      platform::deleteFile(target + "/Ref.txt");
    const Files before = filesOf(target);
    expectBox(office.text(Text{665}));
    EXPECT_EQ(importFrom(office, source).back(), ' ' + office.text(words::operationCancelled) + " !");
    EXPECT_EQ(filesOf(target), before);
  }
}

TEST(Exchange, CallsAFolderWithoutConfigurationThat) {
  for (const char* const model : {"VELMORA 240", "VELMORA 120", "VELMORA 4200I"}) {
    Office office(model);
    QDir().mkpath(office.pen + "/Foto");
    platform::writeFile(office.pen + "/Foto/Note.txt", "mine");
    expectBox(office.text(Text{1408}));
    importFrom(office, office.pen + "/Foto");
    EXPECT_FALSE(platform::folderExists(configurationFolder("Foto")));
  }
}

TEST(Exchange, KnowsAFolderByAnotherPath) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no links here";
  Office office;
  const Files before = filesOf(office.folder());
  QFile::link(configurationFolder(""), office.pen + "/link");
  EXPECT_EQ(exportTo(office, office.pen + "/link"), QStringList{office.text(sameFolder)});
  EXPECT_EQ(importFrom(office, office.pen + "/link/ROSSI"), QStringList{office.text(sameFolder)});
  EXPECT_EQ(filesOf(office.folder()), before);
}

TEST(Exchange, ReplacesATargetOnlyWhenAskedAndKeepsTheUsersFiles) {
  Office office;
  const QString target = office.pen + "/ROSSI";
  QDir().mkpath(target + "/foto");
  platform::writeFile(target + "/Descr.TIK", "old");
  platform::writeFile(target + "/fattura.pdf", "mine");
  expectBox(office.text(replaceTarget), Reply::No);
  expectBox(office.text(words::operationCancelled));
  exportTo(office, office.pen);
  EXPECT_EQ(filesOf(target).size(), 2u);

  const Files original = filesOf(office.folder());
  Files expected = original;
  expected["FATTURA.PDF"] = "mine";
  expectBox(office.text(replaceTarget), Reply::Yes);
  expectBox(office.text(words::operationCompleted));
  exportTo(office, office.pen);
  EXPECT_EQ(filesOf(target), expected);
  EXPECT_TRUE(platform::folderExists(target + "/foto"));

  office.session.log.addHistory("Consegnato", historyIn(office.folder()));
  for (const bool empty : {false, true}) {
    if (empty)
      emptyConfiguration(office.folder());
    expectBox(office.text(replaceTarget), Reply::Yes);
    expectBox(office.text(words::operationCompleted));
    importFrom(office, target);
    EXPECT_EQ(filesOf(office.folder()), original);
    EXPECT_EQ(office.history().contains("Consegnato"), !empty);
  }

  platform::writeFile(target + "/foto/ROSSI", "a file in its place");
  expectBox(office.text(replaceTarget), Reply::Yes);
  expectBox(office.text(Text{592}));
  exportTo(office, target + "/foto");
  EXPECT_TRUE(office.trace().contains(" in modulo COMMAND1_CLICK (Archivi)."));
}

TEST(Exchange, KeepsTheNotesUnlessOthersCome) {
  for (const bool importing : {false, true}) {
    Office office;
    const QString outside = office.pen + "/ROSSI";
    copyFolder(office.folder(), outside);
    const QString source = importing ? outside : office.folder();
    const QString target = importing ? office.folder() : outside;
    platform::writeFile(target + "/offerta.pdf", "mine");
    platform::writeFile(target + "/Descr.TAV", "old");
    writeNotes(target, "Chiuso il lunedi'");
    for (const char* const brought : {"", "Chiuso il martedi'"}) {
      if (*brought != '\0')
        writeNotes(source, brought);
      expectBox(office.text(replaceTarget), Reply::Yes);
      expectBox(office.text(words::operationCompleted));
      importing ? importFrom(office, outside) : exportTo(office, office.pen);
      EXPECT_EQ(readNotes(target), *brought == '\0' ? "Chiuso il lunedi'" : brought);
      EXPECT_EQ(filesOf(target)["OFFERTA.PDF"], "mine");
      EXPECT_FALSE(platform::fileExists(target + "/Descr.TAV"));
    }
  }
}

// A shop with two registers has two configurations of one name, and perhaps one pen drive.
TEST(Exchange, ExportsOverNoConfigurationOfAnotherModel) {
  Office office;
  const QString target = office.pen + "/ROSSI";
  copyFolder(office.folder(), target);
  platform::writeLines(target + "/Ref.txt", {"10"});
  const Files before = filesOf(target);
  expectBox(office.text(words::ofAnotherModel));
  EXPECT_EQ(exportTo(office, office.pen).back(), ' ' + office.text(words::operationCancelled) + " !");
  EXPECT_EQ(filesOf(target), before);
}

// The first backups of these models do not have the file that tells the model.
TEST(Exchange, ExportsOverAnOldBackupOfTheSameModelOnly) {
  for (const char* const model :
       {"VELMORA 180", "VELMORA 240", "VELMORA 310", "VELMORA 360", "VELMORA 420", "VELMORA DART"}) {
    SCOPED_TRACE(model);
    Office office(model);
    ASSERT_TRUE(office.passesCheck());
    const QString target = office.pen + "/ROSSI";
    copyFolder(office.folder(), target);
    platform::deleteFile(target + "/Ref.txt");
    expectBox(office.text(replaceTarget), Reply::Yes);
    expectBox(office.text(words::operationCompleted));
    exportTo(office, office.pen);
    EXPECT_TRUE(platform::fileExists(target + "/Ref.txt"));

    const Session other(qstrcmp(model, "VELMORA 240") == 0 ? "VELMORA 420" : "VELMORA 240", Language::Italian);
    platform::deleteFiles(target, "*");
    copyFolder(platform::testing::inBuild("suite/Zizerivizozir/Clienti/" + defaultConfiguration(other)), target);
    platform::deleteFile(target + "/Ref.txt");
    const Files before = filesOf(target);
    expectBox(office.text(words::ofAnotherModel));
    exportTo(office, office.pen);
    EXPECT_EQ(filesOf(target), before);
  }
}

TEST(Exchange, NeverChangesTheSourceOfAnImport) {
  Office office;
  const QString source = office.pen + "/OLD";
  copyFolder(office.folder(), source);
  platform::deleteFile(source + "/Ref.txt");
  auto payments = platform::RecordFile::open(source + "/Descr.PAY");
  payments.setAt(44, platform::Record("01"));
  seal(payments, datafiles::payments.stampAt);
  payments.save();
  const Files before = filesOf(source);
  expectBox(office.text(words::operationCompleted));
  importFrom(office, source);
  EXPECT_EQ(filesOf(source), before);
  EXPECT_EQ(filesOf(configurationFolder("OLD"))["DESCR.PAY"].mid(44, 2), "02");
  EXPECT_EQ(ownerOf(office.session, configurationFolder("OLD")), Owner::Ours);
}

TEST(Exchange, ImportsTheFolderThatADownloadLeftBehind) {
  Office office;
  const QString source = office.suite.program() + "/AreaDownload";
  copyFolder(office.folder(), source);
  expectBox(office.text(words::operationCompleted));
  importFrom(office, source);
  EXPECT_EQ(filesOf(source), filesOf(office.folder()));
  EXPECT_EQ(filesOf(configurationFolder("AreaDownload")).size(), filesOf(source).size());
}

TEST(Exchange, ImportsWhatAnExportThatWasCutShortHadDecided) {
  Office office;
  ASSERT_TRUE(office.passesCheck());
  const QString source = office.pen + "/BAR";
  const QString waiting = source + "/Replacing.set";
  writeNotes(office.folder(), "new");
  copyFolder(office.folder(), waiting);
  platform::moveFile(waiting + "/Descr.REP", source + "/Descr.REP");
  platform::writeFile(waiting + "/Descr.TAV.gone", "");
  for (const char* const name : {"/Descr.TAV", "/Note.txt", "/Ref.txt"})
    platform::writeFile(source + name, "old");
  const std::pair before(filesOf(source), filesOf(waiting));
  expectBox(office.text(words::operationCompleted));
  importFrom(office, source);
  EXPECT_EQ(filesOf(configurationFolder("BAR")), filesOf(office.folder()));
  EXPECT_EQ(std::pair(filesOf(source), filesOf(waiting)), before);
}

TEST(Exchange, LosesNeitherCopyOnAFullDisk) {
  for (const bool importing : {false, true}) {
    Office office;
    ASSERT_TRUE(office.passesCheck());
    const QString outside = office.pen + "/ROSSI";
    copyFolder(office.folder(), outside);
    const QString source = importing ? outside : office.folder();
    const QString target = importing ? office.folder() : outside;
    writeNotes(source, "new");
    const Files fresh = filesOf(source);
    bool struck = true;
    for (int change = 0; struck; change += 13) {
      writeNotes(target, "old");
      platform::writeFile(target + "/Descr.TAV", "old");
      const Files old = filesOf(target);
      const Agreeable user;
      {
        const FullDisk disk(change);
        const QStringList report = importing ? importFrom(office, outside) : exportTo(office, office.pen);
        struck = disk.struck;
        if (filesOf(target) != fresh) {
          EXPECT_EQ(report.back(), office.text(Text{589}) + " !") << change;
        }
      }
      platform::finishReplacing(target);
      EXPECT_EQ(filesOf(source), fresh);
      EXPECT_TRUE(filesOf(target) == fresh || (struck && filesOf(target) == old)) << change;
    }
  }
}

TEST(Exchange, GoesToTheFolderThatIsMarked) {
  Office office;
  const auto window = office.archive(Task::ExportConfiguration, office.pen);
  for (const char* const name : {"/2025", "/2026"})
    QDir().mkpath(office.pen + name);
  window->picker->refresh();
  for (const char* const name : {"/2025", "/2026"}) {
    QTest::keyClick(window->picker->folders, Qt::Key_Down);
    EXPECT_EQ(window->target->text(), QDir::toNativeSeparators(office.pen + name));
    expectBox(office.text(words::operationCompleted));
    click(window->run);
    EXPECT_TRUE(platform::fileExists(office.pen + name + "/ROSSI/ConfInfo.DAT"));
  }
}

TEST(Exchange, GoesHomeWhenADriveIsGone) {
  Office office;
  const auto window = office.archive(Task::ExportConfiguration, office.suite.program());
  platform::removeFolder(office.pen);
  expectBox(" Err = 68  : ");
  choosePenDrive(office, *window->picker);
  EXPECT_EQ(window->picker->drives->currentIndex(), 0);
  EXPECT_EQ(QDir(window->target->text()), QDir::home());
  EXPECT_EQ(window->source->text(), "ROSSI");
}

TEST(Exchange, IsPicturedInEveryLanguage) {
  for (const Language language : common::languages) {
    Office office("VELMORA 240", language);
    const QString code = common::languageCode(language);
    QDir().mkpath(office.pen + "/Clienti 2025/BIANCHI");
    const auto exporting = office.archive(Task::ExportConfiguration, office.pen + "/Clienti 2025");
    expectBox(office.text(words::operationCompleted));
    click(exporting->run);
    savePicture(*exporting, "import-export", code);
    savePicture(*office.archive(Task::ImportConfiguration, office.pen + "/Clienti 2025/ROSSI"), "import-archive", code);
    const auto drive = office.archive(Task::ExportCsv, office.pen);
    click(drive->run);
    EXPECT_EQ(drive->target->text(), QDir::toNativeSeparators(office.pen + '/') + office.text(Text{593}));
    savePicture(*drive, "import-drive", code);
  }
}

}  // namespace

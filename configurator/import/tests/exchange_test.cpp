#include <filesystem>

#include "configurator/archive/archivepanel.h"
#include "configurator/core/messages.h"
#include "configurator/import/foldercopy.h"
#include "configurator/import/tests/office.h"
#include "configurator/shell/tests/buttons.h"
#include "configurator/windowtable.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

constexpr auto alreadyExists = Text{665};
constexpr auto chooseConfiguration = Text{578};
constexpr auto failed = Text{589};
constexpr auto modelInUse = Text{580};
constexpr auto noConfiguration = Text{1408};
constexpr auto notCleared = Text{592};
constexpr auto replaceTarget = Text{586};
constexpr auto sameFolder = Text{581};
constexpr std::initializer_list<Text> validityFileMissing = {Text{583}, Text{584}, Text{587}, Text{585}};

// Ref.txt tells whose a configuration is. Its lines: the model's code, two that do not matter here, and the language.
void makeAnotherModels(const QString& folder) {
  constexpr auto vtap = "10";
  platform::writeLines(folder + "/Ref.txt", {vtap});
}

constexpr int headingLines = 4;  // at the top of a report: they name the configuration

QString stopLine(const Office& office) {
  return ' ' + office.text(words::operationCancelled) + " !";
}

// Gives the window's report.
QStringList run(Office& office, Task task, const QString& place) {
  office.session.configurationFolder = office.configuration();
  const auto window = office.openExchange(task, place);
  click(window->runButton);
  EXPECT_TRUE(window->runButton->isEnabled() && !window->isBusy());
  return window->reportList->lines();
}

QStringList exportTo(Office& office, const QString& place) {
  return run(office, Task::ExportConfiguration, place);
}

QStringList importFrom(Office& office, const QString& place) {
  return run(office, Task::ImportConfiguration, place);
}

void openFolder(PathPicker& picker, const QString& name) {
  QTreeWidget& tree = *picker.folderTree;
  const QPoint place = tree.visualItemRect(tree.findItems(name, Qt::MatchRecursive).value(0)).center();
  QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, place);
  QTest::mouseDClick(tree.viewport(), Qt::LeftButton, {}, place);
}

// The folder of a model's default configuration, as the build makes it.
QString defaultConfigurationOf(const QString& model) {
  const QString name = defaultConfigurationName(Session(model, Language::Italian));
  return platform::testing::inBuild("suite/Zizerivizozir/Clienti/" + name);
}

void choosePenDrive(const Office& office, PathPicker& picker) {
  picker.driveBox->setCurrentIndex(picker.driveBox->findData(office.pen + '/'));
}

// The main window with the configuration ROSSI in its archive.
class ExchangeFromMainWindow : public ::testing::Test {
 protected:
  ExchangeFromMainWindow() {
    EXPECT_TRUE(office.passesCheck());  // which brings its files up to date, as an exchange would
    writeNotes(office.configuration(), "Chiuso il lunedi'");
    program.emplace(office.session, windowTable());
    program->show();
  }

  Office office{"VELMORA 4200"};
  std::optional<MainWindow> program;
};

TEST_F(ExchangeFromMainWindow, TakesAConfigurationToAPenDrive) {
  const Files before = filesOf(office.configuration());
  auto& archive = dynamic_cast<ArchivePanel&>(*program->archivePanel);
  constexpr int archivePage = 1;
  program->filePages->setCurrentIndex(archivePage);
  click(button(*program, ArchiveAction::Export));
  choose(*archive.configurationList, "ROSSI");
  {
    const Visit<ExchangeWindow> visit([this](ExchangeWindow& window) {
      choosePenDrive(office, *window.picker);
      expectBox(office.text(words::operationCompleted));
      click(window.runButton);
    });
    click(archive.confirmButton);
  }
  EXPECT_EQ(filesOf(office.pen + "/ROSSI"), before);
}

// ROSSI is on the pen drive, and in the archive no more.
TEST_F(ExchangeFromMainWindow, BringsAConfigurationBackFromAPenDrive) {
  const Files before = filesOf(office.configuration());
  copyFolder(office.configuration(), office.pen + "/ROSSI");
  removeConfiguration(office.configuration());

  program->open(Editor::Exchange);
  ExchangeWindow& window = *program->findChild<ExchangeWindow*>();
  choosePenDrive(office, *window.picker);
  openFolder(*window.picker, "ROSSI");
  expectBox(office.text(words::operationCompleted));
  click(window.runButton);
  window.exitAction->trigger();

  EXPECT_EQ(filesOf(office.configuration()), before);
  EXPECT_TRUE(platform::fileNamesIn(office.configuration()).contains(datafiles::departments.fileName()))
      << "the file has its usual name, but in small letters";
  EXPECT_FALSE(program->archivePanel->isEmpty()) << "the main window does not list the configuration";
  EXPECT_TRUE(program->isEnabled());
}

// The pen drive has the configuration ROSSI, but the user has chosen only the drive.
TEST_F(ExchangeFromMainWindow, ImportsNothingUntilAConfigurationIsChosen) {
  copyFolder(office.configuration(), office.pen + "/ROSSI");
  program->open(Editor::Exchange);
  ExchangeWindow& window = *program->findChild<ExchangeWindow*>();
  choosePenDrive(office, *window.picker);
  expectBox(office.text(chooseConfiguration));
  click(window.runButton);
  window.exitAction->trigger();
}

// The configuration is called ROSSI, and REPARTI, its departments, are the first of its files.
TEST(Exchange, NamesTheConfigurationAndItsFilesInTheReport) {
  Office office("VELMORA 4200");
  expectBox(office.text(words::operationCompleted));
  const QStringList report = exportTo(office, office.pen);
  constexpr int nameLine = 2;  // the first lines are empty and a caption
  EXPECT_EQ(report.mid(nameLine, 3), (QStringList{" ROSSI", " ", "File copiato: REPARTI."}));
}

// The configuration BAR is on the pen drive, and comes into the archive.
TEST(Exchange, TellsInTheHistoryFromWhereAConfigurationWasImported) {
  Office office;
  const QString source = office.pen + "/BAR";
  copyFolder(office.configuration(), source);
  expectBox(office.text(words::operationCompleted));
  importFrom(office, source);
  const QString history = readHistoryLines(configurationFolder("BAR")).join(u'\n');
  EXPECT_TRUE(history.endsWith("Import Configurazione (da " + QDir::toNativeSeparators(source) + " )"))
      << history.toStdString();
}

// An export or import copies only the files that isConfigurationFile() knows. Some data files have a side file.
TEST(Exchange, KnowsEveryDataFile) {
  for (const DataFile& file : dataFiles()) {
    EXPECT_TRUE(isConfigurationFile(file.fileName())) << file.abbreviation;
    EXPECT_TRUE(file.sideFileExtension == nullptr || isConfigurationFile(file.sideFileName())) << file.abbreviation;
  }
}

// Ref.txt begins with the model's code: 3 is the VELMORA 360, 12 the VELMORA 4200I, 13 the VELMORA 1800I. For models
// that end in I, the fourth line has the language: 1 is English, in which the program works here, 2 is German.
TEST(Exchange, TellsWhoseAFolderIs) {
  const struct {
    const char* what;
    const char* model;
    const char* reference;
    ConfigurationMatch fit;
  } cases[] = {
      {"without Ref.txt, which this model did not always have", "VELMORA 360", nullptr, ConfigurationMatch::Same},
      {"without Ref.txt, which this model always had", "VELMORA 120", nullptr, ConfigurationMatch::OtherModel},
      {"the right code, but with a blank behind it", "VELMORA 360", "3 \r\n", ConfigurationMatch::OtherModel},
      {"an empty Ref.txt", "VELMORA 360", "", ConfigurationMatch::OtherModel},
      {"in English", "VELMORA 4200I", "12\r\n0\r\n0\r\n1\r\n", ConfigurationMatch::Same},
      {"in German", "VELMORA 4200I", "12\r\n0\r\n0\r\n2\r\n", ConfigurationMatch::OtherLanguage},
      {"a language that is no number", "VELMORA 4200I", "12\r\n0\r\n0\r\nENG\r\n", ConfigurationMatch::OtherLanguage},
      {"without a language", "VELMORA 1800I", "13\r\n", ConfigurationMatch::OtherLanguage},
      {"of the 4200I", "VELMORA 1800I", "12\r\n0\r\n0\r\n1\r\n", ConfigurationMatch::OtherModel},
  };
  for (const auto& [what, model, reference, fit] : cases) {
    const QTemporaryDir folder;
    if (reference != nullptr)
      platform::writeFile(folder.filePath("Ref.txt"), reference);
    EXPECT_EQ(compareModelAndLanguage(Session(model, Language::English), folder.path()), fit) << model << ": " << what;
  }
}

// A pen drive has the configuration BAR, which the archive lacks.
class ImportFromPenDrive : public ::testing::Test {
 protected:
  ImportFromPenDrive() { copyFolder(office.configuration(), bar); }

  // Tries to import the folder, and gives what the window reports after its heading.
  QStringList reasonForRefusing(const QString& folder) { return importFrom(office, folder).mid(headingLines); }
  void expectNothingNewInTheArchive() const {
    EXPECT_EQ(platform::folderNamesIn(configurationFolder("")), (QStringList{"Default_ENG_V4100", "ROSSI"}));
  }

  Office office{"VELMORA 4200I", Language::English};
  const QString bar = office.pen + "/BAR";
};

// The program works for the VELMORA 4200I.
TEST_F(ImportFromPenDrive, RefusesAConfigurationForAnotherModel) {
  makeAnotherModels(bar);
  expectBox(office.text(words::operationCancelled));
  EXPECT_EQ(reasonForRefusing(bar), (QStringList{office.text(words::ofAnotherModel),
                                                 office.text(modelInUse) + "VELMORA 4200I", " ", stopLine(office)}));
  expectNothingNewInTheArchive();
}

// The program works for the VELMORA 4200I, in English.
TEST_F(ImportFromPenDrive, RefusesAConfigurationInAnotherLanguage) {
  const QStringList ofThisModelInGerman{"12", "0", "0", "2"};
  platform::writeLines(bar + "/Ref.txt", ofThisModelInGerman);
  expectBox(office.text(words::operationCancelled));
  EXPECT_TRUE(reasonForRefusing(bar).contains(office.text(modelInUse) + "VELMORA 4200I - ENG"));
  expectNothingNewInTheArchive();
}

TEST_F(ImportFromPenDrive, RefusesADamagedConfiguration) {
  damage(bar + "/Descr.REP");
  expectBox(office.text(words::fileDamaged));
  expectBox(office.text(words::operationCancelled));
  EXPECT_EQ(importFrom(office, bar).back(), stopLine(office));
  expectNothingNewInTheArchive();
}

// The validity file, ConfInfo.DAT, lists the files that belong to a configuration.
TEST_F(ImportFromPenDrive, RefusesAConfigurationWithoutValidityFile) {
  platform::deleteFile(bar + "/ConfInfo.DAT");
  QStringList reason;
  for (const Text line : validityFileMissing)
    reason += office.text(line);
  EXPECT_EQ(reasonForRefusing(bar), reason);
  expectNothingNewInTheArchive();
}

// Names with "default" are reserved for the configurations that come with the program.
TEST_F(ImportFromPenDrive, RefusesAFolderThatIsNamedLikeADefaultConfiguration) {
  copyFolder(bar, office.pen + "/myDefault");
  expectBox(office.text(words::invalidName));
  importFrom(office, office.pen + "/myDefault");
  expectNothingNewInTheArchive();
}

// The archive shows only the configurations of the model in use, here the VELMORA 120. It does not show a configuration
// whose Ref.txt names another model, nor one without Ref.txt, as this model has always had that file.
TEST(Exchange, ReplacesNoConfigurationThatTheUserDoesNotSee) {
  for (const bool namesModel : {true, false}) {
    SCOPED_TRACE(namesModel ? "another model's configuration" : "a configuration without Ref.txt");
    Office office("VELMORA 120");
    const QString source = office.pen + "/BIANCHI";
    const QString target = configurationFolder("BIANCHI");
    copyFolder(office.configuration(), source);
    copyFolder(office.configuration(), target);
    if (namesModel)
      makeAnotherModels(target);
    else
      platform::deleteFile(target + "/Ref.txt");
    const Files before = filesOf(target);
    expectBox(office.text(alreadyExists));
    EXPECT_EQ(importFrom(office, source).back(), stopLine(office));
    EXPECT_EQ(filesOf(target), before);
  }
}

// The target is a configuration of the same name for the other model: in the archive, or on the pen drive. Ref.txt has
// the same code for both models, so the data files decide, which begin with the model's name. Other data of the same
// model may be replaced.
TEST(Exchange, ReplacesNoConfigurationOfAModelWithTheSameCode) {
  constexpr struct {
    const char* model;
    const char* sourceModel;
    const char* targetModel;
    bool isRefused;
  } cases[] = {{"VTAP", "VTAP", "VELMORA 4200", true},
               {"VELMORA 4200", "VELMORA 4200", "VTAP", true},
               {"VELMORA 4200", "VTAP", "VTAP", false}};
  for (const auto& [model, sourceModel, targetModel, isRefused] : cases) {
    for (const auto& exchange : {importFrom, exportTo}) {
      const bool isImport = exchange == importFrom;
      SCOPED_TRACE(std::string(isImport ? "import: " : "export: ") + sourceModel + " -> " + targetModel);
      Office office(model);
      const QString backup = office.pen + "/ROSSI";
      const QString target = isImport ? office.configuration() : backup;
      QDir(office.configuration()).removeRecursively();
      copyFolder(defaultConfigurationOf(sourceModel), isImport ? backup : office.configuration());
      copyFolder(defaultConfigurationOf(targetModel), target);
      const Files before = filesOf(target);
      expectBox(office.text(isRefused ? words::ofAnotherModel : replaceTarget));
      if (!isRefused)
        expectBox(office.text(words::operationCancelled));
      exchange(office, backup);
      EXPECT_EQ(filesOf(target), before);
    }
  }
}

// What tells a configuration from other folders depends on the model. Those for the VELMORA 240 may lack Ref.txt, the
// file that names the model. Those for the VELMORA 120 must have it, and for the VELMORA 4200I it names a language too.
TEST(Exchange, ImportsNoFolderWithoutDataFiles) {
  for (const char* const model : {"VELMORA 240", "VELMORA 120", "VELMORA 4200I"}) {
    SCOPED_TRACE(model);
    Office office(model);
    QDir().mkpath(office.pen + "/Foto");
    platform::writeFile(office.pen + "/Foto/Note.txt", "mine");
    expectBox(office.text(noConfiguration));
    importFrom(office, office.pen + "/Foto");
    EXPECT_FALSE(platform::folderExists(configurationFolder("Foto")));
  }
}

// On the pen drive, the folder link leads to the archive. So the source and the target of each exchange are the same
// folder, with two paths.
TEST(Exchange, KnowsAFolderByAnotherPath) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no links here";
  Office office;
  const Files before = filesOf(office.configuration());
  QFile::link(configurationFolder(""), office.pen + "/link");
  EXPECT_EQ(exportTo(office, office.pen + "/link"), QStringList{office.text(sameFolder)});
  EXPECT_EQ(importFrom(office, office.pen + "/link/ROSSI"), QStringList{office.text(sameFolder)});
  EXPECT_EQ(filesOf(office.configuration()), before);
}

// A folder ROSSI on the pen drive has an old data file, and files of the user's own.
class OccupiedTarget : public ::testing::Test {
 protected:
  OccupiedTarget() {
    QDir().mkpath(target + "/foto");
    platform::writeFile(target + "/Descr.TIK", "old");
    platform::writeFile(target + "/fattura.pdf", "mine");
  }

  Office office;
  const QString target = office.pen + "/ROSSI";
};

// The configuration is exported to a folder that exists and has files.
TEST_F(OccupiedTarget, StaysUnlessTheUserAgrees) {
  const Files before = filesOf(target);
  expectBox(office.text(replaceTarget), Reply::No);
  expectBox(office.text(words::operationCancelled));
  exportTo(office, office.pen);
  EXPECT_EQ(filesOf(target), before);
}

// The folder to which the configuration is exported has an old data file, and what is the user's own: the file
// fattura.pdf and the folder foto.
TEST_F(OccupiedTarget, KeepsTheUsersFilesBesideTheConfiguration) {
  expectBox(office.text(replaceTarget), Reply::Yes);
  expectBox(office.text(words::operationCompleted));
  exportTo(office, office.pen);
  Files expected = filesOf(office.configuration());
  expected["FATTURA.PDF"] = "mine";
  EXPECT_EQ(filesOf(target), expected);
  EXPECT_TRUE(platform::folderExists(target + "/foto"));
}

// The configuration ROSSI is exported into the folder foto, where a file has that name. The user gets a box, and the
// trace file a line for the support.
TEST_F(OccupiedTarget, IsReportedAndTracedWhenAFileStandsInThePlaceOfItsFolder) {
  platform::writeFile(target + "/foto/ROSSI", "a file");
  expectBox(office.text(replaceTarget), Reply::Yes);
  expectBox(office.text(notCleared));
  exportTo(office, target + "/foto");
  constexpr auto exportButton = " in modulo COMMAND1_CLICK (Archivi).";  // the name by which support knows it
  EXPECT_TRUE(office.trace().contains(exportButton));
}

// The same configuration, without a history, is on the pen drive. The configuration in the archive has a history,
// unless it has been emptied: then its history has gone with its other files, and must not come back.
TEST(Exchange, ContinuesTheHistoryOfTheConfigurationThatAnImportReplaces) {
  for (const bool isEmptied : {false, true}) {
    SCOPED_TRACE(isEmptied ? "over an emptied configuration" : "over a configuration with its files");
    Office office;
    const QString source = office.pen + "/ROSSI";
    copyFolder(office.configuration(), source);
    office.session.log.addToHistoryFile("Consegnato", historyPathIn(office.configuration()));
    if (isEmptied)
      emptyConfiguration(office.configuration());
    expectBox(office.text(replaceTarget), Reply::Yes);
    expectBox(office.text(words::operationCompleted));
    importFrom(office, source);
    const bool historyIsLeft = !isEmptied;
    EXPECT_EQ(office.history().contains("Consegnato"), historyIsLeft);
  }
}

// The folder on the pen drive has a file of the user's own beside those of the configuration. The configuration of the
// same name in the archive has its files still, or has been emptied.
TEST(Exchange, ImportsTheFilesOfAConfigurationAndNoOthers) {
  for (const bool isEmptied : {false, true}) {
    SCOPED_TRACE(isEmptied ? "into an empty folder" : "over a configuration");
    Office office;
    ASSERT_TRUE(office.passesCheck());  // which brings its files up to date, as an import would
    const QString source = office.pen + "/ROSSI";
    copyFolder(office.configuration(), source);
    const Files original = filesOf(source);
    platform::writeFile(source + "/fattura.pdf", "no part of the configuration");
    if (isEmptied)
      emptyConfiguration(office.configuration());
    expectBox(office.text(replaceTarget), Reply::Yes);
    expectBox(office.text(words::operationCompleted));
    importFrom(office, source);
    EXPECT_EQ(filesOf(office.configuration()), original) << "but for the history, which filesOf() leaves out";
  }
}

// ROSSI stands in the archive and on a pen drive. An import or an export replaces one of them, the target, by the
// other.
class Replacement : public ::testing::TestWithParam<Task> {
 protected:
  Replacement() {
    EXPECT_TRUE(office.passesCheck());  // which brings its files up to date, as the exchange would
    copyFolder(office.configuration(), onDrive);
  }

  // Gives the window's report.
  QStringList replaceTheTarget() { return isImport ? importFrom(office, onDrive) : exportTo(office, office.pen); }
  void agreeAndReplaceTheTarget() {
    expectBox(office.text(replaceTarget), Reply::Yes);
    expectBox(office.text(words::operationCompleted));
    replaceTheTarget();
  }

  Office office;
  const bool isImport = GetParam() == Task::ImportConfiguration;
  const QString onDrive = office.pen + "/ROSSI";
  const QString source = isImport ? onDrive : office.configuration();
  const QString target = isImport ? office.configuration() : onDrive;
};

INSTANTIATE_TEST_SUITE_P(Directions, Replacement,
                         ::testing::Values(Task::ImportConfiguration, Task::ExportConfiguration), [](const auto& task) {
                           return std::string(task.param == Task::ImportConfiguration ? "Import" : "Export");
                         });

// An import or an export replaces the configuration at its target by that at its source.
TEST_P(Replacement, KeepsTheTargetsNotesUnlessOthersCome) {
  const QString ownNotes = "Chiuso il lunedi'", othersNotes = "Chiuso il martedi'";
  writeNotes(target, ownNotes);
  agreeAndReplaceTheTarget();
  EXPECT_EQ(readNotes(target), ownNotes) << "the source has none";

  writeNotes(source, othersNotes);
  agreeAndReplaceTheTarget();
  EXPECT_EQ(readNotes(target), othersNotes);
}

// An import or an export replaces the configuration at its target by that at its source.
TEST_P(Replacement, KeepsTheUsersOwnFilesButNoOldDataFile) {
  const QString dataFileThatTheSourceLacks = target + "/Descr.TAV";
  platform::writeFile(dataFileThatTheSourceLacks, "old");
  platform::writeFile(target + "/offerta.pdf", "mine");
  agreeAndReplaceTheTarget();
  EXPECT_FALSE(platform::fileExists(dataFileThatTheSourceLacks));
  EXPECT_EQ(filesOf(target)["OFFERTA.PDF"], "mine");
}

// An import or an export replaces the configuration at its target by that at its source. In each round the disk is full
// at a later change, until the replacement needs no more changes than that.
TEST_P(Replacement, LosesNeitherCopyOnAFullDisk) {
  writeNotes(source, "new");
  const Files fresh = filesOf(source);
  bool wasFull = true;
  constexpr int apart = 13;  // trying every change to the disk would take too long
  for (int change = 0; wasFull; change += apart) {
    SCOPED_TRACE("full at change " + std::to_string(change));
    writeNotes(target, "old");
    platform::writeFile(target + "/Descr.TAV", "old");
    const Files old = filesOf(target);
    const Agreeable userWhoSaysYesToEachBox;
    {
      const DiskFullAtChange disk(change);
      const QStringList report = replaceTheTarget();
      wasFull = disk.struck;
      if (filesOf(target) != fresh) {
        EXPECT_EQ(report.back(), office.text(failed) + " !") << "the user does not learn that nothing was replaced";
      }
    }
    platform::recoverInterruptedCommit(target);  // as whoever uses the target next does
    EXPECT_EQ(filesOf(source), fresh);
    const bool isOld = wasFull && filesOf(target) == old;
    EXPECT_TRUE(isOld || filesOf(target) == fresh) << "the target is neither as before nor like the source";
  }
}

// ROSSI is on the pen drive from last week. There the user chooses the folder ROSSI itself, not the drive.
TEST(Exchange, ExportsOverTheEarlierExportThatWasChosen) {
  Office office;
  ASSERT_TRUE(office.passesCheck());  // which brings its files up to date, as an export would
  const QString target = office.pen + "/ROSSI";
  copyFolder(office.configuration(), target);
  writeNotes(office.configuration(), "new");
  expectBox(office.text(replaceTarget), Reply::Yes);
  expectBox(office.text(words::operationCompleted));
  exportTo(office, target);
  EXPECT_EQ(filesOf(target), filesOf(office.configuration()));
  EXPECT_EQ(platform::folderNamesIn(target), QStringList());
}

// A shop with registers of two models has two configurations of one name, and perhaps one pen drive. An export must not
// replace the configuration for the other model.
TEST(Exchange, ExportsOverNoConfigurationOfAnotherModel) {
  Office office;
  const QString target = office.pen + "/ROSSI";
  copyFolder(office.configuration(), target);
  makeAnotherModels(target);
  const Files before = filesOf(target);
  expectBox(office.text(words::ofAnotherModel));
  EXPECT_EQ(exportTo(office, office.pen).back(), stopLine(office));
  EXPECT_EQ(filesOf(target), before);
}

// The first backups of these models had no Ref.txt, the file that names the model.
void putOldBackup(const QString& configuration, const QString& target) {
  QDir(target).removeRecursively();
  copyFolder(configuration, target);
  platform::deleteFile(target + "/Ref.txt");
}

// The first backups of these models had no Ref.txt, the file that names the model. So the program must find the model
// in the backup's data files.
TEST(Exchange, ExportsOverAnOldBackupOfTheSameModelOnly) {
  for (const char* const model :
       {"VELMORA 180", "VELMORA 240", "VELMORA 310", "VELMORA 360", "VELMORA 420", "VELMORA DART"}) {
    SCOPED_TRACE(model);
    Office office(model);
    ASSERT_TRUE(office.passesCheck());
    const QString target = office.pen + "/ROSSI";
    putOldBackup(office.configuration(), target);
    expectBox(office.text(replaceTarget), Reply::Yes);
    expectBox(office.text(words::operationCompleted));
    exportTo(office, office.pen);
    EXPECT_TRUE(platform::fileExists(target + "/Ref.txt")) << "the backup has not been replaced";

    const QString anotherModel = office.session.modelName == "VELMORA 240" ? "VELMORA 420" : "VELMORA 240";
    putOldBackup(defaultConfigurationOf(anotherModel), target);
    const Files before = filesOf(target);
    expectBox(office.text(words::ofAnotherModel));
    exportTo(office, office.pen);
    EXPECT_EQ(filesOf(target), before);
  }
}

// Here the program works for the VELMORA 240, and the old backup is from a VELMORA 420.
TEST(Exchange, ImportsNoOldBackupOfAnotherModel) {
  Office office;
  const QString source = office.pen + "/OLD";
  putOldBackup(defaultConfigurationOf("VELMORA 420"), source);
  expectBox(office.text(words::operationCancelled));
  EXPECT_TRUE(importFrom(office, source).contains(office.text(words::ofAnotherModel)));
  EXPECT_FALSE(platform::folderExists(configurationFolder("OLD")));
}

// An import brings old files up to date, and writes the model's Ref.txt: both in the archive alone.
TEST(Exchange, NeverChangesTheSourceOfAnImport) {
  Office office;
  const QString source = office.pen + "/OLD";
  copyFolder(office.configuration(), source);
  platform::deleteFile(source + "/Ref.txt");
  constexpr qsizetype versionAt = 44;
  auto payments = platform::RecordFile::load(source + "/Descr.PAY");
  payments.setAt(versionAt, platform::Record("01"));
  updateChecksum(payments, datafiles::payments.defaultStampOffset);
  payments.save();
  const Files before = filesOf(source);
  expectBox(office.text(words::operationCompleted));
  importFrom(office, source);
  EXPECT_EQ(filesOf(source), before);

  // The import has changed the copy in the archive.
  EXPECT_EQ(filesOf(configurationFolder("OLD"))["DESCR.PAY"].mid(versionAt, 2), "02");
  EXPECT_EQ(compareModelCodeFile(office.session, configurationFolder("OLD")), ModelMatch::Same);
}

// A download first collects its files in a folder of the program whose name begins with AreaDownload. This folder stays
// if the program ends meanwhile.
TEST(Exchange, ImportsTheFolderThatADownloadLeftBehind) {
  Office office;
  ASSERT_TRUE(office.passesCheck());  // which brings its files up to date, as an import would
  const Files original = filesOf(office.configuration());
  const QString source = office.suite.program() + "/AreaDownload";
  copyFolder(office.configuration(), source);
  expectBox(office.text(words::operationCompleted));
  importFrom(office, source);
  EXPECT_EQ(filesOf(configurationFolder("AreaDownload")), original);
  EXPECT_EQ(filesOf(source), original) << "the import has changed its source";
}

// An export first writes all files into the folder Replacing.set, then moves them into their places one by one. There
// a name with ".gone" stands for a file to delete.
TEST(Exchange, ImportsWhatAnExportThatWasCutShortHadDecided) {
  Office office;
  ASSERT_TRUE(office.passesCheck());
  const QString source = office.pen + "/BAR";
  const QString waiting = source + "/Replacing.set";
  writeNotes(office.configuration(), "new");
  copyFolder(office.configuration(), waiting);
  platform::moveFile(waiting + "/Descr.REP", source + "/Descr.REP");  // then the export was cut short
  platform::writeFile(waiting + "/Descr.TAV.gone", "");
  for (const char* const name : {"/Descr.TAV", "/Note.txt", "/Ref.txt"})
    platform::writeFile(source + name, "old");
  const Files inPlace = filesOf(source), stillWaiting = filesOf(waiting);
  expectBox(office.text(words::operationCompleted));
  importFrom(office, source);
  EXPECT_EQ(filesOf(configurationFolder("BAR")), filesOf(office.configuration()));
  EXPECT_EQ(filesOf(source), inPlace) << "the import has changed its source";
  EXPECT_EQ(filesOf(waiting), stillWaiting) << "the import has changed its source";
}

// The pen drive has the folders 2025 and 2026. In the window's tree of folders, the Down key marks one after the other.
TEST(Exchange, GoesToTheFolderThatIsMarked) {
  Office office;
  const auto window = office.openExchange(Task::ExportConfiguration, office.pen);
  for (const char* const name : {"/2025", "/2026"})
    QDir().mkpath(office.pen + name);
  window->picker->refresh();
  for (const char* const name : {"/2025", "/2026"}) {
    QTest::keyClick(window->picker->folderTree, Qt::Key_Down);
    EXPECT_EQ(window->targetLabel->text(), QDir::toNativeSeparators(office.pen + name));
    expectBox(office.text(words::operationCompleted));
    click(window->runButton);
    EXPECT_TRUE(platform::fileExists(office.pen + name + "/ROSSI/ConfInfo.DAT"));
  }
}

// The pen drive is pulled out, and then the user chooses it.
// The drive has no folder CAMPING, so that the user must choose again.
TEST(Exchange, ImportsNoFolderIfItsNameWasTypedInVain) {
  Office office;
  copyFolder(office.configuration(), office.pen + "/CAFFETTERIA");
  const auto window = office.openExchange(Task::ImportConfiguration, office.pen);
  QTest::keyClicks(window->picker->folderTree, "CAMPING");
  window->picker->refresh();  // as when the user comes back from another program
  expectBox(office.text(chooseConfiguration));
  click(window->runButton);
  QTest::keyClicks(window->picker->folderTree, "CAFF");
  EXPECT_EQ(window->picker->chosenFolder(), office.pen + "/CAFFETTERIA");
}

// The folders have the focus when the window opens, but the user may type the name of a file that he sees.
TEST(Exchange, FindsAFileWhoseNameIsTypedOnTheFolders) {
  Office office;
  for (const char* const name : {"articoli.csv", "lista.csv", "listino.csv"})
    platform::writeFile(office.pen + '/' + name, "");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  window->picker->folderTree->setFocus();
  for (const QChar letter : QString("listi"))
    QTest::keyClick(window->focusWidget(), letter.toLatin1());
  EXPECT_EQ(window->picker->chosenFilePath(), office.pen + "/listino.csv");
}

TEST(Exchange, GoesHomeWhenADriveIsGone) {
  Office office;
  const auto window = office.openExchange(Task::ExportConfiguration, office.suite.program());
  platform::removeEmptyFolder(office.pen);
  expectBox(" Err = 68  : ");  // device not available
  choosePenDrive(office, *window->picker);
  constexpr int home = 0;  // the user's own folder is the first of the drives
  EXPECT_EQ(window->picker->driveBox->currentIndex(), home);
  EXPECT_EQ(QDir(window->targetLabel->text()), QDir::home());
  EXPECT_EQ(window->sourceLabel->text(), "ROSSI") << "the configuration to export is no longer chosen";
}

// The pen drive leads to a folder of the system that hardly anybody may read.
TEST(Exchange, TellsThatADriveCannotBeRead) {
  constexpr auto unreadableFolder = "/proc/1/map_files";
  std::error_code error;
  std::filesystem::directory_iterator(unreadableFolder, error);
  if (!platform::folderExists(unreadableFolder) || !error)
    GTEST_SKIP() << "no folder here that exists but cannot be read";
  Office office;
  const auto window = office.openExchange(Task::ImportConfiguration, office.suite.program());
  const int formerIndex = window->picker->driveBox->currentIndex();
  platform::removeEmptyFolder(office.pen);
  ASSERT_TRUE(QFile::link(unreadableFolder, office.pen));
  expectBox(" Err = 75  : ");  // no access to the path
  choosePenDrive(office, *window->picker);
  EXPECT_EQ(window->picker->driveBox->currentIndex(), formerIndex);
}

// For a list of articles, the window shows the pen drive as the target, and not the folder that is open there.
TEST(Exchange, NamesThePenDriveWithoutItsFoldersForAList) {
  Office office;
  QDir().mkpath(office.pen + "/Clienti 2025");
  const auto window = office.openExchange(Task::ExportCsv, office.pen + "/Clienti 2025");
  click(window->runButton);
  EXPECT_EQ(window->targetLabel->text(), QDir::toNativeSeparators(office.pen + '/') + " (dongle USB)");
}

// savePicture() fails where the controls have no room or do nothing.
TEST(Exchange, HasRoomForItsTextsInEveryLanguage) {
  for (const Language language : common::languages) {
    Office office("VELMORA 240", language);
    const QString code = common::languageCode(language);
    SCOPED_TRACE(code.toStdString());
    QDir().mkpath(office.pen + "/Clienti 2025/BIANCHI");
    const auto exporting = office.openExchange(Task::ExportConfiguration, office.pen + "/Clienti 2025");
    expectBox(office.text(words::operationCompleted));
    click(exporting->runButton);
    savePicture(*exporting, "import-export", code);
    savePicture(*office.openExchange(Task::ImportConfiguration, office.pen + "/Clienti 2025/ROSSI"), "import-archive",
                code);
    savePicture(*office.openExchange(Task::ExportCsv, office.pen), "import-drive", code);
  }
}

}  // namespace

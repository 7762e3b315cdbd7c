#include "configurator/shell/pendrive.h"

#include <QDir>

#include "common/fields.h"
#include "configurator/shell/tests/desk.h"
#include "platform/disk.h"
#include "platform/errors.h"
#include "platform/files.h"

#ifdef Q_OS_UNIX
#include <sys/stat.h>
#endif

namespace {

using namespace configurator;
using common::Language;
using configurator::testing::Desk;

constexpr auto chooseItsLanguage = Text{1406};
constexpr auto saveDataAgain = Text{1407};
constexpr auto languageUnknown = Text{1671};

// The errors that end a copy.
constexpr int noFile = int(platform::ErrorNumber::FileNotFound);
constexpr int notCopied = int(platform::ErrorNumber::PathAccess);
constexpr int noFolder = int(platform::ErrorNumber::PathNotFound);

constexpr const char* nameOfDrive = "CHIAVETTA";
constexpr const char* registerFolder = "CHIAVETTA/KRV4100/Presetting_Files/";
constexpr const char* workFolder = "Zizerivizozir/AreaWork/";

class PenDriveFiles : public ::testing::Test {
 protected:
  void writeToDrive(const QString& name, const QByteArray& content = "of the register") {
    desk.suite.write(registerFolder + name, content);
  }
  void writeToWorkFolder(const QString& name, const QByteArray& content = "changed") {
    desk.suite.write(workFolder + name, content);
  }
  QStringList driveFiles() { return platform::fileNamesIn(desk.session().penDriveFolder); }
  QString drive() { return findRegisterPenDrives(desk.session()).at(0).folder; }

  Desk desk{"VELMORA 4200"};
};

// Each touch register that takes a drive has a folder of its own there; the other models have none.
TEST_F(PenDriveFiles, AreFoundInTheFolderOfTheModel) {
  EXPECT_TRUE(findRegisterPenDrives(desk.session()).empty());
  writeToDrive("presetting");
  const std::vector<PenDrive> found = findRegisterPenDrives(desk.session());
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found[0].name, nameOfDrive);
  EXPECT_TRUE(platform::fileExists(found[0].folder + "/presetting"));
  EXPECT_TRUE(findRegisterPenDrives(Session("VELMORA 1800", Language::Italian)).empty());
  EXPECT_TRUE(findRegisterPenDrives(Session("VTAP", Language::Italian)).empty());
}

TEST_F(PenDriveFiles, ReplaceThoseOfTheDriveBefore) {
  writeToDrive("DBPluDesc.csv");
  writeToWorkFolder("DBGroupDesc.csv", "of another drive");
  desk.session().filesChanged = true;
  EXPECT_EQ(copyFromPenDrive(desk.session(), drive()), 0);
  EXPECT_EQ(platform::fileNamesIn(desk.session().workFolder), QStringList{"DBPluDesc.csv"});
  EXPECT_FALSE(desk.session().filesChanged) << "the changes are gone with the other drive's files";
}

TEST_F(PenDriveFiles, AreCopiedInTheirUsualSpellingAndWithoutTheUsersOwnFiles) {
  writeToDrive("dbpludesc.csv");
  writeToDrive("notes.txt");
  EXPECT_EQ(copyFromPenDrive(desk.session(), drive()), 0);
  EXPECT_EQ(platform::fileNamesIn(desk.session().workFolder), QStringList{"DBPluDesc.csv"});
}

TEST_F(PenDriveFiles, CannotBeReadFromADriveThatWasPulledOut) {
  writeToDrive("DBPluDesc.csv");
  const QString folder = drive();
  QDir(desk.suite.suite() + "/CHIAVETTA").removeRecursively();
  EXPECT_EQ(copyFromPenDrive(desk.session(), folder), noFolder);
}

// Trace.txt gets the number of the error and the routine that failed, for support.
TEST_F(PenDriveFiles, ThatCannotBeReadAreMentionedInTheTraceFile) {
  copyFromPenDrive(desk.session(), "no drive");
  const QByteArray tracedError = "Errore :  " + QByteArray::number(noFolder);
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(tracedError + " in COPIAFILEUSBWORK (Routine)."));
}

// The drive gets all files of the work folder. The register's files that are no longer there are deleted on the drive
// too, but other files stay. A file that is on the drive already keeps the spelling of its name.
TEST_F(PenDriveFiles, GoBackAsAWhole) {
  writeToDrive("dbpludesc.csv");
  writeToDrive("DBGroupDesc.csv");
  writeToDrive("firmware.bin");  // not one of the register's files
  ASSERT_EQ(copyFromPenDrive(desk.session(), drive()), 0);
  QFile::remove(desk.session().workFolder + "/DBGroupDesc.csv");
  writeToWorkFolder("DBPluDesc.csv", "changed");
  writeToWorkFolder("FlagsPresetFile.csv", "new");
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 0);
  EXPECT_EQ(driveFiles(), (QStringList{"dbpludesc.csv", "firmware.bin", "FlagsPresetFile.csv"}));
  EXPECT_EQ(platform::readFile(drive() + "/dbpludesc.csv"), "changed");
}

TEST_F(PenDriveFiles, GoBackToAnEmptyFolder) {
  writeToDrive("DBPluDesc.csv");
  ASSERT_EQ(copyFromPenDrive(desk.session(), drive()), 0);
  QFile::remove(drive() + "/DBPluDesc.csv");
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 0);
  EXPECT_EQ(driveFiles(), QStringList{"DBPluDesc.csv"});
}

TEST_F(PenDriveFiles, StayWhenTheNewOnesCannotAllBeWritten) {
  writeToDrive("DBDepartmentDesc.csv", "old");
  writeToDrive("DBPluDesc.csv", "old");
  ASSERT_EQ(copyFromPenDrive(desk.session(), drive()), 0);
  writeToWorkFolder("DBDepartmentDesc.csv", "new");
  QFile::remove(desk.session().workFolder + "/DBPluDesc.csv");
  QDir(desk.session().workFolder).mkdir("DBPluDesc.csv");  // a folder, which cannot be copied like a file
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), notCopied);
  EXPECT_EQ(driveFiles(), (QStringList{"DBDepartmentDesc.csv", "DBPluDesc.csv"}));
  EXPECT_EQ(platform::readFile(drive() + "/DBDepartmentDesc.csv"), "old");
  EXPECT_TRUE(platform::folderNamesIn(drive()).isEmpty()) << "nothing half written is left";
}

TEST_F(PenDriveFiles, StayWhenThereIsNothingToWrite) {
  writeToDrive("DBPluDesc.csv");
  ASSERT_EQ(copyFromPenDrive(desk.session(), drive()), 0);
  prepareEmptyWorkFolder(desk.session());
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), noFile);
  EXPECT_EQ(driveFiles(), QStringList{"DBPluDesc.csv"});
}

TEST_F(PenDriveFiles, LeaveTheUsersOwnFilesOnTheDrive) {
  writeToDrive("DBPluDesc.csv");
  writeToDrive("DBGroupDesc.csv");
  for (const char* const own : {"articoli.csv", "DBPluDesc (1).csv", "leggimi.txt"})
    writeToDrive(own);
  ASSERT_EQ(copyFromPenDrive(desk.session(), drive()), 0);
  QFile::remove(desk.session().workFolder + "/DBGroupDesc.csv");  // so that it leaves the drive, unlike the user's own
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 0);
  EXPECT_EQ(driveFiles(), (QStringList{"articoli.csv", "DBPluDesc (1).csv", "DBPluDesc.csv", "leggimi.txt"}));
}

// A pen drive that is pulled out at each step of a write-back in turn. After that, a register writes several files to
// the drive, or one file, or none.
class PulledPenDrive : public PenDriveFiles {
 protected:
  using Files = std::map<QString, QByteArray>;
  struct Pulled {};

  void lay(const Files& files) {
    for (const auto& [name, content] : files)
      writeToDrive(name, content);
  }
  Files filesOnDrive() {
    Files files;
    for (const QString& name : driveFiles())
      files[name] = platform::readFile(drive() + '/' + name);
    return files;
  }
  void pullAtEachStep(const std::function<void(const Files& writtenSince)>& then) {
    const Files set{{"DBGroupDesc.csv", "later"}, {"DBPluDesc.csv", "later"}, {"DBVatStruct.txt", "later"}};
    for (const Files& writtenSince : {Files(), set, Files{{"DBPluDesc.csv", "later"}}}) {
      int pulls = 0;
      for (bool pulled = true; pulled; ++pulls) {
        SCOPED_TRACE("pulled at step " + std::to_string(pulls) + ", then " + std::to_string(writtenSince.size()) +
                     " files written by a register");
        QDir(desk.suite.suite() + "/CHIAVETTA").removeRecursively();
        lay(oldFiles);
        ASSERT_EQ(copyFromPenDrive(desk.session(), drive()), 0);
        QFile::remove(desk.session().workFolder + "/DBGroupDesc.csv");
        writeToWorkFolder("DBPluDesc.csv");
        writeToWorkFolder("FlagsPresetFile.csv");
        platform::setTestHook([left = pulls]() mutable {
          if (left-- <= 0)
            throw Pulled();
        });
        try {
          EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 0);
          pulled = false;
        } catch (const Pulled&) {
        }
        platform::setTestHook({});
        lay(writtenSince);
        then(writtenSince);
      }
      EXPECT_GT(pulls, 10);
    }
  }

  const platform::ScratchFolder scratch{desk.suite.suite()};  // nobody waits for the disk
  const Files oldFiles{{"DBGroupDesc.csv", "old"}, {"DBPluDesc.csv", "old"}, {"DBVatStruct.txt", "old"}};
  const Files changedFiles{
      {"DBPluDesc.csv", "changed"}, {"DBVatStruct.txt", "old"}, {"FlagsPresetFile.csv", "changed"}};
};

// The drive is pulled out at each step of a write-back in turn, and holds either all the old files or all the changed
// ones. Then a register writes other files there, or none.
TEST_F(PulledPenDrive, IsReadAsItWasWrittenLast) {
  pullAtEachStep([this](const Files& writtenSince) {
    const Files before = filesOnDrive();
    EXPECT_EQ(copyFromPenDrive(desk.session(), drive()), 0);
    if (writtenSince.empty())
      EXPECT_TRUE(filesOnDrive() == oldFiles || filesOnDrive() == changedFiles)
          << ::testing::PrintToString(filesOnDrive());
    else
      EXPECT_EQ(filesOnDrive(), before) << "what a register wrote stays as it is";
    EXPECT_EQ(platform::folderNamesIn(drive()), QStringList()) << "nothing half written is left";
  });
}

// The drive is pulled out at each step of a write-back in turn, and then a register writes files there, or none. The
// next write-back refuses to replace what a register has written, unless the user agrees to replace the data of any
// drive.
TEST_F(PulledPenDrive, IsWrittenOverOnlyWhenToldTo) {
  pullAtEachStep([this](const Files& writtenSince) {
    const Files before = filesOnDrive();
    const int result = copyExchangeFiles(desk.session(), Direction::ToPenDrive);
    if (writtenSince.empty()) {
      EXPECT_EQ(result, 0);
      EXPECT_EQ(filesOnDrive(), changedFiles) << "nobody else has written there, so the user's changes are written";
    } else {
      EXPECT_EQ(result, otherDataError);
      EXPECT_EQ(filesOnDrive(), before) << "what a register wrote stays as it is";
    }

    EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDriveForced), 0);
    for (const auto& [name, content] : changedFiles)
      EXPECT_EQ(filesOnDrive()[name], content);
  });
}

#ifdef Q_OS_UNIX
// Whoever prepares a drive can put a link or a pipe in the place of a file or a folder. Through it the program would
// read and replace the user's own files.
class PreparedPenDrive : public PenDriveFiles {
 protected:
  PreparedPenDrive() {
    QDir().mkpath(folderOnPc);
    platform::writeFile(fileOnPc, usersData);
    writeToDrive("DBGroupDesc.csv");
    presettingFolder = drive();
  }

  const QString folderOnPc = desk.suite.suite() + "/Documenti";
  const QString fileOnPc = folderOnPc + "/DBPluDesc.csv";
  const QByteArray usersData = "mine";
  QString presettingFolder;  // on the drive, with the register's files
};

// Whoever prepares a drive can put a link or a pipe in the place of a file. Through a link, the program would read the
// user's own files on the PC, and a pipe would make it wait for ever.
TEST_F(PreparedPenDrive, IsNotReadThroughASymbolicLinkOrAPipe) {
  const QString name = presettingFolder + "/DBPluDesc.csv";
  QFile::link(fileOnPc, name);
  EXPECT_EQ(copyFromPenDrive(desk.session(), presettingFolder), notCopied);
  QFile::remove(name);
  ASSERT_EQ(::mkfifo(QFile::encodeName(name).constData(), 0600), 0);
  EXPECT_EQ(copyFromPenDrive(desk.session(), presettingFolder), notCopied);
  QFile::remove(name);
  EXPECT_EQ(copyFromPenDrive(desk.session(), presettingFolder), 0);
  EXPECT_EQ(platform::readFile(fileOnPc), usersData);
}

// Whoever prepares a drive can put a link in the place of a file or a folder. Through the link, the program would
// replace the user's own files on the PC.
TEST_F(PreparedPenDrive, IsNotWrittenThroughASymbolicLinkThatCameWhileTheDataWereEdited) {
  ASSERT_EQ(copyFromPenDrive(desk.session(), presettingFolder), 0);
  writeToWorkFolder("DBPluDesc.csv");
  QFile::link(fileOnPc, presettingFolder + "/DBPluDesc.csv");
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), notCopied);
  QDir(presettingFolder).removeRecursively();
  QFile::link(folderOnPc, presettingFolder);  // now the whole folder is a link
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), noFolder);
  EXPECT_EQ(platform::readFile(fileOnPc), usersData);
}

// Whoever prepares a drive can put a link in the place of a file or a folder. Through the link, the program would read
// and replace the user's own files on the PC. The register's files are in the folder Presetting_Files. First this
// folder is a link, then the folder above it.
TEST_F(PreparedPenDrive, IsNotFoundWhereAFolderIsASymbolicLink) {
  QDir(presettingFolder).removeRecursively();
  QFile::link(folderOnPc, presettingFolder);
  EXPECT_TRUE(findRegisterPenDrives(desk.session()).empty());

  const QString folderAbove = QFileInfo(presettingFolder).path();
  QDir(folderAbove).removeRecursively();
  QDir().mkpath(folderOnPc + "/Presetting_Files");
  QFile::link(folderOnPc, folderAbove);
  ASSERT_TRUE(platform::folderExists(presettingFolder));
  EXPECT_TRUE(findRegisterPenDrives(desk.session()).empty());
  EXPECT_EQ(platform::readFile(fileOnPc), usersData);
}
#endif

// The file that tells how a database is formatted: headings, and then a line of numbers.
QByteArray structure(std::initializer_list<int> numbers, int headings = 3) {
  QByteArray content = QByteArray("heading\r\n").repeated(headings);
  for (const int number : numbers)
    content += common::encodeField(qint64(number));
  return content + "\r\n";
}

// A structure file has headings, mostly three, and then a line with numbers. One of these counts the database's
// records. The program keeps no number of the hour bands and accounts. It reads their files all the same to notice one
// that was cut off, and must not take their other numbers of headings for that.
TEST_F(PenDriveFiles, TellTheSizesOfTheDatabases) {
  constexpr int anotherNumber = 99, headingsOfHourBands = 2, headingsOfAccounts = 4;
  writeToWorkFolder("DBDepartmentStruct.txt", structure({90, anotherNumber}));
  writeToWorkFolder("DBVatStruct.txt", structure({anotherNumber, 8}));
  writeToWorkFolder("DBHourlyStruct.txt", structure({24}, headingsOfHourBands));
  writeToWorkFolder("DBInternalClientAccountStruct.txt", structure({200}, headingsOfAccounts));
  Limits& limits = desk.session().limits;
  limits.sizes.merchandiseGroupCount = 7;  // of the configuration that was open before
  readPenDriveLimits(desk.session());
  EXPECT_EQ(limits.sizes.departmentCount, 90);
  EXPECT_EQ(limits.sizes.vatRateCount, 8);
  EXPECT_EQ(limits.sizes.merchandiseGroupCount, 0) << "the drive has no file for them";
  EXPECT_FALSE(platform::fileExists(desk.suite.program() + "/Trace.txt")) << "no error was traced";
}

// The structure file of discounts has a number of records for each type, and that of tickets the companies and how many
// tickets each has.
TEST_F(PenDriveFiles, TellTheSizesOfDatabasesWithSeveralTypes) {
  constexpr int inFront = 0, behind = 99;  // other numbers, around those of the types
  writeToWorkFolder("DBDiscountMarkUpStruct.txt", structure({inFront, 10, 20, 30, 40, behind}));
  writeToWorkFolder("DBTicketsStruct.txt", structure({5, 20}));
  Limits& limits = desk.session().limits;
  readPenDriveLimits(desk.session());
  EXPECT_EQ(limits.discountCounts, (std::array{inFront, 9, 19, 29, 39}))
      << "the last one of each type is the register's own";
  EXPECT_EQ(limits.ticketCompanyCount, 5);
  EXPECT_FALSE(platform::fileExists(desk.suite.program() + "/Trace.txt")) << "no error was traced";
}

// The program reads the files in the order in which they are written here, and stops at the first that is broken.
// Here this is the file of the payments, although the program keeps none of its numbers.
TEST_F(PenDriveFiles, TellNoSizesBehindABrokenFile) {
  writeToWorkFolder("DBDepartmentStruct.txt", structure({90}));
  writeToWorkFolder("DBPaymentStruct.txt", "heading\r\n");  // without the line that has the numbers
  constexpr int companies = 5, ticketsOfEach = 20;
  writeToWorkFolder("DBTicketsStruct.txt", structure({companies, ticketsOfEach}));
  desk.session().limits.ticketCompanyCount = 7;  // of the configuration that was open before
  readPenDriveLimits(desk.session());
  EXPECT_EQ(desk.session().limits.sizes.departmentCount, 90);
  EXPECT_EQ(desk.session().limits.ticketCompanyCount, 0);
}

TEST_F(PenDriveFiles, ThatEndTooEarlyAreMentionedInTheTraceFile) {
  writeToWorkFolder("DBGroupStruct.txt", "heading\r\n");  // without the line that has the numbers
  readPenDriveLimits(desk.session());
  const QByteArray pastEndOfFile = " 62";
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(pastEndOfFile + " in LetturaDatiDaUSB (Main)."));
}

// The work folder is empty, so the workspace has none of the files that it needs. The refusal names the first one by a
// code for support, and ends with what the user can do.
TEST(PenDriveEditors, SayInTheUsersLanguageWhatToDoWhenAFileIsMissing) {
  constexpr auto firstFileIsMissing = "(F0)";
  for (const Language language : common::languages) {
    Desk desk("VELMORA 4200", language);
    desk.session().workplace = Workplace::PenDrive;
    const QString refusal = editorInfo(Editor::Workspace).prepare(desk.session()).text;
    EXPECT_TRUE(refusal.contains(firstFileIsMissing)) << refusal.toStdString();
    EXPECT_TRUE(refusal.endsWith(desk.text(saveDataAgain))) << refusal.toStdString();
  }
}

// The drive's data can only be edited in the register's own language. That is parameter 10161 in the preset file, whose
// lines are "identifier;reserve;value;minimum;maximum;". A refusal ends with what the user can do. For support, it has
// a code for the editor that refused.
TEST(PenDriveEditors, SayInTheUsersLanguageWhatToDoWhenThatOfTheRegisterIsAnotherOrUnknown) {
  for (const Language language : common::languages) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    Desk desk("VELMORA 4200", language);
    desk.session().workplace = Workplace::PenDrive;
    const auto refusal = [&](Editor editor) { return editorInfo(editor).prepare(desk.session()).text; };
    // Without these two files, the editor of the keyboard would refuse for another reason.
    for (const char* const file : {"DBKeybDesc.csv", "DBKeybStruct.txt"})
      desk.suite.write(QString(workFolder) + file, "");
    EXPECT_TRUE(refusal(Editor::Keyboard).endsWith(desk.text(languageUnknown))) << "there is no preset file yet";

    const int another =
        common::languageNumberOnRegister(language == Language::English ? Language::French : Language::English);
    const struct {
      QByteArray line;
      Text whatToDo;
    } drives[] = {{"10161;0;" + QByteArray::number(another) + ";0;4;", chooseItsLanguage},
                  {"10161;0;9;0;4;", languageUnknown},   // no language has this number
                  {"10160;0;0;0;4;", languageUnknown}};  // another parameter
    for (const auto& [line, whatToDo] : drives) {
      desk.suite.write(QString(workFolder) + "UDMQNumbersPresetFile.csv", line + "\r\n");
      for (const auto& [editor, code] : {std::pair(Editor::Workspace, "(M-L)"), {Editor::Keyboard, "(T-L)"}}) {
        EXPECT_TRUE(refusal(editor).contains(code)) << "support cannot see which editor refused " << line.toStdString();
        EXPECT_TRUE(refusal(editor).endsWith(desk.text(whatToDo))) << line.toStdString();
      }
    }
  }
}

// Parameter 10161 is the language: 0 for English, 1 for Italian, 2 for French, 3 for German, 4 for Spanish. Italian
// registers have no choice: they name 65535 as the greatest value. On those from abroad nobody can work in Italian, so
// the number 1 is no answer.
TEST(RegisterLanguage, MustBeTheProgramsOwn) {
  using enum LanguageMatch;
  const struct {
    const char* lines;  // identifier;reserve;value;minimum;maximum
    Language language;  // the program's
    LanguageMatch spoken;
  } cases[] = {
      {"10161;a;0;b;65535\r\n", Language::Italian, Same},
      {"10161;a;0;b;65535\r\n", Language::English, Other},
      {"10161;a;0;b;4\r\n", Language::English, Same},
      {"10161;a;2;b;4\r\n", Language::French, Same},
      {"10161;a;3;b;4\r\n", Language::German, Same},
      {"10161;a;4;b;4\r\n", Language::Spanish, Same},
      {"10161;a;4;b;4\r\n", Language::Italian, Other},
      {"10161;a;1;b;4\r\n", Language::Italian, Unknown},  // Italian
      {"10161;a;1;b;4\r\n", Language::English, Unknown},
      {"10162;a;0;b;65535\r\n", Language::Italian, Unknown},              // another parameter
      {"10161;a;0;b\r\n", Language::English, Unknown},                    // broken off
      {"10161;a;0;b;4\r\n10161;a;2;b;4\r\n", Language::French, Unknown},  // two answers
  };
  for (const auto& [lines, language, spoken] : cases) {
    Desk desk("VELMORA 4200", language);
    desk.suite.write("Zizerivizozir/AreaWork/UDMQNumbersPresetFile.csv", QByteArray("10160;a;1;b;9\r\n") + lines);
    EXPECT_EQ(comparePenDriveLanguage(desk.session()), spoken) << lines << common::languageCode(language).toStdString();
  }
}

}  // namespace

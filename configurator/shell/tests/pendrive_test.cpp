#include "configurator/shell/pendrive.h"
#include "configurator/core/limits.h"

#include <QDir>

#include "common/fields.h"
#include "configurator/shell/tests/desk.h"
#include "platform/disk.h"
#include "platform/files.h"

#ifdef Q_OS_UNIX
#include <sys/stat.h>
#endif

namespace {

using namespace configurator;
using common::Language;
using configurator::testing::Desk;

constexpr auto languageUnknown = Text{1671};

constexpr const char* registerFolder = "CHIAVETTA/KRV4100/Presetting_Files/";
constexpr const char* workFolder = "Zizerivizozir/AreaWork/";

class PenDriveFiles : public ::testing::Test {
 protected:
  void onDrive(const QString& name, const QByteArray& content = "of the register") {
    desk.suite.write(registerFolder + name, content);
  }
  void inWork(const QString& name, const QByteArray& content = "changed") {
    desk.suite.write(workFolder + name, content);
  }
  QStringList driveFiles() { return platform::filesIn(desk.session().penDriveFolder); }
  QString drive() { return findPenDrives(desk.session()).at(0).folder; }

  Desk desk{"VELMORA 4200"};
};

TEST_F(PenDriveFiles, AreFoundInTheFolderOfTheModel) {
  EXPECT_TRUE(findPenDrives(desk.session()).empty());
  onDrive("presetting");
  const std::vector<PenDrive> found = findPenDrives(desk.session());
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found[0].name, "CHIAVETTA");
  EXPECT_TRUE(platform::fileExists(found[0].folder + "/presetting"));
  EXPECT_TRUE(findPenDrives(Session("VELMORA 1800", Language::Italian)).empty());
  EXPECT_TRUE(findPenDrives(Session("VTAP", Language::Italian)).empty());
}

TEST_F(PenDriveFiles, ReplaceWhatAnEarlierOneLeft) {
  onDrive("dbpludesc.csv");
  onDrive("notes.txt");
  inWork("DBGroupDesc.csv", "of another register");
  desk.session().filesChanged = true;
  EXPECT_EQ(readPenDrive(desk.session(), drive()), 0);
  EXPECT_EQ(platform::filesIn(desk.session().workFolder), QStringList{"DBPluDesc.csv"});
  EXPECT_FALSE(desk.session().filesChanged);
}

TEST_F(PenDriveFiles, AreGoneWithTheDrive) {
  onDrive("DBPluDesc.csv");
  const QString folder = drive();
  QDir(desk.suite.suite() + "/CHIAVETTA").removeRecursively();
  EXPECT_EQ(readPenDrive(desk.session(), folder), 76);
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains("Errore :  76 in COPIAFILEUSBWORK (Routine)."));
}

TEST_F(PenDriveFiles, GoBackAsAWhole) {
  onDrive("dbpludesc.csv");
  onDrive("DBGroupDesc.csv");
  onDrive("firmware.bin");
  ASSERT_EQ(readPenDrive(desk.session(), drive()), 0);
  QFile::remove(desk.session().workFolder + "/DBGroupDesc.csv");
  inWork("DBPluDesc.csv");
  inWork("FlagsPresetFile.csv");
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 0);
  EXPECT_EQ(driveFiles(), (QStringList{"dbpludesc.csv", "firmware.bin", "FlagsPresetFile.csv"}));
  EXPECT_EQ(platform::readFile(drive() + "/DBPluDesc.csv"), "changed");
}

TEST_F(PenDriveFiles, GoBackToAnEmptyFolder) {
  onDrive("DBPluDesc.csv");
  ASSERT_EQ(readPenDrive(desk.session(), drive()), 0);
  QFile::remove(drive() + "/DBPluDesc.csv");
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 0);
  EXPECT_EQ(driveFiles(), QStringList{"DBPluDesc.csv"});
}

TEST_F(PenDriveFiles, StayWhenTheNewOnesCannotAllBeWritten) {
  onDrive("DBDepartmentDesc.csv");
  onDrive("DBPluDesc.csv");
  ASSERT_EQ(readPenDrive(desk.session(), drive()), 0);
  inWork("DBDepartmentDesc.csv");
  QFile::remove(desk.session().workFolder + "/DBPluDesc.csv");
  QDir(desk.session().workFolder).mkdir("DBPluDesc.csv");  // cannot be read
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 75);
  EXPECT_EQ(driveFiles(), (QStringList{"DBDepartmentDesc.csv", "DBPluDesc.csv"}));
  EXPECT_EQ(platform::readFile(drive() + "/DBDepartmentDesc.csv"), "of the register");
  EXPECT_TRUE(platform::foldersIn(drive()).isEmpty());
}

TEST_F(PenDriveFiles, StayWhenThereIsNothingToWrite) {
  onDrive("DBPluDesc.csv");
  ASSERT_EQ(readPenDrive(desk.session(), drive()), 0);
  emptyWorkFolder(desk.session());
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 53);
  EXPECT_EQ(driveFiles(), QStringList{"DBPluDesc.csv"});
}

TEST_F(PenDriveFiles, LeaveWhatIsNotTheirs) {
  onDrive("DBPluDesc.csv");
  onDrive("DBGroupDesc.csv");
  const QStringList own{"articoli.csv", "DBPluDesc (1).csv", "leggimi.txt"};
  for (const QString& name : own)
    onDrive(name);
  ASSERT_EQ(readPenDrive(desk.session(), drive()), 0);
  QFile::remove(desk.session().workFolder + "/DBGroupDesc.csv");
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 0);
  EXPECT_EQ(driveFiles(), (QStringList{"articoli.csv", "DBPluDesc (1).csv", "DBPluDesc.csv", "leggimi.txt"}));
}

// The drive is pulled at each step of a write-back, and then somebody may write to it: the register all or one of its
// files, or another register, as it is another drive.
class ExchangedPenDrive : public PenDriveFiles {
 protected:
  using Files = std::map<QString, QByteArray>;
  struct Pulled {};

  void lay(const Files& files) {
    for (const auto& [name, content] : files)
      onDrive(name, content);
  }
  Files found() {
    Files files;
    for (const QString& name : driveFiles())
      files[name] = platform::readFile(drive() + '/' + name);
    return files;
  }
  void forEachPull(const std::function<void(const Files& written)>& then) {
    const Files set{{"DBGroupDesc.csv", "later"}, {"DBPluDesc.csv", "later"}, {"DBVatStruct.txt", "later"}};
    for (const Files& written : {Files(), set, Files{{"DBPluDesc.csv", "later"}}}) {
      int pulls = 0;
      for (bool pulled = true; pulled; ++pulls) {
        SCOPED_TRACE(std::to_string(written.size()) + " files written after step " + std::to_string(pulls));
        QDir(desk.suite.suite() + "/CHIAVETTA").removeRecursively();
        lay(old);
        ASSERT_EQ(readPenDrive(desk.session(), drive()), 0);
        QFile::remove(desk.session().workFolder + "/DBGroupDesc.csv");
        inWork("DBPluDesc.csv");
        inWork("FlagsPresetFile.csv");
        platform::setDiskWatcher([left = pulls]() mutable {
          if (left-- <= 0)
            throw Pulled();
        });
        try {
          EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 0);
          pulled = false;
        } catch (const Pulled&) {
        }
        platform::setDiskWatcher({});
        lay(written);
        then(written);
      }
      EXPECT_GT(pulls, 10);
    }
  }

  const platform::ScratchFolder scratch{desk.suite.suite()};  // nobody waits for the disk
  const Files old{{"DBGroupDesc.csv", "old"}, {"DBPluDesc.csv", "old"}, {"DBVatStruct.txt", "old"}};
  const Files changed{{"DBPluDesc.csv", "changed"}, {"DBVatStruct.txt", "old"}, {"FlagsPresetFile.csv", "changed"}};
};

TEST_F(ExchangedPenDrive, IsReadAsItWasWrittenLast) {
  forEachPull([this](const Files& written) {
    const Files before = found();
    EXPECT_EQ(readPenDrive(desk.session(), drive()), 0);
    if (written.empty())
      EXPECT_TRUE(found() == old || found() == changed);
    else
      EXPECT_EQ(found(), before);
    EXPECT_EQ(platform::foldersIn(drive()), QStringList());
  });
}

TEST_F(ExchangedPenDrive, IsWrittenOverOnlyWhenToldTo) {
  forEachPull([this](const Files& written) {
    const Files before = found();
    EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), written.empty() ? 0 : otherData);
    EXPECT_EQ(found(), written.empty() ? changed : before);
    EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToAnyPenDrive), 0);
    for (const auto& [name, content] : changed)
      EXPECT_EQ(found()[name], content);
  });
}

#ifdef Q_OS_UNIX
TEST_F(PenDriveFiles, DoNotLeadToThePc) {
  const QString own = desk.suite.suite() + "/Documenti";
  QDir().mkpath(own);
  platform::writeFile(own + "/DBPluDesc.csv", "mine");
  onDrive("DBGroupDesc.csv");
  const QString folder = drive();
  const QString name = folder + "/DBPluDesc.csv";

  QFile::link(own + "/DBPluDesc.csv", name);
  EXPECT_EQ(readPenDrive(desk.session(), folder), 75);
  QFile::remove(name);
  ASSERT_EQ(::mkfifo(QFile::encodeName(name).constData(), 0600), 0);
  EXPECT_EQ(readPenDrive(desk.session(), folder), 75);
  QFile::remove(name);
  ASSERT_EQ(readPenDrive(desk.session(), folder), 0);

  // Put there while the data were being edited.
  QFile::link(own + "/DBPluDesc.csv", name);
  inWork("DBPluDesc.csv");
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 75);
  QDir(folder).removeRecursively();
  QFile::link(own, folder);
  EXPECT_TRUE(findPenDrives(desk.session()).empty());
  EXPECT_EQ(copyExchangeFiles(desk.session(), Direction::ToPenDrive), 76);
  const QString parent = QFileInfo(folder).path();
  QDir(parent).removeRecursively();
  QDir().mkpath(own + "/Presetting_Files");
  QFile::link(own, parent);
  ASSERT_TRUE(platform::folderExists(folder));
  EXPECT_TRUE(findPenDrives(desk.session()).empty());
  EXPECT_EQ(platform::readFile(own + "/DBPluDesc.csv"), "mine");
}
#endif

// A structure file whose line has the given numbers.
QByteArray structure(std::initializer_list<int> numbers, int line = 4) {
  QByteArray content = QByteArray("heading\r\n").repeated(line - 1);
  for (const int number : numbers)
    content += common::encodeField(qint64(number));
  return content + "\r\n";
}

TEST_F(PenDriveFiles, TellTheSizesOfTheDatabases) {
  inWork("DBDepartmentStruct.txt", structure({90}));
  inWork("DBPluDesc.csv", "1;BREAD\r\n   \r\n2;MILK\r\n");
  inWork("DBVatStruct.txt", structure({1, 8}));
  inWork("DBHourlyStruct.txt", structure({24}, 3));
  inWork("DBDiscountMarkUpStruct.txt", structure({0, 1, 2, 3, 4, 50}));
  inWork("DBInternalClientAccountStruct.txt", structure({200}, 5));
  inWork("DBPaymentStruct.txt", structure({0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 99}));
  inWork("DBTicketsStruct.txt", structure({5, 20}));
  Limits& limits = desk.session().limits;
  limits.sizes.merchandiseGroups = 7;  // of the configuration before
  readDatabaseSizes(desk.session());
  EXPECT_EQ(limits.sizes.departments, 90);
  EXPECT_EQ(limits.sizes.vatLinks, 8);
  EXPECT_EQ(limits.sizes.merchandiseGroups, 0);
  EXPECT_EQ(limits.recordCounts[db::PEX], 2);
  EXPECT_EQ(limits.recordCounts[db::ORA], 24);
  EXPECT_EQ(limits.recordCounts[db::SCM], 10);
  EXPECT_EQ(limits.discountCounts[1] + limits.discountCounts[2] + limits.discountCounts[3] + limits.discountCounts[4],
            6);
  EXPECT_EQ(limits.recordCounts[db::CCI], 200);
  EXPECT_EQ(limits.recordCounts[db::PAY], 55);
  EXPECT_EQ(limits.recordCounts[db::TIK], 100);
  EXPECT_EQ(limits.ticketCompanies, 5);
  EXPECT_FALSE(platform::fileExists(desk.suite.program() + "/Trace.txt"));
}

TEST_F(PenDriveFiles, AreReadUpToABrokenOne) {
  inWork("DBDepartmentStruct.txt", structure({90}));
  inWork("DBGroupStruct.txt", "heading\r\n");
  inWork("DBTicketsStruct.txt", structure({5, 20}));
  desk.session().limits.ticketCompanies = 7;  // of the configuration before
  readDatabaseSizes(desk.session());
  EXPECT_EQ(desk.session().limits.sizes.departments, 90);
  EXPECT_EQ(desk.session().limits.recordCounts[db::TIK], 0);
  EXPECT_EQ(desk.session().limits.ticketCompanies, 0);
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(" 62 in LetturaDatiDaUSB (Main)."));
}

TEST(PenDriveEditors, SayWhatToDoInTheUsersLanguage) {
  for (const Language language : common::languages) {
    Desk desk("VELMORA 4200", language);
    Session& session = desk.session();
    session.workplace = Workplace::PenDrive;
    const auto refusal = [&](Editor editor) { return openingOf(editor).prepare(session).text; };
    for (const char* const file : {"DBKeybDesc.csv", "DBKeybStruct.txt"})
      desk.suite.write(QString(workFolder) + file, "");
    EXPECT_TRUE(refusal(Editor::Workspace).contains("(F0)"));
    EXPECT_TRUE(refusal(Editor::Workspace).endsWith(session.texts[Text{1407}]));
    EXPECT_TRUE(refusal(Editor::Keyboard).endsWith(session.texts[languageUnknown]));
    const int another = common::registerLanguage(language == Language::English ? Language::French : Language::English);
    const std::pair<QByteArray, Text> drives[] = {{"10161;0;" + QByteArray::number(another) + ";0;4;", Text{1406}},
                                                  {"10161;0;9;0;4;", languageUnknown},
                                                  {"10160;0;0;0;4;", languageUnknown}};
    for (const auto& [line, whatToDo] : drives) {
      desk.suite.write(QString(workFolder) + "UDMQNumbersPresetFile.csv", line + "\r\n");
      for (const auto& [editor, code] : {std::pair(Editor::Workspace, "(M-L)"), {Editor::Keyboard, "(T-L)"}}) {
        EXPECT_TRUE(refusal(editor).contains(code));
        EXPECT_TRUE(refusal(editor).endsWith(session.texts[whatToDo])) << line.toStdString();
      }
    }
  }
}

TEST(RegisterLanguage, MustBeTheProgramsOwn) {
  using enum Spoken;
  const struct {
    const char* lines;
    Language language;
    Spoken spoken;
  } cases[] = {
      {"10161;a;0;b;65535\r\n", Language::Italian, Ours},
      {"10161;a;0;b;65535\r\n", Language::English, Another},
      {"10161;a;0;b;4\r\n", Language::English, Ours},
      {"10161;a;2;b;4\r\n", Language::French, Ours},
      {"10161;a;3;b;4\r\n", Language::German, Ours},
      {"10161;a;4;b;4\r\n", Language::Spanish, Ours},
      {"10161;a;4;b;4\r\n", Language::Italian, Another},
      {"10161;a;1;b;4\r\n", Language::Italian, Unknown},  // the program would refuse it in every language
      {"10161;a;1;b;4\r\n", Language::English, Unknown},
      {"10162;a;0;b;65535\r\n", Language::Italian, Unknown},
      {"10161;a;0;b\r\n", Language::English, Unknown},
      {"10161;a;0;b;4\r\n10161;a;2;b;4\r\n", Language::French, Unknown},
  };
  for (const auto& [lines, language, spoken] : cases) {
    Desk desk("VELMORA 4200", language);
    desk.suite.write("Zizerivizozir/AreaWork/UDMQNumbersPresetFile.csv", QByteArray("10160;a;1;b;9\r\n") + lines);
    EXPECT_EQ(spokenLanguage(desk.session()), spoken) << lines << common::languageCode(language).toStdString();
  }
}

}  // namespace

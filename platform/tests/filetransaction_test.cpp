#include "platform/filetransaction.h"

#include <QDir>
#include <QFile>
#include <QTemporaryFile>
#include <map>
#include <ranges>
#include <thread>

#ifdef Q_OS_LINUX
#include <sys/mount.h>
#endif

#include "platform/ansi.h"
#include "platform/disk.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"

namespace {

using namespace platform;
using Files = std::map<QString, QByteArray>;

struct Killed {};  // the program, at once and from outside

class FileSets : public ::testing::Test {
 protected:
  FileSets() { divideWaitsBy(20); }
  ~FileSets() override {
    setTestHook({});
    divideWaitsBy(1);
  }

  void layOldFiles() const {
    QDir(folder).removeRecursively();
    for (const auto& [name, content] : old)
      suite.write("Bar/" + name, content);
  }
  void replaceFiles() const {
    FileTransaction set(folder);
    replaceFiles(set);
  }
  static void replaceFiles(FileTransaction& set) {
    set.addFile("Descr.REP", "new departments");
    set.addTextFile("Ref.txt", {"6", "0"});
    set.addDeletion("Descr.RE1");
    set.addDeletion("Descr.PE1");
    set.commit();
  }
  Files filesNow() const {
    Files files;
    for (const QString& name : fileNamesIn(folder))
      files[name] = readFile(folder + '/' + name);
    return files;
  }

  // From then on the new files are complete and only have to be moved into their places.
  bool areNewFilesReady() const { return folderExists(stagedFolder); }

  // Replaces the files until the new ones are ready. Then the program is killed.
  void dieOnceNewFilesAreReady(FileTransaction& set) const {
    setTestHook([this] { areNewFilesReady() ? throw Killed() : void(); });
    EXPECT_THROW(replaceFiles(set), Killed);
    setTestHook({});
  }

  // Whether the work fails because another program holds a file open. It must not fail for another reason.
  static bool isStoppedByAHeldFile(const std::function<void()>& work) {
    try {
      work();
      return false;
    } catch (const RunTimeError& error) {
      EXPECT_TRUE(error.is(ErrorNumber::FileAlreadyOpen)) << error.number();
      return true;
    }
  }

  // Lets the work change the disk so many times and stops it at the next one. False when it needs no more.
  template <typename Error>
  static bool isStoppedAfter(int changes, const Error& error, const std::function<void()>& work) {
    setTestHook([&] { --changes < 0 ? throw error : void(); });
    bool stopped = false;
    try {
      work();
    } catch (const Error&) {
      stopped = true;
    }
    setTestHook({});
    EXPECT_EQ(stopped, changes < 0) << "a failure went unnoticed";
    return stopped;
  }

  const platform::testing::SuiteFolder suite;
  const QString folder = suite.suite() + "/Bar";
  const QString stagedFolder = folder + "/Replacing.set";
  const Files old{{"DESCR.rep", "old departments"}, {"Descr.RE1", "old stock"}, {"Note.txt", "stays"}};
  const Files replaced{{"DESCR.rep", "new departments"}, {"Ref.txt", "6\r\n0\r\n"}, {"Note.txt", "stays"}};
};

// The program is killed after no change of the disk, after one, after two and so on, until all have been made. The next
// program finishes the work or undoes it. It is killed in the same way, until it has made all of its changes.
TEST_F(FileSets, AreAllOldOrAllNewWhereverTheProgramDies) {
  int olds = 0;
  int news = 0;
  bool died = true;
  for (int changes = 0; died; ++changes) {
    SCOPED_TRACE("killed after so many changes of the disk: " + std::to_string(changes));
    layOldFiles();
    died = isStoppedAfter(changes, Killed(), [this] { replaceFiles(); });
    for (int more = 0; isStoppedAfter(more, Killed(), [this] { recoverInterruptedCommit(folder); });)
      ++more;
    if (filesNow() == old) {
      ++olds;
      EXPECT_TRUE(died) << "nothing was replaced";
      EXPECT_EQ(news, 0) << "killed earlier, the program had replaced them";
    } else {
      ++news;
      EXPECT_EQ(filesNow(), replaced);
    }
    EXPECT_EQ(folderNamesIn(folder), QStringList()) << "what was prepared goes";
  }
  EXPECT_GT(olds, 1);
  EXPECT_GT(news, 1);
}

// Three files are replaced together. The disk fails after no change, after one, after two and so on, until all changes
// have been made. After a failure the recovery undoes or finishes the work, so that the files are all old or all new.
TEST_F(FileSets, ReportADiskThatFailsAtAnyStep) {
  const RunTimeError failure(ErrorNumber::DiskFull);
  bool failed = true;
  for (int changes = 0; failed; ++changes) {
    layOldFiles();
    failed = isStoppedAfter(changes, failure, [this] { replaceFiles(); });
    if (failed)
      recoverInterruptedCommit(folder);
    EXPECT_TRUE(filesNow() == replaced || (failed && filesNow() == old)) << changes;
  }
}

// replaceFiles() renews one file, adds Ref.txt and deletes a third file. Ref.txt cannot be written, so nothing may
// change.
TEST_F(FileSets, GiveUpNothingForAFileThatCannotBeReplaced) {
  layOldFiles();
  createNewFolder(folder + "/Ref.txt");  // in the place of the new file
  EXPECT_THROW(replaceFiles(), RunTimeError);
  recoverInterruptedCommit(folder);
  EXPECT_EQ(filesNow(), old);
}

// A program that dies once the new files are ready leaves them to the next one, which puts them in their places. They
// are dropped if it finds a file that is neither the old one nor the new one, nor what a power cut leaves of the new
// one: then somebody else has written it. Here the program renews DESCR.rep, adds Ref.txt and deletes Descr.RE1.
TEST_F(FileSets, AreDroppedWhereSomebodyHasWrittenSince) {
  constexpr bool byOthers = true;
  const std::optional<QByteArray> gone;
  const struct {
    const char* what;
    const char* name;
    std::optional<QByteArray> content;  // found by the next program
    bool isByOthers;
  } cases[] = {
      {"old", "DESCR.rep", "old departments", !byOthers},
      {"new", "DESCR.rep", "new departments", !byOthers},
      {"new, but cut off", "DESCR.rep", "new dep", !byOthers},
      {"new, but cut off at once", "DESCR.rep", "", !byOthers},
      {"gone before the new one came", "DESCR.rep", gone, !byOthers},
      {"by others", "DESCR.rep", "later", byOthers},
      {"gone, as it should be", "Descr.RE1", gone, !byOthers},
      {"by others, and should be gone", "Descr.RE1", "later", byOthers},
      {"new, but cut off in its first line", "Ref.txt", "6", !byOthers},
      {"by others, where there was none", "Ref.txt", "7", byOthers},
  };
  for (const auto& [what, name, content, isByOthers] : cases) {
    SCOPED_TRACE(name + std::string(": ") + what);
    layOldFiles();
    FileTransaction set(folder, FileTransaction::Access::Shared);
    dieOnceNewFilesAreReady(set);
    deleteFiles(folder, name);
    if (content)
      suite.write("Bar/" + QString(name), *content);
    const Files before = filesNow();
    recoverInterruptedCommit(folder);
    if (isByOthers)
      EXPECT_EQ(filesNow(), before);
    else  // but for the spelling of a name that was gone
      EXPECT_TRUE(std::ranges::equal(std::views::values(filesNow()), std::views::values(replaced)));
    EXPECT_EQ(folderNamesIn(folder), QStringList());
  }
}

// A file in the hands of another program, which on Linux takes a mount to keep others from replacing it.
class HeldFile {
 public:
  explicit HeldFile(const QString& path) : path_(path) {
#ifdef Q_OS_WIN
    isHeld = file_.open(QIODevice::ReadOnly);
#elif defined(Q_OS_LINUX)
    isHeld = file_.open() && file_.write(readFile(path)) >= 0 && file_.flush() &&
             ::mount(qPrintable(file_.fileName()), qPrintable(path), nullptr, MS_BIND, nullptr) == 0;
#endif
  }
  ~HeldFile() {
    release();
  }
  void release() {
#ifdef Q_OS_LINUX
    if (isHeld)
      ::umount2(qPrintable(path_), MNT_DETACH);
#endif
    file_.close();
    isHeld = false;
  }

  bool isHeld = false;

 private:
  const QString path_;
#ifdef Q_OS_WIN
  QFile file_{path_};
#else
  QTemporaryFile file_;
#endif
};

// Some systems let a file be replaced that another program holds open. On the others, saving fails and changes nothing.
TEST_F(FileSets, AreSavedWholeOrNotAtAllWhenAFileIsHeldOpen) {
  layOldFiles();
  HeldFile file(folder + "/DESCR.rep");
  if (!file.isHeld)
    GTEST_SKIP() << "only an administrator can hold a file";
  const bool hasFailed = isStoppedByAHeldFile([this] { replaceFiles(); });
  EXPECT_EQ(filesNow(), hasFailed ? old : replaced);
  EXPECT_EQ(folderNamesIn(folder), QStringList()) << "the new files that were prepared go";

  file.release();
  recoverInterruptedCommit(folder);
  if (hasFailed) {
    EXPECT_EQ(filesNow(), old) << "the recovery must not replace files after a failure that was reported";
  }
  replaceFiles();
  EXPECT_EQ(filesNow(), replaced) << "the files can be saved now that nobody holds one";
}

// Whether each file can be replaced is checked before the new ones are ready. Here another program opens DESCR.rep
// after that check.
TEST_F(FileSets, AreUndoneForAFileThatIsOpenedAfterTheCheck) {
  layOldFiles();
  std::optional<HeldFile> file;
  setTestHook([&] {
    if (!file && areNewFilesReady())
      file.emplace(folder + "/DESCR.rep");
  });
  FileTransaction set(folder);
  set.addFile("Descr.REP", "new departments");
  set.addFile("Ref.txt", "6");
  const bool hasFailed = isStoppedByAHeldFile([&set] { set.commit(); });
  setTestHook({});
  ASSERT_TRUE(file);
  if (!file->isHeld)
    GTEST_SKIP() << "only an administrator can hold a file";
  EXPECT_TRUE(hasFailed);
  file->release();
  recoverInterruptedCommit(folder);
  EXPECT_EQ(filesNow(), old);
  EXPECT_EQ(folderNamesIn(folder), QStringList());
}

// Another program holds DESCR.rep, and Note.txt is to be moved into its place.
TEST_F(FileSets, AFileIsNotMovedIntoOneThatIsHeldOpen) {
  layOldFiles();
  HeldFile file(folder + "/DESCR.rep");
  if (!file.isHeld)
    GTEST_SKIP() << "only an administrator can hold a file";
  EXPECT_THROW(moveFile(folder + "/Note.txt", folder + "/DESCR.rep"), RunTimeError);
  EXPECT_EQ(filesNow(), old);
}

// A virus scanner, for instance, holds a file for a moment. The file is called DESCR.rep, and written as Descr.REP:
// letter case does not count.
TEST_F(FileSets, WaitForAFileThatIsBrieflyHeldOpen) {
  layOldFiles();
  HeldFile file(folder + "/DESCR.rep");
  if (!file.isHeld)
    GTEST_SKIP() << "only an administrator can hold a file";
  divideWaitsBy(1);  // waits take their full time here, unlike in the other tests
  {
    const std::jthread scanner([&file] {
      std::this_thread::sleep_for(std::chrono::milliseconds(200));
      file.release();
    });
    writeFile(folder + "/Descr.REP", "new");
  }
  EXPECT_EQ(filesNow().at("DESCR.rep"), "new");
}

// After an interrupted replacement, the recovery takes the new files from the folder in which they lie ready. Here a
// link in the place of that folder leads to files that nobody meant, so nothing may be taken from there.
TEST_F(FileSets, AreNotFinishedFromAnotherFolder) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no links here";
  layOldFiles();
  suite.write("Private/Descr.REP", "not for the pen drive");
  ASSERT_TRUE(QFile::link(suite.suite() + "/Private", stagedFolder));
  recoverInterruptedCommit(folder);
  EXPECT_EQ(filesNow(), old);
}

// A letter whose capital is longer, or has no place among the 256 characters, stays small.
TEST(Capitals, AreOneByteForOneByte) {
  EXPECT_EQ(toUpperAnsi(QStringLiteral("Süße 5 µ ƒ œ ÿ š à")), QStringLiteral("SÜßE 5 µ ƒ Œ Ÿ Š À"));
  for (int code = 0; code < 256; ++code)
    EXPECT_TRUE(fitsAnsi(toUpperAnsi(fromAnsi(QByteArray(1, char(code)))))) << code;
}

}  // namespace

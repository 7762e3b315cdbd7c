#include "platform/fileset.h"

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

struct Killed {};

class FileSets : public ::testing::Test {
 protected:
  FileSets() { setClockSpeed(20); }
  ~FileSets() override {
    setDiskWatcher({});
    setClockSpeed(1);
  }

  void lay() const {
    QDir(folder).removeRecursively();
    for (const auto& [name, content] : old)
      suite.write("Bar/" + name, content);
  }
  void replace() const {
    FileSet set(folder);
    replace(set);
  }
  static void replace(FileSet& set) {
    set.write("Descr.REP", "new departments");
    set.writeLines("Ref.txt", {"6", "0"});
    set.remove("Descr.RE1");
    set.remove("Descr.PE1");
    set.replace();
  }
  Files found() const {
    Files files;
    for (const QString& name : filesIn(folder))
      files[name] = readFile(folder + '/' + name);
    return files;
  }

  // False when the work was done before so many changes.
  template <typename Error>
  static bool isStopped(int changes, const Error& error, const std::function<void()>& work) {
    setDiskWatcher([&] { --changes < 0 ? throw error : void(); });
    bool stopped = false;
    try {
      work();
    } catch (const Error&) {
      stopped = true;
    }
    setDiskWatcher({});
    EXPECT_EQ(stopped, changes < 0) << "a failure went unnoticed";
    return stopped;
  }

  const platform::testing::SuiteFolder suite;
  const QString folder = suite.suite() + "/Bar";
  const Files old{{"DESCR.rep", "old departments"}, {"Descr.RE1", "old stock"}, {"Note.txt", "stays"}};
  const Files fresh{{"DESCR.rep", "new departments"}, {"Ref.txt", "6\r\n0\r\n"}, {"Note.txt", "stays"}};
};

// Whoever finishes the work may be killed too.
TEST_F(FileSets, AreAllOldOrAllNewWhereverTheProgramDies) {
  int olds = 0;
  int news = 0;
  bool stopped = true;
  for (int changes = 0; stopped; ++changes) {
    lay();
    stopped = isStopped(changes, Killed(), [this] { replace(); });
    for (int more = 0; isStopped(more, Killed(), [this] { finishReplacing(folder); });)
      ++more;
    EXPECT_TRUE(found() == fresh || (found() == old && news == 0 && stopped)) << changes;
    ++(found() == old ? olds : news);
    EXPECT_EQ(foldersIn(folder), QStringList());
  }
  EXPECT_GT(olds, 1);
  EXPECT_GT(news, 1);
}

TEST_F(FileSets, ReportADiskThatFailsAtAnyStep) {
  for (int changes = 0; lay(), isStopped(changes, RunTimeError(ErrorNumber::DiskFull), [this] { replace(); });
       ++changes) {
    finishReplacing(folder);
    EXPECT_TRUE(found() == old || found() == fresh) << changes;
  }
  EXPECT_EQ(found(), fresh);
}

TEST_F(FileSets, GiveUpNothingForAFileThatCannotBeReplaced) {
  lay();
  createFolder(folder + "/Ref.txt");
  EXPECT_THROW(replace(), RunTimeError);
  finishReplacing(folder);
  EXPECT_EQ(found(), old);
}

// What a cut leaves of a file is made good; what somebody else has written is his.
TEST_F(FileSets, AreDroppedWhereSomebodyHasWrittenSince) {
  const struct {
    const char* name;
    std::optional<QByteArray> content;
    bool isOthers;
  } cases[] = {
      {"DESCR.rep", "old departments", false},
      {"DESCR.rep", "new departments", false},
      {"DESCR.rep", "new dep", false},
      {"DESCR.rep", "", false},
      {"DESCR.rep", std::nullopt, false},
      {"DESCR.rep", "later", true},
      {"Descr.RE1", std::nullopt, false},
      {"Descr.RE1", "later", true},
      {"Ref.txt", "6", false},
      {"Ref.txt", "7", true},
  };
  for (const auto& [name, content, isOthers] : cases) {
    SCOPED_TRACE(name + content.value_or("gone").toStdString());
    lay();
    setDiskWatcher([this] { folderExists(folder + "/Replacing.set") ? throw Killed() : void(); });
    FileSet set(folder, FileSet::Writers::OthersToo);
    EXPECT_THROW(replace(set), Killed);
    setDiskWatcher({});
    deleteFiles(folder, name);
    if (content)
      suite.write("Bar/" + QString(name), *content);
    const Files before = found();
    finishReplacing(folder);
    if (isOthers)
      EXPECT_EQ(found(), before);
    else
      EXPECT_TRUE(std::ranges::equal(std::views::values(found()), std::views::values(fresh)));
    EXPECT_EQ(foldersIn(folder), QStringList());
  }
}

// A file in the hands of another program, which on Linux takes a mount to keep others from replacing it.
class Held {
 public:
  explicit Held(const QString& path) : path_(path) {
#ifdef Q_OS_WIN
    isHeld = file_.open(QIODevice::ReadOnly);
#elif defined(Q_OS_LINUX)
    isHeld = file_.open() && file_.write(readFile(path)) >= 0 && file_.flush() &&
             ::mount(qPrintable(file_.fileName()), qPrintable(path), nullptr, MS_BIND, nullptr) == 0;
#endif
  }
  ~Held() {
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

TEST_F(FileSets, AreSavedOrNotAsTheySayWhenAFileIsHeldOpen) {
  lay();
  Held file(folder + "/DESCR.rep");
  if (!file.isHeld)
    GTEST_SKIP() << "only an administrator can hold a file";
  bool saved = true;
  try {
    replace();
  } catch (const RunTimeError& error) {
    EXPECT_TRUE(error.is(ErrorNumber::FileAlreadyOpen)) << error.number();
    saved = false;
  }
  EXPECT_EQ(found(), saved ? fresh : old);
  EXPECT_EQ(foldersIn(folder), QStringList());
  file.release();
  finishReplacing(folder);
  EXPECT_TRUE(saved || found() == old);
  replace();
  EXPECT_EQ(found(), fresh);
}

TEST_F(FileSets, AreUndoneForAFileThatIsOpenedAfterTheCheck) {
  lay();
  std::optional<Held> file;
  setDiskWatcher([&] {
    if (!file && folderExists(folder + "/Replacing.set"))
      file.emplace(folder + "/DESCR.rep");
  });
  FileSet set(folder);
  set.write("Descr.REP", "new departments");
  set.write("Ref.txt", "6");
  bool saved = true;
  try {
    set.replace();
  } catch (const RunTimeError& error) {
    EXPECT_TRUE(error.is(ErrorNumber::FileAlreadyOpen)) << error.number();
    saved = false;
  }
  setDiskWatcher({});
  ASSERT_TRUE(file);
  if (!file->isHeld)
    GTEST_SKIP() << "only an administrator can hold a file";
  EXPECT_FALSE(saved);
  file->release();
  finishReplacing(folder);
  EXPECT_EQ(found(), old);
  EXPECT_EQ(foldersIn(folder), QStringList());
}

TEST_F(FileSets, AFileIsNotMovedIntoOneThatIsHeldOpen) {
  lay();
  Held file(folder + "/DESCR.rep");
  if (!file.isHeld)
    GTEST_SKIP() << "only an administrator can hold a file";
  EXPECT_THROW(moveFile(folder + "/Note.txt", folder + "/DESCR.rep"), RunTimeError);
  EXPECT_EQ(found(), old);
}

// As a virus scanner does.
TEST_F(FileSets, WaitForAFileThatIsBrieflyHeldOpen) {
  lay();
  Held file(folder + "/DESCR.rep");
  if (!file.isHeld)
    GTEST_SKIP() << "only an administrator can hold a file";
  setClockSpeed(1);
  {
    const std::jthread scanner([&file] {
      std::this_thread::sleep_for(std::chrono::milliseconds(200));
      file.release();
    });
    writeFile(folder + "/Descr.REP", "new");
  }
  EXPECT_EQ(found().at("DESCR.rep"), "new");
}

TEST_F(FileSets, AreNotFinishedFromAnotherFolder) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no links here";
  lay();
  suite.write("Private/Descr.REP", "not for the pen drive");
  ASSERT_TRUE(QFile::link(suite.suite() + "/Private", folder + "/Replacing.set"));
  finishReplacing(folder);
  EXPECT_EQ(found(), old);
}

TEST(Capitals, AreOneByteForOneByte) {
  EXPECT_EQ(capitals(QStringLiteral("Süße 5 µ ƒ œ ÿ š à")), QStringLiteral("SÜßE 5 µ ƒ Œ Ÿ Š À"));
  for (int code = 0; code < 256; ++code)
    EXPECT_TRUE(fitsAnsi(capitals(fromAnsi(QByteArray(1, char(code)))))) << code;
}

}  // namespace

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <functional>

#ifdef Q_OS_LINUX
#include <sys/mount.h>
#include <sys/resource.h>

#include <csignal>
#endif

#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/program.h"
#include "platform/recordfile.h"
#include "platform/testing/testing.h"
#include "platform/textfile.h"

namespace platform {
namespace {

// Callers and support know these errors by their numbers.
constexpr int noError = 0;
constexpr int outOfRange = 9;
constexpr int badFileName = 52;
constexpr int fileNotFound = 53;
constexpr int diskFull = 61;
constexpr int pathAccess = 75;
constexpr int pathNotFound = 76;

int errorOf(const std::function<void()>& call) {
  try {
    call();
    return noError;
  } catch (const RunTimeError& error) {
    return error.number();
  }
}

class Files : public ::testing::Test {
 protected:
  QString path(const char* name) const { return folder_.path() + QLatin1Char('\\') + QString::fromUtf8(name); }
  QStringList entries() const { return QDir(folder_.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot); }

 private:
  QTemporaryDir folder_;
};

TEST_F(Files, AreFoundInAnyLetterCaseAndKeepTheirSpelling) {
  createNewFolder(path("Clienti"));
  createNewFolder(path("clienti/Rossi"));
  writeFile(path("CLIENTI/rossi/Descr.REP"), "old");
  writeFile(path("clienti/ROSSI/descr.rep"), "new");

  EXPECT_EQ(entries(), QStringList{"Clienti"});
  EXPECT_EQ(fileNamesIn(path("clienti/rossi")), QStringList{"Descr.REP"});
  EXPECT_EQ(readFile(path("Clienti/Rossi/DESCR.REP")), "new");
  EXPECT_TRUE(fileExists(path("clienti/rossi/descr.Rep")));
  EXPECT_TRUE(folderExists(path("CLIENTI/ROSSI")));
}

// A backslash separates folders as "/" does, also if it is doubled. Letter case does not count.
TEST_F(Files, AreFoundByAPathAsItIsWrittenOnWindows) {
  createNewFolder(path("Clienti"));
  createNewFolder(path("clienti\\Rossi"));
  writeFile(path("Clienti/Rossi/Descr.REP"), "old");
  writeFile(path("clienti\\\\ROSSI\\..\\Rossi\\descr.rep"), "new");
  EXPECT_EQ(readFile(path("Clienti/Rossi/Descr.REP")), "new");
  EXPECT_EQ(readFile(path("Clienti\\Rossi\\DESCR.REP")), "new");
  EXPECT_EQ(fileNamesIn(path("clienti\\rossi")), QStringList{"Descr.REP"});
  EXPECT_TRUE(fileExists(path("clienti\\rossi\\descr.Rep")));
  EXPECT_TRUE(folderExists(path("CLIENTI\\ROSSI")));
}

// fileExists() is for files only. It must not find a folder of that name.
TEST_F(Files, AreNoFolders) {
  createNewFolder(path("Rossi"));
  for (const char* name : {"Rossi", "rossi"}) {
    EXPECT_FALSE(fileExists(path(name))) << name;
    EXPECT_TRUE(folderExists(path(name))) << name;
  }
}

TEST_F(Files, ReplaceTheOldContentInOneStep) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "a file that somebody reads stays in its place";
  writeFile(path("a.dat"), "complete");
  QFile reader(pathOnDisk(path("a.dat")));
  ASSERT_TRUE(reader.open(QIODevice::ReadOnly | QIODevice::Unbuffered));
  writeFile(path("a.dat"), "next");
  EXPECT_EQ(reader.readAll(), "complete") << "whoever was reading goes on with the old content";
  EXPECT_EQ(readFile(path("a.dat")), "next");
  EXPECT_EQ(entries(), QStringList{"a.dat"});
}

// A copy that was only a link would change with the original.
TEST_F(Files, ThatAreCopiesStayAsTheyAreWhenTheOriginalChanges) {
  writeFile(path("original.dat"), "before");
  copyFile(path("original.dat"), path("copy.dat"));
  writeFile(path("original.dat"), "after");
  EXPECT_EQ(readFile(path("copy.dat")), "before");
  EXPECT_EQ(entries(), (QStringList{"copy.dat", "original.dat"})) << "no temporary file is left behind";
}

TEST_F(Files, FailWithTheNumbersThatCallersTest) {
  divideWaitsBy(1000);  // so that no call waits long for a file that cannot be written
  const auto usual = qScopeGuard([] { divideWaitsBy(1); });
  createNewFolder(path("Full"));
  writeFile(path("Full\\file"), "");
  const struct {
    const char* what;
    int number;
    std::function<void()> call;
  } cases[] = {
      {"no name", badFileName, [] { readFile({}); }},
      {"missing file", fileNotFound, [this] { readFile(path("none")); }},
      {"missing file to delete", fileNotFound, [this] { deleteFile(path("none")); }},
      {"missing folder", pathNotFound, [this] { writeFile(path("none\\file"), ""); }},
      {"missing folder of a log", pathNotFound, [this] { appendLine(path("none\\file"), {}); }},
      {"missing folder to list", pathNotFound, [this] { fileNamesIn(path("none")); }},
      {"folder inside a missing one", pathNotFound, [this] { createNewFolder(path("none\\new")); }},
      {"folder that is there", pathAccess, [this] { createNewFolder(path("FULL")); }},
      {"folder that is not empty", pathAccess, [this] { removeEmptyFolder(path("Full")); }},
      {"folder in place of a file", pathAccess, [this] { writeFile(path("Full"), ""); }},
#ifdef Q_OS_LINUX
      {"file without an end", pathAccess, [] { readFile(QStringLiteral("/dev/zero")); }},
      {"full disk", diskFull, [] { appendLine(QStringLiteral("/dev/full"), QStringLiteral("x")); }},
#endif
  };
  for (const auto& [what, number, call] : cases)
    EXPECT_EQ(errorOf(call), number) << what;
  EXPECT_EQ(entries(), QStringList{"Full"}) << "a call that fails creates nothing";
}

#ifdef Q_OS_LINUX
// The disk has room for 64 kB, and each file is larger.
TEST_F(Files, ReportADiskAsFullThatTakesOnlyAPartOfThem) {
  createNewFolder(path("small"));
  const QByteArray place = pathOnDisk(path("small")).toLocal8Bit();
  if (::mount("tmpfs", place.constData(), "tmpfs", 0, "size=64k") != 0)
    GTEST_SKIP() << "only an administrator can make a small disk";
  const auto unmount = qScopeGuard([&place] { ::umount(place.constData()); });
  for (const qsizetype size : {70'000, 200'000}) {
    EXPECT_EQ(errorOf([&] { writeFile(path("small/Descr.REP"), QByteArray(size, 'n')); }), diskFull) << size;
    EXPECT_EQ(errorOf([&] { appendFile(path("small/Storico.txt"), QByteArray(size, 'n')); }), diskFull) << size;
    QFile::remove(path("small/Storico.txt"));
  }
}

// The limit on a file's size stands for a disk that is nearly full.
TEST_F(Files, StayAsTheyWereWhenTheNewContentFindsNoRoom) {
  writeFile(path("Descr.REP"), "old");
  rlimit before{};
  getrlimit(RLIMIT_FSIZE, &before);
  const rlimit nearlyFull{.rlim_cur = 100, .rlim_max = before.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &nearlyFull);
  for (const qsizetype size : {200, 200'000})  // within the buffer of a file, and beyond it
    EXPECT_NE(errorOf([&] { writeFile(path("Descr.REP"), QByteArray(size, 'n')); }), noError) << size;
  setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_EQ(readFile(path("Descr.REP")), "old");
  EXPECT_EQ(entries(), QStringList{"Descr.REP"});
}
#endif

// A link in the place of a file leads to one that nobody meant.
TEST_F(Files, AreNotOverwrittenThroughALink) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "a link is a file of its own";
  writeFile(path("own"), "mine");
  QFile::link(pathOnDisk(path("own")), pathOnDisk(path("Descr.REP")));
  EXPECT_EQ(errorOf([&] { overwriteFileInPlace(path("Descr.REP"), "new"); }), pathAccess);
  EXPECT_EQ(readFile(path("own")), "mine");
  overwriteFileInPlace(path("own"), "new");
  EXPECT_EQ(readFile(path("own")), "new") << "by its own name it can be";
}

// "*.*" means every file, as it does on Windows.
TEST_F(Files, AreDeletedByWildcardWithoutSubfolders) {
  createNewFolder(path("Area"));
  createNewFolder(path("Area\\Sub.csv"));
  for (const char* name : {"Area\\b.CSV", "Area\\a.csv", "Area\\plain", "Area\\.hidden"})
    writeFile(path(name), "");

  EXPECT_EQ(fileNamesIn(path("Area"), "*.csv"), (QStringList{"a.csv", "b.CSV"}));
  EXPECT_EQ(deleteFiles(path("Area"), "*.csv"), 2);
  EXPECT_EQ(deleteFiles(path("Area"), "*.*"), 2);
  EXPECT_EQ(deleteFiles(path("Area"), "*.*"), 0);
  EXPECT_EQ(folderNamesIn(path("Area")), QStringList{"Sub.csv"});
}

// Texts are stored as Windows-1252, and each line ends with CR LF.
TEST_F(Files, HoldLinesOfWindowsText) {
  const QString euro = QString::fromUtf8("caffè 2 €");
  appendLine(path("log.txt"), euro);
  appendLine(path("log.txt"), {});
  EXPECT_EQ(readFile(path("log.txt")), "caff\xE8 2 \x80\r\n\r\n");
  EXPECT_EQ(readLines(path("log.txt")), (QStringList{euro, ""}));
  writeLines(path("log.txt"), {"one", ""});
  EXPECT_EQ(readFile(path("log.txt")), "one\r\n\r\n");
}

TEST_F(Files, MayEndTheirLinesInEitherWayOrNotAtAll) {
  writeFile(path("mixed.txt"), "one\ntwo\r\n\r\nlast");
  EXPECT_EQ(readLines(path("mixed.txt")), (QStringList{"one", "two", "", "last"}));
}

// A text becomes Windows-1252, with one byte for each character. A character that this code lacks becomes a question
// mark.
TEST(Ansi, KeepsEveryByteAndMarksWhatDoesNotFit) {
  QByteArray all;
  for (int code = 0; code < 256; ++code)
    all += static_cast<char>(code);
  EXPECT_EQ(toAnsi(fromAnsi(all)), all);
  EXPECT_TRUE(fitsAnsi(fromAnsi(all)));
  EXPECT_EQ(fromAnsi("\x80\x9F"), QString::fromUtf8("€Ÿ"));
  EXPECT_EQ(toAnsi(QString::fromUtf8("aλ\u0080b")), "a??b");
  EXPECT_FALSE(fitsAnsi(QString::fromUtf8("λ")));
}

// A record is made of bytes. A text is cut off where its room ends, and numbers begin with their lowest byte.
TEST(Record, PacksTextsAndNumbersWithoutGaps) {
  constexpr int name = 0, letters = 5;
  constexpr int count = name + letters;
  constexpr int price = count + 2;  // behind a word of two bytes
  Record record(price + 8 + 1);     // a real number has eight; the last byte is spare
  record.setText(name, letters, u"Pane e vino");
  record.setWord(count, -2);
  record.setReal(price, 1.5);
  EXPECT_EQ(record.bytes(), QByteArray("Pane \xFE\xFF\0\0\0\0\0\0\xF8\x3F\0", 16));
  EXPECT_EQ(record.word(count), -2);
  EXPECT_EQ(record.real(price), 1.5);
}

// The record has room for a name of five letters, then for a code of two. The second byte of the code is zero.
TEST(Record, FillsShortTextsWithBlanksAndReadsZeroBytesAsBlanks) {
  constexpr int name = 0, lettersOfName = 5;
  constexpr int code = name + lettersOfName, lettersOfCode = 2;
  Record record(QByteArray("Pane A\0", lettersOfName + lettersOfCode));
  record.setText(name, lettersOfName, u"Tè");
  EXPECT_EQ(record.paddedText(name, lettersOfName), QString::fromUtf8("Tè   "));
  EXPECT_EQ(record.paddedText(code, lettersOfCode), "A ");
  EXPECT_EQ(record.text(code, lettersOfCode), "A");
}

// The record has 16 bytes. Each field begins within it, but ends with the 17th byte.
TEST(Record, RefusesWhatReachesBeyondItsEnd) {
  constexpr int lettersOfText = 5, bytesOfReal = 8;
  Record record(16);
  EXPECT_EQ(errorOf([&] { record.paddedText(17 - lettersOfText, lettersOfText); }), outOfRange);
  EXPECT_EQ(errorOf([&] { record.setReal(17 - bytesOfReal, 0); }), outOfRange);
}

// Record 4 of two bytes stands behind three such records, whatever the length of the others in the file. The letter
// case of the file's name does not count.
TEST_F(Files, HoldRecordsOfSeveralLengths) {
  RecordFile file = RecordFile::loadOrEmpty(path("Descr.REP"));
  file.setRecord(1, Record(QByteArray("HEAD")));
  file.setRecord(4, Record(QByteArray("zz")));
  file.save();

  const RecordFile read = RecordFile::load(path("DESCR.rep"));
  EXPECT_EQ(read.content(), QByteArray("HEAD\0\0zz", 8));
  constexpr int length = 3;
  EXPECT_EQ(read.record(3, length).bytes(), QByteArray("zz\0", length)) << "zero bytes follow the end of the file";
  EXPECT_EQ(read.record(9, length).bytes(), QByteArray(length, '\0'));
}

TEST_F(Files, CountTheirRecordsFromOne) {
  RecordFile file = RecordFile::loadOrEmpty(path("Descr.REP"));
  file.setRecord(1, Record(QByteArray("HEAD")));
  constexpr int length = 4;
  EXPECT_EQ(file.record(1, length).bytes(), "HEAD");
  EXPECT_EQ(errorOf([&] { file.record(0, length); }), outOfRange);
}

TEST_F(Files, OfRecordsAreMadeOnlyBySavingThem) {
  EXPECT_EQ(errorOf([this] { RecordFile::load(path("Descr.REP")); }), fileNotFound);
  RecordFile file = RecordFile::loadOrEmpty(path("Descr.REP"));
  file.setRecord(1, Record(QByteArray("HEAD")));
  EXPECT_EQ(entries(), QStringList{});
  file.save();
  EXPECT_EQ(entries(), QStringList{"Descr.REP"});
}

TEST_F(Files, AddUpToTheSumOfTheirBytes) {
  constexpr int full = 2050;  // bytes of 255: two blocks that are added up at once, and a rest
  writeFile(path("Descr.TAS"), QByteArray(full, '\xFF') + '\x01');
  EXPECT_EQ(RecordFile::load(path("Descr.TAS")).byteSum(), full * 255 + 1);
}

// A profile value is the value of a key in an INI file. Letter case does not count in the names of the file, its
// sections and its keys.
TEST_F(Files, ProfileValuesAreReadAsWindowsReadsThem) {
  writeFile(path("TolvIta.ini"),
            "PORT=outside\r\n"
            "; [Port Setting]\r\n"
            "[Other]\r\n"
            "PORT=other\r\n"
            "  [PORT SETTING]  \r\n"
            ";BAUD=300\r\n"
            "Port = COM3 \r\n"
            "BAUD=\r\n"
            "name=\" two words \"\r\n"
            "equation = a=b\n"
            "[After]\r\n"
            "late=1\r\n"
            "[Port Setting]\r\n"
            "late=2");
  const struct {
    const char* section;
    const char* key;
    const char* value;
    const char* rule;
  } cases[] = {
      {"PORT SETTING", "PORT", "COM3", "the blanks around a value are dropped"},
      {"port setting", "baud", "", "what stands behind a semicolon does not count"},
      {"PORT SETTING", "NAME", " two words ", "quotation marks keep blanks"},
      {"PORT SETTING", "late", "", "only the first section of a name counts"},
      {"PORT SETTING", "Equation", "a=b", "the first equals sign ends the key"},
      {"After", "Late", "1", "a section ends where the next one begins"},
      {"None", "PORT", "", "a missing section has no values"},
  };
  for (const auto& [section, key, value, rule] : cases)
    EXPECT_EQ(readIniValue(path("tolvita.INI"), section, key), value) << section << ' ' << key << ": " << rule;
  constexpr int atMost = 2;  // characters of "COM3"
  EXPECT_EQ(readIniValue(path("TolvIta.ini"), "PORT SETTING", "Port", atMost), "CO");
  EXPECT_EQ(readIniValue(path("none.ini"), "PORT SETTING", "Port"), "") << "the file is missing";
}

// writeIniValueBefore() puts a new section in front of the one that it names. With its last key a section goes, too.
TEST_F(Files, AProfileSectionComesAndGoesWithoutATrace) {
  const QString file = path("a.ini");
  const QByteArray before = "[First]\r\nA=1\r\n\r\n[Last]\r\nB=2\r\n";
  writeFile(file, before);
  const QString nextSection = "last";
  ASSERT_TRUE(writeIniValueBefore(file, "New", "C", "3", nextSection));
  ASSERT_TRUE(writeIniValueBefore(file, "New", "D", "4", nextSection));
  ASSERT_TRUE(removeIniKey(file, "New", "C"));
  EXPECT_EQ(readFile(file), "[First]\r\nA=1\r\n\r\n[New]\r\nD=4\r\n[Last]\r\nB=2\r\n");
  ASSERT_TRUE(removeIniKey(file, "New", "D"));
  ASSERT_TRUE(removeIniKey(file, "Last", "Missing"));
  EXPECT_EQ(readFile(file), before);
}

TEST_F(Files, ProfileValuesMakeTheFileThatIsMissingButNoFolder) {
  ASSERT_TRUE(writeIniValue(path("TolvIta.ini"), "PORT SETTING", "PORT", "COM1"));
  EXPECT_EQ(readFile(path("TolvIta.ini")), "[PORT SETTING]\r\nPORT=COM1\r\n");
  EXPECT_FALSE(writeIniValue(path("none\\TolvIta.ini"), "New", "z", "1"));
  EXPECT_EQ(entries(), QStringList{"TolvIta.ini"});
}

// Everything but the written values stays byte for byte. A new key follows the last one of its section, a new section
// stands at the end. Letter case does not count in the names of the file, its sections and its keys.
TEST_F(Files, ProfileValuesAreWrittenBesideAllElse) {
  const QString ini = path("TolvIta.ini");
  writeFile(ini, "; \x81 kept\n[Port Setting]\r\n Port = COM1 \r\nBAUD=9600\r\n\r\n[Last]\r\nx = 1");
  ASSERT_TRUE(writeIniValue(path("TOLVITA.ini"), "PORT SETTING", "PORT", "COM10"));
  ASSERT_TRUE(writeIniValue(ini, "PORT SETTING", "PID", "0025"));
  ASSERT_TRUE(writeIniValue(ini, "last", "y", QString::fromUtf8("è")));
  ASSERT_TRUE(writeIniValue(ini, "New", "z", ""));
  EXPECT_EQ(readFile(ini),
            "; \x81 kept\n[Port Setting]\r\nPort=COM10\r\nBAUD=9600\r\nPID=0025\r\n\r\n"
            "[Last]\r\nx = 1\r\ny=\xE8\r\n[New]\r\nz=\r\n");
  EXPECT_EQ(entries(), QStringList{"TolvIta.ini"});
}

// The second value has a line break and then a new section in it, and is refused for that.
TEST_F(Files, AProfileValueCannotBringASectionAlong) {
  const QByteArray before = "[New]\r\nz=\r\n";
  writeFile(path("TolvIta.ini"), before);
  EXPECT_FALSE(writeIniValue(path("TolvIta.ini"), {{"New", "y", "1"}, {"New", "z", "1\r\n[Injected]"}}));
  EXPECT_EQ(readFile(path("TolvIta.ini")), before) << "all of the values are written, or none";
}

}  // namespace
}  // namespace platform

#include <QRegularExpression>
#include <QSignalSpy>

#include "configurator/core/checksum.h"
#include "configurator/core/colours.h"
#include "configurator/core/columnmappingname.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/core/session.h"
#include "configurator/core/settings.h"
#include "platform/files.h"
#include "platform/testing/adversity.h"
#include "platform/testing/testing.h"

namespace {

using namespace configurator;
using common::Language;
using platform::ErrorNumber;
using platform::RunTimeError;
using platform::testing::expectBox;
using platform::testing::expectInput;

class FilesTest : public testing::Test {
 protected:
  bool consistsOf(const QString& file, const QString& pattern) const {
    const QString content = QString::fromLatin1(suite.read(file));
    return QRegularExpression("^" + pattern + "$").match(content).hasMatch();
  }
  // Makes this the only text that the program has.
  void giveText(Text entry, const QByteArray& content) {
    const QByteArray number = QByteArray::number(entry.number).rightJustified(5, '0');
    suite.write("Zizerivizozir/Lingua/Elenco_ENG.txt", QByteArray("\r\n").repeated(entry.number) + number + content);
    suite.write("Zizerivizozir/Lingua/ENG/ElencoFunzKoravel.ini", "");
    session.texts.read(session.language);
  }

  platform::testing::SuiteFolder suite{"Zizerivizozir"};
  const QString history = suite.program() + "/Storico.txt";
  Session session{"VELMORA 240", Language::English};
};

// The date and time in front of a line, as regular expressions.
const QString momentInHistory = R"(\d\d-\d\d-\d{4} \d\d:\d\d)";
const QString momentInTrace = momentInHistory + R"(:\d\d)";

// addToMessageList() writes into the list of the main window, trace() into Trace.txt. The window gets each line by the
// signal lineAdded().
TEST_F(FilesTest, LogLinesGoToTheListOrToTheTraceFile) {
  const QSignalSpy listed(&session.log, &Log::lineAdded);
  session.log.addToMessageList(" *one");
  ASSERT_EQ(listed.size(), 1);
  EXPECT_TRUE(listed[0][0].toString().endsWith(" *one"));
  EXPECT_FALSE(platform::fileExists(suite.program() + "/Trace.txt"));

  session.log.trace("two");
  ASSERT_EQ(listed.size(), 2);
  EXPECT_EQ(listed[1][0].toString(), "") << "a traced text is not listed: the list only scrolls to its end";
  const QString newFileBegins = " \r\n";
  EXPECT_TRUE(consistsOf("Zizerivizozir/Trace.txt", newFileBegins + momentInTrace + " : two\r\n"));
}

TEST_F(FilesTest, AnEmptyTextIsNoLogLine) {
  const QSignalSpy listed(&session.log, &Log::lineAdded);
  constexpr bool toTheList = true, toTheFile = true;
  session.log.add(toTheList, toTheFile, "");
  EXPECT_EQ(listed.size(), 0);
  EXPECT_FALSE(platform::fileExists(suite.program() + "/Trace.txt"));
}

// A history of up to 100,000 bytes gets a further line. A longer one is replaced by a new file, which begins with a
// line that says so. The history is the file Storico.txt.
TEST_F(FilesTest, HistoryStartsAfreshOnceItIsTooLong) {
  suite.write("Zizerivizozir/Storico.txt", QByteArray(100000, 'x'));
  session.log.addToHistoryFile("three", history);
  EXPECT_TRUE(consistsOf("Zizerivizozir/Storico.txt", "x+" + momentInHistory + " : three\r\n"));
  session.log.addToHistoryFile("four", history);
  EXPECT_TRUE(consistsOf("Zizerivizozir/Storico.txt",
                         momentInHistory + " : Creazione nuovo storico.\r\n" + momentInHistory + " : four\r\n"));
}

// The disk is full when the last line "one" is removed, so there is no room for a new file, and the old one is
// shortened. To remove a line that is not there, "four", is no error.
TEST_F(FilesTest, ALineOfAHistoryCanBeTakenBack) {
  for (const char* const text : {"one", "two", "one", "three"})
    session.log.addToHistoryFile(text, history);
  {
    const platform::testing::FullDisk fullDisk;
    session.log.removeFromHistoryFile("one", history);
  }
  session.log.removeFromHistoryFile("four", history);
  QString expected = " \r\n";
  for (const char* const text : {"one", "two", "three"})
    expected += momentInHistory + " : " + text + "\r\n";
  EXPECT_TRUE(consistsOf("Zizerivizozir/Storico.txt", expected));
  EXPECT_FALSE(platform::fileExists(suite.program() + "/Trace.txt")) << "an error was traced";
}

// The folder NESSUNO does not exist. No box tells the user so. The trace file, which is new, gets one line with the
// error's number and the routine.
TEST_F(FilesTest, HistoryThatCannotBeWrittenIsOnlyTraced) {
  session.log.addToHistoryFile("text", suite.program() + "/Clienti/NESSUNO/Storico.txt");
  const QString newFileBegins = " \r\n", pathNotFound = " 76", routine = R"(STORICO \(Routine_G\))";
  EXPECT_TRUE(consistsOf("Zizerivizozir/Trace.txt",
                         newFileBegins + momentInTrace + " : " + pathNotFound + " in routine " + routine + ".\r\n"));
}

// Two lines cannot be traced, and a single box says so.
TEST_F(FilesTest, TraceFileThatCannotBeWrittenIsReportedOnce) {
  platform::createNewFolder(suite.program() + "/Trace.txt");  // a folder in the place of the file
  expectBox("nel modulo TRACCIA.");
  session.log.trace("one");
  session.log.trace("two");
}

// attempt() runs a routine. If the routine fails, attempt() reports the error and gives the fallback. The box has one
// of two forms, the line in the trace file is always the same.
TEST_F(FilesTest, UnexpectedErrorsAreTracedAndShownInABox) {
  giveText(words::errorPrefix, "Error:\r\n");
  const QString description = platform::runTimeErrorDescription(53);
  const auto fail = []() -> int { throw RunTimeError(ErrorNumber::FileNotFound); };  // error 53
  constexpr int fallback = -1;
  const ErrorContext usual{.routine = "PROVA", .module = "R_Prova"};
  const ErrorContext routineFirst{.routine = "PROVA", .module = "R_Prova", .box = ErrorContext::Box::RoutineFirst};

  expectBox("Error: 53   (" + description + ")\nnel modulo PROVA.");
  EXPECT_EQ(attempt(session, usual, fallback, fail), fallback);
  expectBox("PROVA :  53 -- " + description);
  attempt(session, routineFirst, fail);
  EXPECT_EQ(suite.read("Zizerivizozir/Trace.txt").count(" : Error: 53 in routine PROVA (R_Prova).\r\n"), 2);
}

TEST_F(FilesTest, AttemptWithoutAnErrorGivesTheResultOfTheRoutine) {
  const ErrorContext context{.routine = "PROVA", .module = "R_Prova"};
  constexpr int fallback = -1, result = 1;
  const auto succeed = [] { return result; };
  EXPECT_EQ(attempt(session, context, fallback, succeed), result);
}

// Line by line, Elenco_SPA.txt has the texts 0, 1 and so on, each behind five characters for its number. The names of
// key functions have a file of their own, ElencoFunzKoravel.ini, where a text stands behind the first "==" of its line.
TEST_F(FilesTest, TextsAreReadFromBothFilesOfTheLanguage) {
  suite.write("Zizerivizozir/Lingua/Elenco_SPA.txt", "00000\r\n00001 Uno \r\n0002\r\n");
  suite.write("Zizerivizozir/Lingua/SPA/ElencoFunzKoravel.ini", "0==\r\nnone\r\n2 ==  a == b \r\n");
  Texts& texts = session.texts;
  texts.read(Language::Spanish);
  EXPECT_EQ(texts[Text{1}], " Uno ");
  EXPECT_EQ(texts.trimmed(Text{1}), "Uno");
  EXPECT_EQ(texts[Text{2}], "");
  EXPECT_EQ(texts[Text{Texts::FirstKeyFunction + 2}], "a == b");
}

// The program has room for Texts::Count texts. The first five characters of a line are the text's number.
TEST_F(FilesTest, TextsWithoutAFileOrWithTooManyLinesAreAnError) {
  Texts& texts = session.texts;
  EXPECT_THROW(texts.read(Language::Spanish), RunTimeError);
  suite.write("Zizerivizozir/Lingua/Elenco_SPA.txt", QByteArray("     x\r\n").repeated(Texts::Count + 1));
  EXPECT_THROW(texts.read(Language::Spanish), RunTimeError);
  EXPECT_EQ(texts[Text{Texts::Count - 1}], "x") << "all for which there is room have been read";
}

TEST_F(FilesTest, ChecksumIsTheLastFourHexDigitsOfTheSum) {
  EXPECT_EQ(checksumText(0x1234), "1234");
  EXPECT_EQ(checksumText(0x1000A), "000A");
  EXPECT_EQ(checksumText(-0x80), "FF80");
}

// A file contains its own checksum, in a field that is blank at first. checksumOf() adds up the bytes of the file
// without those of this field. Its second argument is what the field has, if it is no longer blank.
TEST_F(FilesTest, ChecksumLeavesItsOwnFieldOut) {
  platform::RecordFile file = platform::RecordFile::createInMemory(suite.program() + "/Descr.REP");
  file.setAt(0, platform::Record(QByteArray("\xFF\x80 data    ")));
  constexpr int data = 3, field = 7;  // the field is the four blanks at the end
  const QString checksum = checksumOf(file);
  file.setAt(field, platform::Record(checksum.toLatin1()));
  EXPECT_EQ(checksumOf(file, checksum), checksum);
  file.setAt(data, platform::Record(QByteArray("e")));
  EXPECT_NE(checksumOf(file, checksum), checksum) << "the data have changed";
}

TEST_F(FilesTest, DataFileThatIsMissingIsNotMadeByReadingIt) {
  const QString path = suite.program() + "/Descr.REP";
  EXPECT_THROW(platform::RecordFile::load(path), RunTimeError);
  EXPECT_FALSE(platform::fileExists(path));
}

// ConfigBCR.ini keeps where the bar-code reader is connected.
TEST_F(FilesTest, PlaceOfTheReaderIsKeptWithoutBlanks) {
  const QString file = suite.program() + "/ConfigBCR.ini";
  session.barCodeReaderConnection = " 2 ";
  EXPECT_TRUE(writeReaderConnection(session, file));
  readReaderConnection(session, file);
  EXPECT_EQ(session.barCodeReaderConnection, "2");
}

// COM20 stands for the network. The number of COM99999 is too large to be read.
TEST_F(FilesTest, PortThatCannotBeReadIsTracedAndTheFormerOneStays) {
  const QString file = suite.suite() + "/TolvIta.ini";
  suite.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=COM20\r\nLanAdd=10.0.0.2\r\nLanPort=9101\r\n");
  readPort(session, file);
  EXPECT_EQ(session.port.connectionSettings, "10.0.0.2,9101");
  suite.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=COM99999\r\n");
  readPort(session, file);
  EXPECT_TRUE(session.port.isLan());
  EXPECT_EQ(session.port.connectionSettings, "10.0.0.2,9101");
  const QByteArray overflow = " 6";
  EXPECT_TRUE(suite.read("Zizerivizozir/Trace.txt").contains(overflow + " in routine LEGGIINIFILE (Routine_G)."));
}

// A valid name has only letters without accents, digits and "_". The user's answers are prepared
// before askNewColumnMappingName() asks for them. A box tells of each refused answer.
TEST(ColumnMappingName, IsAskedForUntilItCanNameAFileOrIsLeftEmpty) {
  for (const char* const valid : {"Cliente_1", "_"}) {
    for (const char* const refused : {" Cliente", "Cliente.ini", "Caff\u00E8"}) {
      expectInput("maschera", refused);
      expectBox("Introdurre un nome valido");
    }
    expectInput("maschera", valid);
    EXPECT_EQ(askNewColumnMappingName(), valid);
  }
  for (const char* empty : {"", "  "}) {
    expectInput("maschera", empty);
    EXPECT_EQ(askNewColumnMappingName(), "") << "after the answer \"" << empty << '"';
  }
}

// A colour has six digits, two each for red, green and blue. A text with fewer digits is first filled up with zeros at
// the given end, a text with more digits is cut off there.
TEST(Colours, SwapTheirRedAndBlue) {
  EXPECT_EQ(swapRedAndBlue("123456", ZeroFill::Leading), "563412");
  EXPECT_EQ(swapRedAndBlue("FF", ZeroFill::Leading), "FF0000");
  EXPECT_EQ(swapRedAndBlue("FF", ZeroFill::Trailing), "0000FF");
  EXPECT_EQ(swapRedAndBlue("99123456", ZeroFill::Leading), "563412");
  EXPECT_EQ(swapRedAndBlue("12345699", ZeroFill::Trailing), "563412");
}

// The shade has a fifth of each component, rounded.
TEST(Colours, HaveADarkShade) {
  EXPECT_EQ(darkShade("FFFFFF"), "333333");
  EXPECT_EQ(darkShade("FF"), "000033") << "the same as 0000FF";
  EXPECT_EQ(darkShade("0D0D0D"), "030303");
}

}  // namespace

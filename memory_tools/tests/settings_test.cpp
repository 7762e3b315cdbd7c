#include "memory_tools/transfer/settings.h"

#include "memory_tools/tests/desk.h"
#include "memory_tools/transfer/startup.h"

namespace memory_tools {
namespace {

// "3 19200,E,7,2" is port 3 with these settings, and nothing a syntax error. A line ends where there is a "|".
QString portIn(const QString& lines) {
  const auto port = parsePortFile(QString(lines + "|").replace("|", "\r\n"));
  return port ? QString::number(port->number) + u' ' + port->connectionSettings : QString();
}

// "3 19200,E,7,2" is the port COM3 with its speed, parity, size and stop bits. A serial port is COM1 to COM9. PARITY is
// N, O or E, or 0, 1 or 2 for the same. A line ends where there is a "|".
TEST(Settings, KnownPortValuesAreTakenAndOthersReplacedByTheUsualOnes) {
  const std::pair<QString, QString> cases[] = {
      {"PORT=COM3|BAUD=19200|PARITY=E|SIZE=7|STOP=2", "3 19200,E,7,2"},
      {"stop = 2|parity=1|port=com9", "9 9600,O,8,2"},
      {"PORT=COM0|BAUD=115200|PARITY=M|SIZE=9|STOP=3", "1 9600,N,8,1"},
      {"PORT=COM3|BAUD=|LanAdd=", "3 9600,N,8,1"},
      {"BAUD=19200 _|PARITY=2", "1 9600,N,8,1"},  // the line is continued, and so the speed unknown
      {"' remark|[OTHER]|PORT=COM5", "1 9600,N,8,1"},
  };
  for (const auto& [lines, expected] : cases)
    EXPECT_EQ(portIn("[PORT SETTING]|" + lines), expected) << lines.toStdString();
}

// PID names the product, which usually is 0019. A line ends where there is a "|".
TEST(Settings, Port10IsUsbWithAProductAndPort20ANetworkWithAnAddress) {
  const std::pair<QString, QString> cases[] = {
      {"PORT=COM10|PID=0021", "10 0021"},
      {"PORT=COM10", "10 0019"},
      {"PORT=COM10|PID=", "10 0019"},
      {"PORT=COM20|LanAdd=10.0.0.2|LanPort=9100", "20 10.0.0.2,9100"},
  };
  for (const auto& [lines, expected] : cases)
    EXPECT_EQ(portIn("[PORT SETTING]|" + lines), expected) << lines.toStdString();
}

// portIn() returns an empty text if there is a syntax error. A line ends where there is a "|". A "\r" alone ends no
// line, and is an error.
TEST(Settings, ASyntaxErrorInAnySectionSpoilsThePort) {
  const QString sound = "[PORT SETTING]|PORT=COM2";
  EXPECT_EQ(portIn(sound), "2 9600,N,8,1");
  for (const char* const faultyLines : {"PORT", "[OTHER]|PORT", "[ ]", "[OTHER", "BAUD=300\rSTOP=1"})
    EXPECT_EQ(portIn(sound + u'|' + faultyLines), "") << faultyLines;
}

using StartUp = Desk;

// The shipped settings choose Italian. A message box about a fault in them would fail the test.
TEST_F(StartUp, TakesTheShippedSettings) {
  for (const char* const name : {"TolvLang.ini", "TolvIta.ini"})
    platform::copyFile(platform::testing::inSource(QString("installation/suite/") + name), path(name));
  EXPECT_TRUE(loadSettings().texts.isItalian());
}

// startup.h lists the numbers of the messages: "UploadMenu = 101,".
TEST_F(StartUp, HasEveryMessageAndItsHelpInEveryLanguage) {
  static const QRegularExpression numberOfMessage(R"(\w+ = (\d+),)");
  const QString list = platform::readFile(platform::testing::inSource("memory_tools/transfer/startup.h"));
  EXPECT_TRUE(list.contains(numberOfMessage));
  folder.write("TolvIta.ini", "");  // the usual port settings
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    SCOPED_TRACE(code.toStdString());
    chooseLanguage(code.toLower().toLatin1());
    const auto settings = loadSettings();
    EXPECT_EQ(settings.texts.messages.language(), code);
    EXPECT_TRUE(platform::fileExists(folder.program() + "/TranzoH" + code + ".html"));
    for (const QRegularExpressionMatch& match : numberOfMessage.globalMatch(list)) {
      const QString text = settings.texts.messages.message(match.captured(1).toInt());
      const bool isReportOfMissingMessage = text.contains(u'\n');  // no message has two lines
      EXPECT_FALSE(isReportOfMissingMessage) << text.toStdString();
    }
  }
}

const QString syntaxError = "tHdr_Startup_parser";

// The third line has no "=". The file with the port settings, TolvIta.ini, is missing, which brings the second box.
TEST_F(StartUp, ReportsASyntaxErrorAndKeepsTheLanguageBeforeIt) {
  folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT=ITA\r\nBROKEN\r\n");
  expectBox(syntaxError);
  expectBox("errore file di sistema");
  EXPECT_TRUE(loadSettings().texts.isItalian());
}

// The language is a part of file names. A code that could lead to another folder is ignored, and the language is
// English.
TEST_F(StartUp, TakesNoLanguageThatIsAPath) {
  chooseLanguage("/../ITA");
  folder.write("TolvIta.ini", "");  // the usual port settings
  EXPECT_EQ(loadSettings().texts.messages.language(), "ENG");
}

// A file with nothing but an empty line counts as a syntax error.
TEST_F(StartUp, ReportsASyntaxErrorInThePortSettings) {
  folder.write("TolvIta.ini", "\r\n");
  expectBox(syntaxError);
  loadSettings();
}

// A file of messages must begin with "000, Load configuration ", and the blank at its end is missing here.
TEST_F(StartUp, EndsTheProgramWithoutItsMessages) {
  chooseLanguage("ENG");
  folder.write("TolvIta.ini", "");  // the usual port settings, which need no message
  platform::writeFile(folder.program() + "/TolvENG.mes", "000, Load configuration\r\n");
  expectBox("localization file error");
  EXPECT_THROW(loadSettings(), platform::ProgramEnded);
}

}  // namespace
}  // namespace memory_tools

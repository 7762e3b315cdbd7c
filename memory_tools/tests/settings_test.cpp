#include "memory_tools/transfer/settings.h"

#include "memory_tools/tests/desk.h"
#include "memory_tools/transfer/startup.h"

namespace memory_tools {
namespace {

TEST(Settings, PortValuesAreChecked) {
  const std::pair<QString, QString> cases[] = {
      {"PORT=COM3|BAUD=19200|PARITY=E|SIZE=7|STOP=2", "3 19200,E,7,2"},
      {"stop = 2|parity=1|port=com9", "9 9600,O,8,2"},
      {"PORT=COM0|BAUD=115200|PARITY=M|SIZE=9|STOP=3", "1 9600,N,8,1"},
      {"BAUD=19200 _|PARITY=2", "1 9600,N,8,1"},
      {"PORT=COM10|PID=0021", "10 0021"},
      {"PORT=COM10", "10 0019"},
      {"PORT=COM20|LanAdd=10.0.0.2|LanPort=9100", "20 10.0.0.2,9100"},
      {"' remark|[OTHER]|PORT=COM5", "1 9600,N,8,1"},
      {"PORT=", ""},
      {"[OTHER]|PORT", ""},
      {"[ ]", ""},
      {"[OTHER", ""},
      {"PORT=COM2\rBAUD=300", ""},
  };
  for (const auto& [lines, expected] : cases) {
    const auto port = parsePort(QString("[PORT SETTING]|" + lines + "|").replace("|", "\r\n"));
    EXPECT_EQ(port ? QString::number(port->number) + u' ' + port->settings : QString(), expected)
        << lines.toStdString();
  }
}

using StartUp = Desk;

TEST_F(StartUp, TakesTheShippedFilesAndHasEveryMessageInEveryLanguage) {
  for (const char* const name : {"TolvLang.ini", "TolvIta.ini"})
    platform::copyFile(platform::testing::inSource(QString("installation/suite/") + name), path(name));
  EXPECT_TRUE(loadSetup().isItalian());
  static const QRegularExpression numbered(R"(\w+ = (\d+),)");
  const QString messages = platform::readFile(platform::testing::inSource("memory_tools/transfer/startup.h"));
  EXPECT_TRUE(messages.contains(numbered));
  for (const common::Language language : common::languages) {
    const QString code = common::languageCode(language);
    chooseLanguage(code.toLower().toLatin1());
    const auto setup = loadSetup();
    EXPECT_EQ(setup.messages.language(), code);
    EXPECT_TRUE(platform::fileExists(folder.program() + "/TranzoH" + code + ".html"));
    for (const QRegularExpressionMatch& match : numbered.globalMatch(messages))
      EXPECT_FALSE(setup.messages.message(match.captured(1).toInt()).contains(u'\n')) << match.captured().toStdString();
  }
}

TEST_F(StartUp, ReportsFaultyFiles) {
  folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT=ITA\r\nBROKEN\r\n");
  expectBox("tHdr_Startup_parser");
  expectBox("errore file di sistema");
  EXPECT_TRUE(loadSetup().isItalian());

  chooseLanguage("/../ITA");
  folder.write("TolvIta.ini", "\r\n");
  expectBox("tHdr_Startup_parser");
  EXPECT_EQ(loadSetup().messages.language(), "ENG");

  folder.write("TolvIta.ini", "");
  platform::writeFile(folder.program() + "/TolvENG.mes", "000, Load configuration\r\n");
  expectBox("localization file error");
  EXPECT_THROW(loadSetup(), platform::ProgramEnded);
}

}  // namespace
}  // namespace memory_tools

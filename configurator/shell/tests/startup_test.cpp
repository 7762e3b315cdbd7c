#include "configurator/shell/startup.h"

#include <QDir>

#include "platform/filelock.h"
#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/testing/testing.h"

namespace {

using namespace configurator;
using common::Language;
using platform::testing::expectBox;

class Installation : public testing::Test {
 protected:
  Installation() {
    QDir().mkpath(suite.program() + "/Clienti");
    for (const QString folder : {"ITA", "ENG", "GER", "SPA", "FRA"}) {
      suite.write(
          "Zizerivizozir/Lingua/Elenco_" + folder + ".txt",
          QByteArray("     \r\n").repeated(648) + "     already running\r\n     wrong model\r\n     no archive\r\n");
      suite.write("Zizerivizozir/Lingua/" + folder + "/ElencoFunzKoravel.ini", "");
    }
  }
  // What the launcher leaves for its programs. "TipoA" are the tools for Italy, any others those for abroad.
  void writeLaunchersChoice(const QByteArray& language, const QByteArray& edition = "TipoA") {
    suite.write("TolvLang.ini", "[CHOOSE]\r\nEXT=" + language + "\r\n[Tipologia]\r\nCaso=" + edition + "\r\n");
  }

  platform::testing::SuiteFolder suite{"Zizerivizozir"};
};

// The command line names the model. If it is blank, the program takes the VELMORA 240. TolvLang.ini has the language
// and TolvIta.ini the port, and both files are missing.
TEST_F(Installation, WithoutSuiteFilesStartsInItalianOnTheFirstPort) {
  const QString blankCommandLine = "  ";
  const StartUp start = prepareSession(blankCommandLine);
  ASSERT_NE(start.session, nullptr);
  EXPECT_EQ(start.session->modelName, "VELMORA 240");
  EXPECT_EQ(start.session->language, Language::Italian);
  EXPECT_EQ(start.session->port.number, 1);
  EXPECT_EQ(start.session->port.connectionSettings, "9600,N,8,1");
  ASSERT_EQ(start.messages.size(), 2);
  EXPECT_TRUE(start.messages[0].contains("TOLVLANG.INI"));
  EXPECT_TRUE(start.messages[1].contains("TOLVITA.INI"));
}

// The launcher writes the code of the chosen language into a file. What is no code counts as Italian.
TEST_F(Installation, SpeaksTheLaunchersLanguageOrItalian) {
  const struct {
    const char* chosen;
    Language language;
  } cases[] = {
      {"ESP", Language::Spanish},
      {"ENG ITA", Language::Italian},  // two codes
      {"eng", Language::Italian},      // small letters
  };
  for (const auto& [chosen, language] : cases) {
    writeLaunchersChoice(chosen);
    const StartUp start = prepareSession("VELMORA 4200");
    ASSERT_NE(start.session, nullptr) << chosen;
    EXPECT_EQ(start.session->language, language) << chosen;
  }
}

// ConfigBCR.ini tells where the reader of bar codes is connected.
TEST_F(Installation, TakesPortAndReaderFromItsFiles) {
  writeLaunchersChoice("ITA");
  suite.write("TolvIta.ini", "[PORT SETTING]\r\nPORT=COM3\r\nBAUD=19200\r\nPARITY=N\r\nSIZE=8\r\nSTOP=1\r\n");
  suite.write("Zizerivizozir/ConfigBCR.ini", "[BCR]\r\nConnessione=1\r\n");
  const StartUp start = prepareSession("VELMORA 4200");
  ASSERT_NE(start.session, nullptr);
  EXPECT_EQ(start.session->port.number, 3);
  EXPECT_EQ(start.session->port.connectionSettings, "19200,N,8,1");
  EXPECT_EQ(start.session->barCodeReaderConnection, "1");
  EXPECT_TRUE(start.messages.isEmpty()) << "no file is missing";
}

// The suite has a set of tools for Italy, "TipoA", and one for abroad, which has any other name. Models for abroad have
// an I at the end of their name, such as the VELMORA 4200I. All others are for Italy, also the VELMORA 4200ITB. There
// is no VELMORA 999.
TEST_F(Installation, StartsOnlyForTheModelsOfItsEdition) {
  const struct {
    const char* model;
    const char* edition;
    bool starts;
  } cases[] = {
      {"VELMORA 4200ITB", "TipoA", true}, {"velmora 240", "TipoA", true},   {"VELMORA 4200I", "TipoA", false},
      {"VELMORA 1800I", "TipoB", true},   {"VELMORA 4200", "TipoB", false}, {"VELMORA 240", "", false},
      {"VELMORA 999", "TipoA", false},
  };
  for (const auto& [model, edition, starts] : cases) {
    writeLaunchersChoice("ITA", edition);
    if (!starts)
      expectBox("wrong model");
    EXPECT_EQ(prepareSession(model).session != nullptr, starts) << model << ' ' << edition;
  }
}

TEST_F(Installation, DeletesTheFilesInItsWorkFolderButNoFoldersThere) {
  const QString folder = prepareSession("VELMORA 240").session->workFolder;
  EXPECT_TRUE(platform::folderExists(folder));
  suite.write("Zizerivizozir/AreaWork/DBPluDesc.csv", "of yesterday");
  suite.write("Zizerivizozir/AreaWork/kept/file", "");
  prepareSession("VELMORA 240");
  EXPECT_TRUE(platform::fileNamesIn(folder).isEmpty());
  EXPECT_TRUE(platform::fileExists(folder + "/kept/file"));
}

TEST_F(Installation, NeedsItsArchive) {
  QDir(suite.program()).rmdir("Clienti");  // the folder of all configurations
  expectBox("no archive");
  EXPECT_EQ(prepareSession("VELMORA 240").session, nullptr);
}

// The running copy holds a lock file in the program's folder, whichever user started it.
TEST_F(Installation, RunsOnlyOnce) {
  const platform::FileLock otherCopy(suite.program() + "/Zizerivizozir.lock");
  ASSERT_TRUE(otherCopy.isHeld());
  expectBox("already running");
  EXPECT_EQ(prepareSession("VELMORA 240").session, nullptr);
}

// An installation without Config.ini needs none.
TEST_F(Installation, WritesPortAndLanguageOnlyIntoAConfigIniThatIsThere) {
  writeLaunchersChoice("GER");
  const StartUp start = prepareSession("VELMORA 240");
  const QString file = suite.program() + "/Config.ini";
  updateConfigIni(*start.session);
  EXPECT_FALSE(platform::fileExists(file));
  platform::writeFile(file, "[COMUNICAZIONE]\r\nPorta=7\r\n");
  updateConfigIni(*start.session);
  EXPECT_EQ(platform::readIniValue(file, "COMUNICAZIONE", "Porta"), QString::number(start.session->port.number));
  EXPECT_EQ(platform::readIniValue(file, "LINGUAGGIO", "LinguaSelezionata"), "2") << "German";
}

}  // namespace

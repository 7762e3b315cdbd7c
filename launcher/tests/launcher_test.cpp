#include <QApplication>
#include <QFile>
#include <QTest>
#include <QTimer>

#include "common/models.h"
#include "common/tests/cutoff.h"
#include "launcher/mainwindow.h"
#include "launcher/passwordwindow.h"
#include "platform/testing/adversity.h"
#include "platform/testing/testing.h"
#include "platform/window.h"

namespace launcher {
namespace {

using platform::testing::expectBox;
using platform::testing::savePicture;
using platform::testing::SuiteFolder;

// Places of the buttons in the window.
enum ToolButton { LogoTool, MemoryTool, PluTool, ConversionTool, ConfiguratorTool };
enum LanguageButton { Italian, English, German };

constexpr auto logoProgram = "brevix/brevix";
constexpr auto memoryProgram = "Tranzo/Tranzo";
constexpr auto pluProgram = "Dabrino/Dabrino";
constexpr auto conversionProgram = "Conversione/Conversione";
constexpr auto configuratorProgram = "Zizerivizozir/Zizerivizozir";

const QByteArray englishChosen =
    "[LANG0]\r\nOPTION =Italiano\r\nEXT =ITA\r\n\r\n"
    "[LANG1]\r\nOPTION =English\r\nEXT =ENG\r\n\r\n"
    "[CHOOSE]\r\nEXT =ENG\r\n";

// A launcher in a folder whose name has a blank, as most installations have.
class LauncherTest : public ::testing::Test {
 protected:
  void write(const QString& name, const QByteArray& content) { folder.write("Tolv Suite/" + name, content); }
  QByteArray read(const QString& name) { return folder.read("Tolv Suite/" + name); }

  void installShippedSettings() {
    for (const QString name : {"TolvIta.ini", "TolvLang.ini"}) {
      QFile file(platform::testing::inSource("installation/suite/") + name);
      ASSERT_TRUE(file.open(QIODevice::ReadOnly));
      write(name, file.readAll());
    }
  }

  // A tool that leaves its folder and its arguments in the file "started".
  void installTool(const QString& name, const QByteArray& furtherSteps = {}) {
    write(name, "#!/bin/sh\n(basename \"$PWD\"; for a in \"$@\"; do echo \"$a\"; done) > ../started\n" + furtherSteps);
    QFile::setPermissions(folder.program() + '/' + name, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
  }

  QByteArray folderAndArgumentsOfTheStartedTool() { return read("started"); }

  static void choose(MainWindow& window, const QString& machineName) {
    for (QAction* action : window.machineMenu->actions())
      if (action->text() == machineName && action->isVisible())
        return action->trigger();
    FAIL() << "not offered: " << machineName.toStdString();
  }

  enum class Way { Confirm, Escape };

  // Presses Ctrl+Alt+L, types the password into the box that opens, and leaves the box.
  static void askForFreeLogoModeAndEnter(const QString& password, Way way, MainWindow& window) {
    QTimer::singleShot(0, &window, [password, way] {
      auto* passwordWindow = qobject_cast<PasswordWindow*>(platform::ModalScope::window());
      ASSERT_TRUE(passwordWindow);
      EXPECT_EQ(passwordWindow->passwordEdit->echoMode(), QLineEdit::Password);
      QTest::keyClicks(passwordWindow->passwordEdit, password);
      if (way == Way::Confirm)
        QTest::mouseClick(passwordWindow->confirmButton, Qt::LeftButton);
      else
        QTest::keyClick(passwordWindow->passwordEdit, Qt::Key_Escape);
    });
    QTest::keyClick(window.machineButton, Qt::Key_L, Qt::ControlModifier | Qt::AltModifier);
  }

  static QStringList availableMachines(const MainWindow& window) {
    QStringList names;
    for (const QAction* action : window.machineMenu->actions())
      if (action->isVisible() && !action->isSeparator())
        names << action->text();
    return names;
  }

  SuiteFolder folder{"Tolv Suite"};
};

// OPTION is the name of a language, EXT its code.
TEST_F(LauncherTest, OffersTheLanguagesThatHaveANameAndACode) {
  write("TolvLang.ini",
        "[LANG0]\r\nOPTION=Italiano\r\nEXT=ITA\r\n[LANG1]\r\nOPTION=no code\r\n"
        "[LANG3]\r\nOPTION=Deutsch\r\nEXT=GER\r\n[LANG9]\r\nEXT=FRA\r\n[CHOOSE]\r\nEXT=ITA\r\n");
  MainWindow window;
  window.show();
  const std::array available{true, false, true, false, false};  // of Italian, English, German, French and Spanish
  for (std::size_t button = 0; button < available.size(); ++button)
    EXPECT_EQ(window.languageButtons[button]->isVisible(), available[button]) << button;
}

// The shipped settings begin in Italian.
TEST_F(LauncherTest, TheWindowSpeaksTheLanguageThatTheUserChooses) {
  installShippedSettings();
  MainWindow window;
  window.show();
  EXPECT_EQ(window.exitAction->text(), "&Uscita");
  QTest::mouseClick(window.languageButtons[German], Qt::LeftButton);
  EXPECT_EQ(window.exitAction->text(), "&Beenden");
  const QString selectedRegister = "Ausgewählt. KRV";
  EXPECT_EQ(window.headingLabel->text(), selectedRegister);
}

// The launcher writes the whole file anew. The table has each section of the file as it was, and as it is once the user
// has changed the language from Italian to German.
TEST_F(LauncherTest, ALanguageChangeWritesTheLanguageFile) {
  const QByteArray longText(120, 'x');
  const struct {
    const char* rule;
    QByteArray before, after;
  } sections[] = {
      {"a language stays", "[LANG0]\r\nOPTION=Italiano\r\nEXT=ITA\r\n",
       "[LANG0]\r\nOPTION =Italiano\r\nEXT =ITA\r\n\r\n"},
      {"a language without a code goes", "[LANG1]\r\nOPTION=no code\r\n", ""},
      {"a language stays", "[LANG3]\r\nOPTION=Deutsch\r\nEXT=GER\r\n",
       "[LANG3]\r\nOPTION =Deutsch\r\nEXT =GER\r\n\r\n"},
      {"a language that the suite does not speak stays", "[LANG4]\r\nOPTION=Portugu\xeas\r\nEXT=POR\r\n",
       "[LANG4]\r\nOPTION =Portugu\xeas\r\nEXT =POR\r\n\r\n"},
      {"a language without a name stays", "[LANG9]\r\nEXT=FRA\r\n", "[LANG9]\r\nOPTION =\r\nEXT =FRA\r\n\r\n"},
      {"the user has chosen German", "[CHOOSE]\r\nEXT=ITA\r\n", "[CHOOSE]\r\nEXT =GER\r\n\r\n"},
      {"the usual edition is TipoA", "[Tipologia]\r\nCaso=\r\n", "[Tipologia]\r\nCaso =TipoA\r\n\r\n"},
      {"a text has 99 characters at most, and a missing key is added", "[REG_KEYS]\r\nRK_REG_KEY=" + longText + "\r\n",
       "[REG_KEYS]\r\nRK_REG_KEY =" + longText.first(99) + "\r\nRK_REG_SUB_KEY =\r\n"},
  };
  QByteArray fileBefore;
  for (const auto& section : sections)
    fileBefore += section.before;
  write("TolvLang.ini", fileBefore);
  MainWindow window;
  window.show();
  QTest::mouseClick(window.languageButtons[German], Qt::LeftButton);

  QByteArray written = read("TolvLang.ini");
  for (const auto& section : sections) {
    EXPECT_EQ(written.left(section.after.size()), section.after) << section.rule;
    written = written.mid(section.after.size());
  }
  EXPECT_EQ(written, "") << "nothing follows";
}

// The launcher writes the chosen language into the language file, unless the file names that language already. Here a
// full disk keeps the launcher from writing.
TEST_F(LauncherTest, WorksInAFolderThatItMayNotChange) {
  const QString cannotSaveTheLanguage = "nel modulo UPDATEFILELINGUAGGI.";
  installShippedSettings();
  MainWindow window;
  window.show();
  constexpr int failures = 2;  // a second attempt to write would bring a second box
  const platform::testing::FullDisk disk(failures);
  expectBox(cannotSaveTheLanguage);
  QTest::mouseClick(window.languageButtons[English], Qt::LeftButton);
  EXPECT_TRUE(window.isVisible());
  EXPECT_EQ(window.exitAction->text(), "&Exit");
  QTest::mouseClick(window.languageButtons[Italian],
                    Qt::LeftButton);  // which the file names, so that nothing is written
  window.close();
  EXPECT_FALSE(window.isVisible());
}

// While the launcher runs, a second launcher may save another language, the simulator may restore the edition, and the
// user may put back the whole file. Here the newer file has other languages, and the edition TipoB.
TEST_F(LauncherTest, ANewerLanguageFileGetsOnlyTheLanguageThatTheUserChooses) {
  const QByteArray languages =
      "[LANG0]\r\nOPTION =Italiano\r\nEXT =ITA\r\n\r\n[LANG2]\r\nOPTION =Deutsch\r\nEXT =GER\r\n\r\n";
  const QByteArray edition = "[Tipologia]\r\nCaso =TipoB\r\n";
  const QByteArray newerFile = languages + "[CHOOSE]\r\nEXT =GER\r\n\r\n" + edition;
  write("TolvLang.ini", englishChosen);
  MainWindow window;
  window.show();
  write("TolvLang.ini", newerFile);
  QTest::mouseClick(window.languageButtons[Italian], Qt::LeftButton);
  const QByteArray written = read("TolvLang.ini");
  EXPECT_TRUE(written.startsWith(languages + "[CHOOSE]\r\nEXT =ITA\r\n\r\n" + edition)) << written.constData();

  write("TolvLang.ini", newerFile);
  window.close();
  EXPECT_EQ(read("TolvLang.ini"), newerFile) << "closing the launcher chooses no language";
}

// What the launcher has read at its start is then all that is left of the file.
TEST_F(LauncherTest, ALanguageFileThatIsLostMeanwhileIsWrittenAgain) {
  const auto remove = [this] { QFile::remove(folder.program() + "/TolvLang.ini"); };
  const auto empty = [this] { write("TolvLang.ini", ""); };
  for (const auto& lose : {std::function<void()>(remove), std::function<void()>(empty)}) {
    write("TolvLang.ini", englishChosen);
    MainWindow window;
    window.show();
    lose();
    QTest::mouseClick(window.languageButtons[Italian], Qt::LeftButton);
    const QByteArray italianChosen = QByteArray(englishChosen).replace("[CHOOSE]\r\nEXT =ENG", "[CHOOSE]\r\nEXT =ITA");
    EXPECT_TRUE(read("TolvLang.ini").startsWith(italianChosen)) << "by the choice of a language";
    lose();
    window.close();
    EXPECT_TRUE(read("TolvLang.ini").startsWith(italianChosen)) << "when the launcher closes";
  }
}

// An installation adds the file if it is missing, but leaves an existing one alone, even one without languages.
TEST_F(LauncherTest, WithoutALanguageFileClosingMakesNone) {
  MainWindow window;
  window.show();
  window.close();
  EXPECT_FALSE(QFile::exists(folder.program() + "/TolvLang.ini"));
}

// BMP is the picture in a machine's section of TolvIta.ini. The machine VELMORA 4200 PLUS is not offered, because its
// section would have to be called VELMORA 4200.
TEST_F(LauncherTest, OffersTheMachinesThatHaveAPicture) {
  write("TolvLang.ini", englishChosen);
  write("TolvIta.ini",
        "[brevix]\r\nBMP=x\r\n[VELMORA 240]\r\nBMP=x\r\n[VELMORA 4200 PLUS]\r\nBMP=x\r\n[ARVO]\r\nBMP=\r\n");
  MainWindow window;
  window.show();
  EXPECT_EQ(availableMachines(window), QStringList({"BREVIX", "VELMORA 240"}));
}

TEST_F(LauncherTest, TheWindowsTitleHasTheVersionFromTheFirstLineOfItsFile) {
  write("Versione.txt", "1.2\r\nmore");
  MainWindow window;
  window.show();
  EXPECT_EQ(window.windowTitle(), "Tolv Suite 1.2");
}

// EXE_01, the logo loader, to EXE_06 are the tools. A machine has a tool if the key of that name has a number in the
// machine's section.
TEST_F(LauncherTest, AMachineHasTheToolsOfItsSection) {
  write("TolvLang.ini", englishChosen);
  write("TolvIta.ini",
        "[brevix]\r\nBMP=x\r\nEXE_01=2\r\nEXE_03=yes\r\n[VELMORA 240]\r\nBMP=x\r\n"
        "[EXE_01]\r\nFILENAME=a\r\n[EXE_03]\r\nFILENAME=a\r\n");
  write("a", "");  // the program of both tools
  MainWindow window;
  window.show();
  for (const auto& [machine, hasLogoTool] : {std::pair("BREVIX", true), std::pair("VELMORA 240", false)}) {
    choose(window, machine);
    for (std::size_t tool = 0; tool < window.toolButtons.size(); ++tool)
      EXPECT_EQ(window.toolButtons[tool]->isEnabled(), hasLogoTool && tool == LogoTool)
          << machine << ", button " << tool;
  }
}

// The captions are the launcher's own. The name that TolvIta.ini gives a tool, here "Other name", does not show.
// EXE_01=1 says that BREVIX has the first tool, the logo loader.
TEST_F(LauncherTest, TheToolsHaveFixedCaptionsForEachMachine) {
  write("TolvLang.ini", englishChosen);
  write("TolvIta.ini",
        "[brevix]\r\nBMP=x\r\nEXE_01=1\r\n[VELMORA 240]\r\nBMP=x\r\n"
        "[EXE_01]\r\nFILENAME=a\r\nNAME=Other name\r\n");
  MainWindow window;
  window.show();
  constexpr auto noCaption = "";  // of a tool that was never made for the machine
  struct {
    const char* machine;
    QStringList captions;
  } const cases[] = {
      {"BREVIX", {"Logo", "Up/Down load memory", "PLU management", "Release FW conversion", "Configurator", noCaption}},
      {"VELMORA 240", {"Logo", noCaption, "PLU management", noCaption, "Configurator", noCaption}},
  };
  for (const auto& [machine, captions] : cases) {
    choose(window, machine);
    EXPECT_EQ(window.machineButton->text(), machine);
    for (std::size_t tool = 0; tool < window.toolButtons.size(); ++tool)
      EXPECT_EQ(window.toolButtons[tool]->text(), captions[qsizetype(tool)]) << machine << ", button " << tool;
  }
}

TEST_F(LauncherTest, TheToolsOfTheChosenMachineFollowTheLanguage) {
  write("TolvLang.ini", englishChosen);
  write("TolvIta.ini", "[brevix]\r\nBMP=x\r\n");
  MainWindow window;
  window.show();
  choose(window, "BREVIX");
  EXPECT_EQ(window.toolButtons[PluTool]->text(), "PLU management");
  QTest::mouseClick(window.languageButtons[Italian], Qt::LeftButton);
  EXPECT_EQ(window.toolButtons[PluTool]->text(), "Gestione PLU");
}

// The edition TipoA is for the models that are sold in Italy, TipoB for those sold abroad. In TolvIta.ini the Italian
// model has the section VELMORA 4200, the foreign one VELMORA 4200I, and EXE_05 is the configurator.
TEST_F(LauncherTest, TheConfiguratorIsAvailableForTheModelsOfItsEdition) {
  constexpr auto italianModel = "VELMORA 4200 PLUS", foreignModel = "Velmora 4200 I";
  write("TolvIta.ini",
        "[VELMORA 4200]\r\nBMP=x\r\nEXE_05=1\r\n[VELMORA 4200I]\r\nBMP=x\r\nEXE_05=1\r\n"
        "[EXE_05]\r\nFILENAME=a\r\nNAME=Five\r\n");
  write("a", "");
  for (const bool isForItaly : {true, false}) {
    const char* const edition = isForItaly ? "TipoA" : "TipoB";
    SCOPED_TRACE(edition);
    write("TolvLang.ini", englishChosen + "[Tipologia]\r\nCaso =" + edition);
    MainWindow window;
    window.show();
    choose(window, italianModel);
    EXPECT_EQ(window.toolButtons[ConfiguratorTool]->isEnabled(), isForItaly) << italianModel;
    choose(window, foreignModel);
    EXPECT_EQ(window.toolButtons[ConfiguratorTool]->isEnabled(), !isForItaly) << foreignModel;
    write("TolvLang.ini", englishChosen + "[Tipologia]\r\nCaso =" + (isForItaly ? "TipoB" : "TipoA"));
    choose(window, foreignModel);
    EXPECT_EQ(window.toolButtons[ConfiguratorTool]->isEnabled(), isForItaly) << "the edition has changed meanwhile";
  }
}

TEST_F(LauncherTest, AnInstallationWithoutFilesOffersAllMachinesAndNoTool) {
  constexpr int separator = 0;
  const auto machinesInMenu = std::ssize(menuOrder) - std::ranges::count(menuOrder, separator);
  MainWindow window;
  window.show();
  EXPECT_EQ(window.windowTitle(), "Tolv Suite ....") << "dots stand for the unknown version";
  EXPECT_EQ(availableMachines(window).size(), machinesInMenu);
  choose(window, "ARVO");
  for (const QCommandLinkButton* button : window.toolButtons)
    EXPECT_FALSE(button->isEnabled()) << button->text().toStdString();
}

// The shipped settings have a line on the purpose of each tool, in Italian at first.
TEST_F(LauncherTest, AToolsButtonSaysWhatTheToolIsFor) {
  installShippedSettings();
  write(configuratorProgram, "");
  MainWindow window;
  window.show();
  choose(window, "VELMORA 4200 PLUS");
  EXPECT_EQ(window.toolButtons[ConfiguratorTool]->description(),
            "Archivi, tastiera, scontrino e impostazioni dell'ECR");
}

TEST_F(LauncherTest, AToolRunsInItsFolderAndGetsTheMachineAsOneArgument) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  installShippedSettings();
  installTool(configuratorProgram);
  MainWindow window;
  window.show();
  choose(window, "VELMORA 4200 PLUS");
  window.toolButtons[ConfiguratorTool]->click();
  const QByteArray folderOfTheConfigurator = "Zizerivizozir";
  const QByteArray nameForTheTools = "VELMORA 4200";  // only the launcher's menu adds PLUS
  EXPECT_EQ(folderAndArgumentsOfTheStartedTool(), folderOfTheConfigurator + '\n' + nameForTheTools + '\n');
}

TEST_F(LauncherTest, TheToolsAreHiddenUntilTheStartedOneEnds) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  constexpr int whileTheToolRuns = 150;  // milliseconds; the tool takes 300
  installShippedSettings();
  installTool(configuratorProgram, "sleep 0.3; echo end >> ../started\n");
  MainWindow window;
  window.show();
  choose(window, "VELMORA 4200 PLUS");

  QCommandLinkButton* configurator = window.toolButtons[ConfiguratorTool];
  bool hiddenMeanwhile = false;
  QTimer::singleShot(whileTheToolRuns, &window, [&] { hiddenMeanwhile = !configurator->isVisible(); });
  configurator->setFocus();
  QTest::keyClick(configurator, Qt::Key_Return);

  EXPECT_TRUE(read("started").endsWith("\nend\n")) << "the launcher waits for the tool's end";
  EXPECT_TRUE(hiddenMeanwhile);
  EXPECT_TRUE(configurator->isVisible());
  EXPECT_TRUE(configurator->isEnabled());
  EXPECT_EQ(QApplication::focusWidget(), configurator) << "the keyboard is back where it was";
}

// The shipped settings give BREVIX a PLU tool, but here its program is missing.
TEST_F(LauncherTest, AToolThatIsNotInstalledIsNotOffered) {
  installShippedSettings();
  MainWindow window;
  window.show();
  choose(window, "BREVIX");
  EXPECT_FALSE(window.toolButtons[PluTool]->isEnabled());
  EXPECT_EQ(window.toolButtons[PluTool]->toolTip(), "Programma non installato");
}

// The memory tool's file is no program. The logo tool's file goes after the window has offered the tool.
TEST_F(LauncherTest, AToolThatCannotRunIsReported) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  installShippedSettings();
  write(memoryProgram, "no program");
  installTool(logoProgram);
  MainWindow window;
  window.show();
  choose(window, "BREVIX");
  expectBox("Impossibile eseguire il programma !\r\n\r\nInstallare di nuovo");
  window.toolButtons[MemoryTool]->click();

  QFile::remove(folder.program() + u'/' + logoProgram);
  expectBox("Eseguibile non trovato !\r\nVerificare il file di configurazione.");
  window.toolButtons[LogoTool]->click();
  EXPECT_TRUE(window.toolButtons[LogoTool]->isVisible()) << "the tools are hidden only while one runs";
}

// COM1 to COM9 are serial ports, COM10 stands for USB and COM20 for the network. A USB product (PID) is shown with its
// model: in Italian for the models sold in Italy, in other languages for those sold abroad. 0025 is sold only in Italy.
TEST_F(LauncherTest, TheStatusLineShowsTheChosenPort) {
  struct {
    QByteArray settings;
    const char* italian;
    const char* english;
  } const cases[] = {
      {"PORT=COM3", "Selezionata RS232 :  COM 3", "Selected RS232 :  COM 3"},
      {"PORT=xyz5", "Selezionata RS232 :  COM 5", "Selected RS232 :  COM 5"},  // only the number counts
      {"PORT=COM10\r\nPID=0025", "Selezionata USB :  0025  VELMORA 420", "Selected USB :  0025   ????"},
      {"PORT=COM10\r\nPID=002e", "Selezionata USB :  002e   ????", "Selected USB :  002e   ????"},  // known as 002E
      {"PORT=COM20\r\nLanAdd=10.0.0.7", "Selezionata LAN :  10.0.0.7", "Selected LAN :  10.0.0.7"},
      {"PORT=COM", "", ""},       // no port
      {"PORT=COM99999", "", ""},  // too large a number
  };
  for (const auto& [settings, italian, english] : cases) {
    write("TolvIta.ini", "[PORT SETTING]\r\n" + settings + "\r\n");
    for (const auto& [code, text] : {std::pair("ITA", italian), std::pair("ENG", english)}) {
      write("TolvLang.ini", QByteArray("[CHOOSE]\r\nEXT =") + code + "\r\n");
      MainWindow window;
      window.show();
      EXPECT_EQ(window.connectionLabel->text(), text) << settings.constData() << " in " << code;
    }
  }
}

// A tool gets the chosen machine as its argument. The port setup, which is for all machines, gets a 0 in its place.
TEST_F(LauncherTest, ThePortSetupRunsInItsFolderAndGetsNoMachine) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  write("TolvLang.ini", englishChosen);
  write("TolvIta.ini", "[PORT SETTING]\r\nFILENAME=port\r\nSUBDIR=p\r\nPORT=COM1\r\n");
  installTool("p/port", "sleep 0.3\n");
  MainWindow window;
  window.show();
  bool hiddenMeanwhile = false;
  constexpr int whileItRuns = 150;  // milliseconds
  QTimer::singleShot(whileItRuns, &window, [&] { hiddenMeanwhile = !window.machineButton->isVisible(); });
  window.portSetupAction->trigger();
  EXPECT_TRUE(hiddenMeanwhile) << "by the notice that the port setup is running";
  const QByteArray itsFolder = "p", noMachine = "0";
  EXPECT_EQ(folderAndArgumentsOfTheStartedTool(), itsFolder + '\n' + noMachine + '\n');
}

// The port setup is a script here, which changes the port in TolvIta.ini from COM1 to COM4.
TEST_F(LauncherTest, ThePortChosenInItsSetupShowsAtOnceAndInEachLanguage) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  write("TolvLang.ini", englishChosen);
  write("TolvIta.ini", "[PORT SETTING]\r\nFILENAME=port\r\nSUBDIR=p\r\nPORT=COM1\r\n");
  installTool("p/port", "printf '[PORT SETTING]\\r\\nPORT=COM4\\r\\n' > ../TolvIta.ini\n");
  MainWindow window;
  window.show();
  window.portSetupAction->trigger();
  EXPECT_EQ(window.connectionLabel->text(), "Selected RS232 :  COM 4");
  window.languageButtons[Italian]->click();
  EXPECT_EQ(window.connectionLabel->text(), "Selezionata RS232 :  COM 4");
}

// The free logo mode is the logo loader for any register, not only for the chosen machine. After a warning, it asks for
// the installation's password, which is QXMQ in the shipped settings.
TEST_F(LauncherTest, TheFreeLogoModeStartsWithTheInstallationsPassword) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  installShippedSettings();
  installTool(logoProgram);
  MainWindow window;
  window.show();
  choose(window, "VELMORA 240");
  expectBox("ATTENZIONE : usare con cautela");
  askForFreeLogoModeAndEnter("QXMQ", Way::Confirm, window);
  const QByteArray folderOfTheLogoLoader = "brevix", anyRegister = "TEST_ECR";
  EXPECT_EQ(folderAndArgumentsOfTheStartedTool(), folderOfTheLogoLoader + '\n' + anyRegister + '\n');
  EXPECT_EQ(window.machineButton->text(), "VELMORA 240") << "the chosen machine stays";
}

// The free logo mode starts the logo loader. After a warning, it asks for the installation's password, which is QXMQ in
// the shipped settings.
TEST_F(LauncherTest, TheFreeLogoModeStartsNeitherWithAWrongPasswordNorAfterEscape) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  installShippedSettings();
  installTool(logoProgram);
  MainWindow window;
  window.show();
  choose(window, "VELMORA 240");
  const auto isStarted = [this] { return QFile::exists(folder.program() + "/started"); };

  expectBox("ATTENZIONE : usare con cautela");
  expectBox("PWD errata !");
  askForFreeLogoModeAndEnter("qxmq", Way::Confirm, window);
  EXPECT_FALSE(isStarted()) << "the password has capitals";

  expectBox("ATTENZIONE : usare con cautela");
  askForFreeLogoModeAndEnter("QXMQ", Way::Escape, window);
  EXPECT_FALSE(isStarted()) << "Escape confirms no password";
}

// Ctrl+Alt+L starts the free logo mode: a warning comes, then a box for the installation's password, which TolvIta.ini
// names in the section LOGO FREE. Here that section has no password.
TEST_F(LauncherTest, AnInstallationWithoutAPasswordHasNoFreeLogoMode) {
  installShippedSettings();
  MainWindow window;
  window.show();
  choose(window, "VELMORA 240");
  write("TolvIta.ini", "[LOGO FREE]\r\n");
  QTest::keyClick(&window, Qt::Key_L, Qt::ControlModifier | Qt::AltModifier);
  EXPECT_EQ(platform::testing::shownBoxes(), QStringList());
}

// A model is available if it has a row in launcher/machines.h, a section in the shipped TolvIta.ini and a place in the
// menu.
TEST_F(LauncherTest, EveryMachineIsAvailable) {
  installShippedSettings();
  MachineTable table;
  readMachines(folder.program() + "/TolvIta.ini", "ITA", table);
  for (const common::RegisterModel& model : common::allModels()) {
    const QString name = model.name;
    if (name == u"KRV EXP" || name == u"VELMORA 4200ITB")
      continue;  // the launcher does not offer these two
    const auto row = std::ranges::find_if(machines, [&name](const Machine& each) { return name == each.section; });
    ASSERT_NE(row, machines.end()) << model.name << " needs a row in launcher/machines.h";
    EXPECT_TRUE(table.rows[row - machines.begin()].isAvailable) << model.name << " needs a section in TolvIta.ini";
    const bool isInMenu = std::ranges::count(menuOrder, row - machines.begin() + 1) == 1;
    const bool isFoundByTheNameOfItsTwin = name == u"QLP60FX";
    EXPECT_TRUE(isInMenu || isFoundByTheNameOfItsTwin) << model.name << " needs a place in menuOrder";
  }
}

TEST_F(LauncherTest, EveryLanguageFits) {
  installShippedSettings();
  write("Versione.txt", "1.0.0");
  for (const char* tool : {logoProgram, memoryProgram, pluProgram, conversionProgram})
    write(tool, "");
  MainWindow window;
  window.show();
  savePicture(window, "launcher-start", "ITA");
  for (std::size_t button = 0; button < window.languageButtons.size(); ++button) {
    const QString code = QStringList{"ITA", "ENG", "GER", "FRA", "ESP"}[qsizetype(button)];
    window.languageButtons[button]->click();
    // Machines with some of the tools, with the fewest, and with all of them.
    for (const QString& name : QStringList{"VELMORA 240", "KRV EJ", "BREVIX"}) {
      choose(window, name);
      QTest::qWait(10);  // the layout settles
      EXPECT_EQ(cutOffTexts(window).join('|').toStdString(), "") << code.toStdString() << ", " << name.toStdString();
    }
    savePicture(window, "launcher", code);
  }
}

}  // namespace
}  // namespace launcher

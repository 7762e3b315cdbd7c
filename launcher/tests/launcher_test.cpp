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

const QByteArray languageFile =
    "[LANG0]\r\nOPTION =Italiano\r\nEXT =ITA\r\n\r\n"
    "[LANG1]\r\nOPTION =English\r\nEXT =ENG\r\n\r\n"
    "[CHOOSE]\r\nEXT =ENG\r\n";

// A launcher in a folder whose name has a blank, as most installations have.
class LauncherTest : public ::testing::Test {
 protected:
  void write(const QString& name, const QByteArray& content) { folder.write("Tolv Suite/" + name, content); }
  QByteArray read(const QString& name) { return folder.read("Tolv Suite/" + name); }

  void installShippedFiles() {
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
    for (QAction* action : window.machines->actions())
      if (action->text() == machineName && action->isVisible())
        return action->trigger();
    FAIL() << "not offered: " << machineName.toStdString();
  }

  static QStringList availableMachines(const MainWindow& window) {
    QStringList names;
    for (const QAction* action : window.machines->actions())
      if (action->isVisible() && !action->isSeparator())
        names << action->text();
    return names;
  }

  SuiteFolder folder{"Tolv Suite"};
};

TEST_F(LauncherTest, OffersTheLanguagesThatHaveANameAndACode) {
  write("TolvLang.ini",
        "[LANG0]\r\nOPTION=Italiano\r\nEXT=ITA\r\n[LANG1]\r\nOPTION=no code\r\n"
        "[LANG3]\r\nOPTION=Deutsch\r\nEXT=GER\r\n[LANG9]\r\nEXT=FRA\r\n[CHOOSE]\r\nEXT=ITA\r\n");
  MainWindow window;
  window.show();
  const std::array available{true, false, true, false, false};  // of Italian, English, German, French and Spanish
  for (std::size_t button = 0; button < available.size(); ++button)
    EXPECT_EQ(window.languages[button]->isVisible(), available[button]) << button;
}

// The file is written anew: without a language that has no code, with the usual tool set where none is named, and with
// texts of 99 characters at most.
TEST_F(LauncherTest, ALanguageChangeWritesTheLanguageFile) {
  const QByteArray longText(120, 'x');
  write("TolvLang.ini",
        "[LANG0]\r\nOPTION=Italiano\r\nEXT=ITA\r\n[LANG1]\r\nOPTION=no code\r\n[LANG3]\r\nOPTION=Deutsch\r\nEXT=GER\r\n"
        "[LANG4]\r\nOPTION=Portugu\xeas\r\nEXT=POR\r\n[LANG9]\r\nEXT=FRA\r\n"
        "[CHOOSE]\r\nEXT=ITA\r\n[Tipologia]\r\nCaso=\r\n[REG_KEYS]\r\nRK_REG_KEY=" +
            longText + "\r\n");
  MainWindow window;
  window.show();
  EXPECT_EQ(window.exit->text(), "&Uscita");
  QTest::mouseClick(window.languages[German], Qt::LeftButton);

  EXPECT_EQ(window.exit->text(), "&Beenden");
  EXPECT_EQ(window.heading->text(), "Ausgewählt. KRV");
  EXPECT_EQ(read("TolvLang.ini"),
            "[LANG0]\r\nOPTION =Italiano\r\nEXT =ITA\r\n\r\n"
            "[LANG3]\r\nOPTION =Deutsch\r\nEXT =GER\r\n\r\n"
            "[LANG4]\r\nOPTION =Portugu\xeas\r\nEXT =POR\r\n\r\n"
            "[LANG9]\r\nOPTION =\r\nEXT =FRA\r\n\r\n"
            "[CHOOSE]\r\nEXT =GER\r\n\r\n"
            "[Tipologia]\r\nCaso =TipoA\r\n\r\n"
            "[REG_KEYS]\r\nRK_REG_KEY =" +
                longText.first(99) + "\r\nRK_REG_SUB_KEY =\r\n");
}

// If the user chooses a language that the language file does not have yet, the launcher must write that file.
TEST_F(LauncherTest, WorksInAFolderThatItMayNotChange) {
  const QString cannotSaveTheLanguage = "nel modulo UPDATEFILELINGUAGGI.";
  installShippedFiles();
  MainWindow window;
  window.show();
  constexpr int failures = 2;  // a second attempt to write would bring a second box
  const platform::testing::FullDisk disk(failures);
  expectBox(cannotSaveTheLanguage);
  QTest::mouseClick(window.languages[English], Qt::LeftButton);
  EXPECT_TRUE(window.isVisible());
  EXPECT_EQ(window.exit->text(), "&Exit");
  QTest::mouseClick(window.languages[Italian], Qt::LeftButton);  // as in the file, so that nothing is written any more
  window.close();
  EXPECT_FALSE(window.isVisible());
}

// The file lacks a section at first. The launcher writes it with all sections.
TEST_F(LauncherTest, ClosingTheWindowWritesTheLanguageFile) {
  const QByteArray missingSection = "[REG_KEYS]\r\nRK_REG_KEY =\r\nRK_REG_SUB_KEY =\r\n";
  write("TolvLang.ini", languageFile);
  MainWindow window;
  window.show();
  window.close();
  EXPECT_FALSE(window.isVisible());
  EXPECT_TRUE(read("TolvLang.ini").endsWith(missingSection));
}

TEST_F(LauncherTest, OffersTheMachinesThatHaveAPicture) {
  write("TolvLang.ini", languageFile);
  write("TolvIta.ini",
        "[brevix]\r\nBMP=x\r\n[VELMORA 240]\r\nBMP=x\r\n[VELMORA 4200 PLUS]\r\nBMP=x\r\n[ARVO]\r\nBMP=\r\n");
  write("Versione.txt", "1.2\r\nmore");
  MainWindow window;
  window.show();
  EXPECT_EQ(window.windowTitle(), "Tolv Suite 1.2");
  // The section of VELMORA 4200 PLUS is called VELMORA 4200.
  EXPECT_EQ(availableMachines(window), QStringList({"BREVIX", "VELMORA 240"}));
}

// EXE_01, the logo loader, to EXE_06 are the tools. A machine has a tool if the key of that name has a number in the
// machine's section.
TEST_F(LauncherTest, AMachineHasTheToolsOfItsSection) {
  write("TolvLang.ini", languageFile);
  write("TolvIta.ini",
        "[brevix]\r\nBMP=x\r\nEXE_01=2\r\nEXE_03=yes\r\n[VELMORA 240]\r\nBMP=x\r\n"
        "[EXE_01]\r\nFILENAME=a\r\n[EXE_03]\r\nFILENAME=a\r\n");
  write("a", "");  // the program of both tools
  MainWindow window;
  window.show();
  for (const auto& [machine, hasLogoTool] : {std::pair("BREVIX", true), std::pair("VELMORA 240", false)}) {
    choose(window, machine);
    for (std::size_t tool = 0; tool < window.tools.size(); ++tool)
      EXPECT_EQ(window.tools[tool]->isEnabled(), hasLogoTool && tool == LogoTool) << machine << ", button " << tool;
  }
}

// TolvIta.ini names the tools too, but the fixed captions go before its names.
TEST_F(LauncherTest, TheToolsHaveFixedCaptionsForEachMachine) {
  write("TolvLang.ini", languageFile);
  write("TolvIta.ini",
        "[brevix]\r\nBMP=x\r\nEXE_01=1\r\n[VELMORA 240]\r\nBMP=x\r\n"
        "[EXE_01]\r\nFILENAME=a\r\nNAME=Other name\r\n");
  MainWindow window;
  window.show();
  constexpr auto neverMade = "";  // for this machine
  struct {
    const char* machine;
    QStringList captions;
  } const cases[] = {
      {"BREVIX", {"Logo", "Up/Down load memory", "PLU management", "Release FW conversion", "Configurator", neverMade}},
      {"VELMORA 240", {"Logo", neverMade, "PLU management", neverMade, "Configurator", neverMade}},
  };
  for (const auto& [machine, captions] : cases) {
    choose(window, machine);
    EXPECT_EQ(window.chosenMachine->text(), machine);
    for (std::size_t tool = 0; tool < window.tools.size(); ++tool)
      EXPECT_EQ(window.tools[tool]->text(), captions[qsizetype(tool)]) << machine << ", button " << tool;
  }
}

TEST_F(LauncherTest, TheToolsOfTheChosenMachineFollowTheLanguage) {
  write("TolvLang.ini", languageFile);
  write("TolvIta.ini", "[brevix]\r\nBMP=x\r\n");
  MainWindow window;
  window.show();
  choose(window, "BREVIX");
  EXPECT_EQ(window.tools[PluTool]->text(), "PLU management");
  QTest::mouseClick(window.languages[Italian], Qt::LeftButton);
  EXPECT_EQ(window.tools[PluTool]->text(), "Gestione PLU");
}

// The tool set TipoA is the one for Italy, TipoB that for abroad. EXE_05 is the configurator.
TEST_F(LauncherTest, TheConfiguratorIsAvailableForTheModelsOfItsToolSet) {
  write("TolvIta.ini",
        "[VELMORA 4200]\r\nBMP=x\r\nEXE_05=1\r\n[VELMORA 4200I]\r\nBMP=x\r\nEXE_05=1\r\n"
        "[EXE_05]\r\nFILENAME=a\r\nNAME=Five\r\n");
  write("a", "");
  for (const bool national : {true, false}) {
    SCOPED_TRACE(national ? "TipoA" : "TipoB");
    write("TolvLang.ini", languageFile + "[Tipologia]\r\nCaso =" + (national ? "TipoA" : "TipoB"));
    MainWindow window;
    window.show();
    choose(window, "VELMORA 4200 PLUS");
    EXPECT_EQ(window.tools[ConfiguratorTool]->isEnabled(), national);
    choose(window, "Velmora 4200 I");
    EXPECT_EQ(window.tools[ConfiguratorTool]->isEnabled(), !national);
  }
}

TEST_F(LauncherTest, AnInstallationWithoutFilesStillOpens) {
  constexpr int separator = 0;
  const auto machinesInMenu = std::ssize(menuOrder) - std::ranges::count(menuOrder, separator);
  MainWindow window;
  window.show();
  EXPECT_EQ(window.windowTitle(), "Tolv Suite ....");
  EXPECT_EQ(availableMachines(window).size(), machinesInMenu);
  choose(window, "ARVO");
  for (const QCommandLinkButton* button : window.tools)
    EXPECT_FALSE(button->isEnabled());
}

TEST_F(LauncherTest, AToolsButtonSaysWhatTheToolIsFor) {
  installShippedFiles();
  write(configuratorProgram, "");
  MainWindow window;
  window.show();
  choose(window, "VELMORA 4200 PLUS");
  EXPECT_EQ(window.tools[ConfiguratorTool]->description(), "Archivi, tastiera, scontrino e impostazioni dell'ECR");
}

TEST_F(LauncherTest, AToolGetsTheMachineAsOneArgumentAndTheLauncherWaits) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  installShippedFiles();
  installTool(configuratorProgram, "sleep 0.3; echo end >> ../started\n");
  MainWindow window;
  window.show();
  choose(window, "VELMORA 4200 PLUS");

  QCommandLinkButton* configurator = window.tools[ConfiguratorTool];
  bool hiddenMeanwhile = false;
  QTimer::singleShot(150, &window, [&] { hiddenMeanwhile = !configurator->isVisible(); });
  configurator->setFocus();
  QTest::keyClick(configurator, Qt::Key_Return);

  const QByteArray nameForTheTools = "VELMORA 4200";  // only the launcher's menu adds PLUS
  EXPECT_EQ(folderAndArgumentsOfTheStartedTool(), "Zizerivizozir\n" + nameForTheTools + "\nend\n");
  EXPECT_TRUE(hiddenMeanwhile);
  EXPECT_TRUE(configurator->isVisible() && configurator->isEnabled());
  EXPECT_EQ(QApplication::focusWidget(), configurator) << "the keyboard is back where it was";
}

TEST_F(LauncherTest, AToolThatIsNotInstalledIsNotOffered) {
  installShippedFiles();
  MainWindow window;
  window.show();
  choose(window, "BREVIX");
  EXPECT_FALSE(window.tools[PluTool]->isEnabled());
  EXPECT_EQ(window.tools[PluTool]->toolTip(), "Programma non installato");
}

TEST_F(LauncherTest, AToolThatCannotRunIsReported) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  installShippedFiles();
  write(memoryProgram, "no program");
  installTool(logoProgram);
  MainWindow window;
  window.show();
  choose(window, "BREVIX");
  expectBox("Impossibile eseguire il programma !\r\n\r\nInstallare di nuovo");
  window.tools[MemoryTool]->click();

  QFile::remove(folder.program() + u'/' + logoProgram);  // the window has seen it and offers it still
  expectBox("Eseguibile non trovato !\r\nVerificare il file di configurazione.");
  window.tools[LogoTool]->click();
  EXPECT_TRUE(window.tools[LogoTool]->isVisible());
}

TEST_F(LauncherTest, TheStatusLineShowsTheChosenPort) {
  struct {
    QByteArray settings;
    const char* italian;
    const char* english;
  } const cases[] = {
      {"PORT=COM3", "Selezionata RS232 :  COM 3", "Selected RS232 :  COM 3"},
      {"PORT=xyz5", "Selezionata RS232 :  COM 5", "Selected RS232 :  COM 5"},  // only the number counts
      {"PORT=COM10\r\nPID=0025", "Selezionata USB :  0025  VELMORA 420",
       "Selected USB :  0025   ????"},                                                              // Italian only
      {"PORT=COM10\r\nPID=002e", "Selezionata USB :  002e   ????", "Selected USB :  002e   ????"},  // known as 002E
      {"PORT=COM20\r\nLanAdd=10.0.0.7", "Selezionata LAN :  10.0.0.7", "Selected LAN :  10.0.0.7"},
      {"PORT=COM", "", ""},
      {"PORT=COM99999", "", ""},
  };
  for (const auto& [settings, italian, english] : cases) {
    write("TolvIta.ini", "[PORT SETTING]\r\n" + settings + "\r\n");
    for (const auto& [code, text] : {std::pair("ITA", italian), std::pair("ENG", english)}) {
      write("TolvLang.ini", QByteArray("[CHOOSE]\r\nEXT =") + code + "\r\n");
      MainWindow window;
      window.show();
      EXPECT_EQ(window.connection->text(), text) << settings.constData() << " in " << code;
    }
  }
}

TEST_F(LauncherTest, ThePortChosenInItsSetupShowsAtOnce) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  write("TolvLang.ini", languageFile);
  write("TolvIta.ini", "[PORT SETTING]\r\nFILENAME=port\r\nSUBDIR=p\r\nPORT=COM1\r\n");
  installTool("p/port", "printf '[PORT SETTING]\\r\\nPORT=COM4\\r\\n' > ../TolvIta.ini\n");
  MainWindow window;
  window.show();
  window.portSetup->trigger();
  EXPECT_EQ(folderAndArgumentsOfTheStartedTool(), "p\n0\n");
  EXPECT_EQ(window.connection->text(), "Selected RS232 :  COM 4");
  window.languages[Italian]->click();
  EXPECT_EQ(window.connection->text(), "Selezionata RS232 :  COM 4");
}

// Ctrl+Alt+L asks for the code, which is QXMQ in the shipped settings, and starts the logo loader for any register.
TEST_F(LauncherTest, TheFreeLogoModeWantsTheInstallationsCode) {
  if (!platform::testing::onUnix)
    GTEST_SKIP() << "no shell scripts here";
  installShippedFiles();
  installTool(logoProgram);
  MainWindow window;
  window.show();
  choose(window, "VELMORA 240");
  enum class Way { Confirm, Escape };
  const auto makeCodeInput = [&window](const QString& code, Way way) {
    QTimer::singleShot(0, &window, [code, way] {
      auto* password = qobject_cast<PasswordWindow*>(QApplication::activeModalWidget());
      ASSERT_TRUE(password);
      EXPECT_EQ(password->code->echoMode(), QLineEdit::Password);
      QTest::keyClicks(password->code, code);
      if (way == Way::Confirm)
        QTest::mouseClick(password->confirm, Qt::LeftButton);
      else
        QTest::keyClick(password->code, Qt::Key_Escape);
    });
    QTest::keyClick(window.chosenMachine, Qt::Key_L, Qt::ControlModifier | Qt::AltModifier);
  };

  expectBox("ATTENZIONE : usare con cautela");
  expectBox("PWD errata !");
  makeCodeInput("qxmq", Way::Confirm);
  expectBox("ATTENZIONE : usare con cautela");
  makeCodeInput("QXMQ", Way::Escape);
  EXPECT_FALSE(QFile::exists(folder.program() + "/started"));

  expectBox("ATTENZIONE : usare con cautela");
  makeCodeInput("QXMQ", Way::Confirm);
  EXPECT_EQ(folderAndArgumentsOfTheStartedTool(), "brevix\nTEST_ECR\n");
  EXPECT_EQ(window.chosenMachine->text(), "VELMORA 240");
}

// Ctrl+Alt+L would ask for the code.
TEST_F(LauncherTest, AnInstallationWithoutACodeHasNoFreeLogoMode) {
  installShippedFiles();
  MainWindow window;
  window.show();
  choose(window, "VELMORA 240");
  write("TolvIta.ini", "[LOGO FREE]\r\n");
  QTest::keyClick(&window, Qt::Key_L, Qt::ControlModifier | Qt::AltModifier);
  EXPECT_EQ(platform::testing::shownBoxes(), QStringList());
}

TEST_F(LauncherTest, EveryMachineIsAvailable) {
  installShippedFiles();
  MachineTable table;
  readMachines(folder.program() + "/TolvIta.ini", "ITA", table);
  for (const common::RegisterModel& model : common::allModels()) {
    const QString name = model.name;
    if (name == u"KRV EXP" || name == u"VELMORA 4200ITB")
      continue;  // these go by hand only
    const auto row = std::ranges::find_if(machines, [&name](const Machine& each) { return name == each.section; });
    ASSERT_NE(row, machines.end()) << model.name << " needs a row in launcher/machines.h";
    EXPECT_TRUE(table.rows[row - machines.begin()].available) << model.name << " needs a section in TolvIta.ini";
    const bool isInMenu = std::ranges::count(menuOrder, row - machines.begin() + 1) == 1;
    EXPECT_TRUE(isInMenu || name == u"QLP60FX") << model.name;  // which goes by the name of its twin
  }
}

TEST_F(LauncherTest, EveryLanguageFits) {
  installShippedFiles();
  write("Versione.txt", "1.0.0");
  for (const char* tool : {logoProgram, memoryProgram, pluProgram, conversionProgram})
    write(tool, "");
  MainWindow window;
  window.show();
  savePicture(window, "launcher-start", "ITA");
  for (std::size_t button = 0; button < window.languages.size(); ++button) {
    const QString code = QStringList{"ITA", "ENG", "GER", "FRA", "ESP"}[qsizetype(button)];
    window.languages[button]->click();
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

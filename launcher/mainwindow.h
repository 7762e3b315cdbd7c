#pragma once

#include <QActionGroup>
#include <QCommandLinkButton>
#include <QGridLayout>
#include <QLabel>
#include <QMenu>
#include <QPushButton>
#include <QStackedWidget>
#include <QToolButton>

#include "common/languagefile.h"
#include "launcher/machines.h"
#include "launcher/texts.h"
#include "platform/window.h"

namespace launcher {

// The launcher's window. The user chooses the language and a machine, and starts the tools for this machine.
class MainWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit MainWindow(QWidget* parent = nullptr);

  QMenu* configurationMenu;
  QAction* portSetupAction;
  QMenu* machineMenu;
  QAction* exitAction;

  QLabel* headingLabel;
  QPushButton* machineButton;  // opens the menu of machines
  std::array<QCommandLinkButton*, MachineTable::ToolCount> toolButtons;
  QLabel* connectionLabel;  // how the register is reached
  std::array<QToolButton*, 5> languageButtons;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  void buildMenus();
  QWidget* buildPicturePanel();
  QWidget* buildToolPanel();
  QWidget* buildLanguagePanel();

  // Reads TolvLang.ini, which the user, the simulator or a second launcher may have changed since the launcher read it
  // last. Returns false if the file is missing or empty. The launcher then keeps the settings that it has, because they
  // are all that is left of the file.
  bool readLanguageFile();
  void refreshFromFiles();
  // Shows the texts in the present language, and the machines that are available.
  void updateControls();
  void chooseMachine(int number);
  void showTools(const QString& machineName);
  void chooseLanguage(common::Language language);
  void saveLanguage();
  void showConnection(const QString& iniFile);

  // These functions start a program and return only when that program has ended. If it cannot start, an error is shown.
  // startFreeLogoMode() asks for the password first.
  void runTool(const Tool& tool, const QString& argument, const QString& caption);
  void runPortSetup();
  void startFreeLogoMode();
  void runProgram(const Tool& tool, const QString& argument);

  int machineNumber_ = 0;  // 0: none chosen
  common::LanguageSettings languageSettings_;
  MachineTable machineTable_;
  const Texts* texts_ = &defaultTexts;

  QActionGroup* machineActions_;
  QStackedWidget* pageStack_;  // the tools, or the name of the tool that is running
  QLabel* runningToolLabel_;
  QStackedWidget* toolPageStack_;  // the tools of the machine, or the request to choose one
  QGridLayout* toolGrid_;
  QLabel* promptLabel_;
};

}  // namespace launcher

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

// The way into the suite: language, machine, and the tools of that machine.
class MainWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit MainWindow(QWidget* parent = nullptr);

  QMenu* configuration;
  QAction* portSetup;
  QMenu* machines;
  QAction* exit;

  QLabel* heading;
  QPushButton* chosenMachine;  // opens the menu of machines
  std::array<QCommandLinkButton*, MachineTable::ToolCount> tools;
  QLabel* connection;  // how the register is reached
  std::array<QToolButton*, 5> languages;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool handleKeyBeforeControls(QKeyEvent* event) override;

 private:
  void buildMenus();
  QWidget* buildPicture();
  QWidget* buildTools();
  QWidget* buildLanguages();

  void refreshFromFiles(bool withLanguageSettings);
  // Shows the texts in the present language, and the machines that are available.
  void updateControls();
  void chooseMachine(int number);
  void showToolsOfChosenMachine(const QString& machineName);
  void chooseLanguage(common::Language language);
  void saveLanguage();
  void showConnection(const QString& iniFile);

  // These wait until the started program has ended. If it cannot start, the user is told.
  void runTool(const Tool& tool, const QString& argument, const QString& caption);
  void runPortSetup();
  void startFreeLogoMode();
  void runProgram(const Tool& tool, const QString& argument);

  int machine_ = 0;  // 0: none chosen
  common::LanguageSettings languageSettings_;
  MachineTable table_;
  const Texts* texts_ = &designTexts;

  QActionGroup* machineActions_;
  QStackedWidget* pages_;  // the tools, or the name of the tool that is running
  QLabel* running_;
  QStackedWidget* toolPages_;  // the tools of the machine, or the request to choose one
  QGridLayout* toolGrid_;
  QLabel* request_;
};

}  // namespace launcher

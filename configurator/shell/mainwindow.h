#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>
#include <QTabWidget>
#include <array>

#include "configurator/core/session.h"
#include "configurator/shell/commands.h"
#include "configurator/shell/pendrivepanel.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

class MainWindow;

// What the main window opens and calls in the folders that stand after it; the program joins them.
struct WindowTable {
  EditorFactories editors;
  std::function<ConfigurationPanel*(Session&, MainWindow&)> configurations;
  std::function<bool(Session&)> completePresets;  // completes the preset files for the pen drive; false when it failed
};

// The window that all others are opened from. The user works on the files of a configuration or on a register.
class MainWindow : public platform::Window {
  Q_OBJECT

 public:
  MainWindow(Session& session, WindowTable windows);

  // Shows the session as it is now. Whoever changes it calls this.
  void refresh();

  void open(Editor editor);
  void setConfiguration(const QString& name);  // the open one; empty: none
  void setLoaded(const QString& name);         // the one that goes to the register, without being opened

  QAction* M51;  // about
  QAction* M52;  // help
  QAction* M6;   // exit

  QLabel* Text4;           // configuration
  platform::Lamp* Shape4;  // lit while one is open
  QLabel* Text5;           // working mode
  QLabel* Text6;           // wait notice

  QWidget* Frame2;  // link to the register
  platform::Lamp* Picture2;
  QLabel* Label2;  // on or off
  QLabel* Text1;   // register and port
  QPushButton* Command10;
  QPushButton* Command11;

  QTabWidget* SSTab1;
  std::array<QPushButton*, 16> Command4{};  // work on files; there is no 12

  QWidget* Frame12;
  QLabel* Label7;                           // says what follows
  QLabel* Label8;                           // model
  QLabel* Label9;                           // firmware
  QLabel* Label10;                          // view only
  std::array<QPushButton*, 21> Command5{};  // work on the register

  PenDrivePanel* Frame6;
  ConfigurationPanel* Frame3;

  QGroupBox* Frame1;
  platform::LogList* List1;

 protected:
  void load() override;
  void exitCommand() override;
  bool keyPreview(QKeyEvent* event) override;

 private:
  using Command = MainCommand;

  void buildMenus();
  QWidget* buildStatus();
  QWidget* buildLink();
  void buildCommands(Command::Group group, QWidget& frame, int columns);
  void buildFileCommands();
  void buildRegisterCommands();
  QWidget* buildInformation();
  void speak();

  QPushButton*& button(const Command& command);
  Editor forModel(Editor editor) const;
  bool isOffered(const Command& command) const;  // for this model
  bool isReady(const Command& command) const;    // as things stand

  bool lacksKeyTable() const;

  void showPage(QWidget* page);
  void focusWork();

  void run(const Command& command);
  bool findRegister();
  void editorClosed();

  void Command10_Click();
  bool COMMAND1_CLICK();  // false when the register has not been told that the work is over
  Link::WorkEnd finishRegisterWork();

  void openPenDrivePanel();
  void Command7_Click();
  void Command8_Click();
  bool closeConfiguration();
  bool writeBack();

  void M6_Click();

  Session& session_;
  WindowTable windows_;
  QString configuration_;
  QString loaded_;
  bool choosingPenDrive_ = false;
  QPushButton* lastCommand_ = nullptr;  // where the keyboard goes on when what it began is over
  QLabel* linkCaption_;
  QStackedWidget* pages_;
};

}  // namespace configurator

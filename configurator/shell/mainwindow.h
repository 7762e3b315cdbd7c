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

// The functions with which the main window opens windows of other source folders. windowTable() provides them, because
// the main window cannot include the headers of these folders: that would be a circular dependency.
struct WindowTable {
  EditorFactories editorFactories;
  std::function<AbstractArchivePanel*(Session&, MainWindow&)> makeArchivePanel;
  // Writes the edited settings to the preset files in the work folder, before these are copied back to the pen drive.
  // Returns false if this failed.
  std::function<bool(Session&)> updatePresetFiles;
};

// The window with which the program starts. From here the user works on the files of a configuration or a pen drive, or
// on a register.
class MainWindow : public platform::Window {
  Q_OBJECT

 public:
  MainWindow(Session& session, WindowTable windows);

  // Shows the session as it is now. Call this after changing the session.
  void refresh();

  void open(Editor editor);
  void setOpenConfiguration(const QString& name);  // empty: none
  // Shows the name of the configuration that the user is about to upload; empty: none. An upload does not open
  // this configuration, so setOpenConfiguration() is not called for it.
  void setConfigurationToUpload(const QString& name);

  QAction* aboutAction;
  QAction* helpAction;
  QAction* exitAction;

  QLabel* configurationLabel;
  platform::Lamp* configurationLamp;  // visible while a configuration is open
  QLabel* workplaceLabel;
  QLabel* waitLabel;

  platform::Lamp* linkLamp;
  QLabel* linkStateLabel;
  QLabel* registerLabel;  // the register's name and port
  QPushButton* linkButton;
  QPushButton* unlinkButton;

  QTabWidget* filePages;
  std::array<QPushButton*, 16> fileButtons{};  // by MainCommand::index; there is no 12

  QWidget* registerPage;
  QLabel* modelLabel;
  QLabel* firmwareLabel;
  QLabel* viewOnlyLabel;
  std::array<QPushButton*, 21> registerButtons{};

  PenDrivePanel* penDrivePanel;
  AbstractArchivePanel* archivePanel;
  platform::LogList* messageList;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  using Command = MainCommand;

  void buildMenus();
  QWidget* buildTopBar();
  QWidget* buildLinkPanel();
  void buildButtons(Command::Group group, QWidget& frame, int columnCount);
  void buildFilePages();
  void buildRegisterPage();
  QWidget* buildMessageList();

  QPushButton*& button(const Command& command);
  Editor editorForModel(Editor editor) const;
  bool isForThisModel(const Command& command) const;
  bool canRun(const Command& command) const;

  bool hasOnlyIndirectAccess() const;

  void setArchiveHintVisible(bool visible);
  void showPage(QWidget* page);
  void restoreFocus();

  void run(const Command& command);
  bool checkSameRegister();
  void handleEditorClosed();

  void linkRegister();
  bool unlinkRegister();  // false: the register could not be told that the work is over
  // Tells the register that the work on it is over, if it wants to be told.
  Link::EndOfWork sendEndOfWork();

  bool closeConfiguration();
  void endProgram();

  Session& session_;
  WindowTable windowTable_;
  QString openConfigurationName_;
  QString configurationToUpload_;
  QPushButton* lastButton_ = nullptr;  // gets the focus again when the work that it started is over
  QStackedWidget* pages_;
};

}  // namespace configurator

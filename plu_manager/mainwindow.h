#pragma once

#include <QStackedWidget>

#include "platform/window.h"
#include "plu_manager/fileheaderpanel.h"
#include "plu_manager/formatpanel.h"
#include "plu_manager/restorepanel.h"
#include "plu_manager/savepanel.h"
#include "plu_manager/serialwindow.h"
#include "plu_manager/structurepanel.h"

namespace plu_manager {

// The main window: its menus, and the panel of the command that was chosen last.
class MainWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit MainWindow(const QString& model);

  void connectToRegister();  // to be called after the window has appeared on the screen

  const Texts texts = Texts::loadChosenLanguage();
  RegisterLink link;

  QMenu* databaseMenu;
  QAction* structureAction;   // shows the format of the register's database
  QAction* fileHeaderAction;  // shows the header of a PLU file
  QAction* formatAction;
  QAction* saveAction;
  QAction* restoreAction;
  QAction* convertAction;
  QAction* serialPortAction;
  QAction* aboutAction;
  QAction* exitAction;
  QPushButton* exitButton;

  StructurePanel* structurePanel = new StructurePanel(texts);
  FileHeaderPanel* fileHeaderPanel = new FileHeaderPanel(texts);
  SavePanel* savePanel = new SavePanel(texts);
  RestorePanel* restorePanel = new RestorePanel(texts);
  FormatPanel* formatPanel = new FormatPanel(texts);
  SerialWindow serialWindow{texts};

 protected:
  void handleCloseRequest() override;

 private:
  using Command = void (MainWindow::*)();

  void buildMenus();
  void buildPanels();
  void showPanel(QWidget* panel);
  void setCommandsEnabled(bool enabled);

  void openPort();
  void switchToSerialWindow();
  RegisterLink::Status askRegister(const std::function<RegisterLink::Status()>& request);
  RegisterLink::Status openLink(const PortSettings& port);
  bool checkRegister();
  void showFailure(RegisterLink::Status status) const;
  [[noreturn]] void reportAndEndProgram(RegisterLink::Status status);

  void runCommand(const char* errorPrefix, Command command);
  void runOnDatabase(Command command);
  void showStructure();
  void openFormatPanel();
  void saveDatabase();
  void restoreDatabase();
  void showFileHeader();
  void formatDatabase();
  void formatIfConfirmed();
  void restoreChosenFile();
  bool checkForPlu();
  bool confirmErasingDatabase(Words question);
  void runTopUpWindow();
  void showAbout();

  FileDialogs fileDialogs_{texts};
  QString restorePath_;                // the file to restore; empty again when all of it is in the register
  QList<Structure> confirmedFormats_;  // the formats of databases that may be erased without asking again
  QStackedWidget* panelStack_ = new QStackedWidget;
};

}  // namespace plu_manager

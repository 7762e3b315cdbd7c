#pragma once

#include <QStackedWidget>

#include "platform/window.h"
#include "plu_manager/fileinfopanel.h"
#include "plu_manager/formatpanel.h"
#include "plu_manager/restorepanel.h"
#include "plu_manager/savepanel.h"
#include "plu_manager/serialwindow.h"
#include "plu_manager/structurepanel.h"

namespace plu_manager {

// The main window: its menus, and the panel of the command that was chosen last.
class Form1 : public platform::Window {
  Q_OBJECT

 public:
  explicit Form1(const QString& machine);

  void startUp();  // once the window is on the screen

  const Texts texts = Texts::chosen();
  RegisterLink link;

  QMenu* D1;              // DataBase
  QAction* D2;            // the register's structure
  QAction* D8;            // a file's header
  QAction* D3;            // format
  QAction* D4;            // save
  QAction* D5;            // restore
  QAction* P4;            // conversion for top-ups
  QAction* S1;            // serial port
  QAction* A1;            // about
  QAction* H11;           // help
  QAction* E1;            // exit
  QPushButton* Command1;  // exit

  StructurePanel* Frame1 = new StructurePanel(texts);
  FileInfoPanel* Frame2 = new FileInfoPanel(texts);
  SavePanel* Frame3 = new SavePanel(texts);
  RestorePanel* Frame4 = new RestorePanel(texts);
  FormatPanel* Frame5 = new FormatPanel(texts);
  Seriale serial{texts};

 protected:
  void exitCommand() override;

 private:
  using Work = void (Form1::*)();

  void buildMenus();
  void buildPanels();
  void showPanel(QWidget* panel);  // null: none
  void offerCommands(bool offered);

  void findPort();
  void chooseSerialPort();
  RegisterLink::Found ask(const std::function<RegisterLink::Found()>& question);
  bool openLink(const PortSettings& port);
  bool findRegister();
  void tell(RegisterLink::Found found) const;
  [[noreturn]] void refuse(RegisterLink::Found found);

  void onRegister(const char* errorWords, Work work);
  void withDatabase(Work work);
  void D2_CLICK();
  void D3_CLICK();
  void D4_CLICK();
  void D5_CLICK();
  void D8_CLICK();
  void COMMAND8_CLICK();
  void sendFormat();
  void restoreFile();
  bool mayDropData(Words question);
  void convertForTopUps();
  void showAbout();

  FileBoxes files_{texts};
  QString toRestore_;             // the file that was chosen, until all of it is in the register
  QList<StrutturaDba> toBeLost_;  // the database that the user has agreed to lose
  QStackedWidget* panels_ = new QStackedWidget;
};

}  // namespace plu_manager

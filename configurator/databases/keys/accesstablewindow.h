#pragma once

#include <QGroupBox>
#include <QListWidget>
#include <QStackedWidget>

#include "configurator/databases/keys/accesskeywindow.h"
#include "platform/grid.h"

namespace configurator {

// All indirect-access keys of the open configuration or pen drive, a row each.
class AccessTableWindow : public platform::Window {
  Q_OBJECT

 public:
  AccessTableWindow(Session& session, QWidget* owner);
  ~AccessTableWindow() override;

  KeyStore store;
  AccessKeyWindow* editor = nullptr;  // once the window is open

  QAction* C11;  // restore
  QAction* C12;  // save
  QAction* C15;  // resets every key
  QAction* C16;  // takes all keys off their pages,
  QAction* C17;  // or those of one department
  QAction* C14;  // places the PLUs
  QAction* V;    // preview
  QAction* C13;  // structure
  QAction* C2;   // help
  QAction* C3;   // exit

  QWidget* Frame2;  // the keys
  platform::Grid* MSFlexGrid1;
  QLabel* Picture1;       // of a pen drive
  QPushButton* Command1;  // restore
  QPushButton* Command2;  // save

  QGroupBox* Frame1;  // the structure
  QListWidget* List1;
  QLineEdit* Text1;       // the format's name
  QPushButton* Command3;  // back to the keys

 protected:
  void load() override;
  void exitCommand() override;

 private:
  void buildMenus();
  void buildKeys();
  void buildStructure();

  bool LEGGIPLUINDACCSUFILE();
  bool SCRIVIPLUINDIRECTACCESSSUFILE();
  void editKey(int key);
  bool mayDropAll(Dropping how) const;  // what is not saved yet, and what stands in the editor
  void change(const char* command, const std::function<void()>& step);
  void C13_Click();
  void C14_Click();
  void C17_Click();
  void V_Click();
  void showKeys();
  void refreshCommands();

  Session& session_;
  QStackedWidget* pages_;
  bool loaded_ = false;  // else the rows must not take the place of what is stored
};

}  // namespace configurator

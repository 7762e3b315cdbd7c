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
  AccessKeyWindow* editor = nullptr;  // null until the window opens

  QAction* restoreAction;
  QAction* saveAction;
  QAction* clearKeysAction;        // clears every key
  QAction* clearPagesAction;       // takes all keys off their pages
  QAction* clearDepartmentAction;  // takes the keys of one department off their pages
  QAction* replaceKeysAction;      // replaces all keys by keys for the PLUs
  QAction* previewAction;
  QAction* structureAction;
  QAction* helpAction;
  QAction* exitAction;

  QWidget* keysPage;
  platform::Grid* grid;
  QLabel* penDriveIcon;
  QPushButton* restoreFromFileButton;
  QPushButton* saveToFileButton;

  QGroupBox* structurePage;
  QListWidget* formatNumberList;
  QLineEdit* formatNameEdit;
  QPushButton* closeStructureButton;  // back to the keys

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  void buildMenus();
  void buildKeysPage();
  void buildStructurePage();

  // readKeys() and saveKeys() return false if they fail. The user is told why, unless the file was missing when the
  // window opened for the first time.
  bool readKeys();
  bool saveKeys();
  void editKey(int key, int column);
  void typeIntoEditor(int key, int column);
  // If the table or the editor has unsaved changes, asks the user whether they may be lost. Returns false if he says
  // no.
  bool confirmDiscarding(Discarding discarding) const;
  void changeKeys(const char* routineName, const std::function<void()>& change);
  void showStructure();
  void replaceAllKeysFromPluList();
  void clearDepartmentPages();  // asks the user which department
  void openPageWindow();
  void refresh();
  void updateCommands();

  Session& session_;
  QStackedWidget* pageStack_;
  bool isLoaded_ = false;  // false: the keys could not be read, so the rows must not be saved
};

}  // namespace configurator

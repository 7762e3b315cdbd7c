#pragma once

#include <QAction>
#include <QStackedWidget>
#include <vector>

#include "configurator/workspace/structure/viewer.h"
#include "configurator/workspace/tablepage.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

struct ParameterTable;

// The databases of the open configuration, each as a table on a page of its own. Changes reach the configuration only
// when the user saves them.
class WorkspaceWindow : public platform::Window {
  Q_OBJECT

 public:
  WorkspaceWindow(Session& session, QWidget* owner);

  QAction* restoreAll;
  QAction* saveAll;
  std::vector<QAction*> listings;  // each shows the format of a database
  QAction* dimensions;             // hidden until the user presses Ctrl+Alt+B
  QAction* tables;                 // of a restaurant
  QAction* help;
  QAction* exit;
  QPushButton* denominations;  // of a company's tickets
  QPushButton* levels;
  QPushButton* modifiers;

  platform::TabPages* tabs;
  std::vector<Page*> pages;
  structure::Viewer* viewer;

  Page& pageOf(const Database& database) const;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool handleKeyBeforeControls(QKeyEvent* event) override;

 private:
  void buildMenus();
  void buildStructureMenu(QMenu& menu);
  void addPages();
  void addButtonsOpeningWindows();
  Table& tableContentOf(const Database& database) const;

  void showViewer(bool shown);
  void editParameterTable(const ParameterTable& table);
  bool isSaved() const;
  // readPages() and savePages() return false if a page failed, after a message to the user.
  bool readPages();
  bool savePages();
  void reloadDatabasesFromFiles();
  void saveDatabases();
  void updateControls();

  Session& session_;
  QStackedWidget* const content_;
};

}  // namespace configurator

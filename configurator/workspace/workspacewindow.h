#pragma once

#include <QAction>
#include <QStackedWidget>
#include <vector>

#include "configurator/shell/discarding.h"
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
  WorkspaceWindow(Session& session, QWidget* parent);

  QAction* restoreAllAction;
  QAction* saveAllAction;
  std::vector<QAction*> listingActions;  // each shows the format of a database
  QAction* dimensionsAction;             // hidden until the user presses Ctrl+Alt+B
  QAction* restaurantTablesAction;       // of a restaurant
  QAction* helpAction;
  QAction* exitAction;
  QPushButton* denominationsButton;  // of a company's tickets
  QPushButton* functionLevelsButton;
  QPushButton* modifiersButton;

  platform::TabPages* tabs;
  std::vector<Page*> pages;
  structure::Viewer* viewer;

  Page& pageOf(const Database& database) const;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  void buildMenus();
  void buildStructureMenu(QMenu& menu);
  void addPages();
  void addButtons();
  Table& tableOf(const Database& database) const;

  void setViewerVisible(bool visible);
  void editParameterTable(const ParameterTable& table);
  bool isSaved() const;
  bool confirmDiscarding(Discarding discarding) const;
  // readPages() and savePages() return false if a page failed, after a message to the user.
  bool readPages();
  bool savePages();
  void reloadDatabases();
  void saveDatabases();
  void updateControls();

  Session& session_;
  QStackedWidget* const contentStack_;
};

}  // namespace configurator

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

// The databases of the open configuration, each as a table on a page of its own. What the user changes reaches the
// configuration when he saves it.
class WorkspaceWindow : public platform::Window {
  Q_OBJECT

 public:
  WorkspaceWindow(Session& session, QWidget* owner);

  QAction* C11;               // restores all databases
  QAction* C12;               // saves them
  std::vector<QAction*> C13;  // one for each listing of a structure
  QAction* C1313;             // the dimensions of all, for those who know the keys
  QAction* C41;               // restaurant tables
  QAction* C2;                // help
  QAction* C3;                // exit
  QPushButton* Command31;     // a company's tickets
  QPushButton* Command34;     // function levels
  QPushButton* Command37;     // variants

  platform::TabPages* SSTab1;
  std::vector<Page*> pages;
  structure::Viewer* Frame1;

  Page& pageOf(const Database& database) const;

 protected:
  void load() override;
  void exitCommand() override;
  bool keyPreview(QKeyEvent* event) override;

 private:
  void buildMenus();
  void buildStructureMenu(QMenu& menu);
  void addPages();
  void addSideWindows();
  Table& tableOf(const Database& database) const;

  void showViewer(bool shown);
  void editParameters(const ParameterTable& table);
  bool isSaved() const;
  bool restoreAllPages();
  bool saveAllPages();
  void C11_Click();
  void C12_Click();
  void refresh();

  Session& session_;
  QStackedWidget* const room_;
};

}  // namespace configurator

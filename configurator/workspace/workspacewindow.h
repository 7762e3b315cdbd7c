#pragma once

#include <QAction>
#include <vector>

#include "configurator/workspace/page.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

// The databases of the open configuration, each as a table on a page of its own. What the user changes reaches the
// configuration when he saves it.
class AllDBinGrid : public platform::Window {
  Q_OBJECT

 public:
  AllDBinGrid(Session& session, QWidget* owner);

  QAction* C11;  // restores all databases
  QAction* C12;  // saves them
  QAction* C2;   // help
  QAction* C3;   // exit
  platform::TabPages* SSTab1;
  std::vector<Page*> pages;

 protected:
  void load() override;
  void exitCommand() override;

 private:
  void addPages();
  void buildMenus();
  bool isSaved() const;
  void C11_Click();
  void C12_Click();
  void refresh();

  Session& session_;
};

}  // namespace configurator

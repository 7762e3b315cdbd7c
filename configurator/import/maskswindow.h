#pragma once

#include <QCheckBox>
#include <QListWidget>
#include <QPushButton>

#include "configurator/import/masks.h"
#include "configurator/import/toolwindow.h"

namespace configurator {

// The list of the masks. Its own words are Italian in every language.
class MasksWindow : public ToolWindow {
  Q_OBJECT

 public:
  MasksWindow(Session& session, QWidget* owner);

  QListWidget* List1;
  QLineEdit* Text1;       // the chosen mask
  QPushButton* Command1;  // makes one
  QPushButton* Command2;  // edits
  QPushButton* Command3;  // deletes
  QPushButton* Command4;  // restores the factory's
  QCheckBox* Check1;      // a click chooses the default mask
  QLineEdit* Text2;       // which is this
  QAction* U1;            // exit

 protected:
  void load() override;
  void exitCommand() override;

 private:
  void layOut();
  bool attempt(const char* routine, const std::function<void()>& step);
  void AggiornaMask();
  QString chosen() const;  // empty unless it is in the list
  void List1_Click();
  void Check1_Click();
  void Command1_Click();
  void Command2_Click();
  void Command3_Click();
  void Command4_Click();
  bool storeDefault();

  Mask mask_;
};

}  // namespace configurator

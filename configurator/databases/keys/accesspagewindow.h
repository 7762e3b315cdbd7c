#pragma once

#include "configurator/databases/keys/keystore.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

// One page of a department's keys as the register shows it, on which they can be moved.
class AccessPageWindow : public platform::Window {
  Q_OBJECT

 public:
  AccessPageWindow(Session& session, KeyStore& store, QWidget* owner);

  std::vector<QPushButton*> Command2;  // the keys, row by row, however many the model has
  platform::ChoiceBox* Combo2;         // department
  platform::ChoiceBox* Combo1;         // page
  QPushButton* Command1;               // shows that
  QPushButton* Command4;               // begins to move keys
  QPushButton* Command5;               // ends it
  QAction* U;                          // exit

 Q_SIGNALS:
  void keyMoved();

 private:
  QWidget* buildKeys();
  QLayout* buildChoice();
  void arrange();

  void Command1_Click();
  void Command2_Click(int position);
  void setMoving(bool moving);
  void drawPage();

  Session& session_;
  KeyStore& store_;
  int department_ = 1;
  int page_ = 1;
  std::vector<int> shown_;  // the key at each position
  bool moving_ = false;
  int pickedUp_ = 0;  // a position
};

}  // namespace configurator

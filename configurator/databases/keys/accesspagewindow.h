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

  std::vector<QPushButton*> keys;  // row by row, however many the model has
  platform::ChoiceBox* department;
  platform::ChoiceBox* page;
  QPushButton* showPage;
  QPushButton* moveKeys;  // begins it
  QPushButton* endMoving;

 Q_SIGNALS:
  void keyMoved();

 private:
  QWidget* buildKeys();
  QLayout* buildChoice();
  void arrange();

  void showChosenPage();
  void pressKey(int position);
  void setMoving(bool moving);
  void drawPage();

  Session& session_;
  KeyStore& store_;
  int shownDepartment_ = 1;
  int shownPage_ = 1;
  std::vector<int> shownKeys_;  // the key at each position
  bool moving_ = false;
  int pickedUp_ = 0;  // a position
};

}  // namespace configurator

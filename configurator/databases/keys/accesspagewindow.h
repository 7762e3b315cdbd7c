#pragma once

#include "configurator/databases/keys/keystore.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {

// Shows one page of a department's keys as the register does, and lets the user move the keys.
class AccessPageWindow : public platform::Window {
  Q_OBJECT

 public:
  AccessPageWindow(Session& session, KeyStore& store, QWidget* owner);

  std::vector<QPushButton*> keyButtons;  // a button for each position on the page, row by row
  platform::ChoiceBox* departmentBox;
  platform::ChoiceBox* pageBox;
  QPushButton* showPageButton;
  QPushButton* moveKeysButton;  // starts the moving of keys
  QPushButton* endMovingButton;

 Q_SIGNALS:
  void keyMoved();

 private:
  QWidget* buildKeyButtons();
  QLayout* buildPageChoice();
  void arrangeControls();

  bool isPageChosen() const;  // false if the department or the page is no valid number
  void showChosenPage();      // tells the user if no page is chosen
  // While keys are being moved: picks the key up, or puts down the one that was picked up before.
  void handleKeyClick(int positionNumber);
  void setMoving(bool moving);
  void drawPage();

  Session& session_;
  KeyStore& store_;
  int shownDepartment_ = 1;
  int shownPage_ = 1;
  std::vector<int> pageKeys_;  // the key at each position
  bool isMoving_ = false;
  int sourcePosition_ = 0;  // the position of the key that is being moved; 0: none
};

}  // namespace configurator

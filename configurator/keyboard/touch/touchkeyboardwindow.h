#pragma once

#include <QStackedWidget>

#include "configurator/keyboard/touch/additionalkeyspanel.h"
#include "configurator/keyboard/touch/detailframe.h"
#include "configurator/keyboard/touch/editpanel.h"
#include "configurator/keyboard/touch/movepanel.h"
#include "configurator/keyboard/touch/storage.h"
#include "platform/window.h"

namespace configurator::touch {

// Edits the keys of a touch register page by page, in the open configuration, which may be on a pen drive. The window
// can be opened only once: for the next time, create a new one.
class TouchKeyboardWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit TouchKeyboardWindow(Session& session, QWidget* parent = nullptr);

  QAction* helpAction;
  QAction* exitAction;

  QWidget* pageArea;  // the page and its commands
  KeyGrid* keyGrid;
  QLabel* pageLabel;
  QLabel* earlierPagesIcon;  // an icon, shown from page 2 on
  QLabel* penDriveIcon;      // an icon, shown if the keys are on a pen drive
  QPushButton* previousButton;
  QPushButton* nextButton;
  QPushButton* editButton;
  QPushButton* moveKeyButton;
  QPushButton* removeButton;
  QPushButton* editAdditionalKeysButton;
  QPushButton* saveButton;
  QPushButton* saveAndExitButton;

  DetailFrame* detailFrame;
  MovePanel* movePanel;  // takes the place of the key's details
  EditPanel* editPanel;  // fills the window, as does additionalKeysPanel
  AdditionalKeysPanel* additionalKeysPanel;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  QLayout* buildHeading();
  QLayout* buildButtons();
  void arrangeControls();
  void connectControls();

  void saveDepartmentKeyTexts(const Choices& choices);
  void fillAdditionalKeysPanel(const Choices& choices);

  void showPanel(QWidget* panel);  // null: back to the page
  void showPage(int page);         // also warns of keys that are too large for their position
  void refreshPage();
  void warnOfOversizedKeys();
  void select(int position);
  int selectedSlot() const { return pageLayout_.at(selectedPosition_).slot; }

  void removeKey();
  void editKey();
  void applyEditedKey(Key key);
  void chooseNewPosition();
  void moveKeyTo(int position);
  bool saveKeyboard();

  Session& session_;
  const std::unique_ptr<KeyboardStorage> storage_;
  Keyboard keyboard_;
  PageLayout pageLayout_;
  int currentPage_ = 1;
  int selectedPosition_ = 0;
  QStackedWidget* panels_;
  QStackedWidget* bottomPanels_;
};

}  // namespace configurator::touch

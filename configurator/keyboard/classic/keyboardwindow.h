#pragma once

#include <QStackedWidget>

#include "configurator/keyboard/classic/grouppage.h"
#include "platform/errors.h"
#include "platform/window.h"

namespace configurator::classic {

// The editor of the push-button keyboards, on the register or on the open configuration.
class KeyboardWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit KeyboardWindow(Session& session, QWidget* parent = nullptr);

  struct GroupControls {
    KeyTable* table;
    GroupPage* page = nullptr;
    QRadioButton* pageButton = nullptr;  // shows the page; null if there is only one page
    QPushButton* saveButton = nullptr;   // to the file, or to the register
    QPushButton* restoreButton = nullptr;
    QPushButton* editLevelsButton = nullptr;
    platform::Lamp* resultLamp = nullptr;  // green if the register accepted all that was sent, otherwise red
  };
  // The keyboards that the model can have, each with a page of its own. For a printer, these are a PC keyboard, one
  // with 24 keys and one with 60 keys. Any other model with push buttons has one keyboard.
  std::vector<GroupControls> groupControls;
  QAction* helpAction;
  QAction* exitAction;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  void buildPages();
  QLayout* buildPageChoice();
  QWidget* buildPage(GroupControls& controls);
  QLayout* buildButtonRow(GroupControls& controls);
  QString titleOf(const KeyGroup& group) const;

  void loadKeyboard();
  void readKeys();
  bool readKeysFromFile(const KeyGroup* onlyGroup);
  void showKeys();
  void saveKeys(GroupControls& controls);
  void sendChanges(GroupControls& controls);
  void restoreKeys(GroupControls& controls);
  bool isChanged() const;
  void switchToUnsavedPage();

  bool attempt(const char* routine, const std::function<void()>& work);
  void reportRoutineError(const platform::RunTimeError& error, const QString& routineName, bool showRoutineName);

  Session& session_;
  const Keyboard* const keyboard_;  // null: the model has no push buttons
  KeyTables tables_;
  QStackedWidget* pages_ = nullptr;
};

}  // namespace configurator::classic

#pragma once

#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <array>

#include "configurator/core/session.h"
#include "configurator/keyboard/touch/colourbutton.h"
#include "platform/window.h"

namespace configurator::touch {

struct Appearance;

// Opens the editors of a touch register's two keyboards. The user also chooses which of them the register shows, and in
// which theme. A choice that he has changed is saved when he leaves the window.
class KeyboardChoiceWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit KeyboardChoiceWindow(Session& session, QWidget* parent = nullptr);

  QAction* helpAction;
  QAction* exitAction;

  QLabel* kindLabel;      // the keyboard that is chosen now
  QLabel* capacityLabel;  // how many keys the key table has room for
  QLabel* penDriveIcon;   // shown if the configuration is on a pen drive
  QPushButton* editIndirectAccessButton;
  QPushButton* editGenericKeyboardButton;
  std::array<QRadioButton*, 2> kindButtons;  // indirect access, generic
  std::vector<ColourButton*> themeButtons;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  QWidget* buildChosenKindGroup();
  QWidget* buildEditorButtons();
  QWidget* buildKindButtons();
  QWidget* buildThemeButtons();

  void showStoredAppearance();
  void showChosenKind(bool isGeneric);
  void setThemeButtonLooks();
  void openAccessTable();
  void openEditor(Window* editor);  // the editor is deleted when it closes
  void setEditorOpen(bool isOpen);
  Appearance changes() const;
  bool saveOrDiscard();

  Session& session_;
  std::optional<bool> wasGenericChosen_;  // nullopt: the stored choice is unknown
  bool themeHasChanged_ = false;
  bool saveHasFailed_ = false;
};

}  // namespace configurator::touch

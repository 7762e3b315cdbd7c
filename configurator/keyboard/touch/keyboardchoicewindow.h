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

// The way to the two keyboards of a touch register. Which of them the register is to show, and its theme, are stored
// when the window is left.
class KeyboardChoiceWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit KeyboardChoiceWindow(Session& session, QWidget* owner = nullptr);

  QAction* help;
  QAction* exit;

  QLabel* storedKind;    // what leaving stores
  QLabel* keys;          // how many the configuration has
  QLabel* penDriveMark;  // shown while the configuration is that of one
  QPushButton* editIndirectAccess;
  QPushButton* editGeneric;
  std::array<QRadioButton*, 2> kinds;  // indirect access, generic
  std::vector<ColourButton*> themes;

 protected:
  void load() override;
  void exitCommand() override;

 private:
  QWidget* buildStoredKind();
  QWidget* buildEditors();
  QWidget* buildKinds();
  QWidget* buildThemes();

  void showAppearance();
  void showKind(bool isGeneric);
  void showTheme();
  void openIndirectAccess();
  void open(Window* editor);
  void setWaiting(bool waiting);
  Appearance chosen() const;
  bool save();

  Session& session_;
  std::optional<bool> wasGeneric_;  // none: it could not be read
  bool themeHasChanged_ = false;
  bool saveHasFailed_ = false;
};

}  // namespace configurator::touch

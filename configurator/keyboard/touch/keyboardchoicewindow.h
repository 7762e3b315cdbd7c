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

  QAction* C2;  // help
  QAction* C3;  // exit

  QLabel* Label4;                        // the kind of the configuration, which leaving stores
  QLabel* Label5;                        // how many keys it has
  QLabel* Picture1;                      // of a pen drive
  QPushButton* Command1;                 // opens the indirect-access keys
  QPushButton* Command2;                 // opens the generic keyboard
  std::array<QRadioButton*, 2> Option1;  // the kind to store: indirect access, generic
  std::vector<ColourButton*> Command3;   // the model's themes

 protected:
  void load() override;
  void exitCommand() override;

 private:
  QWidget* buildStoredKind();
  QWidget* buildEditors();
  QWidget* buildKinds();
  QWidget* buildThemes();

  void Form_Load();
  void showKind(bool isGeneric);
  void showTheme();
  void Command1_Click();
  void open(Window* editor);
  void setWaiting(bool waiting);
  Appearance chosen() const;
  bool save();

  Session& session_;
  std::optional<bool> wasGeneric_;  // none: it could not be read
  bool TemaCambiato = false;
  bool saveHasFailed_ = false;
};

}  // namespace configurator::touch

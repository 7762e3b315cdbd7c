#pragma once

#include <QCheckBox>
#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>

#include "keyboard_setup/model/chain.h"
#include "keyboard_setup/model/keymap.h"
#include "keyboard_setup/windows/messages.h"
#include "platform/window.h"

namespace keyboard_setup {

// Edits the key map of the main keyboard, the extension or the chip-card keypad. Every way out keeps the changes.
class KeyMapWindow : public platform::Window {
  Q_OBJECT

 public:
  KeyMapWindow(const Messages& messages, const ModuleRecord& record, int firstKey, QWidget* parent);

  const QByteArray& KeyMap() const { return grid_.KeyMap(); }

  std::vector<QPushButton*> Keys;  // one for each place
  QGroupBox* const KeyControls;
  QCheckBox* const UnusedCheck;
  std::array<QRadioButton*, key::shapes.size()> KeyTypeOption{};
  QPushButton* const DefaultMapping;
  QPushButton* const Back;

 private:
  QWidget* makeBoard();
  void fillKeyControls();
  void beginWork();
  void select(int place);
  void setType(char type);
  void ResetKeyMap();
  void ShowKeyMap();
  void ShowKeyControls();

  static constexpr int noKey = -1;

  const Messages& messages_;
  const KindInfo& info_;
  const int FirstKey;
  KeyGrid grid_;
  int CurrentKey = noKey;
};

}  // namespace keyboard_setup

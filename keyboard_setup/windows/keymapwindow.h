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

// Edits the key map of the main keyboard, the extension or the chip-card keypad. The changes are kept, however the user
// closes the window.
class KeyMapWindow : public platform::Window {
  Q_OBJECT

 public:
  KeyMapWindow(const Messages& messages, const DeviceRecord& record, int firstKeyNumber, QWidget* parent);

  const QByteArray& keyMap() const { return grid_.keyMap(); }

  std::vector<QPushButton*> keyButtons;  // one for each position of the grid
  QGroupBox* const optionsGroup;
  QCheckBox* const unusedKeyBox;
  std::array<QRadioButton*, key::shapes.size()> shapeButtons{};
  QPushButton* const restoreButton;
  QPushButton* const exitButton;

 private:
  QWidget* makeBoard();
  void addKeyOptionButtons();
  void clearSelection();
  void select(int position);
  void setShapeOfSelectedKey(char shape);
  void restoreDefaults();
  void refreshKeys();
  void refreshKeyOptions();

  static constexpr int noPosition = -1;

  const Messages& messages_;
  const KindInfo& kindInfo_;
  const int firstKeyNumber_;
  KeyGrid grid_;
  int selectedPosition_ = noPosition;
};

}  // namespace keyboard_setup

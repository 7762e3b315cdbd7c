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
  KeyMapWindow(const Messages& messages, const DeviceRecord& record, int firstKey, QWidget* parent);

  const QByteArray& keyMap() const { return grid_.keyMap(); }

  std::vector<QPushButton*> keys;  // one for each position of the grid
  QGroupBox* const keyOptions;
  QCheckBox* const unused;
  std::array<QRadioButton*, key::shapes.size()> shapes{};
  QPushButton* const restore;
  QPushButton* const exit;

 private:
  QWidget* makeBoard();
  void addKeyOptionButtons();
  void clearSelection();
  void select(int place);
  void setShapeOfSelectedKey(char shapeOrUnused);
  void askToRestoreDefaults();
  void refreshKeys();
  void refreshKeyOptions();

  static constexpr int noKey = -1;

  const Messages& messages_;
  const KindInfo& info_;
  const int firstKey_;
  KeyGrid grid_;
  int selected_ = noKey;
};

}  // namespace keyboard_setup

#pragma once

#include <QComboBox>
#include <QLabel>

#include "keyboard_setup/line/eeprom.h"

namespace keyboard_setup {

// The wizard's last page. It shows for each address what the module is, and lets the user choose what the module
// becomes.
class IdentityPage : public QWidget {
  Q_OBJECT

 public:
  IdentityPage();

  std::array<QLabel*, identityRows> addresses{}, blocks{}, devices{};
  std::array<QComboBox*, identityRows> newDevices{};

  void clearShownIdentities();  // for the time in which the modules are read; keeps the user's choices
  // Shows the identity blocks that were read. The user's choice for an address is dropped if the block there has
  // changed or the module no longer answers.
  void showIdentities(const std::vector<Identity>& identities);
  std::vector<const Device*> changesByAddress() const;  // null for an address where nothing changes
  bool hasChanges() const;

 Q_SIGNALS:
  void choiceChanged();

 private:
  void showRow(int row, const Identity& identity);

  std::array<Identity, identityRows> identities_;
};

}  // namespace keyboard_setup

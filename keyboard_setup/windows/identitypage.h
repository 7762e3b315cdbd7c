#pragma once

#include <QComboBox>
#include <QLabel>

#include "keyboard_setup/line/eeprom.h"

namespace keyboard_setup {

// The last page of the EEPROM wizard. For each address, it shows the type of the module there, and lets the user choose
// a new type.
class IdentityPage : public QWidget {
  Q_OBJECT

 public:
  IdentityPage();

  std::array<QLabel*, maxAddressCount> addressLabels{}, blockLabels{}, deviceLabels{};
  std::array<QComboBox*, maxAddressCount> deviceBoxes{};

  void clearIdentities();  // to be called before the modules are read again; keeps the user's choices
  // Shows the identity blocks that were read from the modules. If the block at an address has changed, or if the module
  // there no longer answers, the new type that the user has chosen for this address is dropped.
  void showIdentities(const std::vector<Identity>& identities);
  std::vector<const Device*> changedDevices() const;  // an element for each address; null: no change there
  bool hasChanges() const;

 Q_SIGNALS:
  void choiceChanged();

 private:
  void showRow(int row, const Identity& identity);

  std::array<Identity, maxAddressCount> identities_;
};

}  // namespace keyboard_setup

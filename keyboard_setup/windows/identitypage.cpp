#include "keyboard_setup/windows/identitypage.h"

#include <QGridLayout>

#include "keyboard_setup/model/hex.h"
#include "platform/controls.h"

namespace keyboard_setup {

IdentityPage::IdentityPage() {
  auto* layout = new QGridLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setHorizontalSpacing(20);
  for (int column = 0; const char* heading : {"Address", "EEPROM DATA", "Device", ">> Change to"}) {
    auto* label = new QLabel(heading);
    platform::makeHeading(*label);
    layout->addWidget(label, 0, column++);
  }
  for (int row = 0; row < identityRows; ++row) {
    layout->addWidget(addresses[row] = new QLabel(QString::number(row)), row + 1, 0, Qt::AlignHCenter);
    layout->addWidget(blocks[row] = new QLabel, row + 1, 1);
    layout->addWidget(devices[row] = new QLabel, row + 1, 2);
    layout->addWidget(newDevices[row] = new QComboBox, row + 1, 3);
    blocks[row]->setFont(platform::fixedPitchFont());
    newDevices[row]->addItem({});
    for (const Device* device : devicesAllowedAt(row))
      newDevices[row]->addItem(device->identityName, device->code);
    connect(newDevices[row], &QComboBox::currentIndexChanged, this, &IdentityPage::choiceChanged);
  }
  // Minimum widths keep the columns from moving while the modules are read.
  const QString widestBlock = hexDump(identityBlock(defaultDevice(Kind::MainKeyboard)));
  layout->setColumnMinimumWidth(1, blocks[0]->fontMetrics().horizontalAdvance(widestBlock) + 4);
  layout->setColumnMinimumWidth(2, 84);
  clearShownIdentities();
}

void IdentityPage::clearShownIdentities() {
  for (int row = 0; row < identityRows; ++row)
    showRow(row, {});
}

void IdentityPage::showIdentities(const std::vector<Identity>& identities) {
  for (int row = 0; row < identityRows; ++row) {
    const Identity identity = row < int(identities.size()) ? identities[row] : Identity();
    if (!identity.answered || identity.block != identities_[row].block)
      newDevices[row]->setCurrentIndex(0);
    identities_[row] = identity;
    showRow(row, identity);
  }
}

void IdentityPage::showRow(int row, const Identity& identity) {
  addresses[row]->setEnabled(identity.answered);
  blocks[row]->setText(hexDump(identity.block));
  devices[row]->setText(identity.device ? identity.device->identityName : identity.answered ? "UNKNOWN" : "");
  newDevices[row]->setEnabled(identity.answered);
}

std::vector<const Device*> IdentityPage::changedDevicesByAddress() const {
  std::vector<const Device*> changed;
  for (int row = 0; row < identityRows; ++row) {
    const Device* chosen = findDevice(quint8(newDevices[row]->currentData().toInt()));
    changed.push_back(chosen == identities_[row].device ? nullptr : chosen);
  }
  return changed;
}

bool IdentityPage::hasChanges() const {
  return std::ranges::any_of(changedDevicesByAddress(), [](const Device* device) { return device != nullptr; });
}

}  // namespace keyboard_setup

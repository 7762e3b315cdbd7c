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
    platform::setBoldFont(*label);
    layout->addWidget(label, 0, column++);
  }
  for (int row = 0; row < maxAddressCount; ++row) {
    layout->addWidget(addressLabels[row] = new QLabel(QString::number(row)), row + 1, 0, Qt::AlignHCenter);
    layout->addWidget(blockLabels[row] = new QLabel, row + 1, 1);
    layout->addWidget(deviceLabels[row] = new QLabel, row + 1, 2);
    layout->addWidget(deviceBoxes[row] = new QComboBox, row + 1, 3);
    blockLabels[row]->setFont(platform::fixedPitchFont());
    deviceBoxes[row]->addItem({});
    for (const Device* device : devicesAllowedAt(row))
      deviceBoxes[row]->addItem(device->identityName, device->code);
    connect(deviceBoxes[row], &QComboBox::currentIndexChanged, this, &IdentityPage::choiceChanged);
  }
  // Minimum widths keep the columns from moving while the modules are read.
  const QString widestBlock = hexDump(identityBlock(defaultDevice(Kind::MainKeyboard)));
  layout->setColumnMinimumWidth(1, blockLabels[0]->fontMetrics().horizontalAdvance(widestBlock) + 4);
  layout->setColumnMinimumWidth(2, 84);
  clearIdentities();
}

void IdentityPage::clearIdentities() {
  for (int row = 0; row < maxAddressCount; ++row)
    showRow(row, {});
}

void IdentityPage::showIdentities(const std::vector<Identity>& identities) {
  for (int row = 0; row < maxAddressCount; ++row) {
    const Identity identity = row < int(identities.size()) ? identities[row] : Identity();
    if (!identity.hasAnswered || identity.block != identities_[row].block)
      deviceBoxes[row]->setCurrentIndex(0);
    identities_[row] = identity;
    showRow(row, identity);
  }
}

void IdentityPage::showRow(int row, const Identity& identity) {
  addressLabels[row]->setEnabled(identity.hasAnswered);
  blockLabels[row]->setText(hexDump(identity.block));
  deviceLabels[row]->setText(identity.device ? identity.device->identityName : identity.hasAnswered ? "UNKNOWN" : "");
  deviceBoxes[row]->setEnabled(identity.hasAnswered);
}

std::vector<const Device*> IdentityPage::changedDevices() const {
  std::vector<const Device*> result;
  for (int row = 0; row < maxAddressCount; ++row) {
    const Device* selectedDevice = findDevice(quint8(deviceBoxes[row]->currentData().toInt()));
    result.push_back(selectedDevice == identities_[row].device ? nullptr : selectedDevice);
  }
  return result;
}

bool IdentityPage::hasChanges() const {
  return std::ranges::any_of(changedDevices(), [](const Device* device) { return device != nullptr; });
}

}  // namespace keyboard_setup

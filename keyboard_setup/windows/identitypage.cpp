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
    layout->addWidget(AddrInfo[row] = new QLabel(QString::number(row)), row + 1, 0, Qt::AlignHCenter);
    layout->addWidget(EepromInfo[row] = new QLabel, row + 1, 1);
    layout->addWidget(DevInfo[row] = new QLabel, row + 1, 2);
    layout->addWidget(NewDev[row] = new QComboBox, row + 1, 3);
    EepromInfo[row]->setFont(platform::fixedPitchFont());
    NewDev[row]->addItem({});
    for (const Device* device : writableAt(row))
      NewDev[row]->addItem(device->identityName, device->code);
    connect(NewDev[row], &QComboBox::currentIndexChanged, this, &IdentityPage::choiceChanged);
  }
  // The columns stand still while the modules are read.
  const QString widestBlock = HexDump(DeviceIdBlock(usualDevice(Kind::QK096)));
  layout->setColumnMinimumWidth(1, EepromInfo[0]->fontMetrics().horizontalAdvance(widestBlock) + 4);
  layout->setColumnMinimumWidth(2, 84);
  clear();
}

void IdentityPage::clear() {
  for (int row = 0; row < identityRows; ++row)
    showRow(row, {});
}

void IdentityPage::showIdentities(const std::vector<Identity>& identities) {
  for (int row = 0; row < identityRows; ++row) {
    const Identity identity = row < int(identities.size()) ? identities[row] : Identity();
    if (!identity.answered || identity.block != identities_[row].block)
      NewDev[row]->setCurrentIndex(0);
    identities_[row] = identity;
    showRow(row, identity);
  }
}

void IdentityPage::showRow(int row, const Identity& identity) {
  AddrInfo[row]->setEnabled(identity.answered);
  EepromInfo[row]->setText(HexDump(identity.block));
  DevInfo[row]->setText(identity.device ? identity.device->identityName : identity.answered ? "UNKNOWN" : "");
  NewDev[row]->setEnabled(identity.answered);
}

std::vector<const Device*> IdentityPage::changes() const {
  std::vector<const Device*> devices;
  for (int row = 0; row < identityRows; ++row) {
    const Device* chosen = findDevice(quint8(NewDev[row]->currentData().toInt()));
    devices.push_back(chosen == identities_[row].device ? nullptr : chosen);
  }
  return devices;
}

bool IdentityPage::hasChanges() const {
  return std::ranges::any_of(changes(), [](const Device* device) { return device != nullptr; });
}

}  // namespace keyboard_setup

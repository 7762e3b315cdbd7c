#pragma once

#include <map>

#include "keyboard_setup/model/chain.h"

namespace keyboard_setup {

// How the devices that a keyboard reports can differ from those of a setup.
enum class Mismatch {
  NotAttached,
  NotInSetup,
  DifferentOrder,
  DifferentSetting,  // a card reader for other tracks, or a display with another backlight
};
using Mismatches = std::map<Mismatch, std::vector<const Device*>>;

// Compares a setup with the device codes that a keyboard reports. Codes that this program does not know are ignored.
Mismatches compareDevices(const Chain& setup, const QByteArray& reportedCodes);

}  // namespace keyboard_setup

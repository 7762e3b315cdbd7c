#pragma once

#include <map>

#include "keyboard_setup/model/chain.h"

namespace keyboard_setup {

// How the devices that a keyboard reports can differ from those of a setup.
enum class Mismatch {
  NotAttached,
  NotInSetup,
  OtherOrder,
  OtherSetting,  // the tracks of a card reader, the light of the display: no flash holds them
};
using Mismatches = std::map<Mismatch, std::vector<const Device*>>;

// Unknown codes are passed over, as a scan does.
Mismatches compareDevices(const Chain& setup, const QByteArray& reported);

}  // namespace keyboard_setup

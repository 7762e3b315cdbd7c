#pragma once

#include "keyboard_setup/model/flashimage.h"

namespace keyboard_setup {

// Builds a keyboard's chain of devices from what was read from the keyboard: its device codes and its flash memory. The
// keyboard does not report all settings of a device. If the chain `previousChain` has a device of the same kind,
// the missing settings are copied from there; otherwise they get their default values. Unknown codes are ignored.
// Throws a Failure if, for example, a module is reported before the main keyboard.
Chain reportedChain(const QByteArray& reportedCodes, const FlashImage& image, const Chain& previousChain = {});

// What a layout window works on: a chain of devices, the flash image that belongs to this chain, and what was read from
// the keyboard.
class Configuration {
 public:
  Configuration() { setChain({}); }

  const Chain& chain() const { return chain_; }
  const FlashImage& setupImage() const { return setupImage_; }
  const std::optional<Readout>& lastReadout() const { return lastReadout_; }

  // setChain() and setScannedChain() also update setupImage().
  void setChain(Chain chain);
  void setScannedChain(Chain chain, const Readout& readout);
  void setLastReadout(const Readout& readout) { lastReadout_ = readout; }

 private:
  Chain chain_;
  Origin origin_ = Origin::Composed;
  FlashImage setupImage_{};
  std::optional<Readout> lastReadout_;
};

}  // namespace keyboard_setup

#pragma once

#include "keyboard_setup/model/flashimage.h"

namespace keyboard_setup {

// Builds the chain of a keyboard from the device codes and the flash that the keyboard reported. Settings that it does
// not report come from the former chain, or else are the defaults. Unknown codes are ignored. Throws a Failure if the
// known codes do not form a valid chain.
Chain reportedChain(const QByteArray& reportedCodes, const FlashImage& flash, const Chain& former = {});

// What a layout window works on: a chain, the flash image that is always built from it, and what was read from the
// keyboard.
class Configuration {
 public:
  Configuration() { setChain({}); }

  const Chain& chain() const { return chain_; }
  const FlashImage& setupImage() const { return setup_; }
  const std::optional<Readout>& readout() const { return readout_; }

  void setChain(Chain chain);
  void setScannedChain(Chain chain, const Readout& read);
  void setReadout(const Readout& read) { readout_ = read; }

 private:
  Chain chain_;
  LineByte lineByte_ = LineByte::Composed;
  FlashImage setup_{};
  std::optional<Readout> readout_;
};

}  // namespace keyboard_setup

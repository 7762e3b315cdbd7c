#pragma once

#include "keyboard_setup/model/flashimage.h"

namespace keyboard_setup {

// The chain of a keyboard that reported these devices and this flash. Unknown codes are passed over; Failure when the
// others make no chain.
Chain BuildFromDeviceMap(const QByteArray& reported, const Image& flash);

// What a layout window works on: a chain, the flash image that is always built from it, and the image that was last
// read from the keyboard.
class Configuration {
 public:
  Configuration() { setChain({}); }

  const Chain& chain() const { return chain_; }
  const Image& setupImage() const { return setup_; }
  const Image& uploadImage() const { return upload_; }

  void setChain(Chain chain);
  void takeFile(Chain chain);
  void takeScan(Chain chain, const Image& flash);
  void takeUpload(const Image& flash) { upload_ = flash; }

  int firstDifference() const { return CompareImages(setup_, upload_); }  // 0 when there is none

 private:
  Chain chain_;
  LineByte lineByte_ = LineByte::Composed;
  Image setup_{};
  Image upload_{};
};

}  // namespace keyboard_setup

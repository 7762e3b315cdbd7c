#pragma once

#include <QString>

#include "keyboard_setup/model/chain.h"
#include "keyboard_setup/model/flashlayout.h"

// The content of a keyboard's flash memory. The program reads it from the keyboard, or builds it from a `Chain`: the
// list of the keyboard's devices with their settings.
namespace keyboard_setup {

using FlashImage = std::array<quint8, flash::size>;

struct Readout {
  QByteArray deviceCodes;
  FlashImage image{};
};

// Whether a configuration was scanned from a keyboard or composed by the user. The flash memory has a byte for this.
enum class Origin : quint8 { Scanned = '0', Composed = '1' };

// Enters the configuration of the chain into the image. The image's other bytes belong to the keyboard and stay as they
// are.
void writeConfigurationBytes(const Chain& chain, Origin origin, FlashImage& image);

// Reads the key map of a module, such as the main keyboard, from the image. Uses the device list in the image, not that
// of the connected keyboard, because the devices may have changed since the image was written. Returns an empty map if
// the list in the image lacks the module, or if the module's key table does not fit the list.
QByteArray readKeyMap(DeviceRecord record, const FlashImage& image);

// Returns the first address at which the configurations in two images differ, or 0 if they are equal. The Origin is
// not compared, because it only tells whether the configuration was scanned from a keyboard.
int firstDifference(const FlashImage& one, const FlashImage& other);

// Copies to `image` those bytes of `keyboardImage` that belong to the keyboard, and not to the configuration.
void copyKeyboardBytes(FlashImage& image, const FlashImage& keyboardImage);

// Returns the device codes and a hexadecimal dump of the image, in whole lines of 16 bytes. The text is empty if
// `start` lies outside the image.
QString flashDump(int start, int length, const FlashImage& image, const QByteArray& deviceCodes);

}  // namespace keyboard_setup

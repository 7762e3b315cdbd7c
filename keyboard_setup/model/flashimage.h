#pragma once

#include <QString>

#include "keyboard_setup/model/chain.h"
#include "keyboard_setup/model/flashlayout.h"

// The keyboard's flash memory as the program builds it from a chain or reads it from the keyboard.
namespace keyboard_setup {

using FlashImage = std::array<quint8, flash::size>;

struct Readout {
  QByteArray deviceCodes;
  FlashImage image{};
};

enum class LineByte : quint8 { Scanned = '0', Composed = '1' };

// Enters the configuration of the chain into the image. The image's other bytes belong to the keyboard and stay as they
// are.
void writeConfigurationBytes(const Chain& chain, LineByte lineByte, FlashImage& image);

// Reads the key map of a module from the image. The image's own list of devices tells where the module's keys are,
// because the chain may have changed since the image was written. Returns an empty map if this list lacks the module,
// or if the module's key table does not fit the list.
QByteArray keyMapIn(DeviceRecord record, const FlashImage& image);

// Returns the first address at which the configurations in two images differ, or 0 if they are equal. The LineByte is
// not compared, because it only tells whether the chain came from a keyboard.
int configurationDifferenceOrZero(const FlashImage& one, const FlashImage& other);
void copyKeyboardOwnBytes(FlashImage& image, const FlashImage& keyboard);

// Returns the device codes and a hexadecimal dump of the image, in whole lines of 16 bytes. The text is empty if
// `start` lies outside the image.
QString flashDump(int start, int length, const FlashImage& image, const QByteArray& deviceCodes);

}  // namespace keyboard_setup

#pragma once

#include <QString>

#include "keyboard_setup/model/chain.h"
#include "keyboard_setup/model/flashlayout.h"

// The keyboard's flash memory as the program builds it from a chain or reads it from the keyboard.
namespace keyboard_setup {

using Image = std::array<quint8, flash::size>;

// What a keyboard tells of itself.
struct Readout {
  QByteArray deviceCodes;
  Image image{};
};

enum class LineByte : quint8 { Scanned = '0', Composed = '1' };

// Writes the whole configuration and leaves the keyboard's own bytes as they are.
void buildImage(const Chain& chain, LineByte lineByte, Image& image);

// Found by the list of the chain for which the image was written, whatever stands before the module today. Empty when
// the image holds no keys of this module.
QByteArray keyMapIn(DeviceRecord record, const Image& image);

// The first address of the configuration that differs, 0 for none. The line byte does not count: it only says how the
// image came about.
int firstDifference(const Image& one, const Image& other);
void takeOwnBytes(Image& image, const Image& keyboard);

// In whole lines of 16 bytes; empty when the start lies beyond the last.
QString flashDump(int start, int length, const Image& image, const QByteArray& deviceCodes);

}  // namespace keyboard_setup

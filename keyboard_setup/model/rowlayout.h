#pragma once

#include <QRect>

#include "keyboard_setup/model/chain.h"

// A keyboard chain is a row of devices, such as keyboards and card readers, that are connected to one serial port.
// These functions tell where the picture of each device goes when the chain is shown. All measures are in twips, 15 to
// a pixel.
namespace keyboard_setup {

enum class Picture { MainKeyboard, Display, KeyLock, Extension, CardReader, ChipCardUnit, Keypad };

struct PictureInfo {
  Picture id;
  Kind deviceKind;    // the picture is shown if the chain has this device, or while the user places it
  Kind module;        // the picture is moved and deleted together with this module
  QRect bounds;       // within the module
  bool isModulePart;  // it is drawn on the module's picture, as the display is on the main keyboard
  bool opensKeyMap;
  const char* drawing;
  const char* caption;
};
std::span<const PictureInfo> devicePictures();  // a module comes before the parts that lie on it

QRect boundsOf(const PictureInfo& picture, int moduleLeft);
int leftEdgeInTwips(const Chain& chain, Kind module);
QSize rowSizeInTwips(const Chain& chain);  // an empty row has room for the main keyboard

// Returns the index in the chain at which to insert a module that the user drops at this point. If he drops it on the
// left half of another module, it goes before that module. If he drops it on the right half, or on the keypad of a chip
// card unit, it goes after that module. Nothing goes before the main keyboard.
int dropIndex(const Chain& chain, QPoint point);

}  // namespace keyboard_setup

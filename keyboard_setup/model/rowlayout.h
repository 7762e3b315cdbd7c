#pragma once

#include <QRect>

#include "keyboard_setup/model/chain.h"

// The places of the pictures when a chain, the keyboard devices on one serial port, is shown as a row. All measures are
// in twips.
namespace keyboard_setup {

enum class Picture { MainKeyboard, Display, KeyLock, Extension, CardReader, ChipCardUnit, Keypad };

struct PictureInfo {
  Picture id;
  Kind deviceKind;    // the picture is shown if the chain has this device, or while the user places it
  Kind module;        // the picture is moved and deleted together with this module
  QRect bounds;       // within the module
  bool isModulePart;  // to the module: it is drawn on the module's picture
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

#pragma once

#include <QRect>

#include "keyboard_setup/model/chain.h"

// A chain as a row of pictures, in twips.
namespace keyboard_setup {

enum class Picture { MainKeyboard, Display, KeyLock, Extension, CardReader, ChipCardUnit, Keypad };

struct PictureInfo {
  Picture picture;
  Kind device;  // the picture is shown if the chain has this device
  Kind module;  // the picture is moved and deleted together with this module
  QRect place;  // relative to the module's corner
  bool attached;
  bool opensKeyMap;
  const char* drawing;
  const char* caption;
};
std::span<const PictureInfo> pictures();  // a module comes before the parts that lie on it

QRect placeOf(const PictureInfo& picture, int moduleLeft);
int leftOf(const Chain& chain, Kind module);
QSize rowSize(const Chain& chain);  // an empty row has room for the main keyboard

// Returns the index in the chain before which a module goes that the user drops at this point. It never goes before the
// main keyboard. If it is dropped on the right half of another module or on one of its parts, it goes after that one.
int dropIndex(const Chain& chain, QPoint point);

}  // namespace keyboard_setup

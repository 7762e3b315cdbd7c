#pragma once

#include <QRect>

#include "keyboard_setup/model/chain.h"

// A chain as a row of pictures, in twips.
namespace keyboard_setup {

enum class Picture { MainKeyboard, Display, KeyLock, Extension, CardReader, ChipCardUnit, Keypad };

struct PictureInfo {
  Picture picture;
  Kind device;  // that must be in the chain for it to show
  Kind module;  // on which it lies, and with which it is moved and deleted
  QRect place;  // from the corner of its module
  bool attached;
  bool opensKeyMap;
  const char* drawing;
  const char* caption;
};
std::span<const PictureInfo> pictures();  // a module before what lies on it

QRect placeOf(const PictureInfo& picture, int moduleLeft);
int leftOf(const Chain& chain, Kind module);
QSize rowSize(const Chain& chain);  // an empty row has room for the main keyboard

// The index in the chain before which a module goes when it is dropped here: never before the main keyboard, and behind
// a module when it is dropped on its right half or on one of its parts.
int dropIndex(const Chain& chain, QPoint point);

}  // namespace keyboard_setup

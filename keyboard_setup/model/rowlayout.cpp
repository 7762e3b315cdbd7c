#include "keyboard_setup/model/rowlayout.h"

#include <algorithm>

namespace keyboard_setup {
namespace {

constexpr int gap = 20;
constexpr int moduleHeight = 2625;

// clang-format off
constexpr PictureInfo pictures[] = {
    // picture              device              module              place                       attached, opens the key map
    {Picture::MainKeyboard, Kind::MainKeyboard, Kind::MainKeyboard, {0, 0, 2940, moduleHeight}, false, true,  "mainkeyboard", "Composite Keyboard"},
    {Picture::Display,      Kind::Display,      Kind::MainKeyboard, {2340, 0, 360, 375},        true,  false, "display",      ""},
    {Picture::KeyLock,      Kind::KeyLock,      Kind::MainKeyboard, {550, 350, 1740, 660},      true,  false, "keylock",      ""},
    {Picture::Extension,    Kind::Extension,    Kind::Extension,    {0, 0, 2070, moduleHeight}, false, true,  "extension",    "Slave Keyboard"},
    {Picture::CardReader,   Kind::CardReader,   Kind::CardReader,   {0, 0, 675, moduleHeight},  false, false, "cardreader",   "MCR"},
    {Picture::ChipCardUnit, Kind::ChipCardUnit, Kind::ChipCardUnit, {0, 0, 1140, moduleHeight}, false, false, "chipcardunit", "ICCR"},
    {Picture::Keypad,       Kind::ChipCardUnit, Kind::ChipCardUnit, {100, 1175, 945, 945},      true,  true,  "keypad",       ""},
};
// clang-format on

// The width that a device adds to the row, with the gap after it. 0 for the display and the key lock, because they lie
// on the main keyboard.
int widthAddedToRow(Kind deviceKind) {
  const PictureInfo& picture = *std::ranges::find(pictures, deviceKind, &PictureInfo::deviceKind);
  return picture.isModulePart ? 0 : picture.bounds.width() + gap;
}

int leftEdgeInTwipsAt(const Chain& chain, int deviceIndex) {
  int left = 0;
  for (const DeviceRecord& record : std::span(chain.records()).first(deviceIndex))
    left += widthAddedToRow(record.kind());
  return left;
}

bool isOnModulePart(const Chain& chain, Kind module, QPoint point) {
  return std::ranges::any_of(pictures, [&](const PictureInfo& picture) {
    return picture.isModulePart && picture.module == module &&
           boundsOf(picture, leftEdgeInTwips(chain, module)).contains(point);
  });
}

}  // namespace

std::span<const PictureInfo> devicePictures() {
  return pictures;
}

QRect boundsOf(const PictureInfo& picture, int moduleLeft) {
  const int inset = picture.isModulePart ? gap : 0;
  return picture.bounds.translated(moduleLeft + inset, gap + inset);
}

int leftEdgeInTwips(const Chain& chain, Kind module) {
  return leftEdgeInTwipsAt(chain, chain.indexOf(module));
}

QSize rowSizeInTwips(const Chain& chain) {
  const int width =
      chain.isEmpty() ? widthAddedToRow(Kind::MainKeyboard) - gap : leftEdgeInTwipsAt(chain, chain.size());
  return {width, moduleHeight + 2 * gap};
}

int dropIndex(const Chain& chain, QPoint point) {
  for (int index = 1; index < chain.size(); ++index) {
    const Kind kind = chain.records()[index].kind();
    if (isPartOfMainKeyboard(kind))
      continue;
    const int middle = leftEdgeInTwipsAt(chain, index) + (widthAddedToRow(kind) - gap) / 2;
    if (point.x() < middle && !isOnModulePart(chain, kind, point))
      return index;
  }
  return chain.size();
}

}  // namespace keyboard_setup

#pragma once

#include <stdexcept>

#include "keyboard_setup/model/configuration.h"
#include "keyboard_setup/model/keymap.h"

namespace keyboard_setup {

// The devices of a keyboard as the tests write them, "main display lock", and the codes by which a keyboard reports
// them.
inline constexpr std::pair<const char*, char> deviceWords[] = {
    {"main", '\xD6'},   {"display", '\x17'},   {"dark-display", '\x1F'}, {"lock", '\x04'},     {"extension", '\xBF'},
    {"reader", '\x03'}, {"reader1+2", '\x01'}, {"reader2+3", '\x02'},    {"chipcard", '\x08'}, {"unknown", '\xFF'}};

inline constexpr char allDevices[] = "main display lock extension reader chipcard";
inline constexpr char wholeMainKeyboard[] = "main display lock";  // its display and its key lock belong to it

inline QByteArray codesOf(const QByteArray& devices) {
  QByteArray codes;
  for (const QByteArray& device : devices.simplified().split(' ')) {
    const auto* const found = std::ranges::find_if(deviceWords, [&](const auto& each) { return device == each.first; });
    if (found != std::end(deviceWords))
      codes += found->second;
    else if (!device.isEmpty())
      throw std::invalid_argument("no device " + device.toStdString());
  }
  return codes;
}

inline QString devicesOf(const QByteArray& codes) {
  QByteArrayList devices;
  for (const char code : codes) {
    const auto* const found = std::ranges::find(deviceWords, code, &std::pair<const char*, char>::second);
    devices << (found != std::end(deviceWords) ? QByteArray(found->first) : "0x" + QByteArray(1, code).toHex());
  }
  return devices.join(' ');
}

// Each module has the keys with which it comes from the factory.
inline Chain newChain(const QByteArray& deviceCodes) {
  return reportedChain(deviceCodes, {});
}

// Some keys of each module are switched off or larger than on a new one.
inline Chain chainWithChangedKeys(const QByteArray& deviceCodes) {
  Chain chain = newChain(deviceCodes);
  for (const KindInfo& info : kindInfos()) {
    if (info.rowCount == 0 || !chain.has(info.kind))
      continue;
    KeyGrid grid(info.defaultKeyMap, info.gridSize());
    for (int position = 0; position < info.rowCount * info.columnCount; position += 5) {
      if (grid.typeAt(position) == key::single)
        grid.setShape(position, key::unused);
    }
    grid.setShape(info.columnCount - 1, key::vertical);
    chain.record(info.kind).keyMap = grid.keyMap();
  }
  return chain;
}

}  // namespace keyboard_setup

#pragma once

#include "keyboard_setup/model/configuration.h"
#include "keyboard_setup/model/keymap.h"

namespace keyboard_setup {

// With keys that no new module has.
inline Chain ownKeys(const QByteArray& devices) {
  Chain chain = BuildFromDeviceMap(devices, {});
  for (const KindInfo& info : kinds()) {
    if (info.Rows == 0 || !chain.has(info.kind))
      continue;
    KeyGrid grid(info.defaultMap, info.grid());
    for (int place = 0; place < info.Rows * info.Columns; place += 5) {
      if (grid.typeAt(place) == key::single)
        grid.SetKeyType(place, key::unused);
    }
    grid.SetKeyType(info.Columns - 1, key::vertical);
    chain.record(info.kind).KeyMap = grid.KeyMap();
  }
  return chain;
}

}  // namespace keyboard_setup

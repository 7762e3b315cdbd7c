#pragma once

#include "keyboard_setup/model/configuration.h"
#include "keyboard_setup/model/keymap.h"

namespace keyboard_setup {

// With keys that no new module has.
inline Chain ownKeys(const QByteArray& devices) {
  Chain chain = reportedChain(devices, {});
  for (const KindInfo& info : kinds()) {
    if (info.rows == 0 || !chain.has(info.kind))
      continue;
    KeyGrid grid(info.defaultMap, info.grid());
    for (int place = 0; place < info.rows * info.columns; place += 5) {
      if (grid.typeAt(place) == key::single)
        grid.setType(place, key::unused);
    }
    grid.setType(info.columns - 1, key::vertical);
    chain.record(info.kind).keyMap = grid.keyMap();
  }
  return chain;
}

}  // namespace keyboard_setup

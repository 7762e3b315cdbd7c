#pragma once

#include "configurator/databases/descriptions/keys.h"

namespace configurator::touch {

// The two families of touch registers differ in their screens, and with them in colours, themes and the look of a key.
inline bool hasSmallScreen(const Session& session) {
  return screenOf(session).positions < common::Screen().positions;
}

}  // namespace configurator::touch

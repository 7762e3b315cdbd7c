#pragma once

#include "configurator/databases/descriptions/keys.h"

namespace configurator::touch {

// Touch registers have a large or a small screen. The colours, themes and functions of their keys depend on its size.
inline bool hasSmallScreen(const Session& session) {
  return screenOf(session).positionCount < common::Screen().positionCount;
}

}  // namespace configurator::touch

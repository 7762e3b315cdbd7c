#pragma once

#include "configurator/databases/descriptions/keys.h"

namespace configurator::touch {

// Touch registers have either a large or a small screen. Their colours, themes and the look of their keys differ, too.
inline bool hasSmallScreen(const Session& session) {
  return screenOf(session).positionCount < common::Screen().positionCount;
}

}  // namespace configurator::touch

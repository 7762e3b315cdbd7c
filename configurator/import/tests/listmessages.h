#pragma once

#include "configurator/core/texts.h"

// What the import of a list of articles tells the user, as far as several of its tests expect it.
namespace configurator::testing {

inline constexpr auto codesRepeated = Text{1404};
inline constexpr auto descriptionsCut = Text{1762};
inline constexpr auto fileEmpty = Text{881};
inline constexpr auto notCsv = Text{1750};
inline constexpr auto wrongCharacter = Text{1752};
inline constexpr auto wrongCode = Text{1754};

}  // namespace configurator::testing

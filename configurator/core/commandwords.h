#pragma once

#include "configurator/core/texts.h"

// Captions of buttons and menus that several files use. A text that only one file uses is named in that file.
namespace configurator::words {

inline constexpr auto apply = Text{28};
inline constexpr auto applyChange = Text{264};
inline constexpr auto cancel = Text{34};
inline constexpr auto clearKey = Text{18};
inline constexpr auto close = Text{98};
inline constexpr auto commands = Text{169};
inline constexpr auto confirm = Text{35};
inline constexpr auto edit = Text{27};
inline constexpr auto exit = Text{15};
inline constexpr auto manage = Text{7};
inline constexpr auto restoreAll = Text{182};
inline constexpr auto restoreFromFile = Text{190};
inline constexpr auto run = Text{92};
inline constexpr auto saveAll = Text{183};
inline constexpr auto saveData = Text{52};
inline constexpr auto saveToFile = Text{189};
inline constexpr auto saveToFiles = Text{261};
inline constexpr auto sendToRegister = Text{141};

}  // namespace configurator::words

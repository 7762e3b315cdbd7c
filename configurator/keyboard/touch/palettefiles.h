#pragma once

// The files with the colours that the editor offers lie in the program's folder. A line has red, green and blue of a
// key, then those of its text.
namespace configurator::touch {

inline constexpr const char* largeScreenPalette = "ColoriKoravel.txt";
inline constexpr const char* smallScreenPalette = "ColoriKoravel1800.txt";

}  // namespace configurator::touch

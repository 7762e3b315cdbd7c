#pragma once

// They lie beside the program, a line for each colour: red, green and blue of the key, then those of its text.
namespace configurator::touch {

inline constexpr const char* largeScreenPalette = "ColoriKoravel.txt";
inline constexpr const char* smallScreenPalette = "ColoriKoravel1800.txt";

}  // namespace configurator::touch

#pragma once

// The files with the colours that the editor offers lie in the program's folder. Each line has two colours, that of a
// key and that of its text, each as red, green and blue.
namespace configurator::touch {

inline constexpr const char* largeScreenPalette = "ColoriKoravel.txt";
inline constexpr const char* smallScreenPalette = "ColoriKoravel1800.txt";

}  // namespace configurator::touch

#pragma once

// The witness is a plugin of the toolkit, so that a program is watched as it ships. It reports on the standard output,
// a line each, and ends the program as a user would once it has seen all.
namespace trial::witness {

// The variable with a text that the main window shows when its start-up is over. Without it the painting is enough.
inline constexpr auto awaitedText = "WITNESS_AWAITS";

inline constexpr auto painted = "painted ";  // the main window, and where: "centre", "corner" or its position
inline constexpr auto ready = "ready";       // the awaited text is there
inline constexpr auto help = "help ";        // the page that the help key has opened
inline constexpr auto box = "box ";          // a message and its words; the program is ended with it

}  // namespace trial::witness

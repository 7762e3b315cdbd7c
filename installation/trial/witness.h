#pragma once

// The witness is a Qt plugin, so that a program can be watched exactly as it is shipped. It writes a line to the
// standard output for each of the events below, and then ends the program.
namespace trial::witness {

// The environment variable with a text that the main window shows when its start-up is over. If it is not set, the
// program ends as soon as the window is painted.
inline constexpr auto awaitedText = "WITNESS_AWAITS";

// The main window is painted; its place follows: "centre", "corner" or the position.
inline constexpr auto painted = "painted ";
inline constexpr auto ready = "ready";  // the awaited text is there
inline constexpr auto help = "help ";   // the help key has opened a page, whose path follows
inline constexpr auto box = "box ";     // a message box appeared, whose texts follow; the program is then ended

}  // namespace trial::witness

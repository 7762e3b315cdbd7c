#pragma once

// The witness is a Qt plugin, so that a program can be watched exactly as it is shipped. It writes a line to the
// standard output for each of the events below, and then ends the program.
namespace trial::witness {

// The name of an environment variable. Its value is a text that the main window shows once the program has started
// completely. This plugin waits for the text, opens the help and then ends the program. If the variable is not set,
// this plugin ends the program as soon as the main window is painted.
inline constexpr auto awaitedTextVariable = "WITNESS_AWAITS";

// Each line that this plugin writes reports an event, and begins with one of these words.
inline constexpr auto windowPainted =
    "painted ";                               // the main window appeared; "centre", "corner" or its coordinates follow
inline constexpr auto windowReady = "ready";  // the awaited text is there
inline constexpr auto helpOpened = "help ";   // the help key has opened a page, whose path follows
inline constexpr auto boxOpened = "box ";     // a message box appeared, whose texts follow; the program is then ended

}  // namespace trial::witness

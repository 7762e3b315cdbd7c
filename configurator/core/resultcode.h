#pragma once

#include "configurator/core/session.h"
#include "devices/channel.h"

namespace configurator {

using devices::isSilence;

inline constexpr int OtherRegister = 997;   // what answers is not what was linked
inline constexpr int NotMeant = 995;        // it may not be, and the user does not want to send it anything
inline constexpr int ReportsPending = 994;  // it lets nobody change its data before they have been run
inline constexpr int StateForbids = 993;    // it does something else, and does not let the program in

// Of a step that the register may have taken all the same.
constexpr bool isUnconfirmed(int code) {
  return code == devices::Answer::TimedOut || code == devices::Answer::LinkLost;
}

inline constexpr auto notConfirmed = Text{1226};  // heads such a code

// A result code for a message or a log line: "12", and "998 (the register did not answer)" for the codes that no
// manual of a register explains, or that every user meets.
QString codeText(const Session& session, int code);
QString codeText(const Session& session, Text headline, int code);

}  // namespace configurator

#pragma once

#include "configurator/core/texts.h"
#include "devices/channel.h"

namespace configurator {

using devices::isSilence;

inline constexpr int OtherRegister = 997;  // what answers is not what was linked
inline constexpr int NotMeant = 995;       // it may not be, and the user does not want to send it anything

// A result code for a message or a log line: "12", and "998 (the register did not answer)" for the codes that no
// manual of a register explains, or that every user meets.
QString codeText(const TestiLingua& texts, int code);

}  // namespace configurator

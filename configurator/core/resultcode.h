#pragma once

#include "configurator/core/texts.h"

namespace configurator {

// No answer in time, no link or a register that stays busy: neither a refusal nor a sign that something is absent.
bool isSilence(int code);

inline constexpr int OtherRegister = 997;  // what answers is not what was linked

// A result code for a message or a log line: "12", and "998 (the register did not answer)" for the codes that no
// manual of a register explains.
QString codeText(const TestiLingua& texts, int code);

}  // namespace configurator

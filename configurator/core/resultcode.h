#pragma once

#include "configurator/core/texts.h"

namespace configurator {

bool isSilence(int code);  // no answer in time, or no link: neither a refusal nor a sign that something is absent

// A result code for a message or a log line: "12", and "998 (the register did not answer)" for the two codes that do
// not come from the register and that none of its manuals explains.
QString codeText(const TestiLingua& texts, int code);

}  // namespace configurator

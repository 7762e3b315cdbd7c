#pragma once

#include "configurator/core/session.h"
#include "devices/channel.h"

namespace configurator {

using devices::isNoAnswer;

inline constexpr int OtherRegister = 997;          // the register that answers is not the one that was linked
inline constexpr int UserDeclined = 995;           // the user chose not to send, for example to another shop's register
inline constexpr int ZReportsPending = 994;        // reports must be run on the register before its data can be changed
inline constexpr int ExternalLinkForbidden = 993;  // the register is in a state that does not allow the external link

// Whether the register may have carried out a command although its answer did not arrive.
constexpr bool isUnconfirmed(ResultCode code) {
  return code == devices::Answer::TimedOut || code == devices::Answer::LinkLost;
}

inline constexpr auto notConfirmed = Text{1226};  // the text before a code for which isUnconfirmed() is true

// Returns a result code as a text for a message or a log line, such as "12". If the program knows what the code means,
// the meaning follows: "998 (the register did not answer)".
QString resultText(const Session& session, ResultCode code);
QString resultText(const Session& session, Text headline, ResultCode code);

}  // namespace configurator

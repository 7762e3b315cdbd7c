#include "devices/externallink.h"

namespace devices {

using common::Command;

// If no answer is understood, the command is sent again. The register may then say that the link was already on,
// although this program has just switched it on.
int ExternalLink::switchOn(Channel& channel) {
  constexpr int wasOn = 1;
  const Command command = Command("550").add(1);
  Answer answer = channel.exchange(command, Repeat::Never);
  const bool unheard = answer.code() == Answer::TimedOut;
  if (unheard)
    answer = channel.exchange(command, Repeat::Never);
  ours_ |= answer.done() ? unheard || answer.fields.integer(2) != wasOn : unheard && answer.code() != Forbidden;
  return answer.code();
}

int ExternalLink::switchOff(Channel& channel) {
  if (!ours_)
    return 0;
  const int code = channel.exchange(Command("550").add(2)).code();
  ours_ = isSilence(code);
  return code;
}

}  // namespace devices

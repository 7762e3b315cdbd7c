#include "devices/externallink.h"

namespace devices {

using common::Command;

// Switches the link on, and notes in isSwitchedOnByUs_ whether this program has done so. If no answer comes, the
// command is sent a second time. If the link is already on then, the first command has most likely switched it on, so
// this program counts as the one that did.
ResultCode ExternalLink::switchOn(Channel& channel, Retry retry) {
  constexpr int alreadyOn = 1;
  const Command command = Command("550").add(1);
  Answer answer = channel.exchange(command, retry);
  const bool timedOut = answer.code() == Answer::TimedOut;
  if (timedOut)
    answer = channel.exchange(command, retry);
  isSwitchedOnByUs_ |=
      answer.isSuccess() ? timedOut || answer.fields.integer(2) != alreadyOn : timedOut && answer.code() != Forbidden;
  return answer.code();
}

ResultCode ExternalLink::switchOff(Channel& channel) {
  if (!isSwitchedOnByUs_)
    return 0;
  const int code = channel.exchange(Command("550").add(2)).code();
  isSwitchedOnByUs_ = isNoAnswer(code);
  return code;
}

}  // namespace devices

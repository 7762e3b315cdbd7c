#pragma once

#include <functional>

#include "configurator/core/session.h"
#include "platform/errors.h"

// Whoever asks the register gets one of three things back. Silence is never a refusal, and never means that the
// register lacks what it was asked for.
namespace configurator {

enum class Heard { Data, Refused, Nothing };
Heard heard(int code);  // a lost link is nothing too, and so is a register that stays busy

// Somebody who cannot go on without an answer has given up waiting for it.
struct Silence : platform::RunTimeError {
  Silence() : RunTimeError(platform::ErrorNumber::DeviceUnavailable) {}
};
QString silenceText(const Session& session);

// Within a transfer: leaves only data and refusals. Throws Silence; a lost link ends the program.
void requireAnswer(Session& session, int code);

// A question returns the register's code, or something that has one.
constexpr int codeOf(int code) {
  return code;
}
template <typename Reply>
int codeOf(const Reply& reply) {
  if constexpr (requires { reply.code(); })
    return reply.code();
  else
    return reply.code;
}

// While the link opens and closes, nothing is taken for granted either.
template <typename Reply>
Reply requireHeard(Reply reply) {
  if (heard(codeOf(reply)) == Heard::Nothing)
    throw Silence();
  return reply;
}

// A question within a transfer, which gives up without an answer: what comes back is the data or a refusal.
template <typename Question>
requires std::invocable<Question>
auto insist(Session& session, const Question& ask) {
  auto reply = ask();
  requireAnswer(session, codeOf(reply));
  return reply;
}
devices::Answer insist(Session& session, const QByteArray& command);

// Clearing and formatting are ordered once, with all the time that the register needs. The code is TimedOut when that
// was not heard but the register answers again: it may have done it all the same.
int insistOnClearing(Session& session, const QByteArray& command);
int afterClearing(Session& session, int code);  // the same for an order that a control has given

// A register shows whether it has been formatted, so an order that has not arrived is given once more.
struct Formatting {
  int code = 0;              // 0: it has been formatted
  bool isConfirmed = false;  // it said so itself
};
Formatting insistOnFormat(Session& session, const QByteArray& command, const std::function<bool()>& isFormatted);

}  // namespace configurator

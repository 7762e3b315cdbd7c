#pragma once

#include "configurator/core/session.h"
#include "platform/errors.h"

// Whoever asks the register gets one of three things back. Silence is never a refusal, and never means that the
// register lacks what it was asked for.
namespace configurator {

enum class Heard { Data, Refused, Nothing };
Heard heard(int code);  // a lost link is nothing too

// A transfer has given up waiting for an answer.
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

// Asks once more when no answer can be read: one garbled frame is no dead line. Only for what may be done twice.
template <typename Question>
auto askAgain(const Question& ask) {
  auto reply = ask();
  if (codeOf(reply) == devices::Answer::TimedOut)
    reply = ask();
  return reply;
}

// The same within a transfer, which then gives up: what comes back is the data or a refusal.
template <typename Question>
requires std::invocable<Question>
auto insist(Session& session, const Question& ask) {
  auto reply = askAgain(ask);
  requireAnswer(session, codeOf(reply));
  return reply;
}
devices::Answer insist(Session& session, const QByteArray& command);

}  // namespace configurator

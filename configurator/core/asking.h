#pragma once

#include <functional>

#include "configurator/core/session.h"
#include "platform/errors.h"

// A register answers with data, refuses with an error code, or is silent. Silence must never be taken for a refusal, or
// for a sign that the register lacks what was asked for.
namespace configurator {

enum class AnswerKind { Data, Refused, Nothing };
AnswerKind answerKind(int code);  // Nothing: no answer, a lost link, or a register that stays busy

// Thrown when the register does not answer and the caller cannot go on without an answer.
struct Silence : platform::RunTimeError {
  Silence() : RunTimeError(platform::ErrorNumber::DeviceUnavailable) {}
};
QString silenceText(const Session& session);

// Throws Silence if the code means that the register did not answer. A link that is lost during a transfer ends the
// program instead.
void throwOrEndProgramIfSilent(Session& session, int code);

// A reply is either the register's result code itself or an object that has one.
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

// Returns the reply, or throws Silence if the register did not answer. Unlike throwOrEndProgramIfSilent(), never ends
// the program.
template <typename Reply>
Reply throwIfSilent(Reply reply) {
  if (answerKind(codeOf(reply)) == AnswerKind::Nothing)
    throw Silence();
  return reply;
}

// Asks the register a question during a transfer: ask() sends the question and returns the reply. If the register does
// not answer, throwOrEndProgramIfSilent() throws Silence or ends the program.
template <typename Question>
requires std::invocable<Question>
auto askOrThrowIfSilent(Session& session, const Question& ask) {
  auto reply = ask();
  throwOrEndProgramIfSilent(session, codeOf(reply));
  return reply;
}
devices::Answer askOrThrowIfSilent(Session& session, const QByteArray& command);

// Sends a command that clears or formats databases, and waits long for the answer. If no answer comes, the command is
// not repeated. A harmless question then shows whether the register is still there. If it is, the function returns
// TimedOut: the command may have been carried out. If not, it throws Silence.
int clearOrThrowIfSilent(Session& session, const QByteArray& command);
int throwIfSilentAfterClearing(Session& session, int code);  // the same for a command that has already been sent

struct Formatting {
  int code = 0;              // 0: the register has been formatted
  bool isConfirmed = false;  // by the register's answer, not only by isFormatted()
};
// Sends a command that formats databases, that is, clears them and gives them new sizes. If no answer comes,
// isFormatted() asks the register whether it has been formatted all the same. If not, the command is sent once more.
Formatting formatOrThrowIfSilent(Session& session, const QByteArray& command, const std::function<bool()>& isFormatted);

}  // namespace configurator

#pragma once

#include <functional>

#include "configurator/core/session.h"
#include "platform/errors.h"

// A register answers with data, refuses with an error code, or is silent. Silence must never be taken for a refusal, or
// for a sign that the register lacks what was asked for.
namespace configurator {

enum class AnswerKind { Data, Refused, Silent };
AnswerKind answerKind(ResultCode code);  // silence includes an unreadable answer, a lost link and a busy register

// Thrown when the register does not answer and the caller cannot go on without an answer.
struct NoAnswerError : platform::RunTimeError {
  NoAnswerError() : RunTimeError(platform::ErrorNumber::DeviceUnavailable) {}
};
QString noAnswerText(const Session& session);

// Throws NoAnswerError if the code means that the register did not answer. If the code means that the link was lost
// during a transfer, the function ends the program and does not return.
void requireAnswer(Session& session, ResultCode code);

// Returns the result code of a reply. The reply is either the code itself or an object that has the code.
constexpr ResultCode codeOf(ResultCode code) {
  return code;
}
template <typename Reply>
ResultCode codeOf(const Reply& reply) {
  if constexpr (requires { reply.code(); })
    return reply.code();
  else
    return reply.code;
}

// Returns the reply, or throws NoAnswerError if the register did not answer. Unlike requireAnswer(), never ends the
// program.
template <typename Reply>
Reply throwIfSilent(Reply registerReply) {
  if (answerKind(codeOf(registerReply)) == AnswerKind::Silent)
    throw NoAnswerError();
  return registerReply;
}

// Calls ask(), which sends a question to the register, and returns the reply. Throws NoAnswerError if the register does
// not answer. If the link is lost during a transfer, the program ends instead.
template <typename Question>
requires std::invocable<Question>
auto askRegister(Session& session, const Question& ask) {
  auto reply = ask();
  requireAnswer(session, codeOf(reply));
  return reply;
}
devices::Answer askRegister(Session& session, const QByteArray& command);

// Sends a command that clears or formats databases, and returns its result code. The code is TimedOut if the register
// does not answer this command, but still answers other questions: it may then have carried out the command. After any
// other silence, throws NoAnswerError or, if the link was lost during a transfer, ends the program.
ResultCode sendClearingCommand(Session& session, const QByteArray& command);
// Does the rest of sendClearingCommand() for a caller that has sent the command itself. `clearingCode` is the command's
// result code. If it is TimedOut, a harmless question shows whether the register still answers.
ResultCode probeAfterClearing(Session& session, ResultCode clearingCode);

struct FormatResult {
  int code = 0;  // 0: the register has been formatted
  // Whether the register itself reported success. False if its answer did not arrive, even if a later question showed
  // that the register has been formatted.
  bool isConfirmed = false;
};
// Sends a command that formats databases, that is, clears them and gives them new sizes. If no answer comes (TimedOut),
// isFormatted() finds out whether the register has been formatted all the same. If it has not, or if it refuses the
// command, the command is sent once more.
FormatResult sendFormatCommand(Session& session, const QByteArray& command, const std::function<bool()>& isFormatted);

}  // namespace configurator

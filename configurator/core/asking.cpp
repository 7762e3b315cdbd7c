#include "configurator/core/asking.h"

#include "configurator/core/limits.h"
#include "configurator/core/link.h"
#include "configurator/core/resultcode.h"

namespace configurator {
namespace {

using devices::Answer;

constexpr auto registerIsSilent = Text{1220};

}  // namespace

AnswerKind answerKind(ResultCode code) {
  if (isSilence(code))
    return AnswerKind::Nothing;
  return code == 0 ? AnswerKind::Data : AnswerKind::Refused;
}

QString silenceText(const Session& session) {
  return session.texts.trimmed(registerIsSilent);
}

void throwOrEndProgramIfSilent(Session& session, ResultCode code) {
  session.link().endProgramIfLost(code);
  if (answerKind(code) == AnswerKind::Nothing)
    throw Silence();
}

Answer askOrThrowIfSilent(Session& session, const QByteArray& command) {
  return askOrThrowIfSilent(session, [&] { return session.link().channel.exchange(command); });
}

ResultCode clearOrThrowIfSilent(Session& session, const QByteArray& command) {
  return throwIfSilentAfterClearing(session, session.link().channel.exchangeWithLongTimeout(command).code());
}

ResultCode throwIfSilentAfterClearing(Session& session, ResultCode code) {
  const bool answersAgain =
      code == Answer::TimedOut && answerKind(queryFormatItem(session, 1).code()) != AnswerKind::Nothing;
  if (!answersAgain)
    throwOrEndProgramIfSilent(session, code);
  return code;
}

Formatting formatOrThrowIfSilent(Session& session, const QByteArray& command,
                                 const std::function<bool()>& isFormatted) {
  constexpr int mostAttempts = 2;
  for (int attempts = 0; attempts < mostAttempts; ++attempts) {
    const int code = clearOrThrowIfSilent(session, command);
    if (code != Answer::TimedOut)
      return {.code = code, .isConfirmed = code == 0};
    if (isFormatted())
      return {};
  }
  return {.code = Answer::TimedOut};
}

}  // namespace configurator

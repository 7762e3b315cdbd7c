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

void requireAnswer(Session& session, ResultCode code) {
  session.link().endProgramIfLostInTransfer(code);
  if (answerKind(code) == AnswerKind::Nothing)
    throw Silence();
}

Answer askRegister(Session& session, const QByteArray& command) {
  return askRegister(session, [&] { return session.link().channel.exchange(command); });
}

ResultCode clearOnce(Session& session, const QByteArray& command) {
  return probeAfterClearing(session, session.link().channel.exchangeOnceWithLongTimeout(command).code());
}

ResultCode probeAfterClearing(Session& session, ResultCode clearingCode) {
  const bool answersAgain =
      clearingCode == Answer::TimedOut && answerKind(queryDatabaseSizes(session, 1).code()) != AnswerKind::Nothing;
  if (!answersAgain)
    requireAnswer(session, clearingCode);
  return clearingCode;
}

Formatting clearAndFormat(Session& session, const QByteArray& command, const std::function<bool()>& isFormatted) {
  constexpr int mostAttempts = 2;
  for (int attempts = 0; attempts < mostAttempts; ++attempts) {
    const int code = clearOnce(session, command);
    if (code != Answer::TimedOut)
      return {.code = code, .isConfirmed = code == 0};
    if (isFormatted())
      return {};
  }
  return {.code = Answer::TimedOut};
}

}  // namespace configurator

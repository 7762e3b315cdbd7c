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
  if (isNoAnswer(code))
    return AnswerKind::Silent;
  return code == 0 ? AnswerKind::Data : AnswerKind::Refused;
}

QString noAnswerText(const Session& session) {
  return session.texts.trimmed(registerIsSilent);
}

void requireAnswer(Session& session, ResultCode code) {
  session.link().endProgramIfLost(code);
  if (answerKind(code) == AnswerKind::Silent)
    throw NoAnswerError();
}

Answer askRegister(Session& session, const QByteArray& command) {
  return askRegister(session, [&] { return session.link().channel.exchange(command); });
}

ResultCode sendClearingCommand(Session& session, const QByteArray& command) {
  return probeAfterClearing(session, session.link().channel.exchangeOnce(command).code());
}

ResultCode probeAfterClearing(Session& session, ResultCode clearingCode) {
  const bool answersAgain =
      clearingCode == Answer::TimedOut && answerKind(queryDatabaseSizes(session, 1).code()) != AnswerKind::Silent;
  if (!answersAgain)
    requireAnswer(session, clearingCode);
  return clearingCode;
}

FormatResult sendFormatCommand(Session& session, const QByteArray& command, const std::function<bool()>& isFormatted) {
  constexpr int maxAttempts = 2;
  int code = 0;
  for (int attempts = 0; attempts < maxAttempts; ++attempts) {
    code = sendClearingCommand(session, command);
    if (code == 0)
      return {.isConfirmed = true};
    if (code == Answer::TimedOut && isFormatted())
      return {};
  }
  return {.code = code};
}

}  // namespace configurator

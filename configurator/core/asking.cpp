#include "configurator/core/asking.h"

#include "configurator/core/limits.h"
#include "configurator/core/link.h"
#include "configurator/core/resultcode.h"

namespace configurator {
namespace {

using devices::Answer;

constexpr auto registerIsSilent = Text{1220};

}  // namespace

Heard heard(int code) {
  if (isSilence(code))
    return Heard::Nothing;
  return code == 0 ? Heard::Data : Heard::Refused;
}

QString silenceText(const Session& session) {
  return session.texts.trimmed(registerIsSilent);
}

void requireAnswer(Session& session, int code) {
  session.link().check(code);
  if (heard(code) == Heard::Nothing)
    throw Silence();
}

Answer insist(Session& session, const QByteArray& command) {
  return insist(session, [&] { return session.link().channel.exchange(command); });
}

int insistOnClearing(Session& session, const QByteArray& command) {
  return afterClearing(session, session.link().channel.exchangeClearing(command).code());
}

int afterClearing(Session& session, int code) {
  const bool answersAgain = code == Answer::TimedOut && heard(askFormat(session, 1).code()) != Heard::Nothing;
  if (!answersAgain)
    requireAnswer(session, code);
  return code;
}

Formatting insistOnFormat(Session& session, const QByteArray& command, const std::function<bool()>& isFormatted) {
  constexpr int mostOrders = 2;
  for (int orders = 0; orders < mostOrders; ++orders) {
    const int code = insistOnClearing(session, command);
    if (code != Answer::TimedOut)
      return {.code = code, .isConfirmed = code == 0};
    if (isFormatted())
      return {};
  }
  return {.code = Answer::TimedOut};
}

}  // namespace configurator

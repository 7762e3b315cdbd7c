#include "configurator/keyboard/touch/failure.h"

#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "platform/boxes.h"

namespace configurator::touch {

QString failureOf(Session& session, const Attempt& attempt, const std::function<void()>& work) {
  try {
    work();
    return {};
  } catch (const platform::RunTimeError& error) {
    report(session, {.name = attempt.handler, .module = attempt.window, .box = Trap::Box::None, .where = " in "},
           error);
    return session.texts[attempt.failure] + "\n\n" + session.texts[words::errorIs] + QString::number(error.number()) +
           " (" + error.description() + ')';
  }
}

bool succeeds(Session& session, const Attempt& attempt, const std::function<void()>& work) {
  const QString failure = failureOf(session, attempt, work);
  if (!failure.isEmpty())
    platform::boxes::critical(failure);
  return failure.isEmpty();
}

}  // namespace configurator::touch

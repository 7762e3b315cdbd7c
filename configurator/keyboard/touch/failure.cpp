#include "configurator/keyboard/touch/failure.h"

#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "platform/boxes.h"

namespace configurator::touch {

QString attemptQuietly(Session& session, const FailureContext& context, const std::function<void()>& work) {
  try {
    work();
    return {};
  } catch (const platform::RunTimeError& error) {
    report(
        session,
        {.routine = context.name, .module = context.window, .box = ErrorContext::Box::None, .traceSeparator = " in "},
        error);
    return session.texts[context.failure] + "\n\n" + session.texts[words::errorPrefix] +
           QString::number(error.number()) + " (" + error.description() + ')';
  }
}

bool attempt(Session& session, const FailureContext& context, const std::function<void()>& work) {
  const QString failure = attemptQuietly(session, context, work);
  if (!failure.isEmpty())
    platform::boxes::critical(failure);
  return failure.isEmpty();
}

}  // namespace configurator::touch

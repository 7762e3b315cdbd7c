#include "configurator/keyboard/touch/failure.h"

#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "platform/boxes.h"

namespace configurator::touch {

QString attemptQuietly(Session& session, const FailureContext& errorWords, const std::function<void()>& work) {
  try {
    work();
    return {};
  } catch (const platform::RunTimeError& error) {
    report(session,
           {.name = errorWords.name, .module = errorWords.window, .box = ErrorContext::Box::None, .prefix = " in "},
           error);
    return session.texts[errorWords.failure] + "\n\n" + session.texts[words::errorIs] +
           QString::number(error.number()) + " (" + error.description() + ')';
  }
}

bool attempt(Session& session, const FailureContext& errorWords, const std::function<void()>& work) {
  const QString failure = attemptQuietly(session, errorWords, work);
  if (!failure.isEmpty())
    platform::boxes::critical(failure);
  return failure.isEmpty();
}

}  // namespace configurator::touch

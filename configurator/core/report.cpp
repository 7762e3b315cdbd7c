#include "configurator/core/report.h"

#include "configurator/core/messages.h"
#include "platform/boxes.h"
#include "platform/numbers.h"

namespace configurator {

void report(Session& session, const ErrorContext& context, const platform::RunTimeError& error) {
  const Texts& texts = session.texts;
  const QString routine = context.routine;
  const QString number = platform::withLeadingBlank(error.number());
  session.log.trace(texts[words::errorPrefix] + number + context.traceSeparator + routine + " (" + context.module +
                    ").");
  switch (context.box) {
    case ErrorContext::Box::None:
      break;
    case ErrorContext::Box::RoutineLast:
      platform::boxes::critical(texts[words::errorPrefix] + number + "   (" + error.description() + ")\nnel modulo " +
                                routine + ".");
      break;
    case ErrorContext::Box::RoutineFirst: {
      const QString boxPrefix = context.boxPrefix != nullptr ? QString(context.boxPrefix) : routine + " : ";
      platform::boxes::critical(texts[words::errorIn] + boxPrefix + number + " -- " + error.description());
      break;
    }
  }
}

}  // namespace configurator

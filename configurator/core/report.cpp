#include "configurator/core/report.h"

#include "configurator/core/messages.h"
#include "platform/boxes.h"
#include "platform/numbers.h"

namespace configurator {

void report(Session& session, const Trap& trap, const platform::RunTimeError& error) {
  const Texts& texts = session.texts;
  const QString name = trap.name;
  const QString number = platform::spaced(error.number());
  session.log.trace(texts[words::errorIs] + number + trap.where + name + " (" + trap.module + ").");
  switch (trap.box) {
    case Trap::Box::None:
      break;
    case Trap::Box::Module:
      platform::boxes::critical(texts[words::errorIs] + number + "   (" + error.description() + ")\nnel modulo " +
                                name + ".");
      break;
    case Trap::Box::Routine: {
      const QString where = trap.identification != nullptr ? QString(trap.identification) : name + " : ";
      platform::boxes::critical(texts[words::errorIn] + where + number + " -- " + error.description());
      break;
    }
  }
}

}  // namespace configurator

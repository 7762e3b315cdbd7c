#include "configurator/core/report.h"

#include "platform/boxes.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto errorIs = Text{529};
constexpr auto errorIn = Text{576};

}  // namespace

void report(Session& session, const Trap& trap, const platform::RunTimeError& error) {
  const Texts& texts = session.texts;
  const QString name = trap.name;
  const QString number = platform::spaced(error.number());
  session.log.trace(texts[errorIs] + number + trap.where + name + " (" + trap.module + ").");
  switch (trap.box) {
    case Trap::Box::None:
      break;
    case Trap::Box::Module:
      platform::boxes::critical(texts[errorIs] + number + "   (" + error.description() + ")\nnel modulo " + name + ".");
      break;
    case Trap::Box::Routine: {
      const QString where = trap.identification != nullptr ? QString(trap.identification) : name + " : ";
      platform::boxes::critical(texts[errorIn] + where + number + " -- " + error.description());
      break;
    }
  }
}

}  // namespace configurator

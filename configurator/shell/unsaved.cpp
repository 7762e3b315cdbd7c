#include "configurator/shell/unsaved.h"

#include "platform/givingup.h"

namespace configurator {
namespace {

constexpr auto goOn = Text{567};
constexpr auto notSaved = Text{737};
constexpr auto leaveAnyway = Text{738};
constexpr auto notSent = Text{917};

}  // namespace

bool mayDropChanges(const Session& session, Losing losing) {
  const QString question = session.texts.lines(
      {session.ModalitaSuEcr ? notSent : notSaved, losing == Losing::ByLeaving ? leaveAnyway : goOn});
  return platform::boxes::givesUp(question, platform::boxes::Icon::Question);
}

}  // namespace configurator

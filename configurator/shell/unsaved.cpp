#include "configurator/shell/unsaved.h"

#include "platform/givingup.h"

namespace configurator {
namespace {

constexpr auto notSaved = Text{737};
constexpr auto notSent = Text{917};
constexpr auto leaveAnyway = Text{738};
constexpr auto goOn = Text{567};

}  // namespace

bool mayDropChanges(const Session& session, Dropping how, const QString& reason) {
  const QString question = session.texts.lines(
      {session.ModalitaSuEcr ? notSent : notSaved, how == Dropping::ByLeaving ? leaveAnyway : goOn});
  return platform::boxes::givesUp(reason.isEmpty() ? question : reason + "\n\n" + question,
                                  platform::boxes::Icon::Question);
}

}  // namespace configurator

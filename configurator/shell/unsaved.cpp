#include "configurator/shell/unsaved.h"

#include "platform/boxes.h"

namespace configurator {
namespace {

constexpr auto notSaved = Text{737};
constexpr auto notSent = Text{917};
constexpr auto leaveAnyway = Text{738};
constexpr auto goOn = Text{567};

}  // namespace

bool mayDropChanges(const Session& session, Dropping how, const QString& reason) {
  namespace boxes = platform::boxes;
  const QString question = session.texts.lines(
      {session.ModalitaSuEcr ? notSent : notSaved, how == Dropping::ByLeaving ? leaveAnyway : goOn});
  return boxes::show(reason.isEmpty() ? question : reason + "\n\n" + question, boxes::Icon::Question,
                     boxes::Buttons::YesNo) == boxes::Reply::Yes;
}

}  // namespace configurator

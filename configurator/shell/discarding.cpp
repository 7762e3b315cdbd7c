#include "configurator/shell/discarding.h"

#include "configurator/core/messages.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

bool confirm(const QString& question) {
  return platform::boxes::askToConfirm(question, platform::boxes::Icon::Question);
}

Text questionFor(Discarding discarding) {
  switch (discarding) {
    case Discarding::ByLeaving:
      return words::leaveAnyway;
    case Discarding::ByClearing:
      return words::goOn;
    case Discarding::ByOverwriting:
      break;
  }
  return words::dropChanges;
}

}  // namespace

bool confirmDiscardingChanges(const Session& session, Discarding discarding, const QString& reason) {
  const QString question = session.texts.lines(
      {session.isOnRegister() ? words::changesNotSent : words::changesNotSaved, questionFor(discarding)});
  return confirm(reason.isEmpty() ? question : reason + "\n\n" + question);
}

bool confirmLeavingUnsaved(const Texts& texts) {
  return confirm(texts.lines({words::changesNotSaved, words::leaveAnyway}));
}

}  // namespace configurator

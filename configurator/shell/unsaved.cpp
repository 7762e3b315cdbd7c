#include "configurator/shell/unsaved.h"

#include "configurator/core/messages.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

bool isGivenUp(const QString& question) {
  return platform::boxes::confirms(question, platform::boxes::Icon::Question);
}

}  // namespace

bool mayDropChanges(const Session& session, Dropping how, const QString& reason) {
  const QString question = session.texts.lines({session.onRegister() ? words::changesNotSent : words::changesNotSaved,
                                                how == Dropping::ByLeaving ? words::leaveAnyway : words::goOn});
  return isGivenUp(reason.isEmpty() ? question : reason + "\n\n" + question);
}

bool mayLeaveUnsaved(const Texts& texts) {
  return isGivenUp(texts.lines({words::changesNotSaved, words::leaveAnyway}));
}

}  // namespace configurator

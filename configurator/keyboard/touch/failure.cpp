#include "configurator/keyboard/touch/failure.h"

#include "configurator/core/report.h"
#include "platform/boxes.h"
#include "platform/givingup.h"

namespace configurator::touch {
namespace {

namespace boxes = platform::boxes;

constexpr auto errorIs = Text{529};
constexpr auto notSaved = Text{737};
constexpr auto leaveAnyway = Text{738};

}  // namespace

QString failureOf(Session& session, const Attempt& attempt, const std::function<void()>& work) {
  try {
    work();
    return {};
  } catch (const platform::RunTimeError& error) {
    report(session, {.name = attempt.handler, .module = attempt.window, .box = Trap::Box::None, .where = " in "},
           error);
    return session.texts[attempt.failure] + "\n\n" + session.texts[errorIs] + QString::number(error.number()) + " (" +
           error.description() + ')';
  }
}

bool succeeds(Session& session, const Attempt& attempt, const std::function<void()>& work) {
  const QString failure = failureOf(session, attempt, work);
  if (!failure.isEmpty())
    boxes::critical(failure);
  return failure.isEmpty();
}

bool leavesUnsaved(const Session& session, const QString& reason) {
  const QString question = session.texts.lines({notSaved, leaveAnyway});
  return boxes::givesUp(reason.isEmpty() ? question : reason + "\n\n" + question, boxes::Icon::Question);
}

}  // namespace configurator::touch

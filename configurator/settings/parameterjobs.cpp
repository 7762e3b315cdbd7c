#include "configurator/settings/parameterjobs.h"

#include <QAction>

#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/shell/busynotice.h"
#include "platform/program.h"

namespace configurator {
namespace {

constexpr auto readingData = Text{918};

SettingsResult runWithNotice(const Session& session, QWidget& parent, Text text, const ParameterJob& job) {
  BusyNotice notice(session, parent, text, BusyNotice::Indicator::ProgressBar);
  const SettingsResult result = job([&notice](int done, int total) { notice.setProgress(done, total); });
  platform::discardPendingInput();
  return result;
}

}  // namespace

SettingsResult readWithNotice(Session& session, platform::Window& window, const ParameterJob& job) {
  if (!session.isOnRegister())
    return job({});
  // The window itself is not shown yet, so the notice goes over its parent.
  return runWithNotice(session, window.parentWidget() != nullptr ? *window.parentWidget() : window, readingData, job);
}

SettingsResult saveWithNotice(Session& session, platform::Window& window, const ParameterJob& job) {
  if (!session.isOnRegister())
    return job({});
  const platform::BusyScope busy(window, true);
  if (const int code = session.link().checkBeforeSending(); code != 0)
    return {.complete = false, .reason = resultText(session, words::errorPrefix, code)};
  SettingsResult result = runWithNotice(session, window, words::sendingData, job);
  result.hasStartedSending = true;
  return result;
}

QPushButton* makeButtonFor(QAction& action) {
  auto* button = new QPushButton(action.icon(), action.text());
  button->setEnabled(action.isEnabled());
  QObject::connect(button, &QPushButton::clicked, &action, &QAction::trigger);
  QObject::connect(&action, &QAction::enabledChanged, button, &QPushButton::setEnabled);
  return button;
}

}  // namespace configurator

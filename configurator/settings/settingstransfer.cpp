#include "configurator/settings/settingstransfer.h"

#include "configurator/core/link.h"
#include "configurator/settings/settingsdownload.h"
#include "configurator/settings/settingsupload.h"

namespace configurator {
namespace {

Outcome activateHeader(Session& session, Progress&) {
  session.link().endProgramIfLost(activateNewReceiptHeader(session));
  return Outcome::done();
}

}  // namespace

const Mover flagsMover{downloadFlags, uploadFlags, isSettingsFileComplete<ParameterKind::Flag>};
const Mover datesMover{downloadDates, uploadDates, isSettingsFileComplete<ParameterKind::Date>};
const Mover totalizersMover{downloadTotalizers, uploadTotalizers, isSettingsFileComplete<ParameterKind::Totalizer>};
const Mover resentTextParametersMover{.upload = reuploadTextParameters};
const Mover newHeaderMover{.upload = activateHeader};

}  // namespace configurator

#include "configurator/settings/settingstransfer.h"

#include "configurator/core/link.h"
#include "configurator/settings/settingsdownload.h"
#include "configurator/settings/settingsupload.h"

namespace configurator {
namespace {

Outcome activateNewHeaderAsStep(Session& session, Progress&) {
  session.link().endProgramIfLost(activateNewHeader(session));
  return Outcome::done();
}

}  // namespace

const Mover flagsMover{downloadFlags, uploadFlags, isSettingsFileComplete<ParameterKind::Flag>};
const Mover datesMover{downloadDates, uploadDates, isSettingsFileComplete<ParameterKind::Date>};
const Mover totalizersMover{downloadTotalizers, uploadTotalizers, isSettingsFileComplete<ParameterKind::Register>};
const Mover lateDescriptorsMover{.upload = uploadLateDescriptors};
const Mover newHeaderMover{.upload = activateNewHeaderAsStep};

}  // namespace configurator

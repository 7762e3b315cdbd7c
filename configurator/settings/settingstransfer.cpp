#include "configurator/settings/settingstransfer.h"

#include "configurator/core/link.h"
#include "configurator/settings/settingsdownload.h"
#include "configurator/settings/settingsupload.h"

namespace configurator {
namespace {

Outcome activateNewReceiptHeaderAsStep(Session& session, Progress&) {
  session.link().endProgramIfLostInTransfer(activateNewReceiptHeader(session));
  return Outcome::done();
}

}  // namespace

const Mover flagsMover{downloadFlagsFromRegister, uploadFlagsToRegister, isSettingsFileComplete<ParameterKind::Flag>};
const Mover datesMover{downloadDatesFromRegister, uploadDatesToRegister, isSettingsFileComplete<ParameterKind::Date>};
const Mover totalizersMover{downloadTotalizersFromRegister, uploadTotalizersToRegister,
                            isSettingsFileComplete<ParameterKind::Totalizer>};
const Mover resentTextParametersMover{.upload = reuploadRecyclingAndPreBillLines};
const Mover newHeaderMover{.upload = activateNewReceiptHeaderAsStep};

}  // namespace configurator

#include "configurator/settings/settingstransfer.h"

#include "configurator/core/link.h"
#include "configurator/settings/settingsdownload.h"
#include "configurator/settings/settingsupload.h"

namespace configurator {
namespace {

Outcome endUpload(Session& session, Progress&) {
  session.link().check(announceNewHeader(session));
  return Outcome::done();
}

}  // namespace

const Mover flagsMover{downloadFlags, uploadFlags, isWholeFile<ParameterKind::Flag>};
const Mover datesMover{downloadDates, uploadDates, isWholeFile<ParameterKind::Date>};
const Mover totalizersMover{downloadTotalizers, uploadTotalizers, isWholeFile<ParameterKind::Register>};
const Mover lateDescriptorsMover{.upload = uploadLateDescriptors};
const Mover newHeaderMover{.upload = endUpload};

}  // namespace configurator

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

const Mover flagsMover{TRANSFDAECR_FLG, TRANSFDAFILE_FLG, isWholeFile<ParameterKind::Flag>};
const Mover datesMover{TRANSFDAECR_DATA, TRANSFDAFILE_DAY, isWholeFile<ParameterKind::Date>};
const Mover totalizersMover{TRANSFDAECR_REG, TRANSFDAFILE_REG, isWholeFile<ParameterKind::Register>};
const Mover lateDescriptorsMover{.upload = TRANSFDAFILE_DESCR_1};
const Mover newHeaderMover{.upload = endUpload};

}  // namespace configurator

#include "configurator/settings/settingstransfer.h"

#include "configurator/core/link.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/settingsdownload.h"
#include "configurator/settings/settingsupload.h"

namespace configurator {
namespace {

template <ParameterKind kind>
bool isWhole(Session& session) {
  return ParameterFile::open(kind, session.PercorsoConfigurazione).isWhole();
}

Outcome endUpload(Session& session, Progress&) {
  session.link().check(announceNewHeader(session));
  return Outcome::done();
}

}  // namespace

const Mover flagsMover{TRANSFDAECR_FLG, TRANSFDAFILE_FLG, isWhole<ParameterKind::Flag>};
const Mover descriptorsMover{TRANSFDAECR_DESCR, TRANSFDAFILE_DESCR, isWhole<ParameterKind::Text>};
const Mover datesMover{TRANSFDAECR_DATA, TRANSFDAFILE_DAY, isWhole<ParameterKind::Date>};
const Mover numbersMover{TRANSFDAECR_VALNUM, TRANSFDAFILE_VALNUM, isWhole<ParameterKind::Number>};
const Mover totalizersMover{TRANSFDAECR_REG, TRANSFDAFILE_REG, isWhole<ParameterKind::Register>};
const Mover lateDescriptorsMover{.upload = TRANSFDAFILE_DESCR_1};
const Mover newHeaderMover{.upload = endUpload};

}  // namespace configurator

#include "configurator/receipt/headertransfer.h"

#include "configurator/receipt/items.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/settingsdownload.h"
#include "configurator/settings/settingstransfer.h"
#include "configurator/settings/settingsupload.h"

namespace configurator::receipt {
namespace {

// The configuration may come from a register that numbers its header in another way.
template <ParameterKind kind, auto transfer>
Outcome upload(Session& session, Progress& progress) {
  return transfer(session, progress, headerSources(kind, FileParameters(session).DatoEcr7(), session.facts.DatoEcr7));
}

}  // namespace

const Mover descriptorsMover{TRANSFDAECR_DESCR, upload<ParameterKind::Text, TRANSFDAFILE_DESCR>,
                             isWholeFile<ParameterKind::Text>};
const Mover numbersMover{TRANSFDAECR_VALNUM, upload<ParameterKind::Number, TRANSFDAFILE_VALNUM>,
                         isWholeFile<ParameterKind::Number>};

}  // namespace configurator::receipt

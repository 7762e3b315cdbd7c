#include "configurator/receipt/headertransfer.h"

#include "configurator/receipt/items.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/settingsdownload.h"
#include "configurator/settings/settingstransfer.h"
#include "configurator/settings/settingsupload.h"
#include "platform/files.h"

namespace configurator::receipt {
namespace {

constexpr auto registerKeepsHeader = Text{1419};

// Whether the configuration has an empty header. The texts of the header and its logos are in two files; if one of
// these is missing, the result is false.
bool lacksHeader(const Session& session, FileParameters& files, const QString& headerLineCount) {
  return platform::fileExists(datafiles::descriptors.path(session)) &&
         platform::fileExists(datafiles::numbers.path(session)) && !hasHeader(files, headerLineCount);
}

// Uploads the texts or the numbers. The configuration may come from a register whose header has another number of
// lines, so mapHeaderParameters() tells which line goes where. A new configuration has no header yet: uploading it must
// not erase the header on the register.
template <ParameterKind kind, auto transfer>
Outcome uploadFileWithHeader(Session& session, Progress& progress) {
  return transfer(session, progress, [&] {
    FileParameters files(session);
    const QString headerLineCount = files.headerLineCount();
    SourceIds sources = mapHeaderParameters(kind, headerLineCount, session.facts.headerLineCount);
    if (lacksHeader(session, files, headerLineCount)) {
      for (const int id : headerIdsWithoutTaxNumber(kind, session.facts.headerLineCount))
        sources[id] = leftAlone;
      if (kind == ParameterKind::Text)
        progress.line("    " + session.texts.trimmed(registerKeepsHeader));
    }
    return sources;
  });
}

}  // namespace

const Mover descriptorsMover{downloadDescriptors, uploadFileWithHeader<ParameterKind::Text, uploadDescriptors>,
                             isSettingsFileComplete<ParameterKind::Text>};
const Mover numbersMover{downloadNumbers, uploadFileWithHeader<ParameterKind::Number, uploadNumbers>,
                         isSettingsFileComplete<ParameterKind::Number>};

}  // namespace configurator::receipt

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

// Uploads one of the two settings files that contain the receipt's header: the file with the texts, or the file with
// numbers such as the font of each line.
template <ParameterKind kind, auto transfer>
Outcome uploadFileWithHeader(Session& session, Progress& progress) {
  return transfer(session, progress, [&] {
    FileParameters files(session);
    const QString headerLineCount = files.headerLineCount();
    // The configuration may come from a register whose header has another number of lines.
    SourceIds sources = mapHeaderParameters(kind, headerLineCount, session.facts.headerLineCount);
    // A new configuration has no header yet. Uploading it must not erase the header on the register.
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

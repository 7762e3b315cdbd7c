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
bool hasEmptyReceiptHeader(const Session& session, FileParameters& files, const QString& receiptHeaderLineCount) {
  return platform::fileExists(datafiles::textParameters.path(session)) &&
         platform::fileExists(datafiles::numericParameters.path(session)) &&
         !hasHeaderBesidesTaxNumber(files, receiptHeaderLineCount);
}

// Uploads one of the two settings files that contain the receipt's header: the file with the texts, or the file with
// numbers such as the font of each line.
template <ParameterKind kind, auto upload>
Outcome uploadExceptEmptyHeader(Session& session, Progress& progress) {
  return upload(session, progress, [&] {
    FileParameters files(session);
    const QString receiptHeaderLineCount = files.receiptHeaderLineCount();
    // The configuration may come from a register whose header has another number of lines. Then the lines have other
    // identifiers on the linked register.
    SourceParameterIds sourceIds =
        headerSourceIds(kind, receiptHeaderLineCount, session.registerFacts.receiptHeaderLineCount);
    // A new configuration has no header yet. Uploading it must not erase the header on the register.
    if (hasEmptyReceiptHeader(session, files, receiptHeaderLineCount)) {
      for (const int id : headerIdsWithoutTaxNumber(kind, session.registerFacts.receiptHeaderLineCount))
        sourceIds[id] = notSent;
      if (kind == ParameterKind::Text)
        progress.addLine("    " + session.texts.trimmed(registerKeepsHeader));
    }
    return sourceIds;
  });
}

}  // namespace

const Mover textParametersMover{downloadTextParameters,
                                uploadExceptEmptyHeader<ParameterKind::Text, uploadTextParameters>,
                                isSettingsFileComplete<ParameterKind::Text>};
const Mover numericParametersMover{downloadNumericParameters,
                                   uploadExceptEmptyHeader<ParameterKind::Number, uploadNumericParameters>,
                                   isSettingsFileComplete<ParameterKind::Number>};

}  // namespace configurator::receipt

#include "configurator/import/intactfile.h"

#include "configurator/configurations/seal.h"
#include "configurator/import/refused.h"
#include "platform/fileset.h"

namespace configurator {
namespace {

constexpr auto fileDamaged = Text{833};

}  // namespace

platform::RecordFile openIntact(const Session& session, const DataFile& file, const QString& folder) {
  platform::finishReplacing(folder);
  auto content = platform::RecordFile::open(file.pathIn(folder));
  if (!isIntact(content, file.stampPlace(session)))
    throw Refused{fileDamaged};
  return content;
}

}  // namespace configurator

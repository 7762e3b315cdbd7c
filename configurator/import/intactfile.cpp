#include "configurator/import/intactfile.h"

#include "configurator/configurations/seal.h"
#include "configurator/core/messages.h"
#include "configurator/import/invalidfile.h"
#include "platform/filetransaction.h"

namespace configurator {

platform::RecordFile verifyDataFile(const Session& session, const DataFile& file, const QString& folder) {
  platform::recoverInterruptedCommit(folder);
  auto recordFile = platform::RecordFile::load(file.pathIn(folder));
  if (!isIntact(recordFile, file.stampOffset(session)))
    throw InvalidFile{words::fileDamaged};
  return recordFile;
}

}  // namespace configurator

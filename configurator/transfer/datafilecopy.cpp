#include "configurator/transfer/datafilecopy.h"

#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "platform/files.h"

namespace configurator {

void AGGIORNACAMPIFILECONFIGURAZIONE(Session& session, const DataFile& file) {
  if (file.validityRecord == 0)
    return;
  const QString& folder = session.PercorsoConfigurazione;
  const auto content = platform::RecordFile::open(folder + '/' + file.fileName());
  writeValidity(folder, file.validityRecord, DataOraFile(content, file.stampPlace(session)));
}

void copyDataFile(Session& session, const DataFile& file, const QString& fromFolder) {
  const QString& folder = session.PercorsoConfigurazione;
  if (const QString side = file.sideFileName(); !side.isEmpty()) {
    if (platform::fileExists(fromFolder + '/' + side))
      platform::copyFile(fromFolder + '/' + side, folder + '/' + side);
    else if (platform::fileExists(folder + '/' + side))
      platform::deleteFile(folder + '/' + side);
  }
  platform::copyFile(fromFolder + '/' + file.fileName(), folder + '/' + file.fileName());
  AGGIORNACAMPIFILECONFIGURAZIONE(session, file);
}

}  // namespace configurator

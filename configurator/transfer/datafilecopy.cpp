#include "configurator/transfer/datafilecopy.h"

#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"

namespace configurator {
namespace {

double stampOf(const Session& session, const DataFile& file, const QString& folder) {
  return DataOraFile(platform::RecordFile::open(file.pathIn(folder)), file.stampPlace(session));
}

}  // namespace

void AGGIORNACAMPIFILECONFIGURAZIONE(Session& session, const DataFile& file) {
  const QString& folder = session.PercorsoConfigurazione;
  if (file.validityRecord != 0)
    writeValidity(folder, file.validityRecord, stampOf(session, file, folder));
}

void copyDataFile(Session& session, const DataFile& file, const QString& fromFolder) {
  const QString& folder = session.PercorsoConfigurazione;
  platform::FileSet set(folder);
  addDataFile(set, file, fromFolder);
  if (file.validityRecord != 0) {
    platform::RecordFile validity = openValidity(folder);
    setValidity(validity, file.validityRecord, stampOf(session, file, fromFolder));
    set.write(validity);
  }
  set.replace();
}

}  // namespace configurator

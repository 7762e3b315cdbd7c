#include "configurator/transfer/datafilecopy.h"

#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/transfer/modelnames.h"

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

void adopt(const Session& session, const DataFile& description) {
  auto file = platform::RecordFile::open(description.path(session));
  constexpr qsizetype width = 16;
  platform::Record model = file.at(0, width);
  if (takesDataOf(session.ModelloCorrente, model.text(0, width)))
    return;
  model.setText(0, width, session.ModelloCorrente);
  file.setAt(0, model);
  seal(file, description.stampPlace(session));
  file.save();
}

}  // namespace configurator

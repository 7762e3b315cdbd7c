#include "configurator/transfer/datafilecopy.h"

#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"

namespace configurator {
namespace {

// Enters the copied file's stamp in ConfInfo.DAT, which lists the stamps of the configuration's data files.
void addValidityEntry(platform::FileTransaction& transaction, const Session& session, const DataFile& file,
                      const QString& fromFolder) {
  const double stamp = stampOf(platform::RecordFile::load(file.pathIn(fromFolder)), file.stampOffset(session));
  platform::RecordFile validityFile = openValidityFile(session.configurationFolder);
  setValidityEntry(validityFile, file.validityRecord, stamp);
  transaction.addFile(validityFile);
}

}  // namespace

void copyDataFileFrom(Session& session, const DataFile& file, const QString& fromFolder) {
  platform::FileTransaction transaction(session.configurationFolder);
  addDataFileWithSideFile(transaction, file, fromFolder);
  if (file.validityRecord != 0)
    addValidityEntry(transaction, session, file, fromFolder);
  transaction.commit();
}

}  // namespace configurator

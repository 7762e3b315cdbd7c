#include "configurator/transfer/datafilecopy.h"

#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/transfer/modelnames.h"

namespace configurator {
namespace {

// Enters the copied file's stamp in ConfInfo.DAT, which lists the stamps of the configuration's data files.
void addValidityEntry(platform::FileSet& set, const Session& session, const DataFile& file, const QString& fromFolder) {
  const double stamp = stampOf(platform::RecordFile::load(file.pathIn(fromFolder)), file.stampOffset(session));
  platform::RecordFile validity = openValidityFile(session.configurationFolder);
  setValidityEntry(validity, file.validityRecord, stamp);
  set.addFile(validity);
}

}  // namespace

void copyDataFileFrom(Session& session, const DataFile& file, const QString& fromFolder) {
  platform::FileSet set(session.configurationFolder);
  addDataFileWithSideFile(set, file, fromFolder);
  if (file.validityRecord != 0)
    addValidityEntry(set, session, file, fromFolder);
  set.commit();
}

void adaptModelInFile(const Session& session, const DataFile& description) {
  auto file = platform::RecordFile::load(description.path(session));
  constexpr qsizetype width = 16;
  platform::Record model = file.at(0, width);
  if (acceptsDataOf(session.modelName, model.paddedText(0, width)))
    return;
  model.setText(0, width, session.modelName);
  file.setAt(0, model);
  updateChecksum(file, description.stampOffset(session));
  file.save();
}

}  // namespace configurator

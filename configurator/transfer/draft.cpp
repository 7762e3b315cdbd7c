#include "configurator/transfer/draft.h"

#include <QDir>

#include "configurator/configurations/archive.h"
#include "configurator/configurations/validity.h"
#include "platform/files.h"
#include "platform/fileset.h"

namespace configurator {

Draft::Draft(Session& session)
    : session_(session),
      configuration_(session.PercorsoConfigurazione),
      folder_(platform::programFolder() + "/AreaDownload") {
  platform::finishReplacing(configuration_);
  remove();  // it outlives a program that ended with a lost link
  platform::createFolder(folder_);
  CREAZIONEFILEVALIDITA(folder_);
  session_.PercorsoConfigurazione = folder_;
}

Draft::~Draft() {
  session_.PercorsoConfigurazione = configuration_;
  remove();
}

void Draft::moveIn(const std::vector<const DataFile*>& files) {
  session_.PercorsoConfigurazione = configuration_;
  platform::FileSet set(configuration_);
  platform::RecordFile validity = openValidity(configuration_);
  for (const DataFile* file : files) {
    addDataFile(set, *file, folder_);
    if (const int record = file->validityRecord; record != 0)
      setValidity(validity, record, readValidity(folder_, record).DataOraFile);
  }
  set.write(validity);
  addOwner(set, session_);
  set.replace();
  session_.createdFolder.clear();  // it has data now, which whoever breaks off later must leave there
}

void Draft::remove() {
  QDir(folder_).removeRecursively();
}

}  // namespace configurator

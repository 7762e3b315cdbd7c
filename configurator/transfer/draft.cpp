#include "configurator/transfer/draft.h"

#include <QDateTime>
#include <QDir>

#include "configurator/configurations/archive.h"
#include "configurator/configurations/validity.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/filetransaction.h"

namespace configurator {
namespace {

constexpr auto folderName = "AreaDownload";

// Removes drafts, the temporary folders of earlier transfers, if they are older than a day. A younger one may still be
// in use by another copy of the program.
void removeOldDrafts(const QString& parentFolder) {
  const QDateTime yesterday = QDateTime::currentDateTime().addDays(-1);
  for (const QFileInfo& folder :
       QDir(parentFolder).entryInfoList({QString(folderName) + "_*"}, QDir::Dirs | QDir::NoSymLinks))
    if (folder.lastModified() < yesterday)
      QDir(folder.filePath()).removeRecursively();
}

std::unique_ptr<QTemporaryDir> makeDraftFolder() {
  removeOldDrafts(platform::programFolder());
  platform::callTestHook();
  for (const QString& parentFolder : {platform::programFolder(), QDir::tempPath()})
    if (auto folder = std::make_unique<QTemporaryDir>(parentFolder + '/' + folderName + "_XXXXXX"); folder->isValid())
      return folder;
  throw platform::RunTimeError(platform::ErrorNumber::PathAccess);
}

}  // namespace

Draft::Draft(Session& session)
    : session_(session), configurationFolder_(session.configurationFolder), draftFolder_(makeDraftFolder()) {
  platform::recoverInterruptedCommit(configurationFolder_);
  createEmptyValidityFile(draftFolder_->path());
  session_.configurationFolder = draftFolder_->path();
}

Draft::~Draft() {
  session_.configurationFolder = configurationFolder_;
}

void Draft::moveIntoConfiguration(const std::vector<const DataFile*>& files,
                                  const std::vector<const DataFile*>& obsoleteFiles) {
  session_.configurationFolder = configurationFolder_;
  platform::FileTransaction transaction(configurationFolder_);
  platform::RecordFile validityFile = openValidityFile(configurationFolder_);
  for (const DataFile* file : files) {
    addDataFileWithSideFile(transaction, *file, draftFolder_->path());
    if (const int record = file->validityRecord; record != 0)
      setValidityEntry(validityFile, record, readValidityEntry(draftFolder_->path(), record).stamp);
  }
  for (const DataFile* file : obsoleteFiles) {
    transaction.addDeletion(file->fileName());
    if (file->sideFileExtension != nullptr)
      transaction.addDeletion(file->sideFileName());
    if (const int record = file->validityRecord; record != 0)
      clearValidityEntry(validityFile, record);
  }
  transaction.addFile(validityFile);
  addModelCodeFile(transaction, session_);
  transaction.commit();
  session_.createdFolder.clear();  // the new folder has data now, so an aborted transfer no longer removes it
}

}  // namespace configurator

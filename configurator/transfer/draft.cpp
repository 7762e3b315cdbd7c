#include "configurator/transfer/draft.h"

#include <QDir>

#include "platform/files.h"

namespace configurator {
namespace {

const char* const validity = "ConfInfo.DAT";

}  // namespace

// On the same volume as the archive: moving a file there costs no time.
Draft::Draft(Session& session)
    : session_(session),
      configuration_(session.PercorsoConfigurazione),
      folder_(platform::programFolder() + "/AreaDownload") {
  remove();  // it outlives a program that ended with a lost link
  platform::createFolder(folder_);
  if (platform::fileExists(configuration_ + '/' + validity))
    platform::copyFile(configuration_ + '/' + validity, folder_ + '/' + validity);
  session_.PercorsoConfigurazione = folder_;
}

Draft::~Draft() {
  session_.PercorsoConfigurazione = configuration_;
  remove();
}

void Draft::moveIn(const std::vector<const DataFile*>& files) {
  session_.PercorsoConfigurazione = configuration_;
  for (const DataFile* file : files) {
    if (file->sideFile != nullptr)
      moveOrDelete(file->sideFileName());
    move(file->fileName());
  }
  move(validity);
}

void Draft::remove() {
  QDir(folder_).removeRecursively();
}

void Draft::move(const QString& name) {
  platform::moveFile(folder_ + '/' + name, configuration_ + '/' + name);
}

void Draft::moveOrDelete(const QString& name) {
  if (platform::fileExists(folder_ + '/' + name))
    move(name);
  else if (platform::fileExists(configuration_ + '/' + name))
    platform::deleteFile(configuration_ + '/' + name);
}

}  // namespace configurator

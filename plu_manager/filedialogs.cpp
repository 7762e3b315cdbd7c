#include "plu_manager/filedialogs.h"

#include <QFileInfo>

#include "companion/askforfilepath.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

namespace boxes = platform::boxes;

namespace {

// The folder in which a file dialog usually opens. If there is no folder for PLU files, the path is empty, and the file
// dialog opens in the folder that was used last.
QString initialFolder() {
  return platform::folderExists(pluFolder()) ? pluFolder() : QString();
}

// Writes a spare copy into the program's folder, in case the user cancels the file dialog or the pen drive fails.
// Nothing depends on this copy, so errors are ignored.
void tryToWriteBackupCopy(const PluFile& file) {
  try {
    platform::writeFile(platform::programFolder() + "/DizOVE_Temp.dat", file.bytes());
  } catch (const platform::RunTimeError&) {
  }
}

bool isIntactPluFile(const QString& path) {
  try {
    const std::optional<PluFile> file = PluFile::read(path);
    return file && file->isIntact();
  } catch (const platform::RunTimeError&) {
    return false;
  }
}

}  // namespace

QString pluFolder() {
  return platform::pathOnDisk(platform::programFolder() + "/Plu");
}

void tryToMakePluFolder() {
  try {
    if (!platform::folderExists(pluFolder()))
      platform::createNewFolder(pluFolder());
  } catch (const platform::RunTimeError&) {
    // The user may lack the right to write into the program's folder. The file dialogs then open in another folder.
  }
}

QString FileDialogs::chooseFile(Proposal proposal) {
  const bool hasProposal = proposal == Proposal::LastFile && !lastPath_.isEmpty();
  const QString path =
      boxes::chooseFile({.path = hasProposal ? lastPath_ : initialFolder(), .defaultExtensions = {"Plu"}}).path;
  if (!path.isEmpty())
    lastPath_ = isIntactPluFile(path) ? path : QString();
  return path;
}

QString FileDialogs::saveAs(PluFile& file, const char* errorPrefix, const std::function<bool()>& confirmCancel) {
  file.finishHeader();
  tryToWriteBackupCopy(file);
  boxes::FileRequest request{.purpose = boxes::FileRequest::Purpose::SaveUnconfirmed,
                             .path = unsavedPath_.isEmpty() ? initialFolder() : unsavedPath_,
                             .filter = "PLU (*.Plu)"};
  const auto write = [&](const QString& path) {
    return confirmPath(path) && runReportingErrors(errorPrefix, [&] { platform::writeFile(path, file.bytes()); });
  };
  const QString path = companion::askForFilePath(request, write, confirmCancel);
  unsavedPath_ = path.isEmpty() ? request.path : QString();
  if (!path.isEmpty())
    lastPath_ = path;
  return path;
}

bool FileDialogs::confirmPath(const QString& path) const {
  const bool isFloppy = path.startsWith("A:", Qt::CaseInsensitive);
  if (isFloppy || !QFileInfo(path).fileName().contains(".Plu", Qt::CaseInsensitive)) {
    boxes::information(texts_[isFloppy ? messages::noFloppy : messages::wrongName]);
    return false;
  }
  return !platform::fileExists(path) || boxes::askToConfirm(texts_[messages::overwrite], boxes::Icon::Information);
}

std::optional<PluFile> readPluFile(const Texts& texts, const QString& path) {
  std::optional<PluFile> file;
  if (!runReportingErrors("Errore in routine CECKFILECRC : ", [&] { file = PluFile::read(path); }))
    return {};
  if (!file) {
    boxes::critical(texts[messages::wrongFormat]);
  } else if (!file->isIntact()) {
    boxes::warning(texts[messages::wrongChecksum]);
    file.reset();
  }
  return file;
}

}  // namespace plu_manager

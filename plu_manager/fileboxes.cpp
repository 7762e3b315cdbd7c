#include "plu_manager/fileboxes.h"

#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/givingup.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

namespace boxes = platform::boxes;

QString pluFolder() {
  return platform::locate(platform::programFolder() + "/Plu");
}

QString FileBoxes::chooseToOpen(Proposal proposal) {
  const bool proposes = proposal == Proposal::LastChosen && !last_.isEmpty();
  const QString path = boxes::chooseFile({.path = proposes ? last_ : pluFolder()}).path;
  if (!path.isEmpty())
    last_ = path;
  return path;
}

QString FileBoxes::save(SaveFile& file) {
  const QString PercorsoFileTemp = platform::programFolder() + "/DizOVE_Temp.dat";
  file.SALVASTRUTTURADIFORMATTAZIONE();
  platform::writeFile(PercorsoFileTemp, file.bytes());
  QString NomeFilePlu;
  do {
    NomeFilePlu = boxes::chooseFile({.purpose = boxes::FileRequest::Purpose::SaveUnasked, .path = pluFolder()}).path;
    if (NomeFilePlu.isEmpty())
      return {};
  } while (!willDo(NomeFilePlu));
  platform::writeFile(NomeFilePlu, file.bytes());
  return last_ = NomeFilePlu;
}

bool FileBoxes::willDo(const QString& name) const {
  const bool isFloppy = name.startsWith("A:", Qt::CaseInsensitive);
  if (isFloppy || !name.contains(".Plu", Qt::CaseInsensitive)) {
    boxes::information(texts_[isFloppy ? Messaggi::noFloppy : Messaggi::wrongName]);
    return false;
  }
  return !platform::fileExists(name) || boxes::givesUp(texts_[Messaggi::overwrite], boxes::Icon::Information);
}

std::optional<SaveFile> readChecked(const Texts& texts, const QString& path) {
  std::optional<SaveFile> file;
  endingOnError("Errore in routine CECKFILECRC : ", [&] { file = SaveFile::read(path); });
  if (!file) {
    boxes::critical(texts[Messaggi::wrongFormat]);
  } else if (!file->CECKFILECRC()) {
    boxes::exclamation(texts[Messaggi::wrongChecksum]);
    file.reset();
  }
  return file;
}

}  // namespace plu_manager

#include "plu_manager/texts.h"

#include "common/installation.h"
#include "platform/files.h"
#include "platform/inifile.h"

namespace plu_manager {

Texts Texts::chosen() {
  const QString choice = platform::readProfile(common::languageFile(), "CHOOSE", "EXT");
  const Texts texts{!choice.isEmpty() && !choice.contains("ITA")};
  common::speak(texts[{"ITA", "ENG"}]);
  return texts;
}

QString Texts::helpFile() const {
  return platform::programFolder() + (*this)[{"/dabrino.chm", "/dabrinoEng.chm"}];
}

}  // namespace plu_manager

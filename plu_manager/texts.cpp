#include "plu_manager/texts.h"

#include "companion/link.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/inifile.h"

namespace plu_manager {

Texts Texts::chosen() {
  const QString choice = platform::readProfile(companion::suiteFile("TolvLang.ini"), "CHOOSE", "EXT");
  const Texts texts{!choice.isEmpty() && !choice.contains("ITA")};
  const QString code = texts[{"ITA", "ENG"}];
  platform::boxes::setLanguage(code);
  platform::setErrorLanguage(code);
  return texts;
}

QString Texts::helpFile() const {
  return platform::programFolder() + (*this)[{"/dabrino.chm", "/dabrinoEng.chm"}];
}

}  // namespace plu_manager

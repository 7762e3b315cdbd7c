#include "plu_manager/texts.h"

#include "common/installation.h"
#include "platform/files.h"

namespace plu_manager {

Texts Texts::chosen() {
  const Texts texts{companion::italianOrEnglish() == common::Language::English};
  common::speak(texts[{"ITA", "ENG"}]);
  return texts;
}

QString Texts::refusal(Words words) const {
  return words.withEnglish(FlagLingua ? common::Language::English : common::Language::Italian);
}

QString Texts::helpFile() const {
  return platform::programFolder() + (*this)[{"/dabrino.chm", "/dabrinoEng.chm"}];
}

}  // namespace plu_manager

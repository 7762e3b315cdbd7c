#include "plu_manager/texts.h"

#include "common/installation.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace plu_manager {

Texts Texts::inItalianOrEnglish() {
  const Texts texts{companion::readLanguage() == common::Language::English};
  common::setMessageLanguage(texts[{"ITA", "ENG"}]);
  return texts;
}

QString Texts::withTranslation(Words words) const {
  return words.withTranslation(isEnglish ? common::Language::English : common::Language::Italian);
}

QString Texts::codeWithReason(devices::ResultCode code) const {
  using devices::Answer;
  const auto with = [&](Words reason) { return platform::withBlankOrMinus(code) + " (" + (*this)[reason] + ')'; };
  switch (code) {
    case Answer::Busy:
      return with({"l' ECR e' occupato", "the ECR is busy"});
    case Answer::TimedOut:
      return with({"l' ECR non risponde", "the ECR does not answer"});
    case Answer::LinkLost:
      return with({"collegamento interrotto", "the link is lost"});
    default:
      return platform::withBlankOrMinus(code);
  }
}

QString Texts::helpFilePath() const {
  return platform::programFolder() + (*this)[{"/dabrino.chm", "/dabrinoEng.chm"}];
}

}  // namespace plu_manager

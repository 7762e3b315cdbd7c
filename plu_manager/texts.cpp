#include "plu_manager/texts.h"

#include "common/installation.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace plu_manager {

Texts Texts::loadChosenLanguage() {
  const Texts texts{companion::readLanguage() == common::Language::English};
  common::setMessageLanguage(texts[{"ITA", "ENG"}]);
  return texts;
}

QString Texts::withTranslation(Words words) const {
  return words.withTranslation(isEnglish ? common::Language::English : common::Language::Italian);
}

QString Texts::codeWithReason(devices::ResultCode code) const {
  using devices::Answer;
  const auto withReason = [&](Words reason) { return platform::withLeadingBlank(code) + " (" + (*this)[reason] + ')'; };
  switch (code) {
    case Answer::Busy:
      return withReason({"l' ECR e' occupato", "the ECR is busy"});
    case Answer::TimedOut:
      return withReason({"l' ECR non risponde", "the ECR does not answer"});
    case Answer::LinkLost:
      return withReason({"collegamento interrotto", "the link is lost"});
    default:
      return platform::withLeadingBlank(code);
  }
}

QString Texts::helpFilePath() const {
  return platform::programFolder() + (*this)[{"/dabrino.chm", "/dabrinoEng.chm"}];
}

}  // namespace plu_manager

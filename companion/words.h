#pragma once

#include <QString>

#include "common/settings.h"

// Texts of the tools that have two languages only: Italian, and English for everybody else.
namespace companion {

struct Words {
  const char* italian;
  const char* english = italian;

  QString in(common::Language language) const { return language == common::Language::Italian ? italian : english; }
  // For messages that are always shown in Italian. If the user's language is not Italian, the English text is added
  // below.
  QString withTranslation(common::Language userLanguage) const {
    return userLanguage == common::Language::Italian ? QString(italian) : QString(italian) + "\r\n\r\n" + english;
  }
};

common::Language readLanguage();  // as chosen in the launcher; Italian if TolvLang.ini is missing

}  // namespace companion

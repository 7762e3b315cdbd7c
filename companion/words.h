#pragma once

#include <QString>

#include "common/settings.h"

// For the tools that speak Italian, and English to everybody else.
namespace companion {

struct Words {
  const char* italian;
  const char* english = italian;

  QString in(common::Language language) const { return language == common::Language::Italian ? italian : english; }
  // For the words that have always been Italian: they stay, and who speaks another language finds his own below them.
  QString withEnglish(common::Language language) const {
    return language == common::Language::Italian ? QString(italian) : QString(italian) + "\r\n\r\n" + english;
  }
};

common::Language italianOrEnglish();  // by the launcher's choice; Italian where it has made none

}  // namespace companion

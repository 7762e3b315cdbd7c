#pragma once

#include <QString>

#include "common/settings.h"

// For the tools that speak Italian, and English to everybody else.
namespace companion {

struct Words {
  const char* italian;
  const char* english = italian;

  QString in(common::Language language) const { return language == common::Language::Italian ? italian : english; }
};

common::Language italianOrEnglish();  // by the launcher's choice; Italian where it has made none

}  // namespace companion

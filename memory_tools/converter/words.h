#pragma once

#include <QString>

#include "common/settings.h"

namespace memory_tools {

// A text of the conversion program, which speaks two languages.
struct Words {
  const char* italian;
  const char* english;

  QString in(common::Language language) const { return language == common::Language::Italian ? italian : english; }
};

}  // namespace memory_tools

#pragma once

#include <QString>
#include <optional>

#include "keyboard_setup/model/chain.h"
#include "keyboard_setup/model/failure.h"

// A chain as the text of a configuration file.
namespace keyboard_setup {

// Why the reading of a text stopped, and where.
struct TextError {
  Message reason;
  QString statement = {};  // or the name of the section; may be empty
  int line = 0;            // empty lines do not count
};

QString configurationText(const Chain& chain);  // which has no words for a missing key lock

// Into an empty chain, which keeps what was read before an error. The text of a whole file ends with an empty line.
std::optional<TextError> parseConfiguration(const QString& text, Chain& chain);

}  // namespace keyboard_setup

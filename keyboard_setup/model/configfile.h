#pragma once

#include <QString>
#include <optional>

#include "keyboard_setup/model/chain.h"
#include "keyboard_setup/model/failure.h"

// Turns a keyboard's chain of devices into the text of a configuration file, and such a text into a chain.
namespace keyboard_setup {

struct TextError {
  Message reason;
  QString statement = {};  // or the name of a section; may be empty
  int lineNumber = 0;      // empty lines do not count
};

QString configurationText(const Chain& chain);  // the file cannot say that the key lock is missing

// The chain must be empty at first. After an error it has what was read until then. A complete file ends with an empty
// line.
std::optional<TextError> parseConfiguration(const QString& text, Chain& chain);

}  // namespace keyboard_setup

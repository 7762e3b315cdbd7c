#pragma once

#include <QString>
#include <optional>

#include "keyboard_setup/model/chain.h"
#include "keyboard_setup/model/failure.h"

// Turns a keyboard's chain of devices into the text of a configuration file, and such a text into a chain.
namespace keyboard_setup {

struct TextError {
  Message reason;
  QString statement = {};  // the statement or section name at which the error was found; may be empty
  int lineNumber = 0;      // empty lines do not count
};

QString configurationText(const Chain& chain);  // the text does not tell whether the chain has a key lock

// Adds the devices in the text to the chain, which must be empty. Returns nullopt on success. After an error, the chain
// has the devices that were read until then. A text that does not end with an empty line is incomplete, which is an
// error.
std::optional<TextError> parseConfiguration(const QString& text, Chain& chain);

}  // namespace keyboard_setup

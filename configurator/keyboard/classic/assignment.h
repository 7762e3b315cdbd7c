#pragma once

#include "configurator/keyboard/classic/keytables.h"
#include "platform/boxes.h"

namespace configurator::classic {

// Shows the question `prompt` until the user enters an answer in which faultOf() finds no fault. Returns this answer,
// or an empty text if the user cancels.
using AskForNumber = std::function<QString(const QString& prompt, const platform::boxes::Validator& faultOf)>;

// Assigns a function to a key. Some functions need a number, such as that of a department: askForNumber() gets it
// from the user. If askForNumber() returns an empty text, the key stays as it is.
void assign(const Session& session, KeyTable& table, Layer layer, int index, int function,
            const AskForNumber& askForNumber);

}  // namespace configurator::classic

#pragma once

#include "configurator/keyboard/classic/keytables.h"
#include "platform/boxes.h"

namespace configurator::classic {

// Asks the user until faultOf() finds no fault in the answer. An empty answer means that he gave none.
using Ask = std::function<QString(const QString& prompt, const platform::boxes::FaultOf& faultOf)>;

// Assigns a function to a key. For many functions, the user is asked for a number, such as that of a department;
// without an answer, the key stays as it is.
void assign(const Session& session, KeyTable& table, Layer layer, int index, int function, const Ask& ask);

}  // namespace configurator::classic

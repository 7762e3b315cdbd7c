#pragma once

#include "configurator/keyboard/classic/keytables.h"
#include "platform/boxes.h"

namespace configurator::classic {

// Asks until the answer has no fault. An empty one is none.
using Ask = std::function<QString(const QString& prompt, const platform::boxes::FaultOf& faultOf)>;

// Puts a function on a key, asking for its number where it needs one. Without an answer the key stays as it is.
void assign(const Session& session, KeyTable& table, Layer layer, int index, int function, const Ask& ask);

}  // namespace configurator::classic

#pragma once

#include <functional>

#include "configurator/keyboard/classic/keytables.h"

namespace configurator::classic {

using Ask = std::function<QString(const QString& prompt)>;

// Puts a function on a key, asking for its number where it needs one. After an answer that is no whole number of the
// range the key stays as it is, and the user must be told what is returned.
QString assign(const Session& session, KeyTable& table, Layer layer, int index, int function, const Ask& ask);

}  // namespace configurator::classic

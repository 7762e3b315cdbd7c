#pragma once

#include <optional>

#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/storedformat.h"

// The format of the indirect-access keys: how many keys there are, and how long their texts can be.
namespace configurator {

// nullopt: the format could not be read, and the user was told why.
std::optional<Format> readKeyFormat(Session& session);

QStringList keyFormatLines(const Session& session, const Format& format);  // for a list with a fixed-width font

}  // namespace configurator

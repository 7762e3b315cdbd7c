#pragma once

#include <QString>

namespace configurator {

// Asks for the name of a new mask for lists of articles; empty when there is none that can name a file.
QString askMaskName();

}  // namespace configurator

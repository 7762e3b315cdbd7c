#pragma once

#include <QStringList>

#include "configurator/core/texts.h"

namespace configurator {

// Thrown for a file that can be read but must not be used.
struct InvalidFile {
  Text reason;
  QStringList details{};  // for the report
};

}  // namespace configurator

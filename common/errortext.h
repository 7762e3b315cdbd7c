#pragma once

#include <QString>

#include "platform/errors.h"

namespace common {

// The text that reports an error and the routine in which it happened.
QString italianErrorText(const platform::RunTimeError& error, const char* routine);

}  // namespace common

#pragma once

#include <QString>

#include "platform/errors.h"

namespace common {

// How a program reports that one of its routines failed.
QString errorText(const platform::RunTimeError& error, const char* routine);

}  // namespace common

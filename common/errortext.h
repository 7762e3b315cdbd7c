#pragma once

#include <QString>

#include "platform/errors.h"

namespace common {

QString italianErrorText(const platform::RunTimeError& error, const char* routine);

}  // namespace common

#pragma once

#include <QString>

namespace configurator {

// Asks for the name of a new mask for customers' files; empty when there is none that can name a file.
QString askMaskName();

}  // namespace configurator

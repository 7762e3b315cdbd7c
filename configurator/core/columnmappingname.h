#pragma once

#include <QString>

namespace configurator {

// Asks for the name of a new mapping, a file that says which column of an article list holds which field. Returns an
// empty text if the user cancels or enters nothing.
QString askNewColumnMappingName();

}  // namespace configurator

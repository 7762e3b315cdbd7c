#pragma once

#include <QStringList>

#include "configurator/core/session.h"

namespace configurator::touch {

// Copies the new names of departments to their touch keys, in the open configuration or on the pen drive. `newNames`
// begins with department 1, and has an empty text for each department that has kept its name. If this fails, the user
// gets a message.
void renameDepartmentKeys(Session& session, const QStringList& newNames);

}  // namespace configurator::touch

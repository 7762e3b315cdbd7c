#pragma once

#include "configurator/core/mover.h"
#include "configurator/databases/engine/losses.h"
#include "configurator/databases/parameters/parametertable.h"

// The Movers that download and upload the parameter tables. Each table has a data file of its own.
namespace configurator {

extern const Mover levelsMover;
extern const Mover tablesMover;
extern const Mover modifiersMover;

// Looks for rows that an upload would empty on the register, because the table in the open configuration is empty.
Finding findRowsOnlyOnRegister(Session& session, const ParameterTable& table);

}  // namespace configurator

#pragma once

#include <QLabel>

#include "configurator/databases/barcodes/plulist.h"

// Loads the bar-code PLUs for the windows that list them, and tells the user if this fails.
namespace configurator {

// False: loading failed, and the list is unchanged.
bool loadPlu(Session& session, PluList& list, void (PluList::*load)(const Session&) = &PluList::load);

// True: the list had too many PLUs. It is empty now, and the user was told.
bool discardOversizedList(const Session& session, PluList& list);

QLabel* makeMissingPluFileLabel(const Texts& texts);  // shown in place of PLUs that could not be loaded

}  // namespace configurator

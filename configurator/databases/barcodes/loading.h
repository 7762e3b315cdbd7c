#pragma once

#include <QLabel>

#include "configurator/databases/barcodes/plulist.h"

// Loads the bar-code PLUs for the windows that list them, and tells the user if this fails.
namespace configurator {

// Returns false if loading failed. The list is then unchanged.
bool loadPlu(Session& session, PluList& list, void (PluList::*load)(const Session&) = &PluList::load);

// Empties the list if it has more than PluList::MaxCount PLUs. Returns true in this case, after a message to the user.
bool discardOversizedList(const Session& session, PluList& list);

QLabel* makeMissingPluFileLabel(const Texts& texts);  // shown in place of PLUs that could not be loaded

}  // namespace configurator

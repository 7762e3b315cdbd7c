#pragma once

#include <QLabel>

#include "configurator/databases/barcodes/plulist.h"

// What the windows that list bar-code PLUs tell the user when they cannot.
namespace configurator {

// False after a failure, which the user has been told of; the list is then as it was.
bool loadPlus(Session& session, PluList& list, void (PluList::*read)(const Session&) = &PluList::read);

// True when the list is too long to work on, which leaves it without its PLUs.
bool refuseTooMany(const Session& session, PluList& list);

QLabel* missingPlusNotice(const Texts& texts);  // in place of a grid

}  // namespace configurator

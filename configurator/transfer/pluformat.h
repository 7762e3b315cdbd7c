#pragma once

#include "configurator/transfer/clearing.h"
#include "configurator/transfer/progress.h"

// The format of the bar-code PLUs, that is, which fields they have and how long these are. An upload sends it before
// the PLUs.
namespace configurator {

// Checks whether the configuration's bar-code PLUs fit into the register, and tells it which fields they need. The
// register applies these fields only in clearAndFormatPlusOrShowError(). Returns the first text that does not fit, such
// as "8001234567897 Price 2: 1,50"; empty: all fit.
QString sendFormatAndFindUnstorableText(Session& session);

// Clears the register's bar-code PLUs and, if the register accepts this, gives them the same fields as in the
// configuration. Returns false if the PLUs may not have been cleared; a box has told the user.
bool clearAndFormatPlusOrShowError(Session& session, ClearingWatch& clearingWatch, Progress& progress);

}  // namespace configurator

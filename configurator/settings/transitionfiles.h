#pragma once

#include "configurator/core/session.h"
#include "configurator/settings/parameter.h"

// While a pen drive is open, its flags, numbers, texts and dates are edited in transition files, which have the records
// of a configuration's settings files. Both conversions report an error themselves and return false; the files are then
// as they were.
namespace configurator {

QString transitionFileName(ParameterKind kind);   // totalizers have none
bool hasTransitionFiles(const Session& session);  // they lie in the work folder

bool makeTransitionFiles(Session& session);  // from the preset files
bool completePresets(Session& session);      // back into them; the transition files are gone afterwards

}  // namespace configurator

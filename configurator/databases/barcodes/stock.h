#pragma once

#include "configurator/core/session.h"

namespace configurator {

class PluFiles;

// Whether a PLU has another stock on the register than in the configuration's files. Only the PLUs with the given
// numbers are compared.
bool anyStockDiffers(Session& session, const PluFiles& files, const std::vector<int>& numbers);
// Whether any PLU of the open configuration has another stock on the register. False if the register keeps no stock.
// Otherwise, at most mostAskedFor PLUs are compared: if there are more, the result is true.
bool anyStockDiffers(Session& session);

}  // namespace configurator

#pragma once

#include "configurator/core/session.h"

namespace configurator {

class PluFiles;

// Whether the stock of any of these PLUs is different on the register and in the configuration. `numbers` are the
// numbers of the PLUs in the configuration.
bool anyStockDiffers(Session& session, const PluFiles& files, const std::vector<int>& numbers);
// Whether the stock of any PLU of the open configuration is different on the register. At most mostAskedFor PLUs are
// compared: if there are more, the result is true.
bool anyStockDiffers(Session& session);

}  // namespace configurator

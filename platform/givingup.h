#pragma once

#include "platform/boxes.h"

namespace platform::boxes {

// A question about giving something up. Enter, like Escape, says no.
bool givesUp(const QString& question, Icon icon, const QString& title = {}, Buttons buttons = Buttons::YesNo);

}  // namespace platform::boxes

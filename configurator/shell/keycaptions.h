#pragma once

#include <QString>

namespace configurator {

// The caption of a push-button key with this function code. Empty if the function has no caption. Throws RunTimeError
// if the code is not from 0 to 300.
QString keyCaption(int functionCode);

}  // namespace configurator

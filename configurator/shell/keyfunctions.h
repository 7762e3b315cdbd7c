#pragma once

#include <QString>

namespace configurator {

// The caption of a push-button key with this function code, from 0 to 300. Empty if the function has no caption.
QString keyCaption(int functionCode);

}  // namespace configurator

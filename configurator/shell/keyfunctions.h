#pragma once

#include <QString>

namespace configurator {

// What stands on a key of the classic keyboards for a function, 0 to 300; empty for a function without a caption.
QString keyCaption(int code);

}  // namespace configurator

#pragma once

#include <QString>

namespace platform {

// For those who may not change a folder, and so cannot call finishReplacing(): where the file is that it would have
// under the name afterwards. Empty when it would have none.
QString settledFile(const QString& folder, const QString& name);

}  // namespace platform

#pragma once

#include <QString>

namespace companion {

// The box that names a tool ("Brevix"), its version as the tool spells it, and the company.
void showAbout(const QString& program, const QString& version);

}  // namespace companion

#pragma once

#include <QStringList>

namespace platform {

// The roots of the mounted removable volumes, the only places that count as pen drives.
QStringList removableVolumes();
// A folder that is one more pen drive, for systems that do not tell which volumes are removable; empty: none.
void setPenDriveFolder(const QString& folder);

}  // namespace platform

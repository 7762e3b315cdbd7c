#pragma once

#include <QStringList>

namespace platform {

// The root folders of everything that counts as a pen drive: the mounted removable volumes, and the folder that
// setPenDriveFolder() has named.
QStringList penDriveRoots();
// Makes a folder count as a pen drive, for systems that do not tell which volumes are removable. If `folder` is empty,
// only the removable volumes count.
void setPenDriveFolder(const QString& folder);

}  // namespace platform

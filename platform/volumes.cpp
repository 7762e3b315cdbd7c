#include "platform/volumes.h"

#include <QStorageInfo>

#include "platform/files.h"

#ifdef Q_OS_WIN
#include <qt_windows.h>
#else
#include <QFile>
#include <QFileInfo>
#endif

namespace platform {
namespace {

QString penDriveFolder;

#ifdef Q_OS_WIN
bool isRemovable(const QStorageInfo& volume) {
  return GetDriveTypeW(reinterpret_cast<const wchar_t*>(volume.rootPath().utf16())) == DRIVE_REMOVABLE;
}
#else
// Many pen drives report that they are fixed disks, so every disk on the USB bus counts as removable.
bool isRemovable(const QStorageInfo& volume) {
  const QString name = QFileInfo(QString::fromLocal8Bit(volume.device())).canonicalFilePath().section(u'/', -1);
  const QString device = QFileInfo(QStringLiteral("/sys/class/block/") + name).canonicalFilePath();
  if (name.isEmpty() || device.isEmpty())
    return false;
  const QString disk = QFileInfo::exists(device + QStringLiteral("/partition")) ? device.section(u'/', 0, -2) : device;
  QFile flag(disk + QStringLiteral("/removable"));
  return device.contains(QStringLiteral("/usb")) || (flag.open(QIODevice::ReadOnly) && flag.readAll().startsWith('1'));
}
#endif

}  // namespace

QStringList penDriveRoots() {
  QStringList roots;
  if (!penDriveFolder.isEmpty() && folderExists(penDriveFolder))
    roots.append(pathOnDisk(penDriveFolder));
  for (const QStorageInfo& volume : QStorageInfo::mountedVolumes())
    if (volume.isReady() && isRemovable(volume) && !roots.contains(volume.rootPath()))
      roots.append(volume.rootPath());
  return roots;
}

void setPenDriveFolder(const QString& folder) {
  penDriveFolder = folder;
}

}  // namespace platform

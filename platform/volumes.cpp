#include "platform/volumes.h"

#include <QStorageInfo>

#include "platform/files.h"

#ifdef Q_OS_WIN
#include <windows.h>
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
  const QString deviceName = QFileInfo(QString::fromLocal8Bit(volume.device())).canonicalFilePath().section(u'/', -1);
  const QString devicePath = QFileInfo(QStringLiteral("/sys/class/block/") + deviceName).canonicalFilePath();
  if (deviceName.isEmpty() || devicePath.isEmpty())
    return false;
  const QString diskPath =
      QFileInfo::exists(devicePath + QStringLiteral("/partition")) ? devicePath.section(u'/', 0, -2) : devicePath;
  QFile removableFile(diskPath + QStringLiteral("/removable"));
  return devicePath.contains(QStringLiteral("/usb")) ||
         (removableFile.open(QIODevice::ReadOnly) && removableFile.readAll().startsWith('1'));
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

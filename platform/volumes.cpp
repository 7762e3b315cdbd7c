#include "platform/volumes.h"

#include <QStorageInfo>

#include "platform/files.h"

#ifdef Q_OS_WIN
#include <windows.h>
#include <winioctl.h>
#else
#include <QFile>
#include <QFileInfo>
#endif

namespace platform {
namespace {

QString penDriveFolder;

// Many pen drives report that they are fixed disks, so every disk on the USB bus counts as removable.
#ifdef Q_OS_WIN
bool isRemovable(const QStorageInfo& volume) {
  const UINT type = GetDriveTypeW(reinterpret_cast<const wchar_t*>(volume.rootPath().utf16()));
  if (type != DRIVE_FIXED)
    return type == DRIVE_REMOVABLE;
  QString device = QString::fromLocal8Bit(volume.device());
  device.chop(1);  // a backslash, with which Windows would open the root folder and not the device
  const HANDLE handle = CreateFileW(reinterpret_cast<const wchar_t*>(device.utf16()), 0,
                                    FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr, OPEN_EXISTING, 0, nullptr);
  STORAGE_PROPERTY_QUERY query{StorageDeviceProperty, PropertyStandardQuery, {}};
  STORAGE_DEVICE_DESCRIPTOR description{};
  DWORD size = 0;
  DeviceIoControl(handle, IOCTL_STORAGE_QUERY_PROPERTY, &query, sizeof query, &description, sizeof description, &size,
                  nullptr);
  CloseHandle(handle);
  return description.BusType == BusTypeUsb;
}
#else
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

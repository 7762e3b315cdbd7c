#include "platform/files.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QFileInfo>
#include <QSaveFile>
#include <algorithm>
#include <filesystem>

#include "platform/disk.h"
#include "platform/errors.h"

namespace platform {
namespace {

QString chosenProgramFolder;

// Finds each part of the path in any letter case. A part that does not exist stays as it is.
QString resolveCase(const QString& path) {
  if (QFileInfo::exists(path))
    return path;
  const qsizetype slash = path.lastIndexOf(u'/');
  const QString folder = slash > 0 ? resolveCase(path.left(slash)) + u'/' : path.left(slash + 1);
  const QString name = path.mid(slash + 1);
  constexpr auto filters = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
  QStringList matches;
  for (QDirIterator entries(QDir(folder).path(), filters); entries.hasNext();)
    if (const QString entry = entries.nextFileInfo().fileName(); entry.compare(name, Qt::CaseInsensitive) == 0)
      matches += entry;
  return folder + (matches.isEmpty() ? name : std::ranges::min(matches));
}

// Returns an existing or a new file, with its path spelled as on the disk. Throws if the path is empty or invalid, if
// it names a folder, or if the folder of the file does not exist.
QFileInfo checkedFile(const QString& path) {
  const QString filePath = pathOnDisk(path);
  if (filePath.isEmpty() || filePath.contains(QChar::Null))
    throw RunTimeError(ErrorNumber::BadFileName);
  QFileInfo file(filePath);
  if (file.isDir())
    throw RunTimeError(ErrorNumber::PathAccess);
  if (!file.exists() && !file.dir().exists())
    throw RunTimeError(ErrorNumber::PathNotFound);
  return file;
}

QString checkedFilePath(const QString& path) {
  return checkedFile(path).filePath();
}

QDir checkedFolder(const QString& path) {
  const QDir folder(pathOnDisk(path));
  if (path.isEmpty() || !folder.exists())
    throw RunTimeError(ErrorNumber::PathNotFound);
  // Qt lists a folder that cannot be read as if it were empty. The standard library reports the error, but on Windows
  // it also reports an empty drive, as one that does not exist.
  std::error_code error;
  std::filesystem::directory_iterator(folder.filesystemPath(), error);
  if (error && error != std::errc::no_such_file_or_directory)
    throw RunTimeError(ErrorNumber::PathAccess);
  return folder;
}

[[noreturn]] void throwWriteError(const QFileDevice& file) {
  if (file.error() == QFileDevice::ResourceError)
    throw RunTimeError(ErrorNumber::DiskFull);
  const QFileInfo info(file.fileName());
  const bool isReadOnly = info.exists() ? !info.isWritable() : !QFileInfo(info.path()).isWritable();
  if (isReadOnly || file.error() == QFileDevice::PermissionsError)
    throw RunTimeError(ErrorNumber::PermissionDenied);
  throw RunTimeError(file.error() == QFileDevice::OpenError ? ErrorNumber::PathAccess : ErrorNumber::DeviceUnavailable);
}

// Writes until everything is written: a disk that fills up accepts a part first, and reports the error only for the
// rest.
bool writeAll(QFileDevice& file, QByteArrayView content) {
  while (!content.isEmpty()) {
    const qint64 written = file.write(content.data(), content.size());
    if (written <= 0)
      return false;
    content = content.sliced(written);
  }
  return true;
}

void writeInPlace(const QString& path, QIODevice::OpenMode mode, const QByteArray& content) {
  callTestHook();
  QFile file(path);
  if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered | mode) || !writeAll(file, content))
    throwWriteError(file);
}

}  // namespace

QString programFolder() {
  return chosenProgramFolder.isEmpty() ? QCoreApplication::applicationDirPath() : chosenProgramFolder;
}

void setProgramFolder(const QString& folder) {
  chosenProgramFolder = folder;
}

bool hasOnlyWordCharacters(const QString& name) {
  return std::all_of(name.begin(), name.end(), [](QChar character) {
    return character == u'_' || (character.unicode() < 128 && character.isLetterOrNumber());
  });
}

QString pathOnDisk(const QString& path) {
  return resolveCase(QDir::cleanPath(QString(path).replace(u'\\', u'/')));
}

bool fileExists(const QString& path) {
  return QFileInfo(pathOnDisk(path)).isFile();
}

bool folderExists(const QString& path) {
  return QFileInfo(pathOnDisk(path)).isDir();
}

QByteArray readFile(const QString& path) {
  const QFileInfo info = checkedFile(path);
  // Pipes and huge files are refused: reading a pipe may never end, and a huge file may not fit into memory.
  constexpr qint64 maxSize = 512 * 1024 * 1024;
  if (!info.isFile() || info.size() > maxSize)
    throw RunTimeError(info.exists() ? ErrorNumber::PathAccess : ErrorNumber::FileNotFound);
  QFile file(info.filePath());
  if (!openToRead(file))
    throw RunTimeError(info.isReadable() ? ErrorNumber::FileAlreadyOpen : ErrorNumber::PermissionDenied);
  QByteArray content = file.readAll();
  if (file.error() != QFileDevice::NoError)
    throw RunTimeError(ErrorNumber::DeviceUnavailable);
  return content;
}

QByteArray contentHash(const QByteArray& content) {
  return QCryptographicHash::hash(content, QCryptographicHash::Sha256).toHex();
}

void writeFile(const QString& path, const QByteArray& content) {
  const QString filePath = checkedFilePath(path);
  if (ScratchFolder::contains(filePath))
    return writeInPlace(filePath, QIODevice::Truncate, content);
  const auto replace = [&] {
    QSaveFile file(filePath);
    // The content is flushed first, because commit() does not notice if the disk has no room for what the system still
    // buffers.
    if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered) || !writeAll(file, content) || !flushToDisk(file))
      throwWriteError(file);
    return file.commit();
  };
  if (!retryWhileInUse(replace))
    throwAccessError(filePath);
  flushToDisk(QFileInfo(filePath).path());
}

void appendFile(const QString& path, const QByteArray& content) {
  writeInPlace(checkedFilePath(path), QIODevice::Append, content);
}

void copyFile(const QString& from, const QString& to) {
  writeFile(to, readFile(from));
}

void moveFile(const QString& from, const QString& to) {
  const QFileInfo source(checkedFilePath(from));
  const QFileInfo target(checkedFilePath(to));
  if (!source.exists())
    throw RunTimeError(ErrorNumber::FileNotFound);
  callTestHook();
  const auto rename = [&] {
    std::error_code error;
    std::filesystem::rename(source.filesystemFilePath(), target.filesystemFilePath(), error);
    return !error;
  };
  if (!retryWhileInUse(rename))
    throwAccessError((target.exists() ? target : source).filePath());
}

void overwriteFileInPlace(const QString& path, const QByteArray& content) {
  const QString filePath = checkedFilePath(path);
  if (QFileInfo(filePath).isSymLink())  // writing would change the file to which the link leads
    throw RunTimeError(ErrorNumber::PathAccess);
  writeInPlace(filePath, QIODevice::Truncate, content);
  flushToDisk(filePath);
}

void deleteFile(const QString& path) {
  QFile file(checkedFilePath(path));
  if (!file.exists())
    throw RunTimeError(ErrorNumber::FileNotFound);
  callTestHook();
  if (!retryWhileInUse([&file] { return file.remove(); }))
    throwAccessError(file.fileName());
}

void createNewFolder(const QString& path) {
  const QString folderPath = pathOnDisk(path);
  if (QFileInfo::exists(folderPath))
    throw RunTimeError(ErrorNumber::PathAccess);
  if (!QFileInfo(folderPath).dir().exists())
    throw RunTimeError(ErrorNumber::PathNotFound);
  callTestHook();
  if (!QDir().mkdir(folderPath))
    throw RunTimeError(ErrorNumber::PathAccess);
}

void removeEmptyFolder(const QString& path) {
  const QDir folder = checkedFolder(path);
  callTestHook();
  if (!retryWhileInUse([&folder] { return QDir().rmdir(folder.path()); }))
    throw RunTimeError(ErrorNumber::PathAccess);
}

int deleteFiles(const QString& folder, const QString& wildcard) {
  const QStringList names = fileNamesIn(folder, wildcard);
  const QDir dir = checkedFolder(folder);
  for (const QString& name : names)
    requireNotInUse(dir.filePath(name));
  for (const QString& name : names)
    deleteFile(dir.filePath(name));
  return static_cast<int>(names.size());
}

QStringList fileNamesIn(const QString& folder, const QString& wildcard) {
  // "*.*" stands for every file, but Qt would list only names that have a dot.
  const QString filter = wildcard == u"*.*" ? QStringLiteral("*") : wildcard;
  return checkedFolder(folder).entryList({filter}, QDir::Files | QDir::Hidden, QDir::Name | QDir::IgnoreCase);
}

QStringList folderNamesIn(const QString& folder) {
  return checkedFolder(folder).entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot,
                                         QDir::Name | QDir::IgnoreCase);
}

}  // namespace platform

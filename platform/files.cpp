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
QString withExistingSpelling(const QString& path) {
  if (QFileInfo::exists(path))
    return path;
  const qsizetype slash = path.lastIndexOf(u'/');
  const QString folder = slash > 0 ? withExistingSpelling(path.left(slash)) + u'/' : path.left(slash + 1);
  const QString name = path.mid(slash + 1);
  constexpr auto everything = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
  QStringList spellings;
  for (QDirIterator entries(QDir(folder).path(), everything); entries.hasNext();)
    if (const QString entry = entries.nextFileInfo().fileName(); entry.compare(name, Qt::CaseInsensitive) == 0)
      spellings += entry;
  return folder + (spellings.isEmpty() ? name : std::ranges::min(spellings));
}

// Returns the path of an existing or a new file, spelled as on the disk. Throws if the path is empty or invalid, if it
// names a folder, or if the folder of the file does not exist.
QString checkedFilePath(const QString& path) {
  const QString name = pathWithExistingSpelling(path);
  if (name.isEmpty() || name.contains(QChar::Null))
    throw RunTimeError(ErrorNumber::BadFileName);
  if (const QFileInfo file(name); !file.dir().exists())
    throw RunTimeError(ErrorNumber::PathNotFound);
  else if (file.isDir())
    throw RunTimeError(ErrorNumber::PathAccess);
  return name;
}

QDir checkedFolder(const QString& path) {
  const QDir folder(pathWithExistingSpelling(path));
  if (path.isEmpty() || !folder.exists())
    throw RunTimeError(ErrorNumber::PathNotFound);
  return folder;
}

[[noreturn]] void throwWriteError(const QFileDevice& file) {
  if (file.error() == QFileDevice::ResourceError)
    throw RunTimeError(ErrorNumber::DiskFull);
  const QFileInfo info(file.fileName());
  const bool locked = info.exists() ? !info.isWritable() : !QFileInfo(info.path()).isWritable();
  if (locked || file.error() == QFileDevice::PermissionsError)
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

void writeInPlace(const QString& name, QIODevice::OpenMode mode, const QByteArray& content) {
  callTestHook();
  QFile file(name);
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

QString pathWithExistingSpelling(const QString& path) {
  return withExistingSpelling(QDir::cleanPath(QString(path).replace(u'\\', u'/')));
}

bool fileExists(const QString& path) {
  return QFileInfo(pathWithExistingSpelling(path)).isFile();
}

bool folderExists(const QString& path) {
  return QFileInfo(pathWithExistingSpelling(path)).isDir();
}

QByteArray readFile(const QString& path) {
  QFile file(checkedFilePath(path));
  const QFileInfo info(file);
  if (!info.exists())
    throw RunTimeError(ErrorNumber::FileNotFound);
  // Pipes and huge files are refused: reading a pipe may never end, and a huge file may not fit into memory.
  constexpr qint64 largest = 512 * 1024 * 1024;
  if (!info.isFile() || info.size() > largest)
    throw RunTimeError(ErrorNumber::PathAccess);
  if (!openToRead(file))
    throw RunTimeError(info.isReadable() ? ErrorNumber::FileAlreadyOpen : ErrorNumber::PermissionDenied);
  QByteArray content = file.readAll();
  if (file.error() != QFileDevice::NoError)
    throw RunTimeError(ErrorNumber::DeviceUnavailable);
  return content;
}

QByteArray fingerprint(const QByteArray& content) {
  return QCryptographicHash::hash(content, QCryptographicHash::Sha256).toHex();
}

void writeFile(const QString& path, const QByteArray& content) {
  const QString name = checkedFilePath(path);
  if (ScratchFolder::anyHolds(name))
    return writeInPlace(name, QIODevice::Truncate, content);
  const auto replace = [&] {
    QSaveFile file(name);
    // The content is flushed first, because commit() does not notice if the disk has no room for what the system still
    // buffers.
    if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered) || !writeAll(file, content) || !flushToDisk(file))
      throwWriteError(file);
    return file.commit();
  };
  if (!retryWhileInUse(replace))
    throwInUseOrDenied(name);
  flushToDisk(QFileInfo(name).path());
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
    std::error_code failed;
    std::filesystem::rename(source.filesystemFilePath(), target.filesystemFilePath(), failed);
    return !failed;
  };
  if (!retryWhileInUse(rename))
    throwInUseOrDenied((target.exists() ? target : source).filePath());
}

void overwriteFileInPlace(const QString& path, const QByteArray& content) {
  const QString name = checkedFilePath(path);
  if (QFileInfo(name).isSymLink())  // writing would change the file to which the link leads
    throw RunTimeError(ErrorNumber::PathAccess);
  writeInPlace(name, QIODevice::Truncate, content);
  flushToDisk(name);
}

void deleteFile(const QString& path) {
  QFile file(checkedFilePath(path));
  if (!file.exists())
    throw RunTimeError(ErrorNumber::FileNotFound);
  callTestHook();
  if (!retryWhileInUse([&file] { return file.remove(); }))
    throwInUseOrDenied(file.fileName());
}

void createNewFolder(const QString& path) {
  const QString name = pathWithExistingSpelling(path);
  if (QFileInfo::exists(name))
    throw RunTimeError(ErrorNumber::PathAccess);
  if (!QFileInfo(name).dir().exists())
    throw RunTimeError(ErrorNumber::PathNotFound);
  callTestHook();
  if (!QDir().mkdir(name))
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
  const QDir place = checkedFolder(folder);
  for (const QString& name : names)
    requireNotInUse(place.filePath(name));
  for (const QString& name : names)
    deleteFile(place.filePath(name));
  return static_cast<int>(names.size());
}

QStringList fileNamesIn(const QString& existingFolder, const QString& wildcard) {
  // "*.*" stands for every file, but Qt would list only names that have a dot.
  const QString filter = wildcard == u"*.*" ? QStringLiteral("*") : wildcard;
  return checkedFolder(existingFolder).entryList({filter}, QDir::Files | QDir::Hidden, QDir::Name | QDir::IgnoreCase);
}

QStringList folderNamesIn(const QString& existingFolder) {
  return checkedFolder(existingFolder)
      .entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot, QDir::Name | QDir::IgnoreCase);
}

}  // namespace platform

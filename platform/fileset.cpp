#include "platform/fileset.h"

#include <QDir>
#include <QFileInfo>

#include "platform/disk.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/textfile.h"

// The new files are written into a folder below their own. Renaming that folder is the one step that decides: before
// it they are thrown away, after it they are moved into their places, by whoever comes next if need be.
namespace platform {
namespace {

constexpr QLatin1StringView draftName("/Replacing.new");
constexpr QLatin1StringView readyName("/Replacing.set");
constexpr QLatin1StringView goneMark(".gone");  // ends the name of an empty file that stands for one to delete

// A link in its place was not made here, and may lead anywhere.
bool isOwnFolder(const QString& path) {
  const QFileInfo folder(path);
  return folder.isDir() && !folder.isSymLink() && !folder.isJunction();
}

// What would fail once the old files are given up must fail before.
void requireReplaceable(const QString& path) {
  const QFileInfo old(locate(path));
  if (old.isDir())
    throw RunTimeError(ErrorNumber::PathAccess);
  if (!old.exists())
    return;
  if (!old.isWritable())
    throw RunTimeError(ErrorNumber::PermissionDenied);
  requireFree(old.filePath());
}

void discard(const QString& draft) {
  if (isOwnFolder(draft))
    QDir(draft).removeRecursively();
}

void moveIntoPlace(const QString& ready, const QString& folder) {
  for (const QString& name : filesIn(ready)) {
    if (!name.endsWith(goneMark)) {
      moveFile(ready + '/' + name, folder + '/' + name);
      continue;
    }
    if (const QString old = folder + '/' + name.chopped(goneMark.size()); fileExists(old))
      deleteFile(old);
  }
  flushToDisk(folder);
  deleteFiles(ready, "*");
  announceDiskChange();
  QDir().rmdir(ready);  // all is done, whether somebody looks into the empty folder or not
}

}  // namespace

void FileSet::write(const QString& name, const QByteArray& content) {
  add({name, content});
}

void FileSet::write(const RecordFile& file) {
  add({QFileInfo(file.path()).fileName(), file.content()});
}

void FileSet::writeLines(const QString& name, const QStringList& lines) {
  add({name, joinLines(lines)});
}

void FileSet::copy(const QString& name, const QString& fromFolder) {
  add({name, readFile(fromFolder + '/' + name)});
}

void FileSet::remove(const QString& name) {
  add({name, std::nullopt});
}

void FileSet::add(File file) {
  std::erase_if(files_, [&file](const File& each) { return each.name.compare(file.name, Qt::CaseInsensitive) == 0; });
  files_.push_back(std::move(file));
}

void FileSet::prepare(const QString& draft) const {
  for (const auto& [name, content] : files_)
    appendFile(draft + '/' + (content ? name : name + goneMark), content.value_or(QByteArray()));
  // Only now: the first flush takes most of the others along.
  for (const QString& name : filesIn(draft))
    flushToDisk(draft + '/' + name);
  flushToDisk(draft);
}

void FileSet::replace() const {
  if (!folderExists(folder_))
    throw RunTimeError(ErrorNumber::PathNotFound);
  const QString folder = locate(folder_);
  finishReplacing(folder);
  if (files_.size() == 1 && files_.front().content)
    return writeFile(folder + '/' + files_.front().name, *files_.front().content);

  for (const File& file : files_)
    requireReplaceable(folder + '/' + file.name);
  const QString draft = folder + draftName;
  createFolder(draft);
  try {
    prepare(draft);
    announceDiskChange();
    if (!persist([&] { return QDir().rename(draft, folder + readyName); }))
      throw RunTimeError(ErrorNumber::PathAccess);
  } catch (const RunTimeError&) {
    discard(draft);
    throw;
  }
  flushToDisk(folder);
  moveIntoPlace(folder + readyName, folder);
}

void finishReplacing(const QString& folder) {
  const QString place = locate(folder);
  discard(place + draftName);
  if (isOwnFolder(place + readyName))
    moveIntoPlace(place + readyName, place);
}

QString settledFile(const QString& folder, const QString& name) {
  if (const QString ready = locate(folder) + readyName; isOwnFolder(ready)) {
    const QString waiting = ready + '/' + name;
    if (fileExists(waiting))
      return waiting;
    if (fileExists(waiting + goneMark))
      return {};
  }
  const QString path = folder + '/' + name;
  return fileExists(path) ? path : QString();
}

}  // namespace platform

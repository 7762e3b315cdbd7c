#include "platform/fileset.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

#include "platform/disk.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/textfile.h"

// Several new files are first written into a sub-folder, which is then renamed. If the program dies before the
// sub-folder is renamed, recoverInterruptedCommit() deletes the new files. If it dies afterwards,
// recoverInterruptedCommit() moves them into their places, unless it finds that somebody else has changed the old files
// meanwhile.
namespace platform {
namespace {

constexpr QLatin1StringView draftName("/Replacing.new");
constexpr QLatin1StringView readyName("/Replacing.set");
constexpr QLatin1StringView goneMark(".gone");  // ends the name of an empty file that stands for a file to delete
constexpr QLatin1StringView listName("/Replaced.txt");  // for each file: hashes of the old and new content, name

// Whether the path is a folder and no link. Only a real folder may be renamed or deleted, because a link may lead
// anywhere.
bool isRealFolder(const QString& path) {
  const QFileInfo folder(path);
  return folder.isDir() && !folder.isSymLink() && !folder.isJunction();
}

// Throws if the file cannot be replaced or deleted. Every file is checked before the first one is replaced, so that
// such a failure leaves all of them as they were.
void requireReplaceable(const QString& path) {
  const QFileInfo old(pathWithExistingSpelling(path));
  if (old.isDir())
    throw RunTimeError(ErrorNumber::PathAccess);
  if (!old.exists())
    return;
  if (!old.isWritable())
    throw RunTimeError(ErrorNumber::PermissionDenied);
  requireNotInUse(old.filePath());
}

void renameFolder(const QString& from, const QString& to) {
  callTestHook();
  if (!retryWhileInUse([&] { return QDir().rename(from, to); }))
    throw RunTimeError(ErrorNumber::PathAccess);
}

void discard(const QString& draftFolder) {
  if (isRealFolder(draftFolder))
    QDir(draftFolder).removeRecursively();
}

QByteArray fingerprintOrEmpty(const std::optional<QByteArray>& content) {
  return content ? fingerprint(*content) : QByteArray();
}

std::optional<QByteArray> contentOf(const QString& path) {
  return fileExists(path) ? std::optional(readFile(path)) : std::nullopt;
}

// Returns false if somebody else has changed a file since commit() was interrupted. A file that is missing, old, new or
// half written counts as unchanged, because the interruption itself may have left it so. If commit() has written no
// list of hashes, changes cannot be noticed, and the result is true.
bool isUnchangedSinceInterruption(const QString& readyFolder, const QString& folder) {
  if (!fileExists(readyFolder + listName))
    return true;
  const QList<QByteArray> lines = readFile(readyFolder + listName).split('\n');
  return std::ranges::all_of(lines, [&](const QByteArray& line) {
    const QList<QByteArray> words = line.split('/');
    if (words.size() != 3)
      return line.isEmpty();
    const QString name = QString::fromUtf8(words[2]);
    const std::optional<QByteArray> found = contentOf(folder + '/' + name);
    return !found || found->isEmpty() || words.first(2).contains(fingerprint(*found)) ||
           contentOf(readyFolder + '/' + name).value_or(QByteArray()).startsWith(*found);
  });
}

// Whether any file has been replaced, created or deleted yet. Until then the whole replacement can be undone,
// afterwards it must be completed.
enum class AnyFileChanged { No, Yes };

// Moves a new file over the old one. This can fail, for example because another program has the old file open. If no
// file has been changed yet, the error is thrown, and commit() drops all new files. If files have already been changed,
// the replacement must be completed, so the new content is copied into the old file.
void moveOver(const QString& from, const QString& to, AnyFileChanged anyFileChanged) {
  try {
    moveFile(from, to);
  } catch (const RunTimeError&) {
    if (anyFileChanged == AnyFileChanged::No || !fileExists(to) || QFileInfo(from).isSymLink())
      throw;
    overwriteFileInPlace(to, readFile(from));
    deleteFile(from);
  }
}

// Replaces and deletes the old files as the ready folder says, and then removes that folder.
void moveIntoPlace(const QString& readyFolder, const QString& folder, AnyFileChanged& anyFileChanged) {
  // Deletions come first, because a deletion that fails has no fallback. If the first deletion fails, commit() can
  // still drop the new files. If a new file cannot be moved later, moveOver() can still copy its content.
  QStringList names = fileNamesIn(readyFolder);
  names.removeOne(listName.sliced(1));
  const auto isGone = [](const QString& name) { return name.endsWith(goneMark); };
  std::ranges::stable_partition(names, isGone);
  for (const QString& name : names) {
    const QString old = folder + '/' + (isGone(name) ? name.chopped(goneMark.size()) : name);
    if (!isGone(name))
      moveOver(readyFolder + '/' + name, old, anyFileChanged);
    else if (fileExists(old))
      deleteFile(old);
    else
      continue;
    anyFileChanged = AnyFileChanged::Yes;
  }
  flushToDisk(folder);
  // The ".gone" marks, which name the files to delete, are removed before the list of hashes. If a mark were left
  // without the list, recoverInterruptedCommit() could not notice that somebody has created the deleted file anew, and
  // would delete the new file.
  deleteFiles(readyFolder, '*' + goneMark);
  deleteFiles(readyFolder, "*");
  callTestHook();
  QDir().rmdir(readyFolder);  // fails if another program uses the empty folder, which does no harm
}

}  // namespace

void FileSet::addFile(const QString& name, const QByteArray& content) {
  addOrReplace({name, content});
}

void FileSet::addFile(const RecordFile& file) {
  addOrReplace({QFileInfo(file.path()).fileName(), file.content()});
}

void FileSet::addTextFile(const QString& name, const QStringList& lines) {
  addOrReplace({name, joinLines(lines)});
}

void FileSet::addCopyFrom(const QString& name, const QString& fromFolder) {
  addOrReplace({name, readFile(fromFolder + '/' + name)});
}

void FileSet::addDeletion(const QString& name) {
  addOrReplace({name, std::nullopt});
}

void FileSet::addOrReplace(File file) {
  std::erase_if(files_, [&file](const File& each) { return each.name.compare(file.name, Qt::CaseInsensitive) == 0; });
  files_.push_back(std::move(file));
}

void FileSet::writeDrafts(const QString& draftFolder) const {
  if (writers_ == Writers::OthersToo) {
    QByteArray list;
    for (const auto& [name, content] : files_)
      list += fingerprintOrEmpty(contentOf(folder_ + '/' + name)) + '/' + fingerprintOrEmpty(content) + '/' +
              name.toUtf8() + '\n';
    appendFile(draftFolder + listName, list);
  }
  for (const auto& [name, content] : files_)
    appendFile(draftFolder + '/' + (content ? name : name + goneMark), content.value_or(QByteArray()));
  // All files are written before the first one is flushed, because the first flush may take the others to the disk as
  // well.
  for (const QString& name : fileNamesIn(draftFolder))
    flushToDisk(draftFolder + '/' + name);
  flushToDisk(draftFolder);
}

void FileSet::commit() const {
  if (!folderExists(folder_))
    throw RunTimeError(ErrorNumber::PathNotFound);
  const QString folder = pathWithExistingSpelling(folder_);
  recoverInterruptedCommit(folder);
  if (files_.size() == 1 && files_.front().content)
    return writeFile(folder + '/' + files_.front().name, *files_.front().content);

  const QString draftFolder = folder + draftName;
  const QString readyFolder = folder + readyName;
  AnyFileChanged anyFileChanged = AnyFileChanged::No;
  createNewFolder(draftFolder);
  try {
    writeDrafts(draftFolder);
    for (const File& file : files_)
      requireReplaceable(folder + '/' + file.name);
    renameFolder(draftFolder, readyFolder);
    flushToDisk(folder);
    moveIntoPlace(readyFolder, folder, anyFileChanged);
  } catch (const RunTimeError&) {
    if (anyFileChanged == AnyFileChanged::No && isRealFolder(readyFolder))
      renameFolder(readyFolder, draftFolder);
    discard(draftFolder);
    throw;
  }
}

void recoverInterruptedCommit(const QString& folder) {
  const QString place = pathWithExistingSpelling(folder);
  const QString draftFolder = place + draftName;
  const QString readyFolder = place + readyName;
  discard(draftFolder);
  if (!isRealFolder(readyFolder))
    return;
  if (isUnchangedSinceInterruption(readyFolder, place)) {
    AnyFileChanged anyFileChanged = AnyFileChanged::Yes;
    moveIntoPlace(readyFolder, place, anyFileChanged);
  } else {
    renameFolder(readyFolder, draftFolder);
    discard(draftFolder);
  }
}

QString pathOfNewestContent(const QString& folder, const QString& name) {
  if (const QString readyFolder = pathWithExistingSpelling(folder) + readyName; isRealFolder(readyFolder)) {
    const QString waiting = readyFolder + '/' + name;
    if (fileExists(waiting))
      return waiting;
    if (fileExists(waiting + goneMark))
      return {};
  }
  const QString path = folder + '/' + name;
  return fileExists(path) ? path : QString();
}

}  // namespace platform

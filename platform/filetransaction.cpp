#include "platform/filetransaction.h"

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

constexpr QLatin1StringView draftFolderSuffix("/Replacing.new");
constexpr QLatin1StringView stagedFolderSuffix("/Replacing.set");
constexpr QLatin1StringView deletionSuffix(".gone");  // ends the name of an empty file that stands for a file to delete
constexpr QLatin1StringView hashListSuffix("/Replaced.txt");  // for each file: hashes of the old and new content, name

// Whether the path is a folder and no link. Only a real folder may be renamed or deleted, because a link may lead
// anywhere.
bool isRealFolder(const QString& path) {
  const QFileInfo folder(path);
  return folder.isDir() && !folder.isSymLink() && !folder.isJunction();
}

// Throws if the file cannot be replaced or deleted. Every file is checked before the first one is replaced, so that
// such a failure leaves all of them as they were.
void requireReplaceable(const QString& path) {
  const QFileInfo file(pathOnDisk(path));
  if (file.isDir())
    throw RunTimeError(ErrorNumber::PathAccess);
  if (!file.exists())
    return;
  if (!file.isWritable())
    throw RunTimeError(ErrorNumber::PermissionDenied);
  requireNotInUse(file.filePath());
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

QByteArray hashOf(const std::optional<QByteArray>& content) {
  return content ? contentHash(*content) : QByteArray();
}

std::optional<QByteArray> contentOf(const QString& path) {
  return fileExists(path) ? std::optional(readFile(path)) : std::nullopt;
}

// Returns false if somebody else has changed a file since commit() was interrupted. A file that is missing, old, new or
// half written counts as unchanged, because the interruption itself may have left it so. If commit() has written no
// list of hashes, changes cannot be noticed, and the result is true.
bool areFilesUnchanged(const QString& stagedFolder, const QString& folder) {
  if (!fileExists(stagedFolder + hashListSuffix))
    return true;
  const QList<QByteArray> lines = readFile(stagedFolder + hashListSuffix).split('\n');
  return std::ranges::all_of(lines, [&](const QByteArray& line) {
    const QList<QByteArray> fields = line.split('/');
    if (fields.size() != 3)
      return line.isEmpty();
    const QString name = QString::fromUtf8(fields[2]);
    const std::optional<QByteArray> content = contentOf(folder + '/' + name);
    return !content || content->isEmpty() || fields.first(2).contains(contentHash(*content)) ||
           contentOf(stagedFolder + '/' + name).value_or(QByteArray()).startsWith(*content);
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

// Moves the new files from stagedFolder into their places, and deletes each old file that has a ".gone" mark in
// stagedFolder. Then removes stagedFolder.
void moveIntoPlace(const QString& stagedFolder, const QString& folder, AnyFileChanged& anyFileChanged) {
  // Deletions come first, because a deletion that fails has no fallback. If the first deletion fails, commit() can
  // still drop the new files. If a new file cannot be moved later, moveOver() can still copy its content.
  QStringList names = fileNamesIn(stagedFolder);
  names.removeOne(hashListSuffix.sliced(1));
  const auto isDeletion = [](const QString& name) { return name.endsWith(deletionSuffix); };
  std::ranges::stable_partition(names, isDeletion);
  for (const QString& name : names) {
    const QString target = folder + '/' + (isDeletion(name) ? name.chopped(deletionSuffix.size()) : name);
    if (!isDeletion(name))
      moveOver(stagedFolder + '/' + name, target, anyFileChanged);
    else if (fileExists(target))
      deleteFile(target);
    else
      continue;
    anyFileChanged = AnyFileChanged::Yes;
  }
  flushToDisk(folder);
  // The ".gone" marks, which name the files to delete, are removed before the list of hashes. Otherwise the program
  // could die when the list is gone but a mark is still there. If somebody then created the deleted file anew,
  // recoverInterruptedCommit() would delete the new file, because it notices such changes only with the list.
  deleteFiles(stagedFolder, '*' + deletionSuffix);
  deleteFiles(stagedFolder, "*");
  callTestHook();
  QDir().rmdir(stagedFolder);  // fails if another program uses the empty folder, which does no harm
}

}  // namespace

void FileTransaction::addFile(const QString& name, const QByteArray& content) {
  add({name, content});
}

void FileTransaction::addFile(const RecordFile& file) {
  add({QFileInfo(file.path()).fileName(), file.content()});
}

void FileTransaction::addTextFile(const QString& name, const QStringList& lines) {
  add({name, joinLines(lines)});
}

void FileTransaction::addCopyFrom(const QString& name, const QString& fromFolder) {
  add({name, readFile(fromFolder + '/' + name)});
}

void FileTransaction::addDeletion(const QString& name) {
  add({name, std::nullopt});
}

void FileTransaction::add(File file) {
  std::erase_if(files_, [&file](const File& each) { return each.name.compare(file.name, Qt::CaseInsensitive) == 0; });
  files_.push_back(std::move(file));
}

void FileTransaction::writeDrafts(const QString& draftFolder) const {
  if (access_ == Access::Shared) {
    QByteArray hashList;
    for (const auto& [name, content] : files_)
      hashList += hashOf(contentOf(folder_ + '/' + name)) + '/' + hashOf(content) + '/' + name.toUtf8() + '\n';
    appendFile(draftFolder + hashListSuffix, hashList);
  }
  for (const auto& [name, content] : files_)
    appendFile(draftFolder + '/' + (content ? name : name + deletionSuffix), content.value_or(QByteArray()));
  // First all files are written, then all are flushed. This saves time, because the first flush may bring the other
  // files to the disk as well.
  for (const QString& name : fileNamesIn(draftFolder))
    flushToDisk(draftFolder + '/' + name);
  flushToDisk(draftFolder);
}

void FileTransaction::commit() const {
  if (!folderExists(folder_))
    throw RunTimeError(ErrorNumber::PathNotFound);
  const QString folder = pathOnDisk(folder_);
  recoverInterruptedCommit(folder);
  if (files_.size() == 1 && files_.front().content)
    return writeFile(folder + '/' + files_.front().name, *files_.front().content);

  const QString draftFolder = folder + draftFolderSuffix;
  const QString stagedFolder = folder + stagedFolderSuffix;
  AnyFileChanged anyFileChanged = AnyFileChanged::No;
  createNewFolder(draftFolder);
  try {
    writeDrafts(draftFolder);
    for (const File& file : files_)
      requireReplaceable(folder + '/' + file.name);
    renameFolder(draftFolder, stagedFolder);
    flushToDisk(folder);
    moveIntoPlace(stagedFolder, folder, anyFileChanged);
  } catch (const RunTimeError&) {
    if (anyFileChanged == AnyFileChanged::No && isRealFolder(stagedFolder))
      renameFolder(stagedFolder, draftFolder);
    discard(draftFolder);
    throw;
  }
}

void recoverInterruptedCommit(const QString& folder) {
  const QString folderPath = pathOnDisk(folder);
  const QString draftFolder = folderPath + draftFolderSuffix;
  const QString stagedFolder = folderPath + stagedFolderSuffix;
  discard(draftFolder);
  if (!isRealFolder(stagedFolder))
    return;
  if (areFilesUnchanged(stagedFolder, folderPath)) {
    AnyFileChanged anyFileChanged = AnyFileChanged::Yes;
    moveIntoPlace(stagedFolder, folderPath, anyFileChanged);
  } else {
    renameFolder(stagedFolder, draftFolder);
    discard(draftFolder);
  }
}

QString pathOfNewestContent(const QString& folder, const QString& name) {
  if (const QString stagedFolder = pathOnDisk(folder) + stagedFolderSuffix; isRealFolder(stagedFolder)) {
    const QString newPath = stagedFolder + '/' + name;
    if (fileExists(newPath))
      return newPath;
    if (fileExists(newPath + deletionSuffix))
      return {};
  }
  const QString path = folder + '/' + name;
  return fileExists(path) ? path : QString();
}

}  // namespace platform

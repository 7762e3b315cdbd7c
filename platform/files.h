#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

// Functions for files and folders. In a path, "\" and "/" both separate folders, and names match in any letter case. A
// new file or folder is spelled as in the call that creates it. Calls that fail throw RunTimeError.
namespace platform {

QString programFolder();  // without a separator at its end
void setProgramFolder(const QString& folder);

bool hasOnlyWordCharacters(const QString& name);  // every file system accepts such a name
QString pathOnDisk(const QString& path);          // the path with the letter case that its files and folders have
bool fileExists(const QString& path);
bool folderExists(const QString& path);

QByteArray readFile(const QString& path);
QByteArray contentHash(const QByteArray& content);  // a hash, equal only for equal contents
// Replaces an old file only when the new one is complete. In a ScratchFolder, the old file is overwritten directly.
void writeFile(const QString& path, const QByteArray& content);
void appendFile(const QString& path, const QByteArray& content);  // writes only what is added, however long the file is
void copyFile(const QString& from, const QString& to);
void moveFile(const QString& from, const QString& to);  // within one disk; replaces an existing file
// Writes into the existing file. If this fails, the file may be left half written, so the caller must keep the content
// elsewhere until this function has returned.
void overwriteFileInPlace(const QString& path, const QByteArray& content);
void deleteFile(const QString& path);

void createNewFolder(const QString& path);
void removeEmptyFolder(const QString& path);
int deleteFiles(const QString& folder, const QString& wildcard);  // returns how many; sub-folders stay
QStringList fileNamesIn(const QString& folder, const QString& wildcard = QStringLiteral("*"));  // names, sorted
QStringList folderNamesIn(const QString& folder);                                               // names, sorted

}  // namespace platform

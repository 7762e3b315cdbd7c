#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

// Files and folders by the names that the suite uses: "\" or "/" between folders, letter case without meaning. Every
// function takes such names and finds what is there; a new file or folder gets the spelling of the call that makes it.
// What fails throws RunTimeError.
namespace platform {

QString programFolder();  // without a separator at its end
void setProgramFolder(const QString& folder);

bool isPlainName(const QString& name);  // nothing but letters, digits and "_", which every file system takes
QString locate(const QString& path);    // the name as the file system has it
bool fileExists(const QString& path);
bool folderExists(const QString& path);

QByteArray readFile(const QString& path);
QByteArray fingerprint(const QByteArray& content);  // tells it from any other, and is short
// Written beside the old file, which it replaces only when complete.
void writeFile(const QString& path, const QByteArray& content);
void appendFile(const QString& path, const QByteArray& content);  // costs no more than what is added
void copyFile(const QString& from, const QString& to);
void moveFile(const QString& from, const QString& to);  // on the same disk, in place of what is there
// Into the file that is there, which a failure leaves half written: for who has the content elsewhere until it is done.
void overwriteFile(const QString& path, const QByteArray& content);
void deleteFile(const QString& path);

void createFolder(const QString& path);
void removeFolder(const QString& path);                           // only when empty
int deleteFiles(const QString& folder, const QString& wildcard);  // how many; sub-folders stay
QStringList filesIn(const QString& folder, const QString& wildcard = QStringLiteral("*"));  // names, in order
QStringList foldersIn(const QString& folder);                                               // names, in order

}  // namespace platform

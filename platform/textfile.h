#pragma once

#include <QString>
#include <QStringList>

// Windows-1252 text files with CR LF ends.
namespace platform {

QStringList readLines(const QString& path);
QByteArray joinLines(const QStringList& lines);  // as a file has them
void writeLines(const QString& path, const QStringList& lines);
void appendLine(const QString& path, const QString& line);

}  // namespace platform

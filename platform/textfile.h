#pragma once

#include <QString>
#include <QStringList>

// Text files in Windows-1252, whose lines end with CR LF. readLines() also accepts lines that end with LF alone.
namespace platform {

QStringList readLines(const QString& path);
QByteArray joinLines(const QStringList& lines);  // the content of a file with these lines
void writeLines(const QString& path, const QStringList& lines);
void appendLine(const QString& path, const QString& line);

}  // namespace platform

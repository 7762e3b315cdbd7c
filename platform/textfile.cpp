#include "platform/textfile.h"

#include "platform/ansi.h"
#include "platform/files.h"

namespace platform {
namespace {

const QByteArray lineEnd = QByteArrayLiteral("\r\n");

}  // namespace

QStringList readLines(const QString& path) {
  const QByteArray content = readFile(path);
  QStringList lines;
  for (QByteArrayView rest = content; !rest.isEmpty();) {
    const qsizetype newline = rest.indexOf('\n');
    QByteArrayView line = newline < 0 ? rest : rest.first(newline);
    rest = newline < 0 ? QByteArrayView() : rest.sliced(newline + 1);
    if (line.endsWith('\r'))
      line.chop(1);
    lines.append(fromAnsi(line));
  }
  return lines;
}

QByteArray joinLines(const QStringList& lines) {
  QByteArray content;
  for (const QString& line : lines)
    content += toAnsi(line) + lineEnd;
  return content;
}

void writeLines(const QString& path, const QStringList& lines) {
  writeFile(path, joinLines(lines));
}

void appendLine(const QString& path, const QString& line) {
  appendFile(path, toAnsi(line) + lineEnd);
}

}  // namespace platform

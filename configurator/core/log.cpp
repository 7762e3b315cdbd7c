#include "configurator/core/log.h"

#include <QDateTime>
#include <QFileInfo>
#include <QLocale>

#include "configurator/core/report.h"
#include "platform/files.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

constexpr ErrorContext historyContext{.routine = "STORICO", .module = "Routine_G", .box = ErrorContext::Box::None};

// Appends a line with the date. A file that has grown too long is replaced by a new one.
void appendDatedLine(const QString& file, const QString& dateFormat, const QString& replacementNotice,
                     const QString& text) {
  constexpr qint64 maxSize = 100000;
  const QString timestamp = QDateTime::currentDateTime().toString(dateFormat) + " : ";
  const QFileInfo info(platform::pathOnDisk(file));
  if (!info.isFile())
    platform::writeLines(file, {" ", timestamp + text});
  else if (info.size() > maxSize)
    platform::writeLines(file, {timestamp + replacementNotice, timestamp + text});
  else
    platform::appendLine(file, timestamp + text);
}

}  // namespace

void Log::add(bool inList, bool inTraceFile, const QString& text) {
  if (text.isEmpty())
    return;
  const QDateTime now = QDateTime::currentDateTime();
  Q_EMIT lineAdded(inList ? QLocale().toString(now.date(), QLocale::ShortFormat) + now.toString(" hh:mm:ss") + text
                          : QString());
  if (!inTraceFile)
    return;
  try {
    appendDatedLine(platform::programFolder() + "/Trace.txt", "dd-MM-yyyy hh:mm:ss", "Creazione nuovo TRACE.", text);
    traceFileFails_ = false;
  } catch (const platform::RunTimeError& error) {
    // A failure is reported only once, until a line can be written again. report() writes to Trace.txt, too, so it
    // would otherwise call this function without end.
    if (!std::exchange(traceFileFails_, true))
      report(session_, {.routine = "TRACCIA", .module = "Routine_G"}, error);
  }
}

void Log::addToHistoryFile(const QString& text, const QString& historyFile) {
  attempt(session_, historyContext,
          [&] { appendDatedLine(historyFile, "dd-MM-yyyy hh:mm", "Creazione nuovo storico.", text); });
}

void Log::removeFromHistoryFile(const QString& text, const QString& historyFile) {
  attempt(session_, historyContext, [&] {
    QStringList lines = platform::readLines(historyFile);
    const auto line = std::find_if(lines.crbegin(), lines.crend(),
                                   [&text](const QString& each) { return each.endsWith(" : " + text); });
    if (line == lines.crend())
      return;
    lines.erase(std::prev(line.base()));
    try {
      platform::writeLines(historyFile, lines);
    } catch (const platform::RunTimeError&) {  // a full disk has no room for a second file, but this one gets shorter
      platform::overwriteFileInPlace(historyFile, platform::joinLines(lines));
    }
  });
}

}  // namespace configurator

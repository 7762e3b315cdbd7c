#include "configurator/core/log.h"

#include <QDateTime>
#include <QFileInfo>
#include <QLocale>

#include "configurator/core/report.h"
#include "platform/files.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

// Appends a line with the date. A file that has grown too long is replaced by a new one.
void appendOrReplaceIfTooLong(const QString& file, const QString& dateFormat, const QString& replacementNotice,
                              const QString& text) {
  constexpr qint64 longest = 100000;
  const QString moment = QDateTime::currentDateTime().toString(dateFormat) + " : ";
  if (!platform::fileExists(file))
    platform::writeLines(file, {" ", moment + text});
  else if (QFileInfo(platform::pathWithExistingSpelling(file)).size() > longest)
    platform::writeLines(file, {moment + replacementNotice, moment + text});
  else
    platform::appendLine(file, moment + text);
}

}  // namespace

void Log::add(bool inList, bool inTraceFile, const QString& text) {
  if (text.isEmpty())
    return;
  const QDateTime now = QDateTime::currentDateTime();
  Q_EMIT addToListRequested(
      inList ? QLocale().toString(now.date(), QLocale::ShortFormat) + now.toString(" hh:mm:ss") + text : QString());
  if (!inTraceFile)
    return;
  try {
    appendOrReplaceIfTooLong(platform::programFolder() + "/Trace.txt", "dd-MM-yyyy hh:mm:ss", "Creazione nuovo TRACE.",
                             text);
    traceFileFails_ = false;
  } catch (const platform::RunTimeError& error) {
    // Trace.txt cannot be written. report() writes to Trace.txt as well, so it would fail and call itself without end.
    // Therefore no further failure is reported until a line could be written again.
    if (!std::exchange(traceFileFails_, true))
      report(session_, {.name = "TRACCIA", .module = "Routine_G"}, error);
  }
}

void Log::addToHistoryFile(const QString& text, const QString& historyFile) {
  attempt(session_, {.name = "STORICO", .module = "Routine_G", .box = ErrorContext::Box::None},
          [&] { appendOrReplaceIfTooLong(historyFile, "dd-MM-yyyy hh:mm", "Creazione nuovo storico.", text); });
}

}  // namespace configurator

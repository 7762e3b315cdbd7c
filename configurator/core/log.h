#pragma once

#include <QObject>
#include <QString>

namespace configurator {

class Session;

inline constexpr auto historyFileName = "Storico.txt";

inline QString historyPathIn(const QString& folder) {
  return folder + '/' + historyFileName;
}

// Writes to the main window's list, to the trace file and to the histories of the configurations.
class Log : public QObject {
  Q_OBJECT

 public:
  explicit Log(Session& session) : session_(session) {}

  // Adds a dated line to the main window's list, to Trace.txt, or to both. An empty text does nothing.
  void add(bool inList, bool inTraceFile, const QString& text);
  void addToMessageList(const QString& text) { add(true, false, text); }
  void trace(const QString& text) { add(false, true, text); }

  // Appends a dated line to a configuration's history. An error goes to the trace file, not to the caller.
  void addToHistoryFile(const QString& text, const QString& historyFile);
  // Removes the last line with this text from a configuration's history. Does nothing if there is none, for example
  // because the history has begun anew since.
  void removeFromHistoryFile(const QString& text, const QString& historyFile);

 Q_SIGNALS:
  // Adds `line` to the main window's list. If `line` is empty, the list only scrolls to its end.
  void lineAdded(const QString& line);
  void clearListRequested();

 private:
  Session& session_;
  bool traceFileFails_ = false;
};

}  // namespace configurator

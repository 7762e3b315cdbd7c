#pragma once

#include <QObject>
#include <QString>

namespace configurator {

class Session;

inline constexpr auto historyName = "Storico.txt";

inline QString historyIn(const QString& folder) {
  return folder + '/' + historyName;
}

// The progress lines of the main window, the trace file and the histories of the configurations.
class Log : public QObject {
  Q_OBJECT

 public:
  explicit Log(Session& session) : session_(session) {}

  // A dated line for the main window's list, for Trace.txt, or for both. An empty text does nothing.
  void add(bool inList, bool onFile, const QString& text);
  void progress(const QString& text) { add(true, false, text); }
  void trace(const QString& text) { add(false, true, text); }

  // Appends a dated line to a configuration's history; never fails its caller.
  void addHistory(const QString& text, const QString& file);

 Q_SIGNALS:
  void listed(const QString& line);  // a new line of the list; empty: only show its end
  void cleared();                    // the list begins anew

 private:
  Session& session_;
  bool traceFileFails_ = false;
};

}  // namespace configurator

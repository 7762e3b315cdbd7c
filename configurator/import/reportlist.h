#pragma once

#include "configurator/core/report.h"
#include "platform/controls.h"

// How the imports and copies tell the user what came of them.
namespace configurator {

class ReportList : public platform::LogList {
 public:
  ReportList();

  void addLines(const QStringList& lines);  // however many
  QStringList lines() const;
};

constexpr Trap traceOnly(const char* routine, const char* module, const char* where = " in ") {
  return {.name = routine, .module = module, .box = Trap::Box::None, .where = where};
}

QString errorInModule(const platform::RunTimeError& error, const QString& place);  // for a box

// Runs a step of an import of PLUs. False when it failed, which the list and a box say.
bool tryImport(Session& session, const Trap& trap, ReportList& list, const std::function<void()>& step);

void askForFile(const Texts& texts);  // an import was started without one
void tellNotWritten(const Texts& texts, const QString& path);

}  // namespace configurator

#pragma once

#include "configurator/core/report.h"
#include "platform/controls.h"

// The report of an import or a copy, and messages that several windows show.
namespace configurator {

class ReportList : public platform::LogList {
 public:
  ReportList();

  void addLines(const QStringList& lines);
  // Adds the last lines of a long step. Drops what the user typed and clicked during the step: Escape would close the
  // window before he has read the report.
  void finish(const QStringList& lines);
  QStringList lines() const;
};

constexpr ErrorContext traceOnly(const char* routine, const char* module, const char* traceSeparator = " in ") {
  return {.routine = routine, .module = module, .box = ErrorContext::Box::None, .traceSeparator = traceSeparator};
}

QString moduleErrorText(const platform::RunTimeError& error, const QString& location);  // for a message box

// Runs a step of a PLU import. If it fails, shows the reason in the list and in a message box, and returns false.
bool attemptImport(Session& session, const ErrorContext& context, ReportList& list, const std::function<void()>& body);

void showNoFileChosen(const Texts& texts);
void showFileNotWritten(const Texts& texts, const QString& path);

}  // namespace configurator

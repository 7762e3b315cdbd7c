#pragma once

#include "configurator/core/report.h"
#include "configurator/shell/donebox.h"

class QWidget;

// Error reports for the workspace and its windows, and an icon that tells the user that the data are on a pen drive.
namespace configurator {

// `routine` is the name of the failed routine in Trace.txt and in the error box. If `boxPrefix` is given, it replaces
// the name in the box.
constexpr ErrorContext workspaceErrorContext(const char* routine, const char* boxPrefix = nullptr) {
  return {.routine = routine, .module = "AllDbInGrid", .box = ErrorContext::Box::RoutineFirst, .boxPrefix = boxPrefix};
}

// Returns a label with the icon of a pen drive, or an empty label if the data are not on one.
QWidget* makePenDriveIcon(const Session& session);

}  // namespace configurator

#pragma once

#include "configurator/core/report.h"
#include "configurator/shell/donebox.h"

class QWidget;

// What the workspace's pages and its window of the restaurant tables all say.
namespace configurator {

// The box of a failure names the routine unless it has other words.
constexpr Trap onFiles(const char* routine, const char* inBox = nullptr) {
  return {.name = routine, .module = "AllDbInGrid", .box = Trap::Box::Routine, .identification = inBox};
}

QWidget* penDriveMark(const Session& session);  // shows a pen drive where the data are one's

}  // namespace configurator

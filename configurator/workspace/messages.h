#pragma once

#include <functional>

#include "configurator/core/session.h"

class QWidget;

// What the workspace's pages and its window of the restaurant tables all say.
namespace configurator {

// A failure is told, under the routine's name unless its box has other words.
bool carryOutOnFiles(Session& session, const char* routine, const std::function<void()>& step,
                     const char* inBox = nullptr);
void tellSaved(const Session& session);
void tellRestored(const Session& session);
QWidget* sourceSign(const Session& session);  // shows a pen drive where the data are one's

}  // namespace configurator

#pragma once

#include "configurator/core/session.h"

namespace configurator {

// How the user is about to discard an editor's unsaved changes. ByOverwriting: by a command that only shows other data
// in the editor, such as the saved ones. ByClearing: by a command that also clears data.
enum class Discarding { ByLeaving, ByOverwriting, ByClearing };
// Asks the user whether the changes may be discarded. reason, if there is one, stands above the question.
bool confirmDiscardingChanges(const Session& session, Discarding discarding = Discarding::ByLeaving,
                              const QString& reason = {});
bool confirmLeavingUnsaved(const Texts& texts);  // for changes that never go to a register, such as notes

}  // namespace configurator

#pragma once

#include "configurator/core/session.h"

namespace configurator {

// What ends an editor's changes that have been neither saved nor sent.
enum class Dropping { ByLeaving, ByReadingAgain };
// Asks the user, who may first be told why it comes to that.
bool mayDropChanges(const Session& session, Dropping how = Dropping::ByLeaving, const QString& reason = {});
bool mayLeaveUnsaved(const Texts& texts);  // the same for what is no register's, whatever the session works on

}  // namespace configurator

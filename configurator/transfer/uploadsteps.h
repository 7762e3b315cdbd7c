#pragma once

#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// These functions find and check the files of an upload before anything on the register is changed.
namespace configurator {

struct UploadSteps {
  Steps steps;             // those whose files can be sent
  bool isComplete = true;  // no file is missing that should be there
};

// Returns the steps whose files can be sent. The log names missing files, group by group. acceptsFormats: whether the
// register accepts new sizes for its databases.
UploadSteps findSendableSteps(Session& session, const Steps& steps, bool acceptsFormats, TransferProgress& progress);

// Returns 0 if all files pass the check. Otherwise names the first damaged or unreadable file in a message, and returns
// an error code. withFormats: whether to check Descr.QZV, too.
ResultCode checkForDamage(Session& session, const Steps& steps, bool withFormats, TransferProgress& progress);

}  // namespace configurator

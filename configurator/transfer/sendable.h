#pragma once

#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// What an upload finds in the configuration, before it touches the register.
namespace configurator {

struct Sendable {
  Steps steps;           // that can be sent; the register keeps what it has in place of the others
  bool complete = true;  // nothing is missing that the register would take
};

// Tells group by group which files are missing. formats: the register takes its databases' sizes from the
// configuration.
Sendable findFiles(Session& session, const Steps& steps, bool formats, TransferProgress& progress);

// 0 when the files are as long as their headers say and have their checksums; otherwise the user knows which is not.
int checkFiles(Session& session, const Steps& steps, bool withFormats, TransferProgress& progress);

}  // namespace configurator

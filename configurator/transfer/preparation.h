#pragma once

#include <vector>

#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// What comes before an upload: nothing on the register is cleared unless all that will be sent fits there.
namespace configurator {

enum class Clearing {
  Parts,    // the databases that will be sent, one by one
  Formats,  // all databases at once, which get the sizes that the configuration has
};

// Whether an upload clears the database on the register; others are only written over.
bool isCleared(const Session& session, const Step& step);

// 0 when the register has room for the files; otherwise the user and the log know why not. Drops the bar-code PLUs from
// the steps when the user wants the register to keep its own.
int VERIFICACONGRUENZADBFILE_ECR(Session& session, Clearing clearing, std::vector<const Step*>& steps,
                                 TransferProgress& progress);

// 0 when the files can be sent. A part that the register does not clear is named in the log and replaced all the same.
int AZZERACAMPISUECR(Session& session, Clearing clearing, const std::vector<const Step*>& steps,
                     TransferProgress& progress);

}  // namespace configurator

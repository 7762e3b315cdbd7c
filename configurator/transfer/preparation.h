#pragma once

#include "configurator/transfer/clearance.h"
#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// What comes before an upload: nothing on the register is cleared unless all that will be sent fits there.
namespace configurator {

enum class Clearing {
  Parts,             // the databases that will be sent, one by one
  InPlaceOfFormats,  // the same, with those that a register with formats otherwise loses by its formats alone
  Formats,           // all databases at once, which get the sizes that the configuration has
};

// For a register that takes formats. They empty all its databases, so each of them must be among those that are sent.
Clearing clearingFor(Session& session, const Steps& sent, std::span<const Step> table);

// Whether clearing by parts empties the step's database; others are only written over.
bool isCleared(const Session& session, const Step& step);

// 0 when the register has room for the files; otherwise the user and the log know why not. Drops the bar-code PLUs from
// the steps when the user wants the register to keep its own.
int VERIFICACONGRUENZADBFILE_ECR(Session& session, Clearing clearing, Steps& steps, TransferProgress& progress);

struct Cleared {
  int result = 0;        // 0: the files can be sent
  bool complete = true;  // a part that the register did not clear is named in the log, and may keep some old data
};
Cleared AZZERACAMPISUECR(Session& session, Clearing clearing, const Steps& steps, Clearance& clearance,
                         TransferProgress& progress);

}  // namespace configurator

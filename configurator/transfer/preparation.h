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

struct Plan {
  Clearing clearing = Clearing::Parts;
  const Step* leftOut = nullptr;  // a database that the formats would clear for good, and for whose sake none are sent
};

// For a register that takes formats. They empty all its databases, so each of them must be among those that are sent.
Plan planFor(Session& session, const Steps& sent, std::span<const Step> table);

// Whether the step's database is empty once the register has been cleared so; others are only written over.
bool isCleared(const Session& session, const Step& step, Clearing clearing = Clearing::Parts);

// 0 when the register has room for the files, or will have it with the configuration's formats; otherwise the user and
// the log know why not. Drops the bar-code PLUs from the steps when the user wants the register to keep its own.
int VERIFICACONGRUENZADBFILE_ECR(Session& session, const Plan& plan, Steps& steps, TransferProgress& progress);

struct Cleared {
  int result = 0;        // 0: the files can be sent
  bool complete = true;  // a part that the register did not clear is named in the log, and may keep some old data
};
Cleared AZZERACAMPISUECR(Session& session, Clearing clearing, const Steps& steps, Clearance& clearance,
                         TransferProgress& progress);

}  // namespace configurator

#pragma once

#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// The transfers of a whole configuration. They work on the session's configuration and return 0 when all that was
// chosen has been done; otherwise the log says what has not.
namespace configurator {

constexpr int NotComplete = -2;

// Register to files. The files that were read come in together, and none of them when the download breaks off.
int TRANSFERECRFILE(Session& session, const Groups& groups, TransferProgress& progress,
                    std::span<const Step> steps = transferSteps());

// Files to register. A result above 0 ended the load before anything was sent.
int TRANSFERFILEECR(Session& session, const Groups& groups, TransferProgress& progress,
                    std::span<const Step> steps = transferSteps());

// What such a load would empty on the register and not fill again. Throws Silence.
Steps clearedForGood(Session& session, const Groups& groups, std::span<const Step> steps = transferSteps());

// The model's default configuration to files.
int CREANUOVACONFIGURAZIONE(Session& session, const Groups& groups, TransferProgress& progress,
                            std::span<const Step> steps = transferSteps());

}  // namespace configurator

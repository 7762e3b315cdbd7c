#pragma once

#include <optional>

#include "configurator/transfer/cost.h"
#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// The transfers of a whole configuration. They work on the session's configuration and return 0 when all that was
// chosen has been done; otherwise the log says what has not.
namespace configurator {

constexpr int NotComplete = -2;
constexpr int DoneButForRecords = -3;  // the register has refused them

// Register to files. The files that were read come in together, and none of them when the download breaks off.
int downloadConfiguration(Session& session, const Groups& groups, TransferProgress& progress,
                          std::span<const Step> steps = transferSteps());

// Files to register. A result above 0 ended the load before anything was sent. The costs are those of which the user
// has been told; without them, the load finds them out itself.
int uploadConfiguration(Session& session, const Groups& groups, TransferProgress& progress,
                        std::span<const Step> steps = transferSteps(), std::optional<Costs> costs = {});

// What such a load would empty on the register and not fill again, and what else it would take. Both throw Silence.
Steps clearedForGood(Session& session, const Groups& groups, std::span<const Step> steps = transferSteps());
Costs costsOf(Session& session, const Groups& groups, std::span<const Step> steps = transferSteps());

// The model's default configuration to files.
int createConfigurationFiles(Session& session, const Groups& groups, TransferProgress& progress,
                             std::span<const Step> steps = transferSteps());

}  // namespace configurator

#pragma once

#include <functional>
#include <map>

#include "configurator/core/mover.h"

// Each upload function sends one settings file of the session's configuration to the register. As a rule, a parameter
// that could not be read when the file was downloaded is not sent.
namespace configurator {

// Lists the parameters that have another identifier on the register than in the configuration. {96, 88}: the register
// gets parameter 88 of the configuration as its parameter 96. The second number can also be a constant below.
using SourceIds = std::map<int, int>;
inline constexpr int withoutSource = 0;  // the configuration has no such parameter: the register's is cleared
inline constexpr int leftAlone = -1;     // the register's parameter stays as it is

// Finds the sources for an upload function, which calls it within its step. So an error only makes this step fail.
using FindSources = std::function<SourceIds()>;

Outcome uploadFlags(Session& session, Progress& progress);
Outcome uploadNumbers(Session& session, Progress& progress, const FindSources& findSources);
Outcome uploadDescriptors(Session& session, Progress& progress, const FindSources& findSources);
Outcome uploadDates(Session& session, Progress& progress);
Outcome uploadTotalizers(Session& session, Progress& progress);
Outcome uploadLateDescriptors(Session& session, Progress& progress);  // sends some texts again

// Makes the register apply the receipt header that was just sent. Only one variant of one model needs this command
// (RegisterFacts::isSecondVariant). The register may leave it unanswered, so the result is 0 unless the link is lost.
int activateNewHeader(Session& session);

}  // namespace configurator

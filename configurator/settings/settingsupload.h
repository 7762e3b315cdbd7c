#pragma once

#include <functional>
#include <map>

#include "configurator/core/mover.h"

// Each upload function sends one settings file of the session's configuration to the register. As a rule, it leaves out
// a parameter that the register refused to report, or reported as read-only, when the file was downloaded.
namespace configurator {

// Lists parameters that may have another identifier on the register than in the configuration. {96, 88}: the register
// gets parameter 88 of the configuration as its parameter 96. The second number can also be a constant below.
using SourceIds = std::map<int, int>;
inline constexpr int clearedValue = 0;  // the configuration lacks the parameter, so the register's value is cleared
inline constexpr int notSent = -1;      // the register's parameter stays as it is

// Finds out which parameters have another identifier on the register than in the configuration. This needs files of
// the configuration. The upload function makes the call itself, so if a file cannot be read, only this step of the
// transfer fails.
using FindSourceIds = std::function<SourceIds()>;

Outcome uploadFlags(Session& session, Progress& progress);
Outcome uploadNumericParameters(Session& session, Progress& progress, const FindSourceIds& findSourceIds);
Outcome uploadTextParameters(Session& session, Progress& progress, const FindSourceIds& findSourceIds);
Outcome uploadDates(Session& session, Progress& progress);
Outcome uploadTotalizers(Session& session, Progress& progress);
// Sends the recycling and pre-bill lines again, after the register has received all other settings.
Outcome reuploadTextParameters(Session& session, Progress& progress);

// Makes the register apply the receipt header that was just sent. Only one variant of one model needs a command for
// this (RegisterFacts::isSecondVariant). The register may leave the command unanswered, which is no error: the result
// is 0 unless the link is lost.
ResultCode activateNewReceiptHeader(Session& session);

}  // namespace configurator

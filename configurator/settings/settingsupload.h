#pragma once

#include <functional>
#include <map>

#include "configurator/core/mover.h"

// Each upload function sends one settings file of the session's configuration to the register. As a rule, it leaves out
// a parameter that the register refused to report, or reported as read-only, when the file was downloaded.
namespace configurator {

// Tells an upload where to find the values of parameters that have another identifier in the configuration than on the
// register. {96, 88}: the register's parameter 96 gets the value of the configuration's parameter 88. The second number
// can also be clearedValue or notSent.
using SourceParameterIds = std::map<int, int>;
inline constexpr int clearedValue = 0;  // the configuration lacks the parameter, so the register's value is cleared
inline constexpr int notSent = -1;      // the register's parameter stays as it is

// Returns the SourceParameterIds for an upload, for which it reads files of the configuration. The upload functions
// call it within their step of the transfer, so that an unreadable file makes only this step fail.
using FindSourceParameterIds = std::function<SourceParameterIds()>;

Outcome uploadFlags(Session& session, Progress& progress);
Outcome uploadNumericParameters(Session& session, Progress& progress,
                                const FindSourceParameterIds& findSourceParameterIds);
Outcome uploadTextParameters(Session& session, Progress& progress,
                             const FindSourceParameterIds& findSourceParameterIds);
Outcome uploadDates(Session& session, Progress& progress);
Outcome uploadTotalizers(Session& session, Progress& progress);
// Returns a line for each document number that uploadTotalizers() would raise on the register. The user must know this
// before an upload, because the number may be last year's, or another shop's.
QStringList describeRaisedDocumentNumbers(Session& session);
// Sends the recycling and pre-bill lines again, after the register has received all other settings.
Outcome reuploadTextParameters(Session& session, Progress& progress);

// Makes the register apply the receipt header that was just sent. Only one variant of one model needs a command for
// this (RegisterFacts::isSecondVariant). The register may leave the command unanswered, which is no error: the result
// is 0 unless the link is lost.
ResultCode activateNewReceiptHeader(Session& session);

}  // namespace configurator

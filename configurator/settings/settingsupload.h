#pragma once

#include <functional>
#include <map>

#include "configurator/core/mover.h"

// Each upload function sends one settings file of the session's configuration to the register. As a rule, it leaves out
// a parameter that the register refused to report, or reported as read-only, when the file was downloaded.
namespace configurator {

// Tells an upload which parameter of the configuration to send as which parameter of the register, where their
// identifiers may differ. {96, 88}: parameter 88 of the configuration is sent as parameter 96 of the register. The
// second number can also be clearedValue or notSent.
using SourceIds = std::map<int, int>;
inline constexpr int clearedValue = 0;  // the configuration lacks the parameter, so the register's value is cleared
inline constexpr int notSent = -1;      // the register's parameter stays as it is

// A function that returns the SourceIds for an upload. For this, it reads files of the configuration. The upload
// functions call it themselves, so that an unreadable file makes only their own step of the transfer fail.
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

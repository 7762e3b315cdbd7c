#pragma once

#include "configurator/databases/engine/losses.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/dataloss.h"

// Finds what the register would lose by an upload, such as the balances of customer accounts.
namespace configurator {

using UnstoredTextsByStep = std::map<const Step*, UnstoredTexts>;
UnstoredTextsByStep readTextsMissingInFiles(Session& session, const Steps& sent, bool withShortened);

DataLoss lossOfUnreadEmptiedRecords(const Session& session, const Step& step, const QStringList& records);
DataLosses findDataLosses(Session& session, const ClearingPlan& plan, const Steps& sent,
                          const UnstoredTextsByStep& unstored);

}  // namespace configurator

#include "configurator/databases/barcodes/stock.h"

#include <algorithm>
#include <ranges>

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/databases/barcodes/commands.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/losses.h"
#include "configurator/databases/engine/probe.h"

namespace configurator {
namespace {

// Whether the register keeps a stock for each PLU. If it refuses to tell, the answer is that of the download. Throws
// NoAnswerError if the register does not answer.
bool registerCountsStock(Session& session, const PluFiles& files) {
  const std::optional<Format> format = formatFromRegister(session, barCodePlu);
  return hasField(format ? *format : files.format(), barCodePlu.fields[pluField::stock]);
}

// True also if the register refuses to report the PLU, unless it lacks the PLU.
bool stockMayDiffer(Session& session, const Plu& plu) {
  if (plu.deleted || !plu.key.hasCode())
    return false;
  const devices::Answer answer = askRegister(session, makeReadCommand(plu.key));
  return answer.isSuccess() ? stocksDiffer(pluFromAnswer(answer).texts[pluField::stock], plu.texts[pluField::stock])
                            : answer.code() != pluMissing;
}

}  // namespace

bool anyStockMayDiffer(Session& session) {
  const PluFiles files(session.configurationFolder);
  return registerCountsStock(session, files) &&
         anyMayMatch(std::views::iota(1, files.recordCount() + 1),
                     [&](int number) { return stockMayDiffer(session, files.plu(number)); });
}

}  // namespace configurator

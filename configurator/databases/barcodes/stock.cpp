#include "configurator/databases/barcodes/stock.h"

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/databases/barcodes/commands.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/probe.h"

namespace configurator {
namespace {

// Whether the register keeps a stock for each PLU. If it refuses to tell, the answer is that of the download. Throws
// NoAnswerError if the register does not answer.
bool registerCountsStock(Session& session, const PluFiles& files) {
  const std::optional<Format> format = formatFromRegister(session, barCodePlu);
  return hasField(format ? *format : files.format(), barCodePlu.fields[pluField::stock]);
}

// Whether the register has another stock for the PLU. Perhaps: it refuses to report the PLU.
Finding compareStock(Session& session, const Plu& plu) {
  if (plu.deleted || !plu.key.hasCode())
    return Finding::Nothing;
  const devices::Answer answer = askRegister(session, makeReadCommand(plu.key));
  if (!answer.isSuccess())
    return answer.code() == pluMissing ? Finding::Nothing : findingOfRefusal(answer.code());
  return stocksDiffer(pluFromAnswer(answer).texts[pluField::stock], plu.texts[pluField::stock]) ? Finding::Content
                                                                                                : Finding::Nothing;
}

}  // namespace

Finding findStockChange(Session& session) {
  const PluFiles files(session.configurationFolder);
  if (!registerCountsStock(session, files))
    return Finding::Nothing;
  return searchRecords(
      std::size_t(files.recordCount()),
      [&](std::size_t index) { return compareStock(session, files.plu(static_cast<int>(index) + 1)); },
      [&](std::size_t index) { return !isBlankOrZero(files.stock(static_cast<int>(index) + 1)); });
}

}  // namespace configurator

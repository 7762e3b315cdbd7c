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

// Whether the register keeps a stock for each PLU. Throws NoAnswerError if it does not answer.
bool registerCountsStock(Session& session) {
  const std::optional<Format> format = formatFromRegister(session, barCodePlu);
  return format && hasField(*format, barCodePlu.fields[pluField::stock]);
}

bool stockDiffersFromRegister(Session& session, const Plu& plu) {
  if (plu.deleted || !plu.key.hasCode())
    return false;
  const devices::Answer answer = askRegister(session, makeReadCommand(plu.key));
  return answer.isSuccess() && stocksDiffer(pluFromAnswer(answer).texts[pluField::stock], plu.texts[pluField::stock]);
}

}  // namespace

bool anyStockDiffersFromRegister(Session& session, const PluFiles& files, const std::vector<int>& recordNumbers) {
  return !recordNumbers.empty() && registerCountsStock(session) && std::ranges::any_of(recordNumbers, [&](int number) {
    return stockDiffersFromRegister(session, files.plu(number));
  });
}

bool anyStockDiffersFromRegister(Session& session) {
  if (!registerCountsStock(session))
    return false;
  const PluFiles files(session.configurationFolder);
  return anyMayMatch(std::views::iota(1, files.recordCount() + 1),
                     [&](int number) { return stockDiffersFromRegister(session, files.plu(number)); });
}

}  // namespace configurator

#include "configurator/databases/barcodes/selection.h"

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/barcodes/stock.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/checks.h"
#include "platform/boxes.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto heading = Text{777};
constexpr auto refused = Text{778};
constexpr auto wasNotSent = Text{1274};
constexpr auto insertedCount = Text{779};
constexpr auto modifiedCount = Text{780};
constexpr auto completed = Text{781};
constexpr auto completedWithErrors = Text{782};
constexpr auto brokenOff = Text{783};
constexpr std::initializer_list<Text> otherFormat = {Text{638}, Text{639}, Text{1423}};
constexpr std::initializer_list<Text> stockDiffers = {Text{1424}, Text{1425}};
constexpr auto registerKeepsStock = Text{1426};

using AddLine = std::function<void(const QString&)>;

// Returns whether to send the stocks of those PLUs that the register already has. If none of these stocks differs from
// the register's, they need not be sent. If one differs, the user decides.
bool askToReplaceStock(Session& session, const PluFiles& files, const Format& ecr, const PluSelection& chosen,
                       const AddLine& addLine) {
  std::vector<int> changed;
  for (const auto& [number, mode] : chosen) {
    Plu plu = files.plu(number);
    removeUnsupportedValues(session.texts, plu, files.format(), ecr);
    if (mode == PluSendMode::Modify && !plu.texts[pluField::stock].isEmpty())
      changed.push_back(number);
  }
  if (!anyStockDiffersFromRegister(session, files, changed))
    return false;
  if (platform::boxes::askToConfirm(session.texts.lines(stockDiffers), platform::boxes::Icon::Question))
    return true;
  addLine("  " + session.texts[registerKeepsStock]);
  return false;
}

QString refusalText(Session& session, ResultCode code, const Plu& plu, const Format& file, const Format& ecr) {
  const QString refusalOnly = session.texts[refused] + " =" + codeText(session, code);
  const QString excess = firstUnstorableText(session, plu, file, ecr);
  return excess.isEmpty() ? refusalOnly : refusalOnly + " (" + excess + ')';
}

QString successText(const Texts& texts, const QString& lostValues) {
  return texts[words::ok] +
         (lostValues.isEmpty() ? QString() : " (" + texts[words::doesNotFitRegister] + ' ' + lostValues + ')');
}

// Sends the chosen PLUs and adds a line with the result of each. PLUs that cannot be sent usually get a line, too.
// Removes from `remaining` the PLUs that the register accepted or refused.
void send(Session& session, const PluSelection& chosen, PluSelection& remaining, const AddLine& addLine) {
  constexpr int codeWidth = 40;
  const Texts& texts = session.texts;
  const PluFiles files(session.configurationFolder);
  const Format format = files.format();
  std::map<PluSendMode, int> done;
  bool failed = false;
  const int obstacle = session.link().checkBeforeSending();
  if (obstacle != 0)
    addLine("  " + texts[refused] + " =" + codeText(session, obstacle));
  // The register may have been formatted since the user opened the window, so the sizes of its PLU database are read
  // again.
  const Probe ecr = obstacle == 0 ? throwIfSilent(queryPluFormat(session)) : Probe{Found::Unreadable};
  bool canSend = ecr.found == Found::Present &&
                 findMismatch(session, barCodePlus, readHeader(session, barCodePlus), ecr.format) == 0;
  if (obstacle == 0 && !canSend)
    for (const Text line : otherFormat)
      addLine("  " + texts[line]);
  const bool withStock = canSend && askToReplaceStock(session, files, ecr.format, chosen, addLine);
  for (const auto& [number, mode] : chosen) {
    Plu plu = files.plu(number);
    const auto addResult = [&](const QString& outcome) {
      addLine("  PLU : " + plu.key.code.leftJustified(codeWidth, u' ', true) + ' ' + outcome);
    };
    if (!canSend) {
      addResult(texts[wasNotSent]);
      failed = true;
      continue;
    }
    const QString lostValues = removeUnsupportedValues(texts, plu, format, ecr.format);
    if (mode == PluSendMode::Modify && !withStock)
      plu.texts[pluField::stock].clear();
    const bool hasStock = hasField(ecr.format, barCodePlus.fields[pluField::stock]);
    const int code = sendStoredPlu(session, mode, files, format, plu, hasStock);
    addResult(code == 0             ? successText(texts, lostValues)
              : isUnconfirmed(code) ? codeText(session, notConfirmed, code)
                                    : refusalText(session, code, plu, format, ecr.format));
    done[mode] += code == 0;
    failed |= code != 0;
    canSend = answerKind(code) != AnswerKind::Nothing;
    if (canSend)
      remaining.erase(number);
  }
  addLine("  ");
  addLine(texts[insertedCount] + platform::withBlankOrMinus(done[PluSendMode::Insert]));
  addLine(texts[modifiedCount] + platform::withBlankOrMinus(done[PluSendMode::Modify]));
  addLine("  ");
  addLine(texts[failed ? completedWithErrors : completed]);
}

}  // namespace

PluSelection sendPlusAndReturnRemaining(Session& session, const PluSelection& chosen, const AddLine& addLine) {
  addLine(" ");
  addLine(session.texts[heading]);
  addLine(" ");
  PluSelection remaining = chosen;
  const auto breakOff = [&](const platform::RunTimeError& error, const QString& reason) {
    report(session, {.name = "TRASFERIMENTOSELETTIVO", .module = "FindPluSuFile", .box = ErrorContext::Box::None},
           error);
    addLine("  ");
    addLine(session.texts[brokenOff] + platform::withBlankOrMinus(error.number()) + " (" + reason + ')');
  };
  try {
    send(session, chosen, remaining, addLine);
  } catch (const Silence& silence) {
    breakOff(silence, silenceText(session));
  } catch (const platform::RunTimeError& error) {
    breakOff(error, error.description());
  }
  addLine("  ");
  return remaining;
}

}  // namespace configurator

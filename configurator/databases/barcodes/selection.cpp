#include "configurator/databases/barcodes/selection.h"

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/barcodes/stock.h"
#include "configurator/databases/descriptions/barcodeplu.h"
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
constexpr auto aborted = Text{783};
constexpr std::initializer_list<Text> formatDiffers = {Text{638}, Text{639}, Text{1423}};
constexpr std::initializer_list<Text> formatNotReported = {Text{808}, Text{809}};
constexpr std::initializer_list<Text> stockDiffers = {Text{1424}, Text{1425}};
constexpr auto registerKeepsStock = Text{1426};

using AddLine = std::function<void(const QString&)>;

// Returns whether to send the stocks of those PLUs that the register already has. If none of these stocks differs from
// the register's, they need not be sent. If one differs, the user decides.
bool askToReplaceStock(Session& session, const PluFiles& files, const Format& registerFormat,
                       const PluSelection& selection, const AddLine& addLine) {
  std::vector<int> candidates;
  for (const auto& [number, mode] : selection) {
    Plu plu = files.plu(number);
    removeUnsupportedValues(session.texts, plu, files.format(), registerFormat);
    if (mode != PluSendMode::Insert && !plu.texts[pluField::stock].isEmpty())
      candidates.push_back(number);
  }
  if (!anyStockMayDiffer(session, files, candidates))
    return false;
  if (platform::boxes::askToConfirm(session.texts.lines(stockDiffers), platform::boxes::Icon::Question))
    return true;
  addLine("  " + session.texts[registerKeepsStock]);
  return false;
}

QString refusalText(Session& session, ResultCode code, const Plu& plu, const Format& configurationFormat,
                    const Format& registerFormat) {
  const QString refusal = session.texts[refused] + " =" + resultText(session, code);
  const QString unstorableText = firstUnstorableText(session, plu, configurationFormat, registerFormat);
  return unstorableText.isEmpty() ? refusal : refusal + " (" + unstorableText + ')';
}

QString successText(const Texts& texts, const QString& lostValues, const std::optional<QString>& departmentFault) {
  return texts[words::ok] +
         (lostValues.isEmpty() ? QString() : " (" + texts[words::doesNotFitRegister] + ' ' + lostValues + ')') +
         (departmentFault ? " (" + *departmentFault + ')' : QString());
}

// Sends the chosen PLUs and adds a line with the result of each. Removes from `remaining` the PLUs that the register
// accepted or refused.
void send(Session& session, const PluSelection& selection, PluSelection& remaining, const AddLine& addLine) {
  constexpr int codeWidth = 40;
  const Texts& texts = session.texts;
  const PluFiles files(session.configurationFolder);
  const Format configurationFormat = files.format();
  std::map<PluSendMode, int> successCounts;
  bool hasFailures = false;
  const int checkResult = session.link().checkBeforeSending();
  if (checkResult != 0)
    addLine("  " + texts[refused] + " =" + resultText(session, checkResult));
  // The register may have been formatted since the user opened the window, so the sizes of its PLU database are read
  // again.
  const Probe probe = checkResult == 0 ? throwIfSilent(queryPluFormat(session)) : Probe{ProbeStatus::Unreadable};
  bool canSend = probe.status == ProbeStatus::Present && checkPluFit(session, files, probe.format) == 0;
  if (checkResult == 0 && !canSend)
    for (const Text line : canReadPlu(probe) ? formatDiffers : formatNotReported)
      addLine("  " + texts.trimmed(line));
  const bool sendsStock = canSend && askToReplaceStock(session, files, probe.format, selection, addLine);
  for (auto [number, mode] : selection) {
    Plu plu = files.plu(number);
    const auto addResult = [&](const QString& outcome) {
      addLine("  PLU : " + plu.key.code.leftJustified(codeWidth, u' ', true) + ' ' + outcome);
    };
    if (!canSend) {
      addResult(texts[wasNotSent]);
      hasFailures = true;
      continue;
    }
    const QString lostValues = removeUnsupportedValues(texts, plu, configurationFormat, probe.format);
    const bool hasStock = hasField(probe.format, barCodePlu.fields[pluField::stock]);
    int code = mode ? 0 : querySendMode(session, plu.key, mode);
    if (mode == PluSendMode::Modify && !sendsStock)
      plu.texts[pluField::stock].clear();
    if (mode)
      code = sendStoredPlu(session, *mode, files, configurationFormat, plu, hasStock);
    addResult(code == 0 ? successText(texts, lostValues, departmentFault(session, *mode, configurationFormat, plu))
              : !mode   ? resultText(session, words::notSent, code)
              : isUnconfirmed(code) ? resultText(session, notConfirmed, code)
                                    : refusalText(session, code, plu, configurationFormat, probe.format));
    if (code == 0)
      ++successCounts[*mode];
    hasFailures |= code != 0;
    canSend = answerKind(code) != AnswerKind::Silent;
    if (canSend)
      remaining.erase(number);
  }
  addLine("  ");
  addLine(texts[insertedCount] + platform::withLeadingBlank(successCounts[PluSendMode::Insert]));
  addLine(texts[modifiedCount] + platform::withLeadingBlank(successCounts[PluSendMode::Modify]));
  addLine("  ");
  addLine(texts[hasFailures ? completedWithErrors : completed]);
}

}  // namespace

ResultCode querySendMode(Session& session, const PluKey& key, std::optional<PluSendMode>& mode) {
  const int code = lookUpPlu(session, key);
  if (code != 0 && code != pluMissing)
    return code;
  mode = code == 0 ? PluSendMode::Modify : PluSendMode::Insert;
  return 0;
}

PluSelection sendSelection(Session& session, const PluSelection& selection, const AddLine& addLine) {
  addLine(" ");
  addLine(session.texts[heading]);
  addLine(" ");
  PluSelection remaining = selection;
  const auto logAbort = [&](const platform::RunTimeError& error, const QString& reason) {
    report(session, {.routine = "TRASFERIMENTOSELETTIVO", .module = "FindPluSuFile", .box = ErrorContext::Box::None},
           error);
    addLine("  ");
    addLine(session.texts[aborted] + platform::withLeadingBlank(error.number()) + " (" + reason + ')');
  };
  try {
    send(session, selection, remaining, addLine);
  } catch (const NoAnswerError& error) {
    logAbort(error, noAnswerText(session));
  } catch (const platform::RunTimeError& error) {
    logAbort(error, error.description());
  }
  addLine("  ");
  return remaining;
}

}  // namespace configurator

#include "configurator/databases/barcodes/selection.h"

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/losses.h"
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

// Decides whether to replace the stocks of PLUs that the register already has. Equal stocks need not be replaced. At
// the first one that differs, the user decides for all.
class StockQuestion {
 public:
  StockQuestion(const Texts& texts, const AddLine& addLine) : texts_(texts), addLine_(addLine) {}

  bool isAnswered() const { return answer_.has_value(); }
  bool confirmReplacing(const QString& registerStock, const QString& stock) {
    if (!answer_ && stocksDiffer(registerStock, stock)) {
      answer_ = platform::boxes::askToConfirm(texts_.lines(stockDiffers), platform::boxes::Icon::Question);
      if (!*answer_)
        addLine_("  " + texts_[registerKeepsStock]);
    }
    return answer_.value_or(false);
  }

 private:
  const Texts& texts_;
  const AddLine& addLine_;
  std::optional<bool> answer_;
};

// Finds out whether the register has the PLU, unless `mode` tells already. If the register has it, the PLU loses its
// stock, so that the register keeps its own, unless the user wants to replace the stocks. Returns the register's code
// if it does not tell.
ResultCode adaptToRegister(Session& session, Plu& plu, std::optional<PluSendMode>& mode, StockQuestion& stockQuestion) {
  QString& stock = plu.texts[pluField::stock];
  QString registerStock;
  if (!mode || (mode == PluSendMode::Modify && !stock.isEmpty() && !stockQuestion.isAnswered())) {
    const devices::Answer answer = readPlu(session, plu.key);
    if (!answer.isSuccess() && answer.code() != pluMissing)
      return answer.code();
    mode = answer.isSuccess() ? PluSendMode::Modify : PluSendMode::Insert;
    if (answer.isSuccess())
      registerStock = pluFromAnswer(answer).texts[pluField::stock];
  }
  if (mode == PluSendMode::Modify && !stock.isEmpty() && !stockQuestion.confirmReplacing(registerStock, stock))
    stock.clear();
  return 0;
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
void send(Session& session, const PluSelection& selection, PluSelection& remaining, const AddLine& addLine,
          const std::function<bool()>& isCancelled) {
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
  StockQuestion stockQuestion(texts, addLine);
  bool wasCancelled = false;
  for (auto [number, mode] : selection) {
    wasCancelled = isCancelled();
    if (wasCancelled)
      break;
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
    const int lookUpCode = adaptToRegister(session, plu, mode, stockQuestion);
    const int code =
        lookUpCode != 0 ? lookUpCode : sendStoredPlu(session, *mode, files, configurationFormat, plu, hasStock);
    addResult(code == 0 ? successText(texts, lostValues, departmentFault(session, *mode, configurationFormat, plu))
              : lookUpCode != 0     ? resultText(session, words::notSent, code)
              : isUnconfirmed(code) ? resultText(session, notConfirmed, code)
                                    : refusalText(session, code, plu, configurationFormat, probe.format));
    if (code == 0)
      ++successCounts[*mode];
    hasFailures |= code != 0;
    canSend = answerKind(code) != AnswerKind::Silent;
    if (canSend && lookUpCode == 0)
      remaining.erase(number);
  }
  addLine("  ");
  addLine(texts[insertedCount] + platform::withLeadingBlank(successCounts[PluSendMode::Insert]));
  addLine(texts[modifiedCount] + platform::withLeadingBlank(successCounts[PluSendMode::Modify]));
  addLine("  ");
  addLine(wasCancelled ? "  " + texts[words::wasCancelled] : texts[hasFailures ? completedWithErrors : completed]);
}

}  // namespace

ResultCode querySendMode(Session& session, const PluKey& key, std::optional<PluSendMode>& mode) {
  const int code = lookUpPlu(session, key);
  if (code != 0 && code != pluMissing)
    return code;
  mode = code == 0 ? PluSendMode::Modify : PluSendMode::Insert;
  return 0;
}

PluSelection sendSelection(Session& session, const PluSelection& selection, const AddLine& addLine,
                           const std::function<bool()>& isCancelled) {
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
    send(session, selection, remaining, addLine, isCancelled);
  } catch (const NoAnswerError& error) {
    logAbort(error, noAnswerText(session));
  } catch (const platform::RunTimeError& error) {
    logAbort(error, error.description());
  }
  addLine("  ");
  return remaining;
}

}  // namespace configurator

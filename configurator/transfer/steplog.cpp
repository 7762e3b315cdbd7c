#include "configurator/transfer/steplog.h"

#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/commands.h"
#include "platform/ansi.h"

namespace configurator {
namespace {

using Form = Step::Words::Form;
using FailureForm = Step::Words::FailureForm;
using Kind = Outcome::Kind;

constexpr auto notInDefault = Text{803};
constexpr auto notOnRegister = Text{804};
constexpr Text noBarCodePlu[] = {Text{808}, Text{809}, Text{810}};
constexpr auto barCodePluNotRead = Text{811};
constexpr auto notTransferred = Text{1133};
constexpr auto recordsRefused = Text{1221};
constexpr auto clearedAndNotLoaded = Text{1333};
constexpr auto clearedAndLoadedInPart = Text{1622};

bool isGiven(Text text) {
  return text.number != 0;
}

StepState stepStateOf(Outcome outcome) {
  if (outcome.hasTransferredData() && !outcome.isDoneOrAbsent())
    return StepState::Partial;
  if (outcome.hasTransferredData() && !outcome.isIncomplete)
    return StepState::Done;
  return outcome.isDoneOrAbsent() ? StepState::Skipped : StepState::Failed;
}

}  // namespace

void StepLog::showStart(const Step& step) const {
  if (step.isFollowUp())
    return;
  progress_.showStepState(step, StepState::Running);
  progress_.addLine(title(step));
}

void StepLog::showResult(const Step& step, Outcome outcome) const {
  if (step.isFollowUp())
    return;
  for (const QString& line : resultLines(step, outcome))
    progress_.addLine(line);
  progress_.addLine("   ");
  progress_.showStepState(step, stepStateOf(outcome));
}

void StepLog::addToHistoryFile(const Step& step, Outcome outcome) const {
  if (step.isFollowUp() || !outcome.hasTransferredData())
    return;
  const Texts& texts = session_.texts;
  const bool isShort = step.words.form == Form::Short;
  if (mode_ == TransferMode::NewConfiguration)
    return addToHistoryFile(platform::toUpperAnsi(name(step)) +
                            (isShort ? QString() : ' ' + texts[words::copiedFromDefault]));
  const QString text =
      isShort ? name(step) : texts[isUpload() ? words::toRegister : words::fromRegister] + " (" + name(step) + ')';
  addToHistoryFile(outcome.isDoneOrAbsent() ? text : text + " - " + refusedCountText(outcome));
}

void StepLog::addToHistoryFile(const QString& text) const {
  session_.log.addToHistoryFile(text, historyPathIn(session_.configurationFolder));
}

void StepLog::noteMissingData(const Step& step, Outcome outcome) const {
  const bool isLoadedInPart = outcome.code == pluMemoryFull;
  addToHistoryFile(name(step) + session_.texts[colon] +
                   session_.texts[isLoadedInPart ? clearedAndLoadedInPart : clearedAndNotLoaded]);
}

void StepLog::addLoss(const DataLoss& loss) const {
  progress_.addLine("    " + loss.text);
  addToHistoryFile(name(*loss.step) + session_.texts[colon] + loss.text);
}

void StepLog::addDeletion(const Step& step, const QString& reason) const {
  const QString text = name(step) + session_.texts[colon] + reason;
  progress_.addLine("    " + text);
  progress_.addLine("   ");
  addToHistoryFile(text);
}

QString StepLog::name(const Step& step) const {
  const Step::Words& words = step.words;
  if (isUpload() && isGiven(words.uploadName))
    return session_.texts.trimmed(words.uploadName);
  const bool hasOwnName = isGiven(words.name) && mode_ != TransferMode::NewConfiguration;
  return session_.texts.trimmed(hasOwnName ? words.name : step.file.name);
}

QString StepLog::title(const Step& step) const {
  if (isUpload() && isGiven(step.words.uploadTitle))
    return session_.texts[step.words.uploadTitle];
  const bool isShort = step.words.form == Form::Short && mode_ != TransferMode::NewConfiguration;
  return (isShort ? "    " : "    DB ") + name(step);
}

QString StepLog::refusedCountText(Outcome outcome) const {
  return session_.texts.trimmed(recordsRefused) + ' ' + QString::number(outcome.refusedCount);
}

QStringList StepLog::absenceLines(const Step& step) const {
  const Texts& texts = session_.texts;
  const bool isRefused = step.isRefusedByModel(session_, mode_);
  if (isRefused && isUpload() && isGiven(step.words.refusal))
    return {"    " + texts.trimmed(step.words.refusal) + '.'};
  if (!isRefused && mode_ == TransferMode::NewConfiguration)
    return {texts[notInDefault]};
  if (isUpload() || step.words.failureForm != FailureForm::CodeBelowReason)
    return {texts[notOnRegister]};
  QStringList lines;
  for (const Text line : noBarCodePlu)
    lines += texts[line];
  return lines;
}

QStringList StepLog::failureLines(const Step& step, ResultCode code) const {
  if (mode_ == TransferMode::NewConfiguration)
    return {"    KO."};
  const QString number = QString::number(code);
  if (step.words.form == Form::Short)
    return {"    KO. (" + number + ") : " + session_.texts[notTransferred]};
  switch (isUpload() ? FailureForm::Plain : step.words.failureForm) {
    case FailureForm::SpacedCode:
      return {"    KO. (" + number + ')'};
    case FailureForm::TightCode:
      return {"    KO.(" + number + ')'};
    case FailureForm::CodeBelowReason:
      if (code == Outcome::NoUsableData)  // the PLUs' format was not reported, or is not supported
        return absenceLines(step) << "    KO.";
      return {session_.texts[barCodePluNotRead] + number, "    KO.(" + number + ')'};
    case FailureForm::Plain:
      break;
  }
  return {"    KO."};
}

QStringList StepLog::resultLines(const Step& step, Outcome outcome) const {
  switch (outcome.kind) {
    case Kind::Done:
      return {"    OK."};
    case Kind::Partial:
      return {"    " + refusedCountText(outcome)};
    case Kind::Absent:
      return absenceLines(step);
    case Kind::Failed:
    case Kind::Aborted:
      break;
  }
  return failureLines(step, outcome.code);
}

}  // namespace configurator

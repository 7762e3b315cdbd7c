#include "configurator/transfer/transfer.h"

#include <QScopedValueRollback>
#include <algorithm>

#include "configurator/configurations/archive.h"
#include "configurator/core/limits.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/settings/shops.h"
#include "configurator/transfer/comparison.h"
#include "configurator/transfer/datafilecopy.h"
#include "configurator/transfer/datalosses.h"
#include "configurator/transfer/draft.h"
#include "configurator/transfer/formats.h"
#include "configurator/transfer/steplog.h"
#include "configurator/transfer/uploadsteps.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/program.h"

namespace configurator {
namespace {

using enum TransferMode;

constexpr auto readingFormats = Text{801};
constexpr auto formatsNotRead = Text{806};
constexpr auto notCreated = Text{807};
constexpr auto requestRefused = Text{1042};
constexpr auto nothingReplaced = Text{1222};
constexpr auto notFullyRestored = Text{1428};
constexpr auto otherShopsDataDeleted = Text{1844};

constexpr int settlingTime = 9000;  // milliseconds that a register needs after it was cleared

ErrorContext contextOf(const char* routine, ErrorContext::Box box = ErrorContext::Box::RoutineFirst) {
  return {.routine = routine, .module = "R_UpDwLoad", .box = box};
}

// Whether the register accepts new sizes (formats) for its databases. nullopt: it refuses to tell, even if it is asked
// again.
std::optional<bool> registerAcceptsFormats(Session& session) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  const int code = askRegister(session, [&session] { return queryDatabaseSizes(session, 1); }).code();
  if (code != 0 && code != devices::Answer::NoSuchThing && session.has(common::FormatQuery))
    return {};
  return code == 0 && session.has(common::FormatQuery);
}

// For the question before an upload: whether the register accepts new formats for its databases. Also returns true if
// the register refuses to tell, because it may say yes a moment later, when the upload begins. The upload may then
// clear more databases, and the question must name what this would destroy.
bool registerMayAcceptFormats(Session& session) {
  return registerAcceptsFormats(session).value_or(true);
}

// Whether the register still answers. It is asked for the sizes of a database, because every register answers this
// question, even if only with a refusal. If the link is lost, the program ends.
bool isRegisterAnswering(Session& session) {
  const int code = queryDatabaseSizes(session, 1).code();
  session.link().endProgramIfLost(code);
  return answerKind(code) != AnswerKind::Silent;
}

// Returns false if the check of the register has failed. The transfer then ends before it has changed anything, and the
// log has the reason.
bool checkPassed(const Session& session, ResultCode code, Progress& progress) {
  if (code != 0)
    progress.addLine("    " + resultText(session, code));
  return code == 0;
}

struct StepResult {
  const Step* step;
  Outcome outcome;
};

struct Run {
  std::vector<StepResult> doneSteps;
  Steps stepsWithoutData;  // steps that transferred nothing
  bool isComplete = true;
  bool lacksOnlyRecords = true;  // if not isComplete: only some records are missing
  bool isAborted = false;

  ResultCode result() const { return isComplete ? 0 : lacksOnlyRecords ? RecordsMissing : NotComplete; }
};

// Returns how many records each step is expected to transfer. An upload sends the records of the files in `folder`. A
// register does not tell in advance how many records it has. So for a download, the records are counted in the files of
// an earlier download or, if there are none, in the model's default configuration.
std::vector<int> expectedRecordCounts(const Session& session, TransferMode mode, const Steps& steps,
                                      const QString& folder) {
  const QString defaultFolder = configurationFolder(defaultConfigurationName(session));
  std::vector<int> recordCounts;
  for (const Step* step : steps) {
    int& count = recordCounts.emplace_back(0);
    if (step->isFollowUp() || step->isRefusedByModel(session, mode))
      continue;
    count = step->recordCountIn(folder);
    if (count == 0)
      count = step->recordCountIn(defaultFolder);
  }
  return recordCounts;
}

// Does the steps one after the other. A failed step does not stop the others. If the register falls silent or the disk
// fails during a step, mayContinue() decides whether the others are still done.
template <typename Work, typename MayContinue>
Run runSteps(Session& session, TransferMode mode, const Steps& steps, const std::vector<int>& recordCounts,
             TransferProgress& progress, const Work& runStep, const MayContinue& mayContinue) {
  const StepLog log(session, mode, progress);
  Run run;
  int doneCount = 0;
  bool isStopped = false;
  for (const Step* step : steps) {
    if (isStopped) {
      progress.showStepState(*step, StepState::Failed);
      continue;
    }
    progress.showStepsDone(doneCount++, recordCounts);
    log.showStart(*step);
    const Outcome outcome = step->isRefusedByModel(session, mode) ? Outcome::absent() : runStep(*step);
    log.showResult(*step, outcome);
    const bool isAborted = outcome.kind == Outcome::Kind::Aborted;
    if (outcome.hasTransferredData())
      run.doneSteps.push_back({step, outcome});
    else
      run.stepsWithoutData.push_back(step);
    const bool isDone = outcome.isDoneOrAbsent() || (step->isFollowUp() && !isAborted);
    run.isComplete = run.isComplete && isDone;
    run.lacksOnlyRecords = run.lacksOnlyRecords && (isDone || outcome.hasTransferredData());
    run.isAborted = run.isAborted || isAborted;
    isStopped = isAborted && !mayContinue();
  }
  progress.showStepsDone(doneCount, recordCounts);
  return run;
}

bool neverContinue() {
  return false;
}

// Shows the finished steps as failed. Called if the new files are discarded with their temporary folder (the draft), so
// that the configuration stays as it was.
void markDoneStepsAsFailed(const Session& session, const Run& run, TransferProgress& progress) {
  for (const StepResult& result : run.doneSteps)
    progress.showStepState(*result.step, StepState::Failed);
  progress.addLine(session.texts[nothingReplaced]);
}

// Moves the new files into the configuration and adds them to its history. After a download from another shop's
// register, `stepsWithObsoleteFiles` has the steps that brought no new file. Their old files are deleted, because the
// next upload would send the old shop's data to this register.
void commitDraft(Session& session, TransferMode mode, Draft& draft, const Run& run, bool withFormats,
                 TransferProgress& progress, const Steps& stepsWithObsoleteFiles = {}) {
  std::vector<const DataFile*> files;
  if (withFormats)
    files.push_back(&datafiles::formats);
  for (const StepResult& result : run.doneSteps)
    files.push_back(&result.step->file);
  std::vector<const DataFile*> obsoleteFiles;
  for (const Step* step : stepsWithObsoleteFiles)
    obsoleteFiles.push_back(&step->file);
  try {
    draft.moveIntoConfiguration(files, obsoleteFiles);
  } catch (const platform::RunTimeError&) {
    for (const StepResult& result : run.doneSteps)
      progress.showStepState(*result.step, StepState::Failed);
    throw;
  }
  const StepLog log(session, mode, progress);
  if (withFormats && mode == Download)
    log.addToHistoryFile(session.texts[words::fromRegister] + " (" + datafiles::formats.abbreviation + ')');
  for (const auto& [step, outcome] : run.doneSteps)
    log.addToHistoryFile(*step, outcome);
  for (const Step* step : stepsWithObsoleteFiles)
    log.addDeletion(*step, session.texts[otherShopsDataDeleted]);
  if (withFormats && mode == NewConfiguration)
    log.addToHistoryFile(platform::toUpperAnsi(session.texts.trimmed(datafiles::formats.name)) + ' ' +
                         session.texts[words::copiedFromDefault]);
}

bool includesFormats(const Groups& groups) {
  return groups.contains(Group::Databases) || groups.contains(Group::Operators) || groups.contains(Group::Accounts);
}

// Returns false if the formats could not be read. The user has then been told.
bool saveRegisterFormats(Session& session, TransferProgress& progress) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  const Texts& texts = session.texts;
  progress.addLine(texts[readingFormats]);
  const int result = downloadFormats(session, progress);
  progress.addLine(result == 0 ? "    OK." : "    KO. (" + QString::number(result) + ')');
  if (result == 0)
    progress.addLine(" ");
  else
    platform::boxes::critical(result == FormatsRefused ? texts.lines({formatsNotRead, requestRefused, notCreated})
                                                       : texts.lines({formatsNotRead, notCreated}));
  return result == 0;
}

ResultCode runDownloadFromRegister(Session& session, const Groups& groups, TransferProgress& progress,
                                   std::span<const Step> allSteps) {
  constexpr auto mode = Download;
  if (!checkPassed(session, session.link().checkSameRegister(), progress))
    return NotComplete;
  const QString folder = session.configurationFolder;
  const bool isOtherShop = compareShopWithRegister(session) == ShopMatch::Other;
  const QScopedValueRollback guard(session.isTransferring, true);
  Draft draft(session);
  // The step for the keyboard keeps what the register does not report, such as the keys of an unplugged keyboard.
  if (const QString keyboardFile = datafiles::keyboard.pathIn(folder);
      !isOtherShop && platform::fileExists(keyboardFile))
    platform::copyFile(keyboardFile, datafiles::keyboard.path(session));
  const bool withFormats = registerAcceptsFormats(session).value_or(false) && includesFormats(groups);
  if (withFormats && !saveRegisterFormats(session, progress))
    return NotComplete;
  // If the formats of the register's databases are downloaded, the databases are downloaded, too: the data in older
  // files might not fit the new formats.
  Groups requiredGroups = groups;
  if (withFormats)
    requiredGroups.insert({Group::Databases, Group::Operators, Group::Accounts});
  const Steps steps = chosenSteps(session, mode, requiredGroups, allSteps);
  const Run run = runSteps(
      session, mode, steps, expectedRecordCounts(session, mode, steps, folder), progress,
      [&](const Step& step) { return step.downloadFileFromRegister(session, progress); }, neverContinue);
  Steps stepsWithObsoleteFiles = isOtherShop ? run.stepsWithoutData : Steps();
  std::erase_if(stepsWithObsoleteFiles,
                [&folder](const Step* step) { return !platform::fileExists(step->file.pathIn(folder)); });
  if (run.isAborted)
    markDoneStepsAsFailed(session, run, progress);
  else if (!run.doneSteps.empty())
    commitDraft(session, mode, draft, run, withFormats, progress, stepsWithObsoleteFiles);
  return run.result();
}

// Removes the steps whose data the model does not accept. Returns those that the log must mention, because the
// configuration has their files and the user may think that they were sent.
Steps removeRefusedSteps(const Session& session, Steps& steps, TransferProgress& progress) {
  Steps stepsToLog;
  std::erase_if(steps, [&](const Step* step) {
    if (!step->isRefusedByModel(session, Upload))
      return false;
    progress.showStepState(*step, StepState::Skipped);
    if (step->words.refusal.number != 0 && platform::fileExists(step->file.path(session)))
      stepsToLog.push_back(step);
    return true;
  });
  return stepsToLog;
}

// Data that an upload collects before it changes the register. restoreTexts() uses them later.
struct DataAtRisk {
  TextBackups textBackups;  // usually sent to the register again after the step
  DataLosses losses;        // what the register loses, for the log
  // Unless this is Same, the log names the records whose texts the upload does not replace, because these texts may be
  // another shop's. If it is Other, the register does not get the configuration's sales totals.
  ShopMatch shopMatch = ShopMatch::Unknown;
};

DataAtRisk readDataAtRisk(Session& session, const ClearingPlan& plan, const Steps& steps,
                          std::span<const Step> allSteps, std::optional<DataLosses> knownLosses) {
  DataAtRisk dataAtRisk{.textBackups = backUpTexts(session, steps, true), .losses = {}};
  dataAtRisk.losses =
      knownLosses ? std::move(*knownLosses) : findDataLosses(session, plan, steps, allSteps, dataAtRisk.textBackups);
  // The shops are compared before the upload, which may overwrite the receipt header that identifies the shop.
  dataAtRisk.shopMatch = compareShopWithRegister(session);
  return dataAtRisk;
}

// Called after a step of an upload has sent its file. Sends back the texts that only the register had, because the
// upload may have destroyed them. Then the log names what the register has lost for good. If the register may belong to
// another shop, the log also names the records whose texts may be that shop's.
Outcome restoreTexts(Session& session, const StepLog& log, const Step& step, const DataAtRisk& dataAtRisk,
                     bool wasCleared, Outcome outcome) {
  DataLosses losses;
  if (wasCleared || outcome.hasTransferredData())
    std::ranges::copy_if(dataAtRisk.losses, std::back_inserter(losses),
                         [&step](const DataLoss& loss) { return loss.step == &step; });
  if (const auto backup = dataAtRisk.textBackups.find(&step); backup != dataAtRisk.textBackups.end()) {
    const QStringList incompleteRecords = backup->second.restore(session);
    if (wasCleared && !incompleteRecords.isEmpty())
      losses.push_back({&step, session.texts[notFullyRestored] + joinRecords(incompleteRecords)});
    const QStringList keptRecords =
        dataAtRisk.shopMatch == ShopMatch::Same ? QStringList() : backup->second.recordsOnlyOnRegister();
    if (!keptRecords.isEmpty())
      losses.push_back({&step, recordsNotReplacedLine(session, keptRecords)});
  }
  for (const DataLoss& loss : losses)
    log.addLoss(loss);
  outcome.isIncomplete = outcome.isIncomplete || !losses.empty();
  return outcome;
}

// Does all steps of an upload. If a step is aborted, the others are still done as long as the register answers, because
// the register has usually been cleared and needs the data.
Run sendSteps(Session& session, Steps steps, const Steps& refusedStepsToLog, Clearing clearing,
              const ClearingTracker& clearingTracker, const DataAtRisk& dataAtRisk, TransferProgress& progress) {
  steps.insert(steps.end(), refusedStepsToLog.begin(), refusedStepsToLog.end());
  std::ranges::sort(steps, {}, &Step::uploadOrder);
  progress.hasLoggedLayoutRefusal = false;
  progress.isOtherShopsRegister = dataAtRisk.shopMatch == ShopMatch::Other;
  const StepLog log(session, Upload, progress);
  const auto runStep = [&](const Step& step) {
    Outcome outcome = step.uploadFileToRegister(session, progress);
    log.addToHistoryFile(step, outcome);
    const bool wasCleared = clearingIncludes(session, step, clearing) && !clearingTracker.wasRefused(step.file);
    if (outcome.kind != Outcome::Kind::Aborted)
      outcome = attemptTransfer(session, progress, contextOf("TRANSFERFILEECR"), step.file.abbreviation,
                                [&] { return restoreTexts(session, log, step, dataAtRisk, wasCleared, outcome); });
    if (outcome.kind == Outcome::Kind::Failed && wasCleared)
      log.noteMissingData(step, outcome);
    return outcome;
  };
  return runSteps(session, Upload, steps, expectedRecordCounts(session, Upload, steps, session.configurationFolder),
                  progress, runStep, [&] { return isRegisterAnswering(session); });
}

ResultCode runUploadToRegister(Session& session, const Groups& groups, TransferProgress& progress,
                               std::span<const Step> allSteps, std::optional<DataLosses> knownLosses) {
  if (!checkPassed(session, session.link().checkSameRegister(), progress))
    return NotComplete;
  const std::optional<bool> formatsAnswer = registerAcceptsFormats(session);
  const bool acceptsFormats = formatsAnswer.value_or(false);
  Steps requestedSteps = chosenSteps(session, Upload, groups, allSteps);
  const Steps refusedStepsToLog = removeRefusedSteps(session, requestedSteps, progress);
  auto [steps, allFilesFound] = findSendableSteps(session, requestedSteps, acceptsFormats, progress);
  ClearingTracker clearingTracker(session);
  if (steps.empty()) {
    sendSteps(session, {}, refusedStepsToLog, Clearing::ByCommand, clearingTracker, {}, progress);
    return allFilesFound ? 0 : NotComplete;
  }

  if (!checkPassed(session, session.link().checkBeforeSending(), progress))
    return NotComplete;
  const QScopedValueRollback guard(session.isTransferring, true);

  const ClearingPlan plan = acceptsFormats ? planClearing(session, steps, allSteps) : ClearingPlan();
  if (const int result = checkForDamage(session, steps, plan.clearing == Clearing::ByFormatting, progress); result != 0)
    return result;
  DataLosses unsupportedValues;
  if (const int result = checkFit(session, plan, steps, unsupportedValues, progress); result != 0)
    return result;

  if (!formatsAnswer)
    knownLosses.reset();  // they may include what only new formats would destroy
  DataAtRisk dataAtRisk = readDataAtRisk(session, plan, steps, allSteps, std::move(knownLosses));
  const ClearingResult clearingResult = clearForUpload(session, plan.clearing, steps, clearingTracker, progress);
  if (clearingResult.code != 0)
    return clearingResult.code;
  // A database that the register has refused to clear keeps its data.
  std::erase_if(dataAtRisk.losses, [&clearingTracker](const DataLoss& loss) {
    return !loss.isLogged || clearingTracker.wasRefused(loss.step->file);
  });
  std::ranges::move(unsupportedValues, std::back_inserter(dataAtRisk.losses));
  platform::waitWithEvents(settlingTime);
  if (plan.clearing == Clearing::ByFormatting) {
    readRegisterLimits(session);  // the register has the configuration's sizes now
    const StepLog log(session, Upload, progress);
    for (const DataLoss& loss : dataAtRisk.losses)
      if (loss.step->isRefusedByModel(session, Upload))
        log.addDeletion(*loss.step, loss.text);
  }
  const Run run = sendSteps(session, steps, refusedStepsToLog, plan.clearing, clearingTracker, dataAtRisk, progress);
  if (!run.isAborted)
    clearingTracker.markComplete();
  return allFilesFound && clearingResult.isComplete ? run.result() : NotComplete;
}

Steps sendableSteps(const Session& session, const Groups& groups, std::span<const Step> allSteps) {
  Steps steps = chosenSteps(session, Upload, groups, allSteps);
  std::erase_if(steps, [&](const Step* step) {
    return step->isRefusedByModel(session, Upload) || !platform::fileExists(step->file.path(session));
  });
  return steps;
}

bool copyFromDefault(Session& session, const DataFile& file, const QString& sourceFolder) {
  if (!platform::fileExists(file.pathIn(sourceFolder)))
    return false;
  copyDataFileFrom(session, file, sourceFolder);
  return true;
}

// Copies the step's file from the default configuration into the new one. If the default configuration lacks the file,
// step.writeBlankFile() writes a blank one. If the step has no such function, step.isOptional() decides whether the new
// configuration may lack the file, too.
Outcome createFile(Session& session, const Step& step, const QString& sourceFolder) {
  if (copyFromDefault(session, step.file, sourceFolder))
    return Outcome::done();
  if (step.writeBlankFile != nullptr) {
    step.writeBlankFile(session);
    return Outcome::done();
  }
  return step.isOptional != nullptr && step.isOptional(session) ? Outcome::absent() : Outcome::failed();
}

Outcome copyDefaultFormats(Session& session, const Groups& groups, const QString& sourceFolder, Progress& progress) {
  if (!includesFormats(groups) || !datafiles::formats.isForThisModel(session))
    return Outcome::absent();
  progress.addLine(session.texts[datafiles::formats.name]);
  const bool isCopied = copyFromDefault(session, datafiles::formats, sourceFolder);
  progress.addLine(isCopied ? "    OK." : "    KO.");
  progress.addLine("   ");
  return isCopied ? Outcome::done() : Outcome::failed();
}

ResultCode createFiles(Session& session, const QString& sourceFolder, const Groups& groups, TransferProgress& progress,
                       std::span<const Step> allSteps) {
  constexpr auto mode = NewConfiguration;
  if (!platform::folderExists(sourceFolder))
    throw platform::RunTimeError(platform::ErrorNumber::PathNotFound);
  Draft draft(session);
  const ErrorContext context = contextOf("CREANUOVACONFIGURAZIONE");
  const auto runStep = [&](const Step& step) {
    return attempt(session, context, Outcome::aborted(), [&] { return createFile(session, step, sourceFolder); });
  };
  const Steps steps = chosenSteps(session, mode, groups, allSteps);
  const std::vector<int> oneFileEach(steps.size(), 1);
  const Run run = runSteps(session, mode, steps, oneFileEach, progress, runStep, neverContinue);
  Outcome formatsOutcome = Outcome::aborted();
  if (!run.isAborted)
    attempt(session, context, [&] { formatsOutcome = copyDefaultFormats(session, groups, sourceFolder, progress); });
  if (formatsOutcome.kind == Outcome::Kind::Aborted)
    markDoneStepsAsFailed(session, run, progress);
  else
    commitDraft(session, mode, draft, run, formatsOutcome.hasTransferredData(), progress);
  return formatsOutcome.isDoneOrAbsent() ? run.result() : NotComplete;
}

}  // namespace

DataLosses findUploadLosses(Session& session, const Groups& groups, std::span<const Step> steps) {
  const Steps stepsToSend = sendableSteps(session, groups, steps);
  const ClearingPlan plan =
      registerMayAcceptFormats(session) ? planClearing(session, stepsToSend, steps) : ClearingPlan();
  return findDataLosses(session, plan, stepsToSend, steps, backUpTexts(session, stepsToSend, false));
}

ResultCode downloadFromRegister(Session& session, const Groups& groups, TransferProgress& progress,
                                std::span<const Step> steps) {
  return attempt(session, progress, contextOf("TRANSFERECRFILE"), NotComplete,
                 [&] { return runDownloadFromRegister(session, groups, progress, steps); });
}

ResultCode uploadToRegister(Session& session, const Groups& groups, TransferProgress& progress,
                            std::span<const Step> steps, std::optional<DataLosses> knownLosses) {
  return attempt(session, progress, contextOf("TRANSFERFILEECR", ErrorContext::Box::RoutineLast), NotComplete,
                 [&] { return runUploadToRegister(session, groups, progress, steps, std::move(knownLosses)); });
}

ResultCode createFilesFromDefault(Session& session, const Groups& groups, TransferProgress& progress,
                                  std::span<const Step> steps) {
  const QString name = defaultConfigurationName(session);
  if (name.isEmpty()) {
    platform::boxes::information(session.texts[words::notForThisModel]);
    return NotComplete;
  }
  return attempt(session, contextOf("CREANUOVACONFIGURAZIONE"), NotComplete,
                 [&] { return createFiles(session, configurationFolder(name), groups, progress, steps); });
}

}  // namespace configurator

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
#include "configurator/transfer/costs.h"
#include "configurator/transfer/datafilecopy.h"
#include "configurator/transfer/draft.h"
#include "configurator/transfer/formats.h"
#include "configurator/transfer/sendable.h"
#include "configurator/transfer/steplog.h"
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
constexpr auto otherShopsDataDeleted = Text{1844};

constexpr int settlingTime = 9000;  // milliseconds that a register needs after it was cleared

Trap trapOf(const char* routine, Trap::Box box = Trap::Box::Routine) {
  return {.name = routine, .module = "R_UpDwLoad", .box = box};
}

bool tellsFormats(Session& session) {
  return insist(session, [&session] { return askFormat(session, 1); }).done() && session.has(common::FormatQuery);
}

// Whether the register still answers. It is asked for the sizes of a database, because every register answers this
// question, even if only with a refusal.
bool stillAnswers(Session& session) {
  const int code = askFormat(session, 1).code();
  session.link().check(code);
  return heard(code) != Heard::Nothing;
}

// Returns false if the check of the register has failed. The transfer then ends before it has changed anything, and the
// log has the reason.
bool isGranted(const Session& session, int code, Progress& progress) {
  if (code != 0)
    progress.line("    " + codeText(session, code));
  return code == 0;
}

struct Taken {
  const Step* step;
  Outcome outcome;
};

struct Run {
  std::vector<Taken> moved;
  Steps left;  // steps that transferred nothing
  bool complete = true;
  bool lacksRecordsOnly = true;  // if not complete: only some records are missing
  bool brokenOff = false;

  int result() const { return complete ? 0 : lacksRecordsOnly ? DoneButForRecords : NotComplete; }
};

// Does the steps one after the other. A failed step does not stop the others. If the register falls silent or the disk
// fails during a step, goesOn() decides whether the others are still done.
template <typename Work, typename GoesOn>
Run takeSteps(Session& session, TransferMode mode, const Steps& steps, TransferProgress& progress, const Work& work,
              const GoesOn& goesOn) {
  const StepLog log(session, mode, progress);
  const int all = static_cast<int>(steps.size());
  Run run;
  int taken = 0;
  bool stopped = false;
  for (const Step* step : steps) {
    if (stopped) {
      progress.mark(*step, Fate::Failed);
      continue;
    }
    progress.countSteps(taken++, all);
    log.begin(*step);
    const Outcome outcome = step->isRefusedBy(session, mode) ? Outcome::absent() : work(*step);
    log.end(*step, outcome);
    const bool brokenOff = outcome.kind == Outcome::Kind::BrokenOff;
    if (outcome.hasMoved())
      run.moved.push_back({step, outcome});
    else
      run.left.push_back(step);
    const bool complete = outcome.isComplete() || (step->isQuiet() && !brokenOff);
    run.complete = run.complete && complete;
    run.lacksRecordsOnly = run.lacksRecordsOnly && (complete || outcome.hasMoved());
    run.brokenOff = run.brokenOff || brokenOff;
    stopped = brokenOff && !goesOn();
  }
  progress.countSteps(taken, all);
  return run;
}

bool never() {
  return false;
}

// The temporary folder with the downloaded files is discarded, so the steps that had succeeded are marked as failed.
void withdraw(const Session& session, const Run& run, TransferProgress& progress) {
  for (const Taken& taken : run.moved)
    progress.mark(*taken.step, Fate::Failed);
  progress.line(session.texts[nothingReplaced]);
}

// Moves the new files into the configuration and adds them to its history. The files of obsolete steps are deleted:
// they hold the data of another shop, which the next upload would send to this register.
void keepDraft(Session& session, TransferMode mode, Draft& draft, const Run& run, bool withFormats,
               TransferProgress& progress, const Steps& obsolete = {}) {
  std::vector<const DataFile*> files;
  if (withFormats)
    files.push_back(&datafiles::formats);
  for (const Taken& taken : run.moved)
    files.push_back(&taken.step->file);
  std::vector<const DataFile*> obsoleteFiles;
  for (const Step* step : obsolete)
    obsoleteFiles.push_back(&step->file);
  try {
    draft.moveIn(files, obsoleteFiles);
  } catch (const platform::RunTimeError&) {
    for (const Taken& taken : run.moved)
      progress.mark(*taken.step, Fate::Failed);
    throw;
  }
  const StepLog log(session, mode, progress);
  if (withFormats && mode == Download)
    log.addHistory(session.texts[words::fromRegister] + " (" + datafiles::formats.abbreviation + ')');
  for (const auto& [step, outcome] : run.moved)
    log.addHistory(*step, outcome);
  for (const Step* step : obsolete) {
    const QString deleted = log.name(*step) + session.texts[colon] + session.texts[otherShopsDataDeleted];
    progress.line("    " + deleted);
    log.addHistory(deleted);
  }
  if (!obsolete.empty())
    progress.line("   ");
  if (withFormats && mode == NewConfiguration)
    log.addHistory(platform::capitals(session.texts.trimmed(datafiles::formats.name)) + ' ' +
                   session.texts[words::copiedFromDefault]);
}

bool hasFormats(const Groups& groups) {
  return groups.contains(Group::Databases) || groups.contains(Group::Operators) || groups.contains(Group::Accounts);
}

bool readFormats(Session& session, TransferProgress& progress) {
  const Texts& texts = session.texts;
  progress.line(texts[readingFormats]);
  const int result = downloadFormats(session, progress);
  progress.line(result == 0 ? "    OK." : "    KO. (" + QString::number(result) + ')');
  if (result == 0)
    progress.line(" ");
  else
    platform::boxes::critical(result == FormatsRefused ? texts.lines({formatsNotRead, requestRefused, notCreated})
                                                       : texts.lines({formatsNotRead, notCreated}));
  return result == 0;
}

int download(Session& session, const Groups& groups, TransferProgress& progress, std::span<const Step> table) {
  constexpr auto mode = Download;
  if (!isGranted(session, session.link().checkRegister(), progress))
    return NotComplete;
  const QString folder = session.configurationFolder;
  const bool isOtherShops = compareShops(session) == Shop::Other;
  const QScopedValueRollback running(session.isTransferring, true);
  Draft draft(session);
  const bool withFormats = tellsFormats(session) && hasFormats(groups);
  if (withFormats && !readFormats(session, progress))
    return NotComplete;
  // Together with the new sizes of the databases, all databases that have these sizes are downloaded. If older files
  // stayed, their data might not fit into the new sizes.
  Groups all = groups;
  if (withFormats)
    all.insert({Group::Databases, Group::Operators, Group::Accounts});
  const Run run = takeSteps(
      session, mode, chosenSteps(session, mode, all, table), progress,
      [&](const Step& step) { return step.download(session, progress); }, never);
  Steps obsolete = isOtherShops ? run.left : Steps();
  std::erase_if(obsolete, [&folder](const Step* step) { return !platform::fileExists(step->file.pathIn(folder)); });
  if (run.brokenOff)
    withdraw(session, run, progress);
  else if (!run.moved.empty())
    keepDraft(session, mode, draft, run, withFormats, progress, obsolete);
  return run.result();
}

// Removes the steps whose data the model does not accept. Returns those that the log must mention, because the
// configuration has their files and the user may think that they were sent.
Steps takeOutRefused(const Session& session, Steps& steps, TransferProgress& progress) {
  Steps told;
  std::erase_if(steps, [&](const Step* step) {
    if (!step->isRefusedBy(session, Upload))
      return false;
    progress.mark(*step, Fate::PassedOver);
    if (step->words.notTaken.number != 0 && platform::fileExists(step->file.path(session)))
      told.push_back(step);
    return true;
  });
  return told;
}

// Data that an upload collects before it changes the register. settle() uses them after each step.
struct Settlement {
  Unstored unstored;  // texts that only the register has, to be sent back
  Costs costs;        // what the register loses, to be logged
  // Whether the register has the data of the same shop as the configuration. If not, or if this is unknown, the log
  // warns of old texts that stay on the register, because they may be another shop's.
  bool isSameShop = false;
};

Settlement prepareSettlement(Session& session, const Plan& plan, const Steps& steps, std::optional<Costs> costs) {
  Settlement settlement{.unstored = readUnstored(session, steps, true), .costs = {}};
  settlement.costs = costs ? std::move(*costs) : findCosts(session, plan, steps, settlement.unstored);
  // Compares the shops now, because the upload is about to replace the header of the register, which names its shop.
  // The comparison is needed only if old texts stay on the register.
  const auto keepsOwn = [](const auto& each) { return !each.second.own().isEmpty(); };
  settlement.isSameShop = std::ranges::any_of(settlement.unstored, keepsOwn) && compareShops(session) == Shop::Same;
  return settlement;
}

// Finishes a step of an upload: sends back the texts that only the register had. Then logs what the register has lost,
// and which of its records may still have the data of another shop.
Outcome settle(Session& session, const StepLog& log, const Step& step, const Settlement& settlement, bool wasCleared,
               Outcome outcome) {
  Costs costs;
  if (wasCleared)
    std::ranges::copy_if(settlement.costs, std::back_inserter(costs),
                         [&step](const Cost& cost) { return cost.step == &step; });
  if (const auto found = settlement.unstored.find(&step); found != settlement.unstored.end()) {
    const QStringList refused = found->second.putBack(session);
    QStringList own = settlement.isSameShop ? QStringList() : found->second.own();
    if (wasCleared && !refused.isEmpty()) {
      costs.push_back(emptiedRecords(session, step, refused));
      own.removeIf([&refused](const QString& record) { return refused.contains(record); });
    }
    if (!own.isEmpty())
      costs.push_back({&step, keptRecords(session, own)});
  }
  for (const Cost& cost : costs)
    log.add(cost);
  outcome.hasLeftOut = outcome.hasLeftOut || !costs.empty();
  return outcome;
}

// Does all steps of an upload. If one breaks off, the others are still done as long as the register answers, because it
// has been cleared and needs the data.
Run send(Session& session, Steps steps, const Steps& refused, Clearing clearing, const Clearance& clearance,
         const Settlement& settlement, TransferProgress& progress) {
  steps.insert(steps.end(), refused.begin(), refused.end());
  std::ranges::sort(steps, {}, &Step::uploadTurn);
  const StepLog log(session, Upload, progress);
  const auto work = [&](const Step& step) {
    Outcome outcome = step.upload(session, progress);
    log.addHistory(step, outcome);
    const bool wasCleared = isCleared(session, step, clearing) && !clearance.isRefused(step.file);
    if (outcome.kind != Outcome::Kind::BrokenOff)
      outcome = guarded(session, progress, trapOf("TRANSFERFILEECR"), step.file.abbreviation,
                        [&] { return settle(session, log, step, settlement, wasCleared, outcome); });
    if (outcome.kind == Outcome::Kind::Failed && wasCleared)
      log.addLoss(step, outcome);
    return outcome;
  };
  return takeSteps(session, Upload, steps, progress, work, [&] { return stillAnswers(session); });
}

// Returns the databases whose data are lost when the register's databases get new sizes: this clears them, and the
// model does not accept their data in an upload.
Steps neverTakenBack(const Session& session, std::span<const Step> table) {
  Steps databases;
  for (const Step& step : table)
    if (step.isKnownTo(session) && isFormatted(session, step.file) && step.isRefusedBy(session, Upload))
      databases.push_back(&step);
  return databases;
}

void tellLosses(Session& session, std::span<const Step> table, TransferProgress& progress) {
  const StepLog log(session, Upload, progress);
  for (const Step* step : neverTakenBack(session, table))
    if (step->isOnRegister(session))
      log.addLoss(*step);
}

int upload(Session& session, const Groups& groups, TransferProgress& progress, std::span<const Step> table,
           std::optional<Costs> costs) {
  if (!isGranted(session, session.link().checkRegister(), progress))
    return NotComplete;
  const bool formats = tellsFormats(session);
  Steps chosen = chosenSteps(session, Upload, groups, table);
  const Steps refused = takeOutRefused(session, chosen, progress);
  auto [steps, allFound] = findFiles(session, chosen, formats, progress);
  Clearance clearance(session);
  if (steps.empty()) {
    send(session, {}, refused, Clearing::Parts, clearance, {}, progress);
    return allFound ? 0 : NotComplete;
  }

  if (!isGranted(session, session.link().beginSending(), progress))
    return NotComplete;
  const QScopedValueRollback running(session.isTransferring, true);

  const Plan plan = formats ? planFor(session, steps, table) : Plan();
  if (const int result = checkFiles(session, steps, plan.clearing == Clearing::Formats, progress); result != 0)
    return result;
  if (const int result = compareWithRegister(session, plan, steps, progress); result != 0)
    return result;

  const Settlement settlement = prepareSettlement(session, plan, steps, std::move(costs));
  const Cleared cleared = clearRegister(session, plan.clearing, steps, clearance, progress);
  if (cleared.result != 0)
    return cleared.result;
  platform::waitWithEvents(settlingTime);
  if (plan.clearing == Clearing::Formats) {
    readRegisterLimits(session);  // the register has the configuration's sizes now
    tellLosses(session, table, progress);
  }
  const Run run = send(session, steps, refused, plan.clearing, clearance, settlement, progress);
  if (!run.brokenOff)
    clearance.end();
  return allFound && cleared.complete ? run.result() : NotComplete;
}

Steps sendableSteps(const Session& session, const Groups& groups, std::span<const Step> table) {
  Steps steps = chosenSteps(session, Upload, groups, table);
  std::erase_if(steps, [&](const Step* step) {
    return step->isRefusedBy(session, Upload) || !platform::fileExists(step->file.path(session));
  });
  return steps;
}

bool copyFromDefault(Session& session, const DataFile& file, const QString& folder) {
  if (!platform::fileExists(file.pathIn(folder)))
    return false;
  copyDataFile(session, file, folder);
  adopt(session, file);
  return true;
}

Outcome copyStep(Session& session, const Step& step, const QString& folder) {
  if (copyFromDefault(session, step.file, folder))
    return Outcome::done();
  if (step.create != nullptr) {
    step.create(session);
    return Outcome::done();
  }
  return step.defaultMayLack != nullptr && step.defaultMayLack(session) ? Outcome::absent() : Outcome::failed();
}

Outcome copyFormats(Session& session, const Groups& groups, const QString& folder, Progress& progress) {
  if (!hasFormats(groups) || !datafiles::formats.isKeptBy(session))
    return Outcome::absent();
  progress.line(session.texts[datafiles::formats.name]);
  const bool copied = copyFromDefault(session, datafiles::formats, folder);
  progress.line(copied ? "    OK." : "    KO.");
  progress.line("   ");
  return copied ? Outcome::done() : Outcome::failed();
}

int fillFromDefault(Session& session, const QString& folder, const Groups& groups, TransferProgress& progress,
                    std::span<const Step> table) {
  constexpr auto mode = NewConfiguration;
  if (!platform::folderExists(folder))
    throw platform::RunTimeError(platform::ErrorNumber::PathNotFound);
  Draft draft(session);
  const Trap trap = trapOf("CREANUOVACONFIGURAZIONE");
  const auto work = [&](const Step& step) {
    return attempt(session, trap, Outcome::brokenOff(), [&] { return copyStep(session, step, folder); });
  };
  const Run run = takeSteps(session, mode, chosenSteps(session, mode, groups, table), progress, work, never);
  Outcome formats = Outcome::brokenOff();
  if (!run.brokenOff)
    attempt(session, trap, [&] { formats = copyFormats(session, groups, folder, progress); });
  if (formats.kind == Outcome::Kind::BrokenOff)
    withdraw(session, run, progress);
  else
    keepDraft(session, mode, draft, run, formats.hasMoved(), progress);
  return formats.isComplete() ? run.result() : NotComplete;
}

}  // namespace

Steps clearedForGood(Session& session, const Groups& groups, std::span<const Step> table) {
  Steps lost = neverTakenBack(session, table);
  const Steps sent = sendableSteps(session, groups, table);
  if (lost.empty() || !tellsFormats(session) || planFor(session, sent, table).clearing != Clearing::Formats)
    return {};
  std::erase_if(lost, [&session](const Step* step) { return !step->isOnRegister(session); });
  return lost;
}

Costs costsOf(Session& session, const Groups& groups, std::span<const Step> table) {
  const Steps sent = sendableSteps(session, groups, table);
  const Plan plan = tellsFormats(session) ? planFor(session, sent, table) : Plan();
  return findCosts(session, plan, sent, readUnstored(session, sent, false));
}

int downloadConfiguration(Session& session, const Groups& groups, TransferProgress& progress,
                          std::span<const Step> steps) {
  return attempt(session, progress, trapOf("TRANSFERECRFILE"), NotComplete,
                 [&] { return download(session, groups, progress, steps); });
}

int uploadConfiguration(Session& session, const Groups& groups, TransferProgress& progress, std::span<const Step> steps,
                        std::optional<Costs> costs) {
  return attempt(session, progress, trapOf("TRANSFERFILEECR", Trap::Box::Module), NotComplete,
                 [&] { return upload(session, groups, progress, steps, std::move(costs)); });
}

int createConfigurationFiles(Session& session, const Groups& groups, TransferProgress& progress,
                             std::span<const Step> steps) {
  const QString name = defaultConfiguration(session);
  if (name.isEmpty()) {
    platform::boxes::information(session.texts[words::notForThisModel]);
    return NotComplete;
  }
  return attempt(session, trapOf("CREANUOVACONFIGURAZIONE"), NotComplete,
                 [&] { return fillFromDefault(session, configurationFolder(name), groups, progress, steps); });
}

}  // namespace configurator

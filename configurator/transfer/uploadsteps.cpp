#include "configurator/transfer/uploadsteps.h"

#include <algorithm>

#include "configurator/configurations/seal.h"
#include "configurator/core/messages.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/formats.h"
#include "configurator/transfer/steplog.h"
#include "platform/ansi.h"
#include "platform/files.h"

namespace configurator {
namespace {

constexpr auto upload = TransferMode::Upload;

// The groups of data files, in the order in which an upload checks that the files exist. A group without a heading has
// only one file, which the log mentions only if it is missing.
constexpr struct LogSection {
  Group group;
  Text heading{};
} logSections[] = {
    {Group::Operators},
    {Group::Accounts},
    {Group::Databases, Text{322}},
    {Group::BarCodePlu, Text{48}},
    {Group::Settings, Text{136}},
    {Group::Keyboard, Text{8}},
};

// The order in which an upload checks the files of one group, such as Group::Settings. Files that are not listed here
// come last.
constexpr const DataFile* listOrder[] = {
    &datafiles::departments,    &datafiles::internalPlu, &datafiles::vatRates,          &datafiles::merchandiseGroups,
    &datafiles::hourBands,      &datafiles::discounts,   &datafiles::payments,          &datafiles::tickets,
    &datafiles::promotions,     &datafiles::dates,       &datafiles::numericParameters, &datafiles::flags,
    &datafiles::textParameters, &datafiles::totalizers};

Steps stepsOf(const Steps& steps, Group group) {
  Steps result;
  std::ranges::copy_if(steps, std::back_inserter(result), [group](const Step* step) { return step->group == group; });
  std::ranges::stable_sort(result, {}, [](const Step* step) { return std::ranges::find(listOrder, &step->file); });
  return result;
}

bool hasLogHeading(const Session& session, const LogSection& logSection) {
  return logSection.heading.number != 0 && !(logSection.group == Group::Keyboard && session.has(common::TouchKeyTable));
}

void addHeading(const Session& session, const LogSection& logSection, Progress& progress) {
  if (logSection.group == Group::Databases)
    return progress.addLine(session.texts[logSection.heading]);
  progress.addLine(" ");
  progress.addLine("    " + session.texts.trimmed(logSection.heading));
}

// Whether it is an error if this step's file is missing.
bool isFileRequired(Session& session, const Step& step) {
  return !(step.group == Group::Accounts && session.has(common::FormatQuery)) && step.registerHasDatabase(session);
}

// Whether the upload leaves out the step's whole group if the step's file is missing. This is so for all groups except
// the databases: for example, no settings are sent without the file of the flags. If a database is missing, the others
// are left out only if three things come together: the model has the trait CustomerDatabases, the register does not
// accept new sizes, and the upload would clear the missing database.
bool missingFileBlocksGroup(const Session& session, const Step& step, bool acceptsFormats) {
  return step.group != Group::Databases ||
         (session.has(common::CustomerDatabases) && !acceptsFormats && clearingIncludes(session, step));
}

UploadSteps findSendableInGroup(Session& session, const LogSection& logSection, const Steps& steps, bool acceptsFormats,
                                TransferProgress& progress) {
  const StepLog log(session, upload, progress);
  const bool hasHeading = hasLogHeading(session, logSection);
  if (hasHeading)
    addHeading(session, logSection, progress);
  UploadSteps result;
  bool isGroupUsable = true;
  for (const Step* step : steps) {
    if (platform::fileExists(step->file.path(session))) {
      result.steps.push_back(step);
    } else if (step->isFollowUp() || !isFileRequired(session, *step)) {
      progress.showStepState(*step, StepState::Skipped);
    } else {
      progress.addLine(session.texts[words::missingFile] + "DB " + platform::toUpperAnsi(log.name(*step)) + " ! ");
      progress.showStepState(*step, StepState::Failed);
      result.isComplete = false;
      isGroupUsable = isGroupUsable && !missingFileBlocksGroup(session, *step, acceptsFormats);
    }
  }
  if (!isGroupUsable)
    for (const Step* step : std::exchange(result.steps, {}))
      progress.showStepState(*step, StepState::Failed);
  if (hasHeading)
    for (const QString& line :
         isGroupUsable ? QStringList{"    OK"} : QStringList{session.texts[words::cannotBeLoaded], " "})
      progress.addLine(line);
  return result;
}

template <typename IsComplete>
bool isIntactAndComplete(Session& session, const DataFile& file, const IsComplete& isComplete) {
  const ErrorContext context{.routine = "TRANSFERFILEECR", .module = "R_UpDwLoad", .box = ErrorContext::Box::None};
  return attempt(session, context, false,
                 [&] { return (!file.needsCheck || isIntact(session, file)) && isComplete(); });
}

ResultCode reportDamagedFile(const Session& session, const DataFile& file, Progress& progress) {
  const Texts& texts = session.texts;
  progress.addLine("    " + texts.trimmed(words::fileDamaged) + " (" + file.fileName() + ')');
  progress.addLine(texts[words::cannotBeLoaded]);
  progress.addLine(" ");
  return showDamage(session, file);
}

}  // namespace

UploadSteps findSendableSteps(Session& session, const Steps& steps, bool acceptsFormats, TransferProgress& progress) {
  UploadSteps result;
  for (const LogSection& logSection : logSections) {
    const Steps groupSteps = stepsOf(steps, logSection.group);
    if (groupSteps.empty())
      continue;
    const UploadSteps groupResult = findSendableInGroup(session, logSection, groupSteps, acceptsFormats, progress);
    result.steps.insert(result.steps.end(), groupResult.steps.begin(), groupResult.steps.end());
    result.isComplete = result.isComplete && groupResult.isComplete;
  }
  std::ranges::sort(result.steps, {}, &Step::uploadOrder);
  return result;
}

ResultCode checkForDamage(Session& session, const Steps& steps, bool withFormats, TransferProgress& progress) {
  const DataFile& formats = datafiles::formats;
  if (withFormats && platform::fileExists(formats.path(session)) &&
      !isIntactAndComplete(session, formats, [&] { return isFormatsFileComplete(session); }))
    return reportDamagedFile(session, formats, progress);
  for (const Step* step : steps) {
    if (step->isFollowUp() || isIntactAndComplete(session, step->file, [&] { return step->isFileComplete(session); }))
      continue;
    progress.showStepState(*step, StepState::Failed);
    return reportDamagedFile(session, step->file, progress);
  }
  return 0;
}

}  // namespace configurator

#include "configurator/settings/settingsdownload.h"

#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/settings/parameterstore.h"
#include "platform/boxes.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::RunTimeError;
using platform::withLeadingBlank;

// How the download of one settings file differs from that of the others.
struct DownloadStep {
  ParameterKind parameterKind;
  const char* routine;
  const char* label;                                                        // names the download in an error box
  void (*adjust)(int id, Parameter& parameter, bool isReadable) = nullptr;  // changes the value before it is stored
  bool listsErrors = false;  // errors also appear in the main window's list
};

void adjustNumber(int id, Parameter& parameter, bool) {
  constexpr IdRange alignmentIds{256, 270};  // of the header lines: left, middle or right
  constexpr int rightAligned = 2;
  if (!parameter.hasValue) {
    parameter = {.value = "0", .code = parameter.code};
  } else if (alignmentIds.contains(id)) {
    bool isNumber = false;
    const double value = QString(parameter.value).replace(u',', u'.').toDouble(&isNumber);
    if (!isNumber || value < 0 || value > rightAligned)
      parameter.value = "0";
  }
}

void adjustText(int id, Parameter& parameter, bool isReadable) {
  if (!isReadable)
    parameter = {.value = preBillLineIds.contains(id) ? "NO" : "", .code = parameter.code};
}

// Asks the register how many lines the receipt's header has. Returns the count, and stores it in session.registerFacts,
// too. If the register refuses, returns the count that session.registerFacts already has.
Parameter readHeaderLineCount(Session& session) {
  const devices::Answer answer = askRegister(session, common::Command("1302").add(7).bytes());
  if (answer.isSuccess())
    session.registerFacts.receiptHeaderLineCount = answer[3];
  return {.value = session.registerFacts.receiptHeaderLineCount, .code = 0};
}

Outcome downloadParameters(Session& session, Progress& progress, const DownloadStep& step, ParameterFile& file,
                           int itemCount) {
  RegisterParameters source(session);
  Tally tally;
  bool hasReadableParameter = false;
  int lastCode = 0;
  for (int id = 1; id <= itemCount; ++id) {
    progress.showRecordsDone(id);
    Parameter parameter = source.queryLimits(step.parameterKind, id);
    const bool isReadable = parameter.isReadable();
    if (isReadable)
      source.readValueInto(step.parameterKind, id, parameter);
    if (isReadable || parameter.code != Parameter::Missing) {
      tally.add(parameter.hasValue ? 0 : parameter.code);
      if (!parameter.hasValue)
        progress.addLine("   " + withLeadingBlank(parameter.code) + session.texts[words::recordNotRead] +
                         withLeadingBlank(id));
    }
    hasReadableParameter = hasReadableParameter || isReadable;
    lastCode = parameter.code;
    if (step.adjust != nullptr)
      step.adjust(id, parameter, isReadable);
    file.replaceRecord(id, parameter);
  }
  // If no parameter could be read, the register's last code tells why. Missing: the register has no parameters of this
  // kind, so there was nothing to download. Any other lastCode: the download has failed.
  return hasReadableParameter || lastCode == Parameter::Missing ? tally.outcome() : Outcome::failed(lastCode);
}

Outcome downloadToNewFile(Session& session, Progress& progress, const DownloadStep& step) {
  const SettingsFileLayout& layout = settingsFileLayout(step.parameterKind);
  const bool isTotalizerFile = step.parameterKind == ParameterKind::Totalizer;
  ParameterFile file(step.parameterKind, platform::RecordFile::createInMemory(layout.dataFile.path(session)));
  file.recordFile().setAt(0, settingsHeader(session.registerFacts, layout.version, layout.itemCount));
  if (isTotalizerFile)
    file.replaceRecord(headerLineCountId, readHeaderLineCount(session));
  const Outcome outcome =
      downloadParameters(session, progress, step, file, layout.itemCount - (isTotalizerFile ? 1 : 0));
  if (!outcome.hasTransferredData())
    return outcome;
  progress.showRecordsDone(layout.itemCount);
  file.updateDateAndChecksum();
  file.recordFile().save();
  writeValidityEntry(session.configurationFolder, layout.dataFile.validityRecord,
                     stampOf(file.recordFile(), layout.dataFile.defaultStampOffset));
  return outcome;
}

void showError(Session& session, const DownloadStep& step, const RunTimeError& error) {
  const QString headline = session.texts[words::errorIn] + step.label + " !  ";
  const QString details = "Err = " + withLeadingBlank(error.number()) + " - " + error.description();
  platform::boxes::critical("       " + headline + "   \n       " + details);
  if (step.listsErrors)
    Q_EMIT session.log.lineAdded(headline + "  " + details);
}

Outcome runDownload(Session& session, Progress& progress, const DownloadStep& step) {
  const ErrorContext context{.routine = step.routine, .module = "R_PRESETLDDW"};
  return attemptTransfer(session, progress, context, settingsFileLayout(step.parameterKind).dataFile.abbreviation, [&] {
    try {
      return downloadToNewFile(session, progress, step);
    } catch (const ParameterLinkError& error) {
      session.link().endProgramIfLost(error.code);
      throw;
    } catch (const NoAnswerError&) {
      throw;
    } catch (const RunTimeError& error) {
      showError(session, step, error);
      throw;
    }
  });
}

}  // namespace

Outcome downloadFlags(Session& session, Progress& progress) {
  return runDownload(session, progress, {ParameterKind::Flag, "TRANSFDAECR_FLG", "TransfDaECR_FLG"});
}

Outcome downloadTextParameters(Session& session, Progress& progress) {
  return runDownload(session, progress, {ParameterKind::Text, "TRANSFDAECR_DESCR", "TransfDaECR_DESCR", adjustText});
}

Outcome downloadDates(Session& session, Progress& progress) {
  return runDownload(session, progress,
                     {.parameterKind = ParameterKind::Date,
                      .routine = "TRANSFDAECR_DATA",
                      .label = "TransfDaECR_DATA",
                      .listsErrors = true});
}

Outcome downloadNumericParameters(Session& session, Progress& progress) {
  return runDownload(session, progress,
                     {ParameterKind::Number, "TRANSFDAECR_VALNUM", "TransfDaECR_VALNUM", adjustNumber});
}

Outcome downloadTotalizers(Session& session, Progress& progress) {
  return runDownload(session, progress, {ParameterKind::Totalizer, "TRANSFDAECR_REG", "TransfDaECR_REG"});
}

}  // namespace configurator

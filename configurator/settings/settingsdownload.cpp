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
using platform::withBlankOrMinus;

// How the download of one settings file differs from that of the others.
struct Download {
  ParameterKind kind;
  const char* routine;
  const char* label;                                                   // names the download in an error box
  void (*adjust)(int id, Parameter& item, bool isReadable) = nullptr;  // changes an item before it is stored
  bool listsErrors = false;                                            // errors also appear in the main window's list
};

void adjustNumber(int id, Parameter& item, bool) {
  constexpr IdRange centring{256, 270};  // of the header lines: left, middle or right
  constexpr int right = 2;
  if (!item.hasValue) {
    item = {.value = "0", .code = item.code};
  } else if (centring.contains(id)) {
    bool isNumber = false;
    const double value = QString(item.value).replace(u',', u'.').toDouble(&isNumber);
    if (!isNumber || value < 0 || value > right)
      item.value = "0";
  }
}

void adjustText(int id, Parameter& item, bool isReadable) {
  if (!isReadable)
    item = {.value = preBillLines.contains(id) ? "NO" : "", .code = item.code};
}

// Also stores the line count in session.facts.
Parameter readHeaderLineCount(Session& session) {
  const devices::Answer answer = askRegister(session, common::Command("1302").add(7).bytes());
  session.facts.receiptHeaderLineCount = answer.isSuccess() ? answer[3] : QStringLiteral("7");
  return {.value = session.facts.receiptHeaderLineCount, .code = 0};
}

Outcome downloadItemsIntoFile(Session& session, Progress& progress, const Download& download, ParameterFile& file,
                              int items) {
  RegisterParameters source(session);
  Tally tally;
  bool hasAny = false;
  int code = 0;
  for (int id = 1; id <= items; ++id) {
    progress.showRecordsDone(id);
    Parameter item = source.queryLimits(download.kind, id);
    const bool isReadable = item.isReadable();
    if (isReadable) {
      source.readValueInto(download.kind, id, item);
      tally.add(item.hasValue ? 0 : item.code);
      if (!item.hasValue)
        progress.line("   " + withBlankOrMinus(item.code) + session.texts[words::recordNotRead] + withBlankOrMinus(id));
    }
    hasAny = hasAny || isReadable;
    code = item.code;
    if (download.adjust != nullptr)
      download.adjust(id, item, isReadable);
    file.replaceRecord(id, item);
  }
  // If no parameter could be read, the register's last code tells why. Missing: the register has no parameters of this
  // kind, so there was nothing to download. Any other code: the download has failed.
  return hasAny || code == Parameter::Missing ? tally.outcome() : Outcome::failed(code);
}

Outcome downloadToNewFile(Session& session, Progress& progress, const Download& download) {
  const SettingsFileLayout& layout = settingsFileLayout(download.kind);
  const bool isTotalizers = download.kind == ParameterKind::Totalizer;
  ParameterFile file(download.kind, platform::RecordFile::createInMemory(layout.data.path(session)));
  file.file().setAt(0, settingsHeader(session.facts, layout.version, layout.items));
  if (isTotalizers)
    file.replaceRecord(machineParameterItem, readHeaderLineCount(session));
  const Outcome outcome =
      downloadItemsIntoFile(session, progress, download, file, layout.items - (isTotalizers ? 1 : 0));
  if (!outcome.hasTransferredData())
    return outcome;
  progress.showRecordsDone(layout.items);
  file.updateDateAndChecksum();
  file.file().save();
  writeValidityEntry(session.configurationFolder, layout.data.validityRecord,
                     stampOf(file.file(), layout.data.usualStampOffset));
  return outcome;
}

void showError(Session& session, const Download& download, const RunTimeError& error) {
  const QString where = session.texts[words::errorIn] + download.label + " !  ";
  const QString what = "Err = " + withBlankOrMinus(error.number()) + " - " + error.description();
  platform::boxes::critical("       " + where + "   \n       " + what);
  if (download.listsErrors)
    Q_EMIT session.log.addToListRequested(where + "  " + what);
}

Outcome run(Session& session, Progress& progress, const Download& download) {
  const ErrorContext context{.name = download.routine, .module = "R_PRESETLDDW"};
  return runStepBody(session, progress, context, settingsFileLayout(download.kind).data.abbreviation, [&] {
    try {
      return downloadToNewFile(session, progress, download);
    } catch (const NoAnswer& silence) {
      session.link().endProgramIfLostInTransfer(silence.code);
      throw;
    } catch (const Silence&) {
      throw;
    } catch (const RunTimeError& error) {
      showError(session, download, error);
      throw;
    }
  });
}

}  // namespace

Outcome downloadFlags(Session& session, Progress& progress) {
  return run(session, progress, {ParameterKind::Flag, "TRANSFDAECR_FLG", "TransfDaECR_FLG"});
}

Outcome downloadTextParameters(Session& session, Progress& progress) {
  return run(session, progress, {ParameterKind::Text, "TRANSFDAECR_DESCR", "TransfDaECR_DESCR", adjustText});
}

Outcome downloadDates(Session& session, Progress& progress) {
  return run(
      session, progress,
      {.kind = ParameterKind::Date, .routine = "TRANSFDAECR_DATA", .label = "TransfDaECR_DATA", .listsErrors = true});
}

Outcome downloadNumericParameters(Session& session, Progress& progress) {
  return run(session, progress, {ParameterKind::Number, "TRANSFDAECR_VALNUM", "TransfDaECR_VALNUM", adjustNumber});
}

Outcome downloadTotalizers(Session& session, Progress& progress) {
  return run(session, progress, {ParameterKind::Totalizer, "TRANSFDAECR_REG", "TransfDaECR_REG"});
}

}  // namespace configurator

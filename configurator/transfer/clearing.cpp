#include "configurator/transfer/clearing.h"

#include <algorithm>

#include "common/fields.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/engine/transfers.h"
#include "configurator/transfer/formats.h"
#include "configurator/transfer/pluformat.h"

namespace configurator {
namespace {

using common::Command;
using devices::Answer;

constexpr auto brokenOffAfterClearing = Text{1223};
constexpr auto clearingDatabases = Text{817};

// A database that can be cleared by commands of its own. Databases can also be cleared by giving them new sizes, but
// this clears most of them at the same time.
struct ClearedDatabase {
  const DataFile& file;
  const char* name;                 // in the log
  int database;                     // the register's number for it
  std::string_view parts = "1234";  // each is cleared by a command of its own
  char refusablePart = '\0';
  bool byCommand = false;  // a newer database, which devices::Database does not name
};

constexpr ClearedDatabase clearingOrder[] = {
    {.file = datafiles::operators, .name = "OPE", .database = 38, .parts = "12345", .byCommand = true},
    {datafiles::departments, "REP", 32},
    {datafiles::internalPlus, "PLUInt", 30},
    {datafiles::merchandiseGroups, "GRM", 37},
    {datafiles::payments, "PAY", 33},
    {datafiles::discounts, "SCM", 35},
    {datafiles::vatRates, "IVA", 34},
    {.file = datafiles::hourBands, .name = "ORA", .database = 36, .parts = "124", .refusablePart = '4'},
    {.file = datafiles::tickets, .name = "TIK", .database = 41, .byCommand = true},
    {.file = datafiles::promotions, .name = "PRM", .database = 40, .byCommand = true},
};

bool canBeCleared(const Session& session, const ClearedDatabase& row) {
  return !row.byCommand || (session.has(common::CustomerDatabases) && !session.has(common::FormatQuery));
}

// Adds the text to the log, and a blank line below it.
void logLine(const Session& session, Text what, Progress& progress) {
  progress.line(session.texts[what]);
  progress.line(" ");
}

ResultCode clearPart(Session& session, const ClearedDatabase& row, int part) {
  constexpr int clearOperation = 21;
  if (row.byCommand)
    return clearOnce(session, Command(QString::number(100 * row.database + clearOperation)).add(0).add(part));
  const auto database = static_cast<devices::Database>(row.database);
  return probeAfterClearing(session, session.link().databases.clear(database, part));
}

// Clears a database on the register in several parts, each by a command of its own. Returns false if clearing a part
// seems to have failed. A failure to clear row.refusablePart is ignored.
bool clearDatabaseInParts(Session& session, const ClearedDatabase& row, const Step& step, bool& missedAnswerInUpload,
                          ClearingWatch& clearingWatch, Progress& progress) {
  bool complete = true;
  bool confirmed = true;
  bool refusesAll = true;
  for (const char part : row.parts) {
    int code = clearPart(session, row, part - '0');
    // Without an answer, the part counts as cleared if the database now looks empty.
    if (code == Answer::TimedOut && step.database != nullptr && looksEmptyOnRegister(session, *step.database)) {
      code = 0;
      confirmed = false;
    }
    refusesAll = refusesAll && answerKind(code) == AnswerKind::Refused;
    if (code == 0 || part == row.refusablePart)
      continue;
    const auto letter = static_cast<char>('a' + part - '1');
    progress.line(QStringLiteral("    Clean %1 (%2): ").arg(row.name).arg(letter) + codeText(session, code));
    complete = false;
    // One answer may just have been lost. When this happens a second time, the upload ends, because the user would
    // have to wait a minute for each further part.
    if (answerKind(code) == AnswerKind::Nothing && std::exchange(missedAnswerInUpload, true))
      throw Silence();
  }
  if (complete && confirmed)
    clearingWatch.noteCleared(row.file);
  else if (refusesAll)
    clearingWatch.noteRefused(row.file);
  return complete;
}

bool clearDatabases(Session& session, Clearing clearing, const Steps& steps, ClearingWatch& clearingWatch,
                    Progress& progress) {
  bool complete = true;
  bool announced = false;
  bool missedAnswerInUpload = false;
  for (const ClearedDatabase& row : clearingOrder) {
    const Step* const step = findStep(steps, row.file);
    if (step == nullptr || !willBeCleared(session, *step, clearing))
      continue;
    if (step->group == Group::Databases && !std::exchange(announced, true))
      logLine(session, clearingDatabases, progress);
    clearingWatch.watchForInterruptedUpload();
    complete = clearDatabaseInParts(session, row, *step, missedAnswerInUpload, clearingWatch, progress) && complete;
  }
  return complete;
}

}  // namespace

ClearingWatch::ClearingWatch(Session& session) : session_(session) {
  // If the link to the register is lost, the program ends without running ~ClearingWatch(). So the history gets its
  // line about the interrupted upload as soon as the link closes.
  connect(&session.link(), &Link::stateChanged, this, [this] {
    if (!session_.link().isLineOpen())
      addToHistoryIfInterrupted();
  });
}

ClearingWatch::~ClearingWatch() {
  session_.clearedDatabases.clear();
  addToHistoryIfInterrupted();
}

void ClearingWatch::noteCleared(const DataFile& file) {
  session_.clearedDatabases.insert(file.abbreviation);
}

void ClearingWatch::noteClearedByFormats() {
  for (const DataFile& file : dataFiles())
    if (isClearedByFormats(session_, file))
      noteCleared(file);
}

void ClearingWatch::addToHistoryIfInterrupted() {
  if (std::exchange(isWatching_, false))
    session_.log.addToHistoryFile(session_.texts[brokenOffAfterClearing], historyPathIn(session_.configurationFolder));
}

bool isClearedByFormats(const Session& session, const DataFile& file) {
  if (file == datafiles::keyboard)
    return session.has(common::TouchKeyTable);
  return file.kind == DataFile::Kind::Database && file.validityRecord != 0 && file != datafiles::barCodePlus;
}

ClearingPlan planClearing(Session& session, const Steps& stepsToSend, std::span<const Step> allSteps) {
  const auto wouldBeLost = [&](const Step& step) {
    return isClearedByFormats(session, step.file) && step.isForThisModel(session) &&
           findStep(stepsToSend, step.file) == nullptr && !step.isRefusedBy(session, TransferMode::Upload) &&
           step.isOnRegister(session);
  };
  if (std::ranges::none_of(stepsToSend, [&](const Step* step) { return isClearedByFormats(session, step->file); }))
    return {Clearing::InPlaceOfFormats};
  const auto blockingStep = std::ranges::find_if(allSteps, wouldBeLost);
  return blockingStep == allSteps.end() ? ClearingPlan{Clearing::Formats}
                                        : ClearingPlan{Clearing::InPlaceOfFormats, &*blockingStep};
}

bool willBeCleared(const Session& session, const Step& step, Clearing clearing) {
  if (step.file == datafiles::barCodePlus)  // every kind of clearing includes the bar-code PLUs
    return true;
  if (clearing == Clearing::Formats)
    return isClearedByFormats(session, step.file);
  return std::ranges::any_of(clearingOrder, [&](const ClearedDatabase& row) {
    return row.file == step.file && (clearing == Clearing::InPlaceOfFormats || canBeCleared(session, row));
  });
}

ClearingResult clearForUpload(Session& session, Clearing clearing, const Steps& steps, ClearingWatch& clearingWatch,
                              TransferProgress& progress) {
  const ErrorContext context{.name = "AZZERACAMPISUECR", .module = "Routine_G"};
  return attempt(session, progress, context, ClearingResult{.code = NotChecked}, [&] {
    ClearingResult cleared;
    if (clearing == Clearing::Formats)
      cleared.code = clearAndFormatDatabases(session, clearingWatch, progress);
    else
      cleared.complete = clearDatabases(session, clearing, steps, clearingWatch, progress);
    if (cleared.code == NotReadyForFormats)  // the log already tells the user what to do
      return cleared;
    if (cleared.code != 0)
      logLine(session, words::cannotBeLoaded, progress);
    else if (findStep(steps, datafiles::barCodePlus) != nullptr)
      cleared.complete = clearAndFormatPlus(session, clearingWatch, progress) && cleared.complete;
    return cleared;
  });
}

}  // namespace configurator

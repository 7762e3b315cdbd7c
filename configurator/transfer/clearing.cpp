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

constexpr auto abortedAfterClearing = Text{1223};
constexpr auto clearingDatabases = Text{817};

// A database that the register can clear alone, by commands of its own. The other way to clear databases is to send new
// sizes for them, but this clears most databases at the same time.
struct ClearableDatabase {
  const DataFile& file;
  const char* name;                 // in the log
  int number;                       // the register's number for it
  std::string_view parts = "1234";  // each is cleared by a command of its own
  char optionalPart = '\0';
  bool isNewer = false;  // a newer database, which devices::Database does not name
};

constexpr ClearableDatabase clearingOrder[] = {
    {.file = datafiles::operators, .name = "OPE", .number = 38, .parts = "12345", .isNewer = true},
    {datafiles::departments, "REP", 32},
    {datafiles::internalPlu, "PLUInt", 30},
    {datafiles::merchandiseGroups, "GRM", 37},
    {datafiles::payments, "PAY", 33},
    {datafiles::discounts, "SCM", 35},
    {datafiles::vatRates, "IVA", 34},
    {.file = datafiles::hourBands, .name = "ORA", .number = 36, .parts = "124", .optionalPart = '4'},
    {.file = datafiles::tickets, .name = "TIK", .number = 41, .isNewer = true},
    {.file = datafiles::promotions, .name = "PRM", .number = 40, .isNewer = true},
};

bool canBeCleared(const Session& session, const ClearableDatabase& database) {
  return !database.isNewer || (session.has(common::CustomerDatabases) && !session.has(common::FormatQuery));
}

void logLine(const Session& session, Text text, Progress& progress) {
  progress.addLine(session.texts[text]);
  progress.addLine(" ");
}

ResultCode clearPart(Session& session, const ClearableDatabase& database, int part) {
  constexpr int clearOperation = 21;
  if (database.isNewer)
    return sendClearingCommand(session,
                               Command(QString::number(100 * database.number + clearOperation)).add(0).add(part));
  const auto databaseId = static_cast<devices::Database>(database.number);
  return probeAfterClearing(session, session.link().databases.clear(databaseId, part));
}

// Clears a database on the register in several parts, each by a command of its own. Returns false if clearing a part
// seems to have failed. A failure to clear `database.optionalPart` is ignored. `hasMissedAnswer` says whether a part
// has already failed in this upload because the register did not answer.
bool clearDatabase(Session& session, const ClearableDatabase& database, const Step& step, bool& hasMissedAnswer,
                   ClearingTracker& clearingTracker, Progress& progress) {
  bool isComplete = true;
  bool isConfirmed = true;
  bool refusesAll = true;
  for (const char part : database.parts) {
    int code = clearPart(session, database, part - '0');
    // Without an answer, the part counts as cleared if the database now looks empty.
    if (code == Answer::TimedOut && step.database != nullptr && looksEmptyOnRegister(session, *step.database)) {
      code = 0;
      isConfirmed = false;
    }
    refusesAll = refusesAll && answerKind(code) == AnswerKind::Refused;
    if (code == 0 || part == database.optionalPart)
      continue;
    const auto letter = static_cast<char>('a' + part - '1');
    progress.addLine(QStringLiteral("    Clean %1 (%2): ").arg(database.name).arg(letter) + resultText(session, code));
    isComplete = false;
    // After one missing answer, the upload goes on, because only the answer may have been lost. After a second one, the
    // upload ends, because the user would have to wait a minute for each further part.
    if (answerKind(code) == AnswerKind::Silent && std::exchange(hasMissedAnswer, true))
      throw NoAnswerError();
  }
  if (isComplete && isConfirmed)
    clearingTracker.noteCleared(database.file);
  else if (refusesAll)
    clearingTracker.noteRefused(database.file);
  return isComplete;
}

bool clearDatabases(Session& session, Clearing clearing, const Steps& steps, ClearingTracker& clearingTracker,
                    Progress& progress) {
  bool isComplete = true;
  bool isAnnounced = false;
  bool hasMissedAnswer = false;
  for (const ClearableDatabase& database : clearingOrder) {
    const Step* const step = findStep(steps, database.file);
    if (step == nullptr || !clearingIncludes(session, *step, clearing))
      continue;
    if (step->group == Group::Databases && !std::exchange(isAnnounced, true))
      logLine(session, clearingDatabases, progress);
    clearingTracker.markInterrupted();
    isComplete = clearDatabase(session, database, *step, hasMissedAnswer, clearingTracker, progress) && isComplete;
  }
  return isComplete;
}

}  // namespace

ClearingTracker::ClearingTracker(Session& session) : session_(session) {
  // If the link to the register is lost, the program ends without running ~ClearingTracker(). So the upload counts as
  // interrupted as soon as the link closes.
  connect(&session.link(), &Link::stateChanged, this, [this] {
    if (!session_.link().isLineOpen())
      endInterruptedUpload();
  });
}

ClearingTracker::~ClearingTracker() {
  session_.clearedDatabases.clear();
  endInterruptedUpload();
}

void ClearingTracker::noteCleared(const DataFile& file) {
  session_.clearedDatabases.insert(file.abbreviation);
}

void ClearingTracker::noteClearedByFormats() {
  for (const DataFile& file : dataFiles())
    if (isClearedByFormats(session_, file))
      noteCleared(file);
}

void ClearingTracker::markInterrupted() {
  if (!std::exchange(isMarked_, true))
    addInterruptionToHistory();
}

void ClearingTracker::markComplete() {
  if (std::exchange(isMarked_, false))
    session_.log.removeFromHistoryFile(session_.texts[abortedAfterClearing],
                                       historyPathIn(session_.configurationFolder));
}

void ClearingTracker::addInterruptionToHistory() {
  session_.log.addToHistoryFile(session_.texts[abortedAfterClearing], historyPathIn(session_.configurationFolder));
}

// Moves the line about the interrupted upload to the end of the history, behind the lines about the data that were
// sent.
void ClearingTracker::endInterruptedUpload() {
  if (!isMarked_)
    return;
  markComplete();
  addInterruptionToHistory();
}

bool isClearedByFormats(const Session& session, const DataFile& file) {
  if (file == datafiles::keyboard)
    return session.has(common::TouchKeyTable);
  return file.kind == DataFile::Kind::Database && file.validityRecord != 0 && file != datafiles::barCodePlu;
}

ClearingPlan planClearing(Session& session, const Steps& stepsToSend, std::span<const Step> allSteps) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  const auto wouldBeLost = [&](const Step& step) {
    return isClearedByFormats(session, step.file) && step.isForThisModel(session) &&
           findStep(stepsToSend, step.file) == nullptr && !step.isRefusedByModel(session, TransferMode::Upload) &&
           step.registerHasDatabase(session);
  };
  if (std::ranges::none_of(stepsToSend, [&](const Step* step) { return isClearedByFormats(session, step->file); }))
    return {Clearing::AllByCommand};
  const auto blockingStep = std::ranges::find_if(allSteps, wouldBeLost);
  return blockingStep == allSteps.end() ? ClearingPlan{Clearing::ByFormatting}
                                        : ClearingPlan{Clearing::AllByCommand, &*blockingStep};
}

bool clearingIncludes(const Session& session, const Step& step, Clearing clearing) {
  if (step.file == datafiles::barCodePlu)  // every kind of clearing includes the bar-code PLUs
    return true;
  if (clearing == Clearing::ByFormatting)
    return isClearedByFormats(session, step.file);
  return std::ranges::any_of(clearingOrder, [&](const ClearableDatabase& database) {
    return database.file == step.file && (clearing == Clearing::AllByCommand || canBeCleared(session, database));
  });
}

ClearingResult clearForUpload(Session& session, Clearing clearing, const Steps& steps, ClearingTracker& clearingTracker,
                              TransferProgress& progress) {
  const ErrorContext context{.routine = "AZZERACAMPISUECR", .module = "Routine_G"};
  return attempt(session, progress, context, ClearingResult{.code = NotChecked}, [&] {
    ClearingResult result;
    if (clearing == Clearing::ByFormatting)
      result.code = clearAndFormatDatabases(session, clearingTracker, progress);
    else
      result.isComplete = clearDatabases(session, clearing, steps, clearingTracker, progress);
    if (result.code == NotReadyForFormatting)  // the log already tells the user what to do
      return result;
    if (result.code != 0)
      logLine(session, words::cannotBeLoaded, progress);
    else if (findStep(steps, datafiles::barCodePlu) != nullptr)
      result.isComplete = clearAndFormatPlu(session, clearingTracker, progress) && result.isComplete;
    return result;
  });
}

}  // namespace configurator

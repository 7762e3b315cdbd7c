#include "configurator/transfer/comparison.h"

#include <algorithm>
#include <array>

#include "common/fields.h"
#include "configurator/core/asking.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/probe.h"
#include "configurator/databases/engine/storedrecords.h"
#include "configurator/transfer/formats.h"
#include "configurator/transfer/pluformat.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"

namespace configurator {
namespace {

constexpr auto cannotBeChecked = Text{587};
constexpr auto differsFromRegister = Text{639};
constexpr std::array tooManyBarCodePlu{Text{821}, Text{822}};
constexpr auto loadAnyway = Text{823};
constexpr auto registerLacksFields = Text{2262};
constexpr std::array barCodePluLeftOut{Text{824}};
constexpr std::array barCodePluMayNotFit{Text{825}, Text{826}, Text{827}, Text{828}, Text{829}};

constexpr auto fullUploadSendsFormats = Text{1331};
constexpr auto formatsNeedAllDatabases = Text{1332};

struct ItalianMismatchText {
  const Database& database;
  std::array<const char*, 2> boxLines;
  std::array<const char*, 3> logLines;
};

constexpr auto matchFileData = "    corrispondono a quelli presenti nel file. ";
constexpr auto matchFileDataIndented = "     corrispondono a quelli presenti nel file. ";
constexpr auto abortedBoxLine = "     OPERAZIONE ABORTITA !  ";
constexpr auto abortedLeft = "           OPERAZIONE ABORTITA !  ";
constexpr auto abortedMiddle = "                     OPERAZIONE ABORTITA !";
constexpr auto abortedRight = "                       OPERAZIONE ABORTITA !  ";

// In the order in which the databases are compared. Databases without a row come last.
// clang-format off
constexpr ItalianMismatchText italianMismatchTexts[] = {
    {operators,
     {"     I dati di formattazione DB Operatori su ECR non", matchFileData},
     {"    I dati di formattazione DB Operatori su ECR non   ", matchFileData, abortedMiddle}},
    {customerAccounts,
     {"     I dati di formattazione DB Clienti su ECR non", matchFileData},
     {"    I dati di formattazione DB Clienti su ECR non   ", matchFileData, abortedMiddle}},
    {departments,
     {"     I dati di formattazione DB Reparti su ECR non", matchFileData},
     {"    I dati di formattazione DB Reparti su ECR non   ", matchFileData, abortedMiddle}},
    {internalPlu,
     {"    I dati di formattazione DB PLU Interni su ECR non   ", matchFileData},
     {"    I dati di formattazione DB PLU Interni su ECR non", matchFileData, abortedRight}},
    {vatRates,
     {"     I dati di formattazione DB Aliquote IVA su ECR non   ", matchFileDataIndented},
     {"    I dati di formattazione DB IVA su ECR non", matchFileData, abortedRight}},
    {payments,
     {"     I dati di formattazione DB Forme di Pagamento su ECR non   ", matchFileDataIndented},
     {"    I dati di formattazione DB Forme Pagamento su ECR", "    non corrispondono a quelli presenti nel file. ",
      abortedLeft}},
    {discounts,
     {"     I dati di formattazione DB Sconti e Maggiorazioni su ECR non   ", matchFileDataIndented},
     {"    I dati di formattazione DB SC-MAG su ECR non", matchFileData, abortedLeft}},
    {merchandiseGroups,
     {"     I dati di formattazione DB GRUPPI MERCEOLOGICI su ECR non   ", matchFileDataIndented},
     {"    I dati di formattazione DB GRUPPI Merceologici su", "    ECR non corrispondono a quelli presenti nel file. ",
      abortedLeft}},
    {hourBands,
     {"     I dati di formattazione DB ORARI su ECR non   ", matchFileDataIndented},
     {"    I dati di formattazione DB ORARI su ECR non", matchFileData, abortedLeft}},
    {promotions,
     {"     I dati di formattazione DB Promozioni su ECR non", matchFileData},
     {"    I dati di formattazione DB Promozioni su ECR non   ", matchFileData, abortedMiddle}},
    {tickets,
     {"     I dati di formattazione DB Tickets su ECR non", matchFileData},
     {"    I dati di formattazione DB Tickets su ECR non   ", matchFileData, abortedMiddle}},
};
// clang-format on

struct Message {
  QStringList boxLines;
  QStringList logLines;
};

Message messageOf(const QStringList& lines) {
  Message message{.boxLines = lines, .logLines = {}};
  for (const QString& line : lines)
    message.logLines += "    " + line;
  return message;
}

QString databaseCaption(const Session& session, const Step& step) {
  return "DB " + session.texts.trimmed(step.file.name);
}

Message notCheckedMessage(const Session& session, const Step& step) {
  return messageOf({databaseCaption(session, step) + " :", session.texts[cannotBeChecked]});
}

const ItalianMismatchText* italianMismatchText(const Step* step) {
  return std::ranges::find(italianMismatchTexts, step->database,
                           [](const ItalianMismatchText& each) { return &each.database; });
}

// The message that a database does not fit into the register. For most databases it begins with fixed Italian lines,
// which are the same in every language. Users of other languages can read the meaning below these lines.
Message mismatchMessage(const Session& session, const Step& step) {
  Message message;
  if (const ItalianMismatchText* const italianText = italianMismatchText(&step);
      italianText != std::end(italianMismatchTexts))
    message = {.boxLines = {italianText->boxLines[0], italianText->boxLines[1], abortedBoxLine},
               .logLines = {italianText->logLines[0], italianText->logLines[1], italianText->logLines[2]}};
  if (session.language == common::Language::Italian && !message.boxLines.isEmpty())
    return message;
  const Texts& texts = session.texts;
  const Message translation = messageOf({{},
                                         databaseCaption(session, step) + " (" + texts[words::formatData] + ')',
                                         texts[differsFromRegister],
                                         texts[words::wasCancelled]});
  message.boxLines += translation.logLines;
  message.logLines += translation.logLines;
  return message;
}

// Describes a text that the register cannot store, for example "12 Description: FRESH BREAD". If the text is secret,
// only its record and field are named.
QString describeUnstorableText(const Session& session, const Database& database, const UnstorableText& unstorableText) {
  const QString caption = captionText(session.texts, unstorableText.field.caption).trimmed();
  const QString text = unstorableText.field.content.isSecret ? QString() : session.texts[colon] + unstorableText.text;
  return addressText(database, unstorableText.address) + ' ' + caption + text;
}

// Returns up to two lines that explain why a database does not fit into the register. One line names a text that the
// register cannot keep. The other line says that the register takes over the sizes of the configuration only if all
// databases are uploaded.
QStringList explainMismatch(const Session& session, const ClearingPlan& plan, const Database& database,
                            const std::optional<UnstorableText>& unstorableText) {
  const Texts& texts = session.texts;
  QStringList lines;
  if (unstorableText)
    lines += texts[words::doesNotFitRegister] + ' ' + describeUnstorableText(session, database, *unstorableText);
  if (plan.blockingStep != nullptr)
    lines += platform::fileExists(plan.blockingStep->file.path(session))
                 ? texts[fullUploadSendsFormats]
                 : texts[formatsNeedAllDatabases] + plan.blockingStep->file.fileName();
  return lines;
}

void reportFailure(const Step& step, const Message& message, TransferProgress& progress) {
  for (const QString& line : message.logLines)
    progress.addLine(line);
  progress.addLine(" ");
  progress.showStepState(step, StepState::Failed);
  platform::boxes::critical(message.boxLines.join(u'\n'));
}

// Tells the user why the step's data do not fit. Returns the result code with which the upload ends.
ResultCode reportMismatch(const Session& session, const Step& step, const QStringList& reasons,
                          TransferProgress& progress) {
  Message message = mismatchMessage(session, step);
  const Message explanation = messageOf(reasons);
  message.boxLines += explanation.boxLines;
  message.logLines += explanation.logLines;
  reportFailure(step, message, progress);
  return step.mismatchCode;
}

// Returns the steps whose data checkDatabasesFit() compares with the register. Indirect-access keys and touch keys are
// compared only if the register's databases get new sizes.
Steps stepsToCompare(const Steps& steps, bool withKeys) {
  Steps result;
  std::ranges::copy_if(steps, std::back_inserter(result), [withKeys](const Step* step) {
    return step->database != nullptr && (withKeys || step->mover == nullptr);
  });
  std::ranges::stable_sort(result, {}, italianMismatchText);
  return result;
}

void addUnsupportedFields(const Session& session, const Step& step, const QStringList& captions, DataLosses& losses) {
  if (!captions.isEmpty())
    losses.push_back({&step, session.texts[registerLacksFields] + captions.join(", ")});
}

ResultCode checkDatabasesFit(Session& session, const ClearingPlan& plan, const Steps& steps, DataLosses& losses,
                             TransferProgress& progress) {
  const bool willBeFormatted = plan.clearing == Clearing::ByFormatting;
  for (const Step* const step : stepsToCompare(steps, willBeFormatted)) {
    const Database& database = *step->database;
    const StoredRecords records(session, database);
    const std::optional<Format> registerFormat =
        willBeFormatted ? plannedFormat(session, database, records.format()) : formatOrWarn(session, database);
    if (!registerFormat) {
      reportFailure(*step, notCheckedMessage(session, *step), progress);
      return step->mismatchCode;
    }
    const std::optional<UnstorableText> unstorableText =
        findUnstorableText(session, database, records, *registerFormat);
    if (unstorableText || compareFormats(database, records.format(), *registerFormat) != 0)
      return reportMismatch(session, *step, explainMismatch(session, plan, database, unstorableText), progress);
    QStringList captions;
    for (const Field* field : findUnsupportedFields(database, records, *registerFormat))
      captions += captionText(session.texts, field->caption).trimmed();
    addUnsupportedFields(session, *step, captions, losses);
  }
  return 0;
}

// Whether the register's memory is large enough for the configuration's bar-code PLUs.
bool hasRoomForBarCodePlu(Session& session) {
  const devices::Answer answer = askRegister(session, common::Command("3102").add(7));
  // If the register does not report the size of its memory, the PLUs are sent anyway, and the register stores as many
  // as it can.
  return !answer.isSuccess() ||
         platform::parseNumber(answer[3]) >= PluFiles(session.configurationFolder).memoryNeeded();
}

bool confirmSendingTooManyPlu(const Session& session, Progress& progress) {
  const Texts& texts = session.texts;
  const auto addLines = [&](std::span<const Text> lines) {
    for (const Text line : lines)
      progress.addLine(texts[line]);
  };
  const QString question = texts.lines({tooManyBarCodePlu[0], tooManyBarCodePlu[1], loadAnyway});
  const bool isConfirmed = platform::boxes::askToConfirm(question, platform::boxes::Icon::Critical);
  addLines(tooManyBarCodePlu);
  isConfirmed ? addLines(barCodePluMayNotFit) : addLines(barCodePluLeftOut);
  progress.addLine(" ");
  return isConfirmed;
}

// Checks whether the bar-code PLUs fit into the register. Returns 0 if the upload can go on. If the PLUs need more
// memory than the register has, the user decides whether to send them anyway. If he declines, their step is removed
// from `stepsToSend`, and the upload goes on without them.
ResultCode preparePluStep(Session& session, Steps& stepsToSend, DataLosses& losses, TransferProgress& progress) {
  const Step* const step = findStep(stepsToSend, datafiles::barCodePlu);
  if (step == nullptr)
    return 0;
  if (!hasRoomForBarCodePlu(session) && !confirmSendingTooManyPlu(session, progress)) {
    progress.showStepState(*step, StepState::Skipped);
    std::erase(stepsToSend, step);
    return 0;
  }
  const PluFit fit = checkPluFormat(session);
  addUnsupportedFields(session, *step, fit.unsupportedFields, losses);
  return fit.mismatch.isEmpty() ? 0 : reportMismatch(session, *step, fit.mismatch, progress);
}

// Asks whether to go on although the register lacks fields for which the configuration has values.
bool confirmLosses(const Session& session, const DataLosses& losses, Progress& progress) {
  const Texts& texts = session.texts;
  QStringList lines;
  for (const DataLoss& loss : losses)
    lines += databaseCaption(session, *loss.step) + texts[colon] + loss.text;
  if (losses.empty() ||
      platform::boxes::askToConfirm(lines.join(u'\n') + "\n\n" + texts[words::goOn], platform::boxes::Icon::Warning))
    return true;
  for (const QString& line : lines << texts[words::wasCancelled])
    progress.addLine("    " + line);
  return false;
}

}  // namespace

ResultCode checkFit(Session& session, const ClearingPlan& plan, Steps& stepsToSend, DataLosses& losses,
                    TransferProgress& progress) {
  const ErrorContext context{.routine = "VERIFICACONGRUENZADBFILE_ECR", .module = "Routine_G"};
  return attempt(session, progress, context, NotChecked, [&] {
    int result = checkDatabasesFit(session, plan, stepsToSend, losses, progress);
    if (result == 0)
      result = preparePluStep(session, stepsToSend, losses, progress);
    return result != 0 || confirmLosses(session, losses, progress) ? result : UserDeclined;
  });
}

}  // namespace configurator

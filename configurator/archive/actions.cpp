#include "configurator/archive/actions.h"

#include <algorithm>

#include "configurator/configurations/archive.h"
#include "configurator/configurations/modelnames.h"
#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/mover.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/barcodes/plusendingwindow.h"
#include "configurator/databases/engine/storedrecords.h"
#include "configurator/import/copywindow.h"
#include "configurator/import/exchangewindow.h"
#include "configurator/settings/shops.h"
#include "configurator/shell/busynotice.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/formats.h"
#include "platform/blanks.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace configurator {
namespace {

using platform::ErrorNumber;
using platform::RunTimeError;

constexpr auto checkingFiles = Text{82};
constexpr auto askNewName = Text{626};
constexpr auto sameName = Text{627};
constexpr auto registerNotReady = Text{630};
constexpr auto thenRepeat = Text{634};
constexpr auto folderInUse = Text{641};
constexpr auto errorInCommand = Text{642};
constexpr auto notCreated = Text{669};
constexpr auto notRecycled = Text{1711};
constexpr auto nameTooLong = Text{1740};
constexpr auto totalsAreReset = Text{2255};
constexpr auto stockIsReset = Text{2256};
constexpr auto configurationIsGone = Text{2270};

constexpr std::initializer_list<Text> validityFileMissingForUpload = {Text{583}, Text{584}, Text{635}};
constexpr std::initializer_list<Text> validityFileMissing = {Text{583}, Text{584}};
constexpr std::initializer_list<Text> zReportsToRun = {Text{631}, Text{632}, Text{633}};
constexpr std::initializer_list<Text> noBarCodePlu = {Text{636}, Text{637}};
constexpr std::initializer_list<Text> barCodePluDiffer = {Text{638}, Text{639}, Text{640}, Text{1423}};
constexpr std::initializer_list<Text> askToReplace = {Text{665}, Text{666}, Text{562}};
constexpr std::initializer_list<Text> askDownloadName = {Text{688}, Text{689}};

// Returns whether the configuration has a ConfInfo.DAT. If the file is missing, shows the message.
bool checkValidityFile(const Session& session, std::initializer_list<Text> missingMessage) {
  const bool isPresent = platform::fileExists(datafiles::validityPathIn(session.configurationFolder));
  if (!isPresent)
    platform::boxes::critical(session.texts.lines(missingMessage));
  return isPresent;
}

// Checks the configuration's files and upgrades old ones. If the files cannot be used, tells the user what is wrong and
// returns false.
bool upgradeConfiguration(ActionContext& context) {
  const platform::BusyScope busy(context.window);
  const BusyNotice notice(context.session, context.window, checkingFiles);
  return checkAndUpgradeFiles(context.session) == 0;
}

void openTransferWindow(ActionContext& context, TransferMode mode) {
  context.session.transferMode = mode;
  context.window.open(Editor::Transfer);
  if (context.window.isEnabled())  // the transfer window did not open
    context.session.transferMode = TransferMode::Idle;
}

void openConfiguration(ActionContext& context, const QString& configurationName) {
  context.session.configurationFolder = configurationFolder(configurationName);
  context.session.limits.sizes = {};  // drops the sizes of the previous configuration or of a register
  context.session.limits.currencyCount = 0;
  loadMinDescriptionLengths(context.session);
  const bool isUsable = checkValidityFile(context.session, validityFileMissing) && upgradeConfiguration(context);
  endPendingAction(context);
  if (isUsable)
    context.window.setOpenConfiguration(configurationName);
}

void deletePermanently(ActionContext& context, const QString& folder) {
  constexpr int deletionDelay = 9000;  // another program that has just looked into the folder may still keep it open
  emptyConfiguration(folder);
  const platform::BusyScope busy(context.window);
  const BusyNotice notice(context.session, context.window, words::pleaseWait, BusyNotice::Indicator::Animation);
  platform::waitWithEvents(deletionDelay);
  removeConfiguration(folder);
}

void recycleOrDelete(ActionContext& context, const QString& configurationName) {
  const QString folder = configurationFolder(configurationName);
  const RecycleResult result = recycleConfiguration(folder);
  const auto confirmDeletion = [&] {
    return platform::boxes::askToConfirm(context.session.texts[notRecycled], platform::boxes::Icon::Warning,
                                         configurationName);
  };
  if (result == RecycleResult::NoBin || (result == RecycleResult::Failed && confirmDeletion()))
    deletePermanently(context, folder);
  endPendingAction(context);
}

// Returns what is wrong with a name that the user typed for a configuration; empty if nothing is. If data of `newModel`
// are to replace an existing configuration of this name, the model of that configuration must be able to use them.
QString nameFault(const Session& session, const QString& name, const QString& newModel = {}) {
  constexpr int maxNameLength = 100;  // leaves room for the rest of a file's path
  if (!isValidConfigurationName(name))
    return session.texts[words::invalidName];
  if (name.size() > maxNameLength)
    return session.texts[nameTooLong];
  const QString folder = configurationFolder(name);
  platform::recoverInterruptedCommit(folder);
  const bool isForeign = isForOtherModel(session, folder) || rejectsDataOf(modelOfData(folder), newModel);
  return isForeign ? otherModelMessage(session.texts) : QString();
}

QString askForName(const QString& nameQuestion, const platform::boxes::Validator& validator,
                   const QString& initialName = {}) {
  return platform::boxes::askUntilValid(nameQuestion, {}, initialName, validator, platform::boxes::Icon::Information);
}

void duplicate(ActionContext& context, const QString& sourceName) {
  const Texts& texts = context.session.texts;
  const auto validator = [&](const QString& copyName) {
    if (platform::trimBlanks(copyName).compare(sourceName, Qt::CaseInsensitive) == 0)
      return texts[sameName];
    const QString fault = nameFault(context.session, copyName);
    return fault.isEmpty() && platform::folderExists(configurationFolder(copyName)) ? texts[folderInUse] : fault;
  };
  const QString copyName = askForName(texts[askNewName], validator);
  if (copyName.isNull())
    return;
  // The copy is for another customer, who has sold nothing yet and has a stock of his own.
  bool hadTotals = false;
  bool hadStock = false;
  duplicateConfiguration(context.session, sourceName, copyName, [&](const QString& folder) {
    hadTotals = resetTotals(folder);
    for (const Database* const database : {&departments, &internalPlu, &barCodePlu})
      hadStock = resetStock(folder, *database) || hadStock;
  });
  for (const auto& [wasReset, message] : {std::pair(hadTotals, totalsAreReset), {hadStock, stockIsReset}})
    if (wasReset)
      context.session.log.addToHistoryFile(texts[message], historyPathIn(configurationFolder(copyName)));
  endPendingAction(context);
}

// Opens the transfer window for an upload. If the register is not ready for it, tells the user which Z reports he must
// run first.
void openUpload(ActionContext& context, const QString& configurationName) {
  Session& session = context.session;
  const RegisterFacts::ZReportStates& zReports = session.registerFacts.zReports;
  if (!session.ignoresPendingZReports && (zReports.Z10 != 1 || zReports.Z20 != 1)) {
    const Texts& texts = session.texts;
    return platform::boxes::information(texts[registerNotReady] + "\n\n" + texts.lines(zReportsToRun) + "\n\n" +
                                        texts[thenRepeat]);
  }
  session.configurationFolder = configurationFolder(configurationName);
  context.window.setConfigurationToUpload(configurationName);
  const bool isUsable = checkValidityFile(session, validityFileMissingForUpload) && upgradeConfiguration(context);
  endPendingAction(context);
  if (isUsable)
    openTransferWindow(context, TransferMode::Upload);
}

void openPluSendingWindow(ActionContext& context, const QString& configurationName) {
  Session& session = context.session;
  const Texts& texts = session.texts;
  session.configurationFolder = configurationFolder(configurationName);
  context.window.setConfigurationToUpload(configurationName);
  if (!checkValidityFile(session, validityFileMissingForUpload))
    return endPendingAction(context);
  if (!upgradeConfiguration(context))
    return;
  if (const int code = session.link().checkSameRegister(); code != 0)
    return platform::boxes::critical(resultText(session, words::errorPrefix, code));
  if (!platform::fileExists(datafiles::barCodePlu.path(session)))
    return platform::boxes::information(texts.lines(noBarCodePlu));
  const PluFiles files(session.configurationFolder);
  endPendingAction(context);
  const int result = checkPluFitRegister(session, files);
  if (result == 0)
    PluSendingWindow(session, &context.window).showModal();
  else if (result != NotChecked)
    platform::boxes::critical(texts.lines(barCodePluDiffer));
}

void acceptConfiguration(ActionContext& context, const QString& configurationName) {
  context.session.configurationFolder = configurationFolder(configurationName);
  endPendingAction(context);
}

void openExportWindow(ActionContext& context, const QString& configurationName) {
  acceptConfiguration(context, configurationName);
  ExchangeWindow(context.session, ExchangeWindow::Task::ExportConfiguration, &context.window).showModal();
}

void openCsvImportWindow(ActionContext& context, const QString& configurationName) {
  acceptConfiguration(context, configurationName);
  if (checkValidityFile(context.session, validityFileMissing))
    ExchangeWindow(context.session, ExchangeWindow::Task::ImportCsv, &context.window).showModal();
}

void openDatabaseCopyWindow(ActionContext& context, const QString& configurationName) {
  acceptConfiguration(context, configurationName);
  if (checkValidityFile(context.session, validityFileMissing))
    CopyWindow(context.session, &context.window).showModal();
}

using enum ArchiveAction;

constexpr Action actions[] = {
    {Open, "open", Text{664}, {}, openConfiguration},
    {Delete, "delete", Text{616}, Text{620}, recycleOrDelete, true},
    {Duplicate, "duplicate", Text{616}, Text{621}, duplicate},
    {Export, "export", Text{616}, Text{619}, openExportWindow},
    {UploadToRegister, "upload", Text{690}, {}, openUpload},
    {SendChosenPlu, "barcode", Text{691}, {}, openPluSendingWindow},
    {ImportCsv, "barcode", Text{616}, Text{618}, openCsvImportWindow},
    {ImportArchive, "barcode", Text{616}, Text{618}, openDatabaseCopyWindow},
};

void showFailure(ActionContext& context, const RunTimeError& error) {
  Session& session = context.session;
  const Texts& texts = session.texts;
  if (error.is(ErrorNumber::PathAccess) || error.is(ErrorNumber::FileAlreadyOpen))
    return platform::boxes::information(texts[folderInUse]);
  const QString actionNumber = platform::withLeadingBlank(int(session.archiveAction));
  const QString errorNumber = platform::withLeadingBlank(error.number());
  context.window.messageList->add("Err =" + errorNumber + " in modulo COMMAND2 ; Tipo comando =" + actionNumber);
  report(
      session,
      {.routine = "COMMAND2_CLICK", .module = "Main", .box = ErrorContext::Box::None, .traceSeparator = " nel modulo "},
      error);
  platform::boxes::critical(texts[errorInCommand] + actionNumber + " !\n Err = " + errorNumber);
}

// Creates the configuration's folder unless it exists. Then opens the transfer window, which writes the configuration
// into this folder.
void fillConfiguration(ActionContext& context, const char* routine, const QString& nameQuestion, TransferMode mode) {
  Session& session = context.session;
  const Texts& texts = session.texts;
  const bool isNew = mode == TransferMode::NewConfiguration;
  // A download need not suit the model whose data it replaces: a VELMORA 4200 may have imported its configuration from
  // a VTAP.
  const auto validator = [&](const QString& name) {
    return isNew && platform::trimBlanks(name).isEmpty()
               ? QString()
               : nameFault(session, name, isNew ? session.modelName : QString());
  };
  // Asks whether a new configuration may replace an existing one of the same name. Returns true at once for a download,
  // because the transfer window asks before it replaces data.
  const auto confirmReplacement = [&](const QString& name) {
    return !isNew || !platform::folderExists(configurationFolder(name)) ||
           platform::boxes::askToConfirm(texts.lines(askToReplace), platform::boxes::Icon::Warning);
  };
  try {
    QString name;
    do {
      name = askForName(nameQuestion, validator, name);
      if (platform::trimBlanks(name).isEmpty())
        return;
    } while (!confirmReplacement(name));
    const QString folder = configurationFolder(name);
    createConfigurationFolder(session, folder);
    session.configurationFolder = folder;
    openTransferWindow(context, mode);
  } catch (const RunTimeError& error) {
    report(session, {.routine = routine, .module = "Main", .box = ErrorContext::Box::None, .traceSeparator = " in "},
           error);
    platform::boxes::critical(texts[notCreated] + platform::withLeadingBlank(error.number()));
  }
}

}  // namespace

const Action* findAction(ArchiveAction kind) {
  const auto* const action = std::ranges::find(actions, kind, &Action::kind);
  return action == std::end(actions) ? nullptr : action;
}

void endPendingAction(ActionContext& context) {
  context.session.archiveAction = ArchiveAction::None;
  context.window.refresh();
}

void runPendingAction(ActionContext& context, const QString& configurationName) {
  const Action* const action = findAction(context.session.archiveAction);
  if (action == nullptr)
    return;
  if (configurationName.isEmpty())
    return platform::boxes::information(context.session.texts[words::noneChosen]);
  // Another program may have renamed or deleted the folder since the configurations were listed.
  if (!platform::folderExists(configurationFolder(configurationName)))
    return platform::boxes::information(context.session.texts[configurationIsGone]);
  try {
    action->run(context, configurationName);
  } catch (const NoAnswerError&) {
    platform::boxes::critical(noAnswerText(context.session));
  } catch (const RunTimeError& error) {
    showFailure(context, error);
  }
}

void createConfiguration(ActionContext& context) {
  const Texts& texts = context.session.texts;
  if (defaultConfigurationName(context.session).isEmpty())
    return platform::boxes::information(texts[words::notForThisModel]);
  fillConfiguration(context, "AggancioNuovoCliente", texts[askNewName], TransferMode::NewConfiguration);
}

void downloadConfiguration(ActionContext& context) {
  fillConfiguration(context, "ScaricaConfigurazioneDaECR", context.session.texts.lines(askDownloadName),
                    TransferMode::Download);
}

void removeUnfilledFolder(Session& session) {
  const QString folder = std::exchange(session.createdFolder, {});
  const ErrorContext context{.routine = "AGGIORNAELENCO", .module = "Routine_G", .box = ErrorContext::Box::None};
  attempt(session, context, [&] {
    if (!folder.isEmpty() && platform::folderExists(folder))
      removeIfUnfilled(folder);
  });
}

}  // namespace configurator

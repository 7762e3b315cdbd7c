#include "configurator/import/exchangejob.h"

#include <QDir>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "configurator/configurations/archive.h"
#include "configurator/configurations/modelnames.h"
#include "configurator/core/messages.h"
#include "configurator/transfer/configurationcheck.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/disk.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;
using platform::RunTimeError;

constexpr auto modelInUse = Text{580};
constexpr auto sameFolder = Text{581};
constexpr auto configurationIs = Text{582};
constexpr auto replaceTarget = Text{586};
constexpr auto operationFailed = Text{589};
constexpr auto notCreated = Text{591};
constexpr auto notCleared = Text{592};
constexpr auto fileCopied = Text{602};
constexpr auto noConfiguration = Text{1408};
constexpr auto exclamationMark = Text{1582};
constexpr auto exclamationInList = Text{1583};
constexpr std::initializer_list<Text> validityFileMissing = {Text{583}, Text{584}, Text{587}, Text{585}};

void inform(const Texts& texts, const QString& text) {
  boxes::information("\n      " + text + texts[exclamationMark] + "                 \n");
}

}  // namespace

ExchangeJob::ExchangeJob(Session& session, platform::Window& window, ReportList& report)
    : session_(session), texts_(session.texts), window_(window), report_(report) {}

void ExchangeJob::exportTo(const QString& chosenFolder, const QString& configurationName) {
  isImport_ = false;
  const bool isEarlierExport =
      folderName(chosenFolder).compare(configurationName, Qt::CaseInsensitive) == 0 && holdsConfiguration(chosenFolder);
  run(configurationFolder(configurationName),
      isEarlierExport ? chosenFolder : QDir(chosenFolder).filePath(configurationName),
      &ExchangeJob::exportConfiguration);
}

void ExchangeJob::importFrom(const QString& sourceFolder, const QString& targetConfiguration) {
  isImport_ = true;
  run(sourceFolder, configurationFolder(targetConfiguration), &ExchangeJob::importConfiguration);
}

void ExchangeJob::run(const QString& source, const QString& target, void (ExchangeJob::*body)()) {
  source_ = source;
  target_ = target;
  phase_ = Phase::None;
  try {
    (this->*body)();
  } catch (const RunTimeError& error) {
    showError(error);
  }
}

void ExchangeJob::exportConfiguration() {
  platform::recoverInterruptedCommit(source_);
  if (!checkModelAndLanguage(source_))
    return;
  report_.clear();
  if (!checkTargetDiffers() || !checkTargetModel(source_))
    return;
  addTargetToReport();
  session_.configurationFolder = source_;
  if (checkValidityFile(source_) && upgradeConfiguration())
    copyToTarget(source_);
}

// Checks and imports a copy of the source folder, because the check updates old files and the source must not change.
// The copy lies in a new temporary folder, not in a fixed folder of the program: the user could have chosen that very
// folder as the source.
void ExchangeJob::importConfiguration() {
  report_.clear();
  if (!checkTargetDiffers())
    return;
  if (isReservedForDefaults(folderName(target_)))
    return showRefusal(texts_[words::invalidName]);
  addTargetToReport();
  if (!holdsConfiguration(source_))
    return showRefusal(texts_[noConfiguration]);
  const QTemporaryDir temporaryDir;
  if (!temporaryDir.isValid())
    throw RunTimeError(platform::ErrorNumber::PathAccess);
  const QString copyFolder = temporaryDir.path();
  const platform::ScratchFolder scratchFolder(copyFolder);
  {
    const platform::BusyScope busy(window_);
    for (const ConfigurationFile& file : configurationFilesToCopy(source_))
      platform::copyFile(file.path, copyFolder + '/' + file.name);
  }
  if (!checkModelAndLanguage(copyFolder) || !checkValidityFile(copyFolder))
    return;
  if (!checkTargetModel(copyFolder))
    return;
  // Adds Ref.txt, which names the register's model, if the configuration lacks this file. Without Ref.txt, the program
  // might not list the imported configuration.
  if (compareModelCodeFile(session_, copyFolder) == ModelMatch::Unknown)
    writeModelCodeFile(session_, copyFolder);
  const QScopedValueRollback<QString> rollback(session_.configurationFolder, copyFolder);
  if (upgradeConfiguration())
    copyToTarget(copyFolder);
}

bool ExchangeJob::checkTargetDiffers() {
  const bool isSame = isSameFolder(source_, target_);
  if (isSame)
    report_.add(texts_[sameFolder]);
  return !isSame;
}

// Refuses to replace a configuration for another model or language. For example, a customer may have registers of two
// models, and a configuration of the same name for each.
bool ExchangeJob::checkTargetModel(const QString& fromFolder) {
  platform::recoverInterruptedCommit(target_);
  const bool isForeign = (isImport_ ? isForOtherModel(session_, target_) : isBackupForOtherModel(session_, target_)) ||
                         rejectsDataOf(modelOfData(target_), modelOfData(fromFolder));
  if (isForeign)
    showRefusal(otherModelMessage(texts_));
  return !isForeign;
}

void ExchangeJob::addTargetToReport() {
  report_.addLines({" ", texts_[configurationIs], ' ' + folderName(target_), " "});
}

bool ExchangeJob::checkModelAndLanguage(const QString& folder) {
  const ConfigurationMatch match = compareModelAndLanguage(session_, folder);
  if (match == ConfigurationMatch::Same)
    return true;
  const QString language =
      isImport_ && match == ConfigurationMatch::OtherLanguage ? " - " + session_.languageCode() : QString();
  report_.addLines({texts_[words::ofAnotherModel], texts_[modelInUse] + session_.modelName + language});
  boxes::information('\n' + texts_[words::operationCancelled] + " !            \n");
  addCancellationToReport();
  return false;
}

bool ExchangeJob::checkValidityFile(const QString& folder) {
  const bool isPresent = platform::fileExists(datafiles::validityPathIn(folder));
  if (!isPresent)
    report_.addLines(texts_.lines(validityFileMissing).split(u'\n'));
  return isPresent;
}

bool ExchangeJob::upgradeConfiguration() {
  const bool isUsable = [this] {
    const platform::BusyScope busy(window_);
    return checkAndUpgradeFiles(session_) == 0;
  }();
  if (!isUsable)
    showCancellation();
  return isUsable;
}

void ExchangeJob::copyToTarget(const QString& fromFolder) {
  const bool isNew = !QFileInfo::exists(platform::pathOnDisk(target_));
  if (!isNew && !boxes::askToConfirm(texts_[replaceTarget], boxes::Icon::Question))
    return showCancellation();
  phase_ = isNew ? Phase::Creating : Phase::Clearing;
  if (isNew)
    platform::createNewFolder(target_);
  const QStringList filesToDelete = targetFilesToDelete(fromFolder);
  phase_ = Phase::None;

  const bool isCopied = copyConfigurationFiles(fromFolder, filesToDelete);
  if (!isCopied && isNew)
    QDir().rmdir(platform::pathOnDisk(target_));
  inform(texts_, texts_[isCopied ? words::operationCompleted : operationFailed]);
  report_.addLines({" ", isCopied ? texts_[words::operationCompleted] + texts_[exclamationMark]
                                  : texts_[operationFailed] + texts_[exclamationInList]});
}

// Returns the files in the target folder that the copied configuration replaces: all that belong to a configuration,
// except the history. Notes are replaced only if the copied configuration has notes.
QStringList ExchangeJob::targetFilesToDelete(const QString& fromFolder) const {
  platform::recoverInterruptedCommit(target_);
  const bool hasNotes = platform::fileExists(fromFolder + '/' + datafiles::notesFileName);
  QStringList names = platform::fileNamesIn(target_);
  names.removeIf([hasNotes](const QString& name) {
    return !isConfigurationFile(name) ||
           (!hasNotes && name.compare(datafiles::notesFileName, Qt::CaseInsensitive) == 0);
  });
  for (const QString& name : names)
    if (!QFileInfo(platform::pathOnDisk(target_ + '/' + name)).isWritable())
      throw RunTimeError(platform::ErrorNumber::PermissionDenied);
  return names;
}

bool ExchangeJob::copyConfigurationFiles(const QString& fromFolder, const QStringList& filesToDelete) {
  QString currentPath;
  QStringList lines;
  try {
    const platform::BusyScope busy(window_);
    window_.repaintNow();
    platform::FileTransaction transaction(target_);
    for (const QString& name : filesToDelete)
      transaction.addDeletion(name);
    for (const ConfigurationFile& file : configurationFilesToCopy(fromFolder)) {
      currentPath = source_ + '/' + file.name;
      transaction.addFile(file.name, platform::readFile(file.path));
      if (file.caption.number != 0)
        lines += texts_[fileCopied] + texts_[colon] + platform::toUpperAnsi(texts_.trimmed(file.caption)) + '.';
    }
    currentPath = target_;
    transaction.commit();
  } catch (const RunTimeError& error) {
    showCopyError(error, currentPath);
    return false;
  }
  report_.addLines(lines);
  session_.log.addToHistoryFile("Import Configurazione (da " + QDir::toNativeSeparators(source_) + " )",
                                historyPathIn(target_));
  return true;
}

void ExchangeJob::showRefusal(const QString& reason) {
  boxes::information(reason);
  addCancellationToReport();
}

void ExchangeJob::addCancellationToReport() {
  report_.addLines({" ", ' ' + texts_.trimmed(words::operationCancelled) + texts_[exclamationInList]});
}

void ExchangeJob::showCancellation() {
  inform(texts_, "  " + texts_.trimmed(words::operationCancelled));
  addCancellationToReport();
}

void ExchangeJob::showCopyError(const RunTimeError& error, const QString& file) {
  const QString errorNumber = platform::withLeadingBlank(error.number());
  const QString location = "in modulo COPIAUNACONFIGURAZIONE (Archivi)";
  const QString line = texts_[words::errorPrefix] + errorNumber + ' ' + location + '.';
  session_.log.trace(line + "   " + QDir::toNativeSeparators(file));
  boxes::critical(moduleErrorText(error, location));
  session_.log.addToMessageList(" Err =" + errorNumber + "  " + location);
  session_.log.trace(line);
}

void ExchangeJob::showError(const RunTimeError& error) {
  if (phase_ != Phase::None)
    boxes::information('\n' + texts_[phase_ == Phase::Creating ? notCreated : notCleared] + "               " +
                       texts_.trimmed(words::operationCancelled) + " !\n");
  session_.log.addToMessageList(" Err =" + platform::withLeadingBlank(error.number()) +
                                "  in modulo COMMAND1_CLICK (Archivi)");
  report(session_, traceOnly("COMMAND1_CLICK", "Archivi", " in modulo "), error);
  report_.addLines({" ", error.description(), texts_[operationFailed] + texts_[exclamationInList]});
}

}  // namespace configurator

#include "configurator/import/exchangejob.h"

#include <QDir>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "configurator/configurations/archive.h"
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
constexpr auto failed = Text{589};
constexpr auto notCreated = Text{591};
constexpr auto notCleared = Text{592};
constexpr auto fileCopied = Text{602};
constexpr auto noConfiguration = Text{1408};
constexpr auto exclamation = Text{1582};
constexpr auto exclamationInList = Text{1583};
constexpr std::initializer_list<Text> noValidityFile = {Text{583}, Text{584}, Text{587}, Text{585}};

void informWithExclamationMark(const Texts& texts, const QString& text) {
  boxes::information("\n      " + text + texts[exclamation] + "                 \n");
}

}  // namespace

ExchangeJob::ExchangeJob(Session& session, platform::Window& window, ReportList& report)
    : session_(session), texts_(session.texts), window_(window), report_(report) {}

void ExchangeJob::exportTo(const QString& parentFolder, const QString& configurationName) {
  importing_ = false;
  run(configurationFolder(configurationName), QDir(parentFolder).filePath(configurationName),
      &ExchangeJob::exportConfiguration);
}

void ExchangeJob::importFrom(const QString& sourceFolder, const QString& targetConfiguration) {
  importing_ = true;
  run(sourceFolder, configurationFolder(targetConfiguration), &ExchangeJob::importConfiguration);
}

void ExchangeJob::run(const QString& source, const QString& target, void (ExchangeJob::*steps)()) {
  source_ = source;
  target_ = target;
  phase_ = Phase::None;
  try {
    (this->*steps)();
  } catch (const RunTimeError& error) {
    reportError(error);
  }
}

void ExchangeJob::exportConfiguration() {
  platform::recoverInterruptedCommit(source_);
  if (!checkModelAndLanguage(source_))
    return;
  report_.clear();
  if (!checkTargetDiffers() || refuseForeignTarget())
    return;
  addTargetToReport();
  session_.configurationFolder = source_;
  if (checkValidityFile(source_) && checkAndUpgrade())
    copyToTarget(source_);
}

// Checks and imports a copy of the source folder, because the check updates old files and the source must not change.
// The copy goes into a new temporary folder. A fixed folder of the program could be the very folder that the user has
// chosen as the source.
void ExchangeJob::importConfiguration() {
  report_.clear();
  if (!checkTargetDiffers())
    return;
  if (isReservedForDefaults(folderName(target_)))
    return showRefusal(texts_[words::invalidName]);
  addTargetToReport();
  const std::vector<ConfigurationFile> files = configurationFilesToCopy(source_);
  if (std::ranges::all_of(files, [](const ConfigurationFile& file) { return file.name == datafiles::notes; }))
    return showRefusal(texts_[noConfiguration]);
  const QTemporaryDir temporary;
  if (!temporary.isValid())
    throw RunTimeError(platform::ErrorNumber::PathAccess);
  const QString copy = temporary.path();
  const platform::ScratchFolder scratch(copy);
  {
    const platform::BusyScope busy(window_);
    for (const ConfigurationFile& file : files)
      platform::copyFile(file.path, copy + '/' + file.name);
  }
  if (!checkModelAndLanguage(copy) || !checkValidityFile(copy))
    return;
  if (refuseForeignTarget())
    return;
  // Adds Ref.txt, which names the register's model, if the configuration lacks this file. Without Ref.txt, the program
  // might not list the imported configuration.
  if (compareModelCodeFile(session_, copy) == ModelMatch::Unknown)
    writeModelCodeFile(session_, copy);
  const QScopedValueRollback<QString> former(session_.configurationFolder, copy);
  if (checkAndUpgrade())
    copyToTarget(copy);
}

bool ExchangeJob::checkTargetDiffers() {
  const bool same = isSameFolder(source_, target_);
  if (same)
    report_.add(texts_[sameFolder]);
  return !same;
}

// A customer may have registers of two models, and for each a configuration of the same name. The configuration for one
// model must not replace the configuration for the other.
bool ExchangeJob::refuseForeignTarget() {
  platform::recoverInterruptedCommit(target_);
  const bool ofAnotherModel = importing_ ? isForeign(session_, target_) : isForeignBackup(session_, target_);
  if (ofAnotherModel)
    showRefusal(otherModelMessage(texts_));
  return ofAnotherModel;
}

void ExchangeJob::addTargetToReport() {
  report_.addLines({" ", texts_[configurationIs], ' ' + folderName(target_), " "});
}

bool ExchangeJob::checkModelAndLanguage(const QString& folder) {
  const Fit fit = compareModelAndLanguage(session_, folder);
  if (fit == Fit::Ours)
    return true;
  const QString language = importing_ && fit == Fit::OtherLanguage ? " - " + session_.languageCode() : QString();
  report_.addLines({texts_[words::ofAnotherModel], texts_[modelInUse] + session_.modelName + language});
  boxes::information('\n' + texts_[words::operationCancelled] + " !            \n");
  addCancelledLines();
  return false;
}

bool ExchangeJob::checkValidityFile(const QString& folder) {
  const bool present = platform::fileExists(datafiles::validityPathIn(folder));
  if (!present)
    report_.addLines(texts_.lines(noValidityFile).split(u'\n'));
  return present;
}

bool ExchangeJob::checkAndUpgrade() {
  const bool passed = [this] {
    const platform::BusyScope busy(window_);
    return checkAndUpgradeFiles(session_) == 0;
  }();
  if (!passed)
    showCancelled();
  return passed;
}

void ExchangeJob::copyToTarget(const QString& from) {
  const bool isNew = !QFileInfo::exists(platform::pathWithExistingSpelling(target_));
  if (!isNew && !boxes::askToConfirm(texts_[replaceTarget], boxes::Icon::Question))
    return showCancelled();
  phase_ = isNew ? Phase::Creating : Phase::Clearing;
  if (isNew)
    platform::createNewFolder(target_);
  const QStringList filesToDelete = targetFilesToDelete(from);
  phase_ = Phase::None;

  const bool copied = copyConfigurationFiles(from, filesToDelete);
  if (!copied && isNew)
    QDir().rmdir(platform::pathWithExistingSpelling(target_));
  informWithExclamationMark(texts_, texts_[copied ? words::operationCompleted : failed]);
  report_.addLines({" ", copied ? texts_[words::operationCompleted] + texts_[exclamation]
                                : texts_[failed] + texts_[exclamationInList]});
}

// Returns the files in the target folder that the copied configuration replaces: all that belong to a configuration,
// except the history. Notes are replaced only if the copied configuration has notes.
QStringList ExchangeJob::targetFilesToDelete(const QString& from) const {
  platform::recoverInterruptedCommit(target_);
  const bool bringsNotes = platform::fileExists(from + '/' + datafiles::notes);
  QStringList names = platform::fileNamesIn(target_);
  names.removeIf([bringsNotes](const QString& name) {
    return !isConfigurationFile(name) || (!bringsNotes && name.compare(datafiles::notes, Qt::CaseInsensitive) == 0);
  });
  for (const QString& name : names)
    if (!QFileInfo(platform::pathWithExistingSpelling(target_ + '/' + name)).isWritable())
      throw RunTimeError(platform::ErrorNumber::PermissionDenied);
  return names;
}

bool ExchangeJob::copyConfigurationFiles(const QString& from, const QStringList& filesToDelete) {
  QString current;
  QStringList lines;
  try {
    const platform::BusyScope busy(window_);
    window_.repaintNow();
    platform::FileSet set(target_);
    for (const QString& name : filesToDelete)
      set.addDeletion(name);
    for (const ConfigurationFile& file : configurationFilesToCopy(from)) {
      current = source_ + '/' + file.name;
      set.addFile(file.name, platform::readFile(file.path));
      if (file.contents.number != 0)
        lines += texts_[fileCopied] + texts_[colon] + platform::capitals(texts_.trimmed(file.contents)) + '.';
    }
    current = target_;
    set.commit();
  } catch (const RunTimeError& error) {
    showCopyError(error, current);
    return false;
  }
  report_.addLines(lines);
  session_.log.addToHistoryFile("Import Configurazione (da " + QDir::toNativeSeparators(source_) + " )",
                                historyPathIn(target_));
  return true;
}

void ExchangeJob::showRefusal(const QString& reason) {
  boxes::information(reason);
  addCancelledLines();
}

void ExchangeJob::addCancelledLines() {
  report_.addLines({" ", ' ' + texts_.trimmed(words::operationCancelled) + texts_[exclamationInList]});
}

void ExchangeJob::showCancelled() {
  informWithExclamationMark(texts_, "  " + texts_.trimmed(words::operationCancelled));
  addCancelledLines();
}

void ExchangeJob::showCopyError(const RunTimeError& error, const QString& file) {
  const QString number = platform::withBlankOrMinus(error.number());
  const QString place = "in modulo COPIAUNACONFIGURAZIONE (Archivi)";
  const QString traced = texts_[words::errorIs] + number + ' ' + place + '.';
  session_.log.trace(traced + "   " + QDir::toNativeSeparators(file));
  boxes::critical(moduleErrorText(error, place));
  session_.log.addToList(" Err =" + number + "  " + place);
  session_.log.trace(traced);
}

void ExchangeJob::reportError(const RunTimeError& error) {
  if (phase_ != Phase::None)
    boxes::information('\n' + texts_[phase_ == Phase::Creating ? notCreated : notCleared] + "               " +
                       texts_.trimmed(words::operationCancelled) + " !\n");
  session_.log.addToList(" Err =" + platform::withBlankOrMinus(error.number()) +
                         "  in modulo COMMAND1_CLICK (Archivi)");
  report(session_, traceOnly("COMMAND1_CLICK", "Archivi", " in modulo "), error);
  report_.addLines({" ", error.description(), texts_[failed] + texts_[exclamationInList]});
}

}  // namespace configurator

#include "configurator/transfer/configurationcheck.h"

#include <algorithm>

#include "configurator/configurations/modelnames.h"
#include "configurator/configurations/release.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/datafiles.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/mover.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/transfer/steps.h"
#include "configurator/transfer/upgrade.h"
#include "platform/blanks.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/filetransaction.h"

namespace configurator {
namespace {

using platform::RecordFile;

constexpr auto missingFromConfiguration = Text{830};
constexpr auto configurationIncomplete = Text{831};
constexpr auto dataOfAnotherModel = Text{832};
constexpr auto checkNotPassed = Text{834};
constexpr auto becauseOfModel = Text{835};
constexpr auto fileReplaced = Text{836};
constexpr auto notUpgraded = Text{1334};

// The names of data files in the error message that appears if ConfInfo.DAT lists a file that does not exist.
constexpr struct DataFileName {
  const DataFile* file;
  const char* name;
} dataFileNames[] = {
    {&datafiles::formats, "DATI FORMAT"},
    {&datafiles::departments, "REPARTI"},
    {&datafiles::internalPlu, "PLU Interni"},
    {&datafiles::indirectAccess, "PLU Indirect Access"},
    {&datafiles::barCodePlu, "PLU BCR"},
    {&datafiles::vatRates, "ALIQUOTE IVA"},
    {&datafiles::payments, "Forme di Pagamento"},
    {&datafiles::discounts, "Sconti e Maggiorazioni"},
    {&datafiles::merchandiseGroups, "GRUPPI MERCEOLOGICI"},
    {&datafiles::hourBands, "ORARI"},
    {&datafiles::operators, "OPERATORI"},
    {&datafiles::customerAccounts, "CLIENTI"},
    {&datafiles::tickets, "TICKETS"},
    {&datafiles::promotions, "Promozioni"},
    {&datafiles::flags, "Flags"},
    {&datafiles::textParameters, "Descrittori"},
    {&datafiles::dates, "Date delle Ricorrenze"},
    {&datafiles::numericParameters, "Valori Numerici"},
    {&datafiles::totalizers, "Totalizzatori\\Registri"},
    {&datafiles::keyboard, "Tastiera"},
};

QString missingFileMessage(const Texts& texts, const DataFile& file) {
  const auto* const entry = std::ranges::find(dataFileNames, &file, &DataFileName::file);
  const QString name = entry == std::end(dataFileNames) ? file.fileName() : entry->name;
  return texts[missingFromConfiguration] + name + ".     \n" + texts[configurationIncomplete];
}

QString damagedFileMessage(const Texts& texts) {
  return texts[checkNotPassed] + "!!!!   \n" + texts[words::fileDamaged];
}

void updateLimits(Session& session, const DataFile& dataFile) {
  for (const Step& step : transferSteps())
    if (step.file == dataFile && step.database != nullptr && step.isForThisModel(session))
      setLimitsFromFile(session, *step.database);
}

// Resets the limits for promotions, discounts and tickets. updateLimits() sets them again for each of these databases
// that the configuration has.
void resetLimits(Limits& limits) {
  limits.promotions = {.typeCount = 1, .counts = {0, 1}};
  limits.discountCounts = {};
  limits.ticketCompanyCount = 0;
}

// Shows in the main window's list from which register the keys of a touch model come.
void showSourceOfTouchKeys(Session& session, const DataFile& dataFile, const RecordFile& file) {
  if (dataFile != datafiles::keyboard || !session.has(common::TouchKeyTable))
    return;
  Q_EMIT session.log.clearListRequested();
  Q_EMIT session.log.lineAdded(" F: " + platform::trimBlanks(file.at(16, 16).paddedText(0, 16)));
  Q_EMIT session.log.lineAdded(" A: " + storedRelease(session));
}

// Returns an error text if the file was made for another model, otherwise an empty text. Descr.QZV, which has the sizes
// of the databases, is always checked. Files of databases are checked only if a register is linked. Files of settings
// are never checked.
QString modelFault(Session& session, const DataFile& dataFile, const RecordFile& file) {
  const bool isLinked = session.link().isLinked();
  if (dataFile.kind == DataFile::Kind::Settings || (dataFile.kind == DataFile::Kind::Database && !isLinked))
    return {};
  const QString& model = isLinked ? session.registerFacts.linkedModel : session.modelName;
  const QString nameInFile = platform::trimBlanks(file.at(0, 16).paddedText(0, 16));
  if (acceptsDataOf(model, nameInFile))
    return {};
  const bool usesShortForm =
      dataFile == datafiles::departments || dataFile == datafiles::internalPlu || dataFile == datafiles::indirectAccess;
  const Texts& texts = session.texts;
  return texts[checkNotPassed] + (usesShortForm ? texts[becauseOfModel] : texts.trimmed(becauseOfModel)) +
         (isLinked ? "\n" : "\n\n") + texts[dataOfAnotherModel] + "\n      " + model +
         (usesShortForm ? "  -----  " : "  -----  Dati : ") + modelNameInCapitals(nameInFile);
}

// Checks a file of the configuration, and converts it if it has an older layout. Returns the text that tells the user
// why the configuration cannot be used with this file. Empty: the file can be used, or does not belong to the
// configuration.
QString checkAndUpgradeFile(Session& session, const DataFile& dataFile) {
  const Texts& texts = session.texts;
  const QString path = dataFile.path(session);
  const bool isListed = dataFile.validityRecord != 0;
  const ValidityEntry entry = isListed ? readValidityEntry(session.configurationFolder, dataFile.validityRecord)
                                       : ValidityEntry{.isPresent = platform::fileExists(path)};
  if (!entry.isPresent)
    return {};
  if (!platform::fileExists(path))
    return missingFileMessage(texts, dataFile);

  const RecordFile file = RecordFile::load(path);
  const qsizetype stampOffset = dataFile.stampOffset(session);
  if (const QString fault = isListed ? modelFault(session, dataFile, file) : QString(); !fault.isEmpty())
    return fault;
  const bool hasStamp = isListed && dataFile.kind != DataFile::Kind::Formats;
  if (hasStamp && stampOf(file, stampOffset) != entry.stamp)
    return texts[checkNotPassed] + '\n' + texts[fileReplaced];
  if (!isIntact(file, stampOffset))
    return damagedFileMessage(texts);
  // If a register is linked, session.limits has the register's record counts. The file's counts must not replace them.
  if (!session.link().isLinked())
    updateLimits(session, dataFile);
  if (!upgradeDataFile(session, dataFile, file))
    return texts[checkNotPassed] + '\n' + texts[notUpgraded];
  showSourceOfTouchKeys(session, dataFile, file);
  return {};
}

ResultCode showFault(const Session& session, const DataFile& file, const QString& fault) {
  constexpr int baseCode = 1000;
  constexpr int unlistedCode = 1101;
  platform::boxes::critical(fault + "\n\n" + session.texts.trimmed(file.name) + " (" + file.fileName() + ')');
  return file.validityRecord == 0 ? unlistedCode : baseCode + file.validityRecord;
}

}  // namespace

ResultCode showDamage(const Session& session, const DataFile& damagedFile) {
  return showFault(session, damagedFile, damagedFileMessage(session.texts));
}

ResultCode checkAndUpgradeFiles(Session& session) {
  return attempt(session, {.routine = "VERIFICACONGRUENZACONFIGURAZIONE", .module = "Routine_G"}, NotChecked, [&] {
    platform::recoverInterruptedCommit(session.configurationFolder);
    if (!session.link().isLinked())
      resetLimits(session.limits);
    for (const DataFile& file : dataFiles())
      if (const QString fault =
              file.needsCheck && file.isForThisModel(session) ? checkAndUpgradeFile(session, file) : QString();
          !fault.isEmpty())
        return showFault(session, file, fault);
    return 0;
  });
}

}  // namespace configurator

#include "configurator/transfer/datalosses.h"

#include <QLocale>

#include "configurator/configurations/seal.h"
#include "configurator/core/link.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/plutransfers.h"
#include "configurator/databases/barcodes/stock.h"
#include "configurator/databases/parameters/parametertable.h"
#include "configurator/databases/parameters/tabletransfers.h"
#include "configurator/settings/settingsupload.h"
#include "configurator/settings/shops.h"

namespace configurator {
namespace {

constexpr auto clearedAndNotReloaded = Text{1306};
constexpr auto balancesAreLost = Text{1410};
constexpr auto balancesAreNotSent = Text{1429};
constexpr auto stockIsReplaced = Text{1411};
constexpr auto unreadableAreEmptied = Text{1412};
constexpr auto allAreDeleted = Text{1824};
constexpr auto headerLineIsReplaced = Text{1850};
constexpr auto byNewLine = Text{1851};
constexpr auto headerLineIsDeleted = Text{1890};
constexpr auto othersAreDeleted = Text{2142};
constexpr auto anyOthersAreDeleted = Text{2143};

// Returns the day on which the file was created, usually by a download. The file's stamp does not tell this day,
// because an import renews the stamp. The day is written in the program's language, which may not be the computer's.
QString creationDateText(const Session& session, const DataFile& file) {
  constexpr const char* locales[] = {"it", "en_GB", "de", "es", "fr"};  // in the order of common::languages
  const QDate date = creationDate(platform::RecordFile::load(file.path(session)));
  return QLocale(locales[session.languageIndex()]).toString(date, QLocale::ShortFormat);
}

Finding findReplacedStock(Session& session, const Step& step) {
  if (step.file == datafiles::barCodePlu)
    return findStockChange(session);
  return step.database == nullptr ? Finding::Nothing : findStockChange(session, *step.database);
}

// Looks for bar-code PLUs that the upload would delete on the register, because the configuration has none. A new
// configuration has no PLUs, but the register in the shop may hold thousands.
Finding findDeletedPlu(Session& session) {
  return PluFiles(session.configurationFolder).liveCount() == 0 ? findPluOnRegister(session) : Finding::Nothing;
}

// Looks for records or table rows that the upload would delete on the register, because the configuration has none. The
// function levels are left out: a table in which all levels are 0 is not empty.
Finding findDeletedRecords(Session& session, const Step& step, bool isCleared, const TextBackups& textBackups) {
  if (step.database != nullptr)
    return findRecordsOnlyOnRegister(session, *step.database, isCleared, textBackups.at(&step).recordsOnlyOnRegister());
  if (step.file == datafiles::barCodePlu)
    return findDeletedPlu(session);
  for (const ParameterTable* table : {&restaurantTables, &modifierTexts})
    if (step.file == table->file)
      return findRowsOnlyOnRegister(session, *table);
  return Finding::Nothing;
}

}  // namespace

TextBackups backUpTexts(Session& session, const Steps& stepsToSend, bool includeShortened) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  TextBackups textBackups;
  for (const Step* step : stepsToSend)
    if (step->database != nullptr)
      textBackups.emplace(step, TextBackup(session, *step->database, includeShortened));
  return textBackups;
}

DataLosses findDataLosses(Session& session, const ClearingPlan& plan, const Steps& stepsToSend,
                          std::span<const Step> allSteps, const TextBackups& textBackups) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  const Texts& texts = session.texts;
  DataLosses losses;
  const auto add = [&losses](const Step& step, Finding finding, const QString& text) {
    if (finding != Finding::Nothing)
      losses.push_back({&step, text, finding == Finding::Content});
  };
  for (const Step& step : allSteps)
    if (plan.clearing == Clearing::ByFormatting && step.isForThisModel(session) &&
        isClearedByFormats(session, step.file) && step.isRefusedByModel(session, TransferMode::Upload))
      add(step, findRecords(session, *step.database), texts[clearedAndNotReloaded]);
  for (const Step* step : stepsToSend) {
    const bool isCleared = clearingIncludes(session, *step, plan.clearing);
    const Finding deletedRecords = findDeletedRecords(session, *step, isCleared, textBackups);
    add(*step, deletedRecords, texts[allAreDeleted]);
    if (step->database != nullptr)
      add(*step, findBalancesOnlyInFile(session, *step->database), texts[balancesAreNotSent]);
    if (!isCleared)
      continue;
    if (deletedRecords == Finding::Nothing && step->file == datafiles::barCodePlu) {
      const std::optional<int> count = countPluOnlyOnRegister(session);
      if (!count)
        add(*step, Finding::Perhaps, texts[anyOthersAreDeleted]);
      else if (*count > 0)
        losses.push_back({step, texts[othersAreDeleted] + QString::number(*count)});
    }
    // If the register does not report its accounts, it does not report their balances either.
    if (step->database != nullptr && deletedRecords != Finding::Perhaps)
      add(*step, findBalances(session, *step->database, deletedRecords == Finding::Content), texts[balancesAreLost]);
    if (const Finding replacedStock = findReplacedStock(session, *step); replacedStock != Finding::Nothing)
      add(*step, replacedStock, texts[stockIsReplaced] + creationDateText(session, step->file));
    if (const auto backup = textBackups.find(step);
        backup != textBackups.end() && !backup->second.unreadableRecords().isEmpty())
      losses.push_back({step, texts[unreadableAreEmptied] + joinRecords(backup->second.unreadableRecords())});
  }
  if (const Step* const step = findStep(stepsToSend, datafiles::textParameters))
    if (const std::optional<HeaderChange> change = findTaxNumberChange(session))
      losses.push_back({step,
                        change->newLine.isEmpty()
                            ? texts[headerLineIsDeleted] + change->oldLine
                            : texts[headerLineIsReplaced] + change->oldLine + texts[byNewLine] + change->newLine,
                        false});
  if (const Step* const step = findStep(stepsToSend, datafiles::totalizers))
    for (const QString& line : describeRaisedDocumentNumbers(session))
      losses.push_back({step, line, false});
  return losses;
}

}  // namespace configurator

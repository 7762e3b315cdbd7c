#include "configurator/transfer/datalosses.h"

#include <QLocale>

#include "configurator/configurations/seal.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/plutransfers.h"
#include "configurator/databases/barcodes/stock.h"
#include "configurator/settings/shops.h"

namespace configurator {
namespace {

constexpr auto balancesAreLost = Text{1410};
constexpr auto stockGoesBackTo = Text{1411};
constexpr auto unreadableAreEmptied = Text{1412};
constexpr auto allAreDeleted = Text{1824};
constexpr auto headerLineIsReplaced = Text{1850};
constexpr auto byNewLine = Text{1851};
constexpr auto headerLineIsDeleted = Text{1890};
constexpr auto othersAreDeleted = Text{2142};

// Returns the day on which the file was created, usually by a download. The file's stamp does not tell this day,
// because an import renews the stamp. The day is written in the program's language, which may not be the computer's.
QString creationDateText(const Session& session, const DataFile& file) {
  constexpr const char* locales[] = {"it", "en_GB", "de", "es", "fr"};  // in the order of common::languages
  const QDate date = creationDate(platform::RecordFile::load(file.path(session)));
  return QLocale(locales[session.languageIndex()]).toString(date, QLocale::ShortFormat);
}

bool uploadMayReplaceStock(Session& session, const Step& step) {
  return step.file == datafiles::barCodePlu ? anyStockMayDiffer(session)
                                            : step.database != nullptr && uploadMayChangeStock(session, *step.database);
}

// Whether an upload would delete all bar-code PLUs of the register because the configuration has none. A new
// configuration has no PLUs, but the register in the shop may hold thousands.
bool onlyRegisterHasPlu(Session& session) {
  return PluFiles(session.configurationFolder).liveCount() == 0 && registerMayHaveBarCodePlu(session);
}

bool onlyRegisterHasRecords(Session& session, const Step& step, const TextBackups& textBackups) {
  return step.file == datafiles::barCodePlu
             ? onlyRegisterHasPlu(session)
             : step.database != nullptr &&
                   onlyRegisterHasRecords(session, *step.database, textBackups.at(&step).recordsOnlyOnRegister());
}

}  // namespace

TextBackups backUpTexts(Session& session, const Steps& stepsToSend, bool includeShortened) {
  TextBackups textBackups;
  for (const Step* step : stepsToSend)
    if (step->database != nullptr)
      textBackups.emplace(step, TextBackup(session, *step->database, includeShortened));
  return textBackups;
}

DataLosses findDataLosses(Session& session, const ClearingPlan& plan, const Steps& stepsToSend,
                          const TextBackups& textBackups) {
  const Texts& texts = session.texts;
  DataLosses losses;
  for (const Step* step : stepsToSend) {
    if (!willBeCleared(session, *step, plan.clearing))
      continue;
    const bool deletesRecords = onlyRegisterHasRecords(session, *step, textBackups);
    if (deletesRecords)
      losses.push_back({step, texts[allAreDeleted]});
    else if (const int count = step->file == datafiles::barCodePlu ? countPluOnlyOnRegister(session) : 0; count > 0)
      losses.push_back({step, texts[othersAreDeleted] + QString::number(count)});
    if (step->database != nullptr && registerMayHaveBalances(session, *step->database, deletesRecords))
      losses.push_back({step, texts[balancesAreLost]});
    if (uploadMayReplaceStock(session, *step))
      losses.push_back({step, texts[stockGoesBackTo] + creationDateText(session, step->file)});
    if (const auto backup = textBackups.find(step);
        backup != textBackups.end() && !backup->second.unreadableRecords().isEmpty())
      losses.push_back({step, texts[unreadableAreEmptied] + backup->second.unreadableRecords().join(u", ")});
  }
  if (const Step* const step = findStep(stepsToSend, datafiles::textParameters))
    if (const std::optional<HeaderChange> change = findTaxNumberChange(session))
      losses.push_back({step, change->newLine.isEmpty() ? texts[headerLineIsDeleted] + change->oldLine
                                                        : texts[headerLineIsReplaced] + change->oldLine +
                                                              texts[byNewLine] + change->newLine});
  return losses;
}

}  // namespace configurator

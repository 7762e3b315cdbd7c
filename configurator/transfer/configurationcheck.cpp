#include "configurator/transfer/configurationcheck.h"

#include <algorithm>

#include "configurator/configurations/datafiles.h"
#include "configurator/configurations/release.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/link.h"
#include "configurator/core/mover.h"
#include "configurator/transfer/modelnames.h"
#include "configurator/transfer/upgrade.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/fileset.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::RecordFile;

constexpr int firstPromotionForm = 50;
constexpr int promotionForms = 20;

constexpr auto missingFromConfiguration = Text{830};
constexpr auto configurationIncomplete = Text{831};
constexpr auto ofAnotherModel = Text{832};
constexpr auto fileDamaged = Text{833};
constexpr auto checkNotPassed = Text{834};
constexpr auto becauseOfModel = Text{835};
constexpr auto fileReplaced = Text{836};

// Where a header tells how many records the file has: a text, or the numbers of so many types.
struct Count {
  const DataFile* file;
  int place;
  int width = 0;  // of the text
  int types = 0;
  std::size_t size = 0;  // the entry of DimensioniDb that goes by it; 0: none
  int ownRecords = 0;    // the register's, which do not count there
};
constexpr Count counts[] = {
    {&datafiles::departments, 46, 3, 0, 24},
    {&datafiles::internalPlu, 46, 4, 0, 27},
    {&datafiles::indirectAccess, 46, 5},
    {&datafiles::barCodePlu, 175, 6},
    {&datafiles::vatRates, 49, 3, 0, 25, 1},
    {&datafiles::payments, 48, 0, 10},
    {&datafiles::discounts, 48, 0, 4},
    {&datafiles::groups, 46, 3, 0, 26},
    {&datafiles::hourBands, 46, 3},
    {&datafiles::operators, 46, 3},
    {&datafiles::accounts, 46, 0, 1},
    {&datafiles::tickets, 46, 0, 1},
    {&datafiles::promotions, firstPromotionForm, 0, promotionForms},
};

int countOf(const Count& count, const RecordFile& file) {
  if (count.types == 0)
    return static_cast<int>(platform::leadingInteger(file.at(count.place, count.width).text(0, count.width)));
  int sum = 0;
  for (int type = 0; type < count.types; ++type)
    sum += file.at(count.place + 2 * type, 2).word(0);
  return sum;
}

void takePromotions(Limits::LimitiPromozioni& promotions, const RecordFile& file) {
  promotions.forms = file.at(46, 2).word(0);
  for (int form = 1; form <= promotionForms; ++form)
    promotions.entries[std::size_t(form)] = file.at(firstPromotionForm + 2 * (form - 1), 2).word(0);
}

void takeSizes(Limits& limits, const DataFile& description, const RecordFile& file) {
  const auto* const count = std::ranges::find(counts, &description, &Count::file);
  if (count == std::end(counts))
    return;
  const int records = countOf(*count, file);
  limits.NumeroRecordDb[description.abbreviation] = records;
  if (count->size != 0)
    limits.DimensioniDb[count->size] = records - count->ownRecords;
  if (description == datafiles::payments)
    limits.NumeroContanti = file.at(count->place, 2).word(0);  // cash is the first type
  if (description == datafiles::promotions)
    takePromotions(limits.promozioni, file);
}

// A touch model's keys also tell which register they come from.
void tellOrigin(Session& session, const DataFile& description, const RecordFile& file) {
  if (description != datafiles::keyboard || !session.has(common::TouchKeyTable))
    return;
  session.log.progress(" F: " + platform::trimBlanks(file.at(16, 16).text(0, 16)));
  session.log.progress(" A: " + ReleaseConfigurazione(session));
}

// Formats always belong to one model, databases only matter to a register that is linked.
QString modelFault(Session& session, const DataFile& description, const RecordFile& file) {
  const bool linked = session.link().isOpen();
  if (description.kind == DataFile::Kind::Settings || (description.kind == DataFile::Kind::Database && !linked))
    return {};
  const QString& model = linked ? session.facts.ModelloCollegato : session.ModelloCorrente;
  const QString nameInFile = platform::trimBlanks(file.at(0, 16).text(0, 16));
  if (takesDataOf(model, nameInFile))
    return {};
  const bool isPlain = description == datafiles::departments || description == datafiles::internalPlu ||
                       description == datafiles::indirectAccess;
  return session.texts[ofAnotherModel] + "\n      " + model + (isPlain ? "  -----  " : "  -----  Dati : ") +
         NORMALIZZAMODELLO(nameInFile);
}

// Why the configuration cannot be used because of this file; empty when it can.
QString faultOf(Session& session, const DataFile& description) {
  const TestiLingua& texts = session.texts;
  const QString path = description.path(session);
  const bool isListed = description.validityRecord != 0;
  const Validity validity = isListed ? readValidity(session.PercorsoConfigurazione, description.validityRecord)
                                     : Validity{.present = platform::fileExists(path)};
  if (!validity.present)
    return {};
  if (!platform::fileExists(path))
    return texts[missingFromConfiguration] + description.fileName() + ".\n" + texts[configurationIncomplete];

  const RecordFile file = RecordFile::open(path);
  const qsizetype stampPlace = description.stampPlace(session);
  // The work on a register goes by its own sizes; only bar-code PLUs are chosen for it from the file.
  if (!session.link().isOpen() || description == datafiles::barCodePlu)
    takeSizes(session.limits, description, file);
  if (const QString fault = isListed ? modelFault(session, description, file) : QString(); !fault.isEmpty())
    return fault;
  const bool hasStamp = isListed && description.kind != DataFile::Kind::Formats;
  if (hasStamp && DataOraFile(file, stampPlace) != validity.DataOraFile)
    return texts[fileReplaced];
  if (!isIntact(file, stampPlace))
    return texts[fileDamaged];
  AllineaDataBaseVecchi(session, description, file);
  tellOrigin(session, description, file);
  return {};
}

}  // namespace

int refuseConfiguration(const Session& session, const DataFile& file, const QString& fault) {
  constexpr int firstListed = 1000;
  constexpr int notListed = 1101;
  const TestiLingua& texts = session.texts;
  const QString why = fault.startsWith(texts[ofAnotherModel]) ? texts.trimmed(becauseOfModel) : QString();
  platform::boxes::critical(texts[checkNotPassed] + why + '\n' + texts.trimmed(file.name) + "\n\n" + fault);
  return file.validityRecord == 0 ? notListed : firstListed + file.validityRecord;
}

int VERIFICACONGRUENZACONFIGURAZIONE(Session& session) {
  return trapped(session, {.name = "VERIFICACONGRUENZACONFIGURAZIONE", .module = "Routine_G"}, NotChecked, [&] {
    platform::finishReplacing(session.PercorsoConfigurazione);
    if (!session.link().isOpen())
      session.limits.promozioni = {.forms = 1, .entries = {0, 1}};  // unless the configuration has promotions
    for (const DataFile& file : dataFiles())
      if (const QString fault = file.isChecked && file.isKeptBy(session) ? faultOf(session, file) : QString();
          !fault.isEmpty())
        return refuseConfiguration(session, file, fault);
    return 0;
  });
}

}  // namespace configurator

#include "configurator/import/adaptation.h"

#include "configurator/core/rules.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedrecords.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {

using platform::Record;

ConfigurationLimitsScope::ConfigurationLimitsScope(Session& session) : rollback_(session.limits, {}) {
  constexpr int defaultDepartmentCount = 999;
  session.limits.sizes.departmentCount = defaultDepartmentCount;
  for (const Database* const database : {&departments, &vatRates, &merchandiseGroups})
    if (platform::fileExists(database->dataFile.path(session)))
      setLimitsFromFile(session, *database);
}

void Adaptation::copyRecord(const platform::RecordFile& sourceFile, platform::RecordFile& targetFile, int number,
                            const NameFunction& recordName) {
  const Database& database = target_.database;
  const qsizetype offset = database.recordOffset(number);
  const Record sourceRecord = sourceFile.at(offset, database.fileLayout.recordLength);
  Record record = targetFile.at(offset, database.fileLayout.recordLength);
  // Fields that are not copied keep the values of the replaced record. A record that could not be downloaded has no
  // such values, so it is filled with blanks first.
  if (downloadFailed(record))
    record = Record(record.length(), ' ');
  for (const Field& field : database.fields) {
    if (field.location.file != Location::File::Data)
      continue;
    const AdaptedText result = adaptField(field, sourceRecord);
    if (!result.fits)
      affectedRecords_[&field].add(recordName());
    if (result.text && *result.text != storedText(field, record))
      record.setText(field.location.offset, field.location.width, *result.text);
  }
  targetFile.setAt(offset, record);
}

// Returns the text that a field of the target's record gets when a record of the source replaces this record. If the
// source lacks the field, the target keeps its text, for example a link to another database. Only an amount is cleared,
// because it would be wrong for the new record.
Adaptation::AdaptedText Adaptation::adaptField(const Field& field, const Record& sourceRecord) {
  const bool isInSource = hasField(source_.format, field);
  const bool isAmount = field.content.decimals != nullptr;
  const QString text = isInSource ? storedText(field, sourceRecord) : QString();
  // If the target lacks the field, no value is copied. The user is told if the source has a value other than 0 in the
  // field.
  if (!hasField(target_.format, field))
    return {.text = isInSource ? std::optional(QString()) : std::nullopt, .fits = !hasNonZeroContent(text)};
  if (!isInSource && !isAmount)
    return {};
  return isAmount                             ? adaptAmount(field, text)
         : field.content.maxNumber != nullptr ? adaptLink(field, text)
                                              : shortenToFit(field, text);
}

// An amount that does not fit is left out, not shortened: without its decimals or its first digits, it would be another
// amount.
Adaptation::AdaptedText Adaptation::adaptAmount(const Field& field, QString amount) {
  const auto [entry, isNew] = decimalsByField_.try_emplace(&field);
  if (isNew)  // looked up once for each field, because this may read another file
    entry->second = field.content.decimals(target_);
  const int decimals = entry->second;
  const int maxDigits = target_.format.formatNumberAt(target_.database.formatTable.amountDigitsPosition);
  const qsizetype commaIndex = amount.indexOf(u',');
  bool fits = true;
  if (commaIndex >= 0 && amount.size() > commaIndex + 1 + decimals) {
    fits = !hasNonZeroContent(amount.mid(commaIndex + 1 + decimals));
    amount.truncate(decimals == 0 ? commaIndex : commaIndex + 1 + decimals);
  }
  fits = fits && !(maxDigits > 0 && hasNonZeroContent(amount) && isTooLongWithDecimals(amount, maxDigits, decimals));
  return {.text = fits ? amount : QString(), .fits = fits};
}

Adaptation::AdaptedText Adaptation::adaptLink(const Field& field, const QString& link) const {
  const int maxLink = field.content.maxNumber(target_);
  if (maxLink > 0 && platform::leadingInteger(link) > maxLink)
    return {.text = {}, .fits = false};
  return {.text = link};
}

Adaptation::AdaptedText Adaptation::shortenToFit(const Field& field, const QString& text) const {
  const int maxLength = field.content.maxLength == nullptr ? 0 : field.content.maxLength(target_);
  if (maxLength == 0 || text.size() <= maxLength)
    return {.text = text};
  return {.text = shortened(text, maxLength), .fits = platform::trimBlanks(text).size() <= maxLength};
}

QStringList Adaptation::warnings() const {
  std::vector<std::pair<QString, QStringList>> captionsByRecords;  // records, with the fields that do not fit in them
  for (const auto& [field, affectedRecords] : affectedRecords_) {
    const auto entry =
        std::ranges::find(captionsByRecords, affectedRecords.summary(), &std::pair<QString, QStringList>::first);
    QStringList& captions = entry == captionsByRecords.end()
                                ? captionsByRecords.emplace_back(affectedRecords.summary(), QStringList()).second
                                : entry->second;
    captions += fieldCaption(source_, *field).trimmed();
  }
  const Texts& texts = target_.session.texts;
  QStringList lines;
  for (const auto& [records, captions] : captionsByRecords)
    lines += "  " + databaseName(texts, target_.database) + records + texts[colon] + captions.join(", ");
  return lines;
}

}  // namespace configurator

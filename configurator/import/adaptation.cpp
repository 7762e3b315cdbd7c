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

ConfigurationLimitsScope::ConfigurationLimitsScope(Session& session) : former_(session.limits, {}) {
  constexpr int unknown = 999;
  session.limits.sizes.departments = unknown;
  for (const Database* const database : {&departments, &vatRates, &merchandiseGroups})
    if (platform::fileExists(database->names.file.path(session)))
      setLinkableCountsFromFile(session, *database);
}

void Adaptation::copyRecord(const platform::RecordFile& from, platform::RecordFile& to, int number,
                            const Name& nameForUser) {
  const Database& database = ours_.database;
  const qsizetype place = database.recordOffset(number);
  const Record theirs = from.at(place, database.file.recordLength);
  Record record = to.at(place, database.file.recordLength);
  // Some fields are not copied, and keep the values that the replaced record has. If the replaced record could not be
  // downloaded, it is emptied first, because it holds no values from the register.
  if (couldNotBeDownloaded(record))
    record = Record(record.length(), ' ');
  for (const Field& field : database.fields) {
    if (field.place.file != Place::File::Main)
      continue;
    const Adapted adapted = textForCopiedField(field, theirs);
    if (!adapted.fits)
      misfits_[&field].add(nameForUser());
    if (adapted.text && *adapted.text != storedText(field, record))
      record.setText(field.place.offset, field.place.width, *adapted.text);
  }
  to.setAt(place, record);
}

// Returns the text that a field gets when another configuration's record is copied over an existing one. If the copied
// record lacks the field, the existing text stays, for example a link to a database of this configuration. Only an
// amount is cleared, because the replaced record's amount would be wrong for the copied one.
Adaptation::Adapted Adaptation::textForCopiedField(const Field& field, const Record& from) {
  const bool isInSource = hasField(theirs_.format, field);
  const bool isAmount = field.content.decimals != nullptr;
  const QString text = isInSource ? storedText(field, from) : QString();
  // If this configuration lacks the field, no value is copied. The user is told if the other configuration has a value
  // other than 0 in the field.
  if (!hasField(ours_.format, field))
    return {.text = isInSource ? std::optional(QString()) : std::nullopt, .fits = !hasNonZeroContent(text)};
  if (!isInSource && !isAmount)
    return {};
  return isAmount                           ? adaptAmount(field, text)
         : field.content.highest != nullptr ? adaptLink(field, text)
                                            : shortenToFit(field, text);
}

// An amount that does not fit is left out. Without its decimals or its first digits, it would be another amount.
Adaptation::Adapted Adaptation::adaptAmount(const Field& field, QString amount) {
  const auto [known, isNew] = decimals_.try_emplace(&field);
  if (isNew)  // found only once, since it may have to be read from another file
    known->second = field.content.decimals(ours_);
  const int decimals = known->second;
  const int digits = ours_.format.number(ours_.database.format.amountDigitsNumber);
  const qsizetype comma = amount.indexOf(u',');
  bool fits = true;
  if (comma >= 0 && amount.size() > comma + 1 + decimals) {
    fits = !hasNonZeroContent(amount.mid(comma + 1 + decimals));
    amount.truncate(decimals == 0 ? comma : comma + 1 + decimals);
  }
  fits = fits && !(digits > 0 && hasNonZeroContent(amount) && isTooLongWithDecimals(amount, digits, decimals));
  return {.text = fits ? amount : QString(), .fits = fits};
}

Adaptation::Adapted Adaptation::adaptLink(const Field& field, const QString& link) const {
  const int highest = field.content.highest(ours_);
  if (highest > 0 && platform::leadingInteger(link) > highest)
    return {.text = {}, .fits = false};
  return {.text = link};
}

Adaptation::Adapted Adaptation::shortenToFit(const Field& field, const QString& text) const {
  const int longest = field.content.length == nullptr ? 0 : field.content.length(ours_);
  if (longest == 0 || text.size() <= longest)
    return {.text = text};
  return {.text = shortened(text, longest), .fits = platform::trimBlanks(text).size() <= longest};
}

QStringList Adaptation::misfitLines() const {
  std::vector<std::pair<QString, QStringList>> ofRecords;  // records, with the fields that do not fit in them
  for (const auto& [field, codes] : misfits_) {
    const auto known = std::ranges::find(ofRecords, codes.summary(), &std::pair<QString, QStringList>::first);
    QStringList& captions =
        known == ofRecords.end() ? ofRecords.emplace_back(codes.summary(), QStringList()).second : known->second;
    captions += fieldCaption(theirs_, *field).trimmed();
  }
  const Texts& texts = ours_.session.texts;
  QStringList lines;
  for (const auto& [records, captions] : ofRecords)
    lines += "  " + databaseName(texts, ours_.database) + texts[colon] + captions.join(", ") + " :" + records;
  return lines;
}

}  // namespace configurator

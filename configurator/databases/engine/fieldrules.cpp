#include "configurator/databases/engine/fieldrules.h"

#include "configurator/core/report.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/records.h"
#include "configurator/settings/limitwords.h"
#include "platform/blanks.h"

namespace configurator {
namespace {

int maxTextLength(const RecordView& record, const Field& field) {
  const int length = field.content.length == nullptr ? 0 : field.content.length(record);
  const int width = maxWidth(record, field);
  return length > 0 ? std::min(length, width) : width;
}

void checkStorable(Check& check) {
  QString& typed = check.entry.typed;
  const int width = maxWidth(check.record, check.field);
  const Loss loss = lossWhenStored(typed, width);
  if (loss == Loss::Letters)
    return check.refuse(reasons::badCharacter);
  if (check.field.content.isText) {
    check.entry.fault = lengthFault(check.record, check.field, typed);
    if (check.isRight())
      typed.truncate(maxTextLength(check.record, check.field));  // cuts off nothing but trailing blanks
  } else if (loss == Loss::End) {
    if (isNeitherEmptyNorNumber(platform::trimBlanks(typed)))
      check.entry.fault = tooLongMessage(check.record.session.texts, width);
    else if (mayMeanThousands(typed) || isTruncatedByFile(check.field, typed))
      check.refuse(reasons::outOfRange);
  }
}

// A field may stay empty if its record could not be downloaded, even a link that other records must have: an upload
// leaves the register's value as it is. Once the user changes one field of a pair, both are checked.
bool isLeftToRegister(const Check& check) {
  return check.record.couldNotBeDownloaded && check.entry.read.isEmpty() && check.entry.typed.isEmpty() &&
         check.partner.typed.isEmpty();
}

void examine(Check& check) {
  // A semicolon separates the fields in the files of a pen drive.
  if (check.record.session.onPenDrive() && check.entry.typed.contains(u';'))
    return check.refuse(reasons::badCharacter);
  if (!hasField(check.record.format, check.field) || isLeftToRegister(check))
    return;
  if (check.field.content.check != nullptr)
    check.field.content.check(check);
  if (check.isRight())
    checkStorable(check);
}

}  // namespace

bool Check::isPartnerInFormat() const {
  return hasField(record.format, swappedWithPartner().field);
}

int Check::highest() const {
  return field.content.highest == nullptr ? 0 : field.content.highest(record);
}

bool Check::isTooHigh(double number) const {
  return highest() > 0 && number > highest();
}

int Check::amountDigits() const {
  return record.format.number(record.database.format.amountDigitsNumber);
}

int Check::amountDecimals() const {
  return configurator::amountDecimals(record.session, record.database, record.format);
}

void Check::refuse(Text reason) {
  entry.fault = record.session.texts.trimmed(reason);
}

void Check::refuseWithRange(int lowest, int highestKnownOrZero, Text reason) {
  refuse(reason);
  if (highestKnownOrZero > 0)
    entry.fault += rangeInBrackets(lowest, highestKnownOrZero);
}

bool Check::isTypedWithBlankAsZero() {
  if (entry.typed == u" ")
    entry.typed = "0";
  return !entry.typed.isEmpty();
}

void Check::defaultToOldValue() {
  if (entry.typed.isEmpty())
    entry.typed = platform::trimBlanks(entry.read);
}

QString tooLongMessage(const Texts& texts, int longest) {
  return faults::tooLong(texts, longest);
}

QString lengthFault(const RecordView& record, const Field& field, const QString& typed) {
  const int longest = maxTextLength(record, field);
  const bool fits = !field.content.isText || withoutTrailingBlanks(typed).size() <= longest;
  return fits ? QString() : tooLongMessage(record.session.texts, longest);
}

bool findFaults(const RecordView& record, std::vector<Entry>& entries) {
  const Database& database = record.database;
  const ErrorContext context{.name = database.names.routines.check, .module = database.names.routines.module};
  return attempt(record.session, context, true, [&] {
    for (Entry& entry : entries)
      entry.fault.clear();
    for (std::size_t index = 0; index < entries.size(); ++index) {
      const Field& field = database.fields[index];
      Check check{record, field, entries[index], entries.at(index + static_cast<std::size_t>(field.partnerOffset))};
      examine(check);
    }
    return std::ranges::any_of(entries, [](const Entry& entry) { return !entry.fault.isEmpty(); });
  });
}

}  // namespace configurator

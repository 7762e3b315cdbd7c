#include "configurator/databases/engine/fieldrules.h"

#include "configurator/core/report.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/records.h"
#include "configurator/settings/faults.h"
#include "platform/blanks.h"

namespace configurator {
namespace {

int maxTextLength(const RecordContext& context, const Field& field) {
  const int length = field.content.maxLength == nullptr ? 0 : field.content.maxLength(context);
  const int width = maxWidth(context, field);
  return length > 0 ? std::min(length, width) : width;
}

void refuseUnstorableValue(Check& check) {
  QString& newValue = check.entry.newValue;
  const int width = maxWidth(check.context, check.field);
  const Loss loss = lossWhenStored(newValue, width);
  if (loss == Loss::Characters)
    return check.refuse(reasons::badCharacter);
  if (check.field.content.isText) {
    check.entry.fault = lengthFault(check.context, check.field, newValue);
    if (check.isValid())
      newValue.truncate(maxTextLength(check.context, check.field));  // cuts off nothing but trailing blanks
  } else if (loss == Loss::Truncation) {
    if (isInvalidNumber(platform::trimBlanks(newValue)))
      check.entry.fault = tooLongMessage(check.context.session.texts, width);
    else if (mayMeanThousands(newValue) || isTooLongForFile(check.field, newValue))
      check.refuse(reasons::outOfRange);
  }
}

// Whether there is nothing to check, because an upload leaves the register's own value in the field. This is so if the
// record could not be downloaded and the user has typed nothing into the field or its partner.
bool keepsRegisterValue(const Check& check) {
  return check.context.downloadFailed && check.entry.oldValue.isEmpty() && check.entry.newValue.isEmpty() &&
         check.partner.newValue.isEmpty();
}

void checkField(Check& check) {
  // A semicolon separates the fields in the files of a pen drive.
  if (check.context.session.isOnPenDrive() && check.entry.newValue.contains(u';'))
    return check.refuse(reasons::badCharacter);
  if (!hasField(check.context.format, check.field) || keepsRegisterValue(check))
    return;
  if (check.field.content.check != nullptr)
    check.field.content.check(check);
  if (check.isValid())
    refuseUnstorableValue(check);
}

}  // namespace

bool Check::isPartnerInFormat() const {
  return hasField(context.format, partnerCheck().field);
}

int Check::maxNumber() const {
  return field.content.maxNumber == nullptr ? 0 : field.content.maxNumber(context);
}

bool Check::isTooHigh(double number) const {
  return maxNumber() > 0 && number > maxNumber();
}

int Check::amountDigits() const {
  return context.format.formatNumberAt(context.database.formatTable.amountDigitsPosition);
}

int Check::amountDecimals() const {
  return configurator::amountDecimals(context.session, context.database, context.format);
}

void Check::refuse(Text reason) {
  const bool namesCharacter = reason.number == reasons::badCharacter.number && !field.content.isSecret;
  entry.fault =
      namesCharacter ? faults::badCharacter(context.session, entry.newValue) : context.session.texts.trimmed(reason);
}

void Check::refuseWithRange(int min, int max, Text reason) {
  refuse(reason);
  if (max > 0)
    entry.fault += rangeInBrackets(min, max);
}

void Check::replaceBlankByZero() {
  if (entry.newValue == u" ")
    entry.newValue = "0";
}

void Check::defaultToOldValue() {
  if (entry.newValue.isEmpty())
    entry.newValue = platform::trimBlanks(entry.oldValue);
}

QString tooLongMessage(const Texts& texts, int maxLength) {
  return faults::tooLong(texts, maxLength);
}

QString lengthFault(const RecordContext& context, const Field& field, const QString& text) {
  const int maxLength = maxTextLength(context, field);
  const bool fits = !field.content.isText || withoutTrailingBlanks(text).size() <= maxLength;
  return fits ? QString() : tooLongMessage(context.session.texts, maxLength);
}

bool findFaults(const RecordContext& context, std::vector<Entry>& entries) {
  const Database& database = context.database;
  const ErrorContext errorContext{.routine = database.reportTexts.routines.check,
                                  .module = database.reportTexts.routines.module};
  return attempt(context.session, errorContext, true, [&] {
    for (Entry& entry : entries)
      entry.fault.clear();
    for (std::size_t index = 0; index < entries.size(); ++index) {
      const Field& field = database.fields[index];
      Check check{context, field, entries[index], entries.at(index + static_cast<std::size_t>(field.partnerOffset))};
      checkField(check);
    }
    return std::ranges::any_of(entries, [](const Entry& entry) { return !entry.fault.isEmpty(); });
  });
}

}  // namespace configurator

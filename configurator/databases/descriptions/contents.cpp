#include "configurator/databases/descriptions/contents.h"

#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto lowestAboveHighest = Text{844};
constexpr auto tooShort = Text{1037};

constexpr Caption tooManyDecimals{Text{1353}, " %1"};

constexpr QStringView printerModel = u"QLP120FX";

void refuseForTooManyDecimals(Check& check, int maxDecimals) {
  check.entry.fault = captionText(check.context.session.texts, tooManyDecimals, QString::number(maxDecimals));
}

// Returns the new amount or, if none was typed, the one that was read.
double amountOf(const Entry& entry) {
  return amountIn(entry.newValue.isEmpty() ? entry.oldValue : entry.newValue);
}

// Checks one of the two numbers of a link to a promotion, discount or mark-up: the type, such as 1 for a percentage, or
// the number within this type. check.entry is the number to check, check.partner the other one. If the user clears
// either number, both become 0, which removes the link.
void checkLinkPart(Check& check) {
  QString& newValue = check.entry.newValue;
  QString& partnerValue = check.partner.newValue;
  if (newValue.isEmpty() && partnerValue.isEmpty()) {
    newValue = check.entry.oldValue;
    partnerValue = check.partner.oldValue;
  } else if (newValue == u" " ||
             (newValue.isEmpty() && (partnerValue == u" " || QString(partnerValue).remove(u'0').isEmpty()))) {
    newValue = partnerValue = "0";
  } else if (newValue.isEmpty()) {  // only the other half was changed
    newValue = check.entry.oldValue;
    if (platform::leadingInteger(newValue) == 0 && contents::hasNewPartnerValue(check))
      check.refuse(contents::valueMissing);
  } else {
    contents::parseWholeNumber(check);
  }
}

}  // namespace

// Releases are compared as texts, so "R2.1.0A" is newer than "R2.1.0".
bool printsOnlyCapitals(const Session& session) {
  const QString& release = session.registerFacts.firmwareRelease;
  const QString& model = session.modelName;
  if (model == u"VELMORA 180" || model == u"VELMORA 420")
    return release < u"R1.5.0";
  if (model == u"VELMORA 150" || model == printerModel)
    return release <= u"R2.1.0";
  return !session.has(common::Touch);
}

bool mayPrintOnlyCapitals(const Session& session) {
  return printsOnlyCapitals(session) ||
         (session.modelName == printerModel && session.registerFacts.firmwareRelease <= u"R2.1.0I");
}

namespace contents {

// The register itself prints "TOTALE" on its receipts, so Italian descriptions must not contain this word.
bool hasForbiddenWord(const Check& check) {
  return check.context.session.language == common::Language::Italian &&
         check.entry.newValue.contains(u"TOTALE", Qt::CaseInsensitive);
}

void checkDescription(Check& check) {
  const QString& newValue = check.entry.newValue;
  if (newValue.isEmpty() || newValue == u" ")
    return;
  const Session& session = check.context.session;
  const auto& minLengths = session.limits.minDescriptionLengths;
  const auto minLength = minLengths.find(check.context.database.protocol.databaseId());
  if (minLength != minLengths.end() && newValue.size() < minLength->second)
    check.entry.fault = session.texts.trimmed(tooShort) + platform::withLeadingBlank(minLength->second) + " chr.";
  if (hasForbiddenWord(check))
    check.refuse(words::reservedWord);
  else if (hasForbiddenCharacter(session, newValue))
    check.refuse(reasons::badCharacter);
}

// A price that is typed into the wrong box would replace the name on the register at once. In a configuration, the user
// can still see and correct it.
void checkSalesDescription(Check& check) {
  checkDescription(check);
  const QString newValue = platform::trimBlanks(check.entry.newValue);
  if (check.context.isOnRegister() && !isInvalidNumber(newValue) && hasTooManyDecimals(newValue, 0))
    check.refuse(priceOrCode);
}

void checkNumber(Check& check, int maxDigits, int reservedDecimals) {
  check.replaceBlankByZero();
  if (check.entry.newValue.isEmpty())
    return;
  QString& value = check.entry.newValue;
  if (isInvalidNumber(value))
    return check.refuse(reasons::badCharacter);
  value.replace(u'.', u',');
  if (hasTooManyDigits(value, maxDigits) || isTooLongWithDecimals(value, maxDigits, reservedDecimals))
    check.refuse(reasons::outOfRange);
}

void checkNumberAndDecimals(Check& check, int maxDigits, int maxDecimals) {
  checkNumber(check, maxDigits, maxDecimals);
  if (check.isValid() && hasTooManyDecimals(check.entry.newValue, maxDecimals))
    refuseForTooManyDecimals(check, maxDecimals);
}

void checkAmount(Check& check) {
  checkNumberAndDecimals(check, check.amountDigits(), check.amountDecimals());
}

// Refuses a value that is not a number. The register would refuse the whole record because of it, without saying why.
// Also refuses "1.500" and "1,500", since each of them may mean 1500.
void checkAnyNumber(Check& check) {
  const QString newValue = platform::trimBlanks(check.entry.newValue);
  if (isInvalidNumber(newValue))
    check.refuse(reasons::badCharacter);
  else if (mayMeanThousands(QString(newValue).replace(u',', u'.')))
    refuseForTooManyDecimals(check, check.amountDecimals());
}

void checkPercentage(Check& check, int maxDigits, double max) {
  checkNumberAndDecimals(check, maxDigits);
  if (check.isValid() && amountIn(check.entry.newValue) > max)
    check.refuse(reasons::outOfRange);
}

void checkLowestAmount(Check& check) {
  checkAmount(check);
  Check highestAmount = check.partnerCheck();
  // A highest amount of 0 is none: a user who types it only takes a limit away.
  const bool hasNewLimit = !check.entry.newValue.isEmpty() || amountIn(highestAmount.entry.newValue) != 0;
  if (!hasNewLimit || !check.isValid() || !highestAmount.isValid())
    return;
  if (amountOf(check.entry) > amountOf(highestAmount.entry)) {
    check.refuse(lowestAboveHighest);
    highestAmount.refuse(lowestAboveHighest);
  }
}

void checkWholeNumberInRange(Check& check) {
  if (check.isTooHigh(parseWholeNumber(check).value_or(0)))
    check.refuseWithRange(0, check.maxNumber(), reasons::outOfRange);
}

void checkLink(Check& check, int min, int tolerance) {
  check.defaultToOldValue();
  const int link = parseWholeNumber(check).value_or(0);
  if (link < min || check.isTooHigh(link - tolerance))
    check.refuseWithRange(min, check.maxNumber(), reasons::outOfRange);
}

void checkRequiredLink(Check& check) {
  checkLink(check, 1);
}

void checkLinkType(Check& check, const LinkTypes& types) {
  Check numberCheck = check.partnerCheck();
  checkLinkPart(check);
  if (check.isPartnerInFormat())
    checkLinkPart(numberCheck);
  const auto isChanged = [](const Entry& entry) { return entry.newValue != entry.oldValue; };
  const qint64 typeNumber = platform::leadingInteger(check.entry.newValue);
  if (types.empty() || typeNumber == 0 || !check.isValid() || !numberCheck.isValid() ||
      !(isChanged(check.entry) || isChanged(numberCheck.entry)))
    return;
  const auto type = std::ranges::find(types, typeNumber, &LinkType::number);
  if (type == types.end())
    check.refuse(reasons::outOfRange);
  else if (platform::leadingInteger(numberCheck.entry.newValue) > type->maxNumber)
    numberCheck.refuseWithRange(1, type->maxNumber, reasons::outOfRange);
}

// Checks the number in a link to a promotion, discount or mark-up. If the format also has the link's type, the check of
// the type is run instead, because it covers both.
void checkLinkFromNumberField(Check& check) {
  if (Check typeCheck = check.partnerCheck(); check.isPartnerInFormat())
    typeCheck.field.content.check(typeCheck);
  else
    checkLinkPart(check);
}

bool hasNewPartnerValue(const Check& check) {
  const Entry& partner = check.partner;
  const double newAmount = amountIn(partner.newValue);
  return newAmount != 0 && newAmount != amountIn(partner.oldValue);
}

std::optional<int> parseWholeNumber(Check& check) {
  QString& value = check.entry.newValue;
  check.replaceBlankByZero();
  if (check.entry.newValue.isEmpty())
    return {};
  bool fits = false;
  const int number = value.toInt(&fits);
  if (isInvalidNumber(value, NumberKind::Integer))
    check.refuse(reasons::badCharacter);
  else if (!fits)
    check.refuse(reasons::outOfRange);
  else
    value = QString::number(number);
  return check.isValid() ? std::optional(number) : std::nullopt;
}

int decimalsInFormat(const Session&, const Format& format) {
  return format.formatNumberAt(1);
}

int decimalsOfAmounts(const RecordContext& context) {
  return amountDecimals(context.session, context.database, context.format);
}

int maxDescriptionLength(const RecordContext& context) {
  return descriptionLength(context.database, context.format);
}

InputState hiddenIfDescriptionUnsupported(const RecordContext& context) {
  return maxDescriptionLength(context) == 0 ? InputState::Hidden : InputState::Enabled;
}

// Disables the inputs for a link to a promotion if the model has promotions, but none that the user can choose. The
// last promotion of each type is reserved for the register, so type 1 must have at least two.
InputState disabledWithoutPromotions(const RecordContext& context) {
  const Session& session = context.session;
  return session.has(common::CustomerDatabases) && session.limits.promotions.counts[1] <= 1 ? InputState::Disabled
                                                                                            : InputState::Enabled;
}

}  // namespace contents
}  // namespace configurator

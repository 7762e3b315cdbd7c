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

constexpr QStringView printer = u"QLP120FX";

void refuseForTooManyDecimals(Check& check, int mostAllowed) {
  check.entry.fault = captionText(check.record.session.texts, tooManyDecimals, QString::number(mostAllowed));
}

// Returns the new amount or, if none was typed, the one that was read.
double amountOf(const Entry& entry) {
  return amountIn(entry.typed.isEmpty() ? entry.read : entry.typed);
}

// A link to a promotion, discount or mark-up has two numbers: the type, such as 1 for a percentage, and the number
// within this type. Checks one of them, check.entry; check.partner is the other one. If the user clears either number,
// both become 0, which removes the link.
void checkLinkPart(Check& check) {
  QString& typed = check.entry.typed;
  QString& other = check.partner.typed;
  if (typed.isEmpty() && other.isEmpty()) {
    typed = check.entry.read;
    other = check.partner.read;
  } else if (typed == u" " || (typed.isEmpty() && (other == u" " || QString(other).remove(u'0').isEmpty()))) {
    typed = other = "0";
  } else if (typed.isEmpty()) {  // only the other half was changed
    typed = check.entry.read;
    if (platform::leadingInteger(typed) == 0 && contents::isPartnerChangedToNonZero(check))
      check.refuse(contents::valueMissing);
  } else {
    contents::checkTypedWholeNumber(check);
  }
}

}  // namespace

// Releases are compared as texts, so "R2.1.0A" is newer than "R2.1.0".
bool printsOnlyCapitals(const Session& session) {
  const QString& release = session.facts.release;
  const QString& model = session.modelName;
  if (model == u"VELMORA 180" || model == u"VELMORA 420")
    return release < u"R1.5.0";
  if (model == u"VELMORA 150" || model == printer)
    return release <= u"R2.1.0";
  return !session.has(common::Touch);
}

bool mayPrintOnlyCapitals(const Session& session) {
  return printsOnlyCapitals(session) || (session.modelName == printer && session.facts.release <= u"R2.1.0I");
}

namespace contents {

// The register itself prints "TOTALE" on its receipts, so Italian descriptions must not contain this word.
bool hasForbiddenWord(const Check& check) {
  return check.record.session.language == common::Language::Italian &&
         check.entry.typed.contains(u"TOTALE", Qt::CaseInsensitive);
}

void checkTypedDescription(Check& check) {
  const QString& typed = check.entry.typed;
  if (typed.isEmpty() || typed == u" ")
    return;
  const Session& session = check.record.session;
  const auto& limits = session.limits.minDescriptionLengths;
  const auto limit = limits.find(check.record.database.protocol.database());
  if (limit != limits.end() && typed.size() < limit->second)
    check.entry.fault = session.texts.trimmed(tooShort) + platform::withBlankOrMinus(limit->second) + " chr.";
  if (hasForbiddenWord(check))
    check.refuse(words::reservedWord);
  else if (hasForbiddenCharacter(session, typed))
    check.refuse(reasons::badCharacter);
}

void checkNumber(Check& check, int digits, int digitsReservedForDecimals) {
  if (!check.isTypedWithBlankAsZero())
    return;
  QString& value = check.entry.typed;
  if (isNeitherEmptyNorNumber(value))
    return check.refuse(reasons::badCharacter);
  value.replace(u'.', u',');
  if (hasTooManyDigits(value, digits) || isTooLongWithDecimals(value, digits, digitsReservedForDecimals))
    check.refuse(reasons::outOfRange);
}

void checkNumberAndDecimals(Check& check, int digits, int decimals) {
  checkNumber(check, digits, decimals);
  if (check.isRight() && hasTooManyDecimals(check.entry.typed, decimals))
    refuseForTooManyDecimals(check, decimals);
}

void checkAmount(Check& check) {
  checkNumberAndDecimals(check, check.amountDigits(), check.amountDecimals());
}

// A letter would make the register refuse the whole record without saying why.
void checkAnyNumber(Check& check) {
  const QString typed = platform::trimBlanks(check.entry.typed);
  if (isNeitherEmptyNorNumber(typed))
    check.refuse(reasons::badCharacter);
  else if (mayMeanThousands(typed))
    refuseForTooManyDecimals(check, check.amountDecimals());
}

void checkPercentage(Check& check, int digits, double highest) {
  checkNumberAndDecimals(check, digits);
  if (check.isRight() && amountIn(check.entry.typed) > highest)
    check.refuse(reasons::outOfRange);
}

void checkLowestAmount(Check& check) {
  checkAmount(check);
  Check highest = check.swappedWithPartner();
  if (check.entry.typed.isEmpty() || !check.isRight() || !highest.isRight())
    return;
  if (amountOf(check.entry) > amountOf(highest.entry)) {
    check.refuse(lowestAboveHighest);
    highest.refuse(lowestAboveHighest);
  }
}

void checkWholeNumberInRange(Check& check) {
  if (check.isTooHigh(checkTypedWholeNumber(check).value_or(0)))
    check.refuseWithRange(0, check.highest(), reasons::outOfRange);
}

void checkLink(Check& check, int lowest, int mayExceedHighestBy) {
  check.defaultToOldValue();
  const int link = checkTypedWholeNumber(check).value_or(0);
  if (link < lowest || check.isTooHigh(link - mayExceedHighestBy))
    check.refuseWithRange(lowest, check.highest(), reasons::outOfRange);
}

void checkRequiredLink(Check& check) {
  checkLink(check, 1);
}

void checkLinkType(Check& check, const LinkTypes& types) {
  Check linkedNumber = check.swappedWithPartner();
  checkLinkPart(check);
  if (check.isPartnerInFormat())
    checkLinkPart(linkedNumber);
  const auto isNew = [](const Entry& entry) { return entry.typed != entry.read; };
  const qint64 typeNumber = platform::leadingInteger(check.entry.typed);
  if (types.empty() || typeNumber == 0 || !check.isRight() || !linkedNumber.isRight() ||
      !(isNew(check.entry) || isNew(linkedNumber.entry)))
    return;
  const auto type = std::ranges::find(types, typeNumber, &LinkType::number);
  if (type == types.end())
    check.refuse(reasons::outOfRange);
  else if (platform::leadingInteger(linkedNumber.entry.typed) > type->highest)
    linkedNumber.refuseWithRange(1, type->highest, reasons::outOfRange);
}

// Checks the field with the number in a link to a promotion, discount or mark-up. The type of the link is in another
// field, check.partner. If the format has the type field, the check of that field is run, because it covers both
// fields.
void checkLinkFromNumberField(Check& check) {
  if (Check type = check.swappedWithPartner(); check.isPartnerInFormat())
    type.field.content.check(type);
  else
    checkLinkPart(check);
}

bool isPartnerChangedToNonZero(const Check& check) {
  const Entry& other = check.partner;
  const double typed = amountIn(other.typed);
  return typed != 0 && typed != amountIn(other.read);
}

std::optional<int> checkTypedWholeNumber(Check& check) {
  QString& value = check.entry.typed;
  if (!check.isTypedWithBlankAsZero())
    return {};
  bool fits = false;
  const int whole = value.toInt(&fits);
  if (isNeitherEmptyNorNumber(value, Digits::Whole))
    check.refuse(reasons::badCharacter);
  else if (!fits)
    check.refuse(reasons::outOfRange);
  else
    value = QString::number(whole);
  return check.isRight() ? std::optional(whole) : std::nullopt;
}

int decimalsInFormat(const Session&, const Format& format) {
  return format.number(1);
}

int decimalsOfAmounts(const RecordView& record) {
  return amountDecimals(record.session, record.database, record.format);
}

int maxDescriptionLength(const RecordView& record) {
  return descriptionLength(record.database, record.format);
}

InputState hiddenIfDescriptionUnsupported(const RecordView& record) {
  return maxDescriptionLength(record) == 0 ? InputState::Hidden : InputState::Enabled;
}

// Promotions have several types, and the register keeps the last promotion of each type for itself. On models with
// promotions, the inputs for a link to a promotion are disabled if type 1 has no other promotion.
InputState disabledWithoutPromotions(const RecordView& record) {
  const Session& session = record.session;
  return session.has(common::CustomerDatabases) && session.limits.promotions.entries[1] <= 1 ? InputState::Disabled
                                                                                             : InputState::Enabled;
}

}  // namespace contents
}  // namespace configurator

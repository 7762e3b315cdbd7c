#include "configurator/settings/settingentries.h"

#include <algorithm>

#include "configurator/configurations/release.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using enum Setting::Rule;
using platform::leadingNumber;

constexpr auto vatIsAdded = Text{1116};
constexpr auto year = Text{1118};

constexpr int maxDuplicateLines = 200;
constexpr int decimals = 2;  // of a totalizer

bool hasOnlySecondReportStyle(const Session& session) {
  if (!session.has(common::International) || !session.has(common::ParameterTables))
    return false;
  return (session.onRegister() ? session.facts.release : storedRelease(session)) >= u"R1.1.0";
}

QString rangeHint(const Session& session, const SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  const bool isUnbounded = setting.isChoice() && !session.onRegister();
  const std::optional<int> maximum = isUnbounded ? maxDuplicateLines : entry.parameter.maximum;
  if (!entry.parameter.minimum || !maximum)
    return {};
  return session.texts[words::range] + (setting.is(WideRange) ? " " : "") +
         QString("%1 - %2 ").arg(*entry.parameter.minimum).arg(*maximum);
}

void setUpFlagEntry(const Session& session, SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  // Any value other than 0 and 1 is treated as if it had not been read, because a check box cannot show it.
  entry.parameter.hasValue =
      entry.parameter.hasValue && (entry.parameter.value == u"0" || entry.parameter.value == u"1");
  if (entry.parameter.hasValue)
    entry.oldText = entry.parameter.value;
  if (setting.is(ReportStyle) && hasOnlySecondReportStyle(session))
    entry.oldText = "1";
  entry.propose(entry.oldText);
  if (setting.is(ReadOnly) || (setting.is(ReadOnlyOnTouch) && session.has(common::Touch)))
    entry.editable = false;
  if (setting.is(VatHint))
    entry.hint = session.texts[vatIsAdded];
}

void setUpChoiceEntry(const Session& session, SettingEntry& entry) {
  entry.hint = rangeHint(session, entry);
  if (!entry.parameter.hasValue)
    return;
  const QString choice = platform::toShortText(leadingNumber(entry.parameter.value));
  const QStringList choices = choicesOf(*entry.setting, session.texts);
  const bool isListed =
      std::ranges::any_of(choices, [&](const QString& item) { return item.startsWith(choice + " = "); });
  const QString defaultChoice = entry.setting->is(DateFormat) ? "0" : "1";
  entry.oldText = isListed && entry.available ? choice : defaultChoice;
  if ((isListed && entry.available) || session.onRegister())
    entry.propose(entry.oldText);
}

void setUpNumberEntry(const Session& session, SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  double value = leadingNumber(entry.parameter.value);
  if (setting.is(DuplicateLines)) {
    entry.parameter.maximum = maxDuplicateLines;
    value = std::min<double>(value, maxDuplicateLines);
  }
  if (entry.parameter.hasValue)
    entry.oldText = withDecimalComma(value);
  entry.hint = rangeHint(session, entry);
  if (setting.is(ReadOnlyOnTouch))
    entry.editable = !session.has(common::Touch);
}

void setUpTextEntry(const Session& session, SettingEntry& entry) {
  if (entry.parameter.hasValue)
    entry.oldText = withoutTrailingBlanks(entry.parameter.value);
  entry.maxLength = std::max(entry.parameter.maximum.value_or(0), 0);
  if (entry.parameter.maximum.value_or(-1) >= 0)
    entry.hint = lengthHint(session.texts, entry.maxLength);
}

void setUpTotalizerEntry(const Session& session, SettingEntry& entry) {
  if (entry.parameter.hasValue)
    entry.oldText = platform::trimBlanks(entry.parameter.value);
  const bool isShort = entry.setting->is(StampAmount) && session.onRegister();
  if (entry.setting->is(CountsFromOne))
    entry.hint = session.texts[words::range] + (isShort ? " 1 - 9999  " : " 1 - 999999  ");
}

// Prepares an entry of the page "Lines" when the settings of a register are edited. The new value starts as the value
// that was read, so that the user can edit it.
void setUpDescriptiveLineEntry(SettingEntry& entry) {
  const bool isText = entry.setting->kind == ParameterKind::Text;
  entry.oldText = isText ? withoutTrailingBlanks(entry.parameter.value) : platform::trimBlanks(entry.parameter.value);
  entry.propose(entry.oldText);
  entry.maxLength = std::max(entry.parameter.maximum.value_or(0), 0);
}

Fault checkText(const Session& session, const SettingEntry& entry) {
  if (session.language == common::Language::Italian && entry.text.contains(u"TOTALE", Qt::CaseInsensitive))
    return session.texts.trimmed(words::reservedWord);
  if (hasForbiddenCharacter(session, entry.text))
    return faults::badCharacter(session.texts);
  return faults::ofText(session, entry.text, entry.maxLength);
}

Fault checkNumber(const Texts& texts, SettingEntry& entry) {
  const Parameter& limits = entry.parameter;
  if (entry.text == u" ")
    entry.text = "0";
  const bool isNegative = limits.minimum.value_or(0) < 0 && entry.text.size() > 1 && entry.text.startsWith(u'-');
  if (isInvalidNumber(entry.text.mid(isNegative ? 1 : 0), NumberKind::Integer))
    return faults::badCharacter(texts);
  const double value = leadingNumber(entry.text);
  const bool isInRange = !(limits.minimum && value < *limits.minimum) && !(limits.maximum && value > *limits.maximum);
  return isInRange ? Fault() : faults::outOfRange(texts, limits.minimum, limits.maximum);
}

Fault checkAmount(const Texts& texts, SettingEntry& entry, std::optional<int> maxDigits) {
  if (entry.text == u"0" && entry.setting->is(CountsFromOne))
    entry.text = "1";
  if (entry.text == u" ")
    entry.text = "0";
  QString& amount = entry.text;
  if (isInvalidNumber(amount))
    return faults::badCharacter(texts);
  amount.replace(u'.', u',');
  if (hasTooManyDecimals(amount))
    return faults::tooManyDecimals(texts, decimals);
  const bool isTooLong =
      maxDigits && (hasTooManyDigits(amount, *maxDigits) || isTooLongWithDecimals(amount, *maxDigits, decimals));
  return isTooLong ? faults::outOfRange(texts) : Fault();
}

// The limit of the first totalizer, "Highest change amount", holds for all totalizers. nullopt: this limit is not
// known, so each totalizer is checked against its own limit.
std::optional<int> amountDigitLimit(const SettingEntries& entries) {
  const auto firstTotalizer = std::ranges::find(entries, ParameterKind::Totalizer,
                                                [](const SettingEntry& entry) { return entry.setting->kind; });
  return firstTotalizer->available ? firstTotalizer->parameter.maximum : std::nullopt;
}

Fault checkEntry(const Session& session, SettingEntry& entry, std::optional<int> maxDigits) {
  if (!entry.setting->isTyped() || !entry.hasNewValue())
    return {};
  if (entry.setting->kind == ParameterKind::Text)
    return checkText(session, entry);
  if (entry.setting->kind == ParameterKind::Number)
    return checkNumber(session.texts, entry);
  return checkAmount(session.texts, entry, maxDigits ? maxDigits : entry.parameter.maximum);
}

}  // namespace

bool SettingEntry::hasNewValue() const {
  return edited && (!text.isEmpty() || setting->kind == ParameterKind::Text);
}

void SettingEntry::propose(const QString& value) {
  proposal = text = value;
  edited = false;
}

void SettingEntry::setTypedValue(const QString& typed) {
  text = typed;
  edited = typed != proposal;
  fault.reset();
}

void SettingEntry::markStored(const QString& value) {
  storedValue = parameter.value = value;
  parameter.hasValue = true;
  if (!hasNewValue())
    return;
  oldText = value;
  propose(value);
}

std::optional<QString> SettingEntry::valueToStore() const {
  if (hasNewValue())
    return setting->kind == ParameterKind::Text && text == u" " ? QString() : text;
  if (!parameter.hasValue)
    return {};
  return setting->isFlag() ? text : parameter.value;
}

SettingEntries emptyEntries(const Session& session) {
  const bool secondStyleOnly = hasOnlySecondReportStyle(session);
  SettingEntries entries;
  for (const Setting& setting : settingsTable()) {
    const bool hidden = setting.is(Hidden) || (setting.is(ItalianOnly) && session.languageIndex() > 0) ||
                        (setting.is(PrintersOnly) && !session.has(common::FiscalPrinter)) ||
                        (setting.is(FirstStyleOnly) && secondStyleOnly);
    entries.push_back({.setting = &setting, .visible = !hidden});
  }
  return entries;
}

void fillEntry(const Session& session, SettingEntry& entry, const Parameter& found, bool available) {
  const Setting& setting = *entry.setting;
  entry.parameter = found;
  entry.storedValue = found.value;
  entry.available = entry.editable = available;
  if (setting.isFlag())
    setUpFlagEntry(session, entry);
  else if (setting.isChoice())
    setUpChoiceEntry(session, entry);
  else if (setting.kind == ParameterKind::Number)
    setUpNumberEntry(session, entry);
  else if (setting.kind == ParameterKind::Text)
    setUpTextEntry(session, entry);
  else
    setUpTotalizerEntry(session, entry);
  if (setting.page == Setting::Page::Lines && session.onRegister())
    setUpDescriptiveLineEntry(entry);
}

QStringList choicesOf(const Setting& setting, const Texts& texts) {
  if (!setting.is(DateFormat))
    return {"0 = 12H", "1 = 24H"};
  return {"0 = " + texts[words::dayMonth] + texts[year], "1 = " + texts[words::monthDay] + texts[year],
          "2 = " + texts[year] + texts[words::monthDay]};
}

QStringList loweredDocumentNumbers(const Texts& texts, const SettingEntries& entries) {
  QStringList lines;
  for (const SettingEntry& entry : entries)
    if (entry.setting->isDocumentNumber() && entry.hasNewValue() &&
        leadingNumber(entry.text) < leadingNumber(entry.storedValue))
      lines += platform::trimBlanks(entry.setting->title(texts)) + texts[colon] +
               platform::trimBlanks(entry.storedValue) + " > " + platform::trimBlanks(entry.text);
  return lines;
}

bool findFaults(const Session& session, SettingEntries& entries) {
  const std::optional<int> maxDigits = amountDigitLimit(entries);
  SettingEntries checkedEntries = entries;
  for (SettingEntry& entry : checkedEntries)
    entry.fault = checkEntry(session, entry, maxDigits);
  const bool hasFaults = std::ranges::any_of(checkedEntries, &SettingEntry::hasFault);
  if (hasFaults)
    for (std::size_t index = 0; index < entries.size(); ++index)
      entries[index].fault = checkedEntries[index].fault;
  else
    entries = std::move(checkedEntries);
  return hasFaults;
}

void fillEmptyEntries(SettingEntries& entries) {
  for (SettingEntry& entry : entries)
    if (entry.setting->isTyped() && entry.text.isEmpty() && !entry.hasNewValue())
      entry.propose(entry.oldText);
}

}  // namespace configurator

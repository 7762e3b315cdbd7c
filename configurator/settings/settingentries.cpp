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

constexpr int fixedMaximum = 200;
constexpr int maxDecimals = 2;  // of a totalizer

bool supportsOnlyBrevixReports(const Session& session) {
  if (!session.has(common::International) || !session.has(common::ParameterTables))
    return false;
  return (session.isOnRegister() ? session.registerFacts.firmwareRelease : storedRelease(session)) >= u"R1.1.0";
}

QString rangeHint(const Session& session, const SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  const bool usesFixedMaximum = setting.isChoice() && !session.isOnRegister();
  const std::optional<int> maximum = usesFixedMaximum ? fixedMaximum : entry.parameter.maximum;
  if (!entry.parameter.minimum || !maximum)
    return {};
  return session.texts[words::range] + (setting.hasRule(BlankBeforeRange) ? " " : "") +
         QString("%1 - %2 ").arg(*entry.parameter.minimum).arg(*maximum);
}

void setUpFlagEntry(const Session& session, SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  // Any value other than 0 and 1 is treated as if it had not been read, because a check box cannot show it.
  entry.parameter.hasValue =
      entry.parameter.hasValue && (entry.parameter.value == u"0" || entry.parameter.value == u"1");
  if (entry.parameter.hasValue)
    entry.oldText = entry.parameter.value;
  if (setting.hasRule(ReportStyle) && supportsOnlyBrevixReports(session))
    entry.oldText = "1";
  entry.setSuggestedText(entry.oldText);
  if (setting.hasRule(ReadOnly) || (setting.hasRule(ReadOnlyOnTouchModels) && session.has(common::Touch)))
    entry.editable = false;
  if (setting.hasRule(VatHint))
    entry.toolTip = session.texts[vatIsAdded];
}

// If the list lacks the value that was read, the left list shows a default in its place. The right list then stays
// empty, so that the user can choose any item, the default included.
void setUpChoiceEntry(const Session& session, SettingEntry& entry) {
  entry.toolTip = rangeHint(session, entry);
  if (!entry.parameter.hasValue)
    return;
  const QString choice = platform::toShortText(leadingNumber(entry.parameter.value));
  const QStringList choices = choicesOf(*entry.setting, session.texts);
  const bool isListed =
      std::ranges::any_of(choices, [&](const QString& item) { return item.startsWith(choice + " = "); });
  const QString defaultChoice = entry.setting->hasRule(DateFormat) ? "0" : "1";
  entry.oldText = isListed && entry.available ? choice : defaultChoice;
  if (isListed && entry.available)
    entry.setSuggestedText(entry.oldText);
}

void setUpNumberEntry(const Session& session, SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  double value = leadingNumber(entry.parameter.value);
  if (setting.hasRule(FixedMaximum)) {
    entry.parameter.maximum = fixedMaximum;
    value = std::min<double>(value, fixedMaximum);
  }
  if (entry.parameter.hasValue)
    entry.oldText = withDecimalComma(value);
  entry.toolTip = rangeHint(session, entry);
  if (setting.hasRule(ReadOnlyOnTouchModels))
    entry.editable = !session.has(common::Touch);
}

void setUpTextEntry(const Session& session, SettingEntry& entry) {
  if (entry.parameter.hasValue)
    entry.oldText = withoutTrailingBlanks(entry.parameter.value);
  entry.maxLength = std::max(entry.parameter.maximum.value_or(0), 0);
  if (entry.parameter.maximum.value_or(-1) >= 0)
    entry.toolTip = lengthHint(session.texts, entry.maxLength);
}

void setUpTotalizerEntry(const Session& session, SettingEntry& entry) {
  if (entry.parameter.hasValue)
    entry.oldText = platform::trimBlanks(entry.parameter.value);
  const bool hasShortRange = entry.setting->hasRule(StampAmount) && session.isOnRegister();
  if (entry.setting->hasRule(CountsFromOne))
    entry.toolTip = session.texts[words::range] + (hasShortRange ? " 1 - 9999  " : " 1 - 999999  ");
}

// Prepares an entry of the page "Lines" when the settings of a register are edited. The new value starts as the value
// that was read, so that the user can edit it.
void setUpDescriptiveLineEntry(SettingEntry& entry) {
  const bool isText = entry.setting->kind == ParameterKind::Text;
  entry.oldText = isText ? withoutTrailingBlanks(entry.parameter.value) : platform::trimBlanks(entry.parameter.value);
  entry.setSuggestedText(entry.oldText);
  entry.maxLength = std::max(entry.parameter.maximum.value_or(0), 0);
}

Fault checkText(const Session& session, const SettingEntry& entry) {
  if (session.language == common::Language::Italian && entry.newText.contains(u"TOTALE", Qt::CaseInsensitive))
    return session.texts.trimmed(words::reservedWord);
  if (hasForbiddenCharacter(session, entry.newText))
    return faults::badCharacter(session, entry.newText);
  return faults::ofText(session, entry.newText, entry.maxLength);
}

Fault validateNumber(const Session& session, SettingEntry& entry) {
  const Parameter& limits = entry.parameter;
  if (entry.newText == u" ")
    entry.newText = "0";
  const bool isNegative = limits.minimum.value_or(0) < 0 && entry.newText.size() > 1 && entry.newText.startsWith(u'-');
  if (const QString digits = entry.newText.mid(isNegative ? 1 : 0); isInvalidNumber(digits, NumberKind::Integer))
    return faults::badCharacter(session, digits);
  const double value = leadingNumber(entry.newText);
  const bool isInRange = !(limits.minimum && value < *limits.minimum) && !(limits.maximum && value > *limits.maximum);
  return isInRange ? Fault() : faults::outOfRange(session.texts, limits.minimum, limits.maximum);
}

Fault normalizeAmount(const Session& session, SettingEntry& entry, std::optional<int> maxDigits) {
  if (entry.newText == u"0" && entry.setting->hasRule(CountsFromOne))
    entry.newText = "1";
  if (entry.newText == u" ")
    entry.newText = "0";
  QString& amount = entry.newText;
  if (isInvalidNumber(amount))
    return faults::badCharacter(session, amount);
  amount.replace(u'.', u',');
  if (hasTooManyDecimals(amount))
    return faults::tooManyDecimals(session.texts, maxDecimals);
  const bool isTooLong =
      maxDigits && (hasTooManyDigits(amount, *maxDigits) || isTooLongWithDecimals(amount, *maxDigits, maxDecimals));
  return isTooLong ? faults::outOfRange(session.texts) : Fault();
}

// Returns how many digits an amount may have. The limit of the first totalizer, "Highest change amount", holds for all
// totalizers. nullopt: this limit is not known, so each totalizer is checked against its own limit.
std::optional<int> amountDigitLimit(const SettingEntries& entries) {
  const auto firstTotalizer = std::ranges::find(entries, ParameterKind::Totalizer,
                                                [](const SettingEntry& entry) { return entry.setting->kind; });
  return firstTotalizer->available ? firstTotalizer->parameter.maximum : std::nullopt;
}

Fault checkEntry(const Session& session, SettingEntry& entry, std::optional<int> maxDigits) {
  if (!entry.setting->hasTextBox() || !entry.hasNewValue())
    return {};
  if (entry.setting->kind == ParameterKind::Text)
    return checkText(session, entry);
  if (entry.setting->kind == ParameterKind::Number)
    return validateNumber(session, entry);
  return normalizeAmount(session, entry, maxDigits ? maxDigits : entry.parameter.maximum);
}

}  // namespace

bool SettingEntry::hasNewValue() const {
  return edited && (!newText.isEmpty() || setting->kind == ParameterKind::Text);
}

void SettingEntry::setSuggestedText(const QString& value) {
  suggestedText = newText = value;
  edited = false;
}

void SettingEntry::setTypedValue(const QString& value) {
  newText = value;
  edited = value != suggestedText;
  fault.reset();
}

void SettingEntry::markStored(const QString& value) {
  storedValue = parameter.value = value;
  parameter.hasValue = true;
  if (!hasNewValue())
    return;
  oldText = value;
  setSuggestedText(value);
}

std::optional<QString> SettingEntry::valueToStore() const {
  if (hasNewValue())
    return setting->kind == ParameterKind::Text && newText == u" " ? QString() : newText;
  if (!parameter.hasValue)
    return {};
  return setting->isFlag() ? newText : parameter.value;
}

SettingEntries emptyEntries(const Session& session) {
  const bool hasOnlyBrevixReports = supportsOnlyBrevixReports(session);
  SettingEntries entries;
  for (const Setting& setting : settingsTable()) {
    const bool isHidden = setting.hasRule(Hidden) || (setting.hasRule(ItalianOnly) && session.languageIndex() > 0) ||
                          (setting.hasRule(PrintersOnly) && !session.has(common::FiscalPrinter)) ||
                          (setting.hasRule(VelmoraReportsOnly) && hasOnlyBrevixReports);
    entries.push_back({.setting = &setting, .visible = !isHidden});
  }
  return entries;
}

void fillEntry(const Session& session, SettingEntry& entry, const Parameter& parameter, bool available) {
  const Setting& setting = *entry.setting;
  entry.parameter = parameter;
  entry.storedValue = parameter.value;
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
  if (setting.page == Setting::Page::Lines && session.isOnRegister())
    setUpDescriptiveLineEntry(entry);
}

QStringList choicesOf(const Setting& setting, const Texts& texts) {
  if (!setting.hasRule(DateFormat))
    return {"0 = 12H", "1 = 24H"};
  return {"0 = " + texts[words::dayMonth] + texts[year], "1 = " + texts[words::monthDay] + texts[year],
          "2 = " + texts[year] + texts[words::monthDay]};
}

QStringList loweredDocumentNumbers(const Texts& texts, const SettingEntries& entries) {
  QStringList lines;
  for (const SettingEntry& entry : entries)
    if (entry.setting->isDocumentNumber() && entry.hasNewValue() &&
        (!entry.parameter.hasValue || leadingNumber(entry.newText) < leadingNumber(entry.storedValue)))
      lines += platform::trimBlanks(entry.setting->title(texts)) + texts[colon] +
               (entry.parameter.hasValue ? platform::trimBlanks(entry.storedValue) : QStringLiteral("?")) + " > " +
               platform::trimBlanks(entry.newText);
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

void fillEmptyBoxes(SettingEntries& entries) {
  for (SettingEntry& entry : entries)
    if (entry.setting->hasTextBox() && entry.newText.isEmpty() && !entry.hasNewValue())
      entry.setSuggestedText(entry.oldText);
}

}  // namespace configurator

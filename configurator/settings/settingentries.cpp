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

constexpr int mostDuplicateLines = 200;
constexpr int decimals = 2;  // of a totalizer

bool hasOnlySecondReportStyle(const Session& session) {
  if (!session.has(common::International) || !session.has(common::ParameterTables))
    return false;
  return (session.onRegister() ? session.facts.release : releaseInConfiguration(session)) >= u"R1.1.0";
}

QString rangeHint(const Session& session, const SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  const bool isUnbounded = setting.isChoice() && !session.onRegister();
  const std::optional<int> highest = isUnbounded ? mostDuplicateLines : entry.read.maximum;
  if (!entry.read.minimum || !highest)
    return {};
  return session.texts[words::range] + (setting.is(WideRange) ? " " : "") +
         QString("%1 - %2 ").arg(*entry.read.minimum).arg(*highest);
}

void setUpFlagEntry(const Session& session, SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  // Any value other than 0 and 1 is treated as if it had not been read, because a check box cannot show it.
  entry.read.hasValue = entry.read.hasValue && (entry.read.value == u"0" || entry.read.value == u"1");
  if (entry.read.hasValue)
    entry.shown = entry.read.value;
  if (setting.is(ReportStyle) && hasOnlySecondReportStyle(session))
    entry.shown = "1";
  entry.resetToProposal(entry.shown);
  if (setting.is(Fixed) || (setting.is(FixedOnTouch) && session.has(common::Touch)))
    entry.editable = false;
  if (setting.is(VatHint))
    entry.hint = session.texts[vatIsAdded];
}

void setUpChosenItem(const Session& session, SettingEntry& entry) {
  entry.hint = rangeHint(session, entry);
  if (!entry.read.hasValue)
    return;
  const QString chosen = platform::toShortText(leadingNumber(entry.read.value));
  const QStringList choices = choicesOf(*entry.setting, session.texts);
  const bool isListed =
      std::ranges::any_of(choices, [&](const QString& item) { return item.startsWith(chosen + " = "); });
  const QString usual = entry.setting->is(DateFormat) ? "0" : "1";
  entry.shown = isListed && entry.available ? chosen : usual;
  if ((isListed && entry.available) || session.onRegister())
    entry.resetToProposal(entry.shown);
}

void setUpNumberEntry(const Session& session, SettingEntry& entry) {
  const Setting& setting = *entry.setting;
  double value = leadingNumber(entry.read.value);
  if (setting.is(DuplicateLines)) {
    entry.read.maximum = mostDuplicateLines;
    value = std::min<double>(value, mostDuplicateLines);
  }
  if (entry.read.hasValue)
    entry.shown = withDecimalComma(value);
  entry.hint = rangeHint(session, entry);
  if (setting.is(FixedOnTouch))
    entry.editable = !session.has(common::Touch);
}

void setUpTextEntry(const Session& session, SettingEntry& entry) {
  if (entry.read.hasValue)
    entry.shown = withoutTrailingBlanks(entry.read.value);
  entry.longest = std::max(entry.read.maximum.value_or(0), 0);
  if (entry.read.maximum.value_or(-1) >= 0)
    entry.hint = lengthHint(session.texts, entry.longest);
}

void setUpTotalizerEntry(const Session& session, SettingEntry& entry) {
  if (entry.read.hasValue)
    entry.shown = platform::trimBlanks(entry.read.value);
  const bool isShort = entry.setting->is(StampAmount) && session.onRegister();
  if (entry.setting->is(CountsFromOne))
    entry.hint = session.texts[words::range] + (isShort ? " 1 - 9999  " : " 1 - 999999  ");
}

// Prepares an entry of the page "Lines" when the settings of a register are edited. The new value starts as the value
// that was read, so that the user can edit it.
void setUpDescriptiveLineEntry(SettingEntry& entry) {
  const bool isText = entry.setting->kind == ParameterKind::Text;
  entry.shown = isText ? withoutTrailingBlanks(entry.read.value) : platform::trimBlanks(entry.read.value);
  entry.resetToProposal(entry.shown);
  entry.longest = std::max(entry.read.maximum.value_or(0), 0);
}

Fault faultOfTextSetting(const Session& session, const SettingEntry& entry) {
  if (session.language == common::Language::Italian && entry.text.contains(u"TOTALE", Qt::CaseInsensitive))
    return session.texts.trimmed(words::reservedWord);
  if (hasForbiddenCharacter(session, entry.text))
    return faults::badCharacter(session.texts);
  return faults::ofText(session, entry.text, entry.longest);
}

Fault checkNumber(const Texts& texts, SettingEntry& entry) {
  const Parameter& limits = entry.read;
  if (entry.text == u" ")
    entry.text = "0";
  const bool isNegative = limits.minimum.value_or(0) < 0 && entry.text.size() > 1 && entry.text.startsWith(u'-');
  if (isNeitherEmptyNorNumber(entry.text.mid(isNegative ? 1 : 0), Digits::Whole))
    return faults::badCharacter(texts);
  const double value = leadingNumber(entry.text);
  const bool isWithin = !(limits.minimum && value < *limits.minimum) && !(limits.maximum && value > *limits.maximum);
  return isWithin ? Fault() : faults::outOfRange(texts, limits.minimum, limits.maximum);
}

Fault checkAmount(const Texts& texts, SettingEntry& entry, std::optional<int> mostDigits) {
  if (entry.text == u"0" && entry.setting->is(CountsFromOne))
    entry.text = "1";
  if (entry.text == u" ")
    entry.text = "0";
  QString& amount = entry.text;
  if (isNeitherEmptyNorNumber(amount))
    return faults::badCharacter(texts);
  amount.replace(u'.', u',');
  if (hasTooManyDecimals(amount))
    return faults::tooManyDecimals(texts, decimals);
  const bool isTooLong =
      mostDigits && (hasTooManyDigits(amount, *mostDigits) || isTooLongWithDecimals(amount, *mostDigits, decimals));
  return isTooLong ? faults::outOfRange(texts) : Fault();
}

// The limit of the first totalizer, "Highest change amount", holds for all totalizers. nullopt: this limit is not
// known, so each totalizer is checked against its own limit.
std::optional<int> amountDigitLimit(const SettingEntries& entries) {
  const auto first = std::ranges::find(entries, ParameterKind::Totalizer,
                                       [](const SettingEntry& entry) { return entry.setting->kind; });
  return first->available ? first->read.maximum : std::nullopt;
}

Fault checkEntry(const Session& session, SettingEntry& entry, std::optional<int> mostDigits) {
  if (!entry.setting->isTyped() || !entry.hasNewValueToStore())
    return {};
  if (entry.setting->kind == ParameterKind::Text)
    return faultOfTextSetting(session, entry);
  if (entry.setting->kind == ParameterKind::Number)
    return checkNumber(session.texts, entry);
  return checkAmount(session.texts, entry, mostDigits ? mostDigits : entry.read.maximum);
}

}  // namespace

bool SettingEntry::hasNewValueToStore() const {
  return entered && (!text.isEmpty() || setting->kind == ParameterKind::Text);
}

void SettingEntry::resetToProposal(const QString& value) {
  proposed = text = value;
  entered = false;
}

void SettingEntry::setTypedValue(const QString& typed) {
  text = typed;
  entered = typed != proposed;
  fault.reset();
}

void SettingEntry::markStored(const QString& value) {
  storedValue = read.value = value;
  read.hasValue = true;
  if (!hasNewValueToStore())
    return;
  shown = value;
  resetToProposal(value);
}

std::optional<QString> SettingEntry::valueToStore() const {
  if (hasNewValueToStore())
    return setting->kind == ParameterKind::Text && text == u" " ? QString() : text;
  if (!read.hasValue)
    return {};
  return setting->isFlag() ? text : read.value;
}

SettingEntries emptyEntries(const Session& session) {
  const bool secondStyleOnly = hasOnlySecondReportStyle(session);
  SettingEntries entries;
  for (const Setting& setting : settingsTable()) {
    const bool hidden = setting.is(Hidden) || (setting.is(ItalianOnly) && session.languageIndex() > 0) ||
                        (setting.is(PrintersOnly) && !session.has(common::FiscalPrinter)) ||
                        (setting.is(FirstStyleZ) && secondStyleOnly);
    entries.push_back({.setting = &setting, .visible = !hidden});
  }
  return entries;
}

void fillEntry(const Session& session, SettingEntry& entry, const Parameter& found, bool available) {
  const Setting& setting = *entry.setting;
  entry.read = found;
  entry.storedValue = found.value;
  entry.available = entry.editable = available;
  if (setting.isFlag())
    setUpFlagEntry(session, entry);
  else if (setting.isChoice())
    setUpChosenItem(session, entry);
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
    if (entry.setting->isDocumentNumber() && entry.hasNewValueToStore() &&
        leadingNumber(entry.text) < leadingNumber(entry.storedValue))
      lines += platform::trimBlanks(entry.setting->title(texts)) + texts[colon] +
               platform::trimBlanks(entry.storedValue) + " > " + platform::trimBlanks(entry.text);
  return lines;
}

bool findFaults(const Session& session, SettingEntries& entries) {
  const std::optional<int> mostDigits = amountDigitLimit(entries);
  SettingEntries checked = entries;
  for (SettingEntry& entry : checked)
    entry.fault = checkEntry(session, entry, mostDigits);
  const bool isWrong = std::ranges::any_of(checked, &SettingEntry::isWrong);
  if (isWrong)
    for (std::size_t index = 0; index < entries.size(); ++index)
      entries[index].fault = checked[index].fault;
  else
    entries = std::move(checked);
  return isWrong;
}

void fillEmptyWithReadValues(SettingEntries& entries) {
  for (SettingEntry& entry : entries)
    if (entry.setting->isTyped() && entry.text.isEmpty() && !entry.hasNewValueToStore())
      entry.resetToProposal(entry.shown);
}

}  // namespace configurator

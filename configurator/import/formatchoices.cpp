#include "configurator/import/formatchoices.h"

namespace configurator {
namespace {

using enum FormatChoice::Group;

constexpr int promotionPosition = 6;
constexpr int promotionTypePosition = 11;
constexpr int stockPosition = 17;
constexpr int periodicSalesPosition = 33;
constexpr int periodicQuantityPosition = 34;

template <int min, int max, int defaultValue>
int toRange(int stored) {
  return stored >= min && stored <= max ? stored : defaultValue;
}

template <int min, int max, int defaultValue>
int toRangeOrZero(int stored) {
  return stored == 0 ? 0 : toRange<min, max, defaultValue>(stored);
}

constexpr FormatChoice::Range sixOrNone{6, 6, true};

// clang-format off
constexpr FormatChoice choices[] = {
    {Text{201},  Descriptive, 2,                        {1, 30}},  // length of the description
    {Text{202},  Descriptive, 3,                        {1, 4}},   // price lists
    {Text{150},  Descriptive, 4,                        {4, 10}},  // digits of a price
    {Text{203},  Descriptive, 7,                        {8, 16, false, 8}, [](int link) { return link > 8 ? 16 : 8; }},
    {Text{204},  Descriptive, 12,                       sixOrNone, [](int fee) { return std::max(fee, 0); }},
    {Text{205},  Descriptive, promotionPosition,        {0, 1}},
    {Text{1109}, Descriptive, stockPosition,            sixOrNone, [](int digits) { return digits > 20 ? 0 : digits; }},
    {Text{208},  Daily,       1,                        {4, 10},       toRange<4, 10, 8>},  // sales
    {Text{209},  Daily,       2,                        {3, 8},        toRange<3, 8, 6>},   // quantity
    {Text{208},  Periodic,    periodicSalesPosition,    {4, 10, true}, toRangeOrZero<4, 10, 8>},
    {Text{209},  Periodic,    periodicQuantityPosition, {3, 8, true},  toRangeOrZero<3, 8, 6>},
};
// clang-format on

auto& storedNumber(auto& format, FormatChoice::Group group, int position) {
  return (group == Descriptive ? format.formatNumbers : format.lengthsOfTotals)
      .at(static_cast<std::size_t>(position - 1));
}

QString historyLineOf(FormatChoice::Group group, const QStringList& values) {
  QStringList entries;
  for (qsizetype index = 0; index < values.size(); ++index)
    if (choices[index].group == group)
      entries += values[index];
  return entries.join(u';');
}

}  // namespace

QStringList FormatChoice::entries() const {
  QStringList texts;
  if (range.allowsZero)
    texts += "0";
  for (int value = range.min; value <= range.max; value += range.step)
    texts += QString::number(value);
  return texts;
}

bool FormatChoice::isAvailable(const ChosenFormat& chosenFormat) const {
  return chosenFormat.hasStock || group != Descriptive || position != stockPosition;
}

QString FormatChoice::shownValue(const Format& format) const {
  const int stored = storedNumber(format, group, position);
  return QString::number(toShownValue == nullptr ? stored : toShownValue(stored));
}

std::span<const FormatChoice> formatChoices() {
  return choices;
}

bool storeChoices(ChosenFormat& chosenFormat, const QStringList& entries) {
  Format format = chosenFormat.format;
  for (qsizetype index = 0; const FormatChoice& choice : choices) {
    const QString& entry = entries.at(index++);
    if (entry.isEmpty() && choice.isAvailable(chosenFormat))
      return false;
    storedNumber(format, choice.group, choice.position) = entry.toInt();
  }
  storedNumber(format, Descriptive, promotionTypePosition) = format.formatNumberAt(promotionPosition);
  if (storedNumber(format, Periodic, periodicSalesPosition) == 0)
    storedNumber(format, Periodic, periodicQuantityPosition) = 0;

  chosenFormat.format = format;
  chosenFormat.descriptiveHistoryLine = historyLineOf(Descriptive, entries);
  chosenFormat.dailyHistoryLine = historyLineOf(Daily, entries);
  chosenFormat.periodicHistoryLine = historyLineOf(Periodic, entries);
  chosenFormat.isConfirmed = true;
  return true;
}

}  // namespace configurator

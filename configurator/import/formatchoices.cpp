#include "configurator/import/formatchoices.h"

namespace configurator {
namespace {

using enum FormatChoice::Group;

constexpr int promotionNumber = 6;
constexpr int promotionType = 11;
constexpr int stock = 17;
constexpr int periodicSales = 33;
constexpr int periodicQuantity = 34;

template <int min, int max, int defaultValue>
int toRange(int stored) {
  return stored >= min && stored <= max ? stored : defaultValue;
}

template <int min, int max, int defaultValue>
int toRangeOrZero(int stored) {
  return stored == 0 ? 0 : toRange<min, max, defaultValue>(stored);
}

constexpr FormatChoice::Values sixOrNone{6, 6, true};

// clang-format off
constexpr FormatChoice choices[] = {
    {Text{201},  Descriptive, 2,                {1, 30}},  // length of the description
    {Text{202},  Descriptive, 3,                {1, 4}},   // price lists
    {Text{150},  Descriptive, 4,                {4, 10}},  // digits of a price
    {Text{203},  Descriptive, 7,                {8, 16, false, 8}, [](int link) { return link > 8 ? 16 : 8; }},
    {Text{204},  Descriptive, 12,               sixOrNone, [](int fee) { return std::max(fee, 0); }},
    {Text{205},  Descriptive, promotionNumber,  {0, 1}},
    {Text{1109}, Descriptive, stock,            sixOrNone, [](int digits) { return digits > 20 ? 0 : digits; }},
    {Text{208},  Daily,       1,                {4, 10},       toRange<4, 10, 8>},  // sales
    {Text{209},  Daily,       2,                {3, 8},        toRange<3, 8, 6>},   // quantity
    {Text{208},  Periodic,    periodicSales,    {4, 10, true}, toRangeOrZero<4, 10, 8>},
    {Text{209},  Periodic,    periodicQuantity, {3, 8, true},  toRangeOrZero<3, 8, 6>},
};
// clang-format on

auto& numberIn(auto& format, FormatChoice::Group group, int number) {
  return (group == Descriptive ? format.numbers : format.totalLengths).at(static_cast<std::size_t>(number - 1));
}

QString summary(FormatChoice::Group group, const QStringList& values) {
  QStringList entries;
  for (qsizetype index = 0; index < values.size(); ++index)
    if (choices[index].group == group)
      entries += values[index];
  return entries.join(u';');
}

}  // namespace

QStringList FormatChoice::entries() const {
  QStringList texts;
  if (values.allowsZero)
    texts += "0";
  for (int value = values.min; value <= values.max; value += values.step)
    texts += QString::number(value);
  return texts;
}

bool FormatChoice::isAvailable(const ChosenFormat& chosen) const {
  return chosen.hasStock || group != Descriptive || number != stock;
}

QString FormatChoice::shownValue(const Format& format) const {
  const int stored = numberIn(format, group, number);
  return QString::number(toShownValue == nullptr ? stored : toShownValue(stored));
}

std::span<const FormatChoice> formatChoices() {
  return choices;
}

bool storeChoices(ChosenFormat& chosen, const QStringList& entries) {
  Format format = chosen.format;
  for (qsizetype index = 0; const FormatChoice& choice : choices) {
    const QString& entry = entries.at(index++);
    if (entry.isEmpty() && choice.isAvailable(chosen))
      return false;
    numberIn(format, choice.group, choice.number) = entry.toInt();
  }
  numberIn(format, Descriptive, promotionType) = format.number(promotionNumber);
  if (numberIn(format, Periodic, periodicSales) == 0)
    numberIn(format, Periodic, periodicQuantity) = 0;

  chosen.format = format;
  chosen.descriptiveSummary = summary(Descriptive, entries);
  chosen.dailySummary = summary(Daily, entries);
  chosen.periodicSummary = summary(Periodic, entries);
  chosen.isSaved = true;
  return true;
}

}  // namespace configurator

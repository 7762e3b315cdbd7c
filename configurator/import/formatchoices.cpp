#include "configurator/import/formatchoices.h"

namespace configurator {
namespace {

using enum FormatChoice::Group;

constexpr int promotionNumber = 6;
constexpr int promotionType = 11;
constexpr int stock = 17;
constexpr int periodicSales = 33;
constexpr int periodicQuantity = 34;

template <int from, int to, int usual>
int withinOrDefault(int stored) {
  return stored >= from && stored <= to ? stored : usual;
}

template <int from, int to, int usual>
int zeroOrWithinOrDefault(int stored) {
  return stored == 0 ? 0 : withinOrDefault<from, to, usual>(stored);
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
    {Text{208},  Daily,       1,                {4, 10},       withinOrDefault<4, 10, 8>},  // sales
    {Text{209},  Daily,       2,                {3, 8},        withinOrDefault<3, 8, 6>},   // quantity
    {Text{208},  Periodic,    periodicSales,    {4, 10, true}, zeroOrWithinOrDefault<4, 10, 8>},
    {Text{209},  Periodic,    periodicQuantity, {3, 8, true},  zeroOrWithinOrDefault<3, 8, 6>},
};
// clang-format on

auto& numberIn(auto& format, FormatChoice::Group group, int number) {
  return (group == Descriptive ? format.numbers : format.totals).at(static_cast<std::size_t>(number - 1));
}

QString summary(FormatChoice::Group group, const QStringList& chosen) {
  QStringList entries;
  for (qsizetype index = 0; index < chosen.size(); ++index)
    if (choices[index].group == group)
      entries += chosen[index];
  return entries.join(u';');
}

}  // namespace

QStringList FormatChoice::entries() const {
  QStringList list;
  if (values.zero)
    list += "0";
  for (int value = values.from; value <= values.to; value += values.step)
    list += QString::number(value);
  return list;
}

bool FormatChoice::isAvailable(const ChosenFormat& chosen) const {
  return chosen.withStock || group != Descriptive || number != stock;
}

QString FormatChoice::shownValue(const Format& format) const {
  const int stored = numberIn(format, group, number);
  return QString::number(toShown == nullptr ? stored : toShown(stored));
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
  chosen.descriptive = summary(Descriptive, entries);
  chosen.daily = summary(Daily, entries);
  chosen.periodic = summary(Periodic, entries);
  chosen.isSaved = true;
  return true;
}

}  // namespace configurator

#include "configurator/databases/engine/formatlines.h"
#include "configurator/core/datawords.h"

#include <numeric>

namespace configurator {
namespace {

using Kind = FormatLine::Kind;

QString numberOrNA(Listed rule, int value, int firstOfTotal) {
  const bool known = rule == Listed::Always || (rule == Listed::UnlessZero ? value : firstOfTotal) != 0;
  return known ? QString::number(value) : QStringLiteral("N.A.");
}

std::vector<int> positionsOfListedNumbers(const FormatTable& table) {
  if (!table.page.numbers.empty())
    return {table.page.numbers.begin(), table.page.numbers.end()};
  std::vector<int> all(table.numbers.size());
  std::iota(all.begin(), all.end(), 1);
  return all;
}

}  // namespace

std::vector<FormatLine> formatLines(const Texts& texts, const Database& database, const Format& format) {
  const FormatTable& table = database.format;
  std::vector<FormatLine> lines;
  const auto add = [&](Kind kind, const Caption& caption, const QString& value = {}) {
    lines.push_back({kind, captionText(texts, caption).simplified(), value});
  };

  auto count = format.counts.begin();
  for (const Caption& caption : table.counts)
    add(Kind::Number, caption, QString::number(*count++));
  for (const Caption& type : table.types)
    add(Kind::Detail, type, QString::number(*count++));
  while (!table.page.furtherType.isEmpty() && count != format.counts.end())
    add(Kind::Detail, table.page.furtherType, QString::number(*count++));

  if (!table.page.heading.isEmpty())
    add(Kind::Heading, table.page.heading);
  for (const int index : positionsOfListedNumbers(table)) {
    const FormatNumber& number = table.numbers[static_cast<std::size_t>(index - 1)];
    add(Kind::Number, number.caption, numberOrNA(number.listed, format.number(index), format.number(index)));
  }

  auto value = format.totals.begin();
  for (const TotalSet& set : table.totals.first(std::min(table.page.sets, table.totals.size()))) {
    add(Kind::Heading, set.heading);
    for (const TotalNumbers& total : set.totals) {
      const int first = *value++;
      add(Kind::Number, total.caption, numberOrNA(total.listed, first, first));
      for (int left = total.words - 1; left > 0; --left)
        add(Kind::Detail, {left > 1 ? words::amountInCurrency : words::quantity},
            numberOrNA(total.listed, *value++, first));
    }
  }
  return lines;
}

}  // namespace configurator

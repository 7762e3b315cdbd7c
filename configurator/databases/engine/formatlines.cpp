#include "configurator/databases/engine/formatlines.h"
#include "configurator/core/datawords.h"

#include <numeric>

namespace configurator {
namespace {

using Kind = FormatLine::Kind;

QString numberOrNA(DisplayRule rule, int value, int firstLength) {
  const bool isKnown = rule == DisplayRule::Always || (rule == DisplayRule::UnlessZero ? value : firstLength) != 0;
  return isKnown ? QString::number(value) : QStringLiteral("N.A.");
}

std::vector<int> positionsOfListedNumbers(const FormatTable& table) {
  if (!table.page.listedPositions.empty())
    return {table.page.listedPositions.begin(), table.page.listedPositions.end()};
  std::vector<int> positions(table.numbers.size());
  std::iota(positions.begin(), positions.end(), 1);
  return positions;
}

}  // namespace

std::vector<FormatLine> linesOfFormat(const Texts& texts, const Database& database, const Format& format) {
  const FormatTable& table = database.formatTable;
  std::vector<FormatLine> lines;
  const auto add = [&](Kind kind, const Caption& caption, const QString& value = {}) {
    lines.push_back({kind, captionText(texts, caption).simplified(), value});
  };

  auto count = format.counts.begin();
  for (const Caption& caption : table.countCaptions)
    add(Kind::Number, caption, QString::number(*count++));
  for (const Caption& typeName : table.typeNames)
    add(Kind::Detail, typeName, QString::number(*count++));
  while (!table.page.unnamedType.isEmpty() && count != format.counts.end())
    add(Kind::Detail, table.page.unnamedType, QString::number(*count++));

  if (!table.page.heading.isEmpty())
    add(Kind::Heading, table.page.heading);
  for (const int position : positionsOfListedNumbers(table)) {
    const FormatNumber& number = table.numbers[static_cast<std::size_t>(position - 1)];
    add(Kind::Number, number.caption,
        numberOrNA(number.displayRule, format.formatNumberAt(position), format.formatNumberAt(position)));
  }

  auto length = format.lengthsOfTotals.begin();
  for (const TotalSet& set : table.totals.first(std::min(table.page.totalSetCount, table.totals.size()))) {
    add(Kind::Heading, set.heading);
    for (const TotalNumbers& total : set.totals) {
      const int firstLength = *length++;
      add(Kind::Number, total.caption, numberOrNA(total.displayRule, firstLength, firstLength));
      for (int remaining = total.lengthCount - 1; remaining > 0; --remaining)
        add(Kind::Detail, {remaining > 1 ? words::amountInCurrency : words::quantity},
            numberOrNA(total.displayRule, *length++, firstLength));
    }
  }
  return lines;
}

}  // namespace configurator

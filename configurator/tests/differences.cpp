#include "configurator/tests/differences.h"

#include <QRegularExpression>
#include <array>
#include <map>

namespace configurator::testing {

QString kindOf(const QString& line) {
  return line.first(line.indexOf(u' '));
}

std::vector<Difference> differences(const Dump& before, const Dump& after) {
  std::map<QString, std::array<QStringList, 2>> lines;
  for (std::size_t side = 0; const Dump* dump : {&before, &after}) {
    for (const QString& line : *dump) {
      const qsizetype colon = line.indexOf(u':');
      lines[line.first(colon).simplified()][side] = line.sliced(colon + 2).split(u';');
    }
    ++side;
  }
  std::vector<Difference> found;
  const QString absent = QStringLiteral("(absent)");
  for (const auto& [name, sides] : lines) {
    const qsizetype fields = std::max(sides[0].size(), sides[1].size());
    for (qsizetype field = 0; field < fields; ++field)
      if (const QString one = sides[0].value(field, absent), other = sides[1].value(field, absent); one != other)
        found.push_back({fields == 1 ? name : name + " #" + QString::number(field + 1), one, other});
  }
  return found;
}

bool matches(const char* pattern, const QString& text) {
  static std::map<const char*, QRegularExpression> compiled;
  const auto [known, isNew] = compiled.try_emplace(pattern);
  if (isNew)
    known->second.setPattern(QRegularExpression::anchoredPattern(pattern));
  return known->second.match(text).hasMatch();
}

}  // namespace configurator::testing

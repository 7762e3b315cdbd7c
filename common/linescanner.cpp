#include "common/linescanner.h"

#include <utility>

#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace common {
namespace {

constexpr QStringView continuationMark = u" _";

}  // namespace

LineScanner::LineScanner(QString text) : text_(platform::toUpperAnsi(std::move(text)).replace(u'\t', u' ')) {}

std::optional<LineScanner::Item> LineScanner::next() {
  for (qsizetype lineEnd = 0; (lineEnd = text_.indexOf(u'\n', offset_)) >= 0;) {
    QStringView line = QStringView(text_).sliced(offset_, lineEnd - offset_);
    offset_ = lineEnd + 1;
    const bool endsWithReturn = line.endsWith(u'\r');
    if (endsWithReturn)
      line.chop(1);
    if (line.isEmpty())
      continue;
    ++nonEmptyLineCount_;
    if (!endsWithReturn && line.contains(u'\r'))
      return Item{Item::Kind::Malformed, std::exchange(partialStatement_, {})};
    if (std::optional<Item> item = scanLine(line))
      return item;
  }
  return {};
}

QString LineScanner::unfinishedStatement() const {
  return platform::trimBlanks(partialStatement_ + text_.sliced(offset_));
}

std::optional<LineScanner::Item> LineScanner::scanLine(QStringView line) {
  if (line.front() == u':' || line.front() == u'\'')
    return {};
  if (line.front() == u'[') {
    const QString partialStatement = std::exchange(partialStatement_, {});
    const qsizetype bracket = line.indexOf(u']');
    if (bracket < 2)
      return Item{Item::Kind::Malformed, partialStatement};
    return Item{Item::Kind::Section, platform::trimBlanks(line.sliced(1, bracket - 1))};
  }
  const QString text = platform::trimBlanks(line);
  if (text.endsWith(continuationMark)) {
    partialStatement_ += text.chopped(continuationMark.size());
    return {};
  }
  const QString statement = std::exchange(partialStatement_, {}) + text;
  if (statement.isEmpty())
    return {};
  return Item{Item::Kind::Statement, statement};
}

Statement splitStatement(QStringView statement) {
  const qsizetype separator = statement.indexOf(u'=');
  if (separator < 0)
    return {statement.toString(), {}};
  return {platform::trimBlanks(statement.first(separator)), platform::trimBlanks(statement.sliced(separator + 1))};
}

}  // namespace common

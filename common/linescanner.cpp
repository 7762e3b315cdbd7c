#include "common/linescanner.h"

#include <utility>

#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace common {
namespace {

constexpr QStringView continuation = u" _";

}  // namespace

LineScanner::LineScanner(QString text) : text_(platform::capitals(std::move(text)).replace(u'\t', u' ')) {}

std::optional<LineScanner::Item> LineScanner::next() {
  for (qsizetype feed = 0; (feed = text_.indexOf(u'\n', at_)) >= 0;) {
    QStringView line = QStringView(text_).sliced(at_, feed - at_);
    at_ = feed + 1;
    const bool endsWithReturn = line.endsWith(u'\r');
    if (endsWithReturn)
      line.chop(1);
    if (line.isEmpty())
      continue;
    ++nonEmptyLineCount_;
    if (!endsWithReturn && line.contains(u'\r'))
      return Item{Item::Kind::Malformed, std::exchange(pending_, {})};
    if (std::optional<Item> item = scanNonEmptyLine(line))
      return item;
  }
  return {};
}

QString LineScanner::unfinishedStatement() const {
  return platform::trimBlanks(pending_ + text_.sliced(at_));
}

std::optional<LineScanner::Item> LineScanner::scanNonEmptyLine(QStringView line) {
  if (line.front() == u':' || line.front() == u'\'')
    return {};
  if (line.front() == u'[') {
    const QString dropped = std::exchange(pending_, {});
    const qsizetype bracket = line.indexOf(u']');
    if (bracket < 2)
      return Item{Item::Kind::Malformed, dropped};
    return Item{Item::Kind::Section, platform::trimBlanks(line.sliced(1, bracket - 1))};
  }
  const QString words = platform::trimBlanks(line);
  if (words.endsWith(continuation)) {
    pending_ += words.chopped(continuation.size());
    return {};
  }
  const QString statement = std::exchange(pending_, {}) + words;
  if (statement.isEmpty())
    return {};
  return Item{Item::Kind::Statement, statement};
}

Statement splitStatement(QStringView statement) {
  const qsizetype equals = statement.indexOf(u'=');
  if (equals < 0)
    return {statement.toString(), {}};
  return {platform::trimBlanks(statement.first(equals)), platform::trimBlanks(statement.sliced(equals + 1))};
}

}  // namespace common

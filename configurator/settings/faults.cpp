#include "configurator/settings/faults.h"

#include <algorithm>
#include <functional>

#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/settings/parameterfile.h"
#include "configurator/settings/parameterstore.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto decimalsAtMost = Text{1353};
constexpr auto valueOutOfRange = Text{843};

// Returns the first character for which a text or a number was refused. The caller does not say which rule was broken,
// so the rules are tried in turn: first those for all texts, then those for numbers.
QChar findBadCharacter(const Session& session, const QString& text) {
  const auto isDigit = [](QChar character) { return character >= u'0' && character <= u'9'; };
  const std::function<bool(QChar)> rules[] = {
      [&session](QChar character) { return canStoreUnchanged(session, character); },
      [&session](QChar character) { return !hasForbiddenCharacter(session, character); },
      [&](QChar character) { return isDigit(character) || character == u',' || character == u'.'; },
      isDigit,
  };
  for (const auto& isAllowed : rules)
    if (const auto* const character = std::ranges::find_if_not(text, isAllowed); character != text.end())
      return *character;
  return {};
}

}  // namespace

QString lengthHint(const Texts& texts, int maxLength, bool blankBeforeNumber) {
  return texts[words::atMost] +
         (blankBeforeNumber ? platform::withLeadingBlank(maxLength) : QString::number(maxLength)) +
         texts[words::characters];
}

QString rangeInBrackets(int min, int max) {
  return QString(" (%1 - %2)").arg(min).arg(max);
}

namespace faults {

QString badCharacter(const Session& session, const QString& text) {
  const QString message = session.texts.trimmed(words::characterNotAllowed);
  const QChar character = findBadCharacter(session, text);
  const bool isVisible = character.isPrint() && !character.isSpace();
  return isVisible ? message + session.texts[colon] + character : message;
}

QString tooLong(const Texts& texts, int maxLength) {
  return lengthHint(texts, maxLength).simplified();
}

QString tooManyDecimals(const Texts& texts, int maxDecimals) {
  return texts.trimmed(decimalsAtMost) + platform::withLeadingBlank(maxDecimals);
}

QString outOfRange(const Texts& texts, std::optional<int> min, std::optional<int> max) {
  const QString message = texts.trimmed(valueOutOfRange);
  return min && max ? message + rangeInBrackets(*min, *max) : message;
}

Fault ofText(const Session& session, const QString& text, int maxLength) {
  if (canStoreUnchanged(session, text, maxLength))
    return {};
  const int fieldWidth = static_cast<int>(settingsFileLayout(ParameterKind::Text).valueWidth);
  const int limit = maxLength > 0 ? std::min(maxLength, fieldWidth) : fieldWidth;
  return canStoreUnchanged(session, text.left(limit)) ? tooLong(session.texts, limit) : badCharacter(session, text);
}

}  // namespace faults
}  // namespace configurator

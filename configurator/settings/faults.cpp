#include "configurator/settings/faults.h"

#include <algorithm>

#include "configurator/core/messages.h"
#include "configurator/settings/parameterfile.h"
#include "configurator/settings/parameterstore.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto decimalsAtMost = Text{1353};
constexpr auto valueOutOfRange = Text{843};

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

QString badCharacter(const Texts& texts) {
  return texts.trimmed(words::characterNotAllowed);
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
  return canStoreUnchanged(session, text.left(limit)) ? tooLong(session.texts, limit) : badCharacter(session.texts);
}

}  // namespace faults
}  // namespace configurator

#include "configurator/settings/limitwords.h"

#include <algorithm>

#include "configurator/core/messages.h"
#include "configurator/settings/parameterfile.h"
#include "configurator/settings/parameterstore.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto decimalsAtMost = Text{1353};
constexpr auto beyondLimits = Text{843};

}  // namespace

QString lengthHint(const Texts& texts, int longest, bool blankBeforeNumber) {
  return texts[words::atMost] + (blankBeforeNumber ? platform::toSignedText(longest) : QString::number(longest)) +
         texts[words::characters];
}

QString rangeInBrackets(int lowest, int highest) {
  return QString(" (%1 - %2)").arg(lowest).arg(highest);
}

namespace faults {

QString badCharacter(const Texts& texts) {
  return texts.trimmed(words::characterNotAllowed);
}

QString tooLong(const Texts& texts, int longest) {
  return lengthHint(texts, longest).simplified();
}

QString tooManyDecimals(const Texts& texts, int most) {
  return texts.trimmed(decimalsAtMost) + platform::toSignedText(most);
}

QString outOfRange(const Texts& texts, std::optional<int> lowest, std::optional<int> highest) {
  const QString message = texts.trimmed(beyondLimits);
  return lowest && highest ? message + rangeInBrackets(*lowest, *highest) : message;
}

Fault ofText(const Session& session, const QString& text, int longest) {
  if (canStoreUnchanged(session, text, longest))
    return {};
  const int fieldWidth = static_cast<int>(settingsFileLayout(ParameterKind::Text).valueWidth);
  const int limit = longest > 0 ? std::min(longest, fieldWidth) : fieldWidth;
  return canStoreUnchanged(session, text.left(limit)) ? tooLong(session.texts, limit) : badCharacter(session.texts);
}

}  // namespace faults
}  // namespace configurator

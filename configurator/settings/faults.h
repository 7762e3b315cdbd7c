#pragma once

#include <optional>

#include "configurator/core/session.h"

// Texts for the editors of parameters: which values are allowed, and why a value was refused.
namespace configurator {

QString lengthHint(const Texts& texts, int maxLength, bool blankBeforeNumber = true);  // "Max. 24 characters."

using Fault = std::optional<QString>;  // nullopt: the value is right

QString rangeInBrackets(int min, int max);  // " (1 - 9)"

namespace faults {

// Returns a message that a text or a number has a character that is not allowed, and names this character if it can be
// seen.
QString badCharacter(const Session& session, const QString& text);
QString tooLong(const Texts& texts, int maxLength);
QString tooManyDecimals(const Texts& texts, int maxDecimals);
QString outOfRange(const Texts& texts, std::optional<int> min = {}, std::optional<int> max = {});
// Returns why a text cannot be stored: it is too long, or it has a character that is not allowed. `maxLength`: the most
// characters that the parameter takes; 0: as many as a settings file has room for.
Fault ofText(const Session& session, const QString& text, int maxLength = 0);

}  // namespace faults
}  // namespace configurator

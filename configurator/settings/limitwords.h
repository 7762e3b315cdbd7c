#pragma once

#include <optional>

#include "configurator/core/session.h"

// How the editors of parameters tell a limit, and why a value that was typed cannot be taken.
namespace configurator {

QString lengthHint(const Texts& texts, int longest, bool spaced = true);  // a text's tool tip

using Fault = std::optional<QString>;  // none: the value is right

QString rangeWords(int lowest, int highest);  // what follows a reason

namespace faults {

QString badCharacter(const Texts& texts);
QString tooLong(const Texts& texts, int longest);
QString tooManyDecimals(const Texts& texts, int most);
QString outOfRange(const Texts& texts, std::optional<int> lowest = {}, std::optional<int> highest = {});
// Of a text that would not come back as it was typed. 0: no limit but the place in a file.
Fault ofText(const Session& session, const QString& text, int longest = 0);

}  // namespace faults
}  // namespace configurator

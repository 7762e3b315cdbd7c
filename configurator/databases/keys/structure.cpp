#include "configurator/databases/keys/structure.h"

#include "configurator/core/report.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/numbers.h"

namespace configurator {

std::optional<Format> readKeyFormat(Session& session) {
  if (!hasFormatFile(session, accessKeys)) {
    platform::boxes::critical(accessKeys.editing.messages.noFile.translated(session.texts));
    return {};
  }
  const ErrorContext context{.name = "INFOPLUINDACCSUFILE",
                             .module = "R_DbPluIndAcc",
                             .box = ErrorContext::Box::Routine,
                             .identification = " INFOPLUINDACCSUFILE : "};
  return attempt(session, context, std::optional<Format>(), [&session] { return fileFormat(session, accessKeys); });
}

QStringList shownKeyFormatLines(const Session& session, const Format& format) {
  const auto line = [&session](const Caption& caption, int value, Listed listed) {
    constexpr int captionWidth = 50;
    const QString shown = value == 0 && listed != Listed::Always ? " N.A." : platform::withBlankOrMinus(value);
    return caption.translated(session.texts).leftJustified(captionWidth, u' ', true) + shown;
  };
  QStringList numbers{" "};
  for (const FormatNumber& number : accessKeys.format.numbers)
    if (!number.caption.isEmpty())
      numbers += line(number.caption, format.number(number.place), number.listed);
  const QStringList count{"", line(accessKeys.format.counts.back(), format.counts.back(), Listed::Always)};
  return session.onPenDrive() ? numbers + count : count + numbers;
}

}  // namespace configurator

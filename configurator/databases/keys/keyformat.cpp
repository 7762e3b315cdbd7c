#include "configurator/databases/keys/keyformat.h"

#include "configurator/core/report.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/numbers.h"

namespace configurator {

std::optional<Format> readKeyFormat(Session& session) {
  if (!hasFormatFile(session, accessKeys)) {
    platform::boxes::critical(accessKeys.editor.messages.noFile.translated(session.texts));
    return {};
  }
  const ErrorContext context{.routine = "INFOPLUINDACCSUFILE",
                             .module = "R_DbPluIndAcc",
                             .box = ErrorContext::Box::RoutineFirst,
                             .boxPrefix = " INFOPLUINDACCSUFILE : "};
  return attempt(session, context, std::optional<Format>(), [&session] { return formatFromFile(session, accessKeys); });
}

QStringList keyFormatLines(const Session& session, const Format& format) {
  const auto makeLine = [&session](const Caption& caption, int value, DisplayRule displayRule) {
    constexpr int captionWidth = 50;
    const QString valueText =
        value == 0 && displayRule != DisplayRule::Always ? " N.A." : platform::withLeadingBlank(value);
    return caption.translated(session.texts).leftJustified(captionWidth, u' ', true) + valueText;
  };
  QStringList numberLines{" "};
  for (const FormatNumber& number : accessKeys.formatTable.numbers)
    if (!number.caption.isEmpty())
      numberLines += makeLine(number.caption, format.formatNumberAt(number.position), number.displayRule);
  const QStringList countLines{
      "", makeLine(accessKeys.formatTable.countCaptions.back(), format.counts.back(), DisplayRule::Always)};
  return session.isOnPenDrive() ? numberLines + countLines : countLines + numberLines;
}

}  // namespace configurator

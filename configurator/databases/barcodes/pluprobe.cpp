#include "configurator/databases/barcodes/pluprobe.h"

#include <cmath>

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/mover.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/records.h"

namespace configurator {
namespace {

constexpr auto olderSeries = Text{870};
constexpr auto cannotBeHandled = Text{871};

void logFinding(Session& session, const QString& finding) {
  session.log.addToList(" *INF :" + finding + ' ' + barCodePlus.names.inLog + ' ');
}

void showOlderSeriesError(Session& session) {
  session.log.addToList("  Il DB dei PLU BCR e' stato formattato usando i comandi");
  session.log.addToList("  della serie 950 (BREVIX) : NON e' possibile gestire i dati !");
  platform::boxes::critical(session.texts.lines({olderSeries, cannotBeHandled}));
}

Probe queryPluFormatOrThrow(Session& session) {
  QString description;
  const int code = session.link().databases.readFormatName(devices::Database::PEX, description);
  if (description == u"5" || description == u"3") {
    showOlderSeriesError(session);
    return {Found::Unreadable};
  }
  Probe probe = answerKind(code) == AnswerKind::Nothing ? Probe{Found::Unreadable, {}, code}
                                                        : probeRegisterWithoutLog(session, barCodePlus);
  if (probe.found != Found::Present) {
    logFinding(session, answerKind(probe.code) == AnswerKind::Nothing ? ' ' + silenceText(session)
                                                                      : session.texts[words::databaseNotOnRegister]);
  } else if (descriptionLength(barCodePlus, probe.format) == 0) {
    logFinding(session, session.texts[words::notFormatted]);
    probe.found = Found::NotFormatted;
  }
  return probe;
}

QString textWithCaption(const Texts& texts, const Field& field, const QString& text) {
  return captionText(texts, field.caption).trimmed() + texts[colon] + text;
}

bool canHold(const Format& ecr, const Field& field, const QString& text) {
  return hasField(ecr, field) &&
         (!field.content.isCounted ||
          std::abs(amountIn(text)) < std::pow(10, ecr.number(field.availability.positionInFormat)));
}

}  // namespace

Probe queryPluFormat(Session& session) {
  try {
    return queryPluFormatOrThrow(session);
  } catch (const platform::RunTimeError& error) {
    reportFailure(session, barCodePlus, barCodePlus.names.routines.probe, error);
    return {Found::Unreadable};
  }
}

ResultCode checkPlusFitRegister(Session& session, const platform::Record& pluFileHeader) {
  const Probe ecr = throwIfSilent(queryPluFormat(session));
  return ecr.found == Found::Present ? findMismatch(session, barCodePlus, pluFileHeader, ecr.format) : NotChecked;
}

QString firstUnstorableText(Session& session, const Plu& plu, const Format& file, const Format& ecr) {
  for (qsizetype index = 0; index < plu.texts.size(); ++index)
    if (const Field& field = barCodePlus.fields[std::size_t(index)];
        !fitsOnRegister({session, barCodePlus, ecr}, file, field, plu.texts[index]))
      return textWithCaption(session.texts, field, plu.texts[index]);
  return {};
}

QString removeUnsupportedValues(const Texts& texts, Plu& plu, const Format& file, const Format& ecr) {
  QStringList lost;
  for (qsizetype index = 0; const Field& field : barCodePlus.fields) {
    QString& text = plu.texts[index++];
    if (isBlankOrZero({text}) || canHold(ecr, field, text))
      continue;
    if (hasField(file, field))
      lost += textWithCaption(texts, field, text);
    text.clear();
  }
  return lost.join("; ");
}

bool canReadPlus(const Probe& probe) {
  return probe.found == Found::Present || probe.found == Found::NotFormatted;
}

}  // namespace configurator

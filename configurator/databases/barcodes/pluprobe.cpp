#include "configurator/databases/barcodes/pluprobe.h"

#include <cmath>

#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/mover.h"
#include "configurator/databases/barcodes/commands.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/engine/fieldrules.h"
#include "configurator/databases/engine/records.h"

namespace configurator {
namespace {

constexpr auto olderSeries = Text{870};
constexpr auto cannotBeHandled = Text{871};

void logFinding(Session& session, const QString& finding) {
  session.log.addToMessageList(" *INF :" + finding + ' ' + barCodePlu.reportTexts.failureSuffix + ' ');
}

void showOlderSeriesError(Session& session) {
  session.log.addToMessageList("  Il DB dei PLU BCR e' stato formattato usando i comandi");
  session.log.addToMessageList("  della serie 950 (BREVIX) : NON e' possibile gestire i dati !");
  platform::boxes::critical(session.texts.lines({olderSeries, cannotBeHandled}));
}

Probe probePluDatabase(Session& session) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  QString formatName;
  const int code = session.link().databases.readFormatName(devices::Database::BarCodePlu, formatName);
  if (formatName == u"5" || formatName == u"3") {
    showOlderSeriesError(session);
    return {ProbeStatus::Unreadable};
  }
  Probe probe = answerKind(code) == AnswerKind::Silent ? Probe{ProbeStatus::Unreadable, {}, code}
                                                       : probeRegisterWithoutLog(session, barCodePlu);
  if (probe.status != ProbeStatus::Present) {
    logFinding(session, answerKind(probe.code) == AnswerKind::Silent ? ' ' + noAnswerText(session)
                                                                     : session.texts[words::databaseNotOnRegister]);
  } else if (descriptionLength(barCodePlu, probe.format) == 0) {
    logFinding(session, session.texts[words::notFormatted]);
    probe.status = ProbeStatus::NotFormatted;
  }
  return probe;
}

QString textWithCaption(const Texts& texts, const Field& field, const QString& text) {
  return captionText(texts, field.caption).trimmed() + texts[colon] + text;
}

// Whether the register takes this stock. A register refuses the whole PLU if its stock has too many digits.
bool fitsStockField(const Format& registerFormat, const QString& stock) {
  const int maxDigits = registerFormat.formatNumberAt(barCodePlu.fields[pluField::stock].availability.positionInFormat);
  return std::abs(amountIn(stock)) < std::pow(10, maxDigits);
}

bool canHold(const Format& registerFormat, const Field& field, const QString& text) {
  return hasField(registerFormat, field) && (!field.content.changesWithSales || fitsStockField(registerFormat, text));
}

// Whether the register would lose a value of the PLU. The stock does not count, because the register keeps its own.
bool losesValue(Session& session, Plu plu, const Format& configurationFormat, const Format& registerFormat) {
  plu.texts[pluField::stock].clear();
  return !plu.deleted && (!firstUnstorableText(session, plu, configurationFormat, registerFormat).isEmpty() ||
                          !removeUnsupportedValues(session.texts, plu, configurationFormat, registerFormat).isEmpty());
}

}  // namespace

Probe queryPluFormat(Session& session) {
  try {
    return probePluDatabase(session);
  } catch (const platform::RunTimeError& error) {
    reportFailure(session, barCodePlu, barCodePlu.reportTexts.routines.probe, error);
    return {ProbeStatus::Unreadable};
  }
}

ResultCode checkPluFitRegister(Session& session, const PluFiles& files) {
  const Probe probe = throwIfSilent(queryPluFormat(session));
  return probe.status == ProbeStatus::Present ? checkPluFit(session, files, probe.format) : NotChecked;
}

ResultCode checkPluFit(Session& session, const PluFiles& files, const Format& registerFormat) {
  const int mismatch = findMismatch(session, barCodePlu, readHeader(session, barCodePlu), registerFormat);
  if (mismatch == 0 || mismatch == NotChecked)
    return mismatch;
  const Format format = files.format();
  for (int number = 1; number <= files.recordCount(); ++number)
    if (losesValue(session, files.plu(number), format, registerFormat))
      return mismatch;
  return 0;
}

std::optional<QString> pluFieldFault(const RecordContext& context, int fieldIndex, const QString& text) {
  const Field& field = barCodePlu.fields[fieldIndex];
  if (!hasField(context.format, field))
    return {};
  Entry entry{.oldValue = {}, .newValue = text, .fault = {}};
  Check check{context, field, entry, entry};
  field.content.check(check);
  if (check.isValid())
    return {};
  return fieldCaption(context, field).trimmed() + (text.isEmpty() ? QString() : " : " + entry.fault);
}

std::optional<QString> departmentFault(Session& session, PluSendMode mode, const Format& format, const Plu& plu) {
  const QString& department = plu.texts[pluField::department];
  const bool isCountKnown = session.limits.sizes.departmentCount > 0;
  const bool isUnchanged = mode == PluSendMode::Modify && department.isEmpty();
  if (!isCountKnown || isUnchanged)
    return {};
  return pluFieldFault({session, barCodePlu, format, {}, {}, true}, pluField::department,
                       department.isEmpty() ? "0" : department);
}

QString firstUnstorableText(Session& session, const Plu& plu, const Format& configurationFormat,
                            const Format& registerFormat) {
  for (qsizetype index = 0; index < plu.texts.size(); ++index)
    if (const Field& field = barCodePlu.fields[std::size_t(index)];
        !field.content.changesWithSales &&
        !fitsOnRegister({session, barCodePlu, registerFormat}, configurationFormat, field, plu.texts[index]))
      return textWithCaption(session.texts, field, plu.texts[index]);
  return {};
}

QString removeUnsupportedValues(const Texts& texts, Plu& plu, const Format& configurationFormat,
                                const Format& registerFormat) {
  QStringList lostValues;
  for (qsizetype index = 0; const Field& field : barCodePlu.fields) {
    QString& text = plu.texts[index++];
    if (isBlankOrZero(text) || canHold(registerFormat, field, text))
      continue;
    if (hasField(configurationFormat, field))
      lostValues += textWithCaption(texts, field, text);
    text.clear();
  }
  return lostValues.join("; ");
}

bool canReadPlu(const Probe& probe) {
  return probe.status == ProbeStatus::Present || probe.status == ProbeStatus::NotFormatted;
}

}  // namespace configurator

#include "configurator/core/resultcode.h"
#include "configurator/core/messages.h"

namespace configurator {
namespace {

using devices::Answer;

constexpr auto noAnswer = Text{1270};
constexpr auto linkLost = Text{1271};
constexpr auto otherRegister = Text{1273};
constexpr auto userDeclined = Text{1738};
constexpr auto registerBusy = Text{1225};
constexpr auto runFirst = Text{1224};
constexpr auto codeExists = Text{1421};
constexpr auto memoryFull = Text{1422};

// Codes with which a register refuses a bar-code PLU.
constexpr int CodeExists = 54, MemoryFull = 56;

QString pendingWorkText(const Session& session) {
  const RegisterFacts::ZReportStates& zReports = session.registerFacts.zReports;
  const struct {
    int value;
    const char* name;
  } reports[] = {{zReports.Z10, "Z10"}, {zReports.Z20, "Z20"}, {zReports.Z17, "Z17"}, {zReports.Z4, "Z4"},
                 {zReports.Z14, "Z14"}, {zReports.Z18, "Z18"}, {zReports.Z28, "Z28"}};
  QStringList names;
  for (const auto& [value, name] : reports)
    if (value != 1)
      names += name;
  QStringList work;
  if (!names.isEmpty())
    work += session.texts[runFirst] + names.join(", ");
  if (zReports.openShiftOperator != 0)
    work += session.texts.trimmed(words::shiftStillOpen) + ' ' + QString::number(zReports.openShiftOperator);
  return work.join("; ");
}

// Returns what a result code means. The text is empty for most codes that come from the register itself.
QString errorText(const Session& session, ResultCode code) {
  const Texts& texts = session.texts;
  switch (code) {
    case Answer::LinkLost:
      return texts[linkLost];
    case Answer::Busy:
      return texts[registerBusy];
    case ZReportsPending:
      return pendingWorkText(session);
    case ExternalLinkForbidden:
      return texts[words::finishOnRegister];
    case OtherRegister:
      return texts[otherRegister];
    case UserDeclined:
      return texts[userDeclined];
    case CodeExists:
      return texts[codeExists];
    case MemoryFull:
      return texts[memoryFull];
    default:
      return isNoAnswer(code) ? texts[noAnswer] : QString();
  }
}

}  // namespace

QString resultText(const Session& session, ResultCode code) {
  const QString number = QString::number(code);
  const QString reason = errorText(session, code);
  return reason.isEmpty() ? number : number + " (" + reason + ')';
}

QString resultText(const Session& session, Text headline, ResultCode code) {
  return session.texts[headline] + resultText(session, code);
}

}  // namespace configurator

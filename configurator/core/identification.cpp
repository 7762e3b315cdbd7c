#include "configurator/core/identification.h"

#include "common/fields.h"
#include "common/registernames.h"
#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using common::Command;

constexpr auto dailyClosing = Text{1050};
constexpr auto toBeRun = Text{1051};
constexpr auto nothingPending = Text{1052};
constexpr auto toBeCompleted = Text{1053};

// Whether the register names a country other than Italy. False if it refuses to name its country.
bool isSoldAbroad(Session& session) {
  const devices::Answer answer = throwIfSilent(session.link().channel.exchange(Command("1302").add(6)));
  return answer.isSuccess() && answer[3].toUpper() != u"ITALIA";
}

void logPendingZReports(Session& session) {
  const RegisterFacts::ZReportStates& zReports = session.registerFacts.zReports;
  const Texts& texts = session.texts;
  const auto addLine = [&](Text name, const char* separator, Text state) {
    session.log.addToMessageList(" *APP " + texts.trimmed(name) + separator + texts.trimmed(state));
  };
  if (zReports.Z10 == 0)
    addLine(dailyClosing, " (Z10): ", toBeRun);
  else if (zReports.Z10 <= 2)
    addLine(dailyClosing, " : ", zReports.Z10 == 1 ? nothingPending : toBeCompleted);
  const struct {
    int value;
    Text name;
    const char *pendingSeparator, *doneSeparator;
  } reports[] = {
      {zReports.Z17, Text{1054}, " (Z17): ", "  : "},       {zReports.Z20, Text{1055}, " (Z20): ", " : "},
      {zReports.Z4, Text{1056}, "  (Z4): ", "  (Z4): "},    {zReports.Z14, Text{1056}, "  (Z14): ", "  (Z14): "},
      {zReports.Z18, Text{1057}, "  (Z18): ", "  (Z18): "}, {zReports.Z28, Text{1057}, "  (Z28): ", "  (Z28): "},
  };
  for (const auto& [value, name, pendingSeparator, doneSeparator] : reports)
    addLine(name, value == 0 ? pendingSeparator : doneSeparator, value == 0 ? toBeRun : nothingPending);
}

}  // namespace

void readRegisterFacts(Session& session) {
  RegisterFacts& facts = session.registerFacts;
  facts = {};
  Link& link = session.link();
  QString firmwareVersion;
  throwIfSilent(link.identification.readModelName(facts.linkedModel));
  throwIfSilent(link.identification.readFirmwareVersion(firmwareVersion));
  const double version = platform::leadingNumber(firmwareVersion.mid(1));
  throwIfSilent(link.identification.readFiscalRelease(facts.fiscalRelease));
  session.log.addToMessageList(" *ELA FISC : " + facts.fiscalRelease);
  throwIfSilent(link.identification.readManagementRelease(facts.managementRelease));
  session.log.addToMessageList(" *ELA GEST : " + facts.managementRelease);

  if (session.has(common::Touch)) {
    const devices::Answer answer = throwIfSilent(link.channel.exchange(Command("002").add(7)));
    facts.extendedFirmwareVersion = answer.isSuccess() ? answer[3].trimmed() : QString();
  }
  if (session.has(common::ReportsRelease)) {
    const devices::Answer answer = throwIfSilent(link.channel.exchange(Command("1002").add(8)));
    facts.firmwareRelease = answer.isSuccess() ? answer[3].trimmed() : QStringLiteral("R0.0.0I");
  }

  const common::RegisterModel* const italianModel = common::findModelByReportedName(facts.linkedModel);
  if (italianModel == nullptr)
    return;
  facts.hasRecentFirmware =
      italianModel->board.firstRecentVersion > 0 && version >= italianModel->board.firstRecentVersion;
  const common::RegisterModel* const foreignModel = common::findModelByReportedName(facts.linkedModel, true);
  facts.linkedModel =
      (foreignModel != italianModel && isSoldAbroad(session) ? foreignModel : italianModel)->nameInFiles;
}

void updatePendingZReports(Session& session, const QString& status) {
  const QString digits = status.section(u',', 0, 0);
  const auto digit = [&digits](int position) { return digits.mid(position - 1, 1).toInt(); };
  const auto optionalDigit = [&](int position) { return digits.size() < position ? 1 : digit(position); };

  RegisterFacts::ZReportStates& zReports = session.registerFacts.zReports;
  zReports = {.Z10 = digit(1), .Z20 = digit(2), .Z17 = optionalDigit(7)};
  zReports.openShiftOperator = platform::roundToInt32(platform::leadingNumber(status.section(u',', 1)));
  const int reportCode = optionalDigit(13);
  zReports.Z4 = reportCode == 2 || reportCode == 5 ? 0 : 1;
  zReports.Z14 = reportCode >= 2 && reportCode <= 5 ? 0 : 1;
  zReports.Z18 = reportCode == 5 ? 0 : 1;
  zReports.Z28 = reportCode == 4 || reportCode == 5 ? 0 : 1;

  logPendingZReports(session);
}

}  // namespace configurator

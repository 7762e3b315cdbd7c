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

// Asks the register for its country. False if the register refuses to name it.
bool readWhetherSoldAbroad(Session& session) {
  const devices::Answer country = throwIfSilent(session.link().channel.exchange(Command("1302").add(6)));
  return country.isSuccess() && country[3].toUpper() != u"ITALIA";
}

void logPendingZReports(Session& session) {
  const RegisterFacts::PendingZReports& state = session.facts.pending;
  const Texts& texts = session.texts;
  const auto list = [&](Text name, const char* separator, Text word) {
    session.log.addToList(" *APP " + texts.trimmed(name) + separator + texts.trimmed(word));
  };
  if (state.Z10 == 0)
    list(dailyClosing, " (Z10): ", toBeRun);
  else if (state.Z10 <= 2)
    list(dailyClosing, " : ", state.Z10 == 1 ? nothingPending : toBeCompleted);
  const struct {
    int value;
    Text name;
    const char *pending, *done;
  } items[] = {
      {state.Z17, Text{1054}, " (Z17): ", "  : "},       {state.Z20, Text{1055}, " (Z20): ", " : "},
      {state.Z4, Text{1056}, "  (Z4): ", "  (Z4): "},    {state.Z14, Text{1056}, "  (Z14): ", "  (Z14): "},
      {state.Z18, Text{1057}, "  (Z18): ", "  (Z18): "}, {state.Z28, Text{1057}, "  (Z28): ", "  (Z28): "},
  };
  for (const auto& [value, name, pending, done] : items)
    list(name, value == 0 ? pending : done, value == 0 ? toBeRun : nothingPending);
}

}  // namespace

void identify(Session& session) {
  RegisterFacts& facts = session.facts;
  facts = {};
  Link& link = session.link();
  QString firmwareVersion;
  throwIfSilent(link.identification.readModelName(facts.linkedModel));
  throwIfSilent(link.identification.readFirmwareVersion(firmwareVersion));
  const double version = platform::leadingNumber(firmwareVersion.mid(1));
  throwIfSilent(link.identification.readFiscalRelease(facts.fiscalRelease));
  session.log.addToList(" *ELA FISC : " + facts.fiscalRelease);
  throwIfSilent(link.identification.readManagementRelease(facts.managementRelease));
  session.log.addToList(" *ELA GEST : " + facts.managementRelease);

  if (session.has(common::Touch)) {
    const devices::Answer extended = throwIfSilent(link.channel.exchange(Command("002").add(7)));
    facts.extendedFirmwareVersion = extended.isSuccess() ? extended[3].trimmed() : QString();
  }
  if (session.has(common::ReportsRelease)) {
    const devices::Answer release = throwIfSilent(link.channel.exchange(Command("1002").add(8)));
    facts.release = release.isSuccess() ? release[3].trimmed() : QStringLiteral("R0.0.0I");
  }

  const common::RegisterModel* const italian = common::findModelByReportedName(facts.linkedModel);
  if (italian == nullptr)
    return;
  facts.hasRecentFirmware = italian->board.recentSince > 0 && version >= italian->board.recentSince;
  const common::RegisterModel* const abroad = common::findModelByReportedName(facts.linkedModel, true);
  facts.linkedModel = (abroad != italian && readWhetherSoldAbroad(session) ? abroad : italian)->nameInFiles;
}

void updatePendingZReports(Session& session, const QString& state) {
  const QString items = state.section(u',', 0, 0);
  const auto digit = [&items](int position) { return items.mid(position - 1, 1).toInt(); };
  const auto digitOrDone = [&](int position) { return items.size() < position ? 1 : digit(position); };

  RegisterFacts::PendingZReports& decoded = session.facts.pending;
  decoded = {.Z10 = digit(1), .Z20 = digit(2), .Z17 = digitOrDone(7)};
  decoded.openShift = platform::roundToInt32(platform::leadingNumber(state.section(u',', 1)));
  const int reports = digitOrDone(13);
  decoded.Z4 = reports == 2 || reports == 5 ? 0 : 1;
  decoded.Z14 = reports >= 2 && reports <= 5 ? 0 : 1;
  decoded.Z18 = reports == 5 ? 0 : 1;
  decoded.Z28 = reports == 4 || reports == 5 ? 0 : 1;

  logPendingZReports(session);
}

}  // namespace configurator

#include "configurator/core/identification.h"

#include "common/fields.h"
#include "common/registernames.h"
#include "configurator/core/link.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using common::Command;

constexpr auto toBeRun = Text{1051};
constexpr auto nothingPending = Text{1052};
constexpr auto toBeCompleted = Text{1053};

bool isSoldAbroad(Session& session) {
  const devices::Answer country = session.link().BoxC1.exchange(Command("1302").add(6));
  return country.done() && country[3].toUpper() != u"ITALIA";
}

}  // namespace

void IDENTIFICAECR(Session& session) {
  RegisterFacts& facts = session.facts;
  Link& link = session.link();
  facts.ModelloCollegato = link.TRCControl1.ModelName();
  const double version = platform::leadingNumber(link.TRCControl1.Identity().mid(1));
  facts.ReleaseFiscaleEcr = link.TRCControl1.FiscalRelease();
  session.log.progress(" *ELA FISC : " + facts.ReleaseFiscaleEcr);
  facts.ReleaseGestionaleEcr = link.TRCControl1.ManagementRelease();
  session.log.progress(" *ELA GEST : " + facts.ReleaseGestionaleEcr);

  if (session.has(common::Touch)) {
    const devices::Answer identity = link.BoxC1.exchange(Command("002").add(7));
    facts.IdentificativoEstesoEcr = identity.done() ? identity[3].trimmed() : QString();
  }
  if (session.has(common::ReleaseAsked)) {
    const devices::Answer release = link.BoxC1.exchange(Command("1002").add(8));
    facts.ReleaseEcr = release.done() ? release[3].trimmed() : QStringLiteral("R0.0.0I");
  }

  const common::RegisterName* const found = common::findRegisterName(facts.ModelloCollegato);
  if (found == nullptr)
    return;
  facts.VersioneEcrRecente = found->recent > 0 && version >= found->recent;
  facts.ModelloCollegato = found->nameAbroad != nullptr && isSoldAbroad(session) ? found->nameAbroad : found->name;
}

void LEGGISTATOMACCHINA(Session& session, const QString& state) {
  const QString items = state.section(u',', 0, 0);
  const auto digit = [&items](int position) { return items.mid(position - 1, 1).toInt(); };
  const auto digitOrClear = [&](int position) { return items.size() < position ? 1 : digit(position); };

  RegisterFacts::StatoMacchina& decoded = session.facts.stato;
  decoded = {.Z10 = digit(1), .Z20 = digit(2), .Z17 = digitOrClear(7)};
  decoded.Contatore = platform::toInt32(platform::leadingNumber(state.section(u',', 1)));
  const int reports = digitOrClear(13);
  decoded.Z4 = reports == 2 || reports == 5 ? 0 : 1;
  decoded.Z14 = reports >= 2 && reports <= 5 ? 0 : 1;
  decoded.Z18 = reports == 5 ? 0 : 1;
  decoded.Z28 = reports == 4 || reports == 5 ? 0 : 1;

  const struct {
    const char* item;
    int value;
    Text name;
  } lines[] = {
      {"Z10", decoded.Z10, Text{1050}}, {"Z17", decoded.Z17, Text{1054}}, {"Z20", decoded.Z20, Text{1055}},
      {"Z4", decoded.Z4, Text{1056}},   {"Z14", decoded.Z14, Text{1056}}, {"Z18", decoded.Z18, Text{1057}},
      {"Z28", decoded.Z28, Text{1057}},
  };
  const TestiLingua& texts = session.texts;
  for (const auto& [item, value, name] : lines) {
    const Text word = value == 0 ? toBeRun : value == 2 ? toBeCompleted : nothingPending;
    session.log.progress(" *APP " + texts.trimmed(name) + " (" + item + ") : " + texts.trimmed(word));
  }
}

}  // namespace configurator

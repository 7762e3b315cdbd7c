#include "configurator/core/acceptance.h"

#include <algorithm>

#include "common/fields.h"
#include "configurator/core/identification.h"
#include "configurator/core/limits.h"
#include "configurator/core/session.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using common::Command;
using devices::Answer;
using platform::boxes::Icon;
using Check = std::optional<Link::Refusal>;

// Registers older than this cannot be programmed while a trainee works on them.
constexpr QStringView trainingRelease = u"R1.1.0";
constexpr double oldestManagementRelease = 1.3;

Check checkTraining(Session& session) {
  QString training;
  if (session.link().APPControl1.ReadFlag(133, training) != 0)
    return {};
  session.log.progress(" Training Mode = " + training);
  if (platform::leadingNumber(training) == 0 || session.facts.ReleaseEcr >= trainingRelease)
    return {};
  return Link::Refusal{.text = "TRAINING MODE  ON : " + session.texts.trimmed(Text{563}) + " !"};
}

Check checkModel(Session& session) {
  const QString& connected = session.facts.ModelloCollegato;
  const bool sameModel = connected.toUpper().trimmed() == session.ModelloCorrente;
  const bool samePrinter = session.has(common::TwoNames) && common::modelHas(connected, common::TwoNames);
  if (sameModel || samePrinter)
    return {};
  const TestiLingua& texts = session.texts;
  return Link::Refusal{.text = texts.lines({Text{670}, Text{671}}) + "\n\n" + texts[Text{672}],
                       .icon = Icon::Information};
}

struct LanguageWords {
  const char* heading;
  const char* program;  // "ENG   Configurator"
  const char* connected;
};

// In the order of common::languages.
constexpr std::array<LanguageWords, common::languages.size()> languageWords{{
    {"Lingua", "ITA   Zizerivizozir", "ITA   ECR"},
    {"Language", "ENG   Configurator", "ENG   Machine"},
    {"Sprache", "GER   Konfigurator", "GER   Maschine"},
    {"Lengua", "ESP   Configurador", "ESP   Máquina"},
    {"Langue", "FRA   Configurateur", "FRA   Machine"},
}};

Check checkLanguage(Session& session) {
  QString& code = session.facts.CodiceLinguaEcr;
  QString number;
  code = session.link().APPControl1.ReadNumber(10161, number) == 0 ? number.trimmed() : QStringLiteral("0");
  const auto speaks = [&code](common::Language language) {
    return code == QString::number(common::registerLanguage(language));
  };
  if (!session.has(common::International) || speaks(session.language))
    return {};
  const auto wordsOf = [](common::Language language) -> const LanguageWords& {
    return languageWords[static_cast<std::size_t>(common::languageIndex(language))];
  };
  const auto* const found = std::ranges::find_if(common::languages, speaks);
  const QString connected = found == common::languages.end() ? "???   ECR" : wordsOf(*found).connected;
  const LanguageWords& own = wordsOf(session.language);
  const QStringList lines{own.heading, {}, own.program, connected, {}, session.texts.trimmed(Text{563})};
  return Link::Refusal{.text = lines.join(u'\n')};
}

// What still has to be run on the register, by name on the touch models and by number on the others.
QString pendingReports(const Session& session) {
  const TestiLingua& texts = session.texts;
  const RegisterFacts::StatoMacchina& state = session.facts.stato;
  const QString daily = " ( " + texts.trimmed(Text{674}) + " )";
  const QString periodic = " ( " + texts.trimmed(Text{675}) + " )";
  const QString currencies = texts.trimmed(Text{1054});
  const struct {
    bool pending;
    QString name;
    const char* number;
  } reports[] = {
      {state.Z4 == 0, texts.trimmed(Text{673}) + daily, "4"},
      {state.Z14 == 0, texts.trimmed(Text{673}) + periodic, "14"},
      {state.Z18 == 0, texts.trimmed(Text{676}) + daily, "18"},
      {state.Z28 == 0, texts.trimmed(Text{676}) + periodic, "28"},
      {state.Z17 != 1, currencies + daily + "\n" + currencies + periodic, "7 - 17"},
      {state.Z20 != 1, texts.trimmed(Text{677}), "20"},
      {state.Z10 != 1, texts.trimmed(Text{678}), "10"},
  };
  const bool byName = session.has(common::Touch);
  QStringList pending;
  for (const auto& report : reports)
    if (report.pending)
      pending += byName ? report.name : QString(report.number);
  return pending.join(byName ? "\n" : " - ");
}

QString stateQuestion(const Session& session) {
  const TestiLingua& texts = session.texts;
  const int openOperator = session.facts.stato.Contatore;
  QStringList lines{texts[Text{679}], {}, pendingReports(session), {}, texts[Text{680}], {}};
  if (session.has(common::Extended) && openOperator != 0)
    lines << texts[Text{681}] << texts[Text{220}] + QString::number(openOperator) << QString();
  lines << texts[Text{682}];
  if (session.has(common::Extended) && session.language != common::Language::Italian)
    lines << texts[Text{1142}] + " PLU BCR - " + texts[Text{45}] + ")" << QString();
  return (lines << texts[Text{683}]).join(u'\n');
}

Check checkState(Session& session, const Link::Question& viewOnly) {
  if (session.facts.stato.clear() || session.IgnoraStatoEcr)
    return {};
  session.SoloVisualizzazione = viewOnly(stateQuestion(session));
  return session.SoloVisualizzazione ? Check() : Link::Refusal{};
}

Check checkManagementRelease(Session& session) {
  const double release = platform::leadingNumber(session.facts.ReleaseGestionaleEcr);
  if (!session.has(common::TwoNames) || release >= oldestManagementRelease)
    return {};
  const TestiLingua& texts = session.texts;
  return Link::Refusal{.text = texts.lines({Text{684}, Text{685}}) + "\n\n" + texts[Text{686}],
                       .icon = Icon::Information};
}

// Names are matched to the letter: one that is spelled otherwise belongs to a register that the program does not know.
Check checkKnown(Session& session) {
  const QString& model = session.facts.ModelloCollegato;
  if (isKnownRegister(model))
    return {};
  return Link::Refusal{.text = session.texts[Text{91}] + " " + model + " \n" + session.texts[Text{649}],
                       .icon = Icon::Information};
}

}  // namespace

Check VERIFICAECR(Session& session, const Link::Question& viewOnly) {
  RegisterFacts& facts = session.facts;
  devices::BoxC& BoxC1 = session.link().BoxC1;

  if (const Check refusal = checkTraining(session))
    return refusal;
  EstraiLimitiDescrittoriCom(session);
  const Answer machine = BoxC1.exchange(Command("1302").add(7));
  facts.DatoEcr7 = machine.done() ? machine[3] : QStringLiteral("7");
  if (const Check refusal = checkModel(session))
    return refusal;
  if (const Check refusal = checkLanguage(session))
    return refusal;
  if (const Check refusal = checkState(session, viewOnly))
    return refusal;
  if (const Check refusal = checkManagementRelease(session))
    return refusal;
  BoxC1.exchange(Command("1302").add(23));  // part of the greeting that registers are used to; it decides nothing
  if (const Check refusal = checkKnown(session))
    return refusal;
  facts.FlagEcr18 = false;
  if (session.has(common::MachineFlag18)) {
    const Answer flag = BoxC1.exchange(Command("1302").add(18));
    facts.FlagEcr18 = flag.done() && flag.text.endsWith('2');
  }
  return {};
}

}  // namespace configurator

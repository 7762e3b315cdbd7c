#include "configurator/keyboard/touch/functions.h"

#include "configurator/core/messages.h"
#include "configurator/keyboard/touch/screensize.h"

namespace configurator::touch {
namespace {

constexpr auto notPermitted = Text{379};

// Which functions a key may have depends on three questions: is the user's language Italian, is the register's screen
// small, is the model made for the national market? The answers make eight cases. A Cases value is a set of these
// cases, with one bit for each.
using Cases = unsigned;
constexpr Cases noCases = 0;
constexpr Cases allCases = 0b1111'1111;
constexpr Cases italian = 0b0000'1111;
constexpr Cases smallScreen = 0b0011'0011;
constexpr Cases national = 0b0101'0101;
constexpr Cases notItalian = allCases & ~italian;
constexpr Cases largeScreen = allCases & ~smallScreen;
constexpr Cases international = allCases & ~national;
constexpr Cases largeInHomeMarket = largeScreen & ((italian & national) | (notItalian & international));

bool matches(Cases cases, const Session& session) {
  return (cases & (session.language == common::Language::Italian ? italian : notItalian) &
          (hasSmallScreen(session) ? smallScreen : largeScreen) &
          (session.has(common::International) ? international : national)) != 0;
}

struct Function {
  const char* identifier;
  Cases unavailableCases = noCases;
};

// In the order of the functions' texts, which begin at Texts::FirstKeyFunction.
// clang-format off
constexpr Function functions[] = {
    // identifier                  unavailable
    {"AF_AnnullaScontrinoBtn"},
    {"AF_ApriCassettoBtn"},
    {"AF_BonificoBtn"},
    {"AF_PIVABtn"},
    {"AF_BarcodeC39Btn"},
    {"AF_ClienteBtn"},
    {"AF_ConfigBtn"},
    {"AF_DescrLiberaBtn"},
    {"AF_DivAnaliticaBtn"},
    {"AF_DivRomanaBtn",            allCases},
    {"AF_BarcodeEANBtn"},
    {"AF_BarcodeFarmaciaBtn",      notItalian},
    {"AF_FatturaBtn"},
    {"AF_ListiniBtn"},
    {"AF_MaggiorazioneBtn"},
    {"AF_OperatoreBtn"},
    {"AF_PCNRBtn",                 notItalian},
    {"AF_PrecontoBtn"},
    {"AF_PrelievoBtn"},
    {"AF_RAEEBtn",                 notItalian},
    {"AF_RapportiBtn"},
    {"AF_RecuperoCreditoBtn"},
    {"AF_ResoBtn"},
    {"AF_RicercaDGFEBtn"},
    {"AF_RicevutaBtn",             notItalian},
    {"AF_UltimiScontriniBtn"},
    {"AF_ScontoBtn"},
    {"AF_ScontoIndirettoBtn"},
    {"AF_ScontrMultiploBtn"},
    {"AF_SeparatoreBtn"},
    {"AF_BarcodeAmosBtn",          notItalian},
    {"AF_SpostaTavoloBtn"},
    {"AF_TavoliBtn"},
    {"AF_UnioneScontrinoBtn"},
    {"AF_VisTotCassaBtn"},
    {"AF_VTPrecBtn"},
    {"AF_VariaPrezzoBtn"},
    {"AF_VariaQuantitaBtn"},
    {"AF_VenditaPromozionaleBtn"},
    {"AF_VersamentoBtn"},
    {"AF_GestIVABtn",              italian},
    {printerSwitch,                italian},
    {"AF_DeptList_Btn",            largeInHomeMarket},
    {"AF_PLUList_Btn",             largeInHomeMarket},
    {"AF_RistampaIntestazioneBtn", largeInHomeMarket},
    {"AF_VariaIVABtn",             notItalian},
    {"AF_HomeBtn",                 notItalian & international},
    {"AF_BarcodeDatamatrixBtn"},
    {"AF_VariantiBtn"},
    {"AF_StampaOrdineBtn"},
    {"AF_StampaTavoloBtn"},
    {"AF_EasyVoucherValidateBtn"},
    {"AF_DispositivoEsternoBtn"},
};
// clang-format on

constexpr QStringView italianPayment = u"PAY_6_1";
constexpr QStringView foreignPayments[] = {u"PAY_8_1", u"PAY_8_2", u"PAY_8_3", u"PAY_8_4"};

}  // namespace

QStringList keyFunctionIdentifiers() {
  QStringList identifiers;
  for (const Function& function : functions)
    identifiers += function.identifier;
  return identifiers;
}

bool isFunctionAvailable(const Session& session, const QString& line) {
  return std::ranges::none_of(functions, [&](const Function& function) {
    return matches(function.unavailableCases, session) &&
           line.contains(QLatin1StringView(function.identifier), Qt::CaseInsensitive);
  });
}

QString functionName(const Session& session, const QString& identifier) {
  const Function* const function = std::ranges::find_if(
      functions, [&](const Function& each) { return identifier == QLatin1StringView(each.identifier); });
  if (function == std::end(functions))
    return identifier;
  const Text name{Texts::FirstKeyFunction + static_cast<int>(function - functions)};
  return session.texts[name];
}

// The payments database counts foreign currencies as entries of the type cash. The keyboard gives them a type of their
// own, number 2, which moves all later types up by one.
QString keyboardCodeOfPayment(int type, int entry) {
  const auto code = [](int first, int second) { return QStringLiteral("PAY_%1_%2").arg(first).arg(second); };
  if (type > 1)
    return code(type + 1, entry);
  return entry == 1 ? code(1, 1) : code(2, entry - 1);
}

QString paymentRefusal(const Session& session, const QString& code) {
  const Texts& texts = session.texts;
  if (matches(notItalian, session))
    return code == italianPayment ? texts[words::notForThisModel] + "   \n" + texts[words::operationCancelled]
                                  : QString();
  if (std::ranges::find(foreignPayments, code) == std::end(foreignPayments))
    return {};
  return QString(15, u' ') + texts[notPermitted] + QString(12, u' ') + '\n' + texts[words::operationCancelled];
}

}  // namespace configurator::touch

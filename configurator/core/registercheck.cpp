#include "configurator/core/registercheck.h"

#include <algorithm>

#include "common/fields.h"
#include "common/registernames.h"
#include "configurator/core/asking.h"
#include "configurator/core/datawords.h"
#include "configurator/core/identification.h"
#include "configurator/core/limits.h"
#include "configurator/core/messages.h"
#include "configurator/core/session.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using common::Command;
using devices::Answer;
using platform::boxes::Icon;
using OptionalRefusal = std::optional<Link::Refusal>;

constexpr auto notTheModel = Text{670};
constexpr auto ofThisSession = Text{671};
constexpr auto restartWithRightModel = Text{672};
constexpr auto dailyReport = Text{674};
constexpr auto periodicReport = Text{675};
constexpr auto currencyTotals = Text{907};
constexpr auto reportsPending = Text{679};
constexpr auto noChangesUntilThen = Text{680};
constexpr auto onlyViewing = Text{682};
constexpr auto stillChangeable = Text{1142};
constexpr auto linkAnyway = Text{683};
constexpr auto releaseTooOld = Text{684};
constexpr auto andNotSupported = Text{685};
constexpr auto updateFirmware = Text{686};

// The oldest firmware release with which a register can be linked in training mode, that is, while a trainee works on
// it.
constexpr QStringView minTrainingRelease = u"R1.1.0";
constexpr double minManagementRelease = 1.3;
constexpr const char* dashes = "---------------------------------";
constexpr int trainingFlag = 133;
constexpr int languageParameterId = 10161;

OptionalRefusal checkTraining(Session& session) {
  QString trainingMode;
  if (throwIfSilent(session.link().parameters.readFlag(trainingFlag, trainingMode)) != 0)
    return {};
  Q_EMIT session.log.lineAdded(" Training Mode = " + trainingMode);  // adds no date, unlike addToMessageList()
  if (platform::leadingNumber(trainingMode) == 0 || session.registerFacts.firmwareRelease >= minTrainingRelease)
    return {};
  return Link::Refusal{.text = "TRAINING MODE  ON : " + session.texts.trimmed(words::operationCancelled) + " !"};
}

OptionalRefusal checkModel(Session& session) {
  if (common::isSameModel(session.registerFacts.linkedModel, session.modelName))
    return {};
  const Texts& texts = session.texts;
  return Link::Refusal{.text = texts.lines({notTheModel, ofThisSession}) + "\n\n" + texts[restartWithRightModel],
                       .icon = Icon::Information};
}

struct LanguageWords {
  const char* heading;
  const char* programLine;  // the language code and the program's name
  const char* registerLine;
};

// In the order of common::languages.
constexpr std::array<LanguageWords, common::languages.size()> languageWords{{
    {"Lingua", "ITA      Zizerivizozir", "ITA      ECR"},
    {"Language", "ENG      Configurator", "ENG      Machine"},
    {"Sprache", "GER      Konfigurator", "GER      Machine"},
    {"Lengua", "ESP      Configurator", "ESP      Maquine"},
    {"Langue", "FRA      Configurateur", "FRA      Machine"},
}};

OptionalRefusal checkLanguage(Session& session) {
  QString& languageCode = session.registerFacts.languageCode;
  QString number;
  const int result = throwIfSilent(session.link().parameters.readNumber(languageParameterId, number));
  languageCode = result == 0 ? number.trimmed() : QStringLiteral("0");
  const auto isRegisterLanguage = [&languageCode](common::Language language) {
    return languageCode == QString::number(common::languageNumberOnRegister(language));
  };
  if (!session.has(common::International) || isRegisterLanguage(session.language))
    return {};
  const auto wordsOf = [](common::Language language) -> const LanguageWords& {
    return languageWords[static_cast<std::size_t>(common::languageIndex(language))];
  };
  const auto* const registerLanguage = std::ranges::find_if(common::languages, isRegisterLanguage);
  const QString registerLine =
      registerLanguage == common::languages.end() ? "???      ECR" : wordsOf(*registerLanguage).registerLine;
  const LanguageWords& sessionWords = wordsOf(session.language);
  const QStringList lines{sessionWords.heading, dashes, {}, sessionWords.programLine,
                          registerLine,         {},     {}, session.texts.trimmed(words::operationCancelled)};
  const QString advice =
      registerLanguage == common::languages.end() ? QString() : "\n\n" + session.texts[words::chooseRegisterLanguage];
  return Link::Refusal{.text = lines.join(u'\n') + advice};
}

// Lists the reports that must be run on the register: by name for touch models, by number for all other models. Dashes
// stand in the place of a report that is not pending.
QString pendingZReportsMessage(const Session& session) {
  const Texts& texts = session.texts;
  const RegisterFacts::ZReportStates& zReports = session.registerFacts.zReports;
  const QString dailySuffix = " ( " + texts.trimmed(dailyReport) + " )";
  const QString periodicSuffix = " ( " + texts.trimmed(periodicReport) + " )";
  const QString currencyReport = texts.trimmed(currencyTotals);
  const struct {
    bool isPending;
    QString name;
    const char* number;
    const char* placeholder = "    -";
  } reports[] = {
      {zReports.Z4 == 0, texts.trimmed(Text{673}) + dailySuffix, "    - 4 -", "    -   -"},
      {zReports.Z14 == 0, texts.trimmed(Text{673}) + periodicSuffix, " 14 -"},
      {zReports.Z18 == 0, texts.trimmed(Text{676}) + dailySuffix, " 18 -"},
      {zReports.Z28 == 0, texts.trimmed(Text{676}) + periodicSuffix, " 28 -"},
      {zReports.Z17 != 1, currencyReport + dailySuffix + "\n" + currencyReport + periodicSuffix, " 7 - 17 -"},
      {zReports.Z20 != 1, texts.trimmed(Text{677}), " 20 -"},
      {zReports.Z10 != 1, texts.trimmed(Text{678}), " 10 -"},
  };
  QStringList reportNames;
  QString reportNumbers;
  for (const auto& [isPending, name, number, placeholder] : reports) {
    reportNames += isPending ? name : QStringLiteral("----------------");
    reportNumbers += isPending ? number : placeholder;
  }
  return session.has(common::Touch) ? reportNames.join(u'\n') : reportNumbers;
}

QString viewOnlyLinkQuestion(const Session& session) {
  const Texts& texts = session.texts;
  const int openShiftOperator = session.registerFacts.zReports.openShiftOperator;
  QStringList lines{texts[reportsPending], {}, pendingZReportsMessage(session), {}, texts[noChangesUntilThen], {}};
  if (session.has(common::Operators))
    lines << texts[words::shiftStillOpen]
          << (openShiftOperator != 0 ? texts[words::operatorNumber] + QString::number(openShiftOperator)
                                     : QString(dashes));
  lines << QString();
  lines << texts[onlyViewing];
  if (mayChangeBeforeZReports(session))
    lines << texts[stillChangeable] + " PLU BCR - " + texts[words::departments] + ")" << QString();
  return (lines << texts[linkAnyway]).join(u'\n');
}

// If reports are pending, asks the user whether to link the register for viewing only. If he declines, returns a
// refusal without a text.
OptionalRefusal checkPendingZReports(Session& session, const Link::Question& confirmViewOnly) {
  if (session.registerFacts.zReports.areAllDone() || session.ignoresPendingZReports)
    return {};
  session.isViewOnly = confirmViewOnly(viewOnlyLinkQuestion(session));
  return session.isViewOnly ? OptionalRefusal() : Link::Refusal{};
}

OptionalRefusal checkManagementRelease(Session& session) {
  const double release = platform::leadingNumber(session.registerFacts.managementRelease);
  if (!session.has(common::TwoNames) || release >= minManagementRelease)
    return {};
  const Texts& texts = session.texts;
  return Link::Refusal{.text = texts.lines({releaseTooOld, andNotSupported}) + "\n\n" + texts[updateFirmware],
                       .icon = Icon::Information};
}

OptionalRefusal checkModelSupport(Session& session) {
  const QString& model = session.registerFacts.linkedModel;
  if (common::isConfigurableModel(model))
    return {};
  return Link::Refusal{
      .text = session.texts[words::connectedRegister] + " " + model + " \n" + session.texts[words::modelNotSupported],
      .icon = Icon::Information};
}

}  // namespace

bool mayChangeBeforeZReports(const Session& session) {
  return session.has(common::Operators) && session.language != common::Language::Italian;
}

OptionalRefusal checkRegister(Session& session, const Link::Question& confirmViewOnly) {
  RegisterFacts& facts = session.registerFacts;
  devices::Channel& channel = session.link().channel;

  if (const OptionalRefusal refusal = checkTraining(session))
    return refusal;
  queryMinDescriptionLengths(session);
  const Answer headerAnswer = throwIfSilent(channel.exchange(Command("1302").add(7)));
  facts.receiptHeaderLineCount = headerAnswer.isSuccess() ? headerAnswer[3] : QStringLiteral("7");
  if (const OptionalRefusal refusal = checkModel(session))
    return refusal;
  if (const OptionalRefusal refusal = checkLanguage(session))
    return refusal;
  if (const OptionalRefusal refusal = checkPendingZReports(session, confirmViewOnly))
    return refusal;
  if (const OptionalRefusal refusal = checkManagementRelease(session))
    return refusal;
  // Registers expect this question whenever they are linked. The program does not use the answer.
  channel.exchange(Command("1302").add(23));
  if (const OptionalRefusal refusal = checkModelSupport(session))
    return refusal;
  facts.isSecondVariant = false;
  if (session.has(common::TwoVariants)) {
    const Answer variantAnswer = throwIfSilent(channel.exchange(Command("1302").add(18)));
    facts.isSecondVariant = variantAnswer.isSuccess() && variantAnswer.text.endsWith('2');
  }
  return {};
}

}  // namespace configurator

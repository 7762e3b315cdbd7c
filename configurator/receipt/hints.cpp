#include "configurator/receipt/hints.h"

#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/receipt/names.h"
#include "configurator/settings/faults.h"
#include "platform/ansi.h"
#include "platform/numbers.h"

namespace configurator::receipt {
namespace {

using platform::toUpperAnsi;

constexpr auto noMessage = Text{1092};
constexpr auto predefinedMessage = Text{1093};
constexpr auto userMessage = Text{1094};
constexpr auto chosenByRegister = Text{1095};
constexpr auto left = Text{922};
constexpr auto centre = Text{921};
constexpr auto right = Text{920};
constexpr auto textOfLine = Text{1090};
constexpr auto unlessLogo = Text{1091};
constexpr auto normal = Text{334};
constexpr auto doubleHeight = Text{21};

QStringList messageTypesHelp(const Texts& texts, bool registerChoosesMessage) {
  QStringList lines{' ' + toUpperAnsi(texts[captionOf(Role::MessageType)]), "   0 = " + texts.trimmed(noMessage),
                    "   1 = " + texts.trimmed(predefinedMessage)};
  if (registerChoosesMessage)
    lines += QString(11, u' ') + '(' + texts.trimmed(chosenByRegister) + ')';
  return lines << "   2 = " + texts.trimmed(userMessage) << " ";
}

QStringList lineFieldsHelp(const Texts& texts, bool hasThreeFonts, const QString& widthUnit) {
  const auto heading = [&texts](Text caption) { return ' ' + toUpperAnsi(texts.trimmed(caption)); };
  QStringList lines;
  lines << heading(words::logo) << "   " + texts[captionOf(Role::Logo)] << " ";
  lines << heading(captionOf(Role::Alignment)) << "   0 = " + texts[left] << "   1 = " + texts[centre]
        << "   2 = " + texts[right] << " ";
  lines << heading(words::description) << ' ' + texts.trimmed(textOfLine) << ' ' + texts.trimmed(unlessLogo) << " ";
  lines << heading(captionOf(Role::Attribute)) << "   0 = " + toUpperAnsi(texts[normal])
        << "   1 = " + toUpperAnsi(texts.trimmed(doubleHeight)) << " ";
  lines << heading(words::characters);
  const QStringList widths = hasThreeFonts ? QStringList{"25 - 36", "30 - 44", "36 - 52"} : QStringList{"24", "29"};
  for (int font = 0; font < widths.size(); ++font)
    lines += QString("   %1 = ").arg(font) + texts[captionOf(Role::Font)] + QString::number(font + 1) + " (" +
             widths[font] + widthUnit + ')';
  return lines << " ";
}

QString wordForCharacters(const Texts& texts) {
  const QString wordWithPeriod = texts.trimmed(words::characters);
  return ' ' + wordWithPeriod.left(wordWithPeriod.size() - 1);
}

}  // namespace

QString rangeHint(const Session& session, int min, const Value& value) {
  if (!value.maximum)
    return {};
  const QString max =
      session.isOnRegister() ? QString::number(*value.maximum) : platform::withLeadingBlank(*value.maximum);
  return session.texts[words::range] + QString(": %1 - %2  ").arg(min).arg(max);
}

QString phraseLengthHint(const Session& session, const Layout& layout) {
  const std::optional<int> maxLength = layout.firstHolidayPhraseLine().maximum;
  return maxLength ? lengthHint(session.texts, *maxLength, !session.isOnRegister()) : QString();
}

QStringList headerHelp(const Texts& texts, bool hasThreeFonts) {
  return lineFieldsHelp(texts, hasThreeFonts, wordForCharacters(texts));
}

QStringList courtesyHelp(const Texts& texts, bool hasThreeFonts) {
  return messageTypesHelp(texts, true) + headerHelp(texts, hasThreeFonts);
}

QStringList lotteryHelp(const Texts& texts, bool hasThreeFonts) {
  return messageTypesHelp(texts, false) + lineFieldsHelp(texts, hasThreeFonts, {});
}

QStringList phraseHelp(const Session& session, const Layout& layout) {
  const Texts& texts = session.texts;
  const auto heading = [&texts](Text caption) { return toUpperAnsi(texts.trimmed(caption)); };
  const QString dateFormat = texts[layout.isMonthFirst() ? words::monthDay : words::dayMonth] + ')';
  // clang-format off
  return {
      " ", heading(captionOf(Role::Activation)), texts[Text{925}],
      " ", heading(captionOf(Role::Icon)), texts[Text{926}], "  " + rangeHint(session, 1, layout.firstHolidayIcon()),
      " ", texts[Text{927}], texts[Text{928}], texts[Text{929}], texts[Text{930}],                  // kinds of phrase
      " ", texts[Text{931}], texts[Text{932}] + dateFormat, texts[Text{933}], texts[Text{934}] + dateFormat,  // first, last day
      " ", texts[Text{935}], texts[Text{936}], texts[Text{937}],                                    // predefined phrase
           "  " + rangeHint(session, 1, layout.firstHolidayPhraseNumber()),
      " ", texts[Text{938}], heading(words::textLine) + " x", texts[Text{939}],                     // custom lines
           "  " + phraseLengthHint(session, layout),
      " ", texts[Text{940}], texts[Text{941}], texts[Text{942}], texts[Text{943}], texts[Text{944}],  // attributes
  };
  // clang-format on
}

int phraseHelpRow(Role boxRole) {
  constexpr std::pair<Role, int> rows[] = {
      {Role::Activation, 1}, {Role::Icon, 4},          {Role::PhraseKind, 8},   {Role::FirstDay, 13},
      {Role::LastDay, 15},   {Role::PhraseNumber, 19}, {Role::Description, 24}, {Role::Attribute, 28},
  };
  for (const auto& [role, row] : rows)
    if (role == boxRole)
      return row;
  return -1;
}

}  // namespace configurator::receipt

#include "configurator/databases/parameters/rowquestions.h"

#include <functional>

#include "configurator/core/limits.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/format.h"
#include "configurator/settings/parameterstore.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto change = Text{27};
constexpr auto descriptor = Text{60};
constexpr auto description = Text{149};
constexpr auto priceLevel = Text{367};
constexpr auto badCharacter = Text{706};
constexpr auto atMost = Text{707};
constexpr auto characters = Text{708};
constexpr auto noOrYes = Text{925};
constexpr auto groupNumber = Text{976};
constexpr auto tables = Text{1125};
constexpr auto table = Text{1127};
constexpr auto flagName = Text{1130};
constexpr auto wholeNumberIn = Text{1376};
constexpr auto variantNeedsGroup = Text{1377};
constexpr auto notOneCharacter = Text{1401};
constexpr auto hasSeparator = Text{1402};

constexpr int longestText = 34;  // of a table or a variant

using Answered = std::function<QString(const QString& answer)>;

struct Question {
  QString prompt;
  QString title;
  Answered faultOf;  // empty: the answer is stored
  Answered stored = [](const QString& answer) { return answer; };
  const char* cleared = "";
};

Answered asText(const Session& session) {
  return [&session](const QString& answer) -> QString {
    const TestiLingua& texts = session.texts;
    const Loss loss = lossInPlace(answer, longestText);
    if (loss != Loss::None)
      return loss == Loss::Letters ? texts[badCharacter]
                                   : texts.trimmed(atMost) + platform::spaced(longestText) + texts[characters];
    return keepsText(session, answer) ? QString() : texts[hasSeparator];
  };
}

QString rangeFault(const Session& session, int highest) {
  return session.texts[wholeNumberIn] + "0 - " + QString::number(highest);
}

Answered asNumber(const Session& session, int highest) {
  return [&session, highest](const QString& answer) {
    QString digits = platform::trimBlanks(answer);
    const bool isNumber = !digits.isEmpty() && !VERIFICANUMERI(digits, Digits::Whole);
    return isNumber && platform::leadingInteger(digits) <= highest ? QString() : rangeFault(session, highest);
  };
}

QString plainNumber(const QString& answer) {
  return QString::number(platform::leadingInteger(answer));
}

// A register that does not tell its number of prices has the usual one.
int priceLevels(int told) {
  constexpr int usual = 4;
  return told > 0 ? told : usual;
}

bool ask(const Question& question, QString& cell) {
  QString answer = withoutPadding(cell);
  for (;;) {
    answer = platform::boxes::input(question.prompt, question.title, answer);
    if (answer.isEmpty())
      return false;
    const bool clears = answer == u"-" || answer == u" ";
    const QString fault = clears ? QString() : question.faultOf(answer);
    if (fault.isEmpty()) {
      cell = clears ? QString(question.cleared) : question.stored(answer);
      return true;
    }
    platform::boxes::exclamation(fault);
  }
}

}  // namespace

bool askForTable(const Session& session, int row, Cells& cells) {
  const TestiLingua& texts = session.texts;
  const int highest = priceLevels(session.facts.NumeroPrezziReparti);
  const QString title = ' ' + texts[table] + QString::number(row);
  const QString lead = ' ' + texts[change] + ' ';
  const auto faultOfLevel = [&](const QString& answer) -> QString {
    if (answer.size() > 1)
      return texts[notOneCharacter];
    return platform::leadingNumber(answer) > highest ? rangeFault(session, highest) : asText(session)(answer);
  };
  const Question name{lead + texts[description], title, asText(session)};
  const Question level{.prompt = lead + texts[priceLevel] + "      ( Max " + QString::number(highest) + ')',
                       .title = title,
                       .faultOf = faultOfLevel,
                       .cleared = "0"};
  const bool named = ask(name, cells[tableCell::name]);
  return ask(level, cells[tableCell::priceLevel]) || named;
}

int storedPriceLevels(const Session& session) {
  constexpr int prices = 3;  // among the format numbers of the departments
  try {
    return priceLevels(fileFormat(session, departments).number(prices));
  } catch (const platform::RunTimeError&) {
    return priceLevels(0);
  }
}

bool askForStoredTable(const Session& session, int row, Cells& cells) {
  const TestiLingua& texts = session.texts;
  const int highest = storedPriceLevels(session);
  const QString lead = ' ' + texts[change] + " : ";
  const Question name{lead + texts[table] + platform::spaced(row), ' ' + texts[tables], asText(session)};
  const Question level{
      lead + texts[priceLevel] + platform::spaced(row) + "        ( Max " + platform::spaced(highest) + ')',
      ' ' + texts[priceLevel], asNumber(session, highest), plainNumber, "0"};
  bool answered = ask(name, cells[tableCell::name]);
  answered |= ask(level, cells[tableCell::priceLevel]);
  if (answered)
    cells[tableCell::indicator] = QString::number(highest);
  return answered;
}

// A register knows no variant without a text, and none without a group.
bool askForVariant(const Session& session, int row, Cells& cells) {
  constexpr int mostWithThreeDigits = 999;
  const TestiLingua& texts = session.texts;
  const int groups = session.limits.DimensioniDb[dimension::merchandiseGroups];
  const QString prompt = ' ' + texts[change] + " : Campo " + QString::number(row);
  const Question text{prompt, "    " + texts[descriptor], asText(session)};
  const Question group{prompt + "        ( Max " + QString::number(groups) + ')', "    " + texts[groupNumber],
                       asNumber(session, groups > 0 ? groups : mostWithThreeDigits), plainNumber};
  const Question flag{prompt + '\n' + texts[noOrYes], "    " + texts[flagName], asNumber(session, 1), plainNumber, "0"};
  Cells edited = cells;
  bool answered = ask(text, edited[variantCell::text]);
  if (edited[variantCell::text].isEmpty()) {
    if (answered)
      cells.fill({});
    return answered;
  }
  answered |= ask(group, edited[variantCell::group]);
  answered |= ask(flag, edited[variantCell::flag]);
  if (answered && edited[variantCell::group].isEmpty()) {
    platform::boxes::exclamation(texts[variantNeedsGroup]);
    return false;
  }
  cells = edited;
  return answered;
}

}  // namespace configurator

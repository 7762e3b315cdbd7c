#include "configurator/databases/parameters/rowquestions.h"

#include <functional>

#include "configurator/core/limits.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/format.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::leadingNumber;

constexpr auto change = Text{27};
constexpr auto descriptor = Text{60};
constexpr auto description = Text{149};
constexpr auto priceLevel = Text{367};
constexpr auto badCharacter = Text{706};
constexpr auto noOrYes = Text{925};
constexpr auto groupNumber = Text{976};
constexpr auto tables = Text{1125};
constexpr auto table = Text{1127};
constexpr auto flagName = Text{1130};
constexpr auto notWholeNumber = Text{1400};
constexpr auto notOneCharacter = Text{1401};
constexpr auto hasSeparator = Text{1402};

using Fault = std::optional<Text>;

struct Question {
  QString prompt;
  QString title;
  Fault (*faultOf)(const Session& session, QString answer);
  std::function<QString(const QString& answer)> stored;
  const char* cleared = "";
};

Fault faultOfText(const Session& session, QString answer) {
  if (!platform::fitsAnsi(answer))
    return badCharacter;
  const bool goesToPenDrive = session.FlagPenDrive && !session.ModalitaSuEcr;
  return goesToPenDrive && !fitsPresetFile(answer) ? Fault(hasSeparator) : Fault();
}

Fault faultOfCharacter(const Session& session, QString answer) {
  return answer.size() > 1 ? notOneCharacter : faultOfText(session, answer);
}

Fault faultOfNumber(const Session&, QString answer) {
  answer = platform::trimBlanks(answer);
  return answer.isEmpty() || VERIFICANUMERI(answer, Digits::Whole) ? Fault(notWholeNumber) : Fault();
}

Fault noFault(const Session&, QString) {
  return {};
}

bool ask(const Session& session, const Question& question, QString& cell) {
  QString answer = platform::trimBlanks(cell);
  for (;;) {
    answer = platform::boxes::input(question.prompt, question.title, answer);
    if (answer.isEmpty())
      return false;
    const bool clears = answer == u"-" || answer == u" ";
    const Fault fault = clears ? Fault() : question.faultOf(session, answer);
    if (!fault) {
      cell = clears ? QString(question.cleared) : question.stored(answer);
      return true;
    }
    platform::boxes::exclamation(session.texts[*fault]);
  }
}

QString tableName(const QString& answer) {
  constexpr int longest = 34;
  return answer.left(longest);
}

}  // namespace

bool askForTable(const Session& session, int row, Cells& cells) {
  const TestiLingua& texts = session.texts;
  const int highest = session.facts.NumeroPrezziReparti;
  const QString title = ' ' + texts[table] + QString::number(row);
  const QString lead = ' ' + texts[change] + ' ';
  const Question name{lead + texts[description], title, faultOfText, tableName};
  const Question level{
      lead + texts[priceLevel] + "      ( Max " + QString::number(highest) + ')', title, faultOfCharacter,
      [highest](const QString& answer) { return leadingNumber(answer) > highest ? "1" : answer; }, "0"};
  const bool named = ask(session, name, cells[tableCell::name]);
  return ask(session, level, cells[tableCell::priceLevel]) || named;
}

int storedPriceLevels(const Session& session) {
  constexpr int prices = 3;  // among the format numbers of the departments
  constexpr int usual = 4;
  try {
    return fileFormat(session, departments).number(prices);
  } catch (const platform::RunTimeError&) {
    return usual;
  }
}

bool askForStoredTable(const Session& session, int row, Cells& cells) {
  const TestiLingua& texts = session.texts;
  const int highest = storedPriceLevels(session);
  const QString lead = ' ' + texts[change] + " : ";
  const Question name{lead + texts[table] + platform::spaced(row), ' ' + texts[tables], faultOfText, tableName};
  const auto digit = [highest](const QString& answer) {
    const qint64 level = platform::leadingInteger(answer);
    return QString::number(level > highest ? 1 : std::max<qint64>(level, 0));
  };
  const Question level{
      lead + texts[priceLevel] + platform::spaced(row) + "        ( Max " + platform::spaced(highest) + ')',
      ' ' + texts[priceLevel], noFault, digit, "0"};
  bool answered = ask(session, name, cells[tableCell::name]);
  answered |= ask(session, level, cells[tableCell::priceLevel]);
  if (answered)
    cells[tableCell::indicator] = QString::number(highest);
  return answered;
}

bool askForVariant(const Session& session, int row, Cells& cells) {
  const TestiLingua& texts = session.texts;
  const int groups = session.limits.DimensioniDb[dimension::merchandiseGroups];
  const QString prompt = ' ' + texts[change] + " : Campo " + QString::number(row);
  const Question text{prompt, "    " + texts[descriptor], faultOfText, std::identity()};
  const Question group{prompt + "        ( Max " + QString::number(groups) + ')', "    " + texts[groupNumber],
                       faultOfNumber, [groups](const QString& answer) {
                         const qint64 number = platform::leadingInteger(answer);
                         return QString::number(number > groups ? 1 : number);
                       }};
  const Question flag{prompt + '\n' + texts[noOrYes], "    " + texts[flagName], noFault,
                      [](const QString& answer) { return QString(leadingNumber(answer) == 1 ? "1" : "0"); }, "0"};
  bool answered = ask(session, text, cells[variantCell::text]);
  answered |= ask(session, group, cells[variantCell::group]);
  answered |= ask(session, flag, cells[variantCell::flag]);
  return answered;
}

}  // namespace configurator

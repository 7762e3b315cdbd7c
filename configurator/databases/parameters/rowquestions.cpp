#include "configurator/databases/parameters/rowquestions.h"

#include <algorithm>
#include <vector>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/settings/parameterstore.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto noOrYes = Text{925};
constexpr auto table = Text{1127};
constexpr auto flagName = Text{1130};
constexpr auto modifierNeedsBoth = Text{1377};
constexpr auto notOneCharacter = Text{1401};
constexpr auto hasSeparator = Text{1402};

constexpr int longestText = 34;  // for the name of a table or the text of a modifier

using platform::boxes::FaultOf;
using Stored = QString (*)(const QString& answer);

QString unchangedAnswer(const QString& answer) {
  return answer;
}

struct Question {
  int cell;
  QString prompt;
  QString title;
  FaultOf faultOf;
  Stored stored = unchangedAnswer;
  const char* cleared = "";
  bool isVital = false;  // without this cell the whole row is empty
};

FaultOf textChecker(const Session& session) {
  return [&session](const QString& answer) -> QString {
    const Texts& texts = session.texts;
    const Loss loss = lossWhenStored(answer, longestText);
    if (loss != Loss::None)
      return loss == Loss::Letters
                 ? texts[words::characterNotAllowed]
                 : texts.trimmed(words::atMost) + platform::withBlankOrMinus(longestText) + texts[words::characters];
    return canStoreUnchanged(session, answer) ? QString() : texts[hasSeparator];
  };
}

FaultOf numberChecker(const Session& session, int highest) {
  return [&session, highest](const QString& answer) { return wholeNumberFault(session.texts, answer, 0, highest); };
}

QString integerText(const QString& answer) {
  return QString::number(platform::leadingInteger(answer));
}

// Returns the default if the register or the file does not report how many price levels there are.
int priceLevelsOrDefault(int reported) {
  constexpr int usual = 4;
  return reported > 0 ? reported : usual;
}

// Returns false if the user cancelled. A value that he left unchanged is not checked.
bool promptForCellValue(const Question& question, Cells& cells) {
  const QString old = withoutTrailingBlanks(cells[question.cell]);
  const auto clears = [](const QString& answer) { return answer.isEmpty() || answer == u"-" || answer == u" "; };
  const auto faultOf = [&](const QString& answer) {
    return answer == old || clears(answer) ? QString() : question.faultOf(answer);
  };
  const QString answer = platform::boxes::askUntilValid(question.prompt, question.title, old, faultOf);
  if (answer != old && !answer.isNull())
    cells[question.cell] = clears(answer) ? QString(question.cleared) : question.stored(answer);
  return !answer.isNull();
}

// Asks for the value of the cell that the user clicked, then for the values of the other cells in their order. Ends
// early if the user cancels, or if he leaves a cell empty that every filled row must have (Question::isVital).
void promptInTurn(std::vector<Question> questions, int cellAskedFirst, Cells& cells) {
  const auto first = std::ranges::find(questions, cellAskedFirst, &Question::cell);
  std::rotate(questions.begin(), first, first + 1);
  for (const Question& question : questions)
    if (!promptForCellValue(question, cells) || (question.isVital && cells[question.cell].isEmpty()))
      return;
}

}  // namespace

void promptForRestaurantTable(const Session& session, int tableNumber, int cellAskedFirst, Cells& cells) {
  const Texts& texts = session.texts;
  const int highest = priceLevelsOrDefault(session.facts.departmentPrices);
  const QString title = ' ' + texts[table] + QString::number(tableNumber);
  const QString lead = ' ' + texts[words::edit] + ' ';
  const auto faultOfLevel = [&](const QString& answer) -> QString {
    if (answer.size() > 1)
      return texts[notOneCharacter];
    return platform::leadingNumber(answer) > highest ? wholeNumberFault(texts, answer, 0, highest)
                                                     : textChecker(session)(answer);
  };
  const Question name{tableCell::name, lead + texts[words::descriptionColumn], title, textChecker(session)};
  const Question level{.cell = tableCell::priceLevel,
                       .prompt = lead + texts[words::priceLevel] + "      ( Max " + QString::number(highest) + ')',
                       .title = title,
                       .faultOf = faultOfLevel,
                       .cleared = "0"};
  promptInTurn({name, level}, cellAskedFirst, cells);
}

int maxPriceLevel(const Session& session) {
  constexpr int prices = 3;  // among the format numbers of the departments
  try {
    return priceLevelsOrDefault(fileFormat(session, departments).number(prices));
  } catch (const platform::RunTimeError&) {
    return priceLevelsOrDefault(0);
  }
}

void promptForRestaurantTableInWorkspace(const Session& session, int tableNumber, int cellAskedFirst, Cells& cells) {
  const Texts& texts = session.texts;
  const int highest = maxPriceLevel(session);
  const QString prompt =
      ' ' + texts[words::edit] + " : " + texts[table] + platform::withBlankOrMinus(tableNumber) + '\n';
  const Question name{tableCell::name, prompt + texts.trimmed(words::description), ' ' + texts[words::tables],
                      textChecker(session)};
  const Question level{tableCell::priceLevel,
                       prompt + texts[words::priceLevel] + "        ( Max " + platform::withBlankOrMinus(highest) + ')',
                       ' ' + texts[words::priceLevel],
                       numberChecker(session, highest),
                       integerText,
                       "0"};
  const Cells before = cells;
  promptInTurn({name, level}, cellAskedFirst, cells);
  if (cells != before)
    cells[tableCell::indicator] = QString::number(highest);
}

// A register treats a modifier without a text or without a group as empty. So the user must enter both.
void promptForModifier(const Session& session, int row, int cellAskedFirst, Cells& cells) {
  constexpr int mostWithThreeDigits = 999;
  const Texts& texts = session.texts;
  const int groups = session.limits.sizes.merchandiseGroups;
  const QString prompt = ' ' + texts[words::edit] + " : Campo " + QString::number(row);
  const Question text{.cell = modifierCell::text,
                      .prompt = prompt + '\n' + texts.trimmed(words::description),
                      .title = "    " + texts[words::description],
                      .faultOf = textChecker(session),
                      .isVital = true};
  const Question group{modifierCell::group,
                       prompt + "        ( Max " + QString::number(groups) + ")\n" + texts.trimmed(words::groupNumber),
                       "    " + texts[words::groupNumber],
                       numberChecker(session, groups > 0 ? groups : mostWithThreeDigits), integerText};
  const Question flag{modifierCell::flag,
                      prompt + '\n' + texts.trimmed(words::flags) + texts[noOrYes],
                      "    " + texts[flagName],
                      numberChecker(session, 1),
                      integerText,
                      "0"};
  Cells edited = cells;
  promptInTurn({text, group, flag}, cellAskedFirst, edited);
  if (edited[modifierCell::text].isEmpty() && !cells[modifierCell::text].isEmpty()) {
    cells.fill({});
    return;
  }
  for (const Question* missing : {&text, &group}) {
    while (edited[missing->cell].isEmpty()) {
      if (edited == cells || platform::boxes::askToConfirm(texts.lines({modifierNeedsBoth, words::dropChanges}),
                                                           platform::boxes::Icon::Question))
        return;
      promptForCellValue(*missing, edited);
    }
  }
  if (edited[modifierCell::flag].isEmpty())
    edited[modifierCell::flag] = flag.cleared;
  cells = edited;
}

}  // namespace configurator

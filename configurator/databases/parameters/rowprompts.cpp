#include "configurator/databases/parameters/rowprompts.h"

#include <algorithm>
#include <vector>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/settings/faults.h"
#include "configurator/settings/parameterstore.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto noOrYes = Text{925};
constexpr auto tableWord = Text{1127};
constexpr auto flagName = Text{1130};
constexpr auto modifierNeedsBoth = Text{1377};
constexpr auto notOneCharacter = Text{1401};
constexpr auto separatorNotAllowed = Text{1402};

constexpr int maxTextLength = 34;  // for the name of a table or the text of a modifier

using platform::boxes::Validator;
using Converter = QString (*)(const QString& answer);

QString keepAnswer(const QString& answer) {
  return answer;
}

struct Question {
  int cellIndex;
  QString prompt;
  QString title;
  Validator validate;
  Converter convert = keepAnswer;
  const char* clearedText = "";
  bool isRequired = false;  // without this cell the whole row is empty
};

Validator textValidator(const Session& session) {
  return [&session](const QString& answer) -> QString {
    const Texts& texts = session.texts;
    const Loss loss = lossWhenStored(answer, maxTextLength);
    if (loss != Loss::None)
      return loss == Loss::Characters
                 ? faults::badCharacter(session, answer)
                 : texts.trimmed(words::atMost) + platform::withLeadingBlank(maxTextLength) + texts[words::characters];
    return canStoreUnchanged(session, answer) ? QString() : texts[separatorNotAllowed];
  };
}

Validator numberValidator(const Session& session, int maxNumber) {
  return
      [&session, maxNumber](const QString& answer) { return integerFaultMessage(session.texts, answer, 0, maxNumber); };
}

QString integerText(const QString& answer) {
  return QString::number(platform::leadingInteger(answer));
}

// Returns levelCount, or a default if it is 0 because the number of price levels is unknown.
int priceLevelCountOrDefault(int levelCount) {
  constexpr int defaultCount = 4;
  return levelCount > 0 ? levelCount : defaultCount;
}

// Returns the highest price level that a restaurant table in the open configuration or on the pen drive can have.
int maxPriceLevel(const Session& session) {
  constexpr int priceCountPosition = 3;  // among the format numbers of the departments
  try {
    return priceLevelCountOrDefault(formatFromFile(session, departments).formatNumberAt(priceCountPosition));
  } catch (const platform::RunTimeError&) {
    return priceLevelCountOrDefault(0);
  }
}

// Returns false if the user cancelled. A value that he left unchanged is not checked.
bool promptForCellValue(const Question& question, Cells& cells) {
  const QString oldText = withoutTrailingBlanks(cells[question.cellIndex]);
  const auto clearsCell = [](const QString& answer) { return answer.isEmpty() || answer == u"-" || answer == u" "; };
  const auto validate = [&](const QString& answer) {
    return answer == oldText || clearsCell(answer) ? QString() : question.validate(answer);
  };
  const QString answer = platform::boxes::askUntilValid(question.prompt, question.title, oldText, validate);
  if (answer != oldText && !answer.isNull())
    cells[question.cellIndex] = clearsCell(answer) ? QString(question.clearedText) : question.convert(answer);
  return !answer.isNull();
}

// Asks for the value of the cell that the user has chosen. If the row has no name yet, also asks for the values of the
// other cells in their order. Ends early if the user cancels, or if he leaves a cell empty that every filled row must
// have (Question::isRequired). The first question is the one for the name. Returns false if the user cancelled.
bool promptInTurn(std::vector<Question> questions, int firstCell, Cells& cells) {
  const bool hasName = !cells[questions.front().cellIndex].isEmpty();
  const auto firstQuestion = std::ranges::find(questions, firstCell, &Question::cellIndex);
  std::rotate(questions.begin(), firstQuestion, firstQuestion + 1);
  for (const Question& question : questions) {
    if (!promptForCellValue(question, cells))
      return false;
    if (hasName || (question.isRequired && cells[question.cellIndex].isEmpty()))
      break;
  }
  return true;
}

}  // namespace

bool promptForRestaurantTable(const Session& session, int tableNumber, int firstCell, Cells& cells) {
  const Texts& texts = session.texts;
  const int maxLevel = priceLevelCountOrDefault(session.registerFacts.departmentPriceCount);
  const QString title = ' ' + texts[tableWord] + QString::number(tableNumber);
  const QString prefix = ' ' + texts[words::edit] + ' ';
  const auto validateLevel = [&](const QString& answer) {
    return answer.size() > 1 ? texts[notOneCharacter] : integerFaultMessage(texts, answer, 0, maxLevel);
  };
  const Question nameQuestion{tableCell::name, prefix + texts[words::descriptionColumn], title, textValidator(session)};
  const Question levelQuestion{
      .cellIndex = tableCell::priceLevel,
      .prompt = prefix + texts[words::priceLevel] + "      ( Max " + QString::number(maxLevel) + ')',
      .title = title,
      .validate = validateLevel,
      .clearedText = "0"};
  return promptInTurn({nameQuestion, levelQuestion}, firstCell, cells);
}

bool promptForWorkspaceTable(const Session& session, int tableNumber, int firstCell, Cells& cells) {
  const Texts& texts = session.texts;
  const int maxLevel = maxPriceLevel(session);
  const QString prompt =
      ' ' + texts[words::edit] + " : " + texts[tableWord] + platform::withLeadingBlank(tableNumber) + '\n';
  const Question nameQuestion{tableCell::name, prompt + texts.trimmed(words::description), ' ' + texts[words::tables],
                              textValidator(session)};
  const Question levelQuestion{
      tableCell::priceLevel,
      prompt + texts[words::priceLevel] + "        ( Max " + platform::withLeadingBlank(maxLevel) + ')',
      ' ' + texts[words::priceLevel],
      numberValidator(session, maxLevel),
      integerText,
      "0"};
  const Cells oldCells = cells;
  const bool isAnswered = promptInTurn({nameQuestion, levelQuestion}, firstCell, cells);
  if (cells != oldCells)
    cells[tableCell::maxPriceLevel] = QString::number(maxLevel);
  return isAnswered;
}

// A register treats a modifier without a text or without a group as empty. If the user leaves out one of them, he is
// asked for it until he enters it or drops his changes. If he clears the text, the whole modifier is cleared.
bool promptForModifier(const Session& session, int row, int firstCell, Cells& cells) {
  constexpr int defaultLimit = 999;
  const Texts& texts = session.texts;
  const int groupCount = session.limits.sizes.merchandiseGroupCount;
  const QString prompt = ' ' + texts[words::edit] + " : Campo " + QString::number(row);
  const Question textQuestion{.cellIndex = modifierCell::text,
                              .prompt = prompt + '\n' + texts.trimmed(words::description),
                              .title = "    " + texts[words::description],
                              .validate = textValidator(session),
                              .isRequired = true};
  const Question groupQuestion{
      modifierCell::group,
      prompt + "        ( Max " + QString::number(groupCount) + ")\n" + texts.trimmed(words::groupNumber),
      "    " + texts[words::groupNumber], numberValidator(session, groupCount > 0 ? groupCount : defaultLimit),
      integerText};
  const Question flagQuestion{modifierCell::flag,
                              prompt + '\n' + texts.trimmed(words::flags) + texts[noOrYes],
                              "    " + texts[flagName],
                              numberValidator(session, 1),
                              integerText,
                              "0"};
  Cells newCells = cells;
  bool isAnswered = promptInTurn({textQuestion, groupQuestion, flagQuestion}, firstCell, newCells);
  if (newCells[modifierCell::text].isEmpty() && !cells[modifierCell::text].isEmpty()) {
    cells.fill({});
    return isAnswered;
  }
  for (const Question* question : {&textQuestion, &groupQuestion}) {
    while (newCells[question->cellIndex].isEmpty()) {
      if (newCells == cells)
        return isAnswered;
      if (platform::boxes::askToConfirm(texts.lines({modifierNeedsBoth, words::dropChanges}),
                                        platform::boxes::Icon::Question))
        return false;
      isAnswered = promptForCellValue(*question, newCells);
    }
  }
  if (newCells[modifierCell::flag].isEmpty())
    newCells[modifierCell::flag] = flagQuestion.clearedText;
  cells = newCells;
  return isAnswered;
}

}  // namespace configurator

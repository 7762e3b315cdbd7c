#include "configurator/keyboard/classic/assignment.h"

#include <algorithm>

#include "configurator/core/rules.h"
#include "configurator/keyboard/classic/functions.h"
#include "configurator/shell/keycaptions.h"
#include "platform/numbers.h"

namespace configurator::classic {
namespace {

constexpr auto enterNumber = Text{772};
constexpr auto cancelKeepsKey = Text{773};

// Returns the highest number that the user may enter for a function, such as the number of departments. If this limit
// is unknown, or higher than a key can store, returns the highest number that a key can store.
int maxParameter(const Session& session, const Prompt& prompt) {
  const int limit = prompt.maxNumberFor != nullptr ? prompt.maxNumberFor(session.limits) : prompt.maxNumber;
  return limit > 0 ? std::min(limit, maxFunctionOrParameter) : maxFunctionOrParameter;
}

QString questionFor(const Session& session, const Prompt& prompt) {
  const Texts& texts = session.texts;
  QString question = ' ' + texts.trimmed(prompt.label) + " (1 -" +
                     platform::withLeadingBlank(maxParameter(session, prompt)) + ") \n\n" +
                     texts.lines({enterNumber, cancelKeepsKey});
  if (prompt.note != nullptr)
    question += '\n' + texts[*prompt.note];
  return question;
}

}  // namespace

void assign(const Session& session, KeyTable& table, Layer layer, int index, int function,
            const AskForNumber& askForNumber) {
  Key& target = table.keys[layer][index];
  const auto replaceKey = [&target](Key key) {
    key.state = target.state;
    target = std::move(key);
  };
  const std::span<const Prompt> prompts = table.group->prompts[layer];
  const auto prompt = std::ranges::find(prompts, function, &Prompt::function);
  if (prompt == prompts.end() && function == target.function)
    return;  // the key keeps its number, even one for which the editor would not ask
  if (!prompts.empty() && hasFixedParameter(function))
    return replaceKey({.function = function, .parameter = 1, .text = keyCaption(function) + " 1"});
  if (prompt == prompts.end())
    return replaceKey(makeKey(function, 0));
  const int maxNumber = maxParameter(session, *prompt);
  const auto faultOf = [&](const QString& answer) {
    return answer.isEmpty() ? QString() : integerFaultMessage(session.texts, answer, 1, maxNumber);
  };
  if (const QString answer = askForNumber(questionFor(session, *prompt), faultOf); !answer.isEmpty())
    replaceKey(makeKey(function, answer.toInt()));
}

}  // namespace configurator::classic

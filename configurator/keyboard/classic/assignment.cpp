#include "configurator/keyboard/classic/assignment.h"

#include <algorithm>

#include "configurator/keyboard/classic/functions.h"
#include "configurator/shell/keyfunctions.h"
#include "platform/numbers.h"

namespace configurator::classic {
namespace {

constexpr auto enterNumber = Text{772};
constexpr auto cancelKeepsKey = Text{773};

std::optional<int> askNumber(const Session& session, const Prompt& prompt, const Ask& ask) {
  const TestiLingua& texts = session.texts;
  const int most = std::min(prompt.mostOf != nullptr ? prompt.mostOf(session.limits) : prompt.most, largestStored);
  QString question = ' ' + texts.trimmed(prompt.label) + " (1 -" + platform::spaced(most) + ") \n\n" +
                     texts.lines({enterNumber, cancelKeepsKey});
  if (prompt.note != nullptr)
    question += '\n' + texts[*prompt.note];
  const int number = ask(question).toInt();  // 0 unless all of it is a whole number
  return number >= 1 && number <= most ? std::optional(number) : std::nullopt;
}

std::optional<FunzioneTasto> keyFor(const Session& session, std::span<const Prompt> prompts, int function,
                                    const Ask& ask) {
  if (!prompts.empty() && takesFirstEntry(function))
    return FunzioneTasto{.Codice = function, .parameter = 1, .Caption = TabFunzioniTasto(function) + " 1"};
  const auto prompt = std::ranges::find(prompts, function, &Prompt::code);
  if (prompt == prompts.end())
    return keyWith(function, 0);
  const std::optional<int> number = askNumber(session, *prompt, ask);
  return number ? std::optional(keyWith(function, *number)) : std::nullopt;
}

}  // namespace

void assign(const Session& session, KeyTable& table, Layer layer, int index, int function, const Ask& ask) {
  table.TastiSalvati = false;
  if (std::optional<FunzioneTasto> key = keyFor(session, table.group->prompts[layer], function, ask)) {
    FunzioneTasto& place = table.Tasti[layer][index];
    key->state = place.state;
    place = *key;
  }
}

}  // namespace configurator::classic

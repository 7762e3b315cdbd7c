#include "configurator/settings/settingsresult.h"

#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/settings/parameterstore.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto refusedValues = Text{1302};
constexpr auto refusedByRegister = Text{1303};

}  // namespace

SettingsResult SettingsResult::brokenOff(const Session& session, const platform::RunTimeError& error) {
  const auto* const silence = dynamic_cast<const NoAnswer*>(&error);
  if (silence == nullptr)
    return {.complete = false, .reason = error.description()};
  return {.complete = false, .reason = codeText(session, words::errorIs, silence->code), .silence = silence->code};
}

QString SettingsResult::addRefusal(Session& session, const QString& name, ResultCode code, int id) {
  const QString words = session.texts.trimmed(refusedByRegister);
  refused += name;
  session.log.addToList(" *" + words + ' ' + name + " :" + platform::withBlankOrMinus(code) +
                        "  Id =" + platform::withBlankOrMinus(id));
  return words + platform::withBlankOrMinus(code);
}

QString SettingsResult::failureMessage(const Texts& texts, Text headlineIfIncomplete) const {
  constexpr qsizetype mostNamed = 10;  // the main window's list names all refused settings
  if (!complete)
    return texts.trimmed(hasStartedSending && isUnconfirmed(silence) ? notConfirmed : headlineIfIncomplete) + '\n' +
           reason;
  const QString more = refused.size() > mostNamed ? "\n..." : "";
  return texts[refusedValues] + '\n' + refused.mid(0, mostNamed).join(u'\n') + more;
}

}  // namespace configurator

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

SettingsResult SettingsResult::aborted(const Session& session, const platform::RunTimeError& error) {
  const auto* const linkError = dynamic_cast<const ParameterLinkError*>(&error);
  if (linkError == nullptr)
    return {.complete = false, .reason = error.description()};
  return {.complete = false,
          .reason = resultText(session, words::errorPrefix, linkError->code),
          .noAnswerCode = linkError->code};
}

QString SettingsResult::addRefusal(Session& session, const QString& name, ResultCode code, int id) {
  const QString message = session.texts.trimmed(refusedByRegister);
  refusedNames += name;
  session.log.addToMessageList(" *" + message + ' ' + name + " :" + platform::withLeadingBlank(code) +
                               "  Id =" + platform::withLeadingBlank(id));
  return message + platform::withLeadingBlank(code);
}

QString SettingsResult::failureMessage(const Texts& texts, Text headline) const {
  constexpr qsizetype maxNames = 10;  // the main window's list names all refused settings
  if (!complete)
    return texts.trimmed(hasStartedSending && isUnconfirmed(noAnswerCode) ? notConfirmed : headline) + '\n' + reason;
  const QString ellipsis = refusedNames.size() > maxNames ? "\n..." : "";
  return texts[refusedValues] + '\n' + refusedNames.mid(0, maxNames).join(u'\n') + ellipsis;
}

}  // namespace configurator

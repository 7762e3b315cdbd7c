#include "keyboard_setup/startup.h"

#include <QLocale>

#include "common/installation.h"
#include "keyboard_setup/model/setupini.h"
#include "platform/errors.h"
#include "platform/program.h"

namespace keyboard_setup {
namespace {

namespace boxes = platform::boxes;

constexpr auto setupFileError = Message{101};

std::optional<TextError> readLanguage(QString& languageCode) {
  const QString text = common::readLanguageSettingsText();
  return text.isEmpty() ? std::nullopt : parseLanguageCode(text, languageCode);
}

std::optional<TextError> readPort(const QString& languageCode, ChosenLine& line) {
  const QString text = common::readPortSettingsTextOrWarn(languageCode, productName);
  return text.isEmpty() ? std::nullopt : parsePortSettings(text, line);
}

}  // namespace

void ensureSingleInstance() {
  if (platform::claimSingleInstance(productName))
    return;
  // The suite's language is not known yet. So the message is in Italian if the desktop's currency is the lira,
  // otherwise in English.
  const bool isItalian = QLocale::system().currencySymbol() == u"L.";
  boxes::information(
      isItalian ? "Non è possibile eseguire copie multiple del programma" : "Cannot run multiple copies of program",
      productName);
  platform::endProgramAtOnce();
}

SuiteSettings loadSettings() {
  QString languageCode = "ENG";
  common::setMessageLanguage(languageCode);  // English remains if the suite has no texts in the chosen language
  const std::optional<TextError> languageError = readLanguage(languageCode);
  common::setMessageLanguage(languageCode);
  ChosenLine line;
  const std::optional<TextError> portError = readPort(languageCode, line);
  const Messages messages(common::readMessageTableOrEndProgram(languageCode, "000, Devrell Messages ", productName));
  // The errors had to wait until the texts that explain them were loaded.
  for (const std::optional<TextError>& error : {languageError, portError}) {
    if (error)
      messages.showTextError(setupFileError, *error);
  }
  return {messages, line};
}

}  // namespace keyboard_setup

#include "memory_tools/transfer/startup.h"

#include "common/installation.h"
#include "memory_tools/transfer/settings.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/help.h"

namespace memory_tools {
namespace {

namespace boxes = platform::boxes;

constexpr auto productName = "Tranzo";

void reportSyntaxError() {
  boxes::show("tHdr_Startup_parser", boxes::Icon::None);
}

// Switches the program to the language that is set for the suite, and returns the code of this language.
QString loadChosenLanguage() {
  QString language = "ENG";
  common::setMessageLanguage(language);  // English remains if the suite has no texts in the chosen language
  const QString text = common::readLanguageSettingsText();
  if (!text.isEmpty() && !parseLanguage(text, language))
    reportSyntaxError();
  common::setMessageLanguage(language);
  return language;
}

// Reads the port that is set for the suite. If the file is missing or has a syntax error, shows a message and returns
// the default port.
common::PortSettings readPort(const QString& language) {
  const QString text = common::readPortSettingsTextOrWarn(language, productName);
  const std::optional<common::PortSettings> port = parsePortFile(text);
  if (!port && !text.isEmpty())
    reportSyntaxError();
  return port.value_or(common::PortSettings());
}

}  // namespace

void Texts::openHelpFile() const {
  platform::openHelp(platform::programFolder() + "/TranzoH" + messages.language() + ".chm");
}

Settings loadSettings() {
  const QString language = loadChosenLanguage();
  const common::PortSettings port = readPort(language);
  const QString title = language == u"ITA" ? "000, Caricamento configurazione " : "000, Load configuration ";
  return {{common::readMessageTableOrEndProgram(language, title, productName)}, port};
}

}  // namespace memory_tools

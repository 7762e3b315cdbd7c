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

QString readAndApplyLanguage() {
  QString language = "ENG";
  common::setMessageLanguageIfKnown(language);  // English remains if the suite has no texts in the chosen language
  const QString text = common::readLanguageSettingsTextOrEmpty();
  if (!text.isEmpty() && !parseLanguageAndCheckSyntax(text, language))
    reportSyntaxError();
  common::setMessageLanguageIfKnown(language);
  return language;
}

common::PortSettings readPortOrWarn(const QString& language) {
  const QString text = common::readPortSettingsTextOrWarn(language, productName);
  const std::optional<common::PortSettings> port = parsePortFile(text);
  if (!port && !text.isEmpty())
    reportSyntaxError();
  return port.value_or(common::PortSettings());
}

}  // namespace

void Setup::openHelpFile() const {
  platform::openHelp(platform::programFolder() + "/TranzoH" + messages.language() + ".chm");
}

Setup loadSetupOrEndProgram() {
  const QString language = readAndApplyLanguage();
  const common::PortSettings port = readPortOrWarn(language);
  const QString title = language == u"ITA" ? "000, Caricamento configurazione " : "000, Load configuration ";
  return {common::readMessageTableOrEndProgram(language, title, productName), port};
}

}  // namespace memory_tools

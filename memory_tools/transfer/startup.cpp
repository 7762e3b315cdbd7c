#include "memory_tools/transfer/startup.h"

#include "companion/link.h"
#include "memory_tools/image/image.h"
#include "memory_tools/transfer/settings.h"
#include "platform/ansi.h"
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

void speak(const QString& CodiceLingua) {
  boxes::setLanguage(CodiceLingua);
  platform::setErrorLanguage(CodiceLingua);
}

QString readLanguage() {
  QString CodiceLingua = "ENG";
  speak(CodiceLingua);  // stays for a code that the suite has no words for
  const QString text = platform::fromAnsi(contentOf(companion::suiteFile("TolvLang.ini")).value_or(QByteArray()));
  if (!text.isEmpty() && !parseLanguage(text, CodiceLingua))
    reportSyntaxError();
  speak(CodiceLingua);
  return CodiceLingua;
}

common::ParametriPorta readPort(const QString& CodiceLingua) {
  try {
    const QString text = platform::fromAnsi(platform::readFile(companion::suiteFile("TolvIta.ini")));
    if (const std::optional<common::ParametriPorta> port = parsePort(text))
      return *port;
    if (!text.isEmpty())
      reportSyntaxError();
  } catch (const platform::RunTimeError& error) {
    boxes::exclamation(common::systemFileWarning(CodiceLingua, error.description()),
                       common::setupFileTitle(productName));
  }
  return {};
}

}  // namespace

void Setup::showHelp() const {
  platform::openHelp(platform::programFolder() + "/TranzoH" + TabellaMessaggi.CodiceLingua() + ".chm");
}

Setup CARICALINGUA() {
  const QString CodiceLingua = readLanguage();
  const common::ParametriPorta port = readPort(CodiceLingua);
  const QString title = CodiceLingua == u"ITA" ? "000, Caricamento configurazione " : "000, Load configuration ";
  return {common::requireMessageTable(CodiceLingua, title, productName), port};
}

}  // namespace memory_tools

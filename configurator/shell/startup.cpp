#include "configurator/shell/startup.h"

#include "common/installation.h"
#include "common/languagefile.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/core/settings.h"
#include "configurator/shell/pendrive.h"
#include "platform/blanks.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/numbers.h"
#include "platform/program.h"
#include "platform/volumes.h"

namespace configurator {
namespace {

using common::Language;

constexpr auto missingFile = Text{1044};
constexpr auto italianIsUsed = Text{1045};
constexpr auto alreadyRunning = Text{648};
constexpr auto archiveMissing = Text{650};
constexpr auto createAndRestart = Text{651};

struct LauncherChoices {
  bool hasFile = false;  // whether the file with the choices of the launcher exists
  Language language = Language::Italian;
  QString edition = "TipoA";
};

LauncherChoices readLauncherChoices() {
  const QString path = common::languageSettingsPath();
  if (!platform::fileExists(path))
    return {};
  return {.hasFile = true,
          .language = common::parseLanguage(platform::readIniValue(path, "CHOOSE", "EXT")),
          .edition = platform::readIniValue(path, "Tipologia", "Caso")};
}

// Ignores errors, because the folder is emptied again before it is used.
void tryToEmptyWorkFolder(Session& session) {
  try {
    prepareEmptyWorkFolder(session);
  } catch (const platform::RunTimeError&) {
  }
}

}  // namespace

StartUp prepareSession(const QString& modelName) {
  const LauncherChoices choices = readLauncherChoices();
  const QString model = platform::trimBlanks(modelName);
  StartUp startUp{.session = std::make_unique<Session>(model.isEmpty() ? "VELMORA 240" : model, choices.language),
                  .messages = {}};
  Session& session = *startUp.session;
  const Texts& texts = session.texts;
  const auto refuse = [](const QString& reason) {
    platform::boxes::critical(reason);
    return StartUp{};
  };

  common::setMessageLanguage(session.languageCode());
  attempt(
      session,
      {.routine = "LetturaDbInLingua", .module = "Routine_G", .box = ErrorContext::Box::None, .traceSeparator = " in "},
      [&session] { session.texts.read(session.language); });
  if (!choices.hasFile)
    startUp.messages += " *" + texts.trimmed(missingFile) + " TOLVLANG.INI : " + texts.trimmed(italianIsUsed);

  if (!platform::claimSingleInstance("Zizerivizozir"))
    return refuse(texts[alreadyRunning]);
  const QString portPath = common::portSettingsPath();
  if (platform::fileExists(portPath))
    readPort(session, portPath);
  else
    startUp.messages += " *Manca il file TOLVITA.INI : assunto per colloquio COM1 e 9600,N,8,1 ";
  constexpr int maxPathLength = 259;
  platform::setPenDriveFolder(platform::readIniValue(portPath, "PEN DRIVE", "Folder", maxPathLength));
  if (session.has(common::ReaderConnection))
    readReaderConnection(session, platform::programFolder() + "/ConfigBCR.ini");
  tryToEmptyWorkFolder(session);
  if (!platform::folderExists(platform::programFolder() + "/Clienti"))
    return refuse(texts.lines({archiveMissing, createAndRestart}));
  if (!common::isSupportedByEdition(session.modelName.toUpper(), choices.edition))
    return refuse(texts[words::modelNotSupported]);
  return startUp;
}

void updateConfigIni(const Session& session) {
  const QString path = platform::programFolder() + "/Config.ini";
  if (!platform::fileExists(path))
    return;
  const common::PortSettings& port = session.port;
  const std::vector<platform::IniEntry> entries{
      {"COMUNICAZIONE", "Porta", QString::number(port.number)},
      {"COMUNICAZIONE", "BaudRate", port.baudRate},
      {"COMUNICAZIONE", "Parity", port.parity},
      {"COMUNICAZIONE", "BitData", port.dataBits},
      {"COMUNICAZIONE", "BitStop", port.stopBits},
      {"LINGUAGGIO", "LinguaSelezionata", QString::number(session.languageIndex())},
  };
  static_cast<void>(platform::writeIniValue(path, entries));  // the program never reads this file
}

}  // namespace configurator

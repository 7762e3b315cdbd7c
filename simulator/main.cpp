#include <QCommandLineParser>
#include <QCoreApplication>
#include <QDir>
#include <QTimer>
#include <utility>

#include "common/models.h"
#include "common/settings.h"
#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/inifile.h"
#include "simulator/console.h"
#include "simulator/memory/firmware.h"
#include "simulator/memory/pictures.h"
#include "simulator/pendrive.h"
#include "simulator/register.h"
#include "simulator/temporarysettings.h"

namespace {

using simulator::print;
using simulator::printError;
using simulator::Register;

// From now on, commands that begin with the first word of `commandAndValue` go wrong. For some faults, a second word
// follows: the code to answer or the delay in milliseconds, as in "$3220 5".
void inject(Register& machine, Register::Fault::Kind kind, const QString& commandAndValue) {
  Register::Fault fault{.kind = kind, .command = platform::toAnsi(commandAndValue.section(u' ', 0, 0)), .times = -1};
  if (const int value = commandAndValue.section(u' ', 1, 1).toInt(); value > 0)
    fault.value = value;
  machine.inject(fault);
}

bool writePenDrive(Register& machine, const QString& drive) {
  try {
    machine.writePenDrive(QDir(drive).absolutePath());
    return true;
  } catch (const platform::RunTimeError& error) {
    printError(QStringLiteral("Cannot write to %1: error %2").arg(drive).arg(error.number()));
    return false;
  }
}

QString penDriveFolder(const QString& suiteFolder) {
  return QDir(suiteFolder).absoluteFilePath("Simulatore/PenDrive");
}

// Creates the files of the simulated pen drive unless they exist. Existing files keep their changes from an earlier
// run, as on a real drive.
bool ensurePenDrive(Register& machine, const QString& drive) {
  return QDir(machine.registerFolderOnDrive(drive)).exists() || writePenDrive(machine, drive);
}

using Kind = Register::Fault::Kind;
constexpr simulator::ConsoleCommand<Register> consoleCommands[] = {
    {"scan", "d8001234567897: the bar-code reader reads a code",
     [](Register& machine, const QString& rest) { machine.scan(rest); }},
    {"key", "2: the key is turned", [](Register& machine, const QString& rest) { machine.turnKey(rest.toInt()); }},
    {"type", "123: the keyboard sends this", [](Register& machine, const QString& rest) { machine.type(rest); }},
    {"state", "0111111111111: what is pending",
     [](Register& machine, const QString& rest) { machine.setMachineState(rest); }},
    {"printed", "list the pictures that were printed",
     [](Register& machine, const QString&) { print(machine.pictures().printLog.join(u'\n')); }},
    {"pendrive", "FOLDER: a touch register writes all that it holds there, as to a pen drive",
     [](Register& machine, const QString& rest) { writePenDrive(machine, rest); }},
    {"unplug", "a printer's 60-key keyboard", [](Register& machine, const QString&) { machine.unplug60KeyKeyboard(); }},
    {"refuse", "$3220 5: commands that begin so, with this code",
     [](Register& machine, const QString& rest) { inject(machine, Kind::Refuse, rest); }},
    {"delay", "$3220 3000: answer them so many milliseconds later",
     [](Register& machine, const QString& rest) { inject(machine, Kind::Delay, rest); }},
    {"silent", "$3220: do not answer them; without a beginning none at all",
     [](Register& machine, const QString& rest) { inject(machine, Kind::Silence, rest); }},
    {"normal", "refuse, delay and silence nothing any more",
     [](Register& machine, const QString&) { machine.clearFaults(); }},
    {"drop", "drop the line", [](Register& machine, const QString&) { machine.dropLines(); }},
};

// The suite accepts pen drives, and registers that are sold abroad, only if their language is that of the suite. So the
// simulator changes the language of both when the suite's language changes.
void followSuiteLanguage(Register& machine, const QString& suiteFolder, bool isSoldAbroad) {
  auto* timer = new QTimer(&machine);
  const auto updateLanguage = [&machine, suiteFolder, isSoldAbroad, lastLanguage = -1]() mutable {
    const QString code = platform::readIniValue(suiteFolder + "/TolvLang.ini", "CHOOSE", "EXT");
    const int language = common::languageNumberOnRegister(common::parseLanguage(code));
    if (language == std::exchange(lastLanguage, language))
      return;
    if (isSoldAbroad)
      machine.setParameter("number", 10161, QString::number(language));
    try {
      simulator::setPenDriveLanguage(machine.registerFolderOnDrive(penDriveFolder(suiteFolder)), language);
    } catch (const platform::RunTimeError& error) {
      printError(QStringLiteral("Cannot set the language of the pen drive: error %1").arg(error.number()));
    }
  };
  QObject::connect(timer, &QTimer::timeout, &machine, updateLanguage);
  timer->start(500);
}

}  // namespace

int main(int argc, char** argv) {
  QCoreApplication application(argc, argv);
  if (simulator::handleRestoreOption(application.arguments()))
    return 0;
  QCommandLineParser parser;
  parser.setApplicationDescription(
      "A cash register that answers over the network or a pseudo-terminal. Orders that you can type while it runs:\n" +
      simulator::commandList<Register>(consoleCommands));
  parser.addPositionalArgument("model", "VELMORA 240 when none is given.", "[model]");
  parser.addPositionalArgument("release", "The firmware of a BREVIX or an ARVO, such as 1.40I_03.", "[release]");
  const QCommandLineOption portOption("port", "Network port; without it 9105, or any free one when that is taken.",
                                      "number", "9105");
  const QCommandLineOption terminalOption("terminal", "Open a pseudo-terminal as well.");
  const QCommandLineOption suiteOption("suite", "Let the programs of the suite in this folder reach the register.",
                                       "folder");
  parser.addOptions({portOption, terminalOption, suiteOption});
  parser.addHelpOption();
  parser.process(application);

  QStringList words = parser.positionalArguments();
  const std::vector<simulator::Firmware> releases = simulator::firmwareReleases(words.value(0));
  const QString release = words.size() == 2 && !releases.empty() ? words.takeLast() : QString();
  const QString model = words.isEmpty() ? QStringLiteral("VELMORA 240") : words.join(u' ');
  const common::RegisterModel* const registerModel = common::findModel(model);
  if (registerModel == nullptr) {
    QStringList names;
    for (const common::RegisterModel& each : common::allModels())
      names += QString::fromLatin1(each.name);
    return printError("No such model: " + model + ". There are:\n  " + names.join("\n  "));
  }

  Register machine(model);
  if (!release.isEmpty() && !machine.installFirmware(release)) {
    QStringList names;
    for (const simulator::Firmware& each : releases)
      names += each.release;
    return printError("No such release: " + release + ". There are: " + names.join(", "));
  }
  bool valid = false;
  const quint16 requestedPort = parser.value(portOption).toUShort(&valid);
  quint16 listeningPort = valid ? machine.listen(requestedPort) : quint16{0};
  if (listeningPort == 0 && !parser.isSet(portOption))
    listeningPort = machine.listen();
  if (listeningPort == 0)
    return printError("Cannot listen on port " + parser.value(portOption));
  simulator::catchEndSignals();
  const QString suiteFolder = parser.value(suiteOption);
  simulator::TemporarySettings temporarySettings(suiteFolder);
  if (parser.isSet(suiteOption)) {
    const bool isSoldAbroad = registerModel->has(common::International);
    std::vector<simulator::SuiteSetting> settings{
        {"TolvIta.ini", "PORT SETTING", "LanAdd", "127.0.0.1"},
        {"TolvIta.ini", "PORT SETTING", "LanPort", QString::number(listeningPort)},
        {"TolvIta.ini", "PORT SETTING", "PORT", "COM20"},
        {"TolvLang.ini", "Tipologia", "Caso", isSoldAbroad ? "TipoB" : "TipoA"},
    };
    if (registerModel->has(common::PenDrive)) {
      settings.push_back({"TolvIta.ini", "PEN DRIVE", "Folder", penDriveFolder(suiteFolder)});
      if (!ensurePenDrive(machine, penDriveFolder(suiteFolder)))
        return printError("Cannot offer a pen drive to " + suiteFolder);
    }
    if (!temporarySettings.apply(settings))
      return printError("Cannot write the settings of " + suiteFolder);
    followSuiteLanguage(machine, suiteFolder, isSoldAbroad);
  }
  const QString terminalText = parser.isSet(terminalOption) ? " and on " + machine.openTerminal() : QString();
  print(QStringLiteral("%1 at 127.0.0.1,%2%3").arg(model).arg(listeningPort).arg(terminalText));

  return simulator::runConsole<Register>(machine, consoleCommands);
}

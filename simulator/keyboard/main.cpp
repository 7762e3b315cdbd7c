#include <QCommandLineParser>
#include <QCoreApplication>

#include "simulator/console.h"
#include "simulator/keyboard/keyboard.h"
#include "simulator/temporarysettings.h"

namespace {

using simulator::Keyboard;
using simulator::printError;
using Kind = Keyboard::Fault::Kind;

// From now on, commands or module messages that begin with the first word of `commandAndValue` go wrong. For some
// faults, a second word follows: the status to answer or the delay in milliseconds, as in "$9904 2".
template <Kind kind>
void inject(Keyboard& keyboard, const QString& commandAndValue) {
  Keyboard::Fault fault{.kind = kind, .command = commandAndValue.section(u' ', 0, 0).toLatin1(), .times = -1};
  if (const int value = commandAndValue.section(u' ', 1, 1).toInt(); value > 0)
    fault.value = value;
  keyboard.inject(fault);
}

constexpr simulator::ConsoleCommand<Keyboard> consoleCommands[] = {
    {"refuse", "$9904 2: commands that begin so, with this status", inject<Kind::Refuse>},
    {"delay", "$9911 50: answer them so many milliseconds later", inject<Kind::Delay>},
    {"silent", "$9911: do not answer them; without a beginning nothing at all", inject<Kind::Silence>},
    {"nodata", "acknowledge a read and send no data", inject<Kind::NoData>},
    {"garble", "$9902: disturb the answers to commands that begin so", inject<Kind::Garble>},
    {"status8", "report status 8 to the device check", inject<Kind::Status8>},
    {"spoil", "$9911h0FB30400: spoil one byte of that block; without a beginning of every one",
     inject<Kind::CorruptBlock>},
    {"nak", "the modules refuse every message", inject<Kind::Nak>},
    {"normal", "none of these any more", [](Keyboard& keyboard, const QString&) { keyboard.clearFaults(); }},
};

}  // namespace

int main(int argc, char** argv) {
  QCoreApplication application(argc, argv);
  if (simulator::handleRestoreOption(application.arguments()))
    return 0;
  QCommandLineParser parser;
  parser.setApplicationDescription("A POS keyboard that answers on a pseudo-terminal. Type a line to see its orders.");
  const QCommandLineOption chainOption(
      "chain",
      "Its devices: D6 main keyboard, then 17 or 1F display (lit, unlit) and 04 key lock, then "
      "BF extension, 01, 02 or 03 card reader, 08 chip-card unit.",
      "codes", Keyboard::allDevices().toHex(',').toUpper());
  const QCommandLineOption speedOption("speed", "Of its modules: 9600, 4800, 2400 or 1200.", "baud", "9600");
  const QCommandLineOption suiteOption("suite", "Be COM1 of the suite in this folder until the end.", "folder");
  parser.addOptions({chainOption, speedOption, suiteOption});
  parser.addHelpOption();
  parser.process(application);

  const QByteArray deviceCodes = QByteArray::fromHex(parser.value(chainOption).toLatin1());
  if (!simulator::isValidChain(deviceCodes))
    return printError("No such chain: " + parser.value(chainOption) + ". See --help.");
  if (!QStringList{"9600", "4800", "2400", "1200"}.contains(parser.value(speedOption)))
    return printError("No such speed: " + parser.value(speedOption) + ". See --help.");
  Keyboard keyboard(deviceCodes, parser.value(speedOption).toInt());
  if (keyboard.devicePath().isEmpty())
    return printError("This system has no pseudo-terminal to give.");

  simulator::catchEndSignals();
  simulator::TemporarySettings temporarySettings(parser.value(suiteOption));
  if (parser.isSet(suiteOption) &&
      !temporarySettings.apply({{"TolvIta.ini", "SERIAL DEVICES", "COM1", keyboard.devicePath()}}))
    return printError("Cannot write the serial devices of " + parser.value(suiteOption));
  simulator::print("POS keyboard on " + keyboard.devicePath() + (parser.isSet(suiteOption) ? " as COM1" : ""));
  return simulator::runConsole<Keyboard>(keyboard, consoleCommands);
}

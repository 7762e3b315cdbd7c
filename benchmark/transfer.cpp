#include <limits>

#include "benchmark/benchmark.h"
#include "benchmark/peer.h"
#include "benchmark/programfolder.h"
#include "configurator/configurations/archive.h"
#include "configurator/core/link.h"
#include "configurator/transfer/transferwindow.h"
#include "platform/boxes.h"
#include "simulator/memory/memory.h"

namespace benchmark {
namespace {

using configurator::Session;
using configurator::TransferMode;

// Answers every question of a transfer with Yes.
class AgreeingUser : public platform::boxes::Responder {
 public:
  AgreeingUser() : oldResponder_(platform::boxes::setResponder(this)) {}
  ~AgreeingUser() override { platform::boxes::setResponder(oldResponder_); }
  platform::boxes::Reply pressButton(const QString&, platform::boxes::Buttons) override {
    return platform::boxes::Reply::Yes;
  }
  QString enterText(const QString&) override { return {}; }
  QString chooseFile(const QString&) override { return {}; }

 private:
  platform::boxes::Responder* oldResponder_;
};

enum class Data { All, BarCodePlu };

void fillWithPlu(simulator::Register& machine) {
  constexpr int databaseNumber = 31;
  const int initialCount = machine.recordCount(databaseNumber, 1) + machine.recordCount(databaseNumber, 2);
  for (int number = initialCount; number < maxPluCount; ++number) {
    const QString code = QString::number(9'000'000'000'000 + number);
    machine.setRecord(databaseNumber, number % 10 == 0 ? 15 : 1, 0, {code, "ARTICOLO " + code.right(5), "1,50"});
  }
}

// A simulated register, and a session that has just downloaded the chosen data from it into a configuration.
struct TransferBenchmark {
  explicit TransferBenchmark(Data chosenData) : data(chosenData) {
    if (data == Data::BarCodePlu)
      peer.changeRegister(fillWithPlu);
    session.texts.read(session.language);
    session.port.number = common::PortSettings::Lan;
    session.port.connectionSettings = QStringLiteral("127.0.0.1,%1").arg(peer.port);
    session.link().open([](const QString&) { return false; });
    session.configurationFolder = configurator::configurationFolder(QStringLiteral("ROSSI"));
    configurator::createConfigurationFolder(session, session.configurationFolder);
    openWindow(TransferMode::Download)->startButton->click();
  }

  std::unique_ptr<configurator::TransferWindow> openWindow(TransferMode mode) {
    session.transferMode = mode;
    auto window = std::make_unique<configurator::TransferWindow>(session, nullptr);
    window->show();
    (data == Data::All ? window->everythingBox : window->barCodePluBox)->click();
    return window;
  }

  const Data data;
  const Peer peer;
  const ProgramFolder folder;
  const AgreeingUser user;
  Session session{QStringLiteral("VELMORA 4200"), common::Language::Italian};
};

double transferToCommandsRatio(TransferMode mode, Data data = Data::All) {
  TransferBenchmark bench(data);
  const auto window = bench.openWindow(mode);
  window->startButton->click();
  // Measures alternately how long the transfer takes and how long the channel alone takes for the same commands, so
  // that other programs disturb both alike. The result is the median of the ratios, because now and then thread
  // scheduling makes a whole run a fifth faster.
  std::vector<double> ratios(data == Data::All ? 15 : 3);
  for (double& ratio : ratios) {
    bench.peer.takeCommands();
    const double transferTime = bestTime(1, [&] { window->startButton->click(); });
    // The commands are recorded anew for each transfer, because two uploads may send different commands. For example,
    // only the first upload finds balances of customers on the register.
    const std::vector<QByteArray> commands = bench.peer.takeCommands();
    ratio = transferTime / bestTime(1, [&] {
              for (const QByteArray& command : commands)
                bench.session.link().channel.exchange(command);
            });
  }
  std::ranges::sort(ratios);
  const QString lastLine = window->logList->item(window->logList->count() - 1)->text();
  const bool isComplete = lastLine == bench.session.texts[configurator::Text{559}];
  return isComplete ? ratios[ratios.size() / 2] : std::numeric_limits<double>::infinity();
}

}  // namespace

double downloadToCommandsRatio() {
  return transferToCommandsRatio(TransferMode::Download);
}

double uploadToCommandsRatio() {
  return transferToCommandsRatio(TransferMode::Upload);
}

double sentBytesToDataRatio() {
  TransferBenchmark bench(Data::All);
  const auto window = bench.openWindow(TransferMode::Upload);
  bench.peer.takeCommands();
  window->startButton->click();
  double sentBytes = 0;
  for (const QByteArray& command : bench.peer.takeCommands())
    sentBytes += static_cast<double>(command.size());

  const QStringList fullDump = bench.peer.dump();
  bench.peer.changeRegister([](simulator::Register& machine) { machine.memory().reformatDatabases(); });
  const QStringList emptyDump = bench.peer.dump();
  const QSet<QString> emptyLines(emptyDump.begin(), emptyDump.end());
  double dataBytes = 0;
  for (const QString& line : fullDump)
    if (const bool isRecord = line.front().isUpper(); !isRecord || !emptyLines.contains(line))
      dataBytes += static_cast<double>(line.size());
  return sentBytes / dataBytes;
}

double pluDownloadToCommandsRatio() {
  return transferToCommandsRatio(TransferMode::Download, Data::BarCodePlu);
}

double pluUploadToCommandsRatio() {
  return transferToCommandsRatio(TransferMode::Upload, Data::BarCodePlu);
}

}  // namespace benchmark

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
  AgreeingUser() : former_(platform::boxes::setResponder(this)) {}
  ~AgreeingUser() override { platform::boxes::setResponder(former_); }
  platform::boxes::Reply pressButtonInsteadOfUser(const QString&, platform::boxes::Buttons) override {
    return platform::boxes::Reply::Yes;
  }
  QString enterTextInsteadOfUser(const QString&) override { return {}; }
  QString chooseFileInsteadOfUser(const QString&) override { return {}; }

 private:
  platform::boxes::Responder* former_;
};

enum class Data { All, BarCodePlus };

void fillWithPlus(simulator::Register& machine) {
  constexpr int database = 31;
  const int factory = machine.recordCount(database, 1) + machine.recordCount(database, 2);
  for (int number = factory; number < maxPlus; ++number) {
    const QString code = QString::number(9'000'000'000'000 + number);
    machine.setRecord(database, number % 10 == 0 ? 15 : 1, 0, {code, "ARTICOLO " + code.right(5), "1,50"});
  }
}

// A simulated register, and a session that has just downloaded the chosen data from it into a configuration.
struct TransferBenchmark {
  explicit TransferBenchmark(Data chosen) : data(chosen) {
    if (data == Data::BarCodePlus)
      peer.changeRegister(fillWithPlus);
    session.texts.read(session.language);
    session.port.number = common::PortSettings::Lan;
    session.port.settings = QStringLiteral("127.0.0.1,%1").arg(peer.port);
    session.link().open([](const QString&) { return false; });
    session.configurationFolder = configurator::configurationFolder(QStringLiteral("ROSSI"));
    configurator::createConfigurationFolder(session, session.configurationFolder);
    open(TransferMode::Download)->start->click();
  }

  std::unique_ptr<configurator::TransferWindow> open(TransferMode direction) {
    session.transferMode = direction;
    auto window = std::make_unique<configurator::TransferWindow>(session, nullptr);
    window->show();
    (data == Data::All ? window->everything : window->barCodePlus)->click();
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
  const auto window = bench.open(mode);
  window->start->click();
  // Measures by turns how long the transfer takes and how long the channel alone takes for the same commands, so that
  // other programs disturb both alike. The result is the median of the ratios. The fastest runs would mislead: now and
  // then thread scheduling makes a whole run a fifth faster, which says nothing about the program.
  std::vector<double> ratios(data == Data::All ? 15 : 3);
  for (double& ratio : ratios) {
    bench.peer.takeCommands();
    const double transferTime = secondsOfFastestRun(1, [&] { window->start->click(); });
    // The commands are recorded anew for each transfer, because two uploads may send different commands. For example,
    // only the first upload finds balances of customers on the register.
    const std::vector<QByteArray> commands = bench.peer.takeCommands();
    ratio = transferTime / secondsOfFastestRun(1, [&] {
              for (const QByteArray& command : commands)
                bench.session.link().channel.exchange(command);
            });
  }
  std::ranges::sort(ratios);
  const QString lastLine = window->report->item(window->report->count() - 1)->text();
  const bool complete = lastLine == bench.session.texts[configurator::Text{559}];
  return complete ? ratios[ratios.size() / 2] : std::numeric_limits<double>::infinity();
}

}  // namespace

double downloadToCommandsRatio() {
  return transferToCommandsRatio(TransferMode::Download);
}

double uploadToCommandsRatio() {
  return transferToCommandsRatio(TransferMode::Upload);
}

double sentBytesToHeldDataRatio() {
  TransferBenchmark bench(Data::All);
  const auto window = bench.open(TransferMode::Upload);
  bench.peer.takeCommands();
  window->start->click();
  double sent = 0;
  for (const QByteArray& command : bench.peer.takeCommands())
    sent += static_cast<double>(command.size());

  const QStringList loaded = bench.peer.dump();
  bench.peer.changeRegister([](simulator::Register& machine) { machine.memory().reformatAllButBarCodePlus(); });
  const QStringList emptied = bench.peer.dump();
  const QSet<QString> cleared(emptied.begin(), emptied.end());
  double content = 0;
  for (const QString& line : loaded)
    if (const bool isRecord = line.front().isUpper(); !isRecord || !cleared.contains(line))
      content += static_cast<double>(line.size());
  return sent / content;
}

double pluDownloadToCommandsRatio() {
  return transferToCommandsRatio(TransferMode::Download, Data::BarCodePlus);
}

double pluUploadToCommandsRatio() {
  return transferToCommandsRatio(TransferMode::Upload, Data::BarCodePlus);
}

}  // namespace benchmark

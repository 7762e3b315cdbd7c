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
class Consent : public platform::boxes::Responder {
 public:
  Consent() : former_(platform::boxes::setResponder(this)) {}
  ~Consent() override { platform::boxes::setResponder(former_); }
  platform::boxes::Reply reply(const QString&, platform::boxes::Buttons) override {
    return platform::boxes::Reply::Yes;
  }
  QString input(const QString&) override { return {}; }
  QString file(const QString&) override { return {}; }

 private:
  platform::boxes::Responder* former_;
};

enum class Data { All, BarCodePlus };

void fillWithPlus(simulator::Register& machine) {
  constexpr int database = 31;
  const int factory = machine.records(database, 1) + machine.records(database, 2);
  for (int number = factory; number < shopsPlus; ++number) {
    const QString code = QString::number(9'000'000'000'000 + number);
    machine.setRecord(database, number % 10 == 0 ? 15 : 1, 0, {code, "ARTICOLO " + code.right(5), "1,50"});
  }
}

// A session with a register that has just been downloaded into a configuration.
struct Desk {
  explicit Desk(Data chosen) : data(chosen) {
    if (data == Data::BarCodePlus)
      peer.prepare(fillWithPlus);
    session.texts.read(session.language);
    session.port.number = common::PortSettings::Lan;
    session.port.settings = QStringLiteral("127.0.0.1,%1").arg(peer.port);
    session.link().open([](const QString&) { return false; });
    session.configurationFolder = configurator::configurationFolder(QStringLiteral("ROSSI"));
    configurator::createConfiguration(session, session.configurationFolder);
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
  const Consent consent;
  Session session{QStringLiteral("VELMORA 4200"), common::Language::Italian};
};

double transferToChannel(TransferMode mode, Data data = Data::All) {
  Desk desk(data);
  const auto window = desk.open(mode);
  window->start->click();
  // The transfer and its bare commands are measured in turn, so that other programs disturb both alike. The result is
  // the median of the ratios. The fastest runs would mislead: now and then thread scheduling makes a whole run a fifth
  // faster, which says nothing about the program.
  std::vector<double> ratios(data == Data::All ? 15 : 3);
  for (double& ratio : ratios) {
    desk.peer.takeCommands();
    const double transferTime = fastest(1, [&] { window->start->click(); });
    // Each transfer is compared with its own commands, because two uploads do not send the same ones. For example, only
    // the first upload finds balances of customers on the register.
    const std::vector<QByteArray> commands = desk.peer.takeCommands();
    ratio = transferTime / fastest(1, [&] {
              for (const QByteArray& command : commands)
                desk.session.link().channel.exchange(command);
            });
  }
  std::ranges::sort(ratios);
  const QString lastLine = window->report->item(window->report->count() - 1)->text();
  const bool complete = lastLine == desk.session.texts[configurator::Text{559}];
  return complete ? ratios[ratios.size() / 2] : std::numeric_limits<double>::infinity();
}

}  // namespace

double downloadToChannel() {
  return transferToChannel(TransferMode::Download);
}

double uploadToChannel() {
  return transferToChannel(TransferMode::Upload);
}

double loadToContent() {
  Desk desk(Data::All);
  const auto window = desk.open(TransferMode::Upload);
  desk.peer.takeCommands();
  window->start->click();
  double sent = 0;
  for (const QByteArray& command : desk.peer.takeCommands())
    sent += static_cast<double>(command.size());

  const QStringList loaded = desk.peer.dump();
  desk.peer.prepare([](simulator::Register& machine) { machine.memory().reformat(); });
  const QStringList emptied = desk.peer.dump();
  const QSet<QString> cleared(emptied.begin(), emptied.end());
  double content = 0;
  for (const QString& line : loaded)
    if (const bool isRecord = line.front().isUpper(); !isRecord || !cleared.contains(line))
      content += static_cast<double>(line.size());
  return sent / content;
}

double pluDownloadToChannel() {
  return transferToChannel(TransferMode::Download, Data::BarCodePlus);
}

double pluUploadToChannel() {
  return transferToChannel(TransferMode::Upload, Data::BarCodePlus);
}

}  // namespace benchmark

#include <QTemporaryDir>
#include <limits>

#include "benchmark/benchmark.h"
#include "benchmark/peer.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/textfile.h"
#include "plu_manager/mainwindow.h"
#include "simulator/memory/additionalplu.h"

namespace benchmark {
namespace {

using plu_manager::MainWindow;

// Answers message boxes as a user who agrees to everything, and file boxes always with the same file.
class AgreeingUser : public platform::boxes::Responder {
 public:
  explicit AgreeingUser(const QString& file) : file_(file), oldResponder_(platform::boxes::setResponder(this)) {}
  ~AgreeingUser() override { platform::boxes::setResponder(oldResponder_); }
  platform::boxes::Reply pressButton(const QString&, platform::boxes::Buttons buttons) override {
    return buttons == platform::boxes::Buttons::YesNo ? platform::boxes::Reply::Yes : platform::boxes::Reply::Ok;
  }
  QString enterText(const QString&) override { return {}; }
  QString chooseFile(const QString&) override { return file_; }

 private:
  QString file_;
  platform::boxes::Responder* oldResponder_;
};

void fillWithAdditionalPlu(simulator::Register& machine) {
  auto& pluList = machine.additionalPlu().pluList;
  for (qint64 number = 0; pluList.size() < 30'000; ++number)
    pluList[{1, QString::number(8'002'000'000'000 + number)}] = {"ARTICOLO " + QString::number(number), 99 + number, 1};
}

double actionToCommandsRatio(QAction* MainWindow::*action) {
  const Peer peer(QStringLiteral("BREVIX"));
  peer.changeRegister(fillWithAdditionalPlu);
  const QTemporaryDir suiteFolder;
  const QString oldProgramFolder = platform::programFolder();
  platform::createNewFolder(suiteFolder.filePath("Dabrino"));
  platform::setProgramFolder(suiteFolder.filePath("Dabrino"));
  platform::writeLines(suiteFolder.filePath("TolvIta.ini"),
                       {"[PORT SETTING]", "PORT=COM20", "LanAdd=127.0.0.1", "LanPort=" + QString::number(peer.port)});
  // Shortens the pauses that a register needs, because they are not the program's work.
  platform::divideWaitsBy(10'000);
  const AgreeingUser user(suiteFolder.filePath("shop.Plu"));
  MainWindow window("BREVIX");
  window.show();
  window.connectToRegister();
  window.saveAction->trigger();

  peer.takeCommands();
  (window.*action)->trigger();
  const std::vector<QByteArray> calls = peer.takeCommands();
  const auto runCalls = [&] {
    for (const QByteArray& call : calls)
      window.link.channel.exchange(call);
  };
  double actionTime = 1e9;
  double channelTime = 1e9;
  // Measures alternately how long the PLU manager takes and how long the channel alone takes for the same commands, so
  // that other programs disturb both alike.
  for (int run = 0; run < 5; ++run) {
    actionTime = std::min(actionTime, bestTime(1, [&] { (window.*action)->trigger(); }));
    channelTime = std::min(channelTime, bestTime(1, runCalls));
    peer.takeCommands();
  }
  platform::divideWaitsBy(1);
  platform::setProgramFolder(oldProgramFolder);
  const QLabel* result =
      action == &MainWindow::saveAction ? window.savePanel->resultLabel : window.restorePanel->resultLabel;
  const bool isComplete = result->text() == window.texts[plu_manager::operationCompleted];
  return isComplete ? actionTime / channelTime : std::numeric_limits<double>::infinity();
}

}  // namespace

double pluManagerSaveToCommandsRatio() {
  return actionToCommandsRatio(&MainWindow::saveAction);
}

double pluManagerRestoreToCommandsRatio() {
  return actionToCommandsRatio(&MainWindow::restoreAction);
}

}  // namespace benchmark

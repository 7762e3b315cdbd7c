#include <limits>

#include "benchmark/benchmark.h"
#include "installation/trial/installation.h"
#include "installation/trial/witness.h"

namespace benchmark {
namespace {

constexpr double notMeasured = std::numeric_limits<double>::infinity();

double timeToPainting(const std::unique_ptr<QProcess>& process) {
  const double time = bestTime(1, [&] {
    process->start();
    process->waitForReadyRead();
  });
  process->waitForFinished();
  return process->readLine().startsWith(trial::witness::windowPainted) ? time : notMeasured;
}

}  // namespace

double startUpToEmptyWindowRatio(const trial::Program& program) {
  static trial::Installation installation;
  installation.startSimulator();
  double programTime = notMeasured;
  double emptyWindowTime = notMeasured;
  // The program and the empty window are measured alternately, so that other programs disturb both alike.
  for (int run = 0; run < 20; ++run) {
    programTime = std::min(programTime, timeToPainting(installation.prepareObservedProcess(program)));
    emptyWindowTime =
        std::min(emptyWindowTime, timeToPainting(installation.prepareObservedProcess(QStringLiteral(EMPTY_WINDOW))));
  }
  return emptyWindowTime == notMeasured ? notMeasured : programTime / emptyWindowTime;
}

}  // namespace benchmark

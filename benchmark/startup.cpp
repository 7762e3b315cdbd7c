#include <limits>

#include "benchmark/benchmark.h"
#include "installation/trial/installation.h"
#include "installation/trial/witness.h"

namespace benchmark {
namespace {

constexpr double never = std::numeric_limits<double>::infinity();

double timeToPainting(const std::unique_ptr<QProcess>& preparedProcess) {
  const double time = secondsOfFastestRun(1, [&] {
    preparedProcess->start();
    preparedProcess->waitForReadyRead();
  });
  preparedProcess->waitForFinished();
  return preparedProcess->readLine().startsWith(trial::witness::painted) ? time : never;
}

}  // namespace

double startUpToEmptyWindowRatio(const trial::Program& program) {
  static trial::Installation installation;
  installation.startSimulator();
  double programTime = never;
  double emptyTime = never;
  // The program and the empty window are measured alternately, so that other programs disturb both alike.
  for (int run = 0; run < 20; ++run) {
    programTime = std::min(programTime, timeToPainting(installation.prepareObservedProcess(program)));
    emptyTime = std::min(emptyTime, timeToPainting(installation.prepareObservedProcess(QStringLiteral(EMPTY_WINDOW))));
  }
  return emptyTime == never ? never : programTime / emptyTime;
}

}  // namespace benchmark

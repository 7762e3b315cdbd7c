#include <QThread>
#include <algorithm>
#include <array>
#include <limits>

#ifdef Q_OS_LINUX
#include <sched.h>
#endif

#include "benchmark/benchmark.h"
#include "installation/trial/installation.h"
#include "installation/trial/witness.h"

namespace benchmark {
namespace {

constexpr double notMeasured = std::numeric_limits<double>::infinity();

// Lets a process run on one processor only. Otherwise the program and the empty window may run on different processors
// for seconds, and other programs may slow down only one of the two.
void keepOnProcessor([[maybe_unused]] QProcess& process, [[maybe_unused]] int processor) {
#ifdef Q_OS_LINUX
  process.setChildProcessModifier([processor] {
    cpu_set_t processors;
    CPU_ZERO(&processors);
    CPU_SET(processor, &processors);
    sched_setaffinity(0, sizeof processors, &processors);
  });
#endif
}

double timeToPainting(const std::unique_ptr<QProcess>& process, int processor) {
  keepOnProcessor(*process, processor);
  const double time = bestTime(1, [&] {
    process->start();
    process->waitForReadyRead();
  });
  process->waitForFinished();
  return process->readLine().startsWith(trial::witness::windowPainted) ? time : notMeasured;
}

}  // namespace

// Returns the median of many ratios. Each ratio is the time of a start of the program, divided by the time of the start
// of the empty window right after it. The ratio between the fastest starts would be less reliable: a few starts of the
// empty window are far faster than all others, and not every run of the benchmark includes such a start.
double startUpToEmptyWindowRatio(const trial::Program& program) {
  static trial::Installation installation;
  installation.startSimulator();
  const int processorCount = QThread::idealThreadCount();
  std::array<double, 101> ratios;
  for (int run = 0; double& ratio : ratios) {
    // Both use all processors in turn, but never the same one in a pair: its cache would help the empty window.
    const double programTime = timeToPainting(installation.prepareObservedProcess(program), run % processorCount);
    const double emptyWindowTime = timeToPainting(installation.prepareObservedProcess(QStringLiteral(EMPTY_WINDOW)),
                                                  (run + processorCount / 2) % processorCount);
    ratio = emptyWindowTime == notMeasured ? notMeasured : programTime / emptyWindowTime;
    ++run;
  }
  const auto median = ratios.begin() + ratios.size() / 2;
  std::ranges::nth_element(ratios, median);
  return *median;
}

}  // namespace benchmark

#include <cstdio>

#include "benchmark/benchmark.h"
#include "installation/trial/installation.h"
#include "platform/application.h"
#include "platform/program.h"

namespace {

struct Limit {
  const char* description;
  double (*measure)();
  double maxRatio;
};

template <const trial::Program& program>
double startUpRatio() {
  return benchmark::startUpToEmptyWindowRatio(program);
}

constexpr Limit limits[] = {
    {"exchange through the command channel : bare round trip on the same socket", benchmark::exchangeToRoundTripRatio,
     3},
    {"reading a whole register : the same commands through the channel alone", benchmark::downloadToCommandsRatio,
     1.25},
    {"loading a whole register : the same commands through the channel alone", benchmark::uploadToCommandsRatio, 1.25},
    {"bytes that load a whole register : those of what it does not hold when cleared", benchmark::sentBytesToDataRatio,
     2},
    {"filling a grid of 50,000 x 22 : copying the same texts into a vector", benchmark::gridToVectorRatio, 5},
    {"reading and checking a record file of 10 MB : reading its bytes", benchmark::recordFileToRawReadRatio, 5},
    {"Menvoro up to its painted main window : an empty window", startUpRatio<trial::launcher>, 3},
    {"Porvane up to its painted main window : an empty window", startUpRatio<trial::portSetup>, 3},
    {"Zizerivizozir up to its painted main window : an empty window", startUpRatio<trial::configurator>, 3},
    {"brevix up to its painted main window : an empty window", startUpRatio<trial::logoLoader>, 3},
    {"Dabrino up to its painted main window : an empty window", startUpRatio<trial::pluManager>, 3},
    {"Tranzo up to its painted main window : an empty window", startUpRatio<trial::memoryTransfer>, 3},
    {"Conversione up to its painted main window : an empty window", startUpRatio<trial::memoryConverter>, 3},
    {"Keystrel up to its painted main window : an empty window", startUpRatio<trial::keyboardSetup>, 3},
    {"50,000 PLUs up to a painted window : cutting their files into texts", benchmark::pluWindowToSplittingRatio, 3},
    {"memory taken at the peak of that : size of the files", benchmark::pluMemoryToFilesRatio, 5},
    {"a fruitless search among them : the same scan of a vector", benchmark::pluSearchToScanRatio, 3},
    {"saving one changed row of them : copying the files", benchmark::pluSaveToFileCopyRatio, 3},
    {"reading them from a register : the same commands through the channel alone",
     benchmark::pluDownloadToCommandsRatio, 1.25},
    {"loading them into a register : the same commands through the channel alone", benchmark::pluUploadToCommandsRatio,
     1.25},
    {"importing 50,000 lines without waiting for the disk : splitting them", benchmark::pluImportToSplittingRatio, 9},
    {"importing them again in place of those PLUs : the same", benchmark::pluReimportToSplittingRatio, 9},
    {"saving 30,000 additional PLUs : the same calls through the channel alone",
     benchmark::pluManagerSaveToCommandsRatio, 1.25},
    {"restoring them : the same calls through the channel alone", benchmark::pluManagerRestoreToCommandsRatio, 1.25},
};

}  // namespace

// Measures the ratios in `limits`, most of them between two running times. Returns 1 if a ratio exceeds its
// limit. A text on the command line selects the ratios whose description contains the text, for example to run a single
// one in a profiler.
int main(int argc, char** argv) {
  if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "default.warning=false");  // the offscreen platform prints a warning for every window
  }
  platform::Application application(argc, argv);
  bool allWithinLimits = true;
  for (const Limit& limit : limits) {
    if (!QString(limit.description).contains(platform::commandLineArguments()))
      continue;
    const double ratio = limit.measure();
    const bool isWithinLimit = ratio <= limit.maxRatio;
    std::printf("%-76s %5.2f  (at most %g)%s\n", limit.description, ratio, limit.maxRatio,
                isWithinLimit ? "" : "  TOO SLOW");
    std::fflush(stdout);
    allWithinLimits = allWithinLimits && isWithinLimit;
  }
  return allWithinLimits ? 0 : 1;
}

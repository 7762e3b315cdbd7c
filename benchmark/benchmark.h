#pragma once

#include <algorithm>
#include <chrono>

namespace trial {
struct Program;
}

// What the suite promises about its speed. Each result is the ratio of two measurements from the same run, so that it
// means the same on every machine.
namespace benchmark {

double exchangeToRoundTripRatio();  // a command through the channel against the same bytes through a bare socket
double downloadToCommandsRatio();   // a whole download in its window against the same commands on the channel alone
double uploadToCommandsRatio();     // the same for an upload
// The bytes that an upload sends, divided by the size of the data that the register then holds. Blank records do not
// count as data.
double sentBytesToDataRatio();
double gridToVectorRatio();         // 50,000 rows of 22 texts shown in a grid against copied into a vector
double recordFileToRawReadRatio();  // 10 MB opened and checked as a record file against read as bytes

// The time from the start of an installed program to its painted main window, divided by the time that a program with
// an empty window takes.
double startUpToEmptyWindowRatio(const trial::Program& program);

// The number of bar-code PLUs in the measurements below. It is the highest number that a shop can have.
inline constexpr int maxPluCount = 50'000;
// The time to open the slowest of three windows with PLUs, divided by the time to read the PLUs' files and split them
// into fields.
double pluWindowToSplittingRatio();
double pluMemoryToFilesRatio();   // the most memory that one of these windows takes against the size of the files
double pluSearchToScanRatio();    // a search without a result against the same search in a vector
double pluSaveToFileCopyRatio();  // saving one changed row against copying the files
double pluDownloadToCommandsRatio();
double pluUploadToCommandsRatio();
// The time to import a list of articles into an empty database without waiting for the disk, divided by the time to
// read the list and split it into fields.
double pluImportToSplittingRatio();
double pluReimportToSplittingRatio();  // importing the same list again, which replaces all these PLUs

// The time that the PLU manager takes to save or restore 30,000 PLUs of the additional database, divided by the time
// that the channel alone takes for the same commands.
double pluManagerSaveToCommandsRatio();
double pluManagerRestoreToCommandsRatio();

// Returns the seconds of the fastest run, which other programs have disturbed least.
template <typename Work>
double bestTime(int runCount, Work work) {
  double best = 1e9;
  for (int run = 0; run < runCount; ++run) {
    const auto start = std::chrono::steady_clock::now();
    work();
    best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
  return best;
}

}  // namespace benchmark

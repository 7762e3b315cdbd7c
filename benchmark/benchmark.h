#pragma once

#include <algorithm>
#include <chrono>

namespace trial {
struct Program;
}

// What the suite promises about its speed. Only ratios are printed, each between two things done in the same run, so
// that they mean the same on every machine.
namespace benchmark {

double exchangeToRoundTrip();  // the command channel against bare bytes on the same connection
double downloadToChannel();    // a whole transfer in its window against its bare commands on the channel
double uploadToChannel();      // the same for an upload
// The bytes sent to load a whole register against the bytes of its contents that a cleared register lacks.
double loadToContent();
double gridToVector();       // 50,000 rows of 22 texts shown in a grid against copied into a vector
double recordFileToBytes();  // 10 MB opened and checked as a record file against read as bytes

// An installed program, from the start of its process to its painted main window, against an empty window.
double startUpToEmptyWindow(const trial::Program& program);

// With as many bar-code PLUs as a shop can have, and their side file.
inline constexpr int shopsPlus = 50'000;
// Opening the slowest of three windows with PLUs against cutting the PLUs' files into texts.
double pluWindowsToCutting();
double pluMemoryToFiles();  // the most memory that one of these windows takes against the size of the files
double pluSearchToScan();   // a search without a result against the same in a vector
double pluSaveToCopy();     // saving one changed row against copying the files
double pluDownloadToChannel();
double pluUploadToChannel();
// Importing a list of articles into an empty database against splitting the list and copying the files.
double pluImportToSplitting();
double pluReplacingToSplitting();  // importing the same list again, which replaces all these PLUs

// 30,000 PLUs of the additional database: a transfer in the PLU manager against its bare commands on the channel.
double additionalSaveToChannel();
double additionalRestoreToChannel();

// Returns the time of the fastest of several runs, which is the one that other programs have disturbed least.
template <typename Work>
double fastest(int runs, Work work) {
  double best = 1e9;
  for (int run = 0; run < runs; ++run) {
    const auto start = std::chrono::steady_clock::now();
    work();
    best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
  return best;
}

}  // namespace benchmark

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
double uploadToChannel();      // the same the other way
double loadToContent();  // the bytes that load a whole register against those of what a clearing does not leave there
double gridToVector();   // 50,000 rows of 22 texts shown in a grid against copied into a vector
double recordFileToBytes();  // 10 MB opened and checked as a record file against read as bytes

// An installed program, from the start of its process to its painted main window, against an empty window.
double startUpToEmptyWindow(const trial::Program& program);

// With as many bar-code PLUs as a shop can have, and their side file.
inline constexpr int shopsPlus = 50'000;
double pluWindowsToCutting();  // the slowest of tab, browser and picker up to its painting against cutting the files
double pluMemoryToFiles();     // the most that one of them takes meanwhile against the size of the files
double pluSearchToScan();      // a fruitless search against the same in a vector
double pluSaveToCopy();        // saving one changed row against copying the files
double pluDownloadToChannel();
double pluUploadToChannel();
double pluImportToSplitting();  // a list of articles into an empty database against splitting it and copying the files
double pluReplacingToSplitting();  // the same list once more, in place of them all

// 30,000 PLUs of the additional database, moved by the PLU manager against its bare calls on the channel.
double additionalSaveToChannel();
double additionalRestoreToChannel();

// The shortest of several runs is the one that nothing else disturbed.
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

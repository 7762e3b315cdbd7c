#include <limits>

#include "benchmark/benchmark.h"
#include "benchmark/programfolder.h"
#include "configurator/configurations/archive.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/import/pluimport.h"
#include "platform/textfile.h"

namespace benchmark {
namespace {

using namespace configurator;

// The data for an import: a configuration and a list of articles that uses all sixteen columns. The database includes
// the stock of each PLU, so the import writes both Descr.PEX and Descr.PE1.
class ImportBenchmark {
 public:
  ImportBenchmark() {
    session_.texts.read(session_.language);
    session_.configurationFolder = configurationFolder(QStringLiteral("ROSSI"));
    createConfigurationFolder(session_, session_.configurationFolder);
    QStringList lines;
    for (int number = 1; number <= maxPluCount; ++number)
      lines += QStringLiteral("1;%1;ARTICOLO %2;1.15;12,50;3;4;2;0;0;0;100;0;0;0;25")
                   .arg(9'000'000'000'000 + number)
                   .arg(number);
    platform::writeLines(listPath_, lines);
  }

  void saveEmptyPluFiles() {
    Format format = emptyFormat(barCodePlu);
    std::ranges::fill(format.formatNumbers, 8);
    format.formatNumbers.front() = 2;  // decimals
    PluFiles(session_, {.format = format}).saveWithNewStamp(session_);
  }

  // Returns the seconds that the import takes, or infinity if the given counter of its result is not maxPluCount.
  double timeImport(int ImportResult::*counter) {
    ImportResult result;
    const double time =
        bestTime(1, [&] { result = importPlu(session_, {.path = listPath_, .replacesExisting = true}); });
    return result.*counter == maxPluCount ? time : std::numeric_limits<double>::infinity();
  }

  // Returns the time of the fastest import, divided by the shortest time in which the list can be read and split into
  // fields. Both are measured alternately, so that other programs disturb them alike.
  template <typename TimeImport>
  double importToSplittingRatio(const TimeImport& timeImport) const {
    constexpr int runCount = 7;
    double importTime = 1e9;
    double splittingTime = 1e9;
    for (int run = 0; run < runCount; ++run) {
      importTime = std::min(importTime, timeImport());
      splittingTime = std::min(splittingTime, timeSplitting());
    }
    return importTime / splittingTime;
  }

 private:
  double timeSplitting() const {
    return bestTime(1, [this] {
      for (const QString& line : platform::readLines(listPath_))
        common::splitRecord(line, common::FirstField::Text);
    });
  }

  const ProgramFolder folder_;
  Session session_{QStringLiteral("VELMORA 4200I"), common::Language::English};
  const QString listPath_ = platform::programFolder() + "/list.csv";
};

}  // namespace

double pluImportToSplittingRatio() {
  ImportBenchmark bench;
  return bench.importToSplittingRatio([&bench] {
    bench.saveEmptyPluFiles();
    return bench.timeImport(&ImportResult::addedCount);
  });
}

double pluReimportToSplittingRatio() {
  ImportBenchmark bench;
  bench.saveEmptyPluFiles();
  bench.timeImport(&ImportResult::addedCount);
  return bench.importToSplittingRatio([&bench] { return bench.timeImport(&ImportResult::replacedCount); });
}

}  // namespace benchmark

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
// the stock of each PLU, so the import writes both of its files, Descr.PEX and Descr.PE1.
class ImportBenchmark {
 public:
  ImportBenchmark() {
    session_.texts.read(session_.language);
    session_.configurationFolder = configurationFolder(QStringLiteral("ROSSI"));
    createConfigurationFolder(session_, session_.configurationFolder);
    QStringList lines;
    for (int number = 1; number <= maxPlus; ++number)
      lines += QStringLiteral("1;%1;ARTICOLO %2;1.15;12,50;3;4;2;0;0;0;100;0;0;0;25")
                   .arg(9'000'000'000'000 + number)
                   .arg(number);
    platform::writeLines(list_, lines);
  }

  void saveEmptyPluFiles() {
    Format format = emptyFormat(barCodePlus);
    std::ranges::fill(format.numbers, 8);
    format.numbers.front() = 2;  // decimals
    PluFiles(session_, {.format = format}).saveWithNewStamp(session_);
  }

  // Returns infinity unless the given counter of the result has reached the number of PLUs.
  double timeImport(int ImportResult::*counted) {
    ImportResult result;
    const double time =
        secondsOfFastestRun(1, [&] { result = importPlus(session_, {.path = list_, .replaces = true}); });
    return result.*counted == maxPlus ? time : std::numeric_limits<double>::infinity();
  }

  // Returns the time to split the list into fields and to copy the database's files.
  double timeSplitting() const {
    return secondsOfFastestRun(3, [this] {
      for (const QString& line : platform::readLines(list_))
        common::splitRecord(line, common::FirstField::Text);
      for (const char* const name : {"/Descr.PEX", "/Descr.PE1"})
        platform::copyFile(session_.configurationFolder + name, platform::programFolder() + name);
    });
  }

 private:
  const ProgramFolder folder_;
  Session session_{QStringLiteral("VELMORA 4200I"), common::Language::English};
  const QString list_ = platform::programFolder() + "/list.csv";
};

}  // namespace

double pluImportToSplittingRatio() {
  ImportBenchmark bench;
  const auto once = [&bench] {
    bench.saveEmptyPluFiles();
    return bench.timeImport(&ImportResult::appended);
  };
  const double best = std::min({once(), once(), once()});
  return best / bench.timeSplitting();
}

double pluReimportToSplittingRatio() {
  ImportBenchmark bench;
  bench.saveEmptyPluFiles();
  bench.timeImport(&ImportResult::appended);
  const auto once = [&bench] { return bench.timeImport(&ImportResult::replaced); };
  return std::min({once(), once(), once()}) / bench.timeSplitting();
}

}  // namespace benchmark

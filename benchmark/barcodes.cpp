#include <QRegularExpression>
#include <limits>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include "benchmark/benchmark.h"
#include "benchmark/programfolder.h"
#include "configurator/configurations/archive.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/databases/barcodes/plusendingwindow.h"
#include "configurator/workspace/plupage.h"

namespace benchmark {
namespace {

using namespace configurator;

constexpr double notMeasured = std::numeric_limits<double>::infinity();

// A configuration with all the PLUs that it can have, every tenth with a Data-Matrix code.
class PluConfigurationOnDisk {
 public:
  PluConfigurationOnDisk() {
    session.texts.read(session.language);
    session.configurationFolder = configurationFolder(QStringLiteral("ROSSI"));
    createConfigurationFolder(session, session.configurationFolder);
    Format format = emptyFormat(barCodePlus);
    std::ranges::fill(format.numbers, 2);
    PluFiles files(session, {.format = format, .dataMatrix = true});
    for (int number = 1; number <= maxPlus; ++number) {
      const QString code = QString::number(9'000'000'000'000 + number);
      Plu plu{.key = {number % 10 == 0 ? "15" : "1", code}, .texts = {"ARTICOLO " + code.right(5)}};
      plu.texts.resize(std::ssize(barCodePlus.fields));
      std::fill(plu.texts.begin() + 1, plu.texts.end(), QStringLiteral("1"));
      files.addFromRegister(plu);
    }
    files.saveWithNewStamp(session);
  }

  QStringList files() const {
    return {session.configurationFolder + "/Descr.PEX", session.configurationFolder + "/Descr.PE1"};
  }

  const ProgramFolder folder;
  Session session{QStringLiteral("VELMORA 4200"), common::Language::Italian};
};

void paint(QWidget& window) {
  window.show();
  window.grab();
}

void showPluPageBriefly(Session& session) {
  PluPage page(session);
  page.resize(platform::largestWindow);
  page.readFiles();
  paint(page);
}

template <typename Window>
void showWindowBriefly(Session& session) {
  Window window(session, nullptr);
  paint(window);
}

constexpr void (*windows[])(Session&) = {showPluPageBriefly, showWindowBriefly<PluSendingWindow>,
                                         showWindowBriefly<PluPicker>};

std::vector<QString> splitPluFilesIntoFields(const QStringList& files) {
  const std::vector<qsizetype> widths[] = {{24, 40, 2, 16, 16, 16, 16, 8, 3, 3, 3, 12, 12, 16, 16, 1, 2, 1, 2, 1},
                                           {12, 100, 98}};
  std::vector<QString> texts;
  for (const int file : {0, 1}) {
    const QByteArray content = platform::readFile(files[file]);
    for (qsizetype at = 0; at < content.size();)
      for (const qsizetype width : widths[file])
        texts.push_back(QString::fromLatin1(content.constData() + std::exchange(at, at + width), width));
  }
  return texts;
}

// Returns the most memory that the work takes at any time. Only Linux reports it.
double peakExtraBytesOf([[maybe_unused]] const std::function<void()>& work) {
#ifdef __GLIBC__
  const auto peak = [] {
    const QString status = QString::fromLatin1(platform::readFile(QStringLiteral("/proc/self/status")));
    return 1024 * QRegularExpression(R"(VmHWM:\s*(\d+))").match(status).captured(1).toDouble();
  };
  malloc_trim(0);  // returns freed memory to the system; reusing it would not be counted
  QFile reset(QStringLiteral("/proc/self/clear_refs"));
  if (reset.open(QIODevice::WriteOnly | QIODevice::Unbuffered) && reset.write("5") == 1) {
    const double before = peak();
    work();
    return peak() - before;
  }
#endif
  return notMeasured;
}

}  // namespace

double pluWindowToSplittingRatio() {
  PluConfigurationOnDisk configuration;
  double slowest = 0;
  for (const auto open : windows)
    slowest = std::max(slowest, secondsOfFastestRun(3, [&] { open(configuration.session); }));
  return slowest / secondsOfFastestRun(3, [&] { splitPluFilesIntoFields(configuration.files()); });
}

double pluMemoryToFilesRatio() {
  PluConfigurationOnDisk configuration;
  double most = 0;
  for (const auto open : windows)
    most = std::max(most, peakExtraBytesOf([&] { open(configuration.session); }));
  return most / static_cast<double>(QFile(configuration.files()[0]).size() + QFile(configuration.files()[1]).size());
}

double pluSearchToScanRatio() {
  PluConfigurationOnDisk configuration;
  PluList list;
  list.load(configuration.session);
  std::vector<QString> codes;
  for (int row = 1; row <= list.count(); ++row)
    codes.push_back(list.code(row));
  const QString part = QStringLiteral("0077777");
  const auto has = [&part](const QString& code) { return code.contains(part); };
  bool found = false;
  const double ratio = secondsOfFastestRun(10, [&] { found |= list.findRow(part, 1) != 0; }) /
                       secondsOfFastestRun(10, [&] { found |= std::ranges::any_of(codes, has); });
  return found ? notMeasured : ratio;
}

double onePluSaveToFileCopyRatio() {
  PluConfigurationOnDisk configuration;
  PluList list;
  list.load(configuration.session);
  const auto save = [&] {
    list.change(1, list.plu(1));
    list.save(configuration.session);
  };
  const auto copy = [&] {
    for (const QString& file : configuration.files())
      platform::copyFile(file, file + ".copy");
  };
  return secondsOfFastestRun(5, save) / secondsOfFastestRun(5, copy);
}

}  // namespace benchmark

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
class PluConfiguration {
 public:
  PluConfiguration() {
    session.texts.read(session.language);
    session.configurationFolder = configurationFolder(QStringLiteral("ROSSI"));
    createConfigurationFolder(session, session.configurationFolder);
    Format format = emptyFormat(barCodePlu);
    std::ranges::fill(format.formatNumbers, 2);
    PluFiles files(session, {.format = format, .supportsDataMatrix = true});
    for (int number = 1; number <= maxPluCount; ++number) {
      const QString code = QString::number(9'000'000'000'000 + number);
      Plu plu{.key = {number % 10 == 0 ? "15" : "1", code}, .texts = {"ARTICOLO " + code.right(5)}};
      plu.texts.resize(std::ssize(barCodePlu.fields));
      std::fill(plu.texts.begin() + 1, plu.texts.end(), QStringLiteral("1"));
      files.addDownloaded(plu);
    }
    files.saveWithNewStamp(session);
  }

  QStringList paths() const {
    return {session.configurationFolder + "/Descr.PEX", session.configurationFolder + "/Descr.PE1"};
  }

  const ProgramFolder folder;
  Session session{QStringLiteral("VELMORA 4200"), common::Language::Italian};
};

void paint(QWidget& window) {
  window.show();
  window.grab();
}

void openPluPage(Session& session) {
  PluPage page(session);
  page.resize(platform::maxWindowSize);
  page.readFiles();
  paint(page);
}

template <typename Window>
void openWindow(Session& session) {
  Window window(session, nullptr);
  paint(window);
}

constexpr void (*windowOpeners[])(Session&) = {openPluPage, openWindow<PluSendingWindow>, openWindow<PluPicker>};

std::vector<QString> splitPluFiles(const QStringList& paths) {
  const std::vector<qsizetype> widths[] = {{24, 40, 2, 16, 16, 16, 16, 8, 3, 3, 3, 12, 12, 16, 16, 1, 2, 1, 2, 1},
                                           {12, 100, 98}};
  std::vector<QString> texts;
  for (const int fileIndex : {0, 1}) {
    const QByteArray content = platform::readFile(paths[fileIndex]);
    for (qsizetype offset = 0; offset < content.size();)
      for (const qsizetype width : widths[fileIndex])
        texts.push_back(QString::fromLatin1(content.constData() + std::exchange(offset, offset + width), width));
  }
  return texts;
}

// Returns the most memory that the work takes at any time, or notMeasured if the system does not report it.
double peakMemoryOf([[maybe_unused]] const std::function<void()>& work) {
#ifdef __GLIBC__
  const auto readPeak = [] {
    const QString status = QString::fromLatin1(platform::readFile(QStringLiteral("/proc/self/status")));
    return 1024 * QRegularExpression(R"(VmHWM:\s*(\d+))").match(status).captured(1).toDouble();
  };
  malloc_trim(0);  // returns freed memory to the system; reusing it would not be counted
  QFile resetFile(QStringLiteral("/proc/self/clear_refs"));
  if (resetFile.open(QIODevice::WriteOnly | QIODevice::Unbuffered) && resetFile.write("5") == 1) {
    const double oldPeak = readPeak();
    work();
    return readPeak() - oldPeak;
  }
#endif
  return notMeasured;
}

}  // namespace

double pluWindowToSplittingRatio() {
  PluConfiguration configuration;
  double maxTime = 0;
  for (const auto open : windowOpeners)
    maxTime = std::max(maxTime, bestTime(3, [&] { open(configuration.session); }));
  return maxTime / bestTime(3, [&] { splitPluFiles(configuration.paths()); });
}

double pluMemoryToFilesRatio() {
  PluConfiguration configuration;
  double maxMemory = 0;
  for (const auto open : windowOpeners)
    maxMemory = std::max(maxMemory, peakMemoryOf([&] { open(configuration.session); }));
  return maxMemory /
         static_cast<double>(QFile(configuration.paths()[0]).size() + QFile(configuration.paths()[1]).size());
}

double pluSearchToScanRatio() {
  PluConfiguration configuration;
  PluList list;
  list.load(configuration.session);
  std::vector<QString> codes;
  for (int row = 1; row <= list.count(); ++row)
    codes.push_back(list.code(row));
  const QString searchText = QStringLiteral("0077777");
  const auto matches = [&searchText](const QString& code) { return code.contains(searchText); };
  bool hasMatch = false;
  const double ratio = bestTime(10, [&] { hasMatch |= list.findRow(searchText, 1) != 0; }) /
                       bestTime(10, [&] { hasMatch |= std::ranges::any_of(codes, matches); });
  return hasMatch ? notMeasured : ratio;
}

double pluSaveToFileCopyRatio() {
  PluConfiguration configuration;
  PluList list;
  list.load(configuration.session);
  const auto save = [&] {
    list.change(1, list.plu(1));
    list.save(configuration.session);
  };
  const auto copy = [&] {
    for (const QString& file : configuration.paths())
      platform::copyFile(file, file + ".copy");
  };
  return bestTime(5, save) / bestTime(5, copy);
}

}  // namespace benchmark

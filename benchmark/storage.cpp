#include <QTemporaryDir>
#include <vector>

#include "benchmark/benchmark.h"
#include "platform/files.h"
#include "platform/grid.h"
#include "platform/recordfile.h"

namespace benchmark {

double gridToVectorRatio() {
  constexpr int rowCount = 50'000;
  constexpr int columnCount = 22;
  std::vector<QString> texts;
  texts.reserve(std::size_t{rowCount} * columnCount);
  for (int cell = 0; cell < rowCount * columnCount; ++cell)
    texts.push_back(QString::number(cell));

  const double copyTime = bestTime(5, [&texts] {
    std::vector<QString> copy;
    copy.reserve(texts.size());
    for (const QString& text : texts)
      copy.push_back(text);
  });

  platform::Grid grid;
  grid.resize(800, 600);
  grid.show();
  const double fillTime = bestTime(5, [&] {
    platform::CellStore store(rowCount + 1, columnCount);
    auto text = texts.cbegin();
    for (int row = 1; row <= rowCount; ++row)
      for (int column = 0; column < columnCount; ++column)
        store.setText(row, column, *text++);
    grid.setStore(&store);
    grid.grab();
    grid.setStore(nullptr);
  });
  return fillTime / copyTime;
}

double recordFileToRawReadRatio() {
  const QTemporaryDir folder;
  const QString path = folder.filePath(QStringLiteral("Descr.PEX"));
  platform::writeFile(path, QByteArray(10'000'000, 'x'));

  const double readTime = bestTime(9, [&path] { platform::readFile(path); });
  qint64 sum = 0;
  const double recordFileTime = bestTime(9, [&] { sum += platform::RecordFile::load(path).byteSum(); });
  return recordFileTime / readTime;
}

}  // namespace benchmark

#include <QTemporaryDir>
#include <vector>

#include "benchmark/benchmark.h"
#include "platform/files.h"
#include "platform/grid.h"
#include "platform/recordfile.h"

namespace benchmark {

double gridToVectorRatio() {
  constexpr int rows = 50'000;
  constexpr int columns = 22;
  std::vector<QString> texts;
  texts.reserve(std::size_t{rows} * columns);
  for (int cell = 0; cell < rows * columns; ++cell)
    texts.push_back(QString::number(cell));

  const double copying = secondsOfFastestRun(5, [&texts] {
    std::vector<QString> copy;
    copy.reserve(texts.size());
    for (const QString& text : texts)
      copy.push_back(text);
  });

  platform::Grid grid;
  grid.resize(800, 600);
  grid.show();
  const double filling = secondsOfFastestRun(5, [&] {
    platform::CellStore store(rows + 1, columns);
    auto text = texts.cbegin();
    for (int row = 1; row <= rows; ++row)
      for (int column = 0; column < columns; ++column)
        store.setText(row, column, *text++);
    grid.setStore(&store);
    grid.grab();
    grid.setStore(nullptr);
  });
  return filling / copying;
}

double recordFileToRawReadRatio() {
  const QTemporaryDir folder;
  const QString path = folder.filePath(QStringLiteral("Descr.PEX"));
  platform::writeFile(path, QByteArray(10'000'000, 'x'));

  const double reading = secondsOfFastestRun(9, [&path] { platform::readFile(path); });
  qint64 sum = 0;
  const double checking = secondsOfFastestRun(9, [&] { sum += platform::RecordFile::load(path).byteSum(); });
  return checking / reading;
}

}  // namespace benchmark

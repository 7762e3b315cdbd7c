#include "memory_tools/tests/desk.h"

namespace memory_tools {
namespace {

TEST(Image, TheChecksumCoversAllButTheFirstLineAndTheLineBreaks) {
  for (const char* const file : {"<!--0253-->\r\n<MEMORY>\r\n", "<!--0253-->\n<MEM\r\n\r\nORY>", "<!--0000-->"})
    EXPECT_TRUE(isIntact(file)) << file;
  for (const char* const file : {"<!--0253-->\r\n<MEMORZ>", "<!--025\r\n3", "<!--000", ""})
    EXPECT_FALSE(isIntact(file)) << file;
  EXPECT_EQ(checksumOf(QByteArray(258, '\xFF')), "00FE");
}

TEST(Image, IsWrittenOneTagALineAndReadBack) {
  const Machines image{{"ARVO", "1.00I", {{"PLU", {{"9193", "1", "0A"}, {"9194", "2", ""}}}}}};
  const QByteArray file = fileOf(image);
  EXPECT_EQ(file.mid(8),
            QByteArray("-->|<MEMORY>|<MACHINE>|<TYPE>|ARVO|</TYPE>|<VERSION>|1.00I|</VERSION>|<DATA>|<PLU>|"
                       "</PLU>|<ADDRESS>9193</ADDRESS>|<LENGTH>1</LENGTH>|<VALUE>0A</VALUE>|"
                       "<ADDRESS>9194</ADDRESS>|<LENGTH>2</LENGTH>|<VALUE></VALUE>|</DATA>|</MACHINE>|"
                       "</MEMORY>|")
                .replace("|", "\r\n"));
  EXPECT_TRUE(isIntact(file));
  EXPECT_EQ(machinesOf(file), image);
}

TEST(Image, ReadsByPlaceAndLendsNoAreaItsNeighboursAddress) {
  const Machines expected{{"ARVO", "2", {{"X", {{"A", "1", "00"}, {"", "2", "11"}, {"B", "3"}}}, {"", {{"C"}}}}}, {}};
  EXPECT_EQ(machinesOf("<R><M><a> ARVO </a><b>2</b><G><DATA><X/><!-- c --><ADDRESS>A</ADDRESS><other/>"
                       "<LENGTH>1</LENGTH><VALUE>00</VALUE><LENGTH>2</LENGTH><VALUE>11</VALUE><ADDRESS>B</ADDRESS>"
                       "<LENGTH>3</LENGTH></DATA></G><DATA><ADDRESS>C</ADDRESS></DATA></M><M/></R>"),
            expected);
  for (const char* const file : {"", "text", "<R><M><a>ARVO</a><b/><DATA>", "<R/><R/>"})
    EXPECT_FALSE(machinesOf(file)) << file;
  const int deep = 100'000;
  for (const char* const front : {"<R><M>", "<R><M><a/><b/>", "<R><M><a/><b/><DATA>"})
    EXPECT_FALSE(machinesOf(front + QByteArray("<x>").repeated(deep) + QByteArray("</x>").repeated(deep))) << front;
}

TEST(Image, TheShippedMapsAreIntactAndNoAreasOverlap) {
  QStringList releases;
  for (const QString& family : {brevix, arvo}) {
    const QByteArray file = shippedMap("Tranzo", family);
    EXPECT_EQ(file, shippedMap("Conversione", family));
    EXPECT_TRUE(isIntact(file));
    const Machines map = machinesOf(file).value();
    for (const Machine& machine : map) {
      releases += machine.release;
      std::multimap<int, int> lengths;
      for (const Item& item : machine.items) {
        for (const Area& area : item.areas)
          lengths.emplace(area.address.toInt(nullptr, 16), area.length.toInt());
      }
      for (int end = 0; const auto& [address, length] : lengths)
        EXPECT_LE(std::exchange(end, address + length), address) << machine.release.toStdString();
    }
  }
  EXPECT_EQ(releases.join(u' '), "1.10I 1.20I 1.31I 1.32I 1.40I_03 1.00I 1.01I_01");
}

}  // namespace
}  // namespace memory_tools

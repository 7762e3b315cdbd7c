#include "memory_tools/tests/desk.h"

namespace memory_tools {
namespace {

// It is the last four hexadecimal digits of the sum of all bytes, and stands in the first line.
TEST(Image, TheChecksumCoversAllButTheFirstLineAndTheLineBreaks) {
  for (const char* const file : {"<!--0253-->\r\n<MEMORY>\r\n", "<!--0253-->\n<MEM\r\n\r\nORY>", "<!--0000-->"})
    EXPECT_TRUE(isIntact(file)) << file;
  for (const char* const file : {"<!--0253-->\r\n<MEMORZ>", "<!--025\r\n3", "<!--000", ""})
    EXPECT_FALSE(isIntact(file)) << file;
  EXPECT_EQ(checksumOf(QByteArray(258, '\xFF')), "00FE") << "of the sum 100FE";
}

TEST(Image, IsWrittenOneTagALineAndReadBack) {
  const Machines image{{"ARVO", "1.00I", {{"PLU", {{"9193", "1", "0A"}, {"9194", "2", ""}}}}}};
  const QByteArray file = toFileContent(image);
  const qsizetype endOfChecksum = 8;  // which stands behind "<!--"
  EXPECT_EQ(file.mid(endOfChecksum),
            QByteArray("-->|<MEMORY>|<MACHINE>|<TYPE>|ARVO|</TYPE>|<VERSION>|1.00I|</VERSION>|<DATA>|<PLU>|"
                       "</PLU>|<ADDRESS>9193</ADDRESS>|<LENGTH>1</LENGTH>|<VALUE>0A</VALUE>|"
                       "<ADDRESS>9194</ADDRESS>|<LENGTH>2</LENGTH>|<VALUE></VALUE>|</DATA>|</MACHINE>|"
                       "</MEMORY>|")
                .replace("|", "\r\n"));
  EXPECT_TRUE(isIntact(file));
  EXPECT_EQ(parseMachines(file), image);
}

// The first element of a machine is its family, and the second its release, whatever they are called. Only the names of
// DATA and of the parts of an area matter. An element without content is an empty machine.
TEST(Image, TellsFamilyReleaseAndDataByTheirPlace) {
  const Item named{.name = "Name", .areas = {{.address = "A", .length = "1", .value = "00"}}};
  const Item nameless{.name = "", .areas = {{.address = "C"}}};
  const Machine first{.family = "ARVO", .release = "2", .items = {named, nameless}}, empty;
  EXPECT_EQ(parseMachines("<any><any><any> ARVO </any><any>2</any>"
                          "<any><DATA><Name/><!-- remark --><ADDRESS>A</ADDRESS><other/>"
                          "<LENGTH>1</LENGTH><VALUE>00</VALUE></DATA></any>"
                          "<DATA><ADDRESS>C</ADDRESS></DATA></any><any/></any>"),
            (Machines{first, empty}));
}

// The second area of this file has no address, and the third no value.
TEST(Image, LendsNoAreaItsNeighboursAddress) {
  const QByteArray areasInFile =
      "<ADDRESS>A</ADDRESS><LENGTH>1</LENGTH><VALUE>00</VALUE>"
      "<LENGTH>2</LENGTH><VALUE>11</VALUE>"
      "<ADDRESS>B</ADDRESS><LENGTH>3</LENGTH>";
  const std::vector<Area> expected{{"A", "1", "00"}, {"", "2", "11"}, {"B", "3"}};
  const QByteArray beginningOfItemX = "<R><M><a/><b/><DATA><X/>", end = "</DATA></M></R>";
  EXPECT_EQ(parseMachines(beginningOfItemX + areasInFile + end), (Machines{{"", "", {{"X", expected}}}}));
}

TEST(Image, RefusesWhatIsNoWholeXml) {
  for (const char* const file : {"", "text", "<R><M><a>ARVO</a><b/><DATA>", "<R/><R/>"})
    EXPECT_FALSE(parseMachines(file)) << file;
}

// The file is well-formed, but reading so many levels must not overflow the stack. They stand in place of the family,
// behind the release, and among the data.
TEST(Image, RefusesElementsThatAreNestedTooDeeply) {
  const int levels = 100'000;
  const QByteArray nested = QByteArray("<x>").repeated(levels) + QByteArray("</x>").repeated(levels);
  for (const auto& [before, behind] :
       {std::pair{"<R><M>", "</M></R>"}, {"<R><M><a/><b/>", "</M></R>"}, {"<R><M><a/><b/><DATA>", "</DATA></M></R>"}})
    EXPECT_FALSE(parseMachines(before + nested + behind)) << before;
}

TEST(Image, BothProgramsHaveTheSameIntactMaps) {
  for (const QString& family : {brevix, arvo}) {
    SCOPED_TRACE(family.toStdString());
    const QByteArray file = shippedMap("Tranzo", family);
    EXPECT_EQ(file, shippedMap("Conversione", family));
    EXPECT_TRUE(isIntact(file));
  }
}

TEST(Image, TheShippedMapsHaveAllReleases) {
  const std::pair<QString, QString> cases[] = {{brevix, "1.10I 1.20I 1.31I 1.32I 1.40I_03"}, {arvo, "1.00I 1.01I_01"}};
  for (const auto& [family, expected] : cases) {
    const Machines map = parseMachines(shippedMap("Tranzo", family)).value();
    QStringList releases;
    for (const Machine& machine : map)
      releases += machine.release;
    EXPECT_EQ(releases.join(u' '), expected) << family.toStdString();
  }
}

TEST(Image, NoAreasOfAShippedMapOverlap) {
  for (const QString& family : {brevix, arvo}) {
    const Machines map = parseMachines(shippedMap("Tranzo", family)).value();
    for (const Machine& machine : map) {
      std::multimap<int, int> lengthsByAddress;
      for (const Item& item : machine.items) {
        for (const Area& area : item.areas)
          lengthsByAddress.emplace(area.address.toInt(nullptr, 16), area.length.toInt());
      }
      int endOfLast = 0;
      for (const auto& [address, length] : lengthsByAddress) {
        EXPECT_LE(endOfLast, address) << family.toStdString() << ' ' << machine.release.toStdString();
        endOfLast = address + length;
      }
    }
  }
}

}  // namespace
}  // namespace memory_tools

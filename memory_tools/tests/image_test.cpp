#include "memory_tools/tests/desk.h"

namespace memory_tools {
namespace {

// The checksum stands in the first line. It has the last four hexadecimal digits of the sum of all bytes behind this
// line, without the line breaks. For <MEMORY> the sum is 253.
TEST(Image, TheChecksumCoversAllButTheFirstLineAndTheLineBreaks) {
  for (const char* const file : {"<!--0253-->\r\n<MEMORY>\r\n", "<!--0253-->\n<MEM\r\n\r\nORY>", "<!--0000-->"})
    EXPECT_TRUE(isIntact(file)) << file;
  const char* const damagedFiles[] = {
      "<!--0253-->\r\n<MEMORZ>",  // another letter
      "<!--025\r\n3",             // a line break in the checksum
      "<!--000",                  // a digit is missing
      "",
  };
  for (const char* const file : damagedFiles)
    EXPECT_FALSE(isIntact(file)) << file;
  EXPECT_EQ(hexChecksumOf(QByteArray(258, '\xFF')), "00FE") << "of the sum 100FE";
}

// The image of an ARVO with release 1.00I has one item, PLU, with two areas. Each "|" stands for a line break.
TEST(Image, IsWrittenOneTagALineAndReadBack) {
  const MemoryFile image{{"ARVO", "1.00I", {{"PLU", {{"9193", "1", "0A"}, {"9194", "2", ""}}}}}};
  const QByteArray file = toFileContent(image);
  const qsizetype endOfChecksum = 8;  // which stands behind "<!--"
  EXPECT_EQ(file.mid(endOfChecksum),
            QByteArray("-->|<MEMORY>|<MACHINE>|<TYPE>|ARVO|</TYPE>|<VERSION>|1.00I|</VERSION>|<DATA>|<PLU>|"
                       "</PLU>|<ADDRESS>9193</ADDRESS>|<LENGTH>1</LENGTH>|<VALUE>0A</VALUE>|"
                       "<ADDRESS>9194</ADDRESS>|<LENGTH>2</LENGTH>|<VALUE></VALUE>|</DATA>|</MACHINE>|"
                       "</MEMORY>|")
                .replace("|", "\r\n"));
  EXPECT_TRUE(isIntact(file));
  EXPECT_EQ(parseMemoryFile(file), image);
}

// The first element of a machine is its family, and the second its release, whatever they are called. The data may be
// nested in others. Only the names of DATA, ADDRESS, LENGTH and VALUE matter: here DATA holds first an item with a name
// and then one without. An element without content is an empty machine.
TEST(Image, TellsFamilyReleaseAndDataByTheirPlace) {
  const Item named{.name = "Name", .areas = {{.address = "A", .length = "1", .value = "00"}}};
  const Item nameless{.name = "", .areas = {{.address = "C"}}};
  const RegisterMemory first{.family = "ARVO", .release = "2", .items = {named, nameless}}, empty;
  const QByteArray familyAndRelease = "<any> ARVO </any><any>2</any>",
                   namedInFile =
                       "<any><DATA><Name/><!-- remark --><ADDRESS>A</ADDRESS><other/>"
                       "<LENGTH>1</LENGTH><VALUE>00</VALUE></DATA></any>",
                   namelessInFile = "<DATA><ADDRESS>C</ADDRESS></DATA>";
  const QByteArray firstInFile = "<any>" + familyAndRelease + namedInFile + namelessInFile + "</any>",
                   emptyInFile = "<any/>";
  EXPECT_EQ(parseMemoryFile("<any>" + firstInFile + emptyInFile + "</any>"), (MemoryFile{first, empty}));
}

// An area has an address, a length and a value. The second area of this file has no address, and the third no value.
TEST(Image, LendsNoAreaItsNeighboursAddress) {
  const QByteArray areasInFile =
      "<ADDRESS>A</ADDRESS><LENGTH>1</LENGTH><VALUE>00</VALUE>"
      "<LENGTH>2</LENGTH><VALUE>11</VALUE>"
      "<ADDRESS>B</ADDRESS><LENGTH>3</LENGTH>";
  const std::vector<Area> expected{{"A", "1", "00"}, {"", "2", "11"}, {"B", "3"}};
  const QByteArray beginningOfItemX = "<R><M><a/><b/><DATA><X/>", end = "</DATA></M></R>";
  EXPECT_EQ(parseMemoryFile(beginningOfItemX + areasInFile + end), (MemoryFile{{"", "", {{"X", expected}}}}));
}

// Nothing, no XML, a file that was cut off, and one with two outermost elements.
TEST(Image, RefusesWhatIsNoWholeXml) {
  for (const char* const file : {"", "text", "<R><M><a>ARVO</a><b/><DATA>", "<R/><R/>"})
    EXPECT_FALSE(parseMemoryFile(file)) << file;
}

// The file is well-formed, but reading so many levels must not overflow the stack. The nested elements stand in place
// of the family, behind the release, and among the data.
TEST(Image, RefusesElementsThatAreNestedTooDeeply) {
  const int levels = 100'000;
  const QByteArray nested = QByteArray("<x>").repeated(levels) + QByteArray("</x>").repeated(levels);
  for (const auto& [before, behind] :
       {std::pair{"<R><M>", "</M></R>"}, {"<R><M><a/><b/>", "</M></R>"}, {"<R><M><a/><b/><DATA>", "</DATA></M></R>"}})
    EXPECT_FALSE(parseMemoryFile(before + nested + behind)) << before;
}

// A map tells where a register of a family has its data. The programs Tranzo and Conversione have one for each family.
TEST(Image, BothProgramsHaveTheSameIntactMaps) {
  for (const QString& family : {brevix, arvo}) {
    SCOPED_TRACE(family.toStdString());
    const QByteArray file = shippedMap("Tranzo", family);
    EXPECT_EQ(file, shippedMap("Conversione", family));
    EXPECT_TRUE(isIntact(file));
  }
}

// A map tells for each release of a family where the register has its data.
TEST(Image, TheShippedMapsHaveAllReleases) {
  const std::pair<QString, QString> cases[] = {{brevix, "1.10I 1.20I 1.31I 1.32I 1.40I_03"}, {arvo, "1.00I 1.01I_01"}};
  for (const auto& [family, expected] : cases) {
    const MemoryFile map = parseMemoryFile(shippedMap("Tranzo", family)).value();
    QStringList releases;
    for (const RegisterMemory& memory : map)
      releases += memory.release;
    EXPECT_EQ(releases.join(u' '), expected) << family.toStdString();
  }
}

// A map tells for each release at which addresses the register has its data. Addresses are hexadecimal, lengths
// decimal.
TEST(Image, NoAreasOfAShippedMapOverlap) {
  for (const QString& family : {brevix, arvo}) {
    const MemoryFile map = parseMemoryFile(shippedMap("Tranzo", family)).value();
    for (const RegisterMemory& memory : map) {
      std::multimap<int, int> lengthsByAddress;
      for (const Item& item : memory.items) {
        for (const Area& area : item.areas)
          lengthsByAddress.emplace(area.address.toInt(nullptr, 16), area.length.toInt());
      }
      int endOfLast = 0;
      for (const auto& [address, length] : lengthsByAddress) {
        EXPECT_LE(endOfLast, address) << family.toStdString() << ' ' << memory.release.toStdString();
        endOfLast = address + length;
      }
    }
  }
}

}  // namespace
}  // namespace memory_tools

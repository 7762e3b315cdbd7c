#include "common/linescanner.h"
#include "common/messagetable.h"
#include "platform/errors.h"
#include "platform/testing/testing.h"

namespace common {
namespace {

TEST(MessageTable, GivesATextUpToTheBlankThatEndsIt) {
  const QString longest(125, u'a');
  const MessageTable table("ENG", "000, Title \r\n007, first \r\n007, second \r\n008, two\r\nlines \r\n009, " +
                                      longest + " \r\n010, " + longest + "b \r\n011, last");
  EXPECT_EQ(table.message(7), "first ");
  EXPECT_EQ(table.message(8), "two\r\nlines ");
  EXPECT_EQ(table.message(9), longest + " ");
  EXPECT_EQ(table.message(10), longest + "b \r");
  EXPECT_EQ(table.message(11), "last");
  EXPECT_EQ(table.message(0), "Message id \r\n000, \r\n{not found in TOLV localization fileENG.MES}");
  EXPECT_EQ(MessageTable("ITA", {}).message(5),
            "Codice messaggio \r\n005, \r\n{non trovato nel file di localizzazione TOLVITA.MES}");
}

TEST(MessageTable, IsReadOnlyWithItsTitle) {
  const platform::testing::SuiteFolder folder;
  folder.write("Programma/tolvger.mes", "000, Title \r\n001, Gr\xfc\xdf \r\n");
  folder.write("Programma/TolvENG.mes", "000, Title\r\n001, Hello \r\n");
  EXPECT_EQ(readMessageTable("GER", "000, Title ").value().message(1), "Grüß ");
  EXPECT_FALSE(readMessageTable("ENG", "000, Title "));
  EXPECT_THROW(readMessageTable("FRA", "000, Title "), platform::RunTimeError);
}

// Each item with a mark for its kind and the line count behind it.
QString scanned(const QString& text) {
  QStringList items;
  LineScanner scanner(text);
  while (const auto item = scanner.next())
    items << QStringLiteral("[=!").at(int(item->kind)) + item->text + u'@' + QString::number(scanner.lineCount());
  return items.join(u'|');
}

TEST(LineScanner, FindsSectionsAndStatementsAndCountsTheLinesThatHoldAnything) {
  const std::pair<const char*, const char*> cases[] = {
      {"[ one ] rest\r\n\r\n\ta = b\t\r\n", "[ONE@1|=A = B@2"},
      {":no\n'no\n  \na=é ß µ\nlost=1", "=A=É ß µ@4"},
      {"a = 1 _\r\n' between\r\n   2 _\r\n 3\r\nnever _\r\n", "=A = 123@4"},
      {"dropped _\n[s]\nb=2\n", "[S@2|=B=2@3"},
      {" [s]\n", "=[S]@1"},
      {"[]\n[open\nheld _\na\rb\nc=1\n", "!@1|!@2|!HELD@4|=C=1@5"},
  };
  for (const auto& [text, items] : cases)
    EXPECT_EQ(scanned(text), items);
}

TEST(LineScanner, SplitsAStatementAtItsFirstEqualsSign) {
  const Statement statement = splitStatement(u"KEY  =  A=B=");
  EXPECT_EQ(statement.key, "KEY");
  EXPECT_EQ(statement.value, "A=B=");
  EXPECT_FALSE(splitStatement(u"KEY =").isComplete());
  EXPECT_FALSE(splitStatement(u"KEY").isComplete());
}

}  // namespace
}  // namespace common

#include <map>

#include "common/linescanner.h"
#include "common/messagetable.h"
#include "platform/errors.h"
#include "platform/testing/testing.h"

namespace common {
namespace {

// A record is its number, ", ", the text, a blank and CR LF. The blank belongs to the text.
TEST(MessageTable, GivesATextUpToTheBlankThatEndsIt) {
  const QString longest(125, u'a');  // 128 characters with the blank, CR and LF
  const QString firstRecords = "000, Title \r\n007, first \r\n007, second \r\n008, two\r\nlines \r\n";
  const MessageTable table("ENG", firstRecords + "009, " + longest + " \r\n010, " + longest + "b \r\n011, last");
  EXPECT_EQ(table.message(7), "first ") << "of two records with the same number, the first counts";
  EXPECT_EQ(table.message(8), "two\r\nlines ") << "a text may have line breaks that follow no blank";
  EXPECT_EQ(table.message(9), longest + " ");
  EXPECT_EQ(table.message(10), longest + "b \r") << "a text without an end within 128 characters is cut off there";
  EXPECT_EQ(table.message(11), "last") << "the last text may lack its end";
}

// The texts are the suite's own, even where they look wrong: the English one lacks a blank and "TOLV" before "ENG.MES".
TEST(MessageTable, NamesTheNumberOfAMessageThatItLacks) {
  const MessageTable english("ENG", {}), italian("ITA", {});
  EXPECT_EQ(english.message(5), "Message id \r\n005, \r\n{not found in TOLV localization fileENG.MES}");
  EXPECT_EQ(italian.message(5), "Codice messaggio \r\n005, \r\n{non trovato nel file di localizzazione TOLVITA.MES}");
}

// The file begins with the title, which has a number as if it were a message.
TEST(MessageTable, DoesNotTakeItsTitleForAMessage) {
  const MessageTable onlyATitle("ENG", "000, Title \r\n");
  EXPECT_TRUE(onlyATitle.message(0).contains("{not found")) << onlyATitle.message(0).toStdString();
}

// Each language has a file in the program's folder, which is called "Programma" here. There is no table if the file
// begins with another title than the expected one. A file that is missing is an error.
TEST(MessageTable, IsReadOnlyWithItsTitle) {
  const QString title = "000, Title ";
  const platform::testing::SuiteFolder folder;
  folder.write("Programma/tolvger.mes", "000, Title \r\n001, Gr\xfc\xdf \r\n");
  folder.write("Programma/TolvENG.mes", "000, Title\r\n001, Hello \r\n");  // without the title's blank
  EXPECT_EQ(readMessageTable("GER", title).value().message(1), "Grüß ");
  EXPECT_FALSE(readMessageTable("ENG", title));
  EXPECT_THROW(readMessageTable("FRA", title), platform::RunTimeError);  // there is no French file
}

// A line that begins with ":" or "'" is a comment, one that ends with " _" is continued in the next one. What is found
// is in capitals. Behind "malformed" stands the beginning of the statement that the malformed line should have
// continued.
TEST(LineScanner, FindsSectionsAndStatements) {
  using Kind = LineScanner::Item::Kind;
  const std::map<Kind, QString> kinds{
      {Kind::Section, "section"}, {Kind::Statement, "statement"}, {Kind::Malformed, "malformed"}};
  const struct {
    const char *what, *text, *items;
  } cases[] = {
      {"blanks around", "[ one ] rest\r\n\r\n\ta = b\t\r\n", "section 'ONE', statement 'A = B'"},
      {"comments, and a last line without its end", ":no\n'no\n  \na=é ß µ\nlost=1", "statement 'A=É ß µ'"},
      {"continued lines", "a = 1 _\r\n' between\r\n   2 _\r\n 3\r\nnever _\r\n", "statement 'A = 123'"},
      {"a section ends a continued line", "dropped _\n[s]\nb=2\n", "section 'S', statement 'B=2'"},
      {"a section begins its line", " [s]\n", "statement '[S]'"},
      {"malformed sections", "[]\n[open\nc=1\n", "malformed '', malformed '', statement 'C=1'"},
      {"a stray CR in a continued line", "begun _\na\rb\nc=1\n", "malformed 'BEGUN', statement 'C=1'"},
  };
  for (const auto& [what, text, expected] : cases) {
    QStringList items;
    LineScanner scanner(text);
    while (const auto item = scanner.next())
      items << kinds.at(item->kind) + " '" + item->text + '\'';
    EXPECT_EQ(items.join(", "), expected) << what;
  }
}

// A line that begins with ":" or "'" is a comment, one that ends with " _" is continued in the next one.
TEST(LineScanner, CountsAllLinesButEmptyOnes) {
  const struct {
    const char *what, *text;
    std::vector<int> counts;  // of the lines so far, each time a section, a statement or a malformed line is found
  } cases[] = {
      {"an empty line", "[one]\r\n\r\na=b\r\n", {1, 2}},
      {"comments and a line of blanks", ":no\n'no\n  \na=b\n", {4}},
      {"continued lines", "a = 1 _\r\n' between\r\n   2 _\r\n 3\r\n", {4}},
      {"malformed sections", "[]\n[open\nc=1\n", {1, 2, 3}},
      {"a stray CR in a continued line", "begun _\na\rb\nc=1\n", {2, 3}},
  };
  for (const auto& [what, text, expected] : cases) {
    std::vector<int> counts;
    LineScanner scanner(text);
    while (scanner.next())
      counts.push_back(scanner.nonEmptyLineCount());
    EXPECT_EQ(counts, expected) << what;
  }
}

TEST(LineScanner, SplitsAStatementAtItsFirstEqualsSign) {
  const Statement statement = splitStatement(u"KEY  =  A=B=");
  EXPECT_EQ(statement.key, "KEY");
  EXPECT_EQ(statement.value, "A=B=");
}

TEST(LineScanner, AStatementWithoutAValueIsIncomplete) {
  EXPECT_FALSE(splitStatement(u"KEY =").hasValue());
  EXPECT_FALSE(splitStatement(u"KEY").hasValue());
}

}  // namespace
}  // namespace common

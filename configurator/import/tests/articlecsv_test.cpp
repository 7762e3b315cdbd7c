#include "configurator/import/articlecsv.h"

#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/import/invalidfile.h"
#include "configurator/import/tests/listmessages.h"
#include "configurator/import/tests/office.h"
#include "platform/ansi.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

constexpr auto checkDigitsWrong = Text{1483};
constexpr auto codeMissing = Text{880};
constexpr auto quoted = Text{1751};
constexpr auto separatorMissing = Text{879};
constexpr auto tooLong = Text{1757};
constexpr auto tooManyFields = Text{1753};
constexpr auto wrongAmount = Text{1755};
constexpr auto wrongNumber = Text{1756};
constexpr auto wrongType = Text{877};

// For PLUs with two price lists, descriptions of 24 characters and amounts of 8 digits, two of them decimals.
LineReader makeReader(const Office& office) {
  Format format = emptyFormat(barCodePlu);
  format.formatNumbers[2] = 2;   // price lists
  format.formatNumbers[0] = 2;   // decimals
  format.formatNumbers[3] = 8;   // digits of an amount
  format.formatNumbers[16] = 6;  // stock
  return {office.session, {format, 24, [](int) { return true; }}};
}

constexpr auto lineRefused = "(refused)";

// The description that a list's last line brings, or lineRefused.
QString lastDescription(const Office& office, const QByteArray& list) {
  const std::optional<Plu> plu = makeReader(office).read(readArticleLines(office.writeArticles(list)).back());
  return plu ? plu->texts[pluField::description] : lineRefused;
}

TEST(ArticleCsv, TakesEveryEncodingAndLineEndOfASpreadsheet) {
  const Office office;
  const std::pair<const char*, QByteArray> forms[] = {
      {"Windows-1252, CR LF", platform::toAnsi(u"6;CAFFÈ €\r\n\r\n6;B\r\n")},
      {"UTF-8, LF", "6;CAFFÈ €\n  \n6;B"},
      {"UTF-8 with a byte order mark, CR",
       "\xEF\xBB\xBF"
       "6;CAFFÈ €\r\r6;B\r"},
  };
  for (const auto& [form, content] : forms) {
    const std::vector<ArticleLine> lines = readArticleLines(office.writeArticles(content));
    ASSERT_EQ(lines.size(), 2u) << form;
    EXPECT_EQ(lines[0].text, "6;CAFFÈ €") << form;
    EXPECT_EQ(lines[1].text, "6;B") << form;
    EXPECT_EQ(lines[1].number, 3) << form << ": the empty line before it counts";
  }
}

// The program finds out by itself whether a list is in Windows-1252 or in UTF-8. In Windows-1252 "È" is a byte with
// which a letter of two bytes begins in UTF-8. Here the file ends behind this byte.
TEST(ArticleCsv, TakesAWindows1252ListThatEndsInAnAccent) {
  const Office office;
  const QByteArray list = platform::toAnsi(u"6;CAFFÈ");
  EXPECT_EQ(readArticleLines(office.writeArticles(list)).at(0).text, "6;CAFFÈ");
}

TEST(ArticleCsv, SaysWhatIsWrongWithAFileThatIsNoList) {
  const Office office;
  const std::pair<QByteArray, Text> cases[] = {
      {"", fileEmpty},
      {"\r\n;;;\r\n ; ;\r\n", fileEmpty},            // rows of empty cells
      {"Tipo;Codice;Descrizione\r\n", fileEmpty},    // a heading alone
      {"1,8000000000019,PASTA\r\n", notCsv},         // separated by commas
      {"1\t8000000000019\tPASTA\r\n", notCsv},       // or by tabulators
      {QByteArray("\xFF\xFE\x31\0;\0", 6), notCsv},  // in UTF-16
      {QByteArray("PK\3\4\0;", 6), notCsv},          // the workbook itself
  };
  for (const auto& [content, reason] : cases) {
    try {
      readArticleLines(office.writeArticles(content));
      ADD_FAILURE() << content.toStdString();
    } catch (const InvalidFile& refused) {
      EXPECT_EQ(refused.reason.number, reason.number) << content.toStdString();
    }
  }
}

// The numbers of the lines that are taken for articles.
std::vector<int> articleLines(const Office& office, const QByteArray& list) {
  std::vector<int> numbers;
  for (const ArticleLine& line : readArticleLines(office.writeArticles(list)))
    numbers.push_back(line.number);
  return numbers;
}

// The first line that is not empty counts as a heading if it has no digits, except in the name of a column such as
// "Prezzo 1". articleLines() gives the numbers of the lines that are taken for articles.
TEST(ArticleCsv, PassesOverAHeadingAndEmptyRows) {
  const Office office;
  EXPECT_EQ(articleLines(office, "\r\nTipo;Codice;Prezzo 1\r\n1;8000000000019\r\n;;;;\r\n6;ABC\r\n"),
            (std::vector{3, 5}));
  EXPECT_EQ(articleLines(office, "\"Tipo\";\"Codice\"\n6;ABC\n"), std::vector{2}) << "a heading in quotes";
  EXPECT_EQ(articleLines(office, ";;Descrizione;1. Prezzo;Prezzo 2\n6;ABC\n"), std::vector{2})
      << "a heading that names neither type nor code";
}

// The first line counts as a heading if it has no digits, except beside letters from the third column on, as in
// "Prezzo 1". Every other line counts as an article, even a wrong one, so that it is refused with its reason and not
// passed over. articleLines() gives the numbers of the lines that are taken for articles.
TEST(ArticleCsv, TakesNoArticleForAHeading) {
  const Office office;
  EXPECT_EQ(articleLines(office, "6;ABC\n"), std::vector{1});
  for (const char* const article : {"EAN13;CODICE", ";;PANE;1,50", "PANE;BIANCO;2", ";;PANE;\x80 1,50"})
    EXPECT_EQ(articleLines(office, article + QByteArray("\n6;ABC\n")), (std::vector{1, 2})) << article;
  EXPECT_EQ(articleLines(office, "Tipo;Codice\n6;ABC\nsecond;heading\n"), (std::vector{2, 3}))
      << "only the first line can be a heading";
}

// Descriptions that are taken, then why the other lines are refused.
QStringList descriptionsAndRefusals(const Office& office, const QByteArray& list) {
  LineReader reader = makeReader(office);
  QStringList descriptions;
  for (const ArticleLine& line : readArticleLines(office.writeArticles(list)))
    if (const std::optional<Plu> plu = reader.read(line))
      descriptions += plu->texts[pluField::description];
  return descriptions + reader.refusals();
}

// In UTF-8 "È" is C3 88. A till cuts its texts where the column ends, also in the middle of a letter.
// descriptionsAndRefusals() gives the descriptions of the articles that are taken, then the reason for each refused
// line.
TEST(ArticleCsv, RefusesOnlyTheLineWithHalfALetter) {
  const Office office;
  const QString refusalOfLine2 = office.text(wrongCharacter) + " 2";
  EXPECT_EQ(descriptionsAndRefusals(office, "6;AAA;CAFFÈ\n6;BBB;CAFF\xC3;1,10\n6;CCC;TÈ\n"),
            (QStringList{"CAFFÈ", "TÈ", refusalOfLine2}));
}

// Each line is read in its own encoding. In Windows-1252, the last two characters of "CAFÉ®" have the bytes of a single
// letter in UTF-8. But no list has that letter, as Windows-1252 lacks it.
TEST(ArticleCsv, TakesALineInUtf8AmongOthersInWindows1252) {
  const Office office;
  const QByteArray list = platform::toAnsi(u"6;AAA;CAFFÈ 1\n") + "6;BBB;CAFFÈ\n" +
                          platform::toAnsi(u"6;CCC;TÈ 1\n6;DDD;CAFÉ®\n6;EEE;PURÈ\n");
  EXPECT_EQ(descriptionsAndRefusals(office, list), (QStringList{"CAFFÈ 1", "CAFFÈ", "TÈ 1", "CAFÉ®", "PURÈ"}));
}

// In UTF-8 the byte C3 is the first half of each accented letter, in Windows-1252 it is "Ã". A line with half a letter
// is refused, or it would bring "CAFFÃ" for "CAFFÈ". lastDescription() gives the description in the last line of a
// list.
TEST(ArticleCsv, TakesHalfALetterForNoneOfWindows1252) {
  const Office office;
  const QByteArray plain = "6;AAA;PANE\n";  // the same in both encodings
  for (const char* const cut :
       {"6;BBB;CAFFÈ E T\xC3", "6;BBB;CAFF\xC3;1,10", "6;BBB;CAFF\xC3  ;1,10", "6;BBB;CAFFÈ \xEF\xBF\xBD",
        "6;BBB;\xEF\xBF\xBD"})  // EF BF BD: what a program writes for a letter that it could not read
    EXPECT_EQ(lastDescription(office, plain + cut), lineRefused) << cut;
}

// "È" and "Ã" are single bytes in Windows-1252, with which letters of two bytes begin in UTF-8. lastDescription() gives
// the description in the last line of a list.
TEST(ArticleCsv, TakesNoLetterOfWindows1252ForHalfALetter) {
  const Office office;
  const QByteArray plain = "6;AAA;PANE\n";  // the same in both encodings
  EXPECT_EQ(lastDescription(office, plain + platform::toAnsi(u"6;BBB;CAFFÈ;1,10")), "CAFFÈ");
  EXPECT_EQ(lastDescription(office, plain + platform::toAnsi(u"6;BBB;PÃO DOCE")), "PÃO DOCE");
}

// A list can have a column for each field of a PLU, except for the four that link the PLU to a discount and a mark-up.
// Whoever gives the PLUs a new field decides here whether a list has a column for it.
TEST(ArticleCsv, HasAColumnForEachFieldButDiscountAndMarkUp) {
  Office office;
  const Format format = emptyFormat(barCodePlu);
  const RecordContext context{office.session, barCodePlu, format};
  QStringList withoutColumn;
  for (qsizetype field = 0; field < std::ssize(barCodePlu.fields); ++field) {
    const QString onlyThisField = "6;ABC" + QString(field + 1, u';') + '1';
    const std::optional<Plu> plu = makeReader(office).read({1, onlyThisField});
    if (!plu || plu->texts[field] != u"1")
      withoutColumn += fieldCaption(context, barCodePlu.fields[field]).trimmed();
  }
  constexpr Text discountType{159}, discountNumber{160}, markUpType{161}, markUpNumber{162};
  QStringList discountAndMarkUp;
  for (const Text caption : {discountType, discountNumber, markUpType, markUpNumber})
    discountAndMarkUp += office.text(caption).trimmed();
  EXPECT_EQ(withoutColumn, discountAndMarkUp) << "columns[] in articlecsv.cpp lacks a field of barCodePlus";
}

// A line begins with the type of the code, 1 to 7 or 15, and with the code. Prices and the stock have eight digits at
// most, two of them decimals, and the number of a department has three.
TEST(ArticleCsv, RefusesAWrongLineWithItsReason) {
  const Office office;
  const QString article = "1;8000000000019;";
  const auto with = [&article](int field, const QString& value) { return article + QString(field, u';') + value; };
  const std::pair<QString, Text> cases[] = {
      {"1,8000000000019,PASTA", separatorMissing},
      {"1; ;PASTA", codeMissing},
      {";;PANE;1,50", codeMissing},
      {"Tipo;Codice;Descrizione", wrongType},
      {";8000000000019", wrongType},
      {"0;1", wrongType},
      {"8;1", wrongType},
      {"16;1", wrongType},
      {"1,5;8000000000019", wrongType},
      {"\"1\";\"8000000000019\"", quoted},
      {article + " \"PASTA; 500 G\";1,15", quoted},
      {article + "ŁOSOŚ", wrongCharacter},
      {article + "A\tB", wrongCharacter},
      {article + QString(99, u';'), tooManyFields},
      {"3;12345678905", wrongCode},  // the leading zero is missing
      {"5;34208031", wrongCode},     // here too
      {"2;8000001X", wrongCode},
      {"1;8,00123E+12", wrongCode},  // as a spreadsheet shows a long number
      {"6;1,23E+15", wrongCode},
      {"6;1.23E+15", wrongCode},
      {"6;1E+12 ", wrongCode},
      {"15;8.00123E+12", wrongCode},
      {"7;2,10001E+12", wrongCode},
      {with(pluField::price, "1,155"), wrongAmount},
      {with(pluField::price, "1.250,00"), wrongAmount},
      {with(pluField::price, "1,15 €"), wrongAmount},
      {with(pluField::price + 3, "-1"), wrongAmount},
      {with(pluField::stock, "1.250"), wrongAmount},
      {with(pluField::stock, "1234567"), tooLong},
      {with(pluField::department, "BAR"), wrongNumber},
      {with(pluField::department, "1000"), tooLong},
      {with(pluField::price, "1234567"), tooLong},
      {"6;" + QString(41, u'A'), tooLong},  // the longest codes have 40 characters, those of type 15 have 100
      {"15;" + QString(101, u'A'), tooLong},
  };
  for (const auto& [line, reason] : cases) {
    SCOPED_TRACE(line.toStdString());
    constexpr int lineNumber = 7;
    const QString reasonAndLineNumber = office.text(reason) + " 7";
    LineReader reader = makeReader(office);
    EXPECT_FALSE(reader.read({lineNumber, line}));
    EXPECT_EQ(reader.refusals().size(), 1);
    const QString refusal = reader.refusals().value(0);
    EXPECT_TRUE(refusal.startsWith(reasonAndLineNumber)) << refusal.toStdString();
  }
}

// A description has 24 characters at most. A remark tells how many descriptions were longer and have been cut.
TEST(ArticleCsv, PutsAGoodLineInOrder) {
  const Office office;
  LineReader reader = makeReader(office);
  const struct {
    const char* what;
    QString line;
    QString expected;  // type, code, description and two prices
  } cases[] = {
      {"blanks, a zero and a decimal point", "01;8000000000019 ; TUBO 1/2\" ; 1.15 ;123456,78",
       "1|8000000000019|TUBO 1/2\"|1,15|123456,78"},
      {"as many empty columns as there may be", "7; 2100001 " + QString(98, u';'), "7|2100001|||"},
      {"a code with a blank of its own, filled up with blanks", "6;AB 1    ;NOME", "6|AB 1|NOME||"},
      {"a code that only looks like a number", "6;1E+1A;NOME", "6|1E+1A|NOME||"},
      {"a long description", "15;(01)08;UNA DESCRIZIONE DAVVERO MOLTO LUNGA;2", "15|(01)08|UNA DESCRIZIONE DAVVERO|2|"},
  };
  for (const auto& [what, line, expected] : cases) {
    const std::optional<Plu> plu = reader.read({1, line});
    ASSERT_TRUE(plu) << what;
    EXPECT_EQ((QStringList{plu->key.type, plu->key.code} + plu->texts.first(3)).join(u'|'), expected) << what;
  }
  EXPECT_TRUE(reader.refusals().isEmpty());
  const QString oneDescriptionCut = office.text(descriptionsCut) + " 1 ((01)08)";
  EXPECT_EQ(reader.warnings(), QStringList{oneDescriptionCut});
}

// Three lines have the same type and code, and the same name, but different prices.
TEST(ArticleCsv, NamesTheLinesThatRepeatACode) {
  const Office office;
  LineReader reader = makeReader(office);
  for (const auto& [line, price] : {std::pair(4, "1,00"), {5, "1,10"}, {6, "1,20"}})
    reader.read({line, QString("1;8000000000019;PANE;") + price});
  EXPECT_EQ(reader.warnings(),
            QStringList{office.text(codesRepeated) + " 2 (riga 5: 8000000000019, riga 6: 8000000000019)"});
}

// The PLUs have two price lists. A line can have the type of the code, the code, a name, four prices and a department.
// The remark names the articles that lose a third or fourth price. A price of 0 does not count, as many programs write
// 0 into columns that they do not know.
TEST(ArticleCsv, NamesPricesForWhichTheFormatHasNoList) {
  const Office office;
  LineReader reader = makeReader(office);
  for (const char* const line :
       {"6;AAA;PANE;1,00;2,00;0,00;0;0", "6;BBB;LATTE;1,00;2,00;3,00;4,00", "6;CCC;SALE;1;2;3"})
    EXPECT_TRUE(reader.read({1, line})) << line;
  EXPECT_EQ(reader.warnings(), (QStringList{' ' + office.text(words::doesNotFit),
                                            "  Prezzo Listino 3, Prezzo Listino 4 : 2 PLU (BBB, CCC)"}));
}

// A spreadsheet takes a long code for a number and rounds it, so that it ends with zeros. The program notices this by
// the check digit at the end, which it examines in codes of the types 1 to 3. The type stands in front of each code.
TEST(ArticleCsv, NamesCodesThatASpreadsheetHasRounded) {
  const Office office;
  LineReader reader = makeReader(office);
  const QStringList right{"1;8001234567897", "2;96385074", "3;036000291452"};
  const QStringList notExamined{"4;0425261", "5;034208031", "6;8001230000000", "7;2100001"};
  const QStringList rounded{"1;8001230000000", "2;96385070", "3;036000290000"};
  for (const QString& line : right + notExamined + rounded)
    EXPECT_TRUE(reader.read({1, line})) << line.toStdString();
  EXPECT_EQ(reader.warnings(),
            QStringList{office.text(checkDigitsWrong) + " 3 (8001230000000, 96385070, 036000290000)"});
}

// A spreadsheet takes long codes for numbers and rounds them, so that two articles can get the same code. The program
// notices a rounded code by the check digit at its end, which is wrong, and names the code in a remark.
TEST(ArticleCsv, NamesARoundedCodeOnceThoughTwoArticlesHaveIt) {
  const Office office;
  LineReader reader = makeReader(office);
  const QString roundedEan = "1;8001230000000";  // with its type, 1, in front
  for (const int line : {1, 2})
    EXPECT_TRUE(reader.read({line, roundedEan}));
  const QString oneCode = " 1 (8001230000000)";
  EXPECT_EQ(reader.warnings().back(), office.text(checkDigitsWrong) + oneCode) << "not codes, but articles are counted";
}

}  // namespace

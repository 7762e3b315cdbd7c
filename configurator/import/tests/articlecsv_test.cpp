#include "configurator/import/articlecsv.h"

#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/import/refused.h"
#include "configurator/import/tests/office.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

constexpr auto wrongType = Text{877};
constexpr auto fileEmpty = Text{881};
constexpr auto checkDigitsWrong = Text{1483};
constexpr auto notText = Text{1750};
constexpr auto quoted = Text{1751};
constexpr auto wrongCharacter = Text{1752};
constexpr auto wrongCode = Text{1754};
constexpr auto wrongAmount = Text{1755};
constexpr auto tooLong = Text{1757};

LineReader readerOf(const Office& office) {
  Format format = emptyFormat(barCodePlus);
  format.numbers[2] = 2;   // price lists
  format.numbers[0] = 2;   // decimals
  format.numbers[3] = 8;   // digits of an amount
  format.numbers[16] = 6;  // stock
  return {office.session, {format, 24, [](int) { return true; }}};
}

TEST(ArticleCsv, TakesEveryEncodingAndLineEndOfASpreadsheet) {
  const Office office;
  for (const char* const content : {"6;CAFF\xC8 \x80\r\n\r\n6;B\r\n", "6;CAFF\xC3\x88 \xE2\x82\xAC\n  \n6;B",
                                    "\xEF\xBB\xBF"
                                    "6;CAFF\xC3\x88 \xE2\x82\xAC\r\r6;B\r"}) {
    const std::vector<ArticleLine> lines = readArticleCsv(office.writeArticles(content));
    ASSERT_EQ(lines.size(), 2u) << content;
    EXPECT_EQ(lines[0].text, "6;CAFFÈ €");
    EXPECT_EQ(lines[1].text + QString::number(lines[1].number), "6;B3");
  }
  EXPECT_EQ(readArticleCsv(office.writeArticles("6;CAFF\xC8")).at(0).text, "6;CAFFÈ");
}

TEST(ArticleCsv, SaysWhatIsWrongWithAFileThatIsNoList) {
  const Office office;
  const std::pair<QByteArray, Text> cases[] = {
      {"", fileEmpty},
      {"\r\n;;;\r\n ; ;\r\n", fileEmpty},
      {"Tipo;Codice;Descrizione\r\n", fileEmpty},
      {"1,8000000000019,PASTA\r\n", notText},         // separated by commas
      {"1\t8000000000019\tPASTA\r\n", notText},       // or by tabulators
      {QByteArray("\xFF\xFE\x31\0;\0", 6), notText},  // in UTF-16
      {QByteArray("PK\3\4\0;", 6), notText},          // the workbook itself
  };
  for (const auto& [content, reason] : cases) {
    try {
      readArticleCsv(office.writeArticles(content));
      ADD_FAILURE() << content.toStdString();
    } catch (const Refused& refused) {
      EXPECT_EQ(refused.reason.number, reason.number) << content.toStdString();
    }
  }
}

TEST(ArticleCsv, PassesOverAHeadingAndEmptyRows) {
  const Office office;
  const auto taken = [&office](const QByteArray& content) {
    QStringList numbers;
    for (const ArticleLine& line : readArticleCsv(office.writeArticles(content)))
      numbers += QString::number(line.number);
    return numbers.join(u',');
  };
  EXPECT_EQ(taken("\r\nTipo;Codice;Prezzo 1\r\n1;8000000000019\r\n;;;;\r\nsecond;heading\r\n"), "3,5");
  EXPECT_EQ(taken("\"Tipo\";\"Codice\"\n6;ABC\n"), "2");
  EXPECT_EQ(taken("6;ABC\n"), "1");
  EXPECT_EQ(taken("EAN13;CODICE\n6;ABC\n"), "1,2");
  EXPECT_EQ(taken(";;Descrizione;1. Prezzo;Prezzo 2\n6;ABC\n"), "2");
  for (const char* const article : {";;PANE;1,50", "PANE;BIANCO;2", ";;PANE;\x80 1,50"})
    EXPECT_EQ(taken(article + QByteArray("\n6;ABC\n")), "1,2") << article;
}

TEST(ArticleCsv, LosesOnlyTheLineWhoseEncodingIsNotThatOfTheOthers) {
  const Office office;
  const auto descriptions = [&office](const QByteArray& content) {
    LineReader reader = readerOf(office);
    QStringList taken;
    for (const ArticleLine& line : readArticleCsv(office.writeArticles(content)))
      if (const std::optional<Plu> plu = reader.read(line))
        taken += plu->texts[pluField::description];
    return (taken + reader.refusals()).join(u'|');
  };
  EXPECT_EQ(descriptions("6;AAA;CAFF\xC3\x88\n6;BBB;CAFF\xC3;1,10\n6;CCC;T\xC3\x88\n"),
            "CAFFÈ|TÈ|" + office.text(wrongCharacter) + " 2");
  EXPECT_EQ(descriptions("6;AAA;CAFF\xC8 1\n6;BBB;CAFF\xC3\x88\n6;CCC;T\xC8 1\n6;DDD;CAF\xC9\xAE\n6;EEE;PUR\xC8\n"),
            "CAFFÈ 1|CAFFÈ|TÈ 1|CAFÉ®|PURÈ");
}

// A till cuts its texts where the column ends, also in the middle of a letter.
TEST(ArticleCsv, CountsLettersToKnowItsEncoding) {
  const Office office;
  const auto takes = [&office](const QByteArray& line) {
    const std::optional<Plu> plu =
        readerOf(office).read(readArticleCsv(office.writeArticles("6;AAA;PANE\n" + line)).back());
    return plu ? plu->texts[pluField::description] : QString();
  };
  for (const char* const cut : {"6;BBB;CAFF\xC3\x88 E T\xC3", "6;BBB;CAFF\xC3;1,10", "6;BBB;CAFF\xC3  ;1,10",
                                "6;BBB;CAFF\xC3\x88 \xEF\xBF\xBD", "6;BBB;\xEF\xBF\xBD"})
    EXPECT_EQ(takes(cut), "") << cut;
  EXPECT_EQ(takes("6;BBB;CAFF\xC8;1,10"), "CAFFÈ");
  EXPECT_EQ(takes("6;BBB;P\xC3O DOCE"), "PÃO DOCE");
}

// Whoever gives the PLUs a field decides here whether a list has a column for it.
TEST(ArticleCsv, HasAColumnForEachField) {
  Office office;
  const Format format = emptyFormat(barCodePlus);
  const RecordView record{office.session, barCodePlus, format};
  QStringList missing;
  for (qsizetype field = 0; field < std::ssize(barCodePlus.fields); ++field) {
    const std::optional<Plu> plu = readerOf(office).read({1, "6;ABC" + QString(field + 1, u';') + '1'});
    if (!plu || plu->texts[field] != u"1")
      missing += fieldCaption(record, barCodePlus.fields[field]).trimmed();
  }
  QStringList discountAndMarkUp;
  for (const int number : {159, 160, 161, 162})
    discountAndMarkUp += office.text(Text{number}).trimmed();
  EXPECT_EQ(missing, discountAndMarkUp) << "columns[] in articlecsv.cpp lacks a field of barCodePlus";
}

TEST(ArticleCsv, RefusesAWrongLineWithItsReason) {
  const Office office;
  const QString good = "1;8000000000019;";
  const std::pair<QString, Text> cases[] = {
      {"1,8000000000019,PASTA", Text{879}},
      {"1; ;PASTA", Text{880}},
      {"Tipo;Codice;Descrizione", wrongType},
      {";8000000000019", wrongType},
      {"0;1", wrongType},
      {"8;1", wrongType},
      {"16;1", wrongType},
      {"1,5;8000000000019", wrongType},
      {"\"1\";\"8000000000019\"", quoted},
      {good + " \"PASTA; 500 G\";1,15", quoted},
      {good + "ŁOSOŚ", wrongCharacter},
      {good + "A\tB", wrongCharacter},
      {good + QString(99, u';'), Text{1753}},
      {"1;8,00123E+12", wrongCode},
      {"3;12345678905", wrongCode},
      {"2;8000001X", wrongCode},
      {"5;34208031", wrongCode},
      {"6;1,23E+15", wrongCode},
      {"6;1.23E+15", wrongCode},
      {"6;1E+12 ", wrongCode},
      {"15;8.00123E+12", wrongCode},
      {"7;2,10001E+12", wrongCode},
      {good + "A;1,155", wrongAmount},
      {good + "A;1.250,00", wrongAmount},
      {good + "A;1,15 €", wrongAmount},
      {good + "A;;;;-1", wrongAmount},
      {good + "A;1;;;;;;;;;;;;1.250", wrongAmount},
      {good + "A;1;;;;;;;;;;;;1234567", tooLong},
      {good + "A;1;;;;BAR", Text{1756}},
      {good + "A;1;;;;1000", tooLong},
      {good + "A;1234567", tooLong},
      {"6;" + QString(41, u'A'), tooLong},
      {"15;" + QString(101, u'A'), tooLong},
  };
  for (const auto& [line, reason] : cases) {
    LineReader reader = readerOf(office);
    EXPECT_FALSE(reader.read({7, line})) << line.toStdString();
    EXPECT_EQ(reader.refusals().size(), 1);
    EXPECT_TRUE(reader.refusals().value(0).startsWith(office.text(reason) + " 7")) << line.toStdString();
  }
}

TEST(ArticleCsv, PutsAGoodLineInOrder) {
  const Office office;
  LineReader reader = readerOf(office);
  const std::pair<QString, QString> cases[] = {
      {"01;8000000000019 ; TUBO 1/2\" ; 1.15 ;123456,78", "1|8000000000019|TUBO 1/2\"|1,15|123456,78"},
      {"7; 2100001 " + QString(98, u';'), "7|2100001|||"},
      {"6;AB 1 ;NOME", "6|AB 1 |NOME||"},
      {"6;1E+1A;NOME", "6|1E+1A|NOME||"},
      {"15;(01)08;UNA DESCRIZIONE DAVVERO MOLTO LUNGA;2", "15|(01)08|UNA DESCRIZIONE DAVVERO|2|"},
  };
  for (const auto& [line, expected] : cases) {
    const std::optional<Plu> plu = reader.read({1, line});
    ASSERT_TRUE(plu) << line.toStdString();
    EXPECT_EQ((QStringList{plu->key.type, plu->key.code} + plu->texts.first(3)).join(u'|'), expected);
  }
  EXPECT_TRUE(reader.refusals().isEmpty());
  for (const int price : {1, 2})
    reader.read({price + 4, "1;8000000000019;;" + QString::number(price)});
  EXPECT_EQ(reader.remarks(),
            (QStringList{office.text(Text{1762}) + " 1",
                         office.text(Text{1404}) + " 2 (riga 5: 8000000000019, riga 6: 8000000000019)"}));
}

// Many programs fill the columns that they do not know with 0.
TEST(ArticleCsv, NamesColumnsThatTheFormatDoesNotHave) {
  const Office office;
  LineReader reader = readerOf(office);
  for (const char* const line :
       {"6;AAA;PANE;1,00;2,00;0,00;0;0", "6;BBB;LATTE;1,00;2,00;3,00;4,00", "6;CCC;SALE;1;2;3"})
    EXPECT_TRUE(reader.read({1, line})) << line;
  EXPECT_EQ(reader.remarks(),
            (QStringList{' ' + office.text(words::doesNotFit), "  Prezzo Listino 3, Prezzo Listino 4 : 2 (BBB, CCC)"}));
}

TEST(ArticleCsv, NamesCodesThatASpreadsheetHasRounded) {
  const Office office;
  LineReader reader = readerOf(office);
  for (const char* const line : {"1;8001234567897", "1;8001230000000", "2;96385074", "2;96385070", "3;036000291452",
                                 "3;036000290000", "4;0425261", "5;034208031", "7;2100001", "6;8001230000000"})
    EXPECT_TRUE(reader.read({1, line})) << line;
  EXPECT_EQ(reader.remarks(),
            QStringList{office.text(checkDigitsWrong) + " 3 (8001230000000, 96385070, 036000290000)"});
  reader.read({2, "1;8001230000000"});  // which is what becomes of its neighbours too
  EXPECT_EQ(reader.remarks().back(), office.text(checkDigitsWrong) + " 3 (8001230000000, 96385070, 036000290000)");
}

}  // namespace

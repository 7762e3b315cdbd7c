#include "configurator/import/pluimport.h"

#include "configurator/configurations/validity.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/import/pluformatwindow.h"
#include "configurator/import/rowimportwindow.h"
#include "configurator/import/tests/listmessages.h"
#include "configurator/import/tests/office.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/workspace/plupage.h"
#include "configurator/workspace/workspacewindow.h"
#include "platform/ansi.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::waitFor;

constexpr auto appendedPlus = Text{883};
constexpr auto cannotBegin = Text{605};
constexpr auto chooseFile = Text{577};
constexpr auto databaseCreated = Text{1061};
constexpr auto departmentLink = Text{61};
constexpr auto formatKept = Text{1064};
constexpr auto formatSaved = Text{1063};
constexpr auto fromDefault = Text{1062};
constexpr auto keptPlus = Text{884};
constexpr auto limitIsReached = Text{889};
constexpr auto linesLeftOut = Text{1759};
constexpr auto makeRoom = Text{1039};
constexpr auto newAndIncomplete = Text{1405};
constexpr auto noDefaultDatabase = Text{604};
constexpr auto noValidLine = Text{1485};
constexpr auto notPrinted = Text{1484};
constexpr auto plusAtStart = Text{606};
constexpr auto refusedLines = Text{882};
constexpr auto replacedPlus = Text{885};
constexpr auto seeRefusalsAbove = Text{887};
constexpr auto storedValueStays = Text{1670};
constexpr auto totalPlus = Text{886};
constexpr auto valueMissing = Text{1760};

// Two of its articles are refused: a code that became a number, and a description in quotes.
const QByteArray spreadsheet =
    "\xEF\xBB\xBFTipo;Codice;Descrizione;Prezzo\r\n"
    "1;8001234567897;CAFFÈ 250 G;3.49;;;;2\r\n"
    "1;8,00123E+12;ZUCCHERO;1,10;;;;1\r\n"
    "2;80012340;\"TÈ; VERDE\";2;;;;1\r\n"
    "2;80012351;PERÙ;0,90;;;;1\r\n";

// Imports articoli.csv, and gives the window's report.
QStringList runImport(ExchangeWindow& window) {
  choose(*window.picker->files, "articoli.csv");
  click(window.run);
  EXPECT_TRUE(waitFor([&] { return !window.importTimer->isActive(); }));
  EXPECT_EQ(window.source->text(), "");
  return window.report->lines();
}

// The same for the first PLUs of a configuration, where the user is asked for their format.
QStringList runFirstImport(ExchangeWindow& window, const char* descriptionLength) {
  const Visit<PluFormatWindow> visit([descriptionLength](PluFormatWindow& format) {
    click(format.edit);
    format.choices[0]->setCurrentText(descriptionLength);
    click(format.save);
  });
  return runImport(window);
}

ImportResult importList(Office& office, const QByteArray& content, bool replaces = false) {
  return importPlus(office.session, {.path = office.writeArticles(content), .replaces = replaces});
}

std::string countsOf(const ImportResult& result) {
  return QStringLiteral("%1 added, %2 replaced, %3 kept, %4 in all")
      .arg(result.appended)
      .arg(result.replaced)
      .arg(result.kept)
      .arg(result.total)
      .toStdString();
}

void deletePlu(Office& office, int number) {
  PluFiles files(office.configuration());
  Plu plu = files.plu(number);
  plu.deleted = true;
  files.save(office.session, {{number, plu}});
}

// What a new register holds after a load.
QStringList loadedPlus(Office& office) {
  Register ecr(office.session.modelName);
  office.session.port = {};
  office.session.port.number = common::PortSettings::Lan;
  office.session.port.settings = QStringLiteral("127.0.0.1,%1").arg(ecr.listen());
  EXPECT_TRUE(office.session.link().open([](const QString&) { return false; }).accepted);
  Report progress;
  EXPECT_EQ(uploadConfiguration(office.session, barCodes, progress), 0) << progress.lines.join(u'\n').toStdString();
  office.session.link().drop();
  return plusOf(ecr);
}

TEST(PluImport, TakesASpreadsheetsListAllTheWayToTheRegister) {
  Office office("VELMORA 4200");
  office.writeArticles(spreadsheet);
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  runFirstImport(*window, "20");
  ASSERT_TRUE(office.passesCheck());

  PluPage page(office.session);
  page.read();
  constexpr int description = 4, price = 5;  // columns
  EXPECT_EQ(cell(*page.records, 1, description), "CAFFÈ 250 G");
  EXPECT_EQ(cell(*page.records, 1, price), "3,49");
  EXPECT_EQ(cell(*page.records, 2, description), "PERÙ");
  EXPECT_FALSE(page.importFile->isVisibleTo(&page)) << "that is for pen drives";

  const QStringList loaded = loadedPlus(office);
  EXPECT_EQ(loaded.filter("8001234567897").filter("CAFFÈ 250 G").filter("3,49").size(), 1);
  EXPECT_EQ(loaded.filter("80012351").size(), 1);
}

TEST(PluImport, ReportsWhatItHasDone) {
  Office office("VELMORA 4200");
  office.writeArticles(spreadsheet);
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  expectBox(office.text(chooseFile));
  click(window->run);
  const QStringList report = runFirstImport(*window, "20");
  for (const QString& line :
       QStringList{"       " + QDir::toNativeSeparators(office.pen + "/articoli.csv"), "       ROSSI",
                   office.text(plusAtStart) + "0", office.text(wrongCode) + " 3 : 8,00123E+12",
                   office.text(refusedLines) + " 2", office.text(appendedPlus) + " 2", office.text(seeRefusalsAbove)})
    EXPECT_TRUE(report.contains(line)) << line.toStdString();
  EXPECT_EQ(window->count->text(), "2");
  for (const QString& line :
       QStringList{office.text(formatSaved), ":  20;4;", "Import DB da file ", office.text(totalPlus) + " 2"})
    EXPECT_TRUE(office.history().contains(line)) << line.toStdString();
  constexpr int descriptionLength = 2;
  EXPECT_EQ(PluFiles(office.configuration()).format().number(descriptionLength), 20);
}

TEST(PluImport, ReplacesAPluOnlyIfTheUserWantsIt) {
  Office office("VELMORA 4200");
  office.writeArticles(spreadsheet);
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  runFirstImport(*window, "20");
  const auto price = [&office] { return PluFiles(office.configuration()).plu(1).texts[pluField::price]; };

  office.writeArticles(";;PANE;1,50\n1;8001234567897;;3,99\n");
  const QStringList report = runImport(*window);
  EXPECT_TRUE(report.contains(office.text(codeMissing) + " 1"));
  EXPECT_TRUE(report.contains(office.text(keptPlus) + " 1"));
  EXPECT_EQ(price(), "3,49");

  window->replaces->setChecked(true);
  EXPECT_TRUE(runImport(*window).contains(office.text(replacedPlus) + " 1"));
  EXPECT_EQ(price(), "3,99");
  EXPECT_EQ(loadedPlus(office).filter("8001234567897").filter("CAFFÈ 250 G").filter("3,99").size(), 1);
}

// A configuration whose PLUs have something in every field.
class Assortment : public Office {
 public:
  using Office::Office;

  void fill(int plus) {
    PluFiles files(configuration());
    for (int number = 1; number <= plus; ++number)
      files.put(number,
                {.key = {"1", codeOf(number)},
                 .texts = {"ARTICOLO " + QString::number(number), "1,50", "2,50", "3,50", "4,50", "2", "1", "1", "1",
                           "90,00", "0,10", "1", "0,05", importsStock(session) ? "25" : "", "1", "2", "1", "3"}});
    files.saveStamped(session);
  }

  static QString codeOf(int number) { return QString::number(8'000'000'000'000 + number); }

  QStringList plus() const {
    const PluFiles files(configuration());
    QStringList lines;
    for (int number = 1; number <= files.count(); ++number) {
      const Plu plu = files.plu(number);
      lines += plu.key.type + ';' + plu.key.code + ';' + plu.texts.join(u';');
    }
    return lines;
  }
};

TEST(PluImport, ChangesWhatTheListSaysAndNothingElse) {
  constexpr int articles = 1000;
  for (const auto& [model, language] :
       {std::pair("VELMORA 4200", Language::Italian), {"VELMORA 4200I", Language::English}}) {
    Assortment office(model, language);
    office.fill(articles);
    QStringList expected = office.plus();
    QByteArray prices;                                     // a spreadsheet's codes and prices
    QByteArray columns;                                    // a till's export, filled up to the width of its columns
    QByteArray names = "1;8000000000003;CAFF\xC3;9,99\n";  // the third article's ends in the middle of a letter
    for (int number = 1; number <= articles; ++number) {
      const QByteArray code = Assortment::codeOf(number).toLatin1();
      prices += "1;" + code + ";;1,75\r\n";
      columns += "1 ;" + code.leftJustified(20) + ";" + QByteArray(24, ' ') + ";    1,80\r\n";
      if (number != 3)
        names += "1;" + code + ";TÈ " + QByteArray::number(number) + "\n";
    }
    const auto import = [&](const QByteArray& list) {
      const ImportResult result = importList(office, list, true);
      EXPECT_EQ(result.total, articles);
      return result;
    };
    EXPECT_EQ(import(prices).replaced, articles);
    EXPECT_EQ(office.plus(), expected.replaceInStrings(";1,50;", ";1,75;"));
    EXPECT_EQ(import(columns).replaced, articles);
    EXPECT_EQ(office.plus(), expected.replaceInStrings(";1,75;", ";1,80;"));
    EXPECT_EQ(import(names).refusals, QStringList{office.text(wrongCharacter) + " 1"});
    const QString third = expected[2];
    expected.replaceInStrings("ARTICOLO", "TÈ")[2] = third;
    EXPECT_EQ(office.plus(), expected);
    ASSERT_TRUE(office.passesCheck());
  }
}

// Many programs fill the columns that they do not know with 0, and a register sells nothing without a department.
TEST(PluImport, KeepsAStoredValueThatNoEditorWouldReplaceSo) {
  Assortment office("VELMORA 4200");
  office.fill(2);
  QStringList expected = office.plus();
  const int lastDepartment = fileFormat(office.session, departments).counts.front();
  const QString list = "1;8000000000001;;1,75;;;;0\n1;8000000000002;TOTALE;1,75;;;;%1\n";  // TOTALE is a reserved word
  EXPECT_EQ(importList(office, list.arg(lastDepartment + 1).toLatin1(), true).remarks,
            (QStringList{office.text(checkDigitsWrong) + " 1 (8000000000001)", office.text(storedValueStays),
                         "  " + office.text(words::description) + " : Scritta TOTALE. : 1 (8000000000002)",
                         "  " + office.text(departmentLink) + " : " + office.text(reasons::outOfRange) +
                             QString(" (1 - %1)").arg(lastDepartment) + " : 2 (8000000000001, 8000000000002)"}));
  EXPECT_EQ(office.plus(), expected.replaceInStrings(";1,50;", ";1,75;"));
}

// "PANE" at the price of something else would be worse than a letter that is missing on the receipt.
TEST(PluImport, TakesANameThatTheModelDoesNotPrintWhole) {
  for (const auto& [model, letters] : {std::pair("VELMORA 240", "È€"), {"VELMORA 4200", "€"}}) {  // that it lacks
    for (const bool isNew : {false, true}) {
      Assortment office(model);
      office.fill(isNew ? 0 : 2);
      const ImportResult result =
          importList(office, "1;8000000000002;CAFFÈ 5 €;4,90;;;;1\n1;8000000000019;TÈ VERDE €;1,10;;;;1\n", true);
      EXPECT_EQ(result.remarks,
                QStringList{office.text(notPrinted) + ' ' + letters + " : 2 (8000000000002, 8000000000019)"});
      EXPECT_TRUE(office.plus().join(u'\n').contains("1;8000000000002;CAFFÈ 5 €;4,90;")) << model;
      EXPECT_EQ(loadedPlus(office).filter("CAFFÈ 5 €;4,90").size(), 1) << model;
    }
  }
}

TEST(PluImport, TakesALineForTheArticleThatAnEarlierOneBrought) {
  for (const bool replaces : {false, true}) {
    Assortment office("VELMORA 4200");
    office.fill(1);
    const ImportResult result = importList(
        office, "1;8000000000019;PANE;1,00;;;;2\n1;8000000000019 ;;1,20\n6;AB;SALE;2\n6;AB;PEPE;3\n", replaces);
    EXPECT_EQ(countsOf(result),
              replaces ? "2 added, 2 replaced, 0 kept, 3 in all" : "2 added, 0 replaced, 2 kept, 3 in all");
    EXPECT_TRUE(result.remarks.contains(office.text(codesRepeated) + " 2 (riga 2: 8000000000019, riga 4: AB)"));
    EXPECT_EQ(office.plus().filter("8000000000019;PANE;" + QString(replaces ? "1,20" : "1,00")).size(), 1);
    EXPECT_EQ(office.plus().filter(replaces ? "AB;PEPE;3" : "AB;SALE;2").size(), 1);
    EXPECT_EQ(loadedPlus(office).filter("8000000000019").size(), 1);
  }
}

// Twins have the same code but for blanks at its end. The register sells the one without; where all have blanks, the
// import removes them.
TEST(PluImport, ReplacesOfTwinsTheOneThatTheRegisterSells) {
  Assortment office("VELMORA 4200");
  PluFiles files(office.configuration());
  const QStringList texts = QStringList{"PANE", "1,50"} + QStringList(16);
  for (const char* const code : {"8000000000001 ", "8000000000001", "8000000000001  ", "8000000000002 "})
    files.put(files.count() + 1, {.key = {"1", code}, .texts = texts});
  files.saveStamped(office.session);
  EXPECT_EQ(importList(office, "1;8000000000001;;2,00\n1;8000000000002;;3,00\n", true).replaced, 2);
  QStringList stored;
  for (const QString& line : office.plus())
    stored += line.section(u';', 1, 3);
  EXPECT_EQ(stored, (QStringList{"8000000000001 ;PANE;1,50", "8000000000001;PANE;2,00", "8000000000001  ;PANE;1,50",
                                 "8000000000002;PANE;3,00"}));
}

// A bar-code reader delivers a code without blanks, and would not find such a PLU.
TEST(PluImport, MakesACodeWithBlanksReadableAlsoWhereItReplacesNothing) {
  Assortment office("VELMORA 4200");
  office.fill(2);
  const QStringList before = office.plus();
  PluFiles files(office.configuration());
  Plu withBlanks = files.plu(1);
  withBlanks.key.code += "  ";
  files.put(1, withBlanks);
  files.saveStamped(office.session);
  ASSERT_NE(office.plus(), before);
  EXPECT_EQ(importList(office, "1;8000000000001;NUOVO;2,00\n1;8000000000002;NUOVO;2,00\n").kept, 2);
  EXPECT_EQ(office.plus(), before);
}

TEST(PluImport, TakesADeletedPluThatComesBackForANewOne) {
  for (const char* const model : {"VELMORA 240", "VELMORA 4200", "VELMORA 4200I"}) {
    for (const bool replaces : {false, true}) {
      Assortment office(model);
      office.fill(2);
      const QStringList before = office.plus();
      deletePlu(office, 1);
      const ImportResult result = importList(office, "1;8000000000001;NUOVO;2,00;;;;1\n", replaces);
      EXPECT_EQ(countsOf(result),
                replaces ? "0 added, 1 replaced, 0 kept, 2 in all" : "1 added, 0 replaced, 0 kept, 2 in all");
      EXPECT_FALSE(PluFiles(office.configuration()).isDeleted(1));
      QString expected = "1;8000000000001;NUOVO;2,00;;;;1" + QString(12, u';');
      if (replaces)  // what the list does not tell stays
        expected = QString(before[0]).replace("ARTICOLO 1;1,50", "NUOVO;2,00").replace(";4,50;2;", ";4,50;1;");
      EXPECT_EQ(office.plus(), (QStringList{expected, before[1]})) << model;
    }
  }
}

TEST(PluImport, TellsWhatNewPlusLack) {
  Office office;
  const int lastDepartment = fileFormat(office.session, departments).counts.front();
  const QString list = "6;ABC;UNO;1;;;;%1\n6;BCD;;1;;;;1\n6;CDE;TRE;1\n6;DEF;QUATTRO;1;;;;%2\n";
  const QStringList remarks = importList(office, list.arg(lastDepartment).arg(lastDepartment + 1).toLatin1()).remarks;
  EXPECT_EQ(remarks, (QStringList{office.text(newAndIncomplete), "  " + office.text(words::description) + " : 1 (BCD)",
                                  "  " + office.text(departmentLink) + " : 1 (CDE)",
                                  "  " + office.text(departmentLink) + " : " + office.text(reasons::outOfRange) +
                                      QString(" (1 - %1) : 1 (DEF)").arg(lastDepartment)}));
  const QByteArray onlyANewPrice = "6;CDE;;2\n";
  EXPECT_EQ(importList(office, onlyANewPrice, true).remarks, QStringList());
}

// A record has all fields at fixed places, and behind a code the mark B4.
TEST(PluImport, WritesTheRecordsAndTheStockOfAnInternationalModel) {
  const QByteArray line = ";NOME;1;2;3;4;5;6;7;8;9;10;11;12;13;ignored\n";
  const auto field = [](const char* text, int width) { return QByteArray(text).leftJustified(width); };
  const auto record = [&](const char* code) {
    const QByteArray prices = field("1", 16) + field("2", 16) + field("3", 16) + field("4", 16);
    return field("NOME", 24) + field(code, 40) + "6 " + prices + field("8", 8) + "6  7  5  " + field("9", 12) +
           field("10", 12) + field("11", 16) + field("12", 16) + "      0";
  };
  for (const char* const model : {"VELMORA 4200I", "VELMORA 4200"}) {
    Office office(model);
    const Files before = filesOf(office.configuration());
    EXPECT_EQ(importList(office, "6;AB " + line + "6;AC" + line).appended, 2);
    const Files after = filesOf(office.configuration());
    const QByteArray plus = after.at("DESCR.PEX");
    const qsizetype records = barCodePlus.positionOf(1);
    EXPECT_EQ(plus.mid(records), record("AB \xB4") + record("AC\xB4"));
    constexpr Place version{44, 2}, count = pluHeader::pluCount;
    EXPECT_EQ(plus.mid(version.offset, version.width), "02");
    EXPECT_EQ(plus.mid(count.offset, count.width), "2     ");
    if (importsStock(office.session))
      EXPECT_EQ(after.at("DESCR.PE1").mid(records, 12), field("13", 12));
    else
      EXPECT_EQ(after.at("DESCR.PE1"), before.at("DESCR.PE1"));
    EXPECT_TRUE(office.passesCheck());
  }
}

// Where the program speaks Italian, a load sends the stock only if the file says that it keeps one.
TEST(PluImport, KeepsTheStockThatWasChosen) {
  for (const int stockDigits : {0, 6}) {
    Office office("VELMORA 4200I");
    Format format = PluFiles(office.configuration()).format();
    format.numbers.back() = stockDigits;
    importPlus(office.session,
               {.path = office.writeArticles("6;AB;NOME;1;2;3;4;5;6;7;8;9;10;11;12;13\n"), .format = format});
    EXPECT_EQ(PluFiles(office.configuration()).keepsStock(), stockDigits > 0);
  }
}

// The code of a Data-Matrix PLU, type 15, stands in the side file Descr.PE1. Behind a code comes the mark B4.
TEST(PluImport, WritesLongCodesIntoTheSideFile) {
  Office office;
  ASSERT_FALSE(platform::fileExists(office.configuration() + "/Descr.PE1"));
  const QByteArray longCode(61, 'X');
  importList(office, "15;" + longCode + ";A\n");
  const Files files = filesOf(office.configuration());
  const qsizetype record = barCodePlus.positionOf(1);
  constexpr int codeInRecord = 24, codeInSideRecord = 12;
  EXPECT_EQ(files.at("DESCR.PEX").mid(record + codeInRecord, 12), "----------\xB4 ");
  EXPECT_EQ(files.at("DESCR.PE1").mid(record + codeInSideRecord, longCode.size() + 2), longCode + "\xB4 ");
}

TEST(PluImport, FindsLongCodesAgainByAllOfTheirCharacters) {
  Office office;
  const QByteArray beginning = "15;" + QByteArray(60, 'X');
  importList(office, beginning + "1;A\n6;ABC;B\n");
  const ImportResult result = importList(office, beginning + "1;C\n" + beginning + "2;D\n15;ABC;F\n");
  EXPECT_EQ(countsOf(result), "2 added, 0 replaced, 1 kept, 4 in all");
  EXPECT_EQ(PluFiles(office.configuration()).plu(1).texts[pluField::description], "A");
}

TEST(PluImport, CutsADescriptionToWhatTheRegisterTakes) {
  Office office;
  EXPECT_EQ(importList(office, "6;ABC;12345678901234567890;;;;;1\n").remarks,
            QStringList{office.text(descriptionsCut) + " 1"});
  const QString eighteenLetters = "123456789012345678";
  EXPECT_EQ(PluFiles(office.configuration()).plu(1).texts[pluField::description], eighteenLetters);
}

// Copies the only PLU of a configuration.
void fillUpTo(const Office& office, int count) {
  auto file = platform::RecordFile::open(office.configuration() + "/Descr.PEX");
  const QByteArray plu = file.at(barCodePlus.positionOf(1), pluRecordLength).bytes();
  file.setAt(barCodePlus.positionOf(2), platform::Record(plu.repeated(count - 1)));
  file.setAt(pluHeader::pluCount.offset, platform::Record(QByteArray::number(count) + ' '));
  seal(file, datafiles::barCodePlus.stampAt);
  file.save();
}

TEST(PluImport, StopsAtTheLimit) {
  Office office;
  importList(office, "6;OLD;A\n");
  constexpr int mostPlus = 50'000;
  fillUpTo(office, mostPlus - 1);

  office.writeArticles("6;NEW1;B\n6;OLD;C\n6;NEW2;D\n6;OLD;E\n");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  window->replaces->setChecked(true);
  expectBox(office.text(makeRoom));
  const QStringList report = runImport(*window);
  EXPECT_TRUE(report.contains(office.text(totalPlus) + " 50000"));
  EXPECT_TRUE(report.contains(office.text(limitIsReached)));
  EXPECT_EQ(PluFiles(office.configuration()).plu(1).texts[pluField::description], "C")
      << "nothing is taken from NEW2 on, which has no room";
  EXPECT_TRUE(office.history().endsWith(office.text(words::limitReached)));
}

// What a spreadsheet makes of the same three rows.
TEST(PluImport, TakesEachFormThatASpreadsheetSavesOrSaysWhatIsWrongWithIt) {
  const QString rows = "Tipo;Codice;Descrizione;Prezzo\r\n1;8001234567897;CAFFÈ;3,49\r\n2;96385074;TÈ;2\r\n;;;\r\n";
  const auto utf16 = [](const QString& text) {
    return QByteArray("\xFF\xFE") + QByteArray(reinterpret_cast<const char*>(text.utf16()), 2 * text.size());
  };
  const struct {
    const char* form;
    QByteArray content;
    Text reason{};  // none: it is taken
  } forms[] = {
      {"CSV", rows.toLatin1()},
      {"CSV UTF-8", "\xEF\xBB\xBF" + rows.toUtf8()},
      {"CSV UTF-8 without a mark", rows.toUtf8()},
      {"CSV of a Macintosh", QString(rows).replace("\r\n", "\r").toLatin1()},
      {"CSV of Unix", QString(rows).remove(u'\r').toUtf8()},
      {"CSV with commas", QString(rows).replace(u',', u'.').replace(u';', u',').toLatin1(), notText},
      {"text with tabulators", QString(rows).replace(u';', u'\t').toLatin1(), notText},
      {"Unicode text", utf16(QString(rows).replace(u';', u'\t')), notText},
      {"workbook", QByteArray("PK\3\4\x14\0\6\0;;", 10), notText},
      {"all cells quoted", QString(rows).replace(QRegularExpression("([^;\r\n]+)"), "\"\\1\"").toLatin1(), noValidLine},
      {"codes as numbers",
       QString(rows).replace("8001234567897", "8,00123E+12").replace("2;96385074", "2;9,6E+7").toLatin1(), noValidLine},
      {"no rows", "", fileEmpty},
  };
  for (const auto& [form, content, reason] : forms) {
    SCOPED_TRACE(form);
    Office office("VELMORA 4200");
    importList(office, "6;OLD;A\n");
    const Files before = filesOf(office.configuration());
    office.writeArticles(content);
    const auto window = office.openExchange(Task::ImportCsv, office.pen);
    if (reason.number != 0)
      expectBox(office.text(reason));
    const QStringList report = runImport(*window);
    EXPECT_EQ(report.contains("        " + office.text(words::operationCompleted)), reason.number == 0);
    if (reason.number != 0) {
      EXPECT_EQ(report.back(), ' ' + office.text(words::nothingImported));
      EXPECT_EQ(filesOf(office.configuration()), before);
      continue;
    }
    EXPECT_TRUE(report.contains(office.text(refusedLines) + " 0"));
    const PluFiles files(office.configuration());
    EXPECT_EQ(files.plu(2).texts.first(2).join(u'|') + files.plu(3).texts.first(2).join(u'|'), "CAFFÈ|3,49TÈ|2");
  }
}

TEST(PluImport, SaysWhenItFailsAndChangesNothing) {
  Office office;
  importList(office, "6;OLD;A\n");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  const auto expectFailure = [&](const QString& reason) {
    const Files before = filesOf(office.configuration());
    expectBox(reason);
    EXPECT_EQ(runImport(*window).back(), ' ' + office.text(words::nothingImported));
    EXPECT_EQ(filesOf(office.configuration()), before);
  };
  const QByteArray workbook("PK\3\4\0\0", 6);
  office.writeArticles(workbook);
  expectFailure(office.text(notText));
  office.writeArticles("6;NEW;B\n");
  {
    constexpr int diskFull = 61;
    const FullDisk disk(2);
    expectFailure(platform::errorDescription(diskFull));
  }
  EXPECT_TRUE(office.trace().contains(" 61 in routine TRANSFDAIMPORT_PLUBCR (R_PLUBCR)."));
  damage(office.configuration() + "/Descr.PEX");
  expectFailure(office.text(words::fileDamaged));
}

// It comes from the default configuration, where the user may still choose the format.
TEST(PluImport, TakesTheDefaultDatabaseWhereThereIsNone) {
  Office office("VELMORA 4200I", Language::German);
  office.writeArticles("6;AB;NOME\n");
  createValidity(office.configuration());
  platform::deleteFile(office.configuration() + "/Descr.PEX");
  platform::writeFile(office.configuration() + "/Descr.PE1", "of other PLUs");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  {
    constexpr int stock = 6;
    const Visit<PluFormatWindow> leavesItAsItIs(
        [](PluFormatWindow& format) { EXPECT_EQ(format.choices[stock]->currentText(), "6"); });
    EXPECT_TRUE(runImport(*window).contains(office.text(appendedPlus) + " 1"));
  }
  const QString defaults = configurationFolder("Default_Ger_V4100");
  const int header = barCodePlus.preambleLength();
  EXPECT_EQ(filesOf(office.configuration())["DESCR.PE1"].first(header), filesOf(defaults)["DESCR.PE1"].first(header));
  EXPECT_TRUE(office.history().contains(office.text(databaseCreated) + " (" + office.text(fromDefault) + ")."));
  EXPECT_TRUE(office.history().contains(office.text(formatKept)));
  EXPECT_EQ(PluFiles(office.configuration()).model(), "VELMORA 4200I");
  EXPECT_TRUE(office.passesCheck());
}

TEST(PluImport, CannotBeginWhereTheDefaultDatabaseIsMissingToo) {
  Office office("VELMORA 4200I", Language::German);
  office.writeArticles("6;AB;NOME\n");
  for (const QString& folder : {office.configuration(), configurationFolder("Default_Ger_V4100")})
    platform::deleteFile(folder + "/Descr.PEX");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  EXPECT_EQ(runImport(*window).mid(8), (QStringList{office.text(noDefaultDatabase), office.text(cannotBegin), " ",
                                                    office.text(words::operationCancelled)}));
}

TEST(PluImport, LeavesNothingOfItsPreparationWhenItFailsOrIsLeft) {
  Office office;
  office.writeArticles("6;NEW;B\n");
  platform::deleteFile(office.configuration() + "/Descr.PEX");
  const Files before = filesOf(office.configuration());
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  const auto beginImport = [&] {
    const Visit<PluFormatWindow> visit([](PluFormatWindow& format) {
      click(format.edit);
      click(format.save);
    });
    choose(*window->picker->files, "articoli.csv");
    window->run->click();
  };
  beginImport();
  {
    const FullDisk disk(1);
    expectBox(office.text(words::nothingImported));
    EXPECT_TRUE(waitFor([&] { return !window->importTimer->isActive(); }));
  }
  beginImport();
  expectBox(office.text(words::nothingImported));
  window->exit->trigger();
  EXPECT_FALSE(window->isVisible() || window->importTimer->isActive());
  EXPECT_EQ(filesOf(office.configuration()), before);
  EXPECT_EQ(office.history(), "");
}

TEST(PluImport, HasNoDatabaseForAModelWithoutDefault) {
  Office office("VELMORA 4200ITB");
  office.writeArticles("6;NEW;B\n");
  EXPECT_TRUE(
      runImport(*office.openExchange(Task::ImportCsv, office.pen)).contains(office.text(words::notForThisModel)));
  EXPECT_TRUE(filesOf(office.configuration()).empty());
}

// The boxes of the format window.
enum Choice {
  DescriptionLength,
  PriceLists,
  PriceDigits,
  LargestLink,
  RecyclingFee,
  Promotion,
  Stock,
  DailySales,
  DailyQuantity,
  PeriodicSales,
  PeriodicQuantity,
};

class PluFormat : public ::testing::Test {
 protected:
  PluFormat() {
    // Decimals, description, prices, digits, logo, promotion kind, department, flags, HALO, LALO, promotion form,
    // recycling fee, four numbers for discounts and mark-ups, stock
    chosen.format.numbers = {2, 16, 5, 8, 1, 0, 9, 8, 8, 8, 0, 0, 0, 0, 0, 0, 6};
    dailySales = 11;
    dailyQuantity = 2;
    periodicSales = 12;
  }

  Office office;
  ChosenFormat chosen{.format = emptyFormat(barCodePlus)};
  int& dailySales = chosen.format.totals[0];
  int& dailyQuantity = chosen.format.totals[1];
  int& periodicSales = chosen.format.totals[32];
  int& periodicQuantity = chosen.format.totals[33];
};

TEST_F(PluFormat, IsShownWithTheUsualValuesForWrongOnes) {
  const PluFormatWindow window(office.session, nullptr, chosen);
  // clang-format off
  const struct {
    Choice choice;
    const char* shown;
    const char* why;
  } boxes[] = {
      {DescriptionLength, "16", "as stored"},
      {PriceLists, "", "5 is too many, and no number is usual"},
      {PriceDigits, "8", "as stored"},
      {LargestLink, "16", "9 needs 16, as there is nothing between 8 and 16"},
      {RecyclingFee, "0", "as stored"},
      {Promotion, "0", "as stored"},
      {Stock, "", "not offered to this model"},
      {DailySales, "8", "11 is too many"},
      {DailyQuantity, "6", "2 is not enough"},
      {PeriodicSales, "8", "12 is too many"},
      {PeriodicQuantity, "0", "as stored"},
  };
  // clang-format on
  EXPECT_EQ(window.choices.size(), std::size(boxes));
  for (const auto& [choice, shown, why] : boxes)
    EXPECT_EQ(window.choices[choice]->currentText(), shown) << "box " << choice << ": " << why;
}

TEST_F(PluFormat, IsOnlyChangedAfterAClickOnEdit) {
  PluFormatWindow window(office.session, nullptr, chosen);
  window.show();
  EXPECT_FALSE(window.choices[DescriptionLength]->isEnabled() || window.save->isEnabled());
  click(window.edit);
  EXPECT_TRUE(window.choices[DescriptionLength]->isEnabled() && window.save->isEnabled());
  EXPECT_FALSE(window.choices[Stock]->isEnabled() || window.edit->isEnabled());
}

TEST_F(PluFormat, IsNotStoredWhileAValueIsMissing) {
  const Format before = chosen.format;
  PluFormatWindow window(office.session, nullptr, chosen);
  window.show();
  click(window.edit);
  ASSERT_EQ(window.choices[PriceLists]->currentText(), "");
  expectBox(office.text(valueMissing));
  click(window.save);
  EXPECT_FALSE(chosen.isSaved);
  EXPECT_EQ(chosen.format.numbers, before.numbers);
}

TEST_F(PluFormat, IsStoredAsItIsShown) {
  PluFormatWindow window(office.session, nullptr, chosen);
  window.show();
  click(window.edit);
  for (const auto& [choice, entry] : {std::pair(PriceLists, "2"),
                                      {RecyclingFee, "6"},
                                      {Promotion, "1"},
                                      {PeriodicSales, "0"},
                                      {PeriodicQuantity, "5"}})
    window.choices[choice]->setCurrentText(entry);
  std::vector<int> expected = chosen.format.numbers;
  constexpr int priceLists = 2, promotionKind = 5, largestLink = 6, promotionForm = 10, recyclingFee = 11, stock = 16;
  for (const auto& [number, value] : {std::pair(priceLists, 2),
                                      {promotionKind, 1},
                                      {promotionForm, 1},  // goes with the kind
                                      {largestLink, 16},
                                      {recyclingFee, 6},
                                      {stock, 0}})  // not offered to this model
    expected[std::size_t(number)] = value;
  click(window.save);
  EXPECT_TRUE(chosen.isSaved);
  EXPECT_EQ(chosen.format.numbers, expected);
  EXPECT_EQ(std::pair(dailySales, dailyQuantity), std::pair(8, 6));
  EXPECT_EQ(std::pair(periodicSales, periodicQuantity), std::pair(0, 0)) << "no quantity without sales";
  EXPECT_EQ(chosen.descriptive + '|' + chosen.daily + '|' + chosen.periodic, "16;2;8;16;6;1;|8;6|0;5");
}

TEST_F(PluFormat, IsNotDroppedWithoutAQuestion) {
  PluFormatWindow window(office.session, nullptr, chosen);
  window.show();
  click(window.edit);
  window.choices[PriceLists]->setCurrentText("2");
  click(window.save);
  window.choices[DescriptionLength]->setCurrentText("20");
  expectBox(office.text(words::changesNotSaved), Reply::No);
  window.exit->trigger();
  EXPECT_TRUE(window.isVisible());
}

TEST(ImportWindows, OpenWhereTheLastListWas) {
  Office office;
  importList(office, "6;OLD;A\n");  // so that no window asks for the format
  {
    ExchangeWindow window(office.session, Task::ImportCsv, nullptr);
    window.show();
    EXPECT_EQ(QDir(window.picker->folder()), QDir::home());
    window.picker->open(office.pen);
    runImport(window);
  }
  PluList list;
  list.read(office.session);
  RowImportWindow rows(office.session, nullptr, list);
  rows.show();
  EXPECT_EQ(QDir(rows.picker->folder()), QDir(office.pen));
}

TEST(ImportWindows, SeeWhatAnotherProgramCopiesIntoTheirFolder) {
  Office office;
  importList(office, "6;OLD;A\n");
  platform::deleteFile(office.pen + "/articoli.csv");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  EXPECT_EQ(window->picker->files->count(), 0);
  office.writeArticles("6;ABC;B\n");
  platform::createFolder(office.pen + "/2026");
  const auto comeBack = [&window] {
    QEvent activation(QEvent::WindowActivate);
    QApplication::sendEvent(window.get(), &activation);
  };
  comeBack();
  choose(*window->picker->files, "articoli.csv");
  comeBack();
  EXPECT_EQ(window->source->text(), "articoli.csv") << "the choice stays";
  EXPECT_EQ(window->picker->file(), "articoli.csv");
  EXPECT_FALSE(window->picker->folders->findItems("2026", Qt::MatchRecursive).isEmpty());
  EXPECT_TRUE(runImport(*window).contains("       " + QDir::toNativeSeparators(office.pen + "/articoli.csv")));
}

// A desk whose pen drive has the files of a touch register without bar-code PLUs.
class PenOffice : public Office {
 public:
  explicit PenOffice(Language language = Language::Italian) : Office("VELMORA 4200", language) {
    session.workFolder = Register("VELMORA 4200").writePenDrive(pen);
    session.workplace = Workplace::PenDrive;
    platform::writeFile(rows(), "");
  }
  QString rows() const { return session.workFolder + "/DbPluDesc.csv"; }
};

// The workspace of a pen drive, at the page of the bar-code PLUs.
struct PluPageOfPenDrive {
  explicit PluPageOfPenDrive(Session& session) : workspace(workspaceWithImport(session, nullptr)) {
    workspace->show();
    auto& tabs = dynamic_cast<WorkspaceWindow&>(*workspace);
    tabs.tabs->setCurrent(int(std::ranges::find(tabs.pages, &page) - tabs.pages.begin()));
  }

  const std::unique_ptr<platform::Window> workspace;
  PluPage& page = *workspace->findChild<PluPage*>();
};

TEST(RowImport, FillsThePenDrivesEmptyGridOnce) {
  PenOffice office;
  const PluPageOfPenDrive drive(office.session);
  savePicture(*drive.workspace, "import-workspace", "ITA");
  {
    const Visit<RowImportWindow> visit([&](RowImportWindow& window) {
      office.writeArticles(spreadsheet + "6;ABC  ; STOCK ;1;;;;1;;;0012;;;;;none\n");
      window.picker->open(office.pen);
      choose(*window.picker->files, "articoli.csv");
      click(window.run);
      EXPECT_FALSE(window.run->isEnabled());
    });
    click(drive.page.importFile);
  }
  EXPECT_FALSE(drive.page.importFile->isVisible());
  constexpr int mark = 1, description = 4;  // columns
  EXPECT_EQ(cell(*drive.page.records, 1, mark), "    --");
  EXPECT_EQ(cell(*drive.page.records, 1, description), "CAFFÈ 250 G");
  EXPECT_EQ(cell(*drive.page.records, 3, description), " STOCK");
  EXPECT_TRUE(platform::readLines(office.rows()).isEmpty()) << "written before the page was saved";
  EXPECT_FALSE(drive.page.isSaved());
  ASSERT_TRUE(drive.page.write());
  EXPECT_EQ(platform::readLines(office.rows()),
            (QStringList{"1;8001234567897;CAFFÈ 250 G;3,49;;;;2;;;0;;;;;;", "2;80012351;PERÙ;0,90;;;;1;;;0;;;;;;",
                         "6;ABC; STOCK;1;;;;1;;;12;;;;;;"}));
}

TEST(RowImport, ReportsWhatItHasDone) {
  PenOffice office;
  const PluPageOfPenDrive drive(office.session);
  const Visit<RowImportWindow> visit([&](RowImportWindow& window) {
    const QByteArray inUtf16("1\0;\0", 4);
    office.writeArticles(inUtf16);
    window.picker->open(office.pen);
    expectBox(office.text(chooseFile));
    click(window.run);
    choose(*window.picker->files, "articoli.csv");
    expectBox(office.text(notText));
    click(window.run);
    EXPECT_TRUE(drive.page.isSaved()) << "nothing came in";

    office.writeArticles(spreadsheet + "6;ABC  ; STOCK ;1;;;;1;;;0012;;;;;none\n");
    click(window.run);
    EXPECT_EQ(window.report->lines().mid(2, 1),
              QStringList{"  " + QDir::toNativeSeparators(office.pen + "/articoli.csv")});
    EXPECT_EQ(window.report->lines().mid(6),
              (QStringList{" ", "Plu processati : 5", "Righe scartate : 2", " ", ' ' + office.text(words::doesNotFit),
                           "  Qta. a magazzino : 1 (ABC  )"}));
  });
  click(drive.page.importFile);
}

TEST(RowImport, HasRoomForItsLongestCaption) {
  PenOffice office(Language::Spanish);
  WorkspaceWindow workspace(office.session, nullptr);
  workspace.show();
  savePicture(workspace, "import-workspace", "ESP");
}

TEST(RowImport, SaysHowManyLinesItLeftOut) {
  PenOffice office;
  constexpr int mostPlus = 14'000;
  platform::writeLines(office.rows(), QStringList(mostPlus - 1, "6;OLD;"));
  PluList list;
  list.read(office.session);
  const QByteArray threeArticles = "wrong\n6;A\n6;B\n\n6;C\n";  // the first of them still has room
  const QStringList report = importRows(office.session, office.writeArticles(threeArticles), list);
  EXPECT_EQ(list.count(), mostPlus);
  EXPECT_EQ(report.back(), office.text(linesLeftOut) + " 2");
}

TEST(ImportWindows, ArePicturedWithTheirHelpInEveryLanguage) {
  for (const Language language : common::languages) {
    Office office("VELMORA 4200I", language);
    const QString code = common::languageCode(language);
    office.writeArticles(spreadsheet + "6;ABC;;1,10\r\n6;ABC;;1,20\r\n");
    const auto window = office.openExchange(Task::ImportCsv, office.pen);
    {
      const Visit<PluFormatWindow> visit([&](PluFormatWindow& format) {
        click(format.edit);
        savePicture(format, "import-format", code);
      });
      runImport(*window);
    }
    savePicture(*window, "import-plus", code);

    PluList list;
    list.read(office.session);
    RowImportWindow rows(office.session, nullptr, list);
    rows.show();
    rows.picker->open(office.pen);
    choose(*rows.picker->files, "articoli.csv");
    click(rows.run);
    savePicture(rows, "import-rows", code);

    for (const auto topic : {"HelpArchivio.txt", "HelpImpPluBcr.txt", "HelpImpPluBcr1.txt", "HelpCopiaDB.txt"}) {
      HelpWindow help(office.session, topic);
      help.show();
      EXPECT_GT(help.lines->count(), 5);
    }
  }
}

}  // namespace

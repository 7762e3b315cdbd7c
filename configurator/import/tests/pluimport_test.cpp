#include "configurator/import/pluimport.h"

#include "configurator/configurations/validity.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/barcodeplu.h"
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

constexpr auto appendedPlu = Text{883};
constexpr auto cannotBegin = Text{605};
constexpr auto chooseFile = Text{577};
constexpr auto databaseCreated = Text{1061};
constexpr auto departmentLink = Text{61};
constexpr auto formatKept = Text{1064};
constexpr auto formatSaved = Text{1063};
constexpr auto fromDefault = Text{1062};
constexpr auto existingPlu = Text{884};
constexpr auto limitIsReached = Text{889};
constexpr auto linesLeftOut = Text{1759};
constexpr auto makeRoom = Text{1039};
constexpr auto newAndIncomplete = Text{1405};
constexpr auto noDefaultDatabase = Text{604};
constexpr auto noValidLine = Text{1485};
constexpr auto notPrinted = Text{1484};
constexpr auto pluAtStart = Text{606};
constexpr auto refusedLines = Text{882};
constexpr auto replacedPlu = Text{885};
constexpr auto seeRefusalsAbove = Text{887};
constexpr auto storedValueStays = Text{1670};
constexpr auto totalPlu = Text{886};
constexpr auto valueMissing = Text{1760};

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

// Imports articoli.csv, and gives the window's report.
QStringList runImport(ExchangeWindow& window) {
  choose(*window.picker->fileList, "articoli.csv");
  click(window.runButton);
  EXPECT_TRUE(waitFor([&] { return !window.importTimer->isActive(); }));
  EXPECT_EQ(window.sourceLabel->text(), "");
  return window.reportList->lines();
}

// The same for the first PLUs of a configuration. The user is asked for their format, and chooses this length.
QStringList runFirstImport(ExchangeWindow& window, int descriptionLength = 20) {
  const Visit<PluFormatWindow> visit([descriptionLength](PluFormatWindow& format) {
    click(format.editButton);
    format.choiceBoxes[DescriptionLength]->setCurrentText(QString::number(descriptionLength));
    click(format.saveButton);
  });
  return runImport(window);
}

ImportResult importList(Office& office, const QByteArray& content, bool replaces = false) {
  return importPlu(office.session, {.path = office.writeArticles(content), .replacesExisting = replaces});
}

// The user wants the list to replace what the configuration has.
ImportResult importReplacing(Office& office, const QByteArray& content) {
  return importList(office, content, true);
}

std::string countsOf(const ImportResult& result) {
  return QStringLiteral("%1 added, %2 replaced, %3 kept, %4 in all")
      .arg(result.addedCount)
      .arg(result.replacedCount)
      .arg(result.skippedCount)
      .arg(result.pluCount)
      .toStdString();
}

void deletePlu(Office& office, int number) {
  PluFiles files(office.configuration());
  Plu plu = files.plu(number);
  plu.deleted = true;
  files.save(office.session, {{number, plu}});
}

// What a new register holds after a load.
QStringList loadedPlu(Office& office) {
  Register ecr(office.session.modelName);
  office.session.port = {};
  office.session.port.number = common::PortSettings::Lan;
  office.session.port.connectionSettings = QStringLiteral("127.0.0.1,%1").arg(ecr.listen());
  EXPECT_TRUE(office.session.link().open([](const QString&) { return false; }).isLinked);
  Report progress;
  EXPECT_EQ(uploadToRegister(office.session, barCodes, progress), 0) << progress.lines.join(u'\n').toStdString();
  office.session.link().abort();
  return pluOf(ecr);
}

// The list is imported into a configuration. The workspace shows its PLUs in a grid, and loadedPlu() gives what a new
// register holds after the configuration has been loaded into it.
TEST(PluImport, TakesASpreadsheetsListToTheWorkspaceAndToTheRegister) {
  Office office("VELMORA 4200");
  office.writeArticles(
      "Tipo;Codice;Descrizione;Prezzo 1;Prezzo 2;Prezzo 3;Prezzo 4;Reparto\r\n"
      "1;8001234567897;CAFFÈ 250 G;3.49;;;;2\r\n"
      "2;80012351;PERÙ;0,90;;;;1\r\n");
  runFirstImport(*office.openExchange(Task::ImportCsv, office.pen));
  ASSERT_TRUE(office.passesCheck());

  PluPage page(office.session);
  page.readFiles();
  constexpr int description = 4, price = 5;  // columns
  EXPECT_EQ(cell(*page.grid, 1, description), "CAFFÈ 250 G");
  EXPECT_EQ(cell(*page.grid, 1, price), "3,49");
  EXPECT_EQ(cell(*page.grid, 2, description), "PERÙ");

  const QStringList loaded = loadedPlu(office);
  EXPECT_EQ(loaded.filter("8001234567897").filter("CAFFÈ 250 G").filter("3,49").size(), 1);
  EXPECT_EQ(loaded.filter("80012351").size(), 1);
}

TEST(PluImport, ReportsWhatItHasTakenAndWhyItHasRefusedALine) {
  Office office("VELMORA 4200");
  office.writeArticles(
      "\xEF\xBB\xBFTipo;Codice;Descrizione;Prezzo 1;Prezzo 2;Prezzo 3;Prezzo 4;Reparto\r\n"
      "1;8001234567897;CAFFÈ 250 G;3.49;;;;2\r\n"
      "1;8,00123E+12;ZUCCHERO;1,10;;;;1\r\n"  // refused: the spreadsheet took the code for a number
      "2;80012340;\"TÈ; VERDE\";2;;;;1\r\n"   // refused: the description is in quotes
      "2;80012351;PERÙ;0,90;;;;1\r\n");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  const QStringList report = runFirstImport(*window);
  for (const QString& line :
       QStringList{"       " + QDir::toNativeSeparators(office.pen + "/articoli.csv"), "       ROSSI",
                   office.text(pluAtStart) + "0", office.text(wrongCode) + " 3 : 8,00123E+12",
                   office.text(refusedLines) + " 2", office.text(appendedPlu) + " 2", office.text(seeRefusalsAbove)})
    EXPECT_TRUE(report.contains(line)) << line.toStdString();
  EXPECT_EQ(window->countEdit->text(), "2") << "the window shows another number of imported lines";
}

TEST(PluImport, TellsInTheHistoryHowManyPlusThereAre) {
  Office office;
  importList(office, "6;ABC;A\n6;BCD;B\n");
  for (const QString& line : QStringList{"Import DB da file ", office.text(totalPlu) + " 2"})
    EXPECT_TRUE(office.history().contains(line)) << line.toStdString();
}

// Before the first PLUs of a configuration are imported, a window asks for their format. Here the user chooses the
// length of their descriptions in it.
TEST(PluImport, GivesTheFirstPlusTheFormatThatTheUserChooses) {
  Office office("VELMORA 4200");
  office.writeArticles("6;ABC;A\n");
  constexpr int chosenLength = 20;
  runFirstImport(*office.openExchange(Task::ImportCsv, office.pen), chosenLength);
  constexpr int descriptionLength = 2;  // the format number
  EXPECT_EQ(PluFiles(office.configuration()).format().formatNumberAt(descriptionLength), chosenLength);
}

// The history gets a line that begins with the chosen length of the descriptions, 20, and the number of price lists.
// The user has left the latter at 4, as in the default configuration.
TEST(PluImport, NotesTheChosenFormatInTheHistory) {
  Office office("VELMORA 4200");
  office.writeArticles("6;ABC;A\n");
  constexpr int chosenLength = 20;
  runFirstImport(*office.openExchange(Task::ImportCsv, office.pen), chosenLength);
  EXPECT_TRUE(office.history().contains(office.text(formatSaved)));
  EXPECT_TRUE(office.history().contains(":  20;4;"));
}

// The second list has a new price for the article of the first one. A line has the type of the code, the code, the
// name, four prices and the department. loadedPlu() gives what a new register holds after the configuration has been
// loaded into it.
TEST(PluImport, ReplacesAPluOnlyIfTheUserWantsIt) {
  Office office("VELMORA 4200");
  office.writeArticles("1;8001234567897;CAFFÈ 250 G;3,49;;;;2\n");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  runFirstImport(*window);
  const auto price = [&office] { return PluFiles(office.configuration()).plu(1).texts[pluField::price]; };

  office.writeArticles("1;8001234567897;;3,99\n");
  EXPECT_TRUE(runImport(*window).contains(office.text(existingPlu) + " 1"));
  EXPECT_EQ(price(), "3,49");

  window->replaceBox->setChecked(true);
  EXPECT_TRUE(runImport(*window).contains(office.text(replacedPlu) + " 1"));
  EXPECT_EQ(price(), "3,99");
  EXPECT_EQ(loadedPlu(office).filter("8001234567897").filter("CAFFÈ 250 G").filter("3,99").size(), 1)
      << "a register does not get the PLU with its new price";
}

// A configuration whose PLUs have something in every field.
class Assortment : public Office {
 public:
  using Office::Office;

  void fill(int pluList) {
    PluFiles files(configuration());
    for (int number = 1; number <= pluList; ++number)
      files.setPlu(number,
                   {.key = {"1", codeOf(number)},
                    .texts = {"ARTICOLO " + QString::number(number), "1,50", "2,50", "3,50", "4,50", "2", "1", "1", "1",
                              "90,00", "0,10", "1", "0,05", importsStock(session) ? "25" : "", "1", "2", "1", "3"}});
    files.saveWithNewStamp(session);
  }

  static QString codeOf(int number) { return QString::number(8'000'000'000'000 + number); }

  QStringList pluList() const {
    const PluFiles files(configuration());
    QStringList lines;
    for (int number = 1; number <= files.recordCount(); ++number) {
      const Plu plu = files.plu(number);
      lines += plu.key.type + ';' + plu.key.code + ';' + plu.texts.join(u';');
    }
    return lines;
  }
};

// A configuration with a thousand PLUs, ARTICOLO 1 and so on, which all cost 1,50 and have something in every field.
class FullAssortment : public ::testing::TestWithParam<const char*> {
 protected:
  FullAssortment() { office.fill(articles); }

  // A list with a line for each PLU.
  static QByteArray listOf(const std::function<QByteArray(int number, const QByteArray& code)>& line) {
    QByteArray list;
    for (int number = 1; number <= articles; ++number)
      list += line(number, Assortment::codeOf(number).toLatin1());
    return list;
  }

  static constexpr int articles = 1000;
  Assortment office{
      GetParam(), common::modelHas(QString(GetParam()), common::International) ? Language::English : Language::Italian};
};

INSTANTIATE_TEST_SUITE_P(Models, FullAssortment, ::testing::Values("VELMORA 4200", "VELMORA 4200I"),
                         [](const auto& model) { return QString(model.param).remove(' ').toStdString(); });

// The configuration has a thousand PLUs, which all cost 1,50 and have something in every field. The list has a line for
// each, with the type of the code, the code, no name and a new price.
TEST_P(FullAssortment, ChangesNothingButThePricesThatASpreadsheetHas) {
  QStringList expected = office.pluList();
  const QByteArray list = listOf([](int, const QByteArray& code) { return "1;" + code + ";;1,75\r\n"; });
  EXPECT_EQ(countsOf(importReplacing(office, list)), "0 added, 1000 replaced, 0 kept, 1000 in all");
  EXPECT_EQ(office.pluList(), expected.replaceInStrings(";1,50;", ";1,75;"));
  EXPECT_TRUE(office.passesCheck());
}

// The configuration has a thousand PLUs, which all cost 1,50 and have something in every field. The list has a line for
// each. It comes from a till, which fills each column up to its width with blanks.
TEST_P(FullAssortment, ChangesNothingButThePricesThatATillsListHas) {
  QStringList expected = office.pluList();
  const QByteArray list = listOf([](int, const QByteArray& code) {
    const QByteArray type = "1 ", noName(24, ' '), price = "    1,80";
    return type + ';' + code.leftJustified(20) + ';' + noName + ';' + price + "\r\n";
  });
  EXPECT_EQ(countsOf(importReplacing(office, list)), "0 added, 1000 replaced, 0 kept, 1000 in all");
  EXPECT_EQ(office.pluList(), expected.replaceInStrings(";1,50;", ";1,80;"));
  EXPECT_TRUE(office.passesCheck());
}

// The configuration has a thousand PLUs, called ARTICOLO 1 and so on, and the list renames them to TÈ 1 and so on. In
// the third line, the name ends in the middle of a letter: "È" has two bytes in UTF-8, C3 and 88. This line is refused.
TEST_P(FullAssortment, ChangesEveryNameButOneThatEndsInHalfALetter) {
  const QStringList before = office.pluList();
  constexpr int cutName = 3;
  const QByteArray list = listOf([](int number, const QByteArray& code) {
    const QByteArray name = "TÈ " + QByteArray::number(number);
    return "1;" + code + ';' + (number == cutName ? QByteArray("CAFF\xC3;9,99") : name) + '\n';
  });
  const QString refusalOfLine3 = office.text(wrongCharacter) + " 3";
  EXPECT_EQ(importReplacing(office, list).refusals, QStringList{refusalOfLine3});

  QStringList expected = before;
  expected.replaceInStrings("ARTICOLO", "TÈ");
  expected[cutName - 1] = before[cutName - 1];
  EXPECT_EQ(office.pluList(), expected);
  EXPECT_TRUE(office.passesCheck());
}

// Many programs fill the columns that they do not know with 0, and a register sells nothing without a department. The
// configuration has two PLUs with the codes in the list, both for 1,50.
TEST(PluImport, KeepsAStoredNameOrDepartmentWhereTheListsIsInvalid) {
  Assortment office("VELMORA 4200");
  office.fill(2);
  QStringList expected = office.pluList();
  const int lastDepartment = formatFromFile(office.session, departments).counts.front();
  const QString list =
      "Tipo;Codice;Descrizione;Prezzo 1;Prezzo 2;Prezzo 3;Prezzo 4;Reparto\n"
      "1;8000000000001;;1,75;;;;0\n"
      "1;8000000000002;TOTALE;1,75;;;;%1\n";  // a word that the register reserves
  importReplacing(office, list.arg(lastDepartment + 1).toLatin1());
  EXPECT_EQ(office.pluList(), expected.replaceInStrings(";1,50;", ";1,75;")) << "more than the prices has changed";
}

// The configuration has PLUs with the codes from 8000000000001 to 8000000000019. The list changes two of them, but
// neither of its departments exists, and the register reserves the word TOTALE.
TEST(PluImport, SaysWhichInvalidNamesAndDepartmentsItHasNotTaken) {
  Assortment office("VELMORA 4200");
  office.fill(19);
  const int lastDepartment = formatFromFile(office.session, departments).counts.front();
  const QString list =
      "Tipo;Codice;Descrizione;Prezzo 1;Prezzo 2;Prezzo 3;Prezzo 4;Reparto\n"
      "1;8000000000002;;1,75;;;;0\n"
      "1;8000000000019;TOTALE;1,75;;;;%1\n";
  const ImportResult result = importReplacing(office, list.arg(lastDepartment + 1).toLatin1());
  const QString nameReserved = office.text(words::description) + " : Scritta TOTALE.";
  const QString noSuchDepartment =
      office.text(departmentLink) + " : " + office.text(reasons::outOfRange) + QString(" (1 - %1)").arg(lastDepartment);
  EXPECT_EQ(result.warnings,
            (QStringList{office.text(storedValueStays), "  " + nameReserved + " : 1 PLU (8000000000019)",
                         "  " + noSuchDepartment + " : 2 PLU (8000000000002, 8000000000019)"}));
}

// Each model lacks some letters. A name with such a letter is taken all the same, for a new PLU as well as for a stored
// one: a stored PLU with its old name at the price of something else would be worse than a letter that is missing on
// the receipt.
TEST(PluImport, TakesANameThatTheModelDoesNotPrintWhole) {
  for (const auto& [model, letters] : {std::pair("VELMORA 240", "È€"), {"VELMORA 4200", "€"}}) {  // that it lacks
    for (const bool isNew : {false, true}) {
      SCOPED_TRACE(std::string(model) + (isNew ? ", a new PLU" : ", a stored PLU"));
      Assortment office(model);
      office.fill(isNew ? 0 : 2);
      const ImportResult result =
          importReplacing(office, "1;8000000000002;CAFFÈ 5 €;4,90;;;;1\n1;8000000000019;TÈ VERDE €;1,10;;;;1\n");
      EXPECT_EQ(result.warnings,
                QStringList{office.text(notPrinted) + ' ' + letters + " : 2 PLU (8000000000002, 8000000000019)"});
      EXPECT_TRUE(office.pluList().join(u'\n').contains("1;8000000000002;CAFFÈ 5 €;4,90;"));
      EXPECT_EQ(loadedPlu(office).filter("CAFFÈ 5 €;4,90").size(), 1) << "a register does not get the PLU";
    }
  }
}

// The list brings two new articles, each of them twice. Its columns are the type of the code, the code, the name, four
// prices and the department. The user can want a list to replace what is there. Then an article's second line replaces
// what its first line brought. Otherwise the second line changes nothing.
TEST(PluImport, TakesALineForTheArticleThatAnEarlierOneBrought) {
  const QByteArray list =
      "1;8000000000019;PANE;1,00;;;;2\n"
      "1;8000000000019 ;;1,20\n"  // blanks behind a code do not count
      "6;AB;SALE;2\n"
      "6;AB  ;PEPE;3\n";
  const struct {
    bool replaces;
    const char *counts, *bread, *spice;
  } cases[] = {
      {false, "2 added, 0 replaced, 2 kept, 3 in all", "8000000000019;PANE;1,00", "AB;SALE;2"},
      {true, "2 added, 2 replaced, 0 kept, 3 in all", "8000000000019;PANE;1,20", "AB;PEPE;3"},
  };
  for (const auto& [replaces, counts, bread, spice] : cases) {
    SCOPED_TRACE(replaces ? "the list replaces" : "the list does not replace");
    Assortment office("VELMORA 4200");
    office.fill(1);  // with an article that the list does not have
    const ImportResult result = importList(office, list, replaces);
    EXPECT_EQ(countsOf(result), counts);
    EXPECT_TRUE(result.warnings.contains(office.text(codesRepeated) + " 2 (riga 2: 8000000000019, riga 4: AB)"));
    EXPECT_EQ(office.pluList().filter(bread).size(), 1);
    EXPECT_EQ(office.pluList().filter(spice).size(), 1);
    EXPECT_EQ(loadedPlu(office).filter("8000000000019").size(), 1) << "a register does not get the article once";
  }
}

// Twins have the same code but for blanks at its end. The register sells the one without; where all have blanks, the
// import removes them.
TEST(PluImport, ReplacesOfTwinsTheOneThatTheRegisterSells) {
  Assortment office("VELMORA 4200");
  PluFiles files(office.configuration());
  const QStringList texts = QStringList{"PANE", "1,50"} + QStringList(16);
  for (const char* const code : {"8000000000001 ", "8000000000001", "8000000000001  ", "8000000000002 "})
    files.setPlu(files.recordCount() + 1, {.key = {"1", code}, .texts = texts});
  files.saveWithNewStamp(office.session);
  EXPECT_EQ(importReplacing(office, "1;8000000000001;;2,00\n1;8000000000002;;3,00\n").replacedCount, 2);
  QStringList stored;
  for (const QString& line : office.pluList())
    stored += line.section(u';', 1, 3);
  EXPECT_EQ(stored, (QStringList{"8000000000001 ;PANE;1,50", "8000000000001;PANE;2,00", "8000000000001  ;PANE;1,50",
                                 "8000000000002;PANE;3,00"}));
}

// The configuration has two PLUs with the codes in the list. Behind the code of the first PLU stand two blanks. A
// bar-code reader delivers a code without blanks and would not find this PLU. So the import removes the blanks, though
// it changes nothing else.
TEST(PluImport, MakesACodeWithBlanksReadableAlsoWhereItReplacesNothing) {
  Assortment office("VELMORA 4200");
  office.fill(2);
  const QStringList before = office.pluList();
  PluFiles files(office.configuration());
  Plu withBlanks = files.plu(1);
  withBlanks.key.code += "  ";
  files.setPlu(1, withBlanks);
  files.saveWithNewStamp(office.session);
  ASSERT_NE(office.pluList(), before);
  EXPECT_EQ(importList(office, "1;8000000000001;NUOVO;2,00\n1;8000000000002;NUOVO;2,00\n").skippedCount, 2);
  EXPECT_EQ(office.pluList(), before);
}

// A register with push buttons, one with a touch screen, and one that is sold abroad.
constexpr const char* differentModels[] = {"VELMORA 240", "VELMORA 4200", "VELMORA 4200I"};

// The configuration has two PLUs with the codes 8000000000001 and 8000000000002, and the first is deleted. The list has
// the type of the code, the code, the name, the first of four prices, and the department.
TEST(PluImport, PutsANewPluInThePlaceOfADeletedOneOfItsCode) {
  for (const char* const model : differentModels) {
    SCOPED_TRACE(model);
    Assortment office(model);
    office.fill(2);
    const QString second = office.pluList()[1];
    deletePlu(office, 1);
    EXPECT_EQ(countsOf(importList(office, "1;8000000000001;NUOVO;2,00;;;;1\n")),
              "1 added, 0 replaced, 0 kept, 2 in all");
    EXPECT_FALSE(PluFiles(office.configuration()).isDeleted(1));
    const QString onlyWhatTheListTells = "1;8000000000001;NUOVO;2,00;;;;1" + QString(12, u';');
    EXPECT_EQ(office.pluList(), (QStringList{onlyWhatTheListTells, second}));
  }
}

// The configuration has two PLUs with the codes 8000000000001 and 8000000000002. The first has no name and is deleted.
// The list has the type of the code, the code, no name, the first of four prices, and the department. The user must
// learn that the PLU is back and has no name.
TEST(PluImport, BringsADeletedPluBackWithItsOtherFieldsWhereTheListReplaces) {
  for (const char* const model : differentModels) {
    SCOPED_TRACE(model);
    Assortment office(model);
    office.fill(2);
    PluFiles files(office.configuration());
    Plu deleted = files.plu(1);
    deleted.deleted = true;
    deleted.texts[pluField::description].clear();
    files.save(office.session, {{1, deleted}});
    const QStringList before = office.pluList();
    const ImportResult result = importReplacing(office, "1;8000000000001;;2,00;;;;1\n");
    EXPECT_EQ(countsOf(result), "0 added, 1 replaced, 0 kept, 2 in all");
    const QString name = office.text(words::description);
    EXPECT_EQ(result.warnings.filter(name), QStringList("  " + name + " : 1 PLU (8000000000001)"));
    EXPECT_FALSE(PluFiles(office.configuration()).isDeleted(1));
    const QString otherPrices = before[0].section(u';', 4, 6);
    const QString fieldsBehindTheDepartment = before[0].section(u';', 8);
    EXPECT_EQ(office.pluList(),
              (QStringList{"1;8000000000001;;2,00;" + otherPrices + ";1;" + fieldsBehindTheDepartment, before[1]}));
  }
}

// A new PLU should have a name, and a department that exists. The remarks name the PLUs that do not.
TEST(PluImport, TellsWhatNewPlusLack) {
  Office office;
  const auto article = [](const QByteArray& code, const QByteArray& name, const QByteArray& department) {
    const QByteArray type = "6", price = "1,50";
    return type + ';' + code + ';' + name + ';' + price + ";;;;" + department + '\n';
  };
  const int lastDepartment = formatFromFile(office.session, departments).counts.front();
  const QByteArray list = article("GOOD", "UNO", QByteArray::number(lastDepartment)) + article("NONAME", "", "1") +
                          article("NODEPARTMENT", "TRE", "") +
                          article("BADDEPARTMENT", "QUATTRO", QByteArray::number(lastDepartment + 1));
  EXPECT_EQ(importList(office, list).warnings,
            (QStringList{office.text(newAndIncomplete), "  " + office.text(words::description) + " : 1 PLU (NONAME)",
                         "  " + office.text(departmentLink) + " : 1 PLU (NODEPARTMENT)",
                         "  " + office.text(departmentLink) + " : " + office.text(reasons::outOfRange) +
                             QString(" (1 - %1) : 1 PLU (BADDEPARTMENT)").arg(lastDepartment)}));
}

// The list has the type of the code, the code, the name, and the first of four prices. The department would follow
// them. A new PLU needs it, a stored one has it.
TEST(PluImport, MissesNothingInALineThatOnlyBringsANewPrice) {
  Office office;
  const QByteArray withoutDepartment = "6;ABC;PANE;1\n", onlyANewPrice = "6;ABC;;2\n";
  const QString departmentMissing = "  " + office.text(departmentLink) + " : 1 PLU (ABC)";
  EXPECT_EQ(importList(office, withoutDepartment).warnings,
            (QStringList{office.text(newAndIncomplete), departmentMissing}));
  EXPECT_EQ(importReplacing(office, onlyANewPrice).warnings, QStringList());
}

// A record has all fields at fixed places, filled up to their widths, and behind a code the mark B4. Field 13 is the
// stock. International models such as the VELMORA 4200I import it too, but into another file.
TEST(PluImport, WritesARecordForEachLine) {
  const auto field = [](const char* text, int width) { return QByteArray(text).leftJustified(width); };
  const QByteArray prices = field("1", 16) + field("2", 16) + field("3", 16) + field("4", 16);
  const QByteArray department = field("5", 3), logo = field("6", 3), promotionNumber = field("7", 3);
  const QByteArray flags = field("8", 8), halo = field("9", 12), lalo = field("10", 12);
  const QByteArray promotionType = field("11", 16), recyclingFee = field("12", 16);
  const QByteArray noDiscounts = field("", 6), notDeleted = "0";
  const auto record = [&](const char* code) {
    return field("NOME", 24) + field(code, 40) + "6 " + prices + flags + logo + promotionNumber + department + halo +
           lalo + promotionType + recyclingFee + noDiscounts + notDeleted;
  };
  const QByteArray fields = ";NOME;1;2;3;4;5;6;7;8;9;10;11;12;13;ignored\n";
  for (const char* const model : {"VELMORA 4200I", "VELMORA 4200"}) {
    SCOPED_TRACE(model);
    Office office(model);
    EXPECT_EQ(importList(office, "6;AB " + fields + "6;AC" + fields).addedCount, 2);
    const QByteArray pluList = filesOf(office.configuration()).at("DESCR.PEX");
    EXPECT_EQ(pluList.mid(barCodePlu.recordOffset(1)), record("AB\xB4") + record("AC\xB4"));
    EXPECT_TRUE(office.passesCheck());
  }
}

TEST(PluImport, WritesTheFilesVersionAndTheNumberOfPlusIntoItsHeader) {
  constexpr Location version{44, 2}, count = pluHeader::pluCount;
  for (const char* const model : {"VELMORA 4200I", "VELMORA 4200"}) {
    SCOPED_TRACE(model);
    Office office(model);
    importList(office, "6;AB;NOME\n6;AC;NOME\n");
    const QByteArray pluList = filesOf(office.configuration()).at("DESCR.PEX");
    EXPECT_EQ(pluList.mid(version.offset, version.width), "02");
    EXPECT_EQ(pluList.mid(count.offset, count.width), "2     ");
  }
}

// A list with one article, of which it only tells the name and the stock.
QByteArray listWithStock(const QByteArray& stock) {
  const QByteArray fieldsBetween(12, ';');
  return "6;AB;NOME;" + fieldsBetween + stock + '\n';
}

// A record of the side file Descr.PE1 begins with the stock.
TEST(PluImport, WritesTheStockForInternationalModelsOnly) {
  constexpr int stockWidth = 12;
  for (const auto& [model, isInternational] : {std::pair("VELMORA 4200I", true), {"VELMORA 4200", false}}) {
    SCOPED_TRACE(model);
    Office office(model);
    const QByteArray before = filesOf(office.configuration()).at("DESCR.PE1");
    const QByteArray stock = "25";
    importList(office, listWithStock(stock));
    const QByteArray after = filesOf(office.configuration()).at("DESCR.PE1");
    if (isInternational)
      EXPECT_EQ(after.mid(barCodePlu.recordOffset(1), stockWidth), stock.leftJustified(stockWidth));
    else
      EXPECT_EQ(after, before);
    EXPECT_TRUE(office.passesCheck());
  }
}

// Before the first import, the user chooses how many digits the stock has, 0 for no stock. Where the program speaks
// Italian, an upload sends the stock only if the file of the PLUs says that there is one.
TEST(PluImport, KeepsTheStockInTheFormatIfItWasChosen) {
  for (const int chosenDigits : {0, 6}) {
    SCOPED_TRACE(chosenDigits);
    Office office("VELMORA 4200I");
    Format format = PluFiles(office.configuration()).format();
    int& digitsOfStock = format.formatNumbers.back();
    digitsOfStock = chosenDigits;
    importPlu(office.session, {.path = office.writeArticles(listWithStock("25")), .format = format});
    EXPECT_EQ(PluFiles(office.configuration()).formatHasStock(), chosenDigits > 0);
  }
}

// The code of a Data-Matrix PLU, type 15, stands in the side file Descr.PE1, and ten dashes in its place in Descr.PEX.
// Behind a code comes the mark B4.
TEST(PluImport, WritesLongCodesIntoTheSideFile) {
  Office office;
  ASSERT_FALSE(platform::fileExists(office.configuration() + "/Descr.PE1"));
  const QByteArray longCode(61, 'X');
  importList(office, "15;" + longCode + ";A\n");
  const Files files = filesOf(office.configuration());
  const qsizetype record = barCodePlu.recordOffset(1);
  constexpr int codeInRecord = 24, codeInSideRecord = 12;
  const QByteArray codeIsInSideFile = "----------\xB4 ";
  EXPECT_EQ(files.at("DESCR.PEX").mid(record + codeInRecord, codeIsInSideFile.size()), codeIsInSideFile);
  EXPECT_EQ(files.at("DESCR.PE1").mid(record + codeInSideRecord, longCode.size() + 2), longCode + "\xB4 ");
}

// Two codes of type 15, Data Matrix, differ in their 61st character.
TEST(PluImport, FindsLongCodesAgainByAllOfTheirCharacters) {
  Office office;
  const QByteArray beginning = "15;" + QByteArray(60, 'X');
  importList(office, beginning + "1;A\n");
  const ImportResult result = importList(office, beginning + "1;B\n" + beginning + "2;C\n");
  EXPECT_EQ(countsOf(result), "1 added, 0 replaced, 1 kept, 2 in all");
  EXPECT_EQ(PluFiles(office.configuration()).plu(1).texts[pluField::description], "A");
}

TEST(PluImport, TakesTheSameCodeOfAnotherTypeForAnotherPlu) {
  Office office;
  const QByteArray code39 = "6;ABC;A\n", dataMatrix = "15;ABC;B\n";
  importList(office, code39);
  EXPECT_EQ(countsOf(importList(office, dataMatrix)), "1 added, 0 replaced, 0 kept, 2 in all");
}

// The register takes 18 characters. The list has the type of the code, the code, the description, four empty prices and
// the department.
TEST(PluImport, CutsADescriptionToWhatTheRegisterTakes) {
  Office office;
  constexpr int longest = 18;
  const QByteArray description = "12345678901234567890";
  EXPECT_EQ(importList(office, "6;ABC;" + description + ";;;;;1\n").warnings,
            QStringList{office.text(descriptionsCut) + " 1 (ABC)"});
  EXPECT_EQ(PluFiles(office.configuration()).plu(1).texts[pluField::description],
            QString::fromLatin1(description.first(longest)));
}

// Copies the only PLU of a configuration.
void fillUpTo(const Office& office, int count) {
  auto file = platform::RecordFile::load(office.configuration() + "/Descr.PEX");
  const QByteArray plu = file.at(barCodePlu.recordOffset(1), pluRecordLength).bytes();
  file.setAt(barCodePlu.recordOffset(2), platform::Record(plu.repeated(count - 1)));
  file.setAt(pluHeader::pluCount.offset, platform::Record(QByteArray::number(count) + ' '));
  updateChecksum(file, datafiles::barCodePlu.defaultStampOffset);
  file.save();
}

// A configuration has room for 50,000 PLUs, and here for one more. The import ends at the line that has no room, though
// the PLU of the next line is there already.
TEST(PluImport, StopsAtTheLimit) {
  Office office;
  importList(office, "6;OLD;A\n");
  constexpr int mostPlu = 50'000;
  fillUpTo(office, mostPlu - 1);

  office.writeArticles(
      "6;NEW1;B\n"  // takes the last place
      "6;OLD;C\n"
      "6;NEW2;D\n"  // has no room
      "6;OLD;E\n");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  window->replaceBox->setChecked(true);
  expectBox(office.text(makeRoom));
  const QStringList report = runImport(*window);
  EXPECT_TRUE(report.contains(office.text(totalPlu) + " 50000"));
  EXPECT_TRUE(report.contains(office.text(limitIsReached)));
  EXPECT_EQ(PluFiles(office.configuration()).plu(1).texts[pluField::description], "C")
      << "nothing is taken from NEW2 on, which has no room";
  EXPECT_TRUE(office.history().endsWith(office.text(words::limitReached)));
}

// The same heading and two articles, in each form of CSV that a spreadsheet may save.
TEST(PluImport, TakesEachFormOfCsvThatASpreadsheetSaves) {
  const QString rows = "Tipo;Codice;Descrizione;Prezzo\r\n1;8001234567897;CAFFÈ;3,49\r\n2;96385074;TÈ;2\r\n;;;\r\n";
  const std::pair<const char*, QByteArray> forms[] = {
      {"CSV", rows.toLatin1()},
      {"CSV UTF-8", "\xEF\xBB\xBF" + rows.toUtf8()},
      {"CSV UTF-8 without a mark", rows.toUtf8()},
      {"CSV of a Macintosh", QString(rows).replace("\r\n", "\r").toLatin1()},
      {"CSV of Unix", QString(rows).remove(u'\r').toUtf8()},
  };
  for (const auto& [form, content] : forms) {
    SCOPED_TRACE(form);
    Office office("VELMORA 4200");
    importList(office, "6;OLD;A\n");  // the first PLU, so that no window asks for the format
    office.writeArticles(content);
    const QStringList report = runImport(*office.openExchange(Task::ImportCsv, office.pen));
    EXPECT_TRUE(report.contains("        " + office.text(words::operationCompleted)));
    EXPECT_TRUE(report.contains(office.text(refusedLines) + " 0"));
    const PluFiles files(office.configuration());
    const auto nameAndPrice = [&files](int number) { return files.plu(number).texts.first(2).join(u'|'); };
    EXPECT_EQ(nameAndPrice(2), "CAFFÈ|3,49");
    EXPECT_EQ(nameAndPrice(3), "TÈ|2");
  }
}

// The same heading and two articles, in forms that a spreadsheet may save but the import cannot read.
TEST(PluImport, SaysWhatIsWrongWithAFormThatItCannotRead) {
  const QString rows = "Tipo;Codice;Descrizione;Prezzo\r\n1;8001234567897;CAFFÈ;3,49\r\n2;96385074;TÈ;2\r\n;;;\r\n";
  const auto utf16 = [](const QString& text) {
    return QByteArray("\xFF\xFE") + QByteArray(reinterpret_cast<const char*>(text.utf16()), 2 * text.size());
  };
  const struct {
    const char* form;
    QByteArray content;
    Text reason;
  } forms[] = {
      {"CSV with commas", QString(rows).replace(u',', u'.').replace(u';', u',').toLatin1(), notCsv},
      {"text with tabulators", QString(rows).replace(u';', u'\t').toLatin1(), notCsv},
      {"Unicode text", utf16(QString(rows).replace(u';', u'\t')), notCsv},
      {"workbook", QByteArray("PK\3\4\x14\0\6\0;;", 10), notCsv},
      {"all cells quoted", QString(rows).replace(QRegularExpression("([^;\r\n]+)"), "\"\\1\"").toLatin1(), noValidLine},
      {"codes as numbers",
       QString(rows).replace("8001234567897", "8,00123E+12").replace("2;96385074", "2;9,6E+7").toLatin1(), noValidLine},
      {"no rows", "", fileEmpty},
  };
  for (const auto& [form, content, reason] : forms) {
    SCOPED_TRACE(form);
    Office office("VELMORA 4200");
    importList(office, "6;OLD;A\n");  // the first PLU, so that no window asks for the format
    const Files before = filesOf(office.configuration());
    office.writeArticles(content);
    expectBox(office.text(reason));
    const QStringList report = runImport(*office.openExchange(Task::ImportCsv, office.pen));
    EXPECT_FALSE(report.contains("        " + office.text(words::operationCompleted)));
    EXPECT_EQ(report.back(), ' ' + office.text(words::nothingImported));
    EXPECT_EQ(filesOf(office.configuration()), before);
  }
}

// First the disk is full while the import saves, then the file of the PLUs that are there already is damaged.
TEST(PluImport, SaysWhyItFailsAndChangesNothing) {
  Office office;
  importList(office, "6;OLD;A\n");
  office.writeArticles("6;NEW;B\n");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  const auto expectFailure = [&](const QString& reason) {
    const Files before = filesOf(office.configuration());
    expectBox(reason);
    EXPECT_EQ(runImport(*window).back(), ' ' + office.text(words::nothingImported));
    EXPECT_EQ(filesOf(office.configuration()), before);
  };
  {
    constexpr int diskFull = 61;
    constexpr int whileItSaves = 2;  // which change to the disk fails, counted from 0
    const DiskFullAtChange disk(whileItSaves);
    expectFailure(platform::runTimeErrorDescription(diskFull));
    EXPECT_TRUE(office.trace().contains(QString(" %1 in routine TRANSFDAIMPORT_PLUBCR (R_PLUBCR).").arg(diskFull)));
  }
  damage(office.configuration() + "/Descr.PEX");
  expectFailure(office.text(words::fileDamaged));
}

// A configuration lacks the database of its bar-code PLUs, Descr.PEX. Its side file Descr.PE1 has stayed.
class MissingDatabase : public ::testing::Test {
 protected:
  MissingDatabase() {
    createEmptyValidityFile(office.configuration());
    platform::deleteFile(office.configuration() + "/Descr.PEX");
    platform::writeFile(office.configuration() + "/Descr.PE1", "of other PLUs");
    office.writeArticles("6;AB;NOME\n");
  }

  // Gives the window's report. The user is asked for the format, and leaves the default database's.
  QStringList runImportInDefaultFormat() {
    const Visit<PluFormatWindow> leavesItAsItIs([](PluFormatWindow& format) {
      EXPECT_EQ(format.choiceBoxes[Stock]->currentText(), "6") << "the default database's digits are shown";
    });
    return runImport(*office.openExchange(Task::ImportCsv, office.pen));
  }

  Office office{"VELMORA 4200I", Language::German};
  const QString defaultConfiguration = configurationFolder("Default_Ger_V4100");
};

// The configuration has no bar-code PLUs, Descr.PEX, but still a side file, Descr.PE1, that belonged to others.
TEST_F(MissingDatabase, IsReplacedByThatOfTheDefaultConfiguration) {
  EXPECT_TRUE(runImportInDefaultFormat().contains(office.text(appendedPlu) + " 1"));
  const int header = barCodePlu.filePreambleLength();
  EXPECT_EQ(filesOf(office.configuration())["DESCR.PE1"].first(header),
            filesOf(defaultConfiguration)["DESCR.PE1"].first(header));
  EXPECT_EQ(PluFiles(office.configuration()).model(), office.session.modelName);
  EXPECT_TRUE(office.passesCheck());
}

// The configuration has no database of bar-code PLUs, and gets that of the default configuration. The user has left its
// format as it is.
TEST_F(MissingDatabase, IsMentionedInTheHistoryWithWhatCameInItsPlace) {
  runImportInDefaultFormat();
  EXPECT_TRUE(office.history().contains(office.text(databaseCreated) + " (" + office.text(fromDefault) + ")."));
  EXPECT_TRUE(office.history().contains(office.text(formatKept)));
}

// The configuration has no database of bar-code PLUs, Descr.PEX. An import would then begin with the database of the
// default configuration.
TEST_F(MissingDatabase, EndsTheImportWhereTheDefaultConfigurationLacksItToo) {
  platform::deleteFile(defaultConfiguration + "/Descr.PEX");
  const QStringList report = runImport(*office.openExchange(Task::ImportCsv, office.pen));
  constexpr int heading = 8;  // lines that name the list and the configuration
  EXPECT_EQ(report.mid(heading), (QStringList{office.text(noDefaultDatabase), office.text(cannotBegin), " ",
                                              office.text(words::operationCancelled)}));
}

// The first PLUs of a configuration come into the default database, in the format that the user has chosen. An import
// has prepared both, and begins to write in a moment.
class PreparedImport : public ::testing::Test {
 protected:
  PreparedImport() {
    platform::deleteFile(office.configuration() + "/Descr.PEX");  // so that the default database is needed
    before = filesOf(office.configuration());
    office.writeArticles("6;NEW;B\n");
    window = office.openExchange(Task::ImportCsv, office.pen);
    const Visit<PluFormatWindow> visit([](PluFormatWindow& format) {
      click(format.editButton);
      click(format.saveButton);
    });
    choose(*window->picker->fileList, "articoli.csv");
    window->runButton->click();
  }

  Office office;
  Files before;
  std::unique_ptr<ExchangeWindow> window;
};

// The import has the default database and the user's choice of its format ready, and begins to write in a moment.
TEST_F(PreparedImport, LeavesNothingBehindWhenTheDiskIsFull) {
  {
    constexpr int whileItSaves = 1;  // which change to the disk fails, counted from 0
    const DiskFullAtChange disk(whileItSaves);
    expectBox(office.text(words::nothingImported));
    EXPECT_TRUE(waitFor([this] { return !window->importTimer->isActive(); }));
  }
  EXPECT_EQ(filesOf(office.configuration()), before);
  EXPECT_EQ(office.history(), "");
}

// The import has the default database and the user's choice of its format ready, and begins to write in a moment.
TEST_F(PreparedImport, LeavesNothingBehindWhenTheUserLeavesAtOnce) {
  expectBox(office.text(words::nothingImported));
  window->exitAction->trigger();
  EXPECT_FALSE(window->isVisible());
  EXPECT_FALSE(window->importTimer->isActive()) << "the import begins all the same";
  EXPECT_EQ(filesOf(office.configuration()), before);
  EXPECT_EQ(office.history(), "");
}

TEST(PluImport, KeepsItsReportWhenEscapeIsPressedDuringTheImport) {
  Office office;
  office.writeArticles("6;ABC;SAPONE\n");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  pressEscapeDuring(*window, [&window] { runFirstImport(*window); });
  EXPECT_TRUE(window->isVisible());
}

// An import into a configuration without bar-code PLUs begins with the database of the model's default configuration.
// This model has none.
TEST(PluImport, SaysThatAModelWithoutDefaultConfigurationHasNoDatabase) {
  Office office("VELMORA 4200ITB");
  office.writeArticles("6;NEW;B\n");
  EXPECT_TRUE(
      runImport(*office.openExchange(Task::ImportCsv, office.pen)).contains(office.text(words::notForThisModel)));
  EXPECT_TRUE(filesOf(office.configuration()).empty());
}

// The window for the format of a configuration's first PLUs. The stored format has a right value for each of its boxes,
// unless a test changes one.
class PluFormat : public ::testing::Test {
 protected:
  PluFormat() {
    // Decimals, description, prices, digits, logo, promotion number, department, flags, HALO, LALO, promotion type,
    // recycling fee, four numbers for discounts and mark-ups, stock
    chosen.format.formatNumbers = {2, 16, 4, 8, 1, 0, 8, 8, 8, 8, 0, 0, 0, 0, 0, 0, 0};
    stored(DailySales) = 8;
    stored(DailyQuantity) = 6;
    stored(PeriodicSales) = 8;
  }

  Office office;
  ChosenFormat chosen{.format = emptyFormat(barCodePlu)};

  // What a format keeps for a box of the window.
  static int& valueFor(Choice choice, Format& format) {
    constexpr std::size_t places[] = {1, 2, 3, 6, 11, 5, 16, 0, 1, 32, 33};
    return (choice < DailySales ? format.formatNumbers : format.lengthsOfTotals).at(places[choice]);
  }
  int& stored(Choice choice) { return valueFor(choice, chosen.format); }

  using Entry = std::pair<Choice, const char*>;
  void chooseAndSave(std::initializer_list<Entry> entries) {
    PluFormatWindow window(office.session, nullptr, chosen);
    window.show();
    click(window.editButton);
    for (const auto& [choice, entry] : entries)
      window.choiceBoxes[choice]->setCurrentText(entry);
    click(window.saveButton);
    EXPECT_TRUE(chosen.isConfirmed);
  }
};

TEST_F(PluFormat, IsShownWithTheUsualValuesForWrongOnes) {
  // clang-format off
  const struct {
    Choice choice;
    int value;  // in the stored format
    const char* shown;
    const char* why;
  } boxes[] = {
      {DescriptionLength, 16, "16", "right"},
      {PriceLists,         5, "",   "too many, and no number is usual"},
      {PriceDigits,        8, "8",  "right"},
      {LargestLink,        9, "16", "there is nothing between 8 and 16"},
      {RecyclingFee,       0, "0",  "right"},
      {Promotion,          0, "0",  "right"},
      {Stock,              6, "",   "not offered to this model"},
      {DailySales,        11, "8",  "too many digits"},
      {DailyQuantity,      2, "6",  "too few digits"},
      {PeriodicSales,     12, "8",  "too many digits"},
      {PeriodicQuantity,   0, "0",  "right"},
  };
  // clang-format on
  for (const auto& [choice, value, shown, why] : boxes)
    stored(choice) = value;
  const PluFormatWindow window(office.session, nullptr, chosen);
  EXPECT_EQ(window.choiceBoxes.size(), std::size(boxes));
  for (const auto& [choice, value, shown, why] : boxes)
    EXPECT_EQ(window.choiceBoxes[choice]->currentText(), shown) << "box " << choice << ", " << value << ": " << why;
}

TEST_F(PluFormat, IsOnlyChangedAfterAClickOnEdit) {
  PluFormatWindow window(office.session, nullptr, chosen);
  window.show();
  EXPECT_FALSE(window.choiceBoxes[DescriptionLength]->isEnabled());
  EXPECT_FALSE(window.saveButton->isEnabled());
  click(window.editButton);
  EXPECT_TRUE(window.choiceBoxes[DescriptionLength]->isEnabled());
  EXPECT_TRUE(window.saveButton->isEnabled());
  EXPECT_FALSE(window.editButton->isEnabled());
}

// The program works for the VELMORA 240, which keeps no stock.
TEST_F(PluFormat, HasNoChoiceOfAStockForAModelThatKeepsNone) {
  PluFormatWindow window(office.session, nullptr, chosen);
  window.show();
  click(window.editButton);
  EXPECT_FALSE(window.choiceBoxes[Stock]->isEnabled());
}

// The last Enter leads to no choice, so that the next digit changes none, and to no button, which a blank would press.
TEST_F(PluFormat, IsChosenFromTopToBottomWithEnter) {
  PluFormatWindow window(office.session, nullptr, chosen);
  window.show();
  click(window.editButton);
  for (const char* const entry : {"20", "2"}) {
    QTest::keyClicks(window.focusWidget(), entry);
    QTest::keyClick(window.focusWidget(), Qt::Key_Return);
  }
  EXPECT_EQ(window.choiceBoxes[DescriptionLength]->currentText(), "20");
  EXPECT_EQ(window.choiceBoxes[PriceLists]->currentText(), "2");
  window.choiceBoxes[PeriodicQuantity]->setFocus();
  QTest::keyClick(window.focusWidget(), Qt::Key_Return);
  EXPECT_EQ(qobject_cast<QComboBox*>(window.focusWidget()), nullptr);
  QTest::keyClick(window.focusWidget(), Qt::Key_Tab);
  EXPECT_EQ(window.focusWidget(), window.saveButton);
}

TEST_F(PluFormat, IsNotStoredWhileAValueIsMissing) {
  stored(PriceLists) = 5;  // more than there can be, so that the box is empty
  const Format before = chosen.format;
  PluFormatWindow window(office.session, nullptr, chosen);
  window.show();
  click(window.editButton);
  ASSERT_EQ(window.choiceBoxes[PriceLists]->currentText(), "");
  expectBox(office.text(valueMissing));
  click(window.saveButton);
  EXPECT_EQ(window.focusWidget(), window.choiceBoxes[PriceLists]);
  EXPECT_FALSE(chosen.isConfirmed);
  EXPECT_EQ(chosen.format.formatNumbers, before.formatNumbers);
}

TEST_F(PluFormat, IsStoredWithTheUsersChoices) {
  Format expected = chosen.format;
  valueFor(PriceLists, expected) = 2;
  valueFor(RecyclingFee, expected) = 6;
  valueFor(Promotion, expected) = 1;
  constexpr std::size_t promotionType = 10;  // has no box of its own, but goes with the promotion
  expected.formatNumbers[promotionType] = 1;
  chooseAndSave({{PriceLists, "2"}, {RecyclingFee, "6"}, {Promotion, "1"}});
  EXPECT_EQ(chosen.format.formatNumbers, expected.formatNumbers);
  EXPECT_EQ(chosen.format.lengthsOfTotals, expected.lengthsOfTotals);
}

// The window shows the usual value in place of a wrong one, and stores what it shows.
TEST_F(PluFormat, IsStoredWithTheUsualValuesForWrongOnes) {
  stored(LargestLink) = 9;    // can be 8 or 16
  stored(DailySales) = 11;    // can have 4 to 10 digits, usually 8
  stored(DailyQuantity) = 2;  // can have 3 to 8 digits, usually 6
  stored(Stock) = 6;
  chooseAndSave({});
  EXPECT_EQ(stored(LargestLink), 16);
  EXPECT_EQ(stored(DailySales), 8);
  EXPECT_EQ(stored(DailyQuantity), 6);
  EXPECT_EQ(stored(Stock), 0) << "this model keeps no stock";
}

// The user chooses how many digits the sales of a period have, 0 for no sales, and how many the quantity has.
TEST_F(PluFormat, KeepsNoQuantityOfAPeriodWithoutItsSales) {
  chooseAndSave({{PeriodicSales, "0"}, {PeriodicQuantity, "5"}});
  EXPECT_EQ(stored(PeriodicSales), 0);
  EXPECT_EQ(stored(PeriodicQuantity), 0);
}

// The window gives the import a line for each group of boxes, with what they show from top to bottom. The import writes
// these lines into the history. The last box of the first group, for the stock, is not offered to this model.
TEST_F(PluFormat, HasLinesForTheHistoryWithWhatIsShown) {
  chooseAndSave({{DescriptionLength, "20"},
                 {PriceLists, "2"},
                 {PriceDigits, "7"},
                 {LargestLink, "16"},
                 {RecyclingFee, "6"},
                 {Promotion, "1"},
                 {DailySales, "9"},
                 {DailyQuantity, "5"},
                 {PeriodicSales, "0"},
                 {PeriodicQuantity, "4"}});
  EXPECT_EQ(chosen.descriptiveHistoryLine, "20;2;7;16;6;1;");
  EXPECT_EQ(chosen.dailyHistoryLine, "9;5");
  EXPECT_EQ(chosen.periodicHistoryLine, "0;4");
}

TEST_F(PluFormat, IsNotDroppedWithoutAQuestion) {
  PluFormatWindow window(office.session, nullptr, chosen);
  window.show();
  click(window.editButton);
  window.choiceBoxes[PriceLists]->setCurrentText("2");
  click(window.saveButton);
  window.choiceBoxes[DescriptionLength]->setCurrentText("20");  // after the saving
  expectBox(office.text(words::changesNotSaved), Reply::No);
  window.exitAction->trigger();
  EXPECT_TRUE(window.isVisible());
}

// Lists come into a configuration by the ExchangeWindow, and into a pen drive by the RowImportWindow.
TEST(ImportWindows, AskForAListBeforeTheyImport) {
  Office office;
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  expectBox(office.text(chooseFile));
  click(window->runButton);

  PluList list;
  list.load(office.session);
  RowImportWindow rows(office.session, nullptr, list);
  rows.show();
  expectBox(office.text(chooseFile));
  click(rows.runButton);
}

// Lists come into a configuration by the ExchangeWindow, and into a pen drive by the RowImportWindow. Before the first
// list, a window shows the user's own folder.
TEST(ImportWindows, OpenWhereTheLastListWas) {
  Office office;
  importList(office, "6;OLD;A\n");  // so that no window asks for the format
  {
    ExchangeWindow window(office.session, Task::ImportCsv, nullptr);
    window.show();
    EXPECT_EQ(QDir(window.picker->chosenFolder()), QDir::home());
    window.picker->open(office.pen);
    runImport(window);
  }
  PluList list;
  list.load(office.session);
  RowImportWindow rows(office.session, nullptr, list);
  rows.show();
  EXPECT_EQ(QDir(rows.picker->chosenFolder()), QDir(office.pen));
}

// The user has worked with another program and clicks on the window again.
void comeBackTo(ExchangeWindow& window) {
  QEvent activation(QEvent::WindowActivate);
  QApplication::sendEvent(&window, &activation);
}

TEST(ImportWindows, SeeWhatAnotherProgramCopiesIntoTheirFolder) {
  Office office;
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  EXPECT_EQ(window->picker->fileList->count(), 0);
  office.writeArticles("6;ABC;B\n");
  platform::createNewFolder(office.pen + "/2026");
  comeBackTo(*window);
  EXPECT_EQ(itemsOf(*window->picker->fileList), QStringList{"articoli.csv"});
  EXPECT_FALSE(window->picker->folderTree->findItems("2026", Qt::MatchRecursive).isEmpty());
}

TEST(ImportWindows, KeepTheChosenListWhileTheUserIsInAnotherProgram) {
  Office office;
  importList(office, "6;OLD;A\n");  // so that no window asks for the format
  office.writeArticles("6;ABC;B\n");
  const auto window = office.openExchange(Task::ImportCsv, office.pen);
  choose(*window->picker->fileList, "articoli.csv");
  comeBackTo(*window);
  EXPECT_EQ(window->sourceLabel->text(), "articoli.csv");
  EXPECT_EQ(window->picker->chosenFileName(), "articoli.csv");
  const QStringList linesWithTheList =
      runImport(*window).filter(QDir::toNativeSeparators(office.pen + "/articoli.csv"));
  EXPECT_EQ(linesWithTheList.size(), 1) << "the report does not name the list";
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
  explicit PluPageOfPenDrive(Session& session) : workspace(makeWorkspace(session, nullptr)) {
    workspace->show();
    auto& tabs = dynamic_cast<WorkspaceWindow&>(*workspace);
    tabs.tabs->setCurrentIndex(int(std::ranges::find(tabs.pages, &page) - tabs.pages.begin()));
  }

  // Has the user import a list from the page, and gives the window's report.
  QStringList importArticles(const Office& office, const QByteArray& list) const {
    office.writeArticles(list);
    QStringList report;
    const Visit<RowImportWindow> visit([&office, &report](RowImportWindow& window) {
      window.picker->open(office.pen);
      choose(*window.picker->fileList, "articoli.csv");
      click(window.runButton);
      report = window.reportList->lines();
    });
    click(page.importFileButton);
    return report;
  }

  const std::unique_ptr<platform::Window> workspace;
  PluPage& page = *workspace->findChild<PluPage*>();
};

// The page of the bar-code PLUs shows them in a grid, with a mark for each row. Imported rows are marked like those
// that nobody has changed.
TEST(RowImport, FillsThePenDrivesEmptyGrid) {
  PenOffice office;
  const PluPageOfPenDrive drive(office.session);
  drive.importArticles(office, "1;8001234567897;CAFFÈ 250 G;3.49\n");
  constexpr int mark = 1, description = 4;  // columns
  constexpr auto unchanged = "    --";
  EXPECT_EQ(cell(*drive.page.grid, 1, mark), unchanged);
  EXPECT_EQ(cell(*drive.page.grid, 1, description), "CAFFÈ 250 G");
}

TEST(RowImport, KeepsTheBlankInFrontOfANameButNotTheOneBehind) {
  PenOffice office;
  const PluPageOfPenDrive drive(office.session);
  drive.importArticles(office, "6;ABC; STOCK ;1\n");
  constexpr int description = 4;  // the column
  EXPECT_EQ(cell(*drive.page.grid, 1, description), " STOCK");
}

// The page of the bar-code PLUs has a button that opens the window for the import. There the user imports one article,
// so the drive then has a PLU. `visit` tells what he does in the window, before the click that opens it.
TEST(RowImport, IsOfferedOnlyWhileThePenDriveHasNoPlus) {
  PenOffice office;
  office.writeArticles("6;ABC;SAPONE\n");  // type of the code, code and name
  const PluPageOfPenDrive drive(office.session);
  {
    const Visit<RowImportWindow> visit([&office](RowImportWindow& window) {
      window.picker->open(office.pen);
      choose(*window.picker->fileList, "articoli.csv");
      click(window.runButton);
      EXPECT_FALSE(window.runButton->isEnabled()) << "the user can import a second list";
    });
    click(drive.page.importFileButton);
  }
  EXPECT_FALSE(drive.page.importFileButton->isVisible());
}

// The page of the bar-code PLUs has a button to import a list into the pen drive of a touch register. A configuration
// gets its lists in a window of their own.
TEST(RowImport, IsNotOfferedForAConfiguration) {
  Office office("VELMORA 4200");
  PluPage page(office.session);
  page.readFiles();
  EXPECT_FALSE(page.importFileButton->isVisibleTo(&page));
}

// The PLUs of the pen drive are the lines of a file.
TEST(RowImport, IsWrittenOnlyWhenThePageIsSaved) {
  PenOffice office;
  const PluPageOfPenDrive drive(office.session);
  drive.importArticles(office, "6;ABC;SAPONE;1\n");
  EXPECT_FALSE(drive.page.isSaved());
  EXPECT_TRUE(platform::readLines(office.rows()).isEmpty());
  ASSERT_TRUE(drive.page.writeFiles());
  EXPECT_EQ(platform::readLines(office.rows()).size(), 1);
}

// A line of the drive's file has the type, the code and each field of a PLU. Blanks behind a text and zeros in front of
// the flags are dropped, and flags that the list does not have are 0.
TEST(RowImport, IsWrittenInTheFormOfThePenDrive) {
  PenOffice office;
  const PluPageOfPenDrive drive(office.session);
  drive.importArticles(office, "1;8001234567897;CAFFÈ 250 G;3.49;;;;2\n6;ABC  ; STOCK ;1;;;;1;;;0012\n");
  ASSERT_TRUE(drive.page.writeFiles());
  EXPECT_EQ(platform::readLines(office.rows()),
            (QStringList{"1;8001234567897;CAFFÈ 250 G;3,49;;;;2;;;0;;;;;;", "6;ABC; STOCK;1;;;;1;;;12;;;;;;"}));
}

// This pen drive has no field for the stock. So the import leaves a stock out and reports it, even one that is no
// number.
TEST(RowImport, ReportsRefusedLinesAndWhatThePenDriveCannotHold) {
  PenOffice office;
  const PluPageOfPenDrive drive(office.session);
  const QStringList report = drive.importArticles(office,
                                                  "1;8001234567897;CAFFÈ 250 G;3,49;;;;2\n"
                                                  "1;8,00123E+12;ZUCCHERO;1,10;;;;1\n"   // the code is rounded
                                                  "6;ABC;SAPONE;1;;;;1;;;;;;;;none\n");  // "none": the stock
  EXPECT_EQ(
      report,
      (QStringList{" ", office.text(words::fileToImport), "  " + QDir::toNativeSeparators(office.pen + "/articoli.csv"),
                   " ", office.text(wrongCode) + " 2 : 8,00123E+12", " ", "Plu processati : 3", "Righe scartate : 1",
                   " ", ' ' + office.text(words::doesNotFit), "  Qta. a magazzino : 1 PLU (ABC)"}));
}

TEST(RowImport, RefusesAFileThatIsNoText) {
  PenOffice office;
  const PluPageOfPenDrive drive(office.session);
  const QByteArray inUtf16("1\0;\0", 4);
  expectBox(office.text(notCsv));
  drive.importArticles(office, inUtf16);
  EXPECT_TRUE(drive.page.isSaved()) << "something came in";
}

// The button for the import has its longest caption in Spanish. savePicture() fails where the controls have no room or
// do nothing.
TEST(RowImport, HasRoomForItsButtonInTheWorkspace) {
  for (const Language language : {Language::Italian, Language::Spanish}) {
    PenOffice office(language);
    const PluPageOfPenDrive drive(office.session);
    savePicture(*drive.workspace, "import-workspace", common::languageCode(language));
  }
}

// An import fills a pen drive up to 14,000 articles, and there is room for one more. The list has a heading and three
// articles.
TEST(RowImport, SaysHowManyLinesItLeftOut) {
  PenOffice office;
  constexpr int mostPlu = 14'000;
  platform::writeLines(office.rows(), QStringList(mostPlu - 1, "6;OLD;"));
  PluList list;
  list.load(office.session);
  const QByteArray threeArticles = "Tipo;Codice\n6;A\n6;B\n\n6;C\n";
  const QStringList report = importRows(office.session, office.writeArticles(threeArticles), list);
  EXPECT_EQ(list.count(), mostPlu);
  EXPECT_EQ(report.back(), office.text(linesLeftOut) + " 2");
}

// savePicture() fails where the controls have no room or do nothing. The list gives the reports many kinds of lines.
TEST(ImportWindows, HaveRoomForTheirTextsInEveryLanguage) {
  const QByteArray list =
      "Tipo;Codice;Descrizione;Prezzo\r\n"
      "1;8001234567897;CAFFÈ 250 G;3.49;;;;2\r\n"
      "1;8,00123E+12;ZUCCHERO;1,10;;;;1\r\n"  // refused: the code is rounded
      "2;80012340;\"TÈ; VERDE\";2;;;;1\r\n"   // refused: the name is in quotes
      "2;80012351;PERÙ;0,90;;;;1\r\n"
      "6;ABC;;1,10\r\n"   // without a name or a department
      "6;ABC;;1,20\r\n";  // the same code again
  for (const Language language : common::languages) {
    Office office("VELMORA 4200I", language);
    const QString code = common::languageCode(language);
    office.writeArticles(list);
    const auto window = office.openExchange(Task::ImportCsv, office.pen);
    {
      const Visit<PluFormatWindow> visit([&](PluFormatWindow& format) {
        click(format.editButton);
        savePicture(format, "import-format", code);
      });
      runImport(*window);
    }
    savePicture(*window, "import-plus", code);

    PluList pluList;
    pluList.load(office.session);
    RowImportWindow rows(office.session, nullptr, pluList);
    rows.show();
    rows.picker->open(office.pen);
    choose(*rows.picker->fileList, "articoli.csv");
    click(rows.runButton);
    savePicture(rows, "import-rows", code);
  }
}

// Without its page the help window would be empty.
TEST(ImportWindows, HaveTheirHelpInEveryLanguage) {
  constexpr int aFewLines = 5;  // fewer than any of these pages has
  for (const Language language : common::languages) {
    Office office("VELMORA 4200I", language);
    for (const auto page : {"HelpArchivio.txt", "HelpImpPluBcr.txt", "HelpImpPluBcr1.txt", "HelpCopiaDB.txt"}) {
      HelpWindow help(office.session, page);
      help.show();
      EXPECT_GT(help.lineList->count(), aFewLines) << page << " in " << common::languageCode(language).toStdString();
    }
  }
}

}  // namespace

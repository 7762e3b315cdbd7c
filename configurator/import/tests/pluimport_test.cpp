#include "configurator/import/pluimport.h"

#include "configurator/configurations/validity.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/import/pluformatwindow.h"
#include "configurator/import/rowimportwindow.h"
#include "configurator/import/tests/office.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/workspace/plupage.h"
#include "configurator/workspace/workspacewindow.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::waitFor;

constexpr auto departmentLink = Text{61};
constexpr auto chooseFile = Text{577};
constexpr auto refusedLines = Text{882};
constexpr auto appendedPlus = Text{883};
constexpr auto totalPlus = Text{886};
constexpr auto noValidLine = Text{1485};
constexpr auto notText = Text{1750};

const QByteArray spreadsheet =
    "\xEF\xBB\xBFTipo;Codice;Descrizione;Prezzo\r\n"
    "1;8001234567897;CAFFÈ 250 G;3.49;;;;2\r\n"
    "1;8,00123E+12;ZUCCHERO;1,10;;;;1\r\n"
    "2;80012340;\"TÈ; VERDE\";2;;;;1\r\n"
    "2;80012351;PERÙ;0,90;;;;1\r\n";

QStringList runImport(ExchangeWindow& window) {
  choose(*window.picker->files, "articoli.csv");
  click(window.run);
  EXPECT_TRUE(waitFor([&] { return !window.importTimer->isActive(); }));
  EXPECT_EQ(window.source->text(), "");
  return window.report->lines();
}

ImportResult importList(Office& office, const QByteArray& content, bool replaces = false) {
  return importPlus(office.session, {.path = office.writeArticles(content), .replaces = replaces});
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

QString shown(const PluFormatWindow& window) {
  QStringList texts;
  for (const QComboBox* box : window.choices)
    texts += box->currentText();
  return texts.join(u';');
}

TEST(PluImport, TakesASpreadsheetsListAllTheWayToTheRegister) {
  Office office("VELMORA 4200");
  office.writeArticles(spreadsheet);
  const auto window = office.archive(Task::ImportCsv, office.pen);
  expectBox(office.text(chooseFile));
  click(window->run);
  QStringList report;
  {
    const Visit<PluFormatWindow> visit([](PluFormatWindow& format) {
      click(format.edit);
      format.choices[0]->setCurrentText("20");
      click(format.save);
    });
    report = runImport(*window);
  }
  for (const QString& line :
       QStringList{"       " + QDir::toNativeSeparators(office.pen + "/articoli.csv"), "       ROSSI",
                   office.text(Text{606}) + "0", office.text(Text{1754}) + " 3 : 8,00123E+12",
                   office.text(refusedLines) + " 2", office.text(appendedPlus) + " 2", office.text(Text{887})})
    EXPECT_TRUE(report.contains(line)) << line.toStdString();
  EXPECT_EQ(window->count->text(), "2");
  for (const QString& line :
       QStringList{office.text(Text{1063}), ":  20;4;", "Import DB da file ", office.text(totalPlus) + " 2"})
    EXPECT_TRUE(office.history().contains(line)) << line.toStdString();
  EXPECT_EQ(PluFiles(office.folder()).format().number(2), 20);

  office.writeArticles(";;PANE;1,50\n1;8001234567897;;3,99\n");
  report = runImport(*window);
  EXPECT_TRUE(report.contains(office.text(Text{880}) + " 1") && report.contains(office.text(Text{884}) + " 1"));
  EXPECT_EQ(PluFiles(office.folder()).plu(1).texts[1], "3,49");
  window->replaces->setChecked(true);
  EXPECT_TRUE(runImport(*window).contains(office.text(Text{885}) + " 1"));
  ASSERT_TRUE(office.passesCheck());

  PluPage page(office.session);
  page.read();
  EXPECT_EQ(cell(*page.records, 1, 4) + cell(*page.records, 1, 5) + cell(*page.records, 2, 4), "CAFFÈ 250 G3,99PERÙ");
  EXPECT_FALSE(page.importFile->isVisibleTo(&page));

  const QStringList loaded = loadedPlus(office);
  EXPECT_EQ(loaded.filter("8001234567897").filter("CAFFÈ 250 G").filter("3,99").size(), 1);
  EXPECT_EQ(loaded.filter("80012351").size(), 1);
}

// A configuration whose PLUs have something in every field.
class Assortment : public Office {
 public:
  using Office::Office;

  void fill(int plus) {
    PluFiles files(folder());
    for (int number = 1; number <= plus; ++number)
      files.put(number,
                {.key = {"1", codeOf(number)},
                 .texts = {"ARTICOLO " + QString::number(number), "1,50", "2,50", "3,50", "4,50", "2", "1", "1", "1",
                           "90,00", "0,10", "1", "0,05", importsStock(session) ? "25" : "", "1", "2", "1", "3"}});
    files.saveStamped(session);
  }

  static QString codeOf(int number) { return QString::number(8'000'000'000'000 + number); }

  QStringList plus() const {
    const PluFiles files(folder());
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
    QByteArray prices;   // a spreadsheet's codes and prices
    QByteArray columns;  // a till's export, filled up to the width of its columns
    QByteArray cut = "1;8000000000003;CAFF\xC3;9,99\n";
    for (int number = 1; number <= articles; ++number) {
      const QByteArray code = Assortment::codeOf(number).toLatin1();
      prices += "1;" + code + ";;1,75\r\n";
      columns += "1 ;" + code.leftJustified(20) + ";" + QByteArray(24, ' ') + ";    1,80\r\n";
      if (number != 3)
        cut += "1;" + code + ";T\xC3\x88 " + QByteArray::number(number) + "\n";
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
    EXPECT_EQ(import(cut).refusals, QStringList{office.text(Text{1752}) + " 1"});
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
  const QString list = "1;8000000000001;;1,75;;;;0\n1;8000000000002;TOTALE;1,75;;;;%1\n";
  const int beyond = fileFormat(office.session, departments).counts.front() + 1;
  EXPECT_EQ(importList(office, list.arg(beyond).toLatin1(), true).remarks,
            (QStringList{office.text(Text{1483}) + " 1 (8000000000001)", office.text(Text{1670}),
                         "  " + office.text(words::description) + " : Scritta TOTALE. : 1 (8000000000002)",
                         "  " + office.text(departmentLink) + " : " + office.text(reasons::outOfRange) +
                             QString(" (1 - %1)").arg(beyond - 1) + " : 2 (8000000000001, 8000000000002)"}));
  EXPECT_EQ(office.plus(), expected.replaceInStrings(";1,50;", ";1,75;"));
}

// "PANE" at the price of something else would be worse than a letter that is missing on the receipt.
TEST(PluImport, TakesANameThatTheModelDoesNotPrintWhole) {
  for (const auto& [model, letters] : {std::pair("VELMORA 240", "È€"), {"VELMORA 4200", "€"}}) {
    for (const bool isNew : {false, true}) {
      Assortment office(model);
      office.fill(isNew ? 0 : 2);
      const ImportResult result = importList(
          office, "1;8000000000002;CAFF\xC8 5 \x80;4,90;;;;1\n1;8000000000019;T\xC8 VERDE \x80;1,10;;;;1\n", true);
      EXPECT_EQ(result.remarks,
                QStringList{office.text(Text{1484}) + ' ' + letters + " : 2 (8000000000002, 8000000000019)"});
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
    EXPECT_EQ(std::tuple(result.appended, result.replaced, result.kept, result.total),
              replaces ? std::tuple(2, 2, 0, 3) : std::tuple(2, 0, 2, 3));
    EXPECT_TRUE(result.remarks.contains(office.text(Text{1404}) + " 2 (riga 2: 8000000000019, riga 4: AB)"));
    EXPECT_EQ(office.plus().filter("8000000000019;PANE;" + QString(replaces ? "1,20" : "1,00")).size(), 1);
    EXPECT_EQ(office.plus().filter(replaces ? "AB;PEPE;3" : "AB;SALE;2").size(), 1);
    const QStringList loaded = loadedPlus(office);
    EXPECT_EQ(loaded.filter("8000000000019").size(), 1);
  }
}

TEST(PluImport, ReplacesOfTwinsTheOneThatTheRegisterSells) {
  Assortment office("VELMORA 4200");
  PluFiles files(office.folder());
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

TEST(PluImport, MakesACodeWithBlanksReadableAlsoWhereItReplacesNothing) {
  Assortment office("VELMORA 4200");
  office.fill(2);
  const QStringList before = office.plus();
  PluFiles files(office.folder());
  Plu filled = files.plu(1);
  filled.key.code += "  ";
  files.put(1, filled);
  files.saveStamped(office.session);
  ASSERT_NE(office.plus(), before);
  EXPECT_EQ(importList(office, "1;8000000000001;NUOVO;2,00\n1;8000000000002;NUOVO;2,00\n").kept, 2);
  EXPECT_EQ(office.plus(), before);
}

TEST(PluImport, TakesADeletedPluThatComesBackForANewOne) {
  for (const char* const model : {"VELMORA 4200", "VELMORA 4200I"}) {
    for (const bool replaces : {false, true}) {
      Assortment office(model);
      office.fill(2);
      const QStringList before = office.plus();
      PluFiles files(office.folder());
      Plu gone = files.plu(1);
      gone.deleted = true;
      files.save(office.session, {{1, gone}});
      const ImportResult result = importList(office, "1;8000000000001;NUOVO;2,00;;;;1\n", replaces);
      EXPECT_EQ(std::pair(result.appended, result.replaced), replaces ? std::pair(0, 1) : std::pair(1, 0));
      EXPECT_FALSE(PluFiles(office.folder()).isDeleted(1));
      QString expected = "1;8000000000001;NUOVO;2,00;;;;1" + QString(12, u';');
      if (replaces)
        expected = QString(before[0]).replace("ARTICOLO 1;1,50", "NUOVO;2,00").replace(";4,50;2;", ";4,50;1;");
      EXPECT_EQ(office.plus(), (QStringList{expected, before[1]})) << model;
    }
  }
}

TEST(PluImport, TellsWhatNewPlusLack) {
  Office office;
  const int most = fileFormat(office.session, departments).counts.front();
  const QString list = "6;ABC;UNO;1;;;;%1\n6;BCD;;1;;;;1\n6;CDE;TRE;1\n6;DEF;QUATTRO;1;;;;%2\n";
  const QStringList remarks = importList(office, list.arg(most).arg(most + 1).toLatin1()).remarks;
  EXPECT_EQ(remarks, (QStringList{office.text(Text{1405}), "  " + office.text(words::description) + " : 1 (BCD)",
                                  "  " + office.text(departmentLink) + " : 1 (CDE)",
                                  "  " + office.text(departmentLink) + " : " + office.text(reasons::outOfRange) +
                                      QString(" (1 - %1) : 1 (DEF)").arg(most)}));
  EXPECT_EQ(importList(office, "6;CDE;;2\n", true).remarks, QStringList());
}

TEST(PluImport, WritesTheRecordsAndTheStockOfAnInternationalModel) {
  const QByteArray line = ";NOME;1;2;3;4;5;6;7;8;9;10;11;12;13;ignored\n";
  const auto fill = [](const char* text, int width) { return QByteArray(text).leftJustified(width); };
  const auto record = [&](const char* code) {
    return fill("NOME", 24) + fill(code, 40) + "6 " + fill("1", 16) + fill("2", 16) + fill("3", 16) + fill("4", 16) +
           fill("8", 8) + "6  7  5  " + fill("9", 12) + fill("10", 12) + fill("11", 16) + fill("12", 16) + "      0";
  };
  for (const char* const model : {"VELMORA 4200I", "VELMORA 4200"}) {
    Office office(model);
    const QByteArray side = filesOf(office.folder())["DESCR.PE1"];
    EXPECT_EQ(importList(office, "6;AB " + line + "6;AC" + line).appended, 2);
    Files files = filesOf(office.folder());
    EXPECT_EQ(files["DESCR.PEX"].mid(420), record("AB \xB4") + record("AC\xB4"));
    EXPECT_EQ(files["DESCR.PEX"].mid(44, 2) + files["DESCR.PEX"].mid(175, 6), "022     ");
    if (importsStock(office.session))
      EXPECT_EQ(files["DESCR.PE1"].mid(420, 12), fill("13", 12));
    else
      EXPECT_EQ(files["DESCR.PE1"], side);
    EXPECT_TRUE(office.passesCheck());
  }
}

// Where the program speaks Italian, a load sends the stock only if the file says that it keeps one.
TEST(PluImport, KeepsTheStockThatWasChosen) {
  for (const int digits : {0, 6}) {
    Office office("VELMORA 4200I");
    Format format = PluFiles(office.folder()).format();
    format.numbers.back() = digits;
    importPlus(office.session,
               {.path = office.writeArticles("6;AB;NOME;1;2;3;4;5;6;7;8;9;10;11;12;13\n"), .format = format});
    EXPECT_EQ(PluFiles(office.folder()).keepsStock(), digits > 0);
  }
}

TEST(PluImport, FindsLongCodesAgainAndBringsDeletedPlusBack) {
  Office office;
  const QByteArray longCode = "15;" + QByteArray(60, 'X');
  ASSERT_FALSE(platform::fileExists(office.folder() + "/Descr.PE1"));
  importList(office, longCode + "1;A\n6;ABC;B\n");
  EXPECT_EQ(filesOf(office.folder())["DESCR.PEX"].mid(444, 12), "----------\xB4 ");
  EXPECT_EQ(filesOf(office.folder())["DESCR.PE1"].mid(432, 63), QByteArray(60, 'X') + "1\xB4 ");
  PluFiles files(office.folder());
  Plu gone = files.plu(2);
  gone.deleted = true;
  files.save(office.session, {{2, gone}});

  const ImportResult result = importList(office, longCode + "1;C\n" + longCode + "2;D\n6;ABC;E\n15;ABC;F\n");
  EXPECT_EQ(std::tuple(result.kept, result.appended, result.replaced, result.total), std::tuple(1, 3, 0, 4));
  const PluFiles after(office.folder());
  EXPECT_EQ(after.plu(1).texts[0] + after.plu(2).texts[0], "AE");
  EXPECT_FALSE(after.plu(2).deleted);
}

TEST(PluImport, CutsADescriptionToWhatTheRegisterTakes) {
  Office office;
  EXPECT_EQ(importList(office, "6;ABC;12345678901234567890;;;;;1\n").remarks,
            QStringList{office.text(Text{1762}) + " 1"});
  EXPECT_EQ(PluFiles(office.folder()).plu(1).texts[0], "123456789012345678");
}

TEST(PluImport, StopsAtTheLimit) {
  Office office;
  importList(office, "6;OLD;A\n");
  auto file = platform::RecordFile::open(office.folder() + "/Descr.PEX");
  file.setAt(630, platform::Record(file.record(3, 210).bytes().repeated(49'998)));
  file.setAt(175, platform::Record("49999 "));
  seal(file, 408);
  file.save();

  office.writeArticles("6;NEW1;B\n6;OLD;C\n6;NEW2;D\n6;OLD;E\n");
  const auto window = office.archive(Task::ImportCsv, office.pen);
  window->replaces->setChecked(true);
  expectBox(office.text(Text{1039}));
  const QStringList report = runImport(*window);
  EXPECT_TRUE(report.contains(office.text(totalPlus) + " 50000") && report.contains(office.text(Text{889})));
  EXPECT_EQ(PluFiles(office.folder()).plu(1).texts[0], "C");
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
      {"no rows", "", Text{881}},
  };
  for (const auto& [form, content, reason] : forms) {
    SCOPED_TRACE(form);
    Office office("VELMORA 4200");
    importList(office, "6;OLD;A\n");
    const Files before = filesOf(office.folder());
    office.writeArticles(content);
    const auto window = office.archive(Task::ImportCsv, office.pen);
    if (reason.number != 0)
      expectBox(office.text(reason));
    const QStringList report = runImport(*window);
    EXPECT_EQ(report.contains("        " + office.text(words::operationCompleted)), reason.number == 0);
    if (reason.number != 0) {
      EXPECT_EQ(report.back(), ' ' + office.text(words::nothingImported));
      EXPECT_EQ(filesOf(office.folder()), before);
      continue;
    }
    EXPECT_TRUE(report.contains(office.text(refusedLines) + " 0"));
    const PluFiles files(office.folder());
    EXPECT_EQ(files.plu(2).texts.first(2).join(u'|') + files.plu(3).texts.first(2).join(u'|'), "CAFFÈ|3,49TÈ|2");
  }
}

TEST(PluImport, SaysWhenItFailsAndChangesNothing) {
  Office office;
  importList(office, "6;OLD;A\n");
  const auto window = office.archive(Task::ImportCsv, office.pen);
  const auto expectFailure = [&](const QString& reason) {
    const Files before = filesOf(office.folder());
    expectBox(reason);
    EXPECT_EQ(runImport(*window).back(), ' ' + office.text(words::nothingImported));
    EXPECT_EQ(filesOf(office.folder()), before);
  };
  office.writeArticles(QByteArray("PK\3\4\0\0", 6));
  expectFailure(office.text(notText));
  office.writeArticles("6;NEW;B\n");
  {
    const FullDisk disk(2);
    expectFailure(platform::errorDescription(61));
  }
  EXPECT_TRUE(office.trace().contains(" 61 in routine TRANSFDAIMPORT_PLUBCR (R_PLUBCR)."));
  damage(office.folder() + "/Descr.PEX");
  expectFailure(office.text(words::fileDamaged));
}

TEST(PluImport, TakesTheDefaultDatabaseWhereThereIsNone) {
  Office office("VELMORA 4200I", Language::German);
  office.writeArticles("6;AB;NOME\n");
  createValidity(office.folder());
  platform::deleteFile(office.folder() + "/Descr.PEX");
  platform::writeFile(office.folder() + "/Descr.PE1", "of other PLUs");
  const auto window = office.archive(Task::ImportCsv, office.pen);
  {
    const Visit<PluFormatWindow> visit(
        [](PluFormatWindow& format) { EXPECT_EQ(format.choices[6]->currentText(), "6"); });
    EXPECT_TRUE(runImport(*window).contains(office.text(appendedPlus) + " 1"));
  }
  const QString defaults = configurationFolder("Default_Ger_V4100");
  EXPECT_EQ(filesOf(office.folder())["DESCR.PE1"].first(420), filesOf(defaults)["DESCR.PE1"].first(420));
  EXPECT_TRUE(office.history().contains(office.text(Text{1061}) + " (" + office.text(Text{1062}) + ")."));
  EXPECT_TRUE(office.history().contains(office.text(Text{1064})));
  EXPECT_EQ(PluFiles(office.folder()).model(), "VELMORA 4200I");
  EXPECT_TRUE(office.passesCheck());

  for (const QString& folder : {office.folder(), defaults})
    platform::deleteFile(folder + "/Descr.PEX");
  EXPECT_EQ(runImport(*window).mid(8),
            (QStringList{office.text(Text{604}), office.text(Text{605}), " ", office.text(words::operationCancelled)}));
}

TEST(PluImport, LeavesNothingOfItsPreparationWhenItFailsOrIsLeft) {
  Office office;
  office.writeArticles("6;NEW;B\n");
  platform::deleteFile(office.folder() + "/Descr.PEX");
  const Files before = filesOf(office.folder());
  const auto window = office.archive(Task::ImportCsv, office.pen);
  const auto prepare = [&] {
    const Visit<PluFormatWindow> visit([](PluFormatWindow& format) {
      click(format.edit);
      click(format.save);
    });
    choose(*window->picker->files, "articoli.csv");
    window->run->click();
  };
  prepare();
  {
    const FullDisk disk(1);
    expectBox(office.text(words::nothingImported));
    EXPECT_TRUE(waitFor([&] { return !window->importTimer->isActive(); }));
  }
  prepare();
  expectBox(office.text(words::nothingImported));
  window->exit->trigger();
  EXPECT_FALSE(window->isVisible() || window->importTimer->isActive());
  EXPECT_EQ(filesOf(office.folder()), before);
  EXPECT_EQ(office.history(), "");
}

TEST(PluImport, HasNoDatabaseForAModelWithoutDefault) {
  Office office("VELMORA 4200ITB");
  office.writeArticles("6;NEW;B\n");
  EXPECT_TRUE(runImport(*office.archive(Task::ImportCsv, office.pen)).contains(office.text(words::notForThisModel)));
  EXPECT_TRUE(filesOf(office.folder()).empty());
}

TEST(PluFormat, IsShownAndStoredWholeOrNotAtAll) {
  Office office;
  ChosenFormat chosen{.format = emptyFormat(barCodePlus)};
  chosen.format.numbers = {2, 16, 5, 8, 1, 0, 9, 8, 8, 8, 0, 0, 0, 0, 0, 0, 6};
  std::vector<int>& totals = chosen.format.totals;
  totals[0] = 11;
  totals[1] = 2;
  totals[32] = 12;
  const Format before = chosen.format;
  PluFormatWindow window(office.session, nullptr, chosen);
  window.show();
  EXPECT_EQ(shown(window), "16;;8;16;0;0;;8;6;8;0");
  EXPECT_FALSE(window.choices[0]->isEnabled() || window.save->isEnabled());
  click(window.edit);
  EXPECT_FALSE(window.choices[6]->isEnabled() || window.edit->isEnabled());
  expectBox(office.text(Text{1760}));
  click(window.save);
  EXPECT_FALSE(chosen.isSaved);
  EXPECT_EQ(chosen.format.numbers, before.numbers);

  for (const auto& [box, entry] : {std::pair(1, "2"), {4, "6"}, {5, "1"}, {9, "0"}, {10, "5"}})
    window.choices[box]->setCurrentText(entry);
  click(window.save);
  EXPECT_TRUE(chosen.isSaved);
  EXPECT_EQ(chosen.format.numbers, (std::vector{2, 16, 2, 8, 1, 1, 16, 8, 8, 8, 1, 6, 0, 0, 0, 0, 0}));
  EXPECT_EQ((std::array{totals[0], totals[1], totals[32], totals[33]}), (std::array{8, 6, 0, 0}));
  EXPECT_EQ(chosen.descriptive + '|' + chosen.daily + '|' + chosen.periodic, "16;2;8;16;6;1;|8;6|0;5");
  window.choices[0]->setCurrentText("20");
  expectBox(office.text(words::changesNotSaved), Reply::No);
  window.exit->trigger();
  EXPECT_TRUE(window.isVisible());
}

TEST(ImportWindows, OpenWhereTheLastListWasAndSeeWhatIsCopiedThere) {
  Office office;
  importList(office, "6;OLD;A\n");
  platform::deleteFile(office.pen + "/articoli.csv");
  {
    ExchangeWindow window(office.session, Task::ImportCsv, nullptr);
    window.show();
    EXPECT_EQ(QDir(window.picker->folder()), QDir::home());
    window.picker->open(office.pen);
    EXPECT_EQ(window.picker->files->count(), 0);
    office.writeArticles("6;ABC;B\n");
    platform::createFolder(office.pen + "/2026");
    QEvent back(QEvent::WindowActivate);
    QApplication::sendEvent(&window, &back);
    choose(*window.picker->files, "articoli.csv");
    QApplication::sendEvent(&window, &back);
    EXPECT_EQ(window.source->text(), "articoli.csv");
    EXPECT_EQ(window.picker->file(), "articoli.csv");
    EXPECT_FALSE(window.picker->folders->findItems("2026", Qt::MatchRecursive).isEmpty());
    EXPECT_TRUE(runImport(window).contains("       " + QDir::toNativeSeparators(office.pen + "/articoli.csv")));
  }
  PluList list;
  list.read(office.session);
  RowImportWindow rows(office.session, nullptr, list);
  rows.show();
  EXPECT_EQ(QDir(rows.picker->folder()), QDir(office.pen));
}

class PenOffice : public Office {
 public:
  explicit PenOffice(Language language = Language::Italian) : Office("VELMORA 4200", language) {
    session.workFolder = Register("VELMORA 4200").writePenDrive(pen);
    session.workplace = Workplace::PenDrive;
    platform::writeFile(rows(), "");
  }
  QString rows() const { return session.workFolder + "/DbPluDesc.csv"; }
};

TEST(RowImport, FillsThePenDrivesEmptyGridOnce) {
  PenOffice office;
  const std::unique_ptr<platform::Window> workspace(workspaceWithImport(office.session, nullptr));
  workspace->show();
  auto& tabs = dynamic_cast<WorkspaceWindow&>(*workspace);
  PluPage& page = *workspace->findChild<PluPage*>();
  tabs.tabs->setCurrent(int(std::ranges::find(tabs.pages, &page) - tabs.pages.begin()));
  savePicture(*workspace, "import-workspace", "ITA");
  {
    const Visit<RowImportWindow> visit([&](RowImportWindow& window) {
      office.writeArticles(QByteArray("1\0;\0", 4));
      window.picker->open(office.pen);
      expectBox(office.text(chooseFile));
      click(window.run);
      choose(*window.picker->files, "articoli.csv");
      expectBox(office.text(notText));
      click(window.run);
      EXPECT_TRUE(page.isSaved());

      office.writeArticles(spreadsheet + "6;ABC  ; STOCK ;1;;;;1;;;0012;;;;;none\n");
      click(window.run);
      EXPECT_EQ(window.report->lines().mid(2, 1),
                QStringList{"  " + QDir::toNativeSeparators(office.pen + "/articoli.csv")});
      EXPECT_EQ(window.report->lines().mid(6),
                (QStringList{" ", "Plu processati : 5", "Righe scartate : 2", " ", ' ' + office.text(words::doesNotFit),
                             "  Qta. a magazzino : 1 (ABC  )"}));
      EXPECT_FALSE(window.run->isEnabled());
    });
    click(page.importFile);
  }
  EXPECT_FALSE(page.importFile->isVisible());
  EXPECT_EQ(cell(*page.records, 1, 1) + cell(*page.records, 1, 4), "    --CAFFÈ 250 G");
  EXPECT_EQ(cell(*page.records, 3, 4), " STOCK");
  EXPECT_TRUE(platform::readLines(office.rows()).isEmpty());
  EXPECT_FALSE(page.isSaved());
  ASSERT_TRUE(page.write());
  EXPECT_EQ(platform::readLines(office.rows()),
            (QStringList{"1;8001234567897;CAFFÈ 250 G;3,49;;;;2;;;0;;;;;;", "2;80012351;PERÙ;0,90;;;;1;;;0;;;;;;",
                         "6;ABC; STOCK;1;;;;1;;;12;;;;;;"}));
}

TEST(RowImport, HasRoomForItsLongestCaption) {
  PenOffice office(Language::Spanish);
  WorkspaceWindow workspace(office.session, nullptr);
  workspace.show();
  savePicture(workspace, "import-workspace", "ESP");
}

TEST(RowImport, SaysHowManyLinesItLeftOut) {
  PenOffice office;
  platform::writeLines(office.rows(), QStringList(13'999, "6;OLD;"));
  PluList list;
  list.read(office.session);
  const QStringList report = importRows(office.session, office.writeArticles("wrong\n6;A\n6;B\n\n6;C\n"), list);
  EXPECT_EQ(list.count(), 14'000);
  EXPECT_EQ(report.back(), office.text(Text{1759}) + " 2");
}

TEST(ImportWindows, ArePicturedWithTheirHelpInEveryLanguage) {
  for (const Language language : common::languages) {
    Office office("VELMORA 4200I", language);
    const QString code = common::languageCode(language);
    office.writeArticles(spreadsheet + "6;ABC;;1,10\r\n6;ABC;;1,20\r\n");
    const auto window = office.archive(Task::ImportCsv, office.pen);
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

#include "configurator/configurations/validity.h"
#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/records.h"
#include "configurator/import/copywindow.h"
#include "configurator/import/pluimport.h"
#include "configurator/import/tests/office.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

// Fields in the header of a data file.
constexpr qsizetype modelAt = 0, recordCountAt = 46;
constexpr int decimals = 1, descriptionLength = 2, prices = 3;  // format numbers of departments and PLUs

QByteArray departmentRecord(const QStringList& texts) {
  return fileRecord(departments.fields, departments.file.recordLength, Place::File::Main, texts).bytes();
}

// All records of a data file from this one on.
QByteArray recordsFrom(int first, const Database& database, const Files& files) {
  return files.at(database.names.file.fileName().toUpper()).mid(database.positionOf(first));
}

// The open configuration, ROSSI, has two neighbours in the archive: ROSSINI has a Data-Matrix PLU, ten departments and
// VAT rates of its own; BAR has a PLU and no side file.
class Neighbours : public Office {
 public:
  explicit Neighbours(Language language = Language::Italian, const QString& model = "VELMORA 240")
      : Office(model, language) {
    addPlus("BAR", "6;BAR;A\n");
    addPlus("ROSSINI", "15;MATRIX;B\n");
    change(rossini, datafiles::barCodePlus, modelAt, "VELMORA 310");
    change(rossini, datafiles::barCodePlus, datafiles::barCodePlus.stampAt, "12345678");
    change(rossini, datafiles::departments, recordCountAt, "10 ");
    change(rossini, datafiles::departments, departments.positionOf(1), bakery.repeated(50));
    change(rossini, datafiles::vatRates, vatRates.positionOf(1), reducedRate.repeated(9));
  }

  // To a neighbour, which begins as a copy of the open configuration.
  void addPlus(const QString& name, const QByteArray& plus) {
    copyFolder(configuration(), configurationFolder(name));
    session.configurationFolder = configurationFolder(name);
    if (!plus.isEmpty())
      importPlus(session, {.path = writeArticles(plus)});
    session.configurationFolder = configuration();
  }

  static void change(const QString& folder, const DataFile& described, qsizetype place, const QByteArray& bytes) {
    auto file = platform::RecordFile::open(described.pathIn(folder));
    file.setAt(place, platform::Record(bytes));
    seal(file, described.stampAt);
    file.save();
  }
  void setDepartmentFormat(int formatNumber, char value) const {
    change(configuration(), datafiles::departments, 100 + 2 * formatNumber, QByteArray(1, value) + '\0');
  }
  void setRossinisDepartment(int number, const QStringList& texts) const {
    change(rossini, datafiles::departments, departments.positionOf(number), departmentRecord(texts));
  }

  const QByteArray bakery = departmentRecord({"  PANE", "1,50", "2,50", "3,50", "4,50", "7", "", "3"});
  const QByteArray reducedRate =
      fileRecord(vatRates.fields, vatRates.file.recordLength, Place::File::Main, {"RIDOTTA", "5,00", "1"}).bytes();
  const QString rossini = configurationFolder("ROSSINI");
};

// Gives the window's report.
QStringList copyPlus(CopyWindow& window, const QString& source) {
  choose(*window.sources, source);
  click(window.run);
  return window.report->lines();
}

QStringList copyRossinisDatabases(CopyWindow& window) {
  choose(*window.sources, "ROSSINI");
  window.departments->setChecked(true);
  window.vatRates->setChecked(true);
  click(window.run);
  return window.report->lines();
}

TEST(DatabaseCopy, TakesPlusDepartmentsAndVatRatesOver) {
  Neighbours office;
  const Files before = filesOf(office.configuration());
  const Files rossini = filesOf(office.rossini);
  CopyWindow window(office.session, nullptr);
  window.show();
  copyRossinisDatabases(window);

  const Files after = filesOf(office.configuration());
  EXPECT_EQ(PluFiles(office.configuration()).code(1), "MATRIX");
  constexpr int rossinisDepartments = 10;
  EXPECT_EQ(recordsFrom(1, departments, after),
            office.bakery.repeated(rossinisDepartments) + recordsFrom(rossinisDepartments + 1, departments, before));
  const int rate = vatRates.file.recordLength;  // the last one is the register's own
  EXPECT_EQ(recordsFrom(1, vatRates, after),
            recordsFrom(1, vatRates, rossini).chopped(rate) + recordsFrom(1, vatRates, before).right(rate));
  EXPECT_EQ(filesOf(office.rossini), rossini);
  for (const QString what : {"DB PLU BCR", "dati DB REPARTI", "dati DB IVA"})
    EXPECT_TRUE(office.history().contains("Copia " + what + " da Configurazione : ROSSINI"));
}

TEST(DatabaseCopy, MakesTheCopiedPlusTheConfigurationsOwn) {
  Neighbours office;
  const Files before = filesOf(office.configuration());
  CopyWindow window(office.session, nullptr);
  window.show();
  copyRossinisDatabases(window);
  const Files after = filesOf(office.configuration());
  constexpr int modelWidth = 16;
  EXPECT_EQ(after.at("DESCR.PEX").left(modelWidth), before.at("DESCR.PEX").left(modelWidth));
  EXPECT_EQ(after.at("CONFINFO.DAT"), before.at("CONFINFO.DAT"));
  EXPECT_TRUE(office.passesCheck());
  EXPECT_EQ(filesOf(office.suite.program() + "/CopiaDb/Org").at("DESCR.PEX"), before.at("DESCR.PEX"))
      << "the former PLUs are kept there";
}

TEST(DatabaseCopy, ShowsTheSourcesAndWhatItHasDone) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  EXPECT_EQ(itemsOf(*window.sources), (QStringList{"BAR", "ROSSINI"}));
  EXPECT_EQ(copyRossinisDatabases(window).mid(6, 8).join(u'|'),
            " |   Step 1 : OK|   Step 2 : OK|   Step 3 : OK|   Step 4 : OK| |Operazione su DB PLU BCR : OK.| ");
  EXPECT_EQ(window.details->lines().mid(1, 3).join(u'|'),
            "   Tipo ECR : VELMORA 310     | |Totale PLU presenti nel DB   : 1     ");
}

// They stand in the side file Descr.PE1, which ROSSINI has and BAR has not.
TEST(DatabaseCopy, LeavesNoLongCodesOfTheFormerPlus) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  copyPlus(window, "ROSSINI");
  ASSERT_TRUE(platform::fileExists(office.configuration() + "/Descr.PE1"));
  copyPlus(window, "BAR");
  EXPECT_EQ(PluFiles(office.configuration()).code(1), "BAR");
  EXPECT_FALSE(platform::fileExists(office.configuration() + "/Descr.PE1"));
}

// The open configuration has room for less than ROSSINI's databases bring.
class NarrowConfiguration : public ::testing::Test {
 protected:
  NarrowConfiguration() {
    office.addPlus("ROSSINI", "6;ABC;PANE;1,50;2;2,50;;60\n6;BCD;LATTE;2,00\n");
    office.setDepartmentFormat(decimals, 0);  // which holds for the PLUs too, as do the prices
    office.setDepartmentFormat(descriptionLength, 3);
    office.setDepartmentFormat(prices, 2);
    window.show();
  }

  Neighbours office;
  CopyWindow window{office.session, nullptr};
};

TEST_F(NarrowConfiguration, IsNotWrittenBeforeTheUserKnowsWhatDoesNotFit) {
  const Files before = filesOf(office.configuration());
  expectBox(office.text(words::doesNotFit), Reply::No);
  EXPECT_EQ(copyRossinisDatabases(window).mid(7),
            (QStringList{office.text(words::doesNotFit),
                         "  PLU BCR: Prezzo Listino 1, Prezzo Listino 3, Link Reparto : 1 (ABC)",
                         "  Reparti: Descrittore, Prezzo 1, Prezzo 2, Prezzo 3, Prezzo 4 : 10 (1, 2, 3, 4, 5, ...)",
                         " ", ' ' + office.text(words::operationCancelled)}));
  EXPECT_EQ(filesOf(office.configuration()), before);
}

// A price whose decimals have no place is dropped, a name is cut, and a link stays.
TEST_F(NarrowConfiguration, GetsWhatFits) {
  expectBox(office.text(words::doesNotFit), Reply::Yes);
  EXPECT_FALSE(copyRossinisDatabases(window).contains(' ' + office.text(words::operationCancelled)));
  const PluFiles plus(office.configuration());
  EXPECT_EQ(plus.plu(2).texts.first(6).join(u'|'), "PANE||2|||60");
  EXPECT_EQ(plus.plu(3).texts.first(3).join(u'|'), "LATTE|2|");
  const QByteArray bakery = recordsFrom(1, departments, filesOf(office.configuration()));
  constexpr int descriptionAndTwoPrices = 62;
  EXPECT_EQ(bakery.first(descriptionAndTwoPrices).simplified(), "PAN");
  constexpr Place links{102, 9};  // to two VAT rates and a merchandise group
  EXPECT_EQ(bakery.mid(links.offset, links.width), "7     3  ");
  EXPECT_TRUE(office.passesCheck());
}

// This model's register is formatted with the price lists that the PLUs bring, however many its departments have. The
// oldest files tell no decimals, and their prices have them nevertheless.
TEST(DatabaseCopy, TakesAllPriceListsOverWhereTheRegisterIsFormatted) {
  Neighbours office(Language::Italian, "VELMORA 420");
  office.addPlus("ROSSINI", "6;ABC;PANE;1,50;2,50;3,50;4,50\n");
  office.change(office.rossini, datafiles::barCodePlus, pluHeader::formatNumberAt(decimals - 1), QByteArray(2, '\0'));
  office.setDepartmentFormat(prices, 1);
  CopyWindow window(office.session, nullptr);
  window.show();
  copyPlus(window, "ROSSINI");
  EXPECT_EQ(PluFiles(office.configuration()).plu(2).texts.first(5).join(u'|'), "PANE|1,50|2,50|3,50|4,50");
}

// A new register has a name for each of its departments, which nobody misses.
TEST(DatabaseCopy, NamesTheDepartmentsWithoutAPlaceThatSomebodyHasFilled) {
  Neighbours office;
  office.change(office.configuration(), datafiles::departments, recordCountAt, "8  ");  // ROSSINI has ten
  office.setRossinisDepartment(9, {"REPARTO 9", "0,00", "", "", "", "4", "4"});
  CopyWindow window(office.session, nullptr);
  window.show();
  const Files before = filesOf(office.configuration());
  const QString onlyTheTenth = "  Reparti : 1 (10)";
  expectBox(onlyTheTenth, Reply::No);
  EXPECT_TRUE(copyRossinisDatabases(window).contains(onlyTheTenth));
  EXPECT_EQ(filesOf(office.configuration()), before);

  office.setRossinisDepartment(10, {"", "", "", "", "", "4"});
  copyRossinisDatabases(window);  // without a question
  office.setRossinisDepartment(10, {"REPARTO 10", "1,50"});
  expectBox(onlyTheTenth, Reply::Yes);
  copyRossinisDatabases(window);
}

// The formats that the configuration came with tell the most that its register can have.
TEST(DatabaseCopy, TakesNoMorePriceListsOverThanTheRegisterCanHave) {
  Neighbours office(Language::Italian, "VELMORA 420");
  office.addPlus("ROSSINI", "6;ABC;PANE;1,50;2,50;3,50;4,50\n");
  constexpr int departmentsItem = 300, secondNumber = 2 + 12, highestValue = 8;
  constexpr int mostPriceLists = departmentsItem + secondNumber + highestValue;
  EXPECT_EQ(filesOf(office.configuration())["DESCR.QZV"].mid(mostPriceLists, 4), "4   ");
  office.change(office.configuration(), datafiles::formats, mostPriceLists, "2   ");
  CopyWindow window(office.session, nullptr);
  window.show();
  expectBox("PLU BCR: Prezzo Listino 3, Prezzo Listino 4 : 1 (ABC)", Reply::Yes);
  copyPlus(window, "ROSSINI");
  EXPECT_EQ(PluFiles(office.configuration()).plu(2).texts.first(5).join(u'|'), "PANE|1,50|2,50||");
}

TEST(DatabaseCopy, GivesAConfigurationItsFirstPlus) {
  Neighbours office;
  emptyConfiguration(office.configuration());
  createValidity(office.configuration());
  CopyWindow window(office.session, nullptr);
  window.show();
  EXPECT_FALSE(window.otherDatabases->isVisible()) << "it has no departments or VAT rates to write over";
  copyPlus(window, "ROSSINI");
  EXPECT_TRUE(readValidity(office.configuration(), datafiles::barCodePlus.validityRecord).present);
  EXPECT_EQ(PluFiles(office.configuration()).model(), "VELMORA 240");
  EXPECT_TRUE(office.passesCheck());
}

TEST(DatabaseCopy, NeedsASourceWithPlus) {
  Neighbours office;
  office.addPlus("EMPTY", "");
  platform::deleteFile(configurationFolder("BAR/Descr.PEX"));
  CopyWindow window(office.session, nullptr);
  window.show();
  choose(*window.sources, "ROSSINI");
  expectBox(office.text(words::fileMissing));
  choose(*window.sources, "BAR");
  expectBox(office.text(words::noneChosen));  // nor is ROSSINI chosen any more
  click(window.run);
  choose(*window.sources, "EMPTY");
  expectBox(office.text(words::databaseIsEmpty));
  click(window.run);
}

TEST(DatabaseCopy, OffersOnlyTheDatabasesThatTheSourceHas) {
  Neighbours office;
  platform::deleteFile(office.rossini + "/Descr.IVA");
  CopyWindow window(office.session, nullptr);
  window.show();
  choose(*window.sources, "ROSSINI");
  EXPECT_TRUE(window.departments->isEnabled());
  EXPECT_FALSE(window.vatRates->isEnabled());
}

TEST(DatabaseCopy, NamesTheStepThatFailedAndSealsNoDamage) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  const auto expectFailure = [&](const QString& box, int step) {
    const Files before = filesOf(office.configuration());
    expectBox(box);
    EXPECT_EQ(copyRossinisDatabases(window).back(), QStringLiteral("Operazione fallita ! (%1)").arg(step));
    EXPECT_EQ(filesOf(office.configuration()), before);
    EXPECT_TRUE(window.isEnabled());
  };
  constexpr int readsOwnPlus = 1, readsPlus = 2, copiesSideFile = 3, readsDepartments = 11, readsVatRates = 14;
  const QString side = office.rossini + "/Descr.PE1";
  const QByteArray whole = platform::readFile(side);
  platform::writeFile(side, whole.chopped(1));
  expectFailure(" Command1_Click (TransfDB) : ", copiesSideFile);
  platform::writeFile(side, whole);
  platform::createFolder(office.suite.program() + "/CopiaDb/New/Descr.PE1");  // no file can be written there
  expectFailure(" Command1_Click (TransfDB) :  75 -- ", copiesSideFile);

  const std::pair<const char*, int> readLastToFirst[] = {{"ROSSINI/Descr.IVA", readsVatRates},
                                                         {"ROSSI/Descr.REP", readsDepartments},
                                                         {"ROSSINI/Descr.PEX", readsPlus},
                                                         {"ROSSI/Descr.PEX", readsOwnPlus}};
  for (const auto& [file, step] : readLastToFirst) {
    damage(configurationFolder(file));
    expectFailure(office.text(words::fileDamaged), step);
  }
  EXPECT_EQ(office.history(), "");
}

TEST(DatabaseCopy, IsPicturedInEveryLanguage) {
  for (const Language language : common::languages) {
    Neighbours office(language);
    const qsizetype endOfThird = departments.positionOf(4) - 1;
    office.change(office.rossini, datafiles::departments, endOfThird, "?");  // its register did not report the record
    CopyWindow window(office.session, nullptr);
    window.show();
    copyRossinisDatabases(window);
    savePicture(window, "import-copy", common::languageCode(language));
  }
}

}  // namespace

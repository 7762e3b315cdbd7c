#include "configurator/configurations/validity.h"
#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedrecords.h"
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
    change(rossini, datafiles::barCodePlus, datafiles::barCodePlus.usualStampOffset, "12345678");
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
    updateChecksum(file, described.usualStampOffset);
    file.save();
  }
  void setDepartmentFormat(int formatNumber, char value) const {
    change(configuration(), datafiles::departments, 100 + 2 * formatNumber, QByteArray(1, value) + '\0');
  }
  // The oldest files do not tell how many decimals their prices have.
  void removeDecimalsFromRossinisPluFormat() const {
    const QByteArray zero(2, '\0');
    change(rossini, datafiles::barCodePlus, pluHeader::formatNumberOffset(decimals - 1), zero);
  }
  void setRossinisDepartment(int number, const QStringList& texts) const {
    change(rossini, datafiles::departments, departments.positionOf(number), departmentRecord(texts));
  }
  // As if the register had refused to report this department when the configuration was downloaded.
  void makeRossinisDepartmentUnread(int number) const {
    const qsizetype lastByte = departments.positionOf(number + 1) - 1;
    change(rossini, datafiles::departments, lastByte, "?");
  }
  // The formats that the configuration came with tell the most that its register can have.
  void allowPriceLists(int most) const {
    constexpr int departmentsItem = 300, secondNumber = 2 + 12, highestValue = 8;
    constexpr int place = departmentsItem + secondNumber + highestValue;
    EXPECT_EQ(filesOf(configuration())["DESCR.QZV"].mid(place, 4), "4   ");
    change(configuration(), datafiles::formats, place, QByteArray::number(most).leftJustified(4));
  }

  // What the open configuration has of a PLU: its description, four prices and its department.
  QString copiedPlu(const QString& code) const {
    const PluFiles plus(configuration());
    for (int number = 1; number <= plus.count(); ++number)
      if (plus.code(number) == code)
        return plus.plu(number).texts.first(6).join(u'|');
    return "no such PLU";
  }
  // What the open configuration has of its first department: its name, four prices, and links to two VAT rates and a
  // merchandise group.
  QString firstDepartment() const {
    const StoredRecords records(session, departments);
    QStringList texts;
    for (const Field& field : departments.fields.first(8))
      texts += records.text(1, field);
    return texts.join(u'|');
  }

  const QByteArray bakery = departmentRecord({"  PANE", "1,50", "2,50", "3,50", "4,50", "7", "", "3"});
  const QByteArray reducedRate =
      fileRecord(vatRates.fields, vatRates.file.recordLength, Place::File::Main, {"RIDOTTA", "5,00", "1"}).bytes();
  const QString rossini = configurationFolder("ROSSINI");
};

void copyPlus(CopyWindow& window, const QString& source) {
  choose(*window.sources, source);
  click(window.run);
}

// Copies the source's bar-code PLUs, departments and VAT rates.
QStringList copyAllAndGetReport(CopyWindow& window, const QString& source) {
  choose(*window.sources, source);
  window.departments->setChecked(true);
  window.vatRates->setChecked(true);
  click(window.run);
  return window.report->lines();
}

// The report begins with six lines that name both configurations.
QStringList withoutHeading(const QStringList& report) {
  return report.mid(6);
}

// The copy goes from the configuration ROSSINI into the open one, ROSSI.
TEST(DatabaseCopy, TakesPlusDepartmentsAndVatRatesOver) {
  Neighbours office;
  const Files before = filesOf(office.configuration());
  const Files rossini = filesOf(office.rossini);
  CopyWindow window(office.session, nullptr);
  window.show();
  copyAllAndGetReport(window, "ROSSINI");
  const Files after = filesOf(office.configuration());

  EXPECT_EQ(PluFiles(office.configuration()).code(1), "MATRIX") << "ROSSINI's PLU";

  // ROSSINI has ten departments, all alike. They replace the first ten, and the others stay.
  EXPECT_EQ(recordsFrom(1, departments, after), office.bakery.repeated(10) + recordsFrom(11, departments, before));

  // The last VAT rate is the register's own, and stays.
  const int lastRate = vatRates.file.recordLength;
  EXPECT_EQ(recordsFrom(1, vatRates, after),
            recordsFrom(1, vatRates, rossini).chopped(lastRate) + recordsFrom(1, vatRates, before).right(lastRate));
}

TEST(DatabaseCopy, LeavesTheSourceAsItIs) {
  Neighbours office;
  const Files rossini = filesOf(office.rossini);
  CopyWindow window(office.session, nullptr);
  window.show();
  copyAllAndGetReport(window, "ROSSINI");
  EXPECT_EQ(filesOf(office.rossini), rossini);
}

// The history is that of the configuration into which the databases were copied.
TEST(DatabaseCopy, NotesEachDatabaseInTheHistory) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  copyAllAndGetReport(window, "ROSSINI");
  for (const QString what : {"DB PLU BCR", "dati DB REPARTI", "dati DB IVA"})
    EXPECT_TRUE(office.history().contains("Copia " + what + " da Configurazione : ROSSINI")) << what.toStdString();
}

// The file of the PLUs, Descr.PEX, begins with the model that they are for. In ROSSINI it names another model, in the
// open configuration it must go on naming this one. ConfInfo.DAT lists the time stamps of the configuration's files.
TEST(DatabaseCopy, MakesTheCopiedPlusTheConfigurationsOwn) {
  Neighbours office;
  const Files before = filesOf(office.configuration());
  CopyWindow window(office.session, nullptr);
  window.show();
  copyAllAndGetReport(window, "ROSSINI");
  const Files after = filesOf(office.configuration());
  constexpr int modelWidth = 16;
  EXPECT_EQ(after.at("DESCR.PEX").left(modelWidth), before.at("DESCR.PEX").left(modelWidth));
  EXPECT_EQ(after.at("CONFINFO.DAT"), before.at("CONFINFO.DAT"));
  EXPECT_TRUE(office.passesCheck());
}

TEST(DatabaseCopy, KeepsTheFormerPlusInAFolderOfTheProgram) {
  Neighbours office;
  const QByteArray formerPlus = filesOf(office.configuration()).at("DESCR.PEX");
  CopyWindow window(office.session, nullptr);
  window.show();
  copyAllAndGetReport(window, "ROSSINI");
  EXPECT_EQ(filesOf(office.suite.program() + "/CopiaDb/Org").at("DESCR.PEX"), formerPlus);
}

// The archive has the configurations BAR, ROSSI and ROSSINI. ROSSI is open.
TEST(DatabaseCopy, OffersTheOtherConfigurationsAsSources) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  EXPECT_EQ(itemsOf(*window.sources), (QStringList{"BAR", "ROSSINI"}));
}

// ROSSINI has one PLU, in a file for the model VELMORA 310.
TEST(DatabaseCopy, ShowsTheModelAndTheNumberOfTheSourcesPlus) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  copyAllAndGetReport(window, "ROSSINI");
  EXPECT_EQ(window.details->lines().first(4),
            (QStringList{" ", "   Tipo ECR : VELMORA 310     ", " ", "Totale PLU presenti nel DB   : 1     "}));
}

TEST(DatabaseCopy, ReportsTheStepsInWhichItCopiesThePlus) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  const QStringList expected{" ",
                             "   Step 1 : OK",
                             "   Step 2 : OK",
                             "   Step 3 : OK",
                             "   Step 4 : OK",
                             " ",
                             "Operazione su DB PLU BCR : OK.",
                             " "};
  EXPECT_EQ(withoutHeading(copyAllAndGetReport(window, "ROSSINI")).first(expected.size()), expected);
}

// Long codes stand in the side file Descr.PE1. The configuration ROSSINI has that file, BAR has not.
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

// The open configuration keeps two prices without decimals, and department names of three letters. A line of the report
// ends with how many PLUs or departments of ROSSINI have more, and which.
TEST_F(NarrowConfiguration, IsNotWrittenBeforeTheUserKnowsWhatDoesNotFit) {
  const Files before = filesOf(office.configuration());
  expectBox(office.text(words::doesNotFit), Reply::No);
  EXPECT_EQ(withoutHeading(copyAllAndGetReport(window, "ROSSINI")),
            (QStringList{" ", office.text(words::doesNotFit),
                         "  PLU BCR: Prezzo Listino 1, Prezzo Listino 3, Link Reparto : 1 (ABC)",
                         "  Reparti: Descrittore, Prezzo 1, Prezzo 2, Prezzo 3, Prezzo 4 : 10 (1, 2, 3, 4, 5, ...)",
                         " ", ' ' + office.text(words::operationCancelled)}));
  EXPECT_EQ(filesOf(office.configuration()), before);
}

// The open configuration keeps two prices without decimals, and department names of three letters. Of what ROSSINI has,
// a price with decimals is dropped, a name is cut, and a link stays. A PLU has a name, four prices and a department
// here, a department has a name, four prices, and links to two VAT rates and a merchandise group.
TEST_F(NarrowConfiguration, GetsWhatFits) {
  expectBox(office.text(words::doesNotFit), Reply::Yes);
  EXPECT_FALSE(copyAllAndGetReport(window, "ROSSINI").contains(' ' + office.text(words::operationCancelled)));

  EXPECT_EQ(office.copiedPlu("ABC"), "PANE||2|||60");  // was "PANE|1,50|2|2,50||60"
  EXPECT_EQ(office.copiedPlu("BCD"), "LATTE|2||||");   // was "LATTE|2,00||||"

  EXPECT_EQ(office.firstDepartment(), "PAN|||||7||3");  // was "  PANE|1,50|2,50|3,50|4,50|7||3"
  EXPECT_TRUE(office.passesCheck());
}

// This model's register is formatted with the price lists that the PLUs bring, however many its departments have.
TEST(DatabaseCopy, TakesAllPriceListsOverWhereTheRegisterIsFormatted) {
  Neighbours office(Language::Italian, "VELMORA 420");
  office.addPlus("ROSSINI", "6;ABC;PANE;1,50;2,50;3,50;4,50\n");  // the code's type, the code, the name, four prices
  office.setDepartmentFormat(prices, 1);
  CopyWindow window(office.session, nullptr);
  window.show();
  copyPlus(window, "ROSSINI");
  EXPECT_EQ(office.copiedPlu("ABC"), "PANE|1,50|2,50|3,50|4,50|");
}

// The oldest files do not tell how many decimals their prices have. The departments' file tells it for them.
TEST(DatabaseCopy, KeepsTheDecimalsOfPlusWhoseFileTellsNone) {
  Neighbours office(Language::Italian, "VELMORA 420");
  office.addPlus("ROSSINI", "6;ABC;PANE;1,50;2,50;3,50;4,50\n");  // the code's type, the code, the name, four prices
  office.removeDecimalsFromRossinisPluFormat();
  CopyWindow window(office.session, nullptr);
  window.show();
  copyPlus(window, "ROSSINI");
  EXPECT_EQ(office.copiedPlu("ABC"), "PANE|1,50|2,50|3,50|4,50|");
}

// ROSSINI has ten departments, the open configuration has room for eight. Nobody misses what a new register has in each
// department: a name with its number, no price and some links.
TEST(DatabaseCopy, NamesTheDepartmentsWithoutAPlaceThatSomebodyHasFilled) {
  const QStringList ninthAsNew{"REPARTO 9", "0,00", "", "", "", "4", "4"};
  const QStringList emptied{"", "", "", "", "", "4"};
  const QStringList withAPrice{"REPARTO 10", "1,50"};
  const QString onlyTheTenth = "  Reparti : 1 (10)";
  Neighbours office;
  office.change(office.configuration(), datafiles::departments, recordCountAt, "8  ");
  CopyWindow window(office.session, nullptr);
  window.show();

  // The tenth has a name, prices and links of its own
  office.setRossinisDepartment(9, ninthAsNew);
  const Files before = filesOf(office.configuration());
  expectBox(onlyTheTenth, Reply::No);
  EXPECT_TRUE(copyAllAndGetReport(window, "ROSSINI").contains(onlyTheTenth));
  EXPECT_EQ(filesOf(office.configuration()), before);

  office.setRossinisDepartment(10, emptied);
  copyAllAndGetReport(window, "ROSSINI");  // without a question

  office.setRossinisDepartment(10, withAPrice);
  expectBox(onlyTheTenth, Reply::Yes);
  copyAllAndGetReport(window, "ROSSINI");
}

TEST(DatabaseCopy, TakesNoMorePriceListsOverThanTheRegisterCanHave) {
  Neighbours office(Language::Italian, "VELMORA 420");
  office.addPlus("ROSSINI", "6;ABC;PANE;1,50;2,50;3,50;4,50\n");
  office.allowPriceLists(2);
  CopyWindow window(office.session, nullptr);
  window.show();
  expectBox("PLU BCR: Prezzo Listino 3, Prezzo Listino 4 : 1 (ABC)", Reply::Yes);
  copyPlus(window, "ROSSINI");
  EXPECT_EQ(office.copiedPlu("ABC"), "PANE|1,50|2,50|||");
}

// The open configuration has no data files yet. ROSSINI has a PLU with the code MATRIX, for another model.
TEST(DatabaseCopy, GivesAConfigurationItsFirstPlus) {
  Neighbours office;
  emptyConfiguration(office.configuration());
  createValidityFile(office.configuration());
  CopyWindow window(office.session, nullptr);
  window.show();
  copyPlus(window, "ROSSINI");
  const PluFiles plus(office.configuration());
  EXPECT_EQ(plus.code(1), "MATRIX");
  EXPECT_EQ(plus.model(), office.session.modelName);
  EXPECT_TRUE(readValidityEntry(office.configuration(), datafiles::barCodePlus.validityRecord).present)
      << "the configuration's list of its files lacks the PLUs";
  EXPECT_TRUE(office.passesCheck());
}

// Departments and VAT rates can only be copied over those that the open configuration has.
TEST(DatabaseCopy, OffersNothingButPlusToAnEmptyConfiguration) {
  Neighbours office;
  emptyConfiguration(office.configuration());
  createValidityFile(office.configuration());
  CopyWindow window(office.session, nullptr);
  window.show();
  EXPECT_FALSE(window.otherDatabases->isVisible());
}

TEST(DatabaseCopy, NeedsASourceWithPlus) {
  Neighbours office;
  platform::deleteFile(configurationFolder("BAR/Descr.PEX"));  // its PLUs
  office.addPlus("EMPTY", "");
  CopyWindow window(office.session, nullptr);
  window.show();
  choose(*window.sources, "ROSSINI");  // which has a PLU

  expectBox(office.text(words::fileMissing));
  choose(*window.sources, "BAR");

  expectBox(office.text(words::noneChosen));  // BAR was refused, and ROSSINI is not chosen any more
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

// The copy shows this box, names the step in its report and has written nothing: no damaged file either, which would
// get a right checksum.
void expectCopyFailsAtStep(int step, const QString& box, const Neighbours& office, CopyWindow& window) {
  const Files before = filesOf(office.configuration());
  expectBox(box);
  EXPECT_EQ(copyAllAndGetReport(window, "ROSSINI").back(), QStringLiteral("Operazione fallita ! (%1)").arg(step));
  EXPECT_EQ(filesOf(office.configuration()), before);
  EXPECT_EQ(office.history(), "");
  EXPECT_TRUE(window.isEnabled());
}

// The copy reads the files in the opposite order and stops at the first that is damaged. So each round stops it at
// another file, although those of the rounds before stay damaged.
TEST(DatabaseCopy, NamesTheStepThatFoundADamagedFile) {
  constexpr int readsOwnPlus = 1, readsSourcesPlus = 2, readsDepartments = 11, readsVatRates = 14;
  const struct {
    const char* file;
    int step;  // by its number in the report
  } lastToFirst[] = {
      {"ROSSINI/Descr.IVA", readsVatRates},
      {"ROSSI/Descr.REP", readsDepartments},
      {"ROSSINI/Descr.PEX", readsSourcesPlus},
      {"ROSSI/Descr.PEX", readsOwnPlus},
  };
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  for (const auto& [file, step] : lastToFirst) {
    SCOPED_TRACE(file);
    damage(configurationFolder(file));
    expectCopyFailsAtStep(step, office.text(words::fileDamaged), office, window);
  }
}

// Descr.PE1 has the long codes of the PLUs.
TEST(DatabaseCopy, FailsWhereTheSideFileIsCutShortOrCannotBeCopied) {
  constexpr int copiesSideFile = 3;                                // the step's number in the report
  const QString errorInTheCopy = " Command1_Click (TransfDB) : ";  // how a box about an error begins, then its number
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  const QString sideFile = office.rossini + "/Descr.PE1";
  const QByteArray whole = platform::readFile(sideFile);
  {
    SCOPED_TRACE("cut short");
    platform::writeFile(sideFile, whole.chopped(1));
    expectCopyFailsAtStep(copiesSideFile, errorInTheCopy, office, window);
  }
  {
    SCOPED_TRACE("cannot be copied");
    platform::writeFile(sideFile, whole);
    platform::createFolder(office.suite.program() + "/CopiaDb/New/Descr.PE1");  // a folder in the place of the copy
    const QString noAccess = " 75 -- ";
    expectCopyFailsAtStep(copiesSideFile, errorInTheCopy + noAccess, office, window);
  }
}

// savePicture() fails where the controls have no room or do nothing.
TEST(DatabaseCopy, HasRoomForItsTextsInEveryLanguage) {
  for (const Language language : common::languages) {
    Neighbours office(language);
    office.makeRossinisDepartmentUnread(3);  // which the report mentions
    CopyWindow window(office.session, nullptr);
    window.show();
    copyAllAndGetReport(window, "ROSSINI");
    savePicture(window, "import-copy", common::languageCode(language));
  }
}

}  // namespace

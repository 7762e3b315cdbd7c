#include "configurator/configurations/validity.h"
#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedrecords.h"
#include "configurator/import/copywindow.h"
#include "configurator/import/pluimport.h"
#include "configurator/import/tests/office.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

constexpr auto otherVatRate = Text{2261};

// Fields in the header of a data file.
constexpr qsizetype modelAt = 0, recordCountAt = 46;
constexpr int decimals = 1, descriptionLength = 2, prices = 3;  // format numbers of departments and PLUs

QByteArray departmentRecord(const QStringList& texts) {
  return fileRecord(departments.fields, departments.fileLayout.recordLength, Location::File::Data, texts).bytes();
}

// All records of a data file from this one on.
QByteArray recordsFrom(int first, const Database& database, const Files& files) {
  return files.at(database.dataFile.fileName().toUpper()).mid(database.recordOffset(first));
}

// The open configuration, ROSSI, has two neighbours in the archive: ROSSINI has a Data-Matrix PLU, ten departments and
// VAT rates of its own; BAR has a PLU and no side file.
class Neighbours : public Office {
 public:
  explicit Neighbours(Language language = Language::Italian, const QString& model = "VELMORA 240")
      : Office(model, language) {
    addPlu("BAR", "6;BAR;A\n");
    addPlu("ROSSINI", "15;MATRIX;B\n");
    change(rossini, datafiles::barCodePlu, modelAt, "VELMORA 310");
    change(rossini, datafiles::barCodePlu, datafiles::barCodePlu.defaultStampOffset, "12345678");
    change(rossini, datafiles::departments, recordCountAt, "10 ");
    change(rossini, datafiles::departments, departments.recordOffset(1), bakery.repeated(50));
    change(rossini, datafiles::vatRates, vatRates.recordOffset(1), reducedRate.repeated(9));
  }

  // To a neighbour, which begins as a copy of the open configuration.
  void addPlu(const QString& name, const QByteArray& pluList) {
    copyFolder(configuration(), configurationFolder(name));
    session.configurationFolder = configurationFolder(name);
    if (!pluList.isEmpty())
      importPlu(session, {.path = writeArticles(pluList)});
    session.configurationFolder = configuration();
  }

  static void change(const QString& folder, const DataFile& described, qsizetype place, const QByteArray& bytes) {
    auto file = platform::RecordFile::load(described.pathIn(folder));
    file.setAt(place, platform::Record(bytes));
    updateChecksum(file, described.defaultStampOffset);
    file.save();
  }
  void setDepartmentFormat(int positionInFormat, char value) const {
    change(configuration(), datafiles::departments, 100 + 2 * positionInFormat, QByteArray(1, value) + '\0');
  }
  // The oldest files do not tell how many decimals their prices have.
  void removeDecimalsFromRossinisPluFormat() const {
    const QByteArray zero(2, '\0');
    change(rossini, datafiles::barCodePlu, pluHeader::offsetOfFormatNumber(decimals - 1), zero);
  }
  void leaveRoomForDepartments(int count) const {
    change(configuration(), datafiles::departments, recordCountAt, QByteArray::number(count).leftJustified(3));
  }
  void setRossinisDepartment(int number, const QStringList& texts) const {
    change(rossini, datafiles::departments, departments.recordOffset(number), departmentRecord(texts));
  }
  // As if the register had refused to report this department when the configuration was downloaded.
  void markRossinisDepartmentRefused(int number) const {
    const qsizetype lastByte = departments.recordOffset(number + 1) - 1;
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
    const PluFiles pluList(configuration());
    for (int number = 1; number <= pluList.recordCount(); ++number)
      if (pluList.code(number) == code)
        return pluList.plu(number).texts.first(6).join(u'|');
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
      fileRecord(vatRates.fields, vatRates.fileLayout.recordLength, Location::File::Data, {"RIDOTTA", "5,00", "1"})
          .bytes();
  const QString rossini = configurationFolder("ROSSINI");
};

void copyPlu(CopyWindow& window, const QString& source) {
  choose(*window.sourceList, source);
  click(window.runButton);
}

// Copies the source's bar-code PLUs, departments and VAT rates.
QStringList copyAllAndGetReport(CopyWindow& window, const QString& source) {
  choose(*window.sourceList, source);
  window.departmentsBox->setChecked(true);
  window.vatRatesBox->setChecked(true);
  click(window.runButton);
  return window.reportList->lines();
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

  // ROSSINI has ten departments, all with the record `bakery`. They replace the first ten, and the others stay.
  EXPECT_EQ(recordsFrom(1, departments, after), office.bakery.repeated(10) + recordsFrom(11, departments, before));

  // The last VAT rate is the register's own, and stays.
  const int lastRate = vatRates.fileLayout.recordLength;
  EXPECT_EQ(recordsFrom(1, vatRates, after),
            recordsFrom(1, vatRates, rossini).chopped(lastRate) + recordsFrom(1, vatRates, before).right(lastRate));
}

// ROSSINI's ten departments have VAT rate 7, which is another percentage there than in the open configuration. Copied
// without the rates, they would be taxed otherwise. No question comes if the rates are copied, too, or alone: then the
// user wants them changed.
TEST(DatabaseCopy, NamesTheDepartmentsThatGetAnotherVatRate) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  choose(*window.sourceList, "ROSSINI");
  const Files before = filesOf(office.configuration());
  const auto copy = [&window](bool withDepartments, bool withVatRates) {
    window.departmentsBox->setChecked(withDepartments);
    window.vatRatesBox->setChecked(withVatRates);
    click(window.runButton);
  };
  const QString question = office.text(otherVatRate) + "\n  Reparti : 10 (1 PANE, 2 PANE, 3 PANE, 4 PANE, 5 PANE, ...)";
  expectBox(question, Reply::No);
  copy(true, false);
  EXPECT_EQ(filesOf(office.configuration()), before);
  expectBox(question, Reply::Yes);
  copy(true, false);
  copy(false, true);
  copy(true, false);  // the rates are the same now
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
// open configuration it must go on naming this one. ConfInfo.DAT lists the time stamps that the configuration's files
// contain. A copied file gets the stamp of the file that it replaces, so that this list need not change.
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
  EXPECT_TRUE(office.passesCheck());  // the program's own check when it opens a configuration
}

// Descr.PEX is the file of the PLUs.
TEST(DatabaseCopy, KeepsTheFormerPlusInAFolderOfTheProgram) {
  Neighbours office;
  const QByteArray formerPlu = filesOf(office.configuration()).at("DESCR.PEX");
  CopyWindow window(office.session, nullptr);
  window.show();
  copyAllAndGetReport(window, "ROSSINI");
  EXPECT_EQ(filesOf(office.suite.program() + "/CopiaDb/Org").at("DESCR.PEX"), formerPlu);
}

// The archive has the configurations BAR, ROSSI and ROSSINI. ROSSI is open.
TEST(DatabaseCopy, OffersTheOtherConfigurationsAsSources) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  EXPECT_EQ(itemsOf(*window.sourceList), (QStringList{"BAR", "ROSSINI"}));
}

// ROSSINI has one PLU, in a file for the model VELMORA 310.
TEST(DatabaseCopy, ShowsTheModelAndTheNumberOfTheSourcesPlus) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  copyAllAndGetReport(window, "ROSSINI");
  EXPECT_EQ(window.detailsList->lines().first(4),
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
  const QStringList report = copyAllAndGetReport(window, "ROSSINI");
  EXPECT_EQ(withoutHeading(report).first(expected.size()), expected);
  EXPECT_EQ(
      report.filter("Operazione su"),
      (QStringList{"Operazione su DB PLU BCR : OK.", "Operazione su DB Reparti : OK.", "Operazione su DB IVA : OK."}));
}

TEST(DatabaseCopy, KeepsItsReportWhenEnterIsPressedInTheListOfSources) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  const QStringList report = copyAllAndGetReport(window, "ROSSINI");
  QTest::keyClick(window.sourceList, Qt::Key_Return);
  EXPECT_EQ(window.reportList->lines(), report);
}

// The user has chosen ROSSINI. Then he types the name of another shop, which the archive lacks, or marks BAR without
// choosing it.
TEST(DatabaseCopy, CopiesNothingFromASourceThatIsNoLongerMarked) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  const auto expectNoneChosenAfter = [&](const std::function<void()>& markAnother) {
    choose(*window.sourceList, "ROSSINI");
    markAnother();
    expectBox(office.text(words::noneChosen));
    click(window.runButton);
  };
  expectNoneChosenAfter([&window] {
    QTest::keyClicks(window.sourceList, "rosso");
    QTest::keyClick(window.sourceList, Qt::Key_Return);
  });
  expectNoneChosenAfter([&window] { QTest::keyClicks(window.sourceList, "bar"); });
  expectNoneChosenAfter([&window] { QTest::keyClick(window.sourceList, Qt::Key_Up); });
}

TEST(DatabaseCopy, KeepsItsReportWhenEscapeIsPressedDuringTheCopy) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  pressEscapeDuring(window, [&window] { copyPlu(window, "ROSSINI"); });
  EXPECT_TRUE(window.isVisible());
}

// Long codes stand in the side file Descr.PE1. The configuration ROSSINI has that file, BAR has not.
TEST(DatabaseCopy, LeavesNoLongCodesOfTheFormerPlus) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  copyPlu(window, "ROSSINI");
  ASSERT_TRUE(platform::fileExists(office.configuration() + "/Descr.PE1"));
  copyPlu(window, "BAR");
  EXPECT_EQ(PluFiles(office.configuration()).code(1), "BAR");
  EXPECT_FALSE(platform::fileExists(office.configuration() + "/Descr.PE1"));
}

// The open configuration has room for less than ROSSINI's databases bring.
class NarrowConfiguration : public ::testing::Test {
 protected:
  NarrowConfiguration() {
    office.addPlu("ROSSINI", "6;ABC;PANE;1,50;2;2,50;;60\n6;BCD;LATTE;2,00\n");
    office.setDepartmentFormat(decimals, 0);  // which holds for the PLUs too, as do the prices
    office.setDepartmentFormat(descriptionLength, 3);
    office.setDepartmentFormat(prices, 2);
    window.show();
  }

  Neighbours office;
  CopyWindow window{office.session, nullptr};
};

// The open configuration has room for two prices without decimals, department names of three letters and 50
// departments. ROSSINI's PLU ABC costs 1,50, 2 and 2,50 and belongs to department 60. Its ten departments are called
// PANE and have four prices with decimals. A line of the report says how many PLUs or departments do not fit, which
// ones, and in which fields.
TEST_F(NarrowConfiguration, IsNotWrittenBeforeTheUserKnowsWhatDoesNotFit) {
  const Files before = filesOf(office.configuration());
  expectBox(office.text(words::doesNotFit), Reply::No);
  EXPECT_EQ(withoutHeading(copyAllAndGetReport(window, "ROSSINI")),
            (QStringList{" ", office.text(words::doesNotFit),
                         "  PLU BCR 1 (ABC): Prezzo Listino 1, Prezzo Listino 3, Link Reparto",
                         "  Reparti 10 (1, 2, 3, 4, 5, ...): Descrittore, Prezzo 1, Prezzo 2, Prezzo 3, Prezzo 4", " ",
                         ' ' + office.text(words::operationCancelled)}));
  EXPECT_EQ(filesOf(office.configuration()), before);
}

// The open configuration has room for two prices without decimals, and for department names of three letters. A price
// that does not fit is left out. A name that is too long loses the blanks in front and is cut. Links stay. copiedPlu()
// gives the PLU's name, four prices and department. firstDepartment() gives the name of the first department, its four
// prices, and its links to two VAT rates and a merchandise group.
TEST_F(NarrowConfiguration, GetsWhatFits) {
  expectBox(office.text(words::doesNotFit), Reply::Yes);
  EXPECT_FALSE(copyAllAndGetReport(window, "ROSSINI").contains(' ' + office.text(words::operationCancelled)));

  EXPECT_EQ(office.copiedPlu("ABC"), "PANE||2|||60");  // was "PANE|1,50|2|2,50||60"
  EXPECT_EQ(office.copiedPlu("BCD"), "LATTE|2||||");   // was "LATTE|2,00||||"

  EXPECT_EQ(office.firstDepartment(), "PAN|||||7||3");  // was "  PANE|1,50|2,50|3,50|4,50|7||3"

  EXPECT_TRUE(office.passesCheck());  // the program's own check when it opens a configuration
}

// This model's register is formatted with the price lists that the PLUs bring, however many its departments have.
// copiedPlu() gives the PLU's name, four prices and department.
TEST(DatabaseCopy, TakesAllPriceListsOverWhereTheRegisterIsFormatted) {
  Neighbours office(Language::Italian, "VELMORA 420");
  office.addPlu("ROSSINI", "6;ABC;PANE;1,50;2,50;3,50;4,50\n");  // the code's type, the code, the name, four prices
  office.setDepartmentFormat(prices, 1);
  CopyWindow window(office.session, nullptr);
  window.show();
  copyPlu(window, "ROSSINI");
  EXPECT_EQ(office.copiedPlu("ABC"), "PANE|1,50|2,50|3,50|4,50|");
}

// The oldest files do not tell how many decimals their prices have. The departments' file tells it for them.
// copiedPlu() gives the PLU's name, four prices and department.
TEST(DatabaseCopy, KeepsTheDecimalsOfPlusWhoseFileTellsNone) {
  Neighbours office(Language::Italian, "VELMORA 420");
  office.addPlu("ROSSINI", "6;ABC;PANE;1,50;2,50;3,50;4,50\n");  // the code's type, the code, the name, four prices
  office.removeDecimalsFromRossinisPluFormat();
  CopyWindow window(office.session, nullptr);
  window.show();
  copyPlu(window, "ROSSINI");
  EXPECT_EQ(office.copiedPlu("ABC"), "PANE|1,50|2,50|3,50|4,50|");
}

// What a new register has in this department: a name that ends with its number, the price 0, and links to two VAT
// rates.
QStringList asNew(int department) {
  return {"REPARTO " + QString::number(department), "0,00", "", "", "", "4", "4"};
}

// ROSSINI has ten departments, the open configuration has room for eight. The ninth is as in any new register. The
// tenth has a name or a price that somebody has given it, so the user is asked before it is left out. He declines
// twice, then agrees.
TEST(DatabaseCopy, AsksBeforeItLeavesOutADepartmentThatSomebodyHasFilled) {
  Neighbours office;
  office.leaveRoomForDepartments(8);
  office.setRossinisDepartment(9, asNew(9));
  CopyWindow window(office.session, nullptr);
  window.show();
  const Files before = filesOf(office.configuration());
  const QString oneDepartmentTheTenth = "  Reparti : 1 (10)";
  const QStringList ownName{"PANE", "1,50"}, onlyOwnPrice{"REPARTO 10", "1,50"};
  for (const QStringList& tenth : {ownName, onlyOwnPrice}) {
    SCOPED_TRACE(tenth.join(u' ').toStdString());
    office.setRossinisDepartment(10, tenth);
    expectBox(oneDepartmentTheTenth, Reply::No);
    EXPECT_TRUE(copyAllAndGetReport(window, "ROSSINI").contains(oneDepartmentTheTenth));
    EXPECT_EQ(filesOf(office.configuration()), before);
  }
  expectBox(oneDepartmentTheTenth, Reply::Yes);
  copyAllAndGetReport(window, "ROSSINI");
}

// ROSSINI has ten departments, the open configuration has room for eight. The ninth is as in any new register, and the
// tenth has been emptied but for a link to a VAT rate. Nobody misses them: a box would fail this test.
TEST(DatabaseCopy, LeavesOutDepartmentsThatNobodyHasFilledWithoutAQuestion) {
  Neighbours office;
  office.leaveRoomForDepartments(8);
  const QStringList emptied{"", "", "", "", "", "4"};
  office.setRossinisDepartment(9, asNew(9));
  office.setRossinisDepartment(10, emptied);
  CopyWindow window(office.session, nullptr);
  window.show();
  copyAllAndGetReport(window, "ROSSINI");
}

// The formats that came with the configuration tell how many price lists its register can have. copiedPlu() gives the
// PLU's name, four prices and department.
TEST(DatabaseCopy, TakesNoMorePriceListsOverThanTheRegisterCanHave) {
  Neighbours office(Language::Italian, "VELMORA 420");
  office.addPlu("ROSSINI", "6;ABC;PANE;1,50;2,50;3,50;4,50\n");  // the code's type, the code, the name, four prices
  office.allowPriceLists(2);
  CopyWindow window(office.session, nullptr);
  window.show();
  expectBox("PLU BCR 1 (ABC): Prezzo Listino 3, Prezzo Listino 4", Reply::Yes);
  copyPlu(window, "ROSSINI");
  EXPECT_EQ(office.copiedPlu("ABC"), "PANE|1,50|2,50|||");
}

// The open configuration has no data files yet. ROSSINI has a PLU with the code MATRIX, for another model.
TEST(DatabaseCopy, GivesAConfigurationItsFirstPlus) {
  Neighbours office;
  emptyConfiguration(office.configuration());
  createEmptyValidityFile(office.configuration());
  CopyWindow window(office.session, nullptr);
  window.show();
  copyPlu(window, "ROSSINI");
  const PluFiles pluList(office.configuration());
  EXPECT_EQ(pluList.code(1), "MATRIX");
  EXPECT_EQ(pluList.model(), office.session.modelName);
  EXPECT_TRUE(readValidityEntry(office.configuration(), datafiles::barCodePlu.validityRecord).isPresent)
      << "the configuration's list of its files lacks the PLUs";
  EXPECT_TRUE(office.passesCheck());  // the program's own check when it opens a configuration
}

// Departments and VAT rates can only be copied over those that the open configuration has.
TEST(DatabaseCopy, OffersNothingButPlusToAnEmptyConfiguration) {
  Neighbours office;
  emptyConfiguration(office.configuration());
  createEmptyValidityFile(office.configuration());
  CopyWindow window(office.session, nullptr);
  window.show();
  EXPECT_FALSE(window.otherDatabasesGroup->isVisible());
}

// The configuration ROSSINI has a PLU. BAR lacks the file of the PLUs, and EMPTY has this file without a PLU in it.
TEST(DatabaseCopy, NeedsASourceWithPlus) {
  Neighbours office;
  platform::deleteFile(configurationFolder("BAR/Descr.PEX"));
  office.addPlu("EMPTY", "");
  CopyWindow window(office.session, nullptr);
  window.show();
  choose(*window.sourceList, "ROSSINI");
  expectBox(office.text(words::fileMissing));
  choose(*window.sourceList, "BAR");

  expectBox(office.text(words::noneChosen));  // BAR was refused, and ROSSINI is not chosen any more
  click(window.runButton);

  choose(*window.sourceList, "EMPTY");
  expectBox(office.text(words::databaseIsEmpty));
  click(window.runButton);
}

// The source ROSSINI lacks the file of the VAT rates, Descr.IVA.
TEST(DatabaseCopy, OffersOnlyTheDatabasesThatTheSourceHas) {
  Neighbours office;
  platform::deleteFile(office.rossini + "/Descr.IVA");
  CopyWindow window(office.session, nullptr);
  window.show();
  choose(*window.sourceList, "ROSSINI");
  EXPECT_TRUE(window.departmentsBox->isEnabled());
  EXPECT_FALSE(window.vatRatesBox->isEnabled());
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

// The copy reads the files in the opposite order and stops at the first that is damaged. So each round stops the copy
// at another file, although the files of the rounds before stay damaged. The report gives the step's number.
TEST(DatabaseCopy, NamesTheStepThatFoundADamagedFile) {
  constexpr int readsOwnPlu = 1, readsSourcesPlu = 2, readsDepartments = 11, readsVatRates = 14;
  const struct {
    const char* file;
    int step;  // by its number in the report
  } lastToFirst[] = {
      {"ROSSINI/Descr.IVA", readsVatRates},
      {"ROSSI/Descr.REP", readsDepartments},
      {"ROSSINI/Descr.PEX", readsSourcesPlu},
      {"ROSSI/Descr.PEX", readsOwnPlu},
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

// The side file, Descr.PE1, has the long codes of the PLUs. If the copy fails, it must have written nothing.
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
    platform::createNewFolder(office.suite.program() + "/CopiaDb/New/Descr.PE1");  // a folder in the place of the copy
    const QString noAccess = " 75 -- ";
    expectCopyFailsAtStep(copiesSideFile, errorInTheCopy + noAccess, office, window);
  }
}

// savePicture() fails where the controls have no room or do nothing.
TEST(DatabaseCopy, HasRoomForItsTextsInEveryLanguage) {
  for (const Language language : common::languages) {
    Neighbours office(language);
    office.markRossinisDepartmentRefused(3);  // which the report mentions
    CopyWindow window(office.session, nullptr);
    window.show();
    copyAllAndGetReport(window, "ROSSINI");
    savePicture(window, "import-copy", common::languageCode(language));
  }
}

}  // namespace

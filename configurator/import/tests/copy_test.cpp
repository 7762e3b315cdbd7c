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

// ROSSINI has a Data-Matrix PLU, ten departments and VAT rates of its own; BAR has a PLU and no side file.
class Neighbours : public Office {
 public:
  explicit Neighbours(Language language = Language::Italian, const QString& model = "VELMORA 240")
      : Office(model, language) {
    add("BAR", "6;BAR;A\n");
    add("ROSSINI", "15;MATRIX;B\n");
    change(datafiles::barCodePlus, 0, "VELMORA 310");
    change(datafiles::barCodePlus, 408, "12345678");
    change(datafiles::departments, 46, "10 ");
    change(datafiles::departments, 400, department.repeated(50));
    change(datafiles::vatRates, 270, vatRate.repeated(9));
  }

  void add(const QString& name, const QByteArray& plus) {
    copyFolder(folder(), configurationFolder(name));
    session.configurationFolder = configurationFolder(name);
    if (!plus.isEmpty())
      importPlus(session, {.path = writeArticles(plus)});
    session.configurationFolder = folder();
  }

  void change(const DataFile& described, qsizetype place, const QByteArray& bytes) const {
    change(source, described, place, bytes);
  }
  static void change(const QString& folder, const DataFile& described, qsizetype place, const QByteArray& bytes) {
    auto file = platform::RecordFile::open(described.pathIn(folder));
    file.setAt(place, platform::Record(bytes));
    seal(file, described.stampAt);
    file.save();
  }

  const QByteArray department =
      fileRecord(departments.fields, 200, Place::File::Main, {"  PANE", "1,50", "2,50", "3,50", "4,50", "7", "", "3"})
          .bytes();
  const QByteArray vatRate = fileRecord(vatRates.fields, 90, Place::File::Main, {"RIDOTTA", "5,00", "1"}).bytes();
  const QString source = configurationFolder("ROSSINI");
};

QStringList copyAll(CopyWindow& window) {
  choose(*window.sources, "ROSSINI");
  window.departments->setChecked(true);
  window.vatRates->setChecked(true);
  click(window.run);
  return window.report->lines();
}

TEST(DatabaseCopy, TakesPlusDepartmentsAndVatRatesOver) {
  Neighbours office;
  Files before = filesOf(office.folder());
  Files theirs = filesOf(office.source);
  CopyWindow window(office.session, nullptr);
  window.show();
  EXPECT_EQ(itemsOf(*window.sources), (QStringList{"BAR", "ROSSINI"}));
  EXPECT_EQ(copyAll(window).mid(6, 8).join(u'|'),
            " |   Step 1 : OK|   Step 2 : OK|   Step 3 : OK|   Step 4 : OK| |Operazione su DB PLU BCR : OK.| ");
  EXPECT_EQ(window.details->lines().mid(1, 3).join(u'|'),
            "   Tipo ECR : VELMORA 310     | |Totale PLU presenti nel DB   : 1     ");

  Files after = filesOf(office.folder());
  EXPECT_EQ(after["DESCR.PEX"].left(16), before["DESCR.PEX"].left(16));
  EXPECT_EQ(PluFiles(office.folder()).code(1), "MATRIX");
  EXPECT_EQ(after["DESCR.REP"].mid(400), office.department.repeated(10) + before["DESCR.REP"].mid(2400));
  EXPECT_EQ(after["DESCR.IVA"].mid(270), theirs["DESCR.IVA"].mid(270).chopped(90) + before["DESCR.IVA"].right(90));
  EXPECT_EQ(after["CONFINFO.DAT"], before["CONFINFO.DAT"]);
  EXPECT_EQ(filesOf(office.suite.program() + "/CopiaDb/Org")["DESCR.PEX"], before["DESCR.PEX"]);
  EXPECT_EQ(filesOf(office.source), theirs);
  for (const QString what : {"DB PLU BCR", "dati DB REPARTI", "dati DB IVA"})
    EXPECT_TRUE(office.history().contains("Copia " + what + " da Configurazione : ROSSINI"));
  EXPECT_TRUE(office.passesCheck());

  choose(*window.sources, "BAR");
  click(window.run);
  EXPECT_EQ(PluFiles(office.folder()).code(1), "BAR");
  EXPECT_FALSE(platform::fileExists(office.folder() + "/Descr.PE1"));
}

TEST(DatabaseCopy, NamesWhatDoesNotFitBeforeItWrites) {
  Neighbours office;
  office.add("ROSSINI", "6;ABC;PANE;1,50;2;2,50;;60\n6;BCD;LATTE;2,00\n");
  constexpr int formatNumbers = 102;
  const QByteArray narrow("\0\0\3\0\2\0", 6);  // no decimals, texts of three letters, two prices
  office.change(office.folder(), datafiles::departments, formatNumbers, narrow);
  const Files before = filesOf(office.folder());
  CopyWindow window(office.session, nullptr);
  window.show();
  expectBox(office.text(words::doesNotFit), Reply::No);
  EXPECT_EQ(copyAll(window).mid(7),
            (QStringList{office.text(words::doesNotFit),
                         "  PLU BCR: Prezzo Listino 1, Prezzo Listino 3, Link Reparto : 1 (ABC)",
                         "  Reparti: Descrittore, Prezzo 1, Prezzo 2, Prezzo 3, Prezzo 4 : 10 (1, 2, 3, 4, 5, ...)",
                         " ", ' ' + office.text(words::operationCancelled)}));
  EXPECT_EQ(filesOf(office.folder()), before);

  expectBox(office.text(words::doesNotFit), Reply::Yes);
  EXPECT_FALSE(copyAll(window).contains(' ' + office.text(words::operationCancelled)));
  const PluFiles plus(office.folder());
  EXPECT_EQ(plus.plu(2).texts.first(6).join(u'|'), "PANE||2|||60");
  EXPECT_EQ(plus.plu(3).texts.first(3).join(u'|'), "LATTE|2|");
  const QByteArray first = filesOf(office.folder())["DESCR.REP"].mid(400, 200);
  EXPECT_EQ(first.first(62).simplified(), "PAN");
  EXPECT_EQ(first.mid(102, 9), "7     3  ");
  EXPECT_TRUE(office.passesCheck());
}

// A shop may have price lists for its articles and one price for its departments, and the oldest files tell no
// decimals.
TEST(DatabaseCopy, TakesAllPriceListsOverWhereTheRegisterIsFormatted) {
  Neighbours office(Language::Italian, "VELMORA 420");
  office.add("ROSSINI", "6;ABC;PANE;1,50;2,50;3,50;4,50\n");
  office.change(datafiles::barCodePlus, pluHeader::formatNumberAt(0), QByteArray(2, '\0'));
  constexpr int departmentPrices = 106;  // how many there are
  office.change(office.folder(), datafiles::departments, departmentPrices, QByteArray("\1\0", 2));
  CopyWindow window(office.session, nullptr);
  window.show();
  choose(*window.sources, "ROSSINI");
  click(window.run);
  EXPECT_EQ(PluFiles(office.folder()).plu(2).texts.first(5).join(u'|'), "PANE|1,50|2,50|3,50|4,50");
}

// A new register has a name for each of its departments.
TEST(DatabaseCopy, NamesTheDepartmentsWithoutAPlaceThatSomebodyHasFilled) {
  Neighbours office;
  office.change(office.folder(), datafiles::departments, 46, "8  ");
  const auto setDepartment = [&office](int number, const QStringList& texts) {
    office.change(datafiles::departments, departments.positionOf(number),
                  fileRecord(departments.fields, 200, Place::File::Main, texts).bytes());
  };
  setDepartment(9, {"REPARTO 9", "0,00", "", "", "", "4", "4"});
  CopyWindow window(office.session, nullptr);
  window.show();
  const Files before = filesOf(office.folder());
  expectBox("  Reparti : 1 (10)", Reply::No);
  EXPECT_TRUE(copyAll(window).contains("  Reparti : 1 (10)"));
  EXPECT_EQ(filesOf(office.folder()), before);

  setDepartment(10, {"", "", "", "", "", "4"});
  copyAll(window);
  setDepartment(10, {"REPARTO 10", "1,50"});
  expectBox("  Reparti : 1 (10)", Reply::Yes);
  copyAll(window);
}

// The formats that the configuration came with tell the most that its register can have.
TEST(DatabaseCopy, TakesNoMorePriceListsOverThanTheRegisterCanHave) {
  Neighbours office(Language::Italian, "VELMORA 420");
  office.add("ROSSINI", "6;ABC;PANE;1,50;2,50;3,50;4,50\n");
  constexpr int mostPrices = 300 + 2 + 12 + 8;
  EXPECT_EQ(filesOf(office.folder())["DESCR.QZV"].mid(mostPrices, 4), "4   ");
  office.change(office.folder(), datafiles::formats, mostPrices, "2   ");
  CopyWindow window(office.session, nullptr);
  window.show();
  choose(*window.sources, "ROSSINI");
  expectBox("PLU BCR: Prezzo Listino 3, Prezzo Listino 4 : 1 (ABC)", Reply::Yes);
  click(window.run);
  EXPECT_EQ(PluFiles(office.folder()).plu(2).texts.first(5).join(u'|'), "PANE|1,50|2,50||");
}

TEST(DatabaseCopy, GivesAConfigurationItsFirstPlus) {
  Neighbours office;
  emptyConfiguration(office.folder());
  createValidity(office.folder());
  CopyWindow window(office.session, nullptr);
  window.show();
  EXPECT_FALSE(window.otherDatabases->isVisible());
  choose(*window.sources, "ROSSINI");
  click(window.run);
  EXPECT_TRUE(readValidity(office.folder(), 3).present);
  EXPECT_EQ(filesOf(office.folder())["DESCR.PEX"].left(16), "VELMORA 240     ");
  EXPECT_TRUE(office.passesCheck());
}

TEST(DatabaseCopy, NeedsASourceWithPlus) {
  Neighbours office;
  office.add("EMPTY", "");
  platform::deleteFile(configurationFolder("BAR/Descr.PEX"));
  platform::deleteFile(office.source + "/Descr.IVA");
  CopyWindow window(office.session, nullptr);
  window.show();
  choose(*window.sources, "ROSSINI");
  EXPECT_TRUE(window.departments->isEnabled() && !window.vatRates->isEnabled());
  expectBox(office.text(words::fileMissing));
  choose(*window.sources, "BAR");
  expectBox(office.text(words::noneChosen));
  click(window.run);
  choose(*window.sources, "EMPTY");
  expectBox(office.text(words::databaseIsEmpty));
  click(window.run);
}

TEST(DatabaseCopy, NamesTheStepThatFailedAndSealsNoDamage) {
  Neighbours office;
  CopyWindow window(office.session, nullptr);
  window.show();
  const auto expectFailure = [&](const QString& box, int step) {
    const Files before = filesOf(office.folder());
    expectBox(box);
    EXPECT_EQ(copyAll(window).back(), QStringLiteral("Operazione fallita ! (%1)").arg(step));
    EXPECT_EQ(filesOf(office.folder()), before);
    EXPECT_TRUE(window.isEnabled());
  };
  const QString side = office.source + "/Descr.PE1";
  const QByteArray whole = platform::readFile(side);
  platform::writeFile(side, whole.chopped(1));
  expectFailure(" Command1_Click (TransfDB) : ", 3);
  platform::writeFile(side, whole);
  platform::createFolder(office.suite.program() + "/CopiaDb/New/Descr.PE1");
  expectFailure(" Command1_Click (TransfDB) :  75 -- ", 3);
  for (const auto& [file, step] : {std::pair("ROSSINI/Descr.IVA", 14),
                                   {"ROSSI/Descr.REP", 11},
                                   {"ROSSINI/Descr.PEX", 2},
                                   {"ROSSI/Descr.PEX", 1}}) {
    damage(configurationFolder(file));
    expectFailure(office.text(words::fileDamaged), step);
  }
  EXPECT_EQ(office.history(), "");
}

TEST(DatabaseCopy, IsPicturedInEveryLanguage) {
  for (const Language language : common::languages) {
    Neighbours office(language);
    office.change(datafiles::departments, departments.positionOf(3) + 199, "?");  // not told by its register
    CopyWindow window(office.session, nullptr);
    window.show();
    copyAll(window);
    savePicture(window, "import-copy", common::languageCode(language));
  }
}

}  // namespace

#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/parameters/tablefile.h"
#include "configurator/workspace/denominationswindow.h"
#include "configurator/workspace/structure/dimensions.h"
#include "configurator/workspace/tests/workspacedesk.h"
#include "devices/calls.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::savePicture;

constexpr auto accountState = Text{900};
constexpr auto amount = Text{700};
constexpr auto barCodePluCount = Text{1108};
constexpr auto cancelled = Text{969};
constexpr auto changeGiven = Text{995};
constexpr auto cheques = Text{731};
constexpr auto departmentCount = Text{845};
constexpr auto departmentLink = Text{203};
constexpr auto descriptionLength = Text{697};
constexpr auto gifts = Text{864};
constexpr auto howOften = Text{908};
constexpr auto numberOf = Text{695};
constexpr auto percentageDiscounts = Text{1015};
constexpr auto promotionsName = Text{131};
constexpr auto spareTotal = Text{867};
constexpr auto totalsOfSet = Text{698};
constexpr auto uncollected = Text{734};
constexpr auto usableRates = Text{983};

constexpr auto tableSettings = "UDMQDescriptorsPresetFile.csv";  // on a pen drive, among others
constexpr qsizetype tableRecordLength = 75;                      // in Descr.TAV

constexpr auto cutShort = ":  62", missing = ":  53";  // errors with a file, as the boxes tell them
constexpr auto whileSavingTables = "SCRIVITAVOLISUFILE ";

// A table's line has its number from 10201 on, its price level and name, and the length of the name.
TEST(Tables, ChangeOnlyTheirOwnLinesOfAPresetFile) {
  WorkspaceDesk shop(Storing::PenDrive);
  const QString presets = shop.workFile(tableSettings);
  const QStringList before{
      "10205;03;32;",
      "",
      "10204;02BAR;40;more",  // table 4, with a length and a field of its own
      "note",
      "10202;01A;",       // table 2, without the length
      "10401;0011X;32;",  // no table
  };
  platform::writeLines(presets, before);
  shop.open();
  shop.nameTable(4, "SALA", "1");
  shop.nameTable(2, "ORTO", "02");
  shop.nameTable(9, "PORTICO", "3");
  const QStringList expected{
      "10205;03;32;",
      "",
      "10204;01SALA;40;more",  // keeps its length and its own field
      "note",
      "10202;02ORTO;32;",  // gets the usual length
      "10401;0011X;32;",
      "10209;03PORTICO;32;",  // is new
  };
  EXPECT_EQ(platform::readLines(presets), expected);
}

// Descr.TAV has a record for each table of a restaurant. Only the first table is edited, so in its record only the name
// and the price level may change, and nothing in the record of the second. The header's checksum is renewed.
TEST(Tables, ChangeOnlyTheirOwnBytesOfTheFile) {
  constexpr int firstTable = 150, secondTable = firstTable + tableRecordLength, checksum = 119;
  constexpr int level = 68, reserved = 44;  // within a table's record
  WorkspaceDesk shop(Storing::Files);
  const QString file = shop.desk.file("Descr.TAV");
  QByteArray expected = platform::readFile(file);
  expected.replace(firstTable + reserved, 4, "KEEP");
  expected.replace(secondTable, 9, "  VERANDA").replace(secondTable + reserved, 4, "KEEP");  // a name in the middle
  platform::writeFile(file, expected);
  shop.open();
  shop.nameTable(1, "GIARDINO", "3");
  const QByteArray saved = platform::readFile(file);
  expected.replace(firstTable, 40, QByteArray("GIARDINO").leftJustified(40));
  const QByteArray thirdLevelOfFour = "34";
  expected.replace(firstTable + level, 2, thirdLevelOfFour);
  EXPECT_EQ(saved, expected.replace(checksum, 4, saved.mid(checksum, 4)));
  EXPECT_EQ(checkAndUpgradeFiles(shop.session), 0) << "the program takes the saved file for damaged";
}

// The configuration has no tables yet. It gets none because the user looks at them. If he names one, an upload must
// send this one alone, and leave the others as they are on the register.
TEST(Tables, OfANewFileHaveAValueOnlyIfTheUserHasNamedThem) {
  constexpr int named = 2, other = 1;
  WorkspaceDesk shop(Storing::Files);
  const QString file = shop.desk.file("Descr.TAV");
  platform::deleteFile(file);
  shop.open();
  shop.visit<RestaurantTablesWindow>([&] { shop.window->restaurantTablesAction->trigger(); },
                                     [](RestaurantTablesWindow&) {});
  EXPECT_FALSE(platform::fileExists(file));
  shop.nameTable(named, "GIARDINO", "3");
  const TableFile tables(shop.session, restaurantTables);
  EXPECT_TRUE(tables.hasValue(named));
  EXPECT_FALSE(tables.hasValue(other));
}

// Descr.TAV has the tables of a restaurant. While the user names the first table, the file loses the last one.
TEST(Tables, SaveNothingInAFileThatWasCutShortMeanwhile) {
  WorkspaceDesk shop(Storing::Files);
  const QString file = shop.desk.file("Descr.TAV");
  const QByteArray cut = platform::readFile(file).chopped(tableRecordLength);
  shop.open();
  shop.visit<RestaurantTablesWindow>([&] { shop.window->restaurantTablesAction->trigger(); },
                                     [&](RestaurantTablesWindow& editor) {
                                       shop.typeTable(editor, 1, "SALA", "1");
                                       platform::writeFile(file, cut);
                                       expectBox(QString(whileSavingTables) + cutShort);
                                       click(editor.saveButton);
                                       EXPECT_TRUE(editor.saveButton->isEnabled());
                                     });
  EXPECT_EQ(platform::readFile(file), cut);
}

// The tables of a restaurant are not shown if their file has an error. For support, the error box names the command
// that failed.
TEST(Tables, TellThatTheirFileIsCutShortOrMissing) {
  const QString commandForTables = "C41_Click ";
  WorkspaceDesk configuration(Storing::Files);
  const QString file = configuration.desk.file("Descr.TAV");
  platform::writeFile(file, platform::readFile(file).chopped(tableRecordLength));
  configuration.open();
  expectBox(commandForTables + cutShort);
  configuration.window->restaurantTablesAction->trigger();

  WorkspaceDesk penDrive(Storing::PenDrive);
  platform::deleteFile(penDrive.workFile(tableSettings));
  expectBox(commandForTables + missing);
  penDrive.open().restaurantTablesAction->trigger();
}

// A new format number needs a line in the listing of its database. A listing has further lines for counts, headings and
// totals. How many these are is fixed, so the difference changes if a new format number gets no line.
TEST(Structure, HasALineForEachNewFormatNumber) {
  constexpr int notOnPenDrive = 0;
  constexpr int leftOut = 12;  // format numbers of the promotions that a pen drive does not tell
  const struct {
    const Database& database;
    int furtherInFile, furtherOnPenDrive;  // lines besides the format numbers
  } cases[] = {{departments, 59, 59},
               {internalPlu, 67, notOnPenDrive},
               {barCodePlu, 67, 19},
               {vatRates, 26, 26},
               {payments, 67, 64},
               {discounts, 19, 19},
               {hourBands, 11, 11},
               {merchandiseGroups, 9, 9},
               {operators, 115, 115},
               {customerAccounts, 69, 69},
               {promotions, 15, 8 - leftOut},
               {tickets, 63, 63}};
  for (const Storing storing : {Storing::Files, Storing::PenDrive}) {
    const bool onFile = storing == Storing::Files;
    WorkspaceDesk shop(storing);
    shop.open();
    for (const auto& [database, furtherInFile, furtherOnPenDrive] : cases) {
      if (!onFile && furtherOnPenDrive == notOnPenDrive)
        continue;
      EXPECT_EQ(shop.structureOf(database).size() - std::ssize(database.formatTable.numbers),
                onFile ? furtherInFile : furtherOnPenDrive)
          << database.dataFile.abbreviation << ' ' << nameOf(storing);
    }
  }
}

TEST(Structure, TellsTheNameOfTheFormat) {
  for (const Storing storing : {Storing::Files, Storing::PenDrive}) {
    WorkspaceDesk shop(storing);
    shop.open();
    shop.structureOf(tickets);
    EXPECT_EQ(shop.window->viewer->formatNameEdit->text(), shop.desk.ecr.formatName(tickets.protocol.number))
        << nameOf(storing);
  }
}

TEST(Structure, SelectsItsSecondLineAsTheFirstIsEmpty) {
  constexpr int secondLine = 1;
  for (const Storing storing : {Storing::Files, Storing::PenDrive}) {
    WorkspaceDesk shop(storing);
    shop.open();
    shop.structureOf(tickets);
    EXPECT_EQ(shop.window->viewer->lineList->currentRow(), secondLine) << nameOf(storing);
  }
}

// The list of a database's sizes takes the place of the tabs. Meanwhile the command that restores all tabs is disabled.
TEST(Structure, HidesTheTabsAndDisablesTheirCommandUntilTheUserGoesBack) {
  for (const Storing storing : {Storing::Files, Storing::PenDrive}) {
    SCOPED_TRACE(nameOf(storing));
    WorkspaceDesk shop(storing);
    WorkspaceWindow& window = shop.open();
    shop.structureOf(payments);
    EXPECT_FALSE(window.restoreAllAction->isEnabled());
    EXPECT_FALSE(window.tabs->isVisible());
    click(window.viewer->backButton);
    EXPECT_TRUE(window.restoreAllAction->isEnabled());
    EXPECT_TRUE(window.tabs->isVisible());
  }
}

// The last but one line of the payments' listing is a total that only a configuration has.
QString lineOfChangeGiven(WorkspaceDesk& shop) {
  return shop.structureOf(payments).last(2).first();
}
QString captionOfChangeGiven(const WorkspaceDesk& shop) {
  return (shop.text(changeGiven) + shop.text(amount)).leftJustified(50);
}

// The listing tells how many digits each total of the payments has. In Descr.PAY these are numbers of two bytes, from
// byte 220 on. The 97th is that of the change given.
TEST(Structure, TellsTheDigitsOfTheChangeGivenInAConfiguration) {
  constexpr qsizetype digitsOfTotals = 220, digitsOfChangeGiven = digitsOfTotals + 2 * 96;
  WorkspaceDesk shop(Storing::Files);
  shop.open();
  const QString file = shop.desk.file("Descr.PAY");
  const QByteArray seventySeven("\x4d\0", 2);
  platform::writeFile(file, platform::readFile(file).replace(digitsOfChangeGiven, 2, seventySeven));
  EXPECT_EQ(lineOfChangeGiven(shop), captionOfChangeGiven(shop) + " 77");
}

TEST(Structure, DoesNotTellTheDigitsOfTheChangeGivenOnAPenDrive) {
  WorkspaceDesk shop(Storing::PenDrive);
  shop.open();
  EXPECT_EQ(lineOfChangeGiven(shop), captionOfChangeGiven(shop) + "N.A.");
}

// The sizes are those of a new VELMORA 4200 with only 20 departments. A number has a blank in front, but most values of
// a pen drive are listed just as its file has them.
TEST(Structure, TellsTheSizesOfEachDatabase) {
  for (const Storing storing : {Storing::Files, Storing::PenDrive}) {
    const bool onFile = storing == Storing::Files;
    WorkspaceDesk shop(storing);
    shop.open();
    const auto text = [&shop](Text entry) { return shop.text(entry); };
    const QString indent(16, u' ');
    const struct {
      const Database& database;
      int line;  // from 1
      QString caption;
      const char *inFile, *onPenDrive;
    } lines[] = {
        // how many records the register has
        {departments, 2, text(departmentCount), " 20", " 20"},
        {barCodePlu, 2, text(barCodePluCount), " 4", " 4"},
        {vatRates, 3, text(usableRates), " 8", "8"},
        {payments, 8, "     " + text(datafiles::tickets.name), " 10", "10"},
        {discounts, 3, text(percentageDiscounts), " 10", " 10"},
        {operators, 2, text(numberOf) + text(words::operators), " 20", " 20"},
        {promotions, 3, "     " + text(promotionsName) + " NxM", " 4", "4"},
        {tickets, 2, text(numberOf) + text(datafiles::tickets.name), " 10", " 10"},
        // the sizes of fields
        {departments, 5, text(descriptionLength), " 24", " 24"},
        {barCodePlu, 8, text(departmentLink), " 1", " 1"},
        // how many digits the totals have
        {departments, 21, indent + ": " + text(words::quantity).trimmed(), " 6", "6"},
        {barCodePlu, 20, indent + ": " + text(words::quantity).trimmed(), " 6", " 6"},
        {vatRates, 16, text(uncollected).trimmed() + "    : " + text(amount), " 6", "6"},
        {vatRates, 17, text(cancelled) + indent + ": " + text(amount), " 10", "10"},
        {discounts, 19, indent + ":" + text(words::quantity), " 6", "6"},
        {operators, 48, text(cheques).trimmed() + "(" + text(howOften) + ")", " 0", "0"},
        {operators, 118, text(spareTotal) + "B (" + text(howOften) + ")", " 0", "0"},
        {customerAccounts, 32, text(cheques) + "(" + text(howOften) + ")", " 6", "6"},
        // what the register lacks
        {departments, 17, "Stock", " N.A.", " N.A."},
        {departments, 42, text(gifts) + "  : " + text(amount), " N.A.", "N.A."},
        {vatRates, 9, text(words::information) + "A", " N.A.", "N.A."},
        {merchandiseGroups, 7, text(words::information) + " A", " N.A.", " N.A."},
        {promotions, 6, "     ----------", " 0", "N.A."},
        // headings, which have no value
        {hourBands, 13, text(totalsOfSet) + " 2", "", ""},
        {customerAccounts, 76, text(accountState), "", ""},
    };
    for (const auto& [database, line, caption, inFile, onPenDrive] : lines)
      EXPECT_EQ(shop.structureOf(database).value(line - 1), caption.leftJustified(50) + (onFile ? inFile : onPenDrive))
          << database.dataFile.abbreviation << ", line " << line << (onFile ? " in the files" : " on the pen drive");
  }
}

// A line of a pen drive's structure file. Each field has a character for its length in front, and so has no separator.
QString structureLine(const QStringList& fields) {
  return QString::fromLatin1(devices::encodeCall(fields));
}

// The file has a line for the format's name and numbers, one for each of the two sets of totals, and one for the number
// of records. Some registers leave the line of the second set empty. Then the list lacks the lines of this set, but has
// all others. A line in which only one total is blank, as in secondTotals, does not count as empty.
TEST(Structure, LeavesOutOnlyTheSetOfTotalsThatAPenDriveDoesNotTell) {
  constexpr int linesOfASet = 4;      // an empty line, a heading and two totals
  constexpr int linesBeforeSets = 7;  // the number of records and the format numbers, with empty lines
  const QString format = structureLine({"ORA 1.0", "0", "24"}), firstTotals = structureLine({"1", "2"}),
                secondTotals = structureLine({"", "5"}), noTotals, records = structureLine({"1000"});
  WorkspaceDesk shop(Storing::PenDrive);
  shop.open();
  const QString file = shop.workFile("DBHourlyStruct.txt");
  platform::writeLines(file, {format, firstTotals, secondTotals, records});
  EXPECT_EQ(shop.structureOf(hourBands).size(), linesBeforeSets + 2 * linesOfASet);
  EXPECT_TRUE(shop.shownLines().value(1).endsWith(" 1000")) << "the number of records";
  platform::writeLines(file, {format, firstTotals, noTotals, records});
  EXPECT_EQ(shop.structureOf(hourBands).size(), linesBeforeSets + linesOfASet);
  EXPECT_TRUE(shop.shownLines().value(1).endsWith(" 1000")) << "the number of records, from behind the empty line";
}

void writeFormatOfHourBands(const WorkspaceDesk& shop, const QString& name) {
  const QString firstTotals = structureLine({"1", "2"}), secondTotals = structureLine({"", "5"});
  platform::writeLines(shop.workFile("DBHourlyStruct.txt"),
                       {structureLine({name, "0", "24"}), firstTotals, secondTotals, structureLine({"1000"})});
}

TEST(Structure, TellsThatAFormatHasNoName) {
  WorkspaceDesk shop(Storing::PenDrive);
  shop.open();
  const QString noName;
  writeFormatOfHourBands(shop, noName);
  shop.structureOf(hourBands);
  EXPECT_EQ(shop.window->viewer->formatNameEdit->text(), shop.text(words::notAvailable));
}

// Of the file with the operators' sizes, only the first line is left. For support, the error box names the command that
// failed.
TEST(Structure, TellsThatItsFileIsCutShort) {
  const QString commandForOperators = " C139_Click (ALLDBINGRID) ";
  WorkspaceDesk shop(Storing::PenDrive);
  shop.open();
  platform::writeLines(shop.workFile("DBOperatorStruct.txt"), {structureLine({"A"})});  // the first line alone
  expectBox(commandForOperators + cutShort);
  EXPECT_TRUE(shop.structureOf(operators).isEmpty());
}

// Most lists of sizes look whether their file is there. The list of the departments, like a few others, finds out when
// it reads the file. Then the error box names the command that failed, for support.
TEST(Structure, TellsThatItsFileIsMissing) {
  WorkspaceDesk shop(Storing::PenDrive);
  shop.open();
  platform::deleteFile(shop.workFile("DBVatStruct.txt"));
  expectBox(shop.text(words::databaseFileMissing) + "IVA !!");
  shop.structureOf(vatRates);

  const QString commandForDepartments = "C131_Click (ALLDBINGRID) ";
  platform::deleteFile(shop.workFile("DBDepartmentStruct.txt"));
  expectBox(shop.text(words::errorIn) + commandForDepartments + missing);
  shop.structureOf(departments);
}

// The dimensions are the sizes of all databases in one list. Its command is hidden until the user presses Ctrl+Alt+B.
void showCommandForDimensions(const WorkspaceWindow& window) {
  QTest::keyClick(window.pages.front()->grid, Qt::Key_B, Qt::ControlModifier | Qt::AltModifier);
}
QStringList listDimensions(WorkspaceDesk& shop) {
  WorkspaceWindow& window = shop.open();
  showCommandForDimensions(window);
  window.dimensionsAction->trigger();
  return shop.shownLines();
}

// The dimensions are the sizes of all databases in one list. The command for this list is hidden until the user presses
// Ctrl+Alt+B.
TEST(Dimensions, HaveACommandAfterCtrlAltB) {
  for (const Storing storing : {Storing::PenDrive, Storing::Files}) {
    WorkspaceDesk shop(storing);
    const WorkspaceWindow& window = shop.open();
    platform::Grid* const records = window.pages.front()->grid;
    QTest::keyClick(records, Qt::Key_B, Qt::ControlModifier);
    EXPECT_FALSE(window.dimensionsAction->isVisible()) << nameOf(storing);
    QTest::keyClick(records, Qt::Key_B, Qt::ControlModifier | Qt::AltModifier);
    EXPECT_TRUE(window.dimensionsAction->isVisible()) << nameOf(storing);
  }
}

// The dimensions are the sizes of all databases in one list. It has a heading for each database, then a line for each
// of its sizes: the value, the size's number, and the least and greatest value. The first size of the departments is
// their count, here 20 of at most 250.
TEST(Dimensions, BeginWithTheNumberOfDepartments) {
  const QStringList headingAndFirstSize{"  Reparti.", "  -------------------------- ", "     Val.   Id.  Min. Max. ",
                                        "     ---------------------- ", "     20   ; 1  ; 1  ; 250 "};
  for (const Storing storing : {Storing::PenDrive, Storing::Files}) {
    WorkspaceDesk shop(storing);
    EXPECT_EQ(listDimensions(shop).mid(1, 5), headingAndFirstSize) << nameOf(storing);  // behind an empty line
  }
}

// The dimensions are the sizes of all databases in one list. A configuration has room for 17 sizes of each database,
// and all are listed.
TEST(Dimensions, AreListedForElevenDatabasesOfAConfiguration) {
  constexpr int databasesInFile = 11, linesOfHeading = 5, sizesOfDatabase = 17, emptyLineAtTheEnd = 1;
  WorkspaceDesk shop(Storing::Files);
  EXPECT_EQ(listDimensions(shop).size(), databasesInFile * (linesOfHeading + sizesOfDatabase) + emptyLineAtTheEnd);
}

// The dimensions are the sizes of all databases in one list. Their file has two lines for each database on a pen drive,
// and a record of 300 bytes in a configuration. Here it has only one short line. For support, the error box names the
// command that failed.
TEST(Dimensions, TellThatTheirFileIsCutShort) {
  const QString commandForDimensions = " C1313_Click (ALLDBINGRID) ";
  for (const Storing storing : {Storing::PenDrive, Storing::Files}) {
    SCOPED_TRACE(nameOf(storing));
    WorkspaceDesk shop(storing);
    WorkspaceWindow& window = shop.open();
    showCommandForDimensions(window);
    const QString onlyOneLine = "1;1;20;0;50;";
    platform::writeLines(structure::dimensionsFilePath(shop.session), {onlyOneLine});
    expectBox(commandForDimensions + cutShort);
    window.dimensionsAction->trigger();
  }
}

// savePicture() fails if a window is too large or too small for its texts, or has a command that does nothing. The rest
// fills the windows and opens them.
TEST(AllTabs, FitInEveryLanguage) {
  for (const Language language : common::languages) {
    const QString code = common::languageCode(language);
    WorkspaceDesk shop(Storing::Files, "VELMORA 4200", language);
    WorkspaceWindow& window = shop.open();
    change(page(window, departments), 2, {{column::description, "SUMMER FESTIVAL"}});
    for (int tab = 0; const Page* each : window.pages) {
      window.tabs->setCurrentIndex(tab++);
      savePicture(window, QString("workspace-") + each->database.dataFile.abbreviation, code);
    }
    shop.visit<DenominationsWindow>([&] { click(window.denominationsButton); },
                                    [&](QWidget& list) { savePicture(list, "workspace-denominations", code); });
    shop.visit<RestaurantTablesWindow>([&] { window.restaurantTablesAction->trigger(); },
                                       [&](QWidget& editor) { savePicture(editor, "workspace-tables", code); });
    shop.visit<HelpWindow>([&] { window.helpAction->trigger(); },
                           [&](QWidget& help) { savePicture(help, "workspace-help", code); });
    shop.structureOf(payments);
    savePicture(window, "workspace-structure", code);
  }
}

}  // namespace

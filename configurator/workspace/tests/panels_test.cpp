#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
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

// A table's line has its number from 10201 on, its price level and name, and the length of the name.
TEST(Tables, ChangeOnlyTheirOwnLinesOfAPresetFile) {
  WorkspaceDesk shop(Storing::PenDrive);
  const QString presets = shop.workFile(tableSettings);
  platform::writeLines(presets, {"10205;03;32;", "", "10204;02BAR;40;more", "note", "10202;01A;", "10401;0011X;32;"});
  shop.open();
  shop.nameTable(4, "SALA", "1");
  shop.nameTable(2, "ORTO", "02");
  shop.nameTable(9, "PORTICO", "3");
  EXPECT_EQ(platform::readLines(presets), QStringList({"10205;03;32;", "", "10204;01SALA;40;more", "note",
                                                       "10202;02ORTO;32;", "10401;0011X;32;", "10209;03PORTICO;32;"}));
}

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
  expected.replace(firstTable + level, 2, "34");  // its price level and the highest one
  EXPECT_EQ(saved, expected.replace(checksum, 4, saved.mid(checksum, 4)));
  EXPECT_EQ(checkConfigurationOrShowError(shop.session), 0);
}

TEST(Tables, SaveNothingInAFileThatWasCutShortMeanwhile) {
  WorkspaceDesk shop(Storing::Files);
  const QString file = shop.desk.file("Descr.TAV");
  const QByteArray cut = platform::readFile(file).chopped(tableRecordLength);
  shop.open();
  shop.visit<TablesWindow>([&] { shop.window->tables->trigger(); },
                           [&](TablesWindow& editor) {
                             shop.typeTable(editor, 1, "SALA", "1");
                             platform::writeFile(file, cut);
                             expectBox(QString("SCRIVITAVOLISUFILE ") + cutShort);
                             click(editor.save);
                             EXPECT_TRUE(editor.save->isEnabled());
                           });
  EXPECT_EQ(platform::readFile(file), cut);
}

TEST(Tables, TellThatTheirFileIsCutShortOrMissing) {
  const QString commandInMessage = "C41_Click ";  // which opens the tables
  WorkspaceDesk configuration(Storing::Files);
  const QString file = configuration.desk.file("Descr.TAV");
  platform::writeFile(file, platform::readFile(file).chopped(tableRecordLength));
  configuration.open();
  expectBox(commandInMessage + cutShort);
  configuration.window->tables->trigger();

  WorkspaceDesk penDrive(Storing::PenDrive);
  platform::deleteFile(penDrive.workFile(tableSettings));
  expectBox(commandInMessage + missing);
  penDrive.open().tables->trigger();
}

// A new format number needs a line in its database's listing. The other lines are counts, headings and totals. On a pen
// drive, the listing of the promotions leaves out 12 numbers and has 8 other lines, hence the -4.
TEST(Structure, HasALineForEachFormatNumberOfItsDatabase) {
  const struct {
    const Database& database;
    int furtherInFile, furtherOnPenDrive;  // lines besides the format numbers
  } cases[] = {{departments, 59, 59}, {internalPlus, 67, 0},      {barCodePlus, 67, 19}, {vatRates, 26, 26},
               {payments, 67, 64},    {discounts, 19, 19},        {hourBands, 11, 11},   {merchandiseGroups, 9, 9},
               {operators, 115, 115}, {customerAccounts, 69, 69}, {promotions, 15, -4},  {tickets, 63, 63}};
  for (const Storing storing : {Storing::Files, Storing::PenDrive}) {
    const bool onFile = storing == Storing::Files;
    WorkspaceDesk shop(storing);
    shop.open();
    for (const auto& [database, furtherInFile, furtherOnPenDrive] : cases) {
      if (!onFile && &database == &internalPlus)  // a pen drive has none
        continue;
      EXPECT_EQ(shop.structureOf(database).size() - std::ssize(database.format.numbers),
                onFile ? furtherInFile : furtherOnPenDrive)
          << database.names.file.abbreviation;
    }
  }
}

TEST(Structure, TellsTheNameOfTheFormat) {
  for (const Storing storing : {Storing::Files, Storing::PenDrive}) {
    WorkspaceDesk shop(storing);
    WorkspaceWindow& window = shop.open();
    shop.structureOf(tickets);
    EXPECT_EQ(window.viewer->formatName->text(), "TIK 1.0");
    EXPECT_EQ(window.viewer->lines->currentRow(), 1) << "the first line is empty, so the second one is selected";
  }
}

TEST(Structure, HidesTheTabsUntilTheUserGoesBack) {
  for (const Storing storing : {Storing::Files, Storing::PenDrive}) {
    WorkspaceDesk shop(storing);
    WorkspaceWindow& window = shop.open();
    shop.structureOf(payments);
    EXPECT_FALSE(window.restoreAll->isEnabled());
    EXPECT_FALSE(window.tabs->isVisible());
    click(window.viewer->back);
    EXPECT_TRUE(window.restoreAll->isEnabled());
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

// A number has a blank in front, but most values of a pen drive are listed just as its file has them. N.A. stands for
// what the register lacks.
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
        {departments, 2, text(departmentCount), " 20", " 20"},
        {departments, 5, text(descriptionLength), " 24", " 24"},
        {departments, 17, "Stock", " N.A.", " N.A."},
        {departments, 21, indent + ": " + text(words::quantity).trimmed(), " 6", "6"},
        {departments, 42, text(gifts) + "  : " + text(amount), " N.A.", "N.A."},
        {barCodePlus, 2, text(barCodePluCount), " 4", " 4"},
        {barCodePlus, 8, text(departmentLink), " 1", " 1"},
        {barCodePlus, 20, indent + ": " + text(words::quantity).trimmed(), " 6", " 6"},
        {vatRates, 3, text(usableRates), " 8", "8"},
        {vatRates, 9, text(words::information) + "A", " N.A.", "N.A."},
        {vatRates, 16, text(uncollected).trimmed() + "    : " + text(amount), " 6", "6"},
        {vatRates, 17, text(cancelled) + indent + ": " + text(amount), " 10", "10"},
        {payments, 8, "     " + text(datafiles::tickets.name), " 10", "10"},
        {discounts, 3, text(percentageDiscounts), " 10", " 10"},
        {discounts, 19, indent + ":" + text(words::quantity), " 6", "6"},
        {hourBands, 13, text(totalsOfSet) + " 2", "", ""},
        {merchandiseGroups, 7, text(words::information) + " A", " N.A.", " N.A."},
        {operators, 2, text(numberOf) + text(words::operators), " 20", " 20"},
        {operators, 48, text(cheques).trimmed() + "(" + text(howOften) + ")", " 0", "0"},
        {operators, 118, text(spareTotal) + "B (" + text(howOften) + ")", " 0", "0"},
        {customerAccounts, 32, text(cheques) + "(" + text(howOften) + ")", " 6", "6"},
        {customerAccounts, 76, text(accountState), "", ""},
        {promotions, 3, "     " + text(promotionsName) + " NxM", " 4", "4"},
        {promotions, 6, "     ----------", " 0", "N.A."},
        {tickets, 2, text(numberOf) + text(datafiles::tickets.name), " 10", " 10"},
    };
    for (const auto& [database, line, caption, inFile, onPenDrive] : lines)
      EXPECT_EQ(shop.structureOf(database).value(line - 1), caption.leftJustified(50) + (onFile ? inFile : onPenDrive))
          << database.names.file.abbreviation << ", line " << line << (onFile ? " in the files" : " on the pen drive");
  }
}

// A line of a pen drive's structure file. Each field has a character for its length in front, and so has no separator.
QString structureLine(const QStringList& fields) {
  return QString::fromLatin1(devices::encodeCall(fields));
}

// The file has a line for the format's name and numbers, one for each of the two sets of totals, and one for the number
// of records. Some registers leave the line of the second set empty.
TEST(Structure, LeavesOutTheSetOfTotalsThatAPenDriveDoesNotTell) {
  constexpr int linesWithBothSets = 15, linesWithOneSet = 11;
  const QString format = structureLine({"ORA 1.0", "0", "24"}), firstTotals = structureLine({"1", "2"}),
                secondTotals = structureLine({"", "5"}), noTotals, records = structureLine({"1000"});
  WorkspaceDesk shop(Storing::PenDrive);
  shop.open();
  const QString file = shop.workFile("DBHourlyStruct.txt");
  platform::writeLines(file, {format, firstTotals, secondTotals, records});
  EXPECT_EQ(shop.structureOf(hourBands).size(), linesWithBothSets);
  EXPECT_TRUE(shop.shownLines().value(1).endsWith(" 1000")) << "the number of records";
  platform::writeLines(file, {format, firstTotals, noTotals, records});
  EXPECT_EQ(shop.structureOf(hourBands).size(), linesWithOneSet);
  EXPECT_TRUE(shop.shownLines().value(1).endsWith(" 1000")) << "the number of records, from behind the empty line";
}

TEST(Structure, TellsThatAFormatHasNoName) {
  const QString noName;
  WorkspaceDesk shop(Storing::PenDrive);
  shop.open();
  platform::writeLines(shop.workFile("DBHourlyStruct.txt"),
                       {structureLine({noName, "0", "24"}), structureLine({"1", "2"}), structureLine({"", "5"}),
                        structureLine({"1000"})});
  shop.structureOf(hourBands);
  EXPECT_EQ(shop.window->viewer->formatName->text(), shop.text(words::notAvailable));
}

TEST(Structure, TellsThatItsFileIsCutShort) {
  const QString commandInMessage = " C139_Click (ALLDBINGRID) ";  // which lists the operators' structure
  WorkspaceDesk shop(Storing::PenDrive);
  shop.open();
  platform::writeLines(shop.workFile("DBOperatorStruct.txt"), {structureLine({"A"})});  // the first line alone
  expectBox(commandInMessage + cutShort);
  EXPECT_TRUE(shop.structureOf(operators).isEmpty());
}

// Most listings look whether their file is there. That of the departments, like a few others, finds out when it reads.
TEST(Structure, TellsThatItsFileIsMissing) {
  WorkspaceDesk shop(Storing::PenDrive);
  shop.open();
  platform::deleteFile(shop.workFile("DBVatStruct.txt"));
  expectBox(shop.text(words::databaseFileMissing) + "IVA !!");
  shop.structureOf(vatRates);

  const QString commandInMessage = "C131_Click (ALLDBINGRID) ";  // which lists the departments' structure
  platform::deleteFile(shop.workFile("DBDepartmentStruct.txt"));
  expectBox(shop.text(words::errorIn) + commandInMessage + missing);
  shop.structureOf(departments);
}

// The command that lists the dimensions is hidden until its shortcut is pressed.
void pressCtrlAltB(const WorkspaceWindow& window) {
  QTest::keyClick(window.pages.front()->records, Qt::Key_B, Qt::ControlModifier | Qt::AltModifier);
}

TEST(Dimensions, AreListedAfterCtrlAltB) {
  constexpr int databasesInFile = 11, linesOfHeading = 5, entriesOfDatabase = 17, lastLine = 1;
  constexpr int linesOfFile = databasesInFile * (linesOfHeading + entriesOfDatabase) + lastLine;
  for (const Storing storing : {Storing::PenDrive, Storing::Files}) {
    WorkspaceDesk shop(storing);
    WorkspaceWindow& window = shop.open();
    QTest::keyClick(window.pages.front()->records, Qt::Key_B, Qt::ControlModifier);
    EXPECT_FALSE(window.dimensions->isVisible());
    pressCtrlAltB(window);
    ASSERT_TRUE(window.dimensions->isVisible());
    window.dimensions->trigger();
    EXPECT_EQ(shop.shownLines().mid(1, 5),
              QStringList({"  Reparti.", "  -------------------------- ", "     Val.   Id.  Min. Max. ",
                           "     ---------------------- ", "     20   ; 1  ; 1  ; 250 "}));
    if (storing == Storing::Files) {
      EXPECT_EQ(shop.shownLines().size(), linesOfFile);
    }
  }
}

TEST(Dimensions, TellThatTheirFileIsCutShort) {
  const QString commandInMessage = " C1313_Click (ALLDBINGRID) ";  // which lists the dimensions
  for (const Storing storing : {Storing::PenDrive, Storing::Files}) {
    WorkspaceDesk shop(storing);
    WorkspaceWindow& window = shop.open();
    pressCtrlAltB(window);                       // shows the command
    const QString onlyOneLine = "1;1;20;0;50;";  // a pen drive has two for each database
    platform::writeLines(structure::dimensionsFilePath(shop.session), {onlyOneLine});
    expectBox(commandInMessage + cutShort);
    window.dimensions->trigger();
  }
}

TEST(AllTabs, ArePicturedInEveryLanguage) {
  for (const Language language : common::languages) {
    const QString code = common::languageCode(language);
    WorkspaceDesk shop(Storing::Files, "VELMORA 4200", language);
    WorkspaceWindow& window = shop.open();
    change(page(window, departments), 2, {{column::description, "SUMMER FESTIVAL"}});
    for (int tab = 0; const Page* each : window.pages) {
      window.tabs->setCurrent(tab++);
      savePicture(window, QString("workspace-") + each->database.names.file.abbreviation, code);
    }
    shop.visit<DenominationsWindow>([&] { click(window.denominations); },
                                    [&](QWidget& list) { savePicture(list, "workspace-denominations", code); });
    shop.visit<TablesWindow>([&] { window.tables->trigger(); },
                             [&](QWidget& editor) { savePicture(editor, "workspace-tables", code); });
    shop.visit<HelpWindow>([&] { window.help->trigger(); },
                           [&](QWidget& help) { savePicture(help, "workspace-help", code); });
    shop.structureOf(payments);
    savePicture(window, "workspace-structure", code);
  }
}

}  // namespace

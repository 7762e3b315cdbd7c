#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/workspace/denominationswindow.h"
#include "configurator/workspace/structure/dimensions.h"
#include "configurator/workspace/tests/workspacedesk.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::expectInput;
using platform::testing::savePicture;

constexpr auto numberOf = Text{695};
constexpr auto amount = Text{700};
constexpr auto cheques = Text{731};
constexpr auto howOften = Text{908};

TEST(Tables, ChangeOnlyTheirOwnLinesOfAPresetFile) {
  WorkspaceDesk shop(Storing::PenDrive);
  const QString presets = shop.work("UDMQDescriptorsPresetFile.csv");
  platform::writeLines(presets, {"10205;03;32;", "", "10204;02BAR;40;more", "note", "10202;01A;", "10401;0011X;32;"});
  shop.open();
  shop.nameTable(4, "SALA", "1");
  shop.nameTable(2, "ORTO", "02");
  shop.nameTable(9, "PORTICO", "3");
  EXPECT_EQ(platform::readLines(presets), QStringList({"10205;03;32;", "", "10204;01SALA;40;more", "note",
                                                       "10202;02ORTO;32;", "10401;0011X;32;", "10209;03PORTICO;32;"}));
}

TEST(Tables, ChangeOnlyTheirOwnBytesOfTheFile) {
  constexpr int first = 150, second = 225, reserved = 44, level = 68, checksum = 119;
  WorkspaceDesk shop(Storing::Files);
  const QString file = shop.desk.file("Descr.TAV");
  QByteArray expected = platform::readFile(file);
  expected.replace(first + reserved, 4, "KEEP").replace(second, 2, "  ").replace(second + reserved, 4, "KEEP");
  platform::writeFile(file, expected);
  shop.open();
  shop.nameTable(1, "GIARDINO", "3");
  const QByteArray saved = platform::readFile(file);
  expected.replace(first, 40, QByteArray("GIARDINO").leftJustified(40)).replace(first + level, 2, "34");
  EXPECT_EQ(saved, expected.replace(checksum, 4, saved.mid(checksum, 4)));
  EXPECT_EQ(checkConfiguration(shop.session), 0);
}

TEST(Tables, TellAShortOrMissingFile) {
  {
    WorkspaceDesk shop(Storing::Files);
    const QString file = shop.desk.file("Descr.TAV");
    const QByteArray cut = platform::readFile(file).chopped(75);
    shop.open();
    shop.visit<TablesWindow>([&] { shop.window->tables->trigger(); },
                             [&](TablesWindow& editor) {
                               expectInput("", "SALA");
                               expectInput("", "1");
                               Q_EMIT editor.tables->shownRows->picked(1, 0);
                               platform::writeFile(file, cut);
                               expectBox("SCRIVITAVOLISUFILE :  62");
                               click(editor.save);
                               EXPECT_TRUE(editor.save->isEnabled());
                             });
    expectBox("C41_Click :  62");
    shop.window->tables->trigger();
    EXPECT_EQ(platform::readFile(file), cut);
  }
  WorkspaceDesk shop(Storing::PenDrive);
  platform::deleteFile(shop.work("UDMQDescriptorsPresetFile.csv"));
  expectBox("C41_Click :  53");
  shop.open().tables->trigger();
}

TEST(Structure, HasTheLinesOfEachDatabaseInBothModes) {
  const struct {
    const Database& database;
    int inFile, onPenDrive;  // so many lines more than format numbers
  } lengths[] = {{departments, 59, 59}, {internalPlus, 67, 0},      {barCodePlus, 67, 19}, {vatRates, 26, 26},
                 {payments, 67, 64},    {discounts, 19, 19},        {hourBands, 11, 11},   {merchandiseGroups, 9, 9},
                 {operators, 115, 115}, {customerAccounts, 69, 69}, {promotions, 15, -4},  {tickets, 63, 63}};
  for (const Storing storing : {Storing::Files, Storing::PenDrive}) {
    const bool onFile = storing == Storing::Files;
    WorkspaceDesk shop(storing);
    WorkspaceWindow& window = shop.open();
    for (const auto& [database, inFile, onPenDrive] : lengths) {
      if (onFile || &database != &internalPlus) {
        EXPECT_EQ(shop.listing(database).size() - std::ssize(database.format.numbers), onFile ? inFile : onPenDrive)
            << database.names.file.abbreviation;
      }
    }
    EXPECT_EQ(window.viewer->formatName->text(), "TIK 1.0");
    EXPECT_EQ(window.viewer->lines->currentRow(), 1);

    const auto text = [&shop](Text entry) { return shop.text(entry); };
    const QString indent(16, u' ');
    const struct {
      const Database& database;
      int line;  // from 1
      QString caption;
      const char *inFile, *onPenDrive;
    } lines[] = {
        {departments, 2, text(Text{845}), " 20", " 20"},
        {departments, 5, text(Text{697}), " 24", " 24"},
        {departments, 17, "Stock", " N.A.", " N.A."},
        {departments, 21, indent + ": " + text(words::quantity).trimmed(), " 6", "6"},
        {departments, 42, text(Text{864}) + "  : " + text(amount), " N.A.", "N.A."},
        {barCodePlus, 2, text(Text{1108}), " 4", " 4"},
        {barCodePlus, 8, text(Text{203}), " 1", " 1"},
        {barCodePlus, 20, indent + ": " + text(words::quantity).trimmed(), " 6", " 6"},
        {vatRates, 3, text(Text{983}), " 8", "8"},
        {vatRates, 9, text(words::information) + "A", " N.A.", "N.A."},
        {vatRates, 16, text(Text{734}).trimmed() + "    : " + text(amount), " 6", "6"},
        {vatRates, 17, text(Text{969}) + indent + ": " + text(amount), " 10", "10"},
        {payments, 8, "     " + text(datafiles::tickets.name), " 10", "10"},
        {discounts, 3, text(Text{1015}), " 10", " 10"},
        {discounts, 19, indent + ":" + text(words::quantity), " 6", "6"},
        {hourBands, 13, text(Text{698}) + " 2", "", ""},
        {merchandiseGroups, 7, text(words::information) + " A", " N.A.", " N.A."},
        {operators, 2, text(numberOf) + text(words::operators), " 20", " 20"},
        {operators, 48, text(cheques).trimmed() + "(" + text(howOften) + ")", " 0", "0"},
        {operators, 118, text(Text{867}) + "B (" + text(howOften) + ")", " 0", "0"},
        {customerAccounts, 32, text(cheques) + "(" + text(howOften) + ")", " 6", "6"},
        {customerAccounts, 76, text(Text{900}), "", ""},
        {promotions, 3, "     " + text(Text{131}) + " NxM", " 4", "4"},
        {promotions, 6, "     ----------", " 0", "N.A."},
        {tickets, 2, text(numberOf) + text(datafiles::tickets.name), " 10", " 10"},
    };
    for (const auto& [database, line, caption, inFile, onPenDrive] : lines)
      EXPECT_EQ(shop.listing(database).value(line - 1), shop.caption(caption) + (onFile ? inFile : onPenDrive));
    if (onFile) {
      // The last two lines of the payments come from the end of their record, here number 96.
      QFile file(shop.session.configurationFolder + "/Descr.PAY");
      ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.seek(220 + 2 * 96));
      file.write(QByteArray::fromHex("4d00"));
    }
    EXPECT_EQ(shop.listing(payments).last(2).first(),
              shop.caption(text(Text{995}) + text(amount)) + (onFile ? " 77" : "N.A."));

    EXPECT_FALSE(window.restoreAll->isEnabled() || window.tabs->isVisible());
    click(window.viewer->back);
    EXPECT_TRUE(window.restoreAll->isEnabled() && window.tabs->isVisible());
  }
}

TEST(Structure, TellsWhatItCannotRead) {
  WorkspaceDesk shop(Storing::PenDrive);
  shop.open();
  platform::writeLines(shop.work("DBHourlyStruct.txt"), {" !0\"24", "!1!2", " !5", "$1000"});
  EXPECT_EQ(shop.listing(hourBands).size(), 15);
  EXPECT_TRUE(shop.lines().value(1).endsWith(" 1000"));
  platform::writeLines(shop.work("DBHourlyStruct.txt"), {" !0\"24", "!1!2", "", "#999"});
  EXPECT_EQ(shop.listing(hourBands).size(), 11);
  EXPECT_EQ(shop.window->viewer->formatName->text(), shop.text(words::notAvailable));
  platform::writeLines(shop.work("DBOperatorStruct.txt"), {"!A"});
  expectBox(" C139_Click (ALLDBINGRID) :  62");
  EXPECT_TRUE(shop.listing(operators).isEmpty());
  platform::deleteFile(shop.work("DBVatStruct.txt"));
  expectBox(shop.text(words::databaseFileMissing) + "IVA !!");
  shop.listing(vatRates);
  platform::deleteFile(shop.work("DBDepartmentStruct.txt"));
  expectBox(shop.text(words::errorIn) + "C131_Click (ALLDBINGRID) :  53");
  shop.listing(departments);
}

TEST(Structure, ListsAllDimensionsForWhoKnowsTheKeys) {
  for (const Storing storing : {Storing::PenDrive, Storing::Files}) {
    WorkspaceDesk shop(storing);
    WorkspaceWindow& window = shop.open();
    QTest::keyClick(window.pages.front()->records, Qt::Key_B, Qt::ControlModifier);
    EXPECT_FALSE(window.dimensions->isVisible());
    QTest::keyClick(window.pages.front()->records, Qt::Key_B, Qt::ControlModifier | Qt::AltModifier);
    ASSERT_TRUE(window.dimensions->isVisible());
    window.dimensions->trigger();
    EXPECT_EQ(shop.lines().mid(1, 5),
              QStringList({"  Reparti.", "  -------------------------- ", "     Val.   Id.  Min. Max. ",
                           "     ---------------------- ", "     20   ; 1  ; 1  ; 250 "}));
    EXPECT_TRUE(storing == Storing::PenDrive || shop.lines().size() == 243);
    const QString file = structure::dimensionsFile(shop.session);
    platform::writeLines(file, {"1;1;20;0;50;"});
    expectBox(" C1313_Click (ALLDBINGRID) :  62");
    window.dimensions->trigger();
  }
}

TEST(AllTabs, ArePicturedInEveryLanguage) {
  for (const Language language : common::languages) {
    const QString code = common::languageCode(language);
    WorkspaceDesk shop(Storing::Files, "VELMORA 4200", language);
    WorkspaceWindow& window = shop.open();
    change(page(window, departments), 2, {{2, "SUMMER FESTIVAL"}});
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
    shop.listing(payments);
    savePicture(window, "workspace-structure", code);
  }
}

}  // namespace

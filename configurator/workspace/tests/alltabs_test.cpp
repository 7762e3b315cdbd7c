#include "configurator/databases/parameters/tablewindow.h"
#include "configurator/shell/pendrive.h"
#include "configurator/workspace/denominationswindow.h"
#include "configurator/workspace/tableswindow.h"
#include "configurator/workspace/tests/hands.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::expectInput;
using platform::testing::savePicture;

enum class Storing { Files, PenDrive };

// The workspace on what a register holds, read into a configuration or written to a pen drive.
class Shop {
 public:
  explicit Shop(Storing storing, const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : desk(model, language) {
    desk.ecr.setRecords(30, 0, 10);
    desk.ecr.setRecords(32, 0, 20);
    desk.ecr.setRecords(39, 0, 5);
    desk.choose("ROSSI");
    if (storing == Storing::Files) {
      Report report;
      EXPECT_EQ(TRANSFERECRFILE(session, everything, report), 0);
    } else {
      session.CartellaLavoro = desk.ecr.writePenDrive(desk.suite.suite());
      session.FlagPenDrive = true;
    }
    session.link().close();
    session.ModalitaSuEcr = false;
    session.limits = {};
    if (storing == Storing::Files)
      EXPECT_EQ(VERIFICACONGRUENZACONFIGURAZIONE(session), 0);
    else
      LetturaDatiDaUSB(session);
  }

  AllDBinGrid& open() {
    window.emplace(session, nullptr);
    window->show();
    return *window;
  }
  QString work(const QString& name) const { return session.CartellaLavoro + '/' + name; }
  QString caption(const QString& words) const { return words.leftJustified(50); }
  QString text(int number) const { return session.texts[Text{number}]; }

  QStringList listing(const Database& database) {
    const auto all = structure::listings();
    const auto isIt = [&](const structure::Listing& each) { return &each.database == &database; };
    window->C13[std::ranges::find_if(all, isIt) - all.begin()]->trigger();
    return lines();
  }
  QStringList lines() const {
    QStringList all;
    for (int row = 0; row < window->Frame1->List1->count(); ++row)
      all += window->Frame1->List1->item(row)->text();
    return all;
  }

  // The work is done in the window that the command opens.
  template <typename Window>
  void visit(const std::function<void()>& command, const std::function<void(Window&)>& work) {
    QTimer::singleShot(0, &*window, [&] {
      Window& opened = *window->findChild<Window*>();
      work(opened);
      opened.leave();
    });
    command();
  }
  void nameTable(int row, const QString& name, const QString& level) {
    visit<TablesWindow>([this] { window->C41->trigger(); },
                        [&](TablesWindow& tables) {
                          expectInput(text(1127) + ' ' + QString::number(row), name);
                          expectInput("( Max  4)", level);
                          Q_EMIT tables.MSFlexGrid16->grid->picked(row, 1);
                          expectBox(text(738), Reply::No);
                          tables.close();
                          expectBox(text(728));
                          click(tables.Command36);
                        });
  }

  // The second row of each tab with a fixed number of them.
  void changeEveryTab() {
    for (const Tab& tab : workspaceTabs())
      if (&tab.database != &barCodePlus && hasFormatFile(session, tab.database))
        change(page(*window, tab.database), 2, {{2, "FESTA"}});
    expectBox(text(728));
    window->C12->trigger();
  }

  const Groups everything{Group::Databases, Group::BarCodePlu, Group::Operators, Group::Accounts};
  LinkedDesk desk;
  Session& session = desk.session;
  std::optional<AllDBinGrid> window;
};

TEST(AllTabs, BringTheirChangesToTheRegister) {
  Shop shop(Storing::Files);
  shop.open();
  shop.changeEveryTab();
  shop.nameTable(1, "GIARDINO", "02");
  shop.window.reset();
  EXPECT_EQ(VERIFICACONGRUENZACONFIGURAZIONE(shop.session), 0);

  shop.desk.open(shop.desk.ecr);
  Report report;
  ASSERT_EQ(TRANSFERFILEECR(shop.session, shop.everything, report), 0) << report.lines.join('\n').toStdString();
  for (const int database : {30, 32, 33, 34, 35, 36, 37, 38, 39, 40, 41})
    EXPECT_TRUE(shop.desk.ecr.record(database, 1, 2).contains("FESTA")) << database;
  EXPECT_EQ(shop.desk.ecr.record(39, 0, 1).mid(0, 2), QStringList({"BAR CENTRALE", "PIAZZA ROMA 1"}));
  EXPECT_EQ(shop.desk.ecr.dump().filter("text 10201: 02GIARDINO").size(), 1);
}

TEST(AllTabs, ChangeOnlyTheirFieldsOnAPenDrive) {
  Shop shop(Storing::PenDrive);
  std::map<QString, QStringList> before;
  for (const QString& name : platform::filesIn(shop.work({})))
    before[name] = platform::readLines(shop.work(name));
  shop.open();
  EXPECT_TRUE(page(*shop.window, internalPlus).missing->isVisible());
  shop.changeEveryTab();

  int changedFiles = 0;
  for (auto [name, lines] : before) {
    const QStringList now = platform::readLines(shop.work(name));
    if (now == lines)
      continue;
    ++changedFiles;
    QStringList fields = lines[1].split(u';');
    fields[name == u"DBPaymentDesc.csv" ? 2 : 0] = "FESTA";
    lines[1] = fields.join(u';');
    EXPECT_EQ(now, lines) << name.toStdString();
  }
  EXPECT_EQ(changedFiles, 13);  // ten tabs; VAT has three files, accounts have two
  const QString presets = shop.work("UDMQDescriptorsPresetFile.csv");
  QStringList lines = platform::readLines(presets);
  lines.removeIf([](const QString& line) { return line.startsWith("10205;"); });
  platform::writeLines(presets, lines << "10205;03;32;");
  shop.nameTable(4, "SALA", "7");
  EXPECT_TRUE(platform::readLines(presets).contains("10205;03;32;"));  // untouched, and without a name
  EXPECT_TRUE(platform::readLines(presets).contains("10204;01SALA;32;"));
}

TEST(AllTabs, CompleteAShortLineAndKeepTheOthers) {
  Shop shop(Storing::PenDrive);
  platform::writeLines(shop.work("DBDiscountMarkUpDesc.csv"), {"", "A", " ", "B;5"});
  platform::writeLines(shop.work("DBGroupDesc.csv"), {"FOOD;0002;X;", "DRINKS;0;;"});
  platform::deleteFile(shop.work("DBGroupStruct.txt"));
  platform::writeLines(shop.work("DBOperatorDesc.csv"), {"OWNER;----;2;0;"});
  platform::deleteFile(shop.work("DBInternalClientAccountReg.csv"));
  const QByteArray accounts = platform::readFile(shop.work("DBInternalClientAccountDesc.csv"));
  expectBox("LEGGIOPERATORIDAFILE :  62");
  AllDBinGrid& window = shop.open();

  const platform::CellStore& groups = page(window, merchandiseGroups).table.cells;
  EXPECT_EQ(groups.rows(), 3);
  EXPECT_EQ(groups.text(1, 3) + groups.text(1, 4), "X2");
  change(page(window, discounts), 2, {{2, "C"}});
  TablePage& customers = page(window, customerAccounts);
  customers.table.cells.setText(2, RowToEdit::Mark, RowToEdit::Changed);
  customers.table.cells.setText(2, 2, "NEW");
  customers.table.DbSalvato = false;
  expectBox("SCRIVICLIENTISUFILE :  53");
  window.C12->trigger();
  EXPECT_EQ(platform::readLines(shop.work("DBDiscountMarkUpDesc.csv")), QStringList({"", "A", " ", "C;5;0;"}));
  EXPECT_EQ(platform::readFile(shop.work("DBInternalClientAccountDesc.csv")), accounts);
  EXPECT_FALSE(customers.isSaved());
}

TEST(AllTabs, GiveTheAccountsThatTheStateFileLacksTheirOwnFields) {
  Shop shop(Storing::PenDrive);
  const QString states = shop.work("DBInternalClientAccountReg.csv");
  const QString first = platform::readLines(states).first().section(u';', 0, 10);
  TablePage& customers = page(shop.open(), customerAccounts);
  change(customers, 2, {{2, "FESTA"}});
  platform::writeLines(states, {});
  expectBox(shop.text(728));
  click(customers.save);
  EXPECT_EQ(platform::readLines(states).value(0).section(u';', 0, 10), first);
}

TEST(AllTabs, DoNotSealAFileThatWasCutShortMeanwhile) {
  Shop shop(Storing::Files, "VELMORA 240");
  TablePage& groups = page(shop.open(), merchandiseGroups);
  change(groups, 1, {{2, "FESTA"}});
  const QByteArray cut = platform::readFile(shop.desk.file("Descr.GRM")).chopped(80);
  platform::writeFile(shop.desk.file("Descr.GRM"), cut);
  expectBox(":  62");
  click(groups.save);
  EXPECT_EQ(platform::readFile(shop.desk.file("Descr.GRM")), cut);
  EXPECT_FALSE(groups.isSaved());
}

TEST(AllTabs, TellAFileThatIsCutShort) {
  Shop shop(Storing::Files, "VELMORA 240");
  platform::writeFile(shop.desk.file("Descr.GRM"), platform::readFile(shop.desk.file("Descr.GRM")).chopped(80));
  expectBox("LEGGIGRMSUFILE :  62");
  AllDBinGrid& window = shop.open();
  EXPECT_EQ(window.pages.size(), 12u);
  EXPECT_EQ(page(window, departments).table.records(), 20);
  EXPECT_TRUE(page(window, operators).missing->isVisible());
  EXPECT_FALSE(window.Command34->isVisible() || window.Command31->isEnabled() || window.C13.back()->isEnabled());
}

TEST(AllTabs, ShadeAndRefuseTheRegistersOwnRows) {
  const struct {
    const char* model;
    Storing storing;
    const Database& database;
    std::vector<int> grey, refused;
  } cases[] = {
      {"VELMORA 4200", Storing::PenDrive, vatRates, {9}, {9}},
      {"VELMORA 4200I", Storing::Files, vatRates, {}, {8}},
      {"VELMORA 4200", Storing::PenDrive, discounts, {11, 22, 28, 34}, {11, 22, 28, 34}},
      {"VELMORA DART", Storing::Files, discounts, {3, 4}, {3, 4}},
      {"VELMORA 4200", Storing::PenDrive, promotions, {5}, {5}},
      {"VELMORA 420", Storing::Files, promotions, {5, 9, 12}, {5, 9, 12}},
      {"VELMORA 360", Storing::Files, promotions, {6}, {6}},
      {"VELMORA 180", Storing::Files, customerAccounts, {}, {1, 2, 3, 4, 5}},
      {"VELMORA 240", Storing::Files, payments, {7, 8, 9, 10, 11}, {7, 8, 9, 10, 11}},
  };
  for (const auto& [model, storing, database, grey, refused] : cases) {
    Shop shop(storing, model, QString(model).endsWith(u'I') ? Language::English : Language::Italian);
    const TablePage& shown = page(shop.open(), database);
    std::vector<int> greyRows, refusedRows;
    for (int row = 1; row <= shown.table.records(); ++row) {
      if (shown.grid->cellColour(row, 2).isValid())
        greyRows.push_back(row);
      if (shown.table.isLocked(row))
        refusedRows.push_back(row);
    }
    EXPECT_EQ(greyRows, grey) << model << ' ' << database.names.file.abbreviation;
    EXPECT_EQ(refusedRows, refused) << model << ' ' << database.names.file.abbreviation;
  }
}

TEST(AllTabs, OpenARowByOneClickAndNeverShowASecretCode) {
  Shop shop(Storing::PenDrive);
  TablePage& staff = page(shop.open(), operators);
  const QModelIndex code = staff.grid->model()->index(1, 3);
  EXPECT_EQ(staff.table.cells.text(2, 3), "0002");
  for (const int role : {Qt::DisplayRole, Qt::EditRole, Qt::ToolTipRole})
    EXPECT_FALSE(code.data(role).toString().contains("0002"));
  bool opened = false;
  shop.visit<DbEditor>(
      [&] { QTest::mouseClick(staff.grid->viewport(), Qt::LeftButton, {}, staff.grid->visualRect(code).center()); },
      [&](DbEditor& editor) { opened = editor.isVisible(); });
  EXPECT_TRUE(opened);
}

TEST(AllTabs, ListACompanysTicketsAndOpenTheParameterTables) {
  Shop shop(Storing::PenDrive);
  AllDBinGrid& window = shop.open();
  page(window, tickets);
  shop.visit<DenominationsWindow>([&] { click(window.Command31); },
                                  [](DenominationsWindow& list) {
                                    EXPECT_EQ(list.Combo2->count(), 10);
                                    list.Combo2->setCurrentIndex(1);
                                    ASSERT_EQ(list.List2->count(), 2);
                                    EXPECT_EQ(list.List2->item(1)->text(), "TICKET 8,00                   :  8,00");
                                  });
  page(window, merchandiseGroups);
  shop.visit<PermessiFunc>([&] { click(window.Command37); },
                           [](PermessiFunc& variants) {
                             EXPECT_EQ(dynamic_cast<GridPage&>(*variants.page).cells.text(1, 4), "ALIMENTARI");
                           });
  page(window, operators);
  shop.visit<PermessiFunc>([&] { click(window.Command34); },
                           [&](PermessiFunc&) { EXPECT_EQ(shop.session.CodiceChiamante, 41); });
}

TEST(Structure, HasTheLinesOfEachDatabaseInBothModes) {
  const struct {
    const Database& database;
    int inFile, onPenDrive;
  } lengths[] = {{departments, 77, 77}, {internalPlus, 84, 0},      {barCodePlus, 84, 36}, {vatRates, 32, 32},
                 {payments, 79, 76},    {discounts, 25, 25},        {hourBands, 15, 15},   {merchandiseGroups, 13, 13},
                 {operators, 124, 124}, {customerAccounts, 84, 84}, {promotions, 35, 16},  {tickets, 72, 72}};
  for (const Storing storing : {Storing::Files, Storing::PenDrive}) {
    const bool onFile = storing == Storing::Files;
    Shop shop(storing);
    AllDBinGrid& window = shop.open();
    for (const auto& [database, inFile, onPenDrive] : lengths) {
      if (onFile || onPenDrive > 0) {
        EXPECT_EQ(shop.listing(database).size(), onFile ? inFile : onPenDrive) << database.names.file.abbreviation;
      }
    }
    EXPECT_EQ(window.Frame1->Text1->text(), "TIK 1.0");
    EXPECT_EQ(window.Frame1->List1->currentRow(), 1);

    const auto t = [&shop](int number) { return shop.text(number); };
    const QString indent(16, u' ');
    const struct {
      const Database& database;
      int line;  // from 1
      QString caption;
      const char *inFile, *onPenDrive;
    } lines[] = {
        {departments, 2, t(845), " 20", " 20"},
        {departments, 5, t(697), " 24", " 24"},
        {departments, 17, "Stock", " N.A.", " N.A."},
        {departments, 21, indent + ": " + t(701).trimmed(), " 6", "6"},
        {departments, 42, t(864) + "  : " + t(700), " N.A.", "N.A."},
        {barCodePlus, 2, t(1108), " 4", " 4"},
        {barCodePlus, 8, t(203), " 1", " 1"},
        {barCodePlus, 20, indent + ": " + t(701).trimmed(), " 6", " 6"},
        {vatRates, 3, t(983), " 8", "8"},
        {vatRates, 9, t(223) + "A", " N.A.", "N.A."},
        {vatRates, 16, t(734).trimmed() + "    : " + t(700), " 6", "6"},
        {payments, 8, "     " + t(132), " 10", "10"},
        {discounts, 3, t(1015), " 10", " 10"},
        {discounts, 19, indent + ":" + t(701), " 6", "6"},
        {hourBands, 13, t(698) + " 2", "", ""},
        {merchandiseGroups, 7, t(223) + " A", " N.A.", " N.A."},
        {operators, 2, t(695) + t(119), " 20", " 20"},
        {operators, 48, t(731).trimmed() + "(" + t(908) + ")", " 0", "0"},
        {operators, 118, t(867) + "B (" + t(908) + ")", " 0", "0"},
        {customerAccounts, 76, t(900), "", ""},
        {promotions, 3, "     " + t(131) + " NxM", " 4", "4"},
        {promotions, 6, "     ----------", " 0", "N.A."},
        {tickets, 2, t(695) + t(132), " 10", " 10"},
    };
    for (const auto& [database, line, caption, inFile, onPenDrive] : lines)
      EXPECT_EQ(shop.listing(database).value(line - 1), shop.caption(caption) + (onFile ? inFile : onPenDrive));
    if (onFile) {
      // The last two lines of the payments come from the end of their record, here number 96.
      QFile file(shop.session.PercorsoConfigurazione + "/Descr.PAY");
      ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.seek(220 + 2 * 96));
      file.write(QByteArray::fromHex("4d00"));
    }
    EXPECT_EQ(shop.listing(payments).last(2).first(), shop.caption(t(995) + t(700)) + (onFile ? " 77" : "N.A."));

    EXPECT_FALSE(window.C11->isEnabled() || window.SSTab1->isVisible());
    click(window.Frame1->Command3);
    EXPECT_TRUE(window.C11->isEnabled() && window.SSTab1->isVisible());
  }
}

TEST(Structure, TellsWhatItCannotRead) {
  Shop shop(Storing::PenDrive);
  shop.open();
  platform::writeLines(shop.work("DBHourlyStruct.txt"), {" !0\"24", "!1!2", "", "#999"});
  EXPECT_EQ(shop.listing(hourBands).size(), 11);
  EXPECT_EQ(shop.window->Frame1->Text1->text(), shop.text(703));
  platform::writeLines(shop.work("DBOperatorStruct.txt"), {"!A"});
  expectBox(" C139_Click (ALLDBINGRID) :  62");
  EXPECT_TRUE(shop.listing(operators).isEmpty());
  platform::deleteFile(shop.work("DBVatStruct.txt"));
  expectBox(shop.text(729) + "IVA !!");
  shop.listing(vatRates);
}

TEST(Structure, ListsAllDimensionsForWhoKnowsTheKeys) {
  for (const Storing storing : {Storing::PenDrive, Storing::Files}) {
    Shop shop(storing);
    AllDBinGrid& window = shop.open();
    QTest::keyClick(window.pages.front()->grid, Qt::Key_B, Qt::ControlModifier);
    EXPECT_FALSE(window.C1313->isVisible());
    QTest::keyClick(window.pages.front()->grid, Qt::Key_B, Qt::ControlModifier | Qt::AltModifier);
    ASSERT_TRUE(window.C1313->isVisible());
    window.C1313->trigger();
    EXPECT_EQ(shop.lines().mid(1, 5),
              QStringList({"  Reparti.", "  -------------------------- ", "     Val.   Id.  Min. Max. ",
                           "     ---------------------- ", "     20   ; 1  ; 1  ; 250 "}));
    EXPECT_TRUE(storing == Storing::PenDrive || shop.lines().size() == 243);
    const QString file = structure::dimensionsFile(shop.session);
    platform::writeLines(file, {"1;1;20;0;50;"});
    expectBox(" C1313_Click (ALLDBINGRID) :  62");
    window.C1313->trigger();
  }
}

TEST(AllTabs, ArePicturedInEveryLanguage) {
  for (const Language language : common::languages) {
    const QString code = common::languageCode(language);
    Shop shop(Storing::Files, "VELMORA 4200", language);
    AllDBinGrid& window = shop.open();
    change(page(window, departments), 2, {{2, "SUMMER FESTIVAL"}});
    for (int tab = 0; const Page* each : window.pages) {
      window.SSTab1->setCurrent(tab++);
      savePicture(window, QString("workspace-") + each->database.names.file.abbreviation, code);
    }
    shop.visit<DenominationsWindow>([&] { click(window.Command31); },
                                    [&](QWidget& list) { savePicture(list, "workspace-denominations", code); });
    shop.visit<TablesWindow>([&] { window.C41->trigger(); },
                             [&](QWidget& tables) { savePicture(tables, "workspace-tables", code); });
    shop.visit<HelpInfo>([&] { window.C2->trigger(); },
                         [&](QWidget& help) { savePicture(help, "workspace-help", code); });
    shop.listing(payments);
    savePicture(window, "workspace-structure", code);
  }
}

}  // namespace

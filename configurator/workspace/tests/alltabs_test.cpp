#include "configurator/core/messages.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/parameters/levelpage.h"
#include "configurator/databases/parameters/parametertablewindow.h"
#include "configurator/workspace/denominationswindow.h"
#include "configurator/workspace/tests/workspacedesk.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

TEST(AllTabs, BringTheirChangesToTheRegister) {
  WorkspaceDesk shop(Storing::Files);
  shop.open();
  shop.changeEveryTab();
  shop.nameTable(1, "GIARDINO", "02");
  shop.window.reset();
  EXPECT_EQ(checkConfiguration(shop.session), 0);

  shop.desk.open(shop.desk.ecr);
  Report report;
  ASSERT_EQ(uploadConfiguration(shop.session, shop.everything, report), 0) << report.lines.join('\n').toStdString();
  for (const int database : {30, 32, 33, 34, 35, 36, 37, 38, 39, 40, 41})
    EXPECT_TRUE(shop.desk.ecr.record(database, 1, 2).contains("FESTA")) << database;
  EXPECT_EQ(shop.desk.ecr.record(39, 0, 1).mid(0, 2), QStringList({"BAR CENTRALE", "PIAZZA ROMA 1"}));
  EXPECT_EQ(shop.desk.ecr.dump().filter("text 10201: 02GIARDINO").size(), 1);
}

TEST(AllTabs, ChangeOnlyTheirFieldsOnAPenDrive) {
  WorkspaceDesk shop(Storing::PenDrive);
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
}

// Whatever the register tells of a field, its files have no place for more than they have.
TEST(AllTabs, OfferOnAPenDriveOnlyWhatItsLinesHold) {
  WorkspaceDesk shop(Storing::PenDrive);
  for (const Tab& tab : workspaceTabs()) {
    const Database& database = tab.database;
    if (database.penDrive == nullptr || tab.columns.empty() || !hasFormatFile(shop.session, database))
      continue;
    Format format = fileFormat(shop.session, database);
    for (std::size_t number = 0; number < format.numbers.size(); ++number)
      if (database.format.numbers[number].place <= database.penDrive->structureNumbers)
        format.numbers[number] = 1;
    const qsizetype places = platform::readLines(penDriveRecordFile(shop.session, database)).value(0).count(u';');
    for (const Field& field : database.fields)
      EXPECT_TRUE(!field.hasColumn() || !keeps(format, field) || &field - database.fields.data() < places)
          << database.names.file.abbreviation << captionText(shop.session.texts, field.caption).toStdString();
  }
}

TEST(AllTabs, GiveTheThreeVatFilesTheSameRatesAndLeaveThemTheRest) {
  WorkspaceDesk shop(Storing::PenDrive);
  platform::writeLines(shop.work("DBVatTicketDesc.csv"), {"A;4,00;0001;", "B;10,00;1;", "C;22,00;1;"});
  platform::writeLines(shop.work("DBVatInvoiceDesc.csv"), {"OLD; 4,00;0001;X;", "", "OWN;9,00;1;Y;"});
  platform::deleteFile(shop.work("DBVatReceiptDesc.csv"));
  TablePage& rates = page(shop.open(), vatRates);
  EXPECT_EQ(rates.table.cells.text(1, 6), "0001");
  change(rates, 1, {{2, "PANE"}});
  expectBox(shop.text(words::dataSaved));
  click(rates.save);
  for (const char* file : {"DBVatTicketDesc.csv", "DBVatReceiptDesc.csv"})
    EXPECT_EQ(platform::readLines(shop.work(file)), QStringList({"PANE;4,00;0001;", "B;10,00;1;", "C;22,00;1;"}));
  EXPECT_EQ(platform::readLines(shop.work("DBVatInvoiceDesc.csv")),
            QStringList({"PANE; 4,00;0001;X;", "", "OWN;10,00;1;Y;", "C;22,00;1;"}));
}

TEST(AllTabs, CompleteAShortLineAndKeepTheOthers) {
  WorkspaceDesk shop(Storing::PenDrive);
  platform::writeLines(shop.work("DBDiscountMarkUpDesc.csv"), {"", "A", " ", "B;5"});
  platform::writeLines(shop.work("DBGroupDesc.csv"), {"FOOD;0002;X;", "DRINKS;0;;"});
  platform::deleteFile(shop.work("DBGroupStruct.txt"));
  platform::writeLines(shop.work("DBOperatorDesc.csv"), {"OWNER;----;2;0;"});
  platform::deleteFile(shop.work("DBInternalClientAccountReg.csv"));
  const QByteArray accounts = platform::readFile(shop.work("DBInternalClientAccountDesc.csv"));
  expectBox("LEGGIOPERATORIDAFILE :  62");
  WorkspaceWindow& window = shop.open();

  const platform::CellStore& groups = page(window, merchandiseGroups).table.cells;
  EXPECT_EQ(groups.rows(), 3);
  EXPECT_EQ(groups.text(1, 3) + groups.text(1, 4), "X0002");
  EXPECT_EQ(page(window, operators).table.cells.rows(), 2);
  EXPECT_EQ(page(window, operators).records->model()->index(0, 2).data().toString(), "OWNER");
  change(page(window, merchandiseGroups), 1, {{2, "FRESH FOOD"}});
  change(page(window, discounts), 2, {{2, "C"}});
  TablePage& customers = page(window, customerAccounts);
  customers.table.cells.setText(2, RowToEdit::Mark, RowToEdit::Changed);
  customers.table.cells.setText(2, 2, "NEW");
  customers.table.isSaved = false;
  expectBox("SCRIVICLIENTISUFILE :  53");
  window.saveAll->trigger();
  EXPECT_EQ(platform::readLines(shop.work("DBDiscountMarkUpDesc.csv")), QStringList({"", "A", " ", "C;5;0;"}));
  EXPECT_EQ(platform::readFile(shop.work("DBInternalClientAccountDesc.csv")), accounts);
  EXPECT_EQ(platform::readLines(shop.work("DBGroupDesc.csv")), QStringList({"FRESH FOOD;0002;X;", "DRINKS;0;;"}));
  EXPECT_FALSE(customers.isSaved());
}

TEST(AllTabs, GiveTheAccountsThatTheStateFileLacksTheirOwnFields) {
  WorkspaceDesk shop(Storing::PenDrive);
  const QString states = shop.work("DBInternalClientAccountReg.csv");
  const QString first = platform::readLines(states).first().section(u';', 0, 10);
  TablePage& customers = page(shop.open(), customerAccounts);
  change(customers, 2, {{2, "FESTA"}});
  platform::writeLines(states, {});
  expectBox(shop.text(words::dataSaved));
  click(customers.save);
  EXPECT_EQ(platform::readLines(states).value(0).section(u';', 0, 10), first);
}

TEST(AllTabs, DoNotSealAFileThatWasCutShortMeanwhile) {
  WorkspaceDesk shop(Storing::Files, "VELMORA 240");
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
  WorkspaceDesk shop(Storing::Files, "VELMORA 240");
  platform::writeFile(shop.desk.file("Descr.GRM"), platform::readFile(shop.desk.file("Descr.GRM")).chopped(80));
  expectBox("LEGGIGRMSUFILE :  62");
  WorkspaceWindow& window = shop.open();
  EXPECT_EQ(window.pages.size(), 12u);
  EXPECT_EQ(page(window, departments).table.records(), 20);
  EXPECT_TRUE(page(window, operators).missing->isVisible());
  EXPECT_FALSE(window.levels->isVisible() || window.denominations->isEnabled() || window.listings.back()->isEnabled());

  TablePage& groups = page(window, merchandiseGroups);
  EXPECT_EQ(groups.table.records(), groups.table.format().counts[0] - 1);
  change(groups, 1, {{2, "FESTA"}});
  expectBox(shop.text(words::changesNotSaved), platform::boxes::Reply::Yes);
  expectBox("LEGGIGRMSUFILE :  62");
  click(groups.restore);
  expectBox("SCRIVIMERCESUFILE :  62");
  click(groups.save);
  EXPECT_TRUE(groups.table.isChanged(1) && !groups.isSaved());
}

TEST(AllTabs, ShowNoInternalPlusWhereTheFileHasNone) {
  WorkspaceDesk shop(Storing::Files, "VELMORA 240");
  const QString file = shop.desk.file("Descr.PIN");
  platform::writeFile(file, platform::readFile(file).left(400).replace(46, 4, "0   "));
  WorkspaceWindow& window = shop.open();
  const TablePage& articles = page(window, internalPlus);
  EXPECT_FALSE(articles.records->isVisible() || articles.restore->isEnabled() || window.listings[1]->isEnabled());
  EXPECT_TRUE(window.listings[0]->isEnabled());
}

TEST(AllTabs, OfferNoDiscountsThatTheConfigurationLacks) {
  WorkspaceDesk shop(Storing::Files, "VELMORA 420");
  const auto formsOffered = [&shop] {
    Page& articles = shop.open().pageOf(barCodePlus);
    int forms = -1;
    shop.visit<RecordWindow>([&] { articles.openEditor(1); },
                             [&](RecordWindow& editor) {
                               constexpr int discountForm = 12;
                               forms =
                                   qobject_cast<QComboBox*>(editor.rows->newValues.at(discountForm)->parent())->count();
                             });
    return forms;
  };
  EXPECT_EQ(formsOffered(), 2);
  platform::deleteFile(shop.desk.file("Descr.SCM"));
  EXPECT_EQ(formsOffered(), 0);
}

TEST(AllTabs, KnowTheTicketCompaniesWithoutThePayments) {
  for (const auto& [storing, companies] : {std::pair(Storing::PenDrive, 12), std::pair(Storing::Files, 10)}) {
    WorkspaceDesk shop(storing);
    platform::deleteFile(formatFile(shop.session, payments));
    shop.session.limits.ticketCompanies = 12;  // as a pen drive tells it, or a register that was linked before
    WorkspaceWindow& window = shop.open();
    page(window, tickets);
    int offered = 0;
    shop.visit<DenominationsWindow>([&] { click(window.denominations); },
                                    [&](DenominationsWindow& list) { offered = list.company->count(); });
    EXPECT_EQ(offered, companies);
  }
}

TEST(AllTabs, ShowTheHourglassWhileAllAreSavedOrRestored) {
  WorkspaceDesk shop(Storing::PenDrive);
  WorkspaceWindow& window = shop.open();
  TablePage& bands = page(window, hourBands);
  change(bands, 1, {{2, "FESTA"}});
  std::vector<bool> busy;
  const auto watch = QObject::connect(&bands, &Page::stateChanged, [&] { busy.push_back(window.isBusy()); });
  expectBox(shop.text(words::dataSaved));
  window.saveAll->trigger();
  expectBox(shop.text(Text{727}));
  window.restoreAll->trigger();
  QObject::disconnect(watch);
  EXPECT_EQ(busy, std::vector({true, true}));
  EXPECT_FALSE(window.isBusy());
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
    WorkspaceDesk shop(storing, model, QString(model).endsWith(u'I') ? Language::English : Language::Italian);
    const TablePage& shown = page(shop.open(), database);
    std::vector<int> greyRows, refusedRows;
    for (int row = 1; row <= shown.table.records(); ++row) {
      if (shown.records->cellColour(row, 2).isValid())
        greyRows.push_back(row);
      if (shown.table.isLocked(row))
        refusedRows.push_back(row);
    }
    EXPECT_EQ(greyRows, grey) << model << ' ' << database.names.file.abbreviation;
    EXPECT_EQ(refusedRows, refused) << model << ' ' << database.names.file.abbreviation;
  }
}

TEST(AllTabs, OpenARowByOneClickAndNeverShowASecretCode) {
  WorkspaceDesk shop(Storing::PenDrive);
  TablePage& staff = page(shop.open(), operators);
  const QModelIndex code = staff.records->model()->index(1, 3);
  EXPECT_EQ(staff.table.cells.text(2, 3), "0002");
  for (const int role : {Qt::DisplayRole, Qt::EditRole, Qt::ToolTipRole})
    EXPECT_FALSE(code.data(role).toString().contains("0002"));
  bool opened = false;
  shop.visit<RecordWindow>(
      [&] {
        QTest::mouseClick(staff.records->viewport(), Qt::LeftButton, {}, staff.records->visualRect(code).center());
      },
      [&](RecordWindow& editor) { opened = editor.isVisible(); });
  EXPECT_TRUE(opened);
}

TEST(AllTabs, ListACompanysTicketsAndOpenTheParameterTables) {
  WorkspaceDesk shop(Storing::PenDrive);
  WorkspaceWindow& window = shop.open();
  page(window, tickets);
  shop.visit<DenominationsWindow>([&] { click(window.denominations); },
                                  [](DenominationsWindow& list) {
                                    EXPECT_EQ(list.company->count(), 10);
                                    list.company->setCurrentIndex(1);
                                    ASSERT_EQ(list.denominations->count(), 2);
                                    EXPECT_EQ(list.denominations->item(1)->text(),
                                              "TICKET 8,00                   :  8,00");
                                  });
  page(window, merchandiseGroups);
  shop.visit<ParameterTableWindow>([&] { click(window.variants); },
                                   [](ParameterTableWindow& variants) {
                                     EXPECT_EQ(dynamic_cast<GridPage&>(*variants.page).cells.text(1, 4), "ALIMENTARI");
                                   });
  page(window, operators);
  shop.visit<ParameterTableWindow>(
      [&] { click(window.levels); },
      [](ParameterTableWindow& levels) { EXPECT_NE(dynamic_cast<LevelPage*>(levels.page), nullptr); });
}

}  // namespace

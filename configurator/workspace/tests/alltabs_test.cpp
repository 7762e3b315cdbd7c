#include "configurator/core/messages.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/parameters/functionlevelspage.h"
#include "configurator/databases/parameters/parametertablewindow.h"
#include "configurator/workspace/denominationswindow.h"
#include "configurator/workspace/tests/workspacedesk.h"
#include "platform/testing/desktop.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

constexpr auto allRestored = Text{727};

// An error box names the routine that failed, and then the error.
constexpr auto whileReadingOperators = "LEGGIOPERATORIDAFILE ";
constexpr auto whileReadingGroups = "LEGGIGRMSUFILE ", whileSavingGroups = "SCRIVIMERCESUFILE ";
constexpr auto whileSavingAccounts = "SCRIVICLIENTISUFILE ";
constexpr auto missing = ":  53", cutShort = ":  62";

void cutOffLastGroup(const QString& fileOfGroups) {
  constexpr qsizetype recordLength = 80;
  platform::writeFile(fileOfGroups, platform::readFile(fileOfGroups).chopped(recordLength));
}

// Only the second row of each tab is changed. The first customer account is an example of what must stay.
TEST(AllTabs, BringTheirChangesButNothingElseToTheRegister) {
  WorkspaceDesk shop(Storing::Files);
  const auto firstNameAndAddress = [&shop] { return recordOnRegister(shop.desk.ecr, customerAccounts, 1).first(2); };
  const QStringList firstBefore = firstNameAndAddress();
  shop.open();
  shop.changeDescriptionInSecondRows("FESTA");
  shop.window.reset();
  EXPECT_EQ(checkAndUpgradeFiles(shop.session), 0);

  constexpr int changedRecord = 2, firstType = 1;
  const Register& ecr = shop.desk.ecr;
  shop.desk.linkTo(shop.desk.ecr);
  Report report;
  ASSERT_EQ(uploadToRegister(shop.session, shop.everything, report), 0) << report.lines.join('\n').toStdString();
  for (const Database* database : {&internalPlu, &departments, &payments, &vatRates, &discounts, &hourBands,
                                   &merchandiseGroups, &operators, &customerAccounts, &promotions, &tickets})
    EXPECT_TRUE(recordOnRegister(ecr, *database, changedRecord, firstType).contains("FESTA"))
        << database->dataFile.abbreviation;
  EXPECT_EQ(firstNameAndAddress(), firstBefore) << "nobody changed the first account";
}

// The register keeps the price level and the name of a restaurant's table together, in a text parameter.
TEST(Tables, BringTheirNamesAndPriceLevelsToTheRegister) {
  WorkspaceDesk shop(Storing::Files);
  shop.open();
  shop.nameTable(1, "GIARDINO", "02");
  shop.window.reset();
  EXPECT_EQ(checkAndUpgradeFiles(shop.session), 0);

  shop.desk.linkTo(shop.desk.ecr);
  Report report;
  ASSERT_EQ(uploadToRegister(shop.session, shop.everything, report), 0) << report.lines.join('\n').toStdString();
  const QString parameterOfFirstTable = "text 10201: ";
  EXPECT_EQ(shop.desk.ecr.dump().filter(parameterOfFirstTable + "02GIARDINO").size(), 1);
}

// The files of a pen drive have a line for each record. A new description in the second row of every tab must change
// one field in the second line of its file. The VAT rates are in three files, the accounts in two, and the other eight
// tabs have one file each. The sixth touch key belongs to the second department, and shows its description as well.
TEST(AllTabs, ChangeOnlyTheirFieldsOnAPenDrive) {
  WorkspaceDesk shop(Storing::PenDrive);
  std::map<QString, QStringList> before;
  for (const QString& name : platform::fileNamesIn(shop.workFile({})))
    before[name] = platform::readLines(shop.workFile(name));
  shop.open();
  shop.changeDescriptionInSecondRows("FESTA");

  int changedFiles = 0;
  for (auto [name, lines] : before) {
    const QStringList now = platform::readLines(shop.workFile(name));
    if (now == lines)
      continue;
    ++changedFiles;
    const bool hasKeys = name == u"DBKeybDesc.csv";
    // Decimals and rounding of a payment come first, and so do type and code of a key.
    const int description = hasKeys || name == u"DBPaymentDesc.csv" ? 2 : 0;
    QString& line = lines[hasKeys ? 5 : 1];
    QStringList fields = line.split(u';');
    fields[description] = "FESTA";
    line = fields.join(u';');
    EXPECT_EQ(now, lines) << name.toStdString();
  }
  EXPECT_EQ(changedFiles, 3 + 2 + 8 + 1);
}

TEST(AllTabs, TellThatAPenDriveHasNoInternalPlus) {
  WorkspaceDesk shop(Storing::PenDrive);
  EXPECT_TRUE(page(shop.open(), internalPlu).placeholderLabel->isVisible());
}

// The format of a register that has every field of the database which a pen drive can tell.
Format formatWithAllFields(const Session& session, const Database& database) {
  Format format = formatFromFile(session, database);
  for (std::size_t number = 0; number < format.formatNumbers.size(); ++number)
    if (database.formatTable.numbers[number].position <= database.exchangeFiles->formatNumberCount)
      format.formatNumbers[number] = 1;
  return format;
}

bool showsLinesOfPenDrive(const Session& session, const Tab& tab) {
  return tab.database.exchangeFiles != nullptr && !tab.columns.empty() && hasFormatFile(session, tab.database);
}

// A line of a pen drive's file has the fields in the order of the database, with a semicolon behind each. It may have
// fewer fields than the database. Even if the format has every field, a tab must offer none for which the lines have no
// place.
TEST(AllTabs, OfferOnAPenDriveOnlyWhatItsLinesHold) {
  WorkspaceDesk shop(Storing::PenDrive);
  for (const Tab& tab : workspaceTabs()) {
    if (!showsLinesOfPenDrive(shop.session, tab))
      continue;
    const Database& database = tab.database;
    const Format format = formatWithAllFields(shop.session, database);
    const qsizetype places = platform::readLines(penDriveRecordPath(shop.session, database)).value(0).count(u';');
    for (qsizetype place = 0; const Field& field : database.fields) {
      const bool isOffered = field.hasColumn() && hasField(format, field);
      EXPECT_TRUE(!isOffered || place < places)
          << database.dataFile.abbreviation << captionText(shop.session.texts, field.caption).toStdString();
      ++place;
    }
  }
}

// In a configuration, the tab would show the number 1 for the flags "0001".
TEST(AllTabs, ShowTheFlagsOfAVatRateAsAPenDriveHasThem) {
  WorkspaceDesk shop(Storing::PenDrive);
  platform::writeLines(shop.workFile("DBVatTicketDesc.csv"), {"A;4,00;0001;"});
  EXPECT_EQ(page(shop.open(), vatRates).table.cells.text(1, column::vatFlags), "0001");
}

void renameFirstVatRateAndSave(WorkspaceDesk& shop, const char* name) {
  TablePage& rates = page(shop.open(), vatRates);
  change(rates, 1, {{column::description, name}});
  expectBox(shop.text(words::dataSaved));
  click(rates.saveButton);
}

// A pen drive has a file of VAT rates each for tickets, receipts and invoices. The tab shows and changes that of the
// tickets. If the files for receipts and invoices are missing, saving makes copies of it.
TEST(AllTabs, CreateTheMissingVatFilesFromThatOfTheTickets) {
  WorkspaceDesk shop(Storing::PenDrive);
  platform::writeLines(shop.workFile("DBVatTicketDesc.csv"), {"A;4,00;0001;", "B;10,00;1;", "C;22,00;1;"});
  for (const char* file : {"DBVatReceiptDesc.csv", "DBVatInvoiceDesc.csv"})
    platform::deleteFile(shop.workFile(file));
  renameFirstVatRateAndSave(shop, "PANE");
  for (const char* file : {"DBVatTicketDesc.csv", "DBVatReceiptDesc.csv", "DBVatInvoiceDesc.csv"})
    EXPECT_EQ(platform::readLines(shop.workFile(file)), QStringList({"PANE;4,00;0001;", "B;10,00;1;", "C;22,00;1;"}))
        << file;
}

// A pen drive has a file of VAT rates each for tickets and for invoices. The tab shows and changes that of the tickets.
// Saving gives the invoices the same rates. Their own names stay, except for one that was changed in the tab.
TEST(AllTabs, GiveTheInvoicesTheVatRatesOfTheTicketsAndLeaveThemTheRest) {
  WorkspaceDesk shop(Storing::PenDrive);
  platform::writeLines(shop.workFile("DBVatTicketDesc.csv"), {"A;4,00;0001;", "B;10,00;1;", "C;22,00;1;"});
  platform::writeLines(shop.workFile("DBVatInvoiceDesc.csv"), {"OLD; 4,00;0001;X;", "", "OWN;9,00;1;Y;"});
  renameFirstVatRateAndSave(shop, "PANE");
  const QStringList expected{
      "PANE; 4,00;0001;X;",  // has the changed name, and the same rate as before
      "",                    // stays, and counts as no rate
      "OWN;10,00;1;Y;",      // has the rate of the tickets, and its own name
      "C;22,00;1;",          // was missing
  };
  EXPECT_EQ(platform::readLines(shop.workFile("DBVatInvoiceDesc.csv")), expected);
}

// A line of this file has the name, the value and the flags of a discount. A line that is too short is completed when
// its discount is changed, with 0 for the missing flags. Blank lines are no rows, so B is in the second row.
TEST(AllTabs, CompleteAShortLineAndKeepTheOthers) {
  WorkspaceDesk shop(Storing::PenDrive);
  const QString file = shop.workFile("DBDiscountMarkUpDesc.csv");
  platform::writeLines(file, {"", "A", " ", "B;5"});
  change(page(shop.open(), discounts), 2, {{column::description, "C"}});
  expectBox(shop.text(words::dataSaved));
  shop.window->saveAllAction->trigger();
  EXPECT_EQ(platform::readLines(file), QStringList({"", "A", " ", "C;5;0;"}));
}

// DBGroupStruct.txt has the format of the merchandise groups: how many there are, and how long their fields may be.
TEST(AllTabs, ShowAndSaveTheGroupsOfAPenDriveWithoutTheirFormat) {
  WorkspaceDesk shop(Storing::PenDrive);
  const QString file = shop.workFile("DBGroupDesc.csv");
  platform::writeLines(file, {"FOOD;0002;X;", "DRINKS;0;;"});
  platform::deleteFile(shop.workFile("DBGroupStruct.txt"));
  TablePage& groups = page(shop.open(), merchandiseGroups);
  EXPECT_EQ(groups.table.cells.rowCountWithHeading(), 1 + 2);  // with the heading
  EXPECT_EQ(groups.table.cells.text(1, column::groupInformation), "X");
  EXPECT_EQ(groups.table.cells.text(1, column::groupFlags), "0002");
  change(groups, 1, {{column::description, "FRESH FOOD"}});
  expectBox(shop.text(words::dataSaved));
  shop.window->saveAllAction->trigger();
  EXPECT_EQ(platform::readLines(file), QStringList({"FRESH FOOD;0002;X;", "DRINKS;0;;"}));
}

// The register has 20 operators, and a complete file has a line for each. Here only the first line is left.
TEST(AllTabs, ShowWhatAFileHasBeforeItIsCutShort) {
  WorkspaceDesk shop(Storing::PenDrive);
  platform::writeLines(shop.workFile("DBOperatorDesc.csv"), {"OWNER;----;2;0;"});
  expectBox(QString(whileReadingOperators) + cutShort);
  const TablePage& staff = page(shop.open(), operators);
  EXPECT_EQ(staff.table.cells.rowCountWithHeading(), 1 + 1);  // with the heading
  EXPECT_EQ(staff.grid->model()->index(0, column::description).data().toString(), "OWNER");
}

// The accounts of a pen drive are in two files, of which the second has their states.
TEST(AllTabs, SaveNoAccountsIfTheFileOfTheirStatesIsMissing) {
  WorkspaceDesk shop(Storing::PenDrive);
  const QString file = shop.workFile("DBInternalClientAccountDesc.csv");
  const QByteArray before = platform::readFile(file);
  TablePage& customers = page(shop.open(), customerAccounts);
  change(customers, 2, {{column::description, "FESTA"}});
  platform::deleteFile(shop.workFile("DBInternalClientAccountReg.csv"));
  expectBox(QString(whileSavingAccounts) + missing);
  shop.window->saveAllAction->trigger();
  EXPECT_EQ(platform::readFile(file), before);
  EXPECT_FALSE(customers.isSaved());
}

// The second account is changed. The first one is missing in the file of the states too, and must be written before it.
TEST(AllTabs, RewriteTheAccountsThatAreMissingInTheFileOfTheirStates) {
  WorkspaceDesk shop(Storing::PenDrive);
  const QString states = shop.workFile("DBInternalClientAccountReg.csv");
  const auto ownFieldsOfFirstAccount = [&states] {  // the state follows them
    return platform::readLines(states).value(0).section(u';', 0, 10);
  };
  const QString before = ownFieldsOfFirstAccount();
  TablePage& customers = page(shop.open(), customerAccounts);
  change(customers, 2, {{column::description, "FESTA"}});
  platform::writeLines(states, {});
  expectBox(shop.text(words::dataSaved));
  click(customers.saveButton);
  EXPECT_EQ(ownFieldsOfFirstAccount(), before);
}

// Descr.GRM has the merchandise groups. While the user changes the first group, the file loses the last one.
TEST(AllTabs, SaveNothingInAFileThatWasCutShortMeanwhile) {
  WorkspaceDesk shop(Storing::Files, "VELMORA 240");
  const QString file = shop.desk.file("Descr.GRM");
  TablePage& groups = page(shop.open(), merchandiseGroups);
  change(groups, 1, {{column::description, "FESTA"}});
  cutOffLastGroup(file);
  const QByteArray before = platform::readFile(file);
  expectBox(cutShort);
  click(groups.saveButton);
  EXPECT_EQ(platform::readFile(file), before) << "with a new checksum the file would pass for whole";
  EXPECT_FALSE(groups.isSaved());
}

// Descr.GRM has the merchandise groups. The last one is cut off, so the tab shows one group less than the file should
// have.
TEST(AllTabs, ShowTheOtherRecordsOfAFileThatIsCutShort) {
  WorkspaceDesk shop(Storing::Files, "VELMORA 240");
  cutOffLastGroup(shop.desk.file("Descr.GRM"));
  expectBox(QString(whileReadingGroups) + cutShort);
  WorkspaceWindow& window = shop.open();
  const Table& groups = page(window, merchandiseGroups).table;
  const int groupsInWholeFile = groups.format().counts[0];
  EXPECT_EQ(groups.recordCount(), groupsInWholeFile - 1);
  EXPECT_EQ(page(window, departments).table.recordCount(), 20)
      << "the other tabs are complete, as with these 20 departments";
}

// The file of the merchandise groups lacks the last one, so the program can neither read the groups again nor save
// them. The user tries both, and the change must stay in the tab.
TEST(AllTabs, KeepAChangeThatAFileThatIsCutShortCannotTake) {
  WorkspaceDesk shop(Storing::Files, "VELMORA 240");
  cutOffLastGroup(shop.desk.file("Descr.GRM"));
  expectBox(QString(whileReadingGroups) + cutShort);
  TablePage& groups = page(shop.open(), merchandiseGroups);
  change(groups, 1, {{column::description, "FESTA"}});
  expectBox(shop.text(words::changesNotSaved), platform::boxes::Reply::Yes);
  expectBox(QString(whileReadingGroups) + cutShort);
  click(groups.restoreButton);
  expectBox(QString(whileSavingGroups) + cutShort);
  click(groups.saveButton);
  EXPECT_TRUE(groups.table.isChanged(1));
  EXPECT_FALSE(groups.isSaved());
}

// The VELMORA 240 has neither operators nor tickets.
TEST(AllTabs, OfferNothingForTheDatabasesThatAModelLacks) {
  WorkspaceDesk shop(Storing::Files, "VELMORA 240");
  WorkspaceWindow& window = shop.open();
  EXPECT_EQ(window.pages.size(), 12u) << "each database has its tab all the same";
  EXPECT_TRUE(page(window, operators).placeholderLabel->isVisible());
  EXPECT_FALSE(window.functionLevelsButton->isVisible()) << "the operators' levels";
  EXPECT_FALSE(window.denominationsButton->isEnabled()) << "the tickets' denominations";
  EXPECT_FALSE(shop.listingOf(tickets).isEnabled());
}

// Descr.PIN has the number of internal PLUs in its header, and behind the header the PLUs. Here the number is 0, and no
// PLU follows.
TEST(AllTabs, ShowNoInternalPlusWhereTheFileHasNone) {
  WorkspaceDesk shop(Storing::Files, "VELMORA 240");
  const QString file = shop.desk.file("Descr.PIN");
  constexpr qsizetype count = 46, firstRecord = 400;
  platform::writeFile(file, platform::readFile(file).left(firstRecord).replace(count, 4, "0   "));
  WorkspaceWindow& window = shop.open();
  const TablePage& articles = page(window, internalPlu);
  EXPECT_FALSE(articles.grid->isVisible());
  EXPECT_FALSE(articles.restoreButton->isEnabled());
  EXPECT_FALSE(shop.listingOf(internalPlu).isEnabled());
  EXPECT_TRUE(shop.listingOf(departments).isEnabled()) << "the configuration has departments";
}

// A bar-code PLU can be linked to a discount. Its editor offers two types, percentages and amounts, if the
// configuration has the file of the discounts.
TEST(AllTabs, OfferNoDiscountsThatTheConfigurationLacks) {
  WorkspaceDesk shop(Storing::Files, "VELMORA 420");
  const auto countDiscountTypes = [&shop] {  // in the editor of a bar-code PLU
    Page& articles = shop.open().pageOf(barCodePlu);
    int types = -1;
    shop.visit<RecordWindow>([&] { articles.openEditor(1, Field::FirstColumn); },
                             [&](RecordWindow& editor) {
                               constexpr int discountType = 12;
                               QObject* const input = editor.fieldRows->newValueEdits.at(discountType)->parent();
                               types = qobject_cast<QComboBox*>(input)->count();
                             });
    return types;
  };
  EXPECT_EQ(countDiscountTypes(), 2);
  const QString fileOfDiscounts = shop.desk.file("Descr.SCM");
  platform::deleteFile(fileOfDiscounts);
  EXPECT_EQ(countDiscountTypes(), 0);
}

// The payments tell how many companies issue tickets. If their file is missing, the highest company among the tickets
// counts, unless a pen drive has told the number.
TEST(AllTabs, KnowTheTicketCompaniesWithoutThePayments) {
  constexpr int knownBefore = 12, highestOfATicket = 10;
  const std::pair<Storing, int> cases[] = {
      {Storing::PenDrive, knownBefore},    // told by the tickets when the drive was read
      {Storing::Files, highestOfATicket},  // what was known before may come from another register
  };
  for (const auto& [storing, companies] : cases) {
    WorkspaceDesk shop(storing);
    platform::deleteFile(formatFilePath(shop.session, payments));
    shop.session.limits.ticketCompanyCount = knownBefore;
    WorkspaceWindow& window = shop.open();
    page(window, tickets);
    int listed = 0;
    shop.visit<DenominationsWindow>([&] { click(window.denominationsButton); },
                                    [&](DenominationsWindow& list) { listed = list.companyBox->count(); });
    EXPECT_EQ(listed, companies) << nameOf(storing);
  }
}

// The changed tab reports savedStateChanged() twice: during the save, and again while all tabs are restored.
TEST(AllTabs, ShowTheHourglassWhileAllAreSavedOrRestored) {
  WorkspaceDesk shop(Storing::PenDrive);
  WorkspaceWindow& window = shop.open();
  TablePage& bands = page(window, hourBands);
  change(bands, 1, {{column::description, "FESTA"}});
  std::vector<bool> busy;
  const auto watch = QObject::connect(&bands, &Page::savedStateChanged, [&] { busy.push_back(window.isBusy()); });
  expectBox(shop.text(words::dataSaved));
  window.saveAllAction->trigger();
  expectBox(shop.text(allRestored));
  window.restoreAllAction->trigger();
  QObject::disconnect(watch);
  EXPECT_EQ(busy, std::vector({true, true}));
  EXPECT_FALSE(window.isBusy());
}

// Some records are the register's own. Their rows are locked, and most are shaded as well.
TEST(AllTabs, ShadeAndLockTheRegistersOwnRows) {
  const struct {
    const char* model;
    Storing storing;
    const Database& database;
    std::vector<int> locked;
    const char* what;
    bool isShaded = true;
  } cases[] = {
      {"VELMORA 4200", Storing::PenDrive, vatRates, {9}, "the last rate"},
      {"VELMORA 4200I", Storing::Files, vatRates, {8}, "the eighth rate, which is to be seen abroad", false},
      {"VELMORA 4200",
       Storing::PenDrive,
       discounts,
       {11, 22, 28, 34},
       "the last one of each type, which have 11, 11, 6 and 6"},
      {"VELMORA DART", Storing::Files, discounts, {3, 4}, "two discounts"},
      {"VELMORA 4200", Storing::PenDrive, promotions, {5}, "the last one of the first type, the only one shown"},
      {"VELMORA 420", Storing::Files, promotions, {5, 9, 12}, "the last one of each type, which have 5, 4 and 3"},
      {"VELMORA 360", Storing::Files, promotions, {6}, "one promotion"},
      {"VELMORA 180", Storing::Files, customerAccounts, {1, 2, 3, 4, 5}, "all, as this model takes no accounts", false},
      {"VELMORA 240", Storing::Files, payments, {7, 8, 9, 10, 11}, "the currencies that this model does not use"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(QString("%1 %2: %3").arg(each.model, each.database.dataFile.abbreviation, each.what).toStdString());
    const Language language = QString(each.model).endsWith(u'I') ? Language::English : Language::Italian;
    WorkspaceDesk shop(each.storing, each.model, language);
    const TablePage& shown = page(shop.open(), each.database);
    std::vector<int> shadedRows, lockedRows;
    for (int row = 1; row <= shown.table.recordCount(); ++row) {
      if (shown.grid->cellColour(row, column::description).isValid())
        shadedRows.push_back(row);
      if (shown.table.isLocked(row))
        lockedRows.push_back(row);
    }
    EXPECT_EQ(lockedRows, each.locked);
    EXPECT_EQ(shadedRows, each.isShaded ? each.locked : std::vector<int>());
  }
}

// On a new register, the second operator has the secret code 0002. The program needs the code in its table, but the
// user must not see it.
TEST(AllTabs, NeverShowASecretCode) {
  constexpr int secondOperator = 2, rowInView = secondOperator - 1;  // the view counts from 0
  WorkspaceDesk shop(Storing::PenDrive);
  const TablePage& staff = page(shop.open(), operators);
  EXPECT_EQ(staff.table.cells.text(secondOperator, column::secretCode), "0002");
  const QModelIndex shown = staff.grid->model()->index(rowInView, column::secretCode);
  for (const int role : {Qt::DisplayRole, Qt::EditRole, Qt::ToolTipRole})
    EXPECT_FALSE(shown.data(role).toString().contains("0002")) << "role " << role;
}

TEST(AllTabs, OpenARowByOneClick) {
  WorkspaceDesk shop(Storing::PenDrive);
  const TablePage& staff = page(shop.open(), operators);
  const QModelIndex someCell = staff.grid->model()->index(1, column::secretCode);
  const QPoint place = staff.grid->visualRect(someCell).center();
  bool opened = false;
  shop.visit<RecordWindow>([&] { QTest::mouseClick(staff.grid->viewport(), Qt::LeftButton, {}, place); },
                           [&](RecordWindow& editor) { opened = editor.isVisible(); });
  EXPECT_TRUE(opened);
}

// A new register has the tickets of ten companies. The second company has two, for 7,00 and 8,00.
TEST(AllTabs, ListTheTicketsOfACompany) {
  WorkspaceDesk shop(Storing::PenDrive);
  WorkspaceWindow& window = shop.open();
  page(window, tickets);
  shop.visit<DenominationsWindow>([&] { click(window.denominationsButton); },
                                  [](DenominationsWindow& list) {
                                    EXPECT_EQ(list.companyBox->count(), 10);
                                    list.companyBox->setCurrentIndex(1);  // from 0
                                    ASSERT_EQ(list.denominationList->count(), 2);
                                    for (int row = 0; const QString value : {"7,00", "8,00"})
                                      EXPECT_EQ(list.denominationList->item(row++)->text(),
                                                ("TICKET " + value).leftJustified(28) + "  :  " + value);
                                  });
}

// A modifier, such as "without ice", belongs to a merchandise group. On a new register, the first modifier belongs to
// the first group.
TEST(AllTabs, OpenTheModifiersWithTheNamesOfTheirGroups) {
  WorkspaceDesk shop(Storing::PenDrive);
  const QString firstGroup = recordOnRegister(shop.desk.ecr, merchandiseGroups, 1)[0];
  WorkspaceWindow& window = shop.open();
  page(window, merchandiseGroups);
  shop.visit<ParameterTableWindow>([&] { click(window.modifiersButton); },
                                   [&firstGroup](ParameterTableWindow& modifiers) {
                                     constexpr int groupName = 4;
                                     const GridPage& grid = dynamic_cast<GridPage&>(*modifiers.page);
                                     EXPECT_EQ(grid.cells.text(1, groupName), firstGroup);
                                   });
}

TEST(AllTabs, OpenThePermissionLevelsFromTheOperators) {
  WorkspaceDesk shop(Storing::PenDrive);
  WorkspaceWindow& window = shop.open();
  page(window, operators);
  shop.visit<ParameterTableWindow>([&] { click(window.functionLevelsButton); },
                                   [](ParameterTableWindow& opened) {
                                     EXPECT_NE(dynamic_cast<FunctionLevelsPage*>(opened.page), nullptr)
                                         << "the window shows another table";
                                   });
}

// The types stand in list boxes, where an arrow key without a typed text would choose an entry.
TEST(AllTabs, TakeTypesOfDiscountsThatAreTypedDownTheirColumn) {
  WorkspaceDesk shop(Storing::Files);
  WorkspaceWindow& window = shop.open();
  TablePage& table = page(window, internalPlu);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  table.grid->setCurrentCell(1, column::pluDiscountType);
  table.grid->setFocus();
  for (const char* const type : {"3", "1", "3"}) {
    platform::testing::sendText(type);
    platform::testing::sendKey(Qt::Key_Down);
  }
  EXPECT_TRUE(platform::testing::waitFor([&] { return table.grid->currentRow() == 4; }));
  EXPECT_EQ(table.table.cells.text(1, column::pluDiscountType).trimmed(), "3");
  EXPECT_EQ(table.table.cells.text(2, column::pluDiscountType).trimmed(), "1");
  EXPECT_EQ(table.table.cells.text(3, column::pluDiscountType).trimmed(), "3");
}

// On a pen drive, nobody may change the first customer, who has a credit. A message about him would cost the user the
// rest of his list.
TEST(Accounts, OfAPenDriveTakeAListThatPassesALockedOne) {
  WorkspaceDesk shop(Storing::PenDrive);
  WorkspaceWindow& window = shop.open();
  TablePage& customers = page(window, customerAccounts);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  const QString locked = customers.table.cells.text(1, column::description);
  customers.grid->setCurrentCell(1, column::description);
  customers.grid->setFocus();
  for (const char* const name : {"ROSSI", "BIANCHI"}) {
    platform::testing::sendText(name);
    platform::testing::sendKey(Qt::Key_Return);
  }
  EXPECT_TRUE(platform::testing::waitFor([&] { return customers.grid->currentRow() == 3; }));
  EXPECT_EQ(customers.table.cells.text(1, column::description), locked);
  EXPECT_EQ(customers.table.cells.text(2, column::description), "BIANCHI");
}

// The user types a customer's credit limit first. But his list is in the text on the right of it, on which he has
// clicked.
TEST(Accounts, TakeAListOfTextsBesideANumber) {
  constexpr int creditLimit = 5, infoC = 13;
  WorkspaceDesk shop(Storing::Files);
  WorkspaceWindow& window = shop.open();
  platform::Grid& grid = *page(window, customerAccounts).grid;
  QTimer::singleShot(0, &window, [&window] {
    auto* const editor = window.findChild<RecordWindow*>();
    for (const int column : {creditLimit, infoC})
      QTest::keyClicks(editor->fieldRows->newValueEdits.at(std::size_t(column - Field::FirstColumn)), "1");
    QTest::keyClick(editor, Qt::Key_Return);
  });
  grid.setCurrentCell(2, infoC);
  QTest::keyClick(&grid, Qt::Key_Return);
  EXPECT_EQ(grid.currentRow(), 3);
  EXPECT_EQ(grid.currentColumn(), infoC);
}

// Accounts of this model are never sent back to the register.
TEST(Accounts, OfSomeModelsCanBeChangedOnlyOnTheRegister) {
  constexpr auto changesOnlyOnRegister = Text{2160};
  WorkspaceDesk shop(Storing::Files, "VELMORA 360");
  const TablePage& accounts = page(shop.open(), customerAccounts);
  expectBox(shop.text(changesOnlyOnRegister));
  QTest::keyClick(accounts.grid, Qt::Key_Return);
}

}  // namespace

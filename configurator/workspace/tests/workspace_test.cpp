#include <QDate>

#include "configurator/configurations/seal.h"
#include "configurator/core/messages.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/windowtable.h"
#include "configurator/workspace/tests/hands.h"
#include "devices/calls.h"
#include "platform/recordfile.h"
#include "platform/testing/desktop.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::savePicture;

constexpr auto allRestored = Text{727};
constexpr auto inWorkFolder = Text{1158};
constexpr auto restored = Text{739};
constexpr auto rowIsReserved = Text{761};
constexpr auto flagsAreTicked = Text{2240};

// An error box names the routine that failed.
constexpr auto whileReadingDepartments = "LEGGIREPARTIDAFILE", whileSavingDepartments = "SCRIVIREPARTISUFILE";

class WorkspaceWindowTest : public ::testing::Test {
 protected:
  // A configuration that was read from the register.
  WorkspaceWindowTest() {
    desk.openNewConfiguration("ROSSI");
    Report report;
    EXPECT_EQ(downloadFromRegister(desk.session, databases, report), 0);
    desk.session.link().close();
    EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
  }

  WorkspaceWindow& open() {
    window_.emplace(desk.session, nullptr);
    window_->show();
    return *window_;
  }
  QString text(Text entry) const { return desk.session.texts[entry]; }

  LinkedDesk desk{"VELMORA 240"};

 private:
  std::optional<WorkspaceWindow> window_;
};

// A decimal point that the user types is shown as a comma.
TEST_F(WorkspaceWindowTest, ShowsWhatWasTypedAndMarksTheRowUntilItIsSaved) {
  WorkspaceWindow& window = open();
  EXPECT_FALSE(window.saveAllAction->isEnabled()) << "nothing is changed yet";
  TablePage& first = page(window, departments);
  change(first, 2, {{column::description, "VINI"}, {column::price, "1.50"}});
  EXPECT_EQ(first.table.cells.text(2, column::description), "VINI");
  EXPECT_EQ(first.table.cells.text(2, column::price), "1,50");
  EXPECT_TRUE(first.table.isChanged(2));
  EXPECT_FALSE(first.table.isChanged(1));
  expectBox(text(words::dataSaved));
  click(first.saveButton);
  EXPECT_FALSE(first.table.isChanged(2));
  EXPECT_FALSE(first.saveButton->isEnabled());
}

TEST_F(WorkspaceWindowTest, SavesTheChangesOfATab) {
  WorkspaceWindow& window = open();
  TablePage& first = page(window, departments);
  change(first, 2, {{column::description, "VINI"}});
  expectBox(text(words::dataSaved));
  click(first.saveButton);
  window.close();
  EXPECT_FALSE(window.isVisible()) << "nothing is left to ask about";

  WorkspaceWindow& again = open();
  EXPECT_EQ(page(again, departments).table.cells.text(2, column::description), "VINI");
}

// A decimal point that the user types is saved as a comma.
TEST_F(WorkspaceWindowTest, SavesTheChangesOfAllTabs) {
  WorkspaceWindow& window = open();
  change(page(window, payments), 12, {{column::description, "BANCOMAT"}});
  change(page(window, vatRates), 5, {{column::vatRate, "12.5"}});
  change(page(window, hourBands), 1, {{column::description, "NOTTE"}});
  expectBox(text(words::dataSaved));
  window.saveAllAction->trigger();
  EXPECT_FALSE(window.saveAllAction->isEnabled());
  window.close();
  EXPECT_FALSE(window.isVisible()) << "nothing is left to ask about";

  WorkspaceWindow& again = open();
  EXPECT_EQ(page(again, payments).table.cells.text(12, column::description), "BANCOMAT");
  EXPECT_EQ(page(again, vatRates).table.cells.text(5, column::vatRate), "12,5");
  EXPECT_EQ(page(again, hourBands).table.cells.text(1, column::description), "NOTTE");
}

// The flags of a VAT rate tell the register whether the rate is programmed: 0 if it is not, 1 if it is.
TEST_F(WorkspaceWindowTest, MarksAVatRateAsProgrammedWhenItGetsAValue) {
  constexpr int emptyRate = 5;
  TablePage& rates = page(open(), vatRates);
  EXPECT_EQ(rates.table.cells.text(emptyRate, column::vatFlags), "0");
  change(rates, emptyRate, {{column::vatRate, "12.5"}});
  expectBox(text(words::dataSaved));
  click(rates.saveButton);
  EXPECT_EQ(page(open(), vatRates).table.cells.text(emptyRate, column::vatFlags), "1");
}

// Storico.txt is the history of the configuration. It gets a line for each database that is saved, here for the
// payments ("FORME DI PAGAMENTO").
TEST_F(WorkspaceWindowTest, NamesASavedDatabaseInTheHistory) {
  TablePage& forms = page(open(), payments);
  change(forms, 12, {{column::description, "BANCOMAT"}});
  expectBox(text(words::dataSaved));
  click(forms.saveButton);
  EXPECT_TRUE(platform::readFile(desk.file("Storico.txt")).contains("DB FORME DI PAGAMENTO"));
}

// Descr.REP has a header and then a record of 200 bytes for each department, which begins with the description and the
// first price. Besides the edited fields, a save may renew only the date of the change and the checksum in the header.
// The file is from 2 January 2020, so that today's date can be told from the dates that it had.
TEST_F(WorkspaceWindowTest, ChangesInADataFileOnlyTheEditedFields) {
  constexpr Location dateOfCreation{32, 6}, dateOfChange{38, 6}, checksum{396, 4};
  const QByteArray dateBefore = "020120", today = QDate::currentDate().toString("ddMMyy").toLatin1();
  platform::RecordFile file = platform::RecordFile::load(desk.file("Descr.REP"));
  for (const Location& date : {dateOfCreation, dateOfChange})
    file.setAt(date.offset, platform::Record(dateBefore));
  updateChecksum(file, datafiles::departments.stampOffset(desk.session));
  file.save();
  QByteArray expected = platform::readFile(desk.file("Descr.REP"));
  WorkspaceWindow& window = open();
  TablePage& first = page(window, departments);
  change(first, 2, {{column::description, "VINI"}, {column::price, "1.50"}});
  expectBox(text(words::dataSaved));
  click(first.saveButton);
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0) << "the program takes the saved file for damaged";

  constexpr qsizetype secondRecord = 600, descriptionWidth = 30, priceWidth = 16;
  expected.replace(secondRecord, descriptionWidth + priceWidth,
                   QByteArray("VINI").leftJustified(descriptionWidth) + QByteArray("1,50").leftJustified(priceWidth));
  const QByteArray content = platform::readFile(desk.file("Descr.REP"));
  EXPECT_EQ(content.mid(dateOfCreation.offset, dateOfCreation.width), dateBefore) << "the date of creation";
  EXPECT_EQ(content.mid(dateOfChange.offset, dateOfChange.width), today) << "the date of the change";
  for (const Location& place : {dateOfChange, checksum})
    expected.replace(place.offset, place.width, content.mid(place.offset, place.width));
  ASSERT_EQ(content.size(), expected.size());
  constexpr qsizetype recordLength = 200;
  for (qsizetype offset = 0; offset < expected.size(); offset += recordLength)
    EXPECT_EQ(content.mid(offset, recordLength), expected.mid(offset, recordLength)) << "from byte " << offset;
}

// The workspace lists the payments of all types in one table. The register numbers them within each type.
TEST_F(WorkspaceWindowTest, BringsItsChangesToTheRegister) {
  WorkspaceWindow& window = open();
  change(page(window, departments), 2, {{column::description, "VINI"}, {column::price, "1.50"}});  // is sent as "1,50"
  change(page(window, payments), 12, {{column::description, "BANCOMAT"}});
  change(page(window, vatRates), 5, {{column::vatRate, "12.5"}});  // is sent as "12,5"
  change(page(window, hourBands), 1, {{column::description, "NOTTE"}});
  expectBox(text(words::dataSaved));
  window.saveAllAction->trigger();
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);

  desk.linkTo(desk.ecr);
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(recordOnRegister(desk.ecr, departments, 2).first(2), QStringList({"VINI", "1,50"}));
  constexpr int currencies = 11, secondType = 2;  // the first type has the currencies, in the rows before
  constexpr int nameOfPayment = 2, valueOfVatRate = 1, nameOfHourBand = 0;  // among the fields of a record
  EXPECT_EQ(recordOnRegister(desk.ecr, payments, 12 - currencies, secondType)[nameOfPayment], "BANCOMAT");
  EXPECT_EQ(recordOnRegister(desk.ecr, vatRates, 5)[valueOfVatRate], "12,5");
  EXPECT_EQ(recordOnRegister(desk.ecr, hourBands, 1)[nameOfHourBand], "NOTTE");
}

// A configuration of the model, checked as before its databases are opened.
class ModelConfiguration : public LinkedDesk {
 public:
  explicit ModelConfiguration(const QString& model) : LinkedDesk(model) {
    setRecordCount(ecr, internalPlu, 10);
    openNewConfiguration("ROSSI");
    EXPECT_EQ(downloadFromRegister(session, databases, report), 0);
    session.link().close();
    limitsOfRegister = std::exchange(session.limits, {});
    EXPECT_EQ(checkAndUpgradeFiles(session), 0);
  }

  int discountsOfType(int type) const { return ecr.recordCount(discounts.protocol.number, type); }

  void saveAll(const WorkspaceWindow& window) const {
    expectBox(session.texts[words::dataSaved]);
    window.saveAllAction->trigger();
  }
  void uploadTo(Register& other) {
    linkTo(other);
    ASSERT_EQ(uploadToRegister(session, databases, report), 0) << report.lines.join('\n').toStdString();
  }

  Report report;
  Limits limitsOfRegister;
};

// A download takes these numbers from the register. Later, without the register, the program takes them from the files
// of the configuration.
TEST(Configuration, KnowsAsManyDiscountsAndTicketCompaniesAsItsRegister) {
  for (const QString model : {"VELMORA 240", "VELMORA 360", "VELMORA 420"}) {
    const ModelConfiguration desk(model);
    EXPECT_EQ(desk.session.limits.discountCounts, desk.limitsOfRegister.discountCounts) << model.toStdString();
    EXPECT_EQ(desk.session.limits.ticketCompanyCount, desk.limitsOfRegister.ticketCompanyCount) << model.toStdString();
  }
}

// The register numbers the discounts of each type from 1. The workspace lists all types in one table.
TEST(Configuration, BringsChangedGroupsAndDiscountsToAnotherRegister) {
  for (const QString model : {"VELMORA 240", "VELMORA 360", "VELMORA 420"}) {
    SCOPED_TRACE(model.toStdString());
    ModelConfiguration desk(model);
    const int firstOfThirdType = desk.discountsOfType(1) + desk.discountsOfType(2) + 1;
    WorkspaceWindow window(desk.session, nullptr);
    window.show();
    change(page(window, merchandiseGroups), 2, {{column::description, "VINI"}});
    change(page(window, discounts), 2, {{column::discountValue, "12.5"}});  // is sent as "12,5"
    change(page(window, discounts), firstOfThirdType, {{column::discountValue, "120"}});
    desk.saveAll(window);

    Register other(model);
    desk.uploadTo(other);
    constexpr int name = 0, value = 1, firstType = 1, thirdType = 3;
    EXPECT_EQ(recordOnRegister(other, merchandiseGroups, 2)[name], "VINI");
    EXPECT_EQ(recordOnRegister(other, discounts, 2, firstType)[value], "12,5");
    EXPECT_EQ(recordOnRegister(other, discounts, 1, thirdType)[value], "120");
  }
}

// A link to a promotion or discount consists of its type and its number. If only one of them is typed, the editor fills
// in 1 for the other.
TEST(Configuration, BringsAChangedInternalPluWithItsLinksToAnotherRegister) {
  const struct {
    const char* model;
    bool hasPromotions, hasDiscountLinks;
  } cases[] = {{"VELMORA 240", false, false}, {"VELMORA 360", true, false}, {"VELMORA 420", true, true}};
  for (const auto& [model, hasPromotions, hasDiscountLinks] : cases) {
    SCOPED_TRACE(model);
    ModelConfiguration desk(model);
    WorkspaceWindow window(desk.session, nullptr);
    window.show();
    TablePage& pluList = page(window, internalPlu);
    change(pluList, 6, {{column::description, "VINO"}, {column::pluDepartment, "2"}});
    if (hasPromotions)
      change(pluList, 6, {{column::pluPromotionNumber, "2"}});
    if (hasDiscountLinks)
      change(pluList, 6, {{column::pluDiscountType, "3"}});
    desk.saveAll(window);

    Register other(model);
    desk.uploadTo(other);
    const QStringList plu = recordOnRegister(other, internalPlu, 6);
    constexpr int department = 5, promotionNumber = 7, promotionType = 11, discountType = 14, discountNumber = 15;
    EXPECT_EQ(plu[0], "VINO");
    EXPECT_EQ(plu[department], "2");
    const QStringList noLink{"", ""};
    EXPECT_EQ(QStringList({plu[promotionType], plu[promotionNumber]}),
              hasPromotions ? QStringList({"1", "2"}) : noLink);
    EXPECT_EQ(QStringList({plu[discountType], plu[discountNumber]}),
              hasDiscountLinks ? QStringList({"3", "1"}) : noLink);
  }
}

TEST(Configuration, BringsChangedTicketsAndPromotionsToAnotherRegister) {
  for (const QString model : {"VELMORA 360", "VELMORA 420"}) {
    SCOPED_TRACE(model.toStdString());
    ModelConfiguration desk(model);
    WorkspaceWindow window(desk.session, nullptr);
    window.show();
    change(page(window, tickets), 3, {{column::ticketValue, "0,50"}});
    change(page(window, promotions), 2, {{column::promotionCeiling, "4"}, {column::promotionThreshold, "3"}});
    desk.saveAll(window);

    Register other(model);
    desk.uploadTo(other);
    constexpr int company = 1, value = 2, ceiling = 5, threshold = 6;  // fields of a ticket and of a promotion
    constexpr int firstType = 1;                                       // only promotions have types
    const QStringList ticket = recordOnRegister(other, tickets, 3),
                      promotion = recordOnRegister(other, promotions, 2, firstType);
    EXPECT_EQ(ticket[company], recordOnRegister(desk.ecr, tickets, 3)[company]) << "nobody changed the company";
    EXPECT_EQ(ticket[value], "0,50");
    EXPECT_EQ(promotion[ceiling], "4");
    EXPECT_EQ(promotion[threshold], "3");
  }
}

// Some models reserve the last discount of each type for themselves. The table lists the discounts type by type, so the
// number of discounts of the first type is also the row of the last one.
TEST(Configuration, LocksTheLastDiscountOfATypeOnModelsThatReserveIt) {
  for (const auto& [model, isReserved] :
       {std::pair{"VELMORA 240", false}, {"VELMORA 360", true}, {"VELMORA 420", true}}) {
    ModelConfiguration desk(model);
    WorkspaceWindow window(desk.session, nullptr);
    window.show();
    const int lastOfFirstType = desk.discountsOfType(1);
    EXPECT_EQ(page(window, discounts).table.isLocked(lastOfFirstType), isReserved) << model;
  }
}

// New formats would clear the operators too, which this upload does not bring back. So the upload sends no formats, and
// has to clear the tickets and promotions by commands. Otherwise an old text would stay on the register in each field
// that is empty in the configuration.
TEST(Configuration, LeavesNoOldTicketOrPromotionInARegisterThatKeepsItsFormats) {
  constexpr int information = 4, secondDescription = 1;            // fields of a ticket and of a promotion
  constexpr int someTicket = 9, somePromotion = 1, firstType = 1;  // only promotions have types
  LinkedDesk desk("VELMORA 180");
  setRecordCount(desk.ecr, internalPlu, 10);  // in place of 500, which take long
  desk.openNewConfiguration("ROSSI");
  Report report;
  ASSERT_EQ(downloadFromRegister(desk.session, databases, report), 0);
  const QStringList ticketBefore = recordOnRegister(desk.ecr, tickets, someTicket);
  const QStringList promotionBefore = recordOnRegister(desk.ecr, promotions, somePromotion, firstType);
  ASSERT_EQ(ticketBefore[information], "");
  ASSERT_EQ(promotionBefore[secondDescription], "");
  setRecordOnRegister(desk.ecr, tickets, someTicket, {"VECCHIO", "1", "5,00", "1", "NOTA"});
  setRecordOnRegister(desk.ecr, promotions, somePromotion, {"VECCHIA", "OFFERTA"}, firstType);

  ASSERT_EQ(uploadToRegister(desk.session, databases, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(recordOnRegister(desk.ecr, tickets, someTicket), ticketBefore);
  EXPECT_EQ(recordOnRegister(desk.ecr, promotions, somePromotion, firstType), promotionBefore);
}

TEST_F(WorkspaceWindowTest, AConfigurationIsNotLoadedIntoARegisterWithFewerPlus) {
  constexpr int doesNotFit = 1002;
  Register smaller("VELMORA 240");
  setRecordCount(smaller, internalPlu, desk.ecr.recordCount(internalPlu.protocol.number, 0) - 1);
  const QStringList before = smaller.dump();
  desk.linkTo(smaller);
  Report report;
  expectBox("DB PLU Interni su ECR");  // the internal PLUs do not fit
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), doesNotFit);
  EXPECT_EQ(smaller.dump(), before);
}

TEST_F(WorkspaceWindowTest, LeavesItsChangesOnlyAfterAQuestion) {
  WorkspaceWindow& window = open();
  change(page(window, departments), 1, {{column::description, "VINI"}});
  change(page(window, hourBands), 1, {{column::description, "NOTTE"}});
  expectBox("Reparti, Orari\n\n" + text(words::changesNotSaved), Reply::No);
  window.exitAction->trigger();
  EXPECT_TRUE(window.isVisible());
  expectBox(text(words::leaveAnyway), Reply::Yes);
  window.close();
  EXPECT_FALSE(window.isVisible());
}

TEST_F(WorkspaceWindowTest, RestoresTheChangesOfATabAfterAQuestion) {
  WorkspaceWindow& window = open();
  TablePage& bands = page(window, hourBands);
  const QString before = bands.table.cells.text(1, column::description);
  change(bands, 1, {{column::description, "NOTTE"}});
  expectBox(text(words::dropChanges), Reply::Yes);
  expectBox(text(restored));
  click(bands.restoreButton);
  EXPECT_EQ(bands.table.cells.text(1, column::description), before);
}

TEST_F(WorkspaceWindowTest, RestoresTheChangesOfAllTabsAfterAQuestion) {
  WorkspaceWindow& window = open();
  TablePage& bands = page(window, hourBands);
  const QString bandBefore = bands.table.cells.text(2, column::description);
  change(bands, 2, {{column::description, "NOTTE"}});
  TablePage& first = page(window, departments);
  const QString departmentBefore = first.table.cells.text(1, column::description);
  change(first, 1, {{column::description, "VINI"}});
  expectBox(text(words::dropChanges), Reply::Yes);
  expectBox(text(allRestored));
  window.restoreAllAction->trigger();
  EXPECT_EQ(bands.table.cells.text(2, column::description), bandBefore);
  EXPECT_EQ(first.table.cells.text(1, column::description), departmentBefore);
  EXPECT_FALSE(window.saveAllAction->isEnabled());
}

// A disk that is pulled out for a while.
class FolderAway {
 public:
  explicit FolderAway(const QString& path) : path_(path) { EXPECT_TRUE(QDir().rename(path_, path_ + ".away")); }
  ~FolderAway() { EXPECT_TRUE(QDir().rename(path_ + ".away", path_)); }

 private:
  QString path_;
};

// While the user saves, the folder of the configuration is away, as on a disk that was pulled out.
TEST_F(WorkspaceWindowTest, KeepsChangesThatCannotBeSaved) {
  const auto filesBefore = desk.files();
  WorkspaceWindow& window = open();
  TablePage& first = page(window, departments);
  change(first, 1, {{column::description, "VINI"}});
  {
    const FolderAway away(desk.session.configurationFolder);
    expectBox(whileSavingDepartments);
    click(first.saveButton);
    expectBox(whileSavingDepartments);
    window.saveAllAction->trigger();
  }
  EXPECT_EQ(desk.files(), filesBefore);
  EXPECT_TRUE(first.table.isChanged(1));
  EXPECT_TRUE(first.saveButton->isEnabled());
}

// The user restores a tab from its file, but the folder of the configuration is away, as on a disk that was pulled out.
TEST_F(WorkspaceWindowTest, KeepsChangesIfTheFileCannotBeReadAgain) {
  TablePage& first = page(open(), departments);
  change(first, 1, {{column::description, "VINI"}});
  {
    const FolderAway away(desk.session.configurationFolder);
    expectBox(text(words::changesNotSaved), Reply::Yes);  // the user gives the change up
    expectBox(whileReadingDepartments);
    click(first.restoreButton);
  }
  EXPECT_TRUE(first.table.isChanged(1));
  expectBox(text(words::dataSaved));
  click(first.saveButton);
  EXPECT_TRUE(platform::readFile(desk.file("Descr.REP")).contains("VINI"));
}

// The disk is pulled out while the user saves. When it is there again, the change can still be saved, and is not lost
// without a question.
TEST_F(WorkspaceWindowTest, SavesChangesLaterThatItCouldNotSaveAtFirst) {
  WorkspaceWindow& window = open();
  TablePage& first = page(window, departments);
  change(first, 1, {{column::description, "VINI"}});
  {
    const FolderAway away(desk.session.configurationFolder);
    expectBox(whileSavingDepartments);
    click(first.saveButton);
  }
  expectBox(text(words::changesNotSaved), Reply::No);
  window.close();
  EXPECT_TRUE(window.isVisible());
  expectBox(text(words::dataSaved));
  click(first.saveButton);
  EXPECT_TRUE(platform::readFile(desk.file("Descr.REP")).contains("VINI"));
}

// A configuration whose departments have a stock. The stocks are in Descr.RE1, a side file that older configurations
// lack.
class DepartmentStockTest : public WorkspaceWindowTest {
 protected:
  DepartmentStockTest() {
    constexpr int lengthOfStock = 14;  // a format number
    desk.linkTo(desk.ecr);
    desk.ecr.setFormatNumberAt(departments.protocol.number, lengthOfStock, 8);
    EXPECT_EQ(downloadFromRegister(desk.session, databases, report), 0);
    desk.session.link().close();
    platform::deleteFile(stockFile);
  }
  void saveStockOfSecondDepartment(const char* stock) {
    TablePage& first = page(open(), departments);
    change(first, 2, {{column::departmentStock, stock}});
    expectBox(text(words::dataSaved));
    click(first.saveButton);
    EXPECT_EQ(first.table.cells.text(1, column::departmentStock), "0");
    EXPECT_EQ(first.table.cells.text(2, column::departmentStock), stock);
  }

  const QString stockFile = desk.file("Descr.RE1");
  Report report;
};

// The stocks of the departments have a file of their own, which this configuration lacks, as older ones do.
TEST_F(DepartmentStockTest, CreatesItsFileWhenAStockIsSaved) {
  open();
  EXPECT_FALSE(platform::fileExists(stockFile)) << "the window alone does not need it";
  saveStockOfSecondDepartment("12");
  ASSERT_TRUE(platform::fileExists(stockFile));
  EXPECT_TRUE(platform::readFile(stockFile).startsWith("Velmora 240     ")) << "the model, as in the other files";
}

TEST_F(DepartmentStockTest, BringsAStockToTheRegister) {
  constexpr int stock = 14;  // among the fields of a department
  saveStockOfSecondDepartment("12");
  desk.linkTo(desk.ecr);
  EXPECT_EQ(uploadToRegister(desk.session, databases, report), 0);
  EXPECT_EQ(recordOnRegister(desk.ecr, departments, 2)[stock], "12");
}

// The last VAT rate is reserved for the register.
TEST_F(WorkspaceWindowTest, DoesNotShowTheVatRateThatIsTheRegistersOwn) {
  WorkspaceWindow& window = open();
  EXPECT_EQ(page(window, vatRates).table.recordCount(), recordCount(desk.ecr, vatRates) - 1);
}

// The table of payments begins with 11 currencies, of which the VELMORA 240 uses 6. If the user opens the row of
// another one, a box says that the row is reserved.
TEST_F(WorkspaceWindowTest, LocksTheCurrenciesThatTheModelDoesNotUse) {
  constexpr int lastUsed = 6, lastCurrency = 11;
  WorkspaceWindow& window = open();
  TablePage& forms = page(window, payments);
  EXPECT_FALSE(forms.table.isLocked(lastUsed));
  EXPECT_TRUE(forms.table.isLocked(lastUsed + 1));
  EXPECT_TRUE(forms.table.isLocked(lastCurrency));
  EXPECT_FALSE(forms.table.isLocked(lastCurrency + 1));
  expectBox(text(rowIsReserved));
  forms.grid->setCurrentCell(lastUsed + 1, column::description);
  QTest::keyClick(forms.grid, Qt::Key_Return);
}

TEST_F(WorkspaceWindowTest, TakesATypedPriceWithEnter) {
  WorkspaceWindow& window = open();
  TablePage& first = page(window, departments);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  first.grid->setCurrentCell(2, column::price);
  first.grid->setFocus();
  platform::testing::sendText("7");
  platform::testing::sendKey(Qt::Key_Return);
  EXPECT_TRUE(platform::testing::waitFor([&first] { return !first.isSaved(); }));
  EXPECT_TRUE(first.table.cells.text(2, column::price).startsWith('7'));
}

// The user clicks on the first name and types the list at once. Escape takes back what he has mistyped. Enter and the
// arrows apply a row and lead to the next one. Behind the last row, nothing is typed over.
TEST_F(WorkspaceWindowTest, TakesAListThatIsTypedDownAColumn) {
  WorkspaceWindow& window = open();
  TablePage& table = page(window, vatRates);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  const int last = table.table.recordCount();
  const QString unchanged = table.table.cells.text(last - 2, column::vatRate);
  const QModelIndex firstCell = table.grid->model()->index(last - 3, column::description);
  table.grid->scrollTo(firstCell);
  platform::testing::sendClick(*table.grid->viewport(), table.grid->visualRect(firstCell).center());
  for (const auto& [name, key] : {std::pair("Pane", Qt::Key_Return),
                                  {"Dolci", Qt::Key_Down},
                                  {"Pizze", Qt::Key_Enter},
                                  {"Olio", Qt::Key_Return}}) {
    platform::testing::sendText("Pna");
    platform::testing::sendKey(Qt::Key_Escape);
    platform::testing::sendText(name);
    platform::testing::sendKey(key);
  }
  EXPECT_TRUE(platform::testing::waitFor([&] { return table.grid->currentRow() == 0; }));
  QTest::qWait(20);
  EXPECT_EQ(table.table.cells.text(last - 2, column::description), "Pane");
  EXPECT_EQ(table.table.cells.text(last - 1, column::description), "Dolci");
  EXPECT_EQ(table.table.cells.text(last, column::description), "Pizze");
  EXPECT_EQ(table.table.cells.text(last - 2, column::vatRate), unchanged);
}

// The computer is slow: the user has clicked on the next cell before the first editor closes.
TEST_F(WorkspaceWindowTest, TakesEachTextIntoTheRowThatWasClicked) {
  WorkspaceWindow& window = open();
  TablePage& table = page(window, vatRates);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  const QString unchanged = table.table.cells.text(2, column::description);
  for (const auto& [row, name] : {std::pair(1, "Pane"), {3, "Dolci"}}) {
    const QModelIndex cell = table.grid->model()->index(row - 1, column::description);
    platform::testing::sendClick(*table.grid->viewport(), table.grid->visualRect(cell).center());
    platform::testing::sendText(name);
    platform::testing::sendKey(Qt::Key_Return);
  }
  EXPECT_TRUE(platform::testing::waitFor([&] { return table.grid->currentRow() == 4; }));
  EXPECT_EQ(table.table.cells.text(1, column::description), "Pane");
  EXPECT_EQ(table.table.cells.text(2, column::description), unchanged);
  EXPECT_EQ(table.table.cells.text(3, column::description), "Dolci");
}

// The user looks at a row and goes on with an arrow key. Nothing has changed, so he is not asked whether to save.
TEST_F(WorkspaceWindowTest, DoesNotMarkARowThatTheUserOnlyPasses) {
  WorkspaceWindow& window = open();
  TablePage& first = page(window, departments);
  QTimer::singleShot(0, &window, [&window] { QTest::keyClick(window.findChild<RecordWindow*>(), Qt::Key_Down); });
  first.grid->setFocus();
  first.openEditor(1, column::description);
  EXPECT_EQ(first.grid->currentRow(), 2);
  EXPECT_TRUE(first.isSaved());
}

// A click on the row's number or its mark opens the row's editor, too. There the user goes to the field of his list.
// The number and the mark take no text, so that the next rows must open in that field.
TEST_F(WorkspaceWindowTest, GoesOnWithAListInItsFieldThatBeganOnARowsNumber) {
  constexpr int number = 0, mark = 1, firstRow = 2;
  WorkspaceWindow& window = open();
  TablePage& table = page(window, departments);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  for (const auto& [clicked, field, texts] : {std::tuple(number, column::description, QStringList{"A", "B", "C"}),
                                              {mark, column::price, {"5,00", "6,00", "7,00"}}}) {
    const QPoint place = table.grid->visualRect(table.grid->model()->index(firstRow - 1, clicked)).center();
    platform::testing::sendClick(*table.grid->viewport(), place);
    if (field == column::price)
      platform::testing::sendKey(Qt::Key_Tab, "\t");
    for (const QString& text : texts) {
      platform::testing::sendText(text);
      platform::testing::sendKey(Qt::Key_Return);
    }
    for (int row = firstRow; const QString& text : texts) {
      EXPECT_TRUE(platform::testing::waitFor([&] { return table.table.cells.text(row, field) == text; })) << row;
      ++row;
    }
  }
  EXPECT_EQ(table.table.cells.text(firstRow, column::description), "A") << "a price is no name";
}

// Each row of the list has two prices. In the second row, the user takes back what he has typed for the first price.
TEST_F(WorkspaceWindowTest, GoesOnWithAListInItsFieldBehindACorrection) {
  constexpr int price1 = column::price, price2 = column::price + 1;
  WorkspaceWindow& window = open();
  TablePage& table = page(window, departments);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  const QModelIndex firstCell = table.grid->model()->index(0, price1);
  table.grid->scrollTo(firstCell);
  platform::testing::sendClick(*table.grid->viewport(), table.grid->visualRect(firstCell).center());
  for (const auto& [first, second] : {std::pair("1,10", "2,10"), {"9", "2,20"}, {"1,30", "2,30"}}) {
    platform::testing::sendText(first);
    if (first == QString("9"))
      platform::testing::sendKey(Qt::Key_Backspace);
    platform::testing::sendKey(Qt::Key_Tab, "\t");
    platform::testing::sendText(second);
    platform::testing::sendKey(Qt::Key_Return);
  }
  EXPECT_TRUE(platform::testing::waitFor([&] { return table.grid->currentRow() == 4; }));
  EXPECT_EQ(table.table.cells.text(3, price1), "1,30");
  EXPECT_EQ(table.table.cells.text(3, price2), "2,30");
}

// The user opens rows at their names with Enter. He leaves the first one as it is and types the second one's price, so
// that the next texts are prices, too.
TEST_F(WorkspaceWindowTest, GoesOnWithAListInTheFieldOfTheFirstRowThatIsFilled) {
  WorkspaceWindow& window = open();
  TablePage& table = page(window, departments);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  table.grid->setCurrentCell(1, column::description);
  table.grid->setFocus();
  for (int press = 0; press < 3; ++press)
    platform::testing::sendKey(Qt::Key_Return);
  platform::testing::sendKey(Qt::Key_Tab, "\t");
  for (const char* const price : {"5,00", "6,00", "7,00"}) {
    platform::testing::sendText(price);
    platform::testing::sendKey(Qt::Key_Return);
  }
  EXPECT_TRUE(platform::testing::waitFor([&] { return table.grid->currentRow() == 5; }));
  for (const auto& [row, price] : {std::pair(2, "5,00"), {3, "6,00"}, {4, "7,00"}})
    EXPECT_EQ(table.table.cells.text(row, column::price), price);
}

// The user clicks on a field of the first row, and there may also correct the name beside it. The next row opens in the
// field of his list.
TEST_F(WorkspaceWindowTest, TellsTheFieldOfAListFromACorrection) {
  using namespace column;
  constexpr int number = 0, mark = 1, price2 = price + 1, price3 = price + 2;
  const struct {
    int clicked;
    std::vector<int> typed;
    int next;
  } rows[] = {
      {price, {description, price}, price},
      {price, {description}, price},
      {description, {description, price}, description},
      {description, {price, description}, price},
      {description, {price, description, price2}, price},
      {description, {price, price2, description}, price},
      {description, {price}, price},
      {price3, {price}, price},
      {departmentVat, {price}, price},
      {price2, {price, price2}, price2},
      {price2, {description, price}, price},
      {departmentVat, {description, price}, price},
      {number, {description}, description},
      {mark, {price}, price},
      {departmentFlags, {description}, description},
      {departmentStock, {description}, description},  // the model counts no stock
  };
  WorkspaceWindow& window = open();
  TablePage& table = page(window, departments);
  for (const auto& [clicked, typed, next] : rows) {
    QTimer::singleShot(0, &window, [&] {
      auto* const editor = window.findChild<RecordWindow*>();
      for (const int field : typed)
        QTest::keyClicks(editor->fieldRows->newValueEdits.at(std::size_t(field - description)),
                         field == description ? "Pane" : "1");
      QTest::keyClick(editor, Qt::Key_Return);
    });
    table.grid->setCurrentCell(1, clicked);
    QTest::keyClick(table.grid, Qt::Key_Return);
    EXPECT_EQ(table.grid->currentRow(), 2);
    EXPECT_EQ(table.grid->currentColumn(), next) << "clicked: " << clicked << ", typed first: " << typed.front();
  }
}

// The user types on a cell of the table, and the first key opens the editor, as a click on the cell would. What he
// types on flags must not get into another field.
TEST_F(WorkspaceWindowTest, TakesWhatIsTypedOnACellIntoItsField) {
  constexpr int number = 0;
  WorkspaceWindow& window = open();
  TablePage& first = page(window, departments);
  const auto typeOn = [&](int column) {
    QStringList newValues;
    QTimer::singleShot(0, &window, [&] {
      auto* const editor = window.findChild<RecordWindow*>();
      if (editor == nullptr)
        return;
      QCoreApplication::processEvents();  // the first key
      QTest::keyClick(editor->windowHandle(), Qt::Key_5);
      for (const QLineEdit* box : editor->fieldRows->newValueEdits)
        newValues += box == nullptr ? QString() : box->text();
      editor->closeWithoutAsking();
    });
    first.grid->setCurrentCell(2, column);
    first.grid->setFocus();
    QTest::keyClick(window.windowHandle(), Qt::Key_2);
    QCoreApplication::processEvents();
    return newValues.join(u'|').remove(u'|') + '@' + QString::number(newValues.indexOf("25"));
  };
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  EXPECT_EQ(typeOn(column::description), "25@0");
  EXPECT_EQ(typeOn(column::price), "25@1");
  EXPECT_EQ(typeOn(number), "25@0");
  for (int key = 0; key < 2; ++key)
    expectBox(text(flagsAreTicked));
  EXPECT_EQ(typeOn(column::departmentFlags), "@-1");
}

// The file of the hour bands is missing and that of the VAT rates is damaged. The other databases are shown all the
// same.
TEST_F(WorkspaceWindowTest, ShowsWhatCanBeRead) {
  platform::deleteFile(desk.file(datafiles::hourBands));
  platform::writeFile(desk.file(datafiles::vatRates), "damaged");
  expectBox("LEGGIIVA_DAFILE");  // an error in reading the VAT rates
  WorkspaceWindow& window = open();
  TablePage& bands = page(window, hourBands);
  EXPECT_TRUE(bands.placeholderLabel->isVisible());
  EXPECT_FALSE(bands.grid->isVisible());
  EXPECT_FALSE(bands.restoreButton->isEnabled());
  EXPECT_FALSE(page(window, vatRates).saveButton->isEnabled());
  EXPECT_EQ(page(window, departments).table.recordCount(), 50) << "all departments of a new register";
}

// The exchange files that a register would write.
class PenDriveWorkspaceTest : public WorkspaceWindowTest {
 protected:
  PenDriveWorkspaceTest() {
    Session& session = desk.session;
    desk.linkTo(desk.ecr);
    for (const Database* database : {&departments, &payments, &vatRates, &hourBands}) {
      const Format format = probeRegister(session, *database).format;
      std::vector<int> numbers(format.formatNumbers.size());
      for (std::size_t index = 0; index < numbers.size(); ++index)
        numbers[std::size_t(database->formatTable.numbers[index].position - 1)] = format.formatNumbers[index];
      const QByteArray totals = database == &hourBands ? "\r\n" : "\r\n\r\n";  // some leave out the second set
      work(database->exchangeFiles->formatFile, line(numbers, {format.name}) + totals + line(format.counts));
    }
    work("DBDepartmentDesc.csv", "GROCERIES;1,00;;;;3;;1;00000004;;;;;;;;\r\nDRINKS;2,00;;;;4;;2;4.a;;;;;;;\r\n");
    work("DBPaymentDesc.csv", "2;0;CASH;1,00;1;1;3;0,00;0,00;;;\r\n" + emptyPaymentForms);
    work("DBVatTicketDesc.csv", "FOOD;4,00;1;\r\n");
    work("DBHourlyDesc.csv", "MORNING;0;\r\n");
    session.link().close();
    session.workFolder = suite() + "/AreaWork";
    session.workplace = Workplace::PenDrive;
  }

  const QByteArray emptyPaymentForms = QByteArray("\r\n").repeated(32);  // the file has a line for each

  QString suite() const { return desk.suite.program(); }
  void work(const QString& name, const QByteArray& content) const {
    desk.suite.write("Zizerivizozir/AreaWork/" + name, content);
  }
  QByteArray work(const QString& name) const { return desk.suite.read("Zizerivizozir/AreaWork/" + name); }

  static QByteArray line(const std::vector<int>& numbers, QStringList fields = {}) {
    for (const int number : numbers)
      fields += QString::number(number);
    return devices::encodeCall(fields) + "\r\n";
  }
};

// The files have a line for each record. An empty record may have an empty line, or none at the end of the file. A
// decimal point that the user types is saved as a comma.
TEST_F(PenDriveWorkspaceTest, ChangesNothingButTheEditedField) {
  const QByteArray groceries = "GROCERIES ;1,00;;;;3;;1;00000004;;;;;;;more;\r\n";
  const QByteArray cashAndEmptyRecord = "2;0;CASH;1,00;1;1;3;0,00;0,00;;;\r\n\r\n";
  const struct {
    const Database& database;
    const char* file;
    int row;
    Typing typing;
    QByteArray linesInFront, lineBefore, lineAfter, linesBehind;
  } cases[] = {
      {departments,
       "DBDepartmentDesc.csv",
       2,
       {column::price, "2.50"},
       groceries,
       "DRINKS;2,00;;;;4;;2;4.a;;;;;;;\r\n",
       "DRINKS;2,50;;;;4;;2;4.a;;;;;;;\r\n",
       ""},
      {payments,
       "DBPaymentDesc.csv",
       3,
       {column::exchangeRate, "1.1"},
       cashAndEmptyRecord,
       "2;0;DOLLAR;1,08;1;1;0;0,00;0,00;;;\r\n",
       "2;0;DOLLAR;1,1;1;1;0;0,00;0,00;;;\r\n",
       emptyPaymentForms},
      {vatRates,
       "DBVatTicketDesc.csv",
       1,
       {column::description, " BREAD"},
       "",
       "FOOD;4,00;1;\r\n",
       " BREAD;4,00;1;\r\n",
       ""},
      {hourBands,  // only the first has a line yet, so the second gets an empty one
       "DBHourlyDesc.csv",
       3,
       {column::description, "EVENING"},
       "MORNING;0;\r\n",
       "",
       ";;;\r\nEVENING;;;\r\n",
       ""},
  };
  for (const auto& each : cases)
    work(each.file, each.linesInFront + each.lineBefore + each.linesBehind);
  WorkspaceWindow& window = open();
  for (const auto& each : cases)
    change(page(window, each.database), each.row, {each.typing});
  expectBox(text(words::dataSaved));
  window.saveAllAction->trigger();
  for (const auto& each : cases)
    EXPECT_EQ(work(each.file), each.linesInFront + each.lineAfter + each.linesBehind) << each.file;
}

TEST_F(PenDriveWorkspaceTest, ShowsFlagsWithoutTheZerosInFrontUnlessTheyAreNoNumber) {
  const QByteArray number = "00000004", noNumber = "4.a";
  work("DBDepartmentDesc.csv",
       "GROCERIES;1,00;;;;3;;1;" + number + ";;;;;;;;\r\nDRINKS;2,00;;;;4;;2;" + noNumber + ";;;;;;;\r\n");
  WorkspaceWindow& window = open();
  const Table& shown = page(window, departments).table;
  EXPECT_EQ(shown.cells.text(1, column::departmentFlags), "4");
  EXPECT_EQ(shown.cells.text(2, column::departmentFlags), noNumber);
}

TEST_F(PenDriveWorkspaceTest, TellsThatItsChangesAreSavedInTheWorkFolderOnly) {
  WorkspaceWindow& window = open();
  TablePage& first = page(window, departments);
  change(first, 1, {{column::price, "2.50"}});
  change(page(window, hourBands), 1, {{column::description, "EVENING"}});
  page(window, departments);  // in front again
  expectBox(text(words::dataSaved) + "----> " + text(inWorkFolder));
  click(first.saveButton);
  EXPECT_TRUE(desk.session.filesChanged) << "the drive does not have the change yet";
  expectBox(text(words::dataSaved) + "----> " + text(inWorkFolder));
  window.saveAllAction->trigger();

  // On a pen drive, a mark stands beside the commands of a tab. savePicture() fails if the window has no room for all.
  savePicture(window, "workspace-pendrive", "ITA");
}

// The files of a pen drive separate their fields with semicolons, so a text must not have any. In a configuration, it
// may.
TEST_F(PenDriveWorkspaceTest, TakesNoSeparatorIntoItsFiles) {
  std::vector<Entry> entries(hourBands.fields.size());
  entries.back().newValue = "A;B";
  const auto isRefused = [&] {
    return findFaults({desk.session, hourBands, formatFromFile(desk.session, hourBands)}, entries);
  };
  EXPECT_TRUE(isRefused());
  desk.session.workplace = Workplace::Configuration;
  EXPECT_FALSE(isRefused());
}

TEST_F(WorkspaceWindowTest, OpensFromTheMainWindowAndReturnsThere) {
  MainWindow main(desk.session, windowTable());
  main.show();
  main.open(Editor::Workspace);
  auto* const window = main.findChild<WorkspaceWindow*>();
  ASSERT_NE(window, nullptr);
  EXPECT_TRUE(window->isVisible());
  const QString nameOfConfiguration = QDir(desk.session.configurationFolder).dirName();
  EXPECT_TRUE(window->windowTitle().endsWith(nameOfConfiguration));
  window->exitAction->trigger();
  EXPECT_TRUE(main.isEnabled());
}

}  // namespace

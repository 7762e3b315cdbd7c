#include "configurator/core/messages.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/windowtable.h"
#include "configurator/workspace/tests/hands.h"
#include "devices/calls.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::savePicture;

class WorkspaceWindowTest : public ::testing::Test {
 protected:
  // A configuration that was read from the register.
  WorkspaceWindowTest() {
    desk.choose("ROSSI");
    Report report;
    EXPECT_EQ(downloadConfiguration(desk.session, databases, report), 0);
    desk.session.link().close();
    EXPECT_EQ(checkConfiguration(desk.session), 0);
  }

  QString text(Text entry) const { return desk.session.texts[entry]; }

  LinkedDesk desk{"VELMORA 240"};
};

TEST_F(WorkspaceWindowTest, TakesChangesToTheConfigurationAndTheRegister) {
  const auto before = desk.files();
  {
    WorkspaceWindow window(desk.session, nullptr);
    window.show();
    EXPECT_FALSE(window.saveAll->isEnabled());
    TablePage& first = page(window, departments);
    change(first, 2, {{2, "VINI"}, {3, "1.50"}});
    EXPECT_EQ(first.table.cells.text(2, 2) + first.table.cells.text(2, 3), "VINI1,50");
    EXPECT_TRUE(first.table.isChanged(2) && !first.table.isChanged(1));
    expectBox(text(words::dataSaved));
    click(first.save);
    EXPECT_FALSE(first.table.isChanged(2) || first.save->isEnabled());

    change(page(window, payments), 12, {{2, "BANCOMAT"}});
    change(page(window, vatRates), 5, {{3, "12.5"}});
    change(page(window, hourBands), 1, {{2, "NOTTE"}});
    expectBox(text(words::dataSaved));
    window.saveAll->trigger();
    EXPECT_FALSE(window.saveAll->isEnabled());
    window.close();
    EXPECT_FALSE(window.isVisible());
  }

  WorkspaceWindow again(desk.session, nullptr);
  again.show();
  EXPECT_EQ(page(again, departments).table.cells.text(2, 2), "VINI");
  EXPECT_EQ(page(again, payments).table.cells.text(12, 2), "BANCOMAT");
  EXPECT_EQ(page(again, vatRates).table.cells.text(5, 3), "12,5");
  EXPECT_EQ(page(again, vatRates).table.cells.text(5, 6), "1");  // a rate with a value is programmed
  EXPECT_EQ(page(again, hourBands).table.cells.text(1, 2), "NOTTE");
  EXPECT_TRUE(platform::readFile(desk.file("Storico.txt")).contains("DB FORME DI PAGAMENTO"));

  // What nobody changed has its bytes, but for the date and the checksum.
  EXPECT_EQ(checkConfiguration(desk.session), 0);
  QByteArray expected = before.at("Descr.REP");
  const QByteArray content = platform::readFile(desk.file("Descr.REP"));
  expected.replace(600, 46, QByteArray("VINI").leftJustified(30) + QByteArray("1,50").leftJustified(16));
  for (const auto& [place, width] : {std::pair(38, 6), std::pair(396, 4)})
    expected.replace(place, width, content.mid(place, width));
  EXPECT_TRUE(content == expected);

  desk.open(desk.ecr);
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, databases, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(desk.ecr.record(32, 0, 2).mid(0, 2), QStringList({"VINI", "1,50"}));
  EXPECT_EQ(desk.ecr.record(33, 2, 1)[2], "BANCOMAT");
  EXPECT_EQ(desk.ecr.record(34, 1, 5)[1], "12,5");
  EXPECT_EQ(desk.ecr.record(36, 0, 1)[0], "NOTTE");
}

TEST(Configuration, BringsChangedGroupsDiscountsPlusTicketsAndPromotionsToAnotherRegister) {
  for (const QString model : {"VELMORA 240", "VELMORA 360", "VELMORA 420"}) {
    SCOPED_TRACE(model.toStdString());
    LinkedDesk desk(model);
    const bool hasTickets = model != u"VELMORA 240";
    const bool linksDiscounts = model == u"VELMORA 420";
    desk.ecr.setRecords(30, 0, 10);
    desk.choose("ROSSI");
    Report report;
    ASSERT_EQ(downloadConfiguration(desk.session, databases, report), 0);
    desk.session.link().close();
    const Limits linked = std::exchange(desk.session.limits, {});
    ASSERT_EQ(checkConfiguration(desk.session), 0);
    EXPECT_EQ(desk.session.limits.discountCounts, linked.discountCounts);
    EXPECT_EQ(desk.session.limits.ticketCompanies, linked.ticketCompanies);

    WorkspaceWindow window(desk.session, nullptr);
    window.show();
    change(page(window, merchandiseGroups), 2, {{2, "VINI"}});
    change(page(window, discounts), 2, {{3, "12.5"}});
    change(page(window, discounts), desk.ecr.records(35, 1) + desk.ecr.records(35, 2) + 1, {{3, "120"}});
    change(page(window, internalPlus), 6, {{2, "VINO"}, {7, "2"}});
    EXPECT_EQ(page(window, discounts).table.isLocked(desk.ecr.records(35, 1)), hasTickets);
    if (hasTickets) {
      change(page(window, tickets), 3, {{4, "0,50"}});
      change(page(window, promotions), 2, {{7, "4"}, {8, "3"}});
      change(page(window, internalPlus), 6, {{9, "2"}});
    }
    if (linksDiscounts)
      change(page(window, internalPlus), 6, {{14, "3"}});
    expectBox(desk.session.texts[words::dataSaved]);
    window.saveAll->trigger();

    Register other(model);
    desk.open(other);
    ASSERT_EQ(uploadConfiguration(desk.session, databases, report), 0) << report.lines.join('\n').toStdString();
    EXPECT_EQ(other.record(37, 0, 2)[0], "VINI");
    EXPECT_EQ(other.record(35, 1, 2)[1] + ' ' + other.record(35, 3, 1)[1], "12,5 120");
    const QStringList plu = other.record(30, 0, 6);
    EXPECT_EQ(plu[0] + plu[5] + plu[11] + plu[7], hasTickets ? "VINO212" : "VINO2");
    EXPECT_EQ(plu[14] + plu[15], linksDiscounts ? "31" : "");
    if (hasTickets) {
      EXPECT_EQ(other.record(41, 0, 3).mid(1, 2), QStringList({desk.ecr.record(41, 0, 3)[1], "0,50"}));
      EXPECT_EQ(other.record(40, 1, 2).mid(5, 2), QStringList({"4", "3"}));
    }
  }
}

// Its operators do not go with the other databases, so it cannot be emptied by its formats.
TEST(Configuration, LeavesNoOldTicketOrPromotionInARegisterThatKeepsItsFormats) {
  LinkedDesk desk("VELMORA 180");
  desk.ecr.setRecords(30, 0, 10);
  desk.choose("ROSSI");
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, databases, report), 0);
  const QStringList ticket = desk.ecr.record(41, 0, 9);
  const QStringList promotion = desk.ecr.record(40, 1, 1);
  ASSERT_EQ(ticket[4] + promotion[1], "");
  desk.ecr.setRecord(41, 0, 9, {"VECCHIO", "1", "5,00", "1", "NOTA"});
  desk.ecr.setRecord(40, 1, 1, {"VECCHIA", "OFFERTA"});

  ASSERT_EQ(uploadConfiguration(desk.session, databases, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(desk.ecr.record(41, 0, 9), ticket);
  EXPECT_EQ(desk.ecr.record(40, 1, 1), promotion);
}

TEST_F(WorkspaceWindowTest, IsNotLoadedIntoARegisterWithFewerPlus) {
  Register smaller("VELMORA 240");
  smaller.setRecords(30, 0, 499);
  const QStringList before = smaller.dump();
  desk.open(smaller);
  Report report;
  expectBox("DB PLU Interni su ECR");
  EXPECT_EQ(uploadConfiguration(desk.session, databases, report), 1002);
  EXPECT_EQ(smaller.dump(), before);
}

TEST_F(WorkspaceWindowTest, LosesNoChangeWithoutAsking) {
  WorkspaceWindow window(desk.session, nullptr);
  window.show();
  TablePage& bands = page(window, hourBands);
  change(bands, 1, {{2, "NOTTE"}});
  expectBox(text(words::changesNotSaved), Reply::No);
  window.exit->trigger();
  EXPECT_TRUE(window.isVisible());

  expectBox(text(words::changesNotSaved), Reply::Yes);
  expectBox(text(Text{739}));
  click(bands.restore);
  EXPECT_EQ(bands.table.cells.text(1, 2), "MATTINA");
  change(bands, 2, {{2, "NOTTE"}});
  change(page(window, departments), 1, {{2, "NOTTE"}});
  expectBox(text(words::changesNotSaved), Reply::Yes);
  expectBox(text(Text{727}));
  window.restoreAll->trigger();
  EXPECT_EQ(bands.table.cells.text(2, 2), "POMERIGGIO");
  EXPECT_FALSE(window.saveAll->isEnabled());

  change(bands, 3, {{2, "NOTTE"}});
  expectBox(text(words::leaveAnyway), Reply::Yes);
  window.close();
  EXPECT_FALSE(window.isVisible());
}

// A disk that is pulled out for a while.
class FolderAway {
 public:
  explicit FolderAway(const QString& path) : path_(path) { EXPECT_TRUE(QDir().rename(path_, path_ + ".away")); }
  ~FolderAway() { EXPECT_TRUE(QDir().rename(path_ + ".away", path_)); }

 private:
  QString path_;
};

TEST_F(WorkspaceWindowTest, KeepsChangesThatCannotBeSaved) {
  const auto before = desk.files();
  WorkspaceWindow window(desk.session, nullptr);
  window.show();
  TablePage& first = page(window, departments);
  change(first, 1, {{2, "VINI"}});
  expectBox(text(words::changesNotSaved), Reply::Yes);
  expectBox("LEGGIREPARTIDAFILE");
  expectBox("SCRIVIREPARTISUFILE");
  expectBox("SCRIVIREPARTISUFILE");
  {
    const FolderAway away(desk.session.configurationFolder);
    click(first.restore);
    click(first.save);
    window.saveAll->trigger();
  }
  EXPECT_EQ(desk.files(), before);
  EXPECT_TRUE(first.table.isChanged(1) && first.save->isEnabled());
  expectBox(text(words::changesNotSaved), Reply::No);
  window.close();
  EXPECT_TRUE(window.isVisible());
  expectBox(text(words::dataSaved));
  click(first.save);
  EXPECT_TRUE(platform::readFile(desk.file("Descr.REP")).contains("VINI"));
}

// It has a file of its own, which older configurations lack.
TEST_F(WorkspaceWindowTest, SavesTheStock) {
  constexpr int stock = 14;
  desk.open(desk.ecr);
  desk.ecr.setFormat(32, stock, 8);
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, databases, report), 0);
  desk.session.link().close();
  platform::deleteFile(desk.file("Descr.RE1"));
  WorkspaceWindow window(desk.session, nullptr);
  window.show();
  TablePage& first = page(window, departments);
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.RE1")));
  change(first, 2, {{20, "12"}});
  expectBox(text(words::dataSaved));
  click(first.save);
  EXPECT_EQ(first.table.cells.text(1, 20) + first.table.cells.text(2, 20), "012");
  EXPECT_EQ(platform::readFile(desk.file("Descr.RE1")).left(16), "Velmora 240     ");
  desk.open(desk.ecr);
  EXPECT_EQ(uploadConfiguration(desk.session, databases, report), 0);
  EXPECT_EQ(desk.ecr.record(32, 0, 2)[14], "12");
}

TEST_F(WorkspaceWindowTest, LeavesTheRegistersOwnRowsAlone) {
  WorkspaceWindow window(desk.session, nullptr);
  window.show();
  EXPECT_EQ(page(window, vatRates).table.records(), desk.ecr.records(34, 0) - 1);
  TablePage& forms = page(window, payments);  // eleven currencies, of which this model uses six
  EXPECT_TRUE(!forms.table.isLocked(6) && forms.table.isLocked(7) && forms.table.isLocked(11));
  EXPECT_FALSE(forms.table.isLocked(12));
  expectBox(text(Text{761}));
  forms.records->setCurrent(7, 2);
  QTest::keyClick(forms.records, Qt::Key_Return);
}

TEST_F(WorkspaceWindowTest, ShowsWhatCanBeRead) {
  platform::deleteFile(desk.file("Descr.ORA"));
  platform::writeFile(desk.file("Descr.IVA"), "damaged");
  WorkspaceWindow window(desk.session, nullptr);
  expectBox("LEGGIIVA_DAFILE");
  window.show();
  TablePage& bands = page(window, hourBands);
  EXPECT_TRUE(bands.missing->isVisible());
  EXPECT_FALSE(bands.records->isVisible() || bands.restore->isEnabled());
  TablePage& rates = page(window, vatRates);
  EXPECT_FALSE(rates.save->isEnabled());
  EXPECT_EQ(page(window, departments).table.records(), 50);
}

// The exchange files that a register would write.
class PenDriveWorkspaceTest : public WorkspaceWindowTest {
 protected:
  PenDriveWorkspaceTest() {
    Session& session = desk.session;
    desk.open(desk.ecr);
    for (const Database* database : {&departments, &payments, &vatRates, &hourBands}) {
      const Format format = probeRegister(session, *database).format;
      std::vector<int> numbers(format.numbers.size());
      for (std::size_t index = 0; index < numbers.size(); ++index)
        numbers[std::size_t(database->format.numbers[index].place - 1)] = format.numbers[index];
      const QByteArray totals = database == &hourBands ? "\r\n" : "\r\n\r\n";  // some leave out the second set
      work(database->penDrive->structureFile, line(numbers, {format.description}) + totals + line(format.counts));
    }
    session.link().close();
    session.workFolder = suite() + "/AreaWork";
    session.workplace = Workplace::PenDrive;
  }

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

TEST_F(PenDriveWorkspaceTest, ChangesNothingButTheEditedField) {
  const QByteArray groceries = "GROCERIES ;1,00;;;;3;;1;00000004;;;;;;;more;\r\n";
  work("DBDepartmentDesc.csv", groceries + "DRINKS;2,00;;;;4;;2;4.a;;;;;;;\r\n");
  const QByteArray otherForms = QByteArray("\r\n").repeated(30);
  work("DBPaymentDesc.csv",
       "2;0;CASH;1,00;1;1;3;0,00;0,00;;;\r\n\r\n2;0;DOLLAR;1,08;1;1;0;0,00;0,00;;;\r\n" + otherForms);
  work("DBVatTicketDesc.csv", "FOOD;4,00;1;\r\n");
  work("DBHourlyDesc.csv", "MORNING;0;\r\n");
  WorkspaceWindow window(desk.session, nullptr);
  window.show();
  TablePage& first = page(window, departments);
  EXPECT_EQ(first.table.cells.text(1, 19), "4");
  EXPECT_EQ(first.table.cells.text(2, 19), "4.a");
  change(first, 2, {{3, "2.50"}});
  change(page(window, payments), 3, {{5, "1.1"}});  // behind an empty record
  change(page(window, vatRates), 1, {{2, " BREAD"}});
  change(page(window, hourBands), 3, {{2, "EVENING"}});
  const QString onlyInWorkFolder = text(words::dataSaved) + "----> " + text(Text{1158});
  expectBox(onlyInWorkFolder);
  page(window, departments);
  click(first.save);
  expectBox(onlyInWorkFolder);
  window.saveAll->trigger();
  EXPECT_TRUE(desk.session.filesChanged);
  savePicture(window, "workspace-pendrive", "ITA");
  EXPECT_EQ(work("DBDepartmentDesc.csv"), groceries + "DRINKS;2,50;;;;4;;2;4.a;;;;;;;\r\n");
  EXPECT_EQ(work("DBPaymentDesc.csv"),
            "2;0;CASH;1,00;1;1;3;0,00;0,00;;;\r\n\r\n2;0;DOLLAR;1,1;1;1;0;0,00;0,00;;;\r\n" + otherForms);
  for (const char* file : {"DBVatTicketDesc.csv", "DbVatReceiptDesc.csv", "DbVatInvoiceDesc.csv"})
    EXPECT_EQ(work(file), " BREAD;4,00;1;\r\n");
  EXPECT_EQ(work("DBHourlyDesc.csv"), "MORNING;0;\r\n;;;\r\nEVENING;;;\r\n");
}

TEST_F(PenDriveWorkspaceTest, TakesNoSeparatorIntoItsFiles) {
  std::vector<Entry> entries(hourBands.fields.size());
  entries.back().typed = "A;B";
  EXPECT_TRUE(findFaults({desk.session, hourBands, fileFormat(desk.session, hourBands)}, entries));
  desk.session.workplace = Workplace::Configuration;
  EXPECT_FALSE(findFaults({desk.session, hourBands, fileFormat(desk.session, hourBands)}, entries));
}

TEST_F(WorkspaceWindowTest, OpensFromTheMainWindow) {
  MainWindow main(desk.session, windowTable());
  main.show();
  main.open(Editor::Workspace);
  auto* const window = main.findChild<WorkspaceWindow*>();
  ASSERT_NE(window, nullptr);
  EXPECT_TRUE(window->isVisible() && window->windowTitle().endsWith("ROSSI"));
  QTest::keyClicks(window->pages.front()->records, "pan");
  EXPECT_EQ(window->pages.front()->records->currentRow(), 3);
  window->exit->trigger();
  EXPECT_TRUE(main.isEnabled());
}

}  // namespace

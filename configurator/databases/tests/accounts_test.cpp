#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/accountstatepanel.h"
#include "configurator/databases/editor/recordwindow.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/engine/transfers.h"
#include "configurator/databases/tests/handling.h"
#include "configurator/databases/tests/registerdesk.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using common::Language;
using platform::testing::expectBox;
using platform::testing::savePicture;
using Fault = simulator::Register::Fault;

constexpr int accounts = 39;  // their number on the register

enum AccountRow { Line1, Line2, TaxCode, CreditLimit, PriceList, DiscountType, Line3 = 9, InfoB, InfoC };

QString stateShown(const RecordWindow& editor) {
  QStringList texts;
  for (const QLineEdit* box : editor.findChild<AccountStatePanel*>()->values)
    texts += box->text();
  return texts.join('|');
}

void setCredit(simulator::Register& ecr, int account, const QString& credit, const QString& unpaid) {
  QStringList record = ecr.record(accounts, 0, account);
  record[14] = credit;
  record[20] = unpaid;
  ecr.setRecord(accounts, 0, account, record);
}

platform::CellStore twoRows() {
  platform::CellStore cells(3, 16);
  for (const int row : {1, 2})
    for (int column = 2; column < cells.columns(); ++column)
      cells.setText(row, column, "1");
  return cells;
}

TEST(Accounts, AreEditedOnTheRegisterAndShowTheirOwnState) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  AccountStatePanel& panel = *editor.findChild<AccountStatePanel*>();
  EXPECT_FALSE(panel.isVisible());
  click(panel.reveal);
  EXPECT_TRUE(panel.isVisible());
  EXPECT_EQ(stateShown(editor), "-12,50|020124|150324|118|0|7|0,00");
  QTest::mouseClick(&panel, Qt::LeftButton);
  EXPECT_FALSE(panel.isVisible());

  type(editor.rows->newValues[Line1], "Bar Sport");
  type(editor.rows->newValues[Line2], " ");
  type(editor.rows->newValues[CreditLimit], "1000000");
  type(editor.rows->newValues[PriceList], "5");
  type(editor.rows->newValues[DiscountType], "3");
  type(editor.rows->newValues[Line3], "totale");
  desk.ecr.forgetCommands();
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  for (const AccountRow row : {CreditLimit, PriceList, DiscountType})
    EXPECT_TRUE(editor.rows->faults[row]->text().startsWith(desk.text(reasons::outOfRange))) << row;
  EXPECT_EQ(editor.rows->faults[Line3]->text(), "Scritta TOTALE.");
  EXPECT_TRUE(desk.ecr.commands().empty());

  type(editor.rows->newValues[CreditLimit], "999999.99");
  type(editor.rows->newValues[PriceList], "4");
  type(editor.rows->newValues[DiscountType], "2");
  type(editor.rows->newValues[Line3], "Roma");
  type(editor.rows->newValues[InfoC], "c");
  click(editor.apply);
  EXPECT_EQ(desk.ecr.commands().at(openingQuestions), "$3920!0 !1)BAR SPORT!  )999999,99!4!2!1!1!1!0$ROMA !C");

  setCredit(desk.ecr, 2, "", "");
  choose(editor.choice->number, "2");
  EXPECT_EQ(stateShown(editor), "0||||||0");
  desk.ecr.inject({Fault::Kind::Refuse, "$3913!0 !1!4!0"});
  expectBox("Errore !!!");
  choose(editor.choice->number, "1");
  EXPECT_EQ(stateShown(editor), "||||||");
  EXPECT_FALSE(editor.apply->isEnabled());
}

TEST(Accounts, ThatAreNotSettledStayAsTheyAreOnATouchRegister) {
  RegisterDesk desk("VELMORA 4200");
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  EXPECT_TRUE(stateShown(editor).startsWith("12,50|"));
  const auto send = [&](const char* credit, const char* unpaid, bool isSettled) {
    setCredit(desk.ecr, 2, credit, unpaid);
    if (editor.rows->holdsNewValues())  // which the register has just refused
      expectBox(desk.text(words::changesNotSent), platform::boxes::Reply::Yes);
    choose(editor.choice->number, "2");
    type(editor.rows->newValues[Line1], "Asilo");
    type(editor.rows->newValues[TaxCode], "rssmra");
    if (!isSettled)
      expectBox(desk.text(Text{895}));
    click(editor.apply);
    const QStringList record = desk.ecr.record(accounts, 0, 2);
    return record[0] + '|' + record[2];
  };
  for (const auto& [credit, unpaid] : {std::pair{"0,50", "0"}, {"", "-0,01"}})
    EXPECT_EQ(send(credit, unpaid, false), "SCUOLA MATERNA|");
  EXPECT_EQ(send("", "0,00", true), "Asilo|RSSMRA");
}

TEST(Accounts, HaveTwoRecordsEachInTheirFile) {
  RegisterDesk desk("VELMORA 420");
  desk.ecr.setRecords(accounts, 0, 2);
  desk.ecr.setRecord(accounts, 0, 1, {"A", "B", "C", "5,00", "4", "2", "1", "2", "1", "3", "L", "M", "N", "O"});
  desk.ecr.forgetCommands();
  ProgressLines progress;
  ASSERT_EQ(downloadDatabase(desk.session(), customerAccounts, progress), Outcome::done());
  const auto& commands = desk.ecr.commands();
  EXPECT_EQ(QByteArrayList(commands.begin(), commands.end()).join('|'),
            "$3900|$3902!1|$3902!2|$3902!6|$3902!3|$3902!4|$3902!5|"
            "$3913!0 !1!1!0|$3913!0 !2!1!0|$3913!0 !1!4!0|$3913!0 !2!4!0");
  const QByteArray file = platform::readFile(desk.file("CCI"));
  ASSERT_EQ(file.size(), 6 * 180);
  EXPECT_EQ(file.mid(44, 6), QByteArray("01\2\0\0\0", 6));
  EXPECT_EQ(file.mid(106, 2) + file.mid(130, 50), QByteArray("\20\0", 2) + QByteArray(50, ' '));
  EXPECT_EQ(file.mid(300, 8) + file.mid(320, 40), QByteArray(8, '\0') + QByteArray(40, ' '));
  QByteArray records;
  // clang-format off
  for (const auto& [text, width] : {std::pair{"A", 24}, {"B", 24}, {"C", 16}, {"5,00", 8}, {"4 2 1 2 1", 10}, {"3", 4},
                                    {"L", 24}, {"M", 24}, {"N", 6}, {"O", 40}, {"12,50", 14}, {"020124", 14},
                                    {"150324", 14}, {"118", 6}, {"0", 6}, {"7", 14}, {"0,00", 112}})
    records += QByteArray(text).leftJustified(width);
  // clang-format on
  EXPECT_EQ(file.mid(360, 360), records);

  desk.ecr.forgetCommands();
  desk.ecr.inject({Fault::Kind::Refuse, "$3920!0 !2", 12});
  uploadDatabase(desk.session(), customerAccounts, progress);
  EXPECT_EQ(commands.at(0), "$3920!0 !1!A!B!C$5,00!4!2!1!2!1!3!L!M!N!O");
  EXPECT_EQ(progress.lines, QStringList("   12" + desk.text(words::recordNotWritten) + " 2"));

  desk.ecr.setRecords(accounts, 0, 3);
  EXPECT_EQ(desk.misfit(customerAccounts), 0);
  desk.ecr.setFormat(accounts, 5, desk.ecr.format(accounts, 5) + 1);
  EXPECT_EQ(desk.misfit(customerAccounts), 6);
  desk.ecr.setFormat(accounts, 4, 17);
  EXPECT_EQ(desk.misfit(customerAccounts), 5);
  desk.ecr.setRecords(accounts, 0, 1);
  EXPECT_EQ(desk.misfit(customerAccounts), 1);
}

TEST(Accounts, NameACreditLimitThatTheirFileCannotHold) {
  RegisterDesk desk("VELMORA 420");
  desk.ecr.setRecords(accounts, 0, 3);
  desk.ecr.setRecord(accounts, 0, 1, {"A", "", "", "99999,99"});
  desk.ecr.setRecord(accounts, 0, 2, {"B", "", "", "999999,99"});
  desk.ecr.setRecord(accounts, 0, 3, {"C", "", "", "250000.50"});
  ProgressLines progress;
  const Outcome outcome = downloadDatabase(desk.session(), customerAccounts, progress);
  EXPECT_TRUE(outcome.hasMoved());
  EXPECT_FALSE(outcome.isComplete());
  EXPECT_EQ(progress.lines, QStringList("    Fido 999999,99" + desk.text(Text{1403}) + '2'));

  desk.session().workplace = Workplace::Configuration;
  platform::CellStore cells = twoRows();
  RecordWindow editor(desk.session(), customerAccounts, nullptr, RowToEdit{&cells, 2});
  editor.show();
  type(editor.rows->newValues[CreditLimit], "999999,99");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  EXPECT_EQ(cells.text(2, 5), "1");
  type(editor.rows->newValues[CreditLimit], "250000,00");
  click(editor.apply);
  EXPECT_EQ(cells.text(2, 5), "250000,00");
}

TEST(Accounts, AreEditedOnFilesWhateverTheirCredit) {
  RegisterDesk desk("VELMORA 420");
  desk.ecr.setRecords(accounts, 0, 2);
  setCredit(desk.ecr, 2, "-30", "4,00");
  ProgressLines progress;
  downloadDatabase(desk.session(), customerAccounts, progress);
  desk.session().workplace = Workplace::Configuration;
  platform::CellStore cells = twoRows();
  RecordWindow editor(desk.session(), customerAccounts, nullptr, RowToEdit{&cells, 2});
  editor.show();
  EXPECT_EQ(stateShown(editor), "30||||||4,00");
  type(editor.rows->newValues[Line1], "Asilo");
  for (const AccountRow row : {Line2, TaxCode, CreditLimit})
    type(editor.rows->newValues[row], " ");
  click(editor.rows->newFlags->boxes[1]);
  click(editor.apply);
  EXPECT_EQ(rowText(cells, 2), "  Mod.|Asilo|||0|1|1|1|1|1|1|1|1|1|3");
}

TEST(Accounts, OnAPenDriveAreClosedUnlessKnownToBeSettled) {
  RegisterDesk desk("VELMORA 4200");
  Session& session = desk.session();
  session.workFolder = desk.ecr.writePenDrive(desk.suite.suite() + "/CHIAVETTA");
  session.workplace = Workplace::PenDrive;
  EXPECT_EQ(fileFormat(session, customerAccounts).counts[0], desk.ecr.records(accounts, 0));
  platform::CellStore cells = twoRows();
  const auto open = [&](int row) {
    RecordWindow editor(session, customerAccounts, nullptr, RowToEdit{&cells, row});
    editor.show();
    EXPECT_EQ(editor.apply->isEnabled(), editor.rows->newValues[Line1]->isEnabled());
    return (editor.apply->isEnabled() ? "open " : "closed ") + stateShown(editor);
  };
  EXPECT_EQ(open(1), "closed 12,50|020124|150324|118|0|7|0,00");
  EXPECT_TRUE(open(2).startsWith("open 0"));
  platform::writeFile(session.workFolder + "/DbInternalClientAccountReg.csv", "BAR;\r\n");
  expectBox(desk.session().texts[words::errorIn] + " LEGGICONTOCLIENTEDAGRID :  62 -- ");
  EXPECT_EQ(open(2), "closed ||||||");
}

TEST(Accounts, LookRightInEveryLanguage) {
  for (const Language language : common::languages) {
    RegisterDesk desk("VELMORA 420", language);
    if (language == Language::German)
      desk.ecr.setFormat(accounts, 11, 16);
    RecordWindow editor(desk.session(), customerAccounts, nullptr);
    editor.show();
    savePicture(editor, "accounts", common::languageCode(language));
    click(editor.findChild<AccountStatePanel*>()->reveal);
    savePicture(editor, "account-state", common::languageCode(language));
  }
}

}  // namespace

#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/accountstatepanel.h"
#include "configurator/databases/editor/recordwindow.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/engine/transfers.h"
#include "configurator/databases/tests/handling.h"
#include "configurator/databases/tests/registerdesk.h"
#include "configurator/databases/tests/workspacerow.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using common::Language;
using platform::testing::expectBox;
using platform::testing::savePicture;
using Fault = simulator::Register::Fault;

constexpr auto shortenedByFile = Text{1403};
constexpr auto hasCredit = Text{895};

// Format numbers.
constexpr int taxCodeLength = 4, creditLimitDigits = 5, flagCount = 11;

// Rows of the editor. The first ones are the first places of a record's texts on the register too. The workspace has
// the same order, with the flags at the end.
enum AccountRow {
  Line1,
  Line2,
  TaxCode,
  CreditLimit,
  PriceList,
  DiscountType,
  Line3 = 9,
  InfoB,
  InfoC,
  FlagsCell = 13
};

// What is shown behind the credit of account 1 of a new register: when it was opened and last used, the numbers of its
// last fiscal receipt, other receipt and invoice, and what is unpaid.
constexpr auto behindCreditOfFirst = "|020124|150324|118|0|7|0,00";
constexpr auto unknownState = "||||||";

// What is shown for an account that has never been used.
QString stateOfUnused(const QString& credit, const QString& unpaid) {
  return credit + "||||||" + unpaid;
}

QString stateShown(const RecordWindow& editor) {
  QStringList texts;
  for (const QLineEdit* box : editor.findChild<AccountStatePanel*>()->values)
    texts += box->text();
  return texts.join('|');
}

// What the register keeps with an account stands behind the texts of its record.
void setState(RegisterDesk& desk, int account, const QString& credit, const QString& unpaid) {
  constexpr int creditPlace = 14, unpaidPlace = 20;
  QStringList record = desk.record(customerAccounts, account);
  record[creditPlace] = credit;
  record[unpaidPlace] = unpaid;
  desk.setRecord(customerAccounts, account, record);
}

// An account in the workspace. Every cell has a 1, which is a valid value for each.
WorkspaceRow accountOfOnes(int number = 2) {
  return WorkspaceRow(QStringList(14, "1"), number);
}

// Every new register keeps 12,50 with account 1. That is a credit of 12,50 on a touch register, such as the VELMORA
// 4200, and a debt on others, which keep a credit with the opposite sign.
TEST(Accounts, ShowTheirStateOverTheNewValuesUntilItIsClicked) {
  for (const auto& [model, credit] : {std::pair{"VELMORA 360", "-12,50"}, {"VELMORA 4200", "12,50"}}) {
    RegisterDesk desk(model);
    RecordWindow editor(desk.session(), customerAccounts, nullptr);
    editor.show();
    AccountStatePanel& panel = *editor.findChild<AccountStatePanel*>();
    EXPECT_FALSE(panel.isVisible());
    click(panel.reveal);
    EXPECT_TRUE(panel.isVisible());
    EXPECT_EQ(stateShown(editor), QString(credit) + behindCreditOfFirst) << model;
    QTest::mouseClick(&panel, Qt::LeftButton);
    EXPECT_FALSE(panel.isVisible());
  }
}

TEST(Accounts, AreNotSentWithWrongValues) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  type(editor.rows->newValues[CreditLimit], "1000000");  // of six digits at most
  type(editor.rows->newValues[PriceList], "5");          // of four
  type(editor.rows->newValues[DiscountType], "3");       // of two
  type(editor.rows->newValues[Line3], "totale");
  desk.ecr.forgetCommands();
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  for (const AccountRow row : {CreditLimit, PriceList, DiscountType})
    EXPECT_TRUE(editor.rows->faults[row]->text().startsWith(desk.text(reasons::outOfRange))) << row;
  EXPECT_EQ(editor.rows->faults[Line3]->text(), "Scritta TOTALE.") << "receipts have this word for their own sum";
  EXPECT_TRUE(desk.ecr.commands().empty());
}

// This register prints capitals only. One blank empties a line; an empty field leaves the register's as it is.
TEST(Accounts, AreSentInCapitalsWithWhatWasTyped) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  type(editor.rows->newValues[Line1], "Bar Sport");
  type(editor.rows->newValues[Line2], " ");
  type(editor.rows->newValues[CreditLimit], "999999.99");
  type(editor.rows->newValues[PriceList], "4");
  type(editor.rows->newValues[DiscountType], "2");
  type(editor.rows->newValues[Line3], "Roma");
  type(editor.rows->newValues[InfoC], "c");
  click(editor.apply);
  const QStringList typed{"BAR SPORT", " ", "", "999999,99", "4", "2"};
  const QStringList linksAndFlagsAsTheyWere{"1", "1", "1", "0"};
  const QStringList typedBehindThem{"ROMA", "", "C"};
  EXPECT_EQ(desk.lastSent(customerAccounts),
            sendingOf(customerAccounts, 1, typed + linksAndFlagsAsTheyWere + typedBehindThem));
}

TEST(Accounts, WhoseStateCannotBeReadAreNotEdited) {
  RegisterDesk desk("VELMORA 360");
  setState(desk, 2, "", "");
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  choose(editor.choice->number, "2");
  EXPECT_EQ(stateShown(editor), stateOfUnused("0", "0")) << "an empty amount is not shown as 0";
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(customerAccounts, 1) + stateOfRecord});
  expectBox("Errore !!!");
  choose(editor.choice->number, "1");
  EXPECT_EQ(stateShown(editor), unknownState);
  EXPECT_FALSE(editor.apply->isEnabled());
}

TEST(Accounts, ThatAreNotSettledStayAsTheyAreOnATouchRegister) {
  const struct {
    const char* credit;
    const char* unpaid;
    bool isSettled;
  } states[] = {{"0,50", "0", false}, {"", "-0,01", false}, {"", "0,00", true}};
  for (const auto& [credit, unpaid, isSettled] : states) {
    RegisterDesk desk("VELMORA 4200");
    setState(desk, 2, credit, unpaid);
    RecordWindow editor(desk.session(), customerAccounts, nullptr);
    editor.show();
    choose(editor.choice->number, "2");
    type(editor.rows->newValues[Line1], "Asilo");
    type(editor.rows->newValues[TaxCode], "rssmra");
    if (!isSettled)
      expectBox(desk.text(hasCredit));
    click(editor.apply);
    const QStringList record = desk.record(customerAccounts, 2);
    EXPECT_EQ(record[Line1] + '|' + record[TaxCode], isSettled ? "Asilo|RSSMRA" : "SCUOLA MATERNA|")
        << "credit " << credit << ", unpaid " << unpaid;
  }
}

TEST(Accounts, AreReadRecordByRecordThenStateByState) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.ecr.forgetCommands();
  desk.download(customerAccounts);
  const QByteArrayList whetherThere{"$3900"};
  const QByteArrayList format{"$3902!1", "$3902!2", "$3902!6", "$3902!3", "$3902!4", "$3902!5"};
  QByteArrayList records, states;
  for (const int account : {1, 2}) {
    records += readingOf(customerAccounts, account) + recordItself + zeroAtEnd;
    states += readingOf(customerAccounts, account) + stateOfRecord + zeroAtEnd;
  }
  EXPECT_EQ(desk.commands(), whetherThere + format + records + states);
}

// The first record has what can be edited, the second one the state that the register keeps with the account.
TEST(Accounts, HaveTwoRecordsEachInTheirFile) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.setRecord(customerAccounts, 1, {"A", "B", "C", "5,00", "4", "2", "1", "2", "1", "3", "L", "M", "N", "O"});
  desk.download(customerAccounts);
  const QByteArray file = platform::readFile(desk.file("CCI"));
  constexpr int recordLength = 180, recordsInFront = 2;  // the header and the validity record
  ASSERT_EQ(file.size(), (recordsInFront + 2 * 2) * recordLength);
  const QByteArray account = file.mid(recordsInFront * recordLength, recordLength);
  expectFields(account, {{"line 1", "A", 24},
                         {"line 2", "B", 24},
                         {"tax code", "C", 16},
                         {"credit limit", "5,00", 8},
                         {"price list", "4", 2},
                         {"discount", "2", 2},
                         {"three links", "1 2 1 ", 6},
                         {"flags", "3", 4},
                         {"line 3", "L", 24},
                         {"Info B", "M", 24},
                         {"Info C", "N", 6},
                         {"Info D", "O", 40}});
  // The test has not set this state. Every new register has it with account 1.
  const QByteArray state = file.mid((recordsInFront + 1) * recordLength, recordLength);
  expectFields(state, {{"credit", "12,50", 14},
                       {"opened on", "020124", 14},
                       {"last used on", "150324", 14},
                       {"last fiscal receipt", "118", 6},
                       {"last other receipt", "0", 6},
                       {"last invoice", "7", 14},
                       {"unpaid", "0,00", 112}});
}

TEST(Accounts, HaveTheirNumberAndFormatInTheHeaderOfTheirFile) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.setFormat(customerAccounts, taxCodeLength, 17);
  desk.download(customerAccounts);
  constexpr int recordLength = 180, layoutAt = 44, countAt = 46, taxCodeLengthAt = 106;
  const platform::Record header(platform::readFile(desk.file("CCI")).first(recordLength));
  EXPECT_EQ(header.paddedText(layoutAt, 2), "01");
  EXPECT_EQ(header.word(countAt), 2);
  EXPECT_EQ(header.word(taxCodeLengthAt), 17);
}

// The file begins with a header. The validity record follows, with a time stamp and a checksum near its end.
TEST(Accounts, HaveZerosOrBlanksInTheUnusedBytesOfTheirFile) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 1);
  desk.download(customerAccounts);
  constexpr int recordLength = 180;
  const QByteArray file = platform::readFile(desk.file("CCI"));
  const QByteArray header = file.first(recordLength);
  constexpr int behindCount = 48, behindFormat = 130;
  EXPECT_EQ(header.mid(behindCount, 2), QByteArray(2, '\0'));
  EXPECT_EQ(header.mid(behindFormat), QByteArray(50, ' '));
  const QByteArray validityRecord = file.mid(recordLength, recordLength);
  constexpr int stampAt = 128, behindChecksum = 140;
  EXPECT_EQ(validityRecord.mid(stampAt - 8, 8), QByteArray(8, '\0'));
  EXPECT_EQ(validityRecord.mid(behindChecksum), QByteArray(40, ' '));
}

// On the register, an account's state (its credit, the day of its last use and so on) stands behind these texts.
TEST(Accounts, AreSentWithoutTheirState) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 1);
  const QStringList withoutState{"A", "B", "C", "5,00", "4", "2", "1", "2", "1", "3", "L", "M", "N", "O"};
  desk.setRecord(customerAccounts, 1, withoutState);
  desk.download(customerAccounts);
  desk.ecr.forgetCommands();
  ProgressLines progress;
  uploadDatabase(desk.session(), customerAccounts, progress);
  EXPECT_EQ(desk.ecr.commands().at(0), sendingOf(customerAccounts, 1, withoutState));
}

TEST(Accounts, ThatTheRegisterRefusesAreNamed) {
  constexpr int refusal = 12;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.download(customerAccounts);
  ProgressLines progress;
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(customerAccounts, 2), refusal});
  uploadDatabase(desk.session(), customerAccounts, progress);
  EXPECT_EQ(progress.lines, QStringList("   12" + desk.text(words::recordNotWritten) + " 2"));
}

TEST(Accounts, FitARegisterThatHasAsManyAndFieldsOfTheSameLength) {
  constexpr int fits = 0, fewerAccounts = 1, otherTaxCodes = 5, otherCreditLimits = 6;  // results of the check
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.download(customerAccounts);
  desk.setRecordCount(customerAccounts, 3);
  EXPECT_EQ(desk.misfit(customerAccounts), fits);
  // Each further difference is found before the former ones.
  desk.setFormat(customerAccounts, creditLimitDigits, 9);
  EXPECT_EQ(desk.misfit(customerAccounts), otherCreditLimits);
  desk.setFormat(customerAccounts, taxCodeLength, 17);
  EXPECT_EQ(desk.misfit(customerAccounts), otherTaxCodes);
  desk.setRecordCount(customerAccounts, 1);
  EXPECT_EQ(desk.misfit(customerAccounts), fewerAccounts);
}

TEST(Accounts, NameACreditLimitThatTheirFileCannotHold) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 3);
  desk.setRecord(customerAccounts, 1, {"A", "", "", "99999,99"});
  desk.setRecord(customerAccounts, 2, {"B", "", "", "999999,99"});  // a character more than the file's eight
  desk.setRecord(customerAccounts, 3, {"C", "", "", "250000.50"});  // which is 250000,5
  ProgressLines progress;
  const Outcome outcome = downloadDatabase(desk.session(), customerAccounts, progress);
  EXPECT_TRUE(outcome.hasTransferredData());
  EXPECT_FALSE(outcome.isComplete());
  EXPECT_EQ(progress.lines, QStringList("    Fido 999999,99" + desk.text(shortenedByFile) + '2'));
}

// Its file has eight characters for the limit. Zeros at the end of a fraction need none.
TEST(Accounts, OfAConfigurationTakeACreditLimitThatTheirFileCanHold) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.download(customerAccounts);
  desk.workOnFiles();
  WorkspaceRow account = accountOfOnes();
  RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
  editor.show();
  type(editor.rows->newValues[CreditLimit], "999999,99");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  EXPECT_EQ(account.text(CreditLimit), "1");
  type(editor.rows->newValues[CreditLimit], "250000,00");
  click(editor.apply);
  EXPECT_EQ(account.text(CreditLimit), "250000,00");
}

// On a touch register, nobody can change an account that has a credit. In a configuration, everybody can.
TEST(Accounts, OfAConfigurationAreEditedWhateverTheirCredit) {
  const QString credit = "30", unpaid = "4,00";
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  setState(desk, 2, '-' + credit, unpaid);  // this model keeps a credit with the opposite sign
  desk.download(customerAccounts);
  desk.workOnFiles();
  WorkspaceRow account = accountOfOnes();
  RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
  editor.show();
  EXPECT_EQ(stateShown(editor), stateOfUnused(credit, unpaid));
  type(editor.rows->newValues[Line1], "Asilo");
  click(editor.apply);
  EXPECT_EQ(account.text(Line1), "Asilo");
}

// One blank clears a value, and an empty box leaves it as it is.
TEST(Accounts, OfAConfigurationLoseOnlyWhatTheUserClears) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.download(customerAccounts);
  desk.workOnFiles();
  WorkspaceRow account = accountOfOnes();
  RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
  editor.show();
  for (const AccountRow cleared : {Line2, TaxCode, CreditLimit})
    type(editor.rows->newValues[cleared], " ");
  constexpr int secondFlag = 1;
  click(editor.rows->newFlags->boxes[secondFlag]);
  click(editor.apply);
  const char* const bothFlags = "3";  // the first one was set
  account.expectOnlyChanged({{Line2, ""}, {TaxCode, ""}, {CreditLimit, "0"}, {FlagsCell, bothFlags}});
}

// Nobody may change an account that has a credit. On a new register's pen drive, account 1 has one, and account 2 has
// none.
TEST(Accounts, OnAPenDriveCanBeEditedOnlyIfTheyHaveNoCredit) {
  RegisterDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  for (const auto& [number, credit, isEditable] : {std::tuple{1, "12,50", false}, {2, "0", true}}) {
    SCOPED_TRACE("account " + std::to_string(number));
    WorkspaceRow account = accountOfOnes(number);
    RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
    editor.show();
    EXPECT_TRUE(stateShown(editor).startsWith(credit));
    EXPECT_EQ(editor.apply->isEnabled(), isEditable);
    EXPECT_EQ(editor.rows->newValues[Line1]->isEnabled(), isEditable);
  }
}

TEST(Accounts, OnAPenDriveAreShownWithTheirState) {
  RegisterDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  WorkspaceRow account = accountOfOnes(1);
  RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
  editor.show();
  EXPECT_EQ(stateShown(editor), QString("12,50") + behindCreditOfFirst);
}

// Nobody may change an account that has a credit. If its line is missing in the file of the credits, it may have one.
TEST(Accounts, OnAPenDriveCannotBeEditedIfTheirCreditIsUnknown) {
  const QString routine = "LEGGICONTOCLIENTEDAGRID", pastEndOfFile = "62";
  RegisterDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  const char* const onlyAccount1 = "BAR;\r\n";
  platform::writeFile(desk.session().workFolder + "/DbInternalClientAccountReg.csv", onlyAccount1);
  WorkspaceRow account = accountOfOnes(2);
  RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
  expectBox(desk.text(words::errorIn) + ' ' + routine + " :  " + pastEndOfFile + " -- ");
  editor.show();
  EXPECT_EQ(stateShown(editor), unknownState);
  EXPECT_FALSE(editor.apply->isEnabled());
  EXPECT_FALSE(editor.rows->newValues[Line1]->isEnabled());
}

TEST(Accounts, OfAPenDriveAreAsManyAsTheRegisterHas) {
  RegisterDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  EXPECT_EQ(fileFormat(desk.session(), customerAccounts).counts[0], desk.recordCount(customerAccounts));
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(Accounts, FitTheScreenInEveryLanguage) {
  for (const Language language : common::languages) {
    RegisterDesk desk("VELMORA 420", language);
    if (language == Language::German)
      desk.setFormat(customerAccounts, flagCount, 16);  // the most
    RecordWindow editor(desk.session(), customerAccounts, nullptr);
    editor.show();
    savePicture(editor, "accounts", common::languageCode(language));
    click(editor.findChild<AccountStatePanel*>()->reveal);
    savePicture(editor, "account-state", common::languageCode(language));
  }
}

}  // namespace

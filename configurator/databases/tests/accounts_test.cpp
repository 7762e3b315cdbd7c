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

// The state of an account, which the register itself keeps with it, has seven texts: the credit, the days of its
// opening and of its last use, the numbers of its last fiscal receipt, other receipt and invoice, and what is unpaid.
const QStringList unknownState(7, "");

struct Balance {
  QString credit;
  QString unpaid;
};
QStringList stateWith(const Balance& balance) {
  return {balance.credit, "", "", "", "", "", balance.unpaid};
}

QStringList stateShown(const RecordWindow& editor) {
  QStringList texts;
  for (const QLineEdit* box : editor.findChild<AccountStatePanel*>()->valueEdits)
    texts += box->text();
  return texts;
}

// On the register, the state stands behind the other texts of the account's record.
void setState(RegisterDesk& desk, int account, const QStringList& state) {
  constexpr int otherTexts = 14;
  desk.setRecord(customerAccounts, account, desk.record(customerAccounts, account).first(otherTexts) + state);
}

// An account in the workspace. Every cell has a 1, which is a valid value for each.
WorkspaceRow rowOfAccount(int number) {
  return WorkspaceRow(QStringList(14, "1"), number);
}

// The state of an account is what the register itself keeps with it: its credit, its last use and what is unpaid. Touch
// registers, such as the VELMORA 4200, keep a credit with its own sign, others with the opposite one.
TEST(Accounts, ShowTheirStateOverTheNewValuesUntilItIsClicked) {
  const QString creditOnRegister = "12,50";
  const QStringList lastUseAndUnpaid{"020124", "150324", "118", "0", "7", "0,00"};
  for (const auto& [model, creditShown] : {std::pair{"VELMORA 360", "-12,50"}, {"VELMORA 4200", "12,50"}}) {
    SCOPED_TRACE(model);
    RegisterDesk desk(model);
    setState(desk, 1, QStringList{creditOnRegister} + lastUseAndUnpaid);
    RecordWindow editor(desk.session(), customerAccounts, nullptr);
    editor.show();
    AccountStatePanel& panel = *editor.findChild<AccountStatePanel*>();
    EXPECT_FALSE(panel.isVisible());
    click(panel.revealButton);
    EXPECT_TRUE(panel.isVisible());
    EXPECT_EQ(stateShown(editor), QStringList{creditShown} + lastUseAndUnpaid);
    QTest::mouseClick(&panel, Qt::LeftButton);
    EXPECT_FALSE(panel.isVisible());
  }
}

TEST(Accounts, KeepATypedTextWhenEscapeClosesTheirState) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  AccountStatePanel& panel = *editor.findChild<AccountStatePanel*>();
  QLineEdit* const name = editor.fieldRows->newValueEdits[Line1];
  type(name, "BAR SPORT");
  click(panel.revealButton);
  QTest::keyClick(editor.windowHandle(), Qt::Key_Escape);
  EXPECT_FALSE(panel.isVisible());
  EXPECT_EQ(name->text(), "BAR SPORT");
  QTest::keyClick(editor.windowHandle(), Qt::Key_Escape);
  EXPECT_EQ(name->text(), "");
}

// The panel with the state of an account covers the new values. A credit limit is 999999,99 at most.
TEST(Accounts, ShowAWrongValueInPlaceOfTheirState) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  AccountStatePanel& panel = *editor.findChild<AccountStatePanel*>();
  const auto sendWithPanelOpen = [&](const QString& expectedBox) {
    click(panel.revealButton);
    EXPECT_TRUE(panel.isVisible());
    expectBox(expectedBox);
    click(editor.applyButton);
    EXPECT_FALSE(panel.isVisible());
  };
  type(editor.fieldRows->newValueEdits[CreditLimit], "1000000");
  sendWithPanelOpen(desk.text(words::valuesAreWrong));
  type(editor.fieldRows->newValueEdits[CreditLimit], "100");
  desk.ecr.inject({.command = sendingOf(customerAccounts, 1)});
  sendWithPanelOpen(desk.text(words::notSent));
}

// A credit limit is 999999,99 at most. There are four price lists and two types of discount.
TEST(Accounts, AreNotSentWithWrongValues) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  type(editor.fieldRows->newValueEdits[CreditLimit], "1000000");
  type(editor.fieldRows->newValueEdits[PriceList], "5");
  type(editor.fieldRows->newValueEdits[DiscountType], "3");
  type(editor.fieldRows->newValueEdits[Line3], "totale");
  desk.ecr.forgetCommands();
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  for (const AccountRow row : {CreditLimit, PriceList, DiscountType})
    EXPECT_TRUE(editor.fieldRows->faultLabels[row]->text().startsWith(desk.text(reasons::outOfRange))) << row;
  EXPECT_EQ(editor.fieldRows->faultLabels[Line3]->text(), "Scritta TOTALE.")
      << "receipts have this word for their own sum";
  EXPECT_TRUE(desk.ecr.commands().empty());
}

// This register prints capitals only. An account is sent with two lines, its tax code, credit limit, price list and
// type of discount, three links, its flags, a third line, Info B and Info C. One blank empties a line. An empty text
// leaves the register's as it is. Account 1 of a new register has the links 1, 1 and 1, and no flags.
TEST(Accounts, AreSentInCapitalsWithWhatWasTyped) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  type(editor.fieldRows->newValueEdits[Line1], "Bar Sport");
  type(editor.fieldRows->newValueEdits[Line2], " ");
  type(editor.fieldRows->newValueEdits[CreditLimit], "999999.99");
  type(editor.fieldRows->newValueEdits[PriceList], "4");
  type(editor.fieldRows->newValueEdits[DiscountType], "2");
  type(editor.fieldRows->newValueEdits[Line3], "Roma");
  type(editor.fieldRows->newValueEdits[InfoC], "c");
  click(editor.applyButton);
  const QStringList typed{"BAR SPORT", " ", "", "999999,99", "4", "2"};
  const QStringList linksAndFlagsOfNewRegister{"1", "1", "1", "0"};
  const QStringList typedBehindThem{"ROMA", "", "C"};
  EXPECT_EQ(desk.lastSent(customerAccounts),
            sendingOf(customerAccounts, 1, typed + linksAndFlagsOfNewRegister + typedBehindThem));
}

// The state of an account is what the register itself keeps with it, such as its credit and what is unpaid. The
// register reports both amounts as empty texts here.
TEST(Accounts, ShowAZeroForAnEmptyAmountOfTheirState) {
  RegisterDesk desk("VELMORA 360");
  setState(desk, 2, stateWith({.credit = "", .unpaid = ""}));
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "2");
  EXPECT_EQ(stateShown(editor), stateWith({.credit = "0", .unpaid = "0"}));
}

// The state of an account is what the register itself keeps with it, such as its credit. If the state is unknown, the
// account may have a credit, and must not be changed. The user goes on with the next account where he began with this
// one.
TEST(Accounts, WhoseStateCannotBeReadAreNotEdited) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), customerAccounts, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  desk.ecr.inject({Fault::Kind::Refuse, commandReadingState(customerAccounts, 2)});
  expectBox("Errore !!!");
  choose(editor.recordChoice->numberBox, "2");
  EXPECT_EQ(stateShown(editor), unknownState);
  EXPECT_FALSE(editor.applyButton->isEnabled());

  choose(editor.recordChoice->numberBox, "3");
  type(editor.fieldRows->newValueEdits[Line2], "Asilo");
  desk.ecr.inject({Fault::Kind::Refuse, commandReadingState(customerAccounts, 3)});
  expectBox("Errore !!!");
  click(editor.applyButton);
  type(editor.recordChoice->numberBox->lineEdit(), "4");
  QTest::keyClick(editor.focusWidget(), Qt::Key_Return);
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[Line2]);
}

// An account is settled if it has no credit and nothing is unpaid. On a touch register, such as the VELMORA 4200,
// nobody can change an account before it is settled. A tax code is sent in capitals, a line as it was typed.
TEST(Accounts, ThatAreNotSettledStayAsTheyAreOnATouchRegister) {
  const struct {
    const char* what;
    Balance balance;
    bool isSettled;
  } accounts[] = {{"an account with a credit", {.credit = "0,50", .unpaid = "0"}, false},
                  {"an account with something unpaid", {.credit = "", .unpaid = "-0,01"}, false},
                  {"a settled account", {.credit = "", .unpaid = "0,00"}, true}};
  for (const auto& [what, balance, isSettled] : accounts) {
    SCOPED_TRACE(what);
    RegisterDesk desk("VELMORA 4200");
    setState(desk, 2, stateWith(balance));
    const QStringList before = desk.record(customerAccounts, 2);
    RecordWindow editor(desk.session(), customerAccounts, nullptr);
    editor.show();
    choose(editor.recordChoice->numberBox, "2");
    type(editor.fieldRows->newValueEdits[Line1], "Asilo");
    type(editor.fieldRows->newValueEdits[TaxCode], "rssmra");
    if (!isSettled)
      expectBox(desk.text(hasCredit));
    click(editor.applyButton);
    const QStringList after = desk.record(customerAccounts, 2);
    EXPECT_EQ(after[Line1], isSettled ? "Asilo" : before[Line1]);
    EXPECT_EQ(after[TaxCode], isSettled ? "RSSMRA" : before[TaxCode]);
  }
}

// The state of an account is what the register itself keeps with it, such as its credit. Command 3900 asks whether the
// register has accounts, and 3902 for a part of their format: 1 is the format's name, 2 has the sizes of an account's
// fields, 6 the number of accounts, and 3 to 5 have the lengths of their totals.
TEST(Accounts, AreReadRecordByRecordThenStateByState) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.ecr.forgetCommands();
  desk.download(customerAccounts);
  const QByteArrayList whetherThere{"$3900"};
  const QByteArrayList format{"$3902!1", "$3902!2", "$3902!6", "$3902!3", "$3902!4", "$3902!5"};
  QByteArrayList records, states;
  for (const int account : {1, 2}) {
    records += commandReadingRecord(customerAccounts, account);
    states += commandReadingState(customerAccounts, account);
  }
  EXPECT_EQ(desk.commands(), whetherThere + format + records + states);
}

// The first record has what can be edited, the second one the state that the register keeps with the account.
TEST(Accounts, HaveTwoRecordsEachInTheirFile) {
  constexpr int accounts = 2;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, accounts);
  desk.setRecord(customerAccounts, 1, {"A", "B", "C", "5,00", "4", "2", "1", "2", "1", "3", "L", "M", "N", "O"});
  setState(desk, 1, {"12,50", "020124", "150324", "118", "0", "7", "0,00"});
  desk.download(customerAccounts);
  const QByteArray file = platform::readFile(desk.file("CCI"));
  constexpr int recordLength = 180, recordsInFront = 2;  // the header and the validity record
  ASSERT_EQ(file.size(), (recordsInFront + 2 * accounts) * recordLength);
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
                         {"Info D and the unused end", "O", 40}});
  const QByteArray state = file.mid((recordsInFront + 1) * recordLength, recordLength);
  expectFields(state, {{"credit", "12,50", 14},
                       {"opened on", "020124", 14},
                       {"last used on", "150324", 14},
                       {"last fiscal receipt", "118", 6},
                       {"last other receipt", "0", 6},
                       {"last invoice", "7", 14},
                       {"unpaid and the unused end", "0,00", 112}});
}

// The header has the layout, which is the version of the file's structure, the number of accounts, and the sizes of
// their fields, such as the length of a tax code.
TEST(Accounts, HaveAFileWhoseHeaderTellsLayoutNumberAndFormat) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.setFormatNumberAt(customerAccounts, taxCodeLength, 17);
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
  constexpr int validityRecordAt = 180;
  const struct {
    const char* where;
    int at;
    int length;
    char filledWith;
  } unused[] = {{"behind the number of accounts in the header", 48, 2, '\0'},
                {"behind the format numbers in the header", 130, 50, ' '},
                {"before the time stamp in the validity record", validityRecordAt + 120, 8, '\0'},
                {"behind the checksum in the validity record", validityRecordAt + 140, 40, ' '}};
  const QByteArray file = platform::readFile(desk.file("CCI"));
  for (const auto& [where, at, length, filledWith] : unused)
    EXPECT_EQ(file.mid(at, length), QByteArray(length, filledWith)) << where;
}

// On the register, an account's state (its credit, the days and receipts of its use and what is unpaid) stands behind
// the texts that are sent.
TEST(Accounts, AreSentWithoutTheirState) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 1);
  const QStringList withoutState{"A", "B", "C", "5,00", "4", "2", "1", "2", "1", "3", "L", "M", "N", "O"};
  const QStringList state{"12,50", "020124", "150324", "118", "0", "7", "0,00"};
  desk.setRecord(customerAccounts, 1, withoutState + state);
  desk.download(customerAccounts);
  desk.ecr.forgetCommands();
  ProgressLines progress;
  uploadDatabase(desk.session(), customerAccounts, progress);
  EXPECT_EQ(desk.ecr.commands().at(0), sendingOf(customerAccounts, 1, withoutState));
}

// The transfer's log has a line with the code of the refusal and the number of the account.
TEST(Accounts, ThatTheRegisterRefusesAreNamed) {
  constexpr int refusal = 12, refused = 2;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.download(customerAccounts);
  ProgressLines progress;
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(customerAccounts, refused), refusal});
  uploadDatabase(desk.session(), customerAccounts, progress);
  EXPECT_EQ(progress.lines, QStringList("   12" + desk.text(words::recordNotWritten) + " 2"));
}

// A file fits a register that has at least as many accounts, and tax codes and credit limits of the same length.
TEST(Accounts, FitARegisterThatHasAsManyAndFieldsOfTheSameLength) {
  constexpr int fits = 0, fewerAccounts = 1, otherTaxCodes = 5, otherCreditLimits = 6;  // results of the check
  constexpr int accountsInFile = 2, codeLengthInFile = 16, limitDigitsInFile = 8;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, accountsInFile);
  desk.setFormatNumberAt(customerAccounts, taxCodeLength, codeLengthInFile);
  desk.setFormatNumberAt(customerAccounts, creditLimitDigits, limitDigitsInFile);
  desk.download(customerAccounts);
  desk.setRecordCount(customerAccounts, accountsInFile + 1);
  EXPECT_EQ(desk.mismatch(customerAccounts), fits);
  // The result names only one difference. Each further difference is found before the former ones.
  desk.setFormatNumberAt(customerAccounts, creditLimitDigits, limitDigitsInFile + 1);
  EXPECT_EQ(desk.mismatch(customerAccounts), otherCreditLimits);
  desk.setFormatNumberAt(customerAccounts, taxCodeLength, codeLengthInFile + 1);
  EXPECT_EQ(desk.mismatch(customerAccounts), otherTaxCodes);
  desk.setRecordCount(customerAccounts, accountsInFile - 1);
  EXPECT_EQ(desk.mismatch(customerAccounts), fewerAccounts);
}

// Their file has a number of 16 bits for their count.
TEST(Accounts, MayBeMoreThanTenThousand) {
  constexpr int accounts = 10'001;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, accounts);
  const Format format = probeRegister(desk.session(), customerAccounts).format;
  EXPECT_EQ(format.counts, std::vector{accounts});
  EXPECT_EQ(formatFromHeader(customerAccounts, newPreamble(desk.session(), customerAccounts, format)).counts,
            format.counts);
}

// Their file has eight characters for a credit limit, in Italian "Fido". A limit may be longer if only a zero at its
// end is lost.
TEST(Accounts, NameACreditLimitThatTheirFileCannotHold) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 3);
  desk.setRecord(customerAccounts, 1, {"A", "", "", "99999,99"});
  desk.setRecord(customerAccounts, 2, {"B", "", "", "999999,99"});  // nine characters
  desk.setRecord(customerAccounts, 3, {"C", "", "", "250000.50"});  // fits as 250000,5
  ProgressLines progress;
  const Outcome outcome = downloadDatabase(desk.session(), customerAccounts, progress);
  EXPECT_TRUE(outcome.hasTransferredData());
  EXPECT_FALSE(outcome.isDoneOrAbsent());
  EXPECT_EQ(progress.lines, QStringList("    Fido 999999,99" + desk.text(shortenedByFile) + '2'));
}

// Their file has eight characters for a credit limit. Zeros at the end of its decimals need no room there, so 250000,00
// fits, and 999999,99 does not.
TEST(Accounts, OfAConfigurationTakeACreditLimitThatTheirFileCanHold) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.download(customerAccounts);
  desk.workOnFiles();
  WorkspaceRow account = rowOfAccount(2);
  const QString before = account.text(CreditLimit);
  RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
  editor.show();
  type(editor.fieldRows->newValueEdits[CreditLimit], "999999,99");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  EXPECT_EQ(account.text(CreditLimit), before);
  type(editor.fieldRows->newValueEdits[CreditLimit], "250000,00");
  click(editor.applyButton);
  EXPECT_EQ(account.text(CreditLimit), "250000,00");
}

// On a touch register, nobody can change an account that has a credit. In a configuration, it can be changed.
TEST(Accounts, OfAConfigurationAreEditedWhateverTheirCredit) {
  RegisterDesk desk("VELMORA 420");  // keeps a credit with the opposite sign
  desk.setRecordCount(customerAccounts, 2);
  setState(desk, 2, stateWith({.credit = "-30", .unpaid = "4,00"}));
  desk.download(customerAccounts);
  desk.workOnFiles();
  WorkspaceRow account = rowOfAccount(2);
  RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
  editor.show();
  EXPECT_EQ(stateShown(editor), stateWith({.credit = "30", .unpaid = "4,00"})) << "the editor shows another credit";
  type(editor.fieldRows->newValueEdits[Line1], "Asilo");
  click(editor.applyButton);
  EXPECT_EQ(account.text(Line1), "Asilo");
}

// One blank clears a value, a click on a flag sets it, and an empty box leaves a value as it is. Before, each cell of
// this account has a 1, which in the cell of the flags stands for the first flag. The second flag counts 2. A credit
// limit that was cleared is 0.
TEST(Accounts, OfAConfigurationChangeOnlyWhereTheUserClearsAValueOrSetsAFlag) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(customerAccounts, 2);
  desk.download(customerAccounts);
  desk.workOnFiles();
  WorkspaceRow account = rowOfAccount(2);
  RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
  editor.show();
  for (const AccountRow cleared : {Line2, TaxCode, CreditLimit})
    type(editor.fieldRows->newValueEdits[cleared], " ");
  constexpr int secondFlag = 1;
  click(editor.fieldRows->newFlagBoxes->boxes[secondFlag]);
  click(editor.applyButton);
  const char* const bothFlags = "3";
  account.expectOnlyChanged({{Line2, ""}, {TaxCode, ""}, {CreditLimit, "0"}, {FlagsCell, bothFlags}});
}

// Nobody may change an account that has a credit. On a new register's pen drive, account 1 has a credit of 12,50, and
// account 2 has none. The credit is the first text of the state that the editor shows.
TEST(Accounts, OnAPenDriveCanBeEditedOnlyIfTheyHaveNoCredit) {
  RegisterDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  for (const auto& [number, credit, isEditable] : {std::tuple{1, "12,50", false}, {2, "0", true}}) {
    SCOPED_TRACE("account " + std::to_string(number));
    WorkspaceRow account = rowOfAccount(number);
    RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
    editor.show();
    EXPECT_TRUE(stateShown(editor).first().startsWith(credit));
    EXPECT_EQ(editor.applyButton->isEnabled(), isEditable);
    EXPECT_EQ(editor.fieldRows->newValueEdits[Line1]->isEnabled(), isEditable);
  }
}

// The state of an account is what the register itself keeps with it: its credit, its last use and what is unpaid.
TEST(Accounts, OnAPenDriveAreShownWithTheirState) {
  const QStringList state{"12,50", "020124", "150324", "118", "0", "7", "0,00"};
  RegisterDesk desk("VELMORA 4200");
  setState(desk, 1, state);
  desk.workOnPenDrive();
  WorkspaceRow account = rowOfAccount(1);
  RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
  editor.show();
  EXPECT_EQ(stateShown(editor), state);
}

// Nobody may change an account that has a credit. If the file of the credits has no line for an account, the account
// may have a credit.
TEST(Accounts, OnAPenDriveCannotBeEditedIfTheirCreditIsUnknown) {
  const QString routine = "LEGGICONTOCLIENTEDAGRID", pastEndOfFile = "62";
  RegisterDesk desk("VELMORA 4200");
  desk.workOnPenDrive();
  const char* const onlyAccount1 = "BAR;\r\n";
  platform::writeFile(desk.session().workFolder + "/DbInternalClientAccountReg.csv", onlyAccount1);
  WorkspaceRow account = rowOfAccount(2);
  RecordWindow editor(desk.session(), customerAccounts, nullptr, account.toEdit());
  expectBox(desk.text(words::errorIn) + ' ' + routine + " :  " + pastEndOfFile + " -- ");
  editor.show();
  EXPECT_EQ(stateShown(editor), unknownState);
  EXPECT_FALSE(editor.applyButton->isEnabled());
  EXPECT_FALSE(editor.fieldRows->newValueEdits[Line1]->isEnabled());
}

TEST(Accounts, OfAPenDriveAreAsManyAsTheRegisterHas) {
  RegisterDesk desk("VELMORA 4200");
  const int accountsOnRegister = desk.recordCount(customerAccounts);
  desk.workOnPenDrive();
  const int accountsOnPenDrive = formatFromFile(desk.session(), customerAccounts).counts[0];
  EXPECT_EQ(accountsOnPenDrive, accountsOnRegister);
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(Accounts, FitTheScreenInEveryLanguage) {
  constexpr int mostFlags = 16;
  for (const Language language : common::languages) {
    RegisterDesk desk("VELMORA 420", language);
    if (language == Language::German)  // whose long words need the most room
      desk.setFormatNumberAt(customerAccounts, flagCount, mostFlags);
    RecordWindow editor(desk.session(), customerAccounts, nullptr);
    editor.show();
    savePicture(editor, "accounts", common::languageCode(language));
    click(editor.findChild<AccountStatePanel*>()->revealButton);
    savePicture(editor, "account-state", common::languageCode(language));
  }
}

}  // namespace

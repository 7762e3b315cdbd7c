#include <QApplication>
#include <QClipboard>
#include <QTimer>

#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/secretcodewindow.h"
#include "configurator/databases/editor/recordwindow.h"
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

constexpr auto wrongCode = Text{763};
constexpr auto codeTooLong = Text{764};
constexpr auto codeIsNoNumber = Text{765};
constexpr auto codesDiffer = Text{766};
constexpr auto noSuchLevel = Text{971};

constexpr int codeLength = 3;  // a format number

// Rows of the editor, in the order of the workspace, which has the flags at the end. A record on the register begins
// with the name and the code, too.
enum OperatorRow { Name, Code, Level, InfoB, InfoC, InfoD, InfoE, FlagsCell };

// An operator's flags.
constexpr int hasCode = 1, isEnabled = 2, withoutCaption = 0x8000;

// Boxes of the window that asks for a secret code.
enum CodeBox : std::size_t { PresentCode, NewCode, NewCodeAgain };

enum class OpenedBy { Mouse, DigitSeven, PastedSeven };

// Opens the window for the secret code from the editor's box and works in it.
void inCodeWindow(RecordWindow& editor, const std::function<void(SecretCodeWindow&)>& work,
                  OpenedBy way = OpenedBy::Mouse) {
  bool opened = false;
  QTimer user;
  user.setSingleShot(true);
  user.callOnTimeout([&] {
    auto* const window = editor.findChild<SecretCodeWindow*>();
    opened = window != nullptr;
    if (opened) {
      work(*window);
      window->closeWithoutAsking();
    }
  });
  user.start(0);
  QLineEdit* const box = editor.fieldRows->newValueEdits[Code];
  QGuiApplication::clipboard()->setText("7\n");  // as a spreadsheet copies a cell
  if (way == OpenedBy::DigitSeven)
    QTest::keyClick(box, '7');
  else if (way == OpenedBy::PastedSeven)
    QTest::keySequence(box, QKeySequence::Paste);
  else
    QTest::mouseClick(box, Qt::LeftButton);
  EXPECT_TRUE(opened);
}

void typeAndConfirm(SecretCodeWindow& window, CodeBox box, const char* code) {
  type(window.codeEdits[box], code);
  QTest::keyClick(window.codeEdits[box], Qt::Key_Return);
}

void typeNewCode(RecordWindow& editor, const char* code) {
  inCodeWindow(editor, [=](SecretCodeWindow& window) {
    typeAndConfirm(window, NewCode, code);
    typeAndConfirm(window, NewCodeAgain, code);
    click(window.applyButton);
  });
}

struct CodeChange {
  const char* from;
  const char* to;
};
void changeCode(RecordWindow& editor, const CodeChange& change) {
  inCodeWindow(editor, [=](SecretCodeWindow& window) {
    typeAndConfirm(window, PresentCode, change.from);
    typeAndConfirm(window, NewCode, change.to);
    typeAndConfirm(window, NewCodeAgain, change.to);
    click(window.applyButton);
  });
}

// An operator is sent with name, code, flags, level and Info B to E. This model gets the name in capitals. An empty
// text leaves the register's as it is. Operator 3 of a new register is enabled and has no code yet.
TEST(Operators, GetANameACodeAndALevel) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "3");
  type(editor.fieldRows->newValueEdits[Name], "Banco");
  type(editor.fieldRows->newValueEdits[Level], "1");
  typeNewCode(editor, "0451");
  click(editor.applyButton);
  const QString flags = QString::number(isEnabled + hasCode);
  EXPECT_EQ(desk.lastSent(operators), sendingOf(operators, 3, {"BANCO", "0451", flags, "1", "", "", "", ""}));
}

// An operator's first flag says that he has a code.
TEST(Operators, ShowThatTheyHaveACodeButNotWhichOne) {
  constexpr int flagForCode = 0;
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "3");
  typeNewCode(editor, "0451");
  click(editor.applyButton);
  EXPECT_TRUE(editor.fieldRows->newFlagBoxes->boxes[flagForCode]->isChecked());
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Code]->displayText(), "****");
}

// An operator is sent with name, code, flags, level and Info B to E. To clear the code, the user types one blank for
// the new one, and the register gets "----": an empty text would leave the code as it is.
TEST(Operators, LoseTheirNameAndCodeForABlankEach) {
  const char* const blank = " ";
  const QString noCode = "----", flagsAsTheyWere = QString::number(isEnabled + hasCode);
  RegisterDesk desk("VELMORA 420");
  desk.setRecord(operators, 2, {"ANNA", "0002", flagsAsTheyWere});
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "2");
  changeCode(editor, {.from = "0002", .to = blank});
  type(editor.fieldRows->newValueEdits[Name], blank);
  click(editor.applyButton);
  EXPECT_EQ(desk.lastSent(operators), sendingOf(operators, 2, {blank, noCode, flagsAsTheyWere, "", "", "", "", ""}));
}

// Once a new code is typed, the box for it is closed until the register has answered. It must open again after either
// answer: the register takes the first code, 0451, and refuses the second one, 77, once. Operator 3 has no code before,
// so typeNewCode() enters only the new one. changeCode() enters the present code as well. Operator 4 gets his code
// next.
TEST(Operators, CanBeSentAgainWithTheirNewCodeAfterARefusal) {
  constexpr int refusal = 5;
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  choose(editor.recordChoice->numberBox, "3");
  typeNewCode(editor, "0451");
  EXPECT_FALSE(editor.fieldRows->newValueEdits[Code]->isEnabled())
      << "another code can be typed before this one is sent";
  click(editor.applyButton);
  EXPECT_TRUE(editor.fieldRows->newValueEdits[Code]->isEnabled()) << "the accepted code cannot be changed";

  changeCode(editor, {.from = "0451", .to = "77"});
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(operators, 3), refusal});
  expectBox(desk.text(words::notSent) + ' ' + QString::number(refusal));
  click(editor.applyButton);
  EXPECT_TRUE(editor.fieldRows->newValueEdits[Code]->isEnabled()) << "the refused code cannot be replaced";
  click(editor.applyButton);
  EXPECT_EQ(desk.record(operators, 3)[Code], "77");
  QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[Code]);
}

// Operator 2 has the code "0002". Without its zeros, it is another code. Whoever types that can only cancel.
TEST(Operators, KeepTheirCodeFromWhoeverDoesNotKnowIt) {
  RegisterDesk desk("VELMORA 150");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "2");
  inCodeWindow(editor, [&](SecretCodeWindow& window) {
    expectBox(desk.text(wrongCode));
    typeAndConfirm(window, PresentCode, "2");
    EXPECT_FALSE(window.codeEdits[NewCode]->isEnabled());
    EXPECT_FALSE(window.applyButton->isEnabled());
    click(window.cancelButton);
  });
  EXPECT_EQ(editor.fieldRows->newValueEdits[Code]->text(), "");
  click(editor.applyButton);
  EXPECT_EQ(desk.record(operators, 2)[Code], "0002");
}

// A digit that is typed or pasted into the editor's box for the code opens a window, and is the first one of the code
// there.
TEST(Operators, GetTheDigitThatOpenedTheWindowForTheirCode) {
  RegisterDesk desk("VELMORA 150");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "2");
  const auto typeOne = [](SecretCodeWindow& window) {
    QTest::keyClick(window.focusWidget(), '1');
    EXPECT_EQ(window.codeEdits[PresentCode]->text(), "71");
  };
  for (const OpenedBy way : {OpenedBy::DigitSeven, OpenedBy::PastedSeven})
    inCodeWindow(editor, typeOne, way);
}

TEST(Operators, AreTypedOnWithoutACodeByEnter) {
  RegisterDesk desk("VELMORA 150");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  QTest::keyClicks(editor.fieldRows->newValueEdits[Name], "Anna");
  QTest::keyClick(editor.focusWidget(), Qt::Key_Return);
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[Code]);
  QTest::keyClick(editor.focusWidget(), Qt::Key_Return);
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[Level]);
}

// Operator 2 has the code "0002". A new one has up to four digits and is typed twice.
TEST(Operators, GetNoCodeThatIsNoNumberOrTooLongOrNotConfirmed) {
  const char* const presentCode = "0002";
  RegisterDesk desk("VELMORA 150");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "2");
  inCodeWindow(editor, [&](SecretCodeWindow& window) {
    typeAndConfirm(window, PresentCode, presentCode);
    expectBox(desk.text(codeIsNoNumber));
    typeAndConfirm(window, NewCode, "1,5");
    expectBox(desk.text(codeTooLong));
    typeAndConfirm(window, NewCode, "15000");
    EXPECT_EQ(window.codeEdits[NewCode]->selectedText(), "15000")
        << "what is typed next does not replace the wrong code";
    typeAndConfirm(window, NewCode, "15");
    expectBox(desk.text(codesDiffer));
    typeAndConfirm(window, NewCodeAgain, "16");
    EXPECT_FALSE(window.applyButton->isEnabled());
    click(window.cancelButton);
  });
  EXPECT_EQ(editor.fieldRows->newValueEdits[Code]->text(), "");
  click(editor.applyButton);
  EXPECT_EQ(desk.record(operators, 2)[Code], presentCode);
}

// Models have levels from 0 to 7, or from 0 to 2. An operator is sent with name, code, flags, level and Info B to E.
TEST(Operators, HaveTheLevelsOfTheirModel) {
  const struct {
    const char* model;
    const char* highest;
    const char* tooHigh;
    const char* hint;  // the beginning of the level's tool tip
  } cases[] = {{"VELMORA 4200", "7", "8", "0 - 7"}, {"VELMORA 1800", "2", "3", "0=Supervisor"}};
  for (const auto& [model, highest, tooHigh, hint] : cases) {
    SCOPED_TRACE(model);
    RegisterDesk desk(model);
    RecordWindow editor(desk.session(), operators, nullptr);
    editor.show();
    EXPECT_TRUE(editor.fieldRows->newValueEdits[Level]->toolTip().startsWith(hint));
    for (const auto& [level, reason] :
         {std::pair{tooHigh, noSuchLevel}, {" ", reasons::badCharacter}, {"-1", reasons::badCharacter}}) {
      type(editor.fieldRows->newValueEdits[Level], level);
      expectBox(desk.text(words::valuesAreWrong));
      click(editor.applyButton);
      EXPECT_TRUE(editor.fieldRows->faultLabels[Level]->text().startsWith(desk.text(reason)))
          << "level \"" << level << '"';
    }
    EXPECT_EQ(desk.lastSent(operators), "") << "a wrong level was sent";

    const char* const flagsAsTheyWere = "2";
    type(editor.fieldRows->newValueEdits[Level], highest);
    type(editor.fieldRows->newValueEdits[Name], "Anna");
    click(editor.applyButton);
    EXPECT_EQ(desk.lastSent(operators), sendingOf(operators, 1, {"Anna", "", flagsAsTheyWere, highest, "", "", "", ""}))
        << "the highest level was not sent";
  }
}

// An operator has name, code, flags, level and Info B to E. All but name and code are numbers. The register answers
// "003" for the flags, nothing for the level, " 5" for Info B. A number loses neither decimals nor digits.
TEST(Operators, AreStoredAndSentBackWithTheirNumbersInTheShortestForm) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(operators, 3);
  desk.setRecord(operators, 2, {" CASSA", "0002", "003", "", " 5", "1,5", "1234567890123456", "8"});
  desk.download(operators);
  constexpr int recordLength = 230, recordsInFront = 2;  // the header and the validity record
  expectFields(platform::readFile(desk.file("OPE")).mid((recordsInFront + 1) * recordLength, recordLength),
               {{"name", " CASSA", 30},
                {"code", "0002", 10},
                {"flags", "3", 8},
                {"level", "0", 30},
                {"Info B", "5", 30},
                {"Info C", "1,5", 30},
                {"Info D", "1234567890123456", 30},
                {"Info E and the unused end", "8", 62}});

  desk.ecr.forgetCommands();
  ProgressLines progress;
  uploadDatabase(desk.session(), operators, progress);
  const QByteArray sentForOperator2 = desk.ecr.commands().at(1);
  EXPECT_EQ(sentForOperator2,
            sendingOf(operators, 2, {" CASSA", "0002", "3", "0", "5", "1,5", "1234567890123456", "8"}));
}

// Their file has 30 characters for Info B.
TEST(Operators, NameANumberThatTheirFileCannotHold) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(operators, 1);
  const QString tooLong(31, u'9');
  desk.setRecord(operators, 1, {"ANNA", "", "0", "0", tooLong});
  ProgressLines progress;
  downloadDatabase(desk.session(), operators, progress);
  EXPECT_EQ(progress.lines.filter(tooLong).size(), 1);
}

// The file begins with a header and a validity record. The header tells the layout, which is the version of the file's
// structure, the number of operators and the register's format numbers, such as the length of a code.
TEST(Operators, HaveAFileWithTheirNumberAndFormatAndARecordEach) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(operators, 3);
  desk.download(operators);
  constexpr int recordLength = 230, layoutAt = 44, codeLengthAt = 106, flagCountAt = 108;
  const QByteArray file = platform::readFile(desk.file("OPE"));
  ASSERT_EQ(file.size(), (2 + 3) * recordLength) << "header, validity record, 3 operators";
  const QByteArray layout = "01", operatorCount = "3  ", unused = "000";
  EXPECT_EQ(file.mid(layoutAt, 8), layout + operatorCount + unused);
  constexpr int digitsOfACode = 4, flagsOfAnOperator = 16;  // on a new register
  const platform::Record header(file.first(recordLength));
  EXPECT_EQ(header.word(codeLengthAt), digitsOfACode);
  EXPECT_EQ(header.word(flagCountAt), flagsOfAnOperator);
}

// The file begins with a header and a validity record, which has a time stamp and a checksum near its end.
TEST(Operators, HaveBlanksOrZerosInTheUnusedBytesOfTheirFile) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(operators, 3);
  desk.download(operators);
  constexpr int behindFormatNumbers = 120, validityRecordAt = 230, behindChecksum = 458, operatorsAt = 460;
  const QByteArray file = platform::readFile(desk.file("OPE"));
  const auto bytes = [&file](int from, int to) { return file.mid(from, to - from); };
  EXPECT_EQ(bytes(behindFormatNumbers, validityRecordAt), QByteArray(110, ' '));
  EXPECT_EQ(bytes(behindChecksum, operatorsAt), QByteArray(2, '\0'));
}

// The transfer's log has a line with the code of the refusal and the number of the operator.
TEST(Operators, ThatTheRegisterRefusesToReportAreNamed) {
  constexpr int refusal = 12, refused = 3;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(operators, 3);
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(operators, refused), refusal});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), operators, progress).kind, Outcome::Kind::Partial);
  EXPECT_EQ(progress.lines, QStringList("   12" + desk.text(words::recordNotRead) + " 3"));
}

// A file fits a register that has at least as many operators, and codes of at least the same length.
TEST(Operators, FitARegisterThatHasAsManyAndCodesAsLong) {
  constexpr int fits = 0, fewerOperators = 1, shorterCodes = 5;  // results of the check
  constexpr int operatorsInFile = 3, lengthInFile = 4;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(operators, operatorsInFile);
  desk.setFormatNumberAt(operators, codeLength, lengthInFile);
  desk.download(operators);
  desk.setFormatNumberAt(operators, codeLength, lengthInFile + 2);
  EXPECT_EQ(desk.mismatch(operators), fits);
  desk.setFormatNumberAt(operators, codeLength, lengthInFile - 1);
  EXPECT_EQ(desk.mismatch(operators), shorterCodes);
  desk.setRecordCount(operators, operatorsInFile - 1);
  EXPECT_EQ(desk.mismatch(operators), fewerOperators);
}

// The program asks for a format in parts. It cannot do without the sizes of a record's fields (Numbers) and the number
// of records (Counts), which come behind the lengths of two sets of totals. Customer accounts have three sets, so there
// the number of records is another part.
TEST(Operators, AndCustomerAccountsKeepTheirOldFileWhenTheRegisterDoesNotReportTheFormat) {
  constexpr int refusal = 5;
  RegisterDesk desk("VELMORA 420");
  for (const auto& [database, refused] : {std::pair{&operators, FormatPart::Numbers},
                                          {&operators, FormatPart::Counts},
                                          {&customerAccounts, FormatPart::Numbers},
                                          {&customerAccounts, FormatPart::CountsBehindThreeTotals}}) {
    const QString path = database->dataFile.path(desk.session());
    platform::writeFile(path, "old");
    const QByteArray question = questionFor(*database, refused);
    desk.ecr.inject({.command = question, .value = refusal, .times = questionAndRepetition});
    ProgressLines progress;
    EXPECT_EQ(downloadDatabase(desk.session(), *database, progress), Outcome::failed(refusal))
        << question.toStdString();
    EXPECT_EQ(platform::readFile(path), "old");
  }
}

// If names have no length, a transfer takes the database for one that the register has never set up. An upload begins
// with formatOrWarn(), which then shows a message and gives no format.
TEST(Operators, WithoutNamesAreNotTransferred) {
  RegisterDesk desk("VTAP");
  desk.setDescriptionLength(operators, 0);
  expectBox(desk.text(words::notFormatted));
  EXPECT_FALSE(formatOrWarn(desk.session(), operators));
}

// If names have no length, a transfer takes the database for one that the register has never set up. The editor does
// not: it goes on to ask for the rest of the format, and for the first operator.
TEST(Operators, WithoutNamesAreReadByTheEditorLikeOthers) {
  RegisterDesk desk("VTAP");
  desk.setDescriptionLength(operators, 0);
  desk.ecr.forgetCommands();
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  EXPECT_TRUE(editor.isVisible());
  EXPECT_EQ(desk.commands(),
            questionsBeforeFirstRecord(operators) + QByteArrayList{commandReadingRecord(operators, 1)});
}

TEST(Operators, OfARegisterWithoutCodesHaveNoBoxForOne) {
  constexpr int withoutCodes = 0;
  RegisterDesk desk("VTAP");
  desk.setFormatNumberAt(operators, codeLength, withoutCodes);
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  ASSERT_TRUE(editor.isVisible());
  EXPECT_FALSE(editor.fieldRows->newValueEdits[Code]->isVisible());
}

// An operator of a configuration, with the code 12.
WorkspaceRow operatorWithCode12(int flags) {
  return WorkspaceRow({"ANNA", "12", "1", "4", "4", "4", "4", QString::number(flags)});
}

// The lowest of the flags says that the operator has a code. Flags for which the editor has no caption stay as they
// were.
TEST(Operators, OfAConfigurationAreFlaggedAsHavingACodeOnceOneIsTyped) {
  RegisterDesk desk("VELMORA 420");
  desk.download(operators);
  desk.workOnFiles();
  WorkspaceRow row = operatorWithCode12(isEnabled + withoutCaption);
  RecordWindow editor(desk.session(), operators, nullptr, row.toEdit());
  editor.show();
  changeCode(editor, {.from = "12", .to = "34"});
  click(editor.applyButton);
  row.expectOnlyChanged({{Code, "34"}, {FlagsCell, QString::number(hasCode + isEnabled + withoutCaption)}});
}

// One blank clears a value. A file has 0 for a cleared Info B, C or D, but nothing for a cleared Info E. The name gets
// a new value, which the clearing must not disturb.
TEST(Operators, OfAConfigurationHaveAZeroForAClearedInfoCButNothingForInfoE) {
  RegisterDesk desk("VELMORA 420");
  desk.download(operators);
  desk.workOnFiles();
  WorkspaceRow row = operatorWithCode12(isEnabled + hasCode);
  RecordWindow editor(desk.session(), operators, nullptr, row.toEdit());
  editor.show();
  type(editor.fieldRows->newValueEdits[Name], "Lia");
  type(editor.fieldRows->newValueEdits[InfoC], " ");
  type(editor.fieldRows->newValueEdits[InfoE], " ");
  click(editor.applyButton);
  row.expectOnlyChanged({{Name, "Lia"}, {InfoC, "0"}, {InfoE, ""}});
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(Operators, FitTheScreenInEveryLanguage) {
  const char* const withEightLevels = "VELMORA 4200";
  const char* const withThreeLevels = "VELMORA 420";
  for (const Language language : common::languages) {
    RegisterDesk desk(language == Language::Italian ? withEightLevels : withThreeLevels, language);
    RecordWindow editor(desk.session(), operators, nullptr);
    editor.show();
    choose(editor.recordChoice->numberBox, "2");
    savePicture(editor, "operators", common::languageCode(language));
    inCodeWindow(editor, [&](SecretCodeWindow& window) {
      savePicture(window, "operator-code", common::languageCode(language));
    });
  }
}

}  // namespace

#include <QApplication>
#include <QTimer>

#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/secretcodewindow.h"
#include "configurator/databases/editor/recordwindow.h"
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

constexpr auto wrongCode = Text{763};
constexpr auto codeTooLong = Text{764};
constexpr auto codeIsNoNumber = Text{765};
constexpr auto codesDiffer = Text{766};
constexpr auto noSuchLevel = Text{971};

constexpr int codeLength = 3;  // a format number

// Rows of the editor, and places of a record's texts on the register.
enum OperatorRow { Name, Code, Level, InfoB, InfoC, InfoD, InfoE };

// Boxes of the window that asks for a secret code.
enum CodeBox : std::size_t { PresentCode, NewCode, NewCodeAgain };

enum class OpenedBy { Mouse, DigitSeven };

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
  if (way == OpenedBy::DigitSeven)
    QTest::keyClick(editor.rows->newValues[Code], '7');
  else
    QTest::mouseClick(editor.rows->newValues[Code], Qt::LeftButton);
  EXPECT_TRUE(opened);
}

void typeAndConfirm(SecretCodeWindow& window, CodeBox box, const char* code) {
  type(window.codes[box], code);
  QTest::keyClick(window.codes[box], Qt::Key_Return);
}

void typeNewCode(RecordWindow& editor, const char* code) {
  inCodeWindow(editor, [=](SecretCodeWindow& window) {
    typeAndConfirm(window, NewCode, code);
    typeAndConfirm(window, NewCodeAgain, code);
    click(window.apply);
  });
}

void changeCode(RecordWindow& editor, const char* present, const char* code) {
  inCodeWindow(editor, [=](SecretCodeWindow& window) {
    typeAndConfirm(window, PresentCode, present);
    typeAndConfirm(window, NewCode, code);
    typeAndConfirm(window, NewCodeAgain, code);
    click(window.apply);
  });
}

QByteArray lastSentOperator(const simulator::Register& ecr) {
  const auto& all = ecr.commands();
  const auto last = std::find_if(all.rbegin(), all.rend(), [](const auto& each) { return each.startsWith("$3820"); });
  return last == all.rend() ? QByteArray() : *last;
}

// An operator is sent with name, code, flags, level and Info B to E. An empty text leaves the register's as it is.
TEST(Operators, GetANameACodeAndALevelAndLoseTheCodeAgain) {
  const char* const flags = "3";  // enabled and with a code, which stays set without one
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.choice->number, "3");
  type(editor.rows->newValues[Name], "Banco");
  type(editor.rows->newValues[Level], "1");
  typeNewCode(editor, "0451");
  EXPECT_FALSE(editor.rows->newValues[Code]->isEnabled()) << "another code can be typed before this one is sent";
  click(editor.apply);
  EXPECT_EQ(lastSentOperator(desk.ecr), sendingOf(operators, 3, {"BANCO", "0451", flags, "1", "", "", "", ""}));
  QCheckBox* const hasCode = editor.rows->newFlags->boxes[0];
  EXPECT_TRUE(hasCode->isChecked());
  EXPECT_EQ(editor.rows->valuesRead[Code]->displayText(), "****");

  const char* const noCode = " ";
  changeCode(editor, "0451", noCode);
  type(editor.rows->newValues[Name], " ");
  click(editor.apply);
  EXPECT_EQ(lastSentOperator(desk.ecr), sendingOf(operators, 3, {" ", "----", flags, "", "", "", "", ""}));
}

TEST(Operators, CanBeSentAgainWithTheirNewCodeAfterARefusal) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.choice->number, "3");
  typeNewCode(editor, "0451");
  click(editor.apply);

  changeCode(editor, "0451", "77");
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(operators, 3), 5});
  expectBox(desk.text(words::notSent) + " 5");
  click(editor.apply);
  EXPECT_TRUE(editor.rows->newValues[Code]->isEnabled());
  click(editor.apply);
  EXPECT_EQ(desk.record(operators, 3)[Code], "77");
}

TEST(Operators, KeepTheirCodeFromWhoeverDoesNotKnowIt) {
  RegisterDesk desk("VELMORA 150");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.choice->number, "2");
  const auto guess = [&](SecretCodeWindow& window) {
    QTest::keyClick(window.focusWidget(), '1');
    EXPECT_EQ(window.codes[PresentCode]->text(), "71") << "the key that opened the window is lost";
    expectBox(desk.text(wrongCode));
    typeAndConfirm(window, PresentCode, "2");
    EXPECT_FALSE(window.codes[NewCode]->isEnabled() || window.apply->isEnabled());
    click(window.cancel);
  };
  inCodeWindow(editor, guess, OpenedBy::DigitSeven);
  EXPECT_EQ(editor.rows->newValues[Code]->text(), "");
  click(editor.apply);
  EXPECT_EQ(desk.record(operators, 2)[Code], "0002");
}

TEST(Operators, GetNoCodeThatIsNoNumberOrTooLongOrNotConfirmed) {
  RegisterDesk desk("VELMORA 150");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.choice->number, "2");
  inCodeWindow(editor, [&](SecretCodeWindow& window) {
    typeAndConfirm(window, PresentCode, "0002");
    expectBox(desk.text(codeIsNoNumber));
    typeAndConfirm(window, NewCode, "1,5");
    expectBox(desk.text(codeTooLong));
    typeAndConfirm(window, NewCode, "15000");
    EXPECT_EQ(window.codes[NewCode]->selectedText(), "15000") << "what is typed next does not replace the wrong code";
    typeAndConfirm(window, NewCode, "15");
    expectBox(desk.text(codesDiffer));
    typeAndConfirm(window, NewCodeAgain, "16");
    EXPECT_FALSE(window.apply->isEnabled());
    click(window.cancel);
  });
  EXPECT_EQ(editor.rows->newValues[Code]->text(), "");
  click(editor.apply);
  EXPECT_EQ(desk.record(operators, 2)[Code], "0002");
}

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
    EXPECT_TRUE(editor.rows->newValues[Level]->toolTip().startsWith(hint));
    for (const auto& [level, reason] :
         {std::pair{tooHigh, noSuchLevel}, {" ", reasons::badCharacter}, {"-1", reasons::badCharacter}}) {
      type(editor.rows->newValues[Level], level);
      expectBox(desk.text(words::valuesAreWrong));
      click(editor.apply);
      EXPECT_EQ(editor.rows->faults[Level]->text(), desk.text(reason));
    }
    EXPECT_EQ(lastSentOperator(desk.ecr), "") << "a wrong level was sent";

    const char* const flagsAsTheyWere = "2";
    type(editor.rows->newValues[Level], highest);
    type(editor.rows->newValues[Name], "Anna");
    click(editor.apply);
    EXPECT_EQ(lastSentOperator(desk.ecr),
              sendingOf(operators, 1, {"Anna", "", flagsAsTheyWere, highest, "", "", "", ""}));
  }
}

// All but name and code are numbers. The register answers "003" for the flags, nothing for the level, " 5" for Info B.
TEST(Operators, AreStoredAndSentBackWithTheirNumbersInTheShortestForm) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(operators, 3);
  desk.setRecord(operators, 2, {" CASSA", "0002", "003", "", " 5", "6", "7", "8"});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), operators, progress), Outcome::done());
  constexpr int recordLength = 230, recordsInFront = 2;  // the header and the validity record
  expectFields(platform::readFile(desk.file("OPE")).mid((recordsInFront + 1) * recordLength, recordLength),
               {{"name", " CASSA", 30},
                {"code", "0002", 10},
                {"flags", "3", 8},
                {"level", "0", 30},
                {"Info B", "5", 30},
                {"Info C", "6", 30},
                {"Info D", "7", 30},
                {"Info E", "8", 62}});

  desk.ecr.forgetCommands();
  uploadDatabase(desk.session(), operators, progress);
  EXPECT_EQ(desk.ecr.commands().at(1), sendingOf(operators, 2, {" CASSA", "0002", "3", "0", "5", "6", "7", "8"}));
}

TEST(Operators, HaveAFileOfHeaderValidityRecordAndARecordEach) {
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(operators, 3);
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), operators, progress), Outcome::done());
  constexpr int recordLength = 230;
  const QByteArray file = platform::readFile(desk.file("OPE"));
  ASSERT_EQ(file.size(), (2 + 3) * recordLength);
  EXPECT_EQ(file.mid(44, 8), "013  000");                   // the layout, 01, and the number of operators, 3
  EXPECT_EQ(file.mid(106, 4), QByteArray("\4\0\20\0", 4));  // the length of the code, the flags
  EXPECT_EQ(file.mid(120, 110), QByteArray(110, ' ')) << "the header's end";
  EXPECT_EQ(file.mid(458, 2), QByteArray(2, '\0')) << "the validity record's end";
}

TEST(Operators, ThatTheRegisterRefusesToReportAreNamed) {
  constexpr int refusal = 12;
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(operators, 3);
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(operators, 3), refusal});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), operators, progress).kind, Outcome::Kind::Refused);
  EXPECT_EQ(progress.lines, QStringList("   12" + desk.text(words::recordNotRead) + " 3"));
}

TEST(Operators, FitARegisterThatHasAsManyAndCodesAsLong) {
  constexpr int fits = 0, fewerOperators = 1, shorterCodes = 5;  // results of the check
  RegisterDesk desk("VELMORA 420");
  desk.setRecordCount(operators, 3);
  ProgressLines progress;
  downloadDatabase(desk.session(), operators, progress);
  desk.setFormat(operators, codeLength, 6);
  EXPECT_EQ(desk.misfit(operators), fits);
  desk.setFormat(operators, codeLength, 3);
  EXPECT_EQ(desk.misfit(operators), shorterCodes);
  desk.setRecordCount(operators, 2);
  EXPECT_EQ(desk.misfit(operators), fewerOperators);
}

TEST(Operators, KeepTheirOldFileWhenTheRegisterDoesNotReportTheFormat) {
  RegisterDesk desk("VELMORA 420");
  for (const auto& [database, refused] : {std::pair{&operators, FormatPart::Numbers},
                                          {&operators, FormatPart::Counts},
                                          {&customerAccounts, FormatPart::Numbers},
                                          {&customerAccounts, FormatPart::CountsBehindThreeTotals}}) {
    const QString path = database->names.file.path(desk.session());
    platform::writeFile(path, "old");
    const QByteArray question = questionFor(*database, refused);
    desk.ecr.inject({Fault::Kind::Refuse, question, 5});
    ProgressLines progress;
    EXPECT_EQ(downloadDatabase(desk.session(), *database, progress), Outcome::failed(5)) << question.toStdString();
    EXPECT_EQ(platform::readFile(path), "old");
  }
}

TEST(Operators, WithoutNamesAreEditedAndNotTransferred) {
  RegisterDesk desk("VTAP");
  desk.setDescriptionLength(operators, 0);
  expectBox(desk.text(words::notFormatted));
  EXPECT_FALSE(formatForUpload(desk.session(), operators)) << "a transfer takes the database for formatted";
  desk.ecr.forgetCommands();
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  EXPECT_TRUE(editor.isVisible());
  // Whether the register has the database, the five parts of its format, and the first operator.
  EXPECT_EQ(desk.ecr.commands(), (std::vector<QByteArray>{"$3800", "$3802!1", "$3802!2", "$3802!5", "$3802!3",
                                                          "$3802!4", "$3813!0 !1!1!0"}));
}

TEST(Operators, OfARegisterWithoutCodesHaveNoBoxForOne) {
  RegisterDesk desk("VTAP");
  desk.setFormat(operators, codeLength, 0);
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  ASSERT_TRUE(editor.isVisible());
  EXPECT_FALSE(editor.rows->newValues[Code]->isVisible());
}

// The row of an operator in the workspace: a mark, name, code, level, Info B to E and flags.
platform::CellStore operatorRow(const QString& flags) {
  platform::CellStore cells(2, 10);
  int column = 2;
  for (const QString& text : QStringList{"ANNA", "12", "1", "4", "4", "4", "4", flags})
    cells.setText(1, column++, text);
  return cells;
}

void openConfiguration(RegisterDesk& desk) {
  ProgressLines progress;
  downloadDatabase(desk.session(), operators, progress);
  desk.session().link().close();
  desk.session().workplace = Workplace::Configuration;
}

// The lowest of the flags says that the operator has a code. Those without a caption stay as they were.
TEST(Operators, OfAConfigurationAreFlaggedAsHavingACodeOnceOneIsTyped) {
  constexpr int hasCode = 1, isEnabled = 2, withoutCaption = 0x8000;
  RegisterDesk desk("VELMORA 420");
  openConfiguration(desk);
  platform::CellStore cells = operatorRow(QString::number(isEnabled + withoutCaption));
  RecordWindow editor(desk.session(), operators, nullptr, RowToEdit{&cells, 1});
  editor.show();
  changeCode(editor, "12", "34");
  click(editor.apply);
  EXPECT_EQ(rowText(cells, 1), "  Mod.|ANNA|34|1|4|4|4|4|" + std::to_string(hasCode + isEnabled + withoutCaption));
}

TEST(Operators, OfAConfigurationHaveAZeroForAClearedInfoButNothingForTheLast) {
  constexpr int infoCColumn = 6, infoEColumn = 8;
  RegisterDesk desk("VELMORA 420");
  openConfiguration(desk);
  platform::CellStore cells = operatorRow("3");
  platform::CellStore expected = cells;
  RecordWindow editor(desk.session(), operators, nullptr, RowToEdit{&cells, 1});
  editor.show();
  type(editor.rows->newValues[Name], "Lia");
  type(editor.rows->newValues[InfoC], " ");
  type(editor.rows->newValues[InfoE], " ");
  click(editor.apply);
  expected.setText(1, RowToEdit::Mark, "  Mod.");
  expected.setText(1, Field::FirstColumn, "Lia");
  expected.setText(1, infoCColumn, "0");
  expected.setText(1, infoEColumn, "");
  EXPECT_EQ(rowText(cells, 1), rowText(expected, 1));
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(Operators, FitTheScreenInEveryLanguage) {
  const char* const withEightLevels = "VELMORA 4200";
  const char* const withThreeLevels = "VELMORA 420";
  for (const Language language : common::languages) {
    RegisterDesk desk(language == Language::Italian ? withEightLevels : withThreeLevels, language);
    RecordWindow editor(desk.session(), operators, nullptr);
    editor.show();
    choose(editor.choice->number, "2");
    savePicture(editor, "operators", common::languageCode(language));
    inCodeWindow(editor, [&](SecretCodeWindow& window) {
      savePicture(window, "operator-code", common::languageCode(language));
    });
  }
}

}  // namespace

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

enum OperatorRow { Name, Code, Level, InfoB, InfoC, InfoD, InfoE };

// Opens the dialog from the editor's box and works it.
void withDialog(RecordWindow& editor, const std::function<void(SecretCodeWindow&)>& work, bool byKey = false) {
  bool opened = false;
  QTimer user;
  user.setSingleShot(true);
  user.callOnTimeout([&] {
    auto* const dialog = editor.findChild<SecretCodeWindow*>();
    opened = dialog != nullptr;
    if (opened) {
      work(*dialog);
      dialog->leave();
    }
  });
  user.start(0);
  if (byKey)
    QTest::keyClick(editor.rows->newValues[Code], '7');
  else
    QTest::mouseClick(editor.rows->newValues[Code], Qt::LeftButton);
  EXPECT_TRUE(opened);
}

void enter(SecretCodeWindow& dialog, std::size_t step, const char* code) {
  type(dialog.codes[step], code);
  QTest::keyClick(dialog.codes[step], Qt::Key_Return);
}

void setCode(RecordWindow& editor, const char* present, const char* code) {
  withDialog(editor, [=](SecretCodeWindow& dialog) {
    if (present != nullptr)
      enter(dialog, 0, present);
    enter(dialog, 1, code);
    enter(dialog, 2, code);
    click(dialog.apply);
  });
}

QByteArray lastWrite(const simulator::Register& ecr) {
  const auto& all = ecr.commands();
  const auto last = std::find_if(all.rbegin(), all.rend(), [](const auto& each) { return each.startsWith("$3820"); });
  return last == all.rend() ? QByteArray() : *last;
}

TEST(Operators, GetANameACodeAndALevelAndLoseTheCodeAgain) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.choice->number, "3");
  type(editor.rows->newValues[Name], "Banco");
  type(editor.rows->newValues[Level], "1");
  setCode(editor, nullptr, "0451");
  EXPECT_FALSE(editor.rows->newValues[Code]->isEnabled());
  click(editor.apply);
  EXPECT_EQ(lastWrite(desk.ecr), "$3820!0 !3%BANCO$0451!3!1    ");
  EXPECT_TRUE(editor.rows->newFlags->boxes[0]->isChecked());
  EXPECT_EQ(editor.rows->valuesRead[Code]->displayText(), "****");

  setCode(editor, "0451", "77");
  desk.ecr.inject({Fault::Kind::Refuse, "$3820", 5});
  expectBox(desk.text(words::notSent) + " 5");
  click(editor.apply);
  EXPECT_TRUE(editor.rows->newValues[Code]->isEnabled());
  click(editor.apply);
  EXPECT_EQ(desk.ecr.record(38, 0, 3)[1], "77");

  setCode(editor, "77", " ");
  type(editor.rows->newValues[Name], " ");
  click(editor.apply);
  EXPECT_EQ(lastWrite(desk.ecr), "$3820!0 !3! $----!3     ");
}

TEST(Operators, KeepTheirCodeFromWhoeverDoesNotKnowIt) {
  RegisterDesk desk("VELMORA 150");
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  choose(editor.choice->number, "2");
  const auto guess = [&](SecretCodeWindow& dialog) {
    QTest::keyClick(dialog.focusWidget(), '1');
    EXPECT_EQ(dialog.codes[0]->text(), "71") << "the key that opened the dialog is lost";
    expectBox(desk.text(Text{763}));
    enter(dialog, 0, "2");
    EXPECT_FALSE(dialog.codes[1]->isEnabled() || dialog.apply->isEnabled());
    enter(dialog, 0, "0002");
    expectBox(desk.text(Text{765}));
    enter(dialog, 1, "1,5");
    expectBox(desk.text(Text{764}));
    enter(dialog, 1, "15000");
    EXPECT_EQ(dialog.codes[1]->selectedText().size(), 5);
    enter(dialog, 1, "15");
    expectBox(desk.text(Text{766}));
    enter(dialog, 2, "16");
    EXPECT_FALSE(dialog.apply->isEnabled());
    click(dialog.cancel);
  };
  withDialog(editor, guess, true);
  EXPECT_EQ(editor.rows->newValues[Code]->text(), "");
  click(editor.apply);
  EXPECT_EQ(desk.ecr.record(38, 0, 2)[1], "0002");
}

TEST(Operators, HaveTheLevelsOfTheirModel) {
  const struct {
    const char* model;
    const char* highest;
    const char* beyond;
    const char* hint;
  } cases[] = {{"VELMORA 4200", "7", "8", "0 - 7"}, {"VELMORA 1800", "2", "3", "0=Supervisor"}};
  for (const auto& [model, highest, beyond, hint] : cases) {
    RegisterDesk desk(model);
    RecordWindow editor(desk.session(), operators, nullptr);
    editor.show();
    EXPECT_TRUE(editor.rows->newValues[Level]->toolTip().startsWith(hint));
    for (const auto& [level, reason] :
         {std::pair{beyond, Text{971}}, {" ", reasons::badCharacter}, {"-1", reasons::badCharacter}}) {
      type(editor.rows->newValues[Level], level);
      expectBox(desk.text(words::valuesAreWrong));
      click(editor.apply);
      EXPECT_EQ(editor.rows->faults[Level]->text(), desk.text(reason));
    }
    EXPECT_EQ(lastWrite(desk.ecr), "");
    type(editor.rows->newValues[Level], highest);
    type(editor.rows->newValues[Name], "Anna");
    click(editor.apply);
    EXPECT_EQ(lastWrite(desk.ecr), "$3820!0 !1$Anna !2!" + QByteArray(highest) + "    ");
  }
}

TEST(Operators, AreStoredWithTheirNumbersInTheShortestForm) {
  RegisterDesk desk("VELMORA 420");
  desk.ecr.setRecords(38, 0, 3);
  desk.ecr.setRecord(38, 0, 2, {" CASSA", "0002", "003", "", " 5", "6", "7", "8"});
  desk.ecr.inject({Fault::Kind::Refuse, "$3813!0 !3!1!0", 12});
  ProgressLines progress;
  EXPECT_EQ(downloadDatabase(desk.session(), operators, progress).kind, Outcome::Kind::Refused);
  EXPECT_EQ(progress.lines, QStringList("   12" + desk.text(words::recordNotRead) + " 3"));
  const QByteArray file = platform::readFile(desk.file("OPE"));
  ASSERT_EQ(file.size(), 5 * 230);
  EXPECT_EQ(file.mid(44, 8), "013  000");
  EXPECT_EQ(file.mid(106, 4), QByteArray("\4\0\20\0", 4));  // the length of the code, the flags
  EXPECT_EQ(file.mid(120, 110) + file.mid(458, 2), QByteArray(110, ' ') + QByteArray(2, '\0'));
  QByteArray record;
  for (const auto& [text, width] :
       {std::pair{" CASSA", 30}, {"0002", 10}, {"3", 8}, {"0", 30}, {"5", 30}, {"6", 30}, {"7", 30}, {"8", 62}})
    record += QByteArray(text).leftJustified(width);
  EXPECT_EQ(file.mid(3 * 230, 230), record);

  desk.ecr.forgetCommands();
  uploadDatabase(desk.session(), operators, progress);
  EXPECT_EQ(desk.ecr.commands().at(1), "$3820!0 !2& CASSA$0002!3!0!5!6!7!8");

  desk.ecr.setFormat(38, 3, 6);
  EXPECT_EQ(desk.misfit(operators), 0);
  desk.ecr.setFormat(38, 3, 3);
  EXPECT_EQ(desk.misfit(operators), 5);
  desk.ecr.setRecords(38, 0, 2);
  EXPECT_EQ(desk.misfit(operators), 1);
}

TEST(Operators, KeepTheirOldFileWhenTheFormatIsNotTold) {
  RegisterDesk desk("VELMORA 420");
  for (const auto& [database, question] : {std::pair{&operators, "$3802!2"},
                                           {&operators, "$3802!5"},
                                           {&customerAccounts, "$3902!2"},
                                           {&customerAccounts, "$3902!6"}}) {
    const QString path = database->names.file.path(desk.session());
    platform::writeFile(path, "old");
    desk.ecr.inject({Fault::Kind::Refuse, question, 5});
    ProgressLines progress;
    EXPECT_EQ(downloadDatabase(desk.session(), *database, progress), Outcome::failed(5)) << question;
    EXPECT_EQ(platform::readFile(path), "old");
  }
}

TEST(Operators, WithoutNamesAreEditedAndNotTransferred) {
  RegisterDesk desk("VTAP");
  desk.ecr.setFormat(38, 2, 0);
  desk.ecr.setFormat(38, 3, 0);
  expectBox(desk.text(words::notFormatted));
  EXPECT_FALSE(formatForLoad(desk.session(), operators));
  desk.ecr.forgetCommands();
  RecordWindow editor(desk.session(), operators, nullptr);
  editor.show();
  ASSERT_TRUE(editor.isVisible());
  EXPECT_EQ(desk.ecr.commands(), (std::vector<QByteArray>{"$3800", "$3802!1", "$3802!2", "$3802!5", "$3802!3",
                                                          "$3802!4", "$3813!0 !1!1!0"}));
  EXPECT_FALSE(editor.rows->newValues[Code]->isVisible());
}

TEST(Operators, AreEditedInARowOfTheWorkspace) {
  RegisterDesk desk("VELMORA 420");
  ProgressLines progress;
  downloadDatabase(desk.session(), operators, progress);
  desk.session().link().close();
  desk.session().workplace = Workplace::Configuration;
  platform::CellStore cells(2, 10);
  int column = 2;
  for (const char* text : {"ANNA", "12", "1", "4", "4", "4", "4", "32770"})
    cells.setText(1, column++, text);
  RecordWindow editor(desk.session(), operators, nullptr, RowToEdit{&cells, 1});
  editor.show();
  setCode(editor, "12", "34");
  type(editor.rows->newValues[Name], "Lia");
  type(editor.rows->newValues[InfoC], " ");
  type(editor.rows->newValues[InfoE], " ");
  click(editor.apply);
  EXPECT_EQ(rowText(cells, 1), "  Mod.|Lia|34|1|4|0|4||32771");
}

TEST(Operators, LookRightInEveryLanguage) {
  for (const Language language : common::languages) {
    RegisterDesk desk(language == Language::Italian ? "VELMORA 4200" : "VELMORA 420", language);
    RecordWindow editor(desk.session(), operators, nullptr);
    editor.show();
    choose(editor.choice->number, "2");
    savePicture(editor, "operators", common::languageCode(language));
    withDialog(editor,
               [&](SecretCodeWindow& dialog) { savePicture(dialog, "operator-code", common::languageCode(language)); });
  }
}

}  // namespace

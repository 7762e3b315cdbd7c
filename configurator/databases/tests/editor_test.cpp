#include <QSignalSpy>
#include <QTest>

#include "configurator/core/limits.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/editor/recordwindow.h"
#include "configurator/databases/tests/handling.h"
#include "configurator/databases/tests/registerdesk.h"
#include "configurator/databases/tests/typing.h"
#include "configurator/databases/tests/workspacerow.h"
#include "devices/calls.h"
#include "platform/testing/desktop.h"

namespace {

using namespace configurator;
using common::Language;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::savePicture;
using platform::testing::sendClick;
using platform::testing::sendKey;
using platform::testing::sendText;
using platform::testing::waitFor;
using simulator::Register;
using Fault = Register::Fault;

constexpr auto changesToDepartment = Text{840};
constexpr auto leaveDepartmentAnyway = Text{842};
constexpr auto lowestAboveHighest = Text{844};
constexpr auto ceilingTooLow = Text{1026};
constexpr auto chooseRecordAgain = Text{1033};
constexpr auto rowIsReserved = Text{761};
constexpr auto typeIsEmpty = Text{712};

// Rows of the departments' editor, and the cell of their flags in the workspace.
enum DepartmentRow {
  Description,
  Price1,
  Price2,
  Price3,
  GoodsVat = 5,
  ServicesVat,
  Halo = 8,
  Lalo,
  PromotionType,
  PromotionNumber,
  DiscountType = 13,
  FlagsCell = 17,
  Stock
};

// Places of a department's texts on the register. The promotion's number stands behind its type.
constexpr int firstPrice = 1, secondPrice = 2, vatOfGoods = 5, groupOfDepartment = 7, departmentFlags = 8,
              promotionPlace = 11;

platform::ChoiceBox* picker(const RecordWindow& editor, std::size_t row) {
  return qobject_cast<platform::ChoiceBox*>(editor.fieldRows->inputs[row]->control);
}

void typeNumber(const RecordWindow& editor, const char* number) {
  QLineEdit* const box = editor.recordChoice->numberBox->lineEdit();
  type(box, " ");
  QTest::keyClick(box, Qt::Key_Backspace);
  QTest::keyClicks(box, number);
}
void switchToAnotherWindowAndBack(RecordWindow& editor) {
  QWidget other;
  other.show();
  other.activateWindow();
  EXPECT_TRUE(QTest::qWaitForWindowActive(&other));
  editor.activateWindow();
  EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
}
void leaveNumberBox(const RecordWindow& editor) {
  QTest::keyClick(editor.recordChoice->numberBox->lineEdit(), Qt::Key_Tab);
  QCoreApplication::processEvents();
}
void typeNumberAndLeaveItsBox(RecordWindow& editor, const char* number) {
  typeNumber(editor, number);
  switchToAnotherWindowAndBack(editor);
  EXPECT_EQ(editor.recordChoice->numberBox->text().toStdString(), number) << "the number does not wait for the user";
  leaveNumberBox(editor);
}

// Changes the name of a record, which is not sent yet.
void typeNewName(RecordWindow& editor, const char* number, const char* name) {
  choose(editor.recordChoice->numberBox, number);
  type(editor.fieldRows->newValueEdits[Description], name);
}

QString numberAndNewName(const RecordWindow& editor) {
  return editor.recordChoice->numberBox->text() + ' ' + editor.fieldRows->newValueEdits[Description]->text();
}

// Into whatever has the focus, as a user types who does not look at the screen.
void typeOnwards(const RecordWindow& editor, const char* text) {
  for (const char* key = text; *key != 0; ++key)
    QTest::keyClick(editor.focusWidget(), *key);
  QCoreApplication::processEvents();
}

// A new register of this model has 50 departments, the first one called ALIMENTARI.
TEST(Editor, OffersWhatTheRegisterHas) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  EXPECT_EQ(editor.recordChoice->numberBox->count(), 50);
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), "ALIMENTARI");
  EXPECT_FALSE(editor.fieldRows->newValueEdits[ServicesVat]->isEnabled()) << "this register does not keep it";
  EXPECT_EQ(editor.fieldRows->newValueEdits[DiscountType], nullptr) << "no editor of departments has it";
}

// This register prints capitals only, so it is sent the name in capitals. Department 2 has the VAT rate 4 for goods.
TEST(Editor, SendsOnlyWhatIsTyped) {
  constexpr int thirdFlag = 2;
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "2");
  EXPECT_EQ(editor.recordChoice->numberBox->text(), "2");
  type(editor.fieldRows->newValueEdits[Description], "Vini");
  type(editor.fieldRows->newValueEdits[Price1], "1.50");
  click(editor.fieldRows->newFlagBoxes->boxes[thirdFlag]);
  click(editor.applyButton);
  const QStringList record = desk.record(departments, 2);
  EXPECT_EQ(record[Description], "VINI");
  EXPECT_EQ(record[firstPrice], "1,50");
  EXPECT_EQ(record[departmentFlags], QString::number(1 << thirdFlag));
  EXPECT_EQ(record[vatOfGoods], "4") << "it was not typed";
  EXPECT_TRUE(desk.session().mayNeedEndOfWork) << "the program does not know that it has sent something";
}

// This register prints capitals only, so "Vini" becomes "VINI". The boxes for new values are empty again, those for new
// flags show the record's flags, and a green lamp says that the register has accepted the record.
TEST(Editor, ShowsWhatTheRegisterMadeOfARecordThatWasSent) {
  constexpr int thirdFlag = 2;
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  type(editor.fieldRows->newValueEdits[Description], "Vini");
  click(editor.fieldRows->newFlagBoxes->boxes[thirdFlag]);
  click(editor.applyButton);
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), "VINI");
  EXPECT_EQ(editor.fieldRows->newValueEdits[Description]->text(), "");
  EXPECT_TRUE(editor.fieldRows->oldFlagBoxes->boxes[thirdFlag]->isChecked());
  EXPECT_TRUE(editor.fieldRows->newFlagBoxes->boxes[thirdFlag]->isChecked());
  EXPECT_EQ(editor.deliveryLamp->colour(), platform::colours::lightGreen);
}

TEST(Editor, KeepsWhatWasTypedWhenTheRegisterRefusesIt) {
  constexpr int refusal = 5;
  RegisterDesk desk;
  RecordWindow editor(desk.session(), hourBands, nullptr);
  editor.show();
  const QString nameOnRegister = editor.fieldRows->oldValueEdits[Description]->text();
  type(editor.fieldRows->newValueEdits[Description], "NOTTE");
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(hourBands, 1), refusal});
  expectBox(desk.text(words::notSent) + " 5");
  click(editor.applyButton);
  EXPECT_EQ(editor.fieldRows->newValueEdits[Description]->text(), "NOTTE");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), nameOnRegister);
}

TEST(Editor, ShowsARefusalByARedLampAndStaysLinked) {
  constexpr int refusal = 5;
  RegisterDesk desk;
  RecordWindow editor(desk.session(), hourBands, nullptr);
  editor.show();
  type(editor.fieldRows->newValueEdits[Description], "NOTTE");
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(hourBands, 1), refusal});
  expectBox(desk.text(words::notSent) + " 5");
  click(editor.applyButton);
  EXPECT_EQ(editor.deliveryLamp->colour(), platform::colours::lightRed);
  EXPECT_EQ(editor.linkIndicator->text(), "ON");
}

// The line drops as the editor sends the record. The next press of the button opens a new line.
TEST(Editor, KeepsWhatWasTypedWhenTheLineDropsAndSendsItOverANewOne) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), hourBands, nullptr);
  editor.show();
  type(editor.fieldRows->newValueEdits[Description], "NOTTE");
  desk.ecr.inject({Fault::Kind::DropLine, sendingOf(hourBands, 1)});
  expectBox(resultText(desk.session(), notConfirmed, devices::Answer::LinkLost));
  click(editor.applyButton);
  EXPECT_EQ(editor.linkIndicator->text(), "OFF");
  EXPECT_EQ(editor.fieldRows->newValueEdits[Description]->text(), "NOTTE");
  click(editor.applyButton);
  EXPECT_EQ(editor.linkIndicator->text(), "ON");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), "NOTTE");
}

// The line drops while the register is formatted anew. The editor connects again, finds another length of names than
// before, and takes the register for another one. It must do so at each press of the button: the second is no consent.
TEST(Editor, SendsNothingToARegisterThatWasFormattedAnew) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), hourBands, nullptr);
  editor.show();
  type(editor.fieldRows->newValueEdits[Description], "NOTTE");
  desk.ecr.dropLines();
  desk.setDescriptionLength(hourBands, 17);  // instead of 18
  const QStringList before = desk.ecr.dump();
  for (const char* const press : {"first", "second"}) {
    SCOPED_TRACE(std::string(press) + " press");
    expectBox(' ' + resultText(desk.session(), OtherRegister));
    click(editor.applyButton);
  }
  EXPECT_EQ(desk.ecr.dump(), before);
  EXPECT_EQ(editor.fieldRows->newValueEdits[Description]->text(), "NOTTE");

  desk.setDescriptionLength(hourBands, 18);  // as if the cable had been in another register and were back now
  click(editor.applyButton);
  EXPECT_EQ(desk.record(hourBands, 1)[Description], "NOTTE");
}

// The editor shows department 1. The register then refuses to report department 2.
TEST(Editor, ShowsNothingOfTheFormerRecordAfterARefusedRead) {
  constexpr int refusal = 5, firstFlag = 0;
  const char* const firstAndThirdFlag = "5";
  RegisterDesk desk;
  QStringList former = desk.record(departments, 1);
  former[vatOfGoods] = "3";
  former[departmentFlags] = firstAndThirdFlag;
  desk.setRecord(departments, 1, former);
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(departments, 2), refusal});
  expectBox("Errore in fase di lettura (REPARTI)= 5\n\n   " + desk.text(chooseRecordAgain));
  choose(editor.recordChoice->numberBox, "2");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), "");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[GoodsVat]->text(), "");
  EXPECT_FALSE(editor.fieldRows->oldFlagBoxes->boxes[firstFlag]->isChecked());
  EXPECT_FALSE(editor.fieldRows->newFlagBoxes->boxes[firstFlag]->isChecked());
  EXPECT_FALSE(editor.applyButton->isEnabled());
}

TEST(Editor, ShowsTheNextRecordAfterARefusedRead) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(departments, 2)});
  expectBox(desk.text(chooseRecordAgain));
  choose(editor.recordChoice->numberBox, "2");
  choose(editor.recordChoice->numberBox, "3");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), desk.record(departments, 3)[Description]);
  EXPECT_TRUE(editor.applyButton->isEnabled());
}

// A new register of this model has 50 departments.
TEST(Editor, StaysAtItsRecordWhenTheRegisterHasNoneOfTheTypedNumber) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  expectBox(desk.text(words::noSuchNumber));
  choose(editor.recordChoice->numberBox, "51");
  EXPECT_EQ(editor.recordChoice->numberBox->text(), "1");
}

// The question says that the changes to department 1 were not sent to the register. The user first goes on with his
// changes, then gives them up.
TEST(Editor, AsksBeforeChangesAreLost) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  const QString question = "Le modifiche al reparto 1 non sono state inviate all'ECR.\n";
  QTest::mouseClick(editor.fieldRows->newValueEdits[Price1], Qt::LeftButton);
  choose(editor.recordChoice->numberBox, "1");  // nothing would be lost
  type(editor.fieldRows->newValueEdits[Price1], "2");
  expectBox(question, Reply::No);
  choose(editor.recordChoice->numberBox, "4");
  expectBox(question, Reply::No);
  editor.close();
  EXPECT_TRUE(editor.isVisible());
  EXPECT_EQ(editor.recordChoice->numberBox->text(), "1");
  EXPECT_EQ(editor.fieldRows->newValueEdits[Price1]->text(), "2");
  expectBox(question, Reply::Yes);
  choose(editor.recordChoice->numberBox, "4");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), desk.record(departments, 4)[Description]);
  EXPECT_EQ(editor.fieldRows->newValueEdits[Price1]->text(), "");
}

TEST(Editor, GoesToATypedNumberOnlyWhenTheUserLeavesItsBox) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  typeNumber(editor, "3");
  switchToAnotherWindowAndBack(editor);
  EXPECT_EQ(editor.recordChoice->numberBox->text(), "3");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), desk.record(departments, 1)[Description]);
  QTest::mouseClick(editor.fieldRows->newValueEdits[Price1], Qt::LeftButton);
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[Price1]);
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), desk.record(departments, 3)[Description]);
}

// The editor goes to a typed number when the user leaves its box.
TEST(Editor, AsksBeforeATypedNumberReplacesChanges) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "3");
  type(editor.fieldRows->newValueEdits[Price1], "2");
  expectBox(desk.text(changesToDepartment) + "3", Reply::No);
  typeNumberAndLeaveItsBox(editor, "4");
  typeNumberAndLeaveItsBox(editor, "");  // without a number, there is nothing to ask
  EXPECT_EQ(editor.recordChoice->numberBox->text(), "3");
  EXPECT_EQ(editor.fieldRows->newValueEdits[Price1]->text(), "2");
}

// A name may begin with a digit, so the number box must not keep the focus.
TEST(Editor, IsReadyForANameOnceARecordIsChosen) {
  const struct {
    const char* way;
    void (*choose)(RecordWindow& editor);
  } cases[] = {{"typed with Return", [](RecordWindow& editor) { choose(editor.recordChoice->numberBox, "5"); }},
               {"typed with Tab", [](RecordWindow& editor) { typeNumberAndLeaveItsBox(editor, "5"); }},
               {"typed with an arrow key",
                [](RecordWindow& editor) {
                  typeNumber(editor, "5");
                  QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
                }},
               {"reached with the arrow keys",
                [](RecordWindow& editor) {
                  editor.recordChoice->numberBox->setFocus();
                  for (int recordNumber = 2; recordNumber <= 5; ++recordNumber)
                    QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
                }},
               {"picked from the list", [](RecordWindow& editor) {
                  editor.recordChoice->numberBox->setFocus();
                  editor.recordChoice->numberBox->setCurrentIndex(4);
                  Q_EMIT editor.recordChoice->numberBox->activated(4);
                }}};
  RegisterDesk desk;
  for (const auto& [way, choose] : cases) {
    SCOPED_TRACE(way);
    RecordWindow editor(desk.session(), departments, nullptr);
    editor.show();
    choose(editor);
    typeOnwards(editor, "2kg Patate");
    EXPECT_EQ(numberAndNewName(editor), "5 2kg Patate");
    editor.closeWithoutAsking();
  }
}

// A new register of this model has 50 departments.
TEST(Editor, LeadsFromRecordToRecordInTheFieldWhereTheUserBegan) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  choose(editor.recordChoice->numberBox, "48");
  type(editor.fieldRows->newValueEdits[Price1], "2");
  type(editor.fieldRows->newValueEdits[GoodsVat], "3");
  expectBox(desk.text(changesToDepartment) + "48", Reply::No);
  QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
  EXPECT_EQ(editor.fieldRows->newValueEdits[GoodsVat]->text(), "3") << "the arrow picks no entry of the list";
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[Price1]) << "he keeps his changes and types on";
  click(editor.applyButton);
  QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
  QTest::keyClick(editor.focusWidget(), Qt::Key_Return);  // as if this record had opened in its name
  typeOnwards(editor, "4");
  EXPECT_EQ(editor.fieldRows->newValueEdits[Price1]->text(), "4");
  click(editor.applyButton);
  QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
  expectBox(desk.text(words::noSuchNumber));
  QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
  typeOnwards(editor, "5");
  EXPECT_EQ(editor.recordChoice->numberBox->text(), "50");
  EXPECT_EQ(editor.fieldRows->newValueEdits[Price1]->text(), "5") << "he has read that department 50 is the last one";
}

// The user sends each record, and each correction, by itself. The next record then has the focus where his list goes
// on. In `actions`, N, 1, 2 and 3 are clicks on the name and on a price, + types a digit, - erases it, T and E are the
// Tab and the Enter key, > sends the record, v leads to the next one, and # types its number.
TEST(Editor, LeadsToTheFieldOfTheListThatTheUserTypes) {
  const struct {
    const char* user;
    const char* actions;
    std::size_t nextField;
    const char* lastActions = "v";
  } cases[] = {
      {"corrects a name, then types prices", "N+> 1+>", Price1},
      {"corrects a name, then types prices from the second record on", "N+>v 1+>", Price1},
      {"corrects the second name, then types prices", "v N+> 1+>", Price1},
      {"types a digit into the name and erases it", "N+- 1+>", Price1},
      {"types a price into the name and erases it later", "N+ 1+ N- >", Price1},
      {"types a third price, then a list of second prices", "3+> 2+>", Price2},
      {"corrects a name behind a price of his list", "1+>v +> N+>", Price1},
      {"corrects a name before a price of his list", "1+>v N+> 1+>", Price1},
      {"types all prices of a record, then corrects one", "1+T+T+> 2+>", Price1},
      {"types a name and a price, then corrects the price", "N+T+> 1+>", Description},
      {"clicks on a price and types nothing", "1", Price1},
      {"goes to a price with the Tab key and types nothing", "T", Price1},
      {"presses the Tab key once too often behind a price", "1+> T", Price1},
      {"types prices, then names", "1+>v +>v N+>", Description},
      {"skips the name with Enter once, then clicks on prices", "E+> 2+>", Price2},
      {"skips the name with Enter once, then types prices", "E+>v +>", Price1},
      {"skips the name with Enter behind each number", "E+># E+>", Description, "#"},
      {"skips the name with Tab behind each number", "T+># T+>", Description, "#"},
      {"skips the name with Tab, but not behind an arrow", "T+>v +>", Description, "#"},
      {"skips two prices with Tab, one behind an arrow", "TT+>v T+>", Price3},
      {"skips a name behind an arrow in a list of whole records", "+T+>v E+>", Description},
      {"adds a forgotten price with Enter, then fills in the next record", "+> E+>", Description},
      {"has a look at further fields with Enter and types nothing", "E+>v EEE", Price1},
      {"skips two fields, then three behind an arrow", "EE+>", Price3, "vEEE"},
      {"skips two fields, then three behind an arrow, and types prices on", "EE+>v EEE+>", Price3},
      {"presses Enter once behind an arrow in a list of prices", "2+>", Price2, "vE"},
      {"skips the name behind a number after a correction further down", "E+> 2+>", Price1, "#E"},
      {"clicks on a price, then types prices behind their numbers", "1+># +>", Price1, "#"},
      {"types prices, then second prices behind their numbers", "1+># +># 2+>", Price2, "#"},
      {"types names, then prices behind their numbers", "+># +># 1+>", Price1, "#"},
      {"types whole records, but leaves a name out", "+1+># 1+>", Description, "#"},
      {"types whole records with Tab, then prices behind their numbers", "+T+># 1+>", Price1, "#"},
      {"presses Enter behind the price in which a number has opened", "1+>#", Price2, "+E"},
      {"goes back from a price to erase the name that he has typed", "N+T N- >", Description},
      {"adds further prices with Enter behind a price that he has sent", "1+> T+E+>", Price2},
      {"skips the name with Enter behind a number in a list by arrows", "2+>v +>#", Price1, "E"},
      {"clicks on the price in which a number has opened, then presses Enter", "1+>#", Price2, "1E"},
      {"presses Enter before each price, once behind a click where an arrow has opened", "E+>v 1E+>", Price1},
      {"looks at a name, corrects the next one, then types prices", "N v N+> 1+>", Price1},
      {"looks at a name in a list of prices that he began with Enter", "E+># N", Price1},
  };
  RegisterDesk desk;
  for (const auto& [user, actions, nextField, lastActions] : cases) {
    SCOPED_TRACE(user);
    RecordWindow editor(desk.session(), departments, nullptr);
    editor.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
    int number = 1;
    const auto act = [&](char action) {
      if (action == 'E')
        QTest::qWait(60);  // a quick hand
      number += action == 'v' || action == '#';
      if (const std::size_t row = std::string("N123").find(action); row != std::string::npos)
        QTest::mouseClick(editor.fieldRows->newValueEdits[row], Qt::LeftButton);
      else if (action == '+')
        QTest::keyClicks(editor.focusWidget(), "2");
      else if (action == '>')
        click(editor.applyButton);
      else if (action == '#') {
        editor.recordChoice->numberBox->setFocus();
        choose(editor.recordChoice->numberBox, QByteArray::number(number));
      } else if (action != ' ')
        QTest::keyClick(editor.windowHandle(), action == '-'   ? Qt::Key_Backspace
                                               : action == 'T' ? Qt::Key_Tab
                                               : action == 'E' ? Qt::Key_Return
                                                               : Qt::Key_Down);
    };
    std::ranges::for_each(std::string(actions), act);
    switchToAnotherWindowAndBack(editor);
    std::ranges::for_each(std::string(lastActions), act);
    EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[nextField]);
    editor.closeWithoutAsking();
  }
}

// Discounts have types. The editor begins with the first discount of type 1.
TEST(Editor, LeadsFromTheTypeToTheNumberAndFromThereToTheFields) {
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Tab})
    for (const char* const number : {"1", "3"}) {
      SCOPED_TRACE(QKeySequence(key).toString().toStdString() + " and number " + number);
      RegisterDesk desk;
      RecordWindow editor(desk.session(), discounts, nullptr);
      editor.show();
      ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
      QTest::mouseClick(editor.recordChoice->typeBox->lineEdit(), Qt::LeftButton);
      for (const char* const text : {"2", number}) {
        typeOnwards(editor, text);
        QTest::keyClick(editor.focusWidget(), key);
      }
      typeOnwards(editor, "5 Euro");
      EXPECT_EQ(editor.recordChoice->typeBox->text(), "2");
      EXPECT_EQ(numberAndNewName(editor), QString(number) + " 5 Euro");
    }
}

// The Enter behind the number comes twice, as some scanners send it. Only later do further ones skip fields. But behind
// a number that is typed by hand, two Enters count, even if a remote desktop delivers them at once.
TEST(Editor, LeadsFromInputToInputWithEnter) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  const auto hasFocus = [&](DepartmentRow row) { return editor.focusWidget() == editor.fieldRows->newValueEdits[row]; };
  constexpr int pauseOfAHand = 60;  // milliseconds
  const auto chooseRecord = [&editor](const QString& number, int pause) {
    QTest::mouseClick(editor.recordChoice->numberBox->lineEdit(), Qt::LeftButton);
    sendText(number);
    QTest::qWait(pause);
    sendKey(Qt::Key_Return);
    sendKey(Qt::Key_Return);
  };
  chooseRecord("4", pauseOfAHand);
  EXPECT_TRUE(waitFor([&] { return hasFocus(Price1); }));
  chooseRecord("5", 0);
  EXPECT_TRUE(waitFor([&] { return hasFocus(Description); }));
  QTest::qWait(100);  // a quick hand
  EXPECT_TRUE(hasFocus(Description));
  sendKey(Qt::Key_Return);
  sendKey(Qt::Key_Return);
  EXPECT_TRUE(waitFor([&] { return hasFocus(Price2); }));

  editor.fieldRows->newValueEdits[Description]->setFocus();
  for (const char* const text : {"PANE", "2,20", "3"}) {
    typeOnwards(editor, text);
    QTest::keyClick(editor.focusWidget(), Qt::Key_Return);
  }
  EXPECT_EQ(numberAndNewName(editor), "5 PANE");
  EXPECT_EQ(editor.fieldRows->newValueEdits[Price1]->text(), "2,20");
  EXPECT_EQ(editor.fieldRows->newValueEdits[Price2]->text(), "3");

  for (std::size_t row = 0; row < editor.fieldRows->inputs.size(); ++row)
    QTest::keyClick(editor.focusWidget(), Qt::Key_Return);
  expectBox(desk.text(words::notAvailable));
  typeOnwards(editor, "6");
  expectBox(desk.text(words::notAvailable));
  QTest::keySequence(editor.focusWidget(), QKeySequence::Paste);
  QTest::keyClick(editor.focusWidget(), Qt::Key_Tab);
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newFlagBoxes->boxes.front());
}

// A click on a check box leaves the focus in the number box.
TEST(Editor, SetsAFlagOfTheRecordWhoseNumberIsTyped) {
  constexpr int thirdFlag = 2;
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  const QStringList first = desk.record(departments, 1);
  typeNumber(editor, "9");
  QCheckBox* const flag = editor.fieldRows->newFlagBoxes->boxes[thirdFlag];
  sendClick(*flag, {5, 5});
  EXPECT_TRUE(waitFor([&] { return flag->isChecked() && editor.applyButton->isEnabled(); }));
  click(editor.applyButton);
  EXPECT_EQ(desk.record(departments, 1), first);
  EXPECT_EQ(desk.record(departments, 9)[departmentFlags], QString::number(1 << thirdFlag));
}

// The user corrects a price: he clicks into its box once more, and types.
TEST(Editor, ReplacesANumberThatIsClicked) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  QLineEdit* const price = editor.fieldRows->newValueEdits[Price1];
  for (const char* const text : {"100", "200"}) {
    QTest::mouseClick(editor.fieldRows->newValueEdits[Description], Qt::LeftButton);
    QTest::mouseClick(price, Qt::LeftButton);
    QTest::keyClicks(price, text);
  }
  EXPECT_EQ(price->text(), "200");
}

// The record has opened in its price, but the user types the name first, and then clicks on the price. If he does not
// look, he would otherwise lose the name without a word.
TEST(Editor, RefusesANameBehindWhichThePriceIsClicked) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  QLineEdit* const name = editor.fieldRows->newValueEdits[Description];
  QLineEdit* const price = editor.fieldRows->newValueEdits[Price1];
  const auto clickAndType = [](QLineEdit* box, const char* text) {
    QTest::mouseClick(box, Qt::LeftButton);
    QTest::keyClicks(box, text);
  };
  clickAndType(price, "LATTE");
  clickAndType(price, "2");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  clickAndType(name, "LATTE");
  clickAndType(price, "2");
  EXPECT_EQ(price->text(), "2") << "he corrects both";
}

// The user clicks on the value that he wants to change. He has begun with a name and a price, and goes on with the
// name, but types the price anew.
TEST(Editor, TakesTheNewValueBehindAClickOnTheOldOne) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  const std::vector<QLineEdit*>& oldValues = editor.fieldRows->oldValueEdits;
  const std::vector<QLineEdit*>& newValues = editor.fieldRows->newValueEdits;
  type(newValues[Description], "Pa");
  for (const char* const price : {"2", "4,50"}) {
    QTest::mouseClick(oldValues[Price1], Qt::LeftButton);
    typeOnwards(editor, price);
    QTest::mouseClick(oldValues[Description], Qt::LeftButton);
    typeOnwards(editor, "n");
  }
  EXPECT_EQ(newValues[Description]->text(), "Pann");
  EXPECT_EQ(newValues[Price1]->text(), "4,50");
  QTest::mouseDClick(oldValues[Description], Qt::LeftButton);
  EXPECT_EQ(oldValues[Description]->selectedText(), "ALIMENTARI");
  EXPECT_EQ(editor.focusWidget(), oldValues[Description]) << "he wants to copy the name";
  typeOnwards(editor, "e");
  EXPECT_EQ(newValues[Description]->text(), "Panne");
  QTest::mouseDClick(oldValues[Description], Qt::LeftButton);
  platform::testing::sendComposedLetter(u'\u00e8');
  QCoreApplication::processEvents();
  EXPECT_EQ(oldValues[Description]->text(), "ALIMENTARI");
  EXPECT_EQ(newValues[Description]->text(), QString::fromUtf8("Panne\u00e8"));
}

// The click on the button only chooses the record whose number was typed.
TEST(Editor, SendsNothingWhileTheNumberOfAnotherRecordIsTyped) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  typeNewName(editor, "3", "Pane");
  typeNumber(editor, "4");
  expectBox(desk.text(changesToDepartment) + "3", Reply::No);
  click(editor.applyButton);
  QCoreApplication::processEvents();
  EXPECT_EQ(numberAndNewName(editor), "3 Pane");
  typeNumber(editor, "4");
  expectBox(desk.text(changesToDepartment) + "3", Reply::Yes);
  click(editor.applyButton);
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), desk.record(departments, 4)[Description]);
  EXPECT_EQ(desk.lastSent(departments), "");
}

// The user clicks the button again and types while the register still works on the first click. The program handles
// this input only after the record is shown again.
TEST(Editor, TakesWhatIsTypedWhileItSendsARecordOnce) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  type(editor.fieldRows->newValueEdits[Description], "Pane");
  desk.ecr.forgetCommands();
  const auto clickAndType = [&editor] {
    platform::testing::sendClick(*editor.applyButton, {5, 5});
    platform::testing::sendText("7");
  };
  QObject::connect(&editor, &RecordWindow::recordShown, &editor, clickAndType, Qt::SingleShotConnection);
  click(editor.applyButton);
  QCoreApplication::processEvents();
  const QByteArrayList commands = desk.commands();
  const QByteArray sending = desk.lastSent(departments).first(5);
  EXPECT_EQ(std::ranges::count_if(commands, [&](const QByteArray& each) { return each.startsWith(sending); }), 1);
  EXPECT_EQ(editor.fieldRows->newValueEdits[Description]->text(), "7");
  EXPECT_TRUE(editor.applyButton->isEnabled());
}

// HALO is the highest amount of a department, LALO the lowest.
TEST(Editor, SaysWhyAValueIsRefused) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  type(editor.fieldRows->newValueEdits[Price1], "1.2a");
  type(editor.fieldRows->newValueEdits[Halo], "3.10");
  type(editor.fieldRows->newValueEdits[Lalo], "3,90");
  desk.ecr.forgetCommands();
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  EXPECT_EQ(editor.fieldRows->faultLabels[Price1]->text(), desk.text(reasons::badCharacter) + ": a");
  EXPECT_EQ(editor.fieldRows->faultLabels[Halo]->text(), desk.text(lowestAboveHighest));
  EXPECT_EQ(editor.fieldRows->faultLabels[Lalo]->text(), desk.text(lowestAboveHighest));
  EXPECT_TRUE(desk.ecr.commands().empty()) << "the register was sent something";
}

// The first price is no number. The second one, a blank, is right: it clears the price. The highest amount, HALO, is
// below the lowest, LALO.
TEST(Editor, KeepsAllThatWasTypedAndGoesToTheFirstWrongValue) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  type(editor.fieldRows->newValueEdits[Price1], "1.2a");
  type(editor.fieldRows->newValueEdits[Price2], " ");
  type(editor.fieldRows->newValueEdits[Halo], "3.10");
  type(editor.fieldRows->newValueEdits[Lalo], "3,90");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  EXPECT_EQ(editor.fieldRows->newValueEdits[Price1]->text(), "1.2a");
  EXPECT_EQ(editor.fieldRows->newValueEdits[Price2]->text(), " ");
  EXPECT_EQ(editor.fieldRows->newValueEdits[Halo]->text(), "3.10");
  EXPECT_EQ(editor.fieldRows->newValueEdits[GoodsVat]->text(), "") << "nothing was typed here";
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[Price1]);
  EXPECT_EQ(platform::background(*editor.fieldRows->newValueEdits[Price1]), platform::colours::lightRed);
  QTest::mouseClick(editor.fieldRows->faultLabels[Halo], Qt::LeftButton);
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[Halo]) << "the reason leads to its value";
}

// Only the button sends a record. The Return key does not.
TEST(Editor, SendsAWrongValueOnceItIsCorrectedAndTheButtonPressed) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  QLineEdit* const price = editor.fieldRows->newValueEdits[Price1];
  type(price, "1.2a");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  desk.ecr.forgetCommands();
  type(price, "12");
  EXPECT_EQ(editor.fieldRows->faultLabels[Price1]->text(), "");
  QTest::keyClick(price, Qt::Key_Return);
  EXPECT_TRUE(desk.ecr.commands().empty()) << "the Return key has sent the record";
  click(editor.applyButton);
  EXPECT_EQ(desk.record(departments, 1)[firstPrice], "12");
}

// The register fills the texts of a department up with blanks, in front or behind.
TEST(Editor, TakesAnswersThatAreFilledUpWithBlanks) {
  RegisterDesk desk;
  QStringList department = desk.record(departments, 1);
  department[Description] = "ALIMENTARI  ";
  department[firstPrice] = "   1,00";
  department[vatOfGoods] = " 3";
  department[groupOfDepartment] = "1 ";
  desk.setRecord(departments, 1, department);
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Price1]->text(), "1,00");
  type(editor.fieldRows->newValueEdits[Price2], "2");
  click(editor.applyButton);  // which checks and sends the VAT link " 3" as well
  EXPECT_EQ(desk.record(departments, 1)[secondPrice], "2");
}

// The editor sends the ceiling and the threshold of a promotion even if nobody has changed them, but not their blanks.
TEST(Editor, TakesAPromotionWhoseNumbersAreFilledUpWithBlanks) {
  constexpr int ceiling = 5, threshold = 6;  // places of a promotion's texts on the register
  RegisterDesk desk("VELMORA 360");
  const Address first{.type = 1, .number = 1};
  QStringList promotion = desk.record(promotions, first);
  promotion[ceiling] = "   3";
  promotion[threshold] = " 2 ";
  desk.setRecord(promotions, first, promotion);
  RecordWindow editor(desk.session(), promotions, nullptr);
  editor.show();
  click(editor.applyButton);
  EXPECT_EQ(desk.record(promotions, first)[ceiling], "3");
  EXPECT_EQ(desk.record(promotions, first)[threshold], "2");
}

// A VELMORA 420 has three types with five, four and three promotions. The last one of each is the register's own.
TEST(Editor, OffersThePromotionsOfTheChosenType) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  choose(picker(editor, PromotionType), "3");
  EXPECT_EQ(picker(editor, PromotionNumber)->text(), "1");
  EXPECT_EQ(picker(editor, PromotionNumber)->count(), 2);
}

// A VELMORA 420 has three types with five, four and three promotions.
TEST(Editor, MarksAPromotionThatItsTypeDoesNotHaveUntilAnotherIsChosen) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  choose(picker(editor, PromotionType), "3");
  choose(picker(editor, PromotionNumber), "9");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  EXPECT_TRUE(editor.fieldRows->faultLabels[PromotionNumber]->text().startsWith(desk.text(reasons::outOfRange)));
  EXPECT_EQ(picker(editor, PromotionNumber)->text(), "9");
  EXPECT_EQ(platform::background(*picker(editor, PromotionNumber)), platform::colours::lightRed);
  choose(picker(editor, PromotionNumber), "2");
  click(editor.applyButton);
  EXPECT_EQ(desk.record(departments, 1).mid(promotionPlace, 2), QStringList({"3", "2"})) << "type and promotion";
}

// A VELMORA 420 has three types with five, four and three promotions. The user empties the type before he types
// another.
TEST(Editor, KeepsTheNumberOfAPromotionWhenItsTypeIsTypedAfterIt) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  for (const auto& [number, typeNumber, numberAfter] : {std::tuple{"3", "2", "3"}, {"4", "3", "1"}}) {
    choose(picker(editor, PromotionNumber), number);
    type(picker(editor, PromotionType)->lineEdit(), "\b");
    typeOnwards(editor, typeNumber);
    EXPECT_EQ(picker(editor, PromotionNumber)->text(), numberAfter) << number << " of type " << typeNumber;
  }
}

// A VELMORA 420 has three types with five, four and three promotions. The last one of each is the register's own.
TEST(Editor, GivesAChosenPromotionTheTypeThatTheDepartmentHas) {
  const struct {
    const char* what;
    QStringList typeAndPromotion;  // of the department, before
    int offered;                   // promotions
    const char* chosen;
    const char* itsType;
  } cases[] = {{.what = "a department with promotion 2 of type 3",
                .typeAndPromotion = {"3", "2"},
                .offered = 2,
                .chosen = "1",
                .itsType = "3"},
               {.what = "a department without a promotion, which gets the first type",
                .typeAndPromotion = {"", ""},
                .offered = 4,
                .chosen = "4",
                .itsType = "1"}};
  RegisterDesk desk("VELMORA 420");
  for (const auto& [what, typeAndPromotion, offered, chosen, itsType] : cases) {
    SCOPED_TRACE(what);
    desk.setRecord(departments, 1, desk.record(departments, 1).first(promotionPlace) + typeAndPromotion);
    RecordWindow editor(desk.session(), departments, nullptr);
    editor.show();
    EXPECT_EQ(picker(editor, PromotionType)->text(), "");
    EXPECT_EQ(picker(editor, PromotionNumber)->count(), offered);
    choose(picker(editor, PromotionNumber), chosen);
    EXPECT_EQ(picker(editor, PromotionType)->text(), itsType);
    click(editor.applyButton);
    EXPECT_EQ(desk.record(departments, 1).mid(promotionPlace, 2), QStringList({itsType, chosen}));
  }
}

TEST(Editor, RefusesATypeOfPromotionThatTheRegisterDoesNotHave) {
  RegisterDesk desk("VELMORA 420");  // has three types
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  type(picker(editor, PromotionType)->lineEdit(), "4");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  EXPECT_TRUE(editor.fieldRows->faultLabels[PromotionType]->text().startsWith(desk.text(reasons::outOfRange)));
  EXPECT_EQ(picker(editor, PromotionType)->text(), "4");
}

// Promotions are numbered within their type. When the user enters a type, the editor picks its promotion 1. Department
// 1 has no promotion. After the department was sent, the editor reads and shows it again.
TEST(Editor, PicksTheFirstPromotionOfAnEnteredTypeAlsoAfterTheRecordWasSent) {
  const char* const anyType = "2";
  const char* const firstPromotion = "1";
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  click(editor.applyButton);
  type(picker(editor, PromotionType)->lineEdit(), anyType);
  EXPECT_EQ(picker(editor, PromotionNumber)->text(), firstPromotion);
}

// A department can be linked to a promotion. The program counts a register's promotions when it links to the register.
TEST(Editor, OffersNoPromotionsWhereTheRegisterHasNone) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  EXPECT_TRUE(picker(editor, PromotionType)->isEnabled());
  EXPECT_TRUE(picker(editor, PromotionNumber)->isEnabled());
  desk.session().limits.promotions = {};  // none
  click(editor.applyButton);              // shows the record anew
  EXPECT_FALSE(picker(editor, PromotionType)->isEnabled());
  EXPECT_FALSE(picker(editor, PromotionNumber)->isEnabled());
}

// The register's daily closing is pending, so the link is view-only.
struct DeskWithPendingClosing : RegisterDesk {
  explicit DeskWithPendingClosing(Language language) : RegisterDesk("VELMORA 240", language) {
    viewOnly = true;
    ecr.setMachineState("0111111111111");
    link(ecr);
    EXPECT_TRUE(session().isViewOnly);
  }
};

// HALO is the highest amount of a department.
TEST(Editor, ChangesNothingOnAnItalianRegisterWhoseDailyClosingIsPending) {
  DeskWithPendingClosing desk(Language::Italian);
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), desk.record(departments, 1)[Description]);
  EXPECT_FALSE(editor.fieldRows->newValueEdits[Description]->isEnabled());
  EXPECT_FALSE(editor.fieldRows->newValueEdits[Halo]->isEnabled());
  EXPECT_FALSE(editor.fieldRows->newValueEdits[Price1]->isEnabled());
  EXPECT_FALSE(editor.fieldRows->newFlagBoxes->boxes[0]->isEnabled());
  EXPECT_FALSE(editor.applyButton->isEnabled());
}

// HALO is the highest amount of a department.
TEST(Editor, ChangesOnlyPricesAndFlagsOnARegisterAbroadWhoseDailyClosingIsPending) {
  DeskWithPendingClosing desk(Language::English);
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), desk.record(departments, 1)[Description]);
  EXPECT_FALSE(editor.fieldRows->newValueEdits[Description]->isEnabled());
  EXPECT_FALSE(editor.fieldRows->newValueEdits[Halo]->isEnabled());
  EXPECT_TRUE(editor.fieldRows->newValueEdits[Price1]->isEnabled());
  EXPECT_TRUE(editor.fieldRows->newFlagBoxes->boxes[0]->isEnabled());
  EXPECT_TRUE(editor.applyButton->isEnabled());
}

// While its daily closing is pending, an Italian register takes no changes. A register abroad takes some, such as the
// prices and flags of departments, but none to hour bands, not even to their flags.
TEST(Editor, ChangesNoHourBandsWhileTheDailyClosingIsPending) {
  for (const Language language : {Language::Italian, Language::English}) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    DeskWithPendingClosing desk(language);
    RecordWindow editor(desk.session(), hourBands, nullptr);
    editor.show();
    EXPECT_FALSE(editor.applyButton->isEnabled());
  }
}

// Rows of the payments' editor.
enum PaymentRow { Decimals = 1, Rate = 3, ChangeType };

// Type 1 of the payments is cash: its first form is the shop's own money, and the others are currencies.
TEST(Editor, AsksForARateOnlyWhereAPaymentFormIsACurrency) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  EXPECT_EQ(editor.recordChoice->typeBox->text(), "1");
  EXPECT_FALSE(editor.fieldRows->newValueEdits[Rate]->isVisible()) << "the shop's own money has a rate";
  choose(editor.recordChoice->numberBox, "2");
  EXPECT_TRUE(editor.fieldRows->newValueEdits[Rate]->isVisible()) << "a currency has no rate";
}

// The user types exchange rates, and passes the first form of payment, the shop's own money, which has none. He
// reads that there is no rate.
TEST(Editor, TakesNoTextForAFieldThatTheRecordLacks) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  QLineEdit* const rate = editor.fieldRows->newValueEdits[Rate];
  const auto typeRateOfFirstForm = [&] {
    expectBox(desk.text(words::notAvailable));
    QTest::keyClick(editor.windowHandle(), Qt::Key_3);
    EXPECT_EQ(editor.recordChoice->numberBox->text(), "1");
    EXPECT_FALSE(editor.fieldRows->holdsNewValues()) << "the rate was typed into another field";
  };
  choose(editor.recordChoice->numberBox, "2");
  typeNumber(editor, "1");
  sendClick(*rate, {5, 5});
  EXPECT_TRUE(waitFor([rate] { return !rate->isVisible(); }));
  typeRateOfFirstForm();

  choose(editor.recordChoice->numberBox, "2");
  type(rate, "1.2");
  click(editor.applyButton);
  QTest::keyClick(editor.windowHandle(), Qt::Key_Up);
  typeRateOfFirstForm();
  QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
  typeOnwards(editor, "4");
  EXPECT_EQ(rate->text(), "4");
  rate->clear();
  typeNumber(editor, "1");
  QTest::keyClick(editor.windowHandle(), Qt::Key_Return);
  typeRateOfFirstForm();

  editor.fieldRows->oldValueEdits[Rate]->setFocus();
  expectBox(desk.text(words::notAvailable));
  QTest::keySequence(editor.windowHandle(), QKeySequence::Paste);
}

// In the editor of a currency, the rate stands below the name.
TEST(Editor, GoesToTheNextRowWithTheTabKey) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  const char* const currency = "2";
  choose(editor.recordChoice->numberBox, currency);
  editor.fieldRows->newValueEdits[Description]->setFocus();
  QTest::keyClick(editor.fieldRows->newValueEdits[Description], Qt::Key_Tab);
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[Rate]);
}

// From form 2 on, payments of type 1 are currencies.
TEST(Editor, SendsDecimalsAndRateOfACurrencyAndChangesNothingElse) {
  constexpr int decimalsPlace = 0, ratePlace = 3;  // of a payment's texts on the register
  constexpr int usedTexts = 12;
  const Address currency{.type = 1, .number = 2};
  RegisterDesk desk;
  QStringList expected = desk.record(payments, currency).first(usedTexts);
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "2");
  type(editor.fieldRows->newValueEdits[Decimals], "3");
  type(editor.fieldRows->newValueEdits[Rate], "1.1");
  click(editor.applyButton);
  expected[decimalsPlace] = "3";
  expected[ratePlace] = "1,1";
  EXPECT_EQ(desk.record(payments, currency).first(usedTexts), expected);
}

// The register keeps with a currency in which type of payment it gives change, on a new register in type 1. Nobody sets
// this in the editor. From form 2 on, payments of type 1 are currencies.
TEST(Editor, DoesNotShowTheTypeOfChangeOfACurrency) {
  constexpr int changeTypePlace = 4;  // of a payment's texts on the register
  RegisterDesk desk;
  EXPECT_EQ(desk.record(payments, {.type = 1, .number = 2})[changeTypePlace], "1");
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "2");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[ChangeType]->text(), "");
}

// Payments of type 4 are cards. A new register has five, the first one called CARTA DI CREDITO.
TEST(Editor, FindsPaymentFormsByTheirType) {
  constexpr int cards = 4, descriptionPlace = 2;
  RegisterDesk desk;
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  choose(editor.recordChoice->typeBox, "4");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), "CARTA DI CREDITO");
  EXPECT_EQ(editor.recordChoice->numberBox->count(), 5);
  type(editor.fieldRows->newValueEdits[Description], "VISA");
  click(editor.applyButton);
  EXPECT_EQ(desk.record(payments, {.type = cards, .number = 1})[descriptionPlace], "VISA");
}

// A payment has a type, such as credit (3) or cards (4), and a form within the type.
TEST(Editor, SaysThatAPaymentTypeHasNoFormsAndGoesOnWithAnotherType) {
  constexpr int credit = 3, cards = 4;
  RegisterDesk desk;
  desk.setRecordCount(payments, 0, credit);
  desk.setRecordCount(payments, 5, cards);
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  expectBox(desk.text(typeIsEmpty));
  choose(editor.recordChoice->typeBox, "3");
  EXPECT_EQ(editor.recordChoice->numberBox->text(), "0");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), "");
  EXPECT_FALSE(editor.applyButton->isEnabled());
  choose(editor.recordChoice->typeBox, "4");
  EXPECT_TRUE(editor.applyButton->isEnabled());
}

// Payments of type 4 are cards, in Italian "Carte di credito". The list has a heading, so type 4 is its item 4.
TEST(Editor, ExplainsPaymentTypesInAListThatAClickCloses) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  click(editor.recordChoice->legendButton);
  QListWidget* const legend = editor.recordChoice->legendList;
  EXPECT_EQ(legend->item(4)->text(), "  4 = Carte di credito");
  EXPECT_TRUE(legend->isVisible());
  QTest::mouseClick(legend->viewport(), Qt::LeftButton);
  EXPECT_FALSE(legend->isVisible());
}

// The editor has a second page, which shows the sizes and fields of the database: its format. It begins with type 1 of
// the payments, whose first form is called CONTANTI on a new register.
TEST(Editor, BeginsWithTheFirstRecordAgainAfterALookAtTheFormat) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  choose(editor.recordChoice->typeBox, "4");
  editor.showFormatAction->trigger();
  EXPECT_TRUE(editor.formatPage->isVisible());
  editor.showRecordsAction->trigger();
  EXPECT_EQ(editor.recordChoice->typeBox->text(), "1");
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), "CONTANTI");
}

// The flags of a VAT rate are one number. The first flag counts 1 and says that the rate is programmed. The third one
// counts 4 and stands for something else that the register knows of the rate. The user cannot set the flags.
TEST(Editor, FlagsARateAsProgrammedWhenItSendsIt) {
  constexpr int flagCount = 4;                  // a format number
  constexpr int ratePlace = 1, flagsPlace = 2;  // of a rate's texts on the register; its box has place 1 as well
  constexpr int programmed = 1, known = 4, thirdFlag = 2;
  RegisterDesk desk("VELMORA 4200I", Language::English);
  desk.setFormatNumberAt(vatRates, flagCount, 3);
  desk.setRecord(vatRates, 7, {"RATE 7", "0,00", QString::number(known)});
  RecordWindow editor(desk.session(), vatRates, nullptr);
  editor.show();
  EXPECT_FALSE(editor.fieldRows->newFlagBoxes->boxes.at(thirdFlag)->isEnabled())
      << "the user can set what the register knows";
  choose(editor.recordChoice->numberBox, "7");
  type(editor.fieldRows->newValueEdits[ratePlace], "12.5");
  click(editor.applyButton);
  EXPECT_EQ(desk.record(vatRates, 7)[ratePlace], "12,5");
  EXPECT_EQ(desk.record(vatRates, 7)[flagsPlace], QString::number(programmed + known));
}

// On models for abroad, the last two of the nine rates are the register's own.
TEST(Editor, ChangesNoRateThatIsTheRegistersOwn) {
  RegisterDesk desk("VELMORA 4200I", Language::English);
  RecordWindow editor(desk.session(), vatRates, nullptr);
  editor.show();
  EXPECT_EQ(editor.recordChoice->numberBox->count(), 8) << "the ninth is not even shown";
  choose(editor.recordChoice->numberBox, "8");
  desk.ecr.forgetCommands();
  expectBox(desk.text(rowIsReserved));
  click(editor.applyButton);
  EXPECT_TRUE(desk.ecr.commands().empty()) << "the eighth was sent";
}

// Older registers refuse to tell whether they have departments, which only a transfer must ask, and the format numbers
// that were added later. They do not have the fields for these numbers, such as the stock.
TEST(Editor, ChangesDepartmentsOfARegisterThatRefusesTheLaterFormatNumbers) {
  RegisterDesk desk("VELMORA 420");
  desk.ecr.inject({Fault::Kind::Refuse, questionWhetherThere(departments)});
  desk.ecr.inject({Fault::Kind::Refuse, questionFor(departments, FormatPart::Numbers)});
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  ASSERT_TRUE(editor.isVisible());
  EXPECT_FALSE(editor.fieldRows->newValueEdits[Stock]->isEnabled());
  type(editor.fieldRows->newValueEdits[Price1], "2");
  click(editor.applyButton);
  EXPECT_EQ(desk.record(departments, 1)[firstPrice], "2");
}

// Rows of the PLUs' editor, and places of a PLU's texts on the register.
enum PluRow {
  PluDepartment = 5,
  PluPromotionNumber = 7,
  PluPromotionType = 10,
  PluDiscountType = 12,
  PluDiscountNumber,
  PluMarkUpType,
  PluMarkUpNumber
};
constexpr int pluDepartment = 5, pluPromotionNumber = 7, pluFlags = 8, pluPromotionType = 11, pluDiscountType = 14,
              pluDiscountNumber = 15, pluMarkUpType = 16, pluMarkUpNumber = 17, pluTexts = 18;

// Older registers refuse to tell the format numbers that were added later. They do not have the fields for these
// numbers, such as the type of a discount.
TEST(Editor, ChangesPlusOfARegisterThatRefusesTheLaterFormatNumbers) {
  RegisterDesk desk("VELMORA 420");
  desk.ecr.inject({.command = questionFor(internalPlu, FormatPart::Numbers), .times = questionAndRepetition});
  RecordWindow editor(desk.session(), internalPlu, nullptr);
  editor.show();
  ASSERT_TRUE(editor.isVisible());
  EXPECT_FALSE(picker(editor, PluDiscountType)->isEnabled());
  type(editor.fieldRows->newValueEdits[PluDepartment], "3");
  click(editor.applyButton);
  EXPECT_EQ(desk.record(internalPlu, 1)[pluDepartment], "3");
}

// If descriptions have no length, the editor shows them, but cannot change them. In payments, the caption and the box
// for a new description are grey then. Departments and VAT rates have no such box then.
TEST(Editor, ShowsADescriptionThatCannotBeChanged) {
  RegisterDesk desk("VTAP");
  const struct {
    const Database& database;
    bool hasGreyBox;
  } cases[] = {{departments, false}, {vatRates, false}, {payments, true}};
  for (const auto& [database, hasGreyBox] : cases) {
    SCOPED_TRACE(database.dataFile.abbreviation);
    desk.setDescriptionLength(database, 0);
    RecordWindow editor(desk.session(), database, nullptr);
    editor.show();
    EXPECT_NE(editor.fieldRows->oldValueEdits[Description]->text(), "");
    EXPECT_FALSE(editor.fieldRows->newValueEdits[Description]->isEnabled());
    EXPECT_EQ(editor.fieldRows->newValueEdits[Description]->isVisible(), hasGreyBox);
    EXPECT_EQ(editor.fieldRows->captionLabels[Description]->isEnabled(), !hasGreyBox);
  }
}

// Here, the register has never set up its hour bands, whose descriptions have no length, and has no departments. The
// Italian messages say "database not formatted" and "empty".
TEST(Editor, DoesNotOpenWithoutTheDatabase) {
  RegisterDesk desk;
  desk.setDescriptionLength(hourBands, 0);
  desk.setRecordCount(departments, 0);
  for (const auto& [database, reason] :
       {std::pair(&hourBands, " DB non formattato ! "), std::pair(&departments, "vuoto.\n La finestra")}) {
    SCOPED_TRACE(database->dataFile.abbreviation);
    RecordWindow editor(desk.session(), *database, nullptr);
    const QSignalSpy closed(&editor, &platform::Window::closed);
    expectBox(reason);
    editor.show();
    EXPECT_FALSE(editor.isVisible());
    EXPECT_EQ(closed.size(), 1);
  }
}

// Department 2 in the workspace.
WorkspaceRow rowOfBeverages(const char* flags) {
  constexpr int groupCell = 7;
  QStringList cells(Stock + 1, "");
  cells[Description] = "BEVANDE";
  cells[Price1] = "1,00";
  cells[GoodsVat] = "4";
  cells[groupCell] = "2";
  cells[FlagsCell] = flags;
  return WorkspaceRow(cells, 2);
}

// Form 2 of the payments in the workspace, which is a currency.
WorkspaceRow rowOfDollar() {
  return WorkspaceRow({"DOLLARO", "2", "0", "1,08", "1", "1", "0,00", "0,00", "", "", "", "0"}, 2);
}

// The workspace shows the records of a configuration. Its row 2 is the department BEVANDE here.
TEST(Editor, ShowsARowOfTheWorkspace) {
  const char* const noFlags = "0";
  RegisterDesk desk;
  desk.download(departments);
  desk.session().link().close();
  WorkspaceRow beverages = rowOfBeverages(noFlags);
  RecordWindow editor(desk.session(), departments, nullptr, beverages.toEdit());
  editor.show();
  EXPECT_EQ(editor.recordNameLabel->text(), "Reparto  2");
  EXPECT_EQ(editor.recordChoice, nullptr) << "another department can be chosen";
  EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), "BEVANDE");
}

// The workspace shows the records of a configuration. A change there is not sent to the register.
TEST(Editor, ChangesARowOfTheWorkspaceAndCloses) {
  constexpr int secondFlag = 1;
  const char* const firstAndThirdFlag = "5";
  const char* const allThreeFlags = "7";
  RegisterDesk desk;
  desk.download(departments);
  desk.session().link().close();
  desk.ecr.forgetCommands();
  WorkspaceRow beverages = rowOfBeverages(firstAndThirdFlag);
  RecordWindow editor(desk.session(), departments, nullptr, beverages.toEdit());
  const QSignalSpy changed(&editor, &RecordWindow::recordWrittenToTable);
  editor.show();
  type(editor.fieldRows->newValueEdits[Description], "Vini");
  type(editor.fieldRows->newValueEdits[Price2], "2.50");
  click(editor.fieldRows->newFlagBoxes->boxes[secondFlag]);
  click(editor.applyButton);
  EXPECT_FALSE(editor.isVisible());
  EXPECT_EQ(changed.size(), 1) << "the workspace was not told once";
  beverages.expectOnlyChanged({{Description, "Vini"}, {Price2, "2,50"}, {FlagsCell, allThreeFlags}});
  EXPECT_TRUE(desk.ecr.commands().empty()) << "the register was sent something";
}

// The user notices a mistake and begins again.
TEST(Editor, TakesATypedTextBackWithEscape) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  const auto press = [&editor](Qt::Key key) { QTest::keyClick(editor.windowHandle(), key); };
  type(editor.fieldRows->newValueEdits[Price1], "2");
  type(editor.fieldRows->newValueEdits[Description], "Pnna");
  press(Qt::Key_Backspace);
  typeOnwards(editor, "e");
  press(Qt::Key_Escape);
  typeOnwards(editor, "Pane");
  EXPECT_EQ(numberAndNewName(editor), "1 Pane");
  press(Qt::Key_Escape);
  press(Qt::Key_Escape);
  EXPECT_EQ(editor.fieldRows->newValueEdits[Price1]->text(), "2");
  typeNumber(editor, "7");
  press(Qt::Key_Escape);
  EXPECT_EQ(editor.recordChoice->numberBox->text(), "1");
  for (const DepartmentRow row : {Price1, PromotionNumber}) {  // the number brings its type, which goes with it
    type(editor.fieldRows->newValueEdits[row], "2");
    press(Qt::Key_Escape);
    EXPECT_FALSE(editor.fieldRows->holdsNewValues());
  }
}

// In the workspace, Escape closes the editor of a row when there is no typed text to take back.
TEST(Editor, OfARowIsLeftWithEscape) {
  RegisterDesk desk;
  desk.download(departments);
  desk.session().link().close();
  WorkspaceRow beverages = rowOfBeverages("0");
  RecordWindow editor(desk.session(), departments, nullptr, beverages.toEdit());
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  const auto press = [&editor](Qt::Key key) { QTest::keyClick(editor.windowHandle(), key); };
  type(editor.fieldRows->newValueEdits[Price1], "2");
  type(editor.fieldRows->newValueEdits[Description], "Pnna");
  press(Qt::Key_Escape);
  EXPECT_EQ(editor.fieldRows->newValueEdits[Description]->text(), "");
  expectBox("", Reply::No);  // the price would be lost
  press(Qt::Key_Escape);
  EXPECT_TRUE(editor.isVisible());
  editor.fieldRows->newValueEdits[Price1]->setFocus();
  press(Qt::Key_Escape);
  typeOnwards(editor, "3");
  press(Qt::Key_Backspace);
  press(Qt::Key_Escape);
  EXPECT_FALSE(editor.isVisible());
}

// The workspace shows the records of a configuration. A change there is not sent to the register. What only the
// register uses of a currency, such as the type of payment in which it gives change, stays.
TEST(Editor, ChangesTheRateOfACurrencyInTheWorkspace) {
  RegisterDesk desk;
  desk.download(payments);
  desk.session().link().close();
  desk.ecr.forgetCommands();
  WorkspaceRow dollar = rowOfDollar();
  RecordWindow editor(desk.session(), payments, nullptr, dollar.toEdit());
  editor.show();
  type(editor.fieldRows->newValueEdits[Rate], "1.1");
  click(editor.applyButton);
  dollar.expectOnlyChanged({{Rate, "1,1"}});
  EXPECT_TRUE(desk.ecr.commands().empty()) << "the register was sent something";
}

// The configuration has no file of hour bands.
TEST(Editor, DoesNotOpenForARowOfTheWorkspaceWhoseFileIsMissing) {
  const char* const noInfo = "";
  const char* const noFlags = "0";
  RegisterDesk desk;
  desk.session().link().close();
  WorkspaceRow evening({"SERA", noInfo, noFlags});
  RecordWindow editor(desk.session(), hourBands, nullptr, evening.toEdit());
  expectBox(desk.text(words::databaseFileMissing));
  editor.show();
  EXPECT_FALSE(editor.isVisible());
}

// Promotions are numbered within their type, and a type that is chosen brings its promotion 1.
TEST(Editor, PicksTheFirstPromotionOfAChosenTypeEachTimeItIsOpened) {
  const char* const anyType = "2";
  const char* const firstPromotion = "1";
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), departments, nullptr);
  for (int time = 0; time < 2; ++time) {
    editor.show();
    choose(picker(editor, PromotionType), anyType);
    EXPECT_EQ(picker(editor, PromotionNumber)->text(), firstPromotion);
    expectBox(desk.text(leaveDepartmentAnyway), Reply::Yes);  // the type was not sent
    editor.exitAction->trigger();
    EXPECT_FALSE(editor.isVisible());
  }
}

// "Dati su ECR" says that the data are on the register.
TEST(Editor, TellsWhereItsDataAreAndBeginsAtTheName) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), merchandiseGroups, nullptr);
  editor.show();
  EXPECT_EQ(editor.windowTitle(), "DataBase Gruppi Merceologici -  Dati su ECR");
  EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[Description]);
}

// The editor has a second page, which shows the sizes and fields of the database: its format. This register prints
// capitals only, so it is sent the name in capitals.
TEST(Editor, KeepsWhatIsTypedWhileItsFormatIsLookedUp) {
  constexpr int fourthFlag = 3;
  RegisterDesk desk;
  RecordWindow editor(desk.session(), merchandiseGroups, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "20");
  type(editor.fieldRows->newValueEdits[Description], "Vini");
  editor.showFormatAction->trigger();
  EXPECT_EQ(editor.formatPage->nameLabel->text(), "GRM 1.0") << "the name of the format";
  editor.showRecordsAction->trigger();
  click(editor.fieldRows->newFlagBoxes->boxes[fourthFlag]);
  click(editor.applyButton);
  const QStringList nameAndFlags = desk.record(merchandiseGroups, 20).first(2);
  EXPECT_EQ(nameAndFlags, QStringList({"VINI", QString::number(1 << fourthFlag)}));
}

// Some models have room for 8 characters of a discount's name, others for 18. A VELMORA 240 has ten discounts of the
// first type. The other models have one more than they list here, and keep it for themselves.
TEST(Editor, OffersAModelsDiscountsAndTakesTheirNamesUpToItsLength) {
  const struct {
    const char* model;
    int listed;
    int length;
  } models[] = {{"VELMORA 240", 10, 8}, {"VELMORA 360", 6, 8}, {"VELMORA 150", 6, 18}, {"VELMORA 420", 10, 18}};
  for (const auto& [model, listed, length] : models) {
    SCOPED_TRACE(model);
    RegisterDesk desk(model);
    RecordWindow editor(desk.session(), discounts, nullptr);
    editor.show();
    EXPECT_EQ(editor.recordChoice->numberBox->count(), listed);
    type(editor.fieldRows->newValueEdits[Description], QByteArray(length, 'A'));
    EXPECT_EQ(editor.fieldRows->faultLabels[Description]->text(), "");
    QTest::keyClick(editor.fieldRows->newValueEdits[Description], Qt::Key_A);
    EXPECT_TRUE(editor.fieldRows->faultLabels[Description]->text().contains(QString::number(length)));
  }
}

constexpr const char* modelsWithDiscounts[] = {"VELMORA 240", "VELMORA 360", "VELMORA 150", "VELMORA 420"};
constexpr int discountValue = 1;  // a row of the discounts' editor

// Discounts of type 1 are percentages. The editor begins with the first of them.
TEST(Editor, RefusesADiscountOfMoreThanAHundredPerCent) {
  for (const char* const model : modelsWithDiscounts) {
    SCOPED_TRACE(model);
    RegisterDesk desk(model);
    RecordWindow editor(desk.session(), discounts, nullptr);
    editor.show();
    type(editor.fieldRows->newValueEdits[discountValue], "120");
    desk.ecr.forgetCommands();
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.applyButton);
    EXPECT_TRUE(editor.fieldRows->faultLabels[discountValue]->text().startsWith(desk.text(reasons::outOfRange)));
    EXPECT_TRUE(desk.ecr.commands().empty()) << "the discount was sent";
  }
}

// Discounts of type 3 are amounts of money. On the register, a discount has a name, a value and flags.
TEST(Editor, TakesADiscountOfMoreThanAHundredEuros) {
  const Address firstAmount{.type = 3, .number = 1};
  const char* const flagsAsTheyWere = "1";
  for (const char* const model : modelsWithDiscounts) {
    SCOPED_TRACE(model);
    RegisterDesk desk(model);
    RecordWindow editor(desk.session(), discounts, nullptr);
    editor.show();
    choose(editor.recordChoice->typeBox, "3");
    const QString name = editor.fieldRows->oldValueEdits[Description]->text();
    type(editor.fieldRows->newValueEdits[discountValue], "120");
    click(editor.applyButton);
    EXPECT_EQ(desk.record(discounts, firstAmount).first(3), QStringList({name, "120", flagsAsTheyWere}));
  }
}

// Discounts of type 1 are percentages, those of type 3 are amounts. The editor begins with type 1.
TEST(Editor, AsksBeforeAnotherTypeReplacesChanges) {
  for (const char* const model : modelsWithDiscounts) {
    SCOPED_TRACE(model);
    RegisterDesk desk(model);
    RecordWindow editor(desk.session(), discounts, nullptr);
    editor.show();
    type(editor.fieldRows->newValueEdits[discountValue], "12");
    expectBox(desk.text(words::changesNotSent), Reply::Yes);
    choose(editor.recordChoice->typeBox, "3");
    EXPECT_EQ(editor.recordChoice->typeBox->text(), "3");
    EXPECT_EQ(editor.fieldRows->newValueEdits[discountValue]->text(), "");
  }
}

// A ticket is sent with name, company, value, flags and Info A to D. An empty text leaves the register's as it is.
TEST(Editor, SendsTicketsInCapitalsWithTheirBlanks) {
  enum TicketRow { Name, Company, Value, InfoA, InfoB };
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), tickets, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "5");
  for (const auto& [row, text] :
       {std::pair(Name, "Buono"), {Company, "2"}, {Value, "5.29"}, {InfoA, "a "}, {InfoB, " "}})
    type(editor.fieldRows->newValueEdits[row], text);
  constexpr int thirdFlag = 2;
  click(editor.fieldRows->newFlagBoxes->boxes[thirdFlag]);
  const char* const firstAndThirdFlag = "5";  // the first one was set before
  click(editor.applyButton);
  EXPECT_EQ(desk.lastSent(tickets),
            sendingOf(tickets, 5, {"BUONO", "2", "5,29", firstAndThirdFlag, "A ", " ", "", ""}));
}

// This register has ten companies whose tickets it takes.
TEST(Editor, TellsTheHighestNumberOfATicketsCompany) {
  constexpr int companyRow = 1;
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), tickets, nullptr);
  editor.show();
  EXPECT_TRUE(editor.fieldRows->newValueEdits[companyRow]->toolTip().endsWith(" 10"));
}

// Other editors have a command that shows a second page, with the sizes and fields of the database: its format.
TEST(Editor, HasNoPageForTheFormatOfTickets) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), tickets, nullptr);
  editor.show();
  EXPECT_EQ(editor.showFormatAction, nullptr);
}

// This register has six promotions. The last one is its own.
TEST(Editor, OffersAllPromotionsButTheRegistersOwn) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), promotions, nullptr);
  editor.show();
  EXPECT_EQ(editor.recordChoice->numberBox->count(), 5);
}

// Rows of the promotions' editor.
enum PromotionRow { Descriptor2 = 1, Ceiling = 5, Threshold, TextB = 14 };

// A promotion is sent with four descriptors, its flags, ceiling and threshold, six values and the texts A and B. An
// empty text leaves the register's as it is, and a blank empties it.
TEST(Editor, SendsPromotionsInCapitalsWithTheirBlanks) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), promotions, nullptr);
  editor.show();
  for (const auto& [row, text] : {std::pair(Descriptor2, " "), {Ceiling, "5"}, {Threshold, "4"}, {TextB, "b"}})
    type(editor.fieldRows->newValueEdits[row], text);
  click(editor.applyButton);
  const QStringList fourDescriptors{"", " ", "", ""}, flagsAsTheyWere{"1"}, ceilingAndThreshold{"5", "4"};
  const QStringList sixValues(6, ""), textsAAndB{"", "B"};
  EXPECT_EQ(desk.lastSent(promotions),
            sendingOf(promotions, {.type = 1, .number = 1},
                      fourDescriptors + flagsAsTheyWere + ceilingAndThreshold + sixValues + textsAAndB));
}

// A new register's first promotion has the ceiling 3 and the threshold 2.
TEST(Editor, WantsTheCeilingOfAPromotionAboveItsThreshold) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow editor(desk.session(), promotions, nullptr);
  editor.show();
  type(editor.fieldRows->newValueEdits[Threshold], "4");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  EXPECT_EQ(editor.fieldRows->faultLabels[Ceiling]->text(), desk.text(ceilingTooLow));
}

struct NewPlu {
  const char* number;
  const char* name;
  const char* department;
};
void typeNewPlu(RecordWindow& editor, const NewPlu& plu) {
  typeNewName(editor, plu.number, plu.name);
  type(editor.fieldRows->newValueEdits[PluDepartment], plu.department);
}

// PLU 6 is unused, so it has no department yet. Blanks in front of its name belong to the name, those behind it do not.
TEST(Editor, SendsANewPluOnlyWithItsDepartment) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), internalPlu, nullptr);
  editor.show();
  typeNewName(editor, "6", " Vino ");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  EXPECT_TRUE(editor.fieldRows->faultLabels[PluDepartment]->text().startsWith(desk.text(reasons::outOfRange)));
  EXPECT_EQ(desk.lastSent(internalPlu), "");
  type(editor.fieldRows->newValueEdits[PluDepartment], "2");
  click(editor.applyButton);
  EXPECT_TRUE(desk.lastSent(internalPlu).startsWith(sendingOf(internalPlu, 6, {" Vino"})));
}

// Each of the three links has a type, such as "percentage", and a number within the type. An empty
// text leaves the register's as it is. PLU 6 is unused, so it has no flags.
TEST(Editor, LinksAPluToPromotionDiscountAndMarkUp) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), internalPlu, nullptr);
  editor.show();
  typeNewPlu(editor, {.number = "6", .name = "Vino", .department = "2"});
  for (const auto& [row, number] : {std::pair(PluPromotionType, "2"),
                                    {PluPromotionNumber, "3"},
                                    {PluDiscountType, "3"},
                                    {PluDiscountNumber, "4"},
                                    {PluMarkUpType, "2"},
                                    {PluMarkUpNumber, "7"}})
    choose(picker(editor, row), number);
  click(editor.applyButton);

  QStringList plu(pluTexts, "");
  plu[Description] = "Vino";
  plu[pluDepartment] = "2";
  plu[pluFlags] = "0";
  plu[pluPromotionType] = "2";
  plu[pluPromotionNumber] = "3";
  plu[pluDiscountType] = "3";
  plu[pluDiscountNumber] = "4";
  plu[pluMarkUpType] = "2";
  plu[pluMarkUpNumber] = "7";
  EXPECT_EQ(desk.lastSent(internalPlu), sendingOf(internalPlu, 6, plu));
}

// A link has a type, such as "percentage", and a number within the type. Whoever chooses only one of
// them gets the first of the other. This register has five discounts of type 3. Type 2 is its first one for mark-ups.
TEST(Editor, CompletesALinkOfWhichOnlyHalfIsChosen) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), internalPlu, nullptr);
  editor.show();
  ASSERT_EQ(picker(editor, PluDiscountType)->itemText(1), "3 - Valore");
  choose(picker(editor, PluDiscountType), "3 - Valore");
  EXPECT_EQ(picker(editor, PluDiscountNumber)->count(), 5) << "the numbers of type 3";
  EXPECT_EQ(picker(editor, PluDiscountNumber)->text(), "1");
  choose(picker(editor, PluMarkUpNumber), "7");
  EXPECT_EQ(picker(editor, PluMarkUpType)->text(), "2 - Percentuale");
  click(editor.applyButton);
  EXPECT_EQ(desk.record(internalPlu, 1).mid(pluDiscountType, 4), QStringList({"3", "1", "2", "7"}));
}

// The user changes the same link of one PLU after the other. The arrow key behind a record that was sent leads to the
// next one. Elsewhere it chooses a type from the list.
TEST(Editor, LeadsToTheNextRecordOfAListOfLinks) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), internalPlu, nullptr);
  editor.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor));
  platform::ChoiceBox* const typeOfDiscount = picker(editor, PluDiscountType);
  QTest::mouseClick(typeOfDiscount->lineEdit(), Qt::LeftButton);
  for (const char* const number : {"1", "2"}) {
    EXPECT_EQ(editor.recordChoice->numberBox->text(), number);
    typeOnwards(editor, "3");
    click(editor.applyButton);
    EXPECT_EQ(desk.record(internalPlu, QString(number).toInt())[pluDiscountType], "3");
    QTest::keyClick(editor.windowHandle(), Qt::Key_CapsLock);
    QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
  }
  EXPECT_EQ(editor.recordChoice->numberBox->text(), "3");
  QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
  EXPECT_EQ(typeOfDiscount->text(), typeOfDiscount->itemText(0));
  click(editor.applyButton);
  QTest::mouseClick(typeOfDiscount->lineEdit(), Qt::LeftButton);
  QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
  EXPECT_EQ(typeOfDiscount->text(), typeOfDiscount->itemText(0)) << "he has clicked into the list to choose";
  EXPECT_EQ(editor.recordChoice->numberBox->text(), "3");
}

// A mark-up has a number and a type. The user chooses only the number, and the editor adds the type, which must be sent
// again as well.
TEST(Editor, SendsARefusedPluAgainAsItWasTypedAndReadsItBack) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), internalPlu, nullptr);
  editor.show();
  typeNewPlu(editor, {.number = "6", .name = "Vino", .department = "2"});
  choose(picker(editor, PluMarkUpNumber), "7");
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(internalPlu, 6)});
  expectBox("Invio NON eseguito !  Err=5");  // not sent
  click(editor.applyButton);
  const QByteArray refused = desk.lastSent(internalPlu);
  desk.ecr.forgetCommands();
  click(editor.applyButton);
  constexpr int openingQuestions = 3;  // whether this is still the same shop's register
  EXPECT_EQ(desk.commands().mid(openingQuestions), QByteArrayList({refused, commandReadingRecord(internalPlu, 6)}));
}

// Discount and mark-up have a type, such as "percentage", and a number within the type each. One blank
// clears a type, and the number goes with it.
TEST(Editor, ChangesAPlusDiscountWhileItRemovesTheMarkUp) {
  RegisterDesk desk("VELMORA 420");
  const QStringList discount{"3", "1"}, markUp{"2", "7"};
  desk.setRecord(internalPlu, 1, desk.record(internalPlu, 1).first(pluDiscountType) + discount + markUp);
  RecordWindow editor(desk.session(), internalPlu, nullptr);
  editor.show();
  choose(picker(editor, PluDiscountNumber), "4");
  type(picker(editor, PluMarkUpType)->lineEdit(), " ");
  click(editor.applyButton);
  const QStringList discount4OfType3{"3", "4"}, noMarkUp{"0", "0"};
  EXPECT_EQ(desk.record(internalPlu, 1).mid(pluDiscountType, 4), discount4OfType3 + noMarkUp);
}

// Of the four types, 1 and 3 are discounts, and 2 and 4 are mark-ups.
TEST(Editor, RefusesATypeOfDiscountThatIsAMarkUp) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), internalPlu, nullptr);
  editor.show();
  choose(picker(editor, PluDiscountType), "2");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.applyButton);
  EXPECT_TRUE(editor.fieldRows->faultLabels[PluDiscountType]->text().startsWith(desk.text(reasons::outOfRange)));
}

// The user chooses a discount for PLU 2, does not send it, and goes on to PLU 1.
TEST(Editor, ShowsNothingOfADiscountThatWasChosenForTheFormerPlu) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), internalPlu, nullptr);
  editor.show();
  choose(editor.recordChoice->numberBox, "2");
  choose(picker(editor, PluDiscountType), "2");
  expectBox(desk.text(words::changesNotSent), Reply::Yes);
  choose(editor.recordChoice->numberBox, "1");
  EXPECT_EQ(picker(editor, PluDiscountType)->text(), "");
  EXPECT_EQ(picker(editor, PluDiscountNumber)->text(), "");
}

// The `reason` of each case says what is wrong with the register. The last discount and the last promotion of each type
// are the register's own, so a type with a single record has nothing to edit.
TEST(Editor, SaysWhyThereIsNothingToEdit) {
  constexpr auto isMissingOrEmpty = "Database non presente o vuoto";
  const struct {
    const char* reason;
    const Database& database;
    void (*prepare)(RegisterDesk& desk);
    QString message;
  } cases[] = {
      {"no length of a name", merchandiseGroups,
       [](RegisterDesk& desk) { desk.setDescriptionLength(merchandiseGroups, 0); }, isMissingOrEmpty},
      {"no PLUs", internalPlu, [](RegisterDesk& desk) { desk.setRecordCount(internalPlu, 0); }, isMissingOrEmpty},
      {"no length of a name", tickets, [](RegisterDesk& desk) { desk.setDescriptionLength(tickets, 0); },
       " DB non formattato ! "},
      {"a type that has only the register's own promotion", promotions,
       [](RegisterDesk& desk) { desk.setRecordCount(promotions, 1, 2); }, isMissingOrEmpty},
      {"no such database", promotions,
       [](RegisterDesk& desk) {
         desk.ecr.inject({.command = questionWhetherThere(promotions), .value = devices::Answer::NoSuchThing});
       },
       "non presente sull'ECR"},
      {"a format whose name is refused", promotions,
       [](RegisterDesk& desk) {
         desk.setRecordCount(promotions, 4, 2);  // so that type 2 has promotions to edit again
         desk.ecr.inject({.command = questionFor(promotions, FormatPart::Name), .times = questionAndRepetition});
       },
       isMissingOrEmpty},
      {"only the register's own discounts", discounts,
       [](RegisterDesk& desk) {
         for (int discountType = 1; discountType <= 4; ++discountType)
           desk.setRecordCount(discounts, 1, discountType);
       },
       isMissingOrEmpty},
      {"a line that drops", tickets,
       [](RegisterDesk& desk) {
         desk.ecr.inject({Fault::Kind::DropLine, questionWhetherThere(tickets)});
       },
       "999 ("},  // the code of a dropped line, with its meaning
  };
  RegisterDesk desk("VELMORA 420");
  for (const auto& [reason, database, prepare, message] : cases) {
    prepare(desk);
    RecordWindow editor(desk.session(), database, nullptr);
    expectBox(message);
    editor.show();
    EXPECT_FALSE(editor.isVisible()) << database.dataFile.abbreviation << ": " << reason;
  }
}

// Texts that are easily changed on their way, such as very long ones, are typed into every box. The editor marks the
// boxes whose texts it refuses. These boxes are cleared, and the others are sent. What the editor reads back must be
// what was typed.
TEST(Editor, SendsWhatIsTypedAsItStandsOrMarksItAsWrong) {
  RegisterDesk desk("VELMORA 420");
  for (const Database* database : {&departments, &payments, &vatRates, &hourBands, &merchandiseGroups, &discounts,
                                   &tickets, &internalPlu, &promotions, &operators, &customerAccounts}) {
    for (const QString& text : awkwardTexts) {
      SCOPED_TRACE(std::string(database->dataFile.abbreviation) + ' ' + text.left(3).toStdString());
      const PatientUser user;  // closes the boxes
      RecordWindow editor(desk.session(), *database, nullptr);
      editor.show();
      const Typed typed = typeEverywhere(editor, text);
      EXPECT_FALSE(typed.empty());
      const Typed sent = sendUnmarked(editor, typed, user);
      expectRead(editor, sent);
      editor.closeWithoutAsking();
    }
  }
}

// The workspace shows the records of a configuration. An empty box of the editor leaves a value alone, and one blank
// clears it. Some fields are empty then, others have a 0.
TEST(Editor, ClearsACellOfTheWorkspaceForOneBlank) {
  enum TicketRow { Name, InfoA = 3 };
  constexpr int firstValue = 7;
  WorkspaceRow currency = rowOfDollar();
  WorkspaceRow ticket({"BUONO", "2", "0,50", "A", "B", "", "", "5"});
  WorkspaceRow promotion({"UNO", "DUE", "TRE", "", "1", "3", "2", "7", "", "", "", "", "", "", ""});
  const struct {
    const Database& database;
    WorkspaceRow& row;
    std::vector<std::pair<int, QString>> cleared;  // cells, and what stands in them then
  } cases[] = {{payments, currency, {{Name, ""}}},
               {tickets, ticket, {{Name, ""}, {InfoA, "0"}}},
               {promotions, promotion, {{Descriptor2, ""}, {Threshold, "0"}, {firstValue, ""}}}};
  RegisterDesk desk("VELMORA 360");
  for (const auto& [database, row, cleared] : cases) {
    SCOPED_TRACE(database.dataFile.abbreviation);
    desk.download(database);
    desk.ecr.forgetCommands();
    RecordWindow editor(desk.session(), database, nullptr, row.toEdit());
    editor.show();
    for (const auto& [cell, text] : cleared)
      type(editor.fieldRows->newValueEdits[std::size_t(cell)], " ");
    click(editor.applyButton);
    row.expectOnlyChanged(cleared);
    EXPECT_TRUE(desk.ecr.commands().empty()) << "the register was sent something";
  }
}

// One blank empties a text.
TEST(Editor, EmptiesANameOnTheRegister) {
  RegisterDesk desk("VELMORA 420");
  for (const Database* database : {&payments, &vatRates, &hourBands, &merchandiseGroups, &discounts, &operators,
                                   &customerAccounts, &promotions, &tickets}) {
    SCOPED_TRACE(database->dataFile.abbreviation);
    RecordWindow editor(desk.session(), *database, nullptr);
    editor.show();
    ASSERT_NE(editor.fieldRows->oldValueEdits[Description]->text(), "");
    type(editor.fieldRows->newValueEdits[Description], " ");
    click(editor.applyButton);
    EXPECT_EQ(editor.fieldRows->oldValueEdits[Description]->text(), "");
  }
}

// One blank empties a text of most records. Departments and PLUs must have a name, and departments a VAT rate, so there
// a blank changes nothing. The editor sends the record all the same, and a green lamp says that the register has
// accepted it. An Italian program would refuse a blank for the VAT rate.
TEST(Editor, LeavesADepartmentOrPluAsItIsForOneBlank) {
  RegisterDesk desk("VELMORA 420", Language::German);
  for (const Database* database : {&departments, &internalPlu}) {
    SCOPED_TRACE(database->dataFile.abbreviation);
    const QStringList before = desk.record(*database, 1);
    RecordWindow editor(desk.session(), *database, nullptr);
    editor.show();
    type(editor.fieldRows->newValueEdits[Description], " ");
    if (database == &departments)
      type(editor.fieldRows->newValueEdits[GoodsVat], " ");
    click(editor.applyButton);
    EXPECT_EQ(editor.deliveryLamp->colour(), platform::colours::lightGreen);
    EXPECT_EQ(desk.record(*database, 1), before);
  }
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(Editor, FitsTheScreenInEveryLanguage) {
  const struct {
    const Database& database;
    const char* name;
  } editors[] = {{departments, "departments"}, {payments, "payments"},        {vatRates, "vat"},
                 {hourBands, "hours"},         {merchandiseGroups, "groups"}, {discounts, "discounts"},
                 {tickets, "tickets"},         {internalPlu, "plus"},         {promotions, "promotions"}};
  for (const Language language : common::languages) {
    RegisterDesk desk("VELMORA 420", language);
    const QString code = common::languageCode(language);
    for (const auto& [database, name] : editors) {
      RecordWindow editor(desk.session(), database, nullptr);
      editor.show();
      savePicture(editor, QString("editor-") + name, code);
      if (&database == &payments) {  // also has a list of its types
        click(editor.recordChoice->legendButton);
        savePicture(editor, "editor-legend", code);
      }
      if (editor.showFormatAction != nullptr && &database != &vatRates) {  // also has a page for its format
        editor.showFormatAction->trigger();
        savePicture(editor, QString("editor-format-") + name, code);
      }
    }
  }
}

// A PLU can have 16 flags at most. savePicture() fails if a window does not fit a small screen or its controls do not
// fit the window.
TEST(Editor, FitsTheScreenWithAllFlagsInEveryLanguage) {
  constexpr int flagCount = 8, mostFlags = 16;  // a format number, and its highest value
  for (const Language language : common::languages) {
    RegisterDesk desk("VELMORA 420", language);
    desk.setFormatNumberAt(internalPlu, flagCount, mostFlags);
    RecordWindow editor(desk.session(), internalPlu, nullptr);
    editor.show();
    savePicture(editor, "editor-all-flags", common::languageCode(language));
  }
}

// A department can have 16 flags at most. savePicture() fails if a window does not fit a small screen or its controls
// do not fit the window.
TEST(Editor, FitsTheScreenWithAllFlagsAndReasonsForRefusalInEveryLanguage) {
  constexpr int flagCount = 8, mostFlags = 16;  // a format number, and its highest value
  for (const Language language : common::languages) {
    RegisterDesk desk("VELMORA 420", language);
    desk.setFormatNumberAt(departments, flagCount, mostFlags);
    RecordWindow editor(desk.session(), departments, nullptr);
    editor.show();
    desk.session().limits.minDescriptionLengths[db::Departments] = 10;
    type(editor.fieldRows->newValueEdits[Description], "VINI");  // too short
    type(editor.fieldRows->newValueEdits[Price1], "12a");        // no number
    type(editor.fieldRows->newValueEdits[GoodsVat], "12");       // no such VAT rate
    type(editor.fieldRows->newValueEdits[Halo], "3,10");         // the highest amount, below the lowest
    type(editor.fieldRows->newValueEdits[Lalo], "3,90");
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.applyButton);
    savePicture(editor, "editor-refused", common::languageCode(language));
  }
}

}  // namespace

#include <QSignalSpy>
#include <QTest>

#include "configurator/core/limits.h"
#include "configurator/databases/editor/recordwindow.h"
#include "configurator/databases/engine/transfers.h"
#include "configurator/databases/tests/handling.h"
#include "configurator/databases/tests/registerdesk.h"
#include "configurator/databases/tests/typing.h"
#include "devices/calls.h"

namespace {

using namespace configurator;
using common::Language;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::savePicture;
using simulator::Register;
using Fault = Register::Fault;

// Rows, as in the departments' editor.
enum DepartmentRow {
  Description,
  Price1,
  Price2,
  GoodsVat = 5,
  ServicesVat,
  Halo = 8,
  Lalo,
  PromotionForm,
  PromotionKind,
  Stock = 18
};

platform::ChoiceBox* picker(const RecordWindow& editor, std::size_t row) {
  return qobject_cast<platform::ChoiceBox*>(editor.rows->inputs[row]->control);
}

QByteArray request(const char* operation, const char* type, const char* record) {
  return devices::encodeCall({"NDB", "Request", QString(operation).left(2), operation, type, record});
}

TEST(Editor, SendsWhatIsTypedAndShowsWhatTheRegisterHas) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  EXPECT_EQ(editor.choice->Combo2->count(), 50);
  EXPECT_EQ(editor.rows->Text1[Description]->text(), "ALIMENTARI");
  EXPECT_FALSE(editor.rows->Text2[ServicesVat]->isEnabled());  // not kept by this register
  EXPECT_EQ(editor.rows->Text2[13], nullptr);

  choose(editor.choice->Combo2, "2");
  EXPECT_EQ(editor.choice->Combo2->text(), "2");
  type(editor.rows->Text2[Description], "Vini");
  type(editor.rows->Text2[Price1], "1.50");
  click(editor.rows->Check2->boxes[2]);
  click(editor.Command3);
  const QStringList record = desk.ecr.record(32, 0, 2);
  EXPECT_EQ(record.mid(0, 2), QStringList({"VINI", "1,50"}));
  EXPECT_EQ(record[5], "4");  // what was not typed
  EXPECT_EQ(record[8], "4");
  EXPECT_EQ(editor.rows->Text1[Description]->text(), "VINI");
  EXPECT_EQ(editor.rows->Text2[Description]->text(), "");
  EXPECT_TRUE(editor.rows->Check1->boxes[2]->isChecked() && editor.rows->Check2->boxes[2]->isChecked());
  EXPECT_EQ(editor.Shape1->colour(), platform::colours::lightGreen);
  EXPECT_TRUE(desk.session().hasSent);
}

TEST(Editor, KeepsWhatWasTypedWhenTheRegisterRefusesIt) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), hourBands, nullptr);
  editor.show();
  type(editor.rows->Text2[Description], "NOTTE");
  desk.ecr.inject({Fault::Kind::Refuse, request("3620", "0", "1"), 5});
  expectBox(desk.text(Text{540}) + " 5");
  click(editor.Command3);
  EXPECT_EQ(editor.rows->Text2[Description]->text(), "NOTTE");
  EXPECT_EQ(editor.rows->Text1[Description]->text(), "MATTINA");
  EXPECT_EQ(editor.Shape1->colour(), platform::colours::lightRed);

  EXPECT_EQ(editor.Label1->text(), "ON");

  desk.ecr.inject({Fault::Kind::DropLine, request("3620", "0", "1")});
  expectBox(desk.text(Text{1226}) + "999 (");
  click(editor.Command3);
  EXPECT_EQ(editor.Label1->text(), "OFF");
  EXPECT_EQ(editor.rows->Text2[Description]->text(), "NOTTE");
  click(editor.Command3);
  EXPECT_EQ(editor.Label1->text(), "ON");
  EXPECT_EQ(editor.rows->Text1[Description]->text(), "NOTTE");
}

TEST(Editor, SendsNothingToARegisterThatWasFormattedAnew) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), hourBands, nullptr);
  editor.show();
  type(editor.rows->Text2[Description], "NOTTE");
  desk.ecr.dropLines();
  desk.ecr.setFormat(36, 2, desk.ecr.format(36, 2) - 1);
  const QStringList before = desk.ecr.dump();
  for (int press = 0; press < 2; ++press) {
    expectBox(" 997 (");
    click(editor.Command3);
  }
  EXPECT_EQ(desk.ecr.dump(), before);
  EXPECT_EQ(editor.rows->Text2[Description]->text(), "NOTTE");
}

TEST(Editor, ShowsNoOtherRecordAfterARefusedRead) {
  RegisterDesk desk;
  desk.ecr.setRecord(32, 0, 1, {"ALIMENTARI", "1,00", "", "", "", "3", "", "", "5"});
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  desk.ecr.inject({Fault::Kind::Refuse, "$3213!0 !2", 5});
  expectBox("Errore in fase di lettura (REPARTI)= 5\n\n   " + desk.text(Text{1033}));
  choose(editor.choice->Combo2, "2");
  EXPECT_EQ(editor.rows->Text1[Description]->text() + editor.rows->Text1[GoodsVat]->text(), "");
  EXPECT_FALSE(editor.rows->Check1->boxes[0]->isChecked() || editor.rows->Check2->boxes[0]->isChecked());
  EXPECT_FALSE(editor.Command3->isEnabled());
  choose(editor.choice->Combo2, "3");
  EXPECT_EQ(editor.rows->Text1[Description]->text(), "PANE");
  EXPECT_TRUE(editor.Command3->isEnabled());
}

TEST(Editor, AsksBeforeChangesAreLost) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  expectBox(desk.text(Text{537}));
  choose(editor.choice->Combo2, "51");
  EXPECT_EQ(editor.choice->Combo2->text(), "1");

  const QString question = desk.text(Text{840}) + "1" + desk.text(Text{841});
  QTest::mouseClick(editor.rows->Text2[Price1], Qt::LeftButton);
  choose(editor.choice->Combo2, "1");  // nothing would be lost
  type(editor.rows->Text2[Price1], "2");
  expectBox(question, Reply::No);
  choose(editor.choice->Combo2, "4");
  const auto goOnAfter = [&](const char* number) {
    QLineEdit* const box = editor.choice->Combo2->lineEdit();
    type(box, " ");
    QTest::keyClick(box, Qt::Key_Backspace);
    QTest::keyClicks(box, number);
    Q_EMIT box->editingFinished();  // as when another window comes to the front
    QCoreApplication::processEvents();
    EXPECT_EQ(box->text().toStdString(), number);
    QTest::keyClick(box, Qt::Key_Tab);
    QCoreApplication::processEvents();
  };
  expectBox(question, Reply::No);
  goOnAfter("4");
  goOnAfter("");
  expectBox(question, Reply::No);
  editor.close();
  EXPECT_TRUE(editor.isVisible());
  EXPECT_EQ(editor.choice->Combo2->text(), "1");
  EXPECT_EQ(editor.rows->Text2[Price1]->text(), "2");
  expectBox(question, Reply::Yes);
  choose(editor.choice->Combo2, "4");
  EXPECT_EQ(editor.rows->Text1[Description]->text(), "ORTOFRUTTA");
  EXPECT_EQ(editor.rows->Text2[Price1]->text(), "");
  goOnAfter("3");
  EXPECT_EQ(editor.rows->Text1[Description]->text(), "PANE");
}

TEST(Editor, GivesTheRecordTheLettersThatAreTypedAfterItsNumber) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  platform::ChoiceBox* const number = editor.choice->Combo2;
  const QLineEdit* const description = editor.rows->Text2[Description];
  const auto type = [&editor](const char* text) {
    for (const char* key = text; *key != 0; ++key)
      QTest::keyClick(editor.focusWidget(), *key);
    QCoreApplication::processEvents();
  };
  const auto expect = [&](const char* chosen, const char* typed) {
    EXPECT_EQ(number->text(), chosen);
    EXPECT_EQ(description->text(), typed);
  };
  number->setFocus();
  number->lineEdit()->selectAll();
  for (const char* page : {"2", "26"}) {  // by numbers alone
    type(page);
    QTest::keyClick(number, Qt::Key_Return);
    expect(page, "");
  }
  type("Brezel");
  expect("26", "Brezel");
  EXPECT_EQ(editor.focusWidget(), description);

  for (const int clicked : {0, 1, 2}) {  // into the number of this record: nothing is read again, or asked
    number->setFocus();
    number->lineEdit()->setCursorPosition(clicked);
    type("n");
  }
  expect("26", "Brezelnnn");

  number->setFocus();
  number->lineEdit()->selectAll();
  expectBox(desk.text(Text{840}) + "26", Reply::No);
  type("3P");
  expect("26", "Brezelnnn");
  expectBox(desk.text(Text{840}) + "26", Reply::Yes);
  type("3Pane");
  expect("3", "Pane");
}

TEST(Editor, SaysWhyAValueIsRefused) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  type(editor.rows->Text2[Price1], "1.2a");
  type(editor.rows->Text2[Price2], " ");
  type(editor.rows->Text2[Halo], "3.10");
  type(editor.rows->Text2[Lalo], "3,90");
  desk.ecr.forgetCommands();
  expectBox(desk.text(Text{538}));
  click(editor.Command3);
  EXPECT_TRUE(desk.ecr.commands().empty());
  EXPECT_EQ(editor.rows->Text4[Price1]->text(), desk.text(Text{706}));
  EXPECT_EQ(editor.rows->Text4[Halo]->text(), desk.text(Text{844}));
  EXPECT_EQ(editor.rows->Text4[Lalo]->text(), desk.text(Text{844}));
  EXPECT_EQ(editor.focusWidget(), editor.rows->Text2[Price1]);
  EXPECT_EQ(platform::background(*editor.rows->Text2[Price1]), platform::colours::lightRed);
  for (const auto& [row, shown] : {std::pair(Price1, "1.2a"), {Price2, " "}, {Halo, "3.10"}, {GoodsVat, ""}})
    EXPECT_EQ(editor.rows->Text2[row]->text(), shown) << row;

  type(editor.rows->Text2[Price1], "12");
  EXPECT_EQ(editor.rows->Text4[Price1]->text(), "");
  type(editor.rows->Text2[Lalo], "3");
  QTest::keyClick(editor.rows->Text2[Lalo], Qt::Key_Return);
  EXPECT_TRUE(desk.ecr.commands().empty());
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(32, 0, 1)[1], "12");
}

TEST(Editor, TakesAnswersThatAreFilledUpWithBlanks) {
  RegisterDesk desk;
  desk.ecr.setRecord(32, 0, 1, {"ALIMENTARI  ", "   1,00", "", "", "", " 3", "", "1 "});
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  EXPECT_EQ(editor.rows->Text1[Price1]->text(), "1,00");
  type(editor.rows->Text2[Price2], "2");
  click(editor.Command3);  // with the VAT link as it was read
  EXPECT_EQ(desk.ecr.record(32, 0, 1)[2], "2");
}

TEST(Editor, TakesAPromotionWhoseNumbersAreFilledUpWithBlanks) {
  RegisterDesk desk("VELMORA 360");
  desk.ecr.setRecord(40, 1, 1, {"TRE", "", "", "", "1", "   3", " 2 "});
  RecordWindow promotion(desk.session(), promotions, nullptr);
  promotion.show();
  click(promotion.Command3);
  EXPECT_EQ(desk.ecr.record(40, 1, 1).mid(5, 2), QStringList({"3", "2"}));
}

TEST(Editor, PicksPromotionsOfTheRegister) {
  RegisterDesk desk("VELMORA 420");  // three forms with five, four and three promotions
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  choose(picker(editor, PromotionForm), "3");
  EXPECT_EQ(picker(editor, PromotionKind)->text(), "1");
  EXPECT_EQ(picker(editor, PromotionKind)->count(), 2);  // the last one is the register's own
  choose(picker(editor, PromotionKind), "9");
  expectBox(desk.text(Text{538}));
  click(editor.Command3);
  EXPECT_TRUE(editor.rows->Text4[PromotionKind]->text().startsWith(desk.text(Text{843})));
  EXPECT_EQ(picker(editor, PromotionKind)->text(), "9");
  EXPECT_EQ(platform::background(*picker(editor, PromotionKind)), platform::colours::lightRed);
  choose(picker(editor, PromotionKind), "2");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(32, 0, 1).mid(11, 2), QStringList({"3", "2"}));

  // A kind alone is one of the form that the department has.
  EXPECT_EQ(picker(editor, PromotionForm)->text(), "");
  EXPECT_EQ(picker(editor, PromotionKind)->count(), 2);
  choose(picker(editor, PromotionKind), "1");
  EXPECT_EQ(picker(editor, PromotionForm)->text(), "3");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(32, 0, 1).mid(11, 2), QStringList({"3", "1"}));
  choose(editor.choice->Combo2, "2");  // which has none
  EXPECT_EQ(picker(editor, PromotionKind)->count(), 4);
  choose(picker(editor, PromotionKind), "4");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(32, 0, 2).mid(11, 2), QStringList({"1", "4"}));

  type(picker(editor, PromotionForm)->lineEdit(), "2");  // follows the form after a save too
  EXPECT_EQ(picker(editor, PromotionKind)->text(), "1");
  type(picker(editor, PromotionForm)->lineEdit(), "4");
  expectBox(desk.text(Text{538}));
  click(editor.Command3);
  EXPECT_TRUE(editor.rows->Text4[PromotionForm]->text().startsWith(desk.text(Text{843})));
  EXPECT_EQ(picker(editor, PromotionForm)->text(), "4");

  desk.session().limits.promotions = {};
  click(editor.Command3);
  EXPECT_FALSE(picker(editor, PromotionForm)->isEnabled() || picker(editor, PromotionKind)->isEnabled());
}

TEST(Editor, ChangesLittleOverAViewOnlyLink) {
  for (const Language language : {Language::Italian, Language::English}) {
    RegisterDesk desk("VELMORA 240", language);
    desk.viewOnly = true;
    desk.ecr.setState("0111111111111");
    desk.link(desk.ecr);
    ASSERT_TRUE(desk.session().viewOnly);
    const bool abroad = language != Language::Italian;
    RecordWindow editor(desk.session(), departments, nullptr);
    editor.show();
    EXPECT_EQ(editor.rows->Text1[Description]->text(), "ALIMENTARI");
    EXPECT_FALSE(editor.rows->Text2[Description]->isEnabled() || editor.rows->Text2[Halo]->isEnabled());
    EXPECT_EQ(editor.rows->Text2[Price1]->isEnabled(), abroad);
    EXPECT_EQ(editor.rows->Check2->boxes[0]->isEnabled(), abroad);
    EXPECT_EQ(editor.Command3->isEnabled(), abroad);
    RecordWindow bands(desk.session(), hourBands, nullptr);
    bands.show();
    EXPECT_FALSE(bands.Command3->isEnabled());
  }
}

TEST(Editor, FindsPaymentFormsByTheirType) {
  RegisterDesk desk;
  desk.ecr.setRecords(33, 3, 0);
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  enum { Decimals = 1, Rate = 3, ChangeType };
  EXPECT_EQ(editor.choice->Combo1->text(), "1");
  EXPECT_FALSE(editor.rows->Text2[Rate]->isVisible());  // the register's own money
  choose(editor.choice->Combo2, "2");
  editor.rows->Text2[Description]->setFocus();
  QTest::keyClick(editor.rows->Text2[Description], Qt::Key_Tab);
  EXPECT_EQ(editor.focusWidget(), editor.rows->Text2[Rate]);  // the next row
  EXPECT_EQ(editor.rows->Text1[ChangeType]->text(), "");      // only the register's business
  type(editor.rows->Text2[Decimals], "3");
  type(editor.rows->Text2[Rate], "1.1");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(33, 1, 2).first(12),
            QStringList({"3", "0", "DOLLARO USA", "1,1", "1", "1", "0", "0,00", "0,00", "", "", ""}));

  choose(editor.choice->Combo1, "4");
  EXPECT_EQ(editor.rows->Text1[Description]->text(), "CARTA DI CREDITO");
  EXPECT_EQ(editor.choice->Combo2->count(), 5);
  expectBox(desk.text(Text{712}));
  choose(editor.choice->Combo1, "3");
  EXPECT_EQ(editor.choice->Combo2->text() + editor.rows->Text1[Description]->text(), "0");
  EXPECT_FALSE(editor.Command3->isEnabled());
  click(editor.choice->Command2);
  QListWidget* const legend = editor.choice->List1;
  EXPECT_EQ(legend->item(4)->text(), "  4 = Carte di credito");
  EXPECT_TRUE(legend->isVisible());
  QTest::mouseClick(legend->viewport(), Qt::LeftButton);
  EXPECT_FALSE(legend->isVisible());
  choose(editor.choice->Combo1, "4");
  type(editor.rows->Text2[Description], "VISA");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(33, 4, 1)[2], "VISA");

  editor.C11->trigger();
  EXPECT_TRUE(editor.formatList->isVisible());
  editor.C12->trigger();
  EXPECT_EQ(editor.choice->Combo1->text(), "1");
  EXPECT_EQ(editor.rows->Text1[Description]->text(), "CONTANTI");
}

TEST(Editor, ProgramsVatRates) {
  RegisterDesk desk("VELMORA 4200I", Language::English);
  desk.ecr.setFormat(34, 4, 3);
  desk.ecr.setRecord(34, 1, 7, {"RATE 7", "0,00", "4"});
  RecordWindow editor(desk.session(), vatRates, nullptr);
  editor.show();
  EXPECT_FALSE(editor.rows->Check2->boxes.at(2)->isEnabled());  // nobody but the register sets more than the first flag
  EXPECT_EQ(editor.choice->Combo2->count(), 8);                 // the ninth is the register's own
  choose(editor.choice->Combo2, "7");
  type(editor.rows->Text2[1], "12.5");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(34, 1, 7).mid(1, 2), QStringList({"12,5", "5"}));
  choose(editor.choice->Combo2, "8");
  expectBox(desk.text(Text{761}));
  click(editor.Command3);
}

TEST(Editor, TakesDepartmentsOfARegisterThatTellsNoYoungerNumbers) {
  RegisterDesk desk("VELMORA 420");
  desk.ecr.inject({Fault::Kind::Refuse, "$3200"});
  desk.ecr.inject({Fault::Kind::Refuse, "$3202!2"});
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  ASSERT_TRUE(editor.isVisible());
  EXPECT_FALSE(editor.rows->Text2[Stock]->isEnabled());
  type(editor.rows->Text2[Price1], "2");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(32, 0, 1)[1], "2");
}

TEST(Editor, TakesPlusOfARegisterThatTellsNoYoungerNumbers) {
  enum { Department = 5, DiscountForm = 12 };
  RegisterDesk desk("VELMORA 420");
  desk.ecr.inject({Fault::Kind::Refuse, "$3002!2"});
  RecordWindow editor(desk.session(), internalPlus, nullptr);
  editor.show();
  ASSERT_TRUE(editor.isVisible());
  EXPECT_FALSE(picker(editor, DiscountForm)->isEnabled());
  type(editor.rows->Text2[Department], "3");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(30, 0, 1)[5], "3");
}

TEST(Editor, ShowsADescriptionThatCannotBeChanged) {
  RegisterDesk desk("VTAP");
  const struct {
    const Database& database;
    int place;  // of its length in the format
    bool hasBox;
  } cases[] = {{departments, 3, false}, {vatRates, 2, false}, {payments, 3, true}};
  for (const auto& [database, place, hasBox] : cases) {
    SCOPED_TRACE(database.names.file.abbreviation);
    desk.ecr.setFormat(database.line.number, place, 0);
    RecordWindow editor(desk.session(), database, nullptr);
    editor.show();
    EXPECT_NE(editor.rows->Text1[Description]->text(), "");
    EXPECT_FALSE(editor.rows->Text2[Description]->isEnabled());
    EXPECT_EQ(editor.rows->Text2[Description]->isVisible(), hasBox);
    EXPECT_EQ(editor.rows->Label3[Description]->isEnabled(), !hasBox);
  }
}

TEST(Editor, DoesNotOpenWithoutTheDatabase) {
  RegisterDesk desk;
  desk.ecr.setFormat(36, 2, 0);
  desk.ecr.setRecords(32, 0, 0);
  for (const auto& [database, reason] :
       {std::pair(&hourBands, " DB non formattato ! "), std::pair(&departments, "vuoto.\n La finestra")}) {
    RecordWindow editor(desk.session(), *database, nullptr);
    const QSignalSpy closed(&editor, &platform::Window::closed);
    expectBox(reason);
    editor.show();
    EXPECT_FALSE(editor.isVisible());
    EXPECT_EQ(closed.size(), 1);
  }
}

// A row of the workspace, whose first column is the mark.
class Workspace {
 public:
  Workspace(const std::vector<const char*>& texts) : cells(3, int(texts.size()) + 2) {
    cells.setText(2, RowToEdit::Mark, "    --");
    for (std::size_t column = 0; column < texts.size(); ++column)
      cells.setText(2, int(column) + 2, texts[column]);
  }
  std::string row() const { return configurator::testing::rowText(cells, 2); }
  platform::CellStore cells;
};

TEST(Editor, ChangesARowOfTheWorkspace) {
  RegisterDesk desk;
  ProgressLines progress;
  for (const Database* database : {&departments, &payments})
    ASSERT_EQ(downloadDatabase(desk.session(), *database, progress), Outcome::done());
  desk.session().link().close();
  desk.ecr.forgetCommands();

  Workspace rows({"BEVANDE", "1,00", "", "", "", "4", "", "2", "", "", "", "", "", "", "", "", "", "5", ""});
  RecordWindow editor(desk.session(), departments, nullptr, RowToEdit{&rows.cells, 2});
  const QSignalSpy changed(&editor, &RecordWindow::rowChanged);
  editor.show();
  EXPECT_EQ(editor.Label2->text(), "Reparto  2");
  EXPECT_EQ(editor.choice, nullptr);
  EXPECT_EQ(editor.rows->Text1[Description]->text(), "BEVANDE");
  type(editor.rows->Text2[Description], "Vini");
  type(editor.rows->Text2[Price2], "2.50");
  click(editor.rows->Check2->boxes[1]);
  click(editor.Command3);
  EXPECT_FALSE(editor.isVisible());
  EXPECT_EQ(changed.size(), 1);
  EXPECT_EQ(rows.row(), "  Mod.|Vini|1,00|2,50|||4||2||||||||||7|");

  // The second payment form is a currency; a field that the register minds itself stays.
  Workspace forms({"DOLLARO", "2", "0", "1,08", "1", "1", "0,00", "0,00", "", "", "", "0"});
  RecordWindow form(desk.session(), payments, nullptr, RowToEdit{&forms.cells, 2});
  form.show();
  type(form.rows->Text2[3], "1.1");
  type(form.rows->Text2[Description], " ");
  click(form.Command3);
  EXPECT_EQ(forms.row(), "  Mod.||2|0|1,1|1|1|0,00|0,00||||0");
  EXPECT_TRUE(desk.ecr.commands().empty());

  Workspace bands({"SERA", "", "0"});
  RecordWindow missing(desk.session(), hourBands, nullptr, RowToEdit{&bands.cells, 2});
  expectBox(desk.text(Text{729}));
  missing.show();
  EXPECT_FALSE(missing.isVisible());
}

TEST(Editor, OpensAgain) {
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), departments, nullptr);
  for (int time = 0; time < 2; ++time) {
    editor.show();
    choose(picker(editor, PromotionForm), "2");
    EXPECT_EQ(picker(editor, PromotionKind)->text(), "1");
    expectBox(desk.text(Text{842}), Reply::Yes);
    editor.C3->trigger();
    EXPECT_FALSE(editor.isVisible());
  }
}

TEST(Editor, ChangesAGroupAndItsFormatCanBeLookedUp) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), merchandiseGroups, nullptr);
  editor.show();
  EXPECT_EQ(editor.windowTitle(), "DataBase Gruppi Merceologici -  Dati su ECR");
  EXPECT_EQ(editor.focusWidget(), editor.rows->Text2[Description]);
  choose(editor.choice->Combo2, "20");
  type(editor.rows->Text2[Description], "Vini");
  editor.C11->trigger();
  EXPECT_EQ(editor.formatList->Text3->text(), "GRM 1.0");
  editor.C12->trigger();
  click(editor.rows->Check2->boxes[3]);
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(37, 0, 20).first(2), QStringList({"VINI", "8"}));
}

TEST(Editor, ChangesDiscountsByTheRuleOfTheirForm) {
  enum { Value = 1 };
  const struct {
    const char* model;
    int offered;
    int length;
  } models[] = {{"VELMORA 240", 10, 8}, {"VELMORA 360", 6, 8}, {"VELMORA 150", 6, 18}, {"VELMORA 420", 10, 18}};
  for (const auto& [model, offered, length] : models) {
    SCOPED_TRACE(model);
    RegisterDesk desk(model);
    RecordWindow editor(desk.session(), discounts, nullptr);
    editor.show();
    EXPECT_EQ(editor.choice->Combo2->count(), offered);
    type(editor.rows->Text2[Description], QByteArray(length, 'A'));
    EXPECT_EQ(editor.rows->Text4[Description]->text(), "");
    QTest::keyClick(editor.rows->Text2[Description], Qt::Key_A);
    EXPECT_TRUE(editor.rows->Text4[Description]->text().contains(QString::number(length)));
    editor.rows->Text2[Description]->clear();
    type(editor.rows->Text2[Value], "120");
    desk.ecr.forgetCommands();
    expectBox(desk.text(Text{538}));
    click(editor.Command3);
    EXPECT_TRUE(editor.rows->Text4[Value]->text().startsWith(desk.text(Text{843})));
    EXPECT_TRUE(desk.ecr.commands().empty());

    expectBox(desk.text(Text{917}), Reply::Yes);
    choose(editor.choice->Combo1, "3");
    const QString name = editor.rows->Text1[Description]->text();
    type(editor.rows->Text2[Value], "120");
    click(editor.Command3);
    EXPECT_EQ(desk.ecr.record(35, 3, 1).mid(0, 3), QStringList({name, "120", "1"}));
  }
}

TEST(Editor, SendsTicketsAndPromotionsUntrimmedAndInCapitals) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow ticket(desk.session(), tickets, nullptr);
  ticket.show();
  EXPECT_EQ(ticket.C11, nullptr);
  EXPECT_TRUE(ticket.rows->Text2[1]->toolTip().endsWith(" 10"));
  choose(ticket.choice->Combo2, "5");
  for (const auto& [row, text] : {std::pair(0, "Buono"), {1, "2"}, {2, "5.29"}, {3, "a "}, {4, " "}})
    type(ticket.rows->Text2[std::size_t(row)], text);
  click(ticket.rows->Check2->boxes[2]);
  desk.ecr.forgetCommands();
  click(ticket.Command3);
  EXPECT_EQ(desk.ecr.commands().at(whoIsThere).toStdString(), "$4120!0 !5%BUONO!2$5,29!5\"A !   ");

  enum { Ceiling = 5, Threshold, TextB = 14 };
  RecordWindow promotion(desk.session(), promotions, nullptr);
  promotion.show();
  EXPECT_EQ(promotion.choice->Combo2->count(), 5);  // of six
  type(promotion.rows->Text2[Threshold], "4");
  expectBox(desk.text(Text{538}));
  click(promotion.Command3);
  EXPECT_EQ(promotion.rows->Text4[Ceiling]->text(), desk.text(Text{1026}));
  for (const auto& [row, text] : {std::pair<int, const char*>(1, " "), {Ceiling, "5"}, {TextB, "b"}})
    type(promotion.rows->Text2[std::size_t(row)], text);
  desk.ecr.forgetCommands();
  desk.ecr.inject({Fault::Kind::Refuse, "$4020"});
  expectBox(desk.text(Text{540}) + " 5");
  click(promotion.Command3);
  EXPECT_EQ(desk.ecr.commands().at(whoIsThere).toStdString(), "$4020!0!1!1 !   !1!5!4       !B");
}

TEST(Editor, LinksAPlu) {
  enum { Department = 5, Kind = 7, Form = 10, DiscountForm = 12, DiscountKind, MarkUpForm, MarkUpKind };
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), internalPlus, nullptr);
  editor.show();
  choose(editor.choice->Combo2, "6");  // an unused one
  type(editor.rows->Text2[Description], " Vino ");
  expectBox(desk.text(Text{538}));
  click(editor.Command3);
  EXPECT_TRUE(editor.rows->Text4[Department]->text().startsWith(desk.text(Text{843})));

  type(editor.rows->Text2[Department], "2");
  choose(picker(editor, Form), "2");
  choose(picker(editor, Kind), "3");
  ASSERT_EQ(picker(editor, DiscountForm)->itemText(1), "3 - Valore");
  choose(picker(editor, DiscountForm), "3 - Valore");
  EXPECT_EQ(picker(editor, DiscountKind)->count(), 5);
  choose(picker(editor, MarkUpKind), "7");  // alone
  EXPECT_EQ(picker(editor, MarkUpForm)->text(), "2 - Percentuale");
  desk.ecr.inject({Fault::Kind::Refuse, "$3020"});
  expectBox("Invio NON eseguito !  Err=5");
  click(editor.Command3);
  desk.ecr.forgetCommands();
  click(editor.Command3);
  const std::vector<QByteArray>& sent = desk.ecr.commands();
  EXPECT_EQ(std::vector(sent.begin() + whoIsThere, sent.end()),
            (std::vector<QByteArray>{"$3020!0 !6% Vino    !2 !3!0  !2  !3!1!2!7", "$3013!0 !6!1 "}));

  choose(picker(editor, DiscountKind), "4");
  type(picker(editor, MarkUpForm)->lineEdit(), " ");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(30, 0, 6).mid(14, 4), QStringList({"3", "4", "0", "0"}));

  choose(picker(editor, DiscountForm), "2");  // no form of discount
  expectBox(desk.text(Text{538}));
  click(editor.Command3);
  EXPECT_TRUE(editor.rows->Text4[DiscountForm]->text().startsWith(desk.text(Text{843})));
  expectBox(desk.text(Text{917}), Reply::Yes);
  choose(editor.choice->Combo2, "1");
  EXPECT_EQ(picker(editor, DiscountForm)->text() + picker(editor, DiscountKind)->text(), "");
}

TEST(Editor, SaysWhyThereIsNothingToEdit) {
  const struct {
    const Database& database;
    void (*change)(Register&);
    const char* message;
  } cases[] = {
      {merchandiseGroups, [](Register& ecr) { ecr.setFormat(37, 2, 0); }, "Database non presente o vuoto"},
      {internalPlus, [](Register& ecr) { ecr.setRecords(30, 0, 0); }, "Database non presente o vuoto"},
      {tickets, [](Register& ecr) { ecr.setFormat(41, 2, 0); }, " DB non formattato ! "},
      {promotions, [](Register& ecr) { ecr.setRecords(40, 2, 1); }, "Database non presente o vuoto"},
      {promotions,
       [](Register& ecr) {
         ecr.inject({Fault::Kind::Refuse, "$4000"});
       },
       "non presente sull'ECR"},
      {promotions,
       [](Register& ecr) {
         ecr.setRecords(40, 2, 4);
         ecr.inject({Fault::Kind::Refuse, "$4002!1"});
       },
       "Database non presente o vuoto"},
      {discounts,
       [](Register& ecr) {
         for (int form = 1; form <= 4; ++form)
           ecr.setRecords(35, form, 1);
       },
       "Database non presente o vuoto"},
      {tickets,
       [](Register& ecr) {
         ecr.inject({Fault::Kind::DropLine, "$4100"});
       },
       "999 ("},
  };
  RegisterDesk desk("VELMORA 420");
  for (const auto& [database, change, message] : cases) {
    change(desk.ecr);
    RecordWindow editor(desk.session(), database, nullptr);
    expectBox(message);
    editor.show();
    EXPECT_FALSE(editor.isVisible()) << message;
  }
}

TEST(Editor, SendsWhatIsTypedAsItStandsOrMarksIt) {
  RegisterDesk desk("VELMORA 420");
  for (const Database* database : {&departments, &payments, &vatRates, &hourBands, &merchandiseGroups, &discounts,
                                   &tickets, &internalPlus, &promotions, &operators, &customerAccounts}) {
    for (const QString& text : awkwardTexts) {
      SCOPED_TRACE(std::string(database->names.file.abbreviation) + ' ' + text.left(3).toStdString());
      const PatientUser user;
      RecordWindow editor(desk.session(), *database, nullptr);
      editor.show();
      const Typed typed = typeEverywhere(editor, text);
      EXPECT_FALSE(typed.empty());
      expectRead(editor, sendUnmarked(editor, typed, user));
      editor.leave();
    }
  }
}

TEST(Editor, ClearsACellAsItsFieldWantsIt) {
  RegisterDesk desk("VELMORA 360");
  ProgressLines progress;
  for (const Database* database : {&tickets, &promotions})
    ASSERT_EQ(downloadDatabase(desk.session(), *database, progress), Outcome::done());
  desk.ecr.forgetCommands();
  Workspace ticket({"BUONO", "2", "0,50", "A", "B", "", "", "5"});
  Workspace promotion({"UNO", "DUE", "TRE", "", "1", "3", "2", "7", "", "", "", "", "", "", ""});
  const struct {
    const Database& database;
    Workspace& workspace;
    std::vector<std::size_t> cleared;
    const char* row;
  } cases[] = {{tickets, ticket, {0, 3}, "  Mod.||2|0,50|0|B|||5"},
               {promotions, promotion, {1, 6, 7}, "  Mod.|UNO||TRE||1|3|0||||||||"}};
  for (const auto& [database, workspace, cleared, row] : cases) {
    RecordWindow editor(desk.session(), database, nullptr, RowToEdit{&workspace.cells, 2});
    editor.show();
    for (const std::size_t box : cleared)
      type(editor.rows->Text2[box], " ");
    click(editor.Command3);
    EXPECT_EQ(workspace.row(), row);
  }
  EXPECT_TRUE(desk.ecr.commands().empty());
}

TEST(Editor, EmptiesANameOnTheRegister) {
  RegisterDesk desk("VELMORA 420");
  for (const Database* database : {&payments, &vatRates, &hourBands, &merchandiseGroups, &discounts, &operators,
                                   &customerAccounts, &promotions, &tickets}) {
    SCOPED_TRACE(database->names.file.abbreviation);
    RecordWindow editor(desk.session(), *database, nullptr);
    editor.show();
    ASSERT_NE(editor.rows->Text1[Description]->text(), "");
    type(editor.rows->Text2[Description], " ");
    click(editor.Command3);
    EXPECT_EQ(editor.rows->Text1[Description]->text(), "");
  }
}

// Whoever sells with them needs a name and a rate, and one blank is soon typed.
TEST(Editor, LeavesADepartmentOrPluAsItIsForOneBlank) {
  RegisterDesk desk("VELMORA 420", Language::German);
  for (const Database* database : {&departments, &internalPlus}) {
    SCOPED_TRACE(database->names.file.abbreviation);
    const QStringList before = desk.ecr.record(database->line.number, 0, 1);
    RecordWindow editor(desk.session(), *database, nullptr);
    editor.show();
    type(editor.rows->Text2[Description], " ");
    if (database == &departments)
      type(editor.rows->Text2[GoodsVat], " ");
    click(editor.Command3);
    EXPECT_EQ(editor.Shape1->colour(), platform::colours::lightGreen);
    EXPECT_EQ(desk.ecr.record(database->line.number, 0, 1), before);
  }
}

// For the eye, and for their sizes.
TEST(Editor, Pictures) {
  const struct {
    const Database& database;
    const char* name;
  } editors[] = {{departments, "departments"}, {payments, "payments"},        {vatRates, "vat"},
                 {hourBands, "hours"},         {merchandiseGroups, "groups"}, {discounts, "discounts"},
                 {tickets, "tickets"},         {internalPlus, "plus"},        {promotions, "promotions"}};
  for (const Language language : common::languages) {
    RegisterDesk desk("VELMORA 420", language);
    const QString code = common::languageCode(language);
    for (const auto& [database, name] : editors) {
      RecordWindow editor(desk.session(), database, nullptr);
      editor.show();
      savePicture(editor, QString("editor-") + name, code);
      if (&database == &payments) {
        click(editor.choice->Command2);
        savePicture(editor, "editor-legend", code);
      }
      if (editor.C11 != nullptr && &database != &vatRates) {
        editor.C11->trigger();
        savePicture(editor, QString("editor-format-") + name, code);
      }
    }
    for (const int database : {30, 32})  // the most that a window must hold
      desk.ecr.setFormat(database, 8, 16);
    RecordWindow plu(desk.session(), internalPlus, nullptr);
    plu.show();
    savePicture(plu, "editor-all-flags", code);
    RecordWindow editor(desk.session(), departments, nullptr);
    editor.show();
    desk.session().limits.leastLengths[db::REP] = 10;
    for (const auto& [row, text] :
         {std::pair(Description, "VINI"), {Price1, "12a"}, {GoodsVat, "12"}, {Halo, "3,10"}, {Lalo, "3,90"}})
      type(editor.rows->Text2[row], text);
    expectBox(desk.text(Text{538}));
    click(editor.Command3);
    savePicture(editor, "editor-refused", code);
  }
}

}  // namespace

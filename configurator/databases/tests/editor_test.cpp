#include <QSignalSpy>
#include <QTest>

#include "configurator/core/limits.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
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

constexpr auto changesToDepartment = Text{840};
constexpr auto lowestAboveHighest = Text{844};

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
  EXPECT_EQ(editor.choice->number->count(), 50);
  EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "ALIMENTARI");
  EXPECT_FALSE(editor.rows->newValues[ServicesVat]->isEnabled());  // not kept by this register
  EXPECT_EQ(editor.rows->newValues[13], nullptr);

  choose(editor.choice->number, "2");
  EXPECT_EQ(editor.choice->number->text(), "2");
  type(editor.rows->newValues[Description], "Vini");
  type(editor.rows->newValues[Price1], "1.50");
  click(editor.rows->newFlags->boxes[2]);
  click(editor.apply);
  const QStringList record = desk.ecr.record(32, 0, 2);
  EXPECT_EQ(record.mid(0, 2), QStringList({"VINI", "1,50"}));
  EXPECT_EQ(record[5], "4");  // what was not typed
  EXPECT_EQ(record[8], "4");
  EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "VINI");
  EXPECT_EQ(editor.rows->newValues[Description]->text(), "");
  EXPECT_TRUE(editor.rows->flagsRead->boxes[2]->isChecked() && editor.rows->newFlags->boxes[2]->isChecked());
  EXPECT_EQ(editor.deliveryLamp->colour(), platform::colours::lightGreen);
  EXPECT_TRUE(desk.session().hasSent);
}

TEST(Editor, KeepsWhatWasTypedWhenTheRegisterRefusesIt) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), hourBands, nullptr);
  editor.show();
  type(editor.rows->newValues[Description], "NOTTE");
  desk.ecr.inject({Fault::Kind::Refuse, request("3620", "0", "1"), 5});
  expectBox(desk.text(words::notSent) + " 5");
  click(editor.apply);
  EXPECT_EQ(editor.rows->newValues[Description]->text(), "NOTTE");
  EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "MATTINA");
  EXPECT_EQ(editor.deliveryLamp->colour(), platform::colours::lightRed);

  EXPECT_EQ(editor.linkMark->text(), "ON");

  desk.ecr.inject({Fault::Kind::DropLine, request("3620", "0", "1")});
  expectBox(desk.text(notConfirmed) + "999 (");
  click(editor.apply);
  EXPECT_EQ(editor.linkMark->text(), "OFF");
  EXPECT_EQ(editor.rows->newValues[Description]->text(), "NOTTE");
  click(editor.apply);
  EXPECT_EQ(editor.linkMark->text(), "ON");
  EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "NOTTE");
}

TEST(Editor, SendsNothingToARegisterThatWasFormattedAnew) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), hourBands, nullptr);
  editor.show();
  type(editor.rows->newValues[Description], "NOTTE");
  desk.ecr.dropLines();
  desk.ecr.setFormat(36, 2, desk.ecr.format(36, 2) - 1);
  const QStringList before = desk.ecr.dump();
  for (int press = 0; press < 2; ++press) {
    expectBox(" 997 (");
    click(editor.apply);
  }
  EXPECT_EQ(desk.ecr.dump(), before);
  EXPECT_EQ(editor.rows->newValues[Description]->text(), "NOTTE");
}

TEST(Editor, ShowsNoOtherRecordAfterARefusedRead) {
  RegisterDesk desk;
  desk.ecr.setRecord(32, 0, 1, {"ALIMENTARI", "1,00", "", "", "", "3", "", "", "5"});
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  desk.ecr.inject({Fault::Kind::Refuse, "$3213!0 !2", 5});
  expectBox("Errore in fase di lettura (REPARTI)= 5\n\n   " + desk.text(Text{1033}));
  choose(editor.choice->number, "2");
  EXPECT_EQ(editor.rows->valuesRead[Description]->text() + editor.rows->valuesRead[GoodsVat]->text(), "");
  EXPECT_FALSE(editor.rows->flagsRead->boxes[0]->isChecked() || editor.rows->newFlags->boxes[0]->isChecked());
  EXPECT_FALSE(editor.apply->isEnabled());
  choose(editor.choice->number, "3");
  EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "PANE");
  EXPECT_TRUE(editor.apply->isEnabled());
}

TEST(Editor, AsksBeforeChangesAreLost) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  expectBox(desk.text(words::noSuchNumber));
  choose(editor.choice->number, "51");
  EXPECT_EQ(editor.choice->number->text(), "1");

  const QString question = "Le modifiche al reparto 1 non sono state inviate all'ECR.\n";
  QTest::mouseClick(editor.rows->newValues[Price1], Qt::LeftButton);
  choose(editor.choice->number, "1");  // nothing would be lost
  type(editor.rows->newValues[Price1], "2");
  expectBox(question, Reply::No);
  choose(editor.choice->number, "4");
  const auto goOnAfter = [&](const char* number) {
    QLineEdit* const box = editor.choice->number->lineEdit();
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
  EXPECT_EQ(editor.choice->number->text(), "1");
  EXPECT_EQ(editor.rows->newValues[Price1]->text(), "2");
  expectBox(question, Reply::Yes);
  choose(editor.choice->number, "4");
  EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "ORTOFRUTTA");
  EXPECT_EQ(editor.rows->newValues[Price1]->text(), "");
  goOnAfter("3");
  EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "PANE");
}

TEST(Editor, GivesTheRecordTheLettersThatAreTypedAfterItsNumber) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  platform::ChoiceBox* const number = editor.choice->number;
  const QLineEdit* const description = editor.rows->newValues[Description];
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
  expectBox(desk.text(changesToDepartment) + "26", Reply::No);
  type("3P");
  expect("26", "Brezelnnn");
  expectBox(desk.text(changesToDepartment) + "26", Reply::Yes);
  type("3Pane");
  expect("3", "Pane");
}

TEST(Editor, SaysWhyAValueIsRefused) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  type(editor.rows->newValues[Price1], "1.2a");
  type(editor.rows->newValues[Price2], " ");
  type(editor.rows->newValues[Halo], "3.10");
  type(editor.rows->newValues[Lalo], "3,90");
  desk.ecr.forgetCommands();
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  EXPECT_TRUE(desk.ecr.commands().empty());
  EXPECT_EQ(editor.rows->faults[Price1]->text(), desk.text(reasons::badCharacter));
  EXPECT_EQ(editor.rows->faults[Halo]->text(), desk.text(lowestAboveHighest));
  EXPECT_EQ(editor.rows->faults[Lalo]->text(), desk.text(lowestAboveHighest));
  EXPECT_EQ(editor.focusWidget(), editor.rows->newValues[Price1]);
  EXPECT_EQ(platform::background(*editor.rows->newValues[Price1]), platform::colours::lightRed);
  for (const auto& [row, shown] : {std::pair(Price1, "1.2a"), {Price2, " "}, {Halo, "3.10"}, {GoodsVat, ""}})
    EXPECT_EQ(editor.rows->newValues[row]->text(), shown) << row;

  type(editor.rows->newValues[Price1], "12");
  EXPECT_EQ(editor.rows->faults[Price1]->text(), "");
  type(editor.rows->newValues[Lalo], "3");
  QTest::keyClick(editor.rows->newValues[Lalo], Qt::Key_Return);
  EXPECT_TRUE(desk.ecr.commands().empty());
  click(editor.apply);
  EXPECT_EQ(desk.ecr.record(32, 0, 1)[1], "12");
}

TEST(Editor, TakesAnswersThatAreFilledUpWithBlanks) {
  RegisterDesk desk;
  desk.ecr.setRecord(32, 0, 1, {"ALIMENTARI  ", "   1,00", "", "", "", " 3", "", "1 "});
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  EXPECT_EQ(editor.rows->valuesRead[Price1]->text(), "1,00");
  type(editor.rows->newValues[Price2], "2");
  click(editor.apply);  // with the VAT link as it was read
  EXPECT_EQ(desk.ecr.record(32, 0, 1)[2], "2");
}

TEST(Editor, TakesAPromotionWhoseNumbersAreFilledUpWithBlanks) {
  RegisterDesk desk("VELMORA 360");
  desk.ecr.setRecord(40, 1, 1, {"TRE", "", "", "", "1", "   3", " 2 "});
  RecordWindow promotion(desk.session(), promotions, nullptr);
  promotion.show();
  click(promotion.apply);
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
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  EXPECT_TRUE(editor.rows->faults[PromotionKind]->text().startsWith(desk.text(reasons::outOfRange)));
  EXPECT_EQ(picker(editor, PromotionKind)->text(), "9");
  EXPECT_EQ(platform::background(*picker(editor, PromotionKind)), platform::colours::lightRed);
  choose(picker(editor, PromotionKind), "2");
  click(editor.apply);
  EXPECT_EQ(desk.ecr.record(32, 0, 1).mid(11, 2), QStringList({"3", "2"}));

  // A kind alone is one of the form that the department has.
  EXPECT_EQ(picker(editor, PromotionForm)->text(), "");
  EXPECT_EQ(picker(editor, PromotionKind)->count(), 2);
  choose(picker(editor, PromotionKind), "1");
  EXPECT_EQ(picker(editor, PromotionForm)->text(), "3");
  click(editor.apply);
  EXPECT_EQ(desk.ecr.record(32, 0, 1).mid(11, 2), QStringList({"3", "1"}));
  choose(editor.choice->number, "2");  // which has none
  EXPECT_EQ(picker(editor, PromotionKind)->count(), 4);
  choose(picker(editor, PromotionKind), "4");
  click(editor.apply);
  EXPECT_EQ(desk.ecr.record(32, 0, 2).mid(11, 2), QStringList({"1", "4"}));

  type(picker(editor, PromotionForm)->lineEdit(), "2");  // follows the form after a save too
  EXPECT_EQ(picker(editor, PromotionKind)->text(), "1");
  type(picker(editor, PromotionForm)->lineEdit(), "4");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  EXPECT_TRUE(editor.rows->faults[PromotionForm]->text().startsWith(desk.text(reasons::outOfRange)));
  EXPECT_EQ(picker(editor, PromotionForm)->text(), "4");

  desk.session().limits.promotions = {};
  click(editor.apply);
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
    EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "ALIMENTARI");
    EXPECT_FALSE(editor.rows->newValues[Description]->isEnabled() || editor.rows->newValues[Halo]->isEnabled());
    EXPECT_EQ(editor.rows->newValues[Price1]->isEnabled(), abroad);
    EXPECT_EQ(editor.rows->newFlags->boxes[0]->isEnabled(), abroad);
    EXPECT_EQ(editor.apply->isEnabled(), abroad);
    RecordWindow bands(desk.session(), hourBands, nullptr);
    bands.show();
    EXPECT_FALSE(bands.apply->isEnabled());
  }
}

TEST(Editor, FindsPaymentFormsByTheirType) {
  RegisterDesk desk;
  desk.ecr.setRecords(33, 3, 0);
  RecordWindow editor(desk.session(), payments, nullptr);
  editor.show();
  enum { Decimals = 1, Rate = 3, ChangeType };
  EXPECT_EQ(editor.choice->type->text(), "1");
  EXPECT_FALSE(editor.rows->newValues[Rate]->isVisible());  // the register's own money
  choose(editor.choice->number, "2");
  editor.rows->newValues[Description]->setFocus();
  QTest::keyClick(editor.rows->newValues[Description], Qt::Key_Tab);
  EXPECT_EQ(editor.focusWidget(), editor.rows->newValues[Rate]);  // the next row
  EXPECT_EQ(editor.rows->valuesRead[ChangeType]->text(), "");     // only the register's business
  type(editor.rows->newValues[Decimals], "3");
  type(editor.rows->newValues[Rate], "1.1");
  click(editor.apply);
  EXPECT_EQ(desk.ecr.record(33, 1, 2).first(12),
            QStringList({"3", "0", "DOLLARO USA", "1,1", "1", "1", "0", "0,00", "0,00", "", "", ""}));

  choose(editor.choice->type, "4");
  EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "CARTA DI CREDITO");
  EXPECT_EQ(editor.choice->number->count(), 5);
  expectBox(desk.text(Text{712}));
  choose(editor.choice->type, "3");
  EXPECT_EQ(editor.choice->number->text() + editor.rows->valuesRead[Description]->text(), "0");
  EXPECT_FALSE(editor.apply->isEnabled());
  click(editor.choice->explain);
  QListWidget* const legend = editor.choice->legend;
  EXPECT_EQ(legend->item(4)->text(), "  4 = Carte di credito");
  EXPECT_TRUE(legend->isVisible());
  QTest::mouseClick(legend->viewport(), Qt::LeftButton);
  EXPECT_FALSE(legend->isVisible());
  choose(editor.choice->type, "4");
  type(editor.rows->newValues[Description], "VISA");
  click(editor.apply);
  EXPECT_EQ(desk.ecr.record(33, 4, 1)[2], "VISA");

  editor.showFormat->trigger();
  EXPECT_TRUE(editor.formatPage->isVisible());
  editor.showRecords->trigger();
  EXPECT_EQ(editor.choice->type->text(), "1");
  EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "CONTANTI");
}

TEST(Editor, ProgramsVatRates) {
  RegisterDesk desk("VELMORA 4200I", Language::English);
  desk.ecr.setFormat(34, 4, 3);
  desk.ecr.setRecord(34, 1, 7, {"RATE 7", "0,00", "4"});
  RecordWindow editor(desk.session(), vatRates, nullptr);
  editor.show();
  EXPECT_FALSE(
      editor.rows->newFlags->boxes.at(2)->isEnabled());  // nobody but the register sets more than the first flag
  EXPECT_EQ(editor.choice->number->count(), 8);          // the ninth is the register's own
  choose(editor.choice->number, "7");
  type(editor.rows->newValues[1], "12.5");
  click(editor.apply);
  EXPECT_EQ(desk.ecr.record(34, 1, 7).mid(1, 2), QStringList({"12,5", "5"}));
  choose(editor.choice->number, "8");
  expectBox(desk.text(Text{761}));
  click(editor.apply);
}

TEST(Editor, TakesDepartmentsOfARegisterThatTellsNoYoungerNumbers) {
  RegisterDesk desk("VELMORA 420");
  desk.ecr.inject({Fault::Kind::Refuse, "$3200"});
  desk.ecr.inject({Fault::Kind::Refuse, "$3202!2"});
  RecordWindow editor(desk.session(), departments, nullptr);
  editor.show();
  ASSERT_TRUE(editor.isVisible());
  EXPECT_FALSE(editor.rows->newValues[Stock]->isEnabled());
  type(editor.rows->newValues[Price1], "2");
  click(editor.apply);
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
  type(editor.rows->newValues[Department], "3");
  click(editor.apply);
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
    desk.ecr.setFormat(database.protocol.number, place, 0);
    RecordWindow editor(desk.session(), database, nullptr);
    editor.show();
    EXPECT_NE(editor.rows->valuesRead[Description]->text(), "");
    EXPECT_FALSE(editor.rows->newValues[Description]->isEnabled());
    EXPECT_EQ(editor.rows->newValues[Description]->isVisible(), hasBox);
    EXPECT_EQ(editor.rows->captions[Description]->isEnabled(), !hasBox);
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
  EXPECT_EQ(editor.recordName->text(), "Reparto  2");
  EXPECT_EQ(editor.choice, nullptr);
  EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "BEVANDE");
  type(editor.rows->newValues[Description], "Vini");
  type(editor.rows->newValues[Price2], "2.50");
  click(editor.rows->newFlags->boxes[1]);
  click(editor.apply);
  EXPECT_FALSE(editor.isVisible());
  EXPECT_EQ(changed.size(), 1);
  EXPECT_EQ(rows.row(), "  Mod.|Vini|1,00|2,50|||4||2||||||||||7|");

  // The second payment form is a currency; a field that the register minds itself stays.
  Workspace forms({"DOLLARO", "2", "0", "1,08", "1", "1", "0,00", "0,00", "", "", "", "0"});
  RecordWindow form(desk.session(), payments, nullptr, RowToEdit{&forms.cells, 2});
  form.show();
  type(form.rows->newValues[3], "1.1");
  type(form.rows->newValues[Description], " ");
  click(form.apply);
  EXPECT_EQ(forms.row(), "  Mod.||2|0|1,1|1|1|0,00|0,00||||0");
  EXPECT_TRUE(desk.ecr.commands().empty());

  Workspace bands({"SERA", "", "0"});
  RecordWindow missing(desk.session(), hourBands, nullptr, RowToEdit{&bands.cells, 2});
  expectBox(desk.text(words::databaseFileMissing));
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
    editor.exit->trigger();
    EXPECT_FALSE(editor.isVisible());
  }
}

TEST(Editor, ChangesAGroupAndItsFormatCanBeLookedUp) {
  RegisterDesk desk;
  RecordWindow editor(desk.session(), merchandiseGroups, nullptr);
  editor.show();
  EXPECT_EQ(editor.windowTitle(), "DataBase Gruppi Merceologici -  Dati su ECR");
  EXPECT_EQ(editor.focusWidget(), editor.rows->newValues[Description]);
  choose(editor.choice->number, "20");
  type(editor.rows->newValues[Description], "Vini");
  editor.showFormat->trigger();
  EXPECT_EQ(editor.formatPage->name->text(), "GRM 1.0");
  editor.showRecords->trigger();
  click(editor.rows->newFlags->boxes[3]);
  click(editor.apply);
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
    EXPECT_EQ(editor.choice->number->count(), offered);
    type(editor.rows->newValues[Description], QByteArray(length, 'A'));
    EXPECT_EQ(editor.rows->faults[Description]->text(), "");
    QTest::keyClick(editor.rows->newValues[Description], Qt::Key_A);
    EXPECT_TRUE(editor.rows->faults[Description]->text().contains(QString::number(length)));
    editor.rows->newValues[Description]->clear();
    type(editor.rows->newValues[Value], "120");
    desk.ecr.forgetCommands();
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.apply);
    EXPECT_TRUE(editor.rows->faults[Value]->text().startsWith(desk.text(reasons::outOfRange)));
    EXPECT_TRUE(desk.ecr.commands().empty());

    expectBox(desk.text(words::changesNotSent), Reply::Yes);
    choose(editor.choice->type, "3");
    const QString name = editor.rows->valuesRead[Description]->text();
    type(editor.rows->newValues[Value], "120");
    click(editor.apply);
    EXPECT_EQ(desk.ecr.record(35, 3, 1).mid(0, 3), QStringList({name, "120", "1"}));
  }
}

TEST(Editor, SendsTicketsAndPromotionsUntrimmedAndInCapitals) {
  RegisterDesk desk("VELMORA 360");
  RecordWindow ticket(desk.session(), tickets, nullptr);
  ticket.show();
  EXPECT_EQ(ticket.showFormat, nullptr);
  EXPECT_TRUE(ticket.rows->newValues[1]->toolTip().endsWith(" 10"));
  choose(ticket.choice->number, "5");
  for (const auto& [row, text] : {std::pair(0, "Buono"), {1, "2"}, {2, "5.29"}, {3, "a "}, {4, " "}})
    type(ticket.rows->newValues[std::size_t(row)], text);
  click(ticket.rows->newFlags->boxes[2]);
  desk.ecr.forgetCommands();
  click(ticket.apply);
  EXPECT_EQ(desk.ecr.commands().at(openingQuestions).toStdString(), "$4120!0 !5%BUONO!2$5,29!5\"A !   ");

  enum { Ceiling = 5, Threshold, TextB = 14 };
  RecordWindow promotion(desk.session(), promotions, nullptr);
  promotion.show();
  EXPECT_EQ(promotion.choice->number->count(), 5);  // of six
  type(promotion.rows->newValues[Threshold], "4");
  expectBox(desk.text(words::valuesAreWrong));
  click(promotion.apply);
  EXPECT_EQ(promotion.rows->faults[Ceiling]->text(), desk.text(Text{1026}));
  for (const auto& [row, text] : {std::pair<int, const char*>(1, " "), {Ceiling, "5"}, {TextB, "b"}})
    type(promotion.rows->newValues[std::size_t(row)], text);
  desk.ecr.forgetCommands();
  desk.ecr.inject({Fault::Kind::Refuse, "$4020"});
  expectBox(desk.text(words::notSent) + " 5");
  click(promotion.apply);
  EXPECT_EQ(desk.ecr.commands().at(openingQuestions).toStdString(), "$4020!0!1!1 !   !1!5!4       !B");
}

TEST(Editor, LinksAPlu) {
  enum { Department = 5, Kind = 7, Form = 10, DiscountForm = 12, DiscountKind, MarkUpForm, MarkUpKind };
  RegisterDesk desk("VELMORA 420");
  RecordWindow editor(desk.session(), internalPlus, nullptr);
  editor.show();
  choose(editor.choice->number, "6");  // an unused one
  type(editor.rows->newValues[Description], " Vino ");
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  EXPECT_TRUE(editor.rows->faults[Department]->text().startsWith(desk.text(reasons::outOfRange)));

  type(editor.rows->newValues[Department], "2");
  choose(picker(editor, Form), "2");
  choose(picker(editor, Kind), "3");
  ASSERT_EQ(picker(editor, DiscountForm)->itemText(1), "3 - Valore");
  choose(picker(editor, DiscountForm), "3 - Valore");
  EXPECT_EQ(picker(editor, DiscountKind)->count(), 5);
  choose(picker(editor, MarkUpKind), "7");  // alone
  EXPECT_EQ(picker(editor, MarkUpForm)->text(), "2 - Percentuale");
  desk.ecr.inject({Fault::Kind::Refuse, "$3020"});
  expectBox("Invio NON eseguito !  Err=5");
  click(editor.apply);
  desk.ecr.forgetCommands();
  click(editor.apply);
  const std::vector<QByteArray>& sent = desk.ecr.commands();
  EXPECT_EQ(std::vector(sent.begin() + openingQuestions, sent.end()),
            (std::vector<QByteArray>{"$3020!0 !6% Vino    !2 !3!0  !2  !3!1!2!7", "$3013!0 !6!1 "}));

  choose(picker(editor, DiscountKind), "4");
  type(picker(editor, MarkUpForm)->lineEdit(), " ");
  click(editor.apply);
  EXPECT_EQ(desk.ecr.record(30, 0, 6).mid(14, 4), QStringList({"3", "4", "0", "0"}));

  choose(picker(editor, DiscountForm), "2");  // no form of discount
  expectBox(desk.text(words::valuesAreWrong));
  click(editor.apply);
  EXPECT_TRUE(editor.rows->faults[DiscountForm]->text().startsWith(desk.text(reasons::outOfRange)));
  expectBox(desk.text(words::changesNotSent), Reply::Yes);
  choose(editor.choice->number, "1");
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
      type(editor.rows->newValues[box], " ");
    click(editor.apply);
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
    ASSERT_NE(editor.rows->valuesRead[Description]->text(), "");
    type(editor.rows->newValues[Description], " ");
    click(editor.apply);
    EXPECT_EQ(editor.rows->valuesRead[Description]->text(), "");
  }
}

// Whoever sells with them needs a name and a rate, and one blank is soon typed.
TEST(Editor, LeavesADepartmentOrPluAsItIsForOneBlank) {
  RegisterDesk desk("VELMORA 420", Language::German);
  for (const Database* database : {&departments, &internalPlus}) {
    SCOPED_TRACE(database->names.file.abbreviation);
    const QStringList before = desk.ecr.record(database->protocol.number, 0, 1);
    RecordWindow editor(desk.session(), *database, nullptr);
    editor.show();
    type(editor.rows->newValues[Description], " ");
    if (database == &departments)
      type(editor.rows->newValues[GoodsVat], " ");
    click(editor.apply);
    EXPECT_EQ(editor.deliveryLamp->colour(), platform::colours::lightGreen);
    EXPECT_EQ(desk.ecr.record(database->protocol.number, 0, 1), before);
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
        click(editor.choice->explain);
        savePicture(editor, "editor-legend", code);
      }
      if (editor.showFormat != nullptr && &database != &vatRates) {
        editor.showFormat->trigger();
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
      type(editor.rows->newValues[row], text);
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.apply);
    savePicture(editor, "editor-refused", code);
  }
}

}  // namespace

#include <QSignalSpy>
#include <QTest>

#include "configurator/databases/editor/editorwindow.h"
#include "configurator/databases/tests/linkeddesk.h"
#include "devices/calls.h"

namespace {

using namespace configurator;
using common::Language;
using configurator::testing::LinkedDesk;
using configurator::testing::ProgressLines;
using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::savePicture;
using Fault = simulator::Register::Fault;

// Rows, as in the departments' editor.
enum Row {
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

void type(QLineEdit* box, const char* text) {
  ASSERT_TRUE(box->isVisible() && box->isEnabled());
  QTest::mouseClick(box, Qt::LeftButton);
  box->selectAll();
  QTest::keyClicks(box, text);
}

void choose(platform::ChoiceBox* box, const char* text) {
  ASSERT_TRUE(box->isVisible() && box->isEnabled());
  box->lineEdit()->selectAll();
  QTest::keyClicks(box, text);
  QTest::keyClick(box, Qt::Key_Return);
}

void click(QAbstractButton* button) {
  ASSERT_TRUE(button->isVisible() && button->isEnabled()) << button->text().toStdString();
  QTest::mouseClick(button, Qt::LeftButton);
}

QByteArray request(const char* operation, const char* type, const char* record) {
  return devices::encodeCall({"NDB", "Request", QString(operation).left(2), operation, type, record});
}

TEST(Editor, SendsWhatIsTypedAndShowsWhatTheRegisterHas) {
  LinkedDesk desk;
  DbEditor editor(desk.session(), departments, nullptr);
  editor.show();
  EXPECT_EQ(editor.Combo2->count(), 50);
  EXPECT_EQ(editor.Text1[Description]->text(), "ALIMENTARI");
  EXPECT_FALSE(editor.Text2[ServicesVat]->isEnabled());  // not kept by this register
  EXPECT_EQ(editor.Text2[13], nullptr);

  click(editor.Next);
  EXPECT_EQ(editor.Combo2->text(), "2");
  type(editor.Text2[Description], "Vini");
  type(editor.Text2[Price1], "1.50");
  click(editor.Check2[2]);
  click(editor.Command3);
  const QStringList record = desk.ecr.record(32, 0, 2);
  EXPECT_EQ(record.mid(0, 2), QStringList({"VINI", "1,50"}));
  EXPECT_EQ(record[5], "4");  // what was not typed
  EXPECT_EQ(record[8], "4");
  EXPECT_EQ(editor.Text1[Description]->text(), "VINI");
  EXPECT_EQ(editor.Text2[Description]->text(), "");
  EXPECT_TRUE(editor.Check1[2]->isChecked() && editor.Check2[2]->isChecked());
  EXPECT_EQ(editor.Shape1->colour(), platform::colours::lightGreen);
  EXPECT_TRUE(desk.session().DatiInviatiEcr);
}

TEST(Editor, KeepsWhatWasTypedWhenTheRegisterRefusesIt) {
  LinkedDesk desk;
  DbEditor editor(desk.session(), hourBands, nullptr);
  editor.show();
  type(editor.Text2[Description], "NOTTE");
  desk.ecr.inject({Fault::Kind::Refuse, request("3620", "0", "1"), 5});
  expectBox(desk.text(Text{540}) + "5");
  click(editor.Command3);
  EXPECT_EQ(editor.Text2[Description]->text(), "NOTTE");
  EXPECT_EQ(editor.Text1[Description]->text(), "MATTINA");
  EXPECT_EQ(editor.Shape1->colour(), platform::colours::lightRed);

  desk.ecr.inject({Fault::Kind::DropLine, request("3620", "0", "1")});
  expectBox(desk.text(Text{540}) + "999");
  click(editor.Command3);
  EXPECT_TRUE(editor.isVisible());
}

TEST(Editor, ShowsNoOtherRecordAfterARefusedRead) {
  LinkedDesk desk;
  desk.ecr.setRecord(32, 0, 1, {"ALIMENTARI", "1,00", "", "", "", "3", "", "", "5"});
  DbEditor editor(desk.session(), departments, nullptr);
  editor.show();
  desk.ecr.inject({Fault::Kind::Refuse, "$3213!0 !2", 5});
  expectBox("5" + desk.text(Text{693}) + "2");
  choose(editor.Combo2, "2");
  EXPECT_EQ(editor.Text1[Description]->text() + editor.Text1[GoodsVat]->text(), "");
  EXPECT_FALSE(editor.Check1[0]->isChecked() || editor.Check2[0]->isChecked());
  EXPECT_FALSE(editor.Command3->isEnabled());
  choose(editor.Combo2, "3");
  EXPECT_EQ(editor.Text1[Description]->text(), "PANE");
  EXPECT_TRUE(editor.Command3->isEnabled());
}

TEST(Editor, AsksBeforeChangesAreLost) {
  LinkedDesk desk;
  DbEditor editor(desk.session(), departments, nullptr);
  editor.show();
  expectBox(desk.text(Text{537}));
  choose(editor.Combo2, "51");
  EXPECT_EQ(editor.Combo2->text(), "1");

  type(editor.Text2[Price1], "2");
  const QString question = desk.text(Text{840}) + "1" + desk.text(Text{841});
  expectBox(question, Reply::No);
  choose(editor.Combo2, "4");
  EXPECT_EQ(editor.Combo2->text(), "1");
  EXPECT_EQ(editor.Text2[Price1]->text(), "2");
  editor.C11->trigger();
  editor.C12->trigger();
  EXPECT_TRUE(editor.Text2[Price1]->isVisible());
  EXPECT_EQ(editor.Text2[Price1]->text(), "2");
  expectBox(question, Reply::Yes);
  choose(editor.Combo2, "4");
  EXPECT_EQ(editor.Text1[Description]->text(), "ORTOFRUTTA");
  EXPECT_EQ(editor.Text2[Price1]->text(), "");
}

TEST(Editor, SaysWhyAValueIsRefused) {
  LinkedDesk desk;
  DbEditor editor(desk.session(), departments, nullptr);
  editor.show();
  type(editor.Text2[Price1], "12a");
  type(editor.Text2[Halo], "3,10");
  type(editor.Text2[Lalo], "3,90");
  desk.ecr.forgetCommands();
  expectBox(desk.text(Text{538}));
  click(editor.Command3);
  EXPECT_TRUE(desk.ecr.commands().empty());
  EXPECT_EQ(editor.Text4[Price1]->text(), desk.text(Text{706}));
  EXPECT_EQ(editor.Text4[Halo]->text(), desk.text(Text{844}));
  EXPECT_EQ(editor.Text4[Lalo]->text(), desk.text(Text{844}));
  EXPECT_EQ(platform::background(*editor.Text2[Price1]), platform::colours::lightRed);

  type(editor.Text2[Price1], "12");
  EXPECT_EQ(editor.Text4[Price1]->text(), "");
  type(editor.Text2[Lalo], "3");
  QTest::keyClick(editor.Text2[Lalo], Qt::Key_Return);  // sends too
  EXPECT_EQ(desk.ecr.record(32, 0, 1)[1], "12");
}

TEST(Editor, TakesAnswersThatAreFilledUpWithBlanks) {
  LinkedDesk desk;
  desk.ecr.setRecord(32, 0, 1, {"ALIMENTARI  ", "   1,00", "", "", "", " 3", "", "1 "});
  DbEditor editor(desk.session(), departments, nullptr);
  editor.show();
  EXPECT_EQ(editor.Text1[Price1]->text(), "1,00");
  type(editor.Text2[Price2], "2");
  click(editor.Command3);  // with the VAT link as it was read
  EXPECT_EQ(desk.ecr.record(32, 0, 1)[2], "2");
}

TEST(Editor, PicksPromotionsOfTheRegister) {
  LinkedDesk desk("VELMORA 420");  // three forms with five, four and three promotions
  DbEditor editor(desk.session(), departments, nullptr);
  editor.show();
  choose(editor.Combo1, "3");
  EXPECT_EQ(editor.Combo3->text(), "1");
  EXPECT_EQ(editor.Combo3->count(), 2);  // the last one is the register's own
  choose(editor.Combo3, "9");
  EXPECT_EQ(editor.Combo3->text(), "1");
  choose(editor.Combo3, "2");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(32, 0, 1).mid(11, 2), QStringList({"3", "2"}));

  // A kind alone is one of the form that the department has.
  EXPECT_EQ(editor.Combo1->text(), "");
  EXPECT_EQ(editor.Combo3->count(), 2);
  choose(editor.Combo3, "1");
  EXPECT_EQ(editor.Combo1->text(), "3");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(32, 0, 1).mid(11, 2), QStringList({"3", "1"}));
  click(editor.Next);  // which has none
  EXPECT_EQ(editor.Combo3->count(), 4);
  choose(editor.Combo3, "4");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(32, 0, 2).mid(11, 2), QStringList({"1", "4"}));

  type(editor.Combo1->lineEdit(), "2");  // follows the form after a save too
  EXPECT_EQ(editor.Combo3->text(), "1");
  type(editor.Combo1->lineEdit(), "4");
  EXPECT_EQ(editor.Combo1->text(), "1");

  desk.session().limits.promozioni = {};
  click(editor.Command3);
  EXPECT_FALSE(editor.Combo1->isEnabled() || editor.Combo3->isEnabled());
}

TEST(Editor, ChangesLittleOverAViewOnlyLink) {
  for (const Language language : {Language::Italian, Language::English}) {
    LinkedDesk desk("VELMORA 240", language);
    desk.viewOnly = true;
    desk.ecr.setState("0111111111111");
    desk.link(desk.ecr);
    ASSERT_TRUE(desk.session().SoloVisualizzazione);
    const bool abroad = language != Language::Italian;
    DbEditor editor(desk.session(), departments, nullptr);
    editor.show();
    EXPECT_EQ(editor.Text1[Description]->text(), "ALIMENTARI");
    EXPECT_FALSE(editor.Text2[Description]->isEnabled() || editor.Text2[Halo]->isEnabled());
    EXPECT_EQ(editor.Text2[Price1]->isEnabled(), abroad);
    EXPECT_EQ(editor.Check2[0]->isEnabled(), abroad);
    EXPECT_EQ(editor.Command3->isEnabled(), abroad);
    DbEditor bands(desk.session(), hourBands, nullptr);
    bands.show();
    EXPECT_FALSE(bands.Command3->isEnabled());
  }
}

TEST(Editor, FindsPaymentFormsByTheirType) {
  LinkedDesk desk;
  desk.ecr.setRecords(33, 3, 0);
  DbEditor editor(desk.session(), payments, nullptr);
  editor.show();
  enum { Decimals = 1, Rate = 3 };
  EXPECT_EQ(editor.Types->text(), "1  Contante (Euro+valute)");
  EXPECT_FALSE(editor.Text2[Rate]->isVisible());  // the register's own money
  click(editor.Next);
  editor.Text2[Description]->setFocus();
  QTest::keyClick(editor.Text2[Description], Qt::Key_Tab);
  EXPECT_EQ(editor.focusWidget(), editor.Text2[Decimals]);  // the next row
  type(editor.Text2[Decimals], "3");
  type(editor.Text2[Rate], "1.1");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(33, 1, 2),
            QStringList({"3", "0", "DOLLARO USA", "1,1", "1", "1", "0", "0,00", "0,00", "", "", ""}));

  choose(editor.Types, "4");
  EXPECT_EQ(editor.Text1[Description]->text(), "CARTA DI CREDITO");
  EXPECT_EQ(editor.Combo2->count(), 5);
  expectBox(desk.text(Text{712}));
  choose(editor.Types, "3");
  EXPECT_TRUE(editor.Types->text().startsWith("4 "));
  type(editor.Text2[Description], "VISA");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(33, 4, 1)[2], "VISA");

  editor.C11->trigger();
  EXPECT_TRUE(editor.formatList->isVisible());
  editor.C12->trigger();
  EXPECT_TRUE(editor.Types->text().startsWith("1 "));
  EXPECT_EQ(editor.Text1[Description]->text(), "CONTANTI");
}

TEST(Editor, ProgramsVatRates) {
  LinkedDesk desk("VELMORA 4200I", Language::English);
  desk.ecr.setFormat(34, 4, 3);
  DbEditor editor(desk.session(), vatRates, nullptr);
  editor.show();
  EXPECT_FALSE(editor.Check2.at(2)->isEnabled());  // the register gets none but the first flag
  EXPECT_EQ(editor.Combo2->count(), 8);            // the ninth is the register's own
  choose(editor.Combo2, "7");
  type(editor.Text2[1], "12.5");
  click(editor.Command3);
  EXPECT_EQ(desk.ecr.record(34, 1, 7).mid(1, 2), QStringList({"12,5", "1"}));
  choose(editor.Combo2, "8");
  expectBox(desk.text(Text{761}));
  click(editor.Command3);
}

TEST(Editor, DoesNotOpenWithoutTheDatabase) {
  LinkedDesk desk;
  desk.ecr.setFormat(36, 2, 0);
  desk.ecr.setRecords(32, 0, 0);
  for (const auto& [database, reason] : {std::pair(&hourBands, Text{762}), std::pair(&departments, Text{709})}) {
    DbEditor editor(desk.session(), *database, nullptr);
    const QSignalSpy closed(&editor, &platform::Window::closed);
    expectBox(desk.session().texts.trimmed(reason));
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
  QString row() const {
    QStringList texts;
    for (int column = RowToEdit::Mark; column < cells.columns(); ++column)
      texts += cells.text(2, column);
    return texts.join(u'|');
  }
  platform::CellStore cells;
};

TEST(Editor, ChangesARowOfTheWorkspace) {
  LinkedDesk desk;
  ProgressLines progress;
  for (const Database* database : {&departments, &payments})
    ASSERT_EQ(TRANSFDAECR(desk.session(), *database, progress), Outcome::done());
  desk.session().link().close();
  desk.ecr.forgetCommands();

  Workspace rows({"BEVANDE", "1,00", "", "", "", "4", "", "2", "", "", "", "", "", "", "", "", "", "5", ""});
  DbEditor editor(desk.session(), departments, nullptr, {&rows.cells, 2});
  const QSignalSpy changed(&editor, &DbEditor::rowChanged);
  editor.show();
  EXPECT_EQ(editor.Label2->text(), "Reparto 2");
  EXPECT_EQ(editor.Combo2, nullptr);
  EXPECT_EQ(editor.Text1[Description]->text(), "BEVANDE");
  editor.C11->trigger();
  EXPECT_EQ(editor.formatList->Text3->text(), "REP 1.0");
  editor.C12->trigger();
  type(editor.Text2[Description], "Vini");
  type(editor.Text2[Price2], "2.50");
  click(editor.Check2[1]);
  click(editor.Command3);
  EXPECT_FALSE(editor.isVisible());
  EXPECT_EQ(changed.size(), 1);
  EXPECT_EQ(rows.row().toStdString(), "  Mod.|Vini|1,00|2,50|||4||2||||||||||7|");

  // The second payment form is a currency; a field that the register minds itself stays.
  Workspace forms({"DOLLARO", "2", "0", "1,08", "1", "1", "0,00", "0,00", "", "", "", "0"});
  DbEditor form(desk.session(), payments, nullptr, {&forms.cells, 2});
  form.show();
  type(form.Text2[3], "1.1");
  type(form.Text2[Description], " ");
  click(form.Command3);
  EXPECT_EQ(forms.row().toStdString(), "  Mod.||2|0|1,1|1|1|0,00|0,00||||0");
  EXPECT_TRUE(desk.ecr.commands().empty());

  Workspace bands({"SERA", "", "0"});
  DbEditor missing(desk.session(), hourBands, nullptr, {&bands.cells, 2});
  expectBox(desk.text(Text{729}));
  missing.show();
  EXPECT_FALSE(missing.isVisible());
}

TEST(Editor, OpensFromTheMainWindow) {
  LinkedDesk desk;
  Main window(desk.session(),
              {.editors = {{Editor::DBOrari, editorOf(hourBands)}}, .configurations = {}, .RICONVERTIDATI = {}});
  window.show();
  window.open(Editor::DBOrari);
  auto* const editor = window.findChild<DbEditor*>();
  ASSERT_NE(editor, nullptr);
  EXPECT_TRUE(editor->isVisible());
  EXPECT_FALSE(window.isEnabled());
  editor->C3->trigger();
  EXPECT_TRUE(window.isEnabled());
}

TEST(Editor, OpensAgain) {
  LinkedDesk desk("VELMORA 420");
  DbEditor editor(desk.session(), departments, nullptr);
  for (int time = 0; time < 2; ++time) {
    editor.show();
    choose(editor.Combo1, "2");
    EXPECT_EQ(editor.Combo3->text(), "1");
    editor.C3->trigger();
    EXPECT_FALSE(editor.isVisible());
  }
}

// For the eye: every editor with a value that it refuses, and its format.
TEST(Editor, Pictures) {
  const struct {
    const Database& database;
    const char* name;
  } editors[] = {{departments, "departments"}, {payments, "payments"}, {vatRates, "vat"}, {hourBands, "hours"}};
  for (const Language language : common::languages) {
    LinkedDesk desk("VELMORA 420", language);
    for (const auto& [database, name] : editors) {
      DbEditor editor(desk.session(), database, nullptr);
      editor.show();
      savePicture(editor, QString("editor-") + name, common::languageCode(language));
      if (&database == &hourBands)
        continue;
      editor.C11->trigger();
      savePicture(editor, QString("editor-format-") + name, common::languageCode(language));
      editor.C12->trigger();
    }
    DbEditor editor(desk.session(), departments, nullptr);
    editor.show();
    desk.session().limits.LimitiDescrittori["REP"] = 10;
    type(editor.Text2[Description], "VINI");
    type(editor.Text2[Price1], "12a");
    type(editor.Text2[GoodsVat], "12");
    type(editor.Text2[Halo], "3,10");
    type(editor.Text2[Lalo], "3,90");
    expectBox(desk.text(Text{538}));
    click(editor.Command3);
    savePicture(editor, "editor-refused", common::languageCode(language));
  }
}

}  // namespace

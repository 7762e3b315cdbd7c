#include <QSignalSpy>

#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/lookupwindow.h"
#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/databases/barcodes/plusendingwindow.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/shell/helpwindow.h"
#include "platform/inifile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::savePicture;
using platform::testing::waitFor;

constexpr auto completed = Text{781};
constexpr auto alreadyThere = Text{812};
constexpr auto wasNotSent = Text{1274};

// Rows of the editor.
constexpr int name = 0, price = 1, department = 5, halo = 8, lalo = 9, discountForm = 12, stock = 17;

QString linesOf(const QListWidget& list) {
  QStringList lines;
  for (int row = 0; row < list.count(); ++row)
    lines += list.item(row)->text();
  return lines.join(u'\n');
}

void searchFor(SearchBar& bar, const char* text) {
  QTest::keyClicks(bar.code, text);
  click(bar.next);
}

// Returns when the program has dealt with it.
void scan(PluDesk& desk, const QString& reading) {
  const QSignalSpy arrived(&desk.session.link().reader, &devices::ReaderControl::codeRead);
  desk.ecr.scan(reading);
  EXPECT_TRUE(waitFor([&] { return !arrived.isEmpty(); }));
}

struct LookUp {
  explicit LookUp(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : desk(model, language) {
    window.show();
  }

  void choose(PluOperation operation) { click(window.operations[static_cast<std::size_t>(operation)]); }
  void enter(const char* code, int typeEntry = 0) {
    window.codeType->setCurrentIndex(typeEntry);
    QTest::keyClicks(window.typedCode, code);
    click(window.lookUp);
  }
  QString lastLine() const { return linesOf(*window.report).section(u'\n', -1); }

  PluDesk desk;
  LookUpWindow window{desk.session, nullptr};
};

TEST(PluLookUp, InsertsATypedPluThatHasWhatItNeeds) {
  LookUp lookUp("VELMORA 420");
  PluDesk& desk = lookUp.desk;
  EXPECT_FALSE(lookUp.window.codeEntry->isVisible());
  lookUp.choose(PluOperation::Insert);
  const Visit<PluWindow> visit([&](PluWindow& editor) {
    EXPECT_EQ(editor.windowTitle(), desk.text(Text{1006}));
    type(editor, {{halo, "10,50"}, {lalo, "10,80"}});
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.apply);
    for (const auto& [row, fault] : {std::pair(name, Text{894}), {department, reasons::outOfRange}, {lalo, Text{844}}})
      EXPECT_TRUE(editor.rows->faults[row]->text().startsWith(desk.text(fault))) << row;
    type(editor, {{name, "Subtotale"}});
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.apply);
    EXPECT_EQ(editor.rows->faults[name]->text(), "Scritta TOTALE.");
    EXPECT_TRUE(desk.sent("$3112").isEmpty());

    type(editor, {{name, " Riso "}, {price, "2.30"}, {department, "3"}, {lalo, "1"}, {discountForm, "3"}});
    editor.rows->newFlags->boxes[2]->click();
    desk.ecr.inject({.command = "$3112", .value = 7});
    expectBox(desk.text(Text{1001}) + '7');
    click(editor.apply);
    EXPECT_EQ(editor.rows->newValues[name]->text(), " Riso ") << "what was typed went with the refused PLU";
    click(editor.apply);
    EXPECT_FALSE(editor.isVisible());
  });
  lookUp.enter("8000000000040");
  const QByteArray inserted = "$3112!0!1-8000000000040% Riso$2,30   !3  !4%10,50!1   !3!1  ";
  EXPECT_EQ(desk.sent("$3112"), QByteArrayList({inserted, inserted}));
  EXPECT_EQ(lookUp.lastLine(), " 8000000000040 : PLU inserito");
  EXPECT_TRUE(desk.session.hasSent);
}

TEST(PluLookUp, LetsCodesBeTypedWhereNoReaderWasEverChosen) {
  PluDesk desk;
  desk.session.readerPlace.clear();
  LookUpWindow window(desk.session, nullptr);
  window.show();
  click(window.operations.front());
  EXPECT_TRUE(window.readerPlaces[0]->isChecked() && window.typedCode->isVisible());
}

TEST(PluLookUp, RefusesCodesWithTheirLines) {
  LookUp lookUp;
  lookUp.choose(PluOperation::Insert);
  lookUp.enter("800000000004");
  EXPECT_EQ(
      lookUp.lastLine(),
      "800000000004  ( Tipo=1 - EAN13 )  .  Lunghezza o tipo del codice non validi  ---->  Operazione annullata ! ");
  lookUp.enter("ab12", 5);
  EXPECT_TRUE(lookUp.lastLine().contains(lookUp.desk.text(words::characterNotAllowed)));
  expectBox(lookUp.desk.text(alreadyThere));
  lookUp.enter("8000000000019");
  EXPECT_EQ(lookUp.lastLine(), "8000000000019 : " + lookUp.desk.text(alreadyThere));
  lookUp.choose(PluOperation::Modify);
  expectBox(lookUp.desk.text(Text{813}));
  lookUp.enter("80000020", 1);
  lookUp.desk.ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = -1});
  lookUp.enter("80000013", 1);
  EXPECT_TRUE(lookUp.lastLine().startsWith("80000013  ( Tipo=2 - EAN 8 )  998 (")) << lookUp.lastLine().toStdString();
}

TEST(PluLookUp, ModifiesAScannedPluAndIgnoresReadingsMeanwhile) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  PluDesk& desk = lookUp.desk;
  click(lookUp.window.readerPlaces[1]);
  scan(desk, "d8000000000019");  // no operation yet
  lookUp.choose(PluOperation::Modify);
  {
    const Visit<HelpWindow> help([](HelpWindow& page) { EXPECT_GT(page.lines->count(), 5); });
    lookUp.window.help->trigger();
  }
  expectBox(desk.text(Text{816}));
  scan(desk, "z123");
  const Visit<PluWindow> visit([&](PluWindow& editor) {
    EXPECT_EQ(editor.rows->valuesRead[name]->text(), "TOMATO SAUCE 700G");
    Q_EMIT desk.session.link().scanned("1", CodeType::Ean13);
    type(editor, {{price, "1,99"}, {stock, "12"}});
    desk.ecr.inject({.command = "$3120", .value = 7});
    expectBox(desk.text(Text{1004}) + '7');
    click(editor.apply);
    EXPECT_EQ(editor.rows->newValues[price]->text(), "1,99");
    click(editor.apply);
    EXPECT_EQ(editor.rows->valuesRead[price]->text() + '/' + editor.rows->valuesRead[stock]->text(), "1,99/12");
    EXPECT_EQ(editor.rows->newValues[price]->text() + '/' + editor.rows->newValues[stock]->text(), "/12");
    EXPECT_EQ(editor.deliveryLamp->colour(), QColor(Qt::green));
  });
  scan(desk, "d8000000000026");
  EXPECT_EQ(linesOf(*lookUp.window.report),
            "8000000000026" + desk.text(Text{1005}) + "7\n 8000000000026 :" + desk.text(Text{1003}));
  EXPECT_EQ(desk.ecr.record(pluDatabase, 1, 2).mid(1, 2), QStringList({"TOMATO SAUCE 700G", "1,99"}));
}

TEST(PluLookUp, DeletesAPluButNotOneThatCouldNotBeRead) {
  LookUp lookUp;
  lookUp.choose(PluOperation::Delete);
  {
    lookUp.desk.ecr.inject({.command = "$3113", .value = 9});
    expectBox(lookUp.desk.text(Text{893}) + '9');
    const Visit<PluWindow> visit([](PluWindow& editor) {
      EXPECT_FALSE(editor.apply->isEnabled());
      EXPECT_EQ(editor.rows->valuesRead[name]->text(), "");
    });
    lookUp.enter("80000013", 1);
  }
  const Visit<PluWindow> visit([&lookUp](PluWindow& editor) {
    QTest::keyClick(editor.focusWidget(), Qt::Key_Return);  // the second of a hurried user
    EXPECT_EQ(lookUp.desk.ecr.records(pluDatabase, 2), 1);
    click(editor.apply);
  });
  lookUp.enter("80000013", 1);
  EXPECT_EQ(lookUp.lastLine(), " 80000013 : PLU cancellato");
  EXPECT_EQ(lookUp.desk.ecr.records(pluDatabase, 2), 0);
}

TEST(PluEditor, SendsLittleToARegisterWithReportsPending) {
  using enum PluOperation;
  for (const Language language : {Language::Italian, Language::English}) {
    PluDesk desk("VELMORA 4200", language);
    desk.session.viewOnly = true;
    const bool abroad = language != Language::Italian;
    for (const PluOperation operation : {Insert, Delete, Modify}) {
      PluWindow editor(desk.session, nullptr, operation, {"2", operation == Insert ? "80000020" : "80000013"});
      editor.show();
      EXPECT_EQ(editor.apply->isEnabled(), abroad && operation != Delete);
      EXPECT_EQ(editor.rows->newValues[price]->isEnabled(), abroad && operation != Delete);
      EXPECT_EQ(editor.rows->newValues[department]->isEnabled(), abroad && operation == Insert);
    }
  }
}

TEST(PluEditor, InsertsInCapitalsOnOneReleaseThatItModifiesAsTyped) {
  PluDesk desk("QLP120FX");
  desk.session.facts.release = "R2.1.0I";
  for (const auto& [operation, stored] : {std::pair(PluOperation::Insert, "RISO"), {PluOperation::Modify, "Riso"}}) {
    PluWindow editor(desk.session, nullptr, operation, {"6", "ABC"});
    editor.show();
    type(editor, {{name, "Riso"}, {department, "1"}});
    click(editor.apply);
    EXPECT_EQ(desk.ecr.record(pluDatabase, 6, 1).value(1), stored);
  }
}

TEST(PluSending, SendsOnlyTheChosenPlus) {
  PluDesk desk;
  desk.download();
  desk.change(5, [](Plu& plu) { plu.key = {"15", "matrix-0001"}; });
  desk.change(3, [](Plu& plu) { plu.deleted = true; });
  for (const int number : {1, 2})
    desk.change(number, [](Plu& plu) { plu.texts[price] = "9,99"; });
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  PluGrid& grid = *window.plus;
  expectBox("Selezionare almeno un PLU");
  click(window.send);
  for (const int row : {1, 2, 1, 3})
    clickRow(grid, row);
  click(window.readerPlaces[1]);
  EXPECT_EQ(platform::readProfile(desk.suite.program() + "/ConfigBCR.ini", "BCR", "Connessione"), "1");
  scan(desk, "amatrix-0001");
  expectBox("     other : " + desk.text(Text{776}));
  scan(desk, "aother");
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = 2});
  expectBox("998");
  clickRow(grid, 4);
  QStringList marks;
  for (int row = 1; row <= 5; ++row)
    marks += cell(grid, row, PluGrid::MarkColumn);
  EXPECT_EQ(marks, QStringList({"    --", "   Mod.", "  Del.", "    --", "   Ins."}));
  EXPECT_EQ(grid.cellColour(2, PluGrid::CodeColumn), QColor(Qt::cyan));
  expectBox(desk.text(words::leaveAnyway), platform::boxes::Reply::No);
  window.close();
  EXPECT_TRUE(window.isVisible());
  desk.ecr.forgetCommands();
  click(window.send);
  const QByteArrayList modified = desk.sent("$3120"), inserted = desk.sent("$3112");
  ASSERT_TRUE(modified.size() == 1 && inserted.size() == 1);
  EXPECT_TRUE(modified.front().startsWith("$3120!0!1-8000000000026-PASSATA 700 G$9,99"));
  EXPECT_TRUE(inserted.front().startsWith("$3112!0\"15+matrix-0001)CARAMELLE"));
  EXPECT_TRUE(linesOf(*window.report)
                  .endsWith("  PLU : " + QString("matrix-0001").leftJustified(40) +
                            " OK\n  \n  PLU inseriti : 1\n  PLU modificati : 1\n  \n"
                            "  Invio completato.\n  "));
  EXPECT_FALSE(grid.isVisible() || window.send->isEnabled());
  window.close();
  EXPECT_FALSE(window.isVisible());
}

TEST(PluSending, GoesOnAfterARefusalAndNamesWhatSilenceLeavesOut) {
  PluDesk desk;
  desk.download();
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  desk.ecr.inject({.command = "#NDB", .value = 7});
  expectBox("7");
  clickRow(*window.plus, 1);
  EXPECT_EQ(cell(*window.plus, 1, PluGrid::MarkColumn), "    --") << "a refusal does not tell that it is new";
  for (const int row : {1, 2, 3})
    clickRow(*window.plus, row);
  desk.ecr.inject({.command = "$3120!0!1-8000000000019", .value = 7});
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = "$3120!0!1-8000000000026", .times = 2});
  click(window.send);
  EXPECT_EQ(desk.sent("$3120").size(), 3);
  EXPECT_TRUE(linesOf(*window.report).contains("Errore =7\n"));
  EXPECT_EQ(linesOf(*window.report).count(desk.text(wasNotSent)), 1);
  EXPECT_EQ(window.report->currentItem()->text(), desk.text(Text{782}));

  // What the register has neither taken nor refused stays chosen.
  QStringList marks;
  for (int row = 1; row <= 4; ++row)
    marks += cell(*window.plus, row, PluGrid::MarkColumn).trimmed();
  EXPECT_EQ(marks, QStringList({"--", "Mod.", "Mod.", "--"}));
  savePicture(window, "configurator-plu-browser-left", "ITA");
  desk.ecr.forgetCommands();
  desk.ecr.dropLines();
  click(window.send);
  EXPECT_EQ(desk.sent("$3120").size(), 2);
  EXPECT_EQ(window.report->currentItem()->text(), desk.text(completed));
  EXPECT_FALSE(window.plus->isVisible() || window.send->isEnabled());
}

TEST(PluSending, SendsNothingToAnotherRegister) {
  PluDesk desk;
  desk.download();
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  clickRow(*window.plus, 1);
  desk.ecr.setParameter("text", desk.session.facts.taxLine(), "P.IVA 99");
  const QStringList before = desk.ecr.dump();
  expectBox("P.IVA 99", platform::boxes::Reply::No);
  click(window.send);
  EXPECT_EQ(desk.ecr.dump(), before);
  EXPECT_TRUE(linesOf(*window.report).contains("995 (" + desk.text(Text{1738})));
  EXPECT_EQ(linesOf(*window.report).count(desk.text(wasNotSent)), 1);
  expectBox("P.IVA 99", platform::boxes::Reply::Yes);
  click(window.send);
  EXPECT_TRUE(linesOf(*window.report).contains(desk.text(completed)));
}

TEST(PluPicker, StepsThroughTheHitsAndPicksOnlyWhatAKeyCanHave) {
  PluDesk desk;
  desk.ecr.setRecord(pluDatabase, 7, 0, {"2100001", "AL PESO"});
  desk.download();
  desk.change(2, [](Plu& plu) { plu.deleted = true; });
  QWidget asker;
  PluPicker picker(desk.session, nullptr);
  EXPECT_GE(picker.plus->columnWidth(PluGrid::CodeColumn), platform::pixels(4200));  // or codes are cut off
  QStringList picks;
  QObject::connect(&picker, &PluPicker::picked, [&](const PickedPlu& plu) {
    EXPECT_TRUE(asker.isEnabled());
    picks += QStringList{plu.type, plu.code, plu.department, plu.description}.join(u'/');
  });
  picker.pickFor(asker);
  PluGrid& grid = *picker.plus;
  EXPECT_EQ(cell(grid, 2, 1) + cell(grid, 2, 2) + cell(grid, 2, 4), "1 ----------");
  clickRow(grid, 2);
  expectBox(desk.text(Text{467}));
  clickRow(grid, 5);
  EXPECT_FALSE(asker.isEnabled() || picker.confirm->isEnabled());

  searchFor(*picker.search, "8000000000");
  EXPECT_EQ(grid.currentRow(), 1);
  click(picker.search->next);
  EXPECT_EQ(grid.currentRow(), 3);
  EXPECT_FALSE(grid.cellColour(1, PluGrid::CodeColumn).isValid() || picker.search->code->isEnabled());
  expectBox(desk.text(Text{532}));
  click(picker.search->next);
  EXPECT_FALSE(picker.confirm->isEnabled());
  click(picker.search->next);
  click(picker.confirm);

  picker.pickFor(asker);
  clickRow(grid, 4);
  EXPECT_EQ(picks, QStringList({"1/8000000000019/1/SPAGHETTI 500 G", "2/80000013/1/CARAMELLE"}));

  const QSignalSpy cancelled(&picker, &PluPicker::nonePicked);
  for (QPushButton* way : {picker.exit, picker.pickNone}) {
    picker.pickFor(asker);
    click(way);
    EXPECT_TRUE(asker.isEnabled());
    EXPECT_EQ(cancelled.size(), way == picker.pickNone);
  }
}

TEST(PluWindows, SendAndPickNoPluWhoseLongCodeIsLost) {
  PluDesk desk;
  desk.download();
  desk.change(2, [](Plu& plu) { plu.key = {"15", "matrix-0001"}; });
  platform::deleteFile(desk.file("Descr.PE1"));
  PluSendingWindow sending(desk.session, nullptr);
  sending.show();
  expectBox(desk.text(words::codeMissing));
  clickRow(*sending.plus, 2);
  EXPECT_EQ(cell(*sending.plus, 2, PluGrid::MarkColumn), "    --");
  PluPicker picker(desk.session, nullptr);
  picker.show();
  expectBox(desk.text(words::codeMissing));
  clickRow(*picker.plus, 2);
  EXPECT_TRUE(picker.isVisible());
}

TEST(PluWindows, AreFitForEveryLanguage) {
  for (const Language language : common::languages) {
    LookUp lookUp("VELMORA 4200", language);
    PluDesk& desk = lookUp.desk;
    const QString code = common::languageCode(language);
    desk.download();
    lookUp.choose(PluOperation::Modify);
    lookUp.enter("123");
    {
      const Visit<PluWindow> visit([&](PluWindow& editor) { savePicture(editor, "configurator-plu-editor", code); });
      lookUp.enter("8000000000019");
    }
    savePicture(lookUp.window, "configurator-plu-lookup", code);

    PluSendingWindow sending(desk.session, nullptr);
    sending.show();
    clickRow(*sending.plus, 2);
    searchFor(*sending.search, "33");
    EXPECT_EQ(sending.foundRow->text(), "Id.  3");
    EXPECT_GE(sending.plus->columnWidth(PluGrid::CodeColumn), platform::pixels(3000));
    savePicture(sending, "configurator-plu-browser", code);
    click(sending.send);
    savePicture(sending, "configurator-plu-browser-sent", code);
    const Visit<HelpWindow> help([](HelpWindow& page) { EXPECT_GT(page.lines->count(), 5); });
    sending.help->trigger();

    PluPicker picker(desk.session, nullptr);
    picker.show();
    searchFor(*picker.search, "26");
    savePicture(picker, "configurator-plu-picker", code);
  }
}

}  // namespace

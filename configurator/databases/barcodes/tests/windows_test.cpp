#include <QSignalSpy>

#include "configurator/databases/barcodes/lookupwindow.h"
#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/databases/barcodes/plusendingwindow.h"
#include "configurator/databases/barcodes/tests/shop.h"
#include "configurator/shell/helpwindow.h"
#include "platform/inifile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::savePicture;
using platform::testing::waitFor;

// Rows of the editor.
constexpr int name = 0, price = 1, department = 5, halo = 8, lalo = 9, discountForm = 12, stock = 17;

QString linesOf(const QListWidget& list) {
  QStringList lines;
  for (int row = 0; row < list.count(); ++row)
    lines += list.item(row)->text();
  return lines.join(u'\n');
}

void searchFor(SearchBar& bar, const char* text) {
  QTest::keyClicks(bar.text, text);
  click(bar.find);
}

// Returns when the program has dealt with it.
void scan(Shop& shop, const QString& reading) {
  const QSignalSpy arrived(&shop.session.link().reader, &devices::ReaderControl::codeRead);
  shop.ecr.scan(reading);
  EXPECT_TRUE(waitFor([&] { return !arrived.isEmpty(); }));
}

struct Counter {
  explicit Counter(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : shop(model, language) {
    window.show();
  }

  void choose(PluOperation operation) { click(window.Command1[static_cast<std::size_t>(operation)]); }
  void enter(const char* code, int typeEntry = 0) {
    window.Combo1->setCurrentIndex(typeEntry);
    QTest::keyClicks(window.Text3, code);
    click(window.Command2);
  }
  QString lastLine() const { return linesOf(*window.List1).section(u'\n', -1); }

  Shop shop;
  LookUpWindow window{shop.session, nullptr};
};

TEST(PluLookUp, InsertsATypedPluThatHasWhatItNeeds) {
  Counter counter("VELMORA 420");
  Shop& shop = counter.shop;
  EXPECT_FALSE(counter.window.Frame3->isVisible());
  counter.choose(PluOperation::Insert);
  const Visit<PluWindow> visit([&](PluWindow& editor) {
    EXPECT_EQ(editor.windowTitle(), shop.text(Text{1006}));
    type(editor, {{halo, "10,50"}, {lalo, "10,80"}});
    expectBox(shop.text(Text{538}));
    click(editor.apply);
    for (const auto& [row, fault] : {std::pair(name, Text{894}), {department, Text{843}}, {lalo, Text{844}}})
      EXPECT_TRUE(editor.rows->faults[row]->text().startsWith(shop.text(fault))) << row;
    type(editor, {{name, "Subtotale"}});
    expectBox(shop.text(Text{538}));
    click(editor.apply);
    EXPECT_EQ(editor.rows->faults[name]->text(), "Scritta TOTALE.");
    EXPECT_TRUE(shop.sent("$3112").isEmpty());

    type(editor, {{name, " Riso "}, {price, "2.30"}, {department, "3"}, {lalo, "1"}, {discountForm, "3"}});
    editor.rows->newFlags->boxes[2]->click();
    shop.ecr.inject({.command = "$3112", .value = 7});
    expectBox(shop.text(Text{1001}) + '7');
    click(editor.apply);
    EXPECT_EQ(editor.rows->newValues[name]->text(), " Riso ") << "what was typed went with the refused PLU";
    click(editor.apply);
    EXPECT_FALSE(editor.isVisible());
  });
  counter.enter("8000000000040");
  const QByteArray inserted = "$3112!0!1-8000000000040% Riso$2,30   !3  !4%10,50!1   !3!1  ";
  EXPECT_EQ(shop.sent("$3112"), QByteArrayList({inserted, inserted}));
  EXPECT_EQ(counter.lastLine(), " 8000000000040 : PLU inserito");
  EXPECT_TRUE(shop.session.hasSent);
}

TEST(PluLookUp, LetsCodesBeTypedWhereNoReaderWasEverChosen) {
  Shop shop;
  shop.session.readerPlace.clear();
  LookUpWindow window(shop.session, nullptr);
  window.show();
  click(window.Command1.front());
  EXPECT_TRUE(window.Option1[0]->isChecked() && window.Text3->isVisible());
}

TEST(PluLookUp, RefusesCodesWithTheirLines) {
  Counter counter;
  counter.choose(PluOperation::Insert);
  counter.enter("800000000004");
  EXPECT_EQ(
      counter.lastLine(),
      "800000000004  ( Tipo=1 - EAN13 )  .  Lunghezza o tipo del codice non validi  ---->  Operazione annullata ! ");
  counter.enter("ab12", 5);
  EXPECT_TRUE(counter.lastLine().contains(counter.shop.text(Text{706})));
  expectBox(counter.shop.text(Text{812}));
  counter.enter("8000000000019");
  EXPECT_EQ(counter.lastLine(), "8000000000019 : " + counter.shop.text(Text{812}));
  counter.choose(PluOperation::Modify);
  expectBox(counter.shop.text(Text{813}));
  counter.enter("80000020", 1);
  counter.shop.ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = -1});
  counter.enter("80000013", 1);
  EXPECT_TRUE(counter.lastLine().startsWith("80000013  ( Tipo=2 - EAN 8 )  998 (")) << counter.lastLine().toStdString();
}

TEST(PluLookUp, ModifiesAScannedPluAndIgnoresReadingsMeanwhile) {
  Counter counter("VELMORA 4200I", Language::English);
  Shop& shop = counter.shop;
  click(counter.window.Option1[1]);
  scan(shop, "d8000000000019");  // no operation yet
  counter.choose(PluOperation::Modify);
  {
    const Visit<HelpWindow> help([](HelpWindow& page) { EXPECT_GT(page.List1->count(), 5); });
    counter.window.C3->trigger();
  }
  expectBox(shop.text(Text{816}));
  scan(shop, "z123");
  const Visit<PluWindow> visit([&](PluWindow& editor) {
    EXPECT_EQ(editor.rows->valuesRead[name]->text(), "TOMATO SAUCE 700G");
    Q_EMIT shop.session.link().scanned("1", CodeType::Ean13);
    type(editor, {{price, "1,99"}, {stock, "12"}});
    shop.ecr.inject({.command = "$3120", .value = 7});
    expectBox(shop.text(Text{1004}) + '7');
    click(editor.apply);
    EXPECT_EQ(editor.rows->newValues[price]->text(), "1,99");
    click(editor.apply);
    EXPECT_EQ(editor.rows->valuesRead[price]->text() + '/' + editor.rows->valuesRead[stock]->text(), "1,99/12");
    EXPECT_EQ(editor.rows->newValues[price]->text() + '/' + editor.rows->newValues[stock]->text(), "/12");
    EXPECT_EQ(editor.deliveryLamp->colour(), QColor(Qt::green));
  });
  scan(shop, "d8000000000026");
  EXPECT_EQ(linesOf(*counter.window.List1),
            "8000000000026" + shop.text(Text{1005}) + "7\n 8000000000026 :" + shop.text(Text{1003}));
  EXPECT_EQ(shop.ecr.record(pluDatabase, 1, 2).mid(1, 2), QStringList({"TOMATO SAUCE 700G", "1,99"}));
}

TEST(PluLookUp, DeletesAPluButNotOneThatCouldNotBeRead) {
  Counter counter;
  counter.choose(PluOperation::Delete);
  {
    counter.shop.ecr.inject({.command = "$3113", .value = 9});
    expectBox(counter.shop.text(Text{893}) + '9');
    const Visit<PluWindow> visit([](PluWindow& editor) {
      EXPECT_FALSE(editor.apply->isEnabled());
      EXPECT_EQ(editor.rows->valuesRead[name]->text(), "");
    });
    counter.enter("80000013", 1);
  }
  const Visit<PluWindow> visit([&counter](PluWindow& editor) {
    QTest::keyClick(editor.focusWidget(), Qt::Key_Return);  // the second of a hurried user
    EXPECT_EQ(counter.shop.ecr.records(pluDatabase, 2), 1);
    click(editor.apply);
  });
  counter.enter("80000013", 1);
  EXPECT_EQ(counter.lastLine(), " 80000013 : PLU cancellato");
  EXPECT_EQ(counter.shop.ecr.records(pluDatabase, 2), 0);
}

TEST(PluEditor, SendsLittleToARegisterWithReportsPending) {
  using enum PluOperation;
  for (const Language language : {Language::Italian, Language::English}) {
    Shop shop("VELMORA 4200", language);
    shop.session.viewOnly = true;
    const bool abroad = language != Language::Italian;
    for (const PluOperation operation : {Insert, Delete, Modify}) {
      PluWindow editor(shop.session, nullptr, operation, {"2", operation == Insert ? "80000020" : "80000013"});
      editor.show();
      EXPECT_EQ(editor.apply->isEnabled(), abroad && operation != Delete);
      EXPECT_EQ(editor.rows->newValues[price]->isEnabled(), abroad && operation != Delete);
      EXPECT_EQ(editor.rows->newValues[department]->isEnabled(), abroad && operation == Insert);
    }
  }
}

TEST(PluEditor, InsertsInCapitalsOnOneReleaseThatItModifiesAsTyped) {
  Shop shop("QLP120FX");
  shop.session.facts.release = "R2.1.0I";
  for (const auto& [operation, stored] : {std::pair(PluOperation::Insert, "RISO"), {PluOperation::Modify, "Riso"}}) {
    PluWindow editor(shop.session, nullptr, operation, {"6", "ABC"});
    editor.show();
    type(editor, {{name, "Riso"}, {department, "1"}});
    click(editor.apply);
    EXPECT_EQ(shop.ecr.record(pluDatabase, 6, 1).value(1), stored);
  }
}

TEST(PluBrowser, SendsOnlyTheChosenPlus) {
  Shop shop;
  shop.download();
  shop.change(5, [](Plu& plu) { plu.key = {"15", "matrix-0001"}; });
  shop.change(3, [](Plu& plu) { plu.deleted = true; });
  for (const int number : {1, 2})
    shop.change(number, [](Plu& plu) { plu.texts[price] = "9,99"; });
  PluSendingWindow window(shop.session, nullptr);
  window.show();
  PluGrid& grid = *window.MSFlexGrid1;
  expectBox("Selezionare almeno un PLU");
  click(window.Command3);
  for (const int row : {1, 2, 1, 3})
    clickRow(grid, row);
  click(window.Option1[1]);
  EXPECT_EQ(platform::readProfile(shop.suite.program() + "/ConfigBCR.ini", "BCR", "Connessione"), "1");
  scan(shop, "amatrix-0001");
  expectBox("     other : " + shop.text(Text{776}));
  scan(shop, "aother");
  shop.ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = 2});
  expectBox("998");
  clickRow(grid, 4);
  QStringList marks;
  for (int row = 1; row <= 5; ++row)
    marks += cell(grid, row, PluGrid::MarkColumn);
  EXPECT_EQ(marks, QStringList({"    --", "   Mod.", "  Del.", "    --", "   Ins."}));
  EXPECT_EQ(grid.cellColour(2, PluGrid::CodeColumn), QColor(Qt::cyan));
  expectBox(shop.text(Text{738}), platform::boxes::Reply::No);
  window.close();
  EXPECT_TRUE(window.isVisible());
  shop.ecr.forgetCommands();
  click(window.Command3);
  const QByteArrayList modified = shop.sent("$3120"), inserted = shop.sent("$3112");
  ASSERT_TRUE(modified.size() == 1 && inserted.size() == 1);
  EXPECT_TRUE(modified.front().startsWith("$3120!0!1-8000000000026-PASSATA 700 G$9,99"));
  EXPECT_TRUE(inserted.front().startsWith("$3112!0\"15+matrix-0001)CARAMELLE"));
  EXPECT_TRUE(linesOf(*window.List1)
                  .endsWith("  PLU : " + QString("matrix-0001").leftJustified(40) +
                            " OK\n  \n  PLU inseriti : 1\n  PLU modificati : 1\n  \n"
                            "  Invio completato.\n  "));
  EXPECT_FALSE(grid.isVisible() || window.Command3->isEnabled());
  window.close();
  EXPECT_FALSE(window.isVisible());
}

TEST(PluBrowser, GoesOnAfterARefusalAndNamesWhatSilenceLeavesOut) {
  Shop shop;
  shop.download();
  PluSendingWindow window(shop.session, nullptr);
  window.show();
  shop.ecr.inject({.command = "#NDB", .value = 7});
  expectBox("7");
  clickRow(*window.MSFlexGrid1, 1);
  EXPECT_EQ(cell(*window.MSFlexGrid1, 1, PluGrid::MarkColumn), "    --") << "a refusal does not tell that it is new";
  for (const int row : {1, 2, 3})
    clickRow(*window.MSFlexGrid1, row);
  shop.ecr.inject({.command = "$3120!0!1-8000000000019", .value = 7});
  shop.ecr.inject({.kind = Fault::Kind::Garble, .command = "$3120!0!1-8000000000026", .times = 2});
  click(window.Command3);
  EXPECT_EQ(shop.sent("$3120").size(), 3);
  EXPECT_TRUE(linesOf(*window.List1).contains("Errore =7\n"));
  EXPECT_EQ(linesOf(*window.List1).count(shop.text(Text{1274})), 1);
  EXPECT_EQ(window.List1->currentItem()->text(), shop.text(Text{782}));

  // What the register has neither taken nor refused stays chosen.
  QStringList marks;
  for (int row = 1; row <= 4; ++row)
    marks += cell(*window.MSFlexGrid1, row, PluGrid::MarkColumn).trimmed();
  EXPECT_EQ(marks, QStringList({"--", "Mod.", "Mod.", "--"}));
  savePicture(window, "configurator-plu-browser-left", "ITA");
  shop.ecr.forgetCommands();
  shop.ecr.dropLines();
  click(window.Command3);
  EXPECT_EQ(shop.sent("$3120").size(), 2);
  EXPECT_EQ(window.List1->currentItem()->text(), shop.text(Text{781}));
  EXPECT_FALSE(window.MSFlexGrid1->isVisible() || window.Command3->isEnabled());
}

TEST(PluBrowser, SendsNothingToAnotherRegister) {
  Shop shop;
  shop.download();
  PluSendingWindow window(shop.session, nullptr);
  window.show();
  clickRow(*window.MSFlexGrid1, 1);
  shop.ecr.setParameter("text", shop.session.facts.taxLine(), "P.IVA 99");
  const QStringList before = shop.ecr.dump();
  expectBox("P.IVA 99", platform::boxes::Reply::No);
  click(window.Command3);
  EXPECT_EQ(shop.ecr.dump(), before);
  EXPECT_TRUE(linesOf(*window.List1).contains("995 (" + shop.text(Text{1738})));
  EXPECT_EQ(linesOf(*window.List1).count(shop.text(Text{1274})), 1);
  expectBox("P.IVA 99", platform::boxes::Reply::Yes);
  click(window.Command3);
  EXPECT_TRUE(linesOf(*window.List1).contains(shop.text(Text{781})));
}

TEST(PluPicker, StepsThroughTheHitsAndPicksOnlyWhatAKeyCanHave) {
  Shop shop;
  shop.ecr.setRecord(pluDatabase, 7, 0, {"2100001", "AL PESO"});
  shop.download();
  shop.change(2, [](Plu& plu) { plu.deleted = true; });
  QWidget asker;
  PluPicker picker(shop.session, nullptr);
  EXPECT_GE(picker.MSFlexGrid1->columnWidth(PluGrid::CodeColumn), platform::pixels(4200));  // or codes are cut off
  QStringList picks;
  QObject::connect(&picker, &PluPicker::picked, [&](const PickedPlu& plu) {
    EXPECT_TRUE(asker.isEnabled());
    picks += QStringList{plu.type, plu.code, plu.department, plu.description}.join(u'/');
  });
  picker.pickFor(asker);
  PluGrid& grid = *picker.MSFlexGrid1;
  EXPECT_EQ(cell(grid, 2, 1) + cell(grid, 2, 2) + cell(grid, 2, 4), "1 ----------");
  clickRow(grid, 2);
  expectBox(shop.text(Text{467}));
  clickRow(grid, 5);
  EXPECT_FALSE(asker.isEnabled() || picker.Command4->isEnabled());

  searchFor(*picker.search, "8000000000");
  EXPECT_EQ(grid.currentRow(), 1);
  click(picker.search->find);
  EXPECT_EQ(grid.currentRow(), 3);
  EXPECT_FALSE(grid.cellColour(1, PluGrid::CodeColumn).isValid() || picker.search->text->isEnabled());
  expectBox(shop.text(Text{532}));
  click(picker.search->find);
  EXPECT_FALSE(picker.Command4->isEnabled());
  click(picker.search->find);
  click(picker.Command4);

  picker.pickFor(asker);
  clickRow(grid, 4);
  EXPECT_EQ(picks, QStringList({"1/8000000000019/1/SPAGHETTI 500 G", "2/80000013/1/CARAMELLE"}));

  const QSignalSpy cancelled(&picker, &PluPicker::cancelled);
  for (QPushButton* way : {picker.Command1, picker.Command2}) {
    picker.pickFor(asker);
    click(way);
    EXPECT_TRUE(asker.isEnabled());
    EXPECT_EQ(cancelled.size(), way == picker.Command2);
  }
}

TEST(PluWindows, SendAndPickNoPluWhoseLongCodeIsLost) {
  Shop shop;
  shop.download();
  shop.change(2, [](Plu& plu) { plu.key = {"15", "matrix-0001"}; });
  platform::deleteFile(shop.file("Descr.PE1"));
  PluSendingWindow browser(shop.session, nullptr);
  browser.show();
  expectBox(shop.text(Text{1409}));
  clickRow(*browser.MSFlexGrid1, 2);
  EXPECT_EQ(cell(*browser.MSFlexGrid1, 2, PluGrid::MarkColumn), "    --");
  PluPicker picker(shop.session, nullptr);
  picker.show();
  expectBox(shop.text(Text{1409}));
  clickRow(*picker.MSFlexGrid1, 2);
  EXPECT_TRUE(picker.isVisible());
}

TEST(PluWindows, AreFitForEveryLanguage) {
  for (const Language language : common::languages) {
    Counter counter("VELMORA 4200", language);
    Shop& shop = counter.shop;
    const QString code = common::languageCode(language);
    shop.download();
    counter.choose(PluOperation::Modify);
    counter.enter("123");
    {
      const Visit<PluWindow> visit([&](PluWindow& editor) { savePicture(editor, "configurator-plu-editor", code); });
      counter.enter("8000000000019");
    }
    savePicture(counter.window, "configurator-plu-lookup", code);

    PluSendingWindow browser(shop.session, nullptr);
    browser.show();
    clickRow(*browser.MSFlexGrid1, 2);
    searchFor(*browser.search, "33");
    EXPECT_EQ(browser.Label2->text(), "Id.  3");
    EXPECT_GE(browser.MSFlexGrid1->columnWidth(PluGrid::CodeColumn), platform::pixels(3000));
    savePicture(browser, "configurator-plu-browser", code);
    click(browser.Command3);
    savePicture(browser, "configurator-plu-browser-sent", code);
    const Visit<HelpWindow> help([](HelpWindow& page) { EXPECT_GT(page.List1->count(), 5); });
    browser.C1->trigger();

    PluPicker picker(shop.session, nullptr);
    picker.show();
    searchFor(*picker.search, "26");
    savePicture(picker, "configurator-plu-picker", code);
  }
}

}  // namespace

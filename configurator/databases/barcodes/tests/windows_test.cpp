#include <QSignalSpy>

#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/lookupwindow.h"
#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/databases/barcodes/plusendingwindow.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/tests/bytes.h"
#include "configurator/shell/helpwindow.h"
#include "platform/inifile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::savePicture;
using platform::testing::waitFor;

constexpr auto scalesCode = Text{467};
constexpr auto noFurtherCode = Text{532};
constexpr auto notInList = Text{776};
constexpr auto completed = Text{781};
constexpr auto completedWithErrors = Text{782};
constexpr auto alreadyThere = Text{812};
constexpr auto notThere = Text{813};
constexpr auto unknownType = Text{816};
constexpr auto lowestAboveHighest = Text{844};
constexpr auto notRead = Text{893};
constexpr auto descriptionMissing = Text{894};
constexpr auto notInserted = Text{1001};
constexpr auto wasModified = Text{1003};
constexpr auto notModified = Text{1004};
constexpr auto modificationRefused = Text{1005};
constexpr auto insertionTitle = Text{1006};
constexpr auto wasNotSent = Text{1274};
constexpr auto userDeclined = Text{1738};

// A reader sends the letter of a code's type in front of the code.
const QString ean13 = "d", dataMatrix = "a", unknownLetter = "z";

// The reader of a window's codes.
enum ReaderPlace { NoReader, OnRegister };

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

// The beginning of the command that modifies a PLU.
QByteArray modificationOf(const char* code) {
  return commandOf("3120", {"0", "1", code});
}

// Returns when the program has dealt with the code.
void scan(PluDesk& desk, const QString& reading) {
  const QSignalSpy arrived(&desk.session.link().reader, &devices::ReaderControl::codeRead);
  desk.ecr.scan(reading);
  EXPECT_TRUE(waitFor([&] { return !arrived.isEmpty(); }));
}

// What is chosen beside a typed code.
enum CodeTypeEntry { Ean13, Ean8, Code39 = 5 };

struct LookUp {
  explicit LookUp(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : desk(model, language) {
    window.show();
  }

  void choose(PluOperation operation) { click(window.operations[static_cast<std::size_t>(operation)]); }
  void enter(const char* code, CodeTypeEntry type = Ean13) {
    window.codeType->setCurrentIndex(type);
    QTest::keyClicks(window.typedCode, code);
    click(window.lookUp);
  }
  QString lastLine() const { return linesOf(*window.report).section(u'\n', -1); }

  PluDesk desk;
  LookUpWindow window{desk.session, nullptr};
};

TEST(PluLookUp, InsertsNoPluWithoutWhatItNeeds) {
  LookUp lookUp("VELMORA 420");
  PluDesk& desk = lookUp.desk;
  EXPECT_FALSE(lookUp.window.codeEntry->isVisible()) << "the operation comes first";
  lookUp.choose(PluOperation::Insert);
  const Visit<PluWindow> visit([&](PluWindow& editor) {
    EXPECT_EQ(editor.windowTitle(), desk.text(insertionTitle));
    type(editor, {{halo, "10,50"}, {lalo, "10,80"}});
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.apply);
    for (const auto& [row, fault] :
         {std::pair(name, descriptionMissing), {department, reasons::outOfRange}, {lalo, lowestAboveHighest}})
      EXPECT_TRUE(editor.rows->faults[row]->text().startsWith(desk.text(fault))) << row;
    type(editor, {{name, "Subtotale"}});
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.apply);
    EXPECT_EQ(editor.rows->faults[name]->text(), "Scritta TOTALE.") << "receipts have this word for their own sum";
  });
  lookUp.enter("8000000000040");
  EXPECT_TRUE(desk.sent(pluCommand::insert).isEmpty());
}

TEST(PluLookUp, InsertsATypedPlu) {
  LookUp lookUp("VELMORA 420");
  PluDesk& desk = lookUp.desk;
  lookUp.choose(PluOperation::Insert);
  const Visit<PluWindow> visit([](PluWindow& editor) {
    type(editor, {{name, " Riso "}, {price, "2.30"}, {department, "3"}});
    type(editor, {{halo, "10,50"}, {lalo, "1"}, {discountForm, "3"}});
    constexpr int thirdFlag = 2;
    editor.rows->newFlags->boxes[thirdFlag]->click();
    click(editor.apply);
    EXPECT_FALSE(editor.isVisible());
  });
  lookUp.enter("8000000000040");
  EXPECT_EQ(lookUp.lastLine(), " 8000000000040 : PLU inserito");
  EXPECT_TRUE(desk.session.hasSent);

  constexpr int haloPlace = 9, laloPlace = 10, formPlace = pluField::firstAdjustment, kindPlace = formPlace + 1;
  QStringList plu(pluField::count, "");
  plu[pluField::description] = " Riso";
  plu[pluField::price] = "2,30";
  plu[pluField::department] = "3";
  plu[pluField::flags] = "4";
  plu[haloPlace] = "10,50";
  plu[laloPlace] = "1";
  plu[formPlace] = "3";
  plu[kindPlace] = "1";  // the first discount of the form, as none was chosen
  EXPECT_EQ(desk.sent(pluCommand::insert).value(0), commandOf("3112", QStringList{"0", "1", "8000000000040"} + plu));
}

TEST(PluLookUp, InsertsATypedPluAgainAfterARefusal) {
  LookUp lookUp("VELMORA 420");
  PluDesk& desk = lookUp.desk;
  lookUp.choose(PluOperation::Insert);
  const Visit<PluWindow> visit([&](PluWindow& editor) {
    type(editor, {{name, " Riso "}, {price, "2.30"}, {department, "3"}});
    desk.ecr.inject({.command = pluCommand::insert, .value = 7});
    expectBox(desk.text(notInserted) + '7');
    click(editor.apply);
    EXPECT_EQ(editor.rows->newValues[name]->text(), " Riso ") << "what was typed went with the refused PLU";
    click(editor.apply);
    EXPECT_FALSE(editor.isVisible());
  });
  lookUp.enter("8000000000040");
  const QByteArrayList inserted = desk.sent(pluCommand::insert);
  ASSERT_EQ(inserted.size(), 2);
  EXPECT_EQ(inserted[1], inserted[0]);
}

TEST(PluLookUp, LetsCodesBeTypedWhereNoReaderWasEverChosen) {
  PluDesk desk;
  desk.session.barCodeReaderPlace.clear();
  LookUpWindow window(desk.session, nullptr);
  window.show();
  click(window.operations.front());
  EXPECT_TRUE(window.readerPlaces[NoReader]->isChecked() && window.typedCode->isVisible());
}

TEST(PluLookUp, ListsEachCodeWithWhyItOpensNoEditor) {
  constexpr int fromNowOn = -1;
  LookUp lookUp;
  PluDesk& desk = lookUp.desk;
  lookUp.choose(PluOperation::Insert);
  lookUp.enter("800000000004");  // a digit is missing
  EXPECT_EQ(
      lookUp.lastLine(),
      "800000000004  ( Tipo=1 - EAN13 )  .  Lunghezza o tipo del codice non validi  ---->  Operazione annullata ! ");
  lookUp.enter("ab12", Code39);  // which has no small letters
  EXPECT_TRUE(lookUp.lastLine().contains(desk.text(words::characterNotAllowed)));
  expectBox(desk.text(alreadyThere));
  lookUp.enter("8000000000019");
  EXPECT_EQ(lookUp.lastLine(), "8000000000019 : " + desk.text(alreadyThere));
  lookUp.choose(PluOperation::Modify);
  expectBox(desk.text(notThere));
  lookUp.enter("80000020", Ean8);
  EXPECT_EQ(lookUp.lastLine(), "80000020 : " + desk.text(notThere));
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = fromNowOn});
  lookUp.enter("80000013", Ean8);
  EXPECT_TRUE(lookUp.lastLine().startsWith("80000013  ( Tipo=2 - EAN 8 )  998 (")) << lookUp.lastLine().toStdString();
}

TEST(PluLookUp, ModifiesAScannedPluAgainAfterARefusal) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  PluDesk& desk = lookUp.desk;
  click(lookUp.window.readerPlaces[OnRegister]);
  lookUp.choose(PluOperation::Modify);
  const Visit<PluWindow> visit([&](PluWindow& editor) {
    EXPECT_EQ(editor.rows->valuesRead[name]->text(), "TOMATO SAUCE 700G");
    type(editor, {{price, "1,99"}});
    desk.ecr.inject({.command = pluCommand::modify, .value = 7});
    expectBox(desk.text(notModified) + '7');
    click(editor.apply);
    EXPECT_EQ(editor.rows->newValues[price]->text(), "1,99") << "what was typed went with the refused PLU";
    click(editor.apply);
  });
  scan(desk, ean13 + "8000000000026");
  EXPECT_EQ(linesOf(*lookUp.window.report),
            "8000000000026" + desk.text(modificationRefused) + "7\n 8000000000026 :" + desk.text(wasModified));
  EXPECT_EQ(desk.ecr.record(pluDatabase, 1, 2).mid(1, 2), QStringList({"TOMATO SAUCE 700G", "1,99"}));
}

TEST(PluLookUp, ShowsAModifiedPluWithItsStockToBeSentAgain) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  lookUp.choose(PluOperation::Modify);
  const Visit<PluWindow> visit([](PluWindow& editor) {
    type(editor, {{price, "1,99"}, {stock, "12"}});
    click(editor.apply);
    EXPECT_EQ(editor.rows->valuesRead[price]->text(), "1,99");
    EXPECT_EQ(editor.rows->valuesRead[stock]->text(), "12");
    EXPECT_EQ(editor.rows->newValues[price]->text(), "");
    EXPECT_EQ(editor.rows->newValues[stock]->text(), "12") << "a stock is sent with every change";
    EXPECT_EQ(editor.deliveryLamp->colour(), QColor(Qt::green));
  });
  lookUp.enter("8000000000026");
}

TEST(PluLookUp, IgnoresCodesUntilAnOperationIsChosen) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  click(lookUp.window.readerPlaces[OnRegister]);
  scan(lookUp.desk, ean13 + "8000000000019");
  EXPECT_EQ(linesOf(*lookUp.window.report), "");
}

TEST(PluLookUp, IgnoresCodesWhileAPluIsEdited) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  PluDesk& desk = lookUp.desk;
  click(lookUp.window.readerPlaces[OnRegister]);
  lookUp.choose(PluOperation::Modify);
  const Visit<PluWindow> visit([&](PluWindow& editor) {
    Q_EMIT desk.session.link().scanned("1", CodeType::Ean13);
    EXPECT_EQ(editor.rows->valuesRead[name]->text(), "TOMATO SAUCE 700G");
  });
  scan(desk, ean13 + "8000000000026");
  EXPECT_EQ(linesOf(*lookUp.window.report), "");
}

TEST(PluLookUp, SaysThatAScannedCodeIsOfNoKnownType) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  click(lookUp.window.readerPlaces[OnRegister]);
  lookUp.choose(PluOperation::Modify);
  expectBox(lookUp.desk.text(unknownType));
  scan(lookUp.desk, unknownLetter + "123");
}

TEST(PluLookUp, DeletesNoPluThatCouldNotBeRead) {
  LookUp lookUp;
  lookUp.choose(PluOperation::Delete);
  lookUp.desk.ecr.inject({.command = pluCommand::read, .value = 9});
  expectBox(lookUp.desk.text(notRead) + '9');
  const Visit<PluWindow> visit([](PluWindow& editor) {
    EXPECT_FALSE(editor.apply->isEnabled());
    EXPECT_EQ(editor.rows->valuesRead[name]->text(), "");
  });
  lookUp.enter("80000013", Ean8);
}

TEST(PluLookUp, DeletesAPluOnlyForAClick) {
  constexpr int ean8Type = 2;
  LookUp lookUp;
  const simulator::Register& ecr = lookUp.desk.ecr;
  lookUp.choose(PluOperation::Delete);
  const Visit<PluWindow> visit([&ecr](PluWindow& editor) {
    QTest::keyClick(editor.focusWidget(), Qt::Key_Return);  // as of a user who pressed it twice to look the code up
    EXPECT_EQ(ecr.recordCount(pluDatabase, ean8Type), 1);
    click(editor.apply);
  });
  lookUp.enter("80000013", Ean8);
  EXPECT_EQ(lookUp.lastLine(), " 80000013 : PLU cancellato");
  EXPECT_EQ(ecr.recordCount(pluDatabase, ean8Type), 0);
}

// Until the reports have been run, an Italian register takes no changes, and others take prices and whole new PLUs.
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

// What is to become of the first rows.
const QString notChosen = "    --", toModify = "   Mod.", toInsert = "   Ins.", isDeleted = "  Del.";
QStringList marksOf(const PluGrid& grid, int rows) {
  QStringList marks;
  for (int row = 1; row <= rows; ++row)
    marks += cell(grid, row, PluGrid::MarkColumn);
  return marks;
}

TEST(PluSending, ChoosesPlusByClicks) {
  PluDesk desk;
  desk.download();
  desk.change(5, [](Plu& plu) { plu.key = {"15", "matrix-0001"}; });  // which the register does not have
  desk.change(3, [](Plu& plu) { plu.deleted = true; });
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  PluGrid& grid = *window.plus;
  expectBox("Selezionare almeno un PLU");  // none is chosen yet
  click(window.send);
  for (const int row : {1, 2, 3, 5})
    clickRow(grid, row);
  clickRow(grid, 1);  // takes the choice back
  EXPECT_EQ(marksOf(grid, 5), QStringList({notChosen, toModify, isDeleted, notChosen, toInsert}));
  EXPECT_EQ(grid.cellColour(2, PluGrid::CodeColumn), QColor(Qt::cyan));
}

TEST(PluSending, ChoosesPlusByTheirScannedCodes) {
  PluDesk desk;
  desk.download();
  desk.change(5, [](Plu& plu) { plu.key = {"15", "matrix-0001"}; });
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  click(window.readerPlaces[OnRegister]);
  scan(desk, dataMatrix + "matrix-0001");
  expectBox("     other : " + desk.text(notInList));
  scan(desk, dataMatrix + "other");
  EXPECT_EQ(marksOf(*window.plus, 5), QStringList({notChosen, notChosen, notChosen, notChosen, toInsert}));
}

TEST(PluSending, SavesWhereTheReaderIs) {
  PluDesk desk;
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  click(window.readerPlaces[OnRegister]);
  EXPECT_EQ(platform::readProfile(desk.suite.program() + "/ConfigBCR.ini", "BCR", "Connessione"), "1");
}

// Only the answer that there is no such PLU tells that the PLU is new.
TEST(PluSending, ChoosesNoPluThatItCannotLookUpOnTheRegister) {
  PluDesk desk;
  desk.download();
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  const char* const lookUps = "#NDB";
  desk.ecr.inject({.command = lookUps, .value = 7});
  expectBox("7");
  clickRow(*window.plus, 4);
  const char* const noAnswer = "998";
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = 2});
  expectBox(noAnswer);
  clickRow(*window.plus, 4);
  EXPECT_EQ(marksOf(*window.plus, 4).last(), notChosen);
}

TEST(PluSending, TellsTheRowOfAPluThatItHasFound) {
  PluDesk desk;
  desk.download();
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  searchFor(*window.search, "33");  // the end of the third code
  EXPECT_EQ(window.foundRow->text(), "Id.  3");
}

TEST(PluSending, AsksBeforeItClosesWithPlusThatWereChosenAndNotSent) {
  PluDesk desk;
  desk.download();
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  clickRow(*window.plus, 2);
  expectBox(desk.text(words::leaveAnyway), platform::boxes::Reply::No);
  window.close();
  EXPECT_TRUE(window.isVisible());
}

// PLUs 1, 2 and 5 are changed, and 2 and 5 are chosen. The register does not have the code of PLU 5 yet.
TEST(PluSending, SendsOnlyTheChosenPlus) {
  PluDesk desk;
  desk.download();
  for (const int number : {1, 2})
    desk.change(number, [](Plu& plu) { plu.texts[price] = "9,99"; });
  desk.change(5, [](Plu& plu) { plu.key = {"15", "matrix-0001"}; });
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  for (const int row : {2, 5})
    clickRow(*window.plus, row);
  desk.ecr.forgetCommands();
  click(window.send);
  const QByteArrayList modified = desk.sent(pluCommand::modify), inserted = desk.sent(pluCommand::insert);
  ASSERT_TRUE(modified.size() == 1 && inserted.size() == 1);
  EXPECT_TRUE(modified.front().startsWith(commandOf("3120", {"0", "1", "8000000000026", "PASSATA 700 G", "9,99"})));
  EXPECT_TRUE(inserted.front().startsWith(commandOf("3112", {"0", "15", "matrix-0001", "CARAMELLE"})));
  EXPECT_TRUE(linesOf(*window.report)
                  .endsWith("  PLU : " + QString("matrix-0001").leftJustified(40) +
                            " OK\n  \n  PLU inseriti : 1\n  PLU modificati : 1\n  \n"
                            "  Invio completato.\n  "));
  EXPECT_FALSE(window.plus->isVisible() || window.send->isEnabled()) << "there is nothing left to send";
  window.close();
  EXPECT_FALSE(window.isVisible());
}

TEST(PluSending, GoesOnAfterARefusal) {
  PluDesk desk;
  desk.download();
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  for (const int row : {1, 2})
    clickRow(*window.plus, row);
  desk.ecr.inject({.command = modificationOf("8000000000019"), .value = 7});
  click(window.send);
  EXPECT_EQ(desk.sent(pluCommand::modify).size(), 2);
  EXPECT_TRUE(linesOf(*window.report).contains("Errore =7\n"));
  EXPECT_EQ(window.report->currentItem()->text(), desk.text(completedWithErrors));
  EXPECT_EQ(marksOf(*window.plus, 2), QStringList({notChosen, notChosen})) << "a refused PLU is not tried again";
}

// When the second of three PLUs gets no answer, the third one is not sent any more.
TEST(PluSending, KeepsTheChoiceOfPlusThatSilenceLeavesOutAndSendsThemOnTheNextPress) {
  PluDesk desk;
  desk.download();
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  for (const int row : {1, 2, 3})
    clickRow(*window.plus, row);
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = modificationOf("8000000000026"), .times = 2});
  click(window.send);
  EXPECT_EQ(desk.sent(pluCommand::modify).size(), 3) << "the first PLU, and the second one twice";
  EXPECT_EQ(linesOf(*window.report).count(desk.text(wasNotSent)), 1) << "the third PLU";
  EXPECT_EQ(marksOf(*window.plus, 3), QStringList({notChosen, toModify, toModify}));
  savePicture(window, "configurator-plu-browser-left", "ITA");

  desk.ecr.forgetCommands();
  desk.ecr.dropLines();  // the program opens a new one
  click(window.send);
  EXPECT_EQ(desk.sent(pluCommand::modify).size(), 2);
  EXPECT_EQ(window.report->currentItem()->text(), desk.text(completed));
  EXPECT_FALSE(window.plus->isVisible() || window.send->isEnabled()) << "there is nothing left to send";
}

// A register whose header has another tax number may be another shop's.
TEST(PluSending, SendsNothingToAnotherRegisterUnlessTheUserWantsIt) {
  PluDesk desk;
  desk.download();
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  clickRow(*window.plus, 1);
  desk.ecr.setParameter("text", desk.session.facts.taxNumberTextId(), "P.IVA 99");
  const QStringList before = desk.ecr.dump();
  expectBox("P.IVA 99", platform::boxes::Reply::No);
  click(window.send);
  EXPECT_EQ(desk.ecr.dump(), before);
  EXPECT_TRUE(linesOf(*window.report).contains("995 (" + desk.text(userDeclined)));
  EXPECT_EQ(linesOf(*window.report).count(desk.text(wasNotSent)), 1);
  expectBox("P.IVA 99", platform::boxes::Reply::Yes);
  click(window.send);
  EXPECT_TRUE(linesOf(*window.report).contains(desk.text(completed)));
}

// The second of the five PLUs is deleted, and the last one comes from scales.
class ScalesDesk : public PluDesk {
 public:
  ScalesDesk() {
    constexpr int scales = 7;
    ecr.setRecord(pluDatabase, scales, 0, {"2100001", "AL PESO"});
    download();
    change(2, [](Plu& plu) { plu.deleted = true; });
  }
};

// The picker lends its list to a window that asks for a PLU, and disables that window meanwhile.
struct Picking {
  Picking() {
    QObject::connect(&picker, &PluPicker::picked, [this](const PickedPlu& plu) {
      EXPECT_TRUE(asker.isEnabled());
      picks += QStringList{plu.type, plu.code, plu.department, plu.description}.join(u'/');
    });
    picker.openFor(asker);
  }

  ScalesDesk desk;
  QWidget asker;
  PluPicker picker{desk.session, nullptr};
  PluGrid& grid = *picker.plus;
  QStringList picks;
};

TEST(PluPicker, PicksOnlyWhatAKeyCanHave) {
  constexpr int deleted = 2, sold = 4, fromScales = 5;
  const QString typeCodeDepartmentAndName = "2/80000013/1/CARAMELLE";
  Picking one;
  clickRow(one.grid, deleted);
  expectBox(one.desk.text(scalesCode));
  clickRow(one.grid, fromScales);
  EXPECT_FALSE(one.asker.isEnabled() || one.picker.confirm->isEnabled()) << "a PLU was picked";
  clickRow(one.grid, sold);
  EXPECT_EQ(one.picks, QStringList(typeCodeDepartmentAndName));
}

TEST(PluPicker, ShowsWholeCodesButNotThoseOfDeletedPlus) {
  constexpr int deleted = 2, typeColumn = 1, codeColumn = 2, nameColumn = 4;
  const Picking one;
  EXPECT_GE(one.grid.columnWidth(codeColumn), platform::pixels(4200)) << "codes are cut off";
  EXPECT_EQ(cell(one.grid, deleted, typeColumn), "1 ");
  EXPECT_EQ(cell(one.grid, deleted, codeColumn), "----------");
  EXPECT_EQ(cell(one.grid, deleted, nameColumn), "");
}

TEST(PluPicker, StepsThroughTheHitsOfASearchAndPicksTheOneThatIsConfirmed) {
  Picking one;
  SearchBar& search = *one.picker.search;
  searchFor(search, "8000000000");
  EXPECT_EQ(one.grid.currentRowOrZero(), 1);
  click(search.next);
  EXPECT_EQ(one.grid.currentRowOrZero(), 3) << "the second PLU is deleted";
  EXPECT_FALSE(one.grid.cellColour(1, PluGrid::CodeColumn).isValid()) << "the former hit is still coloured";
  EXPECT_FALSE(search.code->isEnabled()) << "another code can be typed before the search has ended";
  expectBox(one.desk.text(noFurtherCode));
  click(search.next);
  EXPECT_FALSE(one.picker.confirm->isEnabled());

  click(search.next);  // begins anew
  click(one.picker.confirm);
  EXPECT_EQ(one.picks, QStringList("1/8000000000019/1/SPAGHETTI 500 G"));
}

TEST(PluPicker, LeavesAKeyItsPluWhenTheUserGoesBack) {
  Picking one;
  const QSignalSpy nonePicked(&one.picker, &PluPicker::nonePicked);
  click(one.picker.exit);
  EXPECT_TRUE(one.asker.isEnabled());
  EXPECT_EQ(nonePicked.size(), 0);
  EXPECT_EQ(one.picks, QStringList());
}

TEST(PluPicker, TakesAKeyItsPluWhenTheUserWantsNone) {
  Picking one;
  const QSignalSpy nonePicked(&one.picker, &PluPicker::nonePicked);
  click(one.picker.pickNone);
  EXPECT_TRUE(one.asker.isEnabled());
  EXPECT_EQ(nonePicked.size(), 1);
}

TEST(PluWindows, SendAndPickNoPluWhoseLongCodeIsLost) {
  PluDesk desk;
  desk.download();
  desk.change(2, [](Plu& plu) { plu.key = {"15", "matrix-0001"}; });
  platform::deleteFile(desk.file("Descr.PE1"));  // which has the long codes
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

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(PluWindows, FitTheScreenAndHaveHelpInEveryLanguage) {
  const auto expectHelp = [](QAction* help) {
    const Visit<HelpWindow> visit([](HelpWindow& page) { EXPECT_GT(page.lines->count(), 5) << "too little help"; });
    help->trigger();
  };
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
    expectHelp(lookUp.window.help);

    PluSendingWindow sending(desk.session, nullptr);
    sending.show();
    clickRow(*sending.plus, 2);
    searchFor(*sending.search, "33");
    EXPECT_GE(sending.plus->columnWidth(PluGrid::CodeColumn), platform::pixels(3000)) << "codes are cut off";
    savePicture(sending, "configurator-plu-browser", code);
    click(sending.send);
    savePicture(sending, "configurator-plu-browser-sent", code);
    expectHelp(sending.help);

    PluPicker picker(desk.session, nullptr);
    picker.show();
    searchFor(*picker.search, "26");
    savePicture(picker, "configurator-plu-picker", code);
  }
}

}  // namespace

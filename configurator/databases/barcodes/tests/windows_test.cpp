#include <QScrollBar>
#include <QSignalSpy>
#include <QTcpSocket>

#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/lookupwindow.h"
#include "configurator/databases/barcodes/plupicker.h"
#include "configurator/databases/barcodes/plusendingwindow.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/shell/helpwindow.h"
#include "platform/inifile.h"
#include "platform/inputqueue.h"
#include "platform/testing/desktop.h"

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
enum ReaderChoice { NoReader, OnRegister };

// Rows of the editor.
constexpr int name = 0, price = 1, department = 5, halo = 8, lalo = 9, discountType = 12, stock = 17;

QString linesOf(const QListWidget& list) {
  QStringList lines;
  for (int row = 0; row < list.count(); ++row)
    lines += list.item(row)->text();
  return lines.join(u'\n');
}

void searchFor(SearchBar& bar, const char* text) {
  QTest::keyClicks(bar.codeEdit, text);
  click(bar.findButton);
}

// Types the code into the control that has the focus, as a bar-code reader does that acts as a keyboard.
void typeLikeAReader(const QWidget& window, const QString& code) {
  for (const QChar character : code)
    QTest::keyClick(window.windowHandle(), character.toLatin1());
  QTest::keyClick(window.windowHandle(), Qt::Key_Return);
}

void typeByHand(const QString& text) {
  constexpr int pause = 60;  // milliseconds; a scanner types faster
  for (const QChar character : text) {
    platform::testing::sendKey(character == u'\r' ? int{Qt::Key_Return} : character.unicode(), character);
    QTest::qWait(pause);
  }
}

// The texts of a PLU as they are sent. Those that are left out are empty.
struct SentPlu {
  QString name{};
  QString price{};
  QString department{};
  QString flags{};
  QString halo{};
  QString lalo{};
  QString discountType{};
  QString discountNumber{};
};
QByteArray insertionOf(const BarCode& code, const SentPlu& plu) {
  constexpr int haloPlace = 9, laloPlace = 10, typePlace = pluField::firstAdjustment, numberPlace = typePlace + 1;
  QStringList texts(pluField::count, "");
  texts[pluField::description] = plu.name;
  texts[pluField::price] = plu.price;
  texts[pluField::department] = plu.department;
  texts[pluField::flags] = plu.flags;
  texts[haloPlace] = plu.halo;
  texts[laloPlace] = plu.lalo;
  texts[typePlace] = plu.discountType;
  texts[numberPlace] = plu.discountNumber;
  return commandWith(pluCommand::insert, code, texts);
}

// Returns when the program has dealt with the code.
void scan(PluDesk& desk, const QString& reading) {
  const QSignalSpy arrived(&desk.session.link().barCodeReader, &devices::ReaderControl::codeRead);
  desk.ecr.scan(reading);
  EXPECT_TRUE(waitFor([&] { return !arrived.isEmpty() && !platform::InputQueue::isHoldingInput(); }));
}

// What is chosen beside a typed code.
enum CodeTypeEntry { Ean13, Ean8, Code39 = 5 };

struct LookUp {
  explicit LookUp(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : desk(model, language) {
    window.show();
  }

  void choose(PluOperation operation) { click(window.operationButtons[static_cast<std::size_t>(operation)]); }
  void enter(const char* code, CodeTypeEntry type = Ean13) {
    window.typeBox->setCurrentIndex(type);
    QTest::keyClicks(window.codeEdit, code);
    click(window.lookUpButton);
  }
  // Works in the editor that opens for a typed code.
  void edit(PluOperation operation, const char* code, const std::function<void(PluWindow&)>& work) {
    choose(operation);
    const Visit<PluWindow> visit(work);
    enter(code);
  }
  QString lastLine() const { return linesOf(*window.messageList).section(u'\n', -1); }

  PluDesk desk;
  LookUpWindow window{desk.session, nullptr};
};

// The user scans the codes with the reader of a register abroad.
struct LookUpWithReader : LookUp {
  LookUpWithReader() : LookUp("VELMORA 4200I", Language::English) { click(window.readerButtons[OnRegister]); }
};

TEST(PluLookUp, AsksForTheOperationAndThenForTheCode) {
  LookUp lookUp;
  EXPECT_FALSE(lookUp.window.codePanel->isVisible());
  lookUp.choose(PluOperation::Insert);
  EXPECT_TRUE(lookUp.window.codePanel->isVisible());
}

TEST(PluLookUp, OpensTheEditorWithTheTitleForInsertions) {
  LookUp lookUp;
  lookUp.edit(PluOperation::Insert, newCode,
              [&](PluWindow& editor) { EXPECT_EQ(editor.windowTitle(), lookUp.desk.text(insertionTitle)); });
}

// A PLU needs a name and a department. LALO is the lowest amount that may be typed for it, and HALO the highest. Here,
// the user types no name, no department, and a LALO above HALO.
TEST(PluLookUp, InsertsNoPluWithoutWhatItNeeds) {
  LookUp lookUp("VELMORA 420");
  PluDesk& desk = lookUp.desk;
  lookUp.edit(PluOperation::Insert, newCode, [&](PluWindow& editor) {
    type(editor, {{halo, "10,50"}, {lalo, "10,80"}});
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.applyButton);
    for (const auto& [row, reason] :
         {std::pair(name, descriptionMissing), {department, reasons::outOfRange}, {lalo, lowestAboveHighest}}) {
      const QString fault = editor.fieldRows->faultLabels[row]->text();
      EXPECT_TRUE(fault.startsWith(desk.text(reason))) << "row " << row << ": " << fault.toStdString();
    }
  });
  EXPECT_TRUE(desk.sent(pluCommand::insert).isEmpty());
}

// Receipts have the word TOTALE in front of their sum, so no name may contain it, in capitals or small letters.
TEST(PluLookUp, InsertsNoPluWithTheWordThatReceiptsHaveForTheirSum) {
  LookUp lookUp("VELMORA 420");
  PluDesk& desk = lookUp.desk;
  lookUp.edit(PluOperation::Insert, newCode, [&](PluWindow& editor) {
    type(editor, {{name, "Subtotale"}, {department, "3"}});
    expectBox(desk.text(words::valuesAreWrong));
    click(editor.applyButton);
    EXPECT_EQ(editor.fieldRows->faultLabels[name]->text(), "Scritta TOTALE.");
  });
  EXPECT_TRUE(desk.sent(pluCommand::insert).isEmpty());
}

// The register gets the name without the blank behind it, and the price with a comma. Of the discount, the user types
// only the type, so the PLU gets the first number that this type has.
TEST(PluLookUp, InsertsATypedPlu) {
  LookUp lookUp("VELMORA 420");
  PluDesk& desk = lookUp.desk;
  lookUp.edit(PluOperation::Insert, newCode, [](PluWindow& editor) {
    type(editor, {{name, " Riso "}, {price, "2.30"}, {department, "3"}});
    type(editor, {{halo, "10,50"}, {lalo, "1"}, {discountType, "3"}});
    constexpr int thirdFlag = 2;
    editor.fieldRows->newFlagBoxes->boxes[thirdFlag]->click();
    click(editor.applyButton);
    EXPECT_FALSE(editor.isVisible());
  });
  EXPECT_EQ(lookUp.lastLine(), QString(" ") + newCode + " : PLU inserito");
  const QString onlyThirdFlag = "4", firstNumberOfType = "1";
  EXPECT_EQ(desk.sent(pluCommand::insert).value(0),
            insertionOf({newCode, CodeType::Ean13}, {.name = " Riso",
                                                     .price = "2,30",
                                                     .department = "3",
                                                     .flags = onlyThirdFlag,
                                                     .halo = "10,50",
                                                     .lalo = "1",
                                                     .discountType = "3",
                                                     .discountNumber = firstNumberOfType}));
}

TEST(PluLookUp, InsertsAPluWithANameOfDigits) {
  LookUp lookUp;
  lookUp.edit(PluOperation::Insert, newCode, [](PluWindow& editor) {
    EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
    typeByHand("4711\r");
    EXPECT_EQ(editor.fieldRows->newValueEdits[name]->text(), "4711") << "taken for the code of the next PLU";
  });
}

// A register to which anything was sent is told when the work is over.
TEST(PluLookUp, NotesThatAnInsertionWasSent) {
  LookUp lookUp("VELMORA 420");
  lookUp.edit(PluOperation::Insert, newCode, [](PluWindow& editor) {
    type(editor, {{name, "Riso"}, {department, "3"}});
    click(editor.applyButton);
  });
  EXPECT_TRUE(lookUp.desk.session.mayNeedEndOfWork);
}

// After a refusal, the editor stays open, and the user clicks its button once more.
TEST(PluLookUp, InsertsATypedPluAgainAfterARefusal) {
  constexpr int refusal = 7;
  LookUp lookUp("VELMORA 420");
  PluDesk& desk = lookUp.desk;
  lookUp.edit(PluOperation::Insert, newCode, [&](PluWindow& editor) {
    type(editor, {{name, " Riso "}, {price, "2.30"}, {department, "3"}});
    desk.ecr.inject({.command = pluCommand::insert, .value = refusal});
    expectBox(desk.text(notInserted) + QString::number(refusal));
    click(editor.applyButton);
    EXPECT_EQ(editor.fieldRows->newValueEdits[name]->text(), " Riso ") << "what was typed went with the refused PLU";
    click(editor.applyButton);
    EXPECT_FALSE(editor.isVisible());
  });
  const QByteArrayList inserted = desk.sent(pluCommand::insert);
  ASSERT_EQ(inserted.size(), 2);
  EXPECT_EQ(inserted[1], inserted[0]);
}

// A new installation does not know yet where the reader of bar codes is. The box for a typed code appears once the user
// has chosen an operation.
TEST(PluLookUp, LetsCodesBeTypedWhereNoReaderWasEverChosen) {
  PluDesk desk;
  desk.session.barCodeReaderConnection.clear();
  LookUpWindow window(desk.session, nullptr);
  window.show();
  click(window.operationButtons.front());
  EXPECT_TRUE(window.readerButtons[NoReader]->isChecked());
  EXPECT_TRUE(window.codeEdit->isVisible());
}

TEST(PluLookUp, ListsACodeThatItsTypeDoesNotAllow) {
  LookUp lookUp;
  lookUp.choose(PluOperation::Insert);
  lookUp.enter("800000000004");  // a digit is missing
  EXPECT_EQ(
      lookUp.lastLine(),
      "800000000004  ( Tipo=1 - EAN13 )  .  Lunghezza o tipo del codice non validi  ---->  Operazione annullata ! ");
  lookUp.enter("ab12", Code39);  // which has no small letters
  EXPECT_TRUE(lookUp.lastLine().contains(lookUp.desk.text(words::characterNotAllowed)));
}

// No editor opens to insert a PLU that the register has, to modify one that it lacks, or for any code if no answer of
// the register can be read. No box opens either, as it would take the next code.
TEST(PluLookUp, ListsEachCodeWithWhyItOpensNoEditor) {
  const char *const codeOnRegister = codeOfFirstPlu, *const unknownCode = "80000020";
  LookUp lookUp;
  PluDesk& desk = lookUp.desk;
  lookUp.choose(PluOperation::Insert);
  for (const char* const code : {codeOnRegister, codeOfSecondPlu}) {
    typeLikeAReader(lookUp.window, code);
    EXPECT_EQ(lookUp.lastLine(), QString(code) + " : " + desk.text(alreadyThere));
    EXPECT_EQ(refusalIn(lookUp.window), desk.text(alreadyThere));
  }

  lookUp.choose(PluOperation::Modify);
  EXPECT_EQ(refusalIn(lookUp.window), "");
  lookUp.enter(unknownCode, Ean8);
  EXPECT_EQ(lookUp.lastLine(), QString(unknownCode) + " : " + desk.text(notThere));

  const QString noAnswer = "998";
  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = always});
  lookUp.enter(codeOfFourthPlu, Ean8);
  EXPECT_TRUE(lookUp.lastLine().startsWith(QString(codeOfFourthPlu) + "  ( Tipo=2 - EAN 8 )  " + noAnswer + " ("))
      << lookUp.lastLine().toStdString();
}

// The editor opens for the scanned code. After the refusal, it stays open, and the user clicks its button once more.
TEST(PluLookUp, ModifiesAScannedPluAgainAfterARefusal) {
  constexpr int refusal = 7;
  LookUpWithReader lookUp;
  PluDesk& desk = lookUp.desk;
  const auto typeAPriceAndApplyItTwice = [&desk](PluWindow& editor) {
    EXPECT_EQ(editor.fieldRows->oldValueEdits[name]->text(), englishNameOfSecondPlu);
    type(editor, {{price, "1,99"}});
    desk.ecr.inject({.command = pluCommand::modify, .value = refusal});
    expectBox(desk.text(notModified) + QString::number(refusal));
    click(editor.applyButton);
    EXPECT_EQ(editor.fieldRows->newValueEdits[price]->text(), "1,99") << "what was typed went with the refused PLU";
    click(editor.applyButton);
  };
  lookUp.choose(PluOperation::Modify);
  const Visit<PluWindow> visit(typeAPriceAndApplyItTwice);
  scan(desk, ean13 + codeOfSecondPlu);
  const QString code = codeOfSecondPlu;
  EXPECT_EQ(linesOf(*lookUp.window.messageList), code + desk.text(modificationRefused) + QString::number(refusal) +
                                                     "\n " + code + " :" + desk.text(wasModified));
  constexpr int ean13Type = 1, secondPlu = 2;
  const QStringList nameAndPrice = desk.ecr.record(pluDatabase, ean13Type, secondPlu).mid(1, 2);
  EXPECT_EQ(nameAndPrice, QStringList({englishNameOfSecondPlu, "1,99"}));
}

// The editor stays open after a change, with the register's present values beside the boxes for new ones. These boxes
// are empty again, all but that of the stock.
TEST(PluLookUp, ShowsAModifiedPluWithItsStockToBeSentAgain) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  lookUp.edit(PluOperation::Modify, codeOfSecondPlu, [](PluWindow& editor) {
    type(editor, {{price, "1,99"}, {stock, "12"}});
    click(editor.applyButton);
    EXPECT_EQ(editor.fieldRows->oldValueEdits[price]->text(), "1,99");
    EXPECT_EQ(editor.fieldRows->oldValueEdits[stock]->text(), "12");
    EXPECT_EQ(editor.fieldRows->newValueEdits[price]->text(), "");
    EXPECT_EQ(editor.fieldRows->newValueEdits[stock]->text(), "12") << "a stock is sent with every change";
    EXPECT_EQ(editor.deliveryLamp->colour(), QColor(Qt::green)) << "the lamp shows a refusal";
  });
}

// The key was turned off, the line has dropped, or another register has answered meanwhile. Then the user goes on
// scanning and does nothing else.
TEST(PluLookUp, TakesScannedCodesAgainAfterAnInterruption) {
  LookUpWithReader lookUp;
  PluDesk& desk = lookUp.desk;
  lookUp.choose(PluOperation::Insert);
  const auto turnKeyOff = [&desk] {
    expectBox(desk.text(words::registerOffLine));
    desk.ecr.turnKey(2);
  };
  const auto dropLine = [&desk] { desk.ecr.dropLines(); };
  const auto connectOther = [&desk] {
    desk.ecr.inject({.kind = simulator::Register::Fault::Kind::Replace, .command = {}});
    EXPECT_EQ(desk.session.link().checkSameRegister(), OtherRegister);
    EXPECT_FALSE(waitFor([&] { return desk.session.link().isLineOpen(); }, 100));
    desk.ecr.becomeReachableAgain();
  };
  for (const std::function<void()>& interrupt : {std::function<void()>(turnKeyOff), {dropLine}, {connectOther}}) {
    const int lineCount = lookUp.window.messageList->count();
    const int reopenCount = desk.session.link().reopenCount();
    interrupt();
    EXPECT_TRUE(waitFor([&] { return desk.session.link().reopenCount() > reopenCount; }));
    const QString refusal = codeOfSecondPlu + (" : " + desk.text(alreadyThere));
    expectBox(refusal);
    scan(desk, ean13 + codeOfSecondPlu);
    EXPECT_EQ(lookUp.window.messageList->count(), lineCount + 1);
    EXPECT_EQ(lookUp.lastLine(), refusal);
  }
}

// A register on the network that is switched off does not close the connection. Only keep-alive finds that out, so that
// the window can connect again.
TEST(PluLookUp, WatchesTheConnectionWhileItWaitsForCodes) {
  LookUpWithReader lookUp;
  PluDesk& desk = lookUp.desk;
  auto device = std::make_unique<QTcpSocket>();
  QTcpSocket& socket = *device;
  device->connectToHost("127.0.0.1", desk.session.port.connectionSettings.section(u',', 1).toUShort());
  ASSERT_TRUE(device->waitForConnected());
  desk.session.link().channel.open(std::move(device));
  EXPECT_TRUE(waitFor([&socket] { return socket.socketOption(QAbstractSocket::KeepAliveOption).toBool(); }));
}

// The user first chooses whether to insert, delete or modify PLUs, and then scans their codes.
TEST(PluLookUp, IgnoresCodesUntilAnOperationIsChosen) {
  LookUpWithReader lookUp;
  scan(lookUp.desk, ean13 + codeOfFirstPlu);
  EXPECT_EQ(linesOf(*lookUp.window.messageList), "") << "the window has looked the code up";
}

void clickAndType(QLineEdit& box, const char* text) {
  platform::testing::sendClick(box, box.rect().center());
  EXPECT_TRUE(waitFor([&box] { return box.hasFocus(); }));
  QTest::keyClicks(&box, text);
}

QString priceOnRegister(const Register& ecr, int number) {
  constexpr int ean13Type = 1, place = 2;  // behind the code and the name
  return ecr.record(pluDatabase, ean13Type, number).value(place);
}

// The user scans the next article and types its price while the last price is still being sent. He does not look at the
// screen.
TEST(PluLookUp, ModifiesOnePluAfterTheOtherAsTheyAreScanned) {
  constexpr int answerComesAfter = 200, codeComesAfter = 50, priceComesAfter = 100;  // milliseconds
  LookUpWithReader lookUp;
  PluDesk& desk = lookUp.desk;
  lookUp.choose(PluOperation::Modify);
  const Visit<PluWindow> visit([&](PluWindow& editor) {
    EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
    clickAndType(*editor.fieldRows->newValueEdits[price], "1,99");
    type(editor, {{stock, "12"}});
    desk.ecr.inject({.kind = Fault::Kind::Delay, .command = pluCommand::modify, .value = answerComesAfter});
    QTimer::singleShot(codeComesAfter, &editor, [&desk] { desk.ecr.scan(ean13 + codeOfThirdPlu); });
    QTimer::singleShot(priceComesAfter, &editor, [&editor] {
      platform::testing::sendText("2,99");
      platform::testing::sendClick(*editor.applyButton, editor.applyButton->rect().center());
    });
    click(editor.applyButton);
    EXPECT_TRUE(waitFor([&desk] { return desk.sent(pluCommand::modify).size() == 2; }));
    EXPECT_TRUE(waitFor([&editor] { return editor.fieldRows->oldValueEdits[price]->text() == "2,99"; }));
    EXPECT_EQ(editor.fieldRows->newValueEdits[stock]->text(), "") << "the stock of the last PLU";
  });
  scan(desk, ean13 + codeOfSecondPlu);
  EXPECT_EQ(priceOnRegister(desk.ecr, 2), "1,99");
  EXPECT_EQ(priceOnRegister(desk.ecr, 3), "2,99");
}

// The user scans the third PLU although he has not sent the price of the second one. He is asked, and first stays.
TEST(PluLookUp, AsksBeforeAScannedCodeReplacesAPriceThatWasNotSent) {
  LookUpWithReader lookUp;
  PluDesk& desk = lookUp.desk;
  lookUp.choose(PluOperation::Modify);
  const Visit<PluWindow> visit([&](PluWindow& editor) {
    const auto shownCode = [&editor] { return editor.recordNameLabel->text().section(u' ', -1); };
    type(editor, {{price, "1,99"}});
    for (const auto& [reply, code] :
         {std::pair(platform::boxes::Reply::No, codeOfSecondPlu), {platform::boxes::Reply::Yes, codeOfThirdPlu}}) {
      expectBox(desk.text(words::changesNotSent), reply);
      scan(desk, ean13 + codeOfThirdPlu);
      EXPECT_EQ(shownCode(), code);
    }
    scan(desk, ean13 + codeOfFirstPlu);  // without a question
    EXPECT_EQ(shownCode(), codeOfFirstPlu);
    expectBox(newCode);  // so that he does not click on the window below
    desk.ecr.scan(ean13 + newCode);
    EXPECT_TRUE(waitFor([&editor] { return !editor.isVisible(); })) << "the first PLU would get the price of another";
  });
  scan(desk, ean13 + codeOfSecondPlu);
}

// The help is open when the user scans the code.
TEST(PluLookUp, ShowsAScannedPluAsSoonAsTheHelpHasClosed) {
  LookUpWithReader lookUp;
  lookUp.choose(PluOperation::Modify);
  {
    const Visit<HelpWindow> visit([&lookUp](HelpWindow&) { scan(lookUp.desk, ean13 + codeOfSecondPlu); });
    lookUp.window.helpAction->trigger();
  }
  const Visit<PluWindow> visit(
      [](PluWindow& editor) { EXPECT_EQ(editor.fieldRows->oldValueEdits[name]->text(), englishNameOfSecondPlu); });
  EXPECT_TRUE(waitFor([&visit] { return visit.done; }));
}

// The reader acts as a keyboard. Behind a price that was sent, its keys belong to the next code, even if they come
// while the price is still being sent. A key that leads to another input does so as ever.
TEST(PluLookUp, ModifiesOnePluAfterTheOtherAsTheirCodesAreTyped) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  PluDesk& desk = lookUp.desk;
  lookUp.edit(PluOperation::Modify, codeOfSecondPlu, [&](PluWindow& editor) {
    EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
    clickAndType(*editor.fieldRows->newValueEdits[price], "1,99");
    platform::testing::sendText(codeOfThirdPlu);
    platform::testing::sendKey(Qt::Key_Return, "\r");
    click(editor.applyButton);
    EXPECT_TRUE(waitFor([&editor] { return editor.recordNameLabel->text().endsWith(codeOfThirdPlu); }));
    EXPECT_TRUE(editor.fieldRows->newValueEdits[name]->hasFocus()) << "a price would take a code that he types by hand";
    clickAndType(*editor.fieldRows->newValueEdits[price], "2,99");
    click(editor.applyButton);
    QTest::keyClick(editor.windowHandle(), Qt::Key_Tab);
    EXPECT_EQ(editor.focusWidget(), editor.fieldRows->newValueEdits[price + 1]);
  });
  EXPECT_EQ(priceOnRegister(desk.ecr, 2), "1,99");
  EXPECT_EQ(priceOnRegister(desk.ecr, 3), "2,99");
}

// The scanner ends a code with Tab, and the user presses Enter. He scans the third PLU once more before that, because
// nothing seems to happen.
TEST(PluLookUp, LetsACodeThatEndsWithTabWaitForEnter) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  const auto scanCode = [] {
    platform::testing::sendText(codeOfThirdPlu);
    platform::testing::sendKey(Qt::Key_Tab, "\t");
  };
  lookUp.edit(PluOperation::Modify, codeOfSecondPlu, [&](PluWindow& editor) {
    EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
    clickAndType(*editor.fieldRows->newValueEdits[price], "1,99");
    click(editor.applyButton);
    scanCode();
    EXPECT_TRUE(waitFor([&editor] { return !editor.isVisible(); })) << "he would give the price of the third PLU to it";
  });
  EXPECT_TRUE(QTest::qWaitForWindowActive(&lookUp.window));
  scanCode();
  QCoreApplication::processEvents();
  EXPECT_EQ(lookUp.window.codeEdit->text(), codeOfThirdPlu);
  const Visit<PluWindow> visit(
      [](PluWindow& editor) { EXPECT_TRUE(editor.recordNameLabel->text().endsWith(codeOfThirdPlu)); });
  platform::testing::sendKey(Qt::Key_Return, "\r");
  EXPECT_TRUE(waitFor([&visit] { return visit.done; }));
}

// Right behind a price that was sent, the user types another one, and forgets the button. The next code then leaves it
// where it is, although the scanner types into the next input.
TEST(PluLookUp, KeepsAPriceThatIsTypedAgain) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  PluDesk& desk = lookUp.desk;
  const QString priceOfThirdPlu = priceOnRegister(desk.ecr, 3);
  lookUp.edit(PluOperation::Modify, codeOfSecondPlu, [&](PluWindow& editor) {
    EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
    QLineEdit& oldPrice = *editor.fieldRows->oldValueEdits[price];
    QTest::keyClick(editor.windowHandle(), Qt::Key_Down);
    typeByHand("150");
    platform::testing::sendText(codeOfThirdPlu);
    expectBox(desk.text(words::changesNotSent), platform::boxes::Reply::No);
    platform::testing::sendKey(Qt::Key_Return, "\r");
    QCoreApplication::processEvents();
    typeByHand("\r");
    EXPECT_EQ(editor.fieldRows->newValueEdits[price]->text(), "150") << "no code is so short";
    platform::testing::sendClick(oldPrice, oldPrice.rect().center());
    EXPECT_TRUE(waitFor([&editor] { return editor.fieldRows->newValueEdits[price]->hasFocus(); }));
    typeByHand("150000\r");
    EXPECT_EQ(editor.fieldRows->newValueEdits[price]->text(), "150000") << "he has clicked on the price";
    clickAndType(*editor.fieldRows->newValueEdits[price], "1,99");
    click(editor.applyButton);
    platform::testing::sendText("2,85");
    platform::testing::sendKey(Qt::Key_Return, "\r");
    EXPECT_TRUE(waitFor([&editor] { return editor.fieldRows->newValueEdits[price + 1]->hasFocus(); }));
    typeByHand("3");
    platform::testing::sendText(codeOfThirdPlu);
    expectBox(desk.text(words::changesNotSent), platform::boxes::Reply::No);
    platform::testing::sendKey(Qt::Key_Return, "\r");
    QCoreApplication::processEvents();
    EXPECT_EQ(editor.fieldRows->newValueEdits[price + 1]->text(), "3");
    click(editor.applyButton);
  });
  EXPECT_EQ(priceOnRegister(desk.ecr, 2), "2,85");
  EXPECT_EQ(priceOnRegister(desk.ecr, 3), priceOfThirdPlu);
}

// The user has a look at the second PLU, whose price is right, and scans the third one. The first input has the focus.
// A name that a text expander types there is no code, however quickly it comes.
TEST(PluLookUp, ShowsTheNextPluBehindOneThatStaysAsItIs) {
  LookUp lookUp("VELMORA 4200I", Language::English);
  lookUp.edit(PluOperation::Modify, codeOfSecondPlu, [](PluWindow& editor) {
    EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
    platform::testing::sendText(codeOfThirdPlu);
    platform::testing::sendKey(Qt::Key_Return, "\r");
    EXPECT_TRUE(waitFor([&editor] { return editor.recordNameLabel->text().endsWith(codeOfThirdPlu); }));
    EXPECT_FALSE(editor.fieldRows->holdsNewValues());

    QLineEdit& nameBox = *editor.fieldRows->newValueEdits[name];
    platform::testing::sendText("PASTA 500");
    platform::testing::sendKey(Qt::Key_Return, "\r");
    EXPECT_TRUE(waitFor([&nameBox] { return !nameBox.hasFocus(); }));
    EXPECT_EQ(nameBox.text(), "PASTA 500");
    nameBox.clear();

    platform::testing::sendClick(nameBox, nameBox.rect().center());
    EXPECT_TRUE(waitFor([&nameBox] { return nameBox.hasFocus(); }));
    platform::testing::sendText(codeOfSecondPlu);
    platform::testing::sendKey(Qt::Key_Return, "\r");
    EXPECT_TRUE(waitFor([&nameBox] { return !nameBox.hasFocus(); }));
    EXPECT_EQ(nameBox.text(), codeOfSecondPlu) << "he has chosen this input himself";
    nameBox.clear();
  });
}

// The user has already led the focus to the button, but keeps the second PLU and scans the third one. His click comes
// before the scanner has sent Enter. Then he deletes the third PLU with the keyboard.
TEST(PluLookUp, DeletesNoPluThatIsKept) {
  LookUp lookUp;
  PluDesk& desk = lookUp.desk;
  lookUp.edit(PluOperation::Delete, codeOfSecondPlu, [&](PluWindow& editor) {
    EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
    QTest::keyClick(editor.windowHandle(), Qt::Key_Tab);
    EXPECT_TRUE(editor.applyButton->hasFocus());
    platform::testing::sendText(codeOfThirdPlu);
    platform::testing::sendClick(*editor.applyButton, editor.applyButton->rect().center());
    platform::testing::sendKey(Qt::Key_Return, "\r");
    EXPECT_TRUE(waitFor([&editor] { return editor.fieldRows->oldValueEdits[name]->text() == nameOfThirdPlu; }));
    QTest::keyClick(editor.windowHandle(), Qt::Key_Tab);
    QTest::keyClick(editor.windowHandle(), Qt::Key_Space);
    EXPECT_FALSE(editor.isVisible());
  });
  const QString left = pluOf(desk.ecr).join(u'\n');
  EXPECT_TRUE(left.contains(codeOfSecondPlu));
  EXPECT_FALSE(left.contains(codeOfThirdPlu));
}

// A reader sends a letter for the type of a code in front of the code.
TEST(PluLookUp, ListsAScannedCodeOfNoKnownType) {
  LookUpWithReader lookUp;
  lookUp.choose(PluOperation::Modify);
  expectBox("123");
  scan(lookUp.desk, unknownLetter + "123");
  EXPECT_EQ(lookUp.lastLine(), "123 : " + lookUp.desk.text(unknownType));
}

// The code has blanks around it, and a wrong digit at its end.
TEST(PluLookUp, TrimsANewCodeAndAsksWhetherItsCheckDigitIsRight) {
  const QString codeWithTypo = "8000000000041";
  LookUp lookUp;
  lookUp.choose(PluOperation::Insert);
  expectBox(codeWithTypo, platform::boxes::Reply::No);
  typeLikeAReader(lookUp.window, ' ' + codeWithTypo + ' ');
  EXPECT_EQ(lookUp.window.codeEdit->selectedText(), codeWithTypo) << "the code cannot be typed again at once";
}

// The reader acts as a keyboard. The keys of the next code arrive while the register still works on the first PLU.
TEST(PluLookUp, TakesTheNextCodeWhileItSendsAPlu) {
  LookUp lookUp;
  ASSERT_TRUE(QTest::qWaitForWindowActive(&lookUp.window));
  lookUp.edit(PluOperation::Insert, newCode, [](PluWindow& editor) {
    type(editor, {{name, "Riso"}, {price, "2,30"}, {department, "3"}});
    EXPECT_TRUE(QTest::qWaitForWindowActive(&editor));
    platform::testing::sendText(codeOfThirdPlu);
    click(editor.applyButton);
    EXPECT_FALSE(editor.isVisible());
  });
  EXPECT_TRUE(waitFor([&lookUp] { return lookUp.window.codeEdit->text() == codeOfThirdPlu; }))
      << lookUp.window.codeEdit->text().toStdString();
}

// The editor shows a PLU before the user deletes it. Here, the register refuses to report the PLU.
TEST(PluLookUp, DeletesNoPluThatCouldNotBeRead) {
  constexpr int refusal = 9;
  LookUp lookUp;
  lookUp.choose(PluOperation::Delete);
  lookUp.desk.ecr.inject({.command = pluCommand::read, .value = refusal});
  expectBox(lookUp.desk.text(notRead) + QString::number(refusal));
  const Visit<PluWindow> visit([](PluWindow& editor) {
    EXPECT_FALSE(editor.applyButton->isEnabled());
    EXPECT_EQ(editor.fieldRows->oldValueEdits[name]->text(), "");
  });
  lookUp.enter(codeOfFourthPlu, Ean8);
}

// The register has one PLU with a code of type EAN 8.
TEST(PluLookUp, DeletesAPluOnlyForAClick) {
  constexpr int ean8Type = 2;
  LookUp lookUp;
  const simulator::Register& ecr = lookUp.desk.ecr;
  lookUp.choose(PluOperation::Delete);
  const Visit<PluWindow> visit([&ecr](PluWindow& editor) {
    for (int count = 0; count < 3; ++count)  // as of a user who pressed it too often to look the code up
      QTest::keyClick(editor.focusWidget(), Qt::Key_Return);
    EXPECT_EQ(ecr.recordCount(pluDatabase, ean8Type), 1);
    click(editor.applyButton);
  });
  lookUp.enter(codeOfFourthPlu, Ean8);
  EXPECT_EQ(lookUp.lastLine(), QString(" ") + codeOfFourthPlu + " : PLU cancellato");
  EXPECT_EQ(ecr.recordCount(pluDatabase, ean8Type), 0);
}

// Until the reports have been run, an Italian register takes no changes, and others take prices and whole new PLUs.
TEST(PluEditor, SendsLittleToARegisterWithReportsPending) {
  using enum PluOperation;
  const struct {
    const char* when;
    Language language;
    PluOperation operation;
    QStringList enabled;
  } cases[] = {
      {"a PLU is inserted in Italy", Language::Italian, Insert, {}},
      {"a PLU is deleted in Italy", Language::Italian, Delete, {}},
      {"a PLU is modified in Italy", Language::Italian, Modify, {}},
      {"a PLU is inserted abroad", Language::English, Insert, {"button", "price", "department"}},
      {"a PLU is deleted abroad", Language::English, Delete, {}},
      {"a PLU is modified abroad", Language::English, Modify, {"button", "price"}},
  };
  for (const auto& [when, language, operation, enabled] : cases) {
    PluDesk desk("VELMORA 4200", language);
    desk.session.isViewOnly = true;  // as long as reports are pending
    const BarCode code =
        operation == Insert ? BarCode{newCode, CodeType::Ean13} : BarCode{codeOfFourthPlu, CodeType::Ean8};
    PluWindow editor(desk.session, nullptr, operation, PluKey::of(code));
    editor.show();
    QStringList found;
    for (const auto& [control, caption] : {std::pair<QWidget*, const char*>(editor.applyButton, "button"),
                                           {editor.fieldRows->newValueEdits[price], "price"},
                                           {editor.fieldRows->newValueEdits[department], "department"}})
      if (control->isEnabled())
        found += caption;
    EXPECT_EQ(found, enabled) << "when " << when;
  }
}

// For release R2.1.0I of this printer, it is not known whether names must be in capitals. The program sends capitals
// with a new PLU only.
TEST(PluEditor, InsertsInCapitalsOnOneReleaseThatItModifiesAsTyped) {
  constexpr int code39 = 6;
  PluDesk desk("QLP120FX");
  desk.session.registerFacts.firmwareRelease = "R2.1.0I";
  for (const auto& [operation, stored] : {std::pair(PluOperation::Insert, "RISO"), {PluOperation::Modify, "Riso"}}) {
    PluWindow editor(desk.session, nullptr, operation, PluKey::of({"ABC", CodeType::Code39}));
    editor.show();
    type(editor, {{name, "Riso"}, {department, "1"}});
    click(editor.applyButton);
    const QStringList codeAndTexts = desk.ecr.record(pluDatabase, code39, 1);
    EXPECT_EQ(codeAndTexts.value(1), stored);
  }
}

// What is to become of the first rows.
const QString notChosen = "    --", toModify = "   Mod.", toInsert = "   Ins.", isDeleted = "  Del.",
              toSend = "   Sel.";  // to modify or to insert
QStringList marksOf(const PluGrid& grid, int rows) {
  QStringList marks;
  for (int row = 1; row <= rows; ++row)
    marks += cell(grid, row, PluGrid::MarkColumn);
  return marks;
}

// The window that sends PLUs is open, with the four of the register.
class SendingDesk : public PluDesk {
 public:
  SendingDesk() {
    download();
    window.show();
  }

  void choose(std::initializer_list<int> rows) const {
    for (const int row : rows)
      clickRow(*window.grid, row);
  }
  void sendThreePluWithoutAnAnswerForTheSecond() {
    constexpr int bothTries = 2;
    ecr.inject({.kind = Fault::Kind::Garble,
                .command = commandWith(pluCommand::modify, {codeOfSecondPlu, CodeType::Ean13}),
                .times = bothTries});
    choose({1, 2, 3});
    click(window.sendButton);
  }

  PluSendingWindow window{session, nullptr};
};

// The third of the five PLUs is deleted, and the register does not have the fifth one, which is therefore to be
// inserted.
TEST(PluSending, MarksThePlusThatAreChosenByClicks) {
  PluDesk desk;
  desk.download();
  desk.addPlu({"matrix-0001", CodeType::DataMatrix});
  desk.change(3, [](Plu& plu) { plu.deleted = true; });
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  PluGrid& grid = *window.grid;
  for (const int row : {1, 2, 3, 5})
    clickRow(grid, row);
  clickRow(grid, 1);  // takes the choice back
  EXPECT_EQ(marksOf(grid, 5), QStringList({notChosen, toModify, isDeleted, notChosen, toInsert}));
  EXPECT_EQ(grid.cellColour(2, PluGrid::CodeColumn), QColor(Qt::cyan)) << "a chosen PLU has another colour";
  EXPECT_TRUE(desk.sent("#550").isEmpty()) << "the register was asked for its external link behind a missing PLU";
}

// Presses the mouse in a row, in the columns that stay in place or in those that scroll.
enum class Columns { InPlace, Scrolling };
void clickWith(const PluGrid& grid, Qt::KeyboardModifiers modifiers, int row, Columns columns) {
  const bool isInPlace = columns == Columns::InPlace;
  const QTableView* const view = isInPlace ? grid.findChild<QTableView*>() : &grid;
  const int column = isInPlace ? PluGrid::CodeColumn : PluGrid::DescriptionColumn;
  platform::testing::sendClick(*view->viewport(), view->visualRect(grid.model()->index(row - 1, column)).center(),
                               modifiers);
  QCoreApplication::processEvents();
}

// The fourth PLU of 50,000 is deleted. Whether the register has the others is asked only for single clicks.
TEST(PluSending, ChoosesManyPlusAtOnceAndSendsWhatItMarks) {
  constexpr int pluCount = 50'000, deleted = 4;
  PluDesk desk;
  desk.download();
  desk.fillUpTo(pluCount);
  desk.change(deleted, [](Plu& plu) { plu.deleted = true; });
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  PluGrid& grid = *window.grid;

  const auto pressCtrlA = [&grid] {
    const std::clock_t start = std::clock();  // the program's own time, whatever else the computer does
    QTest::keyClick(&grid, Qt::Key_A, Qt::ControlModifier);
    grid.grab();
    EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC);
  };
  pressCtrlA();
  EXPECT_EQ(window.grid->chosenPlu().size(), pluCount - 1);
  EXPECT_EQ(marksOf(grid, 5), QStringList({toSend, toSend, toSend, isDeleted, toSend}));
  pressCtrlA();
  EXPECT_TRUE(window.grid->chosenPlu().empty()) << "the user cannot take the choice back";

  clickWith(grid, Qt::NoModifier, 9, Columns::InPlace);
  clickWith(grid, Qt::NoModifier, 2, Columns::Scrolling);
  clickWith(grid, Qt::ShiftModifier, 6, Columns::InPlace);
  clickWith(grid, Qt::ControlModifier, 5, Columns::InPlace);
  EXPECT_EQ(marksOf(grid, 9),
            QStringList({notChosen, toModify, toSend, isDeleted, notChosen, toInsert, notChosen, notChosen, toInsert}));
  searchFor(*window.searchBar, codeOfFirstPlu);
  EXPECT_EQ(marksOf(grid, 1), QStringList(notChosen)) << "the search has chosen a PLU";

  desk.ecr.forgetCommands();
  click(window.sendButton);
  EXPECT_EQ(desk.sent(pluCommand::modify).size(), 2) << "the second PLU and the third";
  EXPECT_EQ(desk.sent(pluCommand::insert).size(), 2) << "the sixth PLU and the ninth";
}

TEST(PluSending, ChoosesARangeThatBeginsAtTheHitOfASearch) {
  const SendingDesk desk;
  desk.choose({1});
  searchFor(*desk.window.searchBar, codeOfThirdPlu);
  clickWith(*desk.window.grid, Qt::ShiftModifier, 4, Columns::Scrolling);
  EXPECT_EQ(marksOf(*desk.window.grid, 4), QStringList({toModify, notChosen, toSend, toModify}));
}

// Each time, the user chooses some PLUs, does something else, and then chooses a range with Shift.
TEST(PluSending, KeepsTheChoiceBesideALaterRange) {
  PluDesk desk;
  desk.download();
  desk.fillUpTo(9);
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  ChoiceGrid& grid = *window.grid;
  const auto clickOn = [&grid](int row, Qt::KeyboardModifiers modifiers = {}) {
    clickWith(grid, modifiers, row, Columns::InPlace);
  };
  const auto takeChoice = [&grid] {
    std::string rows;
    for (const auto& [row, mode] : grid.chosenPlu()) {
      rows += std::to_string(row);
      grid.setChosen(row, false);
    }
    return rows;
  };

  clickOn(4, Qt::ShiftModifier);
  EXPECT_EQ(takeChoice(), "4") << "no PLU is current yet";

  clickOn(2);
  QTest::keyClick(&grid, Qt::Key_Down, Qt::ShiftModifier);
  for (int i = 0; i < 3; ++i)
    QTest::keyClick(&grid, Qt::Key_Down);
  QTest::keyClick(&grid, Qt::Key_Down, Qt::ShiftModifier);
  EXPECT_EQ(takeChoice(), "2367") << "arrow keys";

  clickOn(1);
  clickOn(4, Qt::ShiftModifier);
  searchFor(*window.searchBar, codeOfFourthPlu);
  clickOn(3, Qt::ShiftModifier);
  EXPECT_EQ(takeChoice(), "1234") << "a search for the current PLU";

  clickOn(2);
  clickOn(4, Qt::ShiftModifier);
  QTest::keyClick(&grid, Qt::Key_Space, Qt::ShiftModifier);
  EXPECT_EQ(takeChoice(), "234") << "the space bar with Shift";

  QTest::keyClick(&grid, Qt::Key_A, Qt::ControlModifier);
  clickOn(3, Qt::ShiftModifier);
  EXPECT_EQ(takeChoice(), "123456789") << "Ctrl+A";

  clickWith(grid, Qt::NoModifier, 2, Columns::Scrolling);
  clickWith(grid, Qt::ShiftModifier, 6, Columns::Scrolling);
  grid.horizontalScrollBar()->setValue(grid.horizontalScrollBar()->maximum());
  clickOn(9, Qt::ShiftModifier);
  EXPECT_EQ(takeChoice(), "23456789") << "the columns that scroll";
}

// The mouse is pressed in the second row and slips into the third one. The next range begins where it was pressed.
TEST(PluSending, ChoosesTheRowInWhichTheMouseIsPressed) {
  const SendingDesk desk;
  ChoiceGrid& grid = *desk.window.grid;
  const auto placeOf = [&grid](int row) {
    return grid.visualRect(grid.model()->index(row - 1, PluGrid::DescriptionColumn)).center();
  };
  QTest::mousePress(grid.viewport(), Qt::LeftButton, {}, placeOf(2));
  QTest::mouseMove(grid.viewport(), placeOf(3));
  QTest::mouseRelease(grid.viewport(), Qt::LeftButton, {}, placeOf(3));
  EXPECT_EQ(marksOf(grid, 4), QStringList({notChosen, toSend, notChosen, notChosen}));
  clickWith(grid, Qt::ShiftModifier, 1, Columns::Scrolling);
  EXPECT_EQ(marksOf(grid, 4), QStringList({toModify, toSend, notChosen, notChosen}));
}

TEST(PluSending, AsksForAChoiceBeforeItSends) {
  const SendingDesk desk;
  expectBox("Selezionare almeno un PLU");
  click(desk.window.sendButton);
}

// The register has the first four of the five PLUs, so the fifth one is to be inserted.
TEST(PluSending, ChoosesAPluByItsScannedCode) {
  PluDesk desk;
  desk.download();
  desk.addPlu({"matrix-0001", CodeType::DataMatrix});
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  click(window.readerButtons[OnRegister]);
  scan(desk, dataMatrix + "matrix-0001");
  EXPECT_EQ(marksOf(*window.grid, 5), QStringList({notChosen, notChosen, notChosen, notChosen, toInsert}));
}

TEST(PluSending, TakesScannedCodesAgainAfterTheLineHasDropped) {
  SendingDesk desk;
  click(desk.window.readerButtons[OnRegister]);
  desk.ecr.dropLines();
  EXPECT_TRUE(waitFor([&desk] { return desk.session.link().reopenCount() == 1; }));
  scan(desk, ean13 + codeOfSecondPlu);
  EXPECT_EQ(marksOf(*desk.window.grid, 4), QStringList({notChosen, toModify, notChosen, notChosen}));
}

TEST(PluSending, SaysThatAScannedCodeIsNotInItsListAndKeepsTheChoice) {
  SendingDesk desk;
  desk.choose({1});
  click(desk.window.readerButtons[OnRegister]);
  scan(desk, dataMatrix + "other");
  EXPECT_EQ(refusalIn(desk.window), "other : " + desk.text(notInList));
  EXPECT_EQ(marksOf(*desk.window.grid, 4), QStringList({toModify, notChosen, notChosen, notChosen}));
}

TEST(PluSending, SavesWhereTheReaderIs) {
  PluDesk desk;
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  click(window.readerButtons[OnRegister]);
  const QString onRegister = "1";
  EXPECT_EQ(platform::readIniValue(desk.suite.program() + "/ConfigBCR.ini", "BCR", "Connessione"), onRegister);
}

// A click on a PLU asks the register whether it has the PLU, which is then to be modified or inserted. Without a clear
// answer the PLU cannot be chosen. The register is asked twice.
TEST(PluSending, ChoosesNoPluThatItCannotLookUpOnTheRegister) {
  SendingDesk desk;
  constexpr int unclearRefusal = 7;  // does not mean that the PLU is missing
  constexpr int noAnswer = 998, bothTries = 2;
  desk.ecr.inject({.command = pluCommand::lookUp, .value = unclearRefusal, .times = bothTries});
  expectBox(QString::number(unclearRefusal));
  desk.choose({4});
  EXPECT_EQ(marksOf(*desk.window.grid, 4).last(), notChosen);

  desk.ecr.inject({.kind = Fault::Kind::Garble, .command = pluCommand::lookUp, .times = bothTries});
  expectBox(QString::number(noAnswer));
  desk.choose({4});
  EXPECT_EQ(marksOf(*desk.window.grid, 4).last(), notChosen);
}

TEST(PluSending, TellsTheRowOfAPluThatItHasFound) {
  SendingDesk desk;
  searchFor(*desk.window.searchBar, "33");  // the end of the third code
  EXPECT_EQ(desk.window.rowLabel->text(), "Id.  3");
}

TEST(PluSending, AsksBeforeItClosesWithPlusThatWereChosenAndNotSent) {
  SendingDesk desk;
  desk.choose({2});
  expectBox(desk.text(words::leaveAnyway), platform::boxes::Reply::No);
  desk.window.close();
  EXPECT_TRUE(desk.window.isVisible());
}

// PLUs 1, 2 and 5 are changed, and 2 and 5 are chosen. PLU 5 is a copy of PLU 4 with a code that the register does not
// have yet.
TEST(PluSending, SendsOnlyTheChosenPlus) {
  PluDesk desk;
  desk.download();
  for (const int number : {1, 2})
    desk.change(number, [](Plu& plu) { plu.texts[price] = "9,99"; });
  desk.addPlu({"matrix-0001", CodeType::DataMatrix});
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  for (const int row : {2, 5})
    clickRow(*window.grid, row);
  desk.ecr.forgetCommands();
  click(window.sendButton);
  const QByteArrayList modified = desk.sent(pluCommand::modify), inserted = desk.sent(pluCommand::insert);
  ASSERT_EQ(modified.size(), 1);
  ASSERT_EQ(inserted.size(), 1);
  EXPECT_TRUE(modified.front().startsWith(
      commandWith(pluCommand::modify, {codeOfSecondPlu, CodeType::Ean13}, {nameOfSecondPlu, "9,99"})));
  EXPECT_TRUE(inserted.front().startsWith(
      commandWith(pluCommand::insert, {"matrix-0001", CodeType::DataMatrix}, {nameOfFourthPlu})));
}

// The register has the second PLU, but not the fifth one yet. After the sending, the list of PLUs is shown only if
// there is something left to send.
TEST(PluSending, ReportsWhatItHasSentAndLeavesNothingToSend) {
  PluDesk desk;
  desk.download();
  desk.addPlu({"matrix-0001", CodeType::DataMatrix});
  PluSendingWindow window(desk.session, nullptr);
  window.show();
  for (const int row : {2, 5})
    clickRow(*window.grid, row);
  click(window.sendButton);
  EXPECT_TRUE(linesOf(*window.logList)
                  .endsWith("  PLU : " + QString("matrix-0001").leftJustified(40) +
                            " OK\n  \n  PLU inseriti : 1\n  PLU modificati : 1\n  \n"
                            "  Invio completato.\n  "))
      << linesOf(*window.logList).toStdString();
  EXPECT_FALSE(window.grid->isVisible());
  EXPECT_FALSE(window.sendButton->isEnabled());
  window.close();
  EXPECT_FALSE(window.isVisible()) << "there is nothing left that could be lost";
}

// Two PLUs are chosen, and the register refuses the first one.
TEST(PluSending, GoesOnAfterARefusal) {
  constexpr int refusal = 7;
  SendingDesk desk;
  desk.choose({1, 2});
  desk.ecr.inject({.command = commandWith(pluCommand::modify, {codeOfFirstPlu, CodeType::Ean13}), .value = refusal});
  click(desk.window.sendButton);
  EXPECT_EQ(desk.sent(pluCommand::modify).size(), 2);
  EXPECT_TRUE(linesOf(*desk.window.logList).contains(QStringLiteral("Errore =%1\n").arg(refusal)));
  EXPECT_EQ(desk.window.logList->currentItem()->text(), desk.text(completedWithErrors));
}

// Two PLUs are chosen. The register refuses the first one and takes the second one. A PLU stays chosen only if the
// register has neither refused nor taken it.
TEST(PluSending, DropsTheChoiceOfARefusedPlu) {
  SendingDesk desk;
  desk.choose({1, 2});
  desk.ecr.inject({.command = commandWith(pluCommand::modify, {codeOfFirstPlu, CodeType::Ean13})});
  click(desk.window.sendButton);
  EXPECT_EQ(marksOf(*desk.window.grid, 2), QStringList({notChosen, notChosen}));
}

// A PLU without an answer is sent a second time. If there is no answer again, no further PLU is sent.
TEST(PluSending, EndsAfterSilence) {
  SendingDesk desk;
  desk.sendThreePluWithoutAnAnswerForTheSecond();
  EXPECT_EQ(desk.sent(pluCommand::modify).size(), 3) << "the first PLU, and the second one twice";
  EXPECT_EQ(linesOf(*desk.window.logList).count(desk.text(wasNotSent)), 1) << "the third PLU";
}

// The sending ends at the first PLU without an answer. This PLU stays chosen, and so do those behind it.
TEST(PluSending, KeepsTheChoiceOfPlusThatSilenceHasLeftOut) {
  SendingDesk desk;
  desk.sendThreePluWithoutAnAnswerForTheSecond();
  EXPECT_EQ(marksOf(*desk.window.grid, 3), QStringList({notChosen, toModify, toModify}));
  savePicture(desk.window, "configurator-plu-browser-left", "ITA");
}

// The sending has ended at the second of three PLUs, which got no answer. Then the line to the register drops, and the
// program opens a new one.
TEST(PluSending, SendsThePlusThatSilenceHasLeftOutOnTheNextPress) {
  SendingDesk desk;
  desk.sendThreePluWithoutAnAnswerForTheSecond();
  desk.ecr.forgetCommands();
  desk.ecr.dropLines();
  click(desk.window.sendButton);
  EXPECT_EQ(desk.sent(pluCommand::modify).size(), 2) << "the second PLU and the third one";
  EXPECT_EQ(desk.window.logList->currentItem()->text(), desk.text(completed));
  EXPECT_FALSE(desk.window.grid->isVisible()) << "there is nothing left to send";
  EXPECT_FALSE(desk.window.sendButton->isEnabled()) << "there is nothing left to send";
}

// The user clicks on "?" and on "Exit" while the first of three PLUs is sent. The help must not open, because no PLU
// would be sent until he closes it. The window stays open, so that he can send the others.
TEST(PluSending, EndsAfterThePluDuringWhichTheUserChoosesExit) {
  constexpr int answerDelay = 200;
  const auto sendAndClickMenus = [](SendingDesk& desk, int firstMenu) {
    desk.ecr.inject({.kind = Fault::Kind::Delay, .command = pluCommand::modify, .value = answerDelay});
    QMenuBar& menus = *desk.window.menuBar();
    QTimer user;
    user.callOnTimeout([&] {
      if (desk.sent(pluCommand::modify).empty())
        return;
      user.stop();
      for (QAction* const action : menus.actions().mid(firstMenu))
        platform::testing::sendClick(menus, menus.actionGeometry(action).center());
    });
    user.start(1);
    click(desk.window.sendButton);
  };
  SendingDesk desk;
  desk.choose({1, 2, 3});
  sendAndClickMenus(desk, 0);
  EXPECT_EQ(desk.sent(pluCommand::modify).size(), 1);
  EXPECT_EQ(marksOf(*desk.window.grid, 3), QStringList({notChosen, toModify, toModify}));
  EXPECT_EQ(desk.window.logList->currentItem()->text(), "  " + desk.text(words::wasCancelled));
  EXPECT_TRUE(desk.window.isVisible());
  click(desk.window.sendButton);
  EXPECT_EQ(desk.sent(pluCommand::modify).size(), 3);

  SendingDesk deskWithOnePlu;
  deskWithOnePlu.choose({1});
  sendAndClickMenus(deskWithOnePlu, 1);  // "Exit" only
  QCoreApplication::processEvents();
  EXPECT_TRUE(deskWithOnePlu.window.isVisible()) << "the user wants to read how it ended";
}

// Three PLUs are chosen at once, so the register is asked for each whether it has the PLU. It refuses this question
// once for the first PLU, and always for the second one.
TEST(PluSending, KeepsTheChoiceOfAPluThatItCannotLookUp) {
  SendingDesk desk;
  QTest::keyClick(desk.window.grid, Qt::Key_A, Qt::ControlModifier);
  const auto refuseToReport = [&desk](const char* code, int times) {
    desk.ecr.inject({.command = commandWith(pluCommand::read, {code, CodeType::Ean13}), .times = times});
  };
  refuseToReport(codeOfFirstPlu, 1);
  refuseToReport(codeOfSecondPlu, 2);
  click(desk.window.sendButton);
  EXPECT_EQ(desk.sent(pluCommand::modify).size(), 3);
  EXPECT_EQ(marksOf(*desk.window.grid, 4), QStringList({notChosen, toSend, notChosen, notChosen}));
}

// A register whose header has another tax number may be another shop's.
TEST(PluSending, SendsNothingToAnotherRegisterUnlessTheUserWantsIt) {
  SendingDesk desk;
  desk.choose({1});
  desk.ecr.setParameter("text", desk.session.registerFacts.shopTaxNumberParameterId(), "P.IVA 99");
  const QStringList before = desk.ecr.dump();
  expectBox("P.IVA 99", platform::boxes::Reply::No);
  click(desk.window.sendButton);
  EXPECT_EQ(desk.ecr.dump(), before);
  const QString codeForDeclined = "995";
  EXPECT_TRUE(linesOf(*desk.window.logList).contains(codeForDeclined + " (" + desk.text(userDeclined)));
  EXPECT_EQ(linesOf(*desk.window.logList).count(desk.text(wasNotSent)), 1) << "the chosen PLU";

  expectBox("P.IVA 99", platform::boxes::Reply::Yes);
  click(desk.window.sendButton);
  EXPECT_TRUE(linesOf(*desk.window.logList).contains(desk.text(completed)));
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
      nameOfKey.setText(plu.description);
    });
    asker.show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&asker));
    nameOfKey.setFocus();
    picker.openFor(asker);
  }

  ScalesDesk desk;
  QWidget asker;
  QLineEdit nameOfKey{&asker};
  PluPicker picker{desk.session, nullptr};
  PluGrid& grid = *picker.grid;
  QStringList picks;
};

// What the picker tells of a picked PLU: its type, code, department and name.
const QString firstPluPicked = "1/8000000000019/1/SPAGHETTI 500 G", fourthPluPicked = "2/80000013/1/CARAMELLE";

// A key can have neither a deleted PLU nor one from scales. The list shows which PLUs are deleted, so only one from
// scales needs a box. The window that asks for a PLU is disabled as long as the picker is open.
TEST(PluPicker, PicksOnlyWhatAKeyCanHave) {
  constexpr int deleted = 2, fourth = 4, fromScales = 5;
  Picking one;
  clickRow(one.grid, deleted);
  expectBox(one.desk.text(scalesCode));
  clickRow(one.grid, fromScales);
  EXPECT_FALSE(one.asker.isEnabled()) << "the picker has closed without a PLU";
  EXPECT_FALSE(one.picker.confirmButton->isEnabled()) << "there is a PLU to confirm";
  clickRow(one.grid, fourth);
  EXPECT_EQ(one.picks, QStringList(fourthPluPicked));
}

// A deleted PLU keeps its row and its type.
TEST(PluPicker, ShowsNeitherCodeNorNameOfADeletedPlu) {
  constexpr int deleted = 2, typeColumn = 1, codeColumn = 2, nameColumn = 4;
  const QString ean13Type = "1 ";
  PluDesk desk;
  desk.download();
  desk.change(deleted, [](Plu& plu) { plu.deleted = true; });
  const PluPicker picker(desk.session, nullptr);
  EXPECT_EQ(cell(*picker.grid, deleted, typeColumn), ean13Type);
  EXPECT_EQ(cell(*picker.grid, deleted, codeColumn), "----------");
  EXPECT_EQ(cell(*picker.grid, deleted, nameColumn), "");
}

// The codes of PLUs 1, 2 and 3 contain what is searched for, but PLU 2 is deleted.
TEST(PluPicker, StepsThroughTheHitsOfASearch) {
  Picking one;
  SearchBar& search = *one.picker.searchBar;
  searchFor(search, " 8000000000 ");  // as it may be pasted
  EXPECT_EQ(one.grid.currentRow(), 1);
  click(search.findButton);
  EXPECT_EQ(one.grid.currentRow(), 3);
  EXPECT_FALSE(one.grid.cellColour(1, PluGrid::CodeColumn).isValid()) << "the former hit is still coloured";
}

// The codes of PLUs 1 and 3 contain what is searched for. The button "next" goes from one hit to the next.
TEST(PluPicker, EndsASearchAfterTheLastHitAndThenBeginsItAnew) {
  Picking one;
  SearchBar& search = *one.picker.searchBar;
  searchFor(search, "8000000000");
  click(search.findButton);  // to the second and last hit
  click(search.findButton);
  EXPECT_EQ(refusalIn(one.picker), one.desk.text(noFurtherCode));
  EXPECT_TRUE(one.picker.confirmButton->isEnabled()) << "the last hit is lost";
  EXPECT_TRUE(one.grid.cellColour(3, PluGrid::CodeColumn).isValid()) << "the last hit is lost";
  click(search.findButton);
  EXPECT_EQ(one.grid.currentRow(), 1);
  EXPECT_EQ(refusalIn(one.picker), "");
  EXPECT_TRUE(one.picker.confirmButton->isEnabled()) << "there is no hit to confirm";
}

// The reader acts as a keyboard. The third code is in no list, and the last one is read after a click on the table.
TEST(PluPicker, FindsOneScannedCodeAfterTheOther) {
  const QString missing = "80000020";
  Picking one;
  for (const auto& [code, row] : {std::pair<QString, int>(codeOfThirdPlu, 3), {codeOfFirstPlu, 1}}) {
    typeLikeAReader(one.picker, code);
    EXPECT_EQ(one.grid.currentRow(), row);
  }
  typeLikeAReader(one.picker, missing);
  EXPECT_EQ(refusalIn(one.picker), missing + " : " + one.desk.text(notInList));
  one.grid.setFocus();
  typeLikeAReader(one.picker, codeOfFourthPlu);
  QCoreApplication::processEvents();
  EXPECT_EQ(one.grid.currentRow(), 4);
}

TEST(PluPicker, PicksTheHitOfASearchThatIsConfirmed) {
  Picking one;
  searchFor(*one.picker.searchBar, codeOfFirstPlu);
  click(one.picker.confirmButton);
  EXPECT_EQ(one.picks, QStringList(firstPluPicked));
  EXPECT_EQ(one.nameOfKey.selectedText(), nameOfFirstPlu) << "another name is not typed in place of this one";
}

// Behind a search, the user types another code and clicks "Confirm" without Enter.
TEST(PluPicker, PicksNoFormerHitForACodeThatIsTypedSince) {
  Picking one;
  ASSERT_TRUE(QTest::qWaitForWindowActive(&one.picker));
  searchFor(*one.picker.searchBar, codeOfFirstPlu);
  platform::testing::sendText(codeOfThirdPlu);
  platform::testing::sendClick(*one.picker.confirmButton, {5, 5});
  platform::testing::sendKey(Qt::Key_Return, "\r");
  EXPECT_TRUE(waitFor([&one] { return one.grid.currentRow() == 3; }));
  EXPECT_EQ(one.picks, QStringList());
  EXPECT_TRUE(one.picker.confirmButton->isEnabled());
}

// The window that asks for a PLU is disabled as long as the picker is open.
TEST(PluPicker, TellsItsAskerNothingWhenTheUserGoesBack) {
  Picking one;
  const QSignalSpy pickedNone(&one.picker, &PluPicker::pickedNone);
  click(one.picker.exitButton);
  EXPECT_TRUE(one.asker.isEnabled());
  EXPECT_EQ(pickedNone.size(), 0);
  EXPECT_EQ(one.picks, QStringList());
}

// The window that asks for a PLU is disabled as long as the picker is open.
TEST(PluPicker, TellsItsAskerThatTheUserWantsNoPlu) {
  Picking one;
  const QSignalSpy pickedNone(&one.picker, &PluPicker::pickedNone);
  click(one.picker.pickNoneButton);
  EXPECT_TRUE(one.asker.isEnabled());
  EXPECT_EQ(pickedNone.size(), 1);
}

// The second PLU has a long code, which is in the file Descr.PE1 alone.
TEST(PluWindows, SendAndPickNoPluWhoseLongCodeIsLost) {
  PluDesk desk;
  desk.download();
  desk.change(2, [](Plu& plu) { plu.key = PluKey::of({"matrix-0001", CodeType::DataMatrix}); });
  platform::deleteFile(desk.file("Descr.PE1"));
  PluSendingWindow sending(desk.session, nullptr);
  sending.show();
  expectBox(desk.text(words::codeMissing));
  clickRow(*sending.grid, 2);
  EXPECT_EQ(cell(*sending.grid, 2, PluGrid::MarkColumn), notChosen);
  PluPicker picker(desk.session, nullptr);
  picker.show();
  expectBox(desk.text(words::codeMissing));
  clickRow(*picker.grid, 2);
  EXPECT_TRUE(picker.isVisible());
}

TEST(PluWindows, HaveRoomForWholeCodesInEveryLanguage) {
  constexpr int enoughForSending = 200, enoughForPicker = 280;  // pixels; with fewer, codes are cut off
  for (const Language language : common::languages) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    PluDesk desk("VELMORA 4200", language);
    desk.download();
    PluSendingWindow sending(desk.session, nullptr);
    sending.show();
    EXPECT_GE(sending.grid->columnWidth(PluGrid::CodeColumn), enoughForSending);
    const PluPicker picker(desk.session, nullptr);
    EXPECT_GE(picker.grid->columnWidth(PluGrid::CodeColumn), enoughForPicker);
  }
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(PluLookUp, FitsTheScreenWithItsEditorInEveryLanguage) {
  for (const Language language : common::languages) {
    const QString code = common::languageCode(language);
    LookUp lookUp("VELMORA 4200", language);
    lookUp.edit(PluOperation::Modify, codeOfFirstPlu,
                [&code](PluWindow& editor) { savePicture(editor, "configurator-plu-editor", code); });
    lookUp.enter("123");  // is too short, which gets a line
    savePicture(lookUp.window, "configurator-plu-lookup", code);
  }
}

// savePicture() fails if a window does not fit a small screen or its controls do not fit the window.
TEST(PluWindows, ThatListPlusFitTheScreenInEveryLanguage) {
  for (const Language language : common::languages) {
    const QString code = common::languageCode(language);
    PluDesk desk("VELMORA 4200", language);
    desk.download();
    PluSendingWindow sending(desk.session, nullptr);
    sending.show();
    clickRow(*sending.grid, 2);
    searchFor(*sending.searchBar, "33");  // the end of the third code
    savePicture(sending, "configurator-plu-browser", code);
    click(sending.sendButton);
    savePicture(sending, "configurator-plu-browser-sent", code);

    PluPicker picker(desk.session, nullptr);
    picker.show();
    searchFor(*picker.searchBar, "26");  // the end of the second code
    savePicture(picker, "configurator-plu-picker", code);
  }
}

TEST(PluWindows, HaveHelpInEveryLanguage) {
  for (const Language language : common::languages) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    LookUp lookUp("VELMORA 4200", language);
    PluSendingWindow sending(lookUp.desk.session, nullptr);
    sending.show();
    for (QAction* const help : {lookUp.window.helpAction, sending.helpAction}) {
      const Visit<HelpWindow> visit(
          [](HelpWindow& page) { EXPECT_GT(page.lineList->count(), 5) << "too little help"; });
      help->trigger();
    }
  }
}

}  // namespace

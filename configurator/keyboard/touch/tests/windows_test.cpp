#include <csignal>

#include "common/tests/cutoff.h"
#include "configurator/core/messages.h"
#include "configurator/core/tests/patientuser.h"
#include "configurator/databases/keys/accesstablewindow.h"
#include "configurator/databases/keys/keytransfers.h"
#include "configurator/keyboard/touch/failure.h"
#include "configurator/keyboard/touch/tests/touchuser.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "configurator/windowtable.h"
#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/volumes.h"

#ifdef Q_OS_UNIX
#include <sys/resource.h>
#endif

namespace {

using namespace configurator;
using namespace configurator::testing;
using namespace configurator::touch;
using platform::boxes::Reply;
using platform::testing::expectColour;
using platform::testing::savePicture;

constexpr auto appearanceNotRead = Text{1701};
constexpr auto gridFailed = Text{1710};
constexpr auto keyLacksFunction = Text{1704};
constexpr auto keyLacksText = Text{787};
constexpr auto keyboardNotRead = Text{1700};
constexpr auto noSemicolon = Text{1705};
constexpr auto notPermitted = Text{379};
constexpr auto pickerFailed = Text{1708};
constexpr auto tableIsFull = Text{789};
constexpr auto textsNotSaved = Text{1709};
constexpr auto unknownCharacters = Text{1706};

// Positions on the first page of a new register, from 0, and the slots of two of the keys in the table.
constexpr int alimentari = 0, bevande = 2, pane = 3, sconto = 9, contanti = 10, freePosition = 16;
constexpr int alimentariSlot = 5, bevandeSlot = 6;

// What makeWideDepartmentKey() and makePluKey() put there on the second page, as the table has it.
constexpr int newDepartmentPosition = 8, newPluPosition = 10;
constexpr auto newDepartmentKey = "10;8;ERBE AROMATICHE;9;2;123456;FFFFFF;19;255;";
constexpr auto newPluKey = "2;80000013;CARAMELLE;11;2;C0C0C0;000000;20;255;";

constexpr int indirectAccess = 0, generic = 1;  // the kinds of keyboard that the chooser offers
constexpr auto genericKeyboard = "14";          // the kind of keyboard that a new register shows

void openEditorOnSecondPage(TouchUser& user) {
  user.openChooser();
  user.openEditor();
  click(user.editor->next);
}

TEST(TouchEditor, SendsNewKeysToTheRegister) {
  TouchUser user;
  Report report;
  ASSERT_EQ(downloadConfiguration(user.session, allGroups(), report), 0);
  openEditorOnSecondPage(user);
  user.makeWideDepartmentKey(newDepartmentPosition);
  user.makePluKey(newPluPosition);
  user.giveLastAdditionalKey("Barcode Data-Matrix");
  user.saveAndExit();
  ASSERT_EQ(checkConfigurationOrShowError(user.session), 0);
  ASSERT_EQ(uploadConfiguration(user.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();

  constexpr int firstNewSlot = 19;
  constexpr auto wideInSecondFont = "0;;5", standardInFirstFont = "0;;0";
  EXPECT_EQ(user.keyOnRegister(firstNewSlot), newDepartmentKey + QString(wideInSecondFont));
  EXPECT_EQ(user.keyOnRegister(firstNewSlot + 1), newPluKey + QString(standardInFirstFont));
  EXPECT_TRUE(user.ecr.dump().contains("text 10115: AF_BarcodeDatamatrixBtn")) << "the last additional key";
}

// The editor on the second page of a configuration, whose keyboard goes to the register and comes back.
class TouchRoundTrip : public ::testing::Test {
 protected:
  TouchRoundTrip() { openSecondPage(); }

  void sendToRegisterAndReadBack() {
    Report report;
    ASSERT_EQ(touchKeysMover.upload(user.session, report).kind, Outcome::Kind::Done)
        << report.lines.join(u'\n').toStdString();
    user.openNewConfiguration("BIANCHI");
    openSecondPage();
  }

  TouchUser user;

 private:
  void openSecondPage() {
    user.openEditorOn(TouchDesk::Files);
    click(user.editor->next);
  }
};

TEST_F(TouchRoundTrip, MovesOneKeyAndRemovesAnother) {
  constexpr int igienePersona = 0, puliziaCasa = 1, newPosition = 15;
  constexpr auto noKey = "---";
  user.moveKey(igienePersona, newPosition);
  user.removeKey(puliziaCasa);
  user.saveAndExit();
  sendToRegisterAndReadBack();
  EXPECT_EQ(user.caption(igienePersona), noKey);
  EXPECT_EQ(user.caption(newPosition), "IGIENE PERSONA");
  EXPECT_EQ(user.caption(puliziaCasa), noKey);
}

TEST_F(TouchRoundTrip, KeepsTheSizeAndTheColourOfANewKey) {
  user.makeWideDepartmentKey(newDepartmentPosition);
  user.saveAndExit();
  sendToRegisterAndReadBack();
  const KeyGrid& keys = *user.editor->keys;
  EXPECT_EQ(keys.sizeAt(newDepartmentPosition), KeySize::Wide);
  EXPECT_EQ(keys.key(newDepartmentPosition)->look().background, newKeysBackground);
  EXPECT_FALSE(keys.key(newDepartmentPosition + 1)->isVisible()) << "the wide key covers it";
}

TEST_F(TouchRoundTrip, KeepsTheAdditionalKeysAndTheTheme) {
  constexpr int theme = 2;
  user.giveLastAdditionalKey("Barcode Data-Matrix");
  user.saveAndExit();
  user.chooseThemeAndExit(theme);
  const QStringList sentFunctions = storageOf(user.session)->read().additionalFunctions;
  EXPECT_EQ(sentFunctions.last(), "AF_BarcodeDatamatrixBtn");
  sendToRegisterAndReadBack();
  EXPECT_EQ(storageOf(user.session)->read().additionalFunctions, sentFunctions);
  EXPECT_TRUE(user.chooser->themes[theme]->isChecked());
}

// Works on a copy of the files that a register has written to a pen drive.
class PenDriveUser : public TouchUser {
 public:
  PenDriveUser() : TouchUser("VELMORA 1800"), drive_(ecr.writePenDrive(suite.suite())) {
    platform::setPenDriveFolder(suite.suite());
    emptyWorkFolder(session);
    EXPECT_EQ(copyPenDriveToWorkFolder(session, drive_), 0);
    session.workplace = Workplace::PenDrive;
  }
  ~PenDriveUser() { platform::setPenDriveFolder({}); }

  void copyBackToDrive() { EXPECT_EQ(copyExchangeFiles(session, Direction::ToPenDrive), 0); }
  QStringList onDrive(const char* name) const { return platform::readLines(drive_ + '/' + name); }

 private:
  const QString drive_;
};

constexpr auto keysFile = "DBKeybDesc.csv";
constexpr auto textSettings = "UDMQDescriptorsPresetFile.csv", numberSettings = "UDMQNumbersPresetFile.csv";

// The file has a line for each key. The position and the page of a key follow its text.
TEST(TouchEditor, ChangesOnAPenDriveOnlyTheLinesOfAMovedAndARemovedKey) {
  constexpr int lineOfMoved = 11, lineOfRemoved = 12;  // from 0: the first two keys of the second page
  PenDriveUser user;
  const QStringList textsBefore = user.onDrive(textSettings), numbersBefore = user.onDrive(numberSettings);
  QStringList expected = user.onDrive(keysFile);
  expected[lineOfMoved].replace("IGIENE PERSONA;1;2;", "IGIENE PERSONA;16;2;");
  expected[lineOfRemoved] = "0;;;0;0;000000;000000;0;0;;;0;";

  openEditorOnSecondPage(user);
  constexpr int first = 0, second = 1, sixteenth = 15;
  user.moveKey(first, sixteenth);
  user.removeKey(second);
  user.saveAndExit();
  user.copyBackToDrive();
  EXPECT_EQ(user.onDrive(keysFile), expected);
  EXPECT_EQ(user.onDrive(textSettings), textsBefore);
  EXPECT_EQ(user.onDrive(numberSettings), numbersBefore);
}

TEST(TouchEditor, WritesNewKeysIntoTheFirstFreeLinesOfAPenDrivesFile) {
  constexpr int lineCount = 24, firstFreeLine = 18;                        // which counts from 0
  constexpr auto wideInSecondFont = ";;5;", standardInFirstFont = ";;0;";  // behind the empty fields of the group
  PenDriveUser user;
  openEditorOnSecondPage(user);
  user.makeWideDepartmentKey(newDepartmentPosition);
  user.makePluKey(newPluPosition);
  user.saveAndExit();
  user.copyBackToDrive();
  const QStringList keys = user.onDrive(keysFile);
  ASSERT_EQ(keys.size(), lineCount);
  EXPECT_EQ(keys[firstFreeLine], newDepartmentKey + QString(wideInSecondFont));
  EXPECT_EQ(keys[firstFreeLine + 1], newPluKey + QString(standardInFirstFont));
}

TEST(TouchEditor, ChangesOnAPenDriveOnlyTheSettingsOfTheKeyboard) {
  PenDriveUser user;
  const QStringList textsBefore = user.onDrive(textSettings), numbersBefore = user.onDrive(numberSettings);
  openEditorOnSecondPage(user);
  user.giveLastAdditionalKey("Barcode Data-Matrix");
  user.saveAndExit();
  user.chooseThemeAndExit(2);
  user.copyBackToDrive();

  EXPECT_TRUE(user.onDrive(textSettings).contains("10118;AF_BarcodeDatamatrixBtn;38;"));
  EXPECT_TRUE(user.onDrive(numberSettings).contains("10158;1;2;0;65535;")) << "the theme is 2";
  // All but the functions of the additional keys, 10105 to 10118, the theme, 10158, and the kind of keyboard, 10160.
  const QRegularExpression otherSettings("^(?!1010[5-9];|1011[0-8];|10158;|10160;)");
  EXPECT_EQ(user.onDrive(textSettings).filter(otherSettings), textsBefore.filter(otherSettings));
  EXPECT_EQ(user.onDrive(numberSettings).filter(otherSettings), numbersBefore.filter(otherSettings));
}

TEST(TouchChooser, StoresTheChosenThemeAndNotesItInTheHistory) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  user.chooseThemeAndExit(2);
  EXPECT_EQ(user.storedTheme(), "2 ");
  EXPECT_EQ(user.storedKind(), genericKeyboard) << "as before";
  EXPECT_TRUE(user.lines("Storico.txt").last().contains("Modifica  DB Tastiera"));
}

TEST(TouchChooser, TellsHowManyKeysTheTableHasRoomFor) {
  for (const auto& [storage, text] :
       {std::pair{TouchDesk::Files, "(30 TASTI)"}, {TouchDesk::PenDrive, "( 30 TASTI)"}}) {
    TouchUser user("VELMORA 1800");
    setRecordCount(user.ecr, touchKeys, 30);
    user.copyRegisterTo(storage);
    user.openChooser();
    EXPECT_EQ(user.chooser->capacity->text(), text);
  }
}

TEST(TouchEditor, KeepsTheDepartmentsDescriptionOnItsKey) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.edit(alimentari);
  EXPECT_EQ(user.editor->focusWidget(), user.function->chooseDepartment) << "the text cannot be typed, so has no focus";
  QTest::keyClicks(user.function->text, "X");
  EXPECT_EQ(user.function->text->text(), "ALIMENTARI");
  platform::testing::savePicture(*user.editor, "touch-department", "ITA");
}

TEST(TouchEditor, ReplacesTheTextOfAKeyThatGetsAnotherFunction) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  const QLineEdit& text = *user.function->text;
  user.edit(alimentari);
  click(user.function->choosePayment);
  pick(user.function->payments, "STERLINA");
  QTest::keyClicks(user.function->text, "X");
  EXPECT_EQ(text.text(), "STERLINAX") << "the text of a payment's key can be changed";
  click(user.function->chooseFunction);
  pick(user.function->functions, "Tavoli");
  EXPECT_EQ(text.text(), "Tavoli");
  click(user.function->chooseDepartment);
  pick(user.function->departments, "PANE");
  EXPECT_EQ(text.text(), "PANE");
}

// The text stays in its box, with the reason in a message.
void expectRefusal(TouchUser& user, const QString& text, const QString& reason) {
  user.function->text->setText(text);
  expectBox(reason);
  click(user.keyEditor->apply);
  EXPECT_EQ(user.function->text->text(), text);
}

TEST(TouchEditor, RefusesATextThatAKeyCannotHave) {
  constexpr char16_t cyrillic = 0x0416;
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.openEditorOn(storage);
    user.edit(freePosition);
    click(user.function->choosePayment);
    pick(user.function->payments, "STERLINA");
    expectRefusal(user, QChar(cyrillic), user.text(unknownCharacters));
    expectRefusal(user, QString(25, u'x'), "Max. 24");
    EXPECT_EQ(user.function->text->selectedText().size(), 25) << "ready to be typed over";
    if (storage == TouchDesk::PenDrive)  // whose files separate their fields with a semicolon
      expectRefusal(user, "a;b", user.text(noSemicolon));
  }
}

// The key editor on a free position, in the last row of the first page.
class NewTouchKey : public ::testing::Test {
 protected:
  NewTouchKey() {
    user.openEditorOn(TouchDesk::PenDrive);
    user.edit(freePosition);
  }

  TouchUser user;
};

TEST_F(NewTouchKey, NeedsATextAndAFunction) {
  expectRefusal(user, " ", user.text(keyLacksText));
  expectRefusal(user, "Vari", user.text(keyLacksFunction));
}

// In Italy no key may have one of the first four meal vouchers.
TEST_F(NewTouchKey, RefusesAVoucherUntilAnotherPaymentIsChosen) {
  click(user.function->choosePayment);
  pick(user.function->payments, "BUONO PASTO");
  const QString voucher = user.function->code->text();
  expectRefusal(user, "Amici", user.text(notPermitted));
  EXPECT_EQ(user.function->code->text(), voucher) << "the choice stays too";
  pick(user.function->payments, "CONTANTI");
  click(user.keyEditor->apply);
  EXPECT_EQ(user.caption(freePosition), "Amici");
}

TEST_F(NewTouchKey, GetsNoTallSizeInTheLastRow) {
  click(user.keyEditor->tallSize);
  EXPECT_EQ(user.keyEditor->keys->sizeAt(freePosition), KeySize::Standard);
  EXPECT_TRUE(user.keyEditor->standardSize->isChecked());
  EXPECT_FALSE(user.keyEditor->tallSize->isChecked());
}

TEST(TouchEditor, RemovesOrMovesNothingWhereNoKeyIs) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.select(freePosition);
  click(user.editor->remove);
  expectBox(user.text(words::noKeyThere));
  click(user.editor->moveKey);
  user.editor->exit->trigger();
  EXPECT_FALSE(user.editor->isVisible()) << "nothing has changed, so nothing is asked";
}

void turnToEmptyPage(const TouchUser& user) {  // the third
  for (int page = 1; page < 3; ++page)
    click(user.editor->next);
}

// Without those that a key refuses.
QStringList awkwardTextsForKeys(TouchDesk::Storage storage) {
  QStringList texts = awkwardTexts;
  texts.removeIf([storage](const QString& text) {
    const bool hasSeparator = storage == TouchDesk::PenDrive && text.contains(u';');
    return text.size() > 24 || !platform::fitsAnsi(text) || hasSeparator;
  });
  return texts;
}

// The texts look like numbers, begin with blanks or have a semicolon. Each gets a key of its own.
TEST(TouchEditor, StoresATextAsItWasTyped) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    const QStringList texts = awkwardTextsForKeys(storage);
    TouchUser user;
    user.openEditorOn(storage);
    turnToEmptyPage(user);
    for (int position = 0; const QString& text : texts) {
      user.edit(position++);
      click(user.function->chooseFunction);
      pick(user.function->functions, "Tavoli");
      user.function->text->setText(text);
      click(user.keyEditor->apply);
    }
    click(user.editor->saveAndExit);

    user.openEditor();
    turnToEmptyPage(user);
    for (int position = 0; const QString& text : texts)
      EXPECT_EQ(user.caption(position++), text);
  }
}

TEST(TouchEditor, TellsThatTheTableIsFullBeforeTheUserMakesAKey) {
  constexpr int keysOfANewRegister = 18;
  TouchUser user;
  setRecordCount(user.ecr, touchKeys, keysOfANewRegister);  // so that there is no room for another one
  user.openEditorOn(TouchDesk::PenDrive);
  expectBox(user.text(tableIsFull));
  user.edit(freePosition);
  EXPECT_FALSE(user.keyEditor->isVisible());
  user.edit(alimentari);
  EXPECT_TRUE(user.keyEditor->isVisible()) << "a key that is there can be edited";
}

void press(QWidget* list, std::initializer_list<Qt::Key> keys) {
  for (const Qt::Key key : keys)
    QTest::keyClick(list, key);
}

// Of the key that is being edited: what it does, and what stands on it.
QString codeAndText(const TouchUser& user) {
  return user.function->code->text() + ' ' + user.function->text->text();
}

TEST(TouchEditor, GivesAKeyTheFunctionThatArrowKeysOrLettersSelect) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  QListWidget* const functions = user.function->functions;
  user.edit(sconto);
  QTest::keyClicks(user.function->text, " 10");
  click(user.function->chooseFunction);
  EXPECT_EQ(functions->currentItem()->text(), "Sconto") << "what the key does";
  press(functions, {Qt::Key_Down, Qt::Key_Down});
  EXPECT_EQ(codeAndText(user), "AF_ScontrMultiploBtn Scontrino multiplo");
  press(functions, {Qt::Key_Up, Qt::Key_Up});
  EXPECT_EQ(codeAndText(user), "AF_ScontoBtn SCONTO 10") << "what was typed for it is there again";
  QTest::keyClicks(functions, "apri");
  click(user.keyEditor->apply);
  EXPECT_EQ(user.detail(DetailFrame::Code), "AF_ApriCassettoBtn");
  EXPECT_EQ(user.caption(sconto), "Apri cassetto");
}

TEST_F(NewTouchKey, GetsTheDepartmentThatTheArrowKeysSelect) {
  QTest::keyClicks(user.function->text, "Amici");
  click(user.function->chooseDepartment);
  EXPECT_TRUE(user.function->departments->selectedItems().isEmpty());
  press(user.function->departments, {Qt::Key_Down});
  EXPECT_EQ(codeAndText(user), "1 ALIMENTARI") << "a department's name replaces whatever was typed";
}

TEST_F(NewTouchKey, GetsThePaymentThatArrowKeysOrLettersSelect) {
  QListWidget* const payments = user.function->payments;
  QTest::keyClicks(user.function->text, "Amici");
  click(user.function->choosePayment);
  QTest::keyClicks(payments, "sterl");
  EXPECT_EQ(codeAndText(user), "PAY_2_2 Amici") << "pound sterling; the text that was typed first stays";
  press(payments, {Qt::Key_End, Qt::Key_Home});
  EXPECT_EQ(codeAndText(user), "PAY_1_1 Amici") << "cash, the first payment";
  click(user.keyEditor->apply);
  EXPECT_EQ(user.detail(DetailFrame::Code), "PAY_1_1");
  EXPECT_EQ(user.caption(freePosition), "Amici");
}

TEST_F(NewTouchKey, GetsWithReturnTheFunctionThatIsCurrentInTheList) {
  click(user.function->chooseFunction);
  user.function->functions->setCurrentRow(0, QItemSelectionModel::NoUpdate);
  QTest::keyClick(user.function->functions, Qt::Key_Return);
  EXPECT_EQ(user.function->code->text(), "AF_AnnullaScontrinoBtn");
}

// A text that begins with the function's name, such as "Sconto 10", belongs to that function.
TEST_F(NewTouchKey, ShowsATextAgainWithTheFunctionForWhichItWasTyped) {
  const QLineEdit& text = *user.function->text;
  click(user.function->chooseFunction);
  pick(user.function->functions, "Sconto");
  QTest::keyClicks(user.function->text, " 10");
  pick(user.function->functions, "Apri cassetto");
  EXPECT_EQ(text.text(), "Apri cassetto");
  pick(user.function->functions, "Sconto");
  EXPECT_EQ(text.text(), "Sconto 10");
}

TEST_F(NewTouchKey, KeepsTheTextThatWasTypedBeforeItsFunctionWasChosen) {
  constexpr auto typed = "Cliente";
  QLineEdit& text = *user.function->text;
  QTest::keyClicks(&text, typed);
  click(user.function->chooseFunction);
  for (const char* function : {"Cliente", "Tavoli"}) {  // the first one has the same name by chance
    pick(user.function->functions, function);
    EXPECT_EQ(text.text(), typed) << "with the function " << function;
  }
  text.clear();
  pick(user.function->functions, "Sconto");
  EXPECT_EQ(text.text(), "Sconto") << "an empty box gets the function's name";
}

// The panel of the additional keys on a register abroad, with the first key selected.
class AdditionalTouchKeys : public ::testing::Test {
 protected:
  AdditionalTouchKeys() {
    user.setAdditionalKey(0, "AF_RAEEBtn");  // which registers abroad lack, so that the list has no such function
    user.setAdditionalKey(1, "AF_ScontoBtn");
    user.copyRegisterTo(TouchDesk::Files);
    user.clearFlags();
    user.openChooser();
    user.openEditor();
    panel = user.editor->additionalKeys;
    click(user.editor->editAdditional);
  }

  QString selectedFunction() const { return panel->functions->currentItem()->data(Qt::UserRole).toString(); }
  Keyboard saveAndReadAgain() {
    user.editor->close();  // closes only the panel
    click(user.editor->saveAndExit);
    return storageOf(user.session)->read();
  }

  TouchUser user{"VELMORA 4200I", Language::English};
  const AdditionalKeysPanel* panel = nullptr;
};

TEST_F(AdditionalTouchKeys, AreSelectedTogetherWithTheirFunction) {
  EXPECT_TRUE(panel->functions->selectedItems().isEmpty()) << "the first key has a function that registers abroad lack";
  click(panel->keys[1]);
  EXPECT_EQ(panel->functions->currentItem()->text(), panel->keys[1]->look().caption);
}

// On their way up the list, the arrow keys select one function after the other, also the one that switches the printer
// off. A key with that function would turn on a flag.
TEST_F(AdditionalTouchKeys, GetOnlyTheFunctionAtWhichTheArrowKeysStop) {
  click(panel->keys[1]);
  const int rowBelowItsFunction = panel->functions->currentRow() + 1;
  QTest::keyClick(panel->functions, Qt::Key_End);
  while (panel->functions->currentRow() > rowBelowItsFunction)
    QTest::keyClick(panel->functions, Qt::Key_Up);
  const QString selected = selectedFunction();
  const Keyboard saved = saveAndReadAgain();
  EXPECT_EQ(saved.additionalFunctions.first(2), (QStringList{"AF_RAEEBtn", selected}));
  EXPECT_EQ(saved.printerFlag, "0");
}

TEST_F(AdditionalTouchKeys, GetTheFunctionWhoseNameIsTyped) {
  click(panel->keys[2]);
  const QListWidgetItem& wanted = *panel->functions->item(2);
  const QString function = wanted.data(Qt::UserRole).toString();
  QTest::keyClicks(panel->functions, wanted.text());
  EXPECT_EQ(saveAndReadAgain().additionalFunctions[2], function);
}

TEST_F(NewTouchKey, GetsAsMuchOfAFunctionsNameAsFits) {
  click(user.function->chooseFunction);
  pick(user.function->functions, "Pagamento dei non riscossi");
  EXPECT_EQ(user.function->text->text(), "Pagamento dei non riscos") << "the 24 letters that a key can have";
  click(user.keyEditor->apply);
  EXPECT_EQ(user.caption(freePosition), "Pagamento dei non riscos");
}

TEST(TouchEditor, BeginsANewKeyWithTheFirstFont) {
  TouchUser user;
  constexpr auto inThirdFont = "8";  // the last field: the size, and 4 for each further font
  user.setKey(1, QString("9;PAY_1_1;CONTANTI;11;1;2E7D32;FFFFFF;1;255;0;;") + inThirdFont);
  user.openEditorOn(TouchDesk::PenDrive);
  for (const auto& [position, font] : {std::pair{contanti, "2"}, {freePosition, "0"}}) {
    user.edit(position);
    EXPECT_EQ(user.keyEditor->chosenFont->currentText(), font);
    click(user.keyEditor->cancel);
  }
}

TEST(TouchEditor, OffersALargeKeyOnlyPositionsWithRoomForIt) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.select(contanti);  // two columns wide and two rows high
  click(user.editor->moveKey);
  QList<int> enabled;
  for (int position = 0; position < 20; ++position)
    if (user.editor->newPosition->targets->key(position)->isEnabled())
      enabled += position;
  EXPECT_EQ(enabled, (QList<int>{contanti, contanti + 4}));  // where it is, and a row further down
}

TEST(TouchEditor, LeavesAKeyWhereItIsIfTheMoveIsCancelled) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  const MovePanel& move = *user.editor->newPosition;
  user.select(contanti);
  click(user.editor->moveKey);
  click(move.targets->key(contanti + 4));
  click(move.cancel);
  EXPECT_EQ(user.caption(contanti), "CONTANTI");
  EXPECT_EQ(user.detail(DetailFrame::Position), "11");  // counted from 1
}

TEST(TouchEditor, MovesAKeyToAFreePosition) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  const MovePanel& move = *user.editor->newPosition;
  constexpr int covered = alimentari + 1, target = 18;  // the key is two columns wide
  user.select(alimentari);
  click(user.editor->moveKey);
  click(move.targets->key(covered));
  EXPECT_FALSE(move.confirm->isEnabled());
  EXPECT_FALSE(user.editor->exit->isEnabled());
  EXPECT_FALSE(user.editor->remove->isEnabled());
  click(move.targets->key(target));
  click(move.confirm);
  EXPECT_EQ(user.caption(target), "ALIMENTARI");
  EXPECT_TRUE(user.editor->keys->key(covered)->isVisible());
  expectBox(user.text(words::leaveAnyway), Reply::No);
  user.editor->close();
  EXPECT_TRUE(user.editor->isVisible());
}

TEST(TouchEditor, LeadsFromAPanelBackToThePageWhenItIsClosed) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  MovePanel& move = *user.editor->newPosition;
  const struct {
    QPushButton* opener;
    QWidget* panel;
    std::function<void()> change;
  } cases[] = {
      {user.editor->edit, user.keyEditor, [&] { QTest::keyClicks(user.function->text, "X"); }},
      {user.editor->edit, user.keyEditor, [&] { click(user.keyEditor->colourPalette->samples[3]); }},
      {user.editor->moveKey, &move, [&] { click(move.targets->key(contanti + 4)); }},
      {user.editor->editAdditional, user.editor->additionalKeys, {}},
  };
  user.select(contanti);
  for (const auto& [opener, panel, change] : cases) {
    click(opener);
    user.editor->close();
    EXPECT_TRUE(user.editor->keys->isVisible() && !panel->isVisible()) << "nothing has changed, so nothing is asked";
    if (!change)
      continue;
    click(opener);
    change();
    for (const Reply answer : {Reply::No, Reply::Yes}) {
      expectBox(user.text(words::dropChanges), answer);
      user.editor->close();
      EXPECT_EQ(panel->isVisible(), answer == Reply::No);
    }
  }
  EXPECT_EQ(user.caption(contanti), "CONTANTI");
  user.editor->close();
  EXPECT_FALSE(user.editor->isVisible());
}

TEST(TouchEditor, KeepsTheFirstSixOwnColoursForOtherKeys) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.edit(bevande);
  const OwnColoursFrame& own = *user.keyEditor->ownColours;
  const QColor cancelled;
  expectColour(cancelled);
  click(own.chooseBackground);
  EXPECT_FALSE(own.keptBackgrounds[0]->isEnabled());
  for (int blue = 0; blue < 7; ++blue) {
    expectColour(QColor(255, 0, blue));
    click(own.chooseBackground);
  }
  EXPECT_EQ(own.keptBackgrounds[5]->look().background, QColor(255, 0, 5));
  EXPECT_EQ(user.keyEditor->keys->key(bevande)->look().background, QColor(255, 0, 6));
}

TEST(TouchEditor, ChangesTheTextColourWithABackgroundOfThePaletteButNotWithAnOwnOne) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.edit(bevande);
  const OwnColoursFrame& own = *user.keyEditor->ownColours;
  const ColourButton::Look& look = user.keyEditor->keys->key(bevande)->look();
  expectColour(Qt::red);
  click(own.chooseBackground);

  constexpr int darkSample = 90;
  click(user.keyEditor->colourPalette->samples[darkSample]);
  EXPECT_EQ(look.text, QColor(Qt::white));

  expectColour(Qt::green);
  click(own.chooseTextColour);
  click(own.keptBackgrounds[0]);  // the red one
  EXPECT_EQ(look.text, QColor(Qt::green));
}

TEST(TouchEditor, ShadesThePreviewAsTheRegisterShadesItsKeys) {
  const QColor red(255, 0, 0), fifthOfRed(51, 0, 0), lightGrey(204, 204, 204);
  for (const auto& [model, top, bottom] :
       {std::tuple{"VELMORA 4200", red, fifthOfRed}, {"VELMORA 1800", lightGrey, red}}) {
    TouchUser user(model);
    user.openEditorOn(TouchDesk::PenDrive);
    user.edit(bevande);
    expectColour(Qt::red);
    click(user.keyEditor->ownColours->chooseBackground);
    const QImage preview = user.keyEditor->preview->grab().toImage();
    for (const auto& [row, colour] : {std::pair{0, top}, {preview.height() - 1, bottom}}) {
      const QColor shown = preview.pixelColor(preview.width() / 2, row);
      EXPECT_NEAR(shown.red(), colour.red(), 4);
      EXPECT_NEAR(shown.blue(), colour.blue(), 4);
    }
  }
}

TEST(TouchEditor, LeavesAKeyItsColourIfTheEditIsCancelled) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  const ColourButton& key = *user.editor->keys->key(bevande);
  const QColor before(0x90, 0xca, 0xf9);
  user.edit(bevande);
  expectColour(Qt::red);
  click(user.keyEditor->ownColours->chooseBackground);
  click(user.keyEditor->cancel);
  EXPECT_EQ(key.look().background, before);
}

TEST(TouchEditor, NamesTheFunctionsOfTheAdditionalKeys) {
  TouchUser user;
  user.setAdditionalKey(0, "AF_GestIVABtn");
  user.openEditorOn(TouchDesk::PenDrive);
  const auto& keys = user.editor->additionalKeys->keys;
  EXPECT_EQ(keys[0]->look().caption, "Gestione IVA") << "although the list does not offer this function";
  EXPECT_EQ(keys[1]->look().caption, "Sconto");
}

TEST(TouchEditor, OffersNoPageBeforeTheFirst) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  EXPECT_FALSE(user.editor->previous->isEnabled());
  EXPECT_FALSE(user.editor->earlierPages->isVisible());
}

TEST(TouchEditor, TellsOfAKeyThatIsTooWideForItsPositionWhenItsPageIsShown) {
  constexpr auto wideInLastColumnOfThirdPage = "8;AF_HomeBtn;Home;4;3;FFFFFF;000000;0;255;7;Sala;9";
  TouchUser user;
  user.setKey(19, wideInLastColumnOfThirdPage);
  user.openEditorOn(TouchDesk::PenDrive);
  click(user.editor->next);
  expectBox("Posizione tasto : 4    Doppia larghezza\n");
  click(user.editor->next);
  EXPECT_EQ(user.editor->pageNumber->text(), "Pagina 3");
}

TEST(TouchEditor, ShowsTheFieldsOfTheSelectedKey) {
  constexpr int freeSlot = 19;
  TouchUser user;
  // The size, 1, and the font, 2, are one number: 1 + 2 * 4.
  user.setKey(freeSlot, "8;AF_HomeBtn;Home;17;1;FFFFFF;000000;25;255;7;Sala;9");
  user.openEditorOn(TouchDesk::PenDrive);
  user.select(freePosition);
  const std::pair<DetailFrame::Box, const char*> expected[] = {
      {DetailFrame::Code, "AF_HomeBtn"}, {DetailFrame::Description, "Home"}, {DetailFrame::ShortCode, "25"},
      {DetailFrame::Department, "255"},  {DetailFrame::Group, "7"},          {DetailFrame::GroupDescription, "Sala"},
      {DetailFrame::Size, "1"},          {DetailFrame::Position, "17"},      {DetailFrame::Font, "2"}};
  for (const auto& [box, text] : expected)
    EXPECT_EQ(user.detail(box), text) << user.editor->details->captions[box]->text().toStdString();
}

TEST(TouchEditor, MarksTheShortCodeZeroInRed) {
  TouchUser user;
  user.setKey(alimentariSlot, "10;1;ALIMENTARI;1;1;1565C0;FFFFFF;0");
  user.openEditorOn(TouchDesk::PenDrive);
  const QWidget& shortCode = *user.editor->details->values[DetailFrame::ShortCode];
  user.select(alimentari);
  EXPECT_EQ(platform::background(shortCode), QColor(Qt::red));
  user.select(bevande);
  EXPECT_NE(platform::background(shortCode), QColor(Qt::red)) << "this key has a short code";
}

TEST(TouchEditor, TellsHowLongAKeysTextMayBe) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  EXPECT_EQ(user.editor->details->captions[DetailFrame::Description]->text(), "Descrizione tasto (Max. 24)");
}

TEST(TouchEditor, ShowsTheSizeOfAKeyAfterCtrlAltD) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  const Qt::KeyboardModifiers both = Qt::ControlModifier | Qt::AltModifier;
  for (const auto& [modifiers, visible] : {std::pair{both, true}, {Qt::ControlModifier, true}, {both, false}}) {
    QTest::keyClick(user.editor->next, Qt::Key_D, modifiers);
    EXPECT_EQ(user.editor->details->values[DetailFrame::Size]->isVisible(), visible);
  }
}

// In a configuration the editor saves the new texts when it opens, on a pen drive with the next save.
TEST(TouchEditor, GivesTheKeyOfADepartmentItsPresentDescription) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    constexpr int noSuchDepartment = 13;
    user.setDepartmentKey(alimentariSlot, 1, "VECCHIO");
    user.setDepartmentKey(bevandeSlot, noSuchDepartment, "SENZA REPARTO");
    user.openEditorOn(storage);
    EXPECT_EQ(user.caption(alimentari), "ALIMENTARI");
    EXPECT_EQ(user.caption(bevande), "SENZA REPARTO");
    const bool isSavedAtOnce = storage == TouchDesk::Files;
    EXPECT_EQ(user.stored().contains("VECCHIO"), !isSavedAtOnce);
    if (isSavedAtOnce) {
      EXPECT_EQ(checkConfigurationOrShowError(user.session), 0);
    }
  }
}

TEST(TouchEditor, LeavesTheKeysTheirTextsIfTheDepartmentsAreMissing) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.copyRegisterTo(storage);
    user.openChooser();
    const QByteArray before = user.stored();
    platform::deleteFile(user.path(storage == TouchDesk::Files ? "Descr.REP" : "DBDepartmentDesc.csv"));
    expectBox("Lista Reparti (");
    user.openEditor();
    EXPECT_EQ(user.caption(pane), "PANE");
    EXPECT_EQ(user.stored(), before);
    EXPECT_GT(user.function->functions->count(), 40) << "the other lists are complete";
  }
}

// When the editor opens, it gives each department's key the present description of its department. The register would
// refuse a key whose text is longer than its format allows.
TEST(TouchEditor, CutsANewDepartmentDescriptionToWhatTheRegisterTakes) {
  TouchUser user;
  setDescriptionLength(user.ecr, touchKeys, 18);
  setRecordOnRegister(user.ecr, departments, 1, {"FRUTTA, VERDURA E FIORI"});
  const QString expected = user.keyOnRegister(alimentariSlot).replace("ALIMENTARI", "FRUTTA, VERDURA E");
  user.openEditorOn(TouchDesk::Files);
  user.editor->close();
  Report report;
  EXPECT_EQ(touchKeysMover.upload(user.session, report).kind, Outcome::Kind::Done)
      << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(user.keyOnRegister(alimentariSlot), expected);
}

TEST(TouchKeyUpload, CutsATextThatWasStoredTooLong) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  constexpr int slot = 5;
  const Place text = descriptionField(touchKeys).place;
  const QByteArray longText = QByteArray("Pagamento dei non riscossi").leftJustified(text.width);
  platform::writeFile(user.keyFile(),
                      user.stored().replace(touchKeys.positionOf(slot) + text.offset, text.width, longText));
  Report report;
  EXPECT_EQ(touchKeysMover.upload(user.session, report).kind, Outcome::Kind::Done)
      << report.lines.join(u'\n').toStdString();
  EXPECT_TRUE(user.keyOnRegister(slot).contains(";Pagamento dei non riscos;"));
}

TEST(TouchEditor, SavesNothingOverAFileThatItCouldNotRead) {
  constexpr auto cutOff = "62", missing = "53";  // the errors' numbers
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.copyRegisterTo(storage);
    user.openChooser();
    const QByteArray half = user.stored().left(user.stored().size() / 2);
    platform::writeFile(user.keyFile(), half);
    for (const char* error : {cutOff, missing}) {
      expectBox(user.text(keyboardNotRead) + "\n\nErrore : " + error);
      user.openEditor();
      EXPECT_FALSE(user.editor->saveAndExit->isEnabled());
      EXPECT_FALSE(user.editor->save->isEnabled());
      EXPECT_TRUE(user.trace().contains(error + QString(" in Form_Load (TastieraColDim).")));
      user.editor->close();
      QFile::remove(user.keyFile());
    }
  }
}

#ifdef Q_OS_UNIX
// Permissions would not stop the administrator; no room for a file stops everybody. The trace still has some.
void withoutRoom(const std::function<void()>& work) {
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit tight{600, usual.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &tight);
  work();
  setrlimit(RLIMIT_FSIZE, &usual);
}

TEST(TouchEditor, KeepsItsChangesWhenASaveFails) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.openEditorOn(storage);
    const QByteArray before = user.stored();
    user.removeKey(alimentari);
    expectBox(user.text(saveFailed));
    withoutRoom([&] { click(user.editor->saveAndExit); });
    EXPECT_EQ(user.stored(), before);
    EXPECT_FALSE(user.session.filesChanged);
    expectBox(user.text(words::leaveAnyway), Reply::No);
    user.editor->close();
    expectBox(user.text(words::dataSaved));
    click(user.editor->save);
    EXPECT_FALSE(user.stored().contains("ALIMENTARI"));
  }
}

TEST(TouchChooser, StaysWithItsChoiceWhenASaveFails) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.copyRegisterTo(storage);
    user.openChooser();
    click(user.chooser->kinds[indirectAccess]);
    expectBox(user.text(saveFailed));
    withoutRoom([&] { user.chooser->close(); });
    EXPECT_TRUE(user.chooser->isVisible());

    expectBox(user.text(words::leaveAnyway), Reply::No);  // asked from the second failure on
    withoutRoom([&] { user.chooser->close(); });
    EXPECT_TRUE(user.chooser->isVisible());

    user.chooser->close();
    EXPECT_EQ(storageOf(user.session)->readAppearance().kind, Appearance::IndirectAccess);
  }
}

// When the editor opens, it gives the keys of the departments their present names, and saves these at once.
TEST(TouchEditor, SaysWhenTheNewDepartmentTextsCannotBeSaved) {
  TouchUser user;
  user.setDepartmentKey(alimentariSlot, 1, "VECCHIO");
  user.copyRegisterTo(TouchDesk::Files);
  const QByteArray before = user.stored();
  user.openChooser();
  expectBox(user.text(textsNotSaved));
  withoutRoom([&] { user.openEditor(); });
  EXPECT_EQ(user.stored(), before);
  EXPECT_EQ(user.caption(alimentari), "ALIMENTARI");
  expectBox(user.text(words::dataSaved));
  click(user.editor->save);
  EXPECT_FALSE(user.stored().contains("VECCHIO"));
}
#endif

// Lets the next message box throw. The boxes after it are answered as usual.
class NextMessageThrows : public platform::boxes::Responder {
 public:
  Reply answerMessageBox(const QString&, platform::boxes::Buttons) override {
    platform::boxes::setResponder(former_);
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  }
  ~NextMessageThrows() override { platform::boxes::setResponder(former_); }
  QString answerInputBox(const QString&) override { return {}; }
  QString answerFileBox(const QString&) override { return {}; }

 private:
  Responder* const former_ = platform::boxes::setResponder(this);
};

// The grid reports a damaged file by itself. Only if that message fails as well does the chooser report an error.
TEST(TouchChooser, IsUsableAgainWhenTheGridCannotBeShown) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  platform::writeFile(user.file("Descr.PIA"), "cut");
  const NextMessageThrows aboutTheDamagedFile;
  expectBox(user.text(gridFailed));
  click(user.chooser->editIndirectAccess);
  EXPECT_TRUE(user.chooser->exit->isEnabled());
  EXPECT_TRUE(user.chooser->editIndirectAccess->isEnabled());
  EXPECT_FALSE(user.chooser->isBusy());
}

// At the first click the message about the damaged file fails as well, and the picker does not open. At the second
// click the message is shown, and the picker opens without PLUs.
TEST(TouchEditor, IsUsableAgainWhenThePlusCannotBeRead) {
  TouchUser user;
  user.openEditorOn(TouchDesk::Files);
  platform::writeFile(user.file("Descr.PEX"), "cut");
  user.edit(alimentari);
  {
    const NextMessageThrows aboutTheDamagedFile;
    expectBox(user.text(pickerFailed));
    click(user.function->choosePlu);
    EXPECT_TRUE(user.editor->isEnabled());
  }
  expectBox(user.text(words::errorIn));
  click(user.function->choosePlu);
  user.function->picker->close();
  EXPECT_TRUE(user.editor->isEnabled());
  EXPECT_EQ(user.function->text->text(), "ALIMENTARI");
}

// Any kind but 0 is shown as the generic keyboard, for which the program itself writes 14.
TEST(TouchChooser, StoresNothingIfTheChoiceIsTheOldOneAgain) {
  TouchUser user("VELMORA 1800");
  constexpr auto unusualGeneric = "5", unknownTheme = "3";
  user.ecr.setParameter("number", Appearance::kindSetting.identifier, unusualGeneric);
  user.ecr.setParameter("number", Appearance::themeSetting.identifier, unknownTheme);
  user.copyRegisterTo(TouchDesk::Files);
  const auto before = user.files();
  user.openChooser();
  EXPECT_EQ(user.chooser->chosenKind->text(), "TASTIERA GENERICA");

  user.chooser->kinds[indirectAccess]->click();
  EXPECT_EQ(user.chooser->chosenKind->text(), "PLU INDIRECT ACCESS");
  user.chooser->kinds[generic]->click();
  user.chooser->close();
  EXPECT_TRUE(user.files() == before) << "the 5 was replaced by the usual number, or the theme by one that is known";
}

TEST(TouchChooser, StoresAThemeThatWasClickedAlthoughItWasShownAsChosen) {
  TouchUser user("VELMORA 1800");
  constexpr auto unknownTheme = "3";
  user.ecr.setParameter("number", Appearance::themeSetting.identifier, unknownTheme);
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  ASSERT_TRUE(user.chooser->themes[0]->isChecked());  // in place of the unknown one
  click(user.chooser->themes[0]);
  user.chooser->close();
  EXPECT_EQ(user.storedTheme(), "0 ");
  EXPECT_EQ(user.storedKind(), genericKeyboard) << "as before";
}

TEST(TouchChooser, StoresNoChoiceIfItCouldNotReadTheOldOne) {
  TouchUser user("VELMORA 1800");
  user.copyRegisterTo(TouchDesk::Files);
  constexpr qsizetype theme = 205;
  platform::writeFile(user.keyFile(), user.stored().replace(theme, 2, "  "));
  expectBox(user.text(appearanceNotRead));
  user.openChooser();
  EXPECT_FALSE(user.chooser->kinds[indirectAccess]->isEnabled());
  EXPECT_FALSE(user.chooser->themes[1]->isEnabled());
  user.chooser->close();
  EXPECT_EQ(user.storedTheme(), "  ");
}

TEST(TouchChooser, OpensTheTableOfTheIndirectAccessKeys) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  click(user.chooser->editIndirectAccess);
  EXPECT_NE(user.chooser->findChild<AccessTableWindow*>(), nullptr);
}

TEST(TouchChooser, CannotBeClosedWhileAnEditorIsOpen) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  const KeyboardChoiceWindow& chooser = *user.chooser;
  for (QPushButton* command : {chooser.editIndirectAccess, chooser.editGeneric}) {
    click(command);
    auto* const editor = chooser.findChild<platform::Window*>({}, Qt::FindDirectChildrenOnly);
    user.chooser->close();
    EXPECT_TRUE(chooser.isVisible());
    EXPECT_FALSE(chooser.editIndirectAccess->isEnabled());
    EXPECT_FALSE(chooser.editGeneric->isEnabled());
    editor->close();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }
}

TEST(TouchChooser, HoldsTheMainWindowBackUntilItIsClosedItself) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.session.link().close();
  MainWindow main(user.session, windowTable());
  main.show();
  main.open(Editor::TouchKeyboard);
  auto* const chooser = main.findChild<KeyboardChoiceWindow*>();
  ASSERT_NE(chooser, nullptr);
  for (QPushButton* command : {chooser->editIndirectAccess, chooser->editGeneric}) {
    click(command);
    chooser->findChild<platform::Window*>({}, Qt::FindDirectChildrenOnly)->close();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(main.isEnabled()) << "only the editor was closed";
  }
  chooser->close();
  EXPECT_TRUE(main.isEnabled());
}

TEST(TouchChooser, NamesTheFileThatTheIndirectAccessKeysLack) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  for (const QString name : {"PEX", "PIA"}) {
    platform::deleteFile(user.file("Descr." + name));
    expectBox("     (" + name + ") ");
    click(user.chooser->editIndirectAccess);
  }
}

// Pictures the chooser and each panel of the editor. A text that is cut off fails the test.
void picturePanels(TouchUser& user, const QString& family) {
  const auto picture = [&](QWidget& window, const char* name) {
    savePicture(window, "touch-" + family + '-' + name, user.session.languageCode());
    EXPECT_EQ(cutOffTexts(window).join(u'|'), "") << name;
  };
  user.openChooser();
  picture(*user.chooser, "chooser");
  user.openEditor();
  picture(*user.editor, "page");
  user.edit(4);
  click(user.function->chooseFunction);
  picture(*user.editor, "edit");
  click(user.keyEditor->cancel);
  click(user.editor->moveKey);
  click(user.editor->newPosition->targets->key(4));
  picture(*user.editor, "move");
  click(user.editor->newPosition->cancel);
  click(user.editor->editAdditional);
  picture(*user.editor, "additional");
}

// The windows fit on a small screen, and no text is cut off. Those of the 1800 differ little from those of the 4200, so
// Italian and German are enough for them.
TEST(TouchWindows, FitInEveryLanguage) {
  for (const Language language : common::languages) {
    const bool italian = language == Language::Italian;
    for (const QString family : {"4200", "1800"}) {
      if (family == u"1800" && !italian && language != Language::German)
        continue;
      TouchUser user("VELMORA " + family + (italian ? "" : "I"), language);
      user.copyRegisterTo(family == u"1800" ? TouchDesk::PenDrive : TouchDesk::Files);
      picturePanels(user, family);
    }
  }
}

TEST(TouchWindows, HaveTheirHelp) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  for (const auto& one : {std::pair{user.chooser->help, "LE DUE TASTIERE"}, {user.editor->help, "PAGINE"}}) {
    const Visit<HelpWindow> visit([&one](HelpWindow& help) { EXPECT_EQ(help.lines->item(1)->text(), one.second); });
    one.first->trigger();
  }
}

}  // namespace

#include <QClipboard>
#include <csignal>

#include "common/tests/cutoff.h"
#include "configurator/core/messages.h"
#include "configurator/core/tests/patientuser.h"
#include "configurator/databases/keys/accesstablewindow.h"
#include "configurator/databases/keys/keytransfers.h"
#include "configurator/keyboard/touch/failure.h"
#include "configurator/keyboard/touch/functions.h"
#include "configurator/keyboard/touch/tests/touchuser.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "configurator/windowtable.h"
#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/testing/desktop.h"
#include "platform/volumes.h"

#ifdef Q_OS_UNIX
#include <sys/resource.h>
#endif

namespace {

using namespace configurator;
using namespace configurator::testing;
using namespace configurator::touch;
using platform::boxes::Reply;
using platform::testing::savePicture;
using platform::testing::waitFor;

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

// What makeWideDepartmentKeyInSecondFont() and makePluKey() put there on the second page, as the table has it.
constexpr int newDepartmentPosition = 8, newPluPosition = 10;
constexpr auto newDepartmentKey = "10;8;ERBE AROMATICHE;9;2;123456;FFFFFF;19;255;";
constexpr auto newPluKey = "2;80000013;CARAMELLE;11;2;C0C0C0;000000;20;255;";

constexpr int indirectAccess = 0, generic = 1;  // the kinds of keyboard that the chooser offers
constexpr auto genericKeyboard = "14";          // the kind of keyboard that a new register shows

void openEditorOnSecondPage(TouchUser& user) {
  user.openChooser();
  user.openEditor();
  click(user.editor->nextButton);
}

// The register has 18 keys on its pages, so the two new ones get the slots 19 and 20. The last of the additional keys,
// which lie around the pages, gets a function too. The last field of a key has its size, 1 for a wide key, and 4 more
// for the second font.
TEST(TouchEditor, SendsNewKeysToTheRegister) {
  TouchUser user;
  Report report;
  ASSERT_EQ(downloadFromRegister(user.session, allGroups(), report), 0);
  openEditorOnSecondPage(user);
  user.makeWideDepartmentKeyInSecondFont(newDepartmentPosition);
  user.makePluKey(newPluPosition);
  user.giveLastAdditionalKey("Barcode Data-Matrix");
  user.saveAndExit();
  ASSERT_EQ(checkAndUpgradeFiles(user.session), 0);
  ASSERT_EQ(uploadToRegister(user.session, allGroups(), report), 0) << report.lines.join(u'\n').toStdString();

  constexpr int firstNewSlot = 19;
  constexpr auto wideInSecondFont = "0;;5", standardInFirstFont = "0;;0";  // behind an empty group
  const QString functionOfLastAdditionalKey = "text 10115: ";              // a parameter of the register
  EXPECT_EQ(user.keyOnRegister(firstNewSlot), newDepartmentKey + QString(wideInSecondFont));
  EXPECT_EQ(user.keyOnRegister(firstNewSlot + 1), newPluKey + QString(standardInFirstFont));
  EXPECT_TRUE(user.ecr.dump().contains(functionOfLastAdditionalKey + "AF_BarcodeDatamatrixBtn"));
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
    click(user.editor->nextButton);
  }
};

// The editor shows the second page, which begins with the keys IGIENE PERSONA and PULIZIA CASA.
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

// The new key is two columns wide, and its background is newKeysBackground.
TEST_F(TouchRoundTrip, KeepsTheSizeAndTheColourOfANewKey) {
  user.makeWideDepartmentKeyInSecondFont(newDepartmentPosition);
  user.saveAndExit();
  sendToRegisterAndReadBack();
  const KeyGrid& keys = *user.editor->keyGrid;
  EXPECT_EQ(keys.sizeAt(newDepartmentPosition), KeySize::Wide);
  EXPECT_EQ(keys.button(newDepartmentPosition)->look().background, newKeysBackground);
  EXPECT_FALSE(keys.button(newDepartmentPosition + 1)->isVisible()) << "the wide key covers it";
}

TEST_F(TouchRoundTrip, KeepsTheAdditionalKeysAndTheTheme) {
  constexpr int theme = 2;  // the third that the chooser offers
  user.giveLastAdditionalKey("Barcode Data-Matrix");
  user.saveAndExit();
  user.chooseThemeAndExit(theme);
  const QStringList sentFunctions = keyboardStorage(user.session)->read().additionalFunctions;
  EXPECT_EQ(sentFunctions.last(), "AF_BarcodeDatamatrixBtn");
  sendToRegisterAndReadBack();
  EXPECT_EQ(keyboardStorage(user.session)->read().additionalFunctions, sentFunctions);
  EXPECT_TRUE(user.chooser->themeButtons[theme]->isChecked());
}

// Works on a copy of the files that a register has written to a pen drive.
class PenDriveUser : public TouchUser {
 public:
  PenDriveUser() : TouchUser("VELMORA 1800"), drive_(ecr.writePenDrive(suite.suite())) {
    platform::setPenDriveFolder(suite.suite());
    prepareEmptyWorkFolder(session);
    EXPECT_EQ(copyFromPenDrive(session, drive_), 0);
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
  expected[lineOfRemoved] = lineOfRemovedKey;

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

// The file has a line for each of the 24 keys that the register can hold. The register has only 18, so the last six
// lines are free. The last field of a key has its size, 1 for a wide key, and 4 more for the second font.
TEST(TouchEditor, WritesNewKeysIntoTheFirstFreeLinesOfAPenDrivesFile) {
  constexpr int lineCount = 24, firstFreeLine = 18;                        // which counts from 0
  constexpr auto wideInSecondFont = ";;5;", standardInFirstFont = ";;0;";  // behind the empty fields of the group
  PenDriveUser user;
  openEditorOnSecondPage(user);
  user.makeWideDepartmentKeyInSecondFont(newDepartmentPosition);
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

  EXPECT_TRUE(user.onDrive(textSettings).contains("10118;AF_BarcodeDatamatrixBtn;38;")) << "the last additional key";
  EXPECT_TRUE(user.onDrive(numberSettings).contains("10158;1;2;0;65535;")) << "the theme is 2";
  // All but the functions of the additional keys, 10105 to 10118, the theme, 10158, and the kind of keyboard, 10160.
  const QRegularExpression otherSettings("^(?!1010[5-9];|1011[0-8];|10158;|10160;)");
  EXPECT_EQ(user.onDrive(textSettings).filter(otherSettings), textsBefore.filter(otherSettings));
  EXPECT_EQ(user.onDrive(numberSettings).filter(otherSettings), numbersBefore.filter(otherSettings));
}

TEST(TouchChooser, StoresTheChosenThemeAndNotesItInTheHistory) {
  constexpr int thirdTheme = 2;
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  user.chooseThemeAndExit(thirdTheme);
  EXPECT_EQ(user.storedTheme(), "2 ");
  EXPECT_TRUE(user.lines("Storico.txt").last().contains("Modifica  DB Tastiera"));
}

// A new register shows the generic keyboard. The other kind is that for indirect access. The themes of the 4200 differ
// from those of the 1800, so both are tried.
TEST(TouchChooser, KeepsTheKindOfKeyboardWhenItStoresATheme) {
  for (const char* model : {"VELMORA 4200", "VELMORA 1800"}) {
    SCOPED_TRACE(model);
    constexpr int thirdTheme = 2;
    TouchUser user(model);
    user.copyRegisterTo(TouchDesk::Files);
    ASSERT_EQ(user.storedKind(), genericKeyboard) << "before a theme is chosen";
    user.openChooser();
    user.chooseThemeAndExit(thirdTheme);
    EXPECT_EQ(user.storedKind(), genericKeyboard);
  }
}

// For a pen drive, the text has a blank behind the bracket.
TEST(TouchChooser, TellsHowManyKeysTheTableHasRoomFor) {
  constexpr int roomForKeys = 30;
  for (const auto& [storage, text] :
       {std::pair{TouchDesk::Files, "(30 TASTI)"}, {TouchDesk::PenDrive, "( 30 TASTI)"}}) {
    TouchUser user("VELMORA 1800");
    setRecordCount(user.ecr, touchKeys, roomForKeys);
    user.copyRegisterTo(storage);
    user.openChooser();
    EXPECT_EQ(user.chooser->capacityLabel->text(), text) << storageName(storage);
  }
}

// A department's key shows the description of the department, which cannot be changed here.
TEST(TouchEditor, KeepsTheDepartmentsDescriptionOnItsKey) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.edit(alimentari);
  for (const char character : std::string("DI TUTTO"))
    QTest::keyClick(user.editor->focusWidget(), character);
  ASSERT_TRUE(QTest::qWaitForWindowActive(user.editor));
  platform::testing::sendComposedLetter(u'\u00c8');
  QCoreApplication::processEvents();
  EXPECT_EQ(user.functionFrame->textEdit->text(), "ALIMENTARI");
  EXPECT_FALSE(user.functionFrame->departmentList->isVisible()) << "the blank presses no button";
  savePicture(*user.editor, "touch-department", "ITA");  // fails if the window is too small for its controls
}

TEST(TouchEditor, ReplacesTheTextOfAKeyThatGetsAnotherFunction) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  const QLineEdit& text = *user.functionFrame->textEdit;
  user.edit(alimentari);
  click(user.functionFrame->choosePaymentButton);
  pick(user.functionFrame->paymentList, "STERLINA");
  QTest::keyClicks(user.editor->focusWidget(), "UK POUND");
  EXPECT_EQ(text.text(), "UK POUND") << "what is typed after the choice is the key's text";
  click(user.functionFrame->chooseFunctionButton);
  pick(user.functionFrame->functionList, "Tavoli");
  EXPECT_EQ(text.text(), "Tavoli");
  click(user.functionFrame->chooseDepartmentButton);
  pick(user.functionFrame->departmentList, "PANE");
  EXPECT_EQ(text.text(), "PANE");
}

// The text stays in its box, with the reason in a message.
void expectRefusal(TouchUser& user, const QString& text, const QString& reason) {
  user.functionFrame->textEdit->setText(text);
  expectBox(reason);
  click(user.keyEditor->applyButton);
  EXPECT_EQ(user.functionFrame->textEdit->text(), text);
}

// The text of a key may have 24 characters, all of which must be in Windows-1252. The key already has a payment as its
// function, so that nothing but its text is at fault.
TEST(TouchEditor, RefusesATextThatAKeyCannotHave) {
  const QString cyrillic = QStringLiteral(u"\u0416"), tooLong(25, u'x');
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    SCOPED_TRACE(storageName(storage));
    TouchUser user;
    user.openEditorOn(storage);
    user.edit(freePosition);
    click(user.functionFrame->choosePaymentButton);
    pick(user.functionFrame->paymentList, "STERLINA");
    expectRefusal(user, cyrillic, user.text(unknownCharacters));
    expectRefusal(user, tooLong, "Max. 24");
    EXPECT_EQ(user.functionFrame->textEdit->selectedText(), tooLong) << "ready to be typed over";
    EXPECT_EQ(platform::background(*user.functionFrame->textEdit), QColor(platform::colours::lightRed));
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

// The key editor is open on a free position. Neither a blank text nor a text without a function makes a key.
TEST_F(NewTouchKey, NeedsATextAndAFunction) {
  expectRefusal(user, " ", user.text(keyLacksText));
  expectRefusal(user, "Vari", user.text(keyLacksFunction));
}

// In Italy no key may have one of the first four meal vouchers. The first of them is called BUONO PASTO.
TEST_F(NewTouchKey, RefusesAVoucherUntilAnotherPaymentIsChosen) {
  click(user.functionFrame->choosePaymentButton);
  pick(user.functionFrame->paymentList, "BUONO PASTO");
  const QString voucher = user.functionFrame->codeEdit->text();
  expectRefusal(user, "Amici", user.text(notPermitted));
  EXPECT_EQ(user.functionFrame->codeEdit->text(), voucher) << "the choice stays too";
  pick(user.functionFrame->paymentList, "CONTANTI");
  click(user.keyEditor->applyButton);
  EXPECT_EQ(user.caption(freePosition), "Amici");
}

// The new key is in the last row of its page, so there is no room below it.
TEST_F(NewTouchKey, GetsNoTallSizeInTheLastRow) {
  click(user.keyEditor->tallButton);
  EXPECT_EQ(user.keyEditor->keyGrid->sizeAt(freePosition), KeySize::Standard);
  EXPECT_TRUE(user.keyEditor->standardButton->isChecked());
  EXPECT_FALSE(user.keyEditor->tallButton->isChecked());
}

TEST(TouchEditor, RemovesOrMovesNothingWhereNoKeyIs) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.select(freePosition);
  click(user.editor->removeButton);  // does nothing, without a message

  expectBox(user.text(words::noKeyThere));
  click(user.editor->moveKeyButton);

  user.editor->exitAction->trigger();
  EXPECT_FALSE(user.editor->isVisible()) << "nothing has changed, so nothing is asked";
}

void turnToEmptyPage(const TouchUser& user) {  // the third
  for (int page = 1; page < 3; ++page)
    click(user.editor->nextButton);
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
    SCOPED_TRACE(storageName(storage));
    const QStringList texts = awkwardTextsForKeys(storage);
    TouchUser user;
    user.openEditorOn(storage);
    turnToEmptyPage(user);
    for (int position = 0; const QString& text : texts) {
      user.edit(position++);
      click(user.functionFrame->chooseFunctionButton);
      pick(user.functionFrame->functionList, "Tavoli");
      user.functionFrame->textEdit->setText(text);
      click(user.keyEditor->applyButton);
    }
    click(user.editor->saveAndExitButton);

    user.openEditor();  // reads the saved keys
    turnToEmptyPage(user);
    for (int position = 0; const QString& text : texts)
      EXPECT_EQ(user.caption(position++), text);
  }
}

// The table has no room for another key. The keys in it can be edited all the same.
TEST(TouchEditor, TellsThatTheTableIsFullBeforeTheUserMakesAKey) {
  constexpr int keysOfANewRegister = 18;
  TouchUser user;
  setRecordCount(user.ecr, touchKeys, keysOfANewRegister);
  user.openEditorOn(TouchDesk::PenDrive);
  expectBox(user.text(tableIsFull));
  user.edit(freePosition);
  EXPECT_FALSE(user.keyEditor->isVisible());
  user.edit(alimentari);
  EXPECT_TRUE(user.keyEditor->isVisible());
}

void press(QWidget* list, std::initializer_list<Qt::Key> keys) {
  for (const Qt::Key key : keys)
    QTest::keyClick(list, key);
}

// Of the key that is being edited: what it does, and what stands on it.
QString codeAndText(const TouchUser& user) {
  return user.functionFrame->codeEdit->text() + ' ' + user.functionFrame->textEdit->text();
}

// The key CONTANTI is on the right of SCONTO. An arrow key selects the key to which it leads, Tab only moves the focus.
TEST(TouchEditor, RemovesTheKeyToWhichAnArrowKeyLeads) {
  for (const auto& [key, removed, kept] :
       {std::tuple{Qt::Key_Right, contanti, sconto}, {Qt::Key_Tab, sconto, contanti}}) {
    TouchUser user;
    user.openEditorOn(TouchDesk::PenDrive);
    ASSERT_TRUE(QTest::qWaitForWindowActive(user.editor));
    user.select(sconto);
    platform::testing::sendKey(key);
    platform::testing::sendClick(*user.editor->removeButton, {5, 5});
    EXPECT_TRUE(waitFor([&user, position = removed] { return user.caption(position) == "---"; }));
    EXPECT_NE(user.caption(kept), "---");
  }
}

// From the first button below the page, an arrow key leads to the last position, where no key is.
TEST(TouchEditor, RemovesNoKeyBehindAnArrowKeyThatLeadsToAFreePosition) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  ASSERT_TRUE(QTest::qWaitForWindowActive(user.editor));
  user.select(sconto);
  user.editor->editButton->setFocus();
  platform::testing::sendKey(Qt::Key_Up);
  platform::testing::sendClick(*user.editor->removeButton, {5, 5});
  QTest::qWait(20);
  EXPECT_NE(user.caption(sconto), "---");
}

// The first character opens the key, and all of them go to its text. Tab moves the focus to the next key, but does not
// select it.
TEST(TouchEditor, GivesAKeyTheTextThatIsTypedOnIt) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  ASSERT_TRUE(QTest::qWaitForWindowActive(user.editor));
  const auto type = [&user](const std::string& text) {
    for (const char character : text)
      QTest::keyClick(user.editor->focusWidget(), character);
    press(user.editor->focusWidget(), {Qt::Key_Return});
  };
  user.select(sconto);
  type("MENO 10");
  press(user.editor->focusWidget(), {Qt::Key_Tab});
  type("EC");
  EXPECT_EQ(user.caption(sconto), "MENO 10");
  EXPECT_EQ(user.caption(contanti), "EC");

  constexpr auto altGr = Qt::ControlModifier | Qt::AltModifier;  // as Windows reports it
  QTest::sendKeyEvent(QTest::Click, user.editor->focusWidget(), Qt::Key_E, QString(u'\u20ac'), altGr);
  type(" 5");
  EXPECT_EQ(user.caption(contanti), QStringLiteral(u"\u20ac 5"));

  platform::testing::sendComposedLetter(u'\u00c9');
  QCoreApplication::processEvents();
  type("CLAIR");
  EXPECT_EQ(user.caption(contanti), QStringLiteral(u"\u00c9CLAIR"));

  QGuiApplication::clipboard()->setText("ASSEGNI");
  QTest::sendKeyEvent(QTest::Click, user.editor->focusWidget(), Qt::Key_Insert, QString(), Qt::ShiftModifier);
  type("");
  EXPECT_EQ(user.caption(contanti), "ASSEGNI");
}

// In the list, Sconto is followed by Sconto indiretto and Scontrino multiplo. Enter in the list chooses the function
// and moves the focus to the key's text. Enter in the text then applies the changes to the key.
TEST(TouchEditor, GivesAKeyTheFunctionOnWhichEnterIsPressed) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  QListWidget* const functions = user.functionFrame->functionList;
  user.edit(sconto);
  click(user.functionFrame->chooseFunctionButton);
  EXPECT_EQ(functions->currentItem()->text(), "Sconto") << "what the key does";
  press(functions, {Qt::Key_Down, Qt::Key_Down});
  EXPECT_EQ(codeAndText(user), "AF_ScontoBtn SCONTO") << "arrow keys and letters only move the mark";
  press(functions, {Qt::Key_Return});
  EXPECT_EQ(codeAndText(user), "AF_ScontrMultiploBtn Scontrino multiplo");

  QTest::keyClicks(functions, "apri");
  press(functions, {Qt::Key_Return});
  press(user.editor->focusWidget(), {Qt::Key_Return});
  EXPECT_EQ(user.detail(DetailFrame::Code), "AF_ApriCassettoBtn");
  EXPECT_EQ(user.caption(sconto), "Apri cassetto");
}

// The key has the text SCONTO and the function Sconto, to which the user adds 10. In the list of functions, Scontrino
// multiplo comes two lines below Sconto.
TEST(TouchEditor, ShowsATypedTextAgainWhenTheUserReturnsToItsFunction) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.edit(sconto);
  press(user.functionFrame->textEdit, {Qt::Key_End});
  QTest::keyClicks(user.functionFrame->textEdit, " 10");
  click(user.functionFrame->chooseFunctionButton);
  press(user.functionFrame->functionList, {Qt::Key_Down, Qt::Key_Down, Qt::Key_Return});
  EXPECT_EQ(user.functionFrame->textEdit->text(), "Scontrino multiplo");
  press(user.functionFrame->functionList, {Qt::Key_Up, Qt::Key_Up, Qt::Key_Return});
  EXPECT_EQ(codeAndText(user), "AF_ScontoBtn SCONTO 10");
}

// The key editor is open on a free position.
TEST_F(NewTouchKey, GetsTheDepartmentOnWhichEnterIsPressed) {
  constexpr auto firstDepartment = "1 ALIMENTARI";  // its number and its description
  QTest::keyClicks(user.functionFrame->textEdit, "Amici");
  click(user.functionFrame->chooseDepartmentButton);
  EXPECT_TRUE(user.functionFrame->departmentList->selectedItems().isEmpty());
  press(user.functionFrame->departmentList, {Qt::Key_Down, Qt::Key_Return});
  EXPECT_EQ(codeAndText(user), firstDepartment) << "a department's description replaces whatever was typed";
}

// The key editor is open on a free position. A new key keeps the text that the user types before he chooses its
// function.
TEST_F(NewTouchKey, GetsThePaymentOnWhichEnterIsPressed) {
  const QString cash = "PAY_1_1", sterling = "PAY_2_2";  // cash is the first payment of the list
  QListWidget* const payments = user.functionFrame->paymentList;
  QTest::keyClicks(user.functionFrame->textEdit, "Amici");
  click(user.functionFrame->choosePaymentButton);
  QTest::keyClicks(payments, "sterl");
  press(payments, {Qt::Key_Return});
  EXPECT_EQ(codeAndText(user), sterling + " Amici") << "the text that was typed first stays";
  press(payments, {Qt::Key_End, Qt::Key_Home, Qt::Key_Return});
  EXPECT_EQ(codeAndText(user), cash + " Amici");
  click(user.keyEditor->applyButton);
  EXPECT_EQ(user.detail(DetailFrame::Code), cash);
  EXPECT_EQ(user.caption(freePosition), "Amici");
}

// A text that begins with the function's name, such as "Sconto 10", belongs to that function.
TEST_F(NewTouchKey, ShowsATextAgainWithTheFunctionForWhichItWasTyped) {
  const QLineEdit& text = *user.functionFrame->textEdit;
  click(user.functionFrame->chooseFunctionButton);
  pick(user.functionFrame->functionList, "Sconto");
  QTest::keyClicks(user.editor->focusWidget(), "Sconto 10");
  pick(user.functionFrame->functionList, "Apri cassetto");
  EXPECT_EQ(text.text(), "Apri cassetto");
  pick(user.functionFrame->functionList, "Sconto");
  EXPECT_EQ(text.text(), "Sconto 10");
}

// A function gives a new key its name as text, unless the user has typed a text before.
TEST_F(NewTouchKey, KeepsTheTextThatWasTypedBeforeItsFunctionWasChosen) {
  constexpr auto typed = "Cliente";
  QTest::keyClicks(user.functionFrame->textEdit, typed);
  click(user.functionFrame->chooseFunctionButton);
  for (const char* function : {"Cliente", "Tavoli"}) {  // the first one has the same name by chance
    pick(user.functionFrame->functionList, function);
    EXPECT_EQ(user.functionFrame->textEdit->text(), typed) << "with the function " << function;
  }
}

// A function gives a new key its name as text, unless the user has typed a text before.
TEST_F(NewTouchKey, GetsTheNameOfItsFunctionAfterTheTypedTextWasDeleted) {
  QTest::keyClicks(user.functionFrame->textEdit, "Cliente");
  click(user.functionFrame->chooseFunctionButton);
  pick(user.functionFrame->functionList, "Tavoli");
  user.functionFrame->textEdit->clear();
  pick(user.functionFrame->functionList, "Sconto");
  EXPECT_EQ(user.functionFrame->textEdit->text(), "Sconto");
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
    panel = user.editor->additionalKeysPanel;
    click(user.editor->editAdditionalKeysButton);
  }

  QString selectedFunction() const { return panel->functionList->currentItem()->data(Qt::UserRole).toString(); }
  Keyboard saveAndReadAgain() {
    user.editor->close();  // closes only the panel
    click(user.editor->saveAndExitButton);
    return keyboardStorage(user.session)->read();
  }

  TouchUser user{"VELMORA 4200I", Language::English};
  const AdditionalKeysPanel* panel = nullptr;
};

// The first key is selected already. Its function is not in the list, because registers abroad lack it.
TEST_F(AdditionalTouchKeys, AreSelectedTogetherWithTheirFunction) {
  EXPECT_TRUE(panel->functionList->selectedItems().isEmpty());
  click(panel->keyButtons[1]);
  EXPECT_EQ(panel->functionList->currentItem()->text(), panel->keyButtons[1]->look().caption);
}

// The user selects the second additional key, jumps to the end of the list of functions and goes up again, to the line
// below the key's own function, where he presses Enter. On their way, the arrow keys pass the function that switches
// the printer off. If a key got that function, the printer's flag would go on.
TEST_F(AdditionalTouchKeys, GetOnlyTheFunctionOnWhichEnterIsPressed) {
  const QString functionOfFirstKey = keyboardStorage(user.session)->read().additionalFunctions[0];
  click(panel->keyButtons[1]);
  const int rowBelowItsFunction = panel->functionList->currentRow() + 1;
  QTest::keyClick(panel->functionList, Qt::Key_End);
  while (panel->functionList->currentRow() > rowBelowItsFunction)
    QTest::keyClick(panel->functionList, Qt::Key_Up);
  QTest::keyClick(panel->functionList, Qt::Key_Return);
  const QString functionOfLastStep = selectedFunction();

  const Keyboard saved = saveAndReadAgain();
  EXPECT_EQ(saved.additionalFunctions[0], functionOfFirstKey) << "the arrow keys were for the second key";
  EXPECT_EQ(saved.additionalFunctions[1], functionOfLastStep);
  EXPECT_EQ(saved.printerFlag, "0") << "a key had the function that switches the printer off";
}

// The third additional key gets the third function of the list.
TEST_F(AdditionalTouchKeys, GetTheFunctionWhoseNameIsTyped) {
  constexpr int third = 2;
  click(panel->keyButtons[third]);
  const QListWidgetItem& wanted = *panel->functionList->item(third);
  const QString function = wanted.data(Qt::UserRole).toString();
  QTest::keyClicks(user.editor->focusWidget(), wanted.text());
  QTest::keyClick(user.editor->focusWidget(), Qt::Key_Return);
  EXPECT_EQ(saveAndReadAgain().additionalFunctions[third], function);
}

TEST_F(NewTouchKey, GetsAsMuchOfAFunctionsNameAsFits) {
  click(user.functionFrame->chooseFunctionButton);
  pick(user.functionFrame->functionList, "Pagamento dei non riscossi");
  EXPECT_EQ(user.functionFrame->textEdit->text(), "Pagamento dei non riscos") << "the 24 letters that a key can have";
  click(user.keyEditor->applyButton);
  EXPECT_EQ(user.caption(freePosition), "Pagamento dei non riscos");
}

// The register stores a key's size and font as one number: the size, and 4 for each font after the first. The key
// CONTANTI has the third font.
TEST(TouchEditor, BeginsANewKeyWithTheFirstFont) {
  constexpr auto firstFont = "0", thirdFont = "2";
  constexpr auto standardSizeInThirdFont = "8";
  TouchUser user;
  user.setKey(1, QString("9;PAY_1_1;CONTANTI;11;1;2E7D32;FFFFFF;1;255;0;;") + standardSizeInThirdFont);
  user.openEditorOn(TouchDesk::PenDrive);
  for (const auto& [position, font] : {std::pair{contanti, thirdFont}, {freePosition, firstFont}}) {
    user.edit(position);
    EXPECT_EQ(user.keyEditor->fontBox->currentText(), font);
    click(user.keyEditor->cancelButton);
  }
}

// The key CONTANTI is two columns wide and two rows high. Of the page, only the last row is free, which begins below
// the key. So the key can stay where it is, or go down by one row.
TEST(TouchEditor, OffersALargeKeyOnlyPositionsWithRoomForIt) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.select(contanti);
  click(user.editor->moveKeyButton);
  const KeyGrid& targets = *user.editor->movePanel->targetGrid;
  QList<int> offered;
  for (int position = 0; position < targets.positionCount(); ++position)
    if (targets.button(position)->isEnabled())
      offered += position;
  EXPECT_EQ(offered, (QList<int>{contanti, contanti + pageColumnCount}));
}

// The user chooses the position one row below the key CONTANTI, then cancels the move.
TEST(TouchEditor, LeavesAKeyWhereItIsIfTheMoveIsCancelled) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  const MovePanel& move = *user.editor->movePanel;
  user.select(contanti);
  click(user.editor->moveKeyButton);
  click(move.targetGrid->button(contanti + pageColumnCount));
  click(move.cancelButton);
  EXPECT_EQ(user.caption(contanti), "CONTANTI");
  EXPECT_EQ(user.detail(DetailFrame::Position), QString::number(contanti + 1)) << "the user counts from 1";
}

// The key ALIMENTARI is two columns wide, so it covers the position beside its own.
TEST(TouchEditor, MovesAKeyToAFreePosition) {
  constexpr int covered = alimentari + 1, target = 18;
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.select(alimentari);
  click(user.editor->moveKeyButton);
  click(user.editor->movePanel->targetGrid->button(target));
  click(user.editor->movePanel->confirmButton);
  EXPECT_EQ(user.caption(target), "ALIMENTARI");
  EXPECT_TRUE(user.editor->keyGrid->button(covered)->isVisible()) << "no longer covered";
}

// The key ALIMENTARI is two columns wide. One column to the right, it would cover the key BEVANDE.
TEST(TouchEditor, MovesNoWideKeyOverItsNeighbour) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.select(alimentari);
  click(user.editor->moveKeyButton);
  click(user.editor->movePanel->targetGrid->button(alimentari + 1));
  EXPECT_FALSE(user.editor->movePanel->confirmButton->isEnabled());
}

TEST(TouchEditor, DisablesItsOtherCommandsWhileAKeyIsMoved) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.select(alimentari);
  click(user.editor->moveKeyButton);
  EXPECT_FALSE(user.editor->exitAction->isEnabled());
  EXPECT_FALSE(user.editor->removeButton->isEnabled());
}

TEST(TouchEditor, AsksOnLeavingWhetherAMoveMayBeLost) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.moveKey(alimentari, freePosition);
  expectBox(user.text(words::leaveAnyway), Reply::No);
  user.editor->close();
  EXPECT_TRUE(user.editor->isVisible());
}

// The close button of the window closes only the panel, as long as one is open.
TEST(TouchEditor, LeadsFromAPanelBackToThePageWhenItIsClosed) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  const struct {
    const char* name;
    QPushButton* openButton;
    QWidget* panel;
  } cases[] = {
      {"key editor", user.editor->editButton, user.keyEditor},
      {"new position", user.editor->moveKeyButton, user.editor->movePanel},
      {"additional keys", user.editor->editAdditionalKeysButton, user.editor->additionalKeysPanel},
  };
  user.select(contanti);
  for (const auto& [name, opener, panel] : cases) {
    click(opener);
    user.editor->close();
    EXPECT_FALSE(panel->isVisible()) << name;
    EXPECT_TRUE(user.editor->keyGrid->isVisible()) << name;
  }
  user.editor->close();
  EXPECT_FALSE(user.editor->isVisible()) << "no panel was open any more";
}

// While a panel is open, closing the editor closes only the panel.
TEST(TouchEditor, AsksBeforeItClosesAPanelWithAChange) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  MovePanel& move = *user.editor->movePanel;
  constexpr int positionBelow = contanti + pageColumnCount;
  const struct {
    const char* what;
    QPushButton* openButton;
    QWidget* panel;
    std::function<void()> change;
  } cases[] = {
      {"text", user.editor->editButton, user.keyEditor, [&] { QTest::keyClicks(user.functionFrame->textEdit, "X"); }},
      {"colour", user.editor->editButton, user.keyEditor, [&] { click(user.keyEditor->paletteFrame->samples[3]); }},
      {"position", user.editor->moveKeyButton, &move, [&] { click(move.targetGrid->button(positionBelow)); }},
  };
  user.select(contanti);
  for (const auto& [what, opener, panel, change] : cases) {
    SCOPED_TRACE(what);
    click(opener);
    change();
    expectBox(user.text(words::dropChanges), Reply::No);
    user.editor->close();
    EXPECT_TRUE(panel->isVisible());

    expectBox(user.text(words::dropChanges), Reply::Yes);
    user.editor->close();
    EXPECT_FALSE(panel->isVisible());
  }
  EXPECT_EQ(user.caption(contanti), "CONTANTI");
  user.editor->close();
  EXPECT_FALSE(user.editor->isVisible()) << "all changes were dropped, so nothing is asked";
}

// The user chooses seven backgrounds in the colour dialog. The first six stay at hand, and the key gets the last one.
TEST(TouchEditor, KeepsTheFirstSixOwnColoursForOtherKeys) {
  const auto ownColour = [](int number) { return QColor(255, 0, number); };
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.edit(bevande);
  const CustomColoursFrame& own = *user.keyEditor->customColoursFrame;
  for (int number = 1; number <= 7; ++number) {
    answerColourDialog(ownColour(number));
    click(own.chooseBackgroundButton);
  }
  EXPECT_EQ(own.backgroundSamples.back()->look().background, ownColour(6));
  EXPECT_EQ(user.keyEditor->keyGrid->button(bevande)->look().background, ownColour(7));
}

TEST(TouchEditor, KeepsNoColourIfTheColourDialogIsCancelled) {
  const QColor cancelled;
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.edit(bevande);
  const CustomColoursFrame& own = *user.keyEditor->customColoursFrame;
  answerColourDialog(cancelled);
  click(own.chooseBackgroundButton);
  EXPECT_FALSE(own.backgroundSamples.front()->isEnabled());
}

// A background of the palette comes with a text colour that can be read on it, white on a dark one. The red background
// is a colour of the user's own. It stays at hand, so that he can choose it again after he has made the text green.
TEST(TouchEditor, ChangesTheTextColourWithABackgroundOfThePaletteButNotWithAnOwnOne) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  user.edit(bevande);
  const CustomColoursFrame& own = *user.keyEditor->customColoursFrame;
  const ColourButton::Look& look = user.keyEditor->keyGrid->button(bevande)->look();
  answerColourDialog(Qt::red);
  click(own.chooseBackgroundButton);

  constexpr int darkSample = 90;
  click(user.keyEditor->paletteFrame->samples[darkSample]);
  EXPECT_EQ(look.textColour, QColor(Qt::white));

  answerColourDialog(Qt::green);
  click(own.chooseTextColourButton);
  click(own.backgroundSamples[0]);  // the red one
  EXPECT_EQ(look.textColour, QColor(Qt::green)) << "the red background has changed the colour of the text";
}

// The 4200 darkens a key towards its lower end. The 1800 begins with light grey at the upper end, whatever the colour.
TEST(TouchEditor, ShadesThePreviewAsTheRegisterShadesItsKeys) {
  constexpr int tolerance = 4;
  const QColor red(255, 0, 0), fifthOfRed(51, 0, 0), lightGrey(204, 204, 204);
  for (const auto& [model, top, bottom] :
       {std::tuple{"VELMORA 4200", red, fifthOfRed}, {"VELMORA 1800", lightGrey, red}}) {
    SCOPED_TRACE(model);
    TouchUser user(model);
    user.openEditorOn(TouchDesk::PenDrive);
    user.edit(bevande);
    answerColourDialog(Qt::red);
    click(user.keyEditor->customColoursFrame->chooseBackgroundButton);
    const QImage preview = user.keyEditor->preview->grab().toImage();
    for (const auto& [end, row, colour] :
         {std::tuple{"upper end", 0, top}, {"lower end", preview.height() - 1, bottom}}) {
      const QColor shown = preview.pixelColor(preview.width() / 2, row);
      EXPECT_NEAR(shown.red(), colour.red(), tolerance) << end;
      EXPECT_NEAR(shown.blue(), colour.blue(), tolerance) << end;
    }
  }
}

TEST(TouchEditor, LeavesAKeyItsColourIfTheEditIsCancelled) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  const ColourButton& key = *user.editor->keyGrid->button(bevande);
  const QColor before = key.look().background;
  user.edit(bevande);
  answerColourDialog(Qt::red);
  click(user.keyEditor->customColoursFrame->chooseBackgroundButton);
  click(user.keyEditor->cancelButton);
  EXPECT_EQ(key.look().background, before);
}

TEST(TouchEditor, NamesTheFunctionsOfTheAdditionalKeys) {
  TouchUser user;
  user.setAdditionalKey(0, "AF_GestIVABtn");
  user.setAdditionalKey(1, "AF_ScontoBtn");
  user.openEditorOn(TouchDesk::PenDrive);
  const auto& keys = user.editor->additionalKeysPanel->keyButtons;
  EXPECT_EQ(keys[0]->look().caption, "Gestione IVA") << "although the list does not offer this function";
  EXPECT_EQ(keys[1]->look().caption, "Sconto");
}

TEST(TouchEditor, OffersNoPageBeforeTheFirst) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  EXPECT_FALSE(user.editor->previousButton->isEnabled());
  EXPECT_FALSE(user.editor->earlierPagesIcon->isVisible()) << "the mark for earlier pages";
}

// A page has four columns, so a wide key does not fit at position 4. The register has such a key on its third page. The
// last field of the key, 9, is the size of a wide key, 1, and 4 for each font after the first.
TEST(TouchEditor, TellsOfAKeyThatIsTooWideForItsPositionWhenItsPageIsShown) {
  constexpr int freeSlot = 19;
  constexpr auto wideInLastColumnOfThirdPage = "8;AF_HomeBtn;Home;4;3;FFFFFF;000000;0;255;7;Sala;9";
  TouchUser user;
  user.setKey(freeSlot, wideInLastColumnOfThirdPage);
  user.openEditorOn(TouchDesk::PenDrive);
  click(user.editor->nextButton);
  expectBox("Posizione tasto : 4    Doppia larghezza\n");
  click(user.editor->nextButton);
  EXPECT_EQ(user.editor->pageLabel->text(), "Pagina 3");
}

TEST(TouchEditor, ShowsTheFieldsOfTheSelectedKey) {
  constexpr int freeSlot = 19;
  const QString position = QString::number(freePosition + 1);  // the register and the user count from 1
  TouchUser user;
  // The size, 1, and the font, 2, are one number: 1 + 2 * 4.
  user.setKey(freeSlot, QString("8;AF_HomeBtn;Home;%1;1;FFFFFF;000000;25;255;7;Sala;9").arg(position));
  user.openEditorOn(TouchDesk::PenDrive);
  user.select(freePosition);
  const std::pair<DetailFrame::Box, QString> expected[] = {
      {DetailFrame::Code, "AF_HomeBtn"}, {DetailFrame::Description, "Home"}, {DetailFrame::ShortCode, "25"},
      {DetailFrame::Department, "255"},  {DetailFrame::Group, "7"},          {DetailFrame::GroupDescription, "Sala"},
      {DetailFrame::Size, "1"},          {DetailFrame::Position, position},  {DetailFrame::Font, "2"}};
  for (const auto& [box, text] : expected)
    EXPECT_EQ(user.detail(box), text) << user.editor->detailFrame->captionLabels[box]->text().toStdString();
}

TEST(TouchEditor, MarksTheShortCodeZeroInRed) {
  constexpr auto shortCode = "0";
  TouchUser user;
  user.setKey(alimentariSlot, QString("10;1;ALIMENTARI;1;1;1565C0;FFFFFF;") + shortCode);
  user.openEditorOn(TouchDesk::PenDrive);
  const QWidget& shownShortCode = *user.editor->detailFrame->valueBoxes[DetailFrame::ShortCode];
  user.select(alimentari);
  EXPECT_EQ(platform::background(shownShortCode), QColor(Qt::red));
  user.select(bevande);
  EXPECT_NE(platform::background(shownShortCode), QColor(Qt::red)) << "this key has another short code";
}

TEST(TouchEditor, TellsHowLongAKeysTextMayBe) {
  TouchUser user;
  setDescriptionLength(user.ecr, touchKeys, 24);
  user.openEditorOn(TouchDesk::PenDrive);
  EXPECT_EQ(user.editor->detailFrame->captionLabels[DetailFrame::Description]->text(), "Descrizione tasto (Max. 24)");
}

// The size is hidden until somebody presses Ctrl+Alt+D, and hidden again when he does so once more.
TEST(TouchEditor, ShowsTheSizeOfAKeyAfterCtrlAltD) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  const QWidget& size = *user.editor->detailFrame->valueBoxes[DetailFrame::Size];
  const auto pressDWith = [&user](Qt::KeyboardModifiers modifiers) {
    QTest::keyClick(user.editor->nextButton, Qt::Key_D, modifiers);
  };
  pressDWith(Qt::ControlModifier | Qt::AltModifier);
  EXPECT_TRUE(size.isVisible());
  pressDWith(Qt::ControlModifier);
  EXPECT_TRUE(size.isVisible()) << "Ctrl+D changes nothing";
  pressDWith(Qt::ControlModifier | Qt::AltModifier);
  EXPECT_FALSE(size.isVisible());
}

// The register has 12 departments, and the first one is called ALIMENTARI.
TEST(TouchEditor, GivesTheKeyOfADepartmentItsPresentDescription) {
  constexpr int noSuchDepartment = 13;
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    SCOPED_TRACE(storageName(storage));
    TouchUser user;
    user.setDepartmentKey(alimentariSlot, 1, "VECCHIO");
    user.setDepartmentKey(bevandeSlot, noSuchDepartment, "SENZA REPARTO");
    user.openEditorOn(storage);
    EXPECT_EQ(user.caption(alimentari), "ALIMENTARI");
    EXPECT_EQ(user.caption(bevande), "SENZA REPARTO") << "there is no description, so the text stays";
  }
}

// The key has the text VECCHIO, but its department is called ALIMENTARI.
TEST(TouchEditor, SavesThePresentDescriptionOfADepartmentWhenItOpensAConfiguration) {
  TouchUser user;
  user.setDepartmentKey(alimentariSlot, 1, "VECCHIO");
  user.openEditorOn(TouchDesk::Files);
  EXPECT_FALSE(user.stored().contains("VECCHIO"));
  EXPECT_EQ(checkAndUpgradeFiles(user.session), 0) << "the configuration is not valid any more";
}

// The key has the text VECCHIO, but its department is called ALIMENTARI.
TEST(TouchEditor, SavesNoDescriptionWhenItOpensAPenDrive) {
  TouchUser user;
  user.setDepartmentKey(alimentariSlot, 1, "VECCHIO");
  user.openEditorOn(TouchDesk::PenDrive);
  EXPECT_TRUE(user.stored().contains("VECCHIO")) << "only the next save replaces the text";
}

void openEditorWithoutFileOfDepartments(TouchUser& user) {
  user.openChooser();
  platform::deleteFile(user.path(user.session.isOnPenDrive() ? "DBDepartmentDesc.csv" : "Descr.REP"));
  expectBox("Lista Reparti (");  // tells that the list of departments could not be read
  user.openEditor();
}

TEST(TouchEditor, LeavesTheKeysTheirTextsIfTheDepartmentsAreMissing) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    SCOPED_TRACE(storageName(storage));
    TouchUser user;
    user.copyRegisterTo(storage);
    const QByteArray before = user.stored();
    openEditorWithoutFileOfDepartments(user);
    EXPECT_EQ(user.caption(pane), "PANE");
    EXPECT_EQ(user.stored(), before);
  }
}

// The functions that a key can have come from a list of their own.
TEST(TouchEditor, OffersAllFunctionsIfTheDepartmentsAreMissing) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.copyRegisterTo(storage);
    openEditorWithoutFileOfDepartments(user);
    const auto availableFunctions = std::ranges::count_if(keyFunctionIdentifiers(), [&user](const QString& function) {
      return isFunctionAvailable(user.session, function);
    });
    EXPECT_EQ(user.functionFrame->functionList->count(), availableFunctions) << storageName(storage);
  }
}

// When the editor opens, it gives each department's key the present description of its department. The register would
// refuse a key whose text is longer than its format allows.
TEST(TouchEditor, CutsANewDepartmentDescriptionToWhatTheRegisterTakes) {
  constexpr auto description = "FRUTTA, VERDURA E FIORI";
  constexpr auto first18Letters = "FRUTTA, VERDURA E";  // without the blank at their end
  TouchUser user;
  setDescriptionLength(user.ecr, touchKeys, 18);
  setRecordOnRegister(user.ecr, departments, 1, {description});
  const QString expected = user.keyOnRegister(alimentariSlot).replace("ALIMENTARI", first18Letters);
  user.openEditorOn(TouchDesk::Files);
  user.editor->close();
  Report report;
  EXPECT_EQ(touchKeysMover.upload(user.session, report).kind, Outcome::Kind::Done)
      << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(user.keyOnRegister(alimentariSlot), expected);
}

// A key on the register has room for 24 characters, its field in the file for more.
TEST(TouchKeyUpload, CutsATextThatWasStoredTooLong) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  constexpr int slot = 5, longestOnRegister = 24;
  const QString longText = "Pagamento dei non riscossi";
  const Location text = descriptionField(touchKeys).location;
  platform::writeFile(user.keyFile(), user.stored().replace(touchKeys.recordOffset(slot) + text.offset, text.width,
                                                            longText.leftJustified(text.width).toLatin1()));
  Report report;
  EXPECT_EQ(touchKeysMover.upload(user.session, report).kind, Outcome::Kind::Done)
      << report.lines.join(u'\n').toStdString();
  const QString key = user.keyOnRegister(slot);
  EXPECT_TRUE(key.contains(QString(";%1;").arg(longText.first(longestOnRegister)))) << key.toStdString();
}

constexpr auto fileCutOff = "62", fileMissing = "53";  // the numbers of errors

TEST(TouchEditor, SavesNothingOverAFileThatItCouldNotRead) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchUser user;
    user.copyRegisterTo(storage);
    user.openChooser();
    const auto expectNothingCanBeSaved = [&user, storage](const char* error) {
      SCOPED_TRACE(QString("%1, error %2").arg(storageName(storage), error).toStdString());
      expectBox(user.text(keyboardNotRead) + "\n\nErrore : " + error);
      user.openEditor();
      EXPECT_FALSE(user.editor->saveAndExitButton->isEnabled());
      EXPECT_FALSE(user.editor->saveButton->isEnabled());
      user.editor->close();
    };
    platform::writeFile(user.keyFile(), user.stored().left(user.stored().size() / 2));
    expectNothingCanBeSaved(fileCutOff);
    platform::deleteFile(user.keyFile());
    expectNothingCanBeSaved(fileMissing);
  }
}

// The trace file has the number of the error, then the routine and the window in which it occurred.
TEST(TouchEditor, TracesWhyItCouldNotReadAFile) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    SCOPED_TRACE(storageName(storage));
    TouchUser user;
    user.copyRegisterTo(storage);
    user.openChooser();
    platform::writeFile(user.keyFile(), user.stored().left(user.stored().size() / 2));
    expectBox(user.text(keyboardNotRead));
    user.openEditor();
    EXPECT_TRUE(user.trace().contains(fileCutOff + QString(" in Form_Load (TastieraColDim).")));
    user.editor->close();

    platform::deleteFile(user.keyFile());
    expectBox(user.text(keyboardNotRead));
    user.openEditor();
    EXPECT_TRUE(user.trace().contains(fileMissing + QString(" in Form_Load (TastieraColDim).")));
  }
}

#ifdef Q_OS_UNIX
// Does the work while no file may grow beyond 600 bytes, which is still enough for the trace file. Missing permissions
// would not stop the administrator.
void onFullDisk(const std::function<void()>& work) {
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit tight{600, usual.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &tight);
  work();
  setrlimit(RLIMIT_FSIZE, &usual);
}

// A key is removed. The disk is full during the first save, and has room again for the second one.
TEST(TouchEditor, KeepsItsChangesWhenASaveFails) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    SCOPED_TRACE(storageName(storage));
    TouchUser user;
    user.openEditorOn(storage);
    const QByteArray before = user.stored();
    user.removeKey(alimentari);
    expectBox(user.text(saveFailedText));
    onFullDisk([&] { click(user.editor->saveAndExitButton); });
    EXPECT_EQ(user.stored(), before);
    EXPECT_FALSE(user.session.filesChanged) << "there is nothing new for the pen drive";
    expectBox(user.text(words::leaveAnyway), Reply::No);
    user.editor->close();
    expectBox(user.text(words::dataSaved));
    click(user.editor->saveButton);
    EXPECT_FALSE(user.stored().contains("ALIMENTARI"));
  }
}

// The chooser saves when it closes. From the second failure on, it asks whether to close without saving.
TEST(TouchChooser, StaysWithItsChoiceWhenASaveFails) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    SCOPED_TRACE(storageName(storage));
    TouchUser user;
    user.copyRegisterTo(storage);
    user.openChooser();
    click(user.chooser->kindButtons[indirectAccess]);
    expectBox(user.text(saveFailedText));
    onFullDisk([&] { user.chooser->close(); });
    EXPECT_TRUE(user.chooser->isVisible());

    expectBox(user.text(words::leaveAnyway), Reply::No);
    onFullDisk([&] { user.chooser->close(); });
    EXPECT_TRUE(user.chooser->isVisible());

    user.chooser->close();
    EXPECT_EQ(keyboardStorage(user.session)->readAppearance().keyboardKind, Appearance::IndirectAccess);
  }
}

// The key has the text VECCHIO, but its department has another name now. When the editor opens, it gives the key this
// name and saves it at once. Here the disk is full.
TEST(TouchEditor, SaysWhenTheNewDepartmentTextsCannotBeSaved) {
  TouchUser user;
  user.setDepartmentKey(alimentariSlot, 1, "VECCHIO");
  user.copyRegisterTo(TouchDesk::Files);
  const QByteArray before = user.stored();
  user.openChooser();
  expectBox(user.text(textsNotSaved));
  onFullDisk([&] { user.openEditor(); });
  EXPECT_EQ(user.stored(), before);
}

// The key has the text VECCHIO, but its department is called ALIMENTARI. The disk is full when the editor opens, so it
// cannot save the new text at once.
TEST(TouchEditor, SavesTheNewDepartmentTextsLaterIfItCouldNotAtFirst) {
  TouchUser user;
  user.setDepartmentKey(alimentariSlot, 1, "VECCHIO");
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  expectBox(user.text(textsNotSaved));
  onFullDisk([&] { user.openEditor(); });
  EXPECT_EQ(user.caption(alimentari), "ALIMENTARI");

  expectBox(user.text(words::dataSaved));
  click(user.editor->saveButton);
  EXPECT_FALSE(user.stored().contains("VECCHIO"));
}
#endif

// Lets the next message box throw. The boxes after it are answered as usual.
class NextMessageThrows : public platform::boxes::Responder {
 public:
  Reply pressButton(const QString&, platform::boxes::Buttons) override {
    platform::boxes::setResponder(former_);
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  }
  ~NextMessageThrows() override { platform::boxes::setResponder(former_); }
  QString enterText(const QString&) override { return {}; }
  QString chooseFile(const QString&) override { return {}; }

 private:
  Responder* const former_ = platform::boxes::setResponder(this);
};

// The grid is the table of the indirect access keys, whose file is Descr.PIA. It reports a damaged file by itself. Only
// if that message fails as well does the chooser report an error.
TEST(TouchChooser, IsUsableAgainWhenTheGridCannotBeShown) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  platform::writeFile(user.file("Descr.PIA"), "cut");
  const NextMessageThrows aboutTheDamagedFile;
  expectBox(user.text(gridFailed));
  click(user.chooser->editIndirectAccessButton);
  EXPECT_TRUE(user.chooser->exitAction->isEnabled());
  EXPECT_TRUE(user.chooser->editIndirectAccessButton->isEnabled());
  EXPECT_FALSE(user.chooser->isBusy());
}

// At the first click the message about the damaged file fails as well, and the picker does not open. At the second
// click the message is shown, and the picker opens without PLUs.
TEST(TouchEditor, IsUsableAgainWhenThePlusCannotBeRead) {
  constexpr auto fileOfPlu = "Descr.PEX";
  TouchUser user;
  user.openEditorOn(TouchDesk::Files);
  platform::writeFile(user.file(fileOfPlu), "cut");
  user.edit(alimentari);
  {
    const NextMessageThrows aboutTheDamagedFile;
    expectBox(user.text(pickerFailed));
    click(user.functionFrame->choosePluButton);
    EXPECT_TRUE(user.editor->isEnabled());
  }
  expectBox(user.text(words::errorIn));
  click(user.functionFrame->choosePluButton);
  user.functionFrame->picker->close();
  EXPECT_TRUE(user.editor->isEnabled());
  EXPECT_EQ(user.functionFrame->textEdit->text(), "ALIMENTARI");
}

// Any kind but 0 is shown as the generic keyboard, for which the program itself writes 14.
TEST(TouchChooser, StoresNothingIfTheChoiceIsTheOldOneAgain) {
  TouchUser user("VELMORA 1800");
  constexpr auto unusualGeneric = "5", unknownTheme = "3";
  user.ecr.setParameter("number", Appearance::keyboardSetting.identifier, unusualGeneric);
  user.ecr.setParameter("number", Appearance::themeSetting.identifier, unknownTheme);
  user.copyRegisterTo(TouchDesk::Files);
  const auto before = user.files();
  user.openChooser();
  EXPECT_EQ(user.chooser->kindLabel->text(), "TASTIERA GENERICA");

  user.chooser->kindButtons[indirectAccess]->click();
  EXPECT_EQ(user.chooser->kindLabel->text(), "PLU INDIRECT ACCESS");
  user.chooser->kindButtons[generic]->click();
  user.chooser->close();
  EXPECT_TRUE(user.files() == before) << "the 5 was replaced by the usual number, or the theme by one that is known";
}

// The chooser shows the first theme, because it has no button for the stored one.
TEST(TouchChooser, SavesOnlyTheChoiceThatWasChanged) {
  constexpr auto unusualGeneric = "5 ", unknownTheme = "3 ";
  TouchUser user("VELMORA 1800");
  user.ecr.setParameter("number", Appearance::keyboardSetting.identifier, unusualGeneric);
  user.ecr.setParameter("number", Appearance::themeSetting.identifier, unknownTheme);
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  click(user.chooser->themeButtons[1]);
  user.chooser->close();
  EXPECT_EQ(user.storedKind(), unusualGeneric);

  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  click(user.chooser->kindButtons[indirectAccess]);
  user.chooser->close();
  EXPECT_EQ(user.storedTheme(), unknownTheme);
}

// The register refuses to report which keyboard it shows, and in which theme. The chooser shows neither as chosen, and
// saves only what the user chooses.
TEST(TouchChooser, ShowsNoChoiceThatTheRegisterRefusedToReport) {
  constexpr auto unknown = "00";
  TouchUser user;
  for (const int parameter : {Appearance::keyboardSetting.identifier, Appearance::themeSetting.identifier})
    user.ecr.removeParameter("number", parameter);
  Report report;
  touchKeysMover.download(user.session, report);
  user.openChooser();
  EXPECT_EQ(user.chooser->kindLabel->text(), "---");
  for (const QAbstractButton* button : user.chooser->findChildren<QAbstractButton*>())
    EXPECT_FALSE(button->isChecked()) << button->text().toStdString();
  click(user.chooser->kindButtons[indirectAccess]);
  EXPECT_EQ(user.chooser->kindLabel->text(), "PLU INDIRECT ACCESS");
  user.chooser->close();
  EXPECT_EQ(user.storedKind(), "0 ");
  EXPECT_EQ(user.storedTheme(), unknown);
}

// The configuration has a theme that the program does not know, so the chooser shows the first one as chosen.
TEST(TouchChooser, StoresAThemeThatWasClickedAlthoughItWasShownAsChosen) {
  constexpr auto unknownTheme = "3", firstTheme = "0 ";
  TouchUser user("VELMORA 1800");
  user.ecr.setParameter("number", Appearance::themeSetting.identifier, unknownTheme);
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  ASSERT_TRUE(user.chooser->themeButtons[0]->isChecked());
  click(user.chooser->themeButtons[0]);
  user.chooser->close();
  EXPECT_EQ(user.storedTheme(), firstTheme);
}

// Descr.TAS has the number of the theme at byte 205. Blanks are no number, so the chooser can read neither the theme
// nor the kind of keyboard.
TEST(TouchChooser, StoresNoChoiceIfItCouldNotReadTheOldOne) {
  TouchUser user("VELMORA 1800");
  user.copyRegisterTo(TouchDesk::Files);
  constexpr qsizetype themeAt = 205, themeLength = 2;
  constexpr auto noTheme = "  ";
  platform::writeFile(user.keyFile(), user.stored().replace(themeAt, themeLength, noTheme));
  expectBox(user.text(appearanceNotRead));
  user.openChooser();
  EXPECT_FALSE(user.chooser->kindButtons[indirectAccess]->isEnabled());
  EXPECT_FALSE(user.chooser->themeButtons[1]->isEnabled());
  user.chooser->close();
  EXPECT_EQ(user.storedTheme(), noTheme);
}

TEST(TouchChooser, OpensTheTableOfTheIndirectAccessKeys) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  click(user.chooser->editIndirectAccessButton);
  EXPECT_NE(user.chooser->findChild<AccessTableWindow*>(), nullptr);
}

// Closes the editor that the user has opened from the chooser.
void closeEditorOf(const KeyboardChoiceWindow& chooser) {
  chooser.findChild<platform::Window*>({}, Qt::FindDirectChildrenOnly)->close();
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

TEST(TouchChooser, CannotBeClosedWhileAnEditorIsOpen) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  for (const auto& [editor, opener] : {std::pair{"indirect access", user.chooser->editIndirectAccessButton},
                                       {"generic keyboard", user.chooser->editGenericKeyboardButton}}) {
    click(opener);
    user.chooser->close();
    EXPECT_TRUE(user.chooser->isVisible()) << editor;
    closeEditorOf(*user.chooser);
  }
}

TEST(TouchChooser, OpensOneEditorAtATime) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  for (const auto& [editor, opener] : {std::pair{"indirect access", user.chooser->editIndirectAccessButton},
                                       {"generic keyboard", user.chooser->editGenericKeyboardButton}}) {
    SCOPED_TRACE(editor);
    click(opener);
    EXPECT_FALSE(user.chooser->editIndirectAccessButton->isEnabled());
    EXPECT_FALSE(user.chooser->editGenericKeyboardButton->isEnabled());
    closeEditorOf(*user.chooser);
  }
}

// The main window is disabled as long as the chooser is open, which in turn opens two editors.
TEST(TouchChooser, HoldsTheMainWindowBackUntilItIsClosedItself) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.session.link().close();
  MainWindow main(user.session, windowTable());
  main.show();
  main.open(Editor::TouchKeyboard);
  auto* const chooser = main.findChild<KeyboardChoiceWindow*>();
  ASSERT_NE(chooser, nullptr);
  for (const auto& [editor, opener] : {std::pair{"indirect access", chooser->editIndirectAccessButton},
                                       {"generic keyboard", chooser->editGenericKeyboardButton}}) {
    click(opener);
    closeEditorOf(*chooser);
    EXPECT_FALSE(main.isEnabled()) << "only the editor was closed: " << editor;
  }
  chooser->close();
  EXPECT_TRUE(main.isEnabled());
}

// The indirect access keys need their own file, Descr.PIA, and that of the bar-code PLUs, Descr.PEX. If both are
// missing, the message names the first one.
TEST(TouchChooser, NamesTheFileThatTheIndirectAccessKeysLack) {
  TouchUser user;
  user.copyRegisterTo(TouchDesk::Files);
  user.openChooser();
  for (const QString name : {"PEX", "PIA"}) {
    platform::deleteFile(user.file("Descr." + name));
    expectBox("     (" + name + ") ");
    click(user.chooser->editIndirectAccessButton);
  }
}

// Saves pictures of the chooser and of each panel of the editor. A window that is too large or too small, or a text
// that is cut off, fails the test.
void expectChooserAndEachPanelToFit(TouchUser& user, const QString& family) {
  const auto picture = [&](QWidget& window, const char* name) {
    savePicture(window, "touch-" + family + '-' + name, user.session.languageCode());
    EXPECT_EQ(cutOffTexts(window).join(u'|'), "") << name;
  };
  user.openChooser();
  picture(*user.chooser, "chooser");
  user.openEditor();
  picture(*user.editor, "page");
  user.edit(4);
  click(user.functionFrame->chooseFunctionButton);
  picture(*user.editor, "edit");
  click(user.keyEditor->cancelButton);
  click(user.editor->moveKeyButton);
  click(user.editor->movePanel->targetGrid->button(4));
  picture(*user.editor, "move");
  click(user.editor->movePanel->cancelButton);
  click(user.editor->editAdditionalKeysButton);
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
      expectChooserAndEachPanelToFit(user, family);
    }
  }
}

// The second line of each help page is a heading, which no other page has.
TEST(TouchWindows, HaveTheirHelp) {
  TouchUser user;
  user.openEditorOn(TouchDesk::PenDrive);
  for (const auto& one :
       {std::pair{user.chooser->helpAction, "LE DUE TASTIERE"}, {user.editor->helpAction, "PAGINE"}}) {
    const Visit<HelpWindow> visit([&one](HelpWindow& help) { EXPECT_EQ(help.lineList->item(1)->text(), one.second); });
    one.first->trigger();
  }
}

}  // namespace

#include <QKeySequence>
#include <QTest>
#include <QTimer>
#include <ranges>

#include "configurator/configurations/seal.h"
#include "configurator/core/messages.h"
#include "configurator/keyboard/classic/functions.h"
#include "configurator/keyboard/classic/keyboardwindow.h"
#include "configurator/keyboard/classic/keylevelswindow.h"
#include "configurator/keyboard/classic/tests/keydesk.h"
#include "configurator/transfer/configurationcheck.h"
#include "platform/textfile.h"
#include "simulator/memory/memory.h"

#ifdef Q_OS_UNIX
#include <sys/resource.h>

#include <csignal>
#endif

namespace {

using namespace configurator;
using namespace configurator::classic;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::expectInput;
using platform::testing::savePicture;
using platform::testing::shownBoxes;
using Kind = Fault::Kind;

constexpr std::size_t pcKeyboard = 0, keys24 = 1, keys60 = 2;  // the keyboards of a printer
constexpr auto leaveAnyway = "Uscire comunque";
constexpr auto dropChanges = "Rinunciare a queste modifiche";
constexpr auto chooseKeyFirst = "Scegliere prima un tasto";
constexpr auto fileIncomplete = "incompleto";
constexpr auto noAnswer = "998";  // a result code: the register did not answer, or its answer could not be read

// Functions by their codes, and what the keys that have them show.
using functionCode::department, functionCode::plu;
constexpr int noFunction = 0, separator = 10, cash = 80, cancelReceipt = 97, alphanumericCode = 8,
              ordinaryInvoice = 159, openDrawer = 105, goodsReturn = 145;
constexpr auto openDrawerCaption = "ApCas", goodsReturnCaption = "Reso";

void click(QWidget* button) {
  QTest::mouseClick(button, Qt::LeftButton, {}, QPoint(8, button->height() / 2));
}

QListWidgetItem* lineOf(const QListWidget& functions, int code) {
  return functions.findItems(QString("%1 ").arg(code, 3, 10, QChar(u'0')), Qt::MatchStartsWith).value(0);
}

// The editor as a user works with it.
class Editor {
 public:
  enum Mode { OnRegister, OnFile };
  Editor(KeyDesk& desk, Mode mode) : window(inMode(desk.session, mode)), session_(desk.session) { window.show(); }

  KeyboardWindow::GroupControls& controls() { return window.groupControls[index_]; }
  void showKeyboard(std::size_t index) {
    index_ = index;
    if (controls().pageButton != nullptr)  // there is more than one
      click(controls().pageButton);
    QCoreApplication::processEvents();
  }
  KeyButton* key(Layer layer, int index) { return controls().page->layerControls[layer].keyButtons[index]; }

  void chooseFunction(Layer layer, int function) {
    QListWidget* const list = controls().page->layerControls[layer].functionList;
    const QListWidgetItem* const line = lineOf(*list, function);
    list->scrollToItem(line);
    const QPoint place = list->visualItemRect(line).topLeft() + QPoint(5, 5);
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, place);
    QTest::mouseDClick(list->viewport(), Qt::LeftButton, {}, place);
  }
  void assign(Layer layer, int index, int function, const QString& number = {}) {
    if (QRadioButton* const option = controls().page->layerButtons[layer])
      click(option);
    click(key(layer, index));
    if (!number.isEmpty())
      expectInput("(1 -", number);
    chooseFunction(layer, function);
  }

  void inLevelsWindow(const std::function<void(KeyLevelsWindow&)>& work) {
    ASSERT_TRUE(controls().editLevelsButton->isEnabled());
    QTimer::singleShot(0, &window, [&] {
      KeyLevelsWindow* const levels = window.findChild<KeyLevelsWindow*>();
      work(*levels);
      levels->close();
    });
    click(controls().editLevelsButton);
  }
  void save() {  // in the configuration
    expectBox(session_.texts[words::dataSaved]);
    click(controls().saveButton);
  }
  void send() { click(controls().saveButton); }  // to the register
  void restoreAndLoseChanges() {
    expectBox(dropChanges, Reply::Yes);
    click(controls().restoreButton);
  }
  // With one click, as the keys of a new register are for operators.
  void reserveForSupervisor(Layer layer, int index) {
    inLevelsWindow([&](KeyLevelsWindow& levels) {
      click(levels.layerButtons[layer]);
      click(levels.levelButtons[index]);
      click(levels.confirmButton);
    });
  }

  // As though the register held something else under every key.
  void markAllChanged() {
    KeyData& stored = controls().table->storedData;
    for (Keys& keys : stored.keys)
      for (Key& key : keys)
        key.function = -1;
    for (QString& levels : stored.levels)
      levels.fill(u'?');
  }

  QColor lampColour() { return controls().resultLamp->isVisible() ? controls().resultLamp->colour() : QColor(); }
  void expectToBeAskedOnLeaving() {
    expectBox(leaveAnyway, Reply::No);
    window.exitAction->trigger();
    EXPECT_TRUE(window.isVisible());
  }
  void expectToLeaveUnasked() {
    window.close();
    EXPECT_FALSE(window.isVisible());
  }

  KeyboardWindow window;

 private:
  static Session& inMode(Session& session, Mode mode) {
    session.workplace = mode == OnRegister ? Workplace::Register : Workplace::Configuration;
    return session;
  }
  const Session& session_;
  std::size_t index_ = 0;
};

const Groups databasesAndKeyboard{Group::Databases, Group::Keyboard};
const QColor green(platform::colours::lightGreen), red(platform::colours::lightRed);

void changeBothLayersAndALevel(Editor& editor) {
  editor.assign(Normal, 90, department, "7");
  editor.assign(Shift, 91, department, "12");
  editor.reserveForSupervisor(Shift, 90);
}

void expectBothLayersAndTheLevelChanged(Editor& editor) {
  EXPECT_EQ(editor.key(Normal, 90)->text(), "R7");
  EXPECT_EQ(editor.key(Shift, 91)->text(), "R12");
  editor.inLevelsWindow([](KeyLevelsWindow& levels) {
    EXPECT_EQ(levels.levelButtons[90]->text(), "2");
    click(levels.layerButtons[Shift]);
    EXPECT_EQ(levels.levelButtons[90]->text(), "0");
  });
}

// The register has 96 keys, each with a function on the normal and on the shift layer. The functions of a layer are
// read in two halves.
TEST(KeyEditor, ReadsAllKeysOfTheRegisterWhenItOpens) {
  KeyDesk desk("VELMORA 420");
  const Editor editor(desk, Editor::OnRegister);
  EXPECT_EQ(desk.takeCommands(),
            (QStringList{"read normal states 1-96", "read normal functions 1-48", "read normal functions 49-96",
                         "read shift states 1-96", "read shift functions 1-48", "read shift functions 49-96",
                         "read normal levels 1-96", "read shift levels 1-96"}));
}

// The second editor reads the keys from the register anew.
TEST(KeyEditor, FindsOnTheRegisterWhatItSent) {
  KeyDesk desk("VELMORA 420");
  {
    Editor editor(desk, Editor::OnRegister);
    changeBothLayersAndALevel(editor);
    editor.send();
  }
  Editor again(desk, Editor::OnRegister);
  expectBothLayersAndTheLevelChanged(again);
}

// mayNeedEndOfWork reminds the program to tell the register that the work is over, before it closes the link.
TEST(KeyEditor, SendsTheFunctionOfAKey) {
  constexpr int key = 91;                // from 0; the register counts its keys from 1
  constexpr auto department12 = "0C71";  // the number 12 and the function 113, in hexadecimal
  KeyDesk desk("VELMORA 420");
  Editor editor(desk, Editor::OnRegister);
  editor.assign(Shift, key, department, "12");
  editor.send();
  EXPECT_EQ(desk.keysOnRegister(Shift, key + 1, 1), department12);
  EXPECT_TRUE(desk.session.mayNeedEndOfWork);
}

// The lamp is about the keys that were sent last, so it goes out as soon as a key gets another function.
TEST(KeyEditor, ShowsAGreenLampFromASuccessfulSendingToTheNextChange) {
  const QColor noLamp;
  KeyDesk desk("VELMORA 420");
  Editor editor(desk, Editor::OnRegister);
  editor.assign(Normal, 0, openDrawer);
  editor.send();
  EXPECT_EQ(editor.lampColour(), green);
  editor.assign(Normal, 0, goodsReturn);
  EXPECT_EQ(editor.lampColour(), noLamp);
}

// The 96 keys of a layer are sent in two halves.
TEST(KeyEditor, SendsOnlyTheHalfOfALayerThatChanged) {
  constexpr int keyInFirstHalf = 0;
  KeyDesk desk("VELMORA 420");
  Editor editor(desk, Editor::OnRegister);
  changeBothLayersAndALevel(editor);
  editor.send();

  editor.assign(Shift, keyInFirstHalf, goodsReturn);
  desk.ecr.forgetCommands();
  editor.send();
  EXPECT_EQ(desk.takeCommands(), QStringList{"write shift functions 1-48"});
}

TEST(KeyEditor, AsksOnLeavingUntilEveryChangeIsSent) {
  KeyDesk desk("VELMORA 420");
  Editor editor(desk, Editor::OnRegister);
  changeBothLayersAndALevel(editor);
  editor.send();
  editor.assign(Shift, 0, goodsReturn);
  editor.expectToBeAskedOnLeaving();
  editor.send();
  editor.expectToLeaveUnasked();
}

TEST(KeyEditor, ShowsAgainWhatItSavedInTheConfiguration) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  changeBothLayersAndALevel(editor);
  editor.save();
  editor.expectToLeaveUnasked();

  Editor again(desk, Editor::OnFile);
  expectBothLayersAndTheLevelChanged(again);
}

// Behind the keys, Descr.TAS has their permission levels, ten to a record. The last record of the shift layer begins
// with the level of key 90 and ends with that of key 95. On a new register they are 2, the level of an operator.
TEST(KeyEditor, SavesTheFunctionAndTheLevelOfAKey) {
  constexpr int key = 90, shiftLevelsFromThatKeyOn = 124;  // a record
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.assign(Normal, key, department, "7");
  editor.reserveForSupervisor(Shift, key);
  editor.save();
  EXPECT_EQ(desk.storedKey(Normal, key), "0771") << "parameter 7 and function 71, the department";
  EXPECT_EQ(desk.storedState(Normal, key), '1') << "the key is enabled, as before";
  EXPECT_EQ(desk.record(shiftLevelsFromThatKeyOn), "022222    ") << "0 is the supervisor's level";
}

// The stamp of a data file is the time at which the file was made. ConfInfo.DAT lists the stamps of all files that
// belong to a configuration, and a file with another stamp is not valid. Saving the keys keeps the stamp of their file,
// so ConfInfo.DAT stays as it is.
TEST(KeyEditor, LeavesTheConfigurationValid) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  const QByteArray validity = platform::readFile(desk.file("ConfInfo.DAT"));
  Editor editor(desk, Editor::OnFile);
  editor.assign(Normal, 0, goodsReturn);
  editor.save();
  EXPECT_EQ(platform::readFile(desk.file("ConfInfo.DAT")), validity);
}

TEST(KeyEditor, NotesASavedChangeInTheHistoryOfTheConfiguration) {
  constexpr auto keyboardChanged = "Modifica   (TAS)";
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.assign(Normal, 0, goodsReturn);
  editor.save();
  EXPECT_TRUE(platform::readFile(desk.file("Storico.txt")).contains(keyboardChanged));
}

// The saved keys go to the register. A download into another configuration then shows what the register has.
TEST(KeyEditor, SavesAConfigurationThatCanBeLoadedIntoTheRegister) {
  constexpr int keyCount = 96;
  KeyDesk desk("VELMORA 420");
  ASSERT_EQ(downloadFromRegister(desk.session, databasesAndKeyboard, desk.report), 0);
  desk.session.link().close();
  ASSERT_EQ(checkAndUpgradeFiles(desk.session), 0);
  {
    Editor editor(desk, Editor::OnFile);
    changeBothLayersAndALevel(editor);
    editor.save();
  }
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);

  const auto keyRecords = [&desk] { return desk.stored().mid(headerLength, keyCount * recordLength); };
  const QByteArray saved = keyRecords();
  desk.linkTo(desk.ecr);
  ASSERT_EQ(uploadToRegister(desk.session, {Group::Keyboard}, desk.report), 0);
  desk.openNewConfiguration("Copia");
  ASSERT_EQ(desk.download(), Outcome::done());
  EXPECT_EQ(keyRecords(), saved);
}

// A new register of this model has six currencies. The check of a configuration, before the program works on it, reads
// how many records its databases have.
TEST(KeyEditor, KnowsTheCurrenciesThatTheConfigurationHas) {
  constexpr int currenciesOfANewRegister = 6;
  KeyDesk desk("VELMORA 420");
  ASSERT_EQ(downloadFromRegister(desk.session, databasesAndKeyboard, desk.report), 0);
  desk.session.link().close();
  desk.session.limits = {};  // so that only the configuration can tell
  ASSERT_EQ(checkAndUpgradeFiles(desk.session), 0);
  EXPECT_EQ(desk.session.limits.currencyCount, currenciesOfANewRegister);
}

// Behind the records of the keys, Descr.TAS has a character for the level of each key. A key without a level has a
// blank, which has to stay.
TEST(KeyEditor, ChangesNoLevelButTheOneThatWasEdited) {
  constexpr int keyCount = 96, editedKey = 90;                                     // from 0
  constexpr int normalLayer = 1, firstKeyWithoutLevel = 7, keysWithoutLevel = 10;  // on the register, from 1
  constexpr qsizetype levelsOffset = headerLength + keyCount * recordLength;
  KeyDesk desk("VELMORA 420");
  desk.ecr.memory().keys.write(simulator::Keys::Level, normalLayer, firstKeyWithoutLevel, keysWithoutLevel,
                               QString(keysWithoutLevel, u' '));
  desk.download();
  QByteArray expectedLevels = desk.stored().mid(levelsOffset);
  expectedLevels[editedKey] = Supervisor.toLatin1();

  Editor editor(desk, Editor::OnFile);
  editor.reserveForSupervisor(Normal, editedKey);
  editor.save();
  EXPECT_EQ(desk.stored().mid(levelsOffset), expectedLevels);
}

// A key that the register has disabled is disabled in the editor, too. Keys 4 and 5 of this model are exceptions: the
// editor never disables them.
TEST(KeyEditor, DisablesTheKeysThatTheRegisterHasDisabled) {
  constexpr int ordinaryKey = 3;
  constexpr int exceptions[] = {4, 5};
  KeyDesk desk("VELMORA 240");
  desk.download();
  for (const int key : {ordinaryKey, exceptions[0], exceptions[1]})
    desk.disableInFileOnBothLayers(key);
  Editor editor(desk, Editor::OnFile);
  for (const Layer layer : bothLayers) {
    EXPECT_FALSE(editor.key(layer, ordinaryKey)->isEnabled());
    for (const int key : exceptions)
      EXPECT_TRUE(editor.key(layer, key)->isEnabled()) << "key " << key;
  }
}

// On this model, a row has 16 places and begins on the right. Not every place has a key.
TEST(KeyEditor, ShowsTheKeysWhereTheyLieOnTheKeyboard) {
  constexpr int placesInRow = 16, placeWithoutKey = 6;
  KeyDesk desk("VELMORA 240");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  EXPECT_GT(editor.key(Normal, 0)->x(), editor.key(Normal, 1)->x()) << "a row begins on the right";
  EXPECT_EQ(editor.key(Normal, placesInRow)->x(), editor.key(Normal, 0)->x()) << "the second row, below the first";
  EXPECT_TRUE(editor.key(Normal, placeWithoutKey)->isHidden());
}

TEST(KeyEditor, EditsNoLevelsOnAModelThatHasNone) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  EXPECT_FALSE(editor.controls().editLevelsButton->isEnabled());
}

TEST(KeyEditor, ScrollsToTheFunctionThatAnArrowKeyReaches) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  QListWidget& list = *editor.controls().page->layerControls[Normal].functionList;
  for (const Qt::Key step : {Qt::Key_Home, Qt::Key_End, Qt::Key_Up, Qt::Key_PageUp, Qt::Key_Down, Qt::Key_PageDown}) {
    SCOPED_TRACE(QKeySequence(step).toString().toStdString());
    const QListWidgetItem* const before = list.currentItem();
    QTest::keyClick(&list, step);
    EXPECT_NE(list.currentItem(), before);
    const QPoint middleOfLine = list.visualItemRect(list.currentItem()).center();
    EXPECT_TRUE(list.viewport()->rect().contains(middleOfLine)) << "the current line is out of view";
  }
}

// The layers share one list of functions. A function goes to the key that is selected on the layer that is shown.
TEST(KeyEditor, KeepsASelectedKeyForEachLayer) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  const GroupPage& page = *editor.controls().page;
  editor.assign(Normal, 4, goodsReturn);  // which selects the key

  click(page.layerButtons[Shift]);
  EXPECT_EQ(page.layerControls[Shift].functionEdit->text(), "") << "no key of the shift layer is selected yet";
  expectBox(chooseKeyFirst);
  editor.chooseFunction(Shift, openDrawer);

  click(page.layerButtons[Normal]);
  EXPECT_EQ(page.layerControls[Normal].functionEdit->text(), "Reso merce")
      << "the function of the key that is still selected";
}

// The list of functions also has separators, which a key cannot have.
TEST(KeyEditor, ChangesNothingUntilAKeyAndAFunctionAreChosen) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  expectBox(chooseKeyFirst);
  editor.chooseFunction(Normal, goodsReturn);
  click(editor.key(Normal, 4));
  editor.chooseFunction(Normal, separator);
  editor.expectToLeaveUnasked();
}

// After a click on a key, typed letters move the mark in the list of its layer, and Enter assigns the marked function.
// The first number that is typed here belongs to no function.
TEST(KeyEditor, AssignsAFunctionThatIsTypedAfterAClickOnTheKey) {
  for (const char* model : {"VELMORA 240", "VELMORA 150"}) {  // the second one has a list for each layer
    SCOPED_TRACE(model);
    KeyDesk desk(model);
    Editor editor(desk, Editor::OnRegister);
    ASSERT_TRUE(QTest::qWaitForWindowActive(&editor.window));
    for (const Layer layer : bothLayers) {
      if (QRadioButton* const option = editor.controls().page->layerButtons[layer])
        click(option);
      click(editor.key(layer, 4));
      for (const int number : {9999, openDrawer}) {
        QTest::keyClicks(editor.window.focusWidget(), QString::number(number));
        QTest::keyClick(editor.window.focusWidget(), Qt::Key_Return);
      }
      EXPECT_EQ(editor.controls().table->keys[layer][4].function, openDrawer);
    }
  }
}

// On a French keyboard, digits need Shift, which may still be down when the user presses Enter. Windows reports AltGr
// as Ctrl and Alt. An Enter that is still held down from a message box assigns nothing.
TEST(KeyEditor, AssignsAFunctionWithEnterWhileShiftOrAltGrIsDown) {
  KeyDesk desk("VELMORA 240");
  Editor editor(desk, Editor::OnRegister);
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor.window));
  click(editor.key(Normal, 4));
  const std::pair<int, Qt::KeyboardModifiers> cases[] = {{openDrawer, Qt::ShiftModifier},
                                                         {goodsReturn, Qt::ControlModifier | Qt::AltModifier}};
  for (const auto& [function, modifiers] : cases) {
    QTest::keyClicks(editor.window.focusWidget(), QString::number(function));
    constexpr bool isRepeated = true;
    QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, modifiers, {}, isRepeated);
    QCoreApplication::sendEvent(editor.window.focusWidget(), &held);
    EXPECT_NE(editor.controls().table->keys[Normal][4].function, function);
    QTest::keyClick(editor.window.focusWidget(), Qt::Key_Return, modifiers);
    EXPECT_EQ(editor.controls().table->keys[Normal][4].function, function);
  }
}

// A click on a key marks its function in the list, so Enter keeps it. For some functions Enter asks for a number, which
// the user does not give here. The first key is for cash without the number 1, which the editor would give it.
TEST(KeyEditor, KeepsTheFunctionOfAKeyThatIsClickedBeforeEnter) {
  constexpr auto givenUp = nullptr;
  for (const char* model : {"VELMORA 240", "VELMORA 420", "VELMORA 150"}) {
    SCOPED_TRACE(model);
    KeyDesk desk(model);
    desk.setKeysOnRegister(Normal, 1, "0050");
    Editor editor(desk, Editor::OnRegister);
    ASSERT_TRUE(QTest::qWaitForWindowActive(&editor.window));
    const KeyTable& table = *editor.controls().table;
    for (const Layer layer : bothLayers) {
      if (QRadioButton* const option = editor.controls().page->layerButtons[layer])
        click(option);
      for (int index = 0; index < table.group->keyCount; ++index) {
        if (stateOf(table, layer, index) != KeyState::Enabled)
          continue;
        const int function = table.keys[layer][index].function;
        if (!hasFixedParameter(function) &&
            std::ranges::count(table.group->prompts[layer], function, &Prompt::function) > 0)
          expectInput("(1 -", givenUp);
        click(editor.key(layer, index));
        QTest::keyClick(editor.window.focusWidget(), Qt::Key_Return);
      }
    }
    EXPECT_FALSE(table.isChanged());
  }
}

// Beside the two buttons there are sample keys, which the arrow keys must pass over.
TEST(KeyEditor, ChangesBetweenTheLayersWithTheArrowKeys) {
  KeyDesk desk("VELMORA 240");
  Editor editor(desk, Editor::OnRegister);
  const ByLayer<QRadioButton*>& buttons = editor.controls().page->layerButtons;
  ASSERT_TRUE(QTest::qWaitForWindowActive(&editor.window));
  buttons[Normal]->setFocus();
  for (const auto& [key, layer] : {std::pair(Qt::Key_Down, Normal), {Qt::Key_Right, Shift}, {Qt::Key_Down, Shift}}) {
    QTest::keyClick(editor.window.focusWidget(), key);
    EXPECT_TRUE(buttons[layer]->isChecked());
  }
}

// Where Descr.TAS has the keys of a printer's keyboards and their levels. The functions of a PC keyboard are fixed, so
// the file has only its levels.
constexpr struct {
  int firstKey;
  ByLayer<int> firstLevels;
} printerRecords[] = {{0, {120, 132}}, {9, {99, 102}}, {33, {106, 113}}};

int recordOfKey(std::size_t keyboard, int key) {
  return printerRecords[keyboard].firstKey + key;
}
int recordOfLevel(std::size_t keyboard, Layer layer, int key) {
  return printerRecords[keyboard].firstLevels[layer] + key / 10;
}

// Returns the numbers of the records behind the header. Of the header only the checksum may change.
std::vector<int> recordsChangedBySaving(KeyDesk& desk, Editor& editor, std::size_t keyboard) {
  const QByteArray before = desk.stored();
  editor.showKeyboard(keyboard);
  editor.save();
  const QByteArray after = desk.stored();
  constexpr int withoutChecksum = headerLength - 4;
  EXPECT_EQ(after.left(withoutChecksum), before.left(withoutChecksum));
  EXPECT_TRUE(isIntact(desk.session, datafiles::keyboard));
  std::vector<int> changed;
  for (int start = headerLength; start < after.size(); start += recordLength)
    if (after.mid(start, recordLength) != before.mid(start, recordLength))
      changed.push_back(start / recordLength + 1);
  return changed;
}

// The three keyboards are edited together: a key of each gets another function or permission level. Each save must
// write only the records in which the file has the changed key of that keyboard and its level. The functions of a PC
// keyboard are fixed, so only a level is changed there.
TEST(KeyEditor, SavesEachKeyboardOfAPrinterByItself) {
  constexpr int pcKey = 104, keyOf24 = 23, keyOf60 = 58;
  KeyDesk desk("QLP120FX");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.showKeyboard(pcKeyboard);
  editor.reserveForSupervisor(Normal, pcKey);
  editor.showKeyboard(keys24);
  editor.assign(Shift, keyOf24, openDrawer);
  editor.reserveForSupervisor(Shift, keyOf24);
  editor.showKeyboard(keys60);
  editor.assign(Normal, keyOf60, plu, "250");
  editor.reserveForSupervisor(Normal, 0);

  EXPECT_EQ(recordsChangedBySaving(desk, editor, keys60),
            (std::vector{recordOfKey(keys60, keyOf60), recordOfLevel(keys60, Normal, 0)}));
  editor.expectToBeAskedOnLeaving();  // as two keyboards are not saved yet
  EXPECT_EQ(recordsChangedBySaving(desk, editor, keys24),
            (std::vector{recordOfKey(keys24, keyOf24), recordOfLevel(keys24, Shift, keyOf24)}));
  editor.expectToBeAskedOnLeaving();
  EXPECT_EQ(recordsChangedBySaving(desk, editor, pcKeyboard), std::vector{recordOfLevel(pcKeyboard, Normal, pcKey)});
  editor.expectToLeaveUnasked();
}

// On each keyboard, a key gets a function that is saved, then another one that is not. Restoring a keyboard brings its
// saved function back.
TEST(KeyEditor, RestoresEachKeyboardOfAPrinterByItself) {
  constexpr int keyOf60 = 58, keyOf24 = 23;
  KeyDesk desk("QLP120FX");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.showKeyboard(keys60);
  editor.assign(Normal, keyOf60, plu, "250");
  editor.save();
  editor.showKeyboard(keys24);
  editor.assign(Shift, keyOf24, openDrawer);
  editor.save();

  editor.showKeyboard(keys60);
  editor.assign(Normal, keyOf60, goodsReturn);
  editor.showKeyboard(keys24);
  editor.assign(Shift, keyOf24, goodsReturn);

  editor.restoreAndLoseChanges();
  EXPECT_EQ(editor.key(Shift, keyOf24)->text(), openDrawerCaption) << "has its saved function again";
  editor.showKeyboard(keys60);
  EXPECT_EQ(editor.key(Normal, keyOf60)->text(), goodsReturnCaption) << "only the 24 keys were restored";
  editor.restoreAndLoseChanges();
  EXPECT_EQ(editor.key(Normal, keyOf60)->text(), "Plu250");
}

// The user changes one of the 60 keys and one of the 24 keys, and then restores the 24 keys. He leaves the editor while
// it shows these. So the editor turns to the 60 keys before it asks whether their change may be lost.
TEST(KeyEditor, ShowsTheKeyboardOfAPrinterThatHasChangesWhenItAsksOnLeaving) {
  constexpr int keyOf60 = 58, keyOf24 = 23;  // any key would do
  KeyDesk desk("QLP120FX");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.showKeyboard(keys60);
  editor.assign(Normal, keyOf60, goodsReturn);
  editor.showKeyboard(keys24);
  editor.assign(Shift, keyOf24, goodsReturn);
  editor.restoreAndLoseChanges();  // of the 24 keys only

  editor.expectToBeAskedOnLeaving();
  EXPECT_TRUE(editor.window.groupControls[keys60].pageButton->isChecked());
  editor.showKeyboard(keys60);
  editor.restoreAndLoseChanges();
  editor.expectToLeaveUnasked();
}

TEST(KeyEditor, ShowsTheKeysOfAPrinterFromLeftToRight) {
  KeyDesk desk("QLP120FX");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.showKeyboard(keys24);
  EXPECT_LT(editor.key(Normal, 0)->x(), editor.key(Normal, 1)->x());
}

// A key of a department is to become that of a PLU, whose number the editor asks for. If the user gives no number in
// the end, the key keeps its department.
TEST(KeyEditor, AsksForANumberUntilItIsValidOrTheUserGivesUp) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.assign(Normal, 0, department, "7");
  const QLineEdit& function = *editor.controls().page->layerControls[Normal].functionEdit;
  constexpr auto givenUp = "";
  for (const auto& [lastAnswer, caption, functionName] :
       {std::tuple{givenUp, "R7", "Reparto"}, {"12", "Plu12", "PLU"}}) {
    SCOPED_TRACE(QString("the last answer is \"%1\"").arg(lastAnswer).toStdString());
    for (const char* refused : {"0", "1000", "1,5"}) {
      expectInput("(1 -", refused);
      expectBox("Scrivere un numero intero in questo intervallo : 1 - ");
    }
    expectInput("(1 -", lastAnswer);
    editor.chooseFunction(Normal, plu);
    EXPECT_EQ(editor.key(Normal, 0)->text(), caption);
    EXPECT_EQ(function.text(), functionName);
  }
}

TEST(KeyEditor, EmptiesAKey) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.assign(Normal, 0, department, "7");
  editor.assign(Normal, 0, noFunction);
  EXPECT_EQ(editor.key(Normal, 0)->text(), "");
  EXPECT_EQ(editor.controls().page->layerControls[Normal].functionEdit->text(), "Nessuna funzione");
  editor.save();
  EXPECT_EQ(desk.storedKey(Normal, 0), "0000") << "neither a number nor a function";
}

// The program's folder has a list of functions in Italian, which the user may change.
TEST(KeyEditor, NamesTheFunctionsInTheLanguageOfTheProgram) {
  KeyDesk desk("VELMORA 420", Language::German);
  desk.download();
  const QString file = desk.suite.program() + "/ElencoFunz18_42.ini";
  QStringList lines = platform::readLines(file);
  lines[cash] = "080 Barzahlung am Tresen";
  platform::deleteFile(file);
  platform::writeLines(file, lines);

  Editor editor(desk, Editor::OnFile);
  const GroupPage::LayerControls& controls = editor.controls().page->layerControls[Normal];
  EXPECT_EQ(lineOf(*controls.functionList, cancelReceipt)->text(), "097 Bonabbruch");
  EXPECT_EQ(lineOf(*controls.functionList, cash)->text(), lines[cash]) << "a wording of the user's own stays";
  editor.assign(Normal, 0, cancelReceipt);
  EXPECT_EQ(editor.key(Normal, 0)->text(), "Annul. Sctr") << "the register's abbreviation is Italian for everybody";
  EXPECT_EQ(controls.functionEdit->text(), "Bonabbruch");
}

TEST(KeyEditor, SavesTheCodeOfAFunctionThatHasAGermanName) {
  constexpr auto storedCancelReceipt = "0061";  // the function 97, in hexadecimal
  KeyDesk desk("VELMORA 420", Language::German);
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.assign(Normal, 0, cancelReceipt);
  editor.save();
  EXPECT_EQ(desk.storedKey(Normal, 0), storedCancelReceipt);
}

// This register has three function keys, 37 to 39, which can be programmed on the shift layer. The record of a key has
// its function on the normal layer, then that on the shift layer.
TEST(KeyEditor, ChangesOnlyTheShiftLayerOfAFunctionKeyOnTheSmallRegister) {
  constexpr int thirdFunctionKey = 2;  // from 0
  constexpr int recordOfKey39 = headerLength + 38 * recordLength, shiftLayerInRecord = 5;
  constexpr auto storedOpenDrawer = "0069";  // the function 105, in hexadecimal
  KeyDesk desk("VELMORA 120");
  desk.download();
  const QByteArray expected = desk.stored().replace(recordOfKey39 + shiftLayerInRecord, 4, storedOpenDrawer);
  Editor editor(desk, Editor::OnFile);
  editor.assign(Shift, thirdFunctionKey, openDrawer);
  editor.save();
  EXPECT_EQ(desk.stored().mid(headerLength), expected.mid(headerLength));
}

// What the editor offers for each keyboard that a printer may have. "Levels" are the permission levels of the keys.
QStringList offeredKeyboards(KeyDesk& desk) {
  const Editor editor(desk, Editor::OnFile);
  QStringList listed{"PC keyboard", "24 keys", "60 keys"};
  for (std::size_t keyboard = 0; const KeyboardWindow::GroupControls& controls : editor.window.groupControls) {
    QString& offer = listed[static_cast<qsizetype>(keyboard++)];
    offer += controls.pageButton->isHidden() ? " hidden" : controls.pageButton->isEnabled() ? "" : " disabled";
    offer += controls.saveButton->isEnabled() ? ", can be saved" : "";
    offer += controls.editLevelsButton->isEnabled() ? " with levels" : "";
  }
  return listed;
}

// This printer has no permission levels. Nothing else could be saved for a PC keyboard, whose functions are fixed.
TEST(KeyEditor, HidesTheKeyboardThatNoDownloadHasFound) {
  KeyDesk desk("QLP60F");
  desk.ecr.unplug60KeyKeyboard();
  desk.download();
  EXPECT_EQ(offeredKeyboards(desk), (QStringList{"PC keyboard", "24 keys, can be saved", "60 keys hidden"}));
}

TEST(KeyEditor, OffersTheKeyboardThatWasUnpluggedAfterADownload) {
  KeyDesk desk("QLP60F");
  desk.download();
  desk.ecr.unplug60KeyKeyboard();
  desk.download();
  EXPECT_EQ(offeredKeyboards(desk), (QStringList{"PC keyboard", "24 keys, can be saved", "60 keys, can be saved"}));
}

// This printer has permission levels, which say who may use a key. It refuses those of a keyboard that it lacks.
TEST(KeyEditor, DisablesOnlyTheKeyboardThatAPrinterWithLevelsLacks) {
  KeyDesk desk("QLP120FX");
  desk.ecr.unplug60KeyKeyboard();
  desk.download();
  EXPECT_EQ(offeredKeyboards(desk), (QStringList{"PC keyboard, can be saved with levels",
                                                 "24 keys, can be saved with levels", "60 keys disabled"}));
}

// The file with the keys, Descr.TAS, comes with the first download. Every printer has the 24 keys, so they are shown
// even without it. The 60 keys are an accessory.
TEST(KeyEditor, OffersNoKeysOfAPrinterBeforeTheFirstDownload) {
  for (const char* model : {"QLP60F", "QLP120FX"}) {
    KeyDesk desk(model);
    EXPECT_EQ(offeredKeyboards(desk), (QStringList{"PC keyboard", "24 keys disabled", "60 keys hidden"})) << model;
  }
}

// In the editor of a configuration, the first key has got another function, which is not saved yet.
class UnsavedKeyEdit : public ::testing::Test {
 protected:
  UnsavedKeyEdit() { editor.assign(Normal, 0, goodsReturn); }

  void expectEditIsStillShown() { EXPECT_EQ(editor.key(Normal, 0)->text(), goodsReturnCaption); }

  KeyDesk desk{"VELMORA 420"};
  Editor editor{withKeysOfRegister(desk), Editor::OnFile};

 private:
  static KeyDesk& withKeysOfRegister(KeyDesk& emptyDesk) {
    emptyDesk.download();
    return emptyDesk;
  }
};

#ifdef Q_OS_UNIX
// A key has got another function, which is not saved yet.
TEST_F(UnsavedKeyEdit, ChangesNothingInTheFileIfTheDiskIsFull) {
  constexpr auto savingFailed = "INSERISCIDATITASTIERAINFILE : ";  // names the routine
  const QByteArray before = desk.stored();
  // Permissions would not stop the administrator; no room for a file stops everybody.
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit tight{1000, usual.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  expectBox(savingFailed);
  setrlimit(RLIMIT_FSIZE, &tight);
  click(editor.controls().saveButton);
  setrlimit(RLIMIT_FSIZE, &usual);
  EXPECT_EQ(desk.stored(), before);
  editor.expectToBeAskedOnLeaving();
}
#endif

constexpr int withinTheKeys = 700, withinTheLevels = 1100;  // lengths of a file that is cut off

// A key has got another function, which is not saved yet. A file that is cut off can neither be written to nor be read
// again, so the function stays.
TEST_F(UnsavedKeyEdit, StaysInTheEditorWhileTheFileIsCutOff) {
  const QByteArray whole = desk.stored();
  for (const auto& [where, length] :
       {std::pair{"cut off within the keys", withinTheKeys}, {"cut off within the levels", withinTheLevels}}) {
    SCOPED_TRACE(where);
    const QByteArray cutOff = whole.left(length);
    desk.store(cutOff);

    expectBox(fileIncomplete);
    click(editor.controls().saveButton);
    EXPECT_EQ(desk.stored(), cutOff) << "after saving";

    expectBox(dropChanges, Reply::Yes);  // may the change be lost?
    expectBox(fileIncomplete);
    click(editor.controls().restoreButton);
    EXPECT_EQ(desk.stored(), cutOff) << "after restoring";
    expectEditIsStillShown();
  }
}

// A key has got another function, which is not saved yet. Descr.TAS has the keys, so they cannot be read again without
// that file.
TEST_F(UnsavedKeyEdit, StaysInTheEditorWhileTheFileIsMissing) {
  platform::deleteFile(desk.file("Descr.TAS"));
  expectBox(dropChanges, Reply::Yes);
  expectBox("manca il file Tastiera");
  click(editor.controls().restoreButton);
  EXPECT_TRUE(editor.controls().saveButton->isEnabled());
  EXPECT_TRUE(editor.key(Normal, 0)->isEnabled());
  expectEditIsStillShown();
}

// A key has got another function, which cannot be saved.
TEST_F(UnsavedKeyEdit, CanBeDroppedOnLeavingWhileTheFileIsCutOff) {
  desk.store(desk.stored().left(withinTheLevels));
  expectBox(leaveAnyway, Reply::No);
  editor.window.exitAction->trigger();
  EXPECT_TRUE(editor.window.isVisible());

  expectBox(leaveAnyway, Reply::Yes);
  editor.window.close();
  EXPECT_FALSE(editor.window.isVisible());
}

TEST(KeyEditor, EditsNoKeysOfAFileThatIsCutOff) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  desk.store(desk.stored().left(withinTheLevels));
  expectBox(fileIncomplete);
  Editor editor(desk, Editor::OnFile);
  EXPECT_FALSE(editor.controls().saveButton->isEnabled());
  EXPECT_FALSE(editor.key(Normal, 0)->isEnabled());
}

TEST(KeyEditor, EditsNoKeysThatItCouldNotRead) {
  const struct {
    const char* what;
    Fault fault;
    const char* message;
  } cases[] = {
      {"the register refuses to tell which keys are enabled",
       {.kind = Kind::Refuse, .command = commandTo("read shift states"), .value = 7},
       "Tasti non letti dall'ECR, codice : 7"},
      {"the functions cannot be read, not even when the command is repeated",
       {.kind = Kind::Garble, .command = commandTo("read shift functions"), .times = 2},
       "codice : 998"},
  };
  KeyDesk desk("VELMORA 180");
  for (const auto& [what, fault, message] : cases) {
    SCOPED_TRACE(what);
    desk.ecr.inject(fault);
    expectBox(message);
    Editor editor(desk, Editor::OnRegister);
    EXPECT_FALSE(editor.controls().saveButton->isEnabled());
    EXPECT_FALSE(editor.key(Normal, 0)->isEnabled());
  }
}

// The register refuses to tell the permission levels, which say who may use a key. Then all keys count as changed, so
// the editor sends everything that it has: only the functions.
TEST(KeyEditor, SendsNoLevelsThatItCouldNotRead) {
  KeyDesk desk("VELMORA 180");
  desk.ecr.inject({Kind::Refuse, commandTo("read shift levels")});
  Editor editor(desk, Editor::OnRegister);
  EXPECT_FALSE(editor.controls().editLevelsButton->isEnabled());
  editor.markAllChanged();
  desk.ecr.forgetCommands();
  click(editor.controls().saveButton);
  EXPECT_EQ(desk.takeCommands(), (QStringList{"write normal functions 1-42", "write shift functions 1-42"}));
}

// A register whose reports are pending may be read but not changed. session.isViewOnly notes this.
TEST(KeyEditor, SendsNothingToAViewOnlyRegister) {
  KeyDesk desk("VELMORA 180");
  desk.session.isViewOnly = true;
  EXPECT_FALSE(Editor(desk, Editor::OnRegister).controls().saveButton->isEnabled());
}

TEST(KeyEditor, EditsNoKeysWithoutTheListOfFunctions) {
  KeyDesk desk("VELMORA 180");
  platform::deleteFile(desk.suite.program() + "/ElencoFunz18_42.ini");
  expectBox("Errore : 53");  // file not found
  EXPECT_FALSE(Editor(desk, Editor::OnRegister).key(Normal, 0)->isEnabled());
}

// Sends all keys of one keyboard. The commands come back without the levels that they carry.
QStringList sendAll(KeyDesk& desk, Editor& editor, std::size_t keyboard) {
  editor.showKeyboard(keyboard);
  editor.markAllChanged();
  desk.ecr.forgetCommands();
  click(editor.controls().saveButton);
  return desk.takeCommands().replaceInStrings(QRegularExpression(" [0-3]{24,}$"), "");
}

// A printer numbers its 24 keys from 221 to 244, its 60 keys from 281 to 340 and those of a PC keyboard from 1 to 105.
// The PC keyboard is selected again for its shift layer.
TEST(KeyEditor, SelectsEachKeyboardOfAPrinterBeforeItReadsTheLevels) {
  KeyDesk desk("QLP120FX");
  const Editor editor(desk, Editor::OnRegister);
  constexpr int functionCommands = 12;  // come first
  EXPECT_EQ(desk.takeCommands().mid(functionCommands),
            (QStringList{"select 24 keys", "read normal levels 221-244", "read shift levels 221-244", "select 60 keys",
                         "read normal levels 281-340", "read shift levels 281-340", "select PC keyboard",
                         "read normal levels 1-105", "select PC keyboard", "read shift levels 1-105"}));
}

// The box has a result code for each layer: 0 for the normal one, which the printer accepts, and 5 for the shift layer.
TEST(KeyEditor, TellsWhichLayerAPrinterRefuses) {
  constexpr int refusal = 5;
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  desk.ecr.inject({Kind::Refuse, commandTo("write shift functions"), refusal});
  expectBox("N :0      S :5 ");
  sendAll(desk, editor, keys24);
  EXPECT_TRUE(shownBoxes().last().endsWith("S :5 ")) << "there are no other codes";
  EXPECT_EQ(editor.lampColour(), red);
}

// The printer numbers its 60 keys from 281 to 340. Their functions are sent in two halves of each layer, then the
// permission levels.
TEST(KeyEditor, SelectsAKeyboardOfAPrinterAgainBeforeItSendsTheLevels) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  EXPECT_EQ(sendAll(desk, editor, keys60),
            (QStringList{"select 60 keys", "write normal functions 281-310", "write normal functions 311-340",
                         "write shift functions 281-310", "write shift functions 311-340", "select 60 keys",
                         "write normal levels 281-340", "write shift levels 281-340"}));
}

// sendAll() sends the functions of all keys, and then their permission levels.
TEST(KeyEditor, TellsThatAPrinterRefusesTheLevels) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  desk.ecr.inject({Kind::Refuse, commandTo("write normal levels")});
  expectBox("Livelli di permesso");
  sendAll(desk, editor, keys60);
  EXPECT_EQ(editor.lampColour(), red);
}

// sendAll() sends the functions of all keys, and then their permission levels. The printer refuses these levels once.
TEST(KeyEditor, TurnsTheRedLampGreenWithTheNextSuccessfulSending) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  desk.ecr.inject({Kind::Refuse, commandTo("write normal levels")});
  expectBox("Livelli di permesso");
  sendAll(desk, editor, keys60);
  ASSERT_EQ(editor.lampColour(), red);
  sendAll(desk, editor, keys60);
  EXPECT_EQ(editor.lampColour(), green);
}

// The program selects a keyboard before it sends the keys. The printer refuses to select the 60 keys, which are gone,
// so none is sent.
TEST(KeyEditor, SendsNoKeysToAKeyboardThatWasUnplugged) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  desk.ecr.unplug60KeyKeyboard();
  expectBox("Tastiera a 60 tasti non disponibile");
  EXPECT_EQ(sendAll(desk, editor, keys60), QStringList{"select 60 keys"});
  EXPECT_EQ(editor.lampColour(), red);
}

// If an answer cannot be read, the program asks once more. If the second answer cannot be read either, the printer
// counts as silent. Of a PC keyboard only the permission levels are sent, as its functions are fixed.
TEST(KeyEditor, TellsThatAPrinterDoesNotAnswerForTheLevels) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  desk.ecr.inject({.kind = Kind::Garble, .command = commandTo("write shift levels"), .times = 2});
  expectBox(noAnswer);
  sendAll(desk, editor, pcKeyboard);
  EXPECT_EQ(editor.lampColour(), red);
}

// The program repeats a command once if the answer cannot be read. Of a PC keyboard, which it selects for each layer,
// only the permission levels are sent.
TEST(KeyEditor, SendsLevelsOnceMoreIfAPrinterDoesNotAnswer) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  desk.ecr.inject({.kind = Kind::Garble, .command = commandTo("write shift levels"), .times = 2});
  expectBox(noAnswer);
  EXPECT_EQ(sendAll(desk, editor, pcKeyboard),
            (QStringList{"select PC keyboard", "write normal levels 1-105", "select PC keyboard",
                         "write shift levels 1-105", "write shift levels 1-105"}));
}

// The printer refuses the permission levels, or its answers to two attempts cannot be read. The trace file names the
// layer, N or S, and then the send button of the keyboard.
TEST(KeyEditor, TracesWhichLevelsAPrinterDidNotAccept) {
  const struct {
    std::size_t keyboard;
    Fault fault;
    const char* message;
    const char* traced;
  } cases[] = {
      {keys60,
       {.kind = Kind::Refuse, .command = commandTo("write normal levels")},
       "Livelli di permesso",
       " (N) (Command15_Click)."},
      {pcKeyboard,
       {.kind = Kind::Garble, .command = commandTo("write shift levels"), .times = 2},
       noAnswer,
       " (S) (Command25_Click)."},
  };
  for (const auto& [keyboard, fault, message, traced] : cases) {
    KeyDesk desk("QLP120FX");
    Editor editor(desk, Editor::OnRegister);
    desk.ecr.inject(fault);
    expectBox(message);
    sendAll(desk, editor, keyboard);
    EXPECT_TRUE(desk.trace().contains(traced)) << traced;
  }
}

TEST(KeyEditor, DisablesAKeyboardThatThePrinterLacks) {
  KeyDesk desk("QLP120FX");
  desk.ecr.unplug60KeyKeyboard();
  Editor editor(desk, Editor::OnRegister);
  EXPECT_TRUE(editor.window.groupControls[keys60].pageButton->isVisible());
  EXPECT_FALSE(editor.window.groupControls[keys60].pageButton->isEnabled());
}

// Of a PC keyboard only the permission levels can be sent. The printer may refuse to tell them, or only those of the
// keyboard that it lacks.
TEST(KeyEditor, SendsAPcKeyboardOnlyIfItHasReadItsLevels) {
  for (const bool isRefused : {false, true}) {
    KeyDesk desk("QLP120FX");
    desk.ecr.unplug60KeyKeyboard();
    if (isRefused)
      desk.ecr.inject({Kind::Refuse, commandTo("read shift levels", 1)});
    Editor editor(desk, Editor::OnRegister);
    EXPECT_EQ(editor.window.groupControls[pcKeyboard].saveButton->isEnabled(), !isRefused);
  }
}

TEST(KeyLevels, NameInAToolTipTheFunctionOfEachKey) {
  constexpr std::size_t onlyKeyboard = 0;
  for (const auto& [model, keyboard] :
       {std::pair{"VELMORA 420", onlyKeyboard}, {"QLP120FX", keys24}, {"QLP120FX", keys60}}) {
    KeyDesk desk(model);
    desk.download();
    Editor editor(desk, Editor::OnFile);
    editor.showKeyboard(keyboard);
    const KeyTable& table = *editor.controls().table;
    SCOPED_TRACE(QString("%1, %2 keys").arg(model).arg(table.group->keyCount).toStdString());
    editor.inLevelsWindow([&table](KeyLevelsWindow& levels) {
      for (const Layer layer : bothLayers) {
        SCOPED_TRACE(layer == Normal ? "normal layer" : "shift layer");
        click(levels.layerButtons[layer]);
        EXPECT_FALSE(levels.levelButtons[0]->toolTip().isEmpty());
        for (std::size_t key = 0; key < levels.levelButtons.size(); ++key)
          EXPECT_EQ(levels.levelButtons[key]->toolTip(), table.keys[layer][key].text.trimmed()) << "key " << key;
      }
    });
  }
}

// On a printer, the functions of a PC keyboard are fixed. The print-screen key begins the code of a PLU.
TEST(KeyLevels, NameInAToolTipTheFixedFunctionOfAPcKeyboardsKey) {
  constexpr int printScreenKey = 13;
  KeyDesk desk("QLP120FX");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.showKeyboard(pcKeyboard);
  editor.inLevelsWindow(
      [](KeyLevelsWindow& levels) { EXPECT_EQ(levels.levelButtons[printScreenKey]->toolTip(), "Codice PLU"); });
}

// A click raises the level of a key from 0 to 1 or from 1 to 2, and sets 2 back to 0. On a new register, the first key
// has level 2.
TEST(KeyLevels, GoRoundWithEachClickOnAKey) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.inLevelsWindow([](KeyLevelsWindow& levels) {
    QPushButton& firstKey = *levels.levelButtons[0];
    for (const char* level : {"0", "1", "2", "0"}) {
      click(&firstKey);
      EXPECT_EQ(firstKey.text(), level);
    }
    QTest::mouseDClick(levels.windowHandle(), Qt::LeftButton, {}, firstKey.mapTo(&levels, firstKey.rect().center()));
    EXPECT_EQ(firstKey.text(), "2") << "two quick clicks are two levels";
  });
}

// The last click was on a key, or on a button that changes all of them.
TEST(KeyLevels, AreConfirmedByEnter) {
  for (const bool changesAll : {false, true}) {
    KeyDesk desk("VELMORA 420");
    desk.download();
    Editor editor(desk, Editor::OnFile);
    editor.inLevelsWindow([changesAll](KeyLevelsWindow& levels) {
      EXPECT_TRUE(QTest::qWaitForWindowActive(&levels));
      click(changesAll ? levels.allToSupervisorButton : levels.levelButtons[0]);
      QTest::keyClick(levels.focusWidget(), Qt::Key_Return);
      EXPECT_FALSE(levels.isVisible());
    });
    EXPECT_EQ(editor.controls().table->levels[Normal][0], Supervisor);
  }
}

// Like the keys themselves, their levels begin on the right.
TEST(KeyLevels, AreShownWhereTheKeysLieOnTheKeyboard) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.inLevelsWindow([](KeyLevelsWindow& levels) {
    EXPECT_EQ(std::ranges::count_if(levels.levelButtons, &QWidget::isVisible), 81);  // 96 places, 15 without a key
    EXPECT_GT(levels.levelButtons[0]->x(), levels.levelButtons[1]->x());
  });
}

TEST(KeyLevels, ChangeOnlyWhenConfirmed) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  const KeyTable& table = *editor.controls().table;
  const ByLayer<QString> before = table.levels;
  editor.inLevelsWindow([](KeyLevelsWindow& levels) {
    click(levels.levelButtons[0]);
    expectBox(leaveAnyway, Reply::No);
    click(levels.exitButton);
    EXPECT_TRUE(levels.isVisible());
    expectBox(leaveAnyway, Reply::Yes);
    click(levels.exitButton);
  });
  EXPECT_EQ(table.levels, before);
  EXPECT_FALSE(table.isChanged());
}

// On a new register, every key is either for operators or for nobody.
TEST(KeyLevels, ChangeForAllKeysOfALayerButThoseThatNobodyMayUse) {
  constexpr int keyForNobody = 21;
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  const KeyTable& table = *editor.controls().table;
  const ByLayer<QString> before = table.levels;
  editor.inLevelsWindow([](KeyLevelsWindow& levels) {
    EXPECT_FALSE(levels.levelButtons[keyForNobody]->isEnabled());
    click(levels.allToSupervisorButton);
    click(levels.layerButtons[Shift]);
    click(levels.allToCashierButton);
    click(levels.layerButtons[Normal]);
    click(levels.confirmButton);
  });
  EXPECT_EQ(table.levels[Normal], QString(before[Normal]).replace(Operator, Supervisor));
  EXPECT_EQ(table.levels[Shift], QString(before[Shift]).replace(Operator, Cashier));
  editor.expectToBeAskedOnLeaving();
}

void expectNoTextIsCutOffOrCovered(const GroupPage& page) {
  for (const GroupPage::LayerControls& layer : page.layerControls) {
    for (const KeyButton* key : layer.keyButtons)
      EXPECT_TRUE(key->showsWholeCaption()) << key->text().toStdString();
  }
  if (page.legendPicture == nullptr)
    return;
  for (const QLabel* legend : page.legendPicture->labels)
    for (const QLabel* other : page.legendPicture->labels)
      EXPECT_TRUE(legend == other || !legend->geometry().intersects(other->geometry())) << legend->text().toStdString();
}

class KeyPictures : public ::testing::TestWithParam<Language> {};
INSTANTIATE_TEST_SUITE_P(Languages, KeyPictures, ::testing::ValuesIn(common::languages),
                         [](const auto& language) { return common::languageCode(language.param).toStdString(); });

// Gives a key of each layer one of the longest captions.
void assignLongCaptions(Editor& editor) {
  for (const Layer layer : editor.controls().table->group->editableLayers() | std::views::reverse)
    editor.assign(layer, 2, layer == Normal ? alphanumericCode : ordinaryInvoice);
}

// Pictures each keyboard, and the window with the permission levels of its keys. Only a PC keyboard, whose functions
// are fixed, is drawn with a legend.
TEST_P(KeyPictures, ShowEveryKeyboardAndItsLevels) {
  const QString language = common::languageCode(GetParam());
  const struct {
    QString model;
    Editor::Mode mode;
    std::size_t keyboard = 0;  // of a printer
  } cases[] = {
      {"VELMORA 420", Editor::OnRegister},        {"VELMORA 180", Editor::OnFile},
      {"VELMORA DART", Editor::OnFile},           {"VELMORA 120", Editor::OnFile},
      {"QLP60F", Editor::OnRegister, pcKeyboard}, {"QLP120FX", Editor::OnFile, pcKeyboard},
      {"QLP120FX", Editor::OnFile, keys24},       {"QLP120FX", Editor::OnFile, keys60},
  };
  for (const auto& each : cases) {
    KeyDesk desk(each.model, GetParam());
    desk.download();
    Editor editor(desk, each.mode);
    editor.showKeyboard(each.keyboard);
    const KeyTable& table = *editor.controls().table;
    const QString name = each.model.section(u' ', -1).toLower() + '-' + QString::number(table.group->keyCount);
    SCOPED_TRACE(name.toStdString());

    assignLongCaptions(editor);
    QCoreApplication::processEvents();
    expectNoTextIsCutOffOrCovered(*editor.controls().page);
    const bool isDrawnWithLegend = editor.controls().page->legendPicture != nullptr;
    EXPECT_EQ(isDrawnWithLegend, !table.group->hasProgrammableKeys());
    savePicture(editor.window, "keyboard-" + name, language);
    if (table.hasPermissionLevels())
      editor.inLevelsWindow([&](KeyLevelsWindow& levels) { savePicture(levels, "keylevels-" + name, language); });
  }
}

// On most printers, 28 keys of a PC keyboard have a function. The QLP120FX has five more: prices 3 and 4, operator,
// chip card and currency.
TEST_P(KeyPictures, LabelTheKeysOfAPcKeyboardThatHaveAFunction) {
  for (const auto& [printer, keysWithFunction] : {std::pair{"QLP60F", 28}, {"QLP120FX", 33}}) {
    KeyDesk desk(printer, GetParam());
    Editor editor(desk, Editor::OnFile);
    editor.showKeyboard(pcKeyboard);
    QStringList labels;
    for (const QLabel* label : editor.controls().page->legendPicture->labels)
      labels += label->text();
    EXPECT_EQ(labels.size(), keysWithFunction) << printer << " labels these: " << labels.join(", ").toStdString();
  }
}

}  // namespace

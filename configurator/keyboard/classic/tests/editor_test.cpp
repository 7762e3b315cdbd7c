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
constexpr auto goOn = "Continuare";
constexpr auto fileIncomplete = "incompleto";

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

  KeyboardWindow::Variant& variant() { return window.variants[index_]; }
  void showKeyboard(std::size_t index) {
    index_ = index;
    if (variant().choice != nullptr)  // there is more than one
      click(variant().choice);
    QCoreApplication::processEvents();
  }
  KeyButton* key(Layer layer, int index) { return variant().page->layers[layer].keys[index]; }

  void chooseFunction(Layer layer, int function) {
    QListWidget* const list = variant().page->layers[layer].functions;
    const QListWidgetItem* const line = lineOf(*list, function);
    list->scrollToItem(line);
    const QPoint place = list->visualItemRect(line).topLeft() + QPoint(5, 5);
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, place);
    QTest::mouseDClick(list->viewport(), Qt::LeftButton, {}, place);
  }
  void assign(Layer layer, int index, int function, const QString& number = {}) {
    if (QRadioButton* const option = variant().page->layerChoices[layer])
      click(option);
    click(key(layer, index));
    if (!number.isEmpty())
      expectInput("(1 -", number);
    chooseFunction(layer, function);
  }

  void inLevelsWindow(const std::function<void(KeyLevelsWindow&)>& work) {
    ASSERT_TRUE(variant().editLevels->isEnabled());
    QTimer::singleShot(0, &window, [&] {
      KeyLevelsWindow* const levels = window.findChild<KeyLevelsWindow*>();
      work(*levels);
      levels->close();
    });
    click(variant().editLevels);
  }
  void save() {  // in the configuration
    expectBox(session_.texts[words::dataSaved]);
    click(variant().save);
  }
  void send() { click(variant().save); }  // to the register
  void restoreAndLoseChanges() {
    expectBox(goOn, Reply::Yes);
    click(variant().restore);
  }
  // With one click, as the keys of a new register are for operators.
  void reserveForSupervisor(Layer layer, int index) {
    inLevelsWindow([&](KeyLevelsWindow& levels) {
      click(levels.layerChoices[layer]);
      click(levels.keyLevels[index]);
      click(levels.confirm);
    });
  }

  // As though the register held something else under every key.
  void markAllChanged() {
    KeyMap& stored = variant().table->stored;
    for (Keys& keys : stored.keys)
      for (Key& key : keys)
        key.function = -1;
    for (QString& levels : stored.levels)
      levels.fill(u'?');
  }

  QColor lampColour() { return variant().resultLamp->isVisible() ? variant().resultLamp->colour() : QColor(); }
  void expectToBeAskedOnLeaving() {
    expectBox(leaveAnyway, Reply::No);
    window.exit->trigger();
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
    EXPECT_EQ(levels.keyLevels[90]->text(), "2");
    click(levels.layerChoices[Shift]);
    EXPECT_EQ(levels.keyLevels[90]->text(), "0");
  });
}

TEST(KeyEditor, ReadsAllKeysOfTheRegisterWhenItOpens) {
  KeyDesk desk("VELMORA 420");
  const Editor editor(desk, Editor::OnRegister);
  EXPECT_EQ(desk.takeCommands(),
            (QStringList{"read normal states 1-96", "read normal functions 1-48", "read normal functions 49-96",
                         "read shift states 1-96", "read shift functions 1-48", "read shift functions 49-96",
                         "read normal levels 1-96", "read shift levels 1-96"}));
}

TEST(KeyEditor, FindsOnTheRegisterWhatItSent) {
  KeyDesk desk("VELMORA 420");
  {
    Editor editor(desk, Editor::OnRegister);
    changeBothLayersAndALevel(editor);
    editor.send();
    EXPECT_EQ(editor.lampColour(), green);
    EXPECT_TRUE(desk.session.hasSent);
    EXPECT_EQ(desk.keysOnRegister(Shift, 92, 1), "0C71") << "department 12, which is one of the changes";
  }
  Editor again(desk, Editor::OnRegister);
  expectBothLayersAndTheLevelChanged(again);
}

TEST(KeyEditor, SendsOnlyTheHalfOfALayerThatChanged) {
  KeyDesk desk("VELMORA 420");
  Editor editor(desk, Editor::OnRegister);
  changeBothLayersAndALevel(editor);
  editor.send();

  editor.assign(Shift, 0, goodsReturn);
  EXPECT_EQ(editor.lampColour(), QColor()) << "the green lamp was about what had been sent before";
  editor.expectToBeAskedOnLeaving();
  desk.ecr.forgetCommands();
  editor.send();
  EXPECT_EQ(desk.takeCommands(), QStringList{"write shift functions 1-48"});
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

// ConfInfo.DAT has the stamps of all files that belong to a configuration. Saving the keys keeps the stamp of their
// file.
TEST(KeyEditor, LeavesTheConfigurationValidAndNotesTheChangeInItsHistory) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  const QByteArray validity = platform::readFile(desk.file("ConfInfo.DAT"));
  Editor editor(desk, Editor::OnFile);
  editor.assign(Normal, 0, goodsReturn);
  editor.save();
  EXPECT_EQ(platform::readFile(desk.file("ConfInfo.DAT")), validity);
  EXPECT_TRUE(platform::readFile(desk.file("Storico.txt")).contains("Modifica   (TAS)"));
}

TEST(KeyEditor, SavesAConfigurationThatCanBeLoadedIntoTheRegister) {
  KeyDesk desk("VELMORA 420");
  ASSERT_EQ(downloadConfiguration(desk.session, databasesAndKeyboard, desk.report), 0);
  desk.session.link().close();
  ASSERT_EQ(checkConfigurationOrShowError(desk.session), 0);
  {
    Editor editor(desk, Editor::OnFile);
    changeBothLayersAndALevel(editor);
    editor.save();
  }
  EXPECT_EQ(checkConfigurationOrShowError(desk.session), 0);

  const auto keyRecords = [&desk] { return desk.stored().mid(headerLength, 96 * recordLength); };
  const QByteArray saved = keyRecords();
  desk.linkTo(desk.ecr);
  ASSERT_EQ(uploadConfiguration(desk.session, {Group::Keyboard}, desk.report), 0);
  desk.openNewConfiguration("Copia");
  ASSERT_EQ(desk.download(), Outcome::done());
  EXPECT_EQ(keyRecords(), saved);
}

TEST(KeyEditor, KnowsTheCurrenciesThatTheConfigurationHas) {
  constexpr int currenciesOfTheRegister = 6;
  KeyDesk desk("VELMORA 420");
  ASSERT_EQ(downloadConfiguration(desk.session, databasesAndKeyboard, desk.report), 0);
  desk.session.link().close();
  desk.session.limits = {};  // so that only the configuration can tell
  ASSERT_EQ(checkConfigurationOrShowError(desk.session), 0);
  EXPECT_EQ(desk.session.limits.currencies, currenciesOfTheRegister);
}

// Descr.TAS has a character for the level of each key, and the register tells a blank for a key that has none.
TEST(KeyEditor, ChangesNoLevelButTheOneThatWasEdited) {
  constexpr int normalLayer = 1, firstWithoutLevel = 7, keysWithoutLevel = 10, editedKey = 90;
  constexpr qsizetype levelsOffset = headerLength + 96 * recordLength;
  KeyDesk desk("VELMORA 420");
  desk.ecr.memory().keys.write(simulator::Keys::Level, normalLayer, firstWithoutLevel, keysWithoutLevel,
                               QString(keysWithoutLevel, u' '));
  desk.download();
  QByteArray expected = desk.stored().mid(levelsOffset);
  Editor editor(desk, Editor::OnFile);
  editor.reserveForSupervisor(Normal, editedKey);
  editor.save();
  expected[editedKey] = Supervisor.toLatin1();
  EXPECT_EQ(desk.stored().mid(levelsOffset), expected);
}

TEST(KeyEditor, ShowsWhichKeysTheRegisterHasDisabled) {
  constexpr int disabled = 3;
  constexpr int neverDisabled[] = {4, 5};  // whatever the register says
  KeyDesk desk("VELMORA 240");
  desk.download();
  for (const int key : {disabled, neverDisabled[0], neverDisabled[1]})
    desk.disableInFileOnBothLayers(key);
  Editor editor(desk, Editor::OnFile);
  for (const Layer layer : bothLayers) {
    EXPECT_FALSE(editor.key(layer, disabled)->isEnabled());
    for (const int key : neverDisabled)
      EXPECT_TRUE(editor.key(layer, key)->isEnabled());
  }
}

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
  EXPECT_FALSE(editor.variant().editLevels->isEnabled());
}

TEST(KeyEditor, ScrollsToTheFunctionThatAnArrowKeyReaches) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  QListWidget& list = *editor.variant().page->layers[Normal].functions;
  for (const Qt::Key step : {Qt::Key_Home, Qt::Key_End, Qt::Key_Up, Qt::Key_PageUp, Qt::Key_Down, Qt::Key_PageDown}) {
    const QListWidgetItem* const before = list.currentItem();
    QTest::keyClick(&list, step);
    EXPECT_NE(list.currentItem(), before) << step;
    EXPECT_FALSE(list.visualItemRect(list.currentItem()).isEmpty()) << step;
  }
}

TEST(KeyEditor, KeepsASelectedKeyForEachLayer) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  GroupPage& page = *editor.variant().page;
  click(editor.key(Normal, 4));
  editor.chooseFunction(Normal, separator);  // which does nothing
  click(page.layerChoices[Shift]);
  EXPECT_EQ(page.layers[Shift].function->text(), "");
  expectBox("Scegliere prima un tasto");
  editor.chooseFunction(Shift, goodsReturn);
  click(page.layerChoices[Normal]);
  EXPECT_EQ(page.layers[Normal].function->text(), "Storno") << "the function of the selected key";
  editor.expectToLeaveUnasked();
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

// The three keyboards are edited together. Each save must write only the records of its own keyboard.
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

TEST(KeyEditor, RestoresEachKeyboardOfAPrinterByItself) {
  KeyDesk desk("QLP120FX");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.showKeyboard(keys60);
  editor.assign(Normal, 58, plu, "250");
  editor.save();
  editor.showKeyboard(keys24);
  editor.assign(Shift, 23, openDrawer);
  editor.save();

  editor.showKeyboard(keys60);
  editor.assign(Normal, 58, goodsReturn);
  editor.showKeyboard(keys24);
  editor.assign(Shift, 23, goodsReturn);

  editor.restoreAndLoseChanges();
  EXPECT_EQ(editor.key(Shift, 23)->text(), openDrawerCaption);
  editor.showKeyboard(keys60);
  EXPECT_EQ(editor.key(Normal, 58)->text(), goodsReturnCaption) << "the other keyboard was not restored";
  editor.restoreAndLoseChanges();
  EXPECT_EQ(editor.key(Normal, 58)->text(), "Plu250");
}

TEST(KeyEditor, ShowsTheKeyboardOfAPrinterThatHasChangesWhenItAsksOnLeaving) {
  KeyDesk desk("QLP120FX");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.showKeyboard(keys60);
  editor.assign(Normal, 58, goodsReturn);
  editor.showKeyboard(keys24);
  editor.assign(Shift, 23, goodsReturn);
  editor.restoreAndLoseChanges();

  editor.expectToBeAskedOnLeaving();
  EXPECT_TRUE(editor.window.variants[keys60].choice->isChecked());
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

TEST(KeyEditor, AsksAgainForANumberThatItRefuses) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.assign(Normal, 0, department, "7");
  const QLineEdit& function = *editor.variant().page->layers[Normal].function;
  constexpr auto givenUp = "";
  for (const auto& [lastAnswer, caption, functionName] :
       {std::tuple{givenUp, "R7", "Reparto"}, {"12", "Plu12", "PLU"}}) {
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
  EXPECT_EQ(editor.variant().page->layers[Normal].function->text(), "Nessuna funzione");
  editor.save();
  EXPECT_EQ(desk.storedKey(Normal, 0), "0000");
}

TEST(KeyEditor, NamesTheFunctionsInTheLanguageOfTheProgram) {
  KeyDesk desk("VELMORA 420", Language::German);
  desk.download();
  const QString file = desk.suite.program() + "/ElencoFunz18_42.ini";
  QStringList lines = platform::readLines(file);
  lines[cash] = "080 Barzahlung am Tresen";
  platform::deleteFile(file);
  platform::writeLines(file, lines);

  Editor editor(desk, Editor::OnFile);
  const GroupPage::LayerControls& controls = editor.variant().page->layers[Normal];
  EXPECT_EQ(lineOf(*controls.functions, cancelReceipt)->text(), "097 Bonabbruch");
  EXPECT_EQ(lineOf(*controls.functions, cash)->text(), lines[cash]) << "a wording of the user's own stays";
  editor.assign(Normal, 0, cancelReceipt);
  EXPECT_EQ(editor.key(Normal, 0)->text(), "Annul. Sctr") << "the register's abbreviation is Italian for everybody";
  EXPECT_EQ(controls.function->text(), "Bonabbruch");
  editor.save();
  EXPECT_EQ(desk.storedKey(Normal, 0), "0061");  // cancelReceipt, hexadecimal
}

TEST(KeyEditor, ChangesOnlyTheShiftLayerOfAFunctionKeyOnTheSmallRegister) {
  constexpr int shiftLayerOfKey39 = headerLength + 38 * recordLength + 5;
  KeyDesk desk("VELMORA 120");
  desk.download();
  const QByteArray expected = desk.stored().replace(shiftLayerOfKey39, 4, "0069");  // openDrawer, hexadecimal
  Editor editor(desk, Editor::OnFile);
  editor.assign(Shift, 2, openDrawer);  // the third of the function keys 37 to 39
  editor.save();
  EXPECT_EQ(desk.stored().mid(headerLength), expected.mid(headerLength));
}

// What the editor offers for each keyboard that a printer may have. "Levels" are the permission levels of the keys.
QStringList offeredKeyboards(KeyDesk& desk) {
  const Editor editor(desk, Editor::OnFile);
  QStringList listed{"PC keyboard", "24 keys", "60 keys"};
  for (std::size_t keyboard = 0; const KeyboardWindow::Variant& variant : editor.window.variants) {
    QString& offer = listed[static_cast<qsizetype>(keyboard++)];
    offer += variant.choice->isHidden() ? " hidden" : variant.choice->isEnabled() ? "" : " disabled";
    offer += variant.save->isEnabled() ? ", can be saved" : "";
    offer += variant.editLevels->isEnabled() ? " with levels" : "";
  }
  return listed;
}

// This printer has no permission levels. Nothing else could be saved for a PC keyboard, whose functions are fixed.
TEST(KeyEditor, HidesTheKeyboardThatWasUnpluggedDuringTheDownload) {
  KeyDesk desk("QLP60F");
  desk.download();
  EXPECT_EQ(offeredKeyboards(desk), (QStringList{"PC keyboard", "24 keys, can be saved", "60 keys, can be saved"}));
  desk.ecr.unplugKeyboard();  // the one with 60 keys
  desk.download();
  EXPECT_EQ(offeredKeyboards(desk), (QStringList{"PC keyboard", "24 keys, can be saved", "60 keys hidden"}));
}

// This printer has permission levels, which say who may use a key. A download reads them for the 24 keys, the 60 keys
// and the PC keyboard, in this order. At the first refusal it leaves out the levels of all keyboards that follow.
TEST(KeyEditor, DisablesTheUnpluggedKeyboardOfAPrinterWithLevels) {
  KeyDesk desk("QLP120FX");
  desk.download();
  EXPECT_EQ(offeredKeyboards(desk),
            (QStringList{"PC keyboard, can be saved with levels", "24 keys, can be saved with levels",
                         "60 keys, can be saved with levels"}));
  desk.ecr.unplugKeyboard();  // the one with 60 keys, whose levels the printer refuses from now on
  desk.download();
  EXPECT_EQ(offeredKeyboards(desk),
            (QStringList{"PC keyboard", "24 keys, can be saved with levels", "60 keys disabled"}));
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
TEST_F(UnsavedKeyEdit, ChangesNothingInTheFileIfTheDiskIsFull) {
  const QByteArray before = desk.stored();
  // Permissions would not stop the administrator; no room for a file stops everybody.
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  const rlimit tight{1000, usual.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  expectBox("INSERISCIDATITASTIERAINFILE : ");
  setrlimit(RLIMIT_FSIZE, &tight);
  click(editor.variant().save);
  setrlimit(RLIMIT_FSIZE, &usual);
  EXPECT_EQ(desk.stored(), before);
  editor.expectToBeAskedOnLeaving();
}
#endif

constexpr int withinTheKeys = 700, withinTheLevels = 1100;  // lengths of a file that is cut off

TEST_F(UnsavedKeyEdit, StaysInTheEditorWhileTheFileIsCutOff) {
  const QByteArray whole = desk.stored();
  for (const qsizetype length : {withinTheKeys, withinTheLevels}) {
    desk.store(whole.left(length));
    expectBox(fileIncomplete);
    click(editor.variant().save);
    expectBox(goOn, Reply::Yes);
    expectBox(fileIncomplete);
    click(editor.variant().restore);
    EXPECT_EQ(desk.stored(), whole.left(length));
    expectEditIsStillShown();
  }
}

TEST_F(UnsavedKeyEdit, StaysInTheEditorWhileTheFileIsMissing) {
  platform::deleteFile(desk.file("Descr.TAS"));
  expectBox(goOn, Reply::Yes);
  expectBox("manca il file Tastiera");
  click(editor.variant().restore);
  EXPECT_TRUE(editor.variant().save->isEnabled());
  EXPECT_TRUE(editor.key(Normal, 0)->isEnabled());
  expectEditIsStillShown();
}

TEST_F(UnsavedKeyEdit, CanBeDroppedOnLeavingWhileTheFileIsCutOff) {
  desk.store(desk.stored().left(withinTheLevels));
  editor.expectToBeAskedOnLeaving();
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
  EXPECT_FALSE(editor.variant().save->isEnabled());
  EXPECT_FALSE(editor.key(Normal, 0)->isEnabled());
}

TEST(KeyEditor, EditsNoKeysThatItCouldNotRead) {
  KeyDesk desk("VELMORA 180");
  const Fault refusedStates{.kind = Kind::Refuse, .command = commandTo("read shift states"), .value = 7};
  const Fault garbledFunctions{.kind = Kind::Garble, .command = commandTo("read shift functions"), .times = 2};
  for (const auto& [fault, message] : {std::pair{refusedStates, "Tasti non letti dall'ECR, codice : 7"},
                                       {garbledFunctions, "codice : 998"}}) {  // the code for no answer
    desk.ecr.inject(fault);
    expectBox(message);
    Editor editor(desk, Editor::OnRegister);
    EXPECT_FALSE(editor.variant().save->isEnabled());
    EXPECT_FALSE(editor.key(Normal, 0)->isEnabled());
  }
}

TEST(KeyEditor, SendsNoLevelsThatItCouldNotRead) {
  KeyDesk desk("VELMORA 180");
  desk.ecr.inject({Kind::Refuse, commandTo("read shift levels")});
  Editor editor(desk, Editor::OnRegister);
  EXPECT_FALSE(editor.variant().editLevels->isEnabled());
  editor.markAllChanged();
  desk.ecr.forgetCommands();
  click(editor.variant().save);
  EXPECT_EQ(desk.takeCommands(), (QStringList{"write normal functions 1-42", "write shift functions 1-42"}));
}

TEST(KeyEditor, SendsNothingToAViewOnlyRegister) {
  KeyDesk desk("VELMORA 180");
  desk.session.viewOnly = true;
  EXPECT_FALSE(Editor(desk, Editor::OnRegister).variant().save->isEnabled());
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
  click(editor.variant().save);
  return desk.takeCommands().replaceInStrings(QRegularExpression(" [0-3]{24,}$"), "");
}

TEST(KeyEditor, SelectsEachKeyboardOfAPrinterBeforeItReadsTheLevels) {
  KeyDesk desk("QLP120FX");
  const Editor editor(desk, Editor::OnRegister);
  constexpr int functionCommands = 12;  // come first
  EXPECT_EQ(desk.takeCommands().mid(functionCommands),
            (QStringList{"select 24 keys", "read normal levels 221-244", "read shift levels 221-244", "select 60 keys",
                         "read normal levels 281-340", "read shift levels 281-340", "select PC keyboard",
                         "read normal levels 1-105", "select PC keyboard", "read shift levels 1-105"}));
}

TEST(KeyEditor, TellsWhichLayerAPrinterRefuses) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  constexpr int refusal = 5;
  desk.ecr.inject({Kind::Refuse, commandTo("write shift functions"), refusal});
  expectBox("N :0      S :5 ");  // the result codes of the normal and the shift layer
  sendAll(desk, editor, keys24);
  EXPECT_TRUE(shownBoxes().last().endsWith("S :5 "));
  EXPECT_EQ(editor.lampColour(), red);
}

TEST(KeyEditor, SelectsAKeyboardOfAPrinterAgainBeforeItSendsTheLevels) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  EXPECT_EQ(sendAll(desk, editor, keys60),
            (QStringList{"select 60 keys", "write normal functions 281-310", "write normal functions 311-340",
                         "write shift functions 281-310", "write shift functions 311-340", "select 60 keys",
                         "write normal levels 281-340", "write shift levels 281-340"}));
}

TEST(KeyEditor, TellsThatAPrinterRefusesTheLevels) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  desk.ecr.inject({Kind::Refuse, commandTo("write normal levels")});
  expectBox("Livelli di permesso");
  sendAll(desk, editor, keys60);
  EXPECT_EQ(editor.lampColour(), red);
  EXPECT_TRUE(desk.trace().contains(" (N) (Command15_Click).")) << "the normal layer, sent by the 60 keys' button";

  sendAll(desk, editor, keys60);
  EXPECT_EQ(editor.lampColour(), green);
}

TEST(KeyEditor, SendsNothingToAKeyboardThatWasUnplugged) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  desk.ecr.unplugKeyboard();
  expectBox("60 tasti");
  EXPECT_EQ(sendAll(desk, editor, keys60), QStringList{"select 60 keys"});
  EXPECT_EQ(editor.lampColour(), red);
}

TEST(KeyEditor, TellsThatAPrinterDoesNotAnswerForTheLevels) {
  KeyDesk desk("QLP120FX");
  Editor editor(desk, Editor::OnRegister);
  desk.ecr.inject({.kind = Kind::Garble, .command = commandTo("write shift levels"), .times = 2});
  expectBox("998");  // the code for no answer
  EXPECT_EQ(sendAll(desk, editor, pcKeyboard),
            (QStringList{"select PC keyboard", "write normal levels 1-105", "select PC keyboard",
                         "write shift levels 1-105", "write shift levels 1-105"}));
  EXPECT_EQ(editor.lampColour(), red);
  EXPECT_TRUE(desk.trace().contains(" (S) (Command25_Click).")) << "the shift layer, sent by the PC keyboard's button";
}

TEST(KeyEditor, DisablesAKeyboardThatThePrinterLacks) {
  KeyDesk desk("QLP120FX");
  desk.ecr.unplugKeyboard();  // the one with 60 keys
  Editor editor(desk, Editor::OnRegister);
  EXPECT_TRUE(editor.window.variants[keys60].choice->isVisible());
  EXPECT_FALSE(editor.window.variants[keys60].choice->isEnabled());
  // Of the PC keyboard only the levels can be sent, and after those of the 60 keys were refused, they were not read.
  EXPECT_FALSE(editor.window.variants[pcKeyboard].save->isEnabled());
}

TEST(KeyLevels, NameInAToolTipTheFunctionOfEachKey) {
  constexpr std::size_t onlyKeyboard = 0;
  for (const auto& [model, keyboard] :
       {std::pair{"VELMORA 420", onlyKeyboard}, {"QLP120FX", keys24}, {"QLP120FX", keys60}}) {
    KeyDesk desk(model);
    desk.download();
    Editor editor(desk, Editor::OnFile);
    editor.showKeyboard(keyboard);
    const ByLayer<Keys>& keys = editor.variant().table->keys;
    editor.inLevelsWindow([&keys](KeyLevelsWindow& levels) {
      for (const Layer layer : bothLayers) {
        click(levels.layerChoices[layer]);
        EXPECT_FALSE(levels.keyLevels[0]->toolTip().isEmpty());
        for (int index = 0; const QPushButton* key : levels.keyLevels)
          EXPECT_EQ(key->toolTip(), keys[layer][index++].text.trimmed());
      }
    });
  }
}

TEST(KeyLevels, NameInAToolTipTheFixedFunctionOfAPcKeyboardsKey) {
  constexpr int printScreenKey = 13;
  KeyDesk desk("QLP120FX");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.showKeyboard(pcKeyboard);
  editor.inLevelsWindow(
      [](KeyLevelsWindow& levels) { EXPECT_EQ(levels.keyLevels[printScreenKey]->toolTip(), "Codice PLU"); });
}

TEST(KeyLevels, GoRoundWithEachClickOnAKey) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.inLevelsWindow([](KeyLevelsWindow& levels) {
    QPushButton& firstKey = *levels.keyLevels[0];
    for (const char* level : {"0", "1", "2", "0"}) {
      click(&firstKey);
      EXPECT_EQ(firstKey.text(), level);
    }
    QTest::mouseDClick(levels.windowHandle(), Qt::LeftButton, {}, firstKey.mapTo(&levels, firstKey.rect().center()));
    EXPECT_EQ(firstKey.text(), "2") << "two quick clicks are two levels";
  });
}

// Like the keys themselves, their levels begin on the right.
TEST(KeyLevels, AreShownWhereTheKeysLieOnTheKeyboard) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  editor.inLevelsWindow([](KeyLevelsWindow& levels) {
    EXPECT_EQ(std::ranges::count_if(levels.keyLevels, &QWidget::isVisible), 81);  // 96 places, 15 without a key
    EXPECT_GT(levels.keyLevels[0]->x(), levels.keyLevels[1]->x());
  });
}

TEST(KeyLevels, ChangeOnlyWhenConfirmed) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  const KeyTable& table = *editor.variant().table;
  const ByLayer<QString> before = table.levels;
  editor.inLevelsWindow([](KeyLevelsWindow& levels) {
    click(levels.keyLevels[0]);
    expectBox(leaveAnyway, Reply::No);
    click(levels.exit);
    EXPECT_TRUE(levels.isVisible());
    expectBox(leaveAnyway, Reply::Yes);
    click(levels.exit);
  });
  EXPECT_EQ(table.levels, before);
  EXPECT_FALSE(table.isChanged());
}

TEST(KeyLevels, ChangeForAllKeysOfALayerButThoseThatNobodyMayUse) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  Editor editor(desk, Editor::OnFile);
  const KeyTable& table = *editor.variant().table;
  const ByLayer<QString> before = table.levels;  // Operator and NotPermitted
  editor.inLevelsWindow([](KeyLevelsWindow& levels) {
    EXPECT_FALSE(levels.keyLevels[21]->isEnabled()) << "nobody may use this key";
    click(levels.allToSupervisor);
    click(levels.layerChoices[Shift]);
    click(levels.allToCashier);
    click(levels.layerChoices[Normal]);
    click(levels.confirm);
  });
  EXPECT_EQ(table.levels[Normal], QString(before[Normal]).replace(Operator, Supervisor));
  EXPECT_EQ(table.levels[Shift], QString(before[Shift]).replace(Operator, Cashier));
  editor.expectToBeAskedOnLeaving();
}

void expectReadable(GroupPage& page) {
  for (const GroupPage::LayerControls& layer : page.layers) {
    for (const KeyButton* key : layer.keys)
      EXPECT_TRUE(key->showsWholeCaption()) << key->text().toStdString();
  }
  if (page.pcKeyboard == nullptr)
    return;
  for (const QLabel* legend : page.pcKeyboard->words)
    for (const QLabel* other : page.pcKeyboard->words)
      EXPECT_TRUE(legend == other || !legend->geometry().intersects(other->geometry())) << legend->text().toStdString();
}

class KeyPictures : public ::testing::TestWithParam<Language> {};
INSTANTIATE_TEST_SUITE_P(Languages, KeyPictures, ::testing::ValuesIn(common::languages),
                         [](const auto& language) { return common::languageCode(language.param).toStdString(); });

// Gives a key of each layer one of the longest captions.
void assignLongCaptions(Editor& editor) {
  for (const Layer layer : editor.variant().table->group->editableLayers() | std::views::reverse)
    editor.assign(layer, 2, layer == Normal ? alphanumericCode : ordinaryInvoice);
}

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
    assignLongCaptions(editor);
    QCoreApplication::processEvents();
    expectReadable(*editor.variant().page);
    const KeyTable& table = *editor.variant().table;
    EXPECT_EQ(editor.variant().page->pcKeyboard == nullptr, table.group->hasProgrammableKeys())
        << "only a PC keyboard, whose functions are fixed, is shown as a picture of one";
    const QString name = each.model.section(u' ', -1).toLower() + '-' + QString::number(table.group->keyCount);
    savePicture(editor.window, "keyboard-" + name, language);
    if (table.hasPermissionLevels())
      editor.inLevelsWindow([&](KeyLevelsWindow& levels) { savePicture(levels, "keylevels-" + name, language); });
  }
}

TEST_P(KeyPictures, LabelTheKeysOfAPcKeyboardThatHaveAFunction) {
  for (const auto& [printer, keysWithFunction] : {std::pair{"QLP60F", 28}, {"QLP120FX", 33}}) {
    KeyDesk desk(printer, GetParam());
    Editor editor(desk, Editor::OnFile);
    editor.showKeyboard(pcKeyboard);
    EXPECT_EQ(std::ssize(editor.variant().page->pcKeyboard->words), keysWithFunction) << printer;
  }
}

}  // namespace

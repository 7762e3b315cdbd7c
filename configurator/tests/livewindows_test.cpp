#include <QMenuBar>
#include <QRegularExpression>
#include <set>

#include "configurator/core/commandwords.h"
#include "configurator/databases/barcodes/lookupwindow.h"
#include "configurator/databases/barcodes/pluwindow.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/databases/editor/recordwindow.h"
#include "configurator/databases/parameters/functionlevelspage.h"
#include "configurator/databases/parameters/gridpages.h"
#include "configurator/databases/parameters/parametertablewindow.h"
#include "configurator/keyboard/classic/keyboardwindow.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/settings/settingspages.h"
#include "configurator/settings/settingswindow.h"
#include "configurator/tests/program.h"
#include "devices/calls.h"
#include "devices/timeoutlimit.h"
#include "platform/testing/desktop.h"
#include "platform/window.h"

// Every window that works on the linked register meets a line that spoils answers: what it sends arrives as it does on
// a good line, or the user reads that it did not.
namespace {

using namespace configurator;
using namespace configurator::testing;
using simulator::Register;
using Fault = Register::Fault;

// Reads whatever he is told, and wants whatever he is asked.
class Reader : public platform::boxes::Responder {
 public:
  Reader() : former_(platform::boxes::setResponder(this)) {}
  ~Reader() override { platform::boxes::setResponder(former_); }
  platform::boxes::Reply pressButton(const QString& text, platform::boxes::Buttons buttons) override {
    messages += text;
    if (keepsChanges)
      return platform::boxes::safestReply(buttons);
    return buttons == platform::boxes::Buttons::Ok ? platform::boxes::Reply::Ok : platform::boxes::Reply::Yes;
  }
  QString enterText(const QString&) override { return answer; }
  QString chooseFile(const QString&) override { return {}; }
  QStringList messages;
  QString answer;
  bool keepsChanges = false;  // answers each question so that no change gets lost

 private:
  Responder* former_;
};

// Works in the window that a command has opened, and leaves it. `turn` is 0 or 1: the two turns enter different values,
// so that each of them changes something on the register. Texts that the window shows without a message box are added
// to `messages`.
using Work = void (*)(const Program& program, int turn, QStringList& messages);

void enter(QLineEdit* box, const char* text) {
  box->selectAll();
  QTest::keyClicks(box, text);
}

QLineEdit* firstBox(const RecordWindow& editor) {
  return *std::ranges::find_if(editor.fieldRows->newValueEdits, [](const QLineEdit* box) {
    return box != nullptr && box->isVisible() && box->isEnabled() && !box->isReadOnly();
  });
}

void editRecord(const Program& program, int turn, QStringList&) {
  const auto& editor = program.opened<RecordWindow>();
  if (!editor.applyButton->isEnabled())
    return editor.exitAction->trigger();
  enter(firstBox(editor), turn == 0 ? "10" : "20");
  click(editor.applyButton);
  editor.exitAction->trigger();
}

// Works in the editor that a code opens in front of the window.
void enterPlu(LookUpWindow& window, int turn, const std::function<void(PluWindow&)>& work) {
  click(window.operationButtons[std::size_t(turn == 0 ? PluOperation::Insert : PluOperation::Delete)]);
  enter(window.codeEdit, "8000000000040");
  QTimer visit;
  QObject::connect(&visit, &QTimer::timeout, [&] {
    auto* const editor = qobject_cast<PluWindow*>(platform::ModalScope::window());
    if (editor == nullptr)
      return;
    visit.stop();
    work(*editor);
    editor->closeWithoutAsking();
  });
  visit.start(0);
  click(window.lookUpButton);
}

void insertOrDeletePlu(const Program& program, int turn, QStringList& messages) {
  auto& window = program.opened<LookUpWindow>();
  enterPlu(window, turn, [turn](PluWindow& editor) {
    if (turn == 0 && editor.fieldRows->newValueEdits[0]->isEnabled())
      type(editor, {{0, "RISO"}, {1, "2,30"}, {5, "3"}});
    if (editor.applyButton->isEnabled())
      click(editor.applyButton);
  });
  for (int row = 0; row < window.messageList->count(); ++row)
    messages += window.messageList->item(row)->text();
  window.closeWithoutAsking();
}

void changeReceipt(const Program& program, int turn, QStringList&) {
  auto& window = program.opened<receipt::LayoutWindow>();
  window.headerZones[0]->click();
  if (window.headerEditor->isVisible()) {  // not when the layout could not be read
    enter(window.headerEditor->form.lineBoxes.description, turn == 0 ? "BAR SPORT" : "BAR CENTRALE");
    window.headerEditor->applyButton->click();
  }
  window.saveAction->trigger();
  window.exitAction->trigger();
}

void changeSettings(const Program& program, int turn, QStringList&) {
  auto& window = program.opened<SettingsWindow>();
  enter(window.pages->findNewValueLineEdit(ParameterKind::Number, 361), turn == 0 ? "0" : "1");
  window.saveAction->trigger();
  window.exitAction->trigger();
}

void sendKeys(const Program& program, int, QStringList&) {
  auto& window = program.opened<classic::KeyboardWindow>();
  if (QPushButton* const send = window.groupControls.front().saveButton; send->isEnabled())
    click(send);
  window.exitAction->trigger();
}

void sendTable(const Program& program, int, QStringList&) {
  auto& window = program.opened<ParameterTableWindow>();
  window.saveAction->trigger();
  window.exitAction->trigger();
}

Work workIn(Editor editor) {
  switch (editor) {
    case Editor::BarCodePlu:
      return insertOrDeletePlu;
    case Editor::ReceiptLayout:
      return changeReceipt;
    case Editor::Settings:
      return changeSettings;
    case Editor::Keyboard:
      return sendKeys;
    case Editor::Levels:
    case Editor::Tables:
    case Editor::Modifiers:
      return sendTable;
    default:
      return editRecord;
  }
}

// Changes something and does not send it.
void leaveUnsent(platform::Window& window) {
  if (const auto* editor = qobject_cast<RecordWindow*>(&window)) {
    enter(firstBox(*editor), "10");
  } else if (const auto* settings = qobject_cast<SettingsWindow*>(&window)) {
    settings->pages->findNewValueCheckBox(53)->click();
  } else if (const auto* layout = qobject_cast<receipt::LayoutWindow*>(&window)) {
    layout->headerZones[0]->click();
    enter(layout->headerEditor->form.lineBoxes.description, "BAR");
  } else if (const auto* keyboard = qobject_cast<classic::KeyboardWindow*>(&window)) {
    const auto& keys = keyboard->groupControls.front().page->layerControls[classic::Normal];
    const auto inUse = [](const QPushButton* key) { return key->isEnabled() && !key->text().trimmed().isEmpty(); };
    (*std::ranges::find_if(keys.keyButtons, inUse))->click();
    keys.functionList->setCurrentRow(0);  // no function
    Q_EMIT keys.functionList->itemActivated(keys.functionList->currentItem());
  } else if (const auto* table = qobject_cast<ParameterTableWindow*>(&window)) {
    if (const auto* levels = qobject_cast<FunctionLevelsPage*>(table->page)) {
      levels->levelButtons[5]->click();
      levels->functionButtons.front()->click();
    } else {
      Q_EMIT dynamic_cast<GridPage&>(*table->page).grid->cellClicked(2, 1);
    }
  }
}

// Another value each turn, in a window that is open.
void typeIn(platform::Window& window, int turn, Reader& reader) {
  if (auto* plu = qobject_cast<PluWindow*>(&window)) {
    if (turn == 0)
      type(*plu, {{0, "RISO"}, {1, "2,30"}, {5, "3"}});
  } else if (const auto* editor = qobject_cast<RecordWindow*>(&window)) {
    if (!editor->applyButton->isEnabled())  // the record was sent, and could not be read again
      choose(editor->recordChoice->numberBox, "1");
    enter(firstBox(*editor), turn == 0 ? "10" : "20");
  } else if (const auto* settings = qobject_cast<SettingsWindow*>(&window)) {
    enter(settings->pages->findNewValueLineEdit(ParameterKind::Number, 361), turn == 0 ? "0" : "1");
  } else if (const auto* layout = qobject_cast<receipt::LayoutWindow*>(&window)) {
    layout->headerZones[0]->click();
    enter(layout->headerEditor->form.lineBoxes.description, turn == 0 ? "BAR SPORT" : "BAR CENTRALE");
    layout->headerEditor->applyButton->click();
  } else if (const auto* keyboard = qobject_cast<classic::KeyboardWindow*>(&window)) {
    const auto& keys = keyboard->groupControls.front().page->layerControls[classic::Normal];
    (*std::ranges::find_if(keys.keyButtons, &QWidget::isEnabled))->click();
    keys.functionList->setCurrentRow(turn == 0 ? 2 : 3);  // rows of the same numbers as their functions; 1 is none
    Q_EMIT keys.functionList->itemActivated(keys.functionList->currentItem());
  } else if (const auto* table = qobject_cast<ParameterTableWindow*>(&window)) {
    if (const auto* levels = qobject_cast<FunctionLevelsPage*>(table->page)) {
      levels->levelButtons[std::size_t(turn + 3)]->click();
      levels->functionButtons.front()->click();
    } else {
      const bool showsModifiers = qobject_cast<ModifiersPage*>(table->page) != nullptr;
      reader.answer = QString::number(turn + (showsModifiers ? 0 : 1));
      Q_EMIT dynamic_cast<GridPage&>(*table->page).grid->cellClicked(2, 1);
    }
  }
}

// False when there is nothing to send any more.
bool sendFrom(platform::Window& window) {
  if (const auto* editor = qobject_cast<RecordWindow*>(&window)) {
    if (!editor->isVisible() || !editor->applyButton->isEnabled())
      return false;
    click(editor->applyButton);
  } else if (const auto* settings = qobject_cast<SettingsWindow*>(&window)) {
    settings->saveAction->trigger();
  } else if (const auto* layout = qobject_cast<receipt::LayoutWindow*>(&window)) {
    layout->saveAction->trigger();
  } else if (const auto* keyboard = qobject_cast<classic::KeyboardWindow*>(&window)) {
    click(keyboard->groupControls.front().saveButton);
  } else if (const auto* table = qobject_cast<ParameterTableWindow*>(&window)) {
    table->saveAction->trigger();
  }
  return true;
}

// Clicks on something that can be changed, as a user does who wants to type at once. Returns the control that must then
// get what he types. Null: a box opens for it.
QWidget* clickOnSomethingToChange(platform::Window& window) {
  if (const auto* editor = qobject_cast<RecordWindow*>(&window)) {
    if (editor->recordChoice == nullptr)
      return firstBox(*editor);
    QLineEdit* const numberEdit = editor->recordChoice->numberBox->lineEdit();
    QTest::mouseClick(numberEdit, Qt::LeftButton);
    QTest::keyClick(window.windowHandle(), Qt::Key_2);  // in place of the 1 that stood there
    QTest::keyClick(window.windowHandle(), Qt::Key_Return);
    EXPECT_EQ(numberEdit->text(), "2");
    return firstBox(*editor);
  }
  if (const auto* lookUp = qobject_cast<LookUpWindow*>(&window)) {
    click(lookUp->operationButtons[std::size_t(PluOperation::Insert)]);
    return lookUp->codeEdit;
  }
  if (const auto* settings = qobject_cast<SettingsWindow*>(&window)) {
    QLineEdit* const edit = settings->pages->findNewValueLineEdit(ParameterKind::Number, 361);
    QTest::mouseClick(edit, Qt::LeftButton);
    return edit;
  }
  if (const auto* layout = qobject_cast<receipt::LayoutWindow*>(&window)) {
    click(layout->headerZones[0]);
    click(layout->headerZones[1]);
    return layout->headerEditor->form.lineBoxes.description;
  }
  if (const auto* keyboard = qobject_cast<classic::KeyboardWindow*>(&window)) {
    const auto& keys = keyboard->groupControls.front().page->layerControls[classic::Normal];
    click(*std::ranges::find_if(keys.keyButtons, &QWidget::isEnabled));
    return keys.functionList;
  }
  if (const auto* table = qobject_cast<ParameterTableWindow*>(&window))
    if (const auto* page = qobject_cast<GridPage*>(table->page)) {
      page->grid->setCurrentCell(2, 1);
      page->grid->setFocus();
      return nullptr;
    }
  return window.focusWidget();  // nothing is typed there
}

bool changesData(const QByteArray& command) {
  const QStringList call = devices::decodeCall(command);
  const int operation = call.value(call.value(1) == "Request" ? 3 : 0).toInt();
  const bool isDatabases = operation >= 3000 && operation < 4500;
  return call.value(1).startsWith("Write") || (call[0] == "1091" && call.value(1) == "5") ||
         (isDatabases && (operation % 100 == 12 || operation % 100 == 16 || operation % 100 == 20));
}

struct LiveWindow {
  const char* model;
  const MainCommand* command;
  Editor editor() const { return std::get<Editor>(command->action); }
};

// No model has them all.
std::vector<LiveWindow> liveWindows() {
  std::vector<LiveWindow> windows;
  for (const MainCommand& command : mainCommands())
    if (!command.worksOnFiles() && std::holds_alternative<Editor>(command.action))
      windows.push_back({command.requiredTrait == common::ParameterTables     ? "VELMORA 4200"
                         : command.requiredTrait == common::CustomerDatabases ? "VELMORA 420"
                                                                              : "VELMORA 240",
                         &command});
  return windows;
}

class EveryLiveWindow : public AtTheCounter, public ::testing::WithParamInterface<LiveWindow> {
 protected:
  EveryLiveWindow() : ecr(GetParam().model), program(suite, ecr, GetParam().model, common::Language::Italian) {
    for (const int database : {30, 32})
      for (int type = 1; type <= 20; ++type)
        ecr.setRecordCount(database, type, std::min(ecr.recordCount(database, type), 5));
    click(program.window->linkButton);
    EXPECT_TRUE(program.session().isOnRegister());
  }
  ~EveryLiveWindow() override { devices::setMaxTimeout(0); }

  struct Result {
    QStringList onRegister;  // all that it holds
    QStringList messages;
    int answers;  // how many the register has given
  };
  // Opens the window, changes something in it, sends that and leaves.
  Result work(int turn) {
    reader.messages.clear();
    ecr.forgetCommands();
    click(button(*program.window, *GetParam().command));
    if (!program.window->isEnabled())
      workIn(GetParam().editor())(program, turn, reader.messages);
    EXPECT_TRUE(program.window->isEnabled()) << "the window is still open";
    const auto answers = static_cast<int>(ecr.commands().size());
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return {ecr.dump(), reader.messages, answers};
  }

  // A line that spoils some of the register's answers.
  struct BadLine {
    Fault::Kind kind;
    int goodBeforeFirst;  // good answers before the first that is spoilt
    int goodBetween;      // good answers between two that are spoilt
    int answers;          // the line is good again after so many
  };
  // work() over a bad line.
  Result workOver(const BadLine& line, int turn) {
    // A fault begins to count when the one before has struck.
    for (int place = line.goodBeforeFirst; place < line.answers; place += line.goodBetween)
      ecr.inject({.kind = line.kind,
                  .command = {},
                  .skipCount = place == line.goodBeforeFirst ? line.goodBeforeFirst : line.goodBetween});
    const Result result = work(turn);
    ecr.clearFaults();
    return result;
  }

  // The results of both turns.
  std::array<Result, 2> workOnAGoodLine() {
    work(1);  // so that the first turn has something to change
    const Result first = work(0), second = work(1);
    const Work own = workIn(GetParam().editor());
    EXPECT_TRUE(first.onRegister != second.onRegister || own == sendKeys || own == sendTable)
        << first.messages.join(u'|').toStdString();
    return {first, second};
  }

  // The window itself, or the one that a code opens in front of it.
  void inOpenWindow(int turn, const std::function<void(platform::Window&)>& work) {
    if (GetParam().editor() != Editor::BarCodePlu)
      return work(program.opened<platform::Window>());
    enterPlu(program.opened<LookUpWindow>(), turn, work);
  }

  // Whether the user has read of a failure since the last call.
  bool hasShownFailure() {
    static const QRegularExpression code("99[3-9] \\(");
    return std::exchange(reader.messages, {}).join(u'|').contains(code);
  }

  struct Sent {
    QStringList onRegister;           // all that it holds
    std::vector<QByteArray> written;  // the commands that changed data
    int exchanges = 0;
    int firstWrite = 0;
  };
  // Types the turn's value into the open window and sends it while the fault strikes. If the user reads of a failure,
  // he sends once more when the line is good again.
  Sent sendUntilDone(int turn, const std::optional<Fault>& fault = {}) {
    Sent sent;
    inOpenWindow(turn, [&](platform::Window& window) {
      typeIn(window, turn, reader);
      reader.messages.clear();
      ecr.forgetCommands();
      if (fault)
        ecr.inject(*fault);
      sendFrom(window);
      sent.exchanges = static_cast<int>(ecr.commands().size());
      sent.firstWrite = static_cast<int>(std::ranges::find_if(ecr.commands(), changesData) - ecr.commands().begin());
      const bool hasFailed = hasShownFailure();
      if (hasFailed && fault && fault->kind == Fault::Kind::Replace) {
        const bool isPressed = sendFrom(window);
        EXPECT_EQ(isPressed, hasShownFailure());
        EXPECT_TRUE(ecr.dump() == Register(GetParam().model).dump()) << "sent to another register";
      }
      ecr.clearFaults();
      ecr.becomeReachableAgain();
      if (hasFailed && sendFrom(window)) {
        EXPECT_TRUE(fault && !hasShownFailure());
      }
    });
    const std::vector<QByteArray>& commands = ecr.commands();
    for (std::size_t place = 0; place < commands.size(); ++place)
      if (changesData(commands[place]) &&
          !(fault && place == std::size_t(fault->skipCount)))  // which nobody carried out
        sent.written.push_back(commands[place]);
    sent.onRegister = ecr.dump();
    return sent;
  }

  // Returns the places at which `event` interrupts a sending: the numbers of the commands, counted from 0. Each place
  // is for a sending of its own, and the two turns alternate, beginning with `turn`. A dropped line is tried at every
  // command. Other events take longer, so they are tried at two commands at most. A cut cable is tried only from the
  // first command that changes data on, because the questions before it would notice the dead line.
  static std::vector<int> placesToInterrupt(Fault::Kind event, const std::array<Sent, 2>& good, int turn) {
    const int distance = event == Fault::Kind::DropLine ? 1 : 1 + good[turn].exchanges / 2;
    std::vector<int> places;
    for (int place = event == Fault::Kind::CutCable ? good[turn].firstWrite : 0; place < good[turn].exchanges;
         place += distance, turn = 1 - turn)
      places.push_back(place);
    return places;
  }

  // Opens the window and changes something without sending it. From then on the user wants to keep the change.
  platform::Window& openAndLeaveAChangeUnsent() {
    click(button(*program.window, *GetParam().command));
    auto& window = program.opened<platform::Window>();
    reader.keepsChanges = true;
    reader.answer = "1";  // to a window that asks for the new value in a box
    leaveUnsent(window);
    return window;
  }

  Register ecr;
  Program program;
  Reader reader;
};

INSTANTIATE_TEST_SUITE_P(Editors, EveryLiveWindow, ::testing::ValuesIn(liveWindows()),
                         [](const auto& window) { return std::string(editorInfo(window.param.editor()).routine); });

// The user clicks on something to change it and types at once. The desktop sends all keys to the window that he sees.
TEST_P(EveryLiveWindow, TakesWhatIsTypedWhereTheUserHasClicked) {
  click(button(*program.window, *GetParam().command));
  auto& window = program.opened<platform::Window>();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  QWidget* const clicked = clickOnSomethingToChange(window);
  platform::boxes::setResponder(nullptr);  // a box for the new value really opens
  QWidget* typedInto = nullptr;
  QString text;
  int looks = 0;
  QTimer look;  // also while a modal box is open
  QObject::connect(&look, &QTimer::timeout, [&] {
    QWidget* const box = platform::ModalScope::window();
    QWidget* const focused = (box != nullptr ? box : &window)->focusWidget();
    const auto* const edit = qobject_cast<QLineEdit*>(focused);
    const bool mayStillArrive = edit != nullptr ? edit->text() != u"25" : clicked == nullptr;
    if (mayStillArrive && ++looks < 100)
      return;
    look.stop();
    typedInto = focused;
    text = edit != nullptr ? edit->text() : QString();
    if (box != nullptr)
      box->close();
  });
  look.start(10);
  platform::testing::sendText("25");
  EXPECT_TRUE(platform::testing::waitFor([&typedInto] { return typedInto != nullptr; }));
  platform::boxes::setResponder(&reader);
  if (clicked != nullptr) {
    EXPECT_EQ(typedInto, clicked) << typedInto->metaObject()->className();
  }
  if (clicked == nullptr || qobject_cast<QLineEdit*>(clicked) != nullptr) {
    EXPECT_EQ(text, "25");
  }
  window.closeWithoutAsking();
}

// The line spoils one of the register's answers after every four good ones, so that the program cannot read it and asks
// again. workOver() opens the window, sends a value over this line and leaves. The result must be the same as over a
// good line: what the register holds afterwards, and what the user has read. Turn 0 sends one value and turn 1 another,
// so that there always is something to send.
TEST_P(EveryLiveWindow, SendsTheSameThoughSomeAnswersCannotBeRead) {
  const std::array<Result, 2> good = workOnAGoodLine();
  constexpr int goodOnes = 4;
  for (int before = 0, turn = 0; before < goodOnes; ++before, turn = 1 - turn) {
    SCOPED_TRACE("the first spoilt answer comes after " + std::to_string(before) + " good ones");
    const BadLine line{
        .kind = Fault::Kind::Garble, .goodBeforeFirst = before, .goodBetween = goodOnes, .answers = good[turn].answers};
    const Result result = workOver(line, turn);
    EXPECT_EQ(result.onRegister, good[turn].onRegister);
    EXPECT_EQ(result.messages, good[turn].messages);
  }
}

// Some of the register's answers get lost or come late. The program waits for each of them, so only about five are
// spoilt. workOver() opens the window, sends a value over this line and leaves. The result must be the same as over a
// good line: what the register holds afterwards, and what the user has read. Turn 0 sends one value and turn 1 another,
// so that there always is something to send.
TEST_P(EveryLiveWindow, SendsTheSameThoughSomeAnswersAreMissingOrLate) {
  const std::array<Result, 2> good = workOnAGoodLine();
  devices::setMaxTimeout(150);
  int turn = 0;
  for (const auto& [spoilt, kind] :
       {std::pair{"missing answers", Fault::Kind::Silence}, {"late answers", Fault::Kind::LateAnswer}}) {
    SCOPED_TRACE(spoilt);
    constexpr int waits = 5, fewestGoodOnes = 4;
    const int answers = good[turn].answers;
    const BadLine line{.kind = kind,
                       .goodBeforeFirst = 2,
                       .goodBetween = std::max(fewestGoodOnes, answers / waits),
                       .answers = answers};
    const Result result = workOver(line, turn);
    EXPECT_EQ(result.onRegister, good[turn].onRegister);
    EXPECT_EQ(result.messages, good[turn].messages);
    turn = 1 - turn;
  }
}

// The program asks again when it cannot read an answer. If the line spoils the second answer too, the value may not
// arrive, but then the user must read of it. work() opens the window, changes a value, sends it and leaves. It enters
// one value in turn 0 and another in turn 1, so that there always is something to send.
TEST_P(EveryLiveWindow, TellsWhatItCouldNotSend) {
  const std::array<Result, 2> good = workOnAGoodLine();
  const int answers = good[0].answers;
  const int distance = 1 + answers / 8;  // spoiling each answer once would take too long
  constexpr int bothAnswers = 2;
  for (int place = 0, turn = 0; place < answers; place += distance, turn = 1 - turn) {
    ecr.inject({.kind = Fault::Kind::Garble, .command = {}, .times = bothAnswers, .skipCount = place});
    const Result result = work(turn);
    const bool registerHasIt = result.onRegister == good[turn].onRegister;
    const bool userHasHeard = result.messages != good[turn].messages;
    EXPECT_TRUE(registerHasIt || userHasHeard)
        << "after " << place << ": " << ecr.commands().at(std::size_t(place)).toStdString();
    ecr.clearFaults();
  }
}

// Something happens to the line or the register while a window sends a value. The user reads of it and presses the
// button once more when the line is good again, which must complete the sending: the register must have carried out the
// same commands as on a good line, and each once. Turn 0 sends one value and turn 1 another, so that there always is
// something to send.
TEST_P(EveryLiveWindow, FindsTheRegisterAgain) {
  using enum Fault::Kind;
  devices::setMaxTimeout(300);
  click(button(*program.window, *GetParam().command));
  sendUntilDone(1);  // so that the first turn has something to change
  const std::array<Sent, 2> good{sendUntilDone(0), sendUntilDone(1)};
  EXPECT_NE(good[0].written, good[1].written) << "both turns send the same";
  int turn = 0;
  for (const auto& [event, kind] : {std::pair{"the line drops", DropLine},
                                    {"the cable is cut", CutCable},
                                    {"the register restarts", Restart},
                                    {"the register goes away", GoAway},
                                    {"another register answers", Replace},
                                    {"the key is turned", TurnKey}}) {
    for (const int place : placesToInterrupt(kind, good, turn)) {
      SCOPED_TRACE(event + (" at command " + std::to_string(place)));
      const Sent sent = sendUntilDone(turn, Fault{.kind = kind, .command = {}, .skipCount = place});
      EXPECT_EQ(sent.written, good[turn].written);
      EXPECT_TRUE(sent.onRegister == good[turn].onRegister) << "not the data that it holds after a good line";
      turn = 1 - turn;
    }
  }
  program.opened<platform::Window>().closeWithoutAsking();
}

// The user has changed something and not sent it. Whichever way he leaves the window, one question must come first. As
// long as he answers that he wants to keep the change, the window stays open.
TEST_P(EveryLiveWindow, AsksBeforeItDropsAChange) {
  if (GetParam().editor() == Editor::BarCodePlu)
    return;  // holds no more than a code to look for
  platform::Window& window = openAndLeaveAChangeUnsent();
  const auto expectOneQuestion = [&](const char* way, const auto& leave) {
    reader.messages.clear();
    leave();
    EXPECT_EQ(reader.messages.size(), 1) << way;
    EXPECT_TRUE(window.isVisible()) << way << ": closed although the user wants to keep the change";
  };
  expectOneQuestion("close box", [&] { window.close(); });
  for (QAction* entry : window.menuBar()->actions())
    if (entry->isEnabled() && entry->text() == program.session().texts.trimmed(words::exit))
      expectOneQuestion("exit", [entry] { entry->trigger(); });
  reader.keepsChanges = false;
  window.close();
  EXPECT_FALSE(window.isVisible()) << "still open although the user gives the change up";
}

// The user has changed something and not sent it. A window may ignore the key or ask, but must not just close.
TEST_P(EveryLiveWindow, KeepsAChangeWhenEscapeIsPressed) {
  if (GetParam().editor() == Editor::BarCodePlu)
    return;  // holds no more than a code to look for
  platform::Window& window = openAndLeaveAChangeUnsent();
  QTest::keyClick(&window, Qt::Key_Escape);
  EXPECT_TRUE(window.isVisible());
  window.closeWithoutAsking();
}

}  // namespace

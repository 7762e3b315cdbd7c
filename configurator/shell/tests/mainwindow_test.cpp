#include "configurator/shell/mainwindow.h"

#include <QApplication>
#include <QScreen>
#include <QTest>
#include <QTimer>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/shell/aboutwindow.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/commandbutton.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/tests/buttons.h"
#include "configurator/shell/tests/desk.h"
#include "platform/disk.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/window.h"

namespace {

using namespace configurator;
using common::Language;
using configurator::testing::button;
using configurator::testing::Desk;
using enum MainCommand::WindowAction;
using platform::ProgramEnded;
using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::savePicture;

constexpr auto linkOff = Text{80};
constexpr auto filesWorkplace = Text{88};
constexpr auto notReached = Text{612};
constexpr auto registerWorkplace = Text{622};
constexpr auto registerUpdates = Text{623};
constexpr auto noDatabases = Text{645};
constexpr auto keyboardOnFilesOnly = Text{647};
constexpr auto lookAtItAnyway = Text{683};
constexpr auto noKeyboardData = Text{687};
constexpr auto dataWillBeCopied = Text{1146};
constexpr auto driveNotFound = Text{1150};
constexpr auto penDriveWorkplace = Text{1152};
constexpr auto endNotReported = Text{1227};
constexpr auto anotherRegisterLinked = Text{1273};
constexpr auto notConverted = Text{1300};
constexpr auto holdsOther = Text{1455};
constexpr auto closeItInTheOtherProgram = Text{1458};
constexpr auto penDriveFull = Text{1459};
constexpr auto writeProtected = Text{1461};
constexpr auto checkPenDrive = Text{1576};
constexpr auto cannotBeTheRegisters = Text{1672};
constexpr auto writeChanges = Text{2220};
constexpr auto closeConfigurationFirst = Text{2221};

// What a register says of its state: the first digit is for its daily closing.
constexpr auto dailyClosingPending = "0111111111111";

// Among a register's parameters: whether it wants to hear that the work is over, and by which command.
constexpr int wantsEndOfWorkFlag = 128;
constexpr int endOfWorkKindNumber = 362;
constexpr auto endOfWork = "$1387";  // the command of a register whose endOfWorkKindNumber is 0, as usual

// While this file lies in the work folder, a pen drive's parameters cannot be converted back.
constexpr auto stuckFile = "File.AAA";

// How a box begins after a copy from or to a pen drive has failed.
const QString folderIsMissing = "PenDrive :  76";
const QString copyIsImpossible = "PenDrive :  75";

void click(QWidget* button) {
  ASSERT_TRUE(button->isVisible());
  ASSERT_TRUE(button->isEnabled());
  QTest::mouseClick(button, Qt::LeftButton);
}

// An editor as other folders build them, without any contents.
class SomeEditor : public platform::Window {
 public:
  enum class Opening { Succeeds, Fails, ClosesItself };
  static inline Opening nextOpening = Opening::Succeeds;

  SomeEditor(Session&, QWidget* owner) : Window(Border::Dialog, owner) {}

 protected:
  void prepareToShow() override {
    if (nextOpening == Opening::Fails)
      throw platform::RunTimeError(platform::ErrorNumber::FileNotFound);
    if (nextOpening == Opening::ClosesItself)
      closeWithoutAsking();
  }
};

EditorFactories everyEditor() {
  EditorFactories factories;
  for (int editor = 0; editor < int(Editor::Count); ++editor)
    factories[Editor(editor)] = makeEditor<SomeEditor>;
  return factories;
}

using Commands = std::vector<MainCommand::Action>;

// The commands on files or on the register whose buttons are in the given state, as they stand in the table.
enum class Place { Files, Register };
Commands commandsOn(Place place, const MainWindow& main, bool (QWidget::*state)() const) {
  Commands found;
  for (const MainCommand& command : mainCommands())
    if (command.worksOnFiles() == (place == Place::Files) && (button(main, command)->*state)())
      found.push_back(command.action);
  return found;
}

class SomeArchive : public AbstractArchivePanel {
 public:
  SomeArchive(Session& session, QWidget& owner) : AbstractArchivePanel(&owner), session_(session) {}
  void refresh() override {}
  bool isEmpty() const override { return empty; }
  void offerConfigurationsFor(ArchiveAction action) override { session_.archiveAction = action; }
  void createConfiguration() override { requests += "new"; }
  void downloadConfiguration() override { requests += "download"; }
  void deleteLastConfiguration() {
    empty = true;
    session_.archiveAction = ArchiveAction::None;  // there is nothing left to choose
  }

  bool empty = false;
  QStringList requests;

 private:
  Session& session_;
};

WindowTable testWindows() {
  return {.editorFactories = everyEditor(),
          .makeArchivePanel = [](Session& session, MainWindow& main) { return new SomeArchive(session, main); },
          .updatePresetFiles = [](Session& session) { return !QFile::exists(session.workFolder + '/' + stuckFile); }};
}

// The open editor; null when there is none.
SomeEditor* editorOf(const MainWindow& main) {
  for (QObject* child : main.children())
    if (auto* editor = dynamic_cast<SomeEditor*>(child); editor != nullptr && editor->isVisible())
      return editor;
  return nullptr;
}

// Lets tests call handleCloseRequest() directly. The function may end the program, which throws an exception in tests,
// and no exception may pass through Qt's event handling.
class ClosableMainWindow : public MainWindow {
 public:
  using MainWindow::handleCloseRequest;
  using MainWindow::MainWindow;
};

class MainWindowTest : public ::testing::Test {
 protected:
  void start(const QString& model, Language language = Language::Italian) {
    SomeEditor::nextOpening = SomeEditor::Opening::Succeeds;
    main.reset();
    desk.reset();
    desk.emplace(model, language);
    ASSERT_NE(desk->start.session, nullptr);
    main = std::make_unique<ClosableMainWindow>(desk->session(), testWindows());
    main->show();
  }
  Session& session() { return desk->session(); }
  const QString& text(Text entry) { return session().texts[entry]; }
  QPushButton* button(const MainCommand::Action& action) const { return configurator::testing::button(*main, action); }

  std::optional<Desk> desk;
  std::unique_ptr<ClosableMainWindow> main;
};

class SeveralModels : public MainWindowTest, public ::testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(MainWindow, SeveralModels, ::testing::Values("VELMORA 240", "VELMORA 4200", "QLP120FX"));

TEST_P(SeveralModels, AreNamedInTheTitle) {
  const QString model = GetParam();
  start(model);
  EXPECT_TRUE(main->windowTitle().endsWith(model));
}

TEST_P(SeveralModels, StartOnFilesWithoutALink) {
  start(GetParam());
  EXPECT_TRUE(main->filePages->isVisible());
  EXPECT_EQ(main->workplaceLabel->text(), text(filesWorkplace));
  EXPECT_EQ(main->linkLamp->colour(), platform::colours::lightRed);
}

TEST_P(SeveralModels, AreShownWithPortAndFirmwareWhileLinked) {
  const QString model = GetParam();
  start(model);
  click(main->linkButton);
  EXPECT_TRUE(main->registerPage->isVisible());
  EXPECT_EQ(main->workplaceLabel->text(), text(registerWorkplace));
  EXPECT_EQ(main->linkStateLabel->text(), "ON");
  EXPECT_EQ(main->linkLamp->colour(), platform::colours::lightGreen);
  EXPECT_TRUE(main->registerLabel->text().startsWith(model, Qt::CaseInsensitive))
      << main->registerLabel->text().toStdString();
  EXPECT_TRUE(main->registerLabel->text().contains("LAN  -  127.0.0.1,"));
  EXPECT_EQ(main->modelLabel->text(), model);
  EXPECT_TRUE(main->firmwareLabel->text().endsWith(session().registerFacts.firmwareRelease));
}

// "Guida" is the title of the help.
TEST_P(SeveralModels, LetTheUserReadHelpAndVersionWhileLinked) {
  start(GetParam());
  click(main->linkButton);
  main->helpAction->trigger();
  const auto windows = QApplication::topLevelWidgets();
  const auto help = std::ranges::find(windows, "Guida", &QWidget::windowTitle);
  ASSERT_NE(help, windows.end());
  (*help)->close();

  // The window with the version is modal: trigger() returns when Escape has closed it.
  QTimer::singleShot(0, [] { QTest::keyClick(platform::ModalScope::window(), Qt::Key_Escape); });
  main->aboutAction->trigger();
}

TEST_P(SeveralModels, KeepTheProgramOpenUntilTheUserLeavesTheRegister) {
  start(GetParam());
  click(main->linkButton);
  EXPECT_FALSE(main->exitAction->isEnabled());

  click(main->unlinkButton);
  EXPECT_TRUE(main->filePages->isVisible());
  EXPECT_FALSE(session().link().isLinked());
  EXPECT_TRUE(main->exitAction->isEnabled());
}

TEST_F(MainWindowTest, StandsInTheMiddleOfTheScreen) {
  start("VELMORA 240");
  constexpr int titleBar = 32, rounding = 2;  // pixels
  const QRect withTitleBar(main->pos(), main->size() + QSize(0, titleBar));
  EXPECT_LE((withTitleBar.center() - main->screen()->availableGeometry().center()).manhattanLength(), rounding);
}

WindowTable testWindowsWithEmptyArchive() {
  WindowTable windows = testWindows();
  windows.makeArchivePanel = [](Session& session, MainWindow& owner) {
    auto* archive = new SomeArchive(session, owner);
    archive->empty = true;
    return archive;
  };
  return windows;
}

const QString whereToBegin =
    "Ancora nessuna configurazione per questo modello e questa lingua. Per crearne una : Miscellanea > Nuova";

QStringList listedLines(const MainWindow& main) {
  QStringList lines;
  for (int row = 0; row < main.messageList->count(); ++row)
    lines += main.messageList->item(row)->text();
  return lines;
}

// While the archive is empty, all commands in sight are grey. The list then tells where the first command stands.
TEST_F(MainWindowTest, TellsWhereToBeginWhileTheArchiveIsEmpty) {
  const QString model = "VELMORA 240";  // always the first line
  start(model);
  EXPECT_EQ(listedLines(*main), QStringList{model}) << "this archive has configurations";
  const MainWindow withEmptyArchive(session(), testWindowsWithEmptyArchive());
  EXPECT_EQ(listedLines(withEmptyArchive), QStringList({model, whereToBegin}));
}

// The archive is empty, but the user works on a pen drive. When he closes the drive, the list is emptied and tells
// where to begin.
TEST_F(MainWindowTest, DoesNotTellWhereToBeginWhileAPenDriveIsOpen) {
  const QString model = "VELMORA 240";  // always the first line
  start(model);
  MainWindow window(session(), testWindowsWithEmptyArchive());
  window.setOpenConfiguration("CHIAVETTA");
  EXPECT_EQ(listedLines(window), QStringList{model});
  configurator::testing::button(window, CloseConfiguration)->click();
  EXPECT_EQ(listedLines(window), QStringList{whereToBegin});
}

TEST_F(MainWindowTest, NoLongerTellsWhereToBeginOnceATransferHasFilledTheArchive) {
  const QString model = "VELMORA 240";  // always the first line
  start(model);
  MainWindow window(session(), testWindowsWithEmptyArchive());
  EXPECT_EQ(listedLines(window), QStringList({model, whereToBegin}));
  window.open(Editor::Transfer);
  static_cast<SomeArchive*>(window.archivePanel)->empty = false;
  editorOf(window)->close();
  EXPECT_EQ(listedLines(window), QStringList{model});
}

TEST_F(MainWindowTest, StaysOnFilesWhenTheRegisterIsNotReached) {
  start("VELMORA 240");
  session().port.connectionSettings = "127.0.0.1,1";  // no register listens there
  expectBox(text(notReached));
  click(main->linkButton);
  EXPECT_TRUE(main->filePages->isVisible());
  EXPECT_TRUE(main->linkButton->isEnabled());
  EXPECT_FALSE(main->isBusy());
  EXPECT_FALSE(main->waitLabel->isVisible());
}

// The first click changes the commands, and the second must not press what stands in the same place by then.
TEST_F(MainWindowTest, TakesADoubleClickForOne) {
  start("VELMORA 240");
  for (const auto& [button, linksRegister] :
       {std::pair(main->linkButton, true), std::pair(main->unlinkButton, false)}) {
    const QPoint place = button->mapTo(main.get(), button->rect().center());
    click(button);
    QTest::mouseClick(main->windowHandle(), Qt::LeftButton, {}, place);
    EXPECT_EQ(session().link().isLinked(), linksRegister);
  }
}

TEST_F(MainWindowTest, ShowsThatTheLineDroppedAndStillOffersItsEditors) {
  start("VELMORA 240");
  click(main->linkButton);
  desk->ecr.dropLines();
  ASSERT_TRUE(platform::testing::waitFor([this] { return main->linkStateLabel->text() == text(linkOff); }));
  EXPECT_EQ(main->linkLamp->colour(), platform::colours::lightRed);
  EXPECT_TRUE(button(Editor::Departments)->isEnabled()) << "the program finds the register again when it is needed";
}

// A register lets nobody change its data before its daily closing has been run.
TEST_F(MainWindowTest, OffersNoTransfersWhenTheRegisterMayOnlyBeLookedAt) {
  start("VELMORA 240");
  desk->ecr.setMachineState(dailyClosingPending);
  expectBox(text(lookAtItAnyway), Reply::Yes);
  click(main->linkButton);
  EXPECT_TRUE(main->viewOnlyLabel->isVisible()) << "the notice that nothing can be changed";
  for (const auto& transfer : Commands{&AbstractArchivePanel::downloadConfiguration, ArchiveAction::UploadToRegister,
                                       ArchiveAction::SendChosenPlu})
    EXPECT_FALSE(button(transfer)->isEnabled()) << button(transfer)->text().toStdString();
  EXPECT_TRUE(button(Editor::Departments)->isEnabled());
}

// Some registers want to hear when the work is over, if the program has sent them anything. A flag tells the program
// whether the register does. A box then says that the register updates its data.
TEST_F(MainWindowTest, TellsTheRegisterThatTheWorkIsOver) {
  start("VELMORA 4200");
  click(main->linkButton);
  session().mayNeedEndOfWork = true;
  desk->ecr.setParameter("flag", wantsEndOfWorkFlag, "1");
  expectBox(text(registerUpdates));
  click(main->unlinkButton);
  EXPECT_EQ(std::ranges::count(desk->ecr.commands(), QByteArray(endOfWork)), 1);
  EXPECT_FALSE(session().link().isLinked());
  EXPECT_FALSE(session().mayNeedEndOfWork) << "nothing is left to tell";
}

// The register wants to hear when the work is over, but does not say by which command.
TEST_F(MainWindowTest, LeavesARegisterThatDoesNotConfirmTheEndOfTheWork) {
  start("VELMORA 4200");
  click(main->linkButton);
  session().mayNeedEndOfWork = true;
  desk->ecr.setParameter("flag", wantsEndOfWorkFlag, "1");
  desk->ecr.removeParameter("number", endOfWorkKindNumber);
  expectBox("non ha confermato");  // "has not confirmed"
  click(main->unlinkButton);
  EXPECT_FALSE(session().link().isLinked());
  EXPECT_TRUE(main->isEnabled());
  EXPECT_TRUE(main->filePages->isVisible());
}

TEST_F(MainWindowTest, HidesTheCommandsThatTheModelLacks) {
  using enum Editor;
  const struct {
    const char* model;
    Commands hiddenOnFiles, hiddenOnRegister;
  } cases[] = {
      {"VELMORA 120",
       {ChoosePenDrive, IndirectAccess},
       {MerchandiseGroups, Operators, CustomerAccounts, Promotions, Tickets, Levels, Tables, Modifiers}},
      {"VELMORA 240",
       {ChoosePenDrive, IndirectAccess},
       {Operators, CustomerAccounts, Promotions, Tickets, Levels, Tables, Modifiers}},
      {"VELMORA 420", {ChoosePenDrive, IndirectAccess}, {Levels, Tables, Modifiers}},
      {"VTAP", {ChoosePenDrive}, {Levels, Tables, Modifiers}},
      {"VELMORA 4200", {}, {}},
      {"VELMORA 4200I", {ChoosePenDrive, ArchiveAction::ImportArchive}, {}},
      {"VELMORA 1800I", {ChoosePenDrive, ArchiveAction::ImportArchive}, {Levels, Tables, Modifiers}},
  };
  for (const auto& [model, hiddenOnFiles, hiddenOnRegister] : cases) {
    start(model);
    EXPECT_EQ(commandsOn(Place::Files, *main, &QWidget::isHidden), hiddenOnFiles) << model;
    EXPECT_EQ(commandsOn(Place::Register, *main, &QWidget::isHidden), hiddenOnRegister) << model;
    main.reset();
  }
}

TEST_F(MainWindowTest, IsDisabledWhileAnEditorIsOpen) {
  start("VELMORA 240");
  click(main->linkButton);
  click(button(Editor::HourBands));
  ASSERT_NE(editorOf(*main), nullptr);
  EXPECT_FALSE(main->isEnabled());
  editorOf(*main)->close();
  EXPECT_TRUE(main->isEnabled());
}

TEST_F(MainWindowTest, OpensAnEditorBesideItsCommandsAndEndsTheNoticeToWait) {
  start("VELMORA 240");
  click(main->linkButton);
  click(button(Editor::HourBands));
  const SomeEditor* const editor = editorOf(*main);
  ASSERT_NE(editor, nullptr);
  const QPoint besideTheCommands(platform::twipsToPixels(40), platform::twipsToPixels(100));
  EXPECT_EQ(editor->pos(), main->pos() + besideTheCommands);
  EXPECT_FALSE(main->waitLabel->isVisible()) << "the user no longer has to wait";
}

TEST_F(MainWindowTest, ReturnsTheFocusToTheCommandOfAnEditorThatCloses) {
  start("VELMORA 240");
  click(main->linkButton);
  click(button(Editor::HourBands));
  ASSERT_NE(editorOf(*main), nullptr);
  editorOf(*main)->close();
  EXPECT_EQ(main->focusWidget(), button(Editor::HourBands));
}

TEST_F(MainWindowTest, OpensADroppedLineAgainForAnEditor) {
  start("VELMORA 240");
  click(main->linkButton);
  desk->ecr.dropLines();
  EXPECT_TRUE(platform::testing::waitFor([this] { return main->linkStateLabel->text() == text(linkOff); }));
  click(button(Editor::HourBands));
  ASSERT_NE(editorOf(*main), nullptr);
  EXPECT_EQ(main->linkStateLabel->text(), text(words::linkIsOn));
}

TEST_F(MainWindowTest, RefusesToWorkOnAnotherRegisterThanTheLinkedOne) {
  start("VELMORA 240");
  click(main->linkButton);
  desk->ecr.setModelAndFirmware("QZV310", "V1.30", "R2.1.0");  // as if another register had been plugged in
  for (const auto& command : Commands{Editor::HourBands, &AbstractArchivePanel::downloadConfiguration}) {
    SCOPED_TRACE(button(command)->text().toStdString());
    expectBox(QString::number(OtherRegister) + " (" + text(anotherRegisterLinked));
    click(button(command));
    EXPECT_EQ(editorOf(*main), nullptr);
  }
}

// An editor that cannot read its data reports an error. An editor that has nothing to show closes by itself.
TEST_F(MainWindowTest, GoesOnWhenAnEditorDoesNotOpen) {
  using enum SomeEditor::Opening;
  start("VELMORA 240");
  click(main->linkButton);
  for (const auto& [opening, name] : {std::pair(Fails, "fails"), {ClosesItself, "closes itself"}}) {
    SCOPED_TRACE(name);
    SomeEditor::nextOpening = opening;
    if (opening == Fails)
      expectBox(editorInfo(Editor::Departments).routine);  // under which the error is reported
    click(button(Editor::Departments));
    EXPECT_EQ(editorOf(*main), nullptr);
    EXPECT_TRUE(main->isEnabled());
    EXPECT_FALSE(main->isBusy());
    EXPECT_FALSE(main->waitLabel->isVisible());
  }
}

// The configuration has only the texts, Descr.DES. The layout of the receipt needs three other files as well, the
// workspace any file of a database. The box names what is missing, and if several files are, the first one.
TEST_F(MainWindowTest, OpensAnEditorOnlyWhenTheConfigurationHasItsFiles) {
  start("VELMORA 240");
  session().configurationFolder = desk->suite.program() + "/Clienti/Bar";
  const auto add = [this](const QString& file) { desk->suite.write("Zizerivizozir/Clienti/Bar/" + file, ""); };
  add("Descr.DES");
  main->setOpenConfiguration("Bar");

  const struct {
    Editor editor;
    Text whatIsMissing;
    QStringList missingFiles;
  } cases[] = {
      {Editor::ReceiptLayout, words::flags, {"Descr.FLG", "Descr.NUM", "Descr.DAY"}},
      {Editor::Keyboard, noKeyboardData, {"Descr.TAS"}},
      {Editor::Workspace, noDatabases, {"Descr.TIK"}},
  };
  for (const auto& [editor, whatIsMissing, missingFiles] : cases) {
    SCOPED_TRACE(button(editor)->text().toStdString());
    expectBox(text(whatIsMissing));
    click(button(editor));
    EXPECT_EQ(editorOf(*main), nullptr);
    for (const QString& file : missingFiles)
      add(file);
    click(button(editor));
    ASSERT_NE(editorOf(*main), nullptr);
    editorOf(*main)->close();
  }
}

TEST_F(MainWindowTest, NamesTheOpenConfigurationUntilItIsClosed) {
  start("VELMORA 240");
  main->setOpenConfiguration("Bar");
  EXPECT_TRUE(main->configurationLabel->text().endsWith(": Bar"));
  click(button(CloseConfiguration));
  EXPECT_TRUE(main->configurationLabel->text().endsWith("?????"));
}

TEST_F(MainWindowTest, OffersTheWorkspaceWhileAConfigurationIsOpen) {
  start("VELMORA 240");
  main->setOpenConfiguration("Bar");
  EXPECT_TRUE(button(Editor::Workspace)->isEnabled());
  click(button(CloseConfiguration));
  EXPECT_FALSE(button(Editor::Workspace)->isEnabled());
}

// The program can neither link a register nor open a second configuration while one is open. The tool tips of the
// disabled buttons say so.
TEST_F(MainWindowTest, SaysThatAnOpenConfigurationDisablesOtherCommands) {
  start("VELMORA 240");
  const std::initializer_list<QPushButton*> buttons{main->linkButton, button(ArchiveAction::Open),
                                                    button(ArchiveAction::Export)};
  std::vector<QString> usualToolTips;
  for (const QPushButton* each : buttons)
    usualToolTips.push_back(each->toolTip());
  main->setOpenConfiguration("Bar");
  for (const QPushButton* each : buttons) {
    EXPECT_FALSE(each->isEnabled());
    EXPECT_EQ(each->toolTip(), text(closeConfigurationFirst));
  }
  click(button(CloseConfiguration));
  EXPECT_TRUE(std::ranges::equal(buttons, usualToolTips, {}, &QPushButton::toolTip));
}

TEST_F(MainWindowTest, ShowsTheArchiveForTheChoiceOfAConfiguration) {
  start("VELMORA 240");
  click(button(ArchiveAction::Open));
  EXPECT_TRUE(main->archivePanel->isVisible());
  EXPECT_EQ(session().archiveAction, ArchiveAction::Open);
  EXPECT_FALSE(main->linkButton->isEnabled()) << "the user has to choose or cancel first";
}

// The user wants to choose a configuration, but then deletes the last one.
TEST_F(MainWindowTest, OffersANewConfigurationButNoChoiceWhileTheArchiveIsEmpty) {
  start("VELMORA 240");
  auto* archive = static_cast<SomeArchive*>(main->archivePanel);
  click(button(ArchiveAction::Open));  // shows the list of configurations in place of the commands
  archive->deleteLastConfiguration();
  main->refresh();
  EXPECT_TRUE(main->filePages->isVisible()) << "the commands, as there is nothing left to choose";
  EXPECT_FALSE(button(ArchiveAction::Open)->isEnabled());

  QPushButton* const newConfiguration = button(&AbstractArchivePanel::createConfiguration);
  QWidget* const pageOfThisCommand = newConfiguration->parentWidget();
  main->filePages->setCurrentWidget(pageOfThisCommand);
  click(newConfiguration);
  EXPECT_EQ(archive->requests, QStringList{"new"});
}

TEST_F(MainWindowTest, OpensNoEditorOnASilentRegister) {
  start("VELMORA 4200");
  click(main->linkButton);
  constexpr auto anyCommand = "";
  constexpr int forEver = -1;
  desk->ecr.inject({.kind = simulator::Register::Fault::Kind::Silence, .command = anyCommand, .times = forEver});
  expectBox("998 (l'ECR non ha risposto)");
  click(button(Editor::Levels));
  EXPECT_EQ(editorOf(*main), nullptr);
}

// Only some registers have permission levels. The program asks for them before it opens their editor, and the line may
// have dropped just before.
TEST_F(MainWindowTest, DoesNotTakeALostLineForATableThatTheRegisterLacks) {
  start("VELMORA 4200");
  click(main->linkButton);
  session().link().channel.close();
  expectBox("999 (collegamento con l'ECR perso)");
  main->open(Editor::Levels);
  EXPECT_EQ(editorOf(*main), nullptr);
}

TEST_F(MainWindowTest, OpensPermissionLevelsOnlyWhereTheReleaseHasThem) {
  start("VELMORA 4200");
  click(main->linkButton);
  click(button(Editor::Levels));
  ASSERT_NE(editorOf(*main), nullptr);
  editorOf(*main)->close();
  session().registerFacts.firmwareRelease = "R1.0.9";  // they came with R1.1.0
  expectBox(text(words::notOnThisRegister));
  click(button(Editor::Levels));
}

// While the register is linked, the command for its keys only brings a box: they can be changed in files.
TEST_F(MainWindowTest, ChangesTheKeysOfATouchRegisterInFilesOnly) {
  start("VELMORA 4200");
  click(main->linkButton);
  expectBox(text(keyboardOnFilesOnly));
  click(button(Editor::Keyboard));
}

class PenDriveWork : public MainWindowTest {
 protected:
  PenDriveWork() {
    start("VELMORA 4200");
    desk->suite.write(driveFile, dataOfRegister);
  }
  void openDrive() {
    click(button(ChoosePenDrive));
    main->penDrivePanel->driveList->setCurrentRow(0);
    expectBox(text(dataWillBeCopied), Reply::Yes);
    click(main->penDrivePanel->confirmButton);
  }
  void closeDriveAndWriteBack() {
    expectBox(text(writeChanges), Reply::Yes);
    expectBox(text(words::dataSaved));
    click(button(CloseConfiguration));
  }
  // As an editor does, which works on a copy in the work folder.
  void changeWorkFile() {
    desk->suite.write(workFile, changedData);
    session().filesChanged = true;
  }
  void letConversionFail() { desk->suite.write(QString("Zizerivizozir/AreaWork/") + stuckFile, ""); }
  // Closes the drive with real message boxes, presses the key in each, and returns what they said.
  QStringList closeDriveAndPress(Qt::Key key, const QString& picture) {
    platform::boxes::Responder* const script = platform::boxes::setResponder(nullptr);
    QStringList questions;
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&] {
      QWidget* const question = QApplication::activeModalWidget();
      if (question == nullptr || question->findChild<QPushButton*>() == nullptr)
        return;
      questions += question->findChildren<QLabel*>().back()->text();
      savePicture(*question, picture, session().languageCode());
      QTest::keyClick(question, key);
    });
    user.start(10);
    click(button(CloseConfiguration));
    platform::boxes::setResponder(script);
    return questions;
  }

  const QByteArray dataOfRegister = "of the register", changedData = "changed";
  // The same exchange file where the register left it and where the program works on it.
  const QString driveFile = "CHIAVETTA/krv4100/presetting_files/DBPluDesc.csv";
  const QString workFile = "Zizerivizozir/AreaWork/DBPluDesc.csv";
};

TEST_F(PenDriveWork, ProposesTheOnlyDriveThatIsThere) {
  click(button(ChoosePenDrive));
  EXPECT_TRUE(main->penDrivePanel->isVisible());
  EXPECT_EQ(main->workplaceLabel->text(), text(penDriveWorkplace));
  EXPECT_NE(main->penDrivePanel->selectedFolder(), "");
}

// The user first confirms without a choice. Then he presses Return on the drive, but answers no to the question whether
// it shall be copied. At last he leaves the list with Escape.
TEST_F(PenDriveWork, CopiesTheDriveOnlyWhenItIsChosenAndConfirmed) {
  click(button(ChoosePenDrive));
  main->penDrivePanel->driveList->clearSelection();
  expectBox(text(words::chooseDrive));
  click(main->penDrivePanel->confirmButton);
  expectBox(text(dataWillBeCopied), Reply::No);
  QTest::keyClick(main->penDrivePanel->driveList, Qt::Key_Return);
  QTest::keyClick(main->penDrivePanel->driveList, Qt::Key_Escape);
  EXPECT_TRUE(platform::testing::waitFor([this] { return !session().isOnPenDrive(); }));
  EXPECT_EQ(main->workplaceLabel->text(), text(filesWorkplace));
  EXPECT_EQ(platform::fileNamesIn(session().workFolder), QStringList()) << "nothing was copied";
}

TEST_F(PenDriveWork, OffersTheEditorsForADriveUntilItIsClosed) {
  openDrive();
  EXPECT_TRUE(main->filePages->isVisible());
  EXPECT_EQ(desk->suite.read(workFile), dataOfRegister) << "the editors work on a copy of the drive's files";
  EXPECT_EQ(commandsOn(Place::Files, *main, &QWidget::isEnabled),
            (Commands{CloseConfiguration, Editor::Workspace, Editor::Keyboard}));
  EXPECT_FALSE(main->exitAction->isEnabled()) << "the drive has to be closed first";
  click(button(CloseConfiguration));  // nothing was changed, nothing is asked
  EXPECT_FALSE(button(Editor::Workspace)->isEnabled());
  EXPECT_FALSE(button(Editor::Keyboard)->isEnabled());
  EXPECT_TRUE(main->exitAction->isEnabled());
}

TEST_F(PenDriveWork, LetsTheUserLeaveWhenTheDriveWasPulledOut) {
  click(button(ChoosePenDrive));
  main->penDrivePanel->driveList->setCurrentRow(0);
  QDir(desk->suite.suite() + "/CHIAVETTA").removeRecursively();
  expectBox(text(dataWillBeCopied), Reply::Yes);
  expectBox(folderIsMissing + "\n\n   " + text(checkPenDrive));
  click(main->penDrivePanel->confirmButton);
  EXPECT_TRUE(main->exitAction->isEnabled());
  EXPECT_FALSE(main->isBusy());
  click(main->penDrivePanel->cancelButton);
  EXPECT_TRUE(main->filePages->isVisible());
}

TEST_F(PenDriveWork, NamesTheFileThatCannotBeCopiedAndOpensTheDriveOnceItIsGone) {
  const QDir folder(desk->suite.suite() + "/CHIAVETTA/krv4100/presetting_files");
  folder.mkdir("dbgroupdesc.csv");  // a folder by the name of an exchange file
  click(button(ChoosePenDrive));
  main->penDrivePanel->driveList->setCurrentRow(0);
  expectBox(text(dataWillBeCopied), Reply::Yes);
  expectBox(copyIsImpossible + "\n\n   " + text(cannotBeTheRegisters) + "\n\n   dbgroupdesc.csv");
  click(main->penDrivePanel->confirmButton);

  folder.rmdir("dbgroupdesc.csv");
  expectBox(text(dataWillBeCopied), Reply::Yes);
  click(main->penDrivePanel->confirmButton);
  EXPECT_TRUE(main->filePages->isVisible());
}

TEST_F(PenDriveWork, KeepsChangesUntilAPulledOutDriveIsThereAgain) {
  openDrive();
  changeWorkFile();
  const QDir drives(desk->suite.suite());
  ASSERT_TRUE(QDir().rename(drives.filePath("CHIAVETTA"), drives.filePath("PULLED OUT")));
  expectBox(text(writeChanges), Reply::Yes);
  expectBox(text(driveNotFound));
  click(button(CloseConfiguration));
  EXPECT_TRUE(session().isOnPenDrive());
  EXPECT_TRUE(session().filesChanged);

  ASSERT_TRUE(QDir().rename(drives.filePath("PULLED OUT"), drives.filePath("CHIAVETTA")));
  closeDriveAndWriteBack();
  EXPECT_FALSE(session().isOnPenDrive());
  EXPECT_EQ(desk->suite.read(driveFile), changedData);
}

// The drive is pulled out, and the desktop gives it another letter when it is back.
TEST_F(PenDriveWork, WritesChangesToADriveThatCameBackUnderAnotherLetter) {
  openDrive();
  changeWorkFile();
  const QDir drives(desk->suite.suite());
  ASSERT_TRUE(QDir().rename(drives.filePath("CHIAVETTA"), drives.filePath("CHIAVETTA1")));
  platform::setPenDriveFolder(drives.filePath("CHIAVETTA1"));
  closeDriveAndWriteBack();
  EXPECT_FALSE(session().isOnPenDrive());
  EXPECT_EQ(desk->suite.read("CHIAVETTA1/krv4100/presetting_files/DBPluDesc.csv"), changedData);
}

// The drive is pulled out, and the only one at hand has the data of another shop.
TEST_F(PenDriveWork, AsksBeforeItTakesAnotherDriveForTheOneThatWasPulledOut) {
  openDrive();
  changeWorkFile();
  const QDir drives(desk->suite.suite());
  ASSERT_TRUE(QDir().rename(drives.filePath("CHIAVETTA"), drives.filePath("PULLED OUT")));
  const QString fileOfAnotherShop = "ALTRA/krv4100/presetting_files/DBPluDesc.csv";
  desk->suite.write(fileOfAnotherShop, "of another shop");
  platform::setPenDriveFolder(drives.filePath("ALTRA"));
  expectBox(text(writeChanges), Reply::Yes);
  expectBox(text(holdsOther), Reply::No);
  click(button(CloseConfiguration));
  EXPECT_TRUE(session().isOnPenDrive());
  EXPECT_EQ(desk->suite.read(fileOfAnotherShop), "of another shop");

  // The user's own drive is back in its former place.
  ASSERT_TRUE(QDir().rename(drives.filePath("PULLED OUT"), drives.filePath("CHIAVETTA")));
  platform::setPenDriveFolder(drives.filePath("CHIAVETTA"));
  closeDriveAndWriteBack();
  EXPECT_EQ(desk->suite.read(driveFile), changedData);
}

TEST_F(PenDriveWork, KeepsChangesUntilAllFilesCanBeCopied) {
  openDrive();
  changeWorkFile();
  const QDir workFolder(session().workFolder);
  workFolder.mkdir("DBGroupDesc.csv");  // a folder, which cannot be copied like a file
  expectBox(text(writeChanges), Reply::Yes);
  expectBox(copyIsImpossible);
  click(button(CloseConfiguration));
  EXPECT_TRUE(session().filesChanged);
  EXPECT_EQ(desk->suite.read(driveFile), dataOfRegister);

  workFolder.rmdir("DBGroupDesc.csv");
  closeDriveAndWriteBack();
  EXPECT_FALSE(session().isOnPenDrive());
  EXPECT_EQ(desk->suite.read(driveFile), changedData);
}

TEST_F(PenDriveWork, ReadsTheChangesThatItHasWrittenBack) {
  openDrive();
  changeWorkFile();
  closeDriveAndWriteBack();
  openDrive();
  EXPECT_EQ(desk->suite.read(workFile), changedData);
}

// The user answers no to the question whether the changes are written back to the drive.
TEST_F(PenDriveWork, GivesChangesUpWhenToldTo) {
  openDrive();
  changeWorkFile();
  expectBox(text(writeChanges), Reply::No);
  click(button(CloseConfiguration));
  EXPECT_FALSE(session().isOnPenDrive());
  EXPECT_EQ(desk->suite.read(driveFile), dataOfRegister);
}

// The flags, numbers and texts of a drive are edited in files of another form, and converted back before the drive is
// written.
TEST_F(PenDriveWork, WritesNothingWhileItsParametersAreNotConvertedBack) {
  openDrive();
  changeWorkFile();
  letConversionFail();
  expectBox(text(writeChanges), Reply::Yes);
  expectBox(text(notConverted));
  click(button(CloseConfiguration));
  EXPECT_TRUE(session().isOnPenDrive());
  EXPECT_EQ(desk->suite.read(driveFile), dataOfRegister);
}

// Return presses the button that a box proposes: yes for the own changes, no where they would replace other data.
TEST_F(PenDriveWork, ReturnDoesNotReplaceTheDataOfAnotherShop) {
  for (const Language language : {Language::German, Language::Italian}) {
    SCOPED_TRACE(common::languageCode(language).toStdString());
    start("VELMORA 4200", language);
    desk->suite.write(driveFile, dataOfRegister);
    openDrive();
    changeWorkFile();
    desk->suite.write(driveFile, "of another shop");
    const QStringList questions = closeDriveAndPress(Qt::Key_Return, "configurator-other-drive");
    ASSERT_EQ(questions.size(), 2);
    EXPECT_TRUE(questions.back().startsWith(text(holdsOther))) << questions.back().toStdString();
    EXPECT_TRUE(session().isOnPenDrive());
    EXPECT_TRUE(session().filesChanged);
    EXPECT_EQ(desk->suite.read(driveFile), "of another shop");
  }
}

TEST_F(PenDriveWork, ReplacesTheDataOfAnotherShopWhenToldTo) {
  openDrive();
  changeWorkFile();
  desk->suite.write(driveFile, "of another shop");
  expectBox(text(writeChanges), Reply::Yes);
  expectBox(text(holdsOther), Reply::Yes);
  expectBox(text(words::dataSaved));
  click(button(CloseConfiguration));
  EXPECT_EQ(desk->suite.read(driveFile), changedData);
}

TEST_F(PenDriveWork, SaysWhatToDoAboutAnErrorWhileWritingBackAndReplacesNothing) {
  using enum platform::ErrorNumber;
  const QByteArray onDriveBefore = desk->suite.read(driveFile);
  openDrive();
  changeWorkFile();
  desk->suite.write("Zizerivizozir/AreaWork/DBGroupDesc.csv", "changed");  // several files are replaced all or none
  const struct {
    platform::ErrorNumber error;
    const char* name;
    Text advice;
  } cases[] = {{FileAlreadyOpen, "file already open", closeItInTheOtherProgram},
               {DiskFull, "disk full", penDriveFull},
               {PermissionDenied, "permission denied", writeProtected},
               {DeviceUnavailable, "device unavailable", checkPenDrive}};
  for (const auto& [error, errorName, advice] : cases) {
    SCOPED_TRACE(errorName);
    platform::setTestHook([number = error, failed = false]() mutable {
      if (!std::exchange(failed, true))  // only the first step on the disk fails
        throw platform::RunTimeError(number);
    });
    expectBox(text(writeChanges), Reply::Yes);
    expectBox(text(advice));
    click(button(CloseConfiguration));
    platform::setTestHook({});
    EXPECT_EQ(desk->suite.read(driveFile), onDriveBefore);
  }
}

// When the user closes the drive, he is asked whether the changes are written back. The question has a button to
// cancel, and Escape presses it.
TEST_F(PenDriveWork, StaysOpenWhenTheUserCancels) {
  openDrive();
  changeWorkFile();
  const QStringList questions = closeDriveAndPress(Qt::Key_Escape, "configurator-write-back");
  EXPECT_EQ(questions.size(), 1) << "nothing more is asked";
  EXPECT_TRUE(session().isOnPenDrive());
  EXPECT_TRUE(session().filesChanged);
  EXPECT_EQ(desk->suite.read(driveFile), dataOfRegister);
}

// Closing the window closes the drive, so the question whether the changes are written back comes here too.
TEST_F(PenDriveWork, StaysOpenWhenTheUserClosesTheWindowAndThenCancels) {
  openDrive();
  changeWorkFile();
  expectBox(text(writeChanges), Reply::Cancel);
  main->close();
  EXPECT_TRUE(main->isVisible());
  EXPECT_TRUE(button(Editor::Workspace)->isEnabled());
  EXPECT_EQ(desk->suite.read(driveFile), dataOfRegister);
}

// handleCloseRequest() ends the program, which is an exception in a test.
TEST_F(MainWindowTest, LeavesTheRegisterBeforeTheProgramEnds) {
  start("VELMORA 240");
  click(main->linkButton);
  EXPECT_THROW(main->handleCloseRequest(), ProgramEnded);
  EXPECT_FALSE(session().link().isLinked());
}

// handleCloseRequest() ends the program, which is an exception in a test. At first the register is away and cannot hear
// that the work is over, so handleCloseRequest() returns.
TEST_F(MainWindowTest, EndsOnlyWhenTheRegisterHasHeardThatTheWorkIsOver) {
  start("VELMORA 4200");
  click(main->linkButton);
  EXPECT_EQ(session().link().checkBeforeSending(), 0);  // from now on the register is to hear of the end
  desk->ecr.inject({.kind = simulator::Register::Fault::Kind::GoAway, .command = {}});  // until becomeReachableAgain()
  expectBox(text(endNotReported));
  main->handleCloseRequest();
  EXPECT_FALSE(session().link().isLinked());

  desk->ecr.becomeReachableAgain();
  click(main->linkButton);
  expectBox(text(registerUpdates));  // which a touch register does when it hears that the work is over
  EXPECT_THROW(main->handleCloseRequest(), ProgramEnded);
}

// A single click changes nothing. The double click need not hit a line.
TEST_F(MainWindowTest, ADoubleClickEmptiesTheListOfNotes) {
  start("VELMORA 240");
  session().log.addToMessageList(" *first");
  EXPECT_EQ(main->messageList->count(), 2) << "with the starting line";
  const QPoint belowAllLines = main->messageList->viewport()->rect().bottomLeft() + QPoint(9, -3);
  ASSERT_EQ(main->messageList->itemAt(belowAllLines), nullptr);
  QTest::mouseClick(main->messageList->viewport(), Qt::LeftButton, {}, belowAllLines);
  QTest::mouseDClick(main->messageList->viewport(), Qt::LeftButton, {}, belowAllLines);
  EXPECT_EQ(main->messageList->count(), 0);
}

TEST_F(MainWindowTest, CtrlAltZLetsPendingReportsBeIgnored) {
  start("VELMORA 240");
  QTest::keyClick(main->messageList, Qt::Key_Z, Qt::ControlModifier | Qt::AltModifier);
  EXPECT_TRUE(session().ignoresPendingZReports);
  QTest::keyClick(main->messageList, Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(session().ignoresPendingZReports) << "Ctrl alone switches nothing";
}

TEST_F(MainWindowTest, CtrlAltLSwitchesTheTraceOfTheLanOnAndOff) {
  start("VELMORA 240");
  QTest::keyClick(main->messageList, Qt::Key_L, Qt::ControlModifier | Qt::AltModifier | Qt::ShiftModifier);
  EXPECT_TRUE(session().tracesLan) << "Shift makes no difference";
  QTest::keyClick(main->messageList, Qt::Key_L, Qt::ControlModifier | Qt::AltModifier);
  EXPECT_FALSE(session().tracesLan);
}

class EveryLanguage : public ::testing::TestWithParam<Language> {};
INSTANTIATE_TEST_SUITE_P(Languages, EveryLanguage, ::testing::ValuesIn(common::languages),
                         [](const auto& language) { return common::languageCode(language.param).toStdString(); });

TEST_P(EveryLanguage, HasItsCaptionsInFullSight) {
  const QString language = common::languageCode(GetParam());
  Desk desk("VELMORA 4200", GetParam());
  ASSERT_NE(desk.start.session, nullptr);
  Session& session = desk.session();
  MainWindow main(session, testWindows());
  const auto picture = [&language](QWidget& window, const QString& name) {
    QTest::qWait(10);  // the layouts follow the texts
    savePicture(window, "configurator-" + name, language);
  };
  const auto expectWholeCaptions = [](const auto& buttons) {
    for (QPushButton* button : buttons) {
      const auto* shown = button != nullptr && button->isVisible() ? static_cast<CommandButton*>(button) : nullptr;
      EXPECT_TRUE(shown == nullptr || shown->showsWholeCaption()) << button->text().toStdString();
    }
  };

  main.show();
  for (int page = 0; page < main.filePages->count(); ++page) {
    main.filePages->setCurrentIndex(page);
    picture(main, QString("files-%1").arg(page + 1));
    expectWholeCaptions(main.fileButtons);
  }
  main.filePages->setCurrentIndex(0);
  click(button(main, ChoosePenDrive));
  picture(main, "no-pen-drive");
  click(main.penDrivePanel->cancelButton);
  desk.suite.write("CHIAVETTA/krv4100/presetting_files/DBPluDesc.csv", "");
  click(button(main, ChoosePenDrive));
  picture(main, "pen-drive");
  click(main.penDrivePanel->cancelButton);

  click(main.linkButton);
  picture(main, "register");
  expectWholeCaptions(main.registerButtons);
  {
    BusyNotice notice(session, main, words::saveData, BusyNotice::Indicator::Animation);
    picture(notice, "busy");
  }
  AboutWindow about(session, &main);
  about.show();
  picture(about, "about");
  const QString help = "Zizerivizozir/Lingua/" + common::languageFolderName(GetParam()) + "/HelpREP.txt";
  if (!platform::fileExists(desk.suite.suite() + '/' + help))
    desk.suite.write(help, "Reparti\r\nReparti\r\n\r\nReparto : il numero del reparto da leggere.\r\n");
  HelpWindow helpInfo(session, "HelpREP.txt", &main);
  helpInfo.show();
  picture(helpInfo, "help");
  main.refresh();
  click(main.unlinkButton);
}

}  // namespace

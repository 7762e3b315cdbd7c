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

namespace {

using namespace configurator;
using common::Language;
using configurator::testing::button;
using configurator::testing::Desk;
using enum MainCommand::Own;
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
constexpr auto dataWillBeWrittenBack = Text{1148};
constexpr auto penDriveFolder = Text{1150};  // was not found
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

// What a register says of its state: the first digit is for its daily closing.
constexpr auto dailyClosingPending = "0111111111111";

// Among a register's parameters: whether it wants to hear that the work is over, and by which command.
constexpr int wantsClosingFlag = 128;
constexpr int closingKindNumber = 362;
constexpr auto endOfWork = "$1387";  // the command of a register whose closingKindNumber is 0, as usual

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
  enum class Load { Fine, Fails, Leaves };
  static inline Load way = Load::Fine;

  SomeEditor(Session&, QWidget* owner) : Window(Border::Dialog, owner) {}

 protected:
  void prepareToShow() override {
    if (way == Load::Fails)
      throw platform::RunTimeError(platform::ErrorNumber::FileNotFound);
    if (way == Load::Leaves)
      closeWithoutAsking();
  }
};

EditorFactories everyEditor() {
  EditorFactories factories;
  for (int editor = 0; editor < int(Editor::Count); ++editor)
    factories[Editor(editor)] = makeEditor<SomeEditor>;
  return factories;
}

using Commands = std::vector<MainCommand::Does>;

// The commands on files or on the register whose buttons are in the given state, as they stand in the table.
enum class Place { Files, Register };
Commands commandsOn(Place place, const MainWindow& main, bool (QWidget::*state)() const) {
  Commands found;
  for (const MainCommand& command : mainCommands())
    if (command.worksOnFiles() == (place == Place::Files) && (button(main, command)->*state)())
      found.push_back(command.does);
  return found;
}

class SomeArchive : public AbstractArchivePanel {
 public:
  SomeArchive(Session& session, QWidget& owner) : AbstractArchivePanel(&owner), session_(session) {}
  void removeUnfilledAndRefresh() override {}
  bool isEmpty() const override { return empty; }
  void chooseConfigurationFor(ArchiveAction action) override { session_.archiveAction = action; }
  void addConfiguration() override { asked += "new"; }
  void downloadNewConfiguration() override { asked += "download"; }

  bool empty = false;
  QStringList asked;

 private:
  Session& session_;
};

WindowTable everything() {
  return {.editors = everyEditor(),
          .makeArchive = [](Session& session, MainWindow& main) { return new SomeArchive(session, main); },
          .convertBackToPresetFiles =
              [](Session& session) { return !QFile::exists(session.workFolder + '/' + stuckFile); }};
}

// The open editor; null when there is none.
SomeEditor* editorOf(const MainWindow& main) {
  for (QObject* child : main.children())
    if (auto* editor = dynamic_cast<SomeEditor*>(child); editor != nullptr && editor->isVisible())
      return editor;
  return nullptr;
}

// Its close box, without Qt in between: the end that a test catches would not pass through Qt unharmed.
class ClosableMainWindow : public MainWindow {
 public:
  using MainWindow::exitCommand;
  using MainWindow::MainWindow;
};

class MainWindowTest : public ::testing::Test {
 protected:
  void start(const QString& model, Language language = Language::Italian) {
    SomeEditor::way = SomeEditor::Load::Fine;
    main.reset();
    desk.reset();
    desk.emplace(model, language);
    ASSERT_NE(desk->start.session, nullptr);
    main = std::make_unique<ClosableMainWindow>(desk->session(), everything());
    main->show();
  }
  Session& session() { return desk->session(); }
  const QString& text(Text entry) { return session().texts[entry]; }
  QPushButton* button(const MainCommand::Does& does) const { return configurator::testing::button(*main, does); }

  std::optional<Desk> desk;
  std::unique_ptr<ClosableMainWindow> main;
};

class SeveralModels : public MainWindowTest, public ::testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(MainWindow, SeveralModels, ::testing::Values("VELMORA 240", "VELMORA 4200", "QLP120FX"));

TEST_P(SeveralModels, StartOnFilesWithoutALink) {
  const QString model = GetParam();
  start(model);
  EXPECT_TRUE(main->windowTitle().endsWith(model));
  EXPECT_TRUE(main->filePages->isVisible());
  EXPECT_EQ(main->workplace->text(), text(filesWorkplace));
  EXPECT_EQ(main->linkLamp->colour(), platform::colours::lightRed);
}

TEST_P(SeveralModels, AreShownWithPortAndFirmwareWhileLinked) {
  const QString model = GetParam();
  start(model);
  click(main->workOnRegister);
  EXPECT_TRUE(main->registerPage->isVisible());
  EXPECT_EQ(main->workplace->text(), text(registerWorkplace));
  EXPECT_EQ(main->linkState->text(), "ON");
  EXPECT_EQ(main->linkLamp->colour(), platform::colours::lightGreen);
  EXPECT_TRUE(main->linkedRegister->text().startsWith(model, Qt::CaseInsensitive))
      << main->linkedRegister->text().toStdString();
  EXPECT_TRUE(main->linkedRegister->text().contains("LAN  -  127.0.0.1,"));
  EXPECT_EQ(main->model->text(), model);
  EXPECT_TRUE(main->firmware->text().endsWith(session().facts.release));
}

TEST_P(SeveralModels, LetTheUserReadHelpAndVersionWhileLinked) {
  start(GetParam());
  click(main->workOnRegister);
  main->help->trigger();
  const auto windows = QApplication::topLevelWidgets();
  const auto help = std::ranges::find(windows, "Guida", &QWidget::windowTitle);
  ASSERT_NE(help, windows.end());
  (*help)->close();

  // The window with the version is modal: trigger() returns when Escape has closed it.
  QTimer::singleShot(0, [] { QTest::keyClick(QApplication::activeModalWidget(), Qt::Key_Escape); });
  main->about->trigger();
}

TEST_P(SeveralModels, KeepTheProgramOpenUntilTheUserLeavesTheRegister) {
  start(GetParam());
  click(main->workOnRegister);
  EXPECT_FALSE(main->exit->isEnabled());

  click(main->workOnFiles);
  EXPECT_TRUE(main->filePages->isVisible());
  EXPECT_FALSE(session().link().hasAcceptedRegister());
  EXPECT_TRUE(main->exit->isEnabled());
}

TEST_F(MainWindowTest, StandsInTheMiddleOfTheScreen) {
  start("VELMORA 240");
  constexpr int titleBar = 32;
  const QRect withTitleBar(main->pos(), main->size() + QSize(0, titleBar));
  EXPECT_LE((withTitleBar.center() - main->screen()->availableGeometry().center()).manhattanLength(), 2);
}

// All commands in sight are grey then, so the list says where the first one stands.
TEST_F(MainWindowTest, NamesTheCommandToBeginWithWhileTheArchiveIsEmpty) {
  start("VELMORA 240");
  EXPECT_EQ(main->report->count(), 1) << "an archive with configurations needs no hint behind the starting line";

  WindowTable windows = everything();
  windows.makeArchive = [](Session& session, MainWindow& owner) {
    auto* archive = new SomeArchive(session, owner);
    archive->empty = true;
    return archive;
  };
  MainWindow first(session(), windows);
  const QString hint = "L'archivio e' vuoto. Per creare una configurazione : Miscellanea > Nuova";
  EXPECT_EQ(first.report->item(1)->text(), hint);
  first.setOpenConfigurationName("CHIAVETTA");
  EXPECT_EQ(first.report->count(), 1) << "no hint while a pen drive is open";
  configurator::testing::button(first, CloseConfiguration)->click();
  EXPECT_EQ(first.report->findItems(hint, Qt::MatchExactly).size(), 1);

  static_cast<SomeArchive*>(first.archive)->empty = false;
  first.open(Editor::Transfer);
  editorOf(first)->close();
  EXPECT_EQ(first.report->count(), 0) << "no hint once the transfer has brought a configuration";
}

TEST_F(MainWindowTest, StaysOnFilesWhenTheRegisterIsNotReached) {
  start("VELMORA 240");
  session().port.settings = "127.0.0.1,1";  // no register listens there
  expectBox(text(notReached));
  click(main->workOnRegister);
  EXPECT_TRUE(main->filePages->isVisible());
  EXPECT_TRUE(main->workOnRegister->isEnabled());
  EXPECT_FALSE(main->isBusy());
  EXPECT_FALSE(main->waitNotice->isVisible());
}

// The first click changes the commands, and the second must not press what stands in the same place by then.
TEST_F(MainWindowTest, TakesADoubleClickForOne) {
  start("VELMORA 240");
  for (const auto& [button, linksRegister] :
       {std::pair(main->workOnRegister, true), std::pair(main->workOnFiles, false)}) {
    const QPoint place = button->mapTo(main.get(), button->rect().center());
    click(button);
    QTest::mouseClick(main->windowHandle(), Qt::LeftButton, {}, place);
    EXPECT_EQ(session().link().hasAcceptedRegister(), linksRegister);
  }
}

TEST_F(MainWindowTest, ShowsThatTheLineDroppedAndStillOffersItsEditors) {
  start("VELMORA 240");
  click(main->workOnRegister);
  desk->ecr.dropLines();
  ASSERT_TRUE(platform::testing::waitFor([this] { return main->linkState->text() == text(linkOff); }));
  EXPECT_EQ(main->linkLamp->colour(), platform::colours::lightRed);
  EXPECT_TRUE(button(Editor::Departments)->isEnabled()) << "the program finds the register again when it is needed";
}

// A register lets nobody change its data before its daily closing has been run.
TEST_F(MainWindowTest, OffersNoTransfersWhenTheRegisterMayOnlyBeLookedAt) {
  start("VELMORA 240");
  desk->ecr.setState(dailyClosingPending);
  expectBox(text(lookAtItAnyway), Reply::Yes);
  click(main->workOnRegister);
  EXPECT_TRUE(main->viewOnly->isVisible());
  for (const auto& transfer : Commands{&AbstractArchivePanel::downloadNewConfiguration, ArchiveAction::UploadToRegister,
                                       ArchiveAction::SendChosenPlu})
    EXPECT_FALSE(button(transfer)->isEnabled());
  EXPECT_TRUE(button(Editor::Departments)->isEnabled());
}

TEST_F(MainWindowTest, TellsTheRegisterThatTheWorkIsOver) {
  start("VELMORA 4200");
  click(main->workOnRegister);
  session().hasSent = true;
  desk->ecr.setParameter("flag", wantsClosingFlag, "1");
  expectBox(text(registerUpdates));
  click(main->workOnFiles);
  EXPECT_EQ(std::ranges::count(desk->ecr.commands(), QByteArray(endOfWork)), 1);
  EXPECT_FALSE(session().link().hasAcceptedRegister());
  EXPECT_FALSE(session().hasSent) << "nothing is left to tell";
}

TEST_F(MainWindowTest, LeavesARegisterThatDoesNotConfirmTheEndOfTheWork) {
  start("VELMORA 4200");
  click(main->workOnRegister);
  session().hasSent = true;
  desk->ecr.setParameter("flag", wantsClosingFlag, "1");
  desk->ecr.removeParameter("number", closingKindNumber);  // so the program cannot know the command for the end
  expectBox("non ha confermato");
  click(main->workOnFiles);
  EXPECT_FALSE(session().link().hasAcceptedRegister());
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
       {MerchandiseGroups, Operators, CustomerAccounts, Promotions, Tickets, Levels, Tables, Variants}},
      {"VELMORA 240",
       {ChoosePenDrive, IndirectAccess},
       {Operators, CustomerAccounts, Promotions, Tickets, Levels, Tables, Variants}},
      {"VELMORA 420", {ChoosePenDrive, IndirectAccess}, {Levels, Tables, Variants}},
      {"VTAP", {ChoosePenDrive}, {Levels, Tables, Variants}},
      {"VELMORA 4200", {}, {}},
      {"VELMORA 4200I", {ChoosePenDrive, ArchiveAction::ImportArchive}, {}},
      {"VELMORA 1800I", {ChoosePenDrive, ArchiveAction::ImportArchive}, {Levels, Tables, Variants}},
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
  click(main->workOnRegister);
  click(button(Editor::HourBands));
  SomeEditor* editor = editorOf(*main);
  ASSERT_NE(editor, nullptr);
  EXPECT_FALSE(main->isEnabled());
  EXPECT_FALSE(main->waitNotice->isVisible());
  EXPECT_EQ(editor->pos(), main->pos() + QPoint(platform::pixels(40), platform::pixels(100))) << "beside the commands";
  editor->close();
  EXPECT_TRUE(main->isEnabled());
  EXPECT_EQ(main->focusWidget(), button(Editor::HourBands)) << "the keyboard goes on where it was";
}

TEST_F(MainWindowTest, OpensADroppedLineAgainForAnEditor) {
  start("VELMORA 240");
  click(main->workOnRegister);
  desk->ecr.dropLines();
  EXPECT_TRUE(platform::testing::waitFor([this] { return main->linkState->text() == text(linkOff); }));
  click(button(Editor::HourBands));
  ASSERT_NE(editorOf(*main), nullptr);
  EXPECT_EQ(main->linkState->text(), text(words::linkIsOn));
}

TEST_F(MainWindowTest, RefusesToWorkOnAnotherRegisterThanTheLinkedOne) {
  start("VELMORA 240");
  click(main->workOnRegister);
  desk->ecr.setIdentity("QZV310", "V1.30", "R2.1.0");  // as if another one had been plugged in
  for (const auto& command : Commands{Editor::HourBands, &AbstractArchivePanel::downloadNewConfiguration}) {
    expectBox(QString::number(OtherRegister) + " (" + text(anotherRegisterLinked));
    click(button(command));
    EXPECT_EQ(editorOf(*main), nullptr);
  }
}

TEST_F(MainWindowTest, GoesOnWhenAnEditorDoesNotOpen) {
  start("VELMORA 240");
  click(main->workOnRegister);
  for (const auto way : {SomeEditor::Load::Fails, SomeEditor::Load::Leaves}) {
    SomeEditor::way = way;
    if (way == SomeEditor::Load::Fails)
      expectBox(openingOf(Editor::Departments).name);  // under which the error is reported
    click(button(Editor::Departments));
    EXPECT_EQ(editorOf(*main), nullptr);
    EXPECT_TRUE(main->isEnabled());
    EXPECT_FALSE(main->isBusy());
    EXPECT_FALSE(main->waitNotice->isVisible());
  }
}

TEST_F(MainWindowTest, OpensAnEditorOnlyWhenTheConfigurationHasItsFiles) {
  start("VELMORA 240");
  session().configurationFolder = desk->suite.program() + "/Clienti/Bar";
  const auto add = [this](const QString& file) { desk->suite.write("Zizerivizozir/Clienti/Bar/" + file, ""); };
  add("Descr.DES");
  main->setOpenConfigurationName("Bar");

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
    expectBox(text(whatIsMissing));
    click(button(editor));
    EXPECT_EQ(editorOf(*main), nullptr);
    for (const QString& file : missingFiles)
      add(file);
    click(button(editor));
    ASSERT_NE(editorOf(*main), nullptr) << openingOf(editor).name;
    editorOf(*main)->close();
  }
}

TEST_F(MainWindowTest, NamesTheOpenConfigurationUntilItIsClosed) {
  start("VELMORA 240");
  main->setOpenConfigurationName("Bar");
  EXPECT_TRUE(main->configuration->text().endsWith(": Bar"));
  EXPECT_TRUE(button(Editor::Workspace)->isEnabled());
  click(button(CloseConfiguration));
  EXPECT_TRUE(main->configuration->text().endsWith("?????"));
  EXPECT_FALSE(button(Editor::Workspace)->isEnabled());
}

TEST_F(MainWindowTest, ShowsTheArchiveForTheChoiceOfAConfiguration) {
  start("VELMORA 240");
  click(button(ArchiveAction::Open));
  EXPECT_TRUE(main->archive->isVisible());
  EXPECT_EQ(session().archiveAction, ArchiveAction::Open);
  EXPECT_FALSE(main->workOnRegister->isEnabled());
}

TEST_F(MainWindowTest, OffersANewConfigurationButNoChoiceWhileTheArchiveIsEmpty) {
  start("VELMORA 240");
  auto* archive = static_cast<SomeArchive*>(main->archive);
  click(button(ArchiveAction::Open));
  session().archiveAction = ArchiveAction::None;  // the choice is over, and the last configuration is gone
  archive->empty = true;
  main->refresh();
  EXPECT_TRUE(main->filePages->isVisible());
  EXPECT_FALSE(button(ArchiveAction::Open)->isEnabled());
  QPushButton* const newConfiguration = button(&AbstractArchivePanel::addConfiguration);
  main->filePages->setCurrentWidget(newConfiguration->parentWidget());
  click(newConfiguration);
  EXPECT_EQ(archive->asked, QStringList{"new"});
}

TEST_F(MainWindowTest, OpensNoEditorOnASilentRegister) {
  start("VELMORA 4200");
  click(main->workOnRegister);
  constexpr int forEver = -1;
  desk->ecr.inject({.kind = simulator::Register::Fault::Kind::Silence, .command = "", .times = forEver});
  expectBox("998 (l'ECR non ha risposto)");
  click(button(Editor::Levels));
  EXPECT_EQ(editorOf(*main), nullptr);
}

// Only some registers have permission levels. The program asks for them before it opens their editor, and the line may
// have dropped just before.
TEST_F(MainWindowTest, DoesNotTakeALostLineForATableThatTheRegisterLacks) {
  start("VELMORA 4200");
  click(main->workOnRegister);
  session().link().channel.close();
  expectBox("999 (collegamento con l'ECR perso)");
  main->open(Editor::Levels);
  EXPECT_EQ(editorOf(*main), nullptr);
}

TEST_F(MainWindowTest, OpensPermissionLevelsOnlyWhereTheReleaseHasThem) {
  start("VELMORA 4200");
  click(main->workOnRegister);
  click(button(Editor::Levels));
  ASSERT_NE(editorOf(*main), nullptr);
  editorOf(*main)->close();
  session().facts.release = "R1.0.9";  // they came with R1.1.0
  expectBox(text(words::notOnThisRegister));
  click(button(Editor::Levels));
}

TEST_F(MainWindowTest, ChangesTheKeysOfATouchRegisterInFilesOnly) {
  start("VELMORA 4200");
  click(main->workOnRegister);
  expectBox(text(keyboardOnFilesOnly));
  click(button(Editor::Keyboard));
}

class PenDriveWork : public MainWindowTest {
 protected:
  PenDriveWork() {
    start("VELMORA 4200");
    desk->suite.write(driveFile, "of the register");
  }
  void openDrive() {
    click(button(ChoosePenDrive));
    main->penDrives->drives->setCurrentRow(0);
    expectBox(text(dataWillBeCopied), Reply::Yes);
    click(main->penDrives->confirm);
  }
  // As an editor does, which works on a copy in the work folder.
  void changeWorkFile() {
    desk->suite.write(workFile, "changed");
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

  // The same exchange file where the register left it and where the program works on it.
  const QString driveFile = "CHIAVETTA/krv4100/presetting_files/DBPluDesc.csv";
  const QString workFile = "Zizerivizozir/AreaWork/DBPluDesc.csv";
};

TEST_F(PenDriveWork, CopiesTheDriveOnlyWhenItIsChosenAndConfirmed) {
  click(button(ChoosePenDrive));
  EXPECT_TRUE(main->penDrives->isVisible());
  EXPECT_EQ(main->workplace->text(), text(penDriveWorkplace));
  EXPECT_NE(main->penDrives->chosenFolder(), "") << "the only drive is chosen from the start";
  main->penDrives->drives->clearSelection();
  expectBox(text(words::chooseDrive));
  click(main->penDrives->confirm);
  expectBox(text(dataWillBeCopied), Reply::No);
  QTest::keyClick(main->penDrives->drives, Qt::Key_Return);
  QTest::keyClick(main->penDrives->drives, Qt::Key_Escape);
  EXPECT_TRUE(platform::testing::waitFor([this] { return !session().onPenDrive(); }));
  EXPECT_EQ(main->workplace->text(), text(filesWorkplace));
}

TEST_F(PenDriveWork, OffersTheEditorsForADriveUntilItIsClosed) {
  openDrive();
  EXPECT_TRUE(main->filePages->isVisible());
  EXPECT_EQ(desk->suite.read(workFile), "of the register") << "the editors work on a copy of the drive's files";
  EXPECT_EQ(commandsOn(Place::Files, *main, &QWidget::isEnabled),
            (Commands{CloseConfiguration, Editor::Workspace, Editor::Keyboard}));
  EXPECT_FALSE(main->exit->isEnabled());
  click(button(CloseConfiguration));  // nothing was changed, nothing is asked
  EXPECT_TRUE(main->exit->isEnabled());
}

TEST_F(PenDriveWork, LetsTheUserLeaveWhenTheDriveWasPulledOut) {
  click(button(ChoosePenDrive));
  main->penDrives->drives->setCurrentRow(0);
  QDir(desk->suite.suite() + "/CHIAVETTA").removeRecursively();
  expectBox(text(dataWillBeCopied), Reply::Yes);
  expectBox(folderIsMissing + "\n\n   " + text(checkPenDrive));
  click(main->penDrives->confirm);
  EXPECT_TRUE(main->exit->isEnabled());
  EXPECT_FALSE(main->isBusy());
  click(main->penDrives->cancel);
  EXPECT_TRUE(main->filePages->isVisible());
}

TEST_F(PenDriveWork, NamesTheFileThatCannotBeCopied) {
  const QDir folder(desk->suite.suite() + "/CHIAVETTA/krv4100/presetting_files");
  folder.mkdir("dbgroupdesc.csv");  // a folder by the name of an exchange file
  click(button(ChoosePenDrive));
  main->penDrives->drives->setCurrentRow(0);
  expectBox(text(dataWillBeCopied), Reply::Yes);
  expectBox(copyIsImpossible + "\n\n   " + text(cannotBeTheRegisters) + "\n\n   dbgroupdesc.csv");
  click(main->penDrives->confirm);

  folder.rmdir("dbgroupdesc.csv");
  expectBox(text(dataWillBeCopied), Reply::Yes);
  click(main->penDrives->confirm);
  EXPECT_TRUE(main->filePages->isVisible());
}

TEST_F(PenDriveWork, KeepsChangesUntilTheDriveTakesThem) {
  openDrive();
  changeWorkFile();
  const QDir drives(desk->suite.suite());
  ASSERT_TRUE(QDir().rename(drives.filePath("CHIAVETTA"), drives.filePath("PULLED OUT")));
  expectBox(text(dataWillBeWrittenBack), Reply::Yes);
  expectBox(text(penDriveFolder));
  click(button(CloseConfiguration));
  EXPECT_TRUE(session().onPenDrive());
  EXPECT_TRUE(session().filesChanged);

  ASSERT_TRUE(QDir().rename(drives.filePath("PULLED OUT"), drives.filePath("CHIAVETTA")));
  QDir(session().workFolder).mkdir("DBGroupDesc.csv");  // a folder, which cannot be copied like a file
  expectBox(text(dataWillBeWrittenBack), Reply::Yes);
  expectBox(copyIsImpossible);
  click(button(CloseConfiguration));
  EXPECT_TRUE(session().filesChanged);
  EXPECT_EQ(desk->suite.read(driveFile), "of the register");

  QDir(session().workFolder).rmdir("DBGroupDesc.csv");
  expectBox(text(dataWillBeWrittenBack), Reply::Yes);
  expectBox(text(words::dataSaved));
  click(button(CloseConfiguration));
  EXPECT_FALSE(session().onPenDrive());
  EXPECT_EQ(desk->suite.read(driveFile), "changed");
  openDrive();
  EXPECT_EQ(desk->suite.read(workFile), "changed");
}

TEST_F(PenDriveWork, GivesChangesUpWhenToldTo) {
  openDrive();
  changeWorkFile();
  expectBox(text(dataWillBeWrittenBack), Reply::No);
  click(button(CloseConfiguration));
  EXPECT_FALSE(session().onPenDrive());
  EXPECT_EQ(desk->suite.read(driveFile), "of the register");
}

// The flags, numbers and texts of a drive are edited in files of another form, and converted back before the drive is
// written.
TEST_F(PenDriveWork, WritesNothingWhileItsParametersAreNotConvertedBack) {
  openDrive();
  changeWorkFile();
  letConversionFail();
  expectBox(text(dataWillBeWrittenBack), Reply::Yes);
  expectBox(text(notConverted));
  click(button(CloseConfiguration));
  EXPECT_TRUE(session().onPenDrive());
  EXPECT_EQ(desk->suite.read(driveFile), "of the register");
}

// Return presses the button that a box proposes: yes for the own changes, no where they would replace other data.
TEST_F(PenDriveWork, ReturnDoesNotReplaceTheDataOfAnotherShop) {
  for (const Language language : {Language::German, Language::Italian}) {
    start("VELMORA 4200", language);
    desk->suite.write(driveFile, "of the register");
    openDrive();
    changeWorkFile();
    desk->suite.write(driveFile, "of another shop");
    const QStringList questions = closeDriveAndPress(Qt::Key_Return, "configurator-other-drive");
    ASSERT_EQ(questions.size(), 2);
    EXPECT_TRUE(questions.back().startsWith(text(holdsOther))) << questions.back().toStdString();
    EXPECT_TRUE(session().onPenDrive() && session().filesChanged);
    EXPECT_EQ(desk->suite.read(driveFile), "of another shop");
  }
}

TEST_F(PenDriveWork, ReplacesTheDataOfAnotherShopWhenToldTo) {
  openDrive();
  changeWorkFile();
  desk->suite.write(driveFile, "of another shop");
  expectBox(text(dataWillBeWrittenBack), Reply::Yes);
  expectBox(text(holdsOther), Reply::Yes);
  expectBox(text(words::dataSaved));
  click(button(CloseConfiguration));
  EXPECT_EQ(desk->suite.read(driveFile), "changed");
}

TEST_F(PenDriveWork, SaysWhatToDoAboutAnErrorWhileWritingBack) {
  using enum platform::ErrorNumber;
  openDrive();
  changeWorkFile();
  desk->suite.write("Zizerivizozir/AreaWork/DBGroupDesc.csv", "changed");  // several files are replaced all or none
  for (const auto& [error, advice] : {std::pair(FileAlreadyOpen, closeItInTheOtherProgram),
                                      {DiskFull, penDriveFull},
                                      {PermissionDenied, writeProtected},
                                      {DeviceUnavailable, checkPenDrive}}) {
    platform::callBeforeDiskChanges([&, failed = false]() mutable {
      if (!std::exchange(failed, true))  // only the first step on the disk fails
        throw platform::RunTimeError(error);
    });
    expectBox(text(dataWillBeWrittenBack), Reply::Yes);
    expectBox(text(advice));
    click(button(CloseConfiguration));
    platform::callBeforeDiskChanges({});
    EXPECT_EQ(desk->suite.read(driveFile), "of the register");
  }
}

// The question whether the changes are written back has a button to cancel, and Escape presses it.
TEST_F(PenDriveWork, StaysOpenWhenTheUserCancels) {
  openDrive();
  changeWorkFile();
  const QStringList questions = closeDriveAndPress(Qt::Key_Escape, "configurator-write-back");
  EXPECT_EQ(questions.size(), 1) << "nothing more is asked";
  EXPECT_TRUE(session().onPenDrive() && session().filesChanged);

  // The same question comes when the user closes the whole window.
  expectBox(text(dataWillBeWrittenBack), Reply::Cancel);
  main->close();
  EXPECT_TRUE(main->isVisible() && button(Editor::Workspace)->isEnabled());
  EXPECT_EQ(desk->suite.read(driveFile), "of the register");
}

TEST_F(MainWindowTest, LeavesTheRegisterBeforeTheProgramEnds) {
  start("VELMORA 240");
  click(main->workOnRegister);
  EXPECT_THROW(main->exitCommand(), ProgramEnded);
  EXPECT_FALSE(session().link().hasAcceptedRegister());
}

TEST_F(MainWindowTest, EndsOnlyWhenTheRegisterHasHeardThatTheWorkIsOver) {
  start("VELMORA 4200");
  click(main->workOnRegister);
  EXPECT_EQ(session().link().checkBeforeSending(), 0);  // from now on the register is to hear of the end
  desk->ecr.inject({.kind = simulator::Register::Fault::Kind::GoAway, .command = {}});  // until comeBack()
  expectBox(text(endNotReported));
  main->exitCommand();  // returns, as the program does not end
  EXPECT_FALSE(session().link().hasAcceptedRegister());

  desk->ecr.comeBack();
  click(main->workOnRegister);
  expectBox(text(registerUpdates));
  EXPECT_THROW(main->exitCommand(), ProgramEnded);
}

TEST_F(MainWindowTest, ADoubleClickEmptiesTheListOfNotes) {
  start("VELMORA 240");
  session().log.addToList(" *first");
  EXPECT_EQ(main->report->count(), 2) << "with the starting line";
  const QPoint belowThem = main->report->viewport()->rect().bottomLeft() + QPoint(9, -3);
  ASSERT_EQ(main->report->itemAt(belowThem), nullptr);
  QTest::mouseClick(main->report->viewport(), Qt::LeftButton, {}, belowThem);
  QTest::mouseDClick(main->report->viewport(), Qt::LeftButton, {}, belowThem);
  EXPECT_EQ(main->report->count(), 0);
}

TEST_F(MainWindowTest, CtrlAltZIgnoresReportsAndCtrlAltLTracesTheLan) {
  start("VELMORA 240");
  QTest::keyClick(main->report, Qt::Key_Z, Qt::ControlModifier | Qt::AltModifier);
  QTest::keyClick(main->report, Qt::Key_L, Qt::ControlModifier | Qt::AltModifier | Qt::ShiftModifier);
  EXPECT_TRUE(session().ignoresPendingReports);
  EXPECT_TRUE(session().tracesLan);
  QTest::keyClick(main->report, Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(session().ignoresPendingReports) << "Ctrl alone switches nothing";
  QTest::keyClick(main->report, Qt::Key_L, Qt::ControlModifier | Qt::AltModifier);
  EXPECT_FALSE(session().tracesLan) << "the second time switches off again";
}

class EveryLanguage : public ::testing::TestWithParam<Language> {};
INSTANTIATE_TEST_SUITE_P(Languages, EveryLanguage, ::testing::ValuesIn(common::languages),
                         [](const auto& language) { return common::languageCode(language.param).toStdString(); });

TEST_P(EveryLanguage, HasItsCaptionsInFullSight) {
  const QString language = common::languageCode(GetParam());
  Desk desk("VELMORA 4200", GetParam());
  ASSERT_NE(desk.start.session, nullptr);
  Session& session = desk.session();
  MainWindow main(session, everything());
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
    expectWholeCaptions(main.fileCommands);
  }
  main.filePages->setCurrentIndex(0);
  click(button(main, ChoosePenDrive));
  picture(main, "no-pen-drive");
  click(main.penDrives->cancel);
  desk.suite.write("CHIAVETTA/krv4100/presetting_files/DBPluDesc.csv", "");
  click(button(main, ChoosePenDrive));
  picture(main, "pen-drive");
  click(main.penDrives->cancel);

  click(main.workOnRegister);
  picture(main, "register");
  expectWholeCaptions(main.registerCommands);
  {
    BusyNotice notice(session, main, words::saveData, BusyNotice::SignOfLife::Moving);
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
  click(main.workOnFiles);
}

}  // namespace

#include <QCoreApplication>
#include <QScopeGuard>
#include <QTest>
#include <QTimer>

#include "configurator/archive/archivepanel.h"
#include "configurator/core/asking.h"
#include "configurator/core/messages.h"
#include "configurator/transfer/paintthrottle.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/tests/registerdata.h"
#include "configurator/transfer/transferwindow.h"
#include "configurator/windowtable.h"
#include "devices/timeoutlimit.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::savePicture;

constexpr auto paymentsCaption = Text{241};
constexpr auto nothingChosen = Text{557};
constexpr auto configurationIsReplaced = Text{561};
constexpr auto confirmOperation = Text{562};
constexpr auto willBeLoaded = Text{564};
constexpr auto registerIsReplaced = Text{565};
constexpr auto notCompleted = Text{568};
constexpr auto loadNotCompleted = Text{570};
constexpr auto configurationExists = Text{665};
constexpr auto otherRegister = Text{1273};
constexpr auto balancesAreLost = Text{1410};

// The window shows for each data file how many records have been moved, or a word, and a picture of how it ended.
QString counterOf(const TransferWindow& window, Counter file) {
  return window.counterLabels[std::size_t(file)]->text();
}
QString nameOf(const TransferWindow& window, Counter file) {
  return window.nameLabels[std::size_t(file)]->text();
}
QPixmap resultOf(const TransferWindow& window, Counter file) {
  return window.stateLabels[std::size_t(file)]->pixmap();
}
QString lastLine(const TransferWindow& window) {
  return window.logList->item(window.logList->count() - 1)->text();
}

// Presses the keys that switch the trace of the formats on or off. While it is on, the window shows when a transfer has
// started and ended.
void toggleTraceAndTimes(TransferWindow& window) {
  QTest::keyClick(&window, Qt::Key_T, Qt::ControlModifier | Qt::AltModifier);
}

class EveryLanguage : public ::testing::TestWithParam<Language> {};
INSTANTIATE_TEST_SUITE_P(Languages, EveryLanguage, ::testing::ValuesIn(common::languages),
                         [](const auto& language) { return common::languageCode(language.param).toStdString(); });

// Calls back once, as soon as the condition holds while something else runs.
class Meanwhile : public QTimer {
 public:
  Meanwhile(std::function<bool()> condition, std::function<void()> act) {
    connect(this, &QTimer::timeout, this, [this, condition, act] {
      if (!condition())
        return;
      stop();
      act();
    });
    start(1);
  }
};

// Starts a transfer of everything, and calls look() while it runs, as soon as the window has counted all departments.
void transferEverythingAndLook(TransferWindow& window, const LinkedDesk& desk, const std::function<void()>& look) {
  const QString allDepartments = QString::number(recordCount(desk.ecr, departments));
  window.everythingBox->click();
  if (desk.session.transferMode == TransferMode::Upload)
    expectBox(desk.session.texts[willBeLoaded], Reply::Yes);
  const Meanwhile check([&] { return counterOf(window, Counter::Departments) == allDepartments; }, look);
  window.startButton->click();
  EXPECT_FALSE(check.isActive()) << "the counter has not been seen while the transfer ran";
  EXPECT_EQ(counterOf(window, Counter::Departments), allDepartments);
}

// Saves pictures of the window before, during and after a transfer. savePicture() fails if the window is too large, if
// its controls have too little room, or if one of its commands does nothing.
TEST_P(EveryLanguage, ShowsWhereATransferStands) {
  const QString code = common::languageCode(GetParam());
  LinkedDesk desk("VELMORA 4200", GetParam());
  desk.openNewConfiguration("PANIFICIO_ROSSI");
  for (const auto& [mode, name] :
       {std::pair(TransferMode::Download, "transfer-download"), {TransferMode::Upload, "transfer-upload"}}) {
    desk.session.transferMode = mode;
    TransferWindow window(desk.session, nullptr);
    window.show();
    const auto saveStage = [&, picture = QString(name)](const char* stage) {
      savePicture(window, picture + stage, code);
    };
    saveStage("-before");
    transferEverythingAndLook(window, desk, [&] { saveStage("-during"); });
    saveStage("-after");
  }
}

// The register takes its time for each bar-code PLU. Their counter shows how many there are, and the progress bar
// stands where the first of them belongs among the records of both files.
TEST(TransferProgress, FollowsTheRecords) {
  LinkedDesk desk;
  const Step steps[] = {stepOf(datafiles::hourBands), stepOf(datafiles::barCodePlu)};
  desk.openNewConfiguration("ROSSI");
  Report report;
  ASSERT_EQ(downloadFromRegister(desk.session, allGroups(), report, steps), 0);
  const int hourBandCount = recordCount(desk.ecr, hourBands), pluCount = report.recordCount;
  ASSERT_GT(pluCount, 1);

  desk.session.transferMode = TransferMode::Upload;
  TransferWindow window(desk.session, nullptr, steps);
  window.show();
  window.everythingBox->click();
  desk.ecr.inject({.kind = Fault::Kind::Delay,
                   .command = command::loadBarCodePlu,
                   .value = 2 * PaintThrottle::interval,
                   .times = pluCount});
  expectBox(desk.session.texts[willBeLoaded], Reply::Yes);
  const Meanwhile check(
      [&] { return counterOf(window, Counter::BarCodePlu) == QStringLiteral("1 / %1").arg(pluCount); },
      [&] {
        EXPECT_EQ(window.progressBar->value(), hourBandCount + 1);
        EXPECT_EQ(window.progressBar->maximum(), hourBandCount + pluCount);
      });
  window.startButton->click();
  EXPECT_FALSE(check.isActive()) << "the counter has not been seen";
  EXPECT_EQ(counterOf(window, Counter::BarCodePlu), QString::number(pluCount));
  EXPECT_EQ(window.progressBar->value(), window.progressBar->maximum());
}

// transferEverythingAndLook() calls the given function while the transfer runs. Meanwhile the user can neither start
// another transfer nor close the window. Afterwards he can do both.
TEST_P(EveryLanguage, LetsNobodyLeaveOrRepeatARunningTransfer) {
  LinkedDesk desk("VELMORA 4200", GetParam());
  desk.openNewConfiguration("ROSSI");
  for (const TransferMode mode : {TransferMode::Download, TransferMode::Upload}) {
    SCOPED_TRACE(mode == TransferMode::Download ? "download" : "upload");
    desk.session.transferMode = mode;
    TransferWindow window(desk.session, nullptr);
    window.show();
    transferEverythingAndLook(window, desk, [&window] {
      EXPECT_FALSE(window.startButton->isEnabled());
      EXPECT_FALSE(window.exitAction->isEnabled());
      window.close();
      EXPECT_TRUE(window.isVisible());
    });
    EXPECT_TRUE(window.startButton->isEnabled()) << "the transfer has ended";
    window.exitAction->trigger();
    EXPECT_FALSE(window.isVisible()) << "the transfer has ended";
  }
}

// Opens the window for a transfer between the desk's register and a configuration that has just been downloaded from
// it. Everything is ticked, and nothing has been started.
std::unique_ptr<TransferWindow> openWithEverythingTicked(LinkedDesk& desk, TransferMode mode) {
  desk.openNewConfiguration("PANIFICIO_ROSSI");
  Report report;
  EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report), 0) << report.lines.join('\n').toStdString();
  desk.session.transferMode = mode;
  auto window = std::make_unique<TransferWindow>(desk.session, nullptr);
  window->show();
  window->everythingBox->click();
  return window;
}

// A customer owes the shop something. An upload deletes that balance, and the question before it and its log must say
// so.
TEST_P(EveryLanguage, NamesTheBalancesThatALoadDeletesBeforeAndAfterIt) {
  LinkedDesk desk("VELMORA 420", GetParam());
  const auto window = openWithEverythingTicked(desk, TransferMode::Upload);
  constexpr int anyCustomer = 2;
  setBalance(desk.ecr, anyCustomer, "12,50");
  const QString loss = desk.session.texts[balancesAreLost];
  expectBox(loss, Reply::Yes);
  window->startButton->click();
  EXPECT_EQ(window->logList->findItems(loss, Qt::MatchContains).size(), 1);
  window->logList->setCurrentItem(window->logList->findItems(loss, Qt::MatchContains).value(0));
  savePicture(*window, "transfer-costs", common::languageCode(GetParam()));
}

// All steps of a download. None moves anything, but each counts 250 records. The first three end with refused records,
// without data on the register, and as failed, the others as done.
std::vector<Step> simulatedSteps() {
  static constexpr Outcome outcomes[] = {{Outcome::Kind::Partial, 5, 2}, Outcome::absent(), Outcome::failed(5)};
  static std::size_t next;
  static constexpr Mover mover{.download = [](Session& session, Progress& progress) {
    progress.showRecordsDone(250);
    for (const DataFile& file : dataFiles())
      platform::appendFile(file.path(session), {});
    return next < std::size(outcomes) ? outcomes[next++] : Outcome::done();
  }};
  next = 0;
  std::vector<Step> steps(transferSteps().begin(), transferSteps().end());
  for (Step& step : steps) {
    step.database = nullptr;
    step.mover = &mover;
  }
  return steps;
}

std::unique_ptr<TransferWindow> openAndDownloadEverything(LinkedDesk& desk, const std::vector<Step>& steps) {
  desk.openNewConfiguration("PANIFICIO_ROSSI");
  desk.session.transferMode = TransferMode::Download;
  auto window = std::make_unique<TransferWindow>(desk.session, nullptr, steps);
  window->show();
  window->everythingBox->click();
  window->startButton->click();
  return window;
}

// The window has a counter for each data file, and these two models have the most. The simulated steps of this download
// move nothing, but each has its counter show 250. savePicture() fails if the window is too large or its controls have
// too little room.
TEST_P(EveryLanguage, HasRoomForAllCounters) {
  for (const auto& [model, counters] : {std::pair{"VELMORA 4200", 22}, {"VELMORA 180", 19}}) {
    SCOPED_TRACE(model);
    LinkedDesk desk(model, GetParam());
    const std::vector<Step> steps = simulatedSteps();
    const auto window = openAndDownloadEverything(desk, steps);
    const auto hasCounted = [](const QLabel* counter) { return counter != nullptr && counter->text() == "250"; };
    EXPECT_EQ(std::ranges::count_if(window->counterLabels, hasCounted), counters);
    savePicture(*window, "transfer-counters-" + QString::number(counters), common::languageCode(GetParam()));
  }
}

// Beside the counter of each data file stand the file's name and a picture of how it ended. The simulated steps of this
// download move nothing. The first, that of the departments, ends as if the register had refused some records, so the
// download is not complete. The step of the hour bands ends as done, so it must have another picture.
TEST_P(EveryLanguage, NamesEachFileAndShowsHowItEnded) {
  for (const char* const model : {"VELMORA 4200", "VELMORA 180"}) {
    SCOPED_TRACE(model);
    LinkedDesk desk(model, GetParam());
    const std::vector<Step> steps = simulatedSteps();
    const auto window = openAndDownloadEverything(desk, steps);
    EXPECT_EQ(nameOf(*window, Counter::IndirectAccess), "PLU I.A.") << "the whole name would take too much room";
    EXPECT_EQ(nameOf(*window, Counter::Payments), desk.session.texts.trimmed(paymentsCaption));
    EXPECT_NE(resultOf(*window, Counter::Departments).toImage(), resultOf(*window, Counter::HourBands).toImage());
    EXPECT_EQ(lastLine(*window), desk.session.texts[notCompleted]);
  }
}

// The question before an upload names what the register will lose. So the program first asks the register for the
// balances of its customers. It gets no answer here, so it must say that in place of the question, and not begin.
TEST(TransferQuestion, IsNotAskedWhileTheRegisterIsSilent) {
  LinkedDesk desk("VELMORA 420");
  const auto window = openWithEverythingTicked(desk, TransferMode::Upload);
  const QStringList before = desk.ecr.dump();
  devices::setMaxTimeout(5);
  const auto restore = qScopeGuard([] { devices::setMaxTimeout(0); });
  const auto* const questionForALoss = command::readAccount;
  constexpr int moreOftenThanItIsRepeated = 10;
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = questionForALoss, .times = moreOftenThanItIsRepeated});
  expectBox(noAnswerText(desk.session));
  window->startButton->click();
  EXPECT_EQ(desk.ecr.dump(), before);
  EXPECT_TRUE(window->startButton->isEnabled());
}

// The line drops at the first command after the click on Start. The program opens it again by itself, and then asks the
// user whether to begin. Any other box would fail the test.
TEST(TransferQuestion, IsAskedOnceADroppedLineIsOpenAgain) {
  using enum TransferMode;
  for (const auto& [mode, question] : {std::pair(Download, confirmOperation), {Upload, willBeLoaded}}) {
    SCOPED_TRACE(mode == Download ? "download" : "upload");
    LinkedDesk desk("VELMORA 420");
    const auto window = openWithEverythingTicked(desk, mode);
    desk.ecr.inject({.kind = Fault::Kind::DropLine, .command = {}});
    expectBox(desk.session.texts[question], Reply::No);
    window->startButton->click();
  }
}

// The cable has been put into another register since the window opened. After the click on Start, a box must say so in
// place of the question whether to begin. Any other box would fail the test.
TEST(TransferQuestion, IsNotAskedForAnotherRegister) {
  const QString codeOfAnotherRegister = "997";
  for (const TransferMode mode : {TransferMode::Download, TransferMode::Upload}) {
    SCOPED_TRACE(mode == TransferMode::Download ? "download" : "upload");
    LinkedDesk desk("VELMORA 420");
    const auto window = openWithEverythingTicked(desk, mode);
    connectAnotherRegister(desk.ecr);
    expectBox(codeOfAnotherRegister + " (" + desk.session.texts[otherRegister]);
    window->startButton->click();
  }
}

class TransferWindowTest : public ::testing::Test {
 protected:
  TransferWindowTest() { desk.openNewConfiguration("ROSSI"); }
  std::unique_ptr<TransferWindow> open(TransferMode mode) {
    desk.session.transferMode = mode;
    auto window = std::make_unique<TransferWindow>(desk.session, nullptr);
    window->show();
    return window;
  }
  // Copies a new configuration from the model's default one, which lacks these files, and leaves the window open.
  std::unique_ptr<TransferWindow> createFromDefaultWithout(std::initializer_list<const DataFile*> files) {
    desk.openNewConfiguration(defaultConfigurationName(desk.session));
    Report report;
    EXPECT_EQ(downloadFromRegister(desk.session, allGroups(), report), 0);
    for (const DataFile* const file : files)
      platform::deleteFile(desk.file(*file));
    desk.openNewConfiguration("ROSSI");
    auto window = open(TransferMode::NewConfiguration);
    window->databasesBox->click();
    window->startButton->click();
    return window;
  }
  const QString& text(Text entry) { return desk.session.texts[entry]; }

  LinkedDesk desk{"VELMORA 360"};
};

// The window shows the configuration's name, here of 5 letters, then of 100.
TEST_F(TransferWindowTest, IsNoWiderForALongName) {
  std::set<int> widths;
  for (const int length : {5, 100}) {
    desk.openNewConfiguration(QString(length, u'W'));
    TransferWindow window(desk.session, nullptr);
    window.show();
    widths.insert(window.centralWidget()->minimumSizeHint().width());
  }
  EXPECT_EQ(widths.size(), 1u);
}

TEST_F(TransferWindowTest, StartsNothingBeforeTheUserHasChosenData) {
  const auto window = open(TransferMode::Download);
  expectBox(text(nothingChosen));
  window->startButton->click();
  EXPECT_TRUE(desk.ecr.commands().empty());
}

// The first download goes into an empty configuration, so nothing is asked. Before the second, the user says that he
// does not want to replace the data of the first. Enter presses the start button while a check box has the focus.
TEST_F(TransferWindowTest, DownloadsOverFormerDataOnlyWithTheUsersConsent) {
  const auto window = open(TransferMode::Download);
  window->databasesBox->click();
  QTest::keyClick(window->databasesBox, Qt::Key_Return);
  EXPECT_FALSE(resultOf(*window, Counter::Departments).isNull()) << "nothing has been downloaded";
  const auto before = desk.files();
  desk.ecr.forgetCommands();
  expectBox(text(configurationIsReplaced), Reply::No);
  window->startButton->click();
  EXPECT_EQ(desk.files(), before);
  const QByteArray whoIsThere = "#TRC";
  for (const QByteArray& command : desk.ecr.commands())
    EXPECT_TRUE(command.startsWith(whoIsThere)) << command.toStdString() << " asks more than who is there";
  const QString lineBelowAnEmptyOne = window->logList->item(1)->text();
  EXPECT_TRUE(lineBelowAnEmptyOne.contains(desk.session.texts.trimmed(words::operationCancelled)));
}

// The register has fewer departments than the configuration, so the upload ends before it changes any data.
TEST_F(TransferWindowTest, SaysThatALoadWasNotCompletedWhenDepartmentsDoNotFit) {
  Report report;
  ASSERT_EQ(downloadFromRegister(desk.session, databases, report), 0);
  setRecordCount(desk.ecr, departments, 10);
  const auto window = open(TransferMode::Upload);
  window->everythingBox->click();
  expectBox(text(registerIsReplaced), Reply::Yes);
  expectBox("DB Reparti su ECR non");
  expectBox(text(loadNotCompleted));
  window->startButton->click();
  EXPECT_EQ(lastLine(*window), text(notCompleted));
  EXPECT_TRUE(desk.session.mayNeedEndOfWork) << "an upload has begun, so the register gets an end-of-work step later";
  savePicture(*window, "transfer-upload-refused", "ITA");
}

// KO stands beside a file that the new configuration must have, NP beside one that it need not have.
TEST_F(TransferWindowTest, ShowsWhichFilesANewConfigurationHasGot) {
  const auto window = createFromDefaultWithout({&datafiles::hourBands, &datafiles::operators});
  EXPECT_EQ(counterOf(*window, Counter::Departments), "OK");
  EXPECT_EQ(counterOf(*window, Counter::HourBands), "KO");
  EXPECT_EQ(counterOf(*window, Counter::Operators), "NP");
  savePicture(*window, "transfer-new", "ITA");
}

// If the user leaves the window without having filled the new configuration, the main window removes its folder, which
// session.createdFolder names. Here files have been copied from the default configuration, which lacks the hour bands.
TEST_F(TransferWindowTest, KeepsANewConfigurationThatHasFilesThoughOneIsMissing) {
  const auto window = createFromDefaultWithout({&datafiles::hourBands});
  window->exitAction->trigger();
  EXPECT_EQ(desk.session.createdFolder, "");
}

TEST_F(TransferWindowTest, ClosesWithoutHavingStarted) {
  const auto window = open(TransferMode::NewConfiguration);
  window->close();
  EXPECT_FALSE(window->isVisible());
  EXPECT_EQ(desk.session.transferMode, TransferMode::Idle);
}

// The boxes with which the user chooses the keyboard, the operators and the accounts.
QStringList statesOfBoxes(const TransferWindow& window) {
  QStringList states;
  for (const QCheckBox* box : {window.keyboardBox, window.operatorsBox, window.accountsBox})
    states += box == nullptr ? "hidden" : box->isEnabled() ? "enabled" : "disabled";
  return states;
}

// Opens the window for each kind of transfer, and calls look().
void openInEachMode(const char* model, const std::function<void(TransferWindow&)>& look) {
  LinkedDesk desk(model);
  desk.openNewConfiguration("ROSSI");
  for (const auto& [mode, name] : {std::pair{TransferMode::Upload, ", upload"},
                                   {TransferMode::Download, ", download"},
                                   {TransferMode::NewConfiguration, ", new configuration"}}) {
    SCOPED_TRACE(std::string(model) + name);
    desk.session.transferMode = mode;
    TransferWindow window(desk.session, nullptr);
    window.show();
    look(window);
  }
}

// With these boxes the user chooses the keyboard, the operators and the accounts. A failure names the model and the
// kind of transfer.
TEST(GroupBoxes, AreAvailableByModel) {
  const struct {
    const char* model;
    QStringList keyboardOperatorsAndAccounts;
  } cases[] = {
      {"VELMORA 360", {"enabled", "enabled", "enabled"}}, {"VELMORA 420", {"enabled", "hidden", "hidden"}},
      {"VELMORA 180", {"enabled", "hidden", "hidden"}},   {"VELMORA 150", {"enabled", "enabled", "hidden"}},
      {"QLP60F", {"enabled", "disabled", "disabled"}},    {"QLP120FX", {"enabled", "hidden", "hidden"}},
      {"VTAP", {"hidden", "hidden", "hidden"}},           {"VELMORA 1800", {"hidden", "hidden", "hidden"}},
      {"VELMORA 4200", {"hidden", "hidden", "hidden"}},   {"VELMORA 240", {"enabled", "disabled", "disabled"}}};
  for (const auto& each : cases)
    openInEachMode(each.model, [&each](const TransferWindow& window) {
      EXPECT_EQ(statesOfBoxes(window), each.keyboardOperatorsAndAccounts);
    });
}

// While "everything" is ticked, the user cannot tick anything else. Afterwards each box must be offered as before.
TEST(GroupBoxes, AreAsBeforeOnceEverythingIsNoLongerTicked) {
  for (const char* const model : {"VELMORA 360", "VELMORA 420", "VELMORA 180", "VELMORA 150", "QLP60F", "QLP120FX",
                                  "VTAP", "VELMORA 1800", "VELMORA 4200", "VELMORA 240"}) {
    openInEachMode(model, [](TransferWindow& window) {
      const QStringList before = statesOfBoxes(window);
      window.everythingBox->click();
      EXPECT_FALSE(statesOfBoxes(window).contains("enabled"));
      window.everythingBox->click();
      EXPECT_EQ(statesOfBoxes(window), before);
    });
  }
}

// Support can have the formats traced. Meanwhile the window shows when a transfer has started and ended.
TEST_F(TransferWindowTest, ShowsItsTimesWhileTheTraceIsOn) {
  const auto window = open(TransferMode::Download);
  toggleTraceAndTimes(*window);
  window->databasesBox->click();
  window->startButton->click();
  EXPECT_TRUE(window->startTimeLabel->isVisible());
  EXPECT_NE(window->startTimeLabel->text(), "");
  EXPECT_TRUE(window->endTimeLabel->isVisible());
  EXPECT_NE(window->endTimeLabel->text(), "");
  savePicture(*window, "transfer-times", "ITA");
  toggleTraceAndTimes(*window);
  EXPECT_FALSE(window->startTimeLabel->isVisible());
  EXPECT_FALSE(window->endTimeLabel->isVisible());
}

// Support can have the formats traced, and the same keys switch the trace on and off. It is switched on in one window,
// so the next window must switch it off.
TEST_F(TransferWindowTest, LeavesTheTraceOnForTheNextWindow) {
  toggleTraceAndTimes(*open(TransferMode::Download));
  const auto window = open(TransferMode::Upload);
  EXPECT_TRUE(desk.session.tracesFormats);
  toggleTraceAndTimes(*window);
  EXPECT_FALSE(desk.session.tracesFormats);
}

// The program asks for the new configuration's name. BIANCHI exists and is for another model, as its Ref.txt says, so
// the program asks again.
TEST(Program, DownloadsIntoNoConfigurationOfAnotherModel) {
  LinkedDesk desk("VELMORA 240");
  const QByteArray velmora420 = "6\r\n0\r\n0\r\n";
  desk.suite.write("Zizerivizozir/Clienti/BIANCHI/Ref.txt", velmora420);
  MainWindow main(desk.session, windowTable());
  const QString anyQuestion;
  platform::testing::expectInput(anyQuestion, "BIANCHI");
  expectBox(desk.session.texts.lines({configurationExists, words::ofAnotherModel}));
  const QString cancelled;
  platform::testing::expectInput(anyQuestion, cancelled);
  main.findChild<ArchivePanel*>()->downloadConfiguration();
  EXPECT_EQ(main.findChild<TransferWindow*>(), nullptr) << "the window for the download has opened";
}

// A technician downloads a register into the new configuration BIANCHI, uploads that to the register, and then opens it
// without a register.
TEST(Program, DownloadsLoadsAndOpensAConfigurationFromItsMainWindow) {
  LinkedDesk desk;
  MainWindow main(desk.session, windowTable());
  main.show();
  auto* const archive = main.findChild<ArchivePanel*>();
  const auto transferEverything = [&] {
    auto* const window = main.findChild<TransferWindow*>();
    ASSERT_NE(window, nullptr);
    EXPECT_FALSE(main.isEnabled());
    window->everythingBox->click();
    window->startButton->click();
    EXPECT_FALSE(resultOf(*window, Counter::Departments).isNull());
    window->exitAction->trigger();
    EXPECT_TRUE(main.isEnabled());
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  };
  const auto chooseFirstConfigurationTo = [&](ArchiveAction action) {
    archive->offerConfigurationsFor(action);
    archive->configurationList->setCurrentRow(0);
    archive->confirmButton->click();
  };

  const QString anyQuestion;  // the next one is for the configuration's name
  platform::testing::expectInput(anyQuestion, "BIANCHI");
  archive->downloadConfiguration();
  transferEverything();
  EXPECT_EQ(configurationNames(desk.session), QStringList("BIANCHI"));

  chooseFirstConfigurationTo(ArchiveAction::UploadToRegister);
  expectBox(desk.session.texts[willBeLoaded], Reply::Yes);
  transferEverything();

  desk.session.link().close();
  chooseFirstConfigurationTo(ArchiveAction::Open);
  EXPECT_TRUE(main.configurationLabel->text().contains("BIANCHI"));
}

// A PaintThrottle has its window painted at most every 100 milliseconds. Right before that it calls the given function,
// which here notes the value to paint. The value counts to 50 and then to 60, much faster than that.
TEST(PaintThrottle, PaintsManyChangesTogetherAndNeverLeavesTheLastUnpainted) {
  struct Counter : QWidget {
    void paintEvent(QPaintEvent*) override { painted.push_back(prepared); }
    int value = 0;
    int prepared = 0;
    std::vector<int> painted;
  } window;
  window.show();
  ASSERT_TRUE(platform::testing::waitFor([&] { return !window.painted.empty(); }));
  const auto countTo = [&](int last) {
    while (window.value < last) {
      ++window.value;
      window.update();
      QCoreApplication::sendPostedEvents();
    }
  };
  {
    const PaintThrottle pace(window, [&] { window.prepared = window.value; });
    window.painted.clear();
    countTo(50);
    EXPECT_EQ(window.painted, std::vector{1}) << "only the first change is painted at once";
    EXPECT_TRUE(platform::testing::waitFor([&] { return window.painted.back() == 50; })) << "the last is not painted";
    countTo(60);
  }
  QCoreApplication::sendPostedEvents();
  EXPECT_EQ(window.painted.back(), 60) << "the last change is not painted when the throttle ends";
}

}  // namespace

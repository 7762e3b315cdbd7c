#include <QCoreApplication>
#include <QScopeGuard>
#include <QTest>
#include <QTimer>

#include "configurator/archive/archivepanel.h"
#include "configurator/core/asking.h"
#include "configurator/core/messages.h"
#include "configurator/transfer/paintingpace.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/transferwindow.h"
#include "configurator/windowtable.h"
#include "devices/patience.h"
#include "simulator/memory/memory.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::boxes::Reply;
using platform::testing::savePicture;

constexpr auto willBeLoaded = Text{564};
constexpr auto notCompleted = Text{568};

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

TEST_P(EveryLanguage, ShowsWhereATransferStands) {
  const QString code = common::languageCode(GetParam());
  LinkedDesk desk("VELMORA 4200", GetParam());
  for (const TransferMode mode : {TransferMode::Download, TransferMode::Upload}) {
    const bool upload = mode == TransferMode::Upload;
    const QString name = upload ? "transfer-upload" : "transfer-download";
    if (!upload)
      desk.choose("PANIFICIO_ROSSI");
    desk.session.transferMode = mode;
    TransferWindow window(desk.session, nullptr);
    window.show();
    savePicture(window, name + "-before", code);

    window.everything->click();
    if (upload)
      expectBox(desk.session.texts[willBeLoaded], Reply::Yes);
    const Meanwhile picture([&] { return window.counters[0]->text() == "250"; },
                            [&] {
                              EXPECT_FALSE(window.start->isEnabled());
                              EXPECT_FALSE(window.exit->isEnabled());
                              window.close();
                              EXPECT_TRUE(window.isVisible());
                              savePicture(window, name + "-during", code);
                            });
    window.start->click();
    EXPECT_FALSE(picture.isActive());
    EXPECT_TRUE(window.start->isEnabled());
    EXPECT_EQ(window.counters[0]->text(), "250");
    savePicture(window, name + "-after", code);
    window.exit->trigger();
    EXPECT_FALSE(window.isVisible());
  }
}

// What the register counts itself is named before it goes and after.
TEST_P(EveryLanguage, NamesWhatALoadCosts) {
  LinkedDesk desk("VELMORA 420", GetParam());
  desk.choose("PANIFICIO_ROSSI");
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, allGroups(), report), 0);
  simulator::Database& accounts = *desk.ecr.memory().database(39);
  (*accounts.find(1, "2"))[std::ssize(accounts.layout().fields)] = "12,50";
  desk.session.transferMode = TransferMode::Upload;
  TransferWindow window(desk.session, nullptr);
  window.show();
  window.everything->click();
  const QString balances = desk.session.texts[Text{1410}];
  expectBox(balances, Reply::Yes);
  window.start->click();
  EXPECT_EQ(window.report->findItems(balances, Qt::MatchContains).size(), 1);
  window.report->setCurrentItem(window.report->findItems(balances, Qt::MatchContains).value(0));
  savePicture(window, "transfer-costs", common::languageCode(GetParam()));
}

// Each way in which a step can end, on the models that have the most of them.
TEST_P(EveryLanguage, HasRoomForAllCounters) {
  static constexpr Outcome outcomes[] = {{Outcome::Kind::Refused, 5, 2}, Outcome::absent(), Outcome::failed(5)};
  static std::size_t next;
  static constexpr Mover mover{.download = [](Session& session, Progress& progress) {
    progress.count(250);
    for (const DataFile& file : dataFiles())
      platform::appendFile(file.path(session), {});
    return next < std::size(outcomes) ? outcomes[next++] : Outcome::done();
  }};
  std::vector<Step> steps(transferSteps().begin(), transferSteps().end());
  for (Step& step : steps) {
    step.database = nullptr;
    step.mover = &mover;
  }
  for (const auto& [model, counters] : {std::pair{"VELMORA 4200", 22}, {"VELMORA 180", 19}}) {
    LinkedDesk desk(model, GetParam());
    desk.choose("PANIFICIO_ROSSI");
    desk.session.transferMode = TransferMode::Download;
    TransferWindow window(desk.session, nullptr, steps);
    window.show();
    EXPECT_EQ(window.operators, nullptr);
    window.everything->click();
    next = 0;
    window.start->click();
    const auto hasCounted = [](const QLabel* counter) { return counter != nullptr && counter->text() == "250"; };
    EXPECT_EQ(std::ranges::count_if(window.counters, hasCounted), counters);
    EXPECT_EQ(window.names[18]->text(), "PLU I.A.");
    EXPECT_EQ(window.names[3]->text(), desk.session.texts.trimmed(Text{241}));
    EXPECT_NE(window.results[0]->pixmap().toImage(), window.results[4]->pixmap().toImage());
    EXPECT_EQ(window.report->item(window.report->count() - 1)->text(), desk.session.texts[notCompleted]);
    savePicture(window, "transfer-counters-" + QString::number(counters), common::languageCode(GetParam()));
  }
}

// What will be lost must be known before the user agrees to it.
TEST(LoadQuestion, IsNotAskedWhileTheRegisterIsSilent) {
  LinkedDesk desk("VELMORA 420");
  desk.choose("ROSSI");
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, allGroups(), report), 0);
  desk.session.transferMode = TransferMode::Upload;
  TransferWindow window(desk.session, nullptr);
  window.show();
  window.everything->click();
  const QStringList before = desk.ecr.dump();
  devices::setLongestWait(5);
  const auto restore = qScopeGuard([] { devices::setLongestWait(0); });
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = "$3913", .times = 10});
  expectBox(silenceText(desk.session));
  window.start->click();
  EXPECT_EQ(desk.ecr.dump(), before);
  EXPECT_TRUE(window.start->isEnabled());
}

TEST(TransferQuestion, IsAskedOnlyWhenTheLinkedRegisterIsThere) {
  using enum TransferMode;
  for (const auto& [mode, question] : {std::pair(Download, Text{562}), {Upload, willBeLoaded}}) {
    LinkedDesk desk("VELMORA 420");
    desk.choose("ROSSI");
    Report report;
    ASSERT_EQ(downloadConfiguration(desk.session, {Group::Databases}, report), 0);
    desk.session.transferMode = mode;
    TransferWindow window(desk.session, nullptr);
    window.show();
    window.everything->click();
    desk.ecr.inject({.kind = Fault::Kind::DropLine, .command = {}});
    expectBox(desk.session.texts[question], platform::boxes::Reply::No);
    window.start->click();

    desk.ecr.setIdentity("KRV1800", "V1.10", "R1.1.0");
    expectBox("997 (" + desk.session.texts[Text{1273}]);
    window.start->click();
  }
}

class TransferWindowTest : public ::testing::Test {
 protected:
  TransferWindowTest() { desk.choose("ROSSI"); }
  std::unique_ptr<TransferWindow> open(TransferMode mode) {
    desk.session.transferMode = mode;
    auto window = std::make_unique<TransferWindow>(desk.session, nullptr);
    window->show();
    return window;
  }
  const QString& text(Text entry) { return desk.session.texts[entry]; }

  LinkedDesk desk{"VELMORA 360"};
};

TEST_F(TransferWindowTest, IsNoWiderForALongName) {
  std::set<int> widths;
  for (const int length : {5, 100}) {
    desk.choose(QString(length, u'W'));
    TransferWindow window(desk.session, nullptr);
    window.show();
    widths.insert(window.centralWidget()->minimumSizeHint().width());
  }
  EXPECT_EQ(widths.size(), 1u);
}

TEST_F(TransferWindowTest, StartsNothingWithoutChoiceOrConsent) {
  const auto window = open(TransferMode::Download);
  expectBox(text(Text{557}));
  window->start->click();
  EXPECT_TRUE(desk.ecr.commands().empty());

  window->databases->click();
  window->start->click();
  EXPECT_EQ(window->results[0]->pixmap().isNull(), false);
  const auto before = desk.files();
  desk.ecr.forgetCommands();
  expectBox(text(Text{561}), Reply::No);
  window->start->click();
  EXPECT_EQ(desk.files(), before);
  for (const QByteArray& command : desk.ecr.commands())
    EXPECT_TRUE(command.startsWith("#TRC")) << command.toStdString() << " asks more than who is there";
  EXPECT_TRUE(window->report->item(1)->text().contains(desk.session.texts.trimmed(words::operationCancelled)));
}

TEST_F(TransferWindowTest, SaysThatALoadFailed) {
  open(TransferMode::Download);
  Report report;
  ASSERT_EQ(downloadConfiguration(desk.session, databases, report), 0);
  desk.ecr.setRecords(32, 0, 10);
  const auto window = open(TransferMode::Upload);
  window->everything->click();
  expectBox(text(Text{565}), Reply::Yes);
  expectBox("DB Reparti su ECR non");
  expectBox(text(Text{570}));
  window->start->click();
  EXPECT_EQ(window->report->item(window->report->count() - 1)->text(), text(notCompleted));
  EXPECT_TRUE(desk.session.hasSent);
  savePicture(*window, "transfer-upload-refused", "ITA");
}

TEST_F(TransferWindowTest, FillsANewConfiguration) {
  Report report;
  desk.choose("Default_3050EJ");
  ASSERT_EQ(downloadConfiguration(desk.session, databases, report), 0);
  platform::deleteFile(desk.file("Descr.ORA"));
  desk.choose("ROSSI");
  const auto window = open(TransferMode::NewConfiguration);
  window->databases->click();
  QTest::keyClick(window.get(), Qt::Key_T, Qt::ControlModifier | Qt::AltModifier);
  window->start->click();
  EXPECT_EQ(window->counters[0]->text(), "OK");
  EXPECT_EQ(window->counters[4]->text(), "KO");
  EXPECT_EQ(window->counters[16]->text(), "NP");
  EXPECT_TRUE(window->endTime->isVisible());
  savePicture(*window, "transfer-new", "ITA");
  window->exit->trigger();
  EXPECT_TRUE(platform::folderExists(desk.session.configurationFolder));
}

TEST_F(TransferWindowTest, RemovesANewConfigurationThatStayedEmpty) {
  const QString folder = desk.session.configurationFolder;
  const auto window = open(TransferMode::NewConfiguration);
  window->close();
  EXPECT_FALSE(window->isVisible());
  EXPECT_FALSE(platform::folderExists(folder));
  EXPECT_EQ(desk.session.transferMode, TransferMode::Idle);
}

TEST(GroupBoxes, AreOfferedByModel) {
  // Keyboard, operators, accounts: enabled, disabled or hidden.
  const std::pair<const char*, const char*> cases[] = {
      {"VELMORA 360", "EEE"}, {"VELMORA 420", "E--"},  {"VELMORA 180", "E--"},
      {"VELMORA 150", "EE-"}, {"QLP60F", "EDD"},       {"QLP120FX", "E--"},
      {"VTAP", "---"},        {"VELMORA 1800", "---"}, {"VELMORA 240", "EDD"}};
  for (const auto& [model, offered] : cases) {
    LinkedDesk desk(model);
    desk.choose("ROSSI");
    for (const auto mode : {TransferMode::Upload, TransferMode::NewConfiguration}) {
      desk.session.transferMode = mode;
      TransferWindow window(desk.session, nullptr);
      window.show();
      window.everything->click();
      window.everything->click();
      std::string found;
      for (const QCheckBox* box : {window.keyboard, window.operators, window.accounts})
        found += box == nullptr ? '-' : box->isEnabled() ? 'E' : 'D';
      EXPECT_EQ(found, offered) << model;
    }
  }
}

TEST_F(TransferWindowTest, LeavesTheTraceOnForTheNextOne) {
  const auto toggle = [](TransferWindow& window) {
    QTest::keyClick(&window, Qt::Key_T, Qt::ControlModifier | Qt::AltModifier);
  };
  toggle(*open(TransferMode::Download));
  const auto window = open(TransferMode::Upload);
  EXPECT_TRUE(desk.session.tracesFormats);
  toggle(*window);
  EXPECT_FALSE(desk.session.tracesFormats);
  EXPECT_FALSE(window->startTime->isVisible());
}

TEST(Program, DownloadsIntoNoConfigurationOfAnotherModel) {
  LinkedDesk desk;
  desk.suite.write("Zizerivizozir/Clienti/BIANCHI/Ref.txt", "6\r\n0\r\n0\r\n");
  MainWindow main(desk.session, windowTable());
  platform::testing::expectInput({}, "BIANCHI");
  expectBox(desk.session.texts.lines({Text{665}, words::ofAnotherModel}));
  platform::testing::expectInput({}, {});
  main.findChild<ArchivePanel*>()->downloadNewConfiguration();
  EXPECT_EQ(main.findChild<TransferWindow*>(), nullptr);
}

TEST(Program, MovesConfigurationsFromItsMainWindow) {
  LinkedDesk desk;
  MainWindow main(desk.session, windowTable());
  main.show();
  auto* const archive = main.findChild<ArchivePanel*>();
  const auto transfer = [&] {
    auto* const window = main.findChild<TransferWindow*>();
    ASSERT_NE(window, nullptr);
    EXPECT_FALSE(main.isEnabled());
    window->everything->click();
    window->start->click();
    EXPECT_EQ(window->results[0]->pixmap().isNull(), false);
    window->exit->trigger();
    EXPECT_TRUE(main.isEnabled());
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  };
  const auto run = [&](ArchiveAction action) {
    archive->choose(action);
    archive->configurations->setCurrentRow(0);
    archive->confirm->click();
  };

  platform::testing::expectInput({}, "BIANCHI");
  archive->downloadNewConfiguration();
  transfer();
  EXPECT_EQ(configurations(desk.session), QStringList("BIANCHI"));

  run(ArchiveAction::LoadRegister);
  expectBox(desk.session.texts[willBeLoaded], Reply::Yes);
  transfer();

  desk.session.link().close();
  run(ArchiveAction::Open);
  EXPECT_TRUE(main.configuration->text().contains("BIANCHI"));
}

TEST(PaintingPace, PaintsManyChangesTogetherAndNeverLeavesTheLastUnpainted) {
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
    const PaintingPace pace(window, [&] { window.prepared = window.value; });
    window.painted.clear();
    countTo(50);
    EXPECT_EQ(window.painted, std::vector{1});
    EXPECT_TRUE(platform::testing::waitFor([&] { return window.painted.back() == 50; }));
    countTo(60);
  }
  QCoreApplication::sendPostedEvents();
  EXPECT_EQ(window.painted.back(), 60);
}

}  // namespace

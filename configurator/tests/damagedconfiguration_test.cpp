#include "configurator/import/copywindow.h"
#include "configurator/import/exchangejob.h"
#include "configurator/tests/damagedesk.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::damageRounds;

class DamagedConfiguration : public ::testing::TestWithParam<std::string> {
 protected:
  // Whether the program opens the configuration. If it does not, it must say why.
  bool opens(Trial& trial) {
    const qsizetype messages = trial.shownTexts.size();
    const bool listed = desk.run(ArchiveAction::Open);
    EXPECT_TRUE(!listed || desk.isOpen() || trial.shownTexts.size() > messages);
    return desk.isOpen();
  }
  void close() { desk.window->setOpenConfiguration({}); }

  // Damages one file after the other, each in another way. If the program then refuses to open the configuration, the
  // file is made whole again. So in the end the configuration has as much damage as it can be opened with.
  void damageAsMuchAsOpens(int round) {
    DamageDesk::writeFiles(desk.folder, good);
    for (int turn = round; const auto& [name, content] : good) {
      const Damage damage = damagedInTurn(content, layoutOf(desk.session, name), round, turn++);
      Trial trial(name + ", " + damage.name() + ", round " + QString::number(round));
      platform::writeFile(desk.folder + '/' + name, damage.content);
      if (!opens(trial))
        platform::writeFile(desk.folder + '/' + name, content);
      close();
    }
  }

  void copyDatabases(Trial& trial, const QString& source, const QString& target) {
    desk.session.configurationFolder = target;
    CopyWindow copy(desk.session, nullptr);
    copy.show();
    QListWidgetItem* const item = copy.sourceList->findItems(source, Qt::MatchExactly).value(0);
    ASSERT_NE(item, nullptr);
    QTest::mouseClick(copy.sourceList->viewport(), Qt::LeftButton, {}, copy.sourceList->visualItemRect(item).center());
    for (QAbstractButton* button :
         std::initializer_list<QAbstractButton*>{copy.departmentsBox, copy.vatRatesBox, copy.runButton})
      trial.handle([button] { button->click(); });
  }

  void createFromDefaults() {
    Report report;
    createFilesFromDefault(desk.session, allGroups(), report);
  }

  void importAndExport() {
    CopyWindow anyWindow(desk.session, nullptr);
    ExchangeJob(desk.session, anyWindow, *anyWindow.detailsList).importFrom(desk.folder, "VERDI");
    ExchangeJob(desk.session, anyWindow, *anyWindow.detailsList).exportTo(desk.suite.suite(), "ROSSI");
  }

  void loadPluOfRossi(Trial& trial, int seed) {
    const Tour modalWindows(trial, seed, stepsOfTour());
    desk.linkTo(desk.ecr);
    desk.run(ArchiveAction::SendChosenPlu);
    desk.session.link().close();
  }

  DamageDesk desk{QString::fromStdString(GetParam())};
  const std::map<QString, QByteArray> good = desk.files();
};

// In each round one file after the other is damaged, each in another way. If the program refuses to open the
// configuration with a damaged file, the file is made whole again. So in the end the configuration opens with the
// damage that is left. Then every window is opened and its controls are worked at random. The program may answer with
// messages, but must neither crash nor hang.
TEST_P(DamagedConfiguration, IsRefusedOrCanBeEdited) {
  for (const int round : damageRounds()) {
    damageAsMuchAsOpens(round);
    Trial trial("editors, round " + QString::number(round));
    ASSERT_TRUE(opens(trial)) << "it has opened with the same damage before";
    desk.editEverything(trial, round, stepsOfTour());
    close();
  }
}

// Each file that a register gets is cut short in turn, and an upload must refuse it. A configuration also has files
// about itself, such as its notes, which no register gets.
TEST_P(DamagedConfiguration, IsNotLoadedWhenCutShort) {
  for (const auto& [name, content] : good) {
    const bool isForRegister = findDataFile(name) != nullptr;
    if (isForRegister)
      desk.expectNoLoadWhenCut(name);
  }
}

// In each round the files of ROSSI are damaged, each in another way, as far as the program still opens ROSSI. The
// default configuration gets the same damaged files, and BIANCHI is sound. Whatever moves damaged files, or works on a
// configuration that has them, may refuse them with a message, but must neither crash nor hang.
TEST_P(DamagedConfiguration, CanBeHandedOnOrIsRefused) {
  platform::writeFile(desk.list, "1;8001234567897;CAFFE;3,49;;;;2\r\n");
  const QString rossi = desk.folder, bianchi = configurationFolder("BIANCHI");
  const QString defaults = configurationFolder(defaultConfigurationName(desk.session));
  for (const int round : damageRounds()) {
    const auto expectNoCrashOrHang = [round](const char* step, const std::function<void(Trial&)>& work) {
      Trial trial(QStringLiteral("%1, round %2").arg(step).arg(round));
      work(trial);
    };
    damageAsMuchAsOpens(round);
    QDir().mkpath(bianchi);
    QDir().mkpath(defaults);
    DamageDesk::writeFiles(defaults, desk.files());
    DamageDesk::writeFiles(bianchi, good);
    expectNoCrashOrHang("copy of ROSSI's databases", [&](Trial& trial) { copyDatabases(trial, "ROSSI", bianchi); });
    expectNoCrashOrHang("new configuration", [&](Trial&) { createFromDefaults(); });
    expectNoCrashOrHang("import and export", [&](Trial&) { importAndExport(); });
    expectNoCrashOrHang("load of ROSSI's PLUs", [&](Trial& trial) { loadPluOfRossi(trial, round); });

    DamageDesk::writeFiles(bianchi, good);
    expectNoCrashOrHang("copy of good databases to ROSSI",
                        [&](Trial& trial) { copyDatabases(trial, "BIANCHI", rossi); });
    expectNoCrashOrHang("list of articles for ROSSI", [&](Trial& trial) { desk.importList(trial); });
  }
}

// This one has every file that there is, but for the push-button keyboard's.
std::vector<std::string> models() {
  if (!platform::testing::isExploring())
    return {"VELMORA 4200"};
  std::vector<std::string> all;
  for (const common::RegisterModel& model : common::configurableModels())
    all.emplace_back(model.name);
  return all;
}

INSTANTIATE_TEST_SUITE_P(Models, DamagedConfiguration, ::testing::ValuesIn(models()));

}  // namespace

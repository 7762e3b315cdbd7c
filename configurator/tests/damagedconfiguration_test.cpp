#include "configurator/import/copywindow.h"
#include "configurator/import/exchangejob.h"
#include "configurator/tests/damagedesk.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::testing::damaged;
using platform::testing::damageRounds;

class DamagedConfiguration : public ::testing::TestWithParam<std::string> {
 protected:
  // A refusal has its message.
  bool opens(Trial& trial) {
    const qsizetype messages = trial.said.size();
    const bool listed = desk.run(ArchiveAction::Open);
    EXPECT_TRUE(!listed || desk.isOpen() || trial.said.size() > messages);
    return desk.isOpen();
  }

  // Each file takes its turn at each kind, and keeps the damage that opening lets through.
  void damageEverything(int round) {
    DamageDesk::restore(desk.folder, good);
    for (int turn = round; const auto& [name, content] : good) {
      const int own = round - round % Damage::Kinds + turn++ % Damage::Kinds;
      const Damage damage = damaged(content, layoutOf(desk.session, name), own);
      Trial trial(name + ", " + damage.name() + ", round " + QString::number(round));
      platform::writeFile(desk.folder + '/' + name, damage.content);
      if (!opens(trial))
        platform::writeFile(desk.folder + '/' + name, content);
      desk.window->setConfiguration({});
    }
  }

  DamageDesk desk{QString::fromStdString(GetParam())};
  const std::map<QString, QByteArray> good = desk.files();
};

TEST_P(DamagedConfiguration, IsRefusedOrCanBeEdited) {
  for (const int round : damageRounds()) {
    damageEverything(round);
    Trial trial("editors, round " + QString::number(round));
    ASSERT_TRUE(opens(trial));
    desk.editEverything(trial, round, stepsOfTour());
    desk.window->setConfiguration({});
  }
}

TEST_P(DamagedConfiguration, IsNotLoadedWhenCutShort) {
  for (const auto& [name, content] : good)
    if (describe(name) != nullptr)
      desk.loadDamaged(name);
}

TEST_P(DamagedConfiguration, CanBeHandedOnOrIsRefused) {
  platform::writeFile(desk.list, "1;8001234567897;CAFFE;3,49;;;;2\r\n");
  const QString other = configurationFolder("BIANCHI"), usual = configurationFolder(defaultConfiguration(desk.session));
  for (const int round : damageRounds()) {
    damageEverything(round);
    Trial trial("copies, round " + QString::number(round));
    QDir().mkpath(other);
    QDir().mkpath(usual);
    DamageDesk::restore(usual, desk.files());
    for (const bool takes : {false, true}) {
      DamageDesk::restore(other, good);
      desk.session.configurationFolder = takes ? desk.folder : other;
      CopyWindow copy(desk.session, nullptr);
      copy.show();
      QListWidgetItem* const source = copy.sources->findItems(takes ? "BIANCHI" : "ROSSI", Qt::MatchExactly).value(0);
      ASSERT_NE(source, nullptr);
      QTest::mouseClick(copy.sources->viewport(), Qt::LeftButton, {}, copy.sources->visualItemRect(source).center());
      for (QAbstractButton* button : std::initializer_list<QAbstractButton*>{copy.departments, copy.vatRates, copy.run})
        trial.handle([button] { button->click(); });
      if (takes)
        continue;
      Report report;
      createConfigurationFiles(desk.session, allGroups(), report);
      ExchangeJob(desk.session, copy, *copy.details).importFrom(desk.folder, "VERDI");
      ExchangeJob(desk.session, copy, *copy.details).exportTo(desk.suite.suite(), "ROSSI");
      const Tour modalWindows(trial, round, stepsOfTour());
      desk.open(desk.ecr);
      desk.run(ArchiveAction::LoadChosenPlu);
      desk.session.link().close();
    }
    desk.importList(trial);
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

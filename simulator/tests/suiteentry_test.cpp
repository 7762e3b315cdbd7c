#include <QProcess>

#include "platform/inifile.h"
#include "platform/testing/testing.h"

namespace {

class SuiteEntries : public ::testing::Test {
 protected:
  SuiteEntries() {
    folder.write("TolvIta.ini", "[A]\r\nB=1\r\n[PORT SETTING]\r\nPORT=COM3\r\nBAUD=9600\r\n");
    folder.write("TolvLang.ini", "[Tipologia]\r\nCaso=TipoB\r\n");
    before = contents();
  }
  std::vector<QByteArray> contents() const {
    std::vector<QByteArray> all;
    for (const char* file : files)
      all.push_back(QFile::exists(folder.suite() + '/' + file) ? folder.read(file) : QByteArray());
    return all;
  }
  QString port(const char* key = "PORT") const {
    return platform::readProfile(folder.suite() + "/TolvIta.ini", "PORT SETTING", key);
  }

  void start(QProcess& simulator) const {
    simulator.start(platform::testing::inBuild("suite/Simulatore/register_simulator"),
                    {"VELMORA 4200", "--port", "0", "--suite", folder.suite()});
    ASSERT_TRUE(simulator.waitForReadyRead());
    EXPECT_EQ(port(), "COM20");
  }
  static void end(QProcess& simulator) {
    simulator.write("quit\n");
    ASSERT_TRUE(simulator.waitForFinished());
  }
  // Does the work while a register runs.
  void run(const std::function<void()>& work = {}) const {
    QProcess simulator;
    start(simulator);
    if (work)
      work();
    end(simulator);
  }

  static constexpr const char* files[] = {"TolvIta.ini", "TolvLang.ini", "register_simulator.before"};
  const platform::testing::SuiteFolder folder;
  std::vector<QByteArray> before;
};

TEST_F(SuiteEntries, GoHoweverTheDeviceEnds) {
  run();
  EXPECT_TRUE(contents() == before);
  QProcess killed;
  start(killed);
  killed.kill();
  ASSERT_TRUE(killed.waitForFinished());
  EXPECT_TRUE(platform::testing::waitFor([this] { return contents() == before; }));
}

TEST_F(SuiteEntries, AreNotTakenForTheUsersOwnAfterAPowerCut) {
  std::vector<QByteArray> atTheCut;
  run([&] { atTheCut = contents(); });
  for (std::size_t file = 0; file < std::size(files); ++file)
    folder.write(files[file], atTheCut[file]);
  run();
  EXPECT_TRUE(contents() == before);
}

TEST_F(SuiteEntries, StayWhileALaterDeviceRuns) {
  QProcess first;
  start(first);
  run([&] {
    end(first);
    EXPECT_EQ(port(), "COM20");
  });
  EXPECT_TRUE(contents() == before);
}

TEST_F(SuiteEntries, GiveWayToWhatTheUserChoosesMeanwhile) {
  const auto choose = [this](const char* key, const char* value) {
    run([&] { EXPECT_TRUE(platform::writeProfile(folder.suite() + "/TolvIta.ini", "PORT SETTING", key, value)); });
  };
  choose("PORT", "COM4");
  EXPECT_EQ(port(), "COM4");
  EXPECT_EQ(port("LanAdd"), "");
  choose("LanAdd", "192.168.1.50");  // a register on the network has the same port as the simulated one
  EXPECT_EQ(port(), "COM20");
}

}  // namespace

#include <QProcess>

#include "platform/inifile.h"
#include "platform/testing/testing.h"

namespace {

constexpr auto networkPort = "COM20";
constexpr auto simulatedPort = networkPort;

// Before a simulated register runs, the suite's settings lead to a real one at COM3.
class SuiteEntries : public ::testing::Test {
 protected:
  SuiteEntries() {
    folder.write("TolvIta.ini", "[A]\r\nB=1\r\n[PORT SETTING]\r\nPORT=COM3\r\nBAUD=9600\r\n");
    folder.write("TolvLang.ini", "[Tipologia]\r\nCaso=TipoB\r\n");
    before = settings();
  }
  std::vector<QByteArray> settings() const {
    std::vector<QByteArray> all;
    for (const char* name : files) {
      // folder.read() would fail the test if the simulator deletes its backup file at this moment.
      QFile file(folder.suite() + '/' + name);
      all.push_back(file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray());
    }
    return all;
  }
  QString port(const char* key = "PORT") const {
    return platform::readIniValue(folder.suite() + "/TolvIta.ini", "PORT SETTING", key);
  }

  void startRegister(QProcess& simulator) const {
    simulator.start(platform::testing::inBuild("suite/Simulatore/register_simulator"),
                    {"VELMORA 4200", "--port", "0", "--suite", folder.suite()});
    ASSERT_TRUE(simulator.waitForReadyRead());
    EXPECT_EQ(port(), simulatedPort);
  }
  static void endRegister(QProcess& simulator) {
    simulator.write("quit\n");
    ASSERT_TRUE(simulator.waitForFinished());
  }
  void whileARegisterRuns(const std::function<void()>& work) const {
    QProcess simulator;
    startRegister(simulator);
    work();
    endRegister(simulator);
  }

  static constexpr const char* files[] = {"TolvIta.ini", "TolvLang.ini", "register_simulator.before"};
  const platform::testing::SuiteFolder folder;
  std::vector<QByteArray> before;
};

// While a simulated register runs, the suite's settings lead to it. At its end the user's own settings come back.
TEST_F(SuiteEntries, GoHoweverTheDeviceEnds) {
  QProcess ended;
  startRegister(ended);
  endRegister(ended);
  EXPECT_EQ(settings(), before);

  QProcess killed;
  startRegister(killed);
  killed.kill();
  ASSERT_TRUE(killed.waitForFinished());
  EXPECT_TRUE(platform::testing::waitFor([this] { return settings() == before; }));
}

// While a simulated register runs, the suite's settings lead to it, and a power cut leaves them so. The next register
// must still bring the user's own settings back at its end.
TEST_F(SuiteEntries, AreNotTakenForTheUsersOwnAfterAPowerCut) {
  std::vector<QByteArray> atTheCut;
  whileARegisterRuns([&] { atTheCut = settings(); });
  for (std::size_t file = 0; file < std::size(files); ++file)
    folder.write(files[file], atTheCut[file]);
  whileARegisterRuns([] {});
  EXPECT_EQ(settings(), before);
}

// While simulated registers run, the suite's settings lead to the last one. The user's own come back at its end, not at
// that of an earlier one.
TEST_F(SuiteEntries, StayWhileALaterDeviceRuns) {
  QProcess first;
  startRegister(first);
  whileARegisterRuns([&] {
    endRegister(first);
    EXPECT_EQ(port(), simulatedPort);
  });
  EXPECT_EQ(settings(), before);
}

// While a simulated register runs, the suite's settings lead to it. What the user changes meanwhile stays when it ends.
// If the user enters a network address, the network port stays too, as the address is of no use without this port.
TEST_F(SuiteEntries, GiveWayToWhatTheUserChoosesMeanwhile) {
  const auto chooseWhileARegisterRuns = [this](const char* key, const char* value) {
    whileARegisterRuns(
        [&] { EXPECT_TRUE(platform::writeIniValue(folder.suite() + "/TolvIta.ini", "PORT SETTING", key, value)); });
  };
  chooseWhileARegisterRuns("PORT", "COM4");
  EXPECT_EQ(port(), "COM4");
  EXPECT_EQ(port("LanAdd"), "") << "the simulated register's address goes";

  chooseWhileARegisterRuns("LanAdd", "192.168.1.50");
  EXPECT_EQ(port(), networkPort);
}

}  // namespace

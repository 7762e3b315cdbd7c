#include <QElapsedTimer>
#include <QTcpServer>
#include <QTcpSocket>

#include "logo_loader/tests/desk.h"
#include "platform/testing/damage.h"
#include "simulator/tests/droppedlines.h"

namespace logo_loader {
namespace {

using platform::testing::Trial;

// What the program does on a register, as its user does it. What was prepared must outlast whatever becomes of the
// line.
class Line : public Desk {
 protected:
  struct Work {
    const char* name;
    std::function<void()> prepare, press;
    std::function<std::size_t()> done;
    bool mayRepeat = false;  // nobody can tell whether it was done
  };

  const std::vector<Work> works{
      {"picture",
       [this] {
         folder.write("Logo.BMP", Bitmap::filled(24, 30, u'#').bytes());
         trial->files = {path("Logo.BMP")};
         window->open->trigger();
         convert();
       },
       [this] { click(logoWindow().upload); }, [this] { return stored().size() - 1; }},
      {"text of a QR code",
       [this] {
         window->qrCode->trigger();
         type(logoWindow().qrText, "www.shop.com");
         click(logoWindow().confirm);
       },
       [this] { click(logoWindow().upload); }, [this] { return stored().size() - 1; }},
      {"test print",
       [this] {
         window->testPrint->trigger();
         type(testPrint().pictureNumber, "1");
       },
       [this] { click(testPrint().print); }, [this] { return std::size_t(machine->pictures().printed.size()); }, true},
  };

  bool isTold() const { return trial->said.isEmpty() || trial->said.back().contains("completato senza errori"); }

  std::optional<Trial> trial;
};

TEST_F(Line, AnotherModelGetsNothingAndTheRightOneAllThatWasPrepared) {
  for (const Work& work : works) {
    trial.reset();
    trial.emplace(work.name);
    startWith("BREVIX");
    stored().resize(1);
    work.prepare();
    machine->setIdentity("ARVO", "V9.99", {});
    for (int times = 1; times <= 2; ++times) {
      work.press();
      EXPECT_EQ(trial->said.filter("non e' quello selezionato").size(), times);
      EXPECT_EQ(work.done(), 0u);
    }
    machine->setIdentity("BREVIX", "V2.00", {});
    work.press();
    EXPECT_EQ(work.done(), 1u);
    EXPECT_TRUE(window->windowTitle().contains("V2.00"));
  }
}

TEST_F(Line, WhereverItDropsASecondPressCompletesTheWorkOnce) {
  platform::setClockSpeed(20);
  trial.emplace("session");
  startWith("VELMORA 4200");
  for (const Work& work : works) {
    const auto prepare = [&] {
      work.prepare();
      stored().resize(1);
      machine->pictures().printed.clear();
    };
    const auto press = [&] {
      trial->said.clear();
      work.press();
      EXPECT_LE(work.done(), work.mayRepeat ? 2u : 1u);
      return work.done() > 0 && isTold();
    };
    simulator::forEachDroppedLine(*machine, work.name, prepare, press);
  }
  machine->dropLines();
  QCoreApplication::processEvents();
  window->close();
  EXPECT_EQ(machine->commands().back(), "#550!2");
}

TEST_F(Line, AddressThatNobodyAnswersHoldsNobodyUp) {
  QTcpServer deaf;
  deaf.setListenBacklogSize(1);
  ASSERT_TRUE(deaf.listen(QHostAddress::LocalHost));
  deaf.pauseAccepting();
  std::array<QTcpSocket, 3> crowd;  // which nobody lets in
  for (QTcpSocket& one : crowd)
    one.connectToHost(QHostAddress::LocalHost, deaf.serverPort());
  if (crowd.back().waitForConnected(300))
    GTEST_SKIP() << "this system lets everybody in";

  trial.emplace("session");
  common::testing::chooseNetworkPort(folder, deaf.serverPort());
  QElapsedTimer clock;
  clock.start();
  start("BREVIX");
  EXPECT_LT(clock.elapsed(), 2000);
  EXPECT_EQ(trial->said.filter("non e' connesso").size(), 1);
  clock.restart();
  works[0].prepare();
  works[1].prepare();
  works[0].prepare();
  EXPECT_LT(clock.elapsed(), 900);
  EXPECT_TRUE(logoWindow().uploading->isEnabled());
}

}  // namespace
}  // namespace logo_loader

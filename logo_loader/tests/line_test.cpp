#include <QElapsedTimer>
#include <QTcpServer>
#include <QTcpSocket>

#include "logo_loader/tests/desk.h"
#include "platform/testing/damage.h"
#include "simulator/tests/droppedlines.h"

namespace logo_loader {
namespace {

using platform::testing::Trial;

// Each Work is something that the user does with a register, such as loading a picture. prepare() does all that comes
// before the last click, and press() is that click. Whatever happens to the line, the preparation must not be lost.
class Line : public Desk {
 protected:
  struct Work {
    const char* name;
    std::function<void()> prepare, press;
    std::function<std::size_t()> timesDone;  // since giveRegisterOnePictureToPrint()
    bool mayRepeat = false;                  // nobody can tell whether it was done
  };

  const std::vector<Work> works{
      {"picture",
       [this] {
         folder.write("Logo.BMP", Bitmap::filled(24, 30, u'#').bytes());
         trial->files = {path("Logo.BMP")};
         window->openAction->trigger();
         convert();
       },
       [this] { click(logoWindow().uploadButton); }, [this] { return registersPictures().size() - 1; }},
      {"text of a QR code",
       [this] {
         window->qrCodeAction->trigger();
         type(logoWindow().qrTextEdit, "www.shop.com");
         click(logoWindow().confirmQrTextButton);
       },
       [this] { click(logoWindow().uploadButton); }, [this] { return registersPictures().size() - 1; }},
      {"test print",
       [this] {
         window->testPrintAction->trigger();
         type(testPrint().pictureNumberEdit, "1");
       },
       [this] { click(testPrint().printButton); }, [this] { return std::size_t(machine->pictures().printLog.size()); },
       true},
  };

  void giveRegisterOnePictureToPrint() {
    putPicturesIntoRegister(1);
    machine->pictures().printLog.clear();
  }

  bool userHeardNoFailure() const {
    return trial->shownTexts.isEmpty() || trial->shownTexts.back().contains("completato senza errori");
  }

  std::optional<Trial> trial;
};

// The works are to load a picture, to load the text of a QR code, and to print a picture that the register has. The
// user prepares each of them and presses its button three times: twice with an ARVO connected in place of the chosen
// BREVIX, then with the BREVIX. `trial` answers the message boxes and keeps their texts.
TEST_F(Line, AnotherModelGetsNothingAndTheRightOneAllThatWasPrepared) {
  for (const Work& work : works) {
    trial.reset();
    trial.emplace(work.name);
    startWithRegister("BREVIX");
    giveRegisterOnePictureToPrint();
    work.prepare();
    machine->setModelAndFirmware("ARVO", "V9.99", {});
    for (int presses = 1; presses <= 2; ++presses) {
      work.press();
      EXPECT_EQ(trial->shownTexts.filter("non e' quello selezionato").size(), presses);
      EXPECT_EQ(work.timesDone(), 0u) << "loaded or printed";
    }
    machine->setModelAndFirmware("BREVIX", "V2.00", {});
    work.press();
    EXPECT_EQ(work.timesDone(), 1u) << "loaded or printed";
    EXPECT_TRUE(window->windowTitle().contains("V2.00")) << "the title has the version of the connected register";
  }
}

// The works are to load a picture, to load the text of a QR code, and to print a picture that the register has.
// forEachDroppedLine() calls press() with a line that drops at its first question, then at its second, and so on. If
// press() returns false, it is called once more and must then return true. Only the print may come out twice: when its
// answer is lost, the program cannot find out whether the register has printed.
TEST_F(Line, WhereverItDropsASecondPressCompletesTheWorkOnce) {
  platform::divideWaitsBy(20);
  trial.emplace("session");
  startWithRegister("VELMORA 4200");
  for (const Work& work : works) {
    const auto prepare = [&] {
      work.prepare();
      giveRegisterOnePictureToPrint();
    };
    const auto press = [&] {
      trial->shownTexts.clear();
      work.press();
      EXPECT_LE(work.timesDone(), work.mayRepeat ? 2u : 1u);
      return work.timesDone() > 0 && userHeardNoFailure();
    };
    simulator::forEachDroppedLine(*machine, work.name, prepare, press);
  }
}

// A VELMORA 4200 can be worked on only while its external link is on. The program switches the link on at the start,
// and off at the end.
TEST_F(Line, ThatDroppedIsOpenedAgainToSwitchTheExternalLinkOff) {
  platform::divideWaitsBy(20);
  startWithRegister("VELMORA 4200");
  machine->dropLines();
  QCoreApplication::processEvents();
  window->close();
  EXPECT_EQ(machine->commands().back(), externalLinkOff);
}

// At the start the program tries the address once, which takes a second. It must not try again while the user prepares
// an upload: he would have to wait for a second each time.
TEST_F(Line, AddressThatNobodyAnswersHoldsNobodyUp) {
  QTcpServer deaf;
  deaf.setListenBacklogSize(1);
  ASSERT_TRUE(deaf.listen(QHostAddress::LocalHost));
  deaf.pauseAccepting();
  std::array<QTcpSocket, 3> crowd;  // fills the queue, so that the program's own connection hangs
  for (QTcpSocket& one : crowd)
    one.connectToHost(QHostAddress::LocalHost, deaf.serverPort());
  if (crowd.back().waitForConnected(300))
    GTEST_SKIP() << "this system lets everybody in";

  trial.emplace("session");
  common::testing::chooseNetworkPort(folder, deaf.serverPort());
  constexpr int twoAttempts = 2000, lessThanOneAttempt = 900;  // milliseconds
  QElapsedTimer clock;
  clock.start();
  startProgram("BREVIX");
  EXPECT_LT(clock.elapsed(), twoAttempts);
  EXPECT_EQ(trial->shownTexts.filter("non e' connesso").size(), 1);

  const Work &picture = works[0], &qrText = works[1];
  clock.restart();
  picture.prepare();
  qrText.prepare();
  picture.prepare();
  EXPECT_LT(clock.elapsed(), lessThanOneAttempt);
  EXPECT_TRUE(logoWindow().uploadGroup->isEnabled());
}

}  // namespace
}  // namespace logo_loader

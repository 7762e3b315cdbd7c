#include <QSignalSpy>

#include "common/languagefile.h"
#include "common/models.h"
#include "common/registernames.h"
#include "companion/askforfilepath.h"
#include "companion/framewindow.h"
#include "companion/link.h"
#include "companion/progresswindow.h"
#include "platform/testing/testing.h"
#include "simulator/register.h"

namespace companion {
namespace {

using namespace platform::testing;
using devices::Answer;
using simulator::Register;

constexpr int always = -1;  // of a fault's times
constexpr int done = 0;     // what a device returns for a command that was carried out

common::PortSettings portOf(Register& machine) {
  common::PortSettings port;
  port.number = common::PortSettings::Lan;
  port.connectionSettings = QStringLiteral("127.0.0.1,%1").arg(machine.listen());
  return port;
}

// A machine has several devices. One of them reports the name of the machine's board, another one the name under which
// the machine is sold.
TEST(Link, ReachesTheMachinesThatTheConfiguratorRefuses) {
  constexpr auto nationalEdition = "TipoA";
  for (const QString name : {"BREVIX", "ARVO", "KRV PJ", "KRV EJ"}) {
    SCOPED_TRACE(name.toStdString());
    EXPECT_FALSE(common::isConfigurableModel(name)) << "the configurator refuses this machine";
    EXPECT_FALSE(common::isSupportedByEdition(name, nationalEdition)) << "the configurator refuses this machine";
    Register machine(name);
    devices::Channel channel;
    devices::IdentityControl identification;
    devices::ParameterControl application;
    ASSERT_TRUE(openPort(channel, portOf(machine)));
    EXPECT_EQ(openControls(channel, {&identification, &application}), done);
    QString reported;
    EXPECT_EQ(identification.readModelName(reported), done);
    EXPECT_EQ(common::modelNameFor(reported), name) << "found by the name of its board";
    EXPECT_EQ(application.readModelName(reported), done);
    EXPECT_EQ(reported, name);
  }
}

// A tool opens the register's devices one after the other, until one does not answer. The question for the model's name
// is then not sent any more.
TEST(Link, AsksASilentRegisterNothingFurther) {
  Register machine("BREVIX");
  machine.inject({.kind = Register::Fault::Kind::Silence, .command = {}, .times = always});
  devices::Channel channel;
  devices::IdentityControl identification;
  devices::ParameterControl application;
  identification.setTimeout(100);
  ASSERT_TRUE(openPort(channel, portOf(machine)));
  EXPECT_EQ(openControls(channel, {&identification, &application}), Answer::TimedOut);
  QString reported = "former text";
  EXPECT_EQ(identification.readModelName(reported), Answer::LinkLost);
  EXPECT_EQ(reported, "");
  constexpr std::size_t openingTheFirstDeviceTwice = 2;  // a command without an answer is sent once more
  EXPECT_EQ(machine.commands().size(), openingTheFirstDeviceTwice);
}

// A register, and a program that sends it a question as it stands on the line.
class DirectCommands : public ::testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(openPort(channel, portOf(machine)));
    ASSERT_EQ(application.open(channel), done);
  }

  const QByteArray askCountry = "$1302!6";
  Register machine{"ARVO"};
  devices::Channel channel;
  devices::ParameterControl application;
  QSignalSpy replies{&application, &devices::ParameterControl::answerReceived};
};

// The register is asked for the country in which it is sold. In its answer the result 0 stands behind the number of the
// command, and the country at the end.
TEST_F(DirectCommands, GiveTheResultAndTheAnswer) {
  constexpr auto countryIsItaly = "$1302!0!6&ITALIA";
  EXPECT_EQ(application.sendCommand(askCountry), done);
  ASSERT_EQ(replies.size(), 1);
  const QByteArray answer = replies[0][1].toByteArray();
  EXPECT_EQ(answer, countryIsItaly);
}

TEST_F(DirectCommands, GiveTheCodeOfARefusal) {
  constexpr int refusal = 7;
  machine.inject({.kind = Register::Fault::Kind::Refuse, .command = askCountry, .value = refusal});
  EXPECT_EQ(application.sendCommand(askCountry), refusal);
  EXPECT_EQ(replies.size(), 1) << "a refusal is an answer too";
}

TEST_F(DirectCommands, GiveNoAnswerOnceTheLinkIsClosed) {
  closeLink(channel, {&application});
  EXPECT_EQ(application.sendCommand(askCountry), Answer::LinkLost);
  EXPECT_EQ(replies.size(), 0);
}

// The user chooses two names that are refused, cancels a box but does not give up, and chooses a name that is accepted.
TEST(FileNames, ARefusedNameStandsInTheNextBoxToBeCorrected) {
  const QString cancelled;
  for (const QString& chosen : {QString("first"), QString("second"), cancelled, QString("third")})
    answerFileBox(chosen);
  QStringList proposed;
  const auto isThird = [&](const QString& path) {
    proposed << proposedFile();
    return path == u"third";
  };
  const auto confirmCancel = [&] {
    proposed << proposedFile();
    return false;
  };
  platform::boxes::FileRequest request{.path = "folder"};
  EXPECT_EQ(askForFilePath(request, isThird, confirmCancel), "third");
  EXPECT_EQ(proposed, (QStringList{"folder", "first", "second", "second"})) << "a cancelled box changes nothing";
}

constexpr int panelsOfStatusBar = 2;

TEST(Frame, StartsUpOnceHoweverOftenItIsShown) {
  struct Tool : FrameWindow {
    Tool() : FrameWindow("memory", panelsOfStatusBar) {}
    void afterFirstShow() override { ++starts; }
    int starts = 0;
  } frame;
  frame.show();
  frame.hide();
  frame.show();
  EXPECT_TRUE(waitFor([&] { return frame.starts > 0; }));
  QCoreApplication::processEvents();
  EXPECT_EQ(frame.starts, 1);
}

TEST(Frame, KeepsItsWidthForALongStatusText) {
  FrameWindow frame("memory", panelsOfStatusBar);
  frame.setContentSizeTwips(9000, 6000);  // 600 by 400 pixels
  frame.show();
  frame.statusPanels[0]->setText(QString(400, u'x'));
  QCoreApplication::processEvents();
  EXPECT_EQ(frame.width(), 600);
}

TEST(Frame, IsFilledByItsChildAndDeletesItOnceItIsClosed) {
  FrameWindow frame("memory", panelsOfStatusBar);
  frame.show();
  const QPointer<QWidget> child = new QWidget;
  frame.replaceChild(child);
  EXPECT_TRUE(waitFor([&] { return child->size() == frame.centralWidget()->size(); }));
  frame.closeChild();
  EXPECT_TRUE(waitFor([&] { return child.isNull(); }));
}

// During a transfer the tool's window is disabled. The progress window above it shows sheets that fly to and from the
// register.
TEST(Progress, MovesAndCannotBeClosedByTheUser) {
  FrameWindow frame("logo", panelsOfStatusBar);
  frame.setEnabled(false);
  ProgressWindow progress(frame, ProgressWindow::Direction::Download, "Download", "Download in corso...");
  progress.addressEdit->setText("0005C178");  // this and the bar are only for the picture
  progress.addressEdit->show();
  progress.progressBar->setValue(40);
  progress.show();
  EXPECT_TRUE(progress.isEnabled()) << "although the window below is disabled";
  const QImage sheetsAtFirst = progress.animation->grab().toImage();
  EXPECT_TRUE(waitFor([&] { return progress.animation->grab().toImage() != sheetsAtFirst; })) << "the sheets must fly";
  EXPECT_FALSE(progress.close());
  savePicture(progress, "tool-progress", "ITA");
}

}  // namespace
}  // namespace companion

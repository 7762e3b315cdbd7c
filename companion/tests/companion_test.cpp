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

common::PortSettings portOf(Register& machine) {
  common::PortSettings port;
  port.number = common::PortSettings::Lan;
  port.settings = QStringLiteral("127.0.0.1,%1").arg(machine.listen());
  return port;
}

TEST(Link, ReachesTheMachinesThatTheConfiguratorRefuses) {
  constexpr auto toolSetForItaly = "TipoA";
  for (const QString name : {"BREVIX", "ARVO", "KRV PJ", "KRV EJ"}) {
    SCOPED_TRACE(name.toStdString());
    EXPECT_FALSE(common::isConfigurableModel(name)) << "the configurator refuses this machine";
    EXPECT_FALSE(common::isInToolSet(name, toolSetForItaly)) << "the configurator refuses this machine";
    Register machine(name);
    devices::Channel channel;
    devices::IdentityControl identification;
    devices::ParameterControl application;
    ASSERT_TRUE(openPort(channel, portOf(machine)));
    EXPECT_EQ(openControlsUntilSilence(channel, {&identification, &application}), 0);
    QString reported;
    EXPECT_EQ(identification.readModelName(reported), 0);
    EXPECT_EQ(common::modelNameFor(reported), name);
    EXPECT_EQ(application.readModelName(reported), 0);
    EXPECT_EQ(reported, name);
  }
}

TEST(Link, AsksASilentRegisterNothingFurther) {
  Register machine("BREVIX");
  machine.inject({.kind = Register::Fault::Kind::Silence, .command = {}, .times = always});
  devices::Channel channel;
  devices::IdentityControl identification;
  devices::ParameterControl application;
  identification.setTimeout(100);
  ASSERT_TRUE(openPort(channel, portOf(machine)));
  EXPECT_EQ(openControlsUntilSilence(channel, {&identification, &application}), Answer::TimedOut);
  QString reported = "VTAP";
  EXPECT_EQ(identification.readModelName(reported), Answer::LinkLost);
  EXPECT_EQ(reported, "");
  EXPECT_EQ(machine.commands().size(), 2u);  // the first control's opening, and the same once more
}

// A register, and a program that sends it a question as it stands on the line.
class DirectCommands : public ::testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(openPort(channel, portOf(machine)));
    ASSERT_EQ(application.open(channel), 0);
  }

  const QByteArray askCountry = "$1302!6";
  Register machine{"ARVO"};
  devices::Channel channel;
  devices::ParameterControl application;
  QSignalSpy replies{&application, &devices::ParameterControl::replied};
};

TEST_F(DirectCommands, GiveTheResultAndTheAnswer) {
  constexpr int done = 0;
  constexpr auto countryIsItaly = "$1302!0!6&ITALIA";
  EXPECT_EQ(application.send(askCountry), done);
  ASSERT_EQ(replies.size(), 1);
  const QByteArray answer = replies[0][1].toByteArray();
  EXPECT_EQ(answer, countryIsItaly);
}

TEST_F(DirectCommands, GiveTheCodeOfARefusal) {
  constexpr int refusal = 7;
  machine.inject({.kind = Register::Fault::Kind::Refuse, .command = askCountry, .value = refusal});
  EXPECT_EQ(application.send(askCountry), refusal);
  EXPECT_EQ(replies.size(), 1) << "a refusal is an answer too";
}

TEST_F(DirectCommands, GiveNoAnswerOnceTheLinkIsClosed) {
  closeLink(channel, {&application});
  EXPECT_EQ(application.send(askCountry), Answer::LinkLost);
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
  const auto confirmGivingUp = [&] {
    proposed << proposedFile();
    return false;
  };
  platform::boxes::FileRequest request{.path = "folder"};
  EXPECT_EQ(askForFilePath(request, isThird, confirmGivingUp), "third");
  EXPECT_EQ(proposed, (QStringList{"folder", "first", "second", "second"})) << "a cancelled box changes nothing";
}

TEST(Frame, StartsUpOnceHoweverOftenItIsShown) {
  struct Tool : FrameWindow {
    Tool() : FrameWindow("memory", 2) {}
    void startUp() override { ++starts; }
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
  FrameWindow frame("memory", 2);
  frame.setClientTwips(9000, 6000);  // 600 by 400 pixels
  frame.show();
  frame.status[0]->setText(QString(400, u'x'));
  QCoreApplication::processEvents();
  EXPECT_EQ(frame.width(), 600);
}

TEST(Frame, IsFilledByItsChildAndDeletesItOnceItIsClosed) {
  FrameWindow frame("memory", 2);
  frame.show();
  const QPointer<QWidget> child = new QWidget;
  frame.openChild(child);
  EXPECT_TRUE(waitFor([&] { return child->size() == frame.centralWidget()->size(); }));
  frame.closeChild();
  EXPECT_TRUE(waitFor([&] { return child.isNull(); }));
}

TEST(Progress, MovesAndCannotBeClosedByTheUser) {
  FrameWindow frame("logo", 1);
  frame.setEnabled(false);  // as while data travel
  ProgressWindow progress(frame, ProgressWindow::Direction::Download, "Download", "Download in corso...");
  progress.address->setText("0005C178");  // this and the bar are only for the picture
  progress.address->show();
  progress.bar->setValue(40);
  progress.show();
  EXPECT_TRUE(progress.isEnabled());
  const QImage firstSheet = progress.animation->grab().toImage();
  EXPECT_TRUE(waitFor([&] { return progress.animation->grab().toImage() != firstSheet; }));
  EXPECT_FALSE(progress.close());
  savePicture(progress, "tool-progress", "ITA");
}

}  // namespace
}  // namespace companion

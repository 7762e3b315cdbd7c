#include <QSignalSpy>

#include "common/languagefile.h"
#include "common/models.h"
#include "common/registernames.h"
#include "companion/filename.h"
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

common::PortSettings portOf(Register& machine) {
  common::PortSettings port;
  port.number = common::PortSettings::Lan;
  port.settings = QStringLiteral("127.0.0.1,%1").arg(machine.listen());
  return port;
}

TEST(Link, ReachesTheMachinesThatTheConfiguratorRefuses) {
  for (const QString name : {"BREVIX", "ARVO", "KRV PJ", "KRV EJ"}) {
    Register machine(name);
    devices::Channel channel;
    devices::IdentityControl identification;
    devices::ParameterControl application;
    ASSERT_TRUE(openPort(channel, portOf(machine)));
    EXPECT_EQ(openControls(channel, {&identification, &application}), 0);
    QString reported;
    EXPECT_EQ(identification.modelName(reported), 0);
    EXPECT_EQ(common::modelNameFor(reported), name);
    EXPECT_EQ(application.modelName(reported), 0);
    EXPECT_EQ(reported, name);
    EXPECT_FALSE(common::isInToolSet(name, "TipoA"));
    EXPECT_FALSE(common::isKnownRegister(name));
  }
}

TEST(Link, AsksASilentRegisterNothingFurther) {
  Register machine("BREVIX");
  machine.inject({.kind = Register::Fault::Kind::Silence, .command = {}, .times = -1});
  devices::Channel channel;
  devices::IdentityControl identification;
  devices::ParameterControl application;
  identification.setTimeout(100);
  ASSERT_TRUE(openPort(channel, portOf(machine)));
  EXPECT_EQ(openControls(channel, {&identification, &application}), Answer::TimedOut);
  QString reported = "VTAP";
  EXPECT_EQ(identification.modelName(reported), Answer::LinkLost);
  EXPECT_EQ(reported, "");
  EXPECT_EQ(machine.commands().size(), 2u);
}

TEST(Link, DirectCommandsGiveTheResultAndTheAnswer) {
  Register machine("ARVO");
  devices::Channel channel;
  devices::ParameterControl application;
  QSignalSpy replies(&application, &devices::ParameterControl::replied);
  ASSERT_TRUE(openPort(channel, portOf(machine)));
  ASSERT_EQ(application.open(channel), 0);
  EXPECT_EQ(application.send("$1302!6"), 0);
  ASSERT_EQ(replies.size(), 1);
  EXPECT_EQ(replies[0][1].toByteArray(), "$1302!0!6&ITALIA");
  machine.inject({.command = "$1302", .value = 7});
  EXPECT_EQ(application.send("$1302!6"), 7);
  closeLink(channel, {&application});
  EXPECT_EQ(application.send("$1302!6"), Answer::LinkLost);
  EXPECT_EQ(replies.size(), 2);
}

TEST(FileNames, ThatWouldNotDoStandInTheNextBox) {
  platform::boxes::FileRequest request{.path = "folder"};
  QStringList proposed;
  for (const char* const name : {"first", "second", "", "third"})
    expectFile(name);
  const auto willDo = [&](const QString& path) {
    proposed << proposedFile();
    return path == u"third";
  };
  EXPECT_EQ(askForName(request, willDo, [&] { return willDo({}); }), "third");
  EXPECT_EQ(proposed, (QStringList{"folder", "first", "second", "second"}));
}

TEST(Frame, IsFilledByItsChildAndStartsOnce) {
  struct Tool : FrameWindow {
    Tool() : FrameWindow("memory", 2) {}
    void startUp() override { ++starts; }
    int starts = 0;
  } frame;
  frame.setClientTwips(9000, 6000);
  frame.show();
  frame.hide();
  frame.show();
  frame.status[0]->setText(QString(400, u'x'));
  const QPointer<QWidget> child = new QWidget;
  frame.openChild(child);
  EXPECT_TRUE(waitFor([&] { return frame.starts > 0 && child->size() == frame.centralWidget()->size(); }));
  EXPECT_EQ(frame.width(), 600);
  frame.closeChild();
  EXPECT_TRUE(waitFor([&] { return child.isNull(); }));
  EXPECT_EQ(frame.starts, 1);
}

TEST(Progress, MovesAndCannotBeClosedByTheUser) {
  FrameWindow frame("logo", 1);
  frame.setEnabled(false);
  ProgressWindow progress(frame, ProgressWindow::Direction::Download, "Download", "Download in corso...");
  progress.address->setText("0005C178");
  progress.address->show();
  progress.bar->setValue(40);
  progress.show();
  EXPECT_TRUE(progress.isEnabled());
  const QImage first = progress.animation->grab().toImage();
  EXPECT_TRUE(waitFor([&] { return progress.animation->grab().toImage() != first; }));
  EXPECT_FALSE(progress.close());
  savePicture(progress, "tool-progress", "ITA");
}

}  // namespace
}  // namespace companion

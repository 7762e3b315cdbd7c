#include <gtest/gtest.h>

#include <QClipboard>
#include <QElapsedTimer>
#include <QFile>
#include <QGuiApplication>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPushButton>
#include <QStyleHints>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QWindow>

#include "platform/doubleclickfilter.h"
#include "platform/files.h"
#include "platform/inputqueue.h"
#include "platform/program.h"
#include "platform/testing/desktop.h"
#include "platform/testing/testing.h"
#include "platform/volumes.h"

#ifdef Q_OS_UNIX
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <tuple>
#endif

namespace platform {
namespace {

#ifdef Q_OS_UNIX

// Holds a program that is a shell script, and the file "out" that it writes.
class ToolFolder {
 public:
  QString makeTool(const QByteArray& script) const {
    const QString path = folder_.path() + QStringLiteral("/My Tool");
    writeFile(path, "#!/bin/sh\n" + script);
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return path;
  }
  QByteArray output() const { return readFile(folder_.path() + QStringLiteral("/out")); }

 private:
  QTemporaryDir folder_;
};

// The tool writes its arguments into the file "out" of the folder in which it runs, each with a "|" behind it.
TEST(Programs, RunInTheirFolderWithTheirArgumentsWhole) {
  const ToolFolder folder;
  const QString tool = folder.makeTool("printf '%s|' \"$@\" >out");
  EXPECT_TRUE(runProgram(tool, {"VELMORA 240", "a\"b; $HOME"}));
  EXPECT_EQ(folder.output(), "VELMORA 240|a\"b; $HOME|");
}

// Letter case does not count, and a backslash may separate the folders.
TEST(Programs, AreFoundByAPathAsItIsWrittenOnWindows) {
  const ToolFolder folder;
  const QString tool = folder.makeTool("printf started >out");
  const QString asOnWindows = QString(tool).replace("/My Tool", "\\MY TOOL");
  EXPECT_TRUE(runProgram(asOnWindows, {}));
  EXPECT_EQ(folder.output(), "started");
}

TEST(Programs, ThatCannotStartAreReported) {
  const ToolFolder folder;
  const QString tool = folder.makeTool("");
  QFile::setPermissions(tool, QFile::ReadOwner);
  EXPECT_FALSE(runProgram(tool, {})) << "it may not be executed";
  EXPECT_FALSE(runProgram(tool + u'x', {})) << "it does not exist";
  EXPECT_FALSE(runProgram(QStringLiteral("sh"), {QStringLiteral("-c"), QStringLiteral("true")}))
      << "only a whole path names a program";
}

// One click counts. A second one comes while the program waits for another program to end, and must be dropped.
TEST(Programs, LoseTheInputThatCameWhileAnotherRan) {
  QPushButton button;
  int clicks = 0;
  QObject::connect(&button, &QPushButton::clicked, [&clicks] { ++clicks; });
  button.show();
  ASSERT_TRUE(QTest::qWaitForWindowExposed(&button));
  testing::sendClick(button, {5, 5});
  QCoreApplication::processEvents();
  ASSERT_EQ(clicks, 1);

  const ToolFolder folder;
  QTimer::singleShot(50, &button, [&button] { testing::sendClick(button, {5, 5}); });
  ASSERT_TRUE(runProgram(folder.makeTool("sleep 0.25"), {}));
  QCoreApplication::processEvents();
  EXPECT_EQ(clicks, 1) << "the click while the tool ran";
}

// During a long step the user types and pastes into a box, presses Enter and types on, or he clicks a button. What
// comes after the Enter may be meant for whatever the Enter leads to. At last he types once more, and then turns to
// another program.
TEST(Programs, KeepOnlyTheTextThatWasTypedIntoABoxDuringAStep) {
  QWidget window;
  auto* const box = new QLineEdit(&window);
  auto* const button = new QPushButton(&window);
  button->move(0, 40);
  box->setFocus();
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  int enterCount = 0, clickCount = 0;
  QObject::connect(box, &QLineEdit::returnPressed, [&enterCount] { ++enterCount; });
  QObject::connect(button, &QPushButton::clicked, [&clickCount] { ++clickCount; });
  QGuiApplication::clipboard()->setText(QStringLiteral("00"));
  const auto type = [&window] {
    const auto press = [&window](Qt::Key key, const char* text, Qt::KeyboardModifiers modifiers = {}) {
      qt_handleKeyEvent(window.windowHandle(), QEvent::KeyPress, key, modifiers, QString::fromLatin1(text));
    };
    press(Qt::Key_5, "5");
    press(Qt::Key_Shift, "");
    press(Qt::Key_Insert, "", Qt::ShiftModifier);
    press(Qt::Key_A, "A");
    press(Qt::Key_Return, "\r");
    press(Qt::Key_7, "7");
  };
  QTimer::singleShot(0, type);
  discardPendingInput();
  EXPECT_EQ(box->text(), QString()) << "the step may still change the window";
  QCoreApplication::processEvents();
  EXPECT_EQ(box->text(), QStringLiteral("500A"));

  button->setFocus();
  QTimer::singleShot(0, type);
  QTimer::singleShot(0, [button] { testing::sendClick(*button, {5, 5}); });
  discardPendingInput();
  QCoreApplication::processEvents();
  EXPECT_EQ(box->text(), QStringLiteral("500A"));
  EXPECT_EQ(enterCount + clickCount, 0);

  box->clear();
  box->setFocus();
  QTimer::singleShot(0, [&type] {
    type();
    QWindow windowOfAnotherProgram;
    windowOfAnotherProgram.show();
    windowOfAnotherProgram.requestActivate();
    QCoreApplication::processEvents();
  });
  discardPendingInput();
  ASSERT_EQ(QGuiApplication::focusWindow(), nullptr);
  QCoreApplication::processEvents();
  EXPECT_EQ(box->text(), QStringLiteral("500A"));
}

// The program waits for a register. A timer lets the user abort meanwhile.
TEST(Programs, HandleInputInTheMiddleOfAWait) {
  QPushButton button;
  int clickCount = 0;
  QObject::connect(&button, &QPushButton::clicked, [&clickCount] { ++clickCount; });
  button.show();
  ASSERT_TRUE(QTest::qWaitForWindowExposed(&button));
  const InputQueue::Pause wait;
  testing::sendClick(button, {5, 5});
  QCoreApplication::processEvents();
  EXPECT_EQ(clickCount, 0);
  handlePendingInput();
  EXPECT_EQ(clickCount, 1);
}

// The user clicks a button while the program is busy, and moves the mouse on.
TEST(Programs, HandleAWaitingClickWhereItWasMade) {
  QWidget window;
  auto* const button = new QPushButton(&window);
  int clickCount = 0;
  QObject::connect(button, &QPushButton::clicked, [&clickCount] { ++clickCount; });
  window.resize(300, 300);
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
  {
    const InputQueue::Pause pause;
    testing::sendClick(*button, {5, 5});
    QCoreApplication::processEvents();
    const QPointF besideButton(250, 250);
    qt_handleMouseEvent(window.windowHandle(), besideButton, window.mapToGlobal(besideButton), Qt::NoButton,
                        Qt::NoButton, QEvent::MouseMove, Qt::NoModifier, 0);
    QCoreApplication::processEvents();
  }
  EXPECT_TRUE(testing::waitFor([&clickCount] { return clickCount == 1; }, 1000));
}

// A program that starts another one tells it, in an environment variable, until when the second press of the double
// click may come. Here the started tool writes that variable into a file. The test then takes the tool's place: it
// gives itself the variable and reads the time from it.
TEST(Programs, KnowTheDoubleClickThatStartedThem) {
  const ToolFolder folder;
  EXPECT_TRUE(launchClickDeadline().hasExpired()) << "no program started this one";
  const qint64 before = QDeadlineTimer::current().deadline();
  ASSERT_TRUE(runProgram(folder.makeTool("printf '%s' \"$TOLV_STARTING_CLICK\" >out"), {}));
  const qint64 after = QDeadlineTimer::current().deadline();
  qputenv("TOLV_STARTING_CLICK", folder.output());
  const qint64 click = launchClickDeadline().deadline() - QGuiApplication::styleHints()->mouseDoubleClickInterval();
  qunsetenv("TOLV_STARTING_CLICK");
  EXPECT_TRUE(click >= before && click <= after) << before << ' ' << click << ' ' << after;
}

TEST(Programs, TakeNoPressOfTheDoubleClickThatStartedThem) {
  QPushButton button;
  DoubleClickFilter presses{QDeadlineTimer(60000)};  // the double click may last until then
  for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease})
    EXPECT_FALSE(
        presses.accept(button, QMouseEvent(type, QPointF(), QPointF(), Qt::LeftButton, Qt::NoButton, Qt::NoModifier)));
}

// A second process, the first copy, claims the program's name, tells so through a pipe and is killed later. As long as
// it runs, this process cannot claim the name.
TEST(Programs, RunAsOneCopyUntilTheFirstEndsHoweverItEnds) {
  const QTemporaryDir folder;
  setProgramFolder(folder.path());
  const QString name = QStringLiteral("My Tool");
  int ready[2];
  ASSERT_EQ(::pipe(ready), 0);
  const pid_t first = ::fork();
  if (first == 0) {
    const char claimed = claimSingleInstance(name) ? '1' : '0';
    std::ignore = ::write(ready[1], &claimed, 1);
    for (;;)
      ::pause();
  }
  char claimed = 0;
  ASSERT_EQ(::read(ready[0], &claimed, 1), 1);
  EXPECT_EQ(claimed, '1');
  EXPECT_FALSE(claimSingleInstance(name)) << "the first copy runs";
  ::kill(first, SIGKILL);
  ::waitpid(first, nullptr, 0);
  EXPECT_TRUE(claimSingleInstance(name));
  EXPECT_TRUE(claimSingleInstance(name)) << "the only copy may ask again";
  setProgramFolder({});
}

#endif

TEST(Programs, WaitWhileTimersRun) {
  bool ticked = false;
  QTimer::singleShot(10, [&ticked] { ticked = true; });
  waitWithEvents(50);
  EXPECT_TRUE(ticked);
}

// On Windows, Qt finds out whether Shift is down when it reads a key, not when the user presses the key.
TEST(Programs, ReadAKeyAtOnceAlsoDuringAWait) {
  QWidget window;
  window.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  testing::sendText(QStringLiteral("7"));
  waitWithEvents(10);
  EXPECT_TRUE(InputQueue::isHoldingInput());
}

// For tests, divideWaitsBy() shortens every wait.
TEST(Programs, SpendLessTimeWhenTheClockIsFast) {
  divideWaitsBy(100);
  QElapsedTimer time;
  time.start();
  waitWithoutEvents(2000);
  waitWithEvents(2000);
  EXPECT_GE(time.elapsed(), (2000 + 2000) / 100);
  EXPECT_LT(time.elapsed(), 1000);
  EXPECT_EQ(scaledTime(20), 1) << "a wait never vanishes";
  divideWaitsBy(1);
}

// In a test endProgramAtOnce() throws, or the test program would end.
TEST(Programs, EndWhereTestsCanCatchIt) {
  EXPECT_THROW(endProgramAtOnce(), ProgramEnded);
}

// A folder that was named for it counts as a pen drive, beside the real ones. A folder that does not exist counts as an
// unplugged drive.
TEST(Volumes, AFolderCanBeOneMorePenDrive) {
  const QTemporaryDir folder;
  const QStringList real = penDriveRoots();
  setPenDriveFolder(folder.path());
  EXPECT_EQ(penDriveRoots(), QStringList(folder.path()) + real);
  setPenDriveFolder(folder.path() + QStringLiteral("/unplugged"));
  EXPECT_EQ(penDriveRoots(), real);
  setPenDriveFolder({});
}

}  // namespace
}  // namespace platform

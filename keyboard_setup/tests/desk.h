#pragma once

#include <QTest>

#include "keyboard_setup/startup.h"
#include "keyboard_setup/windows/keymapwindow.h"
#include "keyboard_setup/windows/mainwindow.h"
#include "platform/files.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "simulator/keyboard/keyboard.h"

namespace keyboard_setup {

using platform::boxes::Reply;
using platform::testing::expectBox;
using platform::testing::expectFile;
using platform::testing::savePicture;
using platform::testing::waitFor;
using Fault = simulator::Keyboard::Fault::Kind;

// The program as it is installed, with a simulated keyboard on COM1.
class Desk : public ::testing::Test {
 protected:
  Desk() {
    platform::setClockSpeed(10);
    const QString shipped = platform::testing::inSource("installation/suite/Keystrel/");
    for (const QString& name : platform::filesIn(shipped))
      platform::copyFile(shipped + name, folder.program() + u'/' + name);
    plugIn(keyboard.terminal());
  }
  ~Desk() override { platform::setClockSpeed(1); }

  void plugIn(const QString& first, const QString& second = "/nowhere",
              const QByteArray& settings = "BAUD=9600") const {
    folder.write("TolvIta.ini", "[SERIAL DEVICES]\r\nCOM1=" + first.toLatin1() + "\r\nCOM2=" + second.toLatin1() +
                                    "\r\nCOM3=/nowhere\r\nCOM4=/nowhere\r\n[PORT SETTING]\r\n" + settings + "\r\n");
  }

  void start(const QString& language = "ENG") {
    mainWindow.reset();
    folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =" + language.toLatin1() + "\r\n");
    ChosenLine line;
    messages.emplace(loadMessages(line));
    mainWindow.emplace(*messages, line);
    mainWindow->show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&*mainWindow));
    QCoreApplication::processEvents();
  }

  QString text(int number) const { return (*messages)[Message{number}]; }
  QString path(const char* name) const { return folder.suite() + u'/' + name; }
  LayoutWindow& layout() const { return *mainWindow->activeLayout(); }
  QString devices() const { return layout().chain().deviceCodes().toHex(' ').toUpper(); }
  QAction* tool(const char* key) const { return mainWindow->toolbar->findChild<QAction*>(key); }

  // Where a real click would hit it: on the mark of an option, which is narrower than its place.
  static void click(QWidget* control) { QTest::mouseClick(control, Qt::LeftButton, {}, {8, control->height() / 2}); }
  void press(const char* key) const { click(mainWindow->toolbar->widgetForAction(tool(key))); }

  // What the user does in the modal window that the next command opens.
  template <class Modal>
  static void inModal(std::function<void(Modal&)> work) {
    QTimer::singleShot(0, [work] {
      auto* window = qobject_cast<Modal*>(QApplication::activeModalWidget());
      ASSERT_TRUE(window);
      work(*window);
      window->close();
    });
  }

  void editKeys(Picture picture, const std::function<void(KeyMapWindow&)>& work) const {
    inModal<KeyMapWindow>(work);
    click(layout().row().button(picture));
  }

  // As soon as the running operation lets the user.
  void whenPrompted(const std::function<void(AbortPrompt&)>& answer) {
    auto* watch = new QTimer(&*mainWindow);
    watch->callOnTimeout([this, watch, answer] {
      if (AbortPrompt* prompt = mainWindow->status->prompt()) {
        watch->stop();
        answer(*prompt);
      } else {
        QTest::keyClick(mainWindow->wizard() ? static_cast<QWidget*>(mainWindow->wizard()) : &layout().row(),
                        Qt::Key_Escape);
      }
    });
    watch->start(5);
  }

  platform::testing::SuiteFolder folder{"Keystrel"};
  simulator::Keyboard keyboard;
  std::optional<Messages> messages;
  std::optional<MainWindow> mainWindow;
};

// For what takes the keyboard itself.
class KeyboardTest : public Desk {
 protected:
  void SetUp() override {
    if (!platform::testing::onUnix)
      GTEST_SKIP() << "no pseudo-terminals here";
  }

  EepromWizard& openWizard() {
    mainWindow->menus.wizard->trigger();
    EepromWizard& wizard = *mainWindow->wizard();
    click(wizard.next);
    return wizard;
  }

  void expectAtCabling(const EepromWizard& wizard) const {
    EXPECT_EQ(wizard.step(), EepromWizard::Cabling);
    EXPECT_TRUE(wizard.previous->isEnabled() && wizard.next->isEnabled() && wizard.cancel->isEnabled());
    EXPECT_FALSE(mainWindow->status->isBusy());
  }
};

}  // namespace keyboard_setup

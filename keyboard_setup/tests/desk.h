#pragma once

#include <QTest>

#include "keyboard_setup/startup.h"
#include "keyboard_setup/tests/chains.h"
#include "keyboard_setup/tests/commands.h"
#include "keyboard_setup/tests/texts.h"
#include "keyboard_setup/windows/keymapwindow.h"
#include "keyboard_setup/windows/mainwindow.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/program.h"
#include "platform/testing/testing.h"
#include "platform/window.h"
#include "simulator/keyboard/keyboard.h"

namespace keyboard_setup {

using platform::boxes::Reply;
using platform::testing::answerFileBox;
using platform::testing::expectBox;
using platform::testing::savePicture;
using platform::testing::waitFor;
using Fault = simulator::Keyboard::Fault::Kind;

// The buttons of the toolbar.
inline constexpr char newSetup[] = "FILENEW";
inline constexpr char openSetup[] = "FILEOPEN";
inline constexpr char saveSetup[] = "FILESAVE";
inline constexpr char saveSetupAs[] = "FILESAVEAS";
inline constexpr char addMainKeyboard[] = "QBMASTER";
inline constexpr char addExtension[] = "QB64";
inline constexpr char addCardReader[] = "MCR";
inline constexpr char addChipCardUnit[] = "ICCR";
inline constexpr char scanKeyboard[] = "FILESCAN";  // into the active setup if that is empty, or else into a new one
inline constexpr char rescanKeyboard[] = "RESCAN";  // into the active one
inline constexpr char writeKeyboard[] = "DOWNLOAD";
inline constexpr char verifyKeyboard[] = "VERIFY";
inline constexpr char saveDump[] = "DUMP";
// The entries of the list beside saveDump. They choose what it saves from then on.
inline constexpr char dumpSetup[] = "DUMPSETUP";
inline constexpr char dumpVerifiedFlash[] = "DUMPUPLOAD";

// Until the faults are cleared.
inline const simulator::Keyboard::Fault slowFlash{
    .kind = Fault::Delay, .command = anyFlashCommand, .value = 20, .times = -1};
inline const simulator::Keyboard::Fault everyModuleRefuses{.kind = Fault::Nak, .times = -1};

// The program as it is installed, with a simulated keyboard on COM1.
class Desk : public ::testing::Test {
 protected:
  Desk() {
    platform::divideWaitsBy(10);
    const QString shipped = platform::testing::inSource("installation/suite/Keystrel/");
    for (const QString& name : platform::fileNamesIn(shipped))
      platform::copyFile(shipped + name, folder.program() + u'/' + name);
    // Windows has no pseudo-terminals. An empty path would stand for the PC's own COM1.
    plugIn(platform::testing::onUnix ? keyboard.devicePath() : "/nowhere");
  }
  ~Desk() override { platform::divideWaitsBy(1); }

  void plugIn(const QString& first, const QString& second = "/nowhere",
              const QByteArray& settings = "BAUD=9600") const {
    folder.write("TolvIta.ini", "[SERIAL DEVICES]\r\nCOM1=" + first.toLatin1() + "\r\nCOM2=" + second.toLatin1() +
                                    "\r\nCOM3=/nowhere\r\nCOM4=/nowhere\r\n[PORT SETTING]\r\n" + settings + "\r\n");
  }

  void chooseLanguage(const QString& code) const {
    folder.write("TolvLang.ini", "[CHOOSE]\r\nEXT =" + code.toLatin1() + "\r\n");
  }

  void start(const QString& language = "ENG") {
    mainWindow.reset();
    chooseLanguage(language);
    const SuiteSettings settings = loadSettings();
    messages.emplace(settings.messages);
    mainWindow.emplace(*messages, settings.line);
    mainWindow->show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&*mainWindow));
    QCoreApplication::processEvents();
  }

  QString text(Message message) const { return (*messages)[message]; }
  QString path(const char* name) const { return folder.suite() + u'/' + name; }
  LayoutWindow& layout() const { return *mainWindow->activeLayout(); }
  QString devices() const { return devicesOf(layout().chain().deviceCodes()); }
  QAction* tool(const char* key) const { return mainWindow->toolbar->findChild<QAction*>(key); }

  // What a dump has at this address of the flash: "14 A0 13" for three bytes.
  QByteArray dumpedBytes(const char* file, int address, int count) const {
    const int pageLength = 256, lineLength = 16, offset = address % lineLength;
    const QString line = platform::upperHex(address - address % pageLength, 4) + u':' +
                         platform::upperHex(address % pageLength - offset, 2);
    const QByteArray dump = folder.read(file), beginning = "\r\n" + line.toLatin1() + ' ';
    EXPECT_TRUE(dump.contains(beginning)) << line.toStdString();
    return dump.mid(dump.indexOf(beginning) + beginning.size() + 3 * offset, 3 * count - 1);
  }

  // Where a real click would hit it: on the mark of an option, which is narrower than its place.
  static void click(QWidget* control) { QTest::mouseClick(control, Qt::LeftButton, {}, {8, control->height() / 2}); }
  void press(const char* key) const { click(mainWindow->toolbar->widgetForAction(tool(key))); }

  // Each module comes behind those that are there.
  void makeSetup(std::initializer_list<const char*> addedModules) const {
    press(newSetup);
    for (const char* add : addedModules) {
      press(add);
      if (layout().chainRow().isPlacing())
        clickBehindTheLastModule();
    }
  }

  void clickBehindTheLastModule() const { clickInRow(layout().chainRow().width() - 10); }
  void clickLeftEndOf(Picture module) const { clickInRow(layout().chainRow().button(module)->x() + 5); }

  void clickInRow(int x) const {
    ChainRow& row = layout().chainRow();
    QWidget* hit = row.childAt(x, 10);
    QTest::mouseClick(hit, Qt::LeftButton, {}, hit->mapFromParent(QPoint(x, 10)));
  }

  // What the user does in the modal window that the next command opens.
  template <class Modal>
  static void inNextWindow(std::function<void(Modal&)> work) {
    QTimer::singleShot(0, [work] {
      auto* window = qobject_cast<Modal*>(platform::ModalScope::window());
      ASSERT_TRUE(window);
      work(*window);
      window->close();
    });
  }

  void editKeys(Picture picture, const std::function<void(KeyMapWindow&)>& work) const {
    inNextWindow<KeyMapWindow>(work);
    click(layout().chainRow().button(picture));
  }

  static QRadioButton* shapeOption(const KeyMapWindow& window, char shape) {
    return window.shapeButtons[std::ranges::find(key::shapes, shape) - key::shapes.begin()];
  }

  void switchFirstKeyOff(Picture picture) const {
    editKeys(picture, [](KeyMapWindow& window) {
      click(window.keyButtons[0]);
      click(window.unusedKeyBox);
    });
  }

  // Makes the first key cover two by two places.
  void enlargeFirstKey(Picture picture) const {
    editKeys(picture, [](KeyMapWindow& window) {
      click(window.keyButtons[0]);
      click(shapeOption(window, key::quadruple));
    });
  }

  // Presses Escape during the next operation until it asks whether to go on.
  void escapeUntilPrompted(const std::function<void(AbortPrompt&)>& answer) {
    auto* watch = new QTimer(&*mainWindow);
    watch->callOnTimeout([this, watch, answer] {
      if (AbortPrompt* prompt = mainWindow->mainStatusBar->visiblePrompt()) {
        watch->stop();
        answer(*prompt);
      } else {
        QTest::keyClick(
            mainWindow->visibleWizard() ? static_cast<QWidget*>(mainWindow->visibleWizard()) : &layout().chainRow(),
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

// For tests that talk to the simulated keyboard. They are skipped on systems without pseudo-terminals.
class KeyboardTest : public Desk {
 protected:
  void SetUp() override {
    if (!platform::testing::onUnix)
      GTEST_SKIP() << "no pseudo-terminals here";
  }

  void scanAndSaveAs(const char* name) {
    press(scanKeyboard);
    answerFileBox(path(name));
    press(saveSetup);
  }

  EepromWizard& openWizardAt(EepromWizard::Step step) {
    mainWindow->menus.wizardAction->trigger();
    EepromWizard& wizard = *mainWindow->visibleWizard();
    continueTo(step, wizard);
    return wizard;
  }

  static void continueTo(EepromWizard::Step step, const EepromWizard& wizard) {
    while (wizard.step() < step) {
      const EepromWizard::Step before = wizard.step();
      click(wizard.nextButton);
      ASSERT_GT(wizard.step(), before);
    }
  }

  // The wizard shows how to connect the cables, and the user can go on from there.
  void expectWaitingAtTheCables(const EepromWizard& wizard) const {
    EXPECT_EQ(wizard.step(), EepromWizard::Cabling);
    EXPECT_TRUE(wizard.previousButton->isEnabled());
    EXPECT_TRUE(wizard.nextButton->isEnabled());
    EXPECT_TRUE(wizard.cancelButton->isEnabled());
    EXPECT_FALSE(mainWindow->mainStatusBar->isBusy());
  }
};

}  // namespace keyboard_setup

#include <QApplication>
#include <QTest>
#include <QTimer>
#include <set>

#include "configurator/archive/archivepanel.h"
#include "configurator/configurations/archive.h"
#include "configurator/core/messages.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/tests/buttons.h"
#include "configurator/shell/tests/desk.h"
#include "configurator/transfer/transferwindow.h"
#include "configurator/windowtable.h"
#include "platform/files.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using common::Language;
using configurator::testing::button;
using platform::boxes::Buttons;
using platform::boxes::Reply;

constexpr auto keyboardIsFixed = Text{646};
constexpr auto keyboardOnFilesOnly = Text{647};

// Says yes to everything, notes what the program shows, and leaves at once a window that would keep him.
class User : public QObject, public platform::boxes::Responder {
 public:
  User() : before_(platform::boxes::setResponder(this)) { qApp->installEventFilter(this); }
  ~User() override { platform::boxes::setResponder(before_); }

  Reply pressButton(const QString& text, Buttons buttons) override {
    if (buttons != Buttons::Ok)
      return Reply::Yes;
    messages += text;
    return Reply::Ok;
  }
  QString enterText(const QString&) override { return QString("Shop%1").arg(++names_); }
  QString chooseFile(const QString&) override { return {}; }

  QStringList messages;
  QList<QPointer<QWidget>> windows;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    auto* const shown = event->type() == QEvent::Show ? qobject_cast<platform::Window*>(object) : nullptr;
    if (shown != nullptr && qobject_cast<BusyNotice*>(shown) == nullptr) {
      windows += shown;
      if (shown == platform::ModalScope::window())
        QTimer::singleShot(0, shown, &QWidget::close);
    }
    return false;
  }

 private:
  Responder* before_;
  int names_ = 0;
};

class EveryCommand : public ::testing::TestWithParam<common::RegisterModel> {
 protected:
  EveryCommand()
      : desk(GetParam().name, GetParam().has(common::International) ? Language::English : Language::Italian),
        session(desk.session()),
        main(session, windowTable()),
        archive(dynamic_cast<ArchivePanel&>(*main.archivePanel)) {
    platform::divideWaitsBy(1000);
    for (const QFileInfo& file : QDir(platform::testing::inBuild("suite/Zizerivizozir")).entryInfoList(QDir::Files))
      desk.suite.lend(file.filePath());
    main.show();
  }

  static void click(QAbstractButton* button) {
    ASSERT_TRUE(button->isVisible() && button->isEnabled()) << button->text().toStdString();
    QTest::mouseClick(button, Qt::LeftButton);
  }

  // The model's default where it has one, else what its register holds.
  void fillArchive() {
    const QString defaultName = defaultConfigurationName(session);
    if (defaultName.isEmpty()) {
      click(main.linkButton);
      click(button(main, &AbstractArchivePanel::downloadConfiguration));
      auto* const transfer = main.findChild<TransferWindow*>();
      click(transfer->everythingBox);
      click(transfer->startButton);
      transfer->close();
      return click(main.unlinkButton);
    }
    const QDir shipped(platform::testing::inBuild("suite/Zizerivizozir/Clienti/" + defaultName));
    for (const QString& folder : {configurationFolder(defaultName), configurationFolder("Bar")}) {
      platform::createNewFolder(folder);
      for (const QString& name : shipped.entryList(QDir::Files))
        platform::copyFile(shipped.filePath(name), folder + '/' + name);
    }
    archive.refresh();
    main.refresh();
  }

  // Presses the command's button, and goes on with the first configuration or drive where it asks for one.
  void press(const MainCommand& command) {
    pressed.insert(&command);
    if (command.worksOnFiles())
      main.filePages->setCurrentIndex(command.group);
    click(button(main, command));
    if (archive.isVisible()) {
      archive.configurationList->setCurrentRow(0);
      click(archive.confirmButton);
    } else if (main.penDrivePanel->isVisible()) {
      main.penDrivePanel->driveList->setCurrentRow(0);
      click(main.penDrivePanel->confirmButton);
    }
  }

  static const MainCommand& commandThat(const MainCommand::Action& action) {
    return *std::ranges::find(mainCommands(), action, &MainCommand::action);
  }

  // What a command says in place of its work, where the model cannot do it.
  QStringList expectedRefusal(const MainCommand& command) const {
    const auto is = [&command](const MainCommand::Action& does) { return command.action == does; };
    if (is(Editor::Keyboard) && session.has(common::Touch) && !session.has(common::TouchKeyTable))
      return {session.texts[keyboardIsFixed]};
    if (is(Editor::Keyboard) && session.has(common::Touch) && session.isOnRegister())
      return {session.texts[keyboardOnFilesOnly]};
    if (is(&AbstractArchivePanel::createConfiguration) && defaultConfigurationName(session).isEmpty())
      return {session.texts[words::notForThisModel]};
    return {};
  }

  // A window, a message or another configuration in the archive; and the main window can be used again.
  void expectReaction(const QString& caption, const std::function<void()>& act, const QStringList& messages = {}) {
    SCOPED_TRACE(caption.toStdString());
    const int kept = archive.configurationList->count();
    user.messages.clear();
    user.windows.clear();
    act();
    EXPECT_EQ(user.messages, messages);
    EXPECT_TRUE(!user.windows.isEmpty() || !messages.isEmpty() || archive.configurationList->count() != kept);
    for (const QPointer<QWidget>& window : std::exchange(user.windows, {}))
      EXPECT_TRUE(window.isNull() || window->close());
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_TRUE(main.isEnabled() && !main.isBusy() && !archive.isVisible());
  }

  // Presses every command that can be pressed now, but for those that change the mode. Each must react.
  void expectEveryCommandToReact(const char* mode) {
    SCOPED_TRACE(mode);
    for (const MainCommand& command : mainCommands()) {
      const bool changesMode = std::holds_alternative<MainCommand::WindowAction>(command.action) ||
                               command.action == MainCommand::Action(ArchiveAction::Open);
      if (!changesMode && command.worksOnFiles() != session.isOnRegister() && button(main, command)->isEnabled())
        expectCommandToReact(command);
    }
  }
  void expectCommandToReact(const MainCommand& command) {
    expectReaction(
        button(main, command)->text(), [&] { press(command); }, expectedRefusal(command));
  }

  // Opens a configuration or a pen drive.
  void open(const MainCommand::Action& opener) {
    press(commandThat(opener));
    ASSERT_TRUE(main.configurationLamp->isVisible()) << user.messages.join(u'\n').toStdString();
  }
  void close() {
    press(commandThat(MainCommand::WindowAction::CloseConfiguration));
    EXPECT_FALSE(main.configurationLamp->isVisible());
  }

  // Returns the command that the main window offers then.
  const MainCommand& removeOrAddTableOfKeys() {
    const QString table = session.configurationFolder + "/Descr.TAS";
    const bool had = QFile::remove(table);
    if (!had)
      platform::writeLines(table, {});
    main.refresh();
    return commandThat(had ? Editor::IndirectAccess : Editor::Keyboard);
  }

  // The buttons of commands that the main window shows, although press() could not press them in any mode.
  QStringList shownButNeverPressed() const {
    QStringList captions;
    for (const MainCommand& command : mainCommands())
      if (const QPushButton* const shown = button(main, command); !shown->isHidden() && !pressed.contains(&command))
        captions += shown->text();
    return captions;
  }

  void expectNoErrorTraced() const {
    const QString errors = desk.suite.program() + "/Trace.txt";
    EXPECT_EQ(platform::fileExists(errors) ? platform::readLines(errors) : QStringList(), QStringList());
  }

  configurator::testing::Desk desk;
  Session& session;
  MainWindow main;
  ArchivePanel& archive;
  User user;
  std::set<const MainCommand*> pressed;
};

INSTANTIATE_TEST_SUITE_P(Models, EveryCommand,
                         ::testing::ValuesIn(common::configurableModels().begin(), common::configurableModels().end()),
                         [](const auto& model) { return QString(model.param.name).remove(' ').toStdString(); });

// Each command of the main window must open a window, show a message, or add or remove a configuration, in every mode
// in which it can be pressed. A failure names the mode and the command.
TEST_P(EveryCommand, DoesSomethingInEachMode) {
  expectEveryCommandToReact("files, no configuration in the archive");
  click(main.linkButton);
  expectEveryCommandToReact("register, no configuration in the archive");
  click(main.unlinkButton);

  fillArchive();
  expectEveryCommandToReact("files, no configuration open");
  click(main.linkButton);
  ASSERT_TRUE(session.isOnRegister());
  expectEveryCommandToReact("register");
  click(main.unlinkButton);

  open(ArchiveAction::Open);
  expectEveryCommandToReact("configuration open");
  if (session.has(common::Touch)) {
    // The window offers the keyboard where there is a table of keys, and else the indirect-access keys.
    const MainCommand& otherKeyboardCommand = removeOrAddTableOfKeys();
    expectCommandToReact(otherKeyboardCommand);
  }
  close();
  if (session.has(common::PenDrive)) {
    desk.ecr.writePenDrive(desk.suite.suite() + "/CHIAVETTA");
    open(MainCommand::WindowAction::ChoosePenDrive);
    expectEveryCommandToReact("pen drive open");
    close();
  }

  EXPECT_EQ(shownButNeverPressed(), QStringList());
  expectNoErrorTraced();
}

TEST_P(EveryCommand, OfTheMenuOpensAWindowOrEndsTheProgram) {
  for (QAction* entry : {main.aboutAction, main.helpAction})
    expectReaction(entry->text(), [entry] { entry->trigger(); });
  expectNoErrorTraced();
  EXPECT_THROW(main.exitAction->trigger(), platform::ProgramEnded);
}

}  // namespace

#include "configurator/tests/saving.h"

#include <QMenu>
#include <QTimer>

#include "configurator/core/messages.h"
#include "configurator/databases/keys/accesstablewindow.h"
#include "configurator/databases/parameters/parametertablewindow.h"
#include "configurator/keyboard/classic/keyboardwindow.h"
#include "configurator/keyboard/touch/keyboardchoicewindow.h"
#include "configurator/keyboard/touch/touchkeyboardwindow.h"
#include "configurator/receipt/layoutwindow.h"
#include "configurator/settings/settingswindow.h"
#include "configurator/workspace/restauranttableswindow.h"
#include "configurator/workspace/tests/hands.h"

namespace configurator::testing {
namespace {

using platform::testing::expectInput;

constexpr auto settingsSaved = Text{915};

void trigger(QAction* action) {
  ASSERT_TRUE(action->isVisible() && action->isEnabled()) << action->text().toStdString();
  action->trigger();
}

void openRow(platform::Grid* grid, int row, int column = 1) {
  grid->setCurrentCell(row, column);
  QTest::keyClick(grid, Qt::Key_Return);
}

class Technician {
 public:
  explicit Technician(const Program& program) : program_(program), session_(program.session()) {}

  void workIn(Editor editor) {
    switch (editor) {
      case Editor::Workspace:
        return saveWorkspace(program_.opened<WorkspaceWindow>());
      case Editor::ReceiptLayout:
        return saveByMenu(program_.opened<receipt::LayoutWindow>(), words::dataSaved);
      case Editor::Settings:
        return saveByMenu(program_.opened<SettingsWindow>(), settingsSaved);
      case Editor::IndirectAccess:
        return saveAccessKeys(program_.opened<AccessTableWindow>());
      case Editor::Keyboard:
        return session_.has(common::TouchKeyTable) ? saveTouchKeyboards(program_.opened<touch::KeyboardChoiceWindow>())
                                                   : saveKeyboards(program_.opened<classic::KeyboardWindow>());
      default:
        FAIL() << "an editor that the round trip does not know: " << editorInfo(editor).routine;
    }
  }

 private:
  // An editor that wrote nothing would pass for one that loses nothing.
  void save(const std::function<void()>& command, std::optional<Text> confirmation = {}) {
    const QDir folder(session_.configurationFolder, "Descr.*");
    const QDateTime longAgo = QDate(2000, 1, 1).startOfDay();
    for (const QFileInfo& each : folder.entryInfoList())
      if (QFile file(each.filePath()); file.open(QFile::ReadWrite))
        file.setFileTime(longAgo, QFile::FileModificationTime);
    if (confirmation)
      expectBox(session_.texts.trimmed(*confirmation));
    command();
    EXPECT_TRUE(std::ranges::any_of(QDir(folder.path(), "Descr.*").entryInfoList(), [&](const QFileInfo& file) {
      return file.lastModified() > longAgo;
    })) << "no file was written";
  }

  // For a window whose opener waits until it has closed.
  template <typename Modal>
  void inModal(const std::function<void()>& open, const std::function<void(Modal&)>& work) {
    QTimer watch;
    QObject::connect(&watch, &QTimer::timeout, &watch, [&] {
      if (Modal* const window = program_.find<Modal>()) {
        watch.stop();
        work(*window);
        window->close();
      }
    });
    watch.start(0);
    open();
    EXPECT_FALSE(watch.isActive()) << Modal::staticMetaObject.className() << " did not open";
  }

  template <typename EditorWindow>
  void saveByMenu(EditorWindow& window, Text confirmation) {
    save([&] { trigger(window.saveAction); }, confirmation);
    trigger(window.exitAction);
  }

  void saveWorkspace(WorkspaceWindow& window) {
    for (int tab = 0; Page * page : window.pages) {
      window.tabs->setCurrentIndex(tab++);
      if (page->grid->isVisible())
        savePage(*page);
      for (QPushButton* button : {window.functionLevelsButton, window.modifiersButton})
        if (button->isVisible())
          inModal<ParameterTableWindow>(
              [&] { click(button); },
              [&](ParameterTableWindow& table) { save([&] { trigger(table.saveAction); }, words::dataSaved); });
    }
    if (qobject_cast<QMenu*>(window.restaurantTablesAction->parent())->menuAction()->isVisible())
      inModal<RestaurantTablesWindow>([&] { trigger(window.restaurantTablesAction); },
                                      [&](RestaurantTablesWindow& tables) { saveTables(tables); });
    trigger(window.exitAction);
  }

  // Saving is offered only once a row has come back from its editor.
  void savePage(Page& page) {
    SCOPED_TRACE(page.database.dataFile.abbreviation);
    constexpr int rowsSent = 3;
    const auto* const fixed = qobject_cast<TablePage*>(&page);
    for (int row = 1; row <= std::min(rowsSent, page.grid->model()->rowCount()); ++row)
      if (fixed == nullptr || !fixed->table.isLocked(row))
        inModal<RecordWindow>([&] { openRow(page.grid, row); },
                              [](RecordWindow& editor) { click(editor.applyButton); });
    if (fixed == nullptr || fixed->table.modelAllowsSaving())
      save([&] { click(page.saveButton); }, words::dataSaved);
  }

  // Here, too, saving is offered only after a change. So a price level is changed and then set back.
  void saveTables(RestaurantTablesWindow& window) {
    constexpr int nameColumn = 1 + tableCell::name, column = 1 + tableCell::priceLevel;
    const QString level = window.page->cells.text(1, column).leftJustified(1);
    for (const QString& answer : {QStringLiteral("0"), level}) {
      expectInput("", answer);
      if (window.page->cells.text(1, nameColumn).isEmpty())
        expectInput("", {});  // for the name
      openRow(window.page->grid, 1, column);
    }
    save([&] { click(window.saveButton); }, words::dataSaved);
  }

  void saveAccessKeys(AccessTableWindow& window) {
    for (const int key : {1, 2}) {
      openRow(window.grid, key);
      click(window.editor->applyButton);
    }
    saveByMenu(window, words::dataSaved);
  }

  void saveKeyboards(classic::KeyboardWindow& window) {
    for (const classic::KeyboardWindow::GroupControls& variant : window.groupControls) {
      if (variant.pageButton != nullptr)
        variant.pageButton->click();
      if (variant.table->isLoaded())
        save([&] { click(variant.saveButton); }, words::dataSaved);
    }
    trigger(window.exitAction);
  }

  // The chooser saves on leaving, if a theme has been clicked.
  void saveTouchKeyboards(touch::KeyboardChoiceWindow& chooser) {
    click(chooser.editIndirectAccessButton);
    saveAccessKeys(program_.opened<AccessTableWindow>());
    click(chooser.editGenericKeyboardButton);
    save([&] { click(program_.opened<touch::TouchKeyboardWindow>().saveAndExitButton); });
    click(*std::ranges::find_if(chooser.themeButtons, &QAbstractButton::isChecked));
    save([&] { trigger(chooser.exitAction); });
  }

  const Program& program_;
  const Session& session_;
};

}  // namespace

void saveInEveryEditor(const Program& program) {
  int opened = 0;
  for (const MainCommand& command : mainCommands()) {
    const auto* const editor = std::get_if<Editor>(&command.action);
    if (editor == nullptr || !command.worksOnFiles() || !button(*program.window, command)->isEnabled())
      continue;
    SCOPED_TRACE(editorInfo(*editor).routine);
    click(button(*program.window, command));
    Technician(program).workIn(*editor);
    ASSERT_TRUE(program.window->isEnabled()) << "the editor is still open";
    ++opened;
  }
  EXPECT_EQ(opened, 4);  // databases, receipt, settings and one kind of keyboard
}

}  // namespace configurator::testing

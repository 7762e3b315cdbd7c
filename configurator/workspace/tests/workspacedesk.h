#pragma once

#include "configurator/core/messages.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/shell/pendrive.h"
#include "configurator/workspace/restauranttableswindow.h"
#include "configurator/workspace/structure/listings.h"
#include "configurator/workspace/tests/hands.h"

namespace configurator::testing {

enum class Storing { Files, PenDrive };
inline const char* nameOf(Storing storing) {
  return storing == Storing::Files ? "in a configuration" : "on a pen drive";
}

// The workspace on what a register holds, read into a configuration or written to a pen drive.
class WorkspaceDesk {
 public:
  explicit WorkspaceDesk(Storing storing, const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : desk(model, language) {
    setRecordCount(desk.ecr, internalPlu, 10);
    setRecordCount(desk.ecr, departments, 20);
    setRecordCount(desk.ecr, customerAccounts, 5);
    desk.openNewConfiguration("ROSSI");
    if (storing == Storing::Files) {
      Report report;
      EXPECT_EQ(downloadFromRegister(session, everything, report), 0);
    } else {
      session.workFolder = desk.ecr.writePenDrive(desk.suite.suite());
      session.workplace = Workplace::PenDrive;
    }
    session.link().close();
    session.limits = {};
    if (storing == Storing::Files)
      EXPECT_EQ(checkAndUpgradeFiles(session), 0);
    else
      readPenDriveLimits(session);
  }

  WorkspaceWindow& open() {
    window.emplace(session, nullptr);
    window->show();
    return *window;
  }
  QString workFile(const QString& name) const { return session.workFolder + '/' + name; }
  QString text(Text entry) const { return session.texts[entry]; }

  // The command that lists a database's structure.
  QAction& listingOf(const Database& database) const {
    const auto all = structure::listings();
    const auto isIt = [&](const structure::Listing& each) { return &each.database == &database; };
    return *window->listingActions[std::ranges::find_if(all, isIt) - all.begin()];
  }
  QStringList structureOf(const Database& database) {
    listingOf(database).trigger();
    return shownLines();
  }
  QStringList shownLines() const {
    QStringList all;
    for (int row = 0; row < window->viewer->lineList->count(); ++row)
      all += window->viewer->lineList->item(row)->text();
    return all;
  }

  // The work is done in the window that the command opens.
  template <typename Window>
  void visit(const std::function<void()>& command, const std::function<void(Window&)>& work) {
    QTimer::singleShot(0, &*window, [&] {
      Window& opened = *window->findChild<Window*>();
      work(opened);
      opened.closeWithoutAsking();
    });
    command();
  }
  // Tables of the restaurant, each with a price level. A table without a name asks for both after one click.
  void typeTable(const RestaurantTablesWindow& editor, int row, const QString& name, const QString& level) const {
    constexpr int nameColumn = 1, levelColumn = 2;
    const bool hasName = !editor.page->cells.text(row, nameColumn).isEmpty();
    platform::testing::expectInput(text(Text{1127}) + ' ' + QString::number(row), name);
    if (hasName)
      Q_EMIT editor.page->grid->cellClicked(row, nameColumn);
    platform::testing::expectInput("( Max  4)", level);
    Q_EMIT editor.page->grid->cellClicked(row, hasName ? levelColumn : nameColumn);
  }
  void nameTable(int row, const QString& name, const QString& level) {
    visit<RestaurantTablesWindow>([this] { window->restaurantTablesAction->trigger(); },
                                  [&](RestaurantTablesWindow& editor) {
                                    typeTable(editor, row, name, level);
                                    expectBox(text(words::leaveAnyway), platform::boxes::Reply::No);
                                    editor.close();
                                    expectBox(text(words::dataSaved));
                                    click(editor.saveButton);
                                  });
  }

  // On each tab but that of the bar-code PLUs.
  void changeDescriptionInSecondRows(const char* description) {
    for (const Tab& tab : workspaceTabs())
      if (&tab.database != &barCodePlu && hasFormatFile(session, tab.database))
        change(page(*window, tab.database), 2, {{column::description, description}});
    expectBox(text(words::dataSaved));
    window->saveAllAction->trigger();
  }

  const Groups everything{Group::Databases, Group::BarCodePlu, Group::Operators, Group::Accounts};
  LinkedDesk desk;
  Session& session = desk.session;
  std::optional<WorkspaceWindow> window;
};

}  // namespace configurator::testing

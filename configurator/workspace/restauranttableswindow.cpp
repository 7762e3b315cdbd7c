#include "configurator/workspace/restauranttableswindow.h"

#include <QVBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/databases/parameters/rowprompts.h"
#include "configurator/shell/discarding.h"
#include "configurator/workspace/messages.h"
#include "platform/controls.h"

namespace configurator {
namespace {

class RestaurantTablesPage : public GridPage {
 public:
  RestaurantTablesPage(const Session& session, TableRows& rows)
      : GridPage(session, rows, promptForWorkspaceTable,
                 {{words::description, 6100, tableCell::name}, {words::priceLevel, 1600, tableCell::priceLevel}}) {
    grid->setToolTip(session.isOnPenDrive() ? QString() : ' ' + session.texts[words::clickToEdit] + ' ');
  }

 private:
  bool opensRow(int) const override { return true; }
};

}  // namespace

RestaurantTablesWindow::RestaurantTablesWindow(Session& session, QWidget* owner)
    : Window(Border::Dialog, owner),
      saveButton(new QPushButton(platform::icon("save"), session.texts.trimmed(words::saveToFile))),
      exitButton(new QPushButton(platform::icon("close"), session.texts.trimmed(words::exit))),
      session_(session),
      store_(openTableStore(session, restaurantTables)) {
  setWindowTitle(session.texts.trimmed(words::tables));
  page = new RestaurantTablesPage(session, rows_);
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addWidget(makePenDriveIcon(session));
  buttonRow->addStretch();
  buttonRow->addWidget(saveButton);
  buttonRow->addWidget(exitButton);
  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->addWidget(page, 1);
  layout->addLayout(buttonRow);
  setContentSizeTwips(8700, 7200);
  requestCloseOnEscape();

  connect(page, &RowsPage::edited, this, [this] { setSaved(false); });
  connect(saveButton, &QPushButton::clicked, this, &RestaurantTablesWindow::saveTables);
  connect(exitButton, &QPushButton::clicked, this, &RestaurantTablesWindow::requestClose);
}

// Shows the names of the restaurant's tables. If the names cannot be read, the window closes: otherwise the user could
// save an empty list over the stored names.
void RestaurantTablesWindow::prepareToShow() {
  const ErrorContext context{.routine = "C41_Click",
                             .module = "ALLDBINGRID",
                             .box = ErrorContext::Box::RoutineFirst,
                             .traceSeparator = " in "};
  if (!attempt(session_, context, [this] { store_->load(rows_); }))
    return closeWithoutAsking();
  page->showRows();
  setSaved(true);
}

void RestaurantTablesWindow::saveTables() {
  if (!attempt(session_, workspaceErrorContext("SCRIVITAVOLISUFILE"), [this] { std::ignore = store_->save(rows_); }))
    return;
  setSaved(true);
  showSaved(session_);
}

void RestaurantTablesWindow::handleCloseRequest() {
  if (isSaved_ || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

void RestaurantTablesWindow::setSaved(bool saved) {
  isSaved_ = saved;
  saveButton->setEnabled(!saved);
}

}  // namespace configurator

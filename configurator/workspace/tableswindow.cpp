#include "configurator/workspace/tableswindow.h"

#include <QVBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/datafiles.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/databases/parameters/rowquestions.h"
#include "configurator/shell/unsaved.h"
#include "configurator/workspace/messages.h"
#include "platform/controls.h"
#include "platform/files.h"

namespace configurator {
namespace {

class RestaurantTablesPage : public GridPage {
 public:
  RestaurantTablesPage(const Session& session, TableRows& rows)
      : GridPage(session, rows, promptForRestaurantTableInWorkspace,
                 {{words::description, 6100, tableCell::name}, {words::priceLevel, 1600, tableCell::priceLevel}}) {
    grid->setToolTip(session.onPenDrive() ? QString() : ' ' + session.texts[words::clickToEdit] + ' ');
  }

 private:
  bool opensRow(int) const override { return true; }
};

}  // namespace

TablesWindow::TablesWindow(Session& session, QWidget* owner)
    : Window(Border::Dialog, owner),
      saveButton(new QPushButton(platform::icon("save"), session.texts.trimmed(words::saveToFile))),
      exitButton(new QPushButton(platform::icon("close"), session.texts.trimmed(words::exit))),
      session_(session),
      store_(openTable(session, restaurantTables)) {
  setWindowTitle(session.texts.trimmed(words::tables));
  page = new RestaurantTablesPage(session, rows_);
  auto* buttons = new QHBoxLayout;
  buttons->addWidget(penDriveIcon(session));
  buttons->addStretch();
  buttons->addWidget(saveButton);
  buttons->addWidget(exitButton);
  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->addWidget(page, 1);
  layout->addLayout(buttons);
  setContentSizeTwips(8700, 7200);
  requestCloseOnEscape();

  connect(page, &RowsPage::edited, this, [this] { setSaved(false); });
  connect(saveButton, &QPushButton::clicked, this, &TablesWindow::saveTables);
  connect(exitButton, &QPushButton::clicked, this, &TablesWindow::handleCloseRequest);
}

// Shows the names of the restaurant's tables. If they cannot be read, the window closes: otherwise the user could save
// an empty list over the stored names.
void TablesWindow::prepareToShow() {
  const ErrorContext context{
      .name = "C41_Click", .module = "ALLDBINGRID", .box = ErrorContext::Box::Routine, .prefix = " in "};
  if (!attempt(session_, context, [this] { loadOrCreateTables(); }))
    return closeWithoutAsking();
  page->showRows();
  setSaved(true);
}

void TablesWindow::loadOrCreateTables() {
  store_->load(rows_);
  if (session_.onPenDrive() || platform::fileExists(restaurantTables.file.path(session_)))
    return;
  const QString maxLevel = QString::number(maxPriceLevel(session_));
  for (TableRow& row : rows_)
    row.cells[tableCell::indicator] = maxLevel;
  std::ignore = store_->save(rows_);  // only a register can refuse rows, a file cannot
}

void TablesWindow::saveTables() {
  if (!attempt(session_, workspaceErrorContext("SCRIVITAVOLISUFILE"), [this] { std::ignore = store_->save(rows_); }))
    return;
  setSaved(true);
  showSaved(session_);
}

void TablesWindow::handleCloseRequest() {
  if (isSaved_ || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

void TablesWindow::setSaved(bool saved) {
  isSaved_ = saved;
  saveButton->setEnabled(!saved);
}

}  // namespace configurator

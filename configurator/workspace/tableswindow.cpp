#include "configurator/workspace/tableswindow.h"

#include <QVBoxLayout>

#include "configurator/core/datafiles.h"
#include "configurator/core/report.h"
#include "configurator/databases/parameters/rowquestions.h"
#include "configurator/shell/unsaved.h"
#include "configurator/workspace/messages.h"
#include "platform/controls.h"
#include "platform/files.h"

namespace configurator {
namespace {

constexpr auto exitCaption = Text{15};
constexpr auto name = Text{60};
constexpr auto saveCaption = Text{189};
constexpr auto priceLevel = Text{367};
constexpr auto title = Text{1125};
constexpr auto clickToEdit = Text{1137};

class TablesPage : public GridPage {
 public:
  TablesPage(const Session& session, TableRows& rows)
      : GridPage(session, rows, askForStoredTable,
                 {{name, 6100, tableCell::name}, {priceLevel, 1600, tableCell::priceLevel}}) {
    shownRows->setToolTip(session.onPenDrive() ? QString() : ' ' + session.texts[clickToEdit] + ' ');
  }

 private:
  bool opensRow(int) const override { return true; }
};

}  // namespace

TablesWindow::TablesWindow(Session& session, QWidget* owner)
    : Window(Border::Dialog, owner),
      Command36(new QPushButton(platform::icon("save"), session.texts.trimmed(saveCaption))),
      Command35(new QPushButton(platform::icon("close"), session.texts.trimmed(exitCaption))),
      session_(session),
      store_(openTable(session, restaurantTables)) {
  setWindowTitle(session.texts.trimmed(title));
  MSFlexGrid16 = new TablesPage(session, rows_);
  auto* commands = new QHBoxLayout;
  commands->addWidget(sourceSign(session));
  commands->addStretch();
  commands->addWidget(Command36);
  commands->addWidget(Command35);
  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->addWidget(MSFlexGrid16, 1);
  layout->addLayout(commands);
  setClientTwips(8700, 7200);
  exitOnEscape();

  connect(MSFlexGrid16, &RowsPage::edited, this, [this] { setSaved(false); });
  connect(Command36, &QPushButton::clicked, this, &TablesWindow::Command36_Click);
  connect(Command35, &QPushButton::clicked, this, &TablesWindow::exitCommand);
}

// Names that could not be read must not be saved over.
void TablesWindow::load() {
  const Trap trap{.name = "C41_Click", .module = "ALLDBINGRID", .box = Trap::Box::Routine, .where = " in "};
  if (!trapped(session_, trap, [this] { read(); }))
    return leave();
  MSFlexGrid16->showRows();
  setSaved(true);
}

void TablesWindow::read() {
  store_->load(rows_);
  if (session_.onPenDrive() || platform::fileExists(restaurantTables.file.path(session_)))
    return;
  const QString levels = QString::number(storedPriceLevels(session_));
  for (TableRow& row : rows_)
    row.cells[tableCell::indicator] = levels;
  std::ignore = store_->save(rows_);  // only a register refuses
}

void TablesWindow::Command36_Click() {
  if (!trapped(session_, onFiles("SCRIVITAVOLISUFILE"), [this] { std::ignore = store_->save(rows_); }))
    return;
  setSaved(true);
  tellSaved(session_);
}

void TablesWindow::exitCommand() {
  if (TavoliSalvati || mayDropChanges(session_))
    leave();
}

void TablesWindow::setSaved(bool saved) {
  TavoliSalvati = saved;
  Command36->setEnabled(!saved);
}

}  // namespace configurator

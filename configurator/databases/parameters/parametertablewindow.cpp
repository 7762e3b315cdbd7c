#include "configurator/databases/parameters/parametertablewindow.h"

#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/parameters/functionlevelspage.h"
#include "configurator/databases/parameters/gridpages.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/shell/discarding.h"
#include "configurator/shell/donebox.h"
#include "configurator/shell/helpwindow.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr int defaultOffset = 1000;
constexpr int offsetWithGroups = 4200;  // leaves the workspace's merchandise groups in view

}  // namespace

struct ParameterTableWindow::Presentation {
  const ParameterTable& table;
  const char* icon;
  const char* helpFile = nullptr;
};

const ParameterTableWindow::Presentation& ParameterTableWindow::presentationOf(const ParameterTable& table) {
  static constexpr Presentation presentations[] = {
      {functionLevels, "lock", "HelpLivelli.txt"},
      {restaurantTables, "grid"},
      {modifierTexts, "group", "HelpVarianti.txt"},
  };
  return *std::ranges::find_if(presentations,
                               [&table](const Presentation& presentation) { return &presentation.table == &table; });
}

ParameterTableWindow::ParameterTableWindow(Session& session, const ParameterTable& table, QWidget* owner,
                                           const platform::CellStore* groups)
    : Window(Border::NoControls, owner),
      session_(session),
      presentation_(presentationOf(table)),
      store_(openTableStore(session, presentation_.table)) {
  setWindowTitle(session.texts.trimmed(presentation_.table.file.name));
  setWindowIcon(platform::icon(presentation_.icon));
  buildMenus();
  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->setContentsMargins(14, 10, 14, 12);
  layout->addWidget(page = buildPage(groups));
  setCentralWidget(content);

  const bool showsGroups = &table == &modifierTexts && !session.isOnRegister();
  if (&table != &functionLevels)
    setContentSizeTwips(showsGroups ? 11200 : 8400, 8400);
  if (owner != nullptr)
    moveRelativeTo(*owner, showsGroups ? offsetWithGroups : defaultOffset, 0);
}

RowsPage* ParameterTableWindow::buildPage(const platform::CellStore* groups) {
  if (&presentation_.table == &functionLevels)
    return new FunctionLevelsPage(session_, rows_, store_->writableRowCount());
  if (&presentation_.table == &restaurantTables)
    return new TableNamesPage(session_, rows_);
  auto* modifiers = new ModifiersPage(session_, rows_, groups);
  connect(modifiers, &ModifiersPage::groupScrollRequested, this, &ParameterTableWindow::groupScrollRequested);
  return modifiers;
}

void ParameterTableWindow::buildMenus() {
  const Texts& texts = session_.texts;
  const bool isOnRegister = session_.isOnRegister();
  QMenu* const commandMenu = menuBar()->addMenu(texts.trimmed(words::commands));
  restoreAction = commandMenu->addAction(platform::icon("undo"), texts.trimmed(words::restoreAll), this,
                                         &ParameterTableWindow::reloadTable);
  restoreAction->setVisible(!isOnRegister);
  saveAction = commandMenu->addAction(platform::icon(isOnRegister ? "upload" : "save"),
                                      texts.trimmed(isOnRegister ? words::sendToRegister : words::saveAll), this,
                                      &ParameterTableWindow::saveTable);
  saveAction->setEnabled(!isViewOnly());
  helpAction = addHelp(session_, *this, presentation_.helpFile);
  helpAction->setVisible(presentation_.helpFile != nullptr);
  exitAction = menuBar()->addAction(texts.trimmed(words::exit), this, &ParameterTableWindow::requestClose);
  if (session_.isOnPenDrive()) {
    auto* penDriveIcon = new QLabel;
    penDriveIcon->setPixmap(platform::icon("pendrive").pixmap(20, 20));
    penDriveIcon->setContentsMargins(0, 0, 14, 0);
    menuBar()->setCornerWidget(penDriveIcon);
  }
}

// Runs command(), which returns 0 or a result code. Returns false if it fails, after a message to the user.
bool ParameterTableWindow::runCommand(const char* routineName, FailureTexts failureTexts,
                                      const std::function<ResultCode()>& command) {
  const QByteArray boxPrefix = "  " + QByteArray(routineName) + " (PERMESSIFUNC) : ";
  const ErrorContext context{.routine = routineName,
                             .module = "PERMESSIFUNC",
                             .box = ErrorContext::Box::RoutineFirst,
                             .boxPrefix = boxPrefix.constData(),
                             .traceSeparator = " in comando  "};
  return attempt(session_, context, false, [&] {
    int code = 0;
    Text failureText = failureTexts.refused;
    try {
      const platform::BusyScope busy(*this);
      code = command();
    } catch (const ParameterLinkError& error) {
      code = error.code;
      if (isUnconfirmed(code))
        failureText = failureTexts.unconfirmed;
    }
    if (code != 0)
      boxes::critical(resultText(session_, failureText, code));
    return code == 0;
  });
}

// Reads the rows. If they cannot be read, the window closes: the rows that are missing would look free, and what the
// user types into them would replace the stored rows.
void ParameterTableWindow::prepareToShow() {
  const bool isLoaded = runCommand("Form_Load", {words::errorPrefix, words::errorPrefix}, [this] {
    store_->load(rows_);
    return 0;
  });
  if (!isLoaded)
    return closeWithoutAsking();
  savedRows_ = rows_;
  page->showRows();
  page->setFocus();
}

// Replaces the user's changes by the saved rows. If the saved rows cannot be read, the changes stay.
void ParameterTableWindow::reloadTable() {
  if (!isSaved() && !confirmDiscardingChanges(session_, Discarding::ByOverwriting))
    return;
  runCommand("C51_Click", {words::errorPrefix, words::errorPrefix}, [this] {
    TableRows storedRows;
    store_->load(storedRows);
    savedRows_ = rows_ = std::move(storedRows);
    return 0;
  });
  page->showRows();
}

void ParameterTableWindow::saveTable() {
  if (!runCommand("C52_Click", {words::notSent, notConfirmed}, [this] { return store_->save(rows_); }))
    return;
  savedRows_ = rows_;
  showSaved(session_);
}

void ParameterTableWindow::handleCloseRequest() {
  if (isSaved() || isViewOnly() || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

}  // namespace configurator

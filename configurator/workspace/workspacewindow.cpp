#include "configurator/workspace/workspacewindow.h"

#include <QKeyEvent>
#include <QMenuBar>
#include <QVBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/parameters/parametertablewindow.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "configurator/shell/unsaved.h"
#include "configurator/workspace/denominationswindow.h"
#include "configurator/workspace/messages.h"
#include "configurator/workspace/plupage.h"
#include "configurator/workspace/structure/listings.h"
#include "configurator/workspace/tableswindow.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;
using platform::icon;

constexpr auto structureMenu = Text{185};
constexpr auto allRestored = Text{727};
constexpr auto denominationsCaption = Text{1074};
constexpr auto permissionsCaption = Text{1126};
constexpr auto modifiersCaption = Text{1131};

constexpr int tabsInRow = 6;

// Databases are saved in this order, which the configuration's history shows.
constexpr const Database* savingOrder[] = {&departments, &internalPlus,     &barCodePlus,       &payments,
                                           &vatRates,    &hourBands,        &merchandiseGroups, &discounts,
                                           &operators,   &customerAccounts, &tickets,           &promotions};

Page* makePage(Session& session, const Tab& tab) {
  if (&tab.database == &barCodePlus)
    return new PluPage(session);
  return new TablePage(session, tab);
}

bool hasParameterTables(const Session& session) {
  return session.has(common::ParameterTables) || session.modelName == u"VELMORA 4200ITB";
}

// The number of departments to which PLUs can be linked if the configuration has no department database.
int defaultDepartmentCount(const Session& session) {
  if (session.model == nullptr)
    return 0;
  if (session.has(common::Touch) || session.modelName == u"QLP120FX")
    return 250;
  return session.has(common::MerchandiseGroups) ? 50 : 12;
}

}  // namespace

WorkspaceWindow::WorkspaceWindow(Session& session, QWidget* owner)
    : Window(Border::Sizable, owner),
      tabs(new platform::TabPages(tabsInRow)),
      viewer(new structure::Viewer(session)),
      session_(session),
      content_(new QStackedWidget) {
  setWindowTitle(session.texts[words::databasesOfConfiguration] + configurationTitle(session));
  setWindowIcon(icon("grid"));
  buildMenus();
  addPages();
  addButtonsOpeningWindows();
  content_->addWidget(tabs);
  content_->addWidget(viewer);
  connect(viewer->back, &QPushButton::clicked, this, [this] { showViewer(false); });
  setCentralWidget(new QWidget);
  (new QVBoxLayout(centralWidget()))->addWidget(content_);
  setContentSizeTwips(14700, 9300);
  centreOnScreen();
}

void WorkspaceWindow::buildMenus() {
  const Texts& texts = session_.texts;
  QMenu* const commands = menuBar()->addMenu(texts.trimmed(words::commands));
  restoreAll =
      commands->addAction(icon("undo"), texts[words::restoreAll], this, &WorkspaceWindow::reloadDatabasesFromFiles);
  saveAll = commands->addAction(icon("save"), texts[words::saveAll], this, &WorkspaceWindow::saveDatabases);
  commands->addSeparator();
  buildStructureMenu(*commands->addMenu(icon("contents"), texts[structureMenu]));

  QMenu* const settings = menuBar()->addMenu(texts.trimmed(words::otherSettings));
  tables =
      settings->addAction(texts.trimmed(words::tables), this, [this] { TablesWindow(session_, this).showModal(); });
  settings->menuAction()->setVisible(hasParameterTables(session_));
  help = addHelp(session_, *this, "HelpAllDB.txt");
  exit = menuBar()->addAction(texts.trimmed(words::exit), this, &WorkspaceWindow::handleCloseRequest);
}

void WorkspaceWindow::buildStructureMenu(QMenu& menu) {
  for (const structure::Listing& listing : structure::listings()) {
    if (listing.beginsGroup)
      menu.addSeparator();
    listings.push_back(menu.addAction(session_.texts.trimmed(listing.name), this, [this, &listing] {
      showViewer(true);
      viewer->showListing(listing);
    }));
  }
  dimensions = menu.addAction("ZEZ102", this, [this] {
    showViewer(true);
    viewer->showDimensions(dimensions->text());
  });
  dimensions->setVisible(false);
}

void WorkspaceWindow::addPages() {
  for (const Tab& tab : workspaceTabs()) {
    Page* const page = makePage(session_, tab);
    pages.push_back(page);
    tabs->addPage(page, session_.texts[tab.title]);
    connect(page, &Page::savedStateChanged, this, &WorkspaceWindow::updateControls);
  }
  connect(tabs, &platform::TabPages::currentChanged, this,
          [this](int index) { pages[static_cast<std::size_t>(index)]->records->setFocus(); });
}

void WorkspaceWindow::addButtonsOpeningWindows() {
  const Texts& texts = session_.texts;
  denominations = new QPushButton(icon("ticket"), texts.trimmed(denominationsCaption));
  levels =
      new QPushButton(icon("lock"), texts.trimmed(permissionsCaption) + " (" + texts.trimmed(words::functions) + ')');
  modifiers = new QPushButton(icon("edit"), texts.trimmed(modifiersCaption));
  pageOf(tickets).addCommand(denominations);
  pageOf(operators).addCommand(levels);
  pageOf(merchandiseGroups).addCommand(modifiers);
  denominations->setEnabled(hasFormatFile(session_, tickets));
  levels->setVisible(hasParameterTables(session_));
  modifiers->setVisible(hasParameterTables(session_));
  connect(denominations, &QPushButton::clicked, this,
          [this] { DenominationsWindow(session_, tableContentOf(tickets).cells, this).showModal(); });
  connect(levels, &QPushButton::clicked, this, [this] { editParameterTable(functionLevels); });
  connect(modifiers, &QPushButton::clicked, this, [this] { editParameterTable(modifierTexts); });
}

Page& WorkspaceWindow::pageOf(const Database& database) const {
  return **std::ranges::find_if(pages, [&database](const Page* page) { return &page->database == &database; });
}

Table& WorkspaceWindow::tableContentOf(const Database& database) const {
  return static_cast<TablePage&>(pageOf(database)).table;
}

void WorkspaceWindow::prepareToShow() {
  const platform::BusyScope busy(*this);
  const BusyNotice notice(session_, parentWidget() != nullptr ? *parentWidget() : *this);
  Limits& limits = session_.limits;
  // Forget these numbers, which may not be those of this configuration. Reading the pages below sets them again if the
  // configuration has the databases. If it lacks them, the editors offer no links to discounts and promotions.
  limits.discountCounts = {};
  limits.promotions = {};
  // Reading the page of the payments below sets this number again, but not on a pen drive. There, the number from
  // before the window opened is kept.
  if (!session_.onPenDrive())
    limits.ticketCompanies = 0;
  for (Page* page : pages)
    page->readFiles();
  for (auto entry = listings.begin(); const structure::Listing& listing : structure::listings())
    (*entry++)->setEnabled(pageOf(listing.database).canListStructure());
  if (int& departmentCount = limits.sizes.departments; departmentCount == 0)
    departmentCount = defaultDepartmentCount(session_);
  pages.front()->records->setFocus();
}

void WorkspaceWindow::handleCloseRequest() {
  if (isSaved() || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

bool WorkspaceWindow::handleKeyBeforeControls(QKeyEvent* event) {
  const bool isKey =
      event->key() == Qt::Key_B || (event->key() == Qt::Key_2 && event->modifiers() & Qt::KeypadModifier);
  if (isKey && event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier))
    dimensions->setVisible(!dimensions->isVisible());
  return false;
}

void WorkspaceWindow::showViewer(bool shown) {
  content_->setCurrentWidget(shown ? static_cast<QWidget*>(viewer) : tabs);
  if (!shown)
    pages[static_cast<std::size_t>(tabs->current())]->records->setFocus();
  updateControls();
}

void WorkspaceWindow::editParameterTable(const ParameterTable& table) {
  const Table& groups = tableContentOf(merchandiseGroups);
  ParameterTableWindow window(session_, table, this, groups.records() > 0 ? &groups.cells : nullptr);
  connect(&window, &ParameterTableWindow::groupScrollRequested, pageOf(merchandiseGroups).records,
          &platform::Grid::setTopRow);
  window.showModal();
}

bool WorkspaceWindow::isSaved() const {
  return std::ranges::all_of(pages, [](const Page* page) { return page->isSaved(); });
}

bool WorkspaceWindow::readPages() {
  const platform::BusyScope busy(*this);
  bool done = true;
  for (Page* page : pages)
    done &= page->readFiles();
  return done;
}

bool WorkspaceWindow::savePages() {
  const platform::BusyScope busy(*this);
  bool done = true;
  for (const Database* database : savingOrder) {
    Page& page = pageOf(*database);
    done &= page.isSaved() || page.writeFiles();
  }
  return done;
}

void WorkspaceWindow::reloadDatabasesFromFiles() {
  if ((isSaved() || confirmDiscardingChanges(session_, Discarding::ByReadingAgain)) && readPages())
    boxes::information(session_.texts[allRestored]);
}

void WorkspaceWindow::saveDatabases() {
  if (savePages())
    showSaved(session_);
}

void WorkspaceWindow::updateControls() {
  const bool showsTabs = content_->currentWidget() != viewer;
  restoreAll->setEnabled(showsTabs);
  saveAll->setEnabled(showsTabs && !isSaved());
}

}  // namespace configurator

#include "configurator/workspace/workspacewindow.h"

#include <QKeyEvent>
#include <QMenuBar>
#include <QVBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/parameters/parametertablewindow.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/discarding.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/shell/pendrive.h"
#include "configurator/workspace/denominationswindow.h"
#include "configurator/workspace/messages.h"
#include "configurator/workspace/plupage.h"
#include "configurator/workspace/restauranttableswindow.h"
#include "configurator/workspace/structure/listings.h"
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

constexpr int tabsPerRow = 6;

// The order in which the databases are saved. Each saved database adds a line to the configuration's history, so the
// lines are in this order, too.
constexpr const Database* savingOrder[] = {&departments, &internalPlu,      &barCodePlu,        &payments,
                                           &vatRates,    &hourBands,        &merchandiseGroups, &discounts,
                                           &operators,   &customerAccounts, &tickets,           &promotions};

Page* makePage(Session& session, const Tab& tab) {
  if (&tab.database == &barCodePlu)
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
      tabs(new platform::TabPages(tabsPerRow)),
      viewer(new structure::Viewer(session)),
      session_(session),
      contentStack_(new QStackedWidget) {
  setWindowTitle(session.texts[words::databasesOfConfiguration] + configurationTitle(session));
  setWindowIcon(icon("grid"));
  buildMenus();
  addPages();
  addButtons();
  contentStack_->addWidget(tabs);
  contentStack_->addWidget(viewer);
  connect(viewer->backButton, &QPushButton::clicked, this, [this] { setViewerVisible(false); });
  setCentralWidget(new QWidget);
  (new QVBoxLayout(centralWidget()))->addWidget(contentStack_);
  setContentSizeTwips(14700, 9300);
  centreOnScreen();
}

void WorkspaceWindow::buildMenus() {
  const Texts& texts = session_.texts;
  QMenu* const commandMenu = menuBar()->addMenu(texts.trimmed(words::commands));
  restoreAllAction =
      commandMenu->addAction(icon("undo"), texts[words::restoreAll], this, &WorkspaceWindow::reloadDatabases);
  saveAllAction = commandMenu->addAction(icon("save"), texts[words::saveAll], this, &WorkspaceWindow::saveDatabases);
  commandMenu->addSeparator();
  buildStructureMenu(*commandMenu->addMenu(icon("contents"), texts[structureMenu]));

  QMenu* const settingsMenu = menuBar()->addMenu(texts.trimmed(words::otherSettings));
  restaurantTablesAction = settingsMenu->addAction(texts.trimmed(words::tables), this,
                                                   [this] { RestaurantTablesWindow(session_, this).showModal(); });
  settingsMenu->menuAction()->setVisible(hasParameterTables(session_));
  helpAction = addHelp(session_, *this, "HelpAllDB.txt");
  exitAction = menuBar()->addAction(texts.trimmed(words::exit), this, &WorkspaceWindow::requestClose);
}

void WorkspaceWindow::buildStructureMenu(QMenu& menu) {
  for (const structure::Listing& listing : structure::listings()) {
    if (listing.beginsGroup)
      menu.addSeparator();
    listingActions.push_back(menu.addAction(session_.texts.trimmed(listing.name), this, [this, &listing] {
      setViewerVisible(true);
      viewer->showListing(listing);
    }));
  }
  dimensionsAction = menu.addAction("ZEZ102", this, [this] {
    setViewerVisible(true);
    viewer->showDimensions(dimensionsAction->text());
  });
  dimensionsAction->setVisible(false);
}

void WorkspaceWindow::addPages() {
  for (const Tab& tab : workspaceTabs()) {
    Page* const page = makePage(session_, tab);
    pages.push_back(page);
    tabs->addPage(page, session_.texts[tab.title]);
    connect(page, &Page::savedStateChanged, this, &WorkspaceWindow::updateControls);
  }
  connect(tabs, &platform::TabPages::currentChanged, this,
          [this](int index) { pages[static_cast<std::size_t>(index)]->grid->setFocus(); });
}

void WorkspaceWindow::addButtons() {
  const Texts& texts = session_.texts;
  denominationsButton = new QPushButton(icon("ticket"), texts.trimmed(denominationsCaption));
  functionLevelsButton =
      new QPushButton(icon("lock"), texts.trimmed(permissionsCaption) + " (" + texts.trimmed(words::functions) + ')');
  modifiersButton = new QPushButton(icon("edit"), texts.trimmed(modifiersCaption));
  pageOf(tickets).addButton(denominationsButton);
  pageOf(operators).addButton(functionLevelsButton);
  pageOf(merchandiseGroups).addButton(modifiersButton);
  denominationsButton->setEnabled(hasFormatFile(session_, tickets));
  functionLevelsButton->setVisible(hasParameterTables(session_));
  modifiersButton->setVisible(hasParameterTables(session_));
  connect(denominationsButton, &QPushButton::clicked, this,
          [this] { DenominationsWindow(session_, tableOf(tickets).cells, this).showModal(); });
  connect(functionLevelsButton, &QPushButton::clicked, this, [this] { editParameterTable(functionLevels); });
  connect(modifiersButton, &QPushButton::clicked, this, [this] { editParameterTable(modifierTexts); });
}

Page& WorkspaceWindow::pageOf(const Database& database) const {
  return **std::ranges::find_if(pages, [&database](const Page* page) { return &page->database == &database; });
}

Table& WorkspaceWindow::tableOf(const Database& database) const {
  return static_cast<TablePage&>(pageOf(database)).table;
}

void WorkspaceWindow::prepareToShow() {
  const platform::BusyScope busy(*this);
  const BusyNotice notice(session_, parentWidget() != nullptr ? *parentWidget() : *this);
  Limits& limits = session_.limits;
  // The numbers of discounts and promotions may still be those of another configuration. Reading the pages below sets
  // them again. If the configuration lacks these databases, the editors offer no links to discounts and promotions.
  limits.discountCounts = {};
  limits.promotions = {};
  // Reading the page of the payments below sets ticketCompanyCount again, except on a pen drive. There, the number was
  // set before the window opened, and is kept.
  if (!session_.isOnPenDrive())
    limits.ticketCompanyCount = 0;
  for (Page* page : pages)
    page->readFiles();
  for (auto action = listingActions.begin(); const structure::Listing& listing : structure::listings())
    (*action++)->setEnabled(pageOf(listing.database).canListStructure());
  if (int& departmentCount = limits.sizes.departmentCount; departmentCount == 0)
    departmentCount = defaultDepartmentCount(session_);
  pages.front()->grid->setFocus();
}

void WorkspaceWindow::handleCloseRequest() {
  if (confirmDiscarding(Discarding::ByLeaving))
    closeWithoutAsking();
}

// Returns whether the changes that are not saved may be discarded. If there are such changes, the user is asked. The
// question names their tabs, because a user who has saved one tab may believe that he has saved all of them.
bool WorkspaceWindow::confirmDiscarding(Discarding discarding) const {
  QStringList unsavedTabs;
  for (const Tab& tab : workspaceTabs())
    if (!pageOf(tab.database).isSaved())
      unsavedTabs += session_.texts.trimmed(tab.title);
  return unsavedTabs.isEmpty() || confirmDiscardingChanges(session_, discarding, unsavedTabs.join(", "));
}

bool WorkspaceWindow::filterKeyPress(QKeyEvent* event) {
  const bool isToggleKey =
      event->key() == Qt::Key_B || (event->key() == Qt::Key_2 && event->modifiers() & Qt::KeypadModifier);
  if (isToggleKey && event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier))
    dimensionsAction->setVisible(!dimensionsAction->isVisible());
  return false;
}

void WorkspaceWindow::setViewerVisible(bool visible) {
  contentStack_->setCurrentWidget(visible ? static_cast<QWidget*>(viewer) : tabs);
  if (!visible)
    pages[static_cast<std::size_t>(tabs->currentIndex())]->grid->setFocus();
  updateControls();
}

void WorkspaceWindow::editParameterTable(const ParameterTable& table) {
  const Table& groups = tableOf(merchandiseGroups);
  ParameterTableWindow window(session_, table, this, groups.recordCount() > 0 ? &groups.cells : nullptr);
  connect(&window, &ParameterTableWindow::groupScrollRequested, pageOf(merchandiseGroups).grid,
          &platform::Grid::setTopRow);
  window.showModal();
}

bool WorkspaceWindow::isSaved() const {
  return std::ranges::all_of(pages, [](const Page* page) { return page->isSaved(); });
}

bool WorkspaceWindow::readPages() {
  const platform::BusyScope busy(*this);
  bool success = true;
  for (Page* page : pages)
    success &= page->readFiles();
  return success;
}

bool WorkspaceWindow::savePages() {
  const platform::BusyScope busy(*this);
  bool success = true;
  for (const Database* database : savingOrder) {
    Page& page = pageOf(*database);
    success &= page.isSaved() || page.writeFiles();
  }
  return success;
}

void WorkspaceWindow::reloadDatabases() {
  if (confirmDiscarding(Discarding::ByOverwriting) && readPages())
    boxes::information(session_.texts[allRestored]);
}

void WorkspaceWindow::saveDatabases() {
  if (savePages())
    showSaved(session_);
}

void WorkspaceWindow::updateControls() {
  const bool showsTabs = contentStack_->currentWidget() != viewer;
  restoreAllAction->setEnabled(showsTabs);
  saveAllAction->setEnabled(showsTabs && !isSaved());
}

}  // namespace configurator

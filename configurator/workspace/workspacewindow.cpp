#include "configurator/workspace/workspacewindow.h"

#include <QKeyEvent>
#include <QMenuBar>
#include <QVBoxLayout>

#include "configurator/core/limits.h"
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

constexpr auto exitCaption = Text{15};
constexpr auto functions = Text{46};
constexpr auto otherSettings = Text{93};
constexpr auto commandsMenu = Text{169};
constexpr auto restoreAll = Text{182};
constexpr auto saveAll = Text{183};
constexpr auto structureMenu = Text{185};
constexpr auto allRestored = Text{727};
constexpr auto databasesOfConfiguration = Text{745};
constexpr auto denominations = Text{1074};
constexpr auto tables = Text{1125};
constexpr auto permissions = Text{1126};
constexpr auto variants = Text{1131};

constexpr int tabsInRow = 6;

// As the history tells it.
constexpr const Database* savingOrder[] = {&departments, &internalPlus,     &barCodePlus,       &payments,
                                           &vatRates,    &hourBands,        &merchandiseGroups, &discounts,
                                           &operators,   &customerAccounts, &tickets,           &promotions};

Page* pageFor(Session& session, const Tab& tab) {
  if (&tab.database == &barCodePlus)
    return new PluPage(session);
  return new TablePage(session, tab);
}

bool offersParameterTables(const Session& session) {
  return session.has(common::ParameterTables) || session.modelName == u"VELMORA 4200ITB";
}

// What PLUs may be linked to in a configuration without departments.
int usualDepartments(const Session& session) {
  if (session.model == nullptr)
    return 0;
  if (session.has(common::Touch) || session.modelName == u"QLP120FX")
    return 250;
  return session.has(common::MerchandiseGroups) ? 50 : 12;
}

}  // namespace

WorkspaceWindow::WorkspaceWindow(Session& session, QWidget* owner)
    : Window(Border::Sizable, owner),
      SSTab1(new platform::TabPages(tabsInRow)),
      Frame1(new structure::Viewer(session)),
      session_(session),
      room_(new QStackedWidget) {
  setWindowTitle(session.texts[databasesOfConfiguration] + configurationName(session));
  setWindowIcon(icon("grid"));
  buildMenus();
  addPages();
  addSideWindows();
  room_->addWidget(SSTab1);
  room_->addWidget(Frame1);
  connect(Frame1->Command3, &QPushButton::clicked, this, [this] { showViewer(false); });
  setCentralWidget(new QWidget);
  (new QVBoxLayout(centralWidget()))->addWidget(room_);
  setClientTwips(14700, 9300);
  centreOnScreen();
}

void WorkspaceWindow::buildMenus() {
  const Texts& texts = session_.texts;
  QMenu* const C1 = menuBar()->addMenu(texts.trimmed(commandsMenu));
  C11 = C1->addAction(icon("undo"), texts[restoreAll], this, &WorkspaceWindow::C11_Click);
  C12 = C1->addAction(icon("save"), texts[saveAll], this, &WorkspaceWindow::C12_Click);
  C1->addSeparator();
  buildStructureMenu(*C1->addMenu(icon("contents"), texts[structureMenu]));

  QMenu* const C4 = menuBar()->addMenu(texts.trimmed(otherSettings));
  C41 = C4->addAction(texts.trimmed(tables), this, [this] { TablesWindow(session_, this).showModal(); });
  C4->menuAction()->setVisible(offersParameterTables(session_));
  C2 = addHelp(session_, *this, "HelpAllDB.txt");
  C3 = menuBar()->addAction(texts.trimmed(exitCaption), this, &WorkspaceWindow::exitCommand);
}

void WorkspaceWindow::buildStructureMenu(QMenu& menu) {
  for (const structure::Listing& listing : structure::listings()) {
    if (listing.beginsGroup)
      menu.addSeparator();
    C13.push_back(menu.addAction(session_.texts.trimmed(listing.name), this, [this, &listing] {
      showViewer(true);
      Frame1->showListing(listing);
    }));
  }
  C1313 = menu.addAction("ZEZ102", this, [this] {
    showViewer(true);
    Frame1->showDimensions(C1313->text());
  });
  C1313->setVisible(false);
}

void WorkspaceWindow::addPages() {
  for (const Tab& tab : workspaceTabs()) {
    Page* const page = pageFor(session_, tab);
    pages.push_back(page);
    SSTab1->addPage(page, session_.texts[tab.title]);
    connect(page, &Page::stateChanged, this, &WorkspaceWindow::refresh);
  }
  connect(SSTab1, &platform::TabPages::currentChanged, this,
          [this](int index) { pages[static_cast<std::size_t>(index)]->grid->setFocus(); });
}

void WorkspaceWindow::addSideWindows() {
  const Texts& texts = session_.texts;
  Command31 = new QPushButton(icon("ticket"), texts.trimmed(denominations));
  Command34 = new QPushButton(icon("lock"), texts.trimmed(permissions) + " (" + texts.trimmed(functions) + ')');
  Command37 = new QPushButton(icon("edit"), texts.trimmed(variants));
  pageOf(tickets).addCommand(Command31);
  pageOf(operators).addCommand(Command34);
  pageOf(merchandiseGroups).addCommand(Command37);
  Command31->setEnabled(hasFormatFile(session_, tickets));
  Command34->setVisible(offersParameterTables(session_));
  Command37->setVisible(offersParameterTables(session_));
  connect(Command31, &QPushButton::clicked, this,
          [this] { DenominationsWindow(session_, tableOf(tickets).cells, this).showModal(); });
  connect(Command34, &QPushButton::clicked, this, [this] { editParameters(functionLevels); });
  connect(Command37, &QPushButton::clicked, this, [this] { editParameters(variantTexts); });
}

Page& WorkspaceWindow::pageOf(const Database& database) const {
  return **std::ranges::find_if(pages, [&database](const Page* page) { return &page->database == &database; });
}

Table& WorkspaceWindow::tableOf(const Database& database) const {
  return static_cast<TablePage&>(pageOf(database)).table;
}

void WorkspaceWindow::load() {
  const platform::BusyScope busy(*this);
  const BusyNotice notice(session_, parentWidget() != nullptr ? *parentWidget() : *this);
  Limits& limits = session_.limits;
  // Of the configuration alone, which may not have these databases. The editors offer no links to what it lacks.
  limits.discountCounts = {};
  limits.promotions = {};
  if (!session_.onPenDrive())  // its tickets have just told theirs
    limits.ticketCompanies = 0;
  for (Page* page : pages)
    page->read();
  for (auto entry = C13.begin(); const structure::Listing& listing : structure::listings())
    (*entry++)->setEnabled(pageOf(listing.database).hasStructure());
  if (int& departmentCount = limits.sizes[dimension::departments]; departmentCount == 0)
    departmentCount = usualDepartments(session_);
  pages.front()->grid->setFocus();
}

void WorkspaceWindow::exitCommand() {
  if (isSaved() || mayDropChanges(session_))
    leave();
}

bool WorkspaceWindow::keyPreview(QKeyEvent* event) {
  const bool isKey =
      event->key() == Qt::Key_B || (event->key() == Qt::Key_2 && event->modifiers() & Qt::KeypadModifier);
  if (isKey && event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier))
    C1313->setVisible(!C1313->isVisible());
  return false;
}

void WorkspaceWindow::showViewer(bool shown) {
  room_->setCurrentWidget(shown ? static_cast<QWidget*>(Frame1) : SSTab1);
  if (!shown)
    pages[static_cast<std::size_t>(SSTab1->current())]->grid->setFocus();
  refresh();
}

void WorkspaceWindow::editParameters(const ParameterTable& table) {
  const Table& groups = tableOf(merchandiseGroups);
  ParameterTableWindow window(session_, table, this, groups.records() > 0 ? &groups.cells : nullptr);
  connect(&window, &ParameterTableWindow::groupsScrolled, pageOf(merchandiseGroups).grid, &platform::Grid::setTopRow);
  window.showModal();
}

bool WorkspaceWindow::isSaved() const {
  return std::ranges::all_of(pages, [](const Page* page) { return page->isSaved(); });
}

bool WorkspaceWindow::restoreAllPages() {
  const platform::BusyScope busy(*this);
  bool done = true;
  for (Page* page : pages)
    done &= page->read();
  return done;
}

bool WorkspaceWindow::saveAllPages() {
  const platform::BusyScope busy(*this);
  bool done = true;
  for (const Database* database : savingOrder) {
    Page& page = pageOf(*database);
    done &= page.isSaved() || page.write();
  }
  return done;
}

void WorkspaceWindow::C11_Click() {
  if ((isSaved() || mayDropChanges(session_, Dropping::ByReadingAgain)) && restoreAllPages())
    boxes::information(session_.texts[allRestored]);
}

void WorkspaceWindow::C12_Click() {
  if (saveAllPages())
    tellSaved(session_);
}

void WorkspaceWindow::refresh() {
  const bool showsTabs = room_->currentWidget() != Frame1;
  C11->setEnabled(showsTabs);
  C12->setEnabled(showsTabs && !isSaved());
}

}  // namespace configurator

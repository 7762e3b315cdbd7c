#include "configurator/workspace/workspacewindow.h"

#include <QFileInfo>
#include <QMenuBar>
#include <QVBoxLayout>

#include "configurator/shell/callers.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/transfer/steps.h"
#include "configurator/workspace/plupage.h"
#include "configurator/workspace/tablepage.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto databasesOfConfiguration = Text{745};
constexpr auto commandsMenu = Text{169};
constexpr auto restoreAll = Text{182};
constexpr auto saveAll = Text{183};
constexpr auto exitCaption = Text{15};
constexpr auto changesNotSaved = Text{737};
constexpr auto exitAnyway = Text{738};
constexpr auto allRestored = Text{727};
constexpr auto dataSaved = Text{728};

constexpr int tabsInRow = 6;

// In the order of the data files, which is not that of the transfers.
std::vector<const Database*> databasesOf(const Session& session) {
  std::vector<const Database*> databases{&barCodePlus};
  for (const Step& step : transferSteps())
    if (step.database != nullptr && step.isKnownTo(session))
      databases.push_back(step.database);
  std::ranges::sort(databases, {}, [](const Database* database) {
    return std::ranges::find_if(dataFiles(), [database](const DataFile& file) { return file == database->names.file; });
  });
  return databases;
}

Page* pageFor(Session& session, const Database& database) {
  if (&database == &barCodePlus)
    return new PluPage(session);
  return new TablePage(session, database);
}

QString configurationName(const Session& session) {
  return QFileInfo(session.FlagPenDrive ? session.CartellaPenDrive : session.PercorsoConfigurazione).fileName();
}

}  // namespace

AllDBinGrid::AllDBinGrid(Session& session, QWidget* owner)
    : Window(Border::Sizable, owner), SSTab1(new platform::TabPages(tabsInRow)), session_(session) {
  setWindowTitle(session.texts[databasesOfConfiguration] + configurationName(session));
  setWindowIcon(platform::icon("grid"));
  buildMenus();
  addPages();
  setClientTwips(14700, 9300);
  centreOnScreen();
}

void AllDBinGrid::buildMenus() {
  const TestiLingua& texts = session_.texts;
  QMenu* const C1 = menuBar()->addMenu(texts.trimmed(commandsMenu));
  C11 = C1->addAction(platform::icon("undo"), texts[restoreAll], this, &AllDBinGrid::C11_Click);
  C12 = C1->addAction(platform::icon("save"), texts[saveAll], this, &AllDBinGrid::C12_Click);
  C2 = menuBar()->addAction("?", this, [this] {
    session_.CodiceChiamante = caller::workspace;
    HelpInfo(session_, this).showModal();
  });
  C3 = menuBar()->addAction(texts.trimmed(exitCaption), this, &AllDBinGrid::exitCommand);
}

void AllDBinGrid::addPages() {
  for (const Database* database : databasesOf(session_)) {
    Page* const page = pageFor(session_, *database);
    pages.push_back(page);
    SSTab1->addPage(page, databaseName(session_.texts, *database));
    connect(page, &Page::stateChanged, this, &AllDBinGrid::refresh);
  }
  connect(SSTab1, &platform::TabPages::currentChanged, this,
          [this](int index) { pages[static_cast<std::size_t>(index)]->grid->setFocus(); });
  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->addWidget(SSTab1);
  setCentralWidget(content);
}

void AllDBinGrid::load() {
  const platform::BusyScope busy(*this);
  for (Page* page : pages)
    page->read();
  pages.front()->grid->setFocus();
}

void AllDBinGrid::exitCommand() {
  const TestiLingua& texts = session_.texts;
  if (isSaved() || boxes::show(texts.lines({changesNotSaved, exitAnyway}), boxes::Icon::Question,
                               boxes::Buttons::YesNo) == boxes::Reply::Yes)
    leave();
}

bool AllDBinGrid::isSaved() const {
  return std::ranges::all_of(pages, [](const Page* page) { return page->isSaved(); });
}

void AllDBinGrid::C11_Click() {
  bool done = true;
  for (Page* page : pages)
    done &= page->read();
  if (done)
    boxes::information(session_.texts[allRestored]);
}

void AllDBinGrid::C12_Click() {
  bool done = true;
  for (Page* page : pages)
    done &= page->isSaved() || page->write();
  if (done)
    boxes::information(session_.texts[dataSaved]);
}

void AllDBinGrid::refresh() {
  for (std::size_t index = 0; index < pages.size(); ++index) {
    const Page& page = *pages[index];
    SSTab1->setCaption(static_cast<int>(index),
                       databaseName(session_.texts, page.database) + (page.isSaved() ? "" : " *"));
  }
  C12->setEnabled(!isSaved());
}

}  // namespace configurator
